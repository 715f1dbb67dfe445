// Objects that visit the members of a collection one by one, between a begin and an end step.
#pragma once

#include <unordered_set>
#include <vector>

#include "fbxsdk/base/fbxmap.h"
#include "fbxsdk/objects/fbxobject.h"

namespace fbxsdk {

class FbxProcessor : public FbxObject {
    FBX_OBJECT(FbxProcessor, FbxObject);

    // False when the begin step refuses; otherwise what the visit answers.
    bool ProcessCollection(FbxCollection* collection);
    bool ProcessObject(FbxObject* object) { return internal_ProcessObject(object); }

protected:
    virtual bool internal_ProcessCollectionBegin(FbxCollection*) { return true; }
    virtual bool internal_ProcessCollectionEnd(FbxCollection*) { return true; }
    virtual bool internal_ProcessObject(FbxObject*) { return false; }
    // Visits every member in order.
    virtual bool internal_ProcessCollection(FbxCollection* collection);
};

// Copies the files that the objects' URLs lead to into one folder. Where a copy needs another name than its
// file, the URL changes to lead there; the others stay. A texture has no URL: its video has it, which
// FbxDocument::ConnectVideos makes. Relative ones are only found from a document that was saved or loaded.
class FbxProcessorXRefCopy : public FbxProcessor {
    FBX_OBJECT(FbxProcessorXRefCopy, FbxProcessor);

    FbxPropertyT<FbxString> OutputDirectory;
    // Kept for whoever asks; files are copied wherever they are.
    FbxPropertyT<bool> CopyExternalAssets;

protected:
    void ConstructProperties(bool forceSet) override;
    // False when a file couldn't be copied, or when none of an object's URLs leads to one. The others are
    // copied all the same.
    bool internal_ProcessObject(FbxObject* object) override;
    bool internal_ProcessCollection(FbxCollection* collection) override;
};

class FbxProcessorXRefCopyUserLibrary : public FbxProcessorXRefCopy {
    FBX_OBJECT(FbxProcessorXRefCopyUserLibrary, FbxProcessorXRefCopy);
};

// One of the URLs that a property holds.
struct PropertyUrlIndex {
    // The property's hierarchical name.
    FbxString mPropertyName;
    int mIndex = 0;
};
struct FbxPropertyUrlIndexCompare {
    int operator()(const PropertyUrlIndex& a, const PropertyUrlIndex& b) const {
        const int order = a.mPropertyName.Compare(b.mPropertyName);
        return order != 0 ? order : (a.mIndex > b.mIndex) - (a.mIndex < b.mIndex);
    }
};

// A file that objects refer to.
struct EmbeddedFileInfo {
    struct CompareUniqueId {
        int operator()(const FbxObject* a, const FbxObject* b) const {
            return (a->GetUniqueID() > b->GetUniqueID()) - (a->GetUniqueID() < b->GetUniqueID());
        }
    };
    using Urls = FbxSet<PropertyUrlIndex, FbxPropertyUrlIndexCompare>;
    using Consumers = FbxMap<FbxObject*, Urls, CompareUniqueId>;

    // As the last property seen stores it.
    FbxString mUrl;
    // By the objects' ages, so that every run meets them in the same order.
    Consumers mConsumers;
};

// Collects the files that the URLs of a collection's objects lead to, those of nested collections included,
// with the objects that use them. It isn't made by the class registry and has no properties: it may live on
// the stack and must not be connected to anything.
class FbxEmbeddedFilesAccumulator : public FbxProcessor {
public:
    using SkippedProperties = FbxSet<FbxString, FbxStringCompare>;
    // By their absolute paths.
    using EmbeddedFiles = FbxMap<FbxString, EmbeddedFileInfo, FbxStringCompare>;

    // The URLs of properties with these hierarchical names don't count.
    FbxEmbeddedFilesAccumulator(FbxManager& manager, const char* name,
                                const SkippedProperties& propertiesToSkip)
        : FbxProcessor(manager, name), mPropertiesToSkip(propertiesToSkip) {}

    const EmbeddedFiles& GetEmbeddedFiles() const { return mEmbeddedFiles; }

protected:
    bool internal_ProcessObject(FbxObject* object) override;
    bool internal_ProcessCollection(FbxCollection* collection) override;

private:
    EmbeddedFiles mEmbeddedFiles;
    SkippedProperties mPropertiesToSkip;
    // Those met since the outermost one began: collections may hold each other, in chains of any length.
    std::unordered_set<const FbxCollection*> mSeen;
    std::vector<FbxCollection*> mWaiting;
    bool mIsProcessing = false;
};

class FbxProcessorShaderDependency : public FbxProcessor {
    FBX_OBJECT(FbxProcessorShaderDependency, FbxProcessor);
};

}  // namespace fbxsdk
