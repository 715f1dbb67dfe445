/*
 * Holds an optional weighted mapping, and finds the geometries on its two sides through the
 * object's connections.
 */
#include "fbxsdk/rigging/fbxgeometryweightedmap.h"

#include "fbxsdk/geometry/fbxgeometry.h"

namespace fbxsdk {

void FbxGeometryWeightedMap::SetValues(const FbxWeightedMapping* values) {
    // They may be this map's own.
    std::optional<FbxWeightedMapping> copy;
    // The old values last until the swap, so a pointer to them can still be read here. Null leaves
    // the copy empty, which clears the map.
    if (values) copy.emplace(*values);
    mValues.swap(copy);
}

FbxGeometry* FbxGeometryWeightedMap::GetSourceGeometry() const {
    return GetSrcObject<FbxGeometry>();
}

FbxGeometry* FbxGeometryWeightedMap::GetDestinationGeometry() const {
    return GetDstObject<FbxGeometry>();
}

FbxObject& FbxGeometryWeightedMap::Copy(const FbxObject& other) {
    if (!Copyable(other)) return *this;
    FbxObject::Copy(other);
    SetValues(static_cast<const FbxGeometryWeightedMap&>(other).GetValues());
    return *this;
}

}  // namespace fbxsdk
