/*
 * Checks video and audio clips, and the layers that audio goes into. Each test makes fresh objects
 * under the manager or in a scene, changes them through setters, properties or connections, and
 * reads the state back. Direction matters in the connection tests: the clip has to be the source
 * and its user the destination. Copy and reset are checked on plain fields as well as on
 * properties, because a clip keeps its state in both.
 */
#include "fbxsdk/document/fbxmediaclip.h"

#include "fbxsdk/base/fbxstringlist.h"
#include "fbxsdk/document/fbxaudio.h"
#include "fbxsdk/document/fbxaudiolayer.h"
#include "fbxsdk/document/fbxvideo.h"
#include "fbxsdk/nodes/fbxlight.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/shading/fbxbindingtable.h"
#include "fbxsdk/shading/fbxfiletexture.h"
#include "tests/support/managertest.h"

namespace fbxsdk {
namespace {

using MediaClipTest = ManagerTest;

TEST_F(MediaClipTest, IsMadeAsVideoOrAudioOnly) {
    // The base class yields null here, so the rest of these tests work with the derived types.
    EXPECT_EQ(FbxMediaClip::Create(mManager, "clip"), nullptr);
    FbxVideo* video = FbxVideo::Create(mManager, "video");
    EXPECT_EQ(video->GetColor(), FbxColor(0.8, 0.8, 0.8, 1.0));
    EXPECT_TRUE(video->GetOriginalFormat());
    FbxStringList flags = video->GetTypeFlags();
    ASSERT_EQ(flags.GetCount(), 1);
    EXPECT_STREQ(flags.GetStringAt(0), "Clip");
    EXPECT_STREQ(video->InterlaceMode.GetEnumValue(FbxVideo::eFullEvenOdd), "FullEvenOdd");
}

TEST_F(MediaClipTest, RejectsAnEmptyFileName) {
    FbxVideo* video = FbxVideo::Create(mManager, "video");
    EXPECT_TRUE(video->SetFileName("a.png"));
    // Setting the same name again still counts as success; only an empty or null name is refused,
    // and then the earlier one stays.
    EXPECT_TRUE(video->SetFileName("a.png"));
    EXPECT_FALSE(video->SetFileName(""));
    EXPECT_FALSE(video->SetFileName(nullptr));
    EXPECT_STREQ(video->GetFileName(), "a.png");
    EXPECT_FALSE(video->SetRelativeFileName(""));
    EXPECT_STREQ(video->GetRelativeFileName(), "");
}

TEST_F(MediaClipTest, CopyTakesTheFieldsBesideTheProperties) {
    FbxVideo* video = FbxVideo::Create(mManager, "video");
    video->SetOriginalFormat(false);
    video->SetOriginalFilename("source.tif");
    video->ImageTextureSetMipMap(true);
    video->Width.Set(640);
    FbxVideo* copy = FbxVideo::Create(mManager, "copy");
    copy->Copy(*video);
    // The source is reset before the copy is read, so the copy must hold values of its own: 640
    // and source.tif survive there while the source returns to its defaults.
    video->Reset();
    EXPECT_FALSE(copy->GetOriginalFormat());
    EXPECT_STREQ(copy->GetOriginalFilename(), "source.tif");
    EXPECT_TRUE(copy->ImageTextureGetMipMap());
    EXPECT_EQ(copy->GetWidth(), 640);
    EXPECT_TRUE(video->GetOriginalFormat());
    EXPECT_FALSE(video->ImageTextureGetMipMap());
}

TEST_F(MediaClipTest, GivesALightItsFileName) {
    FbxVideo* video = FbxVideo::Create(mManager, "video");
    FbxLight* light = FbxLight::Create(mManager, "light");
    video->SetFileName("gobo.png");
    // With the light as source of the video nothing reaches the light. The name arrives once the
    // video is the source.
    video->ConnectSrcObject(light);
    EXPECT_STREQ(light->FileName.Get(), "");
    light->ConnectSrcObject(video);
    EXPECT_STREQ(light->FileName.Get(), "gobo.png");
}

TEST_F(MediaClipTest, AUserThatGetsAnotherFileLeavesTheClipToTheOthers) {
    FbxScene* scene = NewScene();
    FbxVideo* shared = FbxVideo::Create(scene, "video");
    shared->SetFileName("a.png");
    auto* texture = FbxFileTexture::Create(scene, "wall");
    texture->ConnectSrcObject(shared);
    auto* table = FbxBindingTable::Create(scene, "shader");
    table->DescAbsoluteURL.ConnectSrcObject(shared);
    auto* light = FbxLight::Create(scene, "lamp");
    // Two nodes share one light and each has the clip connected directly, so a single change on
    // the light has to reach both.
    FbxNode* lamps[] = {FbxNode::Create(scene, "lamp"), FbxNode::Create(scene, "other lamp")};
    for (FbxNode* lamp : lamps) {
        lamp->SetNodeAttribute(light);
        lamp->ConnectSrcObject(shared);
    }

    // Both nodes must now see b.png while the shared clip keeps a.png, as the last lines check.
    // Renaming the shared clip in place would therefore also change the texture's file.
    light->FileName.Set("b.png");
    for (FbxNode* lamp : lamps)
        EXPECT_STREQ(lamp->GetSrcObject<FbxVideo>()->GetFileName(), "b.png");
    // The same rule for a clip that is connected to a property and not to an object.
    table->DescAbsoluteURL.Set("c.xml");
    EXPECT_STREQ(table->DescAbsoluteURL.Get(), "c.xml");
    EXPECT_STREQ(table->DescAbsoluteURL.GetSrcObject<FbxVideo>()->GetFileName(), "c.xml");
    EXPECT_EQ(texture->GetSrcObject<FbxVideo>(), shared);
    EXPECT_STREQ(shared->GetFileName(), "a.png");
}

TEST_F(MediaClipTest, EveryAudioClipHasAVolumeOfItsOwn) {
    FbxAudio* first = FbxAudio::Create(NewScene(), "first");
    FbxAudio* second = FbxAudio::Create(mManager, "second");
    EXPECT_NE(first->GetScene(), nullptr);
    // The 0.5 set here must not show up in the second clip, which still reads 0.0 below.
    first->Volume().Set(0.5);
    for (FbxAudio* audio : {first, second}) {
        ASSERT_TRUE(audio->Volume().IsValid());
        EXPECT_TRUE(audio->Volume().GetFlag(FbxPropertyFlags::eAnimatable));
        EXPECT_EQ(audio->AnimFX, audio->RootProperty.Find("AnimFX"));
    }
    EXPECT_EQ(second->Volume().Get<double>(), 0.0);

    FbxObject* control = FbxObject::Create(mManager, "control");
    // Reset has to drop this connection too, not just put the value back from 0.5 to 0.0.
    first->Volume().ConnectSrcObject(control);
    first->BitRate.Set(8);
    first->Reset();
    EXPECT_EQ(first->BitRate.Get(), 0);
    EXPECT_EQ(first->Volume().Get<double>(), 0.0);
    EXPECT_EQ(first->Volume().GetSrcCount(), 0);
    // Resetting one clip must leave the volume property of the other in place, still as a child of
    // AnimFX.
    EXPECT_TRUE(second->Volume().IsValid());
    EXPECT_STREQ(second->Volume().GetHierarchicalName(), "AnimFX|Volume");
}

TEST_F(MediaClipTest, AudioLayerGoesBackToItsDefaults) {
    FbxAudioLayer* layer = FbxAudioLayer::Create(mManager, "layer");
    FbxAudio* audio = FbxAudio::Create(mManager, "audio");
    layer->AddMember(audio);
    layer->Solo.Set(true);
    layer->Volume.Set(3.0);
    // Reset covers the properties only: the audio added above stays a member.
    layer->Reset();
    EXPECT_FALSE(layer->Solo.Get());
    EXPECT_EQ(layer->Volume.Get(), 0.0);
    EXPECT_EQ(layer->Color.Get(), FbxDouble3(0.8, 0.8, 0.8));
    EXPECT_TRUE(layer->IsMember(audio));
}

}  // namespace
}  // namespace fbxsdk
