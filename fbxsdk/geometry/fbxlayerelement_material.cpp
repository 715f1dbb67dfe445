// The material element's array, which shows the materials of a node.
#include <algorithm>
#include <unordered_map>
#include <utility>
#include <vector>

#include "fbxsdk/geometry/fbxlayer.h"
#include "fbxsdk/geometry/fbxlayerelement.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxweakptr.h"
#include "fbxsdk/shading/fbxsurfacematerial.h"

namespace fbxsdk {

namespace {

using Materials = std::vector<FbxSurfaceMaterial*>;

Materials MaterialsOf(const FbxNode* node) {
    return node ? node->GetSrcObjects<FbxSurfaceMaterial>() : Materials();
}

bool Begins(std::span<FbxSurfaceMaterial* const> list, std::span<FbxSurfaceMaterial* const> beginning) {
    return std::ranges::mismatch(beginning, list).in1 == beginning.end();
}

}  // namespace

void FbxLayerElementMaterial::PutFirst(FbxNode& node, std::span<FbxSurfaceMaterial* const> materials) {
    if (materials.empty()) return;
    const Materials now = MaterialsOf(&node);
    std::unordered_map<const FbxSurfaceMaterial*, int> places, taken;
    for (const FbxSurfaceMaterial* material : now)
        ++places[material];
    const bool hasRepeats = places.size() < now.size();
    Materials wanted;
    for (FbxSurfaceMaterial* material : materials) {
        if (!FbxSurfaceMaterial::IsAlive(material) || taken[material] >= std::max(places[material], 1))
            continue;
        ++taken[material];
        wanted.push_back(material);
    }
    for (FbxSurfaceMaterial* material : now) {
        if (taken[material]-- <= 0) wanted.push_back(material);
    }
    auto [keptNow, keptWanted] = std::mismatch(now.begin(), now.end(), wanted.begin(), wanted.end());
    // Of equal links the first one goes: a list with repeats can't keep its beginning.
    if (keptNow != now.end() && hasRepeats) {
        keptNow = now.begin();
        keptWanted = wanted.begin();
    }
    for (auto material = keptNow; material != now.end(); ++material) {
        node.DisconnectSrcObject(*material);
    }
    for (auto material = keptWanted; material != wanted.end(); ++material) {
        node.ConnectSrcObject(*material);
    }
}

// The array holds plain pointers, and materials come and go behind its back. So it remembers the node's list
// as it last saw it. One that is empty or begins like that list is a view, which follows the node. Any other
// is a caller's own: what ends there, or leaves the node, becomes an empty place, since the others keep their
// indices. Once the node's list begins with what was stored, the array is a view again. Pointers are compared
// here and never followed before they are known to be alive.
class LayerElementArrayProxyImp : public LayerElementArrayImp {
public:
    LayerElementArrayProxyImp() : LayerElementArrayImp(eFbxReference) {}

    void SetContainer(FbxLayerContainer* container, int instance) {
        mContainer = container;
        mInstance = instance;
    }

    void LockPostProcess() override {
        if (FbxObject::GetWipeMode()) return;
        FbxNode* node = FindNode();
        const Materials now = MaterialsOf(node);
        if (node != mNode.Get()) {
            // The node that had what was stored leaves it to the others.
            if (mStoredCount > 0 && now.empty() && IsView()) {
                Resize(int(GetStored().size()));
                mSeen.clear();
            }
            mNode = node;
        }
        const bool wasView = IsView();
        std::span stored = Entries().first(GetStored().size());
        const bool isChanged = EmptyEnded() || !std::ranges::equal(now, mSeen);
        // A view closes the gaps that ended ones leave.
        if (wasView) stored = {stored.begin(), std::ranges::remove(stored, nullptr).begin()};
        const bool hasStored = !mIsCopy && !stored.empty() && Begins(now, stored);
        if (wasView && isChanged) mIsStored = false;
        if (wasView ? isChanged : hasStored || (mIsCopy && !now.empty())) {
            mStoredCount = hasStored ? stored.size() : 0;
            Clear();
        } else if (isChanged) {
            EmptyLost(now);
            if (!HasMaterials()) Clear();
        }
        mSeen.assign(now.begin(), now.end());
        if (!HasMaterials()) {
            if (!hasStored) mIsStored = false;
            mIsCopy = false;
            if (!now.empty()) Resize(int(now.size()));
            std::copy(now.begin(), now.end(), Entries().begin());
        }
        Remember();
    }

    // Brings the node's materials into the array's order; those that it doesn't hold follow.
    void UnlockPostProcess() override {
        FbxNode* node = FbxObject::GetWipeMode() ? nullptr : FindNode();
        Remember();
        mIsCopy = false;
        if (!node) mIsStored = true;
        // The other nodes also get what is added to their list.
        if (!node || GetCount() == 0 || (mStoredCount > 0 && !IsView())) mStoredCount = Entries().size();
        if (!node) return;
        FbxLayerElementMaterial::PutFirst(*node, Entries());
        const Materials connected = MaterialsOf(node);
        mSeen.assign(connected.begin(), connected.end());
    }

    std::span<FbxSurfaceMaterial* const> GetIndexed() const {
        return IsView() ? std::span<FbxSurfaceMaterial* const>(mSeen) : Entries();
    }
    bool IsOwn() const { return mIsStored || !IsView(); }
    std::span<FbxSurfaceMaterial* const> GetStored() const {
        return IsView() ? Entries().first(std::min(mStoredCount, Entries().size())) : Entries();
    }
    // A view comes back by itself, but one that was stored is meant for the other nodes, too.
    bool IsNeeded() const {
        return !IsView() || (mStoredCount > 0 && mContainer && mContainer->GetDstObjectCount<FbxNode>() > 1);
    }
    bool IsCopy() const { return mIsCopy; }
    void SetIsCopy() { mIsCopy = true; }

private:
    using Living = FbxLivingObjects<FbxSurfaceMaterial>;

    FbxNode* FindNode() const { return mContainer ? mContainer->GetDstObject<FbxNode>(mInstance) : nullptr; }
    std::span<FbxSurfaceMaterial*> Entries() const {
        return {reinterpret_cast<FbxSurfaceMaterial**>(At(0)), std::size_t(GetCount())};
    }
    bool HasMaterials() const {
        const std::span entries = Entries();
        return std::any_of(entries.begin(), entries.end(), [](const auto* material) { return material; });
    }
    bool IsView() const { return Begins(mSeen, Entries()) || !HasMaterials(); }

    // Another material may lie where one has ended, so the entries are known by their ids, too.
    void Remember() {
        const std::size_t endedCount = Living::GetEndedCount();
        const bool isCurrent = std::exchange(mEndedCount, endedCount) == endedCount;
        const std::span entries = Entries();
        mKnown.resize(entries.size());
        for (std::size_t i = 0; i < entries.size(); ++i) {
            if (isCurrent && mKnown[i].first == entries[i]) continue;
            mKnown[i] = {entries[i], Living::Has(entries[i]) ? entries[i]->GetUniqueID() : 0};
        }
    }
    // Whether there were any.
    bool EmptyEnded() {
        if (mEndedCount == Living::GetEndedCount()) return false;
        bool isAnyEnded = false;
        const std::span entries = Entries();
        for (std::size_t i = 0; i < entries.size(); ++i) {
            if (!entries[i]) continue;
            const bool isKnown = i < mKnown.size() && mKnown[i].first == entries[i];
            if (Living::Has(entries[i]) && (!isKnown || mKnown[i].second == entries[i]->GetUniqueID()))
                continue;
            entries[i] = nullptr;
            isAnyEnded = true;
        }
        return isAnyEnded;
    }
    // Those that the node had and has no more. Needs no memory without a node: geometry also comes here as it
    // ends.
    void EmptyLost(Materials now) {
        std::sort(now.begin(), now.end());
        std::erase_if(mSeen, [&](auto* seen) { return std::binary_search(now.begin(), now.end(), seen); });
        std::sort(mSeen.begin(), mSeen.end());
        for (FbxSurfaceMaterial*& entry : Entries())
            if (std::binary_search(mSeen.begin(), mSeen.end(), entry)) entry = nullptr;
    }

    FbxLayerContainer* mContainer = nullptr;
    int mInstance = 0;
    // Whose list was seen.
    FbxWeakPtr<FbxNode> mNode;
    FbxHeapVector<FbxSurfaceMaterial*> mSeen;
    // The entries with their ids, and how many materials had ended by then.
    FbxHeapVector<std::pair<FbxSurfaceMaterial*, std::uint64_t>> mKnown;
    std::size_t mEndedCount = 0;
    // Stored while no node used the container: the next save gives it to all that do by then.
    bool mIsStored = false;
    // So many of the entries were. Nodes without materials get them even when the first has got more since.
    std::size_t mStoredCount = 0;
    // Shows what the original showed, until the node has materials.
    bool mIsCopy = false;
};

FbxLayerElementMaterial::LayerElementArrayProxy::LayerElementArrayProxy(EFbxType type)
    : FbxLayerElementArrayTemplate<FbxSurfaceMaterial*>(type) {
    SetImplementation(FbxNew<LayerElementArrayProxyImp>());
}

void FbxLayerElementMaterial::LayerElementArrayProxy::SetContainer(FbxLayerContainer* container,
                                                                   int instance) {
    static_cast<LayerElementArrayProxyImp*>(GetImplementation())->SetContainer(container, instance);
}

LayerElementArrayProxyImp& FbxLayerElementMaterial::LayerElementArrayProxy::GetCurrent() const {
    Stored();
    return *static_cast<LayerElementArrayProxyImp*>(GetImplementation());
}

void FbxLayerElementMaterial::AllocateArrays() {
    FbxLayerElementTemplate::AllocateArrays();
    mDirectArray.reset(FbxNew<LayerElementArrayProxy>(GetDataType()->GetType()));
}

void FbxLayerElementMaterial::SetOwner(FbxLayerContainer* owner, int instance) {
    FbxLayerElement::SetOwner(owner, instance);
    static_cast<LayerElementArrayProxy&>(GetDirectArray()).SetContainer(owner, instance);
}

LayerElementArrayProxyImp& FbxLayerElementMaterial::GetCurrent() const {
    return static_cast<const LayerElementArrayProxy&>(GetDirectArray()).GetCurrent();
}

bool FbxLayerElementMaterial::HoldsPointers() const {
    return GetCurrent().IsNeeded();
}

bool FbxLayerElementMaterial::HasOwnList() const {
    return GetCurrent().IsOwn();
}

std::span<FbxSurfaceMaterial* const> FbxLayerElementMaterial::GetStored() const {
    return GetCurrent().GetStored();
}

std::span<FbxSurfaceMaterial* const> FbxLayerElementMaterial::GetIndexed() const {
    return GetCurrent().GetIndexed();
}

// Filled before it has an owner: a write to the array would change the order of the node's materials.
FbxLayerElementMaterial* FbxLayerElementMaterial::Clone(FbxLayerContainer* owner) const {
    FbxLayerElementMaterial* clone = Create(nullptr, GetName());
    clone->SetMappingMode(GetMappingMode());
    clone->SetReferenceMode(GetReferenceMode());
    clone->GetIndexArray() = GetIndexArray();
    // What the node has besides comes along when polygons show it.
    const std::span<FbxSurfaceMaterial* const> stored = GetStored();
    const bool isEnough = !stored.empty() && std::ranges::all_of(GetIndexArray().Values(), [&](int index) {
        return index < static_cast<int>(stored.size());
    });
    clone->GetDirectArray().SetValues(isEnough ? stored : GetIndexed());
    if (!HasOwnList() || GetCurrent().IsCopy()) clone->GetCurrent().SetIsCopy();
    clone->SetOwner(owner);
    return clone;
}

}  // namespace fbxsdk
