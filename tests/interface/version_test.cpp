/*
 * Pins the version to "1.04": four characters of room are refused, five suffice.
 */
#include <gtest/gtest.h>

#include "interface/Tarnweld.h"

TEST(Version, NeedsRoomForItsEnd) {
    char text[6] = "#####";
    EXPECT_FALSE(GetVersion(text, 4));
    EXPECT_STREQ(text, "#####");
    ASSERT_TRUE(GetVersion(text, 5));
    EXPECT_STREQ(text, "1.04");
}
