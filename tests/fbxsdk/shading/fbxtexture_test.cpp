/*
 * Checks the textures' own settings, and then how file textures and videos keep their file names
 * in step over their connections. A name set on one side travels to the object connected with it.
 * Where several textures share a clip, a new file moves a texture to another clip instead of
 * renaming the common one. The layered textures hold a blend mode and an alpha for each input,
 * which must follow the inputs as these are connected, removed or copied. The last tests cover the
 * data of procedural textures and the textures of cameras and lights.
 */
#include "fbxsdk/shading/fbxtexture.h"

#include <cmath>
#include <stdexcept>
#include <vector>

#include "fbxsdk/document/fbxvideo.h"
#include "fbxsdk/nodes/fbxcamera.h"
#include "fbxsdk/nodes/fbxlight.h"
#include "fbxsdk/shading/fbxfiletexture.h"
#include "fbxsdk/shading/fbxlayeredtexture.h"
#include "fbxsdk/shading/fbxproceduraltexture.h"
#include "tests/support/managertest.h"

namespace fbxsdk {
namespace {

// Makes objects in the manager, without a document; the tests that share clips make theirs in a
// scene instead.
class TextureTest : public ManagerTest {
protected:
    FbxFileTexture* NewTexture(const char* name) { return FbxFileTexture::Create(mManager, name); }
    FbxVideo* NewVideo(const char* fileName) {
        FbxVideo* video = FbxVideo::Create(mManager, "video");
        video->SetFileName(fileName);
        return video;
    }
};

TEST_F(TextureTest, StartsOverTheWholeSurface) {
    FbxFileTexture* texture = NewTexture("wood");
    EXPECT_EQ(texture->GetMappingType(), FbxTexture::eUV);
    EXPECT_EQ(texture->GetBlendMode(), FbxTexture::eAdditive);
    EXPECT_EQ(texture->GetUVScaling(), FbxVector2(1.0, 1.0));
    EXPECT_STREQ(texture->UVSet.Get(), "default");
    EXPECT_TRUE(texture->GetPremultiplyAlpha());
    EXPECT_EQ(texture->GetMaterialUse(), FbxFileTexture::eDefaultMaterial);
    EXPECT_EQ(texture->TextureTypeUse.GetEnumCount(), 6);
}

TEST_F(TextureTest, MappingFieldAndPropertyFollowEachOther) {
    FbxTexture* texture = NewTexture("wood");
    // The normal is set while the mapping is still UV, so the property must not turn planar yet.
    // It takes effect with the first case below, where ePlanar is stored as 3.
    texture->SetPlanarMappingNormal(FbxTexture::ePlanarNormalY);
    EXPECT_EQ(texture->CurrentMappingType.Get(), FbxTexture::eStoredUV);
    const struct {
        FbxTexture::EMappingType mMapping;
        int mStored;
    } cases[] = {{FbxTexture::ePlanar, 3}, {FbxTexture::eSpherical, 4},   {FbxTexture::eCylindrical, 5},
                 {FbxTexture::eBox, 8},    {FbxTexture::eEnvironment, 6}, {FbxTexture::eFace, 9},
                 {FbxTexture::eNull, 10},  {FbxTexture::eUV, 0}};
    for (const auto& [mapping, stored] : cases) {
        texture->SetMappingType(mapping);
        EXPECT_EQ(texture->CurrentMappingType.Get<int>(), stored);
        EXPECT_EQ(texture->GetMappingType(), mapping);
        // A stored projection reads as no mapping. It also moves the property off its value, so
        // that the next Set has to bring the mapping back by itself.
        texture->CurrentMappingType.Set(FbxTexture::eStoredProjection);
        EXPECT_EQ(texture->GetMappingType(), FbxTexture::eNull);
        // The call is qualified with the base class to store the plain number, as the typed Set
        // takes an enumerator.
        texture->CurrentMappingType.FbxProperty::Set(stored);
        EXPECT_EQ(texture->GetMappingType(), mapping);
    }
    texture->SetMappingType(FbxTexture::ePlanar);
    texture->SetPlanarMappingNormal(FbxTexture::ePlanarNormalZ);
    EXPECT_EQ(texture->CurrentMappingType.Get(), FbxTexture::eStoredPlanarZ);
    // The other direction: the planar value in the property decides the normal, here X after Z.
    texture->CurrentMappingType.Set(FbxTexture::eStoredPlanarX);
    EXPECT_EQ(texture->GetPlanarMappingNormal(), FbxTexture::ePlanarNormalX);
}

TEST_F(TextureTest, UseIsStoredInAnOrderOfItsOwn) {
    FbxTexture* texture = NewTexture("wood");
    // The index is the use and the value is the stored number: use 1 is stored as 3, and use 3 as
    // 1. Reading has to invert this table, not apply it again.
    constexpr int kStored[] = {0, 3, 4, 1, 2, 5};
    for (int use = 0; use < 6; ++use) {
        texture->SetTextureUse(static_cast<FbxTexture::ETextureUse>(use));
        EXPECT_EQ(texture->TextureTypeUse.Get<int>(), kStored[use]);
        EXPECT_EQ(texture->GetTextureUse(), use);
    }
    // Numbers on either side of 0 to 5 can stand in the property, and they read as the standard
    // use.
    for (const int unknown : {6, -1}) {
        texture->TextureTypeUse.FbxProperty::Set(unknown);
        EXPECT_EQ(texture->GetTextureUse(), FbxTexture::eStandard);
    }
}

TEST_F(TextureTest, EqualityPassesOverNumbersInNames) {
    FbxFileTexture* brick = NewTexture("Brick");
    brick->SetFileName("brick.png");
    brick->SetUVTranslation(FbxVector2(0.5, 0.25));
    FbxFileTexture* numbered = NewTexture("other");
    numbered->Copy(*brick);
    EXPECT_EQ(numbered->GetUVTranslation(), FbxVector2(0.5, 0.25));
    numbered->SetName("Brick 12");
    numbered->SetRelativeFileName("textures/brick.png");
    // "Brick" and "Brick 12" count as the same name, and a different relative file name doesn't
    // matter either.
    EXPECT_TRUE(*brick == *numbered);
    // The case of the letters does matter: "brick" is another name than "Brick".
    numbered->SetName("brick");
    EXPECT_TRUE(*brick != *numbered);
    brick->SetCropping(1, 2, 3, 4);
    EXPECT_EQ(brick->GetCroppingRight(), 3);
    numbered->Copy(*brick);
    // Copy leaves the cropping out, unlike the UV translation above: the right edge stays 0 here
    // while the source has 3.
    EXPECT_EQ(numbered->GetCroppingRight(), 0);
    EXPECT_TRUE(*brick != *numbered);
}

TEST_F(TextureTest, FileTextureAndVideoShareTheirNames) {
    FbxFileTexture* texture = NewTexture("wood");
    // This name must give way when the video is connected, since the video's name wins.
    texture->SetFileName("old.png");
    FbxVideo* video = NewVideo("wood.png");
    texture->ConnectSrcObject(video);
    EXPECT_STREQ(texture->GetFileName(), "wood.png");
    EXPECT_STREQ(texture->GetMediaName(), "video");
    EXPECT_TRUE(texture->SetFileName("oak.png"));
    EXPECT_STREQ(video->GetFileName(), "oak.png");
    // An empty name is refused, and the names set before stay in use.
    EXPECT_FALSE(texture->SetFileName(""));
    EXPECT_TRUE(video->SetRelativeFileName("../oak.png"));
    EXPECT_STREQ(texture->GetRelativeFileName(), "../oak.png");
}

TEST_F(TextureTest, ANewPictureLeavesTheOthersOfItsClipAlone) {
    FbxScene* scene = NewScene();
    FbxVideo* shared = FbxVideo::Create(scene, "video");
    shared->SetFileName("a.png");
    // Set so that the test can tell whether a clip made for another file takes over the settings
    // of the old one.
    shared->SetImageSequence(true);
    FbxFileTexture* textures[3];
    for (FbxFileTexture*& texture : textures) {
        texture = FbxFileTexture::Create(scene, "wall");
        texture->ConnectSrcObject(shared);
    }
    const auto clipOf = [&](int index) { return textures[index]->GetSrcObject<FbxVideo>(); };
    // Three textures hang on the clip, so renaming it would change the picture of the other two.
    // Texture 1 gets a clip of its own instead, in the same document.
    EXPECT_TRUE(textures[1]->SetFileName("b.png"));
    EXPECT_STREQ(textures[0]->GetFileName(), "a.png");
    EXPECT_STREQ(shared->GetFileName(), "a.png");
    EXPECT_STREQ(textures[1]->GetFileName(), "b.png");
    EXPECT_STREQ(clipOf(1)->GetFileName(), "b.png");
    EXPECT_TRUE(clipOf(1)->GetImageSequence());
    EXPECT_EQ(clipOf(1)->GetDocument(), scene);
    // The document has a clip for that file by now.
    textures[0]->SetFileName("b.png");
    EXPECT_EQ(clipOf(0), clipOf(1));
    // The last one has the clip to itself.
    textures[2]->SetFileName("c.png");
    EXPECT_EQ(clipOf(2), shared);
    EXPECT_STREQ(shared->GetFileName(), "c.png");
    // Another way to the same file stays in the common clip, another file doesn't.
    textures[1]->SetRelativeFileName("pictures/b.png");
    EXPECT_EQ(clipOf(0), clipOf(1));
    textures[1]->SetRelativeFileName("d.png");
    // Texture 1 wrote this name into the common clip before it left, so texture 0 keeps it and
    // doesn't see d.png.
    EXPECT_STREQ(clipOf(0)->GetRelativeFileName(), "pictures/b.png");
    EXPECT_STREQ(clipOf(1)->GetRelativeFileName(), "d.png");
}

TEST_F(TextureTest, TexturesThatGetTheSameFileShareItsClip) {
    FbxScene* scene = NewScene();
    FbxVideo* shared = FbxVideo::Create(scene, "video");
    shared->SetFileName("/old/a.png");
    for (int i = 0; i < 4; ++i)
        FbxFileTexture::Create(scene, "wall")->ConnectSrcObject(shared);
    for (FbxFileTexture* texture : scene->GetSrcObjects<FbxFileTexture>()) {
        // The relative name comes first, while the full name is still /old/a.png, so the sharing
        // has to survive a moment in which the two names disagree.
        texture->SetRelativeFileName("new/b.png");
        texture->SetFileName("/new/b.png");
    }
    // The last one has the old clip to itself.
    EXPECT_EQ(scene->GetSrcObjectCount<FbxVideo>(), 2);
}

// Files take the names from the video.
TEST_F(TextureTest, ACopyTellsItsVideoTheNewNames) {
    FbxFileTexture *texture = NewTexture("stone"), *other = NewTexture("wood");
    FbxVideo* video = NewVideo("stone.png");
    texture->ConnectSrcObject(video);
    other->SetFileName("/pictures/wood.png");
    other->SetRelativeFileName("wood.png");
    // The copied names must go on to the connected video. If they changed in the texture alone,
    // the video would still say stone.png.
    texture->Copy(*other);
    EXPECT_STREQ(video->GetFileName(), "/pictures/wood.png");
    EXPECT_STREQ(video->GetRelativeFileName(), "wood.png");
}

// The relative name may be left from a file that it showed before, and lead to that one's clip.
TEST_F(TextureTest, ACopyShowsThePictureOfTheOther) {
    FbxScene* scene = NewScene();
    for (const char* name : {"stone.png", "oak.png"}) {
        FbxVideo* video = FbxVideo::Create(scene, "video");
        video->SetFileName(name);
        video->SetRelativeFileName(name);
        // Two users for each clip keep the copy below from simply renaming one.
        for (int user = 0; user < 2; ++user)
            FbxFileTexture::Create(scene, name)->ConnectSrcObject(video);
    }
    auto* other = FbxFileTexture::Create(scene, "other");
    // The two names disagree on purpose: the relative one leads to the clip of oak.png, the full
    // one to that of stone.png, and the full one has to decide.
    other->SetRelativeFileName("oak.png");
    other->SetFileName("stone.png");
    auto* texture = static_cast<FbxFileTexture*>(scene->GetTexture("stone.png"));
    texture->Copy(*other);
    EXPECT_STREQ(texture->GetFileName(), "stone.png");
    EXPECT_STREQ(texture->GetSrcObject<FbxVideo>()->GetFileName(), "stone.png");
}

TEST_F(TextureTest, ANewNameStopsAtTheNextObject) {
    // Each texture shows two videos and each video hangs on two textures.
    constexpr int kCount = 10;
    std::vector<FbxFileTexture*> textures;
    // The objects form a chain: video 0, texture 0, video 1, texture 1 and so on up to video 10. A
    // name passed on without a stop would run through it to the other end.
    std::vector<FbxVideo*> videos{NewVideo("first.png")};
    for (int i = 0; i < kCount; ++i) {
        videos.push_back(NewVideo("next.png"));
        textures.push_back(NewTexture("link"));
        textures.back()->ConnectSrcObject(videos[i]);
        textures.back()->ConnectSrcObject(videos[i + 1]);
    }
    videos.back()->SetFileName("new.png");
    EXPECT_STREQ(textures.back()->GetFileName(), "new.png");
    // Video 10 tells texture 9, but texture 9 doesn't tell its other video, number 9.
    EXPECT_STREQ(videos[kCount - 1]->GetFileName(), "next.png");
}

// Gives the tests three inputs with the alphas 0.1, 0.2 and 0.1 * 3, which differ so that a
// setting that lands on the wrong input shows.
class LayeredTextureTest : public TextureTest {
protected:
    void SetUp() override {
        TextureTest::SetUp();
        mLayers = FbxLayeredTexture::Create(mManager, "layers");
        for (int i = 0; i < 3; ++i) {
            mInputs[i] = NewTexture("input");
            mLayers->ConnectSrcObject(mInputs[i]);
            EXPECT_TRUE(mLayers->SetTextureAlpha(i, 0.1 * (i + 1)));
        }
    }
    // Asks for one index after another until the first refusal, so the length of the result is
    // also the number of inputs that have settings. The size of the vector serves as the index.
    std::vector<double> Alphas() const {
        std::vector<double> alphas;
        for (double alpha; mLayers->GetTextureAlpha(int(alphas.size()), alpha);)
            alphas.push_back(alpha);
        return alphas;
    }

    FbxLayeredTexture* mLayers = nullptr;
    FbxFileTexture* mInputs[3] = {};
};

TEST_F(LayeredTextureTest, NewInputsCoverWhatLiesBelow) {
    mLayers->ConnectSrcObject(NewTexture("top"));
    FbxLayeredTexture::EBlendMode mode;
    ASSERT_TRUE(mLayers->GetTextureBlendMode(3, mode));
    EXPECT_EQ(mode, FbxLayeredTexture::eNormal);
    // The fixture sets no alpha for this fourth input, so 1.0 is what a new connection starts
    // with.
    EXPECT_EQ(Alphas().back(), 1.0);
    EXPECT_FALSE(mLayers->GetTextureBlendMode(4, mode));
    // An alpha lies between 0 and 1. NaN needs a check of its own kind, since it is neither below
    // 0 nor above 1 in a comparison.
    EXPECT_FALSE(mLayers->SetTextureAlpha(0, 1.5));
    EXPECT_FALSE(mLayers->SetTextureAlpha(0, std::nan("")));
    EXPECT_FALSE(mLayers->SetTextureBlendMode(0, static_cast<FbxLayeredTexture::EBlendMode>(-1)));
    // A bad index throws here, where the setters and getters return false.
    EXPECT_THROW(mLayers->RemoveInputData(4), std::runtime_error);
}

TEST_F(LayeredTextureTest, SettingsGoWithTheirInput) {
    mLayers->DisconnectSrcObject(mInputs[1]);
    // The third input moves to index 1 and brings its alpha along. The value is written 0.1 * 3
    // because that isn't exactly 0.3 in doubles.
    EXPECT_EQ(Alphas(), (std::vector<double>{0.1, 0.1 * 3}));
    // From the side of the texture, which is how a destroyed one leaves.
    mInputs[0]->Destroy();
    EXPECT_EQ(Alphas(), (std::vector<double>{0.1 * 3}));
}

TEST_F(LayeredTextureTest, TheFirstOfEqualLinksGoes) {
    mLayers->ConnectSrcObject(mInputs[1]);
    mLayers->DisconnectSrcObject(mInputs[1]);
    // The second link to input 1 stood at index 3 with alpha 1.0. Disconnecting takes the older
    // link at index 1 with its 0.2, so the newer one remains, now at index 2.
    EXPECT_EQ(Alphas(), (std::vector<double>{0.1, 0.1 * 3, 1.0}));
    EXPECT_EQ(mLayers->GetSrcObject(2), mInputs[1]);
}

TEST_F(LayeredTextureTest, OnlyLinksToTheObjectItselfCount) {
    // One link ends at a property and the other leads out of the texture. If either were counted
    // as an input, there would be a fourth alpha.
    mLayers->UVSet.ConnectSrcObject(NewTexture("elsewhere"));
    mLayers->ConnectDstObject(FbxLayeredTexture::Create(mManager, "above"));
    EXPECT_EQ(Alphas().size(), 3u);
}

TEST_F(LayeredTextureTest, CopyTakesTheSettingsWithoutTheInputs) {
    auto* copy = FbxLayeredTexture::Create(mManager, "layers");
    copy->Copy(*mLayers);
    // The settings agree already, but the inputs are part of the comparison, too.
    EXPECT_TRUE(*copy != *mLayers);
    for (FbxFileTexture* input : mInputs)
        copy->ConnectSrcObject(input);
    double alpha = 0.0;
    EXPECT_TRUE(copy->GetTextureAlpha(2, alpha));
    // The connections made after the copy must not reset the copied settings to 1.0.
    EXPECT_EQ(alpha, 0.1 * 3);
    EXPECT_TRUE(*copy == *mLayers);
}

TEST_F(TextureTest, ProceduralTextureKeepsItsData) {
    auto* texture = FbxProceduralTexture::Create(mManager, "noise");
    EXPECT_EQ(texture->GetBlob().Size(), 0);
    EXPECT_TRUE(texture->SetBlob(FbxBlob("abc", 3)));
    // Both have the same name, so the data makes the difference.
    auto* copy = FbxProceduralTexture::Create(mManager, "noise");
    EXPECT_TRUE(*copy != *texture);
    copy->Copy(*texture);
    EXPECT_TRUE(*copy == *texture);
    texture->Reset();
    EXPECT_EQ(texture->GetBlob().Size(), 0);
    // The copy has bytes of its own, which the reset of the source doesn't reach.
    EXPECT_EQ(copy->GetBlob().Size(), 3);
}

TEST_F(TextureTest, ServesCamerasAndLights) {
    FbxTexture* texture = NewTexture("plate");
    FbxCamera* camera = FbxCamera::Create(mManager, "camera");
    EXPECT_EQ(camera->GetForegroundTexture(), nullptr);
    camera->SetForegroundTexture(texture);
    EXPECT_EQ(camera->GetForegroundTexture(), texture);
    // Null takes the texture off again.
    camera->SetForegroundTexture(nullptr);
    EXPECT_EQ(camera->GetForegroundTexture(), nullptr);
    FbxLight* light = FbxLight::Create(mManager, "light");
    EXPECT_EQ(light->GetShadowTexture(), nullptr);
    light->SetShadowTexture(texture);
    light->SetShadowTexture(NewTexture("second"));
    // A second texture doesn't displace the first: the getter still answers with the one set
    // before.
    EXPECT_EQ(light->GetShadowTexture(), texture);
}

}  // namespace
}  // namespace fbxsdk
