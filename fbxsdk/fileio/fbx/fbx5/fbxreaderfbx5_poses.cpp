// Constraints, and the "Pose" records: bind and rest poses, and those of characters, which hold a scene of
// their own. The writer's side is fbxwriterfbx5_poses.cpp.
#include <algorithm>

#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx5/fbxreaderfbx5_impl.h"
#include "fbxsdk/fileio/fbx/fbxcharacterrecords.h"
#include "fbxsdk/rigging/fbxcharacterpose.h"
#include "fbxsdk/rigging/fbxconstraintparent.h"

namespace fbxsdk {

// Keeps the offsets aside until PlaceConstraintSources can match them with connected sources. The
// cast isn't checked, so callers must pass an FbxConstraintParent.
void FbxReaderFbx5_Impl::ReadOlderOffsets(FbxConstraint& constraint) {
    std::vector<SourceOffset> offsets;
    InRecords(*mContainer, "Offset", [&] {
        // The order in the file is the only link between an offset and its source, so nothing may
        // be skipped or sorted here.
        SourceOffset& offset = offsets.emplace_back();
        mContainer->FieldRead3D(offset.mRotation.Buffer());
        mContainer->FieldRead3D(offset.mTranslation.Buffer());
    });
    mSourceOffsets.emplace_back(static_cast<FbxConstraintParent*>(&constraint), std::move(offsets));
}

// Needs the sources to be connected already, and pairs them with the stored offsets by index.
void FbxReaderFbx5_Impl::PlaceConstraintSources() {
    for (const auto& [constraint, offsets] : mSourceOffsets) {
        const std::vector<FbxObject*> sources = constraint->Source.GetSrcObjects<FbxObject>();
        // The shorter list ends the pairing: with three sources and two offsets, the third source
        // is left as it is.
        for (std::size_t i = 0; i < std::min(sources.size(), offsets.size()); ++i) {
            // It is a source already, but without the properties.
            constraint->AddConstraintSource(sources[i]);
            constraint->SetRotationOffset(sources[i], offsets[i].mRotation);
            constraint->SetTranslationOffset(sources[i], offsets[i].mTranslation);
        }
    }
}

void FbxReaderFbx5_Impl::ReadPoses(FbxScene& scene, bool withCharacterPoses) {
    InRecords(*mContainer, "Pose", [&] {
        const FbxString name = FbxObject::StripPrefix(mContainer->FieldReadS());
        InBlock(*mContainer, [&] {
            const FbxString type = mContainer->FieldReadS("Type");
            // Only the type "CharacterPose" depends on the flag; other poses are read either way.
            if (type != "CharacterPose" || withCharacterPoses) ReadObject(scene, "Pose", type, name, name);
        });
    });
}

// The result stays false when there is no "PoseScene" block, and otherwise is what
// ReadOldPoseScene returns.
bool FbxReaderFbx5_Impl::ReadCharacterPose(FbxCharacterPose& pose) {
    bool isRead = false;
    InBlock(*mContainer, "PoseScene",
            [&] { isRead = ReadOldPoseScene(*mContainer, *pose.GetPoseScene(), mIOSettings); });
    return isRead;
}

}  // namespace fbxsdk
