/*
 * Changes objects, properties and curves for a time and notes for each change a step that takes it
 * back. Steps run from the last to the first, so a later change is undone while what it builds on
 * still exists. They hold objects by weak pointers and do nothing for one that is gone by then.
 */
#include "fbxsdk/fileio/fbx/fbxtemporarychanges.h"

#include <memory>

#include "fbxsdk/animation/fbxanimcurvekfcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxobject.h"
#include "fbxsdk/objects/fbxweakptr.h"

namespace fbxsdk {

void FbxTemporaryChanges::Hide(FbxObject* object) {
    // An object that is already hidden gets no step, or else undoing would make it savable.
    if (!object || !object->GetObjectFlags(FbxObject::eSavable)) return;
    AddStep([hidden = FbxWeakPtr(object)] {
        if (hidden) hidden->SetObjectFlags(FbxObject::eSavable, true);
    });
    object->SetObjectFlags(FbxObject::eSavable, false);
}

void FbxTemporaryChanges::Hide(FbxObject* object, const FbxProperty& property) {
    if (!property.IsValid() || property.GetFlag(FbxPropertyFlags::eNotSavable)) return;
    AddStep([owner = FbxWeakPtr(object), handle = property.GetHandle()] {
        if (owner) FbxProperty(handle).ModifyFlag(FbxPropertyFlags::eNotSavable, false);
    });
    FbxProperty(property).ModifyFlag(FbxPropertyFlags::eNotSavable, true);
}

void FbxTemporaryChanges::SetNumber(const FbxProperty& property, double value) {
    KeepNumber(property);
    // Without the check, which may give up the place that the former value needs.
    property.GetHandle().Set(&value, eFbxDouble, false);
}

void FbxTemporaryChanges::KeepNumber(const FbxProperty& property) {
    const FbxPropertyHandle handle = property.GetHandle();
    AddStep([owner = FbxWeakPtr(property.GetFbxObject()), handle, former = property.Get<double>(),
             inheritType = property.GetValueInheritType()] {
        if (!owner) return;
        // An inherited value goes back to being inherited; writing the former number would give
        // the property a value of its own.
        if (inheritType == FbxPropertyFlags::eInherit)
            handle.SetValueInheritType(inheritType);
        else
            handle.Set(&former, eFbxDouble, false);
    });
}

void FbxTemporaryChanges::KeepKeys(FbxAnimCurve& curve) {
    // Every curve is of this class.
    auto* own = static_cast<FbxAnimCurveKFCurve*>(&curve);
    auto* other = static_cast<FbxAnimCurveKFCurve*>(FbxAnimCurve::Create(curve.GetFbxManager(), ""));
    // Noted before the swap step, so that it runs after it: the curve gets its own keys back
    // before the other one is destroyed.
    DestroyLater(other);
    other->CopyFrom(curve, true);
    // The curve's own keys wait in the other one.
    AddStep([kept = FbxWeakPtr(own), other] {
        if (kept) kept->SwapKFCurve(*other);
    });
    own->SwapKFCurve(*other);
}

bool FbxTemporaryChanges::ShowAs(FbxObject& object, const char* name, const FbxProperty& source) {
    FbxProperty property = object.RootProperty.Find(name);
    if (property.IsValid() && property.GetHandle().GetType() != eFbxDouble) return false;
    if (property.IsValid()) {
        SetNumber(property, source.Get<double>());
        for (FbxAnimCurveNode* curveNode : property.GetSrcObjects<FbxAnimCurveNode>()) {
            // A curve node that also moves another property stays in the file.
            if (curveNode->RootProperty.GetDstPropertyCount() > 1) continue;
            Hide(curveNode);
            // Without it nothing would move by these keys.
            for (int i = 0; FbxAnimCurve* curve = curveNode->GetCurve(0, i); ++i) {
                if (curve->RootProperty.GetDstPropertyCount() == 1) Hide(curve);
            }
        }
        if (!property.GetFlag(FbxPropertyFlags::eAnimated)) {
            AddStep([owner = FbxWeakPtr(&object), handle = property.GetHandle()] {
                if (owner) FbxProperty(handle).ModifyFlag(FbxPropertyFlags::eAnimated, false);
            });
        }
    } else {
        // The step is noted before the property exists, so both share a holder that is filled
        // afterwards. Until then it holds an invalid property.
        const auto made = std::make_shared<FbxProperty>();
        AddStep([owner = FbxWeakPtr(&object), made] {
            if (owner) made->Destroy();
        });
        *made = property = FbxProperty::Create(&object, FbxDoubleDT, name);
        property.ModifyFlag(FbxPropertyFlags::eAnimatable, true);
        SetNumber(property, source.Get<double>());
    }
    for (const FbxAnimCurveNode* from : source.GetSrcObjects<FbxAnimCurveNode>()) {
        FbxAnimLayer* layer = from->GetDstObject<FbxAnimLayer>();
        FbxAnimCurveNode* to = layer ? layer->CreateCurveNode(property) : nullptr;
        if (!to) continue;
        DestroyLater(to);
        // The new curve node is connected to the source's own curves, so no keys are copied.
        for (FbxAnimCurve* curve : from->GetChannel(0).GetSrcObjects<FbxAnimCurve>())
            to->ConnectToChannel(curve, 0);
    }
    return true;
}

void FbxTemporaryChanges::DestroyLater(FbxObject* object) {
    try {
        AddStep([made = FbxWeakPtr(object)] {
            if (made) made->Destroy();
        });
    } catch (...) {
        // If the step can't be noted, nobody else would destroy the object, so it goes at once.
        object->Destroy();
        throw;
    }
}

void FbxTemporaryChanges::Undo() {
    // A step is removed after it ran, even if it threw. The list ends up empty, so the destructor
    // does nothing more after an explicit call.
    for (; !mSteps.empty(); mSteps.pop_back()) {
        try {
            mSteps.back()();
        } catch (...) {
            // The other steps count all the same.
        }
    }
}

}  // namespace fbxsdk
