// The built-in classes: who derives from whom, and under which names files store them. Their order is the
// order of registration, and where two rows have the same file type names, the first keeps them.
#include "fbxsdk/objects/fbxclasstable.h"

#include <algorithm>
#include <iterator>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvebase.h"
#include "fbxsdk/animation/fbxanimcurvekfcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimevalclassic.h"
#include "fbxsdk/animation/fbxanimevaluator.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/document/fbxaudio.h"
#include "fbxsdk/document/fbxaudiolayer.h"
#include "fbxsdk/document/fbxcollection.h"
#include "fbxsdk/document/fbxcollectionexclusive.h"
#include "fbxsdk/document/fbxcontainer.h"
#include "fbxsdk/document/fbxcontainertemplate.h"
#include "fbxsdk/document/fbxdisplaylayer.h"
#include "fbxsdk/document/fbxdocument.h"
#include "fbxsdk/document/fbxdocumentinfo.h"
#include "fbxsdk/document/fbxenvironment.h"
#include "fbxsdk/document/fbxglobalsettings.h"
#include "fbxsdk/document/fbxlibrary.h"
#include "fbxsdk/document/fbxmediaclip.h"
#include "fbxsdk/document/fbxobjectmetadata.h"
#include "fbxsdk/document/fbxpose.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/document/fbxscenereference.h"
#include "fbxsdk/document/fbxselectionnode.h"
#include "fbxsdk/document/fbxselectionset.h"
#include "fbxsdk/document/fbxthumbnail.h"
#include "fbxsdk/document/fbxvideo.h"
#include "fbxsdk/fileio/fbxcallback.h"
#include "fbxsdk/fileio/fbxembeddedfilecallback.h"
#include "fbxsdk/fileio/fbxexporter.h"
#include "fbxsdk/fileio/fbximporter.h"
#include "fbxsdk/fileio/fbxiobase.h"
#include "fbxsdk/fileio/fbxiosettings.h"
#include "fbxsdk/fileio/fbxprocessor.h"
#include "fbxsdk/geometry/fbxboundary.h"
#include "fbxsdk/geometry/fbxline.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/geometry/fbxnurbs.h"
#include "fbxsdk/geometry/fbxnurbscurve.h"
#include "fbxsdk/geometry/fbxnurbssurface.h"
#include "fbxsdk/geometry/fbxpatch.h"
#include "fbxsdk/geometry/fbxproceduralgeometry.h"
#include "fbxsdk/geometry/fbxsubdiv.h"
#include "fbxsdk/geometry/fbxtrimnurbssurface.h"
#include "fbxsdk/nodes/fbxcachedeffect.h"
#include "fbxsdk/nodes/fbxcamera.h"
#include "fbxsdk/nodes/fbxcameramanipulator.h"
#include "fbxsdk/nodes/fbxcamerastereo.h"
#include "fbxsdk/nodes/fbxcameraswitcher.h"
#include "fbxsdk/nodes/fbxgenericnode.h"
#include "fbxsdk/nodes/fbxlight.h"
#include "fbxsdk/nodes/fbxlodgroup.h"
#include "fbxsdk/nodes/fbxmarker.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/nodes/fbxnodeattribute.h"
#include "fbxsdk/nodes/fbxnull.h"
#include "fbxsdk/nodes/fbxopticalreference.h"
#include "fbxsdk/nodes/fbxskeleton.h"
#include "fbxsdk/objects/fbxmanager.h"
#include "fbxsdk/objects/fbxobject.h"
#include "fbxsdk/rigging/fbxblendshape.h"
#include "fbxsdk/rigging/fbxblendshapechannel.h"
#include "fbxsdk/rigging/fbxcache.h"
#include "fbxsdk/rigging/fbxcharacter.h"
#include "fbxsdk/rigging/fbxcharacterpose.h"
#include "fbxsdk/rigging/fbxcluster.h"
#include "fbxsdk/rigging/fbxconstraint.h"
#include "fbxsdk/rigging/fbxconstraintaim.h"
#include "fbxsdk/rigging/fbxconstraintcustom.h"
#include "fbxsdk/rigging/fbxconstraintparent.h"
#include "fbxsdk/rigging/fbxconstraintposition.h"
#include "fbxsdk/rigging/fbxconstraintrotation.h"
#include "fbxsdk/rigging/fbxconstraintscale.h"
#include "fbxsdk/rigging/fbxconstraintsinglechainik.h"
#include "fbxsdk/rigging/fbxcontrolsetplug.h"
#include "fbxsdk/rigging/fbxgeometryweightedmap.h"
#include "fbxsdk/rigging/fbxshape.h"
#include "fbxsdk/rigging/fbxskin.h"
#include "fbxsdk/rigging/fbxsubdeformer.h"
#include "fbxsdk/rigging/fbxvertexcachedeformer.h"
#include "fbxsdk/shading/fbxbindingoperator.h"
#include "fbxsdk/shading/fbxbindingtable.h"
#include "fbxsdk/shading/fbxfiletexture.h"
#include "fbxsdk/shading/fbximplementation.h"
#include "fbxsdk/shading/fbxlayeredtexture.h"
#include "fbxsdk/shading/fbxproceduraltexture.h"
#include "fbxsdk/shading/fbxsurfacephong.h"

namespace fbxsdk {

namespace {

// What the C++ class adds to a row: where its class id is kept, and its creator. An abstract class has no
// creator.
struct ClassBody {
    // The address of the static member T::ClassId, not its value. The id is only written through
    // this pointer when ClassInit runs, while the address is known early enough for a constexpr
    // table.
    FbxClassId* mClassId;
    // Null for a class that makes no objects. FbxClassId::Create then returns null, unless a
    // creator is put in later, as ClassInit does for FbxAnimCurve.
    FbxObjectCreator mCreator = nullptr;
};
// Takes both fields from one class, so a row can't pair the id of one class with the creator of
// another. T needs a static ClassId and a static Allocate that fits FbxObjectCreator, else the row
// that names it doesn't compile.
template <class T>
constexpr ClassBody kBuilt{&T::ClassId, &T::Allocate};
// Names only the id, so mCreator keeps its null default and T needs no Allocate. FbxMediaClip is
// such a row: FbxAudio and FbxVideo derive from it and bring creators of their own.
template <class T>
constexpr ClassBody kAbstract{&T::ClassId};

// One built-in class as constant data. The parent is given by name, since no descriptor exists
// before ClassInit runs. A new class needs a row below that of its parent, and the header of its
// C++ class among the includes.
struct ClassRow {
    const char* mName;
    // Null for FbxObject alone, the root of the hierarchy. Otherwise it has to match the mName of
    // an earlier row letter for letter, as ClassInit looks it up in the registry at once.
    const char* mParent;
    // Classes may share a type, and it needn't follow the parent's: FbxCluster is stored as
    // "Deformer", like FbxSkin, though it derives from FbxSubDeformer, whose own type is
    // "SubDeformer".
    const char* mFileType;  // null: files don't store the class under a type name
    // Tells apart the classes that share a file type: "Pose" with "" is FbxPose, and "Pose" with
    // "CharacterPose" is FbxCharacterPose. These are names stored in files, so a changed spelling,
    // even of the spaces in "Position From Positions", would no longer match files that hold the
    // old one.
    const char* mFileSubType;
    // Empty where the class has no prefix of its own, and GetObjectTypePrefix then takes that of
    // the nearest ancestor with one. FbxMesh and FbxGeometry have "", so a mesh gets "Geometry::"
    // from FbxGeometryBase.
    const char* mPrefix;
    ClassBody mBody;
};

// clang-format off
constexpr ClassRow kClasses[] = {
    {"FbxObject", nullptr, "Object", "", "", kBuilt<FbxObject>},
    {"FbxThumbnail", "FbxObject", "Thumbnail", "", "Thumbnail::", kBuilt<FbxThumbnail>},
    {"FbxDocumentInfo", "FbxObject", "SceneInfo", "", "", kBuilt<FbxDocumentInfo>},
    {"FbxGeometryWeightedMap", "FbxObject", "GeometryWeightedMap", "", "GeometryWeightedMap::", kBuilt<FbxGeometryWeightedMap>},
    {"FbxPose", "FbxObject", "Pose", "", "Pose::", kBuilt<FbxPose>},
    {"FbxControlSetPlug", "FbxObject", "ControlSetPlug", "ControlSetPlug", "ControlSetPlug::", kBuilt<FbxControlSetPlug>},
    {"FbxCharacterPose", "FbxObject", "Pose", "CharacterPose", "Pose::", kBuilt<FbxCharacterPose>},
    {"FbxIOSettings", "FbxObject", nullptr, "", "", kBuilt<FbxIOSettings>},
    {"FbxCache", "FbxObject", "Cache", "", "Cache::", kBuilt<FbxCache>},
    {"FbxGlobalSettings", "FbxObject", "GlobalSettings", "", "", kBuilt<FbxGlobalSettings>},
    {"FbxIOBase", "FbxObject", nullptr, "", "", kBuilt<FbxIOBase>},
    {"FbxEnvironment", "FbxObject", "KFbxEnvironment", "", "KFbxEnvironment::", kBuilt<FbxEnvironment>},
    {"FbxObjectMetaData", "FbxObject", "ObjectMetaData", "ObjectMetaData", "ObjectMetaData::", kBuilt<FbxObjectMetaData>},
    {"FbxCollection", "FbxObject", "Collection", "", "Collection::", kBuilt<FbxCollection>},
    {"FbxCollectionExclusive", "FbxCollection", "CollectionExclusive", "", "CollectionExclusive::", kBuilt<FbxCollectionExclusive>},
    {"FbxDocument", "FbxCollection", "Document", "", "Document::", kBuilt<FbxDocument>},
    {"FbxScene", "FbxDocument", "Scene", "", "Scene::", kBuilt<FbxScene>},
    {"FbxLibrary", "FbxDocument", nullptr, "", "", kBuilt<FbxLibrary>},
    {"FbxContainer", "FbxObject", "Container", "Container", "Container::", kBuilt<FbxContainer>},
    {"FbxContainerTemplate", "FbxObject", "Container", "ContainerTemplate", "", kBuilt<FbxContainerTemplate>},
    {"FbxSceneReference", "FbxObject", "SceneReference", "SceneReference", "SceneReference::", kBuilt<FbxSceneReference>},
    {"FbxSelectionSet", "FbxCollection", "Collection", "SelectionSet", "SelectionSet::", kBuilt<FbxSelectionSet>},
    {"FbxSelectionNode", "FbxObject", "SelectionNode", "", "SelectionNode::", kBuilt<FbxSelectionNode>},
    {"FbxDisplayLayer", "FbxCollectionExclusive", "CollectionExclusive", "DisplayLayer", "DisplayLayer::", kBuilt<FbxDisplayLayer>},
    {"FbxMediaClip", "FbxObject", nullptr, "", "", kAbstract<FbxMediaClip>},
    {"FbxAudioLayer", "FbxCollection", "AudioLayer", "", "AudioLayer::", kBuilt<FbxAudioLayer>},
    {"FbxAudio", "FbxMediaClip", "Audio", "Clip", "Audio::", kBuilt<FbxAudio>},
    {"FbxAnimStack", "FbxCollection", "AnimationStack", "", "AnimStack::", kBuilt<FbxAnimStack>},
    {"FbxAnimLayer", "FbxCollection", "AnimationLayer", "", "AnimLayer::", kBuilt<FbxAnimLayer>},
    {"FbxAnimCurveNode", "FbxObject", "AnimationCurveNode", "", "AnimCurveNode::", kBuilt<FbxAnimCurveNode>},
    {"FbxAnimCurveBase", "FbxObject", nullptr, "", "", kAbstract<FbxAnimCurveBase>},
    {"FbxAnimCurve", "FbxAnimCurveBase", "AnimationCurve", "", "AnimCurve::", kAbstract<FbxAnimCurve>},
    {"FbxAnimCurveKFCurve", "FbxAnimCurve", "AnimationCurve", "", "", kBuilt<FbxAnimCurveKFCurve>},
    {"FbxAnimEvaluator", "FbxObject", nullptr, "", "AnimEvaluator::", kAbstract<FbxAnimEvaluator>},
    {"FbxAnimEvalClassic", "FbxAnimEvaluator", "AnimationEvaluator", "", "", kBuilt<FbxAnimEvalClassic>},
    {"FbxImporter", "FbxIOBase", nullptr, "", "", kBuilt<FbxImporter>},
    {"FbxExporter", "FbxIOBase", nullptr, "", "", kBuilt<FbxExporter>},
    {"FbxCallback", "FbxObject", nullptr, "", "", kAbstract<FbxCallback>},
    {"FbxEmbeddedFileCallback", "FbxCallback", nullptr, "", "", kBuilt<FbxEmbeddedFileCallback>},
    {"FbxNode", "FbxObject", "Model", "", "Model::", kBuilt<FbxNode>},
    {"FbxGenericNode", "FbxObject", "GenericNode", "GenericNode", "", kBuilt<FbxGenericNode>},
    {"FbxDeformer", "FbxObject", "Deformer", "", "Deformer::", kBuilt<FbxDeformer>},
    {"FbxSubDeformer", "FbxObject", "SubDeformer", "", "SubDeformer::", kBuilt<FbxSubDeformer>},
    {"FbxConstraint", "FbxObject", "Constraint", "Constraint", "Constraint::", kBuilt<FbxConstraint>},
    {"FbxVideo", "FbxMediaClip", "Video", "Clip", "Video::", kBuilt<FbxVideo>},
    {"FbxSurfaceMaterial", "FbxObject", "Material", "", "Material::", kBuilt<FbxSurfaceMaterial>},
    {"FbxNodeAttribute", "FbxObject", "NodeAttribute", "NodeAttribute", "NodeAttribute::", kBuilt<FbxNodeAttribute>},
    {"FbxSkin", "FbxDeformer", "Deformer", "Skin", "", kBuilt<FbxSkin>},
    {"FbxBlendShape", "FbxDeformer", "Deformer", "BlendShape", "", kBuilt<FbxBlendShape>},
    {"FbxVertexCacheDeformer", "FbxDeformer", "Deformer", "VertexCacheDeformer", "", kBuilt<FbxVertexCacheDeformer>},
    {"FbxCluster", "FbxSubDeformer", "Deformer", "Cluster", "", kBuilt<FbxCluster>},
    {"FbxBlendShapeChannel", "FbxSubDeformer", "Deformer", "BlendShapeChannel", "", kBuilt<FbxBlendShapeChannel>},
    {"FbxConstraintAim", "FbxConstraint", "Constraint", "Aim", "", kBuilt<FbxConstraintAim>},
    {"FbxConstraintParent", "FbxConstraint", "Constraint", "Parent-Child", "", kBuilt<FbxConstraintParent>},
    {"FbxConstraintPosition", "FbxConstraint", "Constraint", "Position From Positions", "", kBuilt<FbxConstraintPosition>},
    {"FbxConstraintRotation", "FbxConstraint", "Constraint", "Rotation From Rotations", "", kBuilt<FbxConstraintRotation>},
    {"FbxConstraintScale", "FbxConstraint", "Constraint", "Scale From Scales", "", kBuilt<FbxConstraintScale>},
    {"FbxCharacter", "FbxConstraint", "Constraint", "Character", "", kBuilt<FbxCharacter>},
    {"FbxConstraintSingleChainIK", "FbxConstraint", "Constraint", "Single Chain IK", "", kBuilt<FbxConstraintSingleChainIK>},
    {"FbxConstraintCustom", "FbxConstraint", "Constraint", "Custom", "", kBuilt<FbxConstraintCustom>},
    {"FbxCachedEffect", "FbxNodeAttribute", nullptr, "", "", kBuilt<FbxCachedEffect>},
    {"FbxLODGroup", "FbxNodeAttribute", "NodeAttribute", "LodGroup", "", kBuilt<FbxLODGroup>},
    {"FbxNull", "FbxNodeAttribute", "NodeAttribute", "Null", "", kBuilt<FbxNull>},
    {"FbxMarker", "FbxNodeAttribute", nullptr, "", "", kBuilt<FbxMarker>},
    {"FbxCamera", "FbxNodeAttribute", "NodeAttribute", "Camera", "", kBuilt<FbxCamera>},
    {"FbxCameraStereo", "FbxCamera", "NodeAttribute", "CameraStereo", "", kBuilt<FbxCameraStereo>},
    {"FbxCameraSwitcher", "FbxNodeAttribute", "NodeAttribute", "CameraSwitcher", "", kBuilt<FbxCameraSwitcher>},
    {"FbxLight", "FbxNodeAttribute", "NodeAttribute", "Light", "", kBuilt<FbxLight>},
    {"FbxSkeleton", "FbxNodeAttribute", nullptr, "", "", kBuilt<FbxSkeleton>},
    {"FbxOpticalReference", "FbxNodeAttribute", "NodeAttribute", "Optical", "", kBuilt<FbxOpticalReference>},
    {"FbxLayerContainer", "FbxNodeAttribute", nullptr, "", "", kBuilt<FbxLayerContainer>},
    {"FbxGeometryBase", "FbxLayerContainer", "Geometry", "", "Geometry::", kBuilt<FbxGeometryBase>},
    {"FbxShape", "FbxGeometryBase", "Geometry", "Shape", "", kBuilt<FbxShape>},
    {"FbxGeometry", "FbxGeometryBase", nullptr, "", "", kBuilt<FbxGeometry>},
    {"FbxMesh", "FbxGeometry", "Geometry", "Mesh", "", kBuilt<FbxMesh>},
    {"FbxPatch", "FbxGeometry", "Geometry", "Patch", "", kBuilt<FbxPatch>},
    {"FbxNurbs", "FbxGeometry", "Geometry", "Nurb", "", kBuilt<FbxNurbs>},
    {"FbxNurbsSurface", "FbxGeometry", "Geometry", "NurbsSurface", "", kBuilt<FbxNurbsSurface>},
    {"FbxNurbsCurve", "FbxGeometry", "Geometry", "NurbsCurve", "", kBuilt<FbxNurbsCurve>},
    {"FbxLine", "FbxGeometry", "Geometry", "Line", "", kBuilt<FbxLine>},
    {"FbxTrimNurbsSurface", "FbxGeometry", "Geometry", "TrimNurbsSurface", "", kBuilt<FbxTrimNurbsSurface>},
    {"FbxBoundary", "FbxGeometry", "Geometry", "Boundary", "", kBuilt<FbxBoundary>},
    {"FbxProceduralGeometry", "FbxGeometry", "Geometry", "", "", kBuilt<FbxProceduralGeometry>},
    {"FbxSubDiv", "FbxGeometry", "Geometry", "Subdiv", "", kBuilt<FbxSubDiv>},
    {"FbxImplementation", "FbxObject", "Implementation", "", "Implementation::", kBuilt<FbxImplementation>},
    {"FbxBindingTableBase", "FbxObject", nullptr, "", "", kAbstract<FbxBindingTableBase>},
    {"FbxBindingTable", "FbxBindingTableBase", "BindingTable", "", "BindingTable::", kBuilt<FbxBindingTable>},
    {"FbxBindingOperator", "FbxBindingTableBase", "BindingOperator", "", "BindingOperator::", kBuilt<FbxBindingOperator>},
    {"FbxTexture", "FbxObject", nullptr, "", "", kBuilt<FbxTexture>},
    {"FbxFileTexture", "FbxTexture", "Texture", "", "Texture::", kBuilt<FbxFileTexture>},
    {"FbxLayeredTexture", "FbxTexture", "LayeredTexture", "", "LayeredTexture::", kBuilt<FbxLayeredTexture>},
    {"FbxProceduralTexture", "FbxTexture", "ProceduralTexture", "", "ProceduralTexture::", kBuilt<FbxProceduralTexture>},
    {"FbxSurfaceLambert", "FbxSurfaceMaterial", "Material", "", "", kBuilt<FbxSurfaceLambert>},
    {"FbxSurfacePhong", "FbxSurfaceLambert", "Material", "", "", kBuilt<FbxSurfacePhong>},
    {"FbxCameraManipulator", "FbxObject", nullptr, "", "", kBuilt<FbxCameraManipulator>},
    {"FbxProcessor", "FbxObject", nullptr, "", "", kBuilt<FbxProcessor>},
    {"FbxProcessorXRefCopy", "FbxProcessor", nullptr, "", "", kBuilt<FbxProcessorXRefCopy>},
    {"FbxProcessorXRefCopyUserLibrary", "FbxProcessorXRefCopy", nullptr, "", "", kBuilt<FbxProcessorXRefCopyUserLibrary>},
    {"FbxProcessorShaderDependency", "FbxProcessor", nullptr, "", "", kBuilt<FbxProcessorShaderDependency>},
};
// clang-format on

}  // namespace

// Registers the classes of the table and stores each id in the static ClassId of its C++ class.
// Those statics are shared by the whole process, so a second call overwrites what the first one
// stored. The steps after the loop use the ids and have to stay behind it.
void FbxManager::ClassInit() {
    // Moving a row can change which class a file's names lead to. "Material" with an empty
    // sub-type stands in the rows of FbxSurfaceMaterial, FbxSurfaceLambert and FbxSurfacePhong,
    // and FbxSurfaceMaterial keeps it because it comes first.
    for (const ClassRow& row : kClasses) {
        // The earlier passes have put the parent into the registry. For FbxMesh this finds
        // FbxGeometry, whose own pass found FbxGeometryBase, and so on up through
        // FbxLayerContainer and FbxNodeAttribute to FbxObject, which gets the null id as its
        // parent.
        const FbxClassId parent = row.mParent ? FindClass(row.mParent) : FbxClassId();
        FbxClassId id =
            Internal_RegisterFbxClass(row.mName, parent, row.mBody.mCreator, row.mFileType, row.mFileSubType);
        // Registration takes no prefix, so it is set afterwards. An id is only a pointer to the
        // descriptor, so a change through this local copy also shows in the copy stored next.
        id.SetObjectTypePrefix(row.mPrefix);
        *row.mBody.mClassId = id;
    }
    // Whoever asks for an animation curve gets the keyed one, which is of that same class.
    Internal_OverrideFbxClass(FbxAnimCurve::ClassId, &FbxAnimCurveKFCurve::Allocate);
    // The loop gave FbxAnimCurveKFCurve a descriptor of its own. This replaces the static id by
    // that of FbxAnimCurve, so the two compare equal. It has to follow the loop, which would
    // otherwise overwrite it. From here on two rows of the table hold the same id.
    FbxAnimCurveKFCurve::ClassId = FbxAnimCurve::ClassId;
    FbxAnimCurveKFCurveKey::InstallHooks();
    // Undone by UnregisterFunctions in ClassRelease, so the two calls have to stay paired.
    FbxBindingOperator::RegisterFunctions();
}

// Compares descriptors, not names: a class that a program derives from FbxMesh has its own
// descriptor and gives false, whatever file type names it has. The id must be valid, because the
// null id equals a row whose ClassId has been cleared.
bool IsBuiltInClass(const FbxClassId& classId) {
    // Reads the static ids at the time of the call, so the answer holds only between ClassInit and
    // ClassRelease.
    return std::any_of(std::begin(kClasses), std::end(kClasses),
                       [&](const ClassRow& row) { return *row.mBody.mClassId == classId; });
}

// Works on the static ids of the C++ classes and leaves the registry itself alone. A class without
// a row in the table, such as one added by a program, changes nothing here.
void FbxManager::ForgetClass(const FbxClassId& classId) {
    for (const ClassRow& row : kClasses) {
        // The loop goes on after a match because FbxAnimCurve and FbxAnimCurveKFCurve share one id
        // after ClassInit. Stopping at the first would leave the second with a pointer to the
        // forgotten descriptor.
        if (*row.mBody.mClassId == classId) *row.mBody.mClassId = FbxClassId();
    }
}

// Takes down what ClassInit set up, the functions of FbxBindingOperator before the classes. Copies
// of the ids that other code has kept still hold the old pointers afterwards and mustn't be used.
void FbxManager::ClassRelease() {
    FbxBindingOperator::UnregisterFunctions();
    // The static ids keep their values during this call, so whatever it runs can still compare
    // classes by them.
    ReleaseAllClasses();
    // Without this the C++ classes would keep pointers to released descriptors, and IsValid would
    // still return true for them. Only the statics named in the table are reset.
    for (const ClassRow& row : kClasses) {
        *row.mBody.mClassId = FbxClassId();
    }
}

}  // namespace fbxsdk
