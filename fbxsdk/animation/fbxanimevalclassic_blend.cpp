// How the layers of a stack combine.
#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimevalclassic.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/base/fbxrotationorder.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/objects/fbxdatatype.h"

namespace fbxsdk {

namespace {

// Angles and differences up to this size count as zero in the quaternion code below.
constexpr double kEpsilon = std::numeric_limits<double>::epsilon();

// The type that holds that number of doubles.
EFbxType DoubleType(int count) {
    // Any count outside 1 to 4 is taken for a matrix of 16 doubles, the size of the buffer in
    // EvaluatePropertyValue.
    switch (count) {
        case 1:
            return eFbxDouble;
        case 2:
            return eFbxDouble2;
        case 3:
            return eFbxDouble3;
        case 4:
            return eFbxDouble4;
        default:
            return eFbxDouble4x4;
    }
}

// Goes through a matrix because the same three angles give different rotations under different
// rotation orders.
FbxQuaternion ToQuaternion(const FbxVector4& angles, int rotationOrder) {
    FbxAMatrix matrix;
    FbxRotationOrder(rotationOrder).V2M(matrix, angles);
    return matrix.GetUnnormalizedQ();
}

// A rotation has two quaternions: takes the one from which `other` is reached the shorter way round.
FbxQuaternion OnSideOf(const FbxQuaternion& other, const FbxQuaternion& rotation) {
    // A quaternion and its negative turn a node alike, but a negative dot product means the
    // negative is nearer. Next to the identity (0, 0, 0, 1), a rotation whose last component is
    // -0.9 is replaced by the one with 0.9.
    return rotation.DotProduct(other) < 0.0 ? -rotation : rotation;
}

}  // namespace

void FbxAnimEvalClassic::EvaluatePropertyValue(FbxPropertyEvalState* result, const FbxProperty& property,
                                               const FbxTime& time) {
    const int count = FbxTypeComponentCount(property.GetPropertyDataType().GetType());
    // Types without components and states without a value holder are left alone, and mEvaluated
    // stays as it was.
    if (count == 0 || !result->mValue) return;
    double values[16] = {};
    // Reads the static value as doubles. It goes back the same way below, so the layers can be
    // blended without regard to the property's own type.
    property.Get(values, DoubleType(count));

    const FbxScene* scene = GetScene();
    const FbxAnimStack* stack = scene ? scene->GetCurrentAnimationStack() : nullptr;
    if (stack && time != FbxTime(FbxTime::kInfinite)) BlendLayers(values, count, property, time, *stack);

    result->mValue->Set(values, DoubleType(count));
    result->mEvaluated = true;
}

// Takes the property by value because the curve node lookups need one that is not const, while the
// caller only has a const reference.
void FbxAnimEvalClassic::BlendLayers(double* values, int count, FbxProperty property, const FbxTime& time,
                                     const FbxAnimStack& stack) {
    bool isAnimated = false;
    for (int i = 0, layerCount = stack.GetSrcObjectCount<FbxAnimLayer>(); i < layerCount; ++i) {
        FbxAnimLayer* layer = stack.GetSrcObject<FbxAnimLayer>(i);
        if (layer->Mute.Get() || !HasAnimationCurveNode(property, layer)) continue;
        // The static value is no part of the sum.
        if (!isAnimated) std::fill(values, values + count, 0.0);
        isAnimated = true;
        // Here the first layer is blended with its weight like the others. An additive one with a
        // value of 10 and a weight of 50 gives 0 + 5 = 5, where the base layer of a node's
        // transform would give 10.
        BlendPropertyEvalWithLayer(values, count, property, nullptr, time, layer, eSimple);
    }
}

// The buffer is shared by all calls, so its values last until the next one. Entries from the
// returned count on may be left over from a longer curve node and must not be read.
int FbxAnimEvalClassic::EvaluateChannels(FbxProperty& property, const FbxTime& time, FbxAnimLayer* layer) {
    FbxAnimCurveNode* curveNode = property.GetCurveNode(layer);
    const int count = curveNode ? curveNode->GetChannelsCount() : 0;
    if (count <= 0) return 0;
    if (mChannelValues.size() < static_cast<std::size_t>(count))
        mChannelValues.resize(static_cast<std::size_t>(count));
    curveNode->Evaluate(mChannelValues.data(), time);
    return count;
}

void FbxAnimEvalClassic::ComputeTRSAnimationLayer(FbxNodeEvalState* result, FbxNode* node, FbxVector4& lt,
                                                  FbxVector4& lr, FbxVector4& ls, const FbxTime& time,
                                                  FbxAnimLayer* layer, bool blend) {
    struct Channel {
        FbxProperty& property;
        FbxVector4& value;
        EBlendType type;
    };
    const Channel channels[] = {{node->LclTranslation, lt, eSimple},
                                {node->LclRotation, lr, eRotation},
                                {node->LclScaling, ls, eScaling}};
    for (const Channel& channel : channels) {
        double* values = channel.value;
        if (blend) {
            BlendPropertyEvalWithLayer(values, 3, channel.property, result, time, layer, channel.type);
        } else {
            // The base layer's values are copied as they are, without its weight or blend mode. A
            // property without a curve node here has a count of 0 and keeps its vector; with fewer
            // than three channels the remaining components keep theirs.
            const int count = EvaluateChannels(channel.property, time, layer);
            std::copy_n(mChannelValues.begin(), std::min(count, 3), values);
        }
    }
}

void FbxAnimEvalClassic::BlendPropertyEvalWithLayer(double* values, int count, FbxProperty& property,
                                                    FbxNodeEvalState* result, const FbxTime& time,
                                                    FbxAnimLayer* layer, EBlendType type) {
    // The weight first, since it may need the buffer too.
    double weight = layer->Weight.Get();
    // A weight animated on its own layer replaces the static one.
    if (EvaluateChannels(layer->Weight, time, layer) > 0) weight = mChannelValues[0];
    // Weights are percentages: 25 becomes 0.25.
    weight /= 100.0;

    const int appliedCount = EvaluateChannels(property, time, layer);
    if (appliedCount == 0) return;
    // Points into the shared buffer, so nothing may call EvaluateChannels again before the
    // blending is done.
    const double* applied = mChannelValues.data();
    const bool bypass = layer->GetBlendModeBypass(property.GetPropertyDataType().GetType());
    // A type that bypasses the layer's blend mode overrides what the lower layers gave.
    const FbxAnimLayer::EBlendMode mode = bypass ? FbxAnimLayer::eBlendOverride : layer->BlendMode.Get();
    switch (type) {
        case eSimple:
            BlendSimple(values, count, applied, appliedCount, weight, mode);
            break;
        case eRotation:
            BlendRotation(values, count, applied, appliedCount, weight, mode,
                          layer->RotationAccumulationMode.Get(),
                          result ? result->mTransform->GetAppliedRotationOrder() : FbxEuler::eEulerXYZ);
            break;
        case eScaling:
            BlendScaling(values, count, applied, appliedCount, weight, mode,
                         layer->ScaleAccumulationMode.Get());
            break;
    }
}

// With a value of 10 from the layers below, 20 applied and a weight of 0.25, additive gives 10 + 5
// = 15, override gives 5 and passthrough gives 7.5 + 5 = 12.5. Override thus scales by the weight
// too, but drops what was below. Components without an applied channel stay as they are.
void FbxAnimEvalClassic::BlendSimple(double* values, int count, const double* applied, int appliedCount,
                                     double weight, FbxAnimLayer::EBlendMode mode) {
    for (int i = 0, end = std::min(count, appliedCount); i < end; ++i) {
        const double part = applied[i] * weight;
        switch (mode) {
            case FbxAnimLayer::eBlendAdditive:
                values[i] += part;
                break;
            case FbxAnimLayer::eBlendOverride:
                values[i] = part;
                break;
            case FbxAnimLayer::eBlendOverridePassthrough:
                values[i] = values[i] * (1.0 - weight) + part;
                break;
        }
    }
}

void FbxAnimEvalClassic::BlendScaling(double* values, int count, const double* applied, int appliedCount,
                                      double weight, FbxAnimLayer::EBlendMode mode,
                                      FbxAnimLayer::EScaleAccumulationMode accumulation) {
    if (accumulation == FbxAnimLayer::eScaleAdditive) {
        BlendSimple(values, count, applied, appliedCount, weight, mode);
        return;
    }
    if (accumulation != FbxAnimLayer::eScaleMultiply) return;
    for (int i = 0, end = std::min(count, appliedCount); i < end; ++i) {
        const double value = std::abs(values[i]);
        // The weight is an exponent here, so a weight of 0 gives the neutral factor 1. With 2 from
        // below, 4 applied and a weight of 0.5, the part is 2: additive gives 4, override 2 and
        // passthrough about 2.83. Magnitudes are used because std::pow yields NaN for a negative
        // base with a fractional exponent.
        const double part = std::pow(std::abs(applied[i]), weight);
        switch (mode) {
            case FbxAnimLayer::eBlendAdditive:
                values[i] = value * part;
                break;
            case FbxAnimLayer::eBlendOverride:
                values[i] = part;
                break;
            case FbxAnimLayer::eBlendOverridePassthrough:
                values[i] = std::pow(value, 1.0 - weight) * part;
                break;
        }
    }
}

void FbxAnimEvalClassic::BlendRotation(double* values, int count, const double* applied, int appliedCount,
                                       double weight, FbxAnimLayer::EBlendMode mode,
                                       FbxAnimLayer::ERotationAccumulationMode accumulation,
                                       int rotationOrder) {
    if (accumulation == FbxAnimLayer::eRotationByChannel) {
        // By channel, the three angles are blended as plain numbers; by layer, the code below
        // blends whole rotations as quaternions.
        BlendSimple(values, count, applied, appliedCount, weight, mode);
        return;
    }
    if (accumulation != FbxAnimLayer::eRotationByLayer || count < 3 || appliedCount < 1) return;

    FbxVector4 angles(0.0, 0.0, 0.0);
    // Angles that have no channel on the layer stay 0.
    std::copy_n(applied, std::min(appliedCount, 3), static_cast<double*>(angles));
    const FbxQuaternion from = ToQuaternion(FbxVector4(values[0], values[1], values[2]), rotationOrder);
    const bool passesThrough = mode == FbxAnimLayer::eBlendOverridePassthrough;
    // Passthrough moves from the lower layers' rotation towards this one, so the side is chosen
    // against `from`. The other modes weight a turn that starts at the identity: 270 degrees about
    // an axis counts as -90, and half of it is -45, not 135.
    FbxQuaternion to = OnSideOf(passesThrough ? from : FbxQuaternion(), ToQuaternion(angles, rotationOrder));
    FbxQuaternion blended;
    switch (mode) {
        case FbxAnimLayer::eBlendAdditive:
            QWeight(to.Buffer(), weight);
            // Quaternion products do not commute: the layer's turn has to stay on the right of the
            // lower layers' result.
            blended = from.Product(to);
            break;
        case FbxAnimLayer::eBlendOverride:
            QWeight(to.Buffer(), weight);
            blended = to;
            break;
        case FbxAnimLayer::eBlendOverridePassthrough:
            QSlerp(blended.Buffer(), from.Buffer(), to.Buffer(), weight);
            break;
        default:
            // An unknown mode leaves the values untouched.
            return;
    }
    FbxAMatrix matrix;
    matrix.SetQOnly(blended);
    // Must use the rotation order with which the angles were read above, or they would describe
    // another rotation.
    FbxRotationOrder(rotationOrder).M2V(angles, matrix);
    std::copy_n(static_cast<const double*>(angles), 3, values);
}

void QWeight(double* quaternion, double weight) {
    // Half the angle of the rotation, for a quaternion of length one. Rounding can push the last
    // component slightly past 1, where std::acos would return NaN; hence the clamp.
    const double angle = std::acos(std::clamp(quaternion[3], -1.0, 1.0));
    // Without a turn there is nothing to weight, and the division below would be by zero. Written
    // as a negation, the test also returns on NaN.
    if (!(std::abs(angle) > kEpsilon)) return;
    // For a turn of 90 degrees and a weight of 0.5, the half angle goes from 45 to 22.5 degrees
    // and the factor is 0.383 / 0.707 = 0.541, which leaves a turn of 45 degrees about the same
    // axis.
    const double scale = std::sin(weight * angle) / std::sin(angle);
    for (int i = 0; i < 3; ++i) {
        quaternion[i] *= scale;
    }
    quaternion[3] = std::cos(weight * angle);
}

void QSlerp(double* result, const double* from, const double* to, double weight) {
    constexpr double kTolerance = 1e-6;
    const double cosine = from[0] * to[0] + from[1] * to[1] + from[2] * to[2] + from[3] * to[3];
    if (1.0 + cosine > kTolerance) {
        double fromPart = 1.0 - weight;
        double toPart = weight;
        const double distance = std::min(std::abs(cosine), 1.0);
        // For nearly equal quaternions the sine of the angle approaches zero, so the linear parts
        // set above are kept.
        if (1.0 - distance > kTolerance) {
            const double angle = std::acos(distance);
            // At a cosine of 0.5 the angle is 60 degrees, and a weight of 0.5 gives both parts sin
            // 30 / sin 60 = 0.577. Unlike linear parts, these keep the result at length one.
            fromPart = std::sin((1.0 - weight) * angle) / std::sin(angle);
            toPart = std::sin(weight * angle) / std::sin(angle);
        }
        // The angle was measured from the absolute cosine, so a `to` on the far side has to be
        // negated to match. BlendRotation aligns the two beforehand; this serves callers that do
        // not.
        if (cosine < 0.0) toPart = -toPart;
        for (int i = 0; i < 4; ++i) {
            result[i] = fromPart * from[i] + toPart * to[i];
        }
        return;
    }

    // Opposite quaternions are the same rotation: any way round will do.
    const bool isIdentity = std::abs(from[0]) < kEpsilon && std::abs(from[1]) < kEpsilon &&
                            std::abs(from[2]) < kEpsilon && std::abs(from[3] - 1.0) < kEpsilon;
    if (isIdentity && std::abs(from[3] + to[3]) < kEpsilon) {
        std::copy_n(to, 4, result);
        return;
    }
    const double fromPart = std::sin((0.5 - weight) * std::numbers::pi);
    const double toPart = std::sin(weight * std::numbers::pi);
    const double blended[4] = {fromPart * from[0] - toPart * from[1], fromPart * from[1] + toPart * from[0],
                               fromPart * from[2] - toPart * from[3], from[2]};
    std::copy_n(blended, 4, result);
}

}  // namespace fbxsdk
