// The shader implementations of an object: those that it is connected to as a source.
#include <vector>

#include "fbxsdk/objects/fbxobject.h"
#include "fbxsdk/shading/fbximplementation.h"
#include "fbxsdk/shading/fbximplementationfilter.h"

namespace fbxsdk {

namespace {

// Builds a new list on each call, and a null filter lets everything through. Count and index
// lookup both go through here, so they agree as long as filter and connections stay the same.
std::vector<FbxImplementation*> GetImplementations(const FbxObject& object,
                                                   const FbxImplementationFilter* filter) {
    std::vector<FbxImplementation*> found;
    for (int i = 0, count = object.GetDstObjectCount<FbxImplementation>(); i < count; ++i) {
        auto* implementation = object.GetDstObject<FbxImplementation>(i);
        if (!filter || filter->Match(implementation)) found.push_back(implementation);
    }
    return found;
}

}  // namespace

bool FbxObject::AddImplementation(FbxImplementation* implementation) {
    return ConnectDstObject(implementation);
}

bool FbxObject::RemoveImplementation(FbxImplementation* implementation) {
    // Goes before the disconnect, so that the default doesn't stay on an implementation that this
    // object has given up.
    if (mDefaultImplementation == implementation) mDefaultImplementation = nullptr;
    return DisconnectDstObject(implementation);
}

bool FbxObject::HasDefaultImplementation() const {
    return GetDefaultImplementation() != nullptr;
}

FbxImplementation* FbxObject::GetDefaultImplementation() const {
    return mDefaultImplementation;
}

// Takes only an implementation that is already connected, so AddImplementation comes first. Null
// is refused; RemoveImplementation is what clears the default.
bool FbxObject::SetDefaultImplementation(FbxImplementation* implementation) {
    if (!implementation || !IsConnectedDstObject(implementation)) return false;
    mDefaultImplementation = implementation;
    return true;
}

int FbxObject::GetImplementationCount(const FbxImplementationFilter* filter) const {
    return static_cast<int>(GetImplementations(*this, filter).size());
}

// The index counts matches, not connections: if three are connected and the filter passes the
// first and third, index 1 gives the third and index 2 gives null.
FbxImplementation* FbxObject::GetImplementation(int index, const FbxImplementationFilter* filter) const {
    const std::vector<FbxImplementation*> found = GetImplementations(*this, filter);
    return index >= 0 && index < static_cast<int>(found.size()) ? found[index] : nullptr;
}

}  // namespace fbxsdk
