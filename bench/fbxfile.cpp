// Exports, imports and clears scenes of 20,000 and of 40,000 nodes, every tenth one a keyed joint.
// Expected: the larger scene takes at most 3 times as long in each step; anything above fails.
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string>
#include <vector>

#include "bench/measure.h"
#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/fbxexporter.h"
#include "fbxsdk/fileio/fbximporter.h"
#include "fbxsdk/fileio/fbxiosettings.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/nodes/fbxskeleton.h"
#include "fbxsdk/objects/fbxmanager.h"

using namespace fbxsdk;

namespace {

// Half of the nodes hang on the root, half form short chains.
void Build(FbxScene* scene, int count) {
    scene->CreateAnimStack("Take");
    // No layer is made here: the curves go into the one that a new stack already has.
    FbxAnimLayer* layer = scene->GetSrcObject<FbxAnimStack>()->GetSrcObject<FbxAnimLayer>();
    FbxNode* parent = scene->GetRootNode();
    for (int i = 0; i < count; ++i) {
        const std::string name = "Node" + std::to_string(i);
        FbxNode* node = FbxNode::Create(scene, name.c_str());
        (i % 2 ? parent : scene->GetRootNode())->AddChild(node);
        // An odd node hangs on the even one before it: node 3 on node 2, node 5 on node 4. After
        // node 0, 100, 200 and so on the parent is the root again, so node 101 hangs there.
        parent = i % 100 ? node : scene->GetRootNode();
        node->LclTranslation.Set(FbxDouble3(i, 1.0, 2.0));
        // Of 20,000 nodes 2,000 get past this line, each with three curves of ten keys: 60,000
        // keys.
        if (i % 10) continue;
        node->SetNodeAttribute(FbxSkeleton::Create(scene, name.c_str()));
        for (const char* channel : {"X", "Y", "Z"}) {
            // The last argument creates the curve, as a new node has none.
            FbxAnimCurve* curve = node->LclRotation.GetCurve(layer, "Lcl Rotation", channel, true);
            // One key a second, its value the number of the second. KeyAdd returns the index that
            // KeySetValue needs.
            for (int key = 0; key < 10; ++key)
                curve->KeySetValue(curve->KeyAdd(FbxTime(key * FbxTime::kTicksPerSecond)),
                                   static_cast<float>(key));
        }
    }
}

// A step answers whether it worked. A failed one ends the process, so its time never reaches the
// comparison.
template <class Step>
double Measure(Step step) {
    return SecondsFor([&] {
        if (step()) return;
        std::puts("a step failed");
        std::exit(1);
    });
}

// The seconds of each step.
std::vector<double> Run(int count, const std::string& path) {
    // The steps build on each other: the export writes what was built, and the import fills the
    // scene that the clear has emptied from that same file.
    FbxManager* manager = FbxManager::Create();
    FbxIOSettings* settings = FbxIOSettings::Create(manager, "IOSRoot");
    FbxScene* scene = FbxScene::Create(manager, "Scene");
    std::vector<double> seconds;
    seconds.push_back(Measure([&] {
        Build(scene, count);
        return true;
    }));
    seconds.push_back(Measure([&] {
        FbxExporter* exporter = FbxExporter::Create(manager, "");
        // Kept in a variable, because the exporter is destroyed before the step can answer.
        const bool isDone = exporter->Initialize(path.c_str(), -1, settings) && exporter->Export(scene);
        exporter->Destroy();
        return isDone;
    }));
    seconds.push_back(Measure([&] { return scene->Clear(); }));
    seconds.push_back(Measure([&] {
        FbxImporter* importer = FbxImporter::Create(manager, "");
        const bool isDone = importer->Initialize(path.c_str(), -1, settings) && importer->Import(scene);
        importer->Destroy();
        // The root counts as a node too: 20,000 built nodes must come back as 20,001.
        return isDone && scene->GetNodeCount() == count + 1;
    }));
    // Has to be the last step, since scene and settings end with their manager.
    seconds.push_back(Measure([&] {
        manager->Destroy();
        return true;
    }));
    return seconds;
}

}  // namespace

int main() {
    // The process id keeps two runs at the same time from writing to one file.
    const std::string path =
        (std::filesystem::temp_directory_path() / ("bench" + std::to_string(getpid()) + ".fbx")).string();
    const std::vector<double> small = Run(20000, path);
    const std::vector<double> large = Run(40000, path);
    std::filesystem::remove(path);
    // In the order in which Run adds its seconds; a new step needs its name here as well.
    const char* const steps[] = {"build", "export", "clear", "import", "end"};
    bool isLinear = true;
    for (std::size_t i = 0; i < small.size(); ++i) {
        std::printf("%-8s %8.3f s %8.3f s  x %.2f\n", steps[i], small[i], large[i], large[i] / small[i]);
        // Linear work doubles with twice the nodes and quadratic work takes four times as long, so
        // 3 lies between them. Steps of 0.5 s may grow to 1.5 s. Rows after a miss are still
        // printed.
        isLinear = isLinear && large[i] <= 3.0 * small[i];
    }
    return isLinear ? 0 : 1;
}
