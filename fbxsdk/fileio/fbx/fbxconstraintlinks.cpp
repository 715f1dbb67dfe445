/*
 * Finds the properties by which constraints refer to the objects they act on, and reverses their
 * connections. The type of a constraint decides which properties count. The turning step walks
 * that same list, so both functions cover the same kinds of constraints.
 */
#include "fbxsdk/fileio/fbx/fbxconstraintlinks.h"

#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/rigging/fbxconstraintsinglechainik.h"
#include "fbxsdk/rigging/fbxconstraintsources.h"

namespace fbxsdk {

std::vector<FbxProperty> GetOlderConstraintLinks(const FbxScene& scene) {
    std::vector<FbxProperty> links;
    for (const FbxConstraint* constraint : scene.GetSrcObjects<FbxConstraint>()) {
        switch (constraint->GetConstraintType()) {
            case FbxConstraint::ePosition:
            case FbxConstraint::eRotation:
            case FbxConstraint::eScale:
            case FbxConstraint::eParent:
            case FbxConstraint::eAim:
                // The type is what makes the cast valid, so a kind may join this group only if its
                // class derives from the one named here.
                links.push_back(static_cast<const FbxConstraintWithSources*>(constraint)->ConstrainedObject);
                break;
            case FbxConstraint::eSingleChainIK:
                links.push_back(static_cast<const FbxConstraintSingleChainIK*>(constraint)->FirstJointObject);
                links.push_back(static_cast<const FbxConstraintSingleChainIK*>(constraint)->EndJointObject);
                break;
            // Without a link that these files know. The compiler asks here for each new kind.
            case FbxConstraint::eUnknown:
            case FbxConstraint::eCharacter:
            case FbxConstraint::eCustom:
                break;
        }
    }
    return links;
}

void TurnOlderConstraintLinks(const FbxScene& scene) {
    for (const FbxProperty& link : GetOlderConstraintLinks(scene)) {
        FbxPropertyT<FbxObject*> reference(link);
        FbxObject* object = reference.GetDstObject();
        // Null for a link that was never set, and for one that was turned already.
        if (!object) continue;
        // Goes before `Set`, or the property and the object would stay connected in both
        // directions.
        reference.DisconnectDstObject(object);
        reference.Set(object);
    }
}

}  // namespace fbxsdk
