/*
 * Compresses arrays into zlib streams and inflates them again, handing the results to a consumer
 * or into a caller's buffer. Whole arrays go through libdeflate in one step; data that comes in
 * chunks, and very large arrays with a stride, go through zlib's streaming calls. A chunked run
 * has to be opened with its start call, fed, and closed with its end call, and a flag for each
 * direction refuses a second start meanwhile. Compressors, streams and buffers are made on first
 * use and kept for later calls, being remade when the compression level changes.
 */
#include "fbxsdk/fileio/container/fbxiofieldzlib.h"

#include <libdeflate.h>
#include <zlib.h>

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <limits>

#include "fbxsdk/base/fbxalloc.h"

namespace fbxsdk {

namespace {

constexpr std::size_t kWindowSize = 64 * 1024;
constexpr std::size_t kGatherSize = 4096;
// Items above this size are handed to zlib one by one.
constexpr std::size_t kLargestGatheredItem = 1023;

// An exception must not travel through zlib's C code, so a failed allocation becomes the null that
// zlib reports as an error of its own.
voidpf Allocate(voidpf, uInt count, uInt size) {
    try {
        return FbxMalloc(FbxAllocSize(count, size));
    } catch (const std::bad_alloc&) {
        return Z_NULL;
    }
}

void Release(voidpf, voidpf block) {
    FbxFree(block);
}

// zlib reads the allocator fields and the input fields during init, so everything else has to be
// zero beforehand.
z_stream NewStream() {
    z_stream stream{};
    stream.zalloc = Allocate;
    stream.zfree = Release;
    return stream;
}

// A buffer for compressed arrays up to this size stays for the next one.
constexpr std::size_t kLargestKeptBuffer = 1024 * 1024;

// A larger array with a stride isn't packed into a copy: zlib takes it piece by piece, slower and in no
// memory.
constexpr std::size_t kLargestPackedArray = 32 * 1024 * 1024;

// The sanitizers don't see what the libraries write, so the targets of this function and of
// FbxIOFieldZlib::DecompressBuffer, the only ones that inflate, are spans.
int InflateInto(z_stream& stream, std::span<char> target, int flush) {
    stream.next_out = reinterpret_cast<Bytef*>(target.data());
    stream.avail_out = static_cast<uInt>(target.size());
    return inflate(&stream, flush);
}

}  // namespace

int FbxFieldZlibBufferConsumer::Write(const void* data, int length) {
    if (!data || length < 0) return 0;
    // Takes what still fits and reports that count: with 100 bytes of room in all and 90 used, an
    // offer of 30 returns 10. The callers here treat a count below the offer as failure. mUsed
    // never passes the buffer's size, so the subtraction can't wrap.
    std::size_t taken = std::min(static_cast<std::size_t>(length), mBuffer.size() - mUsed);
    std::memcpy(mBuffer.data() + mUsed, data, taken);
    mUsed += taken;
    return static_cast<int>(taken);
}

struct FbxIOFieldZlib::Impl {
    Impl() : deflater(NewStream()), inflater(NewStream()) {}
    ~Impl() {
        if (deflaterLevel >= 0) deflateEnd(&deflater);
        if (inflaterMade) inflateEnd(&inflater);
    }

    // Makes or resets the inflating stream.
    bool ReadyInflater() {
        // A reset keeps the stream's memory for the next run. inflaterMade is set only by a
        // successful init, so the destructor ends only a stream that exists.
        if (inflaterMade) return inflateReset(&inflater) == Z_OK;
        inflaterMade = inflateInit(&inflater) == Z_OK;
        return inflaterMade;
    }

    std::unique_ptr<libdeflate_compressor, decltype(&libdeflate_free_compressor)> compressor{
        nullptr, libdeflate_free_compressor};
    int compressorLevel = -1;
    std::unique_ptr<libdeflate_decompressor, decltype(&libdeflate_free_decompressor)> decompressor{
        nullptr, libdeflate_free_decompressor};
    std::unique_ptr<char[]> compressed;
    std::size_t compressedSize = 0;

    z_stream deflater;
    z_stream inflater;
    // The level that the deflating stream was made with, -1 before.
    int deflaterLevel = -1;
    bool inflaterMade = false;
    bool compressing = false;
    bool inflating = false;
    // Serves both directions. Each round hands its bytes to the consumer before the next one
    // overwrites them, so a consumer must copy whatever it wants to keep.
    char window[kWindowSize];
};

FbxIOFieldZlib::FbxIOFieldZlib() = default;
FbxIOFieldZlib::~FbxIOFieldZlib() = default;

FbxIOFieldZlib::Impl& FbxIOFieldZlib::GetImpl() {
    if (!mImpl) mImpl.reset(new Impl);
    return *mImpl;
}

// A level outside 0 to 9 is ignored and the earlier one stays. A run that is already open keeps
// its level; the new one counts from the next start or whole-array call.
void FbxIOFieldZlib::CompressionLevel(int level) {
    if (level >= 0 && level <= 9) mLevel = level;
}

// True from 1024 bytes on: 256 elements of 4 bytes qualify, 255 with their 1020 bytes do not.
bool FbxIOFieldZlib::IsCompressionRecommended(int count, int size, int elementSize) {
    return static_cast<std::uint32_t>(count) * static_cast<std::uint32_t>(size) *
               static_cast<std::uint32_t>(elementSize) >
           1023;
}

bool FbxIOFieldZlib::StartCompressBuffer() {
    Impl& impl = GetImpl();
    if (impl.compressing) return false;
    // A reset would keep the old level, so the stream is ended and made anew. The level goes to -1
    // first: should the init fail, the destructor won't end the stream a second time.
    if (impl.deflaterLevel >= 0 && impl.deflaterLevel != mLevel) {
        deflateEnd(&impl.deflater);
        impl.deflaterLevel = -1;
    }
    if (impl.deflaterLevel < 0) {
        impl.deflater = NewStream();
        if (deflateInit(&impl.deflater, mLevel) != Z_OK) return false;
        impl.deflaterLevel = mLevel;
    } else if (deflateReset(&impl.deflater) != Z_OK) {
        return false;
    }
    impl.compressing = true;
    return true;
}

int FbxIOFieldZlib::Deflate(FbxIOFieldZlibConsumer& consumer, const void* data, std::size_t length,
                            bool finish) {
    Impl& impl = GetImpl();
    impl.deflater.next_in = const_cast<Bytef*>(static_cast<const Bytef*>(data));
    impl.deflater.avail_in = static_cast<uInt>(length);
    int written = 0;
    do {
        impl.deflater.next_out = reinterpret_cast<Bytef*>(impl.window);
        impl.deflater.avail_out = kWindowSize;
        if (deflate(&impl.deflater, finish ? Z_FINISH : Z_NO_FLUSH) == Z_STREAM_ERROR) return -written;
        int produced = static_cast<int>(kWindowSize - impl.deflater.avail_out);
        // The extra one keeps the result negative even if the consumer refuses the very first
        // window, which gives -1.
        if (produced && consumer.Write(impl.window, produced) != produced) return -written - 1;
        written += produced;
    } while (impl.deflater.avail_out == 0 || impl.deflater.avail_in != 0);
    return written;
}

// Returns the compressed bytes handed on during this call. That may be 0 for good input, because
// zlib holds data back until it has enough or the run is finished.
int FbxIOFieldZlib::CompressBufferChunk(FbxIOFieldZlibConsumer& consumer, const void* data, int count,
                                        int size, int stride, int elementSize) {
    if (!GetImpl().compressing || !data || count <= 0 || size <= 0 || elementSize <= 0) return 0;
    const char* item = static_cast<const char*>(data);
    std::size_t itemSize = static_cast<std::size_t>(size) * static_cast<std::size_t>(elementSize);
    if (stride == 0 || static_cast<std::size_t>(stride) == itemSize)
        return Deflate(consumer, item, itemSize * static_cast<std::size_t>(count), false);

    char gathered[kGatherSize];
    std::size_t used = 0;
    int written = 0;
    auto hand = [&](const char* from, std::size_t length) {
        int result = Deflate(consumer, from, length, false);
        if (result < 0) {
            // Failure keeps the running total as a negative number: 100 bytes written before and a
            // result of -21 give -121.
            written = -written + result;
            return false;
        }
        written += result;
        return true;
    };
    for (int i = 0; i < count; i++, item += stride) {
        if (itemSize > kLargestGatheredItem) {
            if (!hand(item, itemSize)) return written;
            continue;
        }
        // Small items are collected to spare a zlib call for each. Of 12-byte items 341 fit, 4092
        // bytes, and the next one empties the buffer first. The item size is the same throughout a
        // call, so large items never overtake gathered ones.
        if (used + itemSize > kGatherSize) {
            if (!hand(gathered, used)) return written;
            used = 0;
        }
        std::memcpy(gathered + used, item, itemSize);
        used += itemSize;
    }
    // The result needs no check, since a failure is already in the returned total.
    if (used) hand(gathered, used);
    return written;
}

int FbxIOFieldZlib::EndCompressBuffer(FbxIOFieldZlibConsumer& consumer) {
    if (!GetImpl().compressing) return 0;
    // Finishing without input drives out what zlib still holds, along with the stream's trailer.
    // The run is closed afterwards even if the consumer failed.
    int written = Deflate(consumer, nullptr, 0, true);
    EndCompressBuffer();
    return written;
}

void FbxIOFieldZlib::EndCompressBuffer() {
    // Only the flag falls; the zlib stream stays for the next start to reset.
    GetImpl().compressing = false;
}

int FbxIOFieldZlib::CompressWhole(FbxIOFieldZlibConsumer& consumer, std::span<const char> data) {
    Impl& impl = GetImpl();
    if (impl.compressorLevel != mLevel) {
        impl.compressor.reset(libdeflate_alloc_compressor(mLevel));
        // After a failed allocation the level stays at -1, so that the next call tries again.
        impl.compressorLevel = impl.compressor ? mLevel : -1;
    }
    if (!impl.compressor) return 0;
    const std::size_t room = libdeflate_zlib_compress_bound(impl.compressor.get(), data.size());
    if (impl.compressedSize < room) {
        impl.compressed.reset(new char[room]);
        impl.compressedSize = room;
    }
    const std::size_t written = libdeflate_zlib_compress(impl.compressor.get(), data.data(), data.size(),
                                                         impl.compressed.get(), impl.compressedSize);
    bool taken = written > 0 && written <= std::numeric_limits<int>::max();
    // The consumer gets at most 64 KiB at a time: 150000 bytes arrive as 65536, 65536 and 18928. A
    // short write ends the loop and the result is 0, though earlier pieces have already reached
    // the consumer.
    for (std::size_t at = 0; taken && at < written; at += kWindowSize) {
        const int part = static_cast<int>(std::min(kWindowSize, written - at));
        taken = consumer.Write(impl.compressed.get() + at, part) == part;
    }
    if (impl.compressedSize > kLargestKeptBuffer) {
        impl.compressed.reset();
        impl.compressedSize = 0;
    }
    return taken ? static_cast<int>(written) : 0;
}

int FbxIOFieldZlib::CompressBuffer(FbxIOFieldZlibConsumer& consumer, const void* data, int count, int size,
                                   int stride, int elementSize) {
    if (!data || count <= 0 || size <= 0 || elementSize <= 0 || GetImpl().compressing) return 0;
    const char* items = static_cast<const char*>(data);
    const std::size_t itemSize = static_cast<std::size_t>(size) * static_cast<std::size_t>(elementSize);
    const std::size_t total = itemSize * static_cast<std::size_t>(count);
    if (stride == 0 || static_cast<std::size_t>(stride) == itemSize)
        return CompressWhole(consumer, {items, total});
    if (total > kLargestPackedArray) {
        if (!StartCompressBuffer()) return 0;
        const int body = CompressBufferChunk(consumer, data, count, size, stride, elementSize);
        // A failed body skips the finish, so the call after it is what closes the run in that
        // case.
        const int rest = body < 0 ? body : EndCompressBuffer(consumer);
        EndCompressBuffer();
        return rest <= 0 ? rest : body + rest;
    }
    const std::unique_ptr<char[]> packed(new char[total]);
    // Closes the gaps: 12-byte items with a stride of 16 are read at 0, 16, 32 and land at 0, 12,
    // 24.
    for (char* to = packed.get(); to != packed.get() + total; to += itemSize, items += stride)
        std::memcpy(to, items, itemSize);
    return CompressWhole(consumer, {packed.get(), total});
}

bool FbxIOFieldZlib::DecompressBuffer(std::span<char> target, std::span<const char> data) {
    Impl& impl = GetImpl();
    if (!impl.decompressor) impl.decompressor.reset(libdeflate_alloc_decompressor());
    if (!impl.decompressor) return false;
    std::size_t used = 0;
    // Without a place for the number of bytes written it takes a stream only if it fills the target.
    const libdeflate_result result = libdeflate_zlib_decompress_ex(
        impl.decompressor.get(), data.data(), data.size(), target.data(), target.size(), &used, nullptr);
    // Bytes left over after the stream's end make the call fail too.
    return result == LIBDEFLATE_SUCCESS && used == data.size();
}

bool FbxIOFieldZlib::StartDecompressBuffer() {
    Impl& impl = GetImpl();
    // The flag is tested first, so that a run in progress isn't reset halfway.
    if (impl.inflating || !impl.ReadyInflater()) return false;
    impl.inflating = true;
    return true;
}

int FbxIOFieldZlib::DecompressBufferChunk(FbxIOFieldZlibConsumer& consumer, const void* data, int length,
                                          bool lastChunk) {
    Impl& impl = GetImpl();
    if (!impl.inflating || !data || length <= 0) return -1;
    impl.inflater.next_in = static_cast<Bytef*>(const_cast<void*>(data));
    impl.inflater.avail_in = static_cast<uInt>(length);
    while (true) {
        int result = InflateInto(impl.inflater, impl.window, Z_NO_FLUSH);
        int produced = static_cast<int>(kWindowSize - impl.inflater.avail_out);
        // Nothing moved: the stream wants more input than this piece has.
        bool starved = result == Z_BUF_ERROR && impl.inflater.avail_in == 0;
        if (result != Z_OK && result != Z_STREAM_END && !starved) return -1;
        if (produced && consumer.Write(impl.window, produced) != produced) return -1;
        // Counts only the bytes that belong to the stream: a piece of 1000 with 40 left over
        // returns 960.
        if (result == Z_STREAM_END) return length - static_cast<int>(impl.inflater.avail_in);
        // A piece used up before the stream's end is fine while more will follow; in the last one
        // it means that the stream is cut short.
        if (starved) return lastChunk ? -1 : length;
    }
}

void FbxIOFieldZlib::EndDecompressBuffer() {
    GetImpl().inflating = false;
}

int FbxIOFieldZlib::DecompressBuffer(FbxIOFieldZlibConsumer& consumer, const void* data, int length) {
    if (!StartDecompressBuffer()) return -1;
    int used = DecompressBufferChunk(consumer, data, length, true);
    EndDecompressBuffer();
    return used;
}

}  // namespace fbxsdk
