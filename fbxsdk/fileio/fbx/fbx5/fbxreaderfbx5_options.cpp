// What the importer asks a file for before it is read.
#include "fbxsdk/document/fbxdocumentinfo.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx5/fbxreaderfbx5_impl.h"
#include "fbxsdk/fileio/fbxiosettings.h"

namespace fbxsdk {

// The version number alone can't settle the layout, because 5800 occurs in both. Anything below
// 5800 counts as older, and 5800 itself only when it has no "Definitions" record: 5700 gives true,
// 5800 with definitions gives false.
void FbxReaderFbx5_Impl::SetIsBeforeVersion6WithMainSection() {
    // The last version of the flat layout, and the first one of the other.
    constexpr int kMixedVersion = 5800;
    const int version = mContainer->GetFileVersionNumber();
    const bool hasDefinitions = mContainer->FieldGetInstanceCount("Definitions") > 0;
    mContainer->SetIsBeforeVersion6(version < kMixedVersion || (version == kMixedVersion && !hasDefinitions));
}

void FbxReaderFbx5_Impl::ReadOptionsInMainSection() {
    FbxReaderFbxBase::ReadOptionsInMainSection();
    int constraints = 0, clips = 0;
    const auto countConstraints = [&] {
        // Runs inside each "Group" record, so the sum covers the constraints of all groups.
        InBlock(*mContainer, [&] { constraints += mContainer->FieldGetInstanceCount("Constraint"); });
    };
    const auto countClip = [&] {
        // The comparison adds 1 for a clip and 0 for other types of video.
        InBlock(*mContainer, [&] { clips += FbxString(mContainer->FieldReadS("Type")) == "Clip"; });
    };
    InBlock(*mContainer, "Constraints", [&] { InRecords(*mContainer, "Group", countConstraints); });
    InBlock(*mContainer, "Media",
            [&] { InBlock(*mContainer, "Video", [&] { InRecords(*mContainer, "Video", countClip); }); });
    if (mIOSettings) {
        mIOSettings->SetIntProp(CountOption("Character"), mContainer->FieldGetInstanceCount("CHARACTER"));
        mIOSettings->SetIntProp(CountOption("Actor"), mContainer->FieldGetInstanceCount("ACTOR"));
        mIOSettings->SetIntProp(CountOption("Constraint"), constraints);
        mIOSettings->SetIntProp(CountOption("Media"), clips);
    }
    // The earlier copy is destroyed before the new one takes its place. Without this block in the
    // file, the earlier copy stays.
    InBlock(*mContainer, "SceneGenericPersistence", [&] {
        if (mSceneInfoCopy) mSceneInfoCopy->Destroy();
        mSceneInfoCopy = ReadDocumentInfo();
    });
    // The lookups above have moved through the fields, so later reads start again from the first
    // one.
    mContainer->FieldReadResetPosition();
}

}  // namespace fbxsdk
