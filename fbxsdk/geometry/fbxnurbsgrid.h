// What both classes of NURBS surfaces have in common: a grid of control points, U varying fastest, with an
// order, a form, a number of points, a step and a knot vector for each direction. The weight is the fourth
// component of a point, whose x, y and z are stored multiplied by it. The surface owns all of it. One thread
// at a time.
#pragma once

#include "fbxsdk/geometry/fbxgeometry.h"
#include "fbxsdk/geometry/fbxknotvector.h"

namespace fbxsdk {

class FbxNurbsGrid : public FbxGeometry {
public:
    // Curves number their forms the other way round.
    enum EType : int { ePeriodic = 0, eClosed = 1, eOpen = 2 };

    // Set the order before the grid is sized. The order is the degree plus one.
    void SetOrder(unsigned u, unsigned v);
    unsigned GetUOrder() const { return mU.mOrder; }
    unsigned GetVOrder() const { return mV.mOrder; }

    using FbxGeometry::InitControlPoints;
    // Zero points and zero knots. A count below 1, or more points than 32 bits can number, gives no grid.
    virtual void InitControlPoints(int uCount, EType uForm, int vCount, EType vForm);
    int GetUCount() const { return mU.mCount; }
    int GetVCount() const { return mV.mCount; }
    EType GetUType() const { return mU.mForm; }
    EType GetVType() const { return mV.mForm; }

    int GetUKnotCount() const { return mU.GetKnotCount(); }
    int GetVKnotCount() const { return mV.GetKnotCount(); }
    // As many knots as the count says; null before InitControlPoints and for an order above 1,024.
    double* GetUKnotVector() const { return mU.GetKnots(); }
    double* GetVKnotVector() const { return mV.GetKnots(); }
    // -1 without control points.
    int GetUSpanCount() const { return GetSpanCount(mU); }
    int GetVSpanCount() const { return GetSpanCount(mV); }

    // How finely the surface is shown.
    void SetStep(int u, int v);
    int GetUStep() const { return mU.mStep; }
    int GetVStep() const { return mV.mStep; }
    void SetSurfaceMode(ESurfaceMode mode) { mSurfaceMode = mode; }
    ESurfaceMode GetSurfaceMode() const { return mSurfaceMode; }

    // What writers do to the copy that they write: exchange U and V, and give the skin's clusters the indices
    // that belong to it.
    void SetApplyFlipUV(bool flip) { mApplyFlipUV = flip; }
    bool GetApplyFlipUV() const { return mApplyFlipUV; }
    void SetApplyFlipLinks(bool flip) { mApplyFlipLinks = flip; }
    bool GetApplyFlipLinks() const { return mApplyFlipLinks; }

    // Exchanges the two directions and puts the points into their new order.
    void SwapUV();

    // Everything as after construction, but for the control points.
    virtual void Reset();

protected:
    FbxNurbsGrid(FbxManager& manager, const char* name) : FbxGeometry(manager, name) {}

    void Construct(const FbxObject* from) override;
    void Destruct(bool recursive) override;
    // All but the points, layers and deformers.
    void CopyGrid(const FbxNurbsGrid& source);

    struct Direction {
        unsigned mOrder = 0;
        int mCount = 0;
        int mStep = 0;
        EType mForm = eOpen;
        FbxKnotVector mKnots;
        FbxHeapVector<int> mMultiplicity;  // kept by FbxNurbs only

        FbxKnotForm GetKnotForm() const;
        int GetKnotCount() const;
        double* GetKnots() const { return mKnots.Get(mCount, mOrder, GetKnotForm()); }
    };
    Direction mU;
    Direction mV;

private:
    int GetSpanCount(const Direction& direction) const;

    ESurfaceMode mSurfaceMode = sDefaultSurfaceMode;
    bool mApplyFlipUV = false;
    bool mApplyFlipLinks = false;
};

}  // namespace fbxsdk
