/*
 * Writes records whose headers hold numbers that are known only later. BeginRecord puts zeros in
 * their place, each value written adds to the counts in mLevels.back(), and CompleteLastRecord
 * patches the header once the next record of the list begins or CloseList is called. mLevels holds
 * one entry for each open list, so a parent's counts wait untouched while its children are
 * written. Compressed arrays pass through mRecent, which saves compressing the same bytes again.
 */
#include "fbxsdk/fileio/container/fbxiobinarywriter.h"

#include <algorithm>
#include <cstring>
#include <limits>

namespace fbxsdk {

namespace {

// Hands compressed bytes to the output, and a copy to `copy` when it isn't null.
class FbxIOFieldZlibFileConsumer : public FbxIOFieldZlibConsumer {
public:
    FbxIOFieldZlibFileConsumer(FbxIOOutput& output, std::vector<char>* copy) : mOutput(output), mCopy(copy) {}

    int Write(const void* data, int length) override {
        const char* from = static_cast<const char*>(data);
        mOutput.Write(from, static_cast<std::size_t>(length));
        if (mCopy) mCopy->insert(mCopy->end(), from, from + length);
        return length;
    }

private:
    FbxIOOutput& mOutput;
    std::vector<char>* mCopy;
};

// The code and a 32-bit length.
constexpr std::size_t kTextHead = 5;

// Takes kTextHead bytes more than the text.
void EncodeText(std::string_view text, char* to) {
    *to = 'S';
    to = StoreNumber(to + 1, static_cast<std::uint32_t>(text.size()));
    // A text of the form class::name is stored as name, 0, 1, class.
    const std::size_t split = text.find("::");
    if (split == std::string_view::npos) {
        std::memcpy(to, text.data(), text.size());
        return;
    }
    // Only the first "::" splits. "Model::Cube" becomes "Cube", 0, 1, "Model": the two separator
    // bytes replace the two colons, so the length of 11 stored above still holds.
    const std::string_view name = text.substr(split + 2);
    std::memcpy(to, name.data(), name.size());
    to += name.size();
    *to++ = 0;
    *to++ = 1;
    std::memcpy(to, text.data(), split);
}

}  // namespace

// Encodes the texts one behind the other in advance, so that WriteTexts can copy them all at once.
FbxIOTexts::FbxIOTexts(std::initializer_list<const char*> texts) : mTexts(texts.begin(), texts.end()) {
    for (const std::string& text : mTexts) {
        const std::size_t start = mBytes.size();
        mBytes.resize(start + kTextHead + text.size());
        EncodeText(text, &mBytes[start]);
    }
}

char* FbxIOBinaryWriter::StoreHeaderNumber(char* to, std::uint64_t value) {
    if (mWide) return StoreNumber(to, value);
    // An earlier error is kept. The number is stored cut to 32 bits even so, which keeps the
    // header's size as it was reserved.
    if (value > std::numeric_limits<std::uint32_t>::max() && !mStatus.Error())
        mStatus.SetCode(FbxStatus::eUnknownError, "The file is too large for its version");
    return StoreNumber(to, static_cast<std::uint32_t>(value));
}

void FbxIOBinaryWriter::CompleteLastRecord() {
    const Level& level = mLevels.back();
    if (level.record < 0) return;
    char header[24];
    // The end is a position in the output, not a length. Lists within the record are closed by
    // now, so it lies behind all of its children.
    char* end = StoreHeaderNumber(header, static_cast<std::uint64_t>(mOutput.Tell()));
    end = StoreHeaderNumber(end, level.valueCount);
    end = StoreHeaderNumber(end, level.valueSize);
    mOutput.Patch(level.record, header, static_cast<std::size_t>(end - header));
}

void FbxIOBinaryWriter::BeginRecord(std::string_view name) {
    // Quotes belong to the ASCII form only. A lone quote gives an empty name.
    if (name.starts_with('"')) name = name.size() < 2 ? std::string_view() : name.substr(1, name.size() - 2);
    // The length has a single byte in the header. The check comes first, so a refused name changes
    // neither the output nor mLevels.
    if (name.size() > 255) {
        mStatus.SetCode(FbxStatus::eUnknownError, "The name of a record is too long");
        return;
    }
    // Must run before mLevels.back() is replaced, as it still needs the position and counts of the
    // record before.
    CompleteLastRecord();
    mLevels.back() = {mOutput.Tell(), 0, 0};
    // The numbers follow when the record is complete.
    const std::size_t numbers = mWide ? 24 : 12;
    // With narrow headers a name of 7 characters takes 12 + 1 + 7 = 20 bytes; 280 is the most
    // there can be.
    char* header = mOutput.Reserve(numbers + 1 + name.size());
    std::memset(header, 0, numbers);
    header[numbers] = static_cast<char>(name.size());
    std::memcpy(header + numbers + 1, name.data(), name.size());
    mOutput.Commit(numbers + 1 + name.size());
}

void FbxIOBinaryWriter::CloseList() {
    CompleteLastRecord();
    // The null record is a header of zeros with an empty name: three numbers and the length byte.
    // It comes after the last child is completed, so that child's end doesn't cover it, while the
    // parent's will.
    mOutput.Fill('\0', mWide ? 25 : 13);
    if (mLevels.size() > 1)
        mLevels.pop_back();
    else
        mLevels.back() = Level();
}

void FbxIOBinaryWriter::WriteText(std::string_view text) {
    const std::size_t size = kTextHead + text.size();
    CountValue(size);
    // Longer texts are encoded in a buffer of their own, as Reserve is used here only up to its
    // limit.
    if (size <= FbxIOOutput::kReserveLimit) {
        EncodeText(text, mOutput.Reserve(size));
        return mOutput.Commit(size);
    }
    std::vector<char> bytes(size);
    EncodeText(text, bytes.data());
    mOutput.Write(bytes.data(), size);
}

void FbxIOBinaryWriter::WriteTexts(const FbxIOTexts& texts) {
    mOutput.Write(texts.GetBytes().data(), texts.GetBytes().size());
    CountValue(texts.GetBytes().size(), texts.Get().size());
}

void FbxIOBinaryWriter::BeginRaw(std::uint32_t size) {
    mOutput.Write('R');
    mOutput.Write(&size, sizeof size);
    // Counted before the bytes are there, so the caller has to write exactly `size` of them. The
    // sum is 64 bits wide and can't wrap.
    CountValue(5 + std::uint64_t{size});
}

void FbxIOBinaryWriter::WritePacked(const FbxIOArrayData& array) {
    if (array.IsPacked()) {
        mOutput.Write(array.data, array.GetByteCount());
        return;
    }
    const char* item = static_cast<const char*>(array.data);
    std::size_t itemSize = static_cast<std::size_t>(array.size) * static_cast<std::size_t>(array.elementSize);
    // Leaves out the gaps between items, since the file holds the elements without any.
    for (int i = 0; i < array.count; i++, item += array.stride)
        mOutput.Write(item, itemSize);
}

std::uint32_t FbxIOBinaryWriter::WriteCompressed(const FbxIOArrayData& array, int level) {
    bool remember = FbxIORecentArrays::IsRemembered(array);
    // The same bytes come out differently at another level, so the level is part of the key. The
    // element type isn't, as only the bytes matter.
    std::uint64_t form = static_cast<std::uint64_t>(level);
    if (const std::vector<char>* known = remember ? mRecent.Find(array, form) : nullptr) {
        mOutput.Write(known->data(), known->size());
        return static_cast<std::uint32_t>(known->size());
    }
    FbxIORecentArrays::Entry entry;
    if (remember) entry = mRecent.Take();
    FbxIOFieldZlibFileConsumer consumer(mOutput, remember ? &entry.encoded : nullptr);
    mZlib.CompressionLevel(level);
    int written =
        mZlib.CompressBuffer(consumer, array.data, array.count, array.size, array.stride, array.elementSize);
    // The entry is dropped here, so an incomplete encoding is never found again. What the consumer
    // has passed on stays in the output.
    if (written <= 0) return 0;
    if (remember) mRecent.Add(std::move(entry), array, form);
    return static_cast<std::uint32_t>(written);
}

bool FbxIOBinaryWriter::WriteArray(char code, const FbxIOArrayData& array, int compressLevel) {
    std::int64_t headerEnd = mOutput.Tell() + 13;
    // Right for uncompressed arrays; for others it holds the place until the compressed size is
    // known.
    std::uint32_t byteCount = static_cast<std::uint32_t>(array.GetByteCount());
    char header[13];
    char* end = StoreNumber(header, code);
    end = StoreNumber(end, array.GetElementCount());
    end = StoreNumber(end, std::uint32_t{compressLevel >= 0});
    StoreNumber(end, byteCount);
    mOutput.Write(header, sizeof header);
    if (compressLevel < 0) {
        WritePacked(array);
    } else {
        byteCount = WriteCompressed(array, compressLevel);
        if (byteCount == 0) return false;
        // The size is the last of the header's fields: code 1, element count 4, compression flag
        // 4, size 4.
        mOutput.Patch(headerEnd - 4, &byteCount, sizeof byteCount);
    }
    // Three doubles without compression count as 13 + 24 = 37 bytes.
    CountValue(13 + std::uint64_t{byteCount});
    return true;
}

}  // namespace fbxsdk
