// A NURBS surface, with curves on it: nodes whose NURBS curves lie in the surface's parameter space. They are
// source objects of the surface. One thread at a time.
#pragma once

#include "fbxsdk/geometry/fbxnurbsgrid.h"

namespace fbxsdk {

class FbxNurbsSurface : public FbxNurbsGrid {
    FBX_OBJECT(FbxNurbsSurface, FbxNurbsGrid);

public:
    void SetFlipNormals(bool flip) { mFlipNormals = flip; }
    bool GetFlipNormals() const { return mFlipNormals; }

    // True when the node is there already, too.
    bool AddCurveOnSurface(FbxNode* curve);
    bool RemoveCurveOnSurface(FbxNode* curve);
    int GetCurveOnSurfaceCount() const;
    FbxNode* GetCurveOnSurface(int index);
    const FbxNode* GetCurveOnSurface(int index) const;

    // Whether some weight isn't 1.
    bool IsRational() const;
    // Whether both knot vectors exist, never fall, and repeat no knot more often than the order.
    bool IsValidKnots() const;

    void Reset() override;
    // The copy gets copies of the curves on the surface.
    FbxObject& Copy(const FbxObject& other) override;
    // Curves that the clone set holds are left to it.
    FbxObject* Clone(ECloneType type = eDeepClone, FbxObject* container = nullptr,
                     void* set = nullptr) const override;
    FbxNodeAttribute::EType GetAttributeType() const override { return eNurbsSurface; }

private:
    bool mFlipNormals = false;
};

// Whether some weight isn't 1.
bool FbxHasWeights(const FbxGeometryBase& geometry);

}  // namespace fbxsdk
