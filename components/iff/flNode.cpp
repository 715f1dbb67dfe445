/*
 * Keeps nodes in doubly linked lists and builds tracked memory blocks from the same nodes. A list
 * header doubles as two placeholder nodes that overlap in its middle field, so linking needs no
 * special case at the ends and a walk stops at a null link. Single nodes go in through FLinsnode,
 * which first takes them out of their old list with FLdelnode. A block has a node in front of the
 * caller's bytes, so clearing a list frees blocks and plain nodes alike. A node's links must be
 * initialised before it is inserted, since insertion reads them.
 */
#include "components/iff/flNode.h"

#include <cstdint>
#include <cstdlib>
#include <cstring>

#include "components/iff/flFile.h"

namespace fbxsdk {

namespace {

constexpr std::size_t kOverhead = sizeof(_FLnode);

// The places before the first and behind the last node.
_FLnode* Front(const _FLlist* list) {
    // Read as a node, the list's head is this place's next and the null field its prev, which ends
    // backward walks.
    return reinterpret_cast<_FLnode*>(const_cast<_FLlist*>(list));
}
_FLnode* Back(const _FLlist* list) {
    // Starting at the null field, next is null and prev is tailPred, which ends forward walks.
    return reinterpret_cast<_FLnode*>(const_cast<_FLnode**>(&list->null));
}

bool IsReal(const _FLnode* node) {
    // A linked node has two neighbours, placeholders included; an unlinked one has none, and a
    // placeholder lacks one.
    return node->next && node->prev;
}

char* Copy(const char* text) {
    return text ? strdup(text) : nullptr;
}

// Blocks are nodes with the caller's data behind them; the key is the capacity.
_FLnode* BlockOf(void* data) {
    return static_cast<_FLnode*>(data) - 1;
}
void* DataOf(_FLnode* block) {
    return block + 1;
}

_FLnode* Allocate(std::size_t size, bool zeroed) {
    void* memory = zeroed ? std::calloc(1, size) : std::malloc(size);
    if (!memory) FLseterror(kFLnoMemory);
    return static_cast<_FLnode*>(memory);
}

void* NewBlock(std::size_t size, _FLlist* list, bool zeroed) {
    if (size == 0) return nullptr;
    // The capacity must fit the 32-bit key, so larger sizes fail before anything is allocated.
    _FLnode* block = size > UINT32_MAX ? nullptr : Allocate(kOverhead + size, zeroed);
    if (!block) {
        FLseterror(kFLnoMemory);
        return nullptr;
    }
    FLinitnode(block, nullptr, static_cast<unsigned>(size));
    if (list) FLheadnode(list, block);
    return DataOf(block);
}

template <_FLnode* _FLnode::*Direction, bool Stops>
_FLnode* Scan(_FLnode* node, FLnodeFunction function, void* argument) {
    _FLnode* found = nullptr;
    // The neighbour is read before the call, so the function may free its own node but not the one
    // that comes next.
    for (_FLnode* next; (next = node->*Direction); node = next) {
        if (function(node, argument) == 0) continue;
        found = node;
        if (Stops) break;
    }
    return found;
}

}  // namespace

// Overwrites links and name without freeing or unlinking, so it is meant for fresh memory; use
// FLrenamenode on a node in use.
void FLinitnode(_FLnode* node, const char* name, unsigned key) {
    node->next = node->prev = nullptr;
    node->key = key;
    node->name = Copy(name);
}

_FLnode* FLnewnode(const char* name, unsigned key, std::size_t size) {
    _FLnode* node = Allocate(size, false);
    if (node) FLinitnode(node, name, key);
    return node;
}

_FLnode* FLnewcnode(const char* name, unsigned key, std::size_t size) {
    _FLnode* node = Allocate(size, true);
    if (node) FLinitnode(node, name, key);
    return node;
}

void FLinsnode(_FLnode* after, _FLnode* node) {
    // A node already in place stays; going on with after == node would link it to itself.
    if (after == node || after->next == node) return;
    FLdelnode(node);
    node->prev = after;
    node->next = after->next;
    after->next->prev = node;
    after->next = node;
}

void FLheadnode(_FLlist* list, _FLnode* node) {
    FLinsnode(Front(list), node);
}

void FLtailnode(_FLlist* list, _FLnode* node) {
    if (list->tailPred != node) FLinsnode(list->tailPred, node);
}

void FLdelnode(_FLnode* node) {
    // Placeholders and unlinked nodes are left alone. As the links are nulled below, taking a node
    // out twice does nothing.
    if (!IsReal(node)) return;
    node->prev->next = node->next;
    node->next->prev = node->prev;
    node->next = node->prev = nullptr;
}

void FLclearnode(_FLnode* node) {
    FLdelnode(node);
    FLrenamenode(node, nullptr);
    node->key = 0;
}

void FLfreenode(_FLnode* node) {
    FLclearnode(node);
    std::free(node);
}

void FLrenamenode(_FLnode* node, const char* name) {
    char* before = node->name;
    // Copied before the old name is freed, because the new text may lie inside the old one.
    node->name = Copy(name);
    std::free(before);
}

void FLinitlist(_FLlist* list) {
    // An empty list points into itself, so a list must not be moved or copied as plain bytes.
    list->head = Back(list);
    list->null = nullptr;
    list->tailPred = Front(list);
}

_FLlist* FLnewlist() {
    _FLlist* list = static_cast<_FLlist*>(std::malloc(sizeof(_FLlist)));
    if (list)
        FLinitlist(list);
    else
        FLseterror(kFLnoMemory);
    return list;
}

_FLnode* FLgethead(const _FLlist* list) {
    return list->head == Back(list) ? nullptr : list->head;
}
_FLnode* FLgettail(const _FLlist* list) {
    return list->tailPred == Front(list) ? nullptr : list->tailPred;
}

_FLnode* FLscanlist(_FLlist* list, FLnodeFunction function, void* argument) {
    return Scan<&_FLnode::next, true>(list->head, function, argument);
}
_FLnode* FLrscanlist(_FLlist* list, FLnodeFunction function, void* argument) {
    return Scan<&_FLnode::prev, true>(list->tailPred, function, argument);
}
_FLnode* FLfscanlist(_FLlist* list, FLnodeFunction function, void* argument) {
    return Scan<&_FLnode::next, false>(list->head, function, argument);
}
_FLnode* FLfrscanlist(_FLlist* list, FLnodeFunction function, void* argument) {
    return Scan<&_FLnode::prev, false>(list->tailPred, function, argument);
}

void FLclearlist(_FLlist* list) {
    // Freeing the head also unlinks it, so the next node becomes the head until none is left.
    while (_FLnode* node = FLgethead(list))
        FLfreenode(node);
}

void FLfreelist(_FLlist* list) {
    FLclearlist(list);
    std::free(list);
}

void FLmergelist(_FLlist* to, _FLlist* from) {
    if (!to || !from || to == from) return;
    // A zeroed target is made a proper empty list first. A zeroed source passes for empty on the
    // next line.
    if (!to->head) FLinitlist(to);
    if (!FLgethead(from)) return;
    // Splices the chain without visiting its nodes: A B and C D become A B C D. The source is then
    // reset, or both lists would claim C and D.
    from->head->prev = to->tailPred;
    to->tailPred->next = from->head;
    from->tailPred->next = Back(to);
    to->tailPred = from->tailPred;
    FLinitlist(from);
}

_FLnode* FLgetnodebytype(const _FLlist* list, unsigned key) {
    for (_FLnode* node = list->head; node->next; node = node->next)
        if (node->key == key) return node;
    return nullptr;
}

_FLnode* FLrgetnodebytype(const _FLlist* list, unsigned key) {
    for (_FLnode* node = list->tailPred; node->prev; node = node->prev)
        if (node->key == key) return node;
    return nullptr;
}

void* FLmalloc(std::size_t size, _FLlist* list) {
    return NewBlock(size, list, false);
}
void* FLcalloc(std::size_t size, _FLlist* list) {
    return NewBlock(size, list, true);
}

_FLnode* FLnodealloc(const char* name, unsigned key, std::size_t size, _FLlist* list) {
    // There are two nodes here: the block's hidden one, linked into the list, and the visible one
    // at the start of the data, which is free to join another list. Release it with FLfree or
    // through the list, not with FLfreenode, as the visible node isn't the start of the
    // allocation.
    _FLnode* node = static_cast<_FLnode*>(FLcalloc(size, list));
    if (node) FLinitnode(node, name, key);
    return node;
}

void FLfree(void* data) {
    if (data) FLfreenode(BlockOf(data));
}

void* FLrealloc(void* data, std::size_t size, _FLlist* list) {
    if (!data) return FLmalloc(size, list);
    void* grown = FLmalloc(size, list);
    // Copies the smaller capacity: from 100 bytes to 40 it takes 40, from 40 to 100 also 40, and
    // the rest stays unset. Size 0 gives null and frees the old block.
    if (grown) std::memcpy(grown, data, BlockOf(data)->key < size ? BlockOf(data)->key : size);
    FLfree(data);
    return grown;
}

void* FLgrow(void* data, std::size_t size, _FLlist* list) {
    if (data && BlockOf(data)->key >= size) return data;
    // The content isn't needed, so the old block goes first and both needn't fit in memory at
    // once.
    FLfree(data);
    return FLmalloc(size, list);
}

void* FLrgrow(void* data, std::size_t size, _FLlist* list) {
    // A block that is large enough also stays in its present list, whatever list is passed.
    return data && BlockOf(data)->key >= size ? data : FLrealloc(data, size, list);
}

_FLlist* FLnewmkey() {
    return FLnewlist();
}
void FLinitmkey(_FLlist* list) {
    FLinitlist(list);
}
void FLclean(_FLlist* list) {
    FLclearlist(list);
}
void FLfreemkey(_FLlist* list) {
    if (list) FLfreelist(list);
}
void FLmergemkey(_FLlist* to, _FLlist* from) {
    FLmergelist(to, from);
}

void FLmrelink(void* data, _FLlist* list) {
    // With a null list the block ends up in none, and the caller has to free it.
    FLdelnode(BlockOf(data));
    if (list) FLtailnode(list, BlockOf(data));
}

int FLminfo(const _FLlist* list, int* overhead) {
    std::size_t total = 0, blocks = 0;
    for (const _FLnode* node = list->head; node->next; node = node->next) {
        total += node->key;
        ++blocks;
    }
    // With a 32-byte node, blocks of 100 and 28 bytes give a total of 128 and an overhead of 64.
    if (overhead) *overhead = static_cast<int>(blocks * kOverhead);
    return static_cast<int>(total);
}

}  // namespace fbxsdk
