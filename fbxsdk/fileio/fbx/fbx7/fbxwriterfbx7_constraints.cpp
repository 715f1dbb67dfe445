// The records of constraints. What they constrain, and by what, are connections. The reader's side is
// fbxreaderfbxbase_constraints.cpp.
#include "fbxsdk/fileio/container/fbxio.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxwriterfbx7_impl.h"
#include "fbxsdk/rigging/fbxconstraint.h"

namespace fbxsdk {

bool FbxWriterFbx7_Impl::WriteFbxObject(FbxConstraint* constraint) {
    return WriteRecord(constraint, "Constraint", [&] {
        mContainer->FieldWriteS("Type", constraint->GetTypeName());
        mContainer->FieldWriteI("MultiLayer", 0);
        WriteObjectPropertiesAndFlags(constraint);
    });
}

}  // namespace fbxsdk
