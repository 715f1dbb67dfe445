/* What only a C compiler can tell: the header stands alone in C, and all functions link from it. */
#include "interface/Tarnweld.h"

/* Both counters last as long as the process and are not reset, so a second run of UseAllFunctions
   would count the failures of the first again. */
static int calls = 0;
static int failures = 0;

/* Takes the wanted answer as well, so that a refusal can be the right one. A wrong answer doesn't
   stop the run, and the functions after it are still called. */
static void expect(bool actual, bool wanted) {
    ++calls;
    if (actual != wanted) ++failures;
}

/* Calls all 35 functions on a small rig, with files beside `path`; the number of wrong answers. */
int UseAllFunctions(const char* path) {
    char text[256];
    int number = 0;
    float scale = 0.0f;
    bool flag = false;

    expect(GetVersion(text, sizeof text), true);
    expect(InitializeFbxSdk(), true);
    /* The converted rate feeds the next call and must come back as 24 two lines further down. */
    expect(TryConvertToFbxFramerate(24, &number, &flag), true);
    expect(SetGlobalFramerate(number), true);
    expect(GetGlobalFramerate(&number), true);
    expect(number == 24, true);
    expect(SetGlobalFileScale(0.01f), true);
    expect(GetGlobalFileScale(&scale), true);

    expect(SelectRootNode(), true);
    expect(AddChildNode("Hips", true), true);
    expect(SetSelectedNodePosition(0.0f, 1.0f, 0.0f, 0.01f), true);
    expect(SetSelectedNodeRotation(0.0f, 0.0f, 0.0f, 1.0f), true);
    expect(SetSelectedNodeScale(1.0f, 1.0f, 1.0f), true);
    expect(GetRotationOrderOfSelectedNode(&number), true);
    expect(GetNameOfSelectedNode(text, sizeof text), true);

    expect(AddAnimationStack("Walk"), true);
    expect(SetCurrentAnimationStackStopFrame(24), true);
    /* Three keys at the seconds 0, 1 and 2 give the filters and reductions below something to work
       on. */
    for (int key = 0; key < 3; ++key) {
        expect(AddPositionKeyToSelectedNode(TARNWELD_LINEAR, key, 0.0f, 1.0f, 0.0f, 0.01f), true);
        expect(AddRotationKeyToSelectedNode(TARNWELD_LINEAR, key, 0.0f, 0.0f, 0.0f, 1.0f), true);
        expect(AddScaleKeyToSelectedNode(TARNWELD_LINEAR, key, 1.0f, 1.0f, 1.0f), true);
    }
    expect(EnsureEulerContinuityOnSelectedNode(), true);
    expect(ApplyRotationUnrollFilterOnSelectedNode(), true);
    expect(ReducePositionKeysOnSelectedNode(true, 0.1f, 1.0f), true);
    expect(ReduceRotationKeysOnSelectedNode(true, 0.1f, 1.0f), true);
    expect(ReduceScaleKeysOnSelectedNode(true, 0.1f, 1.0f), true);

    expect(ExportToFile(path, true, 13), true);
    /* Walk is taken away before the import, so the one stack counted afterwards comes from the
       file. */
    expect(RemoveAnimationStack(&flag, "Walk"), true);
    expect(ImportFromFile(path), true);
    expect(GetNumAnimationStacks(&number), true);
    expect(number == 1, true);
    expect(GetAnimationStackName(0, text, sizeof text), true);

    expect(SelectNodeByPath("Hips", &flag), true);
    expect(flag, true);
    expect(GetNumChildNodes(&number), true);
    expect(SelectParentNode(), true);
    expect(SelectChildNode(0), true);
    /* Going to the parent and back to its child 0 has selected Hips again, which has no children,
       so this call must fail and leave the message read below. */
    expect(SelectChildNode(1), false);
    GetLastErrorMessage(text, sizeof text);
    expect(text[0] == 'C', true);
    DestroyFbxSdk();
    return calls > 0 ? failures : -1;
}
