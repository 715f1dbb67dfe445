// Materials, textures and what links them, in their records and on the road through a file.

#include <filesystem>
#include <regex>
#include <set>
#include <sstream>

#include "fbxsdk/document/fbxthumbnail.h"
#include "fbxsdk/document/fbxvideo.h"
#include "fbxsdk/fileio/fbxembeddedfilecallback.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/nodes/fbxlight.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/shading/fbxbindingoperator.h"
#include "fbxsdk/shading/fbxbindingtable.h"
#include "fbxsdk/shading/fbxfiletexture.h"
#include "fbxsdk/shading/fbximplementation.h"
#include "fbxsdk/shading/fbxlayeredtexture.h"
#include "fbxsdk/shading/fbxproceduraltexture.h"
#include "fbxsdk/shading/fbxsurfacephong.h"
#include "tests/fbxsdk/fileio/fbx/fbx7/fbx7filetest.h"
#include "tests/fbxsdk/fileio/fbx/fbx7/fbx7recordtest.h"
#include "tests/support/changecounter.h"
#include "tests/support/recorddump.h"

namespace fbxsdk {
namespace {

// ---- Single records

class Fbx7ShadingRecordTest : public Fbx7RecordTest {
protected:
    // The records come back as compact text, without blanks or tabs after the colons, as in
    // "Version:102". The strings expected below are spelled that way, while the records given to
    // the reader may have blanks.
    template <class T>
    std::string Write(T* object) {
        return WriteText([&](FbxWriterFbx7_Impl& writer) { writer.WriteFbxObject(object); });
    }
    // The pointer stays null when the reader makes no material, so a caller that expects one to be
    // refused can test for null. Without a subType, the ShadingModel record alone decides on the
    // class.
    FbxSurfaceMaterial* ReadMaterial(const std::string& records, const char* subType = "") {
        FbxSurfaceMaterial* material = nullptr;
        ReadText(records, [&](FbxReaderFbx7_Impl& reader) {
            material = reader.ReadSurfaceMaterial("material", subType, nullptr);
        });
        return material;
    }
    static bool Has(const std::string& text, const std::string& part) {
        return text.find(part) != std::string::npos;
    }
};

// The older channels hold a colour already multiplied by its factor, where the newer properties
// keep the two apart. Here 0.5 * 0.5 gives the 0.25 expected for the four colours.
TEST_F(Fbx7ShadingRecordTest, MaterialCarriesItsOlderChannels) {
    FbxSurfacePhong* material = FbxSurfacePhong::Create(mScene, "skin");
    const FbxDouble3 grey(0.5, 0.5, 0.5);
    for (FbxPropertyT<FbxDouble3>* color :
         {&material->Emissive, &material->Ambient, &material->Diffuse, &material->Specular})
        color->Set(grey);
    for (FbxPropertyT<double>* factor : {&material->EmissiveFactor, &material->AmbientFactor,
                                         &material->DiffuseFactor, &material->SpecularFactor})
        factor->Set(0.5);
    // Opacity runs the other way round from TransparencyFactor: with a white transparent colour
    // and a factor of 0.25, 1 - 0.25 is written as 0.75.
    material->TransparentColor.Set(FbxDouble3(1.0, 1.0, 1.0));
    material->TransparencyFactor.Set(0.25);
    material->Reflection.Set(FbxDouble3(1.0, 1.0, 1.0));
    material->ReflectionFactor.Set(0.5);
    // Taken before the write, to compare with the count after it: the older channels belong in the
    // record, but mustn't stay on the material as new properties.
    const int propertyCount = material->GetFlatPropertyCount();

    const std::string text = Write(material);
    EXPECT_TRUE(Has(text, "Version:102\nShadingModel:\"phong\"\nMultiLayer:0\n")) << text;
    for (const char* name : {"Emissive", "Ambient", "Diffuse", "Specular"})
        EXPECT_TRUE(
            Has(text, "P:\"" + std::string(name) + "\",\"Vector3D\",\"Vector\",\"\",0.25,0.25,0.25\n"))
            << name << "\n"
            << text;
    // Shininess isn't set above, so the 20 is the default of the class.
    EXPECT_TRUE(Has(text,
                    "P:\"Shininess\",\"double\",\"Number\",\"\",20\n"
                    "P:\"Opacity\",\"double\",\"Number\",\"\",0.75\n"
                    "P:\"Reflectivity\",\"double\",\"Number\",\"\",0.25\n"))
        << text;
    EXPECT_EQ(material->GetFlatPropertyCount(), propertyCount);

    // A material of the base class has no colours to derive older channels from, so it gets the
    // shading model "unknown" and no such lines at all.
    const std::string plain = Write(FbxSurfaceMaterial::Create(mScene, "plain"));
    EXPECT_TRUE(Has(plain, "ShadingModel:\"unknown\"\nMultiLayer:0\n")) << plain;
    EXPECT_FALSE(Has(plain, "Diffuse")) << plain;
}

// Materials from files mostly have these properties themselves, with textures and keys on them.
TEST_F(Fbx7ShadingRecordTest, MaterialKeepsPropertiesNamedLikeOlderChannels) {
    // This "Diffuse" is a property added by hand. It is separate from the member Diffuse that
    // every FbxSurfaceLambert has, and only shares its name with the older channel.
    FbxSurfaceLambert* material = FbxSurfaceLambert::Create(mScene, "skin");
    FbxProperty diffuse = FbxProperty::Create(material, FbxDouble3DT, "Diffuse");
    diffuse.Set(FbxDouble3(1.0, 2.0, 3.0));
    FbxFileTexture* texture = FbxFileTexture::Create(mScene, "texture");
    diffuse.ConnectSrcObject(texture);
    // A string can't take the number that the older channel would hold, so the property is written
    // as it stands, with its own type and text.
    FbxProperty opacity = FbxProperty::Create(material, FbxStringDT, "Opacity");
    opacity.Set("much");

    const std::string text = Write(material);
    // The record carries 0.8, the default of the material's own diffuse colour, and not the 1, 2,
    // 3 of the added property. That way the older channel agrees with the one that the class uses.
    EXPECT_TRUE(Has(text, "P:\"Diffuse\",\"Vector3D\",\"Vector\",\"\",0.8,0.8,0.8\n")) << text;
    EXPECT_TRUE(Has(text, "P:\"Opacity\",\"KString\",\"\",\"\",\"much\"\n")) << text;
    // The write has to leave the added property as it was: the same property, with its value and
    // its texture. Removing and recreating it would lose the connection.
    EXPECT_EQ(material->RootProperty.Find("Diffuse"), diffuse);
    EXPECT_EQ(diffuse.Get<FbxDouble3>(), FbxDouble3(1.0, 2.0, 3.0));
    EXPECT_TRUE(diffuse.IsConnectedSrcObject(texture));
    // Nothing called "Emissive" was there before the write, so nothing may be there after it.
    EXPECT_FALSE(material->RootProperty.Find("Emissive").IsValid());
}

// Comparing property counts before and after can't show a property that was added and removed
// again, or a value that was changed and put back. A listener hears of those, and a host would
// take them for edits by the user.
TEST_F(Fbx7ShadingRecordTest, ListenersHearNothingOfAWrite) {
    FbxSurfacePhong* material = FbxSurfacePhong::Create(mScene, "skin");
    int heard = 0;
    material->AddListener(*new ChangeCounter(heard));
    Write(material);
    EXPECT_EQ(heard, 0);
}

// They have one number for it, and mostly no colour.
TEST_F(Fbx7ShadingRecordTest, OldMaterialsAreAsClearAsTheySay) {
    const std::string opacity = "P: \"Opacity\", \"double\", \"Number\", \"\",0.25\n";
    const std::string color = "P: \"TransparentColor\", \"Color\", \"\", \"A\",";
    // Opacity 0.25 becomes the factor 1 - 0.25 = 0.75. Without a colour in the record white is
    // assumed, as a black one would cancel the factor; a colour that is given stays, even black.
    // Without an opacity the factor is 0, whatever the colour.
    const struct {
        std::string mProperties;
        FbxDouble3 mColor;
        double mFactor;
    } cases[] = {{opacity, {1.0, 1.0, 1.0}, 0.75},
                 {opacity + color + "0,0,0\n", {0.0, 0.0, 0.0}, 0.75},
                 {color + "1,0,1\n", {1.0, 0.0, 1.0}, 0.0},
                 {"", {0.0, 0.0, 0.0}, 0.0}};
    for (const auto& expected : cases) {
        SCOPED_TRACE(expected.mProperties);
        // The cast holds because these records name no shading model, and such a material is read
        // as a phong one.
        const auto* glass = static_cast<FbxSurfacePhong*>(
            ReadMaterial("Version: 101\nProperties70: {\n" + expected.mProperties + "}\n"));
        EXPECT_EQ(glass->TransparentColor.Get(), expected.mColor);
        EXPECT_EQ(glass->TransparencyFactor.Get(), expected.mFactor);
        // Being transparent mustn't spill over into the reflection, which none of the records
        // mention.
        EXPECT_EQ(glass->Reflection.Get(), FbxSurfacePhong::sReflectionDefault);
    }
}

TEST_F(Fbx7ShadingRecordTest, ShadingModelNamesTheClass) {
    // With neither a shading model nor a subtype, phong is the fallback. "blinn" has no class of
    // its own here and lands there too.
    EXPECT_TRUE(ReadMaterial("")->Is<FbxSurfacePhong>());
    EXPECT_TRUE(ReadMaterial("ShadingModel: \"blinn\"\n")->Is<FbxSurfacePhong>());
    const FbxSurfaceMaterial* lambert = ReadMaterial("ShadingModel: \"lambert\"\nMultiLayer: 1\n");
    EXPECT_TRUE(lambert->Is<FbxSurfaceLambert>());
    // FbxSurfacePhong derives from FbxSurfaceLambert, so the check for lambert alone would also
    // pass for a phong material.
    EXPECT_FALSE(lambert->Is<FbxSurfacePhong>());
    EXPECT_TRUE(lambert->MultiLayer.Get());
    // The subtype of the object decides when the record has no ShadingModel.
    EXPECT_TRUE(ReadMaterial("", "Lambert")->Is<FbxSurfaceLambert>());
    // A model without a class keeps its name, so that it can be written again as it was.
    EXPECT_STREQ(ReadMaterial("ShadingModel: \"toon\"\n")->ShadingModel.Get(), "toon");
    // The writer puts "unknown" in lower case, while the property is expected to hold it
    // capitalised after reading.
    EXPECT_STREQ(ReadMaterial("ShadingModel: \"unknown\"\n")->ShadingModel.Get(), "Unknown");
    // A class that is no material's isn't made at all.
    const int sceneCount = static_cast<int>(FbxScene::ClassId.GetInstanceRef());
    // The null alone wouldn't show a scene that was made and left behind, which is why the
    // instances of the class are counted as well.
    EXPECT_EQ(ReadMaterial("ShadingModel: \"FbxScene\"\n"), nullptr);
    EXPECT_EQ(static_cast<int>(FbxScene::ClassId.GetInstanceRef()), sceneCount);
}

// The same properties are read under two versions. Up to 101 the older channels are what counts,
// from 102 on the newer properties are, and the older ones are there for other programs.
TEST_F(Fbx7ShadingRecordTest, OlderChannelsCountInOlderRecords) {
    const std::string records =
        "ShadingModel: \"phong\"\nProperties70:  {\n"
        "P: \"Diffuse\", \"Vector3D\", \"Vector\", \"\",0.2,0.4,0.6\n"
        "P: \"Opacity\", \"double\", \"Number\", \"\",0.75\nP: \"Shininess\", \"double\", \"Number\", "
        "\"\",7\n"
        "P: \"DiffuseFactor\", \"Number\", \"\", \"A\",0.5\n}\n";
    auto* older = static_cast<FbxSurfacePhong*>(ReadMaterial("Version: 101\n" + records));
    EXPECT_EQ(older->Diffuse.Get(), FbxDouble3(0.2, 0.4, 0.6));
    // The 0.5 in the record is passed over: "Diffuse" already includes the factor, and applying it
    // again would turn 0.2, 0.4, 0.6 into 0.1, 0.2, 0.3.
    EXPECT_EQ(older->DiffuseFactor.Get(), 1.0);
    // 1 - 0.75. These numbers have exact binary forms, so they can be compared without a
    // tolerance.
    EXPECT_EQ(older->TransparencyFactor.Get(), 0.25);
    EXPECT_EQ(older->Shininess.Get(), 7.0);
    auto* newer = static_cast<FbxSurfacePhong*>(ReadMaterial("Version: 102\n" + records));
    // "Diffuse" is ignored in a newer record, and as the newer colour isn't in it, the default of
    // 0.8 remains. The factor is there and is taken.
    EXPECT_EQ(newer->Diffuse.Get(), FbxDouble3(0.8, 0.8, 0.8));
    EXPECT_EQ(newer->DiffuseFactor.Get(), 0.5);
}

TEST_F(Fbx7ShadingRecordTest, TemplatesHoldWhatNewerRecordsLeaveOut) {
    auto* values = FbxSurfacePhong::Create(mManager, "Template");
    mManager->UnregisterObject(values);
    const FbxDouble3 red(1, 0, 0), grey(0.8, 0.8, 0.8);
    values->Diffuse.Set(red);
    // A name that contradicts the class of the template, to show that the shading model isn't
    // among the values taken from it.
    values->ShadingModel.Set("Lambert");
    // Templates are looked up by class. Only phong materials have one here, so a lambert material
    // has to do without.
    mReaderImpl->mTemplates.AddClassId(FbxSurfacePhong::ClassId, values);
    // Cast to lambert, the base that has Diffuse, because the last of the records below makes a
    // material that isn't a phong one.
    const auto read = [this](const char* records) {
        return static_cast<FbxSurfaceLambert*>(ReadMaterial(records));
    };
    EXPECT_EQ(read("Version: 102\n")->Diffuse.Get(), red);
    EXPECT_STREQ(read("Version: 102\n")->ShadingModel.Get(), "Phong");
    // A record of version 101 ignores the template and falls back on the default of the class.
    EXPECT_EQ(read("Version: 101\n")->Diffuse.Get(), grey);
    // The template is for the derived class, and isn't used for its base.
    EXPECT_EQ(read("Version: 102\nShadingModel: \"lambert\"\n")->Diffuse.Get(), grey);
}

TEST_F(Fbx7ShadingRecordTest, FileTexture) {
    FbxFileTexture* texture = FbxFileTexture::Create(mScene, "wood");
    texture->SetFileName("/pictures/wood.png");
    texture->SetRelativeFileName("wood.png");
    texture->SetMediaName("Video::clip");
    texture->SetUVTranslation(FbxVector2(0.5, 0.25));
    texture->SetAlphaSource(FbxTexture::eBlack);
    // The arguments are left, top, right, bottom, but the record holds left, right, top, bottom.
    // So 1, 3, 2, 4 here is written as 1,2,3,4.
    texture->SetCropping(1, 3, 2, 4);
    EXPECT_TRUE(Has(Write(texture),
                    "Media:\"Video::clip\"\nFileName:\"/pictures/wood.png\"\nRelativeFilename:\"wood.png\"\n"
                    "ModelUVTranslation:0.5,0.25\nModelUVScaling:1,1\n"
                    "Texture_Alpha_Source:\"Alpha_Black\"\nCropping:1,2,3,4\n"))
        << Write(texture);

    // Read into the same texture, so a value that the reader skips would show as the one set
    // above: "wood" instead of "oak", or a scaling of 1,1 instead of 2,3.
    ReadText(
        "TextureName: \"Texture::oak\"\nMedia: \"Video::clip\"\nFileName: \"/nowhere/oak.png\"\n"
        "RelativeFilename: \"oak.png\"\nModelUVScaling: 2,3\nTexture_Alpha_Source: \"RGB_Intensity\"\n"
        "Cropping: 1,2,3,4\n",
        [&](FbxReaderFbx7_Impl& reader) { reader.ReadFileTexture(texture); });
    // The prefixes "Texture::" and "Video::" tell the kind of object in the file and are no part
    // of the names in memory.
    EXPECT_STREQ(texture->GetName(), "oak");
    EXPECT_STREQ(texture->GetMediaName(), "clip");
    // The name is kept although no such file exists, as the reader of the record has no better
    // one.
    EXPECT_STREQ(texture->GetFileName(), "/nowhere/oak.png");
    EXPECT_EQ(texture->GetUVScaling(), FbxVector2(2.0, 3.0));
    EXPECT_EQ(texture->GetAlphaSource(), FbxTexture::eRGBIntensity);
    EXPECT_EQ(texture->GetCroppingLeft(), 1);
    EXPECT_EQ(texture->GetCroppingRight(), 2);
    EXPECT_EQ(texture->GetCroppingTop(), 3);
    EXPECT_EQ(texture->GetCroppingBottom(), 4);
}

TEST_F(Fbx7ShadingRecordTest, LayeredTextureWithImpossibleSettings) {
    FbxLayeredTexture* texture = FbxLayeredTexture::Create(mScene, "layers");
    // Three modes and four alphas: the modes set the number of inputs, and the surplus alpha 0.5
    // is dropped.
    ReadText("BlendModes: 0,31,-1\nAlphas: 1.5,-0.5,0.25,0.5\n",
             [&](FbxReaderFbx7_Impl& reader) { reader.ReadLayeredTexture(texture); });
    // The error is reported, yet the texture is still filled with usable values, so the rest of a
    // file can be read.
    EXPECT_EQ(mStatus.GetCode(), FbxStatus::eInvalidParameter);
    ASSERT_EQ(texture->GetInputDataCount(), 3);
    // 31 and -1 lie outside the blend modes and both become mode 5. Alphas are clamped to the
    // range from 0 to 1 instead: 1.5 to 1, -0.5 to 0, and 0.25 stays.
    constexpr int kModes[] = {0, 5, 5};
    constexpr double kAlphas[] = {1.0, 0.0, 0.25};
    for (int i = 0; i < 3; ++i) {
        FbxLayeredTexture::EBlendMode mode;
        double alpha;
        EXPECT_TRUE(texture->GetTextureBlendMode(i, mode) && texture->GetTextureAlpha(i, alpha));
        EXPECT_EQ(mode, kModes[i]);
        EXPECT_EQ(alpha, kAlphas[i]);
    }
}

// ---- Whole scenes

class Fbx7ShadingTest : public Fbx7FileTest {
protected:
    // Only the absolute name is set. The relative one is left to the export, which the tests
    // further down rely on.
    FbxFileTexture* NewTexture(const char* name, const std::string& fileName) {
        FbxFileTexture* texture = FbxFileTexture::Create(mScene, name);
        texture->SetFileName(fileName.c_str());
        return texture;
    }

    // The scene shared by the tests of whole files. It has the cases that are easily lost on the
    // way: an object used more than once, a shading model without a class, a file that doesn't
    // exist and a texture that has no file at all.
    void BuildSurfaces() {
        FbxSurfacePhong* skin = FbxSurfacePhong::Create(mScene, "Skin");
        skin->Diffuse.Set(FbxDouble3(0.9, 0.7, 0.6));
        FbxSurfaceLambert* cloth = FbxSurfaceLambert::Create(mScene, "Cloth");
        FbxSurfaceMaterial* toon = FbxSurfaceMaterial::Create(mScene, "Toon");
        toon->ShadingModel.Set("toon");
        FbxNode* body = NewNode("Body", mScene->GetRootNode());
        FbxNode* hand = NewNode("Hand", body);
        // Skin takes the first and the last slot of the body, and also goes on the hand. Slots
        // refer to materials by index, so a file that merged the repeated one would shift the
        // others.
        for (FbxSurfaceMaterial* material :
             {static_cast<FbxSurfaceMaterial*>(skin), toon, static_cast<FbxSurfaceMaterial*>(cloth),
              static_cast<FbxSurfaceMaterial*>(skin)})
            body->AddMaterial(material);
        hand->AddMaterial(skin);

        // Wood is really on the disk, in the folder that the scenes are exported to; rust isn't
        // anywhere, so its names can't be worked out again and have to survive as they are.
        FbxFileTexture* wood = NewTexture("Wood", mFolder.Write("wood.png", "wood"));
        FbxFileTexture* rust = NewTexture("Rust", "/nowhere/rust.png");
        rust->SetRelativeFileName("pictures/rust.png");
        rust->SetCropping(1, 2, 3, 4);
        rust->SetMappingType(FbxTexture::eBox);
        FbxProceduralTexture* noise = FbxProceduralTexture::Create(mScene, "Noise");
        noise->SetBlob(FbxBlob("noise", 5));
        FbxLayeredTexture* layers = FbxLayeredTexture::Create(mScene, "Layers");
        double alpha = 0.125;
        // Wood comes twice, so there are four inputs from three textures. The alphas double from
        // 0.125 to 1, powers of two that can be compared exactly, and the modes go from 10 to 13,
        // so a mixed-up order shows.
        for (FbxTexture* input : {static_cast<FbxTexture*>(wood), static_cast<FbxTexture*>(noise),
                                  static_cast<FbxTexture*>(rust), static_cast<FbxTexture*>(wood)}) {
            // Connecting comes first: it adds the entry for the input's mode and alpha, and the
            // new entry is the last one.
            layers->ConnectSrcObject(input);
            const int index = layers->GetInputDataCount() - 1;
            layers->SetTextureBlendMode(index, static_cast<FbxLayeredTexture::EBlendMode>(10 + index));
            layers->SetTextureAlpha(index, alpha);
            alpha *= 2.0;
        }
        skin->Diffuse.ConnectSrcObject(layers);
        cloth->Bump.ConnectSrcObject(rust);
    }
};

// The versions asked of the export, for the tests that go through all of them.
constexpr const char* kVersions[] = {"FBX200602_MB75", "FBX200608", "FBX200611", "FBX200900", "FBX200900v7",
                                     "FBX201000",      "FBX201100", "FBX201200", "FBX201300", "FBX201400",
                                     "FBX201600",      "FBX201800", "FBX201900", "FBX202000"};

TEST_F(Fbx7ShadingTest, SurfacesComeBack) {
    BuildSurfaces();
    for (const char* format : {kBinaryFbx, kAsciiFbx, kEncryptedFbx}) {
        for (const char* version : kVersions) {
            SCOPED_TRACE(std::string(format) + " " + version);
            ASSERT_TRUE(Export(mScene, mFolder / "surfaces.fbx", format, version));
            // A new scene for every pass, destroyed at its end, so that the lookups by name can't
            // find objects of an earlier file.
            FbxScene* scene = NewScene("Back");
            const Result result = Import(scene, mFolder / "surfaces.fbx");
            ASSERT_TRUE(result) << result;
            // Only FBX201100 has expectations of its own. The names before it in the list are held
            // to the same results as the newest version.
            const bool isOldest = std::string(version) == "FBX201100";

            const FbxNode* body = scene->FindNodeByName("Body");
            ASSERT_EQ(body->GetMaterialCount(), 4);
            // Comparing pointers shows that the shared material came back as one object, and not
            // as equal copies.
            EXPECT_EQ(body->GetMaterial(0), body->GetMaterial(3));
            EXPECT_EQ(body->GetMaterial(0), scene->FindNodeByName("Hand")->GetMaterial(0));
            EXPECT_STREQ(body->GetMaterial(1)->ShadingModel.Get(), "toon");
            ASSERT_TRUE(body->GetMaterial(0)->Is<FbxSurfacePhong>());
            const auto* skin = static_cast<FbxSurfacePhong*>(body->GetMaterial(0));
            EXPECT_EQ(skin->Diffuse.Get(), FbxDouble3(0.9, 0.7, 0.6));

            const auto* layers = skin->Diffuse.GetSrcObject<FbxLayeredTexture>();
            ASSERT_TRUE(layers);
            // In FBX201100 the procedural texture is left out, and its input goes with it.
            const int inputCount = isOldest ? 3 : 4;
            ASSERT_EQ(layers->GetSrcObjectCount<FbxTexture>(), inputCount);
            ASSERT_EQ(layers->GetInputDataCount(), inputCount);
            // The wood texture at both ends of the inputs has to be one object connected twice.
            EXPECT_EQ(layers->GetSrcObject<FbxTexture>(0), layers->GetSrcObject<FbxTexture>(inputCount - 1));
            FbxLayeredTexture::EBlendMode mode;
            double alpha;
            EXPECT_TRUE(layers->GetTextureBlendMode(inputCount - 1, mode));
            // 10 + 3, the mode of the fourth input. With three inputs left it is still that of the
            // last one, so the mode of the missing texture is taken out from the middle and not
            // cut off at the end.
            EXPECT_EQ(mode, 13);
            EXPECT_TRUE(layers->GetTextureAlpha(1, alpha));
            EXPECT_EQ(alpha, isOldest ? 1.0 : 0.25);

            const auto* wood = static_cast<FbxFileTexture*>(scene->GetTexture("Wood"));
            EXPECT_EQ(std::string(wood->GetFileName()), mFolder / "wood.png");
            // Nobody set this name. It comes from where the picture lies relative to the exported
            // file, which is the same folder.
            EXPECT_STREQ(wood->GetRelativeFileName(), "wood.png");
            const auto* rust = static_cast<FbxFileTexture*>(scene->GetTexture("Rust"));
            EXPECT_STREQ(rust->GetFileName(), "/nowhere/rust.png");
            EXPECT_STREQ(rust->GetRelativeFileName(), "pictures/rust.png");
            EXPECT_EQ(rust->GetCroppingBottom(), 4);
            EXPECT_EQ(rust->GetMappingType(), FbxTexture::eBox);
            // BuildSurfaces makes no video. The road through the file adds one for the texture,
            // even when its picture doesn't exist.
            EXPECT_TRUE(rust->GetSrcObject<FbxVideo>());
            const auto* noise = static_cast<FbxProceduralTexture*>(scene->GetTexture("Noise"));
            EXPECT_EQ(noise != nullptr, !isOldest);
            EXPECT_TRUE(!noise || noise->GetBlob() == FbxBlob("noise", 5));
            scene->Destroy();
        }
    }
}

// The records in an order that doesn't depend on that of the objects in the scene.
std::multiset<std::string> GetLines(const std::string& dump) {
    // A multiset, as a plain set would hide a record that is written twice or lost once.
    std::multiset<std::string> lines;
    std::istringstream text(dump);
    // Numbers after "#" are reduced to the bare sign, so "#12" and "#7" compare as equal. They can
    // differ between two scenes with the same content.
    for (std::string line; std::getline(text, line);)
        lines.insert(std::regex_replace(line, std::regex("#[0-9]+"), "#"));
    return lines;
}

TEST_F(Fbx7ShadingTest, AnUnknownShadingModelKeepsItsChannels) {
    FbxSurfacePhong* toon = FbxSurfacePhong::Create(mScene, "Hero");
    toon->ShadingModel.Set("Toon");
    toon->Diffuse.ConnectSrcObject(FbxFileTexture::Create(mScene, "Skin"));
    for (const char* format : {kBinaryFbx, kAsciiFbx}) {
        SCOPED_TRACE(format);
        // Saved has to come before Reloaded, which takes no arguments and reads back what was
        // saved last.
        Saved(mScene, format, "");
        const auto* read = Reloaded()->GetSrcObject<FbxSurfaceMaterial>();
        ASSERT_TRUE(read);
        EXPECT_STREQ(read->ShadingModel.Get(), "Toon");
        // Looked up by name and not through a cast to phong, since no class belongs to "Toon" and
        // the object read may be a plain FbxSurfaceMaterial. The channels then have to be there as
        // properties of their own.
        const FbxProperty diffuse = read->RootProperty.Find(FbxSurfaceMaterial::sDiffuse);
        EXPECT_EQ(diffuse.Get<FbxDouble3>(), toon->Diffuse.Get());
        // The texture hangs on the property and not on the material, so it's lost if the property
        // isn't made before the connections are.
        EXPECT_EQ(diffuse.GetSrcObjectCount<FbxFileTexture>(), 1);
        // The default of the phong class that was written. A plain material has no such default
        // and can only have it from the file.
        EXPECT_EQ(read->RootProperty.Find(FbxSurfaceMaterial::sShininess).Get<double>(), 20.0);
    }
}

TEST_F(Fbx7ShadingTest, FilesStayTheSameFromTheFirstOn) {
    BuildSurfaces();
    const std::string path = mFolder / "surfaces.fbx";
    // Both exports of a pass go to the same path, so the dump is taken as text right away, before
    // the next export overwrites the file.
    const auto dump = [&](FbxScene* scene, const char* version) {
        EXPECT_TRUE(Export(scene, path, kBinaryFbx, version));
        return RecordDump::File(path);
    };
    const std::string original = dump(mScene, "FBX202000");
    for (const char* version : kVersions) {
        SCOPED_TRACE(version);
        const std::string first = dump(mScene, version);
        FbxScene* scene = NewScene("Scene");
        ASSERT_TRUE(Import(scene, path));
        // Loading and saving again must add, drop and change nothing. Only the order of the
        // records and their numbers may differ.
        EXPECT_EQ(GetLines(first), GetLines(dump(scene, version)));
        scene->Destroy();
    }
    // The exports to all those versions mustn't have altered the scene. It's the same scene with
    // the same order, so here the dumps are compared as they are, numbers included.
    EXPECT_EQ(original, dump(mScene, "FBX202000"));
}

// Old programs keep materials and textures in the layers of a geometry alone; files, on its nodes.
TEST_F(Fbx7ShadingTest, LayersHandTheirsToTheNodes) {
    FbxMesh* mesh = FbxMesh::Create(mScene, "mesh");
    mesh->InitControlPoints(3);
    mesh->BeginPolygon();
    for (int i = 0; i < 3; ++i)
        mesh->AddPolygon(i);
    mesh->EndPolygon();
    FbxNode* node = NewNode("node", mScene->GetRootNode());
    node->SetNodeAttribute(mesh);
    // Material and texture go into the layer alone; the node isn't given either of them, which is
    // the state that the older programs leave.
    FbxLayer* layer = mesh->GetLayer(mesh->CreateLayer());
    auto* materials = FbxLayerElementMaterial::Create(mesh, "");
    // One entry stands for the whole mesh, taken directly from the array without indices.
    materials->SetMappingMode(FbxLayerElement::eAllSame);
    materials->SetReferenceMode(FbxLayerElement::eDirect);
    materials->GetDirectArray().Add(FbxSurfacePhong::Create(mScene, "Skin"));
    layer->SetMaterials(materials);
    auto* textures = FbxLayerElementTexture::Create(mesh, "");
    textures->SetMappingMode(FbxLayerElement::eAllSame);
    textures->SetReferenceMode(FbxLayerElement::eDirect);
    textures->GetDirectArray().Add(NewTexture("Wood", "/nowhere/wood.png"));
    layer->SetTextures(FbxLayerElement::eTextureDiffuse, textures);
    ASSERT_TRUE(Export(mScene, mFolder / "layers.fbx"));
    FbxScene* scene = NewScene("Back");
    ASSERT_TRUE(Import(scene, mFolder / "layers.fbx"));
    const FbxNode* back = scene->GetRootNode()->GetChild(0);
    ASSERT_TRUE(back);
    ASSERT_EQ(back->GetMaterialCount(), 1);
    EXPECT_STREQ(back->GetMaterial(0)->GetName(), "Skin");
    // The texture ends up connected to the node itself, beside the material and not on one of its
    // properties.
    EXPECT_TRUE(back->IsConnectedSrcObject(scene->GetTexture("Wood")));
    ExpectSameAfterLoads(kBinaryFbx, "FBX202000");
}

// A reference clone reads the values of its original, also after both went through a file.
TEST_F(Fbx7ShadingTest, ClonesKeepWhatDiffers) {
    FbxSurfacePhong* skin = FbxSurfacePhong::Create(mScene, "Skin");
    // MultiLayer, the alpha source and the cropping have records of their own outside the property
    // list, so they need separate care to be inherited by a clone.
    skin->MultiLayer.Set(true);
    skin->Shininess.Set(3.0);
    auto* twin = static_cast<FbxSurfacePhong*>(skin->Clone(FbxObject::eReferenceClone, mScene));
    twin->SetName("Twin");
    // The only value in which the twin differs. All else has to come from the original after
    // loading too.
    twin->Diffuse.Set(FbxDouble3(1.0, 0.0, 0.0));
    FbxFileTexture* wood = NewTexture("Wood", "/nowhere/wood.png");
    wood->SetAlphaSource(FbxTexture::eBlack);
    wood->SetCropping(1, 2, 3, 4);
    auto* copy = static_cast<FbxFileTexture*>(wood->Clone(FbxObject::eReferenceClone, mScene));
    copy->SetName("Copy");
    // The same numbers as the original has, but set on the copy itself.
    copy->SetCropping(1, 2, 3, 4);
    ASSERT_TRUE(Export(mScene, mFolder / "clones.fbx"));
    FbxScene* scene = NewScene("Back");
    ASSERT_TRUE(Import(scene, mFolder / "clones.fbx"));

    const auto* back = static_cast<FbxSurfacePhong*>(scene->GetMaterial("Twin"));
    ASSERT_TRUE(back);
    // Without this link the values below could just as well be copies, and a later change of the
    // original wouldn't reach the twin.
    EXPECT_EQ(back->GetReferenceTo(), scene->GetMaterial("Skin"));
    EXPECT_TRUE(back->MultiLayer.Get());
    EXPECT_EQ(back->Shininess.Get(), 3.0);
    EXPECT_EQ(back->Diffuse.Get(), FbxDouble3(1.0, 0.0, 0.0));
    const auto* texture = static_cast<FbxFileTexture*>(scene->GetTexture("Copy"));
    ASSERT_TRUE(texture);
    EXPECT_STREQ(texture->GetFileName(), "/nowhere/wood.png");
    EXPECT_EQ(texture->GetAlphaSource(), FbxTexture::eBlack);
    // The second argument of SetCropping is the top.
    EXPECT_EQ(texture->GetCroppingTop(), 2);
}

TEST_F(Fbx7ShadingTest, ShadersComeBack) {
    FbxSurfacePhong* skin = FbxSurfacePhong::Create(mScene, "Skin");
    auto* shader = FbxImplementation::Create(mScene, "Shader");
    skin->AddImplementation(shader);
    // The root table is found by this name, so it has to match the one given to AddNewTable below.
    shader->RootBindingName.Set("root");
    // Both the table and the operator refer to this constant by name, and get their 0.5 from it.
    FbxProperty::Create(shader->GetConstants(), FbxFloatDT, "half").Set(0.5f);
    FbxBindingTable* table = shader->AddNewTable("root", "shader");
    table->DescAbsoluteURL.Set("/nowhere/shader.xml");
    FbxBindingOperator* add = shader->AddNewBindingOperator("sum", "AddOp");
    for (FbxBindingTableBase* bindings :
         {static_cast<FbxBindingTableBase*>(table), static_cast<FbxBindingTableBase*>(add)}) {
        for (const char* input : {"X", "Y"}) {
            FbxBindingTableEntry& entry = bindings->AddNewEntry();
            entry.SetDestination(input);
            // The view works on the source side of the entry and creates what it needs there, as a
            // new entry doesn't yet say what kind of source it has.
            FbxConstantEntryView(&entry, true, true).SetConstantName("half");
        }
    }
    // The clone has no entries of its own making. It still has to show the two of its original
    // after loading.
    FbxObject* twin = table->Clone(FbxObject::eReferenceClone, mScene);
    twin->SetName("Twin");
    for (const char* format : {kBinaryFbx, kAsciiFbx, kEncryptedFbx}) {
        for (const char* version : {"FBX201100", "FBX202000"}) {
            SCOPED_TRACE(std::string(format) + " " + version);
            ASSERT_TRUE(Export(mScene, mFolder / "shader.fbx", format, version));
            FbxScene* scene = NewScene("Back");
            ASSERT_TRUE(Import(scene, mFolder / "shader.fbx"));
            ASSERT_EQ(scene->GetMaterial("Skin")->GetImplementationCount(), 1);
            const FbxImplementation* back = scene->GetMaterial("Skin")->GetImplementation(0);
            ASSERT_TRUE(back->GetRootTable());
            EXPECT_EQ(back->GetRootTable()->GetEntryCount(), 2u);
            // No video was made for the shader file above; the one connected to this property
            // comes from the road through the file.
            EXPECT_TRUE(back->GetRootTable()->DescAbsoluteURL.GetSrcObject<FbxVideo>());
            ASSERT_TRUE(back->GetOperatorByTargetName("sum"));
            float sum = 0.0f;
            EXPECT_TRUE(back->GetOperatorByTargetName("sum")->EvaluateEntry(scene, "Y", &sum));
            // The value of input Y alone, which is the constant. The operator's result, 0.5 + 0.5,
            // isn't asked for.
            EXPECT_EQ(sum, 0.5f);
            const FbxObject* clone =
                scene->RootProperty.FindSrcObject(FbxCriteria::ObjectType(FbxBindingTable::ClassId), "Twin");
            ASSERT_TRUE(clone);
            EXPECT_EQ(static_cast<const FbxBindingTable*>(clone)->GetEntryCount(), 2u);
            scene->Destroy();
        }
    }
}

TEST_F(Fbx7ShadingTest, PlainDocumentsHoldPictures) {
    // A document that is no scene, so it has no nodes and no root node that the writer or the
    // reader could lean on.
    FbxDocument* document = FbxDocument::Create(mManager, "Library");
    FbxThumbnail* picture = FbxThumbnail::Create(document, "Picture");
    // Format and size come before the image, since together they determine its length: 64 * 64
    // pixels of 4 bytes are 16384, well beyond the byte 100 used below.
    picture->SetDataFormat(FbxThumbnail::eRGBA_32);
    picture->SetSize(FbxThumbnail::e64x64);
    picture->GetThumbnailImage()[100] = 7;
    // A picture without a size or content must not stop the export.
    FbxThumbnail::Create(document, "Empty");
    FbxSurfacePhong::Create(document, "Skin");
    picture->Clone(FbxObject::eReferenceClone, document)->SetName("Twin");
    ASSERT_TRUE(Export(document, mFolder / "library.fbx"));
    FbxDocument* back = FbxDocument::Create(mManager, "Back");
    const Result result = Import(back, mFolder / "library.fbx");
    ASSERT_TRUE(result) << result;
    EXPECT_EQ(back->GetSrcObjectCount<FbxSurfacePhong>(), 1);
    for (const char* name : {"Picture", "Twin"}) {
        auto* thumbnail = static_cast<FbxThumbnail*>(back->RootProperty.FindSrcObject(name));
        ASSERT_TRUE(thumbnail) << name;
        EXPECT_EQ(thumbnail->GetSizeInBytes(), 64 * 64 * 4) << name;
        // The twin was given no image, so the 7 reaches it through its original.
        EXPECT_EQ(thumbnail->GetThumbnailImage()[100], 7) << name;
    }
}

// ---- Media

class Fbx7MediaTest : public Fbx7ShadingTest {
protected:
    // Switches on the settings shared by the test, so it holds for all exports after it. A test
    // that wants a file without media has to export that one first.
    void SetEmbedding() { mSettings->SetBoolProp("Export|AdvOptGrp|Fbx|EMBEDDED", true); }
    // Reads the file that the texture points to after the import, which checks the name and the
    // content at once. "(none)" tells a missing texture from a file with the wrong content. The
    // texture has to be a file texture.
    static std::string ContentOf(FbxScene* scene, const char* textureName) {
        FbxTexture* texture = scene->GetTexture(textureName);
        return texture ? TempFolder::Read(static_cast<FbxFileTexture*>(texture)->GetFileName()) : "(none)";
    }
};

TEST_F(Fbx7MediaTest, EmbeddedFilesComeBackByteForByte) {
    std::string bytes;
    // i * 7 repeats every 256 bytes, and i / 256 shifts each such block by one: byte 0 is 0, byte
    // 256 is 1792 + 1, which is 1 as a char. A block that is lost or swapped with its neighbour
    // therefore shows.
    for (int i = 0; i < 600000; ++i)
        bytes += static_cast<char>(i * 7 + i / 256);
    // One byte, then one below, exactly at and one above 524288, which is 512 * 1024, and a size
    // well past it.
    const std::string sizes[] = {bytes.substr(0, 1), bytes.substr(0, 524287), bytes.substr(0, 524288),
                                 bytes.substr(0, 524289), bytes};
    std::filesystem::create_directory(mFolder / "other");
    // Two files with the same name in different folders, so extracting them into one folder must
    // not let one overwrite the other.
    NewTexture("A", mFolder.Write("picture.png", "first"));
    NewTexture("B", mFolder.Write("other/picture.png", "second"));
    // One file behind two videos.
    NewTexture("C", mFolder / "picture.png");
    for (int i = 0; i < 5; ++i) {
        const std::string name = "Size" + std::to_string(i);
        NewTexture(name.c_str(), mFolder.Write(name, sizes[i]));
    }
    // A file that doesn't exist and a folder in place of a file: neither can be embedded, and the
    // export has to succeed all the same.
    NewTexture("Missing", "/nowhere/missing.png");
    NewTexture("Folder", mFolder.Path());
    SetEmbedding();
    for (const char* format : {kBinaryFbx, kAsciiFbx, kEncryptedFbx}) {
        SCOPED_TRACE(format);
        // Exported to a folder of its own, which is removed after each format, so that no pass
        // finds the pictures extracted by an earlier one.
        std::filesystem::create_directory(mFolder / "moved");
        const Result result = Export(mScene, mFolder / "moved/media.fbx", format);
        ASSERT_TRUE(result) << result;
        FbxScene* scene = NewScene("Back");
        ASSERT_TRUE(Import(scene, mFolder / "moved/media.fbx"));
        EXPECT_EQ(ContentOf(scene, "A"), "first");
        EXPECT_EQ(ContentOf(scene, "B"), "second");
        EXPECT_EQ(ContentOf(scene, "C"), "first");
        for (int i = 0; i < 5; ++i)
            EXPECT_TRUE(ContentOf(scene, ("Size" + std::to_string(i)).c_str()) == sizes[i]) << i;
        // The original pictures still exist, and reading them would give the right content too.
        // The name shows that the extracted file is used.
        const std::string extracted = static_cast<FbxFileTexture*>(scene->GetTexture("A"))->GetFileName();
        EXPECT_EQ(extracted.find(mFolder / "moved/media.fbm/"), 0u) << extracted;
        scene->Destroy();
        std::filesystem::remove_all(mFolder / "moved");
    }
}

// A file that isn't here is found by its relative name on the machine that has it.
TEST_F(Fbx7MediaTest, RelativeNamesSurviveAnotherMachine) {
    // A Windows path, which has to work on other platforms too: the backslashes must be taken as
    // separators when the file is looked for, but stay as they are in the name.
    FbxFileTexture* texture = NewTexture("Sky", "C:\\project\\sky.png");
    texture->SetRelativeFileName("pictures\\sky.png");
    std::filesystem::create_directories(mFolder / "pictures");
    ASSERT_TRUE(Export(mScene, mFolder / "sky.fbx"));
    EXPECT_STREQ(texture->GetRelativeFileName(), "pictures\\sky.png");
    // Written only after the export, so the export can't have found it, and the import has to do
    // so from the relative name and the folder of the file.
    mFolder.Write("pictures/sky.png", "sky");
    FbxScene* scene = NewScene("Back");
    ASSERT_TRUE(Import(scene, mFolder / "sky.fbx"));
    EXPECT_EQ(ContentOf(scene, "Sky"), "sky");
    // It also is what gets embedded.
    texture->SetRelativeFileName("pictures/sky.png");
    SetEmbedding();
    ASSERT_TRUE(Export(mScene, mFolder / "embedded.fbx"));
    // With the folder gone, the content can only come from inside the file.
    std::filesystem::remove_all(mFolder / "pictures");
    ASSERT_TRUE(Import(scene, mFolder / "embedded.fbx"));
    EXPECT_EQ(ContentOf(scene, "Sky"), "sky");
}

TEST_F(Fbx7MediaTest, AChangedNameDoesntLeadBackToTheFormerFile) {
    FbxFileTexture* texture = NewTexture("Sky", mFolder.Write("day.png", "day").c_str());
    ASSERT_TRUE(Export(mScene, mFolder / "sky.fbx"));
    // The export stores the relative name in the texture itself, which is what makes the next step
    // matter.
    EXPECT_STREQ(texture->GetRelativeFileName(), "day.png");
    // day.png still lies beside the file. If the relative name from the first export were written
    // again, the import would find that picture and go back to it.
    texture->SetFileName("/elsewhere/night.png");
    ASSERT_TRUE(Export(mScene, mFolder / "sky.fbx"));
    FbxScene* scene = NewScene("Back");
    ASSERT_TRUE(Import(scene, mFolder / "sky.fbx"));
    EXPECT_STREQ(static_cast<FbxFileTexture*>(scene->GetTexture("Sky"))->GetFileName(),
                 "/elsewhere/night.png");
}

// Other programs leave the folder out, and mean that of the document.
TEST_F(Fbx7MediaTest, NamesWithoutAFolderMeanThatOfTheDocument) {
    // Has to exist before the import, which is when the name is looked up. The folder is that of
    // the imported text.
    mFolder.Write("sky.png", "sky");
    const auto texture = [](const char* id, const std::string& name) {
        return std::string("Texture: ") + id + ", \"Texture::" + name + "\", \"\" {\nFileName: \"" + name +
               ".png\"\n}\n";
    };
    ASSERT_TRUE(
        ImportText(mScene, 7400, "Objects: {\n" + texture("1", "sky") + texture("2", "gone") + "}\n"));
    EXPECT_EQ(ContentOf(mScene, "sky"), "sky");
    ASSERT_TRUE(Export(mScene, mFolder / "saved.fbx"));
    const auto* gone = static_cast<FbxFileTexture*>(mScene->GetTexture("gone"));
    // There is no such file, so the name stays as it was read and isn't turned into a path that
    // leads nowhere.
    EXPECT_STREQ(gone->GetFileName(), "gone.png");
    EXPECT_STREQ(gone->GetRelativeFileName(), "gone.png");
}

// Also those that the host has looked at and left to the importer.
TEST_F(Fbx7MediaTest, FilesGoWhereTheOptionSays) {
    NewTexture("A", mFolder.Write("picture.png", "first"));
    SetEmbedding();
    ASSERT_TRUE(Export(mScene, mFolder / "media.fbx"));
    mSettings->SetStringProp("Import|IncludeGrp|EmbedTexture|ExtractFolder", (mFolder / "wanted").c_str());
    auto* callback = FbxEmbeddedFileCallback::Create(mManager, "");
    // Returning 1 leaves the file to the importer, so the option has to work just as it does
    // without a callback.
    callback->RegisterReadFunction(
        [](void*, FbxClassId, const char*, const void*, std::size_t) -> FbxCallback::State { return 1; },
        nullptr);
    // First without a callback, then with one.
    for (FbxEmbeddedFileCallback* host : {static_cast<FbxEmbeddedFileCallback*>(nullptr), callback}) {
        FbxImporter* importer = FbxImporter::Create(mManager, "");
        ASSERT_TRUE(importer->Initialize((mFolder / "media.fbx").c_str(), -1, mSettings));
        importer->SetEmbeddedFileReadCallback(host);
        FbxScene* scene = NewScene("Back");
        ASSERT_TRUE(importer->Import(scene));
        // Gone before the files are read, as extracted files have to outlast the importer.
        importer->Destroy();
        const std::string extracted = static_cast<FbxFileTexture*>(scene->GetTexture("A"))->GetFileName();
        // Only the folder is compared, since in the second pass the file of the first is still in
        // it.
        EXPECT_EQ(extracted.find(mFolder / "wanted/"), 0u) << extracted;
        EXPECT_EQ(ContentOf(scene, "A"), "first");
    }
}

TEST_F(Fbx7MediaTest, ALightFindsThePictureThatItProjects) {
    FbxLight* light = FbxLight::Create(mScene, "Lamp");
    NewNode("Lamp", mScene->GetRootNode())->SetNodeAttribute(light);
    SetEmbedding();
    // The second pass gives the same light another picture. What was written for the first one
    // must not be used again.
    for (const char* name : {"leaves.png", "window.png"}) {
        // The content of each file is its own name, so the last line can tell which picture was
        // found.
        light->FileName.Set(mFolder.Write(name, name).c_str());
        ASSERT_TRUE(Export(mScene, mFolder / "lamp.fbx"));
        // With the original removed, only the embedded copy is left to read.
        std::filesystem::remove(mFolder / name);
        FbxScene* scene = NewScene("Back");
        ASSERT_TRUE(Import(scene, mFolder / "lamp.fbx"));
        EXPECT_EQ(TempFolder::Read(scene->GetSrcObject<FbxLight>()->FileName.Get().Buffer()), name);
    }
}

// Some programs write a record for the content of every picture, with nothing in it.
TEST_F(Fbx7MediaTest, PicturesOutsideTheFileNeedNoMediaFolder) {
    // An empty string and no value at all: both mean that nothing is embedded, so no folder may be
    // made, though the video itself is read.
    for (const char* content : {"\"\"", ""}) {
        const std::string records = std::string("Objects: {\n\tVideo: 5, \"Video::Sky\", \"Clip\" {\n") +
                                    "\t\tFilename: \"/nowhere/sky.png\"\n\t\tContent: " + content +
                                    "\n\t}\n}\n";
        FbxScene* scene = NewScene("Back");
        const Result result = ImportText(scene, 7700, records);
        ASSERT_TRUE(result) << result;
        EXPECT_EQ(scene->GetVideoCount(), 1);
        EXPECT_FALSE(std::filesystem::exists(mFolder / "text.fbm"));
    }
}

TEST_F(Fbx7MediaTest, EmbeddedFilesNeedNoPathAmongTheProperties) {
    // The names stand directly in the record, without a property list. The second record has no
    // absolute name either, so the file has to be extracted under the relative one.
    for (const char* name :
         {"Filename: \"/nowhere/sky.png\"\nRelativeFilename: \"\"", "RelativeFilename: \"sky.png\""}) {
        FbxScene* scene = NewScene("Back");
        ASSERT_TRUE(ImportText(scene, 7400,
                               std::string("Objects: {\nVideo: 5, \"Video::Sky\", \"Clip\" {\n") + name +
                                   "\nContent: , \"c2t5\"\n}\n}\n"));
        EXPECT_EQ(TempFolder::Read(scene->GetVideo(0)->GetFileName().Buffer()), "sky") << name;
        // Both passes extract to the same folder, and a file left by the first could pass for that
        // of the second.
        std::filesystem::remove_all(mFolder / "text.fbm");
    }
}

TEST_F(Fbx7MediaTest, ATextureKeepsThePictureThatItHasFound) {
    std::filesystem::create_directory(mFolder / "pictures");
    mFolder.Write("pictures/sky.png", "sky");
    // The video is connected to the texture, but its name leads to no file, while the relative
    // name of the texture does. Taking over the names of the video would lose the picture.
    ASSERT_TRUE(ImportText(mScene, 7400,
                           "Objects: {\nVideo: 5, \"Video::Sky\", \"Clip\" {\nFilename: \"sky.png\"\n}\n"
                           "Texture: 6, \"Texture::Sky\", \"\" {\nFileName: \"/nowhere/sky.png\"\n"
                           "RelativeFilename: \"pictures/sky.png\"\n}\n}\n"
                           "Connections: {\nC: \"OO\",5,6\n}\n"));
    EXPECT_EQ(ContentOf(mScene, "Sky"), "sky");
}

TEST_F(Fbx7MediaTest, ATextureKeepsItsNameBesideARelativeOne) {
    // The video has only a relative name, and neither name leads to a file. The full name of the
    // texture still says more and has to stay.
    ASSERT_TRUE(ImportText(mScene, 7400,
                           "Objects: {\nVideo: 5, \"Video::Sky\", \"Clip\" {\nFilename: \"\"\n"
                           "RelativeFilename: \"sky.png\"\n}\nTexture: 6, \"Texture::Sky\", \"\" {\n"
                           "FileName: \"/nowhere/sky.png\"\n}\n}\nConnections: {\nC: \"OO\",5,6\n}\n"));
    EXPECT_STREQ(static_cast<FbxFileTexture*>(mScene->GetTexture(0))->GetFileName(), "/nowhere/sky.png");
}

TEST_F(Fbx7MediaTest, AVideoWithoutNamesGetsNone) {
    FbxVideo::Create(mScene, "Empty");
    ASSERT_TRUE(Export(mScene, mFolder / "empty.fbx"));
    FbxScene* scene = NewScene("Back");
    ASSERT_TRUE(Import(scene, mFolder / "empty.fbx"));
    ASSERT_EQ(scene->GetVideoCount(), 1);
    // An empty name has to stay empty. Joined to the folder of the document, it would become the
    // name of that folder.
    EXPECT_STREQ(scene->GetVideo(0)->GetFileName(), "");
    EXPECT_STREQ(scene->GetVideo(0)->GetRelativeFileName(), "");
}

TEST_F(Fbx7MediaTest, AllTexturesOfAVideoGetItsNames) {
    FbxVideo* video = FbxVideo::Create(mScene, "Clip");
    // Both start with a placeholder name that the export has to replace. Two of them show that it
    // doesn't stop at the first texture of the video.
    FbxFileTexture* textures[] = {NewTexture("A", "x"), NewTexture("B", "x")};
    for (FbxFileTexture* texture : textures)
        texture->ConnectSrcObject(video);
    video->SetFileName(mFolder.Write("clip.png", "clip").c_str());
    ASSERT_TRUE(Export(mScene, mFolder / "clip.fbx"));
    // These are the textures of the exported scene and not of a loaded one: the export itself
    // passes the names on.
    for (const FbxFileTexture* texture : textures) {
        EXPECT_EQ(std::string(texture->GetFileName()), mFolder / "clip.png");
        EXPECT_STREQ(texture->GetRelativeFileName(), "clip.png");
    }
}

}  // namespace
}  // namespace fbxsdk
