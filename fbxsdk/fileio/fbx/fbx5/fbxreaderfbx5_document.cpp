// The sections of an FBX 5 file in their order, its hierarchy, and how its objects are found by their names.
#include "fbxsdk/fileio/container/fbxio.h"
#include "fbxsdk/fileio/fbx/fbx5/fbxreaderfbx5_impl.h"
#include "fbxsdk/nodes/fbxnode.h"

namespace fbxsdk {

// -- Names --

FbxObject* FbxReaderFbx5_Impl::FindObject(const char* name) const {
    const std::string bareName = FbxObject::StripPrefix(name).Buffer();
    for (const std::string& form : {std::string(name), bareName, "Model::" + bareName}) {
        const auto found = mObjects.find(form);
        if (found != mObjects.end()) return found->second;
    }
    return nullptr;
}

FbxNode* FbxReaderFbx5_Impl::FindNode(const char* name) const {
    FbxObject* object = FindObject(name);
    return object && object->Is<FbxNode>() ? static_cast<FbxNode*>(object) : nullptr;
}

FbxObject* FbxReaderFbx5_Impl::ReadObjectLink() {
    return FindObject(FbxString(mContainer->FieldReadS()));
}

void FbxReaderFbx5_Impl::AddObject(const char* name, FbxObject* object) {
    mObjects.emplace(name, object);
}

}  // namespace fbxsdk
