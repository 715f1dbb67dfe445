// Content streams hold values as they lie in memory, without padding between fields. Each function answers
// whether everything went through.
#pragma once

#include <algorithm>
#include <cstddef>
#include <type_traits>

#include "fbxsdk/base/fbxstream.h"

namespace fbxsdk {

inline bool FbxWriteContent(FbxStream& stream, const void* data, std::size_t size) {
    return size == 0 || stream.Write(data, size) == size;
}

template <class T>
bool FbxWriteContent(FbxStream& stream, const T& value) {
    static_assert(std::is_arithmetic_v<T> || std::is_enum_v<T>);
    return FbxWriteContent(stream, &value, sizeof(T));
}

template <class T>
bool FbxReadContent(const FbxStream& stream, T& value) {
    static_assert(std::is_arithmetic_v<T> || std::is_enum_v<T>);
    if constexpr (std::is_same_v<T, bool>) {
        // Any byte can come, and a bool holds only two of them.
        unsigned char byte = 0;
        if (!FbxReadContent(stream, byte)) return false;
        value = byte != 0;
        return true;
    } else {
        return stream.Read(&value, sizeof(T)) == sizeof(T);
    }
}

// Reads `count` elements. `grow(n)` makes room for the first n and returns where they lie; it is asked for
// more only as the stream delivers, so that a wrong count can't claim more memory than the stream has bytes.
template <class Grow>
bool FbxReadContent(const FbxStream& stream, int count, std::size_t elementSize, Grow grow) {
    constexpr int kFirstStep = 1 << 16;
    for (int done = 0; done < count;) {
        const int next = done > count / 2 ? count : std::min(count, std::max(2 * done, kFirstStep));
        std::byte* elements = reinterpret_cast<std::byte*>(grow(next));
        const std::size_t size = std::size_t(next - done) * elementSize;
        if (!elements || stream.Read(elements + std::size_t(done) * elementSize, size) != size) return false;
        done = next;
    }
    return true;
}

}  // namespace fbxsdk
