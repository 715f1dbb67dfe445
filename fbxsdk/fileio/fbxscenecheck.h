// Finds what is wrong in a scene: nodes above themselves, empty animation layers, curves and geometries that
// don't hold together.
//
// The checker borrows the scene, the status and the list of details, which may all be null: no scene passes
// every test. Each fault sets the status and puts its text at the end of the list; the texts are made with
// FbxNew and belong to the list's owner. A few doubtful ones only do one of the two. Nothing is changed in
// the scene. One thread at a time.
#pragma once

#include "fbxsdk/base/fbxarray.h"
#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/base/fwd.h"
#include "fbxsdk/geometry/fbxgeometry.h"
#include "fbxsdk/geometry/fbxlayerelement.h"

namespace fbxsdk {

class FbxSceneCheckUtility {
public:
    // Bits; time settings are checked with either of the second and the third.
    enum ECheckMode : int {
        eCycleCheck = 1,
        eEmptyLayerCheck = 2,
        eCurveDataCheck = 4,
        eGeometryDataCheck = 8
    };

    explicit FbxSceneCheckUtility(const FbxScene* scene, FbxStatus* status = nullptr,
                                  FbxArray<FbxString*>* details = nullptr)
        : mScene(scene), mStatus(status), mDetails(details) {}

    // Whether the scene passes the checks of the mode. All of them run, whatever the earlier ones found.
    bool Validate(ECheckMode mode);

    // ---- What Validate does: true for a fault

    // Whether a node below the root node is also above itself.
    bool HaveCycles() const;
    bool HaveInvalidData(int mode);
    bool AnimationHaveInvalidData(int mode);
    bool AnimationHaveEmptyLayers();
    bool AnimationHaveInvalidCurveData();
    bool GlobalSettingsHaveInvalidData();
    // `name` stands in the messages. Geometries of other classes have no fault.
    bool MeshHaveInvalidData(const FbxGeometry* geometry, const FbxString& name);
    bool NurbsHaveInvalidData(const FbxGeometry* geometry, const FbxString& name);
    // Layer elements, and the indices of the first skin.
    bool GeometryHaveInvalidData(const FbxGeometry* geometry, const FbxString& prefix);

    // What an element may refer to its values by.
    enum EReferenceRule { eAnyReference, eOnlyDirect, eNeverDirect };
    template <class T>
    bool CheckLayerElement(const FbxLayerElementTemplate<T>& element, int expected, const char* word,
                           const FbxString& prefix, EReferenceRule rule);

    // ---- True for a value that exists

    bool CheckMappingMode(FbxLayerElement::EMappingMode mode, const FbxString& prefix);
    bool CheckReferenceMode(FbxLayerElement::EReferenceMode mode, const FbxString& prefix);
    bool CheckSurfaceMode(FbxGeometry::ESurfaceMode mode, const FbxString& prefix);
    bool CheckSurfaceType(int type, const FbxString& prefix, const char* direction);

    // The count that fits a mapping.
    static int MaxCountLimit(FbxLayerElement::EMappingMode mode, int points, int corners, int polygons,
                             int edges, int otherwise);

    // Whether orders, knots and points of a NURBS fit together; false for null.
    static bool ValidateObjectData(const FbxNurbs* nurbs);
    static bool ValidateObjectData(const FbxNurbsSurface* surface);
    static bool ValidateObjectData(const FbxNurbsCurve* curve);

private:
    // Puts the fault on record, and answers true.
    bool Record(const FbxString& message);
    void AddDetail(const FbxString& message);
    bool CheckValue(int value, int count, const FbxString& before, const char* after = ")");

    const FbxScene* mScene;
    FbxStatus* mStatus;
    FbxArray<FbxString*>* mDetails;
};

}  // namespace fbxsdk
