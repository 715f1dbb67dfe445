// The form in which documents carry a character's control set: an object with one reference property for each
// control and each effector, whose nodes are connected to it. It owns no node. One thread at a time.
#pragma once

#include "fbxsdk/objects/fbxobject.h"
#include "fbxsdk/rigging/fbxcontrolset.h"

namespace fbxsdk {

class FbxControlSetPlug : public FbxObject {
    FBX_OBJECT(FbxControlSetPlug, FbxObject);

public:
    // The nodes of a character that a plug has a property for: all but those that are no limbs.
    static constexpr int kLinkCount = 221;

    // By position, in the order of their ids.
    FbxProperty GetLinkProperty(int index) const;
    FbxProperty GetEffectorProperty(int index) const;
    // The id of the character node or effector that a property stands for; negative for any other property.
    static int GetIdOf(const FbxProperty& property);

    FbxStringList GetTypeFlags() const override;

    FbxPropertyT<FbxControlSet::EType> ControlSetType;
    FbxPropertyT<bool> UseAxis;
    FbxPropertyT<FbxObject*> Character;

protected:
    void Construct(const FbxObject* from) override;
    void ConstructProperties(bool forceSet) override;

private:
    // Those of the effectors follow those of the links.
    FbxProperty mFirstLink;
};

}  // namespace fbxsdk
