// Whether a bind pose holds all that the skins of its nodes need, in agreement with their clusters, and the
// making of bind poses for skins that have none.
#include <unordered_set>
#include <utility>

#include "fbxsdk/document/fbxpose.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/geometry/fbxgeometry.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxmanager.h"
#include "fbxsdk/objects/fbxusernotification.h"
#include "fbxsdk/rigging/fbxcluster.h"
#include "fbxsdk/rigging/fbxskin.h"

namespace fbxsdk {

namespace {

// Matrices that differ by less than this count as equal when poses are made.
constexpr double kLooseTolerance = 0.5;

// The root node of the first scene that has the pose; null without one.
const FbxNode* FindSceneRoot(const FbxPose& pose) {
    const FbxManager& manager = *pose.GetFbxManager();
    for (int i = 0; i < manager.GetDocumentCount(); ++i) {
        const FbxDocument* document = manager.GetDocument(i);
        // A pose belongs to a scene when it is connected to the document's root property. A scene
        // without a root node is passed over and the search goes on.
        if (!document->Is<FbxScene>() || !document->RootProperty.IsConnectedSrcObject(&pose)) continue;
        if (const FbxNode* root = static_cast<const FbxScene*>(document)->GetRootNode()) return root;
    }
    return nullptr;
}

FbxMatrix GetTransform(const FbxCluster& cluster) {
    FbxMatrix matrix;
    return cluster.GetTransformMatrix(matrix);
}

FbxMatrix GetLinkTransform(const FbxCluster& cluster) {
    FbxMatrix matrix;
    return cluster.GetTransformLinkMatrix(matrix);
}

// The geometry as its link sees it.
FbxMatrix GetRelative(const FbxMatrix& link, const FbxMatrix& geometry) {
    // A motion M put in front of both matrices cancels out: (M * link)^-1 * (M * geometry) is
    // link^-1 * geometry again. This is why validation can compare poses and clusters that were
    // stored at different places.
    return link.Inverse() * geometry;
}

// One check of a bind pose. Goes on after a problem only when somebody wants the nodes that it concerns.
class BindPoseCheck {
public:
    using Nodes = FbxArray<FbxNode*>*;

    BindPoseCheck(const FbxPose& pose, FbxNode& root, double tolerance, FbxStatus* status)
        : mPose(pose), mRoot(root), mSceneRoot(FindSceneRoot(pose)), mTolerance(tolerance), mStatus(status) {}

    // Ancestors of all items come first, then the clusters of the items that have a geometry. Both
    // passes share mSeen, so an ancestor that the first pass reported is not reported again as the
    // ancestor of a link.
    bool Run() {
        for (int i = 0; i < mPose.GetCount() && !mIsOver; ++i) {
            if (FbxNode* node = mPose.GetNode(i))
                CheckAncestors(*node, mMissingAncestors, "Not all the parents are stored in this BindPose",
                               true);
        }
        for (int i = 0; i < mPose.GetCount() && !mIsOver; ++i) {
            FbxNode* node = mPose.GetNode(i);
            FbxGeometry* geometry = node ? node->GetGeometry() : nullptr;
            if (!geometry) continue;
            for (const FbxCluster* cluster : geometry->GetClusters()) {
                // The loop over clusters has no stop of its own, so mIsOver is asked here for each
                // of them. Clusters without a link have nothing to compare and are skipped.
                if (cluster->GetLink() && !mIsOver) CheckCluster(*cluster, mPose.GetMatrix(i));
            }
        }
        return mIsValid;
    }

    // These must be set before Run. One left null makes the first problem of its kind end the
    // check.
    Nodes mMissingAncestors = nullptr;
    Nodes mMissingDeformers = nullptr;
    Nodes mMissingDeformersAncestors = nullptr;
    Nodes mWrongMatrices = nullptr;

private:
    // Each problem sets the status again, so after a full check it tells of the last one. The
    // array decides whether to go on: with one the node is collected, without one mIsOver stops
    // every loop.
    void Report(FbxNode& node, Nodes nodes, const char* message) {
        if (mStatus) mStatus->SetCode(FbxStatus::eUnknownError, "%s", message);
        mIsValid = false;
        mIsOver = !nodes;
        if (nodes) nodes->Add(&node);
    }

    // All that is above a node that was seen was seen as well.
    void CheckAncestors(FbxNode& node, Nodes missing, const char* message, bool toleratesPlainRoot) {
        if (!mSeen.insert(&node).second) return;
        // The climb ends below the scene's root and the given root, so neither has to be in the
        // pose. With a null mSceneRoot, only the given root or the top of the tree ends it.
        for (FbxNode* above = node.GetParent(); above && above != mSceneRoot && above != &mRoot;
             above = above->GetParent()) {
            if (!mSeen.insert(above).second || mIsOver) return;
            // A node right below a root that has neither geometry nor skeleton may be missing.
            // With root > A > B > item and neither A nor B in the pose, B is reported and A is
            // not. Ancestors of links get no such allowance from their call.
            const bool isTolerated = toleratesPlainRoot && above->GetParent() == &mRoot &&
                                     !mRoot.GetGeometry() && !mRoot.GetSkeleton();
            if (mPose.Find(above) < 0 && !isTolerated) Report(*above, missing, message);
        }
    }

    void CheckCluster(const FbxCluster& cluster, const FbxMatrix& matrix) {
        FbxNode& link = *cluster.GetLink();
        const int linkIndex = mPose.Find(&link);
        // Several clusters can share a link; the set keeps it from being reported once for each.
        // The test of linkIndex comes first, so only missing links enter the set.
        if (linkIndex < 0 && mMissingLinks.insert(&link).second)
            Report(link, mMissingDeformers, "Not all the deformers are stored in this BindPose");
        if (!mIsOver)
            CheckAncestors(link, mMissingDeformersAncestors,
                           "Not all the deformers parents are stored in this BindPose", false);
        // Without an item for the link there is no matrix to compare, but its ancestors were still
        // checked above.
        if (linkIndex < 0 || mIsOver) return;
        // Only the place of the geometry relative to the link counts. With pure shifts along x, a
        // cluster with geometry 2 and link 5 agrees with a pose that holds 10 and 13: both give
        // -3.
        const FbxMatrix bound = GetRelative(GetLinkTransform(cluster), GetTransform(cluster));
        if (bound.Compare(GetRelative(mPose.GetMatrix(linkIndex), matrix), mTolerance) != 0)
            Report(link, mWrongMatrices, "The relative matrices do not match");
    }

    const FbxPose& mPose;
    FbxNode& mRoot;
    const FbxNode* mSceneRoot;
    double mTolerance;
    FbxStatus* mStatus;
    bool mIsValid = true;
    bool mIsOver = false;
    std::unordered_set<const FbxNode*> mSeen;
    std::unordered_set<const FbxNode*> mMissingLinks;
};

// The kind of the pose is tested before the root, so a pose of the wrong kind is what the status
// tells when both are wrong. The status is cleared first and stays so when the check may start.
bool CanValidate(const FbxPose& pose, const FbxNode* root, FbxStatus* status) {
    if (status) status->Clear();
    if (!pose.IsBindPose()) {
        if (status) status->SetCode(FbxStatus::eUnknownError, "Invalid bind pose object");
        return false;
    }
    if (!root && status) status->SetCode(FbxStatus::eInvalidParameter);
    return root;
}

// Where a user notification collects the problems of bind poses.
enum EBindPoseEntry { eInvalidBindPose, eInvalidArgument, eFirstNodes };
// Indexed by EBindPoseEntry. The four titles from eFirstNodes (2) on follow the order of the node
// arrays in the verbose check: array 3, the wrong matrices, uses title 5. Change both together.
constexpr const char* kEntryTitles[] = {
    "BindPose - Invalid BindPose",
    "BindPose - Invalid Argument",
    "BindPose - Incomplete BindPose [nodes parents]",
    "BindPose - Incomplete BindPose [link nodes]",
    "BindPose - Incomplete BindPose [link nodes parents]",
    "BindPose - Mismatched Matrices",
};

void AddDetail(FbxUserNotification& notification, int entry, const char* detail) {
    notification.AddEntry(entry, kEntryTitles[entry], "");
    notification.AddDetail(entry, detail);
}

}  // namespace

bool FbxPose::IsValidBindPose(FbxNode* root, double tolerance, FbxStatus* status) const {
    // The && keeps a null root from being dereferenced. No array is set on the check, so it ends
    // at the first problem.
    return CanValidate(*this, root, status) && BindPoseCheck(*this, *root, tolerance, status).Run();
}

bool FbxPose::IsValidBindPoseVerbose(FbxNode* root, FbxArray<FbxNode*>& missingAncestors,
                                     FbxArray<FbxNode*>& missingDeformers,
                                     FbxArray<FbxNode*>& missingDeformersAncestors,
                                     FbxArray<FbxNode*>& wrongMatrices, double tolerance,
                                     FbxStatus* status) const {
    if (!CanValidate(*this, root, status)) return false;
    BindPoseCheck check(*this, *root, tolerance, status);
    // With all four arrays set, mIsOver never becomes true and the check runs to the end. Nodes
    // are appended to what the arrays already hold.
    check.mMissingAncestors = &missingAncestors;
    check.mMissingDeformers = &missingDeformers;
    check.mMissingDeformersAncestors = &missingDeformersAncestors;
    check.mWrongMatrices = &wrongMatrices;
    return check.Run();
}

bool FbxPose::IsValidBindPoseVerbose(FbxNode* root, FbxUserNotification* notification, double tolerance,
                                     FbxStatus* status) const {
    if (!notification) return IsValidBindPose(root, tolerance, status);
    FbxArray<FbxNode*> nodes[4];
    if (IsValidBindPoseVerbose(root, nodes[0], nodes[1], nodes[2], nodes[3], tolerance, status)) return true;
    // Finds out again why the check was refused, in the order that CanValidate uses. In both cases
    // the arrays are still empty, so the loop below adds nothing.
    if (!mIsBindPose) {
        AddDetail(*notification, eInvalidBindPose, GetName());
    } else if (!root) {
        AddDetail(*notification, eInvalidArgument, "");
    }
    for (int i = 0; i < 4; ++i) {
        for (const FbxNode* node : nodes[i])
            AddDetail(*notification, eFirstNodes + i, node->GetName());
    }
    return false;
}

// ---- Making bind poses

namespace {

bool IsBound(FbxManager& manager, FbxNode* node) {
    FbxArray<FbxPose*> poses;
    FbxArray<int> indices;
    return FbxPose::GetBindPoseContaining(manager, node, poses, indices);
}

// Whether the node, or another one with the same geometry, is in a bind pose.
bool IsGeometryBound(FbxManager& manager, FbxNode* node, const FbxGeometry& geometry) {
    if (IsBound(manager, node)) return true;
    // Instances share a geometry and so its skin: a bind pose made for one of them serves the
    // others.
    for (int i = 0, count = geometry.GetNodeCount(); i < count; ++i) {
        if (IsBound(manager, geometry.GetNode(i))) return true;
    }
    return false;
}

// Such a skin says nothing about where its links stood.
bool IsUnbound(const FbxSkin& skin) {
    // True only when all link matrices are close to the identity while the geometry matrices
    // differ from the first. A skin with no cluster or a single one never counts, as there is
    // nothing that could differ.
    const int count = skin.GetClusterCount();
    bool hasEqualTransforms = true;
    for (int i = 0; i < count; ++i) {
        const FbxCluster& cluster = *skin.GetCluster(i);
        if (GetLinkTransform(cluster).Compare(FbxMatrix(), kLooseTolerance) != 0) return false;
        hasEqualTransforms &=
            GetTransform(cluster).Compare(GetTransform(*skin.GetCluster(0)), kLooseTolerance) == 0;
    }
    return !hasEqualTransforms;
}

void AddToBindPose(FbxPose& pose, FbxNode* node, const FbxSkin& skin) {
    const FbxMatrix global = node->EvaluateGlobalTransform(FbxTime(0));
    // In place, the matrices of the clusters are taken as they are. Otherwise they are moved to
    // where the node stands at time 0.
    const bool isInPlace = !node->GetParent() || global.Compare(FbxMatrix(), kLooseTolerance) == 0;
    bool isFirst = true;
    for (int i = 0, count = skin.GetClusterCount(); i < count; ++i) {
        const FbxCluster& cluster = *skin.GetCluster(i);
        if (!cluster.GetLink()) continue;
        FbxMatrix transform = GetTransform(cluster), link = GetLinkTransform(cluster);
        // The relative place survives: the new link's inverse times global is link^-1 * transform
        // again. With shifts along x, transform 2, link 5 and global 10 become transform 10 and
        // link 13, still 3 apart.
        if (!isInPlace) {
            // The two move together.
            link = global * transform.Inverse() * link;
            transform = global;
        }
        // The node goes in once, with the matrix of the first cluster that has a link. A skin
        // without such a cluster adds nothing.
        if (std::exchange(isFirst, false)) pose.Add(node, transform);
        // A link that an earlier skin brought in keeps the matrix it has, since Add doesn't
        // overwrite.
        pose.Add(cluster.GetLink(), link);
    }
}

}  // namespace

// One new pose takes in all skins that lack one, and it is made only when the first of them turns
// up.
void FbxManager::CreateMissingBindPoses(FbxScene* scene) {
    if (!scene) return;
    FbxPose* pose = nullptr;
    for (FbxNode* node : scene->GetSrcObjects<FbxNode>()) {
        FbxGeometry* geometry = node->GetGeometry();
        if (!geometry || geometry->GetDeformerCount(FbxDeformer::eSkin) == 0) continue;
        // A node can already be in the new pose as the link of an earlier skin. IsGeometryBound
        // would then find it bound and its own skin would be left out, so this case is told apart
        // first.
        const bool isInNewPose = pose && pose->Find(node) >= 0;
        if (!isInNewPose && IsGeometryBound(*this, node, *geometry)) continue;
        // The count tested above guarantees that this skin exists. Further skins of the geometry
        // are not looked at.
        const FbxSkin& skin = *static_cast<FbxSkin*>(geometry->GetDeformer(0, FbxDeformer::eSkin));
        if (IsUnbound(skin)) return;
        if (!pose) {
            pose = FbxPose::Create(this, "FbxSDKBindPose");
            pose->SetIsBindPose(true);
            // Being in the scene, the pose is found by the searches for later nodes, so a second
            // instance of a geometry handled here is skipped.
            scene->AddPose(pose);
        }
        AddToBindPose(*pose, node, skin);
    }
}

}  // namespace fbxsdk
