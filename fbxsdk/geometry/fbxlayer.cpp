/*
 * Maps element types to places in one flat table of pointers, and creates, clears, copies and
 * streams the elements behind them. Lookups by type go through SlotOf, whose layout has to agree
 * with the accessors in the header that index the table directly. The diffuse channel's UVs lie in
 * two slots, their own and that of eUV: SetUVs fills both, and Clear and Clone leave the second
 * out so that the element is not handled twice. Setters only replace a pointer, while Clear also
 * gives the elements up.
 */
#include "fbxsdk/geometry/fbxlayer.h"

#include <algorithm>

#include "fbxsdk/geometry/fbxcontentstream.h"

namespace fbxsdk {

using ElementType = FbxLayerElement::EType;

// ---- Slots

int FbxLayer::SlotOf(int type, bool isUV) {
    // Kinds come first, then the UVs of the channels, then their textures. A channel two places
    // after eTextureDiffuse gets kKinds + 2 with isUV and kKinds + kChannels + 2 without. For a
    // kind, isUV plays no part.
    if (FbxLayerElement::IsKind(type)) return type - FbxLayerElement::eNormal;
    if (!FbxLayerElement::IsTextureChannel(type)) return -1;
    return kKinds + (isUV ? 0 : kChannels) + type - FbxLayerElement::eTextureDiffuse;
}

FbxLayerElement* FbxLayer::GetLayerElementOfType(ElementType type, bool isUV) {
    const int slot = SlotOf(type, isUV);
    return slot < 0 ? nullptr : mSlots[slot];
}

const FbxLayerElement* FbxLayer::GetLayerElementOfType(ElementType type, bool isUV) const {
    return const_cast<FbxLayer*>(this)->GetLayerElementOfType(type, isUV);
}

void FbxLayer::SetLayerElementOfType(FbxLayerElement* element, ElementType type, bool isUV) {
    const int slot = SlotOf(type, isUV);
    if (slot >= 0) mSlots[slot] = element;
}

FbxLayerElementUV* FbxLayer::GetUVs(ElementType channel) {
    // The cast below rests on this check: the UV slot of a channel is the only one that may be
    // read as UVs here. Asking for eUV itself therefore gives null; its element is found under the
    // diffuse channel.
    if (!FbxLayerElement::IsTextureChannel(channel)) return nullptr;
    return static_cast<FbxLayerElementUV*>(GetLayerElementOfType(channel, true));
}

const FbxLayerElementUV* FbxLayer::GetUVs(ElementType channel) const {
    return const_cast<FbxLayer*>(this)->GetUVs(channel);
}

void FbxLayer::SetUVs(FbxLayerElementUV* uvs, ElementType channel) {
    if (!FbxLayerElement::IsTextureChannel(channel)) return;
    SetLayerElementOfType(uvs, channel, true);
    // Whoever looks up eUV by type has to find the same element as whoever asks for the diffuse
    // channel. A null goes to both slots, so neither keeps an old pointer.
    if (channel == FbxLayerElement::eTextureDiffuse) SetLayerElementOfType(uvs, FbxLayerElement::eUV);
}

FbxLayerElementTexture* FbxLayer::GetTextures(ElementType channel) {
    if (!FbxLayerElement::IsTextureChannel(channel)) return nullptr;
    return static_cast<FbxLayerElementTexture*>(GetLayerElementOfType(channel, false));
}

const FbxLayerElementTexture* FbxLayer::GetTextures(ElementType channel) const {
    return const_cast<FbxLayer*>(this)->GetTextures(channel);
}

void FbxLayer::SetTextures(ElementType channel, FbxLayerElementTexture* textures) {
    if (!FbxLayerElement::IsTextureChannel(channel)) return;
    SetLayerElementOfType(textures, channel, false);
    // A null only empties the slot; there is no use to count and no data type to set.
    if (!textures) return;
    ++textures->mUseCount;
    textures->mDataType = FbxLayerElement::sTextureDataTypes[channel - FbxLayerElement::eTextureDiffuse];
}

namespace {

// The choice falls at compile time, so that Create with these two arguments is not even
// instantiated for user data.
template <class Element>
FbxLayerElement* NewElement(FbxLayerContainer& owner) {
    // User data can't be made without its columns.
    if constexpr (std::is_same_v<Element, FbxLayerElementUserData>)
        return nullptr;
    else
        return Element::Create(&owner, "");
}

// The list of kinds expands to one case each, so a kind added there can be created here without
// further work. UVs are not in the list and end in the default; CreateLayerElementOfType deals
// with them before it calls this.
FbxLayerElement* NewElementOfKind(FbxLayerContainer& owner, ElementType kind) {
    switch (kind) {
#define FBX_NEW_ELEMENT(Kind, Slot, Class) \
    case FbxLayerElement::e##Kind:         \
        return NewElement<Class>(owner);
        FBX_LAYER_ELEMENT_KINDS(FBX_NEW_ELEMENT)
#undef FBX_NEW_ELEMENT
        default:
            return nullptr;
    }
}

}  // namespace

FbxLayerElement* FbxLayer::CreateLayerElementOfType(ElementType type, bool isUV) {
    const bool isChannel = FbxLayerElement::IsTextureChannel(type);
    // UVs take the way through SetUVs, which keeps the slot of eUV and that of the diffuse channel
    // the same. A request for eUV is thus one for the diffuse channel.
    if (type == FbxLayerElement::eUV || (isChannel && isUV)) {
        const ElementType channel = isChannel ? type : FbxLayerElement::eTextureDiffuse;
        SetUVs(FbxLayerElementUV::Create(&mOwner, ""), channel);
        return GetUVs(channel);
    }
    FbxLayerElement* element =
        isChannel ? FbxLayerElementTexture::Create(&mOwner, "") : NewElementOfKind(mOwner, type);
    // When nothing could be made, the slot keeps what it had, and that is returned, possibly null.
    if (element) SetLayerElementOfType(element, type);
    return GetLayerElementOfType(type);
}

int FbxLayer::GetUVSetCount() const {
    // Counts the channels' slots only. Including that of eUV would count the diffuse UVs twice.
    return static_cast<int>(
        std::count_if(mSlots + kKinds, mSlots + kKinds + kChannels, [](const auto* uvs) { return uvs; }));
}

FbxArray<ElementType> FbxLayer::GetUVSetChannels() const {
    FbxArray<ElementType> channels;
    for (int i = 0; i < kChannels; ++i) {
        if (mSlots[kKinds + i]) channels.Add(ElementType(FbxLayerElement::eTextureDiffuse + i));
    }
    return channels;
}

FbxArray<const FbxLayerElementUV*> FbxLayer::GetUVSets() const {
    FbxArray<const FbxLayerElementUV*> sets;
    for (const ElementType channel : GetUVSetChannels()) {
        sets.Add(GetUVs(channel));
    }
    return sets;
}

// ---- Ending and copying elements

void FbxLayer::Forget(FbxLayerElement* element) {
    for (int i = 0; i < static_cast<int>(std::size(mSlots)); ++i) {
        if (mSlots[i] != element) continue;
        mSlots[i] = nullptr;
        // Texture slots start at this index, and SetTextures is where a use gets counted. Kinds
        // and UVs lie below it and have no use to give up.
        if (i >= SlotOf(FbxLayerElement::eTextureDiffuse, false)) element->DropUse();
    }
}

void FbxLayer::Clear() {
    // The slot of eUV holds the diffuse channel's UVs once more.
    mSlots[SlotOf(FbxLayerElement::eUV, false)] = nullptr;
    for (FbxLayerElement*& slot : mSlots) {
        FbxLayerElement* element = slot;
        if (!element) continue;
        slot = nullptr;
        element->Clear();
        // Its owner knows the other slots that it may lie in.
        if (!element->GetOwner()) element->SetOwner(&mOwner);
        element->Destroy();
    }
}

void FbxLayer::Clone(const FbxLayer& source) {
    if (&source == this) return;
    Clear();
    for (std::size_t i = 0; i < std::size(mSlots); ++i) {
        // Copying the slot of eUV as well would make a second, separate copy of the diffuse UVs.
        // SetUVs below points it at the one copy instead, or at null.
        if (source.mSlots[i] && int(i) != SlotOf(FbxLayerElement::eUV, false))
            mSlots[i] = source.mSlots[i]->Clone(&mOwner);
    }
    SetUVs(GetUVs());
}

int FbxLayer::MemoryUsage() const {
    int size = int(sizeof(FbxLayer));
    for (const FbxLayerElement* element : mSlots) {
        if (element) size += element->MemorySize();
    }
    return size;
}

bool FbxLayer::HoldsPointers() const {
    return std::any_of(std::begin(mSlots), std::end(mSlots),
                       [](const FbxLayerElement* element) { return element && element->HoldsPointers(); });
}

// ---- Content streams: a record for every slot, type after type; of a channel's two, the textures come first

template <class Visit>
bool FbxLayer::VisitRecords(Visit visit) {
    // Writer and reader share this walk, which keeps their records in the same order. The first
    // visit that returns false ends it.
    for (int type = FbxLayerElement::eNormal; type <= FbxLayerElement::eTextureVectorDisplacement; ++type) {
        if (!visit(ElementType(type), false)) return false;
        if (FbxLayerElement::IsTextureChannel(type) && !visit(ElementType(type), true)) return false;
    }
    return true;
}

bool FbxLayer::ContentWriteTo(FbxStream& stream) const {
    return VisitRecords([&](ElementType type, bool isUV) {
        const FbxLayerElement* element = GetLayerElementOfType(type, isUV);
        return FbxWriteContent(stream, type) && FbxWriteContent(stream, element != nullptr) &&
               (!element || element->ContentWriteTo(stream));
    });
}

bool FbxLayer::ContentReadFrom(const FbxStream& stream) {
    return VisitRecords([&](ElementType type, bool isUV) {
        int storedType = 0;
        std::uint8_t isPresent = 0;
        if (!FbxReadContent(stream, storedType) || !FbxReadContent(stream, isPresent)) return false;
        // An absent element has no content after its two header fields, so the walk goes on and
        // the slot stays as it is. An element that is already there is read into rather than
        // replaced.
        if (storedType != type || isPresent != 1) return true;
        FbxLayerElement* element = GetLayerElementOfType(type, isUV);
        if (!element) element = CreateLayerElementOfType(type, isUV);
        return !element || element->ContentReadFrom(stream);
    });
}

}  // namespace fbxsdk
