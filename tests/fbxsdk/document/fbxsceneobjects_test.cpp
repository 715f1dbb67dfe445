// The small objects of a scene.
#include "fbxsdk/document/fbxenvironment.h"
#include "fbxsdk/document/fbxscenereference.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "tests/support/managertest.h"

namespace fbxsdk {
namespace {

using SceneObjectsTest = ManagerTest;

TEST_F(SceneObjectsTest, AnEnvironmentLightsWhenItIsToldTo) {
    FbxEnvironment* environment = FbxEnvironment::Create(mManager, "environment");
    EXPECT_FALSE(environment->ProvidesLighting());
    // The property is made by name after the first query, so the second answer shows that
    // ProvidesLighting looks at the property when called and keeps no earlier result.
    FbxProperty::Create(environment, FbxBoolDT, "ProvidesLighting").Set(true);
    EXPECT_TRUE(environment->ProvidesLighting());
}

TEST_F(SceneObjectsTest, ASceneReferenceStartsUnloaded) {
    FbxSceneReference* reference = FbxSceneReference::Create(mManager, "reference");
    // The number pins the whole set of properties of a new reference, so adding or dropping one in
    // the class fails here.
    EXPECT_EQ(reference->GetFlatPropertyCount(), 10);
    EXPECT_STREQ(reference->ReferenceFilePath.Get(), "");
    EXPECT_FALSE(reference->IsLoaded.Get());
}

}  // namespace
}  // namespace fbxsdk
