// The knots of one parametric direction. How many there are follows from the order, the form and the number
// of points, all of which can change at any time: the vector takes its length anew whenever somebody asks for
// it.
#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>

#include "fbxsdk/base/fbxheapcontainers.h"

namespace fbxsdk {

// The numbers of curves and of surfaces differ.
enum class FbxKnotForm { eOpen, eClosed, ePeriodic };

class FbxKnotVector {
public:
    // Files can name any order; nobody evaluates beyond this one.
    static constexpr std::int64_t kMostOrder = 1024;

    static std::int64_t Count(std::int64_t points, std::int64_t order, FbxKnotForm form) {
        switch (form) {
            case FbxKnotForm::eClosed:
                return points + order + 1;
            case FbxKnotForm::ePeriodic:
                return points + 2 * order - 1;
            default:
                return points + order;
        }
    }
    static std::int64_t SpanCount(std::int64_t points, std::int64_t order, FbxKnotForm form) {
        switch (form) {
            case FbxKnotForm::eClosed:
                return points + 2 - order;
            case FbxKnotForm::ePeriodic:
                return points;
            default:
                return points + 1 - order;
        }
    }
    // For the getters, which answer in 32 bits.
    static int Narrow(std::int64_t count) {
        constexpr std::int64_t kLeast = std::numeric_limits<int>::min();
        constexpr std::int64_t kMost = std::numeric_limits<int>::max();
        return static_cast<int>(std::clamp(count, kLeast, kMost));
    }

    // From here on there are knots, all zero.
    void Create() {
        Reset();
        mExists = true;
    }
    void Reset() {
        mExists = false;
        mKnots = {};
    }
    // The knots, new ones zero. Null before Create, for a count below 1 and for an order beyond any use.
    double* Get(std::int64_t points, std::int64_t order, FbxKnotForm form) const {
        const std::int64_t count = Count(points, order, form);
        if (!mExists || count < 1 || order > kMostOrder) return nullptr;
        mKnots.resize(std::size_t(count));
        return mKnots.data();
    }

private:
    mutable FbxHeapVector<double> mKnots;
    bool mExists = false;
};

}  // namespace fbxsdk
