// What the tests of objects, references and connections share: single sections written to text and read from
// it.
#pragma once

#include <cctype>
#include <memory>
#include <string>

#include "fbxsdk/fileio/fbx/fbxreaderfbx7.h"
#include "fbxsdk/fileio/fbx/fbxreaderfbx7_impl.h"
#include "fbxsdk/fileio/fbx/fbxwriterfbx7.h"
#include "fbxsdk/fileio/fbx/fbxwriterfbx7_impl.h"
#include "fbxsdk/fileio/fbxexporter.h"
#include "fbxsdk/fileio/fbximporter.h"
#include "fbxsdk/fileio/fbxiosettings.h"
#include "tests/fbxsdk/fileio/container/containertest.h"
#include "tests/support/scenetest.h"

namespace fbxsdk {

// Calls the implementations of writer and reader directly, so that a test can handle one section
// without a whole export or import. Their container is set only while a section is written or
// read.
class Fbx7GraphTest : public SceneTest {
protected:
    void SetUp() override {
        SceneTest::SetUp();
        // One settings object serves both ways, so an option counts for writing and reading alike.
        FbxIOSettings* settings = FbxIOSettings::Create(mManager, "");
        mExporter = FbxExporter::Create(mManager, "");
        mExporter->SetIOSettings(settings);
        mImporter = FbxImporter::Create(mManager, "");
        mImporter->SetIOSettings(settings);
        mWriter = std::make_unique<FbxWriterFbx7>(*mManager, *mExporter, 0, mExporter->GetStatus());
        mWriterImpl =
            std::make_unique<FbxWriterFbx7_Impl>(*mManager, *mExporter, *mWriter, mExporter->GetStatus());
        mReader = std::make_unique<FbxReaderFbx7>(*mManager, *mImporter, 0, mImporter->GetStatus());
        mReaderImpl =
            std::make_unique<FbxReaderFbx7_Impl>(*mManager, *mImporter, *mReader, mImporter->GetStatus());
    }
    void TearDown() override {
        // The implementations were given the writer and the reader by reference, so they go first,
        // and all four go before the base class cleans up.
        mWriterImpl.reset();
        mWriter.reset();
        mReaderImpl.reset();
        mReader.reset();
        SceneTest::TearDown();
    }

    // The records that `write` writes for the document, one a line, without comments. Objects have their
    // names in place of their ids; the root node has its id 0.
    template <class Write>
    std::string Written(FbxDocument* document, Write write) {
        const std::string file = WriteProject({"ascii", 7700, false}, [&](FbxIO& io) {
            mWriterImpl->mContainer = &io;
            mWriterImpl->SetDocument(document);
            // Marks where the wanted records begin; whatever WriteProject has put before it is cut
            // off by the search below.
            io.FieldWriteI("Start", 0);
            write(*mWriterImpl);
            mWriterImpl->mContainer = nullptr;
        });
        std::string text;
        const std::string start = "Start: 0\n";
        for (std::size_t i = file.find(start) + start.size(), end; i < file.size(); i = end + 1) {
            // If no line break follows, find gives npos and min turns it into the end of the text,
            // so an unfinished last line is still taken.
            end = std::min(file.find('\n', i), file.size());
            const std::string line = file.substr(i, end - i);
            const std::size_t first = line.find_first_not_of('\t');
            if (first != std::string::npos && line[first] != ';') text += WithNames(line) + "\n";
        }
        return text;
    }

    // Calls `read` on a file with these records.
    template <class Read>
    void ReadFrom(const std::string& records, FbxDocument* document, Read read) {
        // Just enough of a header to open the records as a file of version 7700.
        OpenedProject project(
            "; FBX 7.7.0 project file\nFBXHeaderExtension:  {\n\tFBXVersion: 7700\n}\n" + records,
            FbxIO::e64Bit);
        // Leaves only this function: the callback isn't called, and the test goes on behind it.
        ASSERT_TRUE(project.opened);
        mReaderImpl->mContainer = &project.io;
        mReaderImpl->mScene = document->Is<FbxScene>() ? static_cast<FbxScene*>(document) : nullptr;
        read(*mReaderImpl);
        mReaderImpl->mContainer = nullptr;
    }

    FbxExporter* mExporter = nullptr;
    FbxImporter* mImporter = nullptr;
    std::unique_ptr<FbxWriterFbx7> mWriter;
    std::unique_ptr<FbxWriterFbx7_Impl> mWriterImpl;
    std::unique_ptr<FbxReaderFbx7> mReader;
    std::unique_ptr<FbxReaderFbx7_Impl> mReaderImpl;

private:
    // Ids are addresses: no other number in these records is as long.
    static std::string WithNames(const std::string& line) {
        std::string result;
        for (std::size_t i = 0, end; i < line.size(); i = end) {
            for (end = i; end < line.size() && std::isdigit(static_cast<unsigned char>(line[end]));)
                ++end;
            // In C: "OO",2041234567890,0 the run of 13 digits gives way to a name and the 0 stays.
            // The number is turned back into a pointer, so the object must still be alive.
            if (end - i >= 13) {
                result += reinterpret_cast<FbxObject*>(std::stoull(line.substr(i, end - i)))->GetName();
            } else {
                result += line.substr(i, std::max<std::size_t>(end - i, 1));
            }
            // For a character that isn't a digit the run is empty and end equals i. This steps
            // over the one character just copied; without it the loop would stand still.
            end = std::max(end, i + 1);
        }
        return result;
    }
};

}  // namespace fbxsdk
