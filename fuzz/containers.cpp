/*
 * Feeds fuzzed bytes to FbxIO as a file in memory and reads the records of its main and extension
 * sections with getters that fit their values and with ones that don't. The first byte decides
 * which of the two targets at the end takes an input; the other ignores it. MakeFile completes the
 * bytes, ReadProject opens them once for each binary type, and ReadRecords goes down through the
 * nested blocks. The targets return nothing but empty strings, so faults show as crashes or
 * sanitizer reports.
 */
#include <iterator>

#include "fbxsdk/base/storedbytes.h"
#include "fbxsdk/fileio/container/fbxio.h"
#include "fbxsdk/fileio/container/fbxmemoryfile.h"
#include "fuzz/targets.h"

namespace fbxsdk {

namespace {

// Reads both ends, which the sanitizers watch.
template <class T>
void UseArray(const T* values, int count) {
    // With a count of zero the pointer isn't touched and may be null; with any other, it must
    // point to that many elements.
    if (count <= 0) return;
    [[maybe_unused]] volatile T end = values[0];
    end = values[count - 1];
}

// The getter is a template argument, not a parameter, so that each instance has the plain
// signature that the table below takes.
template <auto Read>
void ReadArray(FbxIO& io) {
    int count = 0;
    UseArray((io.*Read)(count), count);
}

using Getter = void (*)(FbxIO&);
// ReadRecords goes through this table in turn, whatever the type of the value it stands at.
constexpr Getter kGetters[] = {
    [](FbxIO& io) { io.FieldReadCH(); },
    [](FbxIO& io) { io.FieldReadB(); },
    [](FbxIO& io) { io.FieldReadI(); },
    [](FbxIO& io) { io.FieldReadLL(); },
    [](FbxIO& io) { io.FieldReadUShort(); },
    [](FbxIO& io) { io.FieldReadF(); },
    [](FbxIO& io) { io.FieldReadD(); },
    [](FbxIO& io) { io.FieldReadT(); },
    [](FbxIO& io) { io.FieldReadTS(); },
    [](FbxIO& io) { UseArray(io.FieldReadC(), 1); },
    [](FbxIO& io) { UseArray(io.FieldReadS(), 1); },
    [](FbxIO& io) {
        int size = 0;
        const void* bytes = io.FieldReadR(&size);
        UseArray(static_cast<const char*>(bytes), size);
    },
    [](FbxIO& io) {
        double values[4];
        io.FieldRead4D(values);
    },
    ReadArray<&FbxIO::FieldReadArrayB>,
    ReadArray<&FbxIO::FieldReadArrayUShort>,
    ReadArray<&FbxIO::FieldReadArrayI>,
    ReadArray<&FbxIO::FieldReadArrayLL>,
    ReadArray<&FbxIO::FieldReadArrayF>,
    ReadArray<&FbxIO::FieldReadArrayD>,
};

void ReadFittingValue(FbxIO& io) {
    int count = 0;
    switch (io.FieldReadGetType()) {
        case 'S':
            UseArray(io.FieldReadS(), 1);
            break;
        case 'R':
            UseArray(static_cast<const char*>(io.FieldReadR(&count)), count);
            break;
        case 'F':
        case 'D':
            io.FieldReadD();
            break;
        case 'b':
        case 'c':
            UseArray(io.FieldReadArrayBytes(count), count);
            break;
        case 'i':
            UseArray(io.FieldReadArrayI(count), count);
            break;
        case 'l':
            UseArray(io.FieldReadArrayLL(count), count);
            break;
        case 'f':
            UseArray(io.FieldReadArrayF(count), count);
            break;
        case 'a':
        case 'd':
            UseArray(io.FieldReadArrayD(count), count);
            break;
        // Type codes not listed above go to the integer getter; if that takes nothing, the
        // caller's loop ends.
        default:
            io.FieldReadLL();
    }
}

// The container takes any depth, this function's stack doesn't.
constexpr int kDeepest = 500;

// Each record is read twice: by the types of its values, then by other ones.
void ReadRecords(FbxIO& io, int depth = 0) {
    // Runs on from record to record at one depth, so that neighbours meet different getters: a
    // record of 3 values uses entries 0 to 3, and the next one starts at entry 4.
    std::size_t choice = 0;
    for (int name = 0; name < io.FieldGetCount(); ++name) {
        const std::string recordName = io.FieldGetName(name);
        const int count = io.FieldGetInstanceCount(recordName.c_str());
        for (int instance = 0; instance < count; ++instance) {
            io.FieldReadBegin(name, instance);
            while (io.FieldReadGetRemain() > 0) {
                const int remaining = io.FieldReadGetRemain();
                ReadFittingValue(io);
                // A value that no getter moves past would otherwise keep this loop going for ever.
                if (io.FieldReadGetRemain() == remaining) break;
            }
            io.FieldReadBegin(name, instance);
            // Counting down to 0 makes one read more than there are values, which tries the end of
            // the record. A record of 1000 values or more fails the condition at once and gets no
            // second pass.
            for (int value = io.FieldReadGetCount(); value >= 0 && value < 1000; --value)
                kGetters[choice++ % std::size(kGetters)](io);
            // A block is ended only if it was begun. At the depth limit the blocks are passed over
            // and the walk goes on with the next record.
            if (depth < kDeepest && io.FieldReadBlockBegin()) {
                ReadRecords(io, depth + 1);
                io.FieldReadBlockEnd();
            }
            io.FieldReadEnd();
        }
    }
}

void ReadProject(const std::vector<char>& bytes, FbxIO::BinaryType type, bool wholeFileCheck) {
    FbxReadOnlyMemoryFile file;
    if (!file.Open(bytes.data(), bytes.size())) return;
    FbxStatus status;
    FbxIO io(type, status);
    io.Fbx7Support(true);
    FbxIOFileHeaderInfo headerInfo;
    if (!io.ProjectOpen(&file, nullptr, wholeFileCheck, false, &headerInfo)) return;
    if (io.ProjectOpenMainSection()) {
        io.IsPasswordProtected();
        ReadRecords(io);
        io.ProjectCloseSection();
    }
    for (int extension = 0; extension < io.ProjectGetExtensionSectionCount(); ++extension) {
        if (!io.ProjectOpenExtensionSection(extension)) continue;
        ReadRecords(io);
        io.ProjectCloseSection();
    }
    const bool isEncrypted = io.IsEncrypted();
    io.ProjectClose();
    // An encrypted file is read once more with the check of the whole file. That second call
    // passes true, so there is no third.
    if (isEncrypted && !wholeFileCheck) ReadProject(bytes, type, true);
}

std::string ReadContainer(std::string_view input) {
    const std::vector<char> bytes = MakeFile(input);
    ReadProject(bytes, FbxIO::e64Bit, false);
    ReadProject(bytes, FbxIO::e32Bit, false);
    return {};
}

}  // namespace

bool IsAscii(std::string_view input) {
    return input.starts_with(';');
}

std::vector<char> MakeFile(std::string_view input) {
    std::vector<char> bytes;
    bytes.reserve(kSignature.size() + input.size());
    if (!IsAscii(input)) bytes.assign(kSignature.begin(), kSignature.end());
    bytes.insert(bytes.end(), input.begin(), input.end());
    // Drops the room that was reserved for a signature but not used by ASCII input, so that a read
    // past the last byte can leave the allocation and be noticed.
    bytes.shrink_to_fit();
    return bytes;
}

std::string ReadBinaryContainer(std::string_view input) {
    return IsAscii(input) ? std::string() : ReadContainer(input);
}

std::string ReadAsciiContainer(std::string_view input) {
    return IsAscii(input) ? ReadContainer(input) : std::string();
}

}  // namespace fbxsdk
