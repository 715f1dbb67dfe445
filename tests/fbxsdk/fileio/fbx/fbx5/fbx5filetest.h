// What the tests of FBX 5 files share: documents put together by hand, in both encodings.
#pragma once

#include <cctype>
#include <cstdint>
#include <string>

#include "fbxsdk/fileio/container/fbxio.h"
#include "fbxsdk/fileio/fbx/fbx5/fbxreaderfbx5.h"
#include "fbxsdk/fileio/fbx/fbx5/fbxwriterfbx5.h"
#include "tests/fbxsdk/fileio/fbx/fbx7/fbx7filetest.h"

namespace fbxsdk {

// Writes records that are given as in an ASCII file. The form of a value is its type: 1 is an integer, 1.0 a
// number with a fraction, "X" a text, X a character. The times of a curve have to be of one type: none may be
// small enough for an integer.
class Fbx5RecordWriter {
public:
    static void Write(FbxIO& io, const std::string& records) { Fbx5RecordWriter(io, records).WriteRecords(); }

private:
    Fbx5RecordWriter(FbxIO& io, const std::string& text) : mIO(io), mText(text) {}

    void WriteRecords() {
        while (Next() != '\0' && Next() != '}') {
            const std::size_t colon = mText.find(':', mAt);
            mIO.FieldWriteBegin(mText.substr(mAt, colon - mAt).c_str());
            mAt = colon + 1;
            WriteValues();
            if (Next() == '{') {
                ++mAt;
                mIO.FieldWriteBlockBegin();
                WriteRecords();
                mIO.FieldWriteBlockEnd();
                ++mAt;
            }
            mIO.FieldWriteEnd();
        }
    }

    // Those of one record: up to the end of its line, or on after a comma.
    void WriteValues() {
        for (;;) {
            while (mText[mAt] == ' ' || mText[mAt] == '\t')
                ++mAt;
            if (mText[mAt] == '\n' || mText[mAt] == '{' || mText[mAt] == '}' || mText[mAt] == '\0') return;
            WriteValue();
            if (mText[mAt] == ',') {
                ++mAt;
                Next();
            }
        }
    }

    void WriteValue() {
        if (mText[mAt] == '"') {
            const std::size_t end = mText.find('"', mAt + 1);
            mIO.FieldWriteS(mText.substr(mAt + 1, end - mAt - 1).c_str());
            mAt = end + 1;
            return;
        }
        const std::size_t end = mText.find_first_of(", \t\n{}", mAt);
        const std::string value = mText.substr(mAt, end - mAt);
        mAt = end == std::string::npos ? mText.size() : end;
        if (std::isalpha(static_cast<unsigned char>(value[0]))) {
            mIO.FieldWriteCH(value[0]);
        } else if (value.find_first_of(".e") != std::string::npos) {
            mIO.FieldWriteD(std::stod(value));
        } else if (const std::int64_t number = std::stoll(value); number == static_cast<int>(number)) {
            mIO.FieldWriteI(static_cast<int>(number));
        } else {
            mIO.FieldWriteLL(number);
        }
    }

    // The next character that is no blank.
    char Next() {
        while (std::isspace(static_cast<unsigned char>(mText[mAt])))
            ++mAt;
        return mText[mAt];
    }

    FbxIO& mIO;
    const std::string& mText;
    std::size_t mAt = 0;
};

class Fbx5FileTest : public Fbx7FileTest {
protected:
    enum EEncoding { eAscii, eBinary };

    // The path of a file of version 5.8 with these top-level records.
    std::string MakeFile(const std::string& records, EEncoding encoding = eAscii) {
        if (encoding == eAscii) return mFolder.Write("old.fbx", MakeFbx7Text(5800, records));
        const std::string path = mFolder / "oldbinary.fbx";
        FbxStatus status;
        FbxIO io(FbxIO::e32Bit, status);
        FbxIOFileHeaderInfo headerInfo;
        headerInfo.mFileVersion = 5800;
        EXPECT_TRUE(io.ProjectCreate(path.c_str(), nullptr, true, false, &headerInfo));
        Fbx5RecordWriter::Write(io, records);
        EXPECT_TRUE(io.ProjectClose()) << status.GetErrorString();
        return path;
    }

    // Reads such a file into the scene, takes included, as an import does.
    Result ReadOld(const std::string& path) {
        FbxImporter* importer = FbxImporter::Create(mManager, "");
        importer->SetIOSettings(mSettings);
        FbxStatus status;
        bool isRead = false;
        {
            FbxReaderFbx5 reader(*mManager, *importer, 0, status);
            isRead = reader.FileOpen(path.c_str()) && reader.GetReadOptions(true) && reader.Read(mScene);
        }
        importer->Destroy();
        return {isRead, status.GetCode(), status.GetErrorString()};
    }
    void Read(const std::string& records, EEncoding encoding = eAscii) {
        const Result result = ReadOld(MakeFile(records, encoding));
        ASSERT_TRUE(result) << result;
    }
    // The records of a file with the scene, which Reloaded imports.
    std::string SavedOld(FbxScene* scene, FbxWriterFbx5::EExportMode mode, const char* version = "") {
        const std::string path = mFolder / "saved.fbx";
        FbxExporter* exporter = FbxExporter::Create(mManager, "");
        exporter->SetIOSettings(mSettings);
        FbxStatus status;
        {
            FbxWriterFbx5 writer(*mManager, *exporter, 0, status);
            writer.SetExportMode(mode);
            writer.SetFileExportVersion(version);
            EXPECT_TRUE(writer.FileCreate(path.c_str()) && writer.Write(scene) && writer.FileClose())
                << status.GetErrorString();
        }
        exporter->Destroy();
        return RecordDump::File(path);
    }
    FbxNode* Find(const char* name) { return mScene->GetRootNode()->FindChild(name); }
};

}  // namespace fbxsdk
