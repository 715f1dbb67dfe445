// The base of tests that work on the nodes of a scene.
#pragma once

#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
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
    // An attribute, or a geometry, on a new node of its name below the root node.
    template <class T>
    T* NewOnNode(const char* name) {
        T* attribute = T::Create(mScene, name);
        NewNode(name, mScene->GetRootNode())->SetNodeAttribute(attribute);
        return attribute;
    }
    // The only layer of a new stack.
    FbxAnimLayer* NewLayer(const char* stackName) {
        FbxAnimStack* stack = FbxAnimStack::Create(mScene, stackName);
        FbxAnimLayer* layer = FbxAnimLayer::Create(mScene, "Base");
        stack->AddMember(layer);
        return layer;
    }

    FbxScene* mScene = nullptr;
};

}  // namespace fbxsdk
