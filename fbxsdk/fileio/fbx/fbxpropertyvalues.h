// How the value of a property stands in a record: one pair of functions for each stored type, which
// FbxVisitType finds by the type's code. Booleans and blobs have forms of their own.
#pragma once

#include <cmath>
#include <cstdint>
#include <type_traits>

#include "fbxsdk/fileio/container/fbxio.h"
#include "fbxsdk/objects/fbxtypevisit.h"

namespace fbxsdk {

// Keeps the two vector templates further down to types that are nothing but doubles, since those
// take the number of values from the size of the type.
template <class T>
inline constexpr bool kIsFbxVector = std::is_same_v<T, FbxDouble2> || std::is_same_v<T, FbxDouble3> ||
                                     std::is_same_v<T, FbxDouble4> || std::is_same_v<T, FbxDouble4x4>;

// -- Writing --

inline void FbxWriteValue(FbxIO& io, std::int8_t value) {
    // Each integer width and sign has an overload with a field call of its own, and the reader of
    // the same type uses the matching call. Without the exact overload a small integer would be
    // promoted to int and stored in another form.
    io.FieldWriteByte(value);
}
inline void FbxWriteValue(FbxIO& io, std::uint8_t value) {
    io.FieldWriteUByte(value);
}
inline void FbxWriteValue(FbxIO& io, std::int16_t value) {
    io.FieldWriteShort(value);
}
inline void FbxWriteValue(FbxIO& io, std::uint16_t value) {
    io.FieldWriteUShort(value);
}
inline void FbxWriteValue(FbxIO& io, std::int32_t value) {
    io.FieldWriteI(value);
}
inline void FbxWriteValue(FbxIO& io, std::uint32_t value) {
    io.FieldWriteUI(value);
}
inline void FbxWriteValue(FbxIO& io, std::int64_t value) {
    io.FieldWriteLL(value);
}
inline void FbxWriteValue(FbxIO& io, std::uint64_t value) {
    io.FieldWriteULL(value);
}
inline void FbxWriteValue(FbxIO& io, float value) {
    io.FieldWriteF(value);
}
inline void FbxWriteValue(FbxIO& io, double value) {
    io.FieldWriteD(value);
}
inline void FbxWriteValue(FbxIO& io, const FbxHalfFloat& value) {
    // A float holds every half value exactly, so nothing is lost in this step.
    io.FieldWriteF(value.value());
}
inline void FbxWriteValue(FbxIO& io, const FbxString& value) {
    io.FieldWriteS(value);
}
inline void FbxWriteValue(FbxIO& io, const FbxTime& value) {
    io.FieldWriteT(value);
}
inline void FbxWriteValue(FbxIO& io, const FbxDistance& value) {
    // Tries the name out: a distance made from the name alone has to end up with the same unit.
    const FbxString unit = value.unitName();
    // By a name that no unit has it would come back in centimetres.
    const bool hasName = FbxDistance(0.0f, unit).unit() == value.unit();
    // Number and name have to change together. With a nameless unit of 5 cm, a value of 2 goes out
    // as 10, followed by the unit name of a default distance.
    io.FieldWriteF(hasName ? value.value() : value.valueAs(FbxSystemUnit::cm));
    io.FieldWriteS(hasName ? unit : FbxDistance().unitName());
}
inline void FbxWriteValue(FbxIO& io, const FbxDateTime& value) {
    io.FieldWriteS(value.toString());
}
template <class Vector>
requires kIsFbxVector<Vector>
void FbxWriteValue(FbxIO& io, const Vector& value) {
    if constexpr (std::is_same_v<Vector, FbxDouble4x4>) {
        // Each row comes back to this template as a vector of four, so a matrix puts 16 numbers
        // into the record, row by row.
        for (int row = 0; row < 4; ++row)
            FbxWriteValue(io, value[row]);
    } else {
        // The count comes from the size: 24 bytes for FbxDouble3 make 3 values.
        io.FieldWriteDn(&value[0], sizeof(Vector) / sizeof(double));
    }
}

// -- Reading. False for a text that is no such value. --

inline bool FbxReadValue(FbxIO& io, std::int8_t& value) {
    value = io.FieldReadByte();
    return true;
}
inline bool FbxReadValue(FbxIO& io, std::uint8_t& value) {
    value = io.FieldReadUByte();
    return true;
}
inline bool FbxReadValue(FbxIO& io, std::int16_t& value) {
    value = io.FieldReadShort();
    return true;
}
inline bool FbxReadValue(FbxIO& io, std::uint16_t& value) {
    value = io.FieldReadUShort();
    return true;
}
inline bool FbxReadValue(FbxIO& io, std::int32_t& value) {
    value = io.FieldReadI();
    return true;
}
inline bool FbxReadValue(FbxIO& io, std::uint32_t& value) {
    value = io.FieldReadUI();
    return true;
}
inline bool FbxReadValue(FbxIO& io, std::int64_t& value) {
    value = io.FieldReadLL();
    return true;
}
inline bool FbxReadValue(FbxIO& io, std::uint64_t& value) {
    value = io.FieldReadULL();
    return true;
}
inline bool FbxReadValue(FbxIO& io, float& value) {
    value = io.FieldReadF();
    return true;
}
inline bool FbxReadValue(FbxIO& io, double& value) {
    value = io.FieldReadD();
    return true;
}
// The nearest one: text keeps seven digits, and rounding toward zero would lose a step at each save.
inline bool FbxReadValue(FbxIO& io, FbxHalfFloat& value) {
    const float read = io.FieldReadF();
    // The conversion rounds toward zero, so the candidates are this value and the next bit
    // pattern, which lies further from zero for both signs. A stored 0.10003662 may stand in text
    // as 0.1000366; that converts to 0.09997559, but the neighbour 0.10003662 is far closer and
    // wins. An exact value has distance 0 and stays.
    value = FbxHalfFloat(read);
    const float below = value.value();
    const float above = FbxHalfFloat::HFtoF(static_cast<std::uint16_t>(value.internal_value() + 1));
    // Also false next to infinity.
    if (std::abs(above - read) < std::abs(read - below)) value = FbxHalfFloat(above);
    return true;
}
inline bool FbxReadValue(FbxIO& io, FbxString& value) {
    value = io.FieldReadS();
    return true;
}
inline bool FbxReadValue(FbxIO& io, FbxTime& value) {
    value = io.FieldReadT();
    return true;
}
inline bool FbxReadValue(FbxIO& io, FbxDistance& value) {
    // Read in a statement of its own, because the order in which arguments are evaluated isn't
    // fixed, and the number stands before the unit name.
    const float number = io.FieldReadF();
    value = FbxDistance(number, io.FieldReadS());
    return true;
}
inline bool FbxReadValue(FbxIO& io, FbxDateTime& value) {
    // The one reader here that can answer false; the others take whatever the container gives
    // them.
    return value.fromString(io.FieldReadS());
}
template <class Vector>
requires kIsFbxVector<Vector>
bool FbxReadValue(FbxIO& io, Vector& value) {
    if constexpr (std::is_same_v<Vector, FbxDouble4x4>) {
        // The answers of the rows can be dropped, since a row of four doubles is read with true in
        // every case.
        for (int row = 0; row < 4; ++row)
            FbxReadValue(io, value[row]);
    } else {
        // Has to ask for as many numbers as the writer put there, or the next read from this
        // record starts at the wrong value.
        io.FieldReadDn(&value[0], sizeof(Vector) / sizeof(double));
    }
    return true;
}

}  // namespace fbxsdk
