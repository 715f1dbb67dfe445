// Text between wide characters (32-bit code points) and bytes, in the current locale's encoding or in UTF-8.
//
// Each converter works in two passes: without a destination it answers how many units the text takes, with
// one it converts. Lengths and capacities count units; a source length of kWholeText means up to the
// terminator, and a capacity has room for one. Results leave the terminator out, unless a line below says
// otherwise. `ok` may be null; it ends true when nothing was replaced or refused. What can't be converted
// becomes '?'. Nothing is thrown. Any thread may call these while nobody changes the locale.
#pragma once

namespace awString {

inline constexpr unsigned kWholeText = 0xFFFFFFFFu;

// From and to the encoding of the current locale. A source length below the text's own gives 0, and so does a
// destination without room for text and terminator.
unsigned MBStoWCS(const char* source, unsigned sourceLength, wchar_t* destination, unsigned capacity,
                  bool* ok);
unsigned WCStoMBS(const wchar_t* source, unsigned sourceLength, char* destination, unsigned capacity,
                  bool* ok);

// From UTF-8. Bytes that aren't UTF-8 are decoded once more as the locale has it. With kWholeText the
// terminator is converted and counted, too; else the destination gets none.
unsigned UTF8toWCS(const char* source, unsigned sourceLength, wchar_t* destination, unsigned capacity,
                   bool keepByteOrderMark, bool* ok);
// To UTF-8. A character that has no such form refuses the whole text: 0.
unsigned WCStoUTF8(const wchar_t* source, unsigned sourceLength, char* destination, unsigned capacity,
                   bool* ok);

// 3 when the bytes begin with the byte-order mark of UTF-8, else 0; a length of -1 means up to the
// terminator.
int detectUTF8BOM(const char* bytes, int length);

// The C library's mbstowcs.
unsigned long getMultiByteStringSize(wchar_t* destination, const char* source, unsigned long count);

// What stands for a character that can't be converted.
char getDefaultMBChar();
wchar_t getDefaultWChar();

}  // namespace awString
