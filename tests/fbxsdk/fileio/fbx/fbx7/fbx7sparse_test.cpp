// Files of programs that leave out what they don't have to say: the rest keeps its meaning.
#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/nodes/fbxskeleton.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxhalffloat.h"
#include "tests/fbxsdk/fileio/fbx/fbx7/fbx7filetest.h"
#include "tests/support/seconds.h"

namespace fbxsdk {
namespace {

// Checks what an import makes of a document in which records are left out. Animated() builds one
// small scene as text, and a test pastes in just the curve or curve node records that it is about.
// ImportText() then reads the text into mScene, and the test looks the objects up by name and
// compares values at chosen times. The node's own translation 1,2,3 differs on each axis, so a
// result shows whether a channel came from the curve, the curve node or the node.
class Fbx7SparseTest : public Fbx7FileTest {
protected:
    // A node whose translation is animated by one curve along X, without "Definitions".
    std::string Animated(const std::string& curve, const std::string& curveNode = "") const {
        // Both arguments are pasted between the braces of their records, so they must be whole
        // records that end with a newline. The curve is connected to "d|X" alone; Y and Z have to
        // come from elsewhere. A second is 46186158000 time units, which puts LocalStop at 2 s.
        // The take has the name of the stack but no times.
        return R"(Objects:  {
	Model: 10, "Model::Hips", "LimbNode" {
		Properties70:  {
			P: "Lcl Translation", "Lcl Translation", "", "A",1,2,3
		}
	}
	AnimationStack: 30, "AnimStack::Walk", "" {
		Properties70:  {
			P: "LocalStop", "KTime", "Time", "",92372316000
		}
	}
	AnimationLayer: 31, "AnimLayer::Base", "" {
	}
	AnimationCurveNode: 40, "AnimCurveNode::T", "" {
)" + curveNode +
               R"(	}
	AnimationCurve: 50, "AnimCurve::", "" {
)" + curve + R"(	}
}
Connections:  {
	C: "OP",50,40, "d|X"
	C: "OO",10,0
	C: "OO",31,30
	C: "OO",40,31
	C: "OP",40,10, "Lcl Translation"
}
Takes:  {
	Take: "Walk" {
		FileName: "Walk.tak"
	}
}
)";
    }

    // Three keys at 0, 1 and 2 s with the values 0, 10 and 20. Tests put other records before
    // them, so the text starts and ends at a record's border.
    static constexpr char kKeys[] =
        "KeyTime: *3 {\na: 0,46186158000,92372316000\n}\nKeyValueFloat: *3 {\na: 0,10,20\n}\n";
};

TEST_F(Fbx7SparseTest, CurvesNeedNothingButTheirKeys) {
    // mFirst and mLast are expected for keys 0 and 2. Without flags a key is cubic. There is no
    // KeyAttrRefCount here to say how many keys an entry covers: a single 4 makes both end keys
    // linear, and 4,2 makes the first linear and the last constant.
    const struct {
        std::string mRecords;
        FbxAnimCurveDef::EInterpolationType mFirst, mLast;
    } cases[] = {
        {"", FbxAnimCurveDef::eInterpolationCubic, FbxAnimCurveDef::eInterpolationCubic},
        {"Default: 7\nKeyVer: 4008\n", FbxAnimCurveDef::eInterpolationCubic,
         FbxAnimCurveDef::eInterpolationCubic},
        {"KeyAttrFlags: *1 {\na: 4\n}\n", FbxAnimCurveDef::eInterpolationLinear,
         FbxAnimCurveDef::eInterpolationLinear},
        {"KeyAttrFlags: *2 {\na: 4,2\n}\n", FbxAnimCurveDef::eInterpolationLinear,
         FbxAnimCurveDef::eInterpolationConstant},
    };
    for (const auto& test : cases) {
        // The same scene takes every case, so the node, the layer and the curve are looked up anew
        // after each import.
        const Result result = ImportText(mScene, 7400, Animated(test.mRecords + kKeys));
        EXPECT_TRUE(result) << result << test.mRecords;
        FbxNode* hips = mScene->FindNodeByName("Hips");
        ASSERT_TRUE(hips);
        FbxAnimLayer* layer = mScene->GetSrcObject<FbxAnimLayer>();
        // The false asks for no new curve. With true, a curve that the import lost would be made
        // here and the check for null below would prove nothing.
        FbxAnimCurve* curve = hips->LclTranslation.GetCurve(layer, "T", "X", false);
        ASSERT_TRUE(curve) << test.mRecords;
        ASSERT_EQ(curve->KeyGetCount(), 3);
        EXPECT_EQ(curve->KeyGetValue(1), 10);
        EXPECT_EQ(curve->KeyGetInterpolation(0), test.mFirst) << test.mRecords;
        EXPECT_EQ(curve->KeyGetInterpolation(2), test.mLast) << test.mRecords;
        // The other channels hold the node where it is.
        const FbxVector4 place = hips->EvaluateLocalTranslation(Seconds(1));
        // One second lies exactly on the middle key, so X is 10 whatever interpolation the case
        // has.
        EXPECT_EQ(place, FbxVector4(10, 2, 3));
    }
}

TEST_F(Fbx7SparseTest, KeysNeedNoArrays) {
    // The lists stand directly behind their names, without the "*3 {" and "a:" of the other tests.
    // The reference counts 1,2 give the first attribute to key 0 and the second to keys 1 and 2,
    // with four of the eight floats for each.
    ASSERT_TRUE(
        ImportText(mScene, 7400,
                   Animated("KeyTime: 0,46186158000,92372316000\nKeyValueFloat: 0,10,20\n"
                            "KeyAttrFlags: 4,2\nKeyAttrDataFloat: 0,0,0,0,0,0,0,0\nKeyAttrRefCount: 1,2\n")));
    const FbxNode* hips = mScene->FindNodeByName("Hips");
    // Halfway between 0 and 10 on a linear key gives 5.
    EXPECT_EQ(hips->LclTranslation.EvaluateValue(Seconds(0.5))[0], 5);
    // Key 1 is constant and holds its 10 until key 2. Had the first attribute been spread over key
    // 1 as well, the line from 10 to 20 would give 15 here.
    EXPECT_EQ(hips->LclTranslation.EvaluateValue(Seconds(1.5))[0], 10);
}

TEST_F(Fbx7SparseTest, CurveNodesKeepTheChannelsThatTheyHave) {
    // The curve node states a value for Z and has a curve for X, but says nothing of Y.
    ASSERT_TRUE(ImportText(mScene, 7400,
                           Animated(kKeys, "Properties70:  {\nP: \"d|Z\", \"Number\", \"\", \"A\",33\n}\n")));
    FbxNode* hips = mScene->FindNodeByName("Hips");
    // X is the curve's key at 1 s, Y falls back to the node's own 2, and Z is the curve node's 33
    // in place of the node's 3.
    EXPECT_EQ(hips->EvaluateLocalTranslation(Seconds(1)), FbxVector4(10, 2, 33));
}

TEST_F(Fbx7SparseTest, CurveNodesKnowTheirChannelsByName) {
    // The channels come in the order Z, Y, X. A reader that went by position would put 33 on X and
    // 11 on Z.
    ASSERT_TRUE(ImportText(mScene, 7400,
                           Animated(kKeys,
                                    "Properties70:  {\nP: \"d|Z\", \"Number\", \"\", \"A\",33\n"
                                    "P: \"d|Y\", \"Number\", \"\", \"A\",22\n"
                                    "P: \"d|X\", \"Number\", \"\", \"A\",11\n}\n")));
    FbxNode* hips = mScene->FindNodeByName("Hips");
    // X is 10 and not the 11 of the record, because a connected curve outranks the channel's
    // stored value.
    EXPECT_EQ(hips->EvaluateLocalTranslation(Seconds(1)), FbxVector4(10, 22, 33));
}

TEST_F(Fbx7SparseTest, CurvesWithoutKeysKeepTheirValue) {
    // A curve without keys still counts: its default 7 replaces the node's own 1 on X.
    ASSERT_TRUE(ImportText(mScene, 7400, Animated("Default: 7\n")));
    EXPECT_EQ(mScene->FindNodeByName("Hips")->EvaluateLocalTranslation(Seconds(1)), FbxVector4(7, 2, 3));
    // The value has to outlast a save too, so the writer may not drop a curve just because it has
    // no keys.
    ASSERT_TRUE(Export(mScene, mFolder / "saved.fbx"));
    EXPECT_EQ(Reloaded()->FindNodeByName("Hips")->EvaluateLocalTranslation(Seconds(1)), FbxVector4(7, 2, 3));
}

TEST_F(Fbx7SparseTest, ATakeWithoutTimesLeavesItsStackAlone) {
    ASSERT_TRUE(ImportText(mScene, 7400, Animated(kKeys)));
    // 92372316000 units are 2 s, as the stack itself says. Taking the missing times of the take
    // "Walk" for zero would overwrite them.
    EXPECT_EQ(mScene->GetSrcObject<FbxAnimStack>()->LocalStop.Get(), Seconds(2));
}

TEST_F(Fbx7SparseTest, JointsWithoutAnAttributeStayJoints) {
    // A type of -1 stands for a node without a skeleton; it lies outside the skeleton types, so
    // one comparison serves both outcomes.
    const struct {
        const char* mSubType;
        int mType;
    } cases[] = {{"Root", FbxSkeleton::eRoot},
                 {"Limb", FbxSkeleton::eLimb},
                 {"LimbNode", FbxSkeleton::eLimbNode},
                 {"Null", -1},
                 {"Mesh", -1}};
    for (const auto& test : cases) {
        // The document has no NodeAttribute at all, so the model's sub-type is the one thing from
        // which a skeleton can be made.
        ASSERT_TRUE(ImportText(mScene, 7400,
                               std::string("Objects:  {\nModel: 10, \"Model::Bone\", \"") + test.mSubType +
                                   "\" {\nVersion: 232\n}\n}\nConnections:  {\nC: \"OO\",10,0\n}\n"));
        FbxNode* bone = mScene->FindNodeByName("Bone");
        ASSERT_TRUE(bone);
        const FbxSkeleton* skeleton = bone->GetSkeleton();
        EXPECT_EQ(skeleton ? skeleton->GetSkeletonType() : -1, test.mType) << test.mSubType;
    }
}

// The object's own texts count, not those of the template before them.
TEST_F(Fbx7SparseTest, EnumerationTextsReplaceThoseOfTheTemplate) {
    // The value 1 means "left" in the template's list and "right" in the object's, so the two
    // lists can be told apart by the text that it picks.
    const std::string texts = R"(Definitions:  {
	ObjectType: "Model" {
		PropertyTemplate: "FbxNode" {
			Properties70:  {
				P: "Side", "Enum", "", "AU",0, "none~left~right"
			}
		}
	}
}
Objects:  {
	Model: 10, "Model::Hand", "Null" {
		Properties70:  {
			P: "Side", "Enum", "", "AU",1, "left~right"
		}
	}
}
)";
    ASSERT_TRUE(ImportText(mScene, 7400, texts));
    const FbxProperty side = mScene->FindNodeByName("Hand")->RootProperty.Find("Side");
    // Adding the object's texts to the template's three would give five.
    ASSERT_EQ(side.GetEnumCount(), 2);
    EXPECT_STREQ(side.GetEnumValue(side.Get<int>()), "right");
}

TEST_F(Fbx7SparseTest, HalfFloatsComeBackFromTextAsTheyWere) {
    FbxNode* node = FbxNode::Create(mScene, "node");
    FbxProperty property = FbxProperty::Create(node, FbxHalfFloatDT, "half");
    // No class declares this property, so it is marked as the user's own before it is saved.
    property.ModifyFlag(FbxPropertyFlags::eUserDefined, true);
    // Several of these have no exact half. 1.0009766 is about 1 + 1/1024, the next half above 1;
    // 6.1e-5 lies just under the smallest normal half, 2^-14; 65504 is the largest finite one.
    for (const float value : {0.1f, 0.7f, -0.3331f, 1.0009766f, 6.1e-5f, 65504.0f}) {
        const FbxHalfFloat half(value);
        // Looked up by name because earlier rounds have imported into the scene, and the pointer
        // from the start may no longer be its node.
        mScene->FindNodeByName("node")->RootProperty.Find("half").Set(half);
        // Each save starts from what the last import gave, so a small rounding error in the text
        // would add up over three rounds. The comparison is with the half and not with the float,
        // which was already rounded on the way in.
        for (int save = 0; save < 3; ++save) {
            ASSERT_TRUE(Export(mScene, mFolder / "half.fbx", kAsciiFbx));
            ASSERT_TRUE(Import(mScene, mFolder / "half.fbx"));
            EXPECT_EQ(mScene->FindNodeByName("node")->RootProperty.Find("half").Get<FbxHalfFloat>(), half)
                << value << " after " << save;
        }
    }
}

}  // namespace
}  // namespace fbxsdk
