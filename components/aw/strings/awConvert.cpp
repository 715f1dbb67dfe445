/*
 * Converts text between wide characters and bytes along two paths. The locale functions use the C
 * library: they measure the text first, check the room and then convert, with a slower pass
 * character by character when that fails. The UTF-8 functions use iconv through Converter, which
 * borrows a handle from a spare slot and puts it back at the end. UTF8toWCS falls back on the
 * locale's decoding when iconv refuses, whereas WCStoUTF8 gives up. The two spare slots are the
 * state that calls share, and atomic exchanges keep a handle with one thread at a time.
 */
#include "components/aw/strings/awConvert.h"

#include <iconv.h>

#include <algorithm>
#include <atomic>
#include <bit>
#include <cerrno>
#include <climits>
#include <cstdlib>
#include <cstring>
#include <cwchar>

namespace awString {

namespace {

// iconv, mbsrtowcs and wcsrtombs all answer (size_t)-1 on an error, so one constant serves for
// them.
constexpr std::size_t kRefused = static_cast<std::size_t>(-1);

void Report(bool* ok, bool value) {
    if (ok) *ok = value;
}

// 32-bit code points in the machine's byte order. The names without a byte order take values that are none.
constexpr const char* getWcharIDForIconv() {
    return std::endian::native == std::endian::little ? "UTF-32LE" : "UTF-32BE";
}

// To open a converter takes longer than most texts, so the last one waits here for the next text. It is never
// closed: texts are still converted while the process ends.
using Spare = std::atomic<iconv_t>;
// One slot for each direction, because a handle is bound to its pair of encodings. Null means that
// none waits or that somebody is using it. constinit makes the slots ready before any static
// constructor converts text.
constinit Spare spareDecoder, spareEncoder;

// Borrows a converter for the time of one call. The constructor takes the handle out of the slot,
// so a second thread finds null there and opens its own. Check IsOpen before Convert: a failed
// iconv_open leaves -1, which the destructor doesn't put into the slot.
class Converter {
public:
    Converter(const char* to, const char* from, Spare& spare)
        : mSpare(spare), mHandle(spare.exchange(nullptr)) {
        if (!mHandle) mHandle = iconv_open(to, from);
    }
    ~Converter() {
        if (!IsOpen()) return;
        // What it broke off isn't continued.
        iconv(mHandle, nullptr, nullptr, nullptr, nullptr);
        // Comes after the reset, since another thread may take the handle at once. If two threads
        // had a handle each, the later one finds the other's in the slot and closes it.
        if (const iconv_t surplus = mSpare.exchange(mHandle)) iconv_close(surplus);
    }
    // A copy would put the same handle back twice.
    Converter(const Converter&) = delete;
    Converter& operator=(const Converter&) = delete;

    bool IsOpen() const { return mHandle != reinterpret_cast<iconv_t>(-1); }

    // The bytes that the converted source takes; kRefused when it can't be converted or `room` is too small.
    // Without a destination only counts.
    std::size_t Convert(const void* source, std::size_t size, void* destination, std::size_t room) {
        char* in = const_cast<char*>(static_cast<const char*>(source));
        // `room` is what iconv leaves over, so the difference is what it wrote. The pointers and
        // sizes moved here are local: after a refusal the caller can still start again from the
        // beginning.
        if (destination) {
            char* out = static_cast<char*>(destination);
            const std::size_t before = room;
            return iconv(mHandle, &in, &size, &out, &room) == kRefused ? kRefused : before - room;
        }
        std::size_t total = 0;
        // E2BIG just means that the window is full; `in` and `size` stand where the next round
        // goes on. 600 ASCII letters decoded to 32 bits give 1024 + 1024 + 352 = 2400 bytes.
        while (true) {
            char window[1024];
            char* out = window;
            std::size_t left = sizeof window;
            const bool done = iconv(mHandle, &in, &size, &out, &left) != kRefused;
            if (!done && errno != E2BIG) return kRefused;
            total += sizeof window - left;
            if (done) return total;
        }
    }

private:
    Spare& mSpare;
    iconv_t mHandle;
};

// Decodes one character as the locale has it: its length in bytes, 0 at the terminator. A bad byte is '?'.
std::size_t DecodeOne(const char* source, std::size_t left, wchar_t& character) {
    std::mbstate_t state{};
    const std::size_t length =
        std::mbrtowc(&character, source, std::min<std::size_t>(left, MB_CUR_MAX), &state);
    // mbrtowc reports bad and incomplete characters as (size_t)-1 and -2, both far above
    // MB_LEN_MAX. A length of 1 then moves the caller on by a single byte.
    if (length <= MB_LEN_MAX) return length;
    character = getDefaultWChar();
    return 1;
}

// Decodes up to `count` characters with '?' for each bad byte, reads no byte behind the source's `size`, and
// fills the rest of the destination up to `count`, or its last place, with zeros.
unsigned fillWithDefaultWChar(const char* source, std::size_t size, wchar_t* destination, unsigned capacity,
                              unsigned count) {
    // Otherwise capacity - 1 would wrap around. With count 5 and capacity 4 the limit is 3, which
    // leaves the last place for the zero.
    if (destination && capacity == 0) return 0;
    const unsigned limit = destination && count >= capacity ? capacity - 1 : count;
    unsigned produced = 0;
    while (produced < limit && size > 0) {
        wchar_t character;
        const std::size_t length = DecodeOne(source, size, character);
        if (length == 0) break;
        if (destination) destination[produced] = character;
        ++produced;
        source += length;
        size -= length;
    }
    if (destination) std::fill(destination + produced, destination + limit + 1, L'\0');
    return produced;
}

void fillWithDefaultMBChar(const wchar_t* source, char* destination, unsigned count) {
    for (unsigned i = 0; i < count; ++i) {
        char bytes[MB_LEN_MAX];
        std::mbstate_t state{};
        // A character is kept if it takes exactly one byte; one that needs several becomes '?',
        // because the caller reckons with one byte for each character. The destination needs count
        // + 1 places.
        destination[i] = std::wcrtomb(bytes, source[i], &state) == 1 ? bytes[0] : getDefaultMBChar();
    }
    destination[count] = '\0';
}

std::size_t Decode(wchar_t* destination, const char* source, std::size_t capacity) {
    // The state starts at zero for each text, and `source` is a local copy, so the caller's
    // pointer doesn't move. A null destination just counts.
    std::mbstate_t state{};
    return std::mbsrtowcs(destination, &source, capacity, &state);
}

std::size_t Encode(char* destination, const wchar_t* source, std::size_t capacity) {
    std::mbstate_t state{};
    return std::wcsrtombs(destination, &source, capacity, &state);
}

}  // namespace

unsigned MBStoWCS(const char* source, unsigned sourceLength, wchar_t* destination, unsigned capacity,
                  bool* ok) {
    Report(ok, true);
    if (!source) return 0;
    const std::size_t size = std::strlen(source);
    if (sourceLength < size) return 0;
    std::size_t count = Decode(nullptr, source, 0);
    if (count == kRefused) {
        Report(ok, false);
        // The plain count failed, so the text is counted with its replacements, which must agree
        // with what the later pass writes. For kWholeText a refused text counts as 0.
        count = sourceLength == kWholeText ? 0 : fillWithDefaultWChar(source, size, nullptr, 0, sourceLength);
    }
    if (count > INT_MAX) {
        Report(ok, false);
        return 0;
    }
    if (!destination) return static_cast<unsigned>(count);
    // Equal isn't enough: three characters need a capacity of 4 for the terminator.
    if (count >= capacity) return 0;
    const std::size_t decoded = Decode(destination, source, capacity);
    if (decoded != kRefused) return static_cast<unsigned>(decoded);
    fillWithDefaultWChar(source, size, destination, capacity, static_cast<unsigned>(count));
    Report(ok, false);
    return static_cast<unsigned>(count);
}

unsigned WCStoMBS(const wchar_t* source, unsigned sourceLength, char* destination, unsigned capacity,
                  bool* ok) {
    Report(ok, true);
    if (!source) return 0;
    const std::size_t length = std::wcslen(source);
    if (sourceLength < length) return 0;
    std::size_t need = Encode(nullptr, source, 0);
    if (need == kRefused) {
        Report(ok, false);
        // fillWithDefaultMBChar writes one byte for each character, so the number of characters is
        // the size.
        need = length;
    }
    if (need > INT_MAX) {
        Report(ok, false);
        return 0;
    }
    if (!destination) return static_cast<unsigned>(need);
    if (need >= capacity) return 0;
    const std::size_t encoded = Encode(destination, source, capacity);
    if (encoded != kRefused) return static_cast<unsigned>(encoded);
    fillWithDefaultMBChar(source, destination, static_cast<unsigned>(need));
    Report(ok, false);
    return static_cast<unsigned>(need);
}

unsigned UTF8toWCS(const char* source, unsigned sourceLength, wchar_t* destination, unsigned capacity,
                   bool keepByteOrderMark, bool* ok) {
    // Starts as false, so the early returns for null or a converter that didn't open report a
    // failure.
    Report(ok, false);
    if (!source) return 0;
    const bool whole = sourceLength == kWholeText;
    if (sourceLength == 0 || (whole && !*source)) {
        Report(ok, true);
        return 0;
    }
    // The added 1 makes iconv convert the terminator like any other character.
    std::size_t size = whole ? std::strlen(source) + 1 : sourceLength;
    if (!keepByteOrderMark && size > 2 && detectUTF8BOM(source, 3) != 0) {
        source += 3;
        size -= 3;
    }
    Converter converter(getWcharIDForIconv(), "UTF-8", spareDecoder);
    if (!converter.IsOpen()) return 0;
    // Widened before the multiplication, which could overflow in 32 bits. The result is in bytes
    // and is divided by the size of a character below.
    const std::size_t bytes =
        converter.Convert(source, size, destination, std::size_t{capacity} * sizeof(wchar_t));
    if (bytes != kRefused) {
        Report(ok, true);
        return static_cast<unsigned>(bytes / sizeof(wchar_t));
    }
    // Reached for bad bytes and also for too little room; `ok` stays false. The fallback
    // overwrites what iconv had begun. Without a capacity the number of bytes is a sufficient
    // limit, since a character takes at least one.
    const unsigned limit = capacity != 0 ? capacity - 1 : static_cast<unsigned>(size);
    return fillWithDefaultWChar(source, size, destination, capacity, limit);
}

unsigned WCStoUTF8(const wchar_t* source, unsigned sourceLength, char* destination, unsigned capacity,
                   bool* ok) {
    Report(ok, false);
    if (!source) return 0;
    const bool whole = sourceLength == kWholeText;
    if (sourceLength == 0 || (whole && !*source)) {
        Report(ok, true);
        return 0;
    }
    const std::size_t length = whole ? std::wcslen(source) + 1 : sourceLength;
    Converter converter("UTF-8", getWcharIDForIconv(), spareEncoder);
    if (!converter.IsOpen()) return 0;
    const std::size_t bytes = converter.Convert(source, length * sizeof(wchar_t), destination, capacity);
    // There is no second try here, and the destination may already hold a part of the text. On
    // success U+00E9 with kWholeText gives 3: two bytes and the terminator.
    if (bytes == kRefused || bytes > INT_MAX) return 0;
    Report(ok, bytes != 0);
    return static_cast<unsigned>(bytes);
}

int detectUTF8BOM(const char* bytes, int length) {
    if (!bytes || (length >= 0 && length < 3)) return 0;
    // strncmp stops at a terminator, so with a negative length a shorter text isn't read beyond
    // its end.
    return std::strncmp(bytes, "\xEF\xBB\xBF", 3) == 0 ? 3 : 0;
}

unsigned long getMultiByteStringSize(wchar_t* destination, const char* source, unsigned long count) {
    // A bad text gives (size_t)-1, the largest value, and a result equal to `count` means that no
    // terminator was written.
    return std::mbstowcs(destination, source, count);
}

char getDefaultMBChar() {
    return '?';
}
wchar_t getDefaultWChar() {
    return L'?';
}

}  // namespace awString
