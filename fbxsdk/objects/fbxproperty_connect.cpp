// Connections of properties, with everything that the owners of both ends are told.
#include <algorithm>
#include <cstring>

#include "fbxsdk/objects/fbxconnectevent.h"
#include "fbxsdk/objects/fbxobject.h"
#include "fbxsdk/objects/fbxproperty.h"
#include "fbxsdk/objects/fbxquery.h"

namespace fbxsdk {

namespace {

using Event = FbxConnectEvent;

// A requested type always ends up with one bit of each of its two groups.
FbxConnection::EType CompleteType(FbxConnection::EType type) {
    int bits = type;
    if (!(bits & 0x3)) bits |= 0x2;
    if (!(bits & 0x1C)) bits |= 0x4;
    return static_cast<FbxConnection::EType>(bits);
}

bool Tell(FbxObject* owner, const Event& event) {
    return !owner || owner->ConnectNotify(event);
}

// Asks both owners, tells them that it is about to happen, does it and tells them when it has. The three
// events have consecutive numbers.
template <class Operation>
bool DoAndTell(Event::EType request, Event::EDirection direction, const FbxProperty& source,
               const FbxProperty& destination, Operation operation) {
    if (!source.IsValid() || !destination.IsValid()) return false;
    FbxObject* sourceOwner = source.GetFbxObject();
    FbxObject* destinationOwner = destination.GetFbxObject();
    const Event requestEvent(request, direction, source, destination);
    if (!Tell(sourceOwner, requestEvent) || !Tell(destinationOwner, requestEvent)) return false;
    const Event before(static_cast<Event::EType>(request + 1), direction, source, destination);
    Tell(sourceOwner, before);
    Tell(destinationOwner, before);
    if (!operation()) return false;
    const Event after(static_cast<Event::EType>(request + 2), direction, source, destination);
    Tell(sourceOwner, after);
    Tell(destinationOwner, after);
    return true;
}

FbxConnectionPointFilter* FilterOf(const FbxCriteria& criteria) {
    return criteria.GetQuery() ? criteria.GetQuery()->GetFilter() : nullptr;
}

FbxCriteria AnyObject() {
    return FbxCriteria::ObjectType(FbxObject::ClassId);
}

// The criteria for objects alone.
FbxCriteria ObjectsOf(const FbxCriteria& criteria) {
    const FbxQuery* query = criteria.GetQuery();
    if (!query) return AnyObject();
    const bool onlyObjects =
        dynamic_cast<const FbxQueryClassId*>(query) || dynamic_cast<const FbxQueryIsA*>(query);
    return onlyObjects ? criteria : AnyObject() && criteria;
}

FbxProperty RootOf(const FbxObject* object) {
    return object ? object->RootProperty : FbxProperty();
}

}  // namespace

bool FbxProperty::ConnectSrc(const FbxProperty& source, FbxConnection::EType type) {
    return DoAndTell(Event::eConnectRequest, Event::eConnectSrc, source, *this,
                     [&] { return mHandle.ConnectSrc(source.mHandle, CompleteType(type)); });
}

bool FbxProperty::ConnectDst(const FbxProperty& destination, FbxConnection::EType type) {
    return DoAndTell(Event::eConnectRequest, Event::eConnectDst, *this, destination,
                     [&] { return mHandle.ConnectDst(destination.mHandle, CompleteType(type)); });
}

bool FbxProperty::DisconnectSrc(const FbxProperty& source) {
    if (!IsConnectedSrc(source)) return false;
    return DoAndTell(Event::eDisconnectRequest, Event::eConnectSrc, source, *this,
                     [&] { return mHandle.DisconnectSrc(source.mHandle); });
}

bool FbxProperty::DisconnectDst(const FbxProperty& destination) {
    if (!IsConnectedDst(destination)) return false;
    return DoAndTell(Event::eDisconnectRequest, Event::eConnectDst, *this, destination,
                     [&] { return mHandle.DisconnectDst(destination.mHandle); });
}

bool FbxProperty::ConnectSrcObject(FbxObject* object, FbxConnection::EType type) {
    return object && ConnectSrc(object->RootProperty, type);
}

bool FbxProperty::ConnectDstObject(FbxObject* object, FbxConnection::EType type) {
    return object && ConnectDst(object->RootProperty, type);
}

bool FbxProperty::DisconnectSrcObject(FbxObject* object) {
    return object && DisconnectSrc(object->RootProperty);
}

bool FbxProperty::DisconnectDstObject(FbxObject* object) {
    return object && DisconnectDst(object->RootProperty);
}

bool FbxProperty::IsConnectedSrcObject(const FbxObject* object) const {
    return IsConnectedSrc(RootOf(object));
}

bool FbxProperty::IsConnectedDstObject(const FbxObject* object) const {
    return IsConnectedDst(RootOf(object));
}

// ---- Counts and items

int FbxProperty::GetSrcCount(const FbxCriteria& criteria) const {
    return mHandle.GetSrcCount(FilterOf(criteria));
}

int FbxProperty::GetDstCount(const FbxCriteria& criteria) const {
    return mHandle.GetDstCount(FilterOf(criteria));
}

FbxProperty FbxProperty::GetSrc(const FbxCriteria& criteria, int index) const {
    return FbxProperty(mHandle.GetSrc(FilterOf(criteria), index));
}

FbxProperty FbxProperty::GetDst(const FbxCriteria& criteria, int index) const {
    return FbxProperty(mHandle.GetDst(FilterOf(criteria), index));
}

int FbxProperty::GetSrcObjectCount() const {
    return GetSrcCount(AnyObject());
}

int FbxProperty::GetSrcObjectCount(const FbxCriteria& criteria) const {
    return GetSrcCount(ObjectsOf(criteria));
}

FbxObject* FbxProperty::GetSrcObject(int index) const {
    return GetSrc(AnyObject(), index).GetFbxObject();
}

FbxObject* FbxProperty::GetSrcObject(const FbxCriteria& criteria, int index) const {
    return GetSrc(ObjectsOf(criteria), index).GetFbxObject();
}

std::vector<FbxObject*> FbxProperty::GetSrcObjects(const FbxCriteria& criteria) const {
    std::vector<FbxPropertyHandle> ends;
    mHandle.GetSources(FilterOf(ObjectsOf(criteria)), ends);
    std::vector<FbxObject*> objects;
    objects.reserve(ends.size());
    for (const FbxPropertyHandle& end : ends)
        objects.push_back(FbxProperty(end).GetFbxObject());
    return objects;
}

int FbxProperty::GetDstObjectCount() const {
    return GetDstCount(AnyObject());
}

int FbxProperty::GetDstObjectCount(const FbxCriteria& criteria) const {
    return GetDstCount(ObjectsOf(criteria));
}

FbxObject* FbxProperty::GetDstObject(int index) const {
    return GetDst(AnyObject(), index).GetFbxObject();
}

FbxObject* FbxProperty::GetDstObject(const FbxCriteria& criteria, int index) const {
    return GetDst(ObjectsOf(criteria), index).GetFbxObject();
}

// ---- By name

FbxProperty FbxProperty::FindSrc(const FbxCriteria& criteria, const char* name, int startIndex) const {
    for (int i = std::max(startIndex, 0), count = GetSrcCount(criteria); name && i < count; ++i) {
        const FbxProperty source = GetSrc(criteria, i);
        if (std::strcmp(source.GetNameAsCStr(), name) == 0) return source;
    }
    return {};
}

FbxProperty FbxProperty::FindDst(const FbxCriteria& criteria, const char* name, int startIndex) const {
    for (int i = std::max(startIndex, 0), count = GetDstCount(criteria); name && i < count; ++i) {
        const FbxProperty destination = GetDst(criteria, i);
        if (std::strcmp(destination.GetNameAsCStr(), name) == 0) return destination;
    }
    return {};
}

FbxObject* FbxProperty::FindSrcObject(const char* name, int startIndex) const {
    return FindSrc(AnyObject(), name, startIndex).GetFbxObject();
}

FbxObject* FbxProperty::FindSrcObject(const FbxCriteria& criteria, const char* name, int startIndex) const {
    return FindSrc(ObjectsOf(criteria), name, startIndex).GetFbxObject();
}

FbxObject* FbxProperty::FindDstObject(const char* name, int startIndex) const {
    return FindDst(AnyObject(), name, startIndex).GetFbxObject();
}

FbxObject* FbxProperty::FindDstObject(const FbxCriteria& criteria, const char* name, int startIndex) const {
    return FindDst(ObjectsOf(criteria), name, startIndex).GetFbxObject();
}

FbxProperty FbxProperty::FindSrcProperty(const char* name, int startIndex) const {
    return FindSrc(FbxCriteria::IsProperty(), name, startIndex);
}

FbxProperty FbxProperty::FindDstProperty(const char* name, int startIndex) const {
    return FindDst(FbxCriteria::IsProperty(), name, startIndex);
}

// ---- All at once. An owner that is told about one may cut others.

bool FbxProperty::DisconnectAllSrc() {
    return DisconnectAllSrc(FbxCriteria());
}

bool FbxProperty::DisconnectAllSrc(const FbxCriteria& criteria) {
    bool all = true;
    for (int i = GetSrcCount(criteria) - 1; i >= 0; i = std::min(i, GetSrcCount(criteria)) - 1)
        all = DisconnectSrc(GetSrc(criteria, i)) && all;
    return all;
}

bool FbxProperty::DisconnectAllDst() {
    return DisconnectAllDst(FbxCriteria());
}

bool FbxProperty::DisconnectAllDst(const FbxCriteria& criteria) {
    bool all = true;
    for (int i = GetDstCount(criteria) - 1; i >= 0; i = std::min(i, GetDstCount(criteria)) - 1)
        all = DisconnectDst(GetDst(criteria, i)) && all;
    return all;
}

bool FbxProperty::DisconnectAllSrcObject() {
    return DisconnectAllSrc(AnyObject());
}

bool FbxProperty::DisconnectAllSrcObject(const FbxCriteria& criteria) {
    return DisconnectAllSrc(ObjectsOf(criteria));
}

bool FbxProperty::DisconnectAllDstObject() {
    return DisconnectAllDst(AnyObject());
}

bool FbxProperty::DisconnectAllDstObject(const FbxCriteria& criteria) {
    return DisconnectAllDst(ObjectsOf(criteria));
}

// ---- References

FbxPropertyT<FbxObject*>& FbxPropertyT<FbxObject*>::StaticInit(FbxObject* object, const char* name,
                                                               const FbxDataType& dataType,
                                                               FbxObject* defaultValue, bool forceSet,
                                                               int flags) {
    bool found = false;
    static_cast<FbxProperty&>(*this) = Create(object, dataType, name, "", true, &found);
    if (!found || forceSet) {
        ModifyFlag(flags, true);
        if (defaultValue) Set(defaultValue);
    }
    ModifyFlag(FbxPropertyFlags::eStatic, true);
    return *this;
}

bool FbxPropertyT<FbxObject*>::Set(FbxObject* object) {
    if (!NotifySetRequest()) return false;
    DisconnectAllSrc();
    if (object && !ConnectSrcObject(object)) return false;
    SetValueInheritType(FbxPropertyFlags::eOverride);
    return NotifySet();
}

}  // namespace fbxsdk
