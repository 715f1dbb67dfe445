/*
 * Ties a document's members to the data that belongs to the whole file. Members and root members
 * are two separate connection lists, on RootProperty and on SourceObject. The document info is
 * taken away from the manager so that this document alone ends it, while take infos sit in a
 * vector of owning pointers and are matched to animation stacks by name. Content moves run over
 * the members and need a peripheral to be set first.
 */
#include "fbxsdk/document/fbxdocument.h"

#include <string>
#include <string_view>
#include <unordered_map>

#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/base/fbxstatus.h"
#include "fbxsdk/document/fbxdocumentinfo.h"
#include "fbxsdk/objects/fbxconnectevent.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxmanager.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

namespace fbxsdk {

namespace {

// Both documents show the same thumbnail afterwards.
void CopyInfo(const FbxDocumentInfo& from, FbxDocumentInfo& to) {
    to.Copy(from);
    to.SetSceneThumbnail(from.GetSceneThumbnail());
}

}  // namespace

void FbxDocument::Construct(const FbxObject* from) {
    FbxCollection::Construct(from);
    mPeripheral = nullptr;
    // The document gets an info of its own before the source is looked at, so a clone copies the
    // contents of the other info and never shares the object.
    SetDocumentInfo(FbxDocumentInfo::Create(GetFbxManager(), ""));
    if (!from || !from->Is<FbxDocument>()) return;
    if (FbxDocumentInfo* info = static_cast<const FbxDocument*>(from)->GetDocumentInfo())
        CopyInfo(*info, *mDocumentInfo);
}

void FbxDocument::Destruct(bool recursive) {
    ClearTakeInfos();
    DestroyDocumentInfo();
    FbxCollection::Destruct(recursive);
}

// Only the connections and the info go: the take infos, the peripheral and the name of the active
// stack stay.
bool FbxDocument::Clear() {
    DestroyDocumentInfo();
    return FbxCollection::Clear();
}

FbxObject& FbxDocument::Copy(const FbxObject& other) {
    if (!Copyable(other)) return *this;
    const FbxDocument& source = static_cast<const FbxDocument&>(other);
    FbxCollection::Copy(other);
    mPeripheral = source.mPeripheral;
    ActiveAnimStackName.Set(source.ActiveAnimStackName.Get());
    // Take infos are appended without comparing names: two here and three in the source make five.
    // When a name then stands twice, GetTakeInfo finds the one that was here first.
    for (const auto& takeInfo : source.mTakeInfos) {
        mTakeInfos.emplace_back(FbxNew<FbxTakeInfo>(*takeInfo));
    }
    if (FbxDocumentInfo* info = GetDocumentInfo()) {
        // Emptied first, so that nothing of the old info is left even when the source has none.
        info->Clear();
        if (source.GetDocumentInfo()) CopyInfo(*source.GetDocumentInfo(), *info);
    }
    return *this;
}

bool FbxDocument::ConnectNotify(const FbxConnectEvent& event) {
    // An object is a member once at most.
    if (event.GetType() == FbxConnectEvent::eConnectRequest && event.GetDst() == RootProperty &&
        event.GetSrc().IsConnectedDstObject(this)) {
        return false;
    }
    return FbxCollection::ConnectNotify(event);
}

// ---- Document info and content

FbxDocumentInfo* FbxDocument::GetDocumentInfo() const {
    return mDocumentInfo;
}

void FbxDocument::SetDocumentInfo(FbxDocumentInfo* info) {
    // Without this test, setting the same info again would destroy the very object that is to be
    // kept.
    if (info == mDocumentInfo) return;
    DestroyDocumentInfo();
    if (!info) return;
    // Nobody else may destroy what this document owns.
    info->RootProperty.DisconnectAllDst();
    if (info->GetFbxManager()) info->GetFbxManager()->UnregisterObject(info);
    mDocumentInfo = info;
}

void FbxDocument::DestroyDocumentInfo() {
    FbxDocumentInfo* info = mDocumentInfo;
    // The member is emptied before the object is destroyed, so code that runs during the
    // destruction already finds no info here.
    mDocumentInfo = nullptr;
    if (info) info->Destroy();
}

FbxPeripheral* FbxDocument::GetPeripheral() {
    return mPeripheral;
}

void FbxDocument::SetPeripheral(FbxPeripheral* peripheral) {
    mPeripheral = peripheral;
}

int FbxDocument::UnloadContent(FbxStatus* status) {
    return MoveContent(&FbxObject::ContentUnload, status);
}

int FbxDocument::LoadContent(FbxStatus* status) {
    return MoveContent(&FbxObject::ContentLoad, status);
}

// Shared by loading and off-loading, which differ only in the member function passed in. A result
// of 1 counts as moved and 0 as failed; any other value is neither. Results of 1, 0 and 2 thus
// return 1 and leave an error in the status. A failure doesn't stop the loop.
int FbxDocument::MoveContent(int (FbxObject::*move)(), FbxStatus* status) {
    const int memberCount = GetMemberCount();
    // An empty document returns before the status is cleared, so the caller's status keeps what it
    // held.
    if (memberCount == 0) return 0;
    if (status) status->Clear();
    if (!GetPeripheral()) {
        if (status) {
            status->SetCode(FbxStatus::eUnknownError,
                            "There is no Off-load peripheral associated to the Document");
        }
        return 0;
    }
    int moved = 0;
    for (int i = 0; i < memberCount; ++i) {
        const int result = (GetMember(i)->*move)();
        if (result == 1) ++moved;
        if (result == 0 && status) {
            status->SetCode(FbxStatus::eUnknownError, "Failed to off-load one or more objects");
        }
    }
    return moved;
}

// ---- Root members

bool FbxDocument::IsRootMember(const FbxObject* member) const {
    return member && SourceObject.IsConnectedSrcObject(member);
}

int FbxDocument::GetRootMemberCount() const {
    return SourceObject.GetSrcObjectCount();
}

int FbxDocument::GetRootMemberCount(const FbxCriteria& criteria) const {
    return SourceObject.GetSrcObjectCount(criteria);
}

FbxObject* FbxDocument::GetRootMember(int index) const {
    return SourceObject.GetSrcObject(index);
}

FbxObject* FbxDocument::GetRootMember(const FbxCriteria& criteria, int index) const {
    return SourceObject.GetSrcObject(criteria, index);
}

// ---- Animation stacks and take infos

bool FbxDocument::CreateAnimStack(const char* name, FbxStatus* status) {
    if (status) status->Clear();
    if (!name) name = "";
    // Only stacks connected directly to this document are searched; one in a nested document
    // doesn't block the name.
    if (RootProperty.FindSrcObject(FbxCriteria::ObjectType(FbxAnimStack::ClassId), name)) {
        if (status) {
            status->SetCode(FbxStatus::eUnknownError, "An AnimStack with this name already exists: %s", name);
        }
        return false;
    }
    FbxAnimStack* stack = FbxAnimStack::Create(this, name);
    FbxAnimLayer* layer = FbxAnimLayer::Create(this, "Layer0");
    if (!stack || !layer) {
        if (status) {
            status->SetCode(FbxStatus::eUnknownError, "Unable to create the the animation stack: %s", name);
        }
        return false;
    }
    // The layer is created in the document and then also connected to the stack, so it is a member
    // of both.
    stack->AddMember(layer);
    return true;
}

bool FbxDocument::RemoveAnimStack(const char* name) {
    FbxObject* stack =
        name ? RootProperty.FindSrcObject(FbxCriteria::ObjectType(FbxAnimStack::ClassId), name) : nullptr;
    if (!stack) return false;
    stack->Destroy(true);
    return true;
}

void FbxDocument::FillAnimStackNameArray(FbxArray<FbxString*>& names) const {
    // The old texts are deleted, so the array must come in empty or with texts made by FbxNew that
    // nobody else deletes.
    for (FbxString* name : names) {
        FbxDelete(name);
    }
    names.Clear();
    const int count = GetMemberCount<FbxAnimStack>();
    for (int i = 0; i < count; ++i) {
        names.Add(FbxNew<FbxString>(GetMember<FbxAnimStack>(i)->GetName()));
    }
}

bool FbxDocument::SetTakeInfo(const FbxTakeInfo& takeInfo) {
    return SetTakeInfos({&takeInfo, 1}) == 1;
}

// Two name maps are built once, so that many takes don't each search all stacks and infos. Takes
// without a stack are skipped. With a single stack "A", the takes "A", "A" and "B" return 2 but
// leave one info, holding the second "A".
int FbxDocument::SetTakeInfos(std::span<const FbxTakeInfo> takeInfos) {
    std::unordered_map<std::string_view, FbxAnimStack*> stacks;
    // emplace keeps an entry that is already there, so of several stacks with one name the first
    // is used. The keys borrow the stacks' name buffers: no stack may be renamed while the map is
    // in use.
    for (FbxAnimStack* stack : GetSrcObjects<FbxAnimStack>())
        stacks.emplace(stack->GetName(), stack);
    // These keys are copies, because assigning to a stored info below also overwrites its name,
    // which a borrowed key would point into.
    std::unordered_map<std::string, FbxTakeInfo*> known;
    for (const auto& takeInfo : mTakeInfos)
        known.emplace(takeInfo->mName, takeInfo.get());
    int count = 0;
    for (const FbxTakeInfo& takeInfo : takeInfos) {
        const auto stack = stacks.find(takeInfo.mName.Buffer());
        if (stack == stacks.end()) continue;
        // For a new name the map makes a null slot, and the reference lets the branch below fill
        // it; a later take of that name in the same call then overwrites the info. The plain
        // pointers stay valid while the vector grows, since it holds owning pointers and not the
        // infos themselves.
        FbxTakeInfo*& stored = known[std::string(stack->first)];
        if (stored)
            *stored = takeInfo;
        else
            stored = mTakeInfos.emplace_back(FbxNew<FbxTakeInfo>(takeInfo)).get();
        stack->second->Reset(stored);
        ++count;
    }
    return count;
}

FbxTakeInfo* FbxDocument::GetTakeInfo(const char* name) const {
    for (const auto& takeInfo : mTakeInfos) {
        if (takeInfo->mName == name) return takeInfo.get();
    }
    return nullptr;
}

// Pointers handed out by GetTakeInfo are dead after this.
void FbxDocument::ClearTakeInfos() {
    mTakeInfos.clear();
}

void FbxDocument::ConstructProperties(bool forceSet) {
    FbxCollection::ConstructProperties(forceSet);
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&FbxDocument::SourceObject>, "SourceObject", &FbxReferenceObjectDT},
        {FbxMember<&FbxDocument::ActiveAnimStackName>, "ActiveAnimStackName", &FbxStringDT},
    };
    FbxDeclareProperties(*this, forceSet, kRows);
}

}  // namespace fbxsdk
