// A file format whose reader does what a test tells it to.
#pragma once

#include <atomic>
#include <functional>
#include <string>

#include "fbxsdk/document/fbxdocumentinfo.h"
#include "fbxsdk/document/fbxtakeinfo.h"
#include "fbxsdk/fileio/fbximporter.h"
#include "fbxsdk/fileio/fbxiopluginregistry.h"
#include "fbxsdk/fileio/fbxreader.h"
#include "fbxsdk/fileio/fbxstatistics.h"
#include "fbxsdk/objects/fbxmanager.h"

namespace fbxsdk {

// Tells the reader what to answer and records what it was asked. The reader holds a reference, so
// a test can change the script after registering it.
struct ReaderScript {
    int mMajor = 7;
    bool mSupportsStreams = false;
    bool mOpens = true;
    bool mHasOptions = true;
    // What reading does.
    std::function<bool(FbxDocument*)> mRead = [](FbxDocument*) { return true; };
    FbxDocumentInfo* mSceneInfo = nullptr;
    FbxArray<FbxTakeInfo*> mTakeInfos;

    // What was asked of the reader.
    std::string mOpened;
    int mOptionCalls = 0;
};

class ScriptedReader : public FbxReader {
public:
    ScriptedReader(FbxManager& manager, int pluginId, FbxStatus& status, ReaderScript& script)
        : FbxReader(manager, pluginId, status), mScript(script) {}

    // Registers the format "script" with a manager and gives its id. The script must live as long.
    static int Register(FbxManager& manager, ReaderScript& script, bool isFbx = false) {
        // Create is a plain function and can't carry the script, so it passes through this static.
        // A later registration replaces it for the readers made from then on, while existing
        // readers keep theirs.
        sScript = &script;
        int id = -1;
        int count = 0;
        manager.GetIOPluginRegistry()->RegisterReader(Create, isFbx ? Info<true> : Info<false>, id, count);
        return id;
    }

    using FbxReader::FileOpen;
    // Goes with the using line above, since this override alone would hide the other overloads of
    // the base class.
    bool FileOpen(const char* fileName) override {
        mScript.mOpened = fileName;
        if (!mScript.mOpens) mStatus.SetCode(FbxStatus::eInvalidFile, "Not in the mood");
        return mIsOpen = mScript.mOpens;
    }
    // Gives true just for a close that finds the file open; a second one in a row gives false.
    bool FileClose() override { return std::exchange(mIsOpen, false); }
    bool IsFileOpen() override { return mIsOpen; }
    bool GetReadOptions(bool) override {
        ++mScript.mOptionCalls;
        return mScript.mHasOptions;
    }
    bool Read(FbxDocument* document) override { return mScript.mRead(document); }
    void GetVersion(int& major, int& minor, int& revision) override {
        major = mScript.mMajor;
        minor = 4;
        revision = 2;
    }
    FbxDocumentInfo* GetSceneInfo() override { return mScript.mSceneInfo; }
    FbxArray<FbxTakeInfo*>* GetTakeInfo() override { return &mScript.mTakeInfos; }
    bool SupportsStreams() const override { return mScript.mSupportsStreams; }

private:
    static FbxReader* Create(FbxManager& manager, FbxImporter& importer, int, int pluginId) {
        // The reader reports into the importer's status, so a refusal in FileOpen shows up there.
        return new ScriptedReader(manager, pluginId, importer.GetStatus(), *sScript);
    }
    template <bool isFbx>
    static void* Info(EInfoRequest request, int) {
        // The caller gets pointers to these, so they are static. The null ends the list.
        static const char* texts[] = {"script", nullptr};
        // Each instantiation has its own copy, so Info<true> and Info<false> give different
        // answers.
        static bool answer = isFbx;
        if (request == eReserved1) return &answer;
        return request == eInfoExtension || request == eInfoDescriptions ? texts : nullptr;
    }

    static inline ReaderScript* sScript = nullptr;

    ReaderScript& mScript;
    bool mIsOpen = false;
};

}  // namespace fbxsdk
