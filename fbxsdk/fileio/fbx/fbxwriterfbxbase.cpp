/*
 * Looks up export options below one common path and writes the password that they hold into the
 * container. Without settings each option takes the caller's default and there is no password.
 */
#include "fbxsdk/fileio/fbx/fbxwriterfbxbase.h"

#include "fbxsdk/fileio/container/fbxio.h"
#include "fbxsdk/fileio/fbxiosettings.h"

namespace fbxsdk {

namespace {

FbxString OptionPath(const char* name) {
    return FbxString("Export|AdvOptGrp|Fbx|") + name;
}

}  // namespace

bool FbxWriterFbxBase::GetOption(const char* name, bool defaultValue) const {
    return mIOSettings ? mIOSettings->GetBoolProp(OptionPath(name), defaultValue) : defaultValue;
}

int FbxWriterFbxBase::GetOption(const char* name, int defaultValue) const {
    return mIOSettings ? mIOSettings->GetIntProp(OptionPath(name), defaultValue) : defaultValue;
}

// A missing "Password_Enable" counts as on, so a password alone is enough; switching the option
// off hides one that is still stored.
FbxString FbxWriterFbxBase::GetPassword() const {
    return mIOSettings && GetOption("Password_Enable", true)
               ? mIOSettings->GetStringProp(OptionPath("Password"), "")
               : FbxString();
}

void FbxWriterFbxBase::WritePassword() {
    if (const FbxString password = GetPassword(); !password.IsEmpty()) mContainer->WritePassword(password);
}

}  // namespace fbxsdk
