/*
 * Checks that compressing and inflating field data undo each other, for whole buffers and for
 * pieces. Output goes to a consumer, here a Collector, and a consumer that takes less than it is
 * offered stops the work. The whole-buffer calls stand alone, while the chunk calls need a start
 * before them and an end after them.
 */
#include "fbxsdk/fileio/container/fbxiofieldzlib.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <numeric>
#include <string>
#include <vector>

namespace fbxsdk {
namespace {

class Collector : public FbxIOFieldZlibConsumer {
public:
    int Write(const void* data, int length) override {
        // A full collector takes less than it is offered: with room for 1000 and 990 held, an
        // offer of 20 returns 10.
        int taken = std::min(length, room - static_cast<int>(bytes.size()));
        bytes.append(static_cast<const char*>(data), static_cast<std::size_t>(taken));
        return taken;
    }
    std::string bytes;
    int room = 1 << 30;
};

// Items apart from each other come out as if they were packed: in a copy, or the larger arrays piece by
// piece, small items gathered and large ones not.
TEST(FieldZlib, PacksItemsThatLieApart) {
    FbxIOFieldZlib zlib;
    std::vector<int> data(3'000'000);
    std::iota(data.begin(), data.end(), 0);
    for (int size : {1, 3, 255, 256, 1000}) {
        // Counted in ints, the gap of 7 included, while the call takes bytes, hence stride * 4.
        // Size 1 gives a stride of 8 ints or 32 bytes, and 375000 items.
        int stride = size + 7;
        int count = static_cast<int>(data.size()) / stride;
        std::vector<int> packed;
        for (int i = 0; i < count; i++)
            packed.insert(packed.end(), data.begin() + i * stride, data.begin() + i * stride + size);
        Collector out;
        int written = zlib.CompressBuffer(out, data.data(), count, size, stride * 4, 4);
        ASSERT_EQ(written, static_cast<int>(out.bytes.size()));
        std::string inflated(packed.size() * 4, '\0');
        ASSERT_TRUE(zlib.DecompressBuffer(std::span(inflated), std::span(std::as_const(out.bytes))));
        EXPECT_EQ(std::memcmp(inflated.data(), packed.data(), inflated.size()), 0) << size;
    }
}

TEST(FieldZlib, GivesUpWhenTheConsumerDoes) {
    FbxIOFieldZlib zlib;
    std::string text(200000, 'x');
    for (std::size_t i = 0; i < text.size(); i++)
        text[i] = static_cast<char>(i * i >> 7);
    Collector full;
    full.room = 1000;
    EXPECT_LE(zlib.CompressBuffer(full, text.data(), 200000, 1, 0, 1), 0);
    Collector out;
    ASSERT_GT(zlib.CompressBuffer(out, text.data(), 200000, 1, 0, 1), 0);

    // One byte short of the 200000, so the inflated text cannot fit.
    std::string target(199999, '\0');
    FbxFieldZlibBufferConsumer small(target);
    int length = static_cast<int>(out.bytes.size());
    EXPECT_EQ(zlib.DecompressBuffer(small, out.bytes.data(), length), -1);
    Collector all;
    // The result counts the compressed bytes used, so the four behind the end of the stream are
    // not in it.
    EXPECT_EQ(zlib.DecompressBuffer(all, (out.bytes + "more").data(), length + 4), length);
    EXPECT_EQ(all.bytes, text);
    // Without its last byte the stream is incomplete, which is an error and not a shorter result.
    EXPECT_EQ(zlib.DecompressBuffer(all, out.bytes.data(), length - 1), -1);
}

TEST(FieldZlib, InflatesPieceByPiece) {
    FbxIOFieldZlib zlib;
    Collector packed, out;
    std::string text = "a text that is written in pieces, a text that is read in pieces";
    ASSERT_TRUE(zlib.StartCompressBuffer());
    EXPECT_FALSE(zlib.StartCompressBuffer());
    // A chunk may yield 0 because zlib holds input back; the end call has to deliver the rest.
    for (char& character : text)
        EXPECT_GE(zlib.CompressBufferChunk(packed, &character, 1, 1, 0, 1), 0);
    EXPECT_GT(zlib.EndCompressBuffer(packed), 0);
    ASSERT_TRUE(zlib.StartDecompressBuffer());
    EXPECT_FALSE(zlib.StartDecompressBuffer());
    for (std::size_t i = 0; i < packed.bytes.size(); i++)
        EXPECT_EQ(zlib.DecompressBufferChunk(out, &packed.bytes[i], 1, i + 1 == packed.bytes.size()), 1);
    zlib.EndDecompressBuffer();
    EXPECT_EQ(out.bytes, text);
}

}  // namespace
}  // namespace fbxsdk
