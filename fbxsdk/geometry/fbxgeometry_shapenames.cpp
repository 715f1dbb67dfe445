// How files before version 7 name shapes and the properties that hold their weights.
#include <string_view>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/base/fbxprintf.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/geometry/fbxgeometry.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/rigging/fbxblendshapechannel.h"
#include "fbxsdk/rigging/fbxshape.h"

namespace fbxsdk {

// ---- The weights' names

namespace {

// The space belongs to the ending: "Smile(Shape)" doesn't count as a whole name and becomes
// "Smile(Shape) (Shape)".
constexpr char kChannelEnding[] = " (Shape)";

FbxString NumberedName(int index) {
    char name[32];
    // Counts from 1 and pads to at least two digits: index 0 gives "Shape 01", index 99 gives
    // "Shape 100".
    FBXSDK_sprintf(name, sizeof name, "Shape %02d", index + 1);
    return name;
}

}  // namespace

FbxString FbxGeometry::CreateShapeChannelName(FbxString name) {
    // Trailing blanks go first, as they would hide an ending that is there. A name that has been
    // through here comes back unchanged.
    name = name.UnPad(FbxString::eRightSide);
    const bool isWhole = std::string_view(name.Buffer(), name.GetLen()).ends_with(kChannelEnding);
    return isWhole ? name : name + kChannelEnding;
}

FbxString FbxGeometry::CreateShapeChannelName(int index) {
    return index < 0 ? FbxString() : NumberedName(index) + kChannelEnding;
}

bool FbxGeometry::IsShapeWeight(const FbxProperty& property) {
    return property.IsValid() && property.GetPropertyDataType().GetType() == eFbxDouble &&
           !property.GetFlag(FbxPropertyFlags::eStatic);
}

bool FbxGeometry::CreateShapeChannelProperties(const FbxString& name) {
    // Any property of that name will do, whatever its type, and it keeps its value and flags.
    if (RootProperty.Find(name).IsValid()) return true;
    FbxProperty weight = FbxProperty::Create(this, FbxDoubleDT, name);
    weight.ModifyFlag(FbxPropertyFlags::eAnimatable, true);
    return weight.IsValid();
}

// ---- Moving old weights

namespace {

void CleanChannel(FbxGeometry& geometry, FbxAnimLayer* layer, const FbxString& name, int shapeIndex) {
    const FbxProperty& root = geometry.RootProperty;
    FbxProperty weight = root.Find(name), old = root.Find(FbxGeometry::CreateShapeChannelName(name));
    // For the shape "Smile" at index 0, "Smile (Shape)" is tried first and then "Shape 01
    // (Shape)".
    if (!old.IsValid()) old = root.Find(FbxGeometry::CreateShapeChannelName(shapeIndex));
    // Both are one property when the shape's own name already has the ending. Going on would move
    // the curves onto their own node and then destroy it.
    if (!weight.IsValid() || !old.IsValid() || weight == old) return;
    FbxAnimCurveNode* to = weight.GetCurveNode(layer);
    FbxAnimCurveNode* from = old.GetCurveNode(layer);
    // Without a place for its curves the old weight stays.
    if (!to || !from || from->GetChannelsCount() == 0 || from->GetChannelsCount() != to->GetChannelsCount())
        return;
    for (int channel = 0; channel < from->GetChannelsCount(); ++channel) {
        // Disconnecting a curve makes GetCurve give the next one, so the loop ends when the
        // channel is empty. The old node may be destroyed only after that.
        while (FbxAnimCurve* curve = from->GetCurve(channel)) {
            from->DisconnectFromChannel(curve, channel);
            to->ConnectToChannel(curve, channel);
        }
    }
    from->Destroy();
}

}  // namespace

void FbxGeometry::CleanShapeChannel(FbxAnimLayer* layer, int shapeIndex) {
    if (!layer || GetAttributeType() == eMesh) return;
    const std::vector<FbxShape*> shapes = GetShapes();
    if (shapeIndex >= 0 && std::size_t(shapeIndex) < shapes.size())
        CleanChannel(*this, layer, shapes[std::size_t(shapeIndex)]->GetName(), shapeIndex);
}

void FbxGeometry::CleanShapeChannels(FbxAnimLayer* layer) {
    if (!layer || GetAttributeType() == eMesh || !GetNode(0)) return;
    int index = 0;
    // The index grows with each entry, also for a shape that comes again, so it matches the one
    // that ConvertShapeNames passes on.
    for (const FbxShape* shape : GetShapes())
        CleanChannel(*this, layer, shape->GetName(), index++);
}

// ---- Names for the time of a write

namespace {

FbxAnimLayer* FindFirstLayer(const FbxGeometry& geometry, const FbxString& stackName) {
    const FbxNode* node = geometry.GetNode(0);
    const FbxScene* scene = node ? node->GetScene() : nullptr;
    if (!scene) return nullptr;
    const FbxObject* stack =
        scene->RootProperty.FindSrcObject(FbxCriteria::ObjectType(FbxAnimStack::ClassId), stackName);
    return stack ? stack->GetSrcObject<FbxAnimLayer>() : nullptr;
}

void RenameWeightCurve(const FbxGeometry& geometry, const FbxShape& shape, const FbxString& shapeName,
                       FbxAnimLayer* layer, const FbxString& name) {
    // Without a layer the callers still rename the shape; just the curve node is left out.
    if (!layer) return;
    FbxProperty weight = geometry.RootProperty.Find(shapeName);
    // The shape may have no property here, or be named like one that can't hold a weight; then the
    // weight is the channel's own. The shapes come from GetShapes, so they are targets of a
    // channel.
    if (!FbxGeometry::IsShapeWeight(weight)) weight = shape.GetBlendShapeChannel()->DeformPercent;
    if (FbxAnimCurveNode* curveNode = weight.GetCurveNode(layer)) curveNode->SetName(name);
}

}  // namespace

void FbxGeometry::ConvertShapeNamesToV5Format(const FbxString& stackName) {
    if (GetNode(0)) ConvertShapeNames(stackName, -1, &FbxGeometry::ConvertShapeName);
}

void FbxGeometry::ConvertShapeNamesToV5Format(const FbxString& stackName, int shapeIndex) {
    // To ConvertShapeNames a negative index means all shapes, so it must not get there.
    if (shapeIndex >= 0) ConvertShapeNames(stackName, shapeIndex, &FbxGeometry::ConvertShapeName);
}

void FbxGeometry::RevertShapeNamesToV6Format(const FbxString& stackName) {
    // Unlike the conversion this needs no node: without one the shapes still get their names back,
    // but no curve node is renamed.
    ConvertShapeNames(stackName, -1, &FbxGeometry::RevertShapeName);
}

void FbxGeometry::RevertShapeNamesToV6Format(const FbxString& stackName, int shapeIndex) {
    if (shapeIndex >= 0) ConvertShapeNames(stackName, shapeIndex, &FbxGeometry::RevertShapeName);
}

void FbxGeometry::ClearTemporaryShapeNames() {
    mFormerShapeNames.clear();
}

void FbxGeometry::ConvertShapeNames(const FbxString& stackName, int onlyIndex, NameStep step) {
    const std::vector<FbxShape*> shapes = GetShapes();
    if (stackName.IsEmpty() || shapes.empty()) return;
    FbxAnimLayer* layer = FindFirstLayer(*this, stackName);
    for (int i = 0; i < static_cast<int>(shapes.size()); ++i) {
        if (onlyIndex < 0 || onlyIndex == i) (this->*step)(*shapes[std::size_t(i)], i, layer);
    }
}

void FbxGeometry::ConvertShapeName(FbxShape& shape, int index, FbxAnimLayer* layer) {
    // A further stack, or a further channel of the shape, meets the name that the first one gave.
    const FbxString& former = mFormerShapeNames.emplace(&shape, shape.GetName()).first->second;
    // The name must be in the map by now, as this overwrites it. "Smile" at index 0 becomes "Shape
    // 01", while its curve node gets "Smile". A shape at indices 0 and 2 ends as "Shape 03".
    if (GetAttributeType() != eMesh) shape.SetName(NumberedName(index));
    RenameWeightCurve(*this, shape, former, layer, former);
}

void FbxGeometry::RevertShapeName(FbxShape& shape, int index, FbxAnimLayer* layer) {
    const auto former = mFormerShapeNames.find(&shape);
    // A shape that wasn't converted keeps its name. Entries stay in the map, since the next stack
    // needs them for its curve nodes.
    if (former == mFormerShapeNames.end()) return;
    shape.SetName(former->second);
    const bool isMesh = GetAttributeType() == eMesh;
    // For "Smile" at index 0 the curve node gets "Smile (Shape)" on a mesh and "Shape 01 (Shape)"
    // elsewhere.
    RenameWeightCurve(*this, shape, former->second, layer,
                      isMesh ? CreateShapeChannelName(former->second) : CreateShapeChannelName(index));
}

}  // namespace fbxsdk
