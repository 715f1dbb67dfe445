// What fills constraints. The writer's side is fbxwriterfbx7_constraints.cpp.
#include <string_view>

#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxreaderfbx7_impl.h"
#include "fbxsdk/rigging/fbxconstraint.h"

namespace fbxsdk {

namespace {

// The version of older parent constraints, which keep their first source's offsets in a record.
constexpr int kVersionWithOffset = 101;

// Takes the first descendant with the suffix, which belongs to the first source. Without one there
// is nothing to hold the offsets, and the record isn't read.
void ReadOlderOffset(FbxIO& container, FbxConstraint& constraint) {
    constexpr std::string_view kSuffix = ".Offset R";
    const FbxProperty& root = constraint.RootProperty;
    FbxProperty rotation = root.GetFirstDescendent();
    while (rotation.IsValid() && !std::string_view(rotation.GetName()).ends_with(kSuffix))
        rotation = root.GetNextDescendent(rotation);
    if (!rotation.IsValid()) return;
    InRecord(container, "Offset", [&] {
        const auto readInto = [&](FbxProperty property) {
            FbxDouble3 offset;
            container.FieldRead3D(offset.Buffer());
            if (property.IsValid()) property.Set(offset);
        };
        // The rotation is stored before the translation, so the two calls can't be swapped.
        readInto(rotation);
        const FbxString name = rotation.GetName();
        // Swapping the last letter gives the partner's name: "Arm.Offset R" becomes "Arm.Offset
        // T".
        readInto(root.Find(name.Left(name.GetLen() - 1) + "T"));
    });
}

}  // namespace

bool FbxReaderFbx7_Impl::ReadConstraint(FbxConstraint* constraint) {
    // False here means that the caller's options leave constraints out; nothing of the record has
    // been read by then.
    if (!GetOption("Constraint", true)) return false;
    ReadPropertiesAndFlags(constraint);
    // Has to follow the properties: the search needs the offset properties to exist, and the
    // values of the record then replace theirs.
    if (constraint->GetConstraintType() == FbxConstraint::eParent &&
        mContainer->FieldReadI("Version") == kVersionWithOffset)
        ReadOlderOffset(*mContainer, *constraint);
    return true;
}

}  // namespace fbxsdk
