// Ties one animated property to one animation layer: a source of both, with a channel for each component of
// the value ("X", "Y", "Z") whose sources are the animation curves. A channel without a curve has a static
// value. On demand the node builds an image of itself in the legacy curve-node classes; it owns that image,
// but not the keyed curves that belong to animation curves. One thread at a time, evaluation included.
#pragma once

#include <vector>

#include "fbxsdk/base/fbxarray.h"
#include "fbxsdk/base/fbxeuler.h"
#include "fbxsdk/base/fbxtime.h"
#include "fbxsdk/objects/fbxobject.h"

namespace fbxsdk {

class FbxAnimCurveNode : public FbxObject {
    FBX_OBJECT(FbxAnimCurveNode, FbxObject);

public:
    // A node in the scene with channels for the property's type, holding its current value. The caller
    // connects it to the layer and the property. Null without a scene or for an invalid property.
    static FbxAnimCurveNode* CreateTypedCurveNode(FbxProperty& property, FbxScene* scene);
    // Whether there are none, or not all of a vector's in their order.
    bool LacksChannels() const;
    // Makes the channels that the node needs to animate the property, with its values; what is there keeps
    // its value. Before any curve is connected.
    void TakeChannelsOf(const FbxProperty& property);
    // Gives the channels without keys the property's value, and to no other property. Whether any had
    // another.
    bool TakeValueOf(FbxProperty& property);
    // The curve node's name for a property's name: "T", "R" and "S" for the local transform, else the same.
    static FbxString CurveNodeNameFrom(const char* propertyName);

    // Every curve of the stack, or of one object on it, in the order of layers, curve nodes, channels and
    // curves; a shared curve once for each channel. The array is cleared first.
    static void GetAllAnimCurves(FbxAnimStack* stack, FbxArray<FbxAnimCurve*>& curves);
    static void GetAllAnimCurves(FbxObject* object, FbxAnimStack* stack, FbxArray<FbxAnimCurve*>& curves);

    // ---- Channels
    int GetChannelsCount() const;
    // Invalid when the index is out of range or the name is empty; the first channel for a null name.
    FbxProperty GetChannel(int index) const;
    FbxProperty GetChannel(const char* name) const;
    // -1 for an unknown name, 0 for a null or empty one.
    int GetChannelIndex(const char* name) const;
    FbxString GetChannelName(int index) const;
    // Destroys the channels that were added to those made at creation.
    void ResetChannels();

    // ---- Curves. `curveNodeName` looks in a curve node below this one; when there is none, in this one.
    // This node or one connected below it, by name.
    FbxAnimCurveNode* Find(const char* name);
    int GetCurveCount(int channel, const char* curveNodeName = nullptr);
    FbxAnimCurve* GetCurve(int channel, int index = 0, const char* curveNodeName = nullptr);
    // Those of all channels, channel by channel.
    void AppendCurvesTo(FbxArray<FbxAnimCurve*>& curves);
    // Connects a curve behind, or in front of, those that the channel has.
    bool ConnectToChannel(FbxAnimCurve* curve, const char* channel, bool inFront = false);
    bool ConnectToChannel(FbxAnimCurve* curve, int channel, bool inFront = false);
    bool DisconnectFromChannel(FbxAnimCurve* curve, int channel);
    // A new curve on a channel of the named curve node; null when there is no such node or channel.
    FbxAnimCurve* CreateCurve(const char* curveNodeName, const char* channel);
    FbxAnimCurve* CreateCurve(const char* curveNodeName, int channel = 0);

    // Gives the property keys that drive nothing else, before these are changed for it. Returns its curve
    // node: this one, or a copy of it. Nothing happens without a scene.
    FbxAnimCurveNode& MakeOwn(FbxProperty& property);

    // ---- Queries
    // Whether the node only groups other curve nodes.
    bool IsComposite() const;
    // Whether a channel's first curve has a key; `recursive` asks the curve nodes below as well.
    bool IsAnimated(bool recursive = false) const;
    // Unites the span with the time interval of all curves; whether there was any.
    bool GetAnimationInterval(FbxTimeSpan& span) const;
    // Writes one value for each channel.
    void Evaluate(double* values, FbxTime time);
    // The same for a buffer of `count` values; false when it is too small.
    static bool EvaluateChannels(FbxAnimCurveNode* node, double* values, int count, FbxTime time);
    // How a rotation is interpolated, 0 (by angles) to 4; false above. Other than by angles, a relative
    // repetition adds its offset at the keys alone, and user tangents in eQuatInterpClassic need the rotation
    // order XYZ and cubic neighbours.
    bool SetQuaternionInterpolation(unsigned short mode);
    int GetQuaternionInterpolation() const { return mQuaternionInterpolation; }
    // To be called when its values may have changed: what was worked out from them goes stale. Costs nothing
    // while nobody has asked for them.
    void TellReaders();

    // ---- The legacy image
    // Rebuilt at each call; with `existingOnly` null when there was none.
    KFCurveNode* GetKFCurveNode(bool existingOnly = false);
    void ReleaseKFCurveNode();
    // The image's keyed curve of that channel outlives the image.
    void ReleaseOwnershipOfKFCurve(int index);
    // The order in which the node turns whose rotation this is.
    FbxEuler::EOrder RotationOrderOfNode() const;
    // Gives the channels the default values of their keyed curves.
    void SyncChannelsWithKFCurve();
    // Sets the value that the curve has without keys.
    static void SyncKFCurveValue(FbxAnimCurve* curve, double value);
    // Takes the kind of legacy layer from the property's type; false when it is no local transform.
    bool SetKFCurveNodeLayerType(FbxProperty& property);

    FbxObject& Copy(const FbxObject& other) override;
    bool ConnectNotify(const FbxConnectEvent& event) override;
    bool PropertyNotify(EPropertyNotifyType type, FbxProperty& property) override;

protected:
    void ConstructProperties(bool forceSet) override;
    void Destruct(bool recursive) override;

private:
    enum ELayerType : int { eNone = 0, eTranslation = 1, eRotation = 2, eScaling = 3, eQuaternion = 4 };

    // Null when the channel is driven by something else than a keyed curve.
    KFCurve* KeyedCurveOf(const FbxProperty& channel) const;
    // The legacy node that carries the keyed curve of a channel: the image itself when there is but one
    // channel.
    KFCurveNode* ImageOfChannel(int index) const;
    void ResetKFCurveNode();
    void FlushDriven() const;
    bool ConnectToChannel(FbxAnimCurve* curve, FbxProperty channel, bool inFront);
    // A new curve on a channel of the node, with the static value of this node's own channel.
    FbxAnimCurve* CreateCurve(FbxAnimCurveNode& node, int channel, int ownChannel);
    // This node and the curve nodes below it, each once, the nearest branch first.
    std::vector<FbxAnimCurveNode*> CurveNodesBelow() const;

    FbxProperty mChannels;
    int mChannelCount = 0;
    KFCurveNode* mKFCurveNode = nullptr;
    // Whether a connection, a keyed curve or a value has changed since the image was built.
    bool mIsImageStale = false;
    // Whether values were asked for since the last change.
    bool mIsRead = false;
    // For each channel, whether the keyed curve belongs to the image.
    std::vector<bool> mOwnedKFCurves;
    int mLayerType = eNone;
    unsigned short mQuaternionInterpolation = 0;
    // For each channel, where the last key search ended.
    std::vector<int> mLastKeys;
};

}  // namespace fbxsdk
