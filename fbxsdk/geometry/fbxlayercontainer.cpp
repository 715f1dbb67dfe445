/*
 * Keeps the list of layers and the list of owned elements in step, and answers the older calls for
 * textures and materials by index or name. Elements can lie in several slots and layers at once,
 * so those that end are first taken out of the slots and the list and deleted last. The older
 * texture calls work on a layer's texture element, or on the node's textures when that element is
 * in index mode. The older material calls go to a node, except when AM is told to fill the layer's
 * element.
 */
#include <algorithm>
#include <cstring>
#include <unordered_set>

#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/geometry/fbxlayer.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxconnectevent.h"
#include "fbxsdk/shading/fbxsurfacematerial.h"
#include "fbxsdk/shading/fbxtexture.h"

namespace fbxsdk {

using ElementType = FbxLayerElement::EType;

// ---- Layers

int FbxLayerContainer::CreateLayer() {
    mLayers.emplace_back(FbxNew<FbxLayer>(*this));
    return GetLayerCount() - 1;
}

FbxLayer& FbxLayerContainer::FirstLayer() {
    if (mLayers.empty()) CreateLayer();
    return *mLayers.front();
}

FbxLayer* FbxLayerContainer::GetLayer(int index) {
    return index >= 0 && index < GetLayerCount() ? mLayers[index].get() : nullptr;
}

const FbxLayer* FbxLayerContainer::GetLayer(int index) const {
    return const_cast<FbxLayerContainer*>(this)->GetLayer(index);
}

int FbxLayerContainer::GetLayerCount(ElementType type, bool uvSet) const {
    return static_cast<int>(std::count_if(mLayers.begin(), mLayers.end(), [&](const auto& layer) {
        return uvSet ? layer->GetUVs(type) != nullptr : layer->GetLayerElementOfType(type) != nullptr;
    }));
}

// The index is counted down only at layers that hold the type. With normals in layers 0, 2 and 3,
// index 1 drops to 0 at layer 0, passes layer 1 untouched and ends at layer 2. A result of -1
// makes the typed GetLayer return null.
int FbxLayerContainer::GetLayerIndex(int index, ElementType type, bool uvSet) const {
    if (index < 0) return -1;
    for (int i = 0, count = GetLayerCount(); i < count; ++i) {
        if (mLayers[i]->GetLayerElementOfType(type, uvSet) && index-- == 0) return i;
    }
    return -1;
}

FbxLayer* FbxLayerContainer::GetLayer(int index, ElementType type, bool uvSet) {
    return GetLayer(GetLayerIndex(index, type, uvSet));
}

const FbxLayer* FbxLayerContainer::GetLayer(int index, ElementType type, bool uvSet) const {
    return GetLayer(GetLayerIndex(index, type, uvSet));
}

int FbxLayerContainer::GetLayerTypedIndex(int globalIndex, ElementType type, bool uvSet) const {
    const FbxLayer* layer = GetLayer(globalIndex);
    if (!layer || !layer->GetLayerElementOfType(type, uvSet)) return -1;
    // Counts the matching layers before this one, which undoes GetLayerIndex: with normals in
    // layers 0, 2 and 3, layer 2 gives 1.
    return static_cast<int>(
        std::count_if(mLayers.begin(), mLayers.begin() + globalIndex,
                      [&](const auto& before) { return before->GetLayerElementOfType(type, uvSet); }));
}

bool FbxLayerContainer::ConvertDirectToIndexToDirect(int layerIndex) {
    FbxLayer* layer = GetLayer(layerIndex);
    FbxLayerElementMaterial* materials = layer ? layer->GetMaterials() : nullptr;
    return materials && materials->MakeIndexed();
}

// ---- The elements

int FbxLayerContainer::AddToLayerElementsList(FbxLayerElement* element) {
    // Duplicates are not looked for. The index returned holds only until an earlier element is
    // removed.
    if (!element) return -1;
    mElements.push_back(element);
    return static_cast<int>(mElements.size()) - 1;
}

void FbxLayerContainer::RemoveFromLayerElementsList(FbxLayerElement* element) {
    // From the end: most elements that leave came last.
    const auto found = std::find(mElements.rbegin(), mElements.rend(), element);
    // The base of a reverse iterator lies one past the element that it shows, so the base of the
    // next one is the element itself. Only one entry goes, and an element that isn't listed
    // changes nothing.
    if (found != mElements.rend()) mElements.erase(std::next(found).base());
}

void FbxLayerContainer::Forget(FbxLayerElement* element) {
    for (const auto& layer : mLayers) {
        layer->Forget(element);
    }
}

// Elements must not be null. Those of another owner end by their own Destroy; for the rest the
// uses are dropped first and the ended ones collected, so that one pass over the layers serves
// them all. The set holds a pointer once, which keeps an element that is listed twice from being
// deleted twice.
void FbxLayerContainer::DestroyElements(std::span<FbxLayerElement* const> elements) {
    std::unordered_set<FbxLayerElement*> ended;
    for (FbxLayerElement* element : elements) {
        if (element->GetOwner() != this)
            element->Destroy();
        else if (element->DropUse())
            ended.insert(element);
    }
    if (ended.empty()) return;
    const auto hasEnded = [&ended](FbxLayerElement* element) { return ended.count(element) > 0; };
    // The slots are emptied without Forget, since the uses of an ended element need no more
    // counting. Slots and list are done before the deletion, so no pointer to a deleted element
    // stays behind in this container.
    for (const auto& layer : mLayers)
        std::replace_if(std::begin(layer->mSlots), std::end(layer->mSlots), hasEnded, nullptr);
    std::erase_if(mElements, hasEnded);
    for (FbxLayerElement* element : ended)
        FbxDelete(element);
}

void FbxLayerContainer::ClearLayers() {
    // Each slot is a use; one more use ends with the element's place here. Most elements have no other, and
    // need no memory here, which may be short when a container ends.
    std::unordered_set<const FbxLayerElement*> known;
    for (const auto& layer : mLayers) {
        for (FbxLayerElement* element : layer->mSlots) {
            // Take an element with 2 uses in two slots: the first slot only notes it, the second
            // drops one use, and the DropUse in the loop below takes the last. Elements of other
            // owners are left alone. Diffuse UVs without a further use lie in two slots too, but
            // fail the test for more than one use and lose nothing here.
            const bool isShared = element && element->mOwner == this && element->mUseCount > 1;
            if (isShared && !known.insert(element).second) element->DropUse();
        }
    }
    mLayers.clear();
    // The list is moved out before the loop, so that calls which change mElements while an element
    // leaves its owner can't disturb the walk.
    const auto elements = std::exchange(mElements, {});
    for (FbxLayerElement* element : elements) {
        // Off this container first: emptying a view of a node's materials is none of the node's business.
        element->mOwner = nullptr;
        element->SetOwner(nullptr);
        element->Clear();
        // One that has further uses stays with whoever uses it.
        if (element->DropUse()) FbxDelete(element);
    }
}

void FbxLayerContainer::CopyLayers(const FbxLayerContainer* source) {
    // Copying from itself would clear the source before anything was read from it. A null source
    // leaves the present layers alone.
    if (!source || source == this) return;
    ClearLayers();
    for (const auto& layer : source->mLayers) {
        GetLayer(CreateLayer())->Clone(*layer);
    }
}

// ---- The object

FbxObject& FbxLayerContainer::Copy(const FbxObject& other) {
    // The cast below relies on this check. An object that fails it changes nothing.
    if (!Copyable(other)) return *this;
    FbxNodeAttribute::Copy(other);
    CopyLayers(static_cast<const FbxLayerContainer*>(&other));
    return *this;
}

void FbxLayerContainer::Destruct(bool recursive) {
    // Elements point back to their container, so they go before the base part of the object is
    // taken down.
    ClearLayers();
    FbxNodeAttribute::Destruct(recursive);
}

void FbxLayerContainer::SetDocument(FbxDocument* document) {
    const FbxDocument* former = GetDocument();
    // A direct move from one document to another is ignored, for the textures as well; the
    // container has to be given null in between. On the way to null the loop is skipped, and the
    // textures keep their document.
    if (document && former && document != former) return;
    for (const auto& layer : mLayers) {
        for (int i = 0; document && i < FbxLayerElement::sChannelCount; ++i) {
            const auto* textures = layer->GetTextures(ElementType(FbxLayerElement::eTextureDiffuse + i));
            if (!textures) continue;
            // The array holds bare pointers that may have outlived their textures, hence the
            // question before each use.
            for (FbxTexture* texture : textures->GetDirectArray().Values())
                if (FbxTexture::IsAlive(texture)) texture->SetDocument(document);
        }
    }
    FbxNodeAttribute::SetDocument(document);
}

bool FbxLayerContainer::ConnectNotify(const FbxConnectEvent& event) {
    if (!FbxNodeAttribute::ConnectNotify(event)) return false;
    // Only the moment when this container's root has become a source of a node's root matters
    // below. Other events are answered with true and change nothing.
    if (event.GetType() != FbxConnectEvent::eConnected ||
        event.GetDirection() != FbxConnectEvent::eConnectSrc || event.GetSrc() != RootProperty)
        return true;
    const FbxProperty& destination = event.GetDst();
    if (!destination.IsRoot() || !destination.GetFbxObject()->Is<FbxNode>()) return true;
    // The materials to show are those of the first node from here on.
    for (const auto& layer : mLayers) {
        FbxLayerElementMaterial* materials = layer->GetMaterials();
        if (!materials) continue;
        // By way of no owner: another container that shows the element, too, goes on doing so.
        materials->SetOwner(nullptr);
        materials->SetOwner(this);
    }
    return true;
}

// ---- Textures the old way

namespace {

const FbxLayerElementTexture* FindTextures(const FbxLayerContainer& container, unsigned layerIndex,
                                           FbxLayerElement::EType channel) {
    // A negative number passed as the index becomes a huge unsigned one and fails this comparison
    // too. GetTextures then answers null for types that are no texture channel.
    const bool hasLayer = layerIndex < unsigned(container.GetLayerCount());
    return hasLayer ? container.GetLayer(int(layerIndex))->GetTextures(channel) : nullptr;
}

}  // namespace

int FbxLayerContainer::GTC(unsigned layerIndex, FbxLayerElement::EType channel) const {
    const FbxLayerElementTexture* textures = FindTextures(*this, layerIndex, channel);
    if (!textures) return 0;
    // Outside index mode the direct array is the list of textures. In index mode the textures are
    // those connected to the node, and the distinct indices are capped by their number: indices 0,
    // 0, 1, 2 with two connected textures give min(3, 2) = 2. Without a node there are none.
    if (textures->GetReferenceMode() != FbxLayerElement::eIndex) return textures->GetDirectArray().GetCount();
    const FbxNode* node = GetNode();
    const auto indices = textures->GetIndexArray().Values();
    const std::unordered_set<int> distinct(indices.begin(), indices.end());
    return node ? std::min(int(distinct.size()), node->GetSrcObjectCount<FbxTexture>()) : 0;
}

FbxTexture* FbxLayerContainer::GT(int index, unsigned layerIndex, FbxLayerElement::EType channel) const {
    const FbxLayerElementTexture* textures = FindTextures(*this, layerIndex, channel);
    if (!textures || index < 0) return nullptr;
    // In index mode the number goes straight to the node's connected textures; the element's index
    // array is not consulted.
    if (textures->GetReferenceMode() == FbxLayerElement::eIndex)
        return GetNode() ? GetNode()->GetSrcObject<FbxTexture>(index) : nullptr;
    const auto values = textures->GetDirectArray().Values();
    FbxTexture* texture = std::size_t(index) < values.size() ? values[std::size_t(index)] : nullptr;
    return FbxTexture::IsAlive(texture) ? texture : nullptr;
}

// Searches the direct array in any reference mode and returns the first living texture of that
// name, or -1. The result is a position in that array.
int FbxLayerContainer::GTI(const char* name, unsigned layerIndex, FbxLayerElement::EType channel) const {
    const FbxLayerElementTexture* textures = FindTextures(*this, layerIndex, channel);
    if (!textures || !name) return -1;
    const auto values = textures->GetDirectArray().Values();
    const auto found = std::find_if(values.begin(), values.end(), [name](FbxTexture* texture) {
        return FbxTexture::IsAlive(texture) && std::strcmp(texture->GetName(), name) == 0;
    });
    return found == values.end() ? -1 : int(found - values.begin());
}

int FbxLayerContainer::AT(FbxTexture* texture, unsigned layerIndex, FbxLayerElement::EType channel) {
    // Checked before anything is created, so a refused call leaves no empty layers behind. It also
    // ensures that the element stored below can be fetched again by its channel.
    if (!texture || !FbxLayerElement::IsTextureChannel(channel)) return -1;
    // Layers have no gaps: index 2 in an empty container makes layers 0, 1 and 2.
    while (unsigned(GetLayerCount()) <= layerIndex)
        CreateLayer();
    FbxLayer& layer = *GetLayer(int(layerIndex));
    if (!layer.GetTextures(channel)) layer.SetTextures(channel, FbxLayerElementTexture::Create(this, ""));
    auto& array = layer.GetTextures(channel)->GetDirectArray();
    // A known texture returns before the scene is told, so repeated calls neither add it to the
    // array again nor register it again.
    if (const int known = array.Find(texture); known >= 0) return known;
    if (FbxScene* scene = GetScene()) scene->AddTexture(texture);
    return array.Add(texture);
}

// ---- Materials the old way

namespace {

// The result is still null when the container has no node, so callers test it.
FbxNode* NodeOrFirst(const FbxLayerContainer& container, FbxNode* node) {
    return node ? node : container.GetNode();
}

}  // namespace

int FbxLayerContainer::GMC(unsigned, FbxNode* node) const {
    const FbxNode* user = NodeOrFirst(*this, node);
    return user ? user->GetMaterialCount() : 0;
}

FbxSurfaceMaterial* FbxLayerContainer::GM(int index, unsigned, FbxNode* node) const {
    const FbxNode* user = NodeOrFirst(*this, node);
    return user ? user->GetMaterial(index) : nullptr;
}

int FbxLayerContainer::GMI(const char* name, unsigned, FbxNode* node) const {
    const FbxNode* user = NodeOrFirst(*this, node);
    return user ? user->GetMaterialIndex(name) : -1;
}

int FbxLayerContainer::AM(FbxSurfaceMaterial* material, unsigned layerIndex, FbxNode* node,
                          bool addToLayerElement) {
    // The node's own list takes the material here, and the layers stay as they are. Past this
    // branch the node argument is no longer used.
    if (!addToLayerElement) {
        FbxNode* user = NodeOrFirst(*this, node);
        return user ? user->AddMaterial(material) : -1;
    }
    while (unsigned(GetLayerCount()) <= layerIndex) {
        CreateLayer();
    }
    FbxLayer* layer = GetLayer(int(layerIndex));
    // Created without an owner, the element is not yet in this container's list. ConnectNotify
    // makes the container its owner when it is next connected to a node.
    if (!layer->GetMaterials()) layer->SetMaterials(FbxLayerElementMaterial::Create(nullptr, ""));
    FbxLayerElementMaterial& materials = *layer->GetMaterials();
    auto& array = materials.GetDirectArray();
    // Unlike AT, which returns the known index, this answers -1 for a material that is already
    // there.
    if (array.Find(material) >= 0) return -1;
    // One material can serve the whole geometry, a second can't. The test comes before the Add:
    // with an empty array the mapping stays eAllSame, with one material in it the mapping turns to
    // eByPolygon.
    if (materials.GetMappingMode() == FbxLayerElement::eAllSame && array.GetCount() > 0)
        materials.SetMappingMode(FbxLayerElement::eByPolygon);
    if (FbxScene* scene = GetScene()) scene->AddMaterial(material);
    return array.Add(material);
}

}  // namespace fbxsdk
