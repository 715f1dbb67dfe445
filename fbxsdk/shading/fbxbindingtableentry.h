// One binding of a shader: what feeds it and what is fed, each a text with a type that says how to read it. A
// plain value. Entry views read and write one side of an entry as what it is; they don't own the entry.
#pragma once

#include "fbxsdk/base/fbxstring.h"

namespace fbxsdk {

class FbxBindingTableEntry {
public:
    void SetSource(const char* source) { mSource = source; }
    const char* GetSource() const { return mSource; }
    void SetDestination(const char* destination) { mDestination = destination; }
    const char* GetDestination() const { return mDestination; }
    // The name of an entry view's type.
    void SetEntryType(const char* type, bool asSource) { (asSource ? mSourceType : mDestinationType) = type; }
    const char* GetEntryType(bool asSource) const { return asSource ? mSourceType : mDestinationType; }
    // The host's own; copies of a table don't have it.
    void SetUserDataPtr(void* data) { mUserData = data; }
    void* GetUserDataPtr() const { return mUserData; }

private:
    FbxString mSource;
    FbxString mDestination;
    FbxString mSourceType{"FbxUnknownEntry"};
    FbxString mDestinationType{"FbxUnknownEntry"};
    void* mUserData = nullptr;
};

// A side that nobody knows how to read.
class FbxEntryView {
public:
    static constexpr const char* sEntryType = "FbxUnknownEntry";

    // With `create` the side becomes one of this type.
    FbxEntryView(FbxBindingTableEntry* entry, bool asSource, bool create = false);
    virtual ~FbxEntryView() = default;

    // Whether the side is of this type.
    virtual bool IsValid() const;
    virtual bool Create();
    virtual const char* EntryType() const { return sEntryType; }

protected:
    // The side's text; empty, or left alone, when the side is of another type.
    const char* GetValidText() const { return IsValid() ? GetText() : ""; }
    void SetValidText(const char* text) {
        if (IsValid()) SetText(text);
    }
    const char* GetText() const;
    void SetText(const char* text);

private:
    bool mAsSource;
    FbxBindingTableEntry* mEntry;
};

// A property of the shaded object, as a path of names joined by "|".
class FbxPropertyEntryView : public FbxEntryView {
public:
    static constexpr const char* sEntryType = "FbxPropertyEntry";
    FbxPropertyEntryView(FbxBindingTableEntry* entry, bool asSource, bool create = false);
    const char* EntryType() const override { return sEntryType; }
    const char* GetProperty() const { return GetValidText(); }
    void SetProperty(const char* path) { SetValidText(path); }
};

// A constant of the implementation.
class FbxConstantEntryView : public FbxEntryView {
public:
    static constexpr const char* sEntryType = "FbxConstantEntry";
    FbxConstantEntryView(FbxBindingTableEntry* entry, bool asSource, bool create = false);
    const char* EntryType() const override { return sEntryType; }
    const char* GetConstantName() const { return GetValidText(); }
    void SetConstantName(const char* name) { SetValidText(name); }
};

// The result of an operator of the implementation.
class FbxOperatorEntryView : public FbxEntryView {
public:
    static constexpr const char* sEntryType = "FbxOperatorEntry";
    FbxOperatorEntryView(FbxBindingTableEntry* entry, bool asSource, bool create = false);
    const char* EntryType() const override { return sEntryType; }
    const char* GetOperatorName() const { return GetValidText(); }
    void SetOperatorName(const char* name) { SetValidText(name); }
};

// A meaning, such as "TEXCOORD3", which may have an index at its end.
class FbxSemanticEntryView : public FbxEntryView {
public:
    static constexpr const char* sEntryType = "FbxSemanticEntry";
    FbxSemanticEntryView(FbxBindingTableEntry* entry, bool asSource, bool create = false);
    const char* EntryType() const override { return sEntryType; }
    // A text that would lose all but one character without its index has none.
    FbxString GetSemantic(bool appendIndex = true) const;
    int GetIndex() const;
    void SetSemantic(const char* semantic) { SetText(semantic); }
};

}  // namespace fbxsdk
