// The FieldRead family.
#include <algorithm>

#include "fbxsdk/fileio/container/fbxio_impl.h"

namespace fbxsdk {

// ---- Records.

std::uint64_t FbxIO::GetFileSize() const {
    return mImpl->content.GetSize();
}

// Finds the next unread record of that name in the current list. Which one that is depends on
// readCurrent, moved on by FieldReadEnd: without that call, the same record is found again.
bool FbxIO::FieldReadBegin(const char* name) {
    FbxIOFieldList* list = mImpl->reader.GetList();
    if (!list || !name) return false;
    list->SetCurrentField(list->FindField(name));
    FbxIOFieldInstance* record = list->GetCurrentInstance();
    // A record begun a second time is read from its first value again.
    if (record) record->Rewind();
    return record != nullptr;
}

namespace {

// Jumps to a given record among those of one name. With a count of 3, instances 0 to 2 are
// accepted. The current field has already changed when the instance turns out to be out of range.
bool BeginInstance(FbxIOFieldList& list, int nameIndex, int instance) {
    list.SetCurrentField(nameIndex);
    FbxIOField* field = list.GetCurrentField();
    if (!field || instance < 0 || instance >= field->count) return false;
    // This also sets where reading by name goes on: after instance 1 and FieldReadEnd,
    // FieldReadBegin with the name finds instance 2.
    field->readCurrent = instance;
    list.GetCurrentInstance()->Rewind();
    return true;
}

}  // namespace

bool FbxIO::FieldReadBegin(const char* name, int instance) {
    FbxIOFieldList* list = mImpl->reader.GetList();
    return list && name && BeginInstance(*list, list->FindField(name), instance);
}

bool FbxIO::FieldReadBegin(int nameIndex, int instance) {
    FbxIOFieldList* list = mImpl->reader.GetList();
    if (!list) return false;
    // FieldGetName sorts the fields too, so an index means the same field in both.
    list->SortFields();
    return BeginInstance(*list, nameIndex, instance);
}

// Does nothing without a current record, so an extra call after the last one doesn't count
// further. Call it only after a begin that succeeded, or it may skip a record.
void FbxIO::FieldReadEnd() {
    FbxIOFieldList* list = mImpl->reader.GetList();
    if (list && list->GetCurrentInstance()) list->GetCurrentField()->readCurrent++;
}

// There are three outcomes: the block is entered, the record has no block, or the block is
// damaged. The last two both return false, but only damage sets the status.
bool FbxIO::FieldReadBlockBegin() {
    bool sound;
    if (mImpl->reader.EnterBlock(sound)) return true;
    return sound ? false : mImpl->FailAsCorrupted();
}

// For records that may or may not have a block. Without one it still returns true, after
// EnterNothing, so the caller can go on the same way in both cases; a block that can't be entered
// gives false.
bool FbxIO::FieldReadOptionalBlockBegin() {
    if (FieldReadIsBlock()) return FieldReadBlockBegin();
    mImpl->reader.EnterNothing();
    return true;
}

void FbxIO::FieldReadBlockEnd() {
    mImpl->reader.LeaveBlock();
}

// Looks only at the current record and doesn't enter it; no record counts as no block.
bool FbxIO::FieldReadIsBlock() const {
    const FbxIOFieldInstance* record = mImpl->reader.GetRecord();
    return record && record->HasChildren();
}

void FbxIO::FieldReadResetPosition() {
    if (FbxIOFieldList* list = mImpl->reader.GetList()) list->ResetPosition();
}

bool FbxIO::HasDamage() const {
    return mImpl->reader.HasDamage();
}

// Counts different names, not records; FieldGetInstanceCount gives the records of one name.
int FbxIO::FieldGetCount() const {
    FbxIOFieldList* list = mImpl->reader.GetList();
    return list ? list->GetFieldCount() : 0;
}

// The index refers to the sorted fields, as in FieldReadBegin with an index. A missing list or
// field gives an empty string, never null.
const char* FbxIO::FieldGetName(int index) const {
    FbxIOFieldList* list = mImpl->reader.GetList();
    if (list) list->SortFields();
    const FbxIOField* field = list ? list->GetField(index) : nullptr;
    return field ? mImpl->reader.KeepText(field->name) : "";
}

// Counts all records of the name, those already read included, and leaves the current field alone.
int FbxIO::FieldGetInstanceCount(const char* name) const {
    FbxIOFieldList* list = mImpl->reader.GetList();
    const FbxIOField* field = list && name ? list->GetField(list->FindField(name)) : nullptr;
    return field ? field->count : 0;
}

int FbxIO::FieldReadGetCount() const {
    const FbxIOFieldInstance* record = mImpl->reader.GetRecord();
    return record ? record->valueCount : 0;
}

// With 5 values of which 2 have been read, this gives 3; FieldReadGetCount would still give 5.
int FbxIO::FieldReadGetRemain() const {
    const FbxIOFieldInstance* record = mImpl->reader.GetRecord();
    return record ? record->valueCount - record->valueIndex : 0;
}

// Peeks without moving on, so the value can still be read afterwards. 'S' is also the answer when
// there is no record or no value left, so it doesn't prove that a text follows.
char FbxIO::FieldReadGetType() const {
    const FbxIOFieldInstance* record = mImpl->reader.GetRecord();
    FbxIOValue value;
    return record && mImpl->reader.GetList()->PeekValue(*record, value) ? value.code : 'S';
}

// Gives the next values as they are stored, without converting them. Text files, and records with
// fewer than count values left, give an empty view.
std::string_view FbxIO::FieldReadGetBytes(int count) const {
    const FbxIOFieldInstance* record = mImpl->reader.GetRecord();
    if (!record || !mImpl->project.binary || record->valueCount - record->valueIndex < count) return {};
    // The values are taken from a copy, which shows where they end while the record itself stays
    // put. If the record is at offset 10 and the copy ends at 40, the result is the 30 bytes
    // between. FieldReadSkip with the same count then moves the record past them.
    FbxIOFieldInstance next = *record;
    FbxIOValue value;
    for (int i = 0; i < count; ++i)
        mImpl->reader.GetList()->TakeValue(next, value);
    return record->values.substr(record->valueOffset, next.valueOffset - record->valueOffset);
}

// Stops early, without an error, at the end of the record or at a value that can't be taken. A
// count of zero or less skips nothing.
void FbxIO::FieldReadSkip(int count) {
    FbxIOFieldInstance* record = mImpl->reader.GetRecord();
    FbxIOValue value;
    while (record && count-- > 0 && mImpl->reader.GetList()->TakeValue(*record, value)) {
    }
}

void FbxIO::CheckValidityOfFieldName(const char*) {}

// ---- Values.

char FbxIO::FieldReadCH() {
    return mImpl->reader.ReadCharacter();
}

// Read as an int, so any number but 0 is true.
bool FbxIO::FieldReadB() {
    return FieldReadI() != 0;
}

int FbxIO::FieldReadI() {
    return mImpl->reader.ReadNumber<int>();
}

unsigned int FbxIO::FieldReadUI() {
    return mImpl->reader.ReadNumber<unsigned int>();
}

std::int64_t FbxIO::FieldReadLL() {
    return mImpl->reader.ReadNumber<std::int64_t>();
}

std::uint64_t FbxIO::FieldReadULL() {
    return mImpl->reader.ReadNumber<std::uint64_t>();
}

signed char FbxIO::FieldReadByte() {
    return mImpl->reader.ReadNumber<signed char>();
}

unsigned char FbxIO::FieldReadUByte() {
    return mImpl->reader.ReadNumber<unsigned char>();
}

short FbxIO::FieldReadShort() {
    return mImpl->reader.ReadNumber<short>();
}

unsigned short FbxIO::FieldReadUShort() {
    return mImpl->reader.ReadNumber<unsigned short>();
}

float FbxIO::FieldReadF() {
    return mImpl->reader.ReadNumber<float>();
}

double FbxIO::FieldReadD() {
    return mImpl->reader.ReadNumber<double>();
}

const char* FbxIO::FieldReadC() {
    return mImpl->reader.ReadText();
}

const char* FbxIO::FieldReadS() {
    return FieldReadC();
}

// The size is optional for the caller, but ReadRaw needs somewhere to put it.
const void* FbxIO::FieldReadR(int* size) {
    int length;
    const void* bytes = mImpl->reader.ReadRaw(length);
    if (size) *size = length;
    return bytes;
}

// A time is stored either as ticks or as seconds. In a binary file the type of the next value
// tells which: 'L' means ticks. Text carries no such type, so the version of the section decides:
// ticks above 2000, seconds up to it.
FbxTime FbxIO::FieldReadT() {
    bool ticks = mImpl->project.binary ? FieldReadGetType() == 'L' : ProjectGetCurrentSectionVersion() > 2000;
    if (!ticks) {
        FbxTime time;
        time.SetSecondDouble(FieldReadD());
        return time;
    }
    // Only ticks may need converting from the legacy unit; times in seconds returned above.
    std::int64_t value = FieldReadLL();
    return FbxTime(NeedTCConversion() ? FbxTCFromLegacy(value) : value);
}

FbxTimeSpan FbxIO::FieldReadTS() {
    // The start is read in a statement of its own because C++ doesn't fix the order in which
    // arguments are evaluated. With both calls in one argument list, start and stop could be
    // swapped.
    FbxTime start = FieldReadT();
    return FbxTimeSpan(start, FieldReadT());
}

// Asks for count values whatever the record holds; check with FieldReadGetRemain first if it may
// be shorter.
void FbxIO::FieldReadFn(float* values, unsigned int count) {
    for (unsigned int i = 0; i < count; i++)
        values[i] = FieldReadF();
}

void FbxIO::FieldRead3F(float* values) {
    FieldReadFn(values, 3);
}

void FbxIO::FieldRead4F(float* values) {
    FieldReadFn(values, 4);
}

void FbxIO::FieldReadDn(double* values, unsigned int count) {
    for (unsigned int i = 0; i < count; i++)
        values[i] = FieldReadD();
}

void FbxIO::FieldRead3D(double* values) {
    FieldReadDn(values, 3);
}

void FbxIO::FieldRead4D(double* values) {
    FieldReadDn(values, 4);
}

// ---- Whole records.

namespace {

// The first value of the next record of that name.
template <typename T>
T ReadRecord(FbxIO& io, const char* name, T defaultValue, T (FbxIO::*read)()) {
    // The default stands in for a missing record only. If the record is there but has no usable
    // value, the result is whatever the plain read gives.
    if (!io.FieldReadBegin(name)) return defaultValue;
    const T value = (io.*read)();
    // Moves on to the next record of the name, so repeated calls walk through them: with two such
    // records, the third call returns the default. A caller that wants the same value twice must
    // keep it.
    io.FieldReadEnd();
    return value;
}

}  // namespace

char FbxIO::FieldReadCH(const char* name, char defaultValue) {
    return ReadRecord(*this, name, defaultValue, &FbxIO::FieldReadCH);
}

int FbxIO::FieldReadI(const char* name, int defaultValue) {
    return ReadRecord(*this, name, defaultValue, &FbxIO::FieldReadI);
}

unsigned int FbxIO::FieldReadUI(const char* name, unsigned int defaultValue) {
    return ReadRecord(*this, name, defaultValue, &FbxIO::FieldReadUI);
}

std::int64_t FbxIO::FieldReadLL(const char* name, std::int64_t defaultValue) {
    return ReadRecord(*this, name, defaultValue, &FbxIO::FieldReadLL);
}

std::uint64_t FbxIO::FieldReadULL(const char* name, std::uint64_t defaultValue) {
    return ReadRecord(*this, name, defaultValue, &FbxIO::FieldReadULL);
}

signed char FbxIO::FieldReadByte(const char* name, signed char defaultValue) {
    return ReadRecord(*this, name, defaultValue, &FbxIO::FieldReadByte);
}

unsigned char FbxIO::FieldReadUByte(const char* name, unsigned char defaultValue) {
    return ReadRecord(*this, name, defaultValue, &FbxIO::FieldReadUByte);
}

short FbxIO::FieldReadShort(const char* name, short defaultValue) {
    return ReadRecord(*this, name, defaultValue, &FbxIO::FieldReadShort);
}

unsigned short FbxIO::FieldReadUShort(const char* name, unsigned short defaultValue) {
    return ReadRecord(*this, name, defaultValue, &FbxIO::FieldReadUShort);
}

float FbxIO::FieldReadF(const char* name, float defaultValue) {
    return ReadRecord(*this, name, defaultValue, &FbxIO::FieldReadF);
}

double FbxIO::FieldReadD(const char* name, double defaultValue) {
    return ReadRecord(*this, name, defaultValue, &FbxIO::FieldReadD);
}

const char* FbxIO::FieldReadC(const char* name, const char* defaultValue) {
    return ReadRecord(*this, name, defaultValue, &FbxIO::FieldReadC);
}

bool FbxIO::FieldReadB(const char* name, bool defaultValue) {
    // The default travels as 0 or 1 through the int variant, so both forms of FieldReadB treat
    // numbers alike.
    return FieldReadI(name, defaultValue) != 0;
}

const char* FbxIO::FieldReadS(const char* name, const char* defaultValue) {
    return FieldReadC(name, defaultValue);
}

const void* FbxIO::FieldReadR(const char* name, int* size) {
    // Set first, so that a missing record gives a null pointer together with a size of 0.
    if (size) *size = 0;
    if (!FieldReadBegin(name)) return nullptr;
    const void* bytes = FieldReadR(size);
    FieldReadEnd();
    return bytes;
}

FbxTime FbxIO::FieldReadT(const char* name) {
    // There is no parameter for a default: a missing record gives a default-constructed FbxTime.
    return ReadRecord(*this, name, FbxTime(), &FbxIO::FieldReadT);
}

FbxTimeSpan FbxIO::FieldReadTS(const char* name) {
    // The default-constructed span is used only if the record is missing. Otherwise both times are
    // read from that one record.
    return ReadRecord(*this, name, FbxTimeSpan(), &FbxIO::FieldReadTS);
}

// Defaults are all or nothing: they are copied when the record is missing, not to fill up a record
// with too few values. If given, they must hold count numbers.
void FbxIO::FieldReadFn(const char* name, float* values, const float* defaults, unsigned int count) {
    if (FieldReadBegin(name)) {
        FieldReadFn(values, count);
        FieldReadEnd();
    } else if (defaults) {
        // With a null defaults pointer a missing record leaves values untouched, so the caller can
        // set them beforehand.
        std::copy_n(defaults, count, values);
    }
}

void FbxIO::FieldRead3F(const char* name, float* values, const float* defaults) {
    FieldReadFn(name, values, defaults, 3);
}

void FbxIO::FieldRead4F(const char* name, float* values, const float* defaults) {
    FieldReadFn(name, values, defaults, 4);
}

// Follows the same rules as the float variant above, including values left as they are when there
// is neither a record nor defaults.
void FbxIO::FieldReadDn(const char* name, double* values, const double* defaults, unsigned int count) {
    if (FieldReadBegin(name)) {
        FieldReadDn(values, count);
        FieldReadEnd();
    } else if (defaults) {
        std::copy_n(defaults, count, values);
    }
}

void FbxIO::FieldRead3D(const char* name, double* values, const double* defaults) {
    FieldReadDn(name, values, defaults, 3);
}

void FbxIO::FieldRead4D(const char* name, double* values, const double* defaults) {
    FieldReadDn(name, values, defaults, 4);
}

// ---- Arrays.

const bool* FbxIO::FieldReadArrayB(int& count) {
    // Read as bytes, since a bool holding anything but 0 or 1 is undefined behavior in C++.
    const unsigned char* bytes = mImpl->reader.ReadArray<unsigned char>('b', count);
    // The count is left as ReadArray set it.
    if (!bytes) return nullptr;
    // Any byte may stand in a file, but not in a bool.
    mImpl->booleans.reset(new bool[static_cast<std::size_t>(count) + 1]);
    std::transform(bytes, bytes + count, mImpl->booleans.get(), [](unsigned char byte) { return byte != 0; });
    return mImpl->booleans.get();
}

// Signed and unsigned variants ask for the same type code and differ only in the element type they
// return. The same holds for the short, int and 64-bit pairs below.
const signed char* FbxIO::FieldReadArraySBytes(int& count) {
    return mImpl->reader.ReadArray<signed char>('c', count);
}

const unsigned char* FbxIO::FieldReadArrayBytes(int& count) {
    return mImpl->reader.ReadArray<unsigned char>('c', count);
}

const short* FbxIO::FieldReadArrayShort(int& count) {
    return mImpl->reader.ReadArray<short>('h', count);
}

const unsigned short* FbxIO::FieldReadArrayUShort(int& count) {
    return mImpl->reader.ReadArray<unsigned short>('h', count);
}

const int* FbxIO::FieldReadArrayI(int& count) {
    return mImpl->reader.ReadArray<int>('i', count);
}

const unsigned int* FbxIO::FieldReadArrayUI(int& count) {
    return mImpl->reader.ReadArray<unsigned int>('i', count);
}

const std::int64_t* FbxIO::FieldReadArrayLL(int& count) {
    return mImpl->reader.ReadArray<std::int64_t>('l', count);
}

const std::uint64_t* FbxIO::FieldReadArrayULL(int& count) {
    return mImpl->reader.ReadArray<std::uint64_t>('l', count);
}

const float* FbxIO::FieldReadArrayF(int& count) {
    return mImpl->reader.ReadArray<float>('f', count);
}

// Reads the same 'f' arrays as FieldReadArrayF, but asks the reader for a different element type.
// The cast back relies on FbxIOExactFloat having the size and layout of a float.
const float* FbxIO::FieldReadArrayFExact(int& count) {
    return reinterpret_cast<const float*>(mImpl->reader.ReadArray<FbxIOExactFloat>('f', count));
}

const double* FbxIO::FieldReadArrayD(int& count) {
    return mImpl->reader.ReadArray<double>('d', count);
}

// The unnamed pointer is never read. Its type alone picks the overload, so that a template can ask
// for an array of its own element type; a null pointer of type const int* leads to
// FieldReadArrayI.
const bool* FbxIO::FieldReadArray(int& count, const bool*) {
    return FieldReadArrayB(count);
}

const signed char* FbxIO::FieldReadArray(int& count, const signed char*) {
    return FieldReadArraySBytes(count);
}

const unsigned char* FbxIO::FieldReadArray(int& count, const unsigned char*) {
    return FieldReadArrayBytes(count);
}

const short* FbxIO::FieldReadArray(int& count, const short*) {
    return FieldReadArrayShort(count);
}

const unsigned short* FbxIO::FieldReadArray(int& count, const unsigned short*) {
    return FieldReadArrayUShort(count);
}

const int* FbxIO::FieldReadArray(int& count, const int*) {
    return FieldReadArrayI(count);
}

const unsigned int* FbxIO::FieldReadArray(int& count, const unsigned int*) {
    return FieldReadArrayUI(count);
}

const std::int64_t* FbxIO::FieldReadArray(int& count, const std::int64_t*) {
    return FieldReadArrayLL(count);
}

const std::uint64_t* FbxIO::FieldReadArray(int& count, const std::uint64_t*) {
    return FieldReadArrayULL(count);
}

const float* FbxIO::FieldReadArray(int& count, const float*) {
    return FieldReadArrayF(count);
}

const double* FbxIO::FieldReadArray(int& count, const double*) {
    return FieldReadArrayD(count);
}

// ---- Numbers, whether in an array or not.

template <>
int FbxIO::FieldReadGetNumberCount<bool>() const {
    // Counted as bytes, in line with FieldReadArrayB, which reads them that way too.
    return mImpl->reader.CountNumbers<unsigned char>('b');
}

template <>
int FbxIO::FieldReadGetNumberCount<int>() const {
    // The element type and the type code must match those in FieldReadNumbers for the same type,
    // or the count wouldn't fit what is then read.
    return mImpl->reader.CountNumbers<int>('i');
}

template <>
int FbxIO::FieldReadGetNumberCount<float>() const {
    return mImpl->reader.CountNumbers<float>('f');
}

template <>
int FbxIO::FieldReadGetNumberCount<double>() const {
    return mImpl->reader.CountNumbers<double>('d');
}

namespace {

// Turns the caller's layout into elements: count items of size numbers each, with the stride given
// in bytes. Three doubles with a stride of 32 give 32 / 8 = 4, which leaves one unused number
// between items. A stride of 0 means the items lie close together. The stride has to be a multiple
// of the element size, because the division drops any remainder.
template <typename T>
FbxIONumberPlaces GetPlaces(int count, int size, int stride, FbxIO::EGaps gaps) {
    return {count, size, stride ? stride / static_cast<int>(sizeof(T)) : size, gaps == FbxIO::eClearGaps};
}

}  // namespace

template <>
bool FbxIO::FieldReadNumbers(bool* to, int count, int size, int stride, EGaps gaps) {
    const FbxIONumberPlaces places = GetPlaces<bool>(count, size, stride, gaps);
    // The same places are used for reading and for the pass below, so both address the same items.
    const bool read = mImpl->reader.ReadNumbers('b', to, places);
    // Any byte may stand in a file, but not in a bool.
    for (int i = 0; read && i < count; i++) {
        // Goes through unsigned char because the bytes may not be valid bools yet. Only the size
        // values of each item are changed, not the gaps between them, and nothing is touched if
        // the reading failed.
        unsigned char* item = reinterpret_cast<unsigned char*>(places.GetItem(to, i));
        std::transform(item, item + size, item, [](unsigned char byte) { return byte != 0; });
    }
    return read;
}

template <>
bool FbxIO::FieldReadNumbers(int* to, int count, int size, int stride, EGaps gaps) {
    // Any int is a valid value, so unlike the bool variant this needs no second pass. The float
    // and double variants differ from it only in type and code.
    return mImpl->reader.ReadNumbers('i', to, GetPlaces<int>(count, size, stride, gaps));
}

template <>
bool FbxIO::FieldReadNumbers(float* to, int count, int size, int stride, EGaps gaps) {
    return mImpl->reader.ReadNumbers('f', to, GetPlaces<float>(count, size, stride, gaps));
}

template <>
bool FbxIO::FieldReadNumbers(double* to, int count, int size, int stride, EGaps gaps) {
    // The code names the wanted type and GetPlaces must be given the same one, since the stride is
    // divided by its size.
    return mImpl->reader.ReadNumbers('d', to, GetPlaces<double>(count, size, stride, gaps));
}

}  // namespace fbxsdk
