// The records of shader implementations and of what feeds them. The reader's side is
// fbxreaderfbx7_shaders.cpp.
#include "fbxsdk/fileio/container/fbxio.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxwriterfbx7_impl.h"
#include "fbxsdk/shading/fbxbindingoperator.h"
#include "fbxsdk/shading/fbxbindingtable.h"
#include "fbxsdk/shading/fbximplementation.h"

namespace fbxsdk {

// Writes an implementation as a version and its properties, and binding tables and operators
// through the shared WriteBindings, which adds their entries behind the properties.
bool FbxWriterFbx7_Impl::WriteFbxObject(FbxImplementation* implementation) {
    return WriteClassRecord(implementation, "Implementation", [&] {
        mContainer->FieldWriteI("Version", 100);
        WriteObjectPropertiesAndFlags(implementation);
    });
}

bool FbxWriterFbx7_Impl::WriteFbxObject(FbxBindingTable* table) {
    return WriteBindings(*table, "BindingTable");
}

bool FbxWriterFbx7_Impl::WriteFbxObject(FbxBindingOperator* bindingOperator) {
    return WriteBindings(*bindingOperator, "BindingOperator");
}

// Both kinds of table differ in the name of their record alone, so a change to this layout reaches
// both.
bool FbxWriterFbx7_Impl::WriteBindings(FbxBindingTableBase& table, const char* recordName) {
    return WriteClassRecord(&table, recordName, [&] {
        mContainer->FieldWriteI("Version", 100);
        WriteObjectPropertiesAndFlags(&table);
        for (std::size_t i = 0; i < table.GetEntryCount(); ++i) {
            const FbxBindingTableEntry& entry = table.GetEntry(i);
            // The four texts are the source, its type, the destination and its type. They have no
            // names of their own, so their order must stay.
            mContainer->FieldWriteBegin("Entry");
            mContainer->FieldWriteS(entry.GetSource());
            // The argument picks the side: true asks for the source's type, false for the
            // destination's.
            mContainer->FieldWriteS(entry.GetEntryType(true));
            mContainer->FieldWriteS(entry.GetDestination());
            mContainer->FieldWriteS(entry.GetEntryType(false));
            mContainer->FieldWriteEnd();
        }
    });
}

}  // namespace fbxsdk
