/*
 * Converts a value between types known by their codes at run time. FbxTypeCopy merges the two
 * enumeration codes, checks the range, and serves text and blob destinations first, since those
 * accept nearly every source. Other destinations are chosen by the source: vectors, texts, times,
 * distances and dates have rules of their own, and the rest goes to CopyNumber, which a table of
 * permitted pairs guards. A false result means that the pair has no conversion or that a text
 * could not be read. Destinations must already be live objects of their type, because strings,
 * blobs and distances are assigned to.
 */
#include "fbxsdk/objects/fbxtypecopy.h"

#include <cstdio>
#include <cstring>
#include <type_traits>

#include "fbxsdk/base/fbxnumbers.h"
#include "fbxsdk/objects/fbxtypeof.h"
#include "fbxsdk/objects/fbxtypevisit.h"

namespace fbxsdk {

namespace {

// One bit for each type code, so codes must stay below 32 to fit the mask.
template <class... Types>
constexpr std::uint32_t Set(Types... types) {
    return ((1u << types) | ...);
}

constexpr std::uint32_t kInts = Set(eFbxInt, eFbxEnum);
constexpr std::uint32_t kBytes = Set(eFbxChar, eFbxUChar);
constexpr std::uint32_t kShorts = Set(eFbxShort, eFbxUShort);
constexpr std::uint32_t kLongLongs = Set(eFbxLongLong, eFbxULongLong);
// eFbxFloat is left out here because 64-bit integers convert to these types but not to it.
constexpr std::uint32_t kDoubles = Set(eFbxHalfFloat, eFbxDouble, eFbxDouble2, eFbxDouble3);
constexpr std::uint32_t kFloats = kDoubles | Set(eFbxFloat);

// What each kind of number converts to, besides a text and a blob. Both enumerations count as eFbxEnum.
constexpr std::uint32_t NumberDestinations(EFbxType source) {
    // The table isn't symmetric. An eFbxUShort goes to eFbxUShort but neither to eFbxShort nor to
    // the byte types, whereas an eFbxInt goes to all of them. A source that is no number gets an
    // empty set, which refuses every destination.
    switch (source) {
        case eFbxChar:
        case eFbxUChar:
        case eFbxInt:
        case eFbxEnum:
        case eFbxBool:
            return kInts | Set(eFbxUInt, eFbxBool) | kBytes | kShorts | kLongLongs | kFloats;
        case eFbxShort:
            return kInts | Set(eFbxUInt, eFbxBool) | kShorts | kLongLongs | kFloats;
        case eFbxUShort:
            return kInts | Set(eFbxUInt, eFbxBool, eFbxUShort) | kLongLongs | kFloats;
        case eFbxUInt:
            return kInts | Set(eFbxUInt, eFbxBool) | kLongLongs | kFloats;
        case eFbxLongLong:
        case eFbxULongLong:
            return kInts | Set(eFbxUInt, eFbxBool) | kLongLongs | kDoubles;
        case eFbxHalfFloat:
            return kFloats;
        case eFbxFloat:
        case eFbxDouble:
            return kInts | Set(eFbxUInt, eFbxBool) | kBytes | kShorts | kLongLongs | kFloats;
        default:
            return 0;
    }
}

// Copying the bytes makes no demand on the alignment of the source.
template <class T>
T Load(const void* source) {
    T value;
    std::memcpy(&value, source, sizeof(T));
    return value;
}

// Writes sizeof(T) bytes, so the caller has to pass exactly the type that the destination stores.
// The constant true lets callers store and report success in one statement.
template <class T>
bool Store(void* destination, const T& value) {
    std::memcpy(destination, &value, sizeof(T));
    return true;
}

// Values from 2^63 on don't fit a signed 64-bit integer, so 2^63 is taken off before the
// conversion and put back as the top bit: 2^63 + 2048 converts 2048 and gives 0x8000000000000800.
// Smaller values, and NaN by way of the negated test, take the signed conversion.
std::uint64_t TruncateUnsigned(double value) {
    if (!(value >= 0x1p63)) return std::uint64_t(FbxToInt64(value));
    return std::uint64_t(FbxToInt64(value - 0x1p63)) ^ (std::uint64_t{1} << 63);
}

// Joins the numbers with commas and no blanks. The first is read before the loop, so count must be
// at least 1.
FbxString FloatsText(const double* values, int count) {
    FbxString text(values[0]);
    for (int i = 1; i < count; ++i) {
        text += ',';
        text += values[i];
    }
    return text;
}

// Byte types come out as numbers, not characters: 65 gives "65". The longest results, such as
// -9223372036854775808, take 20 characters and the final null, which fit the buffer.
template <class Int>
FbxString IntegerText(Int value) {
    char text[24];
    if constexpr (std::is_signed_v<Int>) {
        std::snprintf(text, sizeof(text), "%lld", static_cast<long long>(value));
    } else {
        std::snprintf(text, sizeof(text), "%llu", static_cast<unsigned long long>(value));
    }
    return text;
}

// Stores a number as the given type. The bool test comes first and looks at the unconverted value,
// so 0.5 becomes 1 instead of being cut to 0.
template <class Number>
bool CopyNumber(void* destination, EFbxType type, Number value) {
    if (type == eFbxBool) return Store(destination, std::uint8_t(value != 0));
    if constexpr (std::is_floating_point_v<Number>) {
        switch (type) {
            case eFbxChar:
            case eFbxUChar:
                // Goes through a 32-bit integer and keeps the low byte, so 300.0 is stored as 44.
                // Signed and unsigned destinations get the same bits.
                return Store(destination, std::uint8_t(FbxToInt32(value)));
            case eFbxShort:
            case eFbxUShort:
                return Store(destination, std::uint16_t(FbxToInt32(value)));
            case eFbxInt:
            case eFbxEnum:
                return Store(destination, FbxToInt32(value));
            case eFbxUInt:
                // The 64-bit step makes room for the upper half of the range: 3000000000.0 doesn't
                // fit a signed 32-bit integer.
                return Store(destination, std::uint32_t(FbxToInt64(value)));
            case eFbxLongLong:
                return Store(destination, FbxToInt64(value));
            case eFbxULongLong:
                return Store(destination, TruncateUnsigned(value));
            default:
                break;
        }
    } else {
        // Widened by its own sign; the narrower ones keep the low bits.
        const auto bits = static_cast<std::uint64_t>(value);
        // An int of -2 thus gives 65534 as eFbxUShort and 18446744073709551614 as eFbxULongLong.
        switch (type) {
            case eFbxChar:
            case eFbxUChar:
                return Store(destination, std::uint8_t(bits));
            case eFbxShort:
            case eFbxUShort:
                return Store(destination, std::uint16_t(bits));
            case eFbxInt:
            case eFbxEnum:
            case eFbxUInt:
                return Store(destination, std::uint32_t(bits));
            case eFbxLongLong:
            case eFbxULongLong:
                return Store(destination, bits);
            default:
                break;
        }
    }
    // Reached for floating-point destinations, which both switches above leave alone.
    const double number = static_cast<double>(value);
    switch (type) {
        case eFbxHalfFloat:
            return Store(destination, FbxHalfFloat(static_cast<float>(value)));
        case eFbxFloat:
            return Store(destination, static_cast<float>(value));
        case eFbxDouble:
            return Store(destination, number);
        // A single number fills every component: 5 becomes (5, 5).
        case eFbxDouble2:
            return Store(destination, FbxDouble2(number, number));
        case eFbxDouble3:
            return Store(destination, FbxDouble3(number, number, number));
        default:
            return false;
    }
}

// Checks the pair against the table, then loads the source as its C++ type for the template above.
// Without that check the template would also accept pairs that the table refuses, such as eFbxUInt
// to eFbxFloat.
bool CopyNumber(void* destination, EFbxType destinationType, const void* source, EFbxType sourceType) {
    if ((NumberDestinations(sourceType) >> destinationType & 1) == 0) return false;
    // The stored byte may be something other than 0 or 1. A byte of 7 stays 7 as a bool or an
    // integer, but becomes 1.0 as a floating-point number.
    if (sourceType == eFbxBool) {
        const auto byte = Load<std::uint8_t>(source);
        const bool toFloat = (kFloats >> destinationType & 1) != 0;
        if (destinationType == eFbxBool) return Store(destination, byte);
        return CopyNumber(destination, destinationType, toFloat ? std::uint8_t(byte != 0) : byte);
    }
    if (sourceType == eFbxHalfFloat) {
        // Copies the 16 bits as they are, without a detour through float.
        if (destinationType == eFbxHalfFloat) return Store(destination, Load<std::uint16_t>(source));
        return CopyNumber(destination, destinationType, Load<FbxHalfFloat>(source).value());
    }
    bool isCopied = false;
    // The type check keeps Load and CopyNumber from being instantiated for types that aren't plain
    // numbers; for those isCopied stays false.
    FbxVisitType(sourceType, [&]<class T>() {
        if constexpr (std::is_arithmetic_v<T>)
            isCopied = CopyNumber(destination, destinationType, Load<T>(source));
    });
    return isCopied;
}

// The text of any value that has one.
bool CopyToText(FbxString& text, const void* source, EFbxType type) {
    // Types whose text differs from a plain number come first; the visitor below handles the
    // remaining arithmetic ones. Bools must be caught here to become words.
    switch (type) {
        case eFbxBool:
            text = Load<std::uint8_t>(source) != 0 ? "true" : "false";
            return true;
        case eFbxHalfFloat:
            text = Load<FbxHalfFloat>(source).value();
            return true;
        case eFbxDouble2:
            text = FloatsText(static_cast<const double*>(source), 2);
            return true;
        case eFbxDouble3:
            text = FloatsText(static_cast<const double*>(source), 3);
            return true;
        case eFbxDouble4:
            text = FloatsText(static_cast<const double*>(source), 4);
            return true;
        // Reads the matrix as 16 doubles in a row, in storage order.
        case eFbxDouble4x4:
            text = FloatsText(static_cast<const double*>(source), 16);
            return true;
        case eFbxString:
            text = *static_cast<const FbxString*>(source);
            return true;
        case eFbxTime: {
            char buffer[128];
            text = Load<FbxTime>(source).GetTimeString(buffer, sizeof(buffer), 5, FbxTime::eDefaultMode,
                                                       FbxTime::eDefaultProtocol);
            return true;
        }
        case eFbxBlob:
            // A fixed marker instead of the content, so a blob can't be restored from its text.
            text = "<blob>";
            return true;
        case eFbxDistance:
            return FbxTypeCopy(text, *static_cast<const FbxDistance*>(source));
        case eFbxDateTime:
            text = static_cast<const FbxDateTime*>(source)->toString();
            return true;
        default:
            break;
    }
    // A type that isn't arithmetic leaves the text as it was and gives false.
    bool hasText = false;
    FbxVisitType(type, [&]<class T>() {
        if constexpr (std::is_arithmetic_v<T>) {
            hasText = true;
            if constexpr (std::is_integral_v<T>)
                text = IntegerText(Load<T>(source));
            else
                text = Load<T>(source);
        }
    });
    return hasText;
}

// Numbers, vectors and times go in as the raw bytes of their stored form, so a double gives 8
// bytes in the machine's byte order. The types refused at the top leave the blob unchanged.
bool CopyToBlob(FbxBlob& blob, const void* source, EFbxType type) {
    switch (type) {
        case eFbxUndefined:
        case eFbxReference:
        case eFbxDistance:
        case eFbxDateTime:
            return false;
        case eFbxBlob:
            blob = *static_cast<const FbxBlob*>(source);
            return true;
        case eFbxString: {
            const FbxString& text = *static_cast<const FbxString*>(source);
            // Takes the characters without the final null.
            blob.Assign(text.Buffer(), static_cast<int>(text.GetLen()));
            return true;
        }
        default: {
            const int size = static_cast<int>(FbxTypeSizeOf(type));
            if (size > 0) blob.Assign(source, size);
            return size > 0;
        }
    }
}

// Parses into a local first, so a text that can't be read leaves the destination untouched.
template <class T>
bool ReadText(void* destination, const FbxString& text) {
    T value;
    return FbxTypeCopyStr(value, text) && Store(destination, value);
}

// Reads a text as a bool, a date, an integer or a double. Half and single floats, vectors, times
// and distances aren't read from text and give false.
bool CopyText(void* destination, EFbxType type, const FbxString& text) {
    if (type == eFbxBool) return ReadText<bool>(destination, text);
    if (type == eFbxDateTime) return static_cast<FbxDateTime*>(destination)->fromString(text);
    bool isRead = false;
    FbxVisitType(type, [&]<class T>() {
        if constexpr (std::is_integral_v<T> || std::is_same_v<T, double>)
            isRead = ReadText<T>(destination, text);
    });
    return isRead;
}

// A single double receives the first component, and equal types are copied whole, 16 doubles for a
// matrix. Of the mixed pairs, only three and four components convert to each other. Any other pair
// keeps count at 0, so nothing is moved and the result is false.
bool CopyVector(double* destination, EFbxType destinationType, const double* source, EFbxType sourceType) {
    int count = 0;
    if (destinationType == eFbxDouble) {
        count = 1;
    } else if (destinationType == sourceType) {
        count = static_cast<int>(FbxTypeSizeOf(sourceType) / sizeof(double));
    } else if ((sourceType == eFbxDouble3 && destinationType == eFbxDouble4) ||
               (sourceType == eFbxDouble4 && destinationType == eFbxDouble3)) {
        // The fourth component of a larger destination keeps its old value: (1, 2, 3) copied over
        // (7, 8, 9, 1) gives (1, 2, 3, 1).
        count = 3;
    }
    // memmove also allows source and destination to be the same value.
    std::memmove(destination, source, std::size_t(count) * sizeof(double));
    return count > 0;
}

// Floating-point destinations get the bare internalValue(), without the unit; only another
// distance keeps both.
bool CopyDistance(void* destination, EFbxType type, const FbxDistance& distance) {
    switch (type) {
        case eFbxHalfFloat:
        case eFbxFloat:
        case eFbxDouble:
            return CopyNumber(destination, type, distance.internalValue());
        case eFbxDistance:
            *static_cast<FbxDistance*>(destination) = distance;
            return true;
        default:
            return false;
    }
}

// Lets the table and the switches name one enumeration code instead of two.
constexpr EFbxType WithoutVariant(EFbxType type) {
    return type == eFbxEnumM ? eFbxEnum : type;
}

}  // namespace

bool FbxTypeCopy(void* destination, EFbxType destinationType, const void* source, EFbxType sourceType) {
    const EFbxType to = WithoutVariant(destinationType);
    const EFbxType from = WithoutVariant(sourceType);
    // Has to come before CopyNumber shifts the mask by the destination code.
    if (to <= eFbxUndefined || to >= eFbxTypeCount || from <= eFbxUndefined || from >= eFbxTypeCount)
        return false;
    if (to == eFbxString) return CopyToText(*static_cast<FbxString*>(destination), source, from);
    if (to == eFbxBlob) return CopyToBlob(*static_cast<FbxBlob*>(destination), source, from);
    switch (from) {
        case eFbxDouble2:
        case eFbxDouble3:
        case eFbxDouble4:
        case eFbxDouble4x4:
            return CopyVector(static_cast<double*>(destination), to, static_cast<const double*>(source),
                              from);
        case eFbxString:
            return CopyText(destination, to, *static_cast<const FbxString*>(source));
        case eFbxTime:
            // As a number, a time is its seconds; besides text and blob, it otherwise converts
            // only to a time.
            if (to == eFbxDouble) return Store(destination, Load<FbxTime>(source).GetSecondDouble());
            return to == eFbxTime && Store(destination, Load<FbxTime>(source));
        case eFbxDistance:
            return CopyDistance(destination, to, *static_cast<const FbxDistance*>(source));
        case eFbxDateTime:
            return to == eFbxDateTime && Store(destination, Load<FbxDateTime>(source));
        // Blobs and references land here too, and are refused by their empty set in the table.
        default:
            return CopyNumber(destination, to, source, from);
    }
}

bool FbxTypeCopy(void* destination, EFbxType destinationType, const signed char& source) {
    return FbxTypeCopy(destination, destinationType, &source, eFbxChar);
}

bool FbxTypeCopy(void* destination, EFbxType destinationType, const unsigned char& source) {
    return FbxTypeCopy(destination, destinationType, &source, eFbxUChar);
}

bool FbxTypeCopy(void* destination, EFbxType destinationType, const float& source) {
    return FbxTypeCopy(destination, destinationType, &source, eFbxFloat);
}

// Passes the address of the first component, because CopyVector reads plain doubles.
bool FbxTypeCopy(void* destination, EFbxType destinationType, const FbxDouble2& source) {
    return FbxTypeCopy(destination, destinationType, source.Buffer(), eFbxDouble2);
}

bool FbxTypeCopy(void* destination, EFbxType destinationType, const FbxString& source) {
    return FbxTypeCopy(destination, destinationType, &source, eFbxString);
}

bool FbxTypeCopy(FbxString& text, const FbxDouble3& value) {
    return CopyToText(text, value.Buffer(), eFbxDouble3);
}

bool FbxTypeCopy(FbxString& text, const FbxDouble4& value) {
    return CopyToText(text, value.Buffer(), eFbxDouble4);
}

bool FbxTypeCopy(FbxString& text, const FbxDouble4x4& value) {
    return CopyToText(text, value[0].Buffer(), eFbxDouble4x4);
}

// Value, blank, unit name. CopyToText comes here for distances, so both routes give the same text.
bool FbxTypeCopy(FbxString& text, const FbxDistance& value) {
    text = FbxString(value.value()) + " " + value.unitName();
    return true;
}

}  // namespace fbxsdk
