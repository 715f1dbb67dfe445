// The typed views of a scene's members, and the pass that mends inherit types.
#include <unordered_set>
#include <vector>

#include "fbxsdk/document/fbxpose.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/document/fbxvideo.h"
#include "fbxsdk/nodes/fbxgenericnode.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxmanager.h"
#include "fbxsdk/rigging/fbxcharacter.h"
#include "fbxsdk/rigging/fbxcharacterpose.h"
#include "fbxsdk/rigging/fbxcontrolsetplug.h"
#include "fbxsdk/shading/fbxsurfacematerial.h"
#include "fbxsdk/shading/fbxtexture.h"

namespace fbxsdk {

namespace {

// The criteria limit the search to objects of T's class, which is what makes the static_cast
// valid. A null name finds nothing and never gets to the search.
template <class T>
T* FindMember(const FbxScene& scene, const char* name) {
    if (!name) return nullptr;
    return static_cast<T*>(scene.RootProperty.FindSrcObject(FbxCriteria::ObjectType(T::ClassId), name));
}

// Whatever the caller's array held is dropped first, so the result is the present members alone.
// It holds pointers to the scene's objects, not copies, and does not follow later changes to the
// scene.
template <class T>
void FillArray(const FbxScene& scene, FbxArray<T*>& members) {
    members.Clear();
    members.Reserve(scene.GetMemberCount<T>());
    for (T* member : scene.GetSrcObjects<T>())
        members.Add(member);
}

}  // namespace

int FbxScene::GetNodeCount() const {
    return GetMemberCount<FbxNode>();
}
// The index counts nodes alone, not members of other types. Connecting or disconnecting nodes can
// change which index a node has, so don't keep one across such calls.
FbxNode* FbxScene::GetNode(int index) const {
    return GetMember<FbxNode>(index);
}
FbxNode* FbxScene::FindNodeByName(const char* name) const {
    return FindMember<FbxNode>(*this, name);
}
// Membership is nothing but a connection from the node to the scene. This does not place the node
// under the root node; the hierarchy of parents and children is separate.
bool FbxScene::AddNode(FbxNode* node) {
    return ConnectSrcObject(node);
}
// Cuts the connection without destroying the node, which lives on outside the scene's list. The
// other Remove methods here work in the same way, in contrast to the Destroy methods further down.
bool FbxScene::RemoveNode(FbxNode* node) {
    return DisconnectSrcObject(node);
}

int FbxScene::GetVideoCount() const {
    return GetMemberCount<FbxVideo>();
}
FbxVideo* FbxScene::GetVideo(int index) const {
    return GetMember<FbxVideo>(index);
}
bool FbxScene::AddVideo(FbxVideo* video) {
    return ConnectSrcObject(video);
}
bool FbxScene::RemoveVideo(FbxVideo* video) {
    return DisconnectSrcObject(video);
}

int FbxScene::GetTextureCount() const {
    return GetMemberCount<FbxTexture>();
}
FbxTexture* FbxScene::GetTexture(int index) const {
    return GetMember<FbxTexture>(index);
}
FbxTexture* FbxScene::GetTexture(const char* name) const {
    return FindMember<FbxTexture>(*this, name);
}
bool FbxScene::AddTexture(FbxTexture* texture) {
    return ConnectSrcObject(texture);
}
bool FbxScene::RemoveTexture(FbxTexture* texture) {
    return DisconnectSrcObject(texture);
}
void FbxScene::FillTextureArray(FbxArray<FbxTexture*>& textures) const {
    FillArray(*this, textures);
}

int FbxScene::GetMaterialCount() const {
    return GetMemberCount<FbxSurfaceMaterial>();
}
FbxSurfaceMaterial* FbxScene::GetMaterial(int index) const {
    return GetMember<FbxSurfaceMaterial>(index);
}
FbxSurfaceMaterial* FbxScene::GetMaterial(const char* name) const {
    return FindMember<FbxSurfaceMaterial>(*this, name);
}
bool FbxScene::AddMaterial(FbxSurfaceMaterial* material) {
    return ConnectSrcObject(material);
}
bool FbxScene::RemoveMaterial(FbxSurfaceMaterial* material) {
    return DisconnectSrcObject(material);
}
void FbxScene::FillMaterialArray(FbxArray<FbxSurfaceMaterial*>& materials) const {
    FillArray(*this, materials);
}

int FbxScene::GetGenericNodeCount() const {
    return GetMemberCount<FbxGenericNode>();
}
FbxGenericNode* FbxScene::GetGenericNode(int index) const {
    return GetMember<FbxGenericNode>(index);
}
FbxGenericNode* FbxScene::GetGenericNode(const char* name) const {
    return FindMember<FbxGenericNode>(*this, name);
}
bool FbxScene::AddGenericNode(FbxGenericNode* node) {
    return ConnectSrcObject(node);
}
bool FbxScene::RemoveGenericNode(FbxGenericNode* node) {
    return DisconnectSrcObject(node);
}

int FbxScene::GetPoseCount() const {
    return GetMemberCount<FbxPose>();
}
FbxPose* FbxScene::GetPose(int index) const {
    return GetMember<FbxPose>(index);
}
bool FbxScene::AddPose(FbxPose* pose) {
    return ConnectSrcObject(pose);
}
bool FbxScene::RemovePose(FbxPose* pose) {
    return DisconnectSrcObject(pose);
}
// Looks the pose up by its place among the poses and hands it to the overload above. When removing
// several by index, go from the highest down, since a removal can shift those behind it.
bool FbxScene::RemovePose(int index) {
    return RemovePose(GetPose(index));
}
void FbxScene::FillPoseArray(FbxArray<FbxPose*>& poses) const {
    FillArray(*this, poses);
}

int FbxScene::GetCharacterCount() const {
    return GetMemberCount<FbxCharacter>();
}
FbxCharacter* FbxScene::GetCharacter(int index) const {
    return GetMember<FbxCharacter>(index);
}
// Returns the index of the new character, or -1 if none was created. This relies on creation with
// the scene as container adding the character as the last one: with three present before, the
// count becomes 4 and the result is 3.
int FbxScene::CreateCharacter(const char* name) {
    return FbxCharacter::Create(this, name) ? GetCharacterCount() - 1 : -1;
}
// Ends the object itself instead of only disconnecting it, so pointers to it must not be used
// afterwards. An index for which there is no character does nothing.
void FbxScene::DestroyCharacter(int index) {
    if (FbxCharacter* object = GetCharacter(index)) object->Destroy();
}

int FbxScene::GetControlSetPlugCount() const {
    return GetMemberCount<FbxControlSetPlug>();
}
FbxControlSetPlug* FbxScene::GetControlSetPlug(int index) const {
    return GetMember<FbxControlSetPlug>(index);
}
// Gives an index or -1 by the same rule as CreateCharacter, counted among the control set plugs
// alone.
int FbxScene::CreateControlSetPlug(const char* name) {
    return FbxControlSetPlug::Create(this, name) ? GetControlSetPlugCount() - 1 : -1;
}
void FbxScene::DestroyControlSetPlug(int index) {
    if (FbxControlSetPlug* object = GetControlSetPlug(index)) object->Destroy();
}

int FbxScene::GetCharacterPoseCount() const {
    return GetMemberCount<FbxCharacterPose>();
}
FbxCharacterPose* FbxScene::GetCharacterPose(int index) const {
    return GetMember<FbxCharacterPose>(index);
}
// The index is again the last place after creation, here among character poses, which are counted
// apart from the poses of GetPose.
int FbxScene::CreateCharacterPose(const char* name) {
    return FbxCharacterPose::Create(this, name) ? GetCharacterPoseCount() - 1 : -1;
}
void FbxScene::DestroyCharacterPose(int index) {
    if (FbxCharacterPose* object = GetCharacterPose(index)) object->Destroy();
}

// The number is used directly as a position in the table, so the order of the names must follow
// the enum, and a new enum value needs its entry at the same place. FbxMarker stands there twice,
// at 2 and at 12, because two attribute types share that class.
FbxClassId FbxScene::ConvertAttributeTypeToClassID(int attributeType) {
    // By the numbers of FbxNodeAttribute::EType.
    static constexpr const char* kClassNames[] = {"FbxNodeAttribute",
                                                  "FbxNull",
                                                  "FbxMarker",
                                                  "FbxSkeleton",
                                                  "FbxMesh",
                                                  "FbxNurbs",
                                                  "FbxPatch",
                                                  "FbxCamera",
                                                  "FbxCameraStereo",
                                                  "FbxCameraSwitcher",
                                                  "FbxLight",
                                                  "FbxOpticalReference",
                                                  "FbxMarker",
                                                  "FbxNurbsCurve",
                                                  "FbxTrimNurbsSurface",
                                                  "FbxBoundary",
                                                  "FbxNurbsSurface",
                                                  "FbxShape",
                                                  "FbxLODGroup",
                                                  "FbxSubDiv",
                                                  "FbxCachedEffect",
                                                  "FbxLine"};
    // The table has 22 entries, so 0 to 21 are known. Both -1 and 22 fall back to entry 0, the
    // base class FbxNodeAttribute, instead of reading outside the table.
    const bool known = attributeType >= 0 && attributeType < int(std::size(kClassNames));
    return FbxManager::FindClass(kClassNames[known ? attributeType : 0]);
}

// Changes the inherit type of flagged skeleton nodes whose parent is not part of a skeleton. Only
// nodes below the given one can change, since each is judged together with its parent; the given
// node serves only as a parent.
void FbxScene::FixInheritType(FbxNode* node) {
    if (!node) return;
    // Files can nest nodes deeply, and in circles.
    std::vector<FbxNode*> pending{node};
    // The starting node counts as seen from the outset, so a circle that leads back to it neither
    // treats it as a child nor walks it again.
    std::unordered_set<FbxNode*> seen{node};
    while (!pending.empty()) {
        FbxNode* parent = pending.back();
        pending.pop_back();
        const int count = parent->GetChildCount();
        for (int i = 0; i < count; ++i) {
            FbxNode* child = parent->GetChild(i);
            // Marks and tests in one step. With A above B and B above A, starting at A handles B
            // once, then finds A already seen and ends.
            if (!seen.insert(child).second) continue;
            // This has to come before the tests below: a child that needs no change can still have
            // descendants that do.
            pending.push_back(child);
            // Only the top of a skeleton qualifies. In a chain of hips, spine and neck under a
            // plain node, the hips can change, while the spine and the neck have a skeleton parent
            // and are left alone.
            if (!child->mNeedsInheritTypeFix || !child->GetSkeleton() || parent->GetSkeleton()) continue;
            if (child->IgnoresParentScaling())
                child->SetTransformationInheritType(FbxTransform::eInheritRotatedSpace);
        }
    }
}

}  // namespace fbxsdk
