// The chunk library: what it writes, byte by byte, and what it takes from files of strangers.
#include <gtest/gtest.h>

#include <sys/resource.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>
#include <filesystem>
#include <string>
#include <thread>

#include "components/iff/flChunk.h"
#include "components/iff/flEnvironment.h"
#include "tests/support/tempfolder.h"

using namespace fbxsdk;
using fl::Tag;

namespace {

// Compares what the chunk library writes with bytes spelled out in hex, then gives its reader
// damaged files, pipes and positions beyond 32 bits. Calls nest: a group is begun, in it a chunk,
// then come its data and the two ends; a call out of place returns a code or nothing. Tags and
// sizes have their highest byte first, and data is filled up to 4 bytes in one build and to 8 in
// the other. The last error outlives the call that set it, so tests clear it where they judge a
// later step.
std::string Bytes(const std::string& hex) {
    std::string bytes;
    for (std::size_t i = 0; i + 1 < hex.size(); i += 2) {
        // A space is one character but the loop advances by two, so i first goes back by one.
        if (hex[i] == ' ')
            --i;
        else
            bytes += static_cast<char>(std::stoi(hex.substr(i, 2), nullptr, 16));
    }
    return bytes;
}

// The array type takes just literals of four characters and a terminator; the assignment to the
// string drops the latter.
std::string Header(const char (&id)[5], unsigned size) {
    std::string header = id;
    // Highest byte first, each cut to 8 bits by the cast: 36 becomes 00 00 00 24.
    for (int shift = 24; shift >= 0; shift -= 8)
        header += static_cast<char>(size >> shift);
    return header;
}

// One set of names for the functions with 4-byte sizes. Build8 has the same names for those with
// 8-byte sizes, so WriteSample can be written once; what it uses must exist in both.
struct Build4 {
    using File = _FLfile;
    static constexpr auto Open = FLopen;
    static constexpr auto Close = FLclose;
    static constexpr auto BeginGroup = FLbgnwgroup;
    static constexpr auto EndGroup = FLendwgroup;
    static constexpr auto BeginPut = FLbgnput;
    static constexpr auto Put = FLput;
    static constexpr auto EndPut = FLendput;
    static constexpr auto PutText = FLputs;
};
struct Build8 {
    using File = _FLfile8;
    static constexpr auto Open = FLopen8;
    static constexpr auto Close = FLclose8;
    static constexpr auto BeginGroup = FLbgnwgroup8;
    static constexpr auto EndGroup = FLendwgroup8;
    static constexpr auto BeginPut = FLbgnput8;
    static constexpr auto Put = FLput8;
    static constexpr auto EndPut = FLendput8;
    static constexpr auto PutText = FLputs8;
};

// A group with nine bytes that say so, and a text that doesn't.
template <class Build>
void WriteSample(const std::string& path, unsigned group) {
    auto* file = Build::Open(path.c_str(), "w");
    ASSERT_TRUE(file);
    EXPECT_EQ(Build::BeginGroup(file, group, Tag("TEST")), 0);
    EXPECT_EQ(Build::BeginPut(file, Tag("NINE"), 9), 0);
    EXPECT_EQ(Build::Put(file, "123456789", 9), 9u);
    EXPECT_EQ(Build::EndPut(file), 0);
    // -1 leaves the size open, and ending the chunk fills it in.
    EXPECT_EQ(Build::BeginPut(file, Tag("TEXT"), -1), 0);
    // The terminator is written too, so the chunk's size is 2.
    EXPECT_EQ(Build::PutText(file, "w"), 0);
    EXPECT_EQ(Build::EndPut(file), 0);
    EXPECT_EQ(Build::EndGroup(file), 0);
    EXPECT_EQ(Build::Close(file), 0);
}

TEST(Chunks, WritesBothBuilds) {
    const TempFolder folder;
    WriteSample<Build4>(folder / "a.mc", Tag("FOR4"));
    // The group's size 0x24 counts all behind it: 4 for the type, 8 + 9 + 3 for NINE with its
    // padding and 8 + 2 + 2 for TEXT, 36 in all.
    EXPECT_EQ(TempFolder::Read(folder / "a.mc"),
              Bytes("464f5234 00000024 54455354 4e494e45 00000009 313233343536373839 000000"
                    "54455854 00000002 7700 0000"));
    WriteSample<Build8>(folder / "a.mcx", Tag("FOR8"));
    // Headers take 16 bytes here, with four zero bytes between tag and size, but the type isn't
    // padded: 4 + (16 + 9 + 7) + (16 + 2 + 6) = 60 = 0x3c.
    EXPECT_EQ(
        TempFolder::Read(folder / "a.mcx"),
        Bytes("464f5238 00000000 000000000000003c 54455354 4e494e45 00000000 0000000000000009"
              "313233343536373839 00000000000000 54455854 00000000 0000000000000002 7700 000000000000"));
}

TEST(Chunks, ReadsWhatItWrote) {
    const TempFolder folder;
    WriteSample<Build4>(folder / "a", Tag("FOR4"));
    _FLfile* file = FLopen((folder / "a").c_str(), "r");
    ASSERT_TRUE(file);
    unsigned id, type;
    int size;
    // No group has been entered yet, so there is no chunk to give. The failed call leaves the
    // position alone, and the group can still be begun.
    EXPECT_EQ(FLgetchunk(file, &id, &size), nullptr);
    EXPECT_EQ(FLerror(), 25u);
    ASSERT_EQ(FLbgnrgroup(file, &id, &type), 0);
    EXPECT_EQ(type, Tag("TEST"));
    // Says that a chunk comes next, not a group, and has already begun it: FLget() reads from it
    // at once.
    EXPECT_EQ(FLbgnrgroup(file, &id, &type), kFLchunk);
    char bytes[16];
    EXPECT_EQ(FLget(file, bytes, 4), 4u);
    // Four bytes read and three given back leave the position at 1. Of 9 bytes 8 remain, so the
    // request for 16 gets those.
    EXPECT_EQ(FLunget(file, bytes, 3), 3u);
    EXPECT_EQ(FLget(file, bytes, 16), 8u);
    EXPECT_EQ(std::string(bytes, 8), "23456789");
    EXPECT_EQ(FLendget(file), 0);
    const char* text = static_cast<char*>(FLgetchunk(file, &id, &size));
    ASSERT_TRUE(text);
    EXPECT_EQ(size, 2);
    EXPECT_STREQ(text, "w");
    EXPECT_EQ(FLbgnget(file, &id, &size), kFLend);
    EXPECT_EQ(FLendrgroup(file), 0);
    // The same code as at the end of a group, here for the end of the file.
    EXPECT_EQ(FLbgnrgroup(file, &id, &type), kFLend);
    EXPECT_EQ(FLclose(file), 0);
}

TEST(Chunks, RefusesWhatItCantWrite) {
    const TempFolder folder;
    _FLfile* file = FLopen((folder / "a").c_str(), "w");
    EXPECT_EQ(FLbgnput(file, Tag("DATA"), 4), kFLwrongPlace);
    EXPECT_EQ(FLbgnwgroup(file, Tag("FOR4"), Tag("TEST")), 0);
    EXPECT_EQ(FLbgnput(file, Tag("PROP"), 4), 14);
    EXPECT_EQ(FLbgnput(file, Tag("FOR5"), 4), 34);
    EXPECT_EQ(FLbgnput(file, Tag("FORX"), 4), 0);
    // Five bytes don't fit the four announced, and none is taken, so the next three go to the
    // start of the chunk.
    EXPECT_EQ(FLput(file, "12345", 5), 0u);
    EXPECT_EQ(FLput(file, "123", 3), 3u);
    // Three bytes where four were announced: the mismatch shows when the chunk ends.
    EXPECT_EQ(FLendput(file), kFLbadSize);
    // Clears what the refusals above left, before the part that has to succeed.
    FLseterror(0);
    // What is open is ended with the file.
    EXPECT_EQ(FLbgnput(file, Tag("DATA"), -1), 0);
    EXPECT_EQ(FLput(file, "12", 2), 2u);
    EXPECT_EQ(FLclose(file), 0);
    // Closing filled in the size of 2 and added two bytes of padding.
    EXPECT_TRUE(TempFolder::Read(folder / "a").ends_with(Header("DATA", 2) + Bytes("31320000")));
}

TEST(Chunks, AppendsWithoutABuffer) {
    const TempFolder folder;
    WriteSample<Build4>(folder / "a", Tag("FOR4"));
    const std::string before = TempFolder::Read(folder / "a");
    _FLfile* file = FLopen((folder / "a").c_str(), "r+");
    // "r+" starts at the beginning, where the new group would overwrite the old one.
    EXPECT_EQ(FLseek(file, 0, 2), 0);
    EXPECT_EQ(FLbgnwgroup(file, Tag("FOR4"), Tag("MORE")), 0);
    EXPECT_EQ(FLputchunkTyped(file, Tag("DATA"), 2, "ab", Tag("TYPE")), 0);
    EXPECT_EQ(FLendwgroup(file), 0);
    // From the end the distance counts backwards: 4 means four bytes before the end, where fseek()
    // would want -4.
    EXPECT_EQ(FLseek(file, 4, 2), 0);
    char last[4];
    EXPECT_EQ(FLread(file, last, 4), 4u);
    EXPECT_EQ(std::string(last, 4), Bytes("61620000"));
    EXPECT_EQ(FLclose(file), 0);
    // The type counts in the chunk's size, 4 + 2 = 6. The group has 4 for MORE, 8 for the header,
    // 6 and 2 of padding: 20.
    EXPECT_EQ(TempFolder::Read(folder / "a"),
              before + Header("FOR4", 20) + "MORE" + Header("DATA", 6) + "TYPE" + Bytes("61620000"));
}

// Opens a file of such bytes and reads all its groups, three levels deep; the last result.
int Walk(const std::string& content) {
    const TempFolder folder;
    _FLfile* file = FLopen(folder.Write("a", content).c_str(), "r");
    if (!file) return -1;
    FLseterror(0);
    unsigned id, type;
    int size, result, depth = 0;
    while (true) {
        // Below three levels groups are skipped, not entered, so depth stays bounded whatever the
        // content. A 0 from skipping matches no branch below, and the loop goes on.
        result = depth < 3 ? FLbgnrgroup(file, &id, &type) : FLskipgroup(file);
        if (result == 0 && depth < 3) {
            ++depth;
        } else if (result == kFLchunk) {
            FLgetchunk(file, &id, &size);
        } else if (result == kFLend && depth > 0) {
            // The end of a group is not the end of the walk: the group is left and reading
            // continues one level up, unless leaving fails.
            if ((result = FLendrgroup(file)) != 0) break;
            --depth;
        } else if (result != 0) {
            // At depth 0 kFLend comes here as well: the file is read to its end.
            break;
        }
    }
    FLclose(file);
    return result;
}

TEST(Chunks, SurvivesHostileFiles) {
    // Each group has size 0 and holds the next, 100000 deep, so a reader that called itself for
    // each level could run out of stack.
    std::string deep;
    for (int i = 0; i < 100000; ++i)
        deep += Header("FOR4", 0) + "DEEP";
    const struct {
        const char* what;
        // In "data beyond its group" 16 bytes less type and header leave 4, but 40 are announced.
        // In "padding beyond the group" 4 + 8 + 1 use up the 13 bytes, so the chunk's padding has
        // no place, and NEXT has to be found directly behind the data.
        std::string content;
        // Size 0 leaves a group open until GEND, after which NEXT is read as usual. Where a size
        // is given, as the 40 in "a marker too early", the same GEND is an error, 19.
        int result;
    } cases[] = {
        {"deep", deep, kFLend},
        {"data beyond the file", Header("FOR4", 0x7FFFFF00) + "TEST" + Header("DATA", 0x7FFFFE00) + "12",
         kFLcutOff},
        {"a size that is none", Header("FOR4", 0x90000000) + "TEST", kFLwrongPlace},
        {"data at the top", Header("DATA", 4) + "1234", kFLwrongPlace},
        {"data beyond its group", Header("FOR4", 16) + "TEST" + Header("DATA", 40) + std::string(50, 'x'),
         kFLbadSize},
        {"padding beyond the group",
         Header("FOR4", 13) + "TEST" + Header("DATA", 1) + "1" + Header("FOR4", 4) + "NEXT", kFLend},
        {"a marker",
         Header("FOR4", 0) + "TEST" + Header("DATA", 4) + "1234" + Header("GEND", 0) + Header("FOR4", 4) +
             "NEXT",
         kFLend},
        {"a marker too early", Header("FOR4", 40) + "TEST" + Header("GEND", 0) + std::string(40, '\0'), 19},
        {"no type", Header("FOR4", 4), kFLend},
    };
    for (const auto& test : cases)
        EXPECT_EQ(Walk(test.content), test.result) << test.what;
}

TEST(ChunkFiles, OpensOnlyWhatItCanRead) {
    const TempFolder folder;
    EXPECT_EQ(FLopen(folder.Write("empty", "").c_str(), "r"), nullptr);
    // This code says that the cause is to be had from FLoserror().
    EXPECT_EQ(FLerror(), unsigned{kFLsystem});
    EXPECT_EQ(FLoserror(), 32);
    // Refused for its first bytes, as nothing in the name tells that it is packed.
    EXPECT_EQ(FLopen(folder.Write("packed", "\x1F\x9D rest").c_str(), "r"), nullptr);
    EXPECT_EQ(FLopen(folder.Path().c_str(), "r"), nullptr);
    EXPECT_EQ(FLopen("a", "x"), nullptr);
    // Refused before it could be emptied.
    EXPECT_EQ(FLopen(folder.Write("a.Z", "kept").c_str(), "w"), nullptr);
    EXPECT_EQ(TempFolder::Read(folder / "a.Z"), "kept");
    // Files that were refused must leave no entry in the list of open ones. This also needs the
    // tests before to have closed theirs.
    EXPECT_FALSE(FLgethead(&flfilelist));
}

TEST(ChunkFiles, TellsOfBytesThatWereLost) {
    const TempFolder folder;
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    // Otherwise the signal for crossing the limit would end the process before the write could
    // fail.
    const auto handler = std::signal(SIGXFSZ, SIG_IGN);
    const rlimit small = {5000, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &small);
    _FLfile* file = FLopen((folder / "a").c_str(), "w");
    const std::string data(10000, 'x');
    int result = FLbgnwgroup(file, Tag("FOR4"), Tag("TEST"));
    result |= FLputchunk(file, Tag("DATA"), 10000, data.data()) | FLendwgroup(file);
    FLflushBuffer(file);
    // Wipes the error of the failed flush. The file itself has to remember the loss, so that
    // closing still tells of it.
    FLseterror(0);
    const int closed = FLclose(file);
    setrlimit(RLIMIT_FSIZE, &before);
    std::signal(SIGXFSZ, handler);
    EXPECT_EQ(result, 0);
    EXPECT_NE(closed, 0);
}

TEST(ChunkFiles, HoldsPositionsBeyondFourGigabytes) {
    const TempFolder folder;
    _FLfile* file = FLopen((folder / "sparse").c_str(), "w");
    // 5 GiB don't fit an offset of 32 bits, so the position gets there by steps of 1 GiB from
    // where it is. The gap is a hole that file systems with sparse files don't store.
    for (int i = 0; i < 5; ++i)
        ASSERT_EQ(FLseek(file, 0x40000000, 1), 0);
    EXPECT_EQ(FLbgnwgroup(file, Tag("FOR4"), Tag("TEST")), 0);
    EXPECT_EQ(FLendwgroup(file), 0);
    EXPECT_EQ(FLclose(file), 0);
    _FLfile8* again = FLopen8((folder / "sparse").c_str(), "r");
    char last[12];
    EXPECT_EQ(FLseek8(again, 12, 2), 0);
    // 12 bytes before the end is where the group starts: 5 * 0x40000000 = 0x140000000.
    EXPECT_EQ(FLtell8(again), 0x140000000);
    EXPECT_EQ(FLread8(again, last, 12), 12u);
    EXPECT_EQ(std::string(last, 12), Header("FOR4", 4) + "TEST");
    FLclose8(again);
}

// A pipe can't seek: sizes stay open and end by markers, or the whole goes through a temporary file.
TEST(ChunkFiles, GoesThroughPipes) {
    const TempFolder folder;
    const std::string pipe = folder / "pipe";
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    const auto transfer = [&](const char* mode) {
        std::string content;
        // Opening a pipe waits for the other end, so reader and writer need a thread each. content
        // may be looked at after the join, not before.
        std::thread reader([&] { content = TempFolder::Read(pipe); });
        _FLfile* file = FLopen(pipe.c_str(), mode);
        FLbgnwgroup(file, Tag("FOR4"), Tag("TEST"));
        FLbgnput(file, Tag("TEXT"), -1);
        FLputs(file, "w");
        // Chunk and group are still open; closing ends both, which writes their markers.
        EXPECT_EQ(FLclose(file), 0);
        reader.join();
        return content;
    };
    const std::string marked = transfer("w");
    // The highest bit of a size marks it as open: 0x80000002 stands where a file that can seek
    // gets its real size. EOVC then ends the chunk and GEND the group.
    EXPECT_EQ(marked, Header("FOR4", 0x80000002) + "TEST" + Header("TEXT", 0x80000002) + Bytes("77000000") +
                          Header("EOVC", 0x80000000) + Header("GEND", 0));

    std::thread writer([&] { folder.Write("pipe", marked); });
    _FLfile* file = FLopen(pipe.c_str(), "r");
    unsigned id, type;
    int size;
    char text[4];
    EXPECT_EQ(FLbgnrgroup(file, &id, &type), 0);
    EXPECT_EQ(FLbgnget(file, &id, &size), 0);
    EXPECT_EQ(FLget(file, text, 2), 2u);
    EXPECT_STREQ(text, "w");
    EXPECT_EQ(FLendget(file), 0);
    // The markers are taken in by the reader and don't appear as chunks.
    EXPECT_EQ(FLbgnget(file, &id, &size), kFLend);
    EXPECT_EQ(FLendrgroup(file), 0);
    FLclose(file);
    writer.join();
}

TEST(ChunkEnvironment, SplitsNames) {
    // The version may stand before or behind the extension, and the dot in the folder's name
    // doesn't count.
    for (const char* path : {"dir.1/name.ext.3", "dir.1/name.3.ext"}) {
        char base[32], extension[32], version[32];
        FLgetext(path, base, extension, version);
        EXPECT_STREQ(base, "name");
        EXPECT_STREQ(extension, "ext");
        EXPECT_STREQ(version, "3");
    }
    char extension[32], version[32];
    // A part that isn't wanted may be null. Both numbers at the end belong to the version.
    FLgetext("hand.mb.1.2", nullptr, extension, version);
    EXPECT_STREQ(extension, "mb");
    EXPECT_STREQ(version, "1.2");
    // The extension counts with a version or another extension behind it, but has to be whole: Zip
    // doesn't match Z.
    for (const char* name : {"scene.Z", "scene.Z,1", "hand.Z.mc"})
        EXPECT_TRUE(FLcheckext(name, "Z")) << name;
    for (const char* name : {"scene.Zip", "|a.Z"})
        EXPECT_FALSE(FLcheckext(name, "Z")) << name;
    // Colon and space both separate folders, and each name ends in exactly one slash: "/a/", "/b/"
    // and "c/".
    FLpath* path = FLbuildpath("/a//:/b c");
    std::string folders;
    // The list ends in a node that holds no folder, known by its missing successor.
    for (const _FLnode* node = path->head; node->next; node = node->next)
        folders += node->name;
    EXPECT_EQ(folders, "/a//b/c/");
    FLfreepath(path);
    FLconfig(1, 0);
    EXPECT_EQ(FLflags(), 0xF0u);
    // The settings belong to the process, so the flags are brought to 0 for the tests that follow.
    FLconfig(1, 5);
    EXPECT_EQ(FLflags(), 0u);
}

TEST(ChunkEnvironment, SaysThatAFolderIsNoFile) {
    // The old errno must not pass for the cause: opening a folder for reading can succeed, so the
    // reason has to be set by the search.
    errno = ENOENT;
    EXPECT_FALSE(FLfindfile("/", "r"));
    EXPECT_EQ(FLoserror(), EISDIR);
}

TEST(ChunkMemory, BelongsToItsList) {
    _FLlist list;
    FLinitlist(&list);
    void* first = FLmalloc(10, &list);
    void* second = FLcalloc(20, &list);
    // The block already has 10 bytes, so asking for 5 leaves it where it is. A growing block may
    // move, hence the new pointer for second.
    EXPECT_EQ(FLgrow(first, 5, &list), first);
    second = FLrgrow(second, 40, &list);
    int overhead;
    // Counts the bytes asked for, 10 + 40, apart from the 32 that each of the two blocks costs in
    // addition.
    EXPECT_EQ(FLminfo(&list, &overhead), 50);
    EXPECT_EQ(overhead, 64);
    _FLlist other;
    FLinitlist(&other);
    FLmergelist(&other, &list);
    EXPECT_FALSE(FLgethead(&list));
    // The node lies directly before the memory handed out. Merging moves it to the other list, not
    // to another address.
    EXPECT_EQ(FLgetnodebytype(&other, 10), static_cast<_FLnode*>(first) - 1);
    // Size 0 frees the block and takes it off the list, which leaves the 10 bytes of first.
    EXPECT_EQ(FLrealloc(second, 0, &other), nullptr);
    EXPECT_EQ(FLminfo(&other, nullptr), 10);
    FLclean(&other);
}

}  // namespace
