/*
 * Keeps the names of an object and takes namespaces apart. The current name is stored only while
 * it differs from the initial one; mIsRenamed decides which of the two GetCurrentName reads, so
 * flag and text have to change together. Setting the initial or current name raises a counter that
 * all handlers share.
 */
#include "fbxsdk/objects/fbxnamehandler.h"

#include <cstring>

namespace fbxsdk {

FbxNameHandler::FbxNameHandler(const char* initialName) : mInitialName(initialName) {}

FbxNameHandler& FbxNameHandler::operator=(const FbxNameHandler& other) {
    ++gChangeCount;
    mParentName = other.mParentName;
    mInitialName = other.mInitialName;
    mCurrentName = other.mCurrentName;
    mNameSpace = other.mNameSpace;
    mIsRenamed = other.mIsRenamed;
    return *this;
}

void FbxNameHandler::SetInitialName(const char* name) {
    ++gChangeCount;
    mInitialName = name;
    mCurrentName.Clear();
    mIsRenamed = false;
}

void FbxNameHandler::SetCurrentName(const char* name) {
    ++gChangeCount;
    // Going back to the initial name drops the stored one: with initial "Cube", setting "Box" and
    // then "Cube" leaves mCurrentName empty and the flag off.
    mIsRenamed = mInitialName != name;
    mCurrentName = mIsRenamed ? name : "";
}

void FbxNameHandler::SetNameSpace(const char* nameSpace) {
    mNameSpace = nameSpace;
}

void FbxNameHandler::SetParentName(const char* name) {
    mParentName = name;
}

FbxString FbxNameHandler::GetNameOnly() const {
    const std::size_t length = mNameSpace.GetLen();
    const char* name = GetCurrentName();
    // Only a whole leading namespace goes: a name may well contain the same letters elsewhere.
    const bool hasNameSpace =
        length > 0 && std::strncmp(name, mNameSpace.Buffer(), length) == 0 && name[length] == ':';
    // With namespace "a", "a:Cube" gives "Cube", while "ab:Cube" stays whole because 'b' and not
    // ':' follows the match.
    return hasNameSpace ? name + length + 1 : name;
}

FbxArray<FbxString*> FbxNameHandler::GetNameSpaceArray(char separator) const {
    FbxArray<FbxString*> parts;
    if (mNameSpace.IsEmpty()) return parts;
    FbxString rest = mNameSpace;
    // NUL, which is found at the end of every text, separates nothing.
    for (int at = rest.ReverseFind(separator); separator && at >= 0; at = rest.ReverseFind(separator)) {
        // Cuts from the right: "a:b:c" with ':' yields "c", then "b", and leaves "a" for the Add
        // after the loop.
        parts.Add(FbxNew<FbxString>(rest.Mid(std::size_t(at) + 1)));
        rest = rest.Left(std::size_t(at));
    }
    parts.Add(FbxNew<FbxString>(rest));
    return parts;
}

}  // namespace fbxsdk
