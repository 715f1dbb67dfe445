// The chunk library's own functions as methods, for classes that replace some of them.
#pragma once

#include "components/iff/flChunk.h"

namespace fbxsdk {

// Just the destructor is virtual. A derived class that declares a method of the same name hides
// the one here, so the type at the place of the call decides: through an awFlibWrapper pointer or
// reference the library's function still runs. The class holds no state, and one object can serve
// many files.
class awFlibWrapper {
public:
    // Virtual so that a derived object can be deleted through a pointer to this class.
    virtual ~awFlibWrapper() = default;
    int FLWbgnput(_FLfile* file, unsigned id, int size) { return FLbgnput(file, id, size); }
    int FLWendput(_FLfile* file) { return FLendput(file); }
    int FLWputchunk(_FLfile* file, unsigned id, int size, const void* data) {
        return FLputchunk(file, id, size, data);
    }
    int FLWputchunkTyped(_FLfile* file, unsigned id, int size, const void* data, unsigned type) {
        return FLputchunkTyped(file, id, size, data, type);
    }
    // The type is signed here but unsigned in FLWbgnrgroup; comparing the two needs a cast.
    int FLWbgnwgroup(_FLfile* file, unsigned id, int type) { return FLbgnwgroup(file, id, type); }
    int FLWendwgroup(_FLfile* file) { return FLendwgroup(file); }
    int FLWbgnget(_FLfile* file, unsigned* id, int* size) { return FLbgnget(file, id, size); }
    void* FLWgetchunk(_FLfile* file, unsigned* id, int* size) { return FLgetchunk(file, id, size); }
    int FLWbgnrgroup(_FLfile* file, unsigned* id, unsigned* type) { return FLbgnrgroup(file, id, type); }
    int FLWskipgroup(_FLfile* file) { return FLskipgroup(file); }
};

// The same for _FLfile8, with sizes of 64 bits: a chunk of 3,000,000,000 bytes can be named here,
// while an int ends at 2,147,483,647. Ids and types stay as narrow as above.
class awFlibWrapper8 {
public:
    using Size = std::int64_t;
    virtual ~awFlibWrapper8() = default;
    int FLWbgnput(_FLfile8* file, unsigned id, Size size) { return FLbgnput8(file, id, size); }
    int FLWendput(_FLfile8* file) { return FLendput8(file); }
    int FLWputchunk(_FLfile8* file, unsigned id, Size size, const void* data) {
        return FLputchunk8(file, id, size, data);
    }
    int FLWputchunkTyped(_FLfile8* file, unsigned id, Size size, const void* data, unsigned type) {
        return FLputchunkTyped8(file, id, size, data, type);
    }
    int FLWbgnwgroup(_FLfile8* file, unsigned id, int type) { return FLbgnwgroup8(file, id, type); }
    int FLWendwgroup(_FLfile8* file) { return FLendwgroup8(file); }
    int FLWbgnget(_FLfile8* file, unsigned* id, Size* size) { return FLbgnget8(file, id, size); }
    void* FLWgetchunk(_FLfile8* file, unsigned* id, Size* size) { return FLgetchunk8(file, id, size); }
    int FLWbgnrgroup(_FLfile8* file, unsigned* id, unsigned* type) { return FLbgnrgroup8(file, id, type); }
    int FLWskipgroup(_FLfile8* file) { return FLskipgroup8(file); }
};

}  // namespace fbxsdk
