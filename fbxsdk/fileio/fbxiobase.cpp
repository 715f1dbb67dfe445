/*
 * Gives importers and exporters their shared start and end: the option tree they use, the fallback
 * format and the worker's job. The job holds a pointer to the object, so both ways of ending it
 * wait for the worker before anything goes. Settings are either the caller's or the object's own,
 * and `mOwnsIOSettings` tells which must be destroyed here.
 */
#include "fbxsdk/fileio/fbxiobase.h"

#include <utility>

#include "fbxsdk/fileio/fbxfilework.h"
#include "fbxsdk/fileio/fbxiopluginregistry.h"
#include "fbxsdk/fileio/fbxiosettings.h"
#include "fbxsdk/objects/fbxmanager.h"

namespace fbxsdk {

void FbxIOBase::Construct(const FbxObject* from) {
    FbxObject::Construct(from);
    // Importers and exporters never end up in a file.
    SetObjectFlags(eSavable, false);
}

void FbxIOBase::Destruct(bool recursive) {
    mWorker.Wait();
    // Destroys the object's own settings; the caller's are only let go.
    SetOrCreateIOSettings(nullptr, true);
    FbxObject::Destruct(recursive);
}

void FbxIOBase::Destroy(bool recursive) {
    mWorker.Wait();
    FbxObject::Destroy(recursive);
}

bool FbxIOBase::Initialize(const char* fileName, int, FbxIOSettings*) {
    mFileName = fileName;
    mStatus.Clear();
    return true;
}

FbxString FbxIOBase::GetFileName() {
    return mFileName;
}

int FbxIOBase::DetectReaderFileFormat(const char* fileName) {
    const FbxIOPluginRegistry& registry = *GetFbxManager()->GetIOPluginRegistry();
    int id = -1;
    return registry.DetectReaderFileFormat(fileName, id) ? id : registry.GetNativeReaderFormat();
}

int FbxIOBase::DetectWriterFileFormat(const char* fileName) {
    const FbxIOPluginRegistry& registry = *GetFbxManager()->GetIOPluginRegistry();
    int id = -1;
    return registry.DetectWriterFileFormat(fileName, id) ? id : registry.GetNativeWriterFormat();
}

void FbxIOBase::SetOrCreateIOSettings(FbxIOSettings* ioSettings, bool allowNull) {
    // Settings already held stay as they are; going on with the object's own would destroy them
    // and then keep them.
    if (ioSettings && ioSettings == mIOSettings) return;
    const bool holdsOwn = mOwnsIOSettings && mIOSettings;
    // Own settings are kept, values included, when none are given and null isn't allowed.
    if (!ioSettings && holdsOwn && !allowNull) return;
    if (holdsOwn) mIOSettings->Destroy();
    mOwnsIOSettings = !ioSettings && !allowNull;
    mIOSettings = mOwnsIOSettings ? FbxIOSettings::Create(GetFbxManager(), "IOSRoot") : ioSettings;
}

bool FbxIOBase::StartWorker(std::function<bool()> job) {
    return mWorker.Start(GetFbxManager(), [this, job = std::move(job)] {
        return RunFileWork(mStatus, FbxStatus::eUnknownError, job);
    });
}

}  // namespace fbxsdk
