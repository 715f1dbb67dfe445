/*
 * Sorts the members of a selection set and looks up which vertices, edges or faces of an object
 * are selected. The three component getters differ only in the list they ask for and share one
 * helper, which accepts either a selection node or the object that such a node selects. In the
 * second case it follows the object's connections to its nodes, as the set itself has no table
 * from objects to nodes.
 */
#include "fbxsdk/document/fbxselectionset.h"

#include "fbxsdk/document/fbxselectionnode.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

namespace fbxsdk {

namespace {

// Exactly this class: a class derived from it counts as an object that is selected as a whole.
bool IsSelectionNode(const FbxObject* object) {
    return object->GetClassId() == FbxSelectionNode::ClassId;
}

// The node that selects the object: that of the set, or else the first one.
const FbxSelectionNode* FindSelectionNode(const FbxSelectionSet& set, const FbxObject& object) {
    for (int i = 0, count = object.GetDstObjectCount<FbxSelectionNode>(); i < count; ++i) {
        const auto* node = object.GetDstObject<FbxSelectionNode>(i);
        if (set.IsMember(node)) return node;
    }
    // No node of this set selects the object, so a node outside it may answer.
    return object.GetDstObject<FbxSelectionNode>();
}

void GetComponentSelection(const FbxSelectionSet& set, const FbxObject* object,
                           FbxSelectionNode::ESelectType type, FbxArray<int>& indices) {
    if (!object) return;
    const FbxSelectionNode* node = IsSelectionNode(object) ? static_cast<const FbxSelectionNode*>(object)
                                                           : FindSelectionNode(set, *object);
    // The type is the index into the node's lists, so eEdgeLevel, which is 1, picks
    // mEdgeIndexArray. The assignment replaces what the caller's array held, unlike
    // GetSelectionNodesAndDirectObjects, which adds to its arrays.
    if (node) indices = *node->mSubTypeSelectArray[type];
}

}  // namespace

void FbxSelectionSet::ConstructProperties(bool forceSet) {
    FbxCollection::ConstructProperties(forceSet);
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&FbxSelectionSet::SelectionSetAnnotation>, "SelectionSetAnnotation", &FbxStringDT},
    };
    FbxDeclareProperties(*this, forceSet, kRows);
}

void FbxSelectionSet::GetSelectionNodesAndDirectObjects(FbxArray<FbxSelectionNode*>& selectionNodes,
                                                        FbxArray<FbxObject*>& directObjects) const {
    const int count = GetMemberCount();
    for (int i = 0; i < count; ++i) {
        FbxObject* member = GetMember(i);
        if (!member) continue;
        // The cast relies on the exact class test. An object of a derived class goes to the direct
        // objects.
        if (IsSelectionNode(member)) {
            selectionNodes.Add(static_cast<FbxSelectionNode*>(member));
        } else {
            directObjects.Add(member);
        }
    }
}

void FbxSelectionSet::GetVertexSelection(FbxObject* object, FbxArray<int>& indices) const {
    GetComponentSelection(*this, object, FbxSelectionNode::eVertexLevel, indices);
}

void FbxSelectionSet::GetEdgeSelection(FbxObject* object, FbxArray<int>& indices) const {
    GetComponentSelection(*this, object, FbxSelectionNode::eEdgeLevel, indices);
}

void FbxSelectionSet::GetFaceSelection(FbxObject* object, FbxArray<int>& indices) const {
    GetComponentSelection(*this, object, FbxSelectionNode::eFaceLevel, indices);
}

}  // namespace fbxsdk
