// The records of target shapes: the control points that differ from the base geometry, and on meshes the
// normals there or all layer elements, as differences. The reader's side is fbxreaderfbxbase_shapes.cpp.
#include <cmath>
#include <optional>

#include "fbxsdk/base/fbxmultimap.h"
#include "fbxsdk/base/fbxscopeguard.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxwriterfbx7_impl.h"
#include "fbxsdk/fileio/fbx/fbx7elementvalues.h"
#include "fbxsdk/fileio/fbx/fbxgeometryrecords.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/objects/fbxcloneset.h"
#include "fbxsdk/objects/fbxloadedcontent.h"
#include "fbxsdk/rigging/fbxblendshape.h"
#include "fbxsdk/rigging/fbxblendshapechannel.h"
#include "fbxsdk/rigging/fbxshape.h"

namespace fbxsdk {

namespace {

// Writes a target shape as the control points that moved and, on meshes, the normals or layer
// elements that go with them. WriteShape picks the legacy or the extended form by the file's
// version and the shape's style; shapes nested in a geometry take the legacy form. Both forms
// first collect the changed control points with FindShapeValidIndices, and the lists written next
// follow that order. The extended form turns a clone's layer elements into differences and hands
// them to the writers for ordinary layers.
constexpr double kSmallest = 1e-6;

// Values that are no numbers differ.
bool Differs(const FbxVector4& a, const FbxVector4& b) {
    // The fourth component isn't compared. A coordinate that moves by 0.0000005 counts as
    // unchanged, one that moves by 0.00001 as changed.
    return !(std::fabs(a[0] - b[0]) <= kSmallest && std::fabs(a[1] - b[1]) <= kSmallest &&
             std::fabs(a[2] - b[2]) <= kSmallest);
}
bool Differs(const FbxColor& a, const FbxColor& b) {
    return !(std::fabs(a.mRed - b.mRed) <= kSmallest && std::fabs(a.mGreen - b.mGreen) <= kSmallest &&
             std::fabs(a.mBlue - b.mBlue) <= kSmallest && std::fabs(a.mAlpha - b.mAlpha) <= kSmallest);
}
bool Differs(const FbxVector2& a, const FbxVector2& b) {
    // Texture coordinates have no tolerance: the smallest change counts.
    return !(a[0] == b[0] && a[1] == b[1]);
}

// What a shape's value adds to the base's, seen through the base's pivot, which files don't have.
class Fbx7ShapeDifference {
public:
    // Only an exact identity lets Seen skip the pivot, as the tolerance is zero.
    explicit Fbx7ShapeDifference(const FbxPointMove& pivot)
        : mPivot(pivot), mHasPivot(!pivot.IsIdentity(0.0)) {}

    // The value itself.
    FbxVector4 Seen(const FbxVector4& value) const { return mHasPivot ? mPivot(value) : value; }
    // Colours and texture coordinates have no place in space, so the pivot leaves them alone.
    // Vectors take the overload above.
    template <class T>
    const T& Seen(const T& value) const {
        return value;
    }

    FbxVector4 operator()(const FbxVector4& value, const FbxVector4& baseValue) const {
        const FbxVector4 a = Seen(value);
        const FbxVector4 b = Seen(baseValue);
        // The pivot is applied to both sides before they are subtracted. The fourth component is
        // the shape's own and no difference: (1, 2, 3, 1) against (1, 0, 3, 1) gives (0, 2, 0, 1).
        return FbxVector4(a[0] - b[0], a[1] - b[1], a[2] - b[2], value[3]);
    }
    FbxColor operator()(const FbxColor& value, const FbxColor& baseValue) const {
        // The constructor would clamp negative differences.
        FbxColor difference;
        difference.mRed = value.mRed - baseValue.mRed;
        difference.mGreen = value.mGreen - baseValue.mGreen;
        difference.mBlue = value.mBlue - baseValue.mBlue;
        difference.mAlpha = value.mAlpha - baseValue.mAlpha;
        return difference;
    }
    FbxVector2 operator()(const FbxVector2& value, const FbxVector2& baseValue) const {
        return FbxVector2(value[0] - baseValue[0], value[1] - baseValue[1]);
    }

private:
    FbxPointMove mPivot;
    bool mHasPivot;
};

// Needs at least one triple, since it takes the address of the first. Callers pad an empty list
// with a zero triple.
void WriteTriples(FbxIO& container, const char* name, const std::vector<FbxDouble3>& triples) {
    container.FieldWriteBegin(name);
    container.FieldWriteArrayD(static_cast<int>(triples.size()), triples[0].Buffer(), 3);
    container.FieldWriteEnd();
}

}  // namespace

bool FbxWriterFbx7_Impl::WriteShape(const FbxShape& shape) {
    FbxGeometry* base = shape.GetBaseGeometry();
    if (!base) return false;
    // Must live until the shape is written, because everything below reads the base's points and
    // layers.
    const auto baseContent = FbxBorrowContent(*base, &mStatus);
    const int version = GetRulesVersion();
    // Versions before 201900 get the legacy form even if the shape asks for the extended one.
    if (version < 201900 || shape.IsLegacyStyle()) return WriteLegacyShape(*base, shape, version);
    return WriteExtendedShape(*base, shape);
}

// A geometry without nested shapes is no failure. A shape that has no base is passed over, as
// there is nothing to compare it with.
bool FbxWriterFbx7_Impl::WriteNestedShapes(const FbxGeometry& geometry) {
    const auto shapes = mNestedShapes.find(&geometry);
    if (shapes == mNestedShapes.end()) return true;
    for (const auto& [shape, name] : shapes->second) {
        const FbxGeometry* base = shape->GetBaseGeometry();
        if (!base) continue;
        const auto content = FbxBorrowContent(*shape, &mStatus);
        // Readers take what stands before "::" for a prefix.
        WriteBlock(*mContainer, "Shape", name.Find("::") < 0 ? name : shape->GetNameSpacePrefix() + name,
                   [&] { WriteLegacyShape(*base, *shape, 201100); });
    }
    return true;
}

bool FbxWriterFbx7_Impl::WriteLegacyShape(const FbxGeometry& base, const FbxShape& shape, int version) {
    // Nested shapes come with 201100 whatever the file's version is, and so have no version
    // record.
    if (version != 201100) mContainer->FieldWriteI("Version", 100);
    std::vector<int> changed;
    FindShapeValidIndices(base, shape, changed);
    // The legacy form holds differences even for a shape in absolute mode.
    WriteShapeControlPoints(base, shape, changed, false);
    WriteShapeLegacyAttributes(base, shape, changed);
    return true;
}

bool FbxWriterFbx7_Impl::WriteExtendedShape(const FbxGeometry& base, const FbxShape& shape) {
    mContainer->FieldWriteI("Version", 101);
    std::vector<int> changed;
    FindShapeValidIndices(base, shape, changed);
    WriteShapeControlPoints(base, shape, changed, shape.IsAbsoluteMode());
    // The result is ignored on purpose: false only says that there were no layers to write, as
    // with a base that is no mesh.
    WriteShapeAttributes(base, shape);
    return true;
}

// Appends in ascending order, so the list should come in empty. With different numbers of control
// points nothing is compared and the list stays empty, which the callers write as a shape without
// changes.
bool FbxWriterFbx7_Impl::FindShapeValidIndices(const FbxGeometry& base, const FbxShape& shape,
                                               std::vector<int>& changed) {
    const int count = base.GetControlPointsCount();
    if (count != shape.GetControlPointsCount()) return false;
    const FbxVector4* basePoints = base.GetControlPoints();
    const FbxVector4* points = shape.GetControlPoints();
    for (int i = 0; i < count; ++i) {
        if (Differs(points[i], basePoints[i])) changed.push_back(i);
    }
    return !changed.empty();
}

void FbxWriterFbx7_Impl::WriteShapeControlPoints(const FbxGeometry& base, const FbxShape& shape,
                                                 const std::vector<int>& changed, bool isAbsolute) {
    // A shape that changes nothing is told by a single index with a zero behind it.
    const int noChange = isAbsolute ? -1 : 0;
    // Indexes and vertices run side by side: with the points 4 and 9 changed, there are two
    // indices and six numbers, the first three for point 4.
    mContainer->FieldWriteBegin("Indexes");
    mContainer->FieldWriteArrayI(changed.empty() ? 1 : static_cast<int>(changed.size()),
                                 changed.empty() ? &noChange : changed.data());
    mContainer->FieldWriteEnd();

    const FbxVector4* basePoints = base.GetControlPoints();
    const FbxVector4* points = shape.GetControlPoints();
    FbxAMatrix pivot;
    const Fbx7ShapeDifference difference(FbxPointMove(base.GetPivot(pivot)));
    // The one zero triple of an unchanged shape goes with the single index above.
    std::vector<FbxDouble3> vertices(std::max<std::size_t>(changed.size(), 1), FbxDouble3(0.0, 0.0, 0.0));
    for (std::size_t i = 0; i < changed.size(); ++i) {
        const int point = changed[i];
        const FbxVector4 value =
            isAbsolute ? difference.Seen(points[point]) : difference(points[point], basePoints[point]);
        vertices[i] = FbxDouble3(value[0], value[1], value[2]);
    }
    WriteTriples(*mContainer, "Vertices", vertices);
}

// Finds for each control point the first polygon corner that uses it, or -1. Corners on the points
// 0, 1, 2, 2, 1, 3 give 0, 1, 2 and 5. One mesh is remembered, by its address, which serves
// several shapes of the same base; its polygons mustn't change meanwhile. The result holds until
// another mesh is asked for.
const std::vector<int>& FbxWriterFbx7_Impl::GetFirstCorners(const FbxMesh& mesh) {
    if (mFirstCorners.mMesh == &mesh) return mFirstCorners.mCorners;
    mFirstCorners = {&mesh, std::vector<int>(static_cast<std::size_t>(mesh.GetControlPointsCount()), -1)};
    std::vector<int>& corners = mFirstCorners.mCorners;
    const int* points = mesh.GetPolygonVertices();
    // Runs backwards so that the lowest corner of a point is stored last and stays.
    for (int corner = mesh.GetPolygonVertexCount() - 1; corner >= 0; --corner) {
        // Corners that name no existing control point are skipped, as they would index outside the
        // list.
        if (points[corner] >= 0 && static_cast<std::size_t>(points[corner]) < corners.size())
            corners[static_cast<std::size_t>(points[corner])] = corner;
    }
    return corners;
}

void FbxWriterFbx7_Impl::WriteShapeLegacyAttributes(const FbxGeometry& base, const FbxShape& shape,
                                                    const std::vector<int>& changed) {
    // Without normals on the base the record has no "Normals" at all. With them it has one triple
    // for each index written, and those are zeros when the two sides can't be compared.
    if (base.GetAttributeType() != FbxNodeAttribute::eMesh || !base.GetElementNormal()) return;
    const Fbx7ElementValues<FbxVector4> baseNormals(base.GetElementNormal());
    const Fbx7ElementValues<FbxVector4> normals(shape.GetElementNormal());
    std::vector<FbxDouble3> differences(std::max<std::size_t>(changed.size(), 1), FbxDouble3(0.0, 0.0, 0.0));
    if (normals.IsComparableTo(baseNormals)) {
        // A control point has one normal here: that of its first corner.
        const std::vector<int>* corners = baseNormals.GetMapping() == FbxLayerElement::eByPolygonVertex
                                              ? &GetFirstCorners(static_cast<const FbxMesh&>(base))
                                              : nullptr;
        const Fbx7ShapeDifference difference(
            FbxGeometryRecords::GetPivotTurn(base, FbxLayerElement::eNormal));
        for (std::size_t i = 0; i < changed.size(); ++i) {
            // Normals kept for each corner are looked up by corner, others by the control point's
            // own index.
            const int component = corners ? (*corners)[static_cast<std::size_t>(changed[i])] : changed[i];
            const FbxVector4* value = normals.Get(component);
            const FbxVector4* baseValue = baseNormals.Get(component);
            // Leaves the zero triple in place, so that later normals still line up with their
            // indices.
            if (!value || !baseValue) continue;
            const FbxVector4 normal = difference(*value, *baseValue);
            differences[i] = FbxDouble3(normal[0], normal[1], normal[2]);
        }
    }
    WriteTriples(*mContainer, "Normals", differences);
}

// -- All layer elements --

namespace {

// How ConvertToDeltas treats a kind of element. Skipping zeros has an effect only when differences
// are written, not in absolute mode.
struct DeltaOptions {
    bool mIsAbsolute;
    // A value that is zero counts as unchanged.
    bool mSkipsZero;
};

// Makes the shape's element one of differences to the base's: an index for each component, -1 where nothing
// changes. False, with nothing changed, when the two don't belong to the same components.
template <class T>
bool ConvertToDeltas(FbxLayerElementTemplate<T>& element, const FbxLayerElementTemplate<T>& baseElement,
                     const Fbx7ShapeDifference& difference, const DeltaOptions& options, const T& zero) {
    // Reads the very arrays that are replaced at the end, so the results are gathered apart and
    // put back only after the loop.
    const Fbx7ElementValues<T> values(&element);
    const Fbx7ElementValues<T> baseValues(&baseElement);
    if (!values.IsComparableTo(baseValues)) return false;

    const int count = values.GetCount();
    std::vector<int> indices(static_cast<std::size_t>(count), -1);
    std::vector<T> deltas;
    for (int i = 0; i < count; ++i) {
        const T* value = values.Get(i);
        const T* baseValue = baseValues.Get(i);
        if (!value || !baseValue || !Differs(*value, *baseValue)) continue;
        if (!options.mIsAbsolute && options.mSkipsZero && !Differs(*value, zero)) continue;
        // The index is taken before the value is added. If components 1 and 3 of four change, the
        // indices are -1, 0, -1, 1 and there are two values.
        indices[static_cast<std::size_t>(i)] = static_cast<int>(deltas.size());
        deltas.push_back(options.mIsAbsolute ? difference.Seen(*value) : difference(*value, *baseValue));
    }
    element.GetDirectArray().SetValues(deltas);
    element.GetIndexArray().SetValues(indices);
    // The indices just set mean nothing in another mode.
    element.SetReferenceMode(FbxLayerElement::eIndexToDirect);
    return true;
}

// All elements of a kind, up to the first that can't be converted.
template <class T>
void ConvertKindToDeltas(FbxShape& shape, const FbxGeometry& base, FbxLayerElement::EType type,
                         const DeltaOptions& options, const T& zero) {
    // The part of the pivot that matters depends on the kind of element, so it is asked for once
    // per kind.
    const Fbx7ShapeDifference difference(FbxGeometryRecords::GetPivotTurn(base, type));
    using Element = FbxLayerElementTemplate<T>;
    for (int i = 0;; ++i) {
        FbxLayer* layer = shape.GetLayer(i, type);
        const FbxLayer* baseLayer = base.GetLayer(i, type);
        if (!layer || !baseLayer) return;
        // The casts trust the caller to pass the value type that belongs to the element type, such
        // as FbxColor for vertex colours.
        auto& element = static_cast<Element&>(*layer->GetLayerElementOfType(type));
        const auto& baseElement = static_cast<const Element&>(*baseLayer->GetLayerElementOfType(type));
        if (!ConvertToDeltas(element, baseElement, difference, options, zero)) return;
    }
}

}  // namespace

// Works on a clone because ConvertToDeltas overwrites the elements, and the caller's shape must
// keep its values. Returns false when there is nothing to write.
bool FbxWriterFbx7_Impl::WriteShapeAttributes(const FbxGeometry& base, const FbxShape& shape) {
    if (base.GetAttributeType() != FbxNodeAttribute::eMesh) return false;
    // In no document, so that nothing takes it for a part of the scene.
    FbxShape* deltas = static_cast<FbxShape*>(FbxCloneWithoutParts(shape, nullptr));
    // Destroys the clone on each way out, including the early return below.
    const FbxScopeGuard endDeltas([&] { deltas->Destroy(); });
    const bool isAbsolute = shape.IsAbsoluteMode();
    for (const auto type : {FbxLayerElement::eNormal, FbxLayerElement::eBinormal, FbxLayerElement::eTangent})
        ConvertKindToDeltas(*deltas, base, type, {isAbsolute, false}, FbxVector4(0.0, 0.0, 0.0, 0.0));
    FbxColor noColor;
    // Alpha has to be zero as well, or a colour of four zeros would differ from this one and not
    // be skipped.
    noColor.mRed = noColor.mGreen = noColor.mBlue = noColor.mAlpha = 0.0;
    ConvertKindToDeltas(*deltas, base, FbxLayerElement::eVertexColor, {isAbsolute, true}, noColor);
    ConvertKindToDeltas(*deltas, base, FbxLayerElement::eUV, {isAbsolute, false}, FbxVector2(0.0, 0.0));

    // The element writers note in this map what they have written, and WriteLayers needs it to
    // build the layers, so it has to come last.
    FbxMultiMap elements(20);
    WriteFbxLayerElementNormals(*deltas, elements);
    WriteFbxLayerElementBinormals(*deltas, elements);
    WriteFbxLayerElementTangents(*deltas, elements);
    WriteFbxLayerElementVertexColors(*deltas, elements);
    WriteFbxLayerElementUVs(*deltas, elements);
    if (elements.GetCount() == 0) return false;
    return WriteLayers(*deltas, elements);
}

}  // namespace fbxsdk
