// The "Channel" records, which hold the values of nodes and in takes their keys. The reader's side is
// fbxreaderfbx5_takes.cpp.
#include <string>
#include <string_view>

#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/animation/fbxanimutilities.h"
#include "fbxsdk/curves/kfcurvenode.h"
#include "fbxsdk/document/fbxdocumentinfo.h"
#include "fbxsdk/document/fbxglobalcamerasettings.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/document/fbxtakeinfo.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx5/fbxwriterfbx5_impl.h"
#include "fbxsdk/fileio/fbx/fbx7lightangles.h"
#include "fbxsdk/fileio/fbx/fbxgeometryrecords.h"
#include "fbxsdk/fileio/fbx/fbxsummaryrecords.h"
#include "fbxsdk/geometry/fbxgeometry.h"
#include "fbxsdk/nodes/fbxcameraswitcher.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/nodes/fbxnodewalk.h"
#include "fbxsdk/objects/fbxdatatype.h"
#include "fbxsdk/objects/fbxpropertywalk.h"
#include "fbxsdk/rigging/fbxblendshapechannel.h"
#include "fbxsdk/rigging/fbxshape.h"
#include "fbxsdk/shading/fbxsurfacematerial.h"
#include "fbxsdk/shading/fbxtexture.h"

namespace fbxsdk {

namespace {

// -- What has channels --

// Calls `visit` with each property and the name of its channel.
template <class Visit>
void ForProperties(const FbxObject& object, Visit visit) {
    // The channel's name is derived from the property's name and need not equal it, so callbacks
    // should use the name they are handed.
    for (FbxProperty property : FbxPropertiesBelow(object.RootProperty))
        visit(property, FbxAnimCurveNode::CurveNodeNameFrom(property.GetNameAsCStr()));
}

// The same for what a node's record has beside the node's own properties.
template <class Visit>
void ForAttributeProperties(FbxNode& node, Visit visit) {
    // A node without an attribute has nothing to add. Shapes are reached through the geometry, so
    // they come after the attribute's own properties and only for nodes that have one.
    const FbxNodeAttribute* attribute = node.GetNodeAttribute();
    if (!attribute) return;
    const FbxLight* light = node.GetLight();
    // The name is taken by value because the loop may replace it: an angle of a light goes by its
    // older name in these files. The test for a light comes first, as the member pointer can't be
    // applied to a null one.
    ForProperties(*attribute, [&](FbxProperty& property, FbxString name) {
        for (const Fbx7LightAngle& angle : kFbx7LightAngles)
            if (light && property == light->*angle.mAngle) name = angle.mOlderName;
        visit(property, name);
    });
    const FbxGeometry* geometry = node.GetGeometry();
    if (!geometry) return;
    for (const FbxShape* shape : geometry->GetDistinctShapes()) {
        // Each shape has a weight of its own in these files: of those of a channel, the full one has it.
        FbxBlendShapeChannel* channel = shape->GetBlendShapeChannel();
        // The property visited belongs to the channel, but the name is the shape's. A channel with
        // an in-between shape and a full one is thus visited once, under the name of the full
        // shape.
        if (channel && FbxFindFullShape(*channel) == shape)
            visit(channel->DeformPercent, FbxString(shape->GetName()));
    }
}

// -- Values --

struct ComponentNames {
    EFbxType mType;
    std::string_view mNames;
};
// Each character is the name of one sub-channel, and its place in the string is the index of the
// value it gets. A type that isn't listed is written as a single number, so a new vector type
// needs a row here.
constexpr ComponentNames kComponentNames[] = {
    {eFbxDouble2, "XY"}, {eFbxDouble3, "XYZ"}, {eFbxDouble4, "XYZW"}, {eFbxDouble4x4, "0123456789ABCDEF"}};

// How the layers of a local transform combine.
int GetLayerType(const FbxString& channel) {
    // The choice goes by the channel's name alone, so these letters have to match those that
    // WriteNodeDefaultAttributes passes for the transform.
    if (channel == "T") return KFCL_ADD;
    if (channel == "R") return KFCL_EULER_XYZ;
    return channel == "S" ? KFCL_MULT : KFCL_NONE;
}

// The value passes through float on its way: 0.1 reaches the container as about 0.100000001, and
// digits beyond float precision are lost.
void WriteDefault(FbxIO& container, double value) {
    // As exact as the curves of these files.
    container.FieldWriteD("Default", static_cast<float>(value));
}

void WriteValue(FbxIO& container, const FbxProperty& property, const FbxString& name) {
    const EFbxType type = property.GetPropertyDataType().GetType();
    WriteBlock(container, "Channel", name, [&] {
        for (const ComponentNames& components : kComponentNames) {
            if (components.mType != type) continue;
            // Sixteen is the size of the largest type in the table, the matrix. A longer entry
            // there would need a larger array.
            double values[16] = {};
            property.Get(values, type);
            for (std::size_t i = 0; i < components.mNames.size(); ++i) {
                const char component[] = {components.mNames[i], '\0'};
                WriteBlock(container, "Channel", component, [&] { WriteDefault(container, values[i]); });
            }
            // A type of zero writes no LayerType, so the record appears for the parts of the
            // transform and not for other vectors.
            if (const int layerType = GetLayerType(name)) container.FieldWriteI("LayerType", layerType);
            // This leaves the block's function, not just the loop. The single default below is
            // therefore reached only when no row of the table matched.
            return;
        }
        WriteDefault(container, property.Get<double>());
    });
}

// -- Keys --

void WriteKeys(FbxIO& container, FbxProperty& property, const FbxString& name, FbxAnimLayer* layer) {
    // A property without a curve node on this layer leaves no record in the take.
    FbxAnimCurveNode* curveNode = property.GetCurveNode(layer);
    if (!curveNode) return;
    // The image is borrowed from the curve node and has to be given back with ReleaseKFCurveNode
    // once it is stored. Its name is set before the store, since the channel is to go by the name
    // the caller chose.
    KFCurveNode* image = curveNode->GetKFCurveNode();
    // The curve node may be called anything.
    image->GetNameInfo()->mName = name;
    // The format of the keys follows the version of the container: files before version 6 get
    // 4004, later ones 4005.
    image->FbxStore(&container, false, true, true, "Channel", true,
                    container.IsBeforeVersion6() ? KFCurve::eKeyVersion4004 : KFCurve::eKeyVersion4005);
    curveNode->ReleaseKFCurveNode();
}

// As comments, which only ASCII files have.
void WriteTitle(FbxIO& container, const char* title) {
    container.WriteComments(title);
    // The temporary string with the 52 dashes lives until the end of the full expression, so its
    // pointer is valid during the call.
    container.WriteComments(std::string(52, '-').c_str());
    container.WriteComments("");
}

// What a take has for an object.
template <class WriteMore>
void WriteTakeObject(FbxIO& container, const char* record, const FbxObject& object, FbxAnimLayer* layer,
                     WriteMore writeMore) {
    // The block is written even if no property has keys, and then holds just the version. The
    // callback goes on to writeMore so that further channels, such as those of a node's attribute,
    // land in the same block as the object's own.
    WriteBlock(container, record, object.GetNameWithNameSpacePrefix(), [&] {
        container.FieldWriteD("Version", 1.1);
        const auto write = [&](FbxProperty& property, const FbxString& name) {
            WriteKeys(container, property, name, layer);
        };
        ForProperties(object, write);
        writeMore(write);
    });
}

// From the first key to the last, or a second without any.
FbxTimeSpan FindTimeSpan(const FbxAnimLayer& layer) {
    // The span starts out reversed, so that the first interval found sets both ends and later ones
    // can only widen it. Curve nodes with keys from 0 to 2 seconds and from 1 to 5 give 0 to 5.
    FbxTimeSpan span{FbxTime(FbxTime::kInfinite), FbxTime(FbxTime::kMinusInfinite)};
    for (const FbxAnimCurveNode* curveNode : layer.GetSrcObjects<FbxAnimCurveNode>())
        curveNode->GetAnimationInterval(span);
    // A span that is still reversed means that no keys were found. A single key gives a start
    // equal to the stop, which passes this test and is kept.
    if (span.GetStop() < span.GetStart()) span.Set(FbxTime(0), FbxTime(FbxTime::kTicksPerSecond));
    return span;
}

}  // namespace

// -- Nodes --

void FbxWriterFbx5_Impl::WriteNodeDefaultAttributes(FbxNode& node) {
    if (!node.GetScene()) return;
    const auto write = [&](const FbxProperty& property, const FbxString& name) {
        WriteValue(*mContainer, property, name);
    };
    // The three parts are nested in "Transform", whereas the visibility and the attribute's
    // channels stand beside it.
    WriteBlock(*mContainer, "Channel", "Transform", [&] {
        write(node.LclTranslation, "T");
        write(node.LclRotation, "R");
        write(node.LclScaling, "S");
    });
    write(node.Visibility, "Visibility");
    ForAttributeProperties(node, write);
}

// Passing true makes a curve node where there is none, so afterwards each node that is walked has
// one for translation, rotation and scaling, whether it is animated or not.
void FbxWriterFbx5_Impl::ForceKFCurveNodesOnTRS(FbxNode& root) {
    FbxWalkNodes(&root, [](FbxNode& node) {
        node.LclTranslation.GetCurveNode(true);
        node.LclRotation.GetCurveNode(true);
        node.LclScaling.GetCurveNode(true);
        return true;
    });
}

// -- Takes --

bool HasVectorKeys(FbxObject* object, const char* property) {
    // One animated component is enough, and the search stops there: with keys on Y alone, X is
    // asked, Y answers and Z is not looked at.
    for (const char* channel : {"X", "Y", "Z"})
        if (FbxAnimUtilities::IsChannelAnimated(object, property, channel)) return true;
    return false;
}

void FbxWriterFbx5_Impl::FindAnimatedChannels(FbxScene& scene) {
    // For properties of a single value, which have no X, Y or Z to ask for; the null stands in
    // place of a component's name.
    const auto hasKeys = [](FbxObject* object, const char* property) {
        return FbxAnimUtilities::IsChannelAnimated(object, property, nullptr);
    };
    for (FbxTexture* texture : scene.GetSrcObjects<FbxTexture>()) {
        // Each texture gets an entry, animated or not, and so does each material below. The flags
        // are assigned either way, so calling this again replaces the earlier answers for the
        // objects still in the scene.
        AnimatedChannels& channels = mAnimatedChannels[texture];
        channels.mTranslation = HasVectorKeys(texture, "Translation");
        channels.mRotation = HasVectorKeys(texture, "Rotation");
        channels.mScaling = HasVectorKeys(texture, "Scaling");
        channels.mAlpha = hasKeys(texture, texture->Alpha.GetNameAsCStr());
    }
    for (FbxSurfaceMaterial* material : scene.GetSrcObjects<FbxSurfaceMaterial>()) {
        AnimatedChannels& channels = mAnimatedChannels[material];
        channels.mAmbient = HasVectorKeys(material, FbxSurfaceMaterial::sAmbient);
        channels.mDiffuse = HasVectorKeys(material, FbxSurfaceMaterial::sDiffuse);
        channels.mSpecular = HasVectorKeys(material, FbxSurfaceMaterial::sSpecular);
        channels.mEmissive = HasVectorKeys(material, FbxSurfaceMaterial::sEmissive);
        channels.mOpacity = hasKeys(material, FbxSurfaceMaterial::sTransparencyFactor);
        channels.mShininess = hasKeys(material, FbxSurfaceMaterial::sShininess);
        channels.mReflectivity = hasKeys(material, FbxSurfaceMaterial::sReflectionFactor);
    }
}

void FbxWriterFbx5_Impl::WriteAnimation(FbxScene& scene) {
    WriteTitle(*mContainer, "Takes and animation section");
    WriteBlock(*mContainer, "Takes", [&] {
        mContainer->FieldWriteS("Current", GetCurrentTakeName(scene));
        for (FbxAnimStack* stack : scene.GetSrcObjects<FbxAnimStack>()) {
            // The test for a first layer also protects WriteTake, which uses that layer without
            // testing it.
            const FbxString name = stack->GetName();
            // It stands for no animation in these files.
            if (name == "Default" || !stack->GetMember<FbxAnimLayer>(0)) continue;
            // Only the description and the two spans are taken from the stack. A take info the
            // scene already has keeps its other members, among them the selection tested below.
            const auto describe = [stack](FbxTakeInfo& takeInfo) {
                takeInfo.mDescription = stack->Description.Get();
                takeInfo.mLocalTimeSpan = stack->GetLocalTimeSpan();
                takeInfo.mReferenceTimeSpan = stack->GetReferenceTimeSpan();
            };
            // The one that is there may be of an earlier save.
            if (FbxTakeInfo* known = scene.GetTakeInfo(name)) {
                describe(*known);
            } else {
                FbxTakeInfo takeInfo;
                takeInfo.mName = name;
                describe(takeInfo);
                scene.SetTakeInfo(takeInfo);
            }
            // The scene is asked again because a new take info was local to its branch. A take
            // that isn't selected is thus brought up to date in the scene but gets no record.
            if (FbxTakeInfo& takeInfo = *scene.GetTakeInfo(name); takeInfo.mSelect)
                WriteTake(scene, *stack, takeInfo);
        }
    });
}

void FbxWriterFbx5_Impl::WriteTake(FbxScene& scene, FbxAnimStack& stack, FbxTakeInfo& takeInfo) {
    const auto isEmpty = [](const FbxTimeSpan& span) {
        return span.GetStart() == FbxTime(0) && span.GetStop() == FbxTime(0);
    };
    // Only the first layer of the stack goes into the take; the keys of further layers are not
    // looked at.
    FbxAnimLayer* layer = stack.GetMember<FbxAnimLayer>(0);
    const FbxTimeSpan keys = FindTimeSpan(*layer);
    // A span from 0 to 0 counts as not set and gets the range of the keys. With keys from 1 to 3
    // seconds, a local span of 0 to 0 becomes 1 to 3, while a reference span of 0 to 2 stays. The
    // result is stored in the scene's take info, not in the stack.
    if (isEmpty(takeInfo.mLocalTimeSpan)) takeInfo.mLocalTimeSpan = keys;
    if (isEmpty(takeInfo.mReferenceTimeSpan)) takeInfo.mReferenceTimeSpan = keys;
    WriteBlock(*mContainer, "Take", stack.GetName(), [&] {
        mContainer->FieldWriteTS("LocalTime", takeInfo.mLocalTimeSpan);
        mContainer->FieldWriteTS("ReferenceTime", takeInfo.mReferenceTimeSpan);
        if (!takeInfo.mDescription.IsEmpty()) mContainer->FieldWriteS("Comments", takeInfo.mDescription);
        if (FbxDocumentInfo* info = scene.GetDocumentInfo())
            WriteOldThumbnail(*mContainer, info->GetSceneThumbnail());

        WriteTitle(*mContainer, "Models animation");
        const auto writeNode = [&](FbxNode& node) {
            WriteTakeObject(*mContainer, "Model", node, layer,
                            [&](auto write) { ForAttributeProperties(node, write); });
        };
        // The switcher's node is fetched from the camera settings and written ahead of the others,
        // apart from the walk over the tree.
        const FbxCameraSwitcher* switcher = scene.GetGlobalCameraSettings().GetCameraSwitcher();
        if (FbxNode* node = switcher ? switcher->GetNode() : nullptr) writeNode(*node);
        FbxWalkNodes(scene.GetRootNode(), [&](FbxNode& node) {
            // The root has no record, but the walk still goes on from it to the nodes below.
            if (&node != scene.GetRootNode()) writeNode(node);
            return true;
        });
        // Textures and materials have nothing beyond their own properties, hence the empty last
        // argument. The title is written even when there are no objects of the kind.
        const auto writeAll = [&](const char* title, const char* record, const auto& objects) {
            WriteTitle(*mContainer, title);
            for (const FbxObject* object : objects)
                WriteTakeObject(*mContainer, record, *object, layer, [](auto) {});
        };
        writeAll("Textures animation", "Texture", scene.GetSrcObjects<FbxTexture>());
        writeAll("Materials animation", "Material", scene.GetSrcObjects<FbxSurfaceMaterial>());
    });
}

}  // namespace fbxsdk
