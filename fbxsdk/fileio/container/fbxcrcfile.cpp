/*
 * Computes a CRC over the whole file through the link's own Seek and Read. Closing after writing
 * appends the complement of that register, and checking runs over content and checksum together
 * and compares the result with one constant.
 */
#include "fbxsdk/fileio/container/fbxcrcfile.h"

#include <array>

namespace fbxsdk {

namespace {

// The register after a file that ends with its own complemented checksum.
constexpr std::uint32_t kResidue = 0xC704DD7B;

// Works from the highest bit down; entry 1, for example, is 0x04C11DB7 itself.
constexpr std::array<std::uint32_t, 256> MakeTable() {
    std::array<std::uint32_t, 256> table{};
    for (std::uint32_t i = 0; i < 256; i++) {
        std::uint32_t value = i << 24;
        for (int bit = 0; bit < 8; bit++)
            value = (value << 1) ^ (value & 0x80000000 ? 0x04C11DB7 : 0);
        table[i] = value;
    }
    return table;
}

constexpr std::array<std::uint32_t, 256> kTable = MakeTable();

}  // namespace

// The file must be readable even while it is being written, since Close reads back what was
// written.
std::uint32_t FbxCRCFile::ReadCrc() {
    std::int64_t position = Tell();
    Seek(0);
    std::uint32_t crc = 0xFFFFFFFF;
    unsigned char buffer[16384];
    while (std::size_t got = Read(buffer, sizeof buffer))
        for (std::size_t i = 0; i < got; i++)
            crc = (crc << 8) ^ kTable[(crc >> 24) ^ buffer[i]];
    Seek(position);
    return crc;
}

bool FbxCRCFile::Close() {
    bool written = true;
    if (mState == eWriting) {
        std::uint32_t crc = ~ReadCrc();
        unsigned char bytes[4];
        for (int i = 0; i < 4; i++)
            bytes[i] = static_cast<unsigned char>(crc >> (24 - 8 * i));
        // ReadCrc went back to where the writer stood, which needn't be the end.
        Seek(0, FbxFile::eEnd);
        written = Write(bytes, sizeof bytes) == sizeof bytes;
    }
    // The base closes first in this expression, so a failed write can't keep the file open.
    return FbxChainedFile::Close() && written;
}

bool FbxCRCFile::CheckCrc() {
    return mState == eReading && ReadCrc() == kResidue;
}

}  // namespace fbxsdk
