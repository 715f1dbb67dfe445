// The records of nodes and of what hangs on them. The reader's side is fbxreaderfbx7_nodes.cpp.
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxio.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxwriterfbx7_impl.h"
#include "fbxsdk/fileio/fbx/fbx7nodetokens.h"
#include "fbxsdk/fileio/fbx/fbxnodeproperties.h"
#include "fbxsdk/geometry/fbxgeometrybase.h"
#include "fbxsdk/nodes/fbxcamerastereo.h"
#include "fbxsdk/nodes/fbxcameraswitcher.h"
#include "fbxsdk/nodes/fbxgenericnode.h"
#include "fbxsdk/nodes/fbxlight.h"
#include "fbxsdk/nodes/fbxnull.h"
#include "fbxsdk/nodes/fbxskeleton.h"
#include "fbxsdk/objects/fbxloadedcontent.h"

namespace fbxsdk {

namespace {

// Writes the records of nodes, generic nodes and node attributes. Each WriteFbxObject hands
// WriteRecord a callback that fills the record, and the fields land in mContainer in the order of
// the calls. An attribute gets its properties first, then the fields that WriteNodeAttribute picks
// by its type. Several of those fields, such as the type flags of cameras and skeletons, come from
// the node that holds the attribute, so an attribute without a node loses them. The results of the
// writers for single types are dropped, so such a gap doesn't fail the record.
constexpr int kGeometryVersion = 124;

}  // namespace

// -- Nodes --

bool FbxWriterFbx7_Impl::WriteFbxObject(FbxNode* node) {
    return WriteRecord(node, "Model", [&] { WriteNodeParameters(node); });
}

bool FbxWriterFbx7_Impl::WriteNodeParameters(FbxNode* node) {
    // The order here is the order of the fields in the record. A step that returned false would
    // cut off the ones after it, so a step with nothing to write still returns true.
    return WriteNodeVersion(node) && WriteNodeProperties(node) && WriteNodeShading(node) &&
           WriteNodeCullingType(node) && WriteNodeTarget(node);
}

bool FbxWriterFbx7_Impl::WriteNodeVersion(FbxNode*) {
    mContainer->FieldWriteI("Version", kFbx7NodeVersion);
    return true;
}

bool FbxWriterFbx7_Impl::WriteNodeProperties(FbxNode* node) {
    FbxWriteWithPivotsAndLimits(*node, [&] { WriteObjectPropertiesAndFlags(node); });
    return true;
}

bool FbxWriterFbx7_Impl::WriteNodeShading(FbxNode* node) {
    // The fallback is null, so a mode without a token leaves the field out. Only the first
    // character of the token is written.
    const char* mode = FindFbx7Token(kFbx7ShadingModes, node->GetShadingMode(), nullptr);
    if (mode) mContainer->FieldWriteCH("Shading", *mode);
    return true;
}

bool FbxWriterFbx7_Impl::WriteNodeCullingType(FbxNode* node) {
    // Unlike the shading, this field is written for every node: a type without a token becomes
    // "CullingOff".
    mContainer->FieldWriteS("Culling", FindFbx7Token(kFbx7CullingTypes, node->mCullingType, "CullingOff"));
    return true;
}

bool FbxWriterFbx7_Impl::WriteNodeTarget(FbxNode* node) {
    // How the node stands to its targets, which are connections. Most nodes have neither.
    const auto writeVector = [this](const char* name, const FbxVector4& vector) {
        // The comparison is exact and leaves out the fourth component: (0, 0, 0, 1) writes
        // nothing, while (0, 90, 0, 0) writes its first three numbers.
        if (vector.GetXYZ() != FbxDouble3()) mContainer->FieldWrite3D(name, vector.Buffer());
    };
    writeVector("PostTargetRotation", node->GetPostTargetRotation());
    writeVector("UpTargetRotation", node->GetTargetUpVector());
    return true;
}

bool FbxWriterFbx7_Impl::WriteFbxObject(FbxGenericNode* node) {
    return WriteRecord(node, "GenericNode", [&] {
        mContainer->FieldWriteI("Version", 100);
        WriteObjectPropertiesAndFlags(node);
    });
}

// -- Node attributes --

bool FbxWriterFbx7_Impl::WriteFbxObject(FbxNodeAttribute* attribute) {
    // The type decides the names in the record's header. A camera gets "NodeAttribute" and its
    // type name, while geometry gets "Geometry" whether its type is known or not. Any other
    // attribute of unknown type takes both names from its class.
    const bool hasType = attribute->GetAttributeType() != FbxNodeAttribute::eUnknown;
    const FbxClassId classId = attribute->GetRuntimeClassId();
    // An attribute that no reader knew keeps the names that it had in its file.
    const char* subType = hasType ? attribute->GetTypeName() : classId.GetFbxFileSubTypeName();
    // The class name stands in for a missing or empty subtype, since
    // WriteObjectHeaderAndReferenceIfAny refuses a null one.
    if (!hasType && (!subType || !*subType)) subType = classId.GetName();
    const char* recordName = attribute->Is<FbxGeometryBase>() ? "Geometry"
                             : hasType                        ? "NodeAttribute"
                                                              : classId.GetFbxFileTypeName(true);
    return WriteRecord(attribute, recordName, subType, [&] {
        WriteObjectPropertiesAndFlags(attribute);
        // An attribute of unknown type ends with its properties; the switch in WriteNodeAttribute
        // would otherwise send it to the default case, as geometry or as "Null".
        if (hasType) WriteNodeAttribute(attribute);
    });
}

bool FbxWriterFbx7_Impl::WriteNodeAttribute(FbxNodeAttribute* attribute) {
    if (!attribute) return WriteNull(nullptr);
    // An attribute that isn't savable counts as done, not as failed.
    if (!attribute->GetObjectFlags(FbxObject::eSavable)) return true;
    // Only geometry has something to lose.
    const auto content = FbxBorrowContent(*attribute, attribute->Is<FbxGeometryBase>() ? &mStatus : nullptr);
    // The borrowed content is held by a local, so it lasts until the last field of the attribute
    // is written.
    switch (attribute->GetAttributeType()) {
        case FbxNodeAttribute::eNull:
            WriteNull(static_cast<FbxNull*>(attribute));
            break;
        case FbxNodeAttribute::eMarker:
            // The flags of a marker are those of its node, so without a node nothing is written.
            if (attribute->GetNode()) WriteMarker(attribute->GetNode());
            break;
        case FbxNodeAttribute::eSkeleton:
            WriteSkeleton(static_cast<FbxSkeleton*>(attribute));
            break;
        case FbxNodeAttribute::eCamera:
            WriteCamera(static_cast<FbxCamera*>(attribute));
            break;
        case FbxNodeAttribute::eCameraStereo:
            // With mWritesModels off, stereo cameras, switchers and whatever reaches the default
            // case shrink to the "Null" type flags. Nulls, markers, skeletons, plain cameras and
            // lights are written the same either way.
            mWritesModels ? WriteCameraStereo(static_cast<FbxCameraStereo*>(attribute)) : WriteNull(nullptr);
            break;
        case FbxNodeAttribute::eCameraSwitcher:
            mWritesModels ? WriteCameraSwitcher(static_cast<FbxCameraSwitcher*>(attribute))
                          : WriteNull(nullptr);
            break;
        case FbxNodeAttribute::eLight:
            WriteLight(static_cast<FbxLight*>(attribute));
            break;
        // These two have nothing beyond their properties. They are listed to keep them out of the
        // default case, which would write them as geometry.
        case FbxNodeAttribute::eLODGroup:
        case FbxNodeAttribute::eCachedEffect:
            break;
        default:
            mWritesModels ? WriteGeometryAttribute(attribute) : WriteNull(nullptr);
            break;
    }
    return true;
}

bool FbxWriterFbx7_Impl::WriteNodeType(FbxNode* node) {
    WriteTypeFlags(*mContainer, node->GetTypeFlags());
    return true;
}

bool FbxWriterFbx7_Impl::WriteNull(FbxNull* null) {
    // Callers pass null on purpose, to get the plain "Null" flags for an attribute that they don't
    // write in full.
    WriteTypeFlags(*mContainer, null ? null->GetTypeFlags() : FbxStringList{"Null"});
    return true;
}

bool FbxWriterFbx7_Impl::WriteMarker(FbxNode* node) {
    return WriteNodeType(node);
}

bool FbxWriterFbx7_Impl::WriteSkeleton(FbxSkeleton* skeleton) {
    return skeleton->GetNode() && WriteNodeType(skeleton->GetNode());
}

bool FbxWriterFbx7_Impl::WriteLight(FbxLight* light) {
    WriteTypeFlags(*mContainer, light->GetTypeFlags());
    mContainer->FieldWriteI("GeometryVersion", kGeometryVersion);
    return true;
}

// -- Cameras --

bool FbxWriterFbx7_Impl::WriteCamera(FbxCamera* camera) {
    // Null is accepted because WriteCameraStereo passes on its left and right cameras unchecked. A
    // camera that is null or has no node adds no fields at all.
    FbxNode* node = camera ? camera->GetNode() : nullptr;
    if (!node) return false;
    WriteNodeType(node);
    mContainer->FieldWriteI("GeometryVersion", kGeometryVersion);
    mContainer->FieldWrite3D("Position", camera->Position.Get().Buffer());
    mContainer->FieldWrite3D("Up", camera->UpVector.Get().Buffer());
    mContainer->FieldWrite3D("LookAt", camera->InterestPosition.Get().Buffer());
    mContainer->FieldWriteB("ShowInfoOnMoving", camera->ShowInfoOnMoving.Get());
    mContainer->FieldWriteB("ShowAudio", camera->ShowAudio.Get());
    mContainer->FieldWrite3D("AudioColor", camera->AudioColor.Get().Buffer());
    mContainer->FieldWriteD("CameraOrthoZoom", camera->OrthoZoom.Get());
    return true;
}

bool FbxWriterFbx7_Impl::WriteCameraStereo(FbxCameraStereo* camera) {
    if (!camera->GetNode()) return false;
    WriteNodeType(camera->GetNode());
    mContainer->FieldWriteI("Version", 100);
    // The precomp file goes in only when embedding is asked for; the option is off by default.
    if (GetOption("EMBEDDED", false)) {
        mContainer->FieldWriteBegin("PrecompFileContent");
        mContainer->FieldWriteEmbeddedFile(camera->PrecompFileName.Get(),
                                           camera->RelativePrecompFileName.Get(), FbxCameraStereo::ClassId);
        mContainer->FieldWriteEnd();
    }
    // Both cameras write their fields straight into the record of the stereo camera, with no block
    // of their own, so the left one must stay first.
    WriteCamera(camera->GetLeftCamera());
    WriteCamera(camera->GetRightCamera());
    return true;
}

bool FbxWriterFbx7_Impl::WriteCameraSwitcher(FbxCameraSwitcher* switcher) {
    mContainer->FieldWriteI("Version", 101);
    mContainer->FieldWriteS("Name", "Model::Camera Switcher");
    mContainer->FieldWriteI("CameraId", switcher->GetDefaultCameraIndex());
    mContainer->FieldWriteI("CameraName", 100);
    mContainer->FieldWriteBegin("CameraIndexName");
    // Without a field name, FieldWriteS adds a value to the field that is open. The names thus
    // become the values of "CameraIndexName", in the order of their indices.
    for (unsigned int i = 0; i < switcher->GetCameraNameCount(); ++i)
        mContainer->FieldWriteS(switcher->GetCameraName(i));
    mContainer->FieldWriteEnd();
    return true;
}

}  // namespace fbxsdk
