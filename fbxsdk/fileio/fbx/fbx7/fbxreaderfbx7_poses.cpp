// What fills bind and rest poses. The writer's side is fbxwriterfbx7_poses.cpp.
#include "fbxsdk/document/fbxpose.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxreaderfbx7_impl.h"
#include "fbxsdk/nodes/fbxnode.h"

namespace fbxsdk {

bool FbxReaderFbx7_Impl::ReadPose(FbxPose* pose) {
    ReadPropertiesAndFlags(pose);
    const auto readNode = [&] {
        FbxObject* node = nullptr;
        InRecord(*mContainer, "Node", [&] { node = ReadObjectLink(); });
        const FbxMatrix matrix = ReadMatrix("Matrix");
        const bool isLocal = pose->IsRestPose() && mContainer->FieldReadI("Local") != 0;
        if (node && node->Is<FbxNode>()) pose->Add(static_cast<FbxNode*>(node), matrix, isLocal);
    };
    // The file's number of nodes may be anything: the records tell.
    InRecords(*mContainer, "PoseNode", [&] { InBlock(*mContainer, readNode); });
    return true;
}

}  // namespace fbxsdk
