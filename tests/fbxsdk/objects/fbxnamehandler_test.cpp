/*
 * Checks how names are taken apart: whether the current name still equals the initial one, what
 * remains without the name space, and how a name space or a class prefix is split off.
 */
#include "fbxsdk/objects/fbxnamehandler.h"

#include <gtest/gtest.h>

#include "fbxsdk/objects/fbxobject.h"

namespace fbxsdk {
namespace {

// A null name reads as an empty string. Being renamed is a comparison that minds case, not a
// memory of changes, so setting the first name again undoes it.
TEST(FbxNameHandler, KnowsWhetherItWasRenamed) {
    FbxNameHandler names(nullptr);
    EXPECT_STREQ(names.GetInitialName(), "");
    EXPECT_STREQ(names.GetCurrentName(), "");
    names.SetInitialName("Hips");
    EXPECT_FALSE(names.IsRenamed());
    names.SetCurrentName("hips");
    EXPECT_TRUE(names.IsRenamed());
    names.SetCurrentName("Hips");
    EXPECT_FALSE(names.IsRenamed());
}

// The name space has to be followed by a colon to be dropped: "ns" leaves "nsJoint" whole. One of
// several levels, such as "a:b", goes as a unit.
TEST(FbxNameHandler, DropsOnlyAWholeLeadingNameSpace) {
    const struct {
        const char *nameSpace, *name, *expected;
    } cases[] = {
        {"", "Joint", "Joint"},      {"ns", "ns:Joint", "Joint"}, {"a", "a:Hand", "Hand"},
        {"a:b", "a:b:Hand", "Hand"}, {"ns", "Joint", "Joint"},    {"ns", "nsJoint", "nsJoint"},
    };
    for (const auto& c : cases) {
        FbxNameHandler names(c.name);
        names.SetNameSpace(c.nameSpace);
        EXPECT_STREQ(names.GetNameOnly(), c.expected) << c.nameSpace << " " << c.name;
    }
}

// A separator that doesn't occur, or a zero character, leaves the whole name space as one part,
// while an empty one has no parts.
TEST(FbxNameHandler, SplitsTheNameSpaceInnermostFirst) {
    const struct {
        const char* nameSpace;
        char separator;
        std::vector<std::string> expected;
    } cases[] = {
        {"", ':', {}},
        {"a:b:c", ':', {"c", "b", "a"}},
        {"a:b:c", '/', {"a:b:c"}},
        {"a:b:c", '\0', {"a:b:c"}},
    };
    for (const auto& c : cases) {
        FbxNameHandler names;
        names.SetNameSpace(c.nameSpace);
        std::vector<std::string> parts;
        for (FbxString* part : names.GetNameSpaceArray(c.separator)) {
            parts.emplace_back(part->Buffer());
            // The strings in the array belong to the caller.
            FbxDelete(part);
        }
        EXPECT_EQ(parts, c.expected) << c.nameSpace;
    }
}

// StripPrefix cuts behind the first "::", RemovePrefix behind the last colon, so "A::B::C" keeps
// "B::C" but "a:b:c" keeps just "c".
TEST(FbxObjectNames, LosePrefixes) {
    EXPECT_STREQ(FbxObject::StripPrefix("Model::Hips"), "Hips");
    EXPECT_STREQ(FbxObject::StripPrefix("A::B::C"), "B::C");
    EXPECT_STREQ(FbxObject::StripPrefix("Hips"), "Hips");
    EXPECT_STREQ(FbxObject::RemovePrefix("a:b:c"), "c");
    EXPECT_STREQ(FbxObject::RemovePrefix("Hips"), "Hips");
}

}  // namespace
}  // namespace fbxsdk
