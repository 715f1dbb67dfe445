// Saves and loads scenes, and does with the same arrays what their encoding alone takes: zlib, with one
// stream for all of them, for binary files, and the standard library's number conversions for ASCII files.
#pragma once

#include <zlib.h>

#include <algorithm>
#include <charconv>
#include <cstring>
#include <limits>
#include <string>
#include <vector>

#include "bench/measure.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxio.h"
#include "fbxsdk/fileio/fbxexporter.h"
#include "fbxsdk/fileio/fbximporter.h"
#include "fbxsdk/fileio/fbxiopluginregistry.h"
#include "fbxsdk/fileio/fbxiosettings.h"
#include "fbxsdk/objects/fbxmanager.h"

using namespace fbxsdk;

// What the writer uses.
inline constexpr int kCompressLevel = 1;
// Deflate and InflateApart both leave out shorter arrays, and both must use this same limit, or
// streams and arrays no longer pair up. An array of 128 doubles has exactly 1024 bytes and is
// packed; one of 127 is not.
inline constexpr std::size_t kCompressMinimumSize = 1024;

// Holds one manager and the settings made with it; callers create their scenes with mManager too,
// so no scene may be used after the Session ends. Pass it by reference, as a copy would destroy
// the same manager again.
struct Session {
    Session() : mManager(FbxManager::Create()), mSettings(FbxIOSettings::Create(mManager, "IOSRoot")) {}
    ~Session() { mManager->Destroy(); }

    // Both give the seconds that it took.
    double Save(FbxScene* scene, const std::string& path, bool binary) {
        // Looked up before the clock starts, so the search isn't part of the measured time.
        const int format = mManager->GetIOPluginRegistry()->FindWriterIDByDescription(
            binary ? "FBX binary (*.fbx)" : "FBX ascii (*.fbx)");
        return SecondsFor([&] {
            FbxExporter* exporter = FbxExporter::Create(mManager, "");
            // A failure ends the process here, so a time that is returned stands for a finished
            // save.
            Expect(exporter->Initialize(path.c_str(), format, mSettings) && exporter->Export(scene), "save");
            exporter->Destroy();
        });
    }
    // Into the scene, which is cleared before.
    double Load(FbxScene* scene, const std::string& path) {
        // Outside the timed part: repeated loads into one scene don't pay for removing what the
        // last one left.
        scene->Clear();
        return SecondsFor([&] {
            FbxImporter* importer = FbxImporter::Create(mManager, "");
            // With -1 the importer finds the format itself, so one method loads binary and ASCII
            // files.
            Expect(importer->Initialize(path.c_str(), -1, mSettings) && importer->Import(scene), "load");
            importer->Destroy();
        });
    }

    // Must stay above mSettings: members are initialized in the order of declaration, and the
    // settings need the manager.
    FbxManager* mManager;
    FbxIOSettings* mSettings;
};

// -- The encodings alone --

struct Array {
    // Tells which T to give to ForEach: 'l' is std::int64_t, 'i' int, 'f' float and 'd' double.
    char mType;
    // The values back to back without gaps, so the size is a multiple of the size of their type.
    std::vector<char> mBytes;

    // The values that a reader of the container gives.
    template <class T>
    void Take(FbxIO& io, const T* (FbxIO::*read)(int& count)) {
        int count = 0;
        const T* values = (io.*read)(count);
        // Copied, because ReadArrays returns the arrays when its reader is already gone. A count
        // of 0 leaves mBytes empty, and CollectArrays drops such an array.
        mBytes.resize(std::size_t(count) * sizeof(T));
        std::memcpy(mBytes.data(), values, mBytes.size());
    }
    template <class T, class Work>
    void ForEach(Work work) const {
        // T must be the type that Take stored: 12 bytes read as int give three calls. The memcpy
        // reads a T out of plain chars without breaking the aliasing rules.
        for (std::size_t i = 0; i < mBytes.size(); i += sizeof(T)) {
            T value;
            std::memcpy(&value, &mBytes[i], sizeof value);
            work(value);
        }
    }
};

// Walks the tree of fields depth first and appends to one list. Arrays come out grouped by field
// name within a block, which needn't be their order in the file.
inline void CollectArrays(FbxIO& io, std::vector<Array>& arrays) {
    for (int name = 0; name < io.FieldGetCount(); ++name) {
        const int records = io.FieldGetInstanceCount(io.FieldGetName(name));
        for (int record = 0; record < records && io.FieldReadBegin(name, record); ++record) {
            Array array{io.FieldReadGetType(), {}};
            if (array.mType == 'l') array.Take(io, &FbxIO::FieldReadArrayLL);
            if (array.mType == 'f') array.Take(io, &FbxIO::FieldReadArrayF);
            if (array.mType == 'i') array.Take(io, &FbxIO::FieldReadArrayI);
            if (array.mType == 'd') array.Take(io, &FbxIO::FieldReadArrayD);
            // A field of another type has taken nothing and is still empty here.
            if (!array.mBytes.empty()) arrays.push_back(std::move(array));
            // The field stays open while its block is walked; the block has to be closed before
            // the field.
            if (io.FieldReadBlockBegin()) {
                CollectArrays(io, arrays);
                io.FieldReadBlockEnd();
            }
            io.FieldReadEnd();
        }
    }
}

// The arrays of a binary file.
inline std::vector<Array> ReadArrays(const std::string& path) {
    FbxStatus status;
    FbxIO io(FbxIO::e64Bit, status);
    io.Fbx7Support(true);
    // A file that doesn't open ends the run, so an empty result means that no array was found in
    // it.
    Expect(io.ProjectOpen(path.c_str(), nullptr), "read the arrays");
    std::vector<Array> arrays;
    CollectArrays(io, arrays);
    return arrays;
}

using Packed = std::vector<std::vector<Bytef>>;

// The result holds one stream for each array that is long enough, in the order of the arrays, but
// without a trace of those left out.
inline Packed Deflate(const std::vector<Array>& arrays) {
    z_stream stream{};
    deflateInit(&stream, kCompressLevel);
    std::vector<Bytef> buffer;
    Packed packed;
    for (const Array& array : arrays) {
        if (array.mBytes.size() < kCompressMinimumSize) continue;
        // deflateBound gives the worst case, so a single call with Z_FINISH is enough. The buffer
        // never shrinks and is seldom allocated again.
        buffer.resize(std::max(buffer.size(), std::size_t(deflateBound(&stream, array.mBytes.size()))));
        stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(array.mBytes.data()));
        stream.avail_in = static_cast<uInt>(array.mBytes.size());
        stream.next_out = buffer.data();
        stream.avail_out = static_cast<uInt>(buffer.size());
        Expect(deflate(&stream, Z_FINISH) == Z_STREAM_END, "deflate");
        // total_out counts since the last reset, so it is read before deflateReset sets it back to
        // 0.
        packed.emplace_back(buffer.begin(), buffer.begin() + std::ptrdiff_t(stream.total_out));
        deflateReset(&stream);
    }
    deflateEnd(&stream);
    return packed;
}

inline void Inflate(const Packed& packed, std::vector<Bytef>& target) {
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
inline std::string Print(const std::vector<Array>& arrays) {
    std::string text;
    std::size_t bytes = 0;
    for (const Array& array : arrays)
        bytes += array.mBytes.size();
    // Six characters for each byte cover the longest numbers with their comma: an int needs 12 of
    // 24, a float such as -1.234567e-38 needs 14 of 24, a double with a three-digit exponent 23 of
    // 48.
    text.resize(bytes * 6);
    char* out = text.data();
    char* const end = out + text.size();
    // Takes a varying number of arguments, so that integers go without a format and floating-point
    // numbers with format and precision.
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

// The arrays only tell how many numbers of which type follow; their values aren't read. The text
// must come from Print with the same arrays. The sum gives the caller a result to use, so the work
// can't be optimized away.
inline double Parse(const std::vector<Array>& arrays, const std::string& text) {
    double sum = 0.0;
    const char* in = text.data();
    const char* const end = in + text.size();
    // The argument's type selects the conversion. In "12,-3," the first call reads 12, stops at
    // the comma and steps over it, which leaves the next call at the minus sign.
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
    // The first measure replaces this start value; with 0 rounds it would remain.
    std::vector<double> best(sizeof...(jobs), std::numeric_limits<double>::max());
    for (int round = 0; round < rounds; ++round) {
        // The fold runs the jobs from left to right, so best[i] belongs to job i, and a job may
        // use what an earlier one made, as a load does with the saved file. Times of 3 and 2, then
        // 2.5 and 4, give 2.5 and 2.
        std::size_t i = 0;
        ((best[i] = std::min(best[i], jobs()), ++i), ...);
    }
    return best;
}
