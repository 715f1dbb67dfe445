// Shows the records of an FBX file as text, one a line and sorted by name, so that two files can be compared.
// What differs from write to write is left out or made alike: object ids become numbers in order of
// appearance, and the time of creation is skipped.
#pragma once

#include <cctype>
#include <cmath>
#include <cstdio>
#include <map>
#include <string>

#include "fbxsdk/fileio/container/fbxio.h"
#include "fbxsdk/fileio/container/fbxmemoryfile.h"

namespace fbxsdk {

class RecordDump {
public:
    // Empty when the file doesn't open.
    static std::string File(const std::string& path) {
        return Show([&](FbxIO& io) { return io.ProjectOpen(path.c_str(), nullptr); });
    }
    // The same for the bytes of a file.
    static std::string Bytes(const std::string& bytes) {
        FbxReadOnlyMemoryFile file;
        return Show([&](FbxIO& io) {
            return file.Open(bytes.data(), bytes.size()) && io.ProjectOpen(&file, nullptr);
        });
    }

private:
    template <class Open>
    static std::string Show(Open open) {
        for (const FbxIO::BinaryType type : {FbxIO::e64Bit, FbxIO::e32Bit}) {
            FbxStatus status;
            FbxIO io(type, status);
            io.Fbx7Support(true);
            if (!open(io)) continue;
            std::string text;
            AddRecords(io, 0, text);
            io.ProjectClose();
            return WithoutIds(text);
        }
        return {};
    }

    static void AddRecords(FbxIO& io, int depth, std::string& text) {
        for (int name = 0; name < io.FieldGetCount(); ++name) {
            const std::string recordName = io.FieldGetName(name);
            if (recordName == "FileId" || recordName.starts_with("CreationTime")) continue;
            const int count = io.FieldGetInstanceCount(recordName.c_str());
            for (int instance = 0; instance < count; ++instance) {
                io.FieldReadBegin(name, instance);
                text.append(2 * depth, ' ').append(recordName).append(":");
                while (io.FieldReadGetRemain() > 0)
                    text.append(" ").append(Value(io));
                text.append("\n");
                if (io.FieldReadBlockBegin()) {
                    AddRecords(io, depth + 1, text);
                    io.FieldReadBlockEnd();
                }
                io.FieldReadEnd();
            }
        }
    }

    static std::string Value(FbxIO& io) {
        switch (io.FieldReadGetType()) {
            case 'F':
            case 'D':
                return Number(io.FieldReadD());
            case 'C':
            case 'B':
            case 'Z':
            case 'Y':
            case 'I':
            case 'L':
                return std::to_string(io.FieldReadLL());
            case 'R': {
                int size = 0;
                const auto* bytes = static_cast<const char*>(io.FieldReadR(&size));
                return Quoted(std::string(bytes, size));
            }
            case 'i':
                return Array(io, &FbxIO::FieldReadArrayI);
            case 'l':
                return Array(io, &FbxIO::FieldReadArrayLL);
            case 'f':
                return Array(io, &FbxIO::FieldReadArrayF);
            case 'a':
            case 'd':
                return Array(io, &FbxIO::FieldReadArrayD);
            case 'b':
                return Array(io, &FbxIO::FieldReadArrayB);
            case 'c':
                return Array(io, &FbxIO::FieldReadArrayBytes);
            default:
                return Quoted(io.FieldReadS());
        }
    }

    template <class T>
    static std::string Array(FbxIO& io, const T* (FbxIO::*read)(int&)) {
        int count = 0;
        const T* values = (io.*read)(count);
        std::string text = "[";
        for (int i = 0; i < count; ++i)
            text.append(i > 0 ? " " : "").append(Number(static_cast<double>(values[i])));
        return text + "]";
    }
    static std::string Number(double value) {
        // In a form that nobody takes for an id.
        const char* format = std::abs(value) >= 1e12 ? "%.14e" : "%.15g";
        char text[32];
        std::snprintf(text, sizeof text, format, value);
        return text;
    }
    static std::string Quoted(const std::string& text) { return "\"" + text + "\""; }

    // Ids are addresses: no other whole number of these files has as many digits. In a name they may stand by
    // chance.
    static std::string WithoutIds(const std::string& text) {
        const auto isInName = [&text](std::size_t i) {
            return i < text.size() && std::isalpha(static_cast<unsigned char>(text[i]));
        };
        std::string result;
        std::map<std::string, int> ids;
        for (std::size_t i = 0; i < text.size();) {
            std::size_t end = i;
            while (end < text.size() && std::isdigit(static_cast<unsigned char>(text[end])))
                ++end;
            if (end - i >= 13 && (i == 0 || text[i - 1] != '.') && !isInName(i - 1) && !isInName(end)) {
                result.append("#").append(std::to_string(
                    ids.emplace(text.substr(i, end - i), static_cast<int>(ids.size())).first->second));
            } else {
                result.append(text, i, end - i);
            }
            if (end == i) result += text[end++];
            i = end;
        }
        return result;
    }
};

}  // namespace fbxsdk
