// A document: the collection that an import fills and an export writes. What is created inside it is a
// member. It carries what belongs to the file as a whole: the document info, which it owns, the take infos,
// which it owns, the name of the active animation stack and the list of its root members. Documents nest. One
// thread at a time.
#pragma once

#include <memory>
#include <span>

#include "fbxsdk/base/fbxarray.h"
#include "fbxsdk/base/fbxheapcontainers.h"
#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/document/fbxcollection.h"
#include "fbxsdk/document/fbxtakeinfo.h"
#include "fbxsdk/objects/fbxpropertyt.h"
#include "fbxsdk/objects/fbxweakptr.h"

namespace fbxsdk {

class FbxDocument : public FbxCollection {
    FBX_OBJECT(FbxDocument, FbxCollection);

public:
    // The root members are the sources of this property.
    FbxPropertyT<FbxObject*> SourceObject;
    // The stack that is current when the scene has two or more. Once somebody asked for that one, as
    // evaluations do, a new name counts in files alone.
    FbxPropertyT<FbxString> ActiveAnimStackName;

    // Takes over the other document's settings and info, and appends its take infos; no member.
    FbxObject& Copy(const FbxObject& other) override;
    void Compact() override;
    // Disconnects every member and ends the document info.
    bool Clear() override;

    // Null after Clear, until one is set.
    FbxDocumentInfo* GetDocumentInfo() const;
    // The document destroys the info it had and owns the given one from now on; null is allowed.
    void SetDocumentInfo(FbxDocumentInfo* info);

    FbxPeripheral* GetPeripheral() override;
    // The peripheral stays the caller's.
    void SetPeripheral(FbxPeripheral* peripheral);
    // Off-load or load the content of every member; the number of members that did it.
    int UnloadContent(FbxStatus* status = nullptr);
    int LoadContent(FbxStatus* status = nullptr);

    virtual bool IsRootMember(const FbxObject* member) const;
    int GetRootMemberCount() const;
    int GetRootMemberCount(const FbxCriteria& criteria) const;
    FbxObject* GetRootMember(int index = 0) const;
    FbxObject* GetRootMember(const FbxCriteria& criteria, int index = 0) const;

    // Makes this a sub-document of the given document; null takes it out of the one it is in.
    void SetDocument(FbxDocument* document) override;
    // The names of the enclosing documents and of this one, outermost first, joined with "::".
    FbxString GetPathToRootDocument() const;
    // Puts the enclosing documents, outermost first, and this one in front of what the array holds; first
    // empties it.
    void GetDocumentPathToRootDocument(FbxArray<FbxDocument*>& documents, bool first = true) const;
    // References between documents: each call empties the array, fills it without duplicates and returns its
    // count.
    int GetReferencedDocuments(FbxArray<FbxDocument*>& documents) const;
    int GetReferencedObjects(const FbxDocument* from, FbxArray<FbxObject*>& objects) const;
    int GetReferencingDocuments(FbxArray<FbxDocument*>& documents) const;
    int GetReferencingObjects(const FbxDocument* from, FbxArray<FbxObject*>& objects) const;

    // Creates a member stack with a layer "Layer0"; fails when the name is taken.
    bool CreateAnimStack(const char* name, FbxStatus* status = nullptr);
    // Destroys the first stack of that name with its layers, keys and sounds, but for what other stacks use.
    bool RemoveAnimStack(const char* name);
    // Deletes the texts that the array holds, then fills it with new ones, one for each member stack.
    void FillAnimStackNameArray(FbxArray<FbxString*>& names) const;

    // Keeps a copy under the take's name and resets the stack of that name from it; false without such a
    // stack.
    bool SetTakeInfo(const FbxTakeInfo& takeInfo);
    // The same for many at once; how many have their stack here.
    int SetTakeInfos(std::span<const FbxTakeInfo> takeInfos);
    // Null when there is none of that name; the document owns the result.
    FbxTakeInfo* GetTakeInfo(const char* name) const;

    // Makes a video for each file texture, light and shader description that names a file and has none yet.
    // Writers do this first.
    void ConnectVideos();

protected:
    void Construct(const FbxObject* from) override;
    void ConstructProperties(bool forceSet) override;
    void Destruct(bool recursive) override;
    bool ConnectNotify(const FbxConnectEvent& event) override;

    void ClearTakeInfos();

private:
    void DestroyDocumentInfo();
    // Moves the content of every member; the number of members that did it.
    int MoveContent(int (FbxObject::*move)(), FbxStatus* status);

    FbxHeapVector<std::unique_ptr<FbxTakeInfo, FbxDeleter<FbxTakeInfo>>> mTakeInfos;
    FbxPeripheral* mPeripheral = nullptr;
    FbxWeakPtr<FbxDocumentInfo> mDocumentInfo;
};

}  // namespace fbxsdk
