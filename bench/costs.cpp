// Jobs whose cost must grow with the number of objects and no faster: each is done for 50,000 and for 100,000
// (some for fewer), and the second may take at most 2.5 times as long. Answers 1 when a limit is missed. With
// a word as argument only the jobs whose names hold it run.
#include <malloc.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <functional>
#include <random>
#include <string>
#include <vector>

#include "bench/measure.h"
#include "bench/memory.h"
#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/base/fbxalloc.h"
#include "fbxsdk/document/fbxglobalsettings.h"
#include "fbxsdk/document/fbxpose.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/fbxexporter.h"
#include "fbxsdk/fileio/fbximporter.h"
#include "fbxsdk/fileio/fbxiosettings.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/nodes/fbxcamera.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/nodes/fbxskeleton.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxmanager.h"
#include "fbxsdk/shading/fbxsurfacematerial.h"
#include "interface/Tarnweld.h"

namespace {

using namespace fbxsdk;

// Twice the objects take twice the time when the cost of each is steady, and four times when it
// grows with their number. Sorting stays within the limit too, at about 2.13 for 100,000 objects.
constexpr double kLimit = 2.5;
// Points at the program's argument, which lasts as long as the process, so no copy is needed.
const char* gWanted = "";

// The seconds that the measured part of a job takes for a number of objects.
using Job = std::function<double(FbxManager* manager, int count)>;

// Both numbers by turns: a neighbour that takes the processor's cache slows both. Short jobs suffer most from
// it, and get more rounds.
void Measure(const char* name, int count, const Job& job) {
    // The word must occur in the name exactly as written, upper and lower case included: "clones"
    // picks three jobs, for instance.
    if (!std::strstr(name, gWanted)) return;
    double half = 1e9, full = 1e9;
    // The bound is worked out again before each round. A job whose full count takes 0.3 s stops
    // after five rounds; once a round gets below 0.1 s, the loop goes on to thirty.
    for (int round = 0; round < (full < 0.1 ? 30 : 5); ++round) {
        for (double* best : {&half, &full}) {
            // Each run gets a new manager, so nothing is left over from the run before. Ending it
            // is not in the job's figure, because the job returns its own seconds.
            FbxManager* manager = FbxManager::Create();
            *best = std::min(*best, job(manager, best == &half ? count / 2 : count));
            manager->Destroy();
        }
    }
    std::printf("%s, %d: %.3f s\n", name, count, full);
    Report("  twice the number", full / half, "x", kLimit);
}

// All clones refer to one original, so that object gathers as many links as there are clones, and
// ending the scene has to undo them all.
void AddClones(FbxScene* scene, int count) {
    const FbxNode* original = FbxNode::Create(scene, "Original");
    for (int i = 0; i < count; ++i)
        original->Clone(FbxObject::eReferenceClone, scene);
}

// In the order of a file: all attributes before their nodes.
void AddJoints(FbxScene* scene, int count) {
    // The pointers are kept because the nodes are made only after the last attribute. All nodes
    // hang directly below the root, which therefore has as many children as there are joints.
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
    // Builds a job from a way to fill a scene and a way to empty it. Only the emptying is timed.
    const auto fillAndEnd = [](void (*fill)(FbxScene*, int), bool clear) {
        // Copies its captures, since the job runs after the call that made it has returned.
        return [=](FbxManager* manager, int count) {
            FbxScene* scene = FbxScene::Create(manager, "Scene");
            fill(scene, count);
            // Both branches of the conditional need the same type, so the result of Clear is cast
            // to void.
            return SecondsFor([&] { clear ? void(scene->Clear()) : scene->Destroy(); });
        };
    };
    Measure("clear reference clones", 100000, fillAndEnd(AddClones, true));
    Measure("end a scene of reference clones", 100000, fillAndEnd(AddClones, false));
    Measure("clear joints", 100000, fillAndEnd(AddJoints, true));
    Measure("end a scene of joints", 100000, fillAndEnd(AddJoints, false));
}

// A chain of cameras, each a clone of the one before, as a file with many references makes it.
void MeasureCloneChains() {
    // Half of the 20,000 makes a chain of 10,000. Work that follows the chain back to its start at
    // every clone would quadruple the time instead of doubling it.
    Measure("a chain of reference clones", 20000, [](FbxManager* manager, int count) {
        FbxScene* scene = FbxScene::Create(manager, "Scene");
        return SecondsFor([&] {
            const FbxObject* last = FbxCamera::Create(scene, "Camera");
            // Starts at 1 because the camera itself is the first link of the chain.
            for (int i = 1; i < count; ++i)
                last = last->Clone(FbxObject::eReferenceClone, scene);
        });
    });
}

// The process number keeps two runs at the same time from sharing a file. It does not change
// during a run, so every call gives the same path.
std::string TempFile() {
    return "/tmp/costs" + std::to_string(getpid()) + ".fbx";
}

enum EDirection { eExport, eImport };

// The seconds of an export of what `fill` has put into a scene, or of the import that follows.
Job Measured(EDirection direction, std::function<void(FbxScene*, int)> fill) {
    // Export and import both run whichever is asked for, because the import needs the file that
    // the export writes; the direction only decides which time is returned. The captures are
    // copies, so the job can outlive this call.
    return [=](FbxManager* manager, int count) {
        FbxIOSettings* settings = FbxIOSettings::Create(manager, "IOSRoot");
        FbxScene* scene = FbxScene::Create(manager, "Scene");
        // Filling is left out of both times.
        fill(scene, count);
        FbxExporter* exporter = FbxExporter::Create(manager, "");
        bool isDone = false;
        const double exportSeconds = SecondsFor([&] {
            isDone = exporter->Initialize(TempFile().c_str(), -1, settings) && exporter->Export(scene);
        });
        exporter->Destroy();
        // The import goes into the same scene, so the exported objects must be gone first.
        scene->Clear();
        FbxImporter* importer = FbxImporter::Create(manager, "");
        const double importSeconds = SecondsFor([&] {
            // A failed export skips the import, so no time is taken for reading a missing or
            // broken file.
            isDone =
                isDone && importer->Initialize(TempFile().c_str(), -1, settings) && importer->Import(scene);
        });
        importer->Destroy();
        // Removed before the check below, so that a failed run leaves no file either.
        unlink(TempFile().c_str());
        // Ends the whole program with 2, to tell a job that did not work from a limit that was
        // missed.
        if (!isDone) std::exit(2);
        return direction == eExport ? exportSeconds : importSeconds;
    };
}

void MeasureClips() {
    Measure("import animation stacks", 40000, Measured(eImport, [](FbxScene* scene, int count) {
                for (int i = 0; i < count; ++i) {
                    // Stacks get names of their own, while their layers all share one name.
                    FbxAnimStack* stack = FbxAnimStack::Create(scene, ("Clip" + std::to_string(i)).c_str());
                    stack->AddMember(FbxAnimLayer::Create(scene, "Base Layer"));
                }
            }));
    Measure("make clips with keys", 40000, [](FbxManager*, int count) {
        // The jobs of the Tarnweld interface leave the manager they are given alone: that
        // interface sets itself up here, and its functions act on a current node and clip that
        // they keep between calls.
        InitializeFbxSdk();
        // Leaves the new node selected, and the keys below go to it.
        AddChildNode("Hips", true);
        const double seconds = SecondsFor([&] {
            for (int i = 0; i < count; ++i) {
                // Each round makes one clip, gives it a key and sets its stop frame, so the work
                // per clip is the same however many clips exist already.
                AddAnimationStack(("Clip" + std::to_string(i)).c_str());
                AddScaleKeyToSelectedNode(0, 0.0, 1, 2, 3);
                SetCurrentAnimationStackStopFrame(10);
            }
        });
        DestroyFbxSdk();
        return seconds;
    });
    Measure("remove clips from first to last", 200, [](FbxManager*, int count) {
        InitializeFbxSdk();
        // Nothing selects the parent in between, so each joint goes below the one before and the
        // hundred form a single chain.
        for (int joint = 0; joint < 100; ++joint)
            AddChildNode("Joint", true);
        const auto nameOf = [](int clip) { return "Clip" + std::to_string(clip); };
        for (int clip = 0; clip < count; ++clip) {
            AddAnimationStack(nameOf(clip).c_str());
            // Steps down the chain: start at the root, select the first child, and stop when there
            // is none. With 200 clips and three keys for each of 100 joints this comes to 60,000
            // keys, none of them timed.
            for (SelectRootNode(); SelectChildNode(0);) {
                AddPositionKeyToSelectedNode(TARNWELD_LINEAR, 0.0, 1, 2, 3, 1);
                AddRotationKeyToSelectedNode(TARNWELD_LINEAR, 0.0, 0, 0, 0, 1);
                AddScaleKeyToSelectedNode(TARNWELD_LINEAR, 0.0, 1, 2, 3);
            }
        }
        const double seconds = SecondsFor([&] {
            bool removed = true;
            // Clips go in the order in which they were made, so the one removed has all the
            // remaining ones behind it.
            for (int clip = 0; clip < count; ++clip) {
                if (!RemoveAnimationStack(&removed, nameOf(clip).c_str()) || !removed) std::exit(2);
            }
        });
        DestroyFbxSdk();
        return seconds;
    });
}

void MeasureEnumerations() {
    // All texts differ, as they carry their number.
    const auto makeTexts = [](int count) {
        std::vector<std::string> texts;
        for (int i = 0; i < count; ++i)
            texts.push_back("text" + std::to_string(i));
        return texts;
    };
    const auto addTexts = [=](FbxScene* scene, int count) {
        FbxProperty property = FbxProperty::Create(FbxNode::Create(scene, "Node"), FbxEnumDT, "Names");
        property.ModifyFlag(FbxPropertyFlags::eUserDefined, true);
        // Sets all values in one call, so filling the scene does not depend on the speed of adding
        // them singly, which has a job of its own.
        property.GetHandle().SetEnumValues(makeTexts(count));
    };
    // Few enough for the processor's cache: more of them measure its size.
    Measure("make an enumeration text by text", 25000, [=](FbxManager* manager, int count) {
        // Made before the clock starts, so only the adding is timed. If each addition searched all
        // earlier texts, the time would grow with the square of their number.
        const std::vector<std::string> texts = makeTexts(count);
        FbxProperty property = FbxProperty::Create(FbxNode::Create(manager, "Node"), FbxEnumDT, "Names");
        return SecondsFor([&] {
            for (const std::string& text : texts)
                property.AddEnumValue(text.c_str());
        });
    });
    Measure("copy an enumeration", 25000, [=](FbxManager* manager, int count) {
        FbxNode* node = FbxNode::Create(manager, "Node");
        FbxProperty::Create(node, FbxEnumDT, "Names").GetHandle().SetEnumValues(makeTexts(count));
        // The copy is not ended here, so its end does not count.
        return SecondsFor([&] { node->Clone(); });
    });
    Measure("export an enumeration", 25000, Measured(eExport, addTexts));
    Measure("import an enumeration", 25000, Measured(eImport, addTexts));
}

void MeasureDestroying() {
    // Makes the two variants: with or without a pose that lists every node, and destroyed in the
    // order of creation or mixed.
    const auto destroyNodes = [](bool arePosed, bool inOrder) {
        return [=](FbxManager* manager, int count) {
            FbxScene* scene = FbxScene::Create(manager, "Scene");
            FbxPose* pose = arePosed ? FbxPose::Create(scene, "Pose") : nullptr;
            std::vector<FbxNode*> nodes;
            for (int i = 0; i < count; ++i) {
                nodes.push_back(FbxNode::Create(scene, "Node"));
                scene->GetRootNode()->AddChild(nodes.back());
                if (pose) pose->Add(nodes.back(), FbxMatrix());
            }
            // The fixed seed gives every round the same order, without which the best of several
            // rounds would compare different work.
            if (!inOrder) std::shuffle(nodes.begin(), nodes.end(), std::mt19937(1));
            return SecondsFor([&] {
                for (FbxNode* node : nodes)
                    node->Destroy();
            });
        };
    };
    Measure("destroy posed nodes in order", 100000, destroyNodes(true, true));
    Measure("destroy single nodes in any order", 100000, destroyNodes(false, false));
    // One material is linked to every node and one layer serves all their curves, so each node
    // that goes has to be taken out of lists that are as long as the number of nodes left.
    Measure("destroy animated nodes of one material in any order", 50000, [](FbxManager* manager, int count) {
        FbxScene* scene = FbxScene::Create(manager, "Scene");
        FbxAnimLayer* layer = FbxAnimLayer::Create(scene, "Layer");
        FbxSurfaceMaterial* material = FbxSurfaceMaterial::Create(scene, "Material");
        std::vector<FbxNode*> nodes;
        for (int i = 0; i < count; ++i) {
            nodes.push_back(FbxNode::Create(scene, "Node"));
            scene->GetRootNode()->AddChild(nodes.back());
            nodes.back()->AddMaterial(material);
            // The last argument makes the curve when there is none, so every node has a curve of
            // its own.
            nodes.back()->LclTranslation.GetCurve(layer, "T", "X", true);
        }
        std::shuffle(nodes.begin(), nodes.end(), std::mt19937(1));
        return SecondsFor([&] {
            for (FbxNode* node : nodes)
                node->Destroy(true);
        });
    });
    Measure("destroy every other node by its index", 100000, [](FbxManager* manager, int count) {
        FbxScene* scene = FbxScene::Create(manager, "Scene");
        FbxNode* root = scene->GetRootNode();
        for (int i = 0; i < count; ++i)
            root->AddChild(FbxNode::Create(scene, "Node"));
        // The index rises while the list shrinks, which skips every second child. Of a, b, c, d, e
        // and f, index 0 takes a, index 1 then finds c and index 2 finds e; three are left and the
        // loop ends. The count is read anew each time for that reason.
        return SecondsFor([&] {
            for (int i = 0; i < root->GetChildCount(); ++i)
                root->GetChild(i)->Destroy();
        });
    });
    Measure("destroy user properties in order", 100000, [](FbxManager* manager, int count) {
        FbxNode* node = FbxNode::Create(manager, "Node");
        std::vector<FbxProperty> properties;
        // The handles are kept so that each property can be destroyed without looking it up by
        // name.
        for (int i = 0; i < count; ++i)
            properties.push_back(FbxProperty::Create(node, FbxDoubleDT, ("p" + std::to_string(i)).c_str()));
        return SecondsFor([&] {
            for (FbxProperty& property : properties)
                property.Destroy();
        });
    });
    Measure("copy settings with time markers", 100000, [](FbxManager* manager, int count) {
        FbxGlobalSettings* settings = FbxGlobalSettings::Create(manager, "");
        for (int i = 0; i < count; ++i)
            settings->AddTimeMarker({"marker", FbxTime(i), false});
        // The target is made before the clock starts, so the time is that of the copying alone.
        FbxGlobalSettings* copy = FbxGlobalSettings::Create(manager, "");
        return SecondsFor([&] { copy->Copy(*settings); });
    });
}

// What lies behind a removed polygon has to move, so the last one goes first.
void MeasurePolygons() {
    Measure("remove single polygons", 200000, [](FbxManager* manager, int count) {
        FbxMesh* mesh = FbxMesh::Create(manager, "Strip");
        // A strip of quads, each sharing two points with the next. Quad i uses points 2i to 2i +
        // 3, so the last one reaches 2 * count + 1, and two points more than twice the count are
        // needed.
        mesh->InitControlPoints(2 * count + 2);
        std::vector<int> corners;
        // The complement marks the last corner of a polygon: the first quad is 0, 2, 3 and ~1,
        // which is -2.
        for (int i = 0; i < count; ++i)
            corners.insert(corners.end(), {2 * i, 2 * i + 2, 2 * i + 3, ~(2 * i + 1)});
        mesh->AddPolygons(corners.data(), int(corners.size()));
        mesh->CreateLayer();
        // Gives the mesh normals, so that removing a polygon has to deal with those as well.
        mesh->GenerateNormals();
        return SecondsFor([&] {
            // The loop ends by its own call: with no polygon left the index is -1, and
            // RemovePolygon answers with a negative number.
            while (mesh->RemovePolygon(mesh->GetPolygonCount() - 1) >= 0) {
            }
        });
    });
}

// A hierarchy that is deep and wide, so that an edit must neither look for what depends on it nor work out
// more than that again.
void MeasureEvaluating() {
    // Takes a plain function for the edit, so both jobs below share the hierarchy and the two
    // passes.
    const auto evaluateAnd = [](void (*edit)(FbxNode & node)) {
        return [=](FbxManager* manager, int count) {
            FbxScene* scene = FbxScene::Create(manager, "Scene");
            FbxAnimStack::Create(scene, "Clip")->AddMember(FbxAnimLayer::Create(scene, "Base Layer"));
            std::vector<FbxNode*> nodes;
            FbxNode* end = scene->GetRootNode();
            for (int i = 0; i < count; ++i) {
                nodes.push_back(FbxNode::Create(scene, "Node"));
                (i % 2 ? scene->GetRootNode() : end)->AddChild(nodes.back());
                // Even nodes lengthen the chain and odd ones go directly below the root. With
                // 20,000 nodes the chain is 10,000 deep, and the root has 10,001 children, since
                // node 0 is one of them.
                if (i % 2 == 0) end = nodes.back();
            }
            return SecondsFor([&] {
                // From the top down: each node is evaluated just after the one above it was
                // edited, so it needs one fresh result from its parent, and going back up the
                // whole chain each time would cost the square.
                for (FbxNode* node : nodes) {
                    node->EvaluateGlobalTransform(FbxTime(0));
                    edit(*node);
                }
                // From the bottom up: the first node of the chain to be evaluated needs all those
                // above it, and after that each edit concerns nodes that are not asked for again.
                for (auto node = nodes.rbegin(); node != nodes.rend(); ++node) {
                    (*node)->EvaluateGlobalTransform(FbxTime(0));
                    edit(**node);
                }
            });
        };
    };
    Measure("evaluate and set node after node", 20000,
            evaluateAnd([](FbxNode& node) { node.LclTranslation = FbxDouble3(1.0, 2.0, 3.0); }));
    Measure("evaluate and key node after node", 20000, evaluateAnd([](FbxNode& node) {
                FbxAnimCurveNode* curveNode = node.LclTranslation.GetCurveNode(true);
                FbxAnimCurve* curve = curveNode->GetCurve(0);
                // Only the first pass finds no curve. The second meets the curve and its key at
                // time 0 and sets that key's value again.
                if (!curve) curve = curveNode->CreateCurve("T", 0);
                curve->KeySetValue(curve->KeyAdd(FbxTime(0)), 1.0f);
            }));
}

void MeasureSelecting() {
    Measure("select children by path", 200000, [](FbxManager*, int count) {
        InitializeFbxSdk();
        std::vector<std::string> names;
        for (int i = 0; i < count; ++i) {
            names.push_back("Node" + std::to_string(i));
            AddChildNode(names.back().c_str(), false);
            // Goes back up so that the next node becomes a sibling instead of a child.
            SelectParentNode();
        }
        const double seconds = SecondsFor([&] {
            bool found = true;
            for (const std::string& name : names) {
                // Two things can fail: the call itself, and the search, which reports through
                // `found`. Looking through all siblings for every name would make the time grow
                // with the square.
                if (!SelectNodeByPath(name.c_str(), &found) || !found) std::exit(2);
            }
        });
        DestroyFbxSdk();
        return seconds;
    });
    // Every lookup follows an addition, so a table of names that was built anew after each change
    // would be built as often as there are nodes.
    Measure("add and select siblings in turns", 100000, [](FbxManager*, int count) {
        InitializeFbxSdk();
        const double seconds = SecondsFor([&] {
            bool found = true;
            for (int i = 0; i < count; ++i) {
                const std::string name = "Node" + std::to_string(i);
                // The last round left a node selected, and without this the new one would go below
                // it.
                SelectRootNode();
                AddChildNode(name.c_str(), false);
                if (!SelectNodeByPath(name.c_str(), &found) || !found) std::exit(2);
            }
        });
        DestroyFbxSdk();
        return seconds;
    });
}

// How much of the memory of a scene of joints the application's own allocator gets.
std::size_t gOwnBytes = 0;

// With what the system's allocator keeps in front of it.
std::size_t SizeOf(void* block) {
    // The extra word makes up for the header in front of a block: with glibc on 64 bits, a request
    // of 24 bytes counts as 32. Null counts as nothing, which the realloc handler needs for its
    // first call on a null block.
    return block ? malloc_usable_size(block) + sizeof(std::size_t) : 0;
}

void MeasureAllocator() {
    // All four handlers are set before the manager exists, so that a block counted off by free or
    // realloc was counted on before. A lambda without captures can become a plain function
    // pointer, which is why the sum is a global.
    FbxSetMallocHandler([](std::size_t size) {
        void* block = std::malloc(size);
        gOwnBytes += SizeOf(block);
        return block;
    });
    FbxSetCallocHandler([](std::size_t count, std::size_t size) {
        void* block = std::calloc(count, size);
        gOwnBytes += SizeOf(block);
        return block;
    });
    FbxSetReallocHandler([](void* block, std::size_t size) {
        // The old size has to be asked for now, because the block may be gone after realloc.
        gOwnBytes -= SizeOf(block);
        block = std::realloc(block, size);
        gOwnBytes += SizeOf(block);
        return block;
    });
    FbxSetFreeHandler([](void* block) {
        gOwnBytes -= SizeOf(block);
        std::free(block);
    });
    FbxManager* manager = FbxManager::Create();
    FbxScene* scene = FbxScene::Create(manager, "Scene");
    // Both figures are taken with manager and scene already there, so the differences cover the
    // joints alone.
    const double allBefore = AllocatedBytes();
    const double ownBefore = double(gOwnBytes);
    AddJoints(scene, 100000);
    const double all = AllocatedBytes() - allBefore;
    // If 97 of 100 MB went through the handlers, this reports 3 percent. The sum is made a double
    // before subtracting, so the difference cannot wrap around.
    Report("memory of joints outside FbxMalloc", 100.0 - 100.0 * (double(gOwnBytes) - ownBefore) / all, "%",
           5.0);
    manager->Destroy();
}

}  // namespace

int main(int argc, char** argv) {
    // Takes effect with exactly one argument; with more, all jobs run.
    if (argc == 2) gWanted = argv[1];
    KeepMemory();
    MeasureEnds();
    MeasureCloneChains();
    MeasureClips();
    MeasureEnumerations();
    MeasureDestroying();
    MeasurePolygons();
    MeasureEvaluating();
    MeasureSelecting();
    // This one does not go through Measure, so it checks the word itself. It comes last because
    // its handlers stay set and would add their counting to the time of every job after it.
    if (std::strstr("allocator", gWanted)) MeasureAllocator();
    return gAllMet ? 0 : 1;
}
