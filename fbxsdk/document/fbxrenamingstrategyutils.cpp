/*
 * Turns names into forms that a limited store can hold, and back, by marks written into the text.
 * There are three independent pairs: a number for equal names, bit masks for letter case, and
 * codes for characters that the store refuses. The coders read the name through a view of its own
 * buffer, build the result in a separate string and assign it last. The decoders, and the coders
 * for case and characters, return false and leave the name as it was when there is nothing to do.
 */
#include "fbxsdk/document/fbxrenamingstrategyutils.h"

#include <algorithm>
#include <charconv>
#include <cstdint>
#include <cwctype>
#include <optional>
#include <string>
#include <string_view>

#include "fbxsdk/base/fbxprintf.h"

namespace fbxsdk {

namespace {

constexpr std::string_view kDuplicateMark = "_ncl1_";
// Followed by "ul" and a mask of the letters to make lower, "lu" and a mask of those to make
// upper, or both in this order. Bit i stands for the byte at index i.
constexpr std::string_view kCaseMark = "_ncl2_";
constexpr std::string_view kToLower = "ul";
constexpr std::string_view kToUpper = "lu";
constexpr std::string_view kByteMark = "FBXASC";
constexpr std::string_view kCodePointMark = "FBXCHR";
constexpr std::size_t kMaskBits = 32;
constexpr std::size_t kNone = std::string_view::npos;

// Borrows the buffer of the string: the view is dead once the string is assigned, so Assign must
// come after the last use.
std::string_view View(const FbxString& text) {
    return {text.Buffer(), text.GetLen()};
}

void Assign(FbxString& name, const std::string& text) {
    // Copies up to the first NUL, so a decoded NUL would cut the name short.
    name = text.c_str();
}

// Names are compared alike everywhere, whatever the host's locale is.
bool IsDigit(char c) {
    return c >= '0' && c <= '9';
}

char ToUpper(char c) {
    return c >= 'a' && c <= 'z' ? static_cast<char>(c - 'a' + 'A') : c;
}

char ToLower(char c) {
    return c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c;
}

bool IsLetter(char c) {
    // Bytes of multi-byte UTF-8 characters are no letters here, since both conversions leave them
    // alone.
    return ToUpper(c) != ToLower(c);
}

}  // namespace

// ---- Equal names

bool FbxRenamingStrategyUtils::EncodeDuplicate(FbxString& name, int count) {
    name += kDuplicateMark.data();
    name += count;
    return true;
}

namespace {

// Where a number in parentheses starts that ends the name. Behind it only the mark of letter case may stand:
// "Finger(1)_L" is a name of its own. A name that is nothing else stays, too.
std::size_t FindNumberInParentheses(std::string_view name) {
    name = name.substr(0, name.find(kCaseMark));
    const std::size_t open = name.rfind('(');
    // A name that starts with the parenthesis, such as "(1)", would be left empty and is therefore
    // kept.
    if (open == kNone || open == 0 || !name.ends_with(')')) return kNone;
    // For "Bone(12)" the size is 8 and open is 4, so 2 characters are taken from index 5: "12".
    const std::string_view number = name.substr(open + 1, name.size() - open - 2);
    return std::all_of(number.begin(), number.end(), IsDigit) ? open : kNone;
}

}  // namespace

bool FbxRenamingStrategyUtils::DecodeDuplicate(FbxString& name) {
    const std::string_view text = View(name);
    // A mark before the last one is part of the name that was encoded.
    std::size_t cut = text.rfind(kDuplicateMark);
    // Parentheses count only without a mark: "Bone(1)_ncl1_0" loses just the mark and keeps "(1)".
    if (cut == kNone) cut = FindNumberInParentheses(text);
    if (cut == kNone) return false;
    std::string decoded(text.substr(0, cut));
    const std::size_t caseMark = text.find(kCaseMark);
    // A case mark behind the cut is still needed by DecodeCaseInsensitive and is put back:
    // "arm_ncl1_3_ncl2_lu1" becomes "arm_ncl2_lu1". One in front of the cut is already in the kept
    // part.
    if (caseMark != kNone && caseMark > cut) decoded += text.substr(caseMark);
    Assign(name, decoded);
    return true;
}

// ---- Letter case

bool FbxRenamingStrategyUtils::EncodeCaseInsensitive(FbxString& name, FbxString storedForm) {
    // The name is the spelling wanted, storedForm the one that the store has. For "ArM" stored as
    // "arm", indices 0 and 2 must become upper, 1 + 4 = 5, and the result is "arm_ncl2_lu5".
    const std::string_view wanted = View(name), stored = View(storedForm);
    if (wanted.size() != stored.size()) return false;
    std::uint32_t toLower = 0, toUpper = 0;
    for (std::size_t i = 0; i < wanted.size(); ++i) {
        if (wanted[i] == stored[i]) continue;
        // A difference other than letter case, or one past index 31 that no mask bit can hold,
        // makes the whole encoding fail with the name unchanged.
        if (i >= kMaskBits || ToUpper(wanted[i]) != ToUpper(stored[i])) return false;
        (stored[i] == ToUpper(wanted[i]) ? toLower : toUpper) |= std::uint32_t{1} << i;
    }
    if (toLower == 0 && toUpper == 0) return false;
    std::string encoded(stored);
    encoded += kCaseMark;
    if (toLower != 0) encoded.append(kToLower).append(std::to_string(toLower));
    if (toUpper != 0) encoded.append(kToUpper).append(std::to_string(toUpper));
    Assign(name, encoded);
    return true;
}

namespace {

// The number behind the word, 0 without one.
std::uint32_t ReadMask(std::string_view marks, std::string_view word) {
    const std::size_t at = marks.find(word);
    if (at == kNone) return 0;
    std::uint32_t mask = 0;
    // Reading stops at the first character that is no digit, so "ul6lu1" gives 6 for "ul" and 1
    // for "lu". Without digits, or when the number overflows, the mask stays 0.
    std::from_chars(marks.data() + at + word.size(), marks.data() + marks.size(), mask);
    return mask;
}

}  // namespace

bool FbxRenamingStrategyUtils::DecodeCaseInsensitive(FbxString& name) {
    const std::string_view text = View(name);
    const std::size_t mark = text.find(kCaseMark);
    if (mark == kNone) return false;
    const std::string_view marks = text.substr(mark + kCaseMark.size());
    const std::uint32_t toLower = ReadMask(marks, kToLower), toUpper = ReadMask(marks, kToUpper);
    std::string decoded(text.substr(0, mark));
    // Bounded by the width of the mask, as a shift by 32 or more would be undefined. Letters
    // behind index 31 keep their stored case.
    for (std::size_t i = 0; i < std::min(decoded.size(), kMaskBits); ++i) {
        if (toLower >> i & 1) decoded[i] = ToLower(decoded[i]);
        if (toUpper >> i & 1) decoded[i] = ToUpper(decoded[i]);
    }
    Assign(name, decoded);
    return true;
}

// ---- Characters that a store doesn't take

namespace {

struct Character {
    std::uint32_t mCodePoint;
    // 1 for a byte that belongs to no character.
    std::size_t mLength;
    // When false, mCodePoint is the raw byte, not a code point.
    bool mIsValid;
};

// The UTF-8 character in front of the text, which isn't empty.
Character ReadCharacter(std::string_view text) {
    // Indexed by length: the smallest code point that needs so many bytes. Longer spellings of
    // small ones are refused: C0 80 yields 0, below 0x80.
    constexpr std::uint32_t kSmallest[] = {0, 0, 0x80, 0x800, 0x10000};
    const auto first = static_cast<unsigned char>(text[0]);
    if (first < 0x80) return {first, 1, true};
    const std::size_t length = first >= 0xF0 ? 4 : first >= 0xE0 ? 3 : 2;
    const Character invalid{first, 1, false};
    if (first < 0xC0 || first >= 0xF8 || text.size() < length) return invalid;
    // Keeps the payload bits of the first byte: 5, 4 or 3 of them for lengths 2, 3 and 4. E2 82 AC
    // gives 2, then 0x82, then 0x20AC.
    std::uint32_t codePoint = first & (0x7F >> length);
    for (const char next : text.substr(1, length - 1)) {
        if ((next & 0xC0) != 0x80) return invalid;
        codePoint = codePoint << 6 | (next & 0x3F);
    }
    return codePoint >= kSmallest[length] ? Character{codePoint, length, true} : invalid;
}

std::string WriteCharacter(std::uint32_t codePoint) {
    const auto rest = [codePoint](int shift) {
        return static_cast<char>(0x80 | (codePoint >> shift & 0x3F));
    };
    if (codePoint < 0x80) return {static_cast<char>(codePoint)};
    if (codePoint < 0x800) return {static_cast<char>(0xC0 | codePoint >> 6), rest(0)};
    if (codePoint < 0x10000) return {static_cast<char>(0xE0 | codePoint >> 12), rest(6), rest(0)};
    // Four bytes are enough, because the five hexadecimal digits of a mark end at 0xFFFFF.
    return {static_cast<char>(0xF0 | codePoint >> 18), rest(12), rest(6), rest(0)};
}

// The mark for the character, empty when it can't have one.
std::string MarkOf(const Character& character, bool byteMode) {
    // The most that five hexadecimal digits can hold. DecodeNonAlpha reads exactly five, so a
    // longer number would be torn apart.
    constexpr std::uint32_t kGreatest = 0xFFFFF;
    if (!byteMode && (!character.mIsValid || character.mCodePoint > kGreatest)) return {};
    char mark[16];
    // The digits are padded to a fixed width because nothing ends the number: a space becomes
    // "FBXASC032" or "FBXCHR00020".
    FBXSDK_sprintf(mark, sizeof mark, byteMode ? "FBXASC%.3u" : "FBXCHR%.5X", character.mCodePoint);
    return mark;
}

bool MayStay(std::string_view character, const Character& value, bool isFirstNotNum, bool byteMode,
             std::string_view permitted) {
    // Permitted characters are tested first, so a permitted digit may even start the name.
    if (permitted.find(character) != kNone) return true;
    if (isFirstNotNum && !byteMode) return value.mIsValid && std::iswalpha(value.mCodePoint);
    return character.size() == 1 && (IsLetter(character[0]) || (!isFirstNotNum && IsDigit(character[0])));
}

}  // namespace

bool FbxRenamingStrategyUtils::EncodeNonAlpha(FbxString& name, bool firstNotNum, FbxString permitted,
                                              bool byteMode) {
    const std::string_view text = View(name);
    std::string encoded;
    bool isChanged = false;
    for (std::size_t at = 0; at < text.size();) {
        // In byte mode each byte stands for itself, and a character of two bytes gets two marks:
        // C3 A9 becomes "FBXASC195FBXASC169".
        const Character value = byteMode ? Character{static_cast<unsigned char>(text[at]), 1, true}
                                         : ReadCharacter(text.substr(at));
        const std::string_view character = text.substr(at, value.mLength);
        const bool stays = MayStay(character, value, firstNotNum && at == 0, byteMode, View(permitted));
        // An empty mark means either that the character may stay or that it can't have a mark. In
        // both cases it is copied as it is and doesn't count as a change.
        const std::string mark = stays ? std::string() : MarkOf(value, byteMode);
        isChanged |= !mark.empty();
        encoded += mark.empty() ? character : mark;
        at += value.mLength;
    }
    if (isChanged) Assign(name, encoded);
    return isChanged;
}

namespace {

// Replaces each mark with its number by what decode(number) answers. A mark without a whole number stays, and
// one whose number stands for no character.
template <class Decode>
bool ReplaceMarks(FbxString& name, std::string_view mark, std::size_t digits, int base, Decode decode) {
    const std::string_view text = View(name);
    std::string decoded;
    std::size_t done = 0;
    for (std::size_t at = text.find(mark); at != kNone; at = text.find(mark, at)) {
        const std::string_view number = text.substr(at + mark.size()).substr(0, digits);
        std::uint32_t value = 0;
        const char* end = number.data() + number.size();
        at += mark.size();
        // Too few digits at the end of the text or a foreign character among them: the search
        // resumes right behind the mark, whose text is copied later with the stretch from done.
        if (number.size() < digits || std::from_chars(number.data(), end, value, base).ptr != end) continue;
        const std::optional<std::string> character = decode(value);
        if (!character) continue;
        // In "aFBXASC032b" the mark starts at 1, so at is 7 here and 7 - 6 - 0 = 1 character, "a",
        // is copied before the space. Then done is 10 and the tail "b" follows.
        decoded += text.substr(done, at - mark.size() - done);
        decoded += *character;
        done = at += digits;
    }
    // Any replacement moves done past at least a mark and its digits, so 0 means that there was
    // none.
    if (done == 0) return false;
    decoded += text.substr(done);
    Assign(name, decoded);
    return true;
}

}  // namespace

bool FbxRenamingStrategyUtils::DecodeNonAlpha(FbxString& name) {
    // A NUL would end the name: nothing takes its place.
    const auto toByte = [](std::uint32_t value) -> std::optional<std::string> {
        // Three decimal digits reach 999, but a byte ends at 255.
        if (value > 0xFF) return std::nullopt;
        return value == 0 ? std::string() : std::string(1, static_cast<char>(value));
    };
    const auto toCharacter = [](std::uint32_t codePoint) -> std::optional<std::string> {
        // Surrogates are no characters of their own and have no UTF-8 form, so such a mark stays
        // as text.
        if (codePoint >= 0xD800 && codePoint < 0xE000) return std::nullopt;
        return codePoint == 0 ? std::string() : WriteCharacter(codePoint);
    };
    // The two kinds are not mixed: once a byte mark occurs in the name, marks of the other kind
    // are left as they are.
    if (name.Find(kByteMark.data()) >= 0) return ReplaceMarks(name, kByteMark, 3, 10, toByte);
    return ReplaceMarks(name, kCodePointMark, 5, 16, toCharacter);
}

}  // namespace fbxsdk
