/*
 * Declares the properties that constraints have in common, and keeps a source's weight and offsets
 * in properties that are found by the source's name, not by its connection. Adding a source
 * connects it and writes its weight property; reading a weight looks the name up again. After a
 * source is renamed, FollowSourceName has to move or copy these properties with their animation,
 * or the lookup would miss them.
 */
#include "fbxsdk/rigging/fbxconstraint.h"

#include <algorithm>

#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimutilities.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

namespace fbxsdk {

namespace {

// The curve nodes and their channels bear the name of the property.
bool Rename(const FbxProperty& property, const FbxString& name) {
    // Kept before the property is renamed, because the curve nodes and channels are matched by it
    // afterwards. If SetName fails, they are still untouched and the caller can copy instead.
    const FbxString former = property.GetName();
    if (!property.GetHandle().SetName(name)) return false;
    for (FbxAnimCurveNode* curveNode : property.GetSrcObjects<FbxAnimCurveNode>()) {
        if (former == curveNode->GetName()) curveNode->SetName(name);
        curveNode->GetChannel(former.Buffer()).GetHandle().SetName(name);
    }
    return true;
}

void CopyWithKeys(FbxProperty from, FbxProperty to, FbxScene* scene) {
    to.ModifyFlag(from.GetFlags(), true);
    to.CopyValue(from);
    FbxAnimUtilities::ShareAnimCurves(to, from, scene);
    // Has to follow the sharing, as it goes through the curve nodes that the copy has by then.
    for (FbxAnimCurveNode* curveNode : to.GetSrcObjects<FbxAnimCurveNode>())
        curveNode->MakeOwn(to);
}

}  // namespace

void FbxConstraint::ConstructProperties(bool forceSet) {
    FbxObject::ConstructProperties(forceSet);
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&FbxConstraint::Active>, "Active", &FbxBoolDT, true},
        {FbxMember<&FbxConstraint::Lock>, "Lock", &FbxBoolDT, false},
        {FbxMember<&FbxConstraint::Weight>, "Weight", &FbxWeightDT, 100.0, FbxPropertyFlags::eAnimatable},
    };
    FbxDeclareProperties(*this, forceSet, kRows);
}

// Only the name counts, so a source that was disconnected still gets the weight stored under its
// name.
double FbxConstraint::GetSourceWeight(const FbxObject* source) const {
    const FbxProperty weight = source ? RootProperty.Find(GetWeightPropertyName(source)) : FbxProperty();
    return weight.IsValid() ? weight.Get<double>() : 100.0;
}

// The source must bear its new name already, and the former one must differ from it, because what
// stands under the new name is destroyed. If one of two sources named Hand becomes Arm,
// Hand.Weight stays for the other and Arm.Weight is a copy; if it was the only Hand, the property
// itself is renamed.
void FbxConstraint::FollowSourceName(const FbxProperty& sources, const FbxObject& source,
                                     const FbxString& former) {
    const FbxProperty* weighted = GetWeightedSources();
    if (!weighted || sources != *weighted) return;
    const std::vector<FbxObject*> all = sources.GetSrcObjects<FbxObject>();
    const auto isTaken = [&](const FbxString& name) {
        return std::any_of(all.begin(), all.end(), [&](const FbxObject* other) {
            return other != &source && name == other->GetName();
        });
    };
    const FbxString name = source.GetName();
    // Going on would destroy the properties that the other source of this name uses.
    if (isTaken(name)) return;
    const bool isShared = isTaken(former);
    for (const char* suffix : {kWeightSuffix, kTranslationOffsetSuffix, kRotationOffsetSuffix}) {
        const FbxProperty property = RootProperty.Find(former + suffix);
        if (!property.IsValid()) continue;
        // What a source left behind that is gone.
        RootProperty.Find(name + suffix).Destroy();
        if (isShared || !Rename(property, name + suffix))
            CopyWithKeys(property,
                         FbxProperty::Create(RootProperty, property.GetPropertyDataType(), name + suffix),
                         GetScene());
    }
}

void FbxConstraint::AddWeightedSource(FbxProperty& sources, FbxObject* object, double weight) {
    if (!object) return;
    if (!sources.IsConnectedSrcObject(object)) sources.ConnectSrcObject(object);
    CreateWeightPropertyForSourceObject(this, object, weight);
}

FbxString GetWeightPropertyName(const FbxObject* source) {
    return source->GetNameWithoutNameSpacePrefix() + FbxConstraint::kWeightSuffix;
}

void CreateWeightPropertyForSourceObject(FbxObject* constraint, const FbxObject* source, double weight) {
    if (!constraint || !source) return;
    FbxProperty property = FbxProperty::Create(constraint, FbxDoubleDT, GetWeightPropertyName(source));
    property.ModifyFlag(FbxPropertyFlags::eAnimatable, true);
    property.Set(weight);
}

}  // namespace fbxsdk
