// The geometries among a node's attributes, by kind.
#include "fbxsdk/geometry/fbxline.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/geometry/fbxnurbs.h"
#include "fbxsdk/geometry/fbxnurbscurve.h"
#include "fbxsdk/geometry/fbxnurbssurface.h"
#include "fbxsdk/geometry/fbxpatch.h"
#include "fbxsdk/geometry/fbxsubdiv.h"
#include "fbxsdk/geometry/fbxtrimnurbssurface.h"
#include "fbxsdk/nodes/fbxnode.h"

namespace fbxsdk {

namespace {

// Finds a node's geometry by type value and class. GetGeometry answers from the default attribute
// alone, while the typed getters go through GeometryAs, which tries that answer first and then
// searches the attributes in order. So a mesh attached behind a default skeleton is found by
// GetMesh but not by GetGeometry.
bool IsGeometryType(FbxNodeAttribute::EType type) {
    switch (type) {
        case FbxNodeAttribute::eMesh:
        case FbxNodeAttribute::eNurbs:
        case FbxNodeAttribute::ePatch:
        case FbxNodeAttribute::eNurbsCurve:
        case FbxNodeAttribute::eTrimNurbsSurface:
        case FbxNodeAttribute::eBoundary:
        case FbxNodeAttribute::eNurbsSurface:
        case FbxNodeAttribute::eSubDiv:
        case FbxNodeAttribute::eLine:
            return true;
        default:
            return false;
    }
}

// The default attribute when it is a geometry of that type, else the first attribute of the type.
template <class T>
T* GeometryAs(FbxNode& node, FbxNodeAttribute::EType type) {
    FbxNodeAttribute* found = node.GetGeometry();
    // A default geometry of another type doesn't end the search, so GetMesh finds a mesh beside a
    // default patch.
    if (!found || found->GetAttributeType() != type) {
        found = nullptr;
        for (FbxNodeAttribute* attribute : node.GetSrcObjects<FbxNodeAttribute>()) {
            if (attribute->GetAttributeType() != type) continue;
            found = attribute;
            break;
        }
    }
    // The first attribute with the right type value decides. If its class doesn't fit, the result
    // is null and no later one is tried.
    return found && found->Is<T>() ? static_cast<T*>(found) : nullptr;
}

}  // namespace

// Null when the default attribute is missing, has a type value outside the list above, or isn't of
// the geometry class. The cast relies on that last test.
FbxGeometry* FbxNode::GetGeometry() {
    FbxNodeAttribute* attribute = GetNodeAttribute();
    const bool fits =
        attribute && IsGeometryType(attribute->GetAttributeType()) && attribute->Is<FbxGeometry>();
    return fits ? static_cast<FbxGeometry*>(attribute) : nullptr;
}

FbxMesh* FbxNode::GetMesh() {
    return GeometryAs<FbxMesh>(*this, FbxNodeAttribute::eMesh);
}

FbxNurbs* FbxNode::GetNurbs() {
    return GeometryAs<FbxNurbs>(*this, FbxNodeAttribute::eNurbs);
}

FbxNurbsSurface* FbxNode::GetNurbsSurface() {
    return GeometryAs<FbxNurbsSurface>(*this, FbxNodeAttribute::eNurbsSurface);
}

FbxTrimNurbsSurface* FbxNode::GetTrimNurbsSurface() {
    return GeometryAs<FbxTrimNurbsSurface>(*this, FbxNodeAttribute::eTrimNurbsSurface);
}

FbxNurbsCurve* FbxNode::GetNurbsCurve() {
    return GeometryAs<FbxNurbsCurve>(*this, FbxNodeAttribute::eNurbsCurve);
}

FbxPatch* FbxNode::GetPatch() {
    return GeometryAs<FbxPatch>(*this, FbxNodeAttribute::ePatch);
}

FbxSubDiv* FbxNode::GetSubdiv() {
    return GeometryAs<FbxSubDiv>(*this, FbxNodeAttribute::eSubDiv);
}

FbxLine* FbxNode::GetLine() {
    return GeometryAs<FbxLine>(*this, FbxNodeAttribute::eLine);
}

}  // namespace fbxsdk
