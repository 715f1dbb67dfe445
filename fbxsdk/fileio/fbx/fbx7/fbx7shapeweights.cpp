#include "fbxsdk/fileio/fbx/fbx7/fbx7shapeweights.h"

#include <set>
#include <string>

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
        // Targets of one name share a property: it is the first one's.
        std::set<std::string> names;
        for (const FbxBlendShape* blendShape : geometry->GetSrcObjects<FbxBlendShape>()) {
            for (FbxBlendShapeChannel* channel : blendShape->GetSrcObjects<FbxBlendShapeChannel>()) {
                hide(channel->DeformPercent.GetSrcObjects<FbxAnimCurveNode>());
                const FbxShape* shape = channel->GetTargetShape(0);
                if (shape && names.emplace(shape->GetName()).second)
                    hide(AddWeight(*geometry, shape->GetName(), *channel, scene));
            }
        }
    }
    return hidden;
}

std::vector<FbxAnimCurveNode*> Fbx7ShapeWeights::AddWeight(FbxGeometry& geometry, const char* name,
                                                           FbxBlendShapeChannel& channel, FbxScene& scene) {
    FbxProperty property = geometry.RootProperty.Find(name);
    const bool wasThere = property.IsValid();
    if (wasThere && !FbxGeometry::IsShapeWeight(property)) return {};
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
}

}  // namespace fbxsdk
