// Curve nodes as the older files hold them: records in one another, one for each node, channel and layer.
#include <algorithm>
#include <cstring>
#include <initializer_list>

#include "fbxsdk/base/fbxscopeguard.h"
#include "fbxsdk/base/fbxstatus.h"
#include "fbxsdk/curves/kdatatype.h"
#include "fbxsdk/curves/kfcurvenode.h"
#include "fbxsdk/curves/kfcurvetangent.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"

namespace fbxsdk {

namespace {

constexpr char kChannel[] = "Channel";
constexpr char kLayerChannel[] = "LayerChannel";

// Nodes are read inside one another, and a file could nest them deeper than the stack goes.
constexpr int kMaxDepth = 200;
thread_local int gDepth = 0;

// The local transforms, whatever a node of the type is called.
struct ShortName {
    const char* mName;
    KDataType*& mDataType;
    int mLayerType;
};
const ShortName kShortNames[] = {{"T", KDataTypeLclTranslation::DataType, KFCL_ADD},
                                 {"R", KDataTypeLclRotation::DataType, KFCL_EULER_XYZ},
                                 {"S", KDataTypeLclScaling::DataType, KFCL_MULT}};

const ShortName* FindShortName(const KFCurveNode& node) {
    for (const ShortName& row : kShortNames)
        if (node.GetDataType() && node.GetDataType() == row.mDataType) return &row;
    return nullptr;
}

// The child that a record's name means: by the type for a short name, and without what stands in brackets.
KFCurveNode* FindChannel(KFCurveNode& parent, const FbxString& name) {
    for (const ShortName& row : kShortNames)
        if (name == row.mName)
            if (KFCurveNode* child = parent.Find(row.mDataType)) return child;
    int index = parent.Find(name);
    if (const int bracket = name.Find('('); index < 0 && bracket >= 0) {
        int length = bracket;
        for (int spaces = 0; spaces < 2 && length > 0 && name[length - 1] == ' '; ++spaces)
            --length;
        index = parent.Find(name.Left(length));
    }
    return index < 0 ? nullptr : parent.Get(index);
}

}  // namespace

// ---- Writing

bool KFCurveNode::FbxStore(FbxIO* io, bool onlyDefaults, bool shortNames, bool noTimeWarpNames,
                           const char* recordName, bool color, KFCurve::FbxStoreVersionID version) {
    const ShortName* shortName = shortNames ? FindShortName(*this) : nullptr;
    io->FieldWriteBegin(recordName);
    io->FieldWriteS(shortName ? shortName->mName : GetName());
    io->FieldWriteBlockBegin();
    if (!noTimeWarpNames && std::strcmp(GetTimeWarpName(), GetName()) != 0)
        io->FieldWriteS("UserName", GetTimeWarpName());
    int nickNumber = 0;
    if (mTimeWarp && KFCurve_FindNickNumberFromTW(nickNumber, mTimeWarp))
        io->FieldWriteI("TimeWarpID", nickNumber);
    if (mCurve) mCurve->FbxStore(io, onlyDefaults, color, version);
    for (int i = 0; i < GetCount(); ++i)
        Get(i)->FbxStore(io, onlyDefaults, shortNames, noTimeWarpNames, kChannel, color, version);
    if (mLayerId != 0) io->FieldWriteI("LayerID", mLayerId);
    if (mLayerType != KFCL_NONE) io->FieldWriteI("LayerType", mLayerType);
    if (mLayer && !onlyDefaults)
        mLayer->FbxStore(io, false, shortNames, noTimeWarpNames, kLayerChannel, false, version);
    io->FieldWriteBlockEnd();
    io->FieldWriteEnd();
    return true;
}

// ---- Reading

bool KFCurveNode::FbxRetrieve(FbxIO* io, bool onlyDefaults, bool create, bool color) {
    return InRecord(*io, kChannel, [&] {
        const FbxString name = io->FieldReadS();
        mNameInfo->mName = name;
        mNameInfo->mTimeWarpName = name;
        FbxInternalRetrieve(io, onlyDefaults, create, color);
    });
}

bool KFCurveNode::FbxInternalRetrieve(FbxIO* io, bool onlyDefaults, bool create, bool color) {
    if (gDepth == kMaxDepth) {
        io->GetStatus().SetCode(FbxStatus::eUnknownError, "Incomplete Animation data.");
        return false;
    }
    const FbxScopeGuard leave([] { --gDepth; });
    ++gDepth;
    if (!io->FieldReadBlockBegin()) return false;
    FbxTimeWarpNameRetrieve(io);
    FbxRetrieveCurve(io, onlyDefaults, color);
    FbxRetrieveLayerType(io);
    while (KFCurveNodeCreate(io, this, onlyDefaults, create, color)) {
    }
    KFCurveNodeLayerCreate(io, this, onlyDefaults);
    FbxRetrieveTimeWarp(io);
    io->FieldReadBlockEnd();
    NormalizeLayerType(io->ProjectGetCurrentSectionVersion());
    return true;
}

bool KFCurveNode::FbxLayerAndTimeWarpRetrieve(FbxIO* io, bool onlyDefaults) {
    FbxRetrieveLayerType(io);
    KFCurveNodeLayerCreate(io, this, onlyDefaults);
    FbxRetrieveTimeWarp(io);
    NormalizeLayerType(io->ProjectGetCurrentSectionVersion());
    return true;
}

bool KFCurveNode::FbxTimeWarpNameRetrieve(FbxIO* io) {
    const FbxString name = io->FieldReadS("UserName");
    if (!name.IsEmpty()) SetTimeWarpName(name);
    return true;
}

void KFCurveNode::FbxRetrieveCurve(FbxIO* io, bool onlyDefaults, bool color) {
    KFCurve* curve = KFCurveCreate(io, mCurve, onlyDefaults, color);
    if (mCurve || !curve) return;
    // The keys of a node with channels are in these.
    if (GetCount() > 0) {
        curve->Destroy();
    } else {
        FCurveSet(curve);
    }
}

void KFCurveNode::FbxRetrieveLayerType(FbxIO* io) {
    mLayerId = io->FieldReadI("LayerID");
    const int type = io->FieldReadI("LayerType");
    SetLayerType(type >= KFCL_NONE && type <= KFCL_QUAT ? type : KFCL_NONE);
}

void KFCurveNode::FbxRetrieveTimeWarp(FbxIO* io) {
    const int nickNumber = io->FieldReadI("TimeWarpID");
    KFCurveNode* timeWarp = nickNumber != 0 ? KFCurve_FindTWFromNickNumber(nickNumber) : nullptr;
    if (!timeWarp) return;
    // A vector's channel carries the warp of its vector.
    const bool isChannel =
        GetParent() && mLayerId == 0 && std::strlen(GetName()) == 1 && std::strchr("XYZ", *GetName());
    (isChannel ? GetParent() : this)->TimeWarpSet(timeWarp);
}

// Files say little about how layers combine: the name and the type tell.
void KFCurveNode::NormalizeLayerType(int sectionVersion) {
    const FbxString name = GetName();
    const ShortName* byType = FindShortName(*this);
    const auto is = [&](const ShortName& row, const char* word) {
        return byType == &row || name == row.mName || (word && name.Find(word) >= 0);
    };
    if (is(kShortNames[1], nullptr)) {
        if (GetCount() == 3) {
            mLayerType = KFCL_EULER_XYZ;
        } else if (mLayerType == KFCL_EULER_XYZ) {
            mLayerType = KFCL_NONE;
        }
    }
    if (is(kShortNames[0], "Translation")) mLayerType = KFCL_ADD;
    if (is(kShortNames[2], "Scaling")) mLayerType = KFCL_MULT;
    constexpr int kVersionWithoutTypes = 4000;
    if (sectionVersion == kVersionWithoutTypes && byType && name != byType->mName &&
        name.Find(byType->mName) >= 0)
        mLayerType = KFCL_NONE;
}

KFCurveNode* KFCurveNodeCreate(FbxIO* io, KFCurveNode* parent, bool onlyDefaults, bool create, bool color) {
    while (io->FieldReadBegin(kChannel)) {
        const FbxString name = io->FieldReadS();
        if (name.IsEmpty()) io->GetStatus().SetCode(FbxStatus::eUnknownError, "Incomplete Animation data.");
        KFCurveNode* node = parent ? FindChannel(*parent, name) : nullptr;
        // What isn't known is passed over; a node with a keyed curve has no channels.
        if (!node && (!create || (parent && parent->FCurveGet()))) {
            io->FieldReadEnd();
            color = false;
            continue;
        }
        if (!node) {
            node = KFCurveNodeCreate(name, static_cast<KDataType*>(nullptr));
            if (parent) parent->Add(node);
        }
        node->FbxInternalRetrieve(io, onlyDefaults, create, color);
        io->FieldReadEnd();
        const int original = parent && node->GetLayerID() > 0 ? parent->ObjectLayerGet()->Find(name) : -1;
        if (original >= 0) {
            KFCurveNode* objectLayer = parent->ObjectLayerGet()->Get(original);
            node->ObjectLayerSet(objectLayer);
            node->SetNameInfo(objectLayer->GetNameInfo());
        }
        return node;
    }
    return nullptr;
}

KFCurveNode* KFCurveNodeCreate(FbxIO* io, bool onlyDefaults, bool color) {
    return KFCurveNodeCreate(io, nullptr, onlyDefaults, true, color);
}

KFCurveNode* KFCurveNodeLayerCreate(FbxIO* io, KFCurveNode* node, bool onlyDefaults) {
    KFCurveNode* layer = nullptr;
    InRecord(*io, kLayerChannel, [&] {
        layer = node->CloneTemplate(false, false, false, -1);
        layer->ObjectLayerSet(node->ObjectLayerGet());
        node->LayerSet(layer);
        layer->FbxInternalRetrieve(io, onlyDefaults, true, false);
    });
    return layer;
}

// ---- Made for a type

KFCurveNode* FCurveNodeCreateFromDataType(KDataType* dataType, const char* name) {
    const auto isOneOf = [dataType](std::initializer_list<KDataType*> types) {
        return std::find(types.begin(), types.end(), dataType) != types.end();
    };
    int layerType = KFCL_ADD;
    if (isOneOf(
            {KDataTypeRotation::DataType, KDataTypeLclRotation::DataType, KDataTypeMatrixRotation::DataType}))
        layerType = KFCL_EULER_XYZ;
    if (isOneOf({KDataTypeScaling::DataType, KDataTypeLclScaling::DataType, KDataTypeMatrixScaling::DataType,
                 KDataTypeScalingUV::DataType}))
        layerType = KFCL_MULT;
    KFCurveNode* node = KFCurveNodeCreate(name, dataType, layerType);
    const int channels = dataType ? dataType->GetMemberCount() : 0;
    for (int i = 0; channels >= 2 && i < channels; ++i) {
        constexpr const char* kNames[] = {"X", "Y", "Z"};
        node->Add(KFCurveNodeCreate(i < 3 ? kNames[i] : " ", static_cast<KDataType*>(nullptr)));
    }
    return node;
}

}  // namespace fbxsdk
