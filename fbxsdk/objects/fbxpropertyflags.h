// The flag bits of a property, and the record that says which of them a page entry owns: a bit outside the
// mask is taken from the page above (see FbxPropertyPage).
#pragma once

#include "fbxsdk/base/fwd.h"

namespace fbxsdk {

class FbxPropertyFlags {
public:
    enum EInheritType : int {
        eOverride = 0,  // held by the property itself
        eInherit = 1,   // taken from the class default or the referenced object
        eDeleted = 2
    };

    enum EFlags : int {
        eNone = 0,
        eStatic = 0x1,        // declared by a class
        eAnimatable = 0x2,    // may carry animation
        eAnimated = 0x4,      // has animation
        eImported = 0x8,      // read from a file
        eUserDefined = 0x10,  // added by the user
        eHidden = 0x20,       // not shown to the user
        eNotSavable = 0x40,   // writers skip it
        eLockedMember0 = 0x80,
        eLockedMember1 = 0x100,
        eLockedMember2 = 0x200,
        eLockedMember3 = 0x400,
        eLockedAll = 0x780,
        eMutedMember0 = 0x800,
        eMutedMember1 = 0x1000,
        eMutedMember2 = 0x2000,
        eMutedMember3 = 0x4000,
        eMutedAll = 0x7800,
        // How a user interface shows an option.
        eUIDisabled = 0x8000,
        eUIGroup = 0x10000,
        eUIBoolGroup = 0x20000,
        eUIExpanded = 0x40000,
        eUIHint1 = 0x80000,
        eUIPanel = 0x100000,
        eUIHint2 = 0x200000,
        eUIHidden = 0x400000,
        eAllFlags = 0x7FFFFF
    };

    constexpr FbxPropertyFlags() = default;
    // Owns exactly the given bits, all set.
    constexpr explicit FbxPropertyFlags(int flags) : mFlags(flags), mMask(flags) {}

    // Sets or clears the bits, which become owned.
    bool ModifyFlags(int flags, bool value) {
        mMask |= flags;
        mFlags = value ? mFlags | flags : mFlags & ~flags;
        return true;
    }
    // Takes over the whole values word after clearing the bits of the mask, which become owned.
    bool SetFlags(int mask, int values) {
        mFlags = (mFlags & ~mask) | values;
        mMask |= mask;
        return true;
    }
    int GetFlags() const { return mFlags; }
    int GetMask() const { return mMask; }
    bool SetMask(int flags) {
        mMask |= flags;
        return true;
    }
    bool UnsetMask(int flags) {
        mMask &= ~flags;
        return true;
    }
    int GetMergedFlags(int inherited) const { return (inherited & ~mMask) | mFlags; }
    EInheritType GetFlagsInheritType(int flags) const { return mMask & flags ? eOverride : eInherit; }
    bool Equal(const FbxPropertyFlags& other, int flags) const {
        return ((mFlags ^ other.mFlags) & flags) == 0;
    }
    // The record that a local copy of inherited flags starts from: it owns nothing.
    FbxPropertyFlags Clone() const { return {}; }

private:
    int mFlags = 0;
    int mMask = 0;
};

}  // namespace fbxsdk
