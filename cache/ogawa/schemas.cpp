/*
 * Opens the transforms, geometry and materials of an archive and reads their samples by time. The
 * ISchemaObject constructor opens the compound that holds an object's properties, and the
 * constructors of the derived classes then check what must be there and settle mSamples and
 * mSampling. Values are not kept: a matrix or a parameter is read from its property when it is
 * asked for. Properties that may be absent give empty results or defaults, while those of a wrong
 * type raise Damage.
 */
#include "cache/ogawa/schemas.h"

#include <algorithm>
#include <array>
#include <cstring>

#include "fbxsdk/base/fbxangles.h"

namespace ogawa {

namespace {

constexpr DataType kVector3{kFloat32POD, 3}, kVector2{kFloat32POD, 2};

// What an operation of a transform does, by its high nibble, and how many values it takes.
enum Operation { kScale, kTranslate, kRotate, kMatrix, kRotateX, kRotateY, kRotateZ };
// Indexed by Operation, so the order must follow the enum. Its size is also the limit for codes
// that getMatrix accepts.
constexpr std::array<unsigned, 7> kOperationValues = {3, 3, 4, 16, 1, 1, 1};

// Reads as many values from v as kOperationValues says, without a check of its own; getMatrix
// makes sure that they are there.
Matrix OperationMatrix(unsigned operation, const double* v) {
    const auto rotation = [](Imath::V3d axis, double degrees) {
        return Matrix().setAxisAngle(axis, degrees * fbxsdk::kToRadians);
    };
    switch (operation) {
        case kScale:
            return Matrix().setScale(Imath::V3d(v[0], v[1], v[2]));
        case kTranslate:
            return Matrix().setTranslation(Imath::V3d(v[0], v[1], v[2]));
        // The axis comes first and the angle in degrees last.
        case kRotate:
            return rotation({v[0], v[1], v[2]}, v[3]);
        case kMatrix: {
            Matrix matrix;
            std::memcpy(matrix.getValue(), v, 16 * sizeof(double));
            return matrix;
        }
        // The comparisons build the unit axis: kRotateY gives (0, 1, 0). A code beyond kRotateZ
        // would give a zero axis, so it has to be refused before.
        default:
            return rotation(
                {double(operation == kRotateX), double(operation == kRotateY), double(operation == kRotateZ)},
                v[0]);
    }
}

// A property that may be a scalar or an array.
template <typename Value>
std::vector<Value> ReadEither(const ICompoundProperty& parent, std::string_view name, PlainOldDataType type,
                              const ISampleSelector& which) {
    const PropertyHeader* header = parent.getPropertyHeader(name);
    if (!header) return {};
    if (header->getDataType().pod != type || header->isCompound()) throw Damage();
    const auto read = [&which](const IProperty& property) {
        // A property without samples reads like a missing one, so callers have a single empty case
        // to handle.
        return property.getNumSamples() == 0 ? std::vector<Value>() : property.getValues<Value>(which);
    };
    return header->isScalar() ? read(IScalarProperty(parent, name)) : read(IArrayProperty(parent, name));
}

}  // namespace

// -- Parameters --

ITypedGeomParam::ITypedGeomParam(const ICompoundProperty& parent, std::string_view name, DataType type) {
    // A plain array is values alone; a compound holds values and indices apart. When the name is
    // absent both properties stay invalid, and valid() tells.
    const PropertyHeader* header = parent.getPropertyHeader(name);
    if (!header) return;
    if (header->isCompound()) {
        const ICompoundProperty compound(parent, name);
        mValues = IArrayProperty(compound, ".vals");
        mIndices = IArrayProperty(compound, ".indices");
        if (mIndices.getHeader().getDataType() != DataType{kUint32POD, 1}) throw Damage();
    } else {
        mValues = IArrayProperty(parent, name);
    }
    // Checked for both forms, because getStored reads floats and getExpanded steps by the extent.
    if (mValues.getHeader().getDataType() != type) throw Damage();
}

std::vector<float> ITypedGeomParam::getExpanded(double time) const {
    std::vector<float> stored = getStored(time);
    const std::vector<std::uint32_t> indices =
        isIndexed() ? mIndices.getValues<std::uint32_t>(time) : std::vector<std::uint32_t>();
    // An indexed parameter whose sample has no indices is taken as stored.
    if (indices.empty()) return stored;
    const std::size_t extent = mValues.getHeader().getDataType().extent;
    std::vector<float> expanded;
    expanded.reserve(indices.size() * extent);
    for (const std::uint32_t index : indices) {
        // The limit counts whole elements, not floats: 6 floats of extent 2 are 3 elements, so
        // indices 2, 0 copy floats 4, 5, 0, 1, and index 3 is refused.
        if (index >= stored.size() / extent) throw Damage();
        expanded.insert(expanded.end(), &stored[index * extent], &stored[index * extent] + extent);
    }
    return expanded;
}

std::uint64_t ITypedGeomParam::getExpandedLength(double time) const {
    // Falls back to the values just as getExpanded does, so that both agree. Indices out of range
    // are not noticed here.
    const std::uint64_t indices = isIndexed() ? mIndices.getSampleLength(time) : 0;
    return indices > 0 ? indices : mValues.getSampleLength(time);
}

// -- Objects --

bool ISchemaObject::Matches(const MetaData& data, std::string_view title) {
    return data.get("schemaObjTitle") == title || data.get("schema") == title;
}

// The part of the title after the colon names the compound: "AbcGeom_PolyMesh_v1:.geom" opens
// ".geom".
ISchemaObject::ISchemaObject(const IObject& object, std::string_view title)
    : IObject(object), mSchema(object.getProperties(), title.substr(title.find(':') + 1)) {}

// Needs mSchema open, which holds in the initialiser lists of derived classes since the base is
// constructed first.
IArrayProperty ISchemaObject::OpenPositions() {
    const IArrayProperty positions(mSchema, "P");
    if (positions.getHeader().getDataType() != kVector3) throw Damage();
    mSamples = positions.getNumSamples();
    mSampling = positions.getTimeSampling();
    return positions;
}

IPolyMesh::IPolyMesh(const IObject& parent, std::string_view name)
    : ISchemaObject(IObject(parent, name), kTitle),
      mPositions(OpenPositions()),
      mNormals(mSchema, "N", kVector3),
      mUVs(mSchema, "uv", kVector2) {}

ISubD::ISubD(const IObject& parent, std::string_view name) : ISchemaObject(IObject(parent, name), kTitle) {
    // Called for its check and for the sampling; the count it sets is where the maximum below
    // starts.
    OpenPositions();
    for (std::size_t i = 0; i < mSchema.getNumProperties(); ++i) {
        const PropertyHeader& header = mSchema.getPropertyHeader(i);
        // Compounds, such as indexed parameters, don't take part in the count.
        if (header.isScalar())
            mSamples = std::max(mSamples, IScalarProperty(mSchema, header.getName()).getNumSamples());
        if (header.isArray())
            mSamples = std::max(mSamples, IArrayProperty(mSchema, header.getName()).getNumSamples());
    }
}

IXform::IXform(const IObject& object, WrapExisting) : ISchemaObject(object, kTitle) {
    // Without .inherits the count stays 0, though getMatrix can still find values.
    if (!mSchema.getPropertyHeader(".inherits")) return;
    const IScalarProperty inherits(mSchema, ".inherits");
    mSamples = inherits.getNumSamples();
    mSampling = inherits.getTimeSampling();
}

bool IXform::getInheritsXforms(double time) const {
    const std::vector<std::uint8_t> inherits =
        ReadEither<std::uint8_t>(mSchema, ".inherits", kBooleanPOD, time);
    return inherits.empty() || inherits.front() != 0;
}

Matrix IXform::getMatrix(double time) const {
    // The integer picks the first sample by index, so the list of operations is the same at all
    // times and only the values move.
    const std::vector<std::uint8_t> operations =
        ReadEither<std::uint8_t>(mSchema, ".ops", kUint8POD, std::uint64_t{0});
    const std::vector<double> values = ReadEither<double>(mSchema, ".vals", kFloat64POD, time);
    Matrix matrix;
    if (values.empty()) return matrix;
    std::size_t at = 0;
    for (const std::uint8_t code : operations) {
        // The low nibble is ignored: 0x10 is kTranslate.
        const unsigned operation = code >> 4;
        // The subtraction can't wrap, since at grows only by amounts that passed this test.
        if (operation >= kOperationValues.size() || kOperationValues[operation] > values.size() - at)
            throw Damage();
        // The last operation acts first.
        matrix = OperationMatrix(operation, &values[at]) * matrix;
        // For codes 0x10, 0x00 the translation takes values 0 to 2 and the scale 3 to 5; the
        // product is scale times translation, so a row vector is scaled first.
        at += kOperationValues[operation];
    }
    return matrix;
}

}  // namespace ogawa
