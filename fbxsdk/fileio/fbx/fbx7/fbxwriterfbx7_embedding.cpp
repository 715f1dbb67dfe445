// The "Embedding" section, which carries files with the properties that refer to them. No save writes it: see
// WriteEmbeddedFiles. The reader's side is fbxreaderfbx7_embedding.cpp.
#include <algorithm>
#include <limits>
#include <string_view>

#include "fbxsdk/base/fbxfileutils.h"
#include "fbxsdk/base/fbxpathutils.h"
#include "fbxsdk/document/fbxdocument.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxwriterfbx7_impl.h"
#include "fbxsdk/fileio/fbx/fbxbinarydata.h"
#include "fbxsdk/fileio/fbxiosettings.h"

namespace fbxsdk {

// Gathers the files that a document's properties refer to and writes each with a name, its bytes
// and the properties that use it. WriteEmbeddedFiles reads the names of properties to skip, lets
// the accumulator go through the document, and then derives a relative path for each file found.
// The set of names already taken is carried from file to file and keeps the paths distinct
// regardless of case. If the option is off or no file is found, nothing is written and the result
// is still true.
bool FbxWriterFbx7_Impl::WriteEmbeddedFiles(FbxDocument* document) {
    if (!document) return false;
    if (!GetOption("EMBEDDED", false)) return true;
    FbxEmbeddedFilesAccumulator::SkippedProperties skipped;
    GetEmbeddedPropertyFilter(mIOSettings->GetProperty("Export|AdvOptGrp|Fbx|Embedded_Skipped_Properties"),
                              skipped);
    FbxEmbeddedFilesAccumulator accumulator(mManager, "", skipped);
    accumulator.ProcessCollection(document);
    if (accumulator.GetEmbeddedFiles().Empty()) return true;

    WriteSectionComments(" Embedded Files");
    // For car.fbx in the folder /work this is /work/car.fbm/.
    const FbxString mediaFolder =
        FbxPathUtils::Bind(mContainer->GetDocumentFolder(),
                           FbxPathUtils::ChangeExtension(mContainer->GetFilename(), ".fbm")) +
        "/";
    FbxSet<FbxString, FbxStringCompareNoCase> taken;
    WriteBlock(*mContainer, "Embedding", [&] {
        for (auto* file = accumulator.GetEmbeddedFiles().Begin(); file; file = file->Successor()) {
            const EmbeddedFileInfo& info = file->GetValue();
            const FbxString name = MakeRelativePathUnique(
                GetEmbeddedRelativeFilePath(info.mUrl, mediaFolder, file->GetKey()), taken);
            taken.Insert(name);
            WriteBlock(*mContainer, "File", [&] {
                mContainer->FieldWriteS("Filename", name);
                mContainer->FieldWriteS("Original",
                                        FbxPathUtils::GetRelativeFilePath(mediaFolder, file->GetKey()));
                // A file that can't be read leaves out its content only; its names and consumers
                // are still written.
                WriteFileAsBlob(file->GetKey());
                WriteFileConsumers(info.mConsumers);
            });
        }
    });
    return true;
}

void FbxWriterFbx7_Impl::GetEmbeddedPropertyFilter(const FbxProperty& option,
                                                   FbxSet<FbxString, FbxStringCompare>& names) {
    // Visits the option itself first and then its descendants, until an invalid property ends the
    // walk. Empty texts add no name.
    for (FbxProperty text = option; text.IsValid();
         text = text == option ? option.GetFirstDescendent() : option.GetNextDescendent(text)) {
        const FbxString name = text.Get<FbxString>();
        if (!name.IsEmpty()) names.Insert(name);
    }
}

FbxString FbxWriterFbx7_Impl::GetEmbeddedRelativeFilePath(const char* url, const char* mediaFolder,
                                                          const char* path) {
    FbxString relative = url;
    // Three tries: the url if it is relative, else the path as seen from the media folder, else
    // the bare file name, as when no relative path leads from one to the other.
    if (!FbxPathUtils::IsRelative(relative)) relative = FbxPathUtils::GetRelativeFilePath(mediaFolder, path);
    if (!FbxPathUtils::IsRelative(relative)) return FbxPathUtils::GetFileName(path);
    // What follows the last step to a parent folder; two dots inside a name are none.
    const std::string_view text(relative.Buffer(), relative.GetLen());
    // start moves behind each ".." that is found. In "../../tex/wood.png" it goes from 0 to 3 and
    // then to 6, which leaves "tex/wood.png"; "a/../b.png" becomes "b.png".
    std::size_t start = 0;
    for (std::size_t begin = 0; begin <= text.size();) {
        const std::size_t end = std::min(text.find_first_of("/\\", begin), text.size());
        // If the text ends in "..", end + 1 would lie past it. The limit keeps start inside, and
        // the result is then empty.
        if (text.substr(begin, end - begin) == "..") start = std::min(end + 1, text.size());
        begin = end + 1;
    }
    return FbxString(text.data() + start, text.size() - start);
}

FbxString FbxWriterFbx7_Impl::MakeRelativePathUnique(const FbxString& path,
                                                     const FbxSet<FbxString, FbxStringCompareNoCase>& taken) {
    FbxString unique = path;
    // If "wood.png" is taken, "0000/wood.png" is tried, then "0001/wood.png". The number goes
    // before the original path and not before the last try, so folders don't pile up.
    for (int i = 0; taken.Find(unique); ++i) {
        // Four digits are the least, not the most. The longest int has ten, which with the slash
        // and the final zero still fits.
        char folder[16];
        std::snprintf(folder, sizeof folder, "%04d/", i);
        unique = FbxString(folder) + path;
    }
    return unique;
}

void FbxWriterFbx7_Impl::WriteFileAsBlob(const char* path) {
    FbxFile file;
    if (!FbxFileUtils::IsFile(path) || !file.Open(path, FbxFile::eRead)) return;
    FbxBinaryFileReader source(file);
    // Sizes above the range of int are left out. All tests come before the field is begun, so a
    // file that fails one leaves no empty Content.
    if (source.GetSize() > std::numeric_limits<int>::max()) return;
    mContainer->FieldWriteBegin("Content");
    OutputBinaryBuffer(source);
    mContainer->FieldWriteEnd();
}

void FbxWriterFbx7_Impl::WriteFileConsumers(const EmbeddedFileInfo::Consumers& consumers) {
    WriteBlock(*mContainer, "Consumers", [&] {
        for (auto* consumer = consumers.Begin(); consumer; consumer = consumer->Successor()) {
            // An object that uses the file through two properties gets two records with the same
            // id, told apart by property name and index.
            for (auto* url = consumer->GetValue().Begin(); url; url = url->Successor()) {
                mContainer->FieldWriteBegin("Consumer");
                mContainer->FieldWriteLL(GetObjectId(consumer->GetKey()));
                mContainer->FieldWriteS(url->GetValue().mPropertyName);
                mContainer->FieldWriteI(url->GetValue().mIndex);
                mContainer->FieldWriteEnd();
            }
        }
    });
}

}  // namespace fbxsdk
