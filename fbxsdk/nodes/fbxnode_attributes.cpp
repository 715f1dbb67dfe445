// What is attached to a node: attributes, materials and targets; and copying.
#include <algorithm>
#include <cstring>
#include <vector>

#include "fbxsdk/document/fbxdocument.h"
#include "fbxsdk/nodes/fbxcachedeffect.h"
#include "fbxsdk/nodes/fbxcamera.h"
#include "fbxsdk/nodes/fbxcamerastereo.h"
#include "fbxsdk/nodes/fbxcameraswitcher.h"
#include "fbxsdk/nodes/fbxlight.h"
#include "fbxsdk/nodes/fbxlodgroup.h"
#include "fbxsdk/nodes/fbxmarker.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/nodes/fbxnull.h"
#include "fbxsdk/nodes/fbxopticalreference.h"
#include "fbxsdk/nodes/fbxskeleton.h"
#include "fbxsdk/objects/fbxbarevalues.h"
#include "fbxsdk/objects/fbxconnectevent.h"
#include "fbxsdk/shading/fbxsurfacematerial.h"

namespace fbxsdk {

// Keeps what hangs on a node as connected source objects and tells the kinds apart by asking for
// one type at a time. One stored number, DefaultAttributeIndex, says which attribute the node
// stands for, and the typed getters below go through it. That number is a position among the
// connected attributes, so the methods that detach or replace them adjust it, and ConnectNotify
// does so for one that is being destroyed. ConnectNotify also flushes evaluated values when a link
// changes where the node stands or how it moves. Copy takes over the node's own values, while
// DeepCloneWithNodeAttributes also clones its targets and attributes.
int FbxNode::GetNodeAttributeCount() const {
    return GetSrcObjectCount<FbxNodeAttribute>();
}

FbxNodeAttribute* FbxNode::GetNodeAttributeByIndex(int index) {
    return GetSrcObject<FbxNodeAttribute>(index);
}

const FbxNodeAttribute* FbxNode::GetNodeAttributeByIndex(int index) const {
    return GetSrcObject<FbxNodeAttribute>(index);
}

// Compares addresses, not names or contents. A null attribute and one that isn't attached both
// give -1, and only the status tells them apart.
int FbxNode::GetNodeAttributeIndex(const FbxNodeAttribute* attribute, FbxStatus* status) const {
    if (status) status->Clear();
    if (!attribute) {
        if (status) status->SetCode(FbxStatus::eInvalidParameter);
        return -1;
    }
    for (int i = GetNodeAttributeCount() - 1; i >= 0; --i) {
        if (GetNodeAttributeByIndex(i) == attribute) return i;
    }
    if (status) status->SetCode(FbxStatus::eUnknownError, "Cannot find node attribute");
    return -1;
}

int FbxNode::GetDefaultNodeAttributeIndex() const {
    return DefaultAttributeIndex.Get();
}

// Takes 0 up to the count less one. A refused index leaves the stored one as it was, which the
// removing code relies on when it passes -1.
bool FbxNode::SetDefaultNodeAttributeIndex(int index, FbxStatus* status) {
    if (status) status->Clear();
    if (index < 0 || index >= GetNodeAttributeCount()) {
        if (status) status->SetCode(FbxStatus::eIndexOutOfRange);
        return false;
    }
    DefaultAttributeIndex.Set(index);
    return true;
}

FbxNodeAttribute* FbxNode::GetNodeAttribute() {
    return GetNodeAttributeByIndex(GetDefaultNodeAttributeIndex());
}

const FbxNodeAttribute* FbxNode::GetNodeAttribute() const {
    return GetNodeAttributeByIndex(GetDefaultNodeAttributeIndex());
}

// An attribute that is attached already only becomes the default, the others stay, and the result
// is null. Otherwise the node is emptied first and the former default goes back to the caller, who
// then has to look after it. Passing null just empties the node.
FbxNodeAttribute* FbxNode::SetNodeAttribute(FbxNodeAttribute* attribute) {
    const int attached = attribute ? GetNodeAttributeIndex(attribute) : -1;
    if (attached >= 0) {
        DefaultAttributeIndex.Set(attached);
        return nullptr;
    }
    FbxNodeAttribute* formerDefault = nullptr;
    // Runs backwards, because a disconnect moves the later positions down. The positions still to
    // come, and the comparison with the default index, stay right that way.
    for (int i = GetNodeAttributeCount() - 1; i >= 0; --i) {
        FbxNodeAttribute* former = GetNodeAttributeByIndex(i);
        // Comes before the node count is asked, so that this node no longer counts as a user of
        // the attribute.
        DisconnectSrcObject(former);
        if (i == GetDefaultNodeAttributeIndex()) {
            formerDefault = former;
        } else if (former->GetNodeCount() == 0) {
            // One that another node uses too is only detached.
            former->Destroy();
        }
    }
    if (attribute) {
        ConnectSrcObject(attribute);
        // The new attribute is now the one at position 0. Had the connection been refused, the
        // count would be 0 and the index is left alone.
        if (GetNodeAttributeCount() > 0) DefaultAttributeIndex.Set(0);
    }
    return formerDefault;
}

// False for null, for an attribute that is attached already and for a refused connection. An
// existing default stays the default; the new attribute takes part in that choice only while the
// index is negative.
bool FbxNode::AddNodeAttribute(FbxNodeAttribute* attribute, FbxStatus* status) {
    if (!attribute || IsConnectedSrcObject(attribute) || !ConnectSrcObject(attribute)) return false;
    if (GetDefaultNodeAttributeIndex() < 0) SetDefaultNodeAttributeIndex(0, status);
    return true;
}

FbxNodeAttribute* FbxNode::RemoveNodeAttribute(FbxNodeAttribute* attribute) {
    return RemoveNodeAttributeByIndex(GetNodeAttributeIndex(attribute));
}

// The attribute is detached, not destroyed, and handed to the caller. With A, B, C and default 2,
// removing A makes the default 1, which is still C. With default 1, removing B makes it 0, so A
// takes over. With default 0, removing A asks for -1, which is refused, so 0 stays and now means
// B.
FbxNodeAttribute* FbxNode::RemoveNodeAttributeByIndex(int index) {
    FbxNodeAttribute* attribute = GetNodeAttributeByIndex(index);
    if (!attribute) return nullptr;
    DisconnectSrcObject(attribute);
    const int defaultIndex = GetDefaultNodeAttributeIndex();
    // Refused, and the index kept, when the one below names no attribute.
    if (defaultIndex >= index) SetDefaultNodeAttributeIndex(defaultIndex - 1);
    return attribute;
}

namespace {

// The position of the default attribute counts those before it, of which one may end.
void KeepDefaultAttribute(FbxNode& node, const FbxObject* leaving) {
    // A plain disconnect is left to the method that makes it. Shifting here as well would move the
    // index twice.
    if (!leaving || !leaving->IsBeingDestroyed() || node.IsBeingDestroyed()) return;
    if (!leaving->Is<FbxNodeAttribute>()) return;
    // Relies on the leaving attribute still being listed. One that is already gone gives -1 and
    // shifts nothing.
    const int index = node.GetNodeAttributeIndex(static_cast<const FbxNodeAttribute*>(leaving));
    const int defaultIndex = node.GetDefaultNodeAttributeIndex();
    if (index >= 0 && defaultIndex >= index) node.SetDefaultNodeAttributeIndex(defaultIndex - 1);
}

}  // namespace

bool FbxNode::ConnectNotify(const FbxConnectEvent& event) {
    // Only what is attached to the node itself can be an attribute of it, hence the test for the
    // root property as destination.
    if (event.GetType() == FbxConnectEvent::eDisconnect && event.GetDst() == RootProperty)
        KeepDefaultAttribute(*this, event.GetSrc().GetFbxObject());
    // A new parent, target or curve node, or another scene.
    if (mEvaluatedValues) {
        const FbxProperty& end = event.GetDst();
        const FbxObject* owner = end.GetFbxObject();
        const bool isAbove = end.IsRoot() && owner && (owner->Is<FbxNode>() || owner->Is<FbxDocument>());
        // On this node, a link into one of its properties counts, such as a curve node or a
        // target, but not one to its root, such as a material. On another owner, only the root of
        // a node or document counts, which means a new parent or scene.
        if (owner == this ? !end.IsRoot() : isAbove) FlushEvaluation();
    }
    return FbxObject::ConnectNotify(event);
}

// ---- The default attribute by kind

namespace {

// The constness of the node carries over to the result, so that one template serves both kinds of
// getter.
template <class T, class Node>
auto* DefaultAttributeAs(Node& node, FbxNodeAttribute::EType type) {
    auto* attribute = node.GetNodeAttribute();
    using Result = std::conditional_t<std::is_const_v<Node>, const T, T>;
    // The type value and the class both have to match. The cast below is unchecked and rests on
    // the class test.
    const bool fits = attribute && attribute->GetAttributeType() == type && attribute->template Is<T>();
    return fits ? static_cast<Result*>(attribute) : nullptr;
}

}  // namespace

// Like the getters after it, this looks at the default attribute alone. A null attached beside a
// default of another kind gives nullptr.
FbxNull* FbxNode::GetNull() {
    return DefaultAttributeAs<FbxNull>(*this, FbxNodeAttribute::eNull);
}

FbxMarker* FbxNode::GetMarker() {
    return DefaultAttributeAs<FbxMarker>(*this, FbxNodeAttribute::eMarker);
}

FbxSkeleton* FbxNode::GetSkeleton() {
    return DefaultAttributeAs<FbxSkeleton>(*this, FbxNodeAttribute::eSkeleton);
}

FbxCamera* FbxNode::GetCamera() {
    return DefaultAttributeAs<FbxCamera>(*this, FbxNodeAttribute::eCamera);
}

const FbxCamera* FbxNode::GetCamera() const {
    return DefaultAttributeAs<FbxCamera>(*this, FbxNodeAttribute::eCamera);
}

FbxCameraStereo* FbxNode::GetCameraStereo() {
    return DefaultAttributeAs<FbxCameraStereo>(*this, FbxNodeAttribute::eCameraStereo);
}

FbxCameraSwitcher* FbxNode::GetCameraSwitcher() {
    return DefaultAttributeAs<FbxCameraSwitcher>(*this, FbxNodeAttribute::eCameraSwitcher);
}

FbxLight* FbxNode::GetLight() {
    return DefaultAttributeAs<FbxLight>(*this, FbxNodeAttribute::eLight);
}

const FbxLight* FbxNode::GetLight() const {
    return DefaultAttributeAs<FbxLight>(*this, FbxNodeAttribute::eLight);
}

FbxOpticalReference* FbxNode::GetOpticalReference() {
    return DefaultAttributeAs<FbxOpticalReference>(*this, FbxNodeAttribute::eOpticalReference);
}

FbxLODGroup* FbxNode::GetLodGroup() {
    return DefaultAttributeAs<FbxLODGroup>(*this, FbxNodeAttribute::eLODGroup);
}

FbxCachedEffect* FbxNode::GetCachedEffect() {
    return DefaultAttributeAs<FbxCachedEffect>(*this, FbxNodeAttribute::eCachedEffect);
}

// ---- Materials

int FbxNode::AddMaterial(FbxSurfaceMaterial* material) {
    ConnectSrcObject(material);
    // Positions count materials only, so a third material gets 2 however many attributes the node
    // has.
    return GetMaterialCount() - 1;
}
bool FbxNode::RemoveMaterial(FbxSurfaceMaterial* material) {
    return DisconnectSrcObject(material);
}
void FbxNode::RemoveAllMaterials() {
    // Attributes hang on the same root property, so the criteria is needed to keep them connected.
    RootProperty.DisconnectAllSrcObject(FbxCriteria::ObjectType(FbxSurfaceMaterial::ClassId));
}
int FbxNode::GetMaterialCount() const {
    return GetSrcObjectCount<FbxSurfaceMaterial>();
}
FbxSurfaceMaterial* FbxNode::GetMaterial(int index) const {
    return GetSrcObject<FbxSurfaceMaterial>(index);
}

// Names are compared exactly, with case. Of several materials with one name the first is found,
// and a null or unknown name gives -1.
int FbxNode::GetMaterialIndex(const char* name) const {
    if (!name) return -1;
    const std::vector<FbxSurfaceMaterial*> materials = GetSrcObjects<FbxSurfaceMaterial>();
    const auto found = std::find_if(materials.begin(), materials.end(), [name](const auto* material) {
        return std::strcmp(material->GetName(), name) == 0;
    });
    return found == materials.end() ? -1 : int(found - materials.begin());
}

// ---- Targets

namespace {

// Checks before the cast, because a property value or a clone comes as a plain object. Anything
// but a node becomes null.
FbxNode* AsNode(FbxObject* object) {
    return object && object->Is<FbxNode>() ? static_cast<FbxNode*>(object) : nullptr;
}

}  // namespace

void FbxNode::SetTarget(FbxNode* target) {
    LookAtProperty.Set(target);
}

void FbxNode::SetPostTargetRotation(const FbxVector4& rotation) {
    mPostTargetRotation = rotation;
    // The rotation is a plain member, whose change sends no connect event, so the flush has to be
    // made here.
    FlushEvaluation();
}

FbxNode* FbxNode::GetTarget() const {
    return AsNode(LookAtProperty.Get());
}

void FbxNode::SetTargetUp(FbxNode* target) {
    UpVectorProperty.Set(target);
}

FbxNode* FbxNode::GetTargetUp() const {
    return AsNode(UpVectorProperty.Get());
}

// ---- Copying

FbxObject& FbxNode::Copy(const FbxObject& source) {
    // The cast below depends on this test. A source that can't be copied leaves the node
    // unchanged.
    if (!Copyable(source)) return *this;
    const FbxBareValues values;
    const FbxNode& other = static_cast<const FbxNode&>(source);
    SetPostTargetRotation(other.mPostTargetRotation);
    mTargetUpVector = other.mTargetUpVector;
    SetVisibility(other.GetVisibility());
    mShadingMode = other.mShadingMode;
    for (EPivotSet set : {eSourcePivot, eDestinationPivot}) {
        CopyPivotSet(other, set);
    }
    // When neither node has a transform record there is nothing to carry over. When only this one
    // has it, it still has to take the other's values, or its old ones would remain.
    if (mTransform || other.mTransform) GetTransform() = other.GetTransform();
    mCullingType = other.mCullingType;
    return FbxObject::Copy(source);
}

void FbxNode::CopyPivotSet(const FbxNode& other, EPivotSet set) {
    SetRotationOffset(set, other.GetRotationOffset(set));
    SetRotationPivot(set, other.GetRotationPivot(set));
    SetPreRotation(set, other.GetPreRotation(set));
    SetPostRotation(set, other.GetPostRotation(set));
    SetScalingOffset(set, other.GetScalingOffset(set));
    SetScalingPivot(set, other.GetScalingPivot(set));
    SetGeometricTranslation(set, other.GetGeometricTranslation(set));
    SetGeometricRotation(set, other.GetGeometricRotation(set));
    SetGeometricScaling(set, other.GetGeometricScaling(set));
    SetQuaternionInterpolation(set, other.GetQuaternionInterpolation(set));
    FbxEuler::EOrder order;
    other.GetRotationOrder(set, order);
    SetRotationOrder(set, order);
    // Its setter always makes a record, which an equal flag doesn't need.
    const bool limitOnly = other.GetUseRotationSpaceForLimitOnly(set);
    if (limitOnly != GetUseRotationSpaceForLimitOnly(set)) SetUseRotationSpaceForLimitOnly(set, limitOnly);
}

FbxNode* FbxNode::DeepCloneWithNodeAttributes() {
    FbxNode* node = AsNode(Clone(eDeepClone));
    if (!node) return nullptr;
    // The copy looks at a clone of the target, not at the target itself. A clone that isn't a node
    // sets no target.
    if (const FbxNode* target = GetTarget()) node->SetTarget(AsNode(target->Clone(eDeepClone)));
    if (const FbxNode* target = GetTargetUp()) node->SetTargetUp(AsNode(target->Clone(eDeepClone)));
    // Keeps the order of the attributes. One that can't be cloned is left out, and those after it
    // move up a place.
    for (int i = 0, count = GetNodeAttributeCount(); i < count; ++i) {
        FbxObject* attribute = GetNodeAttributeByIndex(i)->Clone(eDeepClone);
        if (attribute && attribute->Is<FbxNodeAttribute>()) {
            node->AddNodeAttribute(static_cast<FbxNodeAttribute*>(attribute));
        }
    }
    return node;
}

}  // namespace fbxsdk
