/*
 * Keeps a geometry's deformers, pivot and control points in step. Deformers live as source
 * connections, so lookups read those anew and no list is stored here. SetControlPointAt and
 * SetControlPointCount note the old count, let the base class change the points and hand the old
 * count to ResizeDeformers, which tells the skins and resizes the shapes. ApplyPivot moves the
 * geometry's points first and its shapes' afterwards by the same matrix, and resets the pivot
 * last, because the shapes still need it.
 */
#include "fbxsdk/geometry/fbxgeometry.h"

#include <algorithm>
#include <cstdint>
#include <limits>
#include <unordered_set>

#include "fbxsdk/base/fbxstatus.h"
#include "fbxsdk/geometry/fbxlayerdata.h"
#include "fbxsdk/objects/fbxcloneset.h"
#include "fbxsdk/objects/fbxloadedcontent.h"
#include "fbxsdk/rigging/fbxcluster.h"
#include "fbxsdk/rigging/fbxshape.h"
#include "fbxsdk/rigging/fbxskin.h"

namespace fbxsdk {

// ---- Deformers

namespace {

using EDeformerType = FbxDeformer::EDeformerType;

std::vector<FbxDeformer*> DeformersOf(const FbxGeometry& geometry, EDeformerType type) {
    std::vector<FbxDeformer*> deformers = geometry.GetSrcObjects<FbxDeformer>();
    if (type != FbxDeformer::eUnknown) {
        std::erase_if(deformers,
                      [&](const FbxDeformer* deformer) { return deformer->GetDeformerType() != type; });
    }
    return deformers;
}

}  // namespace

int FbxGeometry::AddDeformer(FbxDeformer* deformer) {
    // The list is read before connecting: a new deformer isn't in it, so its index is the old
    // count, where a new connection lands. With three deformers, a fourth gets 3. Null isn't
    // connected and gives -1.
    const std::vector<FbxDeformer*> deformers = GetSrcObjects<FbxDeformer>();
    const auto place = std::find(deformers.begin(), deformers.end(), deformer);
    const bool isThere = place != deformers.end() || (deformer && ConnectSrcObject(deformer));
    return isThere ? static_cast<int>(place - deformers.begin()) : -1;
}

int FbxGeometry::GetDeformerCount() const {
    return GetSrcObjectCount<FbxDeformer>();
}

int FbxGeometry::GetDeformerCount(EDeformerType type) const {
    return static_cast<int>(DeformersOf(*this, type).size());
}

FbxDeformer* FbxGeometry::GetDeformer(int index, FbxStatus* status) const {
    if (status) status->Clear();
    FbxDeformer* deformer = index < 0 ? nullptr : GetSrcObject<FbxDeformer>(index);
    if (!deformer && status) status->SetCode(FbxStatus::eIndexOutOfRange);
    return deformer;
}

FbxDeformer* FbxGeometry::GetDeformer(int index, EDeformerType type, FbxStatus* status) const {
    if (type == FbxDeformer::eUnknown) return GetDeformer(index, status);
    // With a skin, a blend shape and another skin, index 1 of the skins is the third deformer. A
    // miss sets eUnknownError here, but eIndexOutOfRange when no type is given.
    const std::vector<FbxDeformer*> deformers = DeformersOf(*this, type);
    if (index < 0 || std::size_t(index) >= deformers.size()) {
        if (status) status->SetCode(FbxStatus::eUnknownError, "Cannot retrieve deformer");
        return nullptr;
    }
    if (status) status->Clear();
    return deformers[index];
}

std::vector<FbxCluster*> FbxGeometry::GetClusters() const {
    std::vector<FbxCluster*> clusters;
    for (const FbxSkin* skin : GetSrcObjects<FbxSkin>()) {
        const std::vector<FbxCluster*> own = skin->GetSrcObjects<FbxCluster>();
        clusters.insert(clusters.end(), own.begin(), own.end());
    }
    return clusters;
}

FbxDeformer* FbxGeometry::RemoveDeformer(int index, FbxStatus* status) {
    FbxDeformer* deformer = GetDeformer(index, status);
    if (deformer) DisconnectSrcObject(deformer);
    return deformer;
}

// ---- Pivot

FbxAMatrix& FbxGeometry::GetPivot(FbxAMatrix& pivot) const {
    return pivot = mPivot ? *mPivot : FbxAMatrix();
}

void FbxGeometry::SetPivot(const FbxAMatrix& pivot) {
    if (!mPivot) mPivot.reset(FbxNew<FbxAMatrix>());
    *mPivot = pivot;
}

void FbxGeometry::CopyPivot(const FbxGeometry* source) {
    FbxAMatrix pivot;
    if (source) source->GetPivot(pivot);
    // An identity is stored only over a pivot that is already there, so a geometry without one
    // needn't allocate a matrix. A null source counts as the identity and resets the pivot.
    if (mPivot || !pivot.IsIdentity()) SetPivot(pivot);
}

namespace {

// Whether x, y and z of the points are stored multiplied by the fourth component.
bool HasWeightedPoints(const FbxGeometry& geometry) {
    switch (geometry.GetAttributeType()) {
        case FbxNodeAttribute::eNurbs:
        case FbxNodeAttribute::eNurbsCurve:
        case FbxNodeAttribute::eNurbsSurface:
        case FbxNodeAttribute::eTrimNurbsSurface:
            return true;
        default:
            return false;
    }
}

// Moves the points, and turns the normals, binormals and tangents of all layers. `weighted`: points with the
// weights of these, or null.
void Transform(FbxGeometryBase& geometry, const FbxAMatrix& matrix, const FbxVector4* weighted) {
    const auto apply = [](FbxVector4* values, int count, const FbxPointMove& move) {
        std::transform(values, values + count, values, move);
    };
    FbxVector4* points = geometry.GetControlPoints();
    apply(points, geometry.GetControlPointsCount(), FbxPointMove(matrix));
    // The move adds the translation once, but a point stored as x times w needs it w times; the
    // rest is added here. With w = 2, x = 1 and a translation of 5, the stored 2 becomes 7 and
    // then 12, which is 2 * (1 + 5).
    for (int i = 0; weighted && i < geometry.GetControlPointsCount(); ++i) {
        points[i] += matrix.GetT() * (weighted[i][3] - 1.0);
    }
    // Layers can share an element.
    std::unordered_set<FbxLayerElement*> turned;
    for (int i = 0, layers = geometry.GetLayerCount(); i < layers; ++i) {
        for (const auto kind :
             {FbxLayerElement::eNormal, FbxLayerElement::eBinormal, FbxLayerElement::eTangent}) {
            FbxLayerElement* element = geometry.GetLayer(i)->GetLayerElementOfType(kind);
            if (!element || !turned.insert(element).second) continue;
            // The cast relies on these three kinds storing FbxVector4. Going over the stored
            // values turns each once, however many corners refer to it.
            auto& directions = static_cast<FbxLayerElementTemplate<FbxVector4>*>(element)->GetDirectArray();
            apply(static_cast<FbxVector4*>(directions.GetDataPtr()), directions.StoredCount(),
                  FbxPointMove(matrix, kind));
        }
    }
}

}  // namespace

void FbxGeometry::ApplyPivot() {
    if (!mPivot || mPivot->IsIdentity()) return;
    const auto content = FbxBorrowContent(*this);
    const FbxVector4* weighted = HasWeightedPoints(*this) ? GetControlPoints() : nullptr;
    Transform(*this, *mPivot, weighted);
    // Each shape once: the target of two channels would otherwise be moved twice. The weights are
    // those of this geometry's points, also for the shapes.
    for (FbxShape* shape : GetDistinctShapes()) {
        const auto shapeContent = FbxBorrowContent(*shape);
        // A shape of another size belongs to other points.
        if (shape->GetControlPointsCount() == GetControlPointsCount()) Transform(*shape, *mPivot, weighted);
    }
    mPivot->SetIdentity();
}

// ---- Control points

namespace {

// Tells a skin of the geometry, which had `before` points, that some came or went.
void ResizeSkin(FbxSkin& skin, const FbxGeometry& geometry, int before) {
    std::vector<FbxControlPointWeights*> lists = {&skin.GetWeightList()};
    for (FbxCluster* cluster : skin.GetSrcObjects<FbxCluster>())
        lists.push_back(&cluster->GetWeightList());
    const int count = geometry.GetControlPointsCount();
    if (count > before) {
        // On growth only lists with a nonzero mOldCount matter, and only once the points outnumber
        // those left: with mPointsLeft 6, a count of 6 is passed over and 7 is handled.
        std::erase_if(lists, [count](const FbxControlPointWeights* list) {
            return list->mOldCount == 0 || count <= list->mPointsLeft;
        });
    }
    if (lists.empty()) return;
    // Another geometry may still have the points.
    const int end = std::max(std::min(count, before), skin.GetMostControlPoints(&geometry));
    // A cut from 10 points to 6 gives an end of 6, or of 8 when GetMostControlPoints says 8. On
    // growth from 6 to 9 the end starts from 6 again, and a list with more points left raises it
    // for itself.
    for (FbxControlPointWeights* list : lists) {
        if (count < before)
            list->NotePointsGone(end);
        else
            list->RemoveGonePoints(std::max(end, list->mPointsLeft));
    }
}

}  // namespace

void FbxGeometry::SetControlPointAt(const FbxVector4& point, int index) {
    const int before = GetControlPointsCount();
    FbxGeometryBase::SetControlPointAt(point, index);
    ResizeDeformers(before);
}

void FbxGeometry::SetControlPointCount(int count) {
    const int before = GetControlPointsCount();
    FbxGeometryBase::SetControlPointCount(count);
    ResizeDeformers(before);
}

void FbxGeometry::ResizeDeformers(int before) {
    const int count = GetControlPointsCount();
    // Where all points go, the deformers belong to others.
    if (count == before || count == 0) return;
    for (FbxSkin* skin : GetSrcObjects<FbxSkin>())
        ResizeSkin(*skin, *this, before);
    // Where all points come, the shapes belong to others.
    if (before == 0) return;
    // GetShapes may give a shape twice. The first pass changes its count, so it no longer equals
    // the old one and the second pass skips it.
    for (FbxShape* shape : GetShapes()) {
        const auto content = FbxBorrowContent(*shape);
        if (shape->GetControlPointsCount() != before) continue;
        // New points start where the geometry has them, so the shape doesn't displace them. After
        // a cut this loop has no steps.
        for (int i = before; i < count; ++i)
            shape->SetControlPointAt(GetControlPointAt(i), i);
        if (count > before) continue;
        shape->SetControlPointCount(count);
        int* moved = shape->GetControlPointIndices();
        // With 6 points left, the indices 2, 7, 5 become 2, 5 and their count 2; the order stays.
        const int* end = std::remove_if(moved, moved + shape->GetControlPointIndicesCount(),
                                        [count](int point) { return point >= count; });
        shape->SetControlPointIndicesCount(static_cast<int>(end - moved));
    }
}

// ---- The object

FbxObject& FbxGeometry::Copy(const FbxObject& other) {
    if (!Copyable(other)) return *this;
    const auto& source = static_cast<const FbxGeometry&>(other);
    FbxGeometryBase::Copy(other);
    CopyPivot(&source);
    // A clone gets its deformers from Clone.
    if (!GetObjectFlags(eCloneCopy)) CopyDeformers(&source);
    return *this;
}

bool FbxGeometry::InitGridPoints(int uCount, int vCount) {
    // The product is taken in 64 bits, as it can overflow an int: 50000 by 50000 gives 2500000000,
    // more than 2147483647, so the grid gets no points and the result is false.
    const std::int64_t points = uCount < 1 || vCount < 1 ? 0 : std::int64_t(uCount) * vCount;
    const bool fits = points > 0 && points <= std::numeric_limits<int>::max();
    FbxGeometry::InitControlPoints(fits ? int(points) : 0);
    return fits;
}

void FbxGeometry::CopyDeformers(const FbxGeometry* source) {
    // Copying from itself must stop here: the loop below would destroy the deformers before they
    // are copied.
    if (!source || source == this) return;
    // Each removal moves the next deformer to index 0, until none is left. They are destroyed, not
    // just taken off.
    while (FbxDeformer* deformer = RemoveDeformer(0)) {
        deformer->Destroy();
    }
    FbxCloneParts<FbxDeformer>(*source, *this, nullptr, nullptr);
}

FbxObject* FbxGeometry::Clone(ECloneType type, FbxObject* container, void* set) const {
    if (!FbxClonesParts(type, set)) return FbxGeometryBase::Clone(type, container, set);
    return FbxCloneWithParts<FbxDeformer>(*this, container, set, type);
}

}  // namespace fbxsdk
