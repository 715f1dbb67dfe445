// A geometry that can be deformed: the base of meshes, lines, NURBS, patches and boundaries.
//
// Its deformers are source objects, in connection order, and end with it; its shapes are the targets of the
// channels of its blend shapes. A pivot can be kept beside the points until it is applied to them. One thread
// at a time.
#pragma once

#include <memory>

#include "fbxsdk/base/fbxalloc.h"
#include "fbxsdk/base/fbxamatrix.h"
#include "fbxsdk/base/fbxheapcontainers.h"
#include "fbxsdk/base/fwd.h"
#include "fbxsdk/geometry/fbxgeometrybase.h"
#include "fbxsdk/rigging/fbxdeformer.h"

namespace fbxsdk {

class FbxGeometry : public FbxGeometryBase {
    FBX_OBJECT(FbxGeometry, FbxGeometryBase);

public:
    // How a surface is displayed: a code that is stored and returned unchanged.
    enum ESurfaceMode : int {};
    static constexpr ESurfaceMode sDefaultSurfaceMode{4};

    // ---- Deformers. eUnknown stands for all types.
    // The deformer's index, also when it was there already; -1 when it can't be connected.
    int AddDeformer(FbxDeformer* deformer);
    int GetDeformerCount() const;
    int GetDeformerCount(FbxDeformer::EDeformerType type) const;
    FbxDeformer* GetDeformer(int index, FbxStatus* status = nullptr) const;
    // The index counts the deformers of that type.
    FbxDeformer* GetDeformer(int index, FbxDeformer::EDeformerType type, FbxStatus* status = nullptr) const;
    // Of all skins.
    std::vector<FbxCluster*> GetClusters() const;
    // Takes the deformer off the geometry and returns it.
    FbxDeformer* RemoveDeformer(int index, FbxStatus* status = nullptr);

    // ---- Shapes, by the index of the blend shape among the blend shapes, of its channel, of the target
    bool AddShape(int blendShapeIndex, int channelIndex, FbxShape* shape, double percent = 100.0,
                  FbxStatus* status = nullptr);
    // Takes all blend shapes off the geometry. They stay in the scene.
    void ClearShape();
    // Of all channels of all blend shapes.
    std::vector<FbxShape*> GetShapes() const;
    // The same, but each once: a shape may be the target of several channels.
    std::vector<FbxShape*> GetDistinctShapes() const;
    int GetShapeCount() const;
    // -1 for bad indices.
    int GetShapeCount(int blendShapeIndex, int channelIndex, FbxStatus* status = nullptr) const;
    FbxShape* GetShape(int blendShapeIndex, int channelIndex, int shapeIndex, FbxStatus* status = nullptr);
    const FbxShape* GetShape(int blendShapeIndex, int channelIndex, int shapeIndex,
                             FbxStatus* status = nullptr) const;
    // The curve of the channel's weight on the layer.
    FbxAnimCurve* GetShapeChannel(int blendShapeIndex, int channelIndex, FbxAnimLayer* layer,
                                  bool create = false, FbxStatus* status = nullptr);
    // The channel's weight in percent, 0 without a channel.
    void SetDefaultShape(int blendShapeIndex, int channelIndex, double percent);
    void SetDefaultShape(FbxBlendShapeChannel* channel, double percent);
    double GetDefaultShape(int blendShapeIndex, int channelIndex) const;
    double GetDefaultShape(FbxBlendShapeChannel* channel) const;

    // ---- Weights of shapes in old files: properties of the geometry
    // "Smile (Shape)"; for an index "Shape 01 (Shape)", empty when it is negative.
    static FbxString CreateShapeChannelName(FbxString name);
    static FbxString CreateShapeChannelName(int index);
    // Whether a property of a shape's name can hold its weight; one that every such object has can't.
    static bool IsShapeWeight(const FbxProperty& property);
    // An animatable double of that name, 0 when it wasn't there. False when it can't be made.
    bool CreateShapeChannelProperties(const FbxString& name);
    // Moves the weight's curves on the layer from the property of that name, or of the shape's number, to the
    // one named like the shape. Meshes stay as they are.
    void CleanShapeChannel(FbxAnimLayer* layer, int shapeIndex);
    // All shapes of a geometry that a node has.
    void CleanShapeChannels(FbxAnimLayer* layer);

    // ---- Names of shapes for a file of version 5: convert, write, revert, clear
    // Unless this is a mesh, its shapes become "Shape 01" and so on; the curve nodes of their weights on the
    // first layer of the stack get the shapes' names. Called for each stack. Only for a geometry that a node
    // has.
    void ConvertShapeNamesToV5Format(const FbxString& stackName);
    void ConvertShapeNamesToV5Format(const FbxString& stackName, int shapeIndex);
    // Gives the shapes their names back; the curve nodes get the channel names.
    void RevertShapeNamesToV6Format(const FbxString& stackName);
    void RevertShapeNamesToV6Format(const FbxString& stackName, int shapeIndex);
    // Forgets the shapes' own names: only once they have them back.
    void ClearTemporaryShapeNames();

    // ---- Weighted maps to other geometries
    FbxGeometryWeightedMap* GetSourceGeometryWeightedMap() const;
    int GetDestinationGeometryWeightedMapCount() const;
    FbxGeometryWeightedMap* GetDestinationGeometryWeightedMap(int index) const;

    // ---- Pivot: a transform of the points that isn't applied yet
    // Fills the matrix, with the identity when there is no pivot, and returns it.
    FbxAMatrix& GetPivot(FbxAMatrix& pivot) const;
    void SetPivot(const FbxAMatrix& pivot);
    void CopyPivot(const FbxGeometry* source);
    // Moves the points by the pivot, which becomes the identity. Normals stay at right angles to the surface,
    // tangents and binormals in it.
    void ApplyPivot();

    // ---- Control points. Shapes with as many get copies of new ones, and lose those that go.
    // Take the shapes off (ClearShape) before you replace all points one by one, or old shapes that happen to
    // fit grow along.
    // Skins and clusters keep the weights of points that go: renumber them afterwards, and end by setting
    // their count. Weights that still name such points go when new ones come, and don't get into files.
    // After a cut without renumbering, add new points first, and their weights afterwards.
    using FbxGeometryBase::SetControlPointAt;
    void SetControlPointAt(const FbxVector4& point, int index) override;
    // New points are zero, in the shapes as well: place them there, too, or the shapes pull them back.
    void SetControlPointCount(int count) override;

    // Replaces the deformers by copies of the other geometry's.
    void CopyDeformers(const FbxGeometry* source);

    FbxObject& Copy(const FbxObject& other) override;
    FbxObject* Clone(ECloneType type = eDeepClone, FbxObject* container = nullptr,
                     void* set = nullptr) const override;

protected:
    // Makes the points of a grid; false, and none, for a grid without any or with too many.
    bool InitGridPoints(int uCount, int vCount);

private:
    // Gives shapes that had as many control points as the geometry as many as it has now, and tells the
    // skins.
    void ResizeDeformers(int before);

    // Does a step of the conversion for one shape, whose weight may have a curve node on the layer.
    using NameStep = void (FbxGeometry::*)(FbxShape& shape, int index, FbxAnimLayer* layer);
    void ConvertShapeNames(const FbxString& stackName, int onlyIndex, NameStep step);
    void ConvertShapeName(FbxShape& shape, int index, FbxAnimLayer* layer);
    void RevertShapeName(FbxShape& shape, int index, FbxAnimLayer* layer);

    // Of the shapes whose names are converted. The shapes are only compared.
    FbxHeapHashMap<const FbxShape*, FbxString> mFormerShapeNames;
    std::unique_ptr<FbxAMatrix, FbxDeleter<FbxAMatrix>> mPivot;
};

}  // namespace fbxsdk
