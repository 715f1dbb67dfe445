// The links between the objects of FBX 6 files, which call objects by their full names.
#include <string>

#include "fbxsdk/document/fbxdocument.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx6/fbxreaderfbx6_impl.h"
#include "fbxsdk/nodes/fbxcamera.h"
#include "fbxsdk/nodes/fbxlight.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/rigging/fbxdeformer.h"
#include "fbxsdk/rigging/fbxgeometryweightedmap.h"
#include "fbxsdk/shading/fbxtexture.h"

namespace fbxsdk {

namespace {

// A node stands for its attribute where only that can have the source.
void ConvertConnectionSrcDst(const FbxObject* source, FbxObject*& destination) {
    // A link with a missing end, or to anything but a node, passes through unchanged.
    if (!source || !destination || !destination->Is<FbxNode>()) return;
    FbxNode& node = static_cast<FbxNode&>(*destination);
    // A texture moves to the attribute only when the node has a light or a camera; on the node of
    // a mesh it stays with the node. The destination turns null when the node has no attribute, so
    // FindEnd has to accept null.
    if (source->Is<FbxDeformer>() || source->Is<FbxGeometryWeightedMap>() ||
        (source->Is<FbxTexture>() && (node.GetLight() || node.GetCamera())))
        destination = node.GetSrcObject<FbxNodeAttribute>();
}

}  // namespace

bool FbxReaderFbx6_Impl::ReadConnectionSection(FbxDocument* document) {
    const auto readConnection = [&] {
        const std::string kind = mContainer->FieldReadS();
        if (kind == "OO" || kind == "OD") {
            FbxObject* source = ReadObjectLink();
            FbxObject* destination = ReadObjectLink();
            ConvertConnectionSrcDst(source, destination);
            Connect(document, FindEnd(source, nullptr), FindEnd(destination, nullptr));
        } else if (kind == "PO" || kind == "OP" || kind == "PP" || kind == "EP") {
            // The fields stand in a fixed order: source, its property if the kind begins with P,
            // destination, its property if the kind ends with P. Each read moves on by one field,
            // so the link of an "EP" record is read too, although the document then takes its
            // place.
            FbxObject* source = ReadObjectLink();
            if (kind[0] == 'E') source = document;
            const FbxProperty from = FindEnd(source, kind[0] == 'P' ? mContainer->FieldReadS() : nullptr);
            FbxObject* destination = ReadObjectLink();
            const std::string name = kind[1] == 'P' ? mContainer->FieldReadS() : "";
            const bool isPicture = name == "Background Texture" || name == "Foreground Texture";
            if (isPicture) ConvertConnectionSrcDst(source, destination);
            FbxProperty to = FindEnd(destination, name.empty() ? nullptr : name.c_str());
            // Without a property of that name the picture is linked to the object itself.
            if (isPicture && !to.IsValid()) to = FindEnd(destination, nullptr);
            Connect(document, from, to);
        }
    };
    InBlock(*mContainer, "Connections", [&] { InRecords(*mContainer, "Connect", readConnection); });
    return true;
}

}  // namespace fbxsdk
