// The values of properties, and the blocks of binary data among them.
#include <algorithm>
#include <cstring>
#include <string>

#include "fbxsdk/base/fbxmatrix.h"
#include "fbxsdk/base/fbxtime.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx7tokens.h"
#include "fbxsdk/fileio/fbx/fbxbinarydata.h"
#include "fbxsdk/fileio/fbx/fbxreaderfbxbase.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxdatetime.h"
#include "fbxsdk/objects/fbxdistance.h"
#include "fbxsdk/objects/fbxhalffloat.h"
#include "fbxsdk/objects/fbxproperty.h"

namespace fbxsdk {

namespace {

template <class Vector>
Vector ReadVector(FbxIO& container) {
    Vector vector{};
    container.FieldReadDn(&vector[0], sizeof(Vector) / sizeof(double));
    return vector;
}

void AddEnumTexts(FbxProperty& property, const char* texts) {
    int index = 0;
    while (*texts) {
        const std::size_t length = std::strcspn(texts, "~");
        const std::string text(texts, length);
        texts += length + (texts[length] ? 1 : 0);
        if (text.empty()) continue;
        // A template, or an earlier read, may have brought the same texts.
        if (index >= property.GetEnumCount() || property.GetEnumValue(index) != text)
            property.AddEnumValue(text.c_str());
        ++index;
    }
}

}  // namespace

void FbxReaderFbxBase::ReadPropertyValue(FbxProperty& property, EFbxType type) {
    // A value equal to the inherited one isn't stored: that makes Set answer false and is no failure.
    switch (type) {
        case eFbxChar:
            property.Set(mContainer->FieldReadByte());
            break;
        case eFbxUChar:
            property.Set(mContainer->FieldReadUByte());
            break;
        case eFbxShort:
            property.Set(mContainer->FieldReadShort());
            break;
        case eFbxUShort:
            property.Set(mContainer->FieldReadUShort());
            break;
        case eFbxUInt:
            property.Set(mContainer->FieldReadUI());
            break;
        case eFbxLongLong:
            property.Set(mContainer->FieldReadLL());
            break;
        case eFbxULongLong:
            property.Set(mContainer->FieldReadULL());
            break;
        case eFbxHalfFloat:
            property.Set(FbxHalfFloat(mContainer->FieldReadF()));
            break;
        case eFbxBool:
            property.Set(mContainer->FieldReadB());
            break;
        case eFbxInt:
        case eFbxEnum:
        case eFbxEnumM:
            property.Set(mContainer->FieldReadI());
            break;
        case eFbxFloat:
            property.Set(mContainer->FieldReadF());
            break;
        case eFbxDouble:
            property.Set(mContainer->FieldReadD());
            break;
        case eFbxDouble2:
            property.Set(ReadVector<FbxDouble2>(*mContainer));
            break;
        case eFbxDouble3:
            property.Set(ReadVector<FbxDouble3>(*mContainer));
            break;
        case eFbxDouble4:
            property.Set(ReadVector<FbxDouble4>(*mContainer));
            break;
        case eFbxDouble4x4: {
            FbxDouble4x4 matrix;
            for (int row = 0; row < 4; ++row)
                matrix[row] = ReadVector<FbxDouble4>(*mContainer);
            property.Set(matrix);
            break;
        }
        case eFbxString:
            property.Set(mContainer->FieldReadS());
            break;
        case eFbxTime:
            property.Set(mContainer->FieldReadT());
            break;
        case eFbxBlob: {
            FbxBinaryBlobTarget target;
            if (ReadBinaryData(target)) property.Set(target.GetBlob());
            break;
        }
        case eFbxDistance: {
            const float value = mContainer->FieldReadF();
            property.Set(FbxDistance(value, mContainer->FieldReadS()));
            break;
        }
        case eFbxDateTime: {
            FbxDateTime dateTime;
            if (dateTime.fromString(mContainer->FieldReadS())) property.Set(dateTime);
            break;
        }
        default:
            break;
    }
}

void FbxReaderFbxBase::ReadUserPropertyExtras(FbxProperty& property, EFbxType type) {
    // Missing limits read as 0: nothing enforces limits, they only tell a user interface what to offer.
    const auto readLimits = [&property](auto read) {
        property.SetMinLimit(static_cast<double>(read()));
        property.SetMaxLimit(static_cast<double>(read()));
    };
    switch (type) {
        case eFbxChar:
            return readLimits([this] { return mContainer->FieldReadByte(); });
        case eFbxUChar:
            return readLimits([this] { return mContainer->FieldReadUByte(); });
        case eFbxShort:
            return readLimits([this] { return mContainer->FieldReadShort(); });
        case eFbxUShort:
            return readLimits([this] { return mContainer->FieldReadUShort(); });
        case eFbxUInt:
            return readLimits([this] { return mContainer->FieldReadUI(); });
        case eFbxULongLong:
            return readLimits([this] { return mContainer->FieldReadULL(); });
        case eFbxInt:
            return readLimits([this] { return mContainer->FieldReadI(); });
        case eFbxHalfFloat:
        case eFbxBool:
        case eFbxFloat:
        case eFbxDouble:
            return readLimits([this] { return mContainer->FieldReadD(); });
        case eFbxEnum:
        case eFbxEnumM:
            return AddEnumTexts(property, mContainer->FieldReadS());
        default:
            return;
    }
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
