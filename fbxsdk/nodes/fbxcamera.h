// The attribute that makes a node a camera: lens, film back, output format, clipping planes, projection and
// the display options of a viewer, all of them properties. The camera looks along the positive X axis of its
// node.
//
// Film sizes and offsets are in inches, focal lengths in millimetres, angles in degrees, positions and
// distances in scene units. One thread at a time; evaluating the up direction changes the camera.
#pragma once

#include "fbxsdk/base/fbxmatrix.h"
#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/base/fbxtime.h"
#include "fbxsdk/base/fbxvector4.h"
#include "fbxsdk/nodes/fbxnodeattribute.h"

namespace fbxsdk {

class FbxCamera : public FbxNodeAttribute {
    FBX_OBJECT(FbxCamera, FbxNodeAttribute);

public:
    // How the aspect width and height are meant.
    enum EAspectRatioMode : int {
        eWindowSize = 0,       // not used
        eFixedRatio = 1,       // the height is 1, the width is the ratio
        eFixedResolution = 2,  // both in pixels
        eFixedWidth = 3,       // the width in pixels, the height relative to it
        eFixedHeight = 4       // the height in pixels, the width relative to it
    };
    enum EApertureFormat : int {
        eCustomAperture = 0,
        e16mmTheatrical,
        eSuper16mm,
        e35mmAcademy,
        e35mmTVProjection,
        e35mmFullAperture,
        e35mm185Projection,
        e35mmAnamorphic,
        e70mmProjection,
        eVistaVision,
        eDynaVision,
        eIMax
    };
    enum EFilmRollOrder : int { eRotateTranslate = 0, eTranslateRotate = 1 };
    // Which film size the field of view spans.
    enum EApertureMode : int { eHorizontalAndVertical = 0, eHorizontal = 1, eVertical = 2, eFocalLength = 3 };
    enum EGateFit : int { eNoFit = 0, eVerticalFit, eHorizontalFit, eFillFit, eOverscanFit, eStretchFit };
    enum EFormat : int {
        eCustomFormat = 0,
        eD1NTSC,
        eNTSC,
        ePAL,
        eD1PAL,
        eHD,
        e640x480,
        e320x200,
        e320x240,
        e128x128,
        eFullScreen
    };
    enum EFrontBackPlaneDisplayMode : int { ePlanesDisabled = 0, ePlanesAlways = 1, ePlanesWhenMedia = 2 };
    enum EFrontBackPlaneDistanceMode : int { eRelativeToInterest = 0, eAbsoluteFromCamera = 1 };
    enum ESafeAreaStyle : int { eSafeAreaRound = 0, eSafeAreaSquare = 1 };
    enum EProjectionType : int { ePerspective = 0, eOrthogonal = 1 };
    enum EFocusDistanceSource : int { eFocusCameraInterest = 0, eFocusSpecificDistance = 1 };
    enum EAntialiasingMethod : int { eAntialiasingCameraInterest = 0, eAntialiasingSpecificDistance = 1 };
    enum ESamplingType : int { eSamplingUniform = 0, eSamplingStochastic = 1 };

    // Every property back to its default; the names of the plates stay.
    void Reset();
    // Takes over name, values and the names of the background, not those of the foreground.
    FbxObject& Copy(const FbxObject& source) override;
    FbxStringList GetTypeFlags() const override { return {"Camera"}; }
    EType GetAttributeType() const override { return eCamera; }

    // ---- Output format and aspect

    // Applies a preset, expressed in the present aspect ratio mode; any other value only selects the custom
    // format.
    void SetFormat(EFormat format);
    EFormat GetFormat() const;
    // Writes mode, width and height (kept above 0) and selects the custom format.
    void SetAspect(EAspectRatioMode mode, double width, double height);
    EAspectRatioMode GetAspectRatioMode() const;
    // Clamps to the property's limits; a change selects the custom format.
    void SetPixelRatio(double ratio);
    double GetPixelRatio() const;
    // The pixel aspect that makes an image of that size fill a screen of that ratio.
    double ComputePixelRatio(unsigned int width, unsigned int height,
                             double screenRatio = 1.3333333333) const;

    // ---- Clipping planes: each setter keeps the near plane from lying behind the far one

    void SetNearPlane(double distance);
    double GetNearPlane() const;
    void SetFarPlane(double distance);
    double GetFarPlane() const;

    // ---- Film back and lens

    // Applies a preset; any other value only selects the custom aperture.
    void SetApertureFormat(EApertureFormat format);
    EApertureFormat GetApertureFormat() const;
    void SetApertureMode(EApertureMode mode);
    EApertureMode GetApertureMode() const;
    // A change of one of these selects the custom aperture.
    void SetApertureWidth(double inches);
    double GetApertureWidth() const;
    void SetApertureHeight(double inches);
    double GetApertureHeight() const;
    void SetSqueezeRatio(double ratio);
    double GetSqueezeRatio() const;
    // The focal length that gives the angle of view on this film back, and the reverse; neither is stored.
    double ComputeFocalLength(double angleOfView) const;
    double ComputeFieldOfView(double focalLength) const;

    // ---- Names of the plates: null when empty

    void SetBackgroundFileName(const char* name) { mBackgroundFileName = name; }
    const char* GetBackgroundFileName() const;
    void SetBackgroundMediaName(const char* name) { mBackgroundMediaName = name; }
    const char* GetBackgroundMediaName() const;
    void SetForegroundFileName(const char* name) { mForegroundFileName = name; }
    const char* GetForegroundFileName() const;
    // Null leaves the plate without texture.
    void SetForegroundTexture(FbxTexture* texture);
    FbxTexture* GetForegroundTexture() const;
    void SetForegroundMediaName(const char* name) { mForegroundMediaName = name; }
    const char* GetForegroundMediaName() const;

    // ---- Display options of a viewer: plain values

    void SetShowFrontPlate(bool on);
    bool GetShowFrontPlate() const;
    void SetViewFrustumFrontPlaneMode(EFrontBackPlaneDisplayMode mode);
    EFrontBackPlaneDisplayMode GetViewFrustumFrontPlaneMode() const;
    void SetFrontPlaneDistance(double distance);
    double GetFrontPlaneDistance() const;
    void SetFrontPlaneDistanceMode(EFrontBackPlaneDistanceMode mode);
    EFrontBackPlaneDistanceMode GetFrontPlaneDistanceMode() const;
    void SetForegroundOpacity(double opacity);
    double GetForegroundOpacity() const;
    void SetBackgroundAlphaTreshold(double value);
    double GetBackgroundAlphaTreshold() const;
    void SetBackPlaneDistanceMode(EFrontBackPlaneDistanceMode mode);
    EFrontBackPlaneDistanceMode GetBackPlaneDistanceMode() const;
    void SetViewCameraInterest(bool on);
    bool GetViewCameraInterest() const;
    void SetBackPlateFitImage(bool on);
    bool GetBackPlateFitImage() const;
    void SetBackPlateCrop(bool on);
    bool GetBackPlateCrop() const;
    void SetBackPlateCenter(bool on);
    bool GetBackPlateCenter() const;
    void SetBackPlateKeepRatio(bool on);
    bool GetBackPlateKeepRatio() const;
    void SetFrontPlateFitImage(bool on);
    bool GetFrontPlateFitImage() const;
    void SetFrontPlateCrop(bool on);
    bool GetFrontPlateCrop() const;
    void SetFrontPlateCenter(bool on);
    bool GetFrontPlateCenter() const;
    void SetFrontPlateKeepRatio(bool on);
    bool GetFrontPlateKeepRatio() const;
    void SetViewNearFarPlanes(bool on);
    bool GetViewNearFarPlanes() const;
    void SetViewFrustumBackPlaneMode(EFrontBackPlaneDisplayMode mode);
    EFrontBackPlaneDisplayMode GetViewFrustumBackPlaneMode() const;

    // ---- Evaluation

    FbxVector4 EvaluatePosition(const FbxTime& time = FbxTime(FbxTime::kInfinite)) const;
    FbxVector4 EvaluateLookAtPosition(const FbxTime& time = FbxTime(FbxTime::kInfinite)) const;
    // The up side of a camera at `position` that looks at `lookAt`, on the side of the previous answer but
    // for the roll.
    FbxVector4 EvaluateUpDirection(const FbxVector4& position, const FbxVector4& lookAt,
                                   const FbxTime& time = FbxTime(FbxTime::kInfinite)) const;
    // For an output of that size in pixels; the identity when sizes, planes or lens make no projection.
    FbxMatrix ComputeProjectionMatrix(int width, int height, bool vertical = true) const;
    FbxMatrix ComputeWorldToScreen(int width, int height, const FbxAMatrix& worldToCamera) const;
    // The unit direction from the far end of the ray through a point of the screen, in pixels from its upper
    // left corner, towards its near end. The node decides where the camera looks, if it has one.
    FbxVector4 ComputeScreenToWorld(float x, float y, float width, float height,
                                    const FbxTime& time = FbxTime(FbxTime::kInfinite)) const;
    // False only when all eight corners lie beyond one side of the view.
    bool IsBoundingBoxInView(const FbxMatrix& worldToScreen, const FbxMatrix& worldToCamera,
                             const FbxVector4 corners[8]) const;
    bool IsPointInView(const FbxMatrix& worldToScreen, const FbxMatrix& worldToCamera,
                       const FbxVector4& point) const;

    // ---- Properties, in the order in which they are declared

    FbxPropertyT<FbxDouble3> Position;
    FbxPropertyT<FbxDouble3> UpVector;
    FbxPropertyT<FbxDouble3> InterestPosition;
    FbxPropertyT<double> Roll;
    FbxPropertyT<double> OpticalCenterX;
    FbxPropertyT<double> OpticalCenterY;
    FbxPropertyT<FbxDouble3> BackgroundColor;
    FbxPropertyT<double> TurnTable;
    FbxPropertyT<bool> DisplayTurnTableIcon;
    FbxPropertyT<bool> UseMotionBlur;
    FbxPropertyT<bool> UseRealTimeMotionBlur;
    FbxPropertyT<double> MotionBlurIntensity;
    FbxPropertyT<EAspectRatioMode> AspectRatioMode;
    FbxPropertyT<double> AspectWidth;
    FbxPropertyT<double> AspectHeight;
    FbxPropertyT<double> PixelAspectRatio;
    FbxPropertyT<double> FilmOffsetX;
    FbxPropertyT<double> FilmOffsetY;
    FbxPropertyT<double> FilmWidth;
    FbxPropertyT<double> FilmHeight;
    FbxPropertyT<double> FilmAspectRatio;
    FbxPropertyT<double> FilmSqueezeRatio;
    FbxPropertyT<EApertureFormat> FilmFormatIndex;
    FbxPropertyT<double> PreScale;
    FbxPropertyT<double> FilmTranslateX;
    FbxPropertyT<double> FilmTranslateY;
    FbxPropertyT<double> FilmRollPivotX;
    FbxPropertyT<double> FilmRollPivotY;
    FbxPropertyT<double> FilmRollValue;
    FbxPropertyT<EFilmRollOrder> FilmRollOrder;
    FbxPropertyT<EApertureMode> ApertureMode;
    FbxPropertyT<EGateFit> GateFit;
    // The angles and the focal length don't follow each other: projections take the latter.
    FbxPropertyT<double> FieldOfView;
    FbxPropertyT<double> FieldOfViewX;
    FbxPropertyT<double> FieldOfViewY;
    FbxPropertyT<double> FocalLength;
    FbxPropertyT<EFormat> CameraFormat;
    FbxPropertyT<bool> UseFrameColor;
    FbxPropertyT<FbxDouble3> FrameColor;
    FbxPropertyT<bool> ShowName;
    FbxPropertyT<bool> ShowInfoOnMoving;
    FbxPropertyT<bool> ShowGrid;
    FbxPropertyT<bool> ShowOpticalCenter;
    FbxPropertyT<bool> ShowAzimut;
    FbxPropertyT<bool> ShowTimeCode;
    FbxPropertyT<bool> ShowAudio;
    FbxPropertyT<FbxDouble3> AudioColor;
    FbxPropertyT<double> NearPlane;
    FbxPropertyT<double> FarPlane;
    FbxPropertyT<bool> AutoComputeClipPanes;
    FbxPropertyT<bool> ViewCameraToLookAt;
    FbxPropertyT<bool> ViewFrustumNearFarPlane;
    FbxPropertyT<EFrontBackPlaneDisplayMode> ViewFrustumBackPlaneMode;
    FbxPropertyT<double> BackPlaneDistance;
    FbxPropertyT<EFrontBackPlaneDistanceMode> BackPlaneDistanceMode;
    FbxPropertyT<EFrontBackPlaneDisplayMode> ViewFrustumFrontPlaneMode;
    FbxPropertyT<double> FrontPlaneDistance;
    FbxPropertyT<EFrontBackPlaneDistanceMode> FrontPlaneDistanceMode;
    FbxPropertyT<bool> LockMode;
    FbxPropertyT<bool> LockInterestNavigation;
    FbxPropertyT<bool> BackPlateFitImage;
    FbxPropertyT<bool> BackPlateCrop;
    FbxPropertyT<bool> BackPlateCenter;
    FbxPropertyT<bool> BackPlateKeepRatio;
    FbxPropertyT<double> BackgroundAlphaTreshold;
    FbxPropertyT<bool> ShowBackplate;
    FbxPropertyT<double> BackPlaneOffsetX;
    FbxPropertyT<double> BackPlaneOffsetY;
    FbxPropertyT<double> BackPlaneRotation;
    FbxPropertyT<double> BackPlaneScaleX;
    FbxPropertyT<double> BackPlaneScaleY;
    FbxPropertyT<FbxObject*> BackgroundTexture;
    FbxPropertyT<bool> FrontPlateFitImage;
    FbxPropertyT<bool> FrontPlateCrop;
    FbxPropertyT<bool> FrontPlateCenter;
    FbxPropertyT<bool> FrontPlateKeepRatio;
    FbxPropertyT<double> ForegroundOpacity;
    FbxPropertyT<bool> ShowFrontplate;
    FbxPropertyT<double> FrontPlaneOffsetX;
    FbxPropertyT<double> FrontPlaneOffsetY;
    FbxPropertyT<double> FrontPlaneRotation;
    FbxPropertyT<double> FrontPlaneScaleX;
    FbxPropertyT<double> FrontPlaneScaleY;
    FbxPropertyT<FbxObject*> ForegroundTexture;
    FbxPropertyT<bool> DisplaySafeArea;
    FbxPropertyT<bool> DisplaySafeAreaOnRender;
    FbxPropertyT<ESafeAreaStyle> SafeAreaDisplayStyle;
    FbxPropertyT<double> SafeAreaAspectRatio;
    FbxPropertyT<bool> Use2DMagnifierZoom;
    FbxPropertyT<double> _2DMagnifierZoom;
    FbxPropertyT<double> _2DMagnifierX;
    FbxPropertyT<double> _2DMagnifierY;
    FbxPropertyT<EProjectionType> CameraProjectionType;
    FbxPropertyT<double> OrthoZoom;
    FbxPropertyT<bool> UseRealTimeDOFAndAA;
    FbxPropertyT<bool> UseDepthOfField;
    FbxPropertyT<EFocusDistanceSource> FocusSource;
    FbxPropertyT<double> FocusAngle;
    FbxPropertyT<double> FocusDistance;
    FbxPropertyT<bool> UseAntialiasing;
    FbxPropertyT<double> AntialiasingIntensity;
    FbxPropertyT<EAntialiasingMethod> AntialiasingMethod;
    FbxPropertyT<bool> UseAccumulationBuffer;
    FbxPropertyT<int> FrameSamplingCount;
    FbxPropertyT<ESamplingType> FrameSamplingType;

protected:
    void ConstructProperties(bool forceSet) override;

private:
    // The film size that the field of view spans, in millimetres.
    double GetApertureInMillimetres() const;
    void SetFilmValue(FbxPropertyT<double>& property, double value);
    // The camera looks along X.
    FbxAMatrix EvaluateWorldToCamera(const FbxTime& time) const;

    FbxString mBackgroundMediaName;
    FbxString mBackgroundFileName;
    FbxString mForegroundMediaName;
    FbxString mForegroundFileName;
    mutable FbxVector4 mLastUp{0.0, 0.0, 0.0, 0.0};  // before the roll
};

}  // namespace fbxsdk
