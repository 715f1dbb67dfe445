// Runs single record writers and readers, each on a small file of its own. What they belong to is any object
// with an `mContainer`, which it has only for that time.
#pragma once

#include <algorithm>
#include <cstring>
#include <string>

#include "fbxsdk/fileio/container/fbxio.h"
#include "tests/support/fbx7text.h"
#include "tests/support/scenetest.h"
#include "tests/support/tempfolder.h"

namespace fbxsdk {

class RecordTest : public SceneTest {
protected:
    // The version of all files.
    explicit RecordTest(int version) : mVersion(version) {}

    // The path of a file with what the action writes at its top level.
    template <class Writer, class Action>
    std::string WriteFile(Writer& writer, bool binary, Action write) {
        const std::string path = mFolder / "written.fbx";
        FbxIO io(mVersion < 7500 ? FbxIO::e32Bit : FbxIO::e64Bit, mStatus);
        Prepare(io);
        FbxIOFileHeaderInfo headerInfo;
        headerInfo.mFileVersion = mVersion;
        EXPECT_TRUE(io.ProjectCreate(path.c_str(), nullptr, binary, false, &headerInfo));
        writer.mContainer = &io;
        write(writer);
        writer.mContainer = nullptr;
        EXPECT_TRUE(io.ProjectClose()) << mStatus.GetErrorString();
        return path;
    }
    // The same as text, without comments, line indents and blanks behind colons and commas.
    template <class Writer, class Action>
    std::string WriteText(Writer& writer, Action write) {
        const std::string file = TempFolder::Read(WriteFile(writer, false, write));
        std::string text;
        bool isHeader = true;
        for (std::size_t begin = 0; begin < file.size();) {
            const std::size_t end = std::min(file.find('\n', begin), file.size());
            std::string line = file.substr(begin, end - begin);
            begin = end + 1;
            if (isHeader) {
                isHeader = line != "}";
                continue;
            }
            line.erase(0, line.find_first_not_of('\t'));
            if (line.empty() || line[0] == ';') continue;
            for (const char* blank : {":  ", ": ", ", "}) {
                for (std::size_t at; (at = line.find(blank)) != std::string::npos;)
                    line.erase(at + 1, std::strlen(blank) - 1);
            }
            text += line + "\n";
        }
        return text;
    }

    template <class Reader, class Action>
    void ReadFile(Reader& reader, const std::string& path, Action read) {
        FbxIO io(mVersion < 7500 ? FbxIO::e32Bit : FbxIO::e64Bit, mStatus);
        Prepare(io);
        ASSERT_TRUE(io.ProjectOpen(path.c_str(), nullptr)) << mStatus.GetErrorString();
        reader.mContainer = &io;
        read(reader);
        reader.mContainer = nullptr;
        io.ProjectClose();
    }
    template <class Reader, class Action>
    void ReadText(Reader& reader, const std::string& records, Action read) {
        ReadFile(reader, mFolder.Write("given.fbx", MakeFbx7Text(mVersion, records)), read);
    }

    TempFolder mFolder;
    FbxStatus mStatus;

private:
    void Prepare(FbxIO& io) const {
        io.Fbx7Support(mVersion >= 7000);
        io.SetIsBeforeVersion6(mVersion < 6000);
    }

    int mVersion;
};

}  // namespace fbxsdk
