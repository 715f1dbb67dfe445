// The camera of a stereoscopic rig: it links a left and a right camera and derives both eyes' film offsets
// and matrices from its own parameters. The links are connections; nothing is owned. One thread at a time.
#pragma once

#include "fbxsdk/base/fbxamatrix.h"
#include "fbxsdk/nodes/fbxcamera.h"

namespace fbxsdk {

class FbxCameraStereo : public FbxCamera {
    FBX_OBJECT(FbxCameraStereo, FbxCamera);

public:
    enum EStereoType : int { eNone = 0, eConverged = 1, eOffAxis = 2, eParallel = 3 };

    // Every property back to its default.
    void Reset();
    FbxStringList GetTypeFlags() const override { return {"CameraStereo"}; }
    EType GetAttributeType() const override { return eCameraStereo; }

    // The linked cameras, or null.
    FbxCamera* GetLeftCamera() const;
    FbxCamera* GetRightCamera() const;
    // Links the camera; null clears the link. False when the change is refused.
    bool SetLeftCamera(FbxCamera* camera);
    bool SetRightCamera(FbxCamera* camera);
    // Lets the lens, clipping planes and film size of both eyes follow this camera; false unless both are
    // linked.
    bool ConnectProperties();

    // The film offset that an eye needs, in inches; 0 without that eye. Nothing is written.
    double ReevaluateLeftCameraFilmOffsetX() const;
    double ReevaluateRightCameraFilmOffsetX() const;
    FbxAMatrix GetLeftCameraLocalMatrix() const;
    FbxAMatrix GetRightCameraLocalMatrix() const;
    // At time 0; the identity when the camera has no node.
    FbxAMatrix GetLeftCameraGlobalMatrix() const;
    FbxAMatrix GetRightCameraGlobalMatrix() const;

    FbxPropertyT<EStereoType> Stereo;
    FbxPropertyT<double> InteraxialSeparation;  // scene units
    FbxPropertyT<double> ZeroParallax;          // scene units
    FbxPropertyT<double> ToeInAdjust;           // degrees
    FbxPropertyT<double> FilmOffsetRightCam;    // inches
    FbxPropertyT<double> FilmOffsetLeftCam;     // inches
    FbxPropertyT<FbxObject*> RightCamera;
    FbxPropertyT<FbxObject*> LeftCamera;
    FbxPropertyT<FbxString> PrecompFileName;
    FbxPropertyT<FbxString> RelativePrecompFileName;

protected:
    void ConstructProperties(bool forceSet) override;

private:
    // The side is 1 for the left eye and -1 for the right one.
    double EvaluateFilmOffsetX(const FbxCamera* eye, double offset, int side) const;
    FbxAMatrix GetEyeLocalMatrix(int side) const;
};

}  // namespace fbxsdk
