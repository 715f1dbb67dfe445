/*
 * Keeps one multiplicity entry per grid point in each direction, sized from the counts that the
 * base grid accepted, so a refused grid leaves both lists empty.
 */
#include "fbxsdk/geometry/fbxnurbs.h"

namespace fbxsdk {

void FbxNurbs::InitControlPoints(int uCount, EType uForm, int vCount, EType vForm) {
    FbxNurbsGrid::InitControlPoints(uCount, uForm, vCount, vForm);
    mU.mMultiplicity.assign(std::size_t(mU.mCount), 1);
    mV.mMultiplicity.assign(std::size_t(mV.mCount), 1);
}

FbxObject& FbxNurbs::Copy(const FbxObject& other) {
    if (!Copyable(other)) return *this;
    CopyGrid(static_cast<const FbxNurbs&>(other));
    return FbxNurbsGrid::Copy(other);
}

}  // namespace fbxsdk
