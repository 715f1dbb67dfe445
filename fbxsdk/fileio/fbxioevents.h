// What readers and writers announce: to the manager's plug-ins that an import or export starts or has ended,
// and to a document's own handlers that its file refers to another document.
#pragma once

#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/base/fwd.h"
#include "fbxsdk/objects/fbxemitter.h"

namespace fbxsdk {

template <class Event>
class FbxDocumentEvent : public FbxEvent<Event> {
public:
    explicit FbxDocumentEvent(FbxDocument* document) : mDocument(document) {}

    FbxDocument* mDocument;
};

class FbxEventPreImport : public FbxDocumentEvent<FbxEventPreImport> {
public:
    using FbxDocumentEvent::FbxDocumentEvent;
    static const char* EventName() { return "FbxEventPreImport"; }
};

class FbxEventPostImport : public FbxDocumentEvent<FbxEventPostImport> {
public:
    using FbxDocumentEvent::FbxDocumentEvent;
    static const char* EventName() { return "FbxEventPostImport"; }
};

class FbxEventPreExport : public FbxDocumentEvent<FbxEventPreExport> {
public:
    using FbxDocumentEvent::FbxDocumentEvent;
    static const char* EventName() { return "FbxEventPreExport"; }
};

class FbxEventPostExport : public FbxDocumentEvent<FbxEventPostExport> {
public:
    using FbxDocumentEvent::FbxDocumentEvent;
    static const char* EventName() { return "FbxEventPostExport"; }
};

class FbxEventReferencedDocument : public FbxEvent<FbxEventReferencedDocument> {
public:
    static const char* EventName() { return "FbxEventReferencedDocument"; }

    FbxString mDocumentName;
    FbxString mObjectType;
    FbxString mParentPath;
    FbxString mFilePathUrl;
};

}  // namespace fbxsdk
