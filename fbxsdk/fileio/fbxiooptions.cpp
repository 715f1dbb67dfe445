/*
 * Turns each row of an option table into a property of the tree, parents before children, and then
 * adds the flags and list items that `AddPropertyMinMax` doesn't take.
 */
#include "fbxsdk/fileio/fbxiooptions.h"

#include "fbxsdk/fileio/fbxiosettings.h"

namespace fbxsdk {

namespace {

FbxProperty AddOption(FbxIOSettings& settings, const FbxProperty& parent, const char* name,
                      const FbxIOOptionRow& row) {
    const FbxPropertyDefault& value = row.defaultValue;
    // A string default is handed over as an `FbxString`, so the row's text is wrapped in one that
    // lives until the call returns.
    const FbxString text(value.mType == eFbxString ? value.mText : "");
    const void* data = nullptr;
    if (value.mType == eFbxString) {
        data = &text;
    } else if (value.mType != eFbxUndefined) {
        // The members of the union share one address.
        data = &value.mInt;
    }
    const bool isLimited = row.limits.mActive;
    return settings.AddPropertyMinMax(
        parent, name, *row.dataType, row.label, data, isLimited ? &row.limits.mMinimum : nullptr,
        isLimited ? &row.limits.mMaximum : nullptr, !(row.flags & FbxPropertyFlags::eUIHidden),
        !(row.flags & FbxPropertyFlags::eNotSavable), !(row.flags & FbxPropertyFlags::eUIDisabled));
}

}  // namespace

void FbxAddIOOptions(FbxIOSettings& settings, const char* topPath, std::span<const FbxIOOptionRow> rows) {
    const FbxProperty top = settings.GetProperty(topPath);
    for (const FbxIOOptionRow& row : rows) {
        const FbxString path(row.path);
        // For "A|B|C" the separator is 3, so the parent is "A|B" and the name starts at 4. Without
        // a separator, -1 + 1 keeps the whole path as the name, directly below the top.
        const int separator = path.ReverseFind('|');
        const FbxProperty parent = separator < 0 ? top : settings.GetProperty(top, path.Left(separator));
        if (!parent.IsValid()) continue;
        FbxProperty option = AddOption(settings, parent, row.path + separator + 1, row);
        if (row.flags != FbxPropertyFlags::eNone) option.ModifyFlag(row.flags, true);
        for (const char* item : row.items) {
            // Keeps the list free of doubles when the table is added again.
            if (!settings.IsEnumExist(option, item)) option.AddEnumValue(item);
        }
    }
}

}  // namespace fbxsdk
