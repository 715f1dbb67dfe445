// The keyed float curve under every animation curve: keys in time order, 42 to a block, each referring to a
// shared attribute record, a default value for a curve without keys, and extrapolation on both sides.
// Created with KFCurveCreate and ended with Destroy, by the one owner who created it; the blocks and
// attribute records come from the process-wide pools of kfcurveglobals.h, so curves live only while a manager
// does. Not thread-safe, reading included: a search leaves its position in the curve. Key indices are the
// caller's duty: 0 to count - 1, unless a function says otherwise. An optional `last` takes the place where
// the key search starts and receives the place where it ended.
#pragma once

#include <cstdint>
#include <vector>

#include "fbxsdk/base/fbxarray.h"
#include "fbxsdk/base/fbxtime.h"
#include "fbxsdk/base/fwd.h"
#include "fbxsdk/curves/kfcurvekey.h"

namespace fbxsdk {

class KFCurveKeyAttrManager;
class KMemoryBlockQueue;

// What changed, accumulated in KFCurveEvent::mType.
enum EKFCurveEvent : int {
    eKFCurveEventValue = 0x1,        // the default value
    eKFCurveEventSelection = 0x100,  // selection and tangent display: no value changes
    eKFCurveEventDestroy = 0x200,
    eKFCurveEventKeyAdd = 0x810,
    eKFCurveEventKeyRemove = 0x1010,
    eKFCurveEventKeyValue = 0x2010,
    eKFCurveEventKeyTime = 0x4010,
    eKFCurveEventKeyAttribute = 0x8010,
    eKFCurveEventKeyReplace = 0xE010,
};

// The changes merged since the last delivery, as callbacks get them.
struct KFCurveEvent {
    int mType = 0;
    std::uint8_t mReserved = 0;
    int mFirstKey = -1;  // -1: none
    int mLastKey = -1;
    int mEventCount = 0;
};

using KFCurveCallback = void (*)(KFCurve*, KFCurveEvent*, void*);

// The time within which a moved key collides with its neighbour: 1e-5 seconds.
extern FbxTime gsTimeEpsilon;

class KFCurve {
public:
    static constexpr int kKeysPerBlock = 42;
    static constexpr int kBlockSize = 1024;
    static constexpr int kBlocksPerGroup = 32;

    // A tangent made auto on a cubic key also becomes time-independent.
    static constexpr bool sConvertAutoTimeIndepedent = true;
    // The tangent mode bits of a key with this interpolation that is given the mode.
    static constexpr std::uint32_t TangentModeBits(std::uint32_t interpolation, std::uint32_t mode) {
        const bool isAuto = (interpolation & kKeyInterpolationMask) == kKeyCubic && (mode & kKeyAuto) != 0;
        return (mode & kKeyTangentModeMask) |
               (sConvertAutoTimeIndepedent && isAuto ? kKeyTimeIndependent : 0);
    }

    // Extrapolation types; any other stored number is accepted and evaluates to 0 outside the keys.
    enum EExtrapolation : std::uint32_t {
        eExtrapolationConstant = 1,
        eExtrapolationRepetition = 2,
        eExtrapolationMirror = 3,
        eExtrapolationKeepSlope = 4,
        eExtrapolationRelative = 5,
    };

    // The layout of a stored curve, written as "KeyVer".
    enum FbxStoreVersionID : int {
        eKeyVersion4000 = 4000,
        eKeyVersion4001 = 4001,
        eKeyVersion4002 = 4002,
        eKeyVersion4003 = 4003,
        eKeyVersion4004 = 4004,
        eKeyVersion4005 = 4005,
        eKeyVersion4006 = 4006,
        eKeyVersion4007 = 4007,  // from here on: parallel arrays
        eKeyVersion4008 = 4008,
        eKeyVersion4009 = 4009,
    };

    // Process-wide pools: made with the first manager, freed with the last (kfcurveglobals.h).
    static KFCurveKeyAttrManager* smGlobalKeyAttrMemoryPool;
    static KMemoryBlockQueue* smGlobalKeyBufferQueue;
    static std::uint32_t smGlobalRecordingMemory;
    static void AllocateGlobals();
    static void FreeGlobals();

    KFCurve();
    KFCurve(const KFCurve&) = delete;
    KFCurve& operator=(const KFCurve&) = delete;
    virtual ~KFCurve();
    // Ends a curve made with KFCurveCreate. The argument has no effect.
    void Destroy(int = 0);

    // --- Plain fields ---
    float* GetColor() { return mColor; }
    const float* GetColor() const { return mColor; }
    void SetColor(const float* color);
    float GetValue() const { return mValue; }  // the value of a curve without keys
    void SetValue(float value);
    int KeyGetCount() const { return mKeyCount; }
    bool IsLocked() const { return (mStatus & (kLockedByLayer | kLockedByProperty)) != 0; }
    void KeySetOptimizeEnable(bool enable) { SetStatus(kSharingEnabled, enable); }
    void KeySetOptimizeThreshold(int threshold) { mSharingThreshold = threshold > 1 ? threshold : 2; }
    void IncrementUpdateId(int increment) { mUpdateId += static_cast<std::uint32_t>(increment); }
    int GetUpdateId() const { return static_cast<int>(mUpdateId); }
    int GetValuesUpdateId() const { return static_cast<int>(mUpdateId & 0xFFFF); }
    void SetWasData(int wasData) { mWasData = wasData; }
    int GetWasData() const { return mWasData; }

    // Extrapolation before the first and after the last key; a change posts an attribute event at -1.
    std::uint32_t GetPreExtrapolation() const { return mPreExtrapolation; }
    std::uint32_t GetPreExtrapolationCount() const { return mPreExtrapolationCount; }
    std::uint32_t GetPostExtrapolation() const { return mPostExtrapolation; }
    std::uint32_t GetPostExtrapolationCount() const { return mPostExtrapolationCount; }
    void SetPreExtrapolation(std::uint32_t type) { SetExtrapolationField(mPreExtrapolation, type); }
    void SetPreExtrapolationCount(std::uint32_t count) {
        SetExtrapolationField(mPreExtrapolationCount, count);
    }
    void SetPostExtrapolation(std::uint32_t type) { SetExtrapolationField(mPostExtrapolation, type); }
    void SetPostExtrapolationCount(std::uint32_t count) {
        SetExtrapolationField(mPostExtrapolationCount, count);
    }

    // --- One stored key, directly ---
    const KFCurveKeyRecord& KeyRecord(int index) const {
        return mBlocks[index / kKeysPerBlock][index % kKeysPerBlock];
    }
    FbxTime KeyGetTime(int index) const { return KeyRecord(index).mTime; }
    float KeyGetValue(int index) const { return KeyRecord(index).mValue; }
    // The key's shared attribute record. Never written through: KeyAttrEdit makes it the key's own.
    const KPriFCurveKeyAttr* KeyGetAttr(int index) const { return KeyRecord(index).mAttr; }
    std::uint32_t KeyGetFlags(int index) const { return KeyRecord(index).mAttr->mFlags; }
    std::uint32_t KeyGetInterpolation(int index) const { return KeyRecord(index).mAttr->Interpolation(); }
    std::uint32_t KeyGetTangeantMode(int index) const { return KeyRecord(index).mAttr->Tangent(); }
    bool KeyIsSelected(int index) const { return (KeyGetFlags(index) & kKeySelected) != 0; }
    // Writes a time where the key stands, out of order if the caller wants so; posts a time event.
    void KeySetTime(int index, FbxTime time);
    // Writes a value; posts a value event.
    void KeySetValue(int index, float value);
    // The key's attribute record for writing, separated first when shared. The caller posts the event.
    KPriFCurveKeyAttr& KeyAttrEdit(int index);
    // Gives an existing key that content, and posts an attribute event if that changes it.
    void KeyAttrReplace(int index, const KFCurveKeyContent& content);
    // Gives the flag bits in `mask` the value `bits`, and posts the event if that changes the key.
    bool KeySetFlags(int index, std::uint32_t mask, std::uint32_t bits,
                     int event = eKFCurveEventKeyAttribute);
    // Writes data word 0, 1 or 2 as a float, and posts an attribute event if that changes the key.
    bool KeySetData(int index, int word, float value);

    // --- Storage ---
    // Makes room for `count` keys, on a curve that isn't locked; with `reset` drops the keys first.
    void ResizeKeyBuffer(int count, bool reset);
    void InitBuffers(int count, bool reset);  // the same, locked or not
    void KeyShrink();                         // gives back what the keys don't need

    // --- Keys ---
    // Adds a key, or replaces the one at exactly that time. Returns its index.
    int KeyAdd(FbxTime time, const KFCurveKey& key, int* last = nullptr);
    int KeyAdd(FbxTime time, int* last = nullptr);  // with the curve's value there
    // A new key's content and this value; the key that follows keeps its left tangent.
    int KeyAddPlain(FbxTime time, float value, int* last = nullptr);
    // The same with a key of another curve, whose attribute record is shared.
    int KeyAdd(FbxTime time, KFCurve* source, int sourceIndex, int* last = nullptr);
    int KeyInsert(FbxTime time, int* last = nullptr);  // a key on the curve as it runs
    // Appends a key with the default attribute; no event. -1 when the last key is later.
    int KeyAppendFast(FbxTime time, float value);
    int KeyAppend(FbxTime time, KFCurve* source, int sourceIndex);
    // Replaces a key, or appends one at the key count. False when the time would break the order.
    bool KeySet(int index, const KFCurveKey& key);
    bool KeySet(int index, KFCurve* source, int sourceIndex);
    KFCurveKey KeyGet(int index) const;
    void KeyAttrSet(int index, const KFCurveKeyContent& content);
    bool KeyRemove(int index);             // false for an index outside the keys
    int KeyMove(int index, FbxTime time);  // returns the new index
    void KeyClear();
    // Fractional index of a time: -1 without keys, -0.5 before the first, count - 0.5 after the last.
    double KeyFind(FbxTime time, int* last = nullptr) const;

    // Puts the keys in order of time. Files may hold them in another one, and reading keeps it; what takes a
    // range out of the keys or puts one in calls this first.
    void KeySort();

    // --- Attribute sharing ---
    void KeyAttrShrink(int start, int stop);
    void KeyAttrSeparate(int index);

    // --- Selection and edit brackets ---
    int KeyGetSelectionCount() const;
    void KeySelectAll();
    void KeyUnselectAll();
    // Changes between the two are delivered as one event, at the outermost end. See KFCurveModify.
    void KeyModifyBegin();
    void KeyModifyEnd();

    // --- Events ---
    void CallbackAddEvent(int type, int index);
    void CallbackEnable(bool enable);
    void CallbackRegister(KFCurveCallback function, void* object);
    void CallbackUnregister(KFCurveCallback function, void* object);
    void CallbackClear() { mEvent = KFCurveEvent(); }
    // The curve that hears once, at once, of the next change that values may depend on.
    void SetReader(FbxAnimCurve* reader) { mReader = reader; }

    // --- Searches and statistics over all keys (kfcurve_stats.cpp) ---
    // KeyFind, with times outside the keys folded back by the extrapolation settings.
    double KeyFindAll(FbxTime time, int* last = nullptr) const;
    int KeyGetCountAll() const;
    int MapIndexAll(int indexAll, int& segment) const;
    void KeyGetPeriods(FbxTime& average, FbxTime& minimum, FbxTime& maximum) const;
    // 2 evenly spaced plotted data, 1 unevenly spaced or a single key, 0 not plotted.
    int GuessWasData(FbxTime* firstTime = nullptr, FbxTime* period = nullptr) const;
    bool NormalsSeemsToComeFromAPlot() const;

    // --- Tangents (kfcurve_slopes.cpp). Slopes are in value units per second. ---
    void KeyTangeantSetInterpolation(bool selectedOnly, unsigned int interpolation);
    void KeyTangeantSetMode(bool selectedOnly, unsigned int mode);
    void KeyTangeantHide();

    // Of the straight line between two keys; 0 when they share their time.
    double SecantSlope(int from, int to) const;
    float KeyGetRightDerivative(int index) const;
    float KeyGetLeftDerivative(int index) const;
    void KeySetRightDerivative(int index, float slope);
    void KeySetLeftDerivative(int index, float slope);
    void KeyIncRightDerivative(int index, float increment);
    void KeyIncLeftDerivative(int index, float increment);
    void KeyMultDerivative(int index, float factor);
    // Gives the key user tangents if it can't have these slopes as it is (kfcurve_candidate.cpp).
    void KeyHoldSlopes(int index, float left, float right);
    // A part of an auto slope that overshoots doesn't follow when values or times are scaled: what scales the
    // keys from `first` to `last` takes these slopes before, and sets them again afterwards, times its
    // factor.
    std::vector<KFCurveAutoSlope> KeyGetOvershoots(int first, int last) const;
    void KeySetOvershoots(const std::vector<KFCurveAutoSlope>& slopes, double factor);

    float KeyGetRightAuto(int index, bool applyClamp = false) const;
    float KeyGetLeftAuto(int index, bool applyClamp = false) const;
    void KeySetRightAuto(int index, float value);
    void KeySetLeftAuto(int index, float value);
    void IsClamped(int index, bool& left, bool& right) const;

    float KeyGetRightTangeantWeight(int index) const;
    float KeyGetLeftTangeantWeight(int index) const;
    bool KeyIsRightTangeantWeighted(int index) const;
    bool KeyIsLeftTangeantWeighted(int index) const;
    float KeyGetRightTangeantVelocity(int index) const;
    float KeyGetLeftTangeantVelocity(int index) const;
    bool KeyIsRightTangeantVelocity(int index) const;
    bool KeyIsLeftTangeantVelocity(int index) const;
    void KeySetRightTangeantWeight(int index, float weight, bool adjustTangent = false);
    void KeySetLeftTangeantWeight(int index, float weight, bool adjustTangent = false);
    void KeySetRightTangeantWeightedMode(int index, bool weighted);
    void KeySetLeftTangeantWeightedMode(int index, bool weighted);
    void KeySetRightTangeantVelocity(int index, float velocity);
    void KeySetLeftTangeantVelocity(int index, float velocity);
    void KeySetRightTangeantVelocityMode(int index, bool velocity);
    void KeySetLeftTangeantVelocityMode(int index, bool velocity);

    KFCurveTangeantInfo KeyGetRightDerivativeInfo(int index) const;
    KFCurveTangeantInfo KeyGetLeftDerivativeInfo(int index) const;
    void KeySetRightDerivativeInfo(int index, const KFCurveTangeantInfo& info, bool forceDerivative = false);
    void KeySetLeftDerivativeInfo(int index, const KFCurveTangeantInfo& info, bool forceDerivative = false);
    float KeyGetRightBezierTangeant(int index) const;
    float KeyGetLeftBezierTangeant(int index) const;
    void KeySetRightBezierTangeant(int index, float handle);
    void KeySetLeftBezierTangeant(int index, float handle);

    // --- Evaluation (kfcurve_eval.cpp) ---
    float Evaluate(FbxTime time, int* last = nullptr) const;
    float EvaluateIndex(double index) const;
    float EvaluateLeftDerivative(FbxTime time, int* last = nullptr) const;
    float EvaluateRightDerivative(FbxTime time, int* last = nullptr) const;
    // The extrema strictly inside the segment from key `index` to the next one, which must exist: 0 to 2.
    int FindPeaks(int index, FbxTime& firstTime, FbxTime& secondTime) const;
    int FindPeaks(int index, float& firstValue, float& secondValue) const;
    int FindPeaks(int index, FbxTime& firstTime, float& firstValue, FbxTime& secondTime,
                  float& secondValue) const;

    // --- Many keys at once (kfcurve_edit.cpp) ---
    bool KeyMoveOf(bool selectedOnly, FbxTime delta, float valueDelta);
    bool KeyMoveValueTo(bool selectedOnly, float value);
    bool KeyScaleValue(bool selectedOnly, float factor);
    bool KeyScaleValueAndTangeant(bool selectedOnly, float factor);
    bool KeyScaleTangeant(bool selectedOnly, float factor);
    // The user slopes on both ends of the segment that begins at the key.
    void ScaleTangent(int index, float factor);
    // Puts the source's keys in, the first one at `time` with the given left tangent.
    void Insert(KFCurve* source, FbxTime time, const KFCurveTangeantInfo& firstLeft);
    void Insert(KFCurve* source, FbxTime time, float firstLeftDerivative, bool weighted = false,
                float weight = kKeyUnweighted);
    // Takes over key blocks of `count` keys whose attributes live outside the pool.
    void CopyExternalPriKeyAndAttr(void** blocks, int count);
    void CopyFrom(KFCurve& source, bool withKeys = true);
    // A new curve, owned by the caller, with the keys of the range.
    KFCurve* Copy(FbxTime start = kFbxTimeMinusInfinite, FbxTime stop = kFbxTimeInfinite);
    // Removes keys, both ends included. False for a curve without keys.
    bool Delete(int first, int last);
    bool Delete(FbxTime start = kFbxTimeMinusInfinite, FbxTime stop = kFbxTimeInfinite,
                bool inclusive = false);
    // Appends the indices of the keys whose value lies in [low, high]; returns the index after the last one
    // seen.
    int ExtractKeysIndex(FbxArray<int>& indices, int first, int last, double low, double high) const;
    bool IsKeyInterpolationPureCubicAuto(int index) const;
    bool CheckCurve() const;  // whether the key storage is consistent

    // --- Range replacement (kfcurve_replace.cpp). Start and stop are times of the source. ---
    void Replace(KFCurve* source, FbxTime start = kFbxTimeMinusInfinite, FbxTime stop = kFbxTimeInfinite,
                 bool useGivenSpan = false, bool keyEndsWhenEmpty = true, FbxTime offset = FbxTime(0));
    void ReplaceForEulerXYZ(KFCurve* source, FbxTime start, FbxTime stop, float offsetIn, float offsetOut,
                            bool mirrorIn, bool mirrorOut, bool useGivenSpan = false,
                            bool keyEndsWhenEmpty = true, FbxTime offset = FbxTime(0));
    void ReplaceForQuaternion(KFCurve* source, FbxTime start, FbxTime stop, float scaleStart, float scaleStop,
                              bool useGivenSpan = false, bool keyEndsWhenEmpty = true,
                              FbxTime offset = FbxTime(0));

    // --- Candidate: one pending value that isn't a key yet (kfcurve_candidate.cpp) ---
    bool CandidateClear();
    bool CandidateSet(FbxTime time, double value);
    bool IsCandidate() const { return mCandidateTime != kFbxTimeInfinite; }
    double CandidateGet() const { return mCandidateValue; }
    FbxTime CandidateGetTime() const { return mCandidateTime; }
    double CandidateEvaluate(FbxTime time, int* last = nullptr);
    enum EContinuity : int {
        eContinuitySmooth = 0,
        eContinuityFlat = 0x100000,
        eContinuityBreak = 0x200000,
        eContinuityInsert = 0x400000,  // keeps the curve's shape; refused on an existing key
    };
    // Makes the candidate a key. `tolerance` is in key indices: how close to a key counts as on it.
    bool CandidateKey(int* last = nullptr, int interpolation = kKeyCubic, int tangentMode = kKeyUser,
                      int continuity = eContinuitySmooth, bool tangentOverride = true,
                      FbxTime time = kFbxTimeInfinite, double tolerance = 0.0);

    bool IsLockedByLayer() const { return (mStatus & kLockedByLayer) != 0; }
    bool IsLockedByProperty() const { return (mStatus & kLockedByProperty) != 0; }
    void SetLockedByLayer(bool locked) { SetStatus(kLockedByLayer, locked); }
    void SetLockedByProperty(bool locked) { SetStatus(kLockedByProperty, locked); }

    // --- FBX records (kfcurve_store.cpp, kfcurve_liststore.cpp) ---
    bool FbxStore(FbxIO* io, bool onlyDefaults = false, bool color = false,
                  FbxStoreVersionID version = eKeyVersion4009);
    // False, and nothing changes, when the current record list has no "Default" record.
    bool FbxRetrieve(FbxIO* io, bool onlyDefaults = false, bool color = false);
    // The rest of it, for a caller who has opened "Default" itself.
    bool FbxInternalRetrieve(FbxIO* io, bool onlyDefaults = false, bool color = false);
    void FbxStorePriKeyAndAttrArrays(FbxIO* io, FbxStoreVersionID version);
    void FbxRetrievePriKeyAndAttrArrays(FbxIO* io, int version);
    void FbxRetrievePrePostExtrapolation(FbxIO* io);

private:
    enum EStatus : std::uint32_t {
        kCallbackEnabled = 0x1,
        kSharingEnabled = 0x2,
        kLockedByLayer = 0x4,
        kLockedByProperty = 0x8,
        kMayBeUnsorted = 0x10,
        // The last key still describes the left side of one that was removed behind it.
        kLastRemoved = 0x20,
    };
    // Where a time belongs: the index of the first key not before it, and whether that key has exactly that
    // time.
    struct Place {
        int mIndex;
        bool mOnKey;
    };
    // How the copied keys and their surroundings change in a range replacement.
    struct Replacement;
    class ListReader;

    void SetStatus(std::uint32_t bit, bool on) { mStatus = on ? mStatus | bit : mStatus & ~bit; }
    void SetExtrapolationField(std::uint32_t& field, std::uint32_t value);
    void DeliverEvent();
    void TellReader();

    KFCurveKeyRecord& Record(int index) { return mBlocks[index / kKeysPerBlock][index % kKeysPerBlock]; }
    int TableSlots() const { return mKeyCapacity / kKeysPerBlock; }
    void ReplaceTable(int groups);
    void FreeTable();
    void ReserveFirstBlock(int count);
    int BlockBytes(int block) const;
    void GiveBackBlocks(int firstBlock);
    void DropTail(int count);            // releases the keys from `count` on, without events
    void OpenGap(int index, int count);  // moves the keys from `index` on up by `count` places
    void TakeOut(int index, int count);  // releases keys and moves those after them down over them

    Place Locate(FbxTime time, int* last) const;  // not on an empty curve
    bool PlaceKey(int index, FbxTime time, float value);
    void GrowTo(int index);  // after the attribute at `index` was set: counts it and posts the events
    bool CollidesWhenMoved(int index, FbxTime time) const;
    int Reinsert(int index, FbxTime time, float valueDelta);

    void RefAttr(int index, KPriFCurveKeyAttr* attr);  // replaces the key's record, if it has one
    static void ReleaseAttr(KPriFCurveKeyAttr* attr);

    double AutoSlope(int index, std::uint32_t flags, float value, bool left) const;
    double TCBLeftSlope(int index, const KFCurveKeyContent& tcb) const;
    float AutoFor(int index, std::uint32_t flags, float slope, bool left) const;
    float LeftAutoOf(int index, float slope) const;
    float RightAutoOf(int index, float slope) const;
    float LeftSlopeOf(int index, float value) const;
    float RightSlopeOf(int index, float value) const;
    bool HasRight(int index, std::uint32_t flag) const;
    // The left tangent that a key takes along when another key comes before it, and giving it back. Nothing
    // happens for an index outside the keys.
    KFCurveTangeantInfo TakeLeftTangent(int index) const;
    void ReturnLeftTangent(int index, const KFCurveTangeantInfo& left);
    // Lets a key keep its left tangent through an edit that changes the key before it, which describes it, or
    // puts another one there. The edit returns the key's new index.
    template <class Edit>
    void KeepLeftTangent(int index, Edit edit) {
        const KFCurveTangeantInfo left = TakeLeftTangent(index);
        ReturnLeftTangent(edit(), left);
    }
    void SetWeight(int owner, int which, float weight, bool adjustTangent);
    void SetVelocity(int owner, int which, float velocity);
    void ChangeTangents(bool selectedOnly, std::uint32_t mask, std::uint32_t target);
    void InheritNextLeft(int index);
    void LevelTangents(int index);
    void DivideWeights(int index, double u, float nextLeftWeight);
    void RekeyCandidate(int index, const KFCurveKey& key, bool isTCB, bool tangentOverride);

    int FirstAfter(FbxTime time) const;  // not on an empty curve
    void ReplaceRange(KFCurve* source, FbxTime start, FbxTime stop, bool useGivenSpan, bool keyEndsWhenEmpty,
                      FbxTime offset, const Replacement& how);
    void HoldRange(FbxTime first, FbxTime last, float value, bool frameStart, bool frameStop);
    int InsertKeys(const KFCurve& source, int first, int last, FbxTime offset);
    void ShiftKeys(int first, int last, float offset, bool mirror);
    void ScaleKeys(int first, int last, FbxTime start, FbxTime stop, const Replacement& how);
    void MirrorKey(int index, float offset);
    void NegateSlope(int index, int word);

    void FbxStoreKeyList(FbxIO* io, int version);
    void FbxRetrieveKeyList(FbxIO* io, int version, std::vector<int>& badKeys);
    void RetrieveTimes(FbxIO* io);
    void RetrieveValues(FbxIO* io);
    void GiveAttr(int first, int end, const KFCurveKeyContent& content);
    void RemoveKeys(const std::vector<int>& keys);  // in rising order
    void RepairLegacyTangents();
    void SetLegacyTangent(int index, std::uint32_t mode, float first, float second);

    float mColor[3] = {1.0f, 1.0f, 1.0f};
    float mValue = 0.0f;
    std::uint32_t mUpdateId = 0;
    std::uint32_t mStatus = kCallbackEnabled | kSharingEnabled;
    int mSharingThreshold = 16;
    int mModifyDepth = 0;
    KFCurveKeyRecord** mBlocks = nullptr;
    KFCurveKeyRecord* mOnlyBlock = nullptr;  // the table of a curve that needs but one block
    int mFirstBlockKeys = 0;                 // what the first block has room for
    int mKeyCount = 0;
    int mKeyCapacity = 0;  // table slots times keys per block
    int mLastBlock = -1;
    std::uint32_t mPreExtrapolation = eExtrapolationConstant;
    std::uint32_t mPreExtrapolationCount = 0;
    std::uint32_t mPostExtrapolation = eExtrapolationConstant;
    std::uint32_t mPostExtrapolationCount = 0;
    int mWasData = 0;
    mutable int mLastSearch = 0;
    FbxTime mCandidateTime = kFbxTimeInfinite;
    float mCandidateValue = 0.0f;
    KFCurveEvent mEvent;
    FbxArray<KFCurveCallback> mCallbackFunctions;
    FbxArray<void*> mCallbackObjects;
    FbxAnimCurve* mReader = nullptr;
};

// An edit bracket that closes on every way out.
class KFCurveModify {
public:
    explicit KFCurveModify(KFCurve& curve) : mCurve(curve) { mCurve.KeyModifyBegin(); }
    ~KFCurveModify() { mCurve.KeyModifyEnd(); }
    KFCurveModify(const KFCurveModify&) = delete;
    KFCurveModify& operator=(const KFCurveModify&) = delete;

private:
    KFCurve& mCurve;
};

// A new, empty curve; the caller ends it with Destroy.
KFCurve* KFCurveCreate();
// Reads a curve from the current record list: null when there is no "Default" record. A given curve is
// refilled.
KFCurve* KFCurveCreate(FbxIO* io, KFCurve* curve, bool onlyDefaults, bool color);
KFCurve* KFCurveCreate(FbxIO* io, bool onlyDefaults = false, bool color = false);

// The time warp of a weighted segment and its solver; `s` runs from the right key to the left one.
float CubicWarp(float s, float x, float rightWeight, float leftWeight);
float rtsec(float (*function)(float, float, float, float), float x1, float x2, float p1, float p2, float p3);
// Where the warp reaches a fraction of the segment's time.
float SolveCubicWarp(float fraction, float rightWeight, float leftWeight);

}  // namespace fbxsdk
