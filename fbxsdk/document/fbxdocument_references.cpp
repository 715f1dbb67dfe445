// Documents inside documents, and the references between the objects of different documents. Files can nest
// documents as deeply as they like, also in a circle, so every walk here keeps its own stack and visits a
// document once.
#include <unordered_set>
#include <vector>

#include "fbxsdk/document/fbxdocument.h"

namespace fbxsdk {

namespace {

// Calls visit(object, owner) for each member of the document, with the members of a member document right
// behind it, and for each document itself after its members.
template <class Visit>
void VisitContent(const FbxDocument* document, Visit visit) {
    // One document on the way down, and the index of the member to visit next in it.
    struct Level {
        const FbxDocument* document;
        int next;
    };
    std::vector<Level> levels{{document, 0}};
    // The starting document counts as seen from the outset. If A holds B and B holds A, the calls
    // are B as member, A as member, B as owner, A as owner, and then the walk ends.
    std::unordered_set<const FbxObject*> seen{document};
    while (!levels.empty()) {
        Level& level = levels.back();
        FbxObject* member = level.document->GetMember(level.next++);
        // A null member means the index has passed the end, so this document is finished. Its
        // pointer is copied out first because the pop ends the reference to the level.
        if (!member) {
            const FbxDocument* done = level.document;
            levels.pop_back();
            visit(const_cast<FbxDocument*>(done), true);
            continue;
        }
        visit(member, false);
        // Pushing may move the vector's storage, so `level` must not be used after it. A document
        // that is met again is still visited as a member, but its content isn't walked twice.
        if (member->Is<FbxDocument>() && seen.insert(member).second) {
            levels.push_back({static_cast<FbxDocument*>(member), 0});
        }
    }
}

// Appends to an array what is not in it yet.
template <class T>
class UniqueAppender {
public:
    // The array is emptied on construction, so the functions below create the appender before they
    // return early for a null document; the caller then gets an empty array with the count 0.
    explicit UniqueAppender(FbxArray<T*>& array) : mArray(array) { mArray.Clear(); }
    void Add(T* object) {
        // Null is dropped here, so callers can pass the document of an object that is in none.
        if (object && mSeen.insert(object).second) mArray.Add(object);
    }

private:
    FbxArray<T*>& mArray;
    std::unordered_set<const T*> mSeen;
};

}  // namespace

void FbxDocument::Compact() {
    VisitContent(this, [](FbxObject* object, bool asDocument) {
        if (asDocument) {
            auto* document = static_cast<FbxDocument*>(object);
            document->mTakeInfos.shrink_to_fit();
            // The qualified name bypasses the virtual call, which would start a whole new walk for
            // each nested document. Documents are compacted on their owner visit and therefore
            // skipped when they come up as members.
            document->FbxCollection::Compact();
        } else if (!object->Is<FbxDocument>()) {
            object->Compact();
        }
    });
}

void FbxDocument::SetDocument(FbxDocument* document) {
    FbxDocument* current = GetDocument();
    if (current == document) return;
    if (current) DisconnectDstObject(current);
    // The object may already be connected to the new document while GetDocument reports another
    // one; the test prevents a second connection.
    if (document && !IsConnectedDstObject(document)) ConnectDstObject(document);
}

void FbxDocument::GetDocumentPathToRootDocument(FbxArray<FbxDocument*>& documents, bool first) const {
    if (first) documents.Clear();
    std::vector<FbxDocument*> path;
    std::unordered_set<const FbxDocument*> seen;
    // The climb goes from the inside out and stops at the first document seen before, so a circle
    // ends it.
    for (auto* document = const_cast<FbxDocument*>(this); document && seen.insert(document).second;
         document = document->GetDocument()) {
        path.push_back(document);
    }
    for (FbxDocument* document : path) {
        // Inserting at the front turns the order round: for C inside B inside A the path is C, B,
        // A, and the array becomes A, B, C, followed by what it held.
        documents.InsertAt(0, document);
    }
}

FbxString FbxDocument::GetPathToRootDocument() const {
    FbxArray<FbxDocument*> documents;
    GetDocumentPathToRootDocument(documents);
    FbxString path;
    for (const FbxDocument* document : documents) {
        // The separator depends on the text so far, not on the position: leading documents with
        // empty names leave no "::" at the start.
        if (!path.IsEmpty()) path += "::";
        path += document->GetNameOnly();
    }
    return path;
}

int FbxDocument::GetReferencedDocuments(FbxArray<FbxDocument*>& documents) const {
    UniqueAppender<FbxDocument> found(documents);
    // The owner flag isn't needed: a nested document comes up twice, as member and as owner, and
    // the appender drops the repetition.
    VisitContent(this, [&](FbxObject* object, bool) {
        if (const FbxObject* original = object->GetReferenceTo()) found.Add(original->GetDocument());
    });
    return documents.GetCount();
}

int FbxDocument::GetReferencedObjects(const FbxDocument* from, FbxArray<FbxObject*>& objects) const {
    UniqueAppender<FbxObject> found(objects);
    if (!from) return 0;
    VisitContent(this, [&](FbxObject* object, bool) {
        FbxObject* original = object->GetReferenceTo();
        if (original && original->GetDocument() == from) found.Add(original);
    });
    return objects.GetCount();
}

int FbxDocument::GetReferencingDocuments(FbxArray<FbxDocument*>& documents) const {
    // Many objects of one document may refer to this content; the appender lists that document
    // once.
    UniqueAppender<FbxDocument> found(documents);
    VisitContent(this, [&](FbxObject* object, bool asDocument) {
        const int count = object->GetReferencedByCount();
        for (int i = 0; i < count; ++i) {
            FbxDocument* document = object->GetReferencedBy(i)->GetDocument();
            if (asDocument && document == object) continue;
            found.Add(document);
        }
    });
    return documents.GetCount();
}

int FbxDocument::GetReferencingObjects(const FbxDocument* from, FbxArray<FbxObject*>& objects) const {
    UniqueAppender<FbxObject> found(objects);
    if (!from) return 0;
    // The walk goes through `from`, not through this document: each object there is asked what it
    // refers to. That misses references to this document itself, as its own GetDocument is the
    // enclosing one, so the owner visits look for those from the other end.
    VisitContent(from, [&](FbxObject* object, bool asDocument) {
        if (!asDocument) {
            const FbxObject* original = object->GetReferenceTo();
            if (original && original->GetDocument() == this) found.Add(object);
            return;
        }
        // The objects inside this part of `from` that refer to this document itself.
        const int count = GetReferencedByCount();
        for (int i = 0; i < count; ++i) {
            FbxObject* referring = GetReferencedBy(i);
            if (referring->GetDocument() == object) found.Add(referring);
        }
    });
    return objects.GetCount();
}

}  // namespace fbxsdk
