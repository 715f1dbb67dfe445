// Reads the open file into a document: the sections in their order, then the fix-ups that bring what older
// files hold into the form of the present scene model.
#include <algorithm>
#include <unordered_map>
#include <utility>
#include <vector>

#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/animation/fbxanimutilities.h"
#include "fbxsdk/base/fbxscopeguard.h"
#include "fbxsdk/document/fbxdocumentinfo.h"
#include "fbxsdk/document/fbxglobalsettings.h"
#include "fbxsdk/document/fbxlibrary.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxio.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxreaderfbx7.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxreaderfbx7_impl.h"
#include "fbxsdk/fileio/fbx/fbx7lightangles.h"
#include "fbxsdk/fileio/fbxfilework.h"
#include "fbxsdk/fileio/fbxioevents.h"
#include "fbxsdk/fileio/fbxiosettings.h"
#include "fbxsdk/fileio/fbxscenecheck.h"
#include "fbxsdk/nodes/fbxcamera.h"
#include "fbxsdk/nodes/fbxcameraswitcher.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxmanager.h"

namespace fbxsdk {

// -- The whole document --

bool FbxReaderFbx7::Read(FbxDocument* document) {
    if (!document) {
        mStatus.SetCode(FbxStatus::eUnknownError, "Invalid document handle");
        return false;
    }
    FbxScene* scene = document->Is<FbxScene>() ? static_cast<FbxScene*>(document) : nullptr;
    return RunFileWork(mStatus, FbxStatus::eInvalidFile, [&] {
        const FbxNumericLocale locale;
        const FbxScopeGuard endPlugins([&] {
            if (scene) PluginsReadEnd(*scene);
        });
        if (scene) PluginsReadBegin(*scene);
        return Read(document, nullptr);
    });
}

bool FbxReaderFbx7::Read(FbxDocument* document, FbxIO* container) {
    if (!document) {
        mStatus.SetCode(FbxStatus::eUnknownError, "Invalid document handle");
        return false;
    }
    FbxReaderFbx7_Impl& impl = *mImpl;
    const FbxScopeGuard forgetScene([&] { impl.mScene = nullptr; });
    impl.mScene = document->Is<FbxScene>() ? static_cast<FbxScene*>(document) : nullptr;
    FbxManager& manager = *document->GetFbxManager();
    manager.EmitPluginsEvent(FbxEventPreImport(document));
    impl.mTemplates.Clear();
    impl.mIdToObject.clear();
    impl.mNodeNames.Clear();
    impl.mStop = false;

    const FbxScopeGuard restoreContainer([&] { impl.mContainer = impl.mOwnContainer.get(); });
    if (container) impl.mContainer = container;
    FbxIO* current = impl.mContainer;
    FbxXRefManager* previousXRefManager = current ? current->ProjectGetXRefManager() : nullptr;
    const FbxScopeGuard restoreXRefManager([&] {
        if (current) current->ProjectSetXRefManager(previousXRefManager);
    });
    if (current) current->ProjectSetXRefManager(&manager.GetXRefManager());

    const bool isOpen = impl.OpenForRead(!container);
    // What the scene held goes even when there is nothing to put in its place.
    if (impl.mScene) impl.mScene->Clear();
    if (FbxDocumentInfo* info = std::exchange(impl.mHeaderSceneInfo, nullptr))
        document->SetDocumentInfo(info);
    const bool isRead = isOpen && impl.ReadSections(document);
    // From here on objects may go.
    impl.mIdToObject.clear();
    if (!isRead) return false;

    if (impl.mScene) impl.FixScene(impl.mScene);
    impl.StoreMediaFolder(document);
    FbxReaderFbx7_Impl::FixDocumentNames(document);
    manager.EmitPluginsEvent(FbxEventPostImport(document));
    // A section may have met damaged data and gone on.
    return impl.GetOption("RelaxedFbxCheck", false) || mStatus.GetCode() != FbxStatus::eInvalidFile;
}

bool FbxReaderFbx7_Impl::OpenForRead(bool isOwnFile) {
    if (!mContainer) {
        mStatus.SetCode(FbxStatus::eUnknownError, "File not opened");
        return false;
    }
    if (mContainer->ProjectGetCurrentSection() == -1) {
        if (!mContainer->ProjectOpenMainSection()) {
            mStatus.SetCode(FbxStatus::eInvalidFile, "File is corrupted %s", mContainer->GetFilename());
            return false;
        }
    } else if (isOwnFile) {
        mContainer->FieldReadResetPosition();
    }
    if (!isOwnFile) return true;
    const FbxString password = mIOSettings ? mIOSettings->GetStringProp(OptionPath("Password"), "") : "";
    if (ReadPassword(password)) return true;
    mStatus.SetCode(FbxStatus::eInvalidPassword, "Wrong password");
    return false;
}

bool FbxReaderFbx7_Impl::ReadSections(FbxDocument* document) {
    if (mScene) ReadGlobalSettings(mScene->GetGlobalSettings(), false);
    if (!ReadDescriptionSection(document)) return false;

    KTypeReadReferences references;
    ReadReferenceSection(document, references);
    ResolveReferences(document, references);

    FbxDynamicArray<FbxString> typeNames;
    ReadDefinitionSection(document, typeNames);
    {
        const FbxScopeGuard pauseProgress([this] { mProgressPaused = true; });
        mProgressPaused = false;
        if (mScene) ReadCameraSwitcher(mScene);
        mContainer->FieldReadResetPosition();
        if (!ReadObjectSection(document, typeNames, references)) return false;
    }

    ReadConnectionSection(document);
    const FbxScopeGuard cutCycles([this] { DisconnectNodeCycles(); });
    if (GetOption("Animation", true) && mTakeInfos.GetCount() > 0) {
        ReadDocumentAnimation(document);
        if (mScene) SetCurveNodeLayerTypes(mScene);
    }
    return GetOption("RelaxedFbxCheck", false) ||
           FbxSceneCheckUtility(mScene, &mStatus).Validate(FbxSceneCheckUtility::eCycleCheck);
}

void FbxReaderFbx7_Impl::ResolveReferences(FbxDocument* document, KTypeReadReferences& references) {
    const FbxDocument* root = document->GetRootDocument();
    for (int i = 0, count = mManager.GetDocumentCount(); i < count; ++i) {
        FbxDocument* other = mManager.GetDocument(i);
        if (other == document) continue;
        if (other->GetRootDocument() != root) {
            references.ResolveForDocument(document, other, false);
        } else if (document->Is<FbxLibrary>() && other->Is<FbxLibrary>() &&
                   other != mManager.GetRootLibrary() && other != mManager.GetUserLibraries() &&
                   other != mManager.GetSystemLibraries()) {
            references.ResolveForDocument(document, other, true);
        }
    }
    if (!references.AreAllExternalReferencesResolved())
        mStatus.SetCode(FbxStatus::eUnknownError, "Unresolved external references");
}

void FbxReaderFbx7_Impl::SetCurveNodeLayerTypes(FbxScene* scene) {
    for (FbxAnimCurveNode* curveNode : scene->GetSrcObjects<FbxAnimCurveNode>()) {
        if (curveNode->RootProperty.GetDstPropertyCount() != 1) continue;
        FbxProperty property = curveNode->RootProperty.GetDstProperty();
        if (property.IsValid()) curveNode->SetKFCurveNodeLayerType(property);
    }
}

FbxString FbxReaderFbx7_Impl::GetMediaFolder(bool create) {
    const FbxString folder =
        mIOSettings ? mIOSettings->GetStringProp("Import|IncludeGrp|EmbedTexture|ExtractFolder", "") : "";
    return mContainer->GetMediaDirectory(create, folder.IsEmpty() ? nullptr : folder.Buffer());
}

void FbxReaderFbx7_Impl::StoreMediaFolder(FbxDocument* document) {
    const FbxString mediaFolder = GetMediaFolder(false);
    if (mediaFolder.IsEmpty()) return;
    if (!document->GetDocumentInfo()) document->SetDocumentInfo(FbxDocumentInfo::Create(&mManager, ""));
    document->GetDocumentInfo()->DocumentEmbeddedUrl.Set(mediaFolder);
}

// -- Fix-ups --

void FbxReaderFbx7_Impl::DisconnectNodeCycles() {
    // Every link of the file joins objects that the id map knows. The root node comes first, so that what
    // hangs on it stays there.
    std::vector<std::int64_t> ids;
    ids.reserve(mIdToObject.size());
    for (const auto& [id, object] : mIdToObject) {
        if (object->Is<FbxNode>()) ids.push_back(id);
    }
    std::sort(ids.begin(), ids.end());
    std::vector<FbxNode*> nodes;
    if (mScene) nodes.push_back(mScene->GetRootNode());
    for (const std::int64_t id : ids)
        nodes.push_back(static_cast<FbxNode*>(mIdToObject[id]));

    struct Step {
        FbxNode* mNode;
        int mNextChild;
    };
    std::vector<Step> path;
    std::unordered_map<FbxNode*, bool> isOnPath;
    const auto enter = [&](FbxNode* node) {
        if (isOnPath.emplace(node, true).second) path.push_back({node, 0});
    };
    for (FbxNode* start : nodes) {
        enter(start);
        while (!path.empty()) {
            Step& step = path.back();
            FbxNode* child = step.mNode->GetChild(step.mNextChild);
            const auto known = isOnPath.find(child);
            if (!child) {
                isOnPath[step.mNode] = false;
                path.pop_back();
            } else if (known != isOnPath.end() && known->second) {
                step.mNode->DisconnectSrcObject(child);
            } else {
                ++step.mNextChild;
                enter(child);
            }
        }
    }
}

void FbxReaderFbx7_Impl::FixScene(FbxScene* scene) {
    for (int i = 0; i < scene->GetSrcObjectCount<FbxAnimStack>(); ++i) {
        FbxAnimStack* stack = scene->GetSrcObject<FbxAnimStack>(i);
        if (stack->GetSrcObjectCount<FbxAnimLayer>() == 0)
            stack->AddMember(FbxAnimLayer::Create(scene, "Base Layer"));
    }
    TakeOutProducerCameras(scene);
    scene->FixInheritType(scene->GetRootNode());
    ReorderCameraSwitcherIndices(scene);
    if (mContainer->GetFileVersionNumber() <= 7200) TakeOlderLightAngles(scene);
    PlaceProducerCameras(scene);
}

void FbxReaderFbx7_Impl::TakeOutProducerCameras(FbxScene* scene) {
    FbxGlobalCameraSettings& settings = scene->GetGlobalCameraSettings();
    const bool keepConnections = GetOption("KeepProducerCamSrcObj", false);
    // A new camera switcher ends the node of the one before it, which may be one of these.
    std::vector<FbxWeakPtr<FbxNode>> nodes;
    for (int i = 0; i < mNodeNames.GetCount(); ++i) {
        FbxNode* node = reinterpret_cast<FbxNode*>(mNodeNames.GetFromIndex(i));
        if (!node->GetParent() && (node->GetCamera() || node->GetCameraSwitcher())) nodes.emplace_back(node);
    }
    std::vector<FbxWeakPtr<FbxNode>> copied;
    for (const FbxWeakPtr<FbxNode>& node : nodes) {
        if (!node) continue;
        const FbxCamera* camera = node->GetCamera();
        if (camera &&
            settings.CopyProducerCamera(node->GetNameWithoutNameSpacePrefix(), camera, keepConnections))
            copied.push_back(node);
        if (FbxCameraSwitcher* switcher = node->GetCameraSwitcher()) {
            settings.SetCameraSwitcher(switcher);
        }
    }
    for (auto node = copied.rbegin(); node != copied.rend(); ++node) {
        if (*node) (*node)->Destroy();
    }
    // Some of the nodes in it are gone, and nothing looks here after this.
    mNodeNames.Clear();
}

void FbxReaderFbx7_Impl::TakeOlderLightAngles(FbxScene* scene) {
    for (int i = 0, count = scene->GetSrcObjectCount<FbxLight>(); i < count; ++i) {
        FbxLight* light = scene->GetSrcObject<FbxLight>(i);
        for (const Fbx7LightAngle& row : kFbx7LightAngles) {
            FbxProperty& angle = light->*row.mAngle;
            FbxProperty older = light->RootProperty.Find(row.mOlderName);
            if (!older.IsValid() || angle.Modified()) continue;
            angle.CopyValue(older);
            if (!angle.GetSrcObject<FbxAnimCurveNode>())
                FbxAnimUtilities::ShareAnimCurves(angle, older, scene);
        }
    }
}

void FbxReaderFbx7_Impl::PlaceProducerCameras(FbxScene* scene) {
    const FbxGlobalCameraSettings& settings = scene->GetGlobalCameraSettings();
    for (const FbxCamera* camera : {settings.GetCameraProducerPerspective(), settings.GetCameraProducerBack(),
                                    settings.GetCameraProducerBottom(), settings.GetCameraProducerFront(),
                                    settings.GetCameraProducerLeft(), settings.GetCameraProducerRight(),
                                    settings.GetCameraProducerTop()}) {
        FbxNode* node = camera ? camera->GetNode() : nullptr;
        if (node && !node->LclTranslation.GetCurveNode()) node->LclTranslation.Set(camera->Position.Get());
    }
}

}  // namespace fbxsdk
