// A fixture for tests that need objects: a manager of its own, which ends with the test and takes every
// object along.
#pragma once

#include <gtest/gtest.h>

#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/objects/fbxmanager.h"

namespace fbxsdk {

class ManagerTest : public testing::Test {
protected:
    ~ManagerTest() override { mManager->Destroy(); }

    FbxScene* NewScene(const char* name = "Scene") { return FbxScene::Create(mManager, name); }

    FbxManager* const mManager = FbxManager::Create();
};

}  // namespace fbxsdk
