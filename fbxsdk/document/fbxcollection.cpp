/*
 * Membership here is nothing but connections: each call forwards to the collection's source list,
 * so counts, indexes and lookups reflect whatever is connected at that moment. The calls that
 * change or test a single member answer false for null before any connection is touched.
 */
#include "fbxsdk/document/fbxcollection.h"

namespace fbxsdk {

bool FbxCollection::Clear() {
    return RootProperty.DisconnectAllSrcObject();
}

bool FbxCollection::AddMember(FbxObject* member) {
    return member && ConnectSrcObject(member);
}

bool FbxCollection::RemoveMember(FbxObject* member) {
    return member && DisconnectSrcObject(member);
}

bool FbxCollection::IsMember(const FbxObject* member) const {
    return member && IsConnectedSrcObject(member);
}

void FbxCollection::SetSelectedAll(bool selected) {
    const int count = GetMemberCount();
    for (int i = 0; i < count; ++i) {
        FbxObject* member = GetMember(i);
        // The count was taken before the loop, so a null member means that the list has become
        // shorter meanwhile; the walk ends there.
        if (!member) return;
        member->SetSelected(selected);
    }
}

int FbxCollection::GetMemberCount() const {
    return RootProperty.GetSrcObjectCount();
}

int FbxCollection::GetMemberCount(const FbxCriteria& criteria) const {
    return RootProperty.GetSrcObjectCount(criteria);
}

FbxObject* FbxCollection::GetMember(int index) const {
    return RootProperty.GetSrcObject(index);
}

FbxObject* FbxCollection::GetMember(const FbxCriteria& criteria, int index) const {
    return RootProperty.GetSrcObject(criteria, index);
}

}  // namespace fbxsdk
