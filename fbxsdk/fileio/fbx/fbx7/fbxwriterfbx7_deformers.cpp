// The records of skins, clusters, blend shapes, vertex caches and weighted maps. Which object belongs to
// which one stands in the connections. The reader's side is fbxreaderfbxbase_deformers.cpp.
#include <span>
#include <vector>

#include "fbxsdk/base/fbximmortal.h"
#include "fbxsdk/fileio/container/fbxio.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxwriterfbx7_impl.h"
#include "fbxsdk/fileio/fbx/fbx7deformertokens.h"
#include "fbxsdk/fileio/fbx/fbxgeometryrecords.h"
#include "fbxsdk/rigging/fbxblendshape.h"
#include "fbxsdk/rigging/fbxblendshapechannel.h"
#include "fbxsdk/rigging/fbxcache.h"
#include "fbxsdk/rigging/fbxgeometryweightedmap.h"
#include "fbxsdk/rigging/fbxshape.h"
#include "fbxsdk/rigging/fbxvertexcachedeformer.h"

namespace fbxsdk {

namespace {

// The object's record: its version, its properties, and what `writeRest` adds.
template <class WriteRest>
bool WriteVersioned(FbxWriterFbx7_Impl& writer, FbxObject* object, const char* name, int version,
                    WriteRest writeRest) {
    // The order inside the record is the same for all callers: version, properties, then the
    // type's own fields. The lambda holds references to this call's arguments, so it may run only
    // while the call lasts.
    return writer.WriteRecord(object, name, [&] {
        writer.mContainer->FieldWriteI("Version", version);
        writer.WriteObjectPropertiesAndFlags(object);
        writeRest();
    });
}

}  // namespace

bool FbxWriterFbx7_Impl::WriteFbxObject(FbxSkin* skin) {
    return WriteVersioned(*this, skin, "Deformer", 101, [&] {
        mContainer->FieldWriteD("Link_DeformAcuracy", skin->GetDeformAccuracy());
        // Under older rules the record ends with the accuracy; neither the type nor the weights
        // are written.
        if (GetRulesVersion() < 201101) return;
        const char* type = FindFbx7Token(kFbx7SkinningTypes, skin->GetSkinningType(), nullptr);
        // A skinning type without a token leaves out this field alone; the arrays below are still
        // written.
        if (type) mContainer->FieldWriteS("SkinningType", type);
        const FbxControlPointWeights weights = skin->WithoutGonePoints(skin->GetWeightList());
        // Taken from the filtered list and used for both arrays, so that entry i of Indexes and
        // entry i of BlendWeights belong to the same point.
        const std::size_t count = static_cast<std::size_t>(weights.GetCount());
        FbxGeometryRecords records(*mContainer);
        records.WriteNumbers("Indexes", std::span(weights.mIndices.GetArray(), count));
        // The indices go out for every skinning type, the weights only for blended skinning.
        if (skin->GetSkinningType() == FbxSkin::eBlend)
            records.WriteNumbers("BlendWeights", std::span(weights.mWeights.GetArray(), count));
    });
}

bool FbxWriterFbx7_Impl::WriteFbxObject(FbxCluster* cluster) {
    return WriteVersioned(*this, cluster, "Deformer", 100,
                          [&] { FbxGeometryRecords(*mContainer).WriteCluster(*cluster); });
}

bool FbxWriterFbx7_Impl::WriteFbxObject(FbxBlendShape* blendShape) {
    return WriteVersioned(*this, blendShape, "Deformer", 100, [] {});
}

bool FbxWriterFbx7_Impl::WriteFbxObject(FbxBlendShapeChannel* channel) {
    return WriteVersioned(*this, channel, "Deformer", 100, [&] {
        mContainer->FieldWriteD("DeformPercent", channel->DeformPercent.Get());
        std::vector<double> fullWeights;
        // i is the shape's index among the channel's sources, not a running number. If the indices
        // are 0 and 2, the array holds the full weights 0 and 2 one right after the other.
        for (const int i : GetLinkedSources<FbxShape>(*channel))
            fullWeights.push_back(channel->GetFullWeight(i));
        FbxGeometryRecords(*mContainer).WriteNumbers("FullWeights", fullWeights);
    });
}

bool FbxWriterFbx7_Impl::WriteFbxObject(FbxVertexCacheDeformer* deformer) {
    return WriteVersioned(*this, deformer, "Deformer", 100, [] {});
}

bool FbxWriterFbx7_Impl::WriteFbxObject(FbxCache* cache) {
    return WriteVersioned(*this, cache, "Cache", 100, [] {});
}

// Goes to WriteRecord directly, not through WriteVersioned: the version is written by
// WriteGeometryWeightedMap, and no property list is written here.
bool FbxWriterFbx7_Impl::WriteFbxObject(FbxGeometryWeightedMap* map) {
    StepProgress(map);
    return WriteRecord(map, "GeometryWeightedMap", [&] { WriteGeometryWeightedMap(*map); });
}

void FbxWriterFbx7_Impl::WriteGeometryWeightedMap(const FbxGeometryWeightedMap& map) {
    // Stands in for a map without values, so that such a map takes the same path as the others and
    // both of its counts come out as 0. It is made once and only read.
    static const FbxImmortal<FbxWeightedMapping> kNone(0, 0);
    const FbxWeightedMapping& values = map.GetValues() ? *map.GetValues() : *kNone;
    mContainer->FieldWriteI("Version", 100);
    mContainer->FieldWriteI("SourceCount", values.GetElementCount(FbxWeightedMapping::eSource));
    mContainer->FieldWriteI("DestinationCount", values.GetElementCount(FbxWeightedMapping::eDestination));
    values.ForEachElement(FbxWeightedMapping::eSource, [&](int element, const auto& relations) {
        // One record for each element visited: its index, the number of relations, then pairs of
        // index and weight. Source 5 tied to 2 with 0.25 and to 7 with 0.75 gives 5, 2, 2, 0.25,
        // 7, 0.75. Integers and doubles alternate, so the values are written singly between begin
        // and end. The count has to match the pairs that follow it.
        mContainer->FieldWriteBegin("IndexMapping");
        mContainer->FieldWriteI(element);
        mContainer->FieldWriteI(relations.GetCount());
        for (const FbxWeightedMapping::Element& relation : relations) {
            mContainer->FieldWriteI(relation.mIndex);
            mContainer->FieldWriteD(relation.mWeight);
        }
        mContainer->FieldWriteEnd();
    });
}

}  // namespace fbxsdk
