// A patch: a grid of control points, U varying fastest, with a kind of curve for each direction. One thread
// at a time.
#pragma once

#include "fbxsdk/geometry/fbxgeometry.h"

namespace fbxsdk {

class FbxPatch : public FbxGeometry {
    FBX_OBJECT(FbxPatch, FbxGeometry);

public:
    enum EType : int { eBezier = 0, eBezierQuadric = 1, eCardinal = 2, eBSpline = 3, eLinear = 4 };

    using FbxGeometry::InitControlPoints;
    // A count below 1, or more points than 32 bits can number, gives no grid.
    void InitControlPoints(int uCount, EType uType, int vCount, EType vType);
    int GetUCount() const { return mU.mCount; }
    int GetVCount() const { return mV.mCount; }
    EType GetUType() const { return mU.mType; }
    EType GetVType() const { return mV.mType; }

    void SetStep(int u, int v);
    int GetUStep() const { return mU.mStep; }
    int GetVStep() const { return mV.mStep; }
    void SetClosed(bool u, bool v);
    bool GetUClosed() const { return mU.mIsClosed; }
    bool GetVClosed() const { return mV.mIsClosed; }
    void SetUCapped(bool bottom, bool top);
    bool GetUCappedBottom() const { return mU.mCappedBottom; }
    bool GetUCappedTop() const { return mU.mCappedTop; }
    void SetVCapped(bool bottom, bool top);
    bool GetVCappedBottom() const { return mV.mCappedBottom; }
    bool GetVCappedTop() const { return mV.mCappedTop; }
    void SetSurfaceMode(ESurfaceMode mode) { mSurfaceMode = mode; }
    ESurfaceMode GetSurfaceMode() const { return mSurfaceMode; }

    // Everything as after construction, but for the control points.
    void Reset();

    FbxObject& Copy(const FbxObject& other) override;
    bool ContentWriteTo(FbxStream& stream) const override;
    bool ContentReadFrom(FbxStream& stream) override;
    FbxNodeAttribute::EType GetAttributeType() const override { return ePatch; }

protected:
    void Construct(const FbxObject* from) override;
    void Destruct(bool recursive) override;

private:
    struct Direction {
        EType mType = eLinear;
        int mCount = 0;
        int mStep = 0;
        bool mIsClosed = false;
        bool mCappedBottom = false;
        bool mCappedTop = false;
    };

    // Calls visit(value) for the values of the stream form, in its order, until it answers false.
    template <class Patch, class Visit>
    static bool VisitContent(Patch& patch, Visit visit);

    Direction mU;
    Direction mV;
    ESurfaceMode mSurfaceMode = sDefaultSurfaceMode;
};

}  // namespace fbxsdk
