// Pivot conversion: takes pivots, offsets and rotation spaces out of a node, into its curves, its values and
// the points of its geometry.
#include <algorithm>
#include <cmath>
#include <unordered_set>
#include <utility>
#include <vector>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvefilterconstantkeyreducer.h"
#include "fbxsdk/animation/fbxanimcurvefiltermatrixconverter.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/document/fbxpose.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/fbxclonemanager.h"
#include "fbxsdk/geometry/fbxgeometry.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/nodes/fbxnodeattribute.h"
#include "fbxsdk/nodes/fbxnodewalk.h"
#include "fbxsdk/objects/fbxbarevalues.h"
#include "fbxsdk/rigging/fbxcluster.h"

namespace fbxsdk {

namespace {

using Converter = FbxAnimCurveFilterMatrixConverter;

// More keys than this, in the whole subtree, would take gigabytes.
constexpr double kMostKeys = 1 << 27;
constexpr FbxVector4 kZero(0.0, 0.0, 0.0, 0.0);

bool IsSame(const FbxVector4& a, const FbxVector4& b) {
    return a.Compare(b) == 0;
}

FbxAMatrix Translation(const FbxVector4& translation) {
    FbxAMatrix matrix;
    matrix.SetTOnly(translation);
    return matrix;
}

// Active limits without a minimum or maximum switched on restrict nothing. They occur on purpose,
// since active rotation limits also let a rotation space take effect.
bool HoldsBack(const FbxLimits& limits) {
    return limits.GetActive() && limits.GetAnyMinMaxActive();
}

// What a pivot set adds to a node's transform, as far as a conversion looks at it.
struct PivotValues {
    PivotValues(const FbxNode& node, FbxNode::EPivotSet set);
    bool HasSameRotationSpace(const PivotValues& other) const {
        return IsSame(mPreRotation, other.mPreRotation) && IsSame(mPostRotation, other.mPostRotation) &&
               mRotationOrder == other.mRotationOrder;
    }
    bool HasRotationSpace() const {
        return !IsSame(mPreRotation, kZero) || !IsSame(mPostRotation, kZero) ||
               mRotationOrder != FbxEuler::eEulerXYZ;
    }

    FbxVector4 mRotationOffset = kZero;
    FbxVector4 mRotationPivot = kZero;
    FbxVector4 mScalingOffset = kZero;
    FbxVector4 mScalingPivot = kZero;
    FbxVector4 mPreRotation = kZero;
    FbxVector4 mPostRotation = kZero;
    FbxEuler::EOrder mRotationOrder = FbxEuler::eEulerXYZ;
    FbxAMatrix mGeometry;
};

PivotValues::PivotValues(const FbxNode& node, FbxNode::EPivotSet set) {
    // Without rotation limits, evaluation knows no other rotation space than XYZ.
    const bool hasRotationSpace = std::as_const(node).GetTransform().GetRotationLimits().GetActive() &&
                                  !node.GetUseRotationSpaceForLimitOnly(set);
    // Read before the state is looked at, so a set that isn't enabled still gives its rotation
    // order, though its pivots and offsets count as zero.
    if (hasRotationSpace) node.GetRotationOrder(set, mRotationOrder);
    FbxNode::EPivotState state;
    node.GetPivotState(set, state);
    // Leaves the zero vectors and the identity matrix from the member initialisers, as if the set
    // had no pivots.
    if (state != FbxNode::eEnabled) return;
    mRotationOffset = node.GetRotationOffset(set);
    mRotationPivot = node.GetRotationPivot(set);
    mScalingOffset = node.GetScalingOffset(set);
    mScalingPivot = node.GetScalingPivot(set);
    mGeometry.SetTRS(node.GetGeometricTranslation(set), node.GetGeometricRotation(set),
                     node.GetGeometricScaling(set));
    if (!hasRotationSpace) return;
    mPreRotation = node.GetPreRotation(set);
    mPostRotation = node.GetPostRotation(set);
}

// One conversion of a subtree.
class PivotConversion {
public:
    // `resetsLimits`: the caller ends all limits afterwards.
    PivotConversion(FbxAnimStack* stack, FbxNode::EPivotSet target, double frameRate, bool keyReduce,
                    bool resetsLimits = false)
        : mTarget(target),
          mSource(target == FbxNode::eSourcePivot ? FbxNode::eDestinationPivot : FbxNode::eSourcePivot),
          mStack(stack),
          mFrameRate(frameRate),
          mKeyReduce(keyReduce),
          mResetsLimits(resetsLimits) {
        // A rate of zero or less leaves the period at zero, which CanConvert refuses. A rate of 25
        // gives samples 0.04 seconds apart.
        if (frameRate > 0.0) mPeriod.SetSecondDouble(1.0 / frameRate);
    }

    bool CanConvert(FbxNode& root);
    // The node and those below. False, with nothing changed, when that can't be done.
    bool ConvertAll(FbxNode& root);

private:
    void Convert(FbxNode& node);
    // The rotation offset acts like more translation, so its change needs no samples. With an
    // offset of 5 in the source set and 0 in the target set, 5 is added to the translation.
    FbxVector4 GetShift(const FbxNode& node) const {
        return PivotValues(node, mSource).mRotationOffset - PivotValues(node, mTarget).mRotationOffset;
    }
    // What the points of the node's geometries have to be moved by.
    FbxAMatrix GetGeometryChange(const FbxNode& node) const {
        // Chosen so that the points stay where they were: the target's matrix times this change
        // gives the source's matrix again.
        return PivotValues(node, mTarget).mGeometry.Inverse() * PivotValues(node, mSource).mGeometry;
    }
    bool LosesLimits(const FbxNode& node) const;
    void BakeLayers(FbxNode& root) const;
    void SplitGeometries(FbxNode& root) const;
    std::vector<FbxAnimStack*> StacksOf(const FbxNode& node) const;
    // Whether samples are needed: more changes than a shift.
    bool SetUpConverter(Converter& converter, FbxNode& node) const;
    double CountKeys(FbxNode& node) const;
    void ConvertGeometry(FbxNode& node);
    void ConvertStack(FbxNode& node, FbxAnimStack& stack, Converter* converter, const FbxVector4& shift);
    void ConvertLimits(FbxNode& node, bool isSampled, const FbxVector4& shift) const;

    FbxNode::EPivotSet mTarget;
    FbxNode::EPivotSet mSource;
    // Null stands for all stacks of the node's scene.
    FbxAnimStack* mStack;
    double mFrameRate;
    FbxTime mPeriod;
    bool mKeyReduce;
    bool mResetsLimits;
    // A geometry may hang on several nodes.
    std::unordered_set<const FbxGeometry*> mConverted;
};

std::vector<FbxAnimStack*> PivotConversion::StacksOf(const FbxNode& node) const {
    if (mStack) return {mStack};
    // One that was taken out of the scene may still hang on a node of it.
    const FbxScene* scene = node.GetScene();
    return scene ? scene->GetSrcObjects<FbxAnimStack>() : std::vector<FbxAnimStack*>();
}

// The properties that a node is moved with, in the converter's order.
struct TransformProperties {
    explicit TransformProperties(FbxNode& node)
        : mProperties{&node.LclTranslation, &node.LclRotation, &node.LclScaling} {}
    // Those that the stack animates; with `create` all of them. Whether there is one.
    bool GetCurveNodes(FbxAnimStack& stack, FbxAnimCurveNode* (&curveNodes)[3], bool create = false) const {
        // The order translation, rotation, scaling is relied on by the index: ConvertStack takes 0
        // for translation and 1 for rotation. Without `create`, single entries may be null even
        // when the result is true.
        for (int i = 0; i < 3; ++i) {
            curveNodes[i] = mProperties[i]->GetCurveNode(&stack, create);
        }
        return curveNodes[0] || curveNodes[1] || curveNodes[2];
    }
    FbxPropertyT<FbxDouble3>* mProperties[3];
};

// Estimates the keys that sampling would make, without making them. The curves of all layers
// count, because BakeLayers brings them together before the conversion.
double PivotConversion::CountKeys(FbxNode& node) const {
    double keys = 0.0;
    for (const FbxAnimStack* stack : StacksOf(node)) {
        FbxArray<FbxAnimCurve*> curves;
        for (FbxAnimLayer* layer : stack->GetSrcObjects<FbxAnimLayer>()) {
            for (FbxPropertyT<FbxDouble3>* property : TransformProperties(node).mProperties) {
                if (FbxAnimCurveNode* curveNode = property->GetCurveNode(layer))
                    curveNode->AppendCurvesTo(curves);
            }
        }
        double first = 0.0, last = -1.0;
        for (const FbxAnimCurve* curve : curves) {
            const int count = curve->KeyGetCount();
            if (count == 0) continue;
            const double start = curve->KeyGetTime(0).GetSecondDouble();
            const double stop = curve->KeyGetTime(count - 1).GetSecondDouble();
            first = last < first ? start : std::min(first, start);
            last = last < first ? stop : std::max(last, stop);
        }
        // Three properties with three channels make nine curves, each sampled over the whole span
        // with two keys to spare. Two seconds at 30 frames give 9 * (60 + 2) = 558. A stack
        // without keys keeps its reversed range and adds nothing.
        if (last >= first) keys += 9.0 * ((last - first) * mFrameRate + 2.0);
    }
    return keys;
}

// Changes nothing, so callers can ask before they touch the nodes. It needs a period of at least
// one time unit and a scene; nodes that just get a shift add nothing to the estimate.
bool PivotConversion::CanConvert(FbxNode& root) {
    if (mPeriod < FbxTime(1) || !root.GetScene()) return false;
    double keys = 0.0;
    FbxWalkNodes(&root, [&](FbxNode& node) {
        Converter converter;
        if (SetUpConverter(converter, node)) keys += CountKeys(node);
        // The sum can only grow, so once it is too large the final answer is settled.
        return keys <= kMostKeys;
    });
    return keys <= kMostKeys;
}

// Describes both pivot sets to the converter and tells whether the node needs it at all. The
// rotation offsets are left out, because GetShift deals with them; a node that differs in nothing
// else gives false and keeps its keys.
bool PivotConversion::SetUpConverter(Converter& converter, FbxNode& node) const {
    const PivotValues from(node, mSource);
    const PivotValues to(node, mTarget);
    // One filler serves both sets, so that the same matrices are given for source and target.
    // Post-rotation goes in inverted, as it does in the node's transform formula.
    const auto fill = [](const PivotValues& values, const auto& set) {
        set(Converter::ePreRotation, FbxAMatrix::FromAngles(values.mPreRotation));
        set(Converter::ePostRotation, FbxAMatrix::FromAngles(values.mPostRotation).Inverse());
        set(Converter::eOffset, Translation(values.mScalingOffset));
        set(Converter::eRotationPivot, Translation(values.mRotationPivot));
        set(Converter::eScalingPivot, Translation(values.mScalingPivot));
    };
    fill(from, [&](auto index, const FbxAMatrix& matrix) { converter.SetSourceMatrix(index, matrix); });
    fill(to, [&](auto index, const FbxAMatrix& matrix) { converter.SetDestMatrix(index, matrix); });
    converter.SetSrcRotateOrder(from.mRotationOrder);
    converter.SetDestRotateOrder(to.mRotationOrder);
    converter.SetForceApply(true);
    converter.SetResamplingPeriod(mPeriod);
    // Rotations by quaternions need the keys of all three angles.
    converter.SetApplyConstantKeyReducer(mKeyReduce &&
                                         node.GetQuaternionInterpolation(mTarget) == eQuatInterpOff);
    const FbxTransform& transform = std::as_const(node).GetTransform();
    // These go off, so that what they allowed has to be written.
    converter.SetResampleTranslation(HoldsBack(transform.GetTranslationLimits()));
    converter.SetTranslationLimits(transform.GetTranslationLimits());
    converter.SetRotationLimits(transform.GetRotationLimits());
    converter.SetScalingLimits(transform.GetScalingLimits());
    // Each of these differences changes the curves by more than a constant. Lost limits belong
    // here too, since the values they held back have to be written into the keys.
    return LosesLimits(node) || !from.HasSameRotationSpace(to) ||
           !IsSame(from.mRotationPivot, to.mRotationPivot) ||
           !IsSame(from.mScalingOffset, to.mScalingOffset) || !IsSame(from.mScalingPivot, to.mScalingPivot) ||
           node.GetQuaternionInterpolation(mSource) != node.GetQuaternionInterpolation(mTarget);
}

// Limits that stay go on working after the conversion, so they need samples only when the caller
// ends them and some bound is really on.
bool PivotConversion::LosesLimits(const FbxNode& node) const {
    const FbxTransform& transform = node.GetTransform();
    return mResetsLimits &&
           (HoldsBack(transform.GetTranslationLimits()) || HoldsBack(transform.GetRotationLimits()) ||
            HoldsBack(transform.GetScalingLimits()));
}

// Brings the animation of nodes that change into the first layer of each stack, the one that is converted.
void PivotConversion::BakeLayers(FbxNode& root) const {
    std::unordered_set<const FbxNode*> changed;
    FbxWalkNodes(&root, [&](FbxNode& node) {
        Converter converter;
        // Nodes with nothing but a shift count as well. The shift is added in a single layer, so
        // their animation has to be gathered there first.
        if (SetUpConverter(converter, node) || !IsSame(GetShift(node), kZero)) changed.insert(&node);
        return true;
    });
    for (FbxAnimStack* stack : StacksOf(root)) {
        stack->BakeTransforms(changed, mPeriod);
    }
}

// A copy with skins and shapes of its own, which move with the bones and the animation of the original's.
FbxGeometry* CopyOf(FbxGeometry& geometry, FbxScene* scene) {
    FbxCloneSet clones;
    constexpr int kSources = FbxCloneSetElement::eConnectToClone | FbxCloneSetElement::eConnectToOriginal;
    const FbxCloneSetElement element(kSources, 0, FbxObject::eDeepClone);
    const FbxCloneManager manager;
    clones.Insert(&geometry, element);
    std::vector<FbxObject*> parts{&geometry};
    // Goes by index, because the list grows inside the loop and its storage may move.
    for (std::size_t i = 0; i < parts.size(); ++i) {
        for (FbxObject* source : parts[i]->GetSrcObjects()) {
            // Goes on only with sources for which NeedToBeExcluded is true. The lookup takes each
            // of them once, which also ends the loop where sources form a circle.
            if (!manager.NeedToBeExcluded(source) || clones.Find(source)) continue;
            clones.Insert(source, element);
            parts.push_back(source);
        }
    }
    manager.Clone(clones, scene);
    // Null when no copy was made; SplitGeometries then stays with the original.
    return static_cast<FbxGeometry*>(FbxFindClone(clones, &geometry));
}

// Puts one attribute of the node into the place of another.
void ReplaceAttribute(FbxNode& node, const FbxNodeAttribute& former, FbxNodeAttribute& attribute) {
    // The position matters because the default attribute is kept as an index. To replace B in A,
    // B, C by X, both B and C are disconnected, then X and C connected, which gives A, X, C.
    std::vector<FbxNodeAttribute*> attributes = node.GetSrcObjects<FbxNodeAttribute>();
    // The former attribute must be attached to the node, since its place is written to without a
    // test.
    const auto place = std::find(attributes.begin(), attributes.end(), &former);
    std::for_each(place, attributes.end(), [&](FbxNodeAttribute* moved) { node.DisconnectSrcObject(moved); });
    *place = &attribute;
    std::for_each(place, attributes.end(), [&](FbxNodeAttribute* moved) { node.ConnectSrcObject(moved); });
}

// Where nodes that share a geometry need different changes of it, each change gets a copy of its own. The
// original stays with nodes that aren't converted.
void PivotConversion::SplitGeometries(FbxNode& root) const {
    std::unordered_set<const FbxNode*> converted;
    std::unordered_set<const FbxGeometry*> known;
    std::vector<FbxGeometry*> geometries;
    FbxWalkNodes(&root, [&](FbxNode& node) {
        converted.insert(&node);
        for (FbxGeometry* geometry : node.GetSrcObjects<FbxGeometry>()) {
            // The set finds repeats and the vector keeps the order of the walk, so that copies are
            // made in a steady order.
            if (known.insert(geometry).second) geometries.push_back(geometry);
        }
        return true;
    });
    for (FbxGeometry* geometry : geometries) {
        // Includes nodes outside the subtree that use the same geometry.
        std::vector<FbxNode*> users = FbxGetNodesOf(*geometry);
        // Brings users that aren't converted to the front. The first version keeps the original,
        // so it goes to them whenever there are some.
        std::stable_partition(users.begin(), users.end(),
                              [&](const FbxNode* user) { return !converted.count(user); });
        std::vector<std::pair<FbxAMatrix, FbxGeometry*>> versions;
        for (FbxNode* user : users) {
            // Nodes outside the subtree need their points unchanged, which the identity matrix
            // stands for.
            const FbxAMatrix change = converted.count(user) ? GetGeometryChange(*user) : FbxAMatrix();
            auto version = std::find_if(versions.begin(), versions.end(),
                                        [&](const auto& entry) { return entry.first == change; });
            if (version == versions.end()) {
                // Say three converted nodes share a mesh and need the changes M, M and N. The
                // first gets the original, the second finds the same version, and the third gets a
                // copy.
                FbxGeometry* own = versions.empty() ? geometry : CopyOf(*geometry, user->GetScene());
                version = versions.insert(version, {change, own ? own : geometry});
            }
            if (version->second != geometry) ReplaceAttribute(*user, *geometry, *version->second);
        }
    }
}

void PivotConversion::ConvertGeometry(FbxNode& node) {
    const FbxAMatrix change = GetGeometryChange(node);
    for (int i = 0; i < node.GetNodeAttributeCount(); ++i) {
        FbxNodeAttribute* attribute = node.GetNodeAttributeByIndex(i);
        if (!attribute || !attribute->Is<FbxGeometry>()) continue;
        auto& geometry = static_cast<FbxGeometry&>(*attribute);
        FbxAMatrix pivot;
        // The geometry's own pivot is taken along, as the new one replaces it below.
        pivot = change * geometry.GetPivot(pivot);
        // With a shared geometry the first node does the work, and moving the points again for the
        // second would move them twice. SplitGeometries has seen to it that both need the same
        // change.
        if (pivot.IsIdentity() || !mConverted.insert(&geometry).second) continue;
        // Setting comes first, because ApplyPivot works the pivot that is set into the points.
        geometry.SetPivot(pivot);
        geometry.ApplyPivot();
    }
}

// Without a converter only the shift is added, and the keys keep their times. With one, the curves
// are sampled anew first and the shift is added to the result.
void PivotConversion::ConvertStack(FbxNode& node, FbxAnimStack& stack, Converter* converter,
                                   const FbxVector4& shift) {
    const TransformProperties properties(node);
    FbxAnimCurveNode* curveNodes[3];
    // What the stack doesn't animate has the values of the properties.
    if (!properties.GetCurveNodes(stack, curveNodes)) return;
    for (int i = 0; i < 3; ++i) {
        if (curveNodes[i]) curveNodes[i] = &curveNodes[i]->MakeOwn(*properties.mProperties[i]);
    }
    if (converter) {
        // The converter works on translation, rotation and scaling together, so the ones that the
        // stack lacks are made. The uses of the rotation entry below depend on this.
        properties.GetCurveNodes(stack, curveNodes, true);
        if (converter->NeedApply(curveNodes)) {
            // Asked before the new mode is set below, which would overwrite the answer.
            const bool wasByQuaternions = curveNodes[1]->GetQuaternionInterpolation() != eQuatInterpOff;
            converter->Apply(curveNodes);
            curveNodes[1]->SetQuaternionInterpolation(
                static_cast<unsigned short>(node.GetQuaternionInterpolation(mTarget)));
            if (mKeyReduce && wasByQuaternions) {
                // Only now do its samples turn by angles.
                FbxAnimCurveFilterConstantKeyReducer reducer;
                reducer.SetKeepFirstAndLastKeys(true);
                reducer.Apply(*curveNodes[1]);
            }
        }
    }
    // Only translation is shifted. Its curve node can be missing when the stack animates just
    // rotation or scaling and there is no converter.
    for (int channel = 0; channel < 3 && curveNodes[0]; ++channel) {
        FbxAnimCurve* curve = curveNodes[0]->GetCurve(channel);
        if (curve && curve->KeyGetCount() > 0) {
            // Puts the changes of all keys into one bracket, which has to be closed after the
            // loop.
            curve->KeyModifyBegin();
            for (int key = 0; key < curve->KeyGetCount(); ++key) {
                curve->KeyIncValue(key, static_cast<float>(shift[channel]));
            }
            curve->KeyModifyEnd();
        } else if (curve) {
            // It plays a value of its own.
            FbxAnimCurveNode::SyncKFCurveValue(curve, curve->Evaluate(FbxTime(0)) + shift[channel]);
        }
        FbxProperty value = curveNodes[0]->GetChannel(channel);
        // The channel's own value moves along with the curve, so that a channel without a curve is
        // shifted too.
        value.Set(value.Get<double>() + shift[channel]);
    }
}

void PivotConversion::ConvertLimits(FbxNode& node, bool isSampled, const FbxVector4& shift) const {
    if (isSampled) {
        // Taken before the limits are switched off below. Whether a set has a rotation space
        // depends on the rotation limits being active, so later the answers would differ.
        const PivotValues from(node, mSource), to(node, mTarget);
        FbxNode::EPivotState state;
        node.GetPivotState(FbxNode::eSourcePivot, state);
        // The target's rotation space still needs active ones, as does that of a disabled set, which stays.
        const bool isKept = state != FbxNode::eEnabled && from.HasSameRotationSpace(to);
        // A target set without pre-rotation or post-rotation and with XYZ order needs no active
        // rotation limits, so they go off.
        const bool isActive = isKept ? node.GetRotationLimits().GetActive() : to.HasRotationSpace();
        // The samples keep to limits that mean nothing in their new place.
        for (FbxLimits* limits :
             {&node.GetTranslationLimits(), &node.GetRotationLimits(), &node.GetScalingLimits()}) {
            limits->SetActive(false);
            limits->SetMinActive(false, false, false);
            limits->SetMaxActive(false, false, false);
        }
        // Has to follow the loop, which switches off all three. Active again but without bounds,
        // these limits hold nothing back and just keep the rotation space in force.
        node.GetRotationLimits().SetActive(isActive);
    } else if (std::as_const(node).GetTransform().GetTranslationLimits().GetActive()) {
        // Without samples the limits stay and travel with the translation. Bounds of 0 and 10 with
        // a shift of 5 become 5 and 15.
        FbxLimits& limits = node.GetTranslationLimits();
        limits.SetMin((FbxVector4(limits.GetMin()) + shift).GetXYZ());
        limits.SetMax((FbxVector4(limits.GetMax()) + shift).GetXYZ());
    }
    // Brings the node's properties in line with the limits that were just changed.
    node.UpdatePropertiesFromPivotsAndLimits();
}

// Works out all that depends on the old pivots and limits first, then changes points, curves and
// values in turn. The limits come last, because switching them changes what PivotValues reads from
// the node.
void PivotConversion::Convert(FbxNode& node) {
    Converter converter;
    const bool isSampled = SetUpConverter(converter, node);
    const FbxVector4 shift = GetShift(node);
    ConvertGeometry(node);
    for (FbxAnimStack* stack : StacksOf(node)) {
        ConvertStack(node, *stack, isSampled ? &converter : nullptr, shift);
    }
    // The static values are converted as well, because they apply wherever a stack doesn't animate
    // the node.
    FbxVector4 translation = node.LclTranslation.Get();
    if (isSampled) {
        FbxVector4 rotation = node.LclRotation.Get(), scaling = node.LclScaling.Get();
        // Changes its three arguments in place, so the translation used below is already the
        // converted one.
        converter.ConvertValues(translation, rotation, scaling);
        node.LclRotation.Set(rotation.GetXYZ());
        node.LclScaling.Set(scaling.GetXYZ());
    }
    node.LclTranslation.Set((translation + shift).GetXYZ());
    ConvertLimits(node, isSampled, shift);
}

// Checks first, so that a refusal leaves the nodes as they are. Layers are baked next, since just
// one layer of a stack is converted. Shared geometries are split before a point moves, because a
// copy made later would already hold another node's change. Only then is each node converted by
// itself.
bool PivotConversion::ConvertAll(FbxNode& root) {
    const FbxBareValues values;
    if (!CanConvert(root)) return false;
    BakeLayers(root);
    SplitGeometries(root);
    FbxWalkNodes(&root, [&](FbxNode& node) {
        Convert(node);
        return true;
    });
    return true;
}

// Moves what skins and bind poses know of the place where the node stood.
void MoveBinding(FbxNode& node, const FbxAMatrix& change) {
    for (int i = 0, count = node.GetDstObjectCount<FbxCluster>(); i < count; ++i) {
        FbxCluster& cluster = *node.GetDstObject<FbxCluster>(i);
        FbxMatrix matrix;
        // A cluster can be connected to the node without having it as its link. Its link matrix
        // then speaks of another node.
        if (cluster.GetLink() != &node) continue;
        // The change is made in the node's own space, so it is multiplied on the right. The same
        // holds for the bind poses and the mesh matrices below.
        cluster.SetTransformLinkMatrix(cluster.GetTransformLinkMatrix(matrix) * FbxMatrix(change));
    }
    FbxArray<FbxPose*> poses;
    FbxArray<int> indices;
    FbxPose::GetBindPoseContaining(node.GetScene(), &node, poses, indices);
    for (int i = 0; i < poses.GetCount(); ++i) {
        poses[i]->SetMatrix(indices[i], poses[i]->GetMatrix(indices[i]) * FbxMatrix(change));
    }
    // The node may also carry the skinned mesh itself, whose clusters remember the place of the
    // mesh separately from that of the bone.
    const auto* attribute = node.GetNodeAttribute();
    if (!attribute || !attribute->Is<FbxGeometry>()) return;
    for (FbxCluster* cluster : static_cast<const FbxGeometry*>(attribute)->GetClusters()) {
        FbxMatrix matrix;
        cluster->SetTransformMatrix(cluster->GetTransformMatrix(matrix) * FbxMatrix(change));
    }
}

// What the node's scaling limits leave of its value.
FbxVector4 GetLimitedScaling(const FbxNode& node) {
    const FbxLimits& limits = node.GetTransform().GetScalingLimits();
    const FbxDouble3 scaling = node.LclScaling.Get();
    return limits.GetActive() ? limits.Apply(scaling) : scaling;
}

// Whether the node may scale what is below it by anything but these factors.
bool ScalesOtherwise(const FbxNode& node, const FbxVector4& factors) {
    // Animated scaling counts as different whatever its value is now, because it may change over
    // time.
    return !IsSame(GetLimitedScaling(node), factors) ||
           node.LclScaling.GetSrcObjectCount<FbxAnimCurveNode>() > 0;
}

bool ScalesUnevenly(const FbxNode& node) {
    // Takes the x factor as the measure for the other two: 2, 2, 2 is even, while 2, 2, 3 is not.
    const double factor = GetLimitedScaling(node)[0];
    return ScalesOtherwise(node, FbxVector4(factor, factor, factor));
}

// Whether what is above scales the way from the node's pivot to its place, but the node's own space not at
// all, or along other axes. `isUnevenAbove`: some node above scales unevenly.
bool HasPivotInOtherScale(const FbxNode& node, bool isUnevenAbove) {
    // Needs a parent. The caller, SetRotationPivotAsCenterRecursive, leaves nodes without one out.
    if (node.IgnoresParentScaling()) return ScalesOtherwise(*node.GetParent(), FbxVector4(1.0, 1.0, 1.0));
    return isUnevenAbove && node.InheritType.Get() == FbxTransform::eInheritParentSpace;
}

// Skins remember one place of their mesh, which can't follow several nodes.
bool SharesSkin(const FbxNode& node) {
    const auto* attribute = node.GetNodeAttribute();
    if (!attribute || !attribute->Is<FbxGeometry>()) return false;
    const auto& geometry = static_cast<const FbxGeometry&>(*attribute);
    // A shared geometry without clusters has no remembered place and does no harm here.
    return !geometry.GetClusters().empty() && FbxGetNodesOf(geometry).size() > 1;
}

// Nodes look from where they stand to where their target stands.
bool TakesPartInLooking(const FbxNode& node) {
    // The node looks itself. The loop below covers the other case, where another node uses it as
    // target or up target.
    if (node.GetTarget()) return true;
    for (int i = 0, count = node.RootProperty.GetDstPropertyCount(); i < count; ++i) {
        const FbxProperty property = node.RootProperty.GetDstProperty(i);
        const FbxObject* owner = property.GetFbxObject();
        if (!owner || !owner->Is<FbxNode>()) continue;
        const auto& looking = static_cast<const FbxNode&>(*owner);
        if (property == looking.LookAtProperty || property == looking.UpVectorProperty) return true;
    }
    return false;
}

// Takes the rotation pivot out of the node, whose own space moves by what is returned.
FbxVector4 MoveRotationPivot(FbxNode& node, const FbxVector4& parentOffset, bool isUnevenAbove) {
    constexpr FbxNode::EPivotSet kSet = FbxNode::eSourcePivot;
    const FbxVector4 pivot = node.GetRotationPivot(kSet);
    const FbxVector4 scalingOffset = node.GetScalingOffset(kSet);
    if (IsSame(parentOffset, kZero) && IsSame(pivot, kZero) && IsSame(scalingOffset, kZero)) return kZero;
    // For these nodes the pivot stays. They only make up for the move of the parent's space, and
    // returning zero tells the caller that their own space, and so their children, didn't move.
    if (SharesSkin(node) || TakesPartInLooking(node) || HasPivotInOtherScale(node, isUnevenAbove)) {
        node.SetRotationOffset(kSet, node.GetRotationOffset(kSet) + parentOffset);
        return kZero;
    }
    // Say the pivot is at 3 and the scaling offset is 1. The node's space then moves by 2: the
    // rotation offset gains 3, the scaling pivot and the geometric translation lose 2, and the
    // children are offset by -2. The node's geometry and its children thus stay where they were.
    const FbxVector4 moved = pivot - scalingOffset;
    node.SetRotationOffset(kSet, node.GetRotationOffset(kSet) + pivot + parentOffset);
    node.SetRotationPivot(kSet, kZero);
    node.SetScalingPivot(kSet, node.GetScalingPivot(kSet) - moved);
    node.SetScalingOffset(kSet, kZero);
    node.SetGeometricTranslation(kSet, node.GetGeometricTranslation(kSet) - moved);
    // Skins and bind poses hold matrices of the old place and would deform the mesh if they
    // weren't moved along.
    if (!IsSame(moved, kZero)) MoveBinding(node, Translation(moved));
    return moved;
}

}  // namespace

// Leaves centring and the resetting of pivot sets to the caller. A false result means that nothing
// was changed.
bool FbxNode::ConvertPivotAnimationRecursive(FbxAnimStack* stack, EPivotSet target, double frameRate,
                                             bool keyReduce) {
    return PivotConversion(stack, target, frameRate, keyReduce).ConvertAll(*this);
}

void FbxNode::SetRotationPivotAsCenterRecursive(const FbxVector4& parentOffset) {
    struct Entry {
        FbxNode* mNode;
        FbxVector4 mOffset;
        bool mIsUnevenAbove;
    };
    // Files may connect nodes in a circle.
    std::unordered_set<const FbxNode*> above, entered;
    bool isUneven = false;
    // The insertion fails at a node that was seen before, which ends the climb when the parents
    // form a circle.
    for (const FbxNode* node = GetParent(); node && above.insert(node).second; node = node->GetParent()) {
        isUneven |= ScalesUnevenly(*node);
    }
    std::vector<Entry> pending{{this, parentOffset, isUneven}};
    while (!pending.empty()) {
        // Copied out, because the entry is removed next and the list grows again below.
        const auto [node, offset, isUnevenAbove] = pending.back();
        pending.pop_back();
        // Each node is handled once. A second visit would add the parent's offset to it again.
        if (!entered.insert(node).second) continue;
        // A node without a parent is left as it is, so nothing has to be made up for below it.
        const FbxVector4 moved = node->GetParent() ? MoveRotationPivot(*node, offset, isUnevenAbove) : kZero;
        const bool isUnevenBelow = isUnevenAbove || ScalesUnevenly(*node);
        // Pushed from last to first, so that the first child is taken out first.
        for (int i = node->GetChildCount() - 1; i >= 0; --i) {
            // The children stand in a space that moved by this much, so the opposite offset keeps
            // them in place.
            if (FbxNode* child = node->GetChild(i)) pending.push_back({child, -moved, isUnevenBelow});
        }
    }
}

bool FbxNode::ResetPivotSetAndConvertAnimation(double frameRate, bool keyReduce, bool noCentring,
                                               bool resetLimits) {
    PivotConversion conversion(nullptr, eDestinationPivot, frameRate, keyReduce, resetLimits);
    // Asked before centring, which already changes the nodes, so that a refusal here leaves them
    // untouched.
    if (!conversion.CanConvert(*this)) return false;
    // Works on the source set and so has to come before that set is converted and reset.
    if (!noCentring) SetRotationPivotAsCenterRecursive();
    ResetPivotSet(eDestinationPivot);
    // PivotValues takes a set that isn't enabled for one without pivots, so the source set would
    // otherwise be dropped instead of converted.
    SetPivotStateRecursive(this, eSourcePivot, eEnabled);
    if (!conversion.ConvertAll(*this)) return false;
    // Its contents now lie in the curves, the values and the points, and would count twice if they
    // stayed.
    ResetPivotSet(eSourcePivot);
    // Makes good what the conversion was told at the start: samples were written as if these
    // limits were going to end.
    if (resetLimits) ResetLimitsRecursive(this);
    // Comes last, so that the properties show the sets and limits as the resets above left them.
    FbxWalkNodes(this, [](FbxNode& node) {
        node.UpdatePropertiesFromPivotsAndLimits();
        return true;
    });
    return true;
}

}  // namespace fbxsdk
