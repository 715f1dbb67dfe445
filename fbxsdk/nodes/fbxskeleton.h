// The attribute of a skeleton's joint: the root of a rig, a limb or an effector. One thread at a time.
#pragma once

#include "fbxsdk/nodes/fbxnodeattribute.h"
#include "fbxsdk/objects/fbxcolor.h"

namespace fbxsdk {

class FbxSkeleton : public FbxNodeAttribute {
    FBX_OBJECT(FbxSkeleton, FbxNodeAttribute);

public:
    enum EType : int { eRoot = 0, eLimb = 1, eLimbNode = 2, eEffector = 3 };

    static constexpr const char* sSize = "Size";
    static constexpr const char* sLimbLength = "LimbLength";
    static constexpr double sDefaultSize = 100.0;
    static constexpr double sDefaultLimbLength = 1.0;

    // Back to a root with default values.
    void Reset() { Reset(true); }
    // Stores the type; only limbs and limb nodes save their colour.
    void SetSkeletonType(EType type);
    EType GetSkeletonType() const { return mSkeletonType; }
    bool GetSkeletonTypeIsSet() const { return mSkeletonTypeIsSet; }
    EType GetSkeletonTypeDefaultValue() const { return eRoot; }
    // False, without change, unless the type is a limb or a limb node.
    bool SetLimbNodeColor(const FbxColor& color);
    FbxColor GetLimbNodeColor() const;
    bool GetLimbNodeColorIsSet() const { return mLimbNodeColorIsSet; }
    FbxColor GetLimbNodeColorDefaultValue() const;
    double GetLimbNodeSizeDefaultValue() const { return sDefaultSize; }
    double GetLimbLengthDefaultValue() const { return sDefaultLimbLength; }
    // Whether the node above the attribute's first node is missing or no skeleton.
    bool IsSkeletonRoot() const;

    FbxObject& Copy(const FbxObject& source) override;
    const char* GetTypeName() const override;
    FbxStringList GetTypeFlags() const override;
    FbxNodeAttribute::EType GetAttributeType() const override { return FbxNodeAttribute::eSkeleton; }

    FbxPropertyT<double> Size;
    FbxPropertyT<double> LimbLength;

protected:
    void Construct(const FbxObject* from) override;
    void ConstructProperties(bool forceSet) override;

private:
    void Reset(bool resetProperties);
    void UpdateColorSavable();

    EType mSkeletonType = eRoot;
    bool mLimbNodeColorIsSet = false;
    bool mSkeletonTypeIsSet = false;
};

}  // namespace fbxsdk
