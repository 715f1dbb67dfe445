// The points, normals and texture coordinates of an archive's meshes, at the sample nearest a time in
// seconds.
//
// Every operation is false for objects that aren't meshes. The size operations then leave 0, the array
// operations leave the caller's buffer alone, as they do when `count` isn't the number of elements that the
// sample has. Points and normals take three floats, coordinates two. With `transform`, points and normals are
// carried into the world. Damage in the archive raises ogawa::Damage.
#pragma once

#include <cstdlib>

#include "cache/ogawa/schemas.h"

class FbxAlembicGeometryUtils {
public:
    FbxAlembicGeometryUtils() = default;
    ~FbxAlembicGeometryUtils();
    FbxAlembicGeometryUtils(const FbxAlembicGeometryUtils&) = delete;
    FbxAlembicGeometryUtils& operator=(const FbxAlembicGeometryUtils&) = delete;

    // Sees to a buffer for at least so many floats.
    bool AllocateBuffer(unsigned count);

    bool GetPointsArraySize(const ogawa::IObject& object, unsigned& size);
    // Normals of single points or corners only, one for each index where they have some.
    bool GetNormalsArraySize(const ogawa::IObject& object, unsigned& size);
    // Coordinates as they are stored, without their indices.
    bool GetUVsArraySize(const ogawa::IObject& object, unsigned& size);

    bool GetPointsArray(const ogawa::IObject& object, float* buffer, unsigned& count, bool transform,
                        double time);
    bool GetNormalsArray(const ogawa::IObject& object, float* buffer, unsigned& count, bool transform,
                         double time);
    bool GetUVsArray(const ogawa::IObject& object, float* buffer, unsigned& count, bool transform,
                     double time);
    // The same with a matrix of the caller's.
    bool GetVerticesArray(const ogawa::IObject& object, float* buffer, unsigned& count, bool transform,
                          const ogawa::Matrix& matrix, double time);
    bool GetNormalsArray(const ogawa::ITypedGeomParam& normals, float* buffer, unsigned& count,
                         bool transform, const ogawa::Matrix& matrix, double time);
    bool GetUVsArray(const ogawa::ITypedGeomParam& uvs, float* buffer, unsigned& count, bool transform,
                     const ogawa::Matrix& matrix, double time);

private:
    void* mBuffer = nullptr;
    unsigned mCapacity = 0;
};
