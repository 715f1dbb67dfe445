// The base of tests that need a manager: each has one of its own, which ends with it.
#pragma once

#include <gtest/gtest.h>

#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/objects/fbxmanager.h"

namespace fbxsdk {

class ManagerTest : public ::testing::Test {
protected:
    void SetUp() override { mManager = FbxManager::Create(); }
    void TearDown() override {
        if (mManager) mManager->Destroy();
    }

    FbxScene* NewScene(const char* name = "Scene") { return FbxScene::Create(mManager, name); }

    FbxManager* mManager = nullptr;
};

}  // namespace fbxsdk
