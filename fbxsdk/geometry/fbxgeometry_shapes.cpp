// The shapes of a geometry's blend shapes, and its weighted maps.
#include <string_view>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/base/fbxprintf.h"
#include "fbxsdk/base/fbxstatus.h"
#include "fbxsdk/geometry/fbxgeometry.h"
#include "fbxsdk/rigging/fbxblendshape.h"
#include "fbxsdk/rigging/fbxblendshapechannel.h"
#include "fbxsdk/rigging/fbxgeometryweightedmap.h"
#include "fbxsdk/rigging/fbxshape.h"

namespace fbxsdk {

namespace {

// Null, with the status set, when the indices name no channel.
FbxBlendShapeChannel* FindChannel(const FbxGeometry& geometry, int blendShapeIndex, int channelIndex,
                                  FbxStatus* status = nullptr) {
    const FbxDeformer* deformer = geometry.GetDeformer(blendShapeIndex, FbxDeformer::eBlendShape);
    FbxBlendShapeChannel* channel =
        deformer && channelIndex >= 0 ? deformer->GetSrcObject<FbxBlendShapeChannel>(channelIndex) : nullptr;
    if (!status) return channel;
    status->Clear();
    if (!channel) status->SetCode(FbxStatus::eIndexOutOfRange);
    return channel;
}

}  // namespace

bool FbxGeometry::AddShape(int blendShapeIndex, int channelIndex, FbxShape* shape, double percent,
                           FbxStatus* status) {
    if (!shape) {
        if (status) status->SetCode(FbxStatus::eInvalidParameter);
        return false;
    }
    FbxBlendShapeChannel* channel = FindChannel(*this, blendShapeIndex, channelIndex, status);
    return channel && channel->AddTargetShape(shape, percent);
}

void FbxGeometry::ClearShape() {
    for (FbxBlendShape* blendShape : GetSrcObjects<FbxBlendShape>()) {
        DisconnectSrcObject(blendShape);
    }
}

std::vector<FbxShape*> FbxGeometry::GetShapes() const {
    std::vector<FbxShape*> shapes;
    for (const FbxBlendShape* blendShape : GetSrcObjects<FbxBlendShape>()) {
        for (const FbxBlendShapeChannel* channel : blendShape->GetSrcObjects<FbxBlendShapeChannel>()) {
            const std::vector<FbxShape*> targets = channel->GetSrcObjects<FbxShape>();
            shapes.insert(shapes.end(), targets.begin(), targets.end());
        }
    }
    return shapes;
}

int FbxGeometry::GetShapeCount() const {
    return static_cast<int>(GetShapes().size());
}

int FbxGeometry::GetShapeCount(int blendShapeIndex, int channelIndex, FbxStatus* status) const {
    const FbxBlendShapeChannel* channel = FindChannel(*this, blendShapeIndex, channelIndex, status);
    return channel ? channel->GetTargetShapeCount() : -1;
}

const FbxShape* FbxGeometry::GetShape(int blendShapeIndex, int channelIndex, int shapeIndex,
                                      FbxStatus* status) const {
    const FbxBlendShapeChannel* channel = FindChannel(*this, blendShapeIndex, channelIndex, status);
    const FbxShape* shape = channel && shapeIndex >= 0 ? channel->GetTargetShape(shapeIndex) : nullptr;
    if (!shape && status) status->SetCode(FbxStatus::eIndexOutOfRange);
    return shape;
}

FbxShape* FbxGeometry::GetShape(int blendShapeIndex, int channelIndex, int shapeIndex, FbxStatus* status) {
    return const_cast<FbxShape*>(
        std::as_const(*this).GetShape(blendShapeIndex, channelIndex, shapeIndex, status));
}

FbxAnimCurve* FbxGeometry::GetShapeChannel(int blendShapeIndex, int channelIndex, FbxAnimLayer* layer,
                                           bool create, FbxStatus* status) {
    if (!layer) {
        if (status) status->SetCode(FbxStatus::eUnknownError);
        return nullptr;
    }
    FbxBlendShapeChannel* channel = FindChannel(*this, blendShapeIndex, channelIndex, status);
    if (!channel) return nullptr;
    FbxProperty& percent = channel->DeformPercent;
    return percent.GetCurve(layer, percent.GetNameAsCStr(), nullptr, create);
}

void FbxGeometry::SetDefaultShape(int blendShapeIndex, int channelIndex, double percent) {
    SetDefaultShape(FindChannel(*this, blendShapeIndex, channelIndex), percent);
}

void FbxGeometry::SetDefaultShape(FbxBlendShapeChannel* channel, double percent) {
    if (channel) channel->DeformPercent.Set(percent);
}

double FbxGeometry::GetDefaultShape(int blendShapeIndex, int channelIndex) const {
    return GetDefaultShape(FindChannel(*this, blendShapeIndex, channelIndex));
}

double FbxGeometry::GetDefaultShape(FbxBlendShapeChannel* channel) const {
    return channel ? channel->DeformPercent.Get() : 0.0;
}

// ---- Weights of shapes in old files

FbxString FbxGeometry::CreateShapeChannelName(FbxString name) {
    constexpr std::string_view kEnding = " (Shape)";
    name = name.UnPad(FbxString::eRightSide);
    return std::string_view(name.Buffer(), name.GetLen()).ends_with(kEnding) ? name : name + kEnding.data();
}

FbxString FbxGeometry::CreateShapeChannelName(int index) {
    if (index < 0) return FbxString();
    char name[32];
    FBXSDK_sprintf(name, sizeof name, "Shape %02d (Shape)", index + 1);
    return name;
}

void FbxGeometry::CleanShapeChannel(FbxAnimLayer* layer, int shapeIndex) {
    const std::vector<FbxShape*> shapes = GetShapes();
    if (!layer || GetAttributeType() == eMesh || shapeIndex < 0 ||
        static_cast<std::size_t>(shapeIndex) >= shapes.size())
        return;
    const FbxString name = shapes[static_cast<std::size_t>(shapeIndex)]->GetName();
    FbxProperty weight = RootProperty.Find(name), old = RootProperty.Find(CreateShapeChannelName(name));
    if (!old.IsValid()) old = RootProperty.Find(CreateShapeChannelName(shapeIndex));
    if (!weight.IsValid() || !old.IsValid() || weight == old) return;
    FbxAnimCurveNode* to = weight.GetCurveNode(layer);
    FbxAnimCurveNode* from = old.GetCurveNode(layer);
    // Without a place for its curves the old weight stays.
    if (!to || !from || from->GetChannelsCount() == 0 || from->GetChannelsCount() != to->GetChannelsCount())
        return;
    for (int channel = 0; channel < from->GetChannelsCount(); ++channel) {
        while (FbxAnimCurve* curve = from->GetCurve(channel)) {
            from->DisconnectFromChannel(curve, channel);
            to->ConnectToChannel(curve, channel);
        }
    }
    from->Destroy();
}

void FbxGeometry::CleanShapeChannels(FbxAnimLayer* layer) {
    if (!GetNode(0)) return;
    for (int shape = 0; shape < GetShapeCount(); ++shape) {
        CleanShapeChannel(layer, shape);
    }
}

// ---- Weighted maps

FbxGeometryWeightedMap* FbxGeometry::GetSourceGeometryWeightedMap() const {
    return GetSrcObject<FbxGeometryWeightedMap>();
}

int FbxGeometry::GetDestinationGeometryWeightedMapCount() const {
    return GetDstObjectCount<FbxGeometryWeightedMap>();
}

FbxGeometryWeightedMap* FbxGeometry::GetDestinationGeometryWeightedMap(int index) const {
    return GetDstObject<FbxGeometryWeightedMap>(index);
}

}  // namespace fbxsdk
