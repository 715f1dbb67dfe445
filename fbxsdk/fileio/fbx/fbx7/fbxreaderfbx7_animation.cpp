// The animation of a document: what fills its stacks, layers, curve nodes, curves and sounds, and the time
// spans that the "Takes" section gives to the stacks.
#include <string_view>
#include <unordered_map>
#include <vector>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/document/fbxaudio.h"
#include "fbxsdk/document/fbxaudiolayer.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/document/fbxscenereference.h"
#include "fbxsdk/document/fbxtakeinfo.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxreaderfbx7_impl.h"

namespace fbxsdk {

namespace {

// What the current "Take" record doesn't say, the stack has said itself.
void KeepMissingTimes(FbxIO& container, const FbxAnimStack& stack, FbxTakeInfo& takeInfo) {
    // Presence is counted in the record itself, since a value alone can't tell a missing field
    // from one that holds the default. A record whose "LocalTime" equals FbxTimeSpan() keeps it,
    // while one without that field takes the stack's span, unless the take already has another.
    bool hasLocal = false, hasReference = false, hasComments = false;
    InBlock(container, [&] {
        hasLocal = container.FieldGetInstanceCount("LocalTime") > 0;
        hasReference = container.FieldGetInstanceCount("ReferenceTime") > 0;
        hasComments = container.FieldGetInstanceCount("Comments") > 0;
    });
    // A take may have them from a file of its own.
    if (!hasLocal && takeInfo.mLocalTimeSpan == FbxTimeSpan())
        takeInfo.mLocalTimeSpan = stack.GetLocalTimeSpan();
    if (!hasReference && takeInfo.mReferenceTimeSpan == FbxTimeSpan())
        takeInfo.mReferenceTimeSpan = stack.GetReferenceTimeSpan();
    if (!hasComments && takeInfo.mDescription.IsEmpty()) takeInfo.mDescription = stack.Description.Get();
}

}  // namespace

// -- Objects --

bool FbxReaderFbx7_Impl::ReadAnimStack(FbxAnimStack* stack) {
    return ReadPropertiesAndFlags(stack);
}

bool FbxReaderFbx7_Impl::ReadAnimLayer(FbxAnimLayer* layer) {
    return ReadPropertiesAndFlags(layer);
}

bool FbxReaderFbx7_Impl::ReadCurveNode(FbxAnimCurveNode* curveNode) {
    ReadPropertiesAndFlags(curveNode);
    // Tested once the properties are read. A node that still has no channels is noted for later,
    // and its record counts as read all the same.
    if (curveNode->LacksChannels()) mBareCurveNodes.insert(curveNode);
    return true;
}

bool FbxReaderFbx7_Impl::ReadCurve(FbxAnimCurve* curve) {
    ReadPropertiesAndFlags(curve);
    // The keys decide the result; that of the properties is dropped.
    return curve->Retrieve(mContainer);
}

bool FbxReaderFbx7_Impl::ReadAudioLayer(FbxAudioLayer* layer) {
    return ReadPropertiesAndFlags(layer);
}

bool FbxReaderFbx7_Impl::ReadReference(FbxSceneReference* reference) {
    return ReadPropertiesAndFlags(reference);
}

bool FbxReaderFbx7_Impl::ReadAudio(FbxAudio* audio) {
    ReadPropertiesAndFlags(audio);
    const FbxObject* reference = audio->GetReferenceTo();
    // A clip that refers to another clip takes its content from there, so no media is read for it.
    // The test needs the properties to be read first.
    if (reference && reference->Is<FbxAudio>()) return true;

    return ReadMediaContent(*audio, audio->GetRelativeFileName());
}

// -- Takes --

bool FbxReaderFbx7_Impl::ReadDocumentAnimation(FbxDocument* document) {
    // Only scenes get takes; for another document, or null, there is nothing to do and that is no
    // failure.
    if (!document || !document->Is<FbxScene>()) return true;
    // The first of each name counts.
    std::unordered_map<std::string_view, const FbxTakeInfo*> takes;
    // The keys are views of the names inside the take infos and stacks, not copies, so those names
    // must not change while the maps are in use.
    for (const FbxTakeInfo* takeInfo : mTakeInfos)
        takes.emplace(takeInfo->mName, takeInfo);
    std::unordered_map<std::string_view, const FbxAnimStack*> stacks;
    for (const FbxAnimStack* stack : document->GetSrcObjects<FbxAnimStack>())
        stacks.emplace(stack->GetName(), stack);
    std::vector<FbxTakeInfo> taken;
    const auto readTake = [&] {
        const std::string_view name = mContainer->FieldReadS();
        const auto take = takes.find(name);
        const auto stack = stacks.find(name);
        // A record counts only if its name has both a selected take info and a stack in the
        // document. With takes "Walk" and "Run" but only a stack "Walk", the record "Run" is
        // passed over.
        if (name.empty() || take == takes.end() || stack == stacks.end() || !take->second->mSelect) return;
        // A copy, so that the times filled in from this document's stack don't reach mTakeInfos.
        // It is added before KeepMissingTimes(), which then works on the element in the list.
        taken.push_back(*take->second);
        KeepMissingTimes(*mContainer, *stack->second, taken.back());
    };
    InBlock(*mContainer, "Takes", [&] { InRecords(*mContainer, "Take", readTake); });
    // The list follows the order of the "Take" records, not that of mTakeInfos, and is handed over
    // even when it is empty.
    document->SetTakeInfos(taken);
    return true;
}

}  // namespace fbxsdk
