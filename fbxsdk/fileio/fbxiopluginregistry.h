// The catalogue of file formats that a manager can read and write. An entry's position in its list is its id,
// the "file format" of importers and exporters. The manager builds one and owns it.
#pragma once

#include <vector>

#include "fbxsdk/base/fwd.h"
#include "fbxsdk/fileio/fbxreader.h"
#include "fbxsdk/fileio/fbxwriter.h"

namespace fbxsdk {

class FbxIOPluginRegistry {
public:
    using IOSettingsFiller = void (*)(FbxIOSettings& settings);

private:
    // The formats of one direction: a reader for an importer, or a writer for an exporter.
    template <class Product, class Partner>
    struct Formats {
        using Create = Product* (*)(FbxManager& manager, Partner& partner, int subId, int pluginId);
        using Info = void* (*)(typename Product::EInfoRequest request, int subId);

        // Points at the texts of the format that registered it.
        struct PluginEntry {
            const char* mExtension;
            const char* mDescription;
            const char* const* mVersions;
            Create mCreate;
            IOSettingsFiller mFiller;
            int mSubId;
            bool mIsFbx;
            bool mIsGenuine;
        };

        void Register(Create create, Info info, IOSettingsFiller filler, bool overrideExisting,
                      bool isGenuine, int& firstPluginId, int& registeredCount);
        void RegisterModule(const char* modulePath, const char* createName, const char* infoName,
                            bool overrideExisting, int& firstPluginId, int& registeredCount);
        int Find(const char* PluginEntry::*field, const char* text, int firstId = 0) const;
        bool Detect(const char* fileName, int& id) const;
        // Null for a bad id.
        const PluginEntry* At(int id) const;
        Product* CreateProduct(FbxManager& manager, Partner& partner, int id) const;
        void FillIOSettings(FbxIOSettings& settings) const;

        std::vector<PluginEntry> mEntries;
    };
    using Readers = Formats<FbxReader, FbxImporter>;
    using Writers = Formats<FbxWriter, FbxExporter>;

public:
    using ReaderCreate = Readers::Create;
    using ReaderInfo = Readers::Info;
    using WriterCreate = Writers::Create;
    using WriterInfo = Writers::Info;

    // Registers the library's own formats.
    FbxIOPluginRegistry();
    virtual ~FbxIOPluginRegistry();

    // Register every variant of a format; with `overrideExisting` each takes the place of another format with
    // its extension, if there is one left.
    void RegisterReader(ReaderCreate create, ReaderInfo info, int& firstPluginId, int& registeredCount,
                        IOSettingsFiller filler = nullptr, bool overrideExisting = false);
    void RegisterWriter(WriterCreate create, WriterInfo info, int& firstPluginId, int& registeredCount,
                        IOSettingsFiller filler = nullptr, bool overrideExisting = false);
    // The same from the functions that a module exports.
    void RegisterReader(const char* modulePath, int& firstPluginId, int& registeredCount,
                        bool overrideExisting = false);
    void RegisterWriter(const char* modulePath, int& firstPluginId, int& registeredCount,
                        bool overrideExisting = false);

    // The first match in id order, whatever the case; -1 when there is none.
    int FindReaderIDByExtension(const char* extension) const;
    int FindWriterIDByExtension(const char* extension) const;
    int FindReaderIDByDescription(const char* description) const;
    int FindWriterIDByDescription(const char* description) const;
    // Look up the text after the name's last dot.
    bool DetectReaderFileFormat(const char* fileName, int& id) const;
    bool DetectWriterFileFormat(const char* fileName, int& id) const;

    // A new reader or writer, which becomes the caller's; null for a bad id or a format that can't be
    // created.
    FbxReader* CreateReader(FbxManager& manager, FbxImporter& importer, int id) const;
    FbxWriter* CreateWriter(FbxManager& manager, FbxExporter& exporter, int id) const;

    bool ReaderIsFBX(int id) const;
    bool WriterIsFBX(int id) const;
    bool ReaderIsGenuine(int id) const;
    bool WriterIsGenuine(int id) const;
    // These count formats, too, that the library knows by name only: nothing can be created for them.
    int GetReaderFormatCount() const;
    int GetWriterFormatCount() const;

    const char* GetReaderFormatDescription(int id) const;
    const char* GetWriterFormatDescription(int id) const;
    const char* GetReaderFormatExtension(int id) const;
    const char* GetWriterFormatExtension(int id) const;
    const char* const* GetWritableVersions(int id) const;
    int GetNativeReaderFormat() const { return mNativeReaderFormat; }
    int GetNativeWriterFormat() const { return mNativeWriterFormat; }

    // Add every format's options to an option tree.
    void FillIOSettingsForReadersRegistered(FbxIOSettings& settings) const;
    void FillIOSettingsForWritersRegistered(FbxIOSettings& settings) const;

private:
    void RegisterInternalIOPlugins();

    Readers mReaders;
    Writers mWriters;
    int mNativeReaderFormat = -1;
    int mNativeWriterFormat = -1;
    bool mRegisteringInternalPlugins = false;
};

}  // namespace fbxsdk
