// Point-cache files: the positions of a fixed number of points at evenly spaced samples, one after the other
// behind a header of 32 bytes, little-endian throughout. An object serves one file, on one thread.
#pragma once

#include <cstdio>

namespace fbxsdk {

class awPointCache2IO {
public:
    enum openMode { kReadMode, kWriteMode };

    awPointCache2IO() = default;
    awPointCache2IO(const awPointCache2IO&) = delete;
    awPointCache2IO& operator=(const awPointCache2IO&) = delete;
    virtual ~awPointCache2IO() { endWriteData(); }

    // Reading also checks the header: version 1, at least one point and one sample, a rate above 0.
    bool initialize(const char* path, openMode mode);
    static constexpr int headerSize() { return 32; }

    // Whether all of a sample lies in the file: ask before you take memory for it.
    bool HasSample(int index) const;
    // Three numbers for each point. A wrong count is corrected, and the read fails.
    bool readSample(unsigned index, float* buffer, unsigned& pointCount);

    bool beginWriteData(int points, int samples, float start, float rate);
    // Takes the samples in their order. After one that found no room the file takes no others.
    bool writeSample(int index, const float* buffer);
    // False when anything that was written is lost.
    bool endWriteData();

    std::FILE* file = nullptr;
    int fileVersion = 0;
    int numPoints = 0;
    float startFrame = 0;  // of the first sample
    float sampleRate = 0;  // frames from one sample to the next
    int numSamples = 0;
    int nextSample = 0;  // while writing
    bool failed = false;
};

}  // namespace fbxsdk
