#include "fbxsdk/objects/fbxpropertydeclare.h"

#include <utility>
#include <vector>

#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/objects/fbxdatatype.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxobject.h"
#include "fbxsdk/objects/fbxpropertypage.h"

namespace fbxsdk {

namespace {

void SetDefault(FbxProperty& property, const FbxPropertyDefault& value) {
    if (value.mType == eFbxUndefined) return;
    if (value.mType == eFbxString) {
        const FbxString text(value.mText);
        property.Set(&text, eFbxString, false);
        return;
    }
    // All members of the union lie at the same address.
    property.Set(&value.mInt, value.mType, false);
}

FbxProperty Declare(FbxObject& object, bool forceSet, const FbxPropertyRow& row) {
    const FbxProperty parent = row.parent ? object.RootProperty.Find(row.parent) : object.RootProperty;
    bool found = false;
    FbxProperty property = FbxProperty::Create(parent, *row.dataType, row.name, "", true, &found);
    if (!found || forceSet) {
        property.ModifyFlag(row.flags, true);
        SetDefault(property, row.defaultValue);
    }
    if (property.GetHandle().GetType() != eFbxUndefined) property.ModifyFlag(FbxPropertyFlags::eStatic, true);
    // A string list would take every text a second time.
    if (!found || property.GetHandle().GetType() != eFbxEnumM) {
        for (const char* text : row.enumTexts)
            property.AddEnumValue(text);
    }
    if (row.limits.mActive) property.SetLimits(row.limits.mMinimum, row.limits.mMaximum);
    return property;
}

}  // namespace

void FbxDeclareProperties(FbxObject& object, bool forceSet, std::span<const FbxPropertyRow> rows) {
    FbxPropertyPage* page = object.RootProperty.GetHandle().GetPage();
    if (!page) return;
    if (!forceSet) {
        const std::span<const int> known = page->GetDeclaredIds(rows.data());
        if (known.size() == rows.size()) {
            for (std::size_t i = 0; i < rows.size(); ++i) {
                if (rows[i].member) rows[i].member(object) = FbxProperty(FbxPropertyHandle(page, known[i]));
            }
            return;
        }
    }
    std::vector<int> ids;
    ids.reserve(rows.size());
    for (const FbxPropertyRow& row : rows) {
        const FbxProperty property = Declare(object, forceSet, row);
        if (row.member) row.member(object) = property;
        ids.push_back(property.GetHandle().GetId());
    }
    // While the first object is made, what it declares is about to become the class's.
    if (forceSet) page->SetDeclaredIds(rows.data(), std::move(ids));
}

FbxProperty FbxAddReferences(FbxObject& object, std::span<const FbxReferenceRow> rows) {
    const FbxProperty known = object.RootProperty.Find(rows.front().name);
    FbxPropertyPage* page = object.RootProperty.GetHandle().GetPage();
    if (known.IsValid() || !page) return known;
    if (const FbxPropertyPage* pattern = page->GetPattern(rows.data()))
        return FbxProperty(FbxPropertyHandle(page, page->AddLike(*pattern)));
    auto pattern = std::make_unique<FbxPropertyPage>();
    FbxPropertyPage* type = FbxReferenceObjectDT.GetPage();
    for (const FbxReferenceRow& row : rows)
        pattern->GetInfo(pattern->Add(0, row.name, type))->mUserTag = row.userTag;
    const int first = page->AddLike(*pattern);
    page->SetPattern(rows.data(), std::move(pattern));
    return FbxProperty(FbxPropertyHandle(page, first));
}

}  // namespace fbxsdk
