// Saves and loads animated rigs and compares the time with what the encoding alone takes on the same arrays:
// zlib, with one stream for all of them, for binary files, and the standard library's number conversions for
// ASCII files. Each figure is the best of several rounds in one run. Answers 1 when a limit is missed. With
// the arguments "binary JOINTS KEYS" or "ascii JOINTS KEYS" it only saves and loads such a rig, for a
// profiler.
#include <malloc.h>
#include <unistd.h>
#include <zlib.h>

#include <algorithm>
#include <charconv>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <limits>
#include <random>
#include <string>
#include <vector>

#include "bench/measure.h"
#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/curves/kfcurve.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxio.h"
#include "fbxsdk/fileio/fbxexporter.h"
#include "fbxsdk/fileio/fbximporter.h"
#include "fbxsdk/fileio/fbxiopluginregistry.h"
#include "fbxsdk/fileio/fbxiosettings.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/nodes/fbxskeleton.h"
#include "fbxsdk/objects/fbxmanager.h"

using namespace fbxsdk;

namespace {

// What the writer uses.
constexpr int kCompressLevel = 1;
constexpr std::size_t kCompressMinimumSize = 1024;

void Expect(bool isDone, const char* what) {
    if (isDone) return;
    std::fprintf(stderr, "failed: %s\n", what);
    std::exit(2);
}

// -- Rigs --

struct Session {
    Session() : mManager(FbxManager::Create()), mSettings(FbxIOSettings::Create(mManager, "IOSRoot")) {}
    ~Session() { mManager->Destroy(); }

    // Both give the seconds that it took.
    double Save(FbxScene* scene, const std::string& path, bool binary) {
        const int format = mManager->GetIOPluginRegistry()->FindWriterIDByDescription(
            binary ? "FBX binary (*.fbx)" : "FBX ascii (*.fbx)");
        return SecondsFor([&] {
            FbxExporter* exporter = FbxExporter::Create(mManager, "");
            Expect(exporter->Initialize(path.c_str(), format, mSettings) && exporter->Export(scene), "save");
            exporter->Destroy();
        });
    }
    // Into the scene, which is cleared before.
    double Load(FbxScene* scene, const std::string& path) {
        scene->Clear();
        return SecondsFor([&] {
            FbxImporter* importer = FbxImporter::Create(mManager, "");
            Expect(importer->Initialize(path.c_str(), -1, mSettings) && importer->Import(scene), "load");
            importer->Destroy();
        });
    }

    FbxManager* mManager;
    FbxIOSettings* mSettings;
};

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

// -- The encodings alone --

struct Array {
    char mType;
    std::vector<char> mBytes;

    // The values that a reader of the container gives.
    template <class T>
    void Take(FbxIO& io, const T* (FbxIO::*read)(int& count)) {
        int count = 0;
        const T* values = (io.*read)(count);
        mBytes.resize(std::size_t(count) * sizeof(T));
        std::memcpy(mBytes.data(), values, mBytes.size());
    }
    template <class T, class Work>
    void ForEach(Work work) const {
        for (std::size_t i = 0; i < mBytes.size(); i += sizeof(T)) {
            T value;
            std::memcpy(&value, &mBytes[i], sizeof value);
            work(value);
        }
    }
};

void CollectArrays(FbxIO& io, std::vector<Array>& arrays) {
    for (int name = 0; name < io.FieldGetCount(); ++name) {
        const int records = io.FieldGetInstanceCount(io.FieldGetName(name));
        for (int record = 0; record < records && io.FieldReadBegin(name, record); ++record) {
            Array array{io.FieldReadGetType(), {}};
            if (array.mType == 'l') array.Take(io, &FbxIO::FieldReadArrayLL);
            if (array.mType == 'f') array.Take(io, &FbxIO::FieldReadArrayF);
            if (array.mType == 'i') array.Take(io, &FbxIO::FieldReadArrayI);
            if (array.mType == 'd') array.Take(io, &FbxIO::FieldReadArrayD);
            if (!array.mBytes.empty()) arrays.push_back(std::move(array));
            if (io.FieldReadBlockBegin()) {
                CollectArrays(io, arrays);
                io.FieldReadBlockEnd();
            }
            io.FieldReadEnd();
        }
    }
}

// The arrays of a binary file.
std::vector<Array> ReadArrays(const std::string& path) {
    FbxStatus status;
    FbxIO io(FbxIO::e64Bit, status);
    io.Fbx7Support(true);
    Expect(io.ProjectOpen(path.c_str(), nullptr), "read the arrays");
    std::vector<Array> arrays;
    CollectArrays(io, arrays);
    return arrays;
}

using Packed = std::vector<std::vector<Bytef>>;

Packed Deflate(const std::vector<Array>& arrays) {
    z_stream stream{};
    deflateInit(&stream, kCompressLevel);
    std::vector<Bytef> buffer;
    Packed packed;
    for (const Array& array : arrays) {
        if (array.mBytes.size() < kCompressMinimumSize) continue;
        buffer.resize(std::max(buffer.size(), std::size_t(deflateBound(&stream, array.mBytes.size()))));
        stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(array.mBytes.data()));
        stream.avail_in = static_cast<uInt>(array.mBytes.size());
        stream.next_out = buffer.data();
        stream.avail_out = static_cast<uInt>(buffer.size());
        Expect(deflate(&stream, Z_FINISH) == Z_STREAM_END, "deflate");
        packed.emplace_back(buffer.begin(), buffer.begin() + std::ptrdiff_t(stream.total_out));
        deflateReset(&stream);
    }
    deflateEnd(&stream);
    return packed;
}

void Inflate(const Packed& packed, std::vector<Bytef>& target) {
    z_stream stream{};
    inflateInit(&stream);
    for (const std::vector<Bytef>& bytes : packed) {
        stream.next_in = const_cast<Bytef*>(bytes.data());
        stream.avail_in = static_cast<uInt>(bytes.size());
        stream.next_out = target.data();
        stream.avail_out = static_cast<uInt>(target.size());
        Expect(inflate(&stream, Z_FINISH) == Z_STREAM_END, "inflate");
        inflateReset(&stream);
    }
    inflateEnd(&stream);
}

// All numbers with a comma behind each, in the form of the file.
std::string Print(const std::vector<Array>& arrays) {
    std::string text;
    std::size_t bytes = 0;
    for (const Array& array : arrays)
        bytes += array.mBytes.size();
    text.resize(bytes * 6);
    char* out = text.data();
    char* const end = out + text.size();
    const auto print = [&](auto... arguments) {
        out = std::to_chars(out, end, arguments...).ptr;
        *out++ = ',';
    };
    for (const Array& array : arrays) {
        if (array.mType == 'l') array.ForEach<std::int64_t>([&](std::int64_t value) { print(value); });
        if (array.mType == 'i') array.ForEach<int>([&](int value) { print(value); });
        if (array.mType == 'f')
            array.ForEach<float>([&](float value) { print(value, std::chars_format::general, 7); });
        if (array.mType == 'd')
            array.ForEach<double>([&](double value) { print(value, std::chars_format::general, 15); });
    }
    text.resize(std::size_t(out - text.data()));
    return text;
}

double Parse(const std::vector<Array>& arrays, const std::string& text) {
    double sum = 0.0;
    const char* in = text.data();
    const char* const end = in + text.size();
    const auto parse = [&](auto value) {
        in = std::from_chars(in, end, value).ptr + 1;
        sum += static_cast<double>(value);
    };
    for (const Array& array : arrays) {
        if (array.mType == 'l') array.ForEach<std::int64_t>([&](std::int64_t) { parse(std::int64_t()); });
        if (array.mType == 'i') array.ForEach<int>([&](int) { parse(int()); });
        if (array.mType == 'f') array.ForEach<float>([&](float) { parse(float()); });
        if (array.mType == 'd') array.ForEach<double>([&](double) { parse(double()); });
    }
    return sum;
}

// -- Measures --

// The smallest of several measures of each job, which gives its seconds; taken in turns so that a busy
// machine slows all of them.
template <class... Jobs>
std::vector<double> BestOf(int rounds, Jobs... jobs) {
    std::vector<double> best(sizeof...(jobs), std::numeric_limits<double>::max());
    for (int round = 0; round < rounds; ++round) {
        std::size_t i = 0;
        ((best[i] = std::min(best[i], jobs()), ++i), ...);
    }
    return best;
}

double AllocatedBytes() {
    const struct mallinfo2 info = mallinfo2();
    return static_cast<double>(info.uordblks + info.hblkhd);
}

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
