/*
 * Implements what layer elements share: the tables by type, ownership by a container, counted
 * uses, content streams and the paired direct and index arrays. Place is the step that makes a new
 * element usable, since the accessors of the arrays raise an error before it. A stream carries the
 * direct array, the index array, the modes and the name, in that order, and reading has to follow
 * it. Texture elements swap in a storage of their own that forgets ended textures, and a free
 * function at the end widens indices by polygon to indices by corner.
 */
#include "fbxsdk/geometry/fbxlayerelement.h"

#include <algorithm>
#include <numeric>
#include <string>

#include "fbxsdk/geometry/fbxcontentstream.h"
#include "fbxsdk/geometry/fbxlayer.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/shading/fbxsurfacematerial.h"
#include "fbxsdk/shading/fbxtexture.h"

namespace fbxsdk {

// Follows the order of EType from 1 on: eUV is 6, so its name is at 5. The bound comes from the
// class, so a name left out would compile and leave a null at the end.
const char* const FbxLayerElement::sNonTextureNames[] = {
    "LayerElementNormal",       "LayerElementBinormal",   "LayerElementTangent", "LayerElementMaterial",
    "LayerElementPolygonGroup", "LayerElementUV",         "LayerElementColor",   "LayerElementSmoothing",
    "LayerElementVertexCrease", "LayerElementEdgeCrease", "LayerElementHole",    "LayerElementUserData",
    "LayerElementVisibility"};

// The uneven spellings, such as the underscore in the emissive entry, are part of the names in
// files and must stay.
const char* const FbxLayerElement::sTextureNames[] = {"LayerElementTexture",
                                                      "LayerElementDiffuseFactorTextures",
                                                      "LayerElementEmissive_Textures",
                                                      "LayerElementEmissiveFactorTextures",
                                                      "LayerElementAmbientTextures",
                                                      "LayerElementAmbientFactorTextures",
                                                      "LayerElementSpecularTextures",
                                                      "LayerElementSpecularFactorTextures",
                                                      "LayerElementShininessTextures",
                                                      "LayerElementNormalMapTextures",
                                                      "LayerElementBumpTextures",
                                                      "LayerElementTransparentTextures",
                                                      "LayerElementTransparencyFactorTextures",
                                                      "LayerElementReflectionTextures",
                                                      "LayerElementReflectionFactorTextures",
                                                      "LayerElementDisplacementTextures",
                                                      "LayerElementVectorDisplacementTextures"};

const char* const FbxLayerElement::sTextureUVNames[] = {"LayerElementUV",
                                                        "LayerElementDiffuseFactorUV",
                                                        "LayerElementEmissiveUV",
                                                        "LayerElementEmissiveFactorUV",
                                                        "LayerElementAmbientUV",
                                                        "LayerElementAmbientFactorUV",
                                                        "LayerElementSpecularUV",
                                                        "LayerElementSpecularFactorUV",
                                                        "LayerElementShininessUV",
                                                        "LayerElementNormalMapUV",
                                                        "LayerElementBumpUV",
                                                        "LayerElementTransparentUV",
                                                        "LayerElementTransparencyFactorUV",
                                                        "LayerElementReflectionUV",
                                                        "LayerElementReflectionFactorUV",
                                                        "LayerElementDisplacementUV",
                                                        "LayerElementVectorDisplacementUV"};

// Runs parallel to the other tables by channel, so a new channel needs an entry at the same place
// in each of them. For example, eTextureBump is 24 and eTextureDiffuse 14, which leads to position
// 10, the bump property.
const char* const FbxLayerElement::sTextureChannelNames[] = {FbxSurfaceMaterial::sDiffuse,
                                                             FbxSurfaceMaterial::sDiffuseFactor,
                                                             FbxSurfaceMaterial::sEmissive,
                                                             FbxSurfaceMaterial::sEmissiveFactor,
                                                             FbxSurfaceMaterial::sAmbient,
                                                             FbxSurfaceMaterial::sAmbientFactor,
                                                             FbxSurfaceMaterial::sSpecular,
                                                             FbxSurfaceMaterial::sSpecularFactor,
                                                             FbxSurfaceMaterial::sShininess,
                                                             FbxSurfaceMaterial::sNormalMap,
                                                             FbxSurfaceMaterial::sBump,
                                                             FbxSurfaceMaterial::sTransparentColor,
                                                             FbxSurfaceMaterial::sTransparencyFactor,
                                                             FbxSurfaceMaterial::sReflection,
                                                             FbxSurfaceMaterial::sReflectionFactor,
                                                             FbxSurfaceMaterial::sDisplacementColor,
                                                             FbxSurfaceMaterial::sVectorDisplacementColor};

// Holds addresses, not copies: they are known before the data types themselves are initialised, so
// the order of initialisation across source files doesn't matter here.
const FbxDataType* const FbxLayerElement::sTextureDataTypes[] = {&FbxMaterialDiffuseDT,
                                                                 &FbxMaterialDiffuseFactorDT,
                                                                 &FbxMaterialEmissiveDT,
                                                                 &FbxMaterialEmissiveFactorDT,
                                                                 &FbxMaterialAmbientDT,
                                                                 &FbxMaterialAmbientFactorDT,
                                                                 &FbxMaterialSpecularDT,
                                                                 &FbxMaterialSpecularFactorDT,
                                                                 &FbxMaterialShininessDT,
                                                                 &FbxMaterialNormalMapDT,
                                                                 &FbxMaterialBumpDT,
                                                                 &FbxMaterialTransparentColorDT,
                                                                 &FbxMaterialTransparencyFactorDT,
                                                                 &FbxMaterialReflectionDT,
                                                                 &FbxMaterialReflectionFactorDT,
                                                                 &FbxMaterialDisplacementDT,
                                                                 &FbxMaterialVectorDisplacementDT};

// ---- Life

void FbxLayerElement::Place(const FbxDataType& dataType, FbxLayerContainer* owner, const char* name) {
    mName = name;
    // Must come before AllocateArrays, which asks the data type for the type of the values. The
    // pointer is kept, so the data type has to outlive the element.
    mDataType = &dataType;
    AllocateArrays();
    // Comes last, so that a failed allocation ends an element that no container knows yet.
    SetOwner(owner, 0);
}

// An element leaves its layers only with a real change of container: null or the present owner
// keeps it in them. With the present owner it leaves the list and enters it again, so it isn't
// listed twice.
void FbxLayerElement::SetOwner(FbxLayerContainer* owner, int) {
    if (mOwner && owner && owner != mOwner) mOwner->Forget(this);
    if (mOwner) mOwner->RemoveFromLayerElementsList(this);
    mOwner = owner;
    if (owner) owner->AddToLayerElementsList(this);
}

// Also true for an element that was never put to use: a count of 0 stays 0. With two uses, the
// first call gives false and the second true.
bool FbxLayerElement::DropUse() {
    if (mUseCount > 0) --mUseCount;
    return mUseCount == 0;
}

// Until its last use ends, the element stays with its owner, who would lose track of it otherwise.
void FbxLayerElement::Destroy() {
    if (!DropUse()) return;
    // The layers and the list hold plain pointers, so both have to let go before the memory is
    // freed.
    if (mOwner) {
        mOwner->Forget(this);
        mOwner->RemoveFromLayerElementsList(this);
    }
    FbxDelete(this);
}

// ---- Content streams

bool FbxLayerElement::ContentWriteTo(FbxStream& stream) const {
    // The length goes ahead of the characters, which carry no terminating null; ContentReadFrom
    // depends on it to know how many follow.
    const int length = static_cast<int>(mName.GetLen());
    return FbxWriteContent(stream, mMappingMode) && FbxWriteContent(stream, mReferenceMode) &&
           FbxWriteContent(stream, length) && FbxWriteContent(stream, mName.Buffer(), std::size_t(length));
}

bool FbxLayerElement::ContentReadFrom(const FbxStream& stream) {
    int length = 0;
    // The modes go straight into the element, so a read that fails later leaves it partly changed.
    if (!FbxReadContent(stream, mMappingMode) || !FbxReadContent(stream, mReferenceMode) ||
        !FbxReadContent(stream, length))
        return false;
    if (length < 1) return true;
    std::string name;
    const auto grow = [&](int size) {
        name.resize(std::size_t(size));
        return name.data();
    };
    if (!FbxReadContent(stream, length, 1, grow)) return false;
    mName = name.c_str();
    return true;
}

namespace {

// The count goes first, then the values as they lie in memory, so the reader has to agree on the
// size and layout of T.
template <class T>
bool WriteArray(FbxStream& stream, const FbxLayerElementArrayTemplate<T>& array) {
    const std::span<const T> values = array.Values();
    return FbxWriteContent(stream, int(values.size())) &&
           FbxWriteContent(stream, values.data(), values.size_bytes());
}

template <class T>
bool ReadArray(const FbxStream& stream, FbxLayerElementArrayTemplate<T>& array) {
    int count = 0;
    // Emptying first keeps former values from surviving a stream that holds fewer; an array that
    // refuses ends the read.
    if (!FbxReadContent(stream, count) || !array.Resize(0)) return false;
    return FbxReadContent(stream, count, sizeof(T), [&](int size) {
        array.SetCount(size);
        return static_cast<T*>(array.GetDataPtr());
    });
}

}  // namespace

// ---- Elements with values

template <class T>
void FbxLayerElementTemplate<T>::AllocateArrays() {
    mDirectArray.reset(FbxNew<FbxLayerElementArrayTemplate<T>>(GetDataType()->GetType()));
    mIndexArray.reset(FbxNew<FbxLayerElementArrayTemplate<int>>(FbxIntDT.GetType()));
}

template <class T>
bool FbxLayerElementTemplate<T>::MakeIndexed() {
    if (GetReferenceMode() != eDirect) return false;
    SetReferenceMode(eIndexToDirect);
    const int count = static_cast<int>(GetDirectArray().Values().size());
    const std::span<const int> filled = GetIndexArray().Values();
    const auto leadsToValue = [count](int index) { return index < count; };
    // Usable indices are kept: with three values, {7, 1} stays because 1 leads to a value, while
    // {7, 9} or an empty array gives way to 0, 1, 2. Without values there is nothing to number.
    if (count == 0 || std::any_of(filled.begin(), filled.end(), leadsToValue)) return true;
    const std::span<int> indices = GetIndexArray().Allocate(count);
    // Counting up keeps for each component the value that it had while the element was direct.
    std::iota(indices.begin(), indices.end(), 0);
    return true;
}

template <class T>
bool FbxLayerElementTemplate<T>::Clear() {
    GetDirectArray().Clear();
    GetIndexArray().Clear();
    return GetDirectArray().GetStatus() == FbxLayerElementArray::eSuccess ||
           GetIndexArray().GetStatus() == FbxLayerElementArray::eSuccess;
}

template <class T>
int FbxLayerElementTemplate<T>::MemorySize() const {
    // Counts what is stored, whether the reference mode uses it or not; for pointers that is the
    // pointer, not the object behind it.
    return GetDirectArray().StoredCount() * int(sizeof(T)) + GetIndexArray().StoredCount() * int(sizeof(int));
}

// Pointers can't go into a stream. What is left of such an array is a view, which comes back by itself.
template <class T>
bool FbxLayerElementTemplate<T>::ContentWriteTo(FbxStream& stream) const {
    if (HoldsPointers()) return false;
    if constexpr (std::is_pointer_v<T>) {
        // A count of 0 stands in for the array, so the index array follows where ContentReadFrom
        // expects it.
        if (!FbxWriteContent(stream, 0)) return false;
    } else if (!WriteArray(stream, GetDirectArray())) {
        return false;
    }
    return WriteArray(stream, GetIndexArray()) && FbxLayerElement::ContentWriteTo(stream);
}

template <class T>
bool FbxLayerElementTemplate<T>::ContentReadFrom(const FbxStream& stream) {
    if constexpr (std::is_pointer_v<T>) {
        int count = 0;
        // A positive count would announce pointers, which can't be restored, so the read ends
        // before the index array.
        if (!FbxReadContent(stream, count) || count > 0) return false;
    } else if (!ReadArray(stream, GetDirectArray())) {
        return false;
    }
    return ReadArray(stream, GetIndexArray()) && FbxLayerElement::ContentReadFrom(stream);
}

template <class T>
FbxLayerElementTemplate<T>& FbxLayerElementTemplate<T>::operator=(const FbxLayerElementTemplate& other) {
    if (this == &other) return *this;
    const EReferenceMode reference = other.GetReferenceMode();
    // eDirect takes the values, eIndex the indices, eIndexToDirect both. An array that the other's
    // mode doesn't use is left alone here and keeps its old content.
    if (reference != eIndex) GetDirectArray() = other.GetDirectArray();
    if (reference != eDirect) GetIndexArray() = other.GetIndexArray();
    SetMappingMode(other.GetMappingMode());
    SetReferenceMode(reference);
    return *this;
}

// The members defined above exist for these types alone. A further type needs a line here and the
// matching extern line in the header, or linking fails.
template class FbxLayerElementTemplate<FbxVector4>;
template class FbxLayerElementTemplate<FbxVector2>;
template class FbxLayerElementTemplate<FbxColor>;
template class FbxLayerElementTemplate<int>;
template class FbxLayerElementTemplate<bool>;
template class FbxLayerElementTemplate<double>;
template class FbxLayerElementTemplate<FbxSurfaceMaterial*>;
template class FbxLayerElementTemplate<FbxTexture*>;
template class FbxLayerElementTemplate<void*>;

// ---- Textures

namespace {

// The array keeps plain pointers: an entry whose texture has ended becomes null.
class TextureArrayImp : public LayerElementArrayImp {
public:
    TextureArrayImp() : LayerElementArrayImp(eFbxReference) {}
    void LockPostProcess() override {
        auto* textures = reinterpret_cast<FbxTexture**>(At(0));
        for (int i = 0, count = GetCount(); i < count; ++i) {
            // Goes by the address alone, since the texture may be gone. The entry stays as a null
            // instead of being removed, so that indices to later ones still fit.
            if (textures[i] && !FbxTexture::IsAlive(textures[i])) textures[i] = nullptr;
        }
    }
};

}  // namespace

void FbxLayerElementTexture::AllocateArrays() {
    FbxLayerElementTemplate::AllocateArrays();
    GetDirectArray().SetImplementation(FbxNew<TextureArrayImp>());
}

int FbxLayerElementTexture::MemorySize() const {
    return FbxLayerElementTemplate::MemorySize() + int(sizeof(mBlendMode) + sizeof(mAlpha));
}

bool FbxLayerElementTexture::HoldsPointers() const {
    for (const FbxTexture* texture : GetDirectArray().Values()) {
        // Null entries don't count: an element whose textures are all null can go into a stream,
        // with an empty direct array.
        if (texture) return true;
    }
    return false;
}

// ---- Index arrays

int RemapIndexArrayTo(FbxLayerElement* element, FbxLayerElement::EMappingMode newMapping,
                      FbxLayerElementArrayTemplate<int>* indexArray) {
    constexpr int kBadInput = 0, kDone = 1, kUnsupported = -1;
    if (!element) return kBadInput;
    if (element->GetReferenceMode() == FbxLayerElement::eDirect) return kUnsupported;
    const FbxLayerElement::EMappingMode mapping = element->GetMappingMode();
    // The order of the tests decides the answer: equal mappings give 1 even when indexArray is
    // null, while a null array with differing ones gives 0, whether or not the change is
    // supported.
    if (mapping == newMapping) return kDone;
    if (!indexArray) return kBadInput;
    if (mapping > FbxLayerElement::eAllSame) return kDone;
    if (mapping != FbxLayerElement::eByPolygon) return kUnsupported;
    FbxLayerContainer* owner = element->GetOwner();
    // The sizes of the polygons come from the mesh, so an element without one as its owner can't
    // be remapped.
    if (!owner || !owner->Is<FbxMesh>()) return kBadInput;
    if (newMapping > FbxLayerElement::eAllSame) return kDone;
    if (newMapping != FbxLayerElement::eByPolygonVertex) return kUnsupported;

    const FbxMesh& mesh = static_cast<const FbxMesh&>(*owner);
    const std::span<const int> byPolygon = indexArray->Values();
    // The shorter of the two counts rules: polygons without an entry get no corners, and entries
    // beyond the polygons are dropped.
    const int polygons = std::min(int(byPolygon.size()), mesh.GetPolygonCount());
    std::vector<int> byCorner;
    for (int p = 0; p < polygons; ++p) {
        // Repeats the polygon's index for its corners: sizes 3 and 4 with {5, 2} give {5, 5, 5, 2,
        // 2, 2, 2}. A negative size counts as 0; cast as it is, it would become a huge number.
        byCorner.insert(byCorner.end(), std::size_t(std::max(0, mesh.GetPolygonSize(p))), byPolygon[p]);
    }
    if (!indexArray->SetValues(byCorner)) return kBadInput;
    // Changes after the array has taken the values, so a refusal leaves mapping and indices in
    // agreement.
    element->SetMappingMode(newMapping);
    return kDone;
}

}  // namespace fbxsdk
