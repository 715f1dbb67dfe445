// The kinds of object records in FBX 7 files, each a row of one table: which class it holds, how it is
// written and how it is read. "Definitions", "Objects" and "Connections" ask this table in both directions,
// so what it can't write is neither counted nor linked.
//
// To add a kind: write `FbxWriterFbx7_Impl::WriteFbxObject(FbxThing*)` and a member of FbxReaderFbx7_Impl
// that fills an FbxThing, then put `Write<FbxThing>` and `Read<FbxThing, &FbxReaderFbx7_Impl::ReadThing>`
// into the class's row. A new row stands before those of the same type name that fit it as well. The order in
// which the kinds are written is that of the lists in fbxwriterfbx7_objects.cpp; one that isn't there comes
// last.
#pragma once

#include <cstdint>

#include "fbxsdk/base/fwd.h"
#include "fbxsdk/objects/fbxclassid.h"

namespace fbxsdk {

class FbxReaderFbx7_Impl;
class FbxWriterFbx7_Impl;
class KTypeReadReferences;

// What the head of an object's record says. Its block is open.
struct Fbx7Record {
    FbxDocument* mDocument;
    const char* mTypeName;
    const char* mSubType;
    const char* mName;
    std::int64_t mId;
    FbxObject* mReference;
    const KTypeReadReferences& mReferences;
    // The class registered for the type and sub-type; invalid when there is none.
    FbxClassId mClass;
};

// Writes the whole record of an object of the row's class.
using Fbx7WriteRecord = void (*)(FbxWriterFbx7_Impl& writer, FbxObject* object);
// Returns the object to register and to connect, or null when there is nothing more to do.
using Fbx7ReadRecord = FbxObject* (*)(FbxReaderFbx7_Impl& reader, const Fbx7Record& record);

struct Fbx7RecordKind {
    // By name, since the class may not be there yet. Derived classes count too, unless they have their own
    // row.
    const char* mClass;
    const char* mTypeName;
    // Null for any.
    const char* mSubType;
    // The export option below "Export|AdvOptGrp|Fbx|" that scenes need for it; null when they always have it.
    const char* mOption;
    // Null as long as nothing can write, or read, the kind.
    Fbx7WriteRecord mWrite;
    Fbx7ReadRecord mRead;
};

// How objects of the class are written. Any class has a kind.
const Fbx7RecordKind& FindFbx7RecordKind(FbxClassId classId);
// How such a record is read; null when it is passed over. A class that a program registered for a sub-type of
// its own has the content of the class that it derives from.
Fbx7ReadRecord FindFbx7ReadRecord(const char* typeName, const char* subType, const FbxClassId& classId);

// Whether the table has a row for records of that name.
bool IsFbx7RecordType(const char* typeName);

}  // namespace fbxsdk
