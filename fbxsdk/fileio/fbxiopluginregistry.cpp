/*
 * Keeps one list of formats for reading and one for writing, and answers questions about a format
 * by its position there. `Register` asks a format's info function for its variants and makes an
 * entry for each; creation and option filling later go through the function pointers stored in it.
 * Entries are replaced in place or appended, never removed, so an id stays valid for the
 * registry's life. Lookups take the first match, so the order of registration decides which of two
 * formats with one extension is found.
 */
#include "fbxsdk/fileio/fbxiopluginregistry.h"

#include <strings.h>

#include <cstring>
#include <unordered_set>

#include "fbxsdk/base/fbxmodule.h"
#include "fbxsdk/fileio/fbxotherformats.h"
#include "fbxsdk/fileio/fbxpluginentries.h"

namespace fbxsdk {

// -- The formats of one direction --

template <class Product, class Partner>
void FbxIOPluginRegistry::Formats<Product, Partner>::Register(Create create, Info info,
                                                              IOSettingsFiller filler, bool overrideExisting,
                                                              bool isGenuine, int& firstPluginId,
                                                              int& registeredCount) {
    // Both results are set before anything else: a format without extensions leaves -1 and 0.
    firstPluginId = -1;
    registeredCount = 0;
    // The ids filled by this call, so that a variant never replaces a sibling with the same
    // extension.
    std::unordered_set<int> own;
    // For these two requests the info function answers with the whole list. The extensions end
    // with a null, and the descriptions must be at least as many.
    const auto extensions = static_cast<const char* const*>(info(Product::eInfoExtension, 0));
    const auto descriptions = static_cast<const char* const*>(info(Product::eInfoDescriptions, 0));
    for (int subId = 0; extensions && extensions[subId]; ++subId) {
        // Asked for each variant; a null answer counts as not FBX.
        const auto isFbx = static_cast<const bool*>(info(Product::eReserved1, subId));
        const auto versions = static_cast<const char* const*>(info(Product::eInfoVersions, subId));
        const PluginEntry entry{
            extensions[subId], descriptions[subId], versions, create, filler, subId, isFbx && *isFbx,
            isGenuine};
        int id = overrideExisting ? Find(&PluginEntry::mExtension, entry.mExtension) : -1;
        // With "abc" at ids 0 and 3, the first variant for "abc" takes 0, the second skips 0 and
        // takes 3, and a third finds no more, gets -1 and is appended. Since -1 is never in the
        // set, the loop ends.
        while (own.contains(id))
            id = Find(&PluginEntry::mExtension, entry.mExtension, id + 1);
        if (id >= 0) {
            mEntries[id] = entry;
        } else {
            id = static_cast<int>(mEntries.size());
            mEntries.push_back(entry);
        }
        own.insert(id);
        // When entries are replaced, the ids can have gaps, so the first id and the count don't
        // describe a range.
        if (registeredCount++ == 0) firstPluginId = id;
    }
}

template <class Product, class Partner>
void FbxIOPluginRegistry::Formats<Product, Partner>::RegisterModule(const char* modulePath,
                                                                    const char* createName,
                                                                    const char* infoName,
                                                                    bool overrideExisting, int& firstPluginId,
                                                                    int& registeredCount) {
    firstPluginId = -1;
    registeredCount = 0;
    const FbxModule module = FbxModuleLoad(modulePath);
    // A module that can't be loaded, or that lacks one of the two functions, registers nothing and
    // leaves -1 and 0.
    if (!module) return;
    // The casts check nothing: the module's functions must have exactly the signatures of `Create`
    // and `Info`. The entries keep pointers into the module, so it must stay loaded after this
    // returns.
    const auto create = reinterpret_cast<Create>(FbxModuleGetProc(module, createName));
    const auto info = reinterpret_cast<Info>(FbxModuleGetProc(module, infoName));
    // Formats from a module bring no option filler and don't count as genuine.
    if (create && info)
        Register(create, info, nullptr, overrideExisting, false, firstPluginId, registeredCount);
}

template <class Product, class Partner>
int FbxIOPluginRegistry::Formats<Product, Partner>::Find(const char* PluginEntry::*field, const char* text,
                                                         int firstId) const {
    // A null text finds nothing, and a start past the last entry gives -1, which the search for a
    // free entry in `Register` relies on.
    for (auto id = static_cast<std::size_t>(firstId); text && id < mEntries.size(); ++id) {
        const char* own = mEntries[id].*field;
        if (own && strcasecmp(own, text) == 0) return static_cast<int>(id);
    }
    return -1;
}

template <class Product, class Partner>
bool FbxIOPluginRegistry::Formats<Product, Partner>::Detect(const char* fileName, int& id) const {
    // "scene.old.FBX" is looked up as "FBX", whatever the case. Without a dot `id` is left as it
    // was, while an unknown extension sets it to -1, so callers must go by the result.
    const char* dot = fileName ? std::strrchr(fileName, '.') : nullptr;
    if (!dot) return false;
    id = Find(&PluginEntry::mExtension, dot + 1);
    return id != -1;
}

template <class Product, class Partner>
auto FbxIOPluginRegistry::Formats<Product, Partner>::At(int id) const -> const PluginEntry* {
    // The pointer is good only until the next registration, which may move the entries.
    return id >= 0 && id < static_cast<int>(mEntries.size()) ? &mEntries[id] : nullptr;
}

template <class Product, class Partner>
Product* FbxIOPluginRegistry::Formats<Product, Partner>::CreateProduct(FbxManager& manager, Partner& partner,
                                                                       int id) const {
    const PluginEntry* entry = At(id);
    // The sub-id tells the format which of its variants to build; an entry without a create
    // function gives null.
    return entry && entry->mCreate ? entry->mCreate(manager, partner, entry->mSubId, id) : nullptr;
}

template <class Product, class Partner>
void FbxIOPluginRegistry::Formats<Product, Partner>::FillIOSettings(FbxIOSettings& settings) const {
    // A filler runs once for each entry that holds it, so one shared by several variants or
    // formats must bear being repeated on the same tree.
    for (const PluginEntry& entry : mEntries) {
        if (entry.mFiller) entry.mFiller(settings);
    }
}

// -- The registry --

FbxIOPluginRegistry::FbxIOPluginRegistry() {
    RegisterInternalIOPlugins();
}

FbxIOPluginRegistry::~FbxIOPluginRegistry() = default;

void FbxIOPluginRegistry::RegisterInternalIOPlugins() {
    // `Register` gets this flag as `isGenuine`, so formats added after the constructor aren't
    // genuine.
    mRegisteringInternalPlugins = true;
    int first = -1;
    int count = 0;
    // The native format is the id of the first variant. Being registered first, it also comes
    // before any later format with its extension.
    RegisterReader(CreateFBXReader, GetInfoReader_FBX, mNativeReaderFormat, count, FillFbxReaderIOSettings);
// The list of formats uses the macro once for each; only the two functions matter here, and
// `first` and `count` are simply overwritten.
#define FBX_REGISTER(create, info, extension, description) RegisterReader(create, info, first, count);
    FBX_OTHER_READERS(FBX_REGISTER)
#undef FBX_REGISTER
    RegisterWriter(CreateWriter_FBX_7, GetInfoWriter_FBX_7, mNativeWriterFormat, count,
                   FillFbxWriterIOSettings);
    // The id goes to `first`, so the FBX 7 writer stays the native one.
    RegisterWriter(CreateWriter_FBX_6, GetInfoWriter_FBX_6, first, count, FillFbxWriterIOSettings);
#define FBX_REGISTER(create, info, extension, description) RegisterWriter(create, info, first, count);
    FBX_OTHER_WRITERS(FBX_REGISTER)
#undef FBX_REGISTER
    mRegisteringInternalPlugins = false;
}

void FbxIOPluginRegistry::RegisterReader(ReaderCreate create, ReaderInfo info, int& firstPluginId,
                                         int& registeredCount, IOSettingsFiller filler,
                                         bool overrideExisting) {
    mReaders.Register(create, info, filler, overrideExisting, mRegisteringInternalPlugins, firstPluginId,
                      registeredCount);
}

void FbxIOPluginRegistry::RegisterWriter(WriterCreate create, WriterInfo info, int& firstPluginId,
                                         int& registeredCount, IOSettingsFiller filler,
                                         bool overrideExisting) {
    mWriters.Register(create, info, filler, overrideExisting, mRegisteringInternalPlugins, firstPluginId,
                      registeredCount);
}

void FbxIOPluginRegistry::RegisterReader(const char* modulePath, int& firstPluginId, int& registeredCount,
                                         bool overrideExisting) {
    // The module must export its functions under exactly these names.
    mReaders.RegisterModule(modulePath, "CreateReader", "GetInfoReader", overrideExisting, firstPluginId,
                            registeredCount);
}

void FbxIOPluginRegistry::RegisterWriter(const char* modulePath, int& firstPluginId, int& registeredCount,
                                         bool overrideExisting) {
    mWriters.RegisterModule(modulePath, "CreateWriter", "GetInfoWriter", overrideExisting, firstPluginId,
                            registeredCount);
}

int FbxIOPluginRegistry::FindReaderIDByExtension(const char* extension) const {
    return mReaders.Find(&Readers::PluginEntry::mExtension, extension);
}

int FbxIOPluginRegistry::FindWriterIDByExtension(const char* extension) const {
    return mWriters.Find(&Writers::PluginEntry::mExtension, extension);
}

int FbxIOPluginRegistry::FindReaderIDByDescription(const char* description) const {
    return mReaders.Find(&Readers::PluginEntry::mDescription, description);
}

int FbxIOPluginRegistry::FindWriterIDByDescription(const char* description) const {
    return mWriters.Find(&Writers::PluginEntry::mDescription, description);
}

bool FbxIOPluginRegistry::DetectReaderFileFormat(const char* fileName, int& id) const {
    return mReaders.Detect(fileName, id);
}

bool FbxIOPluginRegistry::DetectWriterFileFormat(const char* fileName, int& id) const {
    return mWriters.Detect(fileName, id);
}

FbxReader* FbxIOPluginRegistry::CreateReader(FbxManager& manager, FbxImporter& importer, int id) const {
    return mReaders.CreateProduct(manager, importer, id);
}

FbxWriter* FbxIOPluginRegistry::CreateWriter(FbxManager& manager, FbxExporter& exporter, int id) const {
    return mWriters.CreateProduct(manager, exporter, id);
}

bool FbxIOPluginRegistry::ReaderIsFBX(int id) const {
    // A bad id, such as the -1 of a failed lookup, gives false and no error.
    return mReaders.At(id) && mReaders.At(id)->mIsFbx;
}

bool FbxIOPluginRegistry::WriterIsFBX(int id) const {
    return mWriters.At(id) && mWriters.At(id)->mIsFbx;
}

bool FbxIOPluginRegistry::ReaderIsGenuine(int id) const {
    return mReaders.At(id) && mReaders.At(id)->mIsGenuine;
}

bool FbxIOPluginRegistry::WriterIsGenuine(int id) const {
    return mWriters.At(id) && mWriters.At(id)->mIsGenuine;
}

int FbxIOPluginRegistry::GetReaderFormatCount() const {
    // Valid ids run from 0 to one less than this.
    return static_cast<int>(mReaders.mEntries.size());
}

int FbxIOPluginRegistry::GetWriterFormatCount() const {
    return static_cast<int>(mWriters.mEntries.size());
}

const char* FbxIOPluginRegistry::GetReaderFormatDescription(int id) const {
    // The text belongs to the format, not to the caller; a bad id gives null.
    return mReaders.At(id) ? mReaders.At(id)->mDescription : nullptr;
}

const char* FbxIOPluginRegistry::GetWriterFormatDescription(int id) const {
    return mWriters.At(id) ? mWriters.At(id)->mDescription : nullptr;
}

const char* FbxIOPluginRegistry::GetReaderFormatExtension(int id) const {
    return mReaders.At(id) ? mReaders.At(id)->mExtension : nullptr;
}

const char* FbxIOPluginRegistry::GetWriterFormatExtension(int id) const {
    return mWriters.At(id) ? mWriters.At(id)->mExtension : nullptr;
}

const char* const* FbxIOPluginRegistry::GetWritableVersions(int id) const {
    return mWriters.At(id) ? mWriters.At(id)->mVersions : nullptr;
}

void FbxIOPluginRegistry::FillIOSettingsForReadersRegistered(FbxIOSettings& settings) const {
    // Formats fill the tree in id order, so where two set the same option the later one decides.
    mReaders.FillIOSettings(settings);
}

void FbxIOPluginRegistry::FillIOSettingsForWritersRegistered(FbxIOSettings& settings) const {
    mWriters.FillIOSettings(settings);
}

}  // namespace fbxsdk
