// The values of properties, and the blocks of binary data among them.
#include <algorithm>
#include <cstring>
#include <string>
#include <type_traits>
#include <vector>

#include "fbxsdk/base/fbxmatrix.h"
#include "fbxsdk/base/fbxtime.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx7tokens.h"
#include "fbxsdk/fileio/fbx/fbxbinarydata.h"
#include "fbxsdk/fileio/fbx/fbxpropertyvalues.h"
#include "fbxsdk/fileio/fbx/fbxreaderfbxbase.h"
#include "fbxsdk/objects/fbxobject.h"

namespace fbxsdk {

namespace {

// The texts replace those that a template or an earlier read has brought, but never a list that the class
// declares.
void TakeEnumTexts(FbxProperty& property, const char* joined, bool keepEmpty) {
    const FbxObject* owner = property.GetFbxObject();
    const FbxProperty classRoot = owner ? owner->GetClassRootProperty() : FbxProperty();
    if (classRoot.IsValid() && classRoot.FindHierarchical(property.GetHierarchicalName()).IsValid()) return;
    std::vector<std::string> texts;
    while (*joined) {
        const std::size_t length = std::strcspn(joined, "~");
        if (length > 0 || keepEmpty) texts.emplace_back(joined, length);
        joined += length + (joined[length] ? 1 : 0);
    }
    property.GetHandle().SetEnumValues(texts);
}

}  // namespace

void FbxReaderFbxBase::ReadPropertyValue(FbxProperty& property, EFbxType type) {
    // A value equal to the inherited one isn't stored: that makes Set answer false and is no failure.
    if (type == eFbxBool) {
        property.Set(mContainer->FieldReadB());
        return;
    }
    FbxVisitType(type, [&]<class T>() {
        if constexpr (std::is_same_v<T, FbxBlob>) {
            FbxBinaryBlobTarget target;
            if (ReadBinaryData(target)) property.Set(target.GetBlob());
        } else if constexpr (!std::is_pointer_v<T>) {
            T value{};
            if (FbxReadValue(*mContainer, value)) property.Set(value);
        }
    });
}

void FbxReaderFbxBase::ReadUserPropertyExtras(FbxProperty& property, EFbxType type) {
    if (type == eFbxEnum || type == eFbxEnumM) {
        // Older files count the empty ones, too.
        TakeEnumTexts(property, mContainer->FieldReadS(), IsBeforeVersion7());
        return;
    }
    // Missing limits read as 0: nothing enforces limits, they only tell a user interface what to offer.
    FbxVisitType(type, [&]<class T>() {
        // Those of booleans and of numbers with a fraction stand there as doubles.
        if constexpr (std::is_arithmetic_v<T> || std::is_same_v<T, FbxHalfFloat>) {
            using Limit = std::conditional_t<std::is_integral_v<T>, T, double>;
            const auto readLimit = [&] {
                if (type == eFbxBool) return mContainer->FieldReadD();
                Limit limit{};
                FbxReadValue(*mContainer, limit);
                return static_cast<double>(limit);
            };
            property.SetMinLimit(readLimit());
            property.SetMaxLimit(readLimit());
        }
    });
}

bool FbxReaderFbxBase::ReadBinaryData(FbxBinaryTarget& target) {
    int remaining = mContainer->FieldReadI();
    const bool isPossible = remaining < 0 || std::uint64_t(remaining) <= mContainer->GetFileSize();
    if (!isPossible || !target.Initialize(remaining)) {
        mStatus.SetCode(FbxStatus::eUnknownError, "Error decoding binary data chunk. Cannot write data.");
        return false;
    }
    bool isRead = true;
    const auto readChunks = [&] {
        while (isRead && remaining > 0 && mContainer->FieldReadGetRemain() > 0) {
            int size = 0;
            const void* data = mContainer->FieldReadR(&size);
            size = std::min(size, remaining);
            isRead = data && size > 0 && target.AppendData(data, size);
            remaining -= size;
        }
    };
    const bool hasBlock = InBlock(*mContainer, [&] {
        while (isRead && remaining > 0 && InRecord(*mContainer, kFbx7BinaryData, readChunks)) {
        }
    });
    if (!isRead)
        mStatus.SetCode(FbxStatus::eUnknownError,
                        "Error decoding binary data chunk. The file may be corrupted.");
    return hasBlock && isRead;
}

FbxMatrix FbxReaderFbxBase::ReadMatrix(const char* name) {
    FbxMatrix matrix;
    InRecord(*mContainer, name, [&] {
        double numbers[16]{};
        mContainer->FieldReadNumbers(numbers, std::min(mContainer->FieldReadGetNumberCount<double>(), 16));
        for (int i = 0; i < 16; ++i)
            matrix.Set(i / 4, i % 4, numbers[i]);
    });
    return matrix;
}

}  // namespace fbxsdk
