// A set of polylines: a list of control points, cut into lines by the positions at which a line ends. The end
// points rise strictly. A list that is cut short leaves the end points behind it as they are, so whoever
// reads them tests them. One thread at a time.
#pragma once

#include "fbxsdk/geometry/fbxgeometry.h"

namespace fbxsdk {

class FbxLine : public FbxGeometry {
    FBX_OBJECT(FbxLine, FbxGeometry);

public:
    FbxPropertyT<bool> Renderable;

    // Empties the line, points and layers included.
    void Reset();

    // New entries are control point 0; a negative count changes nothing.
    void SetIndexArraySize(int count) { mPointIndices.Resize(count); }
    int GetIndexArraySize() const { return mPointIndices.GetCount(); }
    // False for a position or a control point that isn't there, and when the line can't end here; then the
    // index is stored all the same.
    bool SetPointIndexAt(int pointIndex, int position, bool asEndPoint = false);
    // -1 for a bad position.
    int GetPointIndexAt(int position) const;
    bool AddPointIndex(int pointIndex, bool asEndPoint = false);

    // False unless the position lies in the list and behind the last end point.
    bool AddEndPoint(int position);
    // -1 for a bad index.
    int GetEndPointAt(int index) const;
    int GetEndPointCount() const { return mEndPoints.GetCount(); }

    FbxObject& Copy(const FbxObject& other) override;
    EType GetAttributeType() const override { return eLine; }

protected:
    void Construct(const FbxObject* from) override;
    void ConstructProperties(bool forceSet) override;
    void Destruct(bool recursive) override;

private:
    bool IsPoint(int index) const { return index >= 0 && index < GetControlPointsCount(); }

    FbxArray<int> mPointIndices;
    FbxArray<int> mEndPoints;
};

}  // namespace fbxsdk
