// Objects in the forms that only FBX 6 files have.
#include "fbxsdk/fileio/container/fbxiofileheaderinfo.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/geometry/fbxnurbs.h"
#include "fbxsdk/geometry/fbxsubdiv.h"
#include "fbxsdk/nodes/fbxcamerastereo.h"
#include "fbxsdk/nodes/fbxlight.h"
#include "fbxsdk/nodes/fbxnull.h"
#include "fbxsdk/rigging/fbxblendshapechannel.h"
#include "fbxsdk/rigging/fbxcharacter.h"
#include "fbxsdk/rigging/fbxcharacterpose.h"
#include "fbxsdk/shading/fbxbindingtable.h"
#include "fbxsdk/shading/fbxlayeredtexture.h"
#include "fbxsdk/shading/fbxsurfacephong.h"
#include "tests/fbxsdk/fileio/fbx/fbx7/fbx7filetest.h"

namespace fbxsdk {
namespace {

class Fbx6ObjectsTest : public Fbx7FileTest {
protected:
    void Read(const std::string& objects, const std::string& connections = "") {
        // Wraps the two texts into the sections of a file of version 6100. Both are pasted in as
        // they are, so a text may close its section early and open another one, whose last brace
        // then comes from here.
        const Result result =
            ImportText(mScene, 6100, "Objects: {\n" + objects + "}\nConnections: {\n" + connections + "}\n");
        ASSERT_TRUE(result) << result;
    }
    // A binary file with one object, whose block `writeContent` fills.
    template <class Write>
    void ReadBinary(const char* type, std::initializer_list<const char*> names, Write writeContent) {
        const std::string path = mFolder / "binary.fbx";
        FbxStatus status;
        FbxIO file(FbxIO::e32Bit, status);
        FbxIOFileHeaderInfo header;
        // The header carries the version, so that the file is written as one of FBX 6.
        header.mFileVersion = 6100;
        ASSERT_TRUE(file.ProjectCreate(path.c_str(), nullptr, true, false, &header));
        // The object's names come first in its record and its block last, which is why the content
        // is written from within the innermost call.
        WriteBlock(file, "Objects", [&] {
            WriteTexts(file, type, names, [&] { WriteBlock(file, [&] { writeContent(file); }); });
        });
        // The file has to be closed before it can be imported from its path.
        ASSERT_TRUE(file.ProjectClose());
        const Result result = Import(mScene, path);
        ASSERT_TRUE(result) << result;
    }
    template <class Write>
    static void WriteTexts(FbxIO& file, const char* record, std::initializer_list<const char*> texts,
                           Write writeRest) {
        // Everything between begin and end belongs to the same record. The rest is therefore
        // written before the end, so that a block follows the texts as part of their record.
        file.FieldWriteBegin(record);
        for (const char* text : texts)
            file.FieldWriteS(text);
        writeRest();
        file.FieldWriteEnd();
    }
    static void WriteTexts(FbxIO& file, const char* record, std::initializer_list<const char*> texts) {
        WriteTexts(file, record, texts, [] {});
    }
    // Searches below the root only, so a test must connect its models to "Model::Scene" to find
    // them here.
    FbxNode* Find(const char* name) { return mScene->GetRootNode()->FindChild(name); }
};

TEST_F(Fbx6ObjectsTest, PropertiesStandInTwoForms) {
    const std::string connections = "Connect: \"OO\", \"Model::A\", \"Model::Scene\"\n";
    // The newer block has one more field, a label between type and flags. The rest of each
    // property is the same in both rounds.
    for (const auto& [block, label] : {std::pair("Properties60", ""), std::pair("Properties70", "\"\", ")}) {
        // A lambda cannot capture a structured binding before C++20, so the label is copied into a
        // variable of the capture.
        const auto property = [&, label = label](const char* name, const char* type, const char* rest) {
            return std::string("Property: \"") + name + "\", \"" + type + "\", " + label + rest + "\n";
        };
        // Each round reads into the same scene, and the checks below count on the new import
        // having replaced the old one.
        Read(std::string("Model: \"Model::A\", \"Null\" { Version: 232\n") + block + ": {\n" +
                 // Letter case doesn't count.
                 property("lcl translation", "Lcl Translation", "\"A+\",1,2,3") +
                 property("Lcl Rotation", "Lcl Rotation", "\"\",1,2,3") +
                 property("Rig", "Compound", "\"AU\"") + property("Rig|Speed", "double", "\"AUH\",5,1,9") +
                 property("Gone|Speed", "double", "\"AU\",6,1,9") + property("Size", "double", "\"N\",70") +
                 "} }\n",
             connections);
        SCOPED_TRACE(block);
        const FbxNode* node = Find("A");
        ASSERT_TRUE(node);
        EXPECT_EQ(FbxVector4(node->LclTranslation.Get()), FbxVector4(1, 2, 3));
        // The file gives this property no flags at all, yet it stays animatable.
        EXPECT_TRUE(node->LclRotation.GetFlag(FbxPropertyFlags::eAnimatable));
        // The bar in "Rig|Speed" makes the property a child of the compound. Its numbers are
        // value, minimum and maximum, and the H among its flags hides it.
        const FbxProperty speed = node->RootProperty.Find("Rig").Find("Speed");
        EXPECT_EQ(speed.Get<double>(), 5);
        EXPECT_EQ(speed.GetMaxLimit(), 9);
        EXPECT_TRUE(speed.GetFlag(FbxPropertyFlags::eHidden));
        // No record makes the parent "Gone", but the property is kept and can be found by its
        // whole path.
        EXPECT_EQ(node->RootProperty.Find("Gone|Speed").Get<double>(), 6);
        ASSERT_TRUE(const_cast<FbxNode*>(node)->GetNull());
        // The N among the flags marks a property of the attribute, so the size ends up on the null
        // and not on the node.
        EXPECT_EQ(const_cast<FbxNode*>(node)->GetNull()->Size.Get(), 70);
    }
}

// Up to version 101 a material's record has other names for its channels, and so have the takes.
TEST_F(Fbx6ObjectsTest, OlderMaterialsAreAnimatedByTheirOldNames) {
    // The only key has the value 0.25 at time 0. The default differs from it, so the checks below
    // can tell whether the key was read.
    const std::string key = " { Default: 1\nKeyVer: 4005\nKeyCount: 1\nKey: 0,0.25,L\n}\n";
    // The second text closes the connections and opens the takes. Its own braces end the material
    // and the take, and the last one, for the takes, is added by Read().
    Read(
        "Material: \"Material::Glass\", \"\" { Version: 101\nShadingModel: \"phong\"\nProperties60: {\n"
        "Property: \"Diffuse\", \"ColorRGB\", \"A\",1,0.5,0\nProperty: \"Opacity\", \"double\", \"A\",1\n} "
        "}\n",
        "}\nTakes: { Current: \"T\"\nTake: \"T\" { LocalTime: 0,1\nMaterial: \"Material::Glass\" {\n"
        "Channel: \"Diffuse\" { Channel: \"X\"" +
            key + "Channel: \"Y\"" + key + "Channel: \"Z\"" + key + "}\nChannel: \"Opacity\"" + key +
            "} }\n");
    FbxSurfacePhong* glass = mScene->GetSrcObject<FbxSurfacePhong>();
    ASSERT_TRUE(glass);
    EXPECT_EQ(glass->Diffuse.FbxProperty::EvaluateValue<FbxDouble3>(FbxTime(0)),
              FbxDouble3(0.25, 0.25, 0.25));
    // The old channel holds opacity and the new one transparency, so the key is turned round: 1 -
    // 0.25 = 0.75.
    EXPECT_EQ(glass->TransparencyFactor.FbxProperty::EvaluateValue<double>(FbxTime(0)), 0.75);
}

TEST_F(Fbx6ObjectsTest, TexturesMakeTheChannelsThatAMaterialLacks) {
    Read(
        "Material: \"Material::Cloth\", \"\" { Version: 102\nShadingModel: \"lambert\" }\n"
        "Texture: \"Texture::Wool\", \"\" { Version: 202 }\n",
        "Connect: \"OP\", \"Texture::Wool\", \"Material::Cloth\", \"SpecularColor\"\n");
    // A Lambert material has no specular color of its own. The connection names one, so the reader
    // has to create the property before the texture can be connected to it.
    const FbxProperty channel = mScene->GetMaterial(0)->RootProperty.Find("SpecularColor");
    EXPECT_TRUE(channel.IsValid() && channel.GetSrcObject() == mScene->GetTexture(0));
}

// The scene of a pose is a document of the still older layout.
TEST_F(Fbx6ObjectsTest, CharactersComeWithTheirPoses) {
    // The block of the character gives the names and offsets of its links, while the node of a
    // link comes from the connection to the property "HipsLink". The pose holds a model of the
    // same name in a scene of its own.
    Read(
        "Model: \"Model::Pelvis\", \"LimbNode\" { Version: 232 }\n"
        "Constraint: \"Constraint::Hero\", \"Character\" {\nCHARACTERIZE: 1\nBASE: {\n"
        "LINK: \"Hips\" { NAME: \"Hip\"\nTOFFSETX: 3\n} } }\n"
        "Pose: \"Pose::Stance\", \"CharacterPose\" { PoseScene: {\nModel: \"Model::Pelvis\" { Version: 1\n"
        "Channel: \"Transform\" { Channel: \"T\" { Channel: \"X\" { Default: 9 }\nChannel: \"Y\" { Default: "
        "8 }\n"
        "Channel: \"Z\" { Default: 7 } } } } } }\n",
        "Connect: \"OO\", \"Model::Pelvis\", \"Model::Scene\"\n"
        "Connect: \"OP\", \"Model::Pelvis\", \"Constraint::Hero\", \"HipsLink\"\n");
    FbxCharacter* hero = mScene->GetCharacter(0);
    ASSERT_TRUE(hero);
    EXPECT_TRUE(hero->Characterize.Get());
    const FbxCharacterLink* hips = hero->GetCharacterLinkPtr(FbxCharacter::eHips);
    ASSERT_TRUE(hips);
    // Must be the model of the main scene, not its namesake in the pose.
    EXPECT_EQ(hips->mNode, Find("Pelvis"));
    EXPECT_EQ(hips->mTranslationOffset[0], 3);
    EXPECT_STREQ(hips->mTemplateName, "Hip");

    ASSERT_EQ(mScene->GetCharacterPoseCount(), 1);
    // Looked up below the root of the pose. Its position comes from the defaults of the transform
    // channels, as in FBX 5 files.
    FbxNode* pelvis = mScene->GetCharacterPose(0)->GetRootNode()->FindChild("Pelvis");
    ASSERT_TRUE(pelvis);
    EXPECT_EQ(FbxVector4(pelvis->LclTranslation.Get()), FbxVector4(9, 8, 7));
}

// Only binary files bring the composition of a stereo camera along.
TEST_F(Fbx6ObjectsTest, StereoCamerasTakeTheirCompositionOut) {
    // The file holds the composition as raw bytes beside the two properties with its name.
    ReadBinary("Model", {"Model::Eyes", "CameraStereo"}, [](FbxIO& file) {
        WriteBlock(file, "Properties60", [&] {
            for (const char* name : {"PrecompFileName", "RelativePrecompFileName"})
                WriteTexts(file, "Property", {name, "KString", "N", "shot.comp"});
        });
        file.FieldWriteBegin("PrecompFileContent");
        // Writes the six letters without the closing null, so that the file taken out must hold
        // exactly these.
        file.FieldWriteR("layers", 6);
        file.FieldWriteEnd();
    });
    const FbxCameraStereo* camera = mScene->GetSrcObject<FbxCameraStereo>();
    ASSERT_TRUE(camera);
    // The property has to lead to a file that exists after the import and has the embedded bytes
    // in it.
    EXPECT_EQ(TempFolder::Read(camera->PrecompFileName.Get().Buffer()), "layers");
}

TEST_F(Fbx6ObjectsTest, BindingTablesTakeTheFilesOfTheirShaderOut) {
    ReadBinary("BindingTable", {"BindingTable::Look", ""}, [](FbxIO& file) {
        // An entry consists of four texts: a source with its type and a destination with its type.
        WriteTexts(file, "Entry", {"DiffuseColor", "FbxPropertyEntry", "tint", "FbxSemanticEntry"});
        for (const char* name : {"look.fx", "noise.fx"}) {
            WriteBlock(file, "File", [&] {
                file.FieldWriteS("Filename", name);
                file.FieldWriteS("RelativeFilename", name);
                file.FieldWriteBegin("Content");
                // Each file holds the first four letters of its own name, so that mixed-up
                // contents would show below.
                file.FieldWriteR(name, 4);
                file.FieldWriteEnd();
            });
        }
    });
    const FbxBindingTable* table = mScene->GetSrcObject<FbxBindingTable>();
    ASSERT_TRUE(table);
    EXPECT_EQ(table->GetEntryCount(), 1u);
    // One property holds the paths of all files, divided by bars and in the order of their blocks.
    const FbxString files = table->DescAbsoluteURL.Get();
    EXPECT_EQ(files.GetTokenCount("|"), 2);
    EXPECT_EQ(TempFolder::Read(files.GetToken(0, "|").Buffer()), "look");
    EXPECT_EQ(TempFolder::Read(files.GetToken(1, "|").Buffer()), "nois");
    EXPECT_EQ(table->DescRelativeURL.Get().GetTokenCount("|"), 2);
}

// A file's number of levels may be anything.
TEST_F(Fbx6ObjectsTest, SubdivisionSurfacesFindTheirMeshes) {
    // Begins with the end of the name, so that "Base" or "Fine" can be put in front. The last
    // index is -3 because the end of a polygon is marked by -index - 1, here for index 2.
    const std::string mesh = "\", \"Mesh\" { Vertices: 0,0,0,1,0,0,0,1,0\nPolygonVertexIndex: 0,1,-3 }\n";
    // Only the first number is usable. The others must end in a surface without levels, and the
    // huge one must not make the reader reserve memory for it.
    for (const int levels : {2, 0, -1, 2000000000}) {
        // The two meshes are connected to the node, not to the surface, so the reader has to find
        // out that they belong to it.
        Read(
            "Model: \"Model::A\", \"Subdiv\" { Version: 232 }\n"
            "Geometry: \"Geometry::Smooth\", \"Subdiv\" { LevelCount: " +
                std::to_string(levels) + "\nCurrentLevel: 1 }\nGeometry: \"Geometry::Base" + mesh +
                "Geometry: \"Geometry::Fine" + mesh,
            "Connect: \"OO\", \"Model::A\", \"Model::Scene\"\n"
            "Connect: \"OO\", \"Geometry::Smooth\", \"Model::A\"\n"
            "Connect: \"OO\", \"Geometry::Base\", \"Model::A\"\n"
            "Connect: \"OO\", \"Geometry::Fine\", \"Model::A\"\n");
        const FbxSubDiv* surface = mScene->GetSrcObject<FbxSubDiv>();
        ASSERT_TRUE(surface);
        EXPECT_EQ(surface->GetLevelCount(), levels == 2 ? 2 : 0);
        if (levels != 2) continue;
        EXPECT_EQ(surface->GetCurrentLevel(), 1);
        // The mesh that comes first is the base and the one that comes last is the finest.
        ASSERT_TRUE(surface->GetBaseMesh() && surface->GetFinestMesh());
        EXPECT_STREQ(surface->GetBaseMesh()->GetName(), "Base");
        EXPECT_STREQ(surface->GetFinestMesh()->GetName(), "Fine");
    }
}

// Closed surfaces are closed in this version, and more knots than needed are no mistake.
TEST_F(Fbx6ObjectsTest, SurfacesHaveTheirFormsAndKnots) {
    // Four points of four numbers each, the last being the weight, for a grid of two by two.
    const std::string points = "Dimensions: 2,2\nPoints: 0,0,0,1,1,0,0,1,0,1,0,1,1,1,0,1\n";
    // With two points and order 2, the open direction needs 2 + 2 = 4 knots, but the file brings
    // nine for each direction.
    Read(
        "Model: \"Model::A\", \"Nurb\" { Version: 232\nNurbVersion: 100\nNurbOrder: 2,2\n"
        "Form: \"Closed\",\"Open\"\n" +
            points +
            "MultiplicityU: 1,1\nMultiplicityV: 1,1\nKnotVectorU: 0,1,2,3,4,5,6,7,8\n"
            "KnotVectorV: 0,0,1,1,2,2,3,3,4 }\n",
        "Connect: \"OO\", \"Model::A\", \"Model::Scene\"\n");
    ASSERT_TRUE(Find("A") && Find("A")->GetNurbs());
    const FbxNurbs& surface = *Find("A")->GetNurbs();
    EXPECT_EQ(surface.GetUType(), FbxNurbs::eClosed);
    EXPECT_EQ(surface.GetVType(), FbxNurbs::eOpen);
    // The second knot of the file is 1, so the vector was taken from the file.
    EXPECT_EQ(surface.GetUKnotVector()[1], 1);
}

// Some geometries are objects of their own, which the connections bring to their nodes.
TEST_F(Fbx6ObjectsTest, ConnectedGeometriesAreTheAttributesOfTheirNodes) {
    // The body brings its color and the strength of its smile in the model's record, but its
    // polygon and its shape in a geometry. The skin deformer is connected to the model even before
    // the geometry is. All of it has to meet on one mesh.
    Read(
        "Model: \"Model::Path\", \"NurbsCurve\" { Version: 232 }\n"
        "Model: \"Model::Body\", \"Mesh\" { Version: 232\nProperties60: {\n"
        "Property: \"Color\", \"Color\", \"A+N\",1,0,0\nProperty: \"Smile\", \"Shape\", \"A+N\",40\n} }\n"
        "Model: \"Model::Lamp\", \"Light\" { Version: 232\nNodeAttributeName: \"Light::\" }\n"
        "Geometry: \"Geometry::Arc\", \"NurbsCurve\" { Order: 2\nDimension: 3\nForm: \"Open\"\n"
        "Points: 0,0,0,1,1,0,0,1\nKnotVector: 0,0,1,1 }\n"
        "Geometry: \"Geometry::Skin\", \"Mesh\" { Vertices: 0,0,0,1,0,0,1,1,0\n"
        "PolygonVertexIndex: 0,1,-3\nShape: \"Smile\" { Indexes: 0\nVertices: 0,0,1 } }\n"
        "NodeAttribute: \"NodeAttribute::Red\", \"Light\" { Properties60: {\n"
        "Property: \"Color\", \"Color\", \"A\",1,0,0\n} }\n"
        "Deformer: \"Deformer::Skin\", \"Skin\" { Version: 100 }\n",
        "Connect: \"OO\", \"Model::Path\", \"Model::Scene\"\n"
        "Connect: \"OO\", \"Model::Body\", \"Model::Scene\"\n"
        "Connect: \"OO\", \"Model::Lamp\", \"Model::Scene\"\n"
        "Connect: \"OO\", \"Deformer::Skin\", \"Model::Body\"\n"
        "Connect: \"OO\", \"Geometry::Arc\", \"Model::Path\"\n"
        "Connect: \"OO\", \"Geometry::Skin\", \"Model::Body\"\n"
        "Connect: \"OO\", \"NodeAttribute::Red\", \"Model::Lamp\"\n");
    ASSERT_TRUE(Find("Path") && Find("Body") && Find("Lamp"));
    EXPECT_TRUE(Find("Path")->GetNurbsCurve());
    // What the nodes' own records have made is empty.
    ASSERT_TRUE(Find("Body")->GetMesh() && Find("Lamp")->GetLight());
    // The triangle shows that the connected geometry is in place, not the empty mesh of the
    // record.
    EXPECT_EQ(Find("Body")->GetMesh()->GetPolygonCount(), 1);
    // One is the skin, which was connected to the model, and the other the blend shape made for
    // "Smile".
    EXPECT_EQ(Find("Body")->GetMesh()->GetDeformerCount(), 2);
    // The connected mesh replaces the empty one and doesn't become a second attribute.
    EXPECT_EQ(Find("Body")->GetNodeAttributeCount(), 1);
    // The color was given with the model, so it must be carried over to the connected mesh
    // together with its flags.
    EXPECT_EQ(Find("Body")->GetMesh()->Color.Get(), FbxDouble3(1, 0, 0));
    EXPECT_TRUE(Find("Body")->GetMesh()->Color.GetFlag(FbxPropertyFlags::eAnimatable));
    ASSERT_TRUE(mScene->GetSrcObject<FbxBlendShapeChannel>());
    // The property "Smile" of the model becomes the strength of the shape with that name.
    EXPECT_EQ(mScene->GetSrcObject<FbxBlendShapeChannel>()->DeformPercent.Get(), 40);
    EXPECT_EQ(Find("Lamp")->GetLight()->Color.Get(), FbxDouble3(1, 0, 0));
}

// The textures have alphas, too, which are 1 unless the file says otherwise.
TEST_F(Fbx6ObjectsTest, LayersOfTexturesKeepTheirAlphas) {
    // Makes a texture element and the layer that refers to it by the same index. The index also
    // picks the texture, in the order in which the textures are connected to the model.
    const auto layer = [](const std::string& index, const std::string& alpha) {
        return "LayerElementTexture: " + index +
               " { MappingInformationType: \"AllSame\"\nReferenceInformationType: \"IndexToDirect\"\n" +
               "TextureAlpha: " + alpha + "\nTextureId: " + index + " }\nLayer: " + index +
               " {\nLayerElement: { Type: \"LayerElementTexture\"\nTypedIndex: " + index + " } }\n";
    };
    Read(
        "Model: \"Model::A\", \"Mesh\" { Version: 232\nVertices: 0,0,0,1,0,0,1,1,0\n"
        "PolygonVertexIndex: 0,1,-3\n" +
            layer("0", "0.5") + layer("1", "0.5") + layer("2", "0") +
            "}\nTexture: \"Texture::Dirt\", \"\" { Version: 202 }\n"
            "Texture: \"Texture::Glass\", \"\" { Version: 202\nProperties60: {\n"
            "Property: \"Texture alpha\", \"Number\", \"A+\",0.25\n} }\n"
            "Texture: \"Texture::Snow\", \"\" { Version: 202 }\n",
        "Connect: \"OO\", \"Model::A\", \"Model::Scene\"\n"
        "Connect: \"OO\", \"Texture::Dirt\", \"Model::A\"\n"
        "Connect: \"OO\", \"Texture::Glass\", \"Model::A\"\n"
        "Connect: \"OO\", \"Texture::Snow\", \"Model::A\"\n");
    const auto* layered = mScene->GetSrcObject<FbxLayeredTexture>();
    ASSERT_TRUE(layered);
    // Starts with zeros, so an alpha that could not be read would make the comparison fail.
    std::vector<double> alphas(3);
    for (int i = 0; i < 3; ++i)
        layered->GetTextureAlpha(i, alphas[static_cast<std::size_t>(i)]);
    // The first texture has no alpha of its own and takes the 0.5 of its layer. The second has
    // 0.25, which counts instead of the layer's 0.5 and is not multiplied with it, as that would
    // give 0.125. The layer alpha of 0 in the third is read as 1.
    EXPECT_EQ(alphas, (std::vector<double>{0.5, 0.25, 1}));
}

TEST_F(Fbx6ObjectsTest, SurfacesKeepTheirPicturesInNewerFiles) {
    // The name of the field with the indices differs between materials and textures, so it is
    // passed in.
    const auto layerElement = [](const std::string& type, const char* indices) {
        return type +
               ": 0 { MappingInformationType: \"AllSame\"\nReferenceInformationType: "
               "\"IndexToDirect\"\n" +
               indices + ": 0\n}\n";
    };
    // The surface is a patch, not a mesh, and has its material and its texture on the same layer.
    // Both are connected to the model and not to each other.
    Read(
        "Model: \"Model::A\", \"Patch\" { Version: 232\nPatchType: \"Linear\",\"Linear\"\nDimensions: 2,1\n"
        "Points: 0,0,0,1,2,3\n" +
            layerElement("LayerElementMaterial", "Materials") +
            layerElement("LayerElementTexture", "TextureId") +
            "Layer: 0 {\nLayerElement: { Type: \"LayerElementMaterial\"\nTypedIndex: 0 }\n"
            "LayerElement: { Type: \"LayerElementTexture\"\nTypedIndex: 0 } } }\n"
            "Material: \"Material::Wool\", \"\" { Version: 102\nShadingModel: \"phong\" }\n"
            "Texture: \"Texture::Stripes\", \"TextureVideoClip\" { Version: 202 }\n",
        "Connect: \"OO\", \"Model::A\", \"Model::Scene\"\n"
        "Connect: \"OO\", \"Material::Wool\", \"Model::A\"\n"
        "Connect: \"OO\", \"Texture::Stripes\", \"Model::A\"\n");
    // Saves in the newer binary format and loads the result again, so the checks below look at
    // what survived both ways.
    Saved(mScene, kBinaryFbx, "");
    const FbxNode* node = Reloaded()->GetRootNode()->FindChild("A");
    ASSERT_TRUE(node && node->GetMaterialCount() == 1);
    // After the round trip the texture hangs on the diffuse color of the material, although the
    // old file knew it only as part of the surface's layer.
    const FbxObject* texture = node->GetMaterial(0)->RootProperty.Find("DiffuseColor").GetSrcObject();
    ASSERT_TRUE(texture);
    EXPECT_STREQ(texture->GetName(), "Stripes");
}

}  // namespace
}  // namespace fbxsdk
