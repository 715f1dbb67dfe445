// A keyed curve as a group of FBX records. Key versions from 4007 on store the keys as parallel arrays; older
// ones as one list of values (kfcurve_liststore.cpp).
#include <algorithm>
#include <charconv>
#include <cstddef>
#include <cstring>
#include <memory_resource>
#include <string>
#include <type_traits>
#include <vector>

#include "fbxsdk/base/fbxstatus.h"
#include "fbxsdk/base/fbxtimecode.h"
#include "fbxsdk/curves/kfcurve.h"
#include "fbxsdk/curves/kfcurveglobals.h"
#include "fbxsdk/fileio/container/fbxio.h"

namespace fbxsdk {

namespace {

// Extrapolation types by letter, from type 1 on. Before key version 4009 the last one had no letter of its
// own.
constexpr char kExtrapolationLetters[] = "CRMKA";
// The string of letters needs one for each type up to this.
constexpr int kLastExtrapolation = KFCurve::eExtrapolationRelative;

// Type 2 gives 'R'. A type outside the range gives '0', which ExtrapolationType reads as 0 again.
char ExtrapolationLetter(std::uint32_t type, int version) {
    if (type < 1 || type > kLastExtrapolation) return '0';
    if (type == kLastExtrapolation && version < KFCurve::eKeyVersion4009) return 'C';
    return kExtrapolationLetters[type - 1];
}

// An unknown letter gives 0. The last type, written as 'C' for an older version, comes back as
// type 1.
std::uint32_t ExtrapolationType(char letter) {
    for (int i = 0; i < kLastExtrapolation; ++i) {
        if (kExtrapolationLetters[i] == letter) return static_cast<std::uint32_t>(i + 1);
    }
    return 0;
}

void StoreExtrapolation(FbxIO* io, const char* name, std::uint32_t type, std::uint32_t count, int version) {
    // Nothing is written for these, and a reader that finds no record leaves its fields as they
    // are.
    if (type == 0 || (type == KFCurve::eExtrapolationConstant && count == 0)) return;
    io->FieldWriteBegin(name);
    io->FieldWriteBlockBegin();
    io->FieldWriteCH("Type", ExtrapolationLetter(type, version));
    io->FieldWriteI("Repetition", static_cast<int>(count));
    io->FieldWriteBlockEnd();
    io->FieldWriteEnd();
}

// Calls `visit` with each of the first `count` keys, block by block, and with its index.
template <class Visit>
void VisitRecords(KFCurveKeyRecord* const* blocks, int count, Visit visit) {
    // The last block may be partly filled, so its end comes from the keys that remain. With a
    // count of 0 the table isn't touched and may be null.
    for (int first = 0; first < count; first += KFCurve::kKeysPerBlock, ++blocks) {
        const int end = std::min(KFCurve::kKeysPerBlock, count - first);
        for (int i = 0; i < end; ++i)
            visit((*blocks)[i], first + i);
    }
}

// A run of consecutive keys that refer to the same attribute record.
struct AttrRuns {
    // The three arrays run in parallel and become file records as they are.
    std::pmr::vector<std::uint32_t> mFlags;
    std::pmr::vector<std::uint32_t> mData;  // four words for each run
    // How many keys each run covers; together they make up the number of keys.
    std::pmr::vector<std::uint32_t> mCounts;

    // Compares records by address, not content: keys with records A, A, B, A give the counts 2, 1,
    // 1. Each key must have a record, since the first of a run is read through its pointer.
    AttrRuns(KFCurveKeyRecord* const* blocks, int count, std::pmr::memory_resource* memory)
        : mFlags(memory), mData(memory), mCounts(memory) {
        // Enough for most curves.
        const auto expected = static_cast<std::size_t>(std::min(count, 16));
        mFlags.reserve(expected);
        mData.reserve(4 * expected);
        mCounts.reserve(expected);
        const KPriFCurveKeyAttr* current = nullptr;
        VisitRecords(blocks, count, [&](const KFCurveKeyRecord& key, int) {
            if (key.mAttr == current) {
                ++mCounts.back();
                return;
            }
            current = key.mAttr;
            mFlags.push_back(current->mFlags);
            mData.insert(mData.end(), current->mData, current->mData + 4);
            mCounts.push_back(1);
        });
    }
    int Count() const { return static_cast<int>(mFlags.size()); }
    // Puts the content of a run together again; the words of run 2 start at index 8.
    KFCurveKeyContent Content(int run) const {
        const std::uint32_t* data = &mData[static_cast<std::size_t>(run) * 4];
        return {mFlags[static_cast<std::size_t>(run)], {data[0], data[1], data[2], data[3]}};
    }
};

// --- What the ASCII encoding says about the numbers that follow ---

struct FlagName {
    // A name applies when the flags under mMask equal mBits, so mBits of 0 names the absence of a
    // flag, as for "ConstantStandard".
    std::uint32_t mMask;
    std::uint32_t mBits;
    std::uint32_t mInterpolation;  // 0: for every key
    const char* mName;
};

// The order here is the order of the names in the text.
constexpr FlagName kFlagNames[] = {
    {kKeyConstant, kKeyConstant, 0, "Constant"},
    {kKeyLinear, kKeyLinear, 0, "Linear"},
    {kKeyCubic, kKeyCubic, 0, "Cubic"},
    {kKeyConstantNext, 0, kKeyConstant, "ConstantStandard"},
    {kKeyConstantNext, kKeyConstantNext, kKeyConstant, "ConstantNext"},
    {kKeyAuto, kKeyAuto, kKeyCubic, "TangeantAuto"},
    {kKeyTCB, kKeyTCB, kKeyCubic, "TangeantTCB"},
    {kKeyUser, kKeyUser, kKeyCubic, "TangeantUser"},
    {kKeyBreak, kKeyBreak, kKeyCubic, "GenericBreak"},
    {kKeyClamp, kKeyClamp, kKeyCubic, "GenericClamp"},
    {kKeyTimeIndependent, kKeyTimeIndependent, kKeyCubic, "GenericTimeIndependent"},
    {kKeyClampProgressive, kKeyClampProgressive, kKeyCubic, "GenericClampProgressive"},
    {kKeyShowLeft, kKeyShowLeft, kKeyCubic, "TangeantShowLeft"},
    {kKeyShowRight, kKeyShowRight, kKeyCubic, "TangeantShowRight"},
    {kKeyWeightedRight, kKeyWeightedRight, 0, "WeightedRight"},
    {kKeyWeightedNextLeft, kKeyWeightedNextLeft, 0, "WeightedNextLeft"},
    {kKeyVelocityRight, kKeyVelocityRight, 0, "VelocityRight"},
    {kKeyVelocityNextLeft, kKeyVelocityNextLeft, 0, "VelocityNextLeft"},
    {kKeySelectLeft, kKeySelectLeft, 0, "SelectLeft"},
    {kKeySelectRight, kKeySelectRight, 0, "SelectRight"},
    {kKeyMarked, kKeyMarked, 0, "Marked4Manipulation"},
};

// Joins the names that apply with a bar: a constant key without the flag for the next value reads
// "Constant|ConstantStandard".
void DescribeFlags(const KFCurveKeyContent& content, std::string& text) {
    const char* separator = "";
    for (const FlagName& flag : kFlagNames) {
        if ((content.mFlags & flag.mMask) != flag.mBits) continue;
        // Without this, a key that isn't cubic could be described by tangent names that say
        // nothing about it.
        if (flag.mInterpolation && content.Interpolation() != flag.mInterpolation) continue;
        text.append(separator).append(flag.mName);
        separator = "|";
    }
}

// Writes up to six significant digits, 1 as "1" and 0.3333333 as "0.333333", whatever the locale.
// to_chars adds no terminating zero, so the digits are appended by their end.
void Append(std::string& text, const char* name, float value) {
    char digits[64];
    const auto end = std::to_chars(digits, digits + sizeof digits, value, std::chars_format::general, 6).ptr;
    text.append(name).append(digits, end);
}

// The same four words have two readings. With TCB, three are plain floats; otherwise two are
// slopes and the weights and velocities are fractions, which GetFraction unpacks.
void DescribeData(const KFCurveKeyContent& content, std::string& text) {
    if (content.mFlags & kKeyTCB) {
        Append(text, "TCBTension:", content.GetFloat(eKFCurveTCBTension));
        Append(text, ", TCBContinuity:", content.GetFloat(eKFCurveTCBContinuity));
        Append(text, ", TCBBias:", content.GetFloat(eKFCurveTCBBias));
        return;
    }
    const bool isAuto = (content.mFlags & kKeyAuto) != 0;
    Append(text, isAuto ? "RightAuto:" : "RightSlope:", content.GetFloat(eKFCurveRightSlope));
    Append(text, isAuto ? ", NextLeftAuto:" : ", NextLeftSlope:", content.GetFloat(eKFCurveNextLeftSlope));
    Append(text, ", RightWeight:", content.GetFraction(eKFCurveRightWeight));
    Append(text, ", NextLeftWeight:", content.GetFraction(eKFCurveNextLeftWeight));
    Append(text, ", RightVelocity:", content.GetFraction(eKFCurveRightVelocity));
    Append(text, ", NextLeftVelocity:", content.GetFraction(eKFCurveNextLeftVelocity));
}

// Writes the runs as comments in front of the numbers they explain. The text goes out once it has
// passed the limit, so a comment can exceed it by one entry, and further comments continue without
// the record's name.
void WriteDescription(FbxIO* io, const char* record, const char* separator, const AttrRuns& runs,
                      void (*describe)(const KFCurveKeyContent&, std::string&)) {
    constexpr std::size_t kLongest = 2048;
    std::string text = std::string(record) + ": ";
    for (int run = 0; run < runs.Count(); ++run) {
        describe(runs.Content(run), text);
        if (run + 1 < runs.Count()) text += separator;
        if (text.size() <= kLongest) continue;
        io->WriteComments(text.c_str());
        text.clear();
    }
    // Empty when the last run has just been written by the loop.
    if (!text.empty()) io->WriteComments(text.c_str());
}

// Only notes the failure in the status. Reading goes on, and the callers keep what is usable.
void SetCorrupted(FbxIO* io) {
    io->GetStatus().SetCode(FbxStatus::eUnknownError, "Corrupted animation data.");
}

// Calls `take` with the values of a record and their number; there are none when it is missing.
template <typename T, typename Take>
void TakeArray(FbxIO* io, const char* name, Take take) {
    int count = 0;
    // A missing record still leads to a call, with null and 0, so `take` must look at the count
    // before it uses the pointer.
    if (!io->FieldReadBegin(name)) return take(static_cast<const T*>(nullptr), count);
    // The null pointer only selects the overload for the type of the elements.
    const T* values = io->FieldReadArray(count, static_cast<const T*>(nullptr));
    std::vector<T> singles;
    // Type codes below 'a' are those of single values; arrays have lower-case letters.
    if (count == 0 && io->FieldReadGetType() < 'a') {
        // Of a program that writes no arrays.
        singles.resize(static_cast<std::size_t>(io->FieldReadGetRemain()));
        for (T& value : singles) {
            if constexpr (std::is_floating_point_v<T>)
                value = static_cast<T>(io->FieldReadD());
            else
                value = static_cast<T>(io->FieldReadLL());
        }
        // From here the values live in a local vector, so `take` must copy what it wants to keep.
        values = singles.data();
        count = static_cast<int>(singles.size());
    }
    take(values, count);
    io->FieldReadEnd();
}

// The attributes of the next so many keys.
struct StoredAttr {
    // Stands until the data is read, so a file without data still yields usable attributes.
    KFCurveKeyContent mContent = KFCurveKeyContent::Default();
    // One key for each attribute unless the file gives counts.
    std::uint32_t mKeys = 1;
};

// Reads one entry for each run of keys. The flags come first, as they fix how many entries there
// are and the data is checked against that number.
std::vector<StoredAttr> ReadAttrs(FbxIO* io, int version) {
    std::vector<StoredAttr> attrs;
    TakeArray<unsigned int>(io, "KeyAttrFlags", [&](const unsigned int* flags, int count) {
        // A negative count becomes 0 and is then reported as corrupted, like a missing record.
        attrs.resize(static_cast<std::size_t>(std::max(count, 0)));
        for (StoredAttr& attr : attrs)
            attr.mContent.mFlags = *flags++;
    });
    if (attrs.empty()) SetCorrupted(io);

    const auto takeData = [&](const auto* words, int count) {
        // Whole groups of four are compared: 9 words still serve 2 attributes, and the ninth is
        // ignored. On a mismatch the standard data stays.
        if (count < 0 || static_cast<std::size_t>(count / 4) != attrs.size()) {
            SetCorrupted(io);
            return;
        }
        for (StoredAttr& attr : attrs) {
            // Copies bits, whether the words came as integers or floats, because the packed
            // fractions would not survive a conversion of values.
            std::memcpy(attr.mContent.mData, words, sizeof attr.mContent.mData);
            words += 4;
        }
    };
    // Without it the standard data stays.
    constexpr const char* kData = "KeyAttrDataFloat";
    if (!io->FieldReadBegin(kData)) return attrs;
    // Text has patterns of bits, except in the first version. Integers in binary files are such, too.
    if (io->IsBinary() ? io->FieldReadGetType() == 'i' : version != KFCurve::eKeyVersion4007) {
        TakeArray<int>(io, kData, takeData);
    } else if (io->IsBinary()) {
        TakeArray<float>(io, kData, takeData);
    } else {
        int count = 0;
        const float* words = io->FieldReadArrayFExact(count);
        takeData(words, count);
        io->FieldReadEnd();
    }
    return attrs;
}

// Each attribute goes to one key when the counts are useless.
void ReadAttrCounts(FbxIO* io, std::vector<StoredAttr>& attrs, int keyCount) {
    const auto keys = static_cast<std::size_t>(keyCount);
    if (io->FieldGetInstanceCount("KeyAttrRefCount") == 0) {
        // One attribute more than there are keys is tolerated; the caller hands out none beyond
        // the last key.
        if (attrs.size() > keys + 1) SetCorrupted(io);
        // The last one goes on.
        if (!attrs.empty() && attrs.size() <= keys)
            attrs.back().mKeys = static_cast<std::uint32_t>(keys + 1 - attrs.size());
        return;
    }
    TakeArray<unsigned int>(io, "KeyAttrRefCount", [&](const unsigned int* counts, int count) {
        const bool isSound = count >= 0 && static_cast<std::size_t>(count) == attrs.size();
        // Summed in 64 bits, so that huge counts can't wrap around to the right total.
        std::uint64_t sum = 0;
        // When the number of counts is wrong, none is taken and each attribute keeps its single
        // key.
        for (std::size_t i = 0; isSound && i < attrs.size(); ++i)
            sum += attrs[i].mKeys = counts[i];
        if (!isSound || sum != keys) SetCorrupted(io);
    });
}

}  // namespace

// --- Writing ---

bool KFCurve::FbxStore(FbxIO* io, bool onlyDefaults, bool color, FbxStoreVersionID version) {
    // Written even for a curve without keys; the reading side looks for this record first.
    io->FieldWriteD("Default", mValue);
    if (onlyDefaults) return true;
    if (mKeyCount > 0) {
        // Tells the reader which of the two layouts follows.
        io->FieldWriteI("KeyVer", version);
        if (version < eKeyVersion4007) {
            FbxStoreKeyList(io, version);
        } else {
            FbxStorePriKeyAndAttrArrays(io, version);
        }
        StoreExtrapolation(io, "Pre-Extrapolation", mPreExtrapolation, mPreExtrapolationCount, version);
        StoreExtrapolation(io, "Post-Extrapolation", mPostExtrapolation, mPostExtrapolationCount, version);
    }
    if (color) {
        const double values[] = {mColor[0], mColor[1], mColor[2]};
        io->FieldWrite3D("Color", values);
    }
    return true;
}

// Gathers the keys into arrays first, then writes them as five records: times and values with one
// entry for each key, flags, data and counts with one for each run.
void KFCurve::FbxStorePriKeyAndAttrArrays(FbxIO* io, FbxStoreVersionID version) {
    const auto count = static_cast<std::size_t>(mKeyCount);
    // Most curves are short, and there are many: their arrays need no memory from the heap.
    std::byte buffer[4096];
    // Declared before the vectors that draw on it, so that it outlives them. 100 keys take 1200
    // bytes for times and values; once the buffer is used up, memory comes from the heap.
    std::pmr::monotonic_buffer_resource memory(buffer, sizeof buffer);
    std::pmr::vector<std::int64_t> times(count, &memory);
    std::pmr::vector<float> values(count, &memory);
    const bool convert = io->NeedTCConversion();
    VisitRecords(mBlocks, mKeyCount, [&](const KFCurveKeyRecord& key, int i) {
        // RetrieveTimes undoes this conversion under the same condition.
        times[static_cast<std::size_t>(i)] = convert ? FbxTCToLegacy(key.mTime.Get()) : key.mTime.Get();
        values[static_cast<std::size_t>(i)] = key.mValue;
    });
    const AttrRuns runs(mBlocks, mKeyCount, &memory);
    const bool isText = !io->IsBinary();

    io->FieldWriteBegin("KeyTime");
    io->FieldWriteArrayLL(mKeyCount, times.data());
    io->FieldWriteEnd();
    io->FieldWriteBegin("KeyValueFloat");
    io->FieldWriteArrayF(mKeyCount, values.data());
    io->FieldWriteEnd();

    if (isText) WriteDescription(io, "KeyAttrFlags", ", ", runs, DescribeFlags);
    io->FieldWriteBegin("KeyAttrFlags");
    io->FieldWriteArrayUI(runs.Count(), runs.mFlags.data());
    io->FieldWriteEnd();

    // Text would lose the weights, which aren't numbers as floats; so it holds the bit patterns.
    const bool asPatterns = isText && version != eKeyVersion4007;
    if (asPatterns) WriteDescription(io, "KeyAttrDataFloat", "; ", runs, DescribeData);
    io->FieldWriteBegin("KeyAttrDataFloat");
    if (asPatterns) {
        const std::vector<int> patterns(runs.mData.begin(), runs.mData.end());
        // The count is that of runs, with four numbers each, so 3 runs write 12 numbers.
        io->FieldWriteArrayI(runs.Count(), patterns.data(), 4);
    } else {
        std::pmr::vector<float> floats(&memory);
        floats.reserve(runs.mData.size());
        for (std::uint32_t word : runs.mData) {
            // Keeps the bits of each word; a cast would convert its value instead and destroy the
            // packed fractions.
            floats.push_back(std::bit_cast<float>(word));
        }
        io->FieldWriteArrayFExact(runs.Count(), floats.data(), 4);
    }
    io->FieldWriteEnd();

    io->FieldWriteBegin("KeyAttrRefCount");
    // ReadAttrCounts expects the sum of these to equal the number of keys.
    io->FieldWriteArrayUI(runs.Count(), runs.mCounts.data());
    io->FieldWriteEnd();
}

// --- Reading ---

KFCurve* KFCurveCreate(FbxIO* io, KFCurve* curve, bool onlyDefaults, bool color) {
    // Without this record nothing is created, and a curve passed in stays as it was. The field
    // stays open here, as FbxInternalRetrieve reads and closes it.
    if (!io->FieldReadBegin("Default")) return nullptr;
    if (!curve) curve = KFCurveCreate();
    curve->FbxInternalRetrieve(io, onlyDefaults, color);
    return curve;
}

KFCurve* KFCurveCreate(FbxIO* io, bool onlyDefaults, bool color) {
    return KFCurveCreate(io, nullptr, onlyDefaults, color);
}

bool KFCurve::FbxRetrieve(FbxIO* io, bool onlyDefaults, bool color) {
    // Keys without a default value are taken all the same.
    if (!io->FieldReadBegin("Default") && io->FieldGetInstanceCount("KeyTime") == 0) return false;
    // Reached with or without an opened default value; keys stored as arrays are reason enough to
    // read.
    return FbxInternalRetrieve(io, onlyDefaults, color);
}

// Replaces the whole content of the curve. Keys are read first, those without usable attributes
// are taken out, old tangents are repaired, and last the attributes are shared. Returns true even
// for damaged data, which shows in the status of `io`.
bool KFCurve::FbxInternalRetrieve(FbxIO* io, bool onlyDefaults, bool color) {
    // An open bracket: what is half read notifies nobody, whichever edits build it.
    struct Quiet {
        KFCurve& mCurve;
        explicit Quiet(KFCurve& curve) : mCurve(curve) { mCurve.KeyModifyBegin(); }
        // Lowers the depth directly, and does so on each way out, including the early return for
        // defaults only.
        ~Quiet() { --mCurve.mModifyDepth; }
    };
    {
        const Quiet quiet(*this);
        KeyClear();
        SetValue(static_cast<float>(io->FieldReadD()));
        io->FieldReadEnd();
        if (onlyDefaults) return true;

        const bool hasArrays = io->FieldGetInstanceCount("KeyTime") > 0;
        // Without a version, the presence of key times decides: arrays are read as version 4009,
        // anything else as an old list.
        const int version = io->FieldReadI("KeyVer", hasArrays ? eKeyVersion4009 : 0);
        std::vector<int> badKeys;
        if (version >= eKeyVersion4007) {
            FbxRetrievePriKeyAndAttrArrays(io, version);
            VisitRecords(mBlocks, mKeyCount, [&](const KFCurveKeyRecord& key, int i) {
                // Keys remain without a record when the attributes ran out before the keys did.
                // They are collected in rising order, which RemoveKeys relies on.
                if (!key.mAttr) badKeys.push_back(i);
            });
        } else {
            FbxRetrieveKeyList(io, version, badKeys);
        }
        if (color && io->FieldReadBegin("Color")) {
            for (float& component : mColor) {
                component = static_cast<float>(io->FieldReadD());
            }
            io->FieldReadEnd();
        }
        RemoveKeys(badKeys);
        // Runs after the removal, so that it works on the neighbours that stay.
        if (version < eKeyVersion4000 && mKeyCount > 0) RepairLegacyTangents();
        CandidateClear();
    }
    // Drops the events gathered while reading. Callbacks come back on only when no outer bracket
    // is open.
    CallbackClear();
    if (mModifyDepth == 0) CallbackEnable(true);
    // KeyAttrShrink cuts the upper bound down to the last pair of keys.
    KeyAttrShrink(0, mKeyCount);
    return true;
}

// Takes out many keys in one pass. A key that loses the one before it keeps its left tangent.
void KFCurve::RemoveKeys(const std::vector<int>& keys) {
    // `keys` must be in rising order without duplicates, since one cursor runs along it in both
    // loops.
    if (keys.empty()) return;
    // A curve that loses all its keys keeps the value of the first one as its own.
    if (static_cast<int>(keys.size()) == mKeyCount) mValue = KeyGetValue(0);
    std::vector<std::pair<int, KFCurveTangeantInfo>> leftTangents;
    std::size_t removed = 0;
    int kept = 0;
    for (int i = 0; i < mKeyCount; ++i) {
        if (removed < keys.size() && keys[removed] == i) {
            ++removed;
        } else {
            // Taken before any key moves. Removing 1 and 2 of five keys makes key 3 the one to
            // note, under its new index 1; with no kept key before it there is nothing to restore.
            const bool followsRemoved = kept > 0 && removed > 0 && keys[removed - 1] == i - 1;
            if (followsRemoved) leftTangents.emplace_back(kept, TakeLeftTangent(i));
            ++kept;
        }
    }
    removed = 0;
    kept = 0;
    for (int i = 0; i < mKeyCount; ++i) {
        if (removed < keys.size() && keys[removed] == i) {
            ReleaseAttr(Record(i).mAttr);
            ++removed;
        } else {
            // Copies the record with its reference, so the count stays right without RefAttr.
            Record(kept++) = Record(i);
        }
    }
    for (int i = kept; i < mKeyCount; ++i) {
        // The tail holds copies of records that moved down, so it is cleared without a release.
        Record(i) = KFCurveKeyRecord();
    }
    mKeyCount = kept;
    for (const auto& [index, left] : leftTangents) {
        // Done after the move and with the new count, because the indices are those of the kept
        // keys.
        ReturnLeftTangent(index, left);
    }
    CallbackAddEvent(eKFCurveEventKeyRemove, keys.front());
}

// Times come first, as they set the number of keys against which values and attribute counts are
// checked.
void KFCurve::FbxRetrievePriKeyAndAttrArrays(FbxIO* io, int version) {
    // What the status says afterwards is about this curve's arrays.
    io->GetStatus().Clear();
    RetrieveTimes(io);
    if (mKeyCount == 0) return;
    RetrieveValues(io);
    // Files of other programs may lack attributes, their data or their counts, or have zeros in their place.
    const bool hasRecord = io->FieldGetInstanceCount("KeyAttrFlags") > 0;
    std::vector<StoredAttr> attrs;
    if (hasRecord) attrs = ReadAttrs(io, version);
    const auto isNamed = [](const StoredAttr& attr) { return attr.mContent.Interpolation() != 0; };
    // Entries whose flags name no interpolation at all count as missing, and the keys then take
    // the standard record. An empty flag record comes in here instead: it gives out nothing, and
    // the caller removes the bare keys.
    if (hasRecord && (attrs.empty() || std::any_of(attrs.begin(), attrs.end(), isNamed))) {
        ReadAttrCounts(io, attrs, mKeyCount);
        int next = 0;
        for (const StoredAttr& attr : attrs) {
            // Compared as unsigned before the cast, so a huge count can't turn negative. With 5
            // keys and counts of 3 and 4, the second attribute gets the 2 keys left.
            const auto left = static_cast<std::uint32_t>(mKeyCount - next);
            const int end = next + static_cast<int>(std::min(attr.mKeys, left));
            GiveAttr(next, end, attr.mContent);
            next = end;
        }
    } else {
        for (int i = 0; i < mKeyCount; ++i)
            RefAttr(i, smGlobalKeyAttrMemoryPool->GetDefault());
    }
    FbxRetrievePrePostExtrapolation(io);
}

void KFCurve::RetrieveTimes(FbxIO* io) {
    TakeArray<std::int64_t>(io, "KeyTime", [&](const std::int64_t* times, int count) {
        if (count < 0) SetCorrupted(io);
        // The curve then stays without keys, and the caller stops there.
        if (count <= 0) return;
        InitBuffers(count, false);
        const bool convert = io->NeedTCConversion();
        VisitRecords(mBlocks, count, [&](KFCurveKeyRecord& key, int i) {
            key.mTime = FbxTime(convert ? FbxTCFromLegacy(times[i]) : times[i]);
        });
        // Set only when the times are in place; until then the visitor goes by the count from the
        // file.
        mKeyCount = count;
        // The order of the times in the file isn't checked here, so the curve is marked.
        SetStatus(kMayBeUnsorted, true);
    });
}

void KFCurve::RetrieveValues(FbxIO* io) {
    const auto take = [&](const auto* values, int count) {
        // There must be one value for each time; otherwise none is taken over.
        if (count != mKeyCount) {
            SetCorrupted(io);
            return;
        }
        VisitRecords(mBlocks, count,
                     [&](KFCurveKeyRecord& key, int i) { key.mValue = static_cast<float>(values[i]); });
    };
    // Floats win when both records are there. The visitor accepts either type and stores floats.
    if (io->FieldGetInstanceCount("KeyValueFloat") > 0) {
        TakeArray<float>(io, "KeyValueFloat", take);
    } else {
        TakeArray<double>(io, "KeyValueDouble", take);
    }
}

// Gives new keys their attributes. Equal neighbours share theirs at once, as KeyAttrShrink has it.
void KFCurve::GiveAttr(int first, int end, const KFCurveKeyContent& content) {
    // A run of no keys must not allocate a record, as no key would hold a reference to it.
    if (first == end) return;
    KPriFCurveKeyAttr* const standard = smGlobalKeyAttrMemoryPool->GetDefault();
    KPriFCurveKeyAttr* attr = first > 0 ? Record(first - 1).mAttr : nullptr;
    // Tries the record of the key before, then the standard one, then a new one. The first key
    // doesn't get the standard record here, just as KeyAttrShrink leaves the first key's record
    // alone.
    if (!attr || !content.HasSameContent(*attr))
        attr = first > 0 && content.HasSameContent(*standard) ? standard : nullptr;
    if (!attr) {
        attr = smGlobalKeyAttrMemoryPool->Allocate();
        // Assigns the content only, so the reference count isn't touched; the loop below adds one
        // for each key.
        static_cast<KFCurveKeyContent&>(*attr) = content;
    }
    for (int i = first; i < end; ++i)
        RefAttr(i, attr);
}

void KFCurve::FbxRetrievePrePostExtrapolation(FbxIO* io) {
    if (!io) return;
    const auto read = [&](const char* name, std::uint32_t& type, std::uint32_t& count) {
        // A missing record leaves type and count as they were.
        if (!io->FieldReadBegin(name)) return;
        if (io->FieldReadBlockBegin()) {
            // A block without a type reads as '0' and so gives type 0.
            SetExtrapolationField(type, ExtrapolationType(io->FieldReadCH("Type", '0')));
            // The count is stored as a signed number; one above the range of int is read as
            // negative and the cast restores it.
            SetExtrapolationField(count, static_cast<std::uint32_t>(io->FieldReadI("Repetition", 0)));
            io->FieldReadBlockEnd();
        }
        // Closes the field even when it holds no block.
        io->FieldReadEnd();
    };
    read("Pre-Extrapolation", mPreExtrapolation, mPreExtrapolationCount);
    read("Post-Extrapolation", mPostExtrapolation, mPostExtrapolationCount);
}

}  // namespace fbxsdk
