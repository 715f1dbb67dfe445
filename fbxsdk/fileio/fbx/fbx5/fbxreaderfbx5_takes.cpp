// The "Channel" records: the values of nodes, and in takes their keys. The writer's side is
// fbxwriterfbx5_takes.cpp.
#include <algorithm>
#include <cstdio>
#include <iterator>

#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/document/fbxglobalcamerasettings.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx5/fbxreaderfbx5_impl.h"
#include "fbxsdk/fileio/fbx/fbx7lightangles.h"
#include "fbxsdk/geometry/fbxgeometry.h"
#include "fbxsdk/nodes/fbxcameraswitcher.h"
#include "fbxsdk/nodes/fbxgenericnode.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/rigging/fbxblendshapechannel.h"
#include "fbxsdk/rigging/fbxconstraint.h"
#include "fbxsdk/rigging/fbxshape.h"
#include "fbxsdk/shading/fbxfiletexture.h"
#include "fbxsdk/shading/fbxsurfacematerial.h"

namespace fbxsdk {

namespace {

// The values of a property's channels.
struct ChannelValues {
    // Counts values past the sixteenth without storing them. The count then no longer fits a type
    // in SetTo, so seventeen values set nothing instead of passing for a matrix.
    void Add(double value) {
        if (mCount < static_cast<int>(std::size(mValues))) mValues[mCount] = value;
        ++mCount;
    }

    // The components of a vector property.
    void TakeFrom(const FbxProperty& property) {
        // Loads the present components, so that those missing in the file keep their values. Any
        // type but the three vectors gives a count of 0, and values are then appended one by one.
        const EFbxType type = property.GetPropertyDataType().GetType();
        mCount = type == eFbxDouble2 ? 2 : type == eFbxDouble3 ? 3 : type == eFbxDouble4 ? 4 : 0;
        if (mCount > 0) property.Get(mValues, type);
    }

    // Other numbers of channels stand for no value.
    void SetTo(FbxProperty& property) const {
        // The count alone chooses the type in which the values are compared and set. Three values
        // make an eFbxDouble3, while five make no type and leave the property alone.
        const EFbxType type = mCount == 1    ? eFbxDouble
                              : mCount == 2  ? eFbxDouble2
                              : mCount == 3  ? eFbxDouble3
                              : mCount == 4  ? eFbxDouble4
                              : mCount == 16 ? eFbxDouble4x4
                                             : eFbxUndefined;
        double present[16] = {};
        // A property that can't give its value in this type isn't set in it either.
        if (type == eFbxUndefined || !property.Get(present, type)) return;
        // Files round them: what a record has set to the same is more exact.
        const auto isSame = [](double a, double b) { return static_cast<float>(a) == static_cast<float>(b); };
        // Compares as floats, so a property holding a double 0.1 isn't overwritten by the float
        // nearest to 0.1 from a file. One differing component is enough to set them all.
        if (!std::equal(mValues, mValues + mCount, present, isSame)) property.Set(mValues, type);
    }

    double mValues[16] = {};
    int mCount = 0;
};

// Those of the current "Channel". A vector has a channel in it for each component; one that the file leaves
// out stays as it is.
ChannelValues ReadDefaults(FbxIO& container, const FbxProperty& property) {
    // For a vector of (1, 2, 3) and a record with only a "Y" channel of 5, the components are
    // loaded first, place 1 is overwritten, and the result is (1, 5, 3).
    ChannelValues values;
    const auto readDefault = [&] { return container.FieldReadD("Default"); };
    int next = 0;
    const auto readComponent = [&] {
        // Loads only once a component channel turns up. Doing it earlier would make the count
        // nonzero and hide a "Default" that stands directly in the record.
        if (next == 0) values.TakeFrom(property);
        const std::string name = container.FieldReadS();
        const std::size_t letter = name.size() == 1 ? std::string_view("XYZW").find(name) : std::string::npos;
        // A single letter of XYZW names its place, whatever the order in the file. With any other
        // name the channel's position among its siblings counts.
        const int place = letter == std::string::npos ? next : static_cast<int>(letter);
        ++next;
        double value = 0.0;
        InBlock(container, [&] { value = readDefault(); });
        // Places within the loaded vector are overwritten; beyond it, or when nothing was loaded,
        // values are appended in file order.
        if (place < values.mCount) {
            values.mValues[place] = value;
        } else {
            values.Add(value);
        }
    };
    InBlock(container, [&] {
        InRecords(container, "Channel", readComponent);
        // The record's own value counts only when no component channel gave one.
        if (values.mCount == 0 && container.FieldGetInstanceCount("Default") > 0) values.Add(readDefault());
    });
    return values;
}

}  // namespace

void FbxReaderFbx5_Impl::ReadNodeDefaultAttributes(FbxNode& node) {
    // The cache of renamed channels is recognised by the node's address alone and wouldn't notice
    // properties or shapes added since. Clearing it makes the next lookup collect them again.
    mNodeOfChannels = nullptr;
    ReadChannels(node, [&](const FbxString&, FbxProperty& property) {
        const ChannelValues values = ReadDefaults(*mContainer, property);
        // An attribute has records of its own, which know better.
        const bool isOfRecords = property.GetFbxObject() == node.GetNodeAttribute() &&
                                 (property.Modified() || !property.GetFlag(FbxPropertyFlags::eAnimatable));
        // Skips a property of the node's attribute if it was already modified or can't be
        // animated. Properties of the node itself, and untouched animatable ones of the attribute,
        // take the channel's value.
        if (!isOfRecords) values.SetTo(property);
    });
}

void FbxReaderFbx5_Impl::ReadAnimation(FbxScene& scene) {
    mNodeOfChannels = nullptr;
    const auto add = [this](const char* type, const auto& objects) {
        // Keys are made of type and name, such as "Texture::Wood". When two objects of a type
        // share a name, emplace keeps the first. The index must be filled before ReadTakes, as
        // FindAnimatedObject looks there.
        for (FbxObject* object : objects)
            mAnimatedObjects.emplace(std::string(type) + "::" + object->GetName(), object);
    };
    add("GenericNode", scene.GetSrcObjects<FbxGenericNode>());
    add("Texture", scene.GetSrcObjects<FbxFileTexture>());
    add("Material", scene.GetSrcObjects<FbxSurfaceMaterial>());
    add("Constraint", scene.GetSrcObjects<FbxConstraint>());
    ReadTakes(scene);
}

// Models are looked up as nodes, everything else in the index that ReadAnimation fills. A type
// that wasn't indexed, or an unknown name, gives null.
FbxObject* FbxReaderFbx5_Impl::FindAnimatedObject(std::string_view type, const FbxString& name) const {
    const FbxString bareName = FbxObject::StripPrefix(name);
    if (type != "Model") {
        const auto found = mAnimatedObjects.find(std::string(type) + "::" + bareName.Buffer());
        return found == mAnimatedObjects.end() ? nullptr : found->second;
    }
    // The switcher's node is reached through the global camera settings. Without a switcher the
    // name is looked up like that of any other node.
    const FbxCameraSwitcher* switcher = mScene->GetGlobalCameraSettings().GetCameraSwitcher();
    return switcher && bareName == "Camera Switcher" ? switcher->GetNode() : FindNode(name);
}

// For nodes the order decides: the local transform, a property of exactly this name, a renamed
// one, an older light angle, and last the base class. Moving a step up could let a looser match
// hide an exact one.
FbxProperty FbxReaderFbx5_Impl::FindChannelProperty(FbxObject& object, const FbxString& channel) {
    if (!object.Is<FbxNode>()) return FbxReaderFbxBase::FindChannelProperty(object, channel);
    FbxNode& node = static_cast<FbxNode&>(object);
    // Takes may have the local transform beside the others.
    if (channel == "T") return node.LclTranslation;
    if (channel == "R") return node.LclRotation;
    if (channel == "S") return node.LclScaling;
    const FbxProperty property = node.RootProperty.Find(channel);
    if (property.IsValid()) return property;

    // The collected names serve one node at a time, so a run of channels of the same node builds
    // them once.
    if (mNodeOfChannels != &node) FindRenamedChannels(node);
    const std::string name(channel);
    auto renamed = mRenamedChannels.find(name);
    constexpr std::string_view kShape = " (Shape)";
    // The full name is tried first. Only when that fails is the ending cut off, so "Smile (Shape)"
    // also finds a shape called "Smile".
    if (renamed == mRenamedChannels.end() && name.ends_with(kShape))
        renamed = mRenamedChannels.find(name.substr(0, name.size() - kShape.size()));
    if (renamed != mRenamedChannels.end()) return renamed->second;

    if (FbxLight* light = node.GetLight()) {
        for (const Fbx7LightAngle& angle : kFbx7LightAngles)
            if (channel == angle.mOlderName) return light->*angle.mAngle;
    }
    return FbxReaderFbxBase::FindChannelProperty(object, channel);
}

// Maps the names that channels may use to the properties they stand for. As emplace keeps the
// first entry, user properties win over shape names, and these over shape numbers.
void FbxReaderFbx5_Impl::FindRenamedChannels(FbxNode& node) {
    mNodeOfChannels = &node;
    mRenamedChannels.clear();
    const FbxProperty& root = node.RootProperty;
    for (FbxProperty property = root.GetChild(); property.IsValid(); property = property.GetSibling()) {
        if (!property.GetFlag(FbxPropertyFlags::eUserDefined)) continue;
        const std::string name = property.GetNameAsCStr();
        // Cuts at the last " (", so "Weight (kg) (Custom)" is found as "Weight (kg)". A name such
        // as "Size(cm)" has no such place; rfind then gives npos and substr keeps it whole.
        if (name.ends_with(')')) mRenamedChannels.emplace(name.substr(0, name.rfind(" (")), property);
    }
    const FbxGeometry* geometry = node.GetGeometry();
    if (!geometry) return;
    const std::vector<FbxShape*> shapes = geometry->GetShapes();
    const auto addWeight = [this](const std::string& name, const FbxShape& shape) {
        if (FbxBlendShapeChannel* channel = shape.GetBlendShapeChannel())
            mRenamedChannels.emplace(name, channel->DeformPercent);
    };
    // All names go in before any number, so a shape that is really called "Shape 02" keeps that
    // name even if it stands elsewhere in the list.
    for (const FbxShape* shape : shapes)
        addWeight(shape->GetName(), *shape);
    for (std::size_t i = 0; i < shapes.size(); ++i) {
        char number[32];
        // Numbers start at 1 and have at least two digits: index 0 becomes "Shape 01" and index 99
        // "Shape 100".
        std::snprintf(number, sizeof number, "Shape %02zu", i + 1);
        addWeight(number, *shapes[i]);
    }
}

void FbxReaderFbx5_Impl::ReadPropertyAnimation(const FbxString& channel, FbxProperty& property,
                                               FbxAnimStack& stack, const FbxMultiMap& timeWarps) {
    // The base class has to run first, since the curve node looked up next may come from this very
    // read.
    FbxReaderFbxBase::ReadPropertyAnimation(channel, property, stack, timeWarps);
    FbxAnimCurveNode* curveNode = property.GetCurveNode(stack.GetMember<FbxAnimLayer>(0));
    if (!curveNode) return;
    // A take also says where the object is without it.
    ChannelValues values;
    // The channel values of the first layer become the property's own value. SetTo again leaves it
    // alone when both are the same as floats.
    for (int i = 0; i < curveNode->GetChannelsCount(); ++i)
        values.Add(curveNode->GetChannel(i).Get<double>());
    values.SetTo(property);
}

}  // namespace fbxsdk
