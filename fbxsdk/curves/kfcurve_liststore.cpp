// The older form of stored keys: one record that holds, key after key, the time, the value, letters for the
// interpolation and the tangent, and the tangent's values. Written for key versions 4004 to 4006, read for
// all of them down to the oldest, whose tangents are repaired after reading.
#include <cmath>
#include <limits>
#include <vector>

#include "fbxsdk/base/fbxstatus.h"
#include "fbxsdk/curves/kfcurve.h"
#include "fbxsdk/curves/kfcurveglobals.h"
#include "fbxsdk/fileio/container/fbxio.h"

namespace fbxsdk {

// Turns keys into a flat run of values and back. The letters of a key decide how many values
// follow, so writer and reader must agree on each letter, value and order for a given version.
// FbxStoreKeyList chooses the form for each kind of key; FbxRetrieveKeyList lets a ListReader
// append keys until the count is reached or the record ends. A key's second slope and weight
// describe the arrival at the next key, so reading one key can still change the one before it.
// RepairLegacyTangents works on a whole curve, because its new slopes depend on the neighbouring
// keys.
static constexpr std::uint32_t kPlainAuto = kKeyAuto | kKeyCubic;
// Leaves out kKeyBreak, so a comparison with kKeyUser | kKeyCubic holds for joined and broken user
// keys alike.
static constexpr std::uint32_t kUserOrNot = kKeyUser | kKeyInterpolationMask;  // the user bit of a cubic key
static constexpr std::uint32_t kAutoOrNot = kKeyAuto | kKeyInterpolationMask;

// --- Writing ---

static void WriteWeights(FbxIO* io, const KFCurveKeyContent& attr) {
    // The letter tells the reader which weights follow: both, next left, right or none. With 'a'
    // the right weight comes first, as ReadWeights expects.
    const std::uint32_t weighted = attr.mFlags & kKeyWeightedMask;
    io->FieldWriteCH(weighted == kKeyWeightedMask       ? 'a'
                     : weighted == kKeyWeightedNextLeft ? 'l'
                     : weighted == kKeyWeightedRight    ? 'r'
                                                        : 'n');
    if (weighted & kKeyWeightedRight) io->FieldWriteD(attr.GetFraction(eKFCurveRightWeight));
    if (weighted & kKeyWeightedNextLeft) io->FieldWriteD(attr.GetFraction(eKFCurveNextLeftWeight));
}

// The first number is for the key's right side, the second for the arrival at the next key.
static void WriteTangent(FbxIO* io, char letter, double first, double second, const KFCurveKeyContent& attr) {
    io->FieldWriteCH(letter);
    io->FieldWriteD(first);
    io->FieldWriteD(second);
    WriteWeights(io, attr);
}

// The letter of a plain auto key takes the weights off both of its sides.
static bool IsWeighted(const KFCurve& curve, int index) {
    // The left weight stands with the key before, so the key's own flags are not enough.
    return (curve.KeyGetFlags(index) & kKeyWeightedMask) || curve.KeyIsLeftTangeantWeighted(index);
}

// Version 4004 has one kind of auto tangents, without values of their own: other auto keys become user keys.
static bool BecomesUser(const KFCurve& curve, int index) {
    // Past the last key the answer is no, so callers may ask about index + 1 without a check.
    if (index >= curve.KeyGetCount()) return false;
    const KPriFCurveKeyAttr& attr = *curve.KeyGetAttr(index);
    const float left = index > 0 ? curve.KeyGetAttr(index - 1)->GetFloat(eKFCurveNextLeftSlope) : 0.0f;
    // An auto key stays auto only without clamp flags and weights and with both auto values at 0.
    // A right value of 25, for example, makes it a user key.
    return attr.IsCubicAuto() && ((attr.mFlags & (kKeyClamp | kKeyClampProgressive)) != 0 || left != 0.0f ||
                                  attr.GetFloat(eKFCurveRightSlope) != 0.0f || IsWeighted(curve, index));
}

static void WriteOldAuto(FbxIO* io, const KFCurve& curve, int index) {
    const KPriFCurveKeyAttr& attr = *curve.KeyGetAttr(index);
    const bool hasNext = index + 1 < curve.KeyGetCount();
    // The slope at which the curve arrives at the next key, or 0 for the last key.
    const float nextLeft = hasNext ? curve.KeyGetLeftDerivative(index + 1) : 0.0f;
    if (BecomesUser(curve, index)) {
        // Before a key that stays auto stands an auto value, not a slope.
        const bool isAutoNext =
            hasNext && curve.KeyGetAttr(index + 1)->IsCubicAuto() && !BecomesUser(curve, index + 1);
        WriteTangent(io, (attr.mFlags & kKeyBreak) ? 'b' : 's', curve.KeyGetRightDerivative(index),
                     isAutoNext ? attr.GetFloat(eKFCurveNextLeftSlope) : nextLeft, attr);
    } else if (hasNext && (curve.KeyGetAttr(index + 1)->IsCubicUser() || BecomesUser(curve, index + 1))) {
        // This key stays auto, but the next one is written as a user key, and its arrival slope is
        // stored with the key before it.
        io->FieldWriteCH('d');
        io->FieldWriteD(nextLeft);
        WriteWeights(io, attr);
    } else {
        io->FieldWriteCH('a');
    }
}

static void WriteAuto(FbxIO* io, const KFCurve& curve, int index, int version) {
    const KPriFCurveKeyAttr& attr = *curve.KeyGetAttr(index);
    const float right = attr.GetFloat(eKFCurveRightSlope);
    const float nextLeft = attr.GetFloat(eKFCurveNextLeftSlope);
    // The short form 'a' carries no numbers, so it is used only when both values are 0 and there
    // is neither a break nor a weight.
    if (right != 0.0f || nextLeft != 0.0f || (attr.mFlags & kKeyBreak) || IsWeighted(curve, index)) {
        WriteTangent(io, (attr.mFlags & kKeyBreak) ? 'q' : 'p', right, nextLeft, attr);
    } else {
        io->FieldWriteCH('a');
    }
    const bool clamp = (attr.mFlags & kKeyClamp) != 0;
    const bool independent = version >= KFCurve::eKeyVersion4006 && (attr.mFlags & kKeyTimeIndependent) != 0;
    // One letter follows even a plain 'a', because ReadClamp takes one from version 4005 on. Time
    // independence needs 4006: a key with both flags is written as 'c' in 4005 and as 'b' in 4006.
    io->FieldWriteCH(clamp ? (independent ? 'b' : 'c') : (independent ? 'i' : 'n'));
}

void KFCurve::FbxStoreKeyList(FbxIO* io, int version) {
    // The count stands outside the record, which lets the reader notice a record that ends too
    // early.
    io->FieldWriteI("KeyCount", mKeyCount);
    io->FieldWriteBegin("Key");
    for (int i = 0; i < mKeyCount; ++i) {
        const KPriFCurveKeyAttr& attr = *KeyGetAttr(i);
        io->FieldWriteT(KeyGetTime(i));
        io->FieldWriteD(KeyGetValue(i));
        if (attr.IsConstant()) {
            io->FieldWriteCH('C');
            io->FieldWriteCH((attr.mFlags & kKeyConstantNext) ? 'n' : 's');
        } else if (attr.IsLinear()) {
            io->FieldWriteCH('L');
        } else if (attr.IsCubic()) {
            io->FieldWriteCH('U');
            if (attr.Tangent() == kKeyTCB) {
                io->FieldWriteCH('t');
                for (int word = 0; word < 3; ++word) {
                    io->FieldWriteD(attr.GetFloat(word));
                }
            } else if (attr.IsCubicUser()) {
                // The slope at which the curve arrives at a user key stands with the key before.
                const bool turnsNext = version < eKeyVersion4005 && BecomesUser(*this, i + 1);
                // If the next auto key is written as a user key, the number stored for its left
                // side is an auto value, not a slope. The computed slope goes out instead.
                WriteTangent(io, (attr.mFlags & kKeyBreak) ? 'b' : 's', attr.GetFloat(0),
                             turnsNext ? KeyGetLeftDerivative(i + 1) : attr.GetFloat(1), attr);
            } else if (attr.IsCubicAuto() && version >= eKeyVersion4005) {
                WriteAuto(io, *this, i, version);
            } else if (attr.IsCubicAuto()) {
                WriteOldAuto(io, *this, i);
            }
        }
    }
    io->FieldWriteEnd();
}

// --- Reading ---

// Parses the "Key" record into the curve, one key at a time. The key being parsed is already the curve's last
// one, with a record of its own, so that the curve's tangent functions see it.
class KFCurve::ListReader {
public:
    // To be made once the "Key" record is open: the type seen here is that of the first key's
    // time, and ReadTime uses it to find its way back after a damaged key.
    ListReader(KFCurve& curve, FbxIO* io, int version)
        : mCurve(curve),
          mIO(io),
          mVersion(version),
          mIsBinary(io->IsBinary()),
          mFirstType(io->FieldReadGetType()) {}

    // False for a key that must go again.
    bool ReadKey();

private:
    // In the binary encoding a value shows its type; in the ASCII one anything may come.
    bool NextIs(char type) const { return !mIsBinary || mIO->FieldReadGetType() == type; }
    // Finished keys may share attributes after ShareAttr, so each change goes through KeyAttrEdit.
    // A pointer taken from Previous() earlier may then no longer belong to that key.
    KPriFCurveKeyAttr& Attr(int index) { return mCurve.KeyAttrEdit(index); }
    const KPriFCurveKeyAttr* Previous() const { return mIndex > 0 ? mCurve.KeyGetAttr(mIndex - 1) : nullptr; }
    float ReadFloat() { return static_cast<float>(mIO->FieldReadD()); }
    void SetData(int word, float value) { Attr(mIndex).SetFloat(word, value); }
    void SetTangent(std::uint32_t mode) {
        Attr(mIndex).mFlags = (Attr(mIndex).mFlags & ~kKeyTangentModeMask) | mode;
    }

    void ReadTime();
    void ReadInterpolation();
    void ReadConstantMode();
    void ReadOldCubic(char letter);
    void ReadTangent();
    void ReadWeights();
    void ReadClamp();
    void ArriveUnweighted();
    void StraightenLeft();
    void ShareAttr();

    KFCurve& mCurve;
    FbxIO* mIO;
    const int mVersion;
    const bool mIsBinary;
    const char mFirstType;
    int mIndex = -1;
    bool mIsGood = true;
    // A 'B' key can be converted only when the next key's time is known, so that key has to know
    // what came before it.
    char mPreviousLetter = 0;
};

// Appends the key first and then fills it. Damage only clears mIsGood and parsing goes on, so the
// remaining values are still taken in order. A bad key stays in the curve, and the caller notes
// its index.
bool KFCurve::ListReader::ReadKey() {
    mIsGood = true;
    mIndex = mCurve.mKeyCount;
    mCurve.InitBuffers(mIndex + 1, false);
    ++mCurve.mKeyCount;
    Attr(mIndex).ResetWeights();

    ReadTime();
    if (NextIs('D') || NextIs('F')) {
        mCurve.Record(mIndex).mValue = ReadFloat();
    } else {
        mIsGood = false;
    }
    ReadInterpolation();
    // Times must rise strictly: with 0, 10, 10 the third key is bad.
    if (mIndex > 0 && mCurve.KeyGetTime(mIndex) <= mCurve.KeyGetTime(mIndex - 1)) mIsGood = false;
    // Comes last, since the attributes must be complete before they are compared.
    ShareAttr();
    return mIsGood;
}

void KFCurve::ListReader::ReadTime() {
    // After a damaged key: on to the next value that can be a time.
    for (int remain = mIO->FieldReadGetRemain(); remain > 0 && !NextIs(mFirstType);) {
        mIO->FieldReadLL();
        const int left = mIO->FieldReadGetRemain();
        // A read that uses up nothing would repeat forever.
        if (left == remain) break;
        remain = left;
    }
    FbxTime& time = mCurve.Record(mIndex).mTime;
    if (NextIs(mFirstType) && mIO->FieldReadGetRemain() > 0) {
        time = mIO->FieldReadT();
        if (time.Get() == std::numeric_limits<std::int64_t>::min()) mIsGood = false;
    } else {
        time = kFbxTimeInfinite;
        mIsGood = false;
    }
}

void KFCurve::ListReader::ReadInterpolation() {
    // If a binary value is not a letter, nothing is taken from the record and the default case
    // marks the key as bad.
    const char letter = NextIs('C') ? mIO->FieldReadCH() : '\0';
    switch (letter) {
        case 'A':
        case 'C':
        case 'Z':
            Attr(mIndex).SetInterpolation(kKeyConstant);
            ReadConstantMode();
            break;
        case 'L':
            Attr(mIndex).SetInterpolation(kKeyLinear);
            StraightenLeft();
            break;
        case 'U':
            Attr(mIndex).SetInterpolation(kKeyCubic);
            ReadTangent();
            break;
        case 'B':
        case 'H':
        case 'I':
        case 'O':
        case 'R':
        case 'T':
            Attr(mIndex).SetInterpolation(kKeyCubic);
            ReadOldCubic(letter);
            break;
        default:
            mIsGood = false;
    }
    mPreviousLetter = letter;
}

void KFCurve::ListReader::ReadConstantMode() {
    // Up to version 4003 there is no mode letter. From 4004 on, a binary key that lacks one also
    // counts as 's' and leaves the next value unread.
    const char mode = mVersion > eKeyVersion4003 && NextIs('C') ? mIO->FieldReadCH() : 's';
    if (mode == 'n') Attr(mIndex).mFlags |= kKeyConstantNext;
    StraightenLeft();
}

// Old files let an auto key go straight to a constant or linear one.
void KFCurve::ListReader::StraightenLeft() {
    if (mVersion > eKeyVersion4003 || !Previous()) return;
    if ((Previous()->mFlags & kAutoOrNot) == kPlainAuto) mCurve.KeySetLeftAuto(mIndex, 100.0f);
}

// A joined user key has one slope for both sides. A broken one has the left slope first: 2 and 3
// mean that the curve arrives with 2 and leaves with 3.
void KFCurve::ListReader::ReadOldCubic(char letter) {
    if (letter == 'T') {
        SetTangent(kKeyTCB);
        for (int word = 0; word < 3; ++word) {
            SetData(word, ReadFloat());
        }
    } else {
        const char mode = mIO->FieldReadCH();
        if (mode == 'A' || mode == 'a') {
            SetTangent(kKeyAuto);
        } else {
            const bool isBroken = mode == 'B' || mode == 'b';
            SetTangent(isBroken ? kKeyUser | kKeyBreak : kKeyUser);
            const float left = ReadFloat();
            // The left slope belongs to the key before, but the words of a TCB key hold its own
            // three values and must not be overwritten.
            if (Previous() && Previous()->Tangent() != kKeyTCB) {
                Attr(mIndex - 1).SetFloat(eKFCurveNextLeftSlope, left);
            }
            SetData(eKFCurveRightSlope, isBroken ? ReadFloat() : left);
        }
    }
    // The conversion needs the time between the two keys, so a 'B' key is finished only when its
    // successor has been read.
    if (mPreviousLetter != 'B' || !Previous()) return;
    // Two control values instead of slopes.
    const double seconds = (mCurve.KeyGetTime(mIndex) - mCurve.KeyGetTime(mIndex - 1)).GetSecondDouble();
    KPriFCurveKeyAttr& previous = Attr(mIndex - 1);
    // The control value applies a third of the way along the span, hence the factor 3: value 1,
    // control 3 and 2 s give (3 - 1) * 3 / 2 = 3. Keys at the same time give 0 instead of a
    // division by zero.
    const auto slope = [seconds](float control, float value) {
        return seconds == 0.0 ? 0.0f : static_cast<float>((control - value) * 3.0 / seconds);
    };
    previous.SetFloat(0, slope(previous.GetFloat(0), mCurve.KeyGetValue(mIndex - 1)));
    // On the arriving side the control comes before the key, so the sign turns: value 10, control
    // 4 and 2 s give 9. If this key is not a 'B' key, the curve arrives flat.
    previous.SetFloat(1, letter == 'B' ? -slope(previous.GetFloat(1), mCurve.KeyGetValue(mIndex)) : 0.0f);
}

// Takes the weight off the left side of the current key, which is kept with the key before. The
// right side needs nothing, as ReadKey has already reset the key's own weights.
void KFCurve::ListReader::ArriveUnweighted() {
    if (mVersion <= eKeyVersion4001 || !Previous()) return;
    KPriFCurveKeyAttr& previous = Attr(mIndex - 1);
    previous.mFlags &= ~kKeyWeightedNextLeft;
    // A TCB key has its bias there.
    if (previous.Tangent() != kKeyTCB) previous.SetPacked(eKFCurveNextLeftWeight, kKeyDefaultWeight);
}

void KFCurve::ListReader::ReadTangent() {
    // A binary key without a tangent letter counts as plain auto.
    const char letter = NextIs('C') ? mIO->FieldReadCH() : 'a';
    const KPriFCurveKeyAttr* previous = Previous();
    switch (letter) {
        case 'a':
        case 'A':
            SetTangent(kKeyAuto);
            ArriveUnweighted();
            if (mVersion < eKeyVersion4004 && Previous()) {
                // Fetched again, because ArriveUnweighted edits the key before through Attr, which
                // can give it other attributes.
                previous = Previous();
                // After a linear key, -100 is the counterpart of the 100 in StraightenLeft. The
                // two sides of a joined auto key have opposite signs, as the test under 'p' shows.
                SetData(eKFCurveRightSlope, previous->IsLinear() ? -100.0f : 0.0f);
                if ((previous->mFlags & kUserOrNot) == (kKeyUser | kKeyCubic))
                    Attr(mIndex - 1).SetFloat(1, 0.0f);
            }
            // Only version 4000 stores a number here; taking one in another version would shift
            // all values after it.
            if (mVersion == eKeyVersion4000) SetData(eKFCurveNextLeftSlope, ReadFloat());
            ReadClamp();
            break;
        case 'd':
        case 'D':
            SetTangent(kKeyAuto);
            SetData(eKFCurveNextLeftSlope, ReadFloat());
            ArriveUnweighted();
            if (mVersion > eKeyVersion4001) ReadWeights();
            ReadClamp();
            break;
        case 'p':
        case 'P':
        case 'q':
        case 'Q': {
            SetTangent(kKeyAuto);
            const float right = ReadFloat();
            SetData(eKFCurveRightSlope, right);
            SetData(eKFCurveNextLeftSlope, ReadFloat());
            // In a joined key the two auto values cancel out: 30 and -30 give 0. With 30 and 10
            // the sum is 40, and the key is broken even if the letter is 'p'. The first key has no
            // left side to compare.
            const bool isBroken =
                letter == 'q' || letter == 'Q' ||
                (previous && std::abs(mCurve.KeyGetLeftAuto(mIndex, false) + right) > 0.001f);
            if (isBroken) SetTangent(kKeyAuto | kKeyBreak);
            ReadWeights();
            ReadClamp();
            break;
        }
        case 's':
        case 'S':
        case 'b':
        case 'B': {
            SetTangent(letter == 'b' || letter == 'B' ? kKeyUser | kKeyBreak : kKeyUser);
            const float right = ReadFloat();
            SetData(eKFCurveRightSlope, right);
            SetData(eKFCurveNextLeftSlope, ReadFloat());
            // Before version 4000, a user key after a plain auto key is reached with the same
            // slope with which it is left, so its right slope goes to the key before as well.
            if (mVersion < eKeyVersion4000 && previous && (previous->mFlags & kKeyKindMask) == kPlainAuto) {
                Attr(mIndex - 1).SetFloat(eKFCurveNextLeftSlope, right);
            }
            // Weights follow from version 4002 on. User keys have no clamp letter, so ReadClamp
            // must not be called here.
            if (mVersion > eKeyVersion4001) ReadWeights();
            break;
        }
        case 't':
        case 'T':
            SetTangent(kKeyTCB);
            for (int word = 0; word < 3; ++word) {
                SetData(word, ReadFloat());
            }
            break;
        default:
            mIsGood = false;
    }
}

void KFCurve::ListReader::ReadWeights() {
    // A letter other than 'a', 'r' or 'l' brings no numbers and leaves the weights as they are.
    const char letter = mIO->FieldReadCH();
    KPriFCurveKeyAttr& attr = Attr(mIndex);
    if (letter == 'a' || letter == 'r') {
        attr.mFlags |= kKeyWeightedRight;
        attr.SetPacked(eKFCurveRightWeight, KeyPackWeight(ReadFloat()));
    }
    if (letter == 'a' || letter == 'l') {
        attr.mFlags |= kKeyWeightedNextLeft;
        attr.SetPacked(eKFCurveNextLeftWeight, KeyPackWeight(ReadFloat()));
    }
}

void KFCurve::ListReader::ReadClamp() {
    // Auto keys have this letter only from version 4005 on. Reading one in an older version would
    // take a value that belongs to the next key.
    if (mVersion <= eKeyVersion4004) return;
    const char letter = mIO->FieldReadCH();
    // In version 4005 the letters 'i' and 'b' are unknown and make the key bad.
    const bool knowsIndependent = mVersion >= eKeyVersion4006;
    std::uint32_t bits = 0;
    if (letter == 'c') {
        bits = kKeyClamp;
    } else if (letter == 'i' && knowsIndependent) {
        bits = kKeyTimeIndependent;
    } else if (letter == 'b' && knowsIndependent) {
        bits = kKeyClamp | kKeyTimeIndependent;
    } else if (letter != 'n') {
        mIsGood = false;
    }
    Attr(mIndex).mFlags = (Attr(mIndex).mFlags & ~kKeyGenericMask) | bits;
}

void KFCurve::ListReader::ShareAttr() {
    const KPriFCurveKeyAttr& attr = *mCurve.KeyGetAttr(mIndex);
    // A run of equal keys ends up with one attribute, since the key before is tried first and the
    // pool's default after it.
    KPriFCurveKeyAttr* const standard = smGlobalKeyAttrMemoryPool->GetDefault();
    if (mIndex > 0 && attr.HasSameContent(*Previous())) {
        mCurve.RefAttr(mIndex, mCurve.Record(mIndex - 1).mAttr);
    } else if (attr.HasSameContent(*standard)) {
        mCurve.RefAttr(mIndex, standard);
    }
}

// Expects an empty curve, since mKeyCount is compared with the count in the file. Bad keys stay in
// the curve and their indices are added to badKeys in rising order. Without a positive count
// nothing more is read, not even the extrapolation.
void KFCurve::FbxRetrieveKeyList(FbxIO* io, int version, std::vector<int>& badKeys) {
    const int count = io->FieldReadI("KeyCount", 0);
    if (count <= 0) return;
    if (io->FieldReadBegin("Key")) {
        ListReader reader(*this, io, version);
        // The count is the file's word; only values make keys.
        while (mKeyCount < count && io->FieldReadGetRemain() > 0) {
            if (!reader.ReadKey()) badKeys.push_back(mKeyCount - 1);
        }
        io->FieldReadEnd();
    }
    // Seven keys under a count of ten, or a single bad key, set the error status. The keys that
    // were read stay, and the extrapolation is still read.
    if (mKeyCount < count || !badKeys.empty()) {
        io->GetStatus().SetCode(FbxStatus::eUnknownError, "Corrupted animation data.");
    }
    FbxRetrievePrePostExtrapolation(io);
}

// --- Tangents of the oldest files ---

void KFCurve::SetLegacyTangent(int index, std::uint32_t mode, float first, float second) {
    // Only the first two words are set, so a caller that asks for TCB must fill the third one
    // itself.
    KPriFCurveKeyAttr& attr = KeyAttrEdit(index);
    // A former TCB key has its bias where weights are expected.
    if (attr.Tangent() == kKeyTCB) attr.ResetWeights();
    attr.SetInterpolation(kKeyCubic);
    attr.mFlags = (attr.mFlags & ~kKeyTangentModeMask) | mode;
    attr.SetFloat(0, first);
    attr.SetFloat(1, second);
}

// An auto key beside one of another kind becomes a user key with the slopes that those files meant.
void KFCurve::RepairLegacyTangents() {
    // Needs at least one key, as last would otherwise be -1. The order of the three passes
    // matters, because each one decides by the kinds that the pass before has left.
    constexpr std::uint32_t kUserBreak = kKeyUser | kKeyBreak;
    const int last = mKeyCount - 1;
    // No span follows the last key, so whatever its kind was, it becomes auto and keeps its two
    // values.
    SetLegacyTangent(last, kKeyAuto, KeyGetAttr(last)->GetFloat(0), KeyGetAttr(last)->GetFloat(1));

    // Runs backwards, so key i + 1 already has its repaired slopes while key i - 1 is still as it
    // was read.
    for (int i = last; i > 0; --i) {
        // Copies, because SetLegacyTangent changes the attributes while their old values are still
        // needed.
        const KFCurveKeyContent key = *KeyGetAttr(i);
        const KFCurveKeyContent previous = *KeyGetAttr(i - 1);
        if ((key.mFlags & kKeyKindMask) == (kKeyUser | kKeyCubic) && previous.IsCubicTCB()) {
            SetLegacyTangent(i, kUserBreak, key.GetFloat(0), key.GetFloat(1));
        } else if (key.IsLinear() && previous.IsCubicTCB()) {
            // A linear key becomes cubic here. The same slope at both ends of its span lets the
            // cubic run as the line did.
            const float slope = KeyGetRightDerivative(i);
            SetLegacyTangent(i, kUserBreak, slope, slope);
        } else if ((key.mFlags & kKeyKindMask) == kPlainAuto) {
            // The arrival slope at the next key: 0 if there is none, the straight line if the next
            // key is the last, else the slope with which the next key leaves.
            const float nextLeft = i == last       ? 0.0f
                                   : i + 1 == last ? static_cast<float>(SecantSlope(i, last))
                                                   : KeyGetRightDerivative(i + 1);
            if (previous.IsCubicUser()) {
                // The key leaves with the slope at which the user key before lets the curve
                // arrive, so there is no corner.
                SetLegacyTangent(i, kKeyUser, previous.GetFloat(1), nextLeft);
            } else if (previous.IsConstant()) {
                SetLegacyTangent(i, kKeyUser, 0.0f, nextLeft);
            } else if (previous.IsCubicTCB()) {
                // The key takes over the TCB values of the key before for a moment, so that
                // KeyGetLeftDerivative works out its slope from them. That slope is then fixed in
                // a user key. The last key stays TCB.
                SetLegacyTangent(i, kKeyTCB, previous.GetFloat(0), previous.GetFloat(1));
                KeyAttrEdit(i).mData[2] = previous.mData[2];
                if (i < last) SetLegacyTangent(i, kKeyUser, KeyGetLeftDerivative(i), nextLeft);
            }
        }
    }
    // Runs forwards, so a changed key does not draw in the auto key before it: of auto, auto, user
    // only the second key changes.
    for (int i = 1; i <= last; ++i) {
        if ((KeyGetFlags(i - 1) & kKeyKindMask) != kPlainAuto ||
            (KeyGetFlags(i) & kKeyKindMask) == kPlainAuto)
            continue;
        SetLegacyTangent(i - 1, kKeyUser, KeyGetRightDerivative(i - 1), KeyGetRightDerivative(i));
    }
    // Runs backwards, so a TCB key that becomes a user key does not draw in the next one: of user,
    // TCB, TCB only the first TCB key changes.
    for (int i = last; i > 0; --i) {
        const KFCurveKeyContent key = *KeyGetAttr(i);
        if (!key.IsCubicTCB() || !KeyGetAttr(i - 1)->IsCubicUser()) continue;
        float nextLeft = 0.0f;
        if (i < last) {
            // A next key of another kind has no TCB values of its own, so its arrival slope is
            // worked out with those of this key.
            nextLeft = KeyGetAttr(i + 1)->IsCubicTCB() ? KeyGetLeftDerivative(i + 1)
                                                       : static_cast<float>(TCBLeftSlope(i + 1, key));
        }
        SetLegacyTangent(i, kUserBreak, KeyGetRightDerivative(i), nextLeft);
    }
}

}  // namespace fbxsdk
