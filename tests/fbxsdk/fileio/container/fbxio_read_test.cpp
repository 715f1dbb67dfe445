// What the container reads, from its own files and from bytes put together by hand.
#include <algorithm>
#include <cmath>
#include <filesystem>
#include <limits>
#include <memory>
#include <vector>

#include "fbxsdk/base/fbxfile.h"
#include "fbxsdk/base/storedbytes.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "tests/fbxsdk/fileio/container/containertest.h"
#include "tests/support/tempfolder.h"

namespace fbxsdk {
namespace {

// The same record of 16 single values and the same block of arrays go through every kind in
// kProjectKinds. A read takes the next value of the open record, so the read calls must keep the
// order of the write calls; a value added on one side needs its partner on the other.
TEST(ContainerReader, GivesBackWhatWasWritten) {
    std::vector<double> doubles(3000);
    // Sevenths have no finite decimal form, so a project kept as text need not return them bit for
    // bit. The comparison below therefore allows a difference of 1e-12.
    for (std::size_t i = 0; i < doubles.size(); i++)
        doubles[i] = static_cast<double>(i) / 7 - 100;
    const std::int64_t times[] = {46186158000, -1, 0};
    const float floats[] = {0.1f, -1e10f};
    const bool flags[] = {true, false, true};
    const signed char bytes[] = {-1, 2};
    const unsigned short shorts[] = {65535, 1, 2};
    const int grid[] = {1, 2, 0, 3, 4, 0};
    // The length has to be given: the first byte is zero, and a string built from the literal
    // alone would be empty.
    const std::string raw("\0\1\xff raw", 7);
    for (const ProjectKind& kind : kProjectKinds) {
        SCOPED_TRACE(kind.name);
        std::string project = WriteProject(kind, [&](FbxIO& io) {
            io.FieldWriteBegin("Values");
            io.FieldWriteCH('\n');
            io.FieldWriteByte(-2);
            io.FieldWriteUByte(200);
            io.FieldWriteShort(-3);
            io.FieldWriteUShort(65535);
            io.FieldWriteI(-4);
            io.FieldWriteUI(4000000000u);
            io.FieldWriteB(true);
            io.FieldWriteLL(std::int64_t{-5} << 40);
            io.FieldWriteULL(~std::uint64_t{0});
            io.FieldWriteF(1.5f);
            io.FieldWriteD(1.0 / 3);
            io.FieldWriteC("Model::Cube \"1\", {x}: @;\r\n");
            io.FieldWriteC("");
            io.FieldWriteR(raw.data(), static_cast<int>(raw.size()));
            io.FieldWriteT(FbxTime(FbxTime::kTicksPerSecond));
            io.FieldWriteEnd();
            io.FieldWriteBegin("Arrays");
            io.FieldWriteC("block");
            io.FieldWriteBlockBegin();
            io.FieldWriteBegin("D"), io.FieldWriteArrayD(3000, doubles.data()), io.FieldWriteEnd();
            io.FieldWriteBegin("Again"), io.FieldWriteArrayD(3000, doubles.data()), io.FieldWriteEnd();
            io.FieldWriteBegin("LL"), io.FieldWriteArrayLL(3, times), io.FieldWriteEnd();
            io.FieldWriteBegin("F"), io.FieldWriteArrayF(2, floats), io.FieldWriteEnd();
            io.FieldWriteBegin("B"), io.FieldWriteArrayB(3, flags), io.FieldWriteEnd();
            io.FieldWriteBegin("Bytes"), io.FieldWriteArraySBytes(2, bytes), io.FieldWriteEnd();
            io.FieldWriteBegin("Shorts"), io.FieldWriteArrayUShort(3, shorts), io.FieldWriteEnd();
            // Two items of two numbers each, 12 bytes apart. With ints of 4 bytes that skips the
            // third number of each group, so 1, 2, 0, 3, 4, 0 is stored as 1, 2, 3, 4.
            io.FieldWriteBegin("I"), io.FieldWriteArrayI(2, grid, 2, 12), io.FieldWriteEnd();
            io.FieldWriteBegin("None"), io.FieldWriteArrayI(0, nullptr), io.FieldWriteEnd();
            io.FieldWriteBlockEnd();
            io.FieldWriteEnd();
        });
        OpenedProject opened(project, kind.GetType());
        ASSERT_TRUE(opened.opened) << opened.status.GetErrorString();
        FbxIO& io = opened.io;
        EXPECT_EQ(opened.status.GetCode(), 0);
        EXPECT_EQ(io.GetFileVersionNumber(), kind.version);
        EXPECT_EQ(io.IsEncrypted(), kind.encrypted);

        // The record was written as "Values". Finding it as "values" shows that names are compared
        // without regard to case.
        ASSERT_TRUE(io.FieldReadBegin("values"));
        EXPECT_EQ(io.FieldReadGetCount(), 16);
        EXPECT_EQ(io.FieldReadCH(), '\n');
        EXPECT_EQ(io.FieldReadByte(), -2);
        EXPECT_EQ(io.FieldReadUByte(), 200);
        EXPECT_EQ(io.FieldReadShort(), -3);
        EXPECT_EQ(io.FieldReadUShort(), 65535);
        EXPECT_EQ(io.FieldReadI(), -4);
        EXPECT_EQ(io.FieldReadUI(), 4000000000u);
        EXPECT_TRUE(io.FieldReadB());
        EXPECT_EQ(io.FieldReadLL(), std::int64_t{-5} << 40);
        EXPECT_EQ(io.FieldReadULL(), ~std::uint64_t{0});
        EXPECT_EQ(io.FieldReadF(), 1.5f);
        EXPECT_NEAR(io.FieldReadD(), 1.0 / 3, 1e-15);
        EXPECT_STREQ(io.FieldReadC(), "Model::Cube \"1\", {x}: @;\r\n");
        EXPECT_STREQ(io.FieldReadC(), "");
        // Fourteen of the 16 values have been taken; the raw bytes and the time are left.
        EXPECT_EQ(io.FieldReadGetRemain(), 2);
        int size = 0;
        const void* got = io.FieldReadR(&size);
        ASSERT_EQ(size, 7);
        EXPECT_EQ(std::string(static_cast<const char*>(got), 7), raw);
        EXPECT_EQ(io.FieldReadT().Get(), FbxTime::kTicksPerSecond);
        // Reading past the last value is no failure: a number comes back as 0 and a text as an
        // empty string, never as a null pointer.
        EXPECT_EQ(io.FieldReadI(), 0);
        EXPECT_STREQ(io.FieldReadC(), "");
        io.FieldReadEnd();
        // The one record of this name has been read and ended, so a search by name finds no
        // further one.
        EXPECT_FALSE(io.FieldReadBegin("Values"));

        ASSERT_TRUE(io.FieldReadBegin("Arrays"));
        ASSERT_TRUE(io.FieldReadBlockBegin());
        int count = 0;
        // Keeps the address of the array from "D" while "Again" is read, to see that the second
        // read doesn't overwrite or release the first.
        const double* first = nullptr;
        for (const char* name : {"D", "Again"}) {
            ASSERT_TRUE(io.FieldReadBegin(name));
            const double* array = io.FieldReadArrayD(count);
            ASSERT_EQ(count, 3000);
            for (int i = 0; i < count; i++)
                ASSERT_NEAR(array[i], doubles[static_cast<std::size_t>(i)], 1e-12);
            io.FieldReadEnd();
            // The first array stays while its list does.
            EXPECT_EQ(first ? first[2999] : array[2999], array[2999]);
            first = array;
        }
        // The null pointer carries no data. Its type picks the overload of FieldReadArray, so that
        // one lambda serves several element types.
        auto expect = [&]<typename T>(const char* name, const std::vector<T>& expected) {
            ASSERT_TRUE(io.FieldReadBegin(name));
            const T* array = io.FieldReadArray(count, static_cast<const T*>(nullptr));
            EXPECT_EQ(std::vector<T>(array, array + count), expected) << name;
            io.FieldReadEnd();
        };
        expect("LL", std::vector<std::int64_t>(times, times + 3));
        expect("F", std::vector<float>(floats, floats + 2));
        // This record is left without FieldReadEnd. The next FieldReadBegin, for "Bytes", still
        // searches the same block.
        ASSERT_TRUE(io.FieldReadBegin("B"));
        const bool* gotFlags = io.FieldReadArrayB(count);
        ASSERT_EQ(count, 3);
        EXPECT_TRUE(gotFlags[0] && !gotFlags[1] && gotFlags[2]);
        expect("Bytes", std::vector<signed char>(bytes, bytes + 2));
        expect("Shorts", std::vector<unsigned short>(shorts, shorts + 3));
        expect("I", std::vector<int>{1, 2, 3, 4});
        expect("None", std::vector<int>());
        io.FieldReadBlockEnd();
        io.FieldReadEnd();
    }
}

// Records of one block are grouped by name: "Model" and "model" are one name with two records. An
// index of a name and an index of a record within that name are therefore different things, and
// both are used below.
TEST(ContainerReader, GroupsRecordsByName) {
    for (const ProjectKind& kind : kProjectKinds) {
        SCOPED_TRACE(kind.name);
        OpenedProject opened(WriteProject(kind,
                                          [](FbxIO& io) {
                                              io.FieldWriteBegin("All");
                                              io.FieldWriteBlockBegin();
                                              io.FieldWriteI("Model", 1);
                                              io.FieldWriteI("Geometry", 2);
                                              io.FieldWriteI("model", 3);
                                              io.FieldWriteBegin("Empty");
                                              io.FieldWriteBlockBegin();
                                              io.FieldWriteBlockEnd();
                                              io.FieldWriteEnd();
                                              io.FieldWriteBlockEnd();
                                              io.FieldWriteEnd();
                                          }),
                             kind.GetType());
        FbxIO& io = opened.io;
        ASSERT_TRUE(io.FieldReadBegin("All"));
        EXPECT_TRUE(io.FieldReadIsBlock());
        ASSERT_TRUE(io.FieldReadBlockBegin());
        // Four records were written, but they have three names.
        ASSERT_EQ(io.FieldGetCount(), 3);
        // The names come in alphabetical order and not in the order of writing, which was Model,
        // Geometry, Empty. An index past the last name gives an empty string.
        EXPECT_STREQ(io.FieldGetName(0), "Empty");
        EXPECT_STREQ(io.FieldGetName(1), "Geometry");
        EXPECT_STREQ(io.FieldGetName(2), "Model");
        EXPECT_STREQ(io.FieldGetName(3), "");
        EXPECT_EQ(io.FieldGetInstanceCount("MODEL"), 2);

        // The second round shows that FieldReadResetPosition makes the records that were used up
        // available again; without it the first read of round two would return the default of 100.
        for (int round = 0; round < 2; round++) {
            // This takes the first "Model" whole, so the FieldReadBegin that follows stands at the
            // second one, with the value 3.
            EXPECT_EQ(io.FieldReadI("Model", 100), 1);
            ASSERT_TRUE(io.FieldReadBegin("Model"));
            EXPECT_EQ(io.FieldReadI(), 3);
            // Without an end in between the same record begins again.
            ASSERT_TRUE(io.FieldReadBegin("Model"));
            EXPECT_EQ(io.FieldReadI(), 3);
            io.FieldReadEnd();
            // Both records have been read by now, so the default comes back.
            EXPECT_EQ(io.FieldReadI("Model", 100), 100);
            io.FieldReadResetPosition();
        }
        // With an index the position reached by earlier reads doesn't matter. Index 1 is the
        // second "Model"; index 2 would be a third one and fails.
        EXPECT_TRUE(io.FieldReadBegin("Model", 1));
        EXPECT_EQ(io.FieldReadI(), 3);
        EXPECT_FALSE(io.FieldReadBegin("Model", 2));
        // Here the first number is the index of the name: 1 is "Geometry" in the sorted order, and
        // its first record holds 2.
        EXPECT_TRUE(io.FieldReadBegin(1, 0));
        EXPECT_EQ(io.FieldReadI(), 2);
        // "Geometry" was written without a block. The failed call must not change the level, or
        // the search for "Empty" below would look in the wrong place.
        EXPECT_FALSE(io.FieldReadBlockBegin());

        ASSERT_TRUE(io.FieldReadBegin("Empty"));
        // A block without records can still be entered, and then has to be left like any other.
        ASSERT_TRUE(io.FieldReadBlockBegin());
        EXPECT_EQ(io.FieldGetCount(), 0);
        EXPECT_EQ(io.FieldReadGetType(), 'S');
        // Two blocks are open, "Empty" and "All", but three are ended. The surplus call must leave
        // the reader at the top level, where "All" is found again.
        io.FieldReadBlockEnd();
        io.FieldReadBlockEnd();
        io.FieldReadBlockEnd();
        EXPECT_EQ(io.FieldGetInstanceCount("All"), 1);

        double defaults[3] = {1, 2, 3}, values[3] = {7, 7, 7};
        // Without defaults a missing record leaves the caller's numbers as they were, here 7. With
        // defaults these are copied in.
        io.FieldRead3D("None", values);
        EXPECT_EQ(values[0], 7);
        io.FieldRead3D("None", values, defaults);
        EXPECT_EQ(values[2], 3);
    }
}

// The unit of a stored time depends on the version of the file: one second is 46186158000 in
// version 7700 and 141120000 in 7600. FieldReadT must give the same time for both, while
// FieldReadLL shows the number as it was stored.
TEST(ContainerReader, ReadsTimesByVersion) {
    for (auto [version, ticks] : {std::pair(7700, 46186158000), {7600, 141120000}}) {
        std::string project = WriteProject({"", version, true}, [](FbxIO& io) {
            io.FieldWriteT("Time", FbxTime(FbxTime::kTicksPerSecond));
            io.FieldWriteD("Seconds", 1.5);
        });
        OpenedProject opened(project, FbxIO::e64Bit);
        EXPECT_EQ(opened.io.FieldReadLL("Time"), ticks);
        // The line above has used up the only "Time" record, so the position is reset before it is
        // read again.
        opened.io.FieldReadResetPosition();
        EXPECT_EQ(opened.io.FieldReadT("Time").Get(), 141120000);
        // A double is taken as seconds: 1.5 times 141120000 is 211680000.
        EXPECT_EQ(opened.io.FieldReadT("Seconds").Get(), 211680000);
    }
}

// ---- ASCII files of other hands.

std::unique_ptr<OpenedProject> OpenText(const std::string& text,
                                        const char* header = "; FBX 6.1.0 project file\n") {
    // The header is put in front so that a test need only state its records.
    return std::make_unique<OpenedProject>(header + text, FbxIO::e32Bit);
}

// Numbers go straight to where they are kept, whether they stand in an array or one by one.
TEST(ContainerReader, PutsNumbersIntoTheirPlaces) {
    constexpr int kCount = 4000;
    // One number more than 4000 items of three need, for the case with a number too many.
    std::vector<double> numbers(kCount * 3 + 1);
    // These are multiples of 1/8, which a double holds exactly and which have a short decimal
    // form. That is why the comparisons below can ask for equality even where the numbers were
    // stored as text.
    for (std::size_t i = 0; i < numbers.size(); i++)
        numbers[i] = static_cast<double>(i % 977) / 8 - 3;
    const bool flags[] = {true, false, true};
    const auto write = [&](FbxIO& io, int count) {
        // The same numbers are stored once as an array and once as a run of single values, so that
        // both ways of storing can be read by the same calls.
        io.FieldWriteBegin("Array"), io.FieldWriteArrayD(count, numbers.data()), io.FieldWriteEnd();
        io.FieldWriteBegin("Single"), io.FieldWriteDn(numbers.data(), static_cast<unsigned>(count)),
            io.FieldWriteEnd();
        io.FieldWriteBegin("Flags"), io.FieldWriteArrayB(3, flags), io.FieldWriteEnd();
        io.FieldWriteBegin("Whole"), io.FieldWriteI(4), io.FieldWriteI(5), io.FieldWriteEnd();
    };
    for (const ProjectKind& kind : kProjectKinds) {
        // Short and long arrays, and one with a number too many.
        for (int itemCount : {0, 3, kCount, -kCount}) {
            // The negative count is only a mark. For -4000 the items stay 4000, but 12001 numbers
            // are written instead of 12000.
            SCOPED_TRACE(kind.name + std::to_string(itemCount));
            const int count = std::abs(itemCount);
            const int written = count * 3 + (itemCount < 0);
            OpenedProject opened(WriteProject(kind, [&](FbxIO& io) { write(io, written); }), kind.GetType());
            FbxIO& io = opened.io;
            for (const char* name : {"Array", "Single"}) {
                for (FbxIO::EGaps gaps : {FbxIO::eKeepGaps, FbxIO::eClearGaps}) {
                    // Index 0 is given because the record is read several times over; a search by
                    // name alone would look for a further one.
                    ASSERT_TRUE(io.FieldReadBegin(name, 0));
                    ASSERT_EQ(io.FieldReadGetNumberCount<double>(), written);
                    std::vector<double> places(static_cast<std::size_t>(count) * 4, 7);
                    // Items of three doubles go to places 32 bytes apart, which is four doubles,
                    // so the fourth is a gap. The call succeeds when the record holds more numbers
                    // than asked for, and also for no items at all.
                    ASSERT_TRUE(io.FieldReadNumbers(places.data(), count, 3, 32, gaps));
                    // Place 5 belongs to item 1 and is its number 1, so it must hold numbers[4].
                    // Places 3, 7, 11 and so on are gaps: they keep the 7 from above or become 0,
                    // the one behind the last item included.
                    for (std::size_t i = 0; i < places.size(); i++) {
                        const double gap = gaps == FbxIO::eClearGaps ? 0 : 7;
                        ASSERT_EQ(places[i], i % 4 == 3 ? gap : numbers[i / 4 * 3 + i % 4]) << i;
                    }
                }
                ASSERT_TRUE(io.FieldReadBegin(name, 0));
                std::vector<double> packed(static_cast<std::size_t>(written));
                EXPECT_TRUE(io.FieldReadNumbers(packed.data(), written));
                EXPECT_TRUE(std::equal(packed.begin(), packed.end(), numbers.begin()));
                ASSERT_TRUE(io.FieldReadBegin(name, 0));
                // Asking for a single number more than there are must fail, rather than fill only
                // part of the places.
                EXPECT_FALSE(io.FieldReadNumbers(packed.data(), written + 1));
            }
            bool readFlags[3] = {};
            ASSERT_TRUE(io.FieldReadBegin("Flags"));
            EXPECT_TRUE(io.FieldReadNumbers(readFlags, 3));
            EXPECT_TRUE(std::equal(flags, flags + 3, readFlags));
            int whole[2] = {};
            ASSERT_TRUE(io.FieldReadBegin("Whole"));
            // Two single values count as two numbers, just as an array of two would.
            EXPECT_EQ(io.FieldReadGetNumberCount<int>(), 2);
            EXPECT_TRUE(io.FieldReadNumbers(whole, 2));
            EXPECT_EQ(whole[1], 5);
            // Only the binary kinds go on. There an array of flags offers no numbers to someone
            // who asks for ints, although it can be read as bools above.
            if (!kind.binary) continue;
            // Bytes may be anything.
            ASSERT_TRUE(io.FieldReadBegin("Flags", 0));
            EXPECT_EQ(io.FieldReadGetNumberCount<int>(), 0);
            EXPECT_FALSE(io.FieldReadNumbers(whole, 1));
        }
    }
}

TEST(AsciiReader, TakesAnyLayout) {
    std::string longText(10000, ' ');
    // Eight characters replace eight, so the length stays 10000. In the middle of a quoted text,
    // the signs that elsewhere begin a comment, a block or a name must have no effect.
    longText.replace(5000, 8, "  ;{ x: ");
    auto opened = OpenText(
        "; comment with \" and {\n"
        "  Plain:1,2 ,\n  3\r\n"
        "\t;: 4\n"
        "My Node: \"a\" , \"b{,}\",, \"\" {\r"
        "   Inner: { ; comment }\n  Deep: { } } Behind: 5\r }\n"
        "\"Quoted Name\": T, -1.5e3, +7\n"
        "Wrong: 27@ 8\n"
        "Last: \"" +
        longText + "\", 9");
    ASSERT_TRUE(opened->opened);
    FbxIO& io = opened->io;
    ASSERT_TRUE(io.FieldReadBegin("Plain"));
    // The line break after the comma doesn't end the record, so 3 is its third value. The line
    // that follows is a comment in spite of its colon.
    EXPECT_EQ(io.FieldReadGetCount(), 3);
    io.FieldReadI();
    io.FieldReadI();
    EXPECT_EQ(io.FieldReadI(), 3);
    ASSERT_TRUE(io.FieldReadBegin("My Node"));
    // Two commas in a row add no value, whereas the quoted empty text does count as one.
    EXPECT_EQ(io.FieldReadGetCount(), 3);
    EXPECT_STREQ(io.FieldReadC(), "a");
    EXPECT_STREQ(io.FieldReadC(), "b{,}");
    EXPECT_STREQ(io.FieldReadC(), "");
    ASSERT_TRUE(io.FieldReadBlockBegin());
    // "Behind" stands on the line where the block of "Inner" is closed, and it is read first: the
    // order in the text doesn't bind the reader.
    EXPECT_EQ(io.FieldReadI("Behind"), 5);
    ASSERT_TRUE(io.FieldReadBegin("Inner"));
    ASSERT_TRUE(io.FieldReadBlockBegin());
    // The brace in the comment doesn't close "Inner", so "Deep" is still inside it.
    EXPECT_EQ(io.FieldGetCount(), 1);
    io.FieldReadBlockEnd();
    io.FieldReadBlockEnd();
    ASSERT_TRUE(io.FieldReadBegin("Quoted Name"));
    EXPECT_EQ(io.FieldReadCH(), 'T');
    EXPECT_EQ(io.FieldReadD(), -1500);
    EXPECT_EQ(io.FieldReadI(), 7);
    ASSERT_TRUE(io.FieldReadBegin("Wrong"));
    EXPECT_FALSE(io.FieldReadIsBlock());
    // The number ends at the first character that can't belong to it, so "27@" gives 27 and the
    // record remains usable.
    EXPECT_EQ(io.FieldReadI(), 27);
    ASSERT_TRUE(io.FieldReadBegin("Last"));
    EXPECT_EQ(io.FieldReadC(), longText);
    // The text ends right behind this 9, without a line break, and the value must still be
    // complete.
    EXPECT_EQ(io.FieldReadI(), 9);
}

// Old files hold their arrays as runs of single values.
TEST(AsciiReader, ReadsRunsOfNumbersInAnyLayout) {
    // Every run has five values and differs in what separates them: commas, spaces, tabs, line
    // breaks, or a comment in between. The fourth is never a number and reads as 0. In the last
    // run "1.0.7" gives 1 and "2e" gives 2.
    for (const char* run : {"1,2,3,x4,5", "1,2\n\t\t,3, x4,\r\n5", " 1 2\v3,,x4 ,5,", "\n1\n2\n3\n-\n5 ",
                            "1,2\n; 7, 8\n,3,+,5", "1,2,\"3\",_4,5", "1.0.7,2e,3@*4,5"}) {
        // The run must stop before the name of the next record, even where it ends in a comma or
        // the name contains a space; otherwise the name would be counted as a sixth value.
        for (const char* behind : {"\nMy Node: 6\n", "\n\"My Node\" : 6", " { } My Node: 6"}) {
            const std::string text = std::string(run) + behind;
            SCOPED_TRACE(text);
            auto opened = OpenText("Run:" + text);
            FbxIO& io = opened->io;
            ASSERT_TRUE(io.FieldReadBegin("Run"));
            ASSERT_EQ(io.FieldReadGetCount(), 5);
            // One value alone, three at once and the last as a text: the calls share one position
            // in the record, so each goes on where the one before it stopped.
            EXPECT_EQ(io.FieldReadI(), 1);
            double numbers[3];
            ASSERT_TRUE(io.FieldReadNumbers(numbers, 3));
            EXPECT_EQ(std::vector<double>(numbers, numbers + 3), std::vector<double>({2, 3, 0}));
            EXPECT_EQ(io.FieldReadGetRemain(), 1);
            EXPECT_STREQ(io.FieldReadC(), "5");
            EXPECT_EQ(io.FieldReadI("My Node"), 6);
        }
    }
}

// Numbers out of range are brought to a defined result instead of being refused, and the result
// depends on the type that is asked for.
TEST(AsciiReader, ConvertsNumbersOfAnySize) {
    auto opened = OpenText(
        "I: -1, 4294967297, 99999999999999999999, x\n"
        "D: 1e400, -1e400, 1e-400, 1e-310, 0.5, -0.0000001E-320, nan\n"
        "F: 1e-38, 1e39\n");
    FbxIO& io = opened->io;
    io.FieldReadBegin("I");
    // For 32 bits the low part of the number is kept: -1 becomes 4294967295, and 4294967297, which
    // is 2 to the 32nd plus 1, becomes 1. For 64 bits a number that is too large stops at the
    // highest value.
    EXPECT_EQ(io.FieldReadUI(), 4294967295u);
    EXPECT_EQ(io.FieldReadI(), 1);
    EXPECT_EQ(io.FieldReadLL(), std::numeric_limits<std::int64_t>::max());
    EXPECT_EQ(io.FieldReadI(), 0);
    io.FieldReadBegin("D");
    constexpr double kInfinity = std::numeric_limits<double>::infinity();
    // Too large gives infinity with its sign, too small gives 0. That includes 1e-310, which a
    // double could still hold with reduced precision.
    for (double expected : {kInfinity, -kInfinity, 0.0, 0.0, 0.5, 0.0})
        EXPECT_EQ(io.FieldReadD(), expected);
    EXPECT_TRUE(std::isnan(io.FieldReadD()));
    io.FieldReadBegin("F");
    // 1e-38 lies just below the smallest float of full precision, about 1.18e-38, and becomes 0 as
    // well.
    EXPECT_EQ(io.FieldReadF(), 0);
    EXPECT_EQ(io.FieldReadF(), std::numeric_limits<float>::infinity());
}

// The number behind the star promises how many values the block holds. If they don't match, the
// array comes back empty and the file is marked as damaged.
TEST(AsciiReader, RefusesArraysThatLieAboutTheirSize) {
    struct Case {
        const char* text;
        int count;
        // Stays false where a result of 0 is no sign of damage: a star without a number, an array
        // of length 0, or a quoted "*3", which is a text.
        bool isDamaged = false;
    };
    for (auto [text, count, isDamaged] : {Case{"*3 { a: 1,2,3 }", 3},
                                          {"*3 {\n a: 1,\n2\n,3\n}", 3},
                                          {"*3 { a: 1,2 }", 0, true},
                                          {"*3 { a: 1,2,3,4 }", 0, true},
                                          {"*3 { a: 1 b: 2,3 }", 0, true},
                                          {"*3", 0, true},
                                          {"* { a: 1 }", 0},
                                          {"*0 { }", 0},
                                          {"*4000000000 { a: 1 }", 0, true},
                                          {"*99999999999999999999999 { a: 1 }", 0, true},
                                          {"*1 { a: { } }", 0, true},
                                          {"\"*3\" { a: 1,2,3 }", 0},
                                          {"*2 { a: 1.5,2.5 }", 2}}) {
        auto opened = OpenText(std::string("Array: ") + text);
        // Begins at a value that no case expects, so that a call which fails without setting the
        // count is noticed.
        int got = -1;
        ASSERT_TRUE(opened->io.FieldReadBegin("Array"));
        opened->io.FieldReadArrayI(got);
        EXPECT_EQ(got, count) << text;
        EXPECT_EQ(opened->io.HasDamage(), isDamaged) << text;
    }
}

// Saving what is left of it would destroy the rest.
TEST(AsciiReader, RefusesATextThatWasCut) {
    const std::string text =
        "; FBX 7.4.0 project file\nObjects: {\n\tModel: 1, \"a { b\" {\n\t\tVersion: 232\n\t}\n}\n";
    // The cuts start just behind the first brace, since a shorter text has no open block to give
    // it away. Some fall inside the quoted text, whose brace must not count, and the longest still
    // lacks the last closing brace.
    for (std::size_t size = text.find('{') + 1; size < text.size() - 2; ++size) {
        OpenedProject opened(text.substr(0, size), FbxIO::e32Bit);
        EXPECT_FALSE(opened.opened) << size;
        EXPECT_STREQ(opened.status.GetErrorString(), "File is corrupted ");
    }
    EXPECT_TRUE(OpenedProject(text, FbxIO::e32Bit).opened);
}

// All that follows a brace too many would be lost.
TEST(AsciiReader, RefusesABlockThatIsClosedTooEarly) {
    const std::string header = "; FBX 7.4.0 project file\n";
    // In both texts a record follows the surplus brace, in the second one only after further
    // braces and comments.
    for (const char* text : {"A: {\n}\n}\nB: 1\n", "A: {\n}\n} ; twice\n}\n; B\nB: {\n}\n"})
        EXPECT_FALSE(OpenedProject(header + text, FbxIO::e32Bit).opened) << text;
    // With nothing but spaces, comments and more braces behind it, a surplus brace costs no data,
    // and the file is accepted.
    for (const char* text : {"A: {\n}\n}\n", "A: {\n}\n}\n\n } ; the end\n; of it\n"})
        EXPECT_TRUE(OpenedProject(header + text, FbxIO::e32Bit).opened) << text;
}

// Time must not grow with the square of the size.
TEST(AsciiReader, CopesWithHostileText) {
    for (const std::string& piece :
         {std::string("1 "), std::string("a:{"), std::string("\"\n"), std::string("} {"),
          std::string("a: \" "), std::string(" \n;"), std::string("x:"), std::string("1,\n;\n")}) {
        std::string text;
        // A short piece is repeated up to 300000 characters. "a:{" for example becomes 100000
        // blocks inside each other, which the closing braces appended below then balance.
        while (text.size() < 300000)
            text += piece;
        // An open block would be refused at once.
        text.append(static_cast<std::size_t>(std::count(text.begin(), text.end(), '{')), '}');
        auto opened = OpenText(text);
        FbxIO& io = opened->io;
        // Goes at most three levels down, by the first record of the first name. What it finds is
        // of no interest; the test is that reading such texts comes to an end.
        for (int i = 0; i < 3 && io.FieldReadBegin(0, 0) && io.FieldReadBlockBegin(); i++) {
        }
        SUCCEED();
    }
}

TEST(AsciiReader, PassesOverWhatComesBeforeTheText) {
    // The three bytes in front are the UTF-8 byte order mark. The brace in the header line is part
    // of a comment, so it must not open a block.
    OpenedProject opened("\xEF\xBB\xBF; FBX 7.4.0 project file {\nMain: 1\n", FbxIO::e32Bit);
    ASSERT_TRUE(opened.opened);
    EXPECT_EQ(opened.io.FieldGetCount(), 1);
    EXPECT_EQ(opened.io.FieldReadI("Main"), 1);
}

// ---- Headers.

TEST(FileHeader, TellsTheVersion) {
    std::string old = "; " + std::string(kOldProductWord) + " 4.5 project file\n";
    struct Case {
        std::string line;
        // 0 stands for a header that has to be refused.
        int version;
    };
    // Major, minor and revision make one number: 7.3.1 gives 7 * 1000 + 3 * 100 + 1 = 7301. The
    // line with the old product word counts differently, as 4.5 gives 4050. Blank lines in front
    // are passed over, but the line itself must be complete up to "file".
    for (const Case& test : {Case{old, 4050},
                             {"; FBX 6.1.0 project file\n", 6100},
                             {"; FBX 7.4 project file\r\n", 7400},
                             {"; FBX 7.3.1 PROJECT File and more\n", 7301},
                             {"\xEF\xBB\xBF; FBX 7.4.0 project file\n", 7400},
                             {std::string(200, '\n') + " \r\n; FBX 7.4.0 project file\n", 7400},
                             {std::string(200, '\n'), 0},
                             {"# FBX 6.1.0 project file\n", 0},
                             {"", 0},
                             {"; FBX 6,1 project file\n", 0},
                             {"; FBX 6.1.0 project fil", 0}}) {
        OpenedProject opened(test.line, FbxIO::e32Bit);
        EXPECT_EQ(opened.opened, test.version != 0) << test.line;
        if (test.version)
            EXPECT_EQ(opened.io.GetFileVersionNumber(), test.version);
        else
            EXPECT_STREQ(opened.status.GetErrorString(), "File is corrupted ");
    }
}

TEST(FileHeader, CarriesItsInformation) {
    for (bool binary : {false, true}) {
        TempFolder folder;
        std::string path = folder / "scene.fbx";
        FbxIOFileHeaderInfo info;
        info.mFileVersion = 7500;
        info.mDefaultRenderResolution.mIsOK = true;
        info.mDefaultRenderResolution.mCameraName = "Camera";
        info.mDefaultRenderResolution.mResolutionMode = "Fixed";
        info.mDefaultRenderResolution.mResolutionW = 640;
        FbxStatus status;
        FbxIO io(FbxIO::e64Bit, status);
        io.Fbx7Support(true);
        ASSERT_TRUE(io.ProjectCreate(path.c_str(), nullptr, binary, false, &info));
        ASSERT_TRUE(io.ProjectClose());

        // Cleared so that the values checked below can only come from the file and not from what
        // was set before writing.
        info.Reset();
        ASSERT_TRUE(io.ProjectOpen(path.c_str(), nullptr, false, true, &info));
        EXPECT_EQ(info.mFileVersion, 7500);
        EXPECT_TRUE(info.mDefaultRenderResolution.mIsOK);
        EXPECT_STREQ(info.mDefaultRenderResolution.mCameraName, "Camera");
        EXPECT_EQ(info.mDefaultRenderResolution.mResolutionW, 640);
        EXPECT_TRUE(info.mCreationTimeStampPresent);
        EXPECT_GT(info.mCreationTimeStamp.mYear, 2000);
        EXPECT_STREQ(info.mCreator, "FBX SDK/FBX Plugins version 2020.0.1");
        EXPECT_STREQ(io.GetFilename(), "scene.fbx");
        EXPECT_EQ(io.GetFullPath("a/b"), folder / "a/b");
    }
}

// Files below version 7500 belong to the 32-bit type and files from 7500 on to the 64-bit type.
TEST(FileHeader, GatesByVersionAndWidth) {
    std::string narrow = WriteProject({"", 7400, true}, [](FbxIO&) {});
    std::string wide = WriteProject({"", 7500, true}, [](FbxIO&) {});
    for (auto [bytes, type] : {std::pair(narrow, FbxIO::e64Bit), {wide, FbxIO::e32Bit}}) {
        OpenedProject opened(bytes, type);
        EXPECT_FALSE(opened.opened);
        // The wrong width makes the call fail without setting an error code, so a caller can't
        // rely on the status alone.
        EXPECT_EQ(opened.status.GetCode(), 0);
    }
    {
        OpenedProject opened("; FBX 8.0.0 project file\n", FbxIO::e64Bit);
        EXPECT_EQ(opened.status.GetCode(), 6);
        EXPECT_STREQ(opened.status.GetErrorString(),
                     "FBX file version 8.0.0 is not supported in this product");
        // The version can be asked for even though the file was refused.
        EXPECT_EQ(opened.io.ProjectGetSectionVersion(0), 8000);
    }
    FbxStatus status;
    // Fbx7Support isn't called here. The width fits the 7400 file, so its refusal with code 6
    // comes from the missing support.
    FbxIO io(FbxIO::e32Bit, status);
    EXPECT_FALSE(io.ProjectOpen(narrow.data(), static_cast<unsigned>(narrow.size()), nullptr));
    EXPECT_EQ(status.GetCode(), 6);
    EXPECT_FALSE(io.ProjectOpen("/nowhere/x.fbx", nullptr));
    EXPECT_STREQ(status.GetErrorString(), "Unable to open file /nowhere/x.fbx");
}

// A version that can't be written is replaced by one that can, and ProjectCreate reports the
// choice through the same info. 7000 becomes 7100, while 7450 and 0 become 7700.
TEST(FileHeader, WritesTheVersionsItKnows) {
    struct Case {
        int asked;
        int written;
        // The number at the start of the file can differ from the version: a 5800 file says 3000
        // there.
        int inHeader;
    };
    for (auto [asked, written, inHeader] : {Case{7000, 7100, 7100},
                                            {7450, 7700, 7700},
                                            {0, 7700, 7700},
                                            {5800, 5800, 3000},
                                            {6100, 6100, 6100}}) {
        FbxIO::BinaryType type = written >= 7500 ? FbxIO::e64Bit : FbxIO::e32Bit;
        FbxStatus status;
        FbxIO io(type, status);
        io.Fbx7Support(true);
        FbxIOFileHeaderInfo info;
        info.mFileVersion = asked;
        ASSERT_TRUE(io.ProjectCreate(FbxMalloc(1), 0, nullptr, true, false, &info));
        EXPECT_EQ(info.mFileVersion, written);
        void* block;
        std::size_t size;
        // ProjectClose hands over the finished block, and the caller has to release it with
        // FbxFree.
        ASSERT_TRUE(io.ProjectClose(&block, &size));
        std::string project(static_cast<char*>(block), size);
        FbxFree(block);
        int number;
        // Copied byte by byte, because an offset of 23 isn't aligned for an int.
        std::memcpy(&number, project.data() + 23, 4);
        EXPECT_EQ(number, inHeader);
        OpenedProject opened(project, type);
        EXPECT_EQ(opened.io.GetFileVersionNumber(), written);

        // The header extension has the last word, unless it says nothing.
        project.replace(project.find("FBXVersion"), 10, "FBXvorsion");
        // The changed name is as long as the old one, so no offset in the file moves. With the
        // record out of reach the header number decides, and the 5800 file now reads as 3000.
        EXPECT_EQ(OpenedProject(project, type).io.GetFileVersionNumber(), inHeader);
    }
    // An encrypted ASCII file is an ASCII file.
    OpenedProject opened(WriteProject({"", 7700, false, true}, [](FbxIO&) {}), FbxIO::e64Bit);
    EXPECT_TRUE(opened.opened);
    EXPECT_FALSE(opened.io.IsEncrypted());
}

TEST(FileHeader, KeepsTheCreationTime) {
    FbxStatus status;
    FbxIO io(FbxIO::e64Bit, status);
    // Each part is brought into its range: month 0 becomes 1, day 40 becomes 31, hour 25 becomes
    // 23, and 1500 milliseconds become 999. The sign in front of the year is dropped.
    io.SetCreationTime("-5-0-40 25:61:61:1500");
    EXPECT_STREQ(io.GetCreationTime(), "0005-01-31 23:59:59:999");
    EXPECT_EQ(io.GetMangledCreationTime().GetLen(), 16u);
    // Missing parts of the time come out as their highest values.
    io.SetCreationTime("2020-02-03");
    EXPECT_STREQ(io.GetCreationTime(), "2020-02-03 23:59:59:999");
}

// A name must match exactly, in case and in length. Anything unknown gives -1, and so does a null
// pointer.
TEST(FileHeader, KnowsTheVersionNames) {
    EXPECT_EQ(FbxFileVersionStrToInt("FBX202000"), 202000);
    EXPECT_EQ(FbxFileVersionStrToInt("FBX200508_MB70"), 2005);
    for (const char* unknown : {"fbx202000", "", "FBX2020000"})
        EXPECT_EQ(FbxFileVersionStrToInt(unknown), -1);
    EXPECT_EQ(FbxFileVersionStrToInt(nullptr), -1);
}

// ---- Sections.

TEST(Sections, AreAppendedAndReplaced) {
    std::string project = WriteProject({"", 7700, true}, [](FbxIO& io) {
        io.FieldWriteI("Main", 1);
        // The main section has to be closed before an extension section can be begun, and each of
        // those has to be closed before the next.
        ASSERT_TRUE(io.ProjectCloseSection());
        for (int i = 0; i < 2; i++) {
            ASSERT_TRUE(io.ProjectCreateExtensionSection(false));
            io.FieldWriteI("Extension", i);
            ASSERT_TRUE(io.ProjectCloseSection());
        }
    });
    char* block = static_cast<char*>(FbxMalloc(project.size()));
    std::copy(project.begin(), project.end(), block);
    FbxStatus status;
    FbxIO io(FbxIO::e64Bit, status);
    SetUp7(io);
    // No section is open after this call, which is what lets the test choose one itself.
    ASSERT_TRUE(io.ProjectOpen(block, static_cast<unsigned>(project.size()), nullptr, false, false));
    ASSERT_EQ(io.ProjectGetExtensionSectionCount(), 2);
    EXPECT_EQ(io.ProjectGetSectionVersion(-1), 0);
    // Section 0 is the main one and the two extensions are 1 and 2, so 3 is the first number
    // without a section.
    EXPECT_EQ(io.ProjectGetSectionVersion(3), 0);
    // Here the extensions are counted from 0, unlike the numbers of ProjectGetSectionVersion; 1 is
    // the second extension.
    ASSERT_TRUE(io.ProjectOpenExtensionSection(1));
    EXPECT_EQ(io.FieldReadI("Extension", -1), 1);
    // Only one section can be open at a time. The refused call leaves the open one to be closed as
    // usual.
    EXPECT_FALSE(io.ProjectOpenMainSection());
    io.ProjectCloseSection();
    EXPECT_EQ(io.FieldReadI("Extension", -1), -1);
    ASSERT_TRUE(io.ProjectOpenMainSection());
    EXPECT_EQ(io.FieldReadI("Main"), 1);
    io.ProjectCloseSection();

    // With true the new section takes the place of the last one: the count stays at 2, and
    // extension 1 now holds 7 instead of 1.
    ASSERT_TRUE(io.ProjectCreateExtensionSection(true));
    io.FieldWriteI("Extension", 7);
    ASSERT_TRUE(io.ProjectCloseSection());
    ASSERT_TRUE(io.ProjectOpenExtensionSection(1)) << status.GetErrorString();
    EXPECT_EQ(io.FieldReadI("Extension"), 7);
    void* address;
    std::size_t size;
    // The project comes back at the address given here, and this is the one that is released at
    // the end, not `block`.
    ASSERT_TRUE(io.ProjectClose(&address, &size));
    OpenedProject opened(std::string(static_cast<char*>(address), size), FbxIO::e64Bit);
    EXPECT_EQ(opened.io.ProjectGetExtensionSectionCount(), 2);
    EXPECT_EQ(opened.io.FieldReadI("Main"), 1);
    EXPECT_FALSE(opened.io.ProjectCreateExtensionSection(false));
    FbxFree(address);
}

// The length in a footer says where its section starts, and may say anything.
TEST(Sections, StartBehindTheMainOne) {
    std::string project = WriteProject({"", 7700, true}, [](FbxIO& io) {
        io.FieldWriteI("Main", 1);
        ASSERT_TRUE(io.ProjectCloseSection());
        ASSERT_TRUE(io.ProjectCreateExtensionSection(false));
        io.FieldWriteI("Extension", 1);
    });
    EXPECT_EQ(OpenedProject(project, FbxIO::e64Bit).io.ProjectGetExtensionSectionCount(), 1);
    // The footer is found from the end: the size is rounded down to a multiple of 16, and 144
    // bytes are taken off. A size of 1000 would give 992 - 144 = 848.
    const std::size_t footer = project.size() / 16 * 16 - 144;
    // Counted back from the footer, the first length leads to byte 10, inside the header of the
    // file, and the second to byte 0. The other two lead to before the beginning. In each case the
    // extension is dropped and the main section stays readable.
    for (const std::size_t length : {footer - 10, footer, footer + 1000, std::size_t{0xFFFFFFFF}}) {
        const auto stored = static_cast<std::uint32_t>(length);
        std::memcpy(project.data() + footer, &stored, sizeof stored);
        OpenedProject opened(project, FbxIO::e64Bit);
        EXPECT_EQ(opened.io.ProjectGetExtensionSectionCount(), 0) << length;
        EXPECT_EQ(opened.io.FieldReadI("Main"), 1) << length;
    }
}

TEST(Sections, AreGuardedByTheirPassword) {
    OpenedProject open(WriteProject({"", 7700, true}, [](FbxIO&) {}), FbxIO::e64Bit);
    EXPECT_FALSE(open.io.IsPasswordProtected());
    // A project without a password accepts any.
    EXPECT_TRUE(open.io.CheckPassword("any"));
    std::string project = WriteProject({"", 7700, true}, [](FbxIO& io) {
        EXPECT_TRUE(io.WritePassword("secret"));
        // A password can be written once; a second call is refused and the first one stays in
        // force, as the checks below show.
        EXPECT_FALSE(io.WritePassword("again"));
    });
    EXPECT_EQ(project.find("secret"), std::string::npos);
    OpenedProject opened(project, FbxIO::e64Bit);
    EXPECT_TRUE(opened.io.IsPasswordProtected());
    EXPECT_FALSE(opened.io.CheckPassword("Secret"));
    EXPECT_TRUE(opened.io.CheckPassword("secret"));
    // The right password lifts the protection for as long as this project is open.
    EXPECT_FALSE(opened.io.IsPasswordProtected());
}

TEST(Sections, OfOtherProgramsAreAccepted) {
    std::string project = WriteProject({"", 7400, true}, [](FbxIO& io) { io.FieldWriteI("Main", 1); });
    // Skips the name of 6 bytes, then the code of the value and its length, 1 + 4 bytes, to reach
    // the first byte of the identifier.
    std::size_t identifier = project.find("FileId") + 6 + 5;
    std::string damaged = project;
    // A change inside the identifier alone makes the file count as corrupted, with code 7.
    damaged[identifier + 10] ^= 1;
    OpenedProject corrupted(damaged, FbxIO::e32Bit);
    EXPECT_FALSE(corrupted.opened);
    EXPECT_EQ(corrupted.status.GetCode(), 7);
    // Once the first byte differs too, the file is taken for the work of another program, and the
    // identifier is no longer checked.
    damaged[identifier] ^= 1;
    OpenedProject foreign(damaged, FbxIO::e32Bit);
    EXPECT_TRUE(foreign.opened);
    EXPECT_EQ(foreign.io.FieldReadI("Main"), 1);
    // They may lack either record, or both.
    for (const char* name : {"CreationTime", "FileId"}) {
        // The search starts a little before the identifier, because the name "FileId" itself
        // begins 11 bytes before it. The changes add up: the first round lacks one record, the
        // second lacks both.
        damaged[damaged.find(name, identifier - 20)] = 'X';
        OpenedProject bare(damaged, FbxIO::e32Bit);
        EXPECT_TRUE(bare.opened) << name;
        EXPECT_EQ(bare.io.FieldReadI("Main"), 1);
    }
    // In a file with its own identifier the missing record is a reason to refuse it.
    project[project.find("CreationTime", identifier)] = 'X';
    EXPECT_FALSE(OpenedProject(project, FbxIO::e32Bit).opened);
}

TEST(Sections, AreFoundInAnOldProjectFolder) {
    TempFolder folder;
    std::string path = folder.Write("scene.fbx", "; FBX 6.1.0 project file\nMain: 1\n");
    std::filesystem::create_directory(folder / "scene.fbd");
    folder.Write("scene.fbd/Project.txt", "; FBX 6.1.0 project file\nMain: 2\n");
    FbxStatus status;
    FbxIO io(FbxIO::e32Bit, status);
    // The folder beside the file, with the same name but ending in "fbd", goes before the file
    // itself. ProjectOpenDirect passes it over and takes the file that was named.
    ASSERT_TRUE(io.ProjectOpen(path.c_str(), nullptr));
    EXPECT_EQ(io.FieldReadI("Main"), 2);
    EXPECT_STREQ(io.GetFilename(), "Project");
    ASSERT_TRUE(io.ProjectOpenDirect(path.c_str(), nullptr));
    EXPECT_EQ(io.FieldReadI("Main"), 1);
    // An empty one means nothing.
    std::filesystem::remove(folder / "scene.fbd/Project.txt");
    ASSERT_TRUE(io.ProjectOpen(path.c_str(), nullptr));
    EXPECT_EQ(io.FieldReadI("Main"), 1);
    EXPECT_STREQ(io.GetFilename(), "scene.fbx");
}

TEST(Sections, AreReadFromALentFile) {
    TempFolder folder;
    std::string path = folder.Write(
        "scene.fbx", WriteProject({"", 7700, true}, [](FbxIO& io) { io.FieldWriteI("Main", 1); }));
    FbxFile file;
    ASSERT_TRUE(file.Open(path.c_str(), FbxFile::eRead));
    // The three readers share one open file, so each must find its own way to the start. None may
    // close it, as the file belongs to the caller.
    for (int i = 0; i < 3; i++) {
        FbxStatus status;
        FbxIO io(FbxIO::e64Bit, status);
        io.Fbx7Support(true);
        ASSERT_TRUE(io.ProjectOpen(&file, nullptr)) << status.GetErrorString();
        EXPECT_EQ(io.FieldReadI("Main"), 1);
    }
    EXPECT_TRUE(file.IsOpen());
}

// ---- Damaged and hostile binary files.

// Reads everything there is, as deep as it goes.
void ReadAll(FbxIO& io, int depth = 0) {
    // Goes through the names by index and through the records of a name until FieldReadBegin
    // fails. The results are thrown away; the callers want to know whether reading comes to an end
    // and whether damage is found on the way.
    for (int name = 0; name < io.FieldGetCount(); name++) {
        for (int i = 0; io.FieldReadBegin(name, i); i++) {
            // This ends only because the call chosen for each type uses up a value, even a damaged
            // one. A new case has to do the same.
            while (io.FieldReadGetRemain() > 0) {
                int count = 0;
                switch (io.FieldReadGetType()) {
                    case 'S':
                        io.FieldReadC();
                        break;
                    case 'R':
                        io.FieldReadR(&count);
                        break;
                    case 'D':
                        io.FieldReadD();
                        break;
                    case 'd':
                        io.FieldReadArrayD(count);
                        break;
                    case 'i':
                        io.FieldReadArrayI(count);
                        break;
                    case 'b':
                        io.FieldReadArrayB(count);
                        break;
                    case 'a':
                        io.FieldReadArrayD(count);
                        break;
                    default:
                        // The remaining types, arrays among them, are also passed by one call.
                        io.FieldReadLL();
                }
            }
            // The limit keeps a file with very deep nesting from using up the stack.
            if (depth < 100 && io.FieldReadBlockBegin()) {
                ReadAll(io, depth + 1);
                io.FieldReadBlockEnd();
            }
        }
    }
}

// Small, but with a text, raw bytes, three kinds of arrays, a block and a record behind it, so
// that damage can hit any of these.
std::string WriteSmallProject(const ProjectKind& kind) {
    return WriteProject(kind, [](FbxIO& io) {
        std::vector<double> doubles(200, 1.25);
        int ints[] = {1, 2, 3};
        bool bools[] = {true, false};
        io.FieldWriteBegin("Objects");
        io.FieldWriteC("Model::Cube");
        io.FieldWriteR("raw", 3);
        io.FieldWriteBlockBegin();
        io.FieldWriteBegin("Array");
        io.FieldWriteArrayD(200, doubles.data());
        io.FieldWriteArrayI(3, ints);
        io.FieldWriteArrayB(2, bools);
        io.FieldWriteEnd();
        io.FieldWriteBlockEnd();
        io.FieldWriteEnd();
        io.FieldWriteD("Last", 0.5);
    });
}

TEST(DamagedFile, CutAnywhereIsRefusedOrReadInPart) {
    for (const ProjectKind& kind : kProjectKinds) {
        std::string project = WriteSmallProject(kind);
        // The first 200 lengths are tried one by one, the longer ones in steps of 7 to save time.
        for (std::size_t size = 0; size < project.size(); size += size < 200 ? 1 : 7) {
            OpenedProject opened(project.substr(0, size), kind.GetType());
            // Being refused and being opened are both fine here. An opened project must let itself
            // be read to the end.
            if (opened.opened) ReadAll(opened.io);
        }
    }
}

TEST(DamagedFile, WithAnyByteChangedIsReadSafely) {
    for (const ProjectKind& kind : kProjectKinds) {
        const std::string project = WriteSmallProject(kind);
        for (std::size_t at = 0; at < project.size(); at++) {
            // Zero and 255 give extreme lengths and counts; the brace opens a block in ASCII
            // files.
            for (char value : {'\0', '\xff', '{'}) {
                // In the encrypted kinds one byte in 16 is enough to keep the number of runs down.
                if (kind.encrypted && at % 16) continue;
                std::string damaged = project;
                damaged[at] = value;
                OpenedProject opened(damaged, kind.GetType());
                if (opened.opened) ReadAll(opened.io);
            }
        }
    }
}

// A bad sector, or the rest of an interrupted copy, looks like the end of a list. So do padding and what a
// program leaves behind it.
TEST(DamagedFile, TellsHoles) {
    // `lost` is the size of the value that gets wiped and `more` that of the value behind it, with
    // 0 for none. `isTold` says whether damage must be reported, and `reachesEnd` wipes everything
    // up to the end of the file.
    struct Case {
        bool isInBlock;
        int lost;
        int more;
        bool isTold;
        bool reachesEnd = false;
    };
    // With something behind it a hole of a good 600 bytes is reported and one of a good 400 isn't;
    // with nothing behind it neither is. A hole that reaches the end of the file must be larger:
    // 5000 bytes are reported, 3000 aren't.
    constexpr Case kCases[] = {
        {true, 600, 10, true},       {true, 400, 10, false},       {true, 600, 0, false},
        {false, 600, 300, true},     {false, 400, 300, false},     {false, 600, 0, false},
        {true, 5000, 0, true, true}, {true, 3000, 0, false, true},
    };
    const std::string content(5000, 'x');
    // Wipes the given range in its own copy of the file, reads everything and returns whether
    // damage was noticed. The project must open in spite of the hole.
    const auto isTold = [](std::string file, FbxIO::BinaryType type, std::size_t start, std::size_t end) {
        // The footer of another program's file isn't checked.
        file[file.find("FileId") + 11] ^= 1;
        std::fill(file.begin() + static_cast<std::ptrdiff_t>(start),
                  file.begin() + static_cast<std::ptrdiff_t>(end), '\0');
        OpenedProject opened(file, type);
        EXPECT_TRUE(opened.opened);
        ReadAll(opened.io);
        return opened.io.HasDamage();
    };
    for (const ProjectKind& kind : {kProjectKinds[0], kProjectKinds[1]}) {
        for (const Case& test : kCases) {
            const std::string file = WriteProject(kind, [&](FbxIO& io) {
                const auto write = [&] {
                    io.FieldWriteR("Lost", content.data(), test.lost);
                    if (test.more) io.FieldWriteR("More", content.data(), test.more);
                };
                test.isInBlock ? WriteBlock(io, "Objects", write) : write();
            });
            const std::size_t name = file.find("Lost");
            // The record begins before its name: three numbers and the length byte take 3 * 4 + 1
            // = 13 bytes in the narrow form and 3 * 8 + 1 = 25 in the wide one.
            const std::size_t start = name - (kind.GetType() == FbxIO::e64Bit ? 25 : 13);
            // Behind the start of the name come its 4 bytes, 1 for the code and 4 for the length,
            // which makes 9, and then the value.
            const std::size_t end =
                test.reachesEnd ? file.size() : name + 9 + static_cast<std::size_t>(test.lost);
            EXPECT_EQ(isTold(file, kind.GetType(), start, end), test.isTold)
                << kind.name << " " << test.isInBlock << " " << test.lost << " " << test.more;
            // Nobody asks for a block without its name.
            if (test.isTold && test.isInBlock) {
                // This time the hole starts in the middle of the name of the block and covers the
                // rest of its name as well.
                EXPECT_TRUE(isTold(file, kind.GetType(), file.find("Objects") + 3, end));
            }
        }
    }
}

// A section that holds one record, whose header and values a case replaces.
class ValueListTest : public ::testing::Test {
protected:
    // Adds the four bytes in the order of this machine.
    static void Append(std::string& to, std::uint32_t number) {
        to.append(reinterpret_cast<const char*>(&number), sizeof number);
    }
    // The values follow each other in the list of the record "Test", `count` of them.
    static std::string Make(int count, const std::string& values) {
        // The project is written with a raw value of the same size first, so that the offsets and
        // the footer around it are made by the writer.
        std::string project = WriteProject({"", 7400, true}, [&values](FbxIO& io) {
            io.FieldWriteR("Test", values.data(), static_cast<int>(values.size()));
        });
        // The values replace the raw value that made room for them: its code and length go to the name.
        std::size_t at = project.find("\4Test") - 12;
        // The three numbers are the end of the record, the count of its values and the size of
        // their list in bytes.
        std::uint32_t header[3];
        std::memcpy(header, project.data() + at, 12);
        header[1] = static_cast<std::uint32_t>(count);
        // The code and the length of the raw value, 1 + 4 bytes, no longer belong to the list. The
        // name grows by the same 5 bytes, from "Test" to "Test12345", so the record keeps its size
        // and its end stays right.
        header[2] -= 5;
        std::string name = "Test12345";
        std::string record(reinterpret_cast<const char*>(header), 12);
        record += static_cast<char>(name.size()) + name + values;
        return project.replace(at, record.size(), record);
    }
};

// A last value whose length runs past the list is accepted with what is there. A wrong count, an
// unknown code or an incomplete number makes the whole file unreadable, with code 7.
TEST_F(ValueListTest, OnlyTheLastValueMayBeCut) {
    std::string text = "S", raw = "R", array = "i";
    // Claims 1000 characters but has 4. With a number behind it the text would swallow that
    // number, and the second value would be missing.
    Append(text, 1000);
    text += "text";
    Append(raw, 0xffffffff);
    raw += "raw";
    // Two ints, not compressed, 8 bytes long, of which only 4 follow.
    Append(array, 2);
    Append(array, 0);
    Append(array, 8);
    array += "1234";
    struct Case {
        int count;
        std::string values;
        bool sound;
    };
    const std::string number("I\1\0\0\0", 5);
    for (const Case& test : {Case{1, text, true},
                             {2, number + raw, true},
                             {2, number + array, true},
                             {2, text + number, false},
                             {1, "I12", false},
                             {1, "S\1", false},
                             {1, "i12345678", false},
                             {1, "Q1234", false},
                             {1, "", false},
                             {3, number + number, false},
                             {2000000000, number, false},
                             {1, number + "rest", true}}) {
        OpenedProject opened(Make(test.count, test.values), FbxIO::e32Bit);
        ASSERT_EQ(opened.opened, test.sound) << test.values;
        if (!test.sound) {
            EXPECT_EQ(opened.status.GetCode(), 7);
            continue;
        }
        ReadAll(opened.io);
        // The index is needed because ReadAll has already used up the record.
        ASSERT_TRUE(opened.io.FieldReadBegin("Test12345", 0));
        if (test.values == text) {
            EXPECT_STREQ(opened.io.FieldReadC(), "text");
        }
        if (test.values == number + raw) {
            opened.io.FieldReadI();
            int size = 0;
            EXPECT_EQ(std::string(static_cast<const char*>(opened.io.FieldReadR(&size)), 3), "raw");
            EXPECT_EQ(size, 3);
        }
        if (test.values == number + array) {
            int count = -1;
            opened.io.FieldReadI();
            opened.io.FieldReadArrayI(count);
            // Unlike a text or raw bytes, an array isn't given in part: it comes back empty.
            EXPECT_EQ(count, 0);
        }
    }
}

TEST_F(ValueListTest, ValuesConvertByTheirCode) {
    // In order: a signed byte of -1, a 16-bit -2, a 64-bit 4294967301, the double -3.25 and the
    // float 1.5. The lengths are given because the literals contain zero bytes.
    std::string values = std::string("Z\xff") + "Y\xfe\xff" + std::string("L\5\0\0\0\1\0\0\0", 9) +
                         std::string("D\0\0\0\0\0\0\x0a\xc0", 9) + std::string("F\0\0\xc0\x3f", 5);
    auto reader = std::make_unique<OpenedProject>(Make(5, values), FbxIO::e32Bit);
    FbxIO& io = reader->io;
    ASSERT_TRUE(io.FieldReadBegin("Test12345"));
    // The 64-bit number keeps its low 32 bits, 2 to the 32nd plus 5 giving 5, and fractions are
    // cut off towards zero.
    for (int expected : {-1, -2, 5, -3, 1})
        EXPECT_EQ(io.FieldReadI(), expected);
    io.FieldReadBegin("Test12345");
    for (double expected : {-1.0, -2.0, 4294967301.0, -3.25, 1.5})
        EXPECT_EQ(io.FieldReadD(), expected);
    io.FieldReadBegin("Test12345");
    // Asked for as unsigned, the byte is 255 and isn't extended from -1 to 4294967295.
    EXPECT_EQ(io.FieldReadUI(), 255u);
    // A number isn't turned into a text or into raw bytes. The result is empty, but the value is
    // used up all the same.
    EXPECT_STREQ(io.FieldReadC(), "");
    int size = -1;
    EXPECT_EQ(io.FieldReadR(&size), nullptr);
    EXPECT_EQ(size, 0);
}

TEST(Characters, MayStandInTexts) {
    const auto write = [](FbxIO& io) { io.FieldWriteS("Type", "K"), io.FieldWriteI("Number", 75); };
    OpenedProject opened(WriteProject({"", 7400, true}, write), FbxIO::e32Bit);
    EXPECT_EQ(opened.io.FieldReadCH("Type"), 'K');
    // 75 is the code of 'K', but a number stored as an int isn't taken for a character.
    EXPECT_EQ(opened.io.FieldReadCH("Number"), '\0');
}

TEST(ArrayNumbers, ConvertToTheTypeAskedFor) {
    // The longer arrays are compressed.
    for (const int count : {3, 500}) {
        const std::vector<int> ints(std::size_t(count), 7);
        const std::vector<std::int64_t> longs(ints.begin(), ints.end());
        const std::vector<float> floats(ints.begin(), ints.end());
        const std::vector<double> doubles(ints.begin(), ints.end());
        OpenedProject opened(WriteProject({"", 7400, true},
                                          [&](FbxIO& io) {
                                              io.FieldWriteBegin("Test");
                                              io.FieldWriteArrayI(count, ints.data());
                                              io.FieldWriteArrayLL(count, longs.data());
                                              io.FieldWriteArrayF(count, floats.data());
                                              io.FieldWriteArrayD(count, doubles.data());
                                              io.FieldWriteEnd();
                                          }),
                             FbxIO::e32Bit);
        FbxIO& io = opened.io;
        ASSERT_TRUE(io.FieldReadBegin("Test"));
        for (int i = 0; i < 4; ++i) {
            std::vector<double> read(std::size_t(count), 0.0);
            // The count is that of the array whose turn it is, not of the four together.
            EXPECT_EQ(io.FieldReadGetNumberCount<double>(), count);
            EXPECT_TRUE(io.FieldReadNumbers(read.data(), count)) << i;
            EXPECT_EQ(read, doubles) << i;
        }
        io.FieldReadBegin("Test");
        for (int i = 0; i < 4; ++i) {
            int readCount = 0;
            const std::int64_t* read = io.FieldReadArrayLL(readCount);
            EXPECT_EQ(std::vector(read, read + readCount), longs) << i;
        }
    }
}

TEST_F(ValueListTest, CompressedArraysMustFitExactly) {
    std::string packed("\x78\x9c\x63\x60\x80\x00\x00\x00\x08\x00\x01", 11);  // eight zero bytes
    struct Case {
        std::uint32_t count;
        char encoding;
        std::string payload;
        bool sound;
    };
    // Two ints need 8 bytes, exactly what the packed data unpacks to. A count of 1 would leave 4
    // bytes over and a count of 3 would lack 4. Data behind the stream, a cut stream and an
    // unknown encoding fail too.
    for (const Case& test : {Case{2, 1, packed, true},
                             {1, 1, packed, false},
                             {3, 1, packed, false},
                             {2, 1, packed + "x", false},
                             {2, 1, packed.substr(0, 9), false},
                             {2, 2, packed, false},
                             {0x7fffffff, 1, packed, false},
                             {100000000, 1, packed, false},
                             {0, 0, "", false},
                             {2, 0, "12345678", true},
                             {2, 0, "1234567", false}}) {
        std::string values = "i";
        Append(values, test.count);
        Append(values, static_cast<unsigned char>(test.encoding));
        Append(values, static_cast<std::uint32_t>(test.payload.size()));
        OpenedProject opened(Make(1, values + test.payload), FbxIO::e32Bit);
        // The file itself opens in all cases; the array is only judged when it is read.
        ASSERT_TRUE(opened.opened);
        ASSERT_TRUE(opened.io.FieldReadBegin("Test12345"));
        int count = -1;
        opened.io.FieldReadArrayI(count);
        EXPECT_EQ(count, test.sound ? 2 : 0) << test.count << " " << int{test.encoding};
        // An array of no elements gives 0 as well, but isn't damage.
        EXPECT_EQ(opened.io.HasDamage(), !test.sound && test.count > 0) << test.count;
    }
}

TEST(SwappedFile, IsReadLikeAnyOther) {
    // Only the records that the case needs, with the highest byte first.
    auto number = [](auto value) {
        std::string bytes(reinterpret_cast<const char*>(&value), sizeof value);
        return std::string(bytes.rbegin(), bytes.rend());
    };
    // An int, a double, an array and a text. The array is made of its count, four zero bytes for
    // the encoding, its size of 8 bytes and the two elements.
    std::string values = "I" + number(258) + "D" + number(2.5) + "i" + number(2) + std::string(4, '\0') +
                         number(8) + number(3) + number(4) + "S" + number(2) + "ab";
    std::string project = std::string(kSignatureAlternate) + std::string("\0\x1a\1", 3) + number(7400);
    // The end of the record, counted from the start of the file: 12 bytes for three numbers, 1 for
    // the length of the name, 4 for the name and then the values.
    std::uint32_t end = static_cast<std::uint32_t>(project.size() + 13 + 4 + values.size());
    project +=
        number(end) + number(4) + number(static_cast<std::uint32_t>(values.size())) + "\4Test" + values;
    // A record header of nothing but zeros, 12 + 1 bytes, ends the list.
    project += std::string(13, '\0');
    OpenedProject opened(project, FbxIO::e32Bit);
    ASSERT_TRUE(opened.opened) << opened.status.GetErrorString();
    FbxIO& io = opened.io;
    ASSERT_TRUE(io.FieldReadBegin("Test"));
    EXPECT_EQ(io.FieldReadI(), 258);
    EXPECT_EQ(io.FieldReadD(), 2.5);
    int count = 0;
    const int* array = io.FieldReadArrayI(count);
    ASSERT_EQ(count, 2);
    EXPECT_EQ(array[1], 4);
    EXPECT_STREQ(io.FieldReadC(), "ab");

    // A section in the order of this machine would make it unreadable.
    char* block = static_cast<char*>(FbxMalloc(project.size()));
    std::copy(project.begin(), project.end(), block);
    ASSERT_TRUE(io.ProjectOpen(block, static_cast<unsigned>(project.size()), nullptr, false, false));
    EXPECT_FALSE(io.ProjectCreateExtensionSection(false));
    // The project is closed before the block it reads from is released.
    io.ProjectClose();
    FbxFree(block);
}

}  // namespace
}  // namespace fbxsdk
