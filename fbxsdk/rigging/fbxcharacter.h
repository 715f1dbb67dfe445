// A humanoid or quadruped rig, described for a full-body solver: which nodes of the scene stand for which of
// the 241 nodes of a character, with the offsets between them; the solver's settings; and a control set. A
// character can take its movement from another one or from a control set's plug.
//
// A character owns its links and its control set, but no node. Each linked node is a source of the link's
// property and knows about the link, so that either may end first. One thread at a time.
#pragma once

#include <array>

#include "fbxsdk/base/fbxheapcontainers.h"
#include "fbxsdk/rigging/fbxcharacterlink.h"
#include "fbxsdk/rigging/fbxcharacternodes.h"
#include "fbxsdk/rigging/fbxconstraint.h"
#include "fbxsdk/rigging/fbxcontrolset.h"

namespace fbxsdk {

class FbxCharacter : public FbxConstraint, public FbxCharacterNodes {
    FBX_OBJECT(FbxCharacter, FbxConstraint);

public:
    enum EInputType : int { eCharacterInput = 1, ePlugInput = 2, eNoInput = 4 };

    // ---- The values of the settings
    enum EPostureMode : int { eBiped, eQuadruped };
    enum EOffAutoUser : int { eOff, eOffAuto, eOffUser };
    enum EAutoUser : int { eAuto, eUser };
    enum ERollExtractionMode : int { eRelativeRoll, eAbsoluteRoll };
    enum EFloorPivot : int { ePivotAuto, ePivotAnkle, ePivotToes };
    enum EFootContactType : int { eFootNormal, eFootAnkle, eFootToeBase, eFootHoof };
    enum EHandContactType : int { eHandNormal, eHandWrist, eHandFingerBase, eHandHoof };
    enum EFingerContactMode : int { eSticky, eSpread, eStickyAndSpread };
    enum EContactBehaviour : int { eNeverSync, eSyncOnKey, eAlwaysSync };
    enum EHipsTranslationMode : int { eWorldRigid, eBodyRigid };

    // What a solver's number counts.
    enum EPropertyUnit : int { eNoUnit, ePercent, eSeconds, eCentimeters, eDegrees, eSetting, eNumber };

    EType GetConstraintType() const override { return eCharacter; }
    FbxStringList GetTypeFlags() const override;

    // Empties the name, every link and the control set.
    void Reset();

    // ---- Links
    // Binds the node and takes over the values; the link's property follows with `updateProperty`. False for
    // an id out of range.
    bool SetCharacterLink(ENodeId id, const FbxCharacterLink& link, bool updateProperty = true);
    // False for an id out of range and for a link with neither node nor template name.
    bool GetCharacterLink(ENodeId id, FbxCharacterLink* link = nullptr) const;
    // The link itself, for offsets and names: its node is changed through SetCharacterLink only. It stays
    // where it is as long as the character. Null for an id out of range.
    FbxCharacterLink* GetCharacterLinkPtr(ENodeId id);

    // ---- Input and controls
    // Does nothing for null, and when the object isn't of the type's class.
    void SetInput(EInputType type, FbxObject* object);
    EInputType GetInputType() const;
    FbxObject* GetInputObject() const { return SourceObject.Get(); }
    FbxControlSet& GetControlSet() { return mControlSet; }
    const FbxControlSet& GetControlSet() const { return mControlSet; }

    // ---- Old versions, which stored four rolls the other way round
    int GetVersion() const { return mVersion; }
    void SetVersion(int version) { mVersion = version; }
    bool IsLegacy() const { return mVersion < kFirstVersionOfToday; }
    // Turns a property's value and all its keys into the rest to 100, or a switch over. False for an invalid
    // one.
    bool InverseProperty(FbxProperty property);
    std::array<FbxProperty, 4> GetLegacyRolls() const;
    // Before and after the character is written for an old version; and after it was read.
    bool SetValuesForLegacySave(int version);
    void RestoreValuesFromLegacySave();
    void SetValuesFromLegacyLoad() { RestoreValuesFromLegacySave(); }

    // ---- The solver's own names for the settings, in the order in which old files list them
    static int GetPropertyInfoCount();
    // The row must be below the count. Either name can be null.
    static void GetPropertyInfo(const char*& propertyName, const char*& modeName, EPropertyUnit& unit,
                                int& component, const char*& solverName, const char*& solverModeName,
                                int row);
    // Leaves everything alone for an unknown name.
    static void GetFbxCharacterPropertyFromHIKProperty(const char*& propertyName, const char*& modeName,
                                                       EPropertyUnit& unit, int& component,
                                                       const char* solverName);

    // ---- Copies
    // Takes over everything but nodes.
    FbxObject& Copy(const FbxObject& other) override;
    // The control set of a deep clone holds clones of the nodes, the links hold none until they are
    // connected.
    FbxObject* Clone(ECloneType type = eDeepClone, FbxObject* container = nullptr,
                     void* set = nullptr) const override;
    bool ConnectNotify(const FbxConnectEvent& event) override;

    // The settings, in the order in which they are declared.

#define FBX_CHARACTER_PROPERTY(type, name, value, flags) FbxPropertyT<type> name;
#include "fbxsdk/rigging/fbxcharacterproperties.inc"
#undef FBX_CHARACTER_PROPERTY

protected:
    void Construct(const FbxObject* from) override;
    void ConstructProperties(bool forceSet) override;
    void Destruct(bool recursive) override;

private:
    friend class FbxNode;
    static constexpr int kFirstVersionOfToday = 460;
    static constexpr int kVersion = 201650;

    FbxProperty GetLinkProperty(ENodeId id) const;
    void ReleaseNodes();
    // A node ends: the place that its link names is empty from now on.
    void ForgetNode(const FbxNode::LinkToCharacter& link);
    // A link follows the property that refers to its node.
    void FollowLinkProperty(const FbxProperty& property, FbxNode* node);
    // The object was taken off the property: another node that is still there takes its place.
    void LeaveLink(const FbxProperty& property, const FbxObject& object);
    bool Invert(FbxProperty property, bool withValue);
    bool InvertLegacyRolls();

    int mVersion = kVersion;
    // Those that were ever asked for. Each stays where it is.
    FbxHeapMap<int, FbxCharacterLink> mLinks;
    FbxProperty mFirstLinkProperty;
    FbxControlSet mControlSet{*this};
};

}  // namespace fbxsdk
