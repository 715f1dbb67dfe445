/*
 * Checks the settings object for axes, units, time and markers, with its properties as the single
 * store that the getters interpret. Files can put odd values there, so the getters map them to
 * usable ones, and unset time values are resolved through the global state of FbxTime. Markers are
 * kept as texts in numbered child properties and parsed on each read in these tests. The last
 * tests make sure that copies and clones carry the markers and the frame rate along.
 */
#include "fbxsdk/document/fbxglobalsettings.h"

#include "fbxsdk/base/fbxstatus.h"
#include "tests/support/managertest.h"

namespace fbxsdk {
namespace {

class GlobalSettingsTest : public ManagerTest {
protected:
    void SetUp() override {
        ManagerTest::SetUp();
        mSettings = FbxGlobalSettings::Create(mManager, "GlobalSettings");
    }
    // The time mode and protocol are global to the process and not part of the manager, so they
    // are put back here. Otherwise the tests that change them would alter the defaults that later
    // tests expect.
    void TearDown() override {
        ManagerTest::TearDown();
        FbxTime::SetGlobalTimeMode(FbxTime::eFrames30);
        FbxTime::SetGlobalTimeProtocol(FbxTime::eFrameCount);
    }

    FbxGlobalSettings* mSettings = nullptr;
};

TEST_F(GlobalSettingsTest, StartsWithTheDefaults) {
    EXPECT_EQ(mSettings->GetAxisSystem(), FbxAxisSystem::MotionYUp);
    EXPECT_EQ(mSettings->GetSystemUnit(), FbxSystemUnit::cm);
    // Until an original up axis is set, the answer is -1, which is no axis index. Further down, an
    // index of 2 stands for Z.
    EXPECT_EQ(mSettings->GetOriginalUpAxis(), -1);
    EXPECT_STREQ(mSettings->GetDefaultCamera(), "Producer Perspective");
    EXPECT_EQ(mSettings->GetCustomFrameRate(), -1.0);
    EXPECT_EQ(mSettings->GetTimeMarkerCount(), 0);
    EXPECT_EQ(mSettings->GetCurrentTimeMarker(), -1);
    EXPECT_EQ(mSettings->GetAmbientColor(), FbxColor(0.0, 0.0, 0.0, 1.0));
    FbxTimeSpan span;
    mSettings->GetTimelineDefaultTimeSpan(span);
    EXPECT_EQ(span, FbxTimeSpan(FbxTime(0), FbxTime(141120000)));
    EXPECT_EQ(mSettings->TimeMode.GetEnumCount(), 19);
    EXPECT_STREQ(mSettings->TimeMode.GetEnumValue(FbxTime::eCustom), "Custom");
}

TEST_F(GlobalSettingsTest, ReadsTheAxesFromTheProperties) {
    mSettings->SetAxisSystem(FbxAxisSystem::DirectX);
    // DirectX is left-handed, and the handedness is stored as the sign of the third axis.
    EXPECT_EQ(mSettings->CoordAxisSign.Get(), -1);
    EXPECT_EQ(mSettings->GetAxisSystem(), FbxAxisSystem::DirectX);
    // What a file may hold.
    mSettings->UpAxis.Set(7);
    mSettings->UpAxisSign.Set(0);
    mSettings->FrontAxisSign.Set(-5);
    const FbxAxisSystem axes = mSettings->GetAxisSystem();
    // The up axis 7 does not exist and is read as X. Signs are reduced to 1 or -1: an up sign of 0
    // counts as positive, and a front sign of -5 becomes -1.
    int sign = 0;
    EXPECT_EQ(axes.GetUpVector(sign), FbxAxisSystem::eXAxis);
    EXPECT_EQ(sign, 1);
    axes.GetFrontVector(sign);
    EXPECT_EQ(sign, -1);

    mSettings->SetOriginalUpAxis(FbxAxisSystem::ModelerZUp);
    // The index counts from 0, so Z is 2 here, whereas the codes of FbxAxisSystem count from 1 and
    // carry a sign.
    EXPECT_EQ(mSettings->GetOriginalUpAxis(), 2);
    mSettings->SetSystemUnit(FbxSystemUnit(2.54, 10.0));
    // The multiplier of 10 makes no difference to this comparison: the scale factor of 2.54 alone
    // decides that the unit is an inch.
    EXPECT_EQ(mSettings->GetSystemUnit(), FbxSystemUnit::Inch);
}

TEST_F(GlobalSettingsTest, FallsBackToTheGlobalTimeMode) {
    // These are changed after the settings were created, so the values found below show that the
    // fallback is looked up when the getter runs.
    FbxTime::SetGlobalTimeMode(FbxTime::ePAL);
    FbxTime::SetGlobalTimeProtocol(FbxTime::eDefaultProtocol);
    mSettings->SetCustomFrameRate(12.5);
    EXPECT_EQ(mSettings->GetTimeMode(), FbxTime::ePAL);
    // The global protocol is itself only "default" here, so a second fallback step ends at the
    // frame count.
    EXPECT_EQ(mSettings->GetTimeProtocol(), FbxTime::eFrameCount);
    // The rate of 12.5 is stored but reported only in custom mode. Until then the getter answers
    // -1, and once the mode is eCustom the same stored rate appears.
    EXPECT_EQ(mSettings->GetCustomFrameRate(), -1.0);
    mSettings->SetTimeMode(FbxTime::eCustom);
    mSettings->SetTimeProtocol(FbxTime::eSMPTE);
    EXPECT_EQ(mSettings->GetTimeMode(), FbxTime::eCustom);
    EXPECT_EQ(mSettings->GetTimeProtocol(), FbxTime::eSMPTE);
    EXPECT_EQ(mSettings->GetCustomFrameRate(), 12.5);
    mSettings->SetTimeMode(FbxTime::EMode(99));
    // An unknown mode comes back as it was set, so callers cannot rely on the result being a named
    // one.
    EXPECT_EQ(int(mSettings->GetTimeMode()), 99);
}

TEST_F(GlobalSettingsTest, KeepsTheDefaultCameraForANullName) {
    EXPECT_FALSE(mSettings->SetDefaultCamera(nullptr));
    EXPECT_STREQ(mSettings->GetDefaultCamera(), "Producer Perspective");
    // Unlike null, an empty name is a real value and replaces the default.
    EXPECT_TRUE(mSettings->SetDefaultCamera(""));
    EXPECT_STREQ(mSettings->GetDefaultCamera(), "");
}

TEST_F(GlobalSettingsTest, StoresMarkersAsTexts) {
    mSettings->AddTimeMarker({"a|b", FbxTime(123), true});
    // A marker is stored as name, time and loop flag, joined by bars. The name may hold bars
    // itself, so reading has to split from the right: "a|b|123|1" gives loop 1, time 123 and the
    // rest, "a|b", as the name.
    EXPECT_STREQ(mSettings->TimeMarkers.Find("0").Get<FbxString>(), "a|b|123|1");
    FbxStatus status(FbxStatus::eInvalidFile);
    const FbxGlobalSettings::TimeMarker marker = mSettings->GetTimeMarker(0, &status);
    EXPECT_FALSE(status.Error());
    EXPECT_STREQ(marker.mName, "a|b");
    EXPECT_EQ(marker.mTime, FbxTime(123));
    EXPECT_TRUE(marker.mLoop);

    mSettings->ReplaceTimeMarker(0, {"c", FbxTime(-5), false});
    EXPECT_STREQ(mSettings->TimeMarkers.Find("0").Get<FbxString>(), "c|-5|0");
    // Index 1 equals the count. Replacing there is an error and does not append, so the count
    // stays 1.
    mSettings->ReplaceTimeMarker(1, marker, &status);
    EXPECT_EQ(status.GetCode(), FbxStatus::eIndexOutOfRange);
    EXPECT_EQ(mSettings->GetTimeMarkerCount(), 1);
    mSettings->GetTimeMarker(1, &status);
    EXPECT_EQ(status.GetCode(), FbxStatus::eIndexOutOfRange);

    // A text needs two bars to be a marker. The first two have none and the third has only one, so
    // each gives an error and an empty marker.
    for (const char* text : {"abc", "abcdef", "abc|1"}) {
        mSettings->TimeMarkers.Find("0").Set(text);
        const FbxGlobalSettings::TimeMarker unread = mSettings->GetTimeMarker(0, &status);
        EXPECT_EQ(status.GetCode(), FbxStatus::eUnknownError) << text;
        EXPECT_STREQ(unread.mName, "");
    }
}

TEST_F(GlobalSettingsTest, AcceptsOnlyAnExistingCurrentMarker) {
    FbxStatus status;
    // -1 means that no marker is current, so it is accepted even when there are no markers.
    EXPECT_TRUE(mSettings->SetCurrentTimeMarker(-1, &status));
    EXPECT_FALSE(mSettings->SetCurrentTimeMarker(0, &status));
    EXPECT_EQ(status.GetCode(), FbxStatus::eIndexOutOfRange);
    mSettings->AddTimeMarker({"m", FbxTime(1), false});
    EXPECT_TRUE(mSettings->SetCurrentTimeMarker(0, &status));
    mSettings->RemoveAllTimeMarkers();
    // Removing the markers also resets the current one, which would otherwise point at marker 0
    // that no longer exists.
    EXPECT_EQ(mSettings->GetCurrentTimeMarker(), -1);
    EXPECT_FALSE(mSettings->TimeMarkers.GetChild().IsValid());
}

TEST_F(GlobalSettingsTest, CopiesTakeOverTheMarkersOnce) {
    for (const char* name : {"one", "two", "three"}) {
        mSettings->AddTimeMarker({name, FbxTime(7), false});
    }
    mSettings->SetCurrentTimeMarker(2);
    mSettings->SetAxisSystem(FbxAxisSystem::ModelerZUp);

    FbxGlobalSettings* copy = FbxGlobalSettings::Create(mManager, "copy");
    // This marker must vanish in the copy: the result is the source's three markers, not four.
    copy->AddTimeMarker({"gone", FbxTime(1), true});
    copy->Copy(*mSettings);
    // Besides Copy(), a new object made from a model and a reference clone are tried, as each
    // takes its own way to the same result. A count of 6 would mean that the markers were added
    // twice.
    FbxObject* reference =
        mManager->CreateNewObjectFromClassId(FbxGlobalSettings::ClassId, "reference", nullptr, mSettings);
    FbxObject* clone = mSettings->Clone(FbxObject::eReferenceClone);
    for (FbxGlobalSettings* other :
         {copy, static_cast<FbxGlobalSettings*>(reference), static_cast<FbxGlobalSettings*>(clone)}) {
        ASSERT_EQ(other->GetTimeMarkerCount(), 3);
        EXPECT_STREQ(other->GetTimeMarker(2).mName, "three");
        EXPECT_EQ(other->GetCurrentTimeMarker(), 2);
        EXPECT_EQ(other->GetAxisSystem(), FbxAxisSystem::ModelerZUp);
    }
    // The source never had a mode set, so its own getter follows the global one. The copy's
    // property, read directly, holds the resolved mode instead.
    EXPECT_EQ(copy->TimeMode.Get(), FbxTime::eFrames30);
}

TEST_F(GlobalSettingsTest, CopiesKeepACustomFrameRate) {
    mSettings->TimeMode.Set(FbxTime::eCustom);
    // Both the mode and the rate have to be copied, since the rate shows only while the mode is
    // eCustom.
    mSettings->SetCustomFrameRate(12.5);
    FbxGlobalSettings* copy = FbxGlobalSettings::Create(mManager, "copy");
    copy->Copy(*mSettings);
    EXPECT_EQ(copy->GetTimeMode(), FbxTime::eCustom);
    EXPECT_EQ(copy->GetCustomFrameRate(), 12.5);
}

}  // namespace
}  // namespace fbxsdk
