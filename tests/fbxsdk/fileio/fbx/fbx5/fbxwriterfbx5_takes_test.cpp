/*
 * Checks how the FBX 5 writer describes animation: the default values of a node's channels, and
 * the takes with their time spans and keys. The helpers put keys on a property or build a mesh
 * with a blend shape, and the tests then write either one node's defaults or all takes of the
 * scene. Several tests look at the scene again after writing, or write it twice, because saving
 * must not change the animation or freeze a take's length. The last test asks the writer directly
 * which channels it found animated.
 */
#include <string>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/document/fbxtakeinfo.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/nodes/fbxlight.h"
#include "fbxsdk/nodes/fbxnull.h"
#include "fbxsdk/rigging/fbxblendshape.h"
#include "fbxsdk/rigging/fbxblendshapechannel.h"
#include "fbxsdk/rigging/fbxshape.h"
#include "fbxsdk/shading/fbxfiletexture.h"
#include "fbxsdk/shading/fbxsurfacephong.h"
#include "tests/fbxsdk/fileio/fbx/fbx5/fbx5writertest.h"
#include "tests/support/seconds.h"

namespace fbxsdk {
namespace {

class FbxWriterFbx5Takes : public Fbx5WriterTest {
protected:
    // Keys of value 5 after one second and after two, on the property's first channel.
    void AddKeys(FbxProperty property, FbxAnimLayer* layer) {
        FbxAnimCurve* curve = property.GetCurveNode(layer, true)->CreateCurve(property.GetName());
        // KeyAdd() returns the index of the new key, which KeySetValue() needs.
        for (const int second : {1, 2})
            curve->KeySetValue(curve->KeyAdd(Seconds(second)), 5.0f);
    }
    // A mesh with a shape that is reached in two steps.
    FbxBlendShapeChannel* AddFace(FbxNode* node) {
        FbxMesh* mesh = FbxMesh::Create(mScene, "Face");
        // Mesh and shapes get the same number of control points, one each.
        mesh->InitControlPoints(1);
        node->SetNodeAttribute(mesh);
        FbxBlendShape* blendShape = FbxBlendShape::Create(mScene, "");
        FbxBlendShapeChannel* channel = FbxBlendShapeChannel::Create(mScene, "");
        for (const char* name : {"HalfSmile", "Smile"}) {
            FbxShape* shape = FbxShape::Create(mScene, name);
            shape->InitControlPoints(1);
            // The half smile is reached at 50 percent and the full one at 100. The channel itself
            // has no name, so the one in the file must come from a shape.
            channel->AddTargetShape(shape, *name == 'H' ? 50 : 100);
        }
        blendShape->AddBlendShapeChannel(channel);
        mesh->AddDeformer(blendShape);
        return channel;
    }
    std::string Defaults(FbxNode* node) {
        return WriteText([&](FbxWriterFbx5_Impl& writer) { writer.WriteNodeDefaultAttributes(*node); });
    }
    std::string Takes() {
        return WriteText([&](FbxWriterFbx5_Impl& writer) { writer.WriteAnimation(*mScene); });
    }
};

// Counts each place where the part begins, since the search goes on one character behind the last
// match. "Take:" does not match the "Takes:" of a section.
int Count(const std::string& text, const std::string& part) {
    int count = 0;
    for (std::size_t at = 0; (at = text.find(part, at)) != std::string::npos; ++at)
        ++count;
    return count;
}

TEST_F(FbxWriterFbx5Takes, WritesTheTransformAsChannels) {
    FbxNode* node = NewNode("Hips");
    node->LclTranslation.Set(FbxDouble3(1, 2.5, 3));
    node->LclScaling.Set(FbxDouble3(2, 1, 1));
    // The layer types 1, 2 and 3 go with translation, rotation and scaling, and each of these
    // stands behind its three axes.
    EXPECT_EQ(Defaults(node),
              "Channel:\"Transform\" {\n"
              "Channel:\"T\" {\nChannel:\"X\" {\nDefault:1\n}\nChannel:\"Y\" {\nDefault:2.5\n}\n"
              "Channel:\"Z\" {\nDefault:3\n}\nLayerType:1\n}\n"
              "Channel:\"R\" {\nChannel:\"X\" {\nDefault:0\n}\nChannel:\"Y\" {\nDefault:0\n}\n"
              "Channel:\"Z\" {\nDefault:0\n}\nLayerType:2\n}\n"
              "Channel:\"S\" {\nChannel:\"X\" {\nDefault:2\n}\nChannel:\"Y\" {\nDefault:1\n}\n"
              "Channel:\"Z\" {\nDefault:1\n}\nLayerType:3\n}\n}\n"
              "Channel:\"Visibility\" {\nDefault:1\n}\n");
}

TEST_F(FbxWriterFbx5Takes, CallsChannelsAsOldProgramsDo) {
    FbxNode* lamp = NewNode("Lamp");
    FbxLight* light = FbxLight::Create(mScene, "");
    lamp->SetNodeAttribute(light);
    light->OuterAngle.Set(30);
    const std::string text = Defaults(lamp);
    EXPECT_NE(text.find("Channel:\"Cone angle\" {\nDefault:30\n}"), std::string::npos) << text;
    EXPECT_EQ(text.find("OuterAngle"), std::string::npos);

    FbxNode* head = NewNode("Head");
    AddFace(head)->DeformPercent.Set(40);
    const std::string face = Defaults(head);
    // A shape channel goes by the name of its last shape, the one at 100 percent. The step on the
    // way there is not mentioned.
    EXPECT_NE(face.find("Channel:\"Smile\" {\nDefault:40\n}"), std::string::npos) << face;
    EXPECT_EQ(face.find("HalfSmile"), std::string::npos);
}

TEST_F(FbxWriterFbx5Takes, WritesTheKeysOfNodesAttributesAndShapes) {
    FbxAnimLayer* layer = NewLayer("Walk");
    FbxNode* hips = NewNode("Hips", mScene->GetRootNode());
    AddKeys(hips->LclTranslation, layer);
    FbxNode* head = NewNode("Head", hips);
    AddKeys(AddFace(head)->DeformPercent, layer);
    FbxSurfacePhong* skin = FbxSurfacePhong::Create(mScene, "Skin");
    AddKeys(skin->Shininess, layer);
    const std::string text = Takes();
    // The keys lie at one and two seconds, so the take spans 46186158000 to 92372316000 ticks and
    // doesn't begin at 0.
    EXPECT_NE(text.find("Take:\"Walk\" {\nLocalTime:46186158000,92372316000\n"
                        "ReferenceTime:46186158000,92372316000\nModel:\"Model::Hips\" {\nVersion:1.1\n"
                        "Channel:\"T\" {\nChannel:\"X\" {\nDefault:0\nKeyVer:4004\nKeyCount:2\n"),
              std::string::npos)
        << text;
    EXPECT_NE(text.find("Model:\"Model::Head\" {\nVersion:1.1\nChannel:\"Smile\" {\n"), std::string::npos)
        << text;
    EXPECT_NE(text.find("Material:\"Material::Skin\" {\nVersion:1.1\nChannel:\"ShininessExponent\" {\n"),
              std::string::npos)
        << text;
    // The scene's own curves are as before.
    EXPECT_FLOAT_EQ(hips->LclTranslation.GetCurveNode(layer)->GetCurve(0)->KeyGetValue(0), 5.0f);
    // A second save has to give the same text, so nothing that the first one leaves behind in the
    // scene may show in it.
    EXPECT_EQ(text, Takes());
}

TEST_F(FbxWriterFbx5Takes, LeavesOutWhatIsNoTake) {
    // Three of the four stacks must go: this one for its name, the next for having no layer, and
    // the third because its take info isn't selected.
    NewLayer("Default");
    FbxAnimStack::Create(mScene, "Empty");
    NewLayer("Unwanted");
    FbxTakeInfo unwanted;
    unwanted.mName = "Unwanted";
    unwanted.mSelect = false;
    mScene->SetTakeInfo(unwanted);
    NewLayer("Still");
    const std::string text = Takes();
    EXPECT_EQ(Count(text, "Take:"), 1) << text;
    // Nothing moves: it lasts a second. No file beside this one may take its place.
    EXPECT_NE(text.find("Take:\"Still\" {\nLocalTime:0,46186158000\n"), std::string::npos) << text;
    EXPECT_EQ(text.find("FileName"), std::string::npos);
    // Writing leaves a take info behind in the scene, with the span that went into the file.
    EXPECT_EQ(mScene->GetTakeInfo("Still")->mLocalTimeSpan.GetStop(), Seconds(1));
}

TEST_F(FbxWriterFbx5Takes, LastAsLongAsTheirKeysInEachSave) {
    FbxAnimLayer* layer = NewLayer("Pose");
    FbxNode* hips = NewNode("Hips", mScene->GetRootNode());
    FbxAnimCurve* curve = hips->LclTranslation.GetCurve(layer, "Lcl Translation", "X", true);
    curve->KeyAdd(FbxTime(0));
    // A single key at 0 gives a span of no length, unlike a take without keys, which gets a
    // second.
    EXPECT_NE(Takes().find("LocalTime:0,0\nReferenceTime:0,0\n"), std::string::npos);
    curve->KeyAdd(Seconds(2));
    // The take info left by the first save must not decide the length of the second: the new key
    // at two seconds stretches it to 2 * 46186158000 = 92372316000 ticks.
    EXPECT_NE(Takes().find("LocalTime:0,92372316000\nReferenceTime:0,92372316000\n"), std::string::npos);
}

TEST_F(FbxWriterFbx5Takes, KeepsWhatStacksSayOfThemselves) {
    NewLayer("Walk");
    FbxAnimStack* stack = mScene->GetSrcObject<FbxAnimStack>();
    stack->Description.Set("Slowly");
    stack->SetLocalTimeSpan(FbxTimeSpan(Seconds(1), Seconds(3)));
    const std::string text = Takes();
    // The stack has no keys, yet its own span from one to three seconds is kept instead of the
    // length for takes where nothing moves. Three seconds are 138558474000 ticks.
    EXPECT_NE(text.find("LocalTime:46186158000,138558474000\n"), std::string::npos) << text;
    EXPECT_NE(text.find("Comments:\"Slowly\"\n"), std::string::npos) << text;
    EXPECT_STREQ(stack->Description.Get(), "Slowly");
    EXPECT_EQ(stack->GetLocalTimeSpan().GetStop(), Seconds(3));
}

TEST_F(FbxWriterFbx5Takes, FindsTheAnimatedChannelsOfMaterialsAndTextures) {
    FbxAnimLayer* layer = NewLayer("Walk");
    FbxSurfacePhong* skin = FbxSurfacePhong::Create(mScene, "Skin");
    // A key on one color component is enough to make the whole channel count as animated.
    skin->Diffuse.GetCurve(layer, skin->Diffuse.GetName(), "Y", true)->KeyAdd(FbxTime(0));
    AddKeys(skin->TransparencyFactor, layer);
    // The texture has the same name as the material, so the two can only be told apart as objects,
    // not by name.
    FbxFileTexture* texture = FbxFileTexture::Create(mScene, "Skin");
    AddKeys(texture->Alpha, layer);
    mWriterImpl->FindAnimatedChannels(*mScene);
    const auto& material = mWriterImpl->mAnimatedChannels[skin];
    // The key on the transparency factor shows up as animated opacity.
    EXPECT_TRUE(material.mDiffuse && material.mOpacity);
    EXPECT_FALSE(material.mAmbient || material.mEmissive || material.mSpecular || material.mShininess ||
                 material.mReflectivity);
    const auto& image = mWriterImpl->mAnimatedChannels[texture];
    EXPECT_TRUE(image.mAlpha);
    EXPECT_FALSE(image.mTranslation || image.mRotation || image.mScaling);
}

}  // namespace
}  // namespace fbxsdk
