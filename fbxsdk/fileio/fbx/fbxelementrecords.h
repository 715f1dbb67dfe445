// Reads the numbers of a record straight into the array of a layer element.
#pragma once

#include <span>

#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/geometry/fbxlayerelementarray.h"

namespace fbxsdk {

// The numbers of the next record of that name, `size` for each value. Empty, like the array, without any.
template <class T, class Number = T>
std::span<T> ReadValues(FbxIO& container, const char* recordName, FbxLayerElementArrayTemplate<T>& array,
                        int size = 1) {
    std::span<T> values;
    InRecord(container, recordName, [&] {
        const int count = container.FieldReadGetNumberCount<Number>() / size;
        values = array.Allocate(count);
        if (!values.empty() && !container.FieldReadNumbers(reinterpret_cast<Number*>(values.data()), count,
                                                           size, sizeof(T), FbxIO::eClearGaps))
            values = array.Allocate(0);
    });
    return values;
}

inline void ReadIndices(FbxIO& container, const char* recordName,
                        FbxLayerElementArrayTemplate<int>& indices) {
    ReadValues(container, recordName, indices);
}

}  // namespace fbxsdk
