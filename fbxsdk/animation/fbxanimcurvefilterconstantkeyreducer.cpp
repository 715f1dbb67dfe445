/*
 * Thins out the flat stretches of a curve by walking back from the last key in range and removing
 * the runs that IsKeyConstant() accepts. For a node, it picks a threshold by name, lends it to the
 * tolerances and lets the base class hand over the curves one by one. A curve given directly is
 * measured by mValueTolerance as it stands. SetModes() fills the thresholds from the options, so
 * it has to come before Apply() to have an effect.
 */
#include "fbxsdk/animation/fbxanimcurvefilterconstantkeyreducer.h"

#include <algorithm>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/curves/kfcurvefilter.h"
#include "fbxsdk/curves/kfcurvekey.h"
#include "fbxsdk/curves/kfcurvenode.h"
#include "fbxsdk/fileio/fbxiosettings.h"

namespace fbxsdk {

using Def = FbxAnimCurveDef;

// Tests the key and up to two neighbours on each side, cut off at firstIndex and lastIndex: for
// index 1 in the range 0 to 9, these are keys 3, 2, 1 and 0. The first one that fails settles the
// answer.
bool FbxAnimCurveFilterConstantKeyReducer::IsKeyConstant(FbxAnimCurve& curve, int index, int firstIndex,
                                                         int lastIndex, double minValue, double maxValue,
                                                         bool keepNotPureAutoKeys) {
    for (int i = std::min(index + 2, lastIndex), first = std::max(index - 2, firstIndex); i >= first; --i) {
        if (curve.KeyGetInterpolation(i) == Def::eInterpolationCubic) {
            if (keepNotPureAutoKeys && !(curve.KeyGetTangentMode(i) & Def::eTangentAuto)) return false;
            if (curve.KeyGetLeftAuto(i) != 0.0f || curve.KeyGetRightAuto(i) != 0.0f) return false;
        }
        const double value = curve.KeyGetValue(i);
        // Written as a negation so that a NaN, which fails both comparisons, counts as not
        // constant.
        if (!(value >= minValue && value <= maxValue)) return false;
    }
    return true;
}

// A side counts only if its type isn't eConstant and its count isn't 0; a repetition with a count
// of 0 doesn't protect the end keys.
static bool GoesOn(const FbxAnimCurve& curve) {
    const bool before = curve.GetPreExtrapolation() != FbxAnimCurve::eConstant;
    const bool after = curve.GetPostExtrapolation() != FbxAnimCurve::eConstant;
    return (before && curve.GetPreExtrapolationCount() != 0) ||
           (after && curve.GetPostExtrapolationCount() != 0);
}

bool FbxAnimCurveFilterConstantKeyReducer::Apply(FbxAnimCurve& curve, FbxStatus* status) {
    if (status) status->Clear();
    // This is a success with the curve untouched, not a failure.
    if (IsByQuaternions(curve)) return true;
    if (curve.KeyGetCount() == 0) return Fail(status, "No key to be filtered");
    const int first = GetStartKey(curve);
    const int last = GetStopKey(curve);
    // A curve that goes on outside its keys repeats what lies between the ends.
    const bool keepEnds = mKeepFirstAndLastKeys || GoesOn(curve);
    // With the ends kept, a range that stops at key 0 has nothing between them to remove.
    if (keepEnds && last <= 0) return true;
    curve.KeyModifyBegin();
    RemoveConstantKeys(curve, first, last, keepEnds);
    curve.KeyModifyEnd();
    return true;
}

// Walks backwards, so that a removal doesn't shift the indices still to come. Take linear keys
// with the values 5, 5, 5, 5, 5, 9, a tolerance of 0.009 and no ends kept: key 5 differs from its
// neighbours, and keys 4 and 3 have it within two places, so all three stay. Keys 2, 1 and 0 form
// a run and go.
void FbxAnimCurveFilterConstantKeyReducer::RemoveConstantKeys(FbxAnimCurve& curve, int first, int last,
                                                              bool keepEnds) {
    const int lowest = keepEnds ? first + 1 : first;
    int index = keepEnds ? last - 1 : last;
    while (index >= lowest) {
        // The run of constant keys that ends here. Their neighbours count outside the range, too.
        const double value = curve.KeyGetValue(index);
        // The last key of the run is the measure for all of it, so a slow drift can't add up past
        // the tolerance.
        int tested = index;
        while (tested >= lowest &&
               IsKeyConstant(curve, tested, 0, curve.KeyGetCount() - 1, value - mValueTolerance,
                             value + mValueTolerance, mKeepNotPureAutoKeys)) {
            --tested;
        }
        const int count = index - tested;
        // Reached only if the curve is flat from its first key to its last and no ends are kept.
        // The level is read before the removal, while the key still exists.
        if (count == curve.KeyGetCount()) {
            const float level = curve.KeyGetValue(first);
            curve.KeyRemove(mKeepOneKey ? first + 1 : first, last);
            // All that the curve animates stays where it was, in files too.
            for (int i = 0; !mKeepOneKey && i < curve.RootProperty.GetDstPropertyCount(); ++i)
                curve.SetValue(level, i);
        } else if (count > 0) {
            curve.KeyRemove(tested + 1, index);
        }
        // The key that ended the run stays, and is nobody's reference.
        index = tested - 1;
    }
}

bool FbxAnimCurveFilterConstantKeyReducer::Apply(FbxAnimCurveNode& curveNode, FbxStatus* status) {
    if (!curveNode.IsAnimated() || curveNode.GetQuaternionInterpolation() != 0) return false;
    KFCurveNode* image = curveNode.GetKFCurveNode();
    const bool isStepped = !image || KFCURVE_IsAllSameInterpolation(image, kKeyConstant);
    const double threshold = image ? ThresholdFor(*image) : mDefaultThreshold;
    // The threshold is taken from the image before this release. An early return placed above
    // would skip the release.
    curveNode.ReleaseKFCurveNode();
    // Without an image, or with kKeyConstant throughout, the node's curves are left alone.
    if (isStepped) return false;

    const double derivativeTolerance = mDerivativeTolerance;
    const double valueTolerance = mValueTolerance;
    // The single-curve form reads its tolerance from the member, so the threshold stands in for
    // the duration of the call and the caller's settings come back afterwards.
    mDerivativeTolerance = mValueTolerance = threshold;
    const bool isDone = FbxAnimCurveFilter::Apply(curveNode, status);
    mDerivativeTolerance = derivativeTolerance;
    mValueTolerance = valueTolerance;
    return isDone;
}

// The parent's name counts as well, so that a node X under "Lcl Translation" gets
// mTranslationThreshold. A name that fits nowhere gets the default.
double FbxAnimCurveFilterConstantKeyReducer::ThresholdFor(const KFCurveNode& node) const {
    const FbxString name = node.GetName();
    const FbxString parent = node.GetParent() ? node.GetParent()->GetName() : "";
    const auto isNamed = [&](const char* shortName, const char* longName) {
        return name == shortName || name == longName || parent == shortName || parent == longName;
    };
    if (isNamed("R", "Lcl Rotation")) return mRotationThreshold;
    if (isNamed("S", "Lcl Scaling")) return mScalingThreshold;
    if (isNamed("T", "Lcl Translation")) return mTranslationThreshold;
    return mDefaultThreshold;
}

// Assigning a new object also resets the inherited time range and the thresholds taken by
// SetModes().
void FbxAnimCurveFilterConstantKeyReducer::Reset() {
    *this = FbxAnimCurveFilterConstantKeyReducer();
}

void FbxAnimCurveFilterConstantKeyReducer::SetModes(bool exporting, FbxIOSettings& settings) {
    const auto precision = [&](const char* option, double defaultValue) {
        // Both directions share the path after its first part, "Export" or "Import"; the option's
        // name ends it.
        const FbxString path = FbxString(exporting ? "Export" : "Import") +
                               "|IncludeGrp|Animation|CurveFilter|CurveFilterApplyCstKeyRed|" + option;
        return settings.GetDoubleProp(path.Buffer(), defaultValue);
    };
    mDefaultThreshold = precision("CurveFilterCstKeyRedOPrec", 0.009);
    mTranslationThreshold = precision("CurveFilterCstKeyRedTPrec", 0.00009);
    mRotationThreshold = precision("CurveFilterCstKeyRedRPrec", 0.009);
    mScalingThreshold = precision("CurveFilterCstKeyRedSPrec", 0.004);
    // An import leaves one key on a flat curve; for an export, mKeepOneKey stays as the caller set
    // it.
    if (!exporting) mKeepOneKey = true;
}

}  // namespace fbxsdk
