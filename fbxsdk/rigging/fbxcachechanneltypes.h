// Learns from the caches that a scene names what the channel of each vertex-cache deformer holds.
#pragma once

#include "fbxsdk/base/fwd.h"

namespace fbxsdk {

// A cache that is missing or damaged changes nothing. Each file is opened once, however many deformers use
// it.
void FbxFindCacheChannelTypes(FbxScene& scene);

}  // namespace fbxsdk
