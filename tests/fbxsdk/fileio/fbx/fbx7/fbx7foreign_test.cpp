// A file as other programs write them: sections and records in another order, records and types that the
// library doesn't know, templates and default values left out, and the viewer's own cameras among the nodes.
#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/curves/kfcurvenode.h"
#include "fbxsdk/document/fbxdocumentinfo.h"
#include "fbxsdk/document/fbxglobalcamerasettings.h"
#include "fbxsdk/document/fbxglobalsettings.h"
#include "fbxsdk/nodes/fbxcamera.h"
#include "fbxsdk/nodes/fbxcameraswitcher.h"
#include "fbxsdk/nodes/fbxskeleton.h"
#include "tests/fbxsdk/fileio/fbx/fbx7/fbx7filetest.h"
#include "tests/support/seconds.h"

namespace fbxsdk {
namespace {

// Connections stand before the objects they name, and Definitions has no counts. One connection
// names the object 999, which doesn't exist, and one has the unknown kind XX. Curve 51 holds the
// same records as curve 50 in another order. The switcher (14) and the producer camera (15) have
// no connection to the root (0), unlike Hips, Second and First.
constexpr char kForeignFile[] = R"(; FBX 7.1.0 project file
FBXHeaderExtension:  {
	FBXVersion: 7100
	Weather: 5, "x", 2.5 {
		Inner: "y"
	}
	SceneInfo: "SceneInfo::GlobalInfo", "UserData" {
		Type: "UserData"
		MetaData:  {
			Title: "Walk"
		}
	}
}
GlobalSettings:  {
	Properties70:  {
		P: "TimeMode", "enum", "", "",11
	}
}
Takes:  {
	Take: "Walk" {
		FileName: "Walk.tak"
		LocalTime: 0,92372316000
		ReferenceTime: 0,46186158000
	}
	Current: "Walk"
}
Connections:  {
	C: "OO",10,0
	C: "OO",11,10
	C: "OO",12,0
	C: "OO",13,0
	C: "OO",1,10
	C: "OO",2,12
	C: "OO",3,13
	C: "OO",4,14
	C: "OO",5,15
	C: "OO",20,10
	C: "OO",31,30
	C: "OO",40,31
	C: "OP",40,11, "Lcl Rotation"
	C: "OP",50,40, "d|X"
	C: "OO",41,31
	C: "OP",41,4, "Camera Index"
	C: "OP",51,41, "d|Camera Index"
	C: "OO",999,10
	C: "XX",10,11
}
Definitions:  {
	ObjectType: "AnimationStack" {
	}
	ObjectType: "AnimationLayer" {
	}
	ObjectType: "AnimationCurveNode" {
	}
	ObjectType: "AnimationCurve" {
	}
	ObjectType: "Geometry" {
		PropertyTemplate: "NoSuchClass" {
			Properties70:  {
				P: "Color", "ColorRGB", "Color", "",1,0,0
			}
		}
	}
	ObjectType: "NodeAttribute" {
	}
	ObjectType: "Model" {
	}
}
Objects:  {
	AnimationCurve: 50, "AnimCurve::", "" {
		KeyValueFloat: *2 {
			a: 0,90
		}
		KeyTime: *2 {
			a: 0,46186158000
		}
		KeyAttrRefCount: *1 {
			a: 2
		}
		KeyAttrDataFloat: *4 {
			a: 0,0,0,0
		}
		KeyAttrFlags: *1 {
			a: 4
		}
		KeyVer: 4008
		Default: 0
	}
	AnimationCurve: 51, "AnimCurve::", "" {
		Default: 1
		KeyVer: 4008
		KeyTime: *2 {
			a: 0,46186158000
		}
		KeyValueFloat: *2 {
			a: 1,2
		}
		KeyAttrFlags: *1 {
			a: 2
		}
		KeyAttrDataFloat: *4 {
			a: 0,0,0,0
		}
		KeyAttrRefCount: *1 {
			a: 2
		}
	}
	AnimationCurveNode: 40, "AnimCurveNode::R", "" {
		Properties70:  {
			P: "d|X", "Number", "", "A",0
			P: "d|Y", "Number", "", "A",0
			P: "d|Z", "Number", "", "A",0
		}
	}
	AnimationCurveNode: 41, "AnimCurveNode::Camera Index", "" {
		Properties70:  {
			P: "d|Camera Index", "Integer", "", "A",1
		}
	}
	AnimationLayer: 31, "AnimLayer::Base", "" {
	}
	AnimationStack: 30, "AnimStack::Walk", "" {
	}
	Model: 10, "Model::Hips", "LimbNode" {
		Culling: "CullingOff"
		Properties70:  {
			P: "InheritType", "enum", "", "",2
			P: "Lcl Translation", "Lcl Translation", "", "A+",0,100,0
		}
		Version: 231
		MoreWeather: "z"
	}
	Model: 11, "Model::Leg", "LimbNode" {
		Properties70:  {
			P: "Lcl Translation", "Lcl Translation", "", "A",0,0,10
		}
	}
	Model: 12, "Model::Second", "Camera" {
	}
	Model: 13, "Model::First", "Camera" {
	}
	Model: 14, "Model::Camera Switcher", "CameraSwitcher" {
	}
	Model: 15, "Model::Producer Top", "Camera" {
	}
	NodeAttribute: 1, "NodeAttribute::", "LimbNode" {
	}
	NodeAttribute: 2, "NodeAttribute::", "Camera" {
	}
	NodeAttribute: 3, "NodeAttribute::", "Camera" {
	}
	NodeAttribute: 4, "NodeAttribute::Switcher", "CameraSwitcher" {
		CameraIndexName: "Model::First","Model::Second"
	}
	NodeAttribute: 5, "NodeAttribute::", "Camera" {
		Position: 0,4000,0
	}
	Geometry: 20, "Geometry::Body", "Mesh" {
		Vertices: *3 {
			a: 0,0,0
		}
	}
	Weather: 60, "Weather::Rain", "" {
		Amount: 3
	}
}
)";

class Fbx7ForeignTest : public Fbx7FileTest {
protected:
    // The name of the camera that the switcher shows.
    std::string GetShownCamera(double seconds) {
        // The switcher belongs to the scene's global camera settings, so it is found there and not
        // through the node tree.
        const FbxCameraSwitcher* switcher = mScene->GetGlobalCameraSettings().GetCameraSwitcher();
        if (!switcher) return "no switcher";
        // The index counts from 1, while GetSrcObject counts from 0. An index without a camera
        // ends in "none" instead of a crash.
        const int index = switcher->CameraIndex.EvaluateValue(Seconds(seconds));
        const FbxCamera* camera = mScene->GetSrcObject<FbxCamera>(index - 1);
        return camera ? camera->GetNode()->GetName() : "none";
    }
};

TEST_F(Fbx7ForeignTest, IsReadAndKeepsItsMeaningOverSaves) {
    ASSERT_TRUE(Import(mScene, mFolder.Write("foreign.fbx", kForeignFile)));
    // Each pass checks what the step before it left in mScene. The first sees the foreign file
    // itself, the next ones the scene after it was saved in the previous format and loaded again.
    for (const char* format : {kAsciiFbx, kBinaryFbx, kEncryptedFbx}) {
        EXPECT_STREQ(mScene->GetDocumentInfo()->mTitle, "Walk");
        // The file gives the time mode as the bare number 11, without a template or a default to
        // lean on.
        EXPECT_EQ(mScene->GetGlobalSettings()->GetTimeMode(), FbxTime::eFrames24);
        // These are Hips, Second and First, the models that are connected to 0. The switcher and
        // the producer camera mustn't be counted.
        ASSERT_EQ(mScene->GetRootNode()->GetChildCount(), 3);
        FbxNode* hips = mScene->GetRootNode()->GetChild(0);
        EXPECT_STREQ(hips->GetName(), "Hips");
        // Both the limb 1 and the geometry 20 are connected to Hips, and the limb has to remain
        // reachable as its skeleton.
        EXPECT_TRUE(hips->GetSkeleton());
        FbxTransform::EInheritType inheritType;
        hips->GetTransformationInheritType(inheritType);
        EXPECT_EQ(inheritType, FbxTransform::eInheritRotatedSpace) << "that of a joint below a plain node";

        ASSERT_EQ(mScene->GetSrcObjectCount<FbxAnimStack>(), 1);
        FbxAnimStack* stack = mScene->GetSrcObject<FbxAnimStack>();
        // The times come from the take, as the stack's own record is empty. 46186158000 units are
        // one second, so a LocalTime that ends at 92372316000 gives 2 seconds.
        EXPECT_EQ(stack->LocalStop.Get(), Seconds(2.0));
        EXPECT_EQ(stack->ReferenceStop.Get(), Seconds(1.0));
        // The evaluation below goes by the scene's current stack, so it has to be set first.
        mScene->SetCurrentAnimationStack(stack);
        FbxAnimCurveNode* rotation =
            hips->GetChild(0)->LclRotation.GetCurveNode(stack->GetSrcObject<FbxAnimLayer>());
        ASSERT_TRUE(rotation);
        EXPECT_EQ(rotation->GetKFCurveNode()->GetLayerType(), KFCL_EULER_XYZ);
        // Hips stands at (0, 100, 0) and the leg at (0, 0, 10) below it, which adds up to (0, 100,
        // 10). The X curve runs from 0 to 90 degrees within one second, so half a second gives 45.
        const FbxAMatrix leg = hips->GetChild(0)->EvaluateGlobalTransform(Seconds(0.5));
        EXPECT_EQ(leg.GetT(), FbxVector4(0, 100, 10));
        EXPECT_NEAR(leg.GetR()[0], 45.0, 1e-4);

        EXPECT_FALSE(mScene->FindNodeByName("Producer Top"));
        // The cameras' nodes stand in the file as Second, then First, but the switcher's
        // CameraIndexName lists First before Second, and that list decides. Its curve goes from 1
        // at the start to 2 at one second, hence First and then Second.
        EXPECT_EQ(GetShownCamera(0.0), "First");
        EXPECT_EQ(GetShownCamera(1.0), "Second");

        ASSERT_TRUE(Export(mScene, mFolder / "saved.fbx", format));
        // The file is loaded into the same scene. The next pass expects three children and one
        // stack again, so the import has to replace the old content and not add to it.
        ASSERT_TRUE(Import(mScene, mFolder / "saved.fbx"));
    }
}

}  // namespace
}  // namespace fbxsdk
