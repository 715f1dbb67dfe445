/*
 * Creates the readers and writers of FBX files, hands out their texts as null-terminated lists,
 * and fills the import and export options. CreateFBXReader first opens the source just to learn
 * its major version and picks the reader class by it; writers go by the sub-id alone. The tables
 * at the top feed both the information functions and the items of the version options, so a change
 * there shows in both places. The options live under fixed paths in the settings, where a group
 * has to exist before its options.
 */
#include "fbxsdk/fileio/fbxpluginentries.h"

#include <iterator>

#include "fbxsdk/base/fbxfile.h"
#include "fbxsdk/base/fbxstream.h"
#include "fbxsdk/fileio/container/fbxio.h"
#include "fbxsdk/fileio/fbx/fbx5/fbxreaderfbx5.h"
#include "fbxsdk/fileio/fbx/fbx6/fbxreaderfbx6.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxreaderfbx7.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxwriterfbx7.h"
#include "fbxsdk/fileio/fbxexporter.h"
#include "fbxsdk/fileio/fbximporter.h"
#include "fbxsdk/fileio/fbxiooptions.h"
#include "fbxsdk/fileio/fbxiosettings.h"
#include "fbxsdk/objects/fbxdatatypes.h"

namespace fbxsdk {

namespace {

// What the two writers of FBX files say of themselves; the lists run from the newest version to the oldest.
constexpr const char* kExtensions7[] = {"fbx", "fbx", "fbx", nullptr};
// The position is the sub-id, as in kModes of CreateWriter_FBX_7: entry 1 is ASCII in both.
// Reordering one without the other would give a variant the wrong text.
constexpr const char* kDescriptions7[] = {"FBX binary (*.fbx)", "FBX ascii (*.fbx)", "FBX encrypted (*.fbx)",
                                          nullptr};
constexpr const char* kDescriptions6[] = {"FBX 6.0 binary (*.fbx)", "FBX 6.0 ascii (*.fbx)",
                                          "FBX 6.0 encrypted (*.fbx)", nullptr};

// This list and the next two run in step: entry 3 is FBX201600, its label FBX 2016/2017 and the
// matching compatibility text. A new version needs an entry at the same position in each of them.
constexpr const char* kVersions7[] = {"FBX202000", "FBX201900", "FBX201800", "FBX201600", "FBX201400",
                                      "FBX201300", "FBX201200", "FBX201100", nullptr};
constexpr const char* kLabels7[] = {"FBX 2020", "FBX 2019", "FBX 2018", "FBX 2016/2017", "FBX 2014/2015",
                                    "FBX 2013", "FBX 2012", "FBX 2011", nullptr};
constexpr const char* kCompatibility7[] = {"Compatible with 2020 applications/FBX plug-ins",
                                           "Compatible with 2019 applications/FBX plug-ins",
                                           "Compatible with 2018 applications/FBX plug-ins",
                                           "Compatible with 2016/2017 applications/FBX plug-ins",
                                           "Compatible with 2014/2015 applications/FBX plug-ins",
                                           "Compatible with 2013 applications/FBX plug-ins",
                                           "Compatible with 2012 applications/FBX plug-ins",
                                           "Compatible with 2011 applications/FBX plug-ins",
                                           nullptr};

// These three run in step as well. In the export options they follow the eight newer versions, so
// FBX201000 becomes item 8.
constexpr const char* kVersions6[] = {"FBX201000", "FBX200900", "FBX200611", nullptr};
constexpr const char* kLabels6[] = {"FBX 2010", "FBX 2009", "FBX 2006", nullptr};
constexpr const char* kCompatibility6[] = {"Compatible with 2010 applications/FBX plug-ins",
                                           "Compatible with 2009 applications/FBX plug-ins",
                                           "Compatible with 2006 FBX plug-ins", nullptr};

// A named constant rather than a literal, because its address is handed out and must stay valid
// after the call.
constexpr bool kIsFbx = true;

// Drops the const that the untyped answer can't carry. A list comes out as const char** and the
// flag as bool*, so the caller must cast back by the request it made. The data is still constant
// and must not be written to.
template <class T>
void* Answer(const T* data) {
    return const_cast<T*>(data);
}

// The four lists in which the two writers differ; Describe takes the extensions and the flag from
// shared constants.
struct WriterInfo {
    const char* const* descriptions;
    const char* const* versions;
    const char* const* compatibility;
    const char* const* labels;
};
constexpr WriterInfo kWriter7{kDescriptions7, kVersions7, kCompatibility7, kLabels7};
constexpr WriterInfo kWriter6{kDescriptions6, kVersions6, kCompatibility6, kLabels6};

void* Describe(const WriterInfo& info, FbxWriter::EInfoRequest request, int subId) {
    // There are three variants, as many as kModes has entries. The extensions and descriptions
    // cover all variants at once and are given for any sub-id, but the version lists need a valid
    // one: 2 gets them, 3 gets null.
    const bool isVariant = subId >= 0 && subId < 3;
    switch (request) {
        case FbxWriter::eInfoExtension:
            return Answer(kExtensions7);
        case FbxWriter::eInfoDescriptions:
            return Answer(info.descriptions);
        case FbxWriter::eInfoVersions:
            return isVariant ? Answer(info.versions) : nullptr;
        case FbxWriter::eInfoCompatibleDesc:
            return isVariant ? Answer(info.compatibility) : nullptr;
        case FbxWriter::eInfoUILabel:
            return isVariant ? Answer(info.labels) : nullptr;
        case FbxWriter::eReserved1:
            return Answer(&kIsFbx);
    }
    // Reached by a value that has no case above. As the switch has no default, compilers can warn
    // when the enumeration grows.
    return nullptr;
}

// A file name wins over an open file, and that over a stream. The stream is what remains, so one
// of the three must be set before the call; CreateFBXReader checks that with hasSource.
bool OpenSource(FbxIO& container, FbxImporter& importer) {
    const FbxString fileName = importer.GetFileName();
    if (!fileName.IsEmpty()) return container.ProjectOpen(fileName, nullptr, false, false);
    if (importer.GetFile()) return container.ProjectOpen(importer.GetFile(), nullptr, false, false);
    return container.ProjectOpen(importer.GetStream(), importer.GetStreamData(), nullptr, false, false);
}

// The major version in the header of the importer's source; -1 when it has none. The importer's own status is
// left alone: a probe that fails is no failure of the import.
int ProbeMajorVersion(FbxImporter& importer) {
    // Tries one container type after the other, each with a fresh container and status. The first
    // that opens the source decides the answer.
    for (const FbxIO::BinaryType type : {FbxIO::e64Bit, FbxIO::e32Bit}) {
        FbxStatus status;
        FbxIO container(type, status);
        // Has to come before OpenSource, since it can't affect an opening that is already done.
        container.Fbx7Support(true);
        if (!OpenSource(container, importer)) continue;
        int major = 0;
        int minor = 0;
        int revision = 0;
        // The call fills all three parts, but only the major one is needed to choose a reader.
        FbxIO::ProjectConvertVersionNumber(container.GetFileVersionNumber(), major, minor, revision);
        return major;
    }
    return -1;
}

}  // namespace

// Major 6 goes to the FBX 6 reader, 0 to 5 to the FBX 5 reader, and 7 and 8 to the FBX 7 reader. A
// failed probe and majors from 9 up give null. The sub-id plays no part.
FbxReader* CreateFBXReader(FbxManager& manager, FbxImporter& importer, int, int pluginId) {
    // Without a source there is nothing to probe, and the importer gets the FBX 7 reader at the
    // end.
    const bool hasSource = !importer.GetFileName().IsEmpty() || importer.GetFile() || importer.GetStream();
    if (hasSource) {
        const int major = ProbeMajorVersion(importer);
        if (major == 6) return new FbxReaderFbx6(manager, importer, pluginId, importer.GetStatus());
        // The lower bound keeps the -1 of a failed probe away from the FBX 5 reader.
        if (major >= 0 && major < 6)
            return new FbxReaderFbx5(manager, importer, pluginId, importer.GetStatus());
        if (major != 7 && major != 8) return nullptr;
    }
    return new FbxReaderFbx7(manager, importer, pluginId, importer.GetStatus());
}

// One entry per list is enough, as the reader has a single variant for all versions. The lists are
// static so that the returned pointers stay valid.
void* GetInfoReader_FBX(FbxReader::EInfoRequest request, int) {
    static constexpr const char* kExtensions[] = {"fbx", nullptr};
    static constexpr const char* kDescriptions[] = {"FBX (*.fbx)", nullptr};
    switch (request) {
        case FbxReader::eInfoExtension:
            return Answer(kExtensions);
        case FbxReader::eInfoDescriptions:
            return Answer(kDescriptions);
        case FbxReader::eReserved1:
            return Answer(&kIsFbx);
        default:
            return nullptr;
    }
}

FbxWriter* CreateWriter_FBX_7(FbxManager& manager, FbxExporter& exporter, int subId, int pluginId) {
    static constexpr FbxWriterFbx7::EExportMode kModes[] = {FbxWriterFbx7::eBINARY, FbxWriterFbx7::eASCII,
                                                            FbxWriterFbx7::eENCRYPTED};
    // The range follows the size of kModes. A fourth mode would also need a higher limit in
    // Describe and a further extension and description.
    if (subId < 0 || subId >= static_cast<int>(std::size(kModes))) return nullptr;
    return new FbxWriterFbx7(manager, exporter, kModes[subId], pluginId, exporter.GetStatus());
}

void* GetInfoWriter_FBX_7(FbxWriter::EInfoRequest request, int subId) {
    return Describe(kWriter7, request, subId);
}

FbxWriter* CreateWriter_FBX_6(FbxManager&, FbxExporter&, int, int) {
    return nullptr;
}

// Answers in full although the create function gives null, so the older versions can still be
// listed by name.
void* GetInfoWriter_FBX_6(FbxWriter::EInfoRequest request, int subId) {
    return Describe(kWriter6, request, subId);
}

// -- Options --

namespace {

using F = FbxPropertyFlags;
// For options that are neither shown in a user interface nor written to a settings file.
constexpr int kQuiet = F::eUIHidden | F::eNotSavable;

// The group has a table of its own because it must be added before the options that lie under its
// path.
constexpr FbxIOOptionRow kReaderGroup[] = {{"Fbx", &FbxStringDT, "Fbx", {}, F::eUIGroup}};
// The first column is the last part of the option's path, as in
// Import|AdvOptGrp|FileFormat|Fbx|Model. Code that looks an option up by path depends on that
// spelling, while the third column is only its label.
constexpr FbxIOOptionRow kReaderOptions[] = {
    {"Current_Take_Name", &FbxStringDT, "Current Take Name", "", kQuiet},
    {"Model", &FbxBoolDT, "Model", true, kQuiet},
    {"Texture", &FbxBoolDT, "Texture", true, kQuiet},
    {"Material", &FbxBoolDT, "Material", true, kQuiet},
    {"Link", &FbxBoolDT, "Link", true, kQuiet},
    {"Shape", &FbxBoolDT, "Shape", true, kQuiet},
    {"Gobo", &FbxBoolDT, "Gobo", true, kQuiet},
    {"Audio", &FbxBoolDT, "Audio", true, kQuiet},
    {"Animation", &FbxBoolDT, "Animation", true, kQuiet},
    {"Character", &FbxBoolDT, "Character", true, kQuiet},
    {"Global_Settings", &FbxBoolDT, "Global Settings", true, kQuiet},
    {"Pivot", &FbxBoolDT, "Pivot", true, kQuiet},
    {"Merge_Layer_and_Timewarp", &FbxBoolDT, "Merge Layer and Timewarp", false, kQuiet},
    {"Template", &FbxBoolDT, "Template", false, kQuiet},
    {"Constraint", &FbxBoolDT, "Constraint", true, kQuiet},
    {"ExtractEmbeddedData", &FbxBoolDT, "ExtractEmbeddedData", true, kQuiet},
    {"Password_Enable", &FbxBoolDT, "Password Enable", false, kQuiet},
    {"Password", &FbxStringDT, "Password", "", kQuiet},
    {"Model_Count", &FbxIntDT, "Model Count", 0, kQuiet},
    {"Device_Count", &FbxIntDT, "Device Count", 0, kQuiet},
    {"Character_Count", &FbxIntDT, "Character Count", 0, kQuiet},
    {"Actor_Count", &FbxIntDT, "Actor Count", 0, kQuiet},
    {"Constraint_Count", &FbxIntDT, "Constraint Count", 0, kQuiet},
    {"Media_Count", &FbxIntDT, "Media Count", 0, kQuiet},
    {"RelaxedFbxCheck", &FbxBoolDT, "RelaxedFbxCheck", false, kQuiet},
    {"KeepProducerCamSrcObj", &FbxBoolDT, "KeepProducerCamSrcObj", false, kQuiet},
};

constexpr FbxIOOptionRow kWriterGroup[] = {{"Fbx", &FbxStringDT, "FBX File Format", {}, F::eUIGroup}};
// AsciiFbx brings its two items along, and its default 0 means Binary. The three version options
// start without items and get them in FillFbxWriterIOSettings; their default 0 then stands for the
// newest version.
constexpr FbxIOOptionRow kWriterOptions[] = {
    {"AsciiFbx", &FbxEnumDT, "Type", 0, F::eNone, {"Binary", "ASCII"}},
    {"ExportFileVersion", &FbxAliasDT, "Version", 0},
    {"VersionsUIAlias", &FbxEnumDT, "Labels", 0, kQuiet},
    {"VersionsCompDescriptions", &FbxEnumDT, "Desc", 0, kQuiet},
    {"Model", &FbxBoolDT, "Model", true, kQuiet},
    {"Texture", &FbxBoolDT, "Texture", true, kQuiet},
    {"Material", &FbxBoolDT, "Material", true, kQuiet},
    {"Shape", &FbxBoolDT, "Shape", true, kQuiet},
    {"Gobo", &FbxBoolDT, "Gobo", true, kQuiet},
    {"Audio", &FbxBoolDT, "Audio", true, kQuiet},
    {"Animation", &FbxBoolDT, "Animation", true, kQuiet},
    {"Character", &FbxBoolDT, "Character", true, kQuiet},
    {"Global_Settings", &FbxBoolDT, "Global settings", true, kQuiet},
    {"Pivot", &FbxBoolDT, "Pivot", true, kQuiet},
    {"Template", &FbxBoolDT, "Template", false, kQuiet},
    {"Constraint", &FbxBoolDT, "Constraint", true, kQuiet},
    {"EMBEDDED", &FbxBoolDT, "Embedded", false, kQuiet},
    {"Password_Enable", &FbxBoolDT, "Password Enable", false, kQuiet},
    {"Password", &FbxStringDT, "Password", "", kQuiet},
    {"COLLAPSE EXTERNALS", &FbxBoolDT, "Collapse Externals", true, kQuiet},
    {"Compress_Arrays", &FbxBoolDT, "Compress Arrays", true, kQuiet},
    {"Compress_Level", &FbxIntDT, "Compress Level", 1, kQuiet},
    {"Compress_Minsize", &FbxIntDT, "Compress MinSize", 1024, kQuiet},
    {"Embedded_Skipped_Properties", &FbxStringDT, "Skipped Properties", "", kQuiet},
};

// Every object of the class knows the options of the first one, but only an option added here has labels.
bool IsFilled(const FbxIOSettings& settings, const char* path) {
    FbxProperty group = settings.GetProperty(path);
    // The group is looked at in place of its options, since they are added together with it.
    return settings.GetPropInfo(group) != nullptr;
}

// Adds the texts of both writers' lists as items, each once.
void AddItems(FbxIOSettings& settings, const char* path, const char* const* newer, const char* const* older) {
    FbxProperty option = settings.GetProperty(path);
    // The newer list goes first, so that an option without items gets 0 to 7 from the FBX 7 tables
    // and 8 to 10 from the FBX 6 ones.
    for (const char* const* list : {newer, older}) {
        for (; *list; ++list) {
            if (!settings.IsEnumExist(option, *list)) option.AddEnumValue(*list);
        }
    }
}

}  // namespace

void FillFbxReaderIOSettings(FbxIOSettings& settings) {
    // A second call for the same settings ends here and doesn't add the rows again.
    if (IsFilled(settings, "Import|AdvOptGrp|FileFormat|Fbx")) return;
    // The order matters: the path of the options leads through the group.
    FbxAddIOOptions(settings, "Import|AdvOptGrp|FileFormat", kReaderGroup);
    FbxAddIOOptions(settings, "Import|AdvOptGrp|FileFormat|Fbx", kReaderOptions);
}

void FillFbxWriterIOSettings(FbxIOSettings& settings) {
    if (IsFilled(settings, "Export|AdvOptGrp|Fbx")) return;
    FbxAddIOOptions(settings, "Export|AdvOptGrp", kWriterGroup);
    FbxAddIOOptions(settings, "Export|AdvOptGrp|Fbx", kWriterOptions);
    // No list repeats a text, so AddItems skips none and the same number means the same version in
    // all three options. Item 8 is FBX201000, labelled FBX 2010, with the text for 2010
    // applications.
    AddItems(settings, "Export|AdvOptGrp|Fbx|ExportFileVersion", kVersions7, kVersions6);
    AddItems(settings, "Export|AdvOptGrp|Fbx|VersionsUIAlias", kLabels7, kLabels6);
    AddItems(settings, "Export|AdvOptGrp|Fbx|VersionsCompDescriptions", kCompatibility7, kCompatibility6);
}

}  // namespace fbxsdk
