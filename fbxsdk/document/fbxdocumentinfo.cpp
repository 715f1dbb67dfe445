#include "fbxsdk/document/fbxdocumentinfo.h"

#include "fbxsdk/document/fbxthumbnail.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

namespace fbxsdk {

void FbxDocumentInfo::ConstructProperties(bool forceSet) {
    FbxObject::ConstructProperties(forceSet);
    using Info = FbxDocumentInfo;
    constexpr int kNotSavable = FbxPropertyFlags::eNotSavable;
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&Info::DocumentUrl>, "DocumentUrl", &FbxUrlDT},
        {FbxMember<&Info::SrcDocumentUrl>, "SrcDocumentUrl", &FbxUrlDT},
        {FbxMember<&Info::Original>, "Original", &FbxCompoundDT},
        {FbxMember<&Info::OriginalApplicationVendor>,
         "ApplicationVendor",
         &FbxStringDT,
         {},
         0,
         {},
         {},
         "Original"},
        {FbxMember<&Info::OriginalApplicationName>,
         "ApplicationName",
         &FbxStringDT,
         {},
         0,
         {},
         {},
         "Original"},
        {FbxMember<&Info::OriginalApplicationVersion>,
         "ApplicationVersion",
         &FbxStringDT,
         {},
         0,
         {},
         {},
         "Original"},
        {FbxMember<&Info::OriginalDateTimeGMT>, "DateTime_GMT", &FbxDateTimeDT, {}, 0, {}, {}, "Original"},
        {FbxMember<&Info::OriginalFileName>, "FileName", &FbxStringDT, {}, 0, {}, {}, "Original"},
        {FbxMember<&Info::LastSaved>, "LastSaved", &FbxCompoundDT},
        {FbxMember<&Info::LastSavedApplicationVendor>,
         "ApplicationVendor",
         &FbxStringDT,
         {},
         0,
         {},
         {},
         "LastSaved"},
        {FbxMember<&Info::LastSavedApplicationName>,
         "ApplicationName",
         &FbxStringDT,
         {},
         0,
         {},
         {},
         "LastSaved"},
        {FbxMember<&Info::LastSavedApplicationVersion>,
         "ApplicationVersion",
         &FbxStringDT,
         {},
         0,
         {},
         {},
         "LastSaved"},
        {FbxMember<&Info::LastSavedDateTimeGMT>, "DateTime_GMT", &FbxDateTimeDT, {}, 0, {}, {}, "LastSaved"},
        {FbxMember<&Info::DocumentEmbeddedUrl>, "DocumentEmbeddedUrl", &FbxUrlDT, {}, kNotSavable},
        {FbxMember<&Info::SceneThumbnail>, "SceneThumbnail", &FbxReferenceObjectDT, {}, kNotSavable},
    };
    FbxDeclareProperties(*this, forceSet, kRows);
}

void FbxDocumentInfo::Destruct(bool recursive) {
    // Lets the thumbnail go before the object's own end, which might take it along.
    Clear();
    FbxObject::Destruct(recursive);
}

FbxThumbnail* FbxDocumentInfo::GetSceneThumbnail() const {
    FbxObject* thumbnail = SceneThumbnail.Get();
    return thumbnail && thumbnail->Is<FbxThumbnail>() ? static_cast<FbxThumbnail*>(thumbnail) : nullptr;
}

void FbxDocumentInfo::SetSceneThumbnail(FbxThumbnail* thumbnail) {
    SceneThumbnail.Set(thumbnail);
}

void FbxDocumentInfo::Clear() {
    for (FbxString* text : {&mTitle, &mSubject, &mAuthor, &mKeywords, &mRevision, &mComment}) {
        text->Clear();
    }
    SceneThumbnail.DisconnectAllSrcObject();
    for (FbxPropertyT<FbxString>* text :
         {&OriginalApplicationVendor, &OriginalApplicationName, &OriginalApplicationVersion,
          &OriginalFileName, &LastSavedApplicationVendor, &LastSavedApplicationName,
          &LastSavedApplicationVersion, &DocumentEmbeddedUrl}) {
        text->Set("");
    }
    OriginalDateTimeGMT.Set(FbxDateTime());
    LastSavedDateTimeGMT.Set(FbxDateTime());
}

FbxObject& FbxDocumentInfo::Copy(const FbxObject& other) {
    if (!Copyable(other)) return *this;
    FbxObject::Copy(other);
    const FbxDocumentInfo& source = static_cast<const FbxDocumentInfo&>(other);
    mTitle = source.mTitle;
    mSubject = source.mSubject;
    mAuthor = source.mAuthor;
    mKeywords = source.mKeywords;
    mRevision = source.mRevision;
    mComment = source.mComment;
    return *this;
}

}  // namespace fbxsdk
