// Materials and textures in the form of FBX 5. In the flat layout each geometry has records of its own, so
// equal ones become one after the read. The writer's side is fbxwriterfbx5_materials.cpp.
#include <algorithm>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx5/fbx5shading.h"
#include "fbxsdk/fileio/fbx/fbx5/fbxreaderfbx5_impl.h"
#include "fbxsdk/geometry/fbxgeometry.h"
#include "fbxsdk/geometry/fbxlayer.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/shading/fbxfiletexture.h"
#include "fbxsdk/shading/fbxsurfacephong.h"

namespace fbxsdk {

namespace {

// -- Duplicates --

// Values as a key: equal objects have equal ones.
class Key {
public:
    // The key just sorts objects into groups, and FindDuplicates still compares those of a group
    // with ==. Two different objects with one key therefore do no harm, but a value that ==
    // ignores must not go in, or equal objects would land in different groups.
    explicit Key(const char* text) : mBytes(text) {}
    void Add(double number) {
        // Both zeros are one value.
        number += 0.0;
        // The raw bytes go in, so nothing is rounded. Their length is passed along because a
        // double may contain zero bytes, which would end a plain C string.
        mBytes.append(reinterpret_cast<const char*>(&number), sizeof number);
    }
    // A single number is filled up with two zeros, so a property takes three doubles whatever its
    // type.
    void Add(const FbxProperty& property) {
        const bool isVector = property.GetHandle().GetType() == eFbxDouble3;
        const FbxDouble3 values =
            isVector ? property.Get<FbxDouble3>() : FbxDouble3(property.Get<double>(), 0.0, 0.0);
        for (int i = 0; i < 3; ++i)
            Add(values[i]);
    }
    const std::string& GetBytes() const { return mBytes; }

private:
    std::string mBytes;
};

// Shading model first, then the value and factor of the channels in the fixed order of the table.
// Properties that the material lacks add nothing.
Key GetKey(const FbxSurfaceMaterial& material) {
    Key key(material.ShadingModel.Get());
    for (const Fbx7OlderChannel& channel : kFbx7OlderChannels) {
        for (const char* name : {channel.mName, channel.mFactor}) {
            // A channel may have no factor; its name is null then, and the empty property is
            // skipped below.
            const FbxProperty property = name ? material.RootProperty.Find(name) : FbxProperty();
            if (property.IsValid()) key.Add(property);
        }
    }
    return key;
}

// The media name and the placement are what usually tells textures apart. Whatever else differs is
// left to the comparison in FindDuplicates.
Key GetKey(const FbxFileTexture& texture) {
    Key key(texture.GetMediaName());
    for (const FbxProperty* property : {static_cast<const FbxProperty*>(&texture.Translation),
                                        static_cast<const FbxProperty*>(&texture.Rotation),
                                        static_cast<const FbxProperty*>(&texture.Scaling)})
        key.Add(*property);
    for (const FbxVector2& pair : {texture.GetUVTranslation(), texture.GetUVScaling()}) {
        key.Add(pair[0]);
        key.Add(pair[1]);
    }
    return key;
}

// The later ones of equal objects, each with the first.
using Duplicates = std::unordered_map<const FbxObject*, FbxObject*>;

// Takes find the animated ones by their names: those must have the same.
template <class T>
Duplicates FindDuplicates(const std::vector<T*>& objects,
                          const std::unordered_set<const FbxObject*>& animated) {
    // A twin that stays does no harm: a file with many that differ a little mustn't take forever.
    constexpr std::size_t kMostCompared = 64;
    // The objects that stay, by key. The others of a group are compared with these alone.
    std::unordered_map<std::string, std::vector<T*>> kept;
    Duplicates duplicates;
    for (T* object : objects) {
        std::string key = GetKey(*object).GetBytes();
        // An animated object shares a group just with animated ones of its own name, so it is
        // never merged with one that has no keys.
        if (animated.contains(object)) key.append("animated ").append(object->GetName());
        std::vector<T*>& similar = kept[key];
        // The key covers a part of the values, so equality is settled here.
        const auto first = std::find_if(similar.begin(), similar.end(),
                                        [object](const T* other) { return *object == *other; });
        if (first != similar.end()) {
            // The target is always an object that stays, never a duplicate itself. Hence there are
            // no chains to follow, and destroying all the duplicates later leaves every target
            // alive.
            duplicates.emplace(object, *first);
        } else if (similar.size() < kMostCompared) {
            // In a full group an object is still compared with the 64 kept ones and can merge with
            // them. If it equals none, it stays in the scene but later ones aren't compared with
            // it. That limits the work to 64 comparisons per object.
            similar.push_back(object);
        }
    }
    return duplicates;
}

// Puts the first of equal objects in the place of the later ones, each once, and moves the indices along.
template <class T>
class Merge {
public:
    // For {A, B, C} with C a duplicate of A, the objects become {A, B} and the places {0, 1, 0}:
    // an index 2 turns into 0, while 0 and 1 stay.
    Merge(const std::vector<T*>& objects, const Duplicates& duplicates) {
        std::unordered_map<const T*, int> known;
        for (T* object : objects) {
            const auto duplicate = duplicates.find(object);
            if (duplicate != duplicates.end()) {
                // The cast holds because both objects of a pair come from one list in
                // FindDuplicates, whose type is T or derived from it.
                object = static_cast<T*>(duplicate->second);
                mIsNeeded = true;
            }
            // The size is taken before the object is added, so a new object gets the place at
            // which it is about to be stored.
            const auto [entry, isNew] = known.emplace(object, static_cast<int>(mObjects.size()));
            if (isNew) mObjects.push_back(object);
            mPlaces.push_back(entry->second);
        }
    }

    // True when at least one object was replaced. Otherwise callers leave their lists and indices
    // alone.
    bool IsNeeded() const { return mIsNeeded; }
    const std::vector<T*>& GetObjects() const { return mObjects; }
    void MoveIndices(FbxLayerElementArrayTemplate<int>& indices) const {
        const std::span<const int> stored = indices.Values();
        std::vector<int> moved(stored.begin(), stored.end());
        for (int& index : moved) {
            // A negative index turns into a huge number and fails this test, so -1 for "none"
            // survives, as does an index beyond the list.
            if (static_cast<std::size_t>(index) < mPlaces.size())
                index = mPlaces[static_cast<std::size_t>(index)];
        }
        indices.SetValues(moved);
    }

private:
    std::vector<T*> mObjects;
    // Where each of the former objects is now.
    std::vector<int> mPlaces;
    bool mIsNeeded = false;
};

// The layers of the node's geometry name its materials by their places.
void MergeMaterials(FbxNode& node, const Duplicates& duplicates) {
    // The merge keeps its own copy of the new list and of the places, so the node's materials can
    // be removed further down.
    const Merge<FbxSurfaceMaterial> merge(node.GetSrcObjects<FbxSurfaceMaterial>(), duplicates);
    if (!merge.IsNeeded()) return;
    FbxGeometry* geometry = node.GetGeometry();
    // A node without geometry still gets its list of materials cleaned up; it just has no indices
    // to move.
    for (int i = 0, count = geometry ? geometry->GetLayerCount() : 0; i < count; ++i) {
        FbxLayerElementMaterial* materials = geometry->GetLayer(i)->GetMaterials();
        if (!materials) continue;
        merge.MoveIndices(materials->GetIndexArray());
        // From here on it shows the node's.
        materials->GetDirectArray().Clear();
    }
    // The list is built anew because the moved indices count on the exact order of `GetObjects`.
    // Adding must follow that order.
    node.RemoveAllMaterials();
    for (FbxSurfaceMaterial* material : merge.GetObjects())
        node.AddMaterial(material);
}

void MergeTextures(FbxGeometry& geometry, const Duplicates& duplicates) {
    constexpr auto kDiffuse = FbxLayerElement::eTextureDiffuse;
    // Both calls count just the layers that have diffuse textures, so `i` isn't the plain layer
    // number and the element is there.
    for (int i = 0, count = geometry.GetLayerCount(kDiffuse); i < count; ++i) {
        FbxLayerElementTexture& textures = *geometry.GetLayer(i, kDiffuse)->GetTextures(kDiffuse);
        const std::span<FbxTexture* const> stored = textures.GetDirectArray().Values();
        // The span is copied into a vector, and the merge holds lists of its own, so the array can
        // be overwritten below.
        const Merge<FbxTexture> merge({stored.begin(), stored.end()}, duplicates);
        if (!merge.IsNeeded()) continue;
        // Indices and textures have to change together: after one without the other, polygons
        // would show the wrong texture.
        merge.MoveIndices(textures.GetIndexArray());
        textures.GetDirectArray().SetValues(merge.GetObjects());
    }
}

// Whatever uses the one uses the other from now on. The scene has both.
void MoveUses(const FbxObject& from, FbxObject& to) {
    // The uses are gathered before anything is connected, so the walk over the connections isn't
    // disturbed by new ones.
    std::vector<FbxProperty> uses;
    for (int i = 0, count = from.RootProperty.GetDstPropertyCount(); i < count; ++i)
        uses.push_back(from.RootProperty.GetDstProperty(i));
    for (FbxProperty& use : uses) {
        // The scene is a document and holds both objects already, so it is passed over. A property
        // that has `to` as well doesn't get it twice. The connections of `from` stay until it is
        // destroyed.
        if (!use.GetFbxObject()->Is<FbxDocument>() && !use.IsConnectedSrcObject(&to))
            use.ConnectSrcObject(&to);
    }
}

// -- Records --

// Any other number is the first of the enumeration.
template <class Enum>
Enum ReadEnum(FbxIO& container, const char* name, Enum last) {
    const int value = container.FieldReadI(name);
    // Zero needs no case of its own, since `Enum()` is zero. The upper limit keeps numbers from
    // the file that the enumeration doesn't have out of the cast.
    return value > 0 && value <= last ? static_cast<Enum>(value) : Enum();
}

template <class Enum, std::size_t N>
Enum ReadToken(FbxIO& container, const char* name, const Fbx7Token (&table)[N]) {
    return static_cast<Enum>(FindFbx7Value(table, container.FieldReadS(name), 0));
}

// Calls set(numbers) when there is such a record.
template <class Set>
void ReadNumbers(FbxIO& container, const char* name, int count, Set set) {
    // `count` may be 3 at most, the size of the buffer. Places beyond it stay zero, and
    // ReadSurfaceMaterial relies on that when it makes three values of a single number. Without
    // the record `set` isn't called, and the object keeps the value it has.
    InRecord(container, name, [&] {
        double numbers[3] = {};
        container.FieldReadDn(numbers, static_cast<unsigned int>(count));
        set(numbers);
    });
}

// Whether the record lists channels with keys.
bool IsAnimated(FbxIO& container) {
    bool isAnimated = false;
    // Either record is enough, and the second can't undo what the first has found. A record
    // without fields counts as no keys.
    for (const char* record : {"AnimatedProperty", "Animated"})
        InRecord(container, record, [&] { isAnimated = isAnimated || container.FieldReadGetCount() > 0; });
    return isAnimated;
}

// The block of a "Texture" in the flat layout.
void ReadTextureSettings(FbxIO& container, FbxFileTexture& texture) {
    // This name starts the key by which equal textures are found, so it is stored without its
    // prefix.
    texture.SetMediaName(FbxObject::StripPrefix(container.FieldReadS("Media")));
    ReadNumbers(container, "Translation", 2, [&](const double* n) { texture.SetTranslation(n[0], n[1]); });
    ReadNumbers(container, "Rotation", 3, [&](const double* n) { texture.SetRotation(n[0], n[1], n[2]); });
    ReadNumbers(container, "Scaling", 2, [&](const double* n) { texture.SetScale(n[0], n[1]); });
    // An alpha outside the range is pulled to its nearer end, so 1.5 becomes 1.
    ReadNumbers(container, "TextureAlpha", 1,
                [&](const double* n) { texture.SetDefaultAlpha(std::clamp(n[0], 0.0, 1.0)); });
    texture.SetMappingType(
        ReadToken<FbxTexture::EMappingType>(container, "Texture_Mapping_Type", kFbx5MappingTypes));
    texture.SetPlanarMappingNormal(ReadToken<FbxTexture::EPlanarMappingNormal>(
        container, "Texture_Planar_Mapping_Normal", kFbx5PlanarNormals));
    texture.SetSwapUV(container.FieldReadB("SwapUV"));
    texture.SetMaterialUse(ReadEnum(container, "MaterialMode", FbxFileTexture::eDefaultMaterial));
    texture.SetTextureUse(ReadToken<FbxTexture::ETextureUse>(container, "TextureUse", kFbx5TextureUses));
    // Both directions are set in one call, so this one is read first and held.
    const auto wrapU = ReadEnum(container, "WrapU", FbxTexture::eClamp);
    texture.SetWrapMode(wrapU, ReadEnum(container, "WrapV", FbxTexture::eClamp));
    texture.SetBlendMode(ReadEnum(container, "BlendMode", FbxTexture::eModulate2));
}

}  // namespace

bool FbxReaderFbx5_Impl::ReadSurfaceMaterial(FbxSurfacePhong& material) {
    // A call reads from the block that is open at that moment. In the flat layout it must
    // therefore run inside the material's own block. Lower case makes "Phong" and "phong" one
    // value, which matters for the key of duplicates.
    const auto readShadingModel = [&] {
        material.ShadingModel.Set(FbxString(mContainer->FieldReadS("ShadingModel", "phong")).Lower());
    };
    // With definitions the object's block is open already, and the values come as properties.
    if (!mContainer->IsBeforeVersion6()) {
        readShadingModel();
        material.MultiLayer.Set(mContainer->FieldReadI("MultiLayer") != 0);
        ReadPropertiesAndFlags(&material);
        return true;
    }
    // The name is a field of the record itself, so it is read before the block is opened.
    material.SetName(FbxObject::StripPrefix(mContainer->FieldReadS()));
    InBlock(*mContainer, [&] {
        // FindDuplicates needs this later on: takes refer to animated objects by name, so their
        // names must outlive the merging.
        if (IsAnimated(*mContainer)) mAnimatedShading.insert(&material);
        readShadingModel();
        for (const Fbx7OlderChannel& channel : kFbx7OlderChannels) {
            const int count = channel.mForm == Fbx7OlderChannel::eColor ? 3 : 1;
            ReadNumbers(*mContainer, Fbx5ChannelRecord(channel), count, [&](const double* numbers) {
                FbxDouble3 value(numbers[0], numbers[1], numbers[2]);
                // The first files had another scale.
                const bool isOldScale = mContainer->ProjectGetCurrentSectionVersion() < 3000;
                // Colours are left as they are; just single numbers change. In a section of
                // version 2000, say, 0.64 becomes 0.5 and 1.28 becomes 1.
                if (channel.mForm == Fbx7OlderChannel::eNumber && isOldScale) value[0] /= 1.28;
                SetOlderChannel(material, channel, value, true);
            });
        }
    });
    return true;
}

bool FbxReaderFbx5_Impl::ReadTexture(FbxFileTexture& texture) {
    // With definitions the base class does the reading; what follows is for the record of the flat
    // layout.
    if (!mContainer->IsBeforeVersion6()) return ReadFileTexture(&texture);
    texture.SetName(FbxObject::StripPrefix(mContainer->FieldReadS()));
    InBlock(*mContainer, [&] {
        // As for materials, this keeps the texture from merging with one of another name.
        if (IsAnimated(*mContainer)) mAnimatedShading.insert(&texture);
        ReadTextureSettings(*mContainer, texture);
        ReadTexturePlacement(texture);
    });
    return true;
}

void FbxReaderFbx5_Impl::RemoveDuplicateTextures(FbxScene& scene) {
    // With definitions, other records name each of them.
    if (!mContainer->IsBeforeVersion6()) return;
    // The list is a copy, so textures can be destroyed while the last loop walks it. Its order
    // decides which of several equal textures stays: the first.
    const std::vector<FbxFileTexture*> textures = scene.GetSrcObjects<FbxFileTexture>();
    const Duplicates duplicates = FindDuplicates(textures, mAnimatedShading);
    if (duplicates.empty()) return;
    // The elements hold pointers to textures, so they must have the remaining ones before any is
    // destroyed.
    for (FbxGeometry* geometry : scene.GetSrcObjects<FbxGeometry>())
        MergeTextures(*geometry, duplicates);
    // Entries of textures about to go are dropped, whatever their names, so that FindObject can't
    // return a destroyed object.
    std::erase_if(mObjects, [&](const auto& entry) { return duplicates.contains(entry.second); });
    for (FbxFileTexture* texture : textures) {
        const auto duplicate = duplicates.find(texture);
        if (duplicate == duplicates.end()) continue;
        // This has to come before Destroy, which ends the connections of the texture and with them
        // the knowledge of who used it.
        MoveUses(*texture, *duplicate->second);
        texture->Destroy();
    }
}

void FbxReaderFbx5_Impl::RemoveDuplicateMaterials(FbxScene& scene) {
    if (!mContainer->IsBeforeVersion6()) return;
    const std::vector<FbxSurfaceMaterial*> materials = scene.GetSrcObjects<FbxSurfaceMaterial>();
    const Duplicates duplicates = FindDuplicates(materials, mAnimatedShading);
    if (duplicates.empty()) return;
    // `mNodes` must still hold every node that has materials: one that is missing here would lose
    // its duplicates below without getting the first ones instead.
    for (FbxNode* node : mNodes)
        MergeMaterials(*node, duplicates);
    std::erase_if(mObjects, [&](const auto& entry) { return duplicates.contains(entry.second); });
    for (FbxSurfaceMaterial* material : materials) {
        // The nodes have let go of these in MergeMaterials, which puts back just the ones that
        // stay. No uses are moved here, unlike with textures.
        if (duplicates.contains(material)) material->Destroy();
    }
}

}  // namespace fbxsdk
