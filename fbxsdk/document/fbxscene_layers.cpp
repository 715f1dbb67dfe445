// The passes that move materials and textures between the layers of geometries, where old files have them,
// and the nodes that use the geometries.
//
// The array of a material element shows the materials of a node, so its indices are positions there. That of
// a texture element is its own.
#include <algorithm>
#include <span>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "fbxsdk/base/storedbytes.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/geometry/fbxgeometry.h"
#include "fbxsdk/geometry/fbxlayer.h"
#include "fbxsdk/nodes/fbxnodewalk.h"
#include "fbxsdk/shading/fbxsurfacematerial.h"
#include "fbxsdk/shading/fbxtexture.h"

namespace fbxsdk {

namespace {

using Element = FbxLayerElement;
using Materials = std::vector<FbxSurfaceMaterial*>;

// Calls visit(layer, element) for each element of the type.
template <class T, class Visit>
void VisitElements(FbxGeometry& geometry, Element::EType type, Visit visit) {
    for (int i = 0, count = geometry.GetLayerCount(); i < count; ++i) {
        FbxLayer& layer = *geometry.GetLayer(i);
        if (auto* element = static_cast<T*>(layer.GetLayerElementOfType(type))) visit(layer, *element);
    }
}

template <class Visit>
void VisitMaterialElements(FbxGeometry& geometry, Visit visit) {
    VisitElements<FbxLayerElementMaterial>(geometry, Element::eMaterial, visit);
}

// The living ones, each once.
template <class T>
std::vector<T*> Living(std::span<T* const> objects) {
    std::vector<T*> living;
    std::unordered_set<const T*> seen;
    for (T* object : objects) {
        if (T::IsAlive(object) && seen.insert(object).second) living.push_back(object);
    }
    return living;
}

// What the indices of a material element lead into, where a material may stand repeatedly.
struct IndexedMaterials {
    Materials mList;
    bool mIsOwn;
    // Whose materials the indices lead into from here on.
    const FbxNode* mNode;
};

// Turns indices into the former list into ones into the node's materials.
void ShowNode(FbxLayerElementMaterial& element, const IndexedMaterials& former) {
    if (!element.GetStored().empty()) element.GetDirectArray().Clear();
    const Materials connected = former.mNode->GetSrcObjects<FbxSurfaceMaterial>();
    const Materials& listed = former.mList;
    if (!former.mIsOwn && connected == listed) return;
    std::unordered_map<const FbxSurfaceMaterial*, int> places;
    for (std::size_t i = 0; i < connected.size(); ++i)
        places.emplace(connected[i], static_cast<int>(i));
    const std::span<const int> before = element.GetIndexArray().Values();
    std::vector<int> indices(before.begin(), before.end());
    for (int& index : indices) {
        const bool isListed = index >= 0 && static_cast<std::size_t>(index) < listed.size();
        const auto place = isListed ? places.find(listed[static_cast<std::size_t>(index)]) : places.end();
        index = place == places.end() ? -1 : place->second;
    }
    element.GetIndexArray().SetValues(indices);
}

// Stands for a material that is kept in an external asset: an object of its name that holds the asset's id.
// Null for other materials.
FbxObject* MakeAssetReference(FbxScene& scene, const FbxSurfaceMaterial& material) {
    const FbxString name = FbxString(kAssetPrefix.data(), kAssetPrefix.size()) + "AssetReferenceID";
    const FbxProperty id = material.RootProperty.Find(name);
    if (!id.IsValid() || id.GetPropertyDataType() != FbxStringDT) return nullptr;
    FbxObject* reference = FbxObject::Create(&scene, material.GetName());
    FbxProperty::Create(reference, FbxStringDT, name).Set(id.Get<FbxString>());
    return reference;
}

// Whether there were any.
bool ReplaceAssetMaterials(FbxScene& scene, const Materials& materials) {
    Materials replaced;
    for (FbxSurfaceMaterial* material : materials) {
        FbxObject* reference = MakeAssetReference(scene, *material);
        if (!reference) continue;
        for (int i = 0, count = material->GetDstObjectCount<FbxNode>(); i < count; ++i)
            material->GetDstObject<FbxNode>(i)->ConnectSrcObject(reference);
        replaced.push_back(material);
    }
    for (FbxSurfaceMaterial* material : replaced)
        material->Destroy();
    return !replaced.empty();
}

// Turns indices into `sources` into ones into the element's own array, which takes what it lacks.
void ReindexTextures(FbxLayerElementTexture& element, const std::vector<FbxTexture*>& sources) {
    const std::span<FbxTexture* const> stored = element.GetDirectArray().Values();
    std::vector<FbxTexture*> own(stored.begin(), stored.end());
    std::unordered_map<const FbxTexture*, int> places;
    for (FbxTexture* texture : own)
        places.emplace(texture, static_cast<int>(places.size()));
    const std::span<const int> before = element.GetIndexArray().Values();
    std::vector<int> indices(before.begin(), before.end());
    for (int& index : indices) {
        if (index < 0 || static_cast<std::size_t>(index) >= sources.size()) {
            index = -1;
            continue;
        }
        FbxTexture* texture = sources[static_cast<std::size_t>(index)];
        const auto [place, isNew] = places.emplace(texture, static_cast<int>(own.size()));
        if (isNew) own.push_back(texture);
        index = place->second;
    }
    element.GetIndexArray().SetValues(indices);
    element.GetDirectArray().SetValues(own);
    element.SetReferenceMode(Element::eIndexToDirect);
}

}  // namespace

// ---- Before a write

void FbxScene::ConnectMaterials() {
    // What the indices mean is known for all elements before the first node changes, since geometries can
    // share nodes, and nodes geometries.
    std::unordered_map<FbxLayerElementMaterial*, IndexedMaterials> meant;
    std::vector<std::pair<FbxNode*, Materials>> users;
    bool isAnyStored = false;
    for (FbxGeometry* geometry : GetSrcObjects<FbxGeometry>()) {
        if (geometry->GetLayerCount(Element::eMaterial) == 0) continue;
        const std::vector<FbxNode*> nodes = FbxGetNodesOf(*geometry);
        Materials stored, forBare;
        VisitMaterialElements(*geometry, [&](FbxLayer&, FbxLayerElementMaterial& element) {
            element.MakeIndexed();
            if (nodes.empty()) return;
            const bool isOwn = element.HasOwnList();
            const std::span<FbxSurfaceMaterial* const> indexed = element.GetIndexed();
            // An element of another owner sees that one's node, or none.
            const FbxNode* node = isOwn || !element.GetOwner() ? nullptr : element.GetOwner()->GetNode();
            if (!node) node = nodes.front();
            Materials listed = node->GetSrcObjects<FbxSurfaceMaterial>();
            // Where that node has a stored list by itself, indices also lead to what it has besides.
            const bool isNodes = isOwn && std::ranges::mismatch(indexed, listed).in1 == indexed.end();
            if (!isNodes) listed.assign(indexed.begin(), indexed.end());
            meant.emplace(&element, IndexedMaterials{std::move(listed), isOwn, node});
            // The first node may have more than the list, which the others don't get.
            const std::span<FbxSurfaceMaterial* const> own = element.GetStored();
            isAnyStored = isAnyStored || !own.empty();
            forBare.insert(forBare.end(), own.begin(), own.end());
            if (isOwn) stored.insert(stored.end(), own.begin(), own.end());
        });
        // Once the first node has got more than was stored, nodes with materials of their own keep to those.
        for (FbxNode* node : nodes)
            users.emplace_back(node,
                               Living<FbxSurfaceMaterial>(node->GetMaterialCount() > 0 ? stored : forBare));
    }
    Materials used;
    for (const auto& [node, stored] : users) {
        FbxLayerElementMaterial::PutFirst(*node, stored);
        const Materials materials = node->GetSrcObjects<FbxSurfaceMaterial>();
        used.insert(used.end(), materials.begin(), materials.end());
    }
    // Indices that led into nothing so far are meant for what the node got.
    for (auto& [element, former] : meant)
        if (former.mList.empty()) former.mList = former.mNode->GetSrcObjects<FbxSurfaceMaterial>();
    if (!ReplaceAssetMaterials(*this, Living<FbxSurfaceMaterial>(used)) && !isAnyStored) return;
    for (const auto& [element, former] : meant)
        ShowNode(*element, former);
}

void FbxScene::ConnectTextures() {
    for (FbxGeometry* geometry : GetSrcObjects<FbxGeometry>()) {
        const std::vector<FbxNode*> nodes = FbxGetNodesOf(*geometry);
        for (int i = Element::eTextureDiffuse; Element::IsTextureChannel(i); ++i) {
            const auto type = static_cast<Element::EType>(i);
            for (FbxNode* node : nodes)
                ConnectTextureLayerElement(*geometry, type, *node);
        }
    }
}

void FbxScene::ConnectTextureLayerElement(FbxGeometry& geometry, int type, FbxNode& node) {
    VisitElements<FbxLayerElementTexture>(
        geometry, static_cast<Element::EType>(type), [&](FbxLayer&, FbxLayerElementTexture& element) {
            element.MakeIndexed();
            if (element.GetReferenceMode() != Element::eIndexToDirect) return;
            const std::span<FbxTexture* const> textures = element.GetDirectArray().Values();
            for (FbxTexture* texture : Living(textures))
                if (!node.IsConnectedSrcObject(texture)) node.ConnectSrcObject(texture);
            const std::span<const int> indices = element.GetIndexArray().Values();
            const int count = static_cast<int>(textures.size());
            for (int i = 0; i < static_cast<int>(indices.size()); ++i)
                if (indices[static_cast<std::size_t>(i)] >= count) element.GetIndexArray().SetAt(i, -1);
        });
}

// ---- After a read

void FbxScene::ReindexMaterialConnections() {
    for (FbxGeometry* geometry : GetSrcObjects<FbxGeometry>()) {
        const FbxNode* node = geometry->GetNode();
        if (!node || geometry->GetLayerCount(Element::eMaterial) == 0) continue;
        const int materialCount = node->GetMaterialCount();
        VisitMaterialElements(*geometry, [&](FbxLayer&, FbxLayerElementMaterial& element) {
            if (element.GetReferenceMode() != Element::eIndex) return;
            element.SetReferenceMode(Element::eIndexToDirect);
            const std::span<const int> before = element.GetIndexArray().Values();
            std::vector<int> indices(before.begin(), before.end());
            std::replace_if(
                indices.begin(), indices.end(), [&](int i) { return i < 0 || i >= materialCount; }, -1);
            element.GetIndexArray().SetValues(indices);
        });
    }
}

void FbxScene::BuildMaterialLayersDirectArray() {
    for (FbxGeometry* geometry : GetSrcObjects<FbxGeometry>()) {
        VisitMaterialElements(*geometry, [](FbxLayer&, FbxLayerElementMaterial& element) {
            // The array of a direct one has the node's materials already.
            if (element.GetReferenceMode() == Element::eIndexToDirect)
                element.SetReferenceMode(Element::eIndex);
        });
    }
    ReindexMaterialConnections();
}

void FbxScene::BuildTextureLayersDirectArray() {
    for (FbxGeometry* geometry : GetSrcObjects<FbxGeometry>()) {
        if (!geometry->GetNode()) continue;
        for (int type = Element::eTextureDiffuse; Element::IsTextureChannel(type); ++type)
            BuildTextureLayersDirectArrayForLayerType(*geometry, type);
    }
}

void FbxScene::BuildTextureLayersDirectArrayForLayerType(FbxGeometry& geometry, int type) {
    if (geometry.GetLayerCount(static_cast<Element::EType>(type)) == 0) return;
    const std::vector<FbxTexture*> textures = geometry.GetNode()->GetSrcObjects<FbxTexture>();
    VisitElements<FbxLayerElementTexture>(
        geometry, static_cast<Element::EType>(type), [&](FbxLayer&, FbxLayerElementTexture& element) {
            if (element.GetReferenceMode() != Element::eDirect) return ReindexTextures(element, textures);
            // Only the first channel is meant by textures that no index names.
            if (type != Element::eTextureDiffuse) return;
            // One that is the same everywhere shows the first alone.
            const std::size_t count = element.GetMappingMode() == Element::eAllSame
                                          ? std::min<std::size_t>(textures.size(), 1)
                                          : textures.size();
            for (std::size_t i = static_cast<std::size_t>(element.GetDirectArray().StoredCount()); i < count;
                 ++i)
                element.GetDirectArray().Add(textures[i]);
        });
}

}  // namespace fbxsdk
