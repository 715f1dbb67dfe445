// The "Connections" section: links the objects and properties that the file names, in the file's order.
#include <algorithm>
#include <cstring>
#include <string>

#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxreaderfbx7_impl.h"
#include "fbxsdk/fileio/fbx/fbx7shading.h"
#include "fbxsdk/objects/fbxdatatypes.h"

namespace fbxsdk {

// Takes one id from the current record and moves past it, so the order of calls has to follow the
// order of the fields.
FbxObject* FbxReaderFbx7_Impl::ReadObjectLink() {
    return FindObject(mContainer->FieldReadLL());
}

bool FbxReaderFbx7_Impl::ReadConnectionSection(FbxDocument* document) {
    InBlock(*mContainer, "Connections", [&] {
        // Has to come before the links are made: one that leads to a channel of such a curve node
        // finds it only once the channel exists.
        if (!mBareCurveNodes.empty()) AddMissingChannels();
        InRecords(*mContainer, "C", [&] { ReadConnection(document); });
    });
    return true;
}

// Goes through the same "C" records as the real pass, but only to find which property each bare
// curve node animates. It makes no links.
void FbxReaderFbx7_Impl::AddMissingChannels() {
    for (int i = 0; mContainer->FieldReadBegin("C", i); ++i) {
        if (std::strcmp(mContainer->FieldReadS(), "OP") != 0) continue;
        FbxObject* source = FindObject(mContainer->FieldReadLL());
        FbxObject* owner = FindObject(mContainer->FieldReadLL());
        if (!mBareCurveNodes.contains(source)) continue;
        const FbxProperty property = FindEnd(owner, mContainer->FieldReadS());
        if (!property.IsValid()) continue;
        // The cast relies on mBareCurveNodes holding nothing but curve nodes.
        static_cast<FbxAnimCurveNode*>(source)->TakeChannelsOf(property);
        // A curve node linked to several properties keeps the channels of the first valid one in
        // the file's order.
        mBareCurveNodes.erase(source);
    }
    mBareCurveNodes.clear();
    // Back to the start of the block, so that the pass that makes the links sees every record
    // again.
    mContainer->FieldReadResetPosition();
}

void FbxReaderFbx7_Impl::ReadConnection(FbxDocument* document) {
    // "O" an object, "P" one of its properties, "E" the document itself, "D" an object that is a document.
    // Short texts need no memory this way.
    const std::string kind = mContainer->FieldReadS();
    const auto isKind = [&](const char* text) { return kind == text; };
    // Other kinds are dropped before any further field is read.
    if (!(isKind("OO") || isKind("OD") || isKind("OP") || isKind("PO") || isKind("PP") || isKind("EP")))
        return;

    // An end has a property name only where its letter is "P", and the name follows the id of that
    // end. "OP" is read as source id, destination id, name, but "PO" as source id, name,
    // destination id. "EP" has no source id at all.
    const auto readName = [&](int end) { return kind[end] == 'P' ? mContainer->FieldReadS() : nullptr; };
    FbxObject* source = kind[0] == 'E' ? document : ReadObjectLink();
    const FbxProperty from = FindEnd(source, readName(0));
    FbxObject* destination = ReadObjectLink();
    const char* name = readName(1);
    FbxProperty to = FindEnd(destination, name);
    // With "OP" the name has been read and isn't null, which MakeChannel needs because it looks at
    // the first character at once.
    if (!to.IsValid() && isKind("OP")) to = MakeChannel(source, destination, name);
    Connect(document, from, to);
}

FbxProperty FbxReaderFbx7_Impl::MakeChannel(const FbxObject* source, FbxObject* destination,
                                            const char* name) {
    // Only a texture linked to a material by a non-empty name gets a new property. For anything
    // else the invalid result leaves the link without a destination.
    if (!*name || !source || !source->Is<FbxTexture>() || !destination ||
        !destination->Is<FbxSurfaceMaterial>())
        return {};
    // A name that the table lists with a form other than colour becomes a number. Names listed as
    // colours, and names that aren't listed, become colours.
    const bool isNumber = std::ranges::any_of(kFbx7OlderChannels, [name](const Fbx7OlderChannel& channel) {
        return channel.mForm != Fbx7OlderChannel::eColor && std::strcmp(channel.mOlderName, name) == 0;
    });
    FbxProperty channel = CreateProperty(*destination, isNumber ? FbxDoubleDT : FbxColor3DT, name);
    // White as a colour: black could darken the picture in other programs.
    channel.Set(1.0);
    return channel;
}

}  // namespace fbxsdk
