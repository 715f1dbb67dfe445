/*
 * Walks a hierarchy, keeps the nodes that a check accepts, and supplies the check for repeated
 * names. CheckNode sends the node, then the materials, textures and videos of its geometry,
 * through CheckName, which keeps separate records for each kind. These records grow from call to
 * call, so results depend on the order of visits, and a new search needs Reset first. Generic
 * nodes stay outside the walk and are checked by name on request.
 */
#include "fbxsdk/fileio/fbxnodefinder.h"

#include <cstring>

#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/document/fbxvideo.h"
#include "fbxsdk/geometry/fbxgeometry.h"
#include "fbxsdk/nodes/fbxgenericnode.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/nodes/fbxnodewalk.h"
#include "fbxsdk/shading/fbxsurfacematerial.h"
#include "fbxsdk/shading/fbxtexture.h"

namespace fbxsdk {

// ---- Any check

const FbxArray<FbxNode*>& FbxNodeFinder::Apply(FbxNode& root) {
    // The list returned is the member itself: a further Apply appends to it, and Reset empties it
    // under a caller who still holds the reference.
    ApplyRecursive(root);
    return mFoundNodes;
}

// Pure in the class yet defined, so that an override can call it to clear mFoundNodes, which is
// private.
void FbxNodeFinder::Reset() {
    mFoundNodes.Clear();
}

void FbxNodeFinder::ApplyRecursive(FbxNode& node) {
    FbxWalkNodes(&node, [this](FbxNode& next) {
        if (CheckNode(next)) mFoundNodes.Add(&next);
        return true;
    });
}

// ---- Names

bool FbxNodeFinderDuplicateName::Names::Add(const FbxObject& object) {
    if (!mObjects.insert(&object).second) return false;
    const auto [owner, isNew] = mOwners.emplace(object.GetName(), &object);
    // Null differs from every object's address, so HasOther is then true for each bearer of the
    // name, the first one included.
    if (!isNew) owner->second = nullptr;
    return true;
}

bool FbxNodeFinderDuplicateName::Names::HasOther(const FbxObject& object) const {
    const auto owner = mOwners.find(object.GetName());
    return owner != mOwners.end() && owner->second != &object;
}

template <class T>
void FbxNodeFinderDuplicateName::CheckName(T& object, Kind<T>& kind, EState state, bool& isFound) {
    // What several nodes share is no duplicate of itself.
    if (!kind.mNames.Add(object)) return;
    // Objects and their names are recorded even while the kind is switched off, so they count as
    // earlier ones if it is switched on later.
    kind.mObjects.Add(&object);
    if (!mStates[state]) return;
    // The scene's names are gathered once, at the first check that needs them. Objects that join
    // the scene later aren't known until Reset.
    if (mScene && !kind.mKnowsScene) {
        const FbxObject* root = mScene->GetRootNode();
        for (const T* known : mScene->GetSrcObjects<T>()) {
            if (known != root) kind.mNamesInScene.Add(*known);
        }
        kind.mKnowsScene = true;
    }
    // Without a scene, the first "arm" passes and the second is the duplicate. If both are in the
    // scene, its names alone make both duplicates. Where `isFound` is already true, a repeat among
    // the visited objects is no longer listed.
    if (!kind.mNamesInScene.HasOther(object) && (isFound || !kind.mNames.HasOther(object))) return;
    kind.mDuplicates.Add(&object);
    isFound = true;
}

// The states and the scene stay. The generic nodes that the caller added go too and have to be
// added again.
void FbxNodeFinderDuplicateName::Reset() {
    mNodes = {};
    mMaterials = {};
    mTextures = {};
    mVideos = {};
    mGenericNodes.Clear();
    mDuplicateGenericNodes.Clear();
    FbxNodeFinder::Reset();
}

bool FbxNodeFinderDuplicateName::CheckNode(FbxNode& node) {
    bool isFound = CheckNodeName(node);
    FbxGeometry* geometry = node.GetGeometry();
    if (!geometry) return isFound;
    // `|=` always evaluates its right side, so textures are recorded even when a name has already
    // repeated.
    isFound |= CheckMaterialName(geometry, &node);
    isFound |= CheckTextureName(geometry);
    CheckVideoName(geometry);
    return isFound;
}

bool FbxNodeFinderDuplicateName::CheckNodeName(FbxNode& node) {
    bool isFound = false;
    CheckName(node, mNodes, eNodeName, isFound);
    return isFound;
}

// ---- Materials, textures and videos

bool FbxNodeFinderDuplicateName::CheckMaterialName(FbxGeometry* geometry, FbxNode* node) {
    if (!geometry || !node) return false;
    bool hasMaterials = false, isFound = false;
    for (int i = 0; i < geometry->GetLayerCount(); ++i) {
        const FbxLayerElementMaterial* materials = geometry->GetLayer(i)->GetMaterials();
        // The layers only decide whether the materials are looked at; the materials themselves
        // come from the node. One layer with an element that isn't in eIndex mode is enough.
        hasMaterials |= materials && materials->GetReferenceMode() != FbxLayerElement::eIndex;
    }
    for (int i = 0; hasMaterials && i < node->GetMaterialCount(); ++i) {
        if (FbxSurfaceMaterial* material = node->GetMaterial(i))
            CheckName(*material, mMaterials, eMaterialName, isFound);
    }
    return isFound;
}

namespace {

// Whether check(element) is true for any texture element; it is called for all.
template <class Check>
bool CheckTextureElements(FbxGeometry* geometry, Check check) {
    bool isFound = false;
    for (int i = 0; geometry && i < geometry->GetLayerCount(); ++i) {
        // Relies on the texture channels being consecutive values from eTextureDiffuse on. A layer
        // may have no element for a channel; VisitTextures takes the null.
        for (int type = FbxLayerElement::eTextureDiffuse; FbxLayerElement::IsTextureChannel(type); ++type)
            isFound |= check(geometry->GetLayer(i)->GetTextures(static_cast<FbxLayerElement::EType>(type)));
    }
    return isFound;
}

template <class Visit>
void VisitTextures(FbxLayerElementTexture* element, Visit visit) {
    if (!element || element->GetReferenceMode() == FbxLayerElement::eIndex) return;
    for (FbxTexture* texture : element->GetDirectArray().Values()) {
        if (texture) visit(*texture);
    }
}

}  // namespace

bool FbxNodeFinderDuplicateName::CheckTextureName(FbxGeometry* geometry) {
    return CheckTextureElements(
        geometry, [this](FbxLayerElementTexture* element) { return CheckLayerElementTextureName(element); });
}

bool FbxNodeFinderDuplicateName::CheckVideoName(FbxGeometry* geometry) {
    return CheckTextureElements(
        geometry, [this](FbxLayerElementTexture* element) { return CheckLayerElementVideoName(element); });
}

bool FbxNodeFinderDuplicateName::CheckLayerElementTextureName(FbxLayerElementTexture* element) {
    // Starts anew for each element, so each can list a repeat of its own, even if an earlier
    // element of the geometry has done so.
    bool isFound = false;
    VisitTextures(element,
                  [&](FbxTexture& texture) { CheckName(texture, mTextures, eTextureName, isFound); });
    return isFound;
}

bool FbxNodeFinderDuplicateName::CheckLayerElementVideoName(FbxLayerElementTexture* element) {
    bool isFound = false;
    VisitTextures(element, [&](const FbxTexture& texture) {
        if (FbxVideo* video = texture.GetSrcObject<FbxVideo>())
            CheckName(*video, mVideos, eVideoName, isFound);
    });
    return isFound;
}

// ---- Generic nodes

bool FbxNodeFinderDuplicateName::CheckGenericNodeName(const char* name) {
    if (!name || !mStates[eGenericNodeName]) return false;
    const auto report = [&](const auto& nodes) {
        for (FbxGenericNode* node : nodes) {
            if (std::strcmp(node->GetName(), name) != 0) continue;
            mDuplicateGenericNodes.Add(node);
            return true;
        }
        return false;
    };
    // The scene is searched first and the caller's list only if that finds nothing, so one call
    // adds at most one node. Asking again for the same name adds it again.
    return (mScene && report(mScene->GetSrcObjects<FbxGenericNode>())) || report(mGenericNodes);
}

}  // namespace fbxsdk
