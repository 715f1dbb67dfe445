// What the fuzz targets do with one input. The tests replay the corpora through the same functions. Each
// gives a text that says what went wrong, empty when nothing did; crashes, leaks and endless work show by
// themselves. An input is an ASCII file when it begins with ';', else a binary one without its signature.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace fbxsdk {

bool IsAscii(std::string_view input);
// Its memory ends where the file does, so that the sanitizers see every byte read too many.
std::vector<char> MakeFile(std::string_view input);

// Read every record of a container, in both header widths, with fitting and with unfitting getters. Each
// passes over the other's inputs.
std::string ReadBinaryContainer(std::string_view input);
std::string ReadAsciiContainer(std::string_view input);
// Reads a file into a scene as a host does, and uses what came.
std::string ImportScene(std::string_view input);
// What was read without an error is written, read and written again: both files written must say the same.
std::string RoundTripScene(std::string_view input);
// Read a vertex cache through the cache object. The input of the first is the inside of a description's root
// element, a zero byte, and a data file; the others take the file itself.
std::string ReadDescribedCache(std::string_view input);
std::string ReadPointCache(std::string_view input);
std::string ReadArchive(std::string_view input);

}  // namespace fbxsdk
