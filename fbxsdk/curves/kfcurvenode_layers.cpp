// The layer chain of a legacy curve node: layers by strictly growing id, each with the base node's structure.
#include <algorithm>
#include <utility>

#include "fbxsdk/base/fbxalloc.h"
#include "fbxsdk/curves/kdatatype.h"
#include "fbxsdk/curves/kfcurve.h"
#include "fbxsdk/curves/kfcurvenode.h"

namespace fbxsdk {

void KFCurveNode::SetLayerType(int type, KFCurveNode* objectLayer) {
    // Asking for the type already set does nothing, so the channels aren't touched either.
    if (type == mLayerType) return;
    // A quaternion needs four channels, so a node with three gets a W with a curve of its own, on
    // the same layer. A node with another number of children just changes its type.
    if (type == KFCL_QUAT && GetCount() == 3) {
        KFCurveNode* w = FbxNew<KFCurveNode>("W", "W", KDataTypeNumber::DataType, KFCL_NONE, mLayerId);
        Add(w);
        w->FCurveSet(KFCurveCreate());
        if (objectLayer) w->ObjectLayerSet(objectLayer);
    } else if (type == KFCL_EULER_XYZ && mLayerType == KFCL_QUAT && GetCount() == 4) {
        // W goes away just on the change from quaternion to Euler angles. A change to another
        // type, such as KFCL_ADD, keeps all four channels.
        Delete(3);
    }
    mLayerType = type;
}

KFCurveNode* KFCurveNode::LayerGet(int id) {
    KFCurveNode* node = this;
    // Relies on the ids growing along the chain: the first layer that isn't below the id either is
    // the one or proves that there is none.
    while (node && node->mLayerId < id) {
        node = node->mLayer;
    }
    return node && node->mLayerId == id ? node : nullptr;
}

// A node that isn't multi-layered takes every id for 0, and so do the ones after it.
KFCurveNode* KFCurveNode::LayerFor(int id) {
    for (KFCurveNode* node = this; node; node = node->mLayer) {
        // The id stays 0 for the rest of the walk. So a single-layered base node answers a request
        // for layer 2 with itself, where LayerGet would find nothing.
        if (!node->IsMultiLayer()) id = 0;
        if (node->mLayerId >= id) return node->mLayerId == id ? node : nullptr;
    }
    return nullptr;
}

void KFCurveNode::LayerSet(KFCurveNode* layer, bool destroyOld) {
    if (layer == mLayer) return;
    // Replaces the whole rest of the chain, not one layer. The new link is in place before the old
    // layer is destroyed, so the node doesn't point to a dead one meanwhile.
    KFCurveNode* old = std::exchange(mLayer, layer);
    if (old && destroyOld) old->Destroy();
    ObjectLayerGet()->CallbackAddEvent(eKFCurveNodeEventLayer);
}

KFCurveNode* KFCurveNode::GetLayerNode(int id) {
    return LayerGet(GetCorrectLayerID(id));
}

KFCurveNode* KFCurveNode::GetCorrectLayer(int id, bool create) {
    KFCurveNode* node = GetLayerNode(id);
    if (node || !create) return node;
    CreateLayerAt(id);
    // May still be null, as CreateLayerAt does nothing on a node that isn't multi-layered.
    return LayerGet(id);
}

// The last layer below the id, whether or not the id itself exists: in a chain of 0, 2 and 5, both
// 4 and 5 give layer 2. Nothing comes before the base, so id 0 gives null.
KFCurveNode* KFCurveNode::GetPreviousLayer(int id) {
    if (id == 0) return nullptr;
    KFCurveNode* node = this;
    while (node->mLayer && node->mLayer->mLayerId < id) {
        node = node->mLayer;
    }
    return node;
}

// Puts a new layer straight after this node and drops the link to what followed. Callers that
// insert into a chain must remember the next layer and link it again, as CreateLayerAt does.
KFCurveNode* KFCurveNode::LayerCreate(int id, bool destroyOld) {
    if (!IsMultiLayer()) return nullptr;
    KFCurveNode* layer = CloneTemplate(false, false, true, id);
    LayerSet(layer, destroyOld);
    const auto neutralise = [](KFCurve* curve, KFCurve* model, double value) {
        if (!curve || !model) return;
        curve->SetValue(static_cast<float>(value));
        curve->SetColor(model->GetColor());
    };
    // The new curves take their value from NeutralValue, and their colour from the matching curve
    // of this node.
    neutralise(layer->mCurve, mCurve, NeutralValue(0));
    for (int i = 0; i < layer->GetCount(); ++i) {
        neutralise(layer->Get(i)->mCurve, Get(i)->mCurve, NeutralValue(i));
    }
    return layer;
}

void KFCurveNode::CreateLayerAt(int id) {
    if (!IsMultiLayer() || mLayerId == id || id == 0) return;
    KFCurveNode* before = GetPreviousLayer(id);
    // Kept because LayerCreate overwrites this link. Adding 2 to a chain of 0 and 5 first makes 0,
    // 2 and then hangs 5 on again. If no layer is created the chain hasn't been touched.
    KFCurveNode* next = before->mLayer;
    if (next && next->mLayerId == id) return;
    KFCurveNode* layer = before->LayerCreate(id, false);
    if (layer) layer->mLayer = next;
    ObjectLayerGet()->CallbackAddEvent(eKFCurveNodeEventLayer);
}

KFCurveNode* KFCurveNode::RemoveLayer(int id, bool destroy) {
    // Null for id 0, so the base layer can't be removed this way.
    KFCurveNode* before = GetPreviousLayer(id);
    KFCurveNode* layer = before ? before->mLayer : nullptr;
    if (!layer || layer->mLayerId != id) return nullptr;
    // Takes the layer out and cuts its own link, so that the layers after it stay with this chain.
    // Without `destroy` the caller gets the layer; null means that it was destroyed or not found.
    before->mLayer = std::exchange(layer->mLayer, nullptr);
    layer->ObjectLayerSet(nullptr);
    if (!destroy) return layer;
    layer->Destroy();
    return nullptr;
}

// An existing layer with this id is overwritten, a missing one is created first. Gives null when
// the node takes no such layer.
KFCurveNode* KFCurveNode::InsertOrCopyLayer(int id, KFCurveNode* source) {
    if (!LayerGet(id)) CreateLayerAt(id);
    KFCurveNode* layer = LayerGet(id);
    if (layer) layer->SingleLayerCopyFrom(source, false);
    return layer;
}

void KFCurveNode::SingleLayerCopyFrom(KFCurveNode* source, bool moveCurves) {
    if (source == this) return;
    CopyCandidate(*source);
    // Moving takes the curve away from the source, while copying reuses this node's curve where it
    // has one. A source without a curve leaves this node's curve in place.
    if (source->mCurve && moveCurves) {
        FCurveReplace(source->FCurveSet(nullptr));
    } else if (source->mCurve && mCurve) {
        mCurve->CopyFrom(*source->mCurve, true);
    } else if (source->mCurve) {
        FCurveSet(source->mCurve->Copy());
    }
    // Has to come before the loop over the children, since it can add or remove the W channel.
    SetLayerType(source->mLayerType);
    for (int i = 0; i < std::min(GetCount(), source->GetCount()); ++i) {
        Get(i)->SingleLayerCopyFrom(source->Get(i), moveCurves);
        // The children's layers are copied too, but those of this node are left to
        // LayerCopyFromRecursive.
        Get(i)->LayerCopyFromRecursive(source->Get(i), moveCurves);
    }
}

// Makes the layers after this node match those of the source in one walk along both chains; `node`
// is the last layer already matched. With 0, 1, 3 here and 0, 2, 3 in the source, 1 is destroyed,
// 2 is created before 3, and 3 is overwritten.
void KFCurveNode::LayerCopyFromRecursive(KFCurveNode* source, bool moveCurves) {
    if (source == this) return;
    KFCurveNode* node = this;
    for (KFCurveNode* layer = source->mLayer; layer; layer = layer->mLayer) {
        const int id = layer->mLayerId;
        while (node->mLayer && node->mLayer->mLayerId < id) {
            KFCurveNode* extra = node->mLayer;
            // The unwanted layer is unlinked from both sides before it is destroyed, so the rest
            // of the chain survives it.
            node->mLayer = std::exchange(extra->mLayer, nullptr);
            extra->Destroy();
            ObjectLayerGet()->CallbackAddEvent(eKFCurveNodeEventLayer);
        }
        if (!node->mLayer || node->mLayer->mLayerId > id) {
            KFCurveNode* next = node->mLayer;
            KFCurveNode* created = node->LayerCreate(id, false);
            if (!created) return;  // this chain takes no layers
            created->mLayer = next;
        }
        node = node->mLayer;
        node->SingleLayerCopyFrom(layer, moveCurves);
    }
    // The source has no more layers, so whatever is left here goes.
    node->LayerSet(nullptr, true);
}

// Reaches the children at all depths, but not the layers that the nodes already have.
void KFCurveNode::SetMultiLayer(bool multiLayer) {
    CopyFlag(kMultiLayer, multiLayer ? -1 : 0);
    for (int i = 0; i < GetCount(); ++i) {
        Get(i)->SetMultiLayer(multiLayer);
    }
}

}  // namespace fbxsdk
