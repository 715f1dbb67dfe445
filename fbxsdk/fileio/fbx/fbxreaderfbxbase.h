// What the readers of FBX files of all versions share: options, progress, the records whose form hardly
// changed, and the steps after a read. A version's reader derives from it, opens the container and reads the
// sections; `ReadProperties` is the one step that each version has in a form of its own. One read runs at a
// time.
//
// Child records are looked up by name, so their order doesn't matter, and what is missing has a default. A
// text from the container is good only until the next text of the same record is read: copy it first.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "fbxsdk/base/fbxarray.h"
#include "fbxsdk/base/fbxcharptrset.h"
#include "fbxsdk/base/fbxmultimap.h"
#include "fbxsdk/base/fbxvectortemplate.h"
#include "fbxsdk/base/fwd.h"
#include "fbxsdk/objects/fbxweakptr.h"

namespace fbxsdk {

class FbxBinaryTarget;
struct Fbx7OlderChannel;

class FbxReaderFbxBase {
public:
    FbxReaderFbxBase(FbxManager& manager, FbxImporter& importer, FbxReader& reader, FbxStatus& status);
    virtual ~FbxReaderFbxBase();
    FbxReaderFbxBase(const FbxReaderFbxBase&) = delete;
    FbxReaderFbxBase& operator=(const FbxReaderFbxBase&) = delete;

    // ---- Used by all: fbxreaderfbxbase.cpp
    // An import option below "Import|AdvOptGrp|FileFormat|Fbx|".
    static FbxString OptionPath(const char* name);
    bool GetOption(const char* name, bool defaultValue) const;
    // Reports the object that is read next. Nothing while progress is paused.
    void StepProgress(const FbxObject* object);
    // A new object in the scene, or outside every document when that isn't one.
    template <class T>
    T* MakeInScene(const char* name) {
        return mScene ? T::Create(mScene, name) : T::Create(&mManager, name);
    }
    void ClearTakeInfos();
    bool ReadPassword(const char* password);
    // A new container of the reader's own. Files from version 7500 on have wide record headers.
    virtual void MakeContainer(bool wideHeaders);
    // Opens the main section and checks the password, which protects only the reader's own file.
    bool OpenForRead(bool isOwnFile);
    // Whether a section met damage and gave up.
    bool IsFileDamaged() const;
    // At the end of a read: whether nothing of the file was damaged or left out, unless that is wanted. Else
    // the status says so.
    bool HasReadWholeFile();
    // Where extracted media go; empty when there is no such folder.
    FbxString GetMediaFolder(bool create);
    void StoreMediaFolder(FbxDocument* document);

    // ---- Properties: fbxreaderfbxbase_values.cpp
    // The property block of the current record.
    virtual bool ReadProperties(FbxObject* object) = 0;
    // With the progress step.
    bool ReadPropertiesAndFlags(FbxObject* object);
    void ReadPropertyValue(FbxProperty& property, EFbxType type);
    // What follows the value of a user property: its limits or its enumeration texts.
    void ReadUserPropertyExtras(FbxProperty& property, EFbxType type);
    // The binary data block of the current record.
    bool ReadBinaryData(FbxBinaryTarget& target);
    // The 16 numbers of the next record of that name, row by row; what it lacks is 0. The identity without
    // one.
    FbxMatrix ReadMatrix(const char* name);

    // ---- Documents: fbxreaderfbxbase_document.cpp
    // A new document info from the next "SceneInfo" record, or null.
    FbxDocumentInfo* ReadDocumentInfo();
    // The same from what the current record holds.
    FbxDocumentInfo* ReadDocumentInfo(const char* type);
    // A new thumbnail from the next "Thumbnail" record, or null.
    FbxThumbnail* ReadThumbnail();
    // What the current record holds; false when the thumbnail has no picture afterwards.
    bool ReadThumbnail(FbxThumbnail* thumbnail);
    // Gathers the takes that the file lists.
    void ReadTakeOptions();
    // Appends the take of the current record.
    const FbxTakeInfo* ReadTakeInfo();
    // The first take of that name, or null.
    const FbxTakeInfo* FindTakeInfo(const char* name) const;
    // Calls `read` in the block of the current take. Where the take names a file of its own that may be
    // opened, that file is the container meanwhile; its errors aren't those of the document.
    void InTake(const std::function<void()>& read);

    // ---- The summary behind the main section, before version 7: fbxreaderfbxbase_summary.cpp
    // The import option with the number of objects of one of the summary's types.
    static FbxString CountOption(const char* type);
    // Puts what the last summary says into the import options, the takes and the document info; false
    // without one.
    bool ReadOptionsInExtensionSection(int& section);
    // What the current block holds.
    void ReadSummary();
    // The same from the open main section, as far as all versions have it.
    void ReadOptionsInMainSection();
    // Appends a summary to the open file. False, and no error, where that can't be written to.
    bool WriteOptionsInExtensionSection(bool overwriteLast);

    // ---- Scene settings before version 7: fbxreaderfbxbase_settings.cpp. Each reads a record of the
    // current block.
    // The "Version5" block, where files with a list of objects keep the others.
    void ReadOlderSettings(FbxScene& scene);
    void ReadGlobalLightSettings(FbxScene& scene);
    void ReadAmbientColor(FbxScene& scene);
    void ReadFogOption(FbxScene& scene);
    void ReadShadowPlane(FbxScene& scene);
    void ReadGlobalTimeSettings(FbxScene& scene);
    // The same from what the current block holds.
    void ReadTimeSettings(FbxScene& scene);
    void ReadGlobalCameraSettings(FbxScene& scene);

    // ---- The animation of files before version 7: fbxreaderfbxbase_takes.cpp
    // The "Takes" section: each take asked for becomes a stack.
    void ReadTakes(FbxScene& scene);
    void ReadTakeAnimation(FbxScene& scene, FbxTakeInfo& takeInfo);
    void ReadLayers(FbxTakeInfo& takeInfo);
    void ReadTimeWarps(FbxScene& scene, FbxMultiMap& curves);
    // What a take names; null for an object that has no animation in this file.
    virtual FbxObject* FindAnimatedObject(std::string_view, const FbxString&) const { return nullptr; }
    // The property that a channel of the object stands for, which can be its attribute's; invalid without
    // one.
    virtual FbxProperty FindChannelProperty(FbxObject& object, const FbxString& channel);
    // Calls `read` in each "Channel" of the current block, and in those of a local transform, with the
    // channel's name and property.
    using ReadChannel = std::function<void(const FbxString& name, FbxProperty& property)>;
    void ReadChannels(FbxObject& object, const ReadChannel& read, bool inTransform = false);
    // The keys of the current "Channel".
    virtual void ReadPropertyAnimation(const FbxString& channel, FbxProperty& property, FbxAnimStack& stack,
                                       const FbxMultiMap& timeWarps);

    // Brings what all layers and the time warp of a property make of its keys into the first layer. False,
    // and nothing changed, without any, or when that would take millions of keys.
    bool MergeLayers(KFCurveNode& tree, const FbxAnimCurveNode& curveNode);

    // ---- Nodes and their attributes: fbxreaderfbxbase_nodes.cpp
    bool ReadNodeShading(FbxNode* node);
    bool ReadNodeCullingType(FbxNode* node);
    bool ReadNodeTarget(FbxNode* node);
    bool ReadSkeleton(FbxSkeleton* skeleton);
    bool ReadNull(FbxNull* null);
    bool ReadMarker(FbxMarker* marker);
    // What only files before version 7 have for lights.
    void ReadOlderLight(FbxLight& light);
    bool ReadCamera(FbxCamera* camera);
    bool ReadCameraStereoPrecomp(FbxCameraStereo* camera);
    bool ReadCameraSwitcher(FbxCameraSwitcher* switcher);
    // The switcher that a file keeps outside its objects; false without one.
    bool ReadCameraSwitcher(FbxScene* scene);
    // Whether it is the name of one of the cameras that every scene has.
    static bool IsProducerCamera(std::string_view name);
    static FbxString ConvertCameraName(const char* name);
    // A node's name without the type that some records put before it; whatever else stands there is a part of
    // it.
    static FbxString StripNodeType(const char* name);

    // ---- Geometry: fbxreaderfbxbase_geometry.cpp. Each reads what the current block holds beside
    // properties; false, mostly with the status set, for an object that can't be kept.
    bool ReadMesh(FbxMesh& mesh);
    bool ReadMeshSmoothness(FbxMesh& mesh);
    bool ReadMeshVertices(FbxMesh& mesh);
    bool ReadMeshPolygonIndex(FbxMesh& mesh);
    bool ReadMeshEdges(FbxMesh& mesh);
    bool ReadNurb(FbxNurbs& nurbs);
    bool ReadNurbsSurface(FbxNurbsSurface& surface);
    bool ReadTrimNurbsSurface(FbxTrimNurbsSurface& surface);
    bool ReadBoundary(FbxBoundary& boundary);
    // The same without layers and deformers. `unknownForm`: what a form that isn't known sets.
    bool ReadNurbGrid(FbxNurbs& nurbs, const FbxStatus& unknownForm);
    bool ReadPatch(FbxPatch& patch);
    void ReadPatchGrid(FbxPatch& patch);
    // One token of the current record.
    int ReadPatchType();
    bool ReadNurbsCurve(FbxNurbsCurve& curve);
    // The deformers that older files keep inside the geometry's record.
    bool ReadNestedDeformers(FbxGeometry& geometry);
    bool ReadLine(FbxLine& line);

    // ---- Layers of geometries: fbxreaderfbxbase_layers.cpp
    // The elements and the layers of the current block.
    bool ReadLayerElements(FbxGeometryBase& geometry);
    // Each reads all elements of a kind, which belong to the container, and appends them.
    using ElementList = std::vector<FbxLayerElement*>;
    bool ReadLayerElementsMaterial(FbxLayerContainer& layers, ElementList& elements);
    bool ReadLayerElementsNormal(FbxLayerContainer& layers, ElementList& elements);
    bool ReadLayerElementsBinormal(FbxLayerContainer& layers, ElementList& elements);
    bool ReadLayerElementsTangent(FbxLayerContainer& layers, ElementList& elements);
    bool ReadLayerElementsVertexColor(FbxLayerContainer& layers, ElementList& elements);
    bool ReadLayerElementsPolygonGroup(FbxLayerContainer& layers, ElementList& elements);
    bool ReadLayerElementsSmoothing(FbxLayerContainer& layers, ElementList& elements);
    bool ReadLayerElementsUserData(FbxLayerContainer& layers, ElementList& elements);
    bool ReadLayerElementsVisibility(FbxLayerContainer& layers, ElementList& elements);
    bool ReadLayerElementEdgeCrease(FbxLayerContainer& layers, ElementList& elements);
    bool ReadLayerElementVertexCrease(FbxLayerContainer& layers, ElementList& elements);
    bool ReadLayerElementHole(FbxLayerContainer& layers, ElementList& elements);
    // Of one texture channel.
    bool ReadLayerElementsChannelUV(FbxLayerContainer& layers, ElementList& elements, int channel);
    // Old files only.
    bool ReadLayerElementsTexture(FbxLayerContainer& layers, ElementList& elements, int channel);
    // The mode that a token stands for.
    static int ConvertMappingModeToken(const char* token);
    static int ConvertReferenceModeToken(const char* token);
    static int ConvertBlendModeToken(const char* token);

    // ---- What deforms geometry: fbxreaderfbxbase_deformers.cpp. Each reads what the current block holds
    // beside properties.
    bool ReadSkin(FbxSkin& skin);
    bool ReadCluster(FbxCluster& cluster);
    bool ReadBlendShapeChannel(FbxBlendShapeChannel& channel);
    bool ReadCache(FbxCache& cache);
    // False, with nothing changed, without any elements.
    bool ReadGeometryWeightedMap(FbxGeometryWeightedMap& map);
    // The skin that older files keep inside the geometry's record, one "Link" for each cluster.
    bool ReadGeometryLinks(FbxGeometry& geometry);
    // The current "Link".
    bool ReadLink(FbxCluster& cluster);
    // Connects the clusters to the nodes that "Link" records name.
    void LinkClustersByName(FbxDocument* document);

    // ---- Target shapes: fbxreaderfbxbase_shapes.cpp
    // False for a shape that can't be kept.
    bool ReadShape(FbxShape& shape);
    bool ReadLegacyShape(FbxShape& shape);
    bool ReadExtendedShape(FbxShape& shape);
    bool ReadShapeControlPoints(FbxShape& shape);
    bool ReadLegacyShapeAttributes(FbxShape& shape);
    // The shapes that older files keep inside the geometry's record, each with a channel of its own.
    bool ReadGeometryShapes(FbxGeometry& geometry);
    void ReadShapeOld(FbxShape& shape);
    // Whether the file may have shapes that take so many bytes: one of a few becomes as large as its base.
    bool HasRoomForShapes(std::uint64_t size);
    // Turns what was read into whole geometries. Needs the connections.
    void RebuildTargetShapes(FbxDocument* document);

    // ---- Connections: fbxreaderfbxbase_connections.cpp
    // The object that the next value of the current record names, or null.
    virtual FbxObject* ReadObjectLink() = 0;
    // One end of a link: an object as a whole or, with a property's name, that property.
    static FbxProperty FindEnd(FbxObject* object, const char* propertyName);
    // The missing property that an object is linked to, made where it is a texture's channel: some programs
    // use channels that neither the material's class nor its record has. Else invalid.
    virtual FbxProperty MakeChannel(const FbxObject* source, FbxObject* destination, const char* name);
    // Nothing when an end isn't there, or when the link exists or would close a circle of documents.
    void Connect(const FbxDocument* document, const FbxProperty& source, FbxProperty destination);
    // The "Connections" section as it was before version 7.
    void ReadOlderConnections(FbxDocument* document);

    // ---- Materials and textures: fbxreaderfbxbase_shading.cpp
    // The properties of a material whose record has that version. In early ones the older form of the
    // channels counts.
    void ReadMaterialProperties(FbxSurfaceMaterial& material, int version);
    // Sets a channel that the material has. A number is the first component. A strength alone can make its
    // colour white.
    static void SetOlderChannel(FbxSurfaceMaterial& material, const Fbx7OlderChannel& channel,
                                const FbxDouble3& value, bool makeWhite);
    bool ReadFileTexture(FbxFileTexture* texture);
    // The records of a texture that no property stands for.
    void ReadTexturePlacement(FbxTexture& texture);

    // ---- Media: fbxreaderfbxbase_media.cpp
    bool ReadVideo(FbxVideo* video);
    // Takes the file out of the record when it is there, and finds out where it lies now. False for a clip
    // without a file.
    bool ReadMediaContent(FbxMediaClip& clip, FbxString relativeFileName);
    // Extracts the file that the record holds, and both names become those of the new one; false when there
    // is nothing to extract.
    bool ExtractMediaFile(FbxString& fileName, FbxString& relativeFileName, const FbxClassId& classId,
                          const char* record = "Content");
    // The file name, or that of the file beside the document when it moved together with the document.
    FbxString FindMovedMedia(const FbxString& fileName, const FbxString& relativeFileName);
    // Leads a video to the picture that its texture has found, since the texture takes its name over.
    void FindPictureOf(const FbxFileTexture& texture, FbxVideo& video);
    // Gives cameras and lights the files behind the media names that they have.
    static void NameMediaFiles(const FbxDocument& document,
                               const std::unordered_map<std::string, FbxString>& files);

    // ---- Constraints and poses: fbxreaderfbxbase_constraints.cpp
    // False when constraints aren't wanted.
    bool ReadConstraint(FbxConstraint& constraint);
    // Older parent constraints have a record for each source, with the offsets.
    virtual void ReadOlderOffsets(FbxConstraint& constraint);
    // A bind pose has to be marked as one before.
    void ReadPose(FbxPose& pose);

    // ---- After the read: fbxreaderfbxbase_fixups.cpp
    bool IsBeforeVersion7() const;
    // Cuts every link that closes a circle of nodes: the scene keeps what was read, and has to be able to
    // end. What hangs on the earlier nodes stays there.
    static void DisconnectNodeCycles(const std::vector<FbxNode*>& nodes);
    // Takes the document's name off the names of its members, for every child document.
    static void FixDocumentNames(FbxDocument* document);
    // Nodes without a parent, or before version 7 on the root node, may stand for the scene's own cameras and
    // their switcher.
    void TakeOutProducerCameras(FbxScene* scene);
    static void PlaceProducerCameras(FbxScene* scene);
    // Makes the camera switcher's values, which count its names, count the scene's cameras.
    void ReorderCameraSwitcherIndices(FbxScene* scene);
    void TakeOlderLightAngles(FbxScene* scene);
    // Leads lights to the pictures that they project, where the videos of their nodes have found those.
    static void FindProjectedPictures(const FbxScene& scene);
    static void SetCurveNodeLayerTypes(FbxScene* scene);
    // Nodes are read before the curves that turn them.
    static void SetRotationInterpolation(FbxScene* scene);
    // Shifts the animation of the take's stack by the offset asked for.
    bool TimeShiftNodeAnimation(FbxScene* scene, FbxTakeInfo* takeInfo);

    // ---- State
    // The one being read: the reader's own, or for the time of one read a caller's. Null when no file is
    // open.
    FbxIO* mContainer = nullptr;
    std::unique_ptr<FbxIO> mOwnContainer;
    FbxManager& mManager;
    FbxImporter& mImporter;
    FbxReader& mReader;
    FbxStatus& mStatus;
    FbxIOSettings* mIOSettings = nullptr;

    // Set while a scene is being read.
    FbxScene* mScene = nullptr;
    // What is older was there before the read: the steps after it leave that alone.
    std::uint64_t mFirstReadId = 0;
    // Every node read, under the name in its record.
    FbxCharPtrSet mNodeNames{20};
    // Owned.
    FbxArray<FbxTakeInfo*> mTakeInfos;
    // The time warps of the take being read, by their number in the file. Each is held by a reference.
    FbxMultiMap mTimeWarpNodes;
    // Those read whose channels had other names. Until the takes are read.
    std::unordered_set<const FbxObject*> mOlderMaterials;
    // What merging layers may still add to this file's keys.
    std::int64_t mMergedValuesLeft = 0;
    // Whether the last read got into the file; before that it changes no document.
    bool mHasOpened = false;
    // Whether there was no room for shapes of the file: what was read isn't whole.
    bool mLacksShapes = false;
    // How many bytes the shapes of all scenes of the file take.
    std::uint64_t mRebuiltSize = 0;
    // What the file says about the document, for those who ask before the read. Owned.
    FbxWeakPtr<FbxDocumentInfo> mSceneInfoCopy;

    FbxProgress* mProgress = nullptr;
    bool mProgressPaused = true;
    // Once set, no further object is read and the read fails.
    bool mStop = false;
};

}  // namespace fbxsdk
