// Reads the open file into a document: the sections in their order, then the fix-ups that bring what older
// files hold into the form of the present scene model.
#include <algorithm>
#include <utility>
#include <vector>

#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/base/fbxscopeguard.h"
#include "fbxsdk/document/fbxdocumentinfo.h"
#include "fbxsdk/document/fbxglobalsettings.h"
#include "fbxsdk/document/fbxlibrary.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxio.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxreaderfbx7.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxreaderfbx7_impl.h"
#include "fbxsdk/fileio/fbx/fbxcharacterrecords.h"
#include "fbxsdk/fileio/fbx/fbxconstraintlinks.h"
#include "fbxsdk/fileio/fbx/kreferencedepth.h"
#include "fbxsdk/fileio/fbxfilework.h"
#include "fbxsdk/fileio/fbxioevents.h"
#include "fbxsdk/fileio/fbxiosettings.h"
#include "fbxsdk/fileio/fbxscenecheck.h"
#include "fbxsdk/geometry/fbxtrimnurbssurface.h"
#include "fbxsdk/nodes/fbxcameraswitcher.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxmanager.h"
#include "fbxsdk/rigging/fbxcachechanneltypes.h"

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
        // Set up before PluginsReadBegin, so that the plug-ins' end is called however the read
        // finishes, also by an exception. Guards run in reverse order, so the locale is still in
        // force then.
        const FbxScopeGuard endPlugins([&] {
            if (scene) PluginsReadEnd(*scene);
        });
        if (scene) PluginsReadBegin(*scene);
        return Read(document, nullptr);
    });
}

// Does the whole read, from the reader's own container or from the one passed in. Everything
// borrowed for the read, such as the scene, the container and its reference manager, is given back
// by guards, so the early returns need no clean-up of their own. The order of the steps matters:
// open, clear the scene, read the sections, then fix up.
bool FbxReaderFbx7::Read(FbxDocument* document, FbxIO* container) {
    if (!document) {
        mStatus.SetCode(FbxStatus::eUnknownError, "Invalid document handle");
        return false;
    }
    FbxReaderFbx7_Impl& impl = GetImpl();
    const FbxScopeGuard forgetScene([&] { impl.mScene = nullptr; });
    impl.mScene = document->Is<FbxScene>() ? static_cast<FbxScene*>(document) : nullptr;
    FbxManager& manager = *document->GetFbxManager();
    manager.EmitPluginsEvent(FbxEventPreImport(document));
    // A plug-in may take a class back as soon as the file is read, and what is of that class ends with it.
    const FbxScopeGuard dropTemplates([&] { impl.mTemplates.Clear(); });
    // The same impl serves one read after another. Ids, joints or property heads left from an
    // earlier file would be taken for those of this one, so all of it is emptied first.
    impl.mPropertyHeads.clear();
    impl.mIdToObject.clear();
    impl.mNodeNames.Clear();
    impl.mJoints.clear();
    impl.mBareCurveNodes.clear();
    impl.mLacksRootNode = false;
    impl.mStop = false;

    const FbxScopeGuard restoreContainer([&] { impl.mContainer = impl.mOwnContainer.get(); });
    if (container) impl.mContainer = container;
    // Kept in a local, so that the guard below gives the old reference manager back to the very
    // container it was taken from.
    FbxIO* current = impl.mContainer;
    FbxXRefManager* previousXRefManager = current ? current->ProjectGetXRefManager() : nullptr;
    const FbxScopeGuard restoreXRefManager([&] {
        if (current) current->ProjectSetXRefManager(previousXRefManager);
    });
    if (current) current->ProjectSetXRefManager(&manager.GetXRefManager());

    // Only a sound file takes the place of what the scene holds.
    if (!impl.OpenForRead(!container)) return false;
    if (impl.mScene) impl.mScene->Clear();
    impl.mTemplates.SetBudget(&impl.mContainer->GetReadBudget());
    // Objects made from here on have this id or a higher one, which tells them from older ones. If
    // it is 500, an inner document with id 480 was there before and is skipped by the loop below,
    // while one with id 500 or 512 is fixed.
    impl.mFirstReadId = FbxObject::GetNextUniqueID();
    // The exchange hands the info over and leaves null behind, so that a later read cannot give
    // the same object to another document.
    if (FbxDocumentInfo* info = std::exchange(impl.mHeaderSceneInfo, nullptr))
        document->SetDocumentInfo(info);
    const bool isRead = impl.ReadSections(document);
    // Embedded files are tried only after the sections were read. If they fail, the fix-ups still
    // run and the document stays usable, but the result is false.
    const bool hasFiles = isRead && impl.ReadEmbeddedFiles();
    // Needs the id map, and so has to come before the map is cleared.
    if (!isRead) impl.DestroyLooseDocuments(document);
    // From here on objects may go.
    impl.mIdToObject.clear();
    if (!isRead) return false;

    // The documents inside a document need the same as the document, those of an earlier file no more.
    for (FbxDocument* read : GetDocumentHierarchy(document)) {
        if (read != document && read->GetUniqueID() < impl.mFirstReadId) continue;
        impl.LinkClustersByName(read);
        if (impl.GetOption("Shape", true)) impl.RebuildTargetShapes(read);
        if (read->Is<FbxScene>()) impl.FixScene(static_cast<FbxScene*>(read));
    }
    impl.StoreMediaFolder(document);
    FbxReaderFbx7_Impl::FixDocumentNames(document);
    manager.EmitPluginsEvent(FbxEventPostImport(document));
    return hasFiles && impl.HasReadWholeFile();
}

// After a failed read, destroys the documents that were made but belong to no other document. The
// map is first cut down to these, so that no entry is examined after destroying has begun. The
// document being read is spared, as its caller holds it.
void FbxReaderFbx7_Impl::DestroyLooseDocuments(const FbxDocument* document) {
    std::erase_if(mIdToObject, [document](const auto& entry) {
        const FbxObject* object = entry.second;
        return !object->Is<FbxDocument>() || object == document || object->GetDocument();
    });
    for (const auto& [id, loose] : mIdToObject)
        loose->Destroy();
}

// Reads the sections in the order in which they need each other: references before objects, which
// look them up, and objects before connections, which join them by id. A false result makes Read
// skip the fix-ups.
bool FbxReaderFbx7_Impl::ReadSections(FbxDocument* document) {
    if (mScene) ReadGlobalSettings(mScene->GetGlobalSettings(), false);
    if (!ReadDescriptionSection(document)) return false;

    KTypeReadReferences references;
    ReadReferenceSection(document, references);
    ResolveReferences(document, references);

    FbxDynamicArray<FbxString> typeNames;
    ReadDefinitionSection(document, typeNames);
    {
        // Progress runs only during this block. The guard pauses it again also when the object
        // section fails and returns early.
        const FbxScopeGuard pauseProgress([this] { mProgressPaused = true; });
        mProgressPaused = false;
        if (mScene) ReadCameraSwitcher(mScene);
        mContainer->FieldReadResetPosition();
        if (!ReadObjectSection(document, typeNames, references)) return false;
    }

    ReadConnectionSection(document);
    // Only now can a joint without an attribute be told from one whose attribute was not yet
    // connected.
    AddMissingSkeletons();
    // Runs on leaving the function, after the return expression has been worked out. The check
    // therefore still sees the cycles and reports them. With "RelaxedFbxCheck" the read goes on,
    // and the cycles are cut all the same. GetReadNodes needs the id map, which Read clears only
    // after this.
    const FbxScopeGuard cutCycles([this] { DisconnectNodeCycles(GetReadNodes()); });
    if (GetOption("Animation", true) && mTakeInfos.GetCount() > 0) ReadDocumentAnimation(document);
    return GetOption("RelaxedFbxCheck", false) ||
           FbxSceneCheckUtility(mScene, &mStatus).Validate(FbxSceneCheckUtility::eCycleCheck);
}

// Matches the file's references against the other documents of the manager. Those under another
// root are offered as they are. Under the same root only libraries are offered to a library,
// without the manager's root, user and system libraries. References that stay unresolved set the
// status but do not stop the read.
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

// -- Fix-ups --

std::vector<FbxNode*> FbxReaderFbx7_Impl::GetReadNodes() const {
    // Every link of the file joins objects that the id map knows.
    std::vector<std::pair<std::int64_t, FbxNode*>> found;
    for (const auto& [id, object] : mIdToObject) {
        if (object->Is<FbxNode>()) found.emplace_back(id, static_cast<FbxNode*>(object));
    }
    // Sorting by file id makes the order independent of how the map stores its entries. Ids 30, 10
    // and 20 give the root node, then 10, 20 and 30.
    std::sort(found.begin(), found.end());
    std::vector<FbxNode*> nodes;
    nodes.reserve(found.size() + 1);
    if (mScene) nodes.push_back(mScene->GetRootNode());
    for (const auto& [id, node] : found)
        nodes.push_back(node);
    return nodes;
}

// Hangs nodes without a parent under the root node. The root itself is left out, and so is the
// node of the camera switcher, which has no parent either but is no stray.
void FbxReaderFbx7_Impl::PlaceLooseNodes(FbxScene& scene) {
    const FbxCameraSwitcher* switcher = scene.GetGlobalCameraSettings().GetCameraSwitcher();
    const FbxNode* ofSwitcher = switcher ? switcher->GetNode() : nullptr;
    for (FbxNode* node : scene.GetSrcObjects<FbxNode>()) {
        if (!node->GetParent() && node != scene.GetRootNode() && node != ofSwitcher)
            scene.GetRootNode()->AddChild(node);
    }
}

// Runs once for each scene that was read, after all links are in place. Several steps build on
// earlier ones, so their order is part of the result.
void FbxReaderFbx7_Impl::FixScene(FbxScene* scene) {
    for (int i = 0; i < scene->GetSrcObjectCount<FbxAnimStack>(); ++i) {
        FbxAnimStack* stack = scene->GetSrcObject<FbxAnimStack>(i);
        // Each animation stack ends up with at least one layer, so a stack that came without any
        // gets an empty one.
        if (stack->GetSrcObjectCount<FbxAnimLayer>() == 0)
            stack->AddMember(FbxAnimLayer::Create(scene, "Base Layer"));
    }
    // The producer cameras are out of the scene during the steps below, and PlaceProducerCameras
    // brings them back near the end.
    TakeOutProducerCameras(scene);
    // Must come before FixInheritType, which starts at the root node and could not reach loose
    // nodes from there. The flag tells of the file's main scene, so inner scenes are left alone.
    if (mLacksRootNode && scene == mScene) PlaceLooseNodes(*scene);
    scene->FixInheritType(scene->GetRootNode());
    SetCurveNodeLayerTypes(scene);
    SetRotationInterpolation(scene);
    ReorderCameraSwitcherIndices(scene);
    // Files hold no regions, only the boundaries' flags.
    for (FbxTrimNurbsSurface* surface : scene->GetSrcObjects<FbxTrimNurbsSurface>())
        surface->RebuildRegions();
    // The version limits differ. A file of version 7200 has its light angles, characters and
    // constraint links converted, but not its layered texture alphas, whose test is below 7200.
    // Version 7300 needs only the constraint links, and 7500 none of these.
    if (mContainer->GetFileVersionNumber() <= 7200) TakeOlderLightAngles(scene);
    FindProjectedPictures(*scene);
    if (mContainer->GetFileVersionNumber() <= 7200) TurnLegacyCharacters(*scene);
    FillControlSets(*scene);
    if (mContainer->GetFileVersionNumber() <= 7400) TurnOlderConstraintLinks(*scene);
    FbxFindCacheChannelTypes(*scene);
    PlaceProducerCameras(scene);
    if (mContainer->GetFileVersionNumber() < 7200) RebuildLayeredTextureAlphas(scene);
}

}  // namespace fbxsdk
