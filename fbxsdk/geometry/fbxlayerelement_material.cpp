// The material element's array, which shows the materials of a node.
#include <algorithm>
#include <unordered_map>
#include <unordered_set>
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

}  // namespace

void FbxLayerElementMaterial::PutFirst(FbxNode& node, std::span<FbxSurfaceMaterial* const> materials) {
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

// The array holds plain pointers, and materials come and go behind its back. So it remembers which node it
// looked at and which of its entries came from there: those stay only as long as the node has them. What a
// caller stored stays while it lives. Pointers are compared here and never followed before they are known to
// be alive.
class LayerElementArrayProxyImp : public LayerElementArrayImp {
public:
    LayerElementArrayProxyImp() : LayerElementArrayImp(eFbxReference) {}

    void SetContainer(FbxLayerContainer* container, int instance) {
        mContainer = container;
        mInstance = instance;
    }

    // Drops what is gone, and fills an empty array from the node.
    void LockPostProcess() override {
        if (FbxObject::GetWipeMode()) return;
        FbxNode* node = FindNode();
        const Materials now = MaterialsOf(node);
        if (!now.empty() && std::exchange(mIsCopy, false)) Clear();
        const bool isSameNode = node && node == mNode.Get();
        if (!isSameNode || !std::equal(now.begin(), now.end(), mFromNode.begin(), mFromNode.end())) {
            // One that only showed the node's list follows it.
            if (IsWholeList()) {
                Clear();
                mFromNode.clear();
            } else {
                DropLost(isSameNode ? now : Materials());
            }
        } else {
            Keep([](FbxSurfaceMaterial* material) { return FbxSurfaceMaterial::IsAlive(material); });
        }
        mNode = node;
        if (GetCount() > 0 || now.empty()) return;
        Resize(int(now.size()));
        std::copy(now.begin(), now.end(), Entries());
        mFromNode.assign(now.begin(), now.end());
    }

    // Brings the node's materials into the array's order; those that it doesn't hold follow.
    void UnlockPostProcess() override {
        mIsCopy = false;
        FbxNode* node = FbxObject::GetWipeMode() ? nullptr : FindNode();
        if (!node) return;
        FbxLayerElementMaterial::PutFirst(*node, std::span(Entries(), std::size_t(GetCount())));
        mNode = node;
        const Materials connected = MaterialsOf(node);
        mFromNode.assign(connected.begin(), connected.end());
    }

    void SetIsCopy() { mIsCopy = true; }
    bool IsCopy() const { return mIsCopy; }
    bool HoldsOwnMaterials() const {
        const std::unordered_set<FbxSurfaceMaterial*> fromNode(mFromNode.begin(), mFromNode.end());
        const std::span entries(Entries(), std::size_t(GetCount()));
        return std::any_of(entries.begin(), entries.end(), [&](FbxSurfaceMaterial* material) {
            return material && fromNode.count(material) == 0;
        });
    }

    bool IsView() const {
        return std::size_t(GetCount()) <= mFromNode.size() &&
               std::equal(Entries(), Entries() + GetCount(), mFromNode.begin());
    }

private:
    bool IsWholeList() const { return std::size_t(GetCount()) == mFromNode.size() && IsView(); }
    FbxSurfaceMaterial** Entries() const { return reinterpret_cast<FbxSurfaceMaterial**>(At(0)); }
    FbxNode* FindNode() const { return mContainer ? mContainer->GetDstObject<FbxNode>(mInstance) : nullptr; }

    // Null entries are a caller's, too.
    template <class Predicate>
    void Keep(Predicate stays) {
        FbxSurfaceMaterial** entries = Entries();
        FbxSurfaceMaterial** end =
            std::remove_if(entries, entries + GetCount(),
                           [&](FbxSurfaceMaterial* material) { return material && !stays(material); });
        SetCount(int(end - entries));
    }

    // Drops the entries that came from the node, but for those that it still has, and dead ones.
    void DropLost(const Materials& stillThere) {
        if (stillThere.empty()) return DropFromNode();
        const std::unordered_set<FbxSurfaceMaterial*> fromNode(mFromNode.begin(), mFromNode.end());
        const std::unordered_set<FbxSurfaceMaterial*> has(stillThere.begin(), stillThere.end());
        Keep([&](FbxSurfaceMaterial* material) {
            return fromNode.count(material) ? has.count(material) != 0
                                            : FbxSurfaceMaterial::IsAlive(material);
        });
        std::erase_if(mFromNode, [&](FbxSurfaceMaterial* material) { return has.count(material) == 0; });
    }

    // Works in place: geometry also comes here as it ends, which must not need memory.
    void DropFromNode() {
        std::sort(mFromNode.begin(), mFromNode.end());
        Keep([&](FbxSurfaceMaterial* material) {
            return !std::binary_search(mFromNode.begin(), mFromNode.end(), material) &&
                   FbxSurfaceMaterial::IsAlive(material);
        });
        mFromNode.clear();
    }

    FbxLayerContainer* mContainer = nullptr;
    int mInstance = 0;
    FbxWeakPtr<FbxNode> mNode;
    FbxHeapVector<FbxSurfaceMaterial*> mFromNode;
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

bool FbxLayerElementMaterial::LayerElementArrayProxy::HoldsOwnMaterials() const {
    Stored();
    return static_cast<LayerElementArrayProxyImp*>(GetImplementation())->HoldsOwnMaterials();
}

bool FbxLayerElementMaterial::LayerElementArrayProxy::IsView() const {
    Stored();
    return static_cast<LayerElementArrayProxyImp*>(GetImplementation())->IsView();
}

void FbxLayerElementMaterial::LayerElementArrayProxy::SetIsCopy() {
    static_cast<LayerElementArrayProxyImp*>(GetImplementation())->SetIsCopy();
}

bool FbxLayerElementMaterial::LayerElementArrayProxy::IsCopy() const {
    return static_cast<LayerElementArrayProxyImp*>(GetImplementation())->IsCopy();
}

void FbxLayerElementMaterial::AllocateArrays() {
    FbxLayerElementTemplate::AllocateArrays();
    mDirectArray.reset(FbxNew<LayerElementArrayProxy>(GetDataType()->GetType()));
}

FbxLayerElementMaterial::LayerElementArrayProxy* FbxLayerElementMaterial::GetProxy() const {
    return static_cast<LayerElementArrayProxy*>(mDirectArray.get());
}

void FbxLayerElementMaterial::SetOwner(FbxLayerContainer* owner, int instance) {
    FbxLayerElement::SetOwner(owner, instance);
    if (LayerElementArrayProxy* proxy = GetProxy()) proxy->SetContainer(owner, instance);
}

bool FbxLayerElementMaterial::HoldsPointers() const {
    const LayerElementArrayProxy* proxy = GetProxy();
    return proxy && proxy->HoldsOwnMaterials();
}

bool FbxLayerElementMaterial::HasNodeIndices() const {
    const LayerElementArrayProxy* proxy = GetProxy();
    return !proxy || proxy->IsView();
}

FbxLayerElementMaterial* FbxLayerElementMaterial::Clone(FbxLayerContainer* owner) const {
    const bool isView = !HoldsPointers() || GetProxy()->IsCopy();
    FbxLayerElementMaterial* clone = Create(isView ? nullptr : owner, GetName());
    *clone = *this;
    if (isView) {
        clone->SetOwner(owner);
        clone->GetProxy()->SetIsCopy();
    }
    return clone;
}

}  // namespace fbxsdk
