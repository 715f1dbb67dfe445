// An IEEE half-precision number in a 16-bit word. A plain value.
#pragma once

#include <cstdint>

namespace fbxsdk {

class FbxHalfFloat {
public:
    constexpr FbxHalfFloat() = default;
    // Rounds toward zero; what is too large becomes infinite.
    FbxHalfFloat(float value) : mWord(FtoHF(&value)) {}

    float value() const { return HFtoF(mWord); }
    std::uint16_t internal_value() const { return mWord; }

    bool operator==(const FbxHalfFloat& other) const { return mWord == other.mWord; }
    bool operator!=(const FbxHalfFloat& other) const { return mWord != other.mWord; }

    static std::uint16_t FtoHF(const float* value);
    static float HFtoF(std::uint16_t word);

private:
    std::uint16_t mWord = 0;
};

}  // namespace fbxsdk
