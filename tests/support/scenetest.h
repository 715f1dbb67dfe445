// The base of tests that work on the nodes of a scene.
#pragma once

#include "fbxsdk/nodes/fbxnode.h"
#include "tests/support/managertest.h"

namespace fbxsdk {

class SceneTest : public ManagerTest {
protected:
    void SetUp() override {
        ManagerTest::SetUp();
        mScene = NewScene();
    }

    FbxNode* NewNode(const char* name, FbxNode* parent = nullptr) {
        FbxNode* node = FbxNode::Create(mScene, name);
        if (parent) parent->AddChild(node);
        return node;
    }

    FbxScene* mScene = nullptr;
};

}  // namespace fbxsdk
