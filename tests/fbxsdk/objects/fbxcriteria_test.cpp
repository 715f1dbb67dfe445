/*
 * Checks criteria, which wrap a query that accepts or rejects a property. Equal criteria share one
 * cached query, so the tests compare query pointers. An object is tested through its root
 * property, which counts as the object itself and not as a property.
 */
#include "fbxsdk/objects/fbxcriteria.h"

#include <gtest/gtest.h>

#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/nodes/fbxskeleton.h"
#include "fbxsdk/objects/fbxquery.h"
#include "tests/support/managertest.h"

namespace fbxsdk {
namespace {

using FbxCriteriaTest = ManagerTest;

bool Passes(const FbxCriteria& criteria, const FbxProperty& property) {
    return criteria.GetQuery()->IsValid(property);
}

TEST_F(FbxCriteriaTest, EachQuestionHasOneQuery) {
    const FbxCriteria node = FbxCriteria::ObjectType(FbxNode::ClassId);
    const FbxCriteria property = FbxCriteria::IsProperty();
    EXPECT_EQ(FbxCriteria::ObjectType(FbxNode::ClassId).GetQuery(), node.GetQuery());
    EXPECT_NE(FbxCriteria::ObjectTypeStrict(FbxNode::ClassId).GetQuery(), node.GetQuery());
    EXPECT_EQ((node && property).GetQuery(), (node && property).GetQuery());
    // The order of the operands is part of a query's identity, even though both orders accept the
    // same properties.
    EXPECT_NE((node && property).GetQuery(), (property && node).GetQuery());
    EXPECT_NE((node && property).GetQuery(), (node || property).GetQuery());
    EXPECT_EQ((!node).GetQuery(), (!node).GetQuery());
}

TEST_F(FbxCriteriaTest, PassesObjectsByClass) {
    const FbxSkeleton* skeleton = FbxSkeleton::Create(mManager, "");
    const FbxProperty& root = skeleton->RootProperty;
    const FbxCriteria attributes = FbxCriteria::ObjectType(FbxNodeAttribute::ClassId);
    const FbxCriteria nodes = FbxCriteria::ObjectType(FbxNode::ClassId);
    EXPECT_TRUE(Passes(attributes, root));
    // A skeleton is a node attribute by inheritance only, so the strict form rejects it and the
    // plain form accepts it.
    EXPECT_FALSE(Passes(FbxCriteria::ObjectTypeStrict(FbxNodeAttribute::ClassId), root));
    EXPECT_TRUE(Passes(FbxCriteria::ObjectTypeStrict(FbxSkeleton::ClassId), root));
    EXPECT_FALSE(Passes(nodes, root));
    EXPECT_TRUE(Passes(nodes || attributes, root));
    EXPECT_FALSE(Passes(nodes && attributes, root));
    EXPECT_TRUE(Passes(!FbxCriteria::IsProperty(), root));

    const FbxProperty child = root.GetChild();
    ASSERT_TRUE(child.IsValid());
    EXPECT_TRUE(Passes(FbxCriteria::IsProperty(), child));
    // A child property does not pass for the class of the object it belongs to.
    EXPECT_FALSE(Passes(attributes, child));
    EXPECT_FALSE(Passes(!FbxCriteria::IsProperty(), child));
}

TEST_F(FbxCriteriaTest, HeldCriteriaOutliveTheCache) {
    // Keeps its queries alive beyond the manager, so it can still be asked afterwards.
    const FbxCriteria both = !FbxCriteria::IsProperty() && !FbxCriteria::IsProperty();
    mManager->Destroy();
    mManager = nullptr;
    EXPECT_FALSE(Passes(both, FbxProperty()));
    EXPECT_NE((!FbxCriteria::IsProperty()).GetQuery(), both.GetQuery());
    // The line above made a query after the manager had ended, so the cache is emptied by hand.
    FbxCriteria::FreeGlobalCache();
}

}  // namespace
}  // namespace fbxsdk
