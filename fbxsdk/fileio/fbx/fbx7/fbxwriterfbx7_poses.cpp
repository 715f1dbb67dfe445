// The records of bind and rest poses. The reader's side is fbxreaderfbxbase_constraints.cpp.
#include <vector>

#include "fbxsdk/document/fbxpose.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxwriterfbx7_impl.h"
#include "fbxsdk/fileio/fbx/fbxgeometryrecords.h"
#include "fbxsdk/nodes/fbxnode.h"

namespace fbxsdk {

bool FbxWriterFbx7_Impl::WriteFbxObject(FbxPose* pose) {
    return WriteRecord(pose, "Pose", [&] {
        mContainer->FieldWriteS("Type", pose->GetTypeName());
        mContainer->FieldWriteI("Version", 100);
        WriteObjectPropertiesAndFlags(pose);
        WritePose(*pose);
    });
}

void FbxWriterFbx7_Impl::WritePose(const FbxPose& pose) {
    // A node that is gone, or isn't in the file, would read as the root node or as none.
    std::vector<int> items;
    for (int i = 0; i < pose.GetCount(); ++i) {
        if (IsWritten(pose.GetNode(i))) items.push_back(i);
    }
    mContainer->FieldWriteI("NbPoseNodes", static_cast<int>(items.size()));
    for (const int i : items) {
        WriteBlock(*mContainer, "PoseNode", [&] {
            mContainer->FieldWriteLL("Node", GetObjectId(pose.GetNode(i)));
            FbxGeometryRecords(*mContainer).WriteMatrix("Matrix", pose.GetMatrix(i));
            if (pose.IsRestPose()) mContainer->FieldWriteI("Local", pose.IsLocalMatrix(i));
        });
    }
}

}  // namespace fbxsdk
