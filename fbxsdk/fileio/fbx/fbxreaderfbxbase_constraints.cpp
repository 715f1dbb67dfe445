// What fills constraints, and bind and rest poses.
#include <string_view>

#include "fbxsdk/document/fbxpose.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbxreaderfbxbase.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxpropertywalk.h"
#include "fbxsdk/rigging/fbxconstraint.h"

namespace fbxsdk {

// Runs after the properties are read, since it walks those the constraint already has. Each
// property ending in ".Offset R" takes one "Offset" record, so records and properties pair up by
// order, not by name.
void FbxReaderFbxBase::ReadOlderOffsets(FbxConstraint& constraint) {
    constexpr std::string_view kSuffix = ".Offset R";
    const FbxProperty& root = constraint.RootProperty;
    // The three numbers are read even when the property is invalid, so that a missing one does not
    // shift what is read after it.
    const auto readInto = [&](FbxProperty property) {
        FbxDouble3 offset;
        mContainer->FieldRead3D(offset.Buffer());
        if (property.IsValid()) property.Set(offset);
    };
    for (const FbxProperty rotation : FbxPropertiesBelow(root)) {
        const FbxString name = rotation.GetName();
        if (!std::string_view(name).ends_with(kSuffix)) continue;
        const bool isRead = InRecord(*mContainer, "Offset", [&] {
            readInto(rotation);
            // The translation follows the rotation in the same record. "Cube.Offset R" loses its
            // last letter and gains "T", which gives "Cube.Offset T".
            readInto(root.Find(name.Left(name.GetLen() - 1) + "T"));
        });
        if (!isRead) return;
    }
}

// With the option off, this returns false before anything is read.
bool FbxReaderFbxBase::ReadConstraint(FbxConstraint& constraint) {
    if (!GetOption("Constraint", true)) return false;
    ReadPropertiesAndFlags(&constraint);
    constexpr int kVersionWithOffsets = 101;
    if (constraint.GetConstraintType() == FbxConstraint::eParent &&
        mContainer->FieldReadI("Version") == kVersionWithOffsets)
        ReadOlderOffsets(constraint);
    return true;
}

void FbxReaderFbxBase::ReadPose(FbxPose& pose) {
    ReadPropertiesAndFlags(&pose);
    const auto readNode = [&] {
        FbxObject* node = nullptr;
        // Without this record the node stays null, and the entry is left out of the pose below.
        InRecord(*mContainer, "Node", [&] { node = ReadObjectLink(); });
        const FbxMatrix matrix = ReadMatrix("Matrix");
        const bool isLocal = pose.IsRestPose() && mContainer->FieldReadI("Local") != 0;
        if (node && node->Is<FbxNode>()) pose.Add(static_cast<FbxNode*>(node), matrix, isLocal);
    };
    // The file's number of nodes may be anything: the records tell.
    InRecords(*mContainer, "PoseNode", [&] { InBlock(*mContainer, readNode); });
}

}  // namespace fbxsdk
