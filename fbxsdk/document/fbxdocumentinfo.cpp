/*
 * Declares the properties of a document's info, empties them and copies them. The application data
 * lies in two groups of properties under the compounds "Original" and "LastSaved", while six texts
 * are plain members outside the property system. Clear and Copy therefore have to name these texts
 * one by one, and a new text must be added to both. Destruct runs Clear before the base class ends
 * the object.
 */
#include "fbxsdk/document/fbxdocumentinfo.h"

#include "fbxsdk/document/fbxthumbnail.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

namespace fbxsdk {

namespace {

// Builds the row of a property that lies under a compound. The parent's name is what keeps equal
// names apart: "ApplicationName" occurs once below "Original" and once below "LastSaved". Such
// rows get no default value and no flags.
constexpr FbxPropertyRow RowBelow(const char* parent, FbxPropertyMember member, const char* name,
                                  const FbxDataType* dataType) {
    return {member, name, dataType, {}, FbxPropertyFlags::eNone, {}, {}, parent};
}

}  // namespace

// Each compound stands in the table ahead of the rows that name it as their parent. The embedded
// URL and the thumbnail carry the flag that keeps them from being saved.
void FbxDocumentInfo::ConstructProperties(bool forceSet) {
    FbxObject::ConstructProperties(forceSet);
    using Info = FbxDocumentInfo;
    constexpr int kNotSavable = FbxPropertyFlags::eNotSavable;
    constexpr const char* kOriginal = "Original";
    constexpr const char* kLastSaved = "LastSaved";
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&Info::DocumentUrl>, "DocumentUrl", &FbxUrlDT},
        {FbxMember<&Info::SrcDocumentUrl>, "SrcDocumentUrl", &FbxUrlDT},
        {FbxMember<&Info::Original>, kOriginal, &FbxCompoundDT},
        RowBelow(kOriginal, FbxMember<&Info::OriginalApplicationVendor>, "ApplicationVendor", &FbxStringDT),
        RowBelow(kOriginal, FbxMember<&Info::OriginalApplicationName>, "ApplicationName", &FbxStringDT),
        RowBelow(kOriginal, FbxMember<&Info::OriginalApplicationVersion>, "ApplicationVersion", &FbxStringDT),
        RowBelow(kOriginal, FbxMember<&Info::OriginalDateTimeGMT>, "DateTime_GMT", &FbxDateTimeDT),
        RowBelow(kOriginal, FbxMember<&Info::OriginalFileName>, "FileName", &FbxStringDT),
        {FbxMember<&Info::LastSaved>, kLastSaved, &FbxCompoundDT},
        RowBelow(kLastSaved, FbxMember<&Info::LastSavedApplicationVendor>, "ApplicationVendor", &FbxStringDT),
        RowBelow(kLastSaved, FbxMember<&Info::LastSavedApplicationName>, "ApplicationName", &FbxStringDT),
        RowBelow(kLastSaved, FbxMember<&Info::LastSavedApplicationVersion>, "ApplicationVersion",
                 &FbxStringDT),
        RowBelow(kLastSaved, FbxMember<&Info::LastSavedDateTimeGMT>, "DateTime_GMT", &FbxDateTimeDT),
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
    // The property can hold any object, so the type is checked before the cast; an object of
    // another class gives null.
    return thumbnail && thumbnail->Is<FbxThumbnail>() ? static_cast<FbxThumbnail*>(thumbnail) : nullptr;
}

void FbxDocumentInfo::SetSceneThumbnail(FbxThumbnail* thumbnail) {
    SceneThumbnail.Set(thumbnail);
}

void FbxDocumentInfo::Clear() {
    // These texts are no properties and are cleared directly; the loops below handle the
    // properties.
    for (FbxString* text : {&mTitle, &mSubject, &mAuthor, &mKeywords, &mRevision, &mComment}) {
        text->Clear();
    }
    // Takes away the connection alone; the thumbnail object itself is not destroyed here.
    SceneThumbnail.DisconnectAllSrcObject();
    for (FbxPropertyT<FbxString>* text :
         {&OriginalApplicationVendor, &OriginalApplicationName, &OriginalApplicationVersion,
          &OriginalFileName, &LastSavedApplicationVendor, &LastSavedApplicationName,
          &LastSavedApplicationVersion, &DocumentEmbeddedUrl}) {
        text->Set("");
    }
    // The two times have a type of their own, so they cannot join the loop over texts and get a
    // default-built value.
    OriginalDateTimeGMT.Set(FbxDateTime());
    LastSavedDateTimeGMT.Set(FbxDateTime());
}

FbxObject& FbxDocumentInfo::Copy(const FbxObject& other) {
    // This check must come first: the cast below relies on the other object being a document info.
    // When it fails, nothing is changed.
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
