// What lies between two axis systems and units: a turn by right angles, which may mirror, and a factor. It
// can be put in front of the transforms of a node's children, in the static pose and in every key, so that
// they stand where they would stand under a parent that holds it.
#pragma once

#include <optional>

#include "fbxsdk/base/fbxamatrix.h"
#include "fbxsdk/base/fbxlimits.h"
#include "fbxsdk/base/fwd.h"
#include "fbxsdk/objects/fbxproperty.h"

namespace fbxsdk {

class FbxFrameChange {
public:
    // Nothing unless the matrix is a turn by right angles, each entry within a millionth, and the factor is a
    // number that lengths can be multiplied by.
    static std::optional<FbxFrameChange> Create(const FbxAMatrix& turn, double factor);
    explicit FbxFrameChange(double factor) : mFactor(factor) {}

    // Never mirrored: where the change mirrors, the factor is negative.
    FbxAMatrix GetTurn() const;
    double GetFactor() const { return mFactor; }
    bool IsTurned() const;

    FbxDouble3 Apply(const FbxDouble3& vector) const;
    // Minimum and maximum move with their axis, with their switches, and change places where it turns round.
    FbxLimits Apply(const FbxLimits& limits) const;

    // False, with nothing changed, when a child can't take it: one whose pre-rotation counts for the limits
    // alone can't be turned, nor one with rotation keys in another order than XYZ that its limits don't
    // switch on; and no factor survives scaling layers on top of others, on any node that would get it.
    // `isHeld`: the parent, which is about to go, holds the change itself; children that leave out its
    // scaling never had the factor.
    bool ApplyToChildren(FbxNode& parent, bool isHeld = false) const;

private:
    FbxFrameChange() = default;
    bool SuitsRotation(FbxNode& node) const;
    void ApplyTo(FbxNode& node, double scalingFactor) const;
    void TurnRotation(FbxNode& node) const;
    void ApplyTo(FbxPropertyT<FbxDouble3>& property) const;
    // For one whose curves drive nothing else.
    void ApplyTo(FbxAnimCurveNode& curveNode) const;

    // Each axis of the result is the one with this number, times the sign.
    int mSource[3] = {0, 1, 2};
    double mSign[3] = {1.0, 1.0, 1.0};
    double mFactor = 1.0;
};

}  // namespace fbxsdk
