// What a node knows about the characters that use it.
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/rigging/fbxcharacter.h"

namespace fbxsdk {

// Keeps a list of links, each naming a character, a link type and two indices within it. Links are
// found by comparing all four values, and LeaveCharacters tells the characters before it empties
// the list.
int FbxNode::GetCharacterLinkCount() const {
    return mCharacterLinks.GetCount();
}

bool FbxNode::GetCharacterLink(int index, FbxCharacter** character, int* type, int* linkIndex,
                               int* subIndex) const {
    if (index < 0 || index >= GetCharacterLinkCount()) return false;
    // All four outputs are required, and they are written only after both tests, so a false result
    // leaves them untouched.
    if (!character || !type || !linkIndex || !subIndex) return false;
    const LinkToCharacter& link = mCharacterLinks[index];
    *character = link.mCharacter;
    *type = link.mType;
    *linkIndex = link.mIndex;
    *subIndex = link.mSubIndex;
    return true;
}

int FbxNode::FindCharacterLink(const FbxCharacter* character, ECharacterLinkType type, int index,
                               int subIndex) const {
    // A null character makes the count 0, so the search gives -1 without reading the list.
    for (int i = 0, count = character ? GetCharacterLinkCount() : 0; i < count; ++i) {
        const LinkToCharacter& link = mCharacterLinks[i];
        if (link.mCharacter == character && link.mType == type && link.mIndex == index &&
            link.mSubIndex == subIndex)
            return i;
    }
    return -1;
}

int FbxNode::AddCharacterLink(FbxCharacter* character, ECharacterLinkType type, int index, int subIndex) {
    return mCharacterLinks.Add({character, type, index, subIndex});
}

// Returns the position the link had, or -1 when there was none. Positions of later links that a
// caller kept are out of date afterwards.
int FbxNode::RemoveCharacterLink(const FbxCharacter* character, ECharacterLinkType type, int index,
                                 int subIndex) {
    const int position = FindCharacterLink(character, type, index, subIndex);
    if (position >= 0) mCharacterLinks.RemoveAt(position);
    return position;
}

void FbxNode::LeaveCharacters() {
    for (const LinkToCharacter& link : mCharacterLinks) {
        // Called while the loop runs over the list, so it must leave that list alone; clearing
        // waits until the characters have been told.
        if (link.mCharacter) link.mCharacter->ForgetNode(link);
    }
    mCharacterLinks.Clear();
}

}  // namespace fbxsdk
