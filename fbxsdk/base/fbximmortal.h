// A global of the library that is never destroyed: a host may end its manager, or save first, when the
// destructors of the library's own globals have run already. It stays in place, so what is in it when the
// library is unloaded is lost: the last manager takes out what the library has put in.
#pragma once

#include <utility>

namespace fbxsdk {

template <class T>
class FbxImmortal {
public:
    // Where T allows it, the object is there before any code runs.
    template <class... Arguments>
    constexpr explicit FbxImmortal(Arguments&&... arguments)
        : mObject{std::forward<Arguments>(arguments)...} {}
    ~FbxImmortal() {}
    FbxImmortal(const FbxImmortal&) = delete;
    FbxImmortal& operator=(const FbxImmortal&) = delete;

    constexpr T& operator*() { return mObject; }
    constexpr T* operator->() { return &mObject; }
    constexpr const T& operator*() const { return mObject; }

private:
    // Nobody destroys the member of a union.
    union {
        T mObject;
    };
};

}  // namespace fbxsdk
