// Media files within a document, and the folders that they go to.
#include <sys/stat.h>

#include <filesystem>

#include "fbxsdk/base/fbxpathutils.h"
#include "fbxsdk/base/fbxxrefmanager.h"
#include "fbxsdk/fileio/fbxembeddedfilecallback.h"
#include "tests/fbxsdk/fileio/container/containertest.h"
#include "tests/support/managertest.h"
#include "tests/support/tempfolder.h"

namespace fbxsdk {
namespace {

class EmbeddedFileTest : public ::testing::Test {
protected:
    // Some tests point the temporary path into mFolder. The body of a destructor runs before the
    // members are destroyed, so the path is reset while that folder still exists.
    ~EmbeddedFileTest() override { FbxSetSystemTempPath(nullptr); }

    struct Media {
        std::string name;
        std::string content;
    };

    // A document with a "Content" record for each, whose bytes come in two values.
    std::string MakeDocument(const std::vector<Media>& media, bool binary = true) {
        std::string path = mFolder / "scene.fbx";
        FbxStatus status;
        FbxIO io(FbxIO::e64Bit, status);
        EXPECT_TRUE(io.ProjectCreate(path.c_str(), nullptr, binary, false));
        for (const Media& file : media) {
            io.FieldWriteBegin("Content");
            // An odd size leaves the larger half to the second value: "first" is written as 2 and
            // 3 bytes. Empty content gives a record without values.
            int half = static_cast<int>(file.content.size() / 2);
            if (!file.content.empty()) {
                io.FieldWriteR(file.content.data(), half);
                io.FieldWriteR(file.content.data() + half, static_cast<int>(file.content.size()) - half);
            }
            io.FieldWriteEnd();
        }
        EXPECT_TRUE(io.ProjectClose());
        return path;
    }
    // Opens the document and extracts every record under the name given; "" when that fails.
    std::vector<std::string> Extract(const std::string& path, const std::vector<std::string>& names,
                                     const char* mediaFolder = "") {
        FbxStatus status;
        FbxIO io(FbxIO::e64Bit, status);
        io.Fbx7Support(true);
        EXPECT_TRUE(io.ProjectOpen(path.c_str(), nullptr)) << status.GetErrorString();
        std::vector<std::string> results;
        for (const std::string& given : names) {
            // Records are read in order, so the first name goes with the first "Content" record
            // and so on. There must be no more names than records.
            EXPECT_TRUE(io.FieldReadBegin("Content"));
            // The name goes in as the document gives it and comes back as the path of the
            // extracted file.
            FbxString name = given.c_str(), relative;
            bool created = io.FieldReadEmbeddedFile(name, relative, mediaFolder, &mCreated);
            results.push_back(created ? name.Buffer() : "");
            // As with mCreated, a test sees the value of the last record after Extract returns.
            mRelative = relative.Buffer();
            io.FieldReadEnd();
        }
        // A file that could not be extracted is no error of the document, so the status stays
        // clear even when a result is "".
        EXPECT_EQ(status.GetCode(), 0) << status.GetErrorString();
        return results;
    }

    TempFolder mFolder;
    bool mCreated = false;
    std::string mRelative;
};

TEST_F(EmbeddedFileTest, GoesBesideTheDocument) {
    for (bool binary : {true, false}) {
        std::string path = MakeDocument({{"", "first"}, {"", "second"}, {"", "third"}}, binary);
        // Otherwise the ascii round could pass on files left by the binary one.
        std::filesystem::remove_all(mFolder / "scene.fbm");
        std::string target = mFolder / "scene.fbm/tex.png";
        // The second name has another folder, so its file goes to the subfolder "1". The third
        // repeats the first name, so it gets the first file's path and its own content is not
        // written: the file still reads "first".
        std::vector<std::string> results = Extract(path, {"/a/tex.png", "C:\\b\\tex.png", "/a/tex.png"});
        EXPECT_EQ(results, (std::vector<std::string>{target, mFolder / "scene.fbm/1/tex.png", target}));
        // This tells about the third record, and by then the folder was there.
        EXPECT_FALSE(mCreated);
        EXPECT_EQ(mRelative, "scene.fbm/tex.png");
        EXPECT_EQ(TempFolder::Read(results[0]), "first");
        EXPECT_EQ(TempFolder::Read(results[1]), "second");
    }
}

// A document saved in place names the files by where they were, and may have them in another order by now.
TEST_F(EmbeddedFileTest, TellsItsOwnFilesOfOneNameApart) {
    const std::string path = MakeDocument({{"", "first"}, {"", "second"}});
    const std::vector<std::string> results =
        Extract(path, {mFolder / "scene.fbm/1/tex.png", mFolder / "scene.fbm/tex.png"});
    // The given names are the reverse of the order in which places are handed out. The test
    // compares contents and not paths, since what matters is that neither file overwrites the
    // other.
    EXPECT_EQ(TempFolder::Read(results[0]), "first");
    EXPECT_EQ(TempFolder::Read(results[1]), "second");
}

// Programs that keep no folders call different pictures alike.
TEST_F(EmbeddedFileTest, TellsFilesWithoutAFolderApartByTheirContent) {
    const std::string path =
        MakeDocument({{"", "first"}, {"", "second"}, {"", "first"}, {"", ""}, {"", "second"}});
    const std::vector<std::string> results = Extract(path, std::vector<std::string>(5, "tex.png"));
    const std::string first = mFolder / "scene.fbm/tex.png", second = mFolder / "scene.fbm/1/tex.png";
    // With no folder to go by, equal content shares a file and different content gets a new one.
    // The fourth record is empty and is taken as a reference to the first file of that name.
    EXPECT_EQ(results, (std::vector<std::string>{first, second, first, first, second}));
    EXPECT_EQ(TempFolder::Read(first), "first");
    EXPECT_EQ(TempFolder::Read(second), "second");
}

// Every folder of a library may have a picture of that name. Looking through all of them for each takes
// minutes.
TEST_F(EmbeddedFileTest, FindsRoomForManyOfOneName) {
    // Trying every subfolder from the start for each file would take 0 + 1 + ... + 999, about
    // 500,000 lookups.
    constexpr int kCount = 1000;
    std::vector<Media> media;
    std::vector<std::string> names;
    for (int i = 0; i < kCount; i++) {
        media.push_back({"", std::to_string(i)});
        names.push_back(std::to_string(i) + "/tex.png");
    }
    const std::vector<std::string> results = Extract(MakeDocument(media), names);
    // File 0 lies in the media folder itself, so from 1 on the subfolder's number equals the
    // index.
    for (int i : {1, 2, kCount - 1}) {
        EXPECT_EQ(results[i], mFolder / ("scene.fbm/" + std::to_string(i) + "/tex.png"));
        EXPECT_EQ(TempFolder::Read(results[i]), std::to_string(i));
    }
}

// As version control leaves them.
TEST_F(EmbeddedFileTest, TellsReadOnlyFilesOfOneNameApart) {
    const std::string path = MakeDocument({{"", "first"}, {"", "second"}});
    // The second round meets the files of the first, which can no longer be opened for writing,
    // and still has to return the right content for each name.
    for (int i = 0; i < 2; ++i) {
        const std::vector<std::string> results = Extract(path, {"a/tex.png", "b/tex.png"});
        EXPECT_EQ(TempFolder::Read(results[0]), "first");
        EXPECT_EQ(TempFolder::Read(results[1]), "second");
        for (const std::string& file : results)
            std::filesystem::permissions(file, std::filesystem::perms::owner_read);
    }
}

TEST_F(EmbeddedFileTest, GoesWhereTheCallerWants) {
    std::string path = MakeDocument({{"", "first"}});
    // Neither "media" nor "deep" exists, so the whole chain has to be made, which mCreated
    // reports. A folder given by the caller replaces the one beside the document.
    std::vector<std::string> results = Extract(path, {"tex.png"}, (mFolder / "media/deep").c_str());
    EXPECT_EQ(results[0], mFolder / "media/deep/tex.png");
    EXPECT_TRUE(mCreated);
    EXPECT_EQ(TempFolder::Read(results[0]), "first");
    EXPECT_FALSE(std::filesystem::exists(mFolder / "scene.fbm"));
}

TEST_F(EmbeddedFileTest, TouchesNothingWithoutContentOrName) {
    std::string path = MakeDocument({{"", ""}, {"", "x"}, {"", "x"}, {"", "x"}});
    std::filesystem::create_directory(mFolder / "scene.fbm");
    mFolder.Write("scene.fbm/tex.png", "old");
    // The first record has a name but no content, and the other three have content but no file
    // name: "a/.." and "a/" end in no name that a file could have. An old file of the same name
    // must not be passed off as the first one's content.
    std::vector<std::string> results = Extract(path, {"/nowhere/tex.png", "", "a/..", "a/"});
    EXPECT_EQ(results, (std::vector<std::string>{"", "", "", ""}));
    EXPECT_EQ(TempFolder::Read(mFolder / "scene.fbm/tex.png"), "old");
    // The one entry is the old file, so no numbered subfolder was made either.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(mFolder / "scene.fbm"),
                            std::filesystem::directory_iterator()),
              1);
}

// Others may have put anything into the folder for temporary files.
TEST_F(EmbeddedFileTest, TrustsNothingInTheTemporaryFolder) {
    std::string project = MakeDocument({{"", "first"}, {"", "second"}});
    std::filesystem::create_directories(mFolder / "temp");
    std::filesystem::create_directories(mFolder / "elsewhere");
    std::string victim = mFolder.Write("victim", "precious");
    // Writing through this link would overwrite the victim. The file has to take the link's place.
    std::filesystem::create_symlink(victim, mFolder / "temp/tex.png");
    // A subfolder that is a link would lead out of the temporary folder, so the second file has to
    // skip "1" and go to "2".
    std::filesystem::create_directory_symlink(mFolder / "elsewhere", mFolder / "temp/1");
    FbxSetSystemTempPath((mFolder / "temp").c_str());

    std::string bytes = TempFolder::Read(project);
    // A project opened from memory has no folder of its own, which is why its media go to the
    // temporary one.
    OpenedProject opened(bytes, FbxIO::e64Bit);
    std::vector<std::string> results;
    for (const char* given : {"a/tex.png", "b/tex.png"}) {
        ASSERT_TRUE(opened.io.FieldReadBegin("Content"));
        FbxString name = given, relative;
        ASSERT_TRUE(opened.io.FieldReadEmbeddedFile(name, relative));
        results.push_back(name.Buffer());
        opened.io.FieldReadEnd();
    }
    EXPECT_EQ(results, (std::vector<std::string>{mFolder / "temp/tex.png", mFolder / "temp/2/tex.png"}));
    EXPECT_EQ(TempFolder::Read(results[0]), "first");
    EXPECT_EQ(TempFolder::Read(results[1]), "second");
    EXPECT_EQ(TempFolder::Read(victim), "precious");
    EXPECT_TRUE(std::filesystem::is_empty(mFolder / "elsewhere"));
    struct stat status;
    ASSERT_EQ(stat(results[0].c_str(), &status), 0);
    // Others can reach the temporary folder, so just the owner may read and write the file.
    EXPECT_EQ(status.st_mode & 0777, 0600u);
}

// Where one place is refused, the next may do, even if nothing stands in the first.
TEST_F(EmbeddedFileTest, MakesAMissingTemporaryFolder) {
    const std::string bytes = TempFolder::Read(MakeDocument({{"", "first"}}));
    // The folder is named but not created, so extraction has to make it before it can write there.
    FbxSetSystemTempPath((mFolder / "temp").c_str());
    OpenedProject opened(bytes, FbxIO::e64Bit);
    ASSERT_TRUE(opened.io.FieldReadBegin("Content"));
    FbxString name = "tex.png", relative;
    EXPECT_TRUE(opened.io.FieldReadEmbeddedFile(name, relative));
    EXPECT_EQ(TempFolder::Read(name.Buffer()), "first");
}

TEST_F(EmbeddedFileTest, LeavesNoFolderForANameThatIsTooLong) {
    const std::string path = MakeDocument({{"", "first"}});
    const std::string bytes = TempFolder::Read(path);
    std::filesystem::create_directories(mFolder / "temp");
    FbxSetSystemTempPath((mFolder / "temp").c_str());
    // Common file systems allow 255 bytes for a name, so 256 make creating the file fail after its
    // folder has been chosen.
    const std::string longName(256, 'x');
    EXPECT_EQ(Extract(path, {longName}), std::vector<std::string>{""});
    OpenedProject opened(bytes, FbxIO::e64Bit);
    ASSERT_TRUE(opened.io.FieldReadBegin("Content"));
    FbxString name = longName.c_str(), relative;
    // The folder asked for here lies below "temp" too, so the emptiness check covers both that
    // folder and any that the failed extraction made.
    EXPECT_FALSE(opened.io.FieldReadEmbeddedFile(name, relative, opened.io.GetMediaDirectory(true)));
    EXPECT_TRUE(std::filesystem::is_empty(mFolder / "temp"));
}

TEST_F(EmbeddedFileTest, IsWrittenOnceEach) {
    // The content is large enough to need more than one piece, and the different ending shows
    // whether the last piece arrived.
    std::string media = mFolder.Write("tex.png", std::string(600000, 'x') + "end");
    for (bool binary : {true, false}) {
        std::string path = mFolder / "embedded.fbx";
        FbxStatus status;
        FbxIO io(FbxIO::e64Bit, status);
        io.Fbx7Support(true);
        ASSERT_TRUE(io.ProjectCreate(path.c_str(), nullptr, binary, false));
        for (int i = 0; i < 2; i++) {
            io.FieldWriteBegin("Content");
            // The first path doesn't exist, so the bytes come from the second. Both calls succeed,
            // but the second record stays without content, because the document already has that
            // file. That is why "/b/none.png" gives "" below.
            EXPECT_TRUE(io.FieldWriteEmbeddedFile("/nowhere/tex.png", media.c_str()));
            io.FieldWriteEnd();
        }
        io.FieldWriteBegin("Content");
        EXPECT_FALSE(io.FieldWriteEmbeddedFile("/nowhere/tex.png2", "/nowhere/tex.png2"));
        // A directory is refused as the first path, even though the second one could be read.
        EXPECT_FALSE(io.FieldWriteEmbeddedFile(mFolder.Path().c_str(), media.c_str()));
        io.FieldWriteEnd();
        ASSERT_TRUE(io.ProjectClose());

        std::vector<std::string> results = Extract(path, {"/b/out.png", "/b/none.png"});
        EXPECT_EQ(TempFolder::Read(results[0]), TempFolder::Read(media));
        EXPECT_EQ(results[1], "");
    }
}

class EmbeddedFileCallbackTest : public ManagerTest {
protected:
    // What the callback was asked, what it got, and what it answers and supplies.
    struct Host {
        // As the tests below use it, 0 means that the callback did not take the file, 1 that the
        // usual extraction should go on, and 2 that the callback has dealt with it.
        int answer = 2;
        std::string names;
        std::string content;
    };
    static int Read(void* host, FbxClassId, const char* name, const void* data, std::size_t size) {
        // Names are appended, so a second call for the same file shows as a repeated name.
        static_cast<Host*>(host)->names += name;
        static_cast<Host*>(host)->content.assign(static_cast<const char*>(data), size);
        return static_cast<Host*>(host)->answer;
    }
    // Hands out a pointer into the host's own string, so the host must outlive the write and leave
    // its content alone until then.
    static int Write(void* host, FbxClassId, const char* name, const void** data, std::size_t* size) {
        static_cast<Host*>(host)->names += name;
        *data = static_cast<Host*>(host)->content.data();
        *size = static_cast<Host*>(host)->content.size();
        return static_cast<Host*>(host)->answer;
    }
};

TEST_F(EmbeddedFileCallbackTest, TakesOverTheContent) {
    TempFolder folder;
    Host writing{2, "", "supplied"}, reading;
    FbxEmbeddedFileCallback* callback = FbxEmbeddedFileCallback::Create(mManager, "");
    callback->RegisterWriteFunction(Write, &writing);
    callback->RegisterReadFunction(Read, &reading);
    FbxStatus status;
    FbxIO io(FbxIO::e64Bit, status);
    io.Fbx7Support(true);
    io.SetEmbeddedFileCallback(callback);
    std::string path = folder / "scene.fbx";
    ASSERT_TRUE(io.ProjectCreate(path.c_str(), nullptr, true, false));
    for (int i = 0; i < 2; i++) {
        io.FieldWriteBegin("Content");
        // There is no file to read, so the content can come from nowhere but the callback. The
        // second round finds the name already written and does not ask again, so "tex.png" appears
        // once in the names.
        EXPECT_TRUE(io.FieldWriteEmbeddedFile("tex.png", ""));
        io.FieldWriteEnd();
    }
    // With 0 the callback declines, and since the path is empty there is nothing to fall back on.
    writing.answer = 0;
    io.FieldWriteBegin("Content");
    EXPECT_FALSE(io.FieldWriteEmbeddedFile("other.png", ""));
    io.FieldWriteEnd();
    EXPECT_EQ(writing.names, "tex.pngother.png");

    // The answer 1 comes last because it is the one that leaves a file on disk, which would spoil
    // the check that none exists after 2 and 0.
    for (int answer : {2, 0, 1}) {
        reading = {answer, "", ""};
        // No ProjectClose stands between writing and this call, so ProjectOpen has to finish the
        // old project before it reads the new one.
        ASSERT_TRUE(io.ProjectOpen(path.c_str(), nullptr));
        ASSERT_TRUE(io.FieldReadBegin("Content"));
        for (int i = 0; i < 2; i++) {
            FbxString name = "tex.png", relative;
            // The same record is read twice without leaving it. After 2 or 1 the second read
            // repeats the first result; after 0 it fails again and asks the callback anew.
            EXPECT_EQ(io.FieldReadEmbeddedFile(name, relative), answer != 0);
            EXPECT_EQ(name.Find("scene.fbm/tex.png") >= 0, answer == 1);
        }
        // Asked again only when nobody took the file.
        EXPECT_EQ(reading.names, answer == 0 ? "tex.pngtex.png" : "tex.png");
        EXPECT_EQ(reading.content, "supplied");
        EXPECT_EQ(std::filesystem::exists(folder / "scene.fbm/tex.png"), answer == 1);
    }
}

TEST(MediaFolder, IsFoundThroughTheProjects) {
    TempFolder folder;
    FbxXRefManager manager;
    manager.AddXRefProject(FbxXRefManager::sEmbeddedFileProject, (folder / "P").c_str());
    folder.Write("Scene.fbx", "; FBX 6.1.0 project file\n");
    FbxStatus status;
    FbxIO io(FbxIO::e32Bit, status);
    io.ProjectSetXRefManager(&manager);
    ASSERT_TRUE(io.ProjectOpen((folder / "Scene.fbx").c_str(), nullptr));
    // With false the folder is just looked up, and none has been chosen yet.
    EXPECT_STREQ(io.GetMediaDirectory(false), "");
    std::string checksum =
        FbxIO::ComputeCRC32AsHex(FbxString((folder / "Scene.fbx").c_str()).Lower()).Buffer();
    EXPECT_EQ(io.GetMediaDirectory(true), (folder / ("P/" + checksum + "/Scene.fbm/")).c_str());
    // This value is the Adler-32 sum of the text and not its CRC-32, despite the method's name.
    // Folder names depend on it, so changing the algorithm would move them.
    EXPECT_STREQ(FbxIO::ComputeCRC32AsHex("Wikipedia"), "11E60398");
    // It stays for the project.
    EXPECT_EQ(io.GetMediaDirectory(true, folder.Path().c_str()), io.GetMediaDirectory(false));
    ASSERT_TRUE(io.ProjectOpen((folder / "Scene.fbx").c_str(), nullptr));
    EXPECT_EQ(io.GetMediaDirectory(true, folder.Path().c_str()), (folder / "Scene.fbm/").c_str());
}

// A document from memory has no place of its own, and others may have put a link where its folder goes.
TEST_F(EmbeddedFileTest, GetsNoMediaFolderOfOthers) {
    std::filesystem::create_directories(mFolder / "temp");
    std::filesystem::create_directories(mFolder / "elsewhere");
    FbxSetSystemTempPath((mFolder / "temp").c_str());
    const std::string bytes = TempFolder::Read(MakeDocument({}));
    const std::string others = TempFolder::Read(MakeDocument({{"", "content"}}));
    FbxXRefManager manager;
    // The project closes when this returns, so the path is copied into a string and the folder has
    // to stay behind for the next call.
    const auto getFolder = [](const std::string& document, FbxXRefManager* projects) -> std::string {
        OpenedProject opened(document, FbxIO::e64Bit);
        opened.io.ProjectSetXRefManager(projects);
        return opened.io.GetMediaDirectory(true).Buffer();
    };
    std::string folder = getFolder(bytes, &manager);
    EXPECT_TRUE(folder.starts_with(mFolder / "temp/")) << folder;
    // The folder depends on the document's bytes and not on the manager: the same document finds
    // its folder again, while another gets a different one.
    EXPECT_EQ(getFolder(bytes, nullptr), folder);
    EXPECT_NE(getFolder(others, &manager), folder);
    // The trailing slash has to go, as a link can't be created under a path that ends in one.
    folder.pop_back();
    std::filesystem::remove(folder);
    // The link now stands exactly where the folder for these bytes would go. The answer must be ""
    // and not a path that leads elsewhere.
    std::filesystem::create_directory_symlink(mFolder / "elsewhere", folder);
    for (FbxXRefManager* projects : {&manager, static_cast<FbxXRefManager*>(nullptr)})
        EXPECT_EQ(getFolder(bytes, projects), "");
}

// A copy of a document must not replace the pictures of the other one.
TEST_F(EmbeddedFileTest, SharesNoTemporaryFolderWithDocumentsOfItsName) {
    FbxSetSystemTempPath((mFolder / "temp").c_str());
    const std::string bytes = TempFolder::Read(MakeDocument({}));
    FbxXRefManager manager;
    std::string folders[2];
    for (int i = 0; i < 2; ++i) {
        // The digits add up to 4 in both, and weighted by place to 3 + 4 + 1 = 6 + 0 + 2 = 8, so
        // the whole paths have equal sums as well. A folder named by that sum alone would be
        // shared.
        const std::string place = i == 0 ? "121" : "202";  // their Adler-32 sums are equal
        std::filesystem::create_directories(mFolder / place);
        // In place of the folder that can't be made.
        mFolder.Write(place + "/scene.fbm", "");
        FbxStatus status;
        FbxIO io(FbxIO::e64Bit, status);
        io.Fbx7Support(true);
        io.ProjectSetXRefManager(&manager);
        ASSERT_TRUE(io.ProjectOpen(mFolder.Write(place + "/scene.fbx", bytes).c_str(), nullptr));
        folders[i] = io.GetMediaDirectory(true).Buffer();
        EXPECT_TRUE(folders[i].starts_with(mFolder / "temp/")) << folders[i];
        EXPECT_TRUE(folders[i].ends_with("/scene.fbm/")) << folders[i];
    }
    EXPECT_NE(folders[0], folders[1]);
}

TEST(MediaFolder, OfATemplateStaysWithin) {
    TempFolder folder;
    folder.Write("scene.fbx", "; FBX 6.1.0 project file\n");
    FbxStatus status;
    FbxIO io(FbxIO::e32Bit, status);
    ASSERT_TRUE(io.ProjectOpen((folder / "scene.fbx").c_str(), nullptr));
    // The last part of the name is dropped and the others become nested folders. Empty parts are
    // skipped, so "..a." leaves just "a".
    EXPECT_EQ(io.GetContainerTemplateDirectory("a.b.c", true), (folder / "scene.fbm/templates/a/b").c_str());
    EXPECT_EQ(io.GetContainerTemplateDirectory("..a.", true), (folder / "scene.fbm/templates/a").c_str());
    // A slash or backslash anywhere in the name gives "", since such a part could lead out of the
    // templates folder.
    for (const char* name : {"/any/where.x", "a/b.c", "a.\\b"})
        EXPECT_STREQ(io.GetContainerTemplateDirectory(name, true), "") << name;
}

}  // namespace
}  // namespace fbxsdk
