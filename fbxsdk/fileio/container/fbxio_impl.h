// The state of a container, shared by the sources that implement FbxIO. Nothing else includes this.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "fbxsdk/fileio/container/fbxchainedfile.h"
#include "fbxsdk/fileio/container/fbxio.h"
#include "fbxsdk/fileio/container/fbxioasciiwriter.h"
#include "fbxsdk/fileio/container/fbxiobinarywriter.h"
#include "fbxsdk/fileio/container/fbxiooutput.h"
#include "fbxsdk/fileio/container/fbxiotargetfile.h"

namespace fbxsdk {

class FbxIO::InternalImpl {
public:
    enum EOpenKind { eRead, eCreate, eReadWrite };
    enum ESectionMode { eSectionReading, eSectionWriting };
    // Who took an embedded file: it is on disk, or the callback has it.
    enum EEmbeddedState { eEmbeddedOnDisk = 1, eEmbeddedTaken = 2 };

    struct Section {
        // Position of the first record.
        std::int64_t start;
        int version;
    };

    InternalImpl(BinaryType binaryType, FbxStatus& callersStatus);
    ~InternalImpl();

    // ---- Settings, kept from project to project.
    const BinaryType type;
    FbxStatus& status;
    unsigned int cacheSize = 8;
    bool fbx7Support = false;
    bool compressArrays = false;
    int compressMinimumSize = 1024;
    int compressLevel = 3;
    int timeCodeDefinition;
    bool beforeVersion6 = false;
    FbxLocalTime creationTime;
    FbxXRefManager* xrefManager = nullptr;
    FbxEmbeddedFileCallback* embeddedFileCallback = nullptr;

    // ---- The project. Everything down to the writers goes with it.
    struct Project {
        // The top of the stream chain; `base` is its bottom link.
        std::unique_ptr<FbxChainedFile> stream = std::make_unique<FbxChainedFile>();
        FbxChainedFile* base = stream.get();
        FbxString name;
        FbxString dataDirectory;
        FbxString fileName;
        // What messages name.
        FbxString fullPath;
        FbxReader* reader = nullptr;
        FbxWriter* writer = nullptr;
        EOpenKind openKind = eRead;
        int fileVersion = 7700;
        bool binary = false;
        bool swap = false;
        bool encrypted = false;
        bool embedded = false;
        // The writer gave its file up.
        bool discarded = false;

        std::vector<Section> sections;
        int openSection = -1;
        ESectionMode sectionMode = eSectionReading;
        bool passwordProtected = false;
        FbxString password;

        FbxString mediaFolder;
        FbxString scratchPath;
        std::map<std::string, EEmbeddedState> embeddedNames;
        bool haveLoadedEmbeddedFile = false;
    };
    Project project;
    // The file under construction of a project created by path.
    FbxIOTargetFile targetFile;

    // ---- Writing.
    FbxIOOutput output;
    FbxIOBinaryWriter binaryWriter;
    FbxIOAsciiWriter asciiWriter;
    // 0 without an open record, then 1 plus the number of its values.
    int valueIndex = 0;

    bool IsOpen() const { return project.stream->IsOpen(); }
    bool CanWrite() const { return !status.Error() && IsOpen(); }
    bool IsWritten() const { return project.openKind != eRead && project.sectionMode == eSectionWriting; }
    int GetSectionVersion(int section) const;

    // The common start of the create operations.
    void BeginCreate(FbxWriter* writer, bool binary, bool encrypted, int version);
    // Connects the writers to the stream; false, with the status set, when it is not open.
    bool StartWriting();
    bool FailToCreate();
    // Ends the section being written, footer included; false when not everything reached the file.
    bool FinishSection();
    void WriteSectionFooter(std::int64_t sectionStart, int version);
    // The creation time as the text that the marks of a section are made with.
    FbxString GetMangledTime() const;
    // Leaves the open section.
    void ClearSection();
    void ClearProject();

    // Whether a value can be written now. Without an open record it can, but is the last: the status is set.
    bool BeginValue();
    // Whether the value is its record's first.
    bool IsFirst() const { return valueIndex == 1; }
    template <typename T>
    void WriteNumber(char code, T value);
    template <typename T>
    void WriteArray(char code, int count, const T* data, int size, int stride);
};

}  // namespace fbxsdk
