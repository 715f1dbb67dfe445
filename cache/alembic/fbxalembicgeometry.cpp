/*
 * Reads the points, normals and texture coordinates of polygon meshes into float buffers that
 * belong to the caller. A caller asks for a size first and hands it back as count; the read
 * compares it with the sample at the wanted time and refuses a mismatch before it writes. For
 * normals and coordinates, the overloads that take an object open its mesh and pass on to those
 * that take a property. Sizes come from time 0, so where the number of elements changes over time,
 * one count doesn't fit every sample.
 */
#include "cache/alembic/fbxalembicgeometry.h"

#include <algorithm>
#include <optional>

#include "cache/alembic/fbxalembicxform.h"
#include "fbxsdk/base/fbxalloc.h"

using ogawa::IObject;
using ogawa::IPolyMesh;
using ogawa::Matrix;

namespace {

std::optional<IPolyMesh> OpenMesh(const IObject& object) {
    if (!IPolyMesh::matches(object.getMetaData(), ogawa::kStrictMatching)) return std::nullopt;
    return IPolyMesh(object.getParent(), object.getName());
}

Matrix MatrixFor(const IObject& object, bool transform, double time) {
    return transform ? FbxAlembicXFormUtils::GetFinalMatrix(object, time) : Matrix();
}

// Takes points as row vectors, with the translation in row 3: scale 2 and translation (10, 0, 0)
// carry x = 1 to 12. The three inputs are copied first because the results overwrite them.
void Transform(float* points, std::size_t count, const Matrix& m) {
    for (float* p = points; p != points + count * 3; p += 3) {
        const double x = p[0], y = p[1], z = p[2];
        const double w = x * m[0][3] + y * m[1][3] + z * m[2][3] + m[3][3];
        for (int i = 0; i < 3; ++i)
            p[i] = static_cast<float>((x * m[0][i] + y * m[1][i] + z * m[2][i] + m[3][i]) / w);
    }
}

bool HasUsableScope(const ogawa::ITypedGeomParam& normals) {
    if (!normals.valid()) return false;
    const std::string scope = normals.getScope();
    return scope == "var" || scope == "vtx" || scope == "fvr";
}

}  // namespace

FbxAlembicGeometryUtils::~FbxAlembicGeometryUtils() {
    fbxsdk::FbxFree(mBuffer);
}

bool FbxAlembicGeometryUtils::AllocateBuffer(unsigned count) {
    const unsigned bytes = count * 4;
    if (mCapacity < bytes) {
        mBuffer = fbxsdk::FbxRealloc(mBuffer, bytes);
        mCapacity = bytes;
    }
    return mBuffer != nullptr;
}

bool FbxAlembicGeometryUtils::GetPointsArraySize(const IObject& object, unsigned& size) {
    size = 0;
    const std::optional<IPolyMesh> mesh = OpenMesh(object);
    if (!mesh || mesh->getNumSamples() == 0) return false;
    size = static_cast<unsigned>(mesh->getPositions().getSampleLength(0.0));
    return true;
}

bool FbxAlembicGeometryUtils::GetNormalsArraySize(const IObject& object, unsigned& size) {
    size = 0;
    const std::optional<IPolyMesh> mesh = OpenMesh(object);
    if (!mesh || !HasUsableScope(mesh->getNormals())) return false;
    // Counts indices, not stored values: four values shared by 24 corners give 24, and
    // GetNormalsArray writes that many.
    size = static_cast<unsigned>(mesh->getNormals().getExpandedLength(0));
    return true;
}

bool FbxAlembicGeometryUtils::GetUVsArraySize(const IObject& object, unsigned& size) {
    size = 0;
    const std::optional<IPolyMesh> mesh = OpenMesh(object);
    if (!mesh || !mesh->getUVs().valid()) return false;
    size = static_cast<unsigned>(mesh->getUVs().getValueProperty().getSampleLength(0.0));
    return true;
}

bool FbxAlembicGeometryUtils::GetPointsArray(const IObject& object, float* buffer, unsigned& count,
                                             bool transform, double time) {
    return GetVerticesArray(object, buffer, count, transform, MatrixFor(object, transform, time), time);
}

bool FbxAlembicGeometryUtils::GetVerticesArray(const IObject& object, float* buffer, unsigned& count,
                                               bool transform, const Matrix& matrix, double time) {
    // A null buffer is treated like an object that isn't a mesh, so one test covers both.
    const std::optional<IPolyMesh> mesh = buffer ? OpenMesh(object) : std::nullopt;
    if (!mesh || mesh->getNumSamples() == 0) return false;
    const ogawa::IArrayProperty& positions = mesh->getPositions();
    if (positions.getSampleLength(time) != count) return false;
    // Three floats of 4 bytes for each point. The product is taken in 64 bits, since 400,000,000
    // points already need 4.8 billion bytes, more than 32 bits can hold.
    positions.getSample(time, buffer, std::uint64_t{count} * 12);
    if (transform) Transform(buffer, count, matrix);
    return true;
}

bool FbxAlembicGeometryUtils::GetNormalsArray(const IObject& object, float* buffer, unsigned& count,
                                              bool transform, double time) {
    const std::optional<IPolyMesh> mesh = buffer ? OpenMesh(object) : std::nullopt;
    return mesh && GetNormalsArray(mesh->getNormals(), buffer, count, transform,
                                   MatrixFor(object, transform, time), time);
}

bool FbxAlembicGeometryUtils::GetNormalsArray(const ogawa::ITypedGeomParam& normals, float* buffer,
                                              unsigned& count, bool transform, const Matrix& matrix,
                                              double time) {
    if (!buffer || !HasUsableScope(normals) || count == 0 || normals.getExpandedLength(time) != count)
        return false;
    // Expanded into a vector of its own first, so that a bad index met halfway leaves the caller's
    // buffer as it was. Damage raised by the length check above isn't caught here and reaches the
    // caller.
    std::vector<float> values;
    try {
        values = normals.getExpanded(time);
    } catch (const ogawa::Damage&) {
        // An index beyond the values.
        return false;
    }
    std::copy(values.begin(), values.end(), buffer);
    if (transform) Transform(buffer, count, matrix);
    return true;
}

bool FbxAlembicGeometryUtils::GetUVsArray(const IObject& object, float* buffer, unsigned& count,
                                          bool transform, double time) {
    const std::optional<IPolyMesh> mesh = buffer ? OpenMesh(object) : std::nullopt;
    return mesh && GetUVsArray(mesh->getUVs(), buffer, count, transform, Matrix(), time);
}

// The flag and the matrix are ignored. The stored values are read straight into the buffer, two
// floats or 8 bytes each.
bool FbxAlembicGeometryUtils::GetUVsArray(const ogawa::ITypedGeomParam& uvs, float* buffer, unsigned& count,
                                          bool, const Matrix&, double time) {
    if (!buffer || !uvs.valid() || uvs.getValueProperty().getSampleLength(time) != count) return false;
    uvs.getValueProperty().getSample(time, buffer, std::uint64_t{count} * 8);
    return true;
}
