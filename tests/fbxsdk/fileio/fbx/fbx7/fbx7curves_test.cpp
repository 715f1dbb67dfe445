// What a curve is worth between and outside its keys, before it goes through a file and after: compared with
// curves worked out here, from what each kind of key stands for.
#include <algorithm>
#include <cmath>
#include <random>
#include <vector>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "tests/fbxsdk/fileio/fbx/fbx7/fbx7filetest.h"
#include "tests/support/seconds.h"

namespace fbxsdk {
namespace {

using Def = FbxAnimCurveDef;

// Draws random curves, works out their values independently of the library and compares both,
// first in memory and then after a trip through three kinds of file. RandomShape makes a Shape, a
// plain list of keys with a rule for the time outside them; Fill sets the same keys on an
// FbxAnimCurve; ExpectShape evaluates both at random times. Shape::At maps a time outside the keys
// back to one between them, and Inside solves the segment there with slopes from Slope and
// ArrivalSlope. Shapes are kept by index and found again through node names.
enum Kind { eHeld, eHeldNext, eStraight, eSmooth, eClamped, eProgressive, eTCB, eUser, eBroken, eKindCount };

// Slopes are in value per second. A weight is the part of the segment's length that the handle on
// that side covers; with a third on both sides, time runs evenly along the Bezier.
struct Key {
    double mTime = 0, mValue = 0;
    Kind mKind = eSmooth;
    double mLeftSlope = 0, mRightSlope = 0;  // of a user key
    double mLeftWeight = 1.0 / 3.0, mRightWeight = 1.0 / 3.0;
    double mTension = 0, mContinuity = 0, mBias = 0;

    // Both tests go by the order of Kind: eSmooth and all after it are curved, eUser and eBroken
    // have slopes of their own. A new kind has to be placed accordingly.
    bool IsCurved() const { return mKind >= eSmooth; }
    bool IsUser() const { return mKind >= eUser; }
};

// Needs at least two keys with rising times, since Chord and At divide by differences of time. The
// rule outside and its number of cycles hold for both sides.
struct Shape {
    std::vector<Key> mKeys;
    FbxAnimCurveBase::EExtrapolationType mOutside = FbxAnimCurveBase::eConstant;
    int mCycles = 0;

    int Last() const { return int(mKeys.size()) - 1; }
    double Span() const { return mKeys.back().mTime - mKeys.front().mTime; }
    double Chord(int from, int to) const {
        return (mKeys[to].mValue - mKeys[from].mValue) / (mKeys[to].mTime - mKeys[from].mTime);
    }
    // Parallel to the line between the neighbours.
    double SmoothSlope(int i) const { return Chord(std::max(i - 1, 0), std::min(i + 1, Last())); }
    // Exact comparison is enough because RandomShape copies the value of the key before when it
    // wants a level pair.
    bool IsLevelWith(int i, int other) const { return mKeys[i].mValue == mKeys[other].mValue; }

    // The slope a key itself asks for on one of its sides. At the ends SmoothSlope uses the key in
    // place of the missing neighbour.
    double Slope(int i, bool left) const {
        const Key& key = mKeys[i];
        const bool isEnd = i == 0 || i == Last();
        switch (key.mKind) {
            case eClamped: {
                // Level beside an equal value, as far as the curve there isn't straight anyway.
                const bool isCurvedBefore = i > 0 && mKeys[i - 1].IsCurved();
                // An equal value after the key levels its right side in any case, but its left
                // side only if the segment before is curved. With values 2, 5, 5 and a straight
                // first key, the middle key has slope 0 to the right and the smooth slope to the
                // left.
                const bool isLevel = (isCurvedBefore && IsLevelWith(i, i - 1)) ||
                                     (i < Last() && IsLevelWith(i, i + 1) && (isCurvedBefore || !left));
                return isLevel ? 0.0 : SmoothSlope(i);
            }
            case eProgressive: {
                // Never past a neighbour: at most three times as steep as the way there, level at a peak.
                if (isEnd) return 0.0;
                // Values 0, 1, 10 a second apart give 3, 5 and 27, so the middle key gets 3.
                // Values 0, 4, 1 give 12, 0.5 and -9; the signs differ, so it is level.
                const double slopes[] = {3 * Chord(i - 1, i), SmoothSlope(i), 3 * Chord(i, i + 1)};
                const auto [low, high] = std::minmax_element(std::begin(slopes), std::end(slopes));
                return *low > 0 ? *low : *high < 0 ? *high : 0.0;
            }
            case eTCB: {
                const double before = i > 0 ? Chord(i - 1, i) : 0.0;
                const double after = i < Last() ? Chord(i, i + 1) : 0.0;
                // Continuity pulls the two sides apart, hence the turned sign on the left. With
                // all three parameters 0 the result is the mean of both chords: 2 before and 4
                // after give 3.
                const double continuity = left ? -key.mContinuity : key.mContinuity;
                const double sum =
                    (1 + key.mBias) * (1 + continuity) * before + (1 - key.mBias) * (1 - continuity) * after;
                // An end has one chord only, the other being 0, so the sum isn't halved there.
                return sum * (1 - key.mTension) / (isEnd ? 1 : 2);
            }
            case eUser:
            case eBroken:
                return left ? key.mLeftSlope : key.mRightSlope;
            default:
                return SmoothSlope(i);
        }
    }
    // How a curved segment arrives at a key; one that isn't curved itself lets the key before decide.
    double ArrivalSlope(int i) const {
        // Needs a key before, so i is at least 1.
        const Key& before = mKeys[i - 1];
        if (mKeys[i].IsCurved()) return Slope(i, true);
        // A user key carries the left slope of the next key along, and that is used even though
        // the next key is held or straight.
        if (before.IsUser()) return mKeys[i].mLeftSlope;
        // After a TCB key the curve runs into the line that follows a straight key, and arrives
        // level at a held key or at the last one.
        if (before.mKind == eTCB) return mKeys[i].mKind == eStraight && i < Last() ? Chord(i, i + 1) : 0.0;
        if (before.mKind != eProgressive) return SmoothSlope(i);
        // The arriving key is treated as progressive too. It is changed in a copy, so that Slope
        // sees the same neighbours and this shape stays as it is.
        Shape same = *this;
        same.mKeys[i].mKind = eProgressive;
        return same.Slope(i, true);
    }

    static double Bezier(double m, double a, double b, double c, double d) {
        const double n = 1 - m;
        return n * n * n * a + 3 * n * n * m * b + 3 * n * m * m * c + m * m * m * d;
    }
    // Expects a time from the first key to the last. The loop stops at the last key that isn't
    // later than the time.
    double Inside(double time) const {
        int i = 0;
        while (i < Last() && mKeys[i + 1].mTime <= time)
            ++i;
        const Key& from = mKeys[i];
        // At its own time a key has its own value, even an eHeldNext key, whose segment otherwise
        // takes the value of the next one.
        if (i == Last() || time == from.mTime || from.mKind == eHeld) return from.mValue;
        const Key& to = mKeys[i + 1];
        if (from.mKind == eHeldNext) return to.mValue;
        const double length = to.mTime - from.mTime;
        const double part = (time - from.mTime) / length;
        if (from.mKind == eStraight) return from.mValue + part * (to.mValue - from.mValue);
        // The point of a Bezier in time and value that lies at this time, by halves.
        double low = 0, high = 1;
        // Halving works because the weights lie between 0 and 1, so time never runs backwards
        // along the curve and the wanted part is crossed once.
        for (int step = 0; step < 60; ++step) {
            const double middle = (low + high) / 2;
            (Bezier(middle, 0, from.mRightWeight, 1 - to.mLeftWeight, 1) < part ? low : high) = middle;
        }
        // A handle's height is weight times length times slope: 0.5, 2 seconds and slope 3 put it
        // 3 above the key. The right handle is reckoned back from the next key.
        return Bezier(low, from.mValue, from.mValue + from.mRightWeight * length * Slope(i, false),
                      to.mValue - to.mLeftWeight * length * ArrivalSlope(i + 1), to.mValue);
    }
    double At(double time) const {
        const double first = mKeys.front().mTime, last = mKeys.back().mTime;
        if (time >= first && time <= last) return Inside(time);
        const bool isAfter = time > last;
        const Key& end = isAfter ? mKeys.back() : mKeys.front();
        const double distance = std::abs(time - end.mTime);
        // The rule outside works for as many spans as there are cycles. With a span of 4 and 2
        // cycles that is 8 seconds from the end key; with 0 cycles the end value holds at once.
        const double reach = std::min(distance, Span() * mCycles);
        // What one more cycle adds going away from the keys, hence the turned sign before the
        // first key.
        const double rise = (mKeys.back().mValue - mKeys.front().mValue) * (isAfter ? 1 : -1);
        if (mOutside == FbxAnimCurveBase::eKeepSlope)
            return end.mValue +
                   (isAfter ? reach * OuterSlope(Last() - 1, true) : -reach * OuterSlope(0, false));
        // Past the last cycle the curve stays where it got to. A relative curve from 1 to 4 with 2
        // cycles ends at 4 + 6 = 10 after the keys and at 1 - 6 = -5 before them.
        if (mOutside == FbxAnimCurveBase::eConstant || reach < distance)
            return end.mValue + (mOutside == FbxAnimCurveBase::eRelative ? rise * mCycles : 0.0);
        const int cycle = int(distance / Span());
        const double rest = distance - cycle * Span();
        // Cycle 0 is the first one next to the keys, and a mirrored curve runs backwards there,
        // then forwards in cycle 1.
        const bool isTurned = mOutside == FbxAnimCurveBase::eMirrorRepetition && cycle % 2 == 0;
        // With keys from 0 to 4, time 5 has rest 1: a plain repetition looks at 1, a mirrored one
        // at 3. Before the keys it is the other way round, so time -1 looks at 3 and at 1.
        const double value = Inside(isAfter == isTurned ? last - rest : first + rest);
        return mOutside == FbxAnimCurveBase::eRelative ? value + rise * (cycle + 1) : value;
    }
    // The slope at an end of the curve, which is that of the first or last segment there.
    double OuterSlope(int segment, bool atEnd) const {
        const Key& from = mKeys[segment];
        if (from.mKind == eStraight) return Chord(segment, segment + 1);
        if (!from.IsCurved()) return 0.0;
        // The last key may be held or straight itself, so the end of its segment goes through
        // ArrivalSlope and not through Slope.
        return atEnd ? ArrivalSlope(segment + 1) : Slope(segment, false);
    }
};

class Fbx7CurvesTest : public Fbx7FileTest {
protected:
    double Random(double low, double high) {
        return std::uniform_real_distribution<double>(low, high)(mRandom);
    }
    int Pick(int count) { return std::uniform_int_distribution<int>(0, count - 1)(mRandom); }

    Shape RandomShape() {
        Shape shape;
        // Relies on the five extrapolation types having the numbers 1 to 5.
        shape.mOutside = static_cast<FbxAnimCurveBase::EExtrapolationType>(1 + Pick(5));
        shape.mCycles = Pick(4);
        double time = Random(-5, 5);
        for (int i = 0, count = 2 + Pick(5); i < count; ++i) {
            Key key;
            // The gap is never below 0.1 seconds, which keeps the times rising and the chords
            // finite.
            time += Random(0.1, 2);
            // Goes through FbxTime and back, so that the expected key lies at a time the real
            // curve can hold. The floats below are there for the same reason.
            key.mTime = Seconds(time).GetSecondDouble();
            // About every fourth key repeats the value before it, the case in which clamped and
            // progressive keys turn level.
            key.mValue = i > 0 && Pick(4) == 0 ? shape.mKeys[i - 1].mValue : float(Random(-10, 10));
            key.mKind = static_cast<Kind>(Pick(eKindCount));
            // A TCB key has no room for the next one's slope.
            if (key.IsUser() && i > 0 && shape.mKeys[i - 1].mKind == eTCB) key.mKind = eSmooth;
            key.mRightSlope = float(Random(-20, 20));
            // A user key has one slope for both sides, a broken one two. Other kinds keep a left
            // slope too, which counts when a user key comes before them.
            key.mLeftSlope = key.mKind == eUser ? key.mRightSlope : float(Random(-20, 20));
            key.mTension = float(Random(-1, 1));
            key.mContinuity = float(Random(-1, 1));
            key.mBias = float(Random(-1, 1));
            shape.mKeys.push_back(key);
        }
        // Any weights, and the extremes with each other.
        const double weights[] = {0.0001, 0.01, 0.5, 0.99, Random(0, 0.99)};
        for (int i = 0; i < shape.Last(); ++i) {
            const Kind kind = shape.mKeys[i].mKind;
            // A segment gets its two weights together or keeps a third for both. Held, straight
            // and TCB segments have none to set.
            if (kind < eSmooth || kind == eTCB || Pick(2) == 0) continue;
            shape.mKeys[i].mRightWeight = weights[Pick(5)];
            shape.mKeys[i + 1].mLeftWeight = weights[Pick(5)];
        }
        return shape;
    }

    // Keys as a host sets them.
    static void Fill(FbxAnimCurve* curve, const Shape& shape) {
        // Indexed by Kind, so the rows must stay in the order of that enum.
        static constexpr struct {
            Def::EInterpolationType mInterpolation;
            int mTangent;
        } kKinds[] = {{Def::eInterpolationConstant, Def::eConstantStandard},
                      {Def::eInterpolationConstant, Def::eConstantNext},
                      {Def::eInterpolationLinear, 0},
                      {Def::eInterpolationCubic, Def::eTangentAuto},
                      {Def::eInterpolationCubic, Def::eTangentAuto | Def::eTangentClamp},
                      {Def::eInterpolationCubic, Def::eTangentAuto | Def::eTangentClampProgressive},
                      {Def::eInterpolationCubic, Def::eTangentTCB},
                      {Def::eInterpolationCubic, Def::eTangentUser},
                      {Def::eInterpolationCubic, Def::eTangentUser | Def::eTangentBreak}};
        for (int i = 0; i <= shape.Last(); ++i) {
            const Key& key = shape.mKeys[i];
            const FbxTime time = Seconds(key.mTime);
            if (key.mKind == eTCB) {
                // Takes no slopes or weights, so nothing about the next key can be stored with
                // this one.
                curve->KeySetTCB(i, time, float(key.mValue), float(key.mTension), float(key.mContinuity),
                                 float(key.mBias));
                continue;
            }
            const Key* next = i < shape.Last() ? &shape.mKeys[i + 1] : nullptr;
            // Smooth neighbours have auto values, which are 0.
            const bool hasNextSlope = next && (next->IsUser() || (key.IsUser() && !next->IsCurved()));
            const double nextWeight = next ? next->mLeftWeight : 0.5;
            // A key stores its own right side and the left side of the next key, so the data of a
            // segment lie with the key that starts it.
            curve->KeySet(i, time, float(key.mValue), kKinds[key.mKind].mInterpolation,
                          static_cast<Def::ETangentMode>(kKinds[key.mKind].mTangent),
                          key.IsUser() ? float(key.mRightSlope) : 0.0f,
                          hasNextSlope ? float(next->mLeftSlope) : 0.0f,
                          key.IsCurved() ? Def::eWeightedAll : Def::eWeightedNone, float(key.mRightWeight),
                          float(nextWeight));
        }
        curve->SetPreExtrapolation(shape.mOutside);
        curve->SetPostExtrapolation(shape.mOutside);
        curve->SetPreExtrapolationCount(std::uint64_t(shape.mCycles));
        curve->SetPostExtrapolationCount(std::uint64_t(shape.mCycles));
    }

    void ExpectShape(const FbxAnimCurve* curve, const Shape& shape) {
        ASSERT_NE(curve, nullptr);
        const double first = shape.mKeys.front().mTime, last = shape.mKeys.back().mTime;
        for (int i = 0; i < 40; ++i) {
            // Reaches 2.5 spans beyond both ends, which covers repeated cycles as well as, for
            // shapes with fewer cycles, the time after them.
            const FbxTime time = Seconds(Random(first - 2.5 * shape.Span(), last + 2.5 * shape.Span()));
            const double expected = shape.At(time.GetSecondDouble());
            // A failure leaves this method only, so the caller goes on with the next curve.
            ASSERT_NEAR(curve->Evaluate(time), expected, 2e-2)
                << time.GetSecondDouble() << " of " << first << " to " << last << ", outside "
                << shape.mOutside << " x " << shape.mCycles;
        }
    }

    // The fixed seed gives the same shapes and times in every run. One more draw anywhere changes
    // all that follow it.
    std::mt19937 mRandom{11};
};

TEST_F(Fbx7CurvesTest, LookTheSameBeforeAndAfterAFile) {
    mScene->CreateAnimStack("Take");
    std::vector<Shape> shapes;
    for (int i = 0; i < 400; ++i) {
        shapes.push_back(RandomShape());
        FbxNode* node = NewNode(("Node" + std::to_string(i)).c_str(), mScene->GetRootNode());
        FbxAnimLayer* layer = mScene->GetSrcObject<FbxAnimStack>()->GetSrcObject<FbxAnimLayer>();
        FbxAnimCurve* curve = node->LclTranslation.GetCurve(layer, "Lcl Translation", "X", true);
        Fill(curve, shapes.back());
        SCOPED_TRACE(i);
        // Checked before any file is written, so that an error in evaluating can be told from one
        // in writing or reading.
        ExpectShape(curve, shapes.back());
    }
    for (const auto& [format, version] :
         {std::pair{kBinaryFbx, ""}, {kAsciiFbx, ""}, {kBinaryFbx, "FBX201100"}}) {
        SCOPED_TRACE(format);
        SCOPED_TRACE(version);
        ASSERT_TRUE(Export(mScene, mFolder / "curves.fbx", format, version));
        FbxScene* scene = NewScene();
        ASSERT_TRUE(Import(scene, mFolder / "curves.fbx"));
        FbxAnimLayer* layer = scene->GetSrcObject<FbxAnimStack>()->GetSrcObject<FbxAnimLayer>();
        for (int i = 0; i < 400; ++i) {
            FbxNode* node = scene->GetRootNode()->FindChild(("Node" + std::to_string(i)).c_str());
            ASSERT_NE(node, nullptr);
            SCOPED_TRACE(i);
            // The oldest files know no relative repetition.
            Shape shape = shapes[i];
            // Changes a copy, since the other turns need the shape as it was drawn.
            if (*version && shape.mOutside == FbxAnimCurveBase::eRelative)
                shape.mOutside = FbxAnimCurveBase::eConstant;
            // Asks for no new curve, so one that got lost comes back as null and fails the first
            // check in ExpectShape.
            ExpectShape(node->LclTranslation.GetCurve(layer, "Lcl Translation", "X", false), shape);
        }
    }
}

}  // namespace
}  // namespace fbxsdk
