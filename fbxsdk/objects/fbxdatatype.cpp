/*
 * Keeps the process-wide registry of property data types and translates between them, their names
 * and their base value types. DataTypeInit creates the built-in types through CreateDataType and
 * stores each in its global handle; the tables hold the addresses of those handles, so lookups see
 * what they contain at that moment. Names are looked up first in the registry and then among the
 * names that files use. DataTypeRelease destroys the types and empties the handles, after which
 * DataTypeInit can run again.
 */
#include "fbxsdk/objects/fbxdatatype.h"

#include <array>
#include <cstring>

#include "fbxsdk/base/fbxarray.h"
#include "fbxsdk/base/fbxcharptrset.h"
#include "fbxsdk/base/fbximmortal.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxmanager.h"

namespace fbxsdk {

namespace FbxManager_internal {

// The registered data types in the order of their creation, and their places by name. A place counts from 1,
// since a reference of 0 stands for a missing entry.
FbxImmortal<FbxArray<FbxDataType>> smDataTypes;
FbxImmortal<FbxCharPtrSet> smSortedDataTypes;
// Created under a name that was taken: nobody finds them, but their pages end with the registry.
FbxImmortal<FbxArray<FbxDataType>> smUnregisteredDataTypes;

}  // namespace FbxManager_internal

namespace {

using namespace FbxManager_internal;

// One type to create at start-up. The handle is the address of a global that DataTypeInit fills
// and DataTypeRelease empties.
struct BuiltInDataType {
    const char* mName;
    EFbxType mType;
    FbxDataType* mHandle;
};

// The row order becomes the registration order, and so the index for GetDataType when the registry
// starts out empty. Names have to differ: a second row with the same name would still get a
// handle, but neither GetDataTypeFromName nor GetDataType would return that type.
constexpr BuiltInDataType kBuiltInDataTypes[] = {
    {"Byte", eFbxChar, &FbxCharDT},
    {"UByte", eFbxUChar, &FbxUCharDT},
    {"Short", eFbxShort, &FbxShortDT},
    {"UShort", eFbxUShort, &FbxUShortDT},
    {"UInteger", eFbxUInt, &FbxUIntDT},
    {"LongLong", eFbxLongLong, &FbxLongLongDT},
    {"ULongLong", eFbxULongLong, &FbxULongLongDT},
    {"HalfFloat", eFbxHalfFloat, &FbxHalfFloatDT},
    {"Bool", eFbxBool, &FbxBoolDT},
    {"Integer", eFbxInt, &FbxIntDT},
    {"Float", eFbxFloat, &FbxFloatDT},
    {"Number", eFbxDouble, &FbxDoubleDT},
    {"Vector2", eFbxDouble2, &FbxDouble2DT},
    {"Vector", eFbxDouble3, &FbxDouble3DT},
    {"Vector4", eFbxDouble4, &FbxDouble4DT},
    {"Matrix", eFbxDouble4x4, &FbxDouble4x4DT},
    {"Enum", eFbxEnum, &FbxEnumDT},
    {"stringlist", eFbxEnumM, &FbxStringListDT},
    {"Time", eFbxTime, &FbxTimeDT},
    {"TimeCode", eFbxDouble3, &FbxTimeCodeDT},
    {"Reference", eFbxReference, &FbxReferenceDT},
    {"KString", eFbxString, &FbxStringDT},
    {"charptr", eFbxString, &FbxCharPtrDT},
    {"Action", eFbxBool, &FbxActionDT},
    {"event", eFbxUndefined, &FbxEventDT},
    {"Compound", eFbxUndefined, &FbxCompoundDT},
    {"Blob", eFbxBlob, &FbxBlobDT},
    {"Distance", eFbxDistance, &FbxDistanceDT},
    {"DateTime", eFbxDateTime, &FbxDateTimeDT},
    {"Color", eFbxDouble3, &FbxColor3DT},
    {"ColorAndAlpha", eFbxDouble4, &FbxColor4DT},
    {"object", eFbxReference, &FbxReferenceObjectDT},
    {"ReferenceProperty", eFbxReference, &FbxReferencePropertyDT},
    {"Real", eFbxDouble, &FbxRealDT},
    {"Translation", eFbxDouble3, &FbxTranslationDT},
    {"Rotation", eFbxDouble3, &FbxRotationDT},
    {"Scaling", eFbxDouble3, &FbxScalingDT},
    {"Quaternion", eFbxDouble4, &FbxQuaternionDT},
    {"Lcl Translation", eFbxDouble3, &FbxLocalTranslationDT},
    {"Lcl Rotation", eFbxDouble3, &FbxLocalRotationDT},
    {"Lcl Scaling", eFbxDouble3, &FbxLocalScalingDT},
    {"Lcl Quaternion", eFbxDouble4, &FbxLocalQuaternionDT},
    {"Matrix Transformation", eFbxDouble4x4, &FbxTransformMatrixDT},
    {"Matrix Translation", eFbxDouble4x4, &FbxTranslationMatrixDT},
    {"Matrix Rotation", eFbxDouble4x4, &FbxRotationMatrixDT},
    {"Matrix Scaling", eFbxDouble4x4, &FbxScalingMatrixDT},
    {"Emissive", eFbxDouble3, &FbxMaterialEmissiveDT},
    {"EmissiveFactor", eFbxDouble, &FbxMaterialEmissiveFactorDT},
    {"Ambient", eFbxDouble3, &FbxMaterialAmbientDT},
    {"AmbientFactor", eFbxDouble, &FbxMaterialAmbientFactorDT},
    {"Diffuse", eFbxDouble3, &FbxMaterialDiffuseDT},
    {"DiffuseFactor", eFbxDouble, &FbxMaterialDiffuseFactorDT},
    {"NormalMap", eFbxDouble3, &FbxMaterialNormalMapDT},
    {"Bump", eFbxDouble, &FbxMaterialBumpDT},
    {"Transparent", eFbxDouble3, &FbxMaterialTransparentColorDT},
    {"TransparencyFactor", eFbxDouble, &FbxMaterialTransparencyFactorDT},
    {"Specular", eFbxDouble3, &FbxMaterialSpecularDT},
    {"SpecularFactor", eFbxDouble, &FbxMaterialSpecularFactorDT},
    {"Shininess", eFbxDouble, &FbxMaterialShininessDT},
    {"Reflection", eFbxDouble3, &FbxMaterialReflectionDT},
    {"ReflectionFactor", eFbxDouble, &FbxMaterialReflectionFactorDT},
    {"Displacement", eFbxDouble3, &FbxMaterialDisplacementDT},
    {"VectorDisplacement", eFbxDouble3, &FbxMaterialVectorDisplacementDT},
    {"Unknown Factor", eFbxDouble, &FbxMaterialCommonFactorDT},
    {"Unknown texture", eFbxDouble3, &FbxMaterialCommonTextureDT},
    {"Url", eFbxString, &FbxUrlDT},
    {"XRefUrl", eFbxString, &FbxXRefUrlDT},
    {"LayerElementUndefined", eFbxUndefined, &FbxLayerElementUndefinedDT},
    {"LayerElementNormal", eFbxDouble4, &FbxLayerElementNormalDT},
    {"LayerElementBinormal", eFbxDouble4, &FbxLayerElementBinormalDT},
    {"LayerElementTangent", eFbxDouble4, &FbxLayerElementTangentDT},
    {"LayerElementMaterial", eFbxReference, &FbxLayerElementMaterialDT},
    {"LayerElementTexture", eFbxReference, &FbxLayerElementTextureDT},
    {"LayerElementPolygonGroup", eFbxInt, &FbxLayerElementPolygonGroupDT},
    {"LayerElementUV", eFbxDouble2, &FbxLayerElementUVDT},
    {"LayerElementVertexColor", eFbxDouble4, &FbxLayerElementVertexColorDT},
    {"LayerElementSmoothing", eFbxInt, &FbxLayerElementSmoothingDT},
    {"LayerElementCrease", eFbxDouble, &FbxLayerElementCreaseDT},
    {"LayerElementHole", eFbxBool, &FbxLayerElementHoleDT},
    {"LayerElementUserData", eFbxReference, &FbxLayerElementUserDataDT},
    {"LayerElementVisibility", eFbxBool, &FbxLayerElementVisibilityDT},
    {"Intensity", eFbxDouble, &FbxIntensityDT},
    {"Cone angle", eFbxDouble, &FbxConeAngleDT},
    {"Fog", eFbxDouble, &FbxFogDT},
    {"Shape", eFbxDouble, &FbxShapeDT},
    {"FieldOfView", eFbxDouble, &FbxFieldOfViewDT},
    {"FieldOfViewX", eFbxDouble, &FbxFieldOfViewXDT},
    {"FieldOfViewY", eFbxDouble, &FbxFieldOfViewYDT},
    {"OpticalCenterX", eFbxDouble, &FbxOpticalCenterXDT},
    {"OpticalCenterY", eFbxDouble, &FbxOpticalCenterYDT},
    {"Roll", eFbxDouble, &FbxRollDT},
    {"Camera Index", eFbxInt, &FbxCameraIndexDT},
    {"TimeWarp", eFbxDouble, &FbxTimeWarpDT},
    {"Visibility", eFbxDouble, &FbxVisibilityDT},
    {"Visibility Inheritance", eFbxBool, &FbxVisibilityInheritanceDT},
    {"Translation UV", eFbxDouble3, &FbxTranslationUVDT},
    {"Scaling UV", eFbxDouble3, &FbxScalingUVDT},
    {"TextureRotation", eFbxDouble3, &FbxTextureRotationDT},
    {"HSB", eFbxDouble3, &FbxHSBDT},
    {"Orientation", eFbxDouble3, &FbxOrientationDT},
    {"Look at", eFbxDouble3, &FbxLookAtDT},
    {"Occlusion", eFbxDouble, &FbxOcclusionDT},
    {"Weight", eFbxDouble, &FbxWeightDT},
    {"IK Reach Translation", eFbxDouble, &FbxIKReachTranslationDT},
    {"IK Reach Rotation", eFbxDouble, &FbxIKReachRotationDT},
    {"Presets", eFbxEnum, &FbxPresetsDT},
    {"Statistics", eFbxString, &FbxStatisticsDT},
    {"Units", eFbxString, &FbxUnitsDT},
    {"Warning", eFbxString, &FbxWarningDT},
    {"Web", eFbxString, &FbxWebDT},
    {"TextLine", eFbxString, &FbxTextLineDT},
    {"Alias", eFbxEnum, &FbxAliasDT},
};

// Refers to the global handle by address, since the handle has no value yet when the table is
// built. Comparisons therefore mean something only after DataTypeInit.
struct FileTypeName {
    const FbxDataType* mDataType;
    const char* mName;
};

// The names that files store. The order counts: a data type without a row takes the first one of its base.
constexpr FileTypeName kFileTypeNames[] = {
    {&FbxCharDT, "Byte"},
    {&FbxUCharDT, "UByte"},
    {&FbxShortDT, "Short"},
    {&FbxUShortDT, "UShort"},
    {&FbxUIntDT, "UInteger"},
    {&FbxLongLongDT, "LongLong"},
    {&FbxULongLongDT, "ULongLong"},
    {&FbxHalfFloatDT, "HalfFloat"},
    {&FbxActionDT, "Action"},
    {&FbxBoolDT, "bool"},
    {&FbxIntDT, "int"},
    {&FbxColor3DT, "ColorRGB"},
    {&FbxColor4DT, "ColorRGBA"},
    {&FbxTimeDT, "KTime"},
    {&FbxTimeCodeDT, "KTimeCode"},
    {&FbxEnumDT, "enum"},
    {&FbxDoubleDT, "double"},
    {&FbxDouble2DT, "Vector2D"},
    {&FbxDouble3DT, "Vector3D"},
    {&FbxDouble4DT, "Vector4D"},
    {&FbxReferencePropertyDT, "ReferenceProperty"},
    {&FbxStringDT, "KString"},
    {&FbxReferenceObjectDT, "object"},
    {&FbxEventDT, "event"},
    {&FbxStringListDT, "stringlist"},
    {&FbxFloatDT, "float"},
    {&FbxCharPtrDT, "charptr"},
    {&FbxBlobDT, "Blob"},
    {&FbxDouble4x4DT, "matrix4x4"},
    {&FbxCompoundDT, "Compound"},
    {&FbxDistanceDT, "Distance"},
    {&FbxPresetsDT, "Presets"},
    {&FbxStatisticsDT, "Statistics"},
    {&FbxUnitsDT, "Units"},
    {&FbxWarningDT, "Warning"},
    {&FbxDateTimeDT, "DateTime"},
    {&FbxWebDT, "Web"},
    {&FbxTextLineDT, "TextLine"},
    {&FbxAliasDT, "Alias"},
    {&FbxVisibilityInheritanceDT, "Visibility Inheritance"},
};

// By base value type, from eFbxUndefined up.
constexpr std::array<const FbxDataType*, eFbxTypeCount> kDataTypesByBase = {
    &FbxUndefinedDT, &FbxCharDT,      &FbxUCharDT,     &FbxShortDT,   &FbxUShortDT,    &FbxUIntDT,
    &FbxLongLongDT,  &FbxULongLongDT, &FbxHalfFloatDT, &FbxBoolDT,    &FbxIntDT,       &FbxFloatDT,
    &FbxDoubleDT,    &FbxDouble2DT,   &FbxDouble3DT,   &FbxDouble4DT, &FbxDouble4x4DT, &FbxEnumDT,
    &FbxStringDT,    &FbxTimeDT,      &FbxReferenceDT, &FbxBlobDT,    &FbxDistanceDT,  &FbxDateTimeDT,
};

// The types have to be destroyed while the array still holds their handles. Clearing it afterwards
// lets the next registration start at place 1 again.
void DestroyDataTypes(FbxArray<FbxDataType>& dataTypes) {
    for (FbxDataType& dataType : dataTypes) {
        dataType.Destroy();
    }
    dataTypes.Clear();
}

}  // namespace

// This and the overload below only make the type, from a base value type or from a parent. Neither
// enters it in the registry, which is the work of FbxManager::CreateDataType.
FbxDataType FbxDataType::Create(const char* name, EFbxType type) {
    return FbxDataType(FbxPropertyHandle::Create(name, type));
}

FbxDataType FbxDataType::Create(const char* name, const FbxDataType& parent) {
    return FbxDataType(FbxPropertyHandle::Create(name, parent));
}

const FbxDataType& FbxGetDataTypeFromEnum(EFbxType type) {
    // The string list's value type has no entry of its own in the table, so it is answered with
    // the plain enum type.
    if (type == eFbxEnumM) return FbxEnumDT;
    if (type < eFbxUndefined || type >= eFbxTypeCount) return FbxUndefinedDT;
    // The value type is the index, so the table has to follow the order of the enumerators. An
    // entry missing at its end would be a null pointer, dereferenced here.
    return *kDataTypesByBase[type];
}

// Looks for the type itself first and for its base value type only then. One pass by value type
// wouldn't do: FbxDouble3DT would stop at the earlier row of FbxColor3DT and be written as
// "ColorRGB" instead of "Vector3D". FbxMaterialDiffuseDT has no row of its own; its base is
// eFbxDouble3, so the second pass does give "ColorRGB". Moving rows can thus change what is
// written for types without a row.
const char* FbxGetDataTypeNameForIO(const FbxDataType& dataType) {
    for (const FileTypeName& row : kFileTypeNames) {
        if (*row.mDataType == dataType) return row.mName;
    }
    const EFbxType type = dataType.GetType();
    for (const FileTypeName& row : kFileTypeNames) {
        if (row.mDataType->GetType() == type) return row.mName;
    }
    return "unknown";
}

// Nothing to do for a single manager: the registry is shared, and DataTypeRelease empties it.
void FbxDataTypeUninitialize(FbxManager& /*manager*/) {}

// Returns a usable type even if the name is taken; such a type is merely left out of lookups by
// name, the count and the index. A type that couldn't be created is returned as it is and recorded
// nowhere.
FbxDataType FbxManager::CreateDataType(const char* name, EFbxType type) {
    const FbxDataType dataType = FbxDataType::Create(name, type);
    if (!dataType.Valid()) return dataType;
    // The lookup covers file names too, so once the built-in types exist, a new type called
    // "ColorRGB" counts as taken although no registered type has that name. During DataTypeInit,
    // "Byte" also matches a file name, but its row leads to FbxCharDT, which is still empty and so
    // not valid; the name counts as free.
    if (GetDataTypeFromName(name).Valid()) {
        smUnregisteredDataTypes->Add(dataType);
        return dataType;
    }
    smDataTypes->Add(dataType);
    // The count is read after the type was added, which makes it the type's index plus one: the
    // first type gets place 1.
    smSortedDataTypes->Add(name, std::uint64_t(smDataTypes->GetCount()));
    return dataType;
}

FbxDataType FbxManager::GetDataTypeFromName(const char* name) {
    if (!name) return FbxUndefinedDT;
    // Place 0 means that the name isn't registered. With only the built-in types, "Integer" is the
    // tenth row, has place 10 and is found at index 9. "Vector3D" has no place and reaches
    // FbxDouble3DT through the file names below.
    if (const std::uint64_t place = smSortedDataTypes->Get(name)) return (*smDataTypes)[int(place) - 1];
    // What isn't registered itself may still be a name from a file, exactly as written.
    for (const FileTypeName& row : kFileTypeNames) {
        if (std::strcmp(row.mName, name) == 0) return *row.mDataType;
    }
    return FbxUndefinedDT;
}

int FbxManager::GetDataTypeCount() {
    return smDataTypes->GetCount();
}

// Valid indices run from 0 to GetDataTypeCount() - 1, in the order of registration. Types created
// under a taken name don't appear here.
FbxDataType FbxManager::GetDataType(int index) {
    return (*smDataTypes)[index];
}

// Expects an empty registry. If it ran twice without DataTypeRelease in between, every name would
// be taken: the global handles would get new unregistered types, while lookups by name would still
// find the first ones.
void FbxManager::DataTypeInit() {
    for (const BuiltInDataType& row : kBuiltInDataTypes) {
        *row.mHandle = CreateDataType(row.mName, row.mType);
    }
}

void FbxManager::DataTypeRelease() {
    DestroyDataTypes(*smDataTypes);
    DestroyDataTypes(*smUnregisteredDataTypes);
    // The places point into the array that was just emptied, so they have to go along with it.
    smSortedDataTypes->Clear();
    // Lookups by file name read these handles. If they kept their old values, the next
    // DataTypeInit would take "Byte" for a name in use and leave the new type unregistered. Copies
    // of the handles that callers have kept are not reset.
    for (const BuiltInDataType& row : kBuiltInDataTypes) {
        *row.mHandle = FbxDataType();
    }
}

}  // namespace fbxsdk
