// A named, typed property of an object: the handle that the rest of the library holds to it. Properties form
// a tree below the object's root property, which also carries the object's own connections.
//
// A property is a small value that owns nothing; the object's page holds the data. Reads give the class
// default (or the value of the object that this one refers to) until a value is set. Typed reads and writes
// ask the owning object first and tell it afterwards, and so does every connection. Operations on an invalid
// property change nothing and answer false, null, 0, "" or an invalid property. Trivially copyable; one
// thread at a time.
#pragma once

#include <vector>

#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/base/fwd.h"
#include "fbxsdk/objects/fbxconnection.h"
#include "fbxsdk/objects/fbxcriteria.h"
#include "fbxsdk/objects/fbxpropertyflags.h"
#include "fbxsdk/objects/fbxpropertyhandle.h"
#include "fbxsdk/objects/fbxtypeof.h"

namespace fbxsdk {

class FbxProperty {
public:
    static constexpr const char* sHierarchicalSeparator = "|";

    constexpr FbxProperty() = default;
    constexpr explicit FbxProperty(const FbxPropertyHandle& handle) : mHandle(handle) {}

    // A new property below the parent or the object's root. With the duplicate check an existing one of that
    // name is returned, whatever its data type, and reported in `found`.
    static FbxProperty Create(const FbxProperty& parent, const FbxDataType& dataType, const char* name,
                              const char* label = "", bool checkForDuplicate = true, bool* found = nullptr);
    static FbxProperty Create(FbxObject* object, const FbxDataType& dataType, const char* name,
                              const char* label = "", bool checkForDuplicate = true, bool* found = nullptr);
    // A new property described like the source: name, type, label, hard limits, flags and enumeration texts,
    // but not the value.
    static FbxProperty CreateFrom(const FbxProperty& parent, const FbxProperty& source,
                                  bool checkForDuplicate = true);
    static FbxProperty CreateFrom(FbxObject* object, const FbxProperty& source,
                                  bool checkForDuplicate = true);

    // Disconnects the property and removes it; its children stay.
    void Destroy();
    // The same with everything below it, and only for what is below it.
    void DestroyRecursively();
    void DestroyChildren();

    // Also true of a property that was destroyed since.
    bool IsValid() const { return mHandle.Valid(); }
    const FbxPropertyHandle& GetHandle() const { return mHandle; }
    // The object that owns the property; null for a property of a data type.
    FbxObject* GetFbxObject() const { return static_cast<FbxObject*>(mHandle.GetPageDataPtr()); }

    friend constexpr bool operator==(const FbxProperty& a, const FbxProperty& b) {
        return a.mHandle == b.mHandle;
    }
    friend constexpr bool operator!=(const FbxProperty& a, const FbxProperty& b) { return !(a == b); }
    friend bool operator<(const FbxProperty& a, const FbxProperty& b) { return a.mHandle < b.mHandle; }
    friend bool operator>(const FbxProperty& a, const FbxProperty& b) { return b < a; }

    // ---- The tree; children and descendants in the order of their creation
    bool IsRoot() const { return mHandle.GetPage() && mHandle.GetId() == FbxPropertyHandle::kRootId; }
    FbxProperty GetParent() const { return FbxProperty(mHandle.GetParent()); }
    FbxProperty GetChild() const { return FbxProperty(mHandle.GetChild()); }
    FbxProperty GetSibling() const { return FbxProperty(mHandle.GetSibling()); }
    FbxProperty GetFirstDescendent() const { return FbxProperty(mHandle.GetFirstDescendent()); }
    // The next one after `after` among this property's descendants.
    FbxProperty GetNextDescendent(const FbxProperty& after) const {
        return FbxProperty(mHandle.GetNextDescendent(after.mHandle));
    }
    bool IsChildOf(const FbxProperty& parent) const { return mHandle.IsChildOf(parent.mHandle); }
    bool IsDescendentOf(const FbxProperty& ancestor) const {
        return mHandle.IsDescendentOf(ancestor.mHandle);
    }
    // The direct child of that name.
    FbxProperty Find(const char* name, bool caseSensitive = true) const {
        return FbxProperty(mHandle.Find(name, caseSensitive));
    }
    FbxProperty Find(const char* name, const FbxDataType& dataType, bool caseSensitive = true) const;
    // The descendant on a path of names joined by "|".
    FbxProperty FindHierarchical(const char* path, bool caseSensitive = true) const {
        return FbxProperty(mHandle.Find(path, sHierarchicalSeparator, caseSensitive));
    }
    FbxProperty FindHierarchical(const char* path, const FbxDataType& dataType,
                                 bool caseSensitive = true) const;

    // ---- Names and description. The root has its object's name.
    FbxString GetName() const;
    const char* GetNameAsCStr() const;
    // The names from the top-level property down, joined by "|".
    FbxString GetHierarchicalName() const;
    // The text that user interfaces show; files lack it.
    FbxString GetLabel(bool returnNameIfEmpty = true) const;
    void SetLabel(const FbxString& label);
    FbxDataType GetPropertyDataType() const;

    int GetUserTag() const { return mHandle.GetUserTag(); }
    void SetUserTag(int tag) { mHandle.SetUserTag(tag); }
    void* GetUserDataPtr() const { return mHandle.GetUserData(); }
    void SetUserDataPtr(void* data) { mHandle.SetUserData(data); }

    int GetEnumCount() const { return mHandle.GetEnumCount(); }
    const char* GetEnumValue(int index) const { return mHandle.GetEnumValue(index); }
    int AddEnumValue(const char* text) { return mHandle.AddEnumValue(text); }
    bool InsertEnumValue(int index, const char* text) { return mHandle.InsertEnumValue(index, text); }
    bool SetEnumValue(int index, const char* text) { return mHandle.SetEnumValue(index, text); }
    bool RemoveEnumValue(int index) { return mHandle.RemoveEnumValue(index); }

    // The hard limits as numbers, for the value types that are numbers. Without a limit the getters answer
    // minus and plus infinity. They only inform: Set takes any value, and files have those of animatable user
    // properties alone: one without limits comes back with its value as both.
    bool SupportSetLimitAsDouble() const;
    bool HasMinLimit() const { return mHandle.HasMin(); }
    bool HasMaxLimit() const { return mHandle.HasMax(); }
    double GetMinLimit() const;
    double GetMaxLimit() const;
    bool SetMinLimit(double minimum);
    bool SetMaxLimit(double maximum);
    bool SetLimits(double minimum, double maximum);

    // ---- Flags (FbxPropertyFlags::EFlags)
    bool ModifyFlag(int flag, bool value) { return mHandle.ModifyFlags(flag, value); }
    // Whether any of the bits is set.
    bool GetFlag(int flag) const { return (mHandle.GetFlags() & flag) != 0; }
    int GetFlags() const { return mHandle.GetFlags(); }
    FbxPropertyFlags::EInheritType GetFlagInheritType(int flag) const {
        return mHandle.GetFlagsInheritType(flag);
    }
    bool SetFlagInheritType(int flag, FbxPropertyFlags::EInheritType state) {
        return mHandle.SetFlagsInheritType(flag, state);
    }
    bool ModifiedFlag(int flag) const {
        return mHandle.GetFlagsInheritType(flag, true) == FbxPropertyFlags::eOverride;
    }

    // ---- The value
    // Converts from the given type. Of texts, an enumeration takes an item or a number, a bool is on for
    // "true" alone, an integer or double is 0 for what is no number; floats, vectors, times and distances
    // take none. False when the owner refuses, when the types don't convert, and, with the check, when the
    // value equals the inherited one: that last case is no failure. The value also reaches the property's
    // animation channels without keys, on the first layer of the scene's current stack that animates it (but
    // see FbxBareValues).
    bool Set(const void* value, EFbxType type, bool checkEquality = true);
    template <class T>
    bool Set(const T& value) {
        return Set(&value, FbxTypeOf<T>(), true);
    }
    bool Set(const char* text) { return Set(FbxString(text)); }
    // Without it a text that may be changed would pass for a pointer to an object.
    bool Set(char* text) { return Set(FbxString(text)); }
    // Converts to the given type. False when the owner refuses or the types don't convert.
    bool Get(void* value, EFbxType type) const;
    template <class T>
    T Get() const {
        T value{};
        Get(&value, FbxTypeOf<T>());
        return value;
    }

    // The single events, for classes that store a value themselves. A refused request answers false.
    bool NotifySetRequest() const;
    bool NotifySet() const;
    bool NotifyGet() const;

    FbxPropertyFlags::EInheritType GetValueInheritType() const { return mHandle.GetValueInheritType(); }
    bool SetValueInheritType(FbxPropertyFlags::EInheritType state);
    bool Modified() const { return mHandle.GetValueInheritType(true) != FbxPropertyFlags::eInherit; }
    static bool HasDefaultValue(const FbxProperty& property);

    // By the rules of this property's value type. References are never equal and never copied.
    bool CompareValue(const FbxProperty& other) const;
    bool CopyValue(const FbxProperty& source);

    // ---- Connections. Both owners are asked first and told before and after; order is kept. Connecting the
    // same two again makes a second link, unless an owner refuses it.
    bool ConnectSrc(const FbxProperty& source, FbxConnection::EType type = FbxConnection::eNone);
    bool ConnectDst(const FbxProperty& destination, FbxConnection::EType type = FbxConnection::eNone);
    bool DisconnectSrc(const FbxProperty& source);
    bool DisconnectDst(const FbxProperty& destination);
    bool IsConnectedSrc(const FbxProperty& source) const { return mHandle.IsConnectedSrc(source.mHandle); }
    bool IsConnectedDst(const FbxProperty& other) const { return mHandle.IsConnectedDst(other.mHandle); }

    bool ConnectSrcProperty(const FbxProperty& source) { return ConnectSrc(source, FbxConnection::eDefault); }
    bool ConnectDstProperty(const FbxProperty& other) { return ConnectDst(other, FbxConnection::eDefault); }
    bool DisconnectSrcProperty(const FbxProperty& source) { return DisconnectSrc(source); }
    bool DisconnectDstProperty(const FbxProperty& destination) { return DisconnectDst(destination); }
    bool IsConnectedSrcProperty(const FbxProperty& source) const { return IsConnectedSrc(source); }
    bool IsConnectedDstProperty(const FbxProperty& destination) const { return IsConnectedDst(destination); }

    // With the object's root property; false for a null object.
    bool ConnectSrcObject(FbxObject* object, FbxConnection::EType type = FbxConnection::eNone);
    bool ConnectDstObject(FbxObject* object, FbxConnection::EType type = FbxConnection::eNone);
    bool DisconnectSrcObject(FbxObject* object);
    bool DisconnectDstObject(FbxObject* object);
    bool IsConnectedSrcObject(const FbxObject* object) const;
    bool IsConnectedDstObject(const FbxObject* object) const;

    // The other ends, all or those that the criteria accepts, in connection order.
    int GetSrcCount() const { return mHandle.GetSrcCount(); }
    int GetSrcCount(const FbxCriteria& criteria) const;
    FbxProperty GetSrc(int index = 0) const { return FbxProperty(mHandle.GetSrc(nullptr, index)); }
    FbxProperty GetSrc(const FbxCriteria& criteria, int index = 0) const;
    int GetDstCount() const { return mHandle.GetDstCount(); }
    int GetDstCount(const FbxCriteria& criteria) const;
    FbxProperty GetDst(int index = 0) const { return FbxProperty(mHandle.GetDst(nullptr, index)); }
    FbxProperty GetDst(const FbxCriteria& criteria, int index = 0) const;

    // Connected objects: all, those that the criteria accepts, or those of class T and derived.
    int GetSrcObjectCount() const;
    int GetSrcObjectCount(const FbxCriteria& criteria) const;
    FbxObject* GetSrcObject(int index = 0) const;
    FbxObject* GetSrcObject(const FbxCriteria& criteria, int index = 0) const;
    // All that the criteria accepts, in one walk.
    std::vector<FbxObject*> GetSrcObjects(const FbxCriteria& criteria) const;
    int GetDstObjectCount() const;
    int GetDstObjectCount(const FbxCriteria& criteria) const;
    FbxObject* GetDstObject(int index = 0) const;
    FbxObject* GetDstObject(const FbxCriteria& criteria, int index = 0) const;
    template <class T>
    int GetSrcObjectCount() const {
        return GetSrcCount(FbxCriteria::ObjectType(T::ClassId));
    }
    template <class T>
    T* GetSrcObject(int index = 0) const {
        return static_cast<T*>(GetSrc(FbxCriteria::ObjectType(T::ClassId), index).GetFbxObject());
    }
    template <class T>
    std::vector<T*> GetSrcObjects() const {
        std::vector<T*> objects;
        for (FbxObject* object : GetSrcObjects(FbxCriteria::ObjectType(T::ClassId)))
            objects.push_back(static_cast<T*>(object));
        return objects;
    }
    template <class T>
    int GetDstObjectCount() const {
        return GetDstCount(FbxCriteria::ObjectType(T::ClassId));
    }
    template <class T>
    T* GetDstObject(int index = 0) const {
        return static_cast<T*>(GetDst(FbxCriteria::ObjectType(T::ClassId), index).GetFbxObject());
    }

    // Connected properties that are no object's root.
    int GetSrcPropertyCount() const { return GetSrcCount(FbxCriteria::IsProperty()); }
    FbxProperty GetSrcProperty(int index = 0) const { return GetSrc(FbxCriteria::IsProperty(), index); }
    int GetDstPropertyCount() const { return GetDstCount(FbxCriteria::IsProperty()); }
    FbxProperty GetDstProperty(int index = 0) const { return GetDst(FbxCriteria::IsProperty(), index); }

    // The first one of exactly that name from the start index on.
    FbxProperty FindSrc(const FbxCriteria& criteria, const char* name, int startIndex = 0) const;
    FbxProperty FindDst(const FbxCriteria& criteria, const char* name, int startIndex = 0) const;
    FbxObject* FindSrcObject(const char* name, int startIndex = 0) const;
    FbxObject* FindSrcObject(const FbxCriteria& criteria, const char* name, int startIndex = 0) const;
    FbxObject* FindDstObject(const char* name, int startIndex = 0) const;
    FbxObject* FindDstObject(const FbxCriteria& criteria, const char* name, int startIndex = 0) const;
    FbxProperty FindSrcProperty(const char* name, int startIndex = 0) const;
    FbxProperty FindDstProperty(const char* name, int startIndex = 0) const;

    // From the last to the first; true when every one let itself be disconnected.
    bool DisconnectAllSrc();
    bool DisconnectAllSrc(const FbxCriteria& criteria);
    bool DisconnectAllDst();
    bool DisconnectAllDst(const FbxCriteria& criteria);
    bool DisconnectAllSrcObject();
    bool DisconnectAllSrcObject(const FbxCriteria& criteria);
    bool DisconnectAllDstObject();
    bool DisconnectAllDstObject(const FbxCriteria& criteria);

    void ClearConnectCache() { mHandle.ClearConnectCache(); }

    // ---- Animation
    // That of the owner's scene, else the manager's default one.
    FbxAnimEvaluator* GetAnimationEvaluator() const;
    // The curve node on the layer; with `create` it is made when the property is animatable.
    FbxAnimCurveNode* GetCurveNode(FbxAnimLayer* layer, bool create = false);
    // The same on the first layer of the stack (null: the scene's first stack).
    FbxAnimCurveNode* GetCurveNode(FbxAnimStack* stack, bool create = false);
    // The same on the first layer of the scene's current stack.
    FbxAnimCurveNode* GetCurveNode(bool create = false);
    FbxAnimCurveNode* CreateCurveNode(FbxAnimLayer* layer);
    bool IsAnimated(FbxAnimLayer* layer = nullptr) const;
    // The curve of a channel ("X"; null: the first). The curve node is named like the property, or "T", "R"
    // or "S" for the transform of a node; a name that begins so will do. For any other, or null, the answer
    // is null, with nothing made.
    FbxAnimCurve* GetCurve(FbxAnimLayer* layer, const char* curveNodeName, const char* channel, bool create);
    // The value at that time; null without an evaluator. It belongs to the evaluator.
    FbxPropertyValue* EvaluateValue(const FbxTime& time, bool forceEval = false) const;
    template <class T>
    T EvaluateValue(const FbxTime& time, bool forceEval = false) const {
        T value{};
        EvaluateValue(time, forceEval, &value, FbxTypeOf<T>());
        return value;
    }

private:
    // Gives the value to what goes with the property; whether any of it had another one.
    bool PassOn();
    bool PassToChannels();
    bool EvaluateValue(const FbxTime& time, bool forceEval, void* value, EFbxType type) const;

    FbxPropertyHandle mHandle;
};

}  // namespace fbxsdk

#include "fbxsdk/objects/fbxpropertyt.h"
