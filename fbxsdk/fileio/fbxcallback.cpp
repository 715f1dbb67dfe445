/*
 * Keeps functions and their user data in two parallel arrays, where one index stands for a pair;
 * additions and clearing must therefore touch both.
 */
#include "fbxsdk/fileio/fbxcallback.h"

namespace fbxsdk {

int FbxCallback::AddCallback(std::uint64_t function, std::uint64_t userData) {
    // The function alone decides: registering it again with other user data is refused and the
    // first data stays.
    if (mFunctions.Find(function) >= 0) return -1;
    mUserData.Add(userData);
    return mFunctions.Add(function);
}

bool FbxCallback::GetCallback(int index, std::uint64_t& function, std::uint64_t& userData) const {
    if (index < 0 || index >= mFunctions.GetCount()) return false;
    function = mFunctions[index];
    userData = mUserData[index];
    return true;
}

void FbxCallback::Destruct(bool recursive) {
    mFunctions.Clear();
    mUserData.Clear();
    mDataHint = FbxClassId();
    FbxObject::Destruct(recursive);
}

}  // namespace fbxsdk
