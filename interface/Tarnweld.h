/* The C interface of the library: set-up, the rig, its animation, and files in and out.
 *
 * Threads: the library keeps one scene for the whole process. Call it from one thread at a time.
 *
 * Results: every function that returns a value returns true when it did what it was asked. After false,
 * GetLastErrorMessage tells why; a later success leaves that text alone. Nothing is thrown to the caller.
 *
 * Text buffers: a function that hands out text takes a buffer and its capacity in bytes. It writes the whole
 * text with its end, or fails and writes nothing: a text is never cut. The text has to be shorter than the
 * capacity. All text, paths included, is UTF-8.
 *
 * Order of calls: InitializeFbxSdk; then ImportFromFile, or AddChildNode for each node of a new rig;
 * selection and transforms; AddAnimationStack, which makes the new stack the one that takes keys; keys and
 * filters; ExportToFile; DestroyFbxSdk. Frame rate and file scale can be set at any time in between, but the
 * frame rate before a stop frame, which counts in it.
 *
 * Positions and rotations are the caller's, in a coordinate system mirrored along X: right-handed data, as in
 * BVH files, goes in as (-x, y, z) and (x, -y, -z, w). A `scale` above 0 is the size of one scene unit in the
 * caller's units. Rotations are quaternions of length 1.
 */
#ifndef TARNWELD_H
#define TARNWELD_H

#include <stdbool.h>

#ifdef __cplusplus
extern "C" {
#endif

/* How a curve goes on from a key. After a constant key it has the next key's value at once: give the value of
 * a stretch to the key that ends it. */
enum { TARNWELD_CUBIC = 0, TARNWELD_LINEAR = 1, TARNWELD_CONSTANT = 2 };

/* -- Set-up -- */

/* Writes the library's version. Works at any time. */
bool GetVersion(char* pStr, int capacity);
/* Starts with an empty scene and selects its root node. */
bool InitializeFbxSdk(void);
/* Frees everything. Harmless when there is nothing to free. */
void DestroyFbxSdk(void);
/* Writes the text of the last failure; empty when there was none. A buffer that is too small stays as it is.
 * Behind "Animation layer is null." stands a key or filter before the first AddAnimationStack since the
 * start, an import or the removal of the stack that took the keys. */
void GetLastErrorMessage(char* buffer, int capacity);

/* -- The selected node -- */

bool SelectRootNode(void);
/* Counts the selected node's children. */
bool GetNumChildNodes(int* pNumChildNodes);
bool SelectChildNode(int index);
bool SelectParentNode(void);
/* Selects the node at a path of names below the root, such as "Hips/Spine"; an empty path is the root. A path
 * that leads nowhere is no failure: it leaves the selection and sets *found to false. A node with a "/" in
 * its name is reached by SelectChildNode alone. */
bool SelectNodeByPath(const char* path, bool* found);
bool GetNameOfSelectedNode(char* pStr, int capacity);
/* Writes 0 XYZ, 1 XZY, 2 YZX, 3 YXZ, 4 ZXY, 5 ZYX or 6 spheric XYZ; the first axis turns first. */
bool GetRotationOrderOfSelectedNode(int* pRotationOrder);
/* Adds a node under the selected one, as a joint of a skeleton or a plain one, and selects it. */
bool AddChildNode(const char* name, bool skeleton);
/* What these three give the root node isn't saved; its keys are. */
bool SetSelectedNodePosition(float x, float y, float z, float scale);
/* Sets the node's own rotation. On a joint with a pre- or post-rotation that is only a part of the whole
 * local one, which AddRotationKeyToSelectedNode takes. */
bool SetSelectedNodeRotation(float x, float y, float z, float w);
bool SetSelectedNodeScale(float x, float y, float z);

/* -- Animation stacks: one for each clip -- */

bool GetNumAnimationStacks(int* pNumAnimationStacks);
bool GetAnimationStackName(int index, char* pName, int capacity);
/* Removes the first stack of that name with its keys; *removed tells whether there was one. */
bool RemoveAnimationStack(bool* removed, const char* pName);
/* Adds a stack, which takes all keys from now on. Without SetCurrentAnimationStackStopFrame it has no length
 * of its own: files say that it lasts as long as its keys, or nothing when its name is "Default". */
bool AddAnimationStack(const char* name);
/* Makes the stack that takes keys last from frame 0 to this one. Frame 0 counts as none. */
bool SetCurrentAnimationStackStopFrame(int frame);

/* -- Keys of the selected node; a key at the same time is replaced -- */

/* The keys hold the position less the node's scaling pivot, which loaded nodes may have;
 * SetSelectedNodePosition takes nothing off. */
bool AddPositionKeyToSelectedNode(int interpolation, double seconds, float x, float y, float z, float scale);
bool AddRotationKeyToSelectedNode(int interpolation, double seconds, float x, float y, float z, float w);
bool AddScaleKeyToSelectedNode(int interpolation, double seconds, float x, float y, float z);

/* Takes out the jumps of whole turns between rotation keys, one curve at a time. The motion between the keys
 * may still take odd ways: for that call ApplyRotationUnrollFilterOnSelectedNode. */
bool EnsureEulerContinuityOnSelectedNode(void);
/* Picks for each rotation key the angles closest to the key before. */
bool ApplyRotationUnrollFilterOnSelectedNode(void);
/* Remove keys that the curve does without, or only those of stretches that don't change. Unroll rotations
 * first: a reduced curve has too few keys to tell a jump from a turn. The tolerance counts in the caller's
 * units, for rotations in degrees, and is divided by `scale` for these and for scales, too: pass 1 there.
 * Unless only constant keys go, those that stay become cubic, and a node with a single key is refused with
 * "Key reduction failed". Rotations that an imported file interpolates by quaternions keep their keys. */
bool ReducePositionKeysOnSelectedNode(bool constantKeysOnly, float tolerance, float scale);
bool ReduceRotationKeysOnSelectedNode(bool constantKeysOnly, float tolerance, float scale);
bool ReduceScaleKeysOnSelectedNode(bool constantKeysOnly, float tolerance, float scale);

/* -- Files -- */

/* Replaces the scene's content by the file's. The selection returns to the root node when its node went.
 * "Unexpected file type" means that there is no such file, that it may not be read, or that it is no FBX
 * file. A file that turns out damaged while it is read leaves a part of it in the scene.
 * Pictures inside the file are written into a folder NAME.fbm beside it, or into the temporary folder when
 * that can't be written; where neither can, they are left out, and the answer is still true. They replace
 * files of the same name there, and ExportToFile only links them. */
bool ImportFromFile(const char* path);
/* Writes the scene. The version indexes 6 to 13 write FBX 7.1, 7.2, 7.3, 7.4, 7.5, 7.5, 7.7 and 7.7; any
 * other writes 7.7, too. Those from 6 to 10 leave sounds out. A path that doesn't end in ".fbx" or ".FBX"
 * ignores encoding and version and may get ".fbx" added. A failed export leaves a file that was there before
 * as it was; "Exporting failed" means that there is no such folder, that nothing may be written there, that
 * the disk is full, or that the path has the ending of another format, such as ".obj" or ".bvh". */
bool ExportToFile(const char* path, bool binary, int fileVersionIndex);

/* -- Frame rate and file scale -- */

/* Finds what SetGlobalFramerate takes for 120, 100, 96, 72, 60, 50, 48, 30 or 24 frames a second. */
bool TryConvertToFbxFramerate(int framesPerSecond, int* fbxFramerate, bool* convertedSuccessfully);
bool SetGlobalFramerate(int framerateIndex);
/* Writes the frames per second, without their fraction. */
bool GetGlobalFramerate(int* framerate);
/* Sets the size of a scene unit in metres. */
bool SetGlobalFileScale(float fileScale);
/* Writes a hundred times the size of a scene unit in centimetres. */
bool GetGlobalFileScale(float* fileScale);

#ifdef __cplusplus
}
#endif

#endif
