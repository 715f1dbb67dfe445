// A target of a blend-shape channel: the whole geometry as it looks when the channel has reached it. It has
// as many control points as its base, the geometry that is deformed, and the list of those that it moves. The
// channel is the shape's destination. One thread at a time.
#pragma once

#include "fbxsdk/base/fbxarray.h"
#include "fbxsdk/geometry/fbxgeometrybase.h"

namespace fbxsdk {

class FbxShape : public FbxGeometryBase {
    FBX_OBJECT(FbxShape, FbxGeometryBase);

public:
    // How files hold the shape: in the old form, which knows points and normals only, or with all its layers.
    void SetLegacyStyle(bool legacy);
    bool IsLegacyStyle() const;
    // Whether files hold positions in place of differences to the base; never in the old form.
    void SetAbsoluteMode(bool absolute);
    bool IsAbsoluteMode() const;

    // Replaces the channel; null takes the shape off.
    bool SetBlendShapeChannel(FbxBlendShapeChannel* channel);
    FbxBlendShapeChannel* GetBlendShapeChannel() const;
    // Null unless the shape has a channel, that a blend shape, and that a geometry.
    FbxGeometry* GetBaseGeometry() const;

    // ---- The control points that the shape moves
    // Ignores a negative index. The shape needs all control points of its base all the same.
    void AddControlPointIndex(int index);
    int GetControlPointIndicesCount() const { return mControlPointIndices.GetCount(); }
    // Null while there are none.
    int* GetControlPointIndices() { return mControlPointIndices.GetArray(); }
    const int* GetControlPointIndices() const { return mControlPointIndices.GetArray(); }
    // Exactly so many, new ones zero; a negative count changes nothing.
    void SetControlPointIndicesCount(int count);
    // Forgets the list.
    void Reset() { mControlPointIndices.Clear(); }

    // Also puts this shape into the other one's channel, unless this is a clone in the making.
    FbxObject& Copy(const FbxObject& other) override;
    // The clone belongs to no channel.
    FbxObject* Clone(ECloneType type = eDeepClone, FbxObject* container = nullptr,
                     void* set = nullptr) const override;
    void Compact() override;
    FbxStringList GetTypeFlags() const override;
    EType GetAttributeType() const override { return eShape; }

    FbxPropertyT<bool> LegacyStyle;
    FbxPropertyT<bool> AbsoluteMode;

protected:
    void ConstructProperties(bool forceSet) override;

private:
    FbxArray<int> mControlPointIndices;
};

}  // namespace fbxsdk
