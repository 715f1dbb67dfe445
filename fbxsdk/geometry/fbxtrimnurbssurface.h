// A NURBS surface of which only some regions are left. Each region has an outer boundary and any number of
// holes. Surface and boundaries are source objects; a table says which boundaries, in their order, belong to
// which region. Files don't hold the table: RebuildRegions makes it from the boundaries' flags. One thread at
// a time.
#pragma once

#include "fbxsdk/geometry/fbxgeometry.h"

namespace fbxsdk {

class FbxTrimNurbsSurface : public FbxGeometry {
    FBX_OBJECT(FbxTrimNurbsSurface, FbxGeometry);

public:
    // Replaces the surface; null takes it off.
    void SetNurbsSurface(const FbxNurbsSurface* surface);
    FbxNurbsSurface* GetNurbsSurface();
    const FbxNurbsSurface* GetNurbsSurface() const;
    void SetFlipNormals(bool flip) { mFlipNormals = flip; }
    bool GetFlipNormals() const { return mFlipNormals; }

    // The next boundary opens a new region, as its outer one.
    void BeginTrimRegion() { mNewRegion = true; }
    void EndTrimRegion() { mNewRegion = true; }
    bool AddBoundary(FbxBoundary* boundary);
    int GetTrimRegionCount() const { return mRegions.GetCount(); }
    // -1 for a bad region.
    int GetBoundaryCount(int region = 0) const;
    FbxBoundary* GetBoundary(int index, int region = 0);
    const FbxBoundary* GetBoundary(int index, int region = 0) const;
    // Ends all boundaries that belong to a region.
    void ClearBoundaries();
    // Adds copies of the other surface's regions.
    void CopyBoundaries(const FbxTrimNurbsSurface& source);
    void RebuildRegions();

    // Whether the outer boundary turns counter-clockwise and all boundaries are valid.
    bool IsValid(int region, bool mustClosed) const;
    bool IsValid(bool mustClosed) const;

    // The control points are those of the NURBS surface.
    int GetControlPointsCount() const override;
    FbxVector4* GetControlPoints(FbxStatus* status = nullptr) const override;
    FbxVector4 GetControlPointAt(int index) const override;
    void SetControlPointAt(const FbxVector4& point, const FbxVector4& normal, int index,
                           bool reuse = false) override;
    void SetControlPointAt(const FbxVector4& point, int index) override;

    // Neither the surface nor the boundaries, but the table: a cloned scene connects them afterwards.
    FbxObject& Copy(const FbxObject& other) override;
    EType GetAttributeType() const override { return eTrimNurbsSurface; }

private:
    bool mFlipNormals = false;
    // For each region the position of its last boundary among all boundaries.
    FbxArray<int> mRegions;
    bool mNewRegion = true;
};

}  // namespace fbxsdk
