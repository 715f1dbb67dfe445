// Files put together by hand, as programs of that time wrote them.
#include "fbxsdk/fileio/fbx/fbx6/fbxreaderfbx6.h"

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/base/storedbytes.h"
#include "fbxsdk/document/fbxglobalsettings.h"
#include "fbxsdk/document/fbxpose.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/nodes/fbxcamera.h"
#include "fbxsdk/nodes/fbxcameraswitcher.h"
#include "fbxsdk/nodes/fbxlight.h"
#include "fbxsdk/nodes/fbxnull.h"
#include "fbxsdk/nodes/fbxskeleton.h"
#include "fbxsdk/rigging/fbxblendshape.h"
#include "fbxsdk/rigging/fbxblendshapechannel.h"
#include "fbxsdk/rigging/fbxcluster.h"
#include "fbxsdk/rigging/fbxshape.h"
#include "fbxsdk/rigging/fbxskin.h"
#include "fbxsdk/shading/fbxsurfacephong.h"
#include "tests/fbxsdk/fileio/fbx/fbx7/fbx7filetest.h"
#include "tests/support/seconds.h"

namespace fbxsdk {

namespace {

// Imports records written as text into the fixture's scene and looks at the nodes that come of
// them. The tests share the constants below and change copies of them where they need another
// case.
class FbxReaderFbx6Test : public Fbx7FileTest {
protected:
    // Searches below the root at more than one depth, as for "Side" under "Hips", and gives null
    // if there is no such node.
    FbxNode* Find(const char* name) { return mScene->GetRootNode()->FindChild(name); }
    // The assertion ends this helper only, not the test that calls it, so tests check the nodes
    // they find before they use them.
    void Read(const std::string& records) {
        const Result result = ImportText(mScene, 6100, records);
        ASSERT_TRUE(result) << result;
    }
};

// Goes in front of the objects of kCharacter. Its three models are Hips, Body and Side; the two
// deformers are the skin and its cluster, which the file counts under one type.
constexpr char kDefinitions[] = R"(Definitions:  {
	Version: 100
	Count: 9
	ObjectType: "Model" { Count: 3 }
	ObjectType: "Material" { Count: 1 }
	ObjectType: "Deformer" { Count: 2 }
	ObjectType: "Pose" { Count: 1 }
	ObjectType: "GlobalSettings" { Count: 1 }
}
)";

// A body with a skin on a joint and a smile, as one file.
constexpr char kCharacter[] = R"(Objects:  {
	Model: "Model::Hips", "LimbNode" {
		Version: 232
		Properties60:  {
			Property: "Lcl Translation", "Lcl Translation", "A+",1,2,3
			Property: "Lcl Rotation", "Lcl Rotation", "A+",0,90,0
			Property: "Mood", "enum", "AU",2,"calm~~angry"
			Property: "Size", "double", "N",25
		}
		Shading: Y
		Culling: "CullingOff"
		TypeFlags: "Skeleton"
	}
	Model: "Model::Body", "Mesh" {
		Version: 232
		Properties60:  {
			Property: "Lcl Scaling", "Lcl Scaling", "A+",2,2,2
			Property: "Smile", "Shape", "A+N",40
			Property: "Color", "ColorRGB", "N",0.1,0.2,0.3
		}
		Vertices: 0,0,0,1,0,0,1,1,0,0,1,0
		PolygonVertexIndex: 0,1,2,-4
		GeometryVersion: 124
		LayerElementMaterial: 0 {
			Version: 101
			Name: ""
			MappingInformationType: "AllSame"
			ReferenceInformationType: "IndexToDirect"
			Materials: 0
		}
		Layer: 0 {
			Version: 100
			LayerElement:  {
				Type: "LayerElementMaterial"
				TypedIndex: 0
			}
		}
		Shape: "Smile" {
			Indexes: 1,9
			Vertices: 0,0,5,7,7,7
			Normals: 0,0,0,0,0,0
		}
	}
	Model: "Model::Side", "Camera" {
		Version: 232
		Properties60:  {
			Property: "FieldOfView", "FieldOfView", "A+N",33
		}
		Position: 1,2,3
	}
	Material: "Material::Skin", "" {
		Version: 102
		ShadingModel: "lambert"
		Properties60:  {
			Property: "DiffuseColor", "ColorRGB", "",1,0.5,0.25
		}
	}
	Deformer: "Deformer::Skin Body", "Skin" {
		Version: 100
		Link_DeformAcuracy: 50
	}
	Deformer: "SubDeformer::Cluster Hips", "Cluster" {
		Version: 100
		Indexes: 0,2
		Weights: 1,0.5
		Transform: 1,0,0,0,0,1,0,0,0,0,1,0,-1,-2,-3,1
		TransformLink: 1,0,0,0,0,1,0,0,0,0,1,0,1,2,3,1
	}
	Pose: "Pose::BIND", "BindPose" {
		Type: "BindPose"
		Version: 100
		NbPoseNodes: 1
		PoseNode:  {
			Node: "Model::Hips"
			Matrix: 1,0,0,0,0,1,0,0,0,0,1,0,1,2,3,1
		}
	}
	GlobalSettings:  {
		Version: 1000
		Properties60:  {
			Property: "UpAxis", "int", "",2
			Property: "FrontAxis", "int", "",1
			Property: "FrontAxisSign", "int", "",-1
			Property: "UnitScaleFactor", "double", "",2.54
		}
	}
}
Connections:  {
	Connect: "OO", "Model::Hips", "Model::Scene"
	Connect: "OO", "Model::Body", "Model::Scene"
	Connect: "OO", "Model::Side", "Model::Hips"
	Connect: "OO", "Model::Side", "Model::Hips"
	Connect: "XX", "Model::Side", "Model::Body"
	Connect: "OO", "Material::Skin", "Model::Body"
	Connect: "OO", "Deformer::Skin Body", "Model::Body"
	Connect: "OO", "SubDeformer::Cluster Hips", "Deformer::Skin Body"
	Connect: "OO", "Model::Hips", "SubDeformer::Cluster Hips"
	Connect: "OO", "Model::Lost", "Model::Body"
}
)";

// Two takes; a tick of these files is shorter than one of today.
constexpr char kTakes[] = R"(Takes:  {
	Current: "Walk"
	Take: "Walk" {
		LocalTime: 0,46186158000
		ReferenceTime: 0,46186158000
		Model: "Model::Hips" {
			Version: 1.1
			Channel: "Transform" {
				Channel: "T" {
					Channel: "X" {
						Default: 1
						KeyVer: 4005
						KeyCount: 2
						Key: 0,10,L,46186158000,20,L
						Color: 1,0,0
					}
					Channel: "Y" {
						Default: 50
						Color: 0,1,0
					}
					Channel: "Z" {
						Default: 3
						Color: 0,0,1
					}
					LayerType: 1
					LayerChannel: "T" {
						Channel: "Z" {
							Default: 0
							KeyVer: 4005
							KeyCount: 1
							Key: 0,8,L
						}
						LayerID: 2
						LayerType: 1
					}
				}
			}
		}
		Model: "Model::Body" {
			Version: 1.1
			Channel: "Smile" {
				Default: 40
				KeyVer: 4005
				KeyCount: 2
				Key: 0,0,L,46186158000,100,L
			}
		}
	}
	Take: "Rest" {
		LocalTime: 0,46186158000
		ReferenceTime: 0,46186158000
	}
}
)";

// A single Model record holds what becomes a node and its attribute, so the values checked here
// end up on several objects. The connection of "Model::Lost", which no record defines, must not
// make the import fail.
TEST_F(FbxReaderFbx6Test, ReadsACharacterWithItsLinks) {
    Read(std::string(kDefinitions) + kCharacter);
    FbxNode *hips = Find("Hips"), *body = Find("Body"), *side = Find("Side");
    ASSERT_TRUE(hips && body && side);
    EXPECT_EQ(side->GetParent(), hips);
    // The file connects Side to Hips twice and also to Body with the type "XX". The repetition
    // must not add a second child, and the "XX" must not move the node away from Hips.
    EXPECT_EQ(hips->GetChildCount(), 1);
    EXPECT_EQ(FbxVector4(hips->LclRotation.Get()), FbxVector4(0, 90, 0));
    EXPECT_EQ(hips->GetShadingMode(), FbxNode::eShadingY);
    const FbxProperty mood = hips->RootProperty.Find("Mood");
    // The list "calm~~angry" is split at each "~", and the empty name in the middle counts too.
    // Without it the value 2 would lie past the end of the list.
    EXPECT_EQ(mood.GetEnumCount(), 3);
    EXPECT_EQ(mood.Get<int>(), 2);
    ASSERT_TRUE(hips->GetSkeleton());
    // Size stands among the properties of the model Hips but belongs to the skeleton, the
    // attribute that is made for a "LimbNode".
    EXPECT_EQ(hips->GetSkeleton()->Size.Get(), 25);
    EXPECT_EQ(side->GetCamera()->FieldOfView.Get(), 33);
    // Position is a line of the record itself and not one of its Properties60, so it is read by
    // another way than the field of view.
    EXPECT_EQ(FbxVector4(side->GetCamera()->Position.Get()), FbxVector4(1, 2, 3));

    FbxMesh* mesh = body->GetMesh();
    ASSERT_TRUE(mesh);
    EXPECT_EQ(mesh->GetControlPointsCount(), 4);
    EXPECT_EQ(FbxVector4(mesh->Color.Get()), FbxVector4(0.1, 0.2, 0.3));
    ASSERT_EQ(body->GetMaterialCount(), 1);
    // The cast relies on the shading model "lambert" of the record. The file's "DiffuseColor" is
    // what the class offers as Diffuse.
    EXPECT_EQ(FbxVector4(static_cast<FbxSurfaceLambert*>(body->GetMaterial(0))->Diffuse.Get()),
              FbxVector4(1, 0.5, 0.25));
    ASSERT_EQ(mesh->GetDeformerCount(FbxDeformer::eSkin), 1);
    const auto* skin = static_cast<FbxSkin*>(mesh->GetDeformer(0, FbxDeformer::eSkin));
    ASSERT_EQ(skin->GetClusterCount(), 1);
    EXPECT_EQ(skin->GetCluster(0)->GetLink(), hips);
    // Weights run alongside Indexes 0,2, so the second weight, 0.5, is that of control point 2.
    EXPECT_EQ(skin->GetCluster(0)->GetControlPointWeights()[1], 0.5);
    FbxAMatrix transform;
    // The file's Transform moves by -1,-2,-3 and its TransformLink by 1,2,3. The cluster gives the
    // two combined, and the moves cancel out to the identity; taking Transform as it stands would
    // leave the offset in.
    EXPECT_TRUE(skin->GetCluster(0)->GetTransformMatrix(transform).IsIdentity());
    // No Deformer record describes this one: it is made from the "Shape" record inside the mesh.
    ASSERT_EQ(mesh->GetDeformerCount(FbxDeformer::eBlendShape), 1);
    const auto* shapes = static_cast<FbxBlendShape*>(mesh->GetDeformer(0, FbxDeformer::eBlendShape));
    const FbxBlendShapeChannel* smile = shapes->GetBlendShapeChannel(0);
    EXPECT_STREQ(smile->GetName(), "Smile");
    EXPECT_EQ(smile->DeformPercent.Get(), 40);
    // Shapes are stored as offsets from the mesh: point 1 is at 1,0,0 and the offset is 0,0,5,
    // which gives 1,0,5. The other index, 9, lies beyond the mesh's four points and must not break
    // the read.
    EXPECT_EQ(smile->GetTargetShape(0)->GetControlPointAt(1), FbxVector4(1, 0, 5));
    // The property "Smile" has become the channel's DeformPercent, 40, and must not stay behind on
    // the mesh as a second copy.
    EXPECT_FALSE(mesh->RootProperty.Find("Smile").IsValid());

    ASSERT_EQ(mScene->GetPoseCount(), 1);
    EXPECT_EQ(mScene->GetPose(0)->GetNode(0), hips);
    // A UnitScaleFactor of 2.54 centimetres is an inch. The axes below come from UpAxis 2 and
    // FrontAxis 1 with the sign -1.
    EXPECT_TRUE(mScene->GetGlobalSettings()->GetSystemUnit() == FbxSystemUnit::Inch);
    EXPECT_TRUE(mScene->GetGlobalSettings()->GetAxisSystem() == FbxAxisSystem::ModelerZUp);
}

TEST_F(FbxReaderFbx6Test, MakesStacksAndLayersOfTakes) {
    Read(std::string(kDefinitions) + kCharacter + kTakes);
    // "Rest" animates nothing and still gets a stack, since it is a take with a time span of its
    // own.
    ASSERT_EQ(mScene->GetSrcObjectCount<FbxAnimStack>(), 2);
    const FbxAnimStack* walk = mScene->GetSrcObject<FbxAnimStack>(0);
    EXPECT_STREQ(walk->GetName(), "Walk");
    EXPECT_EQ(mScene->ActiveAnimStackName.Get(), "Walk");
    // LocalTime ends at 46186158000, which is one second in the ticks of these files. Read as
    // ticks of today without conversion, it would be another time.
    EXPECT_EQ(walk->GetLocalTimeSpan().GetStop(), Seconds(1));
    // The file has no layer 1.
    ASSERT_EQ(walk->GetMemberCount<FbxAnimLayer>(), 3);
    FbxNode* hips = Find("Hips");
    const FbxVector4 place = hips->EvaluateLocalTranslation(Seconds(0.5));
    // Halfway, X is 15 between its keys 10 and 20. Y has no keys but takes the take's Default, 50,
    // instead of the 2 in the node's properties. Z is the base's 3 plus the 8 that layer 2 adds,
    // so 11.
    EXPECT_TRUE(place == FbxVector4(15, 50, 11)) << place[0] << " " << place[1] << " " << place[2];
    auto* shapes =
        static_cast<FbxBlendShape*>(Find("Body")->GetMesh()->GetDeformer(0, FbxDeformer::eBlendShape));
    // The keys go from 0 to 100, so 50 in the middle. A result of 40 would mean that the fixed
    // weight was used and the curve was not connected.
    EXPECT_FLOAT_EQ(
        shapes->GetBlendShapeChannel(0)->DeformPercent.FbxProperty::EvaluateValue<double>(Seconds(0.5)), 50);

    // All of it survives in a file of today.
    const std::string again = mFolder / "again.fbx";
    ASSERT_TRUE(Export(mScene, again));
    // The import goes into the same scene, so the node is looked up again afterwards. The value in
    // place is a copy and can still be compared.
    ASSERT_TRUE(Import(mScene, again));
    EXPECT_TRUE(Find("Hips")->EvaluateLocalTranslation(Seconds(0.5)) == place);
}

// Here the mesh has no "Smile" property to hang the animation on. The take's channel must find the
// blend shape by name, with or without " (Shape)" after it.
TEST_F(FbxReaderFbx6Test, TakesTheWeightOfAShapeFromItsTakeAlone) {
    std::string character = kCharacter;
    const std::string weight = "Property: \"Smile\", \"Shape\", \"A+N\",40";
    // Takes away the property but leaves the Shape record itself, so the channel still exists.
    character.erase(character.find(weight), weight.size());
    const std::string plainChannel = "Channel: \"Smile\"";
    for (const char* channel : {"Channel: \"Smile\"", "Channel: \"Smile (Shape)\""}) {
        SCOPED_TRACE(channel);
        // A fresh copy for each name, since the search below looks for the plain channel of
        // kTakes.
        std::string takes = kTakes;
        takes.replace(takes.find(plainChannel), plainChannel.size(), channel);
        Read(std::string(kDefinitions) + character + takes);
        const auto* shapes = static_cast<const FbxBlendShape*>(
            Find("Body")->GetMesh()->GetDeformer(0, FbxDeformer::eBlendShape));
        EXPECT_FLOAT_EQ(
            shapes->GetBlendShapeChannel(0)->DeformPercent.FbxProperty::EvaluateValue<double>(Seconds(0.5)),
            50);
    }
}

// Not every program writes the letter for what it animates.
TEST_F(FbxReaderFbx6Test, KeysLetAPropertyBeAnimated) {
    // None of the three properties has an "A" among its flags. Tint has keys on one component,
    // Width has them only on an added layer, in the form with separate arrays for times and
    // values, and Height has a Default but no keys.
    Read(R"(Objects:  {
	Model: "Model::Door", "Null" {
		Version: 232
		Properties60:  {
			Property: "Tint", "ColorRGB", "U",1,2,3
			Property: "Width", "double", "U",5
			Property: "Height", "double", "U",5
		}
	}
}
Connections:  {
	Connect: "OO", "Model::Door", "Model::Scene"
}
Takes:  {
	Current: "Open"
	Take: "Open" {
		LocalTime: 0,46186158000
		ReferenceTime: 0,46186158000
		Model: "Model::Door" {
			Version: 1.1
			Channel: "Tint" {
				Channel: "X" { Default: 1 }
				Channel: "Y" {
					Default: 2
					KeyVer: 4005
					KeyCount: 2
					Key: 0,2,L,46186158000,4,L
				}
				Channel: "Z" { Default: 3 }
			}
			Channel: "Width" {
				Default: 5
				LayerChannel: "Width" {
					Default: 0
					KeyVer: 4008
					KeyTime: 0,46186158000
					KeyValueFloat: 2,2
					LayerID: 1
				}
			}
			Channel: "Height" { Default: 7 }
		}
	}
}
)");
    const FbxProperty& door = Find("Door")->RootProperty;
    // Y lies halfway between its keys 2 and 4, so 3. X and Z have no keys and keep their values 1
    // and 3, though they share the curve node.
    EXPECT_EQ(door.Find("Tint").EvaluateValue<FbxDouble3>(Seconds(0.5)), FbxDouble3(1, 3, 3));
    // The base layer has 5 and no keys; layer 1 holds 2 over the whole second and adds it, so 7.
    // Keys on an upper layer are thus enough to make the property animatable.
    EXPECT_EQ(door.Find("Width").EvaluateValue<double>(Seconds(0.5)), 7);
    // A Default alone is no animation: the 7 in the take is passed over, the property keeps its 5,
    // and its flag stays unset.
    EXPECT_EQ(door.Find("Height").EvaluateValue<double>(Seconds(0.5)), 5);
    EXPECT_FALSE(door.Find("Height").GetFlag(FbxPropertyFlags::eAnimatable));
}

// The angle has the flags "A+" here, where kStage writes "A+N" for the same property. It must
// reach the light all the same, instead of staying on the node.
TEST_F(FbxReaderFbx6Test, FindsTheAnglesOfALightAmongThoseOfItsNode) {
    Read(R"(Objects:  {
	Model: "Model::Lamp", "Light" {
		Version: 232
		Properties60:  {
			Property: "Cone angle", "Cone angle", "A+",30
		}
	}
}
Connections:  {
	Connect: "OO", "Model::Lamp", "Model::Scene"
}
)");
    EXPECT_EQ(Find("Lamp")->GetLight()->OuterAngle.Get(), 30);
}

TEST_F(FbxReaderFbx6Test, BringsTexturesOfLayersToTheMaterials) {
    // Two triangles share one material but not one texture. TextureId counts the textures
    // connected to the model in their order, Face 0 and Hand 1, so "1,0" puts Hand on the first
    // triangle and Face on the second. The bump element with an empty TextureId must do no harm.
    Read(R"(Definitions:  {
	ObjectType: "Model" { Count: 1 }
	ObjectType: "Material" { Count: 1 }
	ObjectType: "Texture" { Count: 2 }
}
Objects:  {
	Model: "Model::Body", "Mesh" {
		Version: 232
		Vertices: 0,0,0,1,0,0,1,1,0,0,1,0
		PolygonVertexIndex: 0,1,-3,0,2,-4
		LayerElementMaterial: 0 {
			Version: 101
			MappingInformationType: "AllSame"
			ReferenceInformationType: "IndexToDirect"
			Materials: 0
		}
		LayerElementTexture: 0 {
			Version: 101
			MappingInformationType: "ByPolygon"
			ReferenceInformationType: "IndexToDirect"
			BlendMode: "Modulate"
			TextureAlpha: 1
			TextureId: 1,0
		}
		LayerElementBumpTextures: 0 {
			Version: 101
			MappingInformationType: "NoMappingInformation"
			ReferenceInformationType: "IndexToDirect"
			TextureId: 
		}
		Layer: 0 {
			Version: 100
			LayerElement:  {
				Type: "LayerElementMaterial"
				TypedIndex: 0
			}
			LayerElement:  {
				Type: "LayerElementTexture"
				TypedIndex: 0
			}
			LayerElement:  {
				Type: "LayerElementBumpTextures"
				TypedIndex: 0
			}
		}
	}
	Material: "Material::Skin", "" {
		Version: 102
		ShadingModel: "lambert"
	}
	Texture: "Texture::Face", "TextureVideoClip" {
		Type: "TextureVideoClip"
		Version: 202
		TextureName: "Texture::Face"
		FileName: "face.png"
	}
	Texture: "Texture::Hand", "TextureVideoClip" {
		Type: "TextureVideoClip"
		Version: 202
		TextureName: "Texture::Hand"
		FileName: "hand.png"
	}
}
Connections:  {
	Connect: "OO", "Model::Body", "Model::Scene"
	Connect: "OO", "Material::Skin", "Model::Body"
	Connect: "OO", "Texture::Face", "Model::Body"
	Connect: "OO", "Texture::Hand", "Model::Body"
}
)");
    const FbxNode* body = Find("Body");
    ASSERT_TRUE(body);
    // A material holds one diffuse texture here, so two textures on different polygons need two
    // materials, though the file has a single one.
    ASSERT_EQ(body->GetMaterialCount(), 2);
    // Gives an empty name where nothing is connected, so a missing texture shows up as a failed
    // comparison and not as a crash.
    const auto textureOf = [body](int material) {
        const FbxObject* texture =
            body->GetMaterial(material)->RootProperty.Find("DiffuseColor").GetSrcObject();
        return std::string(texture ? texture->GetName() : "");
    };
    // Materials come in the order in which the polygons need them: the first triangle has texture
    // 1, Hand.
    EXPECT_EQ(textureOf(0), "Hand");
    EXPECT_EQ(textureOf(1), "Face");
    // The scene has just the two that the node uses; no third one is left over from the splitting.
    EXPECT_EQ(mScene->GetMaterialCount(), 2);
}

TEST_F(FbxReaderFbx6Test, MergesLayersWhenAsked) {
    // Has to be set before Read, because layers are merged in the course of the import.
    mSettings->SetBoolProp("Import|AdvOptGrp|FileFormat|Fbx|Merge_Layer_and_Timewarp", true);
    Read(std::string(kDefinitions) + kCharacter + kTakes);
    const FbxAnimStack* walk = mScene->GetSrcObject<FbxAnimStack>(0);
    ASSERT_EQ(walk->GetMemberCount<FbxAnimLayer>(), 1);
    FbxNode* hips = Find("Hips");
    // The same values as without merging: the layers are computed into one and not simply dropped,
    // or Z would be 3 instead of 11.
    EXPECT_TRUE(hips->EvaluateLocalTranslation(Seconds(0.5)) == FbxVector4(15, 50, 11));
    // The channel with keys keeps the value that the file has for it.
    FbxAnimCurveNode* place = hips->LclTranslation.GetCurveNode(walk->GetMember<FbxAnimLayer>());
    EXPECT_EQ(place->GetChannel(0).Get<double>(), 1);
    // Z had no keys on the base layer, only on layer 2, so its fixed value becomes the sum of
    // both, 3 + 8.
    EXPECT_EQ(place->GetChannel(2).Get<double>(), 11);
}

// The same character with the same takes, in an encoding that gives every value a type.
TEST_F(FbxReaderFbx6Test, ReadsBinaryFilesAlike) {
    // As in the tests of the summary, the stored scene needs the signature put in front of it.
    std::string bytes(kSignature);
    bytes += TempFolder::Read(TARNWELD_SOURCE_DIR "/fuzz/corpus/scenes/older-character-binary");
    const Result result = Import(mScene, mFolder.Write("binary.fbx", bytes));
    ASSERT_TRUE(result) << result;
    FbxNode *hips = Find("Hips"), *body = Find("Body");
    ASSERT_TRUE(hips && body);
    // The expected numbers are those of the text tests, which holds both encodings to one result.
    // A change to the scene in kCharacter or kTakes has to be made in the stored file as well.
    EXPECT_TRUE(hips->EvaluateLocalTranslation(Seconds(0.5)) == FbxVector4(15, 50, 11));
    EXPECT_EQ(hips->RootProperty.Find("Mood").GetEnumCount(), 3);
    EXPECT_EQ(body->GetMaterialCount(), 1);
    ASSERT_TRUE(body->GetMesh());
    EXPECT_EQ(body->GetMesh()->GetDeformerCount(FbxDeformer::eSkin), 1);
    // This scene also carries settings in the older layout, as the next test gives them in text:
    // fog from 20000 and a second marker at one second.
    EXPECT_EQ(mScene->GetGlobalLightSettings().GetFogStart(), 20000);
    EXPECT_EQ(mScene->GetGlobalSettings()->GetTimeMarker(1).mTime, Seconds(1));
}

TEST_F(FbxReaderFbx6Test, ReadsSettingsOfTheOlderLayout) {
    Read(std::string(kDefinitions) + kCharacter + R"(Version5:  {
	AmbientRenderSettings:  { AmbientLightColor: 0.1,0.2,0.3,0.5 }
	FogOptions:  {
		FlogEnable: 1
		FogMode: 2
		FogStart: 20000
		FogEnd: 30000
		FogColor: 1,0,1,0.5
	}
	ShadowPlanes:  {
		Count: 1000000000
		Plane: 0,1,0,0,0,1,1
		UseShadow: 1
		ShadowIntensity: 100
	}
	Settings:  {
		FrameRate: "24"
		TimeMode: 6
		TimeLineStartTime: 0
		TimeLineStopTime: 46186158000
		TimeMarker: "Marker::In" { Time: 0 }
		TimeMarker: "Marker::Out" {
			Time: 46186158000
			Loop: 1
		}
		ReferenceTimeIndex: 1
	}
	RendererSetting:  {
		DefaultCamera: "Model::Producer Top"
		DefaultViewingMode: 1
	}
}
)");
    const FbxGlobalSettings& settings = *mScene->GetGlobalSettings();
    FbxGlobalLightSettings& lights = mScene->GetGlobalLightSettings();
    // The fourth number of the ambient colour is kept as its alpha.
    EXPECT_EQ(lights.GetAmbientColor().mAlpha, 0.5);
    EXPECT_EQ(lights.GetFogStart(), 20000);
    // Unlike the ambient colour, the fog colour does not take its fourth number: the file says 0.5
    // and the alpha is 1.
    EXPECT_EQ(lights.GetFogColor().mAlpha, 1.0);
    // Counted from the Plane records that are there. The Count in the file claims 1000000000 and
    // must not decide how many are made.
    EXPECT_EQ(lights.GetShadowPlaneCount(), 1);
    EXPECT_TRUE(lights.GetShadowEnable());
    // TimeMode 6 of the older layout is 24 frames a second, which the newer property writes as 11,
    // as the next test shows. Taking the number over as it is would choose another mode.
    EXPECT_EQ(settings.GetTimeMode(), FbxTime::eFrames24);
    FbxTimeSpan span;
    settings.GetTimelineDefaultTimeSpan(span);
    EXPECT_EQ(span.GetStop(), Seconds(1));
    // Stops the test if markers are missing, since the second one is read by index below.
    ASSERT_EQ(settings.GetTimeMarkerCount(), 2);
    // ReferenceTimeIndex counts from 0, so 1 is the marker "Out".
    EXPECT_EQ(settings.GetCurrentTimeMarker(), 1);
    EXPECT_EQ(settings.GetTimeMarker(1).mTime, Seconds(1));
    // The prefix "Model::" is part of how the file names objects and is taken off.
    EXPECT_EQ(settings.GetDefaultCamera(), "Producer Top");
}

// The older layout numbers the modes in another way.
TEST_F(FbxReaderFbx6Test, KeepsTheTimeModeThatTheOlderLayoutLeavesOut) {
    // GlobalSettings gives the mode as 11. The older Settings follow with a TimeFormat but no
    // TimeMode, and their reading must not replace the mode with a default.
    Read(std::string(kDefinitions) + R"(Objects:  {
	GlobalSettings:  {
		Properties60:  {
			Property: "TimeMode", "enum", "",11
		}
	}
}
Version5:  {
	Settings:  { TimeFormat: 1 }
}
)");
    EXPECT_EQ(mScene->GetGlobalSettings()->GetTimeMode(), FbxTime::eFrames24);
}

// As a program of that time wrote it: the cameras of every scene, a light, nodes that share an attribute,
// and a take whose file name leads nowhere.
constexpr char kStage[] = R"(Definitions:  {
	Version: 100
	Count: 9
	ObjectType: "Model" { Count: 12 }
	ObjectType: "GlobalSettings" { Count: 1 }
}
Objects:  {
	Model: "Model::Producer Top", "Camera" {
		Version: 232
		Properties60:  {
			Property: "Lcl Translation", "Lcl Translation", "A+",0,4000,0
			Property: "Position", "Vector", "A+",9,9,9
			Property: "FieldOfView", "FieldOfView", "A+",40
		}
		MultiLayer: 0
		MultiTake: 1
		Hidden: "True"
		Shading: Y
		Culling: "CullingOff"
		TypeFlags: "Camera"
		GeometryVersion: 124
		Position: 0,4000,0
		Up: 0,0,-1
		LookAt: 0,0,0
		ShowInfoOnMoving: 1
		ShowAudio: 0
		AudioColor: 0,1,0
		CameraOrthoZoom: 1
	}
	Model: "Model::Camera Switcher", "CameraSwitcher" {
		Version: 232
		Properties60:  {
			Property: "Camera Index", "Integer", "A+",1
		}
		CameraId: 1
		CameraName: 100
		CameraIndexName: "Model::Front","Model::Side"
	}
	Model: "Model::Side", "Camera" {
		Version: 232
		Properties60:  {
			Property: "FieldOfView", "FieldOfView", "A+N",33
		}
		NodeAttributeName: "NodeAttribute::Side"
	}
	Model: "Model::Front", "Camera" {
		Version: 232
		Properties60:  {
			Property: "FieldOfView", "FieldOfView", "A+N",44
		}
		NodeAttributeName: "NodeAttribute::Front"
	}
	Model: "Model::Lamp", "Light" {
		Version: 232
		Properties60:  {
			Property: "Color", "Color", "A+N",1,0.5,1
			Property: "Intensity", "Intensity", "A+N",80
			Property: "Cone angle", "Cone angle", "A+N",30
			Property: "HotSpot", "double", "A+N",20
			Property: "LightType", "enum", "N",2
		}
		LightTypeVersion: 202
		LightType: 2
		CastLight: 1
	}
	Model: "Model::NullA", "Null" {
		Version: 232
		Properties60:  {
			Property: "Size", "double", "N",7
		}
		NodeAttributeName: "NodeAttribute::Shared"
	}
	Model: "Model::NullB", "Null" {
		Version: 232
		Properties60:  {
			Property: "Size", "double", "N",8
			Property: "Lcl Translation", "Lcl Translation", "A+",1,2,3
		}
		NodeAttributeName: "NodeAttribute::Shared"
	}
	Model: "Model::Producer Front", "Camera" {
		Version: 232
	}
	Model: "Model::Spot", "Marker" {
		Version: 232
		Properties60:  {
			Property: "Color", "ColorRGB", "N",1,0,0
			Property: "Look", "enum", "N",3
		}
	}
}
Connections:  {
	Connect: "OO", "Model::Producer Top", "Model::Scene"
	Connect: "OO", "Model::Camera Switcher", "Model::Scene"
	Connect: "OO", "Model::Side", "Model::Scene"
	Connect: "OO", "Model::Front", "Model::Scene"
	Connect: "OO", "Model::Lamp", "Model::Scene"
	Connect: "OO", "Model::NullA", "Model::Scene"
	Connect: "OO", "Model::NullB", "Model::Scene"
	Connect: "OO", "Model::Producer Front", "Model::Scene"
	Connect: "OO", "Model::Spot", "Model::Producer Front"
}
Takes:  {
	Current: "Take 001"
	Take: "Take 001" {
		FileName: "Take_001.tak"
		LocalTime: 0,92372316000
		ReferenceTime: 0,92372316000
		Model: "Model::Side" {
			Version: 1.1
			Channel: "FieldOfView" {
				Default: 33
				KeyVer: 4005
				KeyCount: 2
				Key: 0,33,L,46186158000,43,L
				Color: 1,1,1
			}
		}
		Model: "Model::Lamp" {
			Version: 1.1
			Channel: "Transform" {
				Channel: "T" {
					Channel: "X" { Default: 0 }
					Channel: "Y" { Default: 0 }
					Channel: "Z" { Default: 0 }
					LayerType: 1
				}
				Channel: "R" {
					Channel: "X" { Default: 0
						KeyVer: 4005
						KeyCount: 2
						Key: 0,0,U,s,0,0,n,46186158000,90,U,s,0,0,n
					}
					Channel: "Y" { Default: 0 }
					Channel: "Z" { Default: 0 }
					LayerType: 2
				}
				Channel: "S" {
					Channel: "X" { Default: 1 }
					Channel: "Y" { Default: 1 }
					Channel: "Z" { Default: 1 }
					LayerType: 3
					LayerChannel: "S" {
						Channel: "X" { Default: 2 }
						Channel: "Y" { Default: 2
							KeyVer: 4005
							KeyCount: 1
							Key: 0,2,L
						}
						Channel: "Z" { Default: 2 }
						LayerID: 1
						LayerType: 3
					}
				}
			}
			Channel: "Cone angle" {
				Default: 30
				KeyVer: 4005
				KeyCount: 2
				Key: 0,30,L,46186158000,40,L
			}
			Channel: "Color" {
				Channel: "X" { Default: 1 }
				Channel: "Y" { Default: 0.5
					KeyVer: 4005
					KeyCount: 2
					Key: 0,0.5,L,46186158000,1,L
				}
				Channel: "Z" { Default: 1 }
			}
		}
		Model: "Model::Camera Switcher" {
			Version: 1.1
			Channel: "Camera Index" {
				Default: 1
				KeyVer: 4005
				KeyCount: 2
				Key: 0,1,C,s,46186158000,2,C,s
			}
		}
	}
}
)";

TEST_F(FbxReaderFbx6Test, ReadsCamerasAndLightsWithTheirAnimation) {
    Read(kStage);
    FbxNode *side = Find("Side"), *lamp = Find("Lamp"), *first = Find("NullA"), *second = Find("NullB");
    ASSERT_TRUE(side && lamp && first && second);
    // Evaluates at half a second, the middle between the two keys at 0 and 1 second that the
    // curves of kStage have.
    const auto at = [](const FbxPropertyT<double>& property) {
        return property.FbxProperty::EvaluateValue<double>(Seconds(0.5));
    };
    // Halfway from 33 to 43.
    EXPECT_FLOAT_EQ(at(side->GetCamera()->FieldOfView), 38);
    // 92372316000 is twice 46186158000, so two seconds, though the keys end after one.
    EXPECT_EQ(mScene->GetSrcObject<FbxAnimStack>(0)->GetLocalTimeSpan().GetStop(), Seconds(2));
    const FbxLight* light = lamp->GetLight();
    ASSERT_TRUE(light);
    EXPECT_EQ(light->LightType.Get(), FbxLight::eSpot);
    // The file's "HotSpot" is the inner angle and its "Cone angle" the outer one; the names have
    // to be translated for the values and, below, for the curve as well.
    EXPECT_EQ(light->InnerAngle.Get(), 20);
    EXPECT_EQ(light->OuterAngle.Get(), 30);
    EXPECT_FLOAT_EQ(at(light->OuterAngle), 35);
    // The keys 0 and 90 have tangents with slope 0. The curve eases in and out evenly, so it
    // passes through 45 in the middle.
    EXPECT_FLOAT_EQ(lamp->EvaluateLocalRotation(Seconds(0.5))[0], 45);
    // Scaling layers multiply where translation layers add: 1 times 2 is 2, while a sum would give
    // 3. Only Y has a key on the layer, but the Defaults of X and Z count along with it.
    EXPECT_TRUE(lamp->EvaluateLocalScaling(Seconds(0.5)) == FbxVector4(2, 2, 2));
    // Both records name "NodeAttribute::Shared", so the two nodes must point to one object and not
    // to equal copies.
    EXPECT_EQ(first->GetNodeAttribute(), second->GetNodeAttribute());
    // The records disagree on Size, 7 and 8; the first one read decides. The translation of the
    // second node is its own and is kept, as the next line checks.
    EXPECT_EQ(first->GetNull()->Size.Get(), 7);
    EXPECT_EQ(FbxVector4(second->LclTranslation.Get()), FbxVector4(1, 2, 3));
}

TEST_F(FbxReaderFbx6Test, TakesTheScenesOwnCamerasFromTheRootNode) {
    Read(kStage);
    // These two are part of each scene's settings. As nodes under the root they would appear a
    // second time beside the scene's own.
    EXPECT_FALSE(Find("Producer Top"));
    EXPECT_FALSE(Find("Camera Switcher"));
    const FbxGlobalCameraSettings& settings = mScene->GetGlobalCameraSettings();
    // The property Position says 9,9,9, but the Position line of the record says 0,4000,0 and
    // wins.
    EXPECT_EQ(FbxVector4(settings.GetCameraProducerTop()->Position.Get()), FbxVector4(0, 4000, 0));
    EXPECT_EQ(settings.GetCameraProducerTop()->FieldOfView.Get(), 40);
    // The file's first name is that of the scene's second camera.
    ASSERT_TRUE(settings.GetCameraSwitcher());
    // The key at 0 holds the value 1 until the next, and 1 stands for the first of the
    // CameraIndexName, Front. The scene has Side before Front, so the index becomes 2. Values of
    // the curve have to be changed too, not just the fixed one.
    EXPECT_EQ(settings.GetCameraSwitcher()->CameraIndex.FbxProperty::EvaluateValue<int>(Seconds(0.5)), 2);
    // One with something on it stays.
    ASSERT_TRUE(Find("Spot"));
    EXPECT_STREQ(Find("Spot")->GetParent()->GetName(), "Producer Front");
}

// Every node has a "Visibility", which is no weight.
TEST_F(FbxReaderFbx6Test, ShapesKeepTheNormalsOfTheirBase) {
    // The mesh is one quad, so four normals fit either mapping: one per control point or one per
    // corner. The same numbers serve both passes.
    for (const std::string mapping : {"ByVertice", "ByPolygonVertex"}) {
        SCOPED_TRACE(mapping);
        std::string records = kCharacter;
        // Changes the first occurrence. If the text is not found, std::string::replace throws, so
        // an edit of kCharacter cannot quietly turn this into a test of something else.
        const auto replace = [&records](const std::string& before, const std::string& after) {
            records.replace(records.find(before), before.size(), after);
        };
        // Two changes belong together: the layer has to list the normals, and the element it
        // refers to has to exist.
        replace("Layer: 0 {\n",
                "Layer: 0 {\nLayerElement: {\nType: \"LayerElementNormal\"\nTypedIndex: 0\n}\n");
        replace("LayerElementMaterial: 0 {",
                "LayerElementNormal: 0 {\nMappingInformationType: \"" + mapping +
                    "\"\nReferenceInformationType: \"Direct\"\n"
                    "Normals: 0,1,0,0,1,0,0,1,0,0,1,0\n}\nLayerElementMaterial: 0 {");
        // Gives point 1 an offset of 0,0,2 for its normal; the zeros of kCharacter would not show
        // whether offsets are added.
        replace("Normals: 0,0,0,0,0,0", "Normals: 0,0,2,0,0,0");
        Read(kDefinitions + records);
        const FbxShape* shape = mScene->GetSrcObject<FbxShape>();
        ASSERT_TRUE(shape);
        const FbxLayerElementNormal* normals = shape->GetElementNormal();
        // A shape has its normals per control point. With normals per corner there is no single
        // base normal to add an offset to, so the shape gets none.
        ASSERT_EQ(normals != nullptr, mapping == "ByVertice");
        if (!normals) continue;
        // Point 0 is not among the shape's indexes and keeps the normal of the mesh.
        EXPECT_EQ(normals->GetDirectArray().GetAt(0), FbxVector4(0, 1, 0, 0));
        // The base 0,1,0 plus the offset 0,0,2. Without the base it would be 0,0,2.
        EXPECT_EQ(normals->GetDirectArray().GetAt(1), FbxVector4(0, 1, 2, 0));
    }
}

// The weight may be written as the name of the shape with " (Shape)" after it. This matters for a
// shape called "Visibility", whose plain name already belongs to a property of the node.
TEST_F(FbxReaderFbx6Test, FindsTheWeightsOfShapesByBothNames) {
    for (const std::string shape : {"Smile", "Visibility"}) {
        std::string text = kCharacter;
        const auto replace = [&text](const std::string& from, const std::string& to) {
            text.replace(text.find(from), from.size(), to);
        };
        replace("\"Smile\", \"Shape\"", '"' + shape + " (Shape)\", \"Shape\"");
        replace("Shape: \"Smile\"", "Shape: \"" + shape + '"');
        Read(std::string(kDefinitions) + text);
        ASSERT_EQ(mScene->GetSrcObjectCount<FbxBlendShapeChannel>(), 1);
        // 40 is the value of the renamed property; the node's own visibility must not be taken for
        // the weight.
        EXPECT_EQ(mScene->GetSrcObject<FbxBlendShapeChannel>(0)->DeformPercent.Get(), 40) << shape;
    }
}

// The file makes the names of its objects unique by marks; these are no part of them.
TEST_F(FbxReaderFbx6Test, TakesTheMarksOffNames) {
    // Connections use the marked names, so objects must be linked by these before the marks come
    // off. Afterwards two nodes are called "Arm", and a link by name could no longer tell them
    // apart.
    Read(R"(Objects: {
	Model: "Model::Arm", "Null" { Version: 232 }
	Model: "Model::Arm_ncl1_1", "Null" { Version: 232 }
	Model: "Model::Hand_ncl1_2", "Null" { Version: 232 }
}
Connections: {
	Connect: "OO", "Model::Arm", "Model::Scene"
	Connect: "OO", "Model::Arm_ncl1_1", "Model::Arm"
	Connect: "OO", "Model::Hand_ncl1_2", "Model::Arm_ncl1_1"
}
)");
    FbxNode* hand = Find("Hand");
    ASSERT_TRUE(hand);
    // Hand hangs on the Arm that had a mark, and that one on the plain Arm.
    EXPECT_STREQ(hand->GetParent()->GetName(), "Arm");
    EXPECT_STREQ(hand->GetParent()->GetParent()->GetName(), "Arm");
}

TEST_F(FbxReaderFbx6Test, StopsAtLayersNestedTooDeeply) {
    // Deep enough that a reader calling itself for each level without a limit could run out of
    // stack.
    constexpr int kDepth = 20000;
    std::string text = R"(Objects: { Model: "Model::A", "Null" { Version: 232 } }
Takes: { Current: "T"
Take: "T" { LocalTime: 0,1
Model: "Model::A" { Version: 1.1
Channel: "Visibility" {
)";
    for (int i = 0; i < kDepth; ++i)
        text += "LayerChannel: \"Visibility\" {\n";
    // Closes the layers and the four records around them: Channel, Model, Take and Takes. The text
    // is complete, so the error comes from the depth and not from a missing brace.
    for (int i = 0; i < kDepth + 4; ++i)
        text += "}\n";
    // Calls ImportText directly, because Read asserts success. The import has to end with an error
    // that the caller can see.
    EXPECT_EQ(ImportText(mScene, 6100, text).mMessage, "Incomplete Animation data.");
}

}  // namespace

}  // namespace fbxsdk
