// The legacy animated-value tree. A node stands for one animatable value or one channel of it: a shared name
// record, at most one keyed curve, ordered children, a chain of layers and an optional time warp.
// A node owns its curve, its next layer and, unless it is a container, its children; a time warp is shared
// and counted. Parent, template, data-node and object-layer links are borrowed; the last three know when
// their node ends. Made with KFCurveNodeCreate, ended with Destroy. Not thread-safe, evaluation included: it
// writes the node's cache.
#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>
#include <memory>
#include <vector>

#include "fbxsdk/base/fbxamatrix.h"
#include "fbxsdk/base/fbxarray.h"
#include "fbxsdk/base/fbxeuler.h"
#include "fbxsdk/base/fbxquaternion.h"
#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/base/fbxtime.h"
#include "fbxsdk/base/fwd.h"
#include "fbxsdk/curves/kfcurve.h"

namespace fbxsdk {

class KDataType;

// How a layer combines with the next one.
enum EKFCurveLayerType : int {
    KFCL_NONE = 0,       // added channel by channel
    KFCL_ADD = 1,        // translation: added
    KFCL_EULER_XYZ = 2,  // rotation, three children: composed as matrices
    KFCL_MULT = 3,       // scaling: multiplied
    KFCL_QUAT = 4,       // quaternion, four children: multiplied as quaternions
};

// What happened to a node, accumulated in KFCurveNodeEvent::mType.
enum EKFCurveNodeEvent : int {
    eKFCurveNodeEventVisibility = 1,
    eKFCurveNodeEventDestroy = 2,
    eKFCurveNodeEventCurve = 4,
    eKFCurveNodeEventTimeWarp = 8,
    eKFCurveNodeEventLayer = 16,  // goes to the chain's object layer
};

// The events merged since the last delivery, as callbacks get them.
struct KFCurveNodeEvent {
    int mType = 0;
    std::uint8_t mReserved = 0;
    int mEventCount = 0;
    std::int64_t mReservedWord = 0;
};

// The candidates of a node, its layers and its children at one time.
struct KFCurveNodeCandidateState {
    int mSpecificMethod = 1;
    int mTotalMethod = 1;
    double mTotalValue[4] = {};
    FbxTime mTotalTime;
    double mCurveCandidate = 0.0;
    double mCurveValue = 0.0;
    FbxTime mCurveCandidateTime;
    int mLayerId = 0;
    std::vector<KFCurveNodeCandidateState> mChildren;
    std::vector<KFCurveNodeCandidateState> mLayers;  // the rest of the chain
};

using KFCurveNodeCallback = void (*)(KFCurveNode*, KFCurveNodeEvent*, void*);

class KFCurveNode {
public:
    // Name, time-warp name and type: shared by a node and the nodes shaped after it, freed by the last one.
    struct NameInfo {
        FbxString mName;
        FbxString mTimeWarpName;
        KDataType* mDataType = nullptr;
        int mRefCount = 1;
    };

    // Flag word.
    static constexpr std::uint32_t kIOType = 0x1;
    static constexpr std::uint32_t kVisible = 0x2;
    static constexpr std::uint32_t kContainer = 0x8;
    static constexpr std::uint32_t kTakeType = 0x10;
    static constexpr std::uint32_t kExpanded = 0x20;
    static constexpr std::uint32_t kMultiLayer = 0x40;
    static constexpr std::uint32_t kCacheAtAnyTime = 0x80;  // the evaluation cache answers at any time

    KFCurveNode(const char* name, const char* timeWarpName, KDataType* dataType, int layerType, int layerId);
    explicit KFCurveNode(KFCurveNode* templateNode);  // shares the template's name record
    KFCurveNode(const KFCurveNode&) = delete;
    KFCurveNode& operator=(const KFCurveNode&) = delete;
    virtual ~KFCurveNode();
    // Ends a node made with KFCurveNodeCreate or Clone. The argument has no effect.
    void Destroy(int = 0);

    // --- Children. Structural changes go through these. ---
    // Empties the node: children, curve, layers and time warp.
    virtual void Clear();
    // Appends a child and returns its index. Unless this is a container, the child leaves its former owner.
    virtual int Add(KFCurveNode* node);
    virtual void Remove(int index);  // takes the child out of the list without ending it
    virtual void Delete(int index);  // the same and ends it
    virtual int GetCount() const { return mChildren.GetCount(); }
    virtual KFCurveNode* Get(int index) const;  // null outside the list
    virtual bool IsChild(KFCurveNode* node, bool recursive = false) const;
    virtual int Find(const char* name) const;  // case-insensitive; -1 when absent
    virtual int Find(KFCurveNode* node) const;
    virtual void SetParent(KFCurveNode* parent) { mParent = parent; }
    virtual KFCurveNode* GetParent() const { return mParent; }
    virtual KFCurveNode* Find(KDataType* dataType) const;
    virtual int SortedAdd(KFCurveNode* node);  // as Add, by name

    void Delete(KFCurveNode* node);  // ends the node, also one that isn't a child
    // Depth first below the node; "T", "R" and "S" also find the local transform types.
    KFCurveNode* FindRecursive(const char* name) const;
    KFCurveNode* FindRecursive(KDataType* dataType) const;
    KFCurveNode* FindOrCreate(const char* name, bool createCurve = true);

    // --- Name and type ---
    const char* GetName() const;
    const char* GetTimeWarpName() const;
    void SetTimeWarpName(const char* name);  // for every node that shares the record
    KDataType* GetDataType() const;
    const char* GetTypeName() const;
    void SetNameInfo(NameInfo* info);
    NameInfo* GetNameInfo() const { return mNameInfo; }

    // --- Curve ---
    KFCurve* FCurveGet() const { return mCurve; }
    // Without `destroyOld` the old curve is returned and becomes the caller's.
    KFCurve* FCurveSet(KFCurve* curve, bool destroyOld = false);
    void FCurveReplace(KFCurve* curve) { FCurveSet(curve, true); }
    void CreateFCurve();
    bool FCurveCreated() const;

    // --- Copies: subtree without layers and time warp ---
    KFCurveNode* Clone(bool templateMode = false) { return CloneTemplate(templateMode, true, false, -1); }
    KFCurveNode* CloneTemplate(bool templateMode, bool copyCurves, bool createCurves, int layerId);

    // --- Rotation ---
    // The quaternion interpolation mode, 0 (off) to 4, for the node and its layers.
    void SetUseQuaternion(unsigned short mode);
    unsigned short GetUseQuaternion() const { return mQuaternionMode; }
    void SetRotationOrder(FbxEuler::EOrder order);
    FbxEuler::EOrder GetRotationOrder() const { return mRotationOrder; }

    // --- Layers, by strictly growing id ---
    int GetLayerType() const { return mLayerType; }
    int GetLayerID() const { return mLayerId; }
    // Changes how the layer combines, and with it the fourth child "W" of a quaternion.
    void SetLayerType(int type, KFCurveNode* objectLayer = nullptr);
    KFCurveNode* LayerGet() const { return mLayer; }
    KFCurveNode* LayerGet(int id);  // null when the chain from here has no such id
    void LayerSet(KFCurveNode* layer, bool destroyOld = true);
    // The same for the id that the node honours: 0 when it isn't multi-layered.
    KFCurveNode* GetLayerNode(int id);
    int GetCorrectLayerID(int id) const { return IsMultiLayer() ? id : 0; }
    KFCurveNode* GetCorrectLayer(int id, bool create = false);
    KFCurveNode* GetPreviousLayer(int id);
    KFCurveNode* LayerCreate(int id, bool destroyOld = true);
    void CreateLayerAt(int id);
    KFCurveNode* RemoveLayer(int id, bool destroy = true);
    KFCurveNode* InsertOrCopyLayer(int id, KFCurveNode* source);
    void SingleLayerCopyFrom(KFCurveNode* source, bool moveCurves = false);
    // Gives this node's chain the layers of the source's chain.
    void LayerCopyFromRecursive(KFCurveNode* source, bool moveCurves = false);
    void SetMultiLayer(bool multiLayer);
    int IsMultiLayer() const { return static_cast<int>(mFlags & kMultiLayer); }
    // A node without one, or whose one has ended, is its own.
    void ObjectLayerSet(KFCurveNode* node) { mObjectLayer.Set(node == this ? nullptr : node); }
    KFCurveNode* ObjectLayerGet() { return mObjectLayer.Get() ? mObjectLayer.Get() : this; }

    // --- Time warp: replaces the evaluation time ---
    void TimeWarpSet(KFCurveNode* timeWarp);
    KFCurveNode* TimeWarpGet() const { return mTimeWarp; }
    // Whoever keeps a shared time warp takes a reference and gives it back; the last one ends the node.
    void ReferenceAdd() { ++mRefCount; }
    void ReferenceRelease();
    int GetReferenceCount() const { return mRefCount; }

    // --- Template and data node ---
    void TemplateSet(KFCurveNode* node);  // never null
    KFCurveNode* TemplateGet() const { return mTemplate.Get(); }
    void DataNodeSet(KFCurveNode* node, bool recursive = true);
    KFCurveNode* DataNodeGet();

    // --- Flags. The setters of the type bits take the raw bit value. ---
    int GetIOType() const { return static_cast<int>(mFlags & kIOType); }
    void SetIOType(int type) { CopyFlag(kIOType, type); }
    int GetContainerType() const { return static_cast<int>(mFlags & kContainer); }
    void SetContainerType(int type) { CopyFlag(kContainer, type); }
    int GetTakeType() const { return static_cast<int>(mFlags & kTakeType); }
    void SetTakeType(int type) { CopyFlag(kTakeType, type); }
    int IsExpended() const { return static_cast<int>(mFlags & kExpanded); }
    void SetExpended(bool expanded) { CopyFlag(kExpanded, expanded ? -1 : 0); }
    bool GetVisibility() const { return (mFlags & kVisible) != 0; }
    // Child index -1 means the node itself.
    void SetVisibility(bool visible, bool recursive = false, bool includeLayers = false, int childIndex = -1);
    bool IsEditable() const { return GetVisibility() && mCurve != nullptr; }

    // --- Extrapolation of the node's curve: false without one, or when a user lock is respected ---
    bool SetPreExtrapolation(unsigned int type, bool respectUserLock);
    bool SetPreExtrapolationCount(unsigned int count, bool respectUserLock);
    bool SetPostExtrapolation(unsigned int type, bool respectUserLock);
    bool SetPostExtrapolationCount(unsigned int count, bool respectUserLock);

    // --- User locks, counted, on the node, its layers and all their children ---
    void UserLockAdd();
    void UserLockRemove();
    bool IsUserLocked() const { return mUserLockCount != 0; }

    // --- Counts and statistics ---
    // Its children, or 1 for a node with nothing but a curve.
    int ChannelCount() const;
    // Whether children 0 to count - 1 have a curve each.
    bool HasChannels(int count) const;
    // The neutral values of the layer type, one for each channel.
    void GetZeroValues(double* values) const;
    void KeyGetCount(int& curveCount, int& keyCount, int& minimum, int& maximum) const;
    void KeyGetCountRecursive(int& curveCount, int& keyCount, int& minimum, int& maximum) const;
    int KeyGetCount(bool includeLayers = false) const;
    bool LookLikeSampledData(FbxTime period) const;
    // Arrays of three curves each; true when all nine exist.
    bool GetTransformCurves(KFCurve** translation, KFCurve** rotation, KFCurve** scaling) const;
    unsigned int GetUpdateId() const;
    unsigned int GetValuesUpdateId() const;
    int GetNodeUpdateId() const { return mNodeUpdateId; }

    // --- Evaluation: one double for each curve in tree order. Each function returns the place after the last
    // value written; the caller's array must hold them all. `last` is a hint for the key search. ---
    double* Evaluate(double* values, FbxTime time, int* last = nullptr);  // the curves alone
    // With time warp, layers and quaternion interpolation; with `candidate`, through the node's cache.
    double* GeneralEvaluate(double* values, FbxTime time, int* last = nullptr, bool candidate = false);
    double* CandidateEvaluate(double* values, FbxTime time, int* last = nullptr) {
        return GeneralEvaluate(values, time, last, true);
    }
    double* EvaluateSpecificLayer(double* values, FbxTime time, int layerId, int* last = nullptr) {
        return EvaluateLayer(values, time, layerId, last, false);
    }
    double* CandidateEvaluateSpecificLayer(double* values, FbxTime time, int layerId, int* last = nullptr) {
        return EvaluateLayer(values, time, layerId, last, true);
    }
    // How many values GeneralEvaluate writes.
    int GetValueCount() const;
    // A rotation's channels X, Y and Z. The last flag has no effect.
    double* RotationNodeEvaluate(double* values, FbxTime time, int* last, bool candidate, bool = false);
    // The Bezier control quaternions of the key interval around a time; untouched when there is none.
    void GetQuaternionInterpolationBezierPoints(FbxTime time, FbxQuaternion& p0, FbxQuaternion& p1,
                                                FbxQuaternion& p2, FbxQuaternion& p3);

    // --- Candidates: also the evaluation cache ---
    bool IsCandidate() const { return mCandidateTotalMethod == kCandidateTotal; }
    bool CandidateClear(int layerId = 0, bool clearSubLayers = false);
    void CandidateClearSubLayers();

    // --- Key times of the whole tree (kfcurvenode_keys.cpp). An optional channel mask has an entry for each
    // child: entry 0 decides about the node's own curve, child i gets the entries from i on. ---
    // The curve whose first (last) key is earliest (latest), if it beats the one that is handed in.
    void GetCurveWithFirstKey(KFCurve*& best, const bool* mask = nullptr, bool includeLayers = false);
    void GetCurveWithLastKey(KFCurve*& best, const bool* mask = nullptr, bool includeLayers = false);
    FbxTime GetFirstKeyTime(const bool* mask = nullptr, bool includeLayers = false);  // minus infinity: none
    FbxTime GetLastKeyTime(const bool* mask = nullptr, bool includeLayers = false);   // plus infinity: none
    // The key next to the time, or the time itself when there is none.
    FbxTime GetPrevKeyTime(FbxTime time, const bool* mask = nullptr);
    FbxTime GetNextKeyTime(FbxTime time, const bool* mask = nullptr, bool includeLayers = false);
    // Widens the interval by all keys, layers included. False without keys.
    bool GetAnimationInterval(FbxTime& start, FbxTime& stop);
    bool GetAnimationIntervalRecursive(FbxTime& start, FbxTime& stop);
    // The first and the last key time, or plus and minus infinity.
    void GetTimeSpan(FbxTime& start, FbxTime& stop);

    // --- Keys at one time, on every curve of the tree. Values are read and written as by Evaluate. ---
    double* KeyAdd(FbxTime time, double* values);
    // With `continuous`, a rotation takes the angles nearest to its key before.
    double* KeyAppend(FbxTime time, double* values, bool continuous);
    // 0: no curve has a key there with a value in the range, 1: some have, 2: all. The tolerance is in key
    // indices.
    int IsKey(const FbxTime& time, int* last = nullptr, const bool* mask = nullptr, double tolerance = 0.0,
              double lowest = std::numeric_limits<double>::lowest(),
              double highest = std::numeric_limits<double>::max());
    void IsKeyRecursive(const FbxTime& time, int& curveCount, int& keyedCount, int* last, const bool* mask,
                        double tolerance, double lowest, double highest);
    bool DeleteKey(const FbxTime& time, const bool* mask = nullptr, double tolerance = 0.0);
    // The values of the curves without keys.
    double* GetValue(double* values) const;
    double* SetValue(double* values);
    float* GetColor() const { return mCurve ? mCurve->GetColor() : nullptr; }
    void SetColor(const float* color);

    // --- Time ranges (kfcurvenode_ranges.cpp) ---
    void CopyFrom(KFCurveNode* source, bool moveCurves = false);  // layers included
    // A new tree with the keys of the range; the second one also has the layers, whole.
    KFCurveNode* SingleLayerCopy(FbxTime start, FbxTime stop);
    KFCurveNode* Copy(FbxTime start = kFbxTimeMinusInfinite, FbxTime stop = kFbxTimeInfinite);
    void Delete(FbxTime start, FbxTime stop);
    // Puts the source's keys of the range in, as KFCurve::Replace does. Rotations stay continuous.
    void Replace(KFCurveNode* source, FbxTime start = kFbxTimeMinusInfinite, FbxTime stop = kFbxTimeInfinite,
                 bool useGivenSpan = false, bool keyEndsWhenEmpty = true, FbxTime offset = FbxTime(0));
    void ReplaceForQuaternion(KFCurveNode* source, FbxTime start, FbxTime stop, double scaleStart,
                              double scaleStop, bool useGivenSpan = false, bool keyEndsWhenEmpty = true,
                              FbxTime offset = FbxTime(0));
    // What to add to a rotation to get nearest to the reference. True: its middle axis is subtracted instead.
    bool GetContinuousOffset(FbxVector4& offset, const FbxVector4& rotation,
                             const FbxVector4& reference) const;
    // The angles nearest to those of the key before. Only a node with three curves as children writes them.
    void GetContinuousRotation(FbxVector4& result, const FbxVector4& rotation, FbxTime time);

    // --- Setting candidates (kfcurvenode_candidate.cpp): values that aren't keys yet. A total candidate is
    // what all layers give together, a specific one belongs to a layer. ---
    double* CandidateSet(FbxTime time, double* values, int layerId = 0, int = 0);
    double* CandidateSetSpecificLayer(FbxTime time, double* values, int layerId);
    double* CandidateGet(double* values, int = 0) const;  // writes nothing without a total candidate
    void CandidateGetTotalCandidate(double* values, FbxTime& time) const;  // always four values
    double* CandidateGetWithTime(double* values, FbxTime& time) const;     // those of the curves
    // Null, and neutral values, when there is neither such a layer nor a total candidate.
    double* CandidateGetSpecificLayer(double* values, FbxTime& time, int layerId);
    void FromTotalCandidateToSpecificCandidate(int layerId);
    // What a layer must hold for all of them to give the total: one value for each channel.
    void ComputeCandidateForLayer(double* layerValues, const double* totalValues, FbxTime time, int layerId,
                                  int* last = nullptr);
    int KeyGetCountOnChild(int index) const;  // over this node and the layers after it
    // Make the candidate keys; see KFCurve::CandidateKey. With `neutral` the layer gets neutral values.
    bool CandidateKey(int* last = nullptr, int layerId = 0, const bool* mask = nullptr, bool neutral = false,
                      int interpolation = kKeyCubic, int tangentMode = kKeyUser,
                      int continuity = KFCurve::eContinuitySmooth, bool tangentOverride = true,
                      FbxTime time = kFbxTimeInfinite, double tolerance = 0.0);
    bool CandidateKeySpecificLayer(int* last, int layerId, const bool* mask, int interpolation,
                                   int tangentMode, int continuity, bool tangentOverride, FbxTime time,
                                   double tolerance);
    void GetCandidateState(KFCurveNodeCandidateState& state) const;
    // With `pruneLayers` the layers that the state doesn't know end.
    void SetCandidateState(const KFCurveNodeCandidateState& state, bool pruneLayers);
    int GetCandidateSpecificMethod() const { return mCandidateSpecificMethod; }
    int GetCandidateTotalMethod() const { return mCandidateTotalMethod; }
    FbxTime GetCandidateTotalTime() const { return mCandidateTotalTime; }
    double* GetCandidateTotalValue() { return mCandidateTotalValue; }
    static constexpr int GetCandidateTotalValueSize() { return 4; }
    void SetCandidateSpecificMethod(int method) { mCandidateSpecificMethod = method; }
    void SetCandidateTotalMethod(int method) { mCandidateTotalMethod = method; }
    void SetCandidateTotalTime(FbxTime time) { mCandidateTotalTime = time; }
    void SetCandidateTotalValue(const double* values) { std::copy_n(values, 4, mCandidateTotalValue); }

    // --- FBX records (kfcurvenode_store.cpp) ---
    // As a record of that name. With `onlyDefaults` neither keys nor layers; with `shortNames` the local
    // transforms are called "T", "R" and "S"; `noTimeWarpNames` leaves those names out.
    bool FbxStore(FbxIO* io, bool onlyDefaults, bool shortNames, bool noTimeWarpNames, const char* recordName,
                  bool color, KFCurve::FbxStoreVersionID version);
    // Reads the next "Channel" record into this node, name included; false when there is none.
    bool FbxRetrieve(FbxIO* io, bool onlyDefaults = false, bool create = false, bool color = false);
    // The same from the block of the record that is open; false without a block. With `create` it makes the
    // children that the node lacks, else their records are passed over.
    bool FbxInternalRetrieve(FbxIO* io, bool onlyDefaults = false, bool create = false, bool color = false);
    // Parts of it: the layers and the time warp, and the time warp's name.
    bool FbxLayerAndTimeWarpRetrieve(FbxIO* io, bool onlyDefaults = false);
    bool FbxTimeWarpNameRetrieve(FbxIO* io);

    // --- Callbacks ---
    void CallbackRegister(KFCurveNodeCallback function, void* object);
    void CallbackUnregister(KFCurveNodeCallback function, void* object);
    // Does nothing on a node without registrations.
    void CallbackAddEvent(int type);
    bool CallbackEnable(bool enable);
    void CallbackClear();
    bool CallbackIsEnable() const;

private:
    static constexpr int kCandidateNone = 1;
    static constexpr int kCandidateTotal = 2;
    static constexpr int kCandidateConverted = 3;  // the total one has become a specific one

    struct CallbackRecord {
        KFCurveNodeEvent mEvent;
        FbxArray<KFCurveNodeCallback> mFunctions;
        FbxArray<void*> mObjects;
        bool mEnabled = true;
    };
    // A borrowed link to another node: null once that node has ended. The links to a node form a list.
    class Link {
    public:
        Link() = default;
        Link(const Link&) = delete;
        Link& operator=(const Link&) = delete;
        ~Link() { Set(nullptr); }
        KFCurveNode* Get() const { return mTarget; }
        void Set(KFCurveNode* target);

    private:
        KFCurveNode* mTarget = nullptr;
        Link* mPrevious = nullptr;
        Link* mNext = nullptr;
    };
    // The key interval of a rotation around a time: key indices, key times and the four orientations.
    struct Interval;
    // The four orientations, relative to that of the first key of the interval.
    struct Orientations {
        FbxQuaternion mRotations[4];
        FbxAMatrix mReference;
    };
    class ClassicEnd;

    void CopyFlag(std::uint32_t bit, int value) {
        mFlags = (mFlags & ~bit) | (static_cast<std::uint32_t>(value) & bit);
    }
    void ReleaseNameInfo();
    void FbxRetrieveCurve(FbxIO* io, bool onlyDefaults, bool color);
    void FbxRetrieveLayerType(FbxIO* io);
    void FbxRetrieveTimeWarp(FbxIO* io);
    void NormalizeLayerType(int sectionVersion);
    void Adopt(KFCurveNode* node);
    void CopyCandidate(const KFCurveNode& source);
    KFCurve* EditableCurve(bool respectUserLock) const;
    KFCurveNode* LayerFor(int id);  // by the id that each node of the chain honours
    void UserLockChange(int change);
    void CopyLayersTo(KFCurveNode& copy);
    FbxTime WarpTime(FbxTime time, bool candidate);
    // Whether the node itself holds one value for each channel, and no tree of them.
    bool IsVector() const { return mCurve ? GetCount() == 0 : GetCount() > 0 && HasChannels(GetCount()); }
    std::vector<double> TotalCandidate() const;
    double* SetLayerCandidate(FbxTime time, double* values, int layerId);
    double* SetCurveCandidates(FbxTime time, double* values);
    double NeutralValue(int channel) const;

    double* EvaluateLayer(double* values, FbxTime time, int layerId, int* last, bool candidate);
    double* EvaluateChildren(double* values, FbxTime time, int* last, bool candidate);
    void CombineLayer(double* own, int ownCount, FbxTime time, bool candidate);
    void QuatEvaluateClassic(double* values, const Interval& interval) const;
    void QuatEvaluateSlerp(double* values, const Interval& interval) const;
    void QuatEvaluateCubic(double* values, const Interval& interval) const;
    void QuatEvaluateTangentDependent(double* values, const Interval& interval) const;
    void Make4Quaternions(const Interval& interval, bool replaceMissing, Orientations& result) const;
    // The Bezier points of a cubic stretch.
    static void ClassicPoints(const Interval& interval, const Orientations& o, FbxQuaternion (&points)[4]);

    unsigned short mQuaternionMode = 0;
    NameInfo* mNameInfo;
    std::uint32_t mFlags = kExpanded | kMultiLayer;
    int mRefCount = 0;
    FbxArray<KFCurveNode*> mChildren;
    KFCurve* mCurve = nullptr;
    KFCurveNode* mTimeWarp = nullptr;
    KFCurveNode* mLayer = nullptr;
    Link* mLinks = nullptr;  // the links to this node
    Link mObjectLayer;
    Link mTemplate;
    Link mDataNode;
    KFCurveNode* mParent = nullptr;
    int mLayerType = KFCL_NONE;
    int mLayerId = 0;
    int mNodeUpdateId = 0;
    FbxEuler::EOrder mRotationOrder = FbxEuler::eEulerXYZ;
    int mCandidateSpecificMethod = kCandidateNone;
    int mCandidateTotalMethod = kCandidateNone;
    double mCandidateTotalValue[4] = {};
    FbxTime mCandidateTotalTime = kFbxTimeInfinite;
    std::unique_ptr<CallbackRecord> mCallbacks;
    int mUserLockCount = 0;
};

// A new node, which the caller ends with Destroy or gives to a parent. An unknown type name gives a null
// type.
KFCurveNode* KFCurveNodeCreate(const char* name, const char* timeWarpName, const char* dataTypeName,
                               int layerType = 0, int layerId = 0);
// The time-warp name is the name, except for a time warp.
KFCurveNode* KFCurveNodeCreate(const char* name, KDataType* dataType, int layerType = 0, int layerId = 0);
KFCurveNode* KFCurveNodeCreate(KFCurveNode* templateNode);
// The node that the next "Channel" record was read into: a child of the parent, or a new node; null when no
// record is left.
KFCurveNode* KFCurveNodeCreate(FbxIO* io, KFCurveNode* parent, bool onlyDefaults, bool create, bool color);
KFCurveNode* KFCurveNodeCreate(FbxIO* io, bool onlyDefaults, bool color);
// The layer from the next "LayerChannel" record, stacked on the node; null when there is none.
KFCurveNode* KFCurveNodeLayerCreate(FbxIO* io, KFCurveNode* node, bool onlyDefaults);
// A new node with the layer type and the channels that fit the data type.
KFCurveNode* FCurveNodeCreateFromDataType(KDataType* dataType, const char* name);

// The control quaternion next to q on the way from p through q to r.
FbxQuaternion BezierPt(const FbxQuaternion& p, const FbxQuaternion& q, const FbxQuaternion& r, bool forward);
FbxQuaternion doubleImpl(const FbxQuaternion& p, const FbxQuaternion& q);  // p reflected through q

}  // namespace fbxsdk
