/*
 * Turns shapes that list only their changed control points into shapes with all points, and with
 * the normals and other layer elements that go with them. Rebuild drives it for one shape at a
 * time: it copies the changes out, places the points, and then turns, regenerates or expands the
 * elements according to the kind of shape. One object serves many shapes of the same base and
 * keeps what it derives from that base, so between calls mPoints must equal the base's points and
 * mIsNear must be all false. Where few pages change, arrays are stored over shared pages, and only
 * the values that differ are written, to keep the other pages shared.
 */
#include "fbxsdk/fileio/fbx/fbx7shapebase.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <numeric>

#include "fbxsdk/base/fbxscopeguard.h"
#include "fbxsdk/fileio/fbx/fbx7elementvalues.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/objects/fbxcloneset.h"
#include "fbxsdk/rigging/fbxshape.h"

namespace fbxsdk {

namespace {

bool IsMesh(const FbxGeometry& geometry) {
    return geometry.GetAttributeType() == FbxNodeAttribute::eMesh;
}

// Looks at the first three components only, each by itself. A NaN isn't zero.
bool IsZero(const FbxVector4& v) {
    return std::fabs(v[0]) <= 1e-6 && std::fabs(v[1]) <= 1e-6 && std::fabs(v[2]) <= 1e-6;
}

// The tolerance of 1e-6 applies to each axis and not to an angle, so the two vectors should have
// the same length: (0,1,0) and (0,2,0) count as different.
bool IsSameDirection(const FbxVector4& a, const FbxVector4& b) {
    return IsZero(FbxVector4(a[0] - b[0], a[1] - b[1], a[2] - b[2]));
}

void AddToNormal(FbxVector4& normal, const FbxVector4& difference) {
    for (int axis = 0; axis < 3; ++axis)
        normal[axis] += difference[axis];
    normal.Normalize();
}

// As DotProduct, but inline: it is needed for each corner of each shape.
double Dot(const FbxVector4& a, const FbxVector4& b) {
    return a[0] * b[0] + a[1] * b[1] + a[2] * b[2];
}

// False for a zero vector, for NaN, and for values so small or large that the square underflows to
// 0 or overflows: all that can't be divided by its length.
bool HasDirection(const FbxVector4& v) {
    const double square = Dot(v, v);
    return square > 0.0 && std::isfinite(square);
}

// The normal, turned by the smallest rotation between two others, which have length 1 or 0.
FbxVector4 Turn(const FbxVector4& normal, const FbxVector4& from, const FbxVector4& to) {
    // Without a direction to turn to, the normal stays. Without a normal, or a direction to turn
    // from, the target itself is the best answer, which is how missing normals get filled in.
    if (!HasDirection(to)) return normal;
    if (!HasDirection(normal) || !HasDirection(from)) return to;
    if (IsSameDirection(from, to)) return normal;
    if (IsSameDirection(normal, from)) return to;
    // Reflected along the middle of the two, and then along the second: exact also where they are nearly
    // opposite. Where they are opposite, they have no middle.
    const FbxVector4 middle(from[0] + to[0], from[1] + to[1], from[2] + to[2]);
    // With from (1,0,0), to (0,1,0) and normal (0,1,0), middle is (1,1,0), part is 1 and along is
    // 0, which gives (-1,0,0): a quarter turn. With opposite directions part is 0 and only the
    // share along `from` is reversed: (0.6,0.8,0) becomes (-0.6,0.8,0) for from (1,0,0).
    const double part = IsZero(middle) ? 0.0 : 2.0 * Dot(normal, middle) / Dot(middle, middle);
    const double along = 2.0 * Dot(normal, from);
    FbxVector4 turned = normal;
    for (int axis = 0; axis < 3; ++axis)
        turned[axis] += along * to[axis] - part * middle[axis];
    // Reflections keep the length, so this is about the length of the incoming normal, which
    // HasDirection has shown not to be 0.
    const double length = std::sqrt(Dot(turned, turned));
    for (int axis = 0; axis < 3; ++axis)
        turned[axis] /= length;
    return turned;
}

// ---- Elements of shapes in the extended form: an index for each component, -1 for one that doesn't change

FbxVector4 Sum(const FbxVector4& a, const FbxVector4& b) {
    // The last one, a tangent's handedness, is the shape's own in files.
    return FbxVector4(a[0] + b[0], a[1] + b[1], a[2] + b[2], b[3]);
}
FbxVector2 Sum(const FbxVector2& a, const FbxVector2& b) {
    return FbxVector2(a[0] + b[0], a[1] + b[1]);
}
FbxColor Sum(const FbxColor& a, const FbxColor& b) {
    // The constructor would clamp bright colours.
    FbxColor sum;
    sum.mRed = a.mRed + b.mRed;
    sum.mGreen = a.mGreen + b.mGreen;
    sum.mBlue = a.mBlue + b.mBlue;
    sum.mAlpha = a.mAlpha + b.mAlpha;
    return sum;
}

// `unchanged`: the value of a component that doesn't change, unless values are absolute; null for the base's.
// Calls store(array of the element, its values). False for an element that holds no differences.
template <class T, class Store>
bool ExpandElement(FbxLayerElementTemplate<T>& element, const FbxLayerElementTemplate<T>& baseElement,
                   bool isAbsolute, const T* unchanged, const Store& store) {
    const Fbx7ElementValues<T> differences(&element);
    const Fbx7ElementValues<T> baseValues(&baseElement);
    // Checked before anything is written: an element that is refused stays as it was read.
    if (element.GetReferenceMode() != FbxLayerElement::eIndexToDirect ||
        !differences.IsComparableTo(baseValues))
        return false;
    const int count = differences.GetCount();
    // The results are collected apart, because the views refer to the element's own arrays, which
    // store overwrites. Neither view of the values may be used after that.
    std::vector<T> values(static_cast<std::size_t>(count));
    for (int i = 0; i < count; ++i) {
        const T* difference = differences.Get(i);
        const T* baseValue = baseValues.Get(i);
        T& value = values[static_cast<std::size_t>(i)];
        // Covers index -1 and any other index outside the direct array. With neither a fixed value
        // nor one in the base, the component keeps the default of its type.
        if (!difference) {
            const T* same = unchanged && !isAbsolute ? unchanged : baseValue;
            if (same) value = *same;
        } else {
            // With a base value of (1, 0) and a difference of (0.5, 0), the result is (1.5, 0), or
            // (0.5, 0) if values are absolute.
            value = isAbsolute || !baseValue ? *difference : Sum(*baseValue, *difference);
        }
    }
    store(element.GetDirectArray(), values);
    // Laid out as in the base: with indices where that has some.
    element.SetReferenceMode(baseElement.GetReferenceMode());
    // The old indices held -1 and places among the differences, which mean nothing for the new
    // values.
    if (element.GetReferenceMode() == FbxLayerElement::eDirect) {
        element.GetIndexArray().Clear();
    } else {
        std::vector<int> indices(static_cast<std::size_t>(count));
        // Each component now has a value of its own, so component i names value i. These indices
        // are the same for all shapes of one base element, which lets them share pages.
        std::iota(indices.begin(), indices.end(), 0);
        store(element.GetIndexArray(), indices);
    }
    return true;
}

// Up to the first that visit refuses: from that one on, all of the kind stand in the file whole.
template <class T, class Visit>
void ForEachElementPair(FbxLayerContainer& shape, const FbxLayerContainer& base, FbxLayerElement::EType type,
                        Visit&& visit) {
    using Element = FbxLayerElementTemplate<T>;
    // Pairs the i-th layer of the shape that has this type with the i-th such layer of the base. A
    // refusal ends the walk for this type only; the other types are still visited.
    for (int i = 0;; ++i) {
        FbxLayer* layer = shape.GetLayer(i, type);
        const FbxLayer* baseLayer = base.GetLayer(i, type);
        if (!layer || !baseLayer) return;
        if (!visit(static_cast<Element&>(*layer->GetLayerElementOfType(type)),
                   static_cast<const Element&>(*baseLayer->GetLayerElementOfType(type))))
            return;
    }
}

// Calls visit(element, element of the base, value of unchanged components) for all that shapes can have.
template <class Visit>
void ForEachShapeElement(FbxShape& shape, const FbxGeometry& base, const Visit& visit) {
    for (const auto type :
         {FbxLayerElement::eNormal, FbxLayerElement::eBinormal, FbxLayerElement::eTangent}) {
        ForEachElementPair<FbxVector4>(shape, base, type, [&](auto& element, const auto& baseElement) {
            return visit(element, baseElement, static_cast<const FbxVector4*>(nullptr));
        });
    }
    // Only colours have a fixed value for components that don't change: all zero, alpha included.
    // It is used for relative shapes; in absolute ones such components take the base's colour.
    FbxColor black;
    black.mRed = black.mGreen = black.mBlue = black.mAlpha = 0.0;
    ForEachElementPair<FbxColor>(
        shape, base, FbxLayerElement::eVertexColor,
        [&](auto& element, const auto& baseElement) { return visit(element, baseElement, &black); });
    ForEachElementPair<FbxVector2>(
        shape, base, FbxLayerElement::eUV, [&](auto& element, const auto& baseElement) {
            return visit(element, baseElement, static_cast<const FbxVector2*>(nullptr));
        });
}

}  // namespace

// The working copy exists only once a shape has needed its normals rebuilt.
Fbx7ShapeBase::~Fbx7ShapeBase() {
    if (mWork) mWork->Destroy();
}

FbxLayerElementNormal& Fbx7ShapeBase::GetNormalsOf(FbxShape& shape) {
    FbxLayer& layer = shape.FirstLayer();
    if (!layer.GetNormals()) layer.SetNormals(FbxLayerElementNormal::Create(&shape, ""));
    return *layer.GetNormals();
}

// What the shape would take with no pages shared, worked out without rebuilding it. For a legacy
// shape of a cube with 8 points and 24 normals by corner that is 8 * 32 + 24 * 32 = 1024 bytes.
std::uint64_t Fbx7ShapeBase::GetRebuiltSize(const FbxGeometry& base, const FbxShape& shape) {
    std::uint64_t size = sizeof(FbxVector4) * static_cast<std::uint64_t>(base.GetControlPointsCount());
    if (!IsMesh(base)) return size;
    if (shape.IsLegacyStyle()) {
        // A base without normals gives a count of 0. The number of points then stands in, as
        // normals are generated by control point in that case.
        const Fbx7ElementValues<FbxVector4> normals(base.GetElementNormal());
        return size + sizeof(FbxVector4) * static_cast<std::uint64_t>(
                                               std::max(normals.GetCount(), base.GetControlPointsCount()));
    }
    // The cast is only there to reuse the walk: this visitor changes nothing, and returns true so
    // that no element is skipped.
    ForEachShapeElement(const_cast<FbxShape&>(shape), base,
                        [&]<class T>(const FbxLayerElementTemplate<T>&,
                                     const FbxLayerElementTemplate<T>& baseElement, const T*) {
                            const Fbx7ElementValues<T> values(&baseElement);
                            size += sizeof(T) * static_cast<std::uint64_t>(values.GetCount());
                            return true;
                        });
    return size;
}

// ---- What shared values take

// The values of a shared block begin in its first page. A part of a page at the end isn't worth counting.
template <class T>
Fbx7ShapeBase::Values<T>::Values(std::span<T> values) : mValues(values) {
    const auto address = reinterpret_cast<std::uintptr_t>(values.data());
    const std::size_t size = FbxFindSharedBlock(reinterpret_cast<void*>(address / kPage * kPage));
    mSharedCount = size / kPage;
    mIsOwn.resize(mSharedCount);
}

template <class T>
T& Fbx7ShapeBase::Values<T>::operator[](std::size_t index) {
    // Any access counts the page as the shape's own, even one that only reads, so values that stay
    // as they are shouldn't be fetched through this. Further accesses to the same page, or to one
    // that was never shared, change nothing.
    const std::size_t page = index * sizeof(T) / kPage;
    if (page < mIsOwn.size() && !mIsOwn[page]) {
        mIsOwn[page] = true;
        --mSharedCount;
    }
    return mValues[index];
}

template <class T>
std::uint64_t Fbx7ShapeBase::Values<T>::GetSize() const {
    // A page that is still shared counts for one part in kSharedPart of its size. With 10 pages of
    // which 6 are shared, the result is 4 pages plus 6 / kSharedPart.
    return mValues.size_bytes() - mSharedCount * (kPage - kPage / kSharedPart);
}

template <class T>
void Fbx7ShapeBase::StoreValues(FbxLayerElementArrayTemplate<T>& array, std::span<const T> values,
                                const ElementKey& key) {
    // With nothing to share, the array takes the values as they are.
    if (!mPagesNow) {
        mSize += Values<T>(array.Take(values, nullptr)).GetSize();
        return;
    }
    // The first shape with this key leaves its expanded values here as the pattern for the later
    // ones. Maps are chosen by value type, so an element's indices and its values don't collide
    // under the same key.
    std::vector<T>& first = std::get<std::map<ElementKey, std::vector<T>>>(mFirstValues)[key];
    if (first.size() != values.size()) first.assign(values.begin(), values.end());
    Values<T> stored(array.Take(first, mPagesNow));
    if (stored.IsEmpty()) return;
    // Compared with the pattern and not with the stored array, whose access would count the page.
    // Comparing bytes keeps the result exact: 0.0 and -0.0 differ and are written.
    for (std::size_t i = 0; i < values.size(); ++i) {
        if (std::memcmp(&values[i], &first[i], sizeof(T)) != 0) stored[i] = values[i];
    }
    mSize += stored.GetSize();
}

// ---- Shapes

std::uint64_t Fbx7ShapeBase::Rebuild(FbxShape& shape) {
    mSize = 0;
    const std::uint64_t storedSize = mPages.GetSize();
    // Must come first: the changes are copies, and the steps below overwrite the points and
    // normals of the shape they come from.
    const std::vector<Change> changes = TakeChanges(shape);
    // Two shapes take no more memory by themselves.
    const bool isShared = ++mShapeCount > 2 && LeavesPages(changes);
    // Set anew for each shape, null included, as all the steps below take from it whether to
    // share.
    mPagesNow = isShared ? &mPages : nullptr;
    PlacePoints(shape, changes);
    // During the call mPoints holds the points of this shape, which the generation of normals
    // reads. Afterwards only the changed ones go back to the base's, on every way out, so that the
    // next shape starts from the base.
    const FbxScopeGuard restore([&] {
        for (const Change& change : changes)
            mPoints[static_cast<std::size_t>(change.mPoint)] = mBase.GetControlPoints()[change.mPoint];
    });
    if (mKind == ENormals::eOfBase) {
        TurnBaseNormals(shape, changes);
    } else if (IsMesh(mBase) && shape.IsLegacyStyle()) {
        RebuildNormals(shape, changes);
    } else if (IsMesh(mBase)) {
        ForEachShapeElement(shape, mBase, [&](auto& element, const auto& baseElement, const auto* unchanged) {
            // The mode belongs to the key because the same base element expands differently in the
            // two modes.
            const ElementKey key(&baseElement, shape.IsAbsoluteMode());
            return ExpandElement(
                element, baseElement, key.second, unchanged,
                [&]<class T>(FbxLayerElementArrayTemplate<T>& array, const std::vector<T>& values) {
                    StoreValues(array, std::span<const T>(values), key);
                });
        });
    }
    // Pages added to the common store are charged to the shape that caused them, once; later
    // shapes that use them add only their own values.
    return mSize + mPages.GetSize() - storedSize;
}

// ---- Control points

std::vector<Fbx7ShapeBase::Change> Fbx7ShapeBase::TakeChanges(FbxShape& shape) const {
    // Indices without a value, and values without an index, are ignored.
    const int count = std::min(shape.GetControlPointIndicesCount(), shape.GetControlPointsCount());
    int* indices = shape.GetControlPointIndices();
    const FbxVector4* values = shape.GetControlPoints();
    std::span<const FbxVector4> normals;
    if (shape.IsLegacyStyle() && shape.GetElementNormal())
        normals = shape.GetElementNormal()->GetDirectArray().Values();

    std::vector<Change> changes;
    for (int i = 0; i < count; ++i) {
        // For a base of 8 points, indices 2, 9 and 5 leave changes for 2 and 5, and the shape's
        // own list is cut down to these two below.
        if (indices[i] < 0 || indices[i] >= mBase.GetControlPointsCount()) continue;
        const auto at = static_cast<std::size_t>(i);
        changes.push_back(
            {indices[i], values[i], at < normals.size() ? normals[at] : FbxVector4(0, 0, 0, 0)});
    }
    // A shape that changes nothing has a single index, which says nothing.
    const bool isMarker = count == 1 && indices[0] == (shape.IsAbsoluteMode() ? -1 : 0) && IsZero(values[0]);
    // In an absolute shape the marker is -1, which the loop has already dropped. In a relative one
    // it is point 0 with no movement, which is a real change if it has a difference for the
    // normal. The shape keeps its marker index here.
    if (isMarker && (changes.empty() || IsZero(changes[0].mNormal))) return {};
    // Without those outside the base.
    for (std::size_t i = 0; i < changes.size(); ++i)
        indices[i] = changes[i].mPoint;
    shape.SetControlPointIndicesCount(static_cast<int>(changes.size()));
    return changes;
}

// Pages that the system copies one by one take longer than an array that is copied at once.
bool Fbx7ShapeBase::LeavesPages(const std::vector<Change>& changes) const {
    // With half of the points changed or more, hardly a page would stay shared.
    if (changes.size() >= static_cast<std::size_t>(mBase.GetControlPointsCount()) / 2) return false;
    constexpr int kPointsInPage = 4096 / sizeof(FbxVector4);
    std::vector<bool> isChanged(static_cast<std::size_t>(mBase.GetControlPointsCount() / kPointsInPage + 1));
    for (const Change& change : changes)
        isChanged[static_cast<std::size_t>(change.mPoint / kPointsInPage)] = true;
    const auto changedCount = std::count(isChanged.begin(), isChanged.end(), true);
    // With 128 points in a page, a base of 1000 points has 8 pages, and sharing needs fewer than 6
    // of them changed. A base of fewer than 128 points has one page, and 1 * 3 / 4 is 0, so it
    // never shares.
    return static_cast<std::size_t>(changedCount) < isChanged.size() * 3 / 4;
}

void Fbx7ShapeBase::PlacePoints(FbxShape& shape, const std::vector<Change>& changes) {
    const FbxVector4* base = mBase.GetControlPoints();
    const int count = mBase.GetControlPointsCount();
    // Without shared pages, or if the shape can't use them, it gets a full copy of the base's
    // points.
    if (!mPagesNow || !shape.ShareControlPoints(mBase, *mPagesNow)) {
        shape.SetControlPointCount(count);
        std::copy_n(base, count, shape.GetControlPoints());
    }
    // Nothing is read from the shape's pages: that would bring in more of them.
    if (mPoints.empty()) mPoints.assign(base, base + count);
    Values<FbxVector4> points({shape.GetControlPoints(), static_cast<std::size_t>(count)});
    const bool isAbsolute = shape.IsAbsoluteMode();
    for (const Change& change : changes) {
        FbxVector4& point = mPoints[static_cast<std::size_t>(change.mPoint)];
        // Listed twice, a point gets both differences in a relative shape: 2 with 1 and 0.5
        // becomes 3.5. In an absolute one the last value counts.
        for (int axis = 0; axis < 3; ++axis)
            point[axis] = isAbsolute ? change.mValue[axis] : point[axis] + change.mValue[axis];
        points[static_cast<std::size_t>(change.mPoint)] = point;
    }
    mSize += points.GetSize();
}

// ---- Normals

void Fbx7ShapeBase::TurnBaseNormals(FbxShape& shape, const std::vector<Change>& changes) {
    // The differences are already in `changes`, so the layers can go. If the base has no normal
    // for each control point, the shape ends up without layers.
    shape.ClearLayers();
    const Fbx7ElementValues<FbxVector4> baseNormals(mBase.GetElementNormal());
    if (!IsMesh(mBase) || baseNormals.GetMapping() != FbxLayerElement::eByControlPoint ||
        baseNormals.GetCount() != mBase.GetControlPointsCount())
        return;
    if (mNormals.empty()) TakeBaseNormals();
    FbxLayerElementNormal& element = GetNormalsOf(shape);
    element.SetMappingMode(FbxLayerElement::eByControlPoint);
    Values<FbxVector4> normals(element.GetDirectArray().Take(mNormals, mPagesNow));
    // The sum isn't brought to length 1 here, unlike in AddToNormal: (0,1,0) with a difference of
    // (0.1,0,0) gives (0.1,1,0).
    for (const Change& change : changes) {
        for (int axis = 0; axis < 3; ++axis)
            normals[static_cast<std::size_t>(change.mPoint)][axis] += change.mNormal[axis];
    }
    mSize += normals.GetSize();
}

// Only valid after IsMesh has been checked, which Rebuild and TurnBaseNormals do.
const FbxMesh& Fbx7ShapeBase::GetMesh() const {
    return static_cast<const FbxMesh&>(mBase);
}

// The order matters: whether normals go by point or by corner, and the normals that mCorners is
// given, are known only after TakeBaseNormals. By point, mCorners is made later, when a shape
// first needs it.
void Fbx7ShapeBase::PrepareNormals() {
    if (mIsPrepared) return;
    mIsPrepared = true;
    TakeBaseNormals();
    mWork = static_cast<FbxMesh*>(FbxCloneWithoutParts(mBase, nullptr));
    mIsNear.resize(static_cast<std::size_t>(mBase.GetControlPointsCount()));
    if (!mIsByPoint) mCorners.emplace(*mWork, mNormals);
}

void Fbx7ShapeBase::TakeBaseNormals() {
    const Fbx7ElementValues<FbxVector4> values(mBase.GetElementNormal());
    // Normals whose count doesn't fit the mesh are not used. mNormals then stays empty, which the
    // other methods take to mean that the base has none.
    const bool isByCorner = values.GetMapping() == FbxLayerElement::eByPolygonVertex &&
                            values.GetCount() == GetMesh().GetPolygonVertexCount();
    const bool isByPoint = values.GetMapping() == FbxLayerElement::eByControlPoint &&
                           values.GetCount() == mBase.GetControlPointsCount();
    if (!isByCorner && !isByPoint) return;
    mIsByPoint = isByPoint;
    // Resolves the indices, so that place i belongs to component i. One without a valid index
    // stays zero; Turn replaces such a normal with the generated one.
    mNormals.resize(static_cast<std::size_t>(values.GetCount()), FbxVector4(0, 0, 0, 0));
    for (int i = 0; i < values.GetCount(); ++i) {
        if (const FbxVector4* value = values.Get(i)) mNormals[static_cast<std::size_t>(i)] = *value;
    }
}

// The places of the control point's normals.
template <class Visit>
void Fbx7ShapeBase::ForEachComponent(int point, Visit&& visit) const {
    if (mIsByPoint) {
        visit(static_cast<std::size_t>(point));
        return;
    }
    // A control point has one normal for each polygon corner that uses it, and none if no polygon
    // does.
    for (const int corner : mCorners->GetCorners(point))
        visit(static_cast<std::size_t>(corner));
}

void Fbx7ShapeBase::RebuildNormals(FbxShape& shape, const std::vector<Change>& changes) {
    PrepareNormals();
    // By control point, all normals follow the shape; by corner, those that it moves.
    const bool followsPoints = mIsByPoint && (!changes.empty() || mNormals.empty());
    // Around many points that lie apart it takes longer than for all.
    const bool isLocal = mPagesNow || changes.size() < mIsNear.size() / 16;
    // What the array holds at the start. In the local case these are the base's normals, and only
    // those near the changes are replaced; otherwise they are generated for the whole shape and
    // then turned. If generation fails, the base's own are used.
    std::span<const FbxVector4> source = mNormals;
    if (followsPoints) {
        const std::span<const FbxVector4> generated = isLocal ? GetUnturned() : GenerateNormals(shape);
        if (!generated.empty()) source = generated;
    }

    FbxLayerElementNormal& element = GetNormalsOf(shape);
    element.SetMappingMode(mIsByPoint ? FbxLayerElement::eByControlPoint : FbxLayerElement::eByPolygonVertex);
    element.SetReferenceMode(FbxLayerElement::eDirect);
    element.GetIndexArray().Clear();
    // The source may be a view into mWork, which TurnPointNormals generates anew for the base, so
    // it has to be stored before that.
    Values<FbxVector4> normals(element.GetDirectArray().Take(source, mPagesNow));
    if (normals.IsEmpty()) return;
    // One difference that really turns a normal makes the file's differences count at all changed
    // points. If none does, the generated normals stand.
    const bool hasDifferences = std::any_of(changes.begin(), changes.end(),
                                            [this](const Change& change) { return TurnsNormal(change); });
    if (followsPoints && isLocal) {
        TakePointNormals(normals, changes);
    } else if (followsPoints && !mNormals.empty()) {
        TurnPointNormals(normals);
    }
    if (!mIsByPoint && mCorners->HasNormals() && mBase.GetLayer(0)->GetNormals())
        TakeCornerNormals(normals, changes, shape);
    // Has to be last, as it puts the base's normals back at the changed points before adding to
    // them.
    if (hasDifferences) AddDifferences(normals, changes);
    mSize += normals.GetSize();
}

// Needs PrepareNormals first. The result is a view into mWork and lasts until the next call; it is
// empty if generation fails or doesn't give one normal for each control point.
std::span<const FbxVector4> Fbx7ShapeBase::GenerateNormals(const FbxGeometryBase& geometry) {
    std::copy_n(geometry.GetControlPoints(), geometry.GetControlPointsCount(), mWork->GetControlPoints());
    if (!mWork->GenerateNormals(true, true, false)) return {};
    const std::span<const FbxVector4> normals = mWork->GetLayer(0)->GetNormals()->GetDirectArray().Values();
    return normals.size() == mIsNear.size() ? normals : std::span<const FbxVector4>();
}

void Fbx7ShapeBase::GenerateBaseNormals() {
    if (mIsGenerated) return;
    // Set before the attempt, so that a failed one isn't repeated for each shape.
    mIsGenerated = true;
    const std::span<const FbxVector4> generated = GenerateNormals(mBase);
    // Copied, because the next shape overwrites the normals in mWork.
    mGenerated.assign(generated.begin(), generated.end());
    // mUnturned is made only if some normal of the base has no direction. While it is empty,
    // mNormals serves as it is.
    if (generated.empty() || std::all_of(mNormals.begin(), mNormals.end(), HasDirection)) return;
    mUnturned.reserve(mNormals.size());
    // Turning from a direction to itself leaves a normal alone, but puts the generated one where
    // there is none.
    for (std::size_t point = 0; point < mNormals.size(); ++point)
        mUnturned.push_back(Turn(mNormals[point], generated[point], generated[point]));
}

std::span<const FbxVector4> Fbx7ShapeBase::GetUnturned() {
    GenerateBaseNormals();
    if (mNormals.empty()) return mGenerated;
    return mUnturned.empty() ? mNormals : mUnturned;
}

void Fbx7ShapeBase::TakePointNormals(Values<FbxVector4>& normals, const std::vector<Change>& changes) {
    if (mGenerated.empty()) return;
    if (!mCorners) mCorners.emplace(*mWork, std::span<const FbxVector4>());
    mCorners->SetPoints(mPoints.data());
    std::vector<int> near = ListChanged(changes);
    // The count is taken before the loop, as the list grows within it: only neighbours of changed
    // points are added, not the neighbours' neighbours.
    for (std::size_t i = 0, changedCount = near.size(); i < changedCount; ++i)
        mCorners->VisitAround(near[i], [&](int point) { AddNear(near, point); });
    for (const int point : near) {
        const auto at = static_cast<std::size_t>(point);
        const FbxVector4 generated = mCorners->GenerateForPoint(point);
        // The base's normal is turned as the generated one turns, so that a normal edited by hand
        // keeps its lean against the surface.
        normals[at] = mNormals.empty() ? generated : Turn(mNormals[at], mGenerated[at], generated);
        mIsNear[at] = false;
    }
}

void Fbx7ShapeBase::TurnPointNormals(Values<FbxVector4>& normals) {
    GenerateBaseNormals();
    // On entry `normals` holds those generated for the shape; each is replaced by the base's
    // normal, turned by the same rotation. If none could be generated for the base, the loop
    // doesn't run.
    for (std::size_t point = 0; point < mGenerated.size(); ++point)
        normals[point] = Turn(mNormals[point], mGenerated[point], normals[point]);
}

// Each point once, even if the shape lists it twice. It sets flags in mIsNear that the caller must
// clear again when it has dealt with the points.
std::vector<int> Fbx7ShapeBase::ListChanged(const std::vector<Change>& changes) {
    std::vector<int> near;
    for (const Change& change : changes)
        AddNear(near, change.mPoint);
    return near;
}

void Fbx7ShapeBase::AddNear(std::vector<int>& near, int point) {
    if (mIsNear[static_cast<std::size_t>(point)]) return;
    mIsNear[static_cast<std::size_t>(point)] = true;
    near.push_back(point);
}

void Fbx7ShapeBase::TakeCornerNormals(Values<FbxVector4>& normals, const std::vector<Change>& changes,
                                      FbxShape& shape) {
    std::vector<int> near = ListChanged(changes);
    const std::size_t changedCount = near.size();
    for (std::size_t i = 0; i < changedCount; ++i)
        mCorners->VisitBeside(near[i], [&](int point) { AddNear(near, point); });

    // This gives mCorners the base's points, so the shape's points can only be set after it.
    GenerateBaseCorners(near);
    mCorners->SetPoints(mPoints.data());
    for (std::size_t i = 0; i < near.size(); ++i) {
        const std::span<const int> corners = mCorners->GetCorners(near[i]);
        const std::span<const FbxVector4> generated = mCorners->Generate(near[i]);
        // The base's generated normals for this point, in the same order of corners. The pointer
        // holds throughout, as nothing is added to mGenerated in this loop.
        const FbxVector4* before = mGenerated.data() + mGeneratedStarts[static_cast<std::size_t>(near[i])];
        bool differs = false;
        for (std::size_t place = 0; place < corners.size(); ++place) {
            const auto corner = static_cast<std::size_t>(corners[place]);
            const FbxVector4 normal = Turn(mNormals[corner], before[place], generated[place]);
            // Corners that don't turn are not written, which keeps their pages shared.
            if (IsSameDirection(normal, mNormals[corner])) continue;
            normals[corner] = normal;
            differs = true;
        }
        // A neighbour that hasn't moved but whose normal has turned joins the shape's list of
        // changed points. The first changedCount points are in it already.
        if (differs && i >= changedCount) shape.AddControlPointIndex(near[i]);
        mIsNear[static_cast<std::size_t>(near[i])] = false;
    }
}

// Generates the base's normals at these points, once for each point over all shapes. mGenerated
// here holds runs of corners and not one normal for each control point: if it has 24 values and
// the next point has 3 corners, that point starts at 24 and the one after it at 27.
void Fbx7ShapeBase::GenerateBaseCorners(const std::vector<int>& points) {
    mGeneratedStarts.resize(mIsNear.size(), -1);
    // What isn't written to takes no memory.
    mGenerated.reserve(mNormals.size());
    mCorners->SetPoints(mBase.GetControlPoints());
    for (const int point : points) {
        int& start = mGeneratedStarts[static_cast<std::size_t>(point)];
        if (start >= 0) continue;
        start = static_cast<int>(mGenerated.size());
        const std::span<const FbxVector4> normals = mCorners->Generate(point);
        mGenerated.insert(mGenerated.end(), normals.begin(), normals.end());
    }
}

// Whether the difference changes the direction and not just the length: (0,1,0) with (0,0.5,0) is
// (0,1,0) again after normalizing, so that is false.
bool Fbx7ShapeBase::TurnsNormal(const Change& change) const {
    if (IsZero(change.mNormal)) return false;
    if (mNormals.empty()) return true;
    auto component = static_cast<std::size_t>(change.mPoint);
    if (!mIsByPoint) {
        // Files hold the difference at a control point's first corner.
        const std::span<const int> corners = mCorners->GetCorners(change.mPoint);
        // No polygon uses the point, so it has no normal to turn.
        if (corners.empty()) return false;
        component = static_cast<std::size_t>(corners[0]);
    }
    FbxVector4 normal = mNormals[component];
    AddToNormal(normal, change.mNormal);
    return !IsSameDirection(normal, mNormals[component]);
}

void Fbx7ShapeBase::AddDifferences(Values<FbxVector4>& normals, const std::vector<Change>& changes) const {
    for (const Change& change : changes) {
        ForEachComponent(change.mPoint, [&](std::size_t component) {
            // Drops the generated turn, also where this point's own difference is zero. Without
            // normals in the base, the difference is added to the generated one instead.
            // Neighbours that aren't in `changes` keep what was generated for them.
            if (!mNormals.empty()) normals[component] = mNormals[component];
            if (!IsZero(change.mNormal)) AddToNormal(normals[component], change.mNormal);
        });
    }
}

}  // namespace fbxsdk
