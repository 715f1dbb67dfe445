/*
 * Walks the source connections of an object breadth first and collects what it meets in the
 * caller's set. Each round takes one level of owners, goes through their properties, and gathers
 * the connected objects, the owners of connected properties, and the materials stored in geometry
 * layers. The set doubles as the record of what has been visited, so shared objects and cycles
 * don't repeat the search.
 */
#include "fbxsdk/fileio/fbxdependencieshelper.h"

#include <vector>

#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/geometry/fbxlayer.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxquery.h"
#include "fbxsdk/shading/fbxsurfacematerial.h"

namespace fbxsdk {

namespace {

// What a geometry's layers list without being connected to it.
std::vector<FbxSurfaceMaterial*> GetStoredMaterials(const FbxObject& object) {
    std::vector<FbxSurfaceMaterial*> stored;
    if (!object.Is<FbxLayerContainer>()) return stored;
    const auto& layers = static_cast<const FbxLayerContainer&>(object);
    for (int i = 0; i < layers.GetLayerCount(); ++i) {
        const FbxLayerElementMaterial* element = layers.GetLayer(i)->GetMaterials();
        if (!element) continue;
        const std::span<FbxSurfaceMaterial* const> listed = element->GetStored();
        // Entries may be null here; the caller tests each one before it reads its properties.
        stored.insert(stored.end(), listed.begin(), listed.end());
    }
    return stored;
}

}  // namespace

int FbxDependenciesHelper::AddDependents(ObjectSet& found, const FbxObject* object,
                                         const FbxCriteria& criteria, int depth) const {
    // The members of a scene are its own affair.
    if (!object || object->Is<FbxScene>() || depth < 1 || depth > sMaximumDepth) return 0;
    const int countBefore = found.GetSize();
    // Level by level, or a long way to an object would hide a short one.
    std::vector<const FbxObject*> level{object}, next;
    // A scene enters the set but isn't queued for the next level; a root node gets into neither.
    const auto add = [&](FbxObject* source) {
        if (!source || found.Find(source)) return;
        const FbxScene* scene = source->GetScene();
        if (scene && source == scene->GetRootNode()) return;
        found.Insert(source);
        if (!source->Is<FbxScene>()) next.push_back(source);
    };
    const FbxQuery* query = criteria.GetQuery();
    // If C feeds B and B feeds A, depth 1 from A finds B, and depth 2 finds B and C.
    for (; depth > 0 && !level.empty(); --depth) {
        next.clear();
        for (const FbxObject* owner : level) {
            for (FbxProperty property = owner->RootProperty; property.IsValid();
                 property = owner->RootProperty.GetNextDescendent(property)) {
                for (FbxObject* source : property.GetSrcObjects(criteria))
                    add(source);
                for (int i = 0, count = property.GetSrcPropertyCount(); i < count; ++i) {
                    // GetSrcObjects took the criteria itself, but an object reached through a
                    // property link must be put to the query here. Without a query each one is
                    // accepted.
                    FbxObject* source = property.GetSrcProperty(i).GetFbxObject();
                    if (source && (!query || query->IsValid(source->RootProperty))) add(source);
                }
            }
            for (FbxSurfaceMaterial* material : GetStoredMaterials(*owner))
                if (material && (!query || query->IsValid(material->RootProperty))) add(material);
        }
        level.swap(next);
    }
    return found.GetSize() - countBefore;
}

}  // namespace fbxsdk
