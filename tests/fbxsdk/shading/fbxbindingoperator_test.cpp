/*
 * Evaluates shading operators by function name, forwards from their inputs to a result and
 * backwards from a result to an input. A test creates an operator in the implementation and binds
 * its inputs to properties of the shaded object, to constants or to other operators, then compares
 * the value that comes out. Evaluate and Reverse wrap the untyped results of the operator, check
 * their type and free them. Inputs are looked up at evaluation time, so a test can change a
 * property between two calls and see the operator follow it.
 */
#include "fbxsdk/shading/fbxbindingoperator.h"

#include <cmath>
#include <string>
#include <tuple>

#include "fbxsdk/document/fbxaxissystem.h"
#include "fbxsdk/document/fbxglobalsettings.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxdistance.h"
#include "fbxsdk/objects/fbxsymbol.h"
#include "fbxsdk/shading/fbximplementation.h"
#include "tests/support/scenetest.h"

namespace fbxsdk {
namespace {

// The operators and constants belong to mImplementation, while property entries are resolved on
// mObject, which is passed to each evaluation.
class BindingOperatorTest : public SceneTest {
protected:
    void SetUp() override {
        SceneTest::SetUp();
        mObject = FbxObject::Create(mScene, "shaded");
        mImplementation = FbxImplementation::Create(mScene, "shader");
    }

    FbxBindingOperator* NewOperator(const char* function, const char* name = "result") {
        return mImplementation->AddNewBindingOperator(name, function);
    }
    // The destination is the name of the operator's input, and the source is the name of what is
    // read: a property, a constant or another operator, depending on the type. The flag applies
    // the type to the source side.
    static void Bind(FbxBindingOperator* op, const char* input, const char* source,
                     const char* type = FbxPropertyEntryView::sEntryType) {
        FbxBindingTableEntry& entry = op->AddNewEntry();
        entry.SetDestination(input);
        entry.SetSource(source);
        entry.SetEntryType(type, true);
    }
    // An input that reads a new property of the shaded object.
    template <class T>
    FbxProperty Feed(FbxBindingOperator* op, const char* input, const FbxDataType& dataType, const T& value) {
        // The current number of properties makes the name unique as long as none is removed from
        // the object.
        const std::string name = "property" + std::to_string(mObject->GetFlatPropertyCount());
        FbxProperty property = FbxProperty::Create(mObject, dataType, name.c_str());
        property.Set(value);
        Bind(op, input, name.c_str());
        return property;
    }
    // Fails the test when the result is of another type.
    template <class T>
    bool Evaluate(const FbxBindingOperator* op, T& value) {
        // The operator hands out the result as untyped memory that has to be freed with the type
        // that came with it. When evaluation fails, value keeps what it had.
        EFbxType type = eFbxUndefined;
        void* result = nullptr;
        if (!op->Evaluate(mObject, &type, &result)) return false;
        EXPECT_EQ(type, FbxTypeOf<T>());
        if (type == FbxTypeOf<T>()) value = *static_cast<const T*>(result);
        op->FreeEvaluationResult(type, result);
        return true;
    }
    // The index picks the input to solve for. The true passed to ReverseEvaluate also stores the
    // result in the property behind that input, which several tests read back.
    template <class T, class In>
    bool Reverse(const FbxBindingOperator* op, const In& in, T& value, int index = 0) {
        EFbxType type = eFbxUndefined;
        void* result = nullptr;
        if (!op->ReverseEvaluate(mObject, &in, &result, &type, true, index)) return false;
        EXPECT_EQ(type, FbxTypeOf<T>());
        if (type == FbxTypeOf<T>()) value = *static_cast<const T*>(result);
        op->FreeEvaluationResult(type, result);
        return true;
    }

    FbxObject* mObject = nullptr;
    FbxImplementation* mImplementation = nullptr;
};

TEST_F(BindingOperatorTest, CalculatesWithTwoNumbers) {
    // With X = 3 and Y = 2: 3 + 2, 3 - 2, 3 * 2 and 3 to the power of 2.
    const struct {
        const char* mFunction;
        float mResult;
    } cases[] = {{"AddOp", 5.0f}, {"SubstractOp", 1.0f}, {"MultiplyOp", 6.0f}, {"PowerOp", 9.0f}};
    for (const auto& [function, expected] : cases) {
        FbxBindingOperator* op = NewOperator(function);
        float result = 0.0f;
        Feed(op, "X", FbxFloatDT, 3.0f);
        // A missing input makes the evaluation fail rather than count as zero.
        EXPECT_FALSE(Evaluate(op, result)) << function;
        // Y is a double on purpose: it is converted, and the result is still a float.
        Feed(op, "Y", FbxDoubleDT, 2.0);
        EXPECT_TRUE(Evaluate(op, result)) << function;
        EXPECT_FLOAT_EQ(result, expected) << function;
    }
    float result = 0.0f;
    // An unknown function can be created, and only its evaluation fails.
    EXPECT_FALSE(Evaluate(NewOperator("UnknownOp"), result));
}

TEST_F(BindingOperatorTest, ReadsConstantsAndOtherOperators) {
    FbxProperty constant = FbxProperty::Create(mImplementation->GetConstants(), FbxFloatDT, "two");
    constant.Set(2.0f);
    FbxBindingOperator* inner = NewOperator("AddOp", "inner");
    Feed(inner, "X", FbxFloatDT, 1.0f);
    Bind(inner, "Y", "two", FbxConstantEntryView::sEntryType);
    FbxBindingOperator* outer = NewOperator("MultiplyOp");
    Bind(outer, "X", "inner", FbxOperatorEntryView::sEntryType);
    Bind(outer, "Y", "two", FbxConstantEntryView::sEntryType);
    float result = 0.0f;
    EXPECT_TRUE(Evaluate(outer, result));
    // The inner operator gives 1 + 2 = 3, and the outer one 3 * 2 = 6.
    EXPECT_EQ(result, 6.0f);
    // EvaluateEntry converts to the type of the variable it fills, so a single float spreads over
    // all three components.
    FbxDouble3 vector;
    EXPECT_TRUE(outer->EvaluateEntry(mObject, "Y", &vector));
    EXPECT_EQ(vector, FbxDouble3(2.0, 2.0, 2.0));
    // Constants and other operators are found through the implementation. Once the outer operator
    // is disconnected from it, neither of its inputs can be resolved.
    mImplementation->DisconnectSrcObject(outer);
    EXPECT_FALSE(Evaluate(outer, result));
    // Compounds have no value.
    FbxProperty::Create(mObject, FbxCompoundDT, "compound");
    FbxBindingOperator* assign = NewOperator("AssignOp");
    Bind(assign, "X", "compound");
    EXPECT_FALSE(Evaluate(assign, result));
}

TEST_F(BindingOperatorTest, ChainsEnd) {
    float result = 0.0f;
    FbxBindingOperator* own = NewOperator("AssignOp", "own");
    // Its input is its own result, so without a guard the evaluation would call itself until the
    // stack is used up.
    Bind(own, "X", "own", FbxOperatorEntryView::sEntryType);
    EXPECT_FALSE(Evaluate(own, result));
    // Each asks the next one twice, and the last has a value.
    for (int i = 0; i < 18; ++i) {
        // Each level doubles the number of readings of the level below, so the work grows as a
        // power of two although the chain is short.
        FbxBindingOperator* op = NewOperator("AddOp", ("n" + std::to_string(i)).c_str());
        const std::string next = "n" + std::to_string(i + 1);
        Bind(op, "X", next.c_str(), FbxOperatorEntryView::sEntryType);
        Bind(op, "Y", next.c_str(), FbxOperatorEntryView::sEntryType);
    }
    Feed(NewOperator("AssignOp", "n18"), "X", FbxFloatDT, 1.0f);
    // From n0 it takes 18 doublings, or 262144 readings of n18, and the evaluation gives up. From
    // n8 it takes ten, which gives 1.0 * 2^10 = 1024.
    EXPECT_FALSE(Evaluate(mImplementation->GetOperatorByTargetName("n0"), result));
    EXPECT_TRUE(Evaluate(mImplementation->GetOperatorByTargetName("n8"), result));
    EXPECT_EQ(result, 1024.0f);
}

TEST_F(BindingOperatorTest, Chooses) {
    FbxBindingOperator* conditional = NewOperator("ConditionalOperator");
    Feed(conditional, "predicate", FbxBoolDT, true);
    Feed(conditional, "ifTrue", FbxIntDT, 1);
    Feed(conditional, "ifFalse", FbxIntDT, 2);
    int result = 0;
    EXPECT_TRUE(Evaluate(conditional, result));
    EXPECT_EQ(result, 1);
    // Going backwards with 0 switches the predicate off, so the next evaluation takes the 2 of
    // ifFalse.
    EXPECT_TRUE(Reverse(conditional, 0, result));
    EXPECT_TRUE(Evaluate(conditional, result));
    EXPECT_EQ(result, 2);

    FbxBindingOperator* choice = NewOperator("SwitchOperator");
    // The value selects the input whose name ends in the same number: 2 gives case_2.
    FbxProperty number = Feed(choice, "switch", FbxIntDT, 2);
    Feed(choice, "case_0", FbxFloatDT, 0.5f);
    Feed(choice, "case_1", FbxFloatDT, 1.5f);
    Feed(choice, "case_2", FbxFloatDT, 2.5f);
    Feed(choice, "default", FbxFloatDT, -1.0f);
    float value = 0.0f;
    EXPECT_TRUE(Evaluate(choice, value));
    EXPECT_EQ(value, 2.5f);
    // There is no case_7, so the default is used.
    number.Set(7);
    EXPECT_TRUE(Evaluate(choice, value));
    EXPECT_EQ(value, -1.0f);
    // Backwards it looks for the case with the given value. 1.5 belongs to case_1, so 1 is
    // returned and also written to the switch property.
    EXPECT_TRUE(Reverse(choice, 1.5f, result));
    EXPECT_EQ(result, 1);
    EXPECT_EQ(number.Get<int>(), 1);

    // The chooser translates between two numberings: 1 becomes 4, but 2 stays 2.
    FbxBindingOperator* spot = NewOperator("SpotDistributionChooser");
    FbxProperty distribution = Feed(spot, "X", FbxIntDT, 1);
    EXPECT_TRUE(Evaluate(spot, result));
    EXPECT_EQ(result, 4);
    distribution.Set(2);
    EXPECT_TRUE(Evaluate(spot, result));
    EXPECT_EQ(result, 2);
}

TEST_F(BindingOperatorTest, RunsBackwards) {
    float result = 0.0f;
    // The first number is what the operator should give and the second the X that leads there: 1 /
    // 4 = 0.25, and 180 degrees for pi. The forward evaluation at the end of the loop must return
    // to the first number.
    for (const auto& [function, in, out] :
         {std::tuple("OneOverXOp", 4.0f, 0.25f), std::tuple("DegreeToRadian", 3.1415927f, 180.0f)}) {
        FbxBindingOperator* op = NewOperator(function);
        EXPECT_FALSE(Reverse(op, in, result)) << "there is no property to write to";
        FbxProperty x = Feed(op, "X", FbxFloatDT, 1.0f);
        EXPECT_TRUE(Reverse(op, in, result));
        EXPECT_FLOAT_EQ(result, out);
        EXPECT_FLOAT_EQ(x.Get<float>(), out);
        EXPECT_TRUE(Evaluate(op, result));
        EXPECT_FLOAT_EQ(result, in);
    }
    FbxBindingOperator* distance = NewOperator("MultiplyDistOp");
    // The distance enters the product in metres: 250 cm are 2.5, and 2.5 * 2 = 5.
    FbxProperty x = Feed(distance, "X", FbxDistanceDT, FbxDistance(250.0f, FbxSystemUnit::cm));
    Feed(distance, "Y", FbxFloatDT, 2.0f);
    EXPECT_TRUE(Evaluate(distance, result));
    EXPECT_FLOAT_EQ(result, 5.0f);
    // With index 1 the 3 is taken as metres and becomes 300 cm. Y has no part in it, or the result
    // would be 150 cm. Index 2 is refused.
    EXPECT_TRUE(Reverse(distance, 3.0f, result, 1));
    EXPECT_FLOAT_EQ(result, 300.0f);
    EXPECT_TRUE(x.Get<FbxDistance>() == FbxDistance(300.0f, FbxSystemUnit::cm));
    EXPECT_FALSE(Reverse(distance, 3.0f, result, 2));
}

TEST_F(BindingOperatorTest, Vectors) {
    FbxBindingOperator* radian = NewOperator("VectorDegreeToVectorRadian");
    Feed(radian, "X", FbxDouble3DT, FbxDouble3(180.0, 90.0, 0.0));
    FbxDouble3 vector;
    EXPECT_TRUE(Evaluate(radian, vector));
    // The arc cosine of 0 is half of pi, which is 90 degrees in radians.
    EXPECT_DOUBLE_EQ(vector[1], std::acos(0.0));

    FbxBindingOperator* sphere = NewOperator("SphericalToCartesian");
    Feed(sphere, "rho", FbxFloatDT, 2.0f);
    Feed(sphere, "theta", FbxFloatDT, 0.5f);
    Feed(sphere, "phi", FbxFloatDT, 0.25f);
    FbxProperty yUp = Feed(sphere, "YUp", FbxBoolDT, false);
    EXPECT_TRUE(Evaluate(sphere, vector));
    // With Z up, phi is measured from the Z axis and theta turns around it, so the height rho *
    // cos(phi) is in the last component.
    EXPECT_DOUBLE_EQ(vector[1], 2.0 * std::sin(0.25) * std::sin(0.5));
    EXPECT_DOUBLE_EQ(vector[2], 2.0 * std::cos(0.25));
    // With Y up the height moves to the second component, and the former Y goes to the third with
    // its sign changed. That is a rotation about X, whereas a plain swap of the two would mirror
    // the result.
    yUp.Set(true);
    EXPECT_TRUE(Evaluate(sphere, vector));
    EXPECT_DOUBLE_EQ(vector[1], 2.0 * std::cos(0.25));
    EXPECT_DOUBLE_EQ(vector[2], -2.0 * std::sin(0.25) * std::sin(0.5));

    FbxBindingOperator* matrix = NewOperator("TRSToMatrix");
    FbxDouble4x4 result;
    Feed(matrix, "T", FbxDouble3DT, FbxDouble3(1.0, 2.0, 3.0));
    Feed(matrix, "R", FbxDouble3DT, FbxDouble3());
    // All three parts are needed, so a missing scale is not taken as 1.
    EXPECT_FALSE(Evaluate(matrix, result));
    Feed(matrix, "S", FbxDouble3DT, FbxDouble3(2.0, 2.0, 2.0));
    EXPECT_TRUE(Evaluate(matrix, result));
    // The translation is in the last row, and with no rotation the scale stands on the diagonal.
    EXPECT_EQ(result[3], FbxDouble4(1.0, 2.0, 3.0, 1.0));
    EXPECT_EQ(result[0][0], 2.0);
}

TEST_F(BindingOperatorTest, AsksTheScene) {
    bool isYUp = false;
    // It has no inputs. The answer comes from the scene's settings at the time of the call, so the
    // same operator follows the change of axes.
    FbxBindingOperator* up = NewOperator("IsSceneYUp");
    mScene->GetGlobalSettings()->SetAxisSystem(FbxAxisSystem::MotionYUp);
    EXPECT_TRUE(Evaluate(up, isYUp));
    EXPECT_TRUE(isYUp);
    mScene->GetGlobalSettings()->SetAxisSystem(FbxAxisSystem::ModelerZUp);
    EXPECT_TRUE(Evaluate(up, isYUp));
    EXPECT_FALSE(isYUp);

    FbxNode* node = NewNode("lamp", mScene->GetRootNode());
    node->LclTranslation.Set(FbxDouble3(1.0, 2.0, 3.0));
    node->LclRotation.Set(FbxDouble3(0.0, 45.0, 0.0));
    // The entry refers to this property, which happens to share its name with the node. The node
    // is reached only through the connection, so the first evaluation fails although a node called
    // "lamp" exists.
    FbxProperty link = FbxProperty::Create(mObject, FbxStringDT, "lamp");
    FbxDouble4 vector;
    FbxBindingOperator* position = NewOperator("NodePosition");
    Bind(position, "NodePosition", "lamp");
    EXPECT_FALSE(Evaluate(position, vector));
    link.ConnectSrcObject(node);
    EXPECT_TRUE(Evaluate(position, vector));
    // The fourth component is 0, not 1.
    EXPECT_EQ(vector, FbxDouble4(1.0, 2.0, 3.0, 0.0));
    FbxBindingOperator* direction = NewOperator("NodeDirection");
    Bind(direction, "NodeDirection", "lamp");
    EXPECT_TRUE(Evaluate(direction, vector));
    // The result holds the node's rotation angles in degrees rather than a unit vector, with a
    // small tolerance for rounding.
    EXPECT_NEAR(vector[1], 45.0, 1e-9);

    FbxBindingOperator* symbol = NewOperator("SymbolIDOp");
    FbxProperty name = Feed(symbol, "StringEntry", FbxStringDT, FbxString("map1"));
    int id = 0;
    EXPECT_TRUE(Evaluate(symbol, id));
    // The ID is that of the symbol with this text in the scope "UVMapName", so another scope
    // wouldn't do.
    EXPECT_EQ(id, static_cast<int>(FbxSymbol("map1", "UVMapName").GetID()));
    // Backwards, a number becomes a channel name. That name is stored in the string property, and
    // the ID of its symbol is returned.
    EXPECT_TRUE(Reverse(symbol, 3, id));
    EXPECT_EQ(id, static_cast<int>(FbxSymbol("UVChannel_3", "UVMapName").GetID()));
    EXPECT_EQ(std::string(name.Get<FbxString>()), "UVChannel_" + std::to_string(id));
}

}  // namespace
}  // namespace fbxsdk
