// The container through which every FBX reader and writer touches a file: named records with typed values and
// nested lists of records, in a binary or an ASCII encoding.
//
// Reading: open a project; its main section is opened with it unless told otherwise. FieldReadBegin selects
// the next unread record of a name, FieldReadEnd is done with it; in between its values are read one by one,
// and FieldReadBlockBegin and FieldReadBlockEnd enter and leave its child records. Writing: create a project;
// each record is a FieldWriteBegin, its values, for child records a FieldWriteBlockBegin, these records and a
// FieldWriteBlockEnd, and a FieldWriteEnd.
//
// Failures go to the FbxStatus given at construction, and while it holds an error nothing more is written. A
// file created by path takes the target's place when the project closes without an error, never before.
// A container belongs to one reader or writer and to one thread at a time.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string_view>

#include "fbxsdk/base/fbxstatus.h"
#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/base/fbxtime.h"
#include "fbxsdk/base/fwd.h"
#include "fbxsdk/fileio/container/fbxiofileheaderinfo.h"
#include "fbxsdk/fileio/container/fbxreadbudget.h"
#include "fbxsdk/objects/fbxclassid.h"

namespace fbxsdk {

class FbxEmbeddedFileCallback;
class FbxIOTexts;

// The number of a file version's name ("FBX201400" gives 201400); -1 for an unknown one.
int FbxFileVersionStrToInt(const char* version);

class FbxIO {
public:
    // The width of the numbers in binary record headers: 64 bits from file version 7500 on.
    enum BinaryType { e32Bit, e64Bit };

    // Clears `status`, which must outlive the container.
    FbxIO(BinaryType type, FbxStatus& status);
    // Closes the project as ProjectClose does.
    virtual ~FbxIO();
    FbxIO(const FbxIO&) = delete;
    FbxIO& operator=(const FbxIO&) = delete;

    // Turns the current record, which holds a media file's bytes, into a file, or hands the bytes to the
    // callback. `fileName` and `relativeFileName` become those of the file. `fileCreated` may be null.
    virtual bool FieldReadEmbeddedFile(FbxString& fileName, FbxString& relativeFileName,
                                       const char* mediaFolder = "", bool* fileCreated = nullptr,
                                       FbxClassId dataHint = FbxClassId());

    // The one given at construction.
    FbxStatus& GetStatus() const;

    // ---- Settings: they outlive a project.

    // Size of the file buffer in KiB; 0 for none.
    void CacheSize(unsigned int kiloBytes);
    unsigned int CacheSize() const;
    // Allows what files of version 7000 and above hold: arrays, longer ASCII lines.
    void Fbx7Support(bool support);
    bool Fbx7Support() const;
    // Whether arrays are compressed in binary files; false without Fbx7Support.
    void CompressArrays(bool compress);
    bool CompressArrays() const;
    // The smallest array, in bytes, worth compressing.
    void CompressMinimumSize(int bytes);
    int CompressMinimumSize() const;
    // 0 (none) to 9 (smallest).
    void CompressLevel(int level);
    int CompressLevel() const;
    // Marks the content as laid out in the way of files before version 6000.
    void SetIsBeforeVersion6(bool before);
    bool IsBeforeVersion6() const;
    // What the file being read may make of its bytes, in all documents inside it.
    FbxReadBudget& GetReadBudget() { return mReadBudget; }
    // How many documents inside the document are being read or written: for InNestedDocument.
    int& NestedDocumentDepth() { return mNestedDocumentDepth; }
    // Resolves the folders for extracted media; may be null.
    void ProjectSetXRefManager(FbxXRefManager* manager);
    FbxXRefManager* ProjectGetXRefManager() const;

    // ---- Opening. `wholeFileCheck` tests the checksum of an encrypted file; `headerInfo` may be null.

    bool ProjectOpen(const char* path, FbxReader* reader, bool wholeFileCheck = false,
                     bool openMainSection = true, FbxIOFileHeaderInfo* headerInfo = nullptr);
    // The file stays the caller's, who keeps it open as long as the project.
    bool ProjectOpen(FbxFile* file, FbxReader* reader, bool wholeFileCheck = false,
                     bool openMainSection = true, FbxIOFileHeaderInfo* headerInfo = nullptr);
    bool ProjectOpen(FbxStream* stream, void* streamData, FbxReader* reader, bool wholeFileCheck = false,
                     bool openMainSection = true, FbxIOFileHeaderInfo* headerInfo = nullptr);
    // The block must come from FbxMalloc when an extension section is to be added to it.
    bool ProjectOpen(void* address, unsigned int size, FbxReader* reader, bool wholeFileCheck = false,
                     bool openMainSection = true, FbxIOFileHeaderInfo* headerInfo = nullptr);
    // Takes the path as it stands and, without a recognisable header, the file as old ASCII text.
    bool ProjectOpenDirect(const char* path, FbxReader* reader, bool wholeFileCheck = false,
                           bool openMainSection = true, FbxIOFileHeaderInfo* headerInfo = nullptr);

    // ---- Creating. The forms named "Empty" leave the header to the ProjectWrite operations.

    // The block comes from FbxMalloc and grows; take it back with ProjectClose.
    bool ProjectCreate(void* address, unsigned int size, FbxWriter* writer, bool binary, bool encrypted,
                       FbxIOFileHeaderInfo* headerInfo = nullptr);
    bool ProjectCreate(const char* path, FbxWriter* writer, bool binary, bool encrypted,
                       FbxIOFileHeaderInfo* headerInfo = nullptr);
    bool ProjectCreate(FbxStream* stream, void* streamData, FbxWriter* writer, bool binary, bool encrypted,
                       FbxIOFileHeaderInfo* headerInfo = nullptr);
    bool ProjectCreateEmpty(const char* path, FbxWriter* writer, int version, bool binary, bool encrypted);
    bool ProjectCreateEmpty(FbxStream* stream, void* streamData, FbxWriter* writer, int version, bool binary,
                            bool encrypted);
    // Writes straight into the named file.
    bool ProjectCreateDirect(const char* path, FbxWriter* writer, bool binary, bool encrypted,
                             FbxIOFileHeaderInfo* headerInfo = nullptr);

    // ---- Closing.

    // Hands everything written so far to the file; false, with the status set, when it did not take it.
    bool ProjectFlush();
    // The file being written is not to be kept: closing removes it and leaves an older file of its name
    // alone.
    void ProjectDiscard();
    // Ends the open section and closes the file; with both arguments, a memory project's block goes to the
    // caller. False, with the status set, when what was written could not be kept.
    bool ProjectClose(void** buffer = nullptr, std::size_t* size = nullptr);
    // As ProjectClose, ready for the next project.
    void ProjectReset();
    // Forgets the project without finishing it; the settings stay.
    void ProjectClear();
    // For a writer that saves under another name first: the name, and the swap into the final file's place.
    // The message is cut to the size of its buffer, which may be null.
    const char* GetTmpProjectName(const char* name);
    bool SwapFromTmpProject(const char* name, char* message = nullptr, int messageSize = 260);

    // ---- The file's header.

    bool ProjectWriteHeader(FbxIOFileHeaderInfo* headerInfo);
    bool ProjectWriteExtendedHeader(FbxIOFileHeaderInfo* headerInfo);
    // The same in steps, for a writer that adds records of its own to the header extension.
    bool ProjectWrite_BeginFileHeader();
    bool ProjectWrite_BeginExtendedHeader();
    bool ProjectWrite_WriteExtendedHeader(const FbxIOFileHeaderInfo* headerInfo);
    bool ProjectWrite_EndExtendedHeader();
    bool ProjectWrite_EndFileHeader();
    // The records that open each section of a binary file.
    bool ProjectWriteSectionHeader();

    bool IsBinary() const;
    bool IsEncrypted() const;
    // Whether takes are stored in the document itself.
    bool IsEmbedded() const;
    void SetEmbedded(bool embedded);
    // Major × 1000 + minor × 100 + revision.
    int GetFileVersionNumber() const;
    static void ProjectConvertVersionNumber(int version, int& major, int& minor, int& revision);
    // As "2020-12-31 23:59:59:999".
    FbxString GetCreationTime() const;
    void SetCreationTime(const FbxString& time);
    FbxString GetMangledCreationTime() const;
    int GetTCDefinition() const;
    // Whether tick counts in the file are of the older unit.
    bool NeedTCConversion() const;

    // ---- Sections: the main one holds the document, extensions may follow it in a binary file.

    bool ProjectOpenMainSection();
    bool ProjectOpenSection(int section);
    bool ProjectOpenExtensionSection(int extension);
    // Starts an extension for writing, in place of the last one when `overwrite` is set.
    bool ProjectCreateExtensionSection(bool overwrite);
    // False, with the status set, when what was written did not all reach the file.
    bool ProjectCloseSection();
    int ProjectGetExtensionSectionCount() const;
    // -1 when none is open.
    int ProjectGetCurrentSection() const;
    // 0 reading, 1 writing.
    int ProjectGetCurrentSectionMode() const;
    int ProjectGetSectionVersion(int section) const;
    int ProjectGetCurrentSectionVersion() const;

    // A password gates reading only: what it protects is not enciphered with it.
    bool WritePassword(const char* password);
    bool CheckPassword(const char* password);
    bool IsPasswordProtected() const;

    // ---- Names and folders. Texts stay valid until the next call of one of these.

    // The file name without its folder.
    const char* GetFilename() const;
    // The size of the file being read, which bounds whatever a number in it can promise.
    std::uint64_t GetFileSize() const;
    void GetMemoryFileInfo(void*& address, std::size_t& size);
    const char* GetRelativePath(const char* path);
    const char* GetRelativeFilePath(const char* path);
    const char* GetFullPath(const char* path);
    const char* GetFullFilePath(const char* path);
    // The absolute folder in which the document lies; "" for one that is no file.
    FbxString GetDocumentFolder() const;
    // The document's path with another extension, as a folder; "" when it is missing and not to be made.
    FbxString GetDirectory(bool create, const char* extension);
    FbxString GetDataDirectory(bool create);
    // Where extracted media go.
    FbxString GetMediaDirectory(bool create, const char* folderHint = nullptr);
    bool ProjectCreateEmbeddedFolder(const FbxXRefManager& manager, FbxString& folder,
                                     const char* folderHint = nullptr);
    // Where a container template goes; "" for a name that could lead out of the media folder.
    FbxString GetContainerTemplateDirectory(const char* templateName, bool create);
    void SetEmbeddingExtractionFolder(const char* folder);
    const char* GetEmbeddingExtractionFolder() const;
    // A path in `folder`, or in a numbered folder below it, that no media file of this project has.
    void GetUnusedEmbeddedName(const FbxString& folder, const FbxString& name, FbxString& result,
                               bool createFolder);
    void SetEmbeddedFileCallback(FbxEmbeddedFileCallback* callback);
    bool GetHaveEmbeddedFileCallback() const;
    // Whether the current record holds any byte of such a file; some programs write it without.
    bool FieldReadHasContent();
    // Whether the project's reader asked for any embedded file.
    bool GetHaveLoadedEmbededFile() const;
    // In fact an Adler-32 sum: folders of earlier sessions are named by it.
    static FbxString ComputeCRC32AsHex(const char* text);

    // ---- Reading records. Names match in any letter case. What a reader returns by pointer is valid until
    // the same record's next such value is read, or its list is left.

    // Selects the next unread record of that name, or the given one, and its first value.
    bool FieldReadBegin(const char* name);
    bool FieldReadBegin(const char* name, int instance);
    bool FieldReadBegin(int nameIndex, int instance);
    // Done with the record: the next FieldReadBegin takes the following one.
    void FieldReadEnd();
    // Enters and leaves the record's list of child records.
    bool FieldReadBlockBegin();
    void FieldReadBlockEnd();
    // The same for a record that may have no such list: it gets an empty one.
    bool FieldReadOptionalBlockBegin();
    bool FieldReadIsBlock() const;
    // Whether anything of this project that was asked for is damaged: a hole in the file took records, or an
    // array contradicts its own count, length or checksum.
    bool HasDamage() const;
    // Makes every record of the list unread again.
    void FieldReadResetPosition();
    // The distinct names of the list, in sorted order.
    int FieldGetCount() const;
    const char* FieldGetName(int index) const;
    int FieldGetInstanceCount(const char* name) const;
    // Values of the record: all, those not yet read, and the type code of the next one.
    int FieldReadGetCount() const;
    int FieldReadGetRemain() const;
    char FieldReadGetType() const;
    // The next `count` values of a record of a binary file as they stand there, so that who knows them
    // needn't read them again; empty when there are fewer, and in a text file. The other passes over them.
    std::string_view FieldReadGetBytes(int count) const;
    void FieldReadSkip(int count);
    // Does nothing: any name is valid.
    void CheckValidityOfFieldName(const char* name);

    // The record's next value; 0, false or "" when there is none.
    char FieldReadCH();
    bool FieldReadB();
    int FieldReadI();
    unsigned int FieldReadUI();
    std::int64_t FieldReadLL();
    std::uint64_t FieldReadULL();
    signed char FieldReadByte();
    unsigned char FieldReadUByte();
    short FieldReadShort();
    unsigned short FieldReadUShort();
    float FieldReadF();
    double FieldReadD();
    const char* FieldReadC();
    const char* FieldReadS();
    const void* FieldReadR(int* size);
    FbxTime FieldReadT();
    FbxTimeSpan FieldReadTS();
    void FieldReadFn(float* values, unsigned int count);
    void FieldRead3F(float* values);
    void FieldRead4F(float* values);
    void FieldReadDn(double* values, unsigned int count);
    void FieldRead3D(double* values);
    void FieldRead4D(double* values);

    // The first value or values of the next unread record of that name, which is read with it; the default
    // when there is none.
    char FieldReadCH(const char* name, char defaultValue = '\0');
    bool FieldReadB(const char* name, bool defaultValue = false);
    int FieldReadI(const char* name, int defaultValue = 0);
    unsigned int FieldReadUI(const char* name, unsigned int defaultValue = 0);
    std::int64_t FieldReadLL(const char* name, std::int64_t defaultValue = 0);
    std::uint64_t FieldReadULL(const char* name, std::uint64_t defaultValue = 0);
    signed char FieldReadByte(const char* name, signed char defaultValue = 0);
    unsigned char FieldReadUByte(const char* name, unsigned char defaultValue = 0);
    short FieldReadShort(const char* name, short defaultValue = 0);
    unsigned short FieldReadUShort(const char* name, unsigned short defaultValue = 0);
    float FieldReadF(const char* name, float defaultValue = 0);
    double FieldReadD(const char* name, double defaultValue = 0);
    const char* FieldReadC(const char* name, const char* defaultValue = "");
    const char* FieldReadS(const char* name, const char* defaultValue = "");
    const void* FieldReadR(const char* name, int* size);
    FbxTime FieldReadT(const char* name);
    FbxTimeSpan FieldReadTS(const char* name);
    void FieldReadFn(const char* name, float* values, const float* defaults, unsigned int count);
    void FieldRead3F(const char* name, float* values, const float* defaults = nullptr);
    void FieldRead4F(const char* name, float* values, const float* defaults = nullptr);
    void FieldReadDn(const char* name, double* values, const double* defaults, unsigned int count);
    void FieldRead3D(const char* name, double* values, const double* defaults = nullptr);
    void FieldRead4D(const char* name, double* values, const double* defaults = nullptr);

    // The next value as an array; a count of 0 when it is none or of another type, but 32- and 64-bit numbers
    // convert, also to bools. The second form picks the type by its pointer argument, whose value is ignored.
    // Bools only last until the next array of them is read, in any record.
    const bool* FieldReadArrayB(int& count);
    const signed char* FieldReadArraySBytes(int& count);
    const unsigned char* FieldReadArrayBytes(int& count);
    const short* FieldReadArrayShort(int& count);
    const unsigned short* FieldReadArrayUShort(int& count);
    const int* FieldReadArrayI(int& count);
    const unsigned int* FieldReadArrayUI(int& count);
    const std::int64_t* FieldReadArrayLL(int& count);
    const std::uint64_t* FieldReadArrayULL(int& count);
    const float* FieldReadArrayF(int& count);
    // For floats that aren't numbers but patterns of bits.
    const float* FieldReadArrayFExact(int& count);
    const double* FieldReadArrayD(int& count);
    const bool* FieldReadArray(int& count, const bool*);
    const signed char* FieldReadArray(int& count, const signed char*);
    const unsigned char* FieldReadArray(int& count, const unsigned char*);
    const short* FieldReadArray(int& count, const short*);
    const unsigned short* FieldReadArray(int& count, const unsigned short*);
    const int* FieldReadArray(int& count, const int*);
    const unsigned int* FieldReadArray(int& count, const unsigned int*);
    const std::int64_t* FieldReadArray(int& count, const std::int64_t*);
    const std::uint64_t* FieldReadArray(int& count, const std::uint64_t*);
    const float* FieldReadArray(int& count, const float*);
    const double* FieldReadArray(int& count, const double*);

    // The numbers that the record still holds, in one array of that type or, as in files before version 7000,
    // as single values. For bool, int, float and double.
    template <typename T>
    int FieldReadGetNumberCount() const;
    // Reads them into memory of the caller's: `count` items of `size` numbers, which start `stride` bytes
    // apart (0: packed). What lies between the items stays or, which is faster, becomes 0. False, with
    // anything in that memory, when there are fewer numbers or their bytes are damaged.
    enum EGaps { eKeepGaps, eClearGaps };
    template <typename T>
    bool FieldReadNumbers(T* to, int count, int size = 1, int stride = 0, EGaps gaps = eKeepGaps);

    // ---- Writing records. A value without an open record, or a record begun inside an open one, sets the
    // status.

    void FieldWriteBegin(const char* name);
    void FieldWriteEnd();
    void FieldWriteBlockBegin();
    // Does nothing: a block has no name of its own.
    void FieldWriteBlockBegin(const char* name);
    void FieldWriteBlockEnd();
    // A record named by the object's type with its name as value, left open for the child records.
    void FieldWriteObjectBegin(const char* objectType, const char* name, const char* subType = nullptr);
    void FieldWriteObjectEnd();
    // A comment line in an ASCII file.
    void WriteComments(const char* text);

    // Append a value to the open record.
    void FieldWriteCH(char value);
    void FieldWriteB(bool value);
    void FieldWriteI(int value);
    void FieldWriteUI(unsigned int value);
    void FieldWriteLL(std::int64_t value);
    void FieldWriteULL(std::uint64_t value);
    void FieldWriteByte(signed char value);
    void FieldWriteUByte(unsigned char value);
    void FieldWriteShort(short value);
    void FieldWriteUShort(unsigned short value);
    void FieldWriteF(float value);
    void FieldWriteD(double value);
    void FieldWriteC(const char* value);
    void FieldWriteS(const char* value);
    void FieldWriteS(const FbxString& value);
    // Appends all of them.
    void FieldWriteTexts(const FbxIOTexts& texts);
    void FieldWriteT(const FbxTime& value);
    void FieldWriteTS(const FbxTimeSpan& value);
    void FieldWriteObjectReference(const char* value);
    void FieldWriteR(const void* data, int size);
    // The most bytes that one FieldWriteR takes.
    int GetFieldRMaxChunkSize() const;
    void FieldWriteFn(const float* values, unsigned int count);
    void FieldWrite3F(const float* values);
    void FieldWrite4F(const float* values);
    void FieldWriteDn(const double* values, unsigned int count);
    void FieldWrite3D(const double* values);
    void FieldWrite4D(const double* values);

    // Write a whole record.
    void FieldWriteCH(const char* name, char value);
    void FieldWriteB(const char* name, bool value);
    void FieldWriteI(const char* name, int value);
    void FieldWriteUI(const char* name, unsigned int value);
    void FieldWriteLL(const char* name, std::int64_t value);
    void FieldWriteULL(const char* name, std::uint64_t value);
    void FieldWriteByte(const char* name, signed char value);
    void FieldWriteUByte(const char* name, unsigned char value);
    void FieldWriteShort(const char* name, short value);
    void FieldWriteUShort(const char* name, unsigned short value);
    void FieldWriteF(const char* name, float value);
    void FieldWriteD(const char* name, double value);
    void FieldWriteC(const char* name, const char* value);
    void FieldWriteS(const char* name, const char* value);
    void FieldWriteS(const char* name, const FbxString& value);
    void FieldWriteT(const char* name, const FbxTime& value);
    void FieldWriteTS(const char* name, const FbxTimeSpan& value);
    void FieldWriteObjectReference(const char* name, const char* value);
    void FieldWriteR(const char* name, const void* data, int size);
    void FieldWriteFn(const char* name, const float* values, unsigned int count);
    void FieldWrite3F(const char* name, const float* values);
    void FieldWrite4F(const char* name, const float* values);
    void FieldWriteDn(const char* name, const double* values, unsigned int count);
    void FieldWrite3D(const char* name, const double* values);
    void FieldWrite4D(const char* name, const double* values);

    // Append an array of `count` items of `size` elements, which start `stride` bytes apart (0: packed).
    void FieldWriteArrayB(int count, const bool* data, int size = 1, int stride = 0);
    void FieldWriteArraySBytes(int count, const signed char* data, int size = 1, int stride = 0);
    void FieldWriteArrayBytes(int count, const unsigned char* data, int size = 1, int stride = 0);
    void FieldWriteArrayShort(int count, const short* data, int size = 1, int stride = 0);
    void FieldWriteArrayUShort(int count, const unsigned short* data, int size = 1, int stride = 0);
    void FieldWriteArrayI(int count, const int* data, int size = 1, int stride = 0);
    void FieldWriteArrayUI(int count, const unsigned int* data, int size = 1, int stride = 0);
    void FieldWriteArrayLL(int count, const std::int64_t* data, int size = 1, int stride = 0);
    void FieldWriteArrayULL(int count, const std::uint64_t* data, int size = 1, int stride = 0);
    void FieldWriteArrayF(int count, const float* data, int size = 1, int stride = 0);
    void FieldWriteArrayFExact(int count, const float* data, int size = 1);
    void FieldWriteArrayD(int count, const double* data, int size = 1, int stride = 0);

    // Appends the bytes of a media file, from the callback or from the first of the two names that is a file
    // of less than 2 GiB; one already in the project is written once. False when there is nothing to write.
    bool FieldWriteEmbeddedFile(const FbxString& fileName, const FbxString& relativeFileName,
                                FbxClassId dataHint = FbxClassId());

private:
    class InternalImpl;

    // Earlier versions kept a document in a folder of its name; false when none lies there.
    bool OpenInProjectFolder();
    // The common end of the open operations. Without `strict` a file needs no recognisable header.
    bool FinishOpening(bool strict, bool wholeFileCheck, bool openMainSection,
                       FbxIOFileHeaderInfo* headerInfo);
    bool ProjectReadHeader(bool strict, bool wholeFileCheck, bool openMainSection,
                           FbxIOFileHeaderInfo* headerInfo);
    // Moves the position past the header extension in a binary file.
    bool ProjectReadExtendedHeader(std::uint64_t& position, FbxIOFileHeaderInfo* headerInfo);
    void ReadHeaderInfo(int headerVersion, FbxIOFileHeaderInfo& headerInfo);
    bool BinaryReadSectionHeader();
    // A folder of the document's own below a project's.
    bool MakeUniqueFolder(const char* projectFolder, FbxString& folder);
    // The same in the system's folder for temporary files, which others can write to as well.
    bool MakeTemporaryFolder(const char* base, FbxString& folder);
    // Makes the current record a file in the media folder or, where that fails, in the system's folder for
    // temporary files. `created` stays false when a file that may not be changed is taken for it.
    bool ExtractEmbeddedFile(const FbxString& name, const char* mediaFolder, FbxString& target,
                             bool& created);
    // Extracts the current record into the system's folder for temporary files, which others can write to as
    // well.
    bool ExtractToTemporaryFolder(const FbxString& name, FbxString& target);

    std::unique_ptr<InternalImpl> mImpl;
    FbxReadBudget mReadBudget;
    int mNestedDocumentDepth = 0;
};

}  // namespace fbxsdk
