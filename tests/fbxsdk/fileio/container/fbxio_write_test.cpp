// The bytes that the container writes, compared with what was put together by hand.
#include <sys/resource.h>
#include <sys/syscall.h>
#include <unistd.h>
#include <zlib.h>

#include <cerrno>
#include <csignal>
#include <filesystem>
#include <vector>

#include "fbxsdk/base/storedbytes.h"
#include "fbxsdk/fileio/container/fbxiotexts.h"
#include "tests/fbxsdk/fileio/container/containertest.h"
#include "tests/support/tempfolder.h"

namespace {

// The errors with which the disk answers the next flushes, the last one first.
std::vector<int> gFlushErrors;

}  // namespace

// In place of the system's own.
extern "C" int fsync(int descriptor) {
    // This goes to the kernel directly, because a call of fsync would land in this function again.
    // With an empty list the flush is real, so tests that leave gFlushErrors alone are not
    // affected.
    if (gFlushErrors.empty()) return static_cast<int>(syscall(SYS_fsync, descriptor));
    errno = gFlushErrors.back();
    gFlushErrors.pop_back();
    return -1;
}

namespace fbxsdk {
namespace {

// Appends each number as it lies in memory, so the argument's type decides the length: Bytes(4)
// gives 4 bytes, Bytes(2.5) gives 8. A caller that needs another width has to cast.
template <typename... Numbers>
std::string Bytes(Numbers... numbers) {
    std::string bytes;
    (bytes.append(reinterpret_cast<const char*>(&numbers), sizeof numbers), ...);
    return bytes;
}

// A record with its header; the values come with their codes, the children without the null record.
std::string Record(std::size_t at, bool wide, const std::string& name, int count, const std::string& values,
                   const std::function<std::string(std::size_t)>& children = nullptr) {
    // Three numbers and one byte for the name's length come before the name: 3 * 8 + 1 = 25 in the
    // wide layout, 3 * 4 + 1 = 13 in the narrow one.
    std::size_t header = (wide ? 25 : 13) + name.size();
    std::string inner;
    // Children are told where in the file they start, as their own ends are absolute too. A null
    // function means no block and no null record. A function that returns an empty string means an
    // empty block, which still gets its 25 or 13 zeros.
    if (children) inner = children(at + header + values.size()) + std::string(wide ? 25 : 13, '\0');
    // The end is counted from the start of the file. For a narrow "Version" at 1000 with 5 bytes
    // of values it is 1000 + 20 + 5 = 1025.
    std::uint64_t end = at + header + values.size() + inner.size();
    std::string numbers = wide
                              ? Bytes(end, std::uint64_t(count), std::uint64_t{values.size()})
                              : Bytes(std::uint32_t(end), std::uint32_t(count), std::uint32_t(values.size()));
    return numbers + static_cast<char>(name.size()) + name + values + inner;
}

// Both layouts get the same calls: 7400 has 32-bit numbers in its headers, 7700 has 64-bit ones.
// The expected bytes are put together in file order, since the end of a record depends on the size
// of what precedes it.
TEST(ContainerWriter, LaysOutBinaryRecords) {
    for (bool wide : {false, true}) {
        ProjectKind kind{"", wide ? 7700 : 7400, true};
        std::size_t at = 0;
        std::string project = WriteProject(kind, [&at](FbxIO& io) {
            void* block = nullptr;
            std::size_t size = 0;
            // The size before the first record is the offset at which that record will start.
            io.GetMemoryFileInfo(block, size);
            at = size;
            io.FieldWriteBegin("Values");
            io.FieldWriteCH('c');
            io.FieldWriteByte(-2);
            io.FieldWriteShort(-3);
            io.FieldWriteI(-4);
            io.FieldWriteB(true);
            io.FieldWriteF(1.5f);
            io.FieldWriteD(2.5);
            io.FieldWriteLL(-5);
            io.FieldWriteC("Cube");
            // Binary text stores the part before the first "::" last: "A::B::C" becomes "B::C",
            // the bytes 0 and 1, then "A", 7 bytes in all. An empty text still counts as a value,
            // of length 0.
            io.FieldWriteTexts({"A::B::C", ""});
            io.FieldWriteR("\0\1\2", 3);
            io.FieldWriteEnd();
            // The quotes around the name are dropped, and the empty block still has to produce a
            // null record.
            io.FieldWriteBegin("\"My Node\"");
            io.FieldWriteBlockBegin();
            io.FieldWriteBlockEnd();
            io.FieldWriteEnd();
            // The third argument does not join the values but becomes a child record, Type, so
            // this record has a single value and a block.
            io.FieldWriteObjectBegin("Model", "Model::Cube", "Mesh");
            io.FieldWriteObjectEnd();
            io.FieldWriteI("Version", 100);
        });
        // The calls above make 12 values, as FieldWriteTexts gives two. Strings with zeros inside
        // carry an explicit length, or they would end at the first zero.
        std::string values = "Cc" + std::string("Z\xfe") + "Y" + Bytes(std::int16_t(-3)) + "I" + Bytes(-4) +
                             "I" + Bytes(1) + "F" + Bytes(1.5f) + "D" + Bytes(2.5) + "L" +
                             Bytes(std::int64_t(-5)) + "S" + Bytes(4) + "Cube" + "S" + Bytes(7) +
                             std::string("B::C\0\1A", 7) + "S" + Bytes(0) + "R" + Bytes(3) +
                             std::string("\0\1\2", 3);
        auto none = [](std::size_t) { return std::string(); };
        auto type = [wide](std::size_t from) {
            return Record(from, wide, "Type", 1, "S" + Bytes(4) + "Mesh");
        };
        std::string expected = Record(at, wide, "Values", 12, values);
        expected += Record(at + expected.size(), wide, "My Node", 0, "", none);
        expected += Record(at + expected.size(), wide, "Model", 1,
                           "S" + Bytes(11) + std::string("Cube\0\1Model", 11), type);
        expected += Record(at + expected.size(), wide, "Version", 1, "I" + Bytes(100));
        expected += std::string(wide ? 25 : 13, '\0');
        EXPECT_EQ(project.substr(at, expected.size()), expected);

        // The footer: check, padding, a block with length 0 and the version, and the closing marker.
        std::size_t padded = at + expected.size() + 16;
        // This is the next multiple of 16 after padded, even when padded is one already: 1000
        // gives 1008, but 1008 gives 1024 and so 16 bytes of padding.
        std::size_t block = (padded / 16 + 1) * 16;
        // After the padding come 128 bytes of block and 16 of marker. The ASSERT stops the test
        // before the substr calls below could start beyond the end and throw.
        ASSERT_EQ(project.size(), block + 144);
        EXPECT_EQ(project.substr(padded, block - padded), std::string(block - padded, '\0'));
        EXPECT_EQ(project.substr(block, 128), Bytes(0, kind.version) + std::string(120, '\0'));
        EXPECT_EQ(project.substr(block + 128),
                  "\xf8\x5a\x8c\x6a\xde\xf5\xd9\x7e\xec\xe9\x0c\xe3\x75\x8f\x29\x0b");

        EXPECT_EQ(project.substr(0, 27),
                  std::string(kSignature) + std::string("\0\x1a\0", 3) + Bytes(kind.version));
        // The header extension ends where its header says, and the section starts there.
        std::uint32_t end;
        // Four bytes do for the wide layout too, because the lower half of the number comes first
        // and the file is small.
        std::memcpy(&end, project.data() + 27, 4);
        EXPECT_EQ(project.substr(end + (wide ? 25 : 13), 6), "FileId");
    }
}

TEST(ContainerWriter, LaysOutAsciiRecords) {
    std::string project = WriteProject({"", 7700, false}, [](FbxIO& io) {
        io.WriteComments(" Objects");
        io.WriteComments("Upper\nbody\r{");
        io.FieldWriteBegin("Name");
        io.FieldWriteI(1);
        io.FieldWriteC("a\"b\n");
        // Floats are written as briefly as their digits allow: 100.0f loses its decimals, 1e-7f
        // comes out as 0, and 12345678.0f further down is rounded to 1.234568e+07.
        io.FieldWriteF(2.5f);
        io.FieldWriteF(100.0f);
        io.FieldWriteF(1e-7f);
        io.FieldWriteD(0.1);
        io.FieldWriteD(1e20);
        io.FieldWriteD(-0.0);
        // A character is escaped like text but gets no quotes around it. The unsigned values after
        // it must not turn negative: 200 stays 200.
        io.FieldWriteCH('"');
        io.FieldWriteUByte(200);
        io.FieldWriteULL(~0ull);
        io.FieldWriteTexts({"a::b", ""});
        io.FieldWriteEnd();
        io.FieldWriteBegin("My Node");
        io.FieldWriteBlockBegin();
        io.FieldWriteI("Version", 100);
        io.FieldWriteR("Raw", "abc", 3);
        io.FieldWriteBegin("Array");
        int values[] = {1, 2, -1, 3, 4, -1, 5, 6};
        // Three elements of two ints each, starting 12 bytes apart: the -1 between them is
        // skipped, which leaves 3 * 2 = 6 values.
        io.FieldWriteArrayI(3, values, 2, 12);
        io.FieldWriteEnd();
        io.FieldWriteBegin("Floats");
        float floats[] = {0.1f, 1e10f, 12345678.0f, -3.0f};
        io.FieldWriteArrayF(4, floats);
        io.FieldWriteEnd();
        io.FieldWriteBlockEnd();
        io.FieldWriteEnd();
    });
    // Just the two ends of the project are compared, since the time of creation between them
    // differs from run to run.
    EXPECT_TRUE(
        project.starts_with("; FBX 7.7.0 project file\n"
                            "; ----------------------------------------------------\n"
                            "\n"
                            "FBXHeaderExtension:  {\n"
                            "\tFBXHeaderVersion: 1004\n"
                            "\tFBXVersion: 7700\n"
                            "\tCreationTimeStamp:  {\n"
                            "\t\tVersion: 1000\n"))
        << project;
    EXPECT_TRUE(project.ends_with(
        "\tCreator: \"FBX SDK/FBX Plugins version 2020.0.1\"\n"
        "}\n"
        "; Objects\n"
        ";Upper body {\n"
        "Name: 1, \"a&quot;b&lf;\",2.5,100,0,0.1,1e+20,-0,&quot;,200,18446744073709551615, \"a::b\", \"\"\n"
        "\"My Node\":  {\n"
        "\tVersion: 100\n"
        "\tRaw: \"YWJj\"\n"
        "\tArray: *6 {\n"
        "\t\ta: 1,2,3,4,5,6\n"
        "\t} \n"
        "\tFloats: *4 {\n"
        "\t\ta: 0.1,1e+10,1.234568e+07,-3\n"
        "\t} \n"
        "}\n"))
        << project;
}

TEST(ContainerWriter, WrapsLongAsciiLines) {
    std::string project = WriteProject({"", 7700, false}, [](FbxIO& io) {
        io.FieldWriteBegin("Long");
        for (int i = 0; i < 100; i++)
            io.FieldWriteI(12345);
        io.FieldWriteEnd();
        std::vector<double> values(1000, 0.125);
        io.FieldWriteBegin("Array");
        io.FieldWriteArrayD(1000, values.data());
        io.FieldWriteEnd();
    });
    // The 43rd value makes the line longer than 256 characters, of which its indentation counts and its name
    // not.
    std::string line = project.substr(project.find("Long: ") + 6);
    // The first value has 5 characters and each further one 6 with its comma: 42 values make 251,
    // which still fits, and 43 make 257.
    EXPECT_EQ(line.find('\n'), 5 + 42 * 6u);
    // Here the comma moves to the next line, behind four spaces, whereas a line of an array ends
    // with it and the next starts with a digit.
    EXPECT_EQ(line.substr(line.find('\n') + 1, 6), "    ,1");
    std::string array = project.substr(project.find("Array: "));
    std::size_t first = array.find('\n') + 1;
    std::size_t second = array.find('\n', first) + 1;
    EXPECT_NEAR(static_cast<double>(second - first), 2049, 20);
    EXPECT_EQ(array.substr(second, 5), "0.125");
}

TEST(ContainerWriter, CompressesLargeArraysOnly) {
    std::vector<float> values(256, 1.5f);
    // 255 floats are 1020 bytes and are stored as they are; 256 are 1024 bytes and are compressed.
    for (int count : {255, 256}) {
        std::string project = WriteProject({"", 7400, true}, [&](FbxIO& io) {
            io.FieldWriteBegin("Array");
            io.FieldWriteArrayF(count, values.data());
            // The second is the first one's copy.
            io.FieldWriteArrayF(count, values.data());
            io.FieldWriteEnd();
        });
        // The type code f follows the name directly, so the search finds both and the 5 skips the
        // name. Each round starts on a type code and moves on by 1 for it, 12 for the header and
        // then the stored bytes.
        std::size_t at = project.find("Arrayf") + 5;
        for (int i = 0; i < 2; i++) {
            // The three numbers are the count of values, 1 for compressed or 0 for plain, and the
            // number of stored bytes. They are copied out because they need not be aligned.
            std::uint32_t header[3];
            std::memcpy(header, project.data() + at + 1, 12);
            EXPECT_EQ(header[0], static_cast<unsigned>(count));
            ASSERT_EQ(header[1], count == 256 ? 1u : 0u);
            if (header[1]) {
                std::vector<float> out(256);
                uLongf size = 1024;
                EXPECT_EQ(uncompress(reinterpret_cast<Bytef*>(out.data()), &size,
                                     reinterpret_cast<const Bytef*>(project.data() + at + 13), header[2]),
                          Z_OK);
                EXPECT_EQ(out, values);
            } else {
                EXPECT_EQ(header[2], 1020u);
            }
            at += 13 + header[2];
        }
    }
}

TEST(ContainerWriter, RefusesMisuse) {
    struct Case {
        std::function<void(FbxIO&)> write;
        int code;
        const char* text;
        bool fbx7 = true;
    };
    static const double values[4] = {};
    auto array = [](int count, const double* data, int size) {
        return [=](FbxIO& io) {
            io.FieldWriteBegin("A");
            io.FieldWriteArrayD(count, data, size);
        };
    };
    // The large sizes test the arithmetic: 32768 * 32769 is 1,073,774,592 entries, which fits in
    // an int although their bytes do not, and 1 << 28 doubles are 2^31 bytes, one more than an int
    // holds. The array has just four entries, so the refusal has to come before the data is read.
    // The name of 256 characters is one longer than its length byte can express.
    const Case cases[] = {
        {[](FbxIO& io) { io.FieldWriteI(1); }, 3, "Write field error : Field not opened"},
        {[](FbxIO& io) { io.FieldWriteBegin("A"), io.FieldWriteBegin("B"); }, 1,
         "Begin Field error: last field not closed"},
        {[](FbxIO& io) { io.FieldWriteC("A", nullptr); }, 3, "Write field error : NULL value"},
        {[](FbxIO& io) { io.FieldWriteR("A", "", -1); }, 3, "Write field error : NULL value"},
        {array(-1, values, 1), 3, "Write Array Count : negative count"},
        {array(1, nullptr, 1), 3, "Write Field Error : NULL pointer received"},
        {array(1, values, 1), 3,
         "Write field error : Arrays are not supported in FBX files versions prior to 7.0", false},
        {array(1, values, 0), 3, "Write Array Error : Size must be at least one"},
        {array(32768, values, 32769), 3,
         "Write Array Error : Attempt to write too many entries in the array"},
        {array(1 << 28, values, 1), 3, "Write Array Error : Attempt to write too many entries in the array"},
        {[](FbxIO& io) { io.FieldWriteI(std::string(256, 'x').c_str(), 1); }, 1,
         "The name of a record is too long"},
        {[](FbxIO& io) { io.FieldWriteBlockEnd(); }, 3, "Write field error : Field not opened"},
    };
    TempFolder folder;
    for (const Case& test : cases) {
        std::string path = folder.Write("scene.fbx", "old");
        FbxStatus status;
        FbxIO io(FbxIO::e64Bit, status);
        ASSERT_TRUE(io.ProjectCreate(path.c_str(), nullptr, true, false));
        io.Fbx7Support(test.fbx7);
        test.write(io);
        EXPECT_EQ(status.GetCode(), test.code) << test.text;
        EXPECT_STREQ(status.GetErrorString(), test.text);
        // The error is remembered: closing fails with the same text and leaves the old file in
        // place.
        EXPECT_FALSE(io.ProjectClose());
        EXPECT_STREQ(status.GetErrorString(), test.text);
        EXPECT_EQ(TempFolder::Read(path), "old");
    }
    FbxStatus status;
    FbxIO io(FbxIO::e64Bit, status);
    io.Fbx7Support(true);
    ASSERT_TRUE(io.ProjectCreate((folder / "scene.fbx").c_str(), nullptr, false, false));
    std::string raw(3000, 'x');
    // In text mode 3000 raw bytes are too many for one value, while the 3 bytes of the layout test
    // are accepted.
    io.FieldWriteR("Raw", raw.data(), 3000);
    EXPECT_STREQ(status.GetErrorString(), "Raw data size too large for current file mode");
}

// ---- Saving.

TEST(ContainerSave, ABlockOfMemoryIsOnlyRoom) {
    constexpr std::size_t kRoom = 100000;
    FbxStatus status;
    FbxIO io(FbxIO::e64Bit, status);
    ASSERT_TRUE(io.ProjectCreate(FbxMalloc(kRoom), kRoom, nullptr, true, false));
    io.FieldWriteI("Main", 1);
    void* block = nullptr;
    std::size_t size = 0;
    // The size handed back is that of the project and not of the room, hence the limit of 2000
    // below. The block is then the test's to free.
    EXPECT_TRUE(io.ProjectClose(&block, &size));
    EXPECT_LT(size, 2000u);
    OpenedProject opened(std::string(static_cast<char*>(block), size), FbxIO::e64Bit);
    EXPECT_EQ(opened.io.FieldReadI("Main"), 1) << opened.status.GetErrorString();
    FbxFree(block);
}

TEST(ContainerSave, NamesTheFile) {
    TempFolder folder;
    // A name without an extension gets .fbx, .tmp and .FBX are accepted as they are, and .obj is
    // kept with .fbx added.
    for (auto [given, made] : {std::pair("scene", "scene.fbx"),
                               {"scene.tmp", "scene.tmp"},
                               {"scene.FBX", "scene.FBX"},
                               {"scene.obj", "scene.obj.fbx"}}) {
        // The first round makes the save remove this folder, so it is asked for again each time;
        // one that is still there is no error.
        std::filesystem::create_directory(folder / "scene.fbd");
        FbxStatus status;
        FbxIO io(FbxIO::e64Bit, status);
        ASSERT_TRUE(io.ProjectCreate((folder / given).c_str(), nullptr, true, false));
        EXPECT_FALSE(std::filesystem::exists(folder / made));
        EXPECT_TRUE(io.ProjectClose());
        EXPECT_TRUE(std::filesystem::exists(folder / made));
        // Only the folder that belongs to the very file goes.
        EXPECT_EQ(std::filesystem::exists(folder / "scene.fbd"), made != std::string("scene.fbx"));
        std::filesystem::remove(folder / made);
    }
}

TEST(ContainerSave, KeepsTheOldFileUnlessAllIsWritten) {
    TempFolder folder;
    std::string path = folder.Write("scene.fbx", "old");
    FbxStatus status;
    // Counting what lies in the folder shows whether a temporary file was left behind.
    auto entries = [&folder] {
        return std::distance(std::filesystem::directory_iterator(folder.Path()),
                             std::filesystem::directory_iterator());
    };
    {
        FbxIO io(FbxIO::e64Bit, status);
        ASSERT_TRUE(io.ProjectCreateEmpty(path.c_str(), nullptr, 7700, true, false));
        // Nothing was written.
    }
    EXPECT_EQ(TempFolder::Read(path), "old");
    {
        FbxIO io(FbxIO::e64Bit, status);
        ASSERT_TRUE(io.ProjectCreate(path.c_str(), nullptr, true, false));
        io.ProjectDiscard();
        io.ProjectClose();
    }
    EXPECT_EQ(TempFolder::Read(path), "old");
    {
        FbxIO io(FbxIO::e64Bit, status);
        ASSERT_TRUE(io.ProjectCreate(path.c_str(), nullptr, true, false));
        // An error that someone else puts into the shared status counts as well: the destructor
        // then drops the project instead of saving it.
        status.SetCode(FbxStatus::eUnknownError);
    }
    EXPECT_EQ(TempFolder::Read(path), "old");
    EXPECT_EQ(entries(), 1);
    {
        // The status still holds the error of the block before, which must not spoil the new
        // project.
        FbxIO io(FbxIO::e64Bit, status);
        ASSERT_TRUE(io.ProjectCreate(path.c_str(), nullptr, true, false));
        EXPECT_EQ(TempFolder::Read(path), "old");
        // The next project ends this one properly.
        ASSERT_TRUE(io.ProjectCreate((folder / "other.fbx").c_str(), nullptr, false, false));
        // The test adds no records of its own, yet the file ends with the footer's last bytes: the
        // second ProjectCreate has finished the first project and put it in place.
        EXPECT_TRUE(TempFolder::Read(path).ends_with("\x8f\x29\x0b"));
    }
    EXPECT_EQ(entries(), 2);
}

TEST(ContainerSave, KeepsTheOldFileWhenTheDiskIsFull) {
    TempFolder folder;
    std::string path = folder.Write("scene.fbx", "old");
    // A limit on the size of files fails a write in the same way.
    auto oldHandler = std::signal(SIGXFSZ, SIG_IGN);
    rlimit oldLimit;
    getrlimit(RLIMIT_FSIZE, &oldLimit);
    // The soft limit alone is lowered, since a process without privileges could not raise its hard
    // limit again.
    rlimit limit{100000, oldLimit.rlim_max};
    for (bool binary : {true, false}) {
        // As text, 50,000 times "123456," are about 350,000 characters, so even a single record is
        // beyond the limit of 100,000 bytes.
        for (int records : {1, 50}) {
            FbxStatus status;
            FbxIO io(FbxIO::e64Bit, status);
            io.Fbx7Support(true);
            ASSERT_TRUE(io.ProjectCreate(path.c_str(), nullptr, binary, false));
            std::vector<int> values(50000, 123456);
            for (int i = 0; i < records; i++) {
                io.FieldWriteBegin("Array");
                io.FieldWriteArrayI(50000, values.data());
                io.FieldWriteEnd();
            }
            // The limit holds for the whole process, so it is set for the flush and the close and
            // lifted again before anything else is written.
            setrlimit(RLIMIT_FSIZE, &limit);
            EXPECT_FALSE(io.ProjectFlush());
            EXPECT_FALSE(io.ProjectClose());
            setrlimit(RLIMIT_FSIZE, &oldLimit);
            EXPECT_STREQ(status.GetErrorString(), "Write error");
            EXPECT_EQ(TempFolder::Read(path), "old");
        }
    }
    // While ignored, the signal let a write beyond the limit return an error; by default it would
    // have ended the process. Later tests get the old handling back.
    std::signal(SIGXFSZ, oldHandler);
}

// A power cut would take what is on its way to the disk, and the old file is gone by then.
TEST(ContainerSave, ReplacesTheOldFileOnceTheNewOneIsOnTheDisk) {
    // Errors are taken from the back, so {EIO, EINTR} is an interrupted flush whose repetition
    // fails. EINTR alone is followed by a real flush and succeeds. EINVAL, the answer for a
    // descriptor that cannot be flushed, does not stop the save.
    const struct {
        std::vector<int> errors;
        bool isSaved;
    } kCases[] = {
        {{EIO}, false}, {{ENOSPC}, false}, {{EIO, EINTR}, false}, {{EINTR}, true}, {{EINVAL}, true}};
    for (const auto& [errors, isSaved] : kCases) {
        SCOPED_TRACE(errors[0]);
        TempFolder folder;
        const std::string path = folder.Write("scene.fbx", "old");
        FbxStatus status;
        FbxIO io(FbxIO::e64Bit, status);
        ASSERT_TRUE(io.ProjectCreate(path.c_str(), nullptr, true, false));
        gFlushErrors = errors;
        EXPECT_EQ(io.ProjectClose(), isSaved);
        // An entry left over would mean that fewer flushes were tried than expected, and it would
        // also hit the next test that saves.
        EXPECT_TRUE(gFlushErrors.empty());
        EXPECT_EQ(status.Error(), !isSaved);
        EXPECT_EQ(TempFolder::Read(path) != "old", isSaved);
        EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.Path()), {}), 1);
    }
}

TEST(ContainerSave, LeavesFoldersAlone) {
    TempFolder folder;
    std::filesystem::create_directory(folder / "models.FBX");
    folder.Write("models.FBX/kept", "kept");
    FbxStatus status;
    FbxIO io(FbxIO::e64Bit, status);
    std::string path = folder / "models.FBX";
    // The extension .FBX is accepted, so the name stays as it is and meets the folder. The refusal
    // comes at creation, before any work is done for nothing.
    EXPECT_FALSE(io.ProjectCreate(path.c_str(), nullptr, true, false));
    EXPECT_EQ(status.GetErrorString(), "Unable to create file " + path);
    EXPECT_EQ(TempFolder::Read(folder / "models.FBX/kept"), "kept");

    // Only what would be opened in the file's place goes.
    status.Clear();
    for (const auto& [content, isUsers] :
         {std::pair("notes.txt", true), {"Project.txt", false}, {"Project.bin", false}}) {
        std::filesystem::create_directory(folder / "walk.fbd");
        folder.Write(std::string("walk.fbd/") + content, "kept");
        ASSERT_TRUE(io.ProjectCreate((folder / "walk.fbx").c_str(), nullptr, true, false));
        EXPECT_TRUE(io.ProjectClose());
        // A walk.fbd with Project.txt or Project.bin is removed by the save, while one that holds
        // notes.txt alone stays.
        EXPECT_EQ(std::filesystem::exists(folder / "walk.fbd"), isUsers) << content;
        std::filesystem::remove_all(folder / "walk.fbd");
    }

    // A link to a folder is not the folder of an earlier version.
    status.Clear();
    // The target is relative to the folder that holds the link. Had the save emptied what the link
    // points to, the file in models.FBX would be gone.
    std::filesystem::create_directory_symlink("models.FBX", folder / "scene.fbd");
    ASSERT_TRUE(io.ProjectCreate((folder / "scene.fbx").c_str(), nullptr, true, false));
    EXPECT_TRUE(io.ProjectClose());
    EXPECT_EQ(TempFolder::Read(folder / "models.FBX/kept"), "kept");
}

TEST(ContainerSave, SwapsATemporaryFile) {
    TempFolder folder;
    FbxStatus status;
    FbxIO io(FbxIO::e64Bit, status);
    std::string name = folder / "scene";
    EXPECT_EQ(io.GetTmpProjectName(name.c_str()), name + ".tmp");
    folder.Write("scene.fbx", "old");
    char message[400] = "";
    // There is no scene.tmp yet, so the renaming fails, and the old file must survive that.
    EXPECT_FALSE(io.SwapFromTmpProject(name.c_str(), message, sizeof message));
    // The 34 characters end with the slash that begins the path; the rest varies with the
    // temporary folder.
    EXPECT_EQ(std::string(message).substr(0, 34), "Failed at renaming the new saved /");
    EXPECT_EQ(TempFolder::Read(name + ".fbx"), "old");
    folder.Write("scene.tmp", "new");
    EXPECT_TRUE(io.SwapFromTmpProject(name.c_str()));
    EXPECT_EQ(TempFolder::Read(name + ".fbx"), "new");
    EXPECT_FALSE(std::filesystem::exists(name + ".tmp"));
}

}  // namespace
}  // namespace fbxsdk
