// The animation of a document: what fills its stacks, layers, curve nodes, curves and sounds, and the time
// spans that the "Takes" section gives to the stacks.
#include <unordered_set>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvefiltertss.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/base/fbxfileutils.h"
#include "fbxsdk/base/fbxpathutils.h"
#include "fbxsdk/document/fbxaudio.h"
#include "fbxsdk/document/fbxaudiolayer.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/document/fbxscenereference.h"
#include "fbxsdk/document/fbxtakeinfo.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxreaderfbx7_impl.h"
#include "fbxsdk/fileio/fbxiosettings.h"
#include "fbxsdk/nodes/fbxnode.h"

namespace fbxsdk {

// -- Objects --

bool FbxReaderFbx7_Impl::ReadAnimStack(FbxAnimStack* stack) {
    return ReadPropertiesAndFlags(stack);
}

bool FbxReaderFbx7_Impl::ReadAnimLayer(FbxAnimLayer* layer) {
    return ReadPropertiesAndFlags(layer);
}

bool FbxReaderFbx7_Impl::ReadCurveNode(FbxAnimCurveNode* curveNode) {
    return ReadPropertiesAndFlags(curveNode);
}

bool FbxReaderFbx7_Impl::ReadCurve(FbxAnimCurve* curve) {
    ReadPropertiesAndFlags(curve);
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
    if (reference && reference->Is<FbxAudio>()) return true;

    FbxString fileName = audio->GetFileName();
    FbxString relativeFileName = audio->GetRelativeFileName();
    audio->SetOriginalFormat(true);
    audio->SetOriginalFilename(fileName);
    const bool isExtracted = GetOption("ExtractEmbeddedData", true);
    if (isExtracted) {
        InRecord(*mContainer, "Content", [&] {
            const FbxString mediaFolder = GetMediaFolder(!mContainer->GetHaveEmbeddedFileCallback());
            mContainer->FieldReadEmbeddedFile(fileName, relativeFileName, mediaFolder, nullptr,
                                              FbxAudio::ClassId);
        });
    }
    audio->SetFileName(fileName);
    audio->SetRelativeFileName(relativeFileName);
    if (isExtracted && !mContainer->GetHaveEmbeddedFileCallback() && !FbxFileUtils::Exist(fileName)) {
        // The media may have moved together with the document.
        const FbxString besideDocument = FbxPathUtils::Clean(mContainer->GetFullFilePath(relativeFileName));
        if (FbxFileUtils::Exist(besideDocument)) audio->SetFileName(besideDocument);
    }
    return !fileName.IsEmpty();
}

// -- Takes --

bool FbxReaderFbx7_Impl::ReadDocumentAnimation(FbxDocument* document) {
    if (!document || !document->Is<FbxScene>()) return true;
    const auto readTake = [&] {
        const FbxString name = mContainer->FieldReadS();
        const FbxTakeInfo* takeInfo = name.IsEmpty() ? nullptr : FindTakeInfo(name);
        if (takeInfo && takeInfo->mSelect) document->SetTakeInfo(*takeInfo);
    };
    InBlock(*mContainer, "Takes", [&] { InRecords(*mContainer, "Take", readTake); });
    return true;
}

const FbxTakeInfo* FbxReaderFbx7_Impl::FindTakeInfo(const char* name) const {
    for (const FbxTakeInfo* takeInfo : mTakeInfos) {
        if (takeInfo->mName == name) return takeInfo;
    }
    return nullptr;
}

bool FbxReaderFbx7_Impl::TimeShiftNodeAnimation(FbxScene* scene, FbxTakeInfo* takeInfo) {
    FbxAnimStack* stack = static_cast<FbxAnimStack*>(scene->RootProperty.FindSrcObject(
        FbxCriteria::ObjectType(FbxAnimStack::ClassId), takeInfo->mImportName));
    if (!stack) return true;
    FbxArray<FbxAnimCurve*> all;
    std::unordered_set<FbxAnimCurve*> curves;
    FbxTimeSpan animation{FbxTime(FbxTime::kInfinite), FbxTime(FbxTime::kMinusInfinite)};
    for (int i = 0, count = scene->GetNodeCount(); i < count; ++i) {
        FbxAnimCurveNode::GetAllAnimCurves(scene->GetNode(i), stack, all);
        for (FbxAnimCurve* curve : all) {
            FbxTimeSpan interval;
            // Properties may share a curve.
            if (curves.insert(curve).second && curve->GetTimeInterval(interval))
                animation.UnionAssignment(interval);
        }
    }
    FbxTime shift = takeInfo->mImportOffset;
    if (takeInfo->mImportOffsetType != FbxTakeInfo::eRelative) {
        if (animation.GetStop() < animation.GetStart()) return true;
        shift -= animation.GetStart();
    }
    if (shift == FbxTime(0)) return true;
    FbxAnimCurveFilterTSS filter;
    filter.SetShift(shift);
    for (FbxAnimCurve* curve : curves)
        filter.Apply(*curve);
    const FbxTimeSpan& span = takeInfo->mLocalTimeSpan;
    takeInfo->mLocalTimeSpan.Set(span.GetStart() + shift, span.GetStop() + shift);
    return true;
}

}  // namespace fbxsdk
