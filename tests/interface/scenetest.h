// The base of tests that work on a scene through the C interface and look at the result in the scene itself.
#pragma once

#include <gtest/gtest.h>

#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxmanager.h"
#include "interface/Tarnweld.h"
#include "tests/interface/lasterror.h"

class SceneTest : public ::testing::Test {
protected:
    void SetUp() override { ASSERT_TRUE(InitializeFbxSdk()); }
    void TearDown() override { DestroyFbxSdk(); }

    fbxsdk::FbxScene* Scene() const {
        fbxsdk::FbxManager* manager = fbxsdk::FbxManager::GetDefaultManager();
        for (int i = 0; i < manager->GetDocumentCount(); ++i) {
            fbxsdk::FbxDocument* document = manager->GetDocument(i);
            if (document->Is<fbxsdk::FbxScene>()) return static_cast<fbxsdk::FbxScene*>(document);
        }
        return nullptr;
    }
    fbxsdk::FbxNode* Node(const char* name) const { return Scene()->FindNodeByName(name); }
};
