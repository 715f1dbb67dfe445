// The base of every scene object: an anchor for typed properties and connections, a name, a run-time class, a
// manager and a process-wide unique id. Objects come from their class's static Create and end with Destroy;
// the manager owns them and destroys what is left at its end. One thread at a time.
//
// A class declares itself with FBX_OBJECT(Class, Parent); or, when no object of exactly that class can exist,
// FBX_ABSTRACT_OBJECT(Class, Parent); as its first line. Access is public afterwards.
#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/base/fwd.h"
#include "fbxsdk/objects/fbxclassid.h"
#include "fbxsdk/objects/fbxemitter.h"
#include "fbxsdk/objects/fbxnamehandler.h"
#include "fbxsdk/objects/fbxproperty.h"
#include "fbxsdk/objects/fbxweakptr.h"

#define FBX_ABSTRACT_OBJECT(Class, Parent)                                            \
public:                                                                               \
    FBX_SHARED static inline ::fbxsdk::FbxClassId ClassId;                            \
    /* A new object that belongs to nothing yet. */                                   \
    static Class* Create(::fbxsdk::FbxManager* manager, const char* name) {           \
        return static_cast<Class*>(CreateOfClass(ClassId, manager, name));            \
    }                                                                                 \
    /* A new object that is a source of the container; null without a container. */   \
    static Class* Create(::fbxsdk::FbxObject* container, const char* name) {          \
        return static_cast<Class*>(CreateOfClass(ClassId, container, name));          \
    }                                                                                 \
    ::fbxsdk::FbxClassId GetClassId() const override {                                \
        return ClassId;                                                               \
    }                                                                                 \
                                                                                      \
protected:                                                                            \
    Class(::fbxsdk::FbxManager& manager, const char* name) : Parent(manager, name) {} \
                                                                                      \
public:                                                                               \
    static_assert(true)

#define FBX_OBJECT(Class, Parent)                                                         \
    FBX_ABSTRACT_OBJECT(Class, Parent);                                                   \
    /* What the class registry calls to make an object of this class. */                  \
    static ::fbxsdk::FbxObject* Allocate(::fbxsdk::FbxManager& manager, const char* name, \
                                         const ::fbxsdk::FbxObject* from) {               \
        return FinishAllocation(new Class(manager, name), from);                          \
    }                                                                                     \
    static_assert(true)

namespace fbxsdk {

class FbxMessage;

class FbxObject : public FbxEmitter {
public:
    enum EObjectFlag {
        eConstructed = 0x1,     // construction is complete: properties notify the object
        eSystemObject = 0x2,    // kept by the manager's Clear
        eSavable = 0x4,         // written by file writers
        eSelected = 0x8,        // chosen by the user
        eContentLoaded = 0x20,  // the bulk content is in memory
        eCloneCopy = 0x10000    // this object is a clone in the making
    };
    enum ECloneType {
        eDeepClone = 0,      // independent of the original
        eReferenceClone = 1  // reads the original's values until it sets its own
    };
    enum EPropertyNotifyType {
        ePropertySetRequest = 0,  // a false answer refuses the change
        ePropertySet = 1,         // the value was set
        ePropertyGet = 2          // a false answer refuses the read
    };

    FBX_SHARED static inline FbxClassId ClassId;
    static FbxObject* Create(FbxManager* manager, const char* name) {
        return CreateOfClass(ClassId, manager, name);
    }
    static FbxObject* Create(FbxObject* container, const char* name) {
        return CreateOfClass(ClassId, container, name);
    }
    static FbxObject* Allocate(FbxManager& manager, const char* name, const FbxObject* from) {
        return FinishAllocation(new FbxObject(manager, name), from);
    }

    FbxObject(const FbxObject&) = delete;
    FbxObject& operator=(const FbxObject&) = delete;
    static void* operator new(std::size_t size);
    static void operator delete(void* block, std::size_t size);

    // The root of the object's properties: all connections between objects hang on it.
    FbxProperty RootProperty;

    // Ends the object's life, with its parts that no other object has: the attributes, constraints and
    // deformers of a node, the layers of a clip, and the curve nodes and curves that drive nothing else.
    // `recursive`: with all its sources that nothing else uses and no other document has, such as materials
    // with their textures and videos, and with all child nodes, whoever uses them.
    void Destroy(bool recursive = false);

    // ---- Identity
    FbxManager* GetFbxManager() const { return mManager; }
    std::uint64_t GetUniqueID() const { return mUniqueId; }
    // What the next new object gets: those that are there have lower ones.
    static std::uint64_t GetNextUniqueID();
    // The class that it was created as, which may be a run-time one.
    FbxClassId GetRuntimeClassId() const {
        return mRuntimeClassId.IsValid() ? mRuntimeClassId : GetClassId();
    }
    void SetRuntimeClassId(const FbxClassId& classId);
    bool IsRuntime(const FbxClassId& classId) const { return GetRuntimeClassId().Is(classId); }
    // Whether the run-time class differs from the static one.
    bool IsRuntimePlug() const { return GetRuntimeClassId() != GetClassId(); }
    // Whether the object's class is T or derives from it.
    template <class T>
    bool Is() const {
        return GetClassId().Is(T::ClassId);
    }

    // ---- Flags
    // Sets or clears the bits; the previous word.
    int SetObjectFlags(EObjectFlag flags, bool on);
    // Whether any of the bits is set.
    bool GetObjectFlags(EObjectFlag flags) const { return (mFlags & flags) != 0; }
    void SetAllObjectFlags(int flags) { mFlags = flags; }
    int GetAllObjectFlags() const { return mFlags; }

    // ---- Names
    const char* GetName() const { return mName.GetCurrentName(); }
    // The properties that constraints keep for this object by its name follow it.
    void SetName(const char* name);
    const char* GetInitialName() const { return mName.GetInitialName(); }
    // Sets the initial and the current name.
    void SetInitialName(const char* name);
    // The current name without the namespace that SetNameSpace has set.
    FbxString GetNameOnly() const { return mName.GetNameOnly(); }
    FbxString GetNameSpaceOnly() const { return mName.GetNameSpace(); }
    void SetNameSpace(const char* nameSpace) { mName.SetNameSpace(nameSpace); }
    // The parts of the namespace, innermost first. The caller releases each with FbxDelete.
    FbxArray<FbxString*> GetNameSpaceArray(char separator) const {
        return mName.GetNameSpaceArray(separator);
    }
    // The class's prefix ("Model::") and the current name.
    FbxString GetNameWithNameSpacePrefix() const;
    FbxString GetNameWithoutNameSpacePrefix() const { return GetName(); }
    FbxString GetNameSpacePrefix() const;
    // The text after the first "::", or all of it.
    static FbxString StripPrefix(const char* name);
    // The text after the last ':', or all of it.
    static FbxString RemovePrefix(const char* name);
    // Names that are set here are only this object's affair: for those that come back soon.
    FbxNameHandler& GetNameHandler() { return mName; }
    const FbxNameHandler& GetNameHandler() const { return mName; }

    // ---- Properties
    // The root of the class's default values; invalid while the class has none.
    FbxProperty GetClassRootProperty() const;
    void SetClassRootProperty(const FbxProperty& property);
    // Gives every property its class's default value.
    void ResetProperties();
    // The number of all descendants of the root property.
    int GetFlatPropertyCount() const;
    // Copies the other object's values, creating missing properties; references are left out.
    void CopyPropertiesFrom(const FbxObject& other);

    // ---- Connections between objects: these go through the root property and tell both objects.
    bool ConnectSrcObject(FbxObject* object) { return RootProperty.ConnectSrcObject(object); }
    bool ConnectDstObject(FbxObject* object) { return RootProperty.ConnectDstObject(object); }
    bool DisconnectSrcObject(FbxObject* object) { return RootProperty.DisconnectSrcObject(object); }
    bool DisconnectDstObject(FbxObject* object) { return RootProperty.DisconnectDstObject(object); }
    bool IsConnectedSrcObject(const FbxObject* object) const {
        return RootProperty.IsConnectedSrcObject(object);
    }
    bool IsConnectedDstObject(const FbxObject* object) const {
        return RootProperty.IsConnectedDstObject(object);
    }
    // Sources and destinations of class T or derived, in connection order; null for a bad index. Links to
    // other properties than the root don't count: a texture that drives a colour doesn't have the material
    // among its destinations (but see FbxProperty::GetDstPropertyCount).
    template <class T = FbxObject>
    int GetSrcObjectCount() const {
        return RootProperty.GetSrcObjectCount<T>();
    }
    template <class T = FbxObject>
    T* GetSrcObject(int index = 0) const {
        return RootProperty.GetSrcObject<T>(index);
    }
    // All of them in one walk, for whoever needs every one.
    template <class T = FbxObject>
    std::vector<T*> GetSrcObjects() const {
        return RootProperty.GetSrcObjects<T>();
    }
    template <class T = FbxObject>
    int GetDstObjectCount() const {
        return RootProperty.GetDstObjectCount<T>();
    }
    template <class T = FbxObject>
    T* GetDstObject(int index = 0) const {
        return RootProperty.GetDstObject<T>(index);
    }
    // Drops every connection of the root property without telling anybody.
    void WipeAllConnections();

    // ---- Documents
    FbxDocument* GetDocument() const;
    // The outermost document around this object, the object itself when it is one; else null.
    FbxDocument* GetRootDocument() const;
    FbxScene* GetScene() const;
    FbxLibrary* GetParentLibrary() const;

    // ---- References: clones that read this object's values
    bool IsAReferenceTo() const;
    FbxObject* GetReferenceTo() const;
    bool IsReferencedBy() const;
    int GetReferencedByCount() const;
    FbxObject* GetReferencedBy(int index) const;

    // ---- Shader implementations, in the order in which they were connected. The default one must be among
    // them, and isn't saved. A filter (null: none) restricts the count and the index; a bad index gives null.
    bool AddImplementation(FbxImplementation* implementation);
    bool RemoveImplementation(FbxImplementation* implementation);
    bool HasDefaultImplementation() const;
    FbxImplementation* GetDefaultImplementation() const;
    bool SetDefaultImplementation(FbxImplementation* implementation);
    int GetImplementationCount(const FbxImplementationFilter* filter = nullptr) const;
    FbxImplementation* GetImplementation(int index, const FbxImplementationFilter* filter = nullptr) const;

    // ---- Pointers of the caller's own, kept by id
    void SetUserDataPtr(std::uint64_t id, void* data);
    void* GetUserDataPtr(std::uint64_t id) const;

    // ---- Bulk content, which a document's peripheral can take out of memory
    int ContentLoad();
    int ContentUnload();
    bool ContentIsLoaded() const { return GetObjectFlags(eContentLoaded); }
    int ContentIncrementLockCount() { return ++mContentLockCount; }
    int ContentDecrementLockCount();
    bool ContentIsLocked() const { return mContentLockCount > 0; }

    // Hands a diagnostic message to the manager's emitter, which takes it over.
    void EmitMessage(FbxMessage* message) const;

    // Same class and equal property values.
    bool operator==(const FbxObject& other) const;
    bool operator!=(const FbxObject& other) const { return !(*this == other); }
    // Whether the other object is a different one of exactly this class.
    bool Copyable(const FbxObject& other) const;

    // While on, destroying an object leaves its sources alone and tells nobody about lost connections.
    static void SetWipeMode(bool on);
    static bool GetWipeMode();

    // On from the start of Destroy. An object that destroys its sources passes over a marked one; a scene
    // marks what has to survive its Clear.
    bool IsBeingDestroyed() const { return mBeingDestroyed; }
    void MarkBeingDestroyed(bool on);

    // ---- What classes override
    virtual FbxClassId GetClassId() const { return ClassId; }
    // Takes over names and values of an object of exactly this class.
    virtual FbxObject& Copy(const FbxObject& other);
    // A copy in the container (which may be null); `set` is the clone set that it is made for, or null. Only
    // what the class counts as parts comes along, such as the skin of a mesh. The clone of a node has no
    // mesh, children or materials: FbxCloneManager::Clone brings them.
    virtual FbxObject* Clone(ECloneType type = eDeepClone, FbxObject* container = nullptr,
                             void* set = nullptr) const;
    virtual bool GetSelected() { return GetObjectFlags(eSelected); }
    virtual void SetSelected(bool selected) { SetObjectFlags(eSelected, selected); }
    virtual bool ContentWriteTo(FbxStream& stream) const;
    virtual bool ContentReadFrom(FbxStream& stream);
    // The text for the id in the current locale, else the default, else the id.
    virtual const char* Localize(const char* id, const char* defaultText = nullptr) const;
    virtual FbxString GetUrl() const;
    virtual bool SetUrl(const char* url);
    virtual void Compact() {}

protected:
    virtual void Construct(const FbxObject* from);
    // Declares the class's properties; `forceSet` for the first object of the class, whose values become the
    // defaults.
    virtual void ConstructProperties(bool forceSet);
    // Overrides call their parent's last.
    virtual void Destruct(bool recursive);
    virtual void ContentClear() {}

public:
    // Where the object's bulk content can go: that of its document, or null.
    virtual FbxPeripheral* GetPeripheral();
    virtual int Compare(FbxObject* other);
    // Puts the object and whatever hangs on it into the document; null takes it out. An object that is in
    // another document stays there: take it out first.
    virtual void SetDocument(FbxDocument* document);
    virtual const char* GetTypeName() const;
    virtual FbxStringList GetTypeFlags() const;
    // Told about every connection of its properties; a false answer refuses the request.
    virtual bool ConnectNotify(const FbxConnectEvent& event);
    virtual bool PropertyNotify(EPropertyNotifyType type, FbxProperty& property);
    // A caller has set the property, maybe to the value that it had: a class that keeps the value in another
    // place, too, takes it over there. Whether that changed anything.
    virtual bool TakeValue(const FbxProperty&) { return false; }

protected:
    FbxObject(FbxManager& manager, const char* name);
    virtual ~FbxObject();

    static FbxObject* CreateOfClass(const FbxClassId& classId, FbxManager* manager, const char* name);
    static FbxObject* CreateOfClass(const FbxClassId& classId, FbxObject* container, const char* name);
    static FbxObject* FinishAllocation(FbxObject* object, const FbxObject* from);

private:
    friend class FbxManager;
    friend class FbxProperty;
    friend FbxWeakRecord* FbxAcquireWeakRecord(const FbxObject* object);
    struct UserData;

    void TellConstraintsOfNewName(const FbxString& former);
    void EndLife(bool recursive);
    // The sources of one property that end with it, as they do with its owner.
    static void DestroyOwnedSources(FbxProperty property, bool recursive);

    FbxNameHandler mName;
    FbxClassId mRuntimeClassId;
    FbxWeakPtr<FbxImplementation> mDefaultImplementation;
    FbxManager* mManager;
    UserData* mUserData = nullptr;
    mutable FbxWeakRecord* mWeakRecord = nullptr;
    std::uint64_t mUniqueId;
    int mFlags = eSavable | eContentLoaded;
    int mContentLockCount = 1;
    int mUserDataCount = 0;
    // The object's place in the manager's list.
    int mManagerSlot = -1;
    bool mBeingDestroyed = false;
};

// Emitted by an object whenever one of its property values was set.
class FbxObjectPropertyChanged : public FbxEvent<FbxObjectPropertyChanged> {
public:
    explicit FbxObjectPropertyChanged(const FbxProperty& property) : mProp(property) {}
    static const char* EventName() { return "FbxObjectPropertyChanged"; }

    FbxProperty mProp;
};

}  // namespace fbxsdk
