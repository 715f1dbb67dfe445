// The way in for libFuzzer: one program is built for each target, which TARNWELD_FUZZ_TARGET names.
#include <cstdint>
#include <cstdio>
#include <cstdlib>

#include "fuzz/targets.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const std::string fault =
        fbxsdk::TARNWELD_FUZZ_TARGET(std::string_view(reinterpret_cast<const char*>(data), size));
    if (fault.empty()) return 0;
    std::fprintf(stderr, "%s\n", fault.c_str());
    std::abort();
}
