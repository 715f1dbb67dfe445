// The records of what groups objects: selections, plain collections, containers, and of references to other
// scenes. Their members are connections, as far as nothing else is said. The reader's side is
// fbxreaderfbx7_collections.cpp.
#include "fbxsdk/document/fbxcontainer.h"
#include "fbxsdk/document/fbxcontainertemplate.h"
#include "fbxsdk/document/fbxscenereference.h"
#include "fbxsdk/document/fbxselectionnode.h"
#include "fbxsdk/document/fbxselectionset.h"
#include "fbxsdk/fileio/container/fbxio.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxwriterfbx7_impl.h"
#include "fbxsdk/objects/fbxmanager.h"

namespace fbxsdk {

namespace {

// Each as a value of its own; no record for none.
void WriteIndices(FbxIO& container, const char* name, const FbxArray<int>& indices) {
    if (indices.GetCount() == 0) return;
    container.FieldWriteBegin(name);
    for (const int index : indices)
        container.FieldWriteI(index);
    container.FieldWriteEnd();
}

}  // namespace

bool FbxWriterFbx7_Impl::WriteFbxObject(FbxSelectionNode* node) {
    return WriteRecord(node, "SelectionNode", [&] {
        mContainer->FieldWriteI("SelectionNode", 100);
        WriteObjectPropertiesAndFlags(node);
        // The name is read without a check on the next line, so there has to be an object in each
        // case: a node that isn't valid stands in for its own selection.
        const FbxObject* selected = node->IsValid() ? node->GetSelectionObject() : node;
        mContainer->FieldWriteS("Node", FbxManager::PrefixName("Model::", selected->GetName()));
        mContainer->FieldWriteI("IsTheNodeInSet", node->mIsTheNodeInSet);
        // The three lists are independent of each other. A node with three selected vertices and
        // no edges or polygons gets "VertexIndexArray" with three values and neither of the other
        // two records.
        WriteIndices(*mContainer, "VertexIndexArray", node->mVertexIndexArray);
        WriteIndices(*mContainer, "EdgeIndexArray", node->mEdgeIndexArray);
        WriteIndices(*mContainer, "PolygonIndexArray", node->mPolygonIndexArray);
    });
}

// Unlike a plain collection, which has the same record name, a selection set also lists its
// members by name. Selection nodes come first, then the objects that are in the set directly; the
// prefix of the name tells the two kinds apart.
bool FbxWriterFbx7_Impl::WriteFbxObject(FbxSelectionSet* set) {
    return WriteRecord(set, "Collection", [&] {
        mContainer->FieldWriteI("Version", 100);
        WriteObjectPropertiesAndFlags(set);
        mContainer->FieldWriteI("NbMembers", set->GetMemberCount());
        FbxArray<FbxSelectionNode*> nodes;
        FbxArray<FbxObject*> objects;
        set->GetSelectionNodesAndDirectObjects(nodes, objects);
        for (const FbxSelectionNode* node : nodes)
            mContainer->FieldWriteS("Member", FbxManager::PrefixName("SelectionNode::", node->GetName()));
        for (const FbxObject* object : objects)
            mContainer->FieldWriteS("Member", FbxManager::PrefixName("Model::", object->GetName()));
    });
}

// Writes no member names, so the connections are the one place where the members of a plain
// collection can be found.
bool FbxWriterFbx7_Impl::WriteFbxObject(FbxCollection* collection) {
    return WriteRecord(collection, "Collection", [&] {
        mContainer->FieldWriteI("Version", 100);
        WriteObjectPropertiesAndFlags(collection);
    });
}

bool FbxWriterFbx7_Impl::WriteFbxObject(FbxSceneReference* reference) {
    return WriteRecord(reference, "SceneReference", [&] {
        mContainer->FieldWriteI("Version", 100);
        WriteObjectPropertiesAndFlags(reference);
    });
}

bool FbxWriterFbx7_Impl::WriteFbxObject(FbxContainer* container) {
    return WriteRecord(container, "Container", [&] {
        mContainer->FieldWriteI("Version", 100);
        WriteObjectPropertiesAndFlags(container);
        // This leaves the lambda, not the method: the record ends after the properties, and
        // WriteRecord still finishes it. Files are embedded only if the option asks for it.
        if (!GetOption("EMBEDDED", false)) return;
        const auto writeContent = [this](const FbxString& path, const FbxString& otherPath,
                                         const FbxClassId& dataHint) {
            mContainer->FieldWriteBegin("Content");
            mContainer->FieldWriteEmbeddedFile(path, otherPath, dataHint);
            mContainer->FieldWriteEnd();
        };
        // May be null. The container's own path is written even then, with an empty second path,
        // and the loop below doesn't run.
        const FbxContainerTemplate* containerTemplate = container->GetContainerTemplate();
        // A container that was read has its template where it was extracted to.
        writeContent(container->TemplatePath.Get(),
                     containerTemplate ? containerTemplate->ContainerTemplatePath.Get() : FbxString(),
                     FbxContainer::ClassId);
        // Each extending template adds a "Content" record of its own: a container whose template
        // has two of them gets three records in all. These files have a single path, which is
        // passed for both places, and the class id given as the hint sets them apart from the
        // container's own template.
        for (int i = 0; containerTemplate && i < containerTemplate->GetExtendTemplateCount(); ++i) {
            const FbxString& path = containerTemplate->GetExtendTemplatePathAt(i);
            writeContent(path, path, FbxContainerTemplate::ClassId);
        }
    });
}

}  // namespace fbxsdk
