// Jobs whose cost must grow with the number of objects and no faster: each is done for 50,000 and for 100,000
// (some for fewer), and the second may take at most 2.5 times as long. Answers 1 when a limit is missed. With
// a word as argument only the jobs whose names hold it run.
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <functional>
#include <string>

#include "bench/measure.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/nodes/fbxcamera.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/nodes/fbxskeleton.h"
#include "fbxsdk/objects/fbxmanager.h"

namespace {

using namespace fbxsdk;

constexpr double kLimit = 2.5;
const char* gWanted = "";

// The seconds that the measured part of a job takes for a number of objects.
using Job = std::function<double(FbxManager* manager, int count)>;

double BestOf(const Job& job, int count) {
    double best = 1e9;
    for (int round = 0; round < 3; ++round) {
        FbxManager* manager = FbxManager::Create();
        best = std::min(best, job(manager, count));
        manager->Destroy();
    }
    return best;
}

void Measure(const char* name, int count, const Job& job) {
    if (!std::strstr(name, gWanted)) return;
    const double half = BestOf(job, count / 2);
    const double full = BestOf(job, count);
    std::printf("%s, %d: %.3f s\n", name, count, full);
    Report("  twice the number", full / half, "x", kLimit);
}

void AddClones(FbxScene* scene, int count) {
    const FbxNode* original = FbxNode::Create(scene, "Original");
    for (int i = 0; i < count; ++i)
        original->Clone(FbxObject::eReferenceClone, scene);
}

// In the order of a file: all attributes before their nodes.
void AddJoints(FbxScene* scene, int count) {
    std::vector<FbxSkeleton*> skeletons;
    for (int i = 0; i < count; ++i)
        skeletons.push_back(FbxSkeleton::Create(scene, "Joint"));
    for (FbxSkeleton* skeleton : skeletons) {
        FbxNode* node = FbxNode::Create(scene, "Joint");
        node->SetNodeAttribute(skeleton);
        scene->GetRootNode()->AddChild(node);
    }
}

void MeasureEnds() {
    const auto fillAndEnd = [](void (*fill)(FbxScene*, int), bool clear) {
        return [=](FbxManager* manager, int count) {
            FbxScene* scene = FbxScene::Create(manager, "Scene");
            fill(scene, count);
            return SecondsFor([&] { clear ? void(scene->Clear()) : scene->Destroy(); });
        };
    };
    Measure("clear reference clones", 100000, fillAndEnd(AddClones, true));
    Measure("end a scene of reference clones", 100000, fillAndEnd(AddClones, false));
    Measure("clear joints", 100000, fillAndEnd(AddJoints, true));
    Measure("end a scene of joints", 100000, fillAndEnd(AddJoints, false));
}

}  // namespace

int main(int argc, char** argv) {
    if (argc == 2) gWanted = argv[1];
    MeasureEnds();
    return gAllMet ? 0 : 1;
}
