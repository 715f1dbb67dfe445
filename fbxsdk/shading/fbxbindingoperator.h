// Computes a value for a shader from values of the shaded object. The entries are the inputs of a function,
// which "FunctionName" picks from a registry; an input can be the result of another operator of the same
// implementation. Some functions also run backwards.
//
// A value comes as its type and a pointer to it on the heap: whoever gets one ends it with
// FreeEvaluationResult. Nothing is handed out with a false answer. One thread at a time.
#pragma once

#include <memory>

#include "fbxsdk/shading/fbxbindingtablebase.h"

namespace fbxsdk {

class FbxBindingOperator : public FbxBindingTableBase {
    FBX_OBJECT(FbxBindingOperator, FbxBindingTableBase);

public:
    static constexpr const char* sFunctionName = "FunctionName";
    static constexpr const char* sTargetName = "TargetName";
    static constexpr const char* sDefaultFunctionName = "";
    static constexpr const char* sDefaultTargetName = "";

    // A file can chain operators in any way: what goes further answers false.
    static constexpr int kMaxDepth = 64;
    static constexpr int kMaxCalls = 65536;

    class Function {
    public:
        virtual ~Function() = default;
        virtual bool Evaluate(const FbxBindingOperator* op, const FbxObject* object, EFbxType* type,
                              void** result) const = 0;
        // Computes the input for a wanted result; with `setObj` the property that feeds the input gets it.
        virtual bool ReverseEvaluate(const FbxBindingOperator* op, const FbxObject* object, const void* in,
                                     void** out, EFbxType* outType, bool setObj, int index) const = 0;
    };

    class FunctionCreatorBase {
    public:
        virtual ~FunctionCreatorBase() = default;
        virtual const char* GetFunctionName() const = 0;
        virtual std::unique_ptr<Function> CreateFunction() const = 0;
    };

    // For functions that have their name as T::FunctionName.
    template <class T>
    class FunctionCreator : public FunctionCreatorBase {
    public:
        const char* GetFunctionName() const override { return T::FunctionName; }
        std::unique_ptr<Function> CreateFunction() const override { return std::make_unique<T>(); }
    };

    // The functions of the process, by name. Creators stay their owners'.
    class FunctionRegistry {
    public:
        // The first one of a name stays.
        static void RegisterFunctionCreator(const FunctionCreatorBase& creator);
        static void UnregisterFunctionCreator(const char* name);
        // Null when there is none.
        static const FunctionCreatorBase* FindCreator(const char* name);
    };

    // Those that the library brings. The first manager registers them and the last one takes them out.
    static void RegisterFunctions();
    static void UnregisterFunctions();

    FbxPropertyT<FbxString> FunctionName;
    FbxPropertyT<FbxString> TargetName;

    // Makes the function that the name stands for. The first evaluation does it too; after that a new name
    // counts only with this call.
    void InstantiateFunction();
    bool Evaluate(const FbxObject* object, EFbxType* type, void** result) const;
    bool ReverseEvaluate(const FbxObject* object, const void* in, void** out, EFbxType* outType, bool setObj,
                         int index) const;

    // The value of the input with that name.
    bool EvaluateEntry(const FbxObject* object, const char* entryName, EFbxType* type, void** result) const;
    // The same, converted. One that doesn't convert leaves the value alone.
    bool EvaluateEntry(const FbxObject* object, const char* entryName, bool* value) const;
    bool EvaluateEntry(const FbxObject* object, const char* entryName, int* value) const;
    bool EvaluateEntry(const FbxObject* object, const char* entryName, float* value) const;
    bool EvaluateEntry(const FbxObject* object, const char* entryName, FbxDouble3* value) const;
    // The property or constant behind the input; false for an input of another kind.
    bool GetEntryProperty(const FbxObject* object, const char* entryName, FbxProperty& property) const;
    // Null is allowed.
    void FreeEvaluationResult(EFbxType type, void* value) const;

protected:
    void ConstructProperties(bool forceSet) override;
    void Destruct(bool recursive) override;

private:
    // Runs the function unless the operator is running already or too many others are.
    template <class Call>
    bool Run(Call call) const;
    FbxProperty FindEntryProperty(const FbxObject* object, const FbxBindingTableEntry& entry) const;

    mutable std::unique_ptr<Function> mFunction;
    mutable bool mIsRunning = false;
};

}  // namespace fbxsdk
