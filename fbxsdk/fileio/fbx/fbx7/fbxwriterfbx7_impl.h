// What the sources of the FBX 7 writer share: the state of one write and the writers of every section and
// record. The writer owns it; everything below works on the document being written and on the open container,
// and reports nothing itself: a failed write of the container shows in the status.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "fbxsdk/base/fwd.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/container/fbxiotexts.h"
#include "fbxsdk/fileio/fbx/fbx7/fbx7shapeweights.h"
#include "fbxsdk/fileio/fbx/fbxwriterfbxbase.h"
#include "fbxsdk/fileio/fbx/kreferencedepth.h"
#include "fbxsdk/fileio/fbx/ktypedefinition.h"
#include "fbxsdk/fileio/fbx/ktypereferences.h"
#include "fbxsdk/fileio/fbxprocessor.h"
#include "fbxsdk/objects/fbxweakptr.h"

namespace fbxsdk {

class FbxBinaryDataReader;
class FbxMultiMap;
class FbxPoseNodeNames;
class FbxWriterFbx7;
struct Fbx7RecordKind;

class FbxWriterFbx7_Impl : public FbxWriterFbxBase {
public:
    FbxWriterFbx7_Impl(FbxManager& manager, FbxExporter& exporter, FbxWriterFbx7& writer, FbxStatus& status);
    ~FbxWriterFbx7_Impl();

    // ---- Used by all
    // The id that stands for the object in the file; 0 for the root node of the scene being written.
    std::int64_t GetObjectId(const FbxObject* object) const;
    // The number of the file version asked for, 202000 for the newest.
    int GetExportVersion() const;
    // The version in the file's header, 7100 to 7700.
    int GetFbxVersion() const;
    // The number of the version by whose rules the content is written: the one asked for, or the newest when
    // the header says the newest. Readers turn older forms back by the header alone.
    int GetRulesVersion() const;
    // Reports the object that is written next and learns whether the user cancelled. Nothing while progress
    // is paused.
    void StepProgress(const FbxObject* object);
    // The comment lines above a section of an ASCII file.
    void WriteSectionComments(const char* title);

    // ---- Document layout: fbxwriterfbx7_document.cpp
    void SetDocument(FbxDocument* document);
    // Again after documents came or went.
    void FindDocuments();
    // All sections in their order; false when one is missing at the end.
    bool WriteSections(FbxDocument* document, bool collapse);
    // "Definitions" and "Objects".
    bool WriteObjectSections(FbxDocument* document);
    void SetCompressionOptions();
    // The file header and its extension, and the global settings of a scene.
    bool WriteFbxHeader(FbxDocument* document);
    // Whether the global settings stand inside "Objects", as in files of version 7.0.
    bool HasSettingsInObjects() const;
    void WriteDocumentInfo(FbxDocumentInfo* info);
    void WriteGlobalSettings(FbxGlobalSettings* settings);
    // Nothing for a document that isn't a scene.
    bool WriteGlobalSettings(FbxDocument* document);
    bool WriteDocumentsSection(FbxDocument* document);
    // Appends the document and those below it, each once and before its own.
    static void CollectDocumentHiearchy(FbxArray<FbxDocument*>& documents, FbxDocument* document);
    bool WriteDocumentDescription(FbxDocument* document, bool writeInfo);
    // Sets the status; always false.
    bool FailOutOfSpace();

    // ---- Objects: fbxwriterfbx7_objects.cpp
    // The whole "Objects" section; the form with a pointer writes the properties of one object.
    void WriteObjectProperties(FbxDocument& document);
    // The members of a document, which every section goes through: gathered again only after some came or
    // went.
    struct MemberList {
        std::uint32_t mChangeCount;
        // Whether the document or one of them refers to another object.
        bool mHasReferences;
        std::vector<FbxObject*> mObjects;
    };
    const MemberList& GetMembers(const FbxDocument* document);
    // The objects of the document and of those inside it, kind by kind.
    void WriteFbxObjects(FbxDocument& document);
    // Whether the file holds the object: it is savable, and its kind can be written and isn't left out by an
    // option.
    bool IsWritten(const FbxObject* object);
    // Whether the object belongs to one of the written documents.
    bool IsInFile(const FbxObject& object) const { return mDocuments.contains(object.GetDocument()); }
    // Whether the file has the link from the source to the object. A document that came from another one
    // would follow it out of there.
    bool IsLinked(const FbxObject& source, const FbxObject& object) {
        return IsWritten(&source) && (source.GetDocument() == object.GetDocument() ||
                                      (IsInFile(source) && !source.Is<FbxDocument>()));
    }
    // The object of class T that the object is a reference clone of, whose values it needn't repeat. None if
    // the written documents have it, but the file hasn't.
    template <class T>
    const T* GetOriginal(const T* object) {
        const FbxObject* original = object->GetReferenceTo();
        if (!original || !original->Is<T>() || (IsInFile(*original) && !IsWritten(original))) return nullptr;
        return static_cast<const T*>(original);
    }
    // The places of those sources of class T that the file links to the object. What it keeps beside each
    // source is written for these alone, so that readers find it in step.
    template <class T>
    std::vector<int> GetLinkedSources(const FbxObject& object) {
        std::vector<int> places;
        const std::vector<T*> sources = object.GetSrcObjects<T>();
        for (std::size_t i = 0; i < sources.size(); ++i) {
            if (sources[i] != &object && IsLinked(*sources[i], object)) places.push_back(static_cast<int>(i));
        }
        return places;
    }
    // An object that has nothing but properties.
    bool WriteGenericObject(FbxObject* object);
    // Opens the object's record; false, with nothing written, when the object refers to one without a name.
    bool WriteObjectHeaderAndReferenceIfAny(FbxObject* object, const char* recordName, const char* subType);

    // The object's record, with what `writeContent` writes into its block. False when the header was refused.
    // Its sub-type is the object's type name, if none is given.
    template <class WriteContent>
    bool WriteRecord(FbxObject* object, const char* recordName, WriteContent writeContent) {
        return WriteRecord(object, recordName, object->GetTypeName(), writeContent);
    }
    template <class WriteContent>
    bool WriteRecord(FbxObject* object, const char* recordName, const char* subType,
                     WriteContent writeContent);
    // Under the sub-type of the class that the library knows, also for an object of a runtime class.
    template <class WriteContent>
    bool WriteClassRecord(FbxObject* object, const char* recordName, WriteContent writeContent) {
        return WriteRecord(object, recordName, object->GetClassId().GetFbxFileSubTypeName(), writeContent);
    }

    // ---- Properties: fbxwriterfbx7_properties.cpp
    // The object's property block, without what its template (unless `isWhole`) or the object that it refers
    // to says already.
    bool WriteObjectProperties(FbxObject* object, bool isWhole = false);
    // An animatable user property without limits has its value in their place.
    void WriteProperty(const FbxProperty& property);
    // The texts before the property's value: its path, its type, the type's label and the flags. Valid until
    // the next call.
    const FbxIOTexts& GetPropertyHead(const FbxProperty& property, int flags);
    void WritePropertyValue(const FbxProperty& property, EFbxType type);
    // With the progress step.
    bool WriteObjectPropertiesAndFlags(FbxObject* object);
    // Whether objects of the class leave out what equals their defaults, which the file holds as a template.
    bool HasTemplate(const FbxClassId& classId) const;
    // Whether any default of the class is locked or muted, which its objects have to write.
    static bool HasLockedDefaults(const FbxClassId& classId);
    // A binary data block, into the open record. The source has less than 2 GiB.
    void OutputBinaryBuffer(FbxBinaryDataReader& source);

    // ---- Definitions: fbxwriterfbx7_definitions.cpp
    void BuildObjectDefinition(FbxDocument* document);
    void SetObjectWriteSupport();
    void WriteObjectDefinition(FbxDocument* document);
    void WritePropertyTemplate(const FbxClassId& classId);

    // ---- Connections: fbxwriterfbx7_connections.cpp
    void WriteObjectConnections(FbxDocument* document);
    // Those that end at the object and its properties.
    void WriteObjectConnections(FbxDocument* document, FbxObject* object);
    // Links between a constraint and the object that it constrains, which older files hold the other way
    // round: the property as a source of the object.
    void FindTurnedLinks();
    bool IsTurned(const FbxProperty& property) const;
    // The names from the top-level property down. Valid until the next call.
    const char* GetPath(const FbxProperty& property);
    bool WriteFieldConnection(FbxDocument* document, FbxDocument* child);
    bool WriteFieldConnection(FbxDocument* document, FbxObject* source, FbxObject* destination);
    bool WriteFieldConnection(FbxDocument* document, FbxObject* source, const FbxProperty& destination);
    bool WriteFieldConnection(FbxDocument* document, const FbxProperty& source, FbxObject* destination);
    bool WriteFieldConnection(FbxDocument* document, const FbxProperty& source,
                              const FbxProperty& destination);
    // Names the two ends in an ASCII file; null stands for the document.
    void WriteCommentsForConnections(const FbxObject* source, const FbxObject* destination);

    // ---- References: fbxwriterfbx7_references.cpp
    // Whether any object refers to another one. Mostly none does, which saves walks over all of them.
    bool HasReferences(const FbxDocument* document);
    bool WriteReferenceSection(FbxDocument* document, KTypeWriteReferences& references);

    // ---- Collapse of external objects: fbxwriterfbx7_collapse.cpp
    // Moves what the document refers to outside itself into a sub-document, until the undo.
    bool CollapseExternalObjects(FbxDocument* document);
    bool CreateCollapseDocument(FbxDocument* document);
    bool CollapseExternalObjectsImpl(FbxDocument* document);
    // The shaders of what was moved, which those objects don't draw on.
    bool CollapseExternalImplementations();
    // Null when there can't be one.
    FbxDocument* GetOrCreateCollapedDocument(FbxDocument* external);
    // Whether the object lies outside the written document and hasn't been moved into it yet.
    bool IsExternal(FbxObject* object) const {
        return !IsInFile(*object) && !mCollapsedObjects.contains(object);
    }
    // With all that it draws on outside the written document. False when there is no place for it.
    bool CollapseExternalObject(FbxObject* object);
    void CollapseExternalObject(FbxObject* object, FbxDocument* collapseDocument);
    bool RemoveCollapsedExternalObjects();

    // ---- Nodes and their attributes: fbxwriterfbx7_nodes.cpp
    bool WriteFbxObject(FbxNode* node);
    bool WriteNodeParameters(FbxNode* node);
    bool WriteNodeVersion(FbxNode* node);
    bool WriteNodeProperties(FbxNode* node);
    bool WriteNodeShading(FbxNode* node);
    bool WriteNodeCullingType(FbxNode* node);
    bool WriteNodeTarget(FbxNode* node);
    bool WriteFbxObject(FbxNodeAttribute* attribute);
    bool WriteNodeAttribute(FbxNodeAttribute* attribute);
    bool WriteNull(FbxNull* null);
    bool WriteMarker(FbxNode* node);
    bool WriteSkeleton(FbxSkeleton* skeleton);
    bool WriteCamera(FbxCamera* camera);
    bool WriteCameraStereo(FbxCameraStereo* camera);
    bool WriteCameraSwitcher(FbxCameraSwitcher* switcher);
    bool WriteLight(FbxLight* light);
    // The type flags of the node's default attribute.
    bool WriteNodeType(FbxNode* node);
    bool WriteFbxObject(FbxGenericNode* node);

    // ---- Collections and containers: fbxwriterfbx7_collections.cpp
    bool WriteFbxObject(FbxSelectionNode* node);
    bool WriteFbxObject(FbxSelectionSet* set);
    bool WriteFbxObject(FbxCollection* collection);
    bool WriteFbxObject(FbxSceneReference* reference);
    bool WriteFbxObject(FbxContainer* container);

    // ---- Poses: fbxwriterfbx7_poses.cpp
    bool WriteFbxObject(FbxPose* pose);
    // The pose's nodes with their matrices.
    void WritePose(const FbxPose& pose);

    // ---- Geometry: fbxwriterfbx7_geometry.cpp. Each writes what the record holds beside properties.
    // Nothing for an attribute that isn't one of the kinds below.
    bool WriteGeometryAttribute(FbxNodeAttribute* attribute);
    bool WriteMesh(FbxMesh& mesh);
    bool WriteMeshSmoothness(const FbxMesh& mesh);
    bool WriteMeshVertices(const FbxMesh& mesh);
    bool WriteMeshPolyVertexIndex(const FbxMesh& mesh);
    bool WriteMeshEdges(const FbxMesh& mesh);
    bool WriteNurb(FbxNurbs& nurbs);
    bool WriteNurbsSurface(FbxNurbsSurface& surface);
    // False, with nothing written, for one without its parts.
    bool WriteTrimNurbsSurface(FbxTrimNurbsSurface& surface);
    bool WriteBoundary(FbxBoundary& boundary);
    bool WritePatch(FbxPatch& patch);
    bool WriteNurbsCurve(FbxNurbsCurve& curve);
    bool WriteLine(FbxLine& line);
    // The records that all geometries have: their layers with the elements.
    bool WriteGeometry(FbxGeometry& geometry);

    // ---- Layers of geometries: fbxwriterfbx7_layers.cpp. `typedIndices` gets the number of each element
    // written among those of its kind, by which the layers name it.
    bool WriteFbxLayerElementNormals(const FbxLayerContainer& layers, FbxMultiMap& typedIndices);
    bool WriteFbxLayerElementBinormals(const FbxLayerContainer& layers, FbxMultiMap& typedIndices);
    bool WriteFbxLayerElementTangents(const FbxLayerContainer& layers, FbxMultiMap& typedIndices);
    bool WriteFbxLayerElementPolygonGroups(const FbxLayerContainer& layers, FbxMultiMap& typedIndices);
    bool WriteFbxLayerElementVertexColors(const FbxLayerContainer& layers, FbxMultiMap& typedIndices);
    bool WriteFbxLayerElementUVs(const FbxLayerContainer& layers, FbxMultiMap& typedIndices);
    bool WriteFbxLayerElementUVsChannel(const FbxLayerContainer& layers, FbxMultiMap& typedIndices,
                                        int channel);
    bool WriteFbxLayerElementSmoothing(const FbxLayerContainer& layers, FbxMultiMap& typedIndices);
    bool WriteFbxLayerElementUserData(const FbxLayerContainer& layers, FbxMultiMap& typedIndices);
    bool WriteFbxLayerElementVisibility(const FbxLayerContainer& layers, FbxMultiMap& typedIndices);
    bool WriteFbxLayerElementEdgeCrease(const FbxLayerContainer& layers, FbxMultiMap& typedIndices);
    bool WriteFbxLayerElementVertexCrease(const FbxLayerContainer& layers, FbxMultiMap& typedIndices);
    bool WriteFbxLayerElementHole(const FbxLayerContainer& layers, FbxMultiMap& typedIndices);
    bool WriteFbxLayerElementMaterials(const FbxLayerContainer& layers, FbxMultiMap& typedIndices);
    // After all elements.
    bool WriteLayers(const FbxLayerContainer& layers, const FbxMultiMap& typedIndices);
    // Where the texture of an entry stands among the node's textures; -1 when it isn't there.
    static int MapLayeredTextureIndexToConnectionIndex(const FbxNode* node,
                                                       const FbxLayerElementTexture* textures, int entry);
    static const char* GetMappingModeToken(int mode);
    static const char* GetReferenceModeToken(int mode);
    static const char* GetBlendModeToken(int mode);

    // ---- What deforms geometry: fbxwriterfbx7_deformers.cpp
    bool WriteFbxObject(FbxSkin* skin);
    bool WriteFbxObject(FbxCluster* cluster);
    bool WriteFbxObject(FbxBlendShape* blendShape);
    bool WriteFbxObject(FbxBlendShapeChannel* channel);
    bool WriteFbxObject(FbxVertexCacheDeformer* deformer);
    bool WriteFbxObject(FbxCache* cache);
    bool WriteFbxObject(FbxGeometryWeightedMap* map);
    void WriteGeometryWeightedMap(const FbxGeometryWeightedMap& map);

    // ---- Target shapes: fbxwriterfbx7_shapes.cpp. Each writes what the record holds beside properties.
    // False, with nothing written, without a base geometry.
    bool WriteShape(const FbxShape& shape);
    // The records of shapes inside that of their geometry.
    bool WriteNestedShapes(const FbxGeometry& geometry);
    // Version 201100 has no version in it.
    bool WriteLegacyShape(const FbxGeometry& base, const FbxShape& shape, int version);
    bool WriteExtendedShape(const FbxGeometry& base, const FbxShape& shape);
    // Appends the control points at which the two differ; false without any.
    static bool FindShapeValidIndices(const FbxGeometry& base, const FbxShape& shape,
                                      std::vector<int>& changed);
    void WriteShapeControlPoints(const FbxGeometry& base, const FbxShape& shape,
                                 const std::vector<int>& changed, bool isAbsolute);
    void WriteShapeLegacyAttributes(const FbxGeometry& base, const FbxShape& shape,
                                    const std::vector<int>& changed);
    // False when there are none.
    bool WriteShapeAttributes(const FbxGeometry& base, const FbxShape& shape);
    // For each control point the first corner that uses it, or -1.
    const std::vector<int>& GetFirstCorners(const FbxMesh& mesh);

    // ---- Constraints: fbxwriterfbx7_constraints.cpp
    bool WriteFbxObject(FbxConstraint* constraint);

    // ---- Animation: fbxwriterfbx7_animation.cpp
    bool WriteFbxObject(FbxAnimStack* stack);
    bool WriteFbxObject(FbxAnimLayer* layer);
    bool WriteFbxObject(FbxAnimCurveNode* curveNode);
    bool WriteFbxObject(FbxAnimCurve* curve);
    bool WriteFbxObject(FbxAudioLayer* layer);
    bool WriteFbxObject(FbxAudio* audio);
    // A record with nothing but properties.
    bool WritePlainRecord(FbxObject* object, const char* recordName);
    // The "Takes" section; nothing for a document that isn't a scene.
    void WriteTakes(FbxDocument* document);
    // The span is for a stack that has none of its own.
    void WriteTake(const FbxAnimStack& stack, const FbxTimeSpan& animation);
    // Null when there is none.
    FbxThumbnail* GetSceneThumbnail() const;

    // ---- Thumbnails: fbxwriterfbx7_thumbnail.cpp
    // A "Thumbnail" block, as other records hold it.
    bool WriteThumbnail(FbxThumbnail* thumbnail);
    // A thumbnail that is an object of its own; false without a picture.
    bool WriteFbxObject(FbxThumbnail* thumbnail);
    void WriteThumbnailImage(FbxThumbnail& thumbnail);

    // ---- Characters: fbxwriterfbx7_characters.cpp
    bool WriteFbxObject(FbxCharacter* character);
    bool WriteFbxObject(FbxControlSetPlug* plug);
    bool WriteFbxObject(FbxCharacterPose* pose);
    // What a character's record and a pose have in common. The links of a pose name their nodes: only those
    // of the scene are written.
    void WriteCharacter(FbxCharacter& character, const FbxScene* scene, const FbxPoseNodeNames* poseNodes);
    void WritePoseScene(FbxCharacterPose& pose);
    // The nodes below the root of a pose's scene, each before its children.
    void WritePoseNodes(FbxNode& root, const FbxPoseNodeNames& names);
    void WritePoseNodeProperties(const FbxNode& node);

    // ---- Materials and textures: fbxwriterfbx7_shading.cpp
    bool WriteFbxObject(FbxSurfaceMaterial* material);
    bool WriteFbxObject(FbxFileTexture* texture);
    bool WriteFbxObject(FbxLayeredTexture* texture);
    bool WriteFbxObject(FbxProceduralTexture* texture);

    // ---- Shaders: fbxwriterfbx7_shaders.cpp
    bool WriteFbxObject(FbxImplementation* implementation);
    bool WriteFbxObject(FbxBindingTable* table);
    bool WriteFbxObject(FbxBindingOperator* bindingOperator);
    bool WriteBindings(FbxBindingTableBase& table, const char* recordName);

    // ---- Media: fbxwriterfbx7_media.cpp
    // False only when the file was to be embedded and isn't.
    bool WriteFbxObject(FbxVideo* video);
    bool WriteVideo(FbxVideo& video, bool isEmbedded);
    // Makes the relative name lead from the document to the file, as far as that can be told here.
    void UpdateRelativeFileName(FbxMediaClip& clip);
    // The file itself. One that can't be embedded is reported and left out.
    bool WriteMediaContent(const FbxMediaClip& clip);

    // ---- Embedded files: fbxwriterfbx7_embedding.cpp
    // The "Embedding" section: the files that the document's objects refer to, with the URLs that do. Saved
    // documents keep their media in the records of videos and sounds; this one is for whoever puts a section
    // together. False only without a document.
    bool WriteEmbeddedFiles(FbxDocument* document);
    // Adds the texts of the option and of all options below it.
    static void GetEmbeddedPropertyFilter(const FbxProperty& option,
                                          FbxSet<FbxString, FbxStringCompare>& names);
    // The name of an embedded file, below the media folder.
    static FbxString GetEmbeddedRelativeFilePath(const char* url, const char* mediaFolder, const char* path);
    // The path, in a numbered folder when it is taken, whatever its letter case.
    static FbxString MakeRelativePathUnique(const FbxString& path,
                                            const FbxSet<FbxString, FbxStringCompareNoCase>& taken);
    // The record "Content"; nothing for a file that can't be opened or has 2 GiB or more.
    void WriteFileAsBlob(const char* path);
    void WriteFileConsumers(const EmbeddedFileInfo::Consumers& consumers);

    // ---- State
    FbxManager& mManager;
    FbxStatus& mStatus;
    FbxWriterFbx7& mWriter;

    // Set while a document is being written; the scene only when it is one.
    FbxDocument* mDocument = nullptr;
    FbxScene* mScene = nullptr;
    // The document and all that are inside it.
    std::unordered_set<const FbxDocument*> mDocuments;
    bool mWritesModels = true;
    // The types of the document; empty until the "Definitions" section.
    KTypeDefinition mDefinitions;
    // What the two questions about a class were answered; as long as the definitions stay the same.
    struct ClassDefaults {
        bool mHasTemplate;
        bool mIsLocked;
    };
    std::unordered_map<const FbxClassIdInfo*, ClassDefaults> mClassDefaults;
    // How objects of a class are written, as long as the options stay the same.
    struct ClassKind {
        const Fbx7RecordKind* mKind;
        bool mIsWritten;
        // Kinds of a lower number stand before it.
        int mOrder;
    };
    const ClassKind& GetClassKind(const FbxClassId& classId);
    std::unordered_map<const FbxClassIdInfo*, ClassKind> mClassKinds;
    std::unordered_map<const FbxDocument*, MemberList> mMembers;
    // Lists for the connections of one object, kept for the next one's.
    struct {
        std::vector<FbxPropertyHandle> mRootSources, mConnected, mSources;
    } mEnds;
    // The same for the properties that it sets itself.
    std::vector<FbxPropertyHandle> mOverridden;
    // The heads of properties' records by what decides about them. Names are interned: equal ones have one
    // address.
    struct PropertyKey {
        const char* mName;
        const char* mParentName;  // null below the root
        const FbxPropertyPage* mType;
        int mFlags;
        bool operator==(const PropertyKey&) const = default;
    };
    struct PropertyKeyHash {
        std::size_t operator()(const PropertyKey& key) const {
            const std::hash<const void*> hash;
            return (hash(key.mName) * 31 + hash(key.mParentName)) * 31 + hash(key.mType) +
                   static_cast<std::size_t>(key.mFlags);
        }
    };
    std::unordered_map<PropertyKey, FbxIOTexts, PropertyKeyHash> mPropertyHeads;
    // One that isn't kept there.
    FbxIOTexts mRareHead{};
    // The name of the object whose record was begun last, with its class.
    std::string mObjectName;
    // By the constrained object; only while connections are written.
    std::unordered_map<const FbxObject*, std::vector<FbxProperty>> mTurnedLinks;
    // Made anew by each write, null before the first.
    std::unique_ptr<KTypeWriteReferences> mReferences;
    bool mHasReferences = true;

    // Those of the mesh whose shapes were written last.
    struct {
        const FbxMesh* mMesh = nullptr;
        std::vector<int> mCorners;
    } mFirstCorners;

    FbxProgress* mProgress = nullptr;
    bool mProgressPaused = true;
    // Once set, nothing more is written and the write fails.
    bool mCancelled = false;

    // Only for version 201100.
    Fbx7NestedShapes mNestedShapes;

    // The sub-document "Externals", while external objects are collapsed into it.
    FbxWeakPtr<FbxDocument> mExternals;
    // Each object moved there with the documents that it came from: mostly one. They go back in the order of
    // their creation.
    struct CompareUniqueId {
        bool operator()(const FbxObject* a, const FbxObject* b) const {
            return a->GetUniqueID() < b->GetUniqueID();
        }
    };
    std::map<FbxObject*, std::vector<FbxDocument*>, CompareUniqueId> mCollapsedObjects;
    // Each external document with the one that stands for it there.
    std::map<FbxDocument*, FbxDocument*> mCollapseDocuments;
};

template <class WriteContent>
bool FbxWriterFbx7_Impl::WriteRecord(FbxObject* object, const char* recordName, const char* subType,
                                     WriteContent writeContent) {
    if (!WriteObjectHeaderAndReferenceIfAny(object, recordName, subType)) return false;
    WriteBlock(*mContainer, writeContent);
    mContainer->FieldWriteEnd();
    return true;
}

}  // namespace fbxsdk
