// The functions that binding operators can name. Each reads its inputs through the entries of its operator.
#include <cmath>

#include "fbxsdk/base/fbxamatrix.h"
#include "fbxsdk/base/fbximmortal.h"
#include "fbxsdk/document/fbxaxissystem.h"
#include "fbxsdk/document/fbxglobalsettings.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxdistance.h"
#include "fbxsdk/objects/fbxpropertytypes.h"
#include "fbxsdk/objects/fbxsymbol.h"
#include "fbxsdk/objects/fbxtypecopy.h"
#include "fbxsdk/shading/fbxbindingoperator.h"

namespace fbxsdk {

namespace {

// ---- Calls

// Where the result goes, and what it is computed from.
struct Call {
    // A reference, so a call must not outlive the operator. It is built for one evaluation and
    // passed down.
    const FbxBindingOperator& mOperator;
    const FbxObject* mObject;
    EFbxType* mType;
    void** mResult;

    // Reads an input into a variable of a known type. False when the entry can't be evaluated; the
    // functions then stop without giving a result.
    template <class T>
    bool Get(const char* entryName, T& value) const {
        return mOperator.EvaluateEntry(mObject, entryName, &value);
    }
    // Makes the entry's value the result as it is, with its own type, so the function needn't know
    // that type.
    bool Forward(const char* entryName) const {
        return mOperator.EvaluateEntry(mObject, entryName, mType, mResult);
    }
    // Puts the value into new memory and takes the result's type from T. An argument of a derived
    // class therefore has to be cast to the value type first.
    template <class T>
    bool Give(const T& value) const {
        void* result = FbxTypeAllocate(FbxTypeOf<T>());
        // Up to here the caller's type and result are untouched. Both are set before the value is
        // assigned, so the caller has the memory even if the assignment fails.
        if (!result) return false;
        *mType = FbxTypeOf<T>();
        *mResult = result;
        return FbxTypeAssign(*mType, result, &value);
    }
};

// The wanted result beside it, and whether the input's property is to have what comes out.
struct ReverseCall : Call {
    // Has no type with it: the caller must point to what the function reads, such as a float for
    // ReverseInvert or an FbxDouble3 for ReverseVectorToRadian.
    const void* mIn;
    bool mSetObject;
    // Which input is wanted. Used by ReverseMultiplyDistance, where 0 stands for the distance and
    // 1 for the factor.
    int mIndex;

    template <class T>
    const T& In() const {
        return *static_cast<const T*>(mIn);
    }
    // False when there is no property to write to.
    template <class T>
    bool Feed(const char* entryName, const T& value) const {
        FbxProperty property;
        // Counts as success, so that a caller can have the input computed without changing a
        // property.
        if (!mSetObject) return true;
        if (!mOperator.GetEntryProperty(mObject, entryName, property)) return false;
        property.Set(value);
        return true;
    }
};

// ---- Choices

bool Assign(const Call& call) {
    return call.Forward("X");
}

// Evaluates the chosen branch alone; a failure in the other one doesn't matter.
bool Choose(const Call& call) {
    bool predicate = false;
    return call.Get("predicate", predicate) && call.Forward(predicate ? "ifTrue" : "ifFalse");
}

// The wanted value is taken as the predicate itself, an int that is 0 or not. It is given back
// even when the predicate has no property to write to.
bool ReverseChoose(const ReverseCall& call) {
    call.Feed("predicate", call.In<int>());
    return call.Give(call.In<int>());
}

// Both directions build the entry names here, so they agree: 3 becomes "case_3".
FbxString CaseName(int number) {
    return FbxString("case_") + number;
}

// The default also steps in when the entry of the case exists but can't be evaluated.
bool Switch(const Call& call) {
    int number = 0;
    return call.Get("switch", number) && (call.Forward(CaseName(number)) || call.Forward("default"));
}

// The number of the first case with the wanted value, from 1 on; else 0.
int FindCase(const ReverseCall& call, EFbxType wantedType) {
    // An upper limit for the case numbers, as other entries such as "switch" are counted too. With
    // "switch" and case_0 to case_2 the count is 4, and the try at case_3 is passed over.
    const int count = static_cast<int>(call.mOperator.GetEntryCount());
    for (int number = 1; number < count; ++number) {
        EFbxType type = eFbxUndefined;
        void* value = nullptr;
        if (!call.mOperator.EvaluateEntry(call.mObject, CaseName(number), &type, &value)) continue;
        // The types are compared first, since mIn may be read as wantedType only. The value is
        // freed before the loop goes on or returns.
        const bool isWanted = type == wantedType && FbxTypeCompare(value, call.mIn, type);
        call.mOperator.FreeEvaluationResult(type, value);
        if (isWanted) return number;
    }
    return 0;
}

// Turns a wanted value into the number of its case. With the floats 0.5, 1 and 2 as case_0 to
// case_2, a wanted 2 gives 2. A value that no later case has gives 0, which is also the number of
// the first case.
bool ReverseSwitch(const ReverseCall& call) {
    FbxProperty first;
    if (!call.mOperator.GetEntryProperty(call.mObject, "case_0", first)) return false;
    // The first case stands for the type of them all and decides how the wanted value is read.
    // Types other than these two aren't searched and give 0.
    const FbxDataType dataType = first.GetPropertyDataType();
    int number = 0;
    if (dataType == FbxDouble3DT) number = FindCase(call, eFbxDouble3);
    if (dataType == FbxFloatDT) number = FindCase(call, eFbxFloat);
    call.Feed("switch", number);
    return call.Give(number);
}

// Passes the number on, except that 1 becomes 4.
bool ChooseSpotDistribution(const Call& call) {
    int distribution = 0;
    return call.Get("X", distribution) && call.Give(distribution == 1 ? 4 : distribution);
}

// ---- Numbers

template <class Compute>
bool Calculate(const Call& call, Compute compute) {
    // Both inputs are read as floats, X first. If either is missing, nothing is computed and the
    // call fails.
    float x = 0.0f, y = 0.0f;
    return call.Get("X", x) && call.Get("Y", y) && call.Give(compute(x, y));
}

bool Add(const Call& call) {
    return Calculate(call, [](float x, float y) { return x + y; });
}
bool Subtract(const Call& call) {
    return Calculate(call, [](float x, float y) { return x - y; });
}
bool Multiply(const Call& call) {
    return Calculate(call, [](float x, float y) { return x * y; });
}
bool Power(const Call& call) {
    // Works through the logarithm in double and is narrowed at the end: for 2 and 3, exp(0.693 *
    // 3) is 8. Needs a positive x, as the logarithm of a negative number is NaN.
    return Calculate(call, [](float x, float y) {
        return static_cast<float>(std::exp(std::log(static_cast<double>(x)) * y));
    });
}

bool Invert(const Call& call) {
    float x = 0.0f;
    return call.Get("X", x) && call.Give(1.0f / x);
}
// The reciprocal is its own inverse: a wanted 0.25 puts 4 into X.
bool ReverseInvert(const ReverseCall& call) {
    const float x = 1.0f / call.In<float>();
    return call.Feed("X", x) && call.Give(x);
}

// Any other value counts as no distance.
bool GetDistance(const Call& call, FbxDistance& distance) {
    // Evaluated with its type open, because X may hold something other than a distance. Then the
    // caller's distance stays as it was, and the call still succeeds.
    EFbxType type = eFbxUndefined;
    void* value = nullptr;
    if (!call.mOperator.EvaluateEntry(call.mObject, "X", &type, &value)) return false;
    if (type == eFbxDistance) distance = *static_cast<const FbxDistance*>(value);
    call.mOperator.FreeEvaluationResult(type, value);
    return true;
}

// The distance is brought to metres before it is multiplied, so the result doesn't depend on its
// unit: 200 cm times 3 gives 6.
bool MultiplyDistance(const Call& call) {
    FbxDistance distance;
    float y = 0.0f;
    return GetDistance(call, distance) && call.Get("Y", y) &&
           call.Give(distance.valueAs(FbxSystemUnit::m) * y);
}

// One product can't tell its two factors apart, so the whole of it goes into X, and Y becomes 1.
bool ReverseMultiplyDistance(const ReverseCall& call) {
    // Both inputs or none.
    const auto feed = [&call](const FbxDistance& distance) {
        // Looked up before X is written, since a missing Y found afterwards would leave X changed
        // alone.
        FbxProperty factor;
        if (call.mSetObject && !call.mOperator.GetEntryProperty(call.mObject, "Y", factor)) return false;
        return call.Feed("X", distance) && call.Feed("Y", 1.0f);
    };
    if (call.mIndex == 0) return feed(call.In<FbxDistance>()) && call.Give(call.In<FbxDistance>());
    FbxDistance distance;
    if (call.mIndex != 1 || !GetDistance(call, distance)) return false;
    // The wanted number is in metres, but X keeps its present unit. If that is centimetres, a
    // wanted 2 becomes 200 cm, which MultiplyDistance turns into 2 again.
    const FbxSystemUnit unit = distance.unit();
    const float value = static_cast<float>(FbxSystemUnit::m.GetConversionFactorTo(unit)) * call.In<float>();
    return feed(FbxDistance(value, unit)) && call.Give(value);
}

// ---- Angles and vectors

constexpr float kDegree = 0.017453292f;
// The inverse of kDegree, 180 / pi, for the way back.
constexpr float kRadian = 57.29578f;
// The same two factors for vectors, whose components are doubles; the float constants would cost
// them digits.
constexpr double kDegreeInDouble = 0.017453292519943295;
constexpr double kRadianInDouble = 57.29577951308232;

FbxDouble3 Scale(const FbxDouble3& vector, double factor) {
    return {vector[0] * factor, vector[1] * factor, vector[2] * factor};
}

bool ToRadian(const Call& call) {
    float x = 0.0f;
    return call.Get("X", x) && call.Give(x * kDegree);
}
// A wanted 1.5708 puts about 90 into X.
bool ReverseToRadian(const ReverseCall& call) {
    const float x = call.In<float>() * kRadian;
    return call.Feed("X", x) && call.Give(x);
}

bool VectorToRadian(const Call& call) {
    FbxDouble3 x;
    return call.Get("X", x) && call.Give(Scale(x, kDegreeInDouble));
}
bool ReverseVectorToRadian(const ReverseCall& call) {
    const FbxDouble3 x = Scale(call.In<FbxDouble3>(), kRadianInDouble);
    return call.Feed("X", x) && call.Give(x);
}

// The angles are in radians: phi is measured from the up axis, theta around it. For rho 2 and both
// angles pi / 2, the point lies 2 to the side, with x and the height about 0.
bool SphericalToCartesian(const Call& call) {
    float rho = 0.0f, theta = 0.0f, phi = 0.0f;
    bool isYUp = false;
    if (!call.Get("rho", rho) || !call.Get("theta", theta) || !call.Get("phi", phi) ||
        !call.Get("YUp", isYUp))
        return false;
    const double radius = rho * std::sin(double{phi});
    const double x = radius * std::cos(double{theta});
    const double side = radius * std::sin(double{theta});
    const double up = rho * std::cos(double{phi});
    // With Y up the side goes to negative Z. This is the Z-up point turned about X, so handedness
    // is kept: (0, 2, 0) becomes (0, 0, -2).
    return call.Give(isYUp ? FbxDouble3(x, up, -side) : FbxDouble3(x, side, up));
}
bool ReverseSphericalToCartesian(const ReverseCall& call) {
    const FbxDouble3& in = call.In<FbxDouble3>();
    const float x = static_cast<float>(in[0]), y = static_cast<float>(in[1]), z = static_cast<float>(in[2]);
    return call.Give(FbxDouble3(std::sqrt(x * x + y * y + z * z), std::atan2(in[0], in[1]),
                                std::atan2(in[2], double{std::sqrt(x * x + y * y)})));
}

// All three inputs are required; there is no default for a missing one.
bool MakeMatrix(const Call& call) {
    FbxDouble3 translation, rotation, scaling;
    if (!call.Get("T", translation) || !call.Get("R", rotation) || !call.Get("S", scaling)) return false;
    const FbxAMatrix matrix{FbxVector4(translation), FbxVector4(rotation), FbxVector4(scaling)};
    // Cast to the base class, as the result must have the type of a plain 4x4 matrix.
    return call.Give(static_cast<const FbxDouble4x4&>(matrix));
}

// ---- Scenes

bool IsSceneYUp(const Call& call) {
    // An object outside a scene has no axis system, so the call fails instead of assuming one.
    const FbxScene* scene = call.mObject->GetScene();
    const FbxGlobalSettings* settings = scene ? scene->GetGlobalSettings() : nullptr;
    int sign = 0;
    // Only a Z axis counts as different.
    return settings && call.Give(settings->GetAxisSystem().GetUpVector(sign) != FbxAxisSystem::eZAxis);
}

// The global transform of the node that is connected to the property behind the input.
template <class Part>
bool GivePartOfTransform(const Call& call, const char* entryName, Part part) {
    // The entry has to lead to a property, because the node is found through that property's
    // connections. The type names are compared as strings, not as pointers.
    const FbxBindingTableEntry* entry = call.mOperator.GetEntryForDestination(entryName);
    if (!entry || FbxString(entry->GetEntryType(true)) != FbxPropertyEntryView::sEntryType) return false;
    FbxProperty property;
    if (!call.mOperator.GetEntryProperty(call.mObject, entryName, property)) return false;
    auto* node = property.GetSrcObject<FbxNode>();
    if (!node) return false;
    // Taken at time 0, so later movement of an animated node isn't seen.
    const FbxVector4 value = part(node->EvaluateGlobalTransform(FbxTime(0), FbxNode::eSourcePivot, true));
    return call.Give(static_cast<const FbxDouble4&>(value));
}

bool GetNodePosition(const Call& call) {
    return GivePartOfTransform(call, "NodePosition", [](const FbxAMatrix& matrix) { return matrix.GetT(); });
}
bool GetNodeDirection(const Call& call) {
    return GivePartOfTransform(call, "NodeDirection", [](const FbxAMatrix& matrix) { return matrix.GetR(); });
}

// ---- Names of UV sets

int GetSymbolId(const char* text) {
    return static_cast<int>(FbxSymbol(text, "UVMapName").GetID());
}

bool FindSymbol(const Call& call) {
    EFbxType type = eFbxUndefined;
    void* value = nullptr;
    if (!call.mOperator.EvaluateEntry(call.mObject, "StringEntry", &type, &value)) return false;
    // Text of its own, converted from whatever type the entry has, so that the evaluated value can
    // be freed before the id is looked up.
    FbxString text;
    FbxTypeCopy(&text, eFbxString, value, type);
    call.mOperator.FreeEvaluationResult(type, value);
    return call.Give(GetSymbolId(text));
}
bool ReverseFindSymbol(const ReverseCall& call) {
    const int id = GetSymbolId(FbxString("UVChannel_") + call.In<int>());
    return call.Feed("StringEntry", FbxString("UVChannel_") + id) && call.Give(id);
}

// ---- The classes

struct Code {
    // The name under which the function is registered and later taken off again.
    const char* mName;
    bool (*mEvaluate)(const Call& call);
    // Null when the function doesn't run backwards.
    bool (*mReverse)(const ReverseCall& call) = nullptr;
};

// Makes a class of its own from each row, since a function is registered by class. The row is a
// reference parameter and so needs static storage, which the constants below have.
template <const Code& Row>
class BuiltInFunction : public FbxBindingOperator::Function {
public:
    static constexpr const char* FunctionName = Row.mName;

    bool Evaluate(const FbxBindingOperator* op, const FbxObject* object, EFbxType* type,
                  void** result) const override {
        // The pointers are checked here once, so the functions above use the operator and the
        // object without checks.
        return op && object && type && result && Row.mEvaluate({*op, object, type, result});
    }
    bool ReverseEvaluate(const FbxBindingOperator* op, const FbxObject* object, const void* in, void** out,
                         EFbxType* outType, bool setObj, int index) const override {
        // A row without a reverse function fails here before anything is written. The inner braces
        // fill the Call part; out and outType change places in it.
        return Row.mReverse && op && object && in && out && outType &&
               Row.mReverse({{*op, object, outType, out}, in, setObj, index});
    }
};

constexpr Code kAssign{"AssignOp", Assign};
constexpr Code kConditional{"ConditionalOperator", Choose, ReverseChoose};
constexpr Code kSwitch{"SwitchOperator", Switch, ReverseSwitch};
constexpr Code kTRSToMatrix{"TRSToMatrix", MakeMatrix};
constexpr Code kAdd{"AddOp", Add};
constexpr Code kSubstract{"SubstractOp", Subtract};
constexpr Code kMultiply{"MultiplyOp", Multiply};
constexpr Code kMultiplyDist{"MultiplyDistOp", MultiplyDistance, ReverseMultiplyDistance};
constexpr Code kOneOverX{"OneOverXOp", Invert, ReverseInvert};
constexpr Code kPower{"PowerOp", Power};
constexpr Code kDegreeToRadian{"DegreeToRadian", ToRadian, ReverseToRadian};
constexpr Code kVectorDegree{"VectorDegreeToVectorRadian", VectorToRadian, ReverseVectorToRadian};
constexpr Code kSpherical{"SphericalToCartesian", SphericalToCartesian, ReverseSphericalToCartesian};
constexpr Code kIsYup{"IsSceneYUp", IsSceneYUp};
constexpr Code kSymbolID{"SymbolIDOp", FindSymbol, ReverseFindSymbol};
constexpr Code kSpotDistribution{"SpotDistributionChooser", ChooseSpotDistribution};
constexpr Code kNodePosition{"NodePosition", GetNodePosition};
constexpr Code kNodeDirection{"NodeDirection", GetNodeDirection};

using FbxAssignBOF = BuiltInFunction<kAssign>;
using FbxConditionalBOF = BuiltInFunction<kConditional>;
using FbxSwitchBOF = BuiltInFunction<kSwitch>;
using FbxTRSToMatrixBOF = BuiltInFunction<kTRSToMatrix>;
using FbxAddBOF = BuiltInFunction<kAdd>;
using FbxSubstractBOF = BuiltInFunction<kSubstract>;
using FbxMultiplyBOF = BuiltInFunction<kMultiply>;
using FbxMultiplyDistBOF = BuiltInFunction<kMultiplyDist>;
using FbxOneOverXBOF = BuiltInFunction<kOneOverX>;
using FbxPowerBOF = BuiltInFunction<kPower>;
using FbxDegreeToRadianBOF = BuiltInFunction<kDegreeToRadian>;
using FbxVectorDegreeToVectorRadianBOF = BuiltInFunction<kVectorDegree>;
using FbxSphericalToCartesianBOF = BuiltInFunction<kSpherical>;
using FbxIsYupBOF = BuiltInFunction<kIsYup>;
using FbxSymbolIDBOF = BuiltInFunction<kSymbolID>;
using FbxSpotDistributionChooserBOF = BuiltInFunction<kSpotDistribution>;
using FbxNodePositionBOF = BuiltInFunction<kNodePosition>;
using FbxNodeDirectionBOF = BuiltInFunction<kNodeDirection>;

// Registers and unregisters from the same list, so the two can't drift apart. A new function needs
// a row, an alias and a place in BuiltInFunctions.
template <class... Functions>
struct FunctionList {
    static void Register() {
        (FbxBindingOperator::FunctionRegistry::RegisterFunctionCreator(*kCreator<Functions>), ...);
    }
    static void Unregister() {
        (FbxBindingOperator::FunctionRegistry::UnregisterFunctionCreator(Functions::FunctionName), ...);
    }

private:
    // One creator for each class, with static storage, so that it is still there after Register
    // has returned.
    template <class Function>
    static inline const FbxImmortal<FbxBindingOperator::FunctionCreator<Function>> kCreator;
};

using BuiltInFunctions =
    FunctionList<FbxAssignBOF, FbxConditionalBOF, FbxSwitchBOF, FbxTRSToMatrixBOF, FbxAddBOF, FbxSubstractBOF,
                 FbxMultiplyBOF, FbxMultiplyDistBOF, FbxOneOverXBOF, FbxPowerBOF, FbxDegreeToRadianBOF,
                 FbxVectorDegreeToVectorRadianBOF, FbxSphericalToCartesianBOF, FbxIsYupBOF, FbxSymbolIDBOF,
                 FbxSpotDistributionChooserBOF, FbxNodePositionBOF, FbxNodeDirectionBOF>;

}  // namespace

// Makes the functions above available to operators by name; UnregisterFunctions takes the same
// names off again.
void FbxBindingOperator::RegisterFunctions() {
    BuiltInFunctions::Register();
}

void FbxBindingOperator::UnregisterFunctions() {
    BuiltInFunctions::Unregister();
}

}  // namespace fbxsdk
