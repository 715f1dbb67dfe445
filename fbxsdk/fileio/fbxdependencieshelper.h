// Finds what an object depends on: its sources and those of its properties, their sources, and so on.
#pragma once

#include "fbxsdk/base/fwd.h"
#include "fbxsdk/objects/fbxcloneset.h"
#include "fbxsdk/objects/fbxcriteria.h"

namespace fbxsdk {

class FbxDependenciesHelper {
public:
    static constexpr int sMaximumDepth = 255;

    using ObjectSet = FbxSet<FbxObject*, FbxOlderObject>;

    // Adds those that the criteria accept, down to the depth (1: the direct sources), and returns how many
    // were added. What is in the set already isn't searched again. A scene that is met isn't searched, and
    // a scene's root node isn't added: they hold everything.
    int AddDependents(ObjectSet& found, const FbxObject* object, const FbxCriteria& criteria,
                      int depth) const;
};

}  // namespace fbxsdk
