// Writes records of geometries and clusters whose form hardly changed over the versions of FBX files. Runs of
// numbers are one array in files from version 7000 on, and single values in older layouts.
#pragma once

#include <initializer_list>
#include <span>

#include "fbxsdk/base/fbxamatrix.h"
#include "fbxsdk/base/fwd.h"
#include "fbxsdk/geometry/fbxgeometryconverter.h"
#include "fbxsdk/geometry/fbxlayerdata.h"

namespace fbxsdk {

class FbxNurbsGrid;

class FbxGeometryRecords {
public:
    // The container must outlive this.
    explicit FbxGeometryRecords(FbxIO& container) : mContainer(container) {}

    // One by one in all versions.
    void WriteValues(const char* name, std::initializer_list<int> values);

    // ---- Runs of numbers. Nothing is written without any.
    void WriteNumbers(const char* name, std::span<const int> numbers);
    void WriteNumbers(const char* name, std::span<const double> numbers);
    // The first `size` numbers of each value.
    template <class T>
    void WriteTuples(const char* name, std::span<const T> values, int size) {
        WriteNumbers(name, reinterpret_cast<const double*>(values.data()), static_cast<int>(values.size()),
                     size, static_cast<int>(sizeof(T)));
    }
    // All 16, row by row.
    void WriteMatrix(const char* name, const FbxMatrix& matrix);

    // ---- Geometries
    // Through the pivot, which doesn't change the weights.
    void WriteControlPoints(const char* name, const FbxGeometry& geometry, bool withWeight);
    // As points go through the pivot, the directions that stand on them have to turn with it.
    static FbxPointMove GetPivotTurn(const FbxGeometry& geometry, FbxLayerElement::EType type);
    // "PolygonVertexIndex".
    void WriteCorners(const FbxMesh& mesh);
    void WriteNurbs(const FbxNurbs& nurbs, int version);
    // What both classes of surfaces hold before and behind the multiplicities of the older one.
    void WriteGrid(const FbxNurbsGrid& surface, const char* orderName);
    void WriteKnots(const FbxNurbsGrid& surface);
    void WritePatch(const FbxPatch& patch);

    // ---- What deforms them
    void WriteCluster(const FbxCluster& cluster);

private:
    void WriteNumbers(const char* name, const double* numbers, int count, int size, int stride);
    void WritePatchType(int type);
    bool HasArrays() const;

    FbxIO& mContainer;
};

// The target of a channel for files that know no steps on the way to it: the one with the largest full
// weight, of equal ones the last. Null without targets.
FbxShape* FbxFindFullShape(const FbxBlendShapeChannel& channel);

// The copy of a mesh to be written in its place: files can't hold polygons without corners, and the data by
// polygon has to fit the others. Null when all have some.
FbxFlippedCopy<FbxMesh> FbxCopyWithoutEmptyPolygons(const FbxMesh& mesh);

// The last value of a list stands for the end of its polygon, or line, as its complement.
inline void FbxMarkEnd(int& value) {
    if (value >= 0) value = ~value;
}

}  // namespace fbxsdk
