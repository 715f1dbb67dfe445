// How the scene holds up at the size of real productions: builds and clears flat scenes of nodes with
// skeletons, converts and checks scenes, and fixes up, clears and destroys one very deep chain. Prints each
// measure beside its limit and answers 1 when one is missed. With arguments "flat N" or "chain N" it runs
// just that, for a profiler.
#include <sys/mman.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <string>

#include "bench/measure.h"
#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/document/fbxaxissystem.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/fbxrootnodeutility.h"
#include "fbxsdk/fileio/fbxscenecheck.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/nodes/fbxskeleton.h"
#include "fbxsdk/objects/fbxmanager.h"

namespace {

using namespace fbxsdk;

// The parent passed in decides the shape of the tree: the root every time gives a flat scene, the
// node returned last gives a chain.
FbxNode* AddJoint(FbxScene* scene, FbxNode* parent, int number) {
    const std::string name = "Joint" + std::to_string(number);
    FbxNode* node = FbxNode::Create(scene, name.c_str());
    FbxSkeleton* skeleton = FbxSkeleton::Create(scene, name.c_str());
    skeleton->SetSkeletonType(FbxSkeleton::eLimbNode);
    node->SetNodeAttribute(skeleton);
    node->LclTranslation = FbxDouble3(number, 1.0, 0.0);
    parent->AddChild(node);
    return node;
}

// MeasureFlatAlone sends this through a pipe as raw bytes, so it must stay plain numbers, without
// pointers or strings. Times are in seconds.
struct FlatResult {
    double mBuild;
    double mClear;
    double mRebuild;  // in memory that the process has already
    double mPeak;     // in megabytes
    double mTouch;    // the system's share: getting as much new memory and doing nothing with it
};

// Anonymous memory gets its pages when they are first written, so one write every 4,096 bytes
// makes the system supply them all: 600 MB take 153,600 writes. Volatile keeps the compiler from
// dropping writes that nobody reads. A failed mapping counts as 0.
double SecondsToTouch(std::size_t bytes) {
    void* memory = mmap(nullptr, bytes, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    if (memory == MAP_FAILED) return 0.0;
    const double seconds = SecondsFor([&] {
        for (std::size_t i = 0; i < bytes; i += 4096)
            static_cast<volatile char*>(memory)[i] = 1;
    });
    munmap(memory, bytes);
    return seconds;
}

FlatResult MeasureFlat(int count) {
    FbxManager* manager = FbxManager::Create();
    FbxScene* scene = FbxScene::Create(manager, "Flat");
    const auto build = [&] {
        for (int i = 0; i < count; ++i)
            AddJoint(scene, scene->GetRootNode(), i);
    };
    FlatResult result;
    result.mBuild = SecondsFor(build);
    // Must be counted before the clear empties the scene; it is judged after the last measure.
    const bool complete = scene->GetRootNode()->GetChildCount() == count;
    result.mClear = SecondsFor([&] { scene->Clear(); });
    const bool empty = scene->GetRootNode()->GetChildCount() == 0;
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    // Linux gives ru_maxrss in kilobytes: 512,000 become 500 MB here and 524,288,000 bytes below.
    // It is read before SecondsToTouch, whose pages could raise the peak.
    result.mPeak = static_cast<double>(usage.ru_maxrss) / 1024.0;
    result.mTouch = SecondsToTouch(static_cast<std::size_t>(usage.ru_maxrss) * 1024);
    result.mRebuild = SecondsFor(build);
    manager->Destroy();
    if (complete && empty) return result;
    std::fprintf(stderr, "the scene lost or kept nodes\n");
    // 2 sets a broken scene apart from a missed limit, for which main answers 1.
    std::exit(2);
}

// In a process of its own, so that no measure finds the memory of the one before.
FlatResult MeasureFlatAlone(int count) {
    int channel[2];
    FlatResult result;
    if (pipe(channel) != 0) std::exit(2);
    const pid_t child = fork();
    if (child == 0) {
        result = MeasureFlat(count);
        // _exit skips the flush of output buffers copied from the parent, which would print their
        // text a second time.
        _exit(write(channel[1], &result, sizeof(result)) == sizeof(result) ? 0 : 2);
    }
    // With the parent's own write end closed, a child that ends before writing makes read return
    // 0, and the run stops with 2. Left open, it would keep read waiting for ever.
    close(channel[1]);
    if (read(channel[0], &result, sizeof(result)) != sizeof(result)) std::exit(2);
    close(channel[0]);
    waitpid(child, nullptr, 0);
    return result;
}

FbxScene* MakeChain(FbxManager* manager, int count) {
    FbxScene* scene = FbxScene::Create(manager, "Chain");
    FbxNode* parent = scene->GetRootNode();
    for (int i = 0; i < count; ++i)
        parent = AddJoint(scene, parent, i);
    return scene;
}

void MeasureChain(FbxManager* manager, int count) {
    FbxScene* scene = nullptr;
    // The limit grows with the count, 10 s for 200,000 nodes and 0.5 s for 10,000, so a cost that
    // grows with the square fails at large sizes. Code that called itself once per level would go
    // as deep as the chain is long.
    const double limit = count / 20000.0;
    Report("chain: build", SecondsFor([&] { scene = MakeChain(manager, count); }), "s", limit);
    Report("chain: fix up", SecondsFor([&] { scene->FixInheritType(scene->GetRootNode()); }), "s", limit);
    Report("chain: clear", SecondsFor([&] { scene->Clear(); }), "s", limit);
    scene->Destroy();
    // Clearing and destroying use up the chain, so each later measure gets a new one, built
    // outside the clock.
    scene = MakeChain(manager, count);
    Report("chain: destroy the scene", SecondsFor([&] { scene->Destroy(true); }), "s", limit);
    scene = MakeChain(manager, count);
    FbxNode* top = scene->GetRootNode()->GetChild(0);
    // Starts at the first joint and not at the scene, which is destroyed separately afterwards.
    Report("chain: destroy from the top", SecondsFor([&] { top->Destroy(true); }), "s", limit);
    scene->Destroy();
}

// A scene of joints under the root, converted to other axes and units and back into the joints.
double SecondsToConvert(int count) {
    FbxManager* manager = FbxManager::Create();
    FbxScene* scene = FbxScene::Create(manager, "Flat");
    for (int i = 0; i < count; ++i)
        AddJoint(scene, scene->GetRootNode(), i);
    // Both steps are timed as one. The root that the first puts above the joints is gone after the
    // second, so the scene's own root must have all its joints back as direct children.
    const double seconds = SecondsFor([&] {
        FbxRootNodeUtility::InsertFbxRoot(scene, FbxAxisSystem::ModelerZUp, FbxSystemUnit::Inch);
        FbxRootNodeUtility::RemoveAllFbxRoots(scene);
    });
    const bool complete = scene->GetRootNode()->GetChildCount() == count;
    manager->Destroy();
    if (complete) return seconds;
    std::fprintf(stderr, "the conversion lost or kept nodes\n");
    std::exit(2);
}

// A scene of small meshes with a curve each, searched for faults.
double SecondsToCheck(int count) {
    FbxManager* manager = FbxManager::Create();
    FbxScene* scene = FbxScene::Create(manager, "Checked");
    FbxAnimLayer* layer = FbxAnimLayer::Create(scene, "Layer");
    FbxAnimStack::Create(scene, "Stack")->AddMember(layer);
    for (int i = 0; i < count; ++i) {
        FbxNode* node = FbxNode::Create(scene, "");
        FbxMesh* mesh = FbxMesh::Create(scene, "");
        mesh->InitControlPoints(3);
        mesh->BeginPolygon();
        for (const int corner : {0, 1, 2})
            mesh->AddPolygon(corner);
        node->SetNodeAttribute(mesh);
        scene->GetRootNode()->AddChild(node);
        FbxAnimCurve* curve = node->LclTranslation.GetCurve(layer, "T", "X", true);
        for (const int ticks : {0, 1000, 2000})
            curve->KeyAdd(FbxTime(ticks));
    }
    bool passed = false;
    const double seconds = SecondsFor([&] {
        // 15 is 1 + 2 + 4 + 8, the four lowest bits together. The cast is needed because a whole
        // number does not turn into an enum by itself.
        constexpr int kAll = 15;
        passed = FbxSceneCheckUtility(scene).Validate(static_cast<FbxSceneCheckUtility::ECheckMode>(kAll));
    });
    manager->Destroy();
    if (passed) return seconds;
    std::fprintf(stderr, "the check found faults in a sound scene\n");
    std::exit(2);
}

// How much longer twice the size takes, best of several rounds.
template <class Measure>
void ReportGrowth(const char* what, Measure measure) {
    // The two sizes take turns, so a slow spell of the machine is likely to meet both. A linear
    // cost gives about 2 and a quadratic one about 4; the limit of 3 tells them apart.
    double once = 1e9, twice = 1e9;
    for (int round = 0; round < 5; ++round) {
        once = std::min(once, measure(20000));
        twice = std::min(twice, measure(40000));
    }
    Report(what, twice / once, "x", 3.0);
}

}  // namespace

// With two arguments, any first word but "flat" runs the chain alone. A single argument is
// ignored, and the chain then has 200,000 nodes.
int main(int argc, char** argv) {
    if (argc == 3 && std::strcmp(argv[1], "flat") == 0) {
        const FlatResult result = MeasureFlat(std::atoi(argv[2]));
        std::printf("build %.3f s, clear %.3f s, build again %.3f s, peak %.0f MB\n", result.mBuild,
                    result.mClear, result.mRebuild, result.mPeak);
        return 0;
    }
    if (argc == 1) {
        // Runs before this process has built a scene of its own: a forked child starts with a copy
        // of its parent's heap and could build in memory freed there.
        const FlatResult once = MeasureFlatAlone(100000);
        Report("100,000 nodes: build", once.mBuild, "s", 2.0);
        std::printf("%-44s %8.2f s\n", "  the system's share, new memory", once.mTouch);
        Report("100,000 nodes: clear", once.mClear, "s", 2.0);
        Report("100,000 nodes: build again", once.mRebuild, "s", 2.0);
        Report("100,000 nodes: peak", once.mPeak, "MB", 600.0);
        const FlatResult twice = MeasureFlatAlone(200000);
        Report("twice the nodes: build", twice.mBuild / once.mBuild, "x", 2.5);
        Report("twice the nodes: clear", twice.mClear / once.mClear, "x", 2.5);
        ReportGrowth("twice the nodes: convert", SecondsToConvert);
        ReportGrowth("twice the meshes and curves: check", SecondsToCheck);
    }
    FbxManager* manager = FbxManager::Create();
    MeasureChain(manager, argc == 3 ? std::atoi(argv[2]) : 200000);
    manager->Destroy();
    return gAllMet ? 0 : 1;
}
