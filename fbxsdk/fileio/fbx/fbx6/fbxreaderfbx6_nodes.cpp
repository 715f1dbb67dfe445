// Nodes of FBX 6 files, whose records also hold what hangs on them.
#include <cstring>
#include <optional>
#include <string_view>
#include <unordered_map>

#include "fbxsdk/base/fbxscopeguard.h"
#include "fbxsdk/document/fbxdocument.h"
#include "fbxsdk/fileio/container/fbxio.h"
#include "fbxsdk/fileio/fbx/fbx6/fbxreaderfbx6_impl.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/geometry/fbxnurbs.h"
#include "fbxsdk/geometry/fbxpatch.h"
#include "fbxsdk/nodes/fbxcamera.h"
#include "fbxsdk/nodes/fbxcamerastereo.h"
#include "fbxsdk/nodes/fbxlight.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxpropertywalk.h"

namespace fbxsdk {

namespace {

// Where a camera stands: its record wins over the properties for the cameras that every scene has.
struct CameraPlace {
    FbxDouble3 mPosition, mUp, mInterest;

    explicit CameraPlace(const FbxCamera& camera)
        : mPosition(camera.Position.Get()),
          mUp(camera.UpVector.Get()),
          mInterest(camera.InterestPosition.Get()) {}
    void ApplyTo(FbxCamera& camera) const {
        camera.Position.Set(mPosition);
        camera.UpVector.Set(mUp);
        camera.InterestPosition.Set(mInterest);
    }
};

// Files keep properties of the attribute with the node.
void GiveProperties(const FbxNode& node, FbxNodeAttribute& attribute) {
    for (FbxProperty property : FbxPropertiesBelow(attribute.RootProperty)) {
        // Name and data type must both match, so a property that only shares its name with one of
        // the attribute changes nothing.
        const FbxProperty own = node.RootProperty.Find(property.GetName(), property.GetPropertyDataType());
        if (own.IsValid()) property.CopyValue(own);
    }
}

// Whether it is nothing but what its node's record has made without any content.
bool IsEmpty(const FbxNodeAttribute& attribute) {
    // An attribute with a name, or one used by several nodes, can be meant by other records and is
    // kept.
    if (*attribute.GetName() || attribute.GetNodeCount() > 1) return false;
    // The values in the node's record belong to the geometry that is an object of its own.
    if (attribute.Is<FbxGeometryBase>())
        return static_cast<const FbxGeometryBase&>(attribute).GetControlPointsCount() == 0;
    for (const FbxProperty property : FbxPropertiesBelow(attribute.RootProperty))
        if (!FbxProperty::HasDefaultValue(property)) return false;
    return true;
}

// The root is treated apart because the lookup by hierarchical name is for the properties below
// it.
FbxProperty FindSame(const FbxProperty& property, const FbxObject& object) {
    return property.IsRoot() ? object.RootProperty
                             : object.RootProperty.FindHierarchical(property.GetHierarchicalName());
}

// Brings what hangs on an object, and the values that only it has, to another one of its class.
void MoveContent(const FbxObject& from, const FbxObject& to) {
    // The walk starts at the root and meets parents before their children. A missing child can
    // therefore be created below its parent's counterpart, which exists by then.
    for (FbxProperty property = from.RootProperty; property.IsValid();
         property = from.RootProperty.GetNextDescendent(property)) {
        FbxProperty target = FindSame(property, to);
        const bool isMissing = !target.IsValid();
        if (isMissing) target = FbxProperty::CreateFrom(FindSame(property.GetParent(), to), property, false);
        // The target's own values win: one is replaced only while it is still the default and the
        // source has something else. A value just created is always filled.
        if (isMissing || (FbxProperty::HasDefaultValue(target) && !FbxProperty::HasDefaultValue(property))) {
            target.CopyValue(property);
            // The takes may have keys for it.
            if (property.GetFlag(FbxPropertyFlags::eAnimatable))
                target.ModifyFlag(FbxPropertyFlags::eAnimatable, true);
        }
        // Counts down from the number at the start and takes the first source each time, since
        // disconnecting moves the others up. Going forward by index would skip every second one.
        for (int count = property.GetSrcCount(); count > 0; --count) {
            const FbxProperty source = property.GetSrc();
            property.DisconnectSrc(source);
            if (target.IsValid() && !target.IsConnectedSrc(source)) target.ConnectSrc(source);
        }
    }
}

}  // namespace

// Reads a node with its attribute. The attribute is made first, because the properties in the
// node's record may belong to it and ReadOlderProperty sends them there.
void FbxReaderFbx6_Impl::ReadModel(FbxDocument* document, const char* subType, const char* name,
                                   std::int64_t id, FbxObject* reference,
                                   const KTypeReadReferences& references) {
    FbxNode* node = CreateOrCloneReference<FbxNode>(mManager, name, reference, mTemplates);
    if (!node) return;
    // A record without a sub-type is taken for a mesh, with the camera switcher told apart by its
    // name.
    if (!*subType) subType = std::strcmp(name, "Camera Switcher") == 0 ? "CameraSwitcher" : "Mesh";
    mNodeNames.Add(name, reinterpret_cast<std::uint64_t>(node));
    {
        // Sets the flag back however the block is left, so that the next object isn't read with
        // this node's setting.
        const FbxScopeGuard readAgain([this] { mReadsAttributeProperties = true; });
        // False when the attribute belongs to another node or couldn't be made. ReadNode then
        // passes over the properties marked as the attribute's, so a shared attribute keeps the
        // values it has.
        mReadsAttributeProperties = ReadAttributeOf(*node, *document, subType, references);
        FbxCamera* camera = IsProducerCamera(name) && mReadsAttributeProperties ? node->GetCamera() : nullptr;
        // Taken before ReadNode, whose properties may overwrite what the camera got from its
        // record.
        const std::optional<CameraPlace> place = camera ? std::optional<CameraPlace>(*camera) : std::nullopt;
        ReadNode(node, name, references);
        FindDefaultAttribute(*node, subType);
        if (FbxNodeAttribute* attribute = node->GetNodeAttribute()) {
            // Has to follow ReadNode, which fills the node's properties that are copied here.
            GiveProperties(*node, *attribute);
            if (attribute->Is<FbxCameraStereo>() && mContainer->IsBinary())
                ReadCameraStereoPrecomp(static_cast<FbxCameraStereo*>(attribute));
        }
        // After GiveProperties too, as that could also change the position, up vector and
        // interest.
        if (place) place->ApplyTo(*camera);
    }
    AddObjectId(id, node);
    document->ConnectSrcObject(node);
}

// -- Attributes --

bool FbxReaderFbx6_Impl::ReadAttributeOf(FbxNode& node, FbxDocument& document, const char* subType,
                                         const KTypeReadReferences& references) {
    const FbxString fullName = mContainer->FieldReadS("NodeAttributeName");
    const FbxString referenceName = mContainer->FieldReadS("NodeAttributeRefTo");
    // A name without a reference may mean an attribute that was read before. With a reference, the
    // name is that of a new attribute, which is cloned from the one referred to.
    if (!fullName.IsEmpty() && referenceName.IsEmpty()) {
        if (FbxObject* shared = FindNamed(fullName)) {
            // If the name belongs to something else, the node gets no attribute here, and none is
            // read either.
            if (shared->Is<FbxNodeAttribute>()) node.SetNodeAttribute(static_cast<FbxNodeAttribute*>(shared));
            return false;
        }
    }
    FbxNodeAttribute* attribute =
        MakeNodeAttribute(subType, FbxObject::StripPrefix(fullName),
                          referenceName.IsEmpty() ? nullptr : FindReference(referenceName, references));
    if (!attribute) return false;
    // Registered under its full name so that a later node with the same "NodeAttributeName" shares
    // it. One without a name can't be found again.
    if (!fullName.IsEmpty()) AddObjectId(GetId(fullName), attribute);
    node.SetNodeAttribute(attribute);
    document.ConnectSrcObject(attribute);
    return true;
}

FbxNodeAttribute* FbxReaderFbx6_Impl::MakeUnknownNodeAttribute(const char* subType, const char* name,
                                                               FbxObject* reference) {
    // T follows from the member function passed in, so each call below names only its reader. A
    // geometry whose content can't be read is destroyed, and the node stays without one.
    const auto make = [&]<class T>(bool (FbxReaderFbxBase::*read)(T&)) -> FbxNodeAttribute* {
        T* geometry = CreateOrCloneReference<T>(mManager, name, reference, mTemplates);
        if (!geometry) return nullptr;
        if ((this->*read)(*geometry)) return geometry;
        geometry->Destroy();
        return nullptr;
    };
    const std::string_view type = subType;
    if (type == "Mesh") return make(&FbxReaderFbxBase::ReadMesh);
    if (type == "Nurb") return make(&FbxReaderFbxBase::ReadNurb);
    if (type == "Patch") return make(&FbxReaderFbxBase::ReadPatch);
    return nullptr;
}

FbxLight* FbxReaderFbx6_Impl::MakeLight(const char* name, FbxObject* reference) {
    FbxLight* light = FbxReaderFbx7_Impl::MakeLight(name, reference);
    if (!light) return nullptr;
    ReadOlderLight(*light);
    return light;
}

// Must run once the connections are read, since only then can a node have a second attribute.
void FbxReaderFbx6_Impl::DropEmptyAttributes() {
    std::unordered_map<const FbxObject*, FbxObject*> replaced;
    for (const FbxNode* node : GetReadNodes()) {
        auto* first = node->GetSrcObject<FbxNodeAttribute>(0);
        auto* next = node->GetSrcObject<FbxNodeAttribute>(1);
        // A second attribute implies a first one, so testing the second covers both. The class has
        // to be the same because MoveContent matches property by property; an empty null on a node
        // with a mesh stays, for example.
        if (!next || next->GetClassId() != first->GetClassId() || !IsEmpty(*first)) continue;
        MoveContent(*first, *next);
        replaced.emplace(first, next);
        first->Destroy();
    }
    if (replaced.empty()) return;
    // The ids still point to the destroyed attributes. The old pointers serve only as keys here
    // and are never followed.
    for (auto& [id, object] : mIdToObject)
        if (const auto found = replaced.find(object); found != replaced.end()) object = found->second;
}

}  // namespace fbxsdk
