// The texts of a document info that FBX 7 files keep as records of their own.
#pragma once

#include "fbxsdk/document/fbxdocumentinfo.h"

namespace fbxsdk {

struct Fbx7MetaDataField {
    const char* mRecord;
    FbxString FbxDocumentInfo::*mText;
};

inline constexpr Fbx7MetaDataField kFbx7MetaData[] = {
    {"Title", &FbxDocumentInfo::mTitle},       {"Subject", &FbxDocumentInfo::mSubject},
    {"Author", &FbxDocumentInfo::mAuthor},     {"Keywords", &FbxDocumentInfo::mKeywords},
    {"Revision", &FbxDocumentInfo::mRevision}, {"Comment", &FbxDocumentInfo::mComment}};

}  // namespace fbxsdk
