// Shows records with the names of their objects and reads records into a scene.
#pragma once

#include <cctype>
#include <string>

#include "fbxsdk/fileio/fbxiosettings.h"
#include "tests/fbxsdk/fileio/fbx/fbx7/fbx7recordtest.h"

namespace fbxsdk {

class Fbx7GraphTest : public Fbx7RecordTest {
protected:
    void SetUp() override {
        Fbx7RecordTest::SetUp();
        mWriterImpl->mIOSettings = mReaderImpl->mIOSettings = FbxIOSettings::Create(mManager, "");
    }

    // The records that `write` writes for the document. Objects have their names in place of their ids; the
    // root node has its id 0.
    template <class Write>
    std::string Written(FbxDocument* document, Write write) {
        mWriterImpl->SetDocument(document);
        return WithNames(WriteText(write));
    }

    // Calls `read` on a file with these records, which belong to the document.
    template <class Read>
    void ReadFrom(const std::string& records, FbxDocument* document, Read read) {
        mReaderImpl->mScene = document->Is<FbxScene>() ? static_cast<FbxScene*>(document) : nullptr;
        ReadText(records, read);
    }
    // Reads these records of one type into the scene.
    void ReadObjects(const char* typeName, const std::string& records) {
        KTypeReadReferences references;
        ReadFrom("Objects: {\n" + records + "}\n", mScene, [&](FbxReaderFbx7_Impl& reader) {
            FbxDynamicArray<FbxString> names;
            names.PushBack(typeName);
            reader.ReadObjectSection(mScene, names, references);
        });
    }

private:
    // Ids are addresses: no other whole number in these records is as long.
    static std::string WithNames(const std::string& text) {
        std::string result;
        for (std::size_t i = 0, end; i < text.size(); i = end) {
            for (end = i; end < text.size() && std::isdigit(static_cast<unsigned char>(text[end]));)
                ++end;
            if (end - i >= 13 && text[i - 1] != '.') {
                result += reinterpret_cast<FbxObject*>(std::stoull(text.substr(i, end - i)))->GetName();
            } else {
                end = std::max(end, i + 1);
                result += text.substr(i, end - i);
            }
        }
        return result;
    }
};

}  // namespace fbxsdk
