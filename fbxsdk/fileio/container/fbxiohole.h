// Holes in binary files: zeros where a bad sector was, or the rest of an interrupted copy. A list that runs
// into one looks as if its null record stood there.
#pragma once

#include <cstdint>
#include <string_view>

namespace fbxsdk {

// Whether so many zeros stand around this place that it lies in a hole.
bool IsInHole(std::string_view file, std::uint64_t place);
// Whether records of a block, or of a section, were lost behind this null record. What programs leave there
// is no hole: padding, left-over bytes, a footer of any kind.
bool IsBlockCut(std::string_view file, std::uint64_t nullRecord, std::uint64_t blockEnd);
bool IsSectionCut(std::string_view file, std::uint64_t nullRecord);

}  // namespace fbxsdk
