/*
 * Makes copies of NURBS surfaces with U and V exchanged, and converts FbxNurbsSurface to the older
 * FbxNurbs. A flip works on a copy: its points, skin indices, shapes and attached curves all have
 * to be exchanged alike, or they no longer fit together. FbxFlippedCopy owns such a copy and ends
 * what hangs on it, too; release passes that duty to the caller. ConvertNurbsSurfaceToNurbsInPlace
 * goes the whole way: convert, with a flip where needed, carry over the blend shape animation,
 * then exchange the attribute on the nodes that use it.
 */
#include "fbxsdk/geometry/fbxgeometryconverter.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/fbxscenecheck.h"
#include "fbxsdk/geometry/fbxnurbs.h"
#include "fbxsdk/geometry/fbxnurbscurve.h"
#include "fbxsdk/geometry/fbxnurbssurface.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/rigging/fbxblendshape.h"
#include "fbxsdk/rigging/fbxblendshapechannel.h"
#include "fbxsdk/rigging/fbxcluster.h"
#include "fbxsdk/rigging/fbxshape.h"
#include "fbxsdk/rigging/fbxskin.h"

namespace fbxsdk {

// ---- Flipping

namespace {

// Ends the channels and shapes, which blend shapes leave behind, unless other geometries have them, too.
void DestroyShapes(const FbxGeometry& geometry) {
    // The count of blend shapes below includes the one being visited, so 1 means that no other one
    // uses the channel.
    for (const FbxBlendShape* blendShape : geometry.GetSrcObjects<FbxBlendShape>()) {
        for (FbxBlendShapeChannel* channel : blendShape->GetSrcObjects<FbxBlendShapeChannel>())
            if (channel->GetDstObjectCount<FbxBlendShape>() < 2) channel->Destroy(true);
    }
}

}  // namespace

void FbxFlippedCopyDeleter::operator()(FbxGeometry* copy) const {
    // The curve nodes and shapes are found through the copy's connections, so the copy itself has
    // to go last.
    for (FbxNode* curve : copy->GetSrcObjects<FbxNode>()) {
        curve->Destroy();
    }
    DestroyShapes(*copy);
    copy->Destroy();
}

namespace {

// Gives a list of points the indices that they have when a grid of u by v is exchanged.
template <class Indexed>
void FlipIndices(Indexed& list, int u, int v) {
    int* indices = list.GetControlPointIndices();
    // With u = 3 and v = 2, index 4 is column 1 in row 1 and becomes 1 * 2 + 1 = 3. The product is
    // taken in 64 bits so that it can't overflow, and with u = 0 the range test returns every
    // index before the division.
    std::transform(indices, indices + list.GetControlPointIndicesCount(), indices, [&](int index) {
        // A file can name points that the grid doesn't have.
        return index < 0 || std::int64_t(index) >= std::int64_t(u) * v ? index : index % u * v + index / u;
    });
}

// The skin has a list of point indices of its own besides those of its clusters, and both refer to
// the same grid.
void FlipSkins(const FbxGeometry& geometry, int u, int v) {
    for (FbxSkin* skin : geometry.GetSrcObjects<FbxSkin>()) {
        FlipIndices(*skin, u, v);
        for (FbxCluster* cluster : skin->GetSrcObjects<FbxCluster>())
            FlipIndices(*cluster, u, v);
    }
}

template <class Surface>
FbxFlippedCopy<Surface> MakeFlipped(const FbxGeometryConverter& converter, FbxManager* manager,
                                    const Surface& source, const char* name, bool swapUV, bool swapClusters) {
    FbxFlippedCopy<Surface> copy(Surface::Create(manager, name));
    copy->Copy(source);
    if (!swapUV && !swapClusters) return copy;
    // Read before SwapUV, which exchanges the counts; the skin indices still refer to the former
    // grid.
    const int u = copy->GetUCount();
    const int v = copy->GetVCount();
    if (swapUV) copy->SwapUV();
    if (swapClusters) FlipSkins(*copy, u, v);
    // Each shape may be exchanged just once, as a second pass would move its points again; hence
    // the distinct ones, even if channels share them. After the swap a 3 by 2 surface is 2 by 3:
    // FlipControlPoints takes these new counts, FlipIndices the former 3 and 2.
    for (FbxShape* shape : copy->GetDistinctShapes()) {
        converter.FlipControlPoints(shape, copy->GetUCount(), copy->GetVCount());
        FlipIndices(*shape, copy->GetVCount(), copy->GetUCount());
    }
    for (FbxNode* curve : copy->template GetSrcObjects<FbxNode>()) {
        // A node without a NURBS curve gives null here, which FlipNurbsCurve accepts.
        converter.FlipNurbsCurve(curve->GetNurbsCurve());
    }
    return copy;
}

}  // namespace

FbxFlippedCopy<FbxNurbsSurface> FbxGeometryConverter::CopyFlipped(const FbxNurbsSurface* surface, bool swapUV,
                                                                  bool swapClusters) const {
    // A surface that fails the check gives null, so callers have to test the result before using
    // it.
    if (!FbxSceneCheckUtility::ValidateObjectData(surface)) return nullptr;
    return MakeFlipped(*this, mManager, *surface, surface->GetName(), swapUV, swapClusters);
}

FbxFlippedCopy<FbxNurbs> FbxGeometryConverter::CopyFlipped(const FbxNurbs* nurbs, bool swapUV,
                                                           bool swapClusters) const {
    if (!nurbs) return nullptr;
    return MakeFlipped(*this, mManager, *nurbs, "", swapUV, swapClusters);
}

FbxNurbsSurface* FbxGeometryConverter::FlipNurbsSurface(FbxNurbsSurface* surface, bool swapUV,
                                                        bool swapClusters) const {
    // From here on the copy belongs to the caller, and the deleter no longer ends it or its curves
    // and shapes.
    FbxNurbsSurface* copy = CopyFlipped(surface, swapUV, swapClusters).release();
    // The surface is asked for its node just when a copy was made. A surface without a node still
    // gives a copy, which is then unconnected.
    FbxNode* node = copy ? surface->GetNode() : nullptr;
    if (node) node->ConnectSrcObject(copy);
    return copy;
}

FbxNurbs* FbxGeometryConverter::FlipNurbs(FbxNurbs* nurbs, bool swapUV, bool swapClusters) const {
    return CopyFlipped(nurbs, swapUV, swapClusters).release();
}

void FbxGeometryConverter::FlipControlPoints(FbxGeometryBase* geometry, int a, int b) const {
    // The grid has to match the point count exactly, or nothing changes. The product is taken in
    // 64 bits because two valid ints can overflow an int.
    if (!geometry || a < 1 || b < 1 || std::int64_t(a) * b != geometry->GetControlPointsCount()) return;
    FbxVector4* points = geometry->GetControlPoints();
    // The points are overwritten in place, so the former order has to be read from a copy.
    const std::vector<FbxVector4> former(points, points + geometry->GetControlPointsCount());
    for (int i = 0; i < b; ++i) {
        for (int j = 0; j < a; ++j) {
            // a is the row length after the exchange, b the one before. With a = 2 and b = 3, i =
            // 1 and j = 1 move former point 4 to place 3, just as FlipIndices maps index 4 for a
            // grid of 3 by 2.
            points[i * a + j] = former[std::size_t(j) * b + i];
        }
    }
}

bool FbxGeometryConverter::FlipNurbsCurve(FbxNurbsCurve* curve) const {
    // Points of a curve with two dimensions are U and V on the surface and follow its exchange;
    // other curves are left alone.
    if (!curve || curve->GetDimension() != 2) return false;
    FbxVector4* points = curve->GetControlPoints();
    std::for_each(points, points + curve->GetControlPointsCount(),
                  [](FbxVector4& point) { std::swap(point[0], point[1]); });
    return false;
}

// ---- The older form

void FbxGeometryConverter::ConvertNurbs(FbxNurbs* target, const FbxNurbsSurface* source) const {
    // Forms outside the range from ePeriodic to eOpen count as open, which relies on the order of
    // the enum.
    const auto known = [](FbxNurbsGrid::EType form) {
        return form >= FbxNurbsGrid::ePeriodic && form <= FbxNurbsGrid::eOpen ? form : FbxNurbsGrid::eOpen;
    };
    // Order and size come first, because the copying below asks the target for its point and knot
    // counts.
    target->SetOrder(source->GetUOrder(), source->GetVOrder());
    target->InitControlPoints(source->GetUCount(), known(source->GetUType()), source->GetVCount(),
                              known(source->GetVType()));
    // The target may end up with another number of points or knots than the source, so just as
    // many are copied as both have room for.
    const int points = std::min(target->GetControlPointsCount(), source->GetControlPointsCount());
    std::copy_n(source->GetControlPoints(), points, target->GetControlPoints());
    const auto copyKnots = [](const double* from, int count, double* to) {
        if (from && to) std::copy_n(from, count, to);
    };
    copyKnots(source->GetUKnotVector(), std::min(source->GetUKnotCount(), target->GetUKnotCount()),
              target->GetUKnotVector());
    copyKnots(source->GetVKnotVector(), std::min(source->GetVKnotCount(), target->GetVKnotCount()),
              target->GetVKnotVector());
    target->SetStep(source->GetUStep(), source->GetVStep());
    target->SetApplyFlipLinks(source->GetApplyFlipLinks());
    target->SetApplyFlipUV(source->GetApplyFlipUV());
    target->CopyDeformers(source);
    target->CopyPivot(source);
    target->CopyLayers(source);
}

FbxNurbs* FbxGeometryConverter::ConvertNurbsSurfaceToNurbs(FbxNurbsSurface* surface) const {
    if (!surface) return nullptr;
    FbxNurbs* nurbs = FbxNurbs::Create(mManager, surface->GetName());
    // A surface with flipped normals is converted as it stands, any other one from a copy with U,
    // V and clusters exchanged. If that copy can't be made, the result is still an object, but
    // with nothing taken over from the surface.
    if (surface->GetFlipNormals()) {
        ConvertNurbs(nurbs, surface);
    } else if (const auto flipped = CopyFlipped(surface, true, true)) {
        // The flipped copy and its shapes end with this branch, so everything needed from it has
        // to be taken over here.
        ConvertNurbs(nurbs, flipped.get());
    }
    FbxVector4* points = nurbs->GetControlPoints();
    // Comes after the conversion because the points are copied together with their w. Whatever
    // weights the surface had, the result has 1 throughout.
    std::for_each(points, points + nurbs->GetControlPointsCount(), [](FbxVector4& point) { point[3] = 1.0; });
    return nurbs;
}

bool FbxGeometryConverter::ConvertNurbsSurfaceToNurbsInPlace(FbxNode* node) const {
    FbxGeometry* geometry = node ? node->GetGeometry() : nullptr;
    if (!geometry || geometry->GetAttributeType() != FbxNodeAttribute::eNurbsSurface) return false;
    FbxNurbsSurface* surface = node->GetNurbsSurface();
    // What can't be flipped would be replaced by nothing.
    if (!surface || (!surface->GetFlipNormals() && !FbxSceneCheckUtility::ValidateObjectData(surface)))
        return false;
    FbxNurbs* nurbs = ConvertNurbsSurfaceToNurbs(surface);
    // Has to happen while the surface and its channels still exist: DestroyShapes ends the
    // channels, and ReplaceNodeAttribute the surface.
    CopyShapeCurves(node->GetScene(), surface, nurbs);
    DestroyShapes(*surface);
    ReplaceNodeAttribute(node, nurbs);
    return true;
}

void FbxGeometryConverter::ReplaceNodeAttribute(FbxNode* node, FbxNodeAttribute* attribute) const {
    FbxNodeAttribute* former = node ? node->GetNodeAttribute() : nullptr;
    // Replacing an attribute by itself would end up destroying the one that the nodes are to keep.
    if (!former || former == attribute) return;
    // The nodes are gathered first because removing the attribute from a node changes the list
    // that is being read.
    std::vector<FbxNode*> users;
    for (int i = 0, count = former->GetNodeCount(); i < count; ++i) {
        users.push_back(former->GetNode(i));
    }
    for (FbxNode* user : users) {
        // Asked before the removal, after which the former attribute can't be the default any
        // more. The new index in turn is known only after the attribute has been added.
        const bool isDefault = user->GetNodeAttribute() == former;
        user->RemoveNodeAttribute(former);
        user->AddNodeAttribute(attribute);
        if (isDefault) user->SetDefaultNodeAttributeIndex(user->GetNodeAttributeIndex(attribute));
    }
    // Comes last, when the nodes gathered above have let go of it.
    former->Destroy();
}

namespace {

void CopyWeight(FbxBlendShapeChannel& source, FbxBlendShapeChannel& target,
                const std::vector<FbxAnimLayer*>& layers) {
    const auto curveOf = [](FbxProperty& percent, FbxAnimLayer* layer, bool create) {
        return percent.GetCurve(layer, percent.GetNameAsCStr(), nullptr, create);
    };
    // The plain value is copied even when no layer has a curve for it.
    target.DeformPercent.Set(source.DeformPercent.Get());
    for (FbxAnimLayer* layer : layers) {
        FbxAnimCurve* curve = curveOf(source.DeformPercent, layer, false);
        // A curve is created on the target just where the source has one, so layers without
        // animation for this weight stay without it.
        FbxAnimCurve* copy = curve ? curveOf(target.DeformPercent, layer, true) : nullptr;
        if (copy) copy->CopyFrom(*curve, true);
    }
}

}  // namespace

void CopyShapeCurves(FbxScene* scene, FbxGeometry* source, FbxGeometry* target) {
    // Without a scene there are no stacks to take layers from, and then not even the plain weights
    // are copied.
    if (!scene || !source || !target) return;
    std::vector<FbxAnimLayer*> layers;
    for (const FbxAnimStack* stack : scene->GetSrcObjects<FbxAnimStack>()) {
        const std::vector<FbxAnimLayer*> own = stack->GetSrcObjects<FbxAnimLayer>();
        layers.insert(layers.end(), own.begin(), own.end());
    }
    const auto from = source->GetSrcObjects<FbxBlendShape>(), to = target->GetSrcObjects<FbxBlendShape>();
    // Blend shapes and their channels are paired by position, not by name, so the target must have
    // them in the source's order. Surplus ones are left out: 3 channels against 2 copies make two
    // pairs.
    for (std::size_t k = 0; k < std::min(from.size(), to.size()); ++k) {
        const auto channels = from[k]->GetSrcObjects<FbxBlendShapeChannel>();
        const auto copies = to[k]->GetSrcObjects<FbxBlendShapeChannel>();
        for (std::size_t c = 0; c < std::min(channels.size(), copies.size()); ++c)
            CopyWeight(*channels[c], *copies[c], layers);
    }
}

}  // namespace fbxsdk
