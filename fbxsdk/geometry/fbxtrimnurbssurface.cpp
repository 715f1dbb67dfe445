/*
 * Trims a NURBS surface by boundaries grouped into regions. The surface is a source object, and
 * calls about control points are passed on to it. Boundaries are source objects too, and mRegions
 * holds the position of each region's last one, so the table is only right while the order of the
 * connections stays as it was. AddBoundary extends the table, RebuildRegions derives it from the
 * OuterBoundary flags, and Copy takes it over before the boundaries are connected.
 */
#include "fbxsdk/geometry/fbxtrimnurbssurface.h"

#include <algorithm>
#include <vector>

#include "fbxsdk/base/fbxstatus.h"
#include "fbxsdk/geometry/fbxboundary.h"
#include "fbxsdk/geometry/fbxnurbssurface.h"

namespace fbxsdk {

// ---- The surface below

void FbxTrimNurbsSurface::SetNurbsSurface(const FbxNurbsSurface* surface) {
    // Former surfaces are only disconnected, not destroyed, as others may use them.
    for (FbxNurbsSurface* former : GetSrcObjects<FbxNurbsSurface>()) {
        DisconnectSrcObject(former);
    }
    if (surface) ConnectSrcObject(const_cast<FbxNurbsSurface*>(surface));
}

FbxNurbsSurface* FbxTrimNurbsSurface::GetNurbsSurface() {
    return GetSrcObject<FbxNurbsSurface>();
}

const FbxNurbsSurface* FbxTrimNurbsSurface::GetNurbsSurface() const {
    return GetSrcObject<FbxNurbsSurface>();
}

int FbxTrimNurbsSurface::GetControlPointsCount() const {
    const FbxNurbsSurface* surface = GetNurbsSurface();
    return surface ? surface->GetControlPointsCount() : 0;
}

FbxVector4* FbxTrimNurbsSurface::GetControlPoints(FbxStatus* status) const {
    // Cleared first, so that an error from an earlier call doesn't outlast a success.
    if (status) status->Clear();
    const FbxNurbsSurface* surface = GetNurbsSurface();
    if (surface) return surface->GetControlPoints();
    if (status) status->SetCode(FbxStatus::eUnknownError);
    return nullptr;
}

FbxVector4 FbxTrimNurbsSurface::GetControlPointAt(int index) const {
    const FbxNurbsSurface* surface = GetNurbsSurface();
    return surface ? surface->GetControlPointAt(index) : FbxVector4(0, 0, 0, 0);
}

void FbxTrimNurbsSurface::SetControlPointAt(const FbxVector4& point, const FbxVector4& normal, int index,
                                            bool) {
    if (FbxNurbsSurface* surface = GetNurbsSurface()) surface->SetControlPointAt(point, normal, index, false);
}

void FbxTrimNurbsSurface::SetControlPointAt(const FbxVector4& point, int index) {
    if (FbxNurbsSurface* surface = GetNurbsSurface()) surface->SetControlPointAt(point, index);
}

// ---- Regions

bool FbxTrimNurbsSurface::AddBoundary(FbxBoundary* boundary) {
    // A copy of another surface has its table, and gets boundaries of its own now.
    if (mRegions.GetCount() > 0 && GetSrcObjectCount<FbxBoundary>() == 0) {
        mRegions.Clear();
        mNewRegion = true;
    }
    // A refused boundary leaves table and mNewRegion alone, so the next one still opens the
    // region.
    if (!boundary || !ConnectSrcObject(boundary)) return false;
    // The flag is what RebuildRegions later reads to find where regions begin.
    boundary->OuterBoundary.Set(mNewRegion);
    const int regions = mRegions.GetCount();
    // A new region starts as empty, at the last position of the one before, or at -1; the
    // increment below then counts the boundary in. With table {1}, an outer boundary gives {1, 1}
    // and then {1, 2}.
    if (mNewRegion) mRegions.Add(regions == 0 ? -1 : mRegions[regions - 1]);
    mNewRegion = false;
    ++mRegions[mRegions.GetCount() - 1];
    return true;
}

int FbxTrimNurbsSurface::GetBoundaryCount(int region) const {
    if (region < 0 || region >= mRegions.GetCount()) return -1;
    // With table {1, 2}, region 0 has 1 - (-1) = 2 boundaries and region 1 has 2 - 1 = 1.
    return mRegions[region] - (region == 0 ? -1 : mRegions[region - 1]);
}

FbxBoundary* FbxTrimNurbsSurface::GetBoundary(int index, int region) {
    if (region < 0 || region >= mRegions.GetCount()) return nullptr;
    // The region's first boundary follows the last of the region before: with table {1, 2}, index
    // 0 of region 1 is position 0 + 1 + 1 = 2. Callers keep the index below GetBoundaryCount, as a
    // larger one runs on into the next region.
    return GetSrcObject<FbxBoundary>(region == 0 ? index : index + mRegions[region - 1] + 1);
}

const FbxBoundary* FbxTrimNurbsSurface::GetBoundary(int index, int region) const {
    return const_cast<FbxTrimNurbsSurface*>(this)->GetBoundary(index, region);
}

void FbxTrimNurbsSurface::ClearBoundaries() {
    if (mRegions.GetCount() == 0) return;
    std::vector<FbxBoundary*> boundaries = GetSrcObjects<FbxBoundary>();
    const std::size_t inRegions = std::size_t(mRegions.GetLast() + 1);
    // Boundaries behind the last region are left alone. The smaller number counts because a copied
    // table can name boundaries that aren't connected yet.
    boundaries.resize(std::min(boundaries.size(), inRegions));
    std::for_each(boundaries.rbegin(), boundaries.rend(), [](FbxBoundary* boundary) { boundary->Destroy(); });
    mRegions.Clear();
}

void FbxTrimNurbsSurface::CopyBoundaries(const FbxTrimNurbsSurface& source) {
    // Boundaries and table are taken before anything is added, so the loops don't follow a list
    // that grows when the source is this very surface.
    const std::vector<FbxBoundary*> boundaries = source.GetSrcObjects<FbxBoundary>();
    const FbxArray<int> regions = source.mRegions;
    std::size_t next = 0;
    for (const int last : regions) {
        BeginTrimRegion();
        // `next` runs on across the regions and `last` is included: table {1, 2} gives positions 0
        // and 1 to the first region and 2 to the second. The size check covers a source that has a
        // table but no boundaries yet.
        for (; next < boundaries.size() && std::int64_t(next) <= last; ++next) {
            FbxObject* copy = boundaries[next]->Clone(eDeepClone);
            if (!copy || !copy->Is<FbxBoundary>()) continue;
            static_cast<FbxBoundary*>(copy)->CopyCurves(*boundaries[next]);
            AddBoundary(static_cast<FbxBoundary*>(copy));
        }
        EndTrimRegion();
    }
}

void FbxTrimNurbsSurface::RebuildRegions() {
    mRegions.Clear();
    int position = 0;
    for (FbxBoundary* boundary : GetSrcObjects<FbxBoundary>()) {
        const int regions = mRegions.GetCount();
        // The first boundary must open a region, whatever its flag says, or there would be no
        // entry for the assignment below to change.
        if (regions == 0) boundary->OuterBoundary.Set(true);
        if (boundary->OuterBoundary.Get()) {
            mRegions.Add(position);
        } else {
            // A hole moves the end of the current region to itself. Flags true, false, true give
            // {0}, then {1}, then {1, 2}.
            mRegions[regions - 1] = position;
        }
        ++position;
    }
}

bool FbxTrimNurbsSurface::IsValid(int region, bool mustClosed) const {
    const int count = GetBoundaryCount(region);
    for (int i = 0; i < count; ++i) {
        const FbxBoundary* boundary = GetBoundary(i, region);
        // Only the outer boundary, at index 0, has to turn counter-clockwise; holes may turn
        // either way.
        if (!boundary || (i == 0 && !boundary->IsCounterClockwise()) || !boundary->IsValid(mustClosed))
            return false;
    }
    // A bad region has the count -1, which skips the loop and fails here.
    return count > 0 && GetNurbsSurface();
}

bool FbxTrimNurbsSurface::IsValid(bool mustClosed) const {
    for (int region = 0; region < GetTrimRegionCount(); ++region) {
        if (!IsValid(region, mustClosed)) return false;
    }
    // Also reached without regions, and then the surface isn't asked for.
    return true;
}

// ---- The object

FbxObject& FbxTrimNurbsSurface::Copy(const FbxObject& other) {
    if (!Copyable(other)) return *this;
    const auto& source = static_cast<const FbxTrimNurbsSurface&>(other);
    // Must come before the table is replaced, since the old table tells which boundaries to end.
    ClearBoundaries();
    FbxGeometry::Copy(other);
    mFlipNormals = source.mFlipNormals;
    mRegions = source.mRegions;
    // If boundaries are added by AddBoundary instead of being connected by a cloned scene, the
    // first one drops the copied table and opens a region.
    mNewRegion = true;
    return *this;
}

}  // namespace fbxsdk
