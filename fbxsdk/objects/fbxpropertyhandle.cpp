#include "fbxsdk/objects/fbxpropertyhandle.h"

#include <functional>
#include <string_view>
#include <unordered_set>

#include "fbxsdk/objects/fbxpropertypage.h"

namespace fbxsdk {

namespace {

FbxPropertyInfo* InfoOf(const FbxPropertyHandle& handle) {
    return handle.GetPage() ? handle.GetPage()->GetInfo(handle.GetId()) : nullptr;
}

FbxConnectionPoint* PointOf(const FbxPropertyHandle& handle) {
    FbxPropertyConnect* connect = handle.GetPage() ? handle.GetPage()->GetConnect(handle.GetId()) : nullptr;
    return connect ? &connect->mConnectionPoint : nullptr;
}

FbxPropertyHandle HandleOf(const FbxConnectionPoint* point) {
    if (!point || !point->GetUserData()) return {};
    const auto* connect = static_cast<const FbxPropertyConnect*>(point->GetUserData());
    return {connect->mPage, connect->mId};
}

bool GetLimit(const FbxPropertyHandle& handle, FbxPropertyInfo::EValueIndex index, void* value,
              EFbxType type) {
    const FbxPropertyInfo* info = InfoOf(handle);
    return info && info->mLimits[index] && info->mLimits[index]->Get(value, type);
}

bool HasLimit(const FbxPropertyHandle& handle, FbxPropertyInfo::EValueIndex index) {
    const FbxPropertyInfo* info = InfoOf(handle);
    return info && info->mLimits[index];
}

bool SetLimit(const FbxPropertyHandle& handle, FbxPropertyInfo::EValueIndex index, const void* value,
              EFbxType type) {
    return handle.GetPage() && handle.GetPage()->SetMinMax(handle.GetId(), index, value, type);
}

// The list that can take the text, made on first use; null for another type and for a repeated text.
FbxEnumList* EnumListFor(const FbxPropertyHandle& handle, const char* text) {
    FbxPropertyInfo* info = InfoOf(handle);
    const EFbxType type = info ? info->GetType() : eFbxUndefined;
    if (type != eFbxEnum && type != eFbxEnumM) return nullptr;
    if (!info->mEnumList) info->mEnumList = std::make_unique<FbxEnumList>();
    if (type == eFbxEnum && info->mEnumList->Holds(text)) return nullptr;
    return info->mEnumList.get();
}

}  // namespace

bool operator<(const FbxPropertyHandle& a, const FbxPropertyHandle& b) {
    if (a.mPage != b.mPage) return std::less<>()(a.GetPage(), b.GetPage());
    return a.mId < b.mId;
}

// ---- Pages

FbxPropertyHandle FbxPropertyHandle::Create() {
    return {new FbxPropertyPage, kRootId};
}

FbxPropertyHandle FbxPropertyHandle::Create(const FbxPropertyHandle& instanceOf) {
    return {new FbxPropertyPage(instanceOf.mPage), kRootId};
}

FbxPropertyHandle FbxPropertyHandle::Create(const char* name, EFbxType type) {
    return {new FbxPropertyPage(name, type), kRootId};
}

FbxPropertyHandle FbxPropertyHandle::Create(const char* name, const FbxPropertyHandle& typeInfo) {
    return {new FbxPropertyPage(name, typeInfo.mPage), kRootId};
}

void FbxPropertyHandle::SetPageDataPtr(void* data) const {
    if (mPage) mPage->SetDataPtr(data);
}

void* FbxPropertyHandle::GetPageDataPtr() const {
    return mPage ? mPage->GetDataPtr() : nullptr;
}

bool FbxPropertyHandle::PushPropertiesToParentInstance() const {
    return mPage && mId == kRootId && mPage->PushPropertiesToParentInstance();
}

bool FbxPropertyHandle::IsAReferenceTo() const {
    return GetReferenceTo() != nullptr;
}

void* FbxPropertyHandle::GetReferenceTo() const {
    const FbxPropertyPage* referenced = mPage ? mPage->GetInstanceOf() : nullptr;
    return referenced ? referenced->GetDataPtr() : nullptr;
}

int FbxPropertyHandle::GetReferenceDepth() const {
    int depth = 0;
    for (const FbxPropertyPage* page = mPage; page; page = page->GetInstanceOf())
        ++depth;
    return depth;
}

bool FbxPropertyHandle::IsReferencedBy() const {
    return GetReferencedByCount() > 0;
}

int FbxPropertyHandle::GetReferencedByCount() const {
    return mPage ? mPage->GetInstances().GetCount() : 0;
}

void* FbxPropertyHandle::GetReferencedBy(int index) const {
    return mPage ? mPage->GetInstances()[index]->GetDataPtr() : nullptr;
}

// ---- The tree

FbxPropertyHandle FbxPropertyHandle::Add(const char* name, const FbxPropertyHandle& typeInfo) const {
    return {mPage, mPage ? mPage->Add(mId, name, typeInfo.mPage) : kNoId};
}

bool FbxPropertyHandle::Destroy() {
    if (!mPage) return false;
    if (mId != kRootId) return mPage->Remove(mId);
    delete mPage;
    *this = {};
    return true;
}

bool FbxPropertyHandle::SetParent(const FbxPropertyHandle&) {
    return false;
}

FbxPropertyHandle FbxPropertyHandle::GetParent() const {
    return {mPage, mPage ? mPage->GetParentId(mId) : kNoId};
}

FbxPropertyHandle FbxPropertyHandle::GetChild() const {
    return {mPage, Valid() ? mPage->GetNextChild(mId, mId) : kNoId};
}

FbxPropertyHandle FbxPropertyHandle::GetSibling() const {
    const int parentId = mPage ? mPage->GetParentId(mId) : kNoId;
    return {mPage, parentId >= 0 ? mPage->GetNextChild(parentId, mId) : kNoId};
}

FbxPropertyHandle FbxPropertyHandle::GetFirstDescendent() const {
    return GetNextDescendent(*this);
}

FbxPropertyHandle FbxPropertyHandle::GetNextDescendent(const FbxPropertyHandle& after) const {
    if (!Valid() || after.mPage != mPage) return {mPage, kNoId};
    FbxPropertyHandle next = after;
    do {
        next.mId = mPage->GetMinimumPropertyIdAndEntry(next.mId, nullptr);
    } while (next.mId != kNoId && !next.IsDescendentOf(*this));
    return next;
}

bool FbxPropertyHandle::IsChildOf(const FbxPropertyHandle& parent) const {
    return mPage && mPage == parent.mPage && mPage->GetParentId(mId) == parent.mId;
}

bool FbxPropertyHandle::IsDescendentOf(const FbxPropertyHandle& ancestor) const {
    if (!mPage || mPage != ancestor.mPage) return false;
    if (ancestor.mId <= kRootId) return true;
    // A parent's id is always below its child's.
    int id = mPage->GetParentId(mId);
    while (id > ancestor.mId)
        id = mPage->GetParentId(id);
    return id == ancestor.mId;
}

FbxPropertyHandle FbxPropertyHandle::Find(const char* name, bool caseSensitive) const {
    return {mPage, mPage ? mPage->FastFind(mId, name, nullptr, caseSensitive) : kNoId};
}

FbxPropertyHandle FbxPropertyHandle::Find(const char* name, const FbxPropertyHandle& typeInfo,
                                          bool caseSensitive) const {
    return {mPage, mPage ? mPage->FastFind(mId, name, typeInfo.mPage, caseSensitive) : kNoId};
}

FbxPropertyHandle FbxPropertyHandle::Find(const char* name, const char* separators,
                                          bool caseSensitive) const {
    return {mPage, mPage ? mPage->Find(mId, name, nullptr, caseSensitive, separators) : kNoId};
}

FbxPropertyHandle FbxPropertyHandle::Find(const char* name, const char* separators,
                                          const FbxPropertyHandle& typeInfo, bool caseSensitive) const {
    return {mPage, mPage ? mPage->Find(mId, name, typeInfo.mPage, caseSensitive, separators) : kNoId};
}

void FbxPropertyHandle::BeginCreateOrFindProperty() const {
    if (mPage) mPage->BeginCreateOrFindProperty();
}

void FbxPropertyHandle::EndCreateOrFindProperty() const {
    if (mPage) mPage->EndCreateOrFindProperty();
}

// ---- The description

const char* FbxPropertyHandle::GetName() const {
    return mPage ? mPage->GetName(mId) : "";
}

const char* FbxPropertyHandle::GetLabel() const {
    const FbxPropertyInfo* info = InfoOf(*this);
    return info ? info->mLabel.Buffer() : "";
}

bool FbxPropertyHandle::SetName(const char* name) const {
    return mPage && mPage->Rename(mId, name);
}

bool FbxPropertyHandle::SetLabel(const char* label) const {
    FbxPropertyInfo* info = InfoOf(*this);
    if (info) info->mLabel = label;
    return info != nullptr;
}

EFbxType FbxPropertyHandle::GetType() const {
    const FbxPropertyInfo* info = InfoOf(*this);
    return info ? info->GetType() : eFbxUndefined;
}

FbxPropertyHandle FbxPropertyHandle::GetTypeInfo() const {
    const FbxPropertyInfo* info = InfoOf(*this);
    if (!info || !info->mTypePage) return {};
    return {info->mTypePage, kRootId};
}

int FbxPropertyHandle::GetUserTag() const {
    const FbxPropertyInfo* info = InfoOf(*this);
    return info ? info->mUserTag : 0;
}

bool FbxPropertyHandle::SetUserTag(int tag) const {
    FbxPropertyInfo* info = InfoOf(*this);
    if (info) info->mUserTag = tag;
    return info != nullptr;
}

void* FbxPropertyHandle::GetUserData() const {
    const FbxPropertyInfo* info = InfoOf(*this);
    return info ? info->mUserData : nullptr;
}

bool FbxPropertyHandle::SetUserData(const void* data) const {
    FbxPropertyInfo* info = InfoOf(*this);
    if (info) info->mUserData = const_cast<void*>(data);
    return info != nullptr;
}

int FbxPropertyHandle::GetEnumCount() const {
    const FbxPropertyInfo* info = InfoOf(*this);
    return info && info->mEnumList ? info->mEnumList->GetCount() : 0;
}

const char* FbxPropertyHandle::GetEnumValue(int index) const {
    const FbxPropertyInfo* info = InfoOf(*this);
    return info && info->mEnumList ? info->mEnumList->GetStringAt(index) : nullptr;
}

int FbxPropertyHandle::AddEnumValue(const char* text) const {
    FbxEnumList* list = EnumListFor(*this, text);
    return list ? list->Add(text) : -1;
}

bool FbxPropertyHandle::SetEnumValues(std::span<const std::string> texts) const {
    FbxPropertyInfo* info = InfoOf(*this);
    const EFbxType type = info ? info->GetType() : eFbxUndefined;
    if (type != eFbxEnum && type != eFbxEnumM) return false;
    info->mEnumList = std::make_unique<FbxEnumList>();
    std::unordered_set<std::string_view> known;
    known.reserve(texts.size());
    for (const std::string& text : texts) {
        if (type == eFbxEnumM || known.insert(text).second) info->mEnumList->Add(text.c_str());
    }
    return true;
}

void FbxPropertyHandle::CopyEnumValues(const FbxPropertyHandle& source) const {
    auto texts = std::make_unique<FbxEnumList>();
    for (int i = 0, count = source.GetEnumCount(); i < count; ++i)
        texts->Add(source.GetEnumValue(i));
    if (FbxPropertyInfo* info = InfoOf(*this)) info->mEnumList = std::move(texts);
}

bool FbxPropertyHandle::InsertEnumValue(int index, const char* text) const {
    FbxEnumList* list = EnumListFor(*this, text);
    return list && list->InsertAt(index, text) >= 0;
}

bool FbxPropertyHandle::SetEnumValue(int index, const char* text) const {
    FbxEnumList* list = EnumListFor(*this, text);
    return list && list->SetStringAt(index, text);
}

bool FbxPropertyHandle::RemoveEnumValue(int index) const {
    FbxPropertyInfo* info = InfoOf(*this);
    if (!info || !info->mEnumList || index < 0 || index >= info->mEnumList->GetCount()) return false;
    info->mEnumList->RemoveAt(index);
    return true;
}

bool FbxPropertyHandle::HasMin() const {
    return HasLimit(*this, FbxPropertyInfo::eValueMin);
}
bool FbxPropertyHandle::HasSoftMin() const {
    return HasLimit(*this, FbxPropertyInfo::eValueSoftMin);
}
bool FbxPropertyHandle::HasMax() const {
    return HasLimit(*this, FbxPropertyInfo::eValueMax);
}
bool FbxPropertyHandle::HasSoftMax() const {
    return HasLimit(*this, FbxPropertyInfo::eValueSoftMax);
}
bool FbxPropertyHandle::GetMin(void* value, EFbxType type) const {
    return GetLimit(*this, FbxPropertyInfo::eValueMin, value, type);
}
bool FbxPropertyHandle::GetSoftMin(void* value, EFbxType type) const {
    return GetLimit(*this, FbxPropertyInfo::eValueSoftMin, value, type);
}
bool FbxPropertyHandle::GetMax(void* value, EFbxType type) const {
    return GetLimit(*this, FbxPropertyInfo::eValueMax, value, type);
}
bool FbxPropertyHandle::GetSoftMax(void* value, EFbxType type) const {
    return GetLimit(*this, FbxPropertyInfo::eValueSoftMax, value, type);
}
bool FbxPropertyHandle::SetMin(const void* value, EFbxType type) const {
    return SetLimit(*this, FbxPropertyInfo::eValueMin, value, type);
}
bool FbxPropertyHandle::SetSoftMin(const void* value, EFbxType type) const {
    return SetLimit(*this, FbxPropertyInfo::eValueSoftMin, value, type);
}
bool FbxPropertyHandle::SetMax(const void* value, EFbxType type) const {
    return SetLimit(*this, FbxPropertyInfo::eValueMax, value, type);
}
bool FbxPropertyHandle::SetSoftMax(const void* value, EFbxType type) const {
    return SetLimit(*this, FbxPropertyInfo::eValueSoftMax, value, type);
}

// ---- Flags and values

int FbxPropertyHandle::GetFlags() const {
    return mPage ? mPage->GetFlags(mId) : 0;
}

bool FbxPropertyHandle::ModifyFlags(int flags, bool value) const {
    return mPage && mPage->ModifyFlags(mId, flags, value);
}

FbxPropertyFlags::EInheritType FbxPropertyHandle::GetFlagsInheritType(int flags, bool checkReferences) const {
    return mPage ? mPage->GetFlagsInheritType(flags, checkReferences, mId) : FbxPropertyFlags::eInherit;
}

bool FbxPropertyHandle::SetFlagsInheritType(int flags, FbxPropertyFlags::EInheritType state) const {
    return mPage && mPage->SetFlagsInheritType(state, flags, mId);
}

bool FbxPropertyHandle::Get(void* value, EFbxType type) const {
    const FbxPropertyValue* stored = mPage ? mPage->GetValue(mId) : nullptr;
    return stored && stored->Get(value, type);
}

bool FbxPropertyHandle::Set(const void* value, EFbxType type, bool checkEquality) const {
    return mPage && mPage->Set(mId, value, type, checkEquality);
}

bool FbxPropertyHandle::Holds(const void* value, EFbxType type) const {
    return mPage && mPage->Holds(mId, value, type);
}

FbxPropertyFlags::EInheritType FbxPropertyHandle::GetValueInheritType(bool checkReferences) const {
    const FbxPropertyPage* holder = mPage ? mPage->GetValueHolder(mId) : nullptr;
    if (!holder) return FbxPropertyFlags::eInherit;
    if (holder == mPage) return FbxPropertyFlags::eOverride;
    const FbxPropertyPage* above = holder->GetInstanceOf();
    return checkReferences && above && above->GetValue(mId) ? FbxPropertyFlags::eOverride
                                                            : FbxPropertyFlags::eInherit;
}

bool FbxPropertyHandle::SetValueInheritType(FbxPropertyFlags::EInheritType state) const {
    if (!mPage || state == FbxPropertyFlags::eDeleted) return false;
    mPage->ChangePropertyItemState(mId, state);
    const FbxPropertyPage* holder = mPage->GetValueHolder(mId);
    return holder && (holder == mPage) == (state == FbxPropertyFlags::eOverride);
}

bool FbxPropertyHandle::GetDefaultValue(void* value, EFbxType type) const {
    const FbxPropertyValue* first = mPage ? mPage->GetFirstPropertyItem(mId) : nullptr;
    return first && first->Get(value, type);
}

// ---- Connections

bool FbxPropertyHandle::ConnectSrc(const FbxPropertyHandle& source, FbxConnection::EType type) const {
    return mPage && mPage->ConnectSrc(mId, source.mPage, source.mId, type);
}

bool FbxPropertyHandle::ConnectDst(const FbxPropertyHandle& destination, FbxConnection::EType type) const {
    return destination.ConnectSrc(*this, type);
}

bool FbxPropertyHandle::DisconnectSrc(const FbxPropertyHandle& source) const {
    return mPage && mPage->DisconnectSrc(mId, source.mPage, source.mId);
}

bool FbxPropertyHandle::DisconnectDst(const FbxPropertyHandle& destination) const {
    return destination.DisconnectSrc(*this);
}

bool FbxPropertyHandle::IsConnectedSrc(const FbxPropertyHandle& source) const {
    return mPage && mPage->IsConnectedSrc(mId, source.mPage, source.mId);
}

bool FbxPropertyHandle::IsConnectedDst(const FbxPropertyHandle& destination) const {
    return destination.IsConnectedSrc(*this);
}

int FbxPropertyHandle::GetSrcCount(FbxConnectionPointFilter* filter) const {
    FbxConnectionPoint* point = PointOf(*this);
    return point ? point->GetSrcCount(filter) : 0;
}

int FbxPropertyHandle::GetDstCount(FbxConnectionPointFilter* filter) const {
    FbxConnectionPoint* point = PointOf(*this);
    return point ? point->GetDstCount(filter) : 0;
}

FbxPropertyHandle FbxPropertyHandle::GetSrc(FbxConnectionPointFilter* filter, int index) const {
    FbxConnectionPoint* point = PointOf(*this);
    return HandleOf(point ? point->GetSrc(filter, index) : nullptr);
}

FbxPropertyHandle FbxPropertyHandle::GetDst(FbxConnectionPointFilter* filter, int index) const {
    FbxConnectionPoint* point = PointOf(*this);
    return HandleOf(point ? point->GetDst(filter, index) : nullptr);
}

void FbxPropertyHandle::GetSources(FbxConnectionPointFilter* filter,
                                   std::vector<FbxPropertyHandle>& found) const {
    FbxConnectionPoint* point = PointOf(*this);
    if (!point) return;
    if (!filter) {
        const FbxConnectionPoint::ConnectionList& all = point->GetConnections();
        const int count = all.GetSrcCount();
        found.reserve(found.size() + static_cast<std::size_t>(count));
        for (int i = 0; i < count; ++i)
            found.push_back(HandleOf(all.GetSrc(i)));
        return;
    }
    std::vector<FbxConnectionPoint*> sources;
    point->GetSources(filter, sources);
    found.reserve(found.size() + sources.size());
    for (const FbxConnectionPoint* source : sources)
        found.push_back(HandleOf(source));
}

std::uint32_t FbxPropertyHandle::GetConnectChangeCount() const {
    const FbxConnectionPoint* point = PointOf(*this);
    return point ? point->GetChangeCount() : 0;
}

void FbxPropertyHandle::ClearConnectCache() const {
    if (FbxConnectionPoint* point = PointOf(*this)) point->SubConnectRemoveAll();
}

void FbxPropertyHandle::ClearConnectCacheOfOtherEnds() const {
    const FbxConnectionPoint* point = PointOf(*this);
    if (!point) return;
    const FbxConnectionPoint::ConnectionList& connections = point->GetConnections();
    for (int i = 0; i < connections.GetSrcCount(); ++i)
        connections.GetSrc(i)->SubConnectRemoveAll();
    for (int i = 0; i < connections.GetDstCount(); ++i)
        connections.GetDst(i)->SubConnectRemoveAll();
}

void FbxPropertyHandle::WipeAllConnections() const {
    if (FbxConnectionPoint* point = PointOf(*this)) point->WipeConnectionList();
}

void FbxPropertyHandle::GetConnected(std::vector<FbxPropertyHandle>& found) const {
    if (mPage) mPage->GetConnected(found);
}

void FbxPropertyHandle::GetOverridden(std::vector<FbxPropertyHandle>& found) const {
    if (mPage) mPage->GetOverridden(found);
}

}  // namespace fbxsdk
