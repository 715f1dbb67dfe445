// Embedded media and scenes full of materials: the memory that a large picture takes on its way into a file
// and out of it, and how the time grows with the number of objects. Answers 1 when a limit is missed.
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <string>
#include <vector>

#include "bench/encodings.h"
#include "bench/memory.h"
#include "fbxsdk/document/fbxvideo.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/shading/fbxfiletexture.h"
#include "fbxsdk/shading/fbxsurfacephong.h"

namespace {

// Embeds a picture of 500 MB in a binary and then in an ASCII file and compares the growth of the
// process's memory with fixed limits. After that it saves, loads and clears scenes of two sizes
// and judges the ratio of their times. Each case has a Session of its own, so its objects are gone
// before the next one starts. Report notes a missed limit in gAllMet, from which main takes its
// answer, while a failed step ends the process at once.
constexpr double kMegabyte = 1e6;

void WritePicture(const std::string& path, int megabytes) {
    std::ofstream file(path, std::ios::binary);
    // One megabyte is built once and written again and again, so the test itself never holds the
    // whole picture.
    std::string part(static_cast<std::size_t>(kMegabyte), '\0');
    // The second term shifts the pattern every 256 bytes: byte 0 is 0, but byte 256 is 1.
    for (std::size_t i = 0; i < part.size(); ++i)
        part[i] = static_cast<char>(i * 7 + i / 256);
    for (int i = 0; i < megabytes; ++i)
        file << part;
    // Flushed first, as an error could otherwise stay hidden until the stream is closed.
    Expect(bool(file.flush()), "write the picture");
}

void MeasureLargePicture(const std::string& folder) {
    constexpr int kSize = 500;
    const std::string picture = folder + "/picture.raw";
    WritePicture(picture, kSize);
    for (const bool isBinary : {true, false}) {
        const std::string encoding = isBinary ? "500 MB, binary: " : "500 MB, ASCII: ";
        const std::string path = folder + "/picture.fbx";
        Session session;
        // Must be set before the save, which gets these settings.
        session.mSettings->SetBoolProp("Export|AdvOptGrp|Fbx|EMBEDDED", true);
        FbxScene* scene = FbxScene::Create(session.mManager, "Scene");
        // The video has only the name of the file, so the picture must stay on disk until both
        // saves are done.
        FbxVideo::Create(scene, "Picture")->SetFileName(picture.c_str());
        double seconds = 0.0;
        // PeakGrowth returns the memory; the time comes out through the captured variable.
        double growth = PeakGrowth([&] { seconds = session.Save(scene, path, isBinary); });
        Report((encoding + "memory of a save").c_str(), growth / kMegabyte, "MB", 50);
        std::printf("%ssave %.1f s", encoding.c_str(), seconds);
        const double fileSize = static_cast<double>(std::filesystem::file_size(path)) / kMegabyte;
        growth = PeakGrowth([&] { seconds = session.Load(scene, path); });
        std::printf(", load %.1f s\n", seconds);
        // A load may hold the whole file and 50 MB more: a growth of 540 MB for a file of 500 MB
        // counts as 40.
        Report((encoding + "memory of a load above the file's size").c_str(), growth / kMegabyte - fileSize,
               "MB", 50);
        // Load has cleared the scene, so this video comes from the file. Only the sizes are
        // compared, not the bytes.
        Expect(std::filesystem::file_size(scene->GetVideo(0)->GetFileName().Buffer()) ==
                   std::filesystem::file_size(picture),
               "extract the picture");
        // Both encodings use the same path, so what the first load extracted goes before the
        // second one extracts its own.
        std::filesystem::remove_all(folder + "/picture.fbm");
    }
    std::filesystem::remove(picture);
}

// Each round adds a node, a material and a texture that no other round shares. The pictures don't
// exist; only their names are saved.
void AddTexturedMaterials(FbxScene* scene, int count) {
    for (int i = 0; i < count; ++i) {
        const std::string name = "M" + std::to_string(i);
        FbxNode* node = FbxNode::Create(scene, name.c_str());
        scene->GetRootNode()->AddChild(node);
        FbxSurfacePhong* material = FbxSurfacePhong::Create(scene, name.c_str());
        node->AddMaterial(material);
        FbxFileTexture* texture = FbxFileTexture::Create(scene, name.c_str());
        texture->SetFileName(("/nowhere/" + name + ".png").c_str());
        material->Diffuse.ConnectSrcObject(texture);
    }
}

// Every texture has the videos of its neighbours.
void AddChainOfVideos(FbxScene* scene, int count) {
    // With a count of 2, the first texture gets the videos V and V0, the second V0 and V1. So each
    // video between the ends belongs to two textures.
    FbxVideo* last = FbxVideo::Create(scene, "V");
    for (int i = 0; i < count; ++i) {
        const std::string name = "V" + std::to_string(i);
        FbxVideo* video = FbxVideo::Create(scene, name.c_str());
        video->SetFileName(("/nowhere/" + name + ".png").c_str());
        FbxFileTexture* texture = FbxFileTexture::Create(scene, name.c_str());
        texture->ConnectSrcObject(last);
        texture->ConnectSrcObject(video);
        last = video;
    }
}

// Twice the objects may take at most three times as long.
template <class Fill>
void MeasureGrowth(const std::string& folder, const char* what, int count, Fill fill) {
    const std::string path = folder + "/growth.fbx";
    std::vector<double> seconds[2];
    for (int i : {0, 1}) {
        Session session;
        FbxScene* scene = FbxScene::Create(session.mManager, "Scene");
        fill(scene, count * (i + 1));
        // Each load gets a new scene, so the clear within Load finds nothing to remove. The save
        // comes first in every round and writes the file for the load.
        seconds[i] = BestOf(
            3, [&] { return session.Save(scene, path, true); },
            [&] { return session.Load(FbxScene::Create(session.mManager, "Back"), path); });
        // Measured once and last, since it empties the scene that the saves need.
        seconds[i].push_back(SecondsFor([&] { scene->Clear(); }));
    }
    const char* const steps[] = {"save", "load", "clear"};
    for (std::size_t i = 0; i < 3; ++i) {
        const std::string row = std::string(what) + ", twice as many: " + steps[i];
        // Linear growth gives about 2 and quadratic growth 4; the limit of 3 tells them apart.
        Report(row.c_str(), seconds[1][i] / seconds[0][i], "x", 3);
    }
    std::printf("%s: save %.2f s, load %.2f s, clear %.2f s\n", what, seconds[1][0], seconds[1][1],
                seconds[1][2]);
}

}  // namespace

int main() {
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("media" + std::to_string(getpid()));
    std::filesystem::create_directory(folder);
    MeasureLargePicture(folder);
    MeasureGrowth(folder, "Textured materials", 20000, AddTexturedMaterials);
    MeasureGrowth(folder, "Chained videos", 50000, AddChainOfVideos);
    std::filesystem::remove_all(folder);
    return gAllMet ? 0 : 1;
}
