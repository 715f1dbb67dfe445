// The constrained object moves as if it were a child of the weighted sources. Each source has an offset, in
// two properties of the constraint named after it. One thread at a time.
#pragma once

#include "fbxsdk/base/fbxvector4.h"
#include "fbxsdk/rigging/fbxconstraintsources.h"

namespace fbxsdk {

class FbxConstraintParent : public FbxConstraintWithSources {
    FBX_OBJECT(FbxConstraintParent, FbxConstraintWithSources);

public:
    EType GetConstraintType() const override { return eParent; }
    // Also sets both offsets of the source to zero.
    void AddConstraintSource(FbxObject* object, double weight = 100.0) override;

    // A source's offset properties, invalid for an object that was never added.
    FbxProperty GetTranslationOffsetProperty(const FbxObject* source) const;
    FbxProperty GetRotationOffsetProperty(const FbxObject* source) const;
    // False for an object that was never added.
    bool SetTranslationOffset(const FbxObject* source, const FbxVector4& offset);
    virtual bool SetRotationOffset(const FbxObject* source, const FbxVector4& offset);
    // Zero for an object that was never added.
    FbxVector4 GetTranslationOffset(const FbxObject* source) const;
    FbxVector4 GetRotationOffset(const FbxObject* source) const;

    FbxPropertyT<bool> AffectTranslationX;
    FbxPropertyT<bool> AffectTranslationY;
    FbxPropertyT<bool> AffectTranslationZ;
    FbxPropertyT<bool> AffectRotationX;
    FbxPropertyT<bool> AffectRotationY;
    FbxPropertyT<bool> AffectRotationZ;
    FbxPropertyT<bool> AffectScalingX;
    FbxPropertyT<bool> AffectScalingY;
    FbxPropertyT<bool> AffectScalingZ;

protected:
    void ConstructProperties(bool forceSet) override;
};

}  // namespace fbxsdk
