/*
 * Lets views read and write one side of a binding entry, where `mAsSource` picks the side. A view
 * holds only a pointer to the entry, so changes show in the entry at once, and a view on null
 * reads as empty and ignores writes.
 */
#include "fbxsdk/shading/fbxbindingtableentry.h"

#include <charconv>
#include <cstring>
#include <limits>
#include <string_view>

namespace fbxsdk {

namespace {

// Where the index at the end of the text begins; its end when there is none.
std::size_t FindIndex(std::string_view text) {
    // In "TEXCOORD3" the last character that isn't a digit is at 7, so the index begins at 8.
    // "123" and "T3" count as having no index.
    const std::size_t last = text.find_last_not_of("0123456789");
    return last == std::string_view::npos || last == 0 ? text.size() : last + 1;
}

}  // namespace

FbxEntryView::FbxEntryView(FbxBindingTableEntry* entry, bool asSource, bool create)
    : mAsSource(asSource), mEntry(entry) {
    if (create && mEntry) mEntry->SetEntryType(sEntryType, mAsSource);
}

bool FbxEntryView::IsValid() const {
    return mEntry && std::strcmp(mEntry->GetEntryType(mAsSource), EntryType()) == 0;
}

// Changes only the type; the side keeps its text.
bool FbxEntryView::Create() {
    if (!mEntry) return false;
    mEntry->SetEntryType(EntryType(), mAsSource);
    return true;
}

const char* FbxEntryView::GetText() const {
    if (!mEntry) return "";
    return mAsSource ? mEntry->GetSource() : mEntry->GetDestination();
}

void FbxEntryView::SetText(const char* text) {
    if (!mEntry) return;
    if (mAsSource) {
        mEntry->SetSource(text);
    } else {
        mEntry->SetDestination(text);
    }
}

FbxPropertyEntryView::FbxPropertyEntryView(FbxBindingTableEntry* entry, bool asSource, bool create)
    : FbxEntryView(entry, asSource) {
    // This has to happen in the body here: during the base constructor, the virtual EntryType()
    // would still give the base's type.
    if (create) FbxPropertyEntryView::Create();
}

FbxConstantEntryView::FbxConstantEntryView(FbxBindingTableEntry* entry, bool asSource, bool create)
    : FbxEntryView(entry, asSource) {
    if (create) FbxConstantEntryView::Create();
}

FbxOperatorEntryView::FbxOperatorEntryView(FbxBindingTableEntry* entry, bool asSource, bool create)
    : FbxEntryView(entry, asSource) {
    if (create) FbxOperatorEntryView::Create();
}

FbxSemanticEntryView::FbxSemanticEntryView(FbxBindingTableEntry* entry, bool asSource, bool create)
    : FbxEntryView(entry, asSource) {
    if (create) FbxSemanticEntryView::Create();
}

FbxString FbxSemanticEntryView::GetSemantic(bool appendIndex) const {
    const char* text = GetText();
    // Without the index, "TEXCOORD3" gives "TEXCOORD".
    return appendIndex ? FbxString(text) : FbxString(text, FindIndex(text));
}

int FbxSemanticEntryView::GetIndex() const {
    const std::string_view text = GetText();
    const std::string_view digits = text.substr(FindIndex(text));
    // Stays 0 when there are no digits, so "COLOR" and "COLOR0" have the same index.
    int index = 0;
    const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), index);
    // from_chars leaves the index untouched on overflow, so a number too large for an int is
    // turned into the largest one here.
    return error == std::errc::result_out_of_range ? std::numeric_limits<int>::max() : index;
}

}  // namespace fbxsdk
