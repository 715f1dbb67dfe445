// The base value type that stands for a C++ type, and how large its values are.
#pragma once

#include <cstddef>
#include <cstdint>
#include <type_traits>

#include "fbxsdk/base/fbxvectortemplate.h"
#include "fbxsdk/base/fwd.h"

namespace fbxsdk {

// The size in bytes and the number of components of one value; 0 for a type without values.
std::size_t FbxTypeSizeOf(EFbxType type);
int FbxTypeComponentCount(EFbxType type);

// The value type of T. Every enumeration counts as eFbxEnum, every object pointer as eFbxReference.
template <class T>
constexpr EFbxType FbxTypeOf() {
    if constexpr (std::is_enum_v<T>) {
        static_assert(sizeof(T) == 4, "enumerations are stored in 32 bits");
        return eFbxEnum;
    } else if constexpr (std::is_same_v<T, bool>) {
        return eFbxBool;
    } else if constexpr (std::is_integral_v<T>) {
        if constexpr (sizeof(T) == 1) return std::is_signed_v<T> ? eFbxChar : eFbxUChar;
        if constexpr (sizeof(T) == 2) return std::is_signed_v<T> ? eFbxShort : eFbxUShort;
        if constexpr (sizeof(T) == 4) return std::is_signed_v<T> ? eFbxInt : eFbxUInt;
        if constexpr (sizeof(T) == 8) return std::is_signed_v<T> ? eFbxLongLong : eFbxULongLong;
    } else if constexpr (std::is_same_v<T, float>) {
        return eFbxFloat;
    } else if constexpr (std::is_same_v<T, double>) {
        return eFbxDouble;
    } else if constexpr (std::is_same_v<T, FbxHalfFloat>) {
        return eFbxHalfFloat;
    } else if constexpr (std::is_same_v<T, FbxDouble2> || std::is_same_v<T, FbxVector2>) {
        return eFbxDouble2;
    } else if constexpr (std::is_same_v<T, FbxDouble3>) {
        return eFbxDouble3;
    } else if constexpr (std::is_same_v<T, FbxDouble4> || std::is_same_v<T, FbxVector4> ||
                         std::is_same_v<T, FbxColor>) {
        return eFbxDouble4;
    } else if constexpr (std::is_same_v<T, FbxDouble4x4> || std::is_same_v<T, FbxMatrix> ||
                         std::is_same_v<T, FbxAMatrix>) {
        return eFbxDouble4x4;
    } else if constexpr (std::is_same_v<T, FbxString>) {
        return eFbxString;
    } else if constexpr (std::is_same_v<T, FbxTime>) {
        return eFbxTime;
    } else if constexpr (std::is_same_v<T, FbxBlob>) {
        return eFbxBlob;
    } else if constexpr (std::is_same_v<T, FbxDistance>) {
        return eFbxDistance;
    } else if constexpr (std::is_same_v<T, FbxDateTime>) {
        return eFbxDateTime;
    } else {
        static_assert(std::is_pointer_v<T>, "no value type stands for this type");
        return eFbxReference;
    }
}

}  // namespace fbxsdk
