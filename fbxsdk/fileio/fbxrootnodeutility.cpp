// The conversion nodes, and the conversions of scenes and nodes that the classes for axes and units offer.
#include "fbxsdk/fileio/fbxrootnodeutility.h"

#include <cmath>
#include <cstring>

#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/document/fbxaxissystem.h"
#include "fbxsdk/document/fbxglobalsettings.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/fbxframechange.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/nodes/fbxnull.h"

namespace fbxsdk {

namespace {

// The product first undoes the source's matrix and then applies the target's, so equal systems
// give the identity. The factor 1.0 says that axes change no lengths.
std::optional<FbxFrameChange> ChangeBetween(const FbxAxisSystem& source, const FbxAxisSystem& target) {
    FbxAMatrix from, to;
    source.GetMatrix(from);
    target.GetMatrix(to);
    // Both hold nothing but right angles, so that the transpose is the inverse.
    return FbxFrameChange::Create(to * from.Transpose(), 1.0);
}

// The factor is what a length is multiplied by: from metres (100) to centimetres (1) it is 100, so
// that 2 becomes 200. A factor of 0 or less gives no change at all, since it could not be undone
// or would mirror.
std::optional<FbxFrameChange> ChangeBetween(const FbxSystemUnit& source, const FbxSystemUnit& target) {
    const double factor = source.GetScaleFactor() / target.GetScaleFactor();
    return factor > 0.0 ? FbxFrameChange::Create(FbxAMatrix(), factor) : std::nullopt;
}

// The scaling is uniform, so the order of turn and scaling makes no difference to the product.
FbxAMatrix MatrixOf(const FbxFrameChange& change) {
    FbxAMatrix scaling;
    scaling.SetS(FbxVector4(change.GetFactor(), change.GetFactor(), change.GetFactor()));
    return change.GetTurn() * scaling;
}

// Puts the change in front of what the node holds.
void Hold(FbxNode& node, const FbxFrameChange& change) {
    // Multiplying from the left keeps what the node holds already, so that a unit conversion can
    // follow an axis conversion on the same node. The infinite time asks for the static values,
    // without animation.
    const FbxAMatrix matrix =
        MatrixOf(change) *
        node.EvaluateLocalTransform(FbxTime(FbxTime::kInfinite), FbxNode::eSourcePivot, false, true);
    node.LclTranslation.Set(matrix.GetT().GetXYZ());
    node.LclRotation.Set(matrix.GetR().GetXYZ());
    node.LclScaling.Set(matrix.GetS().GetXYZ());
    // A mere turn ends here, since without scaling the way it is inherited doesn't matter.
    if (matrix.GetS().Compare(FbxVector4(1, 1, 1)) == 0) return;
    // Under the root node a child could leave out the scaling above it without a difference, not here.
    for (int i = 0; i < node.GetChildCount(); ++i) {
        FbxNode* child = node.GetChild(i);
        // Such a child would not take over the factor and would keep its old size, for instance 1
        // instead of 100 after going from metres to centimetres.
        if (child->IgnoresParentScaling())
            child->SetTransformationInheritType(FbxTransform::eInheritRotatedSpace);
    }
}

// What a conversion node holds; nothing when the node has anything else to it that would be lost.
std::optional<FbxFrameChange> ChangeHeldBy(FbxNode& node) {
    // A single null is allowed because it carries nothing but a marker; a mesh, a light or a
    // second attribute would vanish with the node.
    const int attributes = node.GetNodeAttributeCount();
    if (attributes > 1 || (attributes == 1 && !node.GetNodeAttributeByIndex(0)->Is<FbxNull>()))
        return std::nullopt;
    // An animated node changes over time, which one constant change can't express.
    for (const FbxProperty* property : {&node.LclTranslation, &node.LclRotation, &node.LclScaling})
        if (property->GetSrcObject<FbxAnimCurveNode>()) return std::nullopt;
    const FbxAMatrix local =
        node.EvaluateLocalTransform(FbxTime(FbxTime::kInfinite), FbxNode::eSourcePivot, false, true);
    // A change consists of a turn and a factor, so there is no place for an offset, however small.
    if (local.GetT().Length() != 0.0) return std::nullopt;
    const FbxVector4 scaling = node.EvaluateLocalScaling();
    // A scaling of practically 0 counts as 1, which keeps the division below and the resulting
    // factor away from 0.
    const auto scalingOf = [&scaling](int axis) {
        return std::abs(scaling[axis]) <= 1e-6 ? 1.0 : scaling[axis];
    };
    // Y and Z are compared with X, relative to its size: (100, 100, 100.00005) is off by 5e-7 and
    // passes, (100, 100, 101) is off by 0.01 and does not.
    for (const int axis : {1, 2})
        if (std::abs(scalingOf(axis) / scalingOf(0) - 1.0) > 1e-6) return std::nullopt;
    FbxAMatrix turn;
    // Goes through the node's own transform settings, so that its rotation order counts; the
    // result is free of scaling.
    std::as_const(node).GetTransform().DoF2LRM(turn, node.EvaluateLocalRotation());
    return FbxFrameChange::Create(turn, scalingOf(0));
}

}  // namespace

// ---- Conversion nodes

bool FbxRootNodeUtility::IsFbxRootNode(const FbxNode* node) {
    // The prefix may stand anywhere in the name: "Fbx_Root1" and "Old_Fbx_Root" both count.
    return node && std::strstr(node->GetName(), sFbxRootNodePrefix);
}

bool FbxRootNodeUtility::RemoveAllFbxRoots(FbxScene* scene) {
    FbxNode* root = scene ? scene->GetRootNode() : nullptr;
    if (!root) return false;
    // Collected beforehand, because the loop below changes the root node's list of children while
    // it works.
    std::vector<FbxNode*> found;
    for (int i = 0; i < root->GetChildCount(); ++i)
        if (IsFbxRootNode(root->GetChild(i))) found.push_back(root->GetChild(i));
    for (FbxNode* node : found) {
        const std::optional<FbxFrameChange> change = ChangeHeldBy(*node);
        // The children take the change while they still hang under the node. If that is refused,
        // the node stays as it is and the scene keeps its look.
        if (!change || !change->ApplyToChildren(*node, true)) continue;
        // Runs backwards because AddChild takes the child away from this node, which would shift
        // the later indices.
        for (int i = node->GetChildCount() - 1; i >= 0; --i)
            root->AddChild(node->GetChild(i));
        root->RemoveChild(node);
        node->Destroy();
    }
    return true;
}

bool FbxRootNodeUtility::InsertFbxRoot(FbxScene* scene, const FbxAxisSystem& axisSystem,
                                       const FbxSystemUnit& unit,
                                       const FbxSystemUnit::ConversionOptions& options) {
    // Comes first so that the nodes themselves are in the axes and the unit that the settings
    // name; the new change starts from those.
    if (!RemoveAllFbxRoots(scene)) return false;
    const FbxGlobalSettings* settings = scene->GetGlobalSettings();
    if (!settings) return false;
    if (settings->GetAxisSystem() == axisSystem && settings->GetSystemUnit() == unit) return true;
    FbxNode *root = scene->GetRootNode(), *node = FbxNode::Create(scene, sFbxRootNodePrefix);
    // The list is taken before the new node is attached, so that the node is not moved below
    // itself, and before the moves that alter the root's children.
    std::vector<FbxNode*> children;
    for (int i = 0; i < root->GetChildCount(); ++i)
        children.push_back(root->GetChild(i));
    for (FbxNode* child : children)
        node->AddChild(child);
    root->AddChild(node);
    // The children have to hang below the node by now, since holding a scaling may change how they
    // inherit it. The unit's factor is then put in front of the turn.
    axisSystem.ConvertScene(scene, node);
    unit.ConvertScene(scene, node, options);
    return true;
}

// ---- Axes

void FbxAxisSystem::ConvertScene(FbxScene* scene, FbxNode* conversionNode) const {
    FbxGlobalSettings* settings = scene ? scene->GetGlobalSettings() : nullptr;
    if (!settings || !FbxRootNodeUtility::IsFbxRootNode(conversionNode)) return;
    // Has to read the old axes before the settings are overwritten below; the other way round the
    // change would be the identity.
    if (const auto change = ChangeBetween(settings->GetAxisSystem(), *this)) Hold(*conversionNode, *change);
    settings->SetAxisSystem(*this);
}

// The source is passed in and the scene's settings are left alone. The change goes into the
// children's own data, not into a node above them.
void FbxAxisSystem::ConvertChildren(FbxNode* node, const FbxAxisSystem& source) const {
    if (!node) return;
    if (const auto change = ChangeBetween(source, *this)) change->ApplyToChildren(*node);
}

void FbxAxisSystem::AdjustLimits(FbxNode* node, const FbxAMatrix& conversion) {
    // A turn with a uniform factor f has the determinant f³, so 1000 gives 10; the absolute value
    // allows for mirroring. Dividing by the factor leaves the turn, and a determinant of 0 leaves
    // the limits untouched.
    const double factor = std::cbrt(std::abs(conversion.Determinant()));
    const auto change = factor > 0.0 ? FbxFrameChange::Create(conversion / factor, factor) : std::nullopt;
    if (node && change) node->GetTranslationLimits() = change->Apply(node->GetTranslationLimits());
}

// ---- Units

void FbxSystemUnit::ConvertScene(FbxScene* scene, FbxNode* conversionNode, const ConversionOptions&) const {
    FbxGlobalSettings* settings = scene ? scene->GetGlobalSettings() : nullptr;
    if (!settings || !FbxRootNodeUtility::IsFbxRootNode(conversionNode)) return;
    if (const auto change = ChangeBetween(settings->GetSystemUnit(), *this)) Hold(*conversionNode, *change);
    settings->SetSystemUnit(*this);
}

void FbxSystemUnit::ConvertChildren(FbxNode* node, const FbxSystemUnit& source,
                                    const ConversionOptions&) const {
    if (!node) return;
    if (const auto change = ChangeBetween(source, *this)) change->ApplyToChildren(*node);
}

void FbxSystemUnit::AdjustLimits(FbxNode* node, double factor) {
    // The identity as turn means that the limits are only scaled.
    const auto change = FbxFrameChange::Create(FbxAMatrix(), factor);
    if (node && change) node->GetTranslationLimits() = change->Apply(node->GetTranslationLimits());
}

}  // namespace fbxsdk
