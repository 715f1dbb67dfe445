// Characters, poses and constraints as programs of that time wrote them.
#include "fbxsdk/document/fbxpose.h"
#include "fbxsdk/rigging/fbxcharacter.h"
#include "fbxsdk/rigging/fbxcharacterpose.h"
#include "fbxsdk/rigging/fbxcontrolsetplug.h"
#include "tests/fbxsdk/fileio/fbx/fbx5/fbx5filetest.h"

namespace fbxsdk {

namespace {

class FbxReaderFbx5Characters : public Fbx5FileTest, public testing::WithParamInterface<int> {
protected:
    // The parameter is 0 or 1 and is cast to EEncoding, so the same records and expectations run
    // once in each encoding.
    void ReadBoth(const std::string& records) { Read(records, static_cast<EEncoding>(GetParam())); }
    FbxNode* LinkedNode(int character, FbxCharacter::ENodeId id) {
        // The return value is ignored. A slot without a link leaves this object as it was
        // constructed, and the comparison of nodes in the test shows the gap.
        FbxCharacterLink link;
        mScene->GetCharacter(character)->GetCharacterLink(id, &link);
        return link.mNode;
    }
};

INSTANTIATE_TEST_SUITE_P(AsciiAndBinary, FbxReaderFbx5Characters, testing::Values(0, 1));

constexpr char kNodes[] = R"(Model: "Model::Pelvis" {
	Version: 194
	Type: "LimbNode"
	Children: "Model::Thigh"
}
Model: "Model::Thigh" {
	Version: 194
	Type: "LimbNode"
}
)";

// Named links go by their names: the first character lists LeftUpLeg before Hips and still gets
// Thigh and Pelvis in the right slots, while the unknown Wing changes neither. Links without a
// name go by position, the first to eHips and the second to eLeftUpLeg.
TEST_P(FbxReaderFbx5Characters, FindsLinksByNameOrInTheirOrder) {
    ReadBoth(kNodes + std::string(R"(CHARACTER:  {
	CHARACTERIZE: 1
	CONSTRAINT: "Constraint::Hero"
	INPUTOUTPUTTYPE: 1
	CHARACTERINDEX: 2
	REFERENCE:  {
		NAME: "Root"
	}
	BASE:  {
		LINK: "LeftUpLeg" {
			MODEL: "Model::Thigh"
		}
		LINK: "Hips" {
			MODEL: "Model::Pelvis"
			TOFFSETY: 7.0
		}
		LINK: "Wing" {
			MODEL: "Model::Pelvis"
		}
	}
	FILTERSET:  {
		PARAM:  {
			NAME: "HipsHeightCompensation"
			MODE: 1
			MIN: 0.0
			MAX: 0.0
			VALUE0: 12.5
		}
		PARAM:  {
			NAME: "LeftLegRoll"
			VALUE: 60.0
		}
	}
}
CHARACTER:  {
	BASE:  {
		LINK:  {
			MODEL: "Pelvis"
		}
		LINK:  {
			MODEL: "Thigh"
		}
	}
}
CHARACTER:  {
	CHARACTERIZE: 1
}
)"));
    ASSERT_EQ(mScene->GetCharacterCount(), 3);
    EXPECT_EQ(LinkedNode(0, FbxCharacter::eHips), Find("Pelvis"));
    EXPECT_EQ(LinkedNode(0, FbxCharacter::eLeftUpLeg), Find("Thigh"));
    FbxCharacter* hero = mScene->GetCharacter(0);
    EXPECT_STREQ(hero->GetName(), "Hero");
    // The record gives TOFFSETY alone, so the other two axes stay 0.
    EXPECT_EQ(hero->GetCharacterLinkPtr(FbxCharacter::eHips)->mTranslationOffset, FbxVector4(0, 7, 0));
    FbxCharacterLink reference;
    // The reference has a name but no model, so the link is there with a null node.
    EXPECT_TRUE(hero->GetCharacterLink(FbxCharacter::eReference, &reference));
    EXPECT_EQ(reference.mTemplateName, "Root");
    EXPECT_FALSE(reference.mNode);
    // MIN and MAX are both 0 in the file. Taken as real limits they would exclude 12.5, so such a
    // pair has to mean that there is no limit.
    EXPECT_EQ(hero->HipsHeightCompensation.Get(), 12.5);
    EXPECT_FALSE(hero->HipsHeightCompensation.HasMaxLimit());
    // These files count the rest to 100.
    EXPECT_EQ(hero->LeftLegRoll.Get(), 40.0);
    // The third character was read after the first.
    EXPECT_EQ(hero->GetInputObject(), mScene->GetCharacter(2));

    // The models of this character are written without the "Model::" prefix and still have to be
    // found.
    EXPECT_EQ(LinkedNode(1, FbxCharacter::eHips), Find("Pelvis"));
    EXPECT_EQ(LinkedNode(1, FbxCharacter::eLeftUpLeg), Find("Thigh"));
    // A character without a CONSTRAINT record gets a default name, and the next one a number so
    // that the two differ.
    EXPECT_STREQ(mScene->GetCharacter(1)->GetName(), "Character");
    EXPECT_STREQ(mScene->GetCharacter(2)->GetName(), "Character1");
}

// Covers the control set inside a character record. Links and effectors are found by name, the
// unknown effector Wing is passed over, and INPUTOUTPUTTYPE 2 makes the control set the input of
// the character by way of a plug.
TEST_P(FbxReaderFbx5Characters, KeepsTheStateOfControls) {
    ReadBoth(kNodes + std::string(R"(CHARACTER:  {
	CONSTRAINT: "Constraint::Hero"
	INPUTOUTPUTTYPE: 2
	MB_CONTROLSET:  {
		TYPE: 1
		LOCK_XFORM: 1
		LOCK_PICK: 0
		BASE:  {
			LINK: "Hips" {
				MODEL: "Model::Pelvis"
				NAME: "pelvis"
			}
		}
		EFFECTOR:  {
			LINK:  {
				NAME: "LeftAnkleEffector"
				MODEL: "Model::Thigh"
				SHOW: 0
				TACTIVE: 1
				RACTIVE: 0
			}
			LINK:  {
				NAME: "Wing"
				MODEL: "Model::Thigh"
			}
		}
		EFFECTOR_AUX1:  {
			LINK:  {
				NAME: "LeftAnkleEffector"
				MODEL: "Model::Pelvis"
			}
		}
	}
}
)"));
    const FbxCharacter* hero = mScene->GetCharacter(0);
    const FbxControlSet& controls = hero->GetControlSet();
    EXPECT_EQ(controls.GetType(), FbxControlSet::eFkIk);
    EXPECT_TRUE(controls.GetLockTransform());
    FbxControlSetLink link;
    ASSERT_TRUE(controls.GetControlSetLink(FbxCharacter::eHips, &link));
    EXPECT_EQ(link.mNode, Find("Pelvis"));
    EXPECT_EQ(link.mTemplateName, "pelvis");
    FbxEffector effector;
    ASSERT_TRUE(controls.GetEffector(FbxEffector::eLeftAnkle, &effector));
    EXPECT_EQ(effector.mNode, Find("Thigh"));
    EXPECT_FALSE(effector.mShow || effector.mRActive);
    EXPECT_TRUE(effector.mTActive);
    FbxNode* helper = nullptr;
    // EFFECTOR_AUX1 names the same effector as the main list but another model. It must fill the
    // first auxiliary set and leave the node of the effector itself alone.
    EXPECT_TRUE(controls.GetEffectorAux(FbxEffector::eLeftAnkle, &helper, FbxEffector::eFirstSet));
    EXPECT_EQ(helper, Find("Pelvis"));

    ASSERT_EQ(mScene->GetControlSetPlugCount(), 1);
    FbxControlSetPlug* plug = mScene->GetControlSetPlug(0);
    // The file has no record for the plug. It is made from the control set and named after the
    // character, with "_Ctrl" added.
    EXPECT_STREQ(plug->GetName(), "Hero_Ctrl");
    EXPECT_EQ(hero->GetInputObject(), plug);
    EXPECT_EQ(plug->ControlSetType.Get(), FbxControlSet::eFkIk);
}

// The number in NbPoseNodes is not to be believed: it says two billion where two records follow.
// Of these, Wing names no node of the scene, so one entry is left.
TEST_P(FbxReaderFbx5Characters, ReadsPosesAsFarAsTheirNodesGo) {
    ReadBoth(kNodes + std::string(R"(SceneGenericPersistence:  {
	Pose: "Pose::Bind" {
		Type: "BindPose"
		NbPoseNodes: 2000000000
		PoseNode:  {
			Node: "Model::Thigh"
			Matrix: 1.0,0.0,0.0,0.0,0.0,1.0,0.0,0.0,0.0,0.0,1.0,0.0,1.0,2.0,3.0,1.0
			Local: 1
		}
		PoseNode:  {
			Node: "Model::Wing"
		}
	}
	Pose: "Pose::Rest" {
		Type: "RestPose"
		NbPoseNodes: 1
		PoseNode:  {
			Node: "Pelvis"
			Local: 1
		}
	}
	Pose: "Pose::Stance" {
		Type: "CharacterPose"
		PoseScene:  {
			Model: "Model::Bone" {
				Version: 194
				Type: "LimbNode"
				Channel: "Transform" {
					Channel: "R" {
						Channel: "X" {
							Default: 0.0
						}
						Channel: "Y" {
							Default: 90.0
						}
						Channel: "Z" {
							Default: 0.0
						}
					}
				}
			}
			CHARACTER:  {
				CONSTRAINT: "Constraint::PoseCharacter"
				BASE:  {
					LINK: "Hips" {
						MODEL: "Model::Bone"
					}
				}
			}
		}
	}
	Pose: "Pose::Nothing" {
		Type: "CharacterPose"
	}
}
)"));
    ASSERT_EQ(mScene->GetPoseCount(), 2);
    const FbxPose* bind = mScene->GetPose(0);
    ASSERT_EQ(bind->GetCount(), 1);
    EXPECT_EQ(bind->GetNode(0), Find("Thigh"));
    // The record says Local: 1, but a bind pose holds global matrices, so the flag has no effect
    // here. The rest pose below keeps it.
    EXPECT_FALSE(bind->IsLocalMatrix(0));
    EXPECT_EQ(bind->GetMatrix(0).Get(3, 1), 2.0);
    const FbxPose* rest = mScene->GetPose(1);
    EXPECT_TRUE(rest->IsRestPose() && rest->GetCount() == 1 && rest->IsLocalMatrix(0));

    // Character poses are counted apart from the other poses. Pose::Nothing has no PoseScene and
    // leaves no object behind.
    ASSERT_EQ(mScene->GetCharacterPoseCount(), 1);
    const FbxCharacterPose* stance = mScene->GetCharacterPose(0);
    EXPECT_STREQ(stance->GetName(), "Stance");
    FbxVector4 translation, rotation, scaling;
    ASSERT_TRUE(stance->GetLocalPosition(FbxCharacter::eHips, translation, rotation, scaling));
    EXPECT_EQ(rotation[1], 90.0);
}

}  // namespace

}  // namespace fbxsdk
