/*
 * Keeps the control points of a shape and gives access to the layer elements that go with them:
 * normals, tangents, binormals and UV sets. The points lie in mControlPoints, the rest in elements
 * held by the layers of the base class, so most methods first look for a layer and then for the
 * element in it. The normal, tangent and binormal methods share templates that derive the kind
 * from the element class; the UV searches share the walk in FindUVs. InitNormals and its siblings
 * read the point count when called, so the points have to be set up before them. ContentWriteTo
 * and ContentReadFrom must keep to the same order of fields.
 */
#include "fbxsdk/geometry/fbxgeometrybase.h"

#include <algorithm>
#include <cstring>
#include <limits>
#include <span>

#include "fbxsdk/geometry/fbxcontentstream.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

namespace fbxsdk {

using ElementType = FbxLayerElement::EType;

void FbxGeometryBase::ConstructProperties(bool forceSet) {
    FbxLayerContainer::ConstructProperties(forceSet);
    // Each row ties a member to its name, type and default: the box starts at zero, the three
    // flags at true.
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&FbxGeometryBase::BBoxMin>, "BBoxMin", &FbxDouble3DT, FbxDouble3()},
        {FbxMember<&FbxGeometryBase::BBoxMax>, "BBoxMax", &FbxDouble3DT, FbxDouble3()},
        {FbxMember<&FbxGeometryBase::PrimaryVisibility>, "Primary Visibility", &FbxBoolDT, true},
        {FbxMember<&FbxGeometryBase::CastsShadows>, "Casts Shadows", &FbxBoolDT, true},
        {FbxMember<&FbxGeometryBase::ReceiveShadows>, "Receive Shadows", &FbxBoolDT, true},
    };
    FbxDeclareProperties(*this, forceSet, kRows);
}

// ---- Control points

void FbxGeometryBase::InitControlPoints(int count) {
    // Resizing alone would keep the old values of the points that fit. Going through the virtual
    // SetControlPointCount lets a derived class apply its own rules for the count.
    mControlPoints.Clear();
    SetControlPointCount(count);
}

void FbxGeometryBase::SetControlPointCount(int count) {
    mControlPoints.Resize(count);
}

FbxVector4* FbxGeometryBase::GetControlPoints(FbxStatus*) const {
    // Even a const geometry hands out writable points. The pointer goes into the array itself, so
    // growing the points can leave it dangling.
    return const_cast<FbxVector4*>(mControlPoints.GetArray());
}

void FbxGeometryBase::SetControlPointAt(const FbxVector4& point, int index) {
    const FbxVector4 copy = point;  // it may be one of those that move
    // With room to spare for whoever sets point after point without having said how many there will be.
    while (mControlPoints.GetCount() <= index) {
        // With 2 points and index 4 this runs three times, for points 2, 3 and 4; the last one
        // then takes the value.
        mControlPoints.Add(FbxVector4(0, 0, 0, 0));
    }
    mControlPoints[index] = copy;
}

FbxVector4 FbxGeometryBase::GetControlPointAt(int index) const {
    // Just the upper end is tested here; a negative index goes on to the array, which raises the
    // error.
    return index >= mControlPoints.GetCount() ? FbxVector4(0, 0, 0, 0) : mControlPoints[index];
}

void FbxGeometryBase::SetControlPointAt(const FbxVector4& point, const FbxVector4& normal, int index,
                                        bool reuse) {
    if (!GetLayer(0)) return;
    SetControlPointAt(point, index);
    // Without normals in layer 0 the point is still stored and the normal is dropped.
    if (GetLayer(0)->GetNormals()) SetControlPointNormalAt(normal, index, reuse);
}

// Direct normals are stored at the point's own index. Otherwise the value goes into the direct
// array and its position there into the index array, at the point's index.
void FbxGeometryBase::SetControlPointNormalAt(const FbxVector4& normal, int index, bool reuse) {
    FbxLayerElementNormal* normals = GetLayer(0) ? GetLayer(0)->GetNormals() : nullptr;
    if (!normals || index < 0) return;
    auto& values = normals->GetDirectArray();
    if (normals->GetReferenceMode() == FbxLayerElement::eDirect) {
        if (values.GetCount() <= index) values.SetCount(index + 1);
        values.SetAt(index, normal);
        return;
    }
    // Without reuse the value is appended even when an equal one exists. With 3 values stored, a
    // new normal for point 7 becomes value 3 and index entry 7 becomes 3. The value that point 7
    // had before stays, because other entries may refer to it.
    int position = reuse ? values.Find(normal) : -1;
    if (position < 0) position = values.Add(normal);
    auto& indices = normals->GetIndexArray();
    if (indices.GetCount() <= index) indices.SetCount(index + 1);
    indices.SetAt(index, position);
}

int FbxGeometryBase::MemoryUsage() const {
    // Summed in 64 bits and cut off at the largest int on return: 70 million points of 32 bytes
    // come to 2.24 billion, which an int can't hold.
    std::int64_t size =
        sizeof(FbxGeometryBase) + std::int64_t(mControlPoints.GetCount()) * sizeof(FbxVector4);
    for (int i = 0, count = GetLayerCount(); i < count; ++i) {
        size += GetLayer(i)->MemoryUsage();
    }
    return int(std::min<std::int64_t>(size, std::numeric_limits<int>::max()));
}

// ---- Normals, tangents and binormals

namespace {

// Ties an element class to its slot in a layer. The static_casts in the templates below rely on
// it, so a further class needs its own specialization before it can be used with them.
template <class Element>
constexpr ElementType kKindOf = FbxLayerElement::eUnknown;
template <>
constexpr ElementType kKindOf<FbxLayerElementNormal> = FbxLayerElement::eNormal;
template <>
constexpr ElementType kKindOf<FbxLayerElementTangent> = FbxLayerElement::eTangent;
template <>
constexpr ElementType kKindOf<FbxLayerElementBinormal> = FbxLayerElement::eBinormal;

template <class Element>
Element* FindIn(const FbxLayerContainer& container, int layerIndex) {
    // Null means either that the layer is missing or that it has no such element. The element is
    // writable even when the container is const, which the const getters below need.
    const FbxLayer* layer = container.GetLayer(layerIndex);
    return layer ? static_cast<Element*>(
                       const_cast<FbxLayerElement*>(layer->GetLayerElementOfType(kKindOf<Element>)))
                 : nullptr;
}

// The layer's element. A missing layer is appended, whatever its index.
template <class Element>
Element& FindOrCreateIn(FbxLayerContainer& container, int layerIndex, const char* name) {
    FbxLayer* layer = container.GetLayer(layerIndex);
    // With a single layer and index 5 the element ends up in layer 1, so looking it up at index 5
    // afterwards finds nothing.
    if (!layer) layer = container.GetLayer(container.CreateLayer());
    // An element that is already there is used as it is and keeps its name; the name counts just
    // for a new one.
    if (!layer->GetLayerElementOfType(kKindOf<Element>))
        layer->SetLayerElementOfType(Element::Create(&container, name), kKindOf<Element>);
    return *static_cast<Element*>(layer->GetLayerElementOfType(kKindOf<Element>));
}

// Leaves the element direct, with its former values discarded and room for the new ones.
template <class Element>
void Init(FbxGeometryBase& geometry, int count, int layerIndex, const char* name) {
    Element& element = FindOrCreateIn<Element>(geometry, layerIndex, name);
    const int points = geometry.GetControlPointsCount();
    // For a cube with 8 points and 24 corners, count 24 maps by corner, while 0 and 8 both map by
    // point. A corner count that happens to equal the point count therefore also gives mapping by
    // point.
    const bool isByCorner = count > 0 && count != points;
    element.SetMappingMode(isByCorner ? FbxLayerElement::eByPolygonVertex : FbxLayerElement::eByControlPoint);
    // Has to ask for the old mode before it is overwritten below; otherwise stale indices would
    // stay behind in the element.
    if (element.GetReferenceMode() != FbxLayerElement::eDirect) element.GetIndexArray().Clear();
    element.SetReferenceMode(FbxLayerElement::eDirect);
    element.GetDirectArray().Clear();
    element.GetDirectArray().SetCount(isByCorner ? count : points);
}

template <class Element>
void Init(FbxGeometryBase& geometry, const FbxGeometryBase* source, int layerIndex) {
    // The source is searched first, so a source without the element leaves this geometry as it was
    // and no empty element is created.
    const Element* from = source ? FindIn<Element>(*source, layerIndex) : nullptr;
    if (from) FindOrCreateIn<Element>(geometry, layerIndex, from->GetName()) = *from;
}

template <class Element>
bool Values(const FbxGeometryBase& geometry, int layerIndex,
            FbxLayerElementArrayTemplate<FbxVector4>** values) {
    if (!values) return false;
    // The caller gets a pointer to the element's own array, not a copy, so what it writes there
    // changes the geometry.
    Element* element = FindIn<Element>(geometry, layerIndex);
    *values = element ? &element->GetDirectArray() : nullptr;
    return element != nullptr;
}

template <class Element>
bool Indices(const FbxGeometryBase& geometry, int layerIndex, FbxLayerElementArrayTemplate<int>** indices) {
    if (!indices) return false;
    Element* element = FindIn<Element>(geometry, layerIndex);
    // A missing element and a direct one both answer false; when Values succeeds for the same
    // element, it must be direct.
    const bool isIndexed = element && element->GetReferenceMode() != FbxLayerElement::eDirect;
    *indices = isIndexed ? &element->GetIndexArray() : nullptr;
    return isIndexed;
}

}  // namespace

void FbxGeometryBase::InitNormals(int count) {
    Init<FbxLayerElementNormal>(*this, count, 0, "");
}
void FbxGeometryBase::InitTangents(int count, int layerIndex, const char* name) {
    Init<FbxLayerElementTangent>(*this, count, layerIndex, name);
}
void FbxGeometryBase::InitBinormals(int count, int layerIndex, const char* name) {
    Init<FbxLayerElementBinormal>(*this, count, layerIndex, name);
}

void FbxGeometryBase::InitNormals(const FbxGeometryBase* source) {
    Init<FbxLayerElementNormal>(*this, source, 0);
}
void FbxGeometryBase::InitTangents(const FbxGeometryBase* source, int layerIndex) {
    Init<FbxLayerElementTangent>(*this, source, layerIndex);
}
void FbxGeometryBase::InitBinormals(const FbxGeometryBase* source, int layerIndex) {
    Init<FbxLayerElementBinormal>(*this, source, layerIndex);
}

bool FbxGeometryBase::GetNormals(FbxLayerElementArrayTemplate<FbxVector4>** values) const {
    return Values<FbxLayerElementNormal>(*this, 0, values);
}
bool FbxGeometryBase::GetNormalsIndices(FbxLayerElementArrayTemplate<int>** indices) const {
    return Indices<FbxLayerElementNormal>(*this, 0, indices);
}
bool FbxGeometryBase::GetTangents(FbxLayerElementArrayTemplate<FbxVector4>** values, int layerIndex) const {
    return Values<FbxLayerElementTangent>(*this, layerIndex, values);
}
bool FbxGeometryBase::GetTangentsIndices(FbxLayerElementArrayTemplate<int>** indices, int layerIndex) const {
    return Indices<FbxLayerElementTangent>(*this, layerIndex, indices);
}
bool FbxGeometryBase::GetBinormals(FbxLayerElementArrayTemplate<FbxVector4>** values, int layerIndex) const {
    return Values<FbxLayerElementBinormal>(*this, layerIndex, values);
}
bool FbxGeometryBase::GetBinormalsIndices(FbxLayerElementArrayTemplate<int>** indices, int layerIndex) const {
    return Indices<FbxLayerElementBinormal>(*this, layerIndex, indices);
}

// ---- Elements by kind

FbxLayerElement* FbxGeometryBase::CreateElement(ElementType type, bool isUV) {
    // GetLayer gives null past the last layer, which ends the search. If layers 0 and 1 both have
    // the element and there is no third, index stops at 2, and that is where CreateLayer appends
    // the new layer.
    int index = 0;
    while (GetLayer(index) && GetLayer(index)->GetLayerElementOfType(type, isUV))
        ++index;
    if (!GetLayer(index)) CreateLayer();
    return GetLayer(index)->CreateLayerElementOfType(type, isUV);
}

bool FbxGeometryBase::RemoveElement(const FbxLayerElement* element, ElementType type) {
    // The test for null belongs to the loop condition because a layer without this kind also
    // answers null, which would count as a match and report a removal.
    for (int i = 0, count = GetLayerCount(); element && i < count; ++i) {
        if (GetLayer(i)->GetLayerElementOfType(type) != element) continue;
        GetLayer(i)->SetLayerElementOfType(nullptr, type);
        return true;
    }
    return false;
}

FbxLayerElement* FbxGeometryBase::GetElement(int index, ElementType type) const {
    // The index counts just the layers that have this kind: with normals in layers 0 and 2, index
    // 1 gives those of layer 2.
    const FbxLayer* layer = GetLayer(index, type);
    return layer ? const_cast<FbxLayerElement*>(layer->GetLayerElementOfType(type)) : nullptr;
}

// ---- UV sets

// Calls visit(layer, channel, uvs) for every UV element, layer by layer, until it answers true.
template <class Visit>
bool FbxGeometryBase::FindUVs(Visit visit) const {
    for (int i = 0, count = GetLayerCount(); i < count; ++i) {
        FbxLayer& layer = const_cast<FbxLayer&>(*GetLayer(i));
        // Relies on the texture channels being consecutive in EType, from the diffuse to the
        // vector displacement one. A channel added outside that range would be skipped by all
        // searches built on this.
        for (int c = FbxLayerElement::eTextureDiffuse; c <= FbxLayerElement::eTextureVectorDisplacement;
             ++c) {
            FbxLayerElementUV* uvs = layer.GetUVs(ElementType(c));
            if (uvs && visit(layer, ElementType(c), *uvs)) return true;
        }
    }
    return false;
}

FbxLayerElementUV* FbxGeometryBase::CreateElementUV(const char* name, ElementType channel) {
    // The name is looked up across all channels, so two channels can't have sets of the same name
    // made here.
    if (!FbxLayerElement::IsTextureChannel(channel) || GetElementUV(name)) return nullptr;
    // The flag asks for the channel's UV element instead of its texture, which is what makes the
    // cast valid.
    auto* uvs = static_cast<FbxLayerElementUV*>(CreateElement(channel, true));
    uvs->SetName(name);
    return uvs;
}

bool FbxGeometryBase::RemoveElementUV(FbxLayerElementUV* uvs) {
    return FindUVs([&](FbxLayer& layer, ElementType channel, FbxLayerElementUV& candidate) {
        if (&candidate != uvs) return false;
        // Changing the layer during the walk is fine because the visit answers true and so ends
        // it.
        layer.SetUVs(nullptr, channel);
        return true;
    });
}

const FbxLayerElementUV* FbxGeometryBase::GetElementUV(int index, ElementType channel) const {
    const FbxLayerElementUV* found = nullptr;
    // A negative index would pass the countdown below as if it were 0 and give the first set.
    if (index < 0) return nullptr;
    FindUVs([&](FbxLayer&, ElementType candidate, FbxLayerElementUV& uvs) {
        // The channel is tested first, so sets of other channels don't use up the index. With
        // index 1 the first matching set lowers it to 0 and is passed over, and the second is
        // taken.
        if ((channel != FbxLayerElement::eUnknown && channel != candidate) || index-- > 0) return false;
        found = &uvs;
        return true;
    });
    return found;
}

FbxLayerElementUV* FbxGeometryBase::GetElementUV(int index, ElementType channel) {
    // std::as_const selects the const overload; without it this method would call itself without
    // end.
    return const_cast<FbxLayerElementUV*>(std::as_const(*this).GetElementUV(index, channel));
}

const FbxLayerElementUV* FbxGeometryBase::GetElementUV(const char* name) const {
    const FbxLayerElementUV* found = nullptr;
    FindUVs([&](FbxLayer&, ElementType, FbxLayerElementUV& uvs) {
        // strcmp can't take null, hence the fallback. When several sets share the name, the first
        // in layer order is found.
        if (std::strcmp(uvs.GetName(), name ? name : "") != 0) return false;
        found = &uvs;
        return true;
    });
    return found;
}

FbxLayerElementUV* FbxGeometryBase::GetElementUV(const char* name) {
    return const_cast<FbxLayerElementUV*>(std::as_const(*this).GetElementUV(name));
}

int FbxGeometryBase::GetElementUVCount(ElementType channel) const {
    // A layer has at most one UV set for a channel, so counting layers is enough here; for all
    // channels the sets of each layer are added up.
    if (channel != FbxLayerElement::eUnknown) return GetLayerCount(channel, true);
    int count = 0;
    for (int i = 0, layers = GetLayerCount(); i < layers; ++i) {
        count += GetLayer(i)->GetUVSetCount();
    }
    return count;
}

void FbxGeometryBase::GetUVSetNames(FbxStringList& names) const {
    names.Clear();
    FindUVs([&](FbxLayer&, ElementType, FbxLayerElementUV& uvs) {
        names.Add(uvs.GetName());
        // Never answering true keeps the walk going to the last set.
        return false;
    });
}

// ---- The object

void FbxGeometryBase::ComputeBBox() {
    // Points that aren't loaded would look like an empty shape and overwrite the stored box with
    // zeros.
    if (!ContentIsLoaded()) return;
    constexpr double kMost = std::numeric_limits<double>::max();
    // A trimmed surface has those of the surface below.
    const std::span<const FbxVector4> points(GetControlPoints(), std::size_t(GetControlPointsCount()));
    const bool isEmpty = points.empty();
    // Starts inside out, so the first point sets both ends; without points the box is zero.
    FbxDouble3 min = isEmpty ? FbxDouble3() : FbxDouble3(kMost, kMost, kMost);
    FbxDouble3 max = isEmpty ? FbxDouble3() : FbxDouble3(-kMost, -kMost, -kMost);
    for (const FbxVector4& point : points) {
        for (int i = 0; i < 3; ++i) {
            // Two separate tests, since one point can be both lowest and highest. Points (1, 2, 3)
            // and (-4, 5, 0) give the box from (-4, 2, 0) to (1, 5, 3). The weight in w takes no
            // part.
            if (point[i] < min[i]) min[i] = point[i];
            if (point[i] > max[i]) max[i] = point[i];
        }
    }
    BBoxMin.Set(min);
    BBoxMax.Set(max);
}

FbxObject& FbxGeometryBase::Copy(const FbxObject& other) {
    // When Copyable refuses, neither the layers nor the points change.
    if (!Copyable(other)) return *this;
    FbxLayerContainer::Copy(other);
    mControlPoints = static_cast<const FbxGeometryBase&>(other).mControlPoints;
    return *this;
}

void FbxGeometryBase::Compact() {
    mControlPoints.Compact();
    FbxLayerContainer::Compact();
}

void FbxGeometryBase::ContentClear() {
    mControlPoints.Clear();
    ClearLayers();
}

bool FbxGeometryBase::ContentWriteTo(FbxStream& stream) const {
    const int layers = GetLayerCount();
    // A pass of its own ahead of the writing, so that a refusal by the last layer doesn't leave
    // half a geometry in the stream.
    for (int i = 0; i < layers; ++i) {
        if (GetLayer(i)->HoldsPointers()) return false;
    }
    const int points = mControlPoints.GetCount();
    // The order is point count, raw points, layer count, then the layers one by one. The points go
    // out as plain memory, so the reader needs the same layout of FbxVector4.
    if (!FbxWriteContent(stream, points) ||
        !FbxWriteContent(stream, mControlPoints.GetArray(), std::size_t(points) * sizeof(FbxVector4)) ||
        !FbxWriteContent(stream, layers))
        return false;
    for (int i = 0; i < layers; ++i) {
        if (!GetLayer(i)->ContentWriteTo(stream)) return false;
    }
    return true;
}

bool FbxGeometryBase::ContentReadFrom(FbxStream& stream) {
    int points = 0;
    if (!FbxReadContent(stream, points)) return false;
    if (points >= 0) mControlPoints.Clear();
    // Lets FbxReadContent fill mControlPoints directly. The array is fetched again after each
    // Resize because its memory may have moved.
    const auto grow = [&](int count) {
        mControlPoints.Resize(count);
        return mControlPoints.GetArray();
    };
    int layers = 0;
    if (!FbxReadContent(stream, points, sizeof(FbxVector4), grow) || !FbxReadContent(stream, layers))
        return false;
    for (int i = 0; i < layers; ++i) {
        // Layers that exist are read into and missing ones are added. A failure part way leaves
        // what was read so far, so the result has to be checked.
        if (i >= GetLayerCount()) CreateLayer();
        if (!GetLayer(i)->ContentReadFrom(stream)) return false;
    }
    return true;
}

}  // namespace fbxsdk
