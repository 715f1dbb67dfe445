// How a node's pivots and limits reach the properties that files carry, and come back from them.
#include <cstdint>
#include <optional>
#include <type_traits>
#include <vector>

#include "fbxsdk/base/fbximmortal.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/nodes/fbxnodewalk.h"
#include "fbxsdk/objects/fbxbarevalues.h"
#include "fbxsdk/objects/fbxpropertypage.h"

namespace fbxsdk {

namespace {

// A property that carries a vector of pivot set 0.
struct PivotProperty {
    // Only x, y and z are carried; the fourth component of the pivot vector never reaches the
    // property.
    FbxPropertyT<FbxDouble3> FbxNode::*property;
    FbxNode::Pivot::EVector vector;
    // Values are stored through this setter so that the record and the mirrored transform change
    // together.
    void (FbxNode::*set)(FbxNode::EPivotSet, const FbxVector4&);
};

// Each row must name the same vector three times. Writing, reading, marking and TakeValue all loop
// over this table, so a vector without a row would be missed by all of them.
constexpr PivotProperty kPivotProperties[] = {
    {&FbxNode::RotationOffset, FbxNode::Pivot::eRotationOffset, &FbxNode::SetRotationOffset},
    {&FbxNode::RotationPivot, FbxNode::Pivot::eRotationPivot, &FbxNode::SetRotationPivot},
    {&FbxNode::PreRotation, FbxNode::Pivot::ePreRotation, &FbxNode::SetPreRotation},
    {&FbxNode::PostRotation, FbxNode::Pivot::ePostRotation, &FbxNode::SetPostRotation},
    {&FbxNode::ScalingOffset, FbxNode::Pivot::eScalingOffset, &FbxNode::SetScalingOffset},
    {&FbxNode::ScalingPivot, FbxNode::Pivot::eScalingPivot, &FbxNode::SetScalingPivot},
    {&FbxNode::GeometricTranslation, FbxNode::Pivot::eGeometricTranslation,
     &FbxNode::SetGeometricTranslation},
    {&FbxNode::GeometricRotation, FbxNode::Pivot::eGeometricRotation, &FbxNode::SetGeometricRotation},
    {&FbxNode::GeometricScaling, FbxNode::Pivot::eGeometricScaling, &FbxNode::SetGeometricScaling}};

// The properties that carry the limits of one kind.
struct LimitProperties {
    // The two getters differ only in constness, and the choice matters: this one is called on a
    // transform that is to be written, the next one on a transform that may be the shared default.
    FbxLimits& (FbxTransform::*limits)();
    const FbxLimits& (FbxTransform::*constLimits)() const;
    FbxPropertyT<bool> FbxNode::*active;
    // The index is the axis: 0 for X, 1 for Y, 2 for Z. The max flags below use the same order.
    FbxPropertyT<bool> FbxNode::*minActive[3];
    FbxPropertyT<FbxDouble3> FbxNode::*min;
    FbxPropertyT<bool> FbxNode::*maxActive[3];
    FbxPropertyT<FbxDouble3> FbxNode::*max;
};

// Code that treats scaling apart recognises its row by max being &FbxNode::ScalingMax, so that
// pointer must stay unique to one row.
constexpr LimitProperties kLimitProperties[] = {
    {&FbxTransform::GetTranslationLimits,
     &FbxTransform::GetTranslationLimits,
     &FbxNode::TranslationActive,
     {&FbxNode::TranslationMinX, &FbxNode::TranslationMinY, &FbxNode::TranslationMinZ},
     &FbxNode::TranslationMin,
     {&FbxNode::TranslationMaxX, &FbxNode::TranslationMaxY, &FbxNode::TranslationMaxZ},
     &FbxNode::TranslationMax},
    {&FbxTransform::GetRotationLimits,
     &FbxTransform::GetRotationLimits,
     &FbxNode::RotationActive,
     {&FbxNode::RotationMinX, &FbxNode::RotationMinY, &FbxNode::RotationMinZ},
     &FbxNode::RotationMin,
     {&FbxNode::RotationMaxX, &FbxNode::RotationMaxY, &FbxNode::RotationMaxZ},
     &FbxNode::RotationMax},
    {&FbxTransform::GetScalingLimits,
     &FbxTransform::GetScalingLimits,
     &FbxNode::ScalingActive,
     {&FbxNode::ScalingMinX, &FbxNode::ScalingMinY, &FbxNode::ScalingMinZ},
     &FbxNode::ScalingMin,
     {&FbxNode::ScalingMaxX, &FbxNode::ScalingMaxY, &FbxNode::ScalingMaxZ},
     &FbxNode::ScalingMax}};

// The largest scaling of a fresh transform, which is also what a node without a transform of its
// own reports. It is not the default that the class gives to ScalingMax.
const FbxDouble3& GetPlainScalingMax() {
    static const FbxTransform kPlain;
    return kPlain.GetScalingLimits().GetMax();
}

// type_identity keeps the value out of template deduction. T comes from the property alone, and
// the value converts to it.
template <class T>
void Update(FbxPropertyT<T>& property, const std::type_identity_t<T>& value, bool isSilent) {
    // An equal value is not written again, so a property that still leaves its value to the class
    // does not get one of its own for nothing.
    if (property.Get() == value) return;
    if (isSilent) {
        property.GetHandle().Set(&value, FbxTypeOf<T>(), true);
    } else {
        property.Set(value);
    }
}

void WriteLimitProperties(FbxNode& node, const LimitProperties& to, bool isSilent) {
    // The const transform is enough for reading, so writing properties does not give the node a
    // transform.
    const FbxLimits& limits = (std::as_const(node).GetTransform().*to.constLimits)();
    bool minActive[3];
    bool maxActive[3];
    limits.GetMinActive(minActive[0], minActive[1], minActive[2]);
    limits.GetMaxActive(maxActive[0], maxActive[1], maxActive[2]);
    Update(node.*to.active, limits.GetActive(), isSilent);
    for (int i = 0; i < 3; ++i) {
        Update(node.*to.minActive[i], minActive[i], isSilent);
        Update(node.*to.maxActive[i], maxActive[i], isSilent);
    }
    Update(node.*to.min, limits.GetMin(), isSilent);
    // The class default of ScalingMax differs from the maximum of a plain transform. Without this
    // exception, Update would see a difference on nodes whose largest scaling was never set, and
    // would write it to each of them.
    const bool leavesScalingMax = to.max == &FbxNode::ScalingMax && node.LeavesScalingMax();
    if (!leavesScalingMax) Update(node.*to.max, limits.GetMax(), isSilent);
}

// Builds the limits entirely from the properties. Nothing from the transform enters, so the caller
// can compare the two.
FbxLimits ReadLimitProperties(const FbxNode& node, const LimitProperties& from) {
    FbxLimits limits;
    const auto on = [&node](FbxPropertyT<bool> FbxNode::*property) { return (node.*property).Get(); };
    limits.SetActive(on(from.active));
    limits.SetMinActive(on(from.minActive[0]), on(from.minActive[1]), on(from.minActive[2]));
    limits.SetMaxActive(on(from.maxActive[0]), on(from.maxActive[1]), on(from.maxActive[2]));
    limits.SetMin((node.*from.min).Get());
    limits.SetMax((node.*from.max).Get());
    return limits;
}

// Takes over what one of the properties says.
void ReadLimitProperty(FbxLimits& limits, const FbxNode& node, const LimitProperties& from,
                       const FbxProperty& property) {
    // The flags can only be set three at a time, so the present ones are fetched first and just
    // the matching one is replaced. For TranslationMinY, minActive[1] takes the new value and the
    // other five flags go back unchanged.
    bool minActive[3], maxActive[3];
    limits.GetMinActive(minActive[0], minActive[1], minActive[2]);
    limits.GetMaxActive(maxActive[0], maxActive[1], maxActive[2]);
    for (int i = 0; i < 3; ++i) {
        if (property == node.*from.minActive[i]) minActive[i] = (node.*from.minActive[i]).Get();
        if (property == node.*from.maxActive[i]) maxActive[i] = (node.*from.maxActive[i]).Get();
    }
    limits.SetMinActive(minActive[0], minActive[1], minActive[2]);
    limits.SetMaxActive(maxActive[0], maxActive[1], maxActive[2]);
    // If the property belongs to another kind of limits, none of the tests match and the limits
    // stay equal to what came in. TakeLimit relies on that.
    if (property == node.*from.active) limits.SetActive((node.*from.active).Get());
    if (property == node.*from.min) limits.SetMin((node.*from.min).Get());
    if (property == node.*from.max) limits.SetMax((node.*from.max).Get());
}

// RotationSpaceForLimitOnly is not looked at here; LeavesPivotsAndLimits asks for it separately.
bool HasPlainPivots(const FbxNode& node) {
    for (const PivotProperty& pivot : kPivotProperties) {
        if ((node.*pivot.property).Get() != FbxNode::Pivot::DefaultOf(pivot.vector).GetXYZ()) return false;
    }
    return node.RotationOrder.Get() == FbxEuler::eEulerXYZ &&
           node.QuaternionInterpolate.Get() == eQuatInterpOff;
}

// Apart from the largest scaling, for which the class has another default than nodes have.
bool HasPlainLimits(const FbxNode& node) {
    const FbxTransform plain;
    for (const LimitProperties& properties : kLimitProperties) {
        FbxLimits limits = ReadLimitProperties(node, properties);
        // Putting in the plain maximum takes ScalingMax out of the comparison, while the smallest
        // scaling and the flags still count.
        if (properties.max == &FbxNode::ScalingMax) limits.SetMax(GetPlainScalingMax());
        if (limits != (plain.*properties.constLimits)()) return false;
    }
    return true;
}

// By id, without the largest scaling.
std::vector<bool> MarkPivotsAndLimits(const FbxNode& node) {
    std::vector<bool> marked;
    const auto mark = [&](const FbxProperty& property) {
        const auto id = static_cast<std::size_t>(property.GetHandle().GetId());
        // The list grows to the highest id seen. Marking id 40 in an empty list gives 41 entries,
        // of which 0 to 39 are false.
        if (id >= marked.size()) marked.resize(id + 1);
        marked[id] = true;
    };
    for (const PivotProperty& pivot : kPivotProperties)
        mark(node.*pivot.property);
    mark(node.RotationOrder);
    mark(node.RotationSpaceForLimitOnly);
    mark(node.QuaternionInterpolate);
    for (const LimitProperties& properties : kLimitProperties) {
        mark(node.*properties.active);
        for (int i = 0; i < 3; ++i) {
            mark(node.*properties.minActive[i]);
            mark(node.*properties.maxActive[i]);
        }
        mark(node.*properties.min);
        // ScalingMax stays unmarked, so an override of it goes unnoticed in LeavesPivotsAndLimits.
        // Both callers therefore check it themselves.
        if (properties.max != &FbxNode::ScalingMax) mark(node.*properties.max);
    }
    return marked;
}

// Whether all properties that carry pivots and limits, the largest scaling apart, say what a node has that
// was never given any. Most nodes leave them to their class, which is asked once for as long as it stays the
// same.
bool LeavesPivotsAndLimits(const FbxNode& node) {
    // The node's page holds its own values and the page it is an instance of holds the defaults.
    // If that one is an instance in turn, the defaults belong to another node.
    const FbxPropertyPage& page = *node.RootProperty.GetHandle().GetPage();
    const FbxPropertyPage* defaults = page.GetInstanceOf();
    // A reference clone has another node's values.
    if (!defaults || defaults->GetInstanceOf()) return false;
    // What was found out for one page of defaults: which ids to look at, and whether their values
    // are plain. The second stays empty until a node without overrides comes by to answer it.
    struct Known {
        std::uint64_t mStamp = 0;
        std::vector<bool> mMarked;
        std::optional<bool> mIsPlain;
    };
    // There is room for one page only. Another stamp replaces both the marks and the answer, so
    // nothing learned from an earlier state is used again.
    static FbxImmortal<Known> remembered;
    Known& known = *remembered;
    if (known.mStamp != defaults->GetStamp())
        known = {defaults->GetStamp(), MarkPivotsAndLimits(node), std::nullopt};
    // An override counts even if its value equals the default. The callers then go the long way,
    // which compares the values themselves. This test must come before the next one: only a node
    // without overrides shows the values of the class, and only then does its answer hold for
    // other nodes.
    if (page.OverridesAnyOf(known.mMarked)) return false;
    if (!known.mIsPlain)
        known.mIsPlain =
            HasPlainPivots(node) && !node.RotationSpaceForLimitOnly.Get() && HasPlainLimits(node);
    return *known.mIsPlain;
}

}  // namespace

// Both halves are needed: a modified property must follow the limits, and a limit that was changed
// must reach the property.
bool FbxNode::LeavesScalingMax() const {
    return !ScalingMax.Modified() && GetTransform().GetScalingLimits().GetMax() == GetPlainScalingMax();
}

void FbxNode::UpdatePropertiesFromPivotsAndLimits(bool isSilent) {
    // With no transform, an untouched source set and plain properties, both sides already agree on
    // everything except perhaps the largest scaling.
    if (!mTransform && mPivots.IsDefault(eSourcePivot) && LeavesPivotsAndLimits(*this)) {
        // LeavesPivotsAndLimits says nothing about ScalingMax. A value given to it goes back to
        // the plain maximum, just as WriteLimitProperties would do for a node without a transform.
        if (ScalingMax.Modified()) Update(ScalingMax, GetPlainScalingMax(), isSilent);
        return;
    }
    const FbxBareValues properties;
    // If the set has no record this is the shared default, so properties with other values are set
    // back to the defaults.
    const Pivot& pivots = mPivots.Get(eSourcePivot);
    for (const PivotProperty& pivot : kPivotProperties)
        Update(this->*pivot.property, pivots.Get(pivot.vector).GetXYZ(), isSilent);
    Update(RotationOrder, pivots.mRotationOrder, isSilent);
    Update(RotationSpaceForLimitOnly, pivots.mRotationSpaceForLimitOnly, isSilent);
    Update(QuaternionInterpolate, pivots.mQuaternionInterpolation, isSilent);
    for (const LimitProperties& limits : kLimitProperties)
        WriteLimitProperties(*this, limits, isSilent);
}

void FbxNode::ResetLimitsRecursive(FbxNode* node) {
    const FbxBareValues values;
    FbxWalkNodes(node, [](FbxNode& entered) {
        for (const LimitProperties& properties : kLimitProperties) {
            // The limits are changed in place, which needs the writable transform; the properties
            // are then brought into line below.
            FbxLimits& limits = (entered.GetTransform().*properties.limits)();
            limits = FbxLimits();
            if (properties.max == &FbxNode::ScalingMax) {
                // Empty limits are not what scaling is reset to; its two bounds become 1, the
                // neutral factor.
                limits.SetMin(FbxDouble3(1.0, 1.0, 1.0));
                limits.SetMax(FbxDouble3(1.0, 1.0, 1.0));
            }
            WriteLimitProperties(entered, properties, false);
        }
        return true;
    });
}

bool FbxNode::HasDefaultPivotProperties() const {
    return HasPlainPivots(*this);
}

void FbxNode::UpdatePivotsAndLimitsFromProperties() {
    // A transform of the node's own may hold limits that differ from plain properties, so this
    // shortcut is only open without one. ScalingMax needs its own test because the marks leave it
    // out.
    if (!mTransform && LeavesPivotsAndLimits(*this) && ScalingMax.Get() == GetPlainScalingMax()) return;
    if (!HasDefaultPivotProperties()) {
        const EPivotSet set = eSourcePivot;
        // The setters write the source record and, where it is mirrored, the transform as well.
        SetRotationOrder(set, RotationOrder.Get());
        for (const PivotProperty& pivot : kPivotProperties)
            (this->*pivot.set)(set, (this->*pivot.property).Get());
        SetUseRotationSpaceForLimitOnly(set, RotationSpaceForLimitOnly.Get());
        SetQuaternionInterpolation(set, QuaternionInterpolate.Get());
        // Only the source set has properties to read from. The destination set gives up its old
        // values and reads as defaults from here on.
        mPivots.ResetRecord(eDestinationPivot);
    }
    for (const LimitProperties& properties : kLimitProperties) {
        // All properties of one kind are read before the comparison, so the transform takes them
        // over in a single assignment.
        const FbxLimits limits = ReadLimitProperties(*this, properties);
        // Equal ones need no transform of the node's own.
        if (limits == (std::as_const(*this).GetTransform().*properties.constLimits)()) continue;
        (GetTransform().*properties.limits)() = limits;
    }
    // Curves that were read turn by angles until they are told otherwise.
    if (QuaternionInterpolate.Get() != eQuatInterpOff) UpdateRotationCurvesInterpolation();
}

bool FbxNode::TakeValue(const FbxProperty& property) {
    // What callers mostly set is declared behind all of these.
    if (property.GetHandle().GetId() > GeometricScaling.GetHandle().GetId()) return false;
    constexpr EPivotSet kSet = eSourcePivot;
    // May be the shared default. The comparisons below need only the present values, so looking at
    // a property creates no record.
    const Pivot& present = mPivots.Get(kSet);
    for (const PivotProperty& pivot : kPivotProperties) {
        if (property != this->*pivot.property) continue;
        const FbxDouble3 value = (this->*pivot.property).Get();
        // Nothing changed, and the property can match no other row, so the search ends here. The
        // result true is kept for values that were really taken over.
        if (present.Get(pivot.vector).GetXYZ() == value) return false;
        (this->*pivot.set)(kSet, value);
        return true;
    }
    // If the order is the same, control runs on through the remaining tests to TakeLimit, which
    // matches nothing and returns false.
    if (property == RotationOrder && present.mRotationOrder != RotationOrder.Get()) {
        SetRotationOrder(kSet, RotationOrder.Get());
        return true;
    }
    if (property == RotationSpaceForLimitOnly &&
        present.mRotationSpaceForLimitOnly != RotationSpaceForLimitOnly.Get()) {
        SetUseRotationSpaceForLimitOnly(kSet, RotationSpaceForLimitOnly.Get());
        return true;
    }
    if (property == QuaternionInterpolate &&
        present.mQuaternionInterpolation != QuaternionInterpolate.Get()) {
        SetQuaternionInterpolation(kSet, QuaternionInterpolate.Get());
        // The rotation curves hold the mode themselves, so they have to be told apart from the
        // pivot set.
        UpdateRotationCurvesInterpolation();
        return true;
    }
    return TakeLimit(property);
}

bool FbxNode::TakeLimit(const FbxProperty& property) {
    for (const LimitProperties& properties : kLimitProperties) {
        const FbxLimits& present = (std::as_const(*this).GetTransform().*properties.constLimits)();
        // The change is tried on a copy. If TranslationMin goes from (0, 0, 0) to (1, 2, 3), the
        // copy for translation differs from the present limits, is stored, and the search ends.
        FbxLimits limits = present;
        ReadLimitProperty(limits, *this, properties, property);
        // Equal means either that the property belongs to another kind or that its value is
        // already in place. Neither needs a transform, and the next kind is tried.
        if (limits == present) continue;
        // Without scaling limits the node has the largest scaling of its class.
        if (properties.max == &FbxNode::ScalingMax && present == FbxLimits()) limits.SetMax(ScalingMax.Get());
        (GetTransform().*properties.limits)() = limits;
        return true;
    }
    // The property is no limit, or it says what the transform already has.
    return false;
}

}  // namespace fbxsdk
