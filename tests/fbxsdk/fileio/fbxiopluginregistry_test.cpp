/*
 * Checks how FbxIOPluginRegistry numbers its formats and finds them by description or extension.
 * The first tests question a fresh registry. The later ones register functions from this file that
 * report lists of variants but create no reader, and follow which ids the variants get. New ids
 * are appended after the 15 built-in readers, so the expected numbers shift if that count changes.
 */
#include "fbxsdk/fileio/fbxiopluginregistry.h"

#include <gtest/gtest.h>

#include "fbxsdk/fileio/fbximporter.h"
#include "tests/support/managertest.h"

namespace fbxsdk {
namespace {

TEST(FbxIOPluginRegistry, KnowsItsFormatsByDescriptionAndExtension) {
    const FbxIOPluginRegistry registry;
    EXPECT_EQ(registry.GetReaderFormatCount(), 15);
    EXPECT_EQ(registry.GetWriterFormatCount(), 17);
    EXPECT_EQ(registry.FindWriterIDByDescription("FBX binary (*.fbx)"), 0);
    EXPECT_EQ(registry.FindWriterIDByDescription("fbx ASCII (*.fbx)"), 1);
    EXPECT_EQ(registry.FindWriterIDByDescription("FBX 6.0 ascii (*.fbx)"), 4);
    EXPECT_EQ(registry.FindWriterIDByDescription("Text (*.txt)"), -1);
    EXPECT_EQ(registry.FindWriterIDByExtension("obj"), 7);
    EXPECT_EQ(registry.FindReaderIDByExtension("zip"), 14);
    EXPECT_EQ(registry.GetNativeReaderFormat(), 0);
    EXPECT_EQ(registry.GetNativeWriterFormat(), 0);
    EXPECT_TRUE(registry.ReaderIsFBX(0) && registry.WriterIsFBX(5));
    // Reader ids run from 0 to 14, so -1 and 15 lie just outside.
    EXPECT_FALSE(registry.WriterIsFBX(6) || registry.ReaderIsFBX(-1) || registry.ReaderIsFBX(15));
    EXPECT_TRUE(registry.WriterIsGenuine(16));
}

TEST(FbxIOPluginRegistry, DetectsAFormatByTheTextAfterTheLastDot) {
    const FbxIOPluginRegistry registry;
    int id = 77;
    // Without a dot the id is left alone. In the next name the text after the last dot is
    // "v2/walk", which fits no format and gives -1.
    EXPECT_FALSE(registry.DetectWriterFileFormat("walk", id));
    EXPECT_EQ(id, 77);
    EXPECT_FALSE(registry.DetectWriterFileFormat("clips.v2/walk", id));
    EXPECT_EQ(id, -1);
    EXPECT_TRUE(registry.DetectReaderFileFormat("pack.ZIP", id));
    EXPECT_EQ(id, 14);
}

FbxReader* CreateNone(FbxManager&, FbxImporter&, int, int) {
    return nullptr;
}

int gLastSubId = -1;
FbxReader* RememberSubId(FbxManager&, FbxImporter&, int subId, int) {
    gLastSubId = subId;
    return nullptr;
}

// The two lists run in parallel and end with null: entry 1 of each describes the same variant.
// They are static because the caller reads them after the return.
void* TwoVariants(FbxReader::EInfoRequest request, int) {
    static const char* extensions[] = {"one", "obj", nullptr};
    static const char* descriptions[] = {"One", "Better OBJ", nullptr};
    if (request == FbxReader::eInfoExtension) return extensions;
    return request == FbxReader::eInfoDescriptions ? descriptions : nullptr;
}

void* NoVariants(FbxReader::EInfoRequest, int) {
    return nullptr;
}

void* VariantsOfOneExtension(FbxReader::EInfoRequest request, int) {
    static const char* extensions[] = {"new", "new", "obj", "obj", nullptr};
    static const char* descriptions[] = {"New", "Newer", "Better OBJ", "Best OBJ", nullptr};
    if (request == FbxReader::eInfoExtension) return extensions;
    return request == FbxReader::eInfoDescriptions ? descriptions : nullptr;
}

TEST(FbxIOPluginRegistry, KeepsAllVariantsOfAFormatThatReplacesOthers) {
    FbxIOPluginRegistry registry;
    int first, count;
    // Registered again, it replaces itself.
    for (int i = 0; i < 2; ++i) {
        registry.RegisterReader(CreateNone, VariantsOfOneExtension, first, count, nullptr, true);
        // Of the four variants Better OBJ takes over id 2, and the other three are appended as 15,
        // 16 and 17: 15 + 3 = 18.
        EXPECT_EQ(registry.GetReaderFormatCount(), 18);
        EXPECT_EQ(registry.FindReaderIDByDescription("New"), 15);
        EXPECT_EQ(registry.FindReaderIDByDescription("Newer"), 16);
        EXPECT_EQ(registry.FindReaderIDByDescription("Better OBJ"), 2);
        EXPECT_EQ(registry.FindReaderIDByDescription("Best OBJ"), 17);
    }
}

class RegistryOfManager : public ManagerTest {};

TEST_F(RegistryOfManager, ReplacesAFormatWithoutLosingItsVariant) {
    FbxIOPluginRegistry registry;
    int first = 0;
    int count = 0;
    registry.RegisterReader(CreateNone, NoVariants, first, count);
    EXPECT_EQ(first, -1);
    EXPECT_EQ(count, 0);
    registry.RegisterReader(RememberSubId, TwoVariants, first, count, nullptr, true);
    // "One" gets the new id 15, and count includes the variant that went to id 2 instead.
    EXPECT_EQ(first, 15);
    EXPECT_EQ(count, 2);
    EXPECT_EQ(registry.FindReaderIDByDescription("better obj"), 2);
    EXPECT_FALSE(registry.ReaderIsGenuine(2));
    FbxImporter* importer = FbxImporter::Create(mManager, "");
    EXPECT_EQ(registry.CreateReader(*mManager, *importer, 2), nullptr);
    // Id 2 now stands for entry 1 of TwoVariants, and that index must reach the function, not the
    // id.
    EXPECT_EQ(gLastSubId, 1);
}

}  // namespace
}  // namespace fbxsdk
