// The element of the scene graph: an object that carries the local transform of one item as animatable
// properties, hangs under one parent node, has any number of children, and gets its meaning from the node
// attributes attached to it.
//
// Parent, children, attributes and targets are connections, not members: a child or an attribute is a source
// object of the node. A node owns its pivot records and child names only. One thread at a time.
#pragma once

#include <memory>
#include <string_view>

#include "fbxsdk/base/fbxalloc.h"
#include "fbxsdk/base/fbxanswer.h"
#include "fbxsdk/base/fbxarray.h"
#include "fbxsdk/base/fbxheapcontainers.h"
#include "fbxsdk/base/fbxstatus.h"
#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/base/fbxstringlist.h"
#include "fbxsdk/base/fbxtime.h"
#include "fbxsdk/base/fbxtransform.h"
#include "fbxsdk/base/fbxvector4.h"
#include "fbxsdk/base/fwd.h"
#include "fbxsdk/objects/fbxobject.h"
#include "fbxsdk/objects/fbxpropertyt.h"

namespace fbxsdk {

class FbxNode : public FbxObject {
    FBX_OBJECT(FbxNode, FbxObject);

public:
    // Set 0 is the one that evaluation uses; set 1 is the other side of a pivot conversion.
    enum EPivotSet : int { eSourcePivot = 0, eDestinationPivot = 1 };

    // Whether a pivot conversion takes a set into account.
    enum EPivotState : int { eEnabled = 0, eDisabled = 1 };

    // Files store the modes above 0 as the letter that ends their name.
    enum EShadingMode : int {
        eShadingNone = 0,
        eShadingW = 1,
        eShadingF = 2,
        eShadingY = 3,
        eShadingT = 4,
        eShadingU = 5
    };

    enum ECullingType : int { eCullingOff = 0, eCullingOnCCW = 1, eCullingOnCW = 2 };

    // The values of one pivot set. Vectors that were never stored read as their defaults.
    class Pivot {
    public:
        enum EVector : int {
            eRotationOffset,
            eRotationPivot,
            ePreRotation,
            ePostRotation,
            eScalingOffset,
            eScalingPivot,
            eGeometricTranslation,
            eGeometricRotation,
            eGeometricScaling,
            eVectorCount
        };

        static const FbxVector4 sZeroVector;  // (0, 0, 0, 1)
        static const FbxVector4 sOneVector;   // (1, 1, 1, 1)

        // The value that a vector has while it is not stored.
        static const FbxVector4& DefaultOf(EVector which);

        const FbxVector4& Get(EVector which) const;
        void Set(EVector which, const FbxVector4& value);
        // Forgets every stored value.
        void Reset();

        FbxEuler::EOrder mRotationOrder = FbxEuler::eEulerXYZ;
        bool mRotationSpaceForLimitOnly = false;
        EFbxQuatInterpMode mQuaternionInterpolation = eQuatInterpOff;

    private:
        FbxVector4 mVectors[eVectorCount];
        std::uint32_t mStored = 0;  // one bit for each vector
    };

    // Both pivot sets of a node. A set gets its record on its first write of a non-default value.
    class Pivots {
    public:
        static const Pivot smDefaultPivot;  // stands in for a set without record

        // The set's record, or the shared default one.
        const Pivot& Get(EPivotSet set) const;
        // The set's record, created when needed; the set is no longer default.
        Pivot& GetForWrite(EPivotSet set);
        bool IsDefault(EPivotSet set) const { return mIsDefault[set]; }
        bool HasRecord(EPivotSet set) const { return mPivots[set] != nullptr; }
        EPivotState GetState(EPivotSet set) const { return mStates[set]; }
        void SetState(EPivotSet set, EPivotState state) { mStates[set] = state; }
        // Resets the set's record in place, when it has one.
        void ResetRecord(EPivotSet set);
        // Both sets read as on a new node; their records stay allocated.
        void Reset();

    private:
        std::unique_ptr<Pivot, FbxDeleter<Pivot>> mPivots[2];
        EPivotState mStates[2] = {eDisabled, eDisabled};
        bool mIsDefault[2] = {true, true};
    };

    // Hierarchy.

    // The node above this one, or null.
    FbxNode* GetParent();
    const FbxNode* GetParent() const;
    // Makes the node the last child of this one, taking it from its former parent. False for null, for this
    // node itself and for a node above it. A node of another scene stays a member there, and files of this
    // one lack it: add what FbxCloneManager::Clone makes of it here.
    bool AddChild(FbxNode* node);
    // Detaches the node from this one and returns it; null for null.
    FbxNode* RemoveChild(FbxNode* node);
    // The number of direct children, or of all nodes below this one.
    int GetChildCount(bool recursive = false) const;
    // The child at that position, or null.
    FbxNode* GetChild(int index);
    const FbxNode* GetChild(int index) const;
    // The first child of that name, each child's own subtree searched before the next child when recursive.
    // With initial true the names that the children were created with are compared.
    FbxNode* FindChild(const char* name, bool recursive = true, bool initial = false);

    // Names of children that a file lists before the children exist.
    void AddChildName(const char* name);
    char* GetChildName(unsigned int index) const;
    int GetChildNameCount() const;

    // Visibility, shading and description.

    void SetVisibility(bool visible);
    // What `Visibility` says: neither `Show` nor the nodes above count.
    bool GetVisibility() const;
    void SetShadingMode(EShadingMode mode) { mShadingMode = mode; }
    EShadingMode GetShadingMode() const { return mShadingMode; }
    // The type name of the default attribute, or "Null".
    const char* GetTypeName() const override;
    // The type flags of the default attribute, or "Null".
    FbxStringList GetTypeFlags() const override;
    // Both pivot sets read as on a new node afterwards; properties stay. The node stays in its place, but
    // files lose the pivots, so that it jumps at the next load: ResetPivotSet moves it at once.
    void Reset();
    // All values, locks, pivots and limits and the selection are those of a new node afterwards, and
    // properties that its class lacks are gone. Name, parent, children and attributes stay.
    void RestoreDefaults();

    // Attributes. The default one is at the position that "DefaultAttributeIndex" holds.

    int GetNodeAttributeCount() const;
    FbxNodeAttribute* GetNodeAttributeByIndex(int index);
    const FbxNodeAttribute* GetNodeAttributeByIndex(int index) const;
    // The highest position that holds the attribute, or -1.
    int GetNodeAttributeIndex(const FbxNodeAttribute* attribute, FbxStatus* status = nullptr) const;
    int GetDefaultNodeAttributeIndex() const;
    // False when the index names no attribute.
    bool SetDefaultNodeAttributeIndex(int index, FbxStatus* status = nullptr);
    FbxNodeAttribute* GetNodeAttribute();
    const FbxNodeAttribute* GetNodeAttribute() const;
    // Makes the attribute the default one; one that was not attached yet replaces all others. Returns the
    // former default attribute, detached and alive, or null.
    FbxNodeAttribute* SetNodeAttribute(FbxNodeAttribute* attribute);
    // Attaches the attribute behind the others. False for null and for one already attached.
    bool AddNodeAttribute(FbxNodeAttribute* attribute, FbxStatus* status = nullptr);
    // Detaches the attribute and returns it, alive; null when it was not attached.
    FbxNodeAttribute* RemoveNodeAttribute(FbxNodeAttribute* attribute);
    FbxNodeAttribute* RemoveNodeAttributeByIndex(int index);

    // The default attribute when it is of that kind, else null.
    FbxNull* GetNull();
    FbxMarker* GetMarker();
    FbxSkeleton* GetSkeleton();
    FbxCamera* GetCamera();
    const FbxCamera* GetCamera() const;
    FbxCameraStereo* GetCameraStereo();
    FbxCameraSwitcher* GetCameraSwitcher();
    FbxLight* GetLight();
    const FbxLight* GetLight() const;
    FbxOpticalReference* GetOpticalReference();
    FbxLODGroup* GetLodGroup();
    FbxCachedEffect* GetCachedEffect();
    // The default attribute when it is a geometry.
    FbxGeometry* GetGeometry();
    // The default attribute when it is of that kind, else the first one that is.
    FbxMesh* GetMesh();
    FbxNurbs* GetNurbs();
    FbxNurbsSurface* GetNurbsSurface();
    FbxTrimNurbsSurface* GetTrimNurbsSurface();
    FbxNurbsCurve* GetNurbsCurve();
    FbxPatch* GetPatch();
    FbxSubDiv* GetSubdiv();
    FbxLine* GetLine();

    // Materials: those connected to the node. Their order gives the indices that its geometry uses.

    // Connects the material behind the others and returns the last index. Files of this scene lack one of
    // another document, such as a library: add what FbxLibrary::CloneAsset makes of it.
    int AddMaterial(FbxSurfaceMaterial* material);
    // Detaches one link of the material; false when there is none. Those behind it move up, and one added
    // afterwards stands last, so that polygons change colours: to exchange a material, take off all and add
    // them in order.
    bool RemoveMaterial(FbxSurfaceMaterial* material);
    void RemoveAllMaterials();
    int GetMaterialCount() const;
    // Null for a bad index. Whoever needs all of them asks GetSrcObjects once.
    FbxSurfaceMaterial* GetMaterial(int index) const;
    // The first material of exactly that name, or -1.
    int GetMaterialIndex(const char* name) const;

    // Targets: the nodes that this one looks at and turns its up side to; null clears them.

    void SetTarget(FbxNode* target);
    FbxNode* GetTarget() const;
    void SetPostTargetRotation(const FbxVector4& rotation);
    FbxVector4 GetPostTargetRotation() const { return mPostTargetRotation; }
    void SetTargetUp(FbxNode* target);
    FbxNode* GetTargetUp() const;
    void SetTargetUpVector(const FbxVector4& vector) { mTargetUpVector = vector; }
    FbxVector4 GetTargetUpVector() const { return mTargetUpVector; }

    // Characters that use the node. These links belong to the characters and their control sets, which add
    // and remove them. An index is that of a node of the character, or of an effector of its control set.

    enum ECharacterLinkType : int {
        eCharacterLink = 0,
        eControlSetLink = 1,
        eControlSetEffector = 2,
        eControlSetEffectorAux = 3  // the sub-index is the auxiliary set's id less one
    };
    struct LinkToCharacter {
        FbxCharacter* mCharacter;
        ECharacterLinkType mType;
        int mIndex;
        int mSubIndex;
    };
    int GetCharacterLinkCount() const;
    // False for a bad index and for a null output.
    bool GetCharacterLink(int index, FbxCharacter** character, int* type, int* linkIndex,
                          int* subIndex) const;
    // These answer the link's position, or -1 when there is no such link.
    int FindCharacterLink(const FbxCharacter* character, ECharacterLinkType type, int index,
                          int subIndex) const;
    int AddCharacterLink(FbxCharacter* character, ECharacterLinkType type, int index, int subIndex);
    int RemoveCharacterLink(const FbxCharacter* character, ECharacterLinkType type, int index, int subIndex);

    // Copying.

    // Takes over name, values, pivot sets and transform of another node, but nothing that is connected to it.
    FbxObject& Copy(const FbxObject& source) override;
    // A clone with clones of the attributes and targets, but without scene, children, materials and
    // animation; null when it can't be made.
    FbxNode* DeepCloneWithNodeAttributes();

    // The values of a pivot set. Rotations are Euler angles in degrees. Rotation order, pre- and
    // post-rotation have no effect before SetRotationActive(true).

    void SetPivotState(EPivotSet set, EPivotState state);
    void GetPivotState(EPivotSet set, EPivotState& state) const;
    void SetRotationOffset(EPivotSet set, const FbxVector4& value);
    const FbxVector4& GetRotationOffset(EPivotSet set) const;
    void SetRotationPivot(EPivotSet set, const FbxVector4& value);
    const FbxVector4& GetRotationPivot(EPivotSet set) const;
    void SetPreRotation(EPivotSet set, const FbxVector4& value);
    const FbxVector4& GetPreRotation(EPivotSet set) const;
    void SetPostRotation(EPivotSet set, const FbxVector4& value);
    const FbxVector4& GetPostRotation(EPivotSet set) const;
    void SetScalingOffset(EPivotSet set, const FbxVector4& value);
    const FbxVector4& GetScalingOffset(EPivotSet set) const;
    void SetScalingPivot(EPivotSet set, const FbxVector4& value);
    const FbxVector4& GetScalingPivot(EPivotSet set) const;
    void SetGeometricTranslation(EPivotSet set, const FbxVector4& value);
    FbxVector4 GetGeometricTranslation(EPivotSet set) const;
    void SetGeometricRotation(EPivotSet set, const FbxVector4& value);
    FbxVector4 GetGeometricRotation(EPivotSet set) const;
    void SetGeometricScaling(EPivotSet set, const FbxVector4& value);
    FbxVector4 GetGeometricScaling(EPivotSet set) const;
    void SetRotationOrder(EPivotSet set, FbxEuler::EOrder order);
    void GetRotationOrder(EPivotSet set, FbxEuler::EOrder& order) const;
    // For set 0 this writes the "QuaternionInterpolate" property too. Curves that are there follow at
    // UpdateRotationCurvesInterpolation.
    void SetQuaternionInterpolation(EPivotSet set, EFbxQuatInterpMode mode);
    EFbxQuatInterpMode GetQuaternionInterpolation(EPivotSet set) const;
    void SetUseRotationSpaceForLimitOnly(EPivotSet set, bool limitOnly);
    bool GetUseRotationSpaceForLimitOnly(EPivotSet set) const;

    // Values of the whole node.

    void SetTransformationInheritType(FbxTransform::EInheritType type);
    void GetTransformationInheritType(FbxTransform::EInheritType& type) const;
    // Whether the parent's local scaling doesn't reach the node's own space.
    bool IgnoresParentScaling() const;
    // Switches the rotation limits, and with them rotation order, pre- and post-rotation: without limits a
    // joint loses its orientation, too.
    void SetRotationActive(bool active);
    // Writes the property alone; the next save overwrites it from the limits.
    void SetRotationActiveProperty(bool active);
    bool GetRotationActive() const;
    void SetRotationStiffness(const FbxVector4& value);
    FbxVector4 GetRotationStiffness() const;
    void SetMinDampRange(const FbxVector4& value);
    FbxVector4 GetMinDampRange() const;
    void SetMaxDampRange(const FbxVector4& value);
    FbxVector4 GetMaxDampRange() const;
    void SetMinDampStrength(const FbxVector4& value);
    FbxVector4 GetMinDampStrength() const;
    void SetMaxDampStrength(const FbxVector4& value);
    FbxVector4 GetMaxDampStrength() const;
    void SetPreferedAngle(const FbxVector4& value);
    FbxVector4 GetPreferedAngle() const;
    FbxLimits& GetTranslationLimits();
    FbxLimits& GetRotationLimits();
    FbxLimits& GetScalingLimits();
    // The transform that evaluation reads: the values of pivot set 0, the inherit type and the limits.
    // Evaluators hear of a change made through these references when it comes before the next evaluation. It
    // is made on first use, since most nodes of a large scene never need one.
    FbxTransform& GetTransform();
    const FbxTransform& GetTransform() const;
    Pivots& GetPivots() { return mPivots; }

    // For evaluators. They leave the transform as it is, and what they work out goes stale with the answer
    // that stands for the node's own values.
    FbxTransform& GetTransformToEvaluate();
    FbxAnswer& GetValuesToEvaluate();
    // To be called when anything has changed that the node's place depends on, other nodes apart. Costs
    // nothing while nobody has asked for it.
    void FlushEvaluation() {
        if (mEvaluatedValues) mEvaluatedValues->mAnswer.MarkStale();
    }

    // Whether the property says what the class does, since the node was never given a largest scaling. In
    // files it is 0 then, as in the limits.
    bool LeavesScalingMax() const;
    // Writes pivot set 0 and the limits into the properties: needed before the properties are saved, which
    // does it silently, since a save is no edit.
    void UpdatePropertiesFromPivotsAndLimits(bool isSilent = false);
    // Loads pivot set 0 and the limits from the properties: needed after the properties were read.
    void UpdatePivotsAndLimitsFromProperties();
    // Hands the quaternion mode to the rotation curves that exist already.
    void UpdateRotationCurvesInterpolation();
    // Loads the transform from a pivot set, for as long as an evaluator needs it.
    void PivotSetToMBTransform(EPivotSet set);

    // Pivot conversion: brings the animation, the values and the geometry of this node and of those below
    // into a form in which another pivot set gives the same transforms. A set counts only while it is
    // enabled. A vertex cache isn't moved along with a geometric translation.

    // Converts one stack, or all of them for null, by samples at the frame rate. False, with nothing changed,
    // without a scene, at a rate that isn't above 0, and when there would be too many keys.
    bool ConvertPivotAnimationRecursive(FbxAnimStack* stack, EPivotSet target, double frameRate,
                                        bool keyReduce = true);
    // The same for all that set 0 holds; both sets have default values afterwards. `noCentring`: leaves the
    // rotation pivots to the curves, which then have to be sampled.
    bool ResetPivotSetAndConvertAnimation(double frameRate = 30.0, bool keyReduce = false,
                                          bool noCentring = true, bool resetLimits = false);
    // Moves the rotation pivots of set 0 into the offsets; nothing moves. The offset comes from the parent.
    void SetRotationPivotAsCenterRecursive(const FbxVector4& parentOffset = FbxVector4(0.0, 0.0, 0.0, 0.0));
    // Gives a set default values, here and below.
    void ResetPivotSet(EPivotSet set);
    // Switches off and clears all limits of the node and of those below.
    static void ResetLimitsRecursive(FbxNode* node);

    // Evaluation. The infinite time gives the static pose. The references belong to the evaluator and stay
    // valid until its next evaluation: copy an answer before the next question.

    // The scene's evaluator, or the manager's default one.
    FbxAnimEvaluator* GetAnimationEvaluator() const;
    FbxAMatrix& EvaluateGlobalTransform(FbxTime time = FbxTime(FbxTime::kInfinite),
                                        EPivotSet set = eSourcePivot, bool applyTarget = false,
                                        bool forceEvaluation = false);
    FbxAMatrix& EvaluateLocalTransform(FbxTime time = FbxTime(FbxTime::kInfinite),
                                       EPivotSet set = eSourcePivot, bool applyTarget = false,
                                       bool forceEvaluation = false);
    FbxVector4& EvaluateLocalTranslation(FbxTime time = FbxTime(FbxTime::kInfinite),
                                         EPivotSet set = eSourcePivot, bool applyTarget = false,
                                         bool forceEvaluation = false);
    FbxVector4& EvaluateLocalRotation(FbxTime time = FbxTime(FbxTime::kInfinite),
                                      EPivotSet set = eSourcePivot, bool applyTarget = false,
                                      bool forceEvaluation = false);
    FbxVector4& EvaluateLocalScaling(FbxTime time = FbxTime(FbxTime::kInfinite), EPivotSet set = eSourcePivot,
                                     bool applyTarget = false, bool forceEvaluation = false);
    // The box around the node's meshes, with what deforms them but for vertex caches. False without a mesh.
    bool EvaluateGlobalBoundingBoxMinMaxCenter(FbxVector4& min, FbxVector4& max, FbxVector4& center,
                                               const FbxTime& time = FbxTime(FbxTime::kInfinite));
    // Where a ray first meets one of the node's triangle meshes.
    bool EvaluateRayIntersectionPoint(FbxVector4& point, const FbxVector4& origin,
                                      const FbxVector4& direction, bool cullBackFaces = false,
                                      const FbxTime& time = FbxTime(FbxTime::kInfinite));
    // The time span of the keys of this node, its default attribute and the nodes below in one layer of the
    // stack (null: the scene's first one). False, with an empty span, when there are none.
    bool GetAnimationInterval(FbxTimeSpan& span, FbxAnimStack* stack = nullptr, int layerIndex = 0);
    // The same for a given layer, adding to the span.
    bool GetAnimationIntervalRecursive(FbxTimeSpan& span, FbxAnimLayer* layer);

    // Properties, in the order in which they are declared.

    FbxPropertyT<EFbxQuatInterpMode> QuaternionInterpolate;
    FbxPropertyT<FbxDouble3> RotationOffset;
    FbxPropertyT<FbxDouble3> RotationPivot;
    FbxPropertyT<FbxDouble3> ScalingOffset;
    FbxPropertyT<FbxDouble3> ScalingPivot;
    FbxPropertyT<bool> TranslationActive;
    FbxPropertyT<FbxDouble3> TranslationMin;
    FbxPropertyT<FbxDouble3> TranslationMax;
    FbxPropertyT<bool> TranslationMinX;
    FbxPropertyT<bool> TranslationMinY;
    FbxPropertyT<bool> TranslationMinZ;
    FbxPropertyT<bool> TranslationMaxX;
    FbxPropertyT<bool> TranslationMaxY;
    FbxPropertyT<bool> TranslationMaxZ;
    FbxPropertyT<FbxEuler::EOrder> RotationOrder;
    FbxPropertyT<bool> RotationSpaceForLimitOnly;
    FbxPropertyT<double> RotationStiffnessX;
    FbxPropertyT<double> RotationStiffnessY;
    FbxPropertyT<double> RotationStiffnessZ;
    FbxPropertyT<double> AxisLen;
    FbxPropertyT<FbxDouble3> PreRotation;
    FbxPropertyT<FbxDouble3> PostRotation;
    FbxPropertyT<bool> RotationActive;
    FbxPropertyT<FbxDouble3> RotationMin;
    FbxPropertyT<FbxDouble3> RotationMax;
    FbxPropertyT<bool> RotationMinX;
    FbxPropertyT<bool> RotationMinY;
    FbxPropertyT<bool> RotationMinZ;
    FbxPropertyT<bool> RotationMaxX;
    FbxPropertyT<bool> RotationMaxY;
    FbxPropertyT<bool> RotationMaxZ;
    FbxPropertyT<FbxTransform::EInheritType> InheritType;
    FbxPropertyT<bool> ScalingActive;
    FbxPropertyT<FbxDouble3> ScalingMin;
    FbxPropertyT<FbxDouble3> ScalingMax;
    FbxPropertyT<bool> ScalingMinX;
    FbxPropertyT<bool> ScalingMinY;
    FbxPropertyT<bool> ScalingMinZ;
    FbxPropertyT<bool> ScalingMaxX;
    FbxPropertyT<bool> ScalingMaxY;
    FbxPropertyT<bool> ScalingMaxZ;
    FbxPropertyT<FbxDouble3> GeometricTranslation;
    FbxPropertyT<FbxDouble3> GeometricRotation;
    FbxPropertyT<FbxDouble3> GeometricScaling;
    FbxPropertyT<double> MinDampRangeX;
    FbxPropertyT<double> MinDampRangeY;
    FbxPropertyT<double> MinDampRangeZ;
    FbxPropertyT<double> MaxDampRangeX;
    FbxPropertyT<double> MaxDampRangeY;
    FbxPropertyT<double> MaxDampRangeZ;
    FbxPropertyT<double> MinDampStrengthX;
    FbxPropertyT<double> MinDampStrengthY;
    FbxPropertyT<double> MinDampStrengthZ;
    FbxPropertyT<double> MaxDampStrengthX;
    FbxPropertyT<double> MaxDampStrengthY;
    FbxPropertyT<double> MaxDampStrengthZ;
    FbxPropertyT<double> PreferedAngleX;
    FbxPropertyT<double> PreferedAngleY;
    FbxPropertyT<double> PreferedAngleZ;
    FbxPropertyT<FbxObject*> LookAtProperty;
    FbxPropertyT<FbxObject*> UpVectorProperty;
    FbxPropertyT<bool> Show;
    FbxPropertyT<bool> NegativePercentShapeSupport;
    FbxPropertyT<int> DefaultAttributeIndex;
    FbxPropertyT<bool> Freeze;
    FbxPropertyT<bool> LODBox;
    FbxPropertyT<FbxDouble3> LclTranslation;
    FbxPropertyT<FbxDouble3> LclRotation;
    FbxPropertyT<FbxDouble3> LclScaling;
    FbxPropertyT<double> Visibility;
    FbxPropertyT<bool> VisibilityInheritance;

    ECullingType mCullingType = eCullingOff;
    // The node comes from an old file whose inherit types the scene mends after reading.
    bool mNeedsInheritTypeFix = false;

    bool ConnectNotify(const FbxConnectEvent& event) override;

protected:
    void Construct(const FbxObject* from) override;
    void ConstructProperties(bool forceSet) override;
    void Destruct(bool recursive) override;
    bool PropertyNotify(EPropertyNotifyType type, FbxProperty& property) override;
    // What a property says of pivots and limits goes into pivot set 0 and the limits.
    bool TakeValue(const FbxProperty& property) override;

private:
    bool TakeLimit(const FbxProperty& property);
    // Stores a vector of a pivot set, unless the set is default and the value keeps it so.
    void StorePivotVector(EPivotSet set, Pivot::EVector which, const FbxVector4& value);
    void CopyPivotSet(const FbxNode& other, EPivotSet set);
    bool HasDefaultPivotProperties() const;
    // Empties the place that each character link names.
    void LeaveCharacters();

    // Whether the transform has to hear of a value of a pivot set.
    bool IsMirrored(EPivotSet set, bool isDefault) const {
        return set == eSourcePivot && (mTransform || !isDefault);
    }
    bool IsMirrored(EPivotSet set, const FbxVector4& value) const {
        return IsMirrored(set, value[0] == 0.0 && value[1] == 0.0 && value[2] == 0.0);
    }

    // What evaluators have read of the node, null before that. A reference clone reads the original's values.
    struct EvaluatedValues : FbxHeapObject {
        FbxAnswer mAnswer;
        FbxAnswer::Source mOriginal{mAnswer};
    };
    std::unique_ptr<EvaluatedValues> mEvaluatedValues;
    // Null while all of its values are the default ones. It stays where it is: evaluators point to it.
    std::unique_ptr<FbxTransform> mTransform;
    // The first child of each name, while no name changes and no child leaves; made for many children.
    struct ChildNames : FbxHeapObject {
        std::uint64_t mNameChanges;
        // Changes of the connections that brought no child.
        std::uint32_t mOtherChanges;
        int mCount;
        const FbxNode* mLast;
        FbxHeapHashMap<std::string_view, FbxNode*> mFirst;
    };
    FbxNode* FindNamedChild(const char* name);
    std::unique_ptr<ChildNames> mChildNodeNames;
    Pivots mPivots;
    FbxArray<FbxString*> mChildNames;
    FbxArray<LinkToCharacter> mCharacterLinks;
    FbxVector4 mPostTargetRotation{0.0, 0.0, 0.0, 0.0};
    FbxVector4 mTargetUpVector{0.0, 0.0, 0.0, 0.0};
    EShadingMode mShadingMode = eShadingY;
};

// Sets the state of a pivot set on the node and on every node below it.
void SetPivotStateRecursive(FbxNode* node, FbxNode::EPivotSet set, FbxNode::EPivotState state);

}  // namespace fbxsdk
