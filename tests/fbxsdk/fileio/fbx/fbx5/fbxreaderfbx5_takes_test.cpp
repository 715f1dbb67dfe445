// Channels and takes as programs of that time wrote them.
#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/nodes/fbxlight.h"
#include "fbxsdk/rigging/fbxblendshape.h"
#include "fbxsdk/rigging/fbxblendshapechannel.h"
#include "fbxsdk/shading/fbxsurfacephong.h"
#include "tests/fbxsdk/fileio/fbx/fbx5/fbx5filetest.h"
#include "tests/support/seconds.h"

namespace fbxsdk {

namespace {

class FbxReaderFbx5Takes : public Fbx5FileTest, public testing::WithParamInterface<int> {
protected:
    void ReadBoth(const std::string& records) { Read(records, static_cast<EEncoding>(GetParam())); }
    // Gives -1 if the property has no curve on that layer. None of the tests expects -1, so a
    // missing curve can't pass for a value.
    static float ValueAt(FbxProperty property, FbxAnimLayer* layer, int channel, int second) {
        FbxAnimCurveNode* curveNode = property.GetCurveNode(layer);
        FbxAnimCurve* curve = curveNode ? curveNode->GetCurve(channel) : nullptr;
        return curve ? curve->Evaluate(Seconds(second)) : -1.0f;
    }
    FbxAnimLayer* Layer(const char* stack, int index = 0) {
        // Stacks are looked up by name among the objects connected to the scene. An unknown name
        // gives null, which lets a test assert that a take became a stack at all.
        auto* found = static_cast<FbxAnimStack*>(
            mScene->RootProperty.FindSrcObject(FbxCriteria::ObjectType(FbxAnimStack::ClassId), stack));
        return found ? found->GetMember<FbxAnimLayer>(index) : nullptr;
    }
};

INSTANTIATE_TEST_SUITE_P(AsciiAndBinary, FbxReaderFbx5Takes, testing::Values(0, 1));

// A tick of these files is shorter than one of today.
constexpr char kScene[] = R"x(Model: "Model::Hips" {
	Version: 194
	Type: "LimbNode"
	UserProperty:  {
		Name: "Mood"
		Type: "Number"
		Label: ""
		Value: 0.1
	}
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
	Channel: "Mood" {
				Default: 0.10000000149011612
	}
}
Model: "Model::Lamp" {
	Version: 194
	Type: "Light"
	LightTypeVersion: 202
	Intensity: 80.0
	Channel: "Intensity" {
				Default: 70.0
	}
	Channel: "HotSpot" {
				Default: 20.0
	}
}
Model: "Model::Head" {
	Version: 194
	Type: "Mesh"
	Vertices: 0.0,0.0,0.0,1.0,0.0,0.0,1.0,1.0,0.0
	PolygonVertexIndex: 0,1,-3
	Shape: "Smile" {
		Indexes: 1
		Vertices: 0.0,0.0,5.0
		Normals: 0.0,0.0,0.0
	}
	Channel: "Smile" {
				Default: 40.0
	}
}
Takes:  {
	Current: "Run"
	Take: "Walk" {
		FileName: "Walk.tak"
		LocalTime: 0,46186158000
		ReferenceTime: 0,46186158000
		Model: "Model::Hips" {
			Version: 1.1
			Channel: "Transform" {
				Channel: "T" {
					Channel: "X" {
						Default: 1.0
						KeyVer: 4004
						KeyCount: 2
						Key: 46186158000,10.0,L,92372316000,20.0,L
					}
					Channel: "Y" {
				Default: 50.0
					}
					Channel: "Z" {
				Default: 3.0
					}
					LayerType: 1
					LayerChannel: "T" {
						Channel: "Z" {
							Default: 0.0
							KeyVer: 4004
							KeyCount: 1
							Key: 0,8.0,L
						}
						LayerID: 2
						LayerType: 1
					}
				}
			}
			Channel: "Mood" {
				Default: 0.5
				KeyVer: 4004
				KeyCount: 1
				Key: 0,0.75,L
			}
		}
		Model: "Lamp" {
			Version: 1.1
			Channel: "Cone angle" {
				Default: 45.0
				KeyVer: 4004
				KeyCount: 1
				Key: 0,60.0,L
			}
		}
		Model: "Model::Head" {
			Version: 1.1
			Channel: "Shape 01 (Shape)" {
				Default: 0.0
				KeyVer: 4004
				KeyCount: 2
				Key: 46186158000,0.0,L,92372316000,100.0,L
			}
		}
		Model: "Model::Lost" {
			Version: 1.1
			Channel: "Visibility" {
				Default: 0.0
			}
		}
	}
	Take: "Run" {
		LocalTime: 0,92372316000
		ReferenceTime: 0,92372316000
		Model: "Model::Hips" {
			Version: 1.1
			Channel: "T" {
				Channel: "X" {
					Default: 7.0
				}
				Channel: "Y" {
					Default: 8.0
				}
				Channel: "Z" {
					Default: 9.0
				}
			}
		}
	}
}
)x";

// Without takes, the Default of a channel is the value of the node. Where a record of its own
// gives the same value, the record wins: the lamp has Intensity 80 in its record and 70 in its
// channel, and 80 stays.
TEST_P(FbxReaderFbx5Takes, ReadsValuesFromChannels) {
    const std::string records = kScene;
    // The takes are cut off because the last one would leave its own values on the nodes, and the
    // translation would be 7, 8, 9.
    ReadBoth(records.substr(0, records.find("Takes:")));
    FbxNode* hips = Find("Hips");
    EXPECT_EQ(hips->LclTranslation.Get(), FbxDouble3(1, 2, 3));
    // The record is more exact than the channel.
    EXPECT_EQ(hips->RootProperty.Find("Mood (Number)").Get<double>(), 0.1);
    const FbxLight* lamp = Find("Lamp")->GetLight();
    EXPECT_EQ(lamp->Intensity.Get(), 80.0);
    // HotSpot has no record of its own in the lamp, so here the channel is the source.
    EXPECT_EQ(lamp->InnerAngle.Get(), 20.0);
    const auto* face =
        static_cast<FbxBlendShape*>(Find("Head")->GetMesh()->GetDeformer(0, FbxDeformer::eBlendShape));
    ASSERT_TRUE(face);
    EXPECT_EQ(face->GetBlendShapeChannel(0)->DeformPercent.Get(), 40.0);
}

// Y is written before X, so reading by position would swap the two. A component that is not in the
// file keeps its default, which is 0 for translation and 1 for scaling.
TEST_P(FbxReaderFbx5Takes, KnowsComponentsByTheirNames) {
    ReadBoth(R"x(Model: "Model::Hips" {
	Type: "Null"
	Channel: "Transform" {
		Channel: "T" {
			Channel: "Y" {
				Default: 2.0
			}
			Channel: "X" {
				Default: 1.0
			}
		}
		Channel: "S" {
			Channel: "Z" {
				Default: 3.0
			}
		}
	}
}
)x");
    EXPECT_EQ(Find("Hips")->LclTranslation.Get(), FbxDouble3(1, 2, 0));
    EXPECT_EQ(Find("Hips")->LclScaling.Get(), FbxDouble3(1, 1, 3));
}

// Covers the names a take may use for the same thing: "Cone angle" for the outer angle, "Shape 01
// (Shape)" for the first shape whatever its own name, "T" with or without "Transform" around it,
// and models with or without a prefix. Model::Lost is no node of the scene, and the rest of the
// take is still read.
TEST_P(FbxReaderFbx5Takes, MakesStacksOfTakes) {
    ReadBoth(kScene);
    FbxNode* hips = Find("Hips");
    FbxAnimLayer* walk = Layer("Walk");
    ASSERT_TRUE(walk && Layer("Run"));
    // The keys lie at 46186158000 and 92372316000 ticks, which are seconds 1 and 2, so second 2 is
    // exactly on the key with the value 20.
    EXPECT_EQ(ValueAt(hips->LclTranslation, walk, 0, 2), 20.0f);
    // A channel without keys has the take's value, not the node's.
    EXPECT_EQ(hips->LclTranslation.GetCurveNode(walk)->GetChannel(1).Get<double>(), 50.0);
    // The file has no first layer above the base; the second one stays the second.
    ASSERT_TRUE(Layer("Walk", 2));
    // LayerID 2 is the index in the stack, with the base layer at 0. The gap at index 1 is filled
    // with a layer that has no curve node for the translation.
    EXPECT_EQ(ValueAt(hips->LclTranslation, Layer("Walk", 2), 2, 0), 8.0f);
    EXPECT_FALSE(hips->LclTranslation.GetCurveNode(Layer("Walk", 1)));

    EXPECT_EQ(ValueAt(hips->RootProperty.Find("Mood (Number)"), walk, 0, 0), 0.75f);
    EXPECT_EQ(ValueAt(Find("Lamp")->GetLight()->OuterAngle, walk, 0, 0), 60.0f);
    auto* face =
        static_cast<FbxBlendShape*>(Find("Head")->GetMesh()->GetDeformer(0, FbxDeformer::eBlendShape));
    EXPECT_EQ(ValueAt(face->GetBlendShapeChannel(0)->DeformPercent, walk, 0, 2), 100.0f);

    // The last take leaves its values behind.
    EXPECT_EQ(hips->LclTranslation.Get(), FbxDouble3(7, 8, 9));
    EXPECT_EQ(mScene->ActiveAnimStackName.Get(), "Run");
    // Layer() returns the layer, so its stack is reached through the connection in the other
    // direction. The 92372316000 ticks of LocalTime are two seconds.
    EXPECT_EQ(static_cast<FbxAnimStack*>(Layer("Run")->GetDstObject<FbxAnimStack>())->LocalStop.Get(),
              Seconds(2));
}

// A take calls the channel Opacity, while the material has a transparency factor, so each key has
// to be turned round: opacity 1 at second 1 becomes 0, and 0.25 at second 2 becomes 0.75.
TEST_P(FbxReaderFbx5Takes, KnowsTheOldNamesOfMaterialChannels) {
    ReadBoth(R"(Model: "Model::Body" {
	Version: 194
	Type: "Mesh"
	Vertices: 0.0,0.0,0.0,1.0,0.0,0.0,1.0,1.0,0.0
	PolygonVertexIndex: 0,1,-3
	Material: "Material::Glass" {
		ShadingModel: "phong"
		Diffuse: 1.0,0.5,0.25
	}
	MaterialAssignation: "AllSame"
	Materials: 0
}
Takes:  {
	Current: "Melt"
	Take: "Melt" {
		LocalTime: 0,46186158000
		ReferenceTime: 0,46186158000
		Material: "Material::Glass" {
			Version: 1.1
			Channel: "Diffuse" {
				Channel: "X" {
					Default: 1.0
					KeyVer: 4004
					KeyCount: 1
					Key: 0,0.5,L
				}
			}
			Channel: "Opacity" {
				Default: 1.0
				KeyVer: 4004
				KeyCount: 2
				Key: 46186158000,1.0,L,92372316000,0.25,L
			}
		}
	}
}
)");
    ASSERT_EQ(mScene->GetMaterialCount(), 1);
    const auto* glass = static_cast<FbxSurfacePhong*>(mScene->GetMaterial(0));
    // The record gives 1 for red and the take has a key of 0.5, so this value can come from the
    // curve alone.
    EXPECT_EQ(ValueAt(glass->Diffuse, Layer("Melt"), 0, 0), 0.5f);
    EXPECT_EQ(ValueAt(glass->TransparencyFactor, Layer("Melt"), 0, 1), 0.0f);
    EXPECT_EQ(ValueAt(glass->TransparencyFactor, Layer("Melt"), 0, 2), 0.75f);
}

}  // namespace

}  // namespace fbxsdk
