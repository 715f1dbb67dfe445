// The sections of an FBX 6 file in their order, and how its objects are found by their names.
#include "fbxsdk/fileio/fbx/fbx6/fbxreaderfbx6.h"

#include <string_view>

#include "fbxsdk/base/fbxscopeguard.h"
#include "fbxsdk/document/fbxrenamingstrategy.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx6/fbxreaderfbx6_impl.h"
#include "fbxsdk/fileio/fbx/fbxsummaryrecords.h"
#include "fbxsdk/fileio/fbxiosettings.h"
#include "fbxsdk/fileio/fbxscenecheck.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/shading/fbxmaterialconverter.h"

namespace fbxsdk {

// The FBX 7 reader does the work, with this version's implementation handed to it; what differs in
// FBX 6 belongs in the overrides there.
FbxReaderFbx6::FbxReaderFbx6(FbxManager& manager, FbxImporter& importer, int pluginId, FbxStatus& status)
    : FbxReaderFbx7(manager, importer, pluginId, status,
                    std::make_unique<FbxReaderFbx6_Impl>(manager, importer, *this, status)) {}

bool FbxReaderFbx6::OpenProject(const Open& open) {
    if (!FbxReaderFbx7::OpenProject(open)) return false;
    TakeDefaultRenderResolution();
    return true;
}

void FbxReaderFbx6_Impl::MakeContainer(bool wideHeaders) {
    FbxReaderFbxBase::MakeContainer(wideHeaders);
}

// -- Names --

std::int64_t FbxReaderFbx6_Impl::GetId(const char* fullName) {
    // FBX 6 objects are linked by name, while the FBX 7 code underneath wants numbers, so each
    // name gets one at its first mention. The first is 1 and the second 2; emplace leaves a known
    // name alone, so the first still gives 1 when it comes again. Zero is kept for the root, which
    // never enters the map here.
    constexpr std::string_view kRootNode = "Model::Scene";
    if (fullName == kRootNode) return 0;
    return mIds.emplace(fullName, static_cast<std::int64_t>(mIds.size()) + 1).first->second;
}

// Unlike GetId this hands out no new number, so a lookup leaves the map as it was. GetId doesn't
// enter the root's name, so the root can't be found this way.
FbxObject* FbxReaderFbx6_Impl::FindNamed(const char* fullName) const {
    const auto found = mIds.find(fullName);
    return found == mIds.end() ? nullptr : FindObject(found->second);
}

FbxObject* FbxReaderFbx6_Impl::ReadObjectLink() {
    return FindObject(GetId(mContainer->FieldReadS()));
}

FbxObject* FbxReaderFbx6_Impl::FindAnimatedObject(std::string_view, const FbxString& name) const {
    // The switcher comes without the prefix that its entry in the map has, so it is put back here.
    FbxObject* object = FindNamed(name == "Camera Switcher" ? "Model::Camera Switcher" : name);
    const auto isOf = [&](const char* prefix) { return name.Find(prefix) >= 0; };
    // These four kinds may be any object, whereas a name without such a prefix must lead to a
    // node, or the result is null. Find accepts the prefix anywhere in the name, not only at its
    // start.
    const bool mayBeAny =
        isOf("Constraint::") || isOf("GenericNode::") || isOf("Texture::") || isOf("Material::");
    return object && (mayBeAny || object->Is<FbxNode>()) ? object : nullptr;
}

// -- What the importer asks before the read --

void FbxReaderFbx6_Impl::ReadDefinitionSectionForStats() {
    FbxReaderFbx7_Impl::ReadDefinitionSectionForStats();
    int section = 0;
    // Without the options or the settings to hold them, the counts from the definitions stand as
    // they are.
    if (!ReadOptionsInExtensionSection(section) || !mIOSettings) return;
    const auto has = [this](const char* type) {
        FbxString name;
        int count = 0;
        for (int i = 0; i < mStatistics->GetNbItems(); ++i)
            if (mStatistics->GetItemPair(i, name, count) && name == type && count > 0) return true;
        return false;
    };
    for (const char* type : kSummaryTypes) {
        const int count = mIOSettings->GetIntProp(CountOption(type), 0);
        FbxString name = type;
        // The options only fill gaps: a type already counted above zero keeps its count. "Media"
        // is also left out if "Video" is counted, so that a file with 2 videos and a "Media"
        // option of 3 doesn't list both.
        if (count > 0 && !has(type) && !(name == "Media" && has("Video"))) mStatistics->AddItem(name, count);
    }
}

// -- The read --

bool FbxReaderFbx6_Impl::ReadSections(FbxDocument* document) {
    // Numbers are given out from the size of the map, so names of an earlier read would shift them
    // and could lead to its objects.
    mIds.clear();
    FbxString name;
    InBlock(*mContainer, "Document", [&] { name = mContainer->FieldReadS("Name"); });
    document->SetInitialName(name);
    document->SetName(name);

    KTypeReadReferences references;
    ReadReferenceSection(document, references);
    ResolveReferences(document, references);
    FbxDynamicArray<FbxString> typeNames;
    ReadDefinitionSection(document, typeNames);
    if (mScene) ReadCameraSwitcher(mScene);
    // The sections before this have moved the position; the search for the objects starts from the
    // top again.
    mContainer->FieldReadResetPosition();
    {
        // Progress runs only while the objects are read. The guard pauses it on either way out,
        // including the early return.
        const FbxScopeGuard pauseProgress([this] { mProgressPaused = true; });
        mProgressPaused = false;
        if (!ReadObjectSection(document, typeNames, references)) return false;
    }
    if (GetOption("Texture", true)) ReadMedia(document);
    if (mScene && GetOption("Global_Settings", true)) ReadOlderSettings(*mScene);

    // Connections name their two ends, so they can be read only once the objects exist. The takes
    // follow for the same reason, as they look up their objects by name.
    ReadOlderConnections(document);
    DropEmptyAttributes();
    // The guard acts when the function is left, after the returned value has been worked out. The
    // check below therefore still sees a cycle and can report it, and the cycle is cut afterwards.
    // With RelaxedFbxCheck the check is skipped, but cycles are cut all the same.
    const FbxScopeGuard cutCycles([this] { DisconnectNodeCycles(GetReadNodes()); });
    if (mScene && GetOption("Animation", true) && mTakeInfos.GetCount() > 0) ReadTakes(*mScene);
    return GetOption("RelaxedFbxCheck", false) ||
           FbxSceneCheckUtility(mScene, &mStatus).Validate(FbxSceneCheckUtility::eCycleCheck);
}

void FbxReaderFbx6_Impl::ReadReference(KTypeReadReferences& references) {
    const FbxString name = mContainer->FieldReadS();
    const bool isExternal = FbxString(mContainer->FieldReadS()) == "External";
    InBlock(*mContainer, [&] {
        const FbxString objectName = mContainer->FieldReadS("Object");
        FbxString root, path, last;
        FieldReadDocumentPath(root, path, last);
        // An external reference gets -1, as its object isn't one of this file. A local one gets
        // the number that its name will have when the object itself is read, which is why
        // references may come first.
        references.AddReference(isExternal, name, objectName, root, path,
                                isExternal ? -1 : GetId(objectName));
    });
}

void FbxReaderFbx6_Impl::FixScene(FbxScene* scene) {
    FbxReaderFbx7_Impl::FixScene(scene);
    SetSubdivision(*scene);
    scene->ReindexMaterialConnections();
    scene->BuildTextureLayersDirectArray();
    FbxMaterialConverter().ConnectTexturesToMaterials(*scene);
    RebuildLayeredTextureAlphas(scene);
    // Decoding comes last, so the steps above still work with the names as they were read.
    FbxRenamingStrategyFbx6().DecodeScene(scene);
}

}  // namespace fbxsdk
