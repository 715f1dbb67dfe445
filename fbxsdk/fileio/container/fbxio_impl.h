// The state of a container, shared by the sources that implement FbxIO. Nothing else includes this.
#pragma once

#include <map>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "fbxsdk/base/fbxiotargetfile.h"
#include "fbxsdk/fileio/container/fbxchainedfile.h"
#include "fbxsdk/fileio/container/fbxcrypto.h"
#include "fbxsdk/fileio/container/fbxio.h"
#include "fbxsdk/fileio/container/fbxioasciiwriter.h"
#include "fbxsdk/fileio/container/fbxiobinarywriter.h"
#include "fbxsdk/fileio/container/fbxiobraces.h"
#include "fbxsdk/fileio/container/fbxiocontent.h"
#include "fbxsdk/fileio/container/fbxiooutput.h"
#include "fbxsdk/fileio/container/fbxiorecordreader.h"
#include "fbxsdk/fileio/container/fbxiosourcecheck.h"

namespace fbxsdk {

class FbxIO::InternalImpl {
public:
    enum EOpenKind { eRead, eCreate, eReadWrite };
    enum ESectionMode { eSectionReading, eSectionWriting };
    // Who took an embedded file: it is on disk, or the callback has it.
    enum EEmbeddedState { eEmbeddedOnDisk = 1, eEmbeddedTaken = 2 };

    struct EmbeddedFile {
        EEmbeddedState state;
        // Where it is on disk.
        FbxString path;
    };

    struct Section {
        // Position of the first record.
        std::int64_t start;
        int version;
    };

    InternalImpl(BinaryType binaryType, FbxStatus& callersStatus);
    ~InternalImpl();

    // The time-code definition of files whose times are in the legacy unit.
    static constexpr int kLegacyTicks = 127;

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
        FbxWriter* writer = nullptr;
        EOpenKind openKind = eRead;
        int fileVersion = 7700;
        bool binary = false;
        bool swap = false;
        bool encrypted = false;
        bool embedded = false;
        // Whether anything was written yet.
        bool written = false;
        // The writer gave its file up.
        bool discarded = false;

        std::vector<Section> sections;
        int openSection = -1;
        ESectionMode sectionMode = eSectionReading;
        bool passwordProtected = false;
        FbxString password;

        FbxString mediaFolder;
        // Where the caller wants the media folder, for when it is made.
        FbxString mediaFolderHint;
        // The document's own one in the system's folder for temporary files, as soon as it was asked for.
        FbxString temporaryFolder;
        FbxString scratchPath;
        // By the names in the document, and by their keys.
        std::map<std::string, EmbeddedFile> embeddedNames;
        // Where no other file may go. This says nothing about names: a document that was saved in place names
        // its files by where they were.
        std::set<std::string> takenPaths;
        // The numbered folders before this one have an embedded file of that path's name.
        std::map<std::string, int> firstFreeNumbers;
        bool haveLoadedEmbeddedFile = false;
    };
    Project project;
    // The file under construction of a project created by path.
    FbxIOTargetFile targetFile;

    // ---- Reading.
    FbxIOContent content;
    FbxIOBraces braces;
    FbxIORecordReader reader;
    // What the last reading of a boolean array gave.
    std::unique_ptr<bool[]> booleans;

    // How to read the loaded bytes.
    FbxIOSource GetSource(std::string_view bytes) const;
    bool BinaryReadHeader(std::uint64_t& end);
    bool ASCIIReadHeader();
    // Makes the header extension's records the ones being read, when there is one; false when they are not
    // sound. Moves `position` past it in a binary file.
    bool OpenHeaderExtension(std::uint64_t& position, bool& found);
    bool OpenBinaryHeaderExtension(std::uint64_t& position, bool& found);
    bool OpenAsciiHeaderExtension(bool& found);
    bool StartDeciphering(std::uint64_t& position, bool wholeFileCheck);
    // The key from the block of random bytes at `position`, which moves past it.
    bool ReadEncryptionKey(std::uint64_t& position, FbxBlockCipher::Block& key);
    void BinaryReadSectionPosition(std::int64_t start);
    // What stands behind the open section's records: the check of the file's source.
    FbxIOSourceMark BinaryReadSectionFooter();
    // The footer that ends at `end`: the start of its section, 0 for the main one, and the section's version.
    bool BinaryReadExtensionCode(std::int64_t end, std::int64_t& start, int& version);

    enum class EExtraction { eExtracted, ePlaceRefused, eNotWritten };
    // Writes the current record's raw values into a new file that takes the target's place. After a failure
    // the target is as it was.
    EExtraction ExtractTo(const FbxString& target, unsigned int permissions);
    // Calls take(bytes, size) for each raw value of the current record that isn't empty, until it gives
    // false.
    template <typename Take>
    bool ForEachRawValue(Take&& take) {
        FbxIOFieldInstance* record = reader.GetRecord();
        if (record) record->Rewind();
        while (record && record->valueIndex < record->valueCount) {
            int size;
            const void* bytes = reader.ReadRaw(size);
            if (bytes && !take(static_cast<const char*>(bytes), static_cast<std::size_t>(size))) return false;
        }
        return true;
    }
    // The first of a name stays.
    void EnterEmbedded(const FbxString& name, EEmbeddedState state, const FbxString& path);
    // What tells the current record's file from others: its name, and without a folder its content, too. What
    // the callback took goes by its name.
    FbxString GetEmbeddedKey(const FbxString& name);
    // Offers the current record's file to the callback, if there is one. Its answer is a state: on disk when
    // the file is to be written there, 0 when nobody gets it.
    int OfferEmbedded(const FbxString& name, FbxClassId dataHint);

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
    // Sets the status to "File is corrupted" with the file's path; false.
    bool FailAsCorrupted(FbxStatus::EStatusCode code = FbxStatus::eInvalidFile);
    // Ends the section being written, footer included; false when not everything reached the file.
    bool FinishSection();
    // Writes a block of random bytes and takes the key from it.
    FbxBlockCipher::Block WriteEncryptionKey();
    void BinaryWriteSectionFooter(std::int64_t sectionStart, int version);
    // The creation time as the text that the marks of a section are made with.
    FbxString GetMangledTime() const;
    // Leaves the open section.
    void ProjectClearSection();
    void ClearProject();

    // Whether a value can be written now. Without an open record it can, but is the last: the status is set.
    bool BeginValue();
    // Whether the value is its record's first.
    bool IsFirst() const { return valueIndex == 1; }
    template <typename T>
    void WriteNumber(char code, T value);
    template <typename T>
    void FieldWriteArrayImpl(char code, int count, const T* data, int size, int stride);
};

}  // namespace fbxsdk
