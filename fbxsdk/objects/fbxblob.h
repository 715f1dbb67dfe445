// A shared byte buffer, copied on write. Copies share the bytes; the last holder frees them. The count is not
// synchronised: copies of one blob belong to one thread at a time.
#pragma once

#include <cstdint>

namespace fbxsdk {

class FbxBlob {
public:
    FbxBlob() = default;
    // A buffer of zeros; a size below 1 gives the empty blob.
    explicit FbxBlob(int size);
    FbxBlob(const void* data, int size) { Assign(data, size); }
    FbxBlob(const FbxBlob& other);
    ~FbxBlob() { Clear(); }

    FbxBlob& operator=(const FbxBlob& other);
    // Takes a copy of the bytes.
    void Assign(const void* data, int size);
    void Clear();

    const void* Access() const { return mData; }
    // The bytes for writing, after a shared buffer has been copied.
    void* Modify();
    int Size() const { return mSize; }

    // Same size and same bytes.
    bool operator==(const FbxBlob& other) const;
    bool operator!=(const FbxBlob& other) const { return !(*this == other); }

private:
    std::int32_t* mCount = nullptr;
    void* mData = nullptr;
    std::int32_t mSize = 0;
};

}  // namespace fbxsdk
