/*
 * Checks the path helpers in two groups. Some work on text: cleaning, joining, splitting, changing
 * extensions and making paths relative. Others create, delete and look at real folders and files
 * below a temporary one. The last test changes TMPDIR for the whole process, so it puts the
 * earlier value back at its end.
 */
#include "fbxsdk/base/fbxpathutils.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <string>

#include <sys/stat.h>

#include "fbxsdk/base/fbxfileutils.h"
#include "tests/support/tempfolder.h"

namespace fbxsdk {
namespace {

TEST(FbxPathUtils, Cleans) {
    // A .. removes the folder before it, and in a relative path it stays when none is left:
    // ../x/../../y loses x and becomes ../../y. Climbing above the root gives an empty path, so
    // /a/../.. is empty while /a/.. is still /.
    const char* const cases[][2] = {{"a/./b/../c", "a/c"},
                                    {"../x/../../y", "../../y"},
                                    {"/a/b/", "/a/b"},
                                    {"/..", ""},
                                    {"/a/../..", ""},
                                    {"/", "/"},
                                    {"/a/..", "/"},
                                    {"a/..", ""},
                                    {"C:\\dir\\..\\file", "C:/file"},
                                    {"//server/share", "/server/share"},
                                    {"", ""}};
    for (const auto& [path, clean] : cases) {
        EXPECT_STREQ(FbxPathUtils::Clean(path), clean) << path;
    }
}

TEST(FbxPathUtils, BindsFolderAndPath) {
    EXPECT_STREQ(FbxPathUtils::Bind("dir", "file"), "dir/file");
    EXPECT_STREQ(FbxPathUtils::Bind("dir/", "file"), "dir/file");
    EXPECT_STREQ(FbxPathUtils::Bind("dir", "/abs/file"), "/abs/file");
    // An empty folder still gets its slash, so the result is absolute.
    EXPECT_STREQ(FbxPathUtils::Bind("", "file"), "/file");
    // With false the .. is kept and not cleaned away.
    EXPECT_STREQ(FbxPathUtils::Bind("dir", "../file", false), "dir/../file");
}

TEST(FbxPathUtils, TakesNamesApart) {
    EXPECT_STREQ(FbxPathUtils::GetFolderName("/a\\b.c"), "/a");
    EXPECT_STREQ(FbxPathUtils::GetFolderName("b.c"), "");
    EXPECT_STREQ(FbxPathUtils::GetFileName("/a/b.c.d"), "b.c.d");
    EXPECT_STREQ(FbxPathUtils::GetFileName("/a/b.c.d", false), "b.c");
    // The dot belongs to the folder, so it starts no extension.
    EXPECT_STREQ(FbxPathUtils::GetFileName("/a.b/c", false), "c");
    EXPECT_STREQ(FbxPathUtils::GetExtensionName("/a.b/c"), "");
    EXPECT_STREQ(FbxPathUtils::GetExtensionName("/a.b/c.d.e"), "e");
}

TEST(FbxPathUtils, ChangesOnlyTheExtension) {
    const char* const cases[][2] = {{"/x/scene.fbx", "/x/scene.fbm"},
                                    {"/x/readme", "/x/readme.fbm"},
                                    {"/x.y/readme", "/x.y/readme.fbm"},
                                    {"/a.fbx/a.fbx.fbx", "/a.fbx/a.fbx.fbm"}};
    for (const auto& [path, changed] : cases) {
        EXPECT_STREQ(FbxPathUtils::ChangeExtension(path, ".fbm"), changed);
    }
}

TEST(FbxPathUtils, MakesPathsRelative) {
    // Each row holds the root, the path and the result. The last part of the root counts as a file
    // and is dropped: from /a/b to /a/c/tex.png it is one step up, then c/tex.png. Names match
    // without regard to case, a closing slash makes the last part a folder, and another drive or
    // server gives the path back.
    const char* const cases[][3] = {{"/a/b/scene.fbx", "/a/c/tex.png", "../c/tex.png"},
                                    {"/a/B/scene.fbx", "/A/b/tex.png", "tex.png"},
                                    {"/a/b/", "/a/b/c/tex.png", "c/tex.png"},
                                    {"/scene.fbx", "/a/tex.png", "a/tex.png"},
                                    {"C:/a/x", "D:/a/y", "D:/a/y"},
                                    {"c:\\a\\x", "C:\\b\\y", "../b/y"},
                                    {"//one/share/a/x", "//two/share/a/y", "//two/share/a/y"},
                                    {"//one/share/a/x", "//ONE/share/b/y", "../b/y"},
                                    {"/a/x/../b/scene.fbx", "/a/b/tex.png", "tex.png"},
                                    {"/a/b/scene.fbx", "/a/./c/../b/d/tex.png", "d/tex.png"},
                                    {"../a/x", "../b/y", "../b/y"},
                                    {"a/b/x", "a/c/y", "../c/y"}};
    for (const auto& [root, path, relative] : cases) {
        EXPECT_STREQ(FbxPathUtils::GetRelativePath(root, path), relative) << root << " " << path;
    }
    EXPECT_STREQ(FbxPathUtils::GetRelativeFilePath("/a/b/scene.fbx", "/a/b/tex.png"), "tex.png");
    EXPECT_STREQ(FbxPathUtils::GetRelativeFilePath("/a/b/scene.fbx", "/a/c/tex.png"), "../c/tex.png");
    // A relative path is taken from the current folder, which is the root's folder here.
    const FbxString here = FbxGetCurrentWorkPath() + "/scene.fbx";
    EXPECT_STREQ(FbxPathUtils::GetRelativeFilePath(here, "tex.png"), "tex.png");
    EXPECT_STREQ(FbxPathUtils::Resolve("x/../tex.png"), FbxGetCurrentWorkPath() + "/tex.png");
}

TEST(FbxPathUtils, CreatesAndDeletesFolders) {
    const TempFolder folder;
    const std::string deep = folder / "a/b/c";
    EXPECT_TRUE(FbxPathUtils::Create((deep + "/").c_str()));
    EXPECT_TRUE(FbxPathUtils::Exist(deep.c_str()));
    EXPECT_TRUE(FbxPathUtils::IsEmpty(deep.c_str()));
    EXPECT_FALSE(FbxPathUtils::IsEmpty((folder / "a").c_str()));
    const std::string file = folder.Write("a/file", "x");
    // Exist answers for folders only, and a file in the way stops Create.
    EXPECT_FALSE(FbxPathUtils::Exist(file.c_str()));
    EXPECT_FALSE(FbxPathUtils::Create((file + "/x").c_str()));
    EXPECT_FALSE(FbxPathUtils::Create(nullptr));
    EXPECT_TRUE(FbxPathUtils::Delete((folder / "a").c_str()));
    EXPECT_FALSE(FbxFileUtils::Exist(deep.c_str()));
    EXPECT_FALSE(FbxPathUtils::Delete((folder / "a").c_str()));
    // A folder that is missing counts as empty.
    EXPECT_TRUE(FbxPathUtils::IsEmpty((folder / "a").c_str()));
}

TEST(FbxPathUtils, DeletesLinksAndNotTheirTargets) {
    const TempFolder folder;
    FbxPathUtils::Create((folder / "kept").c_str());
    FbxPathUtils::Create((folder / "b").c_str());
    // If a: were taken for a drive, deleting a:b would hit its neighbour b.
    FbxPathUtils::Create((folder / "a:b").c_str());
    const std::string file = folder.Write("kept/file", "x");
    std::filesystem::create_directory_symlink(folder / "kept", folder / "a:b/link");
    std::filesystem::create_directory_symlink(folder / "kept", folder / "link");
    // A closing slash makes the system follow a link to its target, yet only the link itself may
    // go.
    EXPECT_TRUE(FbxPathUtils::Delete((folder / "link/").c_str()));
    EXPECT_TRUE(FbxPathUtils::Delete((folder / "a:b").c_str()));
    EXPECT_TRUE(FbxPathUtils::Exist((folder / "b").c_str()));
    EXPECT_EQ(TempFolder::Read(file), "x");
}

TEST(FbxPathUtils, NeverDeletesTheRoot) {
    // /tmp/.. is the root only once it is resolved, so comparing the text as given would not be
    // enough. A Delete that gave way here would work on the real root of the machine.
    for (const char* path : {"/", "//", "/.", "/..", "/tmp/..", ""}) {
        EXPECT_FALSE(FbxPathUtils::Delete(path)) << path;
    }
}

TEST(FbxPathUtils, MakesTemporaryFilesForTheOwnerOnly) {
    const TempFolder folder;
    const FbxString first = FbxPathUtils::GenerateFileName(folder.Path().c_str(), "tolp");
    const FbxString second = FbxPathUtils::GenerateFileName(folder.Path().c_str(), "tolp");
    // The file is created along with its name, so the second call cannot get the same one.
    EXPECT_NE(first, second);
    EXPECT_EQ(first.Find((folder / "tolp").c_str()), 0);
    struct stat status;
    ASSERT_TRUE(FbxFileUtils::GetFileStat(first, status));
    EXPECT_EQ(status.st_mode & 0777, 0600u);
    EXPECT_STREQ(FbxPathUtils::GenerateFileName((folder / "missing").c_str(), "tolp"), "");
}

TEST(Environment, FindsTheTemporaryFolder) {
    const FbxString before = FbxGetEnv("TMPDIR");
    EXPECT_TRUE(FbxSetSystemTempPath("/override"));
    // A path that is too long is refused and leaves the earlier one in force. The empty one
    // further down gives the choice back to TMPDIR.
    EXPECT_FALSE(FbxSetSystemTempPath(std::string(260, 'x').c_str()));
    EXPECT_STREQ(FbxGetSystemTempPath(), "/override");
    EXPECT_TRUE(FbxSetSystemTempPath(""));
    const struct {
        const char* mValue;
        const char* mPath;
    } cases[] = {{"/mine", "/mine/"}, {"/mine/", "/mine/"}, {"", "/tmp/"}};
    for (const auto& test : cases) {
        setenv("TMPDIR", test.mValue, 1);
        EXPECT_STREQ(FbxGetSystemTempPath(), test.mPath);
    }
    unsetenv("TMPDIR");
    char buffer[6];
    // The path /tmp/ has five characters and needs a sixth for the terminator.
    EXPECT_EQ(GetTempPath(5, buffer), 0u);
    EXPECT_EQ(GetTempPath(6, buffer), 5u);
    EXPECT_STREQ(buffer, "/tmp/");
    EXPECT_STREQ(FbxGetSystemTempPath(), "/tmp/");
    if (!before.IsEmpty()) setenv("TMPDIR", before, 1);
    EXPECT_TRUE(FbxPathUtils::Exist(FbxGetApplicationDirectory()));
}

}  // namespace
}  // namespace fbxsdk
