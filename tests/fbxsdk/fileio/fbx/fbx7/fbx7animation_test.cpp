// The animation in FBX 7 files: key data by file version, sounds, and the takes with their time spans.
#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/base/fbxtimecode.h"
#include "fbxsdk/document/fbxaudio.h"
#include "fbxsdk/document/fbxdocumentinfo.h"
#include "fbxsdk/document/fbxglobalsettings.h"
#include "fbxsdk/document/fbxtakeinfo.h"
#include "fbxsdk/document/fbxthumbnail.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxreaderfbx7.h"
#include "fbxsdk/nodes/fbxlight.h"
#include "tests/fbxsdk/fileio/fbx/fbx7/fbx7filetest.h"
#include "tests/support/seconds.h"

namespace fbxsdk {
namespace {

// Builds small animated scenes, writes them as FBX files and checks either the exported text or
// the scene that comes back. The fixture's helpers make stacks and curves with values that can be
// worked out by hand, and build or count the pieces of text that an export should hold. Times in
// the text are counted in the ticks per second given here, while times in memory use
// FbxTime::kTicksPerSecond, so the two must not be mixed. ExportText leaves its output in
// text.fbx, so the last export decides what a later import of that file reads.
constexpr std::int64_t kFileSecond = 46186158000;

class Fbx7AnimationTest : public Fbx7FileTest {
protected:
    // The new stack is read back as the last of the scene's stacks, so its index is the count
    // minus one. CreateAnimStack also gives it a base layer, which AddCurve relies on.
    FbxAnimStack* NewStack(const char* name) {
        mScene->CreateAnimStack(name);
        return mScene->GetSrcObject<FbxAnimStack>(mScene->GetSrcObjectCount<FbxAnimStack>() - 1);
    }
    // A curve on the node's height with keys at these seconds.
    static FbxAnimCurve* AddCurve(FbxNode* node, FbxAnimStack* stack, std::initializer_list<int> seconds) {
        FbxAnimLayer* layer = stack->GetSrcObject<FbxAnimLayer>();
        FbxAnimCurve* curve = node->LclTranslation.GetCurve(layer, "Lcl Translation", "Y", true);
        // Each key's value is the square of its second, so keys at 3 and 4 seconds hold 9 and 16.
        // KeyAdd returns the index that KeySetValue needs.
        for (const int second : seconds)
            curve->KeySetValue(curve->KeyAdd(FbxTime(second * FbxTime::kTicksPerSecond)),
                               static_cast<float>(second * second));
        return curve;
    }
    // The lines of a take whose local and reference spans are equal. Spans(1, 2) gives
    // 46186158000,92372316000 on both.
    static std::string Spans(std::int64_t start, std::int64_t stop) {
        const std::string span =
            std::to_string(start * kFileSecond) + "," + std::to_string(stop * kFileSecond);
        return "\t\tLocalTime: " + span + "\n\t\tReferenceTime: " + span + "\n";
    }
    static std::size_t Count(const std::string& text, const std::string& part) {
        std::size_t count = 0;
        for (std::size_t i = text.find(part); i != std::string::npos; i = text.find(part, i + 1))
            ++count;
        return count;
    }
};

TEST_F(Fbx7AnimationTest, CurvesWithoutKeysAreOnlyConnected) {
    FbxNode* node = NewNode("Node", mScene->GetRootNode());
    AddCurve(node, NewStack("Take"), {});
    const std::string text = ExportText(mScene);
    EXPECT_EQ(Count(text, "\tAnimationCurve: "), 0u);
    // The line break right after the closing quote picks the connection, which ends with the
    // property's name, and not a property record, where more fields follow.
    EXPECT_EQ(Count(text, "\"d|Y\"\n"), 1u);
}

TEST_F(Fbx7AnimationTest, Version2011GetsKeysThatItKnows) {
    FbxNode* node = NewNode("Node", mScene->GetRootNode());
    FbxAnimStack* stack = NewStack("Take");
    FbxAnimCurve* curve = AddCurve(node, stack, {0, 1, 3, 4});
    constexpr auto kClampProgressive = static_cast<FbxAnimCurveDef::ETangentMode>(
        FbxAnimCurveDef::eTangentAuto | FbxAnimCurveDef::eTangentTimeIndependent |
        FbxAnimCurveDef::eTangentClampProgressive);
    curve->KeySetTangentMode(1, kClampProgressive);
    curve->KeySetInterpolation(2, FbxAnimCurveDef::eInterpolationConstant);
    // On a constant key the bit of eTangentAuto is the one of eConstantNext, so this step takes
    // the value of the key after it, 16, instead of holding its own 9.
    curve->KeySetTangentMode(2, kClampProgressive);
    const float slope = curve->KeyGetLeftDerivative(1);

    EXPECT_EQ(Count(ExportText(mScene, "FBX201200"), "KeyVer: 4009"), 1u);
    EXPECT_EQ(Count(ExportText(mScene, "FBX201100"), "KeyVer: 4007"), 1u);
    EXPECT_EQ(curve->KeyGetTangentMode(1, true), kClampProgressive) << "the scene keeps its keys";
    // A second curve here would be a converted copy that the export had left behind in the scene.
    EXPECT_EQ(mScene->GetSrcObjectCount<FbxAnimCurve>(), 1);
    FbxDocument* plain = FbxDocument::Create(mManager, "Plain");
    static_cast<FbxAnimCurve*>(curve->Clone(FbxObject::eDeepClone, plain))->CopyFrom(*curve, true);
    EXPECT_EQ(Count(ExportText(plain, "FBX201100"), "KeyVer: 4007"), 1u);
    // The export of the plain document has replaced text.fbx, so the scene is written again before
    // it is imported below.
    ExportText(mScene, "FBX201100");

    FbxScene* scene = NewScene();
    ASSERT_TRUE(Import(scene, mFolder / "text.fbx"));
    const FbxAnimCurve* back = scene->GetSrcObject<FbxAnimCurve>();
    ASSERT_TRUE(back);
    ASSERT_EQ(back->KeyGetCount(), 4);
    // The automatic mode comes back as a user tangent. The mask looks only at that flag's bits,
    // and the slope must match the one read before the exports.
    EXPECT_EQ(back->KeyGetTangentMode(1) & FbxAnimCurveDef::eTangentUser, FbxAnimCurveDef::eTangentUser);
    EXPECT_NEAR(back->KeyGetLeftDerivative(1), slope, 1e-4);
    EXPECT_EQ(back->Evaluate(Seconds(3.5)), 16.0f) << "the step has the next key's value";
}

// Only files of version 7.7 say which ticks they hold; an exporter that chose others resets the choice at its
// end.
TEST_F(Fbx7AnimationTest, KeysKeepTheirTimesWhateverTicksWereChosen) {
    AddCurve(NewNode("Node", mScene->GetRootNode()), NewStack("Take"), {1});
    for (const char* version : {"FBX201400", "FBX202000"}) {
        for (const int read : {0, 127}) {
            SCOPED_TRACE(std::string(version) + " " + std::to_string(read));
            // The round before may have left 127 set, so the choice for writing is made anew each
            // time.
            FbxTCSetDefinition(0);
            Saved(mScene, kBinaryFbx, version);
            FbxTCSetDefinition(read);
            EXPECT_EQ(Reloaded()->GetSrcObject<FbxAnimCurve>()->KeyGetTime(0).Get(),
                      FbxTime::kTicksPerSecond);
        }
    }
    FbxTCSetDefinition(127);
}

TEST_F(Fbx7AnimationTest, RotationsAreInterpolatedAsBefore) {
    FbxNode* node = NewNode("Node", mScene->GetRootNode());
    FbxAnimStack* stack = NewStack("Take");
    for (const char* axis : {"X", "Y", "Z"}) {
        FbxAnimCurve* curve =
            node->LclRotation.GetCurve(stack->GetSrcObject<FbxAnimLayer>(), "R", axis, true);
        for (const int second : {0, 1})
            curve->KeySetValue(curve->KeyAdd(FbxTime(second * FbxTime::kTicksPerSecond)), 60.0f * second);
    }
    node->SetQuaternionInterpolation(FbxNode::eSourcePivot, eQuatInterpSlerp);
    node->UpdateRotationCurvesInterpolation();
    ASSERT_TRUE(Export(mScene, mFolder / "turn.fbx"));
    FbxScene* scene = NewScene();
    ASSERT_TRUE(Import(scene, mFolder / "turn.fbx"));
    // Evaluation follows the current stack, so it is set on both scenes first. A quarter of a
    // second lies between the keys; at a key itself the angles are the same however they are
    // interpolated, and a lost mode would go unseen.
    const auto turnOf = [](FbxScene* scene) {
        scene->SetCurrentAnimationStack(scene->GetSrcObject<FbxAnimStack>());
        return scene->FindNodeByName("Node")->EvaluateLocalRotation(FbxTime(FbxTime::kTicksPerSecond / 4));
    };
    EXPECT_EQ(turnOf(scene).Compare(turnOf(mScene), 1e-6), 0);
}

// Their files have other names for the angles of a light.
TEST_F(Fbx7AnimationTest, AnimatedLightsComeBackFromOlderVersions) {
    FbxLight* light = FbxLight::Create(mScene, "Light");
    FbxAnimCurve* curve = light->InnerAngle.GetCurve(NewStack("Take")->GetSrcObject<FbxAnimLayer>(),
                                                     "InnerAngle", nullptr, true);
    curve->KeySetValue(curve->KeyAdd(FbxTime(0)), 25);
    // The number beside each version is how many curve nodes the loaded scene has; it must be the
    // same on every pass.
    for (const auto& [version, curveNodes] :
         {std::pair("FBX201200", 2), std::pair("FBX200900", 1), std::pair("FBX202000", 1)}) {
        SCOPED_TRACE(version);
        FbxScene* scene = NewScene();
        ASSERT_TRUE(Export(mScene, mFolder / "light.fbx", kBinaryFbx, version));
        // The first pass reads the export of the source scene, the next two read what the copy
        // itself wrote, so a curve or curve node added on each trip would raise the counts.
        for (int i = 0; i < 3; ++i) {
            ASSERT_TRUE(Import(scene, mFolder / "light.fbx"));
            EXPECT_EQ(scene->GetSrcObject<FbxLight>()->InnerAngle.EvaluateValue(FbxTime(0)), 25.0);
            EXPECT_EQ(scene->GetSrcObjectCount<FbxAnimCurve>(), 1);
            EXPECT_EQ(scene->GetSrcObjectCount<FbxAnimCurveNode>(), curveNodes);
            ASSERT_TRUE(Export(scene, mFolder / "light.fbx", kBinaryFbx, version));
        }
        scene->Destroy();
    }
}

// Compares the Takes section up to the end of the text, so nothing may follow it. Keys at 5 and 6
// seconds give a span of 5 to 6, and a single key at 0 gives 0 to 0. A connected curve without
// keys gives 0 to 1, and a stack without curves gets the timeline's 0 to 9. The stack named
// Default gets no take, though it has a key.
TEST_F(Fbx7AnimationTest, TakesNameTheTimeThatTheirKeysCover) {
    FbxNode* node = NewNode("Node", mScene->GetRootNode());
    mScene->GetGlobalSettings()->SetTimelineDefaultTimeSpan(
        FbxTimeSpan(FbxTime(0), FbxTime(9 * FbxTime::kTicksPerSecond)));
    AddCurve(node, NewStack("no keys"), {});
    AddCurve(node, NewStack("two\tseconds"), {0, 2});
    AddCurve(node, NewStack("Default"), {20});
    AddCurve(node, NewStack("later"), {5, 6});
    AddCurve(node, NewStack("pose"), {0});
    NewStack("still")->Description.Set("nothing moves");
    // A span set on the stack itself becomes the local time, 1 to 3 seconds, while the reference
    // time is the timeline's 0 to 9.
    NewStack("own")->SetLocalTimeSpan(
        FbxTimeSpan(FbxTime(FbxTime::kTicksPerSecond), FbxTime(3 * FbxTime::kTicksPerSecond)));
    const std::string text = ExportText(mScene);
    const auto take = [](const char* name, const char* fileName, const std::string& rest) {
        return std::string("\tTake: \"") + name + "\" {\n\t\tFileName: \"" + fileName + "\"\n" + rest +
               "\t}\n";
    };
    EXPECT_EQ(text.substr(text.find("Takes:")),
              "Takes:  {\n\tCurrent: \"\"\n" + take("no keys", "no_keys.tak", Spans(0, 1)) +
                  take("two\tseconds", "two_seconds.tak", Spans(0, 2)) +
                  take("later", "later.tak", Spans(5, 6)) + take("pose", "pose.tak", Spans(0, 0)) +
                  take("still", "still.tak", Spans(0, 9) + "\t\tComments: \"nothing moves\"\n") +
                  take("own", "own.tak",
                       "\t\tLocalTime: 46186158000,138558474000\n\t\tReferenceTime: 0,415675422000\n") +
                  "}\n");
}

// The name in the scene counts only if a saved stack has it; otherwise Walk, the first stack, is
// written. Once Run is made current, the file names it in both places, while the scene's own
// property still says Gone.
TEST_F(Fbx7AnimationTest, AClipThatIsGoneIsNotTheCurrentOne) {
    NewStack("Walk");
    FbxAnimStack* run = NewStack("Run");
    mScene->ActiveAnimStackName.Set("Gone");
    EXPECT_NE(ExportText(mScene).find("Current: \"Walk\""), std::string::npos);
    mScene->SetCurrentAnimationStack(run);
    const std::string text = ExportText(mScene);
    EXPECT_NE(text.find("Current: \"Run\""), std::string::npos);
    EXPECT_NE(text.find("\"ActiveAnimStackName\", \"KString\", \"\", \"\", \"Run\""), std::string::npos)
        << text;
    EXPECT_STREQ(mScene->ActiveAnimStackName.Get(), "Gone");
    // Neither is one that isn't saved.
    mScene->ActiveAnimStackName.Set("Run");
    run->SetObjectFlags(FbxObject::eSavable, false);
    EXPECT_NE(ExportText(mScene).find("Current: \"Walk\""), std::string::npos);
}

// Both stacks carry a stop of 7 seconds and both takes end at 2. The selected take overrides its
// stack, so A gets 2, while B, deselected, keeps 7. The two takes without a stack are listed all
// the same, which makes four, but they add no stack.
TEST_F(Fbx7AnimationTest, StacksTakeTheSpansOfTheChosenTakes) {
    const std::string stack =
        "\" , \"\" {\n\t\tProperties70: {\n\t\t\tP: \"LocalStop\", \"KTime\", \"Time\", \"\"," +
        std::to_string(7 * kFileSecond) + "\n\t\t}\n\t}\n";
    const std::string text =
        MakeFbx7Text(7700,
                     "Definitions: {\n\tObjectType: \"AnimationStack\" {\n\t}\n}\nObjects: "
                     "{\n\tAnimationStack: 1, \"AnimStack::A" +
                         stack + "\tAnimationStack: 2, \"AnimStack::B" + stack +
                         "}\nTakes: {\n\tTake: \"A\" {\n" + Spans(1, 2) + "\t}\n\tTake: \"B\" {\n" +
                         Spans(1, 2) + "\t}\n\tTake: \"Gone\" {\n\t}\n\tTake: \"\" {\n\t}\n}\n");
    FbxImporter* importer = FbxImporter::Create(mManager, "");
    importer->SetIOSettings(mSettings);
    FbxReaderFbx7 reader(*mManager, *importer, 0, importer->GetStatus());
    ASSERT_TRUE(reader.FileOpen(mFolder.Write("takes.fbx", text).c_str()));
    // The list of takes is filled by now, so this is the point, ahead of Read, where one can be
    // deselected.
    ASSERT_TRUE(reader.GetReadOptions(true));
    ASSERT_EQ(reader.GetTakeInfo()->GetCount(), 4);
    (*reader.GetTakeInfo())[1]->mSelect = false;
    // A reader can read its file as often as asked.
    for (int i = 0; i < 2; ++i) {
        ASSERT_TRUE(reader.Read(mScene));
        ASSERT_EQ(mScene->GetSrcObjectCount<FbxAnimStack>(), 2);
        EXPECT_EQ(mScene->GetSrcObject<FbxAnimStack>(0)->LocalStop.Get().GetSecondDouble(), 2.0);
        EXPECT_EQ(mScene->GetSrcObject<FbxAnimStack>(1)->LocalStop.Get().GetSecondDouble(), 7.0);
    }
}

// The picture of the scene stands with every take and, in older versions, with every stack.
TEST_F(Fbx7AnimationTest, TheSceneKeepsItsThumbnail) {
    NewStack("Take");
    FbxThumbnail* thumbnail = FbxThumbnail::Create(mScene, "");
    thumbnail->SetSize(FbxThumbnail::e64x64);
    thumbnail->GetThumbnailImage()[7] = 201;
    mScene->GetDocumentInfo()->SetSceneThumbnail(thumbnail);
    // One stack gives one take: 2018 files hold the scene's picture and the take's, 2014 files
    // that of the stack as well.
    for (const auto& [version, count] : {std::pair("FBX201800", 2u), std::pair("FBX201400", 3u)}) {
        EXPECT_EQ(Count(ExportText(mScene, version), "Thumbnail:  {"), count) << version;
        FbxScene* scene = NewScene();
        ASSERT_TRUE(Import(scene, mFolder / "text.fbx"));
        FbxThumbnail* back = scene->GetDocumentInfo()->GetSceneThumbnail();
        ASSERT_TRUE(back);
        EXPECT_EQ(back->GetThumbnailImage()[7], 201);
        // The copy of the picture kept with the stack must not end up as properties of the loaded
        // stack.
        EXPECT_FALSE(scene->GetSrcObject<FbxAnimStack>()->RootProperty.Find("CustomWidth").IsValid());
    }
}

// A sound travels inside the file when asked, and is unpacked beside the copy.
TEST_F(Fbx7AnimationTest, SoundsTravelWithTheFile) {
    const std::string sound(5000, 'x');
    FbxAudio* audio = FbxAudio::Create(mScene, "Steps");
    audio->SetFileName(mFolder.Write("steps.wav", sound).c_str());
    std::filesystem::create_directory(mFolder / "copy");
    for (const char* format : {kBinaryFbx, kAsciiFbx}) {
        SCOPED_TRACE(format);
        for (const bool embedded : {false, true}) {
            mSettings->SetBoolProp("Export|AdvOptGrp|Fbx|EMBEDDED", embedded);
            // The embedded round deletes the sound, so each round writes it first.
            mFolder.Write("steps.wav", sound);
            ASSERT_TRUE(Export(mScene, mFolder / "sound.fbx", format));
            EXPECT_STREQ(audio->GetRelativeFileName(), "steps.wav");
            // Beside the copy there is no steps.wav, so the relative name alone leads nowhere and
            // the file without the sound has to find it where it was.
            std::filesystem::copy_file(mFolder / "sound.fbx", mFolder / "copy/sound.fbx",
                                       std::filesystem::copy_options::overwrite_existing);
            // With the original gone, only the bytes inside the file can give the sound back.
            if (embedded) std::filesystem::remove(mFolder / "steps.wav");
            FbxScene* scene = NewScene();
            ASSERT_TRUE(Import(scene, mFolder / "copy/sound.fbx"));
            ASSERT_EQ(scene->GetSrcObjectCount<FbxAudio>(), 1);
            const std::string fileName(scene->GetSrcObject<FbxAudio>()->GetFileName());
            EXPECT_EQ(fileName, embedded ? mFolder / "copy/sound.fbm/steps.wav" : mFolder / "steps.wav");
            EXPECT_EQ(TempFolder::Read(fileName), sound);
            EXPECT_EQ(std::string(scene->GetDocumentInfo()->DocumentEmbeddedUrl.Get()),
                      embedded ? mFolder / "copy/sound.fbm/" : "");
            scene->Destroy();
            std::filesystem::remove_all(mFolder / "copy/sound.fbm");
        }
    }
}

}  // namespace
}  // namespace fbxsdk
