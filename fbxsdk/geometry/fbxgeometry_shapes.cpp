// The shapes of a geometry's blend shapes, and its weighted maps.
#include <unordered_set>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimlayer.h"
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
    // GetDeformer gets no status, as it would report eUnknownError for a bad blend shape index;
    // this way both indices end in eIndexOutOfRange. It stops negative blend shape indices itself,
    // while the channel's is checked here.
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
    // FindChannel has cleared the status by now, so false with a clear status means that the
    // channel didn't take the shape.
    return channel && channel->AddTargetShape(shape, percent);
}

void FbxGeometry::ClearShape() {
    for (FbxBlendShape* blendShape : GetSrcObjects<FbxBlendShape>()) {
        // Cuts just this connection: the channels and their shapes stay with the blend shape.
        DisconnectSrcObject(blendShape);
    }
}

std::vector<FbxShape*> FbxGeometry::GetShapes() const {
    std::vector<FbxShape*> shapes;
    for (const FbxBlendShape* blendShape : GetSrcObjects<FbxBlendShape>()) {
        for (const FbxBlendShapeChannel* channel : blendShape->GetSrcObjects<FbxBlendShapeChannel>()) {
            const std::vector<FbxShape*> targets = channel->GetSrcObjects<FbxShape>();
            // The place in this list is the index that CleanShapeChannel and the name conversion
            // use. With two targets in the first channel and one in the second, the latter has
            // index 2 and, outside meshes, becomes "Shape 03".
            shapes.insert(shapes.end(), targets.begin(), targets.end());
        }
    }
    return shapes;
}

std::vector<FbxShape*> FbxGeometry::GetDistinctShapes() const {
    std::vector<FbxShape*> shapes = GetShapes();
    std::unordered_set<const FbxShape*> known;
    // Keeps the first of equal shapes and the order: A, B, A becomes A, B. The set is captured by
    // reference, so copies that the algorithm makes of the predicate share it.
    std::erase_if(shapes, [&](const FbxShape* shape) { return !known.insert(shape).second; });
    return shapes;
}

int FbxGeometry::GetShapeCount() const {
    // A shape that is the target of two channels counts twice.
    return static_cast<int>(GetShapes().size());
}

int FbxGeometry::GetShapeCount(int blendShapeIndex, int channelIndex, FbxStatus* status) const {
    const FbxBlendShapeChannel* channel = FindChannel(*this, blendShapeIndex, channelIndex, status);
    // 0 stands for a channel without shapes, -1 for no channel.
    return channel ? channel->GetTargetShapeCount() : -1;
}

const FbxShape* FbxGeometry::GetShape(int blendShapeIndex, int channelIndex, int shapeIndex,
                                      FbxStatus* status) const {
    const FbxBlendShapeChannel* channel = FindChannel(*this, blendShapeIndex, channelIndex, status);
    const FbxShape* shape = channel && shapeIndex >= 0 ? channel->GetTargetShape(shapeIndex) : nullptr;
    // FindChannel clears the status once the channel is found, so a bad shape index has to be
    // reported here.
    if (!shape && status) status->SetCode(FbxStatus::eIndexOutOfRange);
    return shape;
}

FbxShape* FbxGeometry::GetShape(int blendShapeIndex, int channelIndex, int shapeIndex, FbxStatus* status) {
    // as_const picks the const version; without it this would call itself without end.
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
    // Without `create`, null with a clear status means that there is a channel but no curve for
    // its weight on the layer.
    return percent.GetCurve(layer, percent.GetNameAsCStr(), nullptr, create);
}

void FbxGeometry::SetDefaultShape(int blendShapeIndex, int channelIndex, double percent) {
    // Bad indices give a null channel, which the other version passes over in silence.
    SetDefaultShape(FindChannel(*this, blendShapeIndex, channelIndex), percent);
}

void FbxGeometry::SetDefaultShape(FbxBlendShapeChannel* channel, double percent) {
    if (channel) channel->DeformPercent.Set(percent);
}

double FbxGeometry::GetDefaultShape(int blendShapeIndex, int channelIndex) const {
    // Bad indices look the same as a weight of 0; GetShapeCount tells them apart by its -1.
    return GetDefaultShape(FindChannel(*this, blendShapeIndex, channelIndex));
}

double FbxGeometry::GetDefaultShape(FbxBlendShapeChannel* channel) const {
    return channel ? channel->DeformPercent.Get() : 0.0;
}

// ---- Weighted maps

FbxGeometryWeightedMap* FbxGeometry::GetSourceGeometryWeightedMap() const {
    return GetSrcObject<FbxGeometryWeightedMap>();
}

int FbxGeometry::GetDestinationGeometryWeightedMapCount() const {
    return GetDstObjectCount<FbxGeometryWeightedMap>();
}

FbxGeometryWeightedMap* FbxGeometry::GetDestinationGeometryWeightedMap(int index) const {
    // The index counts the same connections as GetDestinationGeometryWeightedMapCount, starting
    // from 0.
    return GetDstObject<FbxGeometryWeightedMap>(index);
}

}  // namespace fbxsdk
