// Atomic read-modify-write operations on plain 64-bit words, for any number of threads.
#pragma once

#include <atomic>
#include <cstdint>

namespace fbxsdk {

// Runs each operation through a temporary atomic reference to the caller's word, so the word
// itself stays an ordinary integer. No memory order is passed, so the sequentially consistent
// default applies. The functions that return the new value compute it from the old value that the
// atomic step returned and don't read the word again, as another thread may have changed it by
// then.
class FbxAtomOp {
public:
    using Word = volatile std::int64_t*;

    // Stores 1 and returns the old value.
    static std::int64_t TestAndSet(Word word) { return Ref(word).exchange(1); }
    static std::int64_t FetchAndSwap(Word word, std::int64_t value) { return Ref(word).exchange(value); }

    // These return the old value.
    static std::int64_t FetchAndInc(Word word) { return Ref(word).fetch_add(1); }
    static std::int64_t FetchAndDec(Word word) { return Ref(word).fetch_sub(1); }
    static std::int64_t FetchAndAdd(Word word, std::int64_t value) { return Ref(word).fetch_add(value); }
    static std::int64_t FetchAndSub(Word word, std::int64_t value) { return Ref(word).fetch_sub(value); }
    static std::int64_t FetchAndOr(Word word, std::int64_t value) { return Ref(word).fetch_or(value); }
    static std::int64_t FetchAndAnd(Word word, std::int64_t value) { return Ref(word).fetch_and(value); }
    static std::int64_t FetchAndXor(Word word, std::int64_t value) { return Ref(word).fetch_xor(value); }
    static std::int64_t FetchAndNand(Word word, std::int64_t value) {
        std::int64_t old = Ref(word).load();
        // A failed exchange loads the word's present value into old, so the next try starts from
        // that; a weak exchange may also fail without cause, which the loop absorbs. With 6 in the
        // word and 3 as value, 6 & 3 is 2 and ~2 stores -3.
        while (!Ref(word).compare_exchange_weak(old, ~(old & value))) {
        }
        return old;
    }

    // These return the new value.
    static std::int64_t IncAndFetch(Word word) { return AddAndFetch(word, 1); }
    static std::int64_t DecAndFetch(Word word) { return SubAndFetch(word, 1); }
    static std::int64_t AddAndFetch(Word word, std::int64_t value) {
        return Plus(FetchAndAdd(word, value), value);
    }
    static std::int64_t SubAndFetch(Word word, std::int64_t value) {
        // Unsigned arithmetic wraps as fetch_sub does, where signed overflow would be undefined:
        // the smallest value less 1 gives the largest.
        return std::int64_t(std::uint64_t(FetchAndSub(word, value)) - std::uint64_t(value));
    }
    static std::int64_t OrAndFetch(Word word, std::int64_t value) { return FetchAndOr(word, value) | value; }
    static std::int64_t AndAndFetch(Word word, std::int64_t value) {
        return FetchAndAnd(word, value) & value;
    }
    static std::int64_t XorAndFetch(Word word, std::int64_t value) {
        return FetchAndXor(word, value) ^ value;
    }
    static std::int64_t NandAndFetch(Word word, std::int64_t value) {
        return ~(FetchAndNand(word, value) & value);
    }

    // Stores value when the word equals expected; false otherwise.
    static bool CompareAndSwap(Word word, std::int64_t expected, std::int64_t value) {
        // On failure the value found lands in expected, a local copy, so the caller learns only
        // that nothing was stored.
        return Ref(word).compare_exchange_strong(expected, value);
    }

    static std::int64_t Inc(Word word) { return IncAndFetch(word); }
    static std::int64_t Dec(Word word) { return DecAndFetch(word); }
    // The comma drops the old value: the result is true whatever the word held.
    static bool Add(Word word, std::int64_t value) { return FetchAndAdd(word, value), true; }
    static bool Sub(Word word, std::int64_t value) { return FetchAndSub(word, value), true; }
    static bool And(Word word, std::int64_t value) { return FetchAndAnd(word, value), true; }
    static bool Or(Word word, std::int64_t value) { return FetchAndOr(word, value), true; }
    static bool Nand(Word word, std::int64_t value) { return FetchAndNand(word, value), true; }
    static bool Xor(Word word, std::int64_t value) { return FetchAndXor(word, value), true; }

private:
    static std::atomic_ref<std::int64_t> Ref(Word word) {
        // The word needs the alignment that std::atomic_ref requires, and no thread may access it
        // plainly while such a reference to it exists.
        return std::atomic_ref<std::int64_t>(*const_cast<std::int64_t*>(word));
    }
    static std::int64_t Plus(std::int64_t a, std::int64_t b) {
        return std::int64_t(std::uint64_t(a) + std::uint64_t(b));
    }
};

}  // namespace fbxsdk
