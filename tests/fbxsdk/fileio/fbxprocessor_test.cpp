/*
 * Tests how FbxProcessor walks a collection, and two processors that look for files, one listing
 * them and one copying them. The walk calls a begin hook, then the object hook for the members,
 * then an end hook; a small visitor writes these calls into a string. For the file tests, objects
 * with URL properties are put in a collection, and the accumulator maps the files it finds to the
 * objects, properties and positions that name them. Whether a file exists on disk decides the
 * outcome, so real ones are written to a temporary folder.
 */
#include "fbxsdk/fileio/fbxprocessor.h"

#include "fbxsdk/document/fbxcollection.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "tests/support/managertest.h"
#include "tests/support/tempfolder.h"

namespace fbxsdk {
namespace {

// Notes the names of what it visits.
class Visitor : public FbxProcessor {
    FBX_OBJECT(Visitor, FbxProcessor);

    std::string mSeen;
    // A refusal in the begin hook makes the walk skip the members and the end hook and report
    // failure.
    bool mRefuses = false;

protected:
    bool internal_ProcessCollectionBegin(FbxCollection*) override {
        mSeen += '(';
        return !mRefuses;
    }
    // Neither this false nor the one for objects spoils the walk: ProcessCollection still returns
    // true.
    bool internal_ProcessCollectionEnd(FbxCollection*) override {
        mSeen += ')';
        return false;
    }
    bool internal_ProcessObject(FbxObject* object) override {
        mSeen += object->GetName();
        return false;
    }
};

using FbxProcessorTest = ManagerTest;

TEST_F(FbxProcessorTest, VisitsTheMembersOfACollectionInOrder) {
    // The class has to be registered and its id kept before Create can make a visitor.
    Visitor::ClassId =
        mManager->Internal_RegisterFbxClass("Visitor", FbxProcessor::ClassId, &Visitor::Allocate);
    auto* visitor = Visitor::Create(mManager, "visitor");
    auto* collection = FbxCollection::Create(mManager, "collection");
    for (const char* name : {"a", "b"}) {
        collection->AddMember(FbxObject::Create(mManager, name));
    }
    EXPECT_TRUE(visitor->ProcessCollection(collection));
    EXPECT_EQ(visitor->mSeen, "(ab)");
    visitor->mSeen.clear();
    visitor->mRefuses = true;
    EXPECT_FALSE(visitor->ProcessCollection(collection));
    EXPECT_EQ(visitor->mSeen, "(");
    EXPECT_FALSE(FbxProcessor::Create(mManager, "plain")->ProcessObject(collection));
}

// One line for each file: its URL, its name and who uses it.
std::string Show(const FbxEmbeddedFilesAccumulator& accumulator) {
    std::string text;
    // Three maps lie inside each other: files by path, their users by object, and the URLs of a
    // user. If the object "first" names a file at the second position of "Picture", it shows as
    // "first.Picture1".
    for (auto* file = accumulator.GetEmbeddedFiles().Begin(); file; file = file->Successor()) {
        text += std::string(file->GetValue().mUrl) + " = " +
                std::filesystem::path(file->GetKey().Buffer()).filename().string() + ":";
        for (auto* user = file->GetValue().mConsumers.Begin(); user; user = user->Successor()) {
            for (auto* url = user->GetValue().Begin(); url; url = url->Successor())
                text += std::string(" ") + user->GetKey()->GetName() + "." +
                        url->GetValue().mPropertyName.Buffer() + std::to_string(url->GetValue().mIndex);
        }
        text += "\n";
    }
    return text;
}

class EmbeddedFilesTest : public ManagerTest {
protected:
    // Several URLs go into one property with a bar between them; their position there is the index
    // that Show prints.
    FbxObject* NewUser(const char* name, FbxCollection* collection, const char* property,
                       const std::string& urls) {
        FbxObject* user = FbxObject::Create(mManager, name);
        FbxProperty::Create(user, FbxXRefUrlDT, property).Set(FbxString(urls.c_str()));
        collection->AddMember(user);
        return user;
    }

    TempFolder mFolder;
    FbxEmbeddedFilesAccumulator::SkippedProperties mSkipped;
};

TEST_F(EmbeddedFilesTest, KnowsWhichObjectsUseAFile) {
    const std::string a = mFolder.Write("a.png", "a"), b = mFolder.Write("b.png", "b");
    auto* collection = FbxCollection::Create(mManager, "all");
    // "first" has b at position 0 and a at 1. "second" has a at 0, then a missing file and a
    // folder, neither of which is listed. "third" uses a skipped property, so b gets no entry for
    // it.
    NewUser("first", collection, "Picture", b + "|" + a);
    NewUser("second", collection, "Picture", a + "|/nowhere/c.png|" + mFolder.Path());
    NewUser("third", collection, "Hidden", b);
    mSkipped.Insert("Hidden");
    FbxEmbeddedFilesAccumulator accumulator(*mManager, "", mSkipped);
    EXPECT_TRUE(accumulator.ProcessCollection(collection));
    EXPECT_EQ(Show(accumulator),
              a + " = a.png: first.Picture1 second.Picture0\n" + b + " = b.png: first.Picture0\n");
}

TEST_F(EmbeddedFilesTest, WalksLongChainsAndRingsOfCollections) {
    const std::string file = mFolder.Write("a.png", "a");
    auto* first = FbxCollection::Create(mManager, "");
    FbxCollection* last = first;
    // A walk that made a nested call for each of the 20000 levels could run out of stack.
    for (int i = 0; i < 20000; ++i) {
        auto* next = FbxCollection::Create(mManager, "");
        last->ConnectSrcObject(next);
        last = next;
    }
    NewUser("deep", last, "Picture", file);
    // This link closes the ring. The walk has to remember where it has been in order to end, and
    // the file must still be listed once.
    last->ConnectSrcObject(first);
    FbxEmbeddedFilesAccumulator accumulator(*mManager, "", mSkipped);
    EXPECT_TRUE(accumulator.ProcessObject(first));
    EXPECT_EQ(Show(accumulator), file + " = a.png: deep.Picture0\n");
}

TEST_F(EmbeddedFilesTest, ACopyOfFilesTellsWhatIsMissing) {
    const std::string file = mFolder.Write("a.png", "a");
    auto* collection = FbxCollection::Create(mManager, "all");
    FbxObject* first = NewUser("first", collection, "Picture", file);
    // One name that works is enough.
    FbxProperty::Create(first, FbxXRefUrlDT, "Relative").Set(FbxString("elsewhere/a.png"));
    auto* copier = FbxProcessorXRefCopy::Create(mManager, "");
    EXPECT_FALSE(copier->ProcessCollection(collection));
    // A missing directory is not created on the way: create_directory below returns true only if
    // it makes the folder itself.
    copier->OutputDirectory.Set((mFolder / "missing").c_str());
    EXPECT_FALSE(copier->ProcessCollection(collection));
    ASSERT_TRUE(std::filesystem::create_directory(mFolder / "copies"));
    copier->OutputDirectory.Set((mFolder / "copies").c_str());
    collection->AddMember(FbxObject::Create(mManager, "without files"));
    EXPECT_TRUE(copier->ProcessCollection(collection));
    EXPECT_EQ(TempFolder::Read(mFolder / "copies/a.png"), "a");

    FbxObject* lost = NewUser("lost", collection, "Picture", "/nowhere/b.png");
    NewUser("last", collection, "Picture", mFolder.Write("c.png", "c"));
    // The lost file makes both calls fail, but the walk over the collection goes on, and c.png of
    // the object behind it is still copied.
    EXPECT_FALSE(copier->ProcessObject(lost));
    EXPECT_FALSE(copier->ProcessCollection(collection));
    EXPECT_EQ(TempFolder::Read(mFolder / "copies/c.png"), "c");
}

}  // namespace
}  // namespace fbxsdk
