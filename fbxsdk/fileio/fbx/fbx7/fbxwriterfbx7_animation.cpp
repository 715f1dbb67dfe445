// The animation of a document: the records of its stacks, layers, curve nodes, curves and sounds, and the
// "Takes" section, which lists each stack with its time spans.
#include <utility>
#include <vector>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/base/fbxscopeguard.h"
#include "fbxsdk/document/fbxaudio.h"
#include "fbxsdk/document/fbxaudiolayer.h"
#include "fbxsdk/document/fbxdocumentinfo.h"
#include "fbxsdk/document/fbxglobalsettings.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/document/fbxthumbnail.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxwriterfbx7_impl.h"
#include "fbxsdk/objects/fbxmanager.h"

namespace fbxsdk {

namespace {

// Files of version 2011 don't know this kind of tangent.
bool IsClampProgressive(const FbxAnimCurve& curve, int key) {
    constexpr int kBits =
        FbxAnimCurveDef::eTangentTimeIndependent | FbxAnimCurveDef::eTangentClampProgressive;
    // Both bits have to be set; one of them alone doesn't make this kind of tangent.
    return (curve.KeyGetTangentMode(key, true) & kBits) == kBits;
}

bool HasClampProgressiveKey(const FbxAnimCurve& curve) {
    for (int key = 0, count = curve.KeyGetCount(); key < count; ++key) {
        if (IsClampProgressive(curve, key)) return true;
    }
    return false;
}

// Gives these keys tangents that the user could have set, with the slopes of the original.
void ReplaceClampProgressiveKeys(FbxAnimCurve& copy, const FbxAnimCurve& original) {
    for (int key = 0, count = copy.KeyGetCount(); key < count; ++key) {
        if (!IsClampProgressive(copy, key)) continue;
        // A stepped key gets no slopes. Clearing the one bit is enough for IsClampProgressive to
        // be false.
        if (copy.KeyGetInterpolation(key) == FbxAnimCurveDef::eInterpolationConstant) {
            // Its other bits say which value the step has.
            const int mode = copy.KeyGetTangentMode(key, true) & ~FbxAnimCurveDef::eTangentClampProgressive;
            copy.KeySetTangentMode(key, static_cast<FbxAnimCurveDef::ETangentMode>(mode));
            continue;
        }
        const FbxTime time = copy.KeyGetTime(key);
        copy.KeySetTangentMode(key, FbxAnimCurveDef::eTangentUser);
        // The slopes come from the original, since the copy changes from key to key in this loop
        // and its own slopes would depend on the keys already replaced.
        copy.KeySetLeftDerivative(key, original.EvaluateLeftDerivative(time));
        copy.KeySetRightDerivative(key, original.EvaluateRightDerivative(time));
        // How the curve arrives at a straight or stepped key is up to this one.
        if (key + 1 < count && copy.KeyGetInterpolation(key + 1) != FbxAnimCurveDef::eInterpolationCubic)
            copy.KeySetLeftDerivative(key + 1, original.KeyGetLeftDerivative(key + 1));
    }
}

// The name of a file that a take could lie in.
FbxString TakeFileName(const char* takeName) {
    // "Take 001" becomes "Take_001.tak".
    FbxString name(takeName);
    name.ReplaceAll(' ', '_');
    name.ReplaceAll('\t', '_');
    return name + ".tak";
}

// How long a stack without a range of its own lasts: from its first key to its last, or a second without any.
// One that animates nothing lasts as long as the timeline.
FbxTimeSpan FindAnimationSpan(const FbxScene& scene, const FbxAnimStack& stack) {
    // Starts the wrong way round, from plus to minus infinity, so that the first interval found
    // replaces both ends. If none is found it stays reversed, which the last check recognises.
    FbxTimeSpan span{FbxTime(FbxTime::kInfinite), FbxTime(FbxTime::kMinusInfinite)};
    bool hasCurveNode = false;
    for (const FbxAnimLayer* layer : stack.GetSrcObjects<FbxAnimLayer>()) {
        for (const FbxAnimCurveNode* curveNode : layer->GetSrcObjects<FbxAnimCurveNode>()) {
            curveNode->GetAnimationInterval(span);
            hasCurveNode = true;
        }
    }
    const FbxGlobalSettings* settings = scene.GetGlobalSettings();
    // Only a stack without curve nodes takes the span of the timeline. One whose curve nodes have
    // no keys still has the reversed span and gets the second from 0 below, as does a stack
    // without nodes in a scene without settings.
    if (!hasCurveNode && settings) settings->GetTimelineDefaultTimeSpan(span);
    if (span.GetStop() < span.GetStart()) span.Set(FbxTime(0), FbxTime(FbxTime::kTicksPerSecond));
    return span;
}

}  // namespace

// -- Objects --

bool FbxWriterFbx7_Impl::WritePlainRecord(FbxObject* object, const char* recordName) {
    return WriteClassRecord(object, recordName, [&] { WriteObjectPropertiesAndFlags(object); });
}

bool FbxWriterFbx7_Impl::WriteFbxObject(FbxAnimLayer* layer) {
    return WritePlainRecord(layer, "AnimationLayer");
}

bool FbxWriterFbx7_Impl::WriteFbxObject(FbxAnimCurveNode* curveNode) {
    // A curve without keys has no record: its value stands in that of its channel.
    std::vector<std::pair<FbxProperty, double>> replaced;
    // Writing must leave the scene as it was, so the channels get their values back on every way
    // out, also when the writing throws. The list is declared before the guard because it has to
    // outlive it.
    const FbxScopeGuard restore([&replaced] {
        for (auto& [channel, value] : replaced)
            channel.Set(value);
    });
    for (FbxProperty channel = curveNode->GetChannel(0); channel.IsValid(); channel = channel.GetSibling()) {
        const FbxAnimCurve* curve = channel.GetSrcObject<FbxAnimCurve>();
        // A channel without a curve already holds its own value, and a curve with keys gets a
        // record of its own.
        if (!curve || curve->KeyGetCount() > 0) continue;
        // The old value has to be saved before the next line sets the new one, which
        // WritePlainRecord then writes with the properties.
        replaced.emplace_back(channel, channel.Get<double>());
        channel.Set(static_cast<double>(curve->Evaluate(FbxTime(0))));
    }
    return WritePlainRecord(curveNode, "AnimationCurveNode");
}

bool FbxWriterFbx7_Impl::WriteFbxObject(FbxAudioLayer* layer) {
    return WritePlainRecord(layer, "AudioLayer");
}

bool FbxWriterFbx7_Impl::WriteFbxObject(FbxAnimStack* stack) {
    return WriteClassRecord(stack, "AnimationStack", [&] {
        WriteObjectPropertiesAndFlags(stack);
        FbxThumbnail* thumbnail = GetSceneThumbnail();
        // Rules up to 201400 have the picture in the record of the stack as well; from 201600 on
        // it stands only with the takes.
        if (thumbnail && GetRulesVersion() < 201401) WriteThumbnail(thumbnail);
    });
}

bool FbxWriterFbx7_Impl::WriteFbxObject(FbxAnimCurve* curve) {
    // Leaving the curve out counts as success. Its value isn't lost, as the method for curve nodes
    // writes it into the channel.
    if (curve->KeyGetCount() == 0) return true;
    return WriteClassRecord(curve, "AnimationCurve", [&] {
        WriteObjectPropertiesAndFlags(curve);
        const bool isLegacy = GetRulesVersion() == 201100;
        if (isLegacy && HasClampProgressiveKey(*curve)) {
            // The keys are changed in a copy, so that the curve of the scene keeps its tangents.
            // The class record and the properties are still those of the original; the copy gives
            // only the keys and is destroyed once they are stored.
            FbxAnimCurve* copy = FbxAnimCurve::Create(&mManager, curve->GetName());
            copy->CopyFrom(*curve, true);
            ReplaceClampProgressiveKeys(*copy, *curve);
            copy->Store(mContainer, true);
            copy->Destroy();
        } else {
            curve->Store(mContainer, isLegacy);
        }
    });
}

bool FbxWriterFbx7_Impl::WriteFbxObject(FbxAudio* audio) {
    bool isWritten = true;
    WriteClassRecord(audio, "Audio", [&] {
        // Comes before the properties are written, so that the record has the updated name.
        UpdateRelativeFileName(*audio);
        WriteObjectPropertiesAndFlags(audio);
        // The content is embedded only when the option is on, and it counts as off when it isn't
        // there. Without it isWritten stays true; with it the result is that of WriteMediaContent.
        isWritten = !GetOption("EMBEDDED", false) || WriteMediaContent(*audio);
    });
    return isWritten;
}

// -- Takes --

FbxThumbnail* FbxWriterFbx7_Impl::GetSceneThumbnail() const {
    // Both the scene and its document info may be missing, and the callers take null to mean that
    // there is no picture to write.
    const FbxDocumentInfo* info = mScene ? mScene->GetDocumentInfo() : nullptr;
    return info ? info->GetSceneThumbnail() : nullptr;
}

void FbxWriterFbx7_Impl::WriteTakes(FbxDocument* document) {
    // Only scenes have takes; for any other document the section is left out altogether.
    if (!document || !document->Is<FbxScene>()) return;
    FbxScene* scene = static_cast<FbxScene*>(document);
    mContainer->WriteComments("Takes section");
    mContainer->WriteComments("----------------------------------------------------");
    mContainer->WriteComments("");
    WriteBlock(*mContainer, "Takes", [&] {
        mContainer->FieldWriteS("Current", scene->ActiveAnimStackName.Get());
        for (const FbxAnimStack* stack : scene->GetSrcObjects<FbxAnimStack>()) {
            // A stack of this name gets no take, though it may still be named as the current one
            // above.
            if (FbxString(stack->GetName()) == "Default") continue;
            WriteTake(*stack, FindAnimationSpan(*scene, *stack));
        }
    });
}

void FbxWriterFbx7_Impl::WriteTake(const FbxAnimStack& stack, const FbxTimeSpan& animation) {
    // One changed end is enough for the pair to count as set, and then both ends come from the
    // stack. The local and the reference times are tested apart, so a stack with only a local
    // range writes that one and takes the reference time from its animation.
    const auto isSet = [](const FbxProperty& start, const FbxProperty& stop) {
        return !FbxProperty::HasDefaultValue(start) || !FbxProperty::HasDefaultValue(stop);
    };
    WriteBlock(*mContainer, "Take", stack.GetName(), [&] {
        mContainer->FieldWriteS("FileName", TakeFileName(stack.GetName()));
        mContainer->FieldWriteTS(
            "LocalTime", isSet(stack.LocalStart, stack.LocalStop) ? stack.GetLocalTimeSpan() : animation);
        mContainer->FieldWriteTS("ReferenceTime", isSet(stack.ReferenceStart, stack.ReferenceStop)
                                                      ? stack.GetReferenceTimeSpan()
                                                      : animation);
        const FbxString description = stack.Description.Get();
        if (!description.IsEmpty()) mContainer->FieldWriteS("Comments", description);
        // The picture belongs to the scene, so each take repeats the same one, whatever the
        // version.
        if (FbxThumbnail* thumbnail = GetSceneThumbnail()) WriteThumbnail(thumbnail);
    });
}

}  // namespace fbxsdk
