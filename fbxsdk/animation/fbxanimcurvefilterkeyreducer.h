// Replaces the keys of a range by as few cubic keys as reproduce it within a precision, which holds at the
// replaced keys, and in the middle between keys that are far apart. Of two keys at one time no more than one
// stays. Rotations that are interpolated by quaternions keep theirs. What comes behind the last key starts
// level; FbxAnimCurve::KeySetRightDerivative lets it go on.
#pragma once

#include "fbxsdk/animation/fbxanimcurvefilter.h"

namespace fbxsdk {

class FbxAnimCurveFilterKeyReducer : public FbxAnimCurveFilter {
public:
    const char* GetName() const override { return "Bezier Fit/Key Reducer"; }
    using FbxAnimCurveFilter::Apply;
    bool Apply(FbxAnimCurve** curves, int count, FbxStatus* status = nullptr) override;
    bool Apply(FbxAnimCurve& curve, FbxStatus* status = nullptr) override;
    void Reset() override;

    double GetPrecision() const { return mPrecision; }
    void SetPrecision(double precision) { mPrecision = precision; }
    // Give reduced curves the same key times.
    bool GetKeySync() const { return mKeySync; }
    void SetKeySync(bool sync) { mKeySync = sync; }

private:
    bool KeyReducer(FbxAnimCurve& source, FbxAnimCurve& target, FbxTime start, FbxTime stop);
    bool Subdivise(FbxAnimCurve& source, FbxAnimCurve& target, int first, int last);
    // The largest squared error of the source's keys, and the key that has it.
    double FindMaxError(FbxAnimCurve& source, FbxAnimCurve& target, int first, int last, int& index);
    // The key to keep where the target strays in the middle between two neighbouring keys of the source that
    // are more than twice the shortest time apart; `first` where it doesn't.
    int FindStray(FbxAnimCurve& source, FbxAnimCurve& target, int first, int last, FbxTime shortest);

    double mPrecision = 1.0;
    bool mKeySync = false;
};

}  // namespace fbxsdk
