#include "fbxsdk/nodes/fbxmarker.h"

#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

namespace fbxsdk {

namespace {

constexpr const char* Occlusion = "Occlusion";
constexpr const char* IKReachTranslation = "IK Reach Translation";
constexpr const char* IKReachRotation = "IK Reach Rotation";
constexpr const char* IKPull = "IK Pull";
constexpr const char* IKPullHips = "IK Pull Hips";

// The properties that a marker has only while it is of that type.
struct TypedProperty {
    FbxMarker::EType type;
    const char* name;
    const FbxDataType* dataType;
};
constexpr TypedProperty kTypedProperties[] = {
    {FbxMarker::eOptical, Occlusion, &FbxOcclusionDT},
    {FbxMarker::eIKEffector, IKReachTranslation, &FbxIKReachTranslationDT},
    {FbxMarker::eIKEffector, IKReachRotation, &FbxIKReachRotationDT},
    {FbxMarker::eIKEffector, IKPull, &FbxDoubleDT},
    {FbxMarker::eIKEffector, IKPullHips, &FbxDoubleDT},
};

}  // namespace

void FbxMarker::ConstructProperties(bool forceSet) {
    FbxNodeAttribute::ConstructProperties(forceSet);
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&FbxMarker::Look>,
         "Look",
         &FbxEnumDT,
         eCube,
         0,
         {"Cube", "Hard Cross", "Light Cross", "Sphere", "Capsule", "Box", "Bone", "Circle", "Square",
          "Stick"}},
        {FbxMember<&FbxMarker::DrawLink>, "DrawLink", &FbxBoolDT, true},
        {FbxMember<&FbxMarker::Size>, "Size", &FbxDoubleDT, 100.0},
        {FbxMember<&FbxMarker::ShowLabel>, "ShowLabel", &FbxBoolDT, false},
        {FbxMember<&FbxMarker::IKPivot>, "IKPivot", &FbxDouble3DT, {0.0, 0.0, 0.0}},
    };
    FbxDeclareProperties(*this, forceSet, kRows);
    Color.Set(FbxDouble3(1.0, 0.0, 0.0));
    mType = ePlain;
}

void FbxMarker::Reset() {
    ResetProperties();
    Color.Set(FbxDouble3(1.0, 0.0, 0.0));
    mType = ePlain;
}

void FbxMarker::SetType(EType type) {
    if (type == mType) return;
    for (const TypedProperty& typed : kTypedProperties) {
        FbxProperty property = RootProperty.Find(typed.name);
        if (typed.type == mType && property.IsValid()) property.Destroy();
    }
    for (const TypedProperty& typed : kTypedProperties) {
        if (typed.type != type || RootProperty.Find(typed.name).IsValid()) continue;
        FbxProperty property = FbxProperty::Create(this, *typed.dataType, typed.name);
        property.ModifyFlag(FbxPropertyFlags::eAnimatable, true);
        property.Set(0.0);
    }
    mType = type;
}

double FbxMarker::GetTypedValue(EType type, const char* name) const {
    const FbxProperty property = type == mType ? RootProperty.Find(name) : FbxProperty();
    return property.IsValid() ? property.Get<double>() : 0.0;
}

void FbxMarker::SetTypedValue(EType type, const char* name, double value) {
    if (type == mType) RootProperty.Find(name).Set(value);
}

double FbxMarker::GetDefaultOcclusion() const {
    return GetTypedValue(eOptical, Occlusion);
}

void FbxMarker::SetDefaultOcclusion(double value) {
    SetTypedValue(eOptical, Occlusion, value);
}

double FbxMarker::GetDefaultIKReachTranslation() const {
    return GetTypedValue(eIKEffector, IKReachTranslation);
}

void FbxMarker::SetDefaultIKReachTranslation(double value) {
    SetTypedValue(eIKEffector, IKReachTranslation, value);
}

double FbxMarker::GetDefaultIKReachRotation() const {
    return GetTypedValue(eIKEffector, IKReachRotation);
}

void FbxMarker::SetDefaultIKReachRotation(double value) {
    SetTypedValue(eIKEffector, IKReachRotation, value);
}

double FbxMarker::GetDefaultIKPull() const {
    return GetTypedValue(eIKEffector, IKPull);
}

void FbxMarker::SetDefaultIKPull(double value) {
    SetTypedValue(eIKEffector, IKPull, value);
}

double FbxMarker::GetDefaultIKPullHips() const {
    return GetTypedValue(eIKEffector, IKPullHips);
}

void FbxMarker::SetDefaultIKPullHips(double value) {
    SetTypedValue(eIKEffector, IKPullHips, value);
}

FbxProperty FbxMarker::GetOcclusion() const {
    return RootProperty.Find(Occlusion);
}

FbxProperty FbxMarker::GetIKReachTranslation() const {
    return RootProperty.Find(IKReachTranslation);
}

FbxProperty FbxMarker::GetIKReachRotation() const {
    return RootProperty.Find(IKReachRotation);
}

FbxProperty FbxMarker::GetIKPull() const {
    return RootProperty.Find(IKPull);
}

FbxProperty FbxMarker::GetIKPullHips() const {
    return RootProperty.Find(IKPullHips);
}

FbxColor& FbxMarker::GetDefaultColor(FbxColor& color) const {
    return color = FbxColor(Color.Get(), 1.0);
}

bool FbxMarker::SetDefaultColor(const FbxColor& color) {
    return Color.Set(FbxDouble3(color.mRed, color.mGreen, color.mBlue));
}

FbxObject& FbxMarker::Copy(const FbxObject& source) {
    if (!Copyable(source)) return *this;
    FbxNodeAttribute::Copy(source);
    mType = static_cast<const FbxMarker&>(source).mType;
    return *this;
}

const char* FbxMarker::GetTypeName() const {
    switch (mType) {
        case ePlain:
            break;
        case eOptical:
            return "OpticalMarker";
        case eFKEffector:
            return "FKEffector";
        case eIKEffector:
            return "IKEffector";
    }
    return "Marker";
}

}  // namespace fbxsdk
