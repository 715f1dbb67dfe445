/*
 * Keeps the names under which a file refers to objects. The writing table maps an object to its
 * name. The reading table is filled with entries first, then ResolveForDocument may be run on
 * other documents to put real objects into them, after which the lookups and the checks for
 * externals show what was found.
 */
#include "fbxsdk/fileio/fbx/ktypereferences.h"

#include <algorithm>
#include <string>
#include <string_view>

#include "fbxsdk/document/fbxdocument.h"
#include "fbxsdk/fileio/fbx/kreferencedepth.h"

namespace fbxsdk {

// A second name for the same object is dropped, since emplace leaves an existing entry alone.
void KTypeWriteReferences::AddReference(const FbxObject* object, const char* name) {
    mNames.emplace(object, name);
}

bool KTypeWriteReferences::GetReferenceName(const FbxObject* object, FbxString& name) const {
    const auto found = mNames.find(object);
    if (found == mNames.end()) return false;
    name = found->second;
    return true;
}

void KTypeReadReferences::AddReference(bool isExternal, const char* referenceName, const char* objectName,
                                       const char* rootDocumentName, const char* documentPath,
                                       std::int64_t id) {
    // The index is taken before the push, so it is that of the new entry. A repeated name still
    // adds an entry, which can be resolved and is seen by the checks for externals, but lookup by
    // name keeps giving the first.
    mIndices.emplace(referenceName, mReferences.size());
    mReferences.push_back(
        {isExternal, referenceName, objectName, rootDocumentName, documentPath, nullptr, id});
}

// On a miss the object and the external flag are reset, while objectName and id keep what the
// caller had in them.
bool KTypeReadReferences::GetReferenceResolution(const char* referenceName, FbxString& objectName,
                                                 std::int64_t& id, bool& isExternal,
                                                 FbxObject*& object) const {
    const auto found = mIndices.find(referenceName);
    if (found == mIndices.end()) {
        object = nullptr;
        isExternal = false;
        return false;
    }
    const KTypeReadReferenceInfo& reference = mReferences[found->second];
    objectName = reference.mObjectName;
    id = reference.mId;
    isExternal = reference.mIsExternal;
    object = reference.mObject;
    return true;
}

void KTypeReadReferences::ResolveForDocument(const FbxDocument* document, const FbxDocument* other,
                                             bool isLibrary) {
    if (!document || !other || mReferences.empty()) return;
    const bool isExternal = isLibrary || document->GetRootDocument() != other->GetRootDocument();
    for (const FbxDocument* visited : GetDocumentHierarchy(other)) {
        // What the file holds itself is found by its id: a namesake elsewhere isn't meant.
        const FbxString path = visited->GetPathToRootDocument();
        // Keyed by name so that the members are walked once for all references. It allows
        // duplicates because several references may want the same object. The keys are views of
        // strings inside mReferences, which must not grow while the map is in use.
        std::unordered_multimap<std::string_view, KTypeReadReferenceInfo*> wanted;
        for (KTypeReadReferenceInfo& reference : mReferences) {
            if (reference.mId == -1 && reference.mDocumentPath == path)
                wanted.emplace(reference.mObjectName.Buffer(), &reference);
        }
        if (wanted.empty()) continue;
        for (int i = 0, count = visited->GetSrcObjectCount(); i < count; ++i) {
            FbxObject* member = visited->GetSrcObject(i);
            const FbxString name = member->GetNameWithNameSpacePrefix();
            const auto [first, last] = wanted.equal_range(name.Buffer());
            for (auto match = first; match != last; ++match) {
                // A later member of the same name replaces an earlier match, so the last one found
                // counts.
                match->second->mObject = member;
                match->second->mIsExternal = isExternal;
            }
        }
    }
}

bool KTypeReadReferences::DocumentHasExternals(const char* documentPath) const {
    return std::any_of(mReferences.begin(), mReferences.end(), [&](const KTypeReadReferenceInfo& reference) {
        return reference.mIsExternal && reference.mDocumentPath == documentPath;
    });
}

bool KTypeReadReferences::AreAllExternalReferencesResolved() const {
    return std::none_of(mReferences.begin(), mReferences.end(), [](const KTypeReadReferenceInfo& reference) {
        return reference.mIsExternal && !reference.mObject;
    });
}

}  // namespace fbxsdk
