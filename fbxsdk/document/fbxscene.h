// A scene: a document with a root node, global settings, an animation evaluator and a current animation
// stack. The root node "RootNode", the global settings "GlobalSettings" and the evaluator are members like
// any other object; destroying the scene destroys every member. The camera and light settings belong to the
// scene alone. One thread at a time.
#pragma once

#include <memory>
#include <unordered_map>
#include <unordered_set>

#include "fbxsdk/base/fbxcharptrset.h"
#include "fbxsdk/base/fbxmultimap.h"
#include "fbxsdk/document/fbxdocument.h"
#include "fbxsdk/document/fbxglobalcamerasettings.h"
#include "fbxsdk/document/fbxgloballightsettings.h"

namespace fbxsdk {

class FbxScene : public FbxDocument {
    FBX_OBJECT(FbxScene, FbxDocument);

public:
    // Files hold its children, but not its own properties, unless the scene is in another one.
    FbxNode* GetRootNode() const;
    // Found among the members each time, since Clear makes a new one: don't keep the result. Null when there
    // is none.
    FbxGlobalSettings* GetGlobalSettings();
    const FbxGlobalSettings* GetGlobalSettings() const;
    FbxGlobalCameraSettings& GetGlobalCameraSettings() const;
    FbxGlobalLightSettings& GetGlobalLightSettings() const;

    // Null only while the scene ends, or after it was set to null.
    FbxAnimEvaluator* GetAnimationEvaluator() const;
    // The evaluator before it lives on.
    void SetAnimationEvaluator(FbxAnimEvaluator* evaluator);
    // The stack set last; otherwise the one named by ActiveAnimStackName when there are two or more, or the
    // first. That answer stays when the name changes.
    FbxAnimStack* GetCurrentAnimationStack() const;
    // Resets the evaluator when the stack changes. Files keep ActiveAnimStackName in place of it.
    void SetCurrentAnimationStack(FbxAnimStack* stack);

    // The time warps of a take's curves, by their id in the file; the set is made when there is none yet.
    FbxMultiMap* AddTakeTimeWarpSet(const char* takeName);
    // Null when there is none.
    FbxMultiMap* GetTakeTimeWarpSet(const char* takeName) const;

    FbxObject& Copy(const FbxObject& other) override;
    // A deep clone with all members, whatever the type says. Null when a member can't be cloned. `set`: an
    // FbxCloneSet that gets the clones as well.
    FbxObject* Clone(ECloneType type = eDeepClone, FbxObject* container = nullptr,
                     void* set = nullptr) const override;
    // Destroys the content, with the scene's own user properties. The root node stays, with the values of a
    // new one, and so does the evaluator; the global settings are made anew; the document info is null until
    // one is set. The scene has the name again that it was created with.
    bool Clear() override;
    // Ends the scene and all that only it holds, after cutting every connection to what survives. Faster than
    // Destroy.
    void ForceKill();

    // The nodes, in member order; a node that is added or removed keeps its place in the hierarchy, and its
    // children stay where they are.
    int GetNodeCount() const;
    FbxNode* GetNode(int index) const;
    FbxNode* FindNodeByName(const char* name) const;
    bool AddNode(FbxNode* node);
    bool RemoveNode(FbxNode* node);

    // Lets the nodes from this one down inherit the scaling of their parents, and stay as large as they are;
    // keys as well. The settings have the options of an import.
    void UpdateScaleCompensate(FbxNode* node, FbxIOSettings& settings);
    // Nodes that share an attribute are shown together or not at all.
    void SyncShowPropertyForInstance();

    int GetGeometryCount() const;
    FbxGeometry* GetGeometry(int index) const;
    bool AddGeometry(FbxGeometry* geometry);
    bool RemoveGeometry(FbxGeometry* geometry);
    // The curves on all NURBS surfaces.
    int GetCurveOnSurfaceCount() const;
    // Turn the attributes of all nodes into something simpler: NURBS surfaces into their older form, normals
    // by corner into normals by control point, NURBS curves into nothing.
    void ConvertNurbsSurfaceToNurbs();
    void ConvertMeshNormals();
    void ConvertNurbsCurvesToNulls();
    // The box around the meshes of all nodes that are shown, or of the selected ones among them. False
    // without a mesh, and the box then means nothing.
    bool ComputeBoundingBoxMinMaxCenter(FbxVector4& min, FbxVector4& max, FbxVector4& center,
                                        bool selected = false,
                                        const FbxTime& time = FbxTime(FbxTime::kInfinite));

    int GetVideoCount() const;
    FbxVideo* GetVideo(int index) const;
    bool AddVideo(FbxVideo* video);
    bool RemoveVideo(FbxVideo* video);

    int GetTextureCount() const;
    FbxTexture* GetTexture(int index) const;
    FbxTexture* GetTexture(const char* name) const;
    bool AddTexture(FbxTexture* texture);
    bool RemoveTexture(FbxTexture* texture);
    void FillTextureArray(FbxArray<FbxTexture*>& textures) const;

    int GetMaterialCount() const;
    FbxSurfaceMaterial* GetMaterial(int index) const;
    FbxSurfaceMaterial* GetMaterial(const char* name) const;
    bool AddMaterial(FbxSurfaceMaterial* material);
    bool RemoveMaterial(FbxSurfaceMaterial* material);
    void FillMaterialArray(FbxArray<FbxSurfaceMaterial*>& materials) const;

    int GetGenericNodeCount() const;
    FbxGenericNode* GetGenericNode(int index) const;
    FbxGenericNode* GetGenericNode(const char* name) const;
    bool AddGenericNode(FbxGenericNode* node);
    bool RemoveGenericNode(FbxGenericNode* node);

    int GetPoseCount() const;
    FbxPose* GetPose(int index) const;
    bool AddPose(FbxPose* pose);
    bool RemovePose(FbxPose* pose);
    bool RemovePose(int index);
    void FillPoseArray(FbxArray<FbxPose*>& poses) const;

    // Each create function answers the new object's index, or -1 when nothing was made.
    int GetCharacterCount() const;
    FbxCharacter* GetCharacter(int index) const;
    int CreateCharacter(const char* name);
    void DestroyCharacter(int index);

    int GetControlSetPlugCount() const;
    FbxControlSetPlug* GetControlSetPlug(int index) const;
    int CreateControlSetPlug(const char* name);
    void DestroyControlSetPlug(int index);

    int GetCharacterPoseCount() const;
    FbxCharacterPose* GetCharacterPose(int index) const;
    int CreateCharacterPose(const char* name);
    void DestroyCharacterPose(int index);

    // The class that stands for a node attribute type; the base of the attributes for an unknown one.
    static FbxClassId ConvertAttributeTypeToClassID(int attributeType);

    // Old files store skeleton nodes with an inherit type that is right only under another skeleton node:
    // mends the nodes below the given one that are marked as coming from such a file.
    void FixInheritType(FbxNode* node);

    // Old files keep materials and textures in the layers of geometries, new ones on nodes. Before a write:
    // connect to the nodes what the layers hold. Materials that only stand for an external asset become plain
    // objects.
    void ConnectMaterials();
    void ConnectTextures();
    // After the read of an old file: turn the indices, which count the objects of the geometry's first node,
    // into ones into the elements' own arrays.
    void ReindexMaterialConnections();
    void BuildMaterialLayersDirectArray();
    void BuildTextureLayersDirectArray();

protected:
    void Construct(const FbxObject* from) override;
    void Destruct(bool recursive) override;

private:
    struct TakeTimeWarpSet;

    // `type`: the texture channel.
    static void ConnectTextureLayerElement(FbxGeometry& geometry, int type, FbxNode& node);
    static void BuildTextureLayersDirectArrayForLayerType(FbxGeometry& geometry, int type);

    void CopySettings(const FbxScene& source);
    void ReleaseTakeTimeWarpSets();
    // Destroys every member but the root node and the evaluator, which leave the member list.
    void DestroyContent();
    void DestroyMembers(const FbxClassId& classId, bool recursive);
    // Ends everything that isn't a member.
    void ReleaseOwnData();
    // Destroys the thumbnail of the document info unless something else holds it too.
    void DestroyLoneThumbnail();

    FbxString mOwnName;
    FbxWeakPtr<FbxNode> mRootNode;
    std::unique_ptr<FbxGlobalLightSettings, FbxDeleter<FbxGlobalLightSettings>> mLightSettings;
    std::unique_ptr<FbxGlobalCameraSettings, FbxDeleter<FbxGlobalCameraSettings>> mCameraSettings;
    FbxWeakPtr<FbxAnimEvaluator> mEvaluator;
    mutable FbxWeakPtr<FbxAnimStack> mCurrentAnimStack;
    // Looking up may sort it first.
    mutable FbxCharPtrSet mTakeTimeWarpSets{20};
};

// For each object that was reached, the number of its destination connections not seen yet.
using FbxDestinationCounts = std::unordered_map<FbxObject*, int>;
using FbxMarkedObjects = std::unordered_set<FbxObject*>;

// Marks the object and every object that is a source of marked ones only, and appends them to the output.
void FbxMarkObject(FbxObject* object, FbxDestinationCounts& counts, FbxMarkedObjects& marked,
                   FbxArray<FbxObject*>& output);
// Cuts every connection between what ends with the scene, which goes to the output, scene first, and what
// survives.
void FbxCleanUpConnectionsAtDestructionBoundary(FbxScene* scene, FbxArray<FbxObject*>& output);

}  // namespace fbxsdk
