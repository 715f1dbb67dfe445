// What the constraints with one constrained object and any number of weighted sources have in common; and
// what those have in common that work on one kind of value, axis by axis. Neither is a class that files or
// the class registry know: they give their properties the names of the kind.
#pragma once

#include "fbxsdk/rigging/fbxconstraint.h"

namespace fbxsdk {

class FbxConstraintWithSources : public FbxConstraint {
public:
    // Null clears it.
    void SetConstrainedObject(FbxObject* object) { ConstrainedObject.Set(object); }
    FbxObject* GetConstrainedObject() const override { return ConstrainedObject.Get(); }

    // An object that is a source already keeps its place and takes the new weight; null is passed over.
    virtual void AddConstraintSource(FbxObject* object, double weight = 100.0) {
        AddWeightedSource(Source, object, weight);
    }
    int GetConstraintSourceCount() const override { return Source.GetSrcObjectCount(); }
    FbxObject* GetConstraintSource(int index) const override { return Source.GetSrcObject(index); }

    FbxPropertyT<FbxObject*> ConstrainedObject;
    // Every source is connected to it, in their order.
    FbxPropertyT<FbxObject*> Source;

protected:
    using FbxConstraint::FbxConstraint;
    const FbxProperty* GetWeightedSources() const override { return &Source; }
};

class FbxConstraintByAxis : public FbxConstraintWithSources {
public:
    FbxPropertyT<bool> AffectX;
    FbxPropertyT<bool> AffectY;
    FbxPropertyT<bool> AffectZ;

protected:
    using FbxConstraintWithSources::FbxConstraintWithSources;
    void ConstructProperties(bool forceSet) override;
};

}  // namespace fbxsdk
