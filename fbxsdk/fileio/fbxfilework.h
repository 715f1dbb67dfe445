// What reading and writing files goes through at its outer end.
#pragma once

#include <locale.h>

#include <exception>
#include <new>

#include "fbxsdk/base/fbxstatus.h"
#include "fbxsdk/objects/fbxbarevalues.h"

namespace fbxsdk {

// Lets this thread write and read numbers as in the "C" locale until the end of its scope. Nothing else
// changes for it, and nothing at all for others.
class FbxNumericLocale {
public:
    FbxNumericLocale() {
        const locale_t own = duplocale(uselocale(locale_t()));
        if (!own) return;
        mLocale = newlocale(LC_NUMERIC_MASK, "C", own);
        if (mLocale)
            mPrevious = uselocale(mLocale);
        else
            freelocale(own);
    }
    FbxNumericLocale(const FbxNumericLocale&) = delete;
    FbxNumericLocale& operator=(const FbxNumericLocale&) = delete;
    ~FbxNumericLocale() {
        if (!mLocale) return;
        uselocale(mPrevious);
        freelocale(mLocale);
    }

private:
    locale_t mLocale = locale_t();
    locale_t mPrevious = locale_t();
};

// Runs the work and returns its result. What it throws becomes a failure in the status, with the given code
// unless memory ran out. Values that it sets change their properties alone.
template <class Work>
bool RunFileWork(FbxStatus& status, FbxStatus::EStatusCode code, Work work) {
    const FbxBareValues values;
    try {
        return work();
    } catch (const std::bad_alloc&) {
        status.SetCode(FbxStatus::eInsufficientMemory);
    } catch (const std::exception& error) {
        status.SetCode(code, "%s", error.what());
    } catch (...) {
        status.SetCode(code);
    }
    return false;
}

}  // namespace fbxsdk
