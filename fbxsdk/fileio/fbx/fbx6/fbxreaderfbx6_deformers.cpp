// Skins and shapes as FBX 6 files keep them inside the record of the geometry that they move.
#include <algorithm>
#include <vector>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx6/fbxreaderfbx6_impl.h"
#include "fbxsdk/geometry/fbxgeometry.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxmanager.h"
#include "fbxsdk/rigging/fbxblendshape.h"
#include "fbxsdk/rigging/fbxblendshapechannel.h"
#include "fbxsdk/rigging/fbxcluster.h"
#include "fbxsdk/rigging/fbxshape.h"
#include "fbxsdk/rigging/fbxskin.h"

namespace fbxsdk {

namespace {

template <class T>
std::vector<T> ReadNumbers(FbxIO& container, const char* name) {
    // The result is empty both when the record is absent and when its numbers can't be read, so
    // callers need no check of their own but must cope with an empty list.
    std::vector<T> numbers;
    InRecord(container, name, [&] {
        numbers.resize(static_cast<std::size_t>(container.FieldReadGetNumberCount<T>()));
        if (!container.FieldReadNumbers(numbers.data(), static_cast<int>(numbers.size()))) numbers.clear();
    });
    return numbers;
}

// Adds the triples to the vectors with these numbers.
void AddOffsets(const std::vector<double>& offsets, const std::vector<int>& indices, FbxVector4* vectors,
                int count) {
    // Only whole triples that also have an index count: 7 offsets with 3 indices give min(7 / 3,
    // 3) = 2 triples, and the seventh number is dropped.
    const std::size_t used = std::min(offsets.size() / 3, indices.size());
    for (std::size_t i = 0; i < used; ++i) {
        // The index comes from the file and would write outside the array. Its triple is passed
        // over with it, so the later pairs still match.
        if (indices[i] < 0 || indices[i] >= count) continue;
        // Adds instead of setting, so an index that occurs twice gets the sum of both triples. The
        // fourth component stays as it was.
        for (std::size_t j = 0; j < 3; ++j)
            vectors[indices[i]][static_cast<int>(j)] += offsets[3 * i + j];
    }
}

}  // namespace

// -- Skins --

void FbxReaderFbx6_Impl::ReadGeometryLinks(FbxGeometry& geometry) {
    if (!GetOption("Link", true)) return;
    InRecords(*mContainer, "Link", [&] {
        // The skin is made with the first "Link" and shared by those after it; a geometry without
        // links gets none. A skin that the geometry has already is used again.
        auto* skin = static_cast<FbxSkin*>(geometry.GetDeformer(0, FbxDeformer::eSkin));
        if (!skin) geometry.AddDeformer(skin = FbxSkin::Create(&mManager, ""));
        FbxCluster* cluster = FbxCluster::Create(&mManager, "");
        cluster->SetLinkName(mContainer->FieldReadS());
        InBlock(*mContainer, [&] { ReadLink(*cluster); });
        skin->AddCluster(cluster);
    });
}

void FbxReaderFbx6_Impl::ReadLink(FbxCluster& cluster) {
    // With any other mode, or none, the cluster keeps the mode it was created with.
    const FbxString mode = mContainer->FieldReadS("Mode");
    if (mode.CompareNoCase("Additive") == 0) cluster.SetLinkMode(FbxCluster::eAdditive);
    if (mode.CompareNoCase("Total1") == 0) cluster.SetLinkMode(FbxCluster::eTotal1);
    InRecord(*mContainer, "UserData", [&] {
        const FbxString id = mContainer->FieldReadS();
        cluster.SetUserData(id, mContainer->FieldReadS());
    });
    const std::vector<int> indices = ReadNumbers<int>(*mContainer, "Indexes");
    std::vector<double> weights = ReadNumbers<double>(*mContainer, "Weights");
    // Both arrays of the cluster have one length, that of the indices. With 4 indices and 3
    // weights the fourth weight becomes 0; surplus weights are cut off.
    weights.resize(indices.size());
    // The count makes the room that the two copies below write into, so it has to be set first.
    cluster.SetControlPointIWCount(static_cast<int>(indices.size()));
    std::copy(indices.begin(), indices.end(), cluster.GetControlPointIndices());
    std::copy(weights.begin(), weights.end(), cluster.GetControlPointWeights());
    // The others are stored as seen from the link.
    const FbxMatrix transform = ReadMatrix("Transform"), transformLink = ReadMatrix("TransformLink");
    // Multiplying by the link's matrix from the left brings the stored matrix out of the link's
    // space. With a link moved by 10 along X and a stored offset of -10, and no rotation, the
    // geometry ends at 0.
    cluster.SetTransformMatrix(transformLink * transform);
    cluster.SetTransformLinkMatrix(transformLink);
    InRecord(*mContainer, "AssociateModel", [&] {
        cluster.SetAssociateModelName(mContainer->FieldReadS());
        InBlock(*mContainer,
                [&] { cluster.SetTransformAssociateModelMatrix(transformLink * ReadMatrix("Transform")); });
    });
    // Asked for first, so that a cluster whose record has no such matrix isn't given one.
    if (mContainer->FieldGetInstanceCount("TransformParent") > 0)
        cluster.SetTransformParentMatrix(ReadMatrix("TransformParent"));
}

// -- Shapes --

void FbxReaderFbx6_Impl::ReadGeometryShapes(FbxGeometry& geometry) {
    if (!GetOption("Shape", true)) return;
    FbxBlendShape* blendShape = nullptr;
    InRecords(*mContainer, "Shape", [&] {
        const FbxString name = FbxObject::StripPrefix(mContainer->FieldReadS());
        // "Face.Smile" has its last dot at 4: the blend shape is called "Face" and the channel
        // "Smile". Without a dot the position is -1, so the blend shape has no name and Mid(0)
        // gives the channel the whole name.
        const int dot = name.ReverseFind('.');
        // All shapes of a geometry become channels of one blend shape, named after the first of
        // them even if later ones have another part before the dot.
        if (!blendShape) {
            blendShape = FbxBlendShape::Create(&mManager, dot < 0 ? FbxString() : name.Left(dot));
            geometry.AddDeformer(blendShape);
        }
        // The shape keeps the whole name, dot included, since ConvertShapeDeformProperty looks for
        // the weight by it.
        FbxShape* shape = FbxShape::Create(&mManager, name);
        InBlock(*mContainer, [&] { ReadShape(*shape, geometry); });
        FbxBlendShapeChannel* channel = FbxBlendShapeChannel::Create(&mManager, name.Mid(dot + 1));
        blendShape->AddBlendShapeChannel(channel);
        channel->AddTargetShape(shape);
    });
}

void FbxReaderFbx6_Impl::ReadShape(FbxShape& shape, const FbxGeometry& geometry) {
    const std::vector<int> indices = ReadNumbers<int>(*mContainer, "Indexes");
    const std::vector<double> offsets = ReadNumbers<double>(*mContainer, "Vertices");
    const std::vector<double> normalOffsets = ReadNumbers<double>(*mContainer, "Normals");
    // The geometry's control points must have been read by now: the shape starts as a copy of
    // them, and the file has only the differences. Points without an index stay equal to those of
    // the geometry.
    const int count = geometry.GetControlPointsCount();
    shape.InitControlPoints(count);
    std::copy_n(geometry.GetControlPoints(), count, shape.GetControlPoints());
    AddOffsets(offsets, indices, shape.GetControlPoints(), count);
    // Uses the same range check as AddOffsets, so the shape lists no point that it doesn't have.
    for (const int index : indices)
        if (index >= 0 && index < count) shape.AddControlPointIndex(index);

    // The offsets count from normals that belong to the points.
    const FbxLayerElementNormal* normals =
        geometry.GetLayer(0) ? geometry.GetLayer(0)->GetNormals() : nullptr;
    // The indices number control points, so the offsets can only be added to normals stored
    // directly, one for each point. In all other cases the shape gets its points but no normals.
    if (normalOffsets.empty() || !normals || normals->GetMappingMode() != FbxLayerElement::eByControlPoint ||
        normals->GetReferenceMode() != FbxLayerElement::eDirect ||
        normals->GetDirectArray().GetCount() != count)
        return;
    // A copy, because the geometry's own normals must not change. The sums are stored as they are,
    // without being brought back to length 1.
    std::vector<FbxVector4> own(normals->GetDirectArray().Values().begin(),
                                normals->GetDirectArray().Values().end());
    AddOffsets(normalOffsets, indices, own.data(), count);
    FbxLayerElementNormal* element = shape.CreateElementNormal();
    element->SetMappingMode(FbxLayerElement::eByControlPoint);
    element->SetReferenceMode(FbxLayerElement::eDirect);
    for (const FbxVector4& normal : own)
        element->GetDirectArray().Add(normal);
}

namespace {

// The weight of a shape is a property with its name.
FbxProperty FindWeight(const FbxObject* owner, const FbxString& shapeName) {
    // Lets the caller pass the node of a geometry that has none.
    if (!owner) return {};
    // Tries the plain name before the one with the suffix, ignoring case. A property of another
    // type or a static one doesn't count, as it may only happen to have the same name.
    for (const FbxString& name : {shapeName, shapeName + " (Shape)"}) {
        const FbxProperty property = owner->RootProperty.Find(name, false);
        if (property.IsValid() && property.GetPropertyDataType().GetType() == eFbxDouble &&
            !property.GetFlag(FbxPropertyFlags::eStatic))
            return property;
    }
    return {};
}

void MoveAnimation(FbxProperty& from, FbxProperty& to, FbxAnimLayer& layer) {
    FbxAnimCurveNode* source = from.GetCurveNode(&layer);
    // The target's curve node is created only when the weight is animated on this layer, so other
    // layers get no empty ones.
    FbxAnimCurveNode* target = source ? to.GetCurveNode(&layer, true) : nullptr;
    if (!target) return;
    target->GetChannel(0).Set(source->GetChannel(0).Get<double>());
    // Takes the first curve again and again; the loop ends only because each one is disconnected
    // from the source before the next is fetched.
    while (FbxAnimCurve* curve = source->GetCurve(0)) {
        source->DisconnectFromChannel(curve, 0);
        target->ConnectToChannel(curve, 0);
    }
    source->Destroy();
}

}  // namespace

// Turns the weights of shapes, which the file keeps as properties of the geometry or its node,
// into the percentages of the channels. Needs the shapes, nodes and curves to be connected
// already. The geometry is searched before its node.
void FbxReaderFbx6_Impl::ConvertShapeDeformProperty(FbxScene& scene) {
    const std::vector<FbxAnimLayer*> layers = scene.GetSrcObjects<FbxAnimLayer>();
    for (FbxBlendShapeChannel* channel : scene.GetSrcObjects<FbxBlendShapeChannel>()) {
        const FbxShape* shape = channel->GetTargetShape(0);
        const FbxBlendShape* blendShape = channel->GetBlendShapeDeformer();
        const FbxGeometry* geometry = blendShape ? blendShape->GetGeometry() : nullptr;
        if (!shape || !geometry) continue;
        FbxProperty weight = FindWeight(geometry, shape->GetName());
        if (!weight.IsValid()) weight = FindWeight(geometry->GetNode(), shape->GetName());
        if (!weight.IsValid()) continue;
        channel->DeformPercent.Set(weight.Get<double>());
        for (FbxAnimLayer* layer : layers)
            MoveAnimation(weight, channel->DeformPercent, *layer);
        // Comes last, after the value and the animation of every layer have been moved. A second
        // channel whose shape has the same name won't find this property any more.
        weight.Destroy();
    }
}

}  // namespace fbxsdk
