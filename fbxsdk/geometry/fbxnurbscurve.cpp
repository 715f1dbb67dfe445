/*
 * Sizes a curve's points and knots, answers questions about the knots and turns the curve into
 * points or a line. The knot count is worked out at each call from the point count, the order and
 * the form, so the order has to be set before the points are sized. Tessellation walks the knot
 * spans; for each parameter the evaluator finds the span, computes degree + 1 basis values and
 * sums that many control points, wrapping indices past the last one. A negative fourth component
 * marks a point without a value, and tessellation drops it.
 */
#include "fbxsdk/geometry/fbxnurbscurve.h"

#include <algorithm>
#include <vector>

#include "fbxsdk/geometry/fbxline.h"
#include "fbxsdk/geometry/fbxnurbssurface.h"

namespace fbxsdk {

FbxKnotForm FbxNurbsCurve::GetKnotForm() const {
    if (mForm == ePeriodic) return FbxKnotForm::ePeriodic;
    return mForm == eClosed ? FbxKnotForm::eClosed : FbxKnotForm::eOpen;
}

void FbxNurbsCurve::InitControlPoints(int count, EType form) {
    FbxGeometry::InitControlPoints(count);
    mForm = form;
    mKnots.Create();
}

double* FbxNurbsCurve::GetKnotVector() const {
    return mKnots.Get(GetControlPointsCount(), mOrder, GetKnotForm());
}

int FbxNurbsCurve::GetKnotCount() const {
    return FbxKnotVector::Narrow(FbxKnotVector::Count(GetControlPointsCount(), mOrder, GetKnotForm()));
}

int FbxNurbsCurve::GetSpanCount() const {
    const int points = GetControlPointsCount();
    return points == 0 ? -1 : FbxKnotVector::Narrow(FbxKnotVector::SpanCount(points, mOrder, GetKnotForm()));
}

// ---- Queries

namespace {

bool AreEqual(const double* begin, const double* end) {
    // Looks for the first neighbours that differ, by exact comparison without a tolerance; a range
    // of one knot counts as equal.
    return std::adjacent_find(begin, end, std::not_equal_to<>()) == end;
}

}  // namespace

bool FbxNurbsCurve::IsRational() const {
    return FbxHasWeights(*this);
}

bool FbxNurbsCurve::FullMultiplicity() const {
    const double* knots = GetKnotVector();
    const int count = GetKnotCount();
    // An order beyond the knot count would make both ranges below run outside the vector. With
    // order 4, the knots 0 0 0 0 1 2 2 2 2 pass.
    if (!knots || mOrder < 1 || mOrder > count) return false;
    return AreEqual(knots, knots + mOrder) && AreEqual(knots + count - mOrder, knots + count);
}

bool FbxNurbsCurve::IsBezier() const {
    const double* knots = GetKnotVector();
    const int count = GetKnotCount();
    const int degree = mOrder - 1;
    // Testing the degree first also keeps the remainder from dividing by zero. A cubic with 11
    // knots has 9 inner ones, three groups of 3: 0, 000, 111, 222, 2 is accepted.
    if (!knots || degree < 1 || (count - 2) % degree != 0) return false;
    // The first and the last knot stand alone; between them each value comes as often as the degree says.
    for (int i = 1; i < count - 1; i += degree) {
        if (!AreEqual(knots + i, knots + i + degree)) return false;
    }
    return true;
}

// ---- Points on the curve

int FbxNurbsCurveEvaluator::FindSpan(int n, int p, double u, const double* t) const {
    // Spans are half open, so the end of the curve lies in none of them and the search below
    // couldn't match it. Stepping back over knots equal to u reaches the last span with a width:
    // for 0 0 0 0 1 1 1 1, n = 3, p = 3 and u = 1 the result is 3.
    if (t[n + 1] == u) {
        int last = n;
        while (last > p && t[last] == u)
            --last;
        return last;
    }
    int low = p;
    int high = n + 1;
    int mid = (low + high) / 2;
    // The second condition ends the search when no span matches: with rising knots, a u before the
    // range ends in span p and one behind it in span n.
    while (!(t[mid] <= u && u < t[mid + 1]) && high - low > 1) {
        (t[mid] > u ? high : low) = mid;
        mid = (low + high) / 2;
    }
    return mid;
}

void FbxNurbsCurveEvaluator::GetBasisFunction(int n, int form, int p, int span, double u, const double* t,
                                              double* basis) const {
    std::vector<double> left(std::size_t(p) + 1);
    std::vector<double> right(std::size_t(p) + 1);
    basis[0] = 1.0;
    // Raises the degree by one each round and overwrites the values in place; `saved` carries the
    // share that belongs to the next entry. With p = 1, knots 0 0 1 1, span 1 and u = 0.25,
    // left[1] is 0.25 and right[1] is 0.75, which gives the basis 0.75 and 0.25.
    for (int j = 1; j <= p; ++j) {
        left[j] = u - t[span + 1 - j];
        right[j] = t[span + j] - u;
        double saved = 0.0;
        for (int r = 0; r < j; ++r) {
            const double width = right[r + 1] + left[j - r];
            // Repeated knots can make the width zero; such a term counts as zero instead of
            // dividing by it.
            const double part = width == 0.0 ? 0.0 : basis[r] / width;
            basis[r] = saved + right[r + 1] * part;
            saved = part * left[j - r];
        }
        basis[j] = saved;
    }
    // Where the knots end in the curve's last point, the span is empty.
    if (form != FbxNurbsCurve::ePeriodic && span == n && t[n + 1] == u) basis[p] = 1.0;
}

void FbxNurbsCurveEvaluator::EvaluateCurvePoint(int n, int count, int form, int p, double u, const double* t,
                                                const FbxVector4* controlPoints, FbxVector4& point) const {
    // Set before the early return, so that the caller finds the mark for failure in the result.
    point = FbxVector4(0, 0, 0, -1);
    if (p < 0 || count < 1) return;
    // FindSpan takes the index of the last point, while `n` here is a number of points, hence the
    // - 1.
    const int span = FindSpan(n - 1, p, u, t);
    std::vector<double> basis(std::size_t(p) + 1);
    GetBasisFunction(n, form, p, span, u, t, basis.data());
    FbxVector4 sum(0, 0, 0, 0);
    for (int k = 0; k <= p; ++k) {
        int i = span - p + k;
        // Indices from `count` on stand for points used again. In a periodic cubic with 5 points,
        // n is 8 and index 7 means point 2; a closed curve comes back to point 0, and an open one
        // stays at its last point.
        if (i >= count)
            i = form == FbxNurbsCurve::ePeriodic ? i % count : form == FbxNurbsCurve::eClosed ? 0 : count - 1;
        sum += controlPoints[i] * basis[k];
    }
    // The stored x, y and z already contain the weight, so the plain sum is divided by the summed
    // weight once. A sum of zero can't be divided and gets the mark -1.
    const double weight = sum[3];
    point = weight != 0.0 ? sum / weight : FbxVector4(sum[0], sum[1], sum[2], -1);
}

int FbxNurbsCurve::TessellateCurve(FbxArray<FbxVector4>& points, int step) const {
    const double* knots = GetKnotVector();
    const int count = GetControlPointsCount();
    if (!knots || mOrder < 2 || mOrder > count) return 0;
    const int degree = mOrder - 1;
    const FbxKnotForm knotForm = GetKnotForm();
    // Goes through the knot form, so that a form outside the enumeration is treated as open here
    // just as it is when the knots are counted.
    const int form = knotForm == FbxKnotForm::ePeriodic ? ePeriodic
                     : knotForm == FbxKnotForm::eClosed ? eClosed
                                                        : eOpen;
    // The curve runs from knots[degree] to knots[used]. Periodic curves use their first `degree`
    // points a second time and closed ones their first point, which adds as many spans.
    const int used = count + (form == ePeriodic ? degree : form == eClosed ? 1 : 0);
    const FbxNurbsCurveEvaluator evaluator;
    int appended = 0;
    const auto append = [&](double u) {
        FbxVector4 point;
        evaluator.EvaluateCurvePoint(used, count, form, degree, u, knots, GetControlPoints(), point);
        // Written as a negation so that a weight that is no number is dropped as well.
        if (!(point[3] >= 0.0)) return;
        points.Add(point);
        ++appended;
    };
    // Empty spans are skipped, otherwise a repeated knot would give the same point several times.
    // Each other span starts at its knot and leaves out its end, which the next one supplies: one
    // span with a step of 5 gives 5 points, and the end added after the loop makes 6. A step below
    // 1 leaves only that end.
    for (int i = degree; i < used; ++i) {
        const double width = knots[i + 1] - knots[i];
        for (int q = 0; q < step && width > 0.0; ++q)
            append(knots[i] + width * q / step);
    }
    append(knots[used]);
    return appended;
}

FbxLine* FbxNurbsCurve::TessellateCurve(int step) const {
    FbxArray<FbxVector4> points;
    // The array starts empty, so the returned number is also its size and the copy below fits the
    // line exactly.
    const int count = TessellateCurve(points, step);
    if (count == 0) return nullptr;
    FbxLine* line = FbxLine::Create(GetFbxManager(), GetName());
    line->InitControlPoints(count);
    std::copy(points.begin(), points.end(), line->GetControlPoints());
    line->SetIndexArraySize(count);
    for (int i = 0; i < count; ++i) {
        line->SetPointIndexAt(i, i);
    }
    line->AddEndPoint(count - 1);
    return line;
}

// ---- The object

void FbxNurbsCurve::Reset() {
    mRational = true;
    mKnots.Reset();
    mForm = eOpen;
    mOrder = -1;
    mDimension = 3;
}

void FbxNurbsCurve::Construct(const FbxObject* from) {
    FbxGeometry::Construct(from);
    Reset();
}

void FbxNurbsCurve::Destruct(bool recursive) {
    // The curve's own state goes before the base's, the reverse of Construct.
    Reset();
    FbxGeometry::Destruct(recursive);
}

FbxObject& FbxNurbsCurve::Copy(const FbxObject& other) {
    if (!Copyable(other)) return *this;
    const auto& source = static_cast<const FbxNurbsCurve&>(other);
    mRational = true;
    mKnots = source.mKnots;
    mForm = source.mForm;
    mOrder = source.mOrder;
    mDimension = source.mDimension;
    return FbxGeometry::Copy(other);
}

}  // namespace fbxsdk
