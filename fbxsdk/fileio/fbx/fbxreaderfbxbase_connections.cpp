// Links between objects and properties: how they are made, and the section of files before version 7, whose
// links have the names of objects.
#include <cstddef>
#include <string>
#include <unordered_set>
#include <vector>

#include "fbxsdk/document/fbxdocument.h"
#include "fbxsdk/document/fbxvideo.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbxreaderfbxbase.h"
#include "fbxsdk/nodes/fbxcamera.h"
#include "fbxsdk/nodes/fbxlight.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/rigging/fbxblendshapechannel.h"
#include "fbxsdk/rigging/fbxdeformer.h"
#include "fbxsdk/rigging/fbxgeometryweightedmap.h"
#include "fbxsdk/rigging/fbxshape.h"
#include "fbxsdk/shading/fbxfiletexture.h"
#include "fbxsdk/shading/fbxlayeredtexture.h"
#include "fbxsdk/shading/fbxsurfacematerial.h"

namespace fbxsdk {

namespace {

// More documents around one another than any file has; looking at more for every link would take for ever.
constexpr std::size_t kMaxNestedDocuments = 200;

// Whether the object is in the document, however deeply, or too deep inside others to tell.
bool IsInside(const FbxObject* object, const FbxObject* document) {
    std::unordered_set<const FbxObject*> seen{object};
    std::vector<const FbxObject*> waiting{object};
    while (!waiting.empty()) {
        if (seen.size() > kMaxNestedDocuments) return true;
        const FbxObject* next = waiting.back();
        waiting.pop_back();
        for (int i = 0, count = next->GetDstObjectCount<FbxDocument>(); i < count; ++i) {
            const FbxDocument* around = next->GetDstObject<FbxDocument>(i);
            if (around == document) return true;
            if (seen.insert(around).second) waiting.push_back(around);
        }
    }
    return false;
}

// A texture can lie in several layers of one stack, a material can have several numbers on one node, and a
// channel can pass a target again, where it has a full weight for it. Any other link is made once, however
// often the file has it.
bool MayRepeat(const FbxProperty& source, const FbxProperty& destination) {
    if (!source.IsRoot() || !destination.IsRoot()) return false;
    const FbxObject& from = *source.GetFbxObject();
    const FbxObject& to = *destination.GetFbxObject();
    if (to.Is<FbxBlendShapeChannel>() && from.Is<FbxShape>()) {
        const auto& channel = static_cast<const FbxBlendShapeChannel&>(to);
        return channel.GetTargetShapeCount() < channel.GetFullWeightsCount();
    }
    return (to.Is<FbxLayeredTexture>() && from.Is<FbxTexture>()) ||
           (to.Is<FbxNode>() && from.Is<FbxSurfaceMaterial>());
}

// A node stands for its attribute where only that can have the source.
void ConvertConnectionSrcDst(const FbxObject* source, FbxObject*& destination) {
    if (!source || !destination || !destination->Is<FbxNode>()) return;
    FbxNode& node = static_cast<FbxNode&>(*destination);
    if (source->Is<FbxDeformer>() || source->Is<FbxGeometryWeightedMap>() ||
        (source->Is<FbxTexture>() && (node.GetLight() || node.GetCamera())))
        destination = node.GetSrcObject<FbxNodeAttribute>();
}

}  // namespace

FbxProperty FbxReaderFbxBase::FindEnd(FbxObject* object, const char* propertyName) {
    if (!object) return {};
    return propertyName ? object->RootProperty.FindHierarchical(propertyName) : object->RootProperty;
}

FbxProperty FbxReaderFbxBase::MakeChannel(const FbxObject*, FbxObject*, const char*) {
    return {};
}

void FbxReaderFbxBase::Connect(const FbxDocument* document, const FbxProperty& source,
                               FbxProperty destination) {
    if (!source.IsValid() || !destination.IsValid()) return;

    FbxObject* object = source.GetFbxObject();
    // Documents that held one another could neither be walked nor end.
    if (source.IsRoot() && destination.IsRoot() && object->Is<FbxDocument>() &&
        (object == document || IsInside(destination.GetFbxObject(), object)))
        return;
    if (destination.IsConnectedSrc(source) && !MayRepeat(source, destination)) return;
    if (source.IsRoot()) {
        if (object->Is<FbxVideo>() && destination.GetFbxObject()->Is<FbxFileTexture>())
            FindPictureOf(static_cast<const FbxFileTexture&>(*destination.GetFbxObject()),
                          static_cast<FbxVideo&>(*object));
        destination.ConnectSrcObject(object);
    } else {
        destination.ConnectSrcProperty(source);
    }
}

void FbxReaderFbxBase::ReadOlderConnections(FbxDocument* document) {
    const auto readConnection = [&] {
        const std::string kind = mContainer->FieldReadS();
        if (kind == "OO" || kind == "OD") {
            FbxObject* source = ReadObjectLink();
            FbxObject* destination = ReadObjectLink();
            ConvertConnectionSrcDst(source, destination);
            Connect(document, FindEnd(source, nullptr), FindEnd(destination, nullptr));
        } else if (kind == "PO" || kind == "OP" || kind == "PP" || kind == "EP") {
            FbxObject* source = ReadObjectLink();
            if (kind[0] == 'E') source = document;
            const FbxProperty from = FindEnd(source, kind[0] == 'P' ? mContainer->FieldReadS() : nullptr);
            FbxObject* destination = ReadObjectLink();
            const std::string name = kind[1] == 'P' ? mContainer->FieldReadS() : "";
            const bool isPicture = name == "Background Texture" || name == "Foreground Texture";
            if (isPicture) ConvertConnectionSrcDst(source, destination);
            FbxProperty to = FindEnd(destination, name.empty() ? nullptr : name.c_str());
            if (isPicture && !to.IsValid()) to = FindEnd(destination, nullptr);
            if (!to.IsValid() && kind == "OP") to = MakeChannel(source, destination, name.c_str());
            Connect(document, from, to);
        }
    };
    InBlock(*mContainer, "Connections", [&] { InRecords(*mContainer, "Connect", readConnection); });
}

}  // namespace fbxsdk
