// How the scene holds up at the size of real productions: builds and clears flat scenes of nodes with
// skeletons, and fixes up, clears and destroys one very deep chain. Prints each measure beside its limit and
// answers 1 when one is missed. With arguments "flat N" or "chain N" it runs just that, for a profiler.
#include <sys/resource.h>

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <string>

#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/nodes/fbxskeleton.h"
#include "fbxsdk/objects/fbxmanager.h"

namespace {

using namespace fbxsdk;

bool gAllMet = true;

void Report(const char* what, double measured, double limit, const char* unit) {
    const bool met = measured <= limit;
    gAllMet = gAllMet && met;
    std::printf("%-34s %8.2f %-3s  (limit %g)%s\n", what, measured, unit, limit, met ? "" : "  MISSED");
}

template <class Work>
double SecondsFor(Work work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

double PeakMegabytes() {
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    return static_cast<double>(usage.ru_maxrss) / 1024.0;
}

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

struct FlatTimes {
    double mBuild;
    double mClear;
};

FlatTimes MeasureFlat(FbxManager* manager, int count) {
    FbxScene* scene = FbxScene::Create(manager, "Flat");
    const double build = SecondsFor([&] {
        for (int i = 0; i < count; ++i)
            AddJoint(scene, scene->GetRootNode(), i);
    });
    const int children = scene->GetRootNode()->GetChildCount();
    const double clear = SecondsFor([&] { scene->Clear(); });
    if (children != count || scene->GetRootNode()->GetChildCount() != 0) {
        std::printf("the scene has %d children instead of %d\n", children, count);
        gAllMet = false;
    }
    scene->Destroy();
    return {build, clear};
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
    const double limit = count / 20000.0;
    Report("chain: build", SecondsFor([&] { scene = MakeChain(manager, count); }), limit, "s");
    Report("chain: fix up", SecondsFor([&] { scene->FixInheritType(scene->GetRootNode()); }), limit, "s");
    Report("chain: clear", SecondsFor([&] { scene->Clear(); }), limit, "s");
    scene->Destroy();
    scene = MakeChain(manager, count);
    Report("chain: destroy the scene", SecondsFor([&] { scene->Destroy(true); }), limit, "s");
    scene = MakeChain(manager, count);
    FbxNode* top = scene->GetRootNode()->GetChild(0);
    Report("chain: destroy from the top", SecondsFor([&] { top->Destroy(true); }), limit, "s");
    scene->Destroy();
}

}  // namespace

int main(int argc, char** argv) {
    FbxManager* manager = FbxManager::Create();
    if (argc == 3) {
        const int count = std::atoi(argv[2]);
        if (std::strcmp(argv[1], "flat") == 0) {
            const FlatTimes times = MeasureFlat(manager, count);
            std::printf("build %.3f s, clear %.3f s, peak %.0f MB\n", times.mBuild, times.mClear,
                        PeakMegabytes());
        } else {
            MeasureChain(manager, count);
        }
    } else {
        const FlatTimes once = MeasureFlat(manager, 100000);
        Report("100,000 nodes: build", once.mBuild, 2.0, "s");
        Report("100,000 nodes: clear", once.mClear, 2.0, "s");
        Report("100,000 nodes: peak", PeakMegabytes(), 600.0, "MB");
        const FlatTimes twice = MeasureFlat(manager, 200000);
        Report("twice the nodes: build", twice.mBuild / once.mBuild, 2.5, "x");
        Report("twice the nodes: clear", twice.mClear / once.mClear, 2.5, "x");
        MeasureChain(manager, 200000);
    }
    manager->Destroy();
    return gAllMet ? 0 : 1;
}
