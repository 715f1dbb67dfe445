// Where the meshes of a node stand at a time, deformed by their blend shapes and skins: the functions behind
// FbxNode's bounding box and ray intersection. They keep nothing. One thread at a time.
#pragma once

#include "fbxsdk/base/fbxamatrix.h"
#include "fbxsdk/base/fbxarray.h"
#include "fbxsdk/base/fbxtime.h"
#include "fbxsdk/base/fwd.h"

namespace fbxsdk {

// An empty box, which the points added to it open. The fourth number isn't used.
void FbxStartBox(FbxVector4& min, FbxVector4& max);
void FbxAddToBox(FbxVector4& min, FbxVector4& max, const FbxVector4& point);

// Moves a copy of the mesh's control points to their global positions. At the infinite time the static pose
// counts, without deformation.
void FbxComputeMeshDeformation(FbxArray<FbxVector4>& points, FbxNode* node, FbxMesh* mesh, FbxTime time);

// The box around the deformed control points. Returns what deformed them: 1 for a skin, which leaves the box
// in global space, 2 for blend shapes, 3 for both; 0, with an empty box, for nothing.
int FbxComputeBBoxFromDeformedMesh(FbxVector4& min, FbxVector4& max, FbxTime time, FbxNode* node,
                                   FbxMesh* mesh);

// How far along the direction the ray meets the triangle. `cullBackFaces`: only on its front.
bool FbxTriangleIntersect(double& distance, const FbxVector4& origin, const FbxVector4& direction,
                          const FbxVector4& v0, const FbxVector4& v1, const FbxVector4& v2,
                          bool cullBackFaces);

// Makes the box the one around its transformed corners.
void GXBoxCorners(FbxVector4& min, FbxVector4& max, const FbxAMatrix& matrix);

}  // namespace fbxsdk
