// Saves and loads skinned meshes with target shapes, and crowds of small rigs. Each figure is the best of
// several rounds in one run. Answers 1 when a limit is missed.
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "bench/encodings.h"
#include "bench/memory.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/nodes/fbxskeleton.h"
#include "fbxsdk/rigging/fbxblendshape.h"
#include "fbxsdk/rigging/fbxblendshapechannel.h"
#include "fbxsdk/rigging/fbxcluster.h"
#include "fbxsdk/rigging/fbxshape.h"
#include "fbxsdk/rigging/fbxskin.h"

namespace {

constexpr int kJoints = 200;
constexpr int kInfluences = 4;
// How many points one target moves. The smallest body with targets has 250 * 400 = 100,000 points,
// so no target touches a point twice.
constexpr int kMovedPoints = 20'000;

template <class T>
T* Add(FbxScene& scene, const char* name, FbxNode* parent) {
    FbxNode* node = FbxNode::Create(&scene, name);
    T* attribute = T::Create(&scene, name);
    node->AddNodeAttribute(attribute);
    parent->AddChild(node);
    return attribute;
}

// A chain of joints.
std::vector<FbxNode*> AddJoints(FbxScene& scene) {
    // The root stands in as the first parent, so that each new joint can hang below joints.back().
    // It is taken out afterwards, since Bind would otherwise link a cluster to it and shift the
    // joints by one place.
    std::vector<FbxNode*> joints{scene.GetRootNode()};
    for (int i = 0; i < kJoints; ++i)
        joints.push_back(Add<FbxSkeleton>(scene, "Joint", joints.back())->GetNode());
    joints.erase(joints.begin());
    return joints;
}

// A sheet of quads with normals by corner.
FbxMesh* AddSheet(FbxScene& scene, int columns, int rows) {
    FbxMesh* mesh = Add<FbxMesh>(scene, "Body", scene.GetRootNode());
    mesh->InitControlPoints(columns * rows);
    std::vector<int> corners;
    for (int i = 0; i < columns * rows; ++i) {
        const int column = i % columns, row = i / columns;
        mesh->GetControlPoints()[i] = FbxVector4(column, row, (column * 7 + row * 3) % 5 * 0.01, 0.0);
        // Points of the last column and the last row start no quad. The fourth corner is stored as
        // its complement, which marks the end of a polygon: with 250 columns, point 0 gives 0, 1,
        // 251 and ~250 = -251.
        if (column + 1 < columns && row + 1 < rows)
            corners.insert(corners.end(), {i, i + 1, i + columns + 1, ~(i + columns)});
    }
    mesh->AddPolygons(corners.data(), int(corners.size()));
    mesh->CreateElementNormal();
    mesh->GenerateNormals(true);
    return mesh;
}

// Makes one cluster for each joint, in the same order, and gives each point kInfluences of them,
// with weights 0.1 to 0.4 that add up to 1. Expects kJoints joints, because the clusters are
// indexed modulo that number.
void Bind(FbxMesh& mesh, const std::vector<FbxNode*>& joints) {
    FbxSkin* skin = FbxSkin::Create(mesh.GetScene(), "Skin");
    skin->SetGeometry(&mesh);
    std::vector<FbxCluster*> clusters;
    for (FbxNode* joint : joints) {
        clusters.push_back(FbxCluster::Create(mesh.GetScene(), "Cluster"));
        clusters.back()->SetLink(joint);
        skin->AddCluster(clusters.back());
    }
    const int count = mesh.GetControlPointsCount();
    for (int point = 0; point < count; ++point) {
        // Spreads the points evenly along the chain: of 100,000 points each run of 500 starts at
        // the same joint. The last run starts at 199 and wraps around to 0, 1 and 2. The product
        // is taken in 64 bits so that large meshes don't overflow it.
        const int first = int(std::int64_t(point) * kJoints / count);
        for (int i = 0; i < kInfluences; ++i)
            clusters[std::size_t(first + i) % kJoints]->AddControlPointIndex(point, 0.1 + 0.1 * i);
    }
}

void AddTargets(FbxMesh& mesh, int targetCount) {
    FbxBlendShape* blendShape = FbxBlendShape::Create(mesh.GetScene(), "Shapes");
    blendShape->SetGeometry(&mesh);
    for (int target = 0; target < targetCount; ++target) {
        FbxBlendShapeChannel* channel = FbxBlendShapeChannel::Create(mesh.GetScene(), "Channel");
        blendShape->AddBlendShapeChannel(channel);
        FbxShape* shape = FbxShape::Create(mesh.GetScene(), ("Target" + std::to_string(target)).c_str());
        shape->SetControlPointCount(mesh.GetControlPointsCount());
        // A shape holds a position for every point, not only for those that move, so it starts as
        // a copy.
        std::copy_n(mesh.GetControlPoints(), mesh.GetControlPointsCount(), shape->GetControlPoints());
        for (int i = 0; i < kMovedPoints; ++i) {
            // Each target moves a window that begins 1000 points after the one before. Target 99
            // on 100,000 points begins at 99,000 and wraps around to end at 18,999.
            const int point = (target * 1000 + i) % mesh.GetControlPointsCount();
            shape->GetControlPoints()[point][2] += 0.1 + i % 100 * 0.01;
        }
        shape->InitNormals(&mesh);
        channel->AddTargetShape(shape);
    }
}

FbxScene* BuildBody(Session& session, int rows, int targetCount) {
    FbxScene* scene = FbxScene::Create(session.mManager, "Body");
    FbxMesh* mesh = AddSheet(*scene, 250, rows);
    Bind(*mesh, AddJoints(*scene));
    AddTargets(*mesh, targetCount);
    return scene;
}

struct Seconds {
    double mSave, mLoad;
};

void MeasureBody(const std::string& path, Seconds& result) {
    constexpr int kTargets = 50;
    Session session;
    FbxScene* body = BuildBody(session, 400, kTargets);
    session.Save(body, path, true);
    FbxScene* loaded = FbxScene::Create(session.mManager, "Loaded");
    Resident::ForgetPeak();
    // Read once the empty scene exists, and again before the arrays and the bare mesh are made, so
    // that none of these counts towards the growth.
    const double before = Resident().mNow;
    session.Load(loaded, path);
    Resident::ForgetPeak();
    const double growth = Resident().mNow - before;
    KeepMemory();
    FbxMesh* mesh = loaded->GetSrcObject<FbxMesh>();
    const double points = mesh->GetControlPointsCount();
    // Counts one vector for each point and each corner, in the mesh and in each target, hence
    // kTargets + 1. For 100,000 points and 99,351 quads that is 497,404 * 51 * 32 bytes, about 812
    // MB, with 4.8 MB more for the influences.
    const double kept = (points + mesh->GetPolygonVertexCount()) * (kTargets + 1) * sizeof(FbxVector4) +
                        points * kInfluences * 12;

    const std::vector<Array> arrays = ReadArrays(path);
    FbxMesh* bare = FbxMesh::Create(session.mManager, "");
    bare->SetObjectFlags(FbxObject::eCloneCopy, true);
    bare->Copy(*body->GetSrcObject<FbxMesh>());
    const char* shapes = "Import|AdvOptGrp|FileFormat|Fbx|Shape";
    const std::vector<double> seconds = BestOf(
        3, [&] { return session.Save(body, path, true); },
        [&] { return SecondsFor([&] { Deflate(arrays); }); }, [&] { return session.Load(loaded, path); },
        [&] {
            // The setting belongs to the session, so it must be switched back on, or the full load
            // of the next round would leave the shapes out too.
            session.mSettings->SetBoolProp(shapes, false);
            const double without = session.Load(loaded, path);
            session.mSettings->SetBoolProp(shapes, true);
            return without;
        },
        [&] { return SecondsFor([&] { bare->GenerateNormals(true); }); });
    result = {seconds[0], seconds[2]};
    Report("50 targets: save / deflate alone", seconds[0] / seconds[1], "x", 1.4);
    // What one target adds to a load, measured in computations of the normals: 3.0 s with shapes,
    // 1.0 s without and 0.025 s for the normals would give 2.0 / 1.25 = 1.6.
    Report("50 targets: their share of a load / normals alone",
           (seconds[2] - seconds[3]) / (seconds[4] * kTargets), "x", 2);
    Report("memory after a load / arrays kept", growth / kept, "x", 1.2);
}

Seconds TimeBody(const std::string& path, int rows, int targetCount) {
    Session session;
    FbxScene* body = BuildBody(session, rows, targetCount);
    FbxScene* loaded = FbxScene::Create(session.mManager, "Loaded");
    const std::vector<double> seconds = BestOf(
        3, [&] { return session.Save(body, path, true); }, [&] { return session.Load(loaded, path); });
    return {seconds[0], seconds[1]};
}

struct CrowdSeconds {
    double mSave, mLoad, mClear, mClone;
};

CrowdSeconds TimeCrowd(const std::string& path, int count, bool isSkinned) {
    Session session;
    FbxScene* crowd = FbxScene::Create(session.mManager, "Crowd");
    for (int i = 0; i < count; ++i) {
        const std::vector<FbxNode*> joints = AddJoints(*crowd);
        if (isSkinned) Bind(*AddSheet(*crowd, 10, 20), joints);
    }
    FbxScene* loaded = FbxScene::Create(session.mManager, "Loaded");
    // The order matters: the load needs the saved file, and the clear needs a loaded scene, which
    // it leaves empty for the next round.
    const std::vector<double> seconds = BestOf(
        2, [&] { return session.Save(crowd, path, true); }, [&] { return session.Load(loaded, path); },
        [&] { return SecondsFor([&] { loaded->Clear(); }); },
        [&] {
            FbxObject* clone = nullptr;
            // Only the cloning is timed. The copy is destroyed after the clock stops, so copies
            // don't pile up from round to round.
            const double cloning = SecondsFor([&] { clone = crowd->Clone(FbxObject::eDeepClone); });
            Expect(clone, "cloning the crowd");
            clone->Destroy();
            return cloning;
        });
    return {seconds[0], seconds[1], seconds[2], seconds[3]};
}

}  // namespace

int main() {
    // The process id keeps two runs at the same time out of each other's file.
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("skins" + std::to_string(getpid()));
    std::filesystem::create_directory(folder);
    const std::string path = folder / "skins.fbx";

    Seconds body{};
    MeasureBody(path, body);
    const Seconds targets = TimeBody(path, 400, 100);
    Report("100 / 50 targets: save", targets.mSave / body.mSave, "x", 2.3);
    Report("100 / 50 targets: load", targets.mLoad / body.mLoad, "x", 2.3);
    const Seconds points = TimeBody(path, 800, 50);
    Report("200,000 / 100,000 points: save", points.mSave / body.mSave, "x", 2.3);
    Report("200,000 / 100,000 points: load", points.mLoad / body.mLoad, "x", 2.3);

    const CrowdSeconds crowd = TimeCrowd(path, 500, true);
    const CrowdSeconds half = TimeCrowd(path, 250, true);
    const CrowdSeconds joints = TimeCrowd(path, 500, false);
    // Linear cost gives about 2 for twice the rigs, quadratic cost about 4; a limit of 3 tells
    // them apart.
    Report("500 / 250 rigs: save", crowd.mSave / half.mSave, "x", 3);
    Report("500 / 250 rigs: load", crowd.mLoad / half.mLoad, "x", 3);
    Report("500 / 250 rigs: clear", crowd.mClear / half.mClear, "x", 3);
    Report("500 / 250 rigs: clone the scene", crowd.mClone / half.mClone, "x", 3);
    Report("500 rigs / their joints alone: save", crowd.mSave / joints.mSave, "x", 2.3);
    Report("500 rigs / their joints alone: load", crowd.mLoad / joints.mLoad, "x", 2.3);

    std::filesystem::remove_all(folder);
    return gAllMet ? 0 : 1;
}
