// Relates the control points of two geometries. The one that the relations come from is the map's source, the
// other one its destination, with which the map ends. The map owns its values. One thread at a time.
#pragma once

#include <optional>

#include "fbxsdk/objects/fbxobject.h"
#include "fbxsdk/rigging/fbxweightedmapping.h"

namespace fbxsdk {

class FbxGeometryWeightedMap : public FbxObject {
    FBX_OBJECT(FbxGeometryWeightedMap, FbxObject);

public:
    // Keeps a copy; null: no values.
    void SetValues(const FbxWeightedMapping* values);
    // Null while there are none.
    FbxWeightedMapping* GetValues() { return mValues ? &*mValues : nullptr; }
    const FbxWeightedMapping* GetValues() const { return mValues ? &*mValues : nullptr; }

    FbxGeometry* GetSourceGeometry() const;
    FbxGeometry* GetDestinationGeometry() const;

    FbxObject& Copy(const FbxObject& other) override;

private:
    std::optional<FbxWeightedMapping> mValues;
};

}  // namespace fbxsdk
