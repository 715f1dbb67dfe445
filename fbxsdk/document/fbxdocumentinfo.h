// What a document says about itself: six free texts, where it lies, which application made it and saved it
// last, and its thumbnail. The document that holds the info owns it; the thumbnail is owned by neither.
#pragma once

#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/objects/fbxdatetime.h"
#include "fbxsdk/objects/fbxobject.h"
#include "fbxsdk/objects/fbxpropertyt.h"

namespace fbxsdk {

class FbxDocumentInfo : public FbxObject {
    FBX_OBJECT(FbxDocumentInfo, FbxObject);

public:
    FbxString mTitle;
    FbxString mSubject;
    FbxString mAuthor;
    FbxString mKeywords;
    FbxString mRevision;
    FbxString mComment;

    FbxPropertyT<FbxString> DocumentUrl;
    FbxPropertyT<FbxString> SrcDocumentUrl;
    // The application and the file that made the data.
    FbxProperty Original;
    FbxPropertyT<FbxString> OriginalApplicationVendor;
    FbxPropertyT<FbxString> OriginalApplicationName;
    FbxPropertyT<FbxString> OriginalApplicationVersion;
    FbxPropertyT<FbxDateTime> OriginalDateTimeGMT;
    FbxPropertyT<FbxString> OriginalFileName;
    // The application that saved the data last.
    FbxProperty LastSaved;
    FbxPropertyT<FbxString> LastSavedApplicationVendor;
    FbxPropertyT<FbxString> LastSavedApplicationName;
    FbxPropertyT<FbxString> LastSavedApplicationVersion;
    FbxPropertyT<FbxDateTime> LastSavedDateTimeGMT;
    FbxPropertyT<FbxString> DocumentEmbeddedUrl;
    FbxPropertyT<FbxObject*> SceneThumbnail;

    // Null when there is none.
    FbxThumbnail* GetSceneThumbnail() const;
    // Replaces the thumbnail; null takes it away.
    void SetSceneThumbnail(FbxThumbnail* thumbnail);

    // Empties everything but the two document locations; the thumbnail is let go.
    void Clear();
    FbxObject& Copy(const FbxObject& other) override;

protected:
    void ConstructProperties(bool forceSet) override;
    void Destruct(bool recursive) override;
};

}  // namespace fbxsdk
