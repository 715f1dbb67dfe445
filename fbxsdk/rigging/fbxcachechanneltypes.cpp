/*
 * Sets the channel type of a scene's vertex-cache deformers from the interpretation text in their
 * cache descriptions. For each deformer the cache is opened, or one opened before under the same
 * names is used, and the text of the deformer's channel is searched for known words. Opened caches
 * are kept in a map until all deformers are done and closed together at the end.
 */
#include "fbxsdk/rigging/fbxcachechanneltypes.h"

#include <string>
#include <unordered_map>

#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/rigging/fbxcache.h"
#include "fbxsdk/rigging/fbxvertexcachedeformer.h"

namespace fbxsdk {

namespace {

using ChannelType = FbxVertexCacheDeformer::ECacheChannelType;

// mWithout rules a word out when the text also has that longer one: "Binormal" contains "normal",
// is skipped in that row and reaches the binormal row.
struct Word {
    const char* mWord;
    const char* mWithout;
    ChannelType mType;
};
// A word whose type is set already lets the next one decide.
constexpr Word kWords[] = {
    {"position", nullptr, FbxVertexCacheDeformer::ePositions},
    {"normal", "binormal", FbxVertexCacheDeformer::eNormals},
    {"uv", nullptr, FbxVertexCacheDeformer::eUVs},
    {"tangent", nullptr, FbxVertexCacheDeformer::eTangents},
    {"binormal", nullptr, FbxVertexCacheDeformer::eBinormals},
};

void SetChannelType(FbxVertexCacheDeformer& deformer, const FbxString& interpretation) {
    const FbxString text = interpretation.Lower();
    for (const Word& word : kWords) {
        if (text.Find(word.mWord) < 0 || (word.mWithout && text.Find(word.mWithout) >= 0)) continue;
        if (deformer.ChannelType.Get() == word.mType) continue;
        deformer.ChannelType.Set(word.mType);
        return;
    }
}

}  // namespace

void FbxFindCacheChannelTypes(FbxScene& scene) {
    // By the file's names: null for one that can't be read.
    std::unordered_map<std::string, FbxCache*> opened;
    for (FbxVertexCacheDeformer* deformer : scene.GetSrcObjects<FbxVertexCacheDeformer>()) {
        FbxCache* cache = deformer->GetCache();
        // Only descriptions say what their channels hold.
        if (!cache || cache->GetCacheFileFormat() != FbxCache::eDescribedCache) continue;
        FbxString relative, absolute;
        cache->GetCacheFileName(relative, absolute);
        // The line break keeps the two names apart, so that different pairs can't join into the
        // same key.
        const auto [found, isNew] =
            opened.try_emplace(std::string(relative.Buffer()) + '\n' + absolute.Buffer(), cache);
        if (isNew && !cache->OpenFileForRead()) found->second = nullptr;
        FbxString interpretation;
        // Asks the cache stored in the map, which may belong to an earlier deformer: this
        // deformer's own object wasn't opened then.
        if (found->second &&
            found->second->GetChannelInterpretation(
                found->second->GetChannelIndex(deformer->ChannelName.Get().Buffer()), interpretation))
            SetChannelType(*deformer, interpretation);
    }
    for (const auto& [name, cache] : opened)
        if (cache) cache->CloseFile();
}

}  // namespace fbxsdk
