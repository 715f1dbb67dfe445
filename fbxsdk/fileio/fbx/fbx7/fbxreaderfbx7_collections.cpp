// What fills selection nodes and containers. The writer's side is fbxwriterfbx7_collections.cpp.
#include "fbxsdk/base/fbxpathutils.h"
#include "fbxsdk/base/fbxscopeguard.h"
#include "fbxsdk/document/fbxcontainer.h"
#include "fbxsdk/document/fbxcontainertemplate.h"
#include "fbxsdk/document/fbxselectionnode.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxreaderfbx7_impl.h"

namespace fbxsdk {

namespace {

// The record's own count sizes the array before the numbers are read straight into it. If that
// read fails the array ends up empty, not half filled. Without the record it keeps what it had.
void ReadIndices(FbxIO& container, const char* name, FbxArray<int>& indices) {
    InRecord(container, name, [&] {
        const int count = container.FieldReadGetNumberCount<int>();
        indices.Resize(count);
        if (!container.FieldReadNumbers(indices.GetArray(), count)) indices.Clear();
    });
}

}  // namespace

bool FbxReaderFbx7_Impl::ReadSelectionNode(FbxSelectionNode* node) {
    ReadPropertiesAndFlags(node);
    node->mIsTheNodeInSet = mContainer->FieldReadB("IsTheNodeInSet");
    ReadIndices(*mContainer, "VertexIndexArray", node->mVertexIndexArray);
    ReadIndices(*mContainer, "EdgeIndexArray", node->mEdgeIndexArray);
    ReadIndices(*mContainer, "PolygonIndexArray", node->mPolygonIndexArray);
    return true;
}

bool FbxReaderFbx7_Impl::ReadContainer(FbxContainer* container) {
    ReadPropertiesAndFlags(container);
    FbxContainerTemplate* containerTemplate = container->GetContainerTemplate();
    FbxString path;
    // The order of the tests matters: the last one writes a file, so it runs only for a container
    // with a template and with extraction switched on. Leaving here still counts as success,
    // because the properties have been read.
    if (!containerTemplate || !GetOption("ExtractEmbeddedData", true) ||
        !ReadContainerContent(container->TemplateName.Get(), path))
        return true;
    containerTemplate->ContainerTemplatePath.Set(path);
    FbxArray<FbxString*> extendTemplates;
    // The names that parsing puts into the array belong to this method. The guard is declared
    // after the array, so it deletes them while the array still exists.
    const FbxScopeGuard deleteNames([&] {
        for (FbxString* name : extendTemplates)
            FbxDelete(name);
    });
    // Parsing needs the file that was extracted just before, and yields the names of the further
    // templates whose contents follow.
    containerTemplate->ParseTemplateFile(path, extendTemplates);
    containerTemplate->ClearExtendTemplatePath();
    for (const FbxString* name : extendTemplates) {
        // Each call takes the next "Content" record, so names and records pair up by order. A
        // template that isn't extracted adds no path, and the loop goes on with the next name.
        if (ReadContainerContent(*name, path)) containerTemplate->AddExtendTemplatePath(path);
    }
    return true;
}

bool FbxReaderFbx7_Impl::ReadContainerContent(const FbxString& templateName, FbxString& path) {
    bool isExtracted = false;
    InRecord(*mContainer, "Content", [&] {
        // The file says where to: nowhere when the name could lead out of the media folder.
        const FbxString folder = mContainer->GetContainerTemplateDirectory(templateName, true);
        // The record is used up all the same, which keeps the following names in step with their
        // records.
        if (folder.IsEmpty()) return;
        const int dot = templateName.ReverseFind('.');
        // Only the part after the last dot names the file: "Lib.Arm" gives "Arm.template". Without
        // a dot the position is -1, so the text from 0 on, the whole name, is taken.
        const FbxString fileName = templateName.Mid(dot + 1) + ".template";
        FbxString relativePath = path = fileName;
        isExtracted =
            mContainer->FieldReadEmbeddedFile(path, relativePath, folder, nullptr, FbxContainer::ClassId);
        // A callback that keeps the content changes nothing here.
        if (path == fileName) path = FbxPathUtils::Bind(folder, fileName);
    });
    return isExtracted;
}

}  // namespace fbxsdk
