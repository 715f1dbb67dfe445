/*
 * Checks that equal texts share one interned record while a manager exists, and that symbol tables
 * give equal name and realm pairs the same id.
 */
#include "fbxsdk/objects/fbxstringsymbol.h"

#include <gtest/gtest.h>

#include "fbxsdk/objects/fbxmanager.h"
#include "fbxsdk/objects/fbxsymbol.h"

namespace fbxsdk {
namespace {

TEST(FbxStringSymbolTest, OneRecordForEachText) {
    // Without a manager nothing is interned, so the symbol stays empty.
    EXPECT_TRUE(FbxStringSymbol("early").IsEmpty());
    FbxManager* manager = FbxManager::Create();
    // The second text is joined at run time, so equal records can't come from equal literal
    // addresses.
    const FbxStringSymbol first("Size"), second(FbxString("Si") + "ze"), other("size");
    EXPECT_EQ(first.GetRecord(), second.GetRecord());
    EXPECT_NE(first, other);
    EXPECT_STREQ(other.Buffer(), "size");
    FbxStringSymbol changed = first;
    changed = "Other";
    EXPECT_EQ(FbxStringSymbol::Find("Size"), first);
    // Find only looks and doesn't add the text.
    EXPECT_TRUE(FbxStringSymbol::Find("never interned").IsEmpty());
    manager->Destroy();
}

TEST(FbxSymbolTableTest, EqualPairsShareAnId) {
    FbxSymbolTable table;
    EXPECT_EQ(table.AddSymbol("name", "realm"), 1u);
    EXPECT_EQ(table.AddSymbol("name", "other"), 2u);
    EXPECT_EQ(table.AddSymbol("name", "realm"), 1u);
    EXPECT_EQ(FbxSymbol("x", "y"), FbxSymbol("x", "y"));
    EXPECT_NE(FbxSymbol("x", "y"), FbxSymbol("y", "x"));
}

}  // namespace
}  // namespace fbxsdk
