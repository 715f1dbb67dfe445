// The application's own columns of values.
#include <algorithm>

#include "fbxsdk/geometry/fbxlayer.h"
#include "fbxsdk/geometry/fbxlayerelement.h"

namespace fbxsdk {

namespace {

// Null for a type that columns can't hold.
FbxLayerElementArray* NewColumn(EFbxType type) {
    switch (type) {
        case eFbxBool:
            return FbxNew<FbxLayerElementArrayTemplate<bool>>(type);
        case eFbxInt:
            return FbxNew<FbxLayerElementArrayTemplate<int>>(type);
        case eFbxFloat:
            return FbxNew<FbxLayerElementArrayTemplate<float>>(type);
        case eFbxDouble:
            return FbxNew<FbxLayerElementArrayTemplate<double>>(type);
        // Init still stores the null, so a column of another type keeps its place and the later
        // ones keep their indices.
        default:
            return nullptr;
    }
}

// Does nothing unless both sides give a column for T. The copy constructor relies on this to try
// the four types in turn without asking which one a column has.
template <class T>
void CopyColumn(FbxLayerElementUserData& to, const FbxLayerElementUserData& from, int index) {
    auto* column = to.GetColumn<T>(index);
    const auto* source = from.GetColumn<T>(index);
    if (column && source) *column = *source;
}

}  // namespace

// The constructor stores the data types before Place runs, because Init makes the columns from
// them. Until release hands the element to the caller, the smart pointer deletes it if a step
// throws.
FbxLayerElementUserData* FbxLayerElementUserData::Create(FbxLayerContainer* owner, const char* name, int id,
                                                         const FbxArray<FbxDataType>& dataTypes,
                                                         const FbxArray<const char*>& dataNames) {
    std::unique_ptr<FbxLayerElementUserData, FbxDeleter<FbxLayerElementUserData>> element(
        FbxNew<FbxLayerElementUserData>(id, dataTypes, dataNames));
    element->Place(FbxLayerElementUserDataDT, owner, name);
    return element.release();
}

// The copy constructor fills the element while it has no owner, so only the owner is left to set
// here. The name stays empty; Clone sets it.
FbxLayerElementUserData* FbxLayerElementUserData::Create(FbxLayerContainer* owner,
                                                         const FbxLayerElementUserData& other) {
    std::unique_ptr<FbxLayerElementUserData, FbxDeleter<FbxLayerElementUserData>> element(
        FbxNew<FbxLayerElementUserData>(other));
    element->SetOwner(owner, 0);
    return element.release();
}

FbxLayerElementUserData::FbxLayerElementUserData(int id, const FbxArray<FbxDataType>& dataTypes,
                                                 const FbxArray<const char*>& dataNames)
    : mId(id),
      mDataTypes(dataTypes.begin(), dataTypes.end()),
      mDataNames(dataNames.begin(), dataNames.end()) {}

FbxLayerElementUserData::FbxLayerElementUserData(const FbxLayerElementUserData& other)
    : mId(other.mId), mDataTypes(other.mDataTypes), mDataNames(other.mDataNames) {
    // The columns have to exist before values can be copied into them. They match those of the
    // other element by index, since mDataTypes was copied first.
    Place(FbxLayerElementUserDataDT, nullptr, "");
    for (int i = 0, count = other.GetDirectArrayCount(); i < count; ++i) {
        CopyColumn<bool>(*this, other, i);
        CopyColumn<int>(*this, other, i);
        CopyColumn<float>(*this, other, i);
        CopyColumn<double>(*this, other, i);
    }
    SetMappingMode(other.GetMappingMode());
    SetReferenceMode(other.GetReferenceMode());
    if (other.GetReferenceMode() != eDirect) GetIndexArray() = other.GetIndexArray();
}

FbxLayerElementUserData::~FbxLayerElementUserData() {
    // The direct array holds the columns as untyped pointers and can't delete them itself. It is
    // null if the arrays were never allocated.
    if (mDirectArray) EndColumns();
}

FbxLayerElementUserData* FbxLayerElementUserData::Clone(FbxLayerContainer* owner) const {
    FbxLayerElementUserData* clone = Create(owner, *this);
    clone->SetName(GetName());
    return clone;
}

void FbxLayerElementUserData::AllocateArrays() {
    // The base call has to come first: Init fills the direct array.
    FbxLayerElementTemplate::AllocateArrays();
    Init();
}

// Gives every column its array.
void FbxLayerElementUserData::Init() {
    // One place for each data type, in the same order. With bool, string and double, places 0 and
    // 2 get arrays and place 1 gets null, so GetArrayCount(1) returns -1.
    const std::span<void*> columns = GetDirectArray().Allocate(int(mDataTypes.size()));
    for (std::size_t i = 0; i < columns.size(); ++i) {
        columns[i] = NewColumn(mDataTypes[i].GetType());
    }
}

// Leaves the ended pointers in the array, so the caller has to drop them or the array right
// afterwards.
void FbxLayerElementUserData::EndColumns() {
    for (int i = 0, count = GetDirectArray().StoredCount(); i < count; ++i) {
        FbxDelete(Column(i));
    }
}

bool FbxLayerElementUserData::Clear() {
    EndColumns();
    GetDirectArray().Clear();
    // A lock that a caller still holds keeps the contents, but nobody may find the ended columns.
    if (GetDirectArray().StoredCount() > 0)
        GetDirectArray().SetImplementation(FbxNew<LayerElementArrayImp>(eFbxReference));
    // Without types and names, GetDataType gives FbxUndefinedDT and GetDataName gives null for
    // every index.
    mDataNames.clear();
    mDataTypes.clear();
    GetIndexArray().Clear();
    return true;
}

// Null means either an index out of range or a column whose type NewColumn doesn't support.
FbxLayerElementArray* FbxLayerElementUserData::Column(int index) const {
    const std::span<void* const> columns = GetDirectArray().Values();
    if (index < 0 || std::size_t(index) >= columns.size()) return nullptr;
    return static_cast<FbxLayerElementArray*>(columns[index]);
}

int FbxLayerElementUserData::GetDirectArrayCount() const {
    return GetDirectArray().GetCount();
}

// The status tells only whether the index is in range: a place without an array gives true and a
// null pointer.
const void* FbxLayerElementUserData::GetDirectArrayVoid(int index, bool* status) const {
    const bool exists = index >= 0 && index < GetDirectArrayCount();
    if (status) *status = exists;
    return exists ? Column(index) : nullptr;
}

void* FbxLayerElementUserData::GetDirectArrayVoid(int index, bool* status) {
    return const_cast<void*>(std::as_const(*this).GetDirectArrayVoid(index, status));
}

int FbxLayerElementUserData::GetArrayCount(int index) const {
    const FbxLayerElementArray* column = Column(index);
    // Tells a missing column, -1, from an empty one, 0.
    return column ? column->GetCount() : -1;
}

FbxDataType FbxLayerElementUserData::GetDataType(int index) const {
    return index >= 0 && std::size_t(index) < mDataTypes.size() ? mDataTypes[index] : FbxUndefinedDT;
}

// The text belongs to mDataNames, so the pointer must not be used after Clear.
const char* FbxLayerElementUserData::GetDataName(int index) const {
    return index >= 0 && std::size_t(index) < mDataNames.size() ? mDataNames[index].Buffer() : nullptr;
}

void FbxLayerElementUserData::ResizeAllDirectArrays(int count) {
    for (int i = 0, columns = GetDirectArrayCount(); i < columns; ++i) {
        if (FbxLayerElementArray* column = Column(i)) column->Resize(count);
    }
}

void FbxLayerElementUserData::RemoveFromAllDirectArrays(int index) {
    // Takes the removed value, which nobody reads. A double has room for any of the four column
    // types.
    double removed = 0.0;
    for (int i = 0, columns = GetDirectArrayCount(); i < columns; ++i) {
        void* value = &removed;
        if (FbxLayerElementArray* column = Column(i)) column->RemoveAt(index, &value, column->GetDataType());
    }
}

int FbxLayerElementUserData::MemorySize() const {
    // What a column's type and name count, however they are kept.
    constexpr int kTypeSize = 16, kNameSize = 8;
    // Three named columns add 3 * 16 + 3 * 8 = 72 bytes here, however many values they hold.
    return FbxLayerElementTemplate::MemorySize() + int(sizeof(mId)) + kTypeSize * int(mDataTypes.size()) +
           kNameSize * int(mDataNames.size());
}

}  // namespace fbxsdk
