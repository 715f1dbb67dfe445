// The animation of files before version 7: takes with a tree of legacy curve nodes for each property, which
// become a stack with layers each.
#include <algorithm>
#include <string>
#include <string_view>
#include <vector>

#include "fbxsdk/animation/fbxanimcurvefilterconstantkeyreducer.h"
#include "fbxsdk/animation/fbxanimcurvekfcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/animation/fbxanimutilities.h"
#include "fbxsdk/base/fbxscopeguard.h"
#include "fbxsdk/curves/kfcurvenode.h"
#include "fbxsdk/curves/kfcurvetangent.h"
#include "fbxsdk/document/fbxdocumentinfo.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/document/fbxtakeinfo.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx7shading.h"
#include "fbxsdk/fileio/fbx/fbxreaderfbxbase.h"
#include "fbxsdk/fileio/fbxiosettings.h"
#include "fbxsdk/geometry/fbxgeometry.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/nodes/fbxnodeattribute.h"
#include "fbxsdk/objects/fbxdatatype.h"
#include "fbxsdk/rigging/fbxblendshapechannel.h"
#include "fbxsdk/rigging/fbxshape.h"
#include "fbxsdk/shading/fbxsurfacematerial.h"

namespace fbxsdk {

namespace {

// More layers than any take has.
constexpr int kMaxLayers = 200;

// Makes it the transparency. Further layers add to the first one.
void InvertOpacity(KFCurveNode& opacity) {
    // Scaling by -1 and then adding 1 turns the first layer into 1 - opacity, while further layers
    // only change their sign. With 0.3 in the first layer and 0.2 added by the second, the opacity
    // is 0.5, and the results 0.7 and -0.2 add up to 0.5 again, which is 1 - 0.5.
    for (KFCurveNode* layer = &opacity; layer; layer = layer->LayerGet()) {
        KFCurve* curve = layer->FCurveGet();
        if (!curve) continue;
        const float value = curve->GetValue(), opaque = layer == &opacity ? 1.0f : 0.0f;
        curve->KeyScaleValueAndTangeant(false, -1.0f);
        curve->KeyMoveOf(false, FbxTime(0), opaque);
        // The curve's own value is inverted beside its keys, from the number read before they were
        // changed.
        curve->SetValue(opaque - value);
    }
}

// Where a file has the weight of a shape in its takes alone. There it is called like the shape, or has the
// name of a shape's channel; surfaces other than meshes number theirs.
FbxProperty FindShapeWeight(const FbxGeometry* geometry, const FbxString& channel) {
    if (!geometry) return {};
    const bool isMesh = geometry->GetAttributeType() == FbxNodeAttribute::eMesh;
    // Counts the shapes without a channel as well, so that a number in the file stays in step with
    // the shape's place in the list. A shape that matches but has no channel doesn't end the
    // search.
    int index = 0;
    for (const FbxShape* shape : geometry->GetShapes()) {
        const FbxString name = shape->GetName();
        const bool isMeant = channel == name || channel == FbxGeometry::CreateShapeChannelName(name) ||
                             (!isMesh && channel == FbxGeometry::CreateShapeChannelName(index));
        if (isMeant && shape->GetBlendShapeChannel()) return shape->GetBlendShapeChannel()->DeformPercent;
        ++index;
    }
    return {};
}

FbxAnimLayer& GetLayer(FbxAnimStack& stack, int index) {
    // Fills gaps, since a file may skip ids: with one layer there and index 3 asked for, it makes
    // Layer1, Layer2 and Layer3. The member at the index is therefore there when it is
    // dereferenced.
    for (int i = stack.GetMemberCount<FbxAnimLayer>(); i <= index; ++i)
        stack.AddMember(FbxAnimLayer::Create(stack.GetScene(), ("Layer" + std::to_string(i)).c_str()));
    return *stack.GetMember<FbxAnimLayer>(index);
}

// Takes the keys out of a legacy curve's node.
void TakeCurve(KFCurveNode& from, FbxAnimCurve& to) {
    // Detaches the curve from the legacy node first, so that the tree, which is destroyed after
    // reading, no longer holds what the new curve now has. The node must have a curve, which
    // TakeLayer checks, because it is dereferenced below.
    KFCurve* keyed = from.FCurveSet(nullptr);
    static_cast<FbxAnimCurveKFCurve&>(to).SetKFCurve(keyed);
    to.TakeExtrapolation(*keyed);
}

// Gives the values and the keys of one layer to the curve node.
void TakeLayer(KFCurveNode& layer, FbxAnimCurveNode& curveNode) {
    const int channels = curveNode.GetChannelsCount();
    for (int i = 0; i < channels; ++i) {
        // A property with one channel has its curve on the layer's node itself, others have a
        // child for each channel. ReadPropertyAnimation builds the tree by the same rule, and the
        // two must agree.
        KFCurveNode* channel = channels == 1 ? &layer : layer.Get(i);
        KFCurve* keyed = channel ? channel->FCurveGet() : nullptr;
        // Without a curve, a further layer gets the number that changes nothing: 1 where layers
        // multiply, 0 where they add.
        if (!keyed) {
            // A new curve node starts with the property's values, which count in the first layer alone.
            if (layer.GetLayerID() != 0)
                curveNode.GetChannel(i).Set(layer.GetLayerType() == KFCL_MULT ? 1.0 : 0.0);
            continue;
        }
        // Must come before TakeCurve, which leaves the channel without its curve. The value is
        // taken even when there are no keys, but a new curve is made only for at least one key.
        curveNode.GetChannel(i).Set(static_cast<double>(keyed->GetValue()));
        FbxAnimCurve* curve = curveNode.GetCurve(i);
        if (!curve && keyed->KeyGetCount() > 0) curve = curveNode.CreateCurve(curveNode.GetName(), i);
        if (curve) TakeCurve(*channel, *curve);
    }
}

}  // namespace

// Reads the selected takes one after the other, each into its own stack, and then leaves the scene
// with the infos of just these takes.
void FbxReaderFbxBase::ReadTakes(FbxScene& scene) {
    // One allowance of 33,554,432 merged values for all takes of this call. MergeLayers draws on
    // it, so a file with many animated properties can't make merging grow without bound.
    mMergedValuesLeft = 1 << 25;
    std::vector<FbxTakeInfo> read;
    const auto readTake = [&] {
        const FbxString name = mContainer->FieldReadS();
        FbxTakeInfo* takeInfo = const_cast<FbxTakeInfo*>(FindTakeInfo(name));
        if (name.IsEmpty() || !takeInfo || !takeInfo->mSelect) return;
        InTake([&] { ReadTakeAnimation(scene, *takeInfo); });
        // Copied after the take was read, because ReadTakeAnimation adds the layers and the
        // current layer to the info.
        read.push_back(*takeInfo);
    };
    InBlock(*mContainer, "Takes", [&] { InRecords(*mContainer, "Take", readTake); });
    scene.SetTakeInfos(read);
    // FindChannelProperty needs this set for as long as channels are read, so it is emptied only
    // after the last take.
    mOlderMaterials.clear();
    const FbxString current =
        mIOSettings ? mIOSettings->GetStringProp(OptionPath("Current_Take_Name"), "") : "";
    // Looked up among the infos set just above, so a take that wasn't selected or read doesn't
    // become the active one.
    if (scene.GetTakeInfo(current)) scene.ActiveAnimStackName.Set(current);
}

void FbxReaderFbxBase::ReadTakeAnimation(FbxScene& scene, FbxTakeInfo& takeInfo) {
    auto* stack = static_cast<FbxAnimStack*>(
        scene.RootProperty.FindSrcObject(FbxCriteria::ObjectType(FbxAnimStack::ClassId), takeInfo.mName));
    // A stack that already has the take's name is used again, so that no second one of that name
    // appears.
    if (!stack) stack = FbxAnimStack::Create(&scene, takeInfo.mName);
    stack->Reset(&takeInfo);
    // Makes the first layer now, so that a take without any animated property still has one.
    GetLayer(*stack, 0);
    ReadLayers(takeInfo);

    // The legacy nodes find their time warps in the set, and hold them by references of their own.
    const FbxScopeGuard releaseTimeWarps([this] {
        // The shared pointer is cleared before the nodes go, so that no lookup can meet a released
        // one. The release gives back the reference that ReadTimeWarps added, and the guard stands
        // before that call so that it also runs when reading throws.
        KFCurve_SetTWSet(nullptr);
        for (int i = 0; i < mTimeWarpNodes.GetCount(); ++i)
            reinterpret_cast<KFCurveNode*>(mTimeWarpNodes.GetFromIndex(i))->ReferenceRelease();
        mTimeWarpNodes.Clear();
    });
    FbxMultiMap& timeWarps = *scene.AddTakeTimeWarpSet(takeInfo.mImportName);
    ReadTimeWarps(scene, timeWarps);
    // Has to follow the reading of the time warps and precede that of the channels, whose legacy
    // nodes look up their warps here.
    KFCurve_SetTWSet(&mTimeWarpNodes);

    if (FbxDocumentInfo* info = scene.GetDocumentInfo(); info && !info->GetSceneThumbnail())
        info->SetSceneThumbnail(ReadThumbnail());

    const auto readChannel = [&](const FbxString& name, FbxProperty& property) {
        ReadPropertyAnimation(name, property, *stack, timeWarps);
    };
    // Every other record is that of an object.
    constexpr std::string_view kOther[] = {"FileName",  "LayerNames", "TimeWarps",    "Thumbnail",
                                           "LocalTime", "Comments",   "ReferenceTime"};
    // Goes by the names of the records, as these are the object types. Records whose object isn't
    // found are passed over with all their channels.
    for (int i = 0, fields = mContainer->FieldGetCount(); i < fields; ++i) {
        const std::string typeName = mContainer->FieldGetName(i);
        if (std::find(std::begin(kOther), std::end(kOther), typeName) != std::end(kOther)) continue;
        InRecords(*mContainer, typeName.c_str(), [&] {
            if (FbxObject* object = FindAnimatedObject(typeName, FbxString(mContainer->FieldReadS())))
                InBlock(*mContainer, [&] { ReadChannels(*object, readChannel); });
        });
    }
    // The shift gets the take info by pointer, so the time span goes to the stack only afterwards.
    TimeShiftNodeAnimation(&scene, &takeInfo);
    stack->SetLocalTimeSpan(takeInfo.mLocalTimeSpan);
}

void FbxReaderFbxBase::ReadLayers(FbxTakeInfo& takeInfo) {
    InBlock(*mContainer, "LayerNames", [&] {
        InRecords(*mContainer, "LN", [&] {
            // The id comes before the name in the record, so it has to be read first, although the
            // info lists the name first.
            const int id = mContainer->FieldReadI();
            takeInfo.mLayerInfoList.push_back({mContainer->FieldReadS(), id});
        });
        // A block without this record gives -1, while a take without the whole block keeps what
        // its info had.
        takeInfo.mCurrentLayer = mContainer->FieldReadI("CurrentLayer", -1);
    });
}

// Keeps each time warp twice under the same id: as a legacy node for the time of reading, and as a
// curve of the scene. ReadPropertyAnimation gets from the node to its id and from there to the
// curve.
void FbxReaderFbxBase::ReadTimeWarps(FbxScene& scene, FbxMultiMap& curves) {
    const auto readTimeWarp = [&] {
        const auto id = static_cast<std::uint64_t>(mContainer->FieldReadI());
        KFCurveNode* node = nullptr;
        InBlock(*mContainer, [&] { node = KFCurveNodeCreate(mContainer, false, false); });
        if (!node) return;
        node->ReferenceAdd();
        mTimeWarpNodes.Add(id, reinterpret_cast<std::uint64_t>(node));
        FbxAnimCurve* curve = FbxAnimCurve::Create(&scene, node->GetTimeWarpName());
        // The legacy node keeps its own keys as long as the take is read.
        if (node->FCurveGet())
            static_cast<FbxAnimCurveKFCurve*>(curve)->GetKFCurve()->CopyFrom(*node->FCurveGet());
        curves.Add(id, reinterpret_cast<std::uint64_t>(curve));
    };
    InBlock(*mContainer, "TimeWarps", [&] { InRecords(*mContainer, "TW", readTimeWarp); });
}

void FbxReaderFbxBase::ReadChannels(FbxObject& object, const ReadChannel& read, bool inTransform) {
    InRecords(*mContainer, "Channel", [&] {
        FbxString name = mContainer->FieldReadS();
        if (name == "Transform") {
            // Goes one level down. A further "Transform" inside the block is ignored, which also
            // bounds the recursion.
            if (!inTransform) InBlock(*mContainer, [&] { ReadChannels(object, read, true); });
            return;
        }
        // The short names stand for the node's transform only within that block; elsewhere a
        // channel called "T" is looked up as it is.
        if (inTransform) {
            if (name == "T") name = "Lcl Translation";
            if (name == "R") name = "Lcl Rotation";
            if (name == "S") name = "Lcl Scaling";
        }
        FbxProperty property = FindChannelProperty(object, name);
        // Channels for which no property is found are dropped without an error.
        if (property.IsValid()) read(name, property);
    });
}

// Tries the object's own property, then the special cases of materials and textures, then the
// node's attribute, and at last the shape weights. The result may be invalid, and callers must
// check it.
FbxProperty FbxReaderFbxBase::FindChannelProperty(FbxObject& object, const FbxString& channel) {
    const auto find = [&object](const char* name) { return object.RootProperty.Find(name, false); };
    const FbxProperty property = find(channel);
    // Older materials keep the properties of those names, but what they hold went into the present ones.
    if (property.IsValid() && !mOlderMaterials.contains(&object)) return property;
    if (object.Is<FbxSurfaceMaterial>()) {
        for (const Fbx7OlderChannel& older : kFbx7OlderChannels) {
            // An older channel that has only a strength leads to the factor, any other to the
            // property that carries the value.
            if (channel == older.mOlderName)
                return find(older.HasStrengthAlone() ? older.mFactor : older.mName);
        }
        return property;
    }
    if (object.Is<FbxTexture>() && channel == "Alpha") return static_cast<FbxTexture&>(object).Alpha;
    FbxNode* node = object.Is<FbxNode>() ? &static_cast<FbxNode&>(object) : nullptr;
    const FbxNodeAttribute* attribute = node ? node->GetNodeAttribute() : nullptr;
    if (!attribute) return property;
    const FbxProperty ofAttribute = attribute->RootProperty.Find(channel, false);
    return ofAttribute.IsValid() ? ofAttribute : FindShapeWeight(node->GetGeometry(), channel);
}

void FbxReaderFbxBase::ReadPropertyAnimation(const FbxString& channel, FbxProperty& property,
                                             FbxAnimStack& stack, const FbxMultiMap& timeWarps) {
    // Creates the curve node in the first layer right away, since its channels tell what shape the
    // legacy tree must have.
    FbxAnimCurveNode* curveNode = property.GetCurveNode(&GetLayer(stack, 0), true);
    const int channels = curveNode ? curveNode->GetChannelsCount() : 0;
    if (channels == 0) return;
    // A tree with the same channels takes up what the file has for them.
    const FbxString name = property.GetName();
    KFCurveNode* tree = KFCurveNodeCreate(name, name, property.GetPropertyDataType().GetName());
    // The guard frees the tree on every way out. Curves that TakeLayer has moved out by then are
    // no longer part of it.
    const FbxScopeGuard destroyTree([tree] { tree->Destroy(); });
    for (int i = 0; channels > 1 && i < channels; ++i)
        tree->Add(KFCurveNodeCreate(curveNode->GetChannelName(i), static_cast<KDataType*>(nullptr)));
    tree->FbxInternalRetrieve(mContainer);
    // Only a channel that FindChannelProperty led from "Opacity" to the transparency is inverted;
    // one that the file itself calls by the property's name already has the right sense.
    if (channel == "Opacity" && property.GetName() == FbxSurfaceMaterial::sTransparencyFactor)
        InvertOpacity(*tree);
    const bool isMerged = GetOption("Merge_Layer_and_Timewarp", false) && MergeLayers(*tree, *curveNode);

    int lastId = -1;
    for (KFCurveNode* layer = tree; layer; layer = layer->LayerGet()) {
        const int id = layer == tree ? 0 : layer->GetLayerID();
        // Ids must rise, and the first node counts as 0 whatever it says: of 0, 2, 2, 1, 5 the
        // layers 0, 2 and 5 are taken. The upper bound matters because GetLayer creates all layers
        // below the id too.
        if (id <= lastId || id > kMaxLayers) continue;
        lastId = id;
        curveNode = property.GetCurveNode(&GetLayer(stack, id), true);
        if (!curveNode) continue;
        if (KFCurveNode* timeWarp = layer->TimeWarpGet()) {
            // The legacy node knows its warp only as a pointer, so the set is searched for that
            // pointer to get the id of the scene's curve.
            for (int i = 0; i < mTimeWarpNodes.GetCount(); ++i) {
                std::uint64_t number = 0;
                if (mTimeWarpNodes.GetFromIndex(i, &number) == reinterpret_cast<std::uint64_t>(timeWarp))
                    curveNode->ConnectSrcObject(reinterpret_cast<FbxAnimCurve*>(timeWarps.Get(number)));
            }
        }
        // Empties the layer's nodes, so inverting and merging have to be done before.
        TakeLayer(*layer, *curveNode);
        if (isMerged && KFCURVE_GetUseConstantKeyReducer())
            FbxAnimCurveFilterConstantKeyReducer().Apply(*curveNode);
    }
}

bool FbxReaderFbxBase::MergeLayers(KFCurveNode& tree, const FbxAnimCurveNode& curveNode) {
    constexpr std::int64_t kMostSamples = 1 << 18;
    // Merging rotations depends on the order of the axes, which is taken from the curve node.
    if (tree.GetLayerType() == KFCL_EULER_XYZ) tree.SetRotationOrder(curveNode.RotationOrderOfNode());
    FbxAnimUtilities::CurveNodeIntfce node(&tree);
    const std::int64_t channels = std::max(node.GetCount(), 1);
    // The limit counts samples for each channel, the allowance single values. With three channels
    // and 300,000 values left, 100,000 samples are allowed; with plenty left it is 262,144. Once
    // nothing is left the limit is 0.
    const std::int64_t samples =
        FbxAnimUtilities::MergeLayerAndTimeWarp(node, std::min(kMostSamples, mMergedValuesLeft / channels));
    mMergedValuesLeft -= samples * channels;
    return samples > 0;
}

}  // namespace fbxsdk
