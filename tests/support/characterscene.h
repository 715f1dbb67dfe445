// A whole character: joints, a body with materials and textures, a skin, a blend shape and two clips; and all
// that an animator sees of it, as text.
#pragma once

#include <cstdio>
#include <string>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/nodes/fbxskeleton.h"
#include "fbxsdk/rigging/fbxblendshape.h"
#include "fbxsdk/rigging/fbxblendshapechannel.h"
#include "fbxsdk/rigging/fbxcluster.h"
#include "fbxsdk/rigging/fbxshape.h"
#include "fbxsdk/rigging/fbxskin.h"
#include "fbxsdk/shading/fbxfiletexture.h"
#include "fbxsdk/shading/fbxsurfacephong.h"
#include "tests/support/seconds.h"

namespace fbxsdk {

// The place is relative to the parent: the spine at height 10 below hips at height 100 stands at
// 110 in the scene. The parent must not be null.
inline FbxNode* AddJoint(FbxScene* scene, const char* name, FbxNode* parent, const FbxDouble3& place) {
    FbxNode* node = FbxNode::Create(scene, name);
    parent->AddChild(node);
    FbxSkeleton* skeleton = FbxSkeleton::Create(scene, name);
    skeleton->SetSkeletonType(FbxSkeleton::eLimbNode);
    node->SetNodeAttribute(skeleton);
    node->LclTranslation.Set(place);
    return node;
}

inline void AddKeys(FbxAnimCurve* curve, float end) {
    // The ends lie at 0 and 2 seconds so that DescribeCharacter, which looks at second 1, sees a
    // value between the keys and not a key itself.
    for (const int second : {0, 2})
        curve->KeySetValue(curve->KeyAdd(Seconds(second)), second == 0 ? 0 : end);
}

// The textures name files in the folder.
inline void FillCharacterScene(FbxScene* scene, const std::string& folder) {
    FbxNode* hips = AddJoint(scene, "Hips", scene->GetRootNode(), {0, 100, 0});
    FbxNode* spine = AddJoint(scene, "Spine", hips, {0, 10, 0});
    // A pre-rotation only counts while rotation is active. The last of these calls carries the
    // pivot settings over to the node's properties.
    spine->SetRotationActive(true);
    spine->SetPreRotation(FbxNode::eSourcePivot, FbxVector4(0, 0, 90));
    spine->UpdatePropertiesFromPivotsAndLimits();

    FbxNode* body = FbxNode::Create(scene, "Body");
    scene->GetRootNode()->AddChild(body);
    FbxMesh* mesh = FbxMesh::Create(scene, "BodyShape");
    body->SetNodeAttribute(mesh);
    mesh->InitControlPoints(4);
    // The corners of a unit square: i % 2 is x and i / 2, in whole numbers, is y. Points 0 to 3
    // are (0,0), (1,0), (0,1) and (1,1).
    for (int i = 0; i < 4; ++i)
        mesh->SetControlPointAt(FbxVector4(i % 2, i / 2, 0), i);
    // Has to come before the polygons, since BeginPolygon hands over a material index for each.
    mesh->InitMaterialIndices(FbxLayerElement::eByPolygon);
    // Two triangles that share the diagonal from 0 to 3: corners 0, 1, 3 with material 1, then 0,
    // 3, 2 with material 0. As the indices differ and run backwards, a lost or reordered
    // assignment shows in the text.
    for (const int third : {3, 2}) {
        mesh->BeginPolygon(third - 2);
        for (const int corner : {0, third == 3 ? 1 : 3, third})
            mesh->AddPolygon(corner);
    }
    // One pair for each control point, stored at that point's index and equal to its x and y.
    FbxLayerElementUV* uvs = mesh->CreateElementUV("map");
    uvs->SetMappingMode(FbxLayerElement::eByControlPoint);
    uvs->SetReferenceMode(FbxLayerElement::eDirect);
    for (int i = 0; i < 4; ++i)
        uvs->GetDirectArray().Add(FbxVector2(i % 2, i / 2));
    // The order gives the indices that the polygons use: "Skin" is 0 and "Cloth" is 1.
    for (const char* name : {"Skin", "Cloth"}) {
        FbxSurfacePhong* material = FbxSurfacePhong::Create(scene, name);
        material->Diffuse.Set(FbxDouble3(0.5, 0.25, 1));
        body->AddMaterial(material);
        FbxFileTexture* texture = FbxFileTexture::Create(scene, name);
        texture->SetFileName((folder + "/" + name + ".png").c_str());
        material->Diffuse.ConnectSrcObject(texture);
    }

    FbxSkin* skin = FbxSkin::Create(scene, "");
    for (FbxNode* joint : {hips, spine}) {
        FbxCluster* cluster = FbxCluster::Create(scene, "");
        cluster->SetLink(joint);
        // Both matrices are taken before the clips below are added, so they record the pose at
        // rest to which the skin is bound.
        cluster->SetTransformMatrix(body->EvaluateGlobalTransform());
        cluster->SetTransformLinkMatrix(joint->EvaluateGlobalTransform());
        // The two joints' weights add up to 1 at each point: 0.25 from the hips and 0.75 from the
        // spine.
        for (int i = 0; i < 4; ++i)
            cluster->AddControlPointIndex(i, joint == hips ? 0.25 : 0.75);
        skin->AddCluster(cluster);
    }
    mesh->AddDeformer(skin);
    FbxBlendShape* shapes = FbxBlendShape::Create(scene, "Face");
    FbxBlendShapeChannel* smile = FbxBlendShapeChannel::Create(scene, "Smile");
    FbxShape* shape = FbxShape::Create(scene, "Smile");
    shape->InitControlPoints(4);
    // A shape holds whole positions, not offsets. Point i moves by i along z, so point 3 goes from
    // (1,1,0) to (1,1,3), the one that DescribeCharacter prints.
    for (int i = 0; i < 4; ++i)
        shape->SetControlPointAt(mesh->GetControlPointAt(i) + FbxVector4(0, 0, i, 0), i);
    smile->AddTargetShape(shape);
    shapes->AddBlendShapeChannel(smile);
    mesh->AddDeformer(shapes);

    // Each clip has a stack and layer of its own, and a property has separate curves for each
    // layer. The spine's last key is 40 in "Walk" and 80 in "Run", so that mixed-up clips can be
    // told apart.
    for (const char* clip : {"Walk", "Run"}) {
        FbxAnimStack* stack = FbxAnimStack::Create(scene, clip);
        FbxAnimLayer* layer = FbxAnimLayer::Create(scene, "Base");
        stack->AddMember(layer);
        AddKeys(spine->LclRotation.GetCurve(layer, "R", "Y", true), *clip == 'W' ? 40 : 80);
        AddKeys(smile->DeformPercent.GetCurve(layer, "DeformPercent", "DeformPercent", true), 100);
    }
}

// Writes x, y and z with four decimals and leaves out the fourth component. Adding 0.0 turns a
// negative zero into a plain one, which would otherwise print as "-0.0000" and spoil a comparison.
inline std::string ToText(const FbxVector4& vector) {
    std::string text;
    for (int i = 0; i < 3; ++i) {
        char number[32];
        std::snprintf(number, sizeof(number), " %.4f", vector[i] + 0.0);
        text += number;
    }
    return text + "\n";
}

// Everything that can be seen, as text.
inline std::string DescribeCharacter(FbxScene* scene) {
    std::string text;
    FbxNode* body = scene->GetRootNode()->FindChild("Body");
    FbxMesh* mesh = body ? body->GetMesh() : nullptr;
    // A missing part becomes words in the result, so that a comparison fails with something
    // readable instead of a crash.
    if (!mesh) return "no mesh";
    for (int i = 0; i < mesh->GetPolygonCount(); ++i) {
        for (int j = 0; j < mesh->GetPolygonSize(i); ++j)
            text += std::to_string(mesh->GetPolygonVertex(i, j)) + " ";
        // The material index belongs to the polygon and selects among the materials of the node,
        // not of the mesh.
        const int number = mesh->GetElementMaterial()->GetIndexArray().GetAt(i);
        const auto* material = static_cast<FbxSurfacePhong*>(body->GetMaterial(number));
        const auto* texture = material->Diffuse.GetSrcObject<FbxFileTexture>();
        text += material->GetName() + std::string(texture ? texture->GetFileName() : "no texture");
        text += ToText(FbxVector4(material->Diffuse.Get()));
    }
    for (int i = 0; i < 4; ++i) {
        const FbxVector2 uv = mesh->GetElementUV("map")->GetDirectArray().GetAt(i);
        text += ToText(mesh->GetControlPointAt(i)) + ToText(FbxVector4(uv[0], uv[1], 0));
    }
    // The index counts only deformers of the given type. Without a skin the loop below doesn't run
    // and its lines are absent.
    const auto* skin = static_cast<FbxSkin*>(mesh->GetDeformer(0, FbxDeformer::eSkin));
    for (int i = 0; skin && i < skin->GetClusterCount(); ++i) {
        const FbxCluster* cluster = skin->GetCluster(i);
        FbxAMatrix link;
        text += cluster->GetLink()->GetName() + ToText(cluster->GetTransformLinkMatrix(link).GetT());
        // The weight of point 3, as the points were added in order: 0.25 for the hips, 0.75 for
        // the spine.
        text += std::to_string(cluster->GetControlPointWeights()[3]) + "\n";
    }
    const auto* shapes = static_cast<FbxBlendShape*>(mesh->GetDeformer(0, FbxDeformer::eBlendShape));
    FbxBlendShapeChannel* smile = shapes ? shapes->GetBlendShapeChannel(0) : nullptr;
    if (!smile || !smile->GetTargetShape(0)) return text + "no shapes";
    text += ToText(smile->GetTargetShape(0)->GetControlPointAt(3));
    // Evaluation follows the current stack, so each is made current in turn. The last one stays
    // current when the function returns.
    for (FbxAnimStack* stack : scene->GetSrcObjects<FbxAnimStack>()) {
        scene->SetCurrentAnimationStack(stack);
        FbxNode* spine = scene->GetRootNode()->FindChild("Spine");
        text += stack->GetName() + ToText(spine->EvaluateGlobalTransform(Seconds(1)).GetR());
        text += std::to_string(smile->DeformPercent.FbxProperty::EvaluateValue<double>(Seconds(1))) + "\n";
    }
    return text;
}

}  // namespace fbxsdk
