// Visibility, extrapolation, user locks, candidates and change callbacks of legacy curve nodes.
#include "fbxsdk/curves/kfcurve.h"
#include "fbxsdk/curves/kfcurvenode.h"

namespace fbxsdk {

// With childIndex -1 the change is for this node and, if recursive, its children. Any other index
// changes just that child, and an index without a child changes no flag here.
void KFCurveNode::SetVisibility(bool visible, bool recursive, bool includeLayers, int childIndex) {
    // Each layer passes the call on to the next one, so the whole chain is covered from here.
    if (includeLayers && mLayer) mLayer->SetVisibility(visible, recursive, true, childIndex);
    if (childIndex != -1) {
        if (KFCurveNode* child = Get(childIndex)) child->SetVisibility(visible, recursive, includeLayers, -1);
    } else {
        CopyFlag(kVisible, visible ? -1 : 0);
        for (int i = 0; recursive && i < GetCount(); ++i) {
            Get(i)->SetVisibility(visible, true, includeLayers, -1);
        }
    }
    // The event is raised on this node even if only a child was changed or the flag already had
    // this value.
    CallbackAddEvent(eKFCurveNodeEventVisibility);
}

// --- Extrapolation ---

KFCurve* KFCurveNode::EditableCurve(bool respectUserLock) const {
    // Null means either that there is no curve or that a lock is respected and set. The
    // extrapolation setters return false for both and change nothing.
    return respectUserLock && IsUserLocked() ? nullptr : mCurve;
}

bool KFCurveNode::SetPreExtrapolation(unsigned int type, bool respectUserLock) {
    KFCurve* curve = EditableCurve(respectUserLock);
    if (curve) curve->SetPreExtrapolation(type);
    return curve != nullptr;
}
bool KFCurveNode::SetPreExtrapolationCount(unsigned int count, bool respectUserLock) {
    KFCurve* curve = EditableCurve(respectUserLock);
    if (curve) curve->SetPreExtrapolationCount(count);
    return curve != nullptr;
}
bool KFCurveNode::SetPostExtrapolation(unsigned int type, bool respectUserLock) {
    KFCurve* curve = EditableCurve(respectUserLock);
    if (curve) curve->SetPostExtrapolation(type);
    return curve != nullptr;
}
bool KFCurveNode::SetPostExtrapolationCount(unsigned int count, bool respectUserLock) {
    KFCurve* curve = EditableCurve(respectUserLock);
    if (curve) curve->SetPostExtrapolationCount(count);
    return curve != nullptr;
}

// --- User locks ---

void KFCurveNode::UserLockChange(int change) {
    // Locks are counted, so each add needs its own remove: two adds and one remove leave the count
    // one higher than before.
    for (KFCurveNode* node = this; node; node = node->mLayer) {
        node->mUserLockCount += change;
        for (int i = 0; i < node->GetCount(); ++i) {
            node->Get(i)->UserLockChange(change);
        }
    }
}

void KFCurveNode::UserLockAdd() {
    UserLockChange(1);
}
void KFCurveNode::UserLockRemove() {
    UserLockChange(-1);
}

// --- Candidates ---

bool KFCurveNode::CandidateClear(int layerId, bool clearSubLayers) {
    KFCurveNode* node = LayerFor(layerId);
    if (!node) return true;
    if (node->mCurve) node->mCurve->CandidateClear();
    // The infinite time marks that no candidate is set. The stored total values stay, so they mean
    // nothing until the next CandidateSet.
    node->mCandidateTotalTime = kFbxTimeInfinite;
    node->mCandidateSpecificMethod = node->mCandidateTotalMethod = kCandidateNone;
    for (int i = 0; i < node->GetCount(); ++i) {
        // Children are cleared for the layer that was found, not for the id that was asked for.
        node->Get(i)->CandidateClear(node->mLayerId, clearSubLayers);
    }
    if (clearSubLayers) node->CandidateClearSubLayers();
    return true;
}

void KFCurveNode::CandidateClearSubLayers() {
    for (KFCurveNode* layer = mLayer; layer; layer = layer->mLayer) {
        // Passes false because this loop already visits the rest of the chain.
        layer->CandidateClear(layer->mLayerId, false);
    }
}

// --- Callbacks ---

void KFCurveNode::CallbackRegister(KFCurveNodeCallback function, void* object) {
    // The record is made on the first registration. Until then CallbackAddEvent returns at once
    // and counts nothing.
    if (!mCallbacks) mCallbacks = std::make_unique<CallbackRecord>();
    // The two arrays run in parallel: a function and its object share an index, so they must be
    // added and removed together.
    mCallbacks->mFunctions.Add(function);
    mCallbacks->mObjects.Add(object);
}

void KFCurveNode::CallbackUnregister(KFCurveNodeCallback function, void* object) {
    if (!mCallbacks) return;
    // Searches from the end and removes one match, so a pair registered twice stays registered
    // once.
    for (int i = mCallbacks->mFunctions.GetCount() - 1; i >= 0; --i) {
        if (mCallbacks->mFunctions[i] != function || mCallbacks->mObjects[i] != object) continue;
        mCallbacks->mFunctions.RemoveAt(i);
        mCallbacks->mObjects.RemoveAt(i);
        return;
    }
    if (mCallbacks->mFunctions.GetCount() == 0) mCallbacks.reset();
}

void KFCurveNode::CallbackAddEvent(int type) {
    if (!mCallbacks) return;
    // Types are combined and events counted until they are delivered. Two visibility events while
    // callbacks are disabled arrive later as one call with a count of 2.
    mCallbacks->mEvent.mType |= type;
    ++mCallbacks->mEvent.mEventCount;
    ++mNodeUpdateId;
    // The gathered event is kept here, so CallbackEnable can deliver it later.
    if (!mCallbacks->mEnabled || mCallbacks->mFunctions.GetCount() == 0) return;
    // The record is looked up again each time: a callback may unregister itself.
    for (int i = mCallbacks->mFunctions.GetCount() - 1; i >= 0; --i) {
        // A callback may have removed several entries, which can leave this index past the end.
        if (i < mCallbacks->mFunctions.GetCount()) {
            mCallbacks->mFunctions[i](this, &mCallbacks->mEvent, mCallbacks->mObjects[i]);
        }
        if (!mCallbacks) return;
    }
    // Cleared only after the loop, so that each function sees the same gathered event.
    CallbackClear();
}

bool KFCurveNode::CallbackEnable(bool enable) {
    if (!mCallbacks || mCallbacks->mEnabled == enable) return true;
    // Delivers what was gathered while disabled. The flag is still false during these calls, so an
    // event raised by a callback does not start another round.
    if (enable && mCallbacks->mEvent.mEventCount > 0) {
        for (int i = 0; mCallbacks && i < mCallbacks->mFunctions.GetCount(); ++i) {
            mCallbacks->mFunctions[i](this, &mCallbacks->mEvent, mCallbacks->mObjects[i]);
        }
        CallbackClear();
    }
    // The record is tested again because a callback may have released it.
    if (mCallbacks) mCallbacks->mEnabled = enable;
    return true;
}

void KFCurveNode::CallbackClear() {
    if (mCallbacks) mCallbacks->mEvent = KFCurveNodeEvent();
}

bool KFCurveNode::CallbackIsEnable() const {
    // A node without a record counts as enabled.
    return !mCallbacks || mCallbacks->mEnabled;
}

}  // namespace fbxsdk
