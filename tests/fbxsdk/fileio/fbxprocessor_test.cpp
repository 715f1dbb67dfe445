#include "fbxsdk/fileio/fbxprocessor.h"

#include "fbxsdk/document/fbxcollection.h"
#include "tests/support/managertest.h"

namespace fbxsdk {
namespace {

// Notes the names of what it visits.
class Visitor : public FbxProcessor {
    FBX_OBJECT(Visitor, FbxProcessor);

    std::string mSeen;
    bool mRefuses = false;

protected:
    bool internal_ProcessCollectionBegin(FbxCollection*) override {
        mSeen += '(';
        return !mRefuses;
    }
    bool internal_ProcessCollectionEnd(FbxCollection*) override {
        mSeen += ')';
        return false;
    }
    bool internal_ProcessObject(FbxObject* object) override {
        mSeen += object->GetName();
        return false;
    }
};

using FbxProcessorTest = ManagerTest;

TEST_F(FbxProcessorTest, VisitsTheMembersOfACollectionInOrder) {
    Visitor::ClassId =
        mManager->Internal_RegisterFbxClass("Visitor", FbxProcessor::ClassId, &Visitor::Allocate);
    auto* visitor = Visitor::Create(mManager, "visitor");
    auto* collection = FbxCollection::Create(mManager, "collection");
    for (const char* name : {"a", "b"}) {
        collection->AddMember(FbxObject::Create(mManager, name));
    }
    EXPECT_TRUE(visitor->ProcessCollection(collection));
    EXPECT_EQ(visitor->mSeen, "(ab)");
    visitor->mSeen.clear();
    visitor->mRefuses = true;
    EXPECT_FALSE(visitor->ProcessCollection(collection));
    EXPECT_EQ(visitor->mSeen, "(");
    EXPECT_FALSE(FbxProcessor::Create(mManager, "plain")->ProcessObject(collection));
}

}  // namespace
}  // namespace fbxsdk
