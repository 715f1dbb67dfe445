// What the FBX 6 reader does in another way than the one for version 7. Objects have their full names in the
// place of ids ("Model::Hips"); the ids here are numbers that the reader gives to the names.
#pragma once

#include <string>
#include <string_view>
#include <unordered_map>

#include "fbxsdk/fileio/fbx/fbx7/fbxreaderfbx7_impl.h"

namespace fbxsdk {

class FbxReaderFbx6_Impl : public FbxReaderFbx7_Impl {
public:
    using FbxReaderFbx7_Impl::FbxReaderFbx7_Impl;

    // ---- Names: fbxreaderfbx6.cpp
    std::int64_t GetId(const char* fullName);
    // Null when the file has no object of that name.
    FbxObject* FindNamed(const char* fullName) const;
    FbxObject* ReadObjectLink() override;
    FbxObject* FindAnimatedObject(std::string_view type, const FbxString& name) const override;

    // ---- Sections: fbxreaderfbx6.cpp
    void MakeContainer(bool wideHeaders) override;
    // A summary of the file may stand behind the main section.
    bool MayHaveSummary() const override { return true; }
    void ReadDefinitionSectionForStats() override;
    bool ReadSections(FbxDocument* document) override;
    void ReadReference(KTypeReadReferences& references) override;
    void FixScene(FbxScene* scene) override;

    // ---- Objects: fbxreaderfbx6_objects.cpp
    void ReadObjectRecord(FbxDocument* document, const char* typeName,
                          const KTypeReadReferences& references) override;
    bool ReadObject(FbxDocument* document, const char* typeName, const char* subType, const char* name,
                    std::int64_t id, FbxObject* reference, const KTypeReadReferences& references) override;
    bool ReadProperties(FbxObject* object) override;
    // The current record; `hasLabel` for the form that says the data type twice.
    void ReadOlderProperty(FbxObject& object, bool hasLabel);
    void ReadPropertyAnimation(const FbxString& channel, FbxProperty& property, FbxAnimStack& stack,
                               const FbxMultiMap& timeWarps) override;
    void ReadSubdiv(FbxSubDiv& surface);
    // Finds the meshes of subdivision surfaces, which hang on the same node.
    static void SetSubdivision(FbxScene& scene);
    // Beside the bindings it carries the files of its shader.
    bool ReadBindingTable(FbxBindingTable* table) override;
    // Puts the files of textures in the place of the media names that cameras and lights carry.
    void ReadMedia(FbxDocument* document);

    // ---- Nodes, which hold their attribute: fbxreaderfbx6_nodes.cpp
    void ReadModel(FbxDocument* document, const char* subType, const char* name, std::int64_t id,
                   FbxObject* reference, const KTypeReadReferences& references);
    // The node's attribute; one that another node has already is shared. True when it was read here.
    bool ReadAttributeOf(FbxNode& node, FbxDocument& document, const char* subType,
                         const KTypeReadReferences& references);
    FbxNodeAttribute* MakeUnknownNodeAttribute(const char* subType, const char* name,
                                               FbxObject* reference) override;
    FbxLight* MakeLight(const char* name, FbxObject* reference) override;
    // Where a node's attribute is an object of its own, the empty one of the node's record makes room for it.
    void DropEmptyAttributes();

    // ---- State
    std::unordered_map<std::string, std::int64_t> mIds;
    // Off for a node whose attribute is another node's, too: the file has its values there.
    bool mReadsAttributeProperties = true;
};

}  // namespace fbxsdk
