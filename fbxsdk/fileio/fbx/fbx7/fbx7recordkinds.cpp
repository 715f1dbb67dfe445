/*
 * Ties the classes of objects to the records of FBX files: one constant table gives each class its
 * type name, its sub-type and the functions that write and read it. Writing starts from the class
 * of an object, reading from the names in the record. Most rows use the function templates, which
 * make an object, or clone the one referred to, and then have the reader fill it; kinds with other
 * needs have functions of their own. Read functions return null when there is no new object to
 * keep. The order of the rows matters for reading, as the first one that fits is taken.
 */
#include "fbxsdk/fileio/fbx/fbx7/fbx7recordkinds.h"

#include <algorithm>
#include <cstring>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/document/fbxaudio.h"
#include "fbxsdk/document/fbxaudiolayer.h"
#include "fbxsdk/document/fbxcontainer.h"
#include "fbxsdk/document/fbxglobalsettings.h"
#include "fbxsdk/document/fbxobjectmetadata.h"
#include "fbxsdk/document/fbxpose.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/document/fbxscenereference.h"
#include "fbxsdk/document/fbxselectionnode.h"
#include "fbxsdk/document/fbxselectionset.h"
#include "fbxsdk/document/fbxthumbnail.h"
#include "fbxsdk/document/fbxvideo.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxreaderfbx7_impl.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxwriterfbx7_impl.h"
#include "fbxsdk/fileio/fbx/fbxruntimeclass.h"
#include "fbxsdk/geometry/fbxboundary.h"
#include "fbxsdk/geometry/fbxline.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/geometry/fbxnurbs.h"
#include "fbxsdk/geometry/fbxnurbscurve.h"
#include "fbxsdk/geometry/fbxnurbssurface.h"
#include "fbxsdk/geometry/fbxpatch.h"
#include "fbxsdk/geometry/fbxtrimnurbssurface.h"
#include "fbxsdk/nodes/fbxgenericnode.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/nodes/fbxnodeattribute.h"
#include "fbxsdk/objects/fbxmanager.h"
#include "fbxsdk/rigging/fbxblendshape.h"
#include "fbxsdk/rigging/fbxblendshapechannel.h"
#include "fbxsdk/rigging/fbxcache.h"
#include "fbxsdk/rigging/fbxcharacter.h"
#include "fbxsdk/rigging/fbxcharacterpose.h"
#include "fbxsdk/rigging/fbxcluster.h"
#include "fbxsdk/rigging/fbxconstraint.h"
#include "fbxsdk/rigging/fbxcontrolsetplug.h"
#include "fbxsdk/rigging/fbxgeometryweightedmap.h"
#include "fbxsdk/rigging/fbxshape.h"
#include "fbxsdk/rigging/fbxskin.h"
#include "fbxsdk/rigging/fbxvertexcachedeformer.h"
#include "fbxsdk/shading/fbxbindingoperator.h"
#include "fbxsdk/shading/fbxbindingtable.h"
#include "fbxsdk/shading/fbxfiletexture.h"
#include "fbxsdk/shading/fbximplementation.h"
#include "fbxsdk/shading/fbxlayeredtexture.h"
#include "fbxsdk/shading/fbxproceduraltexture.h"
#include "fbxsdk/shading/fbxsurfacematerial.h"

namespace fbxsdk {

namespace {

using Reader = FbxReaderFbx7_Impl;
using Writer = FbxWriterFbx7_Impl;

// -- For most kinds --

template <class T>
void Write(Writer& writer, FbxObject* object) {
    // The cast picks the overload of WriteFbxObject for T without a check. It holds because a row
    // is reached only through the class of the object or a parent of it, so T must be the row's
    // class or one of its parents.
    writer.WriteFbxObject(static_cast<T*>(object));
}

template <class T>
T* Make(Reader& reader, const Fbx7Record& record) {
    // A class derived from T, such as one made at run time, is kept. Any other class in the record
    // is replaced by T, so the result can always be used as a T.
    return CreateOrCloneReference<T>(reader.mManager, record.mName, record.mReference, reader.mTemplates,
                                     record.mClass.Is(T::ClassId) ? record.mClass : T::ClassId);
}

// An object stays even when its content can't be read.
template <class T, auto Fill>
FbxObject* Read(Reader& reader, const Fbx7Record& record) {
    T* object = Make<T>(reader, record);
    // The result of Fill is ignored on purpose. Fill is a member function that takes a pointer,
    // whereas ReadContent and ReadGeometry expect one that takes a reference.
    if (object) (reader.*Fill)(object);
    return object;
}

// For kinds that have nothing but properties.
template <class T>
FbxObject* ReadPlain(Reader& reader, const Fbx7Record& record) {
    T* object = Make<T>(reader, record);
    if (object) reader.ReadPropertiesAndFlags(object);
    return object;
}

// For types whose sub-types need not be known: makes a class for a new one, derived from T.
template <class T>
FbxObject* ReadRuntimeClass(Reader& reader, const Fbx7Record& record) {
    // The null pointer only carries the type T, so that the parent of a new class can be chosen;
    // nothing reads through it.
    const FbxClassId classId =
        CheckRuntimeClass(static_cast<const T*>(nullptr), record.mTypeName, record.mSubType, reader.mManager);
    FbxObject* object =
        CreateOrCloneReference(reader.mManager, record.mName, record.mReference, classId, reader.mTemplates);
    if (object) reader.ReadPropertiesAndFlags(object);
    return object;
}

// For kinds whose content stays incomplete when it can't be read.
template <class T, bool (FbxReaderFbxBase::*Fill)(T&)>
FbxObject* ReadContent(Reader& reader, const Fbx7Record& record) {
    T* object = Make<T>(reader, record);
    if (!object) return nullptr;
    // The properties come before the content, the same order as in ReadGeometry. Here the object
    // is returned whatever Fill reports, so links to it from other records still find it.
    reader.ReadPropertiesAndFlags(object);
    (reader.*Fill)(*object);
    return object;
}

// For kinds of which other documents have nothing but properties.
template <Fbx7ReadRecord Read>
FbxObject* ReadInScene(Reader& reader, const Fbx7Record& record) {
    // The check matters to ReadSettings, which casts the document to a scene. In other documents
    // the record becomes an object of a run-time class with its properties.
    return (record.mDocument->Is<FbxScene>() ? Read : ReadRuntimeClass<FbxObject>)(reader, record);
}

// For what only shapes need.
template <Fbx7ReadRecord Read>
FbxObject* ReadWithShapes(Reader& reader, const Fbx7Record& record) {
    // With the option off no object is made at all, so blend shapes and their channels are both
    // missing, rather than there without shapes.
    return reader.GetOption("Shape", true) ? Read(reader, record) : nullptr;
}

// A geometry whose content can't be read is left out.
template <class T, bool (FbxReaderFbxBase::*Fill)(T&)>
FbxObject* ReadGeometry(Reader& reader, const Fbx7Record& record) {
    T* geometry = Make<T>(reader, record);
    if (!geometry) return nullptr;
    reader.ReadPropertiesAndFlags(geometry);
    // Unlike in ReadContent, a failure counts here: the half-filled geometry is destroyed, since
    // its points and polygons might not fit together.
    if ((reader.*Fill)(*geometry)) return geometry;
    geometry->Destroy();
    return nullptr;
}

// -- Kinds with ways of their own --

// The root node of a child scene, which is there before its record; else null.
FbxNode* FindChildRootNode(const Reader& reader, const Fbx7Record& record) {
    // The main scene is ruled out first, and so are documents that aren't scenes, which the cast
    // below could not take.
    if (record.mDocument == reader.mScene || !record.mDocument->Is<FbxScene>()) return nullptr;
    FbxNode* root = static_cast<FbxScene*>(record.mDocument)->GetRootNode();
    // The id must have been given to the root node before its record is read. If neither exists,
    // both sides are null and so is the result.
    return reader.FindObject(record.mId) == root ? root : nullptr;
}

FbxObject* ReadModel(Reader& reader, const Fbx7Record& record) {
    // The root node of a child scene is filled in place instead of being made a second time. Null
    // is returned because there is no new object.
    if (FbxNode* root = FindChildRootNode(reader, record)) {
        reader.ReadNode(root, record.mName, record.mReferences);
        return nullptr;
    }
    FbxNode* node = Make<FbxNode>(reader, record);
    if (!node) return nullptr;
    // Takes the name as the record has it, together with the node's address as a number, so that
    // the node can be found by that name later.
    reader.mNodeNames.Add(record.mName, reinterpret_cast<std::uint64_t>(node));
    reader.ReadNode(node, record.mName, record.mReferences);
    reader.RememberJoint(node, record.mSubType);
    // Follows ReadNode, so the node has its properties when its attribute is looked for.
    Reader::FindDefaultAttribute(*node, record.mSubType);
    return node;
}

FbxObject* ReadAttribute(Reader& reader, const Fbx7Record& record) {
    // Passes the id on as well, which the other kinds don't need. The class of the attribute
    // depends on the sub-type, so Make with its fixed T can't be used.
    return reader.ReadNodeAttribute(record.mSubType, record.mName, record.mId, record.mReference);
}

FbxObject* ReadGenericNode(Reader& reader, const Fbx7Record& record) {
    // Created directly, so neither a reference nor a template of the record has any effect here.
    FbxGenericNode* node = FbxGenericNode::Create(&reader.mManager, record.mName);
    if (node) reader.ReadGenericNode(node);
    return node;
}

// Materials of all classes have one type name.
FbxObject* ReadMaterial(Reader& reader, const Fbx7Record& record) {
    // A reference of any other class is dropped and the material made anew, since the cast below
    // is unchecked.
    const bool isClone = record.mReference && record.mReference->Is<FbxSurfaceMaterial>();
    return reader.ReadSurfaceMaterial(
        record.mName, record.mSubType,
        isClone ? static_cast<const FbxSurfaceMaterial*>(record.mReference) : nullptr);
}

FbxObject* ReadThumbnail(Reader& reader, const Fbx7Record& record) {
    // Does what the Read template does, written out for this one kind.
    FbxThumbnail* thumbnail = Make<FbxThumbnail>(reader, record);
    if (thumbnail) reader.ReadThumbnail(thumbnail);
    return thumbnail;
}

// Documents stand in a section of their own.
void WriteNothing(Writer&, FbxObject*) {}

// A scene's settings have a section of their own, except in the oldest files. Those of the scenes inside it
// are objects like others.
void WriteSettings(Writer& writer, FbxObject* object) {
    // Settings of another document than the one being written belong to a scene inside it and get
    // a record. Those of the document itself are written here only if the format has them among
    // the objects; otherwise nothing is written, which keeps them from appearing twice.
    if (object->GetDocument() != writer.mDocument) {
        writer.WriteClassRecord(object, "GlobalSettings", [&] {
            writer.mContainer->FieldWriteI("Version", 1000);
            writer.WriteObjectPropertiesAndFlags(object);
        });
    } else if (writer.HasSettingsInObjects()) {
        // Writes the section of the settings in place of a class record.
        writer.WriteGlobalSettings(static_cast<FbxGlobalSettings*>(object));
    }
}

FbxObject* ReadSettings(Reader& reader, const Fbx7Record& record) {
    // The cast holds only because the table wraps this function in ReadInScene. A scene has its
    // settings from the start, so they are filled in place and null is returned.
    reader.ReadGlobalSettings(static_cast<FbxScene*>(record.mDocument)->GetGlobalSettings());
    return nullptr;
}

FbxObject* ReadPose(Reader& reader, const Fbx7Record& record) {
    // Only the two sub-types are known here. "CharacterPose" has an earlier row of its own; any
    // other sub-type gives no object, so its record is left out.
    const bool isBindPose = std::strcmp(record.mSubType, "BindPose") == 0;
    if (!isBindPose && std::strcmp(record.mSubType, "RestPose") != 0) return nullptr;
    FbxPose* pose = FbxPose::Create(&reader.mManager, record.mName);
    if (!pose) return nullptr;
    // Set before the content is read, so ReadPose meets a pose that knows its kind.
    pose->SetIsBindPose(isBindPose);
    reader.ReadPose(*pose);
    return pose;
}

FbxObject* ReadConstraint(Reader& reader, const Fbx7Record& record) {
    // A sub-type that isn't known yet gets a class derived from FbxConstraint.
    const FbxClassId classId = CheckRuntimeClass(static_cast<const FbxConstraint*>(nullptr), record.mTypeName,
                                                 record.mSubType, reader.mManager);
    FbxObject* object =
        CreateOrCloneReference(reader.mManager, record.mName, record.mReference, classId, reader.mTemplates);
    // The file can name any class here.
    if (!object ||
        (object->Is<FbxConstraint>() && reader.ReadConstraint(static_cast<FbxConstraint&>(*object))))
        return object;
    // Reached by an object that isn't a constraint, or by one whose content can't be read. A null
    // object has been returned above, so there is something to destroy.
    object->Destroy();
    return nullptr;
}

FbxObject* ReadSceneReference(Reader& reader, const Fbx7Record& record) {
    FbxSceneReference* reference = Make<FbxSceneReference>(reader, record);
    if (!reference) return nullptr;
    // Read first, so that the manager gets the reference with its content already in place.
    reader.ReadReference(reference);
    reader.mManager.AddReference(reference);
    return reference;
}

// A pose has a scene of its own, which a clone of another pose would lack.
FbxObject* ReadCharacterPose(Reader& reader, const Fbx7Record& record) {
    FbxCharacterPose* pose = FbxCharacterPose::Create(&reader.mManager, record.mName);
    // A null pose is returned as it is; a pose whose content can't be read is destroyed instead of
    // being kept half filled.
    if (!pose || reader.ReadCharacterPose(pose)) return pose;
    pose->Destroy();
    return nullptr;
}

void WriteGeneric(Writer& writer, FbxObject* object) {
    // For classes without an overload of WriteFbxObject in their row; the object's class supplies
    // the names of the record.
    writer.WriteGenericObject(object);
}

// -- The table --

// clang-format off
constexpr Fbx7RecordKind kKinds[] = {
    {"FbxDocumentInfo", "SceneInfo", nullptr, nullptr, nullptr, nullptr},
    {"FbxDocument", "Document", nullptr, nullptr, WriteNothing, ReadPlain<FbxDocument>},
    {"FbxGlobalSettings", "GlobalSettings", nullptr, nullptr, WriteSettings, ReadInScene<ReadSettings>},

    // Nodes and what hangs on them.
    {"FbxNode", "Model", nullptr, nullptr, Write<FbxNode>, ReadModel},
    {"FbxNodeAttribute", "NodeAttribute", nullptr, "Model", Write<FbxNodeAttribute>, ReadAttribute},
    {"FbxGenericNode", "GenericNode", nullptr, nullptr, Write<FbxGenericNode>, ReadGenericNode},

    // Geometry.
    {"FbxMesh", "Geometry", "Mesh", "Model", Write<FbxNodeAttribute>, ReadGeometry<FbxMesh, &Reader::ReadMesh>},
    {"FbxNurbs", "Geometry", "Nurb", "Model", Write<FbxNodeAttribute>, ReadGeometry<FbxNurbs, &Reader::ReadNurb>},
    {"FbxNurbsSurface", "Geometry", "NurbsSurface", "Model", Write<FbxNodeAttribute>, ReadGeometry<FbxNurbsSurface, &Reader::ReadNurbsSurface>},
    {"FbxPatch", "Geometry", "Patch", "Model", Write<FbxNodeAttribute>, ReadGeometry<FbxPatch, &Reader::ReadPatch>},
    {"FbxNurbsCurve", "Geometry", "NurbsCurve", "Model", Write<FbxNodeAttribute>, ReadGeometry<FbxNurbsCurve, &Reader::ReadNurbsCurve>},
    {"FbxTrimNurbsSurface", "Geometry", "TrimNurbsSurface", "Model", Write<FbxNodeAttribute>, ReadGeometry<FbxTrimNurbsSurface, &Reader::ReadTrimNurbsSurface>},
    {"FbxBoundary", "Geometry", "Boundary", "Model", Write<FbxNodeAttribute>, ReadGeometry<FbxBoundary, &Reader::ReadBoundary>},
    {"FbxLine", "Geometry", "Line", "Model", Write<FbxNodeAttribute>, ReadGeometry<FbxLine, &Reader::ReadLine>},
    {"FbxShape", "Geometry", "Shape", "Model", Write<FbxNodeAttribute>, ReadGeometry<FbxShape, &Reader::ReadShape>},
    {"FbxGeometryBase", "Geometry", nullptr, "Model", Write<FbxNodeAttribute>, ReadRuntimeClass<FbxGeometry>},
    {"FbxGeometryWeightedMap", "GeometryWeightedMap", nullptr, "Model", Write<FbxGeometryWeightedMap>, ReadContent<FbxGeometryWeightedMap, &Reader::ReadGeometryWeightedMap>},

    // What moves geometry.
    {"FbxSkin", "Deformer", "Skin", nullptr, Write<FbxSkin>, ReadContent<FbxSkin, &Reader::ReadSkin>},
    {"FbxCluster", "Deformer", "Cluster", nullptr, Write<FbxCluster>, ReadContent<FbxCluster, &Reader::ReadCluster>},
    {"FbxVertexCacheDeformer", "Deformer", "VertexCacheDeformer", nullptr, Write<FbxVertexCacheDeformer>, ReadPlain<FbxVertexCacheDeformer>},
    {"FbxBlendShape", "Deformer", "BlendShape", nullptr, Write<FbxBlendShape>, ReadWithShapes<ReadPlain<FbxBlendShape>>},
    {"FbxBlendShapeChannel", "Deformer", "BlendShapeChannel", nullptr, Write<FbxBlendShapeChannel>, ReadWithShapes<ReadContent<FbxBlendShapeChannel, &Reader::ReadBlendShapeChannel>>},
    {"FbxDeformer", "Deformer", nullptr, nullptr, WriteGeneric, ReadRuntimeClass<FbxDeformer>},
    {"FbxCache", "Cache", nullptr, nullptr, Write<FbxCache>, ReadContent<FbxCache, &Reader::ReadCache>},

    // Surfaces.
    {"FbxSurfaceMaterial", "Material", nullptr, nullptr, Write<FbxSurfaceMaterial>, ReadMaterial},
    {"FbxFileTexture", "Texture", nullptr, nullptr, Write<FbxFileTexture>, Read<FbxFileTexture, &Reader::ReadFileTexture>},
    {"FbxLayeredTexture", "LayeredTexture", nullptr, nullptr, Write<FbxLayeredTexture>, Read<FbxLayeredTexture, &Reader::ReadLayeredTexture>},
    {"FbxProceduralTexture", "ProceduralTexture", nullptr, nullptr, Write<FbxProceduralTexture>, ReadPlain<FbxProceduralTexture>},
    {"FbxVideo", "Video", nullptr, nullptr, Write<FbxVideo>, Read<FbxVideo, &Reader::ReadVideo>},
    {"FbxThumbnail", "Thumbnail", nullptr, nullptr, Write<FbxThumbnail>, ReadThumbnail},
    {"FbxImplementation", "Implementation", nullptr, nullptr, Write<FbxImplementation>, ReadPlain<FbxImplementation>},
    {"FbxBindingTable", "BindingTable", nullptr, nullptr, Write<FbxBindingTable>, Read<FbxBindingTable, &Reader::ReadBindingTable>},
    {"FbxBindingOperator", "BindingOperator", nullptr, nullptr, Write<FbxBindingOperator>, Read<FbxBindingOperator, &Reader::ReadBindingOperator>},

    // Poses, characters and constraints.
    {"FbxCharacterPose", "Pose", "CharacterPose", "Character", Write<FbxCharacterPose>, ReadCharacterPose},
    {"FbxPose", "Pose", nullptr, nullptr, Write<FbxPose>, ReadPose},
    {"FbxControlSetPlug", "ControlSetPlug", nullptr, "Character", Write<FbxControlSetPlug>, ReadInScene<ReadPlain<FbxControlSetPlug>>},
    {"FbxCharacter", "Constraint", "Character", "Character", Write<FbxCharacter>, Read<FbxCharacter, &Reader::ReadCharacter>},
    {"FbxConstraint", "Constraint", nullptr, "Constraint", Write<FbxConstraint>, ReadConstraint},

    // Containers, selections and other collections.
    {"FbxContainer", "Container", nullptr, nullptr, Write<FbxContainer>, ReadInScene<Read<FbxContainer, &Reader::ReadContainer>>},
    {"FbxSelectionNode", "SelectionNode", nullptr, nullptr, Write<FbxSelectionNode>, Read<FbxSelectionNode, &Reader::ReadSelectionNode>},
    {"FbxSelectionSet", "Collection", "SelectionSet", nullptr, Write<FbxSelectionSet>, ReadPlain<FbxSelectionSet>},
    {"FbxCollection", "Collection", nullptr, nullptr, Write<FbxCollection>, ReadPlain<FbxCollection>},
    {"FbxSceneReference", "SceneReference", nullptr, nullptr, Write<FbxSceneReference>, ReadSceneReference},

    // Animation.
    {"FbxAnimStack", "AnimationStack", nullptr, nullptr, Write<FbxAnimStack>, Read<FbxAnimStack, &Reader::ReadAnimStack>},
    {"FbxAnimLayer", "AnimationLayer", nullptr, nullptr, Write<FbxAnimLayer>, Read<FbxAnimLayer, &Reader::ReadAnimLayer>},
    {"FbxAnimCurveNode", "AnimationCurveNode", nullptr, nullptr, Write<FbxAnimCurveNode>, Read<FbxAnimCurveNode, &Reader::ReadCurveNode>},
    {"FbxAnimCurve", "AnimationCurve", nullptr, nullptr, Write<FbxAnimCurve>, Read<FbxAnimCurve, &Reader::ReadCurve>},
    {"FbxAudioLayer", "AudioLayer", nullptr, nullptr, Write<FbxAudioLayer>, Read<FbxAudioLayer, &Reader::ReadAudioLayer>},
    {"FbxAudio", "Audio", nullptr, nullptr, Write<FbxAudio>, Read<FbxAudio, &Reader::ReadAudio>},

    // All others have nothing but properties, their class's type name and sub-type. This fits any record.
    {"FbxObjectMetaData", "ObjectMetaData", nullptr, nullptr, WriteGeneric, ReadPlain<FbxObjectMetaData>},
    {"FbxCollectionExclusive", "CollectionExclusive", nullptr, nullptr, WriteGeneric, ReadRuntimeClass<FbxObject>},
    {"FbxObject", nullptr, nullptr, nullptr, WriteGeneric, ReadRuntimeClass<FbxObject>},
};
// clang-format on

}  // namespace

// Goes from the class up through its parents and compares names exactly, so the closest class wins
// wherever its row stands. A class derived from FbxMesh at run time has no row of its own and gets
// that of FbxMesh.
const Fbx7RecordKind& FindFbx7RecordKind(FbxClassId classId) {
    for (; classId.IsValid(); classId = classId.GetParent()) {
        for (const Fbx7RecordKind& kind : kKinds) {
            if (std::strcmp(classId.GetName(), kind.mClass) == 0) return kind;
        }
    }
    // Reached with an invalid class, or one with no parent in the table. The last row writes any
    // object by its properties, so callers always get a usable kind.
    return *std::rbegin(kKinds);
}

// A null in a row fits any name. "Pose" with "CharacterPose" meets its own row first, while "Pose"
// with "BindPose" goes on to the general one; a new row with a sub-type must therefore stand
// before the general row of its type. The result is null for "SceneInfo", which has no function
// here.
Fbx7ReadRecord FindFbx7ReadRecord(const char* typeName, const char* subType, const FbxClassId& classId) {
    const auto fits = [](const char* wanted, const char* name) {
        // Most differ at once, which saves the calls.
        return !wanted || (*wanted == *name && std::strcmp(wanted, name) == 0);
    };
    // Always finds something, because the last row has neither a type name nor a sub-type. Without
    // that row the result could be the end of the table, and the next line would read past it.
    const Fbx7RecordKind* kind = std::find_if(std::begin(kKinds), std::end(kKinds), [&](const auto& row) {
        return fits(row.mTypeName, typeName) && fits(row.mSubType, subType);
    });
    // Only a general row is refined by the class. With "Deformer", an unknown sub-type and a class
    // derived from FbxSkin, the search stops at FbxDeformer, and the class then leads to the row
    // of FbxSkin, so its content is read too.
    if (!kind->mSubType && classId.IsValid()) {
        const Fbx7RecordKind& kindOfClass = FindFbx7RecordKind(classId);
        // The row of the class must have the type name of the record, or the reader would expect
        // another layout. The last row has no type name and is ruled out first, since a null would
        // fit everything.
        if (kindOfClass.mTypeName && fits(kindOfClass.mTypeName, typeName)) kind = &kindOfClass;
    }
    return kind->mRead;
}

bool IsFbx7RecordType(const char* typeName) {
    return std::any_of(std::begin(kKinds), std::end(kKinds), [typeName](const Fbx7RecordKind& kind) {
        // The last row is skipped, as its null can't be compared. Types that only it would fit are
        // thus not known here, although FindFbx7ReadRecord still gives a function for them.
        return kind.mTypeName && std::strcmp(kind.mTypeName, typeName) == 0;
    });
}

}  // namespace fbxsdk
