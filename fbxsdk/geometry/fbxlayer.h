// Layers: the tables through which a geometry finds its layer elements, and the container that owns both.
//
// A layer has one slot for each kind of element and two for each texture channel. It only points at elements.
// The container owns its layers and every element whose owner it is, whether a layer shows it or not. An
// element that ends leaves all slots of its owner's layers. One thread at a time.
#pragma once

#include <memory>
#include <span>

#include "fbxsdk/base/fbxalloc.h"
#include "fbxsdk/base/fbxarray.h"
#include "fbxsdk/base/fbxheapcontainers.h"
#include "fbxsdk/base/fwd.h"
#include "fbxsdk/geometry/fbxlayerelement.h"
#include "fbxsdk/nodes/fbxnodeattribute.h"

// Calls X(Kind, Slot, Class) for every kind that has accessors of its own: FbxLayer::Get<Slot>, Set<Slot> and
// FbxGeometryBase::GetElement<Kind>, CreateElement<Kind>... UVs go by texture channel.
#define FBX_LAYER_ELEMENT_KINDS(X)                              \
    X(Normal, Normals, FbxLayerElementNormal)                   \
    X(Binormal, Binormals, FbxLayerElementBinormal)             \
    X(Tangent, Tangents, FbxLayerElementTangent)                \
    X(Material, Materials, FbxLayerElementMaterial)             \
    X(PolygonGroup, PolygonGroups, FbxLayerElementPolygonGroup) \
    X(VertexColor, VertexColors, FbxLayerElementVertexColor)    \
    X(Smoothing, Smoothing, FbxLayerElementSmoothing)           \
    X(VertexCrease, VertexCrease, FbxLayerElementCrease)        \
    X(EdgeCrease, EdgeCrease, FbxLayerElementCrease)            \
    X(Hole, Hole, FbxLayerElementHole)                          \
    X(UserData, UserData, FbxLayerElementUserData)              \
    X(Visibility, Visibility, FbxLayerElementVisibility)

namespace fbxsdk {

class FbxLayer {
public:
    // New elements belong to the container.
    explicit FbxLayer(FbxLayerContainer& owner) : mOwner(owner) {}
    FbxLayer(const FbxLayer&) = delete;
    FbxLayer& operator=(const FbxLayer&) = delete;
    virtual ~FbxLayer() = default;

    // GetNormals, SetNormals and so on. A setter only stores the pointer.
#define FBX_LAYER_SLOT(Kind, Slot, Class)                                       \
    Class* Get##Slot() {                                                        \
        return static_cast<Class*>(mSlots[FbxLayerElement::e##Kind - 1]);       \
    }                                                                           \
    const Class* Get##Slot() const {                                            \
        return static_cast<const Class*>(mSlots[FbxLayerElement::e##Kind - 1]); \
    }                                                                           \
    void Set##Slot(Class* element) {                                            \
        mSlots[FbxLayerElement::e##Kind - 1] = element;                         \
    }
    FBX_LAYER_ELEMENT_KINDS(FBX_LAYER_SLOT)
#undef FBX_LAYER_SLOT

    // By texture channel; null, or no change, for other types.
    FbxLayerElementUV* GetUVs(FbxLayerElement::EType channel = FbxLayerElement::eTextureDiffuse);
    const FbxLayerElementUV* GetUVs(FbxLayerElement::EType channel = FbxLayerElement::eTextureDiffuse) const;
    // The diffuse channel's UVs also fill the slot of eUV.
    void SetUVs(FbxLayerElementUV* uvs, FbxLayerElement::EType channel = FbxLayerElement::eTextureDiffuse);
    FbxLayerElementTexture* GetTextures(FbxLayerElement::EType channel);
    const FbxLayerElementTexture* GetTextures(FbxLayerElement::EType channel) const;
    // Counts as a use of the element, and gives it the channel's data type.
    void SetTextures(FbxLayerElement::EType channel, FbxLayerElementTexture* textures);

    // Any slot; `isUV` chooses between the two of a texture channel. Setting releases nothing.
    FbxLayerElement* GetLayerElementOfType(FbxLayerElement::EType type, bool isUV = false);
    const FbxLayerElement* GetLayerElementOfType(FbxLayerElement::EType type, bool isUV = false) const;
    void SetLayerElementOfType(FbxLayerElement* element, FbxLayerElement::EType type, bool isUV = false);
    // Puts a new element into the slot. User data needs its columns: it is only returned.
    FbxLayerElement* CreateLayerElementOfType(FbxLayerElement::EType type, bool isUV = false);

    int GetUVSetCount() const;
    FbxArray<FbxLayerElement::EType> GetUVSetChannels() const;
    FbxArray<const FbxLayerElementUV*> GetUVSets() const;

    // Gives up the elements in all slots.
    void Clear();
    // Replaces the elements by copies of the other layer's.
    void Clone(const FbxLayer& source);
    virtual int MemoryUsage() const;
    // Whether an element keeps something that a content stream can't carry.
    bool HoldsPointers() const;
    bool ContentWriteTo(FbxStream& stream) const;
    bool ContentReadFrom(const FbxStream& stream);

private:
    friend class FbxLayerContainer;

    static constexpr int kKinds = FbxLayerElement::sKindCount;
    static constexpr int kChannels = FbxLayerElement::sChannelCount;

    // The slot for such elements, -1 when there is none: the kinds in order, the UVs by channel, the textures
    // by channel.
    static int SlotOf(int type, bool isUV);
    // Empties every slot that holds the element, and gives up the uses that they counted.
    void Forget(FbxLayerElement* element);
    template <class Visit>
    static bool VisitRecords(Visit visit);

    FbxLayerContainer& mOwner;
    FbxLayerElement* mSlots[kKinds + 2 * kChannels] = {};
};

class FbxLayerContainer : public FbxNodeAttribute {
    FBX_OBJECT(FbxLayerContainer, FbxNodeAttribute);

public:
    // Appends an empty layer and returns its index.
    int CreateLayer();
    int GetLayerCount() const { return static_cast<int>(mLayers.size()); }
    // Layer 0, made when there is none.
    FbxLayer& FirstLayer();
    // Null for a bad index.
    FbxLayer* GetLayer(int index);
    const FbxLayer* GetLayer(int index) const;

    // The layers that hold an element of the type, counted from 0 in layer order.
    int GetLayerCount(FbxLayerElement::EType type, bool uvSet = false) const;
    FbxLayer* GetLayer(int index, FbxLayerElement::EType type, bool uvSet = false);
    const FbxLayer* GetLayer(int index, FbxLayerElement::EType type, bool uvSet = false) const;
    // The n-th such layer's index among all layers, and back; -1 when there is none.
    int GetLayerIndex(int index, FbxLayerElement::EType type, bool uvSet = false) const;
    int GetLayerTypedIndex(int globalIndex, FbxLayerElement::EType type, bool uvSet = false) const;

    // Ends all layers and gives up all elements.
    void ClearLayers();
    // Replaces the layers by copies of the other container's.
    void CopyLayers(const FbxLayerContainer* source);
    // Gives the layer's material element an index array 0, 1, 2...; false unless it was direct.
    bool ConvertDirectToIndexToDirect(int layerIndex);

    // The elements that the container owns; SetOwner of the element calls these.
    int AddToLayerElementsList(FbxLayerElement* element);
    void RemoveFromLayerElementsList(FbxLayerElement* element);
    // Gives up one use of each element, as its Destroy does, with a single walk over the layers for all.
    void DestroyElements(std::span<FbxLayerElement* const> elements);

    // Materials the old way: those of the node, which is the first that uses the container when it is null.
    // The layer plays no part, except in AM with `addToLayerElement`.
    int GMC(unsigned layer, FbxNode* node = nullptr) const;
    FbxSurfaceMaterial* GM(int index, unsigned layer, FbxNode* node = nullptr) const;
    int GMI(const char* name, unsigned layer, FbxNode* node = nullptr) const;
    int AM(FbxSurfaceMaterial* material, unsigned layer, FbxNode* node = nullptr,
           bool addToLayerElement = false);

    // Textures the old way: those of a layer's channel. A channel outside the texture channels has none.
    int GTC(unsigned layer, FbxLayerElement::EType channel) const;
    FbxTexture* GT(int index, unsigned layer, FbxLayerElement::EType channel) const;
    int GTI(const char* name, unsigned layer, FbxLayerElement::EType channel) const;
    // Returns the texture's index, also when it was there already; makes the layers and the element it needs.
    int AT(FbxTexture* texture, unsigned layer, FbxLayerElement::EType channel);

    FbxObject& Copy(const FbxObject& other) override;
    // The textures in the layers go along.
    void SetDocument(FbxDocument* document) override;
    bool ConnectNotify(const FbxConnectEvent& event) override;

protected:
    void Destruct(bool recursive) override;

private:
    friend class FbxLayerElement;
    friend class FbxLayer;

    // Takes the element out of all layers.
    void Forget(FbxLayerElement* element);

    FbxHeapVector<std::unique_ptr<FbxLayer, FbxDeleter<FbxLayer>>> mLayers;
    FbxHeapVector<FbxLayerElement*> mElements;
};

}  // namespace fbxsdk
