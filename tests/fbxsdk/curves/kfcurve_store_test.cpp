/*
 * Writes curves and curve nodes into an FBX document in memory and reads them back, to check what
 * each storage version preserves. Write() makes the document and keeps its buffer, Read() opens
 * that buffer, and Store() and Retrieve() run a curve's FbxStore() and FbxRetrieve() inside them.
 * A test has to write before it reads, and a new document replaces the one before. Some tests
 * write the fields by hand instead, to present damaged arrays or lists of old versions, and then
 * check the curve and the message that come out.
 */
#include <cmath>
#include <functional>
#include <string>
#include <string_view>

#include "fbxsdk/base/fbxalloc.h"
#include "fbxsdk/base/fbxmultimap.h"
#include "fbxsdk/curves/kdatatype.h"
#include "fbxsdk/curves/kfcurvenode.h"
#include "fbxsdk/curves/kfcurvetangent.h"
#include "fbxsdk/fileio/container/fbxio.h"
#include "tests/fbxsdk/curves/curvefixture.h"

namespace fbxsdk {
namespace {

using Use = std::function<void(FbxIO&)>;

// A document in memory.
class CurveStoreTest : public CurveTest {
protected:
    ~CurveStoreTest() override { FbxFree(mBuffer); }

    void Write(bool binary, const Use& write) {
        // exchange() clears the member before anything below can fail, so the destructor doesn't
        // free the old buffer a second time when an ASSERT returns early.
        FbxFree(std::exchange(mBuffer, nullptr));
        FbxStatus status;
        FbxIO io(FbxIO::e64Bit, status);
        io.Fbx7Support(true);
        ASSERT_TRUE(io.ProjectCreate(FbxMalloc(1024), 1024, nullptr, binary, false))
            << status.GetErrorString();
        write(io);
        // From here on the buffer belongs to the fixture. Read() can open it repeatedly, and the
        // destructor or the next Write() frees it.
        ASSERT_TRUE(io.ProjectClose(&mBuffer, &mSize)) << status.GetErrorString();
    }
    // Returns the container's message after reading.
    std::string Read(const Use& read) {
        FbxStatus status;
        FbxIO io(FbxIO::e64Bit, status);
        io.Fbx7Support(true);
        // GoogleTest's ASSERT macros can't be used in a function that returns a value, so a
        // failure here is recorded but doesn't stop the reading.
        EXPECT_TRUE(io.ProjectOpen(mBuffer, static_cast<unsigned int>(mSize), nullptr))
            << status.GetErrorString();
        read(io);
        const std::string message = status.Error() ? status.GetErrorString() : "";
        io.ProjectClose();
        return message;
    }
    void Store(KFCurve& curve, bool binary, int version, bool color = false) {
        Write(binary, [&](FbxIO& io) {
            curve.FbxStore(&io, false, color, static_cast<KFCurve::FbxStoreVersionID>(version));
        });
    }
    std::string Retrieve(KFCurve& curve, bool color = false) {
        return Read([&](FbxIO& io) { EXPECT_TRUE(curve.FbxRetrieve(&io, false, color)); });
    }
    bool Holds(std::string_view text) const {
        return std::string_view(static_cast<const char*>(mBuffer), mSize).find(text) !=
               std::string_view::npos;
    }

    // One key of each kind, with weights and velocities.
    void FillAllKinds(KFCurve& curve) {
        AddKey(curve, 0, 1, kKeyConstant);
        AddKey(curve, 1, 2, kKeyConstant | kKeyConstantNext);
        AddKey(curve, 2, 3, kKeyLinear);
        AddKey(curve, 3, 4, kCubicUserBreak, 1.5f, -2.5f);
        AddKey(curve, 4, 5, kCubicUser, 2.25f, 3.5f);
        AddKey(curve, 5, -6, kCubicTCB, 0.5f, 0.25f);
        AddKey(curve, 6, 7, kKeyCubic | kKeyAuto | kKeyClamp, 10, 20);
        AddKey(curve, 7, 8, kKeyCubic | kKeyAuto);
        AddKey(curve, 8, 9, kKeyCubic | kKeyAuto);
        curve.KeySetData(5, eKFCurveTCBBias, 0.125f);
        // Key 3 holds both weights of the segment behind it, 0.25 here and 0.01 below, and key 4
        // the one for the left of key 5. Key 5 is a TCB key with its bias in that place, so it
        // gets no weight.
        curve.KeySetRightTangeantWeight(3, 0.25f);
        curve.KeySetLeftTangeantWeight(5, 0.75f);
        // Some files hold its bits as a number, which is next to 0.
        curve.KeySetLeftTangeantWeight(4, 0.01f);
        curve.SetValue(12);
        curve.SetPreExtrapolation(KFCurve::eExtrapolationMirror);
        curve.SetPreExtrapolationCount(3);
        curve.SetPostExtrapolation(KFCurve::eExtrapolationRelative);
        curve.SetPostExtrapolationCount(0xFFFFFFFF);
    }
    static void ExpectSameKeys(const KFCurve& a, const KFCurve& b) {
        ASSERT_EQ(a.KeyGetCount(), b.KeyGetCount());
        for (int i = 0; i < a.KeyGetCount(); ++i) {
            const KFCurveKey one = a.KeyGet(i), other = b.KeyGet(i);
            EXPECT_EQ(one.mTime, other.mTime) << i;
            EXPECT_EQ(one.mValue, other.mValue) << i;
            EXPECT_EQ(one.mFlags, other.mFlags) << i;
            for (int word = 0; word < 2; ++word) {
                EXPECT_EQ(one.GetFloat(word), other.GetFloat(word)) << i;
            }
            // Packed values are compared as whole numbers. Read as a float, their bits can form a
            // NaN, which isn't equal to itself.
            for (int packed = eKFCurveRightWeight; packed <= eKFCurveNextLeftVelocity; ++packed) {
                EXPECT_EQ(one.GetPacked(packed), other.GetPacked(packed)) << i << ' ' << packed;
            }
        }
    }

    void* mBuffer = nullptr;
    std::size_t mSize = 0;
};

TEST_F(CurveStoreTest, EveryArrayVersionInBothEncodings) {
    KFCurve curve;
    FillAllKinds(curve);
    curve.KeySetRightTangeantVelocity(4, -0.5f);
    const float color[] = {0.25f, 0.5f, 0.75f};
    curve.SetColor(color);
    // The binary form has to come first: the first text version sets the velocity of key 4 to 0,
    // and the curve keeps that for the rest of the test.
    for (bool binary : {true, false}) {
        for (int version : {4007, 4008, 4009}) {
            // Plain text keeps no bit patterns that aren't numbers.
            if (!binary && version == 4007) curve.KeySetRightTangeantVelocity(4, 0);
            Store(curve, binary, version, true);
            KFCurve read;
            EXPECT_EQ(Retrieve(read, true), "") << binary << ' ' << version;
            ExpectSameKeys(curve, read);
            EXPECT_EQ(read.GetValue(), 12);
            EXPECT_EQ(read.GetColor()[2], 0.75f);
            EXPECT_EQ(read.GetPreExtrapolation(), KFCurve::eExtrapolationMirror);
            EXPECT_EQ(read.GetPreExtrapolationCount(), 3u);
            EXPECT_EQ(read.GetPostExtrapolation(),
                      version == 4009 ? KFCurve::eExtrapolationRelative : KFCurve::eExtrapolationConstant);
            EXPECT_EQ(read.GetPostExtrapolationCount(), 0xFFFFFFFF);
            if (!binary) {
                EXPECT_TRUE(Holds("KeyAttrFlags: Constant|ConstantStandard, Constant|ConstantNext, Linear"));
                // The text names the data of a TCB key in versions 4008 and 4009, but not in 4007.
                EXPECT_EQ(Holds("TCBTension:0.5, TCBContinuity:0.25, TCBBias:0.125"), version != 4007);
            }
        }
    }
}

// The tick unit of files isn't the one in memory.
TEST_F(CurveStoreTest, TimesAreStoredInTheFilesUnit) {
    KFCurve curve;
    AddKey(curve, 1, 5);
    Store(curve, true, 4009);
    Read([](FbxIO& io) {
        int count = 0;
        ASSERT_TRUE(io.FieldReadBegin("KeyTime"));
        const std::int64_t* times = io.FieldReadArrayLL(count);
        ASSERT_EQ(count, 1);
        // One second is 46186158000 units in a file that needs conversion and 141120000 in one
        // that doesn't.
        EXPECT_EQ(times[0], io.NeedTCConversion() ? 46186158000 : 141120000);
    });
}

// A run is what refers to one record, not what looks alike.
TEST_F(CurveStoreTest, RunsFollowTheRecords) {
    KFCurve curve;
    for (int i = 0; i < 40; ++i) {
        curve.KeyAppendFast(At(i), 0);
    }
    const auto countRuns = [&] {
        Store(curve, true, 4009);
        int runs = 0;
        Read([&](FbxIO& io) {
            ASSERT_TRUE(io.FieldReadBegin("KeyAttrRefCount"));
            io.FieldReadArrayUI(runs);
        });
        return runs;
    };
    EXPECT_EQ(countRuns(), 1);
    // Key 20 gets a record of its own with the same content. That splits the keys into 0 to 19,
    // 20, and 21 to 39, hence three runs. Reading joins them again.
    curve.KeyAttrSeparate(20);
    EXPECT_EQ(countRuns(), 3);
    KFCurve read;
    Retrieve(read);
    EXPECT_EQ(read.KeyGetAttr(0), read.KeyGetAttr(39));
}

TEST_F(CurveStoreTest, WithoutKeysOnlyTheDefaultIsStored) {
    KFCurve curve, read;
    curve.SetValue(3);
    curve.SetPreExtrapolation(KFCurve::eExtrapolationMirror);
    // The target starts with a key and an extrapolation of its own, to tell what reading replaces
    // from what it leaves. The key goes and the value becomes 3, but the extrapolation stays, as a
    // curve without keys stores none.
    read.SetPreExtrapolation(KFCurve::eExtrapolationKeepSlope);
    AddKey(read, 0, 1);
    Store(curve, true, 4009);
    EXPECT_FALSE(Holds("KeyVer"));
    Retrieve(read);
    EXPECT_EQ(read.KeyGetCount(), 0);
    EXPECT_EQ(read.GetValue(), 3);
    EXPECT_EQ(read.GetPreExtrapolation(), KFCurve::eExtrapolationKeepSlope);

    // In a document without curve fields reading fails, creating gives null, and the target keeps
    // its value 3.
    Write(true, [](FbxIO& io) { io.FieldWriteI("Other", 1); });
    Read([&](FbxIO& io) {
        EXPECT_FALSE(read.FbxRetrieve(&io));
        EXPECT_EQ(KFCurveCreate(&io), nullptr);
    });
    EXPECT_EQ(read.GetValue(), 3);
}

TEST_F(CurveStoreTest, ReadingNotifiesNobody) {
    KFCurve curve, read;
    FillAllKinds(curve);
    Store(curve, true, 4009);
    int calls = 0;
    read.CallbackRegister([](KFCurve*, KFCurveEvent*, void* count) { ++*static_cast<int*>(count); }, &calls);
    Retrieve(read);
    EXPECT_EQ(calls, 0);
    read.SetValue(1);
    EXPECT_EQ(calls, 1);
}

// --- Damaged files ---

struct Arrays {
    // Seconds 0, 1 and 2 in the unit of files. Together the members describe a sound curve: three
    // keys that share one record, with one count of 3 and four data values for the one flags
    // value.
    std::vector<std::int64_t> mTimes = {0, 46186158000, 2 * 46186158000};
    std::vector<float> mValues = {1, 2, 3};
    std::vector<unsigned int> mFlags = {kKeyLinear};
    std::vector<float> mData = {0, 0, 0, 0};
    std::vector<unsigned int> mCounts = {3};
};

TEST_F(CurveStoreTest, DamagedArraysKeepWhatIsSound) {
    const struct {
        const char* mName;
        // Spoils a fresh set of arrays. mLeft holds the values of the keys that survive, and
        // mIsSound says that no error may be reported.
        std::function<void(Arrays&)> mDamage;
        std::vector<float> mLeft;
        bool mIsSound = false;
    } cases[] = {
        {"none", [](Arrays&) {}, {1, 2, 3}, true},
        {"values", [](Arrays& a) { a.mValues.pop_back(); }, {0, 0, 0}},
        {"no flags", [](Arrays& a) { a.mFlags.clear(); }, {}},
        {"data", [](Arrays& a) { a.mData.push_back(0), a.mData.resize(8); }, {1, 2, 3}},
        {"few", [](Arrays& a) { a.mCounts = {2}; }, {1, 2}},
        {"many", [](Arrays& a) { a.mCounts = {0xFFFFFFFF}; }, {1, 2, 3}},
        {"overflow",
         [](Arrays& a) {
             // Added in 32 bits, 0xFFFFFFFF + 4 gives 3, exactly the number of keys, so a plain
             // check of the sum would let this pass. It must be reported, and the first run must
             // end at the third key.
             a.mFlags = {4, 4}, a.mData.resize(8), a.mCounts = {0xFFFFFFFF, 4};
         },
         {1, 2, 3}},
        {"count of counts",
         [](Arrays& a) {
             a.mCounts = {1, 1};
         },
         {1}},
        {"empty run",
         [](Arrays& a) {
             // A run of no keys is legal; the record with the flags 8 simply goes unused.
             a.mFlags = {4, 8}, a.mData.resize(8), a.mCounts = {3, 0};
         },
         {1, 2, 3},
         true},
        {"nothing but zeros", [](Arrays& a) { a.mFlags = {0}, a.mCounts = {0}; }, {1, 2, 3}, true},
    };
    for (const auto& c : cases) {
        Arrays arrays;
        c.mDamage(arrays);
        const auto size = [](const auto& array) { return static_cast<int>(array.size()); };
        Write(true, [&](FbxIO& io) {
            // The order of the records doesn't matter.
            io.FieldWriteBegin("KeyAttrRefCount");
            io.FieldWriteArrayUI(size(arrays.mCounts), arrays.mCounts.data());
            io.FieldWriteEnd();
            io.FieldWriteBegin("KeyTime");
            io.FieldWriteArrayLL(size(arrays.mTimes), arrays.mTimes.data());
            io.FieldWriteEnd();
            io.FieldWriteBegin("KeyValueFloat");
            io.FieldWriteArrayF(size(arrays.mValues), arrays.mValues.data());
            io.FieldWriteEnd();
            io.FieldWriteBegin("KeyAttrFlags");
            io.FieldWriteArrayUI(size(arrays.mFlags), arrays.mFlags.data());
            io.FieldWriteEnd();
            io.FieldWriteBegin("KeyAttrDataFloat");
            io.FieldWriteArrayF(size(arrays.mData), arrays.mData.data());
            io.FieldWriteEnd();
            io.FieldWriteI("KeyVer", 4009);
            io.FieldWriteD("Default", 77);
        });
        KFCurve read;
        // A locked curve refuses to be resized, yet reading still has to make room for the stored
        // keys.
        read.SetLockedByLayer(true);
        // The pool is shared by the curves. Its count has to return to this number after
        // KeyClear(), also when the arrays were damaged, or records have leaked.
        const int records = KFCurve::smGlobalKeyAttrMemoryPool->GetCount();
        EXPECT_EQ(Retrieve(read), c.mIsSound ? "" : "Corrupted animation data.") << c.mName;
        EXPECT_EQ(Values(read), c.mLeft) << c.mName;
        // If no key survives, the value is 1, that of the first stored key, and not the stored
        // default 77.
        EXPECT_EQ(read.GetValue(), c.mLeft.empty() ? 1 : 77) << c.mName;
        // Flags of 0, as in the case of nothing but zeros, name no interpolation, so the reader
        // has to put one in.
        for (int key = 0; key < read.KeyGetCount(); ++key)
            EXPECT_NE(read.KeyGetInterpolation(key), 0u) << c.mName << ' ' << key;
        read.KeyClear();
        EXPECT_EQ(KFCurve::smGlobalKeyAttrMemoryPool->GetCount(), records) << c.mName;
    }
}

TEST_F(CurveStoreTest, DoubleValuesAreNarrowed) {
    const std::int64_t time = 0;
    const double value = 0.1;
    const unsigned int flags = kKeyLinear, count = 1;
    const float data[4] = {};
    Write(true, [&](FbxIO& io) {
        io.FieldWriteD("Default", 0);
        io.FieldWriteI("KeyVer", 4008);
        io.FieldWriteBegin("KeyTime");
        io.FieldWriteArrayLL(1, &time);
        io.FieldWriteEnd();
        io.FieldWriteBegin("KeyValueDouble");
        // Values in this field are doubles. 0.1 has to come out as the nearest float, without an
        // error being reported.
        io.FieldWriteArrayD(1, &value);
        io.FieldWriteEnd();
        io.FieldWriteBegin("KeyAttrFlags");
        io.FieldWriteArrayUI(1, &flags);
        io.FieldWriteEnd();
        io.FieldWriteBegin("KeyAttrDataFloat");
        io.FieldWriteArrayF(4, data);
        io.FieldWriteEnd();
        io.FieldWriteBegin("KeyAttrRefCount");
        io.FieldWriteArrayUI(1, &count);
        io.FieldWriteEnd();
    });
    KFCurve read;
    EXPECT_EQ(Retrieve(read), "");
    EXPECT_EQ(Values(read), std::vector<float>{0.1f});
}

// --- The older list ---

TEST_F(CurveStoreTest, EveryListVersionInBothEncodings) {
    KFCurve curve;
    FillAllKinds(curve);
    for (bool binary : {true, false}) {
        for (int version : {4005, 4006}) {
            Store(curve, binary, version);
            KFCurve read;
            EXPECT_EQ(Retrieve(read), "") << binary << ' ' << version;
            ASSERT_EQ(read.KeyGetCount(), 9);
            // The list is held to the shape of the curve and not to identical records, so both
            // curves are sampled every eighth of a second and compared with a tolerance.
            for (double seconds = 0; seconds < 8; seconds += 0.125) {
                EXPECT_NEAR(read.Evaluate(At(seconds)), curve.Evaluate(At(seconds)), 2e-3)
                    << binary << ' ' << version << ' ' << seconds;
            }
            EXPECT_EQ(read.GetPreExtrapolationCount(), 3u);
        }
    }
}

// An auto key keeps its weights, and what the key before it says about its left side.
TEST_F(CurveStoreTest, AutoKeysInLists) {
    constexpr std::uint32_t kAuto = kKeyCubic | kKeyAuto;
    KFCurve curve;
    AddKey(curve, 0, 0, kAuto);
    AddKey(curve, 1, 4, kAuto);
    // The 60 is for the left side of the auto key at second 4 but lies in the record of this user
    // key, while the 20 for its right side lies in its own. Writing a key thus needs two records.
    AddKey(curve, 2, 0, kCubicUserBreak, 5, 60);
    AddKey(curve, 4, 3, kAuto, 20);
    AddKey(curve, 5, -6, kAuto);
    curve.KeySetRightTangeantWeight(0, 0.6f);
    curve.KeySetLeftTangeantWeight(3, 0.1f);
    curve.KeySetLeftTangeantWeight(4, 0.5f);
    for (int version : {4004, 4005, 4006}) {
        Store(curve, true, version);
        KFCurve read;
        EXPECT_EQ(Retrieve(read), "") << version;
        for (double seconds = 0; seconds < 5; seconds += 0.125) {
            EXPECT_NEAR(read.Evaluate(At(seconds)), curve.Evaluate(At(seconds)), 2e-3)
                << version << ' ' << seconds;
        }
    }
}

// The oldest form that is still written turns auto keys that it can't express into user keys.
TEST_F(CurveStoreTest, AutoKeysInVersion4004) {
    KFCurve curve, read;
    constexpr std::uint32_t kAuto = kKeyCubic | kKeyAuto;
    AddKey(curve, 0, 0, kAuto);
    // The value 50 is what version 4004 can't express, so key 1 comes back as a user key with the
    // same right slope. Keys 0 and 2, whose value is 0, stay auto.
    AddKey(curve, 1, 4, kAuto, 50, 0);
    AddKey(curve, 2, 0, kAuto, 0, -3);
    AddKey(curve, 3, 5, kCubicUser, -3, 0);
    AddKey(curve, 4, 5, kAuto);
    Store(curve, true, 4004);
    EXPECT_EQ(Retrieve(read), "");
    EXPECT_EQ(read.KeyGetFlags(0), kAuto);
    EXPECT_EQ(read.KeyGetFlags(1), kCubicUser);
    EXPECT_EQ(read.KeyGetFlags(2), kAuto);
    EXPECT_FLOAT_EQ(read.KeyGetLeftDerivative(2), curve.KeyGetLeftDerivative(2));
    EXPECT_FLOAT_EQ(read.KeyGetRightDerivative(1), curve.KeyGetRightDerivative(1));
    EXPECT_EQ(read.KeyGetLeftDerivative(3), -3);
}

// Auto keys of today are others than those that this version knows.
TEST_F(CurveStoreTest, Version4004KeepsTheShape) {
    constexpr std::uint32_t kAuto = kKeyCubic | kKeyAuto, kToday = kAuto | kKeyTimeIndependent;
    constexpr std::uint32_t kBroken = kCubicUser | kKeyBreak;
    KFCurve curve, read;
    double second = 0;
    for (const std::uint32_t flags :
         {kToday, kCubicUser, kToday, kBroken, kAuto | kKeyClamp, kAuto, kToday, kAuto, kBroken, kToday}) {
        // A user key has the slope 1 on its right and holds -2 for the left side of the key after
        // it. The other kinds hold 0 for both.
        const float slope = flags & kKeyUser ? 1.0f : 0.0f;
        AddKey(curve, second, static_cast<float>(std::sin(second) * 5), flags, slope, -2 * slope);
        // The steps vary from 0.5 to less than 1.75 seconds. With even steps the mean of two
        // secants equals the slope across both, which would hide a mix-up of the auto kinds.
        second += 0.5 + std::fmod(second, 1.25);
    }
    Store(curve, false, 4004);
    EXPECT_EQ(Retrieve(read), "");
    for (double at = 0; at < second; at += 0.125)
        EXPECT_NEAR(read.Evaluate(At(at)), curve.Evaluate(At(at)), 2e-3) << at;
}

// One value of a list: a time in seconds, a number or a letter.
struct Item {
    enum { eTime, eNumber, eLetter } mKind;
    double mNumber = 0;
    char mLetter = 0;
    // The constructors are implicit, so that a list in braces can mix letters and numbers. Numbers
    // must be written as 1.0: a plain 1 converts to char and to double equally well and doesn't
    // compile.
    Item(char letter) : mKind(eLetter), mLetter(letter) {}
    Item(double number) : mKind(eNumber), mNumber(number) {}
    static Item Time(double seconds) {
        Item item(seconds);
        item.mKind = eTime;
        return item;
    }
};

TEST_F(CurveStoreTest, ListsOfEveryAge) {
    const auto t = Item::Time;
    // mCount is what KeyCount claims and need not match the items. Of two keys at the same time
    // the first stays, a key with an unknown letter is dropped, and a count of 2000000000 with one
    // key behind it gives that key; these three report an error. A surplus number before the next
    // time is skipped without one.
    const struct {
        const char* mName;
        int mVersion;
        int mCount;
        std::vector<Item> mItems;
        std::vector<float> mLeft;
        std::uint32_t mLastFlags;
        bool mIsSound = false;
    } cases[] = {
        {"no constant mode", 4003, 2, {t(0), 1.0, 'C', t(1), 2.0, 'L'}, {1, 2}, kKeyLinear, true},
        {"constant mode",
         4004,
         2,
         {t(0), 1.0, 'L', t(1), 2.0, 'C', 'n'},
         {1, 2},
         kKeyConstant | kKeyConstantNext,
         true},
        {"no weight mode", 4001, 1, {t(0), 1.0, 'U', 's', 3.0, 4.0}, {1}, kCubicUser, true},
        {"weights",
         4005,
         1,
         {t(0), 1.0, 'U', 'b', 3.0, 4.0, 'a', 1.0, 0.0},
         {1},
         kCubicUserBreak | kKeyWeightedMask,
         true},
        {"clamp", 4005, 1, {t(0), 1.0, 'U', 'a', 'c'}, {1}, kKeyCubic | kKeyAuto | kKeyClamp, true},
        {"both clamps", 4006, 1, {t(0), 1.0, 'U', 'a', 'b'}, {1}, kCubicAuto | kKeyClamp, true},
        {"same time", 4005, 3, {t(0), 1.0, 'L', t(0), 2.0, 'L', t(1), 3.0, 'L'}, {1, 3}, kKeyLinear},
        {"unknown letter", 4005, 2, {t(0), 1.0, 'x', t(1), 2.0, 'L'}, {2}, kKeyLinear},
        {"stray value", 4005, 2, {t(0), 1.0, 'L', 9.0, t(1), 2.0, 'L'}, {1, 2}, kKeyLinear, true},
        {"huge count", 4005, 2000000000, {t(0), 1.0, 'L'}, {1}, kKeyLinear},
    };
    for (const auto& c : cases) {
        Write(true, [&](FbxIO& io) {
            io.FieldWriteD("Default", 0);
            io.FieldWriteI("KeyVer", c.mVersion);
            io.FieldWriteI("KeyCount", c.mCount);
            io.FieldWriteBegin("Key");
            for (const Item& item : c.mItems) {
                if (item.mKind == Item::eTime) io.FieldWriteT(At(item.mNumber));
                if (item.mKind == Item::eNumber) io.FieldWriteD(item.mNumber);
                if (item.mKind == Item::eLetter) io.FieldWriteCH(item.mLetter);
            }
            io.FieldWriteEnd();
        });
        KFCurve read;
        EXPECT_EQ(Retrieve(read), c.mIsSound ? "" : "Corrupted animation data.") << c.mName;
        EXPECT_EQ(Values(read), c.mLeft) << c.mName;
        ASSERT_GT(read.KeyGetCount(), 0);
        EXPECT_EQ(read.KeyGetFlags(read.KeyGetCount() - 1), c.mLastFlags) << c.mName;
        // The stored weights 1.0 and 0.0 are out of range and end at the limits, 9899 and 1 units.
        if (c.mName == std::string("weights")) {
            EXPECT_EQ(read.KeyGetAttr(0)->GetPacked(eKFCurveRightWeight), 9899);
            EXPECT_EQ(read.KeyGetAttr(0)->GetPacked(eKFCurveNextLeftWeight), 1);
        }
    }
}

// 'B' keys hold control values; the slope is three times their distance over the time between the keys.
TEST_F(CurveStoreTest, OldestKeysAreRepaired) {
    Write(true, [&](FbxIO& io) {
        io.FieldWriteD("Default", 0);
        io.FieldWriteI("KeyVer", 3000);
        io.FieldWriteI("KeyCount", 3);
        io.FieldWriteBegin("Key");
        for (int i = 0; i < 3; ++i) {
            io.FieldWriteT(At(2 * i));
            io.FieldWriteD(i);
            io.FieldWriteCH('B');
            io.FieldWriteCH('B');
            io.FieldWriteD(i - 2.0);  // the control value before the key
            io.FieldWriteD(i + 4.0);  // and after it
        }
        io.FieldWriteEnd();
    });
    KFCurve read;
    EXPECT_EQ(Retrieve(read), "");
    ASSERT_EQ(read.KeyGetCount(), 3);
    // After key 0 the control value is 4 and the key's own is 0, with 2 seconds to the next: 3 * 4
    // / 2 = 6. Before key 1 they are -1 and 1: 3 * 2 / 2 = 3.
    EXPECT_FLOAT_EQ(read.KeyGetRightDerivative(0), 6);
    EXPECT_FLOAT_EQ(read.KeyGetLeftDerivative(1), 3);
    EXPECT_FLOAT_EQ(read.KeyGetRightDerivative(1), 6);
    EXPECT_TRUE(read.KeyGetAttr(2)->IsCubic());
}

// Nodes with channels, layers and time warps, as takes of older files hold them.
TEST_F(CurveStoreTest, KeepsTreesOfCurveNodes) {
    const auto makeTree = [] {
        KFCurveNode* tree =
            FCurveNodeCreateFromDataType(KDataTypeLclTranslation::DataType, "Lcl Translation");
        tree->CreateFCurve();
        return tree;
    };
    KFCurveNode *tree = makeTree(), *warp = KFCurveNodeCreate("Warp", KDataTypeTimeWarp::DataType);
    // The second channel gets a key, the first just a default value, and the third has its key in
    // layer 4, so that mixed-up channels or layers show.
    AddKey(*tree->Get(1)->FCurveGet(), 2, 7);
    tree->Get(0)->FCurveGet()->SetValue(3);
    tree->CreateLayerAt(4);
    AddKey(*tree->LayerGet(4)->Get(2)->FCurveGet(), 1, 9);
    tree->TimeWarpSet(warp);
    FbxMultiMap warps;
    // The map ties the number 5 to the address of the node. With it in place, the node that is
    // read gets this very time warp and not a copy.
    warps.Add(5, reinterpret_cast<std::uint64_t>(warp));
    KFCurve_SetTWSet(&warps);
    for (const bool binary : {false, true}) {
        Write(binary, [&](FbxIO& io) {
            tree->FbxStore(&io, false, true, true, "Channel", false, KFCurve::eKeyVersion4005);
        });
        // A node that is there takes up what was stored under its short name, and no channel that it lacks.
        KFCurveNode *parent = KFCurveNodeCreate("Transform", static_cast<KDataType*>(nullptr)),
                    *copy = makeTree();
        parent->Add(copy);
        // The copy loses its first channel, so the second, whose stored key has the value 7, is
        // now at index 0. Reading must fill the two that are left and not bring the first one
        // back.
        copy->Delete(0);
        EXPECT_EQ(
            Read([&](FbxIO& io) { EXPECT_EQ(KFCurveNodeCreate(&io, parent, false, false, false), copy); }),
            "");
        ASSERT_EQ(copy->GetCount(), 2);
        EXPECT_EQ(copy->Get(0)->FCurveGet()->KeyGetValue(0), 7);
        EXPECT_EQ(copy->GetLayerType(), KFCL_ADD);
        EXPECT_EQ(copy->TimeWarpGet(), warp);
        ASSERT_TRUE(copy->LayerGet(4));
        EXPECT_EQ(copy->LayerGet(4)->FindRecursive("Z")->FCurveGet()->KeyGetValue(0), 9);
        parent->Destroy();
        // Without a parent everything is made anew.
        KFCurveNode* whole = nullptr;
        Read([&](FbxIO& io) { whole = KFCurveNodeCreate(&io, false, false); });
        ASSERT_TRUE(whole);
        // The document holds the short name T, and with no existing node to match it, the new node
        // is called that.
        EXPECT_STREQ(whole->GetName(), "T");
        ASSERT_EQ(whole->GetCount(), 3);
        EXPECT_EQ(whole->Get(0)->FCurveGet()->GetValue(), 3);
        whole->Destroy();
    }
    // The map is a local variable, so it must not stay registered beyond this test.
    KFCurve_SetTWSet(nullptr);
    tree->Destroy();
}

}  // namespace
}  // namespace fbxsdk
