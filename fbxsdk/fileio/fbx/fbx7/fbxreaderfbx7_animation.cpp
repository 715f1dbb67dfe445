// The animation of a document: what fills its stacks, layers, curve nodes, curves and sounds, and the time
// spans that the "Takes" section gives to the stacks.

#include "fbxsdk/animation/fbxanimcurve.h"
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

}  // namespace fbxsdk
