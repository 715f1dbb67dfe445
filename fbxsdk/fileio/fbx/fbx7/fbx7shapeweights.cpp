/*
 * Goes through each geometry's blend shapes and their channels, hides the curve nodes of every
 * channel, and lists each full shape once per geometry under a name that is unique there. That one
 * name goes both into the list of nested shapes and to the property shown for the channel's
 * DeformPercent, so a weight and its shape can be matched by name. Hiding and showing both go
 * through the caller's FbxTemporaryChanges.
 */
#include "fbxsdk/fileio/fbx/fbx7/fbx7shapeweights.h"

#include <algorithm>
#include <string>

#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/fbx/fbxgeometryrecords.h"
#include "fbxsdk/fileio/fbx/fbxtemporarychanges.h"
#include "fbxsdk/geometry/fbxgeometry.h"
#include "fbxsdk/rigging/fbxblendshape.h"
#include "fbxsdk/rigging/fbxblendshapechannel.h"
#include "fbxsdk/rigging/fbxshape.h"

namespace fbxsdk {

namespace {

// The names in use, with the last number that was put behind each for others.
using Names = std::unordered_map<std::string, int>;

// The name itself, or one with a number behind it when another target of the geometry has it, or a property
// that is no weight.
FbxString MakeOwnName(const FbxString& name, const FbxGeometry& geometry, Names& names) {
    const FbxProperty property = geometry.RootProperty.Find(name);
    const auto [known, isNew] = names.try_emplace(name.Buffer(), 1);
    if (isNew && (!property.IsValid() || FbxGeometry::IsShapeWeight(property))) return name;
    // The loop may rehash the map, which leaves references to its elements valid, though not
    // iterators. The count starts at 1, so a second "Smile" becomes "Smile_2" and a third
    // "Smile_3". Numbered names are entered too, so a shape that is itself called "Smile_2" then
    // gets "Smile_2_2".
    int& number = known->second;
    FbxString numbered;
    do {
        numbered = name + "_";
        numbered += ++number;
    } while (geometry.RootProperty.Find(numbered).IsValid() ||
             !names.try_emplace(numbered.Buffer(), 1).second);
    return numbered;
}

}  // namespace

void AddShapeWeights(FbxScene& scene, FbxTemporaryChanges& changes, Fbx7NestedShapes& nestedShapes) {
    for (FbxGeometry* geometry : scene.GetSrcObjects<FbxGeometry>()) {
        Names names;
        for (const FbxBlendShape* blendShape : geometry->GetSrcObjects<FbxBlendShape>()) {
            for (FbxBlendShapeChannel* channel : blendShape->GetSrcObjects<FbxBlendShapeChannel>()) {
                for (FbxAnimCurveNode* curveNode : channel->DeformPercent.GetSrcObjects<FbxAnimCurveNode>())
                    changes.Hide(curveNode);
                std::vector<Fbx7NestedShape>& shapes = nestedShapes[geometry];
                FbxShape* shape = FbxFindFullShape(*channel);
                const auto isSame = [shape](const Fbx7NestedShape& other) { return other.mShape == shape; };
                // The curve nodes are hidden by now, so a channel without a full shape, or with
                // one already listed for this geometry, still loses its animation but adds no
                // weight. Of several channels with the same shape, the first gives the weight.
                if (!shape || std::any_of(shapes.begin(), shapes.end(), isSame)) continue;
                const FbxString name = MakeOwnName(shape->GetName(), *geometry, names);
                shapes.push_back({shape, name});
                changes.ShowAs(*geometry, name, channel->DeformPercent);
            }
        }
    }
}

}  // namespace fbxsdk
