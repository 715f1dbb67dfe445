// Leads from an EFbxType code to the C++ type of its stored values. A boolean is a byte, of which any value
// but 0 is true.
#pragma once

#include <cstdint>
#include <utility>

#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/base/fbxtime.h"
#include "fbxsdk/base/fbxvectortemplate.h"
#include "fbxsdk/base/fwd.h"
#include "fbxsdk/objects/fbxblob.h"
#include "fbxsdk/objects/fbxdatetime.h"
#include "fbxsdk/objects/fbxdistance.h"
#include "fbxsdk/objects/fbxhalffloat.h"

namespace fbxsdk {

// Calls function.template operator()<T>() for the stored type; false for a code without storage.
template <class Function>
bool FbxVisitType(EFbxType type, Function&& function) {
    // Turns a run-time code into a compile-time type: the functor's call operator is instantiated
    // for every type named below, so its body has to compile for numbers, vectors, strings, blobs
    // and pointers alike, whichever code arrives. What it returns is dropped; true only says that
    // it ran.
    switch (type) {
        // std::int8_t is signed char, a type of its own beside char, so a functor that tests T has
        // to name the signed one.
        case eFbxChar:
            function.template operator()<std::int8_t>();
            return true;
        case eFbxUChar:
            function.template operator()<std::uint8_t>();
            return true;
        case eFbxShort:
            function.template operator()<std::int16_t>();
            return true;
        case eFbxUShort:
            function.template operator()<std::uint16_t>();
            return true;
        case eFbxUInt:
            function.template operator()<std::uint32_t>();
            return true;
        case eFbxLongLong:
            function.template operator()<std::int64_t>();
            return true;
        case eFbxULongLong:
            function.template operator()<std::uint64_t>();
            return true;
        case eFbxHalfFloat:
            function.template operator()<FbxHalfFloat>();
            return true;
        // Shares std::uint8_t with eFbxUChar, so T alone can't tell the two apart. A stored 2
        // arrives as 2, and a functor that wants a truth value has to compare with 0.
        case eFbxBool:
            function.template operator()<std::uint8_t>();
            return true;
        // Enumerations are stored as 32-bit integers, so a single instantiation serves the three
        // codes.
        case eFbxInt:
        case eFbxEnum:
        case eFbxEnumM:
            function.template operator()<std::int32_t>();
            return true;
        case eFbxFloat:
            function.template operator()<float>();
            return true;
        case eFbxDouble:
            function.template operator()<double>();
            return true;
        case eFbxDouble2:
            function.template operator()<FbxDouble2>();
            return true;
        case eFbxDouble3:
            function.template operator()<FbxDouble3>();
            return true;
        case eFbxDouble4:
            function.template operator()<FbxDouble4>();
            return true;
        case eFbxDouble4x4:
            function.template operator()<FbxDouble4x4>();
            return true;
        case eFbxString:
            function.template operator()<FbxString>();
            return true;
        case eFbxTime:
            function.template operator()<FbxTime>();
            return true;
        // Stored as a bare pointer without its class, so T tells the functor nothing about the
        // object's type.
        case eFbxReference:
            function.template operator()<void*>();
            return true;
        case eFbxBlob:
            function.template operator()<FbxBlob>();
            return true;
        case eFbxDistance:
            function.template operator()<FbxDistance>();
            return true;
        case eFbxDateTime:
            function.template operator()<FbxDateTime>();
            return true;
        // The functor hasn't run here, so whatever it was to fill in is as the caller left it.
        default:
            return false;
    }
}

}  // namespace fbxsdk
