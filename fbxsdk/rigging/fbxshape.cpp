/*
 * Holds a blend-shape target on top of FbxGeometryBase: two properties for its form in files, a
 * plain list of point indices, and a connection to its channel. As that link is no field, the base
 * geometry is looked up on each call, from the channel to its blend shape and on to the geometry.
 * A plain copy joins the channel of its original, while a clone stays out of it; the flag
 * eCloneCopy tells Copy which of the two is under way.
 */
#include "fbxsdk/rigging/fbxshape.h"

#include "fbxsdk/base/fbxstringlist.h"
#include "fbxsdk/geometry/fbxgeometry.h"
#include "fbxsdk/objects/fbxcloneset.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"
#include "fbxsdk/rigging/fbxblendshape.h"
#include "fbxsdk/rigging/fbxblendshapechannel.h"
#include "fbxsdk/rigging/fbxcontrolpointweights.h"
#include "fbxsdk/rigging/fbxpartsofdeformer.h"

namespace fbxsdk {

void FbxShape::ConstructProperties(bool forceSet) {
    FbxGeometryBase::ConstructProperties(forceSet);
    // LegacyStyle starts as true, so a new shape isn't in absolute mode, whatever AbsoluteMode is
    // set to, until the old style is switched off.
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&FbxShape::LegacyStyle>, "LegacyStyle", &FbxBoolDT, true},
        {FbxMember<&FbxShape::AbsoluteMode>, "AbsoluteMode", &FbxBoolDT, false},
    };
    FbxDeclareProperties(*this, forceSet, kRows);
}

// An unchanged value stays inherited.
void FbxShape::SetLegacyStyle(bool legacy) {
    if (LegacyStyle.Get() != legacy) LegacyStyle.Set(legacy);
}

bool FbxShape::IsLegacyStyle() const {
    return LegacyStyle.Get();
}

void FbxShape::SetAbsoluteMode(bool absolute) {
    if (AbsoluteMode.Get() != absolute) AbsoluteMode.Set(absolute);
}

bool FbxShape::IsAbsoluteMode() const {
    return !IsLegacyStyle() && AbsoluteMode.Get();
}

bool FbxShape::SetBlendShapeChannel(FbxBlendShapeChannel* channel) {
    return FbxReplaceOwner(*this, channel);
}

FbxBlendShapeChannel* FbxShape::GetBlendShapeChannel() const {
    return GetDstObject<FbxBlendShapeChannel>();
}

FbxGeometry* FbxShape::GetBaseGeometry() const {
    const FbxBlendShapeChannel* channel = GetBlendShapeChannel();
    const FbxBlendShape* blendShape = channel ? channel->GetBlendShapeDeformer() : nullptr;
    return blendShape ? blendShape->GetGeometry() : nullptr;
}

void FbxShape::AddControlPointIndex(int index) {
    if (index >= 0) mControlPointIndices.Add(index);
}

void FbxShape::SetControlPointIndicesCount(int count) {
    FbxResizeExactly(mControlPointIndices, count);
}

FbxObject& FbxShape::Copy(const FbxObject& other) {
    if (!Copyable(other)) return *this;
    FbxGeometryBase::Copy(other);
    const auto& shape = static_cast<const FbxShape&>(other);
    mControlPointIndices = shape.mControlPointIndices;
    // If the other shape has no channel, this one stays in the channel that it had.
    FbxBlendShapeChannel* channel = GetObjectFlags(eCloneCopy) ? nullptr : shape.GetBlendShapeChannel();
    if (channel) SetBlendShapeChannel(channel);
    return *this;
}

FbxObject* FbxShape::Clone(ECloneType type, FbxObject* container, void* set) const {
    if (!FbxClonesParts(type, set)) return FbxGeometryBase::Clone(type, container, set);
    FbxObject* clone = FbxCloneWithoutParts(*this, container, type);
    // Pairs the original with its clone in the caller's set. The cast is there for the record,
    // nothing in this shape is changed here.
    FbxRecordClone(set, *this, const_cast<FbxShape&>(*this), clone);
    return clone;
}

void FbxShape::Compact() {
    mControlPointIndices.Compact();
    FbxGeometryBase::Compact();
}

FbxStringList FbxShape::GetTypeFlags() const {
    return {"Shape"};
}

}  // namespace fbxsdk
