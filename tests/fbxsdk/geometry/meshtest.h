// The base of the mesh tests: short ways to make meshes and to read their arrays.
#pragma once

#include <initializer_list>
#include <vector>

#include "fbxsdk/geometry/fbxmesh.h"
#include "tests/support/managertest.h"

namespace fbxsdk {

// Copies an array into a std::vector, so that a test can compare the whole of it in one EXPECT_EQ.
// The braces take the two iterators as a range as long as a T can't be made from an iterator.
template <class T>
std::vector<T> ToVector(const FbxArray<T>& array) {
    return {array.begin(), array.end()};
}
template <class T>
std::vector<T> ToVector(const FbxLayerElementArrayTemplate<T>& array) {
    return {array.Values().begin(), array.Values().end()};
}

// NewMesh takes polygons as lists of point indices and PolygonsOf returns them in the same form,
// so a test can hold the topology of a mesh against a literal.
class MeshTest : public ManagerTest {
protected:
    using Element = FbxLayerElement;
    using Polygons = std::vector<std::vector<int>>;

    FbxMesh* NewMesh(const std::vector<FbxVector4>& points, const Polygons& polygons) {
        FbxMesh* mesh = FbxMesh::Create(mManager, "mesh");
        // Sizes the array that the copy below writes into, so it has to come first.
        mesh->InitControlPoints(static_cast<int>(points.size()));
        std::copy(points.begin(), points.end(), mesh->GetControlPoints());
        for (const std::vector<int>& polygon : polygons) {
            mesh->BeginPolygon();
            for (const int corner : polygon)
                mesh->AddPolygon(corner);
            mesh->EndPolygon();
        }
        return mesh;
    }
    // So many points, all at the origin.
    FbxMesh* NewMesh(int points, const Polygons& polygons) {
        return NewMesh(std::vector<FbxVector4>(static_cast<std::size_t>(points)), polygons);
    }
    // A cube of eight points and six sides that look outwards.
    FbxMesh* NewCube() {
        // Seen from outside, the corners run counter-clockwise: 0 3 2 1 goes from (0,0,0) by
        // (0,1,0) to (1,1,0), which gives a normal along -z.
        return NewMesh(
            {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}, {0, 0, 1}, {1, 0, 1}, {1, 1, 1}, {0, 1, 1}},
            {{0, 3, 2, 1}, {4, 5, 6, 7}, {0, 1, 5, 4}, {2, 3, 7, 6}, {1, 2, 6, 5}, {0, 4, 7, 3}});
    }

    // Puts a new element with these values into the layer's slot of the kind.
    template <class Kind>
    Kind* AddElement(FbxMesh* mesh, int layer, Element::EType type, Element::EMappingMode mapping,
                     const std::vector<typename Kind::ValueType>& values) {
        // Layers are added until the wanted index exists: asking for layer 2 of a mesh without
        // layers makes 0, 1 and 2.
        while (!mesh->GetLayer(layer))
            mesh->CreateLayer();
        auto* element = Kind::Create(mesh, "");
        mesh->GetLayer(layer)->SetLayerElementOfType(element, type, Element::IsTextureChannel(type));
        element->SetMappingMode(mapping);
        for (const auto& value : values)
            element->GetDirectArray().Add(value);
        return element;
    }

    static Polygons PolygonsOf(const FbxMesh* mesh) {
        Polygons polygons;
        for (int i = 0; i < mesh->GetPolygonCount(); ++i) {
            std::vector<int>& corners = polygons.emplace_back();
            for (int j = 0; j < mesh->GetPolygonSize(i); ++j)
                corners.push_back(mesh->GetPolygonVertex(i, j));
        }
        return polygons;
    }
    static std::vector<int> EdgesOf(const FbxMesh* mesh) {
        return {mesh->GetMeshEdges(), mesh->GetMeshEdges() + mesh->GetMeshEdgeCount()};
    }
    // Lists an edge once per side, polygon by polygon, so one shared by two polygons appears
    // twice: the cube gives 24 entries for its 12 edges.
    static std::vector<int> EdgesOfSides(FbxMesh* mesh) {
        std::vector<int> edges;
        for (int i = 0; i < mesh->GetPolygonCount(); ++i)
            for (int j = 0; j < mesh->GetPolygonSize(i); ++j)
                edges.push_back(mesh->GetMeshEdgeIndexForPolygon(i, j));
        return edges;
    }
    // Compares w too, so a direction with w 0 does not pass for a point with w 1.
    static void ExpectNear(const FbxVector4& actual, const FbxVector4& expected, const char* what = "") {
        for (int i = 0; i < 4; ++i)
            EXPECT_NEAR(actual[i], expected[i], 1e-9) << what << " component " << i;
    }
};

}  // namespace fbxsdk
