/*
 * Evaluates the inputs of shader functions. An input is looked up by its destination name, and its
 * source side says whether the value comes from a property of the shaded object, from a constant
 * of the implementation or from another operator. A function receives the operator it runs for, so
 * it can ask EvaluateEntry for its inputs; an operator entry leads back into Evaluate, which is
 * how calls nest. Run bounds that nesting with a flag in each operator and counters shared by all
 * of them.
 */
#include "fbxsdk/shading/fbxbindingoperator.h"

#include <cstring>
#include <map>
#include <string_view>

#include "fbxsdk/base/fbximmortal.h"
#include "fbxsdk/base/fbxscopeguard.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"
#include "fbxsdk/objects/fbxpropertytypes.h"
#include "fbxsdk/objects/fbxtypecopy.h"
#include "fbxsdk/shading/fbximplementation.h"

namespace fbxsdk {

namespace {

// The keys view the text that GetFunctionName returns and the values are plain pointers, so a
// creator and its name must stay alive until it is unregistered.
FbxImmortal<std::map<std::string_view, const FbxBindingOperator::FunctionCreatorBase*>> gFunctionCreators;

// What the outermost call has set off so far.
struct {
    int mDepth = 0;
    // Depth alone doesn't bound the work: if each operator reads the next one twice, a chain of 17
    // would take 1 + 2 + ... + 65536 = 131071 runs.
    int mCalls = 0;
} gRunning;

// True means that the input had a value, not that it could be converted, so a caller should put a
// default in `value` first.
template <class T>
bool EvaluateAs(const FbxBindingOperator& op, const FbxObject* object, const char* entryName, T* value) {
    EFbxType type = eFbxUndefined;
    void* result = nullptr;
    if (!op.EvaluateEntry(object, entryName, &type, &result)) return false;
    FbxTypeCopy(value, FbxTypeOf<T>(), result, type);
    op.FreeEvaluationResult(type, result);
    return true;
}

bool IsEntryType(const FbxBindingTableEntry& entry, const char* type) {
    return std::strcmp(entry.GetEntryType(true), type) == 0;
}

}  // namespace

// ---- The registry

void FbxBindingOperator::FunctionRegistry::RegisterFunctionCreator(const FunctionCreatorBase& creator) {
    gFunctionCreators->emplace(creator.GetFunctionName(), &creator);
}

// Functions made earlier live on in their operators, since only InstantiateFunction looks into the
// registry.
void FbxBindingOperator::FunctionRegistry::UnregisterFunctionCreator(const char* name) {
    gFunctionCreators->erase(name);
}

// The name must not be null, because the lookup turns it into a string_view.
const FbxBindingOperator::FunctionCreatorBase* FbxBindingOperator::FunctionRegistry::FindCreator(
    const char* name) {
    const auto found = gFunctionCreators->find(name);
    return found == gFunctionCreators->end() ? nullptr : found->second;
}

// ---- The object

void FbxBindingOperator::ConstructProperties(bool forceSet) {
    FbxBindingTableBase::ConstructProperties(forceSet);
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&FbxBindingOperator::FunctionName>, sFunctionName, &FbxStringDT, sDefaultFunctionName},
        {FbxMember<&FbxBindingOperator::TargetName>, sTargetName, &FbxStringDT, sDefaultTargetName},
    };
    FbxDeclareProperties(*this, forceSet, kRows);
}

void FbxBindingOperator::Destruct(bool recursive) {
    mFunction.reset();
    FbxBindingTableBase::Destruct(recursive);
}

// A name without a creator leaves the former function in place.
void FbxBindingOperator::InstantiateFunction() {
    const FunctionCreatorBase* creator = FunctionRegistry::FindCreator(FunctionName.Get());
    if (creator) mFunction = creator->CreateFunction();
}

// ---- Evaluation

template <class Call>
bool FbxBindingOperator::Run(Call call) const {
    // The flag breaks cycles: when A reads B and B reads A, the second run of A ends here and B's
    // input fails. These checks come before the counters change, so a refused run has nothing to
    // undo.
    if (mIsRunning || gRunning.mDepth >= kMaxDepth || gRunning.mCalls >= kMaxCalls) return false;
    // When the name has no creator, the function stays null and the next run looks it up again.
    if (!mFunction) const_cast<FbxBindingOperator*>(this)->InstantiateFunction();
    if (!mFunction) return false;
    mIsRunning = true;
    ++gRunning.mDepth;
    ++gRunning.mCalls;
    // Runs on every way out, exceptions included. The call count goes back to zero only when the
    // outermost run ends, so kMaxCalls limits a whole tree of evaluations and not a single branch.
    const FbxScopeGuard end([this] {
        mIsRunning = false;
        if (--gRunning.mDepth == 0) gRunning.mCalls = 0;
    });
    return call(*mFunction);
}

bool FbxBindingOperator::Evaluate(const FbxObject* object, EFbxType* type, void** result) const {
    if (!object || !type || !result) return false;
    return Run([&](const Function& function) { return function.Evaluate(this, object, type, result); });
}

bool FbxBindingOperator::ReverseEvaluate(const FbxObject* object, const void* in, void** out,
                                         EFbxType* outType, bool setObj, int index) const {
    // `out` and `outType` reach the function as they are, even when null.
    if (!object || !in) return false;
    return Run([&](const Function& function) {
        return function.ReverseEvaluate(this, object, in, out, outType, setObj, index);
    });
}

FbxProperty FbxBindingOperator::FindEntryProperty(const FbxObject* object,
                                                  const FbxBindingTableEntry& entry) const {
    // Stays invalid for operator, semantic and unknown entries, which therefore have no property.
    FbxProperty root;
    if (IsEntryType(entry, FbxPropertyEntryView::sEntryType)) {
        if (object) root = object->RootProperty;
    } else if (IsEntryType(entry, FbxConstantEntryView::sEntryType)) {
        // Constants don't depend on the shaded object, so they are found even when `object` is
        // null.
        if (const auto* implementation = GetDstObject<FbxImplementation>())
            root = implementation->GetConstants();
    }
    if (!root.IsValid()) return {};
    // The source may be a path into nested properties. A property of the reference type counts as
    // not found.
    const FbxProperty property = root.FindHierarchical(entry.GetSource());
    return property.IsValid() && property.GetPropertyDataType() != FbxReferenceDT ? property : FbxProperty();
}

bool FbxBindingOperator::GetEntryProperty(const FbxObject* object, const char* entryName,
                                          FbxProperty& property) const {
    const FbxBindingTableEntry* entry = GetEntryForDestination(entryName);
    const FbxProperty found = entry ? FindEntryProperty(object, *entry) : FbxProperty();
    // The caller's property is assigned only on success.
    if (found.IsValid()) property = found;
    return found.IsValid();
}

bool FbxBindingOperator::EvaluateEntry(const FbxObject* object, const char* entryName, EFbxType* type,
                                       void** result) const {
    const FbxBindingTableEntry* entry = GetEntryForDestination(entryName);
    if (!entry || !type || !result) return false;
    if (IsEntryType(*entry, FbxOperatorEntryView::sEntryType)) {
        const auto* implementation = GetDstObject<FbxImplementation>();
        // The entry's source is the other operator's TargetName, not its FunctionName. It may name
        // this same operator; while that one is running, Run refuses it.
        const FbxBindingOperator* other =
            implementation ? implementation->GetOperatorByTargetName(entry->GetSource()) : nullptr;
        return other && other->Evaluate(object, type, result);
    }
    const FbxProperty property = FindEntryProperty(object, *entry);
    if (!property.IsValid()) return false;
    const EFbxType propertyType = property.GetHandle().GetType();
    // Compounds have no value.
    void* value = FbxTypeAllocate(propertyType);
    if (!value) return false;
    // The caller gets a copy in memory of its own, so later changes of the property don't reach
    // it. Both outputs are written only from here on, when nothing can fail any more.
    property.Get(value, propertyType);
    *type = propertyType;
    *result = value;
    return true;
}

bool FbxBindingOperator::EvaluateEntry(const FbxObject* object, const char* entryName, bool* value) const {
    // A stored boolean may be any byte.
    std::uint8_t byte = 0;
    EFbxType type = eFbxUndefined;
    void* result = nullptr;
    if (!EvaluateEntry(object, entryName, &type, &result)) return false;
    // A byte of 2 gives true here; put straight into a bool, it would be undefined behaviour. If
    // the copy fails, `value` keeps what it had, but the answer is still true.
    if (FbxTypeCopy(&byte, eFbxBool, result, type)) *value = byte != 0;
    FreeEvaluationResult(type, result);
    return true;
}
bool FbxBindingOperator::EvaluateEntry(const FbxObject* object, const char* entryName, int* value) const {
    return EvaluateAs(*this, object, entryName, value);
}
bool FbxBindingOperator::EvaluateEntry(const FbxObject* object, const char* entryName, float* value) const {
    return EvaluateAs(*this, object, entryName, value);
}
bool FbxBindingOperator::EvaluateEntry(const FbxObject* object, const char* entryName,
                                       FbxDouble3* value) const {
    return EvaluateAs(*this, object, entryName, value);
}

// The type must be the one that came with the value, since it decides how the memory is released.
void FbxBindingOperator::FreeEvaluationResult(EFbxType type, void* value) const {
    if (value) FbxTypeDeallocate(type, value);
}

}  // namespace fbxsdk
