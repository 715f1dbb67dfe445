// Files put together by hand, as programs of that time wrote them.
#include "fbxsdk/fileio/fbx/fbx5/fbxreaderfbx5.h"

#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/base/fbxlimits.h"
#include "fbxsdk/document/fbxdocumentinfo.h"
#include "fbxsdk/document/fbxglobalsettings.h"
#include "fbxsdk/document/fbxpose.h"
#include "fbxsdk/document/fbxtakeinfo.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/nodes/fbxcamera.h"
#include "fbxsdk/nodes/fbxcameraswitcher.h"
#include "fbxsdk/nodes/fbxlight.h"
#include "fbxsdk/nodes/fbxmarker.h"
#include "fbxsdk/nodes/fbxnull.h"
#include "fbxsdk/nodes/fbxskeleton.h"
#include "fbxsdk/rigging/fbxblendshapechannel.h"
#include "fbxsdk/rigging/fbxcharacter.h"
#include "fbxsdk/rigging/fbxcharacterpose.h"
#include "fbxsdk/rigging/fbxcluster.h"
#include "fbxsdk/rigging/fbxconstraintparent.h"
#include "fbxsdk/rigging/fbxshape.h"
#include "fbxsdk/rigging/fbxskin.h"
#include "fbxsdk/shading/fbxfiletexture.h"
#include "fbxsdk/shading/fbxsurfacematerial.h"
#include "tests/fbxsdk/fileio/fbx/fbx5/fbx5filetest.h"
#include "tests/support/seconds.h"

namespace fbxsdk {

namespace {

class FbxReaderFbx5Test : public Fbx5FileTest {};

// Each node in a record at the top, children before their parents.
constexpr char kRig[] = R"(Model: "Model::Lamp" {
	Version: 194
	Hidden: "True"
	Type: "Light"
	LightTypeVersion: 202
	LightType: 2
	Color: 1.0,0.5,0.25
	Intensity: 80.0
	ConeAngle: 30.0
	Fog: 50.0
}
Model: "Model::Eye" {
	Version: 194
	LookAtModel: "Model::Hips"
	Type: "Camera"
	Version: 220
	Position: 1.0,2.0,3.0
	Up: 0.0,1.0,0.0
	LookAt: 0.0,0.0,0.0
	Type: 1
	AspectType: 2
	AspectW: 640.0
	AspectH: 480.0
	FormatName: "640x480"
	ApertureFormat: "Imax"
	FocalLength: 50.0
	DisplayMode: 9
	CameraAndLens:  {
		DepthOfField: 1,1,2.0,300.0
		UseOverSamplingTime: 0
	}
}
Model: "Model::Hips" {
	Version: 194
	Shading: Y
	Culling: "CullingOnCW"
	Type: "LimbNode"
	Properties:  {
		Version: 100
		Size: 25.0
		Color: 0.1,0.2,0.3
	}
	UserProperty:  {
		Name: "Mood"
		Type: "Number"
		Label: "How it is"
		Value: 0.5
		Min: -1.0
	}
	UserProperty:  {
		Name: "Odd"
		Type: "Nonsense"
		Value: 0.5
	}
	Channel: "Transform" {
		Channel: "T" {
			Channel: "X" {
				Default: 1.5
			}
			Channel: "Y" {
				Default: 2.5
			}
			Channel: "Z" {
				Default: 3.5
			}
		}
	}
	Children: "Model::Lamp","Model::Eye"
}
Model: "Model::Ground" {
	Version: 194
	Type: "Null"
	Properties:  {
		Size: 7.0
	}
}
)";

// Covers the flat layout, where each node is a record at the top and names its children. Lamp and
// Eye come before Hips, so a parent can't be expected to exist when its child is read.
TEST_F(FbxReaderFbx5Test, ReadsAFlatListOfNodes) {
    for (const EEncoding encoding : {eAscii, eBinary}) {
        SCOPED_TRACE(encoding);
        Read(kRig, encoding);
        FbxNode* root = mScene->GetRootNode();
        // The second round expects the same count, so nothing of the first file may stay in the
        // scene.
        ASSERT_EQ(root->GetChildCount(), 2);
        // By their names.
        EXPECT_STREQ(root->GetChild(0)->GetName(), "Ground");
        EXPECT_EQ(root->GetChild(0)->GetNull()->Size.Get(), 7);
        FbxNode* hips = root->GetChild(1);
        ASSERT_EQ(hips->GetChildCount(), 2);
        // The position comes from the Default values of the Transform channel. The record has no
        // other place for it.
        EXPECT_EQ(FbxVector4(hips->LclTranslation.Get()), FbxVector4(1.5, 2.5, 3.5));
        EXPECT_EQ(hips->GetShadingMode(), FbxNode::eShadingY);
        EXPECT_EQ(hips->mCullingType, FbxNode::eCullingOnCW);
        EXPECT_EQ(hips->GetSkeleton()->Size.Get(), 25);
        EXPECT_EQ(hips->GetSkeleton()->GetLimbNodeColor(), FbxColor(0.1, 0.2, 0.3));
        const FbxProperty mood = hips->RootProperty.Find("Mood (Number)");
        EXPECT_EQ(mood.Get<double>(), 0.5);
        // The record has Min but no Max, so one limit is set and the other stays off.
        EXPECT_EQ(mood.GetMinLimit(), -1);
        EXPECT_FALSE(mood.HasMaxLimit());
        // A property with an unknown type is left out, and the rest of the node is still read.
        EXPECT_FALSE(hips->RootProperty.Find("Odd (Nonsense)").IsValid());

        const FbxNode* lamp = hips->GetChild(0);
        EXPECT_FALSE(lamp->GetVisibility());
        EXPECT_EQ(lamp->GetLight()->LightType.Get(), FbxLight::eSpot);
        EXPECT_EQ(lamp->GetLight()->Intensity.Get(), 80);
        // The file says nothing about this, so the value has to be the default of a new light.
        EXPECT_TRUE(lamp->GetLight()->CastLightOnObject.Get());
        const FbxNode* eye = hips->GetChild(1);
        // LookAtModel names Hips, whose record comes after the one of the camera.
        EXPECT_EQ(eye->GetTarget(), hips);
        const FbxCamera& camera = *eye->GetCamera();
        EXPECT_EQ(FbxVector4(camera.Position.Get()), FbxVector4(1, 2, 3));
        // A camera record has two entries called Type: the first is the kind of node, the later
        // one, 1 here, the projection. Version comes twice in the same way, so a lookup of the
        // first entry alone would miss the camera's own.
        EXPECT_EQ(camera.CameraProjectionType.Get(), FbxCamera::eOrthogonal);
        EXPECT_EQ(camera.GetFormat(), FbxCamera::e640x480);
        EXPECT_EQ(camera.GetApertureFormat(), FbxCamera::eIMax);
        EXPECT_EQ(camera.FocalLength.Get(), 50);
        // DisplayMode is one number for several settings of the back plate. The 9 of this file
        // turns on fit and crop and leaves center and keep ratio off.
        EXPECT_TRUE(camera.GetBackPlateFitImage() && camera.GetBackPlateCrop());
        EXPECT_FALSE(camera.GetBackPlateCenter() || camera.GetBackPlateKeepRatio());
        // The distance is the last of the four numbers in DepthOfField.
        EXPECT_EQ(camera.FocusDistance.Get(), 300);
        EXPECT_TRUE(camera.UseRealTimeDOFAndAA.Get());
    }
}

// Files of version 5.8 can have lists of objects and links in place of the flat list.
constexpr char kObjects[] = R"(Definitions:  {
	ObjectType: "Model" {
		Count: 3
	}
	ObjectType: "Constraint" {
		Count: 1
	}
	ObjectType: "Model" {
		Count: 1
	}
	ObjectType: "GenericNode" {
		Count: 1
	}
}
Objects:  {
	Model: "Model::Hips", "LimbNode" {
		Version: 231
		Type: "LimbNode"
		Properties:  {
			Version: 100
			RotationActive: 1
			PreRotation: 0.0,90.0,0.0
			RotationOrder: 1
		}
		Channel: "Visibility" {
			Default: 1.0
		}
	}
	Model: "Model::Foot", "Null" {
		Version: 232
		Type: "Null"
		Properties:  {
			Version: 100
			Size: 20.0
		}
		Properties:  {
			Version: 100
			RotationActive: 1
			PreRotation: 0.0,0.0,45.0
		}
	}
	Model: "Model::Producer Top", "Camera" {
		Version: 232
		Type: "Camera"
		Position: 0.0,500.0,0.0
	}
	GenericNode: "GenericNode::Note", "" {
		Version: 100
	}
	Material: "Material::Unlisted", "" {
		Version: 100
	}
}
Connections:  {
	Connect: "OO", "Model::Hips", "Model::Scene"
	Connect: "OO", "Model::Foot", "Model::Hips"
	Connect: "OO", "Model::Foot", "Model::Hips"
	Connect: "OO", "Model::Producer Top", "Model::Scene"
	Connect: "PO", "Model::Lost", "Size", "Model::Foot"
	Connect: "OP", "Model::Hips", "Model::Foot", "LookAtProperty"
}
Version5:  {
	AmbientRenderSettings:  {
		AmbientLightColor: 0.1,0.2,0.3,1.0
	}
	Settings:  {
		FrameRate: "25"
		TimeMarker: "a" {
			Time: 0
		}
		TimeMarker: "b" {
			Time: 46186158000
			Loop: 1
		}
		ReferenceTimeIndex: 1
	}
}
)";

// Covers the layout with Definitions, Objects and Connections. The order of nodes comes from the
// connections here, and the kinds of objects that are read come from the definitions.
TEST_F(FbxReaderFbx5Test, ReadsObjectsAndTheirLinks) {
    for (const EEncoding encoding : {eAscii, eBinary}) {
        SCOPED_TRACE(encoding);
        Read(kObjects, encoding);
        const FbxNode* root = mScene->GetRootNode();
        // Two nodes in all, counted through every level. Foot is connected to Hips twice and must
        // not be added twice, and Producer Top belongs to the camera settings, not to the tree.
        ASSERT_EQ(root->GetChildCount(true), 2);
        const FbxNode* hips = root->GetChild(0);
        const FbxNode* foot = hips->GetChild(0);
        EXPECT_STREQ(foot->GetName(), "Foot");
        // The target comes from the connection to LookAtProperty. The connection before it starts
        // at Model::Lost, which doesn't exist, and must not keep this one from being made.
        EXPECT_EQ(foot->GetTarget(), hips);
        // Foot has two records called Properties. The first one holds the size of the null, the
        // second one the rotation of the node, so both have to be read. Hips has a single one with
        // the rotation in it.
        EXPECT_EQ(static_cast<const FbxNull*>(foot->GetNodeAttribute())->Size.Get(), 20.0);
        EXPECT_EQ(foot->GetPreRotation(FbxNode::eSourcePivot), FbxVector4(0, 0, 45));
        EXPECT_EQ(hips->GetPreRotation(FbxNode::eSourcePivot), FbxVector4(0, 90, 0));
        FbxEuler::EOrder order;
        hips->GetRotationOrder(FbxNode::eSourcePivot, order);
        // The 1 in RotationOrder stands for XZY.
        EXPECT_EQ(order, FbxEuler::eEulerXZY);
        // The file has a material under Objects, but Definitions doesn't list that type, so the
        // record is passed over. GenericNode is listed and therefore read.
        EXPECT_EQ(mScene->GetSrcObjectCount<FbxSurfaceMaterial>(), 0);
        EXPECT_EQ(mScene->GetGenericNodeCount(), 1);
        const FbxCamera* top = mScene->GetGlobalCameraSettings().GetCameraProducerTop();
        EXPECT_EQ(FbxVector4(top->Position.Get()), FbxVector4(0, 500, 0));

        const FbxGlobalSettings& settings = *mScene->GetGlobalSettings();
        EXPECT_EQ(settings.GetAmbientColor(), FbxColor(0.1, 0.2, 0.3));
        // FrameRate is text, and "25" is matched to the PAL mode.
        EXPECT_EQ(settings.GetTimeMode(), FbxTime::ePAL);
        ASSERT_EQ(settings.GetTimeMarkerCount(), 2);
        // The second marker is at 46186158000 ticks, one second in these files. Kept as a plain
        // number, it would be another time in the ticks of today.
        EXPECT_EQ(settings.GetTimeMarker(1).mTime, Seconds(1));
        EXPECT_EQ(settings.GetCurrentTimeMarker(), 1);
    }
}

// The offset stands in the record of the constraint, but the source it applies to becomes known
// through Connections, which come later. The six numbers have to be kept until then, the first
// three for rotation and the last three for translation.
TEST_F(FbxReaderFbx5Test, KeepsTheDistanceToWhatAConstraintFollows) {
    const std::string records = R"x(Definitions:  {
	ObjectType: "Model" {
	}
	ObjectType: "Constraint" {
	}
}
Objects:  {
	Model: "Model::Hand", "Null" {
		Type: "Null"
	}
	Model: "Model::Sword", "Null" {
		Type: "Null"
	}
	Constraint: "Constraint::Hold", "Parent-Child" {
		Version: 101
		Offset: 0.0,90.0,0.0,1.0,2.0,3.0
	}
}
Connections:  {
	Connect: "OO", "Model::Hand", "Model::Scene"
	Connect: "OO", "Model::Sword", "Model::Scene"
	Connect: "OP", "Model::Sword", "Constraint::Hold", "Constrained object (Child)"
	Connect: "OP", "Model::Hand", "Constraint::Hold", "Source (Parent)"
}
)x";
    for (const EEncoding encoding : {eAscii, eBinary}) {
        SCOPED_TRACE(encoding);
        Read(records, encoding);
        const auto* hold = mScene->GetSrcObject<FbxConstraintParent>();
        ASSERT_TRUE(hold);
        // The constrained object is connected to the same constraint but to another property, so
        // Sword must not count as a source.
        ASSERT_EQ(hold->GetConstraintSourceCount(), 1);
        const FbxObject* hand = hold->GetConstraintSource(0);
        EXPECT_EQ(hold->GetRotationOffset(hand), FbxVector4(0, 90, 0));
        EXPECT_EQ(hold->GetTranslationOffset(hand), FbxVector4(1, 2, 3));
        // The manager knows it, and destroys it with all others.
        mManager->RemoveObjectsOfType(FbxConstraint::ClassId);
        // FbxConstraintParent derives from the class that was removed, so it has to go with it. An
        // object the manager didn't know would still be connected to the scene.
        EXPECT_FALSE(mScene->GetSrcObject<FbxConstraintParent>());
    }
}

// Checks which class the type and subtype of a record lead to. For each row a file with a single
// object called "It" is read, and the object is then looked for by that name.
TEST_F(FbxReaderFbx5Test, MakesAnObjectOfEachKind) {
    struct Case {
        const char* mType;
        const char* mSubType;
        // Empty for what is passed over.
        const char* mClass;
    };
    for (const Case& row :
         {Case{"Model", "Null", "FbxNode"}, Case{"Material", "", "FbxSurfacePhong"},
          Case{"Texture", "", "FbxFileTexture"}, Case{"Video", "Clip", "FbxVideo"},
          Case{"Deformer", "Skin", "FbxSkin"}, Case{"Deformer", "Cluster", "FbxCluster"},
          Case{"Deformer", "Other", ""}, Case{"Pose", "BindPose", "FbxPose"},
          Case{"Pose", "RestPose", "FbxPose"}, Case{"Pose", "CharacterPose", ""},
          Case{"GenericNode", "", "FbxGenericNode"},
          Case{"Constraint", "Position From Positions", "FbxConstraintPosition"},
          Case{"Constraint", "Single Chain IK", "FbxConstraintSingleChainIK"}, Case{"Constraint", "aim", ""},
          Case{"Constraint", "Character", "FbxCharacter"},
          Case{"ControlSetPlug", "ControlSetPlug", "FbxControlSetPlug"}, Case{"Device", "", ""}}) {
        SCOPED_TRACE(std::string(row.mType) + ", " + row.mSubType);
        // The type stands in three places of the file: in the definitions, as the name of the
        // record and as the prefix of the object's name. Without the definition the record would
        // be passed over.
        const std::string type = row.mType;
        Read("Definitions:  {\nObjectType: \"" + type + "\" {\n}\n}\nObjects:  {\n" + type + ": \"" + type +
             "::It\", \"" + row.mSubType + "\" {\nType: \"Null\"\n}\n}\n");
        const FbxObject* object = mScene->RootProperty.FindSrcObject("It");
        // No object gives an empty text, which is what the table has for the kinds that are passed
        // over. A CharacterPose without a scene of its own is one of them.
        EXPECT_STREQ(object ? object->GetClassId().GetName() : "", row.mClass);
    }
}

// The listed text holds both layouts, with node A at the top and node B under Objects, so the node
// that turns up tells which layout was read. The lists count from 5800 on and need Definitions; at
// 4500 and 5700 they are ignored.
TEST_F(FbxReaderFbx5Test, KnowsTheLayoutByVersionAndDefinitions) {
    const std::string flat = "Model: \"Model::A\" {\nType: \"Null\"\n}\n";
    const std::string listed = flat + "Definitions:  {\nObjectType: \"Model\" {\n}\n}\n" + "Objects:  {\n" +
                               "Model: \"Model::B\", \"Null\" {\nType: \"Null\"\n}\n}\n" +
                               "Connections:  {\nConnect: \"OO\", \"Model::B\", \"Model::Scene\"\n}\n";
    struct Case {
        int mVersion;
        // A reference will do, since both texts live in the test longer than the table.
        const std::string& mRecords;
        const char* mNode;
    };
    for (const Case& row : {Case{4500, listed, "A"}, Case{5700, listed, "A"}, Case{5800, flat, "A"},
                            Case{5800, listed, "B"}, Case{5900, listed, "B"}}) {
        SCOPED_TRACE(row.mVersion);
        const Result result = ReadOld(mFolder.Write("old.fbx", MakeFbx7Text(row.mVersion, row.mRecords)));
        ASSERT_TRUE(result) << result;
        EXPECT_TRUE(Find(row.mNode));
        // Exactly one node, so the two layouts are never mixed.
        EXPECT_EQ(mScene->GetRootNode()->GetChildCount(), 1);
    }
}

// In the flat list, with the viewer's cameras.
TEST_F(FbxReaderFbx5Test, ReadsTheSettingsOfAScene) {
    // The settings follow the nodes of the rig, because a flat file without any node is refused.
    const std::string records = std::string(kRig) + R"(FogOptions:  {
	FlogEnable: 1
	FogStart: 5.0
	FogEnd: 50.0
	FogColor: 0.2,0.3,0.4,0.5
}
ShadowPlanes:  {
	Count: 3
	Plane: 0.0,1.0,0.0,0.0,2.0,0.0,1
	Plane: 0.0,3.0,0.0,0.0,4.0,0.0,0
	UseShadow: 1
	ShadowIntensity: 60.0
}
RendererSetting:  {
	DefaultCamera: "Producer Top"
	DefaultViewingMode: 1
}
Settings:  {
	Camera: "Model::Producer Top" {
		Version: 194
		Version: 220
		Position: 0.0,50.0,0.0
		Type: 1
		NearPlane: 2.0
		FocalLength: 70.0
	}
	Camera: "Somebody else" {
		Version: 220
	}
	TimeMode: 8
	FrameRate: "0.0"
}
)";
    for (const EEncoding encoding : {eAscii, eBinary}) {
        SCOPED_TRACE(encoding);
        Read(records, encoding);
        FbxGlobalLightSettings& lights = mScene->GetGlobalLightSettings();
        EXPECT_TRUE(lights.GetFogEnable());
        EXPECT_EQ(lights.GetFogEnd(), 50);
        // The file has 0.5 as the fourth number of the color, but the alpha that arrives is 1.
        EXPECT_EQ(lights.GetFogColor(), FbxColor(0.2, 0.3, 0.4, 1));
        // Count says 3, but two Plane records follow. The records themselves are counted.
        ASSERT_EQ(lights.GetShadowPlaneCount(), 2);
        EXPECT_EQ(lights.GetShadowPlane(1)->mOrigin[1], 3);
        EXPECT_EQ(lights.GetShadowIntensity(), 60);
        const FbxGlobalCameraSettings& cameras = mScene->GetGlobalCameraSettings();
        EXPECT_STREQ(cameras.GetDefaultCamera(), "Producer Top");
        EXPECT_EQ(cameras.GetDefaultViewingMode(), FbxGlobalCameraSettings::eXRay);
        // Settings has two cameras. The one called Producer Top goes into the camera settings of
        // the scene, and the unknown name of the other must not make the read fail.
        EXPECT_EQ(cameras.GetCameraProducerTop()->NearPlane.Get(), 2);
        EXPECT_EQ(cameras.GetCameraProducerTop()->FocalLength.Get(), 70);
        // TimeMode counts by an older list, so the expected value goes through the same
        // conversion. The frame rate "0.0" beside it must not replace the mode.
        EXPECT_EQ(mScene->GetGlobalSettings()->GetTimeMode(), FbxGetTimeModeFromOldValue(8));
    }
}

// Guards against a mode that stays from one read to the next, since the same fixture reads file
// after file.
TEST_F(FbxReaderFbx5Test, TakesNoFrameRateOfAnEarlierFile) {
    const auto read = [&](const char* rate) {
        Read(std::string("Model: \"Model::A\" {\nType: \"Null\"\n}\nSettings:  {\nFrameRate: \"") + rate +
             "\"\n}\n");
        return mScene->GetGlobalSettings()->GetTimeMode();
    };
    // Taken from a new scene, so the test doesn't depend on which mode is the default.
    const FbxTime::EMode defaultMode = FbxScene::Create(mManager, "")->GetGlobalSettings()->GetTimeMode();
    // The text has to match a known rate: "29.97" does, while "29.98" falls back to the default
    // just like an empty or unreadable text.
    for (const auto& [rate, mode] :
         {std::pair("29.97", FbxTime::eNTSCFullFrame), std::pair("23.98", FbxTime::eFilmFullFrame),
          std::pair("", defaultMode), std::pair("29.98", defaultMode), std::pair("Custom", defaultMode)}) {
        // Each round first reads a file with rate 15, which leaves the scene in custom mode. If
        // the next file could keep an old mode, eCustom would show up in place of the expected
        // one.
        EXPECT_EQ(read("15"), FbxTime::eCustom);
        EXPECT_EQ(mScene->GetGlobalSettings()->GetCustomFrameRate(), 15);
        EXPECT_EQ(read(rate), mode) << rate;
    }
}

// -- A character with all that hangs on it --

constexpr char kCharacter[] = R"(Model: "Model::Body" {
	Version: 194
	Material: "Material::Skin" {
		Version: 100
		ShadingModel: "phong"
		Diffuse: 0.5,0.25,1.0
	}
	Material: "Material::Cloth" {
		Version: 100
		ShadingModel: "phong"
	}
	Texture: "Texture::Face" {
		Type: "TextureVideoClip"
		Version: 202
		Media: "Picture"
		Texture_Mapping_Type: "UV"
		TextureUse: "Standard"
	}
	Link: "Hips" {
		Mode: "Total1"
		Indexes: 0,2
		Weights: 1.0,0.5
		Transform: 1.0,0.0,0.0,0.0,0.0,1.0,0.0,0.0,0.0,0.0,1.0,0.0,-1.0,-2.0,-3.0,1.0
		TransformLink: 1.0,0.0,0.0,0.0,0.0,1.0,0.0,0.0,0.0,0.0,1.0,0.0,1.0,2.0,3.0,1.0
	}
	Shape: "Smile" {
		Indexes: 1
		Vertices: 0.0,0.0,5.0
	}
	GeometryVersion: 123
	Vertices: 0.0,0.0,0.0,1.0,0.0,0.0,0.0,1.0,0.0,1.0,1.0,0.0
	MaterialAssignation: "ByPolygon"
	Materials: 1,0
	TextureMode: "AllSame"
	TextureId: 0
	PolygonVertexIndex: 0,1,-4,0,3,-3
	GeometryUVInfo:  {
		Version: 240
		MappingInformationType: "ByVertice"
		TextureUV: 0.0,0.0,1.0,0.0,0.0,1.0,1.0,1.0
	}
	Channel: "Smile" {
		Default: 40.0
	}
}
Model: "Model::Hips" {
	Version: 194
	Type: "LimbNode"
	Channel: "Transform" {
		Channel: "T" {
			Channel: "X" {
				Default: 1.0
			}
			Channel: "Y" {
				Default: 2.0
			}
			Channel: "Z" {
				Default: 3.0
			}
		}
	}
}
Media:  {
	Video:  {
		Video: "Picture" {
			Type: "Clip"
			Filename: "/pictures/face.png"
			RelativeFilename: "face.png"
		}
	}
}
CHARACTER:  {
	CONSTRAINT: "Constraint::Hero"
	BASE:  {
		LINK: "Hips" {
			MODEL: "Model::Hips"
		}
	}
}
SceneGenericPersistence:  {
	Pose: "Pose::Bind" {
		Type: "BindPose"
		NbPoseNodes: 1
		PoseNode:  {
			Node: "Model::Hips"
			Matrix: 1.0,0.0,0.0,0.0,0.0,1.0,0.0,0.0,0.0,0.0,1.0,0.0,1.0,2.0,3.0,1.0
		}
	}
	SceneInfo: "SceneInfo::GlobalInfo" {
		Type: "UserData"
		MetaData:  {
			Title: "Old"
		}
	}
}
Takes:  {
	Current: "Run"
	Take: "Walk" {
		LocalTime: 0,46186158000
		ReferenceTime: 0,46186158000
		Model: "Model::Hips" {
			Version: 1.1
			Channel: "Transform" {
				Channel: "T" {
					Channel: "X" {
						Default: 1.0
						KeyVer: 4005
						KeyCount: 2
						Key: 46186158000,10.0,L,92372316000,20.0,L
					}
					Channel: "Y" {
						Default: 50.0
					}
					Channel: "Z" {
						Default: 3.0
					}
				}
			}
		}
	}
	Take: "Run" {
		LocalTime: 0,46186158000
		ReferenceTime: 0,46186158000
		Model: "Model::Body" {
			Version: 1.1
			Channel: "Smile" {
				Default: 40.0
				KeyVer: 4005
				KeyCount: 2
				Key: 46186158000,0.0,L,92372316000,100.0,L
			}
		}
	}
}
)";

// What a user would look for.
void ExpectCharacter(FbxScene& scene) {
    FbxNode* hips = scene.GetRootNode()->FindChild("Hips");
    FbxNode* body = scene.GetRootNode()->FindChild("Body");
    // A failed ASSERT leaves this function but not the test that called it, so the loop there goes
    // on with its next step.
    ASSERT_TRUE(hips && body && body->GetMesh());
    const FbxMesh& mesh = *body->GetMesh();
    // A negative index closes a polygon and stands for minus the index, less one. In 0,1,-4,0,3,-3
    // the ends are points 3 and 2, which makes two triangles.
    EXPECT_EQ(mesh.GetPolygonCount(), 2);
    ASSERT_EQ(body->GetMaterialCount(), 2);
    // Materials is 1,0 by polygon, so polygon 1 has material 0, which is Skin, the first one in
    // the record. Polygon 0 would give Cloth.
    const FbxSurfaceMaterial* skin = body->GetMaterial(mesh.GetElementMaterial()->GetIndexArray().GetAt(1));
    EXPECT_STREQ(skin->GetName(), "Skin");
    const FbxProperty diffuse = skin->RootProperty.Find("DiffuseColor");
    EXPECT_EQ(FbxVector4(diffuse.Get<FbxDouble3>()), FbxVector4(0.5, 0.25, 1));
    ASSERT_EQ(diffuse.GetSrcObjectCount<FbxFileTexture>(), 1);
    // The texture has no path of its own. It names the medium "Picture", and the path comes from
    // the video of that name, which stands further down in the file.
    EXPECT_STREQ(diffuse.GetSrcObject<FbxFileTexture>()->GetFileName(), "/pictures/face.png");

    ASSERT_EQ(mesh.GetDeformerCount(FbxDeformer::eSkin), 1);
    const auto& deformer = static_cast<const FbxSkin&>(*mesh.GetDeformer(0, FbxDeformer::eSkin));
    ASSERT_EQ(deformer.GetClusterCount(), 1);
    EXPECT_EQ(deformer.GetCluster(0)->GetLink(), hips);
    // Indexes 0,2 go with weights 1.0,0.5, so entry 1 is the weight of point 2, not of point 1.
    EXPECT_EQ(deformer.GetCluster(0)->GetControlPointWeights()[1], 0.5);
    ASSERT_EQ(mesh.GetShapeCount(), 1);
    // The file stores a shape as distances from the mesh. Point 1 is at 1,0,0 and moves by 0,0,5,
    // so the shape holds the finished point 1,0,5.
    EXPECT_EQ(mesh.GetShapes()[0]->GetControlPointAt(1), FbxVector4(1, 0, 5));
    const FbxProperty smile = mesh.GetShapes()[0]->GetBlendShapeChannel()->DeformPercent;
    EXPECT_EQ(smile.Get<double>(), 40);

    ASSERT_EQ(scene.GetCharacterCount(), 1);
    FbxCharacterLink link;
    EXPECT_TRUE(scene.GetCharacter(0)->GetCharacterLink(FbxCharacter::eHips, &link));
    EXPECT_EQ(link.mNode, hips);
    ASSERT_EQ(scene.GetPoseCount(), 1);
    EXPECT_EQ(scene.GetPose(0)->GetNode(0), hips);
    EXPECT_EQ(scene.GetDocumentInfo()->mTitle, "Old");

    ASSERT_EQ(scene.GetSrcObjectCount<FbxAnimStack>(), 2);
    // Current names the second take, so the first stack of the file is not the active one by
    // default.
    EXPECT_EQ(scene.ActiveAnimStackName.Get(), "Run");
    scene.SetCurrentAnimationStack(scene.GetSrcObject<FbxAnimStack>(0));
    // Halfway between the keys 10 at second 1 and 20 at second 2, a linear curve gives 15. Y has
    // no key in this take, and its Default of 50 is used in place of the 2 on the node.
    EXPECT_EQ(hips->EvaluateLocalTranslation(Seconds(1.5)), FbxVector4(15, 50, 3));
    // The curve of the shape is in the other take, so that stack has to be current first. It goes
    // from 0 to 100, so second 1.5 gives 50. This stack stays current when the function returns.
    scene.SetCurrentAnimationStack(scene.GetSrcObject<FbxAnimStack>(1));
    EXPECT_FLOAT_EQ(smile.EvaluateValue<double>(Seconds(1.5)), 50);
}

// Takes the whole way through an importer and then saves and reads again. The same expectations
// are used for both, so anything lost on the way to the new file fails in the second call.
TEST_F(FbxReaderFbx5Test, ReadsACharacterWithItsTakes) {
    for (const EEncoding encoding : {eAscii, eBinary}) {
        SCOPED_TRACE(encoding);
        const Result result = Import(mScene, MakeFile(kCharacter, encoding));
        ASSERT_TRUE(result) << result;
        ExpectCharacter(*mScene);
        // All of it survives in a file of today.
        const std::string again = mFolder / "again.fbx";
        // The import after this goes into the same scene, so the old content must be replaced.
        // Otherwise the counts of characters, poses and stacks would double.
        ASSERT_TRUE(Export(mScene, again));
        ASSERT_TRUE(Import(mScene, again));
        ExpectCharacter(*mScene);
    }
}

// -- Limits and pivots --

std::string ToText(const FbxLimits& limits) {
    std::string text = limits.GetActive() ? "on" : "off";
    bool active[2][3];
    // These calls fill the six flags, which have no value before. Row 0 is for the minimum and row
    // 1 for the maximum.
    limits.GetMinActive(active[0][0], active[0][1], active[0][2]);
    limits.GetMaxActive(active[1][0], active[1][1], active[1][2]);
    for (int axis = 0; axis < 3; ++axis) {
        text += " " + (active[0][axis] ? std::to_string(int(limits.GetMin()[axis])) : "") + ".." +
                (active[1][axis] ? std::to_string(int(limits.GetMax()[axis])) : "");
    }
    return text;
}

// Each row shows one rule. A Default is no limit. An axis with one bound has the other at 0, so
// TYMax 3 alone gives 0..3. A bound of -1000000000 means that there is none. TEnable 0 frees the
// axes, and without TAuto: 0 the limits as a whole stay off.
TEST_F(FbxReaderFbx5Test, LimitsOnlyTheAxesThatHaveLimits) {
    struct Case {
        const char* mLimits;
        const char* mExpected;
    };
    for (const Case& row : {Case{"TAuto: 0\nTEnable: 1\nTXMin: -1.0\nTXMax: 2.0\n", "on -1..2 .. .."},
                            Case{"TAuto: 0\nTEnable: 1\nTXDefault: 5.0\nTYMax: 3.0\n", "on .. 0..3 .."},
                            Case{"TAuto: 0\nTEnable: 1\nTXMin: -1000000000.0\nTXMax: 2.0\n", "on ..2 .. .."},
                            Case{"TAuto: 0\nTEnable: 0\nTXMin: -1.0\nTXMax: 2.0\n", "on .. .. .."},
                            Case{"TEnable: 1\nTXMin: -1.0\nTXMax: 2.0\n", "off -1..2 .. .."}}) {
        SCOPED_TRACE(row.mLimits);
        Read(std::string("Model: \"Model::Hips\" {\nType: \"Null\"\nLimits:  {\n") + row.mLimits + "}\n}\n");
        FbxNode* hips = Find("Hips");
        EXPECT_EQ(ToText(hips->GetTranslationLimits()), row.mExpected);
        // The flag alone isn't enough: in the row with -1000000000 that number must not be stored
        // as the minimum either.
        EXPECT_GE(hips->GetTranslationLimits().GetMin()[0], -1.0);
        // The properties say the same.
        hips->UpdatePivotsAndLimitsFromProperties();
        // The limits were just built again from the properties, so a bound or a flag that was set
        // on one side alone would change the text.
        EXPECT_EQ(ToText(hips->GetTranslationLimits()), row.mExpected);
    }
}

// The Limits of a rotation hold more than limits. RXDefault goes into the rotation before that of
// the node and RXAxis into the one after it, while RZMin and RZMax are the real bounds.
TEST_F(FbxReaderFbx5Test, ReadsTheFrameOfRotations) {
    Read(R"(Model: "Model::Hips" {
	Type: "Null"
	Limits:  {
		RAuto: 0
		REnable: 1
		RXDefault: 10.0
		RZMin: -45.0
		RZMax: 45.0
		RXAxis: 20.0
	}
	Pivots:  {
		Package:  {
			PivotEnabled: 1
			RotationPivot: 1.0,2.0,3.0
		}
		File:  {
			PreRotation: 4.0,5.0,6.0
		}
	}
}
)");
    FbxNode* hips = Find("Hips");
    // X has a default and an axis but no bounds, so it stays free.
    EXPECT_EQ(ToText(hips->GetRotationLimits()), "on .. .. -45..45");
    EXPECT_EQ(FbxVector4(hips->PreRotation.Get()), FbxVector4(10, 0, 0));
    EXPECT_EQ(FbxVector4(hips->PostRotation.Get()), FbxVector4(20, 0, 0));
    EXPECT_EQ(FbxVector4(hips->RotationPivot.Get()), FbxVector4(1, 2, 3));
    // The pivots under File belong to the destination set. The pre-rotation of the source set,
    // checked above, must stay at 10,0,0 and not take over 4,5,6.
    EXPECT_EQ(hips->GetPreRotation(FbxNode::eDestinationPivot), FbxVector4(4, 5, 6));
    FbxNode::EPivotState state;
    hips->GetPivotState(FbxNode::eSourcePivot, state);
    // PivotEnabled stands under Package, next to the rotation pivot, and acts on the source set.
    EXPECT_EQ(state, FbxNode::eEnabled);
}

// -- What can't be read --

TEST_F(FbxReaderFbx5Test, RefusesListsThatMakeNoTree) {
    const auto node = [](const std::string& name, const std::string& children) {
        return "Model: \"Model::" + name + "\" {\nType: \"Null\"\nChildren: " + children + "\n}\n";
    };
    for (const std::string& records :
         {std::string("Takes:  {\n}\n"), node("A", "\"Model::A\""),
          node("A", "\"Model::B\"") + node("B", "\"C\"") + node("C", "\"Model::A\"")}) {
        SCOPED_TRACE(records);
        const Result result = ReadOld(MakeFile(records));
        EXPECT_FALSE(result);
        EXPECT_EQ(result.mCode, FbxStatus::eInvalidFile);
        EXPECT_EQ(result.mMessage, "Malformed scene graph");
        // Whoever goes on with the scene has to come to an end.
        EXPECT_GE(mScene->GetRootNode()->GetChildCount(true), 0);
        EXPECT_TRUE(Export(mScene, mFolder / "saved.fbx"));
    }
}

// A chain of 3000 nodes, each one the child of the node before. Code that looks at each level
// again and again, or goes too deep into calls, would show here.
TEST_F(FbxReaderFbx5Test, ReadsDeepChainsOfNodes) {
    constexpr int kDepth = 3000;
    std::string records;
    for (int i = 0; i < kDepth; ++i) {
        // The last record names N3000, which has no record. That child is passed over, so the
        // total is 3000 and not one more.
        records += "Model: \"N" + std::to_string(i) + "\" {\nType: \"Null\"\nChildren: \"N" +
                   std::to_string(i + 1) + "\"\n}\n";
    }
    Read(records);
    EXPECT_EQ(mScene->GetRootNode()->GetChildCount(), 1);
    EXPECT_EQ(mScene->GetRootNode()->GetChildCount(true), kDepth);
}

// No file is opened at any point, and the first two calls still complain about the document. So
// the document is checked before the file, first for null and then for being a scene.
TEST_F(FbxReaderFbx5Test, RefusesOtherDocuments) {
    FbxImporter* importer = FbxImporter::Create(mManager, "");
    FbxStatus status;
    // The reader reports into this status, which each later call overwrites, so the text has to be
    // read right after the call.
    FbxReaderFbx5 reader(*mManager, *importer, 0, status);
    EXPECT_FALSE(reader.Read(nullptr));
    EXPECT_STREQ(status.GetErrorString(), "Invalid document handle");
    EXPECT_FALSE(reader.Read(FbxDocument::Create(mManager, "")));
    EXPECT_STREQ(status.GetErrorString(), "Document not supported");
    EXPECT_FALSE(reader.Read(mScene));
    EXPECT_STREQ(status.GetErrorString(), "File not opened");
    // Without an open file there is nothing to read options from and nothing to close, and both
    // say so by returning false.
    EXPECT_FALSE(reader.GetReadOptions(true));
    EXPECT_FALSE(reader.FileClose());
}

// -- On the road of an import --

TEST_F(FbxReaderFbx5Test, IsTheReaderOfOldFiles) {
    for (const EEncoding encoding : {eAscii, eBinary}) {
        const Result result = Import(mScene, MakeFile(kRig, encoding));
        ASSERT_TRUE(result) << result;
        ASSERT_TRUE(Find("Lamp"));
        // All of it survives in a file of today.
        const std::string again = mFolder / "again.fbx";
        ASSERT_TRUE(Export(mScene, again));
        ASSERT_TRUE(Import(mScene, again));
        EXPECT_EQ(FbxVector4(Find("Hips")->LclTranslation.Get()), FbxVector4(1.5, 2.5, 3.5));
        // A target is a connection between two nodes, so it has to be saved and found again apart
        // from the values of the camera.
        EXPECT_EQ(Find("Eye")->GetTarget(), Find("Hips"));
        EXPECT_EQ(Find("Eye")->GetCamera()->FocalLength.Get(), 50);
    }
}

// The scene of a character pose can hold character poses.
TEST_F(FbxReaderFbx5Test, EndsWithPosesInPoses) {
    // The number of scenes inside each other that are read. Deeper ones are left out without an
    // error.
    constexpr int kMostScenes = 8;
    std::string records;
    for (int i = 0; i < 20; ++i) {
        // Builds the file from the inside out: each round puts the text so far into the scene of a
        // new pose. After 20 rounds there are 20 levels, well above the limit of 8.
        records =
            "Model: \"Model::A\" {\nType: \"Null\"\n}\nSceneGenericPersistence:  {\n"
            "Pose: \"Pose::P\" {\nType: \"CharacterPose\"\nPoseScene:  {\n" +
            records + "}\n}\n}\n";
    }
    Read(records);
    int depth = 0;
    // Goes from each scene to the scene of its first character pose and counts the steps. The loop
    // ends at the scene that has no more poses.
    for (FbxScene* scene = mScene; scene->GetCharacterPoseCount() > 0; ++depth)
        scene = scene->GetCharacterPose(0)->GetPoseScene();
    EXPECT_EQ(depth, kMostScenes);
}

// -- Options --

TEST_F(FbxReaderFbx5Test, TellsWhatAFileHolds) {
    const std::string path = MakeFile(std::string(kRig) + R"(CHARACTER:  {
}
Media:  {
	Video:  {
		Video: "a" {
			Type: "Clip"
		}
		Video: "b" {
			Type: "Other"
		}
	}
}
Constraints:  {
	Group:  {
		Constraint:  {
		}
		Constraint:  {
		}
	}
}
SceneGenericPersistence:  {
	SceneInfo: "SceneInfo::GlobalInfo" {
		Type: "UserData"
		MetaData:  {
			Title: "Old"
		}
	}
}
Takes:  {
	Current: "Lost"
	Take: "Walk" {
		Comments: "slow"
		LocalTime: 0,46186158000
	}
}
)");
    FbxImporter* importer = FbxImporter::Create(mManager, "");
    // The counts are written to these settings, so they have to be on the importer before the
    // options are read.
    importer->SetIOSettings(mSettings);
    FbxStatus status;
    FbxReaderFbx5 reader(*mManager, *importer, 0, status);
    ASSERT_TRUE(reader.FileOpen(path.c_str()));
    int major = 0, minor = 0, revision = 0;
    reader.GetVersion(major, minor, revision);
    // The version comes in three parts, and 5, 8 and 0 make 580.
    EXPECT_EQ(major * 100 + minor * 10 + revision, 580);
    EXPECT_EQ(reader.GetImportMode(), 0);
    // Fails when asked not to parse the file, while the same open file gives its options with
    // true.
    EXPECT_FALSE(reader.GetReadOptions(false));
    ASSERT_TRUE(reader.GetReadOptions(true));
    // The default of -1 tells a count that was never written from a count of 0.
    const auto count = [this](const char* type) {
        return mSettings->GetIntProp(FbxString("Import|AdvOptGrp|FileFormat|Fbx|") + type + "_Count", -1);
    };
    EXPECT_EQ(count("Model"), 4);
    EXPECT_EQ(count("Character"), 1);
    // The constraints lie one level deeper, inside a group, and have to be counted there.
    EXPECT_EQ(count("Constraint"), 2);
    // There are two videos, but the one with the type "Other" doesn't count.
    EXPECT_EQ(count("Media"), 1);
    EXPECT_EQ(reader.GetSceneInfo()->mTitle, "Old");
    ASSERT_EQ(reader.GetTakeInfo()->GetCount(), 1);
    EXPECT_EQ(reader.GetTakeInfo()->GetAt(0)->mDescription, "slow");
    // Current names a take that isn't in the file, so the name of a take that exists is given in
    // its place.
    EXPECT_EQ(mSettings->GetStringProp("Import|AdvOptGrp|FileFormat|Fbx|Current_Take_Name", ""), "Walk");
    EXPECT_TRUE(reader.FileClose());
}

}  // namespace

}  // namespace fbxsdk
