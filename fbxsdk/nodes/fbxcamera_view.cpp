// Where a camera is, what it sees, and how that lands on the screen.
#include <algorithm>
#include <cmath>

#include "fbxsdk/base/fbxangles.h"
#include "fbxsdk/nodes/fbxcamera.h"
#include "fbxsdk/nodes/fbxnode.h"

namespace fbxsdk {

namespace {

// An absolute bound, not scaled to the size of the scene. It serves for vector components as well
// as for a roll in degrees.
constexpr double kTolerance = 1e-6;
constexpr double kCentimetresPerInch = 2.54;

// Tests x, y and z only, so w has no say. A component that is no number makes the answer false.
bool IsNearZero(const FbxVector4& vector) {
    return std::abs(vector[0]) <= kTolerance && std::abs(vector[1]) <= kTolerance &&
           std::abs(vector[2]) <= kTolerance;
}

// Sets w to 0, since the difference of two points is a direction and must not pick up a
// translation.
FbxVector4 Direction(const FbxVector4& from, const FbxVector4& to) {
    return FbxVector4(to[0] - from[0], to[1] - from[1], to[2] - from[2], 0.0);
}

// 0 for what is no size in pixels.
int ToPixels(float size) {
    // 1.9 gives 1, while 0.5, a negative size or no number gives 0. The upper bound is 2 to the
    // power of 31, from where the cast to int would be undefined.
    return size >= 1.0f && size < 2147483648.0f ? static_cast<int>(size) : 0;
}

FbxVector4 Normalised(FbxVector4 vector) {
    vector.Normalize();
    return vector;
}

// The axes of a camera that looks along `direction`.
struct Frame {
    FbxVector4 direction;
    FbxVector4 up{0.0, 0.0, 0.0, 0.0};
    FbxVector4 side{0.0, 0.0, 0.0, 0.0};
};

// Turns the up side towards the up target, as far as the direction allows.
void AimUp(Frame& frame, const FbxVector4& towards) {
    const FbxVector4& d = frame.direction;
    // Removes from `towards` its part along the direction, which leaves the perpendicular rest.
    // For the direction (1, 0, 0) and towards (3, 4, 0) the dot product is 3, so (0, 4, 0) remains
    // and becomes (0, 1, 0).
    frame.up = towards - d * (towards.DotProduct(d) / d.DotProduct(d));
    // The up target lies on the line of sight and gives no hint, so Y stands in.
    if (IsNearZero(frame.up)) {
        frame.up[1] = 1.0;
    } else {
        frame.up.Normalize();
    }
    frame.side = Normalised(d.CrossProduct(frame.up));
}

// In degrees; 0 for what is no number.
double RollOf(const FbxCamera& camera, const FbxTime& time) {
    const double roll = camera.Roll.EvaluateValue(time);
    // A tiny roll becomes exactly 0, which lets EvaluateUpDirection compare with 0.0 and skip the
    // rotation.
    return std::abs(roll) > kTolerance ? roll : 0.0;
}

// With what a perspective divides by, which is below zero behind the camera.
FbxVector4 Project(const FbxMatrix& matrix, const FbxVector4& point) {
    // Points are row vectors: x, y and z weight the first three rows and the translation in row 3
    // is added once. There is no division, so w is still there for the caller to compare with.
    return matrix.GetRow(0) * point[0] + matrix.GetRow(1) * point[1] + matrix.GetRow(2) * point[2] +
           matrix.GetRow(3);
}

// Takes the node's own axes when the camera looks along the first of them.
bool TakeNodeAxes(Frame& frame, const FbxNode& node) {
    // Reads the rotation properties as they stand, not at a time, and leaves parents out.
    const FbxAMatrix rotation =
        FbxAMatrix::FromAngles(node.LclRotation.Get()) * FbxAMatrix::FromAngles(node.PostRotation.Get());
    // On a mismatch the frame is left untouched, so the caller can go on to UpVector.
    if (!IsNearZero(Direction(rotation.GetRow(0), frame.direction))) return false;
    frame = {rotation.GetRow(0), rotation.GetRow(1), rotation.GetRow(2)};
    return true;
}

}  // namespace

FbxVector4 FbxCamera::EvaluatePosition(const FbxTime& time) const {
    FbxNode* node = GetNode();
    // With a node its global translation wins and the Position property is not read.
    return node ? node->EvaluateGlobalTransform(time).GetT() : FbxVector4(Position.Get());
}

FbxVector4 FbxCamera::EvaluateLookAtPosition(const FbxTime& time) const {
    // The order of preference is the node's target, then a point one unit along the node's X axis
    // if its rotation has a curve node, then the InterestPosition property. A node whose rotation
    // has no curve node therefore still uses the property.
    if (FbxNode* node = GetNode()) {
        if (FbxNode* target = node->GetTarget()) return target->EvaluateGlobalTransform(time).GetT();
        if (node->LclRotation.GetCurveNode()) {
            return node->EvaluateGlobalTransform(time).MultT(FbxVector4(1.0, 0.0, 0.0));
        }
    }
    return FbxVector4(InterestPosition.Get());
}

// Picks an up vector from the up target, else the node's own axes, else UpVector, then aligns it
// with the previous answer and applies the roll. That previous answer is kept in mLastUp, which
// changes although the method is const, so results depend on earlier calls.
FbxVector4 FbxCamera::EvaluateUpDirection(const FbxVector4& position, const FbxVector4& lookAt,
                                          const FbxTime& time) const {
    const double roll = RollOf(*this, time);
    Frame frame{Direction(lookAt, position)};
    if (IsNearZero(frame.direction)) {
        frame.direction[0] = 1.0;
    } else {
        frame.direction.Normalize();
    }

    const FbxNode* node = GetNode();
    if (FbxNode* target = node ? node->GetTargetUp() : nullptr) {
        AimUp(frame, Direction(position, target->EvaluateGlobalTransform(time).GetT()));
    } else if (!node || !TakeNodeAxes(frame, *node)) {
        frame.side = Normalised(frame.direction.CrossProduct(UpVector.Get()));
        // UpVector is parallel to the direction and their cross product vanishes. With direction
        // and UpVector both (0, 1, 0) and a last up of (1, 0, 0), the side becomes (0, 0, -1) and
        // the up vector (1, 0, 0) again.
        if (frame.side.Length() < kTolerance) frame.side = frame.direction.CrossProduct(mLastUp);
        frame.up = Normalised(frame.side.CrossProduct(frame.direction));
    }

    // Successive answers stay on one side; the roll comes after that.
    const double w = frame.up[3];
    if (frame.up.DotProduct(mLastUp) < 0.0) {
        frame.up = -frame.up;
        frame.side = -frame.side;
        frame.up[3] = w;
    }
    // Stored before the roll. With a roll of 180 degrees the rolled vector would make the next
    // call flip, and answers would alternate.
    mLastUp = frame.up;
    if (roll != 0.0) {
        const double angle = roll * kToRadians;
        // Rotates up towards side about the line of sight; at 90 degrees up becomes side.
        frame.up = frame.up * std::cos(angle) + frame.side * std::sin(angle);
        frame.up[3] = w;
    }
    return frame.up;
}

// Unusable settings give a default-constructed matrix, which ComputeWorldToScreen recognises as
// failure.
FbxMatrix FbxCamera::ComputeProjectionMatrix(int width, int height, bool vertical) const {
    FbxMatrix result;
    const double filmWidth = FilmWidth.Get();
    const double filmHeight = FilmHeight.Get();
    const double nearPlane = NearPlane.Get();
    const double farPlane = FarPlane.Get();
    // Phrased as what must hold, so a value that is no number also counts as unusable.
    const bool isUsable = nearPlane <= farPlane && filmHeight > 0.0 && nearPlane > 0.0 && width >= 1 &&
                          height >= 1 && filmWidth > 0.0;
    if (!isUsable) return result;

    const double w = width;
    const double h = height;
    const double depth = nearPlane - farPlane;
    const EProjectionType type = CameraProjectionType.Get();
    double zoom = 1.0;
    if (type == ePerspective) {
        const double focalLength = FocalLength.Get();
        if (!(focalLength > 0.0)) return result;
        // The focal length in pixels: film width goes from inches and focal length from
        // millimetres to centimetres. With 1920 pixels, a film 1 inch wide and a 25.4 mm lens it
        // is 1920. For a height of 1080 and `vertical` set, the scale is then about 3.56 for y and
        // 2 for x.
        const double focalPixels = w / (filmWidth * kCentimetresPerInch) * (focalLength * 0.1);
        const double halfAngle = std::atan((vertical ? h : w) / (focalPixels + focalPixels));
        const double scale = 1.0 / std::tan(halfAngle);
        result.Set(0, 0, scale / (w / h));
        result.Set(1, 1, scale);
        // Maps the near plane to depth -1 and the far plane to 1. For planes at 1 and 3 the terms
        // are -2 and -3: z = -1 gives -1 over w = 1, and z = -3 gives 3 over w = 3.
        result.Set(2, 2, (nearPlane + farPlane) / depth);
        result.Set(2, 3, -1.0);
        result.Set(3, 2, (farPlane + farPlane) * nearPlane / depth);
        result.Set(3, 3, 0.0);
    } else if (type == eOrthogonal) {
        zoom = OrthoZoom.Get();
        result.Set(0, 0, 2.0 / (w * zoom));
        result.Set(1, 1, 2.0 / (h * zoom));
        // Depth runs from 0 at the near plane to 1 at the far plane here, unlike the perspective
        // case.
        result.Set(2, 2, 1.0 / depth);
        result.Set(3, 2, nearPlane / depth);
    }

    const double offsetX = FilmOffsetX.Get();
    const double offsetY = FilmOffsetY.Get();
    if (offsetX == 0.0 || offsetY == 0.0) return result;
    FbxAMatrix shift;
    // Film offsets are in inches and the screen is 2 units wide, hence the factor 2 over the film
    // size: 0.1 on a film 1 inch wide shifts by -0.2. The zoom is still 1 for a perspective.
    shift.SetTOnly(FbxVector4(-2.0 * offsetX * zoom / filmWidth, -2.0 * offsetY * zoom / filmHeight, 0.0));
    return FbxMatrix(shift) * result;
}

FbxMatrix FbxCamera::ComputeWorldToScreen(int width, int height, const FbxAMatrix& worldToCamera) const {
    const FbxMatrix projection = ComputeProjectionMatrix(width, height);
    // Passes the failure on unchanged; multiplied by the other matrices it could no longer be
    // recognised.
    if (projection == FbxMatrix()) return projection;
    // The projection looks along Z, the camera along X.
    const FbxAMatrix turn = FbxAMatrix::FromAngles(FbxVector4(0.0, 90.0, 0.0));
    // Applied from right to left: into camera space, then the turn that brings X onto -Z, then the
    // projection.
    return projection * FbxMatrix(turn) * FbxMatrix(worldToCamera);
}

FbxAMatrix FbxCamera::EvaluateWorldToCamera(const FbxTime& time) const {
    if (FbxNode* node = GetNode()) {
        // Multiplied on the right, so the roll turns about the camera's own X axis, its line of
        // sight.
        const FbxAMatrix roll = FbxAMatrix::FromAngles(FbxVector4(-RollOf(*this, time), 0.0, 0.0));
        return (node->EvaluateGlobalTransform(time, FbxNode::eSourcePivot, true) * roll).Inverse();
    }
    const FbxVector4 position = EvaluatePosition(time);
    const FbxVector4 lookAt = EvaluateLookAtPosition(time);
    FbxVector4 direction = Direction(position, lookAt);
    // Position and look-at point coincide, so the camera is taken to look along X.
    if (IsNearZero(direction)) direction[0] = 1.0;
    direction.Normalize();
    const FbxVector4 up = EvaluateUpDirection(position, lookAt, time);
    const FbxVector4 rows[] = {direction, up, direction.CrossProduct(up)};
    FbxAMatrix cameraToWorld;
    // The rows are the camera's axes, line of sight first. Their w is forced to 0 so that the
    // matrix stays affine; the roll is already in `up`.
    for (int i = 0; i < 3; ++i)
        cameraToWorld.SetRow(i, FbxVector4(rows[i][0], rows[i][1], rows[i][2], 0.0));
    cameraToWorld.SetTOnly(position);
    return cameraToWorld.Inverse();
}

FbxVector4 FbxCamera::ComputeScreenToWorld(float x, float y, float width, float height,
                                           const FbxTime& time) const {
    const FbxMatrix screenToWorld =
        ComputeWorldToScreen(ToPixels(width), ToPixels(height), EvaluateWorldToCamera(time)).Inverse();
    // Pixels count from the top left with y downwards, the screen runs from -1 to 1 with y
    // upwards. In a 200 by 100 view, (50, 25) becomes (-0.5, 0.5).
    const double screenX = 2.0 * x / width - 1.0;
    const double screenY = 1.0 - 2.0 * y / height;
    // Two depths under the same pixel give two points on its line of sight; their difference is a
    // direction, not a position.
    const FbxVector4 nearPoint = screenToWorld.MultNormalize(FbxVector4(screenX, screenY, -1.0));
    const FbxVector4 farPoint = screenToWorld.MultNormalize(FbxVector4(screenX, screenY, 1.0));
    return Normalised(nearPoint - farPoint);
}

bool FbxCamera::IsBoundingBoxInView(const FbxMatrix& worldToScreen, const FbxMatrix& worldToCamera,
                                    const FbxVector4 corners[8]) const {
    const double nearPlane = NearPlane.Get();
    const double farPlane = FarPlane.Get();
    const auto any = [corners](const FbxMatrix& matrix, auto lies) {
        return std::any_of(corners, corners + 8,
                           [&](const FbxVector4& corner) { return lies(Project(matrix, corner)); });
    };
    // Each of the six planes needs at least one corner on its inner side, not the same corner each
    // time. A box is rejected only when all eight corners are beyond one plane, so one near a
    // corner of the view may pass unseen. Comparing with w instead of dividing matters behind the
    // camera: x = 1 with w = -2 would divide to -0.5 and look inside.
    return any(worldToCamera, [=](const FbxVector4& c) { return c[0] >= nearPlane; }) &&
           any(worldToCamera, [=](const FbxVector4& c) { return c[0] <= farPlane; }) &&
           any(worldToScreen, [](const FbxVector4& s) { return s[0] > -s[3]; }) &&
           any(worldToScreen, [](const FbxVector4& s) { return s[0] < s[3]; }) &&
           any(worldToScreen, [](const FbxVector4& s) { return s[1] < s[3]; }) &&
           any(worldToScreen, [](const FbxVector4& s) { return s[1] > -s[3]; });
}

bool FbxCamera::IsPointInView(const FbxMatrix& worldToScreen, const FbxMatrix& worldToCamera,
                              const FbxVector4& point) const {
    // Depth is the X coordinate in camera space. It is checked first because the division by w
    // below could bring a point behind the camera back into the screen range.
    const double depth = worldToCamera.MultNormalize(point)[0];
    if (!(depth >= NearPlane.Get() && depth <= FarPlane.Get())) return false;
    const FbxVector4 screen = worldToScreen.MultNormalize(point);
    return std::abs(screen[0]) <= 1.0 && std::abs(screen[1]) <= 1.0;
}

}  // namespace fbxsdk
