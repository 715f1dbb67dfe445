#include "fbxsdk/objects/fbxtypeof.h"

namespace fbxsdk {

namespace {

struct TypeSize {
    unsigned char mSize;
    unsigned char mComponents;
};

// By value type.
constexpr TypeSize kTypeSizes[eFbxTypeCount] = {
    {0, 0},     // undefined
    {1, 1},     // char
    {1, 1},     // unsigned char
    {2, 1},     // short
    {2, 1},     // unsigned short
    {4, 1},     // unsigned int
    {8, 1},     // 64-bit integer
    {8, 1},     // unsigned 64-bit integer
    {2, 1},     // half float
    {1, 1},     // bool
    {4, 1},     // int
    {4, 1},     // float
    {8, 1},     // double
    {16, 2},    // two doubles
    {24, 3},    // three doubles
    {32, 4},    // four doubles
    {128, 16},  // matrix
    {4, 1},     // enumeration
    {8, 0},     // string
    {8, 0},     // time
    {8, 0},     // reference
    {24, 0},    // blob
    {24, 0},    // distance
    {10, 0},    // date and time
};

TypeSize SizeOf(EFbxType type) {
    if (type == eFbxEnumM) type = eFbxEnum;
    return type > 0 && type < eFbxTypeCount ? kTypeSizes[type] : TypeSize{};
}

}  // namespace

std::size_t FbxTypeSizeOf(EFbxType type) {
    return SizeOf(type).mSize;
}

int FbxTypeComponentCount(EFbxType type) {
    return SizeOf(type).mComponents;
}

}  // namespace fbxsdk
