// Headers, their classes, and the levels of groups around them.
#include <algorithm>
#include <cstring>
#include <iterator>

#include "components/iff/flChunk.h"
#include "fbxsdk/base/fbximmortal.h"

namespace fbxsdk::fl {

namespace {

struct Class {
    unsigned id;
    unsigned align;  // as a mask
    unsigned flags;
};
constexpr unsigned kGroupFlags = kStructural | kTopLevel | kIsGroup;
// The masks 1, 3 and 7 pad to multiples of 2, 4 and 8. The PRO kinds lack kTopLevel and need a
// group with kHoldsProp around them, which the LIS kinds alone have.
constexpr Class kClasses[] = {
    {Tag("FOR4"), 3, kGroupFlags | kForm},
    {Tag("FORM"), 1, kGroupFlags | kForm},
    {Tag("FOR8"), 7, kGroupFlags | kForm},
    {Tag("CAT4"), 3, kGroupFlags | kCat},
    {Tag("CAT "), 1, kGroupFlags | kCat},
    {Tag("CAT8"), 7, kGroupFlags | kCat},
    {Tag("LIS4"), 3, kGroupFlags | kList | kHoldsProp},
    {Tag("LIST"), 1, kGroupFlags | kList | kHoldsProp},
    {Tag("LIS8"), 7, kGroupFlags | kList | kHoldsProp},
    {Tag("PRO4"), 3, kStructural | kIsGroup | kProp},
    {Tag("PROP"), 1, kStructural | kIsGroup | kProp},
    {Tag("PRO8"), 7, kStructural | kIsGroup | kProp},
    {Tag("GEND"), 3, kStructural},
    {Tag("PATH"), 3, kStructural},
    {Tag("INCL"), 3, 0},
};
// The bits of a key that belong to one header. ClearHeader drops them, or the flags of one chunk
// would stick to the next.
constexpr unsigned kClassMask = 0x1FF0000;

const Class* FindClass(unsigned id) {
    const Class* found =
        std::find_if(std::begin(kClasses), std::end(kClasses), [id](const Class& c) { return c.id == id; });
    return found == std::end(kClasses) ? nullptr : found;
}

// "FOR5": a kind of group that nobody knows.
bool IsUnknownGroup(unsigned id) {
    const char last = static_cast<char>(id & 0xFF);
    if (last < '0' || last > '9') return false;
    // Below 0x100 the two ids differ in their last letter alone: "FOR5" against "FOR4" gives 1.
    return std::any_of(std::begin(kClasses), std::end(kClasses),
                       [id](const Class& c) { return (c.flags & kIsGroup) && (c.id ^ id) < 0x100; });
}

// Contexts that are free to be used again.
_FLlist& Pool() {
    struct Contexts : _FLlist {
        Contexts() { FLinitlist(this); }
    };
    static fbxsdk::FbxImmortal<Contexts> flc_list;
    return *flc_list;
}

// A context from the pool isn't cleared here and may hold old values, so its user has to fill it,
// as NewContext does by copying.
FLcontext* TakeContext() {
    _FLnode* node = FLgethead(&Pool());
    if (!node) return static_cast<FLcontext*>(FLnewcnode(nullptr, 0, sizeof(FLcontext)));
    FLdelnode(node);
    return static_cast<FLcontext*>(node);
}

void GiveContext(FLcontext* context) {
    FLheadnode(&Pool(), context);
}

}  // namespace

// A context's links lead to the levels around and inside it; it stands in no list.
FLcontext* Enclosing(const FLhandle* file) {
    return static_cast<FLcontext*>(file->context->prev);
}

// An id of 0 is what says that no header is current. Position, end, depth and alignment belong to
// the level and stay.
void ClearHeader(FLhandle* file) {
    FLcontext& context = *file->context;
    context.id = context.type = 0;
    context.size = context.count = 0;
    context.key &= ~(kPutting | kGetting | kClassMask);
}

unsigned HeaderSize(const FLhandle* file) {
    return file->wide ? 16 : 8;
}

unsigned EncodeHeader(const FLhandle* file, unsigned id, std::int64_t size, unsigned char (&bytes)[16]) {
    const auto put = [&bytes](unsigned at, std::uint64_t value, unsigned count) {
        for (unsigned i = 0; i < count; ++i)
            bytes[at + i] = static_cast<unsigned char>(value >> (8 * (count - 1 - i)));
    };
    std::uint64_t stored = static_cast<std::uint64_t>(size);
    // The reverse of DecodeSize: kUnsized + 4 is stored as 0x80000004. Wide headers hold the
    // negative number itself.
    if (!file->wide && size < 0) stored = 0x80000000u | static_cast<unsigned>(size - kUnsized);
    put(0, id, 4);
    if (file->wide) put(4, 0, 4);
    put(file->wide ? 8 : 4, stored, file->wide ? 8 : 4);
    return HeaderSize(file);
}

std::int64_t Padding(const FLhandle* file, std::int64_t count) {
    // The negative count, masked, is the distance to the next multiple: 5 gives 3 with mask 3 and
    // 1 with mask 1, and 8 gives 0.
    return -count & file->context->align;
}

std::int64_t Room(const FLhandle* file) {
    const FLcontext* group = Enclosing(file);
    if (!group) return kNoLength;
    // Falls below 0 when padding led past the group's end, so callers have to allow for that.
    return group->end - file->context->pos;
}

int SetId(FLhandle* file, unsigned id, std::int64_t size) {
    FLcontext& context = *file->context;
    const FLcontext* group = Enclosing(file);
    const Class* found = FindClass(id);
    ClearHeader(file);
    context.align = group ? group->align : 1;
    // Each mask is one less than a power of two, so the greater one satisfies both. A chunk inside
    // a FOR8 is padded to 8 even if its own kind asks for less.
    if (found) context.align = std::max<std::int64_t>(context.align, found->align);
    if (!found && IsUnknownGroup(id)) return Fail(kFLunknownGroup);
    if (!found && !group) return Fail(kFLwrongPlace);
    context.id = id;
    context.size = size;
    context.key |= found ? found->flags : kData;
    // The type alone takes 4 bytes, so a group of size 0 counts as one whose size was never filled
    // in.
    if ((context.key & kIsGroup) && size == 0) context.size = kUnsizedFile;
    return 0;
}

int NewContext(FLhandle* file) {
    FLcontext* outer = file->context;
    FLcontext* inner = TakeContext();
    if (!inner) return Fail(kFLnoMemory);
    // A group that doesn't say its size may take all that the group around it has.
    const FLcontext* around = Enclosing(file);
    // The position is already behind the type, whose 4 bytes belong to the size: 12 + 32 - 4 puts
    // the end at 40.
    outer->end = outer->size >= 0 ? outer->pos + outer->size - 4 : around ? around->end : kNoLength;
    *inner = *outer;
    inner->name = nullptr;
    inner->next = nullptr;
    inner->prev = outer;
    inner->depth = outer->depth + 1;
    inner->end = 0;
    outer->next = inner;
    file->context = inner;
    // The inner context began as a copy, so the group's header is cleared from it. The outer one
    // keeps that header until the group is closed.
    ClearHeader(file);
    return 0;
}

void FreeContext(FLhandle* file) {
    FLcontext *inner = file->context, *outer = Enclosing(file);
    ClearHeader(file);
    if (!outer) return;
    // Both levels started at the same position, so the difference is what was read or written
    // inside. Without it PatchSize would store too small a size for the group.
    outer->count += inner->pos - outer->pos;
    outer->pos = inner->pos;
    outer->next = nullptr;
    file->context = outer;
    inner->prev = nullptr;
    GiveContext(inner);
}

}  // namespace fbxsdk::fl

namespace fbxsdk {

// Both kinds of context share one pool, and none may be used any more once it was given back.
_FLcontext* FLgetcontext() {
    return static_cast<_FLcontext*>(fl::TakeContext());
}
_FLcontext8* FLgetcontext8() {
    return static_cast<_FLcontext8*>(fl::TakeContext());
}
void FLputcontext(_FLcontext* context) {
    fl::GiveContext(context);
}
void FLputcontext8(_FLcontext8* context) {
    fl::GiveContext(context);
}

}  // namespace fbxsdk
