// Ways into the records of an open container that leave each record, and its block, as they were entered; and
// the same for writing them.
#pragma once

#include "fbxsdk/base/fbxscopeguard.h"
#include "fbxsdk/fileio/container/fbxio.h"

namespace fbxsdk {

// Calls `read` inside the next record of that name; false without one.
template <class Read>
bool InRecord(FbxIO& container, const char* name, Read read) {
    if (!container.FieldReadBegin(name)) return false;
    read();
    container.FieldReadEnd();
    return true;
}

// Calls `read` inside the block of the current record; false without one.
template <class Read>
bool InBlock(FbxIO& container, Read read) {
    if (!container.FieldReadBlockBegin()) return false;
    read();
    container.FieldReadBlockEnd();
    return true;
}

// The same for a current record that may have no block: that counts as an empty one.
template <class Read>
bool InOptionalBlock(FbxIO& container, Read read) {
    if (!container.FieldReadOptionalBlockBegin()) return false;
    read();
    container.FieldReadBlockEnd();
    return true;
}

// Calls `read` inside the block of the next record of that name; false without one.
template <class Read>
bool InBlock(FbxIO& container, const char* name, Read read) {
    bool hasBlock = false;
    InRecord(container, name, [&] { hasBlock = InBlock(container, read); });
    return hasBlock;
}

// Calls `read` inside each further record of that name.
template <class Read>
void InRecords(FbxIO& container, const char* name, Read read) {
    while (InRecord(container, name, read)) {
    }
}

// Gives the open record a block with what `write` writes.
template <class Write>
void WriteBlock(FbxIO& container, Write write) {
    container.FieldWriteBlockBegin();
    write();
    container.FieldWriteBlockEnd();
}

// A record with nothing but such a block.
template <class Write>
void WriteBlock(FbxIO& container, const char* name, Write write) {
    container.FieldWriteBegin(name);
    WriteBlock(container, write);
    container.FieldWriteEnd();
}

// The same with a text in front of the block, mostly a name.
template <class Write>
void WriteBlock(FbxIO& container, const char* name, const char* text, Write write) {
    container.FieldWriteBegin(name);
    container.FieldWriteS(text);
    WriteBlock(container, write);
    container.FieldWriteEnd();
}

// Calls `work`, which reads or writes a document inside the document, as files hold the scenes of character
// poses. False when they stand in one another deeper than any program puts them.
template <class Work>
bool InNestedDocument(FbxIO& container, Work work) {
    constexpr int kMaxDepth = 8;
    int& depth = container.NestedDocumentDepth();
    if (depth >= kMaxDepth) return false;
    const FbxScopeGuard leave([&] { --depth; });
    ++depth;
    return work();
}

}  // namespace fbxsdk
