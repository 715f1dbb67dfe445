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

namespace fbxsdk {

class FbxWriterFbx5;
class KFCurveNode;

class FbxWriterFbx5_Impl {
public:
    FbxWriterFbx5_Impl(FbxManager& manager, FbxExporter& exporter, FbxWriterFbx5& writer, FbxStatus& status);
    ~FbxWriterFbx5_Impl();

    // ---- Sections: fbxwriterfbx5_document.cpp
    // An export option below "Export|AdvOptGrp|Fbx|".
    bool GetOption(const char* name, bool defaultValue) const;
    // Three comment lines, as they stand above a section of an ASCII file.
    void WriteSectionComments(const char* title);
    bool WriteSections(FbxScene& scene);
    void WriteSceneGenericPersistenceSection(FbxScene& scene);
    void WritePassword();
    // The "Summary" behind the main section.
    bool WriteExtensionSection(FbxScene& scene);
    void WriteSceneInfo(FbxDocumentInfo* info);
    bool WriteThumbnail(FbxThumbnail* thumbnail);

    // ---- Scene settings: fbxwriterfbx5_settings.cpp
    void WriteGlobalLightSettings(FbxScene& scene);
    void WriteGlobalCameraAndTimeSettings(FbxScene& scene);

    // ---- Nodes: fbxwriterfbx5_nodes.cpp
    // A record for each node below the given one.
    void WriteNodes(FbxNode& root);
    void WriteNodeParameters(FbxNode& node);
    void WriteNodeShading(FbxNode& node);
    void WriteNodeLimits(FbxNode& node);
    void WriteNodeAnimatedProperties(FbxNode& node);
    bool WriteProperties(FbxObject* object);

    // ---- Node attributes: fbxwriterfbx5_attributes.cpp
    void WriteNodeAttribute(FbxNode& node);
    void WriteCamera(FbxCamera& camera, bool isProducerCamera);
    // The "Switcher" section.
    void WriteCameraSwitcher(FbxScene& scene);

    // ---- Channels and takes: fbxwriterfbx5_takes.cpp
    // The "Channel" records of a "Model", with the values of the node, its attribute and its shapes' weights.
    void WriteNodeDefaultAttributes(FbxNode& node);
    void FindAnimatedChannels(FbxScene& scene);
    void WriteAnimation(FbxScene& scene);
    void ForceKFCurveNodesOnTRS(FbxNode& root);

    // ---- Geometry: fbxwriterfbx5_geometry.cpp. Each writes what the "Model" holds.
    bool WriteMesh(FbxMesh& mesh);
    bool WriteNurb(FbxNurbs& nurbs);
    bool WritePatch(FbxPatch& patch);
    // The records that all geometries have.
    bool WriteGeometry(FbxGeometry& geometry);

    // ---- Layers: fbxwriterfbx5_layers.cpp
    bool WriteGeometryLayer(FbxGeometry& geometry);

    // ---- What deforms geometry: fbxwriterfbx5_deformers.cpp
    // False, with nothing written, for a cluster without a link.
    bool WriteLink(FbxCluster& cluster);
    bool WriteShape(FbxShape& shape, const char* name, FbxGeometry& geometry);

    // ---- Materials and textures: fbxwriterfbx5_materials.cpp. Each writes a record.
    bool WriteSurfaceMaterial(FbxSurfaceMaterial& material);
    bool WriteTexture(FbxFileTexture& texture);

    // ---- Media: fbxwriterfbx5_media.cpp
    // Gives textures, cameras and lights their media names and writes the "Media" section.
    bool WriteMedia(FbxScene& scene, bool embed, int& clipCount);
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
    // The one being written: the writer's own, or for the time of one write a caller's.
    FbxIO* mContainer = nullptr;
    std::unique_ptr<FbxIO> mOwnContainer;
    FbxManager& mManager;
    FbxExporter& mExporter;
    FbxStatus& mStatus;
    FbxWriterFbx5& mWriter;
    FbxIOSettings* mIOSettings = nullptr;
    // 0 ASCII, 1 binary, 2 encrypted binary.
    int mExportMode = 1;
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
    };
    std::unordered_map<const FbxObject*, AnimatedChannels> mAnimatedChannels;
};

}  // namespace fbxsdk
