#include "cache/alembic/fbxalembicxform.h"

#include "cache/ogawa/schemas.h"

ogawa::Matrix FbxAlembicXFormUtils::GetFinalMatrix(const ogawa::IObject& object, double time) {
    ogawa::Matrix matrix;
    for (ogawa::IObject at = object; at.valid(); at = at.getParent())
        if (ogawa::IXform::matches(at.getMetaData(), ogawa::kStrictMatching))
            matrix = matrix * ogawa::IXform(at, ogawa::kWrapExisting).getMatrix(time);
    return matrix;
}

fbxsdk::FbxAMatrix FbxAlembicXFormUtils::GetFinalAMatrix(const ogawa::IObject& object, double time) {
    const ogawa::Matrix from = GetFinalMatrix(object, time);
    fbxsdk::FbxAMatrix matrix;
    for (int row = 0; row < 4; ++row)
        matrix.SetRow(row, fbxsdk::FbxVector4(from[row][0], from[row][1], from[row][2], from[row][3]));
    return matrix;
}
