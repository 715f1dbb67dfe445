// A NURBS curve: a row of control points with an order, a form and knots, in space or in the parameter space
// of a surface. The weight is the fourth component of a point, whose x, y and z are stored multiplied by
// it. The curve owns its knots. One thread at a time.
#pragma once

#include "fbxsdk/geometry/fbxgeometry.h"
#include "fbxsdk/geometry/fbxknotvector.h"

namespace fbxsdk {

class FbxNurbsCurve : public FbxGeometry {
    FBX_OBJECT(FbxNurbsCurve, FbxGeometry);

public:
    // Surfaces number their forms the other way round. Any other value counts as open.
    enum EType : int { eOpen = 0, eClosed = 1, ePeriodic = 2 };

    // The degree plus one; -1 until it is set, which comes before the points.
    void SetOrder(int order) { mOrder = order; }
    int GetOrder() const { return mOrder; }
    // 2: in a surface's parameter space, with x and y only; 3: in space.
    void SetDimension(int dimension) { mDimension = dimension; }
    int GetDimension() const { return mDimension; }
    // What a file said; IsRational looks at the weights.
    void SetRational(bool rational) { mRational = rational; }

    using FbxGeometry::InitControlPoints;
    // Zero points and zero knots.
    void InitControlPoints(int count, EType form);
    EType GetType() const { return mForm; }
    // As many knots as the count says; null before InitControlPoints and for an order above 1,024.
    double* GetKnotVector() const;
    int GetKnotCount() const;
    // -1 without control points.
    int GetSpanCount() const;

    // Whether some weight isn't 1.
    bool IsRational() const;
    // Whether the curve touches its first and its last point.
    bool FullMultiplicity() const;
    // Whether the knots are those of Bezier curves, one after the other.
    bool IsBezier() const;

    // Appends the points at each knot between the curve's ends and at `step` - 1 places up to the next one;
    // their number.
    int TessellateCurve(FbxArray<FbxVector4>& points, int step) const;
    // A new line through these points, which belongs to nothing; null without points.
    FbxLine* TessellateCurve(int step) const;

    // Everything as after construction, but for the control points.
    void Reset();

    FbxObject& Copy(const FbxObject& other) override;
    FbxNodeAttribute::EType GetAttributeType() const override { return eNurbsCurve; }

protected:
    void Construct(const FbxObject* from) override;
    void Destruct(bool recursive) override;

private:
    FbxKnotForm GetKnotForm() const;

    bool mRational = true;
    FbxKnotVector mKnots;
    EType mForm = eOpen;
    int mOrder = -1;
    int mDimension = 3;
};

// Points of a curve. `n` is the number of points with those that a closed or periodic curve uses again, `p`
// the degree, `t` the knots: at least n + p + 1.
class FbxNurbsCurveEvaluator {
public:
    // The span of the knots that u lies in; at the end of the curve the last one that isn't empty. Here alone
    // `n` is the index of the last point.
    int FindSpan(int n, int p, double u, const double* t) const;
    // The p + 1 basis values that aren't zero there.
    void GetBasisFunction(int n, int form, int p, int span, double u, const double* t, double* basis) const;
    // The fourth component of a point that can't be evaluated is -1.
    void EvaluateCurvePoint(int n, int count, int form, int p, double u, const double* t,
                            const FbxVector4* controlPoints, FbxVector4& point) const;
};

}  // namespace fbxsdk
