// What the sources of the FBX 5 reader share: the state of one read, and the readers of every section and
// record. There are two layouts. The flat one has a "Model" record for each node at the top, with all that
// hangs on the node inside; the container's mark `IsBeforeVersion6` stands for it. Some files of version 5.8
// have "Definitions", "Objects" and "Connections" instead. Objects go by their names in both.
#pragma once

#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "fbxsdk/base/fbxvector4.h"
#include "fbxsdk/fileio/fbx/fbxmediafiles.h"
#include "fbxsdk/fileio/fbx/fbxreaderfbxbase.h"

namespace fbxsdk {

class Fbx7ShapeBase;
class FbxConstraintParent;
class FbxReaderFbx5;

class FbxReaderFbx5_Impl : public FbxReaderFbxBase {
public:
    FbxReaderFbx5_Impl(FbxManager& manager, FbxImporter& importer, FbxReaderFbx5& reader, FbxStatus& status);
    ~FbxReaderFbx5_Impl() override;

    // ---- Options: fbxreaderfbx5_options.cpp. The import settings get them.
    // Finds out which layout the open main section has.
    void SetIsBeforeVersion6WithMainSection();
    void ReadOptionsInMainSection();

    // ---- Sections: fbxreaderfbx5_document.cpp
    bool ReadSections(FbxScene& scene);
    // The types whose objects are to be read, each once.
    std::vector<std::string> ReadDefinitionSection();
    void ReadObjectSection(FbxScene& scene);
    // The flat list of nodes; false for one that makes no tree.
    bool ReadNodes(FbxScene& scene);
    bool ResolveHierarchy(FbxNode& root);
    // Gives nodes the targets that they name. Needs all nodes.
    void ResolveTargets();
    void ReadSceneGenericPersistenceSection(FbxScene& scene);
    void FixScene(FbxScene& scene);
    // Files name an object with or without the prefix of its type ("Model::Hips"): this looks for the name as
    // it stands, without its prefix, and with that of nodes. Null when the file has no such object.
    FbxObject* FindObject(const char* name) const;
    FbxNode* FindNode(const char* name) const;
    FbxObject* ReadObjectLink() override;
    // The first object of a name stays.
    void AddObject(const char* name, FbxObject* object);
    // A new node of the scene, which `fullName` finds.
    FbxNode* MakeNode(const char* name, const char* fullName);
    void ForgetObjects();

    // ---- Scene settings: fbxreaderfbx5_settings.cpp
    void ReadGlobalSettings(FbxScene& scene);

    // ---- Objects: fbxreaderfbx5_objects.cpp
    void ReadObject(FbxScene& scene, const char* type, const char* subType, const char* name,
                    const char* fullName);
    // The body of a "Model".
    void ReadNode(FbxNode& node);
    void ReadNodeChildrenName(FbxNode& node);
    void ReadNodeLimits(FbxNode& node);
    void ReadNodePivots(FbxNode& node);
    void ReadUserProperties(FbxNode& node);
    // Only in the layout with definitions; false without a block that can be read.
    bool ReadProperties(FbxObject* object) override;

    // ---- Node attributes: fbxreaderfbx5_nodes.cpp
    // A geometry is on its node while it is read.
    void ReadNodeAttribute(FbxNode& node);
    void ReadCamera(FbxCamera& camera);
    void ReadCameraBackground(FbxCamera& camera, int version);
    // The camera switcher, which has a section of its own. After the scene's settings, which have none.
    void ReadSwitcher(FbxScene& scene);
    // Connects the textures that old cameras name. Needs all objects.
    void ResolveCameraBackgrounds(FbxScene& scene);

    // ---- Channels and takes: fbxreaderfbx5_takes.cpp
    // The values in the "Channel" records of the current "Model", for the node, its attribute and the weights
    // of its shapes. After its other records.
    void ReadNodeDefaultAttributes(FbxNode& node);
    // The "Takes" section.
    void ReadAnimation(FbxScene& scene);
    FbxObject* FindAnimatedObject(std::string_view type, const FbxString& name) const override;
    FbxProperty FindChannelProperty(FbxObject& object, const FbxString& channel) override;
    void FindRenamedChannels(FbxNode& node);
    void ReadPropertyAnimation(const FbxString& channel, FbxProperty& property, FbxAnimStack& stack,
                               const FbxMultiMap& timeWarps) override;

    // ---- Meshes: fbxreaderfbx5_geometry.cpp. Each reads what the current "Model" or object holds; false,
    // with the status set, for one that can't be kept.
    bool ReadMesh(FbxMesh& mesh);
    bool ReadNurb(FbxNurbs& nurbs);
    bool ReadPatch(FbxPatch& patch);
    // What geometries have beside their points: materials, textures, skin, shapes, texture layers.
    void ReadGeometry(FbxGeometry& geometry);
    // The same in the layout with definitions, where materials and textures are objects.
    void ReadElementsAndDeformers(FbxGeometry& geometry);
    void ReadSurfaceLayers(FbxGeometry& surface);
    void ReadGeometryMaterial(FbxGeometry& geometry);
    void ReadGeometryTexture();
    void ReadMeshNormals(FbxMesh& mesh);
    void ReadMeshPolyGroupIndex(FbxMesh& mesh);
    void ReadMeshVertexColors(FbxMesh& mesh);
    void ReadMeshAssignation(FbxMesh& mesh);
    void ReadMeshMaterialsID(FbxMesh& mesh);
    void ReadMeshTexturesID(FbxMesh& mesh);
    // Of the block in which the UVs are.
    void ReadMeshTextureType(FbxMesh& mesh);
    void ReadMeshTextureUV(FbxMesh& mesh);
    void ReadMeshTextureIndex(FbxMesh& mesh);

    // ---- Layers: fbxreaderfbx5_layers.cpp
    // False when something in them isn't known or leads nowhere; the rest of it is read.
    bool ReadGeometryLayer(FbxGeometry& geometry);
    bool ReadGeometryTextureLayer(FbxGeometry& geometry, int layer);
    bool ReadLayerElements(FbxGeometry& geometry);
    // Beside further texture layers that of the mesh itself has only indices, into the list of all textures.
    void CorrectTextureLayers(FbxMesh& mesh);
    // Surfaces have no polygons: their first layer is for all of it, and one more is theirs.
    void GenerateParametricGeometryLayer(FbxGeometry& geometry);

    // ---- What deforms geometry: fbxreaderfbx5_deformers.cpp
    bool ReadGeometryShapes(FbxGeometry& geometry);
    // The current "Shape"; false for one that can't be kept.
    bool ReadShape(FbxShape& shape, const FbxGeometry& geometry, Fbx7ShapeBase& base);
    bool ReadSkin(FbxSkin& skin);
    bool ReadCluster(FbxCluster& cluster);

    // ---- Materials and textures: fbxreaderfbx5_materials.cpp. The record is open, or the object's block.
    bool ReadSurfaceMaterial(FbxSurfacePhong& material);
    bool ReadTexture(FbxFileTexture& texture);
    // Equal ones become one. Needs the flat layout.
    void RemoveDuplicateTextures(FbxScene& scene);
    void RemoveDuplicateMaterials(FbxScene& scene);

    // ---- Media: fbxreaderfbx5_media.cpp
    // The "Media" section, which gives textures, cameras and lights the files behind their media names.
    bool ReadMedia(FbxScene& scene);
    // The body of a clip; the names of a file that it holds are those of the extracted one.
    FbxMediaNames ReadMediaClip();
    bool ReadVideo(FbxVideo& video);
    // Inside "GoboManager".
    void ReadGoboSection(FbxScene& scene);

    // ---- Characters: fbxreaderfbx5_characters.cpp
    // The "CHARACTER" records of the flat layout.
    void ReadCharacter(FbxScene& scene);
    // The body of one.
    void ReadCharacter(FbxCharacter& character);
    // The character's own. `isInput` makes it what moves the character.
    void ReadControlSet(FbxScene& scene, FbxCharacter& character, bool isInput);

    // ---- Constraints and poses: fbxreaderfbx5_poses.cpp
    // Keeps them for PlaceConstraintSources.
    void ReadOlderOffsets(FbxConstraint& constraint) override;
    // Gives the sources of parent constraints their offsets. Needs the connections, and the final names.
    void PlaceConstraintSources();
    // Every "Pose" of the current block, character poses only when asked for.
    void ReadPoses(FbxScene& scene, bool withCharacterPoses);
    bool ReadCharacterPose(FbxCharacterPose& pose);

    // ---- State, beside that of the base
    // By the name in the file.
    std::unordered_map<std::string, FbxObject*> mObjects;
    // The nodes in the order of the file: all of the flat list, or those of "Objects".
    std::vector<FbxNode*> mNodes;
    // The names of what nodes look at and which way up, and of the textures behind old cameras.
    std::vector<std::pair<std::string, FbxNode*>> mTargets;
    std::vector<std::pair<std::string, FbxNode*>> mUpNodes;
    std::vector<std::pair<std::string, FbxCamera*>> mCameraBackgrounds;
    // Those of the model being read, in the order of its records.
    std::vector<FbxFileTexture*> mTextures;
    // Of a source of a parent constraint.
    struct SourceOffset {
        FbxVector4 mRotation, mTranslation;
    };
    std::vector<std::pair<FbxConstraintParent*, std::vector<SourceOffset>>> mSourceOffsets;
    // The materials and textures that have keys, as their records say.
    std::unordered_set<const FbxObject*> mAnimatedShading;
    // What all shapes take, about.
    std::uint64_t mShapeSize = 0;
    // What takes name beside nodes, as in "Material::Skin".
    std::unordered_map<std::string, FbxObject*> mAnimatedObjects;
    // The channels of one node whose properties have other names: the weights of shapes, and user properties,
    // which bear their types in their names.
    const FbxNode* mNodeOfChannels = nullptr;
    std::unordered_map<std::string, FbxProperty> mRenamedChannels;
};

}  // namespace fbxsdk
