// The "Model" records beside their attribute, the objects of files with definitions, and their properties.
// The writer's side is fbxwriterfbx5_nodes.cpp.
#include "fbxsdk/base/fbxlimits.h"
#include "fbxsdk/document/fbxdocumentinfo.h"
#include "fbxsdk/document/fbxpose.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/document/fbxvideo.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx5/fbx5nodetokens.h"
#include "fbxsdk/fileio/fbx/fbx5/fbxreaderfbx5_impl.h"
#include "fbxsdk/fileio/fbx/fbx7nodetokens.h"
#include "fbxsdk/nodes/fbxgenericnode.h"
#include "fbxsdk/objects/fbxmanager.h"
#include "fbxsdk/objects/fbxpropertywalk.h"
#include "fbxsdk/rigging/fbxcharacter.h"
#include "fbxsdk/rigging/fbxcharacterpose.h"
#include "fbxsdk/rigging/fbxcluster.h"
#include "fbxsdk/rigging/fbxcontrolsetplug.h"
#include "fbxsdk/rigging/fbxskin.h"
#include "fbxsdk/shading/fbxfiletexture.h"
#include "fbxsdk/shading/fbxsurfacephong.h"

namespace fbxsdk {

// -- Objects --

void FbxReaderFbx5_Impl::ReadObject(FbxScene& scene, const char* type, const char* subType, const char* name,
                                    const char* fullName) {
    // The comparison is with a string_view, so it compares the text and not the two pointers.
    const auto is = [](const char* text, std::string_view other) { return text == other; };
    // T follows from the parameter of the reader that is passed in, so &ReadTexture alone decides
    // which class is created. The reader's result is dropped: an object that was read only in part
    // stays in the scene and is still registered under its full name.
    const auto make = [&]<class T>(bool (FbxReaderFbx5_Impl::*read)(T&)) {
        T* object = T::Create(&scene, name);
        (this->*read)(*object);
        AddObject(fullName, object);
    };
    if (is(type, "Model")) {
        ReadNode(*MakeNode(name, fullName));
    } else if (is(type, "SceneInfo")) {
        scene.SetDocumentInfo(ReadDocumentInfo(subType));
    } else if (is(type, "Material")) {
        make(&FbxReaderFbx5_Impl::ReadSurfaceMaterial);
    } else if (is(type, "Texture")) {
        make(&FbxReaderFbx5_Impl::ReadTexture);
    } else if (is(type, "Video")) {
        make(&FbxReaderFbx5_Impl::ReadVideo);
    } else if (is(type, "Deformer") && is(subType, "Skin")) {
        make(&FbxReaderFbx5_Impl::ReadSkin);
    } else if (is(type, "Deformer") && is(subType, "Cluster")) {
        make(&FbxReaderFbx5_Impl::ReadCluster);
    } else if (is(type, "Pose") && is(subType, "CharacterPose")) {
        // Poses, this kind and the two below, aren't registered with AddObject, unlike most other
        // objects here.
        FbxCharacterPose* pose = FbxCharacterPose::Create(&scene, name);
        // Without a scene it is of no use.
        if (!ReadCharacterPose(*pose)) pose->Destroy();
    } else if (is(type, "Pose") && (is(subType, "BindPose") || is(subType, "RestPose"))) {
        FbxPose* pose = FbxPose::Create(&scene, name);
        // Only the two subtypes tested above get here, so whatever isn't a bind pose is a rest
        // pose.
        pose->SetIsBindPose(is(subType, "BindPose"));
        ReadPose(*pose);
    } else if (is(type, "GenericNode")) {
        // Only the object is made and registered; nothing of its record is read here.
        AddObject(fullName, FbxGenericNode::Create(&scene, name));
    } else if (is(type, "ControlSetPlug")) {
        FbxObject* plug = FbxControlSetPlug::Create(&scene, name);
        ReadProperties(plug);
        AddObject(fullName, plug);
    } else if (is(type, "Constraint") && is(subType, "Character")) {
        // This branch must stand before the general one for constraints, which would catch a
        // character as well.
        FbxCharacter* character = FbxCharacter::Create(&scene, name);
        ReadCharacter(*character);
        AddObject(fullName, character);
    } else if (is(type, "Constraint")) {
        // The class is looked up by both type and subtype. If it isn't a kind of FbxConstraint,
        // nothing is created, which is also what makes the cast below valid.
        const FbxClassId classId = mManager.FindFbxFileClass(type, subType);
        FbxObject* object =
            classId.Is(FbxConstraint::ClassId) ? mManager.CreateNewObjectFromClassId(classId, name) : nullptr;
        if (object && ReadConstraint(static_cast<FbxConstraint&>(*object))) {
            // The manager made this object without being given the scene, so it is connected by
            // hand, and only once it was read. A failed one is destroyed before the scene gets it.
            scene.ConnectSrcObject(object);
            AddObject(fullName, object);
        } else if (object) {
            object->Destroy();
        }
    }
}

// Goes through the properties the object already has and looks for a record with the name of each,
// so records with other names are passed over and no property is created. The result is false for
// the older layout, for a missing block and for a block below version 100.
bool FbxReaderFbx5_Impl::ReadProperties(FbxObject* object) {
    if (mContainer->IsBeforeVersion6()) return false;
    constexpr int kFirstVersion = 100;
    const auto readAll = [this](const FbxProperty& root) {
        for (FbxProperty property : FbxPropertiesBelow(root)) {
            // An animatable property keeps its value here, even if the block has a record of its
            // name.
            if (property.GetFlag(FbxPropertyFlags::eAnimatable)) continue;
            InRecord(*mContainer, property.GetName(), [&] {
                // Values of types that these files don't know are missing.
                if (mContainer->FieldReadGetCount() > 0)
                    ReadPropertyValue(property, property.GetPropertyDataType().GetType());
            });
        }
    };
    bool isRead = false;
    InBlock(*mContainer, "Properties", [&] {
        isRead = mContainer->FieldReadI("Version") >= kFirstVersion;
        if (!isRead) return;
        readAll(object->RootProperty);
        const FbxNodeAttribute* attribute = object->GetSrcObject<FbxNodeAttribute>();
        // A node's block can also hold the values of its attribute, so the attribute has to be on
        // the node by now. The comparison keeps an object from being read twice when it is found
        // as its own attribute.
        if (attribute && attribute != object) readAll(attribute->RootProperty);
    });
    return isRead;
}

// -- Nodes --

void FbxReaderFbx5_Impl::ReadNode(FbxNode& node) {
    // A record without a version counts as 100.
    node.mNeedsInheritTypeFix = mContainer->FieldReadI("Version", 100) < kFbx7NodeVersion;
    // Only "True", in upper or lower case, hides the node; any other text leaves it visible.
    const bool isVisible = FbxString(mContainer->FieldReadS("Hidden")).CompareNoCase("True") != 0;
    node.SetVisibility(isVisible);
    node.Show.Set(isVisible);
    ReadNodeShading(&node);
    ReadNodeCullingType(&node);
    ReadNodeTarget(&node);
    // Notes the name together with the node instead of searching at once, because the node it
    // names may not have been read yet.
    const auto readLink = [&](const char* record, std::vector<std::pair<std::string, FbxNode*>>& links) {
        InRecord(*mContainer, record, [&] {
            links.emplace_back(FbxObject::StripPrefix(mContainer->FieldReadS()).Buffer(), &node);
        });
    };
    readLink("LookAtModel", mTargets);
    readLink("UpVectorModel", mUpNodes);
    ReadNodeChildrenName(node);
    // Must come before ReadProperties below, which also fills the attribute it finds on the node.
    ReadNodeAttribute(node);
    // The two layouts work in opposite directions. The older one reads limits and pivots from
    // blocks of their own and then copies them to the properties; the newer one reads the
    // properties and derives limits and pivots from them. Either update has to follow all the
    // reads it depends on.
    if (mContainer->IsBeforeVersion6()) {
        ReadUserProperties(node);
        ReadNodeLimits(node);
        if (GetOption("Pivot", true)) ReadNodePivots(node);
        node.UpdatePropertiesFromPivotsAndLimits();
    } else {
        // The node's block stands behind that of its attribute, or is the only one and serves both.
        mContainer->FieldReadResetPosition();
        // The reset makes blocks that the attribute's reader used up available again. The loop
        // then passes over all but the last: with two blocks it runs once and ReadProperties gets
        // the second, with one it doesn't run at all.
        for (int i = 1; i < mContainer->FieldGetInstanceCount("Properties"); ++i)
            InRecord(*mContainer, "Properties", [] {});
        ReadProperties(&node);
        node.UpdatePivotsAndLimitsFromProperties();
    }
    ReadNodeDefaultAttributes(node);
}

// One record holds all the names in a row. The list ends with the record or at the first empty
// name, and only names are kept, as the children themselves may not exist yet.
void FbxReaderFbx5_Impl::ReadNodeChildrenName(FbxNode& node) {
    InRecord(*mContainer, "Children", [&] {
        while (mContainer->FieldReadGetRemain() > 0) {
            const FbxString name = FbxObject::StripPrefix(mContainer->FieldReadS());
            if (name.IsEmpty()) return;
            node.AddChildName(name);
        }
    });
}

// -- Limits and pivots --

namespace {

// Each axis has a record of its own, its name built from the kind, the axis and the ending. A
// missing one gives the neutral value of the kind, and the fourth component stays as constructed.
FbxVector4 ReadLimitVector(FbxIO& io, const Fbx5LimitKind& kind, const char* ending) {
    FbxVector4 vector;
    for (int axis = 0; axis < 3; ++axis)
        vector[axis] = io.FieldReadD(Fbx5LimitRecord(kind, axis, ending), kind.mNeutral);
    return vector;
}

// An axis with neither a least nor a greatest value is free, whatever the default says.
void ReadLimitSides(FbxIO& io, const Fbx5LimitKind& kind, FbxLimits& limits) {
    // Has to be asked before SetMinActive and SetMaxActive at the end overwrite the answer.
    const bool isEnabled = limits.GetAnyMinMaxActive();
    FbxDouble3 least = limits.GetMin(), greatest = limits.GetMax();
    bool hasLeast[3], hasGreatest[3];
    for (int axis = 0; axis < 3; ++axis) {
        const FbxString minRecord = Fbx5LimitRecord(kind, axis, "Min");
        const FbxString maxRecord = Fbx5LimitRecord(kind, axis, "Max");
        // One record is enough to make the axis limited, and the other side then reads as neutral.
        // With a "Min" of -45 and no "Max", least becomes -45 and greatest becomes kind.mNeutral.
        // With neither, both keep what the limits had, but neither side is switched on.
        const bool isLimited =
            io.FieldGetInstanceCount(minRecord) > 0 || io.FieldGetInstanceCount(maxRecord) > 0;
        if (isLimited) {
            least[axis] = io.FieldReadD(minRecord, kind.mNeutral);
            greatest[axis] = io.FieldReadD(maxRecord, kind.mNeutral);
        }
        // Must be decided before the free values are replaced below. A least value of
        // -kFbx5FreeSide means no limit; once it has become the neutral value, it would look like
        // a real one and be switched on.
        hasLeast[axis] = isEnabled && isLimited && least[axis] > -kFbx5FreeSide;
        hasGreatest[axis] = isEnabled && isLimited && greatest[axis] < kFbx5FreeSide;
        // Whoever switches a free side on doesn't start from there.
        if (least[axis] <= -kFbx5FreeSide) least[axis] = kind.mNeutral;
        if (greatest[axis] >= kFbx5FreeSide) greatest[axis] = kind.mNeutral;
    }
    limits.SetMin(least);
    limits.SetMax(greatest);
    limits.SetMinActive(hasLeast[0], hasLeast[1], hasLeast[2]);
    limits.SetMaxActive(hasGreatest[0], hasGreatest[1], hasGreatest[2]);
}

struct PivotVector {
    const char* mRecord;
    void (FbxNode::*mSet)(FbxNode::EPivotSet, const FbxVector4&);
};
// The names don't match throughout: the record "TranslationOffset" holds what the node calls its
// rotation offset.
constexpr PivotVector kPivotVectors[] = {
    {"TranslationOffset", &FbxNode::SetRotationOffset}, {"RotationPivot", &FbxNode::SetRotationPivot},
    {"PreRotation", &FbxNode::SetPreRotation},          {"PostRotation", &FbxNode::SetPostRotation},
    {"ScalingPivot", &FbxNode::SetScalingPivot},
};

}  // namespace

// Reads in two rounds, the automatic marks first and the actual limits after them, and works
// through limits and the node's own FbxLimits objects, which ReadNode copies to the properties
// afterwards.
void FbxReaderFbx5_Impl::ReadNodeLimits(FbxNode& node) {
    FbxLimitsUtilities limits(&node);
    InBlock(*mContainer, "Limits", [&] {
        // Counts the "Auto" records found. If the block has no more fields than that, say 3 fields
        // and 3 marks, the function stops there. Going on would read each missing record as its
        // default and overwrite the node's limits with those.
        int marks = 0;
        for (const Fbx5LimitKind& kind : kFbx5LimitKinds) {
            marks += InRecord(*mContainer, FbxString(kind.mLetter) + "Auto", [&] {
                // Only a 0 changes anything; any other number leaves the setting as it was.
                if (mContainer->FieldReadI() == 0) limits.SetAuto(kind.mType, false);
            });
        }
        // Most nodes have nothing else here.
        if (mContainer->FieldGetCount() == marks) return;
        for (const Fbx5LimitKind& kind : kFbx5LimitKinds) {
            // Comes before ReadLimitSides, which asks the limits whether they are active before it
            // switches single sides on.
            limits.SetEnable(kind.mType, mContainer->FieldReadI(FbxString(kind.mLetter) + "Enable") != 0);
            limits.SetDefault(kind.mType, ReadLimitVector(*mContainer, kind, "Default"));
            ReadLimitSides(*mContainer, kind, (node.*kind.mLimits)());
        }
        // Every number other than the spherical one becomes Euler, so no unknown value gets
        // through.
        limits.SetRotationType(mContainer->FieldReadI("RType", FbxLimitsUtilities::eEuler) ==
                                       FbxLimitsUtilities::eSpheric
                                   ? FbxLimitsUtilities::eSpheric
                                   : FbxLimitsUtilities::eEuler);
        // The table is indexed with the enum, so the rotation's entry must stay at the position
        // eRotation.
        limits.SetRotationAxis(
            ReadLimitVector(*mContainer, kFbx5LimitKinds[FbxLimitsUtilities::eRotation], "Axis"));
    });
}

// The block "Package" fills the source set and "File" the destination set. Whatever a block leaves
// out, be it the state or one of the vectors, keeps the node's value.
void FbxReaderFbx5_Impl::ReadNodePivots(FbxNode& node) {
    const auto readSet = [&](const char* record, FbxNode::EPivotSet set) {
        InBlock(*mContainer, record, [&] {
            InRecord(*mContainer, "PivotEnabled", [&] {
                node.SetPivotState(set,
                                   mContainer->FieldReadI() != 0 ? FbxNode::eEnabled : FbxNode::eDisabled);
            });
            for (const PivotVector& row : kPivotVectors) {
                InRecord(*mContainer, row.mRecord, [&] {
                    FbxVector4 vector;
                    // Fills three components only; the fourth stays as the constructor left it.
                    mContainer->FieldRead3D(vector.Buffer());
                    (node.*row.mSet)(set, vector);
                });
            }
        });
    };
    InBlock(*mContainer, "Pivots", [&] {
        readSet("Package", FbxNode::eSourcePivot);
        readSet("File", FbxNode::eDestinationPivot);
    });
}

// -- User properties --

void FbxReaderFbx5_Impl::ReadUserProperties(FbxNode& node) {
    // Picks the read call by the property's type, since the field must be read as what it holds.
    // For types not listed, the property keeps the value it was created with.
    const auto readValue = [this](FbxProperty& property) {
        switch (property.GetPropertyDataType().GetType()) {
            case eFbxBool:
                property.Set(mContainer->FieldReadB());
                break;
            case eFbxInt:
                property.Set(mContainer->FieldReadI());
                break;
            case eFbxFloat:
            case eFbxDouble:
                property.Set(mContainer->FieldReadD());
                break;
            case eFbxDouble3:
            case eFbxDouble4: {
                // The file has three numbers for either type, and the fourth is 1: the values 1,
                // 2, 3 are set as (1, 2, 3, 1).
                FbxDouble4 value(0.0, 0.0, 0.0, 1.0);
                mContainer->FieldRead3D(value.Buffer());
                property.Set(value);
                break;
            }
            default:
                break;
        }
    };
    // Handles one block. An early return gives up this property only, and the next "UserProperty"
    // record is still read.
    const auto readProperty = [&] {
        FbxString name = mContainer->FieldReadS("Name", "UserProp");
        const FbxString type = mContainer->FieldReadS("Type");
        const FbxString label = mContainer->FieldReadS("Label");
        const FbxDataType dataType = mManager.GetDataTypeFromName(type);
        // It could hold no value, and the next save would lose its keys.
        if (!dataType.Valid()) return;
        // The type becomes part of the name, so "Speed" of type "Number" turns into "Speed
        // (Number)", while a vector keeps its plain name. Two properties that differ only in type
        // thus get different names. The data type was looked up before this, with the bare type.
        if (type.CompareNoCase("Vector") != 0) name += " (" + type + ")";
        FbxProperty property = FbxProperty::Create(&node, dataType, name, label);
        if (!property.IsValid()) return;
        property.ModifyFlag(
            FbxPropertyFlags::eUserDefined | FbxPropertyFlags::eAnimatable | FbxPropertyFlags::eImported,
            true);
        InRecord(*mContainer, "Value", [&] { readValue(property); });
        // The limits are read as doubles whatever the type of the property. A missing record sets
        // no limit on that side.
        InRecord(*mContainer, "Min", [&] { property.SetMinLimit(mContainer->FieldReadD()); });
        InRecord(*mContainer, "Max", [&] { property.SetMaxLimit(mContainer->FieldReadD()); });
    };
    InRecords(*mContainer, "UserProperty", [&] { InBlock(*mContainer, readProperty); });
}

}  // namespace fbxsdk
