/*
 * Describes animatable values to callers that hold them as raw memory: each type object knows its
 * value's size and number of doubles, and can reset, parse, print and compare it. Constructing a
 * type object also enters it in a process-wide table sorted by name, which the lookups by name
 * search by halves. The concrete types share a few families, for single numbers, times and tuples
 * of doubles, and differ within a family mainly by name, member names and identity. The static
 * definitions at the end build the built-in types, and their order matters.
 */
#include "fbxsdk/curves/kdatatype.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <string>

#include "fbxsdk/base/fbxtime.h"

namespace fbxsdk {

// Zero before any initialiser runs, so that the instances below can register themselves.
KDataType* KDataType::smDataTypes[kMaxDataTypes];
int KDataType::smDataTypesCount;

// With the table full, the type is dropped silently and the caller isn't told. Names aren't
// checked for duplicates, so two types of one name can stand side by side.
static void Register(KDataType* type) {
    if (KDataType::smDataTypesCount >= KDataType::kMaxDataTypes) return;
    KDataType::smDataTypes[KDataType::smDataTypesCount++] = type;
    // Lookup by name relies on this order. Sorting moves entries, so an index obtained earlier may
    // mean another type after a registration.
    std::sort(
        KDataType::smDataTypes, KDataType::smDataTypes + KDataType::smDataTypesCount,
        [](const KDataType* a, const KDataType* b) { return std::strcmp(a->GetName(), b->GetName()) < 0; });
}

// Registration happens before the derived constructor has set the layout, which works because
// sorting needs nothing but the name, already stored by then. The name must outlive the type.
KDataType::KDataType(const char* name, bool registerType) : mName(name), mBase(this) {
    if (registerType) Register(this);
}

// The base class knows no value layout, so its versions of these operations refuse and leave the
// memory untouched.
bool KDataType::Init(void*) {
    return false;
}
bool KDataType::Set(const char*, void*) {
    return false;
}
bool KDataType::Get(char*, int, void*) const {
    return false;
}
const char* KDataType::GetMemberName(int) const {
    return nullptr;
}

void KDataType::SetLayout(int size, int memberCount, KDataType* base) {
    mSize = size;
    mMemberCount = memberCount;
    // The family's own instance is made first, and is its own base.
    mBase = base ? base : this;
}

// Even a matrix or colour is made of plain numbers; the time type is the exception and answers
// with itself.
KDataType* KDataType::GetMemberDataType() {
    return this == KDataTypeTime::DataType ? KDataTypeTime::DataType : KDataTypeNumber::DataType;
}

// Decided by identity, not by family: Real and Integer are both numbers with the same storage, but
// Integer alone of the two is ordinal.
bool KDataType::IsOrdinal() const {
    return this == KDataTypeBool::DataType || this == KDataTypeAction::DataType ||
           this == KDataTypeInteger::DataType || this == KDataTypeEnum::DataType ||
           this == KDataTypeCameraIndex::DataType || this == KDataTypeVisibility::DataType;
}

bool KDataType::IsEqual(const void* a, const void* b, double tolerance) const {
    // A value without double members, such as a time, can't be compared by tolerance, so its bytes
    // must match exactly.
    if (this == KDataTypeTime::DataType || mMemberCount < 1) {
        return std::memcmp(a, b, static_cast<std::size_t>(mSize)) == 0;
    }
    const auto* first = static_cast<const double*>(a);
    const auto* second = static_cast<const double*>(b);
    for (int i = 0; i < mMemberCount; ++i) {
        // A difference equal to the tolerance still passes: 3.0 and 3.5 are equal at 0.5 but not
        // at 0.4.
        if (std::abs(first[i] - second[i]) > tolerance) return false;
    }
    return true;
}

KDataType* KDataType::DataTypesAdd(KDataType* type) {
    // Looked up before registering, since afterwards the search could find the new type itself.
    // The earlier type stays in the table, and the result doesn't tell whether the new one found
    // room.
    KDataType* known = KDataTypeGet(type->GetName());
    Register(type);
    return known;
}

int KDataTypeGetCount() {
    return KDataType::smDataTypesCount;
}
// The index isn't checked: it must lie from 0 to the count minus 1.
KDataType* KDataTypeGet(int index) {
    return KDataType::smDataTypes[index];
}

// Has the form that qsort and bsearch expect: the arguments point to table entries, which are
// pointers themselves, hence the double indirection.
int DataTypeNameCompare(const void* a, const void* b) {
    return std::strcmp((*static_cast<KDataType* const*>(a))->GetName(),
                       (*static_cast<KDataType* const*>(b))->GetName());
}

KDataType* KDataTypeGet(const char* name) {
    if (!name) return nullptr;
    // An alias without a table entry of its own, so it has to be caught before the search.
    if (std::strcmp(name, "Trigger") == 0) return KDataTypeAction::DataType;
    KDataType** const end = KDataType::smDataTypes + KDataType::smDataTypesCount;
    // Finds the first name not less than the one sought, which may be a different name or the end;
    // both are ruled out below.
    KDataType** const found = std::lower_bound(
        KDataType::smDataTypes, end, name,
        [](const KDataType* type, const char* text) { return std::strcmp(type->GetName(), text) < 0; });
    return found != end && std::strcmp((*found)->GetName(), name) == 0 ? *found : nullptr;
}

// --- Text forms ---

static void AppendNumber(std::string& text, double value) {
    char digits[330];  // the longest double with two decimals takes 313
    // to_chars writes no end mark, so the returned pointer gives the length. Two decimals lose
    // precision: 0.126 becomes 0.13.
    text.append(digits,
                std::to_chars(digits, digits + sizeof digits, value, std::chars_format::fixed, 2).ptr);
}

static bool CopyText(const std::string& from, char* to, int capacity) {
    // Must come first: a capacity of 0 would wrap around in the subtraction below and allow a copy
    // of the full length.
    if (capacity < 1) return false;
    // Cutting still counts as success: "12.50" with a capacity of 4 becomes "12." and the caller
    // gets true.
    const std::size_t length = std::min(from.size(), static_cast<std::size_t>(capacity) - 1);
    std::memcpy(to, from.data(), length);
    to[length] = '\0';
    return true;
}

KDataTypeNumber::KDataTypeNumber(const char* name) : KDataType(name, true) {
    // DataType here is the Number instance even when a derived type such as Real is being built,
    // so that becomes its base.
    SetLayout(sizeof(double), 1, DataType);
}

bool KDataTypeNumber::Init(void* value) {
    *static_cast<double*>(value) = 0.0;
    return true;
}

// Text that doesn't start with a number gives 0 and still reports success.
bool KDataTypeNumber::Set(const char* text, void* value) {
    *static_cast<double*>(value) = std::strtod(text, nullptr);
    return true;
}

bool KDataTypeNumber::Get(char* text, int capacity, void* value) const {
    std::string number;
    AppendNumber(number, *static_cast<double*>(value));
    return CopyText(number, text, capacity);
}

KDataTypeTime::KDataTypeTime(const char* name) : KDataType(name, true) {
    // A member count of 0 marks the value as not made of doubles, which sends IsEqual to the byte
    // comparison.
    SetLayout(sizeof(FbxTime), 0, DataType);
}

bool KDataTypeTime::Init(void* value) {
    *static_cast<FbxTime*>(value) = FbxTime(0);
    return true;
}

bool KDataTypeTime::Set(const char* text, void* value) {
    static_cast<FbxTime*>(value)->SetTimeString(text);
    return true;
}

bool KDataTypeTime::Get(char* text, int capacity, void* value) const {
    // Keeps a negative capacity from turning into a huge unsigned size.
    if (capacity < 1) return false;
    static_cast<FbxTime*>(value)->GetTimeString(text, static_cast<std::size_t>(capacity), 5);
    return true;
}

const char* KDataTypeTime::GetMemberName(int) const {
    return "?";
}

// The family is passed in because each tuple family has its own DataType, which this shared
// constructor can't name.
KDataTypeTuple::KDataTypeTuple(const char* name, int memberCount, KDataType* family) : KDataType(name, true) {
    SetLayout(memberCount * static_cast<int>(sizeof(double)), memberCount, family);
}

bool KDataTypeTuple::Init(void* value) {
    std::fill_n(static_cast<double*>(value), GetMemberCount(), 0.0);
    return true;
}

// Members are stored as they are read, so a failure can leave the value half changed: "{1,2}" for
// a vector stores 1 and 2, then fails because a comma was due. Text after the closing brace is
// ignored.
bool KDataTypeTuple::Set(const char* text, void* value) {
    if (*text++ != '{') return false;
    for (int i = 0; i < GetMemberCount(); ++i) {
        char* end;
        const double number = std::strtod(text, &end);
        if (end == text) return false;
        static_cast<double*>(value)[i] = number;
        // The separator must follow the number directly; a space before it fails, while strtod
        // skips spaces before a number.
        if (*end != (i + 1 < GetMemberCount() ? ',' : '}')) return false;
        text = end + 1;
    }
    return true;
}

// A vector of 1, 2 and 3 gives "{1.00,2.00,3.00}", which needs a capacity of 17 with the end mark.
bool KDataTypeTuple::Get(char* text, int capacity, void* value) const {
    std::string tuple;
    for (int i = 0; i < GetMemberCount(); ++i) {
        tuple += i == 0 ? '{' : ',';
        AppendNumber(tuple, static_cast<double*>(value)[i]);
    }
    return CopyText(tuple + '}', text, capacity);
}

KDataTypeVector::KDataTypeVector(const char* name) : KDataTypeTuple(name, 3, DataType) {}
KDataTypeVector4::KDataTypeVector4(const char* name) : KDataTypeTuple(name, 4, DataType) {}
KDataTypeMatrix::KDataTypeMatrix(const char* name) : KDataTypeTuple(name, 16, DataType) {}

// --- Member names ---

template <int Count>
static const char* NameAt(const char* const (&names)[Count], int index) {
    // Count is deduced from the braced list at the call. The list is temporary, but the names are
    // literals, so the returned pointer stays valid.
    return index >= 0 && index < Count ? names[index] : "?";
}

const char* KDataTypeVector::GetMemberName(int index) const {
    return NameAt({"x", "y", "z"}, index);
}
const char* KDataTypeVector4::GetMemberName(int index) const {
    return NameAt({"x", "y", "z", "w"}, index);
}
const char* KDataTypeColor::GetMemberName(int index) const {
    return NameAt({"r", "g", "b"}, index);
}
const char* KDataTypeColorAndAlpha::GetMemberName(int index) const {
    return NameAt({"r", "g", "b", "a"}, index);
}
// The value still has the three doubles of a vector; the third has no name here and yields "?".
const char* KDataTypeTranslationUV::GetMemberName(int index) const {
    return NameAt({"U", "V"}, index);
}
const char* KDataTypeScalingUV::GetMemberName(int index) const {
    return NameAt({"U", "V"}, index);
}
const char* KDataTypeColorHSB::GetMemberName(int index) const {
    return NameAt({"H", "S", "B"}, index);
}

// --- The built-in types, families first. They live as long as the process. ---

#define FBX_LEGACY_DATA_TYPE(Class, Name) KDataType* Class::DataType = new Class(Name);

// Definitions in one source file are initialised from top to bottom. Were Real built before
// Number, it would find a null family pointer and become its own base. The 47 types here leave 3
// free places in the table.
FBX_LEGACY_DATA_TYPE(KDataTypeNumber, "Number")
FBX_LEGACY_DATA_TYPE(KDataTypeTime, "Time")
FBX_LEGACY_DATA_TYPE(KDataTypeVector, "Vector")
FBX_LEGACY_DATA_TYPE(KDataTypeVector4, "Vector4")
FBX_LEGACY_DATA_TYPE(KDataTypeMatrix, "Matrix")
FBX_LEGACY_DATA_TYPE(KDataTypeReal, "Real")
FBX_LEGACY_DATA_TYPE(KDataTypeInteger, "Integer")
FBX_LEGACY_DATA_TYPE(KDataTypeFloat, "Float")
FBX_LEGACY_DATA_TYPE(KDataTypeAction, "Action")
FBX_LEGACY_DATA_TYPE(KDataTypeIntensity, "Intensity")
FBX_LEGACY_DATA_TYPE(KDataTypeConeAngle, "Cone angle")
FBX_LEGACY_DATA_TYPE(KDataTypeFog, "Fog")
FBX_LEGACY_DATA_TYPE(KDataTypeShape, "Shape")
FBX_LEGACY_DATA_TYPE(KDataTypeFieldOfView, "FieldOfView")
FBX_LEGACY_DATA_TYPE(KDataTypeFieldOfViewX, "FieldOfViewX")
FBX_LEGACY_DATA_TYPE(KDataTypeFieldOfViewY, "FieldOfViewY")
FBX_LEGACY_DATA_TYPE(KDataTypeOpticalCenterX, "OpticalCenterX")
FBX_LEGACY_DATA_TYPE(KDataTypeOpticalCenterY, "OpticalCenterY")
FBX_LEGACY_DATA_TYPE(KDataTypeRoll, "Roll")
FBX_LEGACY_DATA_TYPE(KDataTypeCameraIndex, "Camera Index")
FBX_LEGACY_DATA_TYPE(KDataTypeTimeWarp, "TimeWarp")
FBX_LEGACY_DATA_TYPE(KDataTypeVisibility, "Visibility")
FBX_LEGACY_DATA_TYPE(KDataTypeBool, "Bool")
FBX_LEGACY_DATA_TYPE(KDataTypeEnum, "Enum")
FBX_LEGACY_DATA_TYPE(KDataTypeColor, "Color")
FBX_LEGACY_DATA_TYPE(KDataTypeColorAndAlpha, "ColorAndAlpha")
FBX_LEGACY_DATA_TYPE(KDataTypeTranslationUV, "Translation UV")
FBX_LEGACY_DATA_TYPE(KDataTypeScalingUV, "Scaling UV")
FBX_LEGACY_DATA_TYPE(KDataTypeColorHSB, "HSB")
FBX_LEGACY_DATA_TYPE(KDataTypeTranslation, "Translation")
FBX_LEGACY_DATA_TYPE(KDataTypeScaling, "Scaling")
FBX_LEGACY_DATA_TYPE(KDataTypeRotation, "Rotation")
FBX_LEGACY_DATA_TYPE(KDataTypeLclTranslation, "Lcl Translation")
FBX_LEGACY_DATA_TYPE(KDataTypeLclScaling, "Lcl Scaling")
FBX_LEGACY_DATA_TYPE(KDataTypeLclRotation, "Lcl Rotation")
FBX_LEGACY_DATA_TYPE(KDataTypeMatrixTranslation, "Matrix Translation")
FBX_LEGACY_DATA_TYPE(KDataTypeMatrixScaling, "Matrix Scaling")
FBX_LEGACY_DATA_TYPE(KDataTypeMatrixRotation, "Matrix Rotation")
FBX_LEGACY_DATA_TYPE(KDataTypeMatrixTransformation, "Matrix Transformation")
FBX_LEGACY_DATA_TYPE(KDataTypeOrientation, "Orientation")
FBX_LEGACY_DATA_TYPE(KDataTypeLookAt, "Look at")
FBX_LEGACY_DATA_TYPE(KDataTypeQuaternion, "Quaternion")
FBX_LEGACY_DATA_TYPE(KDataTypeLclQuaternion, "Lcl Quaternion")
FBX_LEGACY_DATA_TYPE(KDataTypeOcclusion, "Occlusion")
FBX_LEGACY_DATA_TYPE(KDataTypeWeight, "Weight")
FBX_LEGACY_DATA_TYPE(KDataTypeIKReachTranslation, "IK Reach Translation")
FBX_LEGACY_DATA_TYPE(KDataTypeIKReachRotation, "IK Reach Rotation")

#undef FBX_LEGACY_DATA_TYPE

}  // namespace fbxsdk
