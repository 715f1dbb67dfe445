// The "Objects" section: makes an object of the right class for each record, has it filled by the reader of
// its kind and keeps it under its file id, by which the rest of the file names it.
#include <cstring>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/document/fbxaudio.h"
#include "fbxsdk/document/fbxaudiolayer.h"
#include "fbxsdk/document/fbxglobalsettings.h"
#include "fbxsdk/document/fbxobjectmetadata.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/document/fbxscenereference.h"
#include "fbxsdk/document/fbxselectionset.h"
#include "fbxsdk/fileio/container/fbxio.h"
#include "fbxsdk/fileio/fbx/fbxreaderfbx7.h"
#include "fbxsdk/fileio/fbx/fbxreaderfbx7_impl.h"
#include "fbxsdk/fileio/fbx/fbxruntimeclass.h"
#include "fbxsdk/fileio/fbxprogress.h"
#include "fbxsdk/nodes/fbxgenericnode.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/nodes/fbxnodeattribute.h"
#include "fbxsdk/objects/fbxmanager.h"

namespace fbxsdk {

namespace {

// The record that an object is made from, with its block open.
struct Record {
    // The document that gets the object: the one that the record's "Doc" mark names, or else the
    // one whose section is read.
    FbxDocument* mDocument;
    // The texts belong to the caller and last as long as the call, so a reader that wants to keep
    // one has to copy it.
    const char* mTypeName;
    const char* mSubType;
    const char* mName;
    std::int64_t mId;
    // The original to clone from. Null for an ordinary object, and also when the original wasn't
    // found.
    FbxObject* mReference;
    const KTypeReadReferences& mReferences;
};

// Each returns the object to register and to connect, or null when there is nothing more to do.
using ReadRecord = FbxObject* (*)(FbxReaderFbx7_Impl& reader, const Record& record);

// Makes an ordinary object without a reference and a clone with one. The result can be null, so
// callers check it before they fill it.
template <class T>
T* Make(FbxReaderFbx7_Impl& reader, const Record& record) {
    return CreateOrCloneReference<T>(reader.mManager, record.mName, record.mReference, reader.mTemplates);
}

// With the filling method as a template argument, each kind gets a plain function that fits into
// the table. The method's answer is dropped: an object that was filled in part is still registered
// and connected, and damage shows in mStatus.
template <class T, bool (FbxReaderFbx7_Impl::*Fill)(T*)>
FbxObject* ReadWith(FbxReaderFbx7_Impl& reader, const Record& record) {
    T* object = Make<T>(reader, record);
    if (object) (reader.*Fill)(object);
    return object;
}

// For kinds that have nothing but properties.
template <class T>
FbxObject* ReadPlain(FbxReaderFbx7_Impl& reader, const Record& record) {
    T* object = Make<T>(reader, record);
    if (object) reader.ReadPropertiesAndFlags(object);
    return object;
}

// Leaves the record without an object, so no id is registered for it. What its block holds is
// passed over when the caller closes the block.
FbxObject* PassOver(FbxReaderFbx7_Impl&, const Record&) {
    return nullptr;
}

// The root node of a child scene, which is there before its record; else null.
FbxNode* FindChildRootNode(const FbxReaderFbx7_Impl& reader, const Record& record) {
    // The scene being read is left out here, so a record in it makes a node of its own even if it
    // has the root's id.
    if (record.mDocument == reader.mScene || !record.mDocument->Is<FbxScene>()) return nullptr;
    FbxNode* root = static_cast<FbxScene*>(record.mDocument)->GetRootNode();
    return reader.FindObject(record.mId) == root ? root : nullptr;
}

FbxObject* ReadModel(FbxReaderFbx7_Impl& reader, const Record& record) {
    // The root is filled in place, and null keeps it from being registered and connected a second
    // time. Making a node here would leave the child scene with a stray one beside its root.
    if (FbxNode* root = FindChildRootNode(reader, record)) {
        reader.ReadNode(root, record.mName, record.mReferences);
        return nullptr;
    }
    FbxNode* node = Make<FbxNode>(reader, record);
    if (!node) return nullptr;
    reader.mNodeNames.Add(record.mName, reinterpret_cast<std::uint64_t>(node));
    // Comes before the test below, which looks at the index as it stands afterwards: with the
    // sub-type "Light" an index of -1 becomes 0, while 1 stays.
    reader.ReadNode(node, record.mName, record.mReferences);
    // The sub-type is that of the default attribute. Not every program says which attribute that is.
    if (std::strcmp(record.mSubType, "Null") != 0 && node->DefaultAttributeIndex.Get() < 0)
        node->DefaultAttributeIndex.Set(0);
    return node;
}

FbxObject* ReadAttribute(FbxReaderFbx7_Impl& reader, const Record& record) {
    return reader.ReadNodeAttribute(record.mSubType, record.mName, record.mId, record.mReference);
}

FbxObject* ReadGeneric(FbxReaderFbx7_Impl& reader, const Record& record) {
    // Made directly, so neither a reference in the record nor the templates play a part.
    FbxGenericNode* node = FbxGenericNode::Create(&reader.mManager, record.mName);
    if (node) reader.ReadGenericNode(node);
    return node;
}

FbxObject* ReadSettings(FbxReaderFbx7_Impl& reader, const Record& record) {
    // The cast relies on the table, whose row for this reader asks for a scene. The settings
    // belong to the scene already, so there is nothing to register.
    reader.ReadGlobalSettings(static_cast<FbxScene*>(record.mDocument)->GetGlobalSettings());
    return nullptr;
}

FbxObject* ReadSceneReference(FbxReaderFbx7_Impl& reader, const Record& record) {
    FbxSceneReference* reference = Make<FbxSceneReference>(reader, record);
    if (!reference) return nullptr;
    reader.ReadReference(reference);
    // The manager is told of the reference; by the null below it gets no file id and no link to
    // the document.
    reader.mManager.AddReference(reference);
    return nullptr;
}

// Takes the types without a fitting row, which include "GlobalSettings" in a document that is no
// scene. The class comes from the type name and sub-type, and of the record's content the
// properties are read.
FbxObject* ReadUnknown(FbxReaderFbx7_Impl& reader, const Record& record) {
    const FbxClassId classId = CheckRuntimeClass(static_cast<const FbxObject*>(nullptr), record.mTypeName,
                                                 record.mSubType, reader.mManager);
    FbxObject* object =
        CreateOrCloneReference(reader.mManager, record.mName, record.mReference, classId, reader.mTemplates);
    if (object) reader.ReadPropertiesAndFlags(object);
    return object;
}

// How to read each type: the first row that fits. Rows that need a scene don't exist for other documents.
constexpr struct {
    const char* mTypeName;
    // Null for any.
    const char* mSubType;
    // A row with this set is passed by when the document is no scene, and the search goes on below
    // it.
    bool mNeedsScene;
    ReadRecord mRead;
} kReaders[] = {
    {"SceneInfo", nullptr, false, PassOver},
    {"Model", nullptr, false, ReadModel},
    {"NodeAttribute", nullptr, false, ReadAttribute},
    {"GenericNode", nullptr, false, ReadGeneric},
    {"GlobalSettings", nullptr, true, ReadSettings},
    {"Collection", "SelectionSet", false, ReadPlain<FbxSelectionSet>},
    {"Collection", nullptr, false, ReadPlain<FbxCollection>},
    {"Document", nullptr, false, ReadPlain<FbxDocument>},
    {"ObjectMetaData", nullptr, false, ReadPlain<FbxObjectMetaData>},
    {"AnimationStack", nullptr, false, ReadWith<FbxAnimStack, &FbxReaderFbx7_Impl::ReadAnimStack>},
    {"AnimationLayer", nullptr, false, ReadWith<FbxAnimLayer, &FbxReaderFbx7_Impl::ReadAnimLayer>},
    {"AnimationCurveNode", nullptr, false, ReadWith<FbxAnimCurveNode, &FbxReaderFbx7_Impl::ReadCurveNode>},
    {"AnimationCurve", nullptr, false, ReadWith<FbxAnimCurve, &FbxReaderFbx7_Impl::ReadCurve>},
    {"AudioLayer", nullptr, false, ReadWith<FbxAudioLayer, &FbxReaderFbx7_Impl::ReadAudioLayer>},
    {"Audio", nullptr, false, ReadWith<FbxAudio, &FbxReaderFbx7_Impl::ReadAudio>},
    {"SceneReference", nullptr, false, ReadSceneReference},
    // Kinds that the library has no classes or no readers for.
    {"Geometry", nullptr, false, PassOver},
    {"GeometryWeightedMap", nullptr, false, PassOver},
    {"Material", nullptr, false, PassOver},
    {"Texture", nullptr, false, PassOver},
    {"Thumbnail", nullptr, false, PassOver},
    {"Video", nullptr, false, PassOver},
    {"Container", nullptr, false, PassOver},
    {"Deformer", nullptr, false, PassOver},
    {"Pose", nullptr, false, PassOver},
    {"Constraint", nullptr, false, PassOver},
    {"ControlSetPlug", nullptr, false, PassOver},
    {"Cache", nullptr, false, PassOver},
    {"Implementation", nullptr, false, PassOver},
    {"BindingTable", nullptr, false, PassOver},
    {"BindingOperator", nullptr, false, PassOver},
    {"SelectionNode", nullptr, false, PassOver},
    {"LayeredTexture", nullptr, false, PassOver},
    {"ProceduralTexture", nullptr, false, PassOver},
};

// A "Collection" with the sub-type "SelectionSet" fits two rows, and the special one has to stand
// first; the other way round it would become a plain FbxCollection. The comparison is exact,
// including case.
ReadRecord FindReader(const char* typeName, const char* subType, bool isScene) {
    for (const auto& row : kReaders) {
        if (std::strcmp(row.mTypeName, typeName) == 0 &&
            (!row.mSubType || std::strcmp(row.mSubType, subType) == 0) && (isScene || !row.mNeedsScene))
            return row.mRead;
    }
    return ReadUnknown;
}

}  // namespace

bool FbxReaderFbx7_Impl::ReadObjectSection(FbxDocument* document, FbxDynamicArray<FbxString>& typeNames,
                                           const KTypeReadReferences& references) {
    // A file without the section is no failure: there is just nothing to read.
    if (!mContainer->FieldReadBegin("Objects")) return true;
    if (mContainer->FieldReadBlockBegin()) {
        // Records are read type by type in the order that this leaves, not as they stand in the
        // file. That matters for "ReferenceTo" and "Doc" marks, which find objects that have been
        // read already.
        OrderTypeInfoSection(typeNames);
        // Starts from what the map holds already: with 3 entries there and types of 10 and 5
        // records, room is made for 18, and the map needn't grow in between.
        std::size_t count = mIdToObject.size();
        for (const FbxString& typeName : typeNames)
            count += static_cast<std::size_t>(mContainer->FieldGetInstanceCount(typeName));
        mIdToObject.reserve(count);
        for (const FbxString& typeName : typeNames) {
            // Once mStop is set, this ends the current type and lets the remaining ones fall
            // through without reading.
            while (!mStop && mContainer->FieldReadBegin(typeName)) {
                ReadObjectRecord(document, typeName, references);
                // Damage ends the section, while other errors let the next record be read. The
                // record is closed in both cases, so that begin and end stay paired.
                if (mStatus.GetCode() == FbxStatus::eInvalidFile) mStop = true;
                mContainer->FieldReadEnd();
            }
        }
        mContainer->FieldReadBlockEnd();
    }
    mContainer->FieldReadEnd();
    // False after a cancel as well as after damage; the status tells them apart.
    return !mStop;
}

void FbxReaderFbx7_Impl::ReadObjectRecord(FbxDocument* document, const char* typeName,
                                          const KTypeReadReferences& references) {
    // The values stand in a fixed order, so each read depends on those before it. A record with
    // 42, "Model::Cube", "Mesh", "ReferenceTo", "Base", "Doc", 7 gives object 42 named "Cube",
    // cloned from what "Base" stands for, in document 7.
    const std::int64_t id = mContainer->FieldReadLL();
    const FbxString name = FbxObject::StripPrefix(mContainer->FieldReadS());
    const FbxString subType = mContainer->FieldReadS();
    FbxString mark = mContainer->FieldReadS();
    FbxObject* reference = nullptr;
    if (mark == "ReferenceTo") {
        // When the original can't be found this is null, and the record becomes an ordinary
        // object.
        reference = FindReference(FbxString(mContainer->FieldReadS()), references);
        mark = mContainer->FieldReadS();
    } else if (!mark.IsEmpty() && mark != "Doc") {
        // Any other text is stepped over once, so a "Doc" right behind it still counts.
        mark = mContainer->FieldReadS();
    }
    if (mark == "Doc") {
        const std::int64_t documentId = mContainer->FieldReadLL();
        // While a scene is read, 0 means the document handed in. An id that isn't known, or that
        // belongs to something other than a document, leads to the same.
        FbxObject* found = documentId == 0 && mScene ? nullptr : FindObject(documentId);
        if (found && found->Is<FbxDocument>()) document = static_cast<FbxDocument*>(found);
    }
    // Without a block no object is made, and there is no block to close.
    if (!mContainer->FieldReadBlockBegin()) return;
    ReadObject(document, typeName, subType, name, id, reference, references);
    // Asked after the object is complete, so a cancel takes hold before the next record.
    if (mProgress) mStop = mProgress->IsCanceled();
    mContainer->FieldReadBlockEnd();
}

FbxObject* FbxReaderFbx7_Impl::FindReference(const char* name, const KTypeReadReferences& references) const {
    FbxString objectName;
    std::int64_t id = -1;
    bool isExternal = false;
    FbxObject* object = nullptr;
    if (!references.GetReferenceResolution(name, objectName, id, isExternal, object)) return nullptr;
    // An external original comes as a pointer. One from this file comes as an id, and is found if
    // its record was read earlier.
    return isExternal ? object : FindObject(id);
}

bool FbxReaderFbx7_Impl::ReadObject(FbxDocument* document, const char* typeName, const char* subType,
                                    const char* name, std::int64_t id, FbxObject* reference,
                                    const KTypeReadReferences& references) {
    // Some readers clear the status: what was wrong before stays on record.
    const FbxStatus before = mStatus;
    // Plugins get their turn in addition: the type has no row in the table, so the record goes on
    // to ReadUnknown.
    if (std::strcmp(typeName, "PluginParameters") == 0) mReader.PluginsRead(name, subType);
    const ReadRecord read = FindReader(typeName, subType, document->Is<FbxScene>());
    FbxObject* object = read(*this, {document, typeName, subType, name, id, reference, references});
    if (object) {
        // From here on later records can name the object by its id. During its own reading it
        // isn't registered yet by this step.
        AddObjectId(id, object);
        document->ConnectSrcObject(object);
    }
    // An older error comes back just when the reader has left none, so a newer one takes
    // precedence. Without this, damage met earlier could vanish before the section's loop asks for
    // it.
    if (!mStatus.Error() && before.Error()) mStatus = before;
    // Says nothing about success: failures travel through mStatus and mStop.
    return true;
}

}  // namespace fbxsdk
