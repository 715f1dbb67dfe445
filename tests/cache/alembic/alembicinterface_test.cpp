// Archives as the cache object sees them: objects, channels and the values of meshes.
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "cache/alembic/fbxalembicinterface.h"
#include "tests/support/tempfolder.h"

using fbxsdk::FbxString;
using fbxsdk::FbxTime;

namespace {

std::string Archive(const char* name) {
    return std::string(TARNWELD_SOURCE_DIR "/tests/cache/ogawa/") + name;
}

// The names of the current object's channels.
std::vector<std::string> ChannelNames(AlembicInterface& archive, const std::string& object,
                                      const std::vector<const char*>& asked) {
    // Holds only what was found, in the order of asking; a property without a channel is skipped
    // and leaves no gap.
    std::vector<std::string> names;
    for (const char* property : asked) {
        unsigned id;
        FbxString name;
        if (archive.GetChannelIdFromName((object + "[" + property + "]").c_str(), id) &&
            archive.GetChannelName(id, name))
            names.emplace_back(name.Buffer());
    }
    return names;
}

// The constructor's flag changes what counts: schemas.abc has 8 objects with true and 7 with
// false. An archive without objects still opens.
TEST(AlembicInterface, ListsWhatCanCarryCacheData) {
    const struct {
        const char* archive;
        bool transforms;
        int objects;
    } cases[] = {{"schemas.abc", true, 8},
                 {"schemas.abc", false, 7},
                 {"refused.abc", true, 1},
                 {"empty.abc", true, 0}};
    for (const auto& test : cases) {
        AlembicInterface archive(test.transforms);
        ASSERT_TRUE(archive.Open(Archive(test.archive).c_str(), 1));
        // Opening the same file again succeeds, while another file is refused once one is open.
        // The count below shows that neither call replaced the first archive.
        EXPECT_TRUE(archive.Open(Archive(test.archive).c_str(), 1));
        EXPECT_FALSE(archive.Open(Archive("times.abc").c_str(), 1));
        EXPECT_EQ(archive.GetObjectCount(), test.objects) << test.archive;
    }
    AlembicInterface archive(true);
    unsigned id;
    ASSERT_TRUE(archive.Open(Archive("refused.abc").c_str(), 1));
    EXPECT_TRUE(archive.GetChannelIdFromName("/sound[P]", id));
    EXPECT_FALSE(archive.GetChannelIdFromName("/no_P[P]", id));
}

TEST(AlembicInterface, SaysWhatAFileSeemsToBe) {
    const fbxsdk::TempFolder folder;
    // The escape \x89 ends before the H, which is no hexadecimal digit, so the second file is just
    // the eight bytes of the HDF5 signature. They suffice for the message that names HDF5.
    const std::string files[] = {folder.Write("text", "text"), folder.Write("hdf", "\x89HDF\r\n\x1A\n"),
                                 Archive("loop.abc")};
    const char* messages[] = {"Invalid or unsupported Alembic archive (Unknown)",
                              "Invalid or unsupported Alembic archive (HDF5)",
                              "Invalid or unsupported Alembic archive (Unknown)"};
    for (int i = 0; i < 3; ++i) {
        fbxsdk::FbxStatus status;
        AlembicInterface archive(&status, true);
        EXPECT_FALSE(archive.Open(files[i].c_str(), 1));
        EXPECT_STREQ(status.GetErrorString(), messages[i]);
        EXPECT_FALSE(AlembicInterface(true).Open(files[i].c_str(), 1));
    }
    EXPECT_FALSE(AlembicInterface(true).Open(nullptr, 1));
}

TEST(AlembicInterface, FindsSamplesAndTimes) {
    AlembicInterface schemas(true);
    ASSERT_TRUE(schemas.Open(Archive("schemas.abc").c_str(), 1));
    // Open makes no channels; they come with the look-ups by name. Of the five names asked for
    // below, "p" and the empty one fail, and the count becomes 3, so a failed look-up leaves
    // nothing behind.
    EXPECT_EQ(schemas.GetNumChannels(), 0);
    EXPECT_EQ(ChannelNames(schemas, "/body/subd", {".selfBnds", "extra", "P", "p", ""}),
              (std::vector<std::string>{".selfBnds", "extra", "P"}));
    EXPECT_EQ(schemas.GetNumChannels(), 3);
    unsigned id;
    FbxTime start, end;
    ASSERT_TRUE(schemas.GetChannelIdFromName("/body/subd[extra]", id));
    schemas.GetChannelStartEnd(id, start, end);
    EXPECT_EQ(start.Get(), 0);
    EXPECT_EQ(end.Get(), 28224000);
    EXPECT_EQ(schemas.GetChannelNumSamples(id), 7u);

    // A mesh that stands still takes its times from the transforms that carry it.
    AlembicInterface times(true);
    ASSERT_TRUE(times.Open(Archive("times.abc").c_str(), 1));
    // GetObj goes by index, so the object is searched by its full name. The match returns from the
    // test; running out of objects is the failure.
    for (int i = 0; i < times.GetObjectCount(); ++i) {
        ogawa::IObject object;
        ASSERT_TRUE(times.GetObj(i, object));
        if (object.getFullName() != "/top/moving/mid/rides") continue;
        const FbxAlembicObject entry(object);
        EXPECT_EQ(entry.GetNumSamples(), 5);
        EXPECT_EQ(entry.GetStartTime().Get(), -211680000);
        EXPECT_EQ(entry.GetEndTime().Get(), 423360000);
        return;
    }
    FAIL() << "no such object";
}

TEST(AlembicInterface, GivesValuesOfMeshesOnly) {
    // With true the mesh gives its points in its own space; with false the transforms above it are
    // applied.
    AlembicInterface archive(true), world(false);
    ASSERT_TRUE(archive.Open(Archive("schemas.abc").c_str(), 1) &&
                world.Open(Archive("schemas.abc").c_str(), 1));
    unsigned id, bounds, inWorld;
    ASSERT_TRUE(archive.GetChannelIdFromName("/body/mesh[P]", id) &&
                world.GetChannelIdFromName("/body/mesh[P]", inWorld));
    // A value is three floats of 4 bytes, 12 in all, and the buffer length counts values, not
    // floats: 4 points fill the 12 floats of the array below.
    EXPECT_EQ(archive.GetChannelTypeSize(id), 12u);
    EXPECT_EQ(archive.GetChannelDataLength(id), 3u);
    EXPECT_EQ(archive.GetChannelBufferLength(id), 4u);
    EXPECT_TRUE(archive.GetChannelTypeIsFloat(id));
    FbxTime late;
    late.SetSecondDouble(1);
    float points[12] = {};
    EXPECT_FALSE(archive.GetChannelBuffer(id, points, 3, late));
    EXPECT_FALSE(archive.GetChannelBuffer(id, nullptr, 4, late));
    // The good call below sets this element to 1, so a 0 here shows that the refused calls, one a
    // point short and one without a buffer, left it alone.
    EXPECT_EQ(points[2], 0);
    ASSERT_TRUE(archive.GetChannelBuffer(id, points, 4, late));
    EXPECT_EQ(points[2], 1);
    // The transform above has moved it up by one.
    ASSERT_TRUE(world.GetChannelBuffer(inWorld, points, 4, late));
    EXPECT_EQ(points[1], 1);
    ASSERT_TRUE(archive.GetChannelIdFromName("/body/mesh[.selfBnds]", bounds));
    // A channel can be found and have a size and still give no values.
    EXPECT_FALSE(archive.GetChannelBuffer(bounds, points, 4, late));
    EXPECT_EQ(archive.GetChannelTypeSize(bounds), 48u);
    EXPECT_EQ(archive.GetChannelTypeSize(77), 0u);

    // Properties of other types with the names of a mesh's arrays are no such arrays.
    AlembicInterface foreign(true);
    ASSERT_TRUE(foreign.Open(Archive("foreign.abc").c_str(), 1));
    for (int i = 0; i < foreign.GetObjectCount(); ++i) {
        ogawa::IObject object;
        foreign.GetObj(i, object);
        for (const char* property : {"[P]", "[N]", "[U]"}) {
            if (!foreign.GetChannelIdFromName((object.getFullName() + property).c_str(), id)) continue;
            const unsigned length = foreign.GetChannelBufferLength(id);
            if (length == 0) continue;
            // As the cache object sizes its buffer: no more may be written.
            std::vector<char> buffer(foreign.GetChannelTypeSize(id) * length);
            // The answer goes unchecked, as either is fine here. What counts is that the write
            // stays inside the vector, which a memory checker sees better than an expectation
            // could.
            foreign.GetChannelBuffer(id, reinterpret_cast<float*>(buffer.data()), length, late);
        }
    }
}

// A size of 0 is refused even on the first call; a request smaller than the one before succeeds.
TEST(AlembicGeometry, KeepsItsBuffer) {
    FbxAlembicGeometryUtils utils;
    EXPECT_FALSE(utils.AllocateBuffer(0));
    EXPECT_TRUE(utils.AllocateBuffer(10));
    EXPECT_TRUE(utils.AllocateBuffer(5));
}

}  // namespace
