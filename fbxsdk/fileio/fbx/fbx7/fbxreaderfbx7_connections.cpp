// The "Connections" section: links the objects and properties that the file names, in the file's order.
#include <cstring>
#include <string>

#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxreaderfbx7_impl.h"

namespace fbxsdk {

FbxObject* FbxReaderFbx7_Impl::ReadObjectLink() {
    return FindObject(mContainer->FieldReadLL());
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

}  // namespace fbxsdk
