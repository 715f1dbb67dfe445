// The "Definitions" section: the types of the objects in the file, which tell the order of reading, and the
// templates with the values that the objects leave out.
#include <algorithm>
#include <string>
#include <unordered_set>

#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxreaderfbx7_impl.h"
#include "fbxsdk/objects/fbxmanager.h"

namespace fbxsdk {

bool FbxReaderFbx7_Impl::ReadDefinitionSection(FbxDocument*, FbxDynamicArray<FbxString>& typeNames) {
    std::unordered_set<std::string> known;
    const auto readType = [&] {
        FbxString typeName = mContainer->FieldReadS();
        // Characters are constraints.
        if (typeName == "Character") typeName = "Constraint";
        // A type counts once, with the templates of its first record. When "Constraint" and
        // "Character" are both listed, the second one adds neither a type nor its templates, since
        // both go by the same name here.
        if (!known.insert(typeName.Buffer()).second) return;
        typeNames.PushBack(typeName);
        InBlock(*mContainer,
                [&] { InRecords(*mContainer, "PropertyTemplate", [this] { ReadPropertyTemplate(); }); });
    };
    InBlock(*mContainer, "Definitions", [&] { InRecords(*mContainer, "ObjectType", readType); });
    return true;
}

void FbxReaderFbx7_Impl::ReadPropertyTemplate() {
    const FbxString className = mContainer->FieldReadS();
    InBlock(*mContainer, [&] {
        const FbxClassId classId = mManager.FindClass(className);
        const FbxString name = className + "_TemplateObject";
        // The template is a real object of its class, so ReadProperties can fill it like any
        // other. It is then taken off the manager's register, as it isn't part of what the file
        // holds for the document. A class that can't be created leaves its template unread.
        FbxObject* templateObject = mManager.CreateNewObjectFromClassId(classId, name);
        if (!templateObject) return;
        mManager.UnregisterObject(templateObject);
        ReadProperties(templateObject);
        mTemplates.AddClassId(classId, templateObject);
    });
}

void FbxReaderFbx7_Impl::ReadDefinitionSectionForStats() {
    // Made before the section is opened, so that a file without one gives empty statistics and not
    // a null pointer.
    mStatistics = std::make_unique<FbxStatisticsFbx>();
    if (!mContainer->ProjectOpenMainSection()) return;
    const auto readType = [this] {
        FbxString typeName = mContainer->FieldReadS();
        // Types are counted under the names in the file: unlike in ReadDefinitionSection,
        // "Character" stays apart from "Constraint".
        InBlock(*mContainer, [&] { mStatistics->AddItem(typeName, mContainer->FieldReadI("Count")); });
    };
    InBlock(*mContainer, "Definitions", [&] { InRecords(*mContainer, "ObjectType", readType); });
    // Rewinds the section before it is closed, so that the actual read starts from its beginning.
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
        // Measured from the end of the list, so all of these are negative: "NodeAttribute" gets
        // -6, "Model" -5 and "Video" -1. Types in neither list get 0, and the last ones run from 1
        // for "Constraint" to 5 for "Folder".
        if (first != std::end(kFirst)) return int(first - std::end(kFirst));
        const auto last = std::find(std::begin(kLast), std::end(kLast), name);
        return last == std::end(kLast) ? 0 : int(last - std::begin(kLast)) + 1;
    };
    // Types of equal rank must keep the file's order, hence the stable sort. "Constraint", "Pose",
    // "Model", "Geometry" become "Model", "Pose", "Geometry", "Constraint".
    std::stable_sort(typeNames.begin(), typeNames.end(),
                     [&](const FbxString& a, const FbxString& b) { return rank(a) < rank(b); });
}

}  // namespace fbxsdk
