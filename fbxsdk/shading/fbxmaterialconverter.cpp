/*
 * Turns the textures on the layers of a geometry into textures on the materials of its nodes. For
 * each geometry it collects the layer textures, sees to it that there are materials and indices,
 * names the UV sets and works out which combinations of material and textures the polygons show.
 * Each combination becomes one material of the nodes, and the polygons are indexed anew to match;
 * only then do the layers lose their textures. Caches and budgets last for the whole scene pass,
 * so geometries share new objects, and replaced materials without nodes are destroyed at its end.
 */
#include "fbxsdk/shading/fbxmaterialconverter.h"

#include <algorithm>
#include <set>
#include <span>
#include <string>
#include <utility>

#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimutilities.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/nodes/fbxnodewalk.h"
#include "fbxsdk/objects/fbxpropertywalk.h"
#include "fbxsdk/shading/fbxlayeredtexture.h"
#include "fbxsdk/shading/fbxsurfacephong.h"

namespace fbxsdk {

namespace {

using Element = FbxLayerElement;

// Channel numbers below are distances from here, so diffuse is 0. The loops count up until
// IsTextureChannel says no, which needs the texture channels to follow one another in the
// enumeration.
constexpr int kFirstChannel = Element::eTextureDiffuse;

// The entry for a polygon; -1 when there is none.
int IndexFor(const Element& element, std::span<const int> indices, int polygon) {
    // With eAllSame each polygon reads entry 0. A stored -1 and a polygon past the end give the
    // same answer, so callers have one value to test.
    const std::size_t place =
        element.GetMappingMode() == Element::eAllSame ? 0 : static_cast<std::size_t>(polygon);
    return place < indices.size() ? indices[place] : -1;
}

bool IsMappedByPolygon(const Element& element) {
    return element.GetMappingMode() == Element::eByPolygon;
}

// Surfaces have no polygons: the whole of one looks the same.
bool HasKnownMapping(const FbxGeometry& geometry, const Element& element) {
    return element.GetMappingMode() == Element::eAllSame ||
           (IsMappedByPolygon(element) && geometry.Is<FbxMesh>());
}

int GetPolygonCount(const FbxGeometry& geometry) {
    return geometry.Is<FbxMesh>() ? static_cast<const FbxMesh&>(geometry).GetPolygonCount() : 0;
}

// Whether the first layer, and only it, says which polygon has which material.
bool HasGoodMappingModes(FbxGeometry& geometry) {
    const FbxLayerElementMaterial* materials = geometry.GetLayer(0)->GetMaterials();
    if (!materials || geometry.GetLayerCount(Element::eMaterial) != 1) return false;
    // A mesh of 6 polygons that is mapped by polygon needs 6 indices, one with eAllSame a single
    // one. Surplus indices are accepted.
    const int needed = IsMappedByPolygon(*materials) ? GetPolygonCount(geometry) : 1;
    return materials->GetReferenceMode() == Element::eIndexToDirect &&
           HasKnownMapping(geometry, *materials) && materials->GetIndexArray().StoredCount() >= needed;
}

// Gives a geometry without materials one for each of its nodes, and one without material indices the first.
void AddMissingMaterials(FbxScene& scene, FbxGeometry& geometry, const std::vector<FbxNode*>& nodes) {
    // One node with a material is enough to leave the bare ones as they are; ReplaceMaterials
    // copes with nodes that lack some.
    const bool haveNone = std::all_of(nodes.begin(), nodes.end(),
                                      [](const FbxNode* node) { return node->GetMaterialCount() == 0; });
    if (haveNone) {
        for (FbxNode* node : nodes)
            node->AddMaterial(FbxSurfacePhong::Create(&scene, FbxString(node->GetName()) + "Mat"));
    }
    FbxLayer& layer = *geometry.GetLayer(0);
    // If only a higher layer has a material element, that counts as having indices: nodes with
    // materials are then left alone here, and HasGoodMappingModes turns the geometry down.
    const bool hasIndices = layer.GetMaterials() ? layer.GetMaterials()->GetIndexArray().StoredCount() > 0
                                                 : geometry.GetLayerCount(Element::eMaterial) > 0;
    // Old indices mean nothing for new materials: each node has just one now, so an index of 3
    // would point past it. They all give way to a single 0.
    if (!haveNone && hasIndices) return;
    if (!layer.GetMaterials()) layer.SetMaterials(FbxLayerElementMaterial::Create(&geometry, ""));
    FbxLayerElementMaterial& materials = *layer.GetMaterials();
    materials.SetMappingMode(Element::eAllSame);
    materials.SetReferenceMode(Element::eIndexToDirect);
    materials.GetIndexArray().Clear();
    materials.GetIndexArray().Add(0);
}

// Names the UV sets that have no name; true when there are several sets.
bool NameUVSets(FbxGeometry& geometry) {
    // Counts only the sets without a name: the first of them becomes UVSet0, the next UVSet1,
    // whatever layers they are on.
    int number = 0;
    std::set<std::string> names;
    for (int i = 0, count = geometry.GetLayerCount(); i < count; ++i) {
        FbxLayer& layer = *geometry.GetLayer(i);
        for (const Element::EType channel : layer.GetUVSetChannels()) {
            FbxLayerElementUV& uvs = *layer.GetUVs(channel);
            if (!*uvs.GetName()) uvs.SetName(("UVSet" + std::to_string(number++)).c_str());
            // The same name on two layers counts as one set.
            names.insert(uvs.GetName());
        }
    }
    return names.size() > 1;
}

// Textures find UV sets by name from now on: each set gets a layer's first place.
void MoveUVSets(FbxGeometry& geometry) {
    // The count is taken before layers are added. New layers needn't be visited, as they get a set
    // in the first place only.
    for (int i = 0, count = geometry.GetLayerCount(); i < count; ++i) {
        for (int type = kFirstChannel + 1; Element::IsTextureChannel(type); ++type) {
            const auto channel = static_cast<Element::EType>(type);
            FbxLayerElementUV* uvs = geometry.GetLayer(i)->GetUVs(channel);
            if (!uvs) continue;
            // If a layer has sets for diffuse and for one other channel, the first stays and the
            // other moves to a new layer. If it has only the other, that one moves to the first
            // place of the same layer.
            const int target = geometry.GetLayer(i)->GetUVs() ? geometry.CreateLayer() : i;
            geometry.GetLayer(target)->SetUVs(uvs);
            geometry.GetLayer(i)->SetUVs(nullptr, channel);
        }
    }
}

void RemoveLayerTextures(FbxGeometry& geometry) {
    // The elements are gathered and destroyed together at the end, when no texture channel of a
    // layer refers to them any more.
    std::vector<Element*> removed;
    for (int i = 0, count = geometry.GetLayerCount(); i < count; ++i) {
        FbxLayer& layer = *geometry.GetLayer(i);
        for (int type = kFirstChannel; Element::IsTextureChannel(type); ++type) {
            const auto channel = static_cast<Element::EType>(type);
            FbxLayerElementTexture* textures = layer.GetTextures(channel);
            layer.SetTextures(channel, nullptr);
            if (textures) removed.push_back(textures);
        }
    }
    geometry.DestroyElements(removed);
}

// An independent copy with all that hangs on the original: animation, textures, videos, implementations.
template <class T>
T* CloneWithConnections(FbxScene& scene, T& original) {
    T* clone = static_cast<T*>(original.Clone(FbxObject::eDeepClone, &scene));
    if (!clone) return nullptr;
    // Goes through the root property and then all below it. The counterpart in the clone is found
    // by its full hierarchical name, since children of different compounds can have the same short
    // name.
    for (FbxProperty from = original.RootProperty; from.IsValid();
         from = original.RootProperty.GetNextDescendent(from)) {
        FbxProperty to = from.IsRoot() ? clone->RootProperty
                                       : clone->RootProperty.FindHierarchical(from.GetHierarchicalName());
        if (!to.IsValid()) continue;
        bool isAnimated = false;
        for (int i = 0, count = from.GetSrcCount(); i < count; ++i) {
            const FbxProperty source = from.GetSrc(i);
            const FbxObject* object = source.GetFbxObject();
            // Links among the original's own properties are left out, as they would make the clone
            // depend on the original.
            if (!object || object == &original) continue;
            if (object->Is<FbxAnimCurveNode>())
                isAnimated = true;
            else
                to.ConnectSrc(source);
        }
        // The original's curve nodes aren't connected to the clone, or both would hang on the same
        // nodes. One call does for the property, however many of them it has.
        if (isAnimated) FbxAnimUtilities::ShareAnimCurves(to, from, &scene);
    }
    for (int i = 0, count = original.GetImplementationCount(); i < count; ++i)
        clone->AddImplementation(original.GetImplementation(i));
    if (original.HasDefaultImplementation())
        clone->SetDefaultImplementation(original.GetDefaultImplementation());
    return clone;
}

void ConnectTextures(FbxSurfaceMaterial& material, FbxTexture& texture, int channel) {
    // A material that has no property for the channel goes without the texture. The clone already
    // has what was connected to the original, so a texture can be there before.
    FbxProperty property = material.RootProperty.Find(Element::sTextureChannelNames[channel]);
    if (property.IsValid() && !property.IsConnectedSrcObject(&texture)) property.ConnectSrcObject(&texture);
}

std::size_t CountMaterialLists(const std::vector<FbxNode*>& nodes) {
    // Lists are equal when they have the same materials in the same order: nodes with {A, B}, {A,
    // B} and {B, A} count as two lists.
    std::set<std::vector<FbxSurfaceMaterial*>> lists;
    for (const FbxNode* node : nodes)
        lists.insert(node->GetSrcObjects<FbxSurfaceMaterial>());
    return lists.size();
}

// About what one more combination takes: a place in the list of each node, and a material with its textures
// for each different list, since nodes of equal materials share the new ones.
std::int64_t GetNewMemory(std::size_t nodeCount, std::size_t listCount, std::size_t textureCount) {
    // For 10 nodes that share one list and 2 textures: 100 * 10 + 1 * (1000 + 700 * 2) = 3400.
    return static_cast<std::int64_t>(100 * nodeCount + listCount * (1000 + 700 * textureCount));
}

}  // namespace

// ---- The textures of a geometry

class FbxMaterialConverter::LayerTextures {
public:
    explicit LayerTextures(FbxGeometry& geometry) {
        // Channels outside, layers inside: the sources of one channel lie side by side, from the
        // lowest layer up. VisitChannels relies on this order.
        for (int type = kFirstChannel; Element::IsTextureChannel(type); ++type) {
            for (int i = 0, count = geometry.GetLayerCount(); i < count; ++i) {
                const auto channel = static_cast<Element::EType>(type);
                const FbxLayer& layer = *geometry.GetLayer(i);
                const auto* element = layer.GetTextures(channel);
                // Files name elements that hold nothing.
                if (!element || element->GetDirectArray().StoredCount() == 0) continue;
                const std::span<FbxTexture* const> textures = element->GetDirectArray().Values();
                // The textures are copied because ExchangeTextures replaces them. The indices are
                // only a view into the element, so the element must stay and its index array must
                // not change while this object is in use.
                mSources.push_back({type - kFirstChannel,
                                    element,
                                    layer.GetUVs(channel) ? layer.GetUVs(channel) : layer.GetUVs(),
                                    element->GetIndexArray().Values(),
                                    {textures.begin(), textures.end()}});
            }
        }
        LeaveOutOtherMappings(geometry);
    }

    bool IsEmpty() const { return mSources.empty(); }
    // Odd mappings fail here only when no source has a known one; in a mixture the constructor has
    // left the odd ones out already.
    bool HasGoodMappingModes(const FbxGeometry& geometry) const {
        return std::all_of(mSources.begin(), mSources.end(), [&](const Source& source) {
            return HasKnownMapping(geometry, *source.mElement) &&
                   source.mElement->GetReferenceMode() != Element::eIndex;
        });
    }
    bool HasPerFaceMapping() const {
        return std::any_of(mSources.begin(), mSources.end(),
                           [](const Source& source) { return IsMappedByPolygon(*source.mElement); });
    }

    // Textures that were left out stay with the node.
    void ConnectLeftOut(FbxNode& node) const {
        for (FbxTexture* texture : mLeftOut)
            if (!node.IsConnectedSrcObject(texture)) node.ConnectSrcObject(texture);
    }

    // Puts exchange(texture, uvs) in the place of each texture that has UVs.
    template <class Exchange>
    void ExchangeTextures(Exchange exchange) {
        // A source without UVs keeps its textures. Whether a texture is alive has to be asked
        // before it is used, since the element may hold a pointer to one that is gone.
        for (Source& source : mSources) {
            if (!source.mUVs) continue;
            for (FbxTexture*& texture : source.mTextures)
                if (FbxTexture::IsAlive(texture)) texture = exchange(*texture, *source.mUVs);
        }
    }

    // One entry for each element, null where the polygon has no texture.
    void GetTextures(int polygon, std::vector<FbxTexture*>& textures) const {
        // The result runs parallel to mSources, which VisitChannels needs. That is why a missing
        // texture is stored as null and not skipped.
        textures.clear();
        for (const Source& source : mSources) {
            const bool isDirect = source.mElement->GetReferenceMode() == Element::eDirect;
            const int direct = IsMappedByPolygon(*source.mElement) ? polygon : 0;
            // Polygon 5 takes texture 5 with eDirect, and otherwise the texture at the place that
            // index 5 names. An index of -1 becomes the largest size_t and so fails the size test
            // below.
            const auto index = static_cast<std::size_t>(
                isDirect ? direct : IndexFor(*source.mElement, source.mIndices, polygon));
            FbxTexture* texture = index < source.mTextures.size() ? source.mTextures[index] : nullptr;
            textures.push_back(FbxTexture::IsAlive(texture) ? texture : nullptr);
        }
    }

    // What lies on one channel after the other, from the lowest layer up; visit(channel, inputs).
    template <class Visit>
    void VisitChannels(const std::vector<FbxTexture*>& textures, Visit visit) const {
        std::vector<Input> inputs;
        // Sources on channels 0, 0 and 3 give one visit with up to two inputs for channel 0 and
        // one for channel 3. A channel whose textures are all null gets no visit. The inputs are
        // cleared after each visit, so the visitor must copy what it wants to keep.
        for (std::size_t i = 0; i < mSources.size(); ++i) {
            const FbxLayerElementTexture& element = *mSources[i].mElement;
            const int mode = element.GetBlendMode();
            const bool isKnown = mode >= 0 && mode < FbxLayeredTexture::eBlendModeCount;
            if (textures[i])
                inputs.push_back(
                    {textures[i], isKnown ? mode : int(FbxLayeredTexture::eNormal), element.GetAlpha()});
            const bool isLast = i + 1 == mSources.size() || mSources[i + 1].mChannel != mSources[i].mChannel;
            if (!isLast) continue;
            if (!inputs.empty()) visit(mSources[i].mChannel, inputs);
            inputs.clear();
        }
    }

private:
    struct Source {
        // Counted from kFirstChannel, as ConnectTextures expects it.
        int mChannel;
        const FbxLayerElementTexture* mElement;
        // Null when the layer has no UVs for the channel and none in its first place.
        const FbxLayerElementUV* mUVs;
        std::span<const int> mIndices;
        std::vector<FbxTexture*> mTextures;
    };

    // One odd element mustn't cost the others their textures. A geometry with nothing else keeps its layers.
    void LeaveOutOtherMappings(const FbxGeometry& geometry) {
        // Stable, because the sources that stay must keep their order by channel and layer.
        const auto others = std::stable_partition(
            mSources.begin(), mSources.end(),
            [&](const Source& source) { return HasKnownMapping(geometry, *source.mElement); });
        if (others == mSources.begin() || others == mSources.end()) return;
        // A texture that a remaining source also uses reaches the materials anyway, so it isn't
        // left out.
        std::set<const FbxTexture*> converted;
        std::for_each(mSources.begin(), others, [&](const Source& source) {
            converted.insert(source.mTextures.begin(), source.mTextures.end());
        });
        std::for_each(others, mSources.end(), [&](const Source& source) {
            for (FbxTexture* texture : source.mTextures)
                if (FbxTexture::IsAlive(texture) && !converted.contains(texture)) mLeftOut.push_back(texture);
        });
        mSources.erase(others, mSources.end());
    }

    std::vector<Source> mSources;
    std::vector<FbxTexture*> mLeftOut;
};

// ---- The passes

bool FbxMaterialConverter::ConnectTexturesToMaterials(FbxScene& scene) {
    // The caches hold plain pointers, which may be stale since an earlier pass. The budgets start
    // full again and then cover all geometries of the scene together.
    mMaterials.clear();
    mLayeredTextures.clear();
    mUVSetTextures.clear();
    mReplaced.clear();
    mMemoryLeft = kMostNewMemory;
    mTexturesLeft = kMostMoreTextures;
    mCopiesLeft = kMostCopies;
    scene.ConnectMaterials();
    bool isDone = true;
    // The call stands before isDone, so one failure doesn't keep the other nodes from their turn.
    // A geometry with several nodes is converted for all of them at the first; for the others it
    // has no layer textures left.
    for (FbxNode* node : scene.GetSrcObjects<FbxNode>())
        if (node->GetGeometry()) isDone = ConnectTexturesToMaterials(node) && isDone;

    // This waits until all nodes are done, because a later node may still need a replaced material
    // as the original for its clones. The list can name a material twice or one that was put back;
    // the two tests take care of that.
    for (FbxSurfaceMaterial* material : mReplaced) {
        if (FbxSurfaceMaterial::IsAlive(material) && material->GetDstObjectCount<FbxNode>() == 0)
            material->Destroy();
    }
    return isDone;
}

bool FbxMaterialConverter::ConnectTexturesToMaterials(FbxNode* node) {
    FbxScene* scene = node && node->GetGeometry() ? node->GetScene() : nullptr;
    if (!scene) return false;
    for (FbxGeometry* geometry : node->GetSrcObjects<FbxGeometry>()) {
        if (geometry->GetAttributeType() == FbxNodeAttribute::eSubDiv || geometry->GetLayerCount() == 0)
            continue;
        // The first geometry that fails ends the work on this node; geometries converted before it
        // stay converted.
        if (!ConvertGeometry(*scene, *geometry)) return false;
    }
    return true;
}

bool FbxMaterialConverter::ConvertGeometry(FbxScene& scene, FbxGeometry& geometry) {
    // Read before anything is changed, so a geometry without layer textures doesn't get materials
    // from AddMissingMaterials.
    LayerTextures textures(geometry);
    if (textures.IsEmpty()) return true;
    const std::vector<FbxNode*> nodes = FbxGetNodesOf(geometry);
    AddMissingMaterials(scene, geometry, nodes);
    if (!HasGoodMappingModes(geometry) || !textures.HasGoodMappingModes(geometry)) return false;

    int slotCount = 0;
    for (const FbxNode* node : nodes)
        slotCount = std::max(slotCount, node->GetMaterialCount());
    const std::span<const int> indices = geometry.GetLayer(0)->GetMaterials()->GetIndexArray().Values();
    // With 2 slots the indices -1, 0 and 1 pass, where -1 stands for no material. GatherConfigs
    // uses the others as places in a vector without a further test.
    if (std::any_of(indices.begin(), indices.end(), [&](int i) { return i < -1 || i >= slotCount; }))
        return false;

    const bool hasSeveralUVSets = NameUVSets(geometry);
    // Has to come before GatherConfigs, which tells combinations apart by texture pointer: the
    // same picture on two UV sets must be two textures by then.
    textures.ExchangeTextures([&](FbxTexture& texture, const FbxLayerElementUV& uvs) {
        if (hasSeveralUVSets) return GetTextureWithUVSet(scene, texture, uvs.GetName());
        // A texture that a geometry with several sets has claimed keeps its set name, since that
        // geometry's polygons depend on it.
        if (!mUVSetTextures.contains(&texture)) texture.UVSet.Set(uvs.GetName());
        return &texture;
    });
    const std::vector<LayerConfig> configs = GatherConfigs(scene, geometry, textures, slotCount, nodes);
    bool isDone = true;
    for (FbxNode* node : nodes) {
        // ReplaceMaterials cuts the textures off the node, so those that were left out can be
        // connected only afterwards.
        isDone = ReplaceMaterials(scene, *node, configs) && isDone;
        textures.ConnectLeftOut(*node);
    }
    // It shows the new ones from here on.
    geometry.GetLayer(0)->GetMaterials()->GetDirectArray().Clear();
    // From here on the collected textures must not be asked any more, as they refer to the
    // elements that go now.
    RemoveLayerTextures(geometry);
    MoveUVSets(geometry);
    return isDone;
}

// The combinations that the geometry needs, in the order in which its nodes get them as materials; the
// polygons have the new indices afterwards. The first combination with a material keeps that one's place.
std::vector<FbxMaterialConverter::LayerConfig> FbxMaterialConverter::GatherConfigs(
    FbxScene& scene, FbxGeometry& geometry, const LayerTextures& textures, int slotCount,
    const std::vector<FbxNode*>& nodes) {
    FbxLayerElementMaterial& materials = *geometry.GetLayer(0)->GetMaterials();
    const bool isPerFace = IsMappedByPolygon(materials) || textures.HasPerFaceMapping();
    const std::span<const int> before = materials.GetIndexArray().Values();
    std::vector<int> slots(static_cast<std::size_t>(isPerFace ? GetPolygonCount(geometry) : 1), -1);

    // Spares the work for polygons with the same old material and the same textures on each
    // source.
    std::map<std::pair<int, std::vector<FbxTexture*>>, int> known;
    // Different layers can show the same, which then is one material.
    std::map<LayerConfig, int> shown;
    // The first places belong to the old materials, one each, and -1 marks those that no polygon
    // has used yet. Further combinations are appended behind them.
    std::vector<LayerConfig> configs(static_cast<std::size_t>(slotCount), LayerConfig{-1, {}});
    std::pair<int, std::vector<FbxTexture*>> key;
    int layeredCount = 0;
    const std::size_t listCount = CountMaterialLists(nodes);
    for (std::size_t polygon = 0; polygon < slots.size(); ++polygon) {
        key.first = IndexFor(materials, before, static_cast<int>(polygon));
        // The slot stays at -1, so a polygon without a material remains without one.
        if (key.first < 0) continue;
        textures.GetTextures(static_cast<int>(polygon), key.second);
        int& slot = slots[polygon];
        if (const auto entry = known.find(key); entry != known.end()) {
            slot = entry->second;
            continue;
        }
        // Holds for the case that the budget is spent: the polygon then shows the first
        // combination of its material.
        slot = key.first;
        LayerConfig& first = configs[static_cast<std::size_t>(key.first)];
        const bool isFirst = first.mMaterialIndex < 0;
        first.mMaterialIndex = key.first;
        // The first combination takes the place of the old material and is free; each further one
        // is charged for all nodes.
        const std::int64_t newMemory = isFirst ? 0 : GetNewMemory(nodes.size(), listCount, key.second.size());
        const int moreTextures = std::max(static_cast<int>(key.second.size()) - kUsualTextures, 0);
        // Nothing is remembered for the combination then. If the first one of a material fails
        // here, its config has no textures, and GetMaterial returns the original.
        if (mMemoryLeft < newMemory || mTexturesLeft < moreTextures) continue;
        mMemoryLeft -= newMemory;
        mTexturesLeft -= moreTextures;

        LayerConfig config{key.first, {}};
        textures.VisitChannels(key.second, [&](int channel, const std::vector<Input>& inputs) {
            FbxTexture* texture =
                inputs.size() == 1 ? inputs[0].mTexture : GetLayeredTexture(scene, inputs, layeredCount);
            config.mTextures.push_back({channel, texture});
        });
        // The config has the resulting textures by channel, so two different keys can end in the
        // same one and share a slot.
        const auto [entry, isNew] = shown.emplace(config, isFirst ? slot : static_cast<int>(configs.size()));
        slot = entry->second;
        if (isFirst) {
            first = std::move(config);
        } else if (isNew) {
            // This can move the vector's contents, after which the reference first must not be
            // used.
            configs.push_back(std::move(config));
        }
        known.emplace(key, slot);
    }

    // Materials that no polygon has don't keep their place.
    std::vector<int> places;
    // With three old materials of which the last is unused, and one combination more, the old
    // slots 0, 1, 2, 3 become 0, 1, -1, 2.
    int used = 0;
    for (const LayerConfig& config : configs)
        places.push_back(config.mMaterialIndex < 0 ? -1 : used++);
    std::erase_if(configs, [](const LayerConfig& config) { return config.mMaterialIndex < 0; });
    for (int& slot : slots)
        if (slot >= 0) slot = places[static_cast<std::size_t>(slot)];
    // Must wait until the loop is through. IndexFor asks for the mapping mode, and with a single
    // stored index polygon 1 would find nothing once the mode says by polygon.
    if (isPerFace) materials.SetMappingMode(Element::eByPolygon);
    materials.GetIndexArray().SetValues(slots);
    return configs;
}

// A node that lacks some of the materials gets no textures, but keeps those that it has in their new places.
bool FbxMaterialConverter::ReplaceMaterials(FbxScene& scene, FbxNode& node,
                                            const std::vector<LayerConfig>& configs) {
    const std::vector<FbxSurfaceMaterial*> before = node.GetSrcObjects<FbxSurfaceMaterial>();
    const auto isMissing = [&](const LayerConfig& config) {
        return static_cast<std::size_t>(config.mMaterialIndex) >= before.size();
    };
    // Stops at the first gap, because a skipped material would shift those behind it away from the
    // indices of the polygons. With one material and configs for materials 0, 1 and 0, only the
    // first is put back.
    const auto end = std::find_if(configs.begin(), configs.end(), isMissing);
    const bool hasAll = end == configs.end();
    node.RemoveAllMaterials();
    for (auto config = configs.begin(); config != end; ++config) {
        FbxSurfaceMaterial* material = before[static_cast<std::size_t>(config->mMaterialIndex)];
        node.AddMaterial(hasAll ? GetMaterial(scene, *material, *config) : material);
    }
    // Takes in all former materials, even those just put back; the end of the scene pass sorts out
    // which have no node left.
    mReplaced.insert(mReplaced.end(), before.begin(), before.end());
    // The materials show the textures now. A node that lacks a material keeps its own.
    if (hasAll) node.RootProperty.DisconnectAllSrcObject(FbxCriteria::ObjectType(FbxTexture::ClassId));
    return hasAll;
}

FbxSurfaceMaterial* FbxMaterialConverter::GetMaterial(FbxScene& scene, FbxSurfaceMaterial& original,
                                                      const LayerConfig& config) {
    if (config.mTextures.empty()) return &original;
    // A reference into the map, so the clone made below is stored for the next node with the same
    // original and combination.
    FbxSurfaceMaterial*& material = mMaterials[{&original, config}];
    if (material) return material;
    material = CloneWithConnections(scene, original);
    for (const ChannelTexture& texture : config.mTextures)
        ConnectTextures(*material, *texture.mTexture, texture.mChannel);
    return material;
}

// The first set keeps the texture.
FbxTexture* FbxMaterialConverter::GetTextureWithUVSet(FbxScene& scene, FbxTexture& texture,
                                                      const std::string& uvSet) {
    std::map<std::string, FbxTexture*>& textures = mUVSetTextures[&texture];
    const bool isFirst = textures.empty();
    // Enters the original for now, which is right for the first set. Used with "map1" and then
    // "map2", a texture keeps "map1" and its clone gets "map2"; later calls for either find their
    // entry.
    const auto [entry, isNew] = textures.emplace(uvSet, &texture);
    if (!isNew) return entry->second;
    if (!isFirst) {
        // Without copies left the entry keeps the original, whose set name stays that of the first
        // set.
        if (mCopiesLeft == 0) return &texture;
        --mCopiesLeft;
        entry->second = CloneWithConnections(scene, texture);
    }
    entry->second->UVSet.Set(uvSet.c_str());
    return entry->second;
}

FbxTexture* FbxMaterialConverter::GetLayeredTexture(FbxScene& scene, const std::vector<Input>& inputs,
                                                    int& number) {
    // Counts requests and not new textures: one that the cache answers uses up a number too.
    const std::string name = "NewLayeredTexture" + std::to_string(number++);
    FbxLayeredTexture*& layered = mLayeredTextures[inputs];
    if (layered) return layered;
    layered = FbxLayeredTexture::Create(&scene, name.c_str());
    const auto add = [&](FbxTexture* texture, int blendMode, double alpha) {
        // The connection comes first, since ConnectNotify then adds the entry whose settings are
        // filled in below.
        layered->ConnectSrcObject(texture);
        const int last = layered->GetInputDataCount() - 1;
        layered->SetTextureBlendMode(last, static_cast<FbxLayeredTexture::EBlendMode>(blendMode));
        // An alpha outside 0 to 1 is refused, so an entry just added with 1.0 keeps that when the
        // element says 1.5.
        layered->SetTextureAlpha(last, alpha);
    };
    for (const Input& input : inputs) {
        // One that was layered already is the base of the new one.
        const bool isBase = &input == &inputs.front() && input.mTexture->Is<FbxLayeredTexture>();
        if (!isBase) {
            add(input.mTexture, input.mBlendMode, input.mAlpha);
            continue;
        }
        // Its inputs are taken over one by one with their own settings; the blend mode and alpha
        // of its layer go unused. A layered texture further up is connected as a single input
        // instead.
        const auto& base = static_cast<const FbxLayeredTexture&>(*input.mTexture);
        int index = 0;
        for (FbxTexture* texture : base.GetSrcObjects<FbxTexture>()) {
            // These stay in force when the base has no settings for an input, as the getters then
            // leave them untouched.
            FbxLayeredTexture::EBlendMode mode = FbxLayeredTexture::eNormal;
            double alpha = 1.0;
            base.GetTextureBlendMode(index, mode);
            base.GetTextureAlpha(index++, alpha);
            add(texture, mode, alpha);
        }
    }
    return layered;
}

}  // namespace fbxsdk
