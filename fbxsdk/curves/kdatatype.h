// Legacy animatable data types: what the channels of a legacy curve node animate. The 47 built-in types exist
// from the moment the library is loaded and are never destroyed; other units' static initialisers must not
// use them. The registry is process-wide and unguarded.
#pragma once

#include <cstdint>

namespace fbxsdk {

class KDataType {
public:
    static constexpr int kMaxDataTypes = 50;
    // Sorted by name. A type beyond the room is refused.
    static KDataType* smDataTypes[kMaxDataTypes];
    static int smDataTypesCount;

    // The name isn't copied.
    KDataType(const char* name, bool registerType);
    KDataType(const KDataType&) = delete;
    KDataType& operator=(const KDataType&) = delete;
    virtual ~KDataType() = default;

    virtual bool Init(void* value);                   // sets a value to its neutral state
    virtual bool Set(const char* text, void* value);  // reads a value from its text form
    // Writes the text form, cut to the capacity with its end mark. False without any room.
    virtual bool Get(char* text, int capacity, void* value) const;
    virtual const char* GetMemberName(int index) const;

    int SizeOf() const { return mSize; }
    int GetMemberCount() const { return mMemberCount; }  // double members of a value
    const char* GetName() const { return mName; }
    KDataType* GetBaseDataType() const { return mBase; }
    KDataType* GetMemberDataType();
    bool IsOrdinal() const;
    bool IsEqual(const void* a, const void* b, double tolerance) const;

    // Registers a type; returns the one that had its name before.
    static KDataType* DataTypesAdd(KDataType* type);

protected:
    void SetLayout(int size, int memberCount, KDataType* base);

private:
    int mSize = 0;
    int mMemberCount = 0;
    const char* mName;
    KDataType* mBase;
};

int KDataTypeGetCount();
KDataType* KDataTypeGet(int index);         // by position in the sorted registry
KDataType* KDataTypeGet(const char* name);  // null when absent; "Trigger" is the "Action" type
// Compares two registry entries by name.
int DataTypeNameCompare(const void* a, const void* b);

// --- Families ---
class KDataTypeNumber : public KDataType {
public:
    static KDataType* DataType;
    explicit KDataTypeNumber(const char* name);
    bool Init(void* value) override;
    bool Set(const char* text, void* value) override;
    bool Get(char* text, int capacity, void* value) const override;
};

class KDataTypeTime : public KDataType {
public:
    static KDataType* DataType;
    explicit KDataTypeTime(const char* name);
    bool Init(void* value) override;
    bool Set(const char* text, void* value) override;
    bool Get(char* text, int capacity, void* value) const override;
    const char* GetMemberName(int index) const override;
};

// Several numbers in braces: the family of the vectors and the matrix.
class KDataTypeTuple : public KDataType {
public:
    bool Init(void* value) override;
    bool Set(const char* text, void* value) override;
    bool Get(char* text, int capacity, void* value) const override;

protected:
    KDataTypeTuple(const char* name, int memberCount, KDataType* family);
};

class KDataTypeVector : public KDataTypeTuple {
public:
    static KDataType* DataType;
    explicit KDataTypeVector(const char* name);
    const char* GetMemberName(int index) const override;
};

class KDataTypeVector4 : public KDataTypeTuple {
public:
    static KDataType* DataType;
    explicit KDataTypeVector4(const char* name);
    const char* GetMemberName(int index) const override;
};

class KDataTypeMatrix : public KDataTypeTuple {
public:
    static KDataType* DataType;
    explicit KDataTypeMatrix(const char* name);
};

// --- The named types of a family: each has its own instance ---
#define FBX_LEGACY_DATA_TYPE(Class, Family) \
    class Class : public Family {           \
    public:                                 \
        static KDataType* DataType;         \
        using Family::Family;               \
    }
#define FBX_LEGACY_DATA_TYPE_WITH_MEMBERS(Class, Family)     \
    class Class : public Family {                            \
    public:                                                  \
        static KDataType* DataType;                          \
        using Family::Family;                                \
        const char* GetMemberName(int index) const override; \
    }

FBX_LEGACY_DATA_TYPE(KDataTypeReal, KDataTypeNumber);
FBX_LEGACY_DATA_TYPE(KDataTypeInteger, KDataTypeNumber);
FBX_LEGACY_DATA_TYPE(KDataTypeFloat, KDataTypeNumber);
FBX_LEGACY_DATA_TYPE(KDataTypeAction, KDataTypeNumber);
FBX_LEGACY_DATA_TYPE(KDataTypeIntensity, KDataTypeNumber);
FBX_LEGACY_DATA_TYPE(KDataTypeConeAngle, KDataTypeNumber);
FBX_LEGACY_DATA_TYPE(KDataTypeFog, KDataTypeNumber);
FBX_LEGACY_DATA_TYPE(KDataTypeShape, KDataTypeNumber);
FBX_LEGACY_DATA_TYPE(KDataTypeFieldOfView, KDataTypeNumber);
FBX_LEGACY_DATA_TYPE(KDataTypeFieldOfViewX, KDataTypeNumber);
FBX_LEGACY_DATA_TYPE(KDataTypeFieldOfViewY, KDataTypeNumber);
FBX_LEGACY_DATA_TYPE(KDataTypeOpticalCenterX, KDataTypeNumber);
FBX_LEGACY_DATA_TYPE(KDataTypeOpticalCenterY, KDataTypeNumber);
FBX_LEGACY_DATA_TYPE(KDataTypeRoll, KDataTypeNumber);
FBX_LEGACY_DATA_TYPE(KDataTypeCameraIndex, KDataTypeNumber);
FBX_LEGACY_DATA_TYPE(KDataTypeTimeWarp, KDataTypeNumber);
FBX_LEGACY_DATA_TYPE(KDataTypeVisibility, KDataTypeNumber);
FBX_LEGACY_DATA_TYPE(KDataTypeBool, KDataTypeNumber);
FBX_LEGACY_DATA_TYPE(KDataTypeEnum, KDataTypeNumber);
FBX_LEGACY_DATA_TYPE(KDataTypeOcclusion, KDataTypeNumber);
FBX_LEGACY_DATA_TYPE(KDataTypeWeight, KDataTypeNumber);
FBX_LEGACY_DATA_TYPE(KDataTypeIKReachTranslation, KDataTypeNumber);
FBX_LEGACY_DATA_TYPE(KDataTypeIKReachRotation, KDataTypeNumber);
FBX_LEGACY_DATA_TYPE_WITH_MEMBERS(KDataTypeColor, KDataTypeVector);
FBX_LEGACY_DATA_TYPE_WITH_MEMBERS(KDataTypeColorAndAlpha, KDataTypeVector4);
FBX_LEGACY_DATA_TYPE_WITH_MEMBERS(KDataTypeTranslationUV, KDataTypeVector);
FBX_LEGACY_DATA_TYPE_WITH_MEMBERS(KDataTypeScalingUV, KDataTypeVector);
FBX_LEGACY_DATA_TYPE_WITH_MEMBERS(KDataTypeColorHSB, KDataTypeVector);
FBX_LEGACY_DATA_TYPE(KDataTypeTranslation, KDataTypeVector);
FBX_LEGACY_DATA_TYPE(KDataTypeScaling, KDataTypeVector);
FBX_LEGACY_DATA_TYPE(KDataTypeRotation, KDataTypeVector);
FBX_LEGACY_DATA_TYPE(KDataTypeLclTranslation, KDataTypeVector);
FBX_LEGACY_DATA_TYPE(KDataTypeLclScaling, KDataTypeVector);
FBX_LEGACY_DATA_TYPE(KDataTypeLclRotation, KDataTypeVector);
FBX_LEGACY_DATA_TYPE(KDataTypeOrientation, KDataTypeVector);
FBX_LEGACY_DATA_TYPE(KDataTypeLookAt, KDataTypeVector);
FBX_LEGACY_DATA_TYPE(KDataTypeMatrixTranslation, KDataTypeMatrix);
FBX_LEGACY_DATA_TYPE(KDataTypeMatrixScaling, KDataTypeMatrix);
FBX_LEGACY_DATA_TYPE(KDataTypeMatrixRotation, KDataTypeMatrix);
FBX_LEGACY_DATA_TYPE(KDataTypeMatrixTransformation, KDataTypeMatrix);
FBX_LEGACY_DATA_TYPE(KDataTypeQuaternion, KDataTypeVector4);
FBX_LEGACY_DATA_TYPE(KDataTypeLclQuaternion, KDataTypeVector4);

#undef FBX_LEGACY_DATA_TYPE
#undef FBX_LEGACY_DATA_TYPE_WITH_MEMBERS

}  // namespace fbxsdk
