// Skins, clusters and shapes of FBX 5 files. The writer's side is fbxwriterfbx5_deformers.cpp.
#include <algorithm>

#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx5/fbxreaderfbx5_impl.h"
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

bool FbxReaderFbx5_Impl::ReadGeometryShapes(FbxGeometry& geometry) {
    // Switched off by the option counts as success: the geometry gets no blend shape and its
    // "Shape" records are left unread.
    if (!GetOption("Shape", true)) return true;
    auto* blendShape = MakeInScene<FbxBlendShape>("");
    geometry.AddDeformer(blendShape);
    Fbx7ShapeBase base(geometry, Fbx7ShapeBase::ENormals::eOfBase);
    // Each sound shape gets a channel of its own, with that shape as its target. A shape that
    // fails is destroyed before anything refers to it, and the next record is still read.
    InRecords(*mContainer, "Shape", [&] {
        auto* shape = MakeInScene<FbxShape>(FbxObject::StripPrefix(mContainer->FieldReadS()));
        if (!ReadShape(*shape, geometry, base)) {
            shape->Destroy();
            return;
        }
        auto* channel = MakeInScene<FbxBlendShapeChannel>("");
        blendShape->AddBlendShapeChannel(channel);
        channel->AddTargetShape(shape);
    });
    return true;
}

bool FbxReaderFbx5_Impl::ReadShape(FbxShape& shape, const FbxGeometry& geometry, Fbx7ShapeBase& base) {
    bool isSound = true;
    InBlock(*mContainer, [&] {
        ReadShapeOld(shape);
        // The indices are checked before Rebuild uses them with the control points of the
        // geometry. With 8 control points 0 to 7 pass, while 8 or -1 refuses the shape. A shape
        // without indices passes.
        const int count = geometry.GetControlPointsCount();
        const int* indices = shape.GetControlPointIndices();
        isSound = std::all_of(indices, indices + shape.GetControlPointIndicesCount(),
                              [count](int index) { return index >= 0 && index < count; });
        if (!isSound) {
            mStatus.SetCode(FbxStatus::eInvalidParameter, "Invalid parameter while reading shape indices");
            return;
        }
        // Room is checked before the shape is rebuilt, for two vectors per control point: 1000
        // points need 2000 vectors. The count is widened first, so the product can't overflow an
        // int. mShapeSize adds up over all geometries of a read, so the limit is for the file and
        // not for one shape.
        isSound = HasRoomForShapes(mShapeSize + std::uint64_t(count) * 2 * sizeof(FbxVector4));
        if (isSound) mShapeSize += base.Rebuild(shape);
    });
    return isSound;
}

}  // namespace fbxsdk
