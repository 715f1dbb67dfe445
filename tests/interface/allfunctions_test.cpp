/*
 * Runs the checks written in C within the C++ tests and expects no wrong answers.
 */
#include <gtest/gtest.h>

#include "tests/interface/lasterror.h"
#include "tests/support/tempfolder.h"

extern "C" int UseAllFunctions(const char* path);

namespace {

TEST(Interface, WorksFromC) {
    const fbxsdk::TempFolder folder;
    EXPECT_EQ(UseAllFunctions((folder / "rig.fbx").c_str()), 0) << LastError();
}

}  // namespace
