/*
 * Makes the binding tables and operators of an implementation and finds them again. No list of
 * them is kept: the Add methods connect what they make as a source, and the getters search these
 * connections, so whatever is disconnected is no longer found. The root table is marked by a text
 * alone, RootBindingName, which is compared with the TargetName of the tables.
 */
#include "fbxsdk/shading/fbximplementation.h"

#include "fbxsdk/document/fbxdocument.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"
#include "fbxsdk/shading/fbxbindingoperator.h"
#include "fbxsdk/shading/fbxbindingtable.h"

namespace fbxsdk {

namespace {

// Counted through the whole process, so that names don't repeat.
int gNextTable = 1;
// Counts apart from the tables, so a table and an operator for the same target can both be given
// number 1.
int gNextOperator = 1;

// The counter moves on with each call, even when no object can be made with the name afterwards.
// With next at 3, "Color" gives "Color 3" and leaves 4.
FbxString NumberedName(const char* targetName, int& next) {
    return FbxString(targetName) + " " + next++;
}

// The first connected object of class T whose property has exactly that text.
template <class T>
T* FindByText(const FbxImplementation& implementation, FbxPropertyT<FbxString> T::*property,
              const char* text) {
    if (!text) return nullptr;
    for (T* object : implementation.GetSrcObjects<T>()) {
        if ((object->*property).Get() == text) return object;
    }
    return nullptr;
}

}  // namespace

void FbxImplementation::ConstructProperties(bool forceSet) {
    FbxObject::ConstructProperties(forceSet);
    // Ties each name to its member, type and default. The row of the constants has no member, so
    // GetConstants has to look that property up by name.
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&FbxImplementation::Language>, sLanguage, &FbxStringDT, sDefaultLanguage},
        {FbxMember<&FbxImplementation::LanguageVersion>, sLanguageVersion, &FbxStringDT,
         sDefaultLanguageVersion},
        {FbxMember<&FbxImplementation::RenderAPI>, sRenderAPI, &FbxStringDT, sDefaultRenderAPI},
        {FbxMember<&FbxImplementation::RenderAPIVersion>, sRenderAPIVersion, &FbxStringDT,
         sDefaultRenderAPIVersion},
        {FbxMember<&FbxImplementation::RootBindingName>, sRootBindingName, &FbxStringDT,
         sDefaultRootBindingName},
        {nullptr, sConstants, &FbxCompoundDT},
    };
    FbxDeclareProperties(*this, forceSet, kRows);
}

FbxBindingTable* FbxImplementation::AddNewTable(const char* targetName, const char* targetType) {
    const FbxString name = NumberedName(targetName, gNextTable);
    FbxDocument* document = GetDocument();
    // An implementation outside any document makes its table straight from the manager.
    FbxBindingTable* table =
        document ? FbxBindingTable::Create(document, name) : FbxBindingTable::Create(GetFbxManager(), name);
    if (!table) return nullptr;
    table->TargetName.Set(targetName);
    table->TargetType.Set(targetType);
    // Only this lets the getters find the table; the texts are set by then, so it is complete when
    // it is connected.
    ConnectSrcObject(table);
    return table;
}

FbxBindingOperator* FbxImplementation::AddNewBindingOperator(const char* targetName,
                                                             const char* functionName) {
    FbxBindingOperator* made =
        FbxBindingOperator::Create(GetFbxManager(), NumberedName(targetName, gNextOperator));
    if (!made) return nullptr;
    made->FunctionName.Set(functionName);
    made->TargetName.Set(targetName);
    ConnectSrcObject(made);
    return made;
}

int FbxImplementation::GetTableCount() const {
    return GetSrcObjectCount<FbxBindingTable>();
}
FbxBindingTable* FbxImplementation::GetTable(int index) const {
    return GetSrcObject<FbxBindingTable>(index);
}
FbxBindingTable* FbxImplementation::GetTableByTargetName(const char* name) const {
    return FindByText(*this, &FbxBindingTable::TargetName, name);
}
FbxBindingTable* FbxImplementation::GetTableByTargetType(const char* type) const {
    return FindByText(*this, &FbxBindingTable::TargetType, type);
}
FbxBindingTable* FbxImplementation::GetRootTable() const {
    // Searched anew on each call, so a change of RootBindingName or of a table's TargetName counts
    // at once.
    return GetTableByTargetName(RootBindingName.Get());
}
int FbxImplementation::GetBindingOperatorCount() const {
    return GetSrcObjectCount<FbxBindingOperator>();
}
FbxBindingOperator* FbxImplementation::GetOperatorByTargetName(const char* name) const {
    return FindByText(*this, &FbxBindingOperator::TargetName, name);
}

FbxProperty FbxImplementation::GetConstants() const {
    return RootProperty.Find(sConstants);
}

}  // namespace fbxsdk
