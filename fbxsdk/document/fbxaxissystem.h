// The orientation of a coordinate frame: which signed axis points up, which to the front and which is the
// third (coordinate) axis; together they fix the handedness. A value; the predefined systems exist before any
// static initialiser runs.
#pragma once

#include "fbxsdk/base/fwd.h"

namespace fbxsdk {

class FbxAxisSystem {
public:
    // The negated code means the negative direction.
    enum EUpVector : int { eXAxis = 1, eYAxis = 2, eZAxis = 3 };
    // Which of the two axes that aren't up points to the front: the first in the order X, Y, Z, or the
    // second. The negated code means the negative direction.
    enum EFrontVector : int { eParityEven = 1, eParityOdd = 2 };
    enum ECoordSystem : int { eRightHanded = 0, eLeftHanded = 1 };
    enum EPreDefinedAxisSystem : int {
        eModelerZUp = 0,
        eModelerYUp = 1,
        eDrafterZUp = 2,
        eMotionYUp = 3,
        eOpenGL = 4,
        eDirectX = 5,
        eLightwave = 6
    };

    static const FbxAxisSystem ModelerZUp;
    static const FbxAxisSystem ModelerYUp;
    static const FbxAxisSystem DrafterZUp;
    static const FbxAxisSystem MotionYUp;
    static const FbxAxisSystem OpenGL;
    static const FbxAxisSystem DirectX;
    static const FbxAxisSystem Lightwave;

    // MotionYUp: Y up, Z to the front, right-handed.
    constexpr FbxAxisSystem() = default;
    FbxAxisSystem(EUpVector up, EFrontVector front, ECoordSystem coordSystem);
    // MotionYUp for an unknown code.
    FbxAxisSystem(EPreDefinedAxisSystem system);
    constexpr FbxAxisSystem(const FbxAxisSystem&) = default;
    constexpr FbxAxisSystem& operator=(const FbxAxisSystem&) = default;
    constexpr virtual ~FbxAxisSystem() {}

    bool operator==(const FbxAxisSystem& other) const;
    bool operator!=(const FbxAxisSystem& other) const { return !(*this == other); }

    // The code of the axis, always positive; its direction (+1 or -1) goes to the sign.
    EUpVector GetUpVector(int& sign) const;
    EFrontVector GetFrontVector(int& sign) const;
    ECoordSystem GetCoorSystem() const;
    // The signed unit vectors of the coordinate, up and front axis as rows 0 to 2.
    void GetMatrix(FbxAMatrix& matrix) const;

    // Makes this the scene's system. The node below the root that holds the scene's conversion (see
    // FbxRootNodeUtility) turns everything under it; with another node, or null, nothing happens.
    void ConvertScene(FbxScene* scene, FbxNode* conversionNode) const;
    // Turns the children from the source system to this one, keys included. Poses and the matrices of
    // clusters stay in the old axes, and still fit each other. Nothing changes when a system names an axis
    // twice, or when a child can't be turned: a node with rotation keys and another order while
    // RotationActive is off. FbxRootNodeUtility::InsertFbxRoot can turn that one, too.
    void ConvertChildren(FbxNode* node, const FbxAxisSystem& source) const;
    // Turns the limits of the node's translation.
    static void AdjustLimits(FbxNode* node, const FbxAMatrix& conversion);

    // Reads a text of three letters, the coordinate, up and front axis ("Xyz"); a capital is the negative
    // direction. False, with the system unchanged, when the text doesn't name three different axes.
    static bool ParseAxisSystem(const char* text, FbxAxisSystem& system);

private:
    // Keeps the raw pairs in its properties and takes equal ones from files.
    friend class FbxGlobalSettings;

    struct AxisDef {
        int mAxis;  // 0 X, 1 Y, 2 Z
        int mSign;  // +1 or -1
        constexpr bool operator==(const AxisDef&) const = default;
    };

    constexpr FbxAxisSystem(AxisDef up, AxisDef front, AxisDef coord)
        : mUpVector(up), mFrontVector(front), mCoorSystem(coord) {}
    // The sign of the coordinate axis that gives the frame this handedness (+1 right, -1 left), and the other
    // way round; 0 when a sign is neither +1 nor -1.
    static int CoordSign(const AxisDef& up, const AxisDef& front, int handedness);

    AxisDef mUpVector = {1, 1};
    AxisDef mFrontVector = {2, 1};
    AxisDef mCoorSystem = {0, 1};
};

inline constexpr FbxAxisSystem FbxAxisSystem::ModelerZUp(AxisDef{2, 1}, AxisDef{1, -1}, AxisDef{0, 1});
inline constexpr FbxAxisSystem FbxAxisSystem::ModelerYUp(AxisDef{1, 1}, AxisDef{2, 1}, AxisDef{0, 1});
inline constexpr FbxAxisSystem FbxAxisSystem::DrafterZUp(AxisDef{2, 1}, AxisDef{1, -1}, AxisDef{0, 1});
inline constexpr FbxAxisSystem FbxAxisSystem::MotionYUp(AxisDef{1, 1}, AxisDef{2, 1}, AxisDef{0, 1});
inline constexpr FbxAxisSystem FbxAxisSystem::OpenGL(AxisDef{1, 1}, AxisDef{2, 1}, AxisDef{0, 1});
inline constexpr FbxAxisSystem FbxAxisSystem::DirectX(AxisDef{1, 1}, AxisDef{2, 1}, AxisDef{0, -1});
inline constexpr FbxAxisSystem FbxAxisSystem::Lightwave(AxisDef{1, 1}, AxisDef{2, 1}, AxisDef{0, -1});

}  // namespace fbxsdk
