// A property whose value type is known: what classes hold as their public members, bound to the object's
// properties while it is constructed (see fbxpropertydeclare.h).
#pragma once

#include "fbxsdk/objects/fbxproperty.h"

namespace fbxsdk {

template <class T>
class FbxPropertyT : public FbxProperty {
public:
    FbxPropertyT() = default;
    FbxPropertyT(const FbxPropertyT&) = default;
    explicit FbxPropertyT(const FbxProperty& property) : FbxProperty(property) {}

    // Finds or creates the property below the object's root and binds this member to it. A new one, and with
    // `forceSet` an existing one, gets the flags and the default value.
    FbxPropertyT& StaticInit(FbxObject* object, const char* name, const FbxDataType& dataType,
                             const T& defaultValue, bool forceSet, int flags = FbxPropertyFlags::eNone) {
        bool found = false;
        static_cast<FbxProperty&>(*this) = Create(object, dataType, name, "", true, &found);
        if (!found || forceSet) {
            ModifyFlag(flags, true);
            FbxProperty::Set(&defaultValue, FbxTypeOf<T>(), false);
        }
        ModifyFlag(FbxPropertyFlags::eStatic, true);
        return *this;
    }

    using FbxProperty::Get;
    using FbxProperty::Set;
    T Get() const { return FbxProperty::Get<T>(); }
    operator T() const { return Get(); }
    bool Set(const T& value) { return FbxProperty::Set(&value, FbxTypeOf<T>(), true); }
    FbxPropertyT& operator=(const T& value) {
        Set(value);
        return *this;
    }
    // It would bind this member to the other property: a value is taken over by `a = b.Get()`.
    FbxPropertyT& operator=(const FbxPropertyT&) = delete;

    T EvaluateValue(const FbxTime& time, bool forceEval = false) const {
        return FbxProperty::EvaluateValue<T>(time, forceEval);
    }
};

// A reference to an object: the value is the connected source object.
template <>
class FbxPropertyT<FbxObject*> : public FbxProperty {
public:
    FbxPropertyT() = default;
    FbxPropertyT(const FbxPropertyT&) = default;
    explicit FbxPropertyT(const FbxProperty& property) : FbxProperty(property) {}

    FbxPropertyT& StaticInit(FbxObject* object, const char* name, const FbxDataType& dataType,
                             FbxObject* defaultValue, bool forceSet, int flags = FbxPropertyFlags::eNone);

    // The object, or null.
    FbxObject* Get() const { return NotifyGet() ? GetSrcObject() : nullptr; }
    operator FbxObject*() const { return Get(); }
    // Connects the object in place of what was connected; null only disconnects.
    bool Set(FbxObject* object);
    FbxPropertyT& operator=(FbxObject* object) {
        Set(object);
        return *this;
    }
    FbxPropertyT& operator=(const FbxPropertyT&) = delete;
};

}  // namespace fbxsdk
