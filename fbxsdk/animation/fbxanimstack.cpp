/*
 * Stores a clip's description and its two time spans as properties, each span split into a start
 * and a stop that are put together again on reading. Connecting the stack to something else, as to
 * a scene, makes the scene's cached answers stale; changing a span doesn't do so here.
 */
#include "fbxsdk/animation/fbxanimstack.h"

#include "fbxsdk/animation/fbxanimevaluator.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/document/fbxtakeinfo.h"
#include "fbxsdk/objects/fbxconnectevent.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

namespace fbxsdk {

void FbxAnimStack::ConstructProperties(bool forceSet) {
    FbxCollection::ConstructProperties(forceSet);
    // Both spans default to 0 to 0, so a new stack has no length until one is set.
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&FbxAnimStack::Description>, "Description", &FbxStringDT, ""},
        {FbxMember<&FbxAnimStack::LocalStart>, "LocalStart", &FbxTimeDT, FbxTime(0)},
        {FbxMember<&FbxAnimStack::LocalStop>, "LocalStop", &FbxTimeDT, FbxTime(0)},
        {FbxMember<&FbxAnimStack::ReferenceStart>, "ReferenceStart", &FbxTimeDT, FbxTime(0)},
        {FbxMember<&FbxAnimStack::ReferenceStop>, "ReferenceStop", &FbxTimeDT, FbxTime(0)},
    };
    FbxDeclareProperties(*this, forceSet, kRows);
}

bool FbxAnimStack::ConnectNotify(const FbxConnectEvent& event) {
    // It may become the scene's current one, or have been it.
    if (event.GetSrc() == RootProperty) FbxAnimEvaluator::FlushSceneOf(*this);
    return FbxCollection::ConnectNotify(event);
}

// A layer that is made in the stack is a member already; twice it would count double.
bool FbxAnimStack::AddMember(FbxObject* member) {
    return IsMember(member) || FbxCollection::AddMember(member);
}

FbxTimeSpan FbxAnimStack::GetLocalTimeSpan() const {
    return FbxTimeSpan(LocalStart.Get(), LocalStop.Get());
}

void FbxAnimStack::SetLocalTimeSpan(const FbxTimeSpan& span) {
    // Between the two calls the span is mixed: going from 0 to 10 over to 20 to 30, a reader would
    // see 20 to 10.
    LocalStart.Set(span.GetStart());
    LocalStop.Set(span.GetStop());
}

FbxTimeSpan FbxAnimStack::GetReferenceTimeSpan() const {
    return FbxTimeSpan(ReferenceStart.Get(), ReferenceStop.Get());
}

void FbxAnimStack::SetReferenceTimeSpan(const FbxTimeSpan& span) {
    ReferenceStart.Set(span.GetStart());
    ReferenceStop.Set(span.GetStop());
}

// Layers and connections stay as they are. Without a take info the description becomes empty and
// both spans take the value of a default FbxTimeSpan.
void FbxAnimStack::Reset(const FbxTakeInfo* info) {
    Description.Set(info ? info->mDescription : FbxString());
    SetLocalTimeSpan(info ? info->mLocalTimeSpan : FbxTimeSpan());
    SetReferenceTimeSpan(info ? info->mReferenceTimeSpan : FbxTimeSpan());
}

}  // namespace fbxsdk
