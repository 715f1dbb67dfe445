// The sections of an FBX 5 file in their order. The reader's side is fbxreaderfbx5_document.cpp.
#include <algorithm>
#include <functional>
#include <string_view>

#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/base/fbxscopeguard.h"
#include "fbxsdk/document/fbxdocumentinfo.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/document/fbxtakeinfo.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx5/fbxwriterfbx5_impl.h"
#include "fbxsdk/fileio/fbx/fbxcharacterrecords.h"
#include "fbxsdk/fileio/fbx/fbxsummaryrecords.h"
#include "fbxsdk/fileio/fbx/fbxtemporarychanges.h"
#include "fbxsdk/fileio/fbxiosettings.h"
#include "fbxsdk/geometry/fbxgeometry.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/rigging/fbxcharacter.h"

namespace fbxsdk {

namespace {

// Some programs mark scenes which others are to start from by a node of that name.
bool IsTemplate(const FbxScene& scene) {
    const std::vector<FbxNode*> nodes = scene.GetSrcObjects<FbxNode>();
    // The prefix of the name is removed before the comparison, which has to match in full. One
    // such node anywhere in the scene is enough.
    return std::any_of(nodes.begin(), nodes.end(), [](const FbxNode* node) {
        return FbxObject::RemovePrefix(node->GetName()) == "~fbxexport~";
    });
}

// Each once, however many nodes share it.
std::vector<FbxGeometry*> GetUsedGeometries(const FbxScene& scene) {
    std::vector<FbxGeometry*> geometries = scene.GetSrcObjects<FbxGeometry>();
    // Geometries without a node have no "Model" to be written in, so their shapes need no new
    // names.
    std::erase_if(geometries, [](const FbxGeometry* geometry) { return !geometry->GetNode(); });
    return geometries;
}

// The names of shapes follow those of their weights' curves, which each stack has.
void ForStacks(const FbxScene& scene, const std::vector<FbxGeometry*>& geometries,
               void (FbxGeometry::*changeNames)(const FbxString& stackName)) {
    // Converting and reverting both come through here, so they cover the same geometries and
    // stacks. A scene without stacks changes no names.
    for (FbxGeometry* geometry : geometries) {
        for (const FbxAnimStack* stack : scene.GetSrcObjects<FbxAnimStack>())
            (geometry->*changeNames)(stack->GetName());
    }
}

}  // namespace

// -- The main section --

bool FbxWriterFbx5_Impl::WriteSections(FbxScene& scene) {
    const std::vector<FbxGeometry*> geometries = GetUsedGeometries(scene);
    // This is set up before the names are changed, so they are reverted on every way out,
    // including the early return after a failure. The list of geometries is captured by reference
    // and has to be declared above it.
    const FbxScopeGuard revertShapeNames([&] {
        ForStacks(scene, geometries, &FbxGeometry::RevertShapeNamesToV6Format);
        for (FbxGeometry* geometry : geometries)
            geometry->ClearTemporaryShapeNames();
    });
    ForStacks(scene, geometries, &FbxGeometry::ConvertShapeNamesToV5Format);
    const FbxScopeGuard forgetChannels([&] { mAnimatedChannels.clear(); });
    // WriteMedia is skipped when textures aren't wanted, so the count has to be reset here.
    // Otherwise the summary could show the clips of an earlier write.
    mClipCount = 0;

    const bool hasCharacters = GetOption("Character", true);
    // Most options are read while this table is built, but nothing is written until the loop
    // below. The order is that of the file. WriteMedia comes before the nodes because it gives
    // textures, cameras and lights their media names, and FindAnimatedChannels precedes the models
    // whose materials and textures it is about.
    const struct {
        bool mIsWanted;
        std::function<void()> mWrite;
    } sections[] = {
        {GetOption("Texture", true), [&] { WriteMedia(scene, GetOption("EMBEDDED", false), mClipCount); }},
        {true, [&] { WriteCameraSwitcher(scene); }},
        {true, [&] { FindAnimatedChannels(scene); }},
        {true, [&] { WriteNodes(*scene.GetRootNode()); }},
        {true, [&] { WritePassword(); }},
        {GetOption("Animation", true), [&] { WriteAnimation(scene); }},
        {GetOption("Gobo", true),
         [&] { WriteBlock(*mContainer, "GoboManager", [&] { WriteGoboSection(scene); }); }},
        {hasCharacters, [&] { WriteCharacters(scene); }},
        {true, [&] { WriteSceneGenericPersistenceSection(scene); }},
        {hasCharacters, [&] { WriteConstraint(scene); }},
        {GetOption("Global_Settings", true), [&] { WriteGlobalSettings(scene); }},
    };
    for (const auto& section : sections) {
        if (section.mIsWanted) section.mWrite();
        // The status is checked after each entry, so that the first failure stops all sections
        // behind it.
        if (!CheckStatus()) return false;
    }
    return true;
}

bool FbxWriterFbx5_Impl::CheckStatus() {
    // A caller's container reports to the writer around this one.
    if (!mStatus.Error() && !mContainer->GetStatus().Error()) return true;
    mStatus.SetCode(FbxStatus::eUnknownError, "Out of disk space");
    return false;
}

void FbxWriterFbx5_Impl::WriteCharacters(FbxScene& scene) {
    for (int i = 0; i < scene.GetCharacterCount(); ++i) {
        // Whoever reads them takes the values for old ones.
        FbxTemporaryChanges changes;
        // The record has to be written while the changes are still in place. Each character has
        // its own set of them, which ends with its pass of the loop.
        MakeCharacterLegacy(*scene.GetCharacter(i), changes);
        WriteBlock(*mContainer, "CHARACTER", [&] { WriteCharacter(scene, i); });
    }
}

void FbxWriterFbx5_Impl::WriteSceneGenericPersistenceSection(FbxScene& scene) {
    const bool hasCharacterPoses = GetOption("Character", true) && scene.GetCharacterPoseCount() > 0;
    // Returning before the block is opened avoids an empty section. Document info alone is enough
    // to have one, even in a scene without poses.
    if (scene.GetPoseCount() == 0 && !scene.GetDocumentInfo() && !hasCharacterPoses) return;
    WriteBlock(*mContainer, "SceneGenericPersistence", [&] {
        if (hasCharacterPoses) WriteCharacterPose(scene);
        WritePose(scene);
        WriteOldSceneInfo(*mContainer, scene.GetDocumentInfo());
    });
}

// -- Behind it --

bool FbxWriterFbx5_Impl::FinishFile(FbxScene& scene) {
    // The result is kept instead of returned at once, because the extension section and the flush
    // still have to follow.
    const bool isClosed = mContainer->ProjectCloseSection();
    // ASCII files have only one section.
    if (mContainer->ProjectCreateExtensionSection(false)) {
        WriteExtensionSection(scene);
        mContainer->ProjectCloseSection();
    }
    // The last records go out only now.
    mContainer->ProjectFlush();
    // CheckStatus comes first so that the status is set for a failed container even when the
    // section couldn't be closed.
    return CheckStatus() && isClosed;
}

void FbxWriterFbx5_Impl::WriteExtensionSection(FbxScene& scene) {
    FbxFileSummary summary;
    summary.mIsTemplate = IsTemplate(scene);
    // The caller's settings, if there are any, learn here whether the scene was taken for a
    // template.
    if (mIOSettings) mIOSettings->SetBoolProp("Export|AdvOptGrp|Fbx|Template", summary.mIsTemplate);
    summary.mHasPassword = !GetPassword().IsEmpty();

    const auto setCount = [&](std::string_view type, int count) {
        // The place of the type in kSummaryTypes is also the place of its count: the third type
        // sets mCounts[2]. The type has to be in that list, because the result of the search is
        // used as an index unchecked.
        summary.mCounts[std::find(std::begin(kSummaryTypes), std::end(kSummaryTypes), type) -
                        std::begin(kSummaryTypes)] = count;
    };
    // Nodes at all depths count, but not the root, just as WriteNodes makes records only for what
    // is below it.
    setCount("Model", scene.GetRootNode()->GetChildCount(true));
    setCount("Character", scene.GetCharacterCount());
    // Readers look for characters there, not for constraints.
    setCount("Constraint", scene.GetCharacterCount());
    // WriteMedia sets this count, so the sections have to be written before the summary.
    setCount("Media", mClipCount);

    summary.mInfo = scene.GetDocumentInfo();
    summary.mCurrentTake = GetCurrentTakeName(scene);
    for (const FbxAnimStack* stack : scene.GetSrcObjects<FbxAnimStack>()) {
        const FbxTakeInfo* take = scene.GetTakeInfo(stack->GetName());
        // A stack is listed only if it has take info that is selected, and never under the name
        // "Default". The summary keeps a pointer to the info, not a copy.
        if (take && take->mSelect && FbxString(stack->GetName()) != "Default") summary.mTakes.push_back(take);
    }
    WriteSummary(*mContainer, summary);
}

}  // namespace fbxsdk
