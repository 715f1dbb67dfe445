// Nodes, lists of them, and blocks of memory that a list owns: what everything in the chunk library hangs on.
//
// A node belongs to at most one list and carries its links itself, so that larger structures begin with one.
// A list gives its nodes back only when it is cleared. Everything here comes from malloc; failures give null,
// with the reason in FLerror. One thread at a time may use the library.
#pragma once

#include <cstddef>

namespace fbxsdk {

// A list is also read as the nodes before its first and behind its last one.
struct __attribute__((may_alias)) _FLnode {
    _FLnode *next, *prev;
    unsigned key;  // what it means is the list's affair
    char* name;    // owned, or null
};

struct _FLlist {
    _FLnode *head, *null, *tailPred;
};

using FLnodeFunction = int (*)(_FLnode* node, void* argument);

// -- Nodes --

// `size` is that of the whole structure; only FLnewcnode clears what lies behind the node.
_FLnode* FLnewnode(const char* name, unsigned key, std::size_t size);
_FLnode* FLnewcnode(const char* name, unsigned key, std::size_t size);
void FLinitnode(_FLnode* node, const char* name, unsigned key);
// Take a node from wherever it is and put it first, last, or behind another.
void FLheadnode(_FLlist* list, _FLnode* node);
void FLtailnode(_FLlist* list, _FLnode* node);
void FLinsnode(_FLnode* after, _FLnode* node);
// Takes it out of its list; the next two also free its name, and the node itself.
void FLdelnode(_FLnode* node);
void FLclearnode(_FLnode* node);
void FLfreenode(_FLnode* node);
void FLrenamenode(_FLnode* node, const char* name);

// -- Lists --

void FLinitlist(_FLlist* list);
_FLlist* FLnewlist();
_FLnode* FLgethead(const _FLlist* list);
_FLnode* FLgettail(const _FLlist* list);
// Call the function on each node, which it may free, and return the first for which it isn't 0.
_FLnode* FLscanlist(_FLlist* list, FLnodeFunction function, void* argument);
_FLnode* FLrscanlist(_FLlist* list, FLnodeFunction function, void* argument);
// The same without stopping: the last such node.
_FLnode* FLfscanlist(_FLlist* list, FLnodeFunction function, void* argument);
_FLnode* FLfrscanlist(_FLlist* list, FLnodeFunction function, void* argument);
void FLclearlist(_FLlist* list);
void FLfreelist(_FLlist* list);
// Moves all nodes of one list behind those of another.
void FLmergelist(_FLlist* to, _FLlist* from);
_FLnode* FLgetnodebytype(const _FLlist* list, unsigned key);
_FLnode* FLrgetnodebytype(const _FLlist* list, unsigned key);

// -- Blocks of memory; a list may be null --

void* FLmalloc(std::size_t size, _FLlist* list);
void* FLcalloc(std::size_t size, _FLlist* list);
// A zeroed block that begins with a node.
_FLnode* FLnodealloc(const char* name, unsigned key, std::size_t size, _FLlist* list);
void FLfree(void* data);
// On failure the old block is gone.
void* FLrealloc(void* data, std::size_t size, _FLlist* list);
// Keep a block that is large enough; else only FLrgrow keeps the content.
void* FLgrow(void* data, std::size_t size, _FLlist* list);
void* FLrgrow(void* data, std::size_t size, _FLlist* list);
_FLlist* FLnewmkey();
void FLinitmkey(_FLlist* list);
void FLclean(_FLlist* list);
void FLfreemkey(_FLlist* list);
void FLmergemkey(_FLlist* to, _FLlist* from);
void FLmrelink(void* data, _FLlist* list);
// The capacity of all blocks; `overhead` may be null and gets what the library added to them.
int FLminfo(const _FLlist* list, int* overhead);

}  // namespace fbxsdk
