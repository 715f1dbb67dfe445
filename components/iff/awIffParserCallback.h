// What a walk over a file's chunks reports to: one of four sets of methods, each for lists, forms and data
// chunks.
#pragma once

#include <cstdint>

#include "components/iff/awIffTag.h"

namespace fbxsdk {

class awIffFile;

class awIffParserCallback {
public:
    virtual ~awIffParserCallback() = default;
    virtual int iffVListMethod1(awIffFile*, awIffTag, awIffTag) { return 0; }
    virtual int iffVFormMethod1(awIffFile*, awIffTag, awIffTag) { return 0; }
    virtual int iffVLeafMethod1(awIffFile*, awIffTag, std::uint64_t) { return 0; }
    virtual int iffVListMethod2(awIffFile*, awIffTag, awIffTag) { return 0; }
    virtual int iffVFormMethod2(awIffFile*, awIffTag, awIffTag) { return 0; }
    virtual int iffVLeafMethod2(awIffFile*, awIffTag, std::uint64_t) { return 0; }
    virtual int iffVListMethod3(awIffFile*, awIffTag, awIffTag) { return 0; }
    virtual int iffVFormMethod3(awIffFile*, awIffTag, awIffTag) { return 0; }
    virtual int iffVLeafMethod3(awIffFile*, awIffTag, std::uint64_t) { return 0; }
    virtual int iffVListMethod4(awIffFile*, awIffTag, awIffTag) { return 0; }
    virtual int iffVFormMethod4(awIffFile*, awIffTag, awIffTag) { return 0; }
    virtual int iffVLeafMethod4(awIffFile*, awIffTag, std::uint64_t) { return 0; }

    // Chooses a set from 1 to 4; there is none before the first call.
    void setMethodsToUse(int set) {
        if (set >= 1 && set <= 4) mSet = set;
    }

    // The method of the chosen set; 0 without one.
    int iffListMethod(awIffFile* file, awIffTag id, awIffTag type) { return Call(kLists, file, id, type); }
    int iffFormMethod(awIffFile* file, awIffTag id, awIffTag type) { return Call(kForms, file, id, type); }
    int iffLeafMethod(awIffFile* file, awIffTag id, std::uint64_t size) {
        return Call(kLeaves, file, id, size);
    }

private:
    using Self = awIffParserCallback;
    using GroupMethod = int (Self::*)(awIffFile*, awIffTag, awIffTag);
    using LeafMethod = int (Self::*)(awIffFile*, awIffTag, std::uint64_t);
    static constexpr GroupMethod kLists[] = {&Self::iffVListMethod1, &Self::iffVListMethod2,
                                             &Self::iffVListMethod3, &Self::iffVListMethod4};
    static constexpr GroupMethod kForms[] = {&Self::iffVFormMethod1, &Self::iffVFormMethod2,
                                             &Self::iffVFormMethod3, &Self::iffVFormMethod4};
    static constexpr LeafMethod kLeaves[] = {&Self::iffVLeafMethod1, &Self::iffVLeafMethod2,
                                             &Self::iffVLeafMethod3, &Self::iffVLeafMethod4};

    template <class Method, class Last>
    int Call(const Method (&methods)[4], awIffFile* file, awIffTag id, Last last) {
        return mSet == 0 ? 0 : (this->*methods[mSet - 1])(file, id, last);
    }

    int mSet = 0;
};

}  // namespace fbxsdk
