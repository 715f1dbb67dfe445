// How an object ends, and what ends with it.
#include <algorithm>
#include <vector>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimevaluator.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/base/fbxalloc.h"
#include "fbxsdk/base/fbximmortal.h"
#include "fbxsdk/document/fbxaudio.h"
#include "fbxsdk/document/fbxaudiolayer.h"
#include "fbxsdk/document/fbxcontainer.h"
#include "fbxsdk/document/fbxlibrary.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/document/fbxselectionnode.h"
#include "fbxsdk/document/fbxvideo.h"
#include "fbxsdk/geometry/fbxgeometry.h"
#include "fbxsdk/objects/fbxmanager.h"
#include "fbxsdk/objects/fbxobject.h"
#include "fbxsdk/objects/fbxpropertypage.h"
#include "fbxsdk/rigging/fbxcluster.h"
#include "fbxsdk/rigging/fbxconstraint.h"
#include "fbxsdk/rigging/fbxgeometryweightedmap.h"
#include "fbxsdk/rigging/fbxskin.h"
#include "fbxsdk/shading/fbximplementation.h"
#include "fbxsdk/shading/fbxtexture.h"

namespace fbxsdk {

namespace {

bool gWipeMode = false;

// Objects that own one another in a long chain (a file can connect any number) would overflow the stack if
// each were destroyed inside its owner, so beyond some depth they wait here for the outermost Destroy.
struct Destruction {
    static constexpr int kMaxDepth = 100;
    struct Waiting {
        FbxWeakPtr<FbxObject> mObject;
        bool mRecursive;
    };

    int mDepth = 0;
    std::vector<Waiting> mWaiting;
    // What scenes that are being cleared have marked. Their members have no document any more.
    int mSurvivors = 0;
};
FbxImmortal<Destruction> gDestruction;

// ---- Who else needs a source

// Whether the source has a destination that stays and passes the test, which gets its owner and whether it is
// the owner's root.
template <class Test>
bool HasLivingUser(const FbxObject& source, Test test) {
    const FbxPropertyPage* page = source.RootProperty.GetHandle().GetPage();
    return page->GetConnect(FbxPropertyHandle::kRootId)
        ->mConnectionPoint.HasDst([&](const FbxConnectionPoint& point) {
            const auto* end = static_cast<const FbxPropertyConnect*>(point.GetUserData());
            const auto* user = static_cast<const FbxObject*>(end->mPage->GetDataPtr());
            return user && !user->IsBeingDestroyed() && test(*user, *end);
        });
}

// Whether another object of that class has the source, too.
bool IsShared(const FbxObject& source, const FbxClassId& ownerClass) {
    return HasLivingUser(source, [&](const FbxObject& user, const FbxPropertyConnect& end) {
        return end.mId == FbxPropertyHandle::kRootId && user.GetClassId().Is(ownerClass);
    });
}

// Documents, sets and the like hold what others use.
bool IsHolder(const FbxObject& object) {
    return object.Is<FbxCollection>() || object.Is<FbxContainer>();
}

// Whether anything but the given property needs the source.
bool IsUsed(const FbxObject& source, const FbxProperty& except = FbxProperty()) {
    return HasLivingUser(source, [&](const FbxObject& user, const FbxPropertyConnect& end) {
        const bool isRoot = end.mId == FbxPropertyHandle::kRootId;
        if (isRoot ? IsHolder(user) : user.Is<FbxDocument>()) return false;
        // Shaders and selections are made for the objects that are connected to them.
        if (user.Is<FbxImplementation>() || user.Is<FbxSelectionNode>()) return false;
        return end.mPage != except.GetHandle().GetPage() || end.mId != except.GetHandle().GetId();
    });
}

// Whether the source belongs to a document that the owner isn't in, such as a library. An owner that was
// taken out of its scene still has what it left there.
bool IsLent(const FbxObject& source, const FbxObject& owner) {
    return HasLivingUser(source, [&](const FbxObject& user, const FbxPropertyConnect& end) {
        if (end.mId != FbxPropertyHandle::kRootId || !user.Is<FbxDocument>()) return false;
        if (owner.IsConnectedDstObject(&user)) return false;
        return user.Is<FbxLibrary>() || owner.GetDocument() || gDestruction->mSurvivors > 0;
    });
}

bool IsRootOfScene(const FbxObject& object) {
    const FbxScene* scene = object.Is<FbxNode>() ? object.GetScene() : nullptr;
    return scene && scene->GetRootNode() == &object;
}

// What is a part of what: it ends with the last owner that has it.
struct PartRow {
    const FbxClassId* mOwner;
    const FbxClassId* mPart;
};
constexpr PartRow kParts[] = {
    {&FbxNode::ClassId, &FbxNodeAttribute::ClassId},
    {&FbxNode::ClassId, &FbxConstraint::ClassId},
    {&FbxNode::ClassId, &FbxDeformer::ClassId},
    {&FbxGeometry::ClassId, &FbxDeformer::ClassId},
    {&FbxGeometry::ClassId, &FbxGeometryWeightedMap::ClassId},
    {&FbxSkin::ClassId, &FbxCluster::ClassId},
    {&FbxAnimStack::ClassId, &FbxAnimLayer::ClassId},
    {&FbxAnimStack::ClassId, &FbxAudioLayer::ClassId},
    {&FbxAnimLayer::ClassId, &FbxAnimCurveNode::ClassId},
};

bool IsAnimation(const FbxObject& object) {
    return object.Is<FbxAnimCurveNode>() || object.Is<FbxAnimCurveBase>();
}

// Whether a source of one of an object's properties, but not of its root, ends with it.
bool EndsWithProperty(const FbxObject& source, const FbxProperty& property, bool recursive) {
    const bool isPart =
        IsAnimation(source) || (recursive && (source.Is<FbxTexture>() || source.Is<FbxVideo>()));
    if (!isPart || IsUsed(source, property)) return false;
    // Keys end with what they drive, wherever it is.
    return IsAnimation(source) || !IsLent(source, *property.GetFbxObject());
}

}  // namespace

bool FbxManager::CanAutoDestroySrcObject(const FbxObject* object, const FbxObject* source, bool recursive) {
    if (!object || !source) return false;
    if (object->Is<FbxScene>()) return true;
    // A file can connect it to anything.
    if (IsRootOfScene(*source)) return false;
    for (const PartRow& row : kParts) {
        if (object->GetClassId().Is(*row.mOwner) && source->GetClassId().Is(*row.mPart))
            return !IsShared(*source, *row.mOwner);
    }
    // A clip ends with animation alone.
    if (object->Is<FbxAnimStack>() || object->Is<FbxAnimLayer>()) return false;
    if (object->Is<FbxAnimCurveNode>())
        return IsAnimation(*source) && !IsUsed(*source) && !IsLent(*source, *object);
    if (!recursive) return false;
    if (object->Is<FbxAudioLayer>())
        return !IsShared(*source, FbxAudioLayer::ClassId) && !IsLent(*source, *object);
    if (source->Is<FbxNode>() && object->Is<FbxCluster>()) return false;
    if (object->Is<FbxDocument>() || (source->Is<FbxNode>() && object->Is<FbxNode>())) return true;
    return (object->Is<FbxContainer>() || !IsUsed(*source)) && !IsLent(*source, *object);
}

// ---- The end

void FbxObject::Destroy(bool recursive) {
    if (mBeingDestroyed) return;
    ++gDestruction->mDepth;
    EndLife(recursive);
    while (gDestruction->mDepth == 1 && !gDestruction->mWaiting.empty()) {
        const Destruction::Waiting next = std::move(gDestruction->mWaiting.back());
        gDestruction->mWaiting.pop_back();
        if (next.mObject && !next.mObject->mBeingDestroyed) next.mObject->EndLife(next.mRecursive);
    }
    --gDestruction->mDepth;
}

void FbxObject::MarkBeingDestroyed(bool on) {
    gDestruction->mSurvivors += on ? 1 : -1;
    mBeingDestroyed = on;
}

void FbxObject::EndLife(bool recursive) {
    mBeingDestroyed = true;
    if (mWeakRecord) mWeakRecord->alive = false;
    if (mManager) mManager->UnregisterObject(this);
    Destruct(recursive);
    delete this;
}

void FbxObject::Destruct(bool recursive) {
    FbxAnimEvaluator::Forget(this);
    if (!gWipeMode) {
        DestroyOwnedSources(RootProperty, recursive);
        FbxPropertyPage* page = RootProperty.GetHandle().GetPage();
        for (int id = 0; page && (id = page->GetNextConnected(id)) > 0;)
            DestroyOwnedSources(FbxProperty(FbxPropertyHandle(page, id)), recursive);
        RootProperty.DisconnectAllSrc();
        RootProperty.DisconnectAllDst();
    }
    FbxFree(mUserData);
    mUserData = nullptr;
    mUserDataCount = 0;

    FbxPropertyHandle root = RootProperty.GetHandle();
    root.Destroy();
    RootProperty = FbxProperty();

    const FbxClassId classId = GetClassId();
    FbxPropertyHandle& classRoot = *classId.GetRootClassDefaultPropertyHandle();
    if (classId.ClassInstanceDecRef() > 0 || !classRoot.Valid()) return;
    classRoot.Destroy();
    classRoot = FbxPropertyHandle();
}

void FbxObject::DestroyOwnedSources(FbxProperty property, bool recursive) {
    const FbxObject* owner = property.GetFbxObject();
    for (int i = 0, count = property.GetSrcCount(); i < count;) {
        const FbxProperty end = property.GetSrc(i);
        FbxObject* source = end.IsRoot() ? end.GetFbxObject() : nullptr;
        const bool ends = property.IsRoot() ? FbxManager::CanAutoDestroySrcObject(owner, source, recursive)
                                            : source && EndsWithProperty(*source, property, recursive);
        if (!ends) {
            ++i;
            continue;
        }
        if (source->mBeingDestroyed) {
            property.DisconnectSrcObject(source);
        } else if (gDestruction->mDepth < Destruction::kMaxDepth) {
            source->Destroy(recursive);
        } else {
            gDestruction->mWaiting.push_back({source, recursive});
            property.DisconnectSrcObject(source);
        }
        // Usually the next source has moved up to this place. When more of them went, some may have come from
        // before it; when none went, an owner refused.
        const int left = property.GetSrcCount();
        i = left == count ? i + 1 : std::max(0, i - (count - 1 - left));
        count = left;
    }
}

void FbxObject::SetWipeMode(bool on) {
    gWipeMode = on;
}

bool FbxObject::GetWipeMode() {
    return gWipeMode;
}

}  // namespace fbxsdk
