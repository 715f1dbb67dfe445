// Plain vectors of 2, 3 and 4 components: the value types of vector, colour and matrix properties.
#pragma once

namespace fbxsdk {

// Fixed-size arrays of two, three or four components, held inside the object and zeroed unless
// values are given. Indexing and Buffer reach the same storage, and neither checks a range, so the
// caller must keep the index below the size. Vectors can nest, which is how a matrix becomes four
// rows of four.
template <typename T>
class FbxVectorTemplate2 {
public:
    constexpr FbxVectorTemplate2() = default;
    constexpr FbxVectorTemplate2(T x, T y) : mData{x, y} {}

    constexpr T& operator[](int index) { return mData[index]; }
    constexpr const T& operator[](int index) const { return mData[index]; }
    constexpr T* Buffer() { return mData; }
    constexpr const T* Buffer() const { return mData; }
    constexpr bool operator==(const FbxVectorTemplate2&) const = default;

    T mData[2] = {};
};

template <typename T>
class FbxVectorTemplate3 {
public:
    constexpr FbxVectorTemplate3() = default;
    constexpr FbxVectorTemplate3(T x, T y, T z) : mData{x, y, z} {}

    constexpr T& operator[](int index) { return mData[index]; }
    constexpr const T& operator[](int index) const { return mData[index]; }
    constexpr T* Buffer() { return mData; }
    constexpr const T* Buffer() const { return mData; }
    // Compares component by component with T's own ==, so for doubles 0.0 equals -0.0 and a NaN
    // makes the vectors unequal.
    constexpr bool operator==(const FbxVectorTemplate3&) const = default;

    T mData[3] = {};
};

template <typename T>
class FbxVectorTemplate4 {
public:
    constexpr FbxVectorTemplate4() = default;
    constexpr FbxVectorTemplate4(T x, T y, T z, T w) : mData{x, y, z, w} {}

    constexpr T& operator[](int index) { return mData[index]; }
    constexpr const T& operator[](int index) const { return mData[index]; }
    // For a nested type this points to rows, not to single numbers.
    constexpr T* Buffer() { return mData; }
    constexpr const T* Buffer() const { return mData; }
    constexpr bool operator==(const FbxVectorTemplate4&) const = default;

    // In a nested matrix the empty initializer zeroes every row; it does not give the identity.
    T mData[4] = {};
};

using FbxDouble2 = FbxVectorTemplate2<double>;
using FbxDouble3 = FbxVectorTemplate3<double>;
using FbxDouble4 = FbxVectorTemplate4<double>;
// Four rows.
using FbxDouble4x4 = FbxVectorTemplate4<FbxDouble4>;

}  // namespace fbxsdk
