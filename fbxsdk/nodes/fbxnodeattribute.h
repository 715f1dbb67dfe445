// What gives a node its meaning: the base of every attribute (null, skeleton, camera, light, geometry...).
//
// An attribute is a source object of each node that uses it and may be shared by several nodes; it finds its
// nodes among its destinations. One thread at a time.
#pragma once

#include "fbxsdk/base/fbxstringlist.h"
#include "fbxsdk/base/fwd.h"
#include "fbxsdk/objects/fbxobject.h"
#include "fbxsdk/objects/fbxpropertyt.h"

namespace fbxsdk {

class FbxNodeAttribute : public FbxObject {
    FBX_OBJECT(FbxNodeAttribute, FbxObject);

public:
    enum EType : int {
        eUnknown = 0,
        eNull = 1,
        eMarker = 2,
        eSkeleton = 3,
        eMesh = 4,
        eNurbs = 5,
        ePatch = 6,
        eCamera = 7,
        eCameraStereo = 8,
        eCameraSwitcher = 9,
        eLight = 10,
        eOpticalReference = 11,
        eOpticalMarker = 12,
        eNurbsCurve = 13,
        eTrimNurbsSurface = 14,
        eBoundary = 15,
        eNurbsSurface = 16,
        eShape = 17,
        eLODGroup = 18,
        eSubDiv = 19,
        eCachedEffect = 20,
        eLine = 21
    };

    static constexpr const char* sColor = "Color";
    static constexpr FbxDouble3 sDefaultColor{0.8, 0.8, 0.8};

    virtual EType GetAttributeType() const { return eUnknown; }
    // The number of nodes that use the attribute.
    int GetNodeCount() const;
    // The node at that position in the order of attachment, or null.
    FbxNode* GetNode(int index = 0) const;

    FbxPropertyT<FbxDouble3> Color;

protected:
    void ConstructProperties(bool forceSet) override;
};

}  // namespace fbxsdk
