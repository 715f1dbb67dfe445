// The options of imports and exports: a tree of properties below the object's root, addressed by names joined
// with "|", such as "Import|AdvOptGrp|FileFormat|Fbx|Shape". Used by one thread at a time, and left unchanged
// while a non-blocking import or export runs.
//
// Of the options below "Import|AdvOptGrp|FileFormat|Fbx", imports of FBX 7 files heed "Shape", "Constraint",
// "ExtractEmbeddedData", "Password", "RelaxedFbxCheck" and "KeepProducerCamSrcObj" alone. "Animation" leaves
// out the FbxTakeInfos, not the motion.
#pragma once

#include <memory>
#include <unordered_map>

#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/base/fbxtime.h"
#include "fbxsdk/fileio/fbxiopropinfo.h"
#include "fbxsdk/objects/fbxobject.h"
#include "fbxsdk/objects/fbxproperty.h"

namespace fbxsdk {

// Which direction a set of options serves, for formats that keep more than the tree holds.
class FbxIOInfo {
public:
    enum EImpExp { eImport, eExport };

    void Reset(EImpExp direction, FbxIOSettings* settings);

    EImpExp mDirection = eImport;
    FbxIOSettings* mIOSettings = nullptr;
};

class FbxIOSettings : public FbxObject {
    FBX_OBJECT(FbxIOSettings, FbxObject);

    // Add a group or an option; adding it again sets its value, flags and labels anew.
    FbxProperty AddPropertyGroup(const char* name, const FbxDataType& type, const char* label = "");
    FbxProperty AddPropertyGroup(const FbxProperty& parent, const char* name, const FbxDataType& type,
                                 const char* label = "", bool visible = true, bool savable = true,
                                 bool enabled = true);
    // The default is read as the base type of `type`; null leaves the type's initial value.
    FbxProperty AddProperty(const FbxProperty& parent, const char* name, const FbxDataType& type,
                            const char* label = "", const void* defaultValue = nullptr, bool visible = true,
                            bool savable = true, bool enabled = true);
    FbxProperty AddPropertyMinMax(const FbxProperty& parent, const char* name, const FbxDataType& type,
                                  const char* label = "", const void* defaultValue = nullptr,
                                  const double* minimum = nullptr, const double* maximum = nullptr,
                                  bool visible = true, bool savable = true, bool enabled = true);

    // The option at the path, invalid when there is none.
    FbxProperty GetProperty(const char* path) const;
    FbxProperty GetProperty(const FbxProperty& parent, const char* path) const;

    // Typed access. A getter answers the given default, and a setter does nothing, when there is no such
    // option.
    bool GetBoolProp(const char* path, bool defaultValue) const;
    void SetBoolProp(const char* path, bool value);
    int GetIntProp(const char* path, int defaultValue) const;
    void SetIntProp(const char* path, int value);
    double GetDoubleProp(const char* path, double defaultValue) const;
    void SetDoubleProp(const char* path, double value);
    FbxTime GetTimeProp(const char* path, FbxTime defaultValue) const;
    void SetTimeProp(const char* path, FbxTime value);
    FbxString GetStringProp(const char* path, FbxString defaultValue) const;
    void SetStringProp(const char* path, FbxString value);
    int GetEnumProp(const char* path, int defaultValue) const;
    FbxString GetEnumProp(const char* path, FbxString defaultValue) const;
    void SetEnumProp(const char* path, int index);
    void SetEnumProp(const char* path, FbxString text);
    int GetEnumIndex(const char* path, FbxString text) const;
    void RemoveEnumPropValue(const char* path, FbxString text);
    void EmptyEnumProp(const char* path);
    bool SetFlag(const char* path, FbxPropertyFlags::EFlags flag, bool value);

    // The same on an option already in hand.
    int GetEnumIndex(FbxProperty& option, const FbxString& text, bool ignoreCase = false) const;
    bool IsEnumExist(FbxProperty& option, const FbxString& text) const;
    void SetPropVisible(FbxProperty& option, bool recursive, bool visible);

    // Labels in the language of the user interface.
    void AddNewPropInfo(FbxProperty& option);
    void DeletePropInfo(FbxProperty& option);
    void DeleteAllPropInfo(FbxProperty& option);
    FbxIOPropInfo* GetPropInfo(FbxProperty& option) const;
    FbxString GetLanguageLabel(FbxProperty& option) const;
    void SetLanguageLabel(FbxProperty& option, FbxString& label);
    void SetUILanguage(int index) { mUILanguage = index; }
    static const char* GetFileMergeDescription(int mode);

    // Preset files. They lack what isn't savable, as most options of FBX files. Reading never creates an
    // option. Of single branches only a top-level one ("Import") can be read back, not "Import|IncludeGrp".
    virtual bool ReadXMLFile(const FbxString& fileName);
    virtual bool WriteXMLFile(const FbxString& fileName);
    bool WriteXmlPropToFile(const FbxString& fileName, const FbxString& path);
    bool WriteXmlPropToMyDocument(const FbxString& folder, const FbxString& fileName, const FbxString& path);
    bool ReadXmlPropFromMyDocument(const FbxString& folder, const FbxString& fileName);
    FbxString GetUserMyDocumentDir() const;

protected:
    void Construct(const FbxObject* from) override;
    void ConstructProperties(bool forceSet) override;
    void Destruct(bool recursive) override;

private:
    int mUILanguage = 0;
    // By property id: what a property itself can hold is shared by all objects of its class.
    std::unordered_map<int, std::unique_ptr<FbxIOPropInfo>> mPropInfos;
    FbxIOInfo mImportInfo;
    FbxIOInfo mExportInfo;
};

}  // namespace fbxsdk
