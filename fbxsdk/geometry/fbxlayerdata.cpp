/*
 * Keeps the arrays of layer elements in step when components are reordered, removed or split into
 * corners, and moves points and directions by a transform. VisitElements walks a container's
 * layers, VisitArrays picks the arrays in an element that run parallel to the components, and the
 * public functions join the two with a test of the mapping mode. A list of sources drives the
 * rearranging. FbxPointMove works apart from them: its constructor prepares a matrix, which its
 * call operator applies to one vector at a time.
 */
#include "fbxsdk/geometry/fbxlayerdata.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <type_traits>
#include <unordered_set>

namespace fbxsdk {

using Element = FbxLayerElement;

void FbxGatherEntries(FbxLayerElementArray& array, const std::vector<int>& sources) {
    const auto* stored = static_cast<const std::byte*>(array.Stored());
    const int count = array.StoredCount();
    if (!stored || count == 0) return;
    const std::size_t size = array.GetStride();
    // A copy of the old bytes is needed because sources may repeat or run backwards: with {1, 0},
    // writing in place would overwrite entry 0 before it is read.
    const std::vector<std::byte> before(stored, stored + size * std::size_t(count));
    // An array that was too short stays so.
    const auto isWithin = [count](int source) { return source < count; };
    // The new length ends after the last source that the old array has; -1 counts as one. With 3
    // stored entries and sources {2, 5, 0, 7}, kept is 3: the trailing 7 is cut off, and the 5 in
    // between leaves a zero.
    const auto kept = std::find_if(sources.rbegin(), sources.rend(), isWithin).base() - sources.begin();
    array.SetCount(0);
    array.SetCount(static_cast<int>(kept));
    void* data = array.GetLocked(FbxLayerElementArray::eReadWriteLock, array.GetDataType());
    if (!data) return;
    for (std::ptrdiff_t i = 0; i < kept; ++i) {
        const int source = sources[std::size_t(i)];
        if (source < 0 || !isWithin(source)) continue;
        std::memcpy(static_cast<std::byte*>(data) + std::size_t(i) * size,
                    before.data() + std::size_t(source) * size, size);
    }
    array.Release(&data, array.GetDataType());
}

namespace {

void RemoveEntries(FbxLayerElementArray& array, const FbxRemovedRuns& removed, int components) {
    const int count = array.StoredCount();
    // An array that ends before the first removed component has nothing to lose. With 10
    // components and the first removal at 4, an array of 4 entries stays as it is, while one of 12
    // is closed up over its first 10 and loses the 2 beyond them.
    if (count <= (removed.IsEmpty() ? components : std::min(removed.GetFirst(), components))) return;
    void* data = array.GetLocked(FbxLayerElementArray::eReadWriteLock, array.GetDataType());
    if (!data) return;
    const int kept = removed.Close(data, array.GetStride(), std::min(count, components));
    array.Release(&data, array.GetDataType());
    array.SetCount(kept);
}

// Calls visit(array) for the arrays with one entry for each component.
template <class Kind, class Visit>
void VisitArrays(Kind& element, const Visit& visit) {
    // Indexed elements change in their index array alone; the values stay, even those that no
    // index leads to any more.
    if (element.GetReferenceMode() != Element::eDirect) {
        visit(element.GetIndexArray());
        return;
    }
    if constexpr (std::is_same_v<Kind, FbxLayerElementUserData>) {
        for (int column = 0; column < element.GetDirectArrayCount(); ++column) {
            if (void* values = element.GetDirectArrayVoid(column)) {
                visit(*static_cast<FbxLayerElementArray*>(values));
            }
        }
    } else {
        visit(element.GetDirectArray());
    }
}

template <class Kind>
void GatherElement(Kind& element, const std::vector<int>& sources, int count = -1) {
    VisitArrays(element, [&](FbxLayerElementArray& array) {
        if (count >= 0 && array.StoredCount() != count) return;
        FbxGatherEntries(array, sources);
        // New entries are zero, which would hide them. The test of the type leaves out the index
        // array, where zero is a position and not a flag.
        if (!std::is_same_v<Kind, FbxLayerElementVisibility> || array.GetDataType() != eFbxBool) return;
        constexpr bool kIsVisible = true;
        for (std::size_t i = 0; i < sources.size(); ++i) {
            if (sources[i] < 0) array.SetAt(static_cast<int>(i), &kIsVisible, eFbxBool);
        }
    });
}

// Calls visit(element) for all elements in the layers, each once although layers may share it.
template <class Visit>
void VisitElements(FbxLayerContainer& container, const Visit& visit) {
    // A shared element that came up twice would be rearranged twice, so that one removal would
    // take out further entries.
    std::unordered_set<const Element*> done;
    const auto once = [&](auto* element) {
        if (element && done.insert(element).second) visit(*element);
    };
    for (int i = 0; i < container.GetLayerCount(); ++i) {
        FbxLayer& layer = *container.GetLayer(i);
#define FBX_VISIT(Kind, Slot, Class) once(layer.Get##Slot());
        FBX_LAYER_ELEMENT_KINDS(FBX_VISIT)
#undef FBX_VISIT
        for (int channel = Element::eTextureDiffuse; Element::IsTextureChannel(channel); ++channel) {
            once(layer.GetTextures(static_cast<Element::EType>(channel)));
            once(layer.GetUVs(static_cast<Element::EType>(channel)));
        }
    }
}

}  // namespace

void FbxGatherLayers(FbxLayerContainer& container, Element::EMappingMode mapping,
                     const std::vector<int>& sources, int count) {
    VisitElements(container, [&](auto& element) {
        if (element.GetMappingMode() == mapping) GatherElement(element, sources, count);
    });
}

void FbxRemoveFromLayers(FbxLayerContainer& container, Element::EMappingMode mapping,
                         const FbxRemovedRuns& removed, int components) {
    VisitElements(container, [&](auto& element) {
        if (element.GetMappingMode() != mapping) return;
        VisitArrays(element, [&](FbxLayerElementArray& array) { RemoveEntries(array, removed, components); });
    });
}

void FbxGatherPoints(FbxGeometryBase& geometry, const std::vector<int>& sources) {
    const FbxVector4* points = geometry.GetControlPoints();
    std::vector<FbxVector4> gathered;
    gathered.reserve(sources.size());
    for (const int source : sources) {
        // Each source must be the index of an existing point: -1 has no meaning here, unlike in
        // FbxGatherEntries.
        gathered.push_back(points[source]);
    }
    // Without its shapes: they are gathered, too.
    geometry.FbxGeometryBase::SetControlPointCount(static_cast<int>(sources.size()));
    std::copy(gathered.begin(), gathered.end(), geometry.GetControlPoints());
    FbxGatherLayers(geometry, Element::eByControlPoint, sources);
}

void FbxSpreadToCorners(FbxLayerContainer& container, const std::vector<int>& corners) {
    VisitElements(container, [&](auto& element) {
        using Value = typename std::remove_reference_t<decltype(element)>::ValueType;
        constexpr bool kHasSeams = std::is_same_v<Value, FbxVector4> || std::is_same_v<Value, FbxVector2> ||
                                   std::is_same_v<Value, FbxColor>;
        if (!kHasSeams || element.GetMappingMode() != Element::eByControlPoint) return;
        // With corners {0, 1, 2, 2, 1, 3}, four direct normals become six. An indexed element gets
        // six indices and keeps its four values.
        GatherElement(element, corners);
        element.SetMappingMode(Element::eByPolygonVertex);
    });
}

namespace {

// Whether the transform turns, mirrors and scales evenly, and does nothing else.
bool KeepsAngles(const FbxAMatrix& transform) {
    const double square = transform.GetRow(0).SquareLength();
    for (int i = 0; i < 3; ++i) {
        for (int j = i; j < 3; ++j) {
            const double product = transform.GetRow(i).DotProduct(transform.GetRow(j));
            // Written as a negated comparison so that a NaN fails, too. A scaling of (2, 2, 2)
            // gives products of 4 on the diagonal and 0 beside it and passes; (2, 2, 3) gives 9
            // against 4 and fails.
            if (!(std::abs(product - (i == j ? square : 0.0)) <= 1e-6 * square)) return false;
        }
    }
    return true;
}

}  // namespace

// What is scaled flat only turns: some of its directions would end.
FbxPointMove::FbxPointMove(const FbxAMatrix& transform, Element::EType type)
    : mRestoresLength(!KeepsAngles(transform) && transform.HasInverse()) {
    if (mRestoresLength) {
        mMatrix = transform;
        mMatrix.SetTOnly(FbxVector4());
        // Normals need the inverse transpose: with x scaled by 2, the tangent (1, -1, 0) becomes
        // (2, -1, 0) and the normal (1, 1, 0) becomes (0.5, 1, 0), whose product with it is still
        // zero.
        if (type == Element::eNormal) mMatrix = mMatrix.Inverse().Transpose();
        return;
    }
    mMatrix = FbxAMatrix::FromAngles(transform.GetR());
    // A mirrored space has three negative scalings.
    if (transform.GetS()[0] < 0.0) mMatrix.MultSM(FbxVector4(-1.0, -1.0, -1.0));
}

FbxVector4 FbxPointMove::operator()(const FbxVector4& value) const {
    FbxVector4 moved = mMatrix.MultT(value);
    const double length = mRestoresLength ? moved.Length() : 0.0;
    // Covers the pure rotation, whose lengths hold anyway, and a zero vector, which would lead to
    // a division by zero.
    if (!(length > 0.0)) return moved;
    const double factor = value.Length() / length;
    return FbxVector4(moved[0] * factor, moved[1] * factor, moved[2] * factor, moved[3]);
}

}  // namespace fbxsdk
