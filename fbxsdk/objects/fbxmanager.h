// The root of every object graph: each object is created through a manager, registered in its lists and
// destroyed with it at the latest. The first manager of the process also brings the process-wide registries
// to life (classes, data types, interned names), and the last one takes them down again. Create, use and
// destroy managers on one thread at a time.
#pragma once

#include <memory>

#include "fbxsdk/base/fbxarray.h"
#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/base/fwd.h"
#include "fbxsdk/objects/fbxclassid.h"
#include "fbxsdk/objects/fbxdatatype.h"

namespace fbxsdk {

class FbxEventBase;
class FbxLocalizationManager;
class FbxMessageEmitter;
class FbxUserNotification;

class FbxManager {
public:
    static FbxManager* Create();
    // Destroys every object, document and setting that is left, and the manager.
    virtual void Destroy();
    // The current option tree, a registered object; null until one is set.
    virtual FbxIOSettings* GetIOSettings() const;
    virtual void SetIOSettings(FbxIOSettings* settings);

    FbxManager(const FbxManager&) = delete;
    FbxManager& operator=(const FbxManager&) = delete;
    static void* operator new(std::size_t size);
    static void operator delete(void* block);

    // The manager that was created while no other one lived; null once it is gone.
    static FbxManager* GetDefaultManager() { return smDefaultManager; }
    static const char* GetVersion(bool full = true);
    // The newest file version that is written.
    static void GetFileFormatVersion(int& major, int& minor, int& revision);

    // Destroys every document and object that isn't flagged as a system object.
    void Clear();

    // ---- Class registry
    // Registers a class; the first one of a name keeps it, and so does that of a pair of file type names,
    // unless a reader made it up. Without a file type name (null) the class isn't found by file type. A class
    // has one id for the whole process: let one manager at a time register it.
    FbxClassId Internal_RegisterFbxClass(const char* name, const FbxClassId& parent, FbxObjectCreator creator,
                                         const char* fileTypeName = nullptr,
                                         const char* fileSubTypeName = nullptr);
    bool Internal_RegisterFbxClass(const FbxClassId& classId);
    FbxClassId Internal_OverrideFbxClass(const FbxClassId& classId, FbxObjectCreator creator);
    // Takes the class and those derived from it out, with all their objects.
    void Internal_UnregisterFbxClass(const FbxClassId& classId);
    // Exact matches; the null id when there is none.
    static FbxClassId FindClass(const char* name);
    FbxClassId FindFbxFileClass(const char* fileTypeName, const char* fileSubTypeName) const;
    static int GetFbxClassCount();
    // The next class in name order; the first one for the null id.
    static FbxClassId GetNextFbxClass(const FbxClassId& classId);
    // How every object comes into being. The object becomes a source of the container, when there is one, and
    // inherits from `from`, when there is one. Null for a class without a creator.
    FbxObject* CreateNewObjectFromClassId(const FbxClassId& classId, const char* name,
                                          FbxObject* container = nullptr, const FbxObject* from = nullptr);

    // ---- Objects and documents
    void RegisterObject(FbxObject* object);
    // From here on the object belongs to whoever holds it.
    void UnregisterObject(FbxObject* object);
    void RegisterObjects(const FbxArray<FbxObject*>& objects);
    void UnregisterObjects(const FbxArray<FbxObject*>& objects);
    int GetDocumentCount() const;
    // Null for a bad index.
    FbxDocument* GetDocument(int index) const;
    // Destroys every object, documents apart, whose class is this one or derives from it.
    void RemoveObjectsOfType(const FbxClassId& classId);
    // Whether the end of `object` is also the end of its source `source`.
    static bool CanAutoDestroySrcObject(const FbxObject* object, const FbxObject* source, bool recursive);
    // Between the two, objects that go leave their places in the lists, which are tidied up in one pass.
    void IncreaseDestroyingSceneFlag();
    void DecreaseDestroyingSceneFlag();

    // ---- References to scenes in other files
    // The reference's index; the manager's Clear keeps it.
    int AddReference(FbxSceneReference* reference);
    bool RemoveReference(FbxSceneReference* reference);
    // Lets the manager's Clear destroy the reference.
    bool ClearReference(FbxSceneReference* reference);
    int GetReferenceCount() const;
    FbxSceneReference* GetReference(int index) const;

    // ---- Services
    FbxIOPluginRegistry* GetIOPluginRegistry() const;
    FbxXRefManager& GetXRefManager();
    FbxLibrary* GetRootLibrary() const;
    FbxLibrary* GetSystemLibraries() const;
    FbxLibrary* GetUserLibraries() const;
    // The evaluator of objects outside every scene, created on first use.
    FbxAnimEvaluator* GetDefaultAnimationEvaluator();
    bool HasDefaultAnimationEvaluator() const { return FindDefaultAnimationEvaluator() != nullptr; }
    // Null until somebody needed one.
    FbxAnimEvaluator* FindDefaultAnimationEvaluator() const;
    // The number of the scene's bind poses.
    int GetBindPoseCount(FbxScene* scene) const;
    // Gives skinned geometry that is in no bind pose one that agrees with its clusters.
    void CreateMissingBindPoses(FbxScene* scene);
    // The notification becomes the manager's; the one before isn't destroyed.
    FbxUserNotification* GetUserNotification() const;
    void SetUserNotification(FbxUserNotification* notification);

    // ---- Data types
    // A new data type, which the registry keeps unless the name is taken.
    FbxDataType CreateDataType(const char* name, EFbxType type);
    // By registered name whatever its case, else by name in files; FbxUndefinedDT when there is none.
    FbxDataType GetDataTypeFromName(const char* name);
    int GetDataTypeCount();
    FbxDataType GetDataType(int index);

    // ---- Options of imports and exports
    void FillIOSettingsForReadersRegistered(FbxIOSettings& settings);
    void FillIOSettingsForWritersRegistered(FbxIOSettings& settings);
    // Adds the options that all formats share, for imports or for exports.
    void FillCommonIOSettings(FbxIOSettings& settings, bool import);
    void Create_Common_Import_IOSettings_Groups(FbxIOSettings& settings);
    void Create_Common_Export_IOSettings_Groups(FbxIOSettings& settings);
    void Add_Common_Import_IOSettings(FbxIOSettings& settings);
    void Add_Common_Export_IOSettings(FbxIOSettings& settings);
    void Add_Common_RW_Import_IOSettings(FbxIOSettings& settings);
    void Add_Common_RW_Export_IOSettings(FbxIOSettings& settings);

    // ---- Messages and texts
    FbxMessageEmitter& GetMessageEmitter();
    // The emitter becomes the manager's and takes over the listeners; null: a new one. False when it is the
    // current one.
    bool SetMessageEmitter(FbxMessageEmitter* emitter);
    void AddLocalization(FbxLocalizationManager* localization);
    void RemoveLocalization(FbxLocalizationManager* localization);
    // Whether every localization could switch to the locale; false without any.
    bool SetLocale(const char* locale);
    // The text for the id, else the default, else the id.
    const char* Localize(const char* id, const char* defaultText = nullptr) const;

    // The name behind the prefix, without what it carries up to its first "::".
    static FbxString PrefixName(const char* prefix, const char* name);

    // ---- Plug-ins
    // Load the plug-ins of every module in a folder (null extension: "dylib"), or of one module.
    bool LoadPluginsDirectory(const char* folder, const char* extension = nullptr);
    bool LoadPlugin(const char* fileName);
    void UnloadPlugins();
    FbxArray<FbxPlugin*> GetPlugins() const;
    int GetPluginCount() const;
    FbxPlugin* FindPlugin(const char* name, const char* version) const;
    // Hands the event to the handlers that plug-ins bound.
    bool EmitPluginsEvent(const FbxEventBase& event);

private:
    struct State;

    FbxManager();
    virtual ~FbxManager();

    void ClassInit();
    static void ClassRelease();
    static void ReleaseAllClasses();
    // Makes the static class id that refers to the class null.
    static void ForgetClass(const FbxClassId& classId);
    // Create and release the named data types and their global handles.
    void DataTypeInit();
    static void DataTypeRelease();

    class ObjectList;
    ObjectList& ListOf(const FbxObject& object) const;
    static void DestroyRegistered(ObjectList& objects);

    // The manager that found no other one alive.
    FBX_SHARED static inline FbxManager* smDefaultManager = nullptr;

    std::unique_ptr<State> mState;
};

// Ends the global state of the XML parser. Only for programs that use that parser nowhere else.
void Close3rdPartyLibraries();

}  // namespace fbxsdk
