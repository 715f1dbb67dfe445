// Checks a whole file: a CRC-32 of its bytes, appended when the file is closed after writing, tells on
// reading whether all of them are there unchanged.
#pragma once

#include "fbxsdk/fileio/container/fbxchainedfile.h"

namespace fbxsdk {

class FbxCRCFile : public FbxChainedFile {
public:
    using FbxChainedFile::FbxChainedFile;

    // After writing, appends the checksum.
    bool Close() override;
    // The checksum register over every byte of the file; the position stays.
    std::uint32_t ReadCrc();
    // Whether the file ends with the checksum of what stands before. Only for files being read.
    bool CheckCrc();
};

}  // namespace fbxsdk
