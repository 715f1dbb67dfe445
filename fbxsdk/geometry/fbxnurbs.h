// The older form of a NURBS surface, which also has a multiplicity for every point of a row and of a column.
// One thread at a time.
#pragma once

#include "fbxsdk/geometry/fbxnurbsgrid.h"

namespace fbxsdk {

class FbxNurbs : public FbxNurbsGrid {
    FBX_OBJECT(FbxNurbs, FbxNurbsGrid);

public:
    using FbxNurbsGrid::InitControlPoints;
    void InitControlPoints(int uCount, EType uForm, int vCount, EType vForm) override;

    // One entry for each point of the direction, 1 at first; null before InitControlPoints.
    int* GetUMultiplicityVector() { return mU.mMultiplicity.data(); }
    int* GetVMultiplicityVector() { return mV.mMultiplicity.data(); }
    const int* GetUMultiplicityVector() const { return mU.mMultiplicity.data(); }
    const int* GetVMultiplicityVector() const { return mV.mMultiplicity.data(); }

    FbxObject& Copy(const FbxObject& other) override;
    FbxNodeAttribute::EType GetAttributeType() const override { return eNurbs; }
};

}  // namespace fbxsdk
