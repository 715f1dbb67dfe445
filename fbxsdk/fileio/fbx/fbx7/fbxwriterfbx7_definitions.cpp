// The "Definitions" section: how many objects of which type the file holds, and for most types a template
// with the default value of every property. Objects leave out what equals their class's defaults.
#include "fbxsdk/base/fbxscopeguard.h"
#include "fbxsdk/document/fbxdocumentinfo.h"
#include "fbxsdk/document/fbxglobalsettings.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxwriterfbx7_impl.h"
#include "fbxsdk/fileio/fbx/fbx7tokens.h"
#include "fbxsdk/fileio/fbx/kreferencedepth.h"
#include "fbxsdk/fileio/fbxprogress.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxmanager.h"
#include "fbxsdk/objects/fbxpropertywalk.h"
#include "fbxsdk/rigging/fbxcharacter.h"

namespace fbxsdk {

// Counts the objects to be written, by type, and writes these counts as the Definitions section,
// with default property values for the types that get a template. WriteObjectDefinition runs the
// steps: BuildObjectDefinition fills mDefinitions, SetObjectWriteSupport marks the entries that
// get a template, and the loop that writes reads both. The table has to be complete before the
// first field goes out, because the total stands ahead of the entries.
void FbxWriterFbx7_Impl::BuildObjectDefinition(FbxDocument* document) {
    mDefinitions.Clear();
    mClassDefaults.clear();
    mClassKinds.clear();
    // Those of scenes inside it have records.
    const FbxObject* root =
        document->Is<FbxScene>() ? static_cast<FbxScene*>(document)->GetRootNode() : nullptr;
    for (FbxDocument* visited : GetDocumentHierarchy(document)) {
        for (const FbxObject* object : GetMembers(visited).mObjects) {
            // For a document that is no scene, root is null and the first test drops nothing.
            // Nested documents aren't counted; WriteDocumentsSection describes them.
            if (object == root || !IsWritten(object) || object->Is<FbxDocument>()) continue;
            if (object->Is<FbxCharacter>()) {
                mDefinitions.AddObject("Character", object->GetRuntimeClassId(), object->IsRuntimePlug());
            } else {
                mDefinitions.AddObject(object);
            }
        }
    }
}

void FbxWriterFbx7_Impl::SetObjectWriteSupport() {
    mClassDefaults.clear();
    for (int i = 0; i < mDefinitions.GetDefinitionCount(); ++i) {
        KTypeDefinitionInfo& definition = *mDefinitions.GetDefinition(i);
        const FbxClassId& classId = definition.mClassId;
        // Is also matches derived classes, so a scene's class falls under the FbxDocument test. An
        // entry without a template still gets its count.
        definition.mHasTemplate = !classId.Is(FbxDocumentInfo::ClassId) &&
                                  !classId.Is(FbxGlobalSettings::ClassId) &&
                                  !classId.Is(FbxDocument::ClassId);
    }
}

void FbxWriterFbx7_Impl::WriteObjectDefinition(FbxDocument* document) {
    if (!document) return;
    BuildObjectDefinition(document);
    if (mProgress) mProgress->SetTotal(static_cast<float>(mDefinitions.GetObjectCount()));
    SetObjectWriteSupport();
    mProgressPaused = true;
    // Write has set the pause already for the earlier sections. The guard ends it when this method
    // returns, in time for the object records that the total counts.
    const FbxScopeGuard resumeProgress([this] { mProgressPaused = false; });

    const int pluginCount = mManager.GetPluginCount();
    WriteSectionComments(" Object definitions");
    const auto writeType = [this](const char* name, int count, const FbxClassId& templateClass) {
        WriteBlock(*mContainer, "ObjectType", name, [&] {
            mContainer->FieldWriteI("Count", count);
            WritePropertyTemplate(templateClass);
        });
    };
    WriteBlock(*mContainer, "Definitions", [&] {
        mContainer->FieldWriteI("Version", 100);
        // Plugins add one entry, however many there are: 40 objects and 3 plugins give 41 here,
        // and a PluginParameters entry with a Count of 3.
        mContainer->FieldWriteI("Count", mDefinitions.GetObjectCount() + (pluginCount > 0 ? 1 : 0));
        for (int i = 0; i < mDefinitions.GetDefinitionCount(); ++i) {
            const KTypeDefinitionInfo& definition = *mDefinitions.GetDefinition(i);
            // An empty class id asks for an entry without a template.
            writeType(definition.mName, definition.mCount,
                      definition.mHasTemplate ? definition.mClassId : FbxClassId());
        }
        if (pluginCount > 0) writeType("PluginParameters", pluginCount, FbxClassId());
    });
}

void FbxWriterFbx7_Impl::WritePropertyTemplate(const FbxClassId& classId) {
    const FbxPropertyHandle* defaults = classId.GetRootClassDefaultPropertyHandle();
    // A class without a default handle gets an invalid root, which has no descendants and so
    // leaves by the return below.
    const FbxProperty root = defaults ? FbxProperty(*defaults) : FbxProperty();
    const FbxProperty first = root.GetFirstDescendent();
    // Tested before the block is opened, so that no empty PropertyTemplate is left behind. If the
    // first property is not savable, the whole template is dropped.
    if (!first.IsValid() || first.GetFlag(FbxPropertyFlags::eNotSavable)) return;
    const auto writeProperties = [&] {
        for (FbxProperty property : FbxPropertiesBelow(root))
            WriteProperty(property);
    };
    WriteBlock(*mContainer, "PropertyTemplate", classId.GetName(),
               [&] { WriteBlock(*mContainer, kFbx7Properties, writeProperties); });
}

}  // namespace fbxsdk
