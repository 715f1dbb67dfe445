// The "Objects" section: which objects it holds, in which order, and how each of their records begins.
#include <algorithm>
#include <cstring>
#include <span>

#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx7/fbx7recordkinds.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxwriterfbx7.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxwriterfbx7_impl.h"
#include "fbxsdk/nodes/fbxnode.h"

namespace fbxsdk {

namespace {

// The classes in the order in which their objects are written. A derived class has the place of its base
// unless it is listed itself.
constexpr const char* kSceneOrder[] = {
    "FbxNodeAttribute",
    "FbxGeometryWeightedMap",
    "FbxNode",
    "FbxGenericNode",
    "FbxPose",
    "FbxSurfaceMaterial",
    "FbxSkin",
    "FbxCluster",
    "FbxVertexCacheDeformer",
    "FbxBlendShape",
    "FbxBlendShapeChannel",
    "FbxVideo",
    "FbxFileTexture",
    "FbxCache",
    "FbxImplementation",
    "FbxBindingTable",
    "FbxBindingOperator",
    "FbxLayeredTexture",
    "FbxProceduralTexture",
    "FbxCharacterPose",
    "FbxControlSetPlug",
    "FbxContainer",
    "FbxSelectionNode",
    "FbxSelectionSet",
    "FbxSceneReference",
    "FbxConstraint",
    "FbxAnimStack",
    "FbxAnimCurve",
    "FbxAnimCurveNode",
    "FbxAnimLayer",
    "FbxAudioLayer",
    "FbxAudio",
    "FbxGlobalSettings",
    "FbxObject",
};
// The same for documents that aren't scenes.
constexpr const char* kDocumentOrder[] = {
    "FbxSurfaceMaterial", "FbxVideo",           "FbxFileTexture",    "FbxImplementation",
    "FbxBindingTable",    "FbxBindingOperator", "FbxLayeredTexture", "FbxProceduralTexture",
    "FbxCollection",      "FbxThumbnail",       "FbxNodeAttribute",  "FbxNode",
    "FbxAnimStack",       "FbxAnimCurve",       "FbxAnimCurveNode",  "FbxAnimLayer",
    "FbxAudioLayer",      "FbxAudio",           "FbxObject",
};

// Writes the "Objects" block: gathers the objects of a document, sorts them by the rank of their
// class and hands each to the write function of its record kind. FindOrder climbs from a class to
// its parents until it meets a listed one, and its place in the list is the rank. GetClassKind
// keeps the rank, the kind and the choice to write for each class, so mScene and the options must
// be settled before the first object is looked up. The record functions then begin their records
// with the shared header code at the end.
int FindOrder(std::span<const char* const> order, FbxClassId classId) {
    for (; classId.IsValid(); classId = classId.GetParent()) {
        for (std::size_t i = 0; i < order.size(); ++i) {
            if (std::strcmp(order[i], classId.GetName()) == 0) return static_cast<int>(i);
        }
    }
    // A class with no listed ancestor comes after all listed ones, at 34 in a scene.
    return static_cast<int>(order.size());
}

}  // namespace

void FbxWriterFbx7_Impl::WriteObjectProperties(FbxDocument& document) {
    WriteSectionComments(" Object properties");
    WriteBlock(*mContainer, "Objects", [&] {
        // What the plugins write stands inside the block, ahead of all the objects, and only for
        // scenes.
        if (!mCancelled && document.Is<FbxScene>()) mWriter.PluginsWrite(*mContainer, true);
        WriteFbxObjects(document);
    });
}

const FbxWriterFbx7_Impl::MemberList& FbxWriterFbx7_Impl::GetMembers(const FbxDocument* document) {
    // The list is kept for each document and rebuilt only when the connection count of its root
    // property has moved. It is refilled in place, so a reference from an earlier call sees the
    // new content.
    const std::uint32_t changeCount = document->RootProperty.GetHandle().GetConnectChangeCount();
    const auto [known, isNew] = mMembers.try_emplace(document);
    MemberList& members = known->second;
    // A new entry is filled whatever its count says, since that could equal the current one by
    // chance.
    if (!isNew && members.mChangeCount == changeCount) return members;
    const FbxProperty& root = document->RootProperty;
    const int count = root.GetSrcCount();
    members.mChangeCount = changeCount;
    members.mHasReferences = document->IsAReferenceTo();
    members.mObjects.clear();
    members.mObjects.reserve(static_cast<std::size_t>(count));
    for (int i = 0; i < count; ++i) {
        const FbxProperty end = root.GetSrc(i);
        // A source stands for an object only if it is that object's root property; other connected
        // properties are passed over.
        FbxObject* object = end.IsRoot() ? end.GetFbxObject() : nullptr;
        if (!object) continue;
        members.mObjects.push_back(object);
        // One reference is enough: the flag stays set once the document or any member so far has
        // raised it.
        members.mHasReferences = members.mHasReferences || end.GetHandle().IsAReferenceTo();
    }
    return members;
}

void FbxWriterFbx7_Impl::WriteFbxObjects(FbxDocument& document) {
    // The root node is there with every scene: only what belongs to it is written.
    const FbxObject* root =
        document.Is<FbxScene>() ? static_cast<FbxScene&>(document).GetRootNode() : nullptr;
    std::map<int, std::vector<FbxObject*>> inOrder;
    const auto add = [&](FbxObject* object) {
        // The map sorts by rank, and each vector keeps the order in which its objects were found.
        inOrder[GetClassKind(object->GetRuntimeClassId()).mOrder].push_back(object);
    };
    const auto isWanted = [&](const FbxObject* object) { return object != root && IsWritten(object); };
    // The order of CollectObjectsByDepth counts only among objects of the same rank, because the
    // map still sorts by rank first.
    if (mHasReferences) {
        KReferenceDepths objects;
        CollectObjectsByDepth(&document, objects, static_cast<FbxObject*>(nullptr), isWanted);
        for (const KReferenceDepth& entry : objects)
            add(entry.mObject);
    } else {
        for (const FbxDocument* visited : GetDocumentHierarchy(&document)) {
            for (FbxObject* object : GetMembers(visited).mObjects) {
                if (isWanted(object)) add(object);
            }
        }
    }
    for (const auto& [order, sameKind] : inOrder) {
        for (FbxObject* object : sameKind) {
            // Checked before each object, so that a cancelled write stops between two records and
            // not within one.
            if (mCancelled) return;
            // mWrite can't be null here: isWanted let through only classes whose mIsWritten is
            // set, and that requires a write function.
            GetClassKind(object->GetRuntimeClassId()).mKind->mWrite(*this, object);
        }
    }
}

bool FbxWriterFbx7_Impl::IsWritten(const FbxObject* object) {
    // Null counts as not written, which WritePose relies on for nodes that are gone.
    return object && object->GetObjectFlags(FbxObject::eSavable) &&
           GetClassKind(object->GetRuntimeClassId()).mIsWritten;
}

const FbxWriterFbx7_Impl::ClassKind& FbxWriterFbx7_Impl::GetClassKind(const FbxClassId& classId) {
    const auto found = mClassKinds.find(classId.GetInfo());
    if (found != mClassKinds.end()) return found->second;
    const Fbx7RecordKind& kind = FindFbx7RecordKind(classId);
    // Options can switch off a kind only in a scene, and an option that isn't set leaves it on.
    const bool isWanted = !mScene || !kind.mOption || GetOption(kind.mOption, true);
    // FbxVideo has rank 11 in a scene and 1 elsewhere, FbxFileTexture 12 and 2. Videos must stay
    // ahead in both lists, because WriteVideo stores its file names in the textures before their
    // records are written.
    const int order = mScene ? FindOrder(kSceneOrder, classId) : FindOrder(kDocumentOrder, classId);
    return mClassKinds.emplace(classId.GetInfo(), ClassKind{&kind, kind.mWrite && isWanted, order})
        .first->second;
}

bool FbxWriterFbx7_Impl::WriteGenericObject(FbxObject* object) {
    return WriteRecord(object, object->GetRuntimeClassId().GetFbxFileTypeName(true),
                       [&] { WriteObjectPropertiesAndFlags(object); });
}

bool FbxWriterFbx7_Impl::WriteObjectHeaderAndReferenceIfAny(FbxObject* object, const char* recordName,
                                                            const char* subType) {
    if (!recordName || !subType) return false;
    FbxString referenceName;
    const FbxObject* reference = GetOriginal(object);
    // A reference whose original has no name to refer to gets no record. This is settled before
    // the field begins, so false leaves the container untouched; after true the field is still
    // open.
    if (reference && !(mReferences && mReferences->GetReferenceName(reference, referenceName))) return false;

    mContainer->FieldWriteBegin(recordName);
    mContainer->FieldWriteLL(GetObjectId(object));
    mObjectName.assign(object->GetRuntimeClassId().GetObjectTypePrefix());
    // Readers take what stands before the first "::" for the prefix.
    if (mObjectName.empty() && std::strstr(object->GetName(), "::")) mObjectName = "::";
    // With an empty prefix, an object named "a::b" is written as "::a::b", which reads back as no
    // prefix and the name "a::b".
    mObjectName.append(object->GetName());
    mContainer->FieldWriteS(mObjectName.c_str());
    mContainer->FieldWriteS(subType);
    // The optional values follow the id, name and subtype as pairs, each led by a word that tells
    // which one it is, since either pair can be absent.
    if (reference) {
        mContainer->FieldWriteS("ReferenceTo");
        mContainer->FieldWriteS(referenceName);
    }
    const FbxDocument* document = object->GetDocument();
    if (document != mDocument) {
        mContainer->FieldWriteS("Doc");
        mContainer->FieldWriteLL(GetObjectId(document));
    }
    return true;
}

}  // namespace fbxsdk
