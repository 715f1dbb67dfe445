/*
 * Animates a property's value channel by channel. CreateTypedCurveNode builds channels from the
 * property, curves are connected to them, and Evaluate writes one number per channel: from its
 * first curve or, without one, its static value. With quaternion interpolation on, Evaluate turns
 * first to a legacy image of the node, rebuilt when stale. Connection changes and property sets go
 * through TellReaders, which marks the image stale and flushes dependent results only if Evaluate
 * has run since the last change. Because nodes and curves can be shared between properties,
 * TakeValueOf has MakeOwn split them before it writes.
 */
#include "fbxsdk/animation/fbxanimcurvenode.h"

#include <algorithm>
#include <cstring>
#include <iterator>
#include <unordered_set>
#include <utility>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimevaluator.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/curves/kfcurve.h"
#include "fbxsdk/curves/kfcurvenode.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxconnectevent.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"
#include "fbxsdk/objects/fbxpropertywalk.h"

namespace fbxsdk {

namespace {

// Maps a value type to the names of its channels. Only the first mCount entries of mNames are set,
// the rest are null, so loops must stop at mCount.
struct MultiComponentChannels {
    EFbxType mType;
    int mCount;
    const char* mNames[16];
};

// A name's position is the index of its component in the value, so the order matters: "Z" is
// component 2, and "A" of the matrix is component 10. TakeChannelsOf reads the values into a
// buffer of 16, the size of the largest row here; a longer row needs both arrays enlarged.
constexpr MultiComponentChannels sMultiComponentChannelName[] = {
    {eFbxDouble2, 2, {"X", "Y"}},
    {eFbxDouble3, 3, {"X", "Y", "Z"}},
    {eFbxDouble4, 4, {"X", "Y", "Z", "W"}},
    {eFbxDouble4x4, 16, {"0", "1", "2", "3", "4", "5", "6", "7", "8", "9", "A", "B", "C", "D", "E", "F"}},
};

// A channel may have several curves, but evaluation, IsAnimated and GetAnimationInterval look at
// the first alone. Null when the channel has no curve.
FbxAnimCurve* FirstCurve(const FbxProperty& channel) {
    return channel.GetSrcObject<FbxAnimCurve>();
}

}  // namespace

// ---- Life

void FbxAnimCurveNode::ConstructProperties(bool forceSet) {
    FbxObject::ConstructProperties(forceSet);
    // Declares only the compound that holds the channels. The channels are its children and come
    // later, from TakeChannelsOf or Copy.
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&FbxAnimCurveNode::mChannels>, "d", &FbxCompoundDT}};
    FbxDeclareProperties(*this, forceSet, kRows);
}

// The image belongs to this node alone, so it is released here, while the channels and the base
// object still exist.
void FbxAnimCurveNode::Destruct(bool recursive) {
    ReleaseKFCurveNode();
    FbxObject::Destruct(recursive);
}

// Leaves this node unchanged when the other object cannot be copied to it. The loop takes the
// channels and their static values, not the curves on them.
FbxObject& FbxAnimCurveNode::Copy(const FbxObject& other) {
    if (!Copyable(other)) return *this;
    FbxObject::Copy(other);
    const auto& source = static_cast<const FbxAnimCurveNode&>(other);
    for (FbxProperty channel = source.mChannels.GetChild(); channel.IsValid();
         channel = channel.GetSibling()) {
        FbxProperty::CreateFrom(mChannels, channel).CopyValue(channel);
    }
    mChannelCount = source.mChannelCount;
    mLayerType = source.mLayerType;
    // Goes through the setter, not the field, so that an image this node already has is rebuilt
    // with the new channels and mode. The source's image pointer is not taken over, since each
    // node releases its own.
    SetQuaternionInterpolation(source.mQuaternionInterpolation);
    return *this;
}

// Names other than the three local transforms pass unchanged, and so do the short forms: "Lcl
// Rotation" and "R" both give "R". Find relies on this to accept either form.
FbxString FbxAnimCurveNode::CurveNodeNameFrom(const char* propertyName) {
    const FbxString name(propertyName);
    if (name == "Lcl Translation") return "T";
    if (name == "Lcl Rotation") return "R";
    if (name == "Lcl Scaling") return "S";
    return name;
}

FbxAnimCurveNode* FbxAnimCurveNode::CreateTypedCurveNode(FbxProperty& property, FbxScene* scene) {
    if (!scene || !property.IsValid()) return nullptr;
    const FbxString name = property.GetName();
    FbxAnimCurveNode* node = Create(scene, CurveNodeNameFrom(name));
    if (!node) return nullptr;
    // The data type decides the layer type; the name is consulted only when the type is none of
    // the local transforms.
    if (!node->SetKFCurveNodeLayerType(property)) {
        node->mLayerType = name == "T"   ? eTranslation
                           : name == "R" ? eRotation
                           : name == "S" ? eScaling
                                         : eNone;
    }

    try {
        node->TakeChannelsOf(property);
    } catch (...) {
        // The node is already in the scene at this point, so it is destroyed before the exception
        // goes on; otherwise it would stay there with some of its channels absent.
        node->Destroy();
        throw;
    }
    return node;
}

bool FbxAnimCurveNode::LacksChannels() const {
    FbxProperty channel = mChannels.GetChild();
    if (!channel.IsValid()) return true;
    constexpr const char* kAxes[] = {"X", "Y", "Z"};
    // Without any axis name the channels belong to a single value or a matrix, and having one at
    // all is enough.
    if (std::none_of(std::begin(kAxes), std::end(kAxes),
                     [this](const char* axis) { return mChannels.Find(axis).IsValid(); }))
        return false;
    // The first three channels must be X, Y and Z in this order. X, Z, Y counts as lacking, while
    // X, Y, Z, W passes because what follows Z is not looked at.
    for (const char* axis : kAxes) {
        if (!channel.IsValid() || channel.GetName() != axis) return true;
        channel = channel.GetSibling();
    }
    return false;
}

// For a type in the table the channels are made anew in table order. Other types get one channel
// named after the property, unless some channel exists already.
void FbxAnimCurveNode::TakeChannelsOf(const FbxProperty& property) {
    const FbxDataType dataType = property.GetPropertyDataType();
    for (const MultiComponentChannels& channels : sMultiComponentChannelName) {
        if (channels.mType != dataType.GetType()) continue;
        double values[16] = {};
        property.Get(values, channels.mType);
        for (int i = 0; i < channels.mCount; ++i) {
            // Existing channels win over the property and must be read before DestroyChildren
            // removes them. With only Y = 5 present and a property of (1, 2, 3), the new channels
            // hold 1, 5, 3.
            const FbxProperty known = mChannels.Find(channels.mNames[i]);
            if (known.IsValid()) values[i] = known.Get<double>();
        }
        // They are told apart by their order, too.
        mChannels.DestroyChildren();
        for (int i = 0; i < channels.mCount; ++i) {
            FbxProperty channel = FbxProperty::Create(mChannels, FbxDoubleDT, channels.mNames[i]);
            channel.ModifyFlag(FbxPropertyFlags::eAnimatable, true);
            channel.Set(values[i]);
        }
        // Remembers how many channels belong to the type; ResetChannels destroys those beyond this
        // count.
        mChannelCount = channels.mCount;
        return;
    }
    if (mChannels.GetChild().IsValid()) return;
    FbxProperty channel = FbxProperty::Create(mChannels, dataType, property.GetName());
    channel.ModifyFlag(FbxPropertyFlags::eAnimatable, true);
    channel.CopyValue(property);
    mChannelCount = 1;
}

// Channels with keys keep their animation and are passed over. The others are compared first, and
// only a real difference causes a write, or a split from other properties.
bool FbxAnimCurveNode::TakeValueOf(FbxProperty& property) {
    const EFbxType type = property.GetHandle().GetType();
    const int count = GetChannelsCount();
    double values[16] = {};
    // Files may animate a property with other channels than its own.
    if (count != FbxTypeComponentCount(type) || !property.Get(values, count > 1 ? type : eFbxDouble))
        return false;
    // True for a curve node or curve that drives more than one property, where a write would reach
    // the others as well.
    const auto isShared = [](const FbxObject* object) {
        return object && object->RootProperty.GetDstPropertyCount() > 1;
    };
    bool isChanged = false;
    // The node to write to. It changes to the property's own copy once MakeOwn has made one, and
    // the remaining channels then use that copy.
    FbxAnimCurveNode* own = this;
    for (int i = 0; i < count; ++i) {
        const FbxAnimCurve* curve = FirstCurve(own->GetChannel(i));
        if (curve && curve->KeyGetCount() > 0) continue;
        // The curve's value is compared as a float. A channel at 0.1 whose curve holds 0.1f counts
        // as equal, whereas comparing the float with the double 0.1 would report a change each
        // time.
        if (own->GetChannel(i).Get<double>() == values[i] &&
            (!curve || curve->GetValue() == static_cast<float>(values[i])))
            continue;
        if (isShared(own) || isShared(curve)) own = &own->MakeOwn(property);
        own->GetChannel(i).Set(values[i]);
        // The curve is fetched again because MakeOwn may have put a copy in place of the one found
        // above. Channel and curve both get the value, as Evaluate prefers the curve wherever
        // there is one.
        SyncKFCurveValue(own->GetCurve(i), values[i]);
        isChanged = true;
    }
    return isChanged;
}

// Clears the earlier layer type first, so a false result also leaves eNone behind.
bool FbxAnimCurveNode::SetKFCurveNodeLayerType(FbxProperty& property) {
    const FbxDataType dataType = property.GetPropertyDataType();
    mLayerType = eNone;
    if (dataType == FbxLocalTranslationDT) mLayerType = eTranslation;
    if (dataType == FbxLocalRotationDT) mLayerType = eRotation;
    if (dataType == FbxLocalQuaternionDT) mLayerType = eQuaternion;
    if (dataType == FbxLocalScalingDT) mLayerType = eScaling;
    return mLayerType != eNone;
}

bool FbxAnimCurveNode::ConnectNotify(const FbxConnectEvent& event) {
    if (event.GetType() == FbxConnectEvent::eConnected || event.GetType() == FbxConnectEvent::eDisconnected) {
        TellReaders();
        // The node is the source towards its layer and its property, and the destination towards
        // curve nodes below it; `other` is the far end in either case.
        const bool isSource = event.GetSrc().GetFbxObject() == this;
        const FbxProperty& other = isSource ? event.GetDst() : event.GetSrc();
        const FbxObject* owner = other.GetFbxObject();
        const bool isLayer = isSource && owner && owner->Is<FbxAnimLayer>();
        // TellReaders does nothing for properties if this node has not been evaluated yet. Joining
        // or leaving a layer can change their values even then, so they are flushed regardless.
        if (isLayer) FlushDriven();
        FbxScene* scene = GetScene();
        if (FbxAnimEvaluator* evaluator = scene ? scene->GetAnimationEvaluator() : nullptr) {
            evaluator->Flush(other);
            // A node that has left its layer no longer animates its properties there.
            if (isLayer && event.GetType() == FbxConnectEvent::eDisconnected) {
                for (int i = 0, count = RootProperty.GetDstPropertyCount(); i < count; ++i) {
                    evaluator->Flush(RootProperty.GetDstProperty(i));
                }
            }
        }
    }
    return FbxObject::ConnectNotify(event);
}

// Setting a channel's static value arrives here, which makes the image and earlier results stale
// without the caller having to say so.
bool FbxAnimCurveNode::PropertyNotify(EPropertyNotifyType type, FbxProperty& property) {
    if (type == ePropertySet) TellReaders();
    return FbxObject::PropertyNotify(type, property);
}

void FbxAnimCurveNode::TellReaders() {
    mIsImageStale = true;
    // Reads and clears the flag in one step. After one Evaluate, three changes in a row flush
    // once; the next flush needs another Evaluate.
    if (std::exchange(mIsRead, false)) FlushDriven();
}

void FbxAnimCurveNode::FlushDriven() const {
    for (int i = 0, count = RootProperty.GetDstCount(); i < count; ++i) {
        const FbxProperty driven = RootProperty.GetDst(i);
        // A root destination is a connection to a whole object, such as the node's layer, and not
        // to an animated property, so it is skipped.
        FbxObject* owner = driven.IsRoot() ? nullptr : driven.GetFbxObject();
        if (!owner) continue;
        if (owner->Is<FbxNode>()) static_cast<FbxNode*>(owner)->FlushEvaluation();
        // Reached when the node animates a property of a layer itself; results all over the scene
        // may depend on that, so the flush covers more than one node.
        if (owner->Is<FbxAnimLayer>()) FbxAnimEvaluator::FlushSceneOf(*owner);
    }
}

// ---- Channels

int FbxAnimCurveNode::GetChannelsCount() const {
    int count = 0;
    for (FbxProperty channel = mChannels.GetChild(); channel.IsValid(); channel = channel.GetSibling()) {
        ++count;
    }
    return count;
}

FbxProperty FbxAnimCurveNode::GetChannel(int index) const {
    if (index < 0) return FbxProperty();
    FbxProperty channel = mChannels.GetChild();
    // Walking past the last channel ends with an invalid property, so an index that is too large
    // needs no check of its own.
    for (; index > 0 && channel.IsValid(); --index) {
        channel = channel.GetSibling();
    }
    return channel;
}

FbxProperty FbxAnimCurveNode::GetChannel(const char* name) const {
    if (!name) return GetChannel(0);
    return *name ? mChannels.Find(name) : FbxProperty();
}

int FbxAnimCurveNode::GetChannelIndex(const char* name) const {
    // Gives 0 even when there are no channels; GetChannel(0) is then invalid, so callers still
    // have to check the channel.
    if (!name || !*name) return 0;
    int index = 0;
    for (FbxProperty channel = mChannels.GetChild(); channel.IsValid(); channel = channel.GetSibling()) {
        if (channel.GetName() == name) return index;
        ++index;
    }
    return -1;
}

FbxString FbxAnimCurveNode::GetChannelName(int index) const {
    const FbxProperty channel = GetChannel(index);
    return channel.IsValid() ? channel.GetName() : FbxString();
}

void FbxAnimCurveNode::ResetChannels() {
    // Runs from the back so that the remaining indices stay valid. With five channels and
    // mChannelCount 3, it destroys channel 4, then channel 3.
    for (int index = GetChannelsCount() - 1; index >= mChannelCount; --index) {
        GetChannel(index).DestroyRecursively();
    }
    TellReaders();
}

// ---- Curves

std::vector<FbxAnimCurveNode*> FbxAnimCurveNode::CurveNodesBelow() const {
    // As it is for most.
    if (GetSrcObjectCount<FbxAnimCurveNode>() == 0) return {const_cast<FbxAnimCurveNode*>(this)};
    std::vector<FbxAnimCurveNode*> found;
    // Connections read from a file may lead back to a node above.
    std::unordered_set<const FbxAnimCurveNode*> visited;
    std::vector<FbxAnimCurveNode*> waiting{const_cast<FbxAnimCurveNode*>(this)};
    while (!waiting.empty()) {
        FbxAnimCurveNode* node = waiting.back();
        waiting.pop_back();
        if (!visited.insert(node).second) continue;
        found.push_back(node);
        // The stack hands out the last pushed node first, so sources are pushed in reverse to be
        // visited in order. For A with sources B and C, and D below B, the result is A, B, D, C.
        for (int i = node->GetSrcObjectCount<FbxAnimCurveNode>() - 1; i >= 0; --i) {
            waiting.push_back(node->GetSrcObject<FbxAnimCurveNode>(i));
        }
    }
    return found;
}

FbxAnimCurveNode* FbxAnimCurveNode::Find(const char* name) {
    // Both the wanted name and the names below are shortened, so "Lcl Scaling" finds a node named
    // "S". An empty name finds nothing, and GetCurve and GetCurveCount then fall back to this
    // node.
    const FbxString wanted = CurveNodeNameFrom(name);
    if (wanted.IsEmpty()) return nullptr;
    if (std::strncmp(wanted, GetName(), std::strlen(GetName())) == 0) return this;
    for (FbxAnimCurveNode* node : CurveNodesBelow()) {
        if (CurveNodeNameFrom(node->GetName()) == wanted) return node;
    }
    return nullptr;
}

int FbxAnimCurveNode::GetCurveCount(int channel, const char* curveNodeName) {
    const FbxAnimCurveNode* named = Find(curveNodeName);
    return (named ? named : this)->GetChannel(channel).GetSrcObjectCount<FbxAnimCurve>();
}

FbxAnimCurve* FbxAnimCurveNode::GetCurve(int channel, int index, const char* curveNodeName) {
    const FbxAnimCurveNode* named = Find(curveNodeName);
    return (named ? named : this)->GetChannel(channel).GetSrcObject<FbxAnimCurve>(index);
}

void FbxAnimCurveNode::AppendCurvesTo(FbxArray<FbxAnimCurve*>& curves) {
    for (FbxProperty channel = mChannels.GetChild(); channel.IsValid(); channel = channel.GetSibling()) {
        for (int i = 0, count = channel.GetSrcObjectCount<FbxAnimCurve>(); i < count; ++i) {
            curves.Add(channel.GetSrcObject<FbxAnimCurve>(i));
        }
    }
}

// Works in two steps. A node on a layer that drives several properties is first replaced, for this
// property, by a new one; then each curve that still drives something else is replaced by a copy.
// TakeValueOf calls it just before writing.
FbxAnimCurveNode& FbxAnimCurveNode::MakeOwn(FbxProperty& property) {
    FbxScene* scene = GetScene();
    if (!scene) return *this;
    FbxAnimCurveNode* own = this;
    FbxAnimLayer* layer = GetDstObject<FbxAnimLayer>();
    // Only a node that drives further properties needs a copy. Without a layer, the node itself
    // stays in use and just its curves are separated.
    if (layer && RootProperty.GetDstPropertyCount() > 1) {
        // Files can animate properties that don't allow it.
        own = CreateTypedCurveNode(property, scene);
        own->SetQuaternionInterpolation(mQuaternionInterpolation);
        layer->ConnectSrcObject(own);
        property.DisconnectSrcObject(this);
        property.ConnectSrcObject(own);
    }
    const auto drivesMore = [](const FbxAnimCurve* curve) {
        return curve->RootProperty.GetDstPropertyCount() > 1;
    };
    for (int i = 0; i < own->GetChannelsCount(); ++i) {
        std::vector<FbxAnimCurve*> curves;
        // The curves are collected before any is disconnected, because disconnecting shifts the
        // indices that GetCurve uses.
        for (int j = 0; j < GetCurveCount(i); ++j)
            curves.push_back(GetCurve(i, j));
        // If one curve of the channel is shared, all of them are taken off and connected again,
        // which keeps their order.
        if (own == this && std::none_of(curves.begin(), curves.end(), drivesMore)) continue;
        own->GetChannel(i).Set(GetChannel(i).Get<double>());
        for (FbxAnimCurve* curve : curves) {
            if (own == this) DisconnectFromChannel(curve, i);
            // Counted after the disconnection above, so what remains are other users. A curve used
            // only here comes to 0 and is connected again as it is. For a new node the old one
            // still holds the curve, so it is copied. A curve on both X and Y of one node is
            // copied for X; Y then keeps the original.
            if (curve->RootProperty.GetDstPropertyCount() > 0) {
                // Keeps hold of the original, as `curve` is about to point to the copy.
                const FbxAnimCurve& shared = *curve;
                curve = FbxAnimCurve::Create(scene, shared.GetName());
                curve->Copy(shared);
            }
            own->ConnectToChannel(curve, i);
        }
    }
    return *own;
}

bool FbxAnimCurveNode::ConnectToChannel(FbxAnimCurve* curve, const char* channel, bool inFront) {
    return ConnectToChannel(curve, GetChannel(channel), inFront);
}

bool FbxAnimCurveNode::ConnectToChannel(FbxAnimCurve* curve, int channel, bool inFront) {
    return ConnectToChannel(curve, GetChannel(channel), inFront);
}

bool FbxAnimCurveNode::ConnectToChannel(FbxAnimCurve* curve, FbxProperty channel, bool inFront) {
    if (!curve || !channel.IsValid()) return false;
    if (!inFront) return channel.ConnectSrcObject(curve);
    // A new connection goes behind the existing ones, so to get in front all sources are taken off
    // and connected again in their old order: a, b with c in front becomes c, a, b. The front
    // curve is the one Evaluate uses, so this changes the channel's value.
    std::vector<FbxProperty> others;
    for (int i = 0, count = channel.GetSrcCount(); i < count; ++i) {
        others.push_back(channel.GetSrc(i));
    }
    channel.DisconnectAllSrc();
    const bool isConnected = channel.ConnectSrcObject(curve);
    for (const FbxProperty& other : others) {
        channel.ConnectSrc(other);
    }
    return isConnected;
}

bool FbxAnimCurveNode::DisconnectFromChannel(FbxAnimCurve* curve, int channel) {
    FbxProperty property = GetChannel(channel);
    return curve && property.IsValid() && property.DisconnectSrcObject(curve);
}

FbxAnimCurve* FbxAnimCurveNode::CreateCurve(const char* curveNodeName, const char* channel) {
    FbxAnimCurveNode* node = Find(curveNodeName);
    // The channel is looked up by name in both nodes, since its index may differ between them. A
    // name unknown to the found node gives -1, hence an invalid channel and a null result.
    return node ? CreateCurve(*node, node->GetChannelIndex(channel), GetChannelIndex(channel)) : nullptr;
}

FbxAnimCurve* FbxAnimCurveNode::CreateCurve(const char* curveNodeName, int channel) {
    FbxAnimCurveNode* node = Find(curveNodeName);
    return node ? CreateCurve(*node, channel, channel) : nullptr;
}

// Channel and scene are checked before the curve is created, so a failure leaves no unconnected
// curve in the scene.
FbxAnimCurve* FbxAnimCurveNode::CreateCurve(FbxAnimCurveNode& node, int channel, int ownChannel) {
    FbxProperty target = node.GetChannel(channel);
    FbxScene* scene = GetScene();
    FbxAnimCurve* curve = target.IsValid() && scene ? FbxAnimCurve::Create(scene, "") : nullptr;
    if (!curve) return nullptr;
    target.ConnectSrcObject(curve);
    // From now on Evaluate can read the curve in place of the static value. Starting the curve at
    // this node's static value keeps a curve without keys from changing the result.
    SyncKFCurveValue(curve, GetChannel(ownChannel).Get<double>());
    return curve;
}

// ---- Queries

bool FbxAnimCurveNode::IsComposite() const {
    return GetSrcObjectCount<FbxAnimCurveNode>() > 0 && GetSrcObjectCount<FbxAnimCurve>() == 0 &&
           !mChannels.GetChild().IsValid();
}

bool FbxAnimCurveNode::IsAnimated(bool recursive) const {
    if (recursive) {
        for (const FbxAnimCurveNode* node : CurveNodesBelow()) {
            // The list includes this node, and each node is asked without recursion, since the
            // list already reaches all levels.
            if (node->IsAnimated()) return true;
        }
        return false;
    }
    for (FbxProperty channel = mChannels.GetChild(); channel.IsValid(); channel = channel.GetSibling()) {
        const FbxAnimCurve* curve = FirstCurve(channel);
        if (curve && curve->KeyGetCount() > 0) return true;
    }
    return false;
}

bool FbxAnimCurveNode::GetAnimationInterval(FbxTimeSpan& span) const {
    bool isFound = false;
    for (const FbxAnimCurveNode* node : CurveNodesBelow()) {
        for (FbxProperty channel = node->mChannels.GetChild(); channel.IsValid();
             channel = channel.GetSibling()) {
            const FbxAnimCurve* curve = FirstCurve(channel);
            FbxTimeSpan interval;
            if (!curve || !curve->GetTimeInterval(interval)) continue;
            // The span is extended, not replaced, so whatever the caller passes in stays part of
            // the result.
            span.UnionAssignment(interval);
            isFound = true;
        }
    }
    return isFound;
}

// `values` needs room for GetChannelsCount() numbers, which is not checked here; EvaluateChannels
// does check it.
void FbxAnimCurveNode::Evaluate(double* values, FbxTime time) {
    const int count = GetChannelsCount();
    if (mQuaternionInterpolation != 0 && (!mKFCurveNode || mIsImageStale)) GetKFCurveNode();
    // Done once after each change rather than at each evaluation: the first curve of each channel
    // is set as reader of its keyed curve, and mIsRead stays true until TellReaders clears it.
    if (!mIsRead) {
        for (FbxProperty channel = mChannels.GetChild(); channel.IsValid(); channel = channel.GetSibling()) {
            FbxAnimCurve* curve = FirstCurve(channel);
            if (KFCurve* keyed = curve ? curve->GetKFCurve() : nullptr) keyed->SetReader(curve);
        }
        mIsRead = true;
    }
    if (mQuaternionInterpolation != 0) {
        // If the image has another number of values than there are channels, its answer would not
        // fit `values`, so the channels are evaluated one by one below.
        if (mKFCurveNode->GetValueCount() == count) {
            // The image remembers its last answer, and the keys may have changed since.
            mKFCurveNode->CandidateClear(0, true);
            mKFCurveNode->SetRotationOrder(RotationOrderOfNode());
            mKFCurveNode->GeneralEvaluate(values, time);
            return;
        }
    }
    // Keeps the positions of earlier searches and starts added channels at 0, so evaluating at
    // nearby times can continue from the last key.
    mLastKeys.resize(std::size_t(count));
    int index = 0;
    for (FbxProperty channel = mChannels.GetChild(); channel.IsValid(); channel = channel.GetSibling()) {
        const FbxAnimCurve* curve = FirstCurve(channel);
        values[index] = curve ? curve->Evaluate(time, &mLastKeys[std::size_t(index)]) : channel.Get<double>();
        ++index;
    }
}

bool FbxAnimCurveNode::EvaluateChannels(FbxAnimCurveNode* node, double* values, int count, FbxTime time) {
    // A larger buffer is accepted and its surplus left untouched: with 3 channels and a count of
    // 4, values[3] keeps its content.
    if (!node || !values || node->GetChannelsCount() > count) return false;
    node->Evaluate(values, time);
    return true;
}

// The mode is stored before the rebuild, so the image is built under the new mode. A mode above 4
// changes nothing.
bool FbxAnimCurveNode::SetQuaternionInterpolation(unsigned short mode) {
    if (mode > 4) return false;
    mQuaternionInterpolation = mode;
    TellReaders();
    // Curves that have left since may be gone, and the image would reach for them.
    GetKFCurveNode(true);
    if (mKFCurveNode) mKFCurveNode->SetUseQuaternion(mode);
    return true;
}

// Takes the curve nodes connected directly to each layer, not those further below them. A null
// stack leaves the array empty.
void FbxAnimCurveNode::GetAllAnimCurves(FbxAnimStack* stack, FbxArray<FbxAnimCurve*>& curves) {
    curves.Clear();
    for (int i = 0, layers = stack ? stack->GetSrcObjectCount<FbxAnimLayer>() : 0; i < layers; ++i) {
        const FbxAnimLayer* layer = stack->GetSrcObject<FbxAnimLayer>(i);
        for (int j = 0, nodes = layer->GetSrcObjectCount<FbxAnimCurveNode>(); j < nodes; ++j) {
            layer->GetSrcObject<FbxAnimCurveNode>(j)->AppendCurvesTo(curves);
        }
    }
}

void FbxAnimCurveNode::GetAllAnimCurves(FbxObject* object, FbxAnimStack* stack,
                                        FbxArray<FbxAnimCurve*>& curves) {
    curves.Clear();
    if (!object || !stack) return;
    for (int i = 0, layers = stack->GetSrcObjectCount<FbxAnimLayer>(); i < layers; ++i) {
        FbxAnimLayer* layer = stack->GetSrcObject<FbxAnimLayer>(i);
        // Starts from the object's properties instead of the layer's nodes, so within a layer the
        // curves follow the order of the properties. A property without a curve node on that layer
        // adds nothing.
        for (FbxProperty property : FbxPropertiesBelow(object->RootProperty)) {
            if (FbxAnimCurveNode* node = property.GetCurveNode(layer)) node->AppendCurvesTo(curves);
        }
    }
}

}  // namespace fbxsdk
