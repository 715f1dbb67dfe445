// A scene's geometry, and the passes that turn it into something simpler.
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/geometry/fbxgeometryconverter.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/geometry/fbxnurbssurface.h"
#include "fbxsdk/nodes/fbxnode.h"

namespace fbxsdk {

int FbxScene::GetGeometryCount() const {
    return GetMemberCount<FbxGeometry>();
}
FbxGeometry* FbxScene::GetGeometry(int index) const {
    return GetMember<FbxGeometry>(index);
}
bool FbxScene::AddGeometry(FbxGeometry* geometry) {
    return ConnectSrcObject(geometry);
}
bool FbxScene::RemoveGeometry(FbxGeometry* geometry) {
    return DisconnectSrcObject(geometry);
}

// Adds up what each surface connected to the scene reports, so surfaces with 2, 0 and 3 curves
// give 5. The surfaces themselves are not counted.
int FbxScene::GetCurveOnSurfaceCount() const {
    int count = 0;
    for (const FbxNurbsSurface* surface : GetSrcObjects<FbxNurbsSurface>()) {
        count += surface->GetCurveOnSurfaceCount();
    }
    return count;
}

namespace {

// Goes by the one attribute that GetNodeAttribute() returns, and by its exact type. Nodes without
// an attribute are passed over, so visit can rely on there being one.
template <class Visit>
void VisitNodesWith(const FbxScene& scene, FbxNodeAttribute::EType type, Visit visit) {
    for (FbxNode* node : scene.GetSrcObjects<FbxNode>()) {
        const FbxNodeAttribute* attribute = node->GetNodeAttribute();
        if (attribute && attribute->GetAttributeType() == type) visit(*node);
    }
}

}  // namespace

void FbxScene::ConvertNurbsSurfaceToNurbs() {
    const FbxGeometryConverter converter(GetFbxManager());
    VisitNodesWith(*this, FbxNodeAttribute::eNurbsSurface,
                   [&](FbxNode& node) { converter.ConvertNurbsSurfaceToNurbsInPlace(&node); });
}

void FbxScene::ConvertMeshNormals() {
    VisitNodesWith(*this, FbxNodeAttribute::eMesh, [](FbxNode& node) {
        FbxMesh* mesh = node.GetMesh();
        const FbxLayer* layer = mesh ? mesh->GetLayer(0) : nullptr;
        const FbxLayerElementNormal* normals = layer ? layer->GetNormals() : nullptr;
        // Only normals in layer 0 that are mapped by polygon vertex are replaced; meshes with
        // another mapping or without normals stay as they are. The arguments ask to overwrite the
        // present normals, by control point and not clockwise.
        if (normals && normals->GetMappingMode() == FbxLayerElement::eByPolygonVertex)
            mesh->GenerateNormals(true, true, false);
    });
}

// The nodes end up with no attribute at all rather than with an FbxNull. They stay in the scene,
// so whatever hangs below them keeps its parent.
void FbxScene::ConvertNurbsCurvesToNulls() {
    VisitNodesWith(*this, FbxNodeAttribute::eNurbsCurve,
                   [](FbxNode& node) { node.SetNodeAttribute(nullptr); });
}

}  // namespace fbxsdk
