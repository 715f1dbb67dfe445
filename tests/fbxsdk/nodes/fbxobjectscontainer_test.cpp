/*
 * Builds small scenes and checks what the container gathers from them. The first test compares the
 * collected nodes, in order, for three depths and an excluded attribute type; the second counts
 * the curve nodes that animated properties have in the scene's stacks.
 */
#include "fbxsdk/nodes/fbxobjectscontainer.h"

#include <vector>

#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/nodes/fbxnull.h"
#include "tests/support/scenetest.h"

namespace fbxsdk {
namespace {

using FbxObjectsContainerTest = SceneTest;

TEST_F(FbxObjectsContainerTest, GoesAsDeepAsAsked) {
    FbxNode* a = NewNode("a", mScene->GetRootNode());
    FbxNode* a1 = NewNode("a1", a);
    FbxNode* a11 = NewNode("a11", a1);
    FbxNode* b = NewNode("b", mScene->GetRootNode());
    NewNode("b1", b);
    b->SetNodeAttribute(FbxNull::Create(mScene, ""));

    FbxObjectsContainer::ExcludedTypes none, nulls;
    nulls.Add(FbxNodeAttribute::eNull);
    const auto collect = [&](FbxObjectsContainer::EDepth depth,
                             const FbxObjectsContainer::ExcludedTypes& excluded) {
        FbxObjectsContainer container;
        container.ExtractSceneObjects(mScene, depth, excluded);
        return std::vector<FbxNode*>(container.mNodes.begin(), container.mNodes.end());
    };
    EXPECT_EQ(collect(FbxObjectsContainer::eChildOnly, none), (std::vector{a, b}));
    // Leaving out b for its null attribute also leaves out b1, which has no attribute of its own:
    // an excluded node takes its subtree with it.
    EXPECT_EQ(collect(FbxObjectsContainer::eChildAndSubChild, nulls), (std::vector{a, a1, a11}));
    // Only a11 gets this inherit type, so the last depth must pass over a and a1 on its way down
    // and still reach it.
    a11->SetTransformationInheritType(FbxTransform::eInheritWithoutParentLocalScale);
    EXPECT_EQ(collect(FbxObjectsContainer::eSubChildWithNoScaleInherit, none), std::vector{a11});
}

TEST_F(FbxObjectsContainerTest, FindsOneCurveNodeForEachStack) {
    FbxNode* node = NewNode("node", mScene->GetRootNode());
    for (const char* name : {"Walk", "Run"}) {
        mScene->CreateAnimStack(name);
    }
    // Passing true creates the curve node, so translation has one in each of the two stacks while
    // rotation has none.
    for (int i = 0; i < 2; ++i) {
        node->LclTranslation.GetCurveNode(mScene->GetMember<FbxAnimStack>(i), true);
    }
    FbxObjectsContainer container;
    container.ExtractSceneObjects(mScene, FbxObjectsContainer::eChildOnly, {});
    EXPECT_EQ(container.mTranslationCurveNodes.GetCount(), 2);
    EXPECT_EQ(container.mRotationCurveNodes.GetCount(), 0);
}

}  // namespace
}  // namespace fbxsdk
