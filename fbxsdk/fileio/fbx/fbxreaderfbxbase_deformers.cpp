// What the records of skins, clusters, blend shapes, vertex caches and weighted maps hold beside properties.
// What a record lacks has a default, and an array that is too short goes on with zeros.
#include <algorithm>

#include "fbxsdk/base/fbxfileutils.h"
#include "fbxsdk/base/fbxpathutils.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx7deformertokens.h"
#include "fbxsdk/fileio/fbx/fbxreaderfbxbase.h"
#include "fbxsdk/geometry/fbxgeometry.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/rigging/fbxblendshapechannel.h"
#include "fbxsdk/rigging/fbxcache.h"
#include "fbxsdk/rigging/fbxgeometryweightedmap.h"

namespace fbxsdk {

namespace {

// The first `count` numbers of the current record.
template <class T>
void ReadNumbers(FbxIO& container, T* to, int count) {
    // Zeros go in first, so a short record leaves a defined tail: with a count of 4 and 3 numbers
    // in the record, the fourth stays 0. A read that fails part way is wiped to zeros again.
    std::fill_n(to, count, T());
    const int there = std::min(count, container.FieldReadGetNumberCount<T>());
    if (there > 0 && !container.FieldReadNumbers(to, there)) std::fill_n(to, there, T());
}

// "Indexes", and the weights beside them, of a skin or a cluster.
template <class T>
void ReadWeights(FbxIO& container, const char* weightsName, T& owner, double* (T::*weights)()) {
    // The indexes must come first: their number sets the size of both arrays, and the weights are
    // read to that size. With 5 indexes and 3 weights, the last two points get weight 0.
    InRecord(container, "Indexes", [&] {
        owner.SetControlPointIWCount(container.FieldReadGetNumberCount<int>());
        ReadNumbers(container, owner.GetControlPointIndices(), owner.GetControlPointIndicesCount());
    });
    InRecord(container, weightsName,
             [&] { ReadNumbers(container, (owner.*weights)(), owner.GetControlPointIndicesCount()); });
}

}  // namespace

bool FbxReaderFbxBase::ReadSkin(FbxSkin& skin) {
    skin.SetDeformAccuracy(mContainer->FieldReadD("Link_DeformAcuracy", skin.GetDeformAccuracy()));
    // A record without a version counts as 100, so the skin keeps the skinning type it had.
    if (mContainer->FieldReadI("Version", 100) < 101) return true;
    const int type = FindFbx7ValueInAnyCase(kFbx7SkinningTypes, mContainer->FieldReadS("SkinningType"),
                                            FbxSkin::eUnspecified);
    skin.SetSkinningType(static_cast<FbxSkin::EType>(type));
    // Blend weights are read for this type alone; for the others the record is passed over.
    if (type == FbxSkin::eBlend)
        ReadWeights(*mContainer, "BlendWeights", skin, &FbxSkin::GetControlPointBlendWeights);
    return true;
}

// Reads from the block that is current, so ReadLink can use it too once it has entered the block
// of a "Link" record.
bool FbxReaderFbxBase::ReadCluster(FbxCluster& cluster) {
    const int mode =
        FindFbx7ValueInAnyCase(kFbx7LinkModes, mContainer->FieldReadS("Mode"), FbxCluster::eUnspecified);
    cluster.SetLinkMode(static_cast<FbxCluster::ELinkMode>(mode));
    InRecord(*mContainer, "UserData", [&] {
        // The id is read into a variable first, because C++ does not fix the order in which the
        // arguments of a call are evaluated, and the two strings would be swapped if the second
        // were read first.
        const FbxString id = mContainer->FieldReadS();
        cluster.SetUserData(id, mContainer->FieldReadS());
    });
    ReadWeights(*mContainer, "Weights", cluster, &FbxCluster::GetControlPointWeights);

    // Files hold the matrices relative to the link's.
    const auto has = [this](const char* name) { return mContainer->FieldGetInstanceCount(name) > 0; };
    const FbxMatrix link = ReadMatrix("TransformLink");
    cluster.SetTransformLinkMatrix(link);
    // Multiplying by the link's matrix undoes the relative form: a link moved by 10 along X and a
    // "Transform" of -4 give 6. For a flat link the identity is used, so the file's matrix is
    // taken as it stands.
    const FbxMatrix fromLink = cluster.IsLinkFlat() ? FbxMatrix() : link;
    cluster.SetTransformMatrix(fromLink * ReadMatrix("Transform"));
    InRecord(*mContainer, "AssociateModel", [&] {
        // Only "Link" records have a name here.
        cluster.SetAssociateModelName(FbxObject::StripPrefix(mContainer->FieldReadS()));
        InBlock(*mContainer, [&] {
            // Inside this block the lookup sees the "Transform" of the associate model, not the
            // cluster's own one read above.
            if (has("Transform"))
                cluster.SetTransformAssociateModelMatrix(fromLink * ReadMatrix("Transform"));
        });
    });
    if (has("TransformParent")) cluster.SetTransformParentMatrix(ReadMatrix("TransformParent"));
    return true;
}

bool FbxReaderFbxBase::ReadLink(FbxCluster& cluster) {
    // The name belongs to the record itself, so it is read before the block is entered.
    // LinkClustersByName looks up the node by it later.
    cluster.SetLinkName(FbxObject::StripPrefix(mContainer->FieldReadS()));
    InBlock(*mContainer, [&] { ReadCluster(cluster); });
    return true;
}

bool FbxReaderFbxBase::ReadGeometryLinks(FbxGeometry& geometry) {
    if (!GetOption("Link", true)) return true;
    InRecords(*mContainer, "Link", [&] {
        // The skin is made at the first "Link" record and shared by the later ones, so a geometry
        // without links gets no empty skin.
        if (geometry.GetDeformerCount(FbxDeformer::eSkin) == 0)
            geometry.AddDeformer(MakeInScene<FbxSkin>(""));
        FbxCluster* cluster = MakeInScene<FbxCluster>("");
        ReadLink(*cluster);
        static_cast<FbxSkin*>(geometry.GetDeformer(0, FbxDeformer::eSkin))->AddCluster(cluster);
    });
    return true;
}

// Needs the node names to be gathered already. A link or associate model that is already set wins
// over the name.
void FbxReaderFbxBase::LinkClustersByName(FbxDocument* document) {
    const auto find = [this](const FbxString& name) {
        return name.IsEmpty() ? nullptr : reinterpret_cast<FbxNode*>(mNodeNames.Get(name));
    };
    for (FbxCluster* cluster : document->GetSrcObjects<FbxCluster>()) {
        // Clusters with ids below the first one of this read were there before it and are left
        // alone.
        if (cluster->GetUniqueID() < mFirstReadId) continue;
        if (!cluster->GetLink()) cluster->SetLink(find(cluster->GetLinkName()));
        FbxNode* associate = cluster->GetAssociateModel() ? nullptr : find(cluster->GetAssociateModelName());
        if (associate) cluster->SetAssociateModel(associate);
    }
}

bool FbxReaderFbxBase::ReadBlendShapeChannel(FbxBlendShapeChannel& channel) {
    // The weight stands in a record, too, for files without the property.
    if (!channel.DeformPercent.Modified())
        channel.DeformPercent.Set(mContainer->FieldReadD("DeformPercent", channel.DeformPercent.Get()));
    // The number of full weights also matters to Connect: MayRepeat lets a shape be linked again
    // to the channel only while it has fewer targets than full weights.
    InRecord(*mContainer, "FullWeights", [&] {
        channel.SetFullWeightsCount(mContainer->FieldReadGetNumberCount<double>());
        ReadNumbers(*mContainer, channel.GetTargetShapeFullWeights(), channel.GetFullWeightsCount());
    });
    return true;
}

bool FbxReaderFbxBase::ReadCache(FbxCache& cache) {
    FbxString relativeName, absoluteName;
    cache.GetCacheFileName(relativeName, absoluteName);
    // Without a relative name there is nothing to search with, and an absolute path that exists
    // needs no change.
    if (relativeName.IsEmpty() || FbxFileUtils::Exist(absoluteName)) return true;
    // The cache may have moved together with the document.
    FbxString folder = mContainer->GetFullPath("");
    if (folder.IsEmpty() || FbxPathUtils::IsRelative(folder))
        folder = FbxPathUtils::GetFolderName(FbxPathUtils::Resolve(folder));
    const FbxString candidate = FbxPathUtils::Clean(folder + "/" + relativeName);
    // The path is replaced only when the file is found there; otherwise the cache keeps its names.
    if (FbxFileUtils::Exist(candidate)) cache.SetCacheFileName(relativeName, candidate);
    return true;
}

bool FbxReaderFbxBase::ReadGeometryWeightedMap(FbxGeometryWeightedMap& map) {
    const int sourceCount = mContainer->FieldReadI("SourceCount");
    const int destinationCount = mContainer->FieldReadI("DestinationCount");
    // A mapping needs at least one source and one destination, so smaller counts fail before
    // anything is allocated.
    if (sourceCount < 1 || destinationCount < 1) return false;
    FbxWeightedMapping mapping(sourceCount, destinationCount);
    InRecords(*mContainer, "IndexMapping", [&] {
        const int source = mContainer->FieldReadI();
        const int count = mContainer->FieldReadI();
        // The count comes from the file, so the loop also ends when less than a whole pair
        // remains: a count of 5 with 4 values left reads two pairs.
        for (int i = 0; i < count && mContainer->FieldReadGetRemain() >= 2; ++i) {
            const int destination = mContainer->FieldReadI();
            const double weight = mContainer->FieldReadD();
            // The check comes after both values are read, so a skipped pair does not shift the
            // next one. With 3 sources, indexes 0 to 2 pass.
            if (source >= 0 && source < sourceCount && destination >= 0 && destination < destinationCount)
                mapping.Add(source, destination, weight);
        }
    });
    map.SetValues(&mapping);
    return true;
}

}  // namespace fbxsdk
