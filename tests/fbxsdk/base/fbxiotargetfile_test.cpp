#include "fbxsdk/base/fbxiotargetfile.h"

#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include "tests/support/tempfolder.h"

namespace fbxsdk {
namespace {

namespace fs = std::filesystem;

fs::perms ModeOf(const std::string& path) {
    return fs::status(path).permissions();
}

void Save(FbxIOTargetFile& file) {
    ASSERT_TRUE(file.IsActive());
    std::ofstream(file.GetPath()) << "new";
    EXPECT_TRUE(file.Commit());
}

TEST(FbxIOTargetFile, KeepsTheModeOfTheOldFile) {
    const TempFolder folder;
    const std::string path = folder.Write("rig.fbx", "old");
    for (const unsigned mode : {0600u, 0664u, 0444u}) {
        if (mode == 0444 && geteuid() != 0) continue;  // only root writes to such a file
        fs::permissions(path, fs::perms(mode));
        FbxIOTargetFile file;
        ASSERT_TRUE(file.CreateForCaller(path.c_str()));
        Save(file);
        EXPECT_EQ(ModeOf(path), fs::perms(mode));
        EXPECT_EQ(TempFolder::Read(path), "new");
    }
}

// Through a link to a link in another folder, to a file that is there or not yet.
TEST(FbxIOTargetFile, FollowsTheLinksOfACallerOnly) {
    const TempFolder folder;
    fs::create_directory(folder / "shared");
    fs::create_symlink("shared/latest", folder / "rig");
    fs::create_symlink("7", folder / "shared/latest");
    const std::string link = folder / "rig";
    for (int round = 0; round < 2; ++round) {
        FbxIOTargetFile file;
        ASSERT_TRUE(file.CreateForCaller(link.c_str()));
        Save(file);
        EXPECT_TRUE(fs::is_symlink(link));
        EXPECT_EQ(TempFolder::Read(folder / "shared/7"), "new");
        folder.Write("shared/7", "old");
    }
    FbxIOTargetFile media;
    ASSERT_TRUE(media.Create(link.c_str(), 0600));
    Save(media);
    EXPECT_FALSE(fs::is_symlink(link));
    EXPECT_EQ(ModeOf(link), fs::perms(0600));
    EXPECT_EQ(TempFolder::Read(folder / "shared/7"), "old");
}

// As an administrator one could lose a device to a file.
TEST(FbxIOTargetFile, ReplacesFilesOnly) {
    const TempFolder folder;
    const std::string pipe = folder / "pipe";
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    EXPECT_FALSE(FbxIOTargetFile().CreateForCaller(pipe.c_str()));
    EXPECT_TRUE(fs::is_fifo(pipe));
}

// Nobody can lay a file or a link in the way of a save.
TEST(FbxIOTargetFile, WritesToNothingThatWasThere) {
    const TempFolder folder;
    const std::string path = folder.Write("taken", "theirs");
    fs::create_symlink("nowhere", folder / "trap");
    EXPECT_FALSE(FbxIOTargetFile::MakeNew(path.c_str(), 0600));
    EXPECT_FALSE(FbxIOTargetFile::MakeNew((folder / "trap").c_str(), 0600));
    EXPECT_FALSE(fs::exists(folder / "nowhere"));
    EXPECT_TRUE(FbxIOTargetFile::MakeNew((folder / "free").c_str(), 0600));
}

}  // namespace
}  // namespace fbxsdk
