// A named group of selected things: objects selected as a whole, and selection nodes for parts of objects.
#pragma once

#include "fbxsdk/base/fbxarray.h"
#include "fbxsdk/document/fbxcollection.h"
#include "fbxsdk/objects/fbxpropertyt.h"

namespace fbxsdk {

class FbxSelectionSet : public FbxCollection {
    FBX_OBJECT(FbxSelectionSet, FbxCollection);

public:
    FbxPropertyT<FbxString> SelectionSetAnnotation;

    // Appends the members to the two arrays.
    void GetSelectionNodesAndDirectObjects(FbxArray<FbxSelectionNode*>& selectionNodes,
                                           FbxArray<FbxObject*>& directObjects) const;
    // The list of the selection node, or of the one that selects the object, first of all in this set.
    // Without one the array stays as it is.
    void GetVertexSelection(FbxObject* object, FbxArray<int>& indices) const;
    void GetEdgeSelection(FbxObject* object, FbxArray<int>& indices) const;
    void GetFaceSelection(FbxObject* object, FbxArray<int>& indices) const;

protected:
    void ConstructProperties(bool forceSet) override;
};

}  // namespace fbxsdk
