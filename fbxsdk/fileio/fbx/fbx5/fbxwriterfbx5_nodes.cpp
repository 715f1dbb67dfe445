// The "Model" records: one for each node, with its limits, targets, user properties and children. The
// reader's side is fbxreaderfbx5_objects.cpp.
#include <cmath>
#include <cstring>
#include <initializer_list>
#include <vector>

#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimutilities.h"
#include "fbxsdk/base/fbxlimits.h"
#include "fbxsdk/curves/kdatatype.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx5/fbx5nodetokens.h"
#include "fbxsdk/fileio/fbx/fbx5/fbxwriterfbx5_impl.h"
#include "fbxsdk/fileio/fbx/fbx7nodetokens.h"
#include "fbxsdk/fileio/fbx/fbxnodeproperties.h"
#include "fbxsdk/fileio/fbx/fbxpropertyvalues.h"
#include "fbxsdk/fileio/fbxlimitsutilities.h"
#include "fbxsdk/nodes/fbxmarker.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/nodes/fbxnodewalk.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertywalk.h"

namespace fbxsdk {

namespace {

constexpr int kNodeVersion = 194;

}  // namespace

// -- Nodes --

void FbxWriterFbx5_Impl::WriteNodes(FbxNode& root) {
    FbxWalkNodes(&root, [&](FbxNode& node) {
        // The root gets no record, so its name and its list of children don't appear here.
        // Returning true lets the walk go on to the nodes below it.
        if (&node == &root) return true;
        WriteBlock(*mContainer, "Model", node.GetNameWithNameSpacePrefix(), [&] {
            WriteNodeParameters(node);
            WriteNodeDefaultAttributes(node);
            WriteNodeChildrenList(node);
        });
        // Ends the walk after the first error of the container instead of going through the rest
        // of the scene.
        return !mContainer->GetStatus().Error();
    });
}

void FbxWriterFbx5_Impl::WriteNodeParameters(FbxNode& node) {
    WriteNodeVersion();
    WriteNodeShading(node);
    WriteNodeLimits(node);
    WriteNodeTarget(node);
    WriteNodeAnimatedProperties(node);
    WriteNodeAttribute(node);
    // Containers before version 6 have no "Properties" block. Their nodes end with the attribute.
    if (mContainer->IsBeforeVersion6()) return;
    // The properties are written inside this call, not after it, so that they are read while its
    // changes for pivots and limits hold.
    FbxWriteWithPivotsAndLimits(node, [&] { WriteProperties(node); });
}

void FbxWriterFbx5_Impl::WriteNodeVersion() {
    mContainer->FieldWriteI("Version", kNodeVersion);
    mContainer->FieldWriteB("MultiLayer", false);
    mContainer->FieldWriteI("MultiTake", 0);
}

void FbxWriterFbx5_Impl::WriteNodeShading(FbxNode& node) {
    // Only hidden nodes have this record; without it a node is visible.
    if (!node.GetVisibility()) mContainer->FieldWriteS("Hidden", "True");
    // A mode that isn't in the table gives null, and the record is left out rather than filled
    // with a guess.
    const char* mode = FindFbx7Token(kFbx7ShadingModes, node.GetShadingMode(), nullptr);
    // Only the first letter of the token goes into the file.
    if (mode) mContainer->FieldWriteCH("Shading", *mode);
    mContainer->FieldWriteS("Culling", FindFbx7Token(kFbx7CullingTypes, node.mCullingType, "CullingOff"));
}

void FbxWriterFbx5_Impl::WriteNodeTarget(FbxNode& node) {
    // A zero vector is left out. Only the first three components are looked at, as only these are
    // written.
    const auto writeVector = [&](const char* name, const FbxVector4& vector) {
        if (vector[0] != 0.0 || vector[1] != 0.0 || vector[2] != 0.0)
            mContainer->FieldWrite3D(name, vector.Buffer());
    };
    if (const FbxNode* target = node.GetTarget()) {
        // Both rotations belong to the target and are left out without one. The up node below
        // doesn't depend on it.
        mContainer->FieldWriteS("LookAtModel", target->GetNameWithNameSpacePrefix());
        writeVector("PostTargetRotation", node.GetPostTargetRotation());
        writeVector("UpTargetRotation", node.GetTargetUpVector());
    }
    if (const FbxNode* up = node.GetTargetUp())
        mContainer->FieldWriteS("UpVectorModel", up->GetNameWithNameSpacePrefix());
}

void FbxWriterFbx5_Impl::WriteNodeChildrenList(FbxNode& node) {
    // A leaf has no "Children" record at all, not an empty one.
    if (node.GetChildCount() == 0) return;
    mContainer->FieldWriteBegin("Children");
    // Only direct children, by name and in their order below the node. Their own "Model" records
    // come from the walk in WriteNodes.
    for (int i = 0; i < node.GetChildCount(); ++i)
        mContainer->FieldWriteS(node.GetChild(i)->GetNameWithNameSpacePrefix());
    mContainer->FieldWriteEnd();
}

// -- Limits --

namespace {

// One kind of limits with the first letter of its records: "TXMin" is the least translation along X.
class LimitWriter {
public:
    // The kind brings the accessor for its limits, so one class serves all kinds. The writer holds
    // only references and must not outlive the container or the node.
    LimitWriter(FbxIO& container, const Fbx5LimitKind& kind, FbxNode& node)
        : mContainer(container), mKind(kind), mLimits((node.*kind.mLimits)()) {}

    // Each component that isn't neutral.
    void WriteVector(const char* ending, const FbxVector4& vector) {
        // With a neutral value of 0, the vector (0, 5, 0) gives one record, that for Y.
        for (int axis = 0; axis < 3; ++axis) {
            if (vector[axis] != mKind.mNeutral) Write(axis, ending, vector[axis]);
        }
    }

    // The same for the least value, unless that side is free.
    void WriteDefaults() {
        for (int axis = 0; axis < 3; ++axis) {
            const double value = mLimits.GetMin()[axis];
            // The value stored for a free side has no effect, so it must not turn up as a default.
            if (!IsFree(axis, true) && value != mKind.mNeutral) Write(axis, "Default", value);
        }
    }

    // Readers take a missing record for the neutral value or a free axis, so only what differs
    // from that is written. With a neutral value of 0 and X from 0 to 5, there is a "Max" for X
    // but no "Min".
    void WriteSides(const char* ending, bool isMin) {
        const FbxDouble3& values = isMin ? mLimits.GetMin() : mLimits.GetMax();
        for (int axis = 0; axis < 3; ++axis) {
            if (IsFree(axis, isMin)) {
                // Asked before the stored value, which doesn't count for a free side. The large
                // limit stands in for "no limit", negative for the least side and positive for the
                // greatest.
                Write(axis, ending, isMin ? -kFbx5FreeSide : kFbx5FreeSide);
            } else if (values[axis] != mKind.mNeutral || (isMin && IsLockedAtNeutral(axis))) {
                // For an axis locked at the neutral value only the "Min" record is forced. That
                // one record is enough to show that the axis is limited.
                Write(axis, ending, values[axis]);
            }
        }
    }

private:
    // The limits hand out the flags of all three axes at once; this picks one of them.
    bool IsActive(int axis, bool isMin) const {
        bool sides[3];
        isMin ? mLimits.GetMinActive(sides[0], sides[1], sides[2])
              : mLimits.GetMaxActive(sides[0], sides[1], sides[2]);
        return sides[axis];
    }
    // Beside limited sides, since "TEnable" counts for all.
    bool IsFree(int axis, bool isMin) const { return mLimits.GetAnyMinMaxActive() && !IsActive(axis, isMin); }
    // Without any record readers take the axis for a free one.
    bool IsLockedAtNeutral(int axis) const {
        // Both sides must be active and exactly neutral. If just one of the values differs, its
        // own record already marks the axis.
        return IsActive(axis, true) && IsActive(axis, false) && mLimits.GetMin()[axis] == mKind.mNeutral &&
               mLimits.GetMax()[axis] == mKind.mNeutral;
    }
    void Write(int axis, const char* ending, double value) {
        mContainer.FieldWriteD(Fbx5LimitRecord(mKind, axis, ending), value);
    }

    FbxIO& mContainer;
    const Fbx5LimitKind& mKind;
    const FbxLimits& mLimits;
};

}  // namespace

void FbxWriterFbx5_Impl::WriteNodeLimits(FbxNode& node) {
    const FbxLimitsUtilities limits(&node);
    // Each call goes through all kinds with one sort of record. The file therefore has all
    // "Enable" records first, then all defaults, all least and all greatest values, instead of one
    // kind after the other.
    const auto forActive = [&](auto write) {
        for (const Fbx5LimitKind& kind : kFbx5LimitKinds) {
            // A kind with automatic limits has nothing but its "Auto" record.
            if (limits.GetAuto(kind.mType)) continue;
            LimitWriter writer(*mContainer, kind, node);
            write(kind, writer);
        }
    };
    WriteBlock(*mContainer, "Limits", [&] {
        for (const Fbx5LimitKind& kind : kFbx5LimitKinds)
            mContainer->FieldWriteI(FbxString(kind.mLetter) + "Auto", limits.GetAuto(kind.mType));
        forActive([&](const Fbx5LimitKind& kind, LimitWriter&) {
            mContainer->FieldWriteI(FbxString(kind.mLetter) + "Enable", limits.GetEnable(kind.mType));
        });
        forActive([&](const Fbx5LimitKind& kind, LimitWriter& writer) {
            // That of a rotation is its frame.
            if (kind.mType == FbxLimitsUtilities::eRotation) {
                // Written even beside free sides, because this vector doesn't come from the least
                // values as the defaults of the other kinds do.
                writer.WriteVector("Default", limits.GetDefault(kind.mType));
            } else {
                writer.WriteDefaults();
            }
        });
        forActive([](const Fbx5LimitKind&, LimitWriter& writer) { writer.WriteSides("Min", true); });
        forActive([](const Fbx5LimitKind&, LimitWriter& writer) { writer.WriteSides("Max", false); });
        // All that follows is about rotation only. The return leaves just the lambda, so the block
        // is still closed.
        if (limits.GetAuto(FbxLimitsUtilities::eRotation)) return;
        // Other types of rotation limits have no record for the type or the clamping.
        if (limits.GetRotationType() == FbxLimitsUtilities::eSpheric) {
            mContainer->FieldWriteI("RType", limits.GetRotationType());
            mContainer->FieldWriteI("RClampType", limits.GetRotationClampType());
        }
        // The enumerator is used as an index here, so kFbx5LimitKinds must keep the rotation at
        // that place.
        LimitWriter(*mContainer, kFbx5LimitKinds[FbxLimitsUtilities::eRotation], node)
            .WriteVector("Axis", limits.GetRotationAxis());
        // A length of 1 is left out.
        if (limits.GetAxisLength() != 1.0) mContainer->FieldWriteD("AxisLen", limits.GetAxisLength());
    });
}

// -- Animated and user properties --

namespace {

// The same channel under two names: the first goes into "AnimatedProperty", the second into
// "Animated". It is unrelated to the struct of this name for materials, as both are in unnamed
// namespaces.
struct ChannelName {
    const char* mInternal;
    const char* mInFile;
};

// A channel of an attribute, and the property that it is; colours count by any of their channels.
struct AnimatedChannel {
    FbxNodeAttribute::EType mAttribute;
    ChannelName mName;
    // The name by which the attribute is searched for animation. It may differ from both names in
    // files, as "OuterAngle" does from "mConeAngle" and "Cone angle".
    const char* mProperty;
    bool mIsColor = false;
};

// Rows of one attribute type keep their order in the file. A new channel needs only a new row,
// with the last field set if it is a colour.
constexpr AnimatedChannel kAnimatedChannels[] = {
    {FbxNodeAttribute::eLight, {"mLightColor", "Color"}, "Color", true},
    {FbxNodeAttribute::eLight, {"mIntensity", "Intensity"}, "Intensity"},
    {FbxNodeAttribute::eLight, {"mConeAngle", "Cone angle"}, "OuterAngle"},
    {FbxNodeAttribute::eLight, {"mFog", "Fog"}, "Fog"},
    {FbxNodeAttribute::eCameraSwitcher, {"mCameraIndexProperty", "Camera Index"}, "Camera Index"},
    {FbxNodeAttribute::eCamera, {"mRollProperty", "Roll"}, "Roll"},
    {FbxNodeAttribute::eCamera, {"mApertureProperty", "FieldOfView"}, "FieldOfView"},
    {FbxNodeAttribute::eCamera, {"mFieldOfViewXProperty", "FieldOfViewX"}, "FieldOfViewX"},
    {FbxNodeAttribute::eCamera, {"mFieldOfViewYProperty", "FieldOfViewY"}, "FieldOfViewY"},
    {FbxNodeAttribute::eCamera, {"mOpticalCenterXProperty", "OpticalCenterX"}, "OpticalCenterX"},
    {FbxNodeAttribute::eCamera, {"mOpticalCenterYProperty", "OpticalCenterY"}, "OpticalCenterY"},
    {FbxNodeAttribute::eCamera, {"mTurnTableProperty", "TurnTable"}, "TurnTable"},
    {FbxNodeAttribute::eCamera, {"mBackColorProperty", "BackgroundColor"}, "BackgroundColor", true},
};

// Colours have several curves, so they take the test for vectors, while the others are asked for a
// single channel.
bool IsAnimated(FbxNodeAttribute& attribute, const AnimatedChannel& channel) {
    return channel.mIsColor ? HasVectorKeys(&attribute, channel.mProperty)
                            : FbxAnimUtilities::IsChannelAnimated(&attribute, channel.mProperty, nullptr);
}

// Goes through the properties once, in their own order. The lists of names and the "UserProperty"
// blocks both use this result and so agree.
std::vector<FbxProperty> GetUserProperties(const FbxNode& node) {
    std::vector<FbxProperty> properties;
    for (const FbxProperty property : FbxPropertiesBelow(node.RootProperty)) {
        if (property.GetFlag(FbxPropertyFlags::eUserDefined)) properties.push_back(property);
    }
    return properties;
}

// In the form in which readers take it, by the property's type.
void WriteUserValue(FbxIO& container, const FbxProperty& property) {
    const FbxDataType type = property.GetPropertyDataType();
    switch (type.GetType()) {
        case eFbxBool:
            return container.FieldWriteB("Value", property.Get<bool>());
        case eFbxInt:
            return container.FieldWriteI("Value", property.Get<int>());
        case eFbxFloat:
        case eFbxDouble:
            return container.FieldWriteD("Value", property.Get<double>());
        // Both vector types are read with four components, but the record takes three, so the
        // fourth is dropped.
        case eFbxDouble3:
        case eFbxDouble4:
            return container.FieldWrite3D("Value", property.Get<FbxDouble4>().Buffer());
        // Other types get no "Value" record. Their block still has the name, type and label.
        default:
            return;
    }
}

}  // namespace

// True when any property of this data type has a curve on at least one channel. The types are
// compared by name, since one side is an FbxDataType and the other a KDataType.
bool IsChannelAnimated(const FbxObject& object, const KDataType* type) {
    for (const FbxProperty property : FbxPropertiesBelow(object.RootProperty)) {
        if (std::strcmp(property.GetPropertyDataType().GetName(), type->GetName()) != 0) continue;
        // Only one curve node of the property is looked at. Without one the loop below doesn't
        // run, and the search goes on with the next property.
        FbxAnimCurveNode* curveNode = property.GetSrcObject<FbxAnimCurveNode>();
        for (int channel = 0; curveNode && channel < curveNode->GetChannelsCount(); ++channel) {
            if (curveNode->GetCurve(channel)) return true;
        }
    }
    return false;
}

namespace {

std::vector<ChannelName> GetAnimatedChannels(FbxNode& node) {
    // These three are listed for every node, animated or not. All further channels must have
    // animation.
    std::vector<ChannelName> names{{"mTranslationProperty", "Lcl Translation"},
                                   {"mRotationProperty", "Lcl Rotation"},
                                   {"mScalingProperty", "Lcl Scaling"}};
    if (IsChannelAnimated(node, KDataTypeVisibility::DataType))
        names.push_back({"mVisibilityProperty", "Visibility"});
    if (FbxNodeAttribute* attribute = node.GetNodeAttribute()) {
        for (const AnimatedChannel& channel : kAnimatedChannels) {
            // The type is compared first, so a property is only looked up on the kind of attribute
            // that the row is meant for.
            if (channel.mAttribute == attribute->GetAttributeType() && IsAnimated(*attribute, channel))
                names.push_back(channel.mName);
        }
    }
    if (const FbxMarker* marker = node.GetMarker()) {
        // Here the name of the data type serves as both names. The marker must also be of the
        // right kind, so an optical marker never lists the channels of an IK effector.
        const auto addTyped = [&](FbxMarker::EType markerType, const KDataType* type) {
            if (marker->GetType() == markerType && IsChannelAnimated(*marker, type))
                names.push_back({type->GetName(), type->GetName()});
        };
        addTyped(FbxMarker::eOptical, KDataTypeOcclusion::DataType);
        addTyped(FbxMarker::eIKEffector, KDataTypeIKReachTranslation::DataType);
        addTyped(FbxMarker::eIKEffector, KDataTypeIKReachRotation::DataType);
    }
    return names;
}

// User properties bear their type behind their names, as in "Foo (Number)"; files name it elsewhere.
FbxString GetNameInFile(const FbxProperty& userProperty) {
    const FbxString name = userProperty.GetName();
    const FbxDataType own = userProperty.GetPropertyDataType();
    // The property's own type is tried first, then the common ones, as the name may bear another
    // type than the property has. The first match returns, so only one ending is ever removed.
    for (const FbxDataType* type : std::initializer_list<const FbxDataType*>{
             &own, &FbxBoolDT, &FbxDoubleDT, &FbxColor3DT, &FbxIntDT, &FbxDouble3DT}) {
        // The space and brackets belong to the ending: "Foo (Number)" loses 9 of its 12 characters
        // and leaves "Foo", while "FooNumber" stays as it is.
        const FbxString ending = FbxString(" (") + type->GetName() + ")";
        if (std::string_view(name).ends_with(std::string_view(ending)))
            return name.Left(name.GetLen() - ending.GetLen());
    }
    return name;
}

}  // namespace

void FbxWriterFbx5_Impl::WriteNodeAnimatedProperties(FbxNode& node) {
    // Both lists are gathered once, before anything is written, so that the two records match name
    // by name.
    const std::vector<ChannelName> channels = GetAnimatedChannels(node);
    const std::vector<FbxProperty> userProperties = GetUserProperties(node);
    // The member pointer chooses which name of a channel is written. User properties have just one
    // name and appear the same in both records.
    const auto writeNames = [&](const char* record, const char* ChannelName::*name) {
        mContainer->FieldWriteBegin(record);
        for (const ChannelName& channel : channels)
            mContainer->FieldWriteS(channel.*name);
        for (const FbxProperty& property : userProperties)
            mContainer->FieldWriteS(GetNameInFile(property));
        mContainer->FieldWriteEnd();
    };
    writeNames("AnimatedProperty", &ChannelName::mInternal);
    writeNames("Animated", &ChannelName::mInFile);
    // The blocks come after both lists, in the order in which the lists name the properties.
    for (const FbxProperty& property : userProperties)
        WriteUserProperty(property);
}

void FbxWriterFbx5_Impl::WriteUserProperty(const FbxProperty& property) {
    WriteBlock(*mContainer, "UserProperty", [&] {
        mContainer->FieldWriteS("Name", GetNameInFile(property));
        mContainer->FieldWriteS("Type", property.GetPropertyDataType().GetName());
        mContainer->FieldWriteS("Label", property.GetLabel(false));
        WriteUserValue(*mContainer, property);
        const double minimum = property.GetMinLimit(), maximum = property.GetMaxLimit();
        // Newer files have a pair of equal ones for a number without limits.
        if (minimum == maximum) return;
        // Each side is judged by itself: a least value of 0 with an infinite greatest one gives
        // "Min" alone.
        if (std::isfinite(minimum)) mContainer->FieldWriteD("Min", minimum);
        if (std::isfinite(maximum)) mContainer->FieldWriteD("Max", maximum);
    });
}

// -- Other properties --

namespace {

// Nothing for a type that these files don't know.
void WriteValue(FbxIO& container, const FbxProperty& property) {
    // Writes bare values without a name of their own, so the caller must have begun a record.
    switch (property.GetPropertyDataType().GetType()) {
        case eFbxBool:
            return container.FieldWriteB(property.Get<bool>());
        case eFbxInt:
        // Enumerations are stored as their number, like plain integers.
        case eFbxEnum:
            return container.FieldWriteI(property.Get<int>());
        case eFbxFloat:
            return container.FieldWriteF(property.Get<float>());
        case eFbxDouble:
            return container.FieldWriteD(property.Get<double>());
        case eFbxDouble3:
            return FbxWriteValue(container, property.Get<FbxDouble3>());
        case eFbxDouble4:
            return FbxWriteValue(container, property.Get<FbxDouble4>());
        case eFbxDouble4x4:
            return FbxWriteValue(container, property.Get<FbxDouble4x4>());
        case eFbxString:
            return FbxWriteValue(container, property.Get<FbxString>());
        case eFbxTime:
            return FbxWriteValue(container, property.Get<FbxTime>());
        case eFbxDistance:
            return FbxWriteValue(container, property.Get<FbxDistance>());
        // The record that the caller has begun then stays without a value, but the property's name
        // is still in the file.
        default:
            return;
    }
}

}  // namespace

void FbxWriterFbx5_Impl::WriteProperties(const FbxObject& object) {
    const auto writeAll = [this](const FbxProperty& root) {
        for (const FbxProperty property : FbxPropertiesBelow(root)) {
            // Properties that can be animated are left out of this block, whether or not they have
            // any animation.
            if (property.GetFlag(FbxPropertyFlags::eAnimatable)) continue;
            mContainer->FieldWriteBegin(property.GetName());
            WriteValue(*mContainer, property);
            mContainer->FieldWriteEnd();
        }
    };
    WriteBlock(*mContainer, "Properties", [&] {
        mContainer->FieldWriteI("Version", 100);
        writeAll(object.RootProperty);
        // The attribute's properties follow those of the node in the same block, with nothing in
        // between to mark where they begin.
        const FbxNodeAttribute* attribute = object.GetSrcObject<FbxNodeAttribute>();
        // The comparison keeps an attribute that is itself the object from being listed twice.
        if (attribute && attribute != &object) writeAll(attribute->RootProperty);
    });
}

}  // namespace fbxsdk
