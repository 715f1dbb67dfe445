// The exported C functions and the state they share: one manager, one scene, one selection and the text of
// the last failure. Nothing here is guarded: one thread at a time.
#include "interface/Tarnweld.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <cstring>
#include <exception>
#include <iterator>
#include <limits>
#include <memory>
#include <string>
#include <string_view>
#include <utility>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvefilterconstantkeyreducer.h"
#include "fbxsdk/animation/fbxanimcurvefilterkeyreducer.h"
#include "fbxsdk/animation/fbxanimcurvefilterunroll.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/base/fbxangles.h"
#include "fbxsdk/base/fbximmortal.h"
#include "fbxsdk/base/fbxnumbers.h"
#include "fbxsdk/base/fbxrotationorder.h"
#include "fbxsdk/base/fbxscopeguard.h"
#include "fbxsdk/curves/kfcurve.h"
#include "fbxsdk/document/fbxdocumentinfo.h"
#include "fbxsdk/document/fbxglobalsettings.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/fbxexporter.h"
#include "fbxsdk/fileio/fbximporter.h"
#include "fbxsdk/fileio/fbxiopluginregistry.h"
#include "fbxsdk/fileio/fbxiosettings.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/nodes/fbxskeleton.h"
#include "fbxsdk/objects/fbxmanager.h"
#include "fbxsdk/objects/fbxweakptr.h"

using namespace fbxsdk;

namespace {

// Lets a host build, read, animate and write an FBX scene through plain functions that return
// true, or false with a text kept for the host. InitializeFbxSdk must come before the functions
// that touch the scene; it makes the manager, an empty scene and the first selection. The node
// functions then act on the selected node, and AddAnimationStack must supply a layer before keys
// can be set or reduced. Positions and rotations are mirrored and converted on their way in, and
// AddKeys fits keys into curves that a reduction may have thinned out before. DestroyFbxSdk ends
// the manager and clears the selection.
FbxManager* pSdkManager = nullptr;
struct HostState {
    // A success doesn't clear this text, so it tells about the latest failure and not about the
    // latest call.
    std::string mLastError;
    // An import or a removed stack can end any of these under us.
    FbxWeakPtr<FbxScene> mScene;
    FbxWeakPtr<FbxNode> mCurrentNode;
    FbxWeakPtr<FbxAnimStack> mAnimStack;
    FbxWeakPtr<FbxAnimLayer> mAnimLayer;
};
FbxImmortal<HostState> hostState;
// The names bind by position, so a member added to HostState or moved within it has to be followed
// here. Being at namespace scope, they can be used in the lambdas below without a capture.
auto& [lastError, pScene, pCurrentNode, pAnimStack, pAnimLayer] = *hostState;

// Returns false so that a check can end with "return Fail(...)" or "return call || Fail(...)". The
// text is copied, so it may belong to an object that is destroyed right after.
bool Fail(std::string_view message) {
    lastError = message;
    return false;
}

// Has to be called from inside a catch block, since the bare throw raises the current exception
// again. Anything that isn't a std::exception, and a copy of the text that itself throws, ends in
// the outer handler and leaves the text empty.
void StoreException() noexcept {
    try {
        try {
            throw;
        } catch (const std::exception& error) {
            lastError = error.what();
        }
    } catch (...) {
        lastError.clear();
    }
}

// Runs the body of an exported function; whatever it throws becomes a failure.
template <class Body>
bool Guarded(Body body) noexcept {
    // No exception may cross into the host through the C interface, and since the function is
    // noexcept one that got out would end the process.
    try {
        return body();
    } catch (...) {
        StoreException();
        return false;
    }
}

// Copies a text with its end; false, and nothing written, when it doesn't fit.
bool CopyText(std::string_view text, char* buffer, int capacity) {
    // The capacity counts the closing zero: a text of 4 characters needs 5. It is tested against 1
    // first because a negative number would turn into a huge one in the cast.
    if (capacity < 1 || text.size() >= static_cast<std::size_t>(capacity)) return false;
    std::memcpy(buffer, text.data(), text.size());
    buffer[text.size()] = '\0';
    buffer[capacity - 1] = '\0';
    return true;
}

// These objects are ended through Destroy and not with delete; as the deleter of Owned this also
// happens on an early return or an exception.
struct Destroyer {
    void operator()(FbxObject* object) const { object->Destroy(); }
};
template <class T>
using Owned = std::unique_ptr<T, Destroyer>;

// -- Values from the host --

// Files can't carry anything else.
bool AreFinite(const FbxDouble3& values) {
    return std::isfinite(values[0]) && std::isfinite(values[1]) && std::isfinite(values[2]);
}

bool SetVector(FbxPropertyT<FbxDouble3>& property, const FbxDouble3& values) {
    // Tested before the property is touched, so a refused value leaves the old one in place.
    if (!AreFinite(values)) return Fail("Value is not finite.");
    property.Set(values);
    return true;
}

// Mirrors X and converts host units into scene units. With a scale of 0.5 the point (2, 4, 6)
// becomes (-4, 8, 12). A scale that is zero, negative or not a number counts as 1, so there is no
// division by zero.
FbxDouble3 ScenePosition(float x, float y, float z, float scale) {
    const double unit = scale > 0.0f ? scale : 1.0;
    return FbxDouble3(-static_cast<double>(x) / unit, y / unit, z / unit);
}

// The angles, in radians, of the solution whose last-applied angle lies within half a turn above zero.
FbxVector4 MatrixToEuler(const double (&m)[3][3], int order) {
    // Here i, j and k are the axes in the order in which they are applied. The results are stored
    // by axis and not by that order.
    const auto& [i, j, k] = FbxEuler::AxisTable[order];
    const bool even = order % 2 == 0;
    // The matrix works on column vectors, so with the axes X, Y, Z it is Rz * Ry * Rx: its first
    // column gives the last angle, and its bottom row the sine and cosine of the middle one.
    double last = std::atan2(m[j][i], m[i][i]);
    double cosMiddle = std::sqrt(m[k][j] * m[k][j] + m[k][k] * m[k][k]);
    // Each rotation has two sets of angles. Moving the last angle by half a turn takes the other
    // set, and the cosine of the middle angle must change its sign along with it. With axes X, Y,
    // Z and an even order, -90 degrees about Z comes out as 90 about Z with half a turn each about
    // X and Y.
    if (even ? last < 0.0 : last > 0.0) {
        last += even ? M_PI : -M_PI;
        cosMiddle = -cosMiddle;
    }
    // The first angle is taken from what is left once the last one is undone. With the middle
    // angle at a quarter turn, m[k][j] and m[k][k] vanish and couldn't give it.
    const double s = std::sin(last);
    const double c = std::cos(last);
    // The odd orders run through the axes the other way round, which reverses the sense of each
    // angle.
    const double sign = even ? 1.0 : -1.0;
    FbxVector4 angles;
    angles[k] = sign * last;
    angles[j] = sign * std::atan2(-m[k][i], cosMiddle);
    angles[i] = sign * std::atan2(s * m[i][k] - c * m[j][k], c * m[j][j] - s * m[i][j]);
    return angles;
}

// The angles in degrees of a quaternion of length 1. Flipping takes it from the host's mirrored coordinate
// system into the scene's.
FbxVector4 QuaternionToEuler(double x, double y, double z, double w, FbxEuler::EOrder order, bool flip) {
    // These zeros are also the answer for an order that is neither the spheric one nor within the
    // table.
    FbxVector4 angles(0.0, 0.0, 0.0);
    if (order == FbxEuler::eSphericalXYZ) {
        angles = FbxQuaternion(x, y, z, w).DecomposeSphericalXYZ();
    } else if (order >= 0 && order < FbxEuler::AxisTableSize) {
        const double m[3][3] = {{1 - 2 * (y * y + z * z), 2 * (x * y - z * w), 2 * (x * z + y * w)},
                                {2 * (x * y + z * w), 1 - 2 * (x * x + z * z), 2 * (y * z - x * w)},
                                {2 * (x * z - y * w), 2 * (y * z + x * w), 1 - 2 * (x * x + y * y)}};
        angles = MatrixToEuler(m, order);
        for (int axis = 0; axis < 3; ++axis)
            angles[axis] *= kToDegrees;
    }
    // Mirroring X, as ScenePosition does, keeps a turn about X and reverses turns about Y and Z.
    // The two have to agree, or positions and rotations would end up in different systems.
    if (flip) {
        angles[1] = -angles[1];
        angles[2] = -angles[2];
    }
    return angles;
}

// Goes through a matrix because the rotation order is what knows how to combine the three angles.
// Pre- and post-rotation can then be taken out of a rotation by multiplying.
FbxQuaternion EulerToQuaternion(const FbxVector4& angles, FbxEuler::EOrder order) {
    FbxAMatrix rotation;
    FbxRotationOrder(order).V2M(rotation, angles);
    return rotation.GetQ();
}

// The order set on the source pivot, whether the scene applies it or not. The host is told this
// one, while angles are worked out with AppliedRotationOrderOf.
FbxEuler::EOrder RotationOrderOf(const FbxNode& node) {
    FbxEuler::EOrder order;
    node.GetRotationOrder(FbxNode::eSourcePivot, order);
    return order;
}

// The order in which the scene applies the node's rotation property: its own one can be switched off. The
// transform's answer leaves out the spheric one.
FbxEuler::EOrder AppliedRotationOrderOf(const FbxNode& node) {
    return node.GetTransform().UsesRotationSpace() ? RotationOrderOf(node) : FbxEuler::eEulerXYZ;
}

// -- Animation --

FbxAnimStack* FindStack(const char* name) {
    const FbxCriteria stacks = FbxCriteria::ObjectType(FbxAnimStack::ClassId);
    return static_cast<FbxAnimStack*>(pScene->RootProperty.FindSrcObject(stacks, name));
}

// The position in this list is the axis, so it also picks the value that goes into the curve of
// that name.
constexpr const char* kChannels[] = {"X", "Y", "Z"};

// With create false a channel without a curve gives null, and the caller has to expect that.
FbxAnimCurve* CurveOf(FbxProperty& property, int channel, FbxAnimLayer* layer, bool create) {
    return property.GetCurve(layer, property.GetName(), kChannels[channel], create);
}

// The curves for the three values of a key, made where there are none. They are mostly the first ones on the
// channels of one curve node, side by side, and looking for each by name takes longer than adding the key.
std::array<FbxAnimCurve*, 3> CurvesToKey(FbxProperty& property) {
    std::array<FbxAnimCurve*, 3> curves{};
    const FbxAnimCurveNode* curveNode = property.GetCurveNode(pAnimLayer, true);
    // Without a curve node the channel stays invalid, and the three curves are then looked up by
    // name below.
    FbxProperty channel = curveNode ? curveNode->GetChannel(0) : FbxProperty();
    for (int i = 0; i < 3; ++i) {
        if (i > 0) channel = channel.GetSibling();
        if (channel.IsValid() && std::strcmp(channel.GetNameAsCStr(), kChannels[i]) == 0)
            curves[i] = channel.GetSrcObject<FbxAnimCurve>();
        // Catches a channel that has no curve yet or doesn't stand in the expected place. The name
        // test above keeps a value from landing on the curve of another axis.
        if (!curves[i]) curves[i] = CurveOf(property, i, pAnimLayer, true);
    }
    return curves;
}

// Any code other than cubic and linear gives a constant key, also one the host made up.
FbxAnimCurveDef::EInterpolationType InterpolationOf(int hostCode) {
    switch (hostCode) {
        case TARNWELD_CUBIC:
            return FbxAnimCurveDef::eInterpolationCubic;
        case TARNWELD_LINEAR:
            return FbxAnimCurveDef::eInterpolationLinear;
        default:
            return FbxAnimCurveDef::eInterpolationConstant;
    }
}

// The slope, per second, of the straight line from a key to the next, which must exist. It is held
// within the range of a float because the slopes of keys are set as floats.
double StraightSlope(FbxAnimCurve& curve, int key) {
    constexpr double kMost = std::numeric_limits<float>::max();
    return std::clamp(curve.GetKFCurve()->SecantSlope(key, key + 1), -kMost, kMost);
}

// The slope with which the curve arrives at a key, but not one that leads past the next key, or back from it.
float SlopeOnwards(FbxAnimCurve& curve, int key) {
    // A cubic piece whose slopes at both ends lie between zero and three times the straight slope
    // doesn't overshoot its keys. From 10 to 14 within one second the straight slope is 4 and the
    // limit 12: an arrival of 20 becomes 12, one of 6 stays, one of -5 becomes 0. For a falling
    // piece the limits swap, hence min and max.
    const double steepest = 3.0 * StraightSlope(curve, key);
    const double arrival = curve.KeyGetLeftDerivative(key);
    return static_cast<float>(std::clamp(arrival, std::min(steepest, 0.0), std::max(steepest, 0.0)));
}

// Whether the key comes from a reduced curve, all of whose keys have user tangents.
bool IsReduced(const FbxAnimCurve& curve, int key) {
    // The tangent mode is a set of flags, so the bit is tested and not the whole value.
    return (curve.KeyGetTangentMode(key) & FbxAnimCurveDef::eTangentUser) != 0;
}

// Whether a key at that place, as `KeyFind` gives it, follows the end of a reduced curve. When others stand
// behind that end, the motion already goes on to them.
bool IsBehindReduced(FbxAnimCurve& curve, double place) {
    // The last key strictly before the place. A place of 2.5 between two keys gives key 2, and
    // 2.0, right on a key, gives key 1. At or before the first key the result is negative and
    // there is nothing to continue.
    const int end = static_cast<int>(std::ceil(place)) - 1;
    if (end < 0 || !IsReduced(curve, end)) return false;
    const int last = curve.KeyGetCount() - 1;
    // With other keys behind the end, the end counts only if its outgoing slope is exactly the one
    // InternalAddKey would have set. That is how such a slope is told from one the reduction gave
    // it, so the comparison must stay exact and both places must use SlopeOnwards.
    return end == last || (!IsReduced(curve, end + 1) && !IsReduced(curve, last) && curve.KeyGetBreak(end) &&
                           curve.KeyGetRightDerivative(end) == SlopeOnwards(curve, end));
}

// Whether the reduced key that follows a new one at that place is to be reached level. So is the first one of
// a curve, since the slope with which it sets out would bring the motion to it from the other side, and one
// that was reached so before: behind a key that isn't cubic, the curve doesn't show it.
bool IsNextLevel(FbxAnimCurve& curve, double place) {
    // A negative place lies before the first key, so the new key becomes the first and the old
    // first one follows it.
    if (place < 0.0) return IsReduced(curve, 0);
    // Cutting off the fraction gives the key at the place or before it: for 2.5 as for 2.0 that is
    // key 2, and key 3 is the one looked at.
    const int before = static_cast<int>(place);
    // The slope with which a key is reached is stored with the key before it, so it is read there
    // directly. The comparison with zero is exact because InternalAddKey sets exactly zero.
    return IsReduced(curve, before + 1) && curve.KeyGetBreak(before + 1) &&
           curve.GetKFCurve()->KeyGetAttr(before)->GetFloat(eKFCurveNextLeftSlope) == 0.0f;
}

bool InternalAddKey(FbxAnimCurve* curve, FbxTime time, int interpolation, float value) {
    if (!curve) return Fail("Curve is null.");
    curve->KeyModifyBegin();
    // Ends the change on every way out, also when one of the calls below throws.
    const FbxScopeGuard end([curve] { curve->KeyModifyEnd(); });
    // Before the key comes: a pose that is dragged is keyed again and again.
    const double place = curve->KeyFind(time);
    // This answer and the next hold for the keys as they were. KeyAdd may put a new key between
    // them, which moves the indices behind it and changes which keys are neighbours.
    const bool isBehindReduced = IsBehindReduced(*curve, place);
    const bool isNextLevel = IsNextLevel(*curve, place);
    const int index = curve->KeyAdd(time);
    // Over a key with slopes, or behind one.
    curve->KeySetLeftDerivativeInfo(index, FbxAnimCurveTangentInfo());
    // The value and the interpolation come before the slopes: SlopeOnwards and StraightSlope
    // measure the line to this key, and the test below asks for its interpolation.
    curve->KeySetValue(index, value);
    curve->KeySetInterpolation(index, InterpolationOf(interpolation));
    // The end of the reduced curve now leads to this key, so its outgoing slope is worked out
    // anew, also each time the same key is moved. The index is at least 1 here, since
    // IsBehindReduced found a key before the place.
    if (isBehindReduced) curve->KeySetRightDerivative(index - 1, SlopeOnwards(*curve, index - 1));
    // A key that isn't cubic has no tangent of its own, and the motion would stop there.
    if (index > 0 && IsReduced(*curve, index - 1) &&
        curve->KeyGetInterpolation(index) != FbxAnimCurveDef::eInterpolationCubic)
        curve->KeySetLeftDerivative(index, static_cast<float>(StraightSlope(*curve, index - 1)));
    if (isNextLevel) {
        // Without the break, the slope on the left would also change the one with which the key
        // sets out to the right.
        curve->KeySetBreak(index + 1, true);
        curve->KeySetLeftDerivative(index + 1, 0.0f);
    }
    return true;
}

// The two pointers are weak, so this also catches a node or a layer that was selected once and has
// ended since.
bool CanKey() {
    if (!pCurrentNode) return Fail("Current node is null.");
    if (!pAnimLayer) return Fail("Animation layer is null.");
    return true;
}

// Marks a curve that a reduction went over: its keys stop showing it once some are keyed again.
constexpr std::uint64_t kReducedMark = 0x5461726E77656C64;

// One marked curve is enough, because the three angles of a rotation are chosen together. All
// three curves have to exist, as AnglesOnwards reads each of them.
bool AreReduced(const std::array<FbxAnimCurve*, 3>& curves) {
    const auto& [x, y, z] = curves;
    return x && y && z && std::ranges::any_of(curves, [](const FbxAnimCurve* curve) {
               return curve->GetUserDataPtr(kReducedMark) != nullptr;
           });
}

// Where the neighbours of a key lead at its time.
double ValueWithoutKey(FbxAnimCurve& curve, int key) {
    const int last = curve.KeyGetCount() - 1;
    // A lone key has no neighbours to go by, so its own value stands.
    if (last < 1) return curve.KeyGetValue(key);
    // A key in the middle is judged by the line between its two neighbours: with 10 at 1 s and 30
    // at 3 s, a key at 2 s should show 20. For the first or last key both indices name its one
    // neighbour, so an index never leaves the curve.
    const int before = key > 0 ? key - 1 : 1;
    const int after = key < last ? key + 1 : before;
    const double slope = curve.GetKFCurve()->SecantSlope(before, after);
    return curve.KeyGetValue(before) +
           slope * (curve.KeyGetTime(key) - curve.KeyGetTime(before)).GetSecondDouble();
}

// Of the angles for a rotation those with which reduced curves go on: others lead the joint astray between
// keys that are far apart.
FbxDouble3 AnglesOnwards(const std::array<FbxAnimCurve*, 3>& curves, FbxTime time,
                         const FbxRotationOrder& order, const FbxDouble3& angles) {
    FbxVector4 present, expected, nearest;
    bool isKeyed = true;
    for (int axis = 0; axis < 3; ++axis) {
        FbxAnimCurve& curve = *curves[axis];
        const double place = curve.KeyFind(time);
        const int key = static_cast<int>(place);
        present[axis] = curve.Evaluate(time);
        // True only if each of the three curves has a key exactly at this time: the place is then
        // a whole number that isn't negative.
        isKeyed = isKeyed && key == place && key >= 0;
        // Once one curve has no key here the rest isn't filled in; that does no harm, since the
        // expected angles are read only while isKeyed holds.
        if (isKeyed) expected[axis] = ValueWithoutKey(curve, key);
    }
    // Takes the equal angles nearest to what the curves show now. If a key is replaced by a
    // different rotation, they are chosen again by the neighbours: on one axis, with 350 present
    // and 20 expected, a new angle of 10 first becomes 370 and then 10.
    order.V2VRef(nearest, angles, present);
    // A pose of another rotation doesn't count: one that is dragged once round would wind the joint up by a
    // whole turn.
    if (isKeyed && nearest.Distance(present) >= 0.01) order.V2VRef(nearest, angles, expected);
    // Further out a float holds no fractions of a degree.
    return nearest.Length() < 1e6 ? nearest.GetXYZ() : angles;
}

bool AddKeys(FbxProperty& property, int interpolation, double seconds, FbxDouble3 values,
             const FbxRotationOrder* rotationOrder = nullptr) {
    // This is 2 to the power of 63, the first number of ticks that a signed 64-bit integer can't
    // hold.
    constexpr double kTickLimit = 9223372036854775808.0;
    // Written as a negation so that seconds that aren't a number are refused as well, since each
    // comparison with them is false.
    if (!(std::abs(seconds) * FbxTime::kTicksPerSecond < kTickLimit)) return Fail("Time is out of range.");
    // Also false for what isn't a number.
    const auto fits = [](double value) { return std::abs(value) <= std::numeric_limits<float>::max(); };
    if (!fits(values[0]) || !fits(values[1]) || !fits(values[2])) return Fail("Value is not finite.");
    // The curves are made only after time and values have passed, so a refused key leaves no empty
    // curves behind.
    const std::array<FbxAnimCurve*, 3> curves = CurvesToKey(property);
    FbxTime time;
    time.SetSecondDouble(seconds);
    // Only rotations pass an order. Positions and scales have no second set of values that means
    // the same, so they are keyed as they come.
    if (rotationOrder && AreReduced(curves)) values = AnglesOnwards(curves, time, *rotationOrder, values);
    for (int channel = 0; channel < 3; ++channel) {
        if (!InternalAddKey(curves[channel], time, interpolation, static_cast<float>(values[channel])))
            return false;
    }
    return true;
}

// The remainder of fmod has the sign of the angle, so a negative one is lifted by a turn: -90
// gives 270, and 450 gives 90.
float WithinTurn(float angle) {
    const float rest = std::fmod(angle, 360.0f);
    return rest < 0.0f ? rest + 360.0f : rest;
}

void MakeContinuous(FbxAnimCurve& curve) {
    // Reads the first key without asking, so the curve must have one; the caller sees to that.
    // This key keeps its value and the others follow it.
    float previous = curve.KeyGetValue(0);
    curve.KeyModifyBegin();
    for (int i = 1, count = curve.KeyGetCount(); i < count; ++i) {
        // Both angles are brought into one turn first, so whole turns between two keys drop out.
        // The previous value is the rewritten one: after 350, a key of 10 gives a step of -340,
        // made 20, and becomes 370; a following 30 then becomes 390.
        float step = WithinTurn(curve.KeyGetValue(i)) - WithinTurn(previous);
        if (step < -180.0f) {
            step += 360.0f;
        } else if (step > 180.0f) {
            step -= 360.0f;
        }
        previous += step;
        curve.KeySetValue(i, previous);
    }
    curve.KeyModifyEnd();
}

// The host's layer is always a new one, whose curves no other property has. Elsewhere `MakeOwn` comes first.
bool InternalReduceKeys(FbxProperty& property, bool constantKeysOnly, float tolerance, float scale) {
    if (!pAnimLayer) return Fail("Animation layer is null.");
    // The tolerance comes in host units and is divided like a position: 0.5 with a scale of 0.01
    // is 50 in the scene. A scale that isn't above zero leaves it alone.
    const float sceneTolerance = scale > 0.0f ? tolerance / scale : tolerance;
    FbxAnimCurveFilterConstantKeyReducer constantKeyReducer;
    constantKeyReducer.SetKeepFirstAndLastKeys(true);
    constantKeyReducer.SetValueTolerance(sceneTolerance);
    FbxAnimCurveFilterKeyReducer keyReducer;
    keyReducer.SetPrecision(sceneTolerance);
    FbxAnimCurveFilter& filter =
        constantKeysOnly ? static_cast<FbxAnimCurveFilter&>(constantKeyReducer) : keyReducer;
    for (int channel = 0; channel < 3; ++channel) {
        FbxAnimCurve* curve = CurveOf(property, channel, pAnimLayer, false);
        // A channel that was never keyed has nothing to reduce and isn't a failure.
        if (!curve) continue;
        if (!filter.Apply(*curve)) return Fail("Key reduction failed");
        // Only whether the pointer is null is ever asked, so the curve itself serves as the value.
        // AreReduced looks for it when a rotation is keyed again.
        curve->SetUserDataPtr(kReducedMark, curve);
    }
    return true;
}

// -- Files --

constexpr const char* kFileVersions[] = {
    "FBX200602_MB75", "FBX200608", "FBX200611", "FBX200900", "FBX200900v7", "FBX201000", "FBX201100",
    "FBX201200",      "FBX201300", "FBX201400", "FBX201600", "FBX201800",   "FBX201900", "FBX202000"};

struct Option {
    const char* path;
    bool value;
};

constexpr Option kImportOptions[] = {{"Import|AdvOptGrp|FileFormat|Fbx|Material", true},
                                     {"Import|AdvOptGrp|FileFormat|Fbx|Texture", true},
                                     {"Import|AdvOptGrp|FileFormat|Fbx|Link", true},
                                     {"Import|AdvOptGrp|FileFormat|Fbx|Shape", true},
                                     {"Import|AdvOptGrp|FileFormat|Fbx|Gobo", true},
                                     {"Import|AdvOptGrp|FileFormat|Fbx|Animation", true},
                                     {"Import|AdvOptGrp|FileFormat|Fbx|Global_Settings", true}};

constexpr Option kExportOptions[] = {
    {"Export|AdvOptGrp|Fbx|Material", true},       {"Export|AdvOptGrp|Fbx|Texture", true},
    {"Export|AdvOptGrp|Fbx|EMBEDDED", false},      {"Export|AdvOptGrp|Fbx|Shape", true},
    {"Export|AdvOptGrp|Fbx|Gobo", true},           {"Export|AdvOptGrp|Fbx|Animation", true},
    {"Export|AdvOptGrp|Fbx|Global_Settings", true}};

// Needs the manager and the settings that BuildEmptyScene gives it. The settings live as long as
// the manager, so the values are written again for each import and export.
template <std::size_t Count>
void SetOptions(const Option (&options)[Count]) {
    for (const Option& option : options)
        pSdkManager->GetIOSettings()->SetBoolProp(option.path, option.value);
}

bool StringEndsWith(std::string_view text, std::string_view suffix) {
    return text.ends_with(suffix);
}

bool ImportScene(const char* path) {
    Owned<FbxImporter> importer(FbxImporter::Create(pSdkManager, ""));
    if (!importer) return Fail("Creating importer failed.");
    // The -1 leaves it to the library to find out the format of the file.
    if (!importer->Initialize(path, -1, pSdkManager->GetIOSettings())) {
        return Fail(importer->GetStatus().GetErrorString());
    }
    SetOptions(kImportOptions);
    // Fail returns false, so the whole expression is false exactly when the import failed, with
    // the reason stored before the importer is destroyed.
    return importer->Import(pScene) || Fail(importer->GetStatus().GetErrorString());
}

// -- Frame rates --

struct FrameRate {
    int framesPerSecond;
    FbxTime::EMode mode;
};

// The position in this table is the number the host works with: TryConvertToFbxFramerate hands it
// out and SetGlobalFramerate takes it back. Moving an entry changes the meaning of such numbers
// and of the default below.
constexpr FrameRate kFrameRates[] = {
    {120, FbxTime::eFrames120}, {100, FbxTime::eFrames100}, {96, FbxTime::eFrames96},
    {72, FbxTime::eFrames72},   {60, FbxTime::eFrames60},   {50, FbxTime::eFrames50},
    {48, FbxTime::eFrames48},   {30, FbxTime::eFrames30},   {24, FbxTime::eFrames24}};
constexpr int kFrameRateCount = static_cast<int>(std::size(kFrameRates));
// A position in the table and not a rate: entry 7 is 30 frames per second.
constexpr int kDefaultFrameRate = 7;

// -- Set-up --

bool BuildEmptyScene() {
    // Stored at once, so that DestroyFbxSdk can clear away what was built when a later step fails.
    pSdkManager = FbxManager::Create();
    if (!pSdkManager) return Fail("Initializing FBX Manager failed.");
    FbxIOSettings* settings = FbxIOSettings::Create(pSdkManager, "IOSRoot");
    if (!settings) return Fail("Creating FbxIOSettings failed.");
    // Import and export fetch the settings from the manager, so they have to be in place before
    // either.
    pSdkManager->SetIOSettings(settings);
    pScene = FbxScene::Create(pSdkManager, "Scene");
    if (!pScene) return Fail("Creating Scene failed.");
    // Files carry these texts.
    FbxDocumentInfo* info = FbxDocumentInfo::Create(pSdkManager, "SceneInfo");
    if (!info) return Fail("Creating SceneInfo failed.");
    info->mTitle = "Velmora - FBX Animation Scene";
    info->mSubject = "Contains an animation and the corresponding rig.";
    info->mAuthor = "Velmora - FBX Exporter";
    info->mKeywords = "Velmora Unity Animation Editor";
    info->mRevision = "Rev. 1.0";
    info->mComment = "";
    pScene->SetDocumentInfo(info);
    return SelectRootNode();
}

}  // namespace

bool GetVersion(char* pStr, int capacity) {
    return Guarded([=] {
        if (!pStr) return Fail("Parameter \"pStr\" is null.");
        return CopyText(TARNWELD_VERSION, pStr, capacity) || Fail("Version string exceeds capacity.");
    });
}

bool InitializeFbxSdk() {
    // A second initialisation starts afresh: the earlier manager ends here, and with it the
    // earlier scene and selection.
    DestroyFbxSdk();
    if (Guarded(BuildEmptyScene)) return true;
    // Ends whatever was half built. The text of the failure stays for the host, unless ending the
    // manager throws and stores its own.
    DestroyFbxSdk();
    return false;
}

void DestroyFbxSdk() {
    Guarded([] {
        // The pointer is cleared before the manager is destroyed, so an exception on the way can't
        // leave one to a manager that is partly gone. A second call finds null and does nothing.
        if (FbxManager* manager = std::exchange(pSdkManager, nullptr)) manager->Destroy();
        return true;
    });
    pScene = nullptr;
    pCurrentNode = nullptr;
    pAnimStack = nullptr;
    pAnimLayer = nullptr;
}

void GetLastErrorMessage(char* buffer, int capacity) {
    // Returns nothing, so the host can't tell that a text was too long: the buffer then keeps what
    // it held.
    if (buffer) CopyText(lastError, buffer, capacity);
}

bool SelectRootNode() {
    return Guarded([] {
        if (!pScene) return Fail("Scene is not loaded.");
        FbxNode* root = pScene->GetRootNode();
        if (!root) return Fail("Root node is null.");
        pCurrentNode = root;
        return true;
    });
}

bool GetNumChildNodes(int* pNumChildNodes) {
    return Guarded([=] {
        if (!pCurrentNode) return Fail("Current node is null.");
        if (!pNumChildNodes) return Fail("Parameter \"pNumChildNodes\" is null.");
        *pNumChildNodes = pCurrentNode->GetChildCount();
        return true;
    });
}

// The selection moves only when the child exists; after a failure the same node is still selected.
bool SelectChildNode(int index) {
    return Guarded([=] {
        if (!pCurrentNode) return Fail("Current node is null.");
        FbxNode* child = pCurrentNode->GetChild(index);
        if (!child) return Fail("Child node with index " + std::to_string(index) + " doesn't exist");
        pCurrentNode = child;
        return true;
    });
}

bool SelectParentNode() {
    return Guarded([] {
        if (!pCurrentNode) return Fail("Current node is null.");
        FbxNode* parent = pCurrentNode->GetParent();
        if (!parent) return Fail("Current node has no parent.");
        pCurrentNode = parent;
        return true;
    });
}

bool SelectNodeByPath(const char* path, bool* found) {
    return Guarded([=] {
        if (!found) return Fail("Parameter \"found\" is null.");
        *found = false;
        if (!path) return Fail("Parameter \"path\" is null.");
        if (!pScene) return Fail("Scene is not loaded.");
        const std::string_view names = path;
        // A path names the nodes below the root, without the root itself and without a slash at
        // either end. An empty path passes this test and the loop, and selects the root.
        if (names.starts_with('/') || names.ends_with('/')) return Fail("Invalid path: " + std::string(path));
        FbxNode* node = pScene->GetRootNode();
        if (!node) return Fail("Root node is null.");
        for (std::size_t position = 0; node && position < names.size();) {
            // Without another slash, find gives the largest number there is and min makes it the
            // end of the text. For "Hips/Spine" the first name runs from 0 to 4, the second from 5
            // to 10, and position 11 ends the loop.
            const std::size_t end = std::min(names.find('/', position), names.size());
            // An empty name between two slashes is an error, but only once the walk gets there: if
            // an earlier name isn't found, the loop has already ended.
            if (end == position) return Fail("Invalid path: " + std::string(path));
            // The first false keeps the search to direct children, so a node deeper down with the
            // same name isn't taken. The copy is needed because a part of the path has no closing
            // zero.
            node = node->FindChild(std::string(names.substr(position, end - position)).c_str(), false, false);
            position = end + 1;
        }
        // A path that leads nowhere isn't a failure: the call succeeds, found stays false and the
        // selection is kept.
        if (!node) return true;
        *found = true;
        pCurrentNode = node;
        return true;
    });
}

bool GetNameOfSelectedNode(char* pStr, int capacity) {
    return Guarded([=] {
        if (!pStr) return Fail("Parameter \"pStr\" is null.");
        if (!pCurrentNode) return Fail("Current node is null.");
        const char* name = pCurrentNode->GetName();
        if (!name) return Fail("Current node name is null.");
        return CopyText(name, pStr, capacity) || Fail("Current name exceeds capacity.");
    });
}

bool GetRotationOrderOfSelectedNode(int* pRotationOrder) {
    return Guarded([=] {
        if (!pRotationOrder) return Fail("Parameter \"pRotationOrder\" is null.");
        if (!pCurrentNode) return Fail("Current node is null.");
        *pRotationOrder = RotationOrderOf(*pCurrentNode);
        return true;
    });
}

bool AddChildNode(const char* name, bool skeleton) {
    return Guarded([=] {
        if (!name) return Fail("Name is null.");
        if (!pSdkManager || !pScene) return Fail("SDK is not initialized.");
        FbxNode* node = FbxNode::Create(pScene, name);
        if (!node) return Fail("Creating new node failed.");
        if (skeleton) {
            FbxSkeleton* joint = FbxSkeleton::Create(pScene, name);
            if (!joint) return Fail("Creating skeleton attribute failed.");
            // A joint below another joint is a limb; below a plain node or the root it begins a
            // skeleton of its own.
            const bool isLimb = pCurrentNode && pCurrentNode->GetSkeleton();
            joint->SetSkeletonType(isLimb ? FbxSkeleton::eLimbNode : FbxSkeleton::eRoot);
            node->SetNodeAttribute(joint);
        }
        FbxNode* parent = pCurrentNode ? pCurrentNode.Get() : pScene->GetRootNode();
        if (!parent) return Fail("Getting RootNode failed.");
        if (!parent->AddChild(node)) return Fail("Adding child node failed.");
        // The new node becomes the selected one, so repeated calls build a chain. For a sibling
        // the host goes back with SelectParentNode first.
        pCurrentNode = node;
        return true;
    });
}

bool SetSelectedNodePosition(float x, float y, float z, float scale) {
    return Guarded([=] {
        if (!pCurrentNode) return Fail("Current node is null.");
        return SetVector(pCurrentNode->LclTranslation, ScenePosition(x, y, z, scale));
    });
}

bool SetSelectedNodeRotation(float x, float y, float z, float w) {
    return Guarded([=] {
        if (!pCurrentNode) return Fail("Current node is null.");
        const FbxVector4 angles = QuaternionToEuler(x, y, z, w, AppliedRotationOrderOf(*pCurrentNode), true);
        return SetVector(pCurrentNode->LclRotation, angles.GetXYZ());
    });
}

bool SetSelectedNodeScale(float x, float y, float z) {
    return Guarded([=] {
        if (!pCurrentNode) return Fail("Current node is null.");
        // Scale factors have no unit and don't change under mirroring, so they go in as they come.
        return SetVector(pCurrentNode->LclScaling, FbxDouble3(x, y, z));
    });
}

bool GetNumAnimationStacks(int* pNumAnimationStacks) {
    return Guarded([=] {
        if (!pNumAnimationStacks) return Fail("Parameter \"pNumAnimationStacks\" is null.");
        if (!pScene) return Fail("Scene is null.");
        *pNumAnimationStacks = pScene->GetSrcObjectCount<FbxAnimStack>();
        return true;
    });
}

bool GetAnimationStackName(int index, char* pName, int capacity) {
    return Guarded([=] {
        if (!pName) return Fail("Parameter \"pName\" is null.");
        if (!pScene) return Fail("Scene is null.");
        if (index < 0 || index >= pScene->GetSrcObjectCount<FbxAnimStack>())
            return Fail("Index is out of range.");
        const FbxAnimStack* stack = pScene->GetSrcObject<FbxAnimStack>(index);
        if (!stack) return Fail("Animation stack is null");
        const char* name = stack->GetName();
        if (!name) return Fail("Animation stack name is null.");
        return CopyText(name, pName, capacity) || Fail("Animation stack name exceeds capacity.");
    });
}

bool RemoveAnimationStack(bool* removed, const char* pName) {
    return Guarded([=] {
        if (!removed) return Fail("Parameter \"removed\" is null.");
        if (!pName) return Fail("Parameter \"pName\" is null.");
        if (!pScene) return Fail("Scene is null.");
        FbxAnimStack* stack = FindStack(pName);
        *removed = stack != nullptr;
        // When this was the current stack, the weak pointers to it and its layer may be null
        // afterwards. Keys are then refused by CanKey until AddAnimationStack gives a new layer. A
        // name that isn't found is a success with removed set to false.
        if (stack) stack->Destroy(true);
        return true;
    });
}

bool AddAnimationStack(const char* name) {
    return Guarded([=] {
        if (!name) return Fail("Passed name null.");
        if (!pScene) return Fail("Scene is null.");
        pAnimStack = FbxAnimStack::Create(pScene, name);
        if (!pAnimStack) return Fail("Creating animation stack failed.");
        pAnimStack->Clear();
        // Keys and reductions use this layer until the next stack is added. It is new, so its
        // curves can't belong to a property that was animated elsewhere.
        pAnimLayer = FbxAnimLayer::Create(pScene, "Base Layer");
        if (!pAnimLayer) return Fail("Creating animation layer failed.");
        pAnimStack->AddMember(pAnimLayer);
        return true;
    });
}

bool SetCurrentAnimationStackStopFrame(int frame) {
    return Guarded([=] {
        if (!pAnimStack) return Fail("There is no current animation stack.");
        if (!pScene || !pScene->GetGlobalSettings()) return Fail("Scene is null.");
        const FbxGlobalSettings& settings = *pScene->GetGlobalSettings();
        const double customRate = settings.GetCustomFrameRate();
        FbxTime stop;
        // A custom rate above zero goes before the time mode: frame 45 at 15 frames per second
        // stops at 3 seconds. The frame is turned into a time here and now, so the host has to set
        // the frame rate before it calls this.
        if (customRate > 0.0)
            stop.SetSecondDouble(frame / customRate);
        else
            stop.SetFrame(frame, settings.GetTimeMode());
        pAnimStack->SetLocalTimeSpan(FbxTimeSpan(FbxTime(0), stop));
        return true;
    });
}

bool AddPositionKeyToSelectedNode(int interpolation, double seconds, float x, float y, float z, float scale) {
    return Guarded([=] {
        if (!CanKey()) return false;
        FbxDouble3 position = ScenePosition(x, y, z, scale);
        // The pivot is already in scene units, so it is subtracted after the conversion: x = 1
        // with a scale of 0.01 gives -100, and a pivot of 5 makes the key -105.
        const FbxVector4& pivot = pCurrentNode->GetScalingPivot(FbxNode::eSourcePivot);
        for (int axis = 0; axis < 3; ++axis)
            position[axis] -= pivot[axis];
        return AddKeys(pCurrentNode->LclTranslation, interpolation, seconds, position);
    });
}

bool AddRotationKeyToSelectedNode(int interpolation, double seconds, float x, float y, float z, float w) {
    return Guarded([=] {
        if (!CanKey()) return false;
        // The angles must be worked out in the order the scene applies; in another one the same
        // three numbers would be a different rotation.
        const FbxEuler::EOrder order = AppliedRotationOrderOf(*pCurrentNode);
        FbxVector4 angles = QuaternionToEuler(x, y, z, w, order, true);
        if (std::as_const(*pCurrentNode).GetTransform().UsesRotationSpace()) {
            // The host gives the whole local rotation; the keys leave out what pre- and post-rotation add.
            const FbxQuaternion pre =
                EulerToQuaternion(pCurrentNode->GetPreRotation(FbxNode::eSourcePivot), FbxEuler::eEulerXYZ);
            const FbxQuaternion post =
                EulerToQuaternion(pCurrentNode->GetPostRotation(FbxNode::eSourcePivot), FbxEuler::eEulerXYZ);
            // The whole rotation is pre * key * inverse of post, so the key is inverse of pre *
            // whole * post. With 30 degrees about X as pre-rotation, no post-rotation and 50 about
            // X wanted, the key is 20. The order of the factors matters.
            const FbxQuaternion r = pre.Inverse() * EulerToQuaternion(angles, order) * post;
            // No flip here, since the angles were taken into the scene's system before the
            // quaternions were made from them.
            angles = QuaternionToEuler(r[0], r[1], r[2], r[3], order, false);
        }
        const FbxRotationOrder rotationOrder(order);
        // Passing the order lets AddKeys pick, among equal angles, those that continue a reduced
        // curve.
        return AddKeys(pCurrentNode->LclRotation, interpolation, seconds, angles.GetXYZ(), &rotationOrder);
    });
}

bool AddScaleKeyToSelectedNode(int interpolation, double seconds, float x, float y, float z) {
    return Guarded([=] {
        return CanKey() && AddKeys(pCurrentNode->LclScaling, interpolation, seconds, FbxDouble3(x, y, z));
    });
}

bool EnsureEulerContinuityOnSelectedNode() {
    return Guarded([] {
        if (!CanKey()) return false;
        for (int channel = 0; channel < 3; ++channel) {
            FbxAnimCurve* curve = CurveOf(pCurrentNode->LclRotation, channel, pAnimLayer, false);
            // A curve without keys is passed over because MakeContinuous starts from the first
            // key. Each channel is treated on its own, so only whole turns are taken out and the
            // three angles are never exchanged for another set.
            if (curve && curve->KeyGetCount() > 0) MakeContinuous(*curve);
        }
        return true;
    });
}

bool ApplyRotationUnrollFilterOnSelectedNode() {
    return Guarded([] {
        if (!CanKey()) return false;
        FbxAnimCurveNode* curveNode = pCurrentNode->LclRotation.GetCurveNode(pAnimLayer);
        // A node whose rotation was never keyed on this layer has nothing to unroll, which counts
        // as success.
        if (!curveNode) return true;
        FbxAnimCurveFilterUnroll filter;
        filter.SetRotationOrder(AppliedRotationOrderOf(*pCurrentNode));
        filter.SetForceAutoTangents(true);
        filter.Apply(*curveNode);
        return true;
    });
}

bool ReducePositionKeysOnSelectedNode(bool constantKeysOnly, float tolerance, float scale) {
    return Guarded([=] {
        if (!pCurrentNode) return Fail("Current node is null.");
        return InternalReduceKeys(pCurrentNode->LclTranslation, constantKeysOnly, tolerance, scale);
    });
}

bool ReduceRotationKeysOnSelectedNode(bool constantKeysOnly, float tolerance, float scale) {
    return Guarded([=] {
        if (!pCurrentNode) return Fail("Current node is null.");
        // The tolerance is divided by the scale here too, though angles have no unit of length; a
        // scale of 1 keeps it in degrees.
        return InternalReduceKeys(pCurrentNode->LclRotation, constantKeysOnly, tolerance, scale);
    });
}

bool ReduceScaleKeysOnSelectedNode(bool constantKeysOnly, float tolerance, float scale) {
    return Guarded([=] {
        if (!pCurrentNode) return Fail("Current node is null.");
        return InternalReduceKeys(pCurrentNode->LclScaling, constantKeysOnly, tolerance, scale);
    });
}

bool ImportFromFile(const char* path) {
    const bool imported = Guarded([=] {
        if (!path) return Fail("Passed file name is null.");
        if (!pSdkManager) return Fail("SDK is not initialized.");
        return ImportScene(path);
    });
    // Reading replaces the scene's content, and with it perhaps the selected node.
    if (!pCurrentNode && pScene) pCurrentNode = pScene->GetRootNode();
    return imported;
}

bool ExportToFile(const char* path, bool binary, int fileVersionIndex) {
    return Guarded([=] {
        if (!path) return Fail("File name string is null.");
        if (!pSdkManager || !pScene) return Fail("SDK is not initialized.");
        Owned<FbxExporter> exporter(FbxExporter::Create(pSdkManager, ""));
        if (!exporter) return Fail("Creating exporter failed.");
        // Stays -1 for a path with another ending, which leaves the choice of the writer to the
        // library; the binary flag and the version then have no effect.
        int writerId = -1;
        if (StringEndsWith(path, ".fbx") || StringEndsWith(path, ".FBX")) {
            writerId = pSdkManager->GetIOPluginRegistry()->FindWriterIDByDescription(
                binary ? "FBX binary (*.fbx)" : "FBX ascii (*.fbx)");
            // An index outside the table, such as -1, sets no version and leaves the exporter's
            // own default. Index 0 is the first entry and 13 the last.
            if (fileVersionIndex >= 0 && fileVersionIndex < static_cast<int>(std::size(kFileVersions))) {
                exporter->SetFileExportVersion(kFileVersions[fileVersionIndex]);
            }
        }
        SetOptions(kExportOptions);
        if (!exporter->Initialize(path, writerId, pSdkManager->GetIOSettings())) {
            return Fail(std::string("Initializing exporter failed: ") +
                        exporter->GetStatus().GetErrorString());
        }
        return exporter->Export(pScene) || Fail("Exporting failed");
    });
}

bool TryConvertToFbxFramerate(int framesPerSecond, int* fbxFramerate, bool* convertedSuccessfully) {
    return Guarded([=] {
        if (!fbxFramerate) return Fail("fbxFramerate is null.");
        if (!convertedSuccessfully) return Fail("convertedSuccessfully is null.");
        *fbxFramerate = kDefaultFrameRate;
        *convertedSuccessfully = false;
        // The results were set to the default beforehand, so a rate that isn't listed, such as 25,
        // gives index 7 and the flag false while the call itself succeeds. A rate of 24 gives
        // index 8 and true.
        for (int i = 0; i < kFrameRateCount; ++i) {
            if (kFrameRates[i].framesPerSecond != framesPerSecond) continue;
            *fbxFramerate = i;
            *convertedSuccessfully = true;
        }
        return true;
    });
}

bool SetGlobalFramerate(int framerateIndex) {
    return Guarded([=] {
        if (!pScene || !pScene->GetGlobalSettings()) return Fail("Scene is null.");
        // Takes a position in the table and not a rate: 30 is refused, while 7 sets 30 frames per
        // second.
        if (framerateIndex < 0 || framerateIndex >= kFrameRateCount) return Fail("Framerate out of range.");
        pScene->GetGlobalSettings()->SetTimeMode(kFrameRates[framerateIndex].mode);
        return true;
    });
}

bool GetGlobalFramerate(int* framerate) {
    return Guarded([=] {
        if (!framerate) return Fail("Framerate is null.");
        if (!pScene || !pScene->GetGlobalSettings()) return Fail("Scene is null.");
        const FbxGlobalSettings& settings = *pScene->GetGlobalSettings();
        // Gives frames per second and not a position in the table, so the result can't be passed
        // to SetGlobalFramerate as it is. A custom rate goes first, and a rate such as 29.97 is
        // rounded to 30.
        const double customRate = settings.GetCustomFrameRate();
        *framerate = FbxToNearestInRange<int>(
            customRate > 0.0 ? customRate : FbxTime::GetFrameRate(settings.GetTimeMode()));
        return true;
    });
}

bool SetGlobalFileScale(float fileScale) {
    return Guarded([=] {
        if (!pScene || !pScene->GetGlobalSettings()) return Fail("Scene is null.");
        const float centimetres = fileScale * 100.0f;
        // Tested after the multiplication, because a finite scale can overflow there: 1e37 times
        // 100 is more than a float holds.
        if (!std::isfinite(centimetres)) return Fail("Value is not finite.");
        pScene->GetGlobalSettings()->SetSystemUnit(FbxSystemUnit(centimetres, 1.0));
        return true;
    });
}

bool GetGlobalFileScale(float* fileScale) {
    return Guarded([=] {
        if (!fileScale) return Fail("fileScale is null.");
        if (!pScene || !pScene->GetGlobalSettings()) return Fail("Scene is null.");
        *fileScale =
            static_cast<float>(pScene->GetGlobalSettings()->GetSystemUnit().GetScaleFactor() * 100.0);
        return true;
    });
}
