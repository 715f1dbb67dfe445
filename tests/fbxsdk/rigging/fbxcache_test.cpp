#include "fbxsdk/rigging/fbxcache.h"

#include "fbxsdk/nodes/fbxcachedeffect.h"
#include "fbxsdk/rigging/fbxvertexcachedeformer.h"
#include "tests/support/scenetest.h"

namespace fbxsdk {
namespace {

class FbxCacheTest : public SceneTest {};

TEST_F(FbxCacheTest, NamesAFile) {
    FbxCache* cache = FbxCache::Create(mScene, "Cache");
    EXPECT_EQ(cache->GetCacheFileFormat(), FbxCache::eUnknownFileFormat);
    EXPECT_TRUE(cache->SetCacheFileFormat(FbxCache::eDescribedCache));
    cache->SetCacheFileName("walk.xml", "/caches/walk.xml");
    FbxString relativeName, absoluteName;
    cache->GetCacheFileName(relativeName, absoluteName);
    EXPECT_STREQ(relativeName, "walk.xml");
    EXPECT_STREQ(absoluteName, "/caches/walk.xml");
    EXPECT_EQ(cache->GetCacheFileFormat(), FbxCache::eDescribedCache);
}

template <class T>
void ExpectOneCache(const T& user, FbxCache* cache) {
    EXPECT_EQ(user.GetCache(), cache);
    EXPECT_EQ(user.template GetSrcObjectCount<FbxCache>(), 1);
}

TEST_F(FbxCacheTest, IsSharedByItsUsersAndTheirCopies) {
    FbxCache* first = FbxCache::Create(mScene, "First");
    FbxCache* second = FbxCache::Create(mScene, "Second");

    auto* deformer = FbxVertexCacheDeformer::Create(mScene, "Deformer");
    EXPECT_STREQ(FbxString(deformer->CacheSet.Get()), "FbxCacheExport");
    EXPECT_TRUE(deformer->Active.Get());
    deformer->ConnectSrcObject(first);
    deformer->SetCache(second);
    deformer->SetCache(nullptr);
    ExpectOneCache(*deformer, second);
    auto* deformerCopy = FbxVertexCacheDeformer::Create(mScene, "");
    deformerCopy->Copy(*deformer);
    ExpectOneCache(*deformerCopy, second);

    FbxCachedEffect* effect = FbxCachedEffect::Create(mScene, "Effect");
    EXPECT_TRUE(effect->SetCache(first, FbxCachedEffect::ECategory(1)));
    EXPECT_TRUE(effect->SetCache(second, FbxCachedEffect::ECategory(2)));
    effect->SetCache(nullptr, FbxCachedEffect::ECategory(1));
    ExpectOneCache(*effect, second);
    FbxCachedEffect* effectCopy = FbxCachedEffect::Create(mScene, "");
    effectCopy->Copy(*effect);
    ExpectOneCache(*effectCopy, second);
    EXPECT_EQ(effectCopy->GetCategory(), 1);
}

}  // namespace
}  // namespace fbxsdk
