// Saves and loads animated rigs and compares the time with what the encoding alone takes on the same arrays:
// zlib, with one stream for all of them, for binary files, and the standard library's number conversions for
// ASCII files. Each figure is the best of several rounds in one run. Answers 1 when a limit is missed. With
// the arguments "binary JOINTS KEYS" or "ascii JOINTS KEYS" it only saves and loads such a rig, for a
// profiler.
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
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/curves/kfcurve.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/nodes/fbxskeleton.h"

namespace {

// A chain of joints, each with keys at every frame on its nine curves.
FbxScene* BuildRig(FbxManager* manager, int jointCount, int keyCount) {
    constexpr std::int64_t kFrame = FbxTime::kTicksPerSecond / 30;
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
                FbxAnimCurve* curve = property->GetCurve(layer, property->GetNameAsCStr(), channel, true);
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
    const double before = AllocatedBytes();
    session.Load(loaded, binary);
    const double growth = AllocatedBytes() - before;

    const std::vector<Array> arrays = ReadArrays(binary);
    const Packed packed = Deflate(arrays);
    const std::string text = Print(arrays);
    std::vector<Bytef> target;
    for (const Array& array : arrays)
        target.resize(std::max(target.size(), array.mBytes.size()));
    std::vector<double> seconds = BestOf(
        7, [&] { return session.Save(rig, binary, true); },
        [&] { return SecondsFor([&] { Deflate(arrays); }); }, [&] { return session.Load(loaded, binary); },
        [&] { return SecondsFor([&] { Inflate(packed, target); }); });
    Report("100 x 1,000: save binary / deflate alone", seconds[0] / seconds[1], "x", 1.25, 0.6);
    Report("100 x 1,000: load binary / inflate alone", seconds[2] / seconds[3], "x", 1.8, 1.1);
    seconds = BestOf(
        5, [&] { return session.Save(rig, ascii, false); },
        [&] { return SecondsFor([&] { Print(arrays); }); }, [&] { return session.Load(loaded, ascii); },
        [&] { return SecondsFor([&] { Expect(Parse(arrays, text) != 0.0, "parse the numbers"); }); });
    Report("100 x 1,000: save ASCII / to_chars alone", seconds[0] / seconds[1], "x", 1.8, 1.3);
    Report("100 x 1,000: load ASCII / from_chars alone", seconds[2] / seconds[3], "x", 3.0, 1.7);
    // A curve holds its keys in whole blocks.
    constexpr int kBlocks = (1000 + KFCurve::kKeysPerBlock - 1) / KFCurve::kKeysPerBlock;
    Report("100 x 1,000: memory of a load / its keys", growth / (900.0 * kBlocks * KFCurve::kBlockSize), "x",
           1.5, 1.15);
}

void MeasureManyJoints(const std::string& folder) {
    const std::string path = folder + "/joints.fbx";
    Session session;
    FbxScene* rig = BuildRig(session.mManager, 2000, 3);
    FbxScene* loaded = FbxScene::Create(session.mManager, "Loaded");
    const std::vector<double> seconds = BestOf(
        10, [&] { return session.Save(rig, path, true); }, [&] { return session.Load(loaded, path); });
    Report("2,000 x 3: save", seconds[0] * 1000, "ms", 60, 15);
    Report("2,000 x 3: load", seconds[1] * 1000, "ms", 100, 25);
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
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("rigs" + std::to_string(getpid()));
    std::filesystem::create_directory(folder);
    if (argc == 4) {
        Repeat(folder, std::strcmp(argv[1], "binary") == 0, std::atoi(argv[2]), std::atoi(argv[3]));
    } else {
        MeasureLongCurves(folder);
        MeasureManyJoints(folder);
    }
    std::filesystem::remove_all(folder);
    return gAllMet ? 0 : 1;
}
