// What the sources of the FBX 5 writer share: the state of one write and the writers of every section and
// record. Each node becomes a "Model" record at the top of the file, with all that hangs on it inside;
// objects go by their names. A failed write of the container shows in the status.
#pragma once

#include <memory>
#include <unordered_map>
#include <vector>

#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/base/fwd.h"
#include "fbxsdk/fileio/container/fbxio.h"
#include "fbxsdk/fileio/fbx/fbxmediafiles.h"
#include "fbxsdk/fileio/fbx/fbxwriterfbxbase.h"

namespace fbxsdk {

class Fbx5TextureLayers;
class KDataType;

class FbxWriterFbx5_Impl : public FbxWriterFbxBase {
public:
    FbxWriterFbx5_Impl(FbxManager& manager, FbxExporter& exporter, FbxStatus& status);
    ~FbxWriterFbx5_Impl();

    // ---- Sections: fbxwriterfbx5_document.cpp
    bool WriteSections(FbxScene& scene);
    // False, with the status set, once the container has failed.
    bool CheckStatus();
    // Each as a "CHARACTER".
    void WriteCharacters(FbxScene& scene);
    void WriteSceneGenericPersistenceSection(FbxScene& scene);
    // What follows the main section of a file of the writer's own.
    bool FinishFile(FbxScene& scene);
    // The "Summary".
    void WriteExtensionSection(FbxScene& scene);

    // ---- Scene settings: fbxwriterfbx5_settings.cpp
    void WriteGlobalSettings(FbxScene& scene);
    void WriteGlobalLightSettings(FbxScene& scene);
    void WriteAmbientColor(FbxScene& scene);
    void WriteFogOption(FbxScene& scene);
    void WriteShadowPlanes(FbxScene& scene);
    void WriteGlobalCameraAndTimeSettings(FbxScene& scene);
    // Hides the camera in the scene.
    void WriteProducerCamera(const char* name, FbxCamera& camera);
    void WriteTimeSettings(const FbxGlobalSettings& settings);

    // ---- Nodes: fbxwriterfbx5_nodes.cpp
    // A record for each node below the given one.
    void WriteNodes(FbxNode& root);
    void WriteNodeParameters(FbxNode& node);
    void WriteNodeVersion();
    void WriteNodeShading(FbxNode& node);
    void WriteNodeTarget(FbxNode& node);
    void WriteNodeLimits(FbxNode& node);
    // The names of the animated channels, and the user properties.
    void WriteNodeAnimatedProperties(FbxNode& node);
    void WriteUserProperty(const FbxProperty& property);
    void WriteNodeChildrenList(FbxNode& node);
    // What can't be animated, of the object and of its attribute. Only files with definitions have it.
    void WriteProperties(const FbxObject& object);

    // ---- Node attributes: fbxwriterfbx5_attributes.cpp
    void WriteNodeAttribute(FbxNode& node);
    // False, with nothing written, for an attribute that isn't one of the geometries that the file can hold.
    bool WriteModel(FbxNodeAttribute& attribute, const FbxNode& node);
    void WriteType(const char* type, const FbxNodeAttribute& attribute);
    // Null stands for any attribute that the file can't hold.
    void WriteNull(const FbxNull* null);
    void WriteMarker(FbxMarker& marker);
    void WriteSkeleton(FbxSkeleton& skeleton);
    void WriteLight(const FbxLight& light);
    void WriteCamera(FbxCamera& camera, bool isProducerCamera);
    void WriteCameraFormat(const FbxCamera& camera);
    void WriteCameraDisplay(const FbxCamera& camera);
    void WriteCameraLens(const FbxCamera& camera);
    void WriteCameraSwitcher(const FbxCameraSwitcher& switcher);
    // The "Switcher" section.
    void WriteCameraSwitcher(FbxScene& scene);

    // ---- Channels and takes: fbxwriterfbx5_takes.cpp
    // The "Channel" records of a "Model", with the values of the node, its attribute and its shapes' weights.
    void WriteNodeDefaultAttributes(FbxNode& node);
    void FindAnimatedChannels(FbxScene& scene);
    void WriteAnimation(FbxScene& scene);
    void WriteTake(FbxScene& scene, FbxAnimStack& stack, FbxTakeInfo& takeInfo);
    void ForceKFCurveNodesOnTRS(FbxNode& root);

    // ---- Geometry: fbxwriterfbx5_geometry.cpp. Each writes what the "Model" of the node holds; the
    // materials are the node's.
    bool WriteMesh(FbxMesh& mesh, const FbxNode& node);
    bool WriteNurb(FbxNurbs& nurbs, const FbxNode& node);
    bool WritePatch(FbxPatch& patch, const FbxNode& node);
    // The records that all geometries have.
    void WriteGeometry(FbxGeometry& geometry, const FbxNode& node, const Fbx5TextureLayers& layers);
    void WriteMeshNormals(const FbxMesh& mesh);
    void WriteMeshMaterial(const FbxMesh& mesh, const FbxNode& node);
    void WriteMeshTexture(const FbxMesh& mesh, const Fbx5TextureLayers& layers);
    void WriteMeshPolyGroupIndex(const FbxMesh& mesh);
    void WriteMeshGeometryUVInfo(const FbxMesh& mesh, const FbxLayerElementUV* uvs);
    void WriteMeshVertexColors(const FbxMesh& mesh);

    // ---- Layers: fbxwriterfbx5_layers.cpp
    // False when the layout can't hold one of them.
    bool WriteGeometryLayer(const FbxGeometry& geometry, const Fbx5TextureLayers& layers);

    // ---- What deforms geometry: fbxwriterfbx5_deformers.cpp
    // False, with nothing written, for a cluster without a link.
    bool WriteLink(FbxCluster& cluster);
    bool WriteShape(const FbxShape& shape, const char* name, const FbxGeometry& geometry);

    // ---- Materials and textures: fbxwriterfbx5_materials.cpp. Each writes a record.
    bool WriteSurfaceMaterial(FbxSurfaceMaterial& material);
    bool WriteTexture(FbxFileTexture& texture);

    // ---- Media: fbxwriterfbx5_media.cpp
    // Gives textures, cameras and lights their media names and writes the "Media" section.
    bool WriteMedia(FbxScene& scene, bool embed, int& clipCount);
    // The body of a clip.
    void WriteMediaClip(FbxScene& scene, const FbxMediaNames& file, bool isEmbedded);
    // A camera that sends live pictures. Scenes have none; this one is for whoever adds it to a file.
    void WriteDefaultMedia();
    // The content of "GoboManager".
    void WriteGoboSection(FbxScene& scene);

    // ---- Characters: fbxwriterfbx5_characters.cpp
    // The content of a "CHARACTER".
    void WriteCharacter(FbxScene& scene, int index);

    // ---- Constraints and poses: fbxwriterfbx5_poses.cpp
    void WriteConstraint(FbxScene& scene);
    void WritePose(FbxScene& scene);
    void WriteCharacterPose(FbxScene& scene);

    // ---- State
    FbxManager& mManager;
    FbxExporter& mExporter;
    FbxStatus& mStatus;
    // The clips in the "Media" section.
    int mClipCount = 0;

    // Which channels of a texture or a material have keys. Filled for the time of one write.
    struct AnimatedChannels {
        bool mTranslation = false;
        bool mRotation = false;
        bool mScaling = false;
        bool mAlpha = false;
        bool mAmbient = false;
        bool mDiffuse = false;
        bool mSpecular = false;
        bool mEmissive = false;
        bool mOpacity = false;
        bool mShininess = false;
        bool mReflectivity = false;

        bool operator==(const AnimatedChannels&) const = default;
    };
    std::unordered_map<const FbxObject*, AnimatedChannels> mAnimatedChannels;
};

// Whether a property of that type has a curve; keys don't count.
bool IsChannelAnimated(const FbxObject& object, const KDataType* type);
// Whether any component of a vector or colour has keys.
bool HasVectorKeys(FbxObject* object, const char* property);
// The index of a UV for each of so many points or corners: readers count on one that is there.
std::vector<int> GetUVIndices(const FbxLayerElementUV& uvs, int count);

}  // namespace fbxsdk
