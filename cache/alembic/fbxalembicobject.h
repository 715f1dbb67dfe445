// An object of an archive that can carry cache data: its properties in two flat lists, and when it has
// samples.
//
// The lists hold every property at any depth, each with those inside it before the next one beside it;
// channels know their property by its place there. One thread at a time.
#pragma once

#include <memory>
#include <vector>

#include "cache/ogawa/schemas.h"
#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/base/fbxtime.h"

// What an object answers by its schema. The constructor raises ogawa::Damage when it doesn't keep what the
// schema promises.
class AlembicObjectImp {
public:
    virtual ~AlembicObjectImp() = default;
    virtual ogawa::ObjectReaderPtr GetPtr() = 0;
    // From the object's own samples when it has at least two; else from those of the nearest transform above
    // it that has, as long as only transforms stand above it.
    virtual fbxsdk::FbxTime GetStartTime() const = 0;
    virtual fbxsdk::FbxTime GetEndTime() const = 0;
    virtual int GetNumSamples() const = 0;

    // For ogawa::IArrayProperty and ogawa::IScalarProperty. A place or a name that isn't there gives an
    // invalid one.
    template <class Property>
    int GetPropertyCount() const {
        return static_cast<int>(List<Property>().size());
    }
    template <class Property>
    Property GetProperty(int index) const {
        return index >= 0 && index < GetPropertyCount<Property>()
                   ? List<Property>()[static_cast<std::size_t>(index)]
                   : Property();
    }
    template <class Property>
    Property FindProperty(const fbxsdk::FbxString& name) const {
        for (const Property& property : List<Property>())
            if (name == property.getName().c_str()) return property;
        return Property();
    }

protected:
    void FindProps(const ogawa::ICompoundProperty& compound);

private:
    template <class Property>
    const std::vector<Property>& List() const {
        if constexpr (std::is_same_v<Property, ogawa::IArrayProperty>)
            return mArrays;
        else
            return mScalars;
    }

    std::vector<ogawa::IArrayProperty> mArrays;
    std::vector<ogawa::IScalarProperty> mScalars;
};

class FbxAlembicObject {
public:
    // Objects of other schemas than the six that are known have nothing to say.
    explicit FbxAlembicObject(const ogawa::IObject& object);

    ogawa::ObjectReaderPtr GetPtr() const { return mImp ? mImp->GetPtr() : nullptr; }
    fbxsdk::FbxTime GetStartTime() const { return mImp ? mImp->GetStartTime() : fbxsdk::FbxTime(0); }
    fbxsdk::FbxTime GetEndTime() const { return mImp ? mImp->GetEndTime() : fbxsdk::FbxTime(0); }
    int GetNumSamples() const { return mImp ? mImp->GetNumSamples() : 0; }
    template <class Property>
    int GetPropertyCount() const {
        return mImp ? mImp->GetPropertyCount<Property>() : 0;
    }
    template <class Property>
    Property GetProperty(int index) const {
        return mImp ? mImp->GetProperty<Property>(index) : Property();
    }
    ogawa::IArrayProperty FindProperty(const fbxsdk::FbxString& name) const {
        return mImp ? mImp->FindProperty<ogawa::IArrayProperty>(name) : ogawa::IArrayProperty();
    }

private:
    std::unique_ptr<AlembicObjectImp> mImp;
};
