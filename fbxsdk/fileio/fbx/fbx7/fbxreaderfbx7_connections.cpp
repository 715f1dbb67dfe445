// The "Connections" section: links the objects and properties that the file names, in the file's order.
#include <cstddef>
#include <cstring>
#include <string>
#include <unordered_set>
#include <vector>

#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxreaderfbx7_impl.h"
#include "fbxsdk/nodes/fbxnode.h"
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

// A texture can lie in several layers of one stack, and a material can have several numbers on one node. Any
// other link is made once, however often the file has it.
bool MayRepeat(const FbxProperty& source, const FbxProperty& destination) {
    if (!source.IsRoot() || !destination.IsRoot()) return false;
    const FbxObject& from = *source.GetFbxObject();
    const FbxObject& to = *destination.GetFbxObject();
    return (to.Is<FbxLayeredTexture>() && from.Is<FbxTexture>()) ||
           (to.Is<FbxNode>() && from.Is<FbxSurfaceMaterial>());
}

}  // namespace

FbxObject* FbxReaderFbx7_Impl::ReadObjectLink() {
    return FindObject(mContainer->FieldReadLL());
}

FbxProperty FbxReaderFbx7_Impl::FindEnd(FbxObject* object, const char* propertyName) {
    if (!object) return {};
    return propertyName ? object->RootProperty.FindHierarchical(propertyName) : object->RootProperty;
}

bool FbxReaderFbx7_Impl::ReadConnectionSection(FbxDocument* document) {
    InBlock(*mContainer, "Connections", [&] {
        if (!mBareCurveNodes.empty()) AddMissingChannels();
        InRecords(*mContainer, "C", [&] { ReadConnection(document); });
    });
    return true;
}

void FbxReaderFbx7_Impl::AddMissingChannels() {
    for (int i = 0; mContainer->FieldReadBegin("C", i); ++i) {
        if (std::strcmp(mContainer->FieldReadS(), "OP") != 0) continue;
        FbxObject* source = FindObject(mContainer->FieldReadLL());
        FbxObject* owner = FindObject(mContainer->FieldReadLL());
        if (!mBareCurveNodes.contains(source)) continue;
        const FbxProperty property = FindEnd(owner, mContainer->FieldReadS());
        if (!property.IsValid()) continue;
        static_cast<FbxAnimCurveNode*>(source)->TakeChannelsOf(property);
        mBareCurveNodes.erase(source);
    }
    mBareCurveNodes.clear();
    mContainer->FieldReadResetPosition();
}

void FbxReaderFbx7_Impl::ReadConnection(FbxDocument* document) {
    // "O" an object, "P" one of its properties, "E" the document itself, "D" an object that is a document.
    // Short texts need no memory this way.
    const std::string kind = mContainer->FieldReadS();
    const auto isKind = [&](const char* text) { return kind == text; };
    if (!(isKind("OO") || isKind("OD") || isKind("OP") || isKind("PO") || isKind("PP") || isKind("EP")))
        return;

    const auto readEnd = [this](bool isProperty) {
        FbxObject* object = FindObject(mContainer->FieldReadLL());
        return FindEnd(object, isProperty ? mContainer->FieldReadS() : nullptr);
    };
    const FbxProperty source = kind[0] == 'E' ? document->RootProperty : readEnd(kind[0] == 'P');
    Connect(document, source, readEnd(kind[1] == 'P'));
}

void FbxReaderFbx7_Impl::Connect(const FbxDocument* document, const FbxProperty& source,
                                 FbxProperty destination) {
    if (!source.IsValid() || !destination.IsValid()) return;

    FbxObject* object = source.GetFbxObject();
    // Documents that held one another could neither be walked nor end.
    if (source.IsRoot() && destination.IsRoot() && object->Is<FbxDocument>() &&
        (object == document || IsInside(destination.GetFbxObject(), object)))
        return;
    if (destination.IsConnectedSrc(source) && !MayRepeat(source, destination)) return;
    if (source.IsRoot()) {
        destination.ConnectSrcObject(object);
    } else {
        destination.ConnectSrcProperty(source);
    }
}

}  // namespace fbxsdk
