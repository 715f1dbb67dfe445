// Vertex caches of all formats, opened, questioned and read as a scene's cache object does it.
#include <cstdlib>
#include <string>

#include "fbxsdk/base/storedbytes.h"
#include "fbxsdk/objects/fbxmanager.h"
#include "fbxsdk/rigging/fbxcache.h"
#include "fuzz/targets.h"
#include "tests/support/tempfolder.h"

namespace fbxsdk {

namespace {

// Reads a channel at some times, in both ways, and looks at both ends of what comes.
void ReadChannel(FbxCache& cache, int channel) {
    FbxTime start, stop, next;
    cache.GetAnimationRange(channel, start, stop);
    cache.GetNextTimeWithData(start, next, channel);
    // Each end is halved before the addition, so that two far-off times can't overflow the sum.
    // Ticks 5 and 9 give 2 + 4 = 6.
    const FbxTime middle((start.Get() >> 1) + (stop.Get() >> 1));
    for (FbxTime time : {start, middle, stop, FbxTime(0)}) {
        float* values = nullptr;
        unsigned count = 0;
        // An empty answer is skipped as well: count is unsigned, and count - 1 would wrap to its
        // largest value.
        if (!cache.Read(&values, count, time, static_cast<unsigned>(channel)) || count == 0) continue;
        // volatile makes the compiler carry out both loads, so that a wrong pointer or count shows
        // as a bad access.
        [[maybe_unused]] volatile float end = values[0];
        end = values[count - 1];
        double converted[64];
        // The second way fills a buffer of fixed size. A count of 64 floats asks for 64 / 3 = 21
        // points, which at three coordinates each take 63 of the 64 doubles.
        if (count <= 64) cache.Read(channel, time, converted, count / 3);
    }
}

void AskAll(FbxCache& cache) {
    FbxString text, other;
    cache.GetSamplingFrameRate();
    cache.GetCacheTimePerFrame();
    cache.GetSampleCount();
    cache.GetPointCount();
    cache.GetFrameStartOffset();
    const int files = cache.GetCacheDataFileCount();
    // With no files this asks for index -1, so an index out of range is tried as well.
    cache.GetCacheDataFileName(files - 1, text, other);
    // The limit keeps a file that declares a huge number of channels from using up the run.
    for (int channel = 0; channel < std::min(cache.GetChannelCount(), 50); ++channel) {
        FbxCache::EMCDataType type;
        FbxCache::EMCSamplingType sampling;
        FbxTime time;
        unsigned count;
        cache.GetChannelName(channel, text);
        cache.GetChannelIndex(text.Buffer());
        cache.GetChannelDataType(channel, type);
        cache.GetChannelInterpretation(channel, text);
        cache.GetChannelSamplingType(channel, sampling);
        cache.GetChannelSamplingRate(channel, time);
        cache.GetChannelSampleCount(channel, count);
        // Asks for the last entry, which is index -1 in a channel without data. The time then
        // serves for the point count.
        cache.GetDataTime(channel, cache.GetDataCount(channel) - 1, time);
        cache.GetChannelPointCount(channel, time, count);
        ReadChannel(cache, channel);
    }
}

// The answer is always empty, which the entry point takes as no fault: only a crash or a
// sanitizer's report can tell of one. The folder must outlive the call, as the file is opened
// there by its path.
std::string ReadWithCacheObject(const TempFolder& folder, const char* name, FbxCache::EFileFormat format) {
    FbxManager* manager = FbxManager::Create();
    FbxCache* cache = FbxCache::Create(manager, "cache");
    cache->SetCacheFileFormat(format);
    cache->SetCacheFileName(name, (folder / name).c_str());
    if (cache->OpenFileForRead()) {
        // An archive's channels are there for whoever knows their names.
        if (format == FbxCache::eAlembic)
            for (const char* channel :
                 {"/body/mesh[P]", "/body/mesh[.selfBnds]", "/mesh[P]", "/mesh[N]", "/sound[P]"})
                if (const int index = cache->GetChannelIndex(channel); index >= 0) ReadChannel(*cache, index);
        AskAll(*cache);
        cache->CloseFile();
    }
    manager->Destroy();
    return {};
}

}  // namespace

// The first null byte splits the input: "ab\0cd" puts "ab" inside the description's root element
// and "cd" into the data files. Without one, end is the input's size, and the second std::min
// keeps substr from throwing, so the data are empty.
std::string ReadDescribedCache(std::string_view input) {
    const TempFolder folder;
    const std::size_t end = std::min(input.find('\0'), input.size());
    const std::string root(kCacheRoot), inside(input.substr(0, end));
    folder.Write("c.xml", "<" + root + ">" + inside + "</" + root + ">");
    const std::string data(input.substr(std::min(end + 1, input.size())));
    // The same bytes lie under each name, so that a description can lead to one file or to one per
    // frame.
    for (const char* name : {"c.mc", "c.mcx", "cFrame0.mc", "cFrame1.mc"})
        folder.Write(name, data);
    return ReadWithCacheObject(folder, "c.xml", FbxCache::eDescribedCache);
}

std::string ReadPointCache(std::string_view input) {
    const TempFolder folder;
    folder.Write("p.pc2", std::string(input));
    return ReadWithCacheObject(folder, "p.pc2", FbxCache::ePointCache2);
}

std::string ReadArchive(std::string_view input) {
    const TempFolder folder;
    folder.Write("a.abc", std::string(input));
    return ReadWithCacheObject(folder, "a.abc", FbxCache::eAlembic);
}

}  // namespace fbxsdk
