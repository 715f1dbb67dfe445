// A loop of planar NURBS curves that cuts a region out of a surface: its outer boundary, or a hole in it. The
// curves are source objects, in their order along the loop, and lie in the surface's parameter space. One
// thread at a time.
#pragma once

#include "fbxsdk/geometry/fbxgeometry.h"

namespace fbxsdk {

class FbxBoundary : public FbxGeometry {
    FBX_OBJECT(FbxBoundary, FbxGeometry);

public:
    static constexpr const char* sOuterFlag = "OuterBoundary";
    FbxPropertyT<bool> OuterBoundary;

    bool AddCurve(FbxNurbsCurve* curve);
    int GetCurveCount() const;
    FbxNurbsCurve* GetCurve(int index);
    const FbxNurbsCurve* GetCurve(int index) const;
    // Ends all curves.
    void ClearCurves();
    // Adds copies of the other boundary's curves.
    void CopyCurves(const FbxBoundary& source);
    void Reset();

    // By the control points of all curves.
    bool IsCounterClockwise() const;
    // Whether the curves are planar and make a loop; `mustClosed`: also that their ends meet.
    bool IsValid(bool mustClosed) const;
    // Whether the point lies within the polygon of the control points.
    bool IsPointInControlHull(const FbxVector4& point) const;
    // Whether two segments meet in the plane; parallel ones never do.
    bool LineSegmentIntersect(const FbxVector4& start1, const FbxVector4& end1, const FbxVector4& start2,
                              const FbxVector4& end2) const;
    // A point just inside the start of the loop; zero when the first or the last curve has fewer than two
    // points.
    FbxVector4 ComputePointInBoundary() const;

    // Ends this boundary's curves; CopyCurves brings the others.
    FbxObject& Copy(const FbxObject& other) override;
    EType GetAttributeType() const override { return eBoundary; }

protected:
    void ConstructProperties(bool forceSet) override;
};

}  // namespace fbxsdk
