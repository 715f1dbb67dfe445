/*
 * Declares the properties of a binding table and keeps a connected video in step with the
 * description's names. Setting one of these properties arrives in PropertyNotify, which passes the
 * new name to the video before the base class gets the notification.
 */
#include "fbxsdk/shading/fbxbindingtable.h"

#include "fbxsdk/document/fbxvideo.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

namespace fbxsdk {

void FbxBindingTable::ConstructProperties(bool forceSet) {
    FbxBindingTableBase::ConstructProperties(forceSet);
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&FbxBindingTable::TargetName>, sTargetName, &FbxStringDT, sDefaultTargetName},
        {FbxMember<&FbxBindingTable::TargetType>, sTargetType, &FbxStringDT, sDefaultTargetType},
        {FbxMember<&FbxBindingTable::CodeAbsoluteURL>, sCodeAbsoluteURL, &FbxXRefUrlDT,
         sDefaultCodeAbsoluteURL},
        {FbxMember<&FbxBindingTable::CodeRelativeURL>, sCodeRelativeURL, &FbxXRefUrlDT,
         sDefaultCodeRelativeURL},
        {FbxMember<&FbxBindingTable::CodeTAG>, sCodeTAG, &FbxStringDT, sDefaultCodeTAG},
        {FbxMember<&FbxBindingTable::DescAbsoluteURL>, sDescAbsoluteURL, &FbxXRefUrlDT,
         sDefaultDescAbsoluteURL},
        {FbxMember<&FbxBindingTable::DescRelativeURL>, sDescRelativeURL, &FbxXRefUrlDT,
         sDefaultDescRelativeURL},
        {FbxMember<&FbxBindingTable::DescTAG>, sDescTAG, &FbxStringDT, sDefaultDescTAG},
    };
    FbxDeclareProperties(*this, forceSet, kRows);
}

bool FbxBindingTable::PropertyNotify(EPropertyNotifyType type, FbxProperty& property) {
    // Only the description names concern the video; changes of the code names go straight to the
    // base class.
    if (type == ePropertySet && (property == DescAbsoluteURL || property == DescRelativeURL)) {
        // The video is looked for on DescAbsoluteURL even when the relative name changed, so that
        // connection serves both names.
        if (auto* video = DescAbsoluteURL.GetSrcObject<FbxVideo>()) {
            if (property == DescAbsoluteURL) {
                video->SetFileNameFor(DescAbsoluteURL, DescAbsoluteURL.Get());
            } else {
                // The first argument stays DescAbsoluteURL, the property that the video is
                // connected to; only the text comes from DescRelativeURL.
                video->SetRelativeFileNameFor(DescAbsoluteURL, DescRelativeURL.Get());
            }
        }
    }
    return FbxBindingTableBase::PropertyNotify(type, property);
}

}  // namespace fbxsdk
