// Points at one selected object and says which of its vertices, edges and faces are selected. When the object
// goes, the node leaves its selection set.
#pragma once

#include "fbxsdk/base/fbxarray.h"
#include "fbxsdk/objects/fbxobject.h"

namespace fbxsdk {

class FbxSelectionNode : public FbxObject {
    FBX_OBJECT(FbxSelectionNode, FbxObject);

public:
    enum ESelectType : int { eVertexLevel = 0, eEdgeLevel = 1, eFaceLevel = 2, eSelectTypeCount = 3 };

    // Replaces the object.
    bool SetSelectionObject(FbxObject* object);
    // Null when there is none.
    FbxObject* GetSelectionObject() const;
    bool IsValid() const;

    // Whether the object itself is in the set, not only parts of it.
    bool mIsTheNodeInSet = false;
    FbxArray<int> mVertexIndexArray;
    FbxArray<int> mEdgeIndexArray;
    FbxArray<int> mPolygonIndexArray;
    // The three lists by their type.
    FbxArray<int>* const mSubTypeSelectArray[eSelectTypeCount] = {&mVertexIndexArray, &mEdgeIndexArray,
                                                                  &mPolygonIndexArray};

    FbxObject& Copy(const FbxObject& other) override;

protected:
    bool ConnectNotify(const FbxConnectEvent& event) override;
};

}  // namespace fbxsdk
