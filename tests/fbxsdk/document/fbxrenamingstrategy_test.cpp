/*
 * Checks that names can be changed to suit stores that refuse duplicates, fold letter case or take
 * few characters, and then be turned back. The first half runs the helper functions on single
 * strings; besides the text it checks the returned flag, which tells whether the name was changed.
 * The second half runs strategies on whole scenes. There the old names come back in one of two
 * ways: from what the strategy object remembers, or from the marks left in the names themselves.
 */
#include "fbxsdk/document/fbxrenamingstrategy.h"

#include <gtest/gtest.h>

#include "fbxsdk/document/fbxrenamingstrategyutils.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/nodes/fbxnull.h"
#include "fbxsdk/rigging/fbxshape.h"
#include "fbxsdk/shading/fbxsurfacephong.h"
#include "tests/support/scenetest.h"

namespace fbxsdk {

namespace {

using Utils = FbxRenamingStrategyUtils;

// ---- Single names

TEST(FbxRenamingStrategyUtils, DecodesDuplicates) {
    // Two forms count as a duplicate mark: _ncl1_ with a number, and digits or nothing in
    // parentheses at the end. A letter case mark may follow and is kept, as in "Cube(3)_ncl2_ul1".
    // Parentheses stay when other text follows them, when they hold more than digits, or when
    // nothing would be left, as with "(12)".
    const struct {
        const char* mName;
        const char* mDecoded;
    } cases[] = {
        {"Cube_ncl1_12", "Cube"},
        {"Cube(3)", "Cube"},
        {"Cube()", "Cube"},
        {"Cube(x3)", "Cube(x3)"},
        {"7)", "7)"},
        {"Cube_ncl1_3_ncl2_ul1", "Cube_ncl2_ul1"},
        {"(12)", "(12)"},
        {"Finger(1)_L", "Finger(1)_L"},
        {"Cube(3)_ncl2_ul1", "Cube_ncl2_ul1"},
        {"_ncl1_1", ""},
        {"", ""},
        {")(", ")("},
    };
    for (const auto& c : cases) {
        FbxString name = c.mName;
        // The expected flag comes from the table: true just when the decoded text differs from the
        // name.
        EXPECT_EQ(Utils::DecodeDuplicate(name), FbxString(c.mName) != c.mDecoded) << c.mName;
        EXPECT_STREQ(name, c.mDecoded);
    }
}

TEST(FbxRenamingStrategyUtils, KeepsLetterCaseThroughFoldingStores) {
    // The numbers are bit masks with the first letter as bit 0: ul marks letters to turn from
    // upper to lower case, lu the reverse. For "cuBE" stored as "CUbe", letters 0 and 1 give ul 1
    // + 2 = 3, and letters 2 and 3 give lu 4 + 8 = 12. The last case uses bit 31, the highest of a
    // 32-bit mask.
    const struct {
        const char* mName;
        const char* mStored;
        const char* mEncoded;
    } cases[] = {
        {"cube", "CUBE", "CUBE_ncl2_ul15"},
        {"CUbe", "Cube", "Cube_ncl2_lu2"},
        {"cuBE", "CUbe", "CUbe_ncl2_ul3lu12"},
        {"aaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaa", "aaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaA",
         "aaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaA_ncl2_ul2147483648"},
    };
    for (const auto& c : cases) {
        FbxString name = c.mName;
        EXPECT_TRUE(Utils::EncodeCaseInsensitive(name, c.mStored));
        EXPECT_STREQ(name, c.mEncoded);
        EXPECT_TRUE(Utils::DecodeCaseInsensitive(name));
        EXPECT_STREQ(name, c.mName);
    }
    // An equal name, a longer one and one with another letter are no case variants, so no mark is
    // added.
    for (const char* stored : {"Cube", "CUBES", "CUBA"}) {
        FbxString name = "Cube";
        EXPECT_FALSE(Utils::EncodeCaseInsensitive(name, stored));
        EXPECT_STREQ(name, "Cube");
    }
}

TEST(FbxRenamingStrategyUtils, IgnoresMasksBeyondTheName) {
    // The first mask has all 32 bits set for a name of two letters, and the second doesn't fit in
    // 32 bits. Only the two lowest bits of the first one show in the result.
    FbxString name = "AB_ncl2_ul4294967295lu99999999999";
    EXPECT_TRUE(Utils::DecodeCaseInsensitive(name));
    EXPECT_STREQ(name, "ab");
}

TEST(FbxRenamingStrategyUtils, ReplacesOtherCharacters) {
    // Byte mode writes each byte as three decimal digits, so "-" becomes 045 and the two bytes of
    // an accented e become 195 and 169. The other mode writes the whole character as five hex
    // digits, here 000E9. With mFirstNotNum a leading digit is replaced too, but not a later one,
    // and the "_" passed below is left as it is.
    const struct {
        const char* mName;
        bool mFirstNotNum;
        bool mByteMode;
        const char* mEncoded;
    } cases[] = {
        {"my-no_de", false, true, "myFBXASC045no_de"},
        {"1abc1", true, true, "FBXASC049abc1"},
        {"1abc", true, false, "FBXCHR00031abc"},
        {"b\xC3\xA9", false, true, "bFBXASC195FBXASC169"},
        {"b\xC3\xA9-\xE2\x82\xAC", false, false, "bFBXCHR000E9FBXCHR0002DFBXCHR020AC"},
        {"\xF0\x9F\x98\x80", false, false, "FBXCHR1F600"},
    };
    for (const auto& c : cases) {
        FbxString name = c.mName;
        EXPECT_TRUE(Utils::EncodeNonAlpha(name, c.mFirstNotNum, "_", c.mByteMode));
        EXPECT_STREQ(name, c.mEncoded);
        // Decoding isn't told the mode, since FBXASC and FBXCHR tell the two forms apart.
        EXPECT_TRUE(Utils::DecodeNonAlpha(name));
        EXPECT_STREQ(name, c.mName);
    }
    // Five digits don't hold the last plane, and a lone byte is no character.
    for (const char* name : {"abc1", "\xF4\x80\x80\x80", "a\xC3"}) {
        FbxString encoded = name;
        // A refused name must come back untouched, with no part of it replaced. "abc1" is refused
        // simply because it has nothing to replace.
        EXPECT_FALSE(Utils::EncodeNonAlpha(encoded, false, "", false));
        EXPECT_STREQ(encoded, name);
    }
}

TEST(FbxRenamingStrategyUtils, LeavesIncompleteMarks) {
    // Marks with too few digits stay as text, and so do 999, which is more than a byte holds, and
    // D800, which is a surrogate and no character. The search goes on behind a broken mark, so a
    // later good one is still decoded. Code 000 adds nothing to the name. Where both forms occur,
    // only the FBXASC one is decoded.
    const struct {
        const char* mName;
        const char* mDecoded;
    } cases[] = {
        {"aFBXASC04", "aFBXASC04"},
        {"FBXASCx45FBXASC045", "FBXASCx45-"},
        {"aFBXASC000b", "ab"},
        {"FBXASC999", "FBXASC999"},
        {"FBXCHR0002", "FBXCHR0002"},
        {"FBXCHR0D800", "FBXCHR0D800"},
        {"FBXCHR0002DFBXASC045", "FBXCHR0002D-"},
    };
    for (const auto& c : cases) {
        FbxString name = c.mName;
        EXPECT_EQ(Utils::DecodeNonAlpha(name), FbxString(c.mName) != c.mDecoded) << c.mName;
        EXPECT_STREQ(name, c.mDecoded);
    }
}

// ---- Scenes

class FbxRenamingStrategyTest : public SceneTest {};

TEST_F(FbxRenamingStrategyTest, MakesNamesUniqueAndGivesThemBack) {
    const std::vector<FbxObject*> objects = {
        NewNode("Cube"),
        NewNode("cube"),
        NewNode("Bone(1)"),
        NewNode("Bone(1)"),
        NewNode("a:b:Cube"),
        FbxNull::Create(mScene, "Cube"),
        FbxSurfacePhong::Create(mScene, "Cube"),
        FbxSurfacePhong::Create(mScene, "Cube_ncl1_1"),
        FbxSurfacePhong::Create(mScene, "Hand_ncl1_7"),
    };
    // Nodes, attributes and materials share one set of names, and case counts, so "cube" stays. A
    // name that already looks marked gets one more mark even without a clash, as "Hand_ncl1_7"
    // does with _ncl1_0; decoding then takes off just the added one.
    const std::vector<FbxString> encoded = {
        "Cube",        "cube",        "Bone(1)_ncl1_0",     "Bone(1)_ncl1_1",     "a:b:Cube",
        "Cube_ncl1_1", "Cube_ncl1_2", "Cube_ncl1_1_ncl1_1", "Hand_ncl1_7_ncl1_0",
    };
    const auto names = [&] {
        std::vector<FbxString> result;
        for (const FbxObject* object : objects)
            result.emplace_back(object->GetName());
        return result;
    };
    const std::vector<FbxString> original = names();
    // A name space that was there before must survive, while the "a:b" that encoding takes from
    // the fifth name must be gone again afterwards.
    objects[0]->SetNameSpace("kept");

    FbxRenamingStrategyFbx5 strategy;
    EXPECT_TRUE(strategy.EncodeScene(mScene));
    EXPECT_EQ(names(), encoded);
    EXPECT_STREQ(objects[4]->GetNameSpaceOnly(), "a:b");
    // Works only on the object that did the encoding, as that one remembers the old names.
    strategy.RestoreNames();
    EXPECT_EQ(names(), original);
    EXPECT_STREQ(objects[0]->GetNameSpaceOnly(), "kept");
    EXPECT_STREQ(objects[4]->GetNameSpaceOnly(), "");

    // Encoder and decoder are separate temporaries here, so the names can only come back through
    // their marks.
    FbxRenamingStrategyFbx5().EncodeScene(mScene);
    EXPECT_TRUE(FbxRenamingStrategyFbx5().DecodeScene(mScene));
    EXPECT_EQ(names(), original);
    EXPECT_STREQ(objects[4]->GetNameSpaceOnly(), "");
}

// A name that looks like a given one may come first.
TEST_F(FbxRenamingStrategyTest, GivesNoNameTwice) {
    FbxRenamingStrategyFbx6 strategy;
    std::vector<FbxString> names;
    // The first name takes "A_ncl1_1" as it is. The second plain "A" would get that very name, so
    // the number moves on to 2, and the next one gets 3.
    for (const char* name : {"A_ncl1_1", "A", "A", "A"}) {
        FbxNameHandler handler(name);
        strategy.EncodeString(handler);
        names.emplace_back(handler.GetCurrentName());
    }
    EXPECT_EQ(names, (std::vector<FbxString>{"A_ncl1_1", "A", "A_ncl1_2", "A_ncl1_3"}));
}

TEST_F(FbxRenamingStrategyTest, Version6ReservesSceneAndSkipsShapes) {
    // Differs from "Scene" in case and is still treated as taken, so the reserved word is compared
    // without regard to case.
    FbxNode* node = NewNode("sCene");
    FbxShape* shape = FbxShape::Create(mScene, "sCene");
    EXPECT_TRUE(FbxRenamingStrategyFbx6().EncodeScene(mScene));
    // Looks at the start only, which leaves the number open.
    EXPECT_EQ(FbxString(node->GetName()).Find("sCene_ncl1_"), 0);
    EXPECT_STREQ(shape->GetName(), "sCene");
    EXPECT_TRUE(FbxRenamingStrategyFbx6().DecodeScene(mScene));
    EXPECT_STREQ(node->GetName(), "sCene");

    FbxNameHandler kept("Scene");
    // With true as second argument the reserved word passes unchanged, and the result is false.
    EXPECT_FALSE(FbxRenamingStrategyFbx6().EncodeString(kept, true));
    EXPECT_STREQ(kept.GetCurrentName(), "Scene");
}

}  // namespace

}  // namespace fbxsdk
