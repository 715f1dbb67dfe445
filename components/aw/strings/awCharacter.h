// Classes and case of one character. ASCII characters have the classes of the "C" locale, wide ones from 128
// on those of the current locale; bytes from 0x80 on belong to no class. A few symbols that stand among
// letters in East Asian text count as letters (isLetterModifier). Any thread may call these; case and wide
// classes follow the locale in force.
#pragma once

namespace awString {

bool isAscii(char c);
bool isAscii(wchar_t c);
// True when every character of the text is below 0x80; also for null.
bool isAscii(const char* text);

bool isUpper(char c);
bool isUpper(wchar_t c);
bool isLower(char c);
bool isLower(wchar_t c);
// '0' to '9' and no other digits.
bool isDigit(char c);
bool isDigit(wchar_t c);
bool isXDigit(char c);
bool isXDigit(wchar_t c);
bool isAlnum(char c);
bool isAlnum(wchar_t c);
bool isAlpha(char c);
bool isAlpha(wchar_t c);
bool isLetterModifier(char c);
bool isLetterModifier(wchar_t c);
bool isSpace(char c);
bool isSpace(wchar_t c);
bool isPunct(char c);
bool isPunct(wchar_t c);
bool isPrint(char c);
bool isPrint(wchar_t c);
bool isGraph(char c);
bool isGraph(wchar_t c);
bool isCntrl(char c);
bool isCntrl(wchar_t c);
bool isNewLine(char c);
bool isNewLine(wchar_t c);
bool isTab(char c);
bool isTab(wchar_t c);

char toUpper(char c);
wchar_t toUpper(wchar_t c);
char toLower(char c);
wchar_t toLower(wchar_t c);

}  // namespace awString
