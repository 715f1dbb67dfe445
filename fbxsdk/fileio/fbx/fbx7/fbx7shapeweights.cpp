#include "fbxsdk/fileio/fbx/fbx7/fbx7shapeweights.h"

#include <string>
#include <unordered_map>

#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimutilities.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/geometry/fbxgeometry.h"
#include "fbxsdk/rigging/fbxblendshape.h"
#include "fbxsdk/rigging/fbxblendshapechannel.h"
#include "fbxsdk/rigging/fbxshape.h"

namespace fbxsdk {

std::vector<FbxAnimCurveNode*> Fbx7ShapeWeights::Add(FbxScene& scene) {
    std::vector<FbxAnimCurveNode*> hidden;
    const auto hide = [&](const std::vector<FbxAnimCurveNode*>& curveNodes) {
        hidden.insert(hidden.end(), curveNodes.begin(), curveNodes.end());
    };
    for (FbxGeometry* geometry : scene.GetSrcObjects<FbxGeometry>()) {
        Names names;
        for (const FbxBlendShape* blendShape : geometry->GetSrcObjects<FbxBlendShape>()) {
            for (FbxBlendShapeChannel* channel : blendShape->GetSrcObjects<FbxBlendShapeChannel>()) {
                hide(channel->DeformPercent.GetSrcObjects<FbxAnimCurveNode>());
                FbxShape* shape = channel->GetTargetShape(0);
                if (shape && GiveOwnName(*shape, *geometry, names))
                    hide(AddWeight(*geometry, shape->GetName(), *channel, scene));
            }
        }
    }
    return hidden;
}

bool Fbx7ShapeWeights::GiveOwnName(FbxShape& shape, const FbxGeometry& geometry, Names& names) {
    const FbxString former = shape.GetName();
    const FbxProperty property = geometry.RootProperty.Find(former);
    const bool isWeight = !property.IsValid() || FbxGeometry::IsShapeWeight(property);
    const auto [known, isNew] = names.try_emplace(former.Buffer(), &shape);
    if (isNew && isWeight) return true;
    if (!isNew && known->second.mOwner == &shape) return false;
    int& number = known->second.mNumber;
    FbxString name;
    do {
        name = former + "_";
        name += ++number;
    } while (geometry.RootProperty.Find(name).IsValid() || !names.try_emplace(name.Buffer(), &shape).second);
    mFormerNames.emplace_back(&shape, former);
    shape.SetName(name);
    return true;
}

std::vector<FbxAnimCurveNode*> Fbx7ShapeWeights::AddWeight(FbxGeometry& geometry, const char* name,
                                                           FbxBlendShapeChannel& channel, FbxScene& scene) {
    FbxProperty property = geometry.RootProperty.Find(name);
    const bool wasThere = property.IsValid();
    const std::vector<FbxAnimCurveNode*> former = property.GetSrcObjects<FbxAnimCurveNode>();
    Weight weight{&geometry, name, wasThere, 0.0, {former.begin(), former.end()}};
    if (wasThere) {
        weight.mValue = property.Get<double>();
        for (FbxAnimCurveNode* curveNode : former)
            property.DisconnectSrcObject(curveNode);
    } else {
        geometry.CreateShapeChannelProperties(name);
        property = geometry.RootProperty.Find(name);
    }
    property.CopyValue(channel.DeformPercent);
    FbxAnimUtilities::ShareAnimCurves(property, channel.DeformPercent, &scene);
    mWeights.push_back(std::move(weight));
    return former;
}

void Fbx7ShapeWeights::Remove() {
    for (const Weight& weight : mWeights) {
        if (!weight.mGeometry) continue;
        FbxProperty property = weight.mGeometry->RootProperty.Find(weight.mName);
        while (FbxAnimCurveNode* shared = property.GetSrcObject<FbxAnimCurveNode>())
            shared->Destroy();
        if (!weight.mWasThere) {
            property.Destroy();
            continue;
        }
        property.Set(weight.mValue);
        for (FbxAnimCurveNode* curveNode : weight.mCurveNodes) {
            if (curveNode) property.ConnectSrcObject(curveNode);
        }
    }
    mWeights.clear();
    // From the last: a target of two geometries can have been renamed twice.
    for (; !mFormerNames.empty(); mFormerNames.pop_back()) {
        const auto& [shape, name] = mFormerNames.back();
        if (shape) shape->SetName(name);
    }
}

}  // namespace fbxsdk
