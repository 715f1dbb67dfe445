// The transform model of a node. Its values live in three places: the properties that files carry, the pivot
// sets, and the transform that evaluation reads, which mirrors pivot set 0.
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/base/fbxalloc.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/geometry/fbxgeometry.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/nodes/fbxnodewalk.h"
#include "fbxsdk/objects/fbxbarevalues.h"

namespace fbxsdk {

// ---- Pivot records

constinit const FbxVector4 FbxNode::Pivot::sZeroVector(0.0, 0.0, 0.0, 1.0);
// The fourth component is 1 in both defaults, but callers may pass 0 there, as ResetPivotSet does.
// Tests for a default therefore compare x, y and z only.
constinit const FbxVector4 FbxNode::Pivot::sOneVector(1.0, 1.0, 1.0, 1.0);
// One record shared by all sets that have none of their own. It is const because a change here
// would show up in each of those sets.
const FbxNode::Pivot FbxNode::Pivots::smDefaultPivot;

// Scaling multiplies, so its neutral value is one. The other vectors are neutral at zero.
const FbxVector4& FbxNode::Pivot::DefaultOf(EVector which) {
    return which == eGeometricScaling ? sOneVector : sZeroVector;
}

// Bit number which of mStored tells whether mVectors[which] counts. With which equal to 2, the
// word is shifted right by two and its lowest bit tested. A clear bit gives the default, whatever
// the array still holds.
const FbxVector4& FbxNode::Pivot::Get(EVector which) const {
    return (mStored >> which) & 1u ? mVectors[which] : DefaultOf(which);
}

// The bit is set for a default value too, so a stored default and a vector that was never stored
// read the same.
void FbxNode::Pivot::Set(EVector which, const FbxVector4& value) {
    mVectors[which] = value;
    mStored |= 1u << which;
}

// The vectors keep their old numbers. Clearing mStored is enough to hide them, since Get looks at
// the bit first.
void FbxNode::Pivot::Reset() {
    mStored = 0;
    mRotationOrder = FbxEuler::eEulerXYZ;
    mRotationSpaceForLimitOnly = false;
    mQuaternionInterpolation = eQuatInterpOff;
}

// Reading never creates a record. A reference taken from a set without one points to the shared
// default and does not follow a later GetForWrite.
const FbxNode::Pivot& FbxNode::Pivots::Get(EPivotSet set) const {
    return mPivots[set] ? *mPivots[set] : smDefaultPivot;
}

// The set stops counting as default here, before the caller has written anything. Only Reset()
// makes it default again, so call this only when a value is really to be stored.
FbxNode::Pivot& FbxNode::Pivots::GetForWrite(EPivotSet set) {
    mIsDefault[set] = false;
    if (!mPivots[set]) mPivots[set].reset(FbxNew<Pivot>());
    return *mPivots[set];
}

// The record stays allocated and mIsDefault keeps its value. A set that was written before thus
// still counts as written, though it reads as defaults.
void FbxNode::Pivots::ResetRecord(EPivotSet set) {
    if (mPivots[set]) mPivots[set]->Reset();
}

// Unlike ResetRecord alone, this also restores the default flags and disables both sets. Existing
// records are kept for reuse.
void FbxNode::Pivots::Reset() {
    for (EPivotSet set : {eSourcePivot, eDestinationPivot}) {
        ResetRecord(set);
        mIsDefault[set] = true;
        mStates[set] = eDisabled;
    }
}

// ---- Values of a pivot set

void FbxNode::StorePivotVector(EPivotSet set, Pivot::EVector which, const FbxVector4& value) {
    // The flush comes before the record changes, and it happens even when the value turns out to
    // need no storing.
    FlushEvaluation();
    const FbxVector4& normal = Pivot::DefaultOf(which);
    // (0, 0, 0, 0) counts as the default although sZeroVector is (0, 0, 0, 1). For geometric
    // scaling the same zeros are no default, because x, y and z are compared with 1.
    const bool isDefault = value[0] == normal[0] && value[1] == normal[1] && value[2] == normal[2];
    // A default needs no record as long as the set is untouched. Once the set has been written it
    // must be stored, because it may have to replace another value.
    if (isDefault && mPivots.IsDefault(set)) return;
    mPivots.GetForWrite(set).Set(which, value);
}

void FbxNode::SetRotationOffset(EPivotSet set, const FbxVector4& value) {
    StorePivotVector(set, Pivot::eRotationOffset, value);
    // Evaluation reads the transform and not the record, so a mirrored value has to go to both.
    // The other setters with this test follow the same pattern.
    if (IsMirrored(set, value)) GetTransform().SetROffset(value);
}

// The reference leads into the record, or to the shared default when the set has no record. Copy
// the value if it has to outlast later changes to the set.
const FbxVector4& FbxNode::GetRotationOffset(EPivotSet set) const {
    return mPivots.Get(set).Get(Pivot::eRotationOffset);
}

void FbxNode::SetRotationPivot(EPivotSet set, const FbxVector4& value) {
    StorePivotVector(set, Pivot::eRotationPivot, value);
    if (IsMirrored(set, value)) GetTransform().SetRPivot(value);
}

const FbxVector4& FbxNode::GetRotationPivot(EPivotSet set) const {
    return mPivots.Get(set).Get(Pivot::eRotationPivot);
}

void FbxNode::SetPreRotation(EPivotSet set, const FbxVector4& value) {
    StorePivotVector(set, Pivot::ePreRotation, value);
    if (IsMirrored(set, value)) GetTransform().SetPreRM(value);
}

const FbxVector4& FbxNode::GetPreRotation(EPivotSet set) const {
    return mPivots.Get(set).Get(Pivot::ePreRotation);
}

void FbxNode::SetPostRotation(EPivotSet set, const FbxVector4& value) {
    StorePivotVector(set, Pivot::ePostRotation, value);
    if (IsMirrored(set, value)) GetTransform().SetPostRM(value);
}

const FbxVector4& FbxNode::GetPostRotation(EPivotSet set) const {
    return mPivots.Get(set).Get(Pivot::ePostRotation);
}

void FbxNode::SetScalingOffset(EPivotSet set, const FbxVector4& value) {
    StorePivotVector(set, Pivot::eScalingOffset, value);
    if (IsMirrored(set, value)) GetTransform().SetSOffset(value);
}

const FbxVector4& FbxNode::GetScalingOffset(EPivotSet set) const {
    return mPivots.Get(set).Get(Pivot::eScalingOffset);
}

void FbxNode::SetScalingPivot(EPivotSet set, const FbxVector4& value) {
    StorePivotVector(set, Pivot::eScalingPivot, value);
    if (IsMirrored(set, value)) GetTransform().SetSPivot(value);
}

const FbxVector4& FbxNode::GetScalingPivot(EPivotSet set) const {
    return mPivots.Get(set).Get(Pivot::eScalingPivot);
}

// The geometric vectors live in the record alone. They have no counterpart in the transform, so
// nothing is passed on, here or in PivotSetToMBTransform.
void FbxNode::SetGeometricTranslation(EPivotSet set, const FbxVector4& value) {
    StorePivotVector(set, Pivot::eGeometricTranslation, value);
}

FbxVector4 FbxNode::GetGeometricTranslation(EPivotSet set) const {
    return mPivots.Get(set).Get(Pivot::eGeometricTranslation);
}

void FbxNode::SetGeometricRotation(EPivotSet set, const FbxVector4& value) {
    StorePivotVector(set, Pivot::eGeometricRotation, value);
}

FbxVector4 FbxNode::GetGeometricRotation(EPivotSet set) const {
    return mPivots.Get(set).Get(Pivot::eGeometricRotation);
}

void FbxNode::SetGeometricScaling(EPivotSet set, const FbxVector4& value) {
    StorePivotVector(set, Pivot::eGeometricScaling, value);
}

FbxVector4 FbxNode::GetGeometricScaling(EPivotSet set) const {
    return mPivots.Get(set).Get(Pivot::eGeometricScaling);
}

void FbxNode::SetRotationOrder(EPivotSet set, FbxEuler::EOrder order) {
    FlushEvaluation();
    // The same saving as in StorePivotVector: an untouched set gets no record merely to say
    // eEulerXYZ.
    if (!mPivots.IsDefault(set) || order != FbxEuler::eEulerXYZ) {
        mPivots.GetForWrite(set).mRotationOrder = order;
    }
    // For values that are no vectors, the second argument says whether the new value is the
    // default.
    if (IsMirrored(set, order == FbxEuler::eEulerXYZ)) GetTransform().GetRotationOrder().SetOrder(order);
}

void FbxNode::GetRotationOrder(EPivotSet set, FbxEuler::EOrder& order) const {
    order = mPivots.Get(set).mRotationOrder;
}

void FbxNode::SetQuaternionInterpolation(EPivotSet set, EFbxQuatInterpMode mode) {
    const FbxBareValues record;
    // For the source set the property is written at once, and before the early return below, so
    // that switching to eQuatInterpOff reaches it even when no record is needed. The vector
    // setters leave their properties to UpdatePropertiesFromPivotsAndLimits.
    if (set == eSourcePivot) QuaternionInterpolate.Set(mode);
    if (mPivots.IsDefault(set) && mode == eQuatInterpOff) return;
    mPivots.GetForWrite(set).mQuaternionInterpolation = mode;
}

EFbxQuatInterpMode FbxNode::GetQuaternionInterpolation(EPivotSet set) const {
    return mPivots.Get(set).mQuaternionInterpolation;
}

void FbxNode::SetUseRotationSpaceForLimitOnly(EPivotSet set, bool limitOnly) {
    FlushEvaluation();
    // There is no shortcut for false here: either value creates the record and ends the default
    // state of the set.
    mPivots.GetForWrite(set).mRotationSpaceForLimitOnly = limitOnly;
    if (IsMirrored(set, !limitOnly)) GetTransform().SetRotationSpaceForLimitOnly(limitOnly);
}

bool FbxNode::GetUseRotationSpaceForLimitOnly(EPivotSet set) const {
    return mPivots.Get(set).mRotationSpaceForLimitOnly;
}

void FbxNode::SetPivotState(EPivotSet set, EPivotState state) {
    mPivots.SetState(set, state);
}

void FbxNode::GetPivotState(EPivotSet set, EPivotState& state) const {
    state = mPivots.GetState(set);
}

void SetPivotStateRecursive(FbxNode* node, FbxNode::EPivotSet set, FbxNode::EPivotState state) {
    FbxWalkNodes(node, [set, state](FbxNode& entered) {
        entered.SetPivotState(set, state);
        return true;
    });
}

void FbxNode::ResetPivotSet(EPivotSet set) {
    // The values go through the setters, not through ResetRecord, so that the transform follows a
    // mirrored set. The pivot state and the flag for limit-only rotation space stay as they are.
    FbxWalkNodes(this, [set](FbxNode& node) {
        const FbxVector4 zero(0.0, 0.0, 0.0, 0.0);
        node.SetRotationOrder(set, FbxEuler::eEulerXYZ);
        node.SetRotationPivot(set, zero);
        node.SetScalingPivot(set, zero);
        node.SetRotationOffset(set, zero);
        node.SetScalingOffset(set, zero);
        node.SetGeometricTranslation(set, zero);
        node.SetGeometricRotation(set, zero);
        node.SetGeometricScaling(set, FbxVector4(1.0, 1.0, 1.0, 1.0));
        node.SetQuaternionInterpolation(set, eQuatInterpOff);
        // With the rotation space used for limits only, the pre- and post-rotation are kept.
        if (!node.GetUseRotationSpaceForLimitOnly(set)) {
            node.SetPreRotation(set, zero);
            node.SetPostRotation(set, zero);
        }
        // The geometry's own pivot goes with the set that its points are seen through.
        FbxNodeAttribute* attribute = set == eSourcePivot ? node.GetNodeAttribute() : nullptr;
        // The type test is what makes the cast below valid; a node may have no attribute or one of
        // another kind.
        if (attribute && attribute->Is<FbxGeometry>()) {
            static_cast<FbxGeometry*>(attribute)->SetPivot(FbxAMatrix());
        }
        return true;
    });
}

// ---- Values of the whole node

namespace {

// The fourth component has no property and is dropped. GetAxes returns 0 for it, so (1, 2, 3, 1)
// comes back as (1, 2, 3, 0).
void SetAxes(FbxPropertyT<double>& x, FbxPropertyT<double>& y, FbxPropertyT<double>& z,
             const FbxVector4& value) {
    x.Set(value[0]);
    y.Set(value[1]);
    z.Set(value[2]);
}

FbxVector4 GetAxes(const FbxPropertyT<double>& x, const FbxPropertyT<double>& y,
                   const FbxPropertyT<double>& z) {
    return FbxVector4(x.Get(), y.Get(), z.Get(), 0.0);
}

}  // namespace

void FbxNode::SetTransformationInheritType(FbxTransform::EInheritType type) {
    InheritType.Set(type);
    // A node without a transform is not given one just for eInheritParentSpace. An existing
    // transform must be told in any case, as it may hold another type.
    if (mTransform || type != FbxTransform::eInheritParentSpace) GetTransform().SetInheritType(type);
}

void FbxNode::GetTransformationInheritType(FbxTransform::EInheritType& type) const {
    type = InheritType.Get();
}

bool FbxNode::IgnoresParentScaling() const {
    return InheritType.Get() == FbxTransform::eInheritWithoutParentLocalScale;
}

void FbxNode::SetRotationActive(bool active) {
    // Switching off needs no transform if there is none. The limits are set before the property,
    // so a TakeLimit for that property finds them equal and has nothing to do.
    if (mTransform || active) GetTransform().GetRotationLimits().SetActive(active);
    RotationActive.Set(active);
}

// Writes the property alone and leaves the limits in the transform untouched, unlike
// SetRotationActive.
void FbxNode::SetRotationActiveProperty(bool active) {
    const FbxBareValues limits;
    RotationActive.Set(active);
}

bool FbxNode::GetRotationActive() const {
    return RotationActive.Get();
}

void FbxNode::SetRotationStiffness(const FbxVector4& value) {
    SetAxes(RotationStiffnessX, RotationStiffnessY, RotationStiffnessZ, value);
}

FbxVector4 FbxNode::GetRotationStiffness() const {
    return GetAxes(RotationStiffnessX, RotationStiffnessY, RotationStiffnessZ);
}

void FbxNode::SetMinDampRange(const FbxVector4& value) {
    SetAxes(MinDampRangeX, MinDampRangeY, MinDampRangeZ, value);
}

FbxVector4 FbxNode::GetMinDampRange() const {
    return GetAxes(MinDampRangeX, MinDampRangeY, MinDampRangeZ);
}

void FbxNode::SetMaxDampRange(const FbxVector4& value) {
    SetAxes(MaxDampRangeX, MaxDampRangeY, MaxDampRangeZ, value);
}

FbxVector4 FbxNode::GetMaxDampRange() const {
    return GetAxes(MaxDampRangeX, MaxDampRangeY, MaxDampRangeZ);
}

void FbxNode::SetMinDampStrength(const FbxVector4& value) {
    SetAxes(MinDampStrengthX, MinDampStrengthY, MinDampStrengthZ, value);
}

FbxVector4 FbxNode::GetMinDampStrength() const {
    return GetAxes(MinDampStrengthX, MinDampStrengthY, MinDampStrengthZ);
}

void FbxNode::SetMaxDampStrength(const FbxVector4& value) {
    SetAxes(MaxDampStrengthX, MaxDampStrengthY, MaxDampStrengthZ, value);
}

FbxVector4 FbxNode::GetMaxDampStrength() const {
    return GetAxes(MaxDampStrengthX, MaxDampStrengthY, MaxDampStrengthZ);
}

void FbxNode::SetPreferedAngle(const FbxVector4& value) {
    SetAxes(PreferedAngleX, PreferedAngleY, PreferedAngleZ, value);
}

FbxVector4 FbxNode::GetPreferedAngle() const {
    return GetAxes(PreferedAngleX, PreferedAngleY, PreferedAngleZ);
}

// This hands out the live limits for writing. Changes made through the reference reach the
// properties only when UpdatePropertiesFromPivotsAndLimits copies them there.
FbxLimits& FbxNode::GetTranslationLimits() {
    return GetTransform().GetTranslationLimits();
}

FbxLimits& FbxNode::GetRotationLimits() {
    return GetTransform().GetRotationLimits();
}

FbxLimits& FbxNode::GetScalingLimits() {
    return GetTransform().GetScalingLimits();
}

// ---- The transform

FbxTransform& FbxNode::GetTransform() {
    // The caller may change what it gets, so evaluation is flushed first. Use the const overload
    // for mere reading.
    FlushEvaluation();
    return GetTransformToEvaluate();
}

// Neither flushes nor creates anything: nodes without a transform share one default. Code that
// only compares values takes this overload through std::as_const.
const FbxTransform& FbxNode::GetTransform() const {
    static const FbxTransform kDefault;
    return mTransform ? *mTransform : kDefault;
}

void FbxNode::UpdateRotationCurvesInterpolation() {
    const EFbxQuatInterpMode mode = QuaternionInterpolate.Get();
    const FbxScene* scene = GetScene();
    // A node outside a scene has no stacks to visit, so the count is 0 and the loop does not run.
    for (int i = 0, count = scene ? scene->GetSrcObjectCount<FbxAnimStack>() : 0; i < count; ++i) {
        // The local rotation may have no curve node in a stack; that stack is then skipped.
        FbxAnimCurveNode* curveNode = LclRotation.GetCurveNode(scene->GetSrcObject<FbxAnimStack>(i), false);
        if (curveNode) curveNode->SetQuaternionInterpolation(static_cast<unsigned short>(mode));
    }
}

// Each of these fields is overwritten, with the default where the record holds nothing, so nothing
// of a previously copied set remains. The quaternion mode is not copied.
void FbxNode::PivotSetToMBTransform(EPivotSet set) {
    const Pivot& pivot = mPivots.Get(set);
    // Takes the transform without the flush that GetTransform() would add.
    FbxTransform& transform = GetTransformToEvaluate();
    transform.GetRotationOrder().SetOrder(pivot.mRotationOrder);
    transform.SetRotationSpaceForLimitOnly(pivot.mRotationSpaceForLimitOnly);
    transform.SetROffset(pivot.Get(Pivot::eRotationOffset));
    transform.SetRPivot(pivot.Get(Pivot::eRotationPivot));
    transform.SetPreRM(pivot.Get(Pivot::ePreRotation));
    transform.SetPostRM(pivot.Get(Pivot::ePostRotation));
    transform.SetSOffset(pivot.Get(Pivot::eScalingOffset));
    transform.SetSPivot(pivot.Get(Pivot::eScalingPivot));
}

}  // namespace fbxsdk
