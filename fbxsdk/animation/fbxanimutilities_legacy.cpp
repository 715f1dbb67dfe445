// Between curve nodes and the legacy ones of old files.
#include "fbxsdk/animation/fbxanimcurvekfcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/animation/fbxanimutilities.h"
#include "fbxsdk/base/fbxmultimap.h"
#include "fbxsdk/curves/kdatatype.h"
#include "fbxsdk/curves/kfcurvefilter.h"
#include "fbxsdk/curves/kfcurvenode.h"
#include "fbxsdk/curves/kfcurveplot.h"
#include "fbxsdk/curves/kfcurvetangent.h"
#include "fbxsdk/document/fbxscene.h"

namespace fbxsdk {

using CurveNode = FbxAnimUtilities::CurveNodeIntfce;
using Curve = FbxAnimUtilities::CurveIntfce;

// -- Curve nodes --

KFCurveNode* CurveNode::GetHandle(unsigned int index) const {
    // A wrapper without a node counts 0 children, so this one range test also keeps a null mNode
    // from being dereferenced.
    return index < static_cast<unsigned int>(GetCount()) ? mNode->Get(static_cast<int>(index)) : nullptr;
}

int CurveNode::GetCount() const {
    return mNode ? mNode->GetCount() : 0;
}

const char* CurveNode::GetTimeWarpName() const {
    return mNode ? mNode->GetTimeWarpName() : nullptr;
}

CurveNode CurveNode::GetTimeWarp() const {
    return CurveNodeIntfce(mNode ? mNode->TimeWarpGet() : nullptr);
}

CurveNode CurveNode::GetLayer(int id) const {
    return CurveNodeIntfce(mNode ? mNode->GetLayerNode(id) : nullptr);
}

// An index of -1 means the node itself, which may be null. Other values go through as unsigned, so
// -2 becomes a huge number and fails the range test of GetHandle.
KFCurveNode* CurveNode::ChildOrSelf(int index) const {
    return index == -1 ? mNode : GetHandle(static_cast<unsigned int>(index));
}

KFCurve* CurveNode::GetCurveHandle(int index) const {
    const KFCurveNode* node = ChildOrSelf(index);
    return node ? node->FCurveGet() : nullptr;
}

void CurveNode::SetCurveHandle(KFCurve* curve, int index) {
    if (KFCurveNode* node = ChildOrSelf(index)) node->FCurveSet(curve);
}

CurveNode CurveNode::FindRecursive(const char* name) const {
    return CurveNodeIntfce(mNode && name ? mNode->FindRecursive(name) : nullptr);
}

// -- Curves --

Curve::CurveIntfce(FbxAnimCurve* curve)
    : mCurve(curve && curve->Is<FbxAnimCurveKFCurve>() ? static_cast<FbxAnimCurveKFCurve*>(curve) : nullptr) {
}

// The curve object comes first; mKeyed counts only when mCurve is null. The constructor leaves
// mCurve null for a curve that isn't an FbxAnimCurveKFCurve, so callers must expect null from
// here.
KFCurve* Curve::GetCurveHandle() const {
    return mCurve ? mCurve->GetKFCurve() : mKeyed;
}

// Only a wrapped curve object can be given another KFCurve. A wrapper around a bare one ignores
// the call and keeps mKeyed.
void Curve::SetCurveHandle(KFCurve* curve) {
    if (mCurve) mCurve->SetKFCurve(curve);
}

float Curve::GetValue() const {
    const KFCurve* keyed = GetCurveHandle();
    return keyed ? keyed->GetValue() : 0.0f;
}

void Curve::SetValue(float value) {
    if (KFCurve* keyed = GetCurveHandle()) keyed->SetValue(value);
}

int Curve::KeyGetCount() const {
    const KFCurve* keyed = GetCurveHandle();
    return keyed ? keyed->KeyGetCount() : 0;
}

// The curve object answers for itself before a bare KFCurve is asked. With neither, the mode is
// constant and GetPreExtrapolationCount gives 0.
unsigned int Curve::GetPreExtrapolation() const {
    if (mCurve) return mCurve->GetPreExtrapolation();
    return mKeyed ? mKeyed->GetPreExtrapolation() : static_cast<unsigned int>(FbxAnimCurveBase::eConstant);
}

unsigned int Curve::GetPreExtrapolationCount() const {
    if (mCurve) return static_cast<unsigned int>(mCurve->GetPreExtrapolationCount());
    return mKeyed ? mKeyed->GetPreExtrapolationCount() : 0;
}

unsigned int Curve::GetPostExtrapolation() const {
    if (mCurve) return mCurve->GetPostExtrapolation();
    return mKeyed ? mKeyed->GetPostExtrapolation() : static_cast<unsigned int>(FbxAnimCurveBase::eConstant);
}

unsigned int Curve::GetPostExtrapolationCount() const {
    if (mCurve) return static_cast<unsigned int>(mCurve->GetPostExtrapolationCount());
    return mKeyed ? mKeyed->GetPostExtrapolationCount() : 0;
}

void FbxAnimUtilities::DestroyCurve(CurveIntfce& curve) {
    if (curve.mCurve) curve.mCurve->Destroy();
    if (curve.mKeyed) curve.mKeyed->Destroy();
    // The caller's wrapper is emptied so that it doesn't keep pointers to destroyed curves. Other
    // wrappers of the same curve aren't reset.
    curve = CurveIntfce(static_cast<KFCurve*>(nullptr));
}

// Both sides are reduced to their KFCurve; when either has none, the target stays as it was.
void FbxAnimUtilities::CopyFrom(FbxAnimCurve* curve, const CurveIntfce& source) {
    KFCurve* target = CurveIntfce(curve).GetCurveHandle();
    KFCurve* keyed = source.GetCurveHandle();
    if (target && keyed) target->CopyFrom(*keyed, true);
}

// -- Making and ending curve nodes --

void FbxAnimUtilities::SetTimeWarpSet(FbxMultiMap* set) {
    KFCurve_SetTWSet(set);
}

CurveNode FbxAnimUtilities::CreateCurveNode(const char* name) {
    // The cast gives the null a type for overload resolution, since CreateTimeWarpNode passes text
    // in the same position.
    return CurveNodeIntfce(KFCurveNodeCreate(name, static_cast<KDataType*>(nullptr)));
}

CurveNode FbxAnimUtilities::CreateCurveNode(FbxIO* io) {
    return CurveNodeIntfce(io ? KFCurveNodeCreate(io, false, false) : nullptr);
}

CurveNode FbxAnimUtilities::CreateCurveNode(FbxIO* io, const CurveNodeIntfce& reference, bool onlyDefaults) {
    return CurveNodeIntfce(io ? KFCurveNodeCreate(io, reference.GetHandle(), onlyDefaults, true, false)
                              : nullptr);
}

CurveNode FbxAnimUtilities::CreateTimeWarpNode(FbxAnimCurve* curve, const char* name) {
    KFCurve* keyed = CurveIntfce(curve).GetCurveHandle();
    // This has to come before the name is read: a null curve ends here because it yields no
    // KFCurve.
    if (!keyed) return CurveNodeIntfce();
    const char* curveName = curve->GetName();
    // The curve's own name wins; the caller's name stands in only when that is empty.
    KFCurveNode* node = KFCurveNodeCreate("", *curveName ? curveName : name, "TimeWarp");
    node->FCurveSet(keyed, true);
    // The node leaves with an added reference that this function doesn't give back.
    node->ReferenceAdd();
    return CurveNodeIntfce(node);
}

CurveNode FbxAnimUtilities::GrabCurveNode(FbxAnimCurveNode* curveNode) {
    return CurveNodeIntfce(curveNode ? curveNode->GetKFCurveNode() : nullptr);
}

// Works on the curve node, so a wrapper obtained earlier from GrabCurveNode isn't emptied by this
// call.
void FbxAnimUtilities::ReleaseCurveNode(FbxAnimCurveNode* curveNode) {
    if (curveNode) curveNode->ReleaseKFCurveNode();
}

void FbxAnimUtilities::RestrieveCurveNode(CurveNodeIntfce& node, FbxIO* io) {
    if (node.GetHandle() && io) node.GetHandle()->FbxInternalRetrieve(io);
}

void FbxAnimUtilities::StoreCurveNode(CurveNodeIntfce& node, FbxIO* io) {
    if (node.GetHandle() && io)
        node.GetHandle()->FbxStore(io, false, true, true, "Channel", true, KFCurve::eKeyVersion4005);
}

void FbxAnimUtilities::DestroyCurveNode(CurveNodeIntfce& node) {
    if (!node.GetHandle()) return;
    // The curve of a childless node is unset before Destroy runs, so that Destroy doesn't find it
    // there. A node with children goes to Destroy as it is.
    if (node.GetCount() == 0) node.SetCurveHandle(nullptr);
    node.GetHandle()->Destroy();
    node = CurveNodeIntfce();
}

// -- Time warps and layers --

void FbxAnimUtilities::ConnectTimeWarp(FbxAnimCurveNode* curveNode, CurveNodeIntfce& node,
                                       const FbxMultiMap& nodes) {
    FbxAnimCurve* timeWarp = curveNode ? curveNode->GetSrcObject<FbxAnimCurve>() : nullptr;
    // The walk goes from the curve node to its layer and on to the stack. Each step passes null
    // along, and the test below judges them all together.
    const FbxAnimLayer* layer = curveNode ? curveNode->GetDstObject<FbxAnimLayer>() : nullptr;
    const FbxAnimStack* stack = layer ? layer->GetDstObject<FbxAnimStack>() : nullptr;
    const FbxScene* scene = curveNode ? curveNode->GetScene() : nullptr;
    if (!node.GetHandle() || !timeWarp || !stack || !scene) return;
    // The stack's set pairs ids with the addresses of time warp curves, and the given nodes pair
    // the same ids with KFCurveNode addresses. So the curve is searched by value to get its id,
    // and the id then leads to the node. Without a match, the node's time warp isn't touched.
    const FbxMultiMap* curves = scene->GetTakeTimeWarpSet(stack->GetName());
    for (int i = 0; curves && i < curves->GetCount(); ++i) {
        std::uint64_t id = 0;
        if (curves->GetFromIndex(i, &id) != reinterpret_cast<std::uint64_t>(timeWarp)) continue;
        node.GetHandle()->TimeWarpSet(reinterpret_cast<KFCurveNode*>(nodes.Get(id)));
        return;
    }
}

// Bakes layers and time warp into the tree's own curves and returns the number of samples. A
// result of 0 means that nothing was merged.
std::int64_t FbxAnimUtilities::MergeLayerAndTimeWarp(CurveNodeIntfce& node, std::int64_t maxSamples) {
    KFCurveNode* tree = node.GetHandle();
    KFCurveNode* timeWarp = tree ? tree->TimeWarpGet() : nullptr;
    // Start lies above stop, which makes the interval empty until GetAnimationInterval fills it.
    FbxTime start(FbxTime::kInfinite), stop(FbxTime::kMinusInfinite);
    const FbxTime period = KFCURVE_GetPlotPeriod();
    // A period of 0 would break the divisions below. With a time warp, its interval sets the range
    // to plot, not that of the tree.
    if (!tree || (!timeWarp && !tree->LayerGet()) || period <= FbxTime(0) ||
        !(timeWarp ? timeWarp : tree)->GetAnimationInterval(start, stop))
        return 0;
    // Counts points of the period's grid, both ends included. With a period of 10, a start of 25
    // and a stop of 61 give 6 - 2 + 1 = 5.
    const std::int64_t samples = stop.Get() / period.Get() - start.Get() / period.Get() + 1;
    // The limit is tested before the plot, while the tree is still unchanged.
    if (samples > maxSamples) return 0;
    KFCurve_PlotInLayers(tree, nullptr, 0, eKFCurvePlotReplaceCurves, start, stop, period);
    KFCURVE_ApplyRotationFilter(tree, FbxTime(FbxTime::kMinusInfinite), FbxTime(FbxTime::kInfinite));
    // Layers and time warp are unlinked only after the plot, which needs them. Left in place, they
    // would act a second time on curves that already contain them.
    tree->LayerSet(nullptr);
    tree->TimeWarpSet(nullptr);
    return samples;
}

}  // namespace fbxsdk
