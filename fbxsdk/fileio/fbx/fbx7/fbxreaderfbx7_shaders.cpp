// The records of what feeds shaders. The writer's side is fbxwriterfbx7_shaders.cpp.
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxreaderfbx7_impl.h"
#include "fbxsdk/shading/fbxbindingoperator.h"
#include "fbxsdk/shading/fbxbindingtable.h"

namespace fbxsdk {

bool FbxReaderFbx7_Impl::ReadBindings(FbxBindingTableBase& table) {
    ReadPropertiesAndFlags(&table);
    // A clone has those of its original already.
    if (mContainer->FieldGetInstanceCount("Entry") > 0) table.RemoveAllEntries();
    InRecords(*mContainer, "Entry", [&] {
        FbxBindingTableEntry& entry = table.AddNewEntry();
        entry.SetSource(mContainer->FieldReadS());
        entry.SetEntryType(mContainer->FieldReadS(), true);
        entry.SetDestination(mContainer->FieldReadS());
        entry.SetEntryType(mContainer->FieldReadS(), false);
    });
    return true;
}

bool FbxReaderFbx7_Impl::ReadBindingTable(FbxBindingTable* table) {
    return ReadBindings(*table);
}

bool FbxReaderFbx7_Impl::ReadBindingOperator(FbxBindingOperator* bindingOperator) {
    return ReadBindings(*bindingOperator);
}

}  // namespace fbxsdk
