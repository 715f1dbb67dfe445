// Materials, textures and media files, in single records of the flat layout and in whole files.
#include <filesystem>

#include "fbxsdk/document/fbxvideo.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx5/fbxreaderfbx5.h"
#include "fbxsdk/fileio/fbx/fbx5/fbxreaderfbx5_impl.h"
#include "fbxsdk/fileio/fbximporter.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/nodes/fbxcamera.h"
#include "fbxsdk/nodes/fbxlight.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/shading/fbxfiletexture.h"
#include "fbxsdk/shading/fbxsurfacephong.h"
#include "tests/fbxsdk/fileio/fbx/fbx5/fbx5filetest.h"
#include "tests/fbxsdk/fileio/fbx/fbx5/fbx5writertest.h"

namespace fbxsdk {
namespace {

// Puts a reader next to the writer that the base class brings, both working on mScene. The Write
// overloads turn one object into the text of its record, and ReadMaterial and ReadTexture turn
// such text into a fresh object, so a test can check the exact text and then feed it straight
// back.
class Fbx5ShadingTest : public Fbx5WriterTest {
protected:
    void SetUp() override {
        Fbx5WriterTest::SetUp();
        mImporter = FbxImporter::Create(mManager, "");
        mImporter->SetIOSettings(mSettings);
        mReader = std::make_unique<FbxReaderFbx5>(*mManager, *mImporter, 0, mStatus);
        mReaderImpl = std::make_unique<FbxReaderFbx5_Impl>(*mManager, *mImporter, *mReader, mStatus);
        // The tests call single methods of the reader directly, so the scene has to be put in
        // place by hand before any of them runs.
        mReaderImpl->mScene = mScene;
    }
    void TearDown() override {
        // The implementation was given a reference to *mReader, so it has to go first. Both also
        // have to go before the base class's TearDown, as they were built on its manager and on an
        // importer made from it.
        mReaderImpl.reset();
        mReader.reset();
        Fbx5WriterTest::TearDown();
    }

    template <class Action>
    void Read(const std::string& records, Action read) {
        ReadText(*mReaderImpl, records, read);
    }
    FbxSurfacePhong* ReadMaterial(const std::string& record) {
        // The material starts without a name, so a name seen afterwards must have come from the
        // record.
        FbxSurfacePhong* material = FbxSurfacePhong::Create(mScene, "");
        Read(record, [&](FbxReaderFbx5_Impl& reader) {
            InRecord(*reader.mContainer, "Material", [&] { reader.ReadSurfaceMaterial(*material); });
        });
        return material;
    }
    FbxFileTexture* ReadTexture(const std::string& record) {
        FbxFileTexture* texture = FbxFileTexture::Create(mScene, "");
        Read(record, [&](FbxReaderFbx5_Impl& reader) {
            InRecord(*reader.mContainer, "Texture", [&] { reader.ReadTexture(*texture); });
        });
        return texture;
    }
    std::string Write(FbxSurfaceMaterial* material) {
        return WriteText([&](FbxWriterFbx5_Impl& writer) { writer.WriteSurfaceMaterial(*material); });
    }
    std::string Write(FbxFileTexture* texture) {
        return WriteText([&](FbxWriterFbx5_Impl& writer) { writer.WriteTexture(*texture); });
    }
    FbxFileTexture* NewTexture(const char* name, const std::string& fileName) {
        FbxFileTexture* texture = FbxFileTexture::Create(mScene, name);
        texture->SetFileName(fileName.c_str());
        return texture;
    }

    FbxImporter* mImporter = nullptr;
    std::unique_ptr<FbxReaderFbx5> mReader;
    std::unique_ptr<FbxReaderFbx5_Impl> mReaderImpl;
};

// ---- Materials

TEST_F(Fbx5ShadingTest, MaterialsKeepWhatTheyLookLike) {
    // The record has no factors, so each one is multiplied into what it scales: Diffuse is (0.5,
    // 0.5, 1.0) * 0.5 = 0.25,0.25,0.5, and Reflectivity is 0.5 * 0.25 = 0.125. Alpha is the
    // opposite of transparency: 1 - 0.25 = 0.75.
    FbxSurfacePhong* skin = FbxSurfacePhong::Create(mScene, "Skin");
    skin->Diffuse.Set(FbxDouble3(0.5, 0.5, 1.0));
    skin->DiffuseFactor.Set(0.5);
    skin->Specular.Set(FbxDouble3(0.25, 0.0, 0.0));
    skin->Shininess.Set(25.0);
    skin->TransparentColor.Set(FbxDouble3(1.0, 1.0, 1.0));
    skin->TransparencyFactor.Set(0.25);
    skin->Reflection.Set(FbxDouble3(0.5, 0.5, 0.5));
    skin->ReflectionFactor.Set(0.25);
    // The writer takes the animated channels from this map, which is filled by hand here. Each
    // channel must show up twice in the text, under AnimatedProperty and under Animated.
    mWriterImpl->mAnimatedChannels[skin].mDiffuse = true;
    mWriterImpl->mAnimatedChannels[skin].mOpacity = true;
    const std::string text = Write(skin);
    EXPECT_EQ(text,
              "Material:\"Material::Skin\" {\nVersion:100\nShadingModel:\"phong\"\nAmbient:0.2,0.2,0.2\n"
              "Diffuse:0.25,0.25,0.5\nSpecular:0.25,0,0\nEmissive:0,0,0\nShininess:25\nAlpha:0.75\n"
              "Reflectivity:0.125\nAnimatedProperty:\"Diffuse\",\"Opacity\"\nAnimated:\"Diffuse\","
              "\"Opacity\"\n}\n");

    // What comes back looks the same but is split differently: the diffuse colour holds the
    // product 0.25,0.25,0.5 and its factor is 1, the transparency factor is 1 - 0.75 = 0.25, and
    // the reflection factor is the whole 0.125.
    const FbxSurfacePhong* back = ReadMaterial(text);
    EXPECT_STREQ(back->GetName(), "Skin");
    EXPECT_STREQ(back->ShadingModel.Get(), "phong");
    EXPECT_EQ(back->Diffuse.Get(), FbxDouble3(0.25, 0.25, 0.5));
    EXPECT_EQ(back->DiffuseFactor.Get(), 1.0);
    EXPECT_EQ(back->Shininess.Get(), 25.0);
    EXPECT_EQ(back->TransparentColor.Get(), FbxDouble3(1.0, 1.0, 1.0));
    EXPECT_EQ(back->TransparencyFactor.Get(), 0.25);
    EXPECT_EQ(back->ReflectionFactor.Get(), 0.125);
}

TEST_F(Fbx5ShadingTest, OtherMaterialsAreWrittenAsFarAsTheyGo) {
    // A Lambert material has no specular colour, shininess or reflection, yet the fields are still
    // written, as zeros.
    const std::string matt = Write(FbxSurfaceLambert::Create(mScene, "Matt"));
    EXPECT_NE(matt.find("Specular:0,0,0\nEmissive:0,0,0\nShininess:0\nAlpha:1\nReflectivity:0\n"),
              std::string::npos)
        << matt;
    // What reflects nothing must not come back as a mirror.
    const std::string plain = Write(FbxSurfacePhong::Create(mScene, "Plain"));
    EXPECT_NE(plain.find("\nReflectivity:0\n"), std::string::npos) << plain;
    // The base class brings none of the colour properties, so black and an Alpha of 1 stand in for
    // them until the test adds some.
    FbxSurfaceMaterial* toon = FbxSurfaceMaterial::Create(mScene, "Toon");
    EXPECT_NE(Write(toon).find("Diffuse:0,0,0\nSpecular:0,0,0\nEmissive:0,0,0\nShininess:0\nAlpha:1\n"),
              std::string::npos);
    // The writer finds properties by name, and the lower-case spelling must do as well. No diffuse
    // factor exists here, so the colour is written unscaled, and the transparency factor alone is
    // enough to give an Alpha of 1 - 0.25 = 0.75.
    FbxProperty::Create(toon, FbxColor3DT, "diffusecolor").Set(FbxDouble3(0.5, 0.25, 1.0));
    FbxProperty::Create(toon, FbxDoubleDT, "TransparencyFactor").Set(0.25);
    const std::string text = Write(toon);
    EXPECT_NE(text.find("\nDiffuse:0.5,0.25,1\n"), std::string::npos) << text;
    EXPECT_NE(text.find("\nAlpha:0.75\n"), std::string::npos) << text;
}

TEST_F(Fbx5ShadingTest, AMaterialMayLackEverything) {
    // A record without a block gives the name and nothing else, and the shading model stays
    // "Phong" with a capital. An empty block, as in the next case, does set it, to the lower-case
    // "phong", even though the field is absent.
    const FbxSurfacePhong* bare = ReadMaterial("Material: \"Skin\"\n");
    EXPECT_STREQ(bare->GetName(), "Skin");
    EXPECT_STREQ(bare->ShadingModel.Get(), "Phong");
    const FbxSurfacePhong* empty = ReadMaterial("Material: \"Material::Skin\" {\n}\n");
    EXPECT_STREQ(empty->ShadingModel.Get(), "phong");
    EXPECT_EQ(empty->Diffuse.Get(), FbxSurfaceLambert::sDiffuseDefault);
    EXPECT_EQ(empty->TransparencyFactor.Get(), 0.0);
}

TEST_F(Fbx5ShadingTest, TheFirstFilesCountShininessOtherwise) {
    // The limit lies exactly at version 3000. Just below it the stored 25.6 is scaled down to
    // 20.0, a factor of 0.78125; from 3000 on it is taken as it stands.
    const struct {
        int mVersion;
        double mShininess;
    } cases[] = {{2999, 20.0}, {3000, 25.6}};
    for (const auto& expected : cases) {
        FbxSurfacePhong* skin = FbxSurfacePhong::Create(mScene, "");
        // The version is an argument of MakeFbx7Text, so the record goes through a file here
        // instead of through Read, which takes no version. Each round overwrites the same file.
        const std::string path = mFolder.Write(
            "first.fbx", MakeFbx7Text(expected.mVersion, "Material: \"Skin\" {\n\tShininess: 25.6\n}\n"));
        ReadFile(*mReaderImpl, path, [&](FbxReaderFbx5_Impl& reader) {
            InRecord(*reader.mContainer, "Material", [&] { reader.ReadSurfaceMaterial(*skin); });
        });
        EXPECT_DOUBLE_EQ(skin->Shininess.Get(), expected.mShininess);
    }
}

// ---- Textures

TEST_F(Fbx5ShadingTest, TexturesComeBack) {
    // Within each pair or group of numbers the values differ, so components that change places on
    // the way out or back would show.
    FbxFileTexture* wood = FbxFileTexture::Create(mScene, "Wood");
    wood->SetMediaName("wood");
    wood->SetTranslation(0.5, 0.25);
    wood->SetRotation(1.0, 2.0, 3.0);
    wood->SetScale(2.0, 4.0);
    wood->SetUVTranslation(FbxVector2(5.0, 6.0));
    wood->SetUVScaling(FbxVector2(7.0, 8.0));
    wood->SetDefaultAlpha(0.5);
    wood->SetAlphaSource(FbxTexture::eBlack);
    // The arguments are left, top, right, bottom, but the record holds left, right, top, bottom.
    // So 1,2,3,4 is written as 1,3,2,4, and the right edge must still be 3 after reading.
    wood->SetCropping(1, 2, 3, 4);
    wood->SetMappingType(FbxTexture::eBox);
    wood->SetPlanarMappingNormal(FbxTexture::ePlanarNormalZ);
    wood->SetSwapUV(true);
    wood->SetMaterialUse(FbxFileTexture::eDefaultMaterial);
    wood->SetTextureUse(FbxTexture::eBumpNormalMap);
    wood->SetWrapMode(FbxTexture::eClamp, FbxTexture::eRepeat);
    wood->SetBlendMode(FbxTexture::eModulate);
    mWriterImpl->mAnimatedChannels[wood].mAlpha = true;
    const std::string text = Write(wood);
    EXPECT_NE(text.find("\nCropping:1,3,2,4\n"), std::string::npos) << text;
    EXPECT_NE(text.find("\nAnimatedProperty:\"Alpha\"\nAnimated:\"Alpha\"\n"), std::string::npos) << text;
    const FbxFileTexture* back = ReadTexture(text);
    EXPECT_STREQ(back->GetName(), "Wood");
    // The getters below check fields whose order or encoding is easy to get wrong, so a failure
    // there says more than the comparison of the whole objects does.
    EXPECT_TRUE(*back == *wood);
    EXPECT_EQ(back->GetCroppingRight(), 3);
    EXPECT_EQ(back->GetWrapModeU(), FbxTexture::eClamp);
    EXPECT_EQ(back->GetWrapModeV(), FbxTexture::eRepeat);
    EXPECT_EQ(back->GetBlendMode(), FbxTexture::eModulate);
}

TEST_F(Fbx5ShadingTest, ATextureMayLackEverythingOrHoldNonsense) {
    // The alpha is held in the range 0 to 1, so -0.2 ends as 0. The prefix before the name is
    // dropped, and absent fields leave the defaults, such as a scale of 1.
    const FbxFileTexture* empty = ReadTexture("Texture: \"Texture::Wood\" {\n\tTextureAlpha: -0.2\n}\n");
    EXPECT_STREQ(empty->GetName(), "Wood");
    EXPECT_EQ(empty->GetDefaultAlpha(), 0.0);
    EXPECT_EQ(empty->GetMappingType(), FbxTexture::eNull);
    EXPECT_EQ(empty->GetScaleU(), 1.0);
    // Numbers outside an enumeration must not be cast into it: -7 and 2000000000 both end as
    // eRepeat, and 99 ends as eTranslucent. The alpha of 1.5 is cut to 1. A Rotation with one
    // number sets U and leaves V at 0. The mapping type is a string here, which must not keep the
    // other fields from being read.
    const FbxFileTexture* odd = ReadTexture(
        "Texture: \"Wood\" {\n\tTextureAlpha: 1.5\n\tWrapU: -7\n\tWrapV: 2000000000\n\tBlendMode: 99\n"
        "\tTexture_Mapping_Type: \"uv\"\n\tRotation: 90\n}\n");
    EXPECT_EQ(odd->GetDefaultAlpha(), 1.0);
    EXPECT_EQ(odd->GetWrapModeU(), FbxTexture::eRepeat);
    EXPECT_EQ(odd->GetWrapModeV(), FbxTexture::eRepeat);
    EXPECT_EQ(odd->GetBlendMode(), FbxTexture::eTranslucent);
    EXPECT_EQ(odd->GetRotationU(), 90.0);
    EXPECT_EQ(odd->GetRotationV(), 0.0);
}

// ---- Duplicates: each geometry brings its own

TEST_F(Fbx5ShadingTest, EqualMaterialsAndTexturesBecomeOne) {
    // Names count differently for the two kinds. "first", "second" and "third" are equal materials
    // in spite of their names, while "other" stands apart by its shininess. The textures differ by
    // name alone, and that is enough to keep "B" apart from the three called "A 1".
    FbxMesh* mesh = FbxMesh::Create(mScene, "mesh");
    FbxNode* node = NewNode("node", mScene->GetRootNode());
    node->SetNodeAttribute(mesh);
    FbxLayer* layer = mesh->GetLayer(mesh->CreateLayer());
    auto* materials = FbxLayerElementMaterial::Create(mesh, "");
    layer->SetMaterials(materials);
    auto* textures = FbxLayerElementTexture::Create(mesh, "");
    layer->SetTextures(FbxLayerElement::eTextureDiffuse, textures);
    for (const char* name : {"first", "other", "second", "third"}) {
        FbxSurfacePhong* material = FbxSurfacePhong::Create(mScene, name);
        if (std::string(name) == "other") material->Shininess.Set(3.0);
        mesh->AM(material, 0, nullptr, true);
        FbxFileTexture* texture = FbxFileTexture::Create(mScene, std::string(name) == "other" ? "B" : "A 1");
        mesh->AT(texture, 0, FbxLayerElement::eTextureDiffuse);
    }
    // Indices of removed duplicates must move to the one that stays. With 0, 2 and 3 equal, the
    // list 3, 1, 2, 0 becomes 0, 1, 0, 0. The values -1 and 9 point at no entry and must pass
    // through unchanged instead of being used to look up a replacement.
    for (const int index : {3, 1, 2, 0, -1, 9}) {
        materials->GetIndexArray().Add(index);
        textures->GetIndexArray().Add(index);
    }
    FbxCamera* camera = FbxCamera::Create(mScene, "camera");
    // The background uses the third texture, a duplicate that will be removed, so its connection
    // has to be moved to the first one.
    camera->BackgroundTexture.ConnectSrcObject(mScene->GetTexture(2));
    // No file is read here, so the list of nodes and the table of named objects, which the reader
    // would otherwise hold from its own reading, get their entries by hand.
    mReaderImpl->mNodes = {node};
    mReaderImpl->AddObject("second", mScene->GetMaterial(2));
    Read("", [&](FbxReaderFbx5_Impl& reader) {
        reader.RemoveDuplicateTextures(*mScene);
        reader.RemoveDuplicateMaterials(*mScene);
    });

    EXPECT_EQ(mScene->GetMaterialCount(), 2);
    EXPECT_EQ(mScene->GetTextureCount(), 2);
    // The first of several equal materials survives, and the order of the remaining ones is kept.
    ASSERT_EQ(node->GetMaterialCount(), 2);
    EXPECT_STREQ(node->GetMaterial(0)->GetName(), "first");
    EXPECT_STREQ(node->GetMaterial(1)->GetName(), "other");
    EXPECT_EQ(textures->GetDirectArray().GetCount(), 2);
    for (const FbxLayerElementArrayTemplate<int>* indices :
         {&materials->GetIndexArray(), &textures->GetIndexArray()}) {
        const std::span<const int> values = indices->Values();
        EXPECT_EQ(std::vector<int>(values.begin(), values.end()), (std::vector<int>{0, 1, 0, 0, -1, 9}));
    }
    EXPECT_EQ(camera->BackgroundTexture.GetSrcObject(), mScene->GetTexture(0));
    // The table must let go of a removed material, or a later search by name would return a
    // pointer to an object that is gone.
    EXPECT_EQ(mReaderImpl->FindObject("second"), nullptr);
}

// ---- Media

class Fbx5MediaTest : public Fbx5ShadingTest {
protected:
    // A scene as a file has it: users that know the names of their media alone.
    void ReadMedia(const std::string& path) {
        ReadFile(*mReaderImpl, path, [&](FbxReaderFbx5_Impl& reader) { reader.ReadMedia(*mScene); });
    }
    std::string MediaName(const FbxFileTexture* texture) { return texture->GetMediaName().Buffer(); }
};

TEST_F(Fbx5MediaTest, FilesHaveOneNameEach) {
    // Media names come from the file name without its extension, with a number added when the name
    // is taken. The second file finds "wood" taken and gets "wood1"; the fourth then finds its own
    // "wood1" taken and gets "wood11"; the fifth skips to "wood2". The third is the first file
    // again once the ".." is resolved, so it shares "wood". A texture without a file gets no name.
    const FbxFileTexture* textures[] = {
        NewTexture("1", "/x/a/wood.jpg"),      NewTexture("2", "/x/b/wood.png"),
        NewTexture("3", "/x/a/../a/wood.jpg"), NewTexture("4", "/x/c/wood1.png"),
        NewTexture("5", "/x/d/wood.gif"),      FbxFileTexture::Create(mScene, "6")};
    FbxCamera* camera = FbxCamera::Create(mScene, "");
    camera->SetBackgroundFileName("/x/a/sky.jpg");
    int count = 0;
    // WriteMedia changes the scene as well: it stores the names it picked in the textures and the
    // camera, which is what the checks below read.
    const std::string text =
        WriteText([&](FbxWriterFbx5_Impl& writer) { writer.WriteMedia(*mScene, true, count); });
    const char* const names[] = {"wood", "wood1", "wood", "wood11", "wood2", ""};
    for (int i = 0; i < 6; ++i)
        EXPECT_EQ(MediaName(textures[i]), names[i]) << i;
    EXPECT_STREQ(camera->GetBackgroundMediaName(), "sky.jpg");
    // Four different texture files and the camera's picture make five. The camera keeps the
    // extension in its media name, "sky.jpg".
    EXPECT_EQ(count, 5);
    EXPECT_EQ(text.find("Media:{\nVideo:{\nVideo:\"wood\" {\nType:\"Clip\"\nFilename:\"/x/a/wood.jpg\"\n"),
              0u)
        << text;
    // The same argument of true embeds the file in EmbeddedFilesComeBack, but nothing exists at
    // these paths, so there is no content to write.
    EXPECT_EQ(text.find("Content"), std::string::npos);
}

TEST_F(Fbx5MediaTest, EmbeddedFilesComeBack) {
    FbxFileTexture* wood = NewTexture("Wood", mFolder.Write("wood.png", "some wood"));
    FbxLight* light = FbxLight::Create(mScene, "light");
    // This is the name of the medium and not a path. Reading the media must replace it with the
    // path of the extracted file.
    light->FileName.Set("wood");
    FbxCamera* camera = FbxCamera::Create(mScene, "camera");
    // A picture that does not exist can't be embedded, but this is no failure: WriteMedia still
    // returns true, and the path comes back as it was.
    camera->SetBackgroundFileName("/nowhere/sky.png");
    const std::string path = WriteFile(*mWriterImpl, true, [&](FbxWriterFbx5_Impl& writer) {
        int count = 0;
        EXPECT_TRUE(writer.WriteMedia(*mScene, true, count));
    });
    // Moving the document shows that the files are extracted beside the place it is read from:
    // moved/file.fbx gives the folder moved/file.fbm. With the original picture deleted, its bytes
    // can come only from the document.
    std::filesystem::create_directory(mFolder / "moved");
    std::filesystem::rename(path, mFolder / "moved/file.fbx");
    std::filesystem::remove(mFolder / "wood.png");
    // Cleared so that the path checked at the end must have been read from the document.
    camera->SetBackgroundFileName("");
    ReadMedia(mFolder / "moved/file.fbx");
    const std::string extracted = mFolder / "moved/file.fbm/wood.png";
    EXPECT_EQ(wood->GetFileName(), extracted);
    EXPECT_STREQ(wood->GetRelativeFileName(), "file.fbm/wood.png");
    EXPECT_EQ(std::string(light->FileName.Get()), extracted);
    EXPECT_EQ(TempFolder::Read(extracted), "some wood");
    EXPECT_STREQ(camera->GetBackgroundFileName(), "/nowhere/sky.png");
}

TEST_F(Fbx5MediaTest, ClipsLeadToTheFileBesideTheDocument) {
    std::filesystem::create_directory(mFolder / "pictures");
    mFolder.Write("pictures/a.png", "a");
    // A relative name that leads to a file beside the document wins over a Filename that leads
    // nowhere. A relative Filename is also taken from the document's folder, and backslashes
    // become slashes. A folder such as "pictures" doesn't count as a file, so the absolute
    // Filename is kept there. With nothing but a RelativeFilename, the path is built even if no
    // file is there. The last two clips give no file at all.
    const struct {
        const char* mClip;
        std::string mFile;
    } cases[] = {
        {"Type: \"Clip\"\nFilename: \"/nowhere/a.png\"\nRelativeFilename: \"pictures/a.png\"",
         mFolder / "pictures/a.png"},
        {"Type: \"Clip\"\nFilename: \"pictures/a.png\"", mFolder / "pictures/a.png"},
        {R"(Type: "Clip"
Filename: "C:\nowhere\a.png"
RelativeFilename: "pictures\a.png")",
         mFolder / "pictures/a.png"},
        {R"(Type: "Clip"
Filename: "C:\nowhere\a.png")",
         "C:/nowhere/a.png"},
        {"Type: \"Clip\"\nFilename: \"/nowhere/a.png\"\nRelativeFilename: \"pictures\"", "/nowhere/a.png"},
        {"Type: \"Clip\"\nRelativeFilename: \"other/a.png\"", mFolder / "other/a.png"},
        {"Type: \"Clip\"", "before"},
        {"Type: \"Live\"\nFilename: \"pictures/a.png\"", "before"},
    };
    FbxFileTexture* texture = FbxFileTexture::Create(mScene, "texture");
    texture->SetMediaName("clip");
    for (const auto& expected : cases) {
        SCOPED_TRACE(expected.mClip);
        texture->SetFileName("before");
        // Both clips are called "clip" once the prefix is dropped, and the first one wins whenever
        // it yields a path. When it has no file names or is of type "Live", the second one is
        // used, whose relative "before" is placed in the document's folder.
        ReadMedia(mFolder.Write(
            "media.fbx",
            MakeFbx7Text(5800, "Media: { Video: { Video: \"Video::clip\" {\n" + std::string(expected.mClip) +
                                   "\n} Video: \"clip\" {\nType: \"Clip\"\nFilename: "
                                   "\"before\"\n} } }\n")));
        const std::string found = texture->GetFileName();
        EXPECT_EQ(found, expected.mFile == "before" ? mFolder / "before" : expected.mFile);
    }
}

TEST_F(Fbx5MediaTest, WritesALiveCamera) {
    EXPECT_EQ(WriteText([](FbxWriterFbx5_Impl& writer) { writer.WriteDefaultMedia(); }),
              "Video:\"Video input 1\" {\nType:\"Live\"\nInput:0\nFormat:0\nInterleave:0\nDelay:0\n"
              "Online:0\n}\n");
}

TEST_F(Fbx5MediaTest, LightsShareTheirPictures) {
    // The first and third light share a picture and so one gobo, named after the index of the
    // first light that uses it: "gobo-0". The fourth has no picture and sits on no node, so its
    // "gobo-3" is written with an empty path but gets no LightGobo line.
    const char* const files[] = {"a.png", "b.png", "a.png", ""};
    FbxLight* lights[4];
    for (int i = 0; i < 4; ++i) {
        const std::string name = "L" + std::to_string(i);
        lights[i] = FbxLight::Create(mScene, name.c_str());
        lights[i]->FileName.Set(files[i]);
        lights[i]->DrawVolumetricLight.Set(i == 1);
        FbxNode* node = NewNode(name.c_str());
        // The reader looks up the nodes named in the LightGobo lines in its own table, and no
        // models are read here to fill it.
        mReaderImpl->AddObject(name.c_str(), node);
        if (i < 3) node->SetNodeAttribute(lights[i]);
    }
    const std::string text = WriteText([&](FbxWriterFbx5_Impl& writer) { writer.WriteGoboSection(*mScene); });
    // The empty path comes before "a.png" and "b.png", so the gobo of the last light opens the
    // section.
    EXPECT_EQ(text.find("Gobo:{\nVersion:250\nGoboName:\"gobo-3\"\nGoboPath:\"\"\n"), 0u) << text;
    EXPECT_NE(text.find("GoboName:\"gobo-1\"\nGoboPath:\"b.png\"\nDrawComponent:1,1,0\n"), std::string::npos)
        << text;
    EXPECT_NE(text.find("LightGobo:\"Model::L0\",\"gobo-0\"\nLightGobo:\"Model::L1\",\"gobo-1\"\n"
                        "LightGobo:\"Model::L2\",\"gobo-0\"\n"),
              std::string::npos)
        << text;
    // Each value is set to something the section must change: the first and third light have to be
    // switched back to false, and every picture has to be found again through its link.
    for (FbxLight* light : lights) {
        light->FileName.Set("");
        light->DrawVolumetricLight.Set(true);
    }
    // Two broken links follow the good ones: one names a node that doesn't exist, the other has no
    // gobo. Both must be passed over, and the second must not take away the picture that "L0"
    // already has.
    Read(text + "LightGobo: \"Model::L9\",\"gobo-0\"\nLightGobo: \"L0\"\n",
         [&](FbxReaderFbx5_Impl& reader) { reader.ReadGoboSection(*mScene); });
    for (int i = 0; i < 3; ++i) {
        EXPECT_STREQ(lights[i]->FileName.Get(), files[i]);
        EXPECT_EQ(lights[i]->DrawVolumetricLight.Get(), i == 1);
    }
}

// ---- Whole files

class Fbx5PicturesTest : public Fbx5FileTest, public testing::WithParamInterface<bool> {
protected:
    // The same records go through both encodings; a parameter of true means binary.
    void ReadInto(const std::string& records) { Read(records, GetParam() ? eBinary : eAscii); }
    // The picture on the node's only material.
    FbxFileTexture* PictureOf(const char* nodeName) {
        const FbxNode* node = Find(nodeName);
        // A null result also covers a missing node and a node with more than one material, so
        // callers assert on it before they use the picture.
        if (!node || node->GetMaterialCount() != 1) return nullptr;
        FbxObject* texture = node->GetMaterial(0)->RootProperty.Find("DiffuseColor").GetSrcObject();
        return texture && texture->Is<FbxFileTexture>() ? static_cast<FbxFileTexture*>(texture) : nullptr;
    }
};

INSTANTIATE_TEST_SUITE_P(Encodings, Fbx5PicturesTest, testing::Bool());

TEST_P(Fbx5PicturesTest, ModelsShareAPictureBesideTheFile) {
    // One triangle with its own copy of the material and texture. The last corner of a polygon is
    // stored as its negative minus one, so -3 closes the triangle at vertex 2. The final brace
    // closes the Model record that the caller opens in front of this text.
    const std::string body = R"(	GeometryVersion: 123
	Vertices: 0.0,0.0,0.0,1.0,0.0,0.0,1.0,1.0,0.0
	PolygonVertexIndex: 0,1,-3
	Material: "Material::Skin" { Diffuse: 1.0,0.5,0.0 }
	Texture: "Texture::Face" {
		Media: "Video::Face"
		Cropping: 1,2,3,4
	}
	MaterialAssignation: "AllSame"
	Materials: 0
	TextureMode: "ByModel"
}
)";
    mFolder.Write("face.png", "a face");
    // The texture has no file name itself, only the name of its medium, which leads to face.png
    // beside the document. The copies in "A" and "B" must end as one texture, and the camera,
    // which refers to it by name, must hold that same object.
    ReadInto(R"(Media: {
	Video: {
		Video: "Face" {
			Type: "Clip"
			Filename: "/nowhere/face.png"
			RelativeFilename: "face.png"
		}
	}
}
Model: "A" {
)" + body + "Model: \"B\" {\n" +
             body + R"(Model: "Eye" {
	Type: "Camera"
	Version: 190
	BackgroundTexture: "Texture::Face"
}
)");
    const FbxFileTexture* picture = PictureOf("A");
    ASSERT_TRUE(picture);
    EXPECT_EQ(PictureOf("B"), picture);
    EXPECT_EQ(mScene->GetTextureCount(), 1);
    EXPECT_EQ(Find("Eye")->GetCamera()->BackgroundTexture.GetSrcObject(), picture);
    EXPECT_EQ(picture->GetFileName(), mFolder / "face.png");
    EXPECT_EQ(picture->GetCroppingRight(), 2);
    EXPECT_EQ(static_cast<FbxSurfacePhong*>(Find("B")->GetMaterial(0))->Diffuse.Get(),
              FbxDouble3(1.0, 0.5, 0.0));
}

TEST_P(Fbx5PicturesTest, CamerasKeepThePictureBehindThemInNewerFiles) {
    // The camera names a medium directly and no texture, and the medium is listed after the model,
    // so it can't be resolved while the camera's record is being read. A file texture has to be
    // made for it, or there would be nothing to save and find again after reloading.
    ReadInto(R"(Model: "Eye" {
	Version: 194
	Type: "Camera"
	Version: 220
	Media: "Video::Sky"
}
Media: {
	Video: {
		Video: "Sky" {
			Type: "Clip"
			Filename: "/pictures/sky.png"
		}
	}
}
)");
    Saved(mScene, kBinaryFbx, "");
    const FbxNode* eye = Reloaded()->GetRootNode()->FindChild("Eye");
    ASSERT_TRUE(eye && eye->GetCamera());
    const auto* sky = eye->GetCamera()->BackgroundTexture.GetSrcObject<FbxFileTexture>();
    ASSERT_TRUE(sky);
    EXPECT_STREQ(sky->GetFileName(), "/pictures/sky.png");
}

// A take finds them by their names.
TEST_P(Fbx5PicturesTest, AnimatedMaterialsStayApartUnlessTheyHaveOneName) {
    // All five materials look the same, so only name and animation decide. The two animated
    // "Shared" become one, while "Other", also animated, stays because its name differs. "Still"
    // and "Quiet" aren't animated, so their names don't count and the first one stays. It isn't
    // merged with "Shared" either.
    std::string records;
    for (const char* name : {"Shared", "Shared", "Other", "Still", "Quiet"}) {
        const bool isAnimated = std::string(name) != "Still" && std::string(name) != "Quiet";
        // The length of the text so far serves as the model's name. It grows with each round, so
        // no two models get the same one.
        records += "Model: \"" + std::to_string(records.size()) + R"(" {
	GeometryVersion: 123
	Vertices: 0.0,0.0,0.0,1.0,0.0,0.0,1.0,1.0,0.0
	PolygonVertexIndex: 0,1,-3
	Material: ")" +
                   name + "\" {\nDiffuse: 1.0,0.5,0.0\n" +
                   (isAnimated ? "AnimatedProperty: \"Diffuse\"\n" : "AnimatedProperty:\n") +
                   "}\nMaterialAssignation: \"AllSame\"\nMaterials: 0\n}\n";
    }
    ReadInto(records);
    std::string names;
    for (const FbxSurfaceMaterial* material : mScene->GetSrcObjects<FbxSurfaceMaterial>())
        names += std::string(material->GetName()) + " ";
    EXPECT_EQ(names, "Shared Other Still ");
}

// Some files list their objects like newer ones. There the links name each material.
TEST_P(Fbx5PicturesTest, ReadsThemInTheLayoutWithDefinitions) {
    mFolder.Write("face.png", "a face");
    // Three materials are listed although the definitions count two, and the third must still be
    // read and linked. The picture's absolute path leads nowhere, so both the texture and the
    // video have to find it through RelativeFilename.
    ReadInto(R"(Definitions: {
	ObjectType: "Model" { Count: 2 }
	ObjectType: "Material" { Count: 2 }
	ObjectType: "Texture" { Count: 1 }
	ObjectType: "Video" { Count: 1 }
}
Objects: {
	Model: "Model::A","Null" { Type: "Null" }
	Model: "Model::B","Null" { Type: "Null" }
	Material: "Material::One","" {
		ShadingModel: "Lambert"
		MultiLayer: 1
	}
	Material: "Material::Two","" { ShadingModel: "phong" }
	Material: "Material::Three","" { ShadingModel: "phong" }
	Texture: "Texture::Face","TextureVideoClip" {
		TextureName: "Texture::Face"
		Media: "Video::Face"
		FileName: "/nowhere/face.png"
		RelativeFilename: "face.png"
		Cropping: 1,2,3,4
	}
	Video: "Video::Face","Clip" {
		Version: 101
		OriginalFilename: "original.png"
		Properties: {
			Version: 100
			Path: "/nowhere/face.png"
		}
		UseMipMap: 1
		RelativeFilename: "face.png"
	}
}
Connections: {
	Connect: "OO","Model::A","Model::Scene"
	Connect: "OO","Model::B","Model::Scene"
	Connect: "OO","Material::One","Model::A"
	Connect: "OO","Material::Two","Model::B"
	Connect: "OO","Material::Three","Model::B"
	Connect: "OP","Texture::Face","Material::One","DiffuseColor"
	Connect: "OO","Video::Face","Texture::Face"
}
)");
    const FbxFileTexture* picture = PictureOf("A");
    ASSERT_TRUE(picture);
    EXPECT_EQ(picture->GetFileName(), mFolder / "face.png");
    EXPECT_EQ(picture->GetCroppingTop(), 3);
    // "Two" and "Three" differ by name alone and aren't animated, yet both stay, unlike in the
    // flat layout, because each link names its own material.
    EXPECT_EQ(Find("B")->GetMaterialCount(), 2);
    // The cast relies on the reader making a phong material even when the shading model says
    // "Lambert". That text is kept in lower case.
    const auto* material = static_cast<const FbxSurfacePhong*>(Find("A")->GetMaterial(0));
    EXPECT_TRUE(material->MultiLayer.Get());
    EXPECT_STREQ(material->ShadingModel.Get(), "lambert");
    EXPECT_EQ(material->Diffuse.Get(), FbxSurfaceLambert::sDiffuseDefault);
    const FbxVideo* video = mScene->GetVideo(0);
    ASSERT_TRUE(video);
    EXPECT_EQ(std::string(video->GetFileName()), mFolder / "face.png");
    EXPECT_STREQ(video->GetOriginalFilename(), "original.png");
    EXPECT_TRUE(video->ImageTextureGetMipMap());
}

}  // namespace
}  // namespace fbxsdk
