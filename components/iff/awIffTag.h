// Four characters that say what a chunk or a group is.
#pragma once

#include <cstdint>

#include "components/iff/flChunk.h"

namespace fbxsdk {

// Tags whose text is their name.
// clang-format off
#define AW_IFF_TAGS(X)                                                                                     \
    X(FORM) X(LIST) X(PROP) X(FOR4) X(FOR8) X(CAT4) X(CAT8) X(LIS4) X(LIS8) X(PRO4) X(PRO8) X(PATH)        \
    X(INCL) X(GEND) X(EOVC) X(AIFF) X(AIFC) X(AUTH) X(NAME) X(ANNO) X(COMM) X(SSND) X(COMT) X(DATE)        \
    X(BODY) X(FVER) X(FILE) X(DATA) X(MANY) X(USER) X(WDGT) X(CIMG) X(TBHD) X(FLDS) X(CMAP) X(RAYT)        \
    X(TBMP) X(RGBA) X(ZBUF) X(ABUF) X(ICON) X(RGB2) X(FONT) X(FHDR) X(FCHR) X(MDLF) X(MHDR) X(SGRP)        \
    X(PGSH) X(SHEL) X(SHDR) X(VRTX) X(EDGE) X(POLY) X(CURV) X(SURF) X(TBUF) X(RPBM) X(GPBM) X(BPBM)        \
    X(APBM) X(HTXT) X(PATN) X(PBGD) X(PAGE) X(PDEF) X(SHOW) X(STYL) X(FTXT) X(RECT) X(CIRC) X(CARC)        \
    X(RCRV) X(SIMG) X(LINK) X(ASDG) X(PROJ) X(GUIO) X(MRPH) X(PREV) X(OUTP) X(COLR) X(GRUP) X(FRAM)        \
    X(SHAP)
// clang-format on

class awIffTag {
public:
    constexpr awIffTag() = default;
    constexpr explicit awIffTag(std::uint32_t value) : mValue(value) {}
    constexpr awIffTag(unsigned char first, unsigned char second, unsigned char third, unsigned char fourth)
        : mValue(std::uint32_t{first} << 24 | second << 16 | third << 8 | fourth) {}
    // The first four characters; a shorter text is filled up with zeros.
    constexpr explicit awIffTag(const char* text) {
        for (int shift = 24; shift >= 0; shift -= 8) {
            mValue |= std::uint32_t{static_cast<unsigned char>(*text)} << shift;
            if (*text) ++text;
        }
    }

    // The first character is the highest byte.
    constexpr std::uint32_t value() const { return mValue; }
    constexpr void setValue(std::uint32_t value) { mValue = value; }
    // The value as it lies in memory.
    const char* valueTchar() const { return reinterpret_cast<const char*>(&mValue); }
    std::uint32_t swapBytes() { return mValue = __builtin_bswap32(mValue); }
    constexpr bool operator==(const awIffTag&) const = default;

#define X(name) static const awIffTag k##name;
    AW_IFF_TAGS(X)
#undef X
    static const awIffTag kCAT, kCPRT, kGMSK, kFORx, kCATx, kLISx, kPROx, kZERO;

private:
    std::uint32_t mValue = 0;
};

#define X(name) inline constexpr awIffTag awIffTag::k##name{#name};
AW_IFF_TAGS(X)
#undef X
#undef AW_IFF_TAGS
inline constexpr awIffTag awIffTag::kCAT{"CAT "};
inline constexpr awIffTag awIffTag::kCPRT{"(c) "};
// The mask of the first three characters, and groups of any alignment under it.
inline constexpr awIffTag awIffTag::kGMSK{0xFFFFFF00u};
inline constexpr awIffTag awIffTag::kFORx{"FOR"};
inline constexpr awIffTag awIffTag::kCATx{"CAT"};
inline constexpr awIffTag awIffTag::kLISx{"LIS"};
inline constexpr awIffTag awIffTag::kPROx{"PRO"};
inline constexpr awIffTag awIffTag::kZERO{0u};

}  // namespace fbxsdk
