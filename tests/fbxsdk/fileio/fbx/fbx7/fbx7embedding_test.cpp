// The section that carries files with the properties that refer to them.
#include "fbxsdk/objects/fbxdatatypes.h"
#include "tests/fbxsdk/fileio/fbx/fbx7/fbx7graphtest.h"

namespace fbxsdk {
namespace {

// Every test works on one node with one file property, mPicture. Files go out through the writer's
// embedding section or come in from text through Read, and the tests then check both the media
// folder and the property, because the reader changes the two together.
class Fbx7EmbeddingTest : public Fbx7GraphTest {
protected:
    void SetUp() override {
        Fbx7GraphTest::SetUp();
        mWriterImpl->mIOSettings->SetBoolProp("Export|AdvOptGrp|Fbx|EMBEDDED", true);
        mPicture = FbxProperty::Create(NewNode("User"), FbxXRefUrlDT, "Picture");
    }

    // Reads the section from text in which USER is the node's id; whether it succeeded. Something else has
    // failed before.
    bool Read(std::string records) {
        // USER is replaced by an id that doesn't contain the word itself, so the loop ends.
        const std::string id = "4711";
        for (std::size_t at; (at = records.find("USER")) != std::string::npos;)
            records.replace(at, 4, id);
        // The text has no section of objects, so the node is registered by hand; otherwise no
        // consumer could be found.
        mReaderImpl->AddObjectId(std::stoll(id), mPicture.GetFbxObject());
        bool isRead = false;
        ReadFrom("Embedding: {\n" + records + "}\n", mScene, [&](FbxReaderFbx7_Impl& reader) {
            // An error left from earlier must not count as a failure of this section. The text
            // "before" also shows later whether the reader set an error of its own.
            mStatus.SetCode(FbxStatus::eUnknownError, "before");
            isRead = reader.ReadEmbeddedFiles();
        });
        return isRead;
    }
    std::string Content(const std::string& name) const { return TempFolder::Read(mFolder / name); }

    FbxProperty mPicture;
};

TEST_F(Fbx7EmbeddingTest, FilesComeBackWithTheirUsers) {
    std::string large;
    // Adding i / 256 shifts every run of 256 bytes: byte 0 is 0, byte 256 is 1. Blocks that are
    // lost or swapped would show.
    for (int i = 0; i < 530000; ++i)
        large += static_cast<char>(i * 7 + i / 256);
    std::filesystem::create_directory(mFolder / "B");
    // The names differ in letter case alone, and the second file is empty, which must still give a
    // file.
    const std::string files[] = {mFolder.Write("picture.png", large), mFolder.Write("B/PICTURE.png", "")};
    for (const bool isBinary : {true, false}) {
        SCOPED_TRACE(isBinary);
        // Set again in each round, because reading replaces the paths with relative ones.
        mPicture.Set(FbxString((files[1] + "|" + files[0]).c_str()));
        const std::string path = WriteFile(isBinary, [&](FbxWriterFbx7_Impl& writer) {
            writer.SetDocument(mScene);
            EXPECT_TRUE(writer.WriteEmbeddedFiles(mScene));
        });
        mReaderImpl->AddObjectId(mWriterImpl->GetObjectId(mPicture.GetFbxObject()), mPicture.GetFbxObject());
        ReadFile(path, [&](FbxReaderFbx7_Impl& reader) { EXPECT_TRUE(reader.ReadEmbeddedFiles()); });
        EXPECT_STREQ(mPicture.Get<FbxString>(), "B/PICTURE.png|picture.png");
        // Compared inside EXPECT_TRUE so that a failure doesn't print half a megabyte.
        EXPECT_TRUE(Content("written.fbm/picture.png") == large);
        EXPECT_TRUE(std::filesystem::exists(mFolder / "written.fbm/B/PICTURE.png"));
        // Without this the second round could pass on files left by the first.
        std::filesystem::remove_all(mFolder / "written.fbm");
    }
}

TEST_F(Fbx7EmbeddingTest, NamesStayApartBelowTheMediaFolder) {
    // Leading steps upwards are dropped, with either kind of slash, but two dots within a name
    // stay.
    const struct {
        const char* mUrl;
        const char* mName;
    } cases[] = {{"../../pictures/a.png", "pictures/a.png"},
                 {"..\\..\\a.png", "a.png"},
                 {"x/a..b.png", "x/a..b.png"},
                 {"/media/a.png", "a.png"}};
    for (const auto& expected : cases) {
        EXPECT_STREQ(
            FbxWriterFbx7_Impl::GetEmbeddedRelativeFilePath(expected.mUrl, "/media/x.fbm/", "/media/a.png"),
            expected.mName);
    }
    FbxSet<FbxString, FbxStringCompareNoCase> taken;
    for (const char* name : {"a.png", "0000/A.png", "0001/a.PNG"}) {
        // Right(5) cuts each case down to the bare name. The taken names ignore letter case, so
        // A.png collides with a.png and gets the folder 0000, and a.PNG then gets 0001.
        const FbxString unique = FbxWriterFbx7_Impl::MakeRelativePathUnique(FbxString(name).Right(5), taken);
        EXPECT_STREQ(unique, name);
        taken.Insert(unique);
    }
}

TEST_F(Fbx7EmbeddingTest, NothingLeavesTheMediaFolder) {
    // The name ../given.fbmx begins with the media folder's own path, so a comparison of text
    // without the separator would let it through.
    for (const char* name : {"", ".", "..", "../x.png", "a/../../x.png", "../given.fbm/../x.png", "a/..",
                             "/tmp/tarnweld-embedded.png", "..\\x.png", "../given.fbmx"}) {
        SCOPED_TRACE(name);
        mPicture.Set(FbxString("old.png"));
        // A refused name skips the file and its consumers but doesn't fail the section.
        EXPECT_TRUE(Read("File: {\nFilename: \"" + std::string(name) +
                         "\"\nContent: 3 { BinaryData: \"YWJj\" }\n"
                         "Consumers: { Consumer: USER, \"Picture\", 0 }\n}\n"));
        EXPECT_STREQ(mPicture.Get<FbxString>(), "old.png");
        EXPECT_TRUE(std::filesystem::is_empty(mFolder / "given.fbm"));
        EXPECT_FALSE(std::filesystem::exists(mFolder / "x.png"));
        EXPECT_FALSE(std::filesystem::exists(mFolder / "given.fbmx"));
    }
    EXPECT_FALSE(std::filesystem::exists("/tmp/tarnweld-embedded.png"));
}

TEST_F(Fbx7EmbeddingTest, DamagedFilesLeaveTheOldOnes) {
    std::filesystem::create_directory(mFolder / "given.fbm");
    // The number before the brace is the size. With 9 the three bytes are too few and the old file
    // stays; with 2 they are cut to "ab". A negative size or empty data fails the read.
    const struct {
        const char* mContent;
        bool mIsRead;
        const char* mFile;
    } cases[] = {{"3 { BinaryData: \"YWJj\" }", true, "abc"},
                 {"9 { BinaryData: \"YWJj\" }", true, "old"},
                 {"2 { BinaryData: \"YWJj\" }", true, "ab"},
                 {"-1 { BinaryData: \"YWJj\" }", false, "old"},
                 {"3 { BinaryData: \"\" }", false, "old"}};
    for (const auto& expected : cases) {
        SCOPED_TRACE(expected.mContent);
        mFolder.Write("given.fbm/a.png", "old");
        EXPECT_EQ(Read("File: {\nFilename: \"a.png\"\nContent: " + std::string(expected.mContent) + "\n}\n"),
                  expected.mIsRead);
        EXPECT_EQ(std::string(mStatus.GetErrorString()) == "before", expected.mIsRead);
        EXPECT_EQ(Content("given.fbm/a.png"), expected.mFile);
        // One entry means that no half-written file is left beside the old one.
        EXPECT_EQ(std::distance(std::filesystem::directory_iterator(mFolder / "given.fbm"), {}), 1);
    }
}

TEST_F(Fbx7EmbeddingTest, OnlyTheNamedUrlChanges) {
    // A consumer is an object's id, a property and the position of a URL in it, so 1 replaces
    // b.png. Positions out of range, other properties and unknown ids change nothing.
    const struct {
        const char* mConsumer;
        const char* mUrls;
    } cases[] = {
        {"USER, \"Picture\", 1", "a.png|new.png|c.png"},  {"USER, \"Picture\", 3", "a.png|b.png|c.png"},
        {"USER, \"Picture\", -1", "a.png|b.png|c.png"},   {"USER, \"Other\", 0", "a.png|b.png|c.png"},
        {"USER, \"Visibility\", 0", "a.png|b.png|c.png"}, {"12, \"Picture\", 0", "a.png|b.png|c.png"}};
    for (const auto& expected : cases) {
        SCOPED_TRACE(expected.mConsumer);
        mPicture.Set(FbxString("a.png|b.png|c.png"));
        // There is no content here, and the URL is changed all the same.
        EXPECT_TRUE(Read("File: {\nFilename: \"new.png\"\nConsumers: { Consumer: " +
                         std::string(expected.mConsumer) + " }\n}\n"));
        EXPECT_STREQ(mPicture.Get<FbxString>(), expected.mUrls);
    }
}

}  // namespace
}  // namespace fbxsdk
