// The FieldWrite family: checks and counting here, the bytes in the two writers.
#include <algorithm>
#include <limits>
#include <vector>

#include "fbxsdk/base/fbxbase64.h"
#include "fbxsdk/base/fbxfileutils.h"
#include "fbxsdk/base/fbxpathutils.h"
#include "fbxsdk/fileio/container/fbxio_impl.h"
#include "fbxsdk/fileio/container/fbxmemoryfile.h"
#include "fbxsdk/fileio/fbxembeddedfilecallback.h"

namespace fbxsdk {

namespace {

// Writes fields, their values, arrays and media files to a binary or text FBX file, choosing
// binaryWriter or asciiWriter by project.binary. The functions share valueIndex: 0 means that no
// field is open, FieldWriteBegin() sets it to 1, and values raise it, so a field with two values
// stands at 3. A caller begins a field, writes its values, may then open a block of nested fields,
// and closes the block before the field. Errors are kept in status, which callers must look at
// because nearly all of these functions return nothing.
constexpr char kNotOpened[] = "Write field error : Field not opened";
constexpr char kNullValue[] = "Write field error : NULL value";
constexpr char kTooManyEntries[] = "Write Array Error : Attempt to write too many entries in the array";
// This limit decides only for one-byte elements. For wider ones the byte limit is reached first:
// with doubles at 268435455 elements.
constexpr std::int64_t kMaxArrayElements = 1073741824;
constexpr std::int64_t kMaxArrayBytes = std::numeric_limits<int>::max();
// Media files are copied in pieces of this size, so memory use doesn't grow with the file.
constexpr std::size_t kEmbeddedChunkSize = 524288;

// A string_view can't be made from a null pointer, so a null name or comment becomes an empty one.
std::string_view View(const char* text) {
    return text ? std::string_view(text) : std::string_view();
}

}  // namespace

// The result tells whether writing is possible, not whether a field is open: with valueIndex at 0
// the status is set and the result is still true.
bool FbxIO::InternalImpl::BeginValue() {
    if (!CanWrite()) return false;
    if (valueIndex == 0) status.SetCode(FbxStatus::eInvalidParameter, kNotOpened);
    return true;
}

// The code letter goes only to the binary writer; text holds just the number. IsFirst() is asked
// before valueIndex rises, so that it speaks of this value.
template <typename T>
void FbxIO::InternalImpl::WriteNumber(char code, T value) {
    if (!BeginValue()) return;
    if (project.binary)
        binaryWriter.WriteValue(code, value);
    else
        asciiWriter.WriteNumber(value, IsFirst());
    valueIndex++;
}

// Writes count groups of size elements as a single value, whatever their number. The first check
// that fails gives the message, and then nothing is written. A null pointer is accepted when count
// is 0.
template <typename T>
void FbxIO::InternalImpl::FieldWriteArrayImpl(char code, int count, const T* data, int size, int stride) {
    if (!CanWrite()) return;
    const char* error = nullptr;
    // Multiplied in 64 bits, as two ints could overflow. The element limit is tested before the
    // byte limit, which keeps the second product small too.
    std::int64_t elements = std::int64_t{count} * size;
    if (valueIndex == 0)
        error = kNotOpened;
    else if (count < 0)
        error = "Write Array Count : negative count";
    else if (count > 0 && !data)
        error = "Write Field Error : NULL pointer received";
    else if (!fbx7Support)
        error = "Write field error : Arrays are not supported in FBX files versions prior to 7.0";
    else if (size < 1)
        error = "Write Array Error : Size must be at least one";
    else if (elements > kMaxArrayElements || elements * std::int64_t{sizeof(T)} > kMaxArrayBytes)
        error = kTooManyEntries;
    if (error) {
        status.SetCode(FbxStatus::eInvalidParameter, "%s", error);
        return;
    }

    int elementSize = static_cast<int>(sizeof(T));
    // The stride is in bytes, and 0 means packed groups: three doubles give 24.
    FbxIOArrayData array{data, count, size, stride ? stride : size * elementSize, elementSize};
    if (!project.binary) {
        asciiWriter.WriteArray<T>(array, IsFirst());
    } else {
        // All three conditions must hold: compression switched on, enough bytes, and a shape for
        // which it is recommended.
        bool compress = compressArrays && elements * elementSize >= compressMinimumSize &&
                        FbxIOFieldZlib::IsCompressionRecommended(count, size, elementSize);
        // A level outside 0 to 9 becomes 3. The writer gets -1 for an array that is not to be
        // compressed.
        int level = compressLevel >= 0 && compressLevel <= 9 ? compressLevel : 3;
        // The general message is set only if the status holds no error yet, so a more exact one is
        // not overwritten.
        if (!binaryWriter.WriteArray(code, array, compress ? level : -1) && !status.Error())
            status.SetCode(FbxStatus::eUnknownError, "Error writing compressed array data");
    }
    valueIndex++;
}

// ---- Records.

void FbxIO::FieldWriteBegin(const char* name) {
    InternalImpl& impl = *mImpl;
    if (!impl.CanWrite()) return;
    if (impl.valueIndex != 0)
        impl.status.SetCode(FbxStatus::eUnknownError, "Begin Field error: last field not closed");
    if (impl.project.binary)
        impl.binaryWriter.BeginRecord(View(name));
    else
        impl.asciiWriter.BeginRecord(View(name));
    // Starts at 1, not 0, so that a field without values still counts as open.
    impl.valueIndex = 1;
}

// Only the text writer has to be told that a record ends; for a binary file just the shared
// counter changes.
void FbxIO::FieldWriteEnd() {
    if (!mImpl->CanWrite()) return;
    if (!mImpl->project.binary) mImpl->asciiWriter.EndRecord();
    mImpl->valueIndex = 0;
}

void FbxIO::FieldWriteBlockBegin() {
    if (!mImpl->BeginValue()) return;
    if (mImpl->project.binary)
        mImpl->binaryWriter.OpenList();
    else
        mImpl->asciiWriter.OpenList();
    // Back to 0 so that nested fields can begin; FieldWriteBegin() would otherwise report the
    // outer field as not closed. No more values can follow the block in that outer field.
    mImpl->valueIndex = 0;
}

void FbxIO::FieldWriteBlockBegin(const char*) {}

void FbxIO::FieldWriteBlockEnd() {
    InternalImpl& impl = *mImpl;
    if (!impl.CanWrite()) return;
    // At depth 0 there is no block to close. What remains in a binary file is the section's top
    // list, which is left to FinishSection().
    if (impl.project.binary ? impl.binaryWriter.GetDepth() == 0 : impl.asciiWriter.GetDepth() == 0) {
        impl.status.SetCode(FbxStatus::eInvalidParameter, kNotOpened);
        return;
    }
    if (impl.project.binary)
        impl.binaryWriter.CloseList();
    else
        impl.asciiWriter.CloseList();
    impl.valueIndex = 0;
}

// The name is the record's value and subType a field inside its block, left out when null. Both
// the block and the record stay open until FieldWriteObjectEnd().
void FbxIO::FieldWriteObjectBegin(const char* objectType, const char* name, const char* subType) {
    FieldWriteBegin(objectType);
    FieldWriteC(name);
    FieldWriteBlockBegin();
    if (subType) FieldWriteC("Type", subType);
}

void FbxIO::FieldWriteObjectEnd() {
    FieldWriteBlockEnd();
    FieldWriteEnd();
}

// Binary files take no comments, so the call does nothing there and sets no error. The open field
// and its count are not touched.
void FbxIO::WriteComments(const char* text) {
    if (mImpl->project.binary || mImpl->status.Error()) return;
    if (mImpl->IsOpen())
        mImpl->asciiWriter.WriteComment(View(text));
    else
        mImpl->status.SetCode(FbxStatus::eUnknownError, "File not opened");
}

// ---- Values.

void FbxIO::FieldWriteCH(char value) {
    if (!mImpl->BeginValue()) return;
    if (mImpl->project.binary)
        mImpl->binaryWriter.WriteValue('C', value);
    else
        mImpl->asciiWriter.WriteCharacter(value, mImpl->IsFirst());
    mImpl->valueIndex++;
}

// Booleans have no code of their own here: true is stored as the integer 1 and false as 0.
void FbxIO::FieldWriteB(bool value) {
    mImpl->WriteNumber('I', int{value});
}

void FbxIO::FieldWriteI(int value) {
    mImpl->WriteNumber('I', value);
}

// Shares its letter with FieldWriteI(), so a binary file doesn't tell the two apart: 4294967295
// has the same bits as -1. A reader must know which type the field has.
void FbxIO::FieldWriteUI(unsigned int value) {
    mImpl->WriteNumber('I', value);
}

void FbxIO::FieldWriteLL(std::int64_t value) {
    mImpl->WriteNumber('L', value);
}

void FbxIO::FieldWriteULL(std::uint64_t value) {
    mImpl->WriteNumber('L', value);
}

void FbxIO::FieldWriteByte(signed char value) {
    mImpl->WriteNumber('Z', value);
}

void FbxIO::FieldWriteUByte(unsigned char value) {
    mImpl->WriteNumber('Z', value);
}

void FbxIO::FieldWriteShort(short value) {
    mImpl->WriteNumber('Y', value);
}

void FbxIO::FieldWriteUShort(unsigned short value) {
    mImpl->WriteNumber('Y', value);
}

void FbxIO::FieldWriteD(double value) {
    mImpl->WriteNumber('D', value);
}

// Kept apart from WriteNumber() because text files use WriteShortFloat() for single precision.
void FbxIO::FieldWriteF(float value) {
    if (!mImpl->BeginValue()) return;
    if (mImpl->project.binary)
        mImpl->binaryWriter.WriteValue('F', value);
    else
        mImpl->asciiWriter.WriteShortFloat(value, mImpl->IsFirst());
    mImpl->valueIndex++;
}

void FbxIO::FieldWriteC(const char* value) {
    if (!mImpl->BeginValue()) return;
    // Null is an error, while an empty string is a valid value and is written.
    if (!value) {
        mImpl->status.SetCode(FbxStatus::eInvalidParameter, kNullValue);
        return;
    }
    if (mImpl->project.binary)
        mImpl->binaryWriter.WriteText(value);
    else
        mImpl->asciiWriter.WriteText(value, mImpl->IsFirst());
    mImpl->valueIndex++;
}

void FbxIO::FieldWriteS(const char* value) {
    FieldWriteC(value);
}

// Only the pointer is passed on, not the length, so the text ends at its first zero character.
void FbxIO::FieldWriteS(const FbxString& value) {
    FieldWriteC(value.Buffer());
}

// Text files get one value for each string, binary files all of them in one call. The count rises
// equally: three strings add 3 either way.
void FbxIO::FieldWriteTexts(const FbxIOTexts& texts) {
    if (!mImpl->project.binary) {
        for (const std::string& text : texts.Get())
            FieldWriteC(text.c_str());
        return;
    }
    if (!mImpl->BeginValue()) return;
    mImpl->binaryWriter.WriteTexts(texts);
    mImpl->valueIndex += static_cast<int>(texts.Get().size());
}

void FbxIO::FieldWriteObjectReference(const char* value) {
    FieldWriteC(value);
}

// The form depends on the version of the open section, not of the file: up to 2000 a time is a
// double in seconds, later a 64-bit integer, converted first where NeedTCConversion() asks for it.
void FbxIO::FieldWriteT(const FbxTime& value) {
    if (ProjectGetCurrentSectionVersion() <= 2000)
        FieldWriteD(value.GetSecondDouble());
    else
        FieldWriteLL(NeedTCConversion() ? FbxTCToLegacy(value.Get()) : value.Get());
}

// Adds two values, start before stop.
void FbxIO::FieldWriteTS(const FbxTimeSpan& value) {
    FieldWriteT(value.GetStart());
    FieldWriteT(value.GetStop());
}

// Callers with more data for a text file must split it by this limit. Both text limits are
// multiples of three, so a full piece encodes without padding: 762 bytes give 1016 letters and
// 2688 give 3584.
int FbxIO::GetFieldRMaxChunkSize() const {
    if (mImpl->project.binary) return std::numeric_limits<int>::max();
    return mImpl->fbx7Support ? 2688 : 762;
}

void FbxIO::FieldWriteR(const void* data, int size) {
    InternalImpl& impl = *mImpl;
    if (!impl.CanWrite()) return;
    if (size > GetFieldRMaxChunkSize()) {
        impl.status.SetCode(FbxStatus::eUnknownError, "Raw data size too large for current file mode");
        return;
    }
    // Size 0 is allowed, but only with a pointer that isn't null. Refusing negative sizes makes
    // the unsigned conversions below valid.
    if (!data || size < 0) {
        impl.status.SetCode(FbxStatus::eInvalidParameter, kNullValue);
        return;
    }
    // CanWrite() was checked above, so the result isn't needed; the call is there to report a
    // field that isn't open.
    impl.BeginValue();
    if (impl.project.binary) {
        // The size is written first and the bytes go straight to the output after it, so exactly
        // that many must follow.
        impl.binaryWriter.BeginRaw(static_cast<std::uint32_t>(size));
        impl.output.Write(data, static_cast<std::size_t>(size));
    } else {
        FbxString text;
        FbxBase64Encoder::Encode(data, size, text);
        impl.asciiWriter.WriteRaw(text.Buffer(), impl.IsFirst());
    }
    impl.valueIndex++;
}

// Writes separate values, not an array, and so also works for versions before 7.0, where
// FieldWriteArrayF() sets an error.
void FbxIO::FieldWriteFn(const float* values, unsigned int count) {
    for (unsigned int i = 0; i < count; i++)
        FieldWriteF(values[i]);
}

// The caller must supply at least three values, as no length is checked; FieldWrite4F() needs
// four.
void FbxIO::FieldWrite3F(const float* values) {
    FieldWriteFn(values, 3);
}

void FbxIO::FieldWrite4F(const float* values) {
    FieldWriteFn(values, 4);
}

void FbxIO::FieldWriteDn(const double* values, unsigned int count) {
    for (unsigned int i = 0; i < count; i++)
        FieldWriteD(values[i]);
}

void FbxIO::FieldWrite3D(const double* values) {
    FieldWriteDn(values, 3);
}

void FbxIO::FieldWrite4D(const double* values) {
    FieldWriteDn(values, 4);
}

// ---- Whole records.

void FbxIO::FieldWriteCH(const char* name, char value) {
    // Like the other functions that take a name, this writes a complete field. It can be called at
    // the top level or in a block, but not between a FieldWriteBegin() and its FieldWriteEnd(),
    // where valueIndex isn't 0.
    FieldWriteBegin(name);
    FieldWriteCH(value);
    FieldWriteEnd();
}

void FbxIO::FieldWriteB(const char* name, bool value) {
    FieldWriteBegin(name);
    FieldWriteB(value);
    FieldWriteEnd();
}

void FbxIO::FieldWriteI(const char* name, int value) {
    FieldWriteBegin(name);
    FieldWriteI(value);
    FieldWriteEnd();
}

void FbxIO::FieldWriteUI(const char* name, unsigned int value) {
    FieldWriteBegin(name);
    FieldWriteUI(value);
    FieldWriteEnd();
}

void FbxIO::FieldWriteLL(const char* name, std::int64_t value) {
    FieldWriteBegin(name);
    FieldWriteLL(value);
    FieldWriteEnd();
}

void FbxIO::FieldWriteULL(const char* name, std::uint64_t value) {
    FieldWriteBegin(name);
    FieldWriteULL(value);
    FieldWriteEnd();
}

void FbxIO::FieldWriteByte(const char* name, signed char value) {
    FieldWriteBegin(name);
    FieldWriteByte(value);
    FieldWriteEnd();
}

void FbxIO::FieldWriteUByte(const char* name, unsigned char value) {
    FieldWriteBegin(name);
    FieldWriteUByte(value);
    FieldWriteEnd();
}

void FbxIO::FieldWriteShort(const char* name, short value) {
    FieldWriteBegin(name);
    FieldWriteShort(value);
    FieldWriteEnd();
}

void FbxIO::FieldWriteUShort(const char* name, unsigned short value) {
    FieldWriteBegin(name);
    FieldWriteUShort(value);
    FieldWriteEnd();
}

void FbxIO::FieldWriteF(const char* name, float value) {
    FieldWriteBegin(name);
    FieldWriteF(value);
    FieldWriteEnd();
}

void FbxIO::FieldWriteD(const char* name, double value) {
    FieldWriteBegin(name);
    FieldWriteD(value);
    FieldWriteEnd();
}

void FbxIO::FieldWriteC(const char* name, const char* value) {
    FieldWriteBegin(name);
    FieldWriteC(value);
    FieldWriteEnd();
}

void FbxIO::FieldWriteS(const char* name, const char* value) {
    FieldWriteBegin(name);
    FieldWriteS(value);
    FieldWriteEnd();
}

void FbxIO::FieldWriteS(const char* name, const FbxString& value) {
    FieldWriteBegin(name);
    FieldWriteS(value);
    FieldWriteEnd();
}

void FbxIO::FieldWriteT(const char* name, const FbxTime& value) {
    FieldWriteBegin(name);
    FieldWriteT(value);
    FieldWriteEnd();
}

void FbxIO::FieldWriteTS(const char* name, const FbxTimeSpan& value) {
    // Start and stop become two values of one field.
    FieldWriteBegin(name);
    FieldWriteTS(value);
    FieldWriteEnd();
}

void FbxIO::FieldWriteObjectReference(const char* name, const char* value) {
    FieldWriteBegin(name);
    FieldWriteObjectReference(value);
    FieldWriteEnd();
}

void FbxIO::FieldWriteR(const char* name, const void* data, int size) {
    // The size limit holds for the whole field here. Larger data in a text file needs
    // FieldWriteBegin(), several FieldWriteR() calls and FieldWriteEnd(): with a limit of 2688,
    // 6000 bytes go as 2688, 2688 and 624.
    FieldWriteBegin(name);
    FieldWriteR(data, size);
    FieldWriteEnd();
}

void FbxIO::FieldWriteFn(const char* name, const float* values, unsigned int count) {
    // A count of 0 gives a field without values.
    FieldWriteBegin(name);
    FieldWriteFn(values, count);
    FieldWriteEnd();
}

void FbxIO::FieldWrite3F(const char* name, const float* values) {
    FieldWriteBegin(name);
    FieldWrite3F(values);
    FieldWriteEnd();
}

void FbxIO::FieldWrite4F(const char* name, const float* values) {
    FieldWriteBegin(name);
    FieldWrite4F(values);
    FieldWriteEnd();
}

void FbxIO::FieldWriteDn(const char* name, const double* values, unsigned int count) {
    FieldWriteBegin(name);
    FieldWriteDn(values, count);
    FieldWriteEnd();
}

void FbxIO::FieldWrite3D(const char* name, const double* values) {
    FieldWriteBegin(name);
    FieldWrite3D(values);
    FieldWriteEnd();
}

void FbxIO::FieldWrite4D(const char* name, const double* values) {
    FieldWriteBegin(name);
    FieldWrite4D(values);
    FieldWriteEnd();
}

// ---- Arrays.

void FbxIO::FieldWriteArrayB(int count, const bool* data, int size, int stride) {
    // Arrays use lower-case letters, and signed and unsigned types of one width share a letter, as
    // single values do.
    mImpl->FieldWriteArrayImpl('b', count, data, size, stride);
}

void FbxIO::FieldWriteArraySBytes(int count, const signed char* data, int size, int stride) {
    mImpl->FieldWriteArrayImpl('c', count, data, size, stride);
}

void FbxIO::FieldWriteArrayBytes(int count, const unsigned char* data, int size, int stride) {
    mImpl->FieldWriteArrayImpl('c', count, data, size, stride);
}

void FbxIO::FieldWriteArrayShort(int count, const short* data, int size, int stride) {
    mImpl->FieldWriteArrayImpl('h', count, data, size, stride);
}

void FbxIO::FieldWriteArrayUShort(int count, const unsigned short* data, int size, int stride) {
    mImpl->FieldWriteArrayImpl('h', count, data, size, stride);
}

void FbxIO::FieldWriteArrayI(int count, const int* data, int size, int stride) {
    mImpl->FieldWriteArrayImpl('i', count, data, size, stride);
}

void FbxIO::FieldWriteArrayUI(int count, const unsigned int* data, int size, int stride) {
    mImpl->FieldWriteArrayImpl('i', count, data, size, stride);
}

void FbxIO::FieldWriteArrayLL(int count, const std::int64_t* data, int size, int stride) {
    mImpl->FieldWriteArrayImpl('l', count, data, size, stride);
}

void FbxIO::FieldWriteArrayULL(int count, const std::uint64_t* data, int size, int stride) {
    mImpl->FieldWriteArrayImpl('l', count, data, size, stride);
}

void FbxIO::FieldWriteArrayF(int count, const float* data, int size, int stride) {
    // To write three floats out of each group of four, pass size 3 and stride 16; stride 0 would
    // mean 12 and read the fourth float as data.
    mImpl->FieldWriteArrayImpl('f', count, data, size, stride);
}

void FbxIO::FieldWriteArrayFExact(int count, const float* data, int size) {
    // The type only selects another form of WriteArray(); the letter stays 'f'. FbxIOExactFloat
    // must keep the size and layout of a float, because the caller's floats are read through it.
    mImpl->FieldWriteArrayImpl('f', count, reinterpret_cast<const FbxIOExactFloat*>(data), size, 0);
}

void FbxIO::FieldWriteArrayD(int count, const double* data, int size, int stride) {
    mImpl->FieldWriteArrayImpl('d', count, data, size, stride);
}

// ---- Media files.

bool FbxIO::FieldWriteEmbeddedFile(const FbxString& fileName, const FbxString& relativeFileName,
                                   FbxClassId dataHint) {
    InternalImpl& impl = *mImpl;
    if (!impl.CanWrite()) return false;
    // A file goes in only once under its name. The result is true although no value is added to
    // the field this time.
    if (impl.project.embeddedNames.contains(fileName.Buffer())) return true;

    std::unique_ptr<FbxFile> file;
    InternalImpl::EEmbeddedState state = InternalImpl::eEmbeddedOnDisk;
    if (FbxEmbeddedFileCallback* callback = impl.embeddedFileCallback) {
        const void* data = nullptr;
        std::size_t size = 0;
        callback->SetDataHint(dataHint);
        int answer = callback->Trigger(fileName, &data, &size);
        // An answer of 0 refuses the file. eEmbeddedTaken supplies its bytes in memory, and any
        // other answer leaves file empty, so that it is looked for on disk.
        if (answer == 0) return false;
        if (answer == InternalImpl::eEmbeddedTaken) {
            auto memory = std::make_unique<FbxReadOnlyMemoryFile>();
            if (!memory->Open(data, size)) return false;
            file = std::move(memory);
            state = InternalImpl::eEmbeddedTaken;
        }
    }
    if (!file) {
        if (FbxPathUtils::Exist(fileName)) return false;
        file = std::make_unique<FbxFile>();
        // Opening a pipe could wait for ever.
        const auto open = [&file](const char* name) {
            return FbxFileUtils::IsFile(name) && file->Open(name, FbxFile::eRead, true);
        };
        // The relative name is tried only if the first one can't be opened.
        if (!open(fileName) && !open(relativeFileName)) return false;
    }

    std::int64_t size = file->GetSize();
    // Checked before anything is written, so a file that is too large leaves the field as it was.
    if (size > std::numeric_limits<int>::max()) return false;
    impl.BeginValue();
    // The binary form announces the whole size once, and the pieces then follow without headers.
    // However many there are, they count as one value.
    if (impl.project.binary) impl.binaryWriter.BeginRaw(static_cast<std::uint32_t>(size));
    impl.valueIndex++;

    // An empty file gives empty buffers and skips the loop. A full piece of 524288 bytes becomes
    // 699052 letters with padding, and the buffer below has room for 174762 * 4 + 8 = 699056.
    std::vector<char> chunk(std::min(static_cast<std::size_t>(size), kEmbeddedChunkSize));
    // Three bytes take four letters.
    std::vector<char> letters(impl.project.binary ? 0 : chunk.size() / 3 * 4 + 8);
    std::int64_t left = size;
    while (left > 0) {
        std::size_t part = std::min(static_cast<std::size_t>(left), chunk.size());
        // Only the last piece may be shorter: 1200000 bytes are read as 524288, 524288 and 151424.
        // A short read is an error because the size announced above would no longer match.
        if (file->Read(chunk.data(), part) != part) {
            impl.status.SetCode(FbxStatus::eUnknownError, "The file %s can't be read", fileName.Buffer());
            return false;
        }
        if (impl.project.binary) {
            impl.output.Write(chunk.data(), part);
        } else {
            // Each piece is encoded by itself, and a full one leaves two bytes over after the
            // groups of three, so it ends with padding. A reader has to decode the strings one by
            // one, not joined together.
            const int length = FbxBase64Encoder::Encode(chunk.data(), static_cast<int>(part), letters.data(),
                                                        static_cast<int>(letters.size()));
            impl.asciiWriter.WriteRaw({letters.data(), static_cast<std::size_t>(length)}, false);
        }
        left -= static_cast<std::int64_t>(part);
    }
    // Reached only after the last piece, so a file that couldn't be read to its end is not entered
    // as embedded.
    impl.EnterEmbedded(fileName, state, fileName);
    return !impl.status.Error();
}

}  // namespace fbxsdk
