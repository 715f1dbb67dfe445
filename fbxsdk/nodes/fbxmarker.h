// The attribute of a motion-capture marker or an effector. Its type decides which animatable properties the
// object has beside the declared ones. One thread at a time.
#pragma once

#include "fbxsdk/nodes/fbxnodeattribute.h"
#include "fbxsdk/objects/fbxcolor.h"

namespace fbxsdk {

class FbxMarker : public FbxNodeAttribute {
    FBX_OBJECT(FbxMarker, FbxNodeAttribute);

public:
    enum EType : int { ePlain = 0, eOptical = 1, eFKEffector = 2, eIKEffector = 3 };
    enum ELook : int {
        eCube = 0,
        eHardCross,
        eLightCross,
        eSphere,
        eCapsule,
        eBox,
        eBone,
        eCircle,
        eSquare,
        eStick
    };

    // Back to a plain red marker; the properties of its former type stay.
    void Reset();
    // Replaces the properties of the former type by those of the new one.
    void SetType(EType type);
    EType GetType() const { return mType; }

    // The values of the properties that the type brings: 0.0 for a marker of another type, which ignores the
    // setters.
    double GetDefaultOcclusion() const;
    void SetDefaultOcclusion(double value);
    double GetDefaultIKReachTranslation() const;
    void SetDefaultIKReachTranslation(double value);
    double GetDefaultIKReachRotation() const;
    void SetDefaultIKReachRotation(double value);
    double GetDefaultIKPull() const;
    void SetDefaultIKPull(double value);
    double GetDefaultIKPullHips() const;
    void SetDefaultIKPullHips(double value);

    // Those properties themselves; invalid when the marker has none.
    FbxProperty GetOcclusion() const;
    FbxProperty GetIKReachTranslation() const;
    FbxProperty GetIKReachRotation() const;
    FbxProperty GetIKPull() const;
    FbxProperty GetIKPullHips() const;

    FbxColor& GetDefaultColor(FbxColor& color) const;
    bool SetDefaultColor(const FbxColor& color);

    FbxObject& Copy(const FbxObject& source) override;
    const char* GetTypeName() const override;
    FbxStringList GetTypeFlags() const override { return {"Marker"}; }
    FbxNodeAttribute::EType GetAttributeType() const override { return eMarker; }

    FbxPropertyT<ELook> Look;
    FbxPropertyT<bool> DrawLink;
    FbxPropertyT<double> Size;
    FbxPropertyT<bool> ShowLabel;
    FbxPropertyT<FbxDouble3> IKPivot;

protected:
    void ConstructProperties(bool forceSet) override;

private:
    double GetTypedValue(EType type, const char* name) const;
    void SetTypedValue(EType type, const char* name, double value);

    EType mType = ePlain;
};

}  // namespace fbxsdk
