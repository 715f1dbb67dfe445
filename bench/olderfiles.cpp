// Loads files of older versions beside FBX 7 files of the same scenes, in the same encoding: nodes with keyed
// joints, a large mesh and a long curve. The older files are written record by record, with no more than the
// FBX 7 files hold; saving what comes of the FBX 6 files makes those.
// Expected: nodes take at most twice as long as in FBX 7 files, a mesh 2.5 times; twice the nodes take at
// most 3 times as long; a million keys take at most a second. Anything above fails.
#include <unistd.h>

#include <cmath>
#include <filesystem>
#include <functional>
#include <string>
#include <string_view>
#include <tuple>

#include "bench/encodings.h"
#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/curves/kfcurvenode.h"
#include "fbxsdk/fileio/container/fbxiofileheaderinfo.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/nodes/fbxnode.h"

namespace {

using Write = std::function<void(FbxIO&)>;

// -- The older files --

// FBX 5 files have the models at their top, each with the names of its children.
void WriteFlatModel(FbxIO& file, const std::string& name, const char* type, const FbxDouble3& translation,
                    const std::string& child, const Write& writeContent) {
    WriteBlock(file, "Model", ("Model::" + name).c_str(), [&] {
        file.FieldWriteI("Version", 194);
        // Meshes have none.
        if (std::string_view(type) != "Mesh") file.FieldWriteS("Type", type);
        if (writeContent) writeContent(file);
        WriteBlock(file, "Channel", "Transform", [&] {
            WriteBlock(file, "Channel", "T", [&] {
                const char* const axes[] = {"X", "Y", "Z"};
                for (int i = 0; i < 3; ++i)
                    WriteBlock(file, "Channel", axes[i],
                               [&] { file.FieldWriteD("Default", translation[i]); });
            });
        });
        if (!child.empty()) file.FieldWriteS("Children", ("Model::" + child).c_str());
    });
}

void WriteModel(FbxIO& file, const std::string& name, const char* subType, const FbxDouble3& translation,
                const std::string& child = "", const Write& writeContent = {}) {
    if (file.IsBeforeVersion6()) return WriteFlatModel(file, name, subType, translation, child, writeContent);
    file.FieldWriteBegin("Model");
    file.FieldWriteS(("Model::" + name).c_str());
    file.FieldWriteS(subType);
    WriteBlock(file, [&] {
        file.FieldWriteI("Version", 232);
        WriteBlock(file, "Properties60", [&] {
            file.FieldWriteBegin("Property");
            for (const char* text : {"Lcl Translation", "Lcl Translation", "A+"})
                file.FieldWriteS(text);
            file.FieldWrite3D(translation.Buffer());
            file.FieldWriteEnd();
        });
        if (writeContent) writeContent(file);
    });
    file.FieldWriteEnd();
}

// The sections around the models and their links, which only FBX 6 files have.
void WriteModels(FbxIO& file, const std::function<void()>& writeModels,
                 const std::function<void()>& writeLinks) {
    if (file.IsBeforeVersion6()) return writeModels();
    WriteBlock(file, "Objects", writeModels);
    WriteBlock(file, "Connections", writeLinks);
}

void WriteLink(FbxIO& file, const std::string& child, const std::string& parent) {
    file.FieldWriteBegin("Connect");
    file.FieldWriteS("OO");
    file.FieldWriteS(("Model::" + child).c_str());
    file.FieldWriteS(("Model::" + parent).c_str());
    file.FieldWriteEnd();
}

// A take in which those nodes turn, with one key a second.
void WriteTake(FbxIO& file, const std::vector<std::string>& nodes, int keyCount) {
    KFCurveNode* rotation = KFCurveNodeCreate("Lcl Rotation", "Lcl Rotation", "Lcl Rotation", KFCL_EULER_XYZ);
    for (const char* channel : {"X", "Y", "Z"}) {
        KFCurveNode* node = rotation->FindOrCreate(channel);
        KFCurve& curve = *node->FCurveGet();
        for (int key = 0; key < keyCount; ++key)
            curve.KeyAppendFast(FbxTime(key * FbxTime::kTicksPerSecond), static_cast<float>(key % 100));
    }
    const auto keyVersion = file.IsBeforeVersion6() ? KFCurve::eKeyVersion4004 : KFCurve::eKeyVersion4005;
    WriteBlock(file, "Takes", [&] {
        file.FieldWriteS("Current", "Take");
        WriteBlock(file, "Take", "Take", [&] {
            const FbxTimeSpan span(FbxTime(0), FbxTime(keyCount * FbxTime::kTicksPerSecond));
            file.FieldWriteTS("LocalTime", span);
            file.FieldWriteTS("ReferenceTime", span);
            for (const std::string& node : nodes) {
                WriteBlock(file, "Model", ("Model::" + node).c_str(), [&] {
                    WriteBlock(file, "Channel", "Transform", [&] {
                        rotation->FbxStore(&file, false, true, true, "Channel", true, keyVersion);
                    });
                });
            }
        });
    });
    rotation->Destroy();
}

// Half of the nodes hang on the root, half form short chains; every tenth is a keyed joint.
void WriteNodes(FbxIO& file, int count) {
    const auto getName = [](int i) { return "Node" + std::to_string(i); };
    const auto hangsOnLast = [](int i) { return i % 2 && i % 100 != 1; };
    std::vector<std::string> joints;
    const auto writeModels = [&] {
        for (int i = 0; i < count; ++i) {
            const bool hasChild = i + 1 < count && hangsOnLast(i + 1);
            WriteModel(file, getName(i), i % 10 ? "Null" : "LimbNode", FbxDouble3(i, 1.0, 2.0),
                       hasChild ? getName(i + 1) : "");
            if (i % 10 == 0) joints.push_back(getName(i));
        }
    };
    WriteModels(file, writeModels, [&] {
        for (int i = 0; i < count; ++i)
            WriteLink(file, getName(i), hangsOnLast(i) ? getName(i - 1) : "Scene");
    });
    WriteTake(file, joints, 10);
}

// A square grid with so many points on a side.
void WriteMesh(FbxIO& file, int side) {
    const auto writeMesh = [side](FbxIO& mesh) {
        mesh.FieldWriteBegin("Vertices");
        for (int i = 0; i < side * side; ++i) {
            const double point[] = {i % side * 0.1, std::sin(i * 0.01), i / side * 0.1};
            mesh.FieldWrite3D(point);
        }
        mesh.FieldWriteEnd();
        mesh.FieldWriteBegin("PolygonVertexIndex");
        for (int i = 0; i < side * (side - 1); ++i) {
            if (i % side == side - 1) continue;
            for (const int corner : {i, i + 1, i + side + 1, ~(i + side)})
                mesh.FieldWriteI(corner);
        }
        mesh.FieldWriteEnd();
    };
    WriteModels(
        file, [&] { WriteModel(file, "Grid", "Mesh", FbxDouble3(), "", writeMesh); },
        [&] { WriteLink(file, "Grid", "Scene"); });
}

void WriteKeys(FbxIO& file, int count) {
    WriteModels(
        file, [&] { WriteModel(file, "Node", "Null", FbxDouble3()); },
        [&] { WriteLink(file, "Node", "Scene"); });
    WriteTake(file, {"Node"}, count);
}

void SaveOlder(const std::string& path, int version, bool binary, const Write& writeSections) {
    FbxStatus status;
    FbxIO file(FbxIO::e32Bit, status);
    file.SetIsBeforeVersion6(version < 6000);
    FbxIOFileHeaderInfo header;
    header.mFileVersion = version;
    Expect(file.ProjectCreate(path.c_str(), nullptr, binary, false, &header), "create an older file");
    writeSections(file);
    Expect(file.ProjectClose(), "write an older file");
}

// -- Measures --

struct Times {
    double mFbx5 = 0.0;
    double mFbx6 = 0.0;
    double mFbx7 = 0.0;
};

// The seconds that a scene takes to load from its file of each version.
Times Load(const std::string& folder, bool binary, const Write& writeSections) {
    const std::string fbx5 = folder + "/5.fbx", fbx6 = folder + "/6.fbx", fbx7 = folder + "/7.fbx";
    // Curves need a manager.
    Session session;
    SaveOlder(fbx5, 5800, binary, writeSections);
    SaveOlder(fbx6, 6100, binary, writeSections);
    FbxScene* scene = FbxScene::Create(session.mManager, "Scene");
    const auto describe = [&](const std::string& path) {
        session.Load(scene, path);
        const int nodes = scene->GetNodeCount();
        Expect(nodes > 1, "find the nodes of an older file");
        return std::tuple(nodes, scene->GetRootNode()->GetChildCount(),
                          scene->GetSrcObjectCount<FbxAnimCurve>(),
                          scene->GetNode(nodes - 1)->LclTranslation.Get());
    };
    const auto fbx6Scene = describe(fbx6);
    session.Save(scene, fbx7, binary);
    Expect(describe(fbx5) == fbx6Scene, "find the same in an FBX 5 file");
    const std::vector<double> best = BestOf(
        3, [&] { return session.Load(scene, fbx5); }, [&] { return session.Load(scene, fbx6); },
        [&] { return session.Load(scene, fbx7); });
    return {best[0], best[1], best[2]};
}

}  // namespace

int main() {
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("olderfiles" + std::to_string(getpid()));
    std::filesystem::create_directory(folder);
    for (const bool binary : {true, false}) {
        const std::string encoding = binary ? ", binary" : ", ASCII";
        const auto load = [&](void (*write)(FbxIO&, int), int count) {
            return Load(folder.string(), binary, [=](FbxIO& file) { write(file, count); });
        };
        const Times few = load(WriteNodes, 20000), many = load(WriteNodes, 40000);
        const Times mesh = load(WriteMesh, 1000), keys = load(WriteKeys, 333334);
        const auto report = [&](const std::string& version, double Times::*time) {
            const auto show = [&](const char* what, double measured, const char* unit, double limit) {
                Report((version + what + encoding).c_str(), measured, unit, limit);
            };
            show(" / FBX 7, nodes", many.*time / many.mFbx7, "x", 2.0);
            show(" / FBX 7, a mesh", mesh.*time / mesh.mFbx7, "x", 2.5);
            show(", 40,000 nodes / 20,000", many.*time / few.*time, "x", 3.0);
            show(", a million keys", keys.*time, "s", 1.0);
        };
        report("FBX 5", &Times::mFbx5);
        report("FBX 6", &Times::mFbx6);
    }
    std::filesystem::remove_all(folder);
    return gAllMet ? 0 : 1;
}
