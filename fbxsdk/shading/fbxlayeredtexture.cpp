/*
 * Keeps a blend mode and an alpha for each connected texture, at the index that the texture has
 * among the sources. ConnectNotify adds and drops these entries as textures come and go, while the
 * setters and getters only reach entries that exist. After Copy there can be more entries than
 * inputs, until the connections follow.
 */
#include "fbxsdk/shading/fbxlayeredtexture.h"

#include "fbxsdk/objects/fbxconnectevent.h"
#include "fbxsdk/objects/fbxfindsource.h"

namespace fbxsdk {

bool FbxLayeredTexture::SetTextureBlendMode(int index, EBlendMode mode) {
    if (!HasInputData(index) || mode < 0) return false;
    mInputData[index].mBlendMode = mode;
    return true;
}

bool FbxLayeredTexture::GetTextureBlendMode(int index, EBlendMode& mode) const {
    if (!HasInputData(index)) return false;
    mode = mInputData[index].mBlendMode;
    return true;
}

bool FbxLayeredTexture::SetTextureAlpha(int index, double alpha) {
    // Asked as a negated range so that NaN, which fails both comparisons, is refused too.
    if (!HasInputData(index) || !(alpha >= 0.0 && alpha <= 1.0)) return false;
    mInputData[index].mAlpha = alpha;
    return true;
}

bool FbxLayeredTexture::GetTextureAlpha(int index, double& alpha) const {
    if (!HasInputData(index)) return false;
    alpha = mInputData[index].mAlpha;
    return true;
}

bool FbxLayeredTexture::RemoveInputData(int index) {
    mInputData.RemoveAt(index);
    return true;
}

void FbxLayeredTexture::ResetInputData(int count) {
    mInputData.Resize(count);
    // Entries that outlast the resize get the defaults as well.
    for (InputData& input : mInputData)
        input = {eNormal, 1.0};
}

bool FbxLayeredTexture::ConnectNotify(const FbxConnectEvent& event) {
    const bool answer = FbxTexture::ConnectNotify(event);
    // Only an object connected as a whole, to the root property of this one, is an input.
    // Connections from or to other properties leave the settings alone.
    const FbxObject* input = event.GetSrc().IsRoot() ? event.GetSrc().GetFbxObject() : nullptr;
    const bool concernsInputs =
        event.GetDst() == RootProperty && input && input != this && input->Is<FbxTexture>();
    if (!concernsInputs || IsBeingDestroyed()) return answer;
    if (event.GetType() == FbxConnectEvent::eConnected) {
        // A copy has the settings before it has the inputs.
        if (mInputData.GetCount() < GetSrcObjectCount<FbxTexture>()) mInputData.Add({eNormal, 1.0});
    } else if (event.GetType() == FbxConnectEvent::eDisconnect) {
        // Needs the input to be among the sources still, since its place there is the place of its
        // settings.
        const int index = FbxFindSource<FbxTexture>(*this, *input);
        if (HasInputData(index)) RemoveInputData(index);
    }
    return answer;
}

bool FbxLayeredTexture::operator==(const FbxLayeredTexture& other) const {
    const int count = GetSrcObjectCount<FbxTexture>();
    if (count != other.GetSrcObjectCount<FbxTexture>()) return false;
    for (int i = 0; i < count; ++i) {
        if (GetSrcObject<FbxTexture>(i) != other.GetSrcObject<FbxTexture>(i)) return false;
        EBlendMode mine, theirs;
        // An input without settings makes the two unequal, even if both lack them.
        if (!GetTextureBlendMode(i, mine) || !other.GetTextureBlendMode(i, theirs) || mine != theirs)
            return false;
    }
    return FbxTexture::operator==(other);
}

FbxObject& FbxLayeredTexture::Copy(const FbxObject& other) {
    if (!Copyable(other)) return *this;
    FbxTexture::Copy(other);
    mInputData = static_cast<const FbxLayeredTexture&>(other).mInputData;
    return *this;
}

}  // namespace fbxsdk
