// How a class declares its properties: one constant table, walked by one function.
//
//     void FbxLamp::ConstructProperties(bool forceSet) {
//         FbxObject::ConstructProperties(forceSet);
//         static constexpr FbxPropertyRow kRows[] = {
//             {FbxMember<&FbxLamp::Power>, "Power", &FbxDoubleDT, 60.0, FbxPropertyFlags::eAnimatable},
//             {FbxMember<&FbxLamp::Shape>, "Shape", &FbxEnumDT, eRound, 0, {"Round", "Square"}},
//             {FbxMember<&FbxLamp::Angle>, "Angle", &FbxDoubleDT, 45.0, 0, {}, {0.0, 90.0}},
//             {FbxMember<&FbxLamp::Maker>, "Maker", &FbxStringDT},
//         };
//         FbxDeclareProperties(*this, forceSet, kRows);
//     }
//
// The first object of a class creates the properties. From the second one on the members are bound to what
// the class already has, row by row, without looking up a single name; the table must therefore be static.
// Two classes must not share a name, not even in unnamed namespaces: g++ merges their members' accessors.
#pragma once

#include <cstdint>
#include <initializer_list>
#include <span>
#include <type_traits>

#include "fbxsdk/base/fbxtime.h"
#include "fbxsdk/base/fbxvectortemplate.h"
#include "fbxsdk/base/fwd.h"
#include "fbxsdk/objects/fbxproperty.h"

namespace fbxsdk {

// The member of an object that a row is bound to.
using FbxPropertyMember = FbxProperty& (*)(FbxObject& object);

template <auto Member>
struct FbxPropertyMemberOf;
template <class Class, class Property, Property Class::*Member>
struct FbxPropertyMemberOf<Member> {
    static FbxProperty& Get(FbxObject& object) { return static_cast<Class&>(object).*Member; }
};
template <auto Member>
inline constexpr FbxPropertyMember FbxMember = &FbxPropertyMemberOf<Member>::Get;

// The default value of a row. `{}` leaves the zero or empty value of the data type; a reference has no other.
struct FbxPropertyDefault {
    constexpr FbxPropertyDefault() : mInt(0) {}
    constexpr FbxPropertyDefault(bool value) : mType(eFbxBool), mBool(value) {}
    constexpr FbxPropertyDefault(int value) : mType(eFbxInt), mInt(value) {}
    constexpr FbxPropertyDefault(std::uint64_t value) : mType(eFbxULongLong), mULongLong(value) {}
    constexpr FbxPropertyDefault(float value) : mType(eFbxFloat), mFloat(value) {}
    constexpr FbxPropertyDefault(double value) : mType(eFbxDouble), mDouble{value} {}
    constexpr FbxPropertyDefault(double x, double y) : mType(eFbxDouble2), mDouble{x, y} {}
    constexpr FbxPropertyDefault(double x, double y, double z) : mType(eFbxDouble3), mDouble{x, y, z} {}
    constexpr FbxPropertyDefault(double x, double y, double z, double w)
        : mType(eFbxDouble4), mDouble{x, y, z, w} {}
    constexpr FbxPropertyDefault(const FbxDouble3& v) : FbxPropertyDefault(v[0], v[1], v[2]) {}
    constexpr FbxPropertyDefault(const char* text) : mType(eFbxString), mText(text) {}
    constexpr FbxPropertyDefault(FbxTime time) : mType(eFbxTime), mLongLong(time.Get()) {}
    template <class T>
    requires std::is_enum_v<T>
    constexpr FbxPropertyDefault(T value) : mType(eFbxEnum), mInt(static_cast<int>(value)) {}

    EFbxType mType = eFbxUndefined;
    union {
        bool mBool;
        int mInt;
        std::int64_t mLongLong;
        std::uint64_t mULongLong;
        float mFloat;
        double mDouble[4];
        const char* mText;
    };
};

// Hard limits; `{}` sets none.
struct FbxPropertyLimits {
    constexpr FbxPropertyLimits() = default;
    constexpr FbxPropertyLimits(double minimum, double maximum)
        : mActive(true), mMinimum(minimum), mMaximum(maximum) {}

    bool mActive = false;
    double mMinimum = 0.0;
    double mMaximum = 0.0;
};

// A member without a row stays invalid: setting it does nothing, and the compiler says nothing.
struct FbxPropertyRow {
    FbxPropertyMember member;  // null for a property without a member
    const char* name;
    const FbxDataType* dataType;
    FbxPropertyDefault defaultValue = {};
    int flags = FbxPropertyFlags::eNone;
    std::initializer_list<const char*> enumTexts = {};  // the first stands for 0
    FbxPropertyLimits limits = {};
    const char* parent = nullptr;  // the name of the top-level property that it lies under
};

// Finds or creates the table's properties on the object and binds its members to them. A row without default
// value and value type (a compound) isn't marked as static.
void FbxDeclareProperties(FbxObject& object, bool forceSet, std::span<const FbxPropertyRow> rows);

// A reference that every object of a class has for itself, behind the properties of the class.
struct FbxReferenceRow {
    const char* name;
    int userTag;
};

// Adds the table's references below the object's root and answers the first; the others have the ids behind
// it. All objects of the class share their descriptions, so the table must be static. A reference clone reads
// those of its original.
FbxProperty FbxAddReferences(FbxObject& object, std::span<const FbxReferenceRow> rows);

}  // namespace fbxsdk
