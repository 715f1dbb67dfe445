// The sections of an FBX 5 file in their order, its hierarchy, and how its objects are found by their names.
#include <algorithm>
#include <cstring>
#include <unordered_set>

#include "fbxsdk/base/fbxscopeguard.h"
#include "fbxsdk/document/fbxdocumentinfo.h"
#include "fbxsdk/document/fbxrenamingstrategy.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx5/fbxreaderfbx5_impl.h"
#include "fbxsdk/fileio/fbx/fbxcharacterrecords.h"
#include "fbxsdk/fileio/fbx/fbxconstraintlinks.h"
#include "fbxsdk/fileio/fbxiosettings.h"
#include "fbxsdk/fileio/fbxscenecheck.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/shading/fbxmaterialconverter.h"

namespace fbxsdk {

// -- Names --

FbxObject* FbxReaderFbx5_Impl::FindObject(const char* name) const {
    // Tries the name as given, then without its prefix, then with "Model::". A link to
    // "Model::Hips" so finds a node stored as "Hips", as the flat layout does, and a link to
    // "Hips" finds one stored as "Model::Hips".
    const std::string bareName = FbxObject::StripPrefix(name).Buffer();
    for (const std::string& form : {std::string(name), bareName, "Model::" + bareName}) {
        const auto found = mObjects.find(form);
        if (found != mObjects.end()) return found->second;
    }
    return nullptr;
}

FbxNode* FbxReaderFbx5_Impl::FindNode(const char* name) const {
    FbxObject* object = FindObject(name);
    // Only the first match counts: if the name leads to an object that is no node, the result is
    // null and no other form is tried.
    return object && object->Is<FbxNode>() ? static_cast<FbxNode*>(object) : nullptr;
}

FbxObject* FbxReaderFbx5_Impl::ReadObjectLink() {
    return FindObject(FbxString(mContainer->FieldReadS()));
}

void FbxReaderFbx5_Impl::AddObject(const char* name, FbxObject* object) {
    // emplace keeps an entry that is there already, so of several objects with one name the first
    // is the one that links find.
    mObjects.emplace(name, object);
}

FbxNode* FbxReaderFbx5_Impl::MakeNode(const char* name, const char* fullName) {
    // Needs mScene, which Read sets before the sections. Every node has to be made here, or the
    // hierarchy, the lookup by name and the cutting of cycles would miss it.
    FbxNode* node = FbxNode::Create(mScene, name);
    mNodes.push_back(node);
    mNodeNames.Add(name, reinterpret_cast<std::uint64_t>(node));
    AddObject(fullName, node);
    return node;
}

void FbxReaderFbx5_Impl::ForgetObjects() {
    // Lets go of the pointers without destroying anything, as the objects belong to the scene. The
    // shape size goes back to 0 too, so that one read doesn't use up the room of the next. A new
    // member that is filled during a read has to be reset here.
    mScene = nullptr;
    mObjects.clear();
    mNodes.clear();
    mNodeNames.Clear();
    mTargets.clear();
    mUpNodes.clear();
    mCameraBackgrounds.clear();
    mTextures.clear();
    mSourceOffsets.clear();
    mAnimatedShading.clear();
    mShapeSize = 0;
    mAnimatedObjects.clear();
    mRenamedChannels.clear();
}

// -- The read --

bool FbxReaderFbx5_Impl::ReadSections(FbxScene& scene) {
    // The two layouts part here. ReadNodes also builds the hierarchy of a flat file from the names
    // of children, while the other layout gets its links from the connections read further down.
    const bool isFlat = mContainer->IsBeforeVersion6();
    if (!isFlat) {
        ReadObjectSection(scene);
    } else if (!ReadNodes(scene)) {
        return false;
    }
    // A flat list may have a node of that name, which takes and poses mean then.
    if (!isFlat || !FindObject("Scene")) mObjects["Model::Scene"] = scene.GetRootNode();

    ResolveCameraBackgrounds(scene);
    RemoveDuplicateTextures(scene);
    RemoveDuplicateMaterials(scene);
    if (GetOption("Texture", true)) ReadMedia(scene);
    if (GetOption("Gobo", true)) InBlock(*mContainer, "GoboManager", [&] { ReadGoboSection(scene); });
    // Comes after the nodes, since characters and their control sets look them up by name.
    if (GetOption("Character", true)) ReadCharacter(scene);
    ReadSceneGenericPersistenceSection(scene);
    if (GetOption("Global_Settings", true)) ReadGlobalSettings(scene);

    if (isFlat) {
        ReadSwitcher(scene);
    } else {
        ReadOlderConnections(&scene);
    }
    // Runs when the function is left, so after the check in the return statement: the check still
    // sees the cycles, and they are cut even when it fails. The root is put in front because
    // MakeNode never lists it.
    const FbxScopeGuard cutCycles([&] {
        mNodes.insert(mNodes.begin(), scene.GetRootNode());
        DisconnectNodeCycles(mNodes);
    });
    // Without settings animation is wanted. A file without takes skips the step either way.
    const bool wantsAnimation = !mIOSettings || mIOSettings->GetBoolProp("Import|IncludeGrp|Animation", true);
    if (wantsAnimation && mTakeInfos.GetCount() > 0) ReadAnimation(scene);
    // With this option on, the cycle check isn't run at all and the read counts as successful
    // here.
    return GetOption("RelaxedFbxCheck", false) ||
           FbxSceneCheckUtility(&scene, &mStatus).Validate(FbxSceneCheckUtility::eCycleCheck);
}

void FbxReaderFbx5_Impl::ReadSceneGenericPersistenceSection(FbxScene& scene) {
    InBlock(*mContainer, "SceneGenericPersistence", [&] {
        ReadPoses(scene, GetOption("Character", true));
        scene.SetDocumentInfo(ReadDocumentInfo());
    });
}

void FbxReaderFbx5_Impl::FixScene(FbxScene& scene) {
    // Runs only after ReadSections has succeeded, when the animation is in and node cycles are
    // cut, but before the guard in Read forgets the nodes and names collected so far.
    LinkClustersByName(&scene);
    if (!mContainer->IsBeforeVersion6()) {
        TakeOutProducerCameras(&scene);
        scene.BuildMaterialLayersDirectArray();
        scene.BuildTextureLayersDirectArray();
        scene.FixInheritType(scene.GetRootNode());
    }
    FbxMaterialConverter().ConnectTexturesToMaterials(scene);
    ReorderCameraSwitcherIndices(&scene);
    FbxRenamingStrategyFbx5().DecodeScene(&scene);
    TakeOlderLightAngles(&scene);
    TurnLegacyCharacters(scene);
    // The flat layout has the control sets themselves.
    if (!mContainer->IsBeforeVersion6()) FillControlSets(scene);
    TurnOlderConstraintLinks(scene);
    PlaceConstraintSources();
    PlaceProducerCameras(&scene);
    SetRotationInterpolation(&scene);
}

// -- The flat layout --

bool FbxReaderFbx5_Impl::ReadNodes(FbxScene& scene) {
    // All nodes are made before any link is followed, because a model may name children or targets
    // that come later in the file. The name without prefix serves as the key too.
    InRecords(*mContainer, "Model", [&] {
        const FbxString name = FbxObject::StripPrefix(mContainer->FieldReadS());
        FbxNode* node = MakeNode(name, name);
        InBlock(*mContainer, [&] { ReadNode(*node); });
    });
    // Asked before the hierarchy is built, so that a damaged list of models is reported as such
    // and not as a malformed graph.
    if (IsFileDamaged()) return false;
    if (!ResolveHierarchy(*scene.GetRootNode())) {
        mStatus.SetCode(FbxStatus::eInvalidFile, "Malformed scene graph");
        return false;
    }
    ResolveTargets();
    return true;
}

bool FbxReaderFbx5_Impl::ResolveHierarchy(FbxNode& root) {
    // The order decides how the nodes without a parent end up below the root. It compares bytes,
    // so "Zed" comes before "arm", and being stable it leaves nodes of the same name in the order
    // of the file.
    std::stable_sort(mNodes.begin(), mNodes.end(), [](const FbxNode* a, const FbxNode* b) {
        return std::strcmp(a->GetName(), b->GetName()) < 0;
    });
    for (FbxNode* node : mNodes) {
        // Children are added in the order in which their parent names them. A name that no node
        // has is skipped, but a child that can't be added fails the whole read.
        for (int i = 0; i < node->GetChildNameCount(); ++i) {
            FbxNode* child = FindNode(node->GetChildName(static_cast<unsigned int>(i)));
            // It would stand below itself.
            if (child && !node->AddChild(child)) return false;
        }
    }
    // What no other node has claimed goes below the root: if "Hips" names "Spine" as its child,
    // only "Hips" is added here.
    for (FbxNode* node : mNodes) {
        if (!node->GetParent()) root.AddChild(node);
    }
    // Only a pose may still be without any.
    return root.GetChildCount() > 0 || mContainer != mOwnContainer.get();
}

// The names were noted while the nodes were read, as a target may stand later in the file. A name
// without a node sets the target to null.
void FbxReaderFbx5_Impl::ResolveTargets() {
    for (const auto& [name, node] : mTargets)
        node->SetTarget(FindNode(name.c_str()));
    for (const auto& [name, node] : mUpNodes)
        node->SetTargetUp(FindNode(name.c_str()));
}

// -- The layout with definitions --

std::vector<std::string> FbxReaderFbx5_Impl::ReadDefinitionSection() {
    std::vector<std::string> types;
    std::unordered_set<std::string> known;
    InBlock(*mContainer, "Definitions", [&] {
        InRecords(*mContainer, "ObjectType", [&] {
            const std::string type = mContainer->FieldReadS();
            // Each type is kept once, in the order of the file. A type listed twice would make
            // ReadObjectSection read all its objects twice.
            if (known.insert(type).second) types.push_back(type);
        });
    });
    return types;
}

void FbxReaderFbx5_Impl::ReadObjectSection(FbxScene& scene) {
    const std::vector<std::string> types = ReadDefinitionSection();
    InBlock(*mContainer, "Objects", [&] {
        // Objects are read type by type in the order of the definitions, whatever their order in
        // the "Objects" block. Types that the definitions don't list are passed over.
        for (const std::string& type : types) {
            InRecords(*mContainer, type.c_str(), [&] {
                // The name and the subtype are successive values of the record, so these two reads
                // must stay in this order and before the block is entered.
                const FbxString fullName = mContainer->FieldReadS();
                const FbxString subType = mContainer->FieldReadS();
                InBlock(*mContainer, [&] {
                    ReadObject(scene, type.c_str(), subType, FbxObject::StripPrefix(fullName), fullName);
                });
            });
        }
    });
}

}  // namespace fbxsdk
