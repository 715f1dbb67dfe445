// Saves and loads meshes, and compares time and memory with what their arrays alone take. Each figure is the
// best of several rounds in one run. Answers 1 when a limit is missed. With the arguments "binary QUADS" or
// "ascii QUADS" it only saves and loads a height field of so many quads along each side, for a profiler.
#include <unistd.h>

#include <cmath>
#include <cstdint>
#include <filesystem>
#include <fstream>
#include <memory>
#include <random>

#include "bench/encodings.h"
#include "bench/memory.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/nodes/fbxnode.h"

namespace {

using Element = FbxLayerElement;

// -- Meshes --

template <class T>
T* AddElement(FbxMesh& mesh, Element::EType type, Element::EMappingMode mapping,
              Element::EReferenceMode reference) {
    // The first element of a mesh creates the layer, and later ones join it. T has to be the class
    // that belongs to the given type, as the layer files the element under that type.
    if (mesh.GetLayerCount() == 0) mesh.CreateLayer();
    T* element = T::Create(&mesh, "");
    element->SetMappingMode(mapping);
    element->SetReferenceMode(reference);
    mesh.GetLayer(0)->SetLayerElementOfType(element, type);
    return element;
}

// Columns × rows quads with a little noise, normals by corner and indexed UVs.
void FillField(FbxMesh& mesh, int columns, int rows) {
    // A fixed seed gives the same field for the same size, so figures of different runs can be
    // compared.
    std::mt19937 random(1);
    std::uniform_real_distribution<double> noise(-0.1, 0.1);
    // Each row has one point more than it has quads: 2 x 2 quads need 9 points.
    mesh.InitControlPoints((columns + 1) * (rows + 1));
    FbxVector4* point = mesh.GetControlPoints();
    std::vector<int> corners;
    corners.reserve(std::size_t(columns) * std::size_t(rows) * 4);
    for (int row = 0; row <= rows; ++row) {
        for (int column = 0; column <= columns; ++column) {
            *point++ = FbxVector4(column, row, noise(random), 0.0);
            // The last point of a row and the whole last row start no quad.
            if (row == rows || column == columns) continue;
            const int first = row * (columns + 1) + column;
            // The complement makes the last corner negative, which marks the end of a polygon for
            // AddPolygons. With 2 columns the first quad is 0, 1, 4, ~3, so its last entry is -4.
            corners.insert(corners.end(), {first, first + 1, first + columns + 2, ~(first + columns + 1)});
        }
    }
    mesh.AddPolygons(corners.data(), int(corners.size()));

    auto* normals = AddElement<FbxLayerElementNormal>(mesh, Element::eNormal, Element::eByPolygonVertex,
                                                      Element::eDirect);
    // One normal for each corner, although corners share points. Noise keeps them all different
    // enough that the arrays aren't one repeated value.
    for (FbxVector4& normal : normals->GetDirectArray().Allocate(int(corners.size())))
        normal = FbxVector4(noise(random), noise(random), 1.0, 1.0);
    auto* uvs =
        AddElement<FbxLayerElementUV>(mesh, Element::eUV, Element::eByPolygonVertex, Element::eIndexToDirect);
    mesh.GetLayer(0)->SetUVs(uvs);
    int uv = 0;
    // One UV for each point in the order of the points, so the index of a point is also that of
    // its UV.
    for (FbxVector2& value : uvs->GetDirectArray().Allocate(mesh.GetControlPointsCount())) {
        // Spreads the UVs from 0 to 1 along each side: with 2 x 2 quads, point 4 in the middle
        // gets 0.5 and 0.5.
        value = FbxVector2(double(uv % (columns + 1)) / columns, double(uv / (columns + 1)) / rows);
        ++uv;
    }
    // The corners serve as UV indices once the mark of the last corner is undone: -4 becomes 3
    // again.
    std::transform(corners.begin(), corners.end(), uvs->GetIndexArray().Allocate(int(corners.size())).begin(),
                   [](int corner) { return corner < 0 ? ~corner : corner; });
}

// The mesh hangs on a node below the root and is still empty; the caller fills it.
FbxMesh* AddMesh(FbxScene* scene) {
    FbxMesh* mesh = FbxMesh::Create(scene, "Mesh");
    FbxNode* node = FbxNode::Create(scene, "Mesh");
    node->SetNodeAttribute(mesh);
    scene->GetRootNode()->AddChild(node);
    return mesh;
}

// The scene belongs to the session's manager, so nobody deletes it, and it must not be used after
// the session.
FbxScene* BuildField(Session& session, int columns, int rows) {
    FbxScene* scene = FbxScene::Create(session.mManager, "Field");
    FillField(*AddMesh(scene), columns, rows);
    return scene;
}

// -- Measures --

// Inflates each array into memory of its own.
void InflateApart(const Packed& packed, const std::vector<Array>& arrays) {
    // Keeps every buffer until the end, so each array needs new memory, as it does in a load that
    // keeps its arrays.
    std::vector<std::unique_ptr<char[]>> targets;
    z_stream stream{};
    inflateInit(&stream);
    std::size_t next = 0;
    for (const Array& array : arrays) {
        // Deflate made no stream for these, so next moves on only for the others: arrays of 8000,
        // 16 and 4000 bytes use streams 0 and 1.
        if (array.mBytes.size() < kCompressMinimumSize) continue;
        const std::vector<Bytef>& bytes = packed[next++];
        // Plain new leaves the chars unset; std::make_unique would fill them with zeros first and
        // add that to the time.
        targets.emplace_back(new char[array.mBytes.size()]);
        stream.next_in = const_cast<Bytef*>(bytes.data());
        stream.avail_in = uInt(bytes.size());
        stream.next_out = reinterpret_cast<Bytef*>(targets.back().get());
        // Exactly the array's original size, so a stream that belongs to a longer array can't
        // finish, and Expect reports it.
        stream.avail_out = uInt(array.mBytes.size());
        Expect(inflate(&stream, Z_FINISH) == Z_STREAM_END, "inflate");
        inflateReset(&stream);
    }
    inflateEnd(&stream);
}

// What the values of the mesh take in memory.
double ArrayBytes(FbxMesh& mesh) {
    // Fits the meshes of FillField, with a UV for each point and a normal for each corner. A field
    // of 1,000 x 1,000 has 1,002,001 points, 1,000,000 quads and 4,000,000 corners.
    const double corners = mesh.GetPolygonVertexCount();
    return mesh.GetControlPointsCount() * double(sizeof(FbxVector4) + sizeof(FbxVector2)) +
           mesh.GetPolygonCount() * double(sizeof(FbxMesh::PolygonDef)) +
           corners * double(sizeof(FbxVector4) + 8);
}

void MeasureBinary(const std::string& folder) {
    const std::string path = folder + "/binary.fbx";
    Session session;
    FbxScene* field = BuildField(session, 1000, 1000);
    FbxScene* loaded = FbxScene::Create(session.mManager, "Loaded");
    const double kept = ArrayBytes(*field->GetSrcObject<FbxMesh>());
    // This save isn't measured: what only a first save allocates doesn't count in the growth of
    // the second. It also writes the file that the load reads.
    session.Save(field, path, true);
    const double saveGrowth = PeakGrowth([&] { session.Save(field, path, true); });
    const double fileSize = double(std::filesystem::file_size(path));
    // Done by hand instead of with PeakGrowth, because the starting value is needed again for the
    // memory that is kept. ForgetPeak comes first, since it also gives free pages back and so
    // lowers that value.
    Resident::ForgetPeak();
    const double before = Resident().mNow;
    session.Load(loaded, path);
    const double loadGrowth = Resident().mPeak - before;
    // Gives back what the load has freed, so that the next line sees only what it keeps.
    malloc_trim(0);
    const double loadKept = Resident().mNow - before;

    {
        // The memory figures are taken by now, so these copies can't distort them.
        const std::vector<Array> arrays = ReadArrays(path);
        const Packed packed = Deflate(arrays);
        // Jobs 0 and 1 are a save and its encoding alone, jobs 2 and 3 a load and its decoding.
        // Taking them in turns exposes both parts of a ratio to the same conditions.
        const std::vector<double> seconds = BestOf(
            5, [&] { return session.Save(field, path, true); },
            [&] { return SecondsFor([&] { Deflate(arrays); }); }, [&] { return session.Load(loaded, path); },
            [&] { return SecondsFor([&] { InflateApart(packed, arrays); }); });
        Report("1,000 x 1,000: save binary / deflate alone", seconds[0] / seconds[1], "x", 1.2, 1.0);
        Report("1,000 x 1,000: load binary / inflate alone", seconds[2] / seconds[3], "x", 1.8, 1.5);
    }
    // A growth of 330 MB with a file of 80 MB and arrays of 200 MB gives 250 / 200 = 1.25, just
    // within the limit.
    Report("peak of a load, less the file / arrays kept", (loadGrowth - fileSize) / kept, "x", 1.25, 1.1);
    Report("memory kept after a load / arrays kept", loadKept / kept, "x", 1.1, 1.02);
    Report("peak of a save / arrays kept", saveGrowth / kept, "x", 0.25, 0.1);
}

// Points and normals by point are long arrays with gaps: nothing is saved of the fourth number of each.
void MeasurePoints(const std::string& folder) {
    const std::string path = folder + "/points.fbx";
    Session session;
    // 999 quads along each side make 1,000 x 1,000 points.
    FbxScene* scene = BuildField(session, 999, 999);
    FbxMesh* mesh = scene->GetSrcObject<FbxMesh>();
    // Without UVs, and with one normal for each point in place of one for each corner, points and
    // normals are the long arrays of floating-point numbers that remain.
    mesh->GetLayer(0)->SetUVs(nullptr);
    mesh->GenerateNormals(true, true);
    session.Save(scene, path, true);
    const std::vector<Array> arrays = ReadArrays(path);
    const std::vector<double> seconds = BestOf(
        5, [&] { return session.Save(scene, path, true); },
        [&] { return SecondsFor([&] { Deflate(arrays); }); });
    // The save has to take less processor time than one zlib stream takes for the same arrays.
    // Threads wouldn't help, as the clock adds up the time of all of them.
    Report("1,000,000 points and normals: save / deflate", seconds[0] / seconds[1], "x", 0.7);
}

void MeasureAscii(const std::string& folder) {
    const std::string path = folder + "/ascii.fbx";
    const std::string binary = folder + "/binary.fbx";
    Session session;
    FbxScene* field = BuildField(session, 300, 300);
    FbxScene* loaded = FbxScene::Create(session.mManager, "Loaded");
    // ReadArrays needs a binary file, so the field is saved in that form first, just to get at its
    // arrays.
    session.Save(field, binary, true);
    const std::vector<Array> arrays = ReadArrays(binary);
    const std::string text = Print(arrays);
    // The last job needs the text that Print made from these arrays. Checking the sum uses the
    // result of Parse, so that the work has to be done.
    const std::vector<double> seconds = BestOf(
        5, [&] { return session.Save(field, path, false); },
        [&] { return SecondsFor([&] { Print(arrays); }); }, [&] { return session.Load(loaded, path); },
        [&] { return SecondsFor([&] { Expect(Parse(arrays, text) != 0.0, "parse the numbers"); }); });
    Report("300 x 300: save ASCII / to_chars alone", seconds[0] / seconds[1], "x", 1.2, 0.9);
    Report("300 x 300: load ASCII / from_chars alone", seconds[2] / seconds[3], "x", 2.2, 1.6);
}

// -- Growth --

// The time of each job for a mesh of that many quads.
std::vector<double> TimeField(const std::string& folder, int columns, int rows) {
    const std::string path = folder + "/field.fbx";
    Session session;
    FbxScene* field = BuildField(session, columns, rows);
    FbxScene* loaded = FbxScene::Create(session.mManager, "Loaded");
    FbxMesh* mesh = field->GetSrcObject<FbxMesh>();
    // The seconds are in the order save, load and edges; the normals are added further down.
    // MeasureGrowth reads them by these positions.
    std::vector<double> seconds = BestOf(
        3, [&] { return session.Save(field, path, true); }, [&] { return session.Load(loaded, path); },
        [&] {
            // Outside the timed part: every round starts without edges and builds them all. The
            // last round leaves them for the smoothing below.
            mesh->SetMeshEdgeCount(0);
            return SecondsFor([&] { mesh->BuildMeshEdgeArray(); });
        });
    // Has a value for each edge, so it can only come after the edges are built. The saves above
    // are over and don't contain it.
    auto* smoothing =
        AddElement<FbxLayerElementSmoothing>(*mesh, Element::eSmoothing, Element::eByEdge, Element::eDirect);
    int edge = 0;
    // The values go 0, 1, 0, 1 along the edges, so smoothing changes from one edge to the next.
    for (int& value : smoothing->GetDirectArray().Allocate(mesh->GetMeshEdgeCount()))
        value = edge++ % 2;
    // The argument lets the normals of FillField, and those of the round before, be replaced.
    // BestOf gives a list even for one job, hence the index.
    seconds.push_back(BestOf(3, [&] { return SecondsFor([&] { mesh->GenerateNormals(true); }); })[0]);
    return seconds;
}

void MeasureGrowth(const std::string& folder) {
    // Changes the allocator for the rest of the process. MeasureBinary reads how much memory is
    // given back to the system, so it has to run before this.
    KeepMemory();
    // 500,000 quads here and 2,000,000 below. Four times the quads should take about four times as
    // long, and the limit of 5 leaves a quarter more; quadratic work would take 16 times as long.
    const std::vector<double> small = TimeField(folder, 1000, 500);
    const std::vector<double> large = TimeField(folder, 2000, 1000);
    Report("2,000,000 / 500,000 quads: save", large[0] / small[0], "x", 5);
    Report("2,000,000 / 500,000 quads: load", large[1] / small[1], "x", 5);
    Report("2,000,000 / 500,000 quads: edges", large[2] / small[2], "x", 5);
    Report("2,000,000 / 500,000 quads: normals", large[3] / small[3], "x", 5);
}

// Builds the edges and the normals of a mesh of triangles.
double TimeTriangles(const std::vector<int>& corners, int pointCount) {
    Session session;
    FbxMesh* mesh = FbxMesh::Create(session.mManager, "Triangles");
    mesh->InitControlPoints(pointCount);
    // Fan and grid get their points from the same formula, so they differ in their number of
    // points and in how the triangles share them.
    for (int i = 0; i < pointCount; ++i)
        mesh->GetControlPoints()[i] = FbxVector4(std::cos(i), std::sin(i), i % 7);
    mesh->AddPolygons(corners.data(), int(corners.size()));
    // The edge count is set back before the clock starts, so each round builds the edges again.
    // They come before the normals, as in each later round.
    return BestOf(10, [&] {
        mesh->SetMeshEdgeCount(0);
        return SecondsFor([&] {
            mesh->BuildMeshEdgeArray();
            mesh->GenerateNormals(true);
        });
    })[0];
}

void MeasureFan() {
    constexpr int kCount = 250'000;
    constexpr int kColumns = 500;
    std::vector<int> fan, grid;
    // Every triangle has point 0 as a corner. The remainder closes the ring: the last one, with i
    // = 249,999, joins point 250,000 to point 1.
    for (int i = 0; i < kCount; ++i)
        fan.insert(fan.end(), {0, i + 1, ~((i + 1) % kCount + 1)});
    // Each pass splits one cell into two triangles, so half as many passes give the same number of
    // triangles as the fan.
    for (int i = 0; i < kCount / 2; ++i) {
        // A row has 501 points for its 500 cells: i = 499 gives point 499, and i = 500 gives 501,
        // the start of the next row.
        const int first = i / kColumns * (kColumns + 1) + i % kColumns;
        grid.insert(grid.end(), {first, first + 1, ~(first + kColumns + 1)});
        grid.insert(grid.end(), {first + 1, first + kColumns + 2, ~(first + kColumns + 1)});
    }
    // The fan has 250,001 points, the grid 501 x 251. Work that grows with the square of the
    // triangles at one point would go far beyond 3.
    Report("250,000 triangles round a point / in a grid",
           TimeTriangles(fan, kCount + 1) / TimeTriangles(grid, (kColumns + 1) * (kCount / 2 / kColumns + 1)),
           "x", 3);
}

std::vector<double> TimeMany(const std::string& folder, int count) {
    const std::string path = folder + "/many.fbx";
    Session session;
    FbxScene* scene = FbxScene::Create(session.mManager, "Many");
    // Only 4 quads and 9 points each, so the time goes into the number of objects and not into
    // long arrays.
    for (int i = 0; i < count; ++i)
        FillField(*AddMesh(scene), 2, 2);
    FbxScene* loaded = FbxScene::Create(session.mManager, "Loaded");
    // The clear empties what the load of the same round has filled, so the order of the jobs
    // matters, and the next load starts with an empty scene.
    return BestOf(
        3, [&] { return session.Save(scene, path, true); }, [&] { return session.Load(loaded, path); },
        [&] { return SecondsFor([&] { loaded->Clear(); }); });
}

void MeasureManyMeshes(const std::string& folder) {
    const std::vector<double> some = TimeMany(folder, 20'000);
    const std::vector<double> more = TimeMany(folder, 40'000);
    // Twice the meshes: 2 is linear and 4 quadratic.
    Report("40,000 / 20,000 meshes: save", more[0] / some[0], "x", 3);
    Report("40,000 / 20,000 meshes: load", more[1] / some[1], "x", 3);
    Report("40,000 / 20,000 meshes: clear", more[2] / some[2], "x", 3);
}

// Saves and loads the same field ten times and prints the best of each. Nothing is compared with a
// limit, so the program then answers 0.
void Repeat(const std::string& folder, bool binary, int quads) {
    const std::string path = folder + "/field.fbx";
    Session session;
    FbxScene* field = BuildField(session, quads, quads);
    FbxScene* loaded = FbxScene::Create(session.mManager, "Loaded");
    const std::vector<double> seconds = BestOf(
        10, [&] { return session.Save(field, path, binary); }, [&] { return session.Load(loaded, path); });
    std::printf("save %.1f ms, load %.1f ms\n", seconds[0] * 1000, seconds[1] * 1000);
}

}  // namespace

int main(int argc, char** argv) {
    // A folder with the process id in its name lets several runs share the temporary directory.
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("meshes" + std::to_string(getpid()));
    std::filesystem::create_directory(folder);
    // Two arguments select the profiler's mode, where any first word but "binary" means ASCII.
    // With another number of arguments all measures run.
    if (argc == 3) {
        Repeat(folder, std::strcmp(argv[1], "binary") == 0, std::atoi(argv[2]));
    } else {
        MeasureBinary(folder);
        MeasurePoints(folder);
        MeasureAscii(folder);
        MeasureGrowth(folder);
        MeasureFan();
        MeasureManyMeshes(folder);
    }
    std::filesystem::remove_all(folder);
    return gAllMet ? 0 : 1;
}
