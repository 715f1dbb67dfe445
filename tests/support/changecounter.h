// Counts the changes of values that an object tells its listeners of.
#pragma once

#include "fbxsdk/objects/fbxemitter.h"
#include "fbxsdk/objects/fbxobject.h"

namespace fbxsdk {

// Belongs to the object that it is added to.
class ChangeCounter : public FbxEventHandler {
public:
    explicit ChangeCounter(int& heard) : mHeard(heard) {}
    int GetHandlerEventType() override { return FbxObjectPropertyChanged::GetStaticTypeId(); }
    void FunctionCall(const FbxEventBase&) override { ++mHeard; }
    FbxListener* GetListener() override { return nullptr; }

private:
    int& mHeard;
};

}  // namespace fbxsdk
