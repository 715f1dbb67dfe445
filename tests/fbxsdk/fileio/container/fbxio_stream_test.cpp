// Projects that go through a stream of the caller's.
#include "tests/fbxsdk/fileio/container/containertest.h"
#include "tests/support/memorystream.h"

namespace fbxsdk {
namespace {

// In memory these are 320,000 bytes, so a stream that hands out 7 bytes at a time has to be asked
// many times over.
constexpr int kElements = 40000;

void WriteRecords(FbxIO& io) {
    std::vector<double> values(kElements);
    for (int i = 0; i < kElements; i++)
        values[static_cast<std::size_t>(i)] = i * 0.37;
    io.FieldWriteBegin("Values");
    io.FieldWriteArrayD(kElements, values.data());
    io.FieldWriteEnd();
    io.FieldWriteBegin("Node");
    io.FieldWriteBlockBegin();
    io.FieldWriteS("Name", "Model::Hips");
    io.FieldWriteBlockEnd();
    io.FieldWriteEnd();
}

// Reads in the order in which WriteRecords wrote, so the two change together. Node and its block
// stay open when this returns, and the test goes straight on to ProjectClose. A failed ASSERT
// leaves this function, not the test that called it.
void ExpectRecords(FbxIO& io) {
    ASSERT_TRUE(io.FieldReadBegin("Values"));
    int count = 0;
    const double* values = io.FieldReadArrayD(count);
    ASSERT_EQ(count, kElements);
    // The last value, 39,999 * 0.37 = 14,799.63, shows that the array arrived to its end.
    EXPECT_NEAR(values[kElements - 1], (kElements - 1) * 0.37, 1e-9);
    io.FieldReadEnd();
    ASSERT_TRUE(io.FieldReadBegin("Node") && io.FieldReadBlockBegin());
    EXPECT_STREQ(io.FieldReadS("Name"), "Model::Hips");
}

TEST(CallersStream, HoldsAProjectOfEveryKind) {
    for (const ProjectKind& kind : kProjectKinds) {
        SCOPED_TRACE(kind.name);
        MemoryStream stream;
        // Its address is what counts: the stream must receive the very pointer that ProjectCreate
        // was given.
        int data = 0;
        FbxStatus status;
        FbxIO writer(kind.GetType(), status);
        SetUp7(writer);
        FbxIOFileHeaderInfo info;
        info.mFileVersion = kind.version;
        ASSERT_TRUE(writer.ProjectCreate(&stream, &data, nullptr, kind.binary, kind.encrypted, &info));
        EXPECT_EQ(stream.mStreamData, &data);
        WriteRecords(writer);
        EXPECT_TRUE(writer.ProjectClose()) << status.GetErrorString();
        EXPECT_EQ(stream.GetState(), FbxStream::eClosed);

        // It gives less at a time than it is asked for.
        stream.mLargestRead = 7;
        FbxIO reader(kind.GetType(), status);
        SetUp7(reader);
        ASSERT_TRUE(reader.ProjectOpen(&stream, &data, nullptr)) << status.GetErrorString();
        EXPECT_EQ(reader.GetFileVersionNumber(), kind.version);
        EXPECT_STREQ(reader.GetFilename(), "");
        ExpectRecords(reader);
        reader.ProjectClose();
        EXPECT_EQ(stream.GetState(), FbxStream::eClosed);
    }
}

TEST(CallersStream, IsNamedWhenItCannotBeOpened) {
    MemoryStream stream;
    stream.mRefuses = true;
    FbxStatus status;
    FbxIO io(FbxIO::e64Bit, status);
    EXPECT_FALSE(io.ProjectOpen(&stream, nullptr, nullptr));
    EXPECT_EQ(status.GetCode(), FbxStatus::eUnknownError);
    char expected[64];
    // The message shows the stream's address in hexadecimal, cut to its low 32 bits, hence the two
    // casts. The null data appears as 0.
    std::snprintf(expected, sizeof expected, "Unable to open stream %x with data 0",
                  static_cast<unsigned>(reinterpret_cast<std::uintptr_t>(&stream)));
    EXPECT_STREQ(status.GetErrorString(), expected);
    // The second failure replaces the first one's text without a Clear in between. A stream has no
    // file name, so the text ends in a space.
    EXPECT_FALSE(io.ProjectCreate(&stream, nullptr, nullptr, true, false));
    EXPECT_STREQ(status.GetErrorString(), "Unable to create file ");
}

TEST(CallersStream, IsClosedWhenItHoldsNoProject) {
    MemoryStream stream("no project at all");
    FbxStatus status;
    FbxIO io(FbxIO::e64Bit, status);
    // The stream opens but its content is refused. No ProjectClose follows, so the container has
    // to close the stream itself.
    EXPECT_FALSE(io.ProjectOpen(&stream, nullptr, nullptr));
    EXPECT_STREQ(status.GetErrorString(), "File is corrupted ");
    EXPECT_EQ(stream.GetState(), FbxStream::eClosed);
}

}  // namespace
}  // namespace fbxsdk
