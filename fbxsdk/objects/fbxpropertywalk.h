// The properties below one, each before those below it, for a loop: `for (FbxProperty property :
// FbxPropertiesBelow(object->RootProperty))`. The loop may change the property that it is at, but not remove
// it.
#pragma once

#include <iterator>

#include "fbxsdk/objects/fbxproperty.h"

namespace fbxsdk {

class FbxPropertiesBelow {
public:
    class Iterator {
    public:
        explicit Iterator(const FbxProperty& root) : mRoot(root), mProperty(root.GetFirstDescendent()) {}

        FbxProperty operator*() const { return mProperty; }
        void operator++() { mProperty = mRoot.GetNextDescendent(mProperty); }
        bool operator==(std::default_sentinel_t) const { return !mProperty.IsValid(); }

    private:
        FbxProperty mRoot, mProperty;
    };

    explicit FbxPropertiesBelow(const FbxProperty& root) : mRoot(root) {}

    Iterator begin() const { return Iterator(mRoot); }
    std::default_sentinel_t end() const { return {}; }

private:
    FbxProperty mRoot;
};

}  // namespace fbxsdk
