// Objects that visit the members of a collection one by one, between a begin and an end step.
#pragma once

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

// Copies the files that the objects' URLs lead to into one folder. The URLs stay as they are.
class FbxProcessorXRefCopy : public FbxProcessor {
    FBX_OBJECT(FbxProcessorXRefCopy, FbxProcessor);

    FbxPropertyT<FbxString> OutputDirectory;
    // Kept for whoever asks; files are copied wherever they are.
    FbxPropertyT<bool> CopyExternalAssets;

protected:
    void ConstructProperties(bool forceSet) override;
    // False when a file couldn't be copied.
    bool internal_ProcessObject(FbxObject* object) override;
};

class FbxProcessorXRefCopyUserLibrary : public FbxProcessorXRefCopy {
    FBX_OBJECT(FbxProcessorXRefCopyUserLibrary, FbxProcessorXRefCopy);
};

class FbxProcessorShaderDependency : public FbxProcessor {
    FBX_OBJECT(FbxProcessorShaderDependency, FbxProcessor);
};

}  // namespace fbxsdk
