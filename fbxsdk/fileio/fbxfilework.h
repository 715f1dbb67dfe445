// What reading and writing files goes through at its outer end.
#pragma once

#include <clocale>
#include <exception>
#include <new>
#include <string>

#include "fbxsdk/base/fbxstatus.h"

namespace fbxsdk {

// Switches the numeric locale of the whole process to "C", and back at the end of its scope.
class FbxNumericLocale {
public:
    FbxNumericLocale() : mPrevious(std::setlocale(LC_NUMERIC, nullptr)) { std::setlocale(LC_NUMERIC, "C"); }
    FbxNumericLocale(const FbxNumericLocale&) = delete;
    FbxNumericLocale& operator=(const FbxNumericLocale&) = delete;
    ~FbxNumericLocale() { std::setlocale(LC_NUMERIC, mPrevious.c_str()); }

private:
    std::string mPrevious;
};

// Runs the work and returns its result. What it throws becomes a failure in the status, with the given code
// unless memory ran out.
template <class Work>
bool RunFileWork(FbxStatus& status, FbxStatus::EStatusCode code, Work work) {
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
