#include "fbxsdk/nodes/fbxlodgroup.h"

#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

namespace fbxsdk {

namespace {

FbxString LevelName(int index) {
    return FbxString("Level") + FbxString(index);
}

// Counted every time: copies and file readers add levels behind the group's back.
int CountChildren(const FbxProperty& list) {
    int count = 0;
    for (FbxProperty child = list.GetChild(); child.IsValid(); child = child.GetSibling()) {
        ++count;
    }
    return count;
}

// The level at the index, created when it is the next one; invalid beyond that.
FbxProperty LevelForWrite(const FbxProperty& list, int index, const FbxDataType& dataType) {
    const int count = CountChildren(list);
    if (index < 0 || index > count || !list.IsValid()) return FbxProperty();
    const FbxString name = LevelName(index);
    const FbxProperty level = list.Find(name);
    return level.IsValid() || index < count ? level : FbxProperty::Create(list, dataType, name);
}

}  // namespace

void FbxLODGroup::ConstructProperties(bool forceSet) {
    FbxNodeAttribute::ConstructProperties(forceSet);
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&FbxLODGroup::ThresholdsUsedAsPercentage>, "ThresholdsUsedAsPercentage", &FbxBoolDT,
         false},
        {FbxMember<&FbxLODGroup::MinMaxDistance>, "MinMaxDistance", &FbxBoolDT, false},
        {FbxMember<&FbxLODGroup::MinDistance>, "MinDistance", &FbxDoubleDT, -100.0},
        {FbxMember<&FbxLODGroup::MaxDistance>, "MaxDistance", &FbxDoubleDT, 100.0},
        {FbxMember<&FbxLODGroup::WorldSpace>, "WorldSpace", &FbxBoolDT, false},
        {FbxMember<&FbxLODGroup::Thresholds>, "Thresholds", &FbxCompoundDT},
        {FbxMember<&FbxLODGroup::DisplayLevels>, "DisplayLevels", &FbxCompoundDT},
    };
    FbxDeclareProperties(*this, forceSet, kRows);
}

int FbxLODGroup::GetNumThresholds() const {
    return CountChildren(Thresholds);
}

bool FbxLODGroup::RetrieveThreshold(int index, FbxDistance& threshold) const {
    const FbxProperty level = Thresholds.Find(LevelName(index));
    if (index < 0 || index >= GetNumThresholds() || !level.IsValid()) return false;
    threshold = level.Get<FbxDistance>();
    return true;
}

bool FbxLODGroup::GetThreshold(int index, FbxDistance& threshold) const {
    return RetrieveThreshold(index, threshold) && !ThresholdsUsedAsPercentage.Get();
}

bool FbxLODGroup::GetThreshold(int index, double& threshold) const {
    FbxDistance distance;
    if (!RetrieveThreshold(index, distance)) return false;
    threshold = distance.value();
    return ThresholdsUsedAsPercentage.Get();
}

bool FbxLODGroup::StoreThreshold(int index, const FbxDistance& threshold) {
    FbxProperty level = LevelForWrite(Thresholds, index, FbxDistanceDT);
    level.Set(threshold);
    return level.IsValid();
}

bool FbxLODGroup::AddThreshold(const FbxDistance& threshold) {
    return SetThreshold(GetNumThresholds(), threshold);
}

bool FbxLODGroup::SetThreshold(int index, const FbxDistance& threshold) {
    return !ThresholdsUsedAsPercentage.Get() && StoreThreshold(index, threshold);
}

bool FbxLODGroup::AddThreshold(double threshold) {
    return SetThreshold(GetNumThresholds(), threshold);
}

bool FbxLODGroup::SetThreshold(int index, double threshold) {
    if (!ThresholdsUsedAsPercentage.Get()) return false;
    return StoreThreshold(index, FbxDistance(static_cast<float>(threshold), FbxSystemUnit::cm));
}

int FbxLODGroup::GetNumDisplayLevels() const {
    return CountChildren(DisplayLevels);
}

bool FbxLODGroup::GetDisplayLevel(int index, EDisplayLevel& level) const {
    const FbxProperty property = DisplayLevels.Find(LevelName(index));
    if (index < 0 || !property.IsValid()) return false;
    level = property.Get<EDisplayLevel>();
    return true;
}

bool FbxLODGroup::AddDisplayLevel(EDisplayLevel level) {
    return DisplayLevel(GetNumDisplayLevels(), level);
}

bool FbxLODGroup::SetDisplayLevel(int index, EDisplayLevel level) {
    return DisplayLevel(index, level);
}

bool FbxLODGroup::DisplayLevel(int index, EDisplayLevel level) {
    FbxProperty property = LevelForWrite(DisplayLevels, index, FbxEnumDT);
    property.Set(level);
    return property.IsValid();
}

}  // namespace fbxsdk
