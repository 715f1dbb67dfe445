/*
 * Reads one list of records and makes them available by name. Parse fills mRecords in file order,
 * then IndexNames groups them into mFields, one for each name regardless of letter case. Values
 * are only measured while parsing; PeekValue and TakeValue pick them out one at a time. The
 * reading position is spread over mCurrentField, each field's readCurrent and each record's
 * valueIndex and valueOffset. Names and values are views into the source's bytes, which have to
 * stay in place as long as the list is used.
 */
#include "fbxsdk/fileio/container/fbxiofieldlist.h"

#include <algorithm>
#include <limits>

#include "fbxsdk/fileio/container/fbxiobytes.h"
#include "fbxsdk/fileio/container/fbxiohole.h"
#include "fbxsdk/fileio/container/fbxioplainvalues.h"

namespace fbxsdk {

namespace {

// Changes A to Z only, so the order of names doesn't depend on the locale.
char Lower(char character) {
    return character >= 'A' && character <= 'Z' ? static_cast<char>(character + 32) : character;
}

// Below, equal to or above 0, letter case aside.
int CompareNames(std::string_view a, std::string_view b) {
    std::size_t common = std::min(a.size(), b.size());
    for (std::size_t i = 0; i < common; i++) {
        if (a[i] == b[i]) continue;
        int difference = static_cast<unsigned char>(Lower(a[i])) - static_cast<unsigned char>(Lower(b[i]));
        if (difference) return difference;
    }
    // When one name begins with the other, the shorter comes first: "Model" stands before
    // "model2".
    return a.size() < b.size() ? -1 : a.size() > b.size();
}

// Sizes and exact bytes are compared first, which settles most cases without going through the
// letters.
bool IsSameName(std::string_view a, std::string_view b) {
    return a.size() == b.size() && (a == b || CompareNames(a, b) == 0);
}

// Up to this many runs may stay unsorted in mFields, and up to this many fields are searched one
// by one. FindField relies on a longer list being sorted, so both uses need the same limit.
constexpr std::size_t kShortList = 16;

}  // namespace

bool FbxIOFieldList::Parse(const FbxIOSource& source, std::uint64_t start, std::uint64_t end, bool outermost,
                           std::size_t limit) {
    mSource = source;
    mRecords.clear();
    mTexts.Clear();
    mFields.clear();
    mMembers.clear();
    mCurrentField = 0;
    // BinaryParse moves this only when it succeeds, so after a failure it still says `start`.
    mEnd = start;
    mIsCut = false;
    bool sound = true;
    if (source.binary)
        sound = BinaryParse(start, end, outermost, limit);
    else
        ParseAscii(start, end, limit);
    // Done after a failure too, so the records read before the damage can be found.
    IndexNames();
    return sound;
}

bool FbxIOFieldList::BinaryParse(std::uint64_t start, std::uint64_t end, bool outermost, std::size_t limit) {
    const char* bytes = mSource.bytes.data();
    const std::uint64_t width = mSource.wide ? 8 : 4;
    const std::uint64_t headerSize = 3 * width + 1;
    auto number = [&](std::uint64_t position) {
        return mSource.wide ? LoadNumber<std::uint64_t>(bytes + position, mSource.swap)
                            : LoadNumber<std::uint32_t>(bytes + position, mSource.swap);
    };
    std::uint64_t position = start;
    while (mRecords.size() < limit) {
        // A nested list may end without a null record. The outermost one may not: there the next
        // check fails, as no header fits.
        if (position == end && !outermost) break;
        // Makes sure that the three numbers and the name's length can be read.
        if (position > end || end - position < headerSize) return false;
        std::uint64_t recordEnd = number(position);
        if (recordEnd == 0) {
            const std::uint64_t nullRecord = position;
            position += headerSize;
            // A null record that ends exactly with its block needs no look. Only bytes left behind
            // it raise the question whether the block was cut.
            mIsCut |= outermost ? IsSectionCut(mSource.bytes, nullRecord)
                                : position < end && IsBlockCut(mSource.bytes, nullRecord, end);
            break;
        }
        std::uint64_t valueCount = number(position + width);
        std::uint64_t valueSize = number(position + 2 * width);
        std::uint64_t nameSize = static_cast<unsigned char>(bytes[position + 3 * width]);
        std::uint64_t nameStart = position + headerSize;
        // The order matters: each comparison makes sure that the next subtraction can't go below
        // 0. As recordEnd can't lie before nameStart, the loop moves forward with each record. In
        // the outermost list a record may not reach `end`, since a null record has to follow. The
        // smallest value takes 2 bytes, so 10 bytes hold at most 5 values.
        if (recordEnd > end || (outermost && recordEnd == end) || recordEnd < nameStart ||
            recordEnd - nameStart < nameSize || recordEnd - nameStart - nameSize < valueSize ||
            valueCount > valueSize / 2 || valueCount > std::numeric_limits<int>::max())
            return false;

        FbxIOFieldInstance record;
        record.name = mSource.bytes.substr(nameStart, nameSize);
        record.values = mSource.bytes.substr(nameStart + nameSize, valueSize);
        record.valueCount = static_cast<int>(valueCount);
        std::uint64_t valuesEnd = nameStart + nameSize + valueSize;
        // Records that pass have values that PeekValue can measure without checking for failure
        // again.
        if (!CheckValues(record)) {
            mIsCut = IsInHole(mSource.bytes, valuesEnd);
            return false;
        }
        // What lies between the values and the record's end are its children. Only their range is
        // noted; they aren't read here.
        if (valuesEnd < recordEnd) {
            record.childStart = valuesEnd;
            record.childEnd = recordEnd;
            // Nobody enters a block whose name went into the hole.
            if (record.name.empty() || record.name.back() == '\0')
                mIsCut |= IsInHole(mSource.bytes, valuesEnd);
        }
        // The record isn't stored yet, so `position` is the end of those that are, and the
        // estimate covers just them.
        ReserveRecords(position - start, end - start);
        mRecords.push_back(record);
        position = recordEnd;
    }
    mEnd = position;
    return true;
}

void FbxIOFieldList::ReserveRecords(std::uint64_t parsed, std::uint64_t all) {
    constexpr std::size_t kFewRecords = 64;
    const std::size_t count = mRecords.size();
    // Acts only when the vector is full. Returning for short lists also keeps `parsed` above 0 in
    // the division.
    if (count < mRecords.capacity() || count < kFewRecords) return;
    // Estimates the total from the bytes used so far, with a tenth to spare. If 64 records took
    // 10000 of 100000 bytes, the factor is 11 and room is made for 704. At least doubling keeps
    // reallocations rare, and the upper limit keeps a few tiny records at the start from claiming
    // too much.
    const double factor = std::clamp(1.1 * static_cast<double>(all) / static_cast<double>(parsed), 2.0, 64.0);
    mRecords.reserve(static_cast<std::size_t>(static_cast<double>(count) * factor));
}

// The size of the first value with its code and head, or 0 when it is unknown or its fixed part is
// incomplete. Only values that state their own length can be `cut`; the size returned is then the
// stated one, which is larger than `from`.
std::uint64_t FbxIOFieldList::MeasureValue(std::string_view from, bool& cut) const {
    cut = false;
    if (from.empty()) return 0;
    std::uint64_t size;
    switch (from.front()) {
        case 'C':
        case 'Z':
            size = 2;
            break;
        case 'Y':
            size = 3;
            break;
        case 'I':
        case 'F':
            size = 5;
            break;
        case 'D':
        case 'L':
            size = 9;
            break;
        case 'S':
        case 'R':
            if (from.size() < 5) return 0;
            // A text of 4 characters measures 9.
            size = 5 + std::uint64_t{LoadNumber<std::uint32_t>(from.data() + 1, mSource.swap)};
            cut = size > from.size();
            return size;
        case 'b':
        case 'c':
        case 'h':
        case 'i':
        case 'l':
        case 'f':
        case 'd':
            if (from.size() < 13) return 0;
            // The stored byte count comes after the code, the element count and the compression
            // flag, at 1 + 4 + 4 = 9.
            size = 13 + std::uint64_t{LoadNumber<std::uint32_t>(from.data() + 9, mSource.swap)};
            cut = size > from.size();
            return size;
        default:
            return 0;
    }
    return size <= from.size() ? size : 0;
}

bool FbxIOFieldList::CheckValues(const FbxIOFieldInstance& record) const {
    std::string_view rest = record.values;
    for (int i = 0; i < record.valueCount; i++) {
        bool cut;
        std::uint64_t size = MeasureValue(rest, cut);
        // Only the last value may be cut, since behind a cut one there is no telling where the
        // next begins.
        if (size == 0 || (cut && i + 1 < record.valueCount)) return false;
        if (!cut) rest.remove_prefix(size);
    }
    return true;
}

void FbxIOFieldList::IndexNames() {
    // Records of one name mostly follow each other, so what is sorted are runs of them.
    mRuns.clear();
    // Runs are told apart by the exact name; letter case is dealt with when they are joined to
    // fields.
    for (std::uint32_t i = 0; i < mRecords.size(); i++) {
        if (mRuns.empty() || mRuns.back().name != mRecords[i].name)
            mRuns.push_back({mRecords[i].name, i, 1});
        else
            mRuns.back().count++;
    }
    // With few names, each in a single run, the runs themselves become the fields, in file order,
    // and mMembers stays empty.
    mIsSorted = !TakeRunsAsFields();
    if (!mIsSorted) return;
    // Equal names are ordered by their first record, which keeps a field's instances in file
    // order. For the names A, A, B, A the runs become A from 0, A from 3, B from 2. That makes
    // mMembers 0, 1, 3, 2, with A holding the first three places and B the last.
    std::sort(mRuns.begin(), mRuns.end(), [](const Run& a, const Run& b) {
        int order = CompareNames(a.name, b.name);
        return order < 0 || (order == 0 && a.first < b.first);
    });
    for (const Run& run : mRuns) {
        if (mFields.empty() || CompareNames(mFields.back().name, run.name) != 0)
            mFields.push_back({run.name, static_cast<std::uint32_t>(mMembers.size()), 0, 0});
        mFields.back().count += static_cast<int>(run.count);
        for (std::uint32_t i = 0; i < run.count; i++)
            mMembers.push_back(run.first + i);
    }
}

bool FbxIOFieldList::TakeRunsAsFields() {
    if (mRuns.size() > kShortList) return false;
    for (const Run& run : mRuns) {
        for (const FbxIOField& field : mFields) {
            if (!IsSameName(field.name, run.name)) continue;
            // The name came up before, so its records aren't consecutive. IndexNames appends to
            // mFields afterwards and needs it empty.
            mFields.clear();
            return false;
        }
        mFields.push_back({run.name, run.first, static_cast<int>(run.count), 0});
    }
    return true;
}

void FbxIOFieldList::SortFields() {
    if (mIsSorted) return;
    const FbxIOField* current = GetCurrentField();
    // Sorting moves the fields, so the current one is remembered by its name. The name is a view
    // into the source and survives the move; `current` is only tested for null afterwards.
    const std::string_view name = current ? current->name : std::string_view();
    std::sort(mFields.begin(), mFields.end(),
              [](const FbxIOField& a, const FbxIOField& b) { return CompareNames(a.name, b.name) < 0; });
    mIsSorted = true;
    if (current) mCurrentField = FindField(name);
}

FbxIOField* FbxIOFieldList::GetField(int index) {
    return index >= 0 && index < GetFieldCount() ? &mFields[static_cast<std::size_t>(index)] : nullptr;
}

int FbxIOFieldList::FindField(std::string_view name) {
    const std::size_t count = mFields.size();
    if (count <= kShortList) {
        // From the current one on: loops over the records of one name ask for the same one each time, and
        // others for the next one.
        std::size_t index = GetCurrentField() ? static_cast<std::size_t>(mCurrentField) : 0;
        // With 5 fields and the current one at 3, the order is 3, 4, 0, 1, 2.
        for (std::size_t i = 0; i < count; ++i, ++index) {
            if (index == count) index = 0;
            if (IsSameName(mFields[index].name, name)) return static_cast<int>(index);
        }
        return -1;
    }
    // Spares the search when the same name is asked for again. Another letter case falls through
    // to the search, which finds it as well.
    if (const FbxIOField* current = GetCurrentField(); current && current->name == name) return mCurrentField;
    // Must compare in the same way as the sorting did.
    auto field = std::lower_bound(
        mFields.begin(), mFields.end(), name,
        [](const FbxIOField& entry, std::string_view key) { return CompareNames(entry.name, key) < 0; });
    if (field == mFields.end() || CompareNames(field->name, name) != 0) return -1;
    return static_cast<int>(field - mFields.begin());
}

FbxIOFieldInstance* FbxIOFieldList::GetInstance(const FbxIOField& field, int index) {
    if (index < 0 || index >= field.count) return nullptr;
    const std::uint32_t place = field.firstMember + static_cast<std::uint32_t>(index);
    // Without mMembers a field's records follow each other, so firstMember is the index of a
    // record; otherwise it is a place in mMembers.
    return &mRecords[mMembers.empty() ? place : mMembers[place]];
}

FbxIOFieldInstance* FbxIOFieldList::GetCurrentInstance() {
    const FbxIOField* field = GetCurrentField();
    // Null also when readCurrent has moved past the field's last record.
    return field ? GetInstance(*field, field->readCurrent) : nullptr;
}

// Goes back to the first field and the first record of each. How far the values of a record were
// taken stays as it is.
void FbxIOFieldList::ResetPosition() {
    mCurrentField = 0;
    for (FbxIOField& field : mFields)
        field.readCurrent = 0;
}

bool FbxIOFieldList::PeekValue(const FbxIOFieldInstance& record, FbxIOValue& value) const {
    if (record.valueIndex >= record.valueCount) return false;
    // ASCII values are either listed in mTexts, when `values` is empty, or still one stretch of
    // plain text that is split on demand.
    if (!mSource.binary && record.values.empty()) {
        const Text& text = mTexts[record.firstText + static_cast<std::uint32_t>(record.valueIndex)];
        value.bytes = std::string_view(text.begin, text.size);
        // An unquoted asterisk begins an array with its element count; in quotes it is ordinary
        // text.
        value.code = !text.quoted && value.bytes.starts_with('*') ? 'a' : 'S';
        return true;
    }
    std::string_view rest = record.values.substr(record.valueOffset);
    if (!mSource.binary) {
        const char* end = FindValueEnd(rest.data(), rest.data() + rest.size());
        value = {'S', rest.substr(0, static_cast<std::size_t>(end - rest.data()))};
        return true;
    }
    bool cut;
    // `cut` needs no check: substr below stops at the end of the bytes, so a cut last value gives
    // what is left of it.
    std::uint64_t size = MeasureValue(rest, cut);
    value.code = rest.front();
    // Texts and raw values lose their code and length. Arrays lose the code only, so their bytes
    // begin with the 12 that hold count, flag and size.
    std::size_t head = value.code == 'S' || value.code == 'R' ? 5 : 1;
    value.bytes = rest.substr(head, size - head);
    return true;
}

bool FbxIOFieldList::TakeValue(FbxIOFieldInstance& record, FbxIOValue& value) const {
    if (!PeekValue(record, value)) return false;
    record.valueIndex++;
    if (mSource.binary) {
        std::size_t head = value.code == 'S' || value.code == 'R' ? 5 : 1;
        // Adds up to the measured size again, 5 + 4 = 9 for a text of 4 characters. After a cut
        // value it is the end of the values.
        record.valueOffset += head + value.bytes.size();
    } else if (!record.values.empty()) {
        const char* begin = record.values.data();
        // Looks for the next value from the end of this one. Values from mTexts don't get here, as
        // valueIndex alone tells their place.
        const char* next =
            FindNextValue(value.bytes.data() + value.bytes.size(), begin + record.values.size());
        record.valueOffset = static_cast<std::uint64_t>(next - begin);
    }
    return true;
}

}  // namespace fbxsdk
