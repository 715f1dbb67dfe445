// The property block of an object's record: which properties it holds, and how each of them is written. The
// reader's side is fbxreaderfbx7_properties.cpp.
#include <strings.h>

#include <algorithm>
#include <cmath>
#include <string>
#include <type_traits>
#include <vector>

#include "fbxsdk/base/fbxmatrix.h"
#include "fbxsdk/base/fbxnumbers.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxwriterfbx7.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxwriterfbx7_impl.h"
#include "fbxsdk/fileio/fbx/fbx7tokens.h"
#include "fbxsdk/fileio/fbx/fbxbinarydata.h"
#include "fbxsdk/fileio/fbx/fbxpropertyvalues.h"
#include "fbxsdk/objects/fbxclasstable.h"
#include "fbxsdk/objects/fbxdatatype.h"
#include "fbxsdk/objects/fbxobject.h"
#include "fbxsdk/objects/fbxpropertywalk.h"

namespace fbxsdk {

namespace {

// Decides which properties an object's record has to spell out and writes each as a head of four
// texts, its value and, for some, enum texts or limits. WriteObjectProperties leaves out what the
// class template or the original of a clone already tells, and WriteProperty writes the rest, with
// OutputBinaryBuffer for blobs. Answers about classes and finished heads stay in members of the
// writer, so that many objects share them. Each begin call on the container needs its end call,
// since the records nest.
constexpr int kLockedOrMuted = FbxPropertyFlags::eLockedAll | FbxPropertyFlags::eMutedAll;

// Limits are doubles whatever the property's type is. An integral type gets its limit as the
// nearest number that the type can hold.
void WriteLimit(FbxIO& container, EFbxType type, double limit) {
    if (type == eFbxBool) return container.FieldWriteD(limit);
    FbxVisitType(type, [&]<class T>() {
        if constexpr (std::is_integral_v<T>) {
            FbxWriteValue(container, FbxToNearestInRange<T>(limit));
        } else {
            container.FieldWriteD(limit);
        }
    });
}

// The range test leans on the order in which EFbxType declares its members: a type inserted
// between eFbxChar and eFbxHalfFloat would get limits in the file too.
bool HasWrittenLimits(EFbxType type) {
    return (type >= eFbxChar && type <= eFbxHalfFloat) || type == eFbxInt || type == eFbxDouble;
}

void WriteLimits(FbxIO& container, const FbxProperty& property, EFbxType type) {
    // A value of 5 with the limits 0 and 0 is written as 5 and 5, while the limits 0 and 10 go out
    // as they are. A pair with just one infinite end is kept as well.
    double minimum = property.GetMinLimit(), maximum = property.GetMaxLimit();
    // Readers take a pair of limits for granted: without any, it is the value twice. A number that was read
    // has such a pair, and may have changed since.
    if (minimum == maximum || (std::isinf(minimum) && std::isinf(maximum)))
        minimum = maximum = property.Get<double>();
    WriteLimit(container, type, minimum);
    WriteLimit(container, type, maximum);
}

// Joins the texts with a tilde in a single field: "A", "" and "C" become "A~ ~C".
void WriteEnumTexts(FbxIO& container, const FbxProperty& property) {
    std::string texts;
    for (int i = 0; i < property.GetEnumCount(); ++i) {
        if (i > 0) texts += "~";
        // Readers pass over empty ones, and each value behind them would mean the next text.
        const char* text = property.GetEnumValue(i);
        texts += *text ? text : " ";
    }
    container.FieldWriteS(texts.c_str());
}

}  // namespace

// -- Which properties --

bool FbxWriterFbx7_Impl::WriteObjectPropertiesAndFlags(FbxObject* object) {
    StepProgress(object);
    WriteObjectProperties(object);
    return true;
}

void FbxWriterFbx7::PluginWriteParameters(FbxObject& parameters) {
    mImpl->WriteObjectPropertiesAndFlags(&parameters);
}

bool FbxWriterFbx7_Impl::WriteObjectProperties(FbxObject* object, bool isWhole) {
    const FbxObject* reference = GetOriginal(object);
    // What it inherits stands nowhere else then.
    if (!reference && object->IsAReferenceTo()) isWhole = true;
    // The first property that passes the filters opens the block, so an object with nothing to
    // tell gets no block at all.
    bool isOpen = false;
    const auto write = [&](FbxProperty& property) {
        // WriteProperty tests this again, but by then the block would be open, and might stay
        // empty.
        if (property.GetFlag(FbxPropertyFlags::eNotSavable)) return;
        if (reference) {
            // Children of different compounds can share a name, so the search goes by the whole
            // path. A property that the original lacks is written.
            const FbxString name = property.GetHierarchicalName();
            const FbxProperty referenced = reference->RootProperty.FindHierarchical(name);
            if (referenced.IsValid() && referenced.CompareValue(property)) return;
        }
        if (!isOpen) {
            mContainer->FieldWriteBegin(kFbx7Properties);
            mContainer->FieldWriteBlockBegin();
            isOpen = true;
        }
        WriteProperty(property);
    };

    const FbxClassId classId = object->GetRuntimeClassId();
    auto defaults = mClassDefaults.find(classId.GetInfo());
    if (defaults == mClassDefaults.end()) {
        // Whoever loads the file may lack the class of a program, and with it the defaults.
        const ClassDefaults answers{HasTemplate(classId) && IsBuiltInClass(object->GetClassId()),
                                    HasLockedDefaults(classId)};
        defaults = mClassDefaults.emplace(classId.GetInfo(), answers).first;
    }
    // isWhole depends on the object and not on its class, so it must stay out of the remembered
    // entry.
    const bool hasTemplate = defaults->second.mHasTemplate && !isWhole;
    // A locked or muted property is written even when its value is the default.
    const auto isInTemplate = [](const FbxProperty& property) {
        return !property.GetFlag(kLockedOrMuted) && FbxProperty::HasDefaultValue(property);
    };
    // The shortcut needs every property that isn't overridden to be in the template. Locked or
    // muted class defaults break that: isInTemplate rejects them although no object has overridden
    // them, so such classes take the full walk below.
    if (hasTemplate && !reference && !defaults->second.mIsLocked) {
        // The few that the object sets itself, out of some hundred.
        mOverridden.clear();
        object->RootProperty.GetHandle().GetOverridden(mOverridden);
        for (const FbxPropertyHandle& handle : mOverridden) {
            FbxProperty property(handle);
            if (!isInTemplate(property)) write(property);
        }
    } else {
        for (FbxProperty property : FbxPropertiesBelow(object->RootProperty)) {
            if (!hasTemplate || !isInTemplate(property)) write(property);
        }
    }
    if (isOpen) {
        mContainer->FieldWriteBlockEnd();
        mContainer->FieldWriteEnd();
    }
    return true;
}

// A class that mDefinitions doesn't know has no template. WriteObjectProperties remembers the
// answer, so the definitions have to be complete before the first object of a class is written.
bool FbxWriterFbx7_Impl::HasTemplate(const FbxClassId& classId) const {
    const KTypeDefinitionInfo* definition =
        mDefinitions.GetDefinitionFromName(classId.GetFbxFileTypeName(true));
    return definition && definition->mHasTemplate;
}

// One locked or muted default is enough to keep the whole class from the shortcut in
// WriteObjectProperties.
bool FbxWriterFbx7_Impl::HasLockedDefaults(const FbxClassId& classId) {
    const FbxPropertyHandle* defaults = classId.GetRootClassDefaultPropertyHandle();
    if (!defaults) return false;
    for (const FbxProperty property : FbxPropertiesBelow(FbxProperty(*defaults)))
        if (property.GetFlag(kLockedOrMuted)) return true;
    return false;
}

// -- One property --

void FbxWriterFbx7_Impl::WriteProperty(const FbxProperty& property) {
    const int flags = property.GetFlags();
    if (!property.IsValid() || (flags & FbxPropertyFlags::eNotSavable)) return;
    const bool isAnimatable = flags & FbxPropertyFlags::eAnimatable;
    const bool isUserDefined = flags & FbxPropertyFlags::eUserDefined;
    const EFbxType type = property.GetHandle().GetType();

    mContainer->FieldWriteBegin(kFbx7Property);
    // The fields have no names, only an order: head, value, then enum texts or limits.
    mContainer->FieldWriteTexts(GetPropertyHead(property, flags));
    WritePropertyValue(property, type);
    if (isUserDefined && (type == eFbxEnum || type == eFbxEnumM)) WriteEnumTexts(*mContainer, property);
    if (isUserDefined && isAnimatable && HasWrittenLimits(type)) WriteLimits(*mContainer, property, type);
    mContainer->FieldWriteEnd();
}

// The result refers either to a remembered head or to mRareHead, which the next uncommon property
// overwrites, so use it before asking again.
const FbxIOTexts& FbxWriterFbx7_Impl::GetPropertyHead(const FbxProperty& property, int flags) {
    // More than any class has, and no burden.
    constexpr std::size_t kMaxHeads = 4096;
    const FbxPropertyHandle handle = property.GetHandle();
    const FbxPropertyHandle parent = handle.GetParent();
    // Null stands for a property directly below the root.
    const char* parentName = parent.GetId() > FbxPropertyHandle::kRootId ? parent.GetName() : nullptr;
    const PropertyKey key{handle.GetName(), parentName, handle.GetTypeInfo().GetPage(), flags};
    const auto known = mPropertyHeads.find(key);
    if (known != mPropertyHeads.end()) return known->second;

    const FbxDataType dataType = property.GetPropertyDataType();
    const char* label = dataType.GetName();
    // For an animatable property both names are the same, which leaves the third text of the head
    // empty. Otherwise the label is written only if it differs from the type name by more than
    // case.
    const char* typeName = flags & FbxPropertyFlags::eAnimatable ? label : FbxGetDataTypeNameForIO(dataType);
    FbxIOTexts head{property.GetHierarchicalName(), typeName, strcasecmp(typeName, label) == 0 ? "" : label,
                    FormatFbx7Flags(flags)};
    // The key doesn't tell the names further up.
    const bool isDeep = parent.GetParent().GetId() > FbxPropertyHandle::kRootId;
    // With A|X|P and B|X|P the name and the parent's name agree while the full names don't, so a
    // remembered head would be wrong for one of them. Once the map is full, further heads are
    // built anew each time and none is thrown out.
    if (isDeep || mPropertyHeads.size() == kMaxHeads) return mRareHead = std::move(head);
    return mPropertyHeads.emplace(key, std::move(head)).first->second;
}

void FbxWriterFbx7_Impl::WritePropertyValue(const FbxProperty& property, EFbxType type) {
    if (type == eFbxBool) return mContainer->FieldWriteB(property.Get<bool>());
    // Compounds, events and references have no value of their own.
    FbxVisitType(type, [&]<class T>() {
        if constexpr (std::is_same_v<T, FbxBlob>) {
            FbxBinaryBlobReader source(property.Get<FbxBlob>());
            OutputBinaryBuffer(source);
        } else if constexpr (!std::is_pointer_v<T>) {
            // Types that are visited as pointers fall through both branches, and their records end
            // after the head.
            FbxWriteValue(*mContainer, property.Get<T>());
        }
    });
}

// Writes the size first and then a block with the data in chunks: 10 bytes with a limit of 4 give
// chunks of 4, 4 and 2. Empty data gives a size of 0 and an empty block.
void FbxWriterFbx7_Impl::OutputBinaryBuffer(FbxBinaryDataReader& source) {
    std::int64_t missing = source.GetSize();
    mContainer->FieldWriteI(static_cast<int>(missing));
    WriteBlock(*mContainer, [&] {
        if (missing <= 0) return;
        mContainer->FieldWriteBegin(kFbx7BinaryData);
        const void* data = nullptr;
        int size = 0;
        while (source.GetNextChunk(data, size, mContainer->GetFieldRMaxChunkSize())) {
            mContainer->FieldWriteR(data, size);
            missing -= size;
        }
        mContainer->FieldWriteEnd();
    });
    // The size is already in the file by now, so a source that ends early can only be reported
    // through the status.
    if (missing > 0) mStatus.SetCode(FbxStatus::eUnknownError, "Can't read all of the data to be embedded");
}

}  // namespace fbxsdk
