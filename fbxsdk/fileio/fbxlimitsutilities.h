// A node's limits in the older form of version 5 files: each kind is automatic or not, and has a default
// beside its minimum and maximum; the frame of the rotation is a type, an axis and a length. All but the
// length lives in the node, which this only borrows. Other kinds than the three are ignored and have neutral
// values.
#pragma once

#include "fbxsdk/base/fbxvector4.h"
#include "fbxsdk/base/fwd.h"

namespace fbxsdk {

class FbxLimitsUtilities {
public:
    enum EType : int { eTranslation = 0, eRotation = 1, eScaling = 2 };
    // Spheric stands for the rotation order of that name, the other for XYZ.
    enum ERotationType : int { eSpheric = 0, eEuler = 1 };

    explicit FbxLimitsUtilities(FbxNode* node) : mNode(node) {}

    // Automatic limits are inactive ones. Rotation limits that are switched on this way keep their frame to
    // themselves.
    void SetAuto(EType type, bool automatic);
    bool GetAuto(EType type) const;
    // Whether any single limit holds; switches all six.
    void SetEnable(EType type, bool enable);
    bool GetEnable(EType type) const;
    // Minimum and maximum at once; for the rotation the node's pre-rotation.
    void SetDefault(EType type, const FbxVector4& value);
    FbxVector4 GetDefault(EType type) const;
    void SetMin(EType type, const FbxVector4& value);
    FbxVector4 GetMin(EType type) const;
    void SetMax(EType type, const FbxVector4& value);
    FbxVector4 GetMax(EType type) const;

    void SetRotationType(ERotationType type);
    ERotationType GetRotationType() const;
    // The other way round: 1 for spheric.
    int GetRotationClampType() const;
    // The node's post-rotation.
    void SetRotationAxis(const FbxVector4& axis);
    FbxVector4 GetRotationAxis() const;
    void SetAxisLength(double length) { mAxisLength = length; }
    double GetAxisLength() const { return mAxisLength; }

    // Takes the kinds that are automatic from where the given node stands: its translation and scaling, and a
    // frame along its bone in which its rotation is zero.
    void UpdateAutomatic(FbxNode* node);
    // From the node to where its bone ends: the farthest child of its own kind, else the farthest child, else
    // the end site.
    FbxVector4 GetEndPointTranslation(FbxNode* node) const;
    // The farthest control point of the node's geometry.
    FbxVector4 GetEndSite(FbxNode* node) const;

private:
    FbxLimits* GetLimits(EType type) const;

    FbxNode* mNode;
    double mAxisLength = 1.0;
};

}  // namespace fbxsdk
