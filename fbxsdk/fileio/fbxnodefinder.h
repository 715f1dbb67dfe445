// Collects the nodes of a hierarchy that pass a check. FbxNodeFinderDuplicateName looks for names that
// repeat: those of nodes, and when asked those of their materials, textures and videos.
//
// A finder owns nothing that it finds, and doesn't see what is renamed or destroyed meanwhile: Reset it then.
// One thread at a time.
#pragma once

#include <array>
#include <string>
#include <unordered_map>
#include <unordered_set>

#include "fbxsdk/base/fbxarray.h"
#include "fbxsdk/base/fwd.h"

namespace fbxsdk {

class FbxNodeFinder {
public:
    FbxNodeFinder() = default;
    virtual ~FbxNodeFinder() = default;
    FbxNodeFinder(const FbxNodeFinder&) = delete;
    FbxNodeFinder& operator=(const FbxNodeFinder&) = delete;

    // The nodes found so far, with those at and below the root, each parent before its children.
    const FbxArray<FbxNode*>& Apply(FbxNode& root);
    // Forgets what was found.
    virtual void Reset() = 0;

    virtual void ApplyRecursive(FbxNode& node);
    virtual bool CheckNode(FbxNode& node) = 0;

private:
    FbxArray<FbxNode*> mFoundNodes;
};

class FbxNodeFinderDuplicateName : public FbxNodeFinder {
public:
    // What is checked. Of these nodes and generic nodes are, unless SetState says otherwise.
    enum EState { eNodeName, eMaterialName, eTextureName, eVideoName, eGenericNodeName, eStateCount };

    // The names of the scene's objects count as taken; it may be null.
    explicit FbxNodeFinderDuplicateName(FbxScene* scene) : mScene(scene) {}

    bool GetState(int state) const { return mStates.at(static_cast<std::size_t>(state)); }
    void SetState(int state, bool value) { mStates.at(static_cast<std::size_t>(state)) = value; }

    // Everything that was looked at, and what bears the name of something before it or in the scene.
    const FbxArray<FbxNode*>& GetNodeArray() const { return mNodes.mObjects; }
    const FbxArray<FbxNode*>& GetDuplicateNodeArray() const { return mNodes.mDuplicates; }
    const FbxArray<FbxSurfaceMaterial*>& GetMaterialArray() const { return mMaterials.mObjects; }
    const FbxArray<FbxSurfaceMaterial*>& GetDuplicateMaterialArray() const { return mMaterials.mDuplicates; }
    const FbxArray<FbxTexture*>& GetTextureArray() const { return mTextures.mObjects; }
    const FbxArray<FbxTexture*>& GetDuplicateTextureArray() const { return mTextures.mDuplicates; }
    const FbxArray<FbxVideo*>& GetVideoArray() const { return mVideos.mObjects; }
    const FbxArray<FbxVideo*>& GetDuplicateVideoArray() const { return mVideos.mDuplicates; }
    // The generic nodes whose names count as taken are the caller's to add.
    FbxArray<FbxGenericNode*>& GetGenericNodeArray() { return mGenericNodes; }
    const FbxArray<FbxGenericNode*>& GetDuplicateGenericNodeArray() const { return mDuplicateGenericNodes; }

    void Reset() override;

    // Whether a name repeats. Those of videos don't count for the node.
    bool CheckNode(FbxNode& node) override;
    bool CheckNodeName(FbxNode& node);
    bool CheckMaterialName(FbxGeometry* geometry, FbxNode* node);
    bool CheckTextureName(FbxGeometry* geometry);
    bool CheckVideoName(FbxGeometry* geometry);
    bool CheckLayerElementTextureName(FbxLayerElementTexture* element);
    bool CheckLayerElementVideoName(FbxLayerElementTexture* element);
    bool CheckGenericNodeName(const char* name);

private:
    // Objects by name, for the question whether another one has an object's name.
    class Names {
    public:
        // False when the object was there.
        bool Add(const FbxObject& object);
        bool HasOther(const FbxObject& object) const;

    private:
        std::unordered_set<const FbxObject*> mObjects;
        // Null for a name that several objects have.
        std::unordered_map<std::string, const FbxObject*> mOwners;
    };

    template <class T>
    struct Kind {
        FbxArray<T*> mObjects, mDuplicates;
        Names mNames, mNamesInScene;
        bool mKnowsScene = false;
    };

    // Sets `isFound` when the name repeats. Once it is set, only the scene's names count.
    template <class T>
    void CheckName(T& object, Kind<T>& kind, EState state, bool& isFound);

    FbxScene* mScene;
    std::array<bool, eStateCount> mStates{true, false, false, false, true};
    Kind<FbxNode> mNodes;
    Kind<FbxSurfaceMaterial> mMaterials;
    Kind<FbxTexture> mTextures;
    Kind<FbxVideo> mVideos;
    FbxArray<FbxGenericNode*> mGenericNodes, mDuplicateGenericNodes;
};

}  // namespace fbxsdk
