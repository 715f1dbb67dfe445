/*
 * Holds the grid that NURBS surfaces share and keeps the point counts, forms and knots of both
 * directions in step. Sizing the grid sets the counts from which the knots are later worked out,
 * so the orders come first. Swapping the directions exchanges their whole state and then reorders
 * the points to match.
 */
#include "fbxsdk/geometry/fbxnurbsgrid.h"

#include <utility>

namespace fbxsdk {

// Maps the form by name, since surfaces and curves number theirs differently; any other value
// counts as open.
FbxKnotForm FbxNurbsGrid::Direction::GetKnotForm() const {
    if (mForm == ePeriodic) return FbxKnotForm::ePeriodic;
    return mForm == eClosed ? FbxKnotForm::eClosed : FbxKnotForm::eOpen;
}

int FbxNurbsGrid::Direction::GetKnotCount() const {
    return FbxKnotVector::Narrow(FbxKnotVector::Count(mCount, mOrder, GetKnotForm()));
}

void FbxNurbsGrid::SetOrder(unsigned u, unsigned v) {
    mU.mOrder = u;
    mV.mOrder = v;
}

void FbxNurbsGrid::SetStep(int u, int v) {
    mU.mStep = u;
    mV.mStep = v;
}

void FbxNurbsGrid::InitControlPoints(int uCount, EType uForm, int vCount, EType vForm) {
    const bool fits = InitGridPoints(uCount, vCount);
    // If the points can't be laid out, both counts become zero together, while the forms are still
    // taken over.
    mU.mCount = fits ? uCount : 0;
    mV.mCount = fits ? vCount : 0;
    mU.mForm = uForm;
    mV.mForm = vForm;
    mU.mKnots.Create();
    mV.mKnots.Create();
}

int FbxNurbsGrid::GetSpanCount(const Direction& direction) const {
    if (GetControlPointsCount() == 0) return -1;
    return FbxKnotVector::Narrow(
        FbxKnotVector::SpanCount(direction.mCount, direction.mOrder, direction.GetKnotForm()));
}

void FbxNurbsGrid::SwapUV() {
    // Read before the swap, because the points below still lie in the old layout. The product is
    // taken in 64 bits so that it can't overflow.
    const int u = mU.mCount;
    const int v = mV.mCount;
    std::swap(mU, mV);
    // A caller can have given the object other points than the grid's.
    if (GetControlPointsCount() != std::int64_t(u) * v) return;
    // The copy is needed since writing in place would overwrite points not yet moved. With u = 3
    // and v = 2, points 0 1 2 3 4 5 become 0 3 1 4 2 5.
    const FbxArray<FbxVector4> former = mControlPoints;
    for (int row = 0; row < v; ++row) {
        for (int column = 0; column < u; ++column) {
            mControlPoints[column * v + row] = former[row * u + column];
        }
    }
}

void FbxNurbsGrid::Reset() {
    mU = Direction();
    mV = Direction();
    mSurfaceMode = sDefaultSurfaceMode;
    mApplyFlipUV = false;
    mApplyFlipLinks = false;
}

void FbxNurbsGrid::Construct(const FbxObject* from) {
    FbxGeometry::Construct(from);
    // Reset is virtual, so a derived surface that overrides it has its own fields reset by this
    // call too.
    Reset();
}

void FbxNurbsGrid::Destruct(bool recursive) {
    Reset();
    FbxGeometry::Destruct(recursive);
}

void FbxNurbsGrid::CopyGrid(const FbxNurbsGrid& source) {
    mU = source.mU;
    mV = source.mV;
    mSurfaceMode = source.mSurfaceMode;
    mApplyFlipUV = source.mApplyFlipUV;
    mApplyFlipLinks = source.mApplyFlipLinks;
}

}  // namespace fbxsdk
