#include "fbxsdk/fileio/container/fbxiohole.h"

#include <algorithm>

#include "fbxsdk/fileio/container/fbxiosections.h"

namespace fbxsdk {

namespace {

// Sectors aren't smaller, and a true null record seldom stands in so many zeros.
constexpr std::size_t kSmallestHole = 512;
// A block's end that is all zeros may be padding up to this size.
constexpr std::size_t kLongestPadding = 4096;
constexpr std::size_t kLongestFooter = 256;

// Where the zeros around this place end; 0 when they are too few.
std::size_t FindHoleEnd(std::string_view file, std::size_t place) {
    const std::size_t end = std::min(file.find_first_not_of('\0', place), file.size());
    const std::size_t before = std::min(place, kSmallestHole);
    const std::string_view front = file.substr(place - before, before);
    const std::size_t start = place - before + (front.find_last_not_of('\0') + 1);
    return end - start >= kSmallestHole ? end : 0;
}

}  // namespace

bool IsInHole(std::string_view file, std::uint64_t place) {
    return FindHoleEnd(file, place) != 0;
}

bool IsBlockCut(std::string_view file, std::uint64_t nullRecord, std::uint64_t blockEnd) {
    const std::size_t holeEnd = FindHoleEnd(file, nullRecord);
    if (holeEnd == file.size()) return blockEnd - nullRecord >= kLongestPadding;
    return holeEnd != 0 && holeEnd < blockEnd;
}

bool IsSectionCut(std::string_view file, std::uint64_t nullRecord) {
    const std::size_t holeEnd = FindHoleEnd(file, nullRecord);
    if (holeEnd == 0) return false;
    const std::string_view marker(reinterpret_cast<const char*>(kFooterMarker.data()), kFooterMarker.size());
    const std::size_t footerEnd = file.find(marker, holeEnd);
    return footerEnd != std::string_view::npos && footerEnd - holeEnd > kLongestFooter;
}

}  // namespace fbxsdk
