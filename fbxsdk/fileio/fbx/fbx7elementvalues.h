// The values of a layer element as the components see them, whether the element uses an index array or not: a
// shape and its base may differ in that. The view refers to the element, which must stay as it is.
#pragma once

#include <span>

#include "fbxsdk/geometry/fbxlayerelement.h"

namespace fbxsdk {

template <class T>
class Fbx7ElementValues {
public:
    // Null: no values.
    explicit Fbx7ElementValues(const FbxLayerElementTemplate<T>* element) {
        if (!element) return;
        mMapping = element->GetMappingMode();
        mIsIndexed = element->GetReferenceMode() != FbxLayerElement::eDirect;
        mValues = element->GetDirectArray().Values();
        if (mIsIndexed) mIndices = element->GetIndexArray().Values();
    }

    FbxLayerElement::EMappingMode GetMapping() const { return mMapping; }
    // The number of components that have a value, or an index that names none.
    int GetCount() const { return static_cast<int>(mIsIndexed ? mIndices.size() : mValues.size()); }
    // Null for a component without a value.
    const T* Get(int component) const {
        if (component < 0 || component >= GetCount()) return nullptr;
        const int index = mIsIndexed ? mIndices[std::size_t(component)] : component;
        return index >= 0 && std::size_t(index) < mValues.size() ? &mValues[std::size_t(index)] : nullptr;
    }

    // Whether the two belong to the same components, control points or corners.
    bool IsComparableTo(const Fbx7ElementValues& other) const {
        return mMapping == other.mMapping && GetCount() == other.GetCount() &&
               (mMapping == FbxLayerElement::eByControlPoint ||
                mMapping == FbxLayerElement::eByPolygonVertex);
    }

private:
    FbxLayerElement::EMappingMode mMapping = FbxLayerElement::eNone;
    bool mIsIndexed = false;
    std::span<const T> mValues;
    std::span<const int> mIndices;
};

}  // namespace fbxsdk
