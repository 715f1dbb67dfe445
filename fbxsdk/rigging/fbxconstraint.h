// The base of the constraints: objects that drive a constrained object from weighted sources. A constraint
// solves nothing: it is a record of properties, and of the objects connected to them, which applications
// interpret. It owns none of these objects. One that is made with the manager is in no scene, and files lack
// it: create it in the scene. One thread at a time.
#pragma once

#include "fbxsdk/objects/fbxobject.h"
#include "fbxsdk/objects/fbxpropertyt.h"

namespace fbxsdk {

class FbxConstraint : public FbxObject {
    FBX_OBJECT(FbxConstraint, FbxObject);

public:
    enum EType : int {
        eUnknown = 0,
        ePosition = 1,
        eRotation = 2,
        eScale = 3,
        eParent = 4,
        eSingleChainIK = 5,
        eAim = 6,
        eCharacter = 7,
        eCustom = 8
    };

    // The properties that belong to one source are named after it, with these at the end.
    static constexpr const char* kWeightSuffix = ".Weight";
    static constexpr const char* kTranslationOffsetSuffix = ".Offset T";
    static constexpr const char* kRotationOffsetSuffix = ".Offset R";

    virtual EType GetConstraintType() const { return eUnknown; }
    // Null for the kinds that don't have one object of that role.
    virtual FbxObject* GetConstrainedObject() const { return nullptr; }
    virtual int GetConstraintSourceCount() const { return 0; }
    // Null for a bad index.
    virtual FbxObject* GetConstraintSource(int) const { return nullptr; }

    // The source had another name: the properties that are named after it get the new one. Where another of
    // `sources` still has the former name, these are copied; where one has the new name, both share its own.
    void FollowSourceName(const FbxProperty& sources, const FbxObject& source, const FbxString& former);

    // The weight that the source was added with; 100 for null and for an object that never was one.
    double GetSourceWeight(const FbxObject* source) const;

    FbxPropertyT<bool> Active;
    FbxPropertyT<bool> Lock;
    // That of the whole constraint, on the scale of the sources' weights: 100 is all of it.
    FbxPropertyT<double> Weight;

protected:
    void ConstructProperties(bool forceSet) override;
    // The property that holds any number of sources with weights; null for kinds without one.
    virtual const FbxProperty* GetWeightedSources() const { return nullptr; }
    // Connects the object to a property that holds any number of them, once, and sets its weight.
    void AddWeightedSource(FbxProperty& sources, FbxObject* object, double weight);
};

// The name of the constraint's property that holds a source's weight. Sources of equal name share it.
FbxString GetWeightPropertyName(const FbxObject* source);
// Sets the source's weight on the constraint, in a property that is made when it is missing.
void CreateWeightPropertyForSourceObject(FbxObject* constraint, const FbxObject* source, double weight);

}  // namespace fbxsdk
