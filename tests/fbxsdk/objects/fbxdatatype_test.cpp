/*
 * Checks the data types that managers share: finding them by registered name or by file name,
 * their base types, the names written to files, adding new ones, and their lifetime. The built-in
 * handles are global and valid only while at least one manager exists.
 */
#include "fbxsdk/objects/fbxdatatype.h"

#include "fbxsdk/objects/fbxdatatypes.h"
#include "tests/support/managertest.h"

namespace fbxsdk {
namespace {

class FbxDataTypeTest : public ManagerTest {};

TEST_F(FbxDataTypeTest, AreFoundByRegisteredNameInAnyCaseAndByFileNameExactly) {
    EXPECT_EQ(mManager->GetDataTypeCount(), 112);
    EXPECT_EQ(mManager->GetDataTypeFromName("Vector"), FbxDouble3DT);
    EXPECT_EQ(mManager->GetDataTypeFromName("Vector3D"), FbxDouble3DT);
    // Vector3D is a file name and has to match exactly, whereas a registered name such as Bool is
    // found in any case.
    EXPECT_EQ(mManager->GetDataTypeFromName("vector3d"), FbxUndefinedDT);
    EXPECT_EQ(mManager->GetDataTypeFromName("bOOl"), FbxBoolDT);
    EXPECT_EQ(mManager->GetDataTypeFromName("KTime"), FbxTimeDT);
    // The first one registered.
    EXPECT_EQ(mManager->GetDataTypeFromName("Byte"), FbxCharDT);
    EXPECT_FALSE(mManager->GetDataTypeFromName("no such type").Valid());
    EXPECT_FALSE(mManager->GetDataTypeFromName(nullptr).Valid());
    EXPECT_STREQ(FbxLocalTranslationDT.GetName(), "Lcl Translation");
}

// Each built-in type keeps the base that its handle promises.
TEST_F(FbxDataTypeTest, StandForTheirBaseType) {
    // Runs past both ends of the enumeration. Codes from 1 to eFbxTypeCount - 1 give a type of
    // their own; the others must give the undefined one instead of reading outside a table.
    for (int code = -18; code <= eFbxTypeCount; ++code) {
        const auto type = static_cast<EFbxType>(code);
        const FbxDataType& dataType = FbxGetDataTypeFromEnum(type);
        const bool exists = code > 0 && code < eFbxTypeCount;
        // Treated apart because this code gives the plain enum type, whose own code is eFbxEnum,
        // so comparing codes would fail.
        if (code == eFbxEnumM) {
            EXPECT_EQ(dataType, FbxEnumDT);
        } else {
            EXPECT_EQ(dataType.GetType(), exists ? type : eFbxUndefined) << code;
        }
    }
    EXPECT_EQ(FbxStringListDT.GetType(), eFbxEnumM);
    EXPECT_EQ(FbxEnumDT.GetType(), eFbxEnum);
}

TEST_F(FbxDataTypeTest, HaveAFileNameOfTheirOwnOrThatOfTheirBase) {
    const struct {
        const FbxDataType& mDataType;
        const char* mName;
    } cases[] = {
        {FbxDouble3DT, "Vector3D"}, {FbxLocalTranslationDT, "ColorRGB"}, {FbxMaterialShininessDT, "double"},
        {FbxUrlDT, "KString"},      {FbxLayerElementHoleDT, "Action"},   {FbxUndefinedDT, "event"},
        {FbxBoolDT, "bool"},        {FbxStringListDT, "stringlist"}};
    for (const auto& test : cases) {
        EXPECT_STREQ(FbxGetDataTypeNameForIO(test.mDataType), test.mName);
    }
}

TEST_F(FbxDataTypeTest, ATakenNameGivesATypeThatNobodyFinds) {
    // Differs from the built-in Vector only in case, so the name is taken. The type can be used
    // through its handle but is not listed, and the count stays 112.
    const FbxDataType other = mManager->CreateDataType("vector", eFbxDouble3);
    EXPECT_TRUE(other.Valid());
    EXPECT_NE(other, FbxDouble3DT);
    EXPECT_EQ(mManager->GetDataTypeCount(), 112);
    const FbxDataType own = mManager->CreateDataType("Own", eFbxInt);
    EXPECT_EQ(mManager->GetDataTypeFromName("OWN"), own);
    // The built-in types fill 0 to 111, so the first new one is at 112 and 113 is out of range.
    EXPECT_EQ(mManager->GetDataType(112), own);
    EXPECT_THROW(mManager->GetDataType(113), std::runtime_error);
}

TEST_F(FbxDataTypeTest, EndWithTheLastManagerAndComeBackWithTheNext) {
    FbxManager* second = FbxManager::Create();
    mManager->Destroy();
    EXPECT_TRUE(FbxDouble3DT.Valid());
    second->Destroy();
    EXPECT_FALSE(FbxDouble3DT.Valid());
    // Also gives the fixture a living manager again in place of the destroyed one.
    mManager = FbxManager::Create();
    EXPECT_TRUE(FbxDouble3DT.Valid());
    EXPECT_EQ(mManager->GetDataTypeCount(), 112);
}

}  // namespace
}  // namespace fbxsdk
