// The attribute of a bare locator. One thread at a time.
#pragma once

#include "fbxsdk/nodes/fbxnodeattribute.h"

namespace fbxsdk {

class FbxNull : public FbxNodeAttribute {
    FBX_OBJECT(FbxNull, FbxNodeAttribute);

public:
    enum ELook : int { eNone = 0, eCross = 1 };

    static constexpr const char* sSize = "Size";
    static constexpr const char* sLook = "Look";
    static constexpr double sDefaultSize = 100.0;
    static constexpr ELook sDefaultLook = eCross;

    // Writes the default size and look.
    void Reset();
    double GetSizeDefaultValue() const { return sDefaultSize; }
    FbxObject& Copy(const FbxObject& source) override;
    FbxStringList GetTypeFlags() const override { return {"Null"}; }
    EType GetAttributeType() const override { return eNull; }

    FbxPropertyT<double> Size;
    FbxPropertyT<ELook> Look;

protected:
    void Construct(const FbxObject* from) override;
    void ConstructProperties(bool forceSet) override;
};

}  // namespace fbxsdk
