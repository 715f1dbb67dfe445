/*
 * Checks FbxIOSettings as a tree of options reached by paths with bars between the names, and as a
 * preset stored in XML. The first tests cover defaults, lookup, enum items and adding an option
 * twice. The others write a preset to mFile and read it back, or write XML by hand to see what a
 * read accepts. mFile is named in SetUp and deleted in TearDown, so a preset does not outlast its
 * test.
 */
#include "fbxsdk/fileio/fbxiosettings.h"

#include <gtest/gtest.h>

#include <clocale>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <thread>

#include "fbxsdk/base/fbxfileutils.h"
#include "fbxsdk/base/fbxpathutils.h"
#include "fbxsdk/fileio/fbxfilework.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "tests/support/managertest.h"
#include "tests/support/tempfolder.h"

namespace fbxsdk {
namespace {

class FbxIOSettingsTest : public ManagerTest {
protected:
    void SetUp() override {
        ManagerTest::SetUp();
        mSettings = FbxIOSettings::Create(mManager, "IOSRoot");
        mFile = FbxPathUtils::GenerateFileName(nullptr, "preset");
    }
    void TearDown() override {
        FbxFileUtils::Delete(mFile);
        ManagerTest::TearDown();
    }
    // The temporary stream is closed at the end of the statement, so the text is completely
    // written before a test reads the file.
    void WriteFile(const char* text) { std::ofstream(mFile.Buffer()) << text; }

    FbxIOSettings* mSettings = nullptr;
    FbxString mFile;
};

TEST_F(FbxIOSettingsTest, StartsWithTheDefaults) {
    EXPECT_TRUE(mSettings->GetBoolProp("Import|IncludeGrp|Animation", false));
    // The second argument is the fallback for an option that isn't found. It differs from the
    // expected value, so that a misspelt path can't pass.
    EXPECT_EQ(mSettings->GetIntProp("Import|AdvOptGrp|Cache|CacheSize", 0), 8);
    EXPECT_EQ(mSettings->GetIntProp("Export|IncludeGrp|Animation|BakeComplexAnimation|BakeFrameEnd", 0), 200);
    EXPECT_EQ(mSettings->GetDoubleProp("Export|IncludeGrp|Animation|CurveFilter|CurveFilterApplyCstKeyRed|"
                                       "CurveFilterCstKeyRedSPrec",
                                       0.0),
              0.004);
    EXPECT_STREQ(mSettings->GetEnumProp("Import|IncludeGrp|MergeMode", FbxString("?")),
                 "Add and update animation");
    EXPECT_STREQ(mSettings->GetStringProp("Import|FirstTimeRunNotice|FirstTimeRunNotice", FbxString()),
                 "*** Welcome! ***");
    EXPECT_EQ(mSettings->GetProperty("Import|AdvOptGrp|UnitsGrp|UnitsSelector").GetEnumCount(), 9);
    EXPECT_EQ(mSettings->GetProperty("Export|AdvOptGrp|UnitsGrp|UnitsSelector").GetEnumCount(), 0);
    const FbxProperty versions = mSettings->GetProperty("Export|AdvOptGrp|Fbx|ExportFileVersion");
    ASSERT_EQ(versions.GetEnumCount(), 11);
    EXPECT_STREQ(versions.GetEnumValue(0), "FBX202000");
    EXPECT_STREQ(versions.GetEnumValue(10), "FBX200611");
    // Selected, but without an item.
    const char* take = "Import|IncludeGrp|Animation|ExtraGrp|Take";
    // As a number the stored -1 comes back and not the fallback 5, because the option exists. As
    // text there is no item to name, so the fallback is returned.
    EXPECT_EQ(mSettings->GetEnumProp(take, 5), -1);
    EXPECT_STREQ(mSettings->GetEnumProp(take, FbxString("none")), "none");
}

TEST_F(FbxIOSettingsTest, FindsAnOptionByItsExactPathOnly) {
    const char* path = "Import|AdvOptGrp|Cache|CacheSize";
    EXPECT_TRUE(mSettings->GetProperty(path).IsValid());
    // The name of the root may stand in front of a path, and both forms lead to the same property.
    EXPECT_EQ(mSettings->GetProperty("IOSRoot|Import|AdvOptGrp|Cache|CacheSize"),
              mSettings->GetProperty(path));
    EXPECT_EQ(mSettings->GetProperty("IOSRoot"), mSettings->RootProperty);
    // Wrong case, a bar at either end, a doubled bar and an empty path all find nothing.
    for (const char* wrong : {"import|AdvOptGrp|Cache|CacheSize", "Import|AdvOptGrp|Cache|CacheSize|",
                              "|Import|AdvOptGrp", "Import||AdvOptGrp", "", "IOSRoot|"}) {
        EXPECT_FALSE(mSettings->GetProperty(wrong).IsValid()) << wrong;
    }
    // Setting an unknown option doesn't create it, so the fallback 7 is returned and not 3.
    mSettings->SetIntProp("Import|Nothing", 3);
    EXPECT_EQ(mSettings->GetIntProp("Import|Nothing", 7), 7);
}

TEST_F(FbxIOSettingsTest, KeepsEachObjectsOptionsApart) {
    FbxIOSettings* other = FbxIOSettings::Create(mManager, "IOSRoot");
    mSettings->SetIntProp("Import|AdvOptGrp|Cache|CacheSize", 64);
    EXPECT_EQ(other->GetIntProp("Import|AdvOptGrp|Cache|CacheSize", 0), 8);
    FbxProperty option = mSettings->GetProperty("Export|AdvOptGrp|Fbx|Model");
    FbxProperty otherOption = other->GetProperty("Export|AdvOptGrp|Fbx|Model");
    EXPECT_STREQ(other->GetLanguageLabel(otherOption), "Model");
    // The label is read again after the other object is gone, so it must not depend on that
    // object's lifetime.
    other->Destroy();
    EXPECT_STREQ(mSettings->GetLanguageLabel(option), "Model");
}

TEST_F(FbxIOSettingsTest, SelectsAndRemovesItems) {
    const char* path = "Import|IncludeGrp|MergeMode";
    mSettings->SetEnumProp(path, FbxString("UPDATE animation"));
    // Selecting by text ignores case and finds item 2, whereas GetEnumIndex as called below wants
    // the exact spelling.
    EXPECT_EQ(mSettings->GetEnumProp(path, -5), 2);
    EXPECT_EQ(mSettings->GetEnumIndex(path, FbxString("UPDATE animation")), -1);
    mSettings->RemoveEnumPropValue(path, FbxString("update animation"));
    // The selected item was the one removed, so the selection goes back to 0.
    EXPECT_EQ(mSettings->GetEnumProp(path, -5), 0);
    // An index without an item, which a caller may store.
    mSettings->SetEnumProp(path, 44);
    EXPECT_STREQ(mSettings->GetEnumProp(path, FbxString("none")), "none");
    mSettings->EmptyEnumProp(path);
    EXPECT_EQ(mSettings->GetProperty(path).GetEnumCount(), 0);
    // Emptying the list resets the index as well: neither the stored 44 nor the fallback -5 is
    // returned.
    EXPECT_EQ(mSettings->GetEnumProp(path, -5), 0);
}

TEST_F(FbxIOSettingsTest, AddingAnOptionAgainRestoresItsDefault) {
    const FbxProperty parent = mSettings->GetProperty("Import|IncludeGrp");
    const int value = 5;
    mSettings->AddProperty(parent, "Depth", FbxIntDT, "Depth", &value);
    mSettings->SetIntProp("Import|IncludeGrp|Depth", 9);
    // Adding the option again puts the default 5 in place of the 9, and the false at the end hides
    // it.
    const FbxProperty again = mSettings->AddProperty(parent, "Depth", FbxIntDT, "Depth", &value, false);
    EXPECT_EQ(mSettings->GetIntProp("Import|IncludeGrp|Depth", 0), 5);
    EXPECT_TRUE(again.GetFlag(FbxPropertyFlags::eUIHidden));
}

TEST_F(FbxIOSettingsTest, ReadsBackThePresetThatItWrote) {
    // An option has this name, too.
    mSettings->SetName("Export");
    mSettings->SetBoolProp("Import|IncludeGrp|Animation", false);
    mSettings->SetIntProp("Export|IncludeGrp|Animation|BakeComplexAnimation|BakeFrameEnd", 77);
    mSettings->SetDoubleProp("Import|IncludeGrp|Animation|SamplingPanel|CurveFilterSamplingRate", 23.5);
    // These characters have a meaning in XML and must be escaped when written.
    mSettings->SetStringProp("Import|PlugInGrp|PresetSelected", FbxString("a <b> & \"c\""));
    mSettings->SetEnumProp("Import|IncludeGrp|MergeMode", 2);
    ASSERT_TRUE(mSettings->WriteXMLFile(mFile));

    // A new object, so that the values can only come from the file. Its name differs from the
    // writer's, which must not keep the preset from loading.
    FbxIOSettings* fresh = FbxIOSettings::Create(mManager, "IOSRoot");
    ASSERT_TRUE(fresh->ReadXMLFile(mFile));
    EXPECT_FALSE(fresh->GetBoolProp("Import|IncludeGrp|Animation", true));
    EXPECT_EQ(fresh->GetIntProp("Export|IncludeGrp|Animation|BakeComplexAnimation|BakeFrameEnd", 0), 77);
    EXPECT_STREQ(fresh->GetStringProp("Import|PlugInGrp|PresetSelected", FbxString()), "a <b> & \"c\"");
    EXPECT_EQ(fresh->GetEnumProp("Import|IncludeGrp|MergeMode", 0), 2);
    // Its group isn't savable.
    EXPECT_EQ(fresh->GetDoubleProp("Import|IncludeGrp|Animation|SamplingPanel|CurveFilterSamplingRate", 0.0),
              30.0);
}

// Makes a locale that writes 1,5 and switches to it; false when the system can't.
bool UseCommas(const TempFolder& folder) {
    const std::string source = folder.Write(
        "source", "LC_NUMERIC\ndecimal_point \",\"\nthousands_sep \"\"\ngrouping -1\nEND LC_NUMERIC\n");
    // It complains about everything that the locale lacks, and makes it.
    const std::string command =
        "localedef -c -i " + source + " -f UTF-8 " + folder / "commas" + " >/dev/null 2>&1";
    // The C library looks for locales in this folder while the variable is set, so it is needed
    // only around setlocale.
    setenv("LOCPATH", folder.Path().c_str(), 1);
    // The exit status of localedef is not a reliable sign, as it may be nonzero after mere
    // complaints. Only a negative result, when no command could be started, counts; otherwise
    // setlocale decides whether the locale exists.
    const bool isMade = std::system(command.c_str()) >= 0 && std::setlocale(LC_NUMERIC, "commas");
    unsetenv("LOCPATH");
    return isMade;
}

TEST_F(FbxIOSettingsTest, PresetsHoldTheSameNumbersForEveryHost) {
    const TempFolder folder;
    if (!UseCommas(folder)) GTEST_SKIP() << "no locale to test with";
    const char* path = "Import|IncludeGrp|Rate";
    mSettings->AddProperty(mSettings->GetProperty("Import|IncludeGrp"), "Rate", FbxDoubleDT);
    mSettings->SetDoubleProp(path, 0.25);
    EXPECT_TRUE(mSettings->WriteXMLFile(mFile));
    // Overwritten so that the 0.25 checked at the end must have come from the file.
    mSettings->SetDoubleProp(path, 0.5);
    EXPECT_TRUE(mSettings->ReadXMLFile(mFile));
    // Meanwhile the host's other threads go on in their own way, and this one does so in all but numbers.
    const auto printed = [] {
        char text[8];
        std::snprintf(text, sizeof text, "%.1f", 0.5);
        return std::string(text);
    };
    {
        // Within this block the current thread prints numbers with a point, while a thread started
        // meanwhile still uses the comma. The change must therefore not be made to the locale of
        // the whole process.
        const FbxNumericLocale locale;
        std::string elsewhere;
        std::thread([&] { elsewhere = printed(); }).join();
        EXPECT_EQ(elsewhere, "0,5");
        EXPECT_EQ(printed(), "0.5");
    }
    EXPECT_EQ(printed(), "0,5");
    // The locale belongs to the process, so it is put back for the tests that follow. The checks
    // before this line are nonfatal, so that it is reached even when one of them fails.
    std::setlocale(LC_NUMERIC, "C");
    EXPECT_NE(TempFolder::Read(mFile.Buffer()).find("v=\"0.25\""), std::string::npos);
    EXPECT_EQ(mSettings->GetDoubleProp(path, 0.0), 0.25);
}

TEST_F(FbxIOSettingsTest, TakesFromAPresetOnlyWhatItKnows) {
    // Audio sits below an element that the settings don't know, so its 0 is skipped together with
    // that element, although IncludeGrp has an option of that name. Animation lies directly in the
    // group and is taken over.
    WriteFile(R"(<IOSRoot><Import><IncludeGrp lbENU="Inhalt" UIX="true">
        <Animation dt="Bool" v="0"/><Unknown dt="Bool" v="1"><Audio dt="Bool" v="0"/></Unknown>
        <MergeMode dt="Enum" v="0" enumItem_0="ADD" enumItem_1="New" enumSelected="New"/>
        </IncludeGrp></Import></IOSRoot>)");
    ASSERT_TRUE(mSettings->ReadXMLFile(mFile));
    EXPECT_FALSE(mSettings->GetBoolProp("Import|IncludeGrp|Animation", true));
    EXPECT_TRUE(mSettings->GetBoolProp("Import|IncludeGrp|Audio", false));
    EXPECT_FALSE(mSettings->GetProperty("Import|IncludeGrp|Unknown").IsValid());
    EXPECT_STREQ(mSettings->GetEnumProp("Import|IncludeGrp|MergeMode", FbxString()), "New");
    // The preset lists just two items, so they are merged into the option's existing list instead
    // of replacing it.
    EXPECT_EQ(mSettings->GetProperty("Import|IncludeGrp|MergeMode").GetEnumCount(), 4);
    FbxProperty group = mSettings->GetProperty("Import|IncludeGrp");
    EXPECT_STREQ(mSettings->GetLanguageLabel(group), "Inhalt");
    EXPECT_FALSE(group.GetFlag(FbxPropertyFlags::eUIExpanded));
}

TEST_F(FbxIOSettingsTest, LetsAPresetReadNoOtherFile) {
    // The preset declares an entity that would paste this file's text into a value. Besides the
    // failed read, the test checks that the word hasn't reached the option before the failure.
    const FbxString secret = FbxPathUtils::GenerateFileName(nullptr, "secret");
    std::ofstream(secret.Buffer()) << "hidden";
    WriteFile((FbxString("<!DOCTYPE IOSRoot [<!ENTITY e SYSTEM \"file://") + secret +
               "\">]><IOSRoot lbENU=\"x\"><Import><PlugInGrp><PresetSelected dt=\"KString\" v=\"a\">&e;"
               "</PresetSelected></PlugInGrp></Import></IOSRoot>"));
    EXPECT_FALSE(mSettings->ReadXMLFile(mFile));
    EXPECT_EQ(mSettings->GetStringProp("Import|PlugInGrp|PresetSelected", FbxString()).Find("hidden"), -1);
    FbxFileUtils::Delete(secret);
    WriteFile("<IOSRoot><Import>");
    EXPECT_FALSE(mSettings->ReadXMLFile(mFile));
    EXPECT_FALSE(mSettings->ReadXMLFile("nowhere.xml"));
    // A branch doesn't say where it hangs.
    ASSERT_TRUE(mSettings->WriteXmlPropToFile(mFile, "Import|IncludeGrp"));
    EXPECT_FALSE(mSettings->ReadXMLFile(mFile));
}

TEST_F(FbxIOSettingsTest, KeepsAPresetThatTheNewOneCannotReplace) {
    mSettings->SetStringProp("Import|PlugInGrp|PresetSelected", FbxString("good"));
    ASSERT_TRUE(mSettings->WriteXMLFile(mFile));
    // The whole content is kept for comparison, so even a truncated or partly rewritten file would
    // be noticed.
    const std::string old = TempFolder::Read(mFile.Buffer());
    // XML 1.0 doesn't allow the character 1. The other two are not valid UTF-8: E9 must be
    // followed by continuation bytes, which z isn't, and FF never occurs. Each write has to fail
    // without touching the preset that is already there.
    for (const char* text : {"a\x01z", "a\xE9z", "a\xFFz"}) {
        mSettings->SetStringProp("Import|PlugInGrp|PresetSelected", FbxString(text));
        EXPECT_FALSE(mSettings->WriteXMLFile(mFile)) << text;
        EXPECT_EQ(TempFolder::Read(mFile.Buffer()), old);
    }
}

}  // namespace
}  // namespace fbxsdk
