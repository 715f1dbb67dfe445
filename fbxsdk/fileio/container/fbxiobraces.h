// Where the blocks of an ASCII file end. One pass over the text finds every pair of braces, so that each list
// of records can be read without going through the lists within it. Braces in quotes and in comments don't
// count; quotes are paired within a line.
#pragma once

#include <cstddef>
#include <string_view>
#include <vector>

namespace fbxsdk {

class FbxIOBraces {
public:
    // A block that isn't closed ends with the text.
    void Build(std::string_view text);
    void Clear() { *this = FbxIOBraces(); }
    // Whether a text of that length was the last one built from.
    bool IsBuilt(std::size_t length) const { return length > 0 && length == mEnd; }
    // Whether a block isn't closed, as in a text that was cut, or one is closed too early: all that follows
    // the brace too many would be lost.
    bool AreUnbalanced() const { return mAreUnbalanced; }
    // The position of the brace that closes the one at `open`, or the end of the text.
    std::size_t FindClose(std::size_t open) const;

private:
    struct Block {
        std::size_t open;
        std::size_t close;
    };

    // In the order of the opening braces.
    std::vector<Block> mBlocks;
    std::size_t mEnd = 0;
    bool mAreUnbalanced = false;
};

}  // namespace fbxsdk
