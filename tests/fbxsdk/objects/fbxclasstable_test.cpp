/*
 * Checks the class table that managers share: lookup by class name and by the type names used in
 * files, ancestry, object name prefixes, creation, and registration at run time. The built-in
 * classes are there once the fixture has a manager. Tests that register a class or end a manager
 * then check what the table still finds, because ids and counts are reached through static members
 * as well as through a manager.
 */
#include "fbxsdk/animation/fbxanimcurvekfcurve.h"
#include "fbxsdk/animation/fbxanimevalclassic.h"
#include "fbxsdk/document/fbxglobalsettings.h"
#include "fbxsdk/document/fbxmediaclip.h"
#include "fbxsdk/document/fbxpose.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/nodes/fbxnull.h"
#include "tests/support/managertest.h"

namespace fbxsdk {
namespace {

using FbxClassTable = ManagerTest;

// Serves as the creator for the classes that the tests register. It makes a plain FbxNode, so an
// object of such a class differs from a node only by the class id it reports.
FbxObject* NewNode(FbxManager& manager, const char* name, const FbxObject* from) {
    return FbxNode::Allocate(manager, name, from);
}

TEST_F(FbxClassTable, FindsClassesByTheirNamesInFiles) {
    const struct {
        const char *type, *subType, *expected;
    } cases[] = {
        {"Model", "", "FbxNode"},
        {"NodeAttribute", "Null", "FbxNull"},
        {"Geometry", "Mesh", "FbxMesh"},
        // The first class of a pair keeps it.
        {"Geometry", "", "FbxGeometryBase"},
        {"Material", "", "FbxSurfaceMaterial"},
        {"AnimationCurve", "", "FbxAnimCurve"},
        // There is no partial match, and case counts.
        {"Deformer", "Unheard", ""},
        {"model", "", ""},
        // Nothing was given for these.
        {"", "", ""},
    };
    // A failed lookup gives an invalid id whose name is an empty string, not null, so the misses
    // can go through the same string comparison as the hits.
    for (const auto& c : cases) {
        EXPECT_STREQ(mManager->FindFbxFileClass(c.type, c.subType).GetName(), c.expected)
            << c.type << c.subType;
    }
}

TEST_F(FbxClassTable, HasEveryBuiltInClassInNameOrder) {
    std::vector<std::string> names;
    // An invalid id both starts and ends the walk: passing one gives the first class, and the last
    // class is followed by one.
    for (FbxClassId id = FbxManager::GetNextFbxClass({}); id.IsValid();
         id = FbxManager::GetNextFbxClass(id)) {
        names.emplace_back(id.GetName());
    }
    EXPECT_EQ(names.size(), 99u);
    EXPECT_EQ(FbxManager::GetFbxClassCount(), 99);
    EXPECT_TRUE(std::is_sorted(names.begin(), names.end()));
    EXPECT_EQ(names.front(), "FbxAnimCurve");
    EXPECT_EQ(names.back(), "FbxVideo");
}

TEST_F(FbxClassTable, KnowsAncestorsAndPrefixes) {
    EXPECT_TRUE(FbxNull::ClassId.Is(FbxNodeAttribute::ClassId));
    EXPECT_FALSE(FbxNodeAttribute::ClassId.Is(FbxNull::ClassId));
    // An invalid id is no descendant of a class, and no class descends from it, so Is can be asked
    // without checking IsValid first.
    EXPECT_FALSE(FbxClassId().Is(FbxNull::ClassId));
    EXPECT_FALSE(FbxNull::ClassId.Is(FbxClassId()));

    EXPECT_STREQ(FbxPose::ClassId.GetObjectTypePrefix(), "Pose::");
    EXPECT_STREQ(FbxAnimEvalClassic::ClassId.GetObjectTypePrefix(), "AnimEvaluator::");
    EXPECT_STREQ(FbxGlobalSettings::ClassId.GetObjectTypePrefix(), "");
    const FbxClassId skin = FbxManager::FindClass("FbxSkin");
    EXPECT_STREQ(skin.GetObjectTypePrefix(), "Deformer::");
    EXPECT_STREQ(skin.GetFbxFileTypeName(), "Deformer");
    const FbxClassId skeleton = FbxManager::FindClass("FbxSkeleton");
    // A skeleton has no file type name by default. Passing true gives the one of its node
    // attribute ancestry instead, while the skin above has a name without that.
    EXPECT_STREQ(skeleton.GetFbxFileTypeName(), "");
    EXPECT_STREQ(skeleton.GetFbxFileTypeName(true), "NodeAttribute");
}

TEST_F(FbxClassTable, MakesKeyedCurvesForAnimationCurves) {
    EXPECT_EQ(FbxAnimCurveKFCurve::ClassId, FbxAnimCurve::ClassId);
    // The static ClassId of the keyed curve is that of FbxAnimCurve, yet a separate class is
    // registered under the keyed curve's own name. Code that compares ids must not mix the two.
    EXPECT_NE(FbxManager::FindClass("FbxAnimCurveKFCurve"), FbxAnimCurve::ClassId);
    EXPECT_NE(dynamic_cast<FbxAnimCurveKFCurve*>(FbxAnimCurve::Create(mManager, "")), nullptr);
}

TEST_F(FbxClassTable, CreatesNothingOfClassesWithoutCreator) {
    EXPECT_EQ(FbxMediaClip::Create(mManager, "clip"), nullptr);
    // A missing creator and an invalid id both give a null object rather than an exception, so
    // callers have to test the result.
    EXPECT_EQ(mManager->CreateNewObjectFromClassId(FbxAnimCurveBase::ClassId, "curve"), nullptr);
    EXPECT_EQ(mManager->CreateNewObjectFromClassId(FbxClassId(), "none"), nullptr);
}

TEST_F(FbxClassTable, TheFirstClassOfANameKeepsIt) {
    // The second registration under a taken name still yields a usable id, but neither the lookup
    // by name nor the one by file type leads to it.
    const FbxClassId twin =
        mManager->Internal_RegisterFbxClass("FbxNode", FbxObject::ClassId, &NewNode, "Model", "");
    EXPECT_TRUE(twin.IsValid());
    EXPECT_NE(twin, FbxNode::ClassId);
    EXPECT_EQ(FbxManager::FindClass("FbxNode"), FbxNode::ClassId);
    EXPECT_EQ(mManager->FindFbxFileClass("Model", ""), FbxNode::ClassId);
}

TEST_F(FbxClassTable, AClassGoesWithItsObjectsAndDerivedClasses) {
    FbxClassId base =
        mManager->Internal_RegisterFbxClass("Base", FbxNode::ClassId, &NewNode, "Model", "Base");
    const FbxClassId derived =
        mManager->Internal_RegisterFbxClass("Derived", base, &NewNode, "Model", "Derived");
    // The weak pointer shows whether the object still exists after its class is gone; a raw
    // pointer could not be tested.
    FbxWeakPtr<FbxObject> object = mManager->CreateNewObjectFromClassId(derived, "object");
    ASSERT_TRUE(object);
    EXPECT_STREQ(object->GetRuntimeClassId().GetName(), "Derived");
    EXPECT_TRUE(object->IsRuntime(base));
    EXPECT_TRUE(object->IsRuntimePlug());

    // Only the base is unregistered. The derived class and its object go along with it, which
    // brings the count back to the 99 built-in classes.
    mManager->Internal_UnregisterFbxClass(base);
    EXPECT_FALSE(object);
    EXPECT_FALSE(FbxManager::FindClass("Derived").IsValid());
    EXPECT_FALSE(mManager->FindFbxFileClass("Model", "Base").IsValid());
    EXPECT_EQ(FbxManager::GetFbxClassCount(), 99);
}

TEST_F(FbxClassTable, ASecondManagerFindsClassesByFileTypeToo) {
    FbxManager* second = FbxManager::Create();
    EXPECT_EQ(second->FindFbxFileClass("Model", ""), FbxNode::ClassId);
    // Ending one of two managers must leave the shared classes in place for the other.
    second->Destroy();
    EXPECT_EQ(mManager->FindFbxFileClass("Model", ""), FbxNode::ClassId);
}

TEST_F(FbxClassTable, ClassIdsAreNullWithoutAManager) {
    mManager->Destroy();
    mManager = nullptr;
    EXPECT_FALSE(FbxNode::ClassId.IsValid());
    EXPECT_EQ(FbxManager::GetFbxClassCount(), 0);
    EXPECT_FALSE(FbxManager::GetNextFbxClass({}).IsValid());
}

}  // namespace
}  // namespace fbxsdk
