// Reads and writes long vertex caches and compares the time with plain file calls on the same arrays. Each
// figure is the best of several rounds in one run. Answers 1 when a limit is missed.
#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <functional>
#include <numeric>
#include <random>
#include <span>
#include <string>
#include <vector>

#include "bench/measure.h"
#include "bench/memory.h"
#include "cache/ogawa/schemas.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/fbxexporter.h"
#include "fbxsdk/fileio/fbximporter.h"
#include "fbxsdk/fileio/fbxiosettings.h"
#include "fbxsdk/objects/fbxmanager.h"
#include "fbxsdk/rigging/fbxcache.h"
#include "fbxsdk/rigging/fbxvertexcachedeformer.h"
#include "tests/support/bytesread.h"

using namespace fbxsdk;

namespace {

// One sample is 100,000 points of three floats, 1,200,000 bytes, so a cache of all 200 samples
// holds 240 MB of numbers.
constexpr unsigned kSamples = 200, kPoints = 100000;
// Three floats of four bytes to a point. It is a double because it serves as a divisor in the
// reported ratios.
constexpr double kSampleBytes = kPoints * 12.0;
constexpr int kRounds = 5;
// Every file of this program goes here; main creates the folder before the first writer runs and
// removes it with all its contents at the end.
const std::string kFolder = std::filesystem::temp_directory_path() / "tarnweld-caches";

// The factor is 64 bits wide because the products outgrow 32 bits: sample 19,999 of the growth
// test lies at 94,075,296,000 ticks.
FbxTime TimeOf(unsigned sample) {
    return FbxTime(std::int64_t{4704000} * sample);
}

// One cache object with a manager of its own. Ending the manager ends the cache too, so mCache
// must not be used after this object is gone, and the object must not be copied, or two
// destructors would end the same manager.
struct Cache {
    Cache(FbxCache::EFileFormat format, const char* name)
        : mManager(FbxManager::Create()), mCache(FbxCache::Create(mManager, "")) {
        // Format and path are both set here, before a caller opens the file. The path goes in as
        // the second, absolute name, and the relative one stays empty.
        mCache->SetCacheFileFormat(format);
        mCache->SetCacheFileName("", (kFolder + "/" + name).c_str());
    }
    ~Cache() { mManager->Destroy(); }
    FbxCache* operator->() { return mCache; }

    // Members are initialised in the order of their declaration, and mCache is created from
    // mManager, so this one has to stay first.
    FbxManager* mManager;
    FbxCache* mCache;
};

// Runs the work five times and keeps the shortest time, since disturbances can only lengthen a
// run. The work must therefore leave things so that it can start again, for instance by closing
// what it opened.
double Best(const std::function<void()>& work) {
    double best = 1e9;
    for (int round = 0; round < kRounds; ++round)
        best = std::min(best, SecondsFor(work));
    return best;
}

// Writes the same array as every sample, so that only the cache's own work is timed. Count may be
// less than the array holds: the growth test passes 100 and so uses the first 300 floats.
void WriteDescribed(const std::vector<float>& points, const char* name, unsigned samples, unsigned count) {
    Cache cache(FbxCache::eDescribedCache, name);
    Expect(cache->OpenFileForWrite(FbxCache::eMCOneFile, 30, "mesh", FbxCache::eMCX,
                                   FbxCache::eFloatVectorArray),
           "create");
    for (unsigned i = 0; i < samples; ++i) {
        FbxTime time = TimeOf(i);
        // Write takes a pointer to floats that are not const, hence the cast.
        Expect(cache->Write(0, time, const_cast<float*>(points.data()), count), "write");
    }
    // The close is part of the timed work, so whatever the cache puts off until then counts as
    // well.
    Expect(cache->CloseFile(), "close");
}

// This format is written by sample number instead of time, and its Write takes doubles, which is
// why main keeps a widened copy of the points.
void WritePoints(const std::vector<double>& points) {
    Cache cache(FbxCache::ePointCache2, "points.pc2");
    Expect(cache->OpenFileForWrite(0.0, 30, kSamples, kPoints), "create");
    for (unsigned i = 0; i < kSamples; ++i)
        Expect(cache->Write(i, const_cast<double*>(points.data())), "write");
    Expect(cache->CloseFile(), "close");
}

// Reads one channel at the times of the given samples, in the given order, so the same function
// serves for reading in order, at random and for a single sample. Read hands back a pointer and a
// count; the numbers themselves are not looked at. A read that succeeds with no points counts as a
// failure.
void ReadAll(FbxCache* cache, const std::vector<unsigned>& order, unsigned channel = 0) {
    for (const unsigned i : order) {
        float* values;
        unsigned count;
        Expect(cache->Read(&values, count, TimeOf(i), channel) && count > 0, "read");
    }
}

// Bytes as they lie in an archive.
template <class... Values>
std::string Raw(const Values&... values) {
    // Values are joined without padding, in the machine's byte order, and each takes the size of
    // its type. Callers thus choose widths by casts and suffixes: a std::uint32_t, a double, 1u
    // and 0.0 make 4 + 8 + 4 + 8 = 24 bytes.
    std::string bytes;
    (bytes.append(reinterpret_cast<const char*>(&values), sizeof values), ...);
    return bytes;
}

// An archive with meshes side by side that share their points, which change in every sample.
void WriteArchive(const char* name, unsigned meshes, std::uint16_t sampleCount,
                  std::span<const float> points) {
    std::ofstream file(kFolder + "/" + name, std::ios::binary);
    // The position at which the next byte lands. Parts refer to each other by position, so
    // whatever a group lists must be written before the group.
    std::uint64_t end = 0;
    const auto put = [&](const void* bytes, std::uint64_t size) {
        file.write(static_cast<const char*>(bytes), static_cast<std::streamsize>(size));
        end += size;
    };
    // The top bit of an entry tells data from a group. Alone, without a position, it stands for
    // empty data.
    constexpr std::uint64_t kData = std::uint64_t{1} << 63;
    // The size in front covers the given bytes and `more` bytes that the caller must put right
    // afterwards, which saves copying the points into a string. For 100,000 points it is 16 +
    // 1,200,000 = 1,200,016.
    const auto data = [&](const std::string& bytes, std::uint64_t more = 0) {
        const std::uint64_t position = end, size = bytes.size() + more;
        put(&size, sizeof size);
        put(bytes.data(), bytes.size());
        return position | kData;
    };
    const auto group = [&](const std::vector<std::uint64_t>& entries) {
        // The position is taken before put moves the end. A group is a count and then one
        // eight-byte entry for each child, so six children take 56 bytes.
        const std::uint64_t position = end, count = entries.size();
        put(&count, sizeof count);
        put(entries.data(), count * sizeof count);
        return position;
    };

    // The literal shows fifteen bytes and its closing zero is the sixteenth. The last eight hold
    // the place of the root's position, which is filled in at the end.
    put("Ogawa\xFF\0\1\0\0\0\0\0\0\0", 16);
    std::vector<std::uint64_t> samples;
    for (unsigned i = 0; i < sampleCount; ++i) {
        // A checksum, the numbers, and no dimensions.
        samples.push_back(data(std::string(16, '\0'), points.size() * 4));
        // These bytes belong to the data begun just above, whose size already counts them, so
        // nothing may be written in between.
        put(points.data(), points.size() * 4);
        samples.push_back(kData);
    }
    // Shifts bind tighter than the bars, so each part lands in bits of its own; 3 << 12, for
    // example, adds 12,288.
    constexpr std::uint32_t kVectors = 2 | 1 << 2 | ogawa::kFloat32POD << 4 | 3 << 12;
    const std::uint64_t positions = group(samples);
    // The tree is built from the inside out. A braced list is evaluated from left to right, so the
    // header data is in the file before the group that lists it. The std::uint16_t of 1 is the
    // length of "P", as '\5' below is that of ".geom".
    const std::uint64_t geometry =
        group({positions, data(Raw(kVectors, sampleCount, std::uint16_t{1}) + "P")});
    const std::uint64_t properties = group({geometry, data(Raw(0u, '\5') + ".geom")});
    const std::uint64_t mesh = group({properties, kData});
    const std::string schema = "schema=" + std::string(ogawa::IPolyMesh::kTitle);
    std::vector<std::uint64_t> children = {0};
    std::string headers;
    for (unsigned i = 0; i < meshes; ++i) {
        const std::string title = "mesh" + std::to_string(i);
        // Every mesh is the same group, so more meshes add only an entry and a header each, while
        // the points are stored once.
        children.push_back(mesh);
        headers += Raw(static_cast<std::uint32_t>(title.size())) + title +
                   Raw('\xFF', static_cast<std::uint32_t>(schema.size())) + schema;
    }
    children.push_back(data(headers + std::string(32, '\0')));
    const std::uint64_t top = group(children);
    // Six entries, written in this order before the group itself. The last but one gives the
    // times: the number of samples, a spacing of 1/30 s and a single start time of 0.
    const std::uint64_t root = group({data(Raw(0)), data(Raw(10000)), top, kData,
                                      data(Raw(std::uint32_t{sampleCount}, 1.0 / 30, 1u, 0.0)), kData});
    // The root's position is known only now, so it goes into the eight bytes left free at the
    // start.
    file.seekp(8);
    put(&root, sizeof root);
    // A failed write leaves its mark on the stream, so this one check also covers the writes
    // before it.
    Expect(file.good(), "write the archive");
}

// The same arrays with plain calls; `turns` as files with big-endian numbers need it.
void ReadPlainly(const std::string& path, std::vector<std::uint32_t>& buffer, bool turns) {
    // Skips 32 bytes and then takes 200 blocks of the buffer's size, so the file must hold at
    // least 240,000,032 bytes. A shorter file, or one that did not open, shows up as a wrong
    // result of pread.
    const int file = ::open(path.c_str(), O_RDONLY);
    const std::size_t size = buffer.size() * 4;
    for (unsigned i = 0; i < kSamples; ++i) {
        Expect(::pread(file, buffer.data(), size, static_cast<off_t>(32 + i * size)) ==
                   static_cast<ssize_t>(size),
               "pread");
        // Turned in place, which is fine for repeated rounds because the next pread fills the
        // buffer anew.
        if (turns)
            for (std::uint32_t& number : buffer)
                number = __builtin_bswap32(number);
    }
    ::close(file);
}

// The yardstick for both write figures: copy, turn and write each sample, as a file with
// big-endian numbers needs it.
void WritePlainly(const std::vector<float>& points) {
    std::vector<std::uint32_t> turned(points.size());
    const int file = ::open((kFolder + "/plain").c_str(), O_CREAT | O_TRUNC | O_WRONLY, 0600);
    for (unsigned i = 0; i < kSamples; ++i) {
        // Copies the bits; assigning the floats to integers would convert their values instead. It
        // also leaves the caller's array as it was.
        std::memcpy(turned.data(), points.data(), points.size() * 4);
        for (std::uint32_t& number : turned)
            number = __builtin_bswap32(number);
        Expect(::write(file, turned.data(), turned.size() * 4) == static_cast<ssize_t>(turned.size() * 4),
               "plain write");
    }
    ::close(file);
}

void MeasureReading(const char* name, FbxCache::EFileFormat format, const char* fileName,
                    const std::string& path, bool turns) {
    Cache cache(format, fileName);
    std::vector<unsigned> order(kSamples);
    std::iota(order.begin(), order.end(), 0);
    // Only archives number their channels when somebody asks for them.
    const auto open = [&] {
        Expect(cache->OpenFileForRead(), "open");
        // An archive's channel must be looked up before the first read. There is one mesh in the
        // file, so its channel has to be 0.
        if (format == FbxCache::eAlembic) Expect(cache->GetChannelIndex("/mesh0[P]") == 0, "find the mesh");
    };
    // This pass comes before the buffer of 1.2 MB is made, so that buffer cannot count as the
    // cache's memory. Opening is inside, so what the cache builds then does count.
    const double growth = PeakGrowth([&] {
        open();
        ReadAll(cache.mCache, order);
    });
    cache->CloseFile();

    std::vector<std::uint32_t> buffer(kPoints * 3);
    open();
    const double plain = Best([&] { ReadPlainly(path, buffer, turns); });
    const double inOrder = Best([&] { ReadAll(cache.mCache, order); });
    // A fixed seed gives the same order for all five rounds. The order stays mixed from here on.
    std::shuffle(order.begin(), order.end(), std::mt19937(1));
    const double mixed = Best([&] { ReadAll(cache.mCache, order); });
    cache->CloseFile();
    Report((std::string(name) + ": read / pread").c_str(), inOrder / plain, "x", 1.4);
    Report((std::string(name) + ": random order / in order").c_str(), mixed / inOrder, "x", 1.3);

    // Taken before the file is opened, so what opening reads counts too. The limit of 2 allows
    // that and the rest no more than one further sample.
    const std::uint64_t before = CountReadBytes();
    open();
    // The last sample is the telling one: a reader that went through all samples before it would
    // come to about 200 instead of 1.
    ReadAll(cache.mCache, {kSamples - 1});
    Report((std::string(name) + ": bytes for the last sample / one sample").c_str(),
           static_cast<double>(CountReadBytes() - before) / kSampleBytes, "x", 2);
    Report((std::string(name) + ": memory while reading / one sample").c_str(), growth / kSampleBytes, "x",
           1.3);
    cache->CloseFile();
}

void MeasureGrowth(const std::vector<float>& points) {
    double seconds[2];
    for (const unsigned samples : {10000u, 20000u}) {
        WriteDescribed(points, "many.xml", samples, 100);
        Cache cache(FbxCache::eDescribedCache, "many.xml");
        std::vector<unsigned> order(samples);
        std::iota(order.begin(), order.end(), 0);
        // The division gives the place: 10,000 / 20,000 is 0 and 20,000 / 20,000 is 1. Opening and
        // closing are timed as well, since their cost may also grow with the samples.
        seconds[samples / 20000] = Best([&] {
            Expect(cache->OpenFileForRead(), "open");
            ReadAll(cache.mCache, order);
            cache->CloseFile();
        });
    }
    // Steady cost per sample gives 2, and cost that grows with the square gives 4.
    Report("20,000 samples of 100 points / 10,000", seconds[1] / seconds[0], "x", 2.3);

    for (const unsigned meshes : {10000u, 40000u}) {
        // Two samples of a single point leave almost nothing to read, so the time goes into
        // headers and the search for channels.
        WriteArchive("many.abc", meshes, 2, std::span(points).first(3));
        Cache cache(FbxCache::eAlembic, "many.abc");
        seconds[meshes / 40000] = Best([&] {
            Expect(cache->OpenFileForRead(), "open");
            for (unsigned i = 0; i < meshes; ++i) {
                const int channel = cache->GetChannelIndex(("/mesh" + std::to_string(i) + "[P]").c_str());
                ReadAll(cache.mCache, {1}, static_cast<unsigned>(channel));
            }
            cache->CloseFile();
        });
    }
    // Four times the meshes would ideally take 4 times as long; growth with the square would take
    // 16 times and miss the limit.
    Report("archive: 40,000 meshes / 10,000", seconds[1] / seconds[0], "x", 10);
}

// A scene with this many deformers, each on a channel of its own of one cache, comes in with and without the
// cache.
void MeasureImport() {
    constexpr int kDeformers = 2000;
    const std::string scenePath = kFolder + "/scene.fbx", cachePath = kFolder + "/many.xml";
    {
        Cache cache(FbxCache::eDescribedCache, "many.xml");
        // Opening already makes the first channel, named "0", so the loop below starts at 1. Names
        // and numbers of channels then agree, which the deformers further down rely on.
        Expect(cache->OpenFileForWrite(FbxCache::eMCOneFile, 30, "0", FbxCache::eMCX,
                                       FbxCache::eFloatVectorArray),
               "create");
        unsigned channel = 0;
        for (int i = 1; i < kDeformers; ++i)
            Expect(cache->AddChannel(std::to_string(i).c_str(), FbxCache::eFloatVectorArray, "positions",
                                     channel),
                   "add a channel");
        float point[3]{};
        // Times that no frame rate has.
        for (const int ticks : {0, 4704000, 13000000}) {
            // The steps are uneven, 4,704,000 and then 8,296,000 ticks, so the times have to be
            // kept one by one.
            FbxTime time(ticks);
            // All 2,000 channels get their value for this time between the begin and the end.
            Expect(cache->BeginWriteAt(time), "begin");
            for (int i = 0; i < kDeformers; ++i)
                Expect(cache->Write(i, time, point, 1), "write");
            Expect(cache->EndWriteAt(), "end");
        }
        Expect(cache->CloseFile(), "close");
    }
    FbxManager* manager = FbxManager::Create();
    manager->SetIOSettings(FbxIOSettings::Create(manager, ""));
    FbxScene* scene = FbxScene::Create(manager, "");
    for (int i = 0; i < kDeformers; ++i) {
        // Each deformer has a cache object of its own, but all of them name the same file, so an
        // import meets that file 2,000 times.
        FbxCache* cache = FbxCache::Create(scene, "");
        cache->SetCacheFileFormat(FbxCache::eDescribedCache);
        cache->SetCacheFileName("many.xml", cachePath.c_str());
        FbxVertexCacheDeformer* deformer = FbxVertexCacheDeformer::Create(scene, "");
        deformer->ChannelName.Set(std::to_string(i).c_str());
        deformer->SetCache(cache);
    }
    FbxExporter* exporter = FbxExporter::Create(manager, "");
    Expect(exporter->Initialize(scenePath.c_str(), -1, manager->GetIOSettings()) && exporter->Export(scene),
           "export");
    const auto import = [&] {
        FbxImporter* importer = FbxImporter::Create(manager, "");
        Expect(
            importer->Initialize(scenePath.c_str(), -1, manager->GetIOSettings()) && importer->Import(scene),
            "import");
        importer->Destroy();
    };
    // Must run while the cache file is still there; the second measurement, inside the Report
    // call, needs it gone. Swapping these steps would compare two equal imports.
    const double with = Best(import);
    std::filesystem::remove(cachePath);
    Report("import of 2,000 deformers / without cache", with / Best(import), "x", 2.0);
    manager->Destroy();
}

}  // namespace

int main() {
    std::filesystem::create_directories(kFolder);
    std::vector<float> points(kPoints * 3);
    // The values run from 0.5 to 299,999.5, all of which a float holds exactly.
    std::iota(points.begin(), points.end(), 0.5f);
    const std::vector<double> wide(points.begin(), points.end());

    const double plainly = Best([&] { WritePlainly(points); });
    Report("described: write / plain write",
           Best([&] { WriteDescribed(points, "described.xml", kSamples, kPoints); }) / plainly, "x", 1.5);
    Report("point cache: write / plain write", Best([&] { WritePoints(wide); }) / plainly, "x", 1.5);
    // Together with the timed writes above, this leaves the three files that the reading
    // measurements open, so those have to come later.
    WriteArchive("points.abc", 1, kSamples, points);
    MeasureReading("described", FbxCache::eDescribedCache, "described.xml", kFolder + "/described.mcx", true);
    MeasureReading("point cache", FbxCache::ePointCache2, "points.pc2", kFolder + "/points.pc2", false);
    MeasureReading("archive", FbxCache::eAlembic, "points.abc", kFolder + "/points.abc", false);
    MeasureGrowth(points);
    MeasureImport();
    std::filesystem::remove_all(kFolder);
    return gAllMet ? 0 : 1;
}
