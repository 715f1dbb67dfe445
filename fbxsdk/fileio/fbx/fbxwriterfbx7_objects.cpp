// The "Objects" section: which objects it holds, in which order, and how each of their records begins.
#include "fbxsdk/document/fbxglobalsettings.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxio.h"
#include "fbxsdk/fileio/fbx/fbxwriterfbx7.h"
#include "fbxsdk/fileio/fbx/fbxwriterfbx7_impl.h"
#include "fbxsdk/nodes/fbxgenericnode.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/nodes/fbxnodeattribute.h"

namespace fbxsdk {

// A scene gets what the plug-ins write first, then its node attributes unless the "Model" option
// is off, its nodes and its generic nodes; another document gets just attributes and nodes.
// Animation follows in both cases. The begin and end calls stand outside the checks for
// cancelling, so a cancelled export still closes the block that it opened.
void FbxWriterFbx7_Impl::WriteObjectProperties(FbxDocument& document) {
    WriteSectionComments(" Object properties");
    mContainer->FieldWriteBegin("Objects");
    mContainer->FieldWriteBlockBegin();
    FbxScene* scene = document.Is<FbxScene>() ? static_cast<FbxScene*>(&document) : nullptr;
    // Once the user cancels, each of these writes nothing more.
    if (scene) {
        if (!mCancelled) mWriter.PluginsWrite(*mContainer, true);
        if (GetOption("Model", true)) WriteFbxObjects<FbxNodeAttribute>(scene, nullptr);
        if (!mCancelled && scene->GetRootNode()) WriteNodes(scene, false);
        WriteFbxObjects<FbxGenericNode>(scene, nullptr);
    } else {
        WriteFbxObjects<FbxNodeAttribute>(&document, nullptr);
        WriteFbxObjects<FbxNode>(&document, nullptr);
    }
    if (!mCancelled) WriteAnimObjects(&document);
    if (!mCancelled && scene && HasSettingsInObjects()) WriteGlobalSettings(&document);
    mContainer->FieldWriteBlockEnd();
    mContainer->FieldWriteEnd();
}

// Begins an object's record and leaves it open for the caller to fill and end. After false nothing
// has been written, so there is nothing to end.
bool FbxWriterFbx7_Impl::WriteObjectHeaderAndReferenceIfAny(FbxObject* object, const char* recordName,
                                                            const char* subType) {
    if (!recordName || !subType) return false;
    FbxString referenceName;
    const FbxObject* reference = object->GetReferenceTo();
    // The reference is looked up before the first write: without a table, or without a name in it,
    // the object is left out whole.
    if (reference && !(mReferences && mReferences->GetReferenceName(reference, referenceName))) return false;

    mContainer->FieldWriteBegin(recordName);
    mContainer->FieldWriteLL(GetObjectId(object));
    mContainer->FieldWriteS(object->GetNameWithNameSpacePrefix());
    mContainer->FieldWriteS(subType);
    if (reference) {
        mContainer->FieldWriteS("ReferenceTo");
        mContainer->FieldWriteS(referenceName);
    }
    const FbxDocument* document = object->GetDocument();
    // Each optional pair starts with its own tag. An object that has both gives id, name,
    // sub-type, "ReferenceTo", reference name, "Doc", document id.
    if (document != mDocument) {
        mContainer->FieldWriteS("Doc");
        mContainer->FieldWriteLL(GetObjectId(document));
    }
    return true;
}

bool FbxWriterFbx7_Impl::WriteObjectHeaderAndReferenceIfAny(FbxObject* object, const char* recordName) {
    return WriteObjectHeaderAndReferenceIfAny(object, recordName, object->GetTypeName());
}

}  // namespace fbxsdk
