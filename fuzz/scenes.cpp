/*
 * Turns fuzzed bytes into scenes and looks for faults in two ways. ImportScene evaluates, checks
 * and clears whatever an import leaves, and relies on crashes and sanitizers to tell of faults.
 * RoundTripScene saves a scene, reads it back and saves it again; it compares the content of the
 * scenes first, then the dumps of two saves that follow each other, allowing for rounding. Each
 * import has its own Session, and a text that isn't empty describes a fault.
 */
#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimevaluator.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxmemoryfile.h"
#include "fbxsdk/fileio/fbxexporter.h"
#include "fbxsdk/fileio/fbximporter.h"
#include "fbxsdk/fileio/fbxiopluginregistry.h"
#include "fbxsdk/fileio/fbxiosettings.h"
#include "fbxsdk/fileio/fbxscenecheck.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxmanager.h"
#include "fbxsdk/rigging/fbxcluster.h"
#include "fuzz/targets.h"
#include "tests/support/memorystream.h"
#include "tests/support/recorddump.h"
#include "tests/support/tempfolder.h"

namespace fbxsdk {

namespace {

// A manager of its own for each scene: no input sees what another one left behind.
class Session {
public:
    Session() : mManager(FbxManager::Create()), mScene(FbxScene::Create(mManager, "Scene")) {
        mManager->SetIOSettings(FbxIOSettings::Create(mManager, "IOSRoot"));
    }
    // A copy would destroy the same manager a second time.
    Session(const Session&) = delete;
    Session& operator=(const Session&) = delete;
    // Takes the scene and the settings along. The media folder goes after this body has run, so it
    // is there as long as the manager.
    ~Session() { mManager->Destroy(); }

    FbxScene* GetScene() const { return mScene; }

    // False doesn't mean that the scene is empty: an import that fails midway may have filled part
    // of it. The bytes must stay in place during the call.
    bool Import(std::string_view bytes) {
        auto file = std::make_unique<FbxReadOnlyMemoryFile>();
        if (!file->Open(bytes.data(), bytes.size())) return false;
        FbxImporter* importer = FbxImporter::Create(mManager, "");
        // The -1 leaves it to the importer to detect the format. From release() on, this function
        // no longer deletes the file.
        bool isRead = importer->Initialize(file.release(), -1, mManager->GetIOSettings());
        importer->SetEmbeddingExtractionFolder(mMedia.Path().c_str());
        isRead = isRead && importer->Import(mScene);
        importer->Destroy();
        return isRead;
    }

    // The scene as a file; empty when it can't be written.
    std::string Export(const char* format) {
        MemoryStream stream;
        FbxExporter* exporter = FbxExporter::Create(mManager, "");
        // The writer is found by its description, so the text has to match the registered one.
        const int id = mManager->GetIOPluginRegistry()->FindWriterIDByDescription(format);
        const bool isWritten =
            exporter->Initialize(&stream, &stream, id, mManager->GetIOSettings()) && exporter->Export(mScene);
        exporter->Destroy();
        return isWritten ? stream.mBytes : std::string();
    }

private:
    // For media that a file brings along.
    const TempFolder mMedia;
    // Must stay ahead of mScene: members are initialised in the order of their declaration, and
    // the scene is created from the manager.
    FbxManager* const mManager;
    FbxScene* const mScene;
};

// What the checks find is of no interest here, since fuzzed scenes may well be faulty; they only
// have to get through. The detail strings are allocated one by one and belong to the caller, hence
// the deletion.
void CheckScene(const FbxScene* scene) {
    constexpr int kAll = FbxSceneCheckUtility::eCycleCheck | FbxSceneCheckUtility::eEmptyLayerCheck |
                         FbxSceneCheckUtility::eCurveDataCheck | FbxSceneCheckUtility::eGeometryDataCheck;
    FbxArray<FbxString*> details;
    FbxSceneCheckUtility(scene, nullptr, &details)
        .Validate(static_cast<FbxSceneCheckUtility::ECheckMode>(kAll));
    for (FbxString* detail : details)
        FbxDelete(detail);
}

void UseScene(FbxScene* scene) {
    const FbxTime times[] = {FbxTime(FbxTime::kInfinite), FbxTime(0), FbxTime(FbxTime::kTicksPerSecond)};
    // The round for -1 leaves the current stack as the import set it, so that a scene without any
    // stack is evaluated too.
    for (int stack = -1; stack < scene->GetSrcObjectCount<FbxAnimStack>(); ++stack) {
        if (stack >= 0) scene->SetCurrentAnimationStack(scene->GetSrcObject<FbxAnimStack>(stack));
        for (const FbxTime& time : times) {
            for (int i = 0; i < scene->GetNodeCount(); ++i)
                scene->GetAnimationEvaluator()->GetNodeGlobalTransform(scene->GetNode(i), time);
        }
    }
    for (int i = 0; i < scene->GetSrcObjectCount<FbxAnimCurve>(); ++i) {
        FbxAnimCurve* curve = scene->GetSrcObject<FbxAnimCurve>(i);
        // Kept across the times, so that each evaluation starts from the key index that the one
        // before left, even where the time goes back from infinite to 0.
        int last = 0;
        for (const FbxTime& time : times)
            curve->Evaluate(time, &last);
    }
}

void AddNumbers(std::vector<double>& numbers, const FbxDouble3& values) {
    numbers.insert(numbers.end(), {values[0], values[1], values[2]});
}

// What a host would miss first when it got lost: nodes, their places, their meshes and their keys.
struct Content {
    std::string mNames;
    // Key times go in here and key values into the list below, because the two are compared with
    // different tolerances.
    std::vector<double> mNumbers;
    std::vector<double> mKeyValues;

    explicit Content(FbxScene* scene) {
        for (int i = 0; i < scene->GetNodeCount(); ++i) {
            FbxNode* node = scene->GetNode(i);
            // The line break keeps the names apart: without it, "ab" and "c" would equal "a" and
            // "bc".
            mNames.append(node->GetName()).append("\n");
            AddNumbers(mNumbers, node->LclTranslation.Get());
            AddNumbers(mNumbers, node->LclRotation.Get());
            AddNumbers(mNumbers, node->LclScaling.Get());
            for (int attribute = 0; attribute < node->GetNodeAttributeCount(); ++attribute) {
                FbxNodeAttribute* candidate = node->GetNodeAttributeByIndex(attribute);
                if (candidate->Is<FbxMesh>()) AddMesh(*static_cast<FbxMesh*>(candidate));
            }
            for (int stack = 0; stack < scene->GetSrcObjectCount<FbxAnimStack>(); ++stack)
                AddKeys(node, scene->GetSrcObject<FbxAnimStack>(stack));
        }
    }

    std::string Compare(const Content& other) const {
        // Names come first, since numbers of nodes that don't correspond would say nothing.
        if (mNames != other.mNames) return "Nodes before:\n" + mNames + "Nodes after:\n" + other.mNames;
        // ASCII files hold 15 digits, and 7 of a key's value.
        const std::string change = Compare(mNumbers, other.mNumbers, 1e-14);
        return change.empty() ? Compare(mKeyValues, other.mKeyValues, 1e-6) : change;
    }

private:
    static std::string Compare(const std::vector<double>& numbers, const std::vector<double>& others,
                               double tolerance) {
        // The loop below indexes both lists alike and needs them to be of one length.
        if (numbers.size() != others.size()) return "Keys were lost or added.";
        for (std::size_t i = 0; i < numbers.size(); ++i) {
            const double before = numbers[i], after = others[i];
            // The tolerance is relative: at 1e-14, the number 1000 may move by 1e-11, while 0 has
            // to stay exactly 0. The test for equality lets two like infinities pass, whose
            // difference would be NaN.
            if (before == after || std::abs(before - after) <= tolerance * std::abs(before)) continue;
            // NaN is unequal even to itself, so a pair of them needs a test of its own.
            if (std::isnan(before) && std::isnan(after)) continue;
            return std::to_string(before) + " became " + std::to_string(after);
        }
        return {};
    }
    void AddMesh(const FbxMesh& mesh) {
        // One without points has no content in files.
        const FbxVector4* points = mesh.GetControlPoints();
        if (!points) return;
        for (int i = 0; i < mesh.GetControlPointsCount(); ++i)
            AddNumbers(mNumbers, points[i].GetXYZ());
        for (int polygon = 0; polygon < mesh.GetPolygonCount(); ++polygon) {
            for (int i = 0; i < mesh.GetPolygonSize(polygon); ++i)
                mNumbers.push_back(mesh.GetPolygonVertex(polygon, i));
            // Marks the end of a polygon. Two triangles give 0 1 2 -1 3 4 5 -1, which a hexagon of
            // the same points can't equal.
            mNumbers.push_back(-1);
        }
        mNumbers.insert(mNumbers.end(), mesh.GetMeshEdges(), mesh.GetMeshEdges() + mesh.GetMeshEdgeCount());
        // Only the first element's direct values are compared, not how they are mapped to the
        // mesh.
        const FbxLayerElementNormal* normals = mesh.GetElementNormal();
        if (!normals) return;
        for (const FbxVector4& normal : normals->GetDirectArray().Values())
            AddNumbers(mNumbers, normal.GetXYZ());
    }
    void AddKeys(FbxNode* node, FbxAnimStack* stack) {
        // Files count in finer steps than memory: a key that damaged files place later than this, in six
        // years, ends up at the infinite time.
        constexpr double kLastSecond = 1.99e8;
        FbxArray<FbxAnimCurve*> curves;
        FbxAnimCurveNode::GetAllAnimCurves(node, stack, curves);
        for (FbxAnimCurve* curve : curves) {
            for (int key = 0; key < curve->KeyGetCount(); ++key) {
                // Limiting both sides makes a key at 2.5e8 seconds equal to one that came back at
                // the infinite time: both count as 1.99e8.
                mNumbers.push_back(
                    std::clamp(curve->KeyGetTime(key).GetSecondDouble(), -kLastSecond, kLastSecond));
                mKeyValues.push_back(curve->KeyGetValue(key));
            }
        }
    }
};

// How much numbers may change with a save. A cluster's matrix goes through its link's and back, which leaves
// noise: the more, the farther away the link is and the more it scales and shears.
double AllowedNoise(FbxScene* scene) {
    constexpr double kRounding = 1e-15;
    // The largest entry by absolute value, taken over all 16, as a measure of how much a matrix
    // magnifies rounding.
    const auto largest = [](const FbxMatrix& matrix) {
        const double* values = matrix;
        return std::abs(*std::max_element(values, values + 16,
                                          [](double a, double b) { return std::abs(a) < std::abs(b); }));
    };
    // The least that is allowed, which also holds for scenes without clusters.
    double noise = 1e-9;
    for (int i = 0; i < scene->GetSrcObjectCount<FbxCluster>(); ++i) {
        const FbxCluster* cluster = scene->GetSrcObject<FbxCluster>(i);
        FbxMatrix link, transform, associate;
        // The call fills link as well, which the product below needs beside its inverse.
        const FbxMatrix toLink = cluster->GetTransformLinkMatrix(link).Inverse();
        const double written =
            std::max(largest(toLink * cluster->GetTransformMatrix(transform)),
                     largest(toLink * cluster->GetTransformAssociateModelMatrix(associate)));
        // For a link moved by 100 with an identity transform, each factor is 100 and the product
        // 1e-15 * 1e6 = 1e-9, just the minimum; moved by 10000, it is 1e-3. With noise as the
        // first argument, std::max keeps it when the product is NaN.
        noise = std::max(noise, kRounding * largest(link) * largest(toLink) * written);
    }
    return noise;
}

// Where two dumps begin to differ by more than the noise; their length when they don't.
std::size_t FindChange(const std::string& before, const std::string& after, double noise) {
    constexpr const char* kSeparators = " \n\"[]";
    const auto isNoise = [noise](const std::string& number, const std::string& other) {
        char *end = nullptr, *otherEnd = nullptr;
        const double change = std::strtod(number.c_str(), &end) - std::strtod(other.c_str(), &otherEnd);
        // Both texts must be numbers to their last character, so "12a" counts as text. Empty ones
        // are ruled out by name, as strtod would give 0 for them and stop at their end.
        return !number.empty() && !*end && !other.empty() && !*otherEnd && std::abs(change) <= noise;
    };
    std::size_t start = 0, otherStart = 0;
    while (start < before.size() && otherStart < after.size()) {
        const std::size_t end = std::min(before.find_first_of(kSeparators, start), before.size());
        const std::size_t otherEnd = std::min(after.find_first_of(kSeparators, otherStart), after.size());
        const std::string value = before.substr(start, end - start);
        const std::string other = after.substr(otherStart, otherEnd - otherStart);
        // The separators have to agree too. At the end of a dump the index equals its size, where
        // std::string yields a null character, so an end doesn't match a separator.
        if ((value != other && !isNoise(value, other)) || before[end] != after[otherEnd]) return start;
        start = end + 1;
        // The two positions move separately, because numbers that differ by noise may have
        // different lengths.
        otherStart = otherEnd + 1;
    }
    return start < before.size() || otherStart < after.size() ? start : before.size();
}

}  // namespace

std::string ImportScene(std::string_view input) {
    const std::vector<char> file = MakeFile(input);
    Session session;
    // The result is ignored on purpose: what a failed import leaves behind has to stand up to use
    // as well.
    session.Import({file.data(), file.size()});
    UseScene(session.GetScene());
    CheckScene(session.GetScene());
    // As the next import does.
    session.GetScene()->Clear();
    return {};
}

std::string RoundTripScene(std::string_view input) {
    const std::vector<char> file = MakeFile(input);
    const char* format = IsAscii(input) ? "FBX ascii (*.fbx)" : "FBX binary (*.fbx)";
    Session first;
    // Input that can't be read is no fault here, only the end of this run.
    if (!first.Import({file.data(), file.size()})) return {};
    // What belongs to two documents is written for each.
    for (int i = 0; i < first.GetScene()->GetNodeCount(); ++i) {
        if (first.GetScene()->GetNode(i)->GetDstObjectCount<FbxDocument>() > 1) return {};
    }
    // Taken before the first save and compared in both rounds, so that small changes can't add up
    // unnoticed.
    const Content content(first.GetScene());
    std::string written = first.Export(format);
    if (written.empty()) return "A scene that was read can't be written.";

    // Writing settles what a file of other hands may leave open: from the second time on, nothing changes.
    std::string before;
    // The first round compares the first save with the second. If they differ, the next round
    // compares the second with the third, and only a difference there can be reported.
    for (int round = 0; round < 2; ++round) {
        Session session;
        if (!session.Import(written)) return "A file that was written can't be read.";
        const std::string change = content.Compare(Content(session.GetScene()));
        if (!change.empty()) return change;
        // Has to come before the export, which replaces the text that was just imported.
        before = RecordDump::Bytes(written);
        written = session.Export(format);
        if (before == RecordDump::Bytes(written)) return {};
    }
    const std::string after = RecordDump::Bytes(written);
    // Reached only when the dumps differ in both rounds, so the noise is worked out just for these
    // scenes.
    const std::size_t change = FindChange(before, after, AllowedNoise(first.GetScene()));
    if (change == before.size()) return {};
    // For a change in the first line rfind gives npos, and adding 1 wraps it to 0, the start of
    // the dump.
    const std::size_t line = before.rfind('\n', change) + 1;
    return "Written: " + before.substr(line, 300) + "\n\nRead and written again: " + after.substr(line, 300);
}

}  // namespace fbxsdk
