// Textures stacked on each other: those that are connected to it, the first at the bottom, each with a blend
// mode and an alpha of its own. These follow the connections: a new input covers what lies below it, and the
// settings of one that is disconnected go. One thread at a time.
#pragma once

#include "fbxsdk/base/fbxarray.h"
#include "fbxsdk/shading/fbxtexture.h"

namespace fbxsdk {

class FbxLayeredTexture : public FbxTexture {
    FBX_OBJECT(FbxLayeredTexture, FbxTexture);

public:
    // The textures of a geometry's layers use the same numbers.
    enum EBlendMode : int {
        eTranslucent = 0,
        eAdditive = 1,
        eModulate = 2,
        eModulate2 = 3,
        eOver = 4,
        eNormal = 5,
        eDissolve = 6,
        eDarken = 7,
        eColorBurn = 8,
        eLinearBurn = 9,
        eDarkerColor = 10,
        eLighten = 11,
        eScreen = 12,
        eColorDodge = 13,
        eLinearDodge = 14,
        eLighterColor = 15,
        eSoftLight = 16,
        eHardLight = 17,
        eVividLight = 18,
        eLinearLight = 19,
        ePinLight = 20,
        eHardMix = 21,
        eDifference = 22,
        eExclusion = 23,
        eSubtract = 24,
        eDivide = 25,
        eHue = 26,
        eSaturation = 27,
        eColor = 28,
        eLuminosity = 29,
        eOverlay = 30,
        eBlendModeCount = 31
    };

    // False for an index without input, and for a negative mode or an alpha outside 0 to 1.
    bool SetTextureBlendMode(int index, EBlendMode mode);
    bool GetTextureBlendMode(int index, EBlendMode& mode) const;
    bool SetTextureAlpha(int index, double alpha);
    bool GetTextureAlpha(int index, double& alpha) const;
    // Drops the settings of an input; a bad index raises std::runtime_error.
    bool RemoveInputData(int index);
    // Starts anew with the settings of so many inputs, for whoever has them before the inputs are connected.
    void ResetInputData(int count);
    int GetInputDataCount() const { return mInputData.GetCount(); }

    // Equal textures with the very same inputs, blended alike. Their alphas take no part.
    bool operator==(const FbxLayeredTexture& other) const;
    bool operator!=(const FbxLayeredTexture& other) const { return !(*this == other); }

    // Copies the settings of the inputs, not their connections.
    FbxObject& Copy(const FbxObject& other) override;
    bool ConnectNotify(const FbxConnectEvent& event) override;

private:
    struct InputData {
        EBlendMode mBlendMode;
        double mAlpha;
    };

    bool HasInputData(int index) const { return index >= 0 && index < mInputData.GetCount(); }

    FbxArray<InputData> mInputData;
};

}  // namespace fbxsdk
