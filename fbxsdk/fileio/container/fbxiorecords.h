// Ways into the records of an open container that leave each record, and its block, as they were entered.
#pragma once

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

}  // namespace fbxsdk
