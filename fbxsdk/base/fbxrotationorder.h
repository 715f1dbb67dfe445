// A rotation order with the conversions between angle vectors and matrices under it.
#pragma once

#include "fbxsdk/base/fbxeuler.h"

namespace fbxsdk {

class FbxRotationOrder {
public:
    // Stores any value, the spheric order included.
    constexpr FbxRotationOrder(int order = FbxEuler::eEulerXYZ) : mOrder(order) {}

    // Stores 0 for anything but the six Euler orders.
    void SetOrder(int order) { mOrder = order >= 0 && order < FbxEuler::AxisTableSize ? order : 0; }
    int GetOrder() const { return mOrder; }

    // Writes the rotation of the angles. Given an identity the result is that rotation alone; what else the
    // matrix held is kept by XYZ and the spheric order and reset by the others.
    void V2M(FbxAMatrix& matrix, const FbxVector4& angles) const;
    // The angles of a matrix without scale.
    void M2V(FbxVector4& angles, const FbxAMatrix& matrix) const;
    // The triple of the same rotation nearest to the reference; true when it is the flipped one.
    bool V2VRef(FbxVector4& result, const FbxVector4& angles, const FbxVector4& reference) const;

private:
    int mOrder;
};

}  // namespace fbxsdk
