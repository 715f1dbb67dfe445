// Finds a source among those of its class, for owners that keep something beside each of them. For sources
// only.
#pragma once

#include "fbxsdk/objects/fbxobject.h"

namespace fbxsdk {

// The index that GetSrcObject<T> takes; -1 when the object is no source of the owner. The first one if it is
// connected repeatedly: that is the link that goes first. Searched from both ends, since sources end in
// either order, thousands of them at a time.
template <class T>
int FbxFindSource(const FbxObject& owner, const FbxObject& source) {
    const int linkCount = source.RootProperty.GetDstCount();
    int found = -1;
    for (int first = 0, last = owner.GetSrcObjectCount<T>() - 1; first <= last; ++first, --last) {
        if (owner.GetSrcObject<T>(first) == &source) return first;
        if (owner.GetSrcObject<T>(last) != &source) continue;
        found = last;
        // Looking for a second link to the owner, unless the rest of the list is shorter.
        if (linkCount > last - first) continue;
        int links = 0;
        for (int i = 0; i < linkCount; ++i)
            links += source.RootProperty.GetDst(i) == owner.RootProperty;
        if (links < 2) return last;
    }
    return found;
}

}  // namespace fbxsdk
