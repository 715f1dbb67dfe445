// The small objects of a scene, and the collector of its nodes.
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/document/fbxenvironment.h"
#include "fbxsdk/document/fbxobjectscontainer.h"
#include "fbxsdk/document/fbxscenereference.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/nodes/fbxnull.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "tests/support/managertest.h"

namespace fbxsdk {
namespace {

using SceneObjectsTest = ManagerTest;

TEST_F(SceneObjectsTest, AnEnvironmentLightsWhenItIsToldTo) {
    FbxEnvironment* environment = FbxEnvironment::Create(mManager, "environment");
    EXPECT_FALSE(environment->ProvidesLighting());
    FbxProperty::Create(environment, FbxBoolDT, "ProvidesLighting").Set(true);
    EXPECT_TRUE(environment->ProvidesLighting());
}

TEST_F(SceneObjectsTest, ASceneReferenceStartsUnloaded) {
    FbxSceneReference* reference = FbxSceneReference::Create(mManager, "reference");
    EXPECT_EQ(reference->GetFlatPropertyCount(), 10);
    EXPECT_STREQ(reference->ReferenceFilePath.Get(), "");
    EXPECT_FALSE(reference->IsLoaded.Get());
}

TEST_F(SceneObjectsTest, TheCollectorGoesAsDeepAsAsked) {
    FbxScene* scene = NewScene();
    FbxNode* root = scene->GetRootNode();
    const auto add = [&](FbxNode* parent, const char* name) {
        FbxNode* node = FbxNode::Create(scene, name);
        parent->AddChild(node);
        return node;
    };
    FbxNode* a = add(root, "a");
    FbxNode* a1 = add(a, "a1");
    FbxNode* a11 = add(a1, "a11");
    FbxNode* b = add(root, "b");
    add(b, "b1");
    b->SetNodeAttribute(FbxNull::Create(scene, ""));

    FbxObjectsContainer::ExcludedTypes none, nulls;
    nulls.Add(FbxNodeAttribute::eNull);
    const auto collect = [&](FbxObjectsContainer::EDepth depth,
                             const FbxObjectsContainer::ExcludedTypes& excluded) {
        FbxObjectsContainer container;
        container.ExtractSceneObjects(scene, depth, excluded);
        return std::vector<FbxNode*>(container.mNodes.begin(), container.mNodes.end());
    };
    EXPECT_EQ(collect(FbxObjectsContainer::eChildOnly, none), (std::vector{a, b}));
    EXPECT_EQ(collect(FbxObjectsContainer::eChildAndSubChild, nulls), (std::vector{a, a1, a11}));
    a11->SetTransformationInheritType(FbxTransform::eInheritWithoutParentLocalScale);
    EXPECT_EQ(collect(FbxObjectsContainer::eSubChildWithNoScaleInherit, none), std::vector{a11});
}

TEST_F(SceneObjectsTest, TheCollectorFindsOneCurveNodeForEachStack) {
    FbxScene* scene = NewScene();
    FbxNode* node = FbxNode::Create(scene, "node");
    scene->GetRootNode()->AddChild(node);
    for (const char* name : {"Walk", "Run"}) {
        scene->CreateAnimStack(name);
    }
    for (int i = 0; i < 2; ++i) {
        node->LclTranslation.GetCurveNode(scene->GetMember<FbxAnimStack>(i), true);
    }
    FbxObjectsContainer container;
    container.ExtractSceneObjects(scene, FbxObjectsContainer::eChildOnly, {});
    EXPECT_EQ(container.mTranslationCurveNodes.GetCount(), 2);
    EXPECT_EQ(container.mRotationCurveNodes.GetCount(), 0);
}

}  // namespace
}  // namespace fbxsdk
