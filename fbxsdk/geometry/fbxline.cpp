/*
 * Keeps polylines as a list of indices into the control points, plus a list of the positions in it
 * where a polyline ends. With indices 0 1 2 3 4 and ends 2 and 4 the lines are 0-1-2 and 3-4.
 * Adding or setting an index tests it against the present control points, so the points have to be
 * there first. Both ways hand a requested end to AddEndPoint, which keeps the ends in order.
 */
#include "fbxsdk/geometry/fbxline.h"

#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

namespace fbxsdk {

void FbxLine::ConstructProperties(bool forceSet) {
    FbxGeometry::ConstructProperties(forceSet);
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&FbxLine::Renderable>, "Renderable", &FbxBoolDT, false}};
    FbxDeclareProperties(*this, forceSet, kRows);
}

void FbxLine::Construct(const FbxObject* from) {
    FbxGeometry::Construct(from);
    Reset();
}

void FbxLine::Destruct(bool recursive) {
    // Goes before the base class's Destruct, since it still uses the control points and layers
    // held there.
    Reset();
    FbxGeometry::Destruct(recursive);
}

void FbxLine::Reset() {
    mControlPoints.Clear();
    mPointIndices.Clear();
    mEndPoints.Clear();
    ClearLayers();
}

bool FbxLine::SetPointIndexAt(int pointIndex, int position, bool asEndPoint) {
    if (position < 0 || position >= mPointIndices.GetCount() || !IsPoint(pointIndex)) return false;
    mPointIndices[position] = pointIndex;
    return !asEndPoint || AddEndPoint(position);
}

int FbxLine::GetPointIndexAt(int position) const {
    return position >= 0 && position < mPointIndices.GetCount() ? mPointIndices[position] : -1;
}

bool FbxLine::AddPointIndex(int pointIndex, bool asEndPoint) {
    if (!IsPoint(pointIndex)) return false;
    // The end is marked by this position in the index list, not by the control point's number.
    const int position = mPointIndices.Add(pointIndex);
    return !asEndPoint || AddEndPoint(position);
}

bool FbxLine::AddEndPoint(int position) {
    if (position < 0 || position >= mPointIndices.GetCount()) return false;
    // As the ends rise, comparing with the last one is enough: after 2 and 4, position 3 or 4 is
    // refused and 5 accepted.
    if (mEndPoints.GetCount() > 0 && mEndPoints.GetLast() >= position) return false;
    mEndPoints.Add(position);
    return true;
}

int FbxLine::GetEndPointAt(int index) const {
    return index >= 0 && index < mEndPoints.GetCount() ? mEndPoints[index] : -1;
}

FbxObject& FbxLine::Copy(const FbxObject& other) {
    if (!Copyable(other)) return *this;
    const auto& source = static_cast<const FbxLine&>(other);
    FbxGeometry::Copy(other);
    mPointIndices = source.mPointIndices;
    mEndPoints = source.mEndPoints;
    return *this;
}

}  // namespace fbxsdk
