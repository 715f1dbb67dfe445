// What binds one node of a character to a node of the scene: the offsets between the two, and how the node
// turns. A value; the node belongs to the scene.
#pragma once

#include "fbxsdk/base/fbxlimits.h"
#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/base/fbxvector4.h"
#include "fbxsdk/base/fwd.h"
#include "fbxsdk/objects/fbxproperty.h"

namespace fbxsdk {

struct FbxCharacterLinkValues {
    FbxNode* mNode = nullptr;
    FbxString mTemplateName;
    FbxVector4 mTranslationOffset{0.0, 0.0, 0.0};
    FbxVector4 mRotationOffset{0.0, 0.0, 0.0};
    FbxVector4 mScalingOffset{1.0, 1.0, 1.0};
    FbxVector4 mParentRotationOffset{0.0, 0.0, 0.0};
    bool mHasRotationSpace = false;
    FbxLimits mRotationLimits;
    FbxVector4 mPreRotation{0.0, 0.0, 0.0};
    FbxVector4 mPostRotation{0.0, 0.0, 0.0};
    int mRotationOrder = 0;
    double mAxisLength = 1.0;
};

// A copy takes the values only: the properties stay with the character that they are on.
struct FbxCharacterLink : FbxCharacterLinkValues {
    FbxCharacterLink() = default;
    FbxCharacterLink(const FbxCharacterLink& other) : FbxCharacterLinkValues(other) {}
    FbxCharacterLink& operator=(const FbxCharacterLink& other) {
        FbxCharacterLinkValues::operator=(other);
        return *this;
    }
    void ResetValues() { FbxCharacterLinkValues::operator=({}); }

    // The reference to the node.
    FbxProperty mLinkProperty;
    // Where a character keeps these values as properties, too; invalid otherwise.
    FbxProperty mTranslationOffsetProperty;
    FbxProperty mRotationOffsetProperty;
    FbxProperty mScalingOffsetProperty;
    FbxProperty mParentRotationOffsetProperty;
    FbxProperty mTemplateNameProperty;
};

}  // namespace fbxsdk
