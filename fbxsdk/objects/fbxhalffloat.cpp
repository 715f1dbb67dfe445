/*
 * Converts between 32-bit and 16-bit floats by moving sign, exponent and mantissa bits, with
 * separate branches for infinities, NaNs, denormals and zeros.
 */
#include "fbxsdk/objects/fbxhalffloat.h"

#include <bit>

namespace fbxsdk {

std::uint16_t FbxHalfFloat::FtoHF(const float* value) {
    const std::uint32_t bits = std::bit_cast<std::uint32_t>(*value);
    const std::uint32_t sign = (bits >> 16) & 0x8000;
    const std::uint32_t exponent = (bits >> 23) & 0xFF;
    const std::uint32_t mantissa = bits & 0x7FFFFF;
    std::uint32_t magnitude = 0;
    if (exponent >= 0x8F) {  // 65536 and more
        const bool isNaN = exponent == 0xFF && mantissa != 0;
        magnitude = isNaN ? 0x7FFF : 0x7C00;
    } else if (exponent > 112) {
        // 112 is the difference of the biases, 127 - 15, and 13 that of the mantissa widths, 23 -
        // 10: 1.0 has exponent 127 and becomes 0x3C00.
        magnitude = ((exponent - 112) << 10) | (mantissa >> 13);
    } else if (exponent >= 103) {  // a denormal, in units of 2^-24
        // The implicit leading bit is made explicit: 2^-24 has exponent 103, and 0x800000 >> 23
        // gives 1. Smaller values end as a signed zero.
        magnitude = (mantissa | 0x800000) >> (126 - exponent);
    }
    return static_cast<std::uint16_t>(sign | magnitude);
}

float FbxHalfFloat::HFtoF(std::uint16_t word) {
    const std::uint32_t sign = std::uint32_t(word & 0x8000) << 16;
    const std::uint32_t exponent = (word >> 10) & 0x1F;
    const std::uint32_t mantissa = word & 0x3FF;
    if (exponent == 31) {
        return std::bit_cast<float>(sign | (mantissa != 0 ? 0x7FFFFFFFu : 0x7F800000u));
    }
    if (exponent == 0) {
        if (mantissa == 0) return std::bit_cast<float>(sign);
        // Exact, since a float holds these small values as normal numbers.
        const float units = static_cast<float>(mantissa) * 0x1p-24f;
        return sign != 0 ? -units : units;
    }
    return std::bit_cast<float>(sign | ((exponent + 112) << 23) | (mantissa << 13));
}

}  // namespace fbxsdk
