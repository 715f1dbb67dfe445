// Saves and loads animated rigs and compares the time with what the encoding alone takes on the same arrays:
// zlib, with one stream for all of them, for binary files, and the standard library's number conversions for
// ASCII files. Each figure is the best of several rounds in one run. Answers 1 when a limit is missed. With
// the arguments "binary JOINTS KEYS" or "ascii JOINTS KEYS" it only saves and loads such a rig, for a
// profiler; with "save FILE" or "load FILE" it does that once, as the first work of its process.
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <random>
#include <string>
#include <vector>

#include "bench/encodings.h"
#include "bench/memory.h"
#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/curves/kfcurve.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/nodes/fbxskeleton.h"
#include "interface/Tarnweld.h"

namespace {

// A chain of joints, each with keys at every frame on its nine curves.
FbxScene* BuildRig(FbxManager* manager, int jointCount, int keyCount) {
    // A key falls on every thirtieth of a second, held as whole ticks, so the times are exact
    // multiples and rise strictly. The product is worked out in 64 bits.
    constexpr std::int64_t kFrame = FbxTime::kTicksPerSecond / 30;
    // The fixed seed gives the same rig on every call with the same counts, so the one that DoOnce
    // builds in a new process matches the one MeasureManyJoints holds.
    std::mt19937 random(1);
    std::uniform_real_distribution<float> wobble(-1.0f, 1.0f);
    FbxScene* scene = FbxScene::Create(manager, "Rig");
    scene->CreateAnimStack("Take");
    FbxAnimLayer* layer = scene->GetSrcObject<FbxAnimStack>()->GetSrcObject<FbxAnimLayer>();
    FbxNode* parent = scene->GetRootNode();
    for (int joint = 0; joint < jointCount; ++joint) {
        const std::string name = "Joint" + std::to_string(joint);
        FbxNode* node = FbxNode::Create(scene, name.c_str());
        node->SetNodeAttribute(FbxSkeleton::Create(scene, name.c_str()));
        node->LclTranslation.Set(FbxDouble3(wobble(random), 10.0, 0.0));
        parent->AddChild(node);
        parent = node;
        for (FbxProperty* property :
             {static_cast<FbxProperty*>(&node->LclTranslation), static_cast<FbxProperty*>(&node->LclRotation),
              static_cast<FbxProperty*>(&node->LclScaling)}) {
            for (const char* channel : {"X", "Y", "Z"}) {
                // The last argument asks for a missing curve to be made, so a keyCount of 0 still
                // leaves nine empty curves per joint. AddKnownKeys builds on that.
                FbxAnimCurve* curve = property->GetCurve(layer, property->GetNameAsCStr(), channel, true);
                // The value is a running sum of random steps between -1 and 1, starting over for
                // each curve: steps of 0.5 and -0.2 give keys of 0.5 and 0.3.
                float value = 0.0f;
                curve->KeyModifyBegin();
                for (int key = 0; key < keyCount; ++key)
                    curve->KeySetValue(curve->KeyAdd(FbxTime(key * kFrame)), value += wobble(random));
                curve->KeyModifyEnd();
            }
        }
    }
    return scene;
}

// -- Measures --

void MeasureLongCurves(const std::string& folder) {
    const std::string binary = folder + "/binary.fbx";
    const std::string ascii = folder + "/ascii.fbx";
    Session session;
    FbxScene* rig = BuildRig(session.mManager, 100, 1000);
    FbxScene* loaded = FbxScene::Create(session.mManager, "Loaded");
    session.Save(rig, binary, true);
    session.Save(rig, ascii, false);
    // Taken around the first load, while the scene is still empty, so the growth counts what a
    // load leaves allocated, with nothing old freed against it.
    const double before = AllocatedBytes();
    session.Load(loaded, binary);
    const double growth = AllocatedBytes() - before;

    // Read back from the file just saved, so both sides of each ratio handle the same data.
    // Packing and printing it here gives Inflate and Parse their input outside the clock.
    const std::vector<Array> arrays = ReadArrays(binary);
    const Packed packed = Deflate(arrays);
    const std::string text = Print(arrays);
    std::vector<Bytef> target;
    for (const Array& array : arrays)
        target.resize(std::max(target.size(), array.mBytes.size()));
    // Results come back in the order of the lambdas: save, deflate, load, inflate. The ratios pair
    // 0 with 1 and 2 with 3, so a new order needs new indexes.
    std::vector<double> seconds = BestOf(
        7, [&] { return session.Save(rig, binary, true); },
        [&] { return SecondsFor([&] { Deflate(arrays); }); }, [&] { return session.Load(loaded, binary); },
        [&] { return SecondsFor([&] { Inflate(packed, target); }); });
    // A limit below 1 asks the whole save to beat plain deflate: where deflating the arrays takes
    // 100 ms, the save may take 30 ms.
    Report("100 x 1,000: save binary / deflate alone", seconds[0] / seconds[1], "x", 0.3, 0.2);
    Report("100 x 1,000: load binary / inflate alone", seconds[2] / seconds[3], "x", 0.65, 0.5);
    seconds = BestOf(
        5, [&] { return session.Save(rig, ascii, false); },
        [&] { return SecondsFor([&] { Print(arrays); }); }, [&] { return session.Load(loaded, ascii); },
        [&] { return SecondsFor([&] { Expect(Parse(arrays, text) != 0.0, "parse the numbers"); }); });
    Report("100 x 1,000: save ASCII / to_chars alone", seconds[0] / seconds[1], "x", 1.8, 1.3);
    Report("100 x 1,000: load ASCII / from_chars alone", seconds[2] / seconds[3], "x", 1.45, 1.2);
    // A curve holds its keys in whole blocks.
    constexpr int kBlocks = (1000 + KFCurve::kKeysPerBlock - 1) / KFCurve::kKeysPerBlock;
    // 900 is 100 joints times nine curves. kBlocks rounds up: with 300 keys to a block, 1,000 keys
    // would take (1000 + 299) / 300 = 4 blocks, and the spare room in the last one counts as keys
    // too.
    Report("100 x 1,000: memory of a load / its keys", growth / (900.0 * kBlocks * KFCurve::kBlockSize), "x",
           1.5, 1.15);
}

// What a host needs, which saves or loads once: the best of several new processes.
double FirstOfProcess(const char* what, const std::string& path) {
    // Starts this same program with two arguments, which main hands to DoOnce. It finds itself
    // through /proc, so the measure needs Linux.
    const std::string command =
        std::filesystem::read_symlink("/proc/self/exe").string() + " " + what + " " + path;
    double best = 1e9;
    for (int round = 0; round < 7; ++round) {
        FILE* process = popen(command.c_str(), "r");
        double seconds = 0.0;
        // The number is read first, then pclose waits for the process and gives its exit status. A
        // failed start, a missing number or a status other than 0 makes the condition false.
        Expect(process && std::fscanf(process, "%lf", &seconds) == 1 && pclose(process) == 0,
               command.c_str());
        best = std::min(best, seconds);
    }
    return best;
}

// The number printed here is what FirstOfProcess scans, so nothing may reach standard output
// before it. The rig is built as an argument, before Save is entered, so neither that work nor the
// start of the process is in the time. Any word but "save" loads.
void DoOnce(const std::string& what, const std::string& path) {
    Session session;
    const double seconds = what == "save" ? session.Save(BuildRig(session.mManager, 2000, 3), path, true)
                                          : session.Load(FbxScene::Create(session.mManager, "Loaded"), path);
    std::printf("%f\n", seconds);
}

void MeasureManyJoints(const std::string& folder) {
    const std::string path = folder + "/joints.fbx";
    Session session;
    FbxScene* rig = BuildRig(session.mManager, 2000, 3);
    FbxScene* loaded = FbxScene::Create(session.mManager, "Loaded");
    // The save has to come first, because the load reads its file.
    const std::vector<double> seconds = BestOf(
        10, [&] { return session.Save(rig, path, true); }, [&] { return session.Load(loaded, path); });
    Report("2,000 x 3: save", seconds[0] * 1000, "ms", 35, 15);
    Report("2,000 x 3: load", seconds[1] * 1000, "ms", 60, 25);
    // DoOnce has its own counts of 2,000 joints and 3 keys, which must change together with those
    // above. This save overwrites the file, and the load after it reads the new one.
    Report("2,000 x 3: first save of a process", FirstOfProcess("save", path) * 1000, "ms", 40, 20);
    Report("2,000 x 3: first load of a process", FirstOfProcess("load", path) * 1000, "ms", 100, 40);
}

void MeasurePlainNodes(const std::string& folder) {
    const std::string path = folder + "/nodes.fbx";
    Session session;
    FbxScene* scene = FbxScene::Create(session.mManager, "Scene");
    for (int i = 0; i < 100000; ++i)
        scene->GetRootNode()->AddChild(FbxNode::Create(scene, ("Node" + std::to_string(i)).c_str()));
    FbxScene* loaded = FbxScene::Create(session.mManager, "Loaded");
    const std::vector<double> seconds = BestOf(
        5, [&] { return session.Save(scene, path, true); }, [&] { return session.Load(loaded, path); });
    Report("100,000 plain nodes: save", seconds[0] * 1000, "ms", 100, 50);
    Report("100,000 plain nodes: load", seconds[1] * 1000, "ms", 300, 150);
}

// The functions a host calls take no scene or node; they work on a selection kept between calls.
// Only the key loop is timed, and closing with DestroyFbxSdk lets BestOf start over in the same
// process.
double AddHostKeys(int jointCount, int keyCount) {
    Expect(InitializeFbxSdk() && AddAnimationStack("Take"), "start as a host");
    for (int joint = 0; joint < jointCount; ++joint)
        AddChildNode("Joint", true);
    SelectRootNode();
    const double seconds = SecondsFor([&] {
        for (int joint = 0; joint < jointCount; ++joint) {
            // Each pass steps to the first child of the last selection, so the walk has to begin
            // at the root.
            SelectChildNode(0);
            for (int key = 0; key < keyCount; ++key) {
                const float value = float(key);
                Expect(
                    AddPositionKeyToSelectedNode(TARNWELD_LINEAR, key / 30.0, value, value, value, 1.0f) &&
                        AddRotationKeyToSelectedNode(TARNWELD_LINEAR, key / 30.0, 0.0f, 0.0f, 0.0f, 1.0f) &&
                        AddScaleKeyToSelectedNode(TARNWELD_LINEAR, key / 30.0, value, value, value),
                    "add keys");
            }
        }
    });
    DestroyFbxSdk();
    return seconds;
}

// The same keys in the same order and by the same steps, without looking for the curves.
double AddKnownKeys(int jointCount, int keyCount) {
    // Three properties times three channels, as BuildRig makes them. The innermost loop reads nine
    // curves from first on without a check, so the number of curves must be a multiple of nine.
    constexpr int kCurvesPerJoint = 9;
    Session session;
    FbxScene* rig = BuildRig(session.mManager, jointCount, 0);
    FbxArray<FbxAnimCurve*> curves;
    FbxAnimCurveNode::GetAllAnimCurves(rig->GetSrcObject<FbxAnimStack>(), curves);
    return SecondsFor([&] {
        for (int first = 0; first < curves.GetCount(); first += kCurvesPerJoint) {
            for (int key = 0; key < keyCount; ++key) {
                FbxTime time;
                time.SetSecondDouble(key / 30.0);
                for (int i = first; i < first + kCurvesPerJoint; ++i) {
                    // Begin and end enclose a single key, unlike in BuildRig, because a host hands
                    // over one key at a time. Enclosing whole curves would make this side cheaper
                    // and raise the ratio with no change in the host's.
                    curves[i]->KeyModifyBegin();
                    const int index = curves[i]->KeyAdd(time);
                    curves[i]->KeySetLeftDerivativeInfo(index, FbxAnimCurveTangentInfo());
                    curves[i]->KeySetValue(index, float(key));
                    curves[i]->KeySetInterpolation(index, FbxAnimCurveDef::eInterpolationLinear);
                    curves[i]->KeyModifyEnd();
                }
            }
        }
    });
}

void MeasureHostKeys() {
    const std::vector<double> seconds = BestOf(
        7, [] { return AddHostKeys(100, 1000); }, [] { return AddKnownKeys(100, 1000); });
    Report("100 x 1,000: keys from a host / known curves", seconds[0] / seconds[1], "x", 2.2);
}

void Repeat(const std::string& folder, bool binary, int jointCount, int keyCount) {
    const std::string path = folder + "/rig.fbx";
    Session session;
    FbxScene* rig = BuildRig(session.mManager, jointCount, keyCount);
    FbxScene* loaded = FbxScene::Create(session.mManager, "Loaded");
    const std::vector<double> seconds = BestOf(
        20, [&] { return session.Save(rig, path, binary); }, [&] { return session.Load(loaded, path); });
    std::printf("save %.2f ms, load %.2f ms\n", seconds[0] * 1000, seconds[1] * 1000);
}

}  // namespace

int main(int argc, char** argv) {
    if (argc == 3) {
        // Works on the path it is given, so the processes that FirstOfProcess starts make and
        // remove no folder of their own.
        DoOnce(argv[1], argv[2]);
        return 0;
    }
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("rigs" + std::to_string(getpid()));
    std::filesystem::create_directory(folder);
    if (argc == 4) {
        Repeat(folder, std::strcmp(argv[1], "binary") == 0, std::atoi(argv[2]), std::atoi(argv[3]));
    } else {
        MeasureLongCurves(folder);
        MeasureManyJoints(folder);
        MeasurePlainNodes(folder);
        MeasureHostKeys();
    }
    std::filesystem::remove_all(folder);
    return gAllMet ? 0 : 1;
}
