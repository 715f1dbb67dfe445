// The geometry checks: every index of a mesh and of its elements has to lead somewhere.
#include <algorithm>
#include <string>

#include "fbxsdk/fileio/fbxscenecheck.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/geometry/fbxnurbs.h"
#include "fbxsdk/geometry/fbxnurbscurve.h"
#include "fbxsdk/geometry/fbxnurbssurface.h"
#include "fbxsdk/geometry/fbxpatch.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/rigging/fbxcluster.h"
#include "fbxsdk/rigging/fbxskin.h"
#include "fbxsdk/shading/fbxsurfacematerial.h"

namespace fbxsdk {

using Element = FbxLayerElement;

// ---- Values

bool FbxSceneCheckUtility::CheckMappingMode(Element::EMappingMode mode, const FbxString& prefix) {
    // Lets 0 to 5 through. The bracket left open is closed by CheckValue, so a 7 reads "Invalid
    // mapping mode(7)" after the prefix. A mode added to the enumeration needs a higher count
    // here, and likewise in the three checks below.
    return CheckValue(mode, 6, prefix + "Invalid mapping mode(");
}

bool FbxSceneCheckUtility::CheckReferenceMode(Element::EReferenceMode mode, const FbxString& prefix) {
    return CheckValue(mode, 3, prefix + "Invalid reference mode(");
}

bool FbxSceneCheckUtility::CheckSurfaceMode(FbxGeometry::ESurfaceMode mode, const FbxString& prefix) {
    return CheckValue(mode, 5, prefix + "Invalid surface mode(");
}

// `direction` goes into the message, so that the U and V types of a surface can be told apart.
bool FbxSceneCheckUtility::CheckSurfaceType(int type, const FbxString& prefix, const char* direction) {
    return CheckValue(type, 3, prefix + "Invalid NURBS " + direction + " type (");
}

// A cube has 8 points, 24 corners, 6 polygons and 12 edges, so normals by polygon vertex need 24
// values. `otherwise` serves the mappings without a count of their own, such as one value for the
// whole geometry.
int FbxSceneCheckUtility::MaxCountLimit(Element::EMappingMode mode, int points, int corners, int polygons,
                                        int edges, int otherwise) {
    switch (mode) {
        case Element::eByControlPoint:
            return points;
        case Element::eByPolygonVertex:
            return corners;
        case Element::eByPolygon:
            return polygons;
        case Element::eByEdge:
            return edges;
        default:
            return otherwise;
    }
}

// ---- Layer elements

template <class T>
bool FbxSceneCheckUtility::CheckLayerElement(const FbxLayerElementTemplate<T>& element, int expected,
                                             const char* word, const FbxString& prefix, EReferenceRule rule) {
    // From here on, true means a fault. The mapping decides whether there is anything to check,
    // the rule whether the kind of reference is allowed, and the reference whether the number of
    // values or the indices are tested. The first fault that returns ends the check of this
    // element.
    const Element::EMappingMode mapping = element.GetMappingMode();
    const Element::EReferenceMode reference = element.GetReferenceMode();
    CheckMappingMode(mapping, prefix);
    // Without a mapping the values belong to nothing, so their number can't be wrong.
    if (mapping == Element::eNone) return false;
    const bool knownReference = CheckReferenceMode(reference, prefix);
    // The rules come before the counts, because a count or an index means little under a reference
    // that this kind of element may not use.
    if (rule == eOnlyDirect && reference != Element::eDirect)
        return Record(prefix + "Reference mode is not eDirect");
    if (rule == eNeverDirect && reference == Element::eDirect)
        return Record(prefix + "Reference mode is not eIndexToDirect");
    if (reference == Element::eDirect) {
        const int count = static_cast<int>(element.GetDirectArray().Values().size());
        // An empty array passes, and so does one with values to spare; only some but too few are a
        // fault. 20 normals for 24 corners give "normals DirectArray.Count (20) < expected count
        // (24)".
        if (count == 0 || count >= expected) return false;
        return Record(prefix + "Reference mode eDirect but " + word + " DirectArray.Count (" +
                      std::to_string(count).c_str() + ") < expected count (" +
                      std::to_string(expected).c_str() + ")");
    }
    if (!knownReference) return false;
    // Corners, polygons and edges may go without a value.
    const bool mayLack = mapping >= Element::eByPolygonVertex && mapping <= Element::eByEdge;
    const auto indices = element.GetIndexArray().Values();
    // The lower bound is -1 where a value may be lacking, otherwise 0. The upper one is
    // `expected`: with 2 materials, 0 and 1 pass and 2 does not. If `expected` is 0, as for
    // materials of a geometry without a node, there is no upper bound to test.
    const bool invalid = std::any_of(indices.begin(), indices.end(), [&](int index) {
        return index < (mayLack ? -1 : 0) || (expected >= 1 && index >= expected);
    });
    // One message for the element, however many of its indices are bad.
    return invalid && Record(prefix + "Invalid index");
}

namespace {

// The counts that elements go by.
struct Counts {
    // What only a mesh has stays 0 for other geometries. A by-polygon element on a NURBS thus
    // expects 0 values, and neither its count nor an upper bound for its indices can fail.
    int mPoints, mCorners = 0, mPolygons = 0, mEdges = 0, mMaterials = 0;

    explicit Counts(const FbxGeometry& geometry) : mPoints(geometry.GetControlPointsCount()) {
        // Materials are connected to the node, not to the geometry, so they are counted there.
        if (const FbxNode* node = geometry.GetNode())
            mMaterials = node->GetSrcObjectCount<FbxSurfaceMaterial>();
        if (!geometry.Is<FbxMesh>()) return;
        const FbxMesh& mesh = static_cast<const FbxMesh&>(geometry);
        mCorners = mesh.GetPolygonVertexCount();
        mPolygons = mesh.GetPolygonCount();
        mEdges = mesh.GetMeshEdgeCount();
    }
};

// How one kind of element is named in messages, and checked.
struct Kind {
    const char* mLabel;
    // A plain function pointer, which a lambda converts to only if it captures nothing; therefore
    // everything it needs comes in as an argument.
    bool (*mCheck)(FbxSceneCheckUtility& checker, const FbxGeometry& geometry, int index,
                   const Counts& counts, const FbxString& prefix);
    // Bounds the index that may be given to mCheck.
    int (*mCount)(const FbxGeometry& geometry);
};

using Rule = FbxSceneCheckUtility::EReferenceRule;
// With kAny, values may be given directly or through indices. With kDirect, an element that uses
// indices is already a fault.
constexpr Rule kAny = FbxSceneCheckUtility::eAnyReference, kDirect = FbxSceneCheckUtility::eOnlyDirect;

// The template parameter hides the alias `Element` from above: here it is the type of one concrete
// layer element. The 1 at the end of the counts is what a single value for everything needs.
template <class Element>
bool Check(FbxSceneCheckUtility& checker, const Element& element, const Counts& counts, const char* word,
           const FbxString& prefix, Rule rule) {
    const int expected = FbxSceneCheckUtility::MaxCountLimit(
        element.GetMappingMode(), counts.mPoints, counts.mCorners, counts.mPolygons, counts.mEdges, 1);
    return checker.CheckLayerElement(element, expected, word, prefix, rule);
}

// A row for elements whose values follow their mapping.
#define BY_MAPPING(Name, Label, Word, RuleOfKind)                                                       \
    {                                                                                                   \
        Label,                                                                                          \
            [](FbxSceneCheckUtility& checker, const FbxGeometry& geometry, int i, const Counts& counts, \
               const FbxString& prefix) {                                                               \
                return Check(checker, *geometry.GetElement##Name(i), counts, Word, prefix, RuleOfKind); \
            },                                                                                          \
            [](const FbxGeometry& geometry) { return geometry.GetElement##Name##Count(); }              \
    }

// GeometryHaveInvalidData goes through this table from top to bottom, so the order of the rows is
// the order of the messages, and a new kind needs no more than a row. Materials have a row written
// out, because their limit is the number of materials on the node, not a count that follows the
// mapping. Polygon groups are left to MeshHaveInvalidData, since only a mesh has them.
const Kind kKinds[] = {
    {"LayerElementMaterial",
     [](FbxSceneCheckUtility& checker, const FbxGeometry& geometry, int i, const Counts& counts,
        const FbxString& prefix) {
         // Polygons pick a material of the node by number, so a direct reference is refused and
         // `expected` serves as the limit of the indices.
         return checker.CheckLayerElement(*geometry.GetElementMaterial(i), counts.mMaterials, "material",
                                          prefix, FbxSceneCheckUtility::eNeverDirect);
     },
     [](const FbxGeometry& geometry) { return geometry.GetElementMaterialCount(); }},
    BY_MAPPING(Normal, "LayerElementNormal", "normals", kAny),
    BY_MAPPING(VertexColor, "LayerElementVertexColor", "vertex color", kAny),
    BY_MAPPING(UV, "LayerElementUV", "uv", kAny),
    BY_MAPPING(Tangent, "LayerElementTangent", "tangent", kAny),
    BY_MAPPING(Binormal, "LayerElementBinormal", "binormal", kAny),
    BY_MAPPING(Visibility, "LayerElementVisibility", "visibility", kAny),
    BY_MAPPING(Smoothing, "LayerElementSmoothing", "smoothing", kDirect),
    BY_MAPPING(VertexCrease, "LayerElementVertexCrease", "vertexcrease", kDirect),
    BY_MAPPING(EdgeCrease, "LayerElementEdgeCrease", "edgecrease", kDirect),
    BY_MAPPING(Hole, "LayerElementHole", "hole", kDirect),
};
#undef BY_MAPPING

// Extends "Mesh(Cube) " to "Mesh(Cube) [LayerElementUV(0)]: ", so that a message names the
// geometry, the kind and which one of it.
FbxString ElementPrefix(const FbxString& prefix, const char* label, int index) {
    return prefix + "[" + label + "(" + std::to_string(index).c_str() + ")]: ";
}

// Whether any of the indices, which may be null, leads to none of the points.
bool HasBadIndex(const int* indices, int count, int points) {
    // Without an array there is nothing bad. With 8 points, 0 to 7 lead somewhere, while -1 and 8
    // do not.
    return indices && std::any_of(indices, indices + count,
                                  [points](int index) { return index < 0 || index >= points; });
}

// Whether the first skin moves points that aren't there.
bool HasBadSkin(const FbxGeometry& geometry) {
    if (geometry.GetDeformerCount(FbxDeformer::eSkin) == 0) return false;
    const FbxSkin* skin = static_cast<const FbxSkin*>(geometry.GetDeformer(0, FbxDeformer::eSkin));
    const int points = geometry.GetControlPointsCount();
    for (int i = 0; i < skin->GetClusterCount(); ++i) {
        // Entries that WithoutGonePoints leaves out are not held against the skin. The local
        // variable keeps the filtered arrays alive while HasBadIndex reads them through a bare
        // pointer.
        const FbxControlPointWeights weights = skin->WithoutGonePoints(skin->GetCluster(i)->GetWeightList());
        if (HasBadIndex(weights.mIndices.GetArray(), weights.GetCount(), points)) return true;
    }
    return false;
}

}  // namespace

bool FbxSceneCheckUtility::GeometryHaveInvalidData(const FbxGeometry* geometry, const FbxString& prefix) {
    if (!geometry) return false;
    // Counted once for all elements, since the checks change nothing in the geometry.
    const Counts counts(*geometry);
    bool invalid = false;
    for (const Kind& kind : kKinds)
        for (int i = 0; i < kind.mCount(*geometry); ++i)
            if (kind.mCheck(*this, *geometry, i, counts, ElementPrefix(prefix, kind.mLabel, i)))
                invalid = true;
    return HasBadSkin(*geometry) || invalid;
}

// ---- Geometries

bool FbxSceneCheckUtility::MeshHaveInvalidData(const FbxGeometry* geometry, const FbxString& name) {
    if (!geometry || !geometry->Is<FbxMesh>()) return false;
    const FbxMesh& mesh = static_cast<const FbxMesh&>(*geometry);
    const FbxString prefix = FbxString("Mesh(") + name + ") ";
    // Runs first, so that the faults of the elements stand before those of the polygons in the
    // list. Its answer is only ever raised to true afterwards.
    bool invalid = GeometryHaveInvalidData(geometry, prefix);
    // Polygon vertices are indices into the control points, and anything that follows one outside
    // the range would read past the points.
    if (HasBadIndex(mesh.GetPolygonVertices(), mesh.GetPolygonVertexCount(), mesh.GetControlPointsCount()))
        invalid = Record(prefix + "[PolygonVertices]: Invalid index");
    // Groups are held against the number of polygons whatever their mapping, which is why they go
    // straight to CheckLayerElement and not through MaxCountLimit.
    for (int i = 0; i < mesh.GetElementPolygonGroupCount(); ++i)
        if (CheckLayerElement(*mesh.GetElementPolygonGroup(i), mesh.GetPolygonCount(), "polygongroup",
                              ElementPrefix(prefix, "LayerElementPolygonGroup", i), eAnyReference))
            invalid = true;
    return invalid;
}

namespace {

// Serves FbxNurbs and FbxNurbsSurface, which share these three getters. The results are stored
// before they are combined, so that each bad value gets its own message.
template <class Surface>
bool HasBadValues(FbxSceneCheckUtility& checker, const Surface& surface, const FbxString& prefix) {
    const bool mode = checker.CheckSurfaceMode(surface.GetSurfaceMode(), prefix);
    const bool u = checker.CheckSurfaceType(surface.GetUType(), prefix, "U");
    const bool v = checker.CheckSurfaceType(surface.GetVType(), prefix, "V");
    return !mode || !u || !v;
}

}  // namespace

bool FbxSceneCheckUtility::NurbsHaveInvalidData(const FbxGeometry* geometry, const FbxString& name) {
    if (!geometry) return false;
    // The course common to the classes below: elements first, then single values, then whether the
    // whole fits together. `hasBadValues` gets the prefix because it records its own messages;
    // `isSound` only answers, and its message is made here.
    const auto check = [&](const char* kind, auto hasBadValues, auto isSound) {
        const FbxString prefix = FbxString(kind) + "(" + name + ") ";
        const bool badElements = GeometryHaveInvalidData(geometry, prefix);
        const bool badValues = hasBadValues(prefix);
        // Asked even after earlier faults, so an object with a bad type and unsuitable knots gets
        // a message for each.
        if (!isSound()) return Record(prefix + " contains unexpected data values");
        return badElements || badValues;
    };
    if (geometry->Is<FbxNurbs>()) {
        const FbxNurbs& nurbs = static_cast<const FbxNurbs&>(*geometry);
        return check(
            "Nurbs", [&](const FbxString& prefix) { return HasBadValues(*this, nurbs, prefix); },
            [&] { return ValidateObjectData(&nurbs); });
    }
    if (geometry->Is<FbxNurbsSurface>()) {
        const FbxNurbsSurface& surface = static_cast<const FbxNurbsSurface&>(*geometry);
        return check(
            "NurbsSurface", [&](const FbxString& prefix) { return HasBadValues(*this, surface, prefix); },
            [&] { return ValidateObjectData(&surface); });
    }
    // A curve runs in one direction and has no surface mode, so a single type is all there is to
    // test.
    if (geometry->Is<FbxNurbsCurve>()) {
        const FbxNurbsCurve& curve = static_cast<const FbxNurbsCurve&>(*geometry);
        return check(
            "NurbsCurve",
            [&](const FbxString& prefix) { return !CheckSurfaceType(curve.GetType(), prefix, ""); },
            [&] { return ValidateObjectData(&curve); });
    }
    // A patch has its elements and skin checked, nothing more: the two lambdas stand for no bad
    // values and a sound whole. Classes that are none of the four, meshes among them, pass here.
    if (!geometry->Is<FbxPatch>()) return false;
    return check(
        "Patch", [](const FbxString&) { return false; }, [] { return true; });
}

}  // namespace fbxsdk
