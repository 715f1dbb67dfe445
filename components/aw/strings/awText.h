// What the narrow and the wide string share: editing, searching and comparing with 32-bit positions.
//
// A position or count of -1 (kNowhere) means no position, or up to the end. A null text counts as the empty
// one. Positions past the end raise the standard string's out-of-range exception; searches take any.
#pragma once

#include <algorithm>
#include <cstring>
#include <cwchar>
#include <string>
#include <string_view>

#include "components/aw/strings/awCharacter.h"

namespace awString {

inline constexpr unsigned kNowhere = 0xFFFFFFFFu;

// `String` is the class that derives from this; its TextChanged() hears of every change.
template <class String, typename Char>
class Text {
    using Standard = std::basic_string<Char>;
    using View = std::basic_string_view<Char>;

public:
    // An argument that may be a string, a text that ends with zero, or one character.
    class Piece {
    public:
        Piece(const Text& string) : view(string.text) {}
        Piece(const Char* characters) : view(characters ? View(characters) : View()) {}
        Piece(const Char& character) : view(&character, 1) {}
        const View view;
    };
    using Predicate = bool (*)(Char);

    unsigned length() const { return static_cast<unsigned>(text.size()); }
    unsigned capacity() const { return static_cast<unsigned>(text.capacity()); }
    // Grows the capacity and returns the new one.
    unsigned reserve(unsigned size) {
        if (size > text.capacity()) text.reserve(size);
        return capacity();
    }
    bool doBoundsCheck(unsigned position) const { return position < length(); }
    bool doBoundsCheck(unsigned first, unsigned last) const {
        return first < length() && (last == kNowhere || last <= length());
    }

    // -- Changes --

    String& append(const Piece& piece) { return Insert(text.size(), piece.view); }
    String& prepend(const Piece& piece) { return Insert(0, piece.view); }
    String& insert(unsigned position, const Piece& piece) { return Insert(position, piece.view); }
    String& replace(unsigned position, unsigned count, const Piece& piece) {
        text.replace(position, Count(count), Standard(piece.view));
        return Changed();
    }
    void erase(unsigned position, unsigned count) { remove(position, count); }
    String& remove(unsigned position, unsigned count) {
        if (text.empty()) return Self();
        text.erase(position, Count(count));
        return Changed();
    }

    // Take characters off the front, or off the end.
    void strip(Char character) {
        StripFront([character](Char c) { return c == character; });
    }
    void stripSpaces() {
        StripFront([](Char c) { return isSpace(c); });
    }
    void rstrip(Char character) {
        StripBack([character](Char c) { return c == character; });
    }
    void rstripSpaces() {
        StripBack([](Char c) { return isSpace(c); });
    }
    void toLowerCase() { Map(text, toLower), Changed(); }
    void toUpperCase() { Map(text, toUpper), Changed(); }

    // -- Searches: the position, or -1; an empty text is found nowhere --

    unsigned find(const Piece& piece, unsigned start = 0) const {
        return piece.view.empty() ? kNowhere : Position(text.find(piece.view, start));
    }
    unsigned rfind(const Piece& piece, unsigned start = kNowhere) const {
        return piece.view.empty() ? kNowhere : Position(text.rfind(piece.view, start));
    }
    unsigned find(Predicate fits, unsigned start = 0) const {
        for (unsigned i = start; i < length(); ++i)
            if (fits(text[i])) return i;
        return kNowhere;
    }
    // Goes backwards; -1 and any start past the end mean the last character.
    unsigned rfind(Predicate fits, int start = -1) const {
        if (start < -1) return kNowhere;
        for (unsigned i = std::min(static_cast<unsigned>(start), length() - 1) + 1; !text.empty() && i-- > 0;)
            if (fits(text[i])) return i;
        return kNowhere;
    }

    // -- Comparisons: -1, 0 or 1; by a locale below, at or above 0 --

    int compare(const Piece& other) const { return Order(text, other.view); }
    int compareNoCase(const String& other) const { return Order(Lower(text), Lower(Of(other))); }
    // By the rules of the current locale, up to the first zero.
    int collate(const String& other) const { return Collate(text.c_str(), Of(other).c_str()); }
    int collateNoCase(const String& other) const {
        return Collate(Lower(text).c_str(), Lower(Of(other)).c_str());
    }

    // True when every character is below 128.
    bool isAscii() const {
        return std::all_of(text.begin(), text.end(), [](Char c) { return awString::isAscii(c); });
    }

protected:
    Text() = default;
    explicit Text(Standard value) : text(std::move(value)) {}

    static unsigned Position(std::size_t found) {
        return found == Standard::npos ? kNowhere : static_cast<unsigned>(found);
    }
    static std::size_t Count(unsigned count) { return count == kNowhere ? Standard::npos : count; }

    String& Self() { return static_cast<String&>(*this); }
    String& Changed() {
        Self().TextChanged();
        return Self();
    }

    Standard text;

private:
    String& Insert(std::size_t position, View piece) {
        text.insert(position, Standard(piece));
        return Changed();
    }
    template <class Fits>
    void StripFront(Fits fits) {
        text.erase(text.begin(), std::find_if_not(text.begin(), text.end(), fits));
        Changed();
    }
    template <class Fits>
    void StripBack(Fits fits) {
        text.erase(std::find_if_not(text.rbegin(), text.rend(), fits).base(), text.end());
        Changed();
    }
    static void Map(Standard& value, Char (*map)(Char)) {
        std::transform(value.begin(), value.end(), value.begin(), map);
    }
    static int Order(View a, View b) {
        const int order = a.compare(b);
        return (order > 0) - (order < 0);
    }
    static const Standard& Of(const Text& string) { return string.text; }
    static Standard Lower(Standard value) {
        Map(value, toLower);
        return value;
    }
    static int Collate(const char* a, const char* b) { return std::strcoll(a, b); }
    static int Collate(const wchar_t* a, const wchar_t* b) { return std::wcscoll(a, b); }
};

template <class String, typename Char>
String plus(const Text<String, Char>& first, const Text<String, Char>& second) {
    String sum = static_cast<const String&>(first);
    sum.append(second);
    return sum;
}
template <class String, typename Char>
void plusEqual(Text<String, Char>& string, const Text<String, Char>& more) {
    string.append(more);
}
template <class String, typename Char>
void swap(Text<String, Char>& a, Text<String, Char>& b) {
    static_cast<String&>(a).swap(static_cast<String&>(b));
}

template <class String, typename Char>
bool equal(const Text<String, Char>& a, const Text<String, Char>& b) {
    return a.compare(b) == 0;
}
template <class String, typename Char>
bool equal(const Text<String, Char>& a, const Char* b) {
    return a.compare(b) == 0;
}
template <class String, typename Char>
bool notEqual(const Text<String, Char>& a, const Text<String, Char>& b) {
    return a.compare(b) != 0;
}
template <class String, typename Char>
bool less(const Text<String, Char>& a, const Text<String, Char>& b) {
    return a.compare(b) < 0;
}
template <class String, typename Char>
bool greater(const Text<String, Char>& a, const Text<String, Char>& b) {
    return a.compare(b) > 0;
}
template <class String, typename Char>
bool lessEqual(const Text<String, Char>& a, const Text<String, Char>& b) {
    return a.compare(b) <= 0;
}
template <class String, typename Char>
bool greaterEqual(const Text<String, Char>& a, const Text<String, Char>& b) {
    return a.compare(b) >= 0;
}

}  // namespace awString
