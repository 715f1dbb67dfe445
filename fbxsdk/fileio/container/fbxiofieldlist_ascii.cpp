// Splits a list of records in an ASCII file into names, values and blocks. Blocks are stepped over.
#include <algorithm>
#include <limits>

#include "fbxsdk/fileio/container/fbxiobraces.h"
#include "fbxsdk/fileio/container/fbxiobytes.h"
#include "fbxsdk/fileio/container/fbxiofieldlist.h"
#include "fbxsdk/fileio/container/fbxioplainvalues.h"

namespace fbxsdk {

namespace {

bool IsBlank(char c) {
    return c == ' ' || c == '\t' || c == '\v' || c == '\f';
}

bool IsLineEnd(char c) {
    return c == '\n' || c == '\r';
}

// What ends a name or value that stands without quotes.
bool IsTerminator(char c) {
    return IsBlank(c) || IsLineEnd(c) || c == ',' || c == ':' || c == '@' || c == '{' || c == '}';
}

// Cuts the text into tokens.
class Scanner {
public:
    enum EKind { eEnd, eName, eValue, eBlock };
    struct Token {
        EKind kind;
        std::string_view text;
        bool quoted = false;
    };

    Scanner(const char* begin, const char* end) : mAt(begin), mEnd(end), mColonSearched(begin) {}

    const char* GetPosition() const { return mAt; }
    // Goes on behind a block or a run of values.
    void SetPosition(const char* at) { mAt = at; }

    // For a block the position stays at its opening brace.
    Token Next() {
        while (true) {
            SkipToContent();
            if (mAt == mEnd || *mAt == '}') return {eEnd, {}};
            if (*mAt == '{') return {eBlock, {}};
            if (*mAt == ',' || *mAt == '@') {
                mAt++;
                continue;
            }
            return Scan();
        }
    }

private:
    void SkipToContent() {
        while (mAt != mEnd) {
            if (IsLineEnd(*mAt)) mLineStart = true;
            if (mLineStart && *mAt == ';') {
                mAt = std::find_if(mAt, mEnd, IsLineEnd);
            } else if (IsBlank(*mAt) || IsLineEnd(*mAt)) {
                mAt++;
            } else {
                break;
            }
        }
        mLineStart = false;
    }

    Token Scan() {
        Token token{eValue, std::string_view(mAt, 0)};
        const char* begin = mAt;
        while (mAt != mEnd) {
            if (*mAt == '"') {
                // Only what stands between the quotes counts.
                const char* close = std::find(mAt + 1, mEnd, '"');
                token.text = std::string_view(mAt + 1, static_cast<std::size_t>(close - mAt - 1));
                token.quoted = true;
                mAt = close == mEnd ? mEnd : close + 1;
                continue;
            }
            // A name may hold blanks.
            if (IsTerminator(*mAt) && !(IsBlank(*mAt) && !token.quoted && IsBeforeColon())) break;
            mAt++;
        }
        if (!token.quoted) token.text = std::string_view(begin, static_cast<std::size_t>(mAt - begin));
        const char* next = std::find_if_not(mAt, mEnd, IsBlank);
        if (next != mEnd && *next == ':' && (token.quoted || next == mAt)) {
            token.kind = eName;
            if (!token.quoted)
                while (!token.text.empty() && IsBlank(token.text.back()))
                    token.text.remove_suffix(1);
            mAt = next + 1;
        }
        return token;
    }

    // Whether a colon follows on the line, with nothing else that means something before it.
    bool IsBeforeColon() {
        if (mColonSearched <= mAt) {
            mColonSearched =
                std::find_if(mAt, mEnd, [](char c) { return c == '"' || (IsTerminator(c) && !IsBlank(c)); });
        }
        return mColonSearched != mEnd && *mColonSearched == ':';
    }

    const char* mAt;
    const char* mEnd;
    // The last answer of IsBeforeColon holds up to here.
    const char* mColonSearched;
    bool mLineStart = true;
};

// Goes on to the first character that no run holds.
int CountValues(const char*& at, const char* end) {
    int count = 0;
    bool inValue = false;
    for (; at != end && GetRunPart(*at) != FbxIORunPart::eNone; at++) {
        const bool isValue = GetRunPart(*at) == FbxIORunPart::eValue;
        count += isValue && !inValue;
        inValue = isValue;
    }
    return count;
}

}  // namespace

FbxIOPlainRun FindPlainRun(const char* begin, const char* end) {
    // Bounded so that an int holds the number of values.
    const char* const last = begin + std::min<std::ptrdiff_t>(end - begin, std::numeric_limits<int>::max());
    const char* at = begin;
    int count = CountValues(at, last);
    if (at != end && *at != '{' && *at != '}') {
        // What follows the last comma or line end may be a name, or a value that isn't plain.
        const char* rest = at;
        while (rest != begin && GetRunPart(rest[-1]) < FbxIORunPart::eComma)
            rest--;
        if (rest == begin) return {};
        at = rest - 1;
        count -= CountValues(rest, last);
    }
    if (count == 0) return {};
    const char* first = FindNextValue(begin, at);
    return {std::string_view(first, static_cast<std::size_t>(at - first)), count};
}

void FbxIOFieldList::SpellOut(FbxIOFieldInstance& record) {
    FbxIOFieldInstance run = record;
    record.values = {};
    record.firstText = static_cast<std::uint32_t>(mTexts.GetCount());
    for (FbxIOValue value; TakeValue(run, value);)
        mTexts.Add({value.bytes.data(), value.bytes.size(), false});
}

void FbxIOFieldList::ParseAscii(std::uint64_t start, std::uint64_t end, std::size_t limit) {
    const char* bytes = mSource.bytes.data();
    if (start == 0 && mSource.bytes.starts_with(kByteOrderMark)) start = kByteOrderMark.size();
    Scanner scanner(bytes + start, bytes + end);
    // Values and blocks before any name belong to a record without one.
    auto current = [this]() -> FbxIOFieldInstance& {
        if (mRecords.empty()) mRecords.emplace_back();
        return mRecords.back();
    };
    while (true) {
        Scanner::Token token = scanner.Next();
        if (token.kind == Scanner::eEnd) break;
        if (token.kind == Scanner::eName) {
            if (mRecords.size() == limit) break;
            FbxIOFieldInstance& record = mRecords.emplace_back();
            record.name = token.text;
            record.firstText = static_cast<std::uint32_t>(mTexts.GetCount());
            const FbxIOPlainRun run = FindPlainRun(scanner.GetPosition(), bytes + end);
            if (run.count == 0) continue;
            record.values = run.text;
            record.valueCount = run.count;
            scanner.SetPosition(run.text.data() + run.text.size());
        } else if (token.kind == Scanner::eValue) {
            if (!current().values.empty()) SpellOut(current());
            if (mTexts.GetCount() >= std::numeric_limits<int>::max()) break;
            mTexts.Add({token.text.data(), token.text.size(), token.quoted});
            current().valueCount++;
        } else {
            std::uint64_t open = static_cast<std::uint64_t>(scanner.GetPosition() - bytes);
            std::uint64_t close = std::min<std::uint64_t>(mSource.braces->FindClose(open), end);
            current().childStart = open + 1;
            current().childEnd = close;
            scanner.SetPosition(bytes + std::min(close + 1, end));
        }
    }
    mEnd = static_cast<std::uint64_t>(scanner.GetPosition() - bytes);
}

}  // namespace fbxsdk
