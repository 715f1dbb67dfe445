// Object records and property blocks in the form of FBX 6.
#include <cstring>
#include <string>

#include "fbxsdk/base/fbxpathutils.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx6/fbxreaderfbx6_impl.h"
#include "fbxsdk/fileio/fbx/fbx7tokens.h"
#include "fbxsdk/fileio/fbxprogress.h"
#include "fbxsdk/geometry/fbxsubdiv.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxmanager.h"
#include "fbxsdk/rigging/fbxcharacter.h"
#include "fbxsdk/shading/fbxbindingtable.h"
#include "fbxsdk/shading/fbxfiletexture.h"

namespace fbxsdk {

void FbxReaderFbx6_Impl::ReadObjectRecord(FbxDocument* document, const char* typeName,
                                          const KTypeReadReferences& references) {
    // Reads the fields in the order of the file: full name, sub-type, the word "ReferenceTo", and
    // after it the name of the object referred to. The last one is read only when the word is
    // there.
    const FbxString fullName = mContainer->FieldReadS();
    const FbxString subType = mContainer->FieldReadS();
    const bool isReference = FbxString(mContainer->FieldReadS()) == "ReferenceTo";
    FbxObject* reference =
        isReference ? FindReference(FbxString(mContainer->FieldReadS()), references) : nullptr;
    if (!IsObjectRecord(typeName)) return;
    InOptionalBlock(*mContainer, [&] {
        // The id is derived from the full name with its prefix, while the object gets the name
        // without it. Records with the same full name thus share an id.
        ReadObject(document, typeName, subType, FbxObject::StripPrefix(fullName), GetId(fullName), reference,
                   references);
        // Asked once for each record, so a cancelled import still finishes the object at hand.
        if (mProgress) mStop = mProgress->IsCanceled();
    });
}

bool FbxReaderFbx6_Impl::ReadObject(FbxDocument* document, const char* typeName, const char* subType,
                                    const char* name, std::int64_t id, FbxObject* reference,
                                    const KTypeReadReferences& references) {
    const auto isType = [typeName](const char* type) { return std::strcmp(typeName, type) == 0; };
    if (isType("Model")) {
        ReadModel(document, subType, name, id, reference, references);
        return true;
    }
    if (isType("SceneInfo")) {
        // The information belongs to the document itself, so it isn't registered under an id as
        // other objects are.
        if (FbxDocumentInfo* info = ReadDocumentInfo(subType)) document->SetDocumentInfo(info);
        return true;
    }
    // Has to be caught before the call of the base class, which would not go through ReadSubdiv.
    if (isType("Geometry") && std::strcmp(subType, "Subdiv") == 0) {
        FbxSubDiv* surface = CreateOrCloneReference<FbxSubDiv>(mManager, name, reference, mTemplates);
        if (!surface) return true;
        // Unlike meshes, the surface is kept whatever its record holds; ReadSubdiv reports no
        // failure.
        ReadSubdiv(*surface);
        AddObjectId(id, surface);
        document->ConnectSrcObject(surface);
        return true;
    }
    // Some programs write a material once for each node that has it.
    if (isType("Material") && FindObject(id)) return true;
    FbxReaderFbx7_Impl::ReadObject(document, typeName, subType, name, id, reference, references);
    // Found by its id, as the base class only returns a bool. Null when the record made no object.
    FbxObject* object = FindObject(id);
    if (object && object->Is<FbxCharacter>())
        InRecord(*mContainer, "CHARACTERIZE",
                 [&] { static_cast<FbxCharacter*>(object)->Characterize.Set(mContainer->FieldReadB()); });
    return true;
}

// -- Properties --

bool FbxReaderFbx6_Impl::ReadProperties(FbxObject* object) {
    const auto read = [&](const char* blockName, bool hasLabel) {
        return InRecord(*mContainer, blockName, [&] {
            InBlock(*mContainer, [&] {
                InRecords(*mContainer, "Property", [&] { ReadOlderProperty(*object, hasLabel); });
            });
        });
    };
    // A record has its properties in one of two blocks. The second name is tried only if the first
    // block is absent, and it tells that the entries have no label field.
    return read(kFbx7Properties, true) || read("Properties60", false);
}

void FbxReaderFbx6_Impl::ReadOlderProperty(FbxObject& object, bool hasLabel) {
    // The order of these reads is fixed, and the label exists only in one form. Reading it in the
    // other would take the letters for the label and shift everything after them. The value comes
    // next, for ReadPropertyContent.
    const std::string name = mContainer->FieldReadS();
    const std::string typeName = mContainer->FieldReadS();
    const std::string label = hasLabel ? mContainer->FieldReadS() : "";
    const std::string letters = mContainer->FieldReadS();
    // The letter N marks a property that is stored with the node but belongs to its attribute.
    const bool isOfAttribute = letters.find('N') != std::string::npos;
    // The label is the more exact of the two type names, so it decides where there is one.
    const FbxDataType dataType = mManager.GetDataTypeFromName((label.empty() ? typeName : label).c_str());
    if (!dataType.Valid() || (isOfAttribute && !mReadsAttributeProperties)) return;

    FbxNodeAttribute* attribute =
        object.Is<FbxNode>() ? static_cast<FbxNode&>(object).GetNodeAttribute() : nullptr;
    const auto find = [&name](const FbxObject& owner) {
        const FbxProperty property = owner.RootProperty.FindHierarchical(name.c_str());
        // The exact spelling goes first; ignoring case is only the second try, so that names which
        // differ in case alone stay apart.
        return property.IsValid() ? property : owner.RootProperty.FindHierarchical(name.c_str(), false);
    };
    // For anything but a node, or a node without an attribute, the letter has no effect and the
    // object keeps the property.
    FbxObject& owner = attribute && isOfAttribute ? *attribute : object;
    FbxProperty property = find(owner);
    // Not every property of an attribute has the letter. Looking there before creating one avoids
    // a second property of the same name on the node.
    if (!property.IsValid() && attribute && !isOfAttribute) property = find(*attribute);
    if (!property.IsValid()) property = CreateProperty(owner, dataType, name.c_str());

    constexpr int kFlags = FbxPropertyFlags::eAnimatable | FbxPropertyFlags::eUserDefined |
                           FbxPropertyFlags::eAnimated | FbxPropertyFlags::eHidden;
    // Only these four flags are taken from the file; any others that the letters yield are masked
    // out.
    ReadPropertyContent(property, dataType, ParseFlags(typeName, dataType, letters.c_str()) & kFlags);
}

// -- Takes --

namespace {

// Whether the current "Channel" has keys: its own, or those of channels and layers in it.
bool HasKeys(FbxIO& container, int depth = 0) {
    // A file could nest them deeper than the stack goes.
    constexpr int kMaxDepth = 200;
    bool hasKeys = false;
    // Once a key is found, the remaining channels are no longer searched. Below 200 levels
    // channels count as having no keys.
    const auto look = [&] { hasKeys = hasKeys || (depth < kMaxDepth && HasKeys(container, depth + 1)); };
    InBlock(container, [&] {
        // Sets the result for this channel before its inner ones are looked at, since the lookup
        // only ever turns false into true. Either a positive count or a single key record is
        // enough.
        hasKeys = container.FieldReadI("KeyCount") > 0 || container.FieldGetInstanceCount("KeyTime") > 0;
        InRecords(container, "Channel", look);
        InRecords(container, "LayerChannel", look);
    });
    return hasKeys;
}

}  // namespace

void FbxReaderFbx6_Impl::ReadPropertyAnimation(const FbxString& channel, FbxProperty& property,
                                               FbxAnimStack& stack, const FbxMultiMap& timeWarps) {
    // Not every program writes the letter that lets a property be animated.
    if (!property.GetFlag(FbxPropertyFlags::eAnimatable) && HasKeys(*mContainer))
        property.ModifyFlag(FbxPropertyFlags::eAnimatable, true);
    // Calls FbxReaderFbxBase directly, so FbxReaderFbx7_Impl has no part in it. The flag must be
    // set by now for the property to be read as one that can be animated.
    FbxReaderFbxBase::ReadPropertyAnimation(channel, property, stack, timeWarps);
}

// -- Subdivision surfaces --

void FbxReaderFbx6_Impl::ReadSubdiv(FbxSubDiv& surface) {
    constexpr int kMostLevels = 32;
    const int levelCount = mContainer->FieldReadI("LevelCount");
    // The count comes from the file and decides how much is allocated. From 1 to 32 it is used; 0,
    // a negative number or 33 leaves the surface as it was created.
    if (levelCount > 0 && levelCount <= kMostLevels) surface.InitSubdivLevel(levelCount);
    surface.SetCurrentLevel(mContainer->FieldReadI("CurrentLevel"));
    surface.SetDisplaySmoothness(
        static_cast<FbxSubDiv::EDisplaySmoothness>(mContainer->FieldReadI("Smoothness")));
    ReadPropertiesAndFlags(&surface);
}

// Works by the order of the node's attributes, so it has to run after all of them are connected.
// Surfaces without a node or without levels are passed over.
void FbxReaderFbx6_Impl::SetSubdivision(FbxScene& scene) {
    for (FbxSubDiv* surface : scene.GetSrcObjects<FbxSubDiv>()) {
        FbxNode* node = surface->GetNode();
        if (!node || surface->GetLevelCount() < 1) continue;
        const auto getMesh = [node](int index) {
            FbxNodeAttribute* attribute = node->GetNodeAttributeByIndex(index);
            return attribute && attribute->Is<FbxMesh>() ? static_cast<FbxMesh*>(attribute) : nullptr;
        };
        const int count = node->GetNodeAttributeCount();
        // The second attribute is the base mesh, and the last one is the finest if there are at
        // least three. With four, index 1 is the base and index 3 the finest; with two there is
        // only a base. Attributes that aren't meshes are ignored.
        if (FbxMesh* base = count > 1 ? getMesh(1) : nullptr) surface->SetBaseMesh(base);
        if (FbxMesh* finest = count > 2 ? getMesh(count - 1) : nullptr) surface->SetFinestMesh(finest);
    }
}

// -- Media --

bool FbxReaderFbx6_Impl::ReadBindingTable(FbxBindingTable* table) {
    // The result is that of the bindings alone: a table is as good without files as with them.
    const bool isRead = FbxReaderFbx7_Impl::ReadBindingTable(table);
    FbxString fileNames, relativeFileNames;
    const auto extract = [&] {
        FbxString fileName = mContainer->FieldReadS("Filename");
        FbxString relativeFileName = mContainer->FieldReadS("RelativeFilename");
        // A file that can't be had is left out of both lists, so their entries still match by
        // position.
        if (!ExtractMediaFile(fileName, relativeFileName, FbxBindingTable::ClassId)) return;
        // Joins the names with a bar: "a.cg" and "b.cg" become "a.cg|b.cg". One separator serves
        // both lists, as they grow together.
        const char* separator = fileNames.IsEmpty() ? "" : "|";
        fileNames += separator + fileName;
        relativeFileNames += separator + relativeFileName;
    };
    InRecords(*mContainer, "File", [&] { InBlock(*mContainer, extract); });
    if (fileNames.IsEmpty()) return isRead;
    table->DescAbsoluteURL.Set(fileNames);
    table->DescRelativeURL.Set(relativeFileNames);
    return isRead;
}

void FbxReaderFbx6_Impl::ReadMedia(FbxDocument* document) {
    std::unordered_map<std::string, FbxString> files;
    for (FbxFileTexture* texture : document->GetSrcObjects<FbxFileTexture>()) {
        // Cleaned before it is used for the relative name and the map, so all three agree.
        const FbxString fileName = FbxPathUtils::Clean(texture->GetFileName());
        texture->SetFileName(fileName);
        // A relative name from the file is kept; only a missing one is worked out from the full
        // name.
        if (FbxString(texture->GetRelativeFileName()).IsEmpty())
            texture->SetRelativeFileName(mContainer->GetRelativeFilePath(fileName));
        // When several textures have the same media name, emplace keeps the file of the first.
        files.emplace(texture->GetMediaName().Buffer(), fileName);
    }
    NameMediaFiles(*document, files);
}

}  // namespace fbxsdk
