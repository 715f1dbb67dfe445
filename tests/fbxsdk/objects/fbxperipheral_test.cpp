/*
 * Checks the peripherals that take an object's content out of memory and bring it back, and the
 * temporary file stream that can hold such content. A one-byte object serves as content, so the
 * tests can compare the whole file and work out sizes by hand. They unload, change the byte in
 * memory, then load, and see from the byte which block was read. The stream tests stand apart and
 * need no manager.
 */
#include "fbxsdk/objects/fbxperipheral.h"

#include <sys/resource.h>

#include <csignal>
#include <filesystem>

#include "fbxsdk/objects/fbxobject.h"
#include "tests/support/managertest.h"
#include "tests/support/tempfolder.h"

namespace fbxsdk {
namespace {

class Blob : public FbxObject {
    FBX_OBJECT(Blob, FbxObject);

    char mContent = 0;
    bool mFails = false;

    // The flag is tested before the write, so a failing blob puts no byte of its own into the
    // stream.
    bool ContentWriteTo(FbxStream& stream) const override {
        return !mFails && stream.Write(&mContent, 1) == 1;
    }
    bool ContentReadFrom(FbxStream& stream) override { return stream.Read(&mContent, 1) == 1; }
};

class FbxPeripheralTest : public ManagerTest {
protected:
    void SetUp() override {
        ManagerTest::SetUp();
        // The class id must be set before Blob::Create, so registration comes first in each
        // set-up.
        Blob::ClassId = mManager->Internal_RegisterFbxClass("Blob", FbxObject::ClassId, &Blob::Allocate);
        mBlob = Blob::Create(mManager, "blob");
    }

    Blob* mBlob = nullptr;
};

TEST_F(FbxPeripheralTest, KeepsOneLiveBlockForEachObject) {
    TempFilePeripheral peripheral;
    EXPECT_FALSE(peripheral.LoadContentOf(mBlob));
    mBlob->mContent = 'a';
    EXPECT_TRUE(peripheral.UnloadContentOf(mBlob));
    mBlob->mContent = 'b';
    EXPECT_TRUE(peripheral.UnloadContentOf(mBlob));
    // Each block is a marker byte and the content byte: 0xFE marks the replaced block with 'a',
    // 0xFF the live one with 'b'. The literal is split because 'a' and 'b' are hex digits, which
    // "\xFEa" would take into the escape.
    EXPECT_EQ(TempFolder::Read(peripheral.GetFileName()),
              "\xFE"
              "a\xFF"
              "b");
    mBlob->mContent = 0;
    EXPECT_TRUE(peripheral.LoadContentOf(mBlob));
    EXPECT_EQ(mBlob->mContent, 'b');

    // A failed unload must not cost the block written before, so the load that follows still
    // succeeds.
    mBlob->mFails = true;
    EXPECT_FALSE(peripheral.UnloadContentOf(mBlob));
    EXPECT_TRUE(peripheral.LoadContentOf(mBlob));
    // With the flag cleared there is no loaded content to write, and the unload is refused
    // although the blob has a block.
    mBlob->SetObjectFlags(FbxObject::eContentLoaded, false);
    EXPECT_FALSE(peripheral.UnloadContentOf(mBlob));
    EXPECT_FALSE(peripheral.UnloadContentOf(nullptr));
}

TEST_F(FbxPeripheralTest, KeepsNothingThatFindsNoRoom) {
    TempFilePeripheral peripheral;
    Blob* other = Blob::Create(mManager, "other");
    other->mContent = 'a';
    // Two blocks of two bytes make a file of four bytes. A limit of 0 therefore stops even a
    // marker from being rewritten, and a limit of 5 lets in one byte of a third block.
    ASSERT_TRUE(peripheral.UnloadContentOf(mBlob));
    ASSERT_TRUE(peripheral.UnloadContentOf(other));
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    // By default SIGXFSZ ends the process. Ignored, it lets the write past the limit return an
    // error instead.
    const auto handler = std::signal(SIGXFSZ, SIG_IGN);
    // Not even a change to what is there fits, or half a block.
    for (const rlim_t size : {0, 5}) {
        other->mContent = 0;
        // Only the soft limit is lowered. The hard limit stays, so the old value can be put back
        // without privileges.
        const rlimit full = {size, before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &full);
        // The results are kept until the limit is restored, because it holds for the whole
        // process, including what a failed expectation might write to a file.
        const bool unloaded = peripheral.UnloadContentOf(mBlob);
        const bool loaded = peripheral.LoadContentOf(other);
        setrlimit(RLIMIT_FSIZE, &before);
        EXPECT_FALSE(unloaded);
        EXPECT_TRUE(loaded);
        EXPECT_EQ(other->mContent, 'a');
    }
    std::signal(SIGXFSZ, handler);
    // With room again the same peripheral works, so the failed attempts left it usable.
    EXPECT_TRUE(peripheral.UnloadContentOf(mBlob));
}

TEST_F(FbxPeripheralTest, ItsFileGoesWithIt) {
    std::string first, second;
    {
        TempFilePeripheral peripheral;
        peripheral.UnloadContentOf(mBlob);
        first = peripheral.GetFileName();
        EXPECT_TRUE(std::filesystem::exists(first));
        peripheral.Reset();
        second = peripheral.GetFileName();
        EXPECT_FALSE(peripheral.LoadContentOf(mBlob));
    }
    // The peripheral's scope has ended here, so both its file from before Reset and the one after
    // it must be gone.
    EXPECT_NE(first, second);
    EXPECT_FALSE(std::filesystem::exists(first));
    EXPECT_FALSE(std::filesystem::exists(second));
}

TEST_F(FbxPeripheralTest, TheNullPeripheralForgets) {
    // Unloading reports success though nothing is kept, which is why the load after it fails.
    EXPECT_TRUE(NULL_PERIPHERAL->UnloadContentOf(mBlob));
    EXPECT_FALSE(NULL_PERIPHERAL->LoadContentOf(mBlob));
    EXPECT_TRUE(NULL_PERIPHERAL->CanUnloadContentOf(mBlob));
    EXPECT_FALSE(NULL_PERIPHERAL->CanUnloadContentOf(nullptr));
}

TEST(FbxTempFileStream, ReadsLinesAndWords) {
    FbxTempFileStream stream;
    EXPECT_EQ(stream.GetState(), FbxStream::eClosed);
    ASSERT_TRUE(stream.Open(nullptr));
    EXPECT_EQ(stream.GetState(), FbxStream::eOpen);
    stream.Write("one two\nthree", 13);
    char text[8];
    stream.SetPosition(0);
    // With the last argument true, reading stops at the space as well and takes it along: the next
    // read starts at "two". Without it the line is read up to and including its newline.
    EXPECT_STREQ(stream.ReadString(text, sizeof(text), true), "one");
    EXPECT_STREQ(stream.ReadString(text, sizeof(text)), "two\n");
    EXPECT_STREQ(stream.ReadString(text, 4), "thr");
    // A size of 1 has room for the terminator only. The result is empty rather than null, and no
    // character is used up, as "ee" still follows "thr".
    EXPECT_STREQ(stream.ReadString(text, 1), "");
    EXPECT_STREQ(stream.ReadString(text, sizeof(text)), "ee");
    EXPECT_EQ(stream.ReadString(text, sizeof(text)), nullptr);
    stream.Seek(-2, FbxFile::eEnd);
    // The text has 13 characters, so two before the end is position 11.
    EXPECT_EQ(stream.GetPosition(), 11);
    EXPECT_TRUE(stream.Flush());
    EXPECT_EQ(stream.GetState(), FbxStream::eEmpty);
}

TEST(FbxTempFileStream, LeavesNoFileBehindWhenOpenedAgain) {
    FbxTempFileStream stream;
    ASSERT_TRUE(stream.Open(nullptr));
    const std::string first = stream.GetFileName();
    EXPECT_TRUE(stream.Close());
    // Closing keeps the file; it is the next Open on the same stream that removes it.
    EXPECT_TRUE(std::filesystem::exists(first));
    ASSERT_TRUE(stream.Open(nullptr));
    EXPECT_FALSE(std::filesystem::exists(first));
}

}  // namespace
}  // namespace fbxsdk
