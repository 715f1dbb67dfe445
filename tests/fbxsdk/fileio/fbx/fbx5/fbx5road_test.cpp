// Whole scenes from the FBX 5 writer to the importer. What the records themselves have to look like is tested
// beside each writer.
#include <string>

#include "fbxsdk/base/fbxlimits.h"
#include "fbxsdk/fileio/fbx/fbx5/fbxwriterfbx5.h"
#include "fbxsdk/nodes/fbxcamera.h"
#include "fbxsdk/nodes/fbxlight.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "tests/fbxsdk/fileio/fbx/fbx5/fbx5filetest.h"
#include "tests/support/characterscene.h"

namespace fbxsdk {
namespace {

class Fbx5RoadTest : public Fbx5FileTest {
protected:
    // The records of a file with the scene, which Reloaded imports.
    std::string SavedOld(FbxScene* scene, FbxWriterFbx5::EExportMode mode, const char* version = "") {
        const std::string path = mFolder / "saved.fbx";
        FbxExporter* exporter = FbxExporter::Create(mManager, "");
        exporter->SetIOSettings(mSettings);
        FbxStatus status;
        {
            FbxWriterFbx5 writer(*mManager, *exporter, 0, status);
            writer.SetExportMode(mode);
            writer.SetFileExportVersion(version);
            EXPECT_TRUE(writer.FileCreate(path.c_str()) && writer.Write(scene) && writer.FileClose())
                << status.GetErrorString();
        }
        exporter->Destroy();
        return RecordDump::File(path);
    }
};

TEST_F(Fbx5RoadTest, ACharacterComesBack) {
    FillCharacterScene(mScene, mFolder / "textures");
    // Materials that differ only in their names would become one.
    static_cast<FbxSurfacePhong*>(mScene->GetMaterial("Cloth"))->Diffuse.Set(FbxDouble3(0, 0.5, 1));
    for (const auto mode : {FbxWriterFbx5::eASCII, FbxWriterFbx5::eBINARY}) {
        // Joint orients go into the rotations.
        SavedOld(mScene, mode, "FBX53_MB55");
        FbxScene* copy = Reloaded();
        // The layout has no name for it.
        FbxNode* body = copy->GetRootNode()->FindChild("Body");
        ASSERT_TRUE(body && body->GetMesh() && body->GetMesh()->GetElementUV());
        body->GetMesh()->GetElementUV()->SetName("map");
        EXPECT_EQ(DescribeCharacter(copy), DescribeCharacter(mScene));
        // Nodes come back in the order of their names.
        const std::string second = SavedOld(copy, mode);
        ExpectSameRecords(second, SavedOld(Reloaded(), mode));
    }
}

TEST_F(Fbx5RoadTest, NodesKeepWhatTheyAre) {
    FbxNode* lamp = NewNode("Lamp", mScene->GetRootNode());
    FbxLight* light = FbxLight::Create(mScene, "");
    lamp->SetNodeAttribute(light);
    light->LightType.Set(FbxLight::eSpot);
    light->InnerAngle.Set(15.0);
    light->OuterAngle.Set(30.0);
    FbxNode* eye = NewNode("Eye", lamp);
    FbxCamera* camera = FbxCamera::Create(mScene, "");
    eye->SetNodeAttribute(camera);
    camera->FocalLength.Set(50.0);
    camera->UseRealTimeDOFAndAA.Set(true);
    eye->SetTarget(lamp);
    eye->LclTranslation.Set(FbxDouble3(1, 2, 3));
    FbxProperty twist = FbxProperty::Create(eye, FbxDoubleDT, "Twist (Number)");
    twist.ModifyFlag(FbxPropertyFlags::eUserDefined, true);
    twist.Set(0.5);
    FbxLimits& limits = eye->GetTranslationLimits();
    limits.SetActive(true);
    limits.SetMaxXActive(true);
    limits.SetMax(FbxDouble3(5, 0, 0));
    limits.SetMinYActive(true);
    limits.SetMaxYActive(true);

    for (const auto mode : {FbxWriterFbx5::eASCII, FbxWriterFbx5::eBINARY}) {
        const std::string records = SavedOld(mScene, mode);
        FbxScene* copy = Reloaded();
        FbxNode* copiedLamp = copy->GetRootNode()->FindChild("Lamp", false);
        ASSERT_TRUE(copiedLamp && copiedLamp->GetLight());
        EXPECT_EQ(copiedLamp->GetLight()->LightType.Get(), FbxLight::eSpot);
        EXPECT_EQ(copiedLamp->GetLight()->InnerAngle.Get(), 15.0);
        EXPECT_EQ(copiedLamp->GetLight()->OuterAngle.Get(), 30.0);
        FbxNode* copiedEye = copiedLamp->FindChild("Eye", false);
        ASSERT_TRUE(copiedEye && copiedEye->GetCamera());
        EXPECT_EQ(copiedEye->GetCamera()->FocalLength.Get(), 50.0);
        EXPECT_TRUE(copiedEye->GetCamera()->UseRealTimeDOFAndAA.Get());
        EXPECT_EQ(copiedEye->GetTarget(), copiedLamp);
        EXPECT_EQ(copiedEye->LclTranslation.Get(), FbxDouble3(1, 2, 3));
        EXPECT_EQ(copiedEye->RootProperty.Find("Twist (Number)").Get<double>(), 0.5);
        // Along X it has only a most, along Y it is locked, and along Z free.
        const FbxLimits& copiedLimits = copiedEye->GetTranslationLimits();
        EXPECT_TRUE(copiedLimits.GetActive());
        EXPECT_EQ(copiedLimits.Apply(FbxDouble3(10, 10, 10)), FbxDouble3(5, 0, 10));
        EXPECT_EQ(copiedLimits.Apply(FbxDouble3(-10, -10, -10)), FbxDouble3(-10, 0, -10));
        ExpectSameRecords(records, SavedOld(copy, mode));
        copy->Destroy();
    }
}

}  // namespace
}  // namespace fbxsdk
