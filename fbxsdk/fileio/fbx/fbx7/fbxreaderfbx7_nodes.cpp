// The records of nodes and of what hangs on them, in the present form and in that of older files. The
// writer's side is fbxwriterfbx7_nodes.cpp.
#include <string_view>

#include "fbxsdk/base/storedbytes.h"
#include "fbxsdk/document/fbxdocument.h"
#include "fbxsdk/fileio/container/fbxio.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxreaderfbx7_impl.h"
#include "fbxsdk/fileio/fbx/fbx7nodetokens.h"
#include "fbxsdk/fileio/fbx/fbxruntimeclass.h"
#include "fbxsdk/nodes/fbxcachedeffect.h"
#include "fbxsdk/nodes/fbxcamerastereo.h"
#include "fbxsdk/nodes/fbxcameraswitcher.h"
#include "fbxsdk/nodes/fbxgenericnode.h"
#include "fbxsdk/nodes/fbxlight.h"
#include "fbxsdk/nodes/fbxlodgroup.h"
#include "fbxsdk/nodes/fbxmarker.h"
#include "fbxsdk/nodes/fbxnull.h"
#include "fbxsdk/nodes/fbxopticalreference.h"
#include "fbxsdk/nodes/fbxskeleton.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxmanager.h"

namespace fbxsdk {

namespace {

template <class T>
T* Make(FbxReaderFbx7_Impl& reader, const char* name, FbxObject* reference) {
    return CreateOrCloneReference<T>(reader.mManager, name, reference, reader.mTemplates);
}

// Lets Make and a reader be joined in one expression: a null attribute is passed on unread, and
// the reader's own result is dropped, so the caller gets the attribute even if reading fails.
template <class T>
T* Fill(FbxReaderFbx7_Impl& reader, T* attribute, bool (FbxReaderFbxBase::*read)(T*)) {
    if (attribute) (reader.*read)(attribute);
    return attribute;
}

}  // namespace

// -- Nodes --

bool FbxReaderFbx7_Impl::ReadNode(FbxNode* node, const char*, const KTypeReadReferences&) {
    // A record without a version counts as 100. The mark is set on the node here, while
    // FixInheritType runs much later, from FixScene, when the nodes are linked.
    if (mContainer->FieldReadI("Version", 100) < kFbx7NodeVersion) node->mNeedsInheritTypeFix = true;
    ReadNodeShading(node);
    ReadNodeCullingType(node);
    ReadNodeTarget(node);
    ReadPropertiesAndFlags(node);
    if (node->GetReferenceTo()) {
        // It was made with the pivots of the other node, and may have none of its own.
        node->Reset();
        node->PivotSetToMBTransform(FbxNode::eSourcePivot);
    }
    // Comes last, because it works from the properties read above and must not be undone by the
    // reset of a node with a reference.
    node->UpdatePivotsAndLimitsFromProperties();
    return true;
}

// Gives a node whose default attribute index is negative the index 0, so that its first attribute
// is the default. An index of 0 or more stays as it is, and so does the index of a "Null" node.
void FbxReaderFbx7_Impl::FindDefaultAttribute(FbxNode& node, std::string_view subType) {
    if (subType != "Null" && node.DefaultAttributeIndex.Get() < 0) node.DefaultAttributeIndex.Set(0);
}

void FbxReaderFbx7_Impl::RememberJoint(FbxNode* node, const char* subType) {
    const int type = FindFbx7Value(kSkeletonTypes, subType, -1);
    // The search gives -1 for a name that is no skeleton type, so ordinary nodes are passed over.
    // Effectors are left out too, and get no skeleton from AddMissingSkeletons.
    if (type >= 0 && type != FbxSkeleton::eEffector)
        mJoints.emplace_back(node, static_cast<FbxSkeleton::EType>(type));
}

// Gives a skeleton to each remembered joint that has no attribute of its own. It must run after
// the connections are read: before that, joints whose attribute is in the file would look bare and
// get a second one.
void FbxReaderFbx7_Impl::AddMissingSkeletons() {
    for (const auto& [node, type] : mJoints) {
        if (node->GetNodeAttributeCount() > 0) continue;
        FbxSkeleton* skeleton = Make<FbxSkeleton>(*this, node->GetName(), nullptr);
        if (!skeleton) continue;
        skeleton->SetSkeletonType(type);
        // The new skeleton has no record in the file, so it is joined to the node's document here,
        // as ReadObject does for objects that have one.
        if (FbxDocument* document = node->GetDocument()) document->ConnectSrcObject(skeleton);
        node->SetNodeAttribute(skeleton);
    }
    mJoints.clear();
}

bool FbxReaderFbx7_Impl::ReadGenericNode(FbxGenericNode* node) {
    return ReadPropertiesAndFlags(node);
}

// -- Node attributes --

FbxNodeAttribute* FbxReaderFbx7_Impl::ReadNodeAttribute(const char* subType, const char* name,
                                                        std::int64_t id, FbxObject* reference) {
    // An id of 0 stands for no attribute, so nothing is made, whatever the subtype says.
    if (id == 0) return nullptr;
    FbxNodeAttribute* attribute = MakeNodeAttribute(subType, name, reference);
    if (!attribute) return nullptr;
    ReadPropertiesAndFlags(attribute);
    // Follows the common properties, and needs the check of the class because MakeNodeAttribute
    // returns a plain attribute pointer.
    if (attribute->Is<FbxCameraStereo>()) ReadCameraStereoPrecomp(static_cast<FbxCameraStereo*>(attribute));
    return attribute;
}

// Picks the class by the subtype's name: fixed names first, then the marker and skeleton tables,
// and at last the classes known at run time. Fields that are special to a kind are read here
// through Fill. The properties they share are left to ReadNodeAttribute, which reads them
// afterwards.
FbxNodeAttribute* FbxReaderFbx7_Impl::MakeNodeAttribute(const char* subType, const char* name,
                                                        FbxObject* reference) {
    const std::string_view type = subType;
    if (type == "CachedEffect") return Make<FbxCachedEffect>(*this, name, reference);
    if (type == "LodGroup") return Make<FbxLODGroup>(*this, name, reference);
    if (type == "Optical") return Make<FbxOpticalReference>(*this, name, reference);
    if (type == "Light") return MakeLight(name, reference);
    if (type == "Null")
        return Fill(*this, Make<FbxNull>(*this, name, reference), &FbxReaderFbx7_Impl::ReadNull);
    if (type == "Camera")
        return Fill(*this, Make<FbxCamera>(*this, name, reference), &FbxReaderFbx7_Impl::ReadCamera);
    if (type == "CameraStereo") return Make<FbxCameraStereo>(*this, name, reference);
    if (type == "CameraSwitcher")
        return Fill(*this, Make<FbxCameraSwitcher>(*this, name, reference),
                    &FbxReaderFbx7_Impl::ReadCameraSwitcher);

    // The value 0 counts as a find, so -1 has to mean that the name is not in the table. Markers
    // are tried before skeletons, so a name in both tables would give a marker.
    if (const int markerType = FindFbx7Value(kMarkerTypes, type, -1); markerType >= 0) {
        FbxMarker* marker = Make<FbxMarker>(*this, name, reference);
        // The type comes from the subtype and is set before ReadMarker runs. Skeletons below
        // follow the same order.
        if (marker) marker->SetType(static_cast<FbxMarker::EType>(markerType));
        return Fill(*this, marker, &FbxReaderFbx7_Impl::ReadMarker);
    }
    if (const int skeletonType = FindFbx7Value(kSkeletonTypes, type, -1); skeletonType >= 0) {
        FbxSkeleton* skeleton = Make<FbxSkeleton>(*this, name, reference);
        if (skeleton) skeleton->SetSkeletonType(static_cast<FbxSkeleton::EType>(skeletonType));
        return Fill(*this, skeleton, &FbxReaderFbx7_Impl::ReadSkeleton);
    }
    return MakeUnknownNodeAttribute(subType, name, reference);
}

// Finds or makes a class for a subtype that the tables do not hold, and creates the object from
// it. The result is null if no object could be made or if its class is not a node attribute.
FbxNodeAttribute* FbxReaderFbx7_Impl::MakeUnknownNodeAttribute(const char* subType, const char* name,
                                                               FbxObject* reference) {
    const FbxClassId classId =
        CheckRuntimeClass(static_cast<const FbxNodeAttribute*>(nullptr), "NodeAttribute", subType, mManager);
    FbxObject* object = CreateOrCloneReference(mManager, name, reference, classId, mTemplates);
    // A null object passes through the cast unharmed. For others the class must be checked first,
    // since the cast itself checks nothing.
    if (!object || object->Is<FbxNodeAttribute>()) return static_cast<FbxNodeAttribute*>(object);
    // The file can name any class here.
    object->Destroy();
    return nullptr;
}

FbxLight* FbxReaderFbx7_Impl::MakeLight(const char* name, FbxObject* reference) {
    // A plug-in may have registered a class that stands for lights.
    const FbxClassId definition = FbxManager::FindClass(FbxString(kAssetPrefix.data()) + "LightDefinition");
    // The registered class is used only if it derives from FbxLight, which the cast relies on, and
    // only for lights without a reference. A light that refers to another goes through FbxLight as
    // usual.
    if (!reference && definition.Is(FbxLight::ClassId))
        return static_cast<FbxLight*>(
            CreateOrCloneReference(mManager, name, nullptr, definition, mTemplates));
    return Make<FbxLight>(*this, name, reference);
}

}  // namespace fbxsdk
