/* Drives the library as an application does: builds a small walking skeleton, keys and filters it, saves it
 * in both encodings and reads it back. */
#include <math.h>
#include <stdio.h>
#include <stdlib.h>

#include "Tarnweld.h"

/* Stops with the library's own words when a call failed. */
static void check(bool done) {
    char message[512] = "";
    if (done) return;
    GetLastErrorMessage(message, sizeof message);
    fprintf(stderr, "failed: %s\n", message);
    exit(1);
}

static void build_leg(const char* thigh, const char* knee, const char* foot, float side) {
    bool found;
    check(SelectNodeByPath("Hips", &found));
    check(AddChildNode(thigh, true) && SetSelectedNodePosition(side, 0.0f, 0.0f, 0.01f));
    check(AddChildNode(knee, true) && SetSelectedNodePosition(0.0f, -0.45f, 0.0f, 0.01f));
    check(AddChildNode(foot, true) && SetSelectedNodePosition(0.0f, -0.45f, 0.0f, 0.01f));
}

/* One second of walking: the thigh swings about X, `phase` turns ahead. */
static void swing(const char* path, double phase) {
    bool found;
    check(SelectNodeByPath(path, &found));
    for (int frame = 0; frame <= 30; ++frame) {
        const double half_angle = 0.25 * sin(6.283185307 * (frame / 30.0 + phase));
        check(AddRotationKeyToSelectedNode(TARNWELD_CUBIC, frame / 30.0, (float)sin(half_angle), 0.0f, 0.0f,
                                           (float)cos(half_angle)));
    }
    check(ApplyRotationUnrollFilterOnSelectedNode());
    check(ReduceRotationKeysOnSelectedNode(false, 0.05f, 1.0f));
}

static void report(const char* path) {
    char clip[64];
    int clips, children;
    check(ImportFromFile(path));
    check(GetNumAnimationStacks(&clips) && GetAnimationStackName(0, clip, sizeof clip));
    check(SelectRootNode() && SelectChildNode(0) && GetNumChildNodes(&children));
    printf("%s: %d clip (%s), hips with %d legs\n", path, clips, clip, children);
}

int main(void) {
    char version[16];
    check(GetVersion(version, sizeof version));
    printf("tarnweld %s\n", version);

    check(InitializeFbxSdk());
    check(SetGlobalFileScale(0.01f) && SetGlobalFramerate(7)); /* 7: 30 frames a second */
    check(AddChildNode("Hips", true) && SetSelectedNodePosition(0.0f, 0.95f, 0.0f, 0.01f));
    build_leg("LeftThigh", "LeftKnee", "LeftFoot", 0.1f);
    build_leg("RightThigh", "RightKnee", "RightFoot", -0.1f);
    check(AddAnimationStack("Walk") && SetCurrentAnimationStackStopFrame(30));
    swing("Hips/LeftThigh", 0.0);
    swing("Hips/RightThigh", 0.5);
    check(ExportToFile("walk.fbx", true, 13) && ExportToFile("walk-ascii.fbx", false, 13));
    report("walk.fbx");
    report("walk-ascii.fbx");
    DestroyFbxSdk();
    return 0;
}
