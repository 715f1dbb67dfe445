// What a writer changes in the scenes that it writes, or a reader in its options, and the way back: hidden
// objects and properties, other values and animation. Each step is noted before its change, and taking it
// back needs no memory, so that a write that fails anywhere leaves the scenes as they were. One thread at a
// time.
#pragma once

#include <functional>
#include <utility>
#include <vector>

#include "fbxsdk/base/fwd.h"

namespace fbxsdk {

class FbxTemporaryChanges {
public:
    FbxTemporaryChanges() = default;
    ~FbxTemporaryChanges() { Undo(); }
    FbxTemporaryChanges(const FbxTemporaryChanges&) = delete;
    FbxTemporaryChanges& operator=(const FbxTemporaryChanges&) = delete;

    // Keep an object or a property of it out of the file; nothing for one that is out of it already.
    void Hide(FbxObject* object);
    void Hide(FbxObject* object, const FbxProperty& property);
    // Nobody is told of the other number, since nothing will have changed in the end.
    void SetNumber(const FbxProperty& property, double value);
    // For what is about to change. A property that has a value of its own must keep one.
    void KeepNumber(const FbxProperty& property);
    void KeepKeys(FbxAnimCurve& curve);
    // Gives the object a number of that name with the source's value and curves. One that is there already
    // has its own again at the end. False when something else has the name.
    bool ShowAs(FbxObject& object, const char* name, const FbxProperty& source);
    // For an object that was made for the file alone.
    void DestroyLater(FbxObject* object);

    void AddStep(std::function<void()> undo) { mSteps.push_back(std::move(undo)); }
    // Takes back all steps, from the last to the first.
    void Undo();

private:
    std::vector<std::function<void()>> mSteps;
};

}  // namespace fbxsdk
