// Skins, clusters and shapes of FBX 5 files. The writer's side is fbxwriterfbx5_deformers.cpp.
#include <algorithm>

#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx5/fbxreaderfbx5_impl.h"
#include "fbxsdk/fileio/fbx/fbx7elementvalues.h"
#include "fbxsdk/fileio/fbx/fbx7shapebase.h"
#include "fbxsdk/geometry/fbxgeometry.h"
#include "fbxsdk/rigging/fbxblendshape.h"
#include "fbxsdk/rigging/fbxblendshapechannel.h"
#include "fbxsdk/rigging/fbxcluster.h"
#include "fbxsdk/rigging/fbxshape.h"
#include "fbxsdk/rigging/fbxskin.h"

namespace fbxsdk {

bool FbxReaderFbx5_Impl::ReadSkin(FbxSkin& skin) {
    skin.SetMultiLayer(mContainer->FieldReadI("MultiLayer") != 0);
    ReadProperties(&skin);
    return FbxReaderFbxBase::ReadSkin(skin);
}

bool FbxReaderFbx5_Impl::ReadCluster(FbxCluster& cluster) {
    cluster.SetMultiLayer(mContainer->FieldReadI("MultiLayer") != 0);
    ReadProperties(&cluster);
    return FbxReaderFbxBase::ReadCluster(cluster);
}

// -- Shapes --

namespace {

void AddDifferences(std::span<FbxVector4> values, const FbxShape& shape,
                    std::span<const FbxVector4> differences) {
    const int* indices = shape.GetControlPointIndices();
    for (std::size_t i = 0; i < differences.size(); ++i) {
        FbxVector4& value = values[static_cast<std::size_t>(indices[i])];
        for (int axis = 0; axis < 3; ++axis)
            value[axis] += differences[i][axis];
    }
}

// Turns a shape as read, with a value for each listed control point, into a whole geometry. Its normals come
// from those of the base, where each control point has one; there are no others in these files.
void PlaceOnBase(FbxShape& shape, const FbxGeometry& base) {
    const int count = base.GetControlPointsCount();
    const std::vector<FbxVector4> moves(shape.GetControlPoints(),
                                        shape.GetControlPoints() + shape.GetControlPointsCount());
    shape.InitControlPoints(count);
    std::copy_n(base.GetControlPoints(), count, shape.GetControlPoints());
    AddDifferences({shape.GetControlPoints(), std::size_t(count)}, shape, moves);

    std::vector<FbxVector4> turns;
    if (const FbxLayerElementNormal* normals = shape.GetElementNormal()) {
        const std::span<const FbxVector4> values = normals->GetDirectArray().Values();
        turns.assign(values.begin(), values.end());
    }
    shape.ClearLayers();
    const Fbx7ElementValues<FbxVector4> baseNormals(base.GetElementNormal());
    if (base.GetAttributeType() != FbxNodeAttribute::eMesh ||
        baseNormals.GetMapping() != FbxLayerElement::eByControlPoint || baseNormals.GetCount() != count)
        return;
    FbxLayerElementNormal& element = Fbx7ShapeBase::GetNormalsOf(shape);
    element.SetMappingMode(FbxLayerElement::eByControlPoint);
    const std::span<FbxVector4> normals = element.GetDirectArray().Allocate(count);
    for (int i = 0; i < count; ++i) {
        const FbxVector4* normal = baseNormals.Get(i);
        normals[static_cast<std::size_t>(i)] = normal ? *normal : FbxVector4(0, 0, 0, 0);
    }
    AddDifferences(normals, shape, turns);
}

}  // namespace

bool FbxReaderFbx5_Impl::ReadGeometryShapes(FbxGeometry& geometry) {
    if (!GetOption("Shape", true)) return true;
    auto* blendShape = MakeInScene<FbxBlendShape>("");
    geometry.AddDeformer(blendShape);
    InRecords(*mContainer, "Shape", [&] {
        auto* shape = MakeInScene<FbxShape>(FbxObject::StripPrefix(mContainer->FieldReadS()));
        if (!ReadShape(*shape, geometry)) {
            shape->Destroy();
            return;
        }
        auto* channel = MakeInScene<FbxBlendShapeChannel>("");
        blendShape->AddBlendShapeChannel(channel);
        channel->AddTargetShape(shape);
    });
    return true;
}

bool FbxReaderFbx5_Impl::ReadShape(FbxShape& shape, const FbxGeometry& base) {
    bool isSound = true;
    InBlock(*mContainer, [&] {
        ReadShapeOld(shape);
        const int count = base.GetControlPointsCount();
        const int* indices = shape.GetControlPointIndices();
        isSound = std::all_of(indices, indices + shape.GetControlPointIndicesCount(),
                              [count](int index) { return index >= 0 && index < count; });
        if (!isSound) {
            mStatus.SetCode(FbxStatus::eInvalidParameter, "Invalid parameter while reading shape indices");
            return;
        }
        mShapeSize += std::uint64_t(count) * 2 * sizeof(FbxVector4);
        isSound = HasRoomForShapes(mShapeSize);
        if (isSound) PlaceOnBase(shape, base);
    });
    return isSound;
}

}  // namespace fbxsdk
