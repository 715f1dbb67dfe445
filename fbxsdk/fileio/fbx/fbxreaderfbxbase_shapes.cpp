// The records of target shapes. Files hold what a shape changes on its base geometry; the classes hold whole
// geometries, so everything is rebuilt when the connections say which base a shape has.
#include <algorithm>
#include <cmath>
#include <unordered_map>

#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimutilities.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx7shapebase.h"
#include "fbxsdk/fileio/fbx/fbxreaderfbxbase.h"
#include "fbxsdk/geometry/fbxgeometry.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/rigging/fbxblendshape.h"
#include "fbxsdk/rigging/fbxblendshapechannel.h"
#include "fbxsdk/rigging/fbxshape.h"

namespace fbxsdk {

namespace {

// The triples in the record of that name, no more than `most` of them. Smaller values than `smallest` are 0.
std::vector<FbxVector4> ReadTriples(FbxIO& container, int most, double smallest) {
    const int count = std::min(container.FieldReadGetNumberCount<double>() / 3, most);
    std::vector<FbxVector4> triples(static_cast<std::size_t>(std::max(count, 0)), FbxVector4(0, 0, 0, 0));
    if (triples.empty() || !container.FieldReadNumbers(&triples[0][0], count, 3, sizeof(FbxVector4)))
        return {};
    for (FbxVector4& triple : triples) {
        for (int axis = 0; axis < 3; ++axis) {
            if (std::fabs(triple[axis]) <= smallest) triple[axis] = 0.0;
        }
        triple[3] = 0.0;
    }
    return triples;
}

// "Indexes", with a zero control point for each.
void ReadChangedPoints(FbxIO& container, FbxShape& shape) {
    InRecord(container, "Indexes", [&] {
        const int count = container.FieldReadGetNumberCount<int>();
        shape.SetControlPointIndicesCount(count);
        if (count > 0 && !container.FieldReadNumbers(shape.GetControlPointIndices(), count)) shape.Reset();
        shape.InitControlPoints(shape.GetControlPointIndicesCount());
    });
}

void StorePoints(FbxShape& shape, const std::vector<FbxVector4>& points) {
    std::copy(points.begin(), points.end(), shape.GetControlPoints());
}

// The normals of a shape as read: one difference for each listed control point.
void StoreNormalDifferences(FbxShape& shape, const std::vector<FbxVector4>& differences) {
    FbxLayerElementNormal& normals = Fbx7ShapeBase::GetNormalsOf(shape);
    normals.SetMappingMode(FbxLayerElement::eByControlPoint);
    normals.SetReferenceMode(FbxLayerElement::eDirect);
    normals.GetDirectArray().SetValues(differences);
}

constexpr double kSmallest = 1e-6;
constexpr int kAll = std::numeric_limits<int>::max();

}  // namespace

// -- Records --

bool FbxReaderFbxBase::ReadShape(FbxShape& shape) {
    if (!GetOption("Shape", true)) return true;
    if (mContainer->FieldReadI("Version", 100) > 100) return ReadExtendedShape(shape);
    return ReadLegacyShape(shape);
}

bool FbxReaderFbxBase::ReadLegacyShape(FbxShape& shape) {
    const bool hasPoints = ReadShapeControlPoints(shape);
    return ReadLegacyShapeAttributes(shape) || hasPoints;
}

bool FbxReaderFbxBase::ReadExtendedShape(FbxShape& shape) {
    ReadShapeControlPoints(shape);
    ReadLayerElements(shape);
    return true;
}

bool FbxReaderFbxBase::ReadShapeControlPoints(FbxShape& shape) {
    ReadChangedPoints(*mContainer, shape);
    bool fits = true;
    InRecord(*mContainer, "Vertices", [&] {
        const int count = shape.GetControlPointsCount();
        fits = mContainer->FieldReadGetNumberCount<double>() / 3 <= count;
        if (fits) StorePoints(shape, ReadTriples(*mContainer, count, kSmallest));
    });
    if (!fits)
        mStatus.SetCode(FbxStatus::eInvalidParameter, "Invalid parameter while reading shape vertices");
    return fits;
}

bool FbxReaderFbxBase::ReadLegacyShapeAttributes(FbxShape& shape) {
    return InRecord(*mContainer, "Normals",
                    [&] { StoreNormalDifferences(shape, ReadTriples(*mContainer, kAll, kSmallest)); });
}

// -- Shapes inside the record of their base, as files of version 7.1 have them --

namespace {

// The blend shape's name stands before the last '.' of a shape's, the channel's behind it.
struct NestedName {
    explicit NestedName(const FbxString& name) {
        const int dot = name.ReverseFind('.');
        if (dot >= 0) mBlendShape = name.Left(std::size_t(dot));
        mChannel = name.Mid(std::size_t(dot + 1));
    }

    FbxString mBlendShape;
    FbxString mChannel;
};

}  // namespace

namespace {

// A new object in the document of another one, which may lie inside the one that is read.
template <class T>
T* MakeBeside(const FbxObject& object, const char* name) {
    FbxDocument* document = object.GetDocument();
    return document ? T::Create(document, name) : T::Create(object.GetFbxManager(), name);
}

}  // namespace

bool FbxReaderFbxBase::ReadGeometryShapes(FbxGeometry& geometry) {
    if (!GetOption("Shape", true)) return true;
    FbxBlendShape* blendShape = nullptr;
    InRecords(*mContainer, "Shape", [&] {
        const FbxString name = FbxObject::StripPrefix(mContainer->FieldReadS());
        const NestedName parts(name);
        if (!blendShape) {
            blendShape = MakeBeside<FbxBlendShape>(geometry, parts.mBlendShape);
            geometry.AddDeformer(blendShape);
        }
        FbxShape* shape = MakeBeside<FbxShape>(geometry, name);
        InBlock(*mContainer, [&] { ReadShapeOld(*shape); });
        auto* channel = MakeBeside<FbxBlendShapeChannel>(geometry, parts.mChannel);
        blendShape->AddBlendShapeChannel(channel);
        channel->AddTargetShape(shape);
    });
    return true;
}

void FbxReaderFbxBase::ReadShapeOld(FbxShape& shape) {
    ReadChangedPoints(*mContainer, shape);
    const int count = shape.GetControlPointsCount();
    InRecord(*mContainer, "Vertices", [&] { StorePoints(shape, ReadTriples(*mContainer, count, 0.0)); });
    InRecord(*mContainer, "Normals",
             [&] { StoreNormalDifferences(shape, ReadTriples(*mContainer, count, 0.0)); });
}

// -- The whole geometries --

namespace {

struct ShapesOfBase {
    FbxGeometry* mBase;
    std::vector<FbxShape*> mShapes;
};

// By their base geometries, in the order in which the document has them. Without older ones than `firstId`.
std::vector<ShapesOfBase> GroupShapes(const FbxDocument& document, std::uint64_t firstId) {
    std::vector<ShapesOfBase> groups;
    std::unordered_map<const FbxGeometry*, std::size_t> places;
    for (FbxShape* shape : document.GetSrcObjects<FbxShape>()) {
        if (shape->GetUniqueID() < firstId) continue;
        FbxGeometry* base = shape->GetBaseGeometry();
        if (!base) continue;
        const auto [place, isNew] = places.emplace(base, groups.size());
        if (isNew) groups.push_back({base, {}});
        groups[place->second].mShapes.push_back(shape);
    }
    return groups;
}

// What the shapes take at least, when they share all that they can.
std::uint64_t GetLeastSize(const std::vector<ShapesOfBase>& groups) {
    std::uint64_t least = 0;
    int sharedCount = 0;
    for (const ShapesOfBase& group : groups) {
        for (const FbxShape* shape : group.mShapes) {
            const std::uint64_t size = Fbx7ShapeBase::GetRebuiltSize(*group.mBase, *shape);
            const bool isShared = FbxSharedPages::IsPossible() && size >= FbxSharedPages::kSmallestBlock &&
                                  ++sharedCount <= FbxSharedPages::kMostBlocks;
            least += isShared ? size / Fbx7ShapeBase::kSharedPart : size;
        }
    }
    return least;
}

// The property in which files keep a channel's weight when they know no channels. A rigger's own attribute of
// the same name is something else.
FbxProperty FindWeight(const FbxObject* object, const FbxString& shapeName, int fileVersion) {
    if (!object) return FbxProperty();
    for (const FbxString& name : {shapeName, FbxGeometry::CreateShapeChannelName(shapeName)}) {
        const FbxProperty property = object->RootProperty.Find(name);
        const bool isOwnAttribute = fileVersion > 7100 && property.GetFlag(FbxPropertyFlags::eUserDefined);
        if (FbxGeometry::IsShapeWeight(property) && !isOwnAttribute) return property;
    }
    return FbxProperty();
}

void TakeWeight(const FbxShape& shape, const FbxGeometry& base, FbxDocument& document, int fileVersion) {
    FbxProperty weight = FindWeight(&base, shape.GetName(), fileVersion);
    if (!weight.IsValid()) weight = FindWeight(base.GetNode(), shape.GetName(), fileVersion);
    if (!weight.IsValid()) return;
    FbxProperty& percent = shape.GetBlendShapeChannel()->DeformPercent;
    percent.CopyValue(weight);
    FbxScene* scene = document.Is<FbxScene>() ? static_cast<FbxScene*>(&document) : nullptr;
    FbxAnimUtilities::ShareAnimCurves(percent, weight, scene);
    while (FbxAnimCurveNode* curveNode = weight.GetSrcObject<FbxAnimCurveNode>()) {
        if (scene) {
            curveNode->Destroy();
            continue;
        }
        // Outside of scenes there are no new ones.
        weight.DisconnectSrcObject(curveNode);
        percent.ConnectSrcObject(curveNode);
        curveNode->SetName(percent.GetName());
        curveNode->GetChannel(0).GetHandle().SetName(percent.GetName());
    }
    weight.Destroy();
}

}  // namespace

bool FbxReaderFbxBase::HasRoomForShapes(std::uint64_t size) {
    // Regular grids take little in a file.
    constexpr std::uint64_t kAlwaysAllowed = 1 << 30;
    if (size <= std::max(kAlwaysAllowed, FbxReadBudget::GetLimit(mContainer->GetFileSize()))) return true;
    mStatus.SetCode(FbxStatus::eInsufficientMemory, "The file's shapes are too large");
    mLacksShapes = true;
    return false;
}

void FbxReaderFbxBase::RebuildTargetShapes(FbxDocument* document) {
    const std::vector<ShapesOfBase> groups = GroupShapes(*document, mFirstReadId);
    // What is too large in any case is refused before it takes memory.
    if (!HasRoomForShapes(mRebuiltSize + GetLeastSize(groups))) return;

    const int fileVersion = mContainer->GetFileVersionNumber();
    const auto normals =
        IsBeforeVersion7() ? Fbx7ShapeBase::ENormals::eOfBase : Fbx7ShapeBase::ENormals::eOfShape;
    for (const ShapesOfBase& group : groups) {
        Fbx7ShapeBase base(*group.mBase, normals);
        for (FbxShape* shape : group.mShapes) {
            const std::uint64_t most = Fbx7ShapeBase::GetRebuiltSize(*group.mBase, *shape);
            if (!HasRoomForShapes(mRebuiltSize + most)) return;
            mRebuiltSize += std::min(most, base.Rebuild(*shape));
            TakeWeight(*shape, *group.mBase, *document, fileVersion);
        }
    }
}

}  // namespace fbxsdk
