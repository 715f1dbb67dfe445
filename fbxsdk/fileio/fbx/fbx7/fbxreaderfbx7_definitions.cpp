// The "Definitions" section: the types of the objects in the file, which tell the order of reading, and the
// templates with the values that the objects leave out.
#include <algorithm>
#include <string>
#include <unordered_set>

#include "fbxsdk/fileio/container/fbxio.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxreaderfbx7_impl.h"
#include "fbxsdk/objects/fbxmanager.h"

namespace fbxsdk {

bool FbxReaderFbx7_Impl::ReadDefinitionSection(FbxDocument*, FbxDynamicArray<FbxString>& typeNames) {
    if (!mContainer->FieldReadBegin("Definitions")) return true;
    std::unordered_set<std::string> known;
    if (mContainer->FieldReadBlockBegin()) {
        while (mContainer->FieldReadBegin("ObjectType")) {
            FbxString typeName = mContainer->FieldReadS();
            // Characters are constraints.
            if (typeName == "Character") typeName = "Constraint";
            if (known.insert(typeName.Buffer()).second) {
                typeNames.PushBack(typeName);
                if (mContainer->FieldReadBlockBegin()) {
                    while (mContainer->FieldReadBegin("PropertyTemplate")) {
                        ReadPropertyTemplate();
                        mContainer->FieldReadEnd();
                    }
                    mContainer->FieldReadBlockEnd();
                }
            }
            mContainer->FieldReadEnd();
        }
        mContainer->FieldReadBlockEnd();
    }
    mContainer->FieldReadEnd();
    return true;
}

void FbxReaderFbx7_Impl::ReadPropertyTemplate() {
    const FbxString className = mContainer->FieldReadS();
    if (!mContainer->FieldReadBlockBegin()) return;
    const FbxClassId classId = mManager.FindClass(className);
    const FbxString name = className + "_TemplateObject";
    if (FbxObject* templateObject = mManager.CreateNewObjectFromClassId(classId, name)) {
        mManager.UnregisterObject(templateObject);
        ReadProperties(templateObject);
        mTemplates.AddClassId(classId, templateObject);
    }
    mContainer->FieldReadBlockEnd();
}

void FbxReaderFbx7_Impl::ReadDefinitionSectionForStats() {
    mStatistics = std::make_unique<FbxStatisticsFbx>();
    if (!mContainer->ProjectOpenMainSection()) return;
    if (mContainer->FieldReadBegin("Definitions")) {
        if (mContainer->FieldReadBlockBegin()) {
            while (mContainer->FieldReadBegin("ObjectType")) {
                FbxString typeName = mContainer->FieldReadS();
                if (mContainer->FieldReadBlockBegin()) {
                    mStatistics->AddItem(typeName, mContainer->FieldReadI("Count"));
                    mContainer->FieldReadBlockEnd();
                }
                mContainer->FieldReadEnd();
            }
            mContainer->FieldReadBlockEnd();
        }
        mContainer->FieldReadEnd();
    }
    mContainer->FieldReadResetPosition();
    mContainer->ProjectCloseSection();
}

void FbxReaderFbx7_Impl::OrderTypeInfoSection(FbxDynamicArray<FbxString>& typeNames) {
    // An object is read after those that it needs.
    constexpr const char* kFirst[] = {"NodeAttribute",     "Model",   "Material",
                                      "ProceduralTexture", "Texture", "Video"};
    constexpr const char* kLast[] = {"Constraint", "TimelineX", "TimelineXTrack", "Clip", "Folder"};
    const auto rank = [&](const FbxString& name) {
        const auto first = std::find(std::begin(kFirst), std::end(kFirst), name);
        if (first != std::end(kFirst)) return int(first - std::end(kFirst));
        const auto last = std::find(std::begin(kLast), std::end(kLast), name);
        return last == std::end(kLast) ? 0 : int(last - std::begin(kLast)) + 1;
    };
    std::stable_sort(typeNames.begin(), typeNames.end(),
                     [&](const FbxString& a, const FbxString& b) { return rank(a) < rank(b); });
}

}  // namespace fbxsdk
