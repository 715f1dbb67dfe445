/*
 * Keeps the settings of a patch's two directions beside the control points that the base geometry
 * holds. Setters store what they get, while InitControlPoints and ContentReadFrom see to it that
 * the counts never ask for more points than there are. Writing and reading go through one visitor,
 * which fixes the order of the values for both.
 */
#include "fbxsdk/geometry/fbxpatch.h"

#include "fbxsdk/geometry/fbxcontentstream.h"

namespace fbxsdk {

void FbxPatch::InitControlPoints(int uCount, EType uType, int vCount, EType vType) {
    // When the grid can't be made, both counts become 0, so nobody walks points that don't exist;
    // the types are stored all the same.
    const bool fits = InitGridPoints(uCount, vCount);
    mU.mCount = fits ? uCount : 0;
    mV.mCount = fits ? vCount : 0;
    mU.mType = uType;
    mV.mType = vType;
}

void FbxPatch::SetStep(int u, int v) {
    mU.mStep = u;
    mV.mStep = v;
}

void FbxPatch::SetClosed(bool u, bool v) {
    mU.mIsClosed = u;
    mV.mIsClosed = v;
}

void FbxPatch::SetUCapped(bool bottom, bool top) {
    mU.mCappedBottom = bottom;
    mU.mCappedTop = top;
}

void FbxPatch::SetVCapped(bool bottom, bool top) {
    mV.mCappedBottom = bottom;
    mV.mCappedTop = top;
}

void FbxPatch::Reset() {
    mU = Direction();
    mV = Direction();
    mSurfaceMode = sDefaultSurfaceMode;
}

void FbxPatch::Construct(const FbxObject* from) {
    FbxGeometry::Construct(from);
    Reset();
}

void FbxPatch::Destruct(bool recursive) {
    Reset();
    FbxGeometry::Destruct(recursive);
}

FbxObject& FbxPatch::Copy(const FbxObject& other) {
    if (!Copyable(other)) return *this;
    const auto& source = static_cast<const FbxPatch&>(other);
    mU = source.mU;
    mV = source.mV;
    mSurfaceMode = source.mSurfaceMode;
    return FbxGeometry::Copy(other);
}

template <class Patch, class Visit>
bool FbxPatch::VisitContent(Patch& patch, Visit visit) {
    auto& u = patch.mU;
    auto& v = patch.mV;
    // This order is the stream format: a change makes streams written before unreadable. The first
    // visit that answers false ends the chain, so a failed read leaves the earlier values already
    // replaced.
    return visit(u.mType) && visit(v.mType) && visit(u.mCount) && visit(v.mCount) && visit(u.mStep) &&
           visit(v.mStep) && visit(u.mIsClosed) && visit(v.mIsClosed) && visit(u.mCappedBottom) &&
           visit(u.mCappedTop) && visit(v.mCappedBottom) && visit(v.mCappedTop) && visit(patch.mSurfaceMode);
}

bool FbxPatch::ContentWriteTo(FbxStream& stream) const {
    return VisitContent(*this, [&](auto value) { return FbxWriteContent(stream, value); }) &&
           FbxGeometry::ContentWriteTo(stream);
}

bool FbxPatch::ContentReadFrom(FbxStream& stream) {
    const bool isRead = VisitContent(*this, [&](auto& value) { return FbxReadContent(stream, value); }) &&
                        FbxGeometry::ContentReadFrom(stream);
    // Whoever walks the grid relies on its points.
    const bool isGrid =
        mU.mCount > 0 && mV.mCount > 0 && std::int64_t(mU.mCount) * mV.mCount <= GetControlPointsCount();
    // Also runs after a failed read. Counts of 4 and 5 need 20 points; with 16 both become 0,
    // while surplus points do no harm. The product is taken in 64 bits because 65536 times 65536
    // overflows an int.
    if (!isGrid) mU.mCount = mV.mCount = 0;
    return isRead;
}

}  // namespace fbxsdk
