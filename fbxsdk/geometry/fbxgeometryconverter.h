// Reshapes NURBS before they are written: exchanges U and V, and turns surfaces into their older form. The
// objects that it makes belong to the manager; whoever asked for them ends them. It holds no state. One
// thread at a time.
#pragma once

#include <memory>

#include "fbxsdk/base/fwd.h"

namespace fbxsdk {

// Ends a flipped copy, with the curves on it and the shapes that were copied for it.
struct FbxFlippedCopyDeleter {
    void operator()(FbxGeometry* copy) const;
};
template <class Surface>
using FbxFlippedCopy = std::unique_ptr<Surface, FbxFlippedCopyDeleter>;

class FbxGeometryConverter {
public:
    explicit FbxGeometryConverter(FbxManager* manager) : mManager(manager) {}

    // A copy with U and V exchanged (`swapUV`), whose skins have the indices that belong to the exchanged
    // grid (`swapClusters`). It is connected to nothing, so that it can be written and forgotten. Null for
    // null and for a surface with knots or points that don't fit.
    FbxFlippedCopy<FbxNurbsSurface> CopyFlipped(const FbxNurbsSurface* surface, bool swapUV,
                                                bool swapClusters) const;
    FbxFlippedCopy<FbxNurbs> CopyFlipped(const FbxNurbs* nurbs, bool swapUV, bool swapClusters) const;
    // The same copies for whoever keeps them. That of a surface also becomes an attribute of its first node.
    FbxNurbsSurface* FlipNurbsSurface(FbxNurbsSurface* surface, bool swapUV, bool swapClusters) const;
    FbxNurbs* FlipNurbs(FbxNurbs* nurbs, bool swapUV, bool swapClusters) const;

    // Puts the points of a grid of b rows of a points into the order of a rows of b points. Nothing happens
    // when the geometry has another number of points.
    void FlipControlPoints(FbxGeometryBase* geometry, int a, int b) const;
    // Exchanges x and y of a planar curve. Always false.
    bool FlipNurbsCurve(FbxNurbsCurve* curve) const;

    // The older form of a surface, without weights. Empty when the surface had to be flipped and can't be.
    FbxNurbs* ConvertNurbsSurfaceToNurbs(FbxNurbsSurface* surface) const;
    // Puts the older form in the place of a node's surface; false, and no change, when there is none or it
    // can't be converted.
    bool ConvertNurbsSurfaceToNurbsInPlace(FbxNode* node) const;
    void ConvertNurbs(FbxNurbs* target, const FbxNurbsSurface* source) const;
    // Puts the attribute in the place of the node's default one, on every node that uses that, and ends it.
    void ReplaceNodeAttribute(FbxNode* node, FbxNodeAttribute* attribute) const;

private:
    FbxManager* mManager;
};

// Gives the target's blend-shape channels the weights of the source's, animated ones in every layer of every
// stack.
void CopyShapeCurves(FbxScene* scene, FbxGeometry* source, FbxGeometry* target);

// The copy that the surface wants to be written in its place; null when it is to be written itself.
template <class Surface>
FbxFlippedCopy<Surface> FbxCopyForFile(FbxManager& manager, const Surface& surface) {
    const bool swapUV = surface.GetApplyFlipUV();
    const bool swapLinks = surface.GetApplyFlipLinks();
    if (!swapUV && !swapLinks) return nullptr;
    return FbxGeometryConverter(&manager).CopyFlipped(&surface, swapUV, swapLinks);
}

}  // namespace fbxsdk
