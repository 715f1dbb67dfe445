// Ordered maps and sets with unique keys. Inserting a present key returns the present record unchanged;
// records never move. Walk them with: for (auto* record = map.Begin(); record; record = record->Successor()).
#pragma once

#include <type_traits>

#include "fbxsdk/base/fbxredblacktree.h"
#include "fbxsdk/base/fbxstring.h"

namespace fbxsdk {

// A pair for keys made of two values, ordered by the first one.
template <typename First, typename Second>
struct FbxPair {
    First mFirst{};
    Second mSecond{};

    bool operator==(const FbxPair&) const = default;
    bool operator<(const FbxPair& other) const {
        if (mFirst < other.mFirst) return true;
        return !(other.mFirst < mFirst) && mSecond < other.mSecond;
    }
};

// Orders strings byte by byte, or without regard to case.
struct FbxStringCompare {
    int operator()(const FbxString& a, const FbxString& b) const { return a.Compare(b.Buffer()); }
};
struct FbxStringCompareNoCase {
    int operator()(const FbxString& a, const FbxString& b) const { return a.CompareNoCase(b.Buffer()); }
};

template <typename Key, typename Value, typename Compare = FbxLessCompare<Key>,
          typename Allocator = FbxBaseAllocator>
class FbxMap {
public:
    class KeyValuePair {
    public:
        using KeyType = Key;
        using ValueType = Value;
        KeyValuePair(const Key& key, const Value& value) : mKey(key), mValue(value) {}
        const Key& GetKey() const { return mKey; }
        Value& GetValue() { return mValue; }
        const Value& GetValue() const { return mValue; }

    private:
        Key mKey;
        Value mValue;
    };
    using StorageType = FbxRedBlackTree<KeyValuePair, Compare, Allocator>;
    using RecordType = typename StorageType::RecordType;

    // The record of the key: a new one, or the one already present with its old value.
    RecordType* Insert(const Key& key, const Value& value) { return mTree.Insert(KeyValuePair(key, value)); }
    // The value of the key, made with its default when absent.
    Value& operator[](const Key& key) {
        RecordType* record = mTree.Find(key);
        return (record ? record : Insert(key, Value()))->GetValue();
    }
    RecordType* Find(const Key& key) { return mTree.Find(key); }
    const RecordType* Find(const Key& key) const { return mTree.Find(key); }
    // The record with the smallest key above the given one, or null.
    RecordType* UpperBound(const Key& key) { return mTree.UpperBound(key); }
    const RecordType* UpperBound(const Key& key) const { return mTree.UpperBound(key); }
    // False when the key is absent.
    bool Remove(const Key& key) { return mTree.Remove(key); }
    void Clear() { mTree.Clear(); }
    void Swap(FbxMap& other) noexcept { mTree.Swap(other.mTree); }
    int GetSize() const { return mTree.GetSize(); }
    bool Empty() const { return mTree.Empty(); }

    RecordType* Begin() { return mTree.Minimum(); }
    const RecordType* Begin() const { return mTree.Minimum(); }
    RecordType* End() { return nullptr; }
    const RecordType* End() const { return nullptr; }
    RecordType* Minimum() { return mTree.Minimum(); }
    const RecordType* Minimum() const { return mTree.Minimum(); }
    RecordType* Maximum() { return mTree.Maximum(); }
    const RecordType* Maximum() const { return mTree.Maximum(); }

private:
    StorageType mTree;
};

template <typename Value, typename Compare = FbxLessCompare<Value>, typename Allocator = FbxBaseAllocator>
class FbxSet {
public:
    class ValueHolder {
    public:
        using KeyType = Value;
        using ValueType = Value;
        ValueHolder(const Value& value) : mValue(value) {}
        const Value& GetKey() const { return mValue; }
        const Value& GetValue() const { return mValue; }

    private:
        Value mValue;
    };
    using StorageType = FbxRedBlackTree<ValueHolder, Compare, Allocator>;
    using RecordType = typename StorageType::RecordType;

    // The record of the value, new or already present.
    RecordType* Insert(const Value& value) { return mTree.Insert(ValueHolder(value)); }
    RecordType* Find(const Value& value) { return mTree.Find(value); }
    const RecordType* Find(const Value& value) const { return mTree.Find(value); }
    // The record of the smallest value above the given one, or null.
    RecordType* UpperBound(const Value& value) { return mTree.UpperBound(value); }
    const RecordType* UpperBound(const Value& value) const { return mTree.UpperBound(value); }
    // False when the value is absent.
    bool Remove(const Value& value) { return mTree.Remove(value); }
    void Clear() { mTree.Clear(); }
    void Swap(FbxSet& other) noexcept { mTree.Swap(other.mTree); }
    int GetSize() const { return mTree.GetSize(); }
    bool Empty() const { return mTree.Empty(); }

    RecordType* Begin() { return mTree.Minimum(); }
    const RecordType* Begin() const { return mTree.Minimum(); }
    RecordType* End() { return nullptr; }
    const RecordType* End() const { return nullptr; }
    RecordType* Minimum() { return mTree.Minimum(); }
    const RecordType* Minimum() const { return mTree.Minimum(); }
    RecordType* Maximum() { return mTree.Maximum(); }
    const RecordType* Maximum() const { return mTree.Maximum(); }

    // This set and every value of the other one.
    FbxSet Union(const FbxSet& other) const {
        FbxSet all(*this);
        for (const RecordType* record = other.Begin(); record; record = record->Successor()) {
            all.Insert(record->GetValue());
        }
        return all;
    }

private:
    StorageType mTree;
};

template <typename Key, typename Value, typename Compare = FbxLessCompare<Key>>
class FbxSimpleMap {
public:
    using MapType = FbxMap<Key, Value, Compare>;
    using RecordType = typename MapType::RecordType;

    // A present key keeps its old value.
    void Add(const Key& key, const Value& value) { mMap.Insert(key, value); }
    RecordType* Find(const Key& key) const { return Map().Find(key); }
    // The first record in key order that holds the value, or null. Walks the whole map.
    RecordType* Find(const Value& value) const requires(!std::is_same_v<Key, Value>) {
        RecordType* record = GetFirst();
        while (record && !(record->GetValue() == value))
            record = record->Successor();
        return record;
    }
    // Null does nothing.
    void Remove(RecordType* record) {
        // A copy: the record's own key ends with it.
        if (record) mMap.Remove(Key(record->GetKey()));
    }
    RecordType* GetFirst() const { return Map().Minimum(); }
    RecordType* GetNext(RecordType* record) const { return record ? record->Successor() : nullptr; }
    int GetCount() const { return mMap.GetSize(); }
    void Clear() { mMap.Clear(); }
    void Reserve(int) {}

private:
    MapType& Map() const { return const_cast<MapType&>(mMap); }

    MapType mMap;
};

// A map to object pointers, which it doesn't own.
template <typename Key, typename Compare = FbxLessCompare<Key>, typename Object = class FbxObject>
class FbxObjectMap : public FbxSimpleMap<Key, Object*, Compare> {
public:
    using RecordType = typename FbxSimpleMap<Key, Object*, Compare>::RecordType;
    Object* Get(RecordType* record) const { return record ? record->GetValue() : nullptr; }
};

}  // namespace fbxsdk
