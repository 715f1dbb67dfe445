// What the sources of the FBX 7 reader share: the state of one opened file and the readers of every section
// and record that only this version has. The reader owns it; the objects read belong to their document, also
// after a failed read.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <memory_resource>
#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "fbxsdk/base/fbxdynamicarray.h"
#include "fbxsdk/base/fwd.h"
#include "fbxsdk/fileio/container/fbxiofileheaderinfo.h"
#include "fbxsdk/fileio/fbx/classtemplatemap.h"
#include "fbxsdk/fileio/fbx/fbxreaderfbxbase.h"
#include "fbxsdk/fileio/fbx/fbxstatisticsfbx.h"
#include "fbxsdk/fileio/fbx/ktypereferences.h"
#include "fbxsdk/nodes/fbxskeleton.h"
#include "fbxsdk/objects/fbxdatatype.h"
#include "fbxsdk/objects/fbxweakptr.h"

namespace fbxsdk {

class FbxEventReferencedDocument;
class FbxReaderFbx7;

class FbxReaderFbx7_Impl : public FbxReaderFbxBase {
public:
    // Also takes the document info out of the header extension, where that is read.
    class Fbx7FileHeaderInfo : public FbxIOFileHeaderInfo {
    public:
        explicit Fbx7FileHeaderInfo(FbxReaderFbx7_Impl& reader) : mReader(reader) {}
        ~Fbx7FileHeaderInfo() override;

        void Reset() override;
        bool ReadExtendedHeaderInformation(FbxIO* container) override;

        // Owned; null without one.
        FbxWeakPtr<FbxDocumentInfo> mSceneInfo;

    private:
        FbxReaderFbx7_Impl& mReader;
    };

    FbxReaderFbx7_Impl(FbxManager& manager, FbxImporter& importer, FbxReaderFbx7& reader, FbxStatus& status);
    ~FbxReaderFbx7_Impl() override;

    // ---- How the file names objects: by their ids, or in older versions by their names
    FbxObject* ReadObjectLink() override;

    // ---- Used by all
    // The object of a file id: 0 is the root node of the scene being read. Null when there is none.
    FbxObject* FindObject(std::int64_t id) const;

    // ---- Opening, and what the importer asks before the read: fbxreaderfbx7.cpp
    void MakeContainer(bool wideHeaders) override;
    // Whether a summary behind the main section may say what that would say.
    virtual bool MayHaveSummary() const { return false; }

    // ---- The read: fbxreaderfbx7_read.cpp
    // Everything that the file holds for the document, up to the check of the scene.
    virtual bool ReadSections(FbxDocument* document);
    // Ends the documents of a read that broke off before they were linked to the one being read.
    void DestroyLooseDocuments(const FbxDocument* document);
    // Looks for what the file refers to in the manager's other documents.
    void ResolveReferences(FbxDocument* document, KTypeReadReferences& references);
    // The nodes that the file's links can join, the root node first.
    std::vector<FbxNode*> GetReadNodes() const;
    // Puts nodes without a parent below the root node, but for the scene's own camera switcher.
    static void PlaceLooseNodes(FbxScene& scene);
    virtual void FixScene(FbxScene* scene);

    // ---- Documents: fbxreaderfbx7_document.cpp
    // With `openSection` it opens and closes the main section itself.
    bool ReadGlobalSettings(FbxGlobalSettings* settings, bool openSection);
    // What the current record holds.
    bool ReadGlobalSettings(FbxGlobalSettings* settings);
    // The "Documents" section, which also makes the child documents.
    bool ReadDescriptionSection(FbxDocument* document);
    // The current "Document" record; without a document it makes a child document.
    bool ReadDocumentDescription(FbxDocument* document);
    // Null when the class is no document's.
    FbxDocument* CreateChildDocument(const char* className, const char* name, bool isScene);
    void RegisterRootNodeId(FbxDocument* document, std::int64_t id);

    // ---- Objects: fbxreaderfbx7_objects.cpp
    // The whole "Objects" section, type by type; false when it was cancelled or the file is invalid.
    bool ReadObjectSection(FbxDocument* document, FbxDynamicArray<FbxString>& typeNames,
                           const KTypeReadReferences& references);
    // Whether the current record, which has that name, holds an object.
    bool IsObjectRecord(const char* typeName) const;
    // The current record.
    virtual void ReadObjectRecord(FbxDocument* document, const char* typeName,
                                  const KTypeReadReferences& references);
    // The object that a record refers to by a reference's name; null when it isn't there.
    FbxObject* FindReference(const char* name, const KTypeReadReferences& references) const;
    // Makes, fills, registers and connects the object of the current record.
    virtual bool ReadObject(FbxDocument* document, const char* typeName, const char* subType,
                            const char* name, std::int64_t id, FbxObject* reference,
                            const KTypeReadReferences& references);
    // The first object of an id stays; only ReadObject puts another one into the place of the document.
    void AddObjectId(std::int64_t id, FbxObject* object) { mIdToObject.emplace(id, object); }

    // ---- Definitions: fbxreaderfbx7_definitions.cpp
    // Appends the types in the file's order and keeps their templates.
    bool ReadDefinitionSection(FbxDocument* document, FbxDynamicArray<FbxString>& typeNames);
    // Keeps the template of the current record.
    void ReadPropertyTemplate();
    virtual void ReadDefinitionSectionForStats();
    // Puts the types into the order in which they have to be read.
    static void OrderTypeInfoSection(FbxDynamicArray<FbxString>& typeNames);

    // ---- Properties: fbxreaderfbx7_properties.cpp
    bool ReadProperties(FbxObject* object) override;
    // A new property of that name, below the one that the part before the last separator names. Invalid
    // when that one is missing.
    static FbxProperty CreateProperty(FbxObject& object, const FbxDataType& dataType, const char* name);
    // The flags of a property whose record has that type name and these letters.
    static int ParseFlags(std::string_view typeName, const FbxDataType& dataType, const char* letters);
    // Gives the property these flags, and the value that comes next in the current record.
    void ReadPropertyContent(FbxProperty& property, const FbxDataType& dataType, int flags);
    // The current record. One whose data type isn't known, or whose parent is missing, changes nothing.
    void ReadProperty(FbxObject* object);

    // ---- Connections: fbxreaderfbx7_connections.cpp
    bool ReadConnectionSection(FbxDocument* document);
    // The current record: nothing when it names something that isn't there.
    void ReadConnection(FbxDocument* document);
    FbxProperty MakeChannel(const FbxObject* source, FbxObject* destination, const char* name) override;
    // Gives curve nodes that were stored without values the channels of the properties that they animate.
    void AddMissingChannels();

    // ---- References to other documents: fbxreaderfbx7_references.cpp
    bool ReadReferenceSection(FbxDocument* document, KTypeReadReferences& references);
    // The current "Reference" record.
    virtual void ReadReference(KTypeReadReferences& references);
    // Tells the document's handlers in which file an external document is, from the current record.
    void AnnounceReferencedDocument(FbxDocument* document, const KTypeReadReferences& references);
    // The path of the current record, outermost document first, with its first and its last name.
    void FieldReadDocumentPath(FbxString& root, FbxString& path, FbxString& last);
    static bool IsInternalDocument(FbxDocument* document, const FbxEventReferencedDocument& event,
                                   const KTypeReadReferences& references);

    // ---- Nodes and their attributes: fbxreaderfbx7_nodes.cpp
    bool ReadNode(FbxNode* node, const char* name, const KTypeReadReferences& references);
    // The sub-type is that of the default attribute. Not every program says which attribute that is.
    static void FindDefaultAttribute(FbxNode& node, std::string_view subType);
    // Keeps a node whose record says that it is a joint.
    void RememberJoint(FbxNode* node, const char* subType);
    // Gives a skeleton to the joints that have got no attribute: some programs write none.
    void AddMissingSkeletons();
    // Null when there is nothing to make.
    FbxNodeAttribute* ReadNodeAttribute(const char* subType, const char* name, std::int64_t id,
                                        FbxObject* reference);
    // The attribute of that sub-type with what stands beside its properties; null when none can be made.
    FbxNodeAttribute* MakeNodeAttribute(const char* subType, const char* name, FbxObject* reference);
    virtual FbxNodeAttribute* MakeUnknownNodeAttribute(const char* subType, const char* name,
                                                       FbxObject* reference);
    virtual FbxLight* MakeLight(const char* name, FbxObject* reference);
    bool ReadGenericNode(FbxGenericNode* node);

    // ---- Selections and containers: fbxreaderfbx7_collections.cpp
    bool ReadSelectionNode(FbxSelectionNode* node);
    // Extracts the container's templates into the media folder.
    bool ReadContainer(FbxContainer* container);
    // The template of that name, from the next "Content" record; false, and nothing is extracted, when there
    // is none or its name could lead elsewhere.
    bool ReadContainerContent(const FbxString& templateName, FbxString& path);

    // ---- Animation: fbxreaderfbx7_animation.cpp
    bool ReadAnimStack(FbxAnimStack* stack);
    bool ReadAnimLayer(FbxAnimLayer* layer);
    bool ReadCurveNode(FbxAnimCurveNode* curveNode);
    bool ReadCurve(FbxAnimCurve* curve);
    bool ReadAudioLayer(FbxAudioLayer* layer);
    bool ReadAudio(FbxAudio* audio);
    bool ReadReference(FbxSceneReference* reference);
    // Gives the takes' time spans to the scene's stacks.
    bool ReadDocumentAnimation(FbxDocument* document);

    // ---- Characters: fbxreaderfbx7_characters.cpp
    bool ReadCharacter(FbxCharacter* character);
    // False when the record holds no scene that can be read: such a pose is of no use.
    bool ReadCharacterPose(FbxCharacterPose* pose);
    // What the current block holds, into the scene that the pose has.
    void ReadPoseScene(FbxCharacterPose& pose);

    // ---- Materials and textures: fbxreaderfbx7_shading.cpp
    // Null when the record names a class that isn't a material's.
    FbxSurfaceMaterial* ReadSurfaceMaterial(const char* name, const char* subType,
                                            const FbxSurfaceMaterial* reference);
    FbxSurfaceMaterial* MakeSurfaceMaterial(const char* name, const char* subType,
                                            const FbxSurfaceMaterial* reference);
    bool ReadLayeredTexture(FbxLayeredTexture* texture);
    // Files of version 7.1 keep the alphas of layers with the textures, those of version 6 in both places.
    void RebuildLayeredTextureAlphas(FbxScene* scene);

    // ---- Shaders: fbxreaderfbx7_shaders.cpp
    virtual bool ReadBindingTable(FbxBindingTable* table);
    bool ReadBindingOperator(FbxBindingOperator* bindingOperator);
    bool ReadBindings(FbxBindingTableBase& table);

    // ---- Embedded files: fbxreaderfbx7_embedding.cpp
    // Extracts the files of the "Embedding" section and has the properties that refer to them name the
    // copies. False only for a failure of its own.
    bool ReadEmbeddedFiles();
    // The current "File". One that would lie outside the media folder changes nothing.
    void ReadEmbeddedFile(const FbxString& mediaFolder);
    void ReadAndAdjustEmbeddedConsumers(const FbxString& name);
    // The text with another token at the index, where "|" separates the tokens.
    static FbxString ReplaceStringToken(const FbxString& text, int index, const FbxString& replacement);

    // ---- State
    // The objects by their ids in the file. Empty again when all sections are read.
    // Its parts lie side by side, since files name objects mostly in the order in which they list them.
    std::pmr::unsynchronized_pool_resource mIdMemory;
    std::pmr::unordered_map<std::int64_t, FbxObject*> mIdToObject{&mIdMemory};
    ClassTemplateMap mTemplates;
    // What the opening texts of a property say, by their bytes in a binary file: most objects have the same
    // few.
    struct PropertyHead {
        std::string mName;
        FbxDataType mDataType;
        int mFlags;
    };
    PropertyHead ReadPropertyHead();
    struct BytesHash {
        using is_transparent = void;
        std::size_t operator()(std::string_view bytes) const { return std::hash<std::string_view>()(bytes); }
    };
    std::unordered_map<std::string, PropertyHead, BytesHash, std::equal_to<>> mPropertyHeads;
    // Until the connections are read.
    std::vector<std::pair<FbxNode*, FbxSkeleton::EType>> mJoints;
    std::unordered_set<FbxObject*> mBareCurveNodes;

    // Whether the file describes a document without a root node, which is no scene.
    bool mLacksRootNode = false;

    // Each of these is owned. The header's info goes to the document that is read; the base's copy answers
    // for it.
    FbxWeakPtr<FbxDocumentInfo> mHeaderSceneInfo;
    // What the file said when it was opened.
    FbxWeakPtr<FbxGlobalSettings> mOpenTimeGlobalSettings;
    std::unique_ptr<FbxStatisticsFbx> mStatistics;

    // What to read already when a file is opened.
    bool mParseGlobalSettings = false;
    bool mParseStatistics = true;
};

}  // namespace fbxsdk
