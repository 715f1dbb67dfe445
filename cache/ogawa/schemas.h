// Objects of an archive by what they are: transforms, geometry, materials. Each is opened by its name under
// its parent, and raises ogawa::Damage when it doesn't have what its schema promises.
#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "cache/ogawa/ogawa.h"

namespace ogawa {

enum SchemaMatching { kStrictMatching };
enum WrapExisting { kWrapExisting };

// Values of a mesh for its points, corners or faces, as they are or with an index for each.
class ITypedGeomParam {
public:
    ITypedGeomParam() = default;
    // None when the compound has no property of that name.
    ITypedGeomParam(const ICompoundProperty& parent, std::string_view name, DataType type);

    bool valid() const { return mValues.valid(); }
    bool isIndexed() const { return mIndices.valid(); }
    // "vtx", "fvr" and the like; empty when nobody said it.
    std::string getScope() const { return mValues.getHeader().getMetaData().get("geoScope"); }
    const IArrayProperty& getValueProperty() const { return mValues; }
    // The numbers of the nearest sample: as they are stored, or one element for each index.
    std::vector<float> getStored(double time) const { return mValues.getValues<float>(time); }
    std::vector<float> getExpanded(double time) const;
    // The elements of the latter, without reading them.
    std::uint64_t getExpandedLength(double time) const;

private:
    IArrayProperty mValues, mIndices;
};

class ISchemaObject : public IObject {
public:
    std::uint64_t getNumSamples() const { return mSamples; }
    const TimeSampling& getTimeSampling() const { return mSampling; }

protected:
    ISchemaObject(const IObject& object, std::string_view title);
    static bool Matches(const MetaData& data, std::string_view title);
    // Takes samples and times of the positions, which have to be there.
    IArrayProperty OpenPositions();

    ICompoundProperty mSchema;
    std::uint64_t mSamples = 0;
    TimeSampling mSampling;
};

class IXform : public ISchemaObject {
public:
    static constexpr std::string_view kTitle = "AbcGeom_Xform_v3:.xform";
    static bool matches(const MetaData& data, SchemaMatching) { return Matches(data, kTitle); }
    IXform(const IObject& object, WrapExisting);
    IXform(const IObject& parent, std::string_view name) : IXform(IObject(parent, name), kWrapExisting) {}
    // The matrix of the nearest sample, for row vectors.
    Matrix getMatrix(double time) const;
    bool getInheritsXforms(double time) const;
};

class IPolyMesh : public ISchemaObject {
public:
    static constexpr std::string_view kTitle = "AbcGeom_PolyMesh_v1:.geom";
    static bool matches(const MetaData& data, SchemaMatching) { return Matches(data, kTitle); }
    IPolyMesh(const IObject& parent, std::string_view name);
    const IArrayProperty& getPositions() const { return mPositions; }
    const ITypedGeomParam& getNormals() const { return mNormals; }
    const ITypedGeomParam& getUVs() const { return mUVs; }

private:
    IArrayProperty mPositions;
    ITypedGeomParam mNormals, mUVs;
};

class ICurves : public ISchemaObject {
public:
    static constexpr std::string_view kTitle = "AbcGeom_Curve_v2:.geom";
    static bool matches(const MetaData& data, SchemaMatching) { return Matches(data, kTitle); }
    ICurves(const IObject& parent, std::string_view name) : ISchemaObject(IObject(parent, name), kTitle) {
        OpenPositions();
    }
};

class INuPatch : public ISchemaObject {
public:
    static constexpr std::string_view kTitle = "AbcGeom_NuPatch_v2:.geom";
    static bool matches(const MetaData& data, SchemaMatching) { return Matches(data, kTitle); }
    INuPatch(const IObject& parent, std::string_view name) : ISchemaObject(IObject(parent, name), kTitle) {
        OpenPositions();
    }
};

class ISubD : public ISchemaObject {
public:
    static constexpr std::string_view kTitle = "AbcGeom_SubD_v1:.geom";
    static bool matches(const MetaData& data, SchemaMatching) { return Matches(data, kTitle); }
    // Any of its properties may have the most samples.
    ISubD(const IObject& parent, std::string_view name);
};

class IMaterial : public ISchemaObject {
public:
    static constexpr std::string_view kTitle = "AbcMaterial_Material_v1:.material";
    static bool matches(const MetaData& data, SchemaMatching) { return Matches(data, kTitle); }
    IMaterial(const IObject& parent, std::string_view name) : ISchemaObject(IObject(parent, name), kTitle) {}
};

}  // namespace ogawa
