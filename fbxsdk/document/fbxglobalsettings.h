// The settings of a whole scene: axes, unit, ambient colour, default camera, time mode, time span and time
// markers. All live in properties, so that they travel through files. A scene makes one as its member
// "GlobalSettings". One thread at a time.
#pragma once

#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/base/fbxtime.h"
#include "fbxsdk/document/fbxaxissystem.h"
#include "fbxsdk/objects/fbxcolor.h"
#include "fbxsdk/objects/fbxobject.h"
#include "fbxsdk/objects/fbxpropertyt.h"
#include "fbxsdk/objects/fbxsystemunit.h"

namespace fbxsdk {

class FbxGlobalSettings : public FbxObject {
    FBX_OBJECT(FbxGlobalSettings, FbxObject);

public:
    enum ESnapOnFrameMode : int { eNoSnap = 0, eSnapOnFrame = 1, ePlayOnFrame = 2, eSnapAndPlayOnFrame = 3 };

    struct TimeMarker {
        FbxString mName;
        FbxTime mTime{0};
        bool mLoop = false;
    };

    FbxPropertyT<int> UpAxis;
    FbxPropertyT<int> UpAxisSign;
    FbxPropertyT<int> FrontAxis;
    FbxPropertyT<int> FrontAxisSign;
    FbxPropertyT<int> CoordAxis;
    FbxPropertyT<int> CoordAxisSign;
    FbxPropertyT<int> OriginalUpAxis;
    FbxPropertyT<int> OriginalUpAxisSign;
    FbxPropertyT<double> UnitScaleFactor;
    FbxPropertyT<double> OriginalUnitScaleFactor;
    FbxPropertyT<FbxDouble3> AmbientColor;
    FbxPropertyT<FbxString> DefaultCamera;
    FbxPropertyT<FbxTime::EMode> TimeMode;
    FbxPropertyT<FbxTime::EProtocol> TimeProtocol;
    FbxPropertyT<ESnapOnFrameMode> SnapOnFrameMode;
    FbxPropertyT<FbxTime> TimeSpanStart;
    FbxPropertyT<FbxTime> TimeSpanStop;
    FbxPropertyT<double> CustomFrameRate;
    // One text child for each time marker.
    FbxProperty TimeMarkers;
    FbxPropertyT<int> CurrentTimeMarker;

    void SetAxisSystem(const FbxAxisSystem& axisSystem);
    // The properties decide; an axis out of range reads as X.
    FbxAxisSystem GetAxisSystem() const;
    void SetOriginalUpAxis(const FbxAxisSystem& axisSystem);
    // 0 X, 1 Y, 2 Z; -1 when not set.
    int GetOriginalUpAxis() const;

    // Only the scale factor is kept; a unit that is read back has the multiplier 1.
    void SetSystemUnit(const FbxSystemUnit& unit);
    FbxSystemUnit GetSystemUnit() const;
    void SetOriginalSystemUnit(const FbxSystemUnit& unit);
    FbxSystemUnit GetOriginalSystemUnit() const;

    void SetAmbientColor(const FbxColor& color);
    FbxColor GetAmbientColor() const;

    // False for a null name.
    bool SetDefaultCamera(const char* name);
    FbxString GetDefaultCamera() const;

    void SetTimeMode(FbxTime::EMode mode);
    // The default mode reads as the process-wide one, or as 30 frames per second.
    FbxTime::EMode GetTimeMode() const;
    void SetTimeProtocol(FbxTime::EProtocol protocol);
    // The default protocol reads as the process-wide one, or as the frame count.
    FbxTime::EProtocol GetTimeProtocol() const;
    void SetSnapOnFrameMode(ESnapOnFrameMode mode);
    ESnapOnFrameMode GetSnapOnFrameMode() const;
    void SetCustomFrameRate(double frameRate);
    // -1 unless the time mode is the custom one.
    double GetCustomFrameRate() const;
    void SetTimelineDefaultTimeSpan(const FbxTimeSpan& timeSpan);
    void GetTimelineDefaultTimeSpan(FbxTimeSpan& timeSpan) const;

    int GetTimeMarkerCount() const;
    // Appends the marker.
    void AddTimeMarker(const TimeMarker& marker, FbxStatus* status = nullptr);
    void ReplaceTimeMarker(int index, const TimeMarker& marker, FbxStatus* status = nullptr);
    // An empty marker when there is none at the index or its text can't be read.
    TimeMarker GetTimeMarker(int index, FbxStatus* status = nullptr) const;
    // -1 for no current marker.
    bool SetCurrentTimeMarker(int index, FbxStatus* status = nullptr);
    int GetCurrentTimeMarker() const;
    void RemoveAllTimeMarkers();

    FbxObject& Copy(const FbxObject& other) override;

    bool PropertyNotify(EPropertyNotifyType type, FbxProperty& property) override;

protected:
    void Construct(const FbxObject* from) override;
    void ConstructProperties(bool forceSet) override;

private:
    void Init();
    void AxisSystemToProperties(const FbxAxisSystem& axisSystem);
    FbxAxisSystem PropertiesToAxisSystem() const;
    void AddSetTimeMarker(int index, const TimeMarker& marker, FbxStatus* status, bool append);
    // Writes the marker with that number, which is made when asked and missing; false without one.
    bool StoreTimeMarker(int index, const TimeMarker& marker, bool create);
    void TakeTimeMarkers(const FbxGlobalSettings& source);

    // 0 while the markers have not been counted.
    mutable int mTimeMarkerCount = 0;
};

}  // namespace fbxsdk
