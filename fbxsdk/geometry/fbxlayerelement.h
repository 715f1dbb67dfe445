// Layer elements: one kind of data for the components of a geometry (normals, UVs, materials, smoothing...).
//
// The values lie in a direct array; an index array may choose among them; the mapping mode says to which
// components they belong. An element is made by its class's Create, which hands it to a layer container; that
// container ends it. Layers only point at elements. One thread at a time.
#pragma once

#include <memory>
#include <span>
#include <stdexcept>

#include "fbxsdk/base/fbxalloc.h"
#include "fbxsdk/base/fbxarray.h"
#include "fbxsdk/base/fbxheapcontainers.h"
#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/base/fwd.h"
#include "fbxsdk/geometry/fbxlayerelementarray.h"
#include "fbxsdk/objects/fbxdatatype.h"
#include "fbxsdk/objects/fbxdatatypes.h"

namespace fbxsdk {

class FbxLayerElement {
public:
    // Kinds, each with one slot in a layer, then texture channels, each with a slot for textures and one for
    // UVs.
    enum EType : int {
        eUnknown = 0,
        eNormal,
        eBinormal,
        eTangent,
        eMaterial,
        ePolygonGroup,
        eUV,  // the UVs of the diffuse channel
        eVertexColor,
        eSmoothing,
        eVertexCrease,
        eEdgeCrease,
        eHole,
        eUserData,
        eVisibility,
        eTextureDiffuse,
        eTextureDiffuseFactor,
        eTextureEmissive,
        eTextureEmissiveFactor,
        eTextureAmbient,
        eTextureAmbientFactor,
        eTextureSpecular,
        eTextureSpecularFactor,
        eTextureShininess,
        eTextureNormalMap,
        eTextureBump,
        eTextureTransparent,
        eTextureTransparencyFactor,
        eTextureReflection,
        eTextureReflectionFactor,
        eTextureDisplacement,
        eTextureVectorDisplacement
    };
    static constexpr int sKindCount = eVisibility;
    static constexpr int sChannelCount = eTextureVectorDisplacement - eVisibility;
    static constexpr bool IsKind(int type) { return type >= eNormal && type <= eVisibility; }
    static constexpr bool IsTextureChannel(int type) {
        return type >= eTextureDiffuse && type <= eTextureVectorDisplacement;
    }

    enum EMappingMode : int { eNone, eByControlPoint, eByPolygonVertex, eByPolygon, eByEdge, eAllSame };
    enum EReferenceMode : int { eDirect, eIndex, eIndexToDirect };

    // The records' names in files: by kind (type - 1), and by texture channel (type - eTextureDiffuse).
    static const char* const sNonTextureNames[sKindCount];
    static const char* const sTextureNames[sChannelCount];
    static const char* const sTextureUVNames[sChannelCount];
    // The material property that a channel stands for, and that property's data type.
    static const char* const sTextureChannelNames[sChannelCount];
    static const FbxDataType* const sTextureDataTypes[sChannelCount];

    FbxLayerElement(const FbxLayerElement&) = delete;
    FbxLayerElement& operator=(const FbxLayerElement&) = delete;
    virtual ~FbxLayerElement() = default;

    EMappingMode GetMappingMode() const { return mMappingMode; }
    void SetMappingMode(EMappingMode mode) { mMappingMode = mode; }
    // A new element is direct: its indices count once it is eIndexToDirect. Those of materials always count.
    // Files lose UVs and vertex colours that are eIndex.
    EReferenceMode GetReferenceMode() const { return mReferenceMode; }
    void SetReferenceMode(EReferenceMode mode) { mReferenceMode = mode; }
    // UV sets are found by it. In files it loses what stands before "::".
    const char* GetName() const { return mName; }
    void SetName(const char* name) { mName = name; }
    // Null until the element has its class's data type.
    const FbxDataType* GetDataType() const { return mDataType; }
    FbxLayerContainer* GetOwner() const { return mOwner; }

    // Gives up one use of the element, which ends with its last one.
    void Destroy();

    // Empties the arrays; false when both refused.
    virtual bool Clear() { return true; }
    // Moves the element to another container, out of the former one's layers. Null leaves it to the caller,
    // and in the layers. `instance`: which of the nodes that use the container, for the elements that look at
    // one.
    virtual void SetOwner(FbxLayerContainer* owner, int instance = 0);
    // An estimate of the bytes that the values take.
    virtual int MemorySize() const { return 0; }
    // Whether the values are pointers, which mean nothing outside this process.
    virtual bool HoldsPointers() const { return false; }
    // A new element with the same name, values and modes, in that container.
    virtual FbxLayerElement* Clone(FbxLayerContainer* owner) const = 0;
    // The arrays, the modes and the name, as they lie in memory. False at the first short transfer.
    virtual bool ContentWriteTo(FbxStream& stream) const;
    virtual bool ContentReadFrom(const FbxStream& stream);

protected:
    friend class FbxLayer;
    friend class FbxLayerContainer;

    FbxLayerElement() = default;
    // The last step of every Create.
    void Place(const FbxDataType& dataType, FbxLayerContainer* owner, const char* name);
    virtual void AllocateArrays() {}

private:
    // Whether that was the last use.
    bool DropUse();

    EMappingMode mMappingMode = eNone;
    EReferenceMode mReferenceMode = eDirect;
    FbxString mName;
    const FbxDataType* mDataType = nullptr;
    FbxLayerContainer* mOwner = nullptr;
    int mUseCount = 0;
};

// An element with values of type T. Both arrays exist whatever the reference mode is.
template <class T>
class FbxLayerElementTemplate : public FbxLayerElement {
public:
    using ValueType = T;

    // Raises std::runtime_error for an element that wasn't made by Create.
    FbxLayerElementArrayTemplate<T>& GetDirectArray() { return Existing(mDirectArray); }
    const FbxLayerElementArrayTemplate<T>& GetDirectArray() const { return Existing(mDirectArray); }
    FbxLayerElementArrayTemplate<int>& GetIndexArray() { return Existing(mIndexArray); }
    const FbxLayerElementArrayTemplate<int>& GetIndexArray() const { return Existing(mIndexArray); }

    // Makes a direct element refer to its values by index; false when it did before. Indices that were filled
    // count, unless none leads to a value; without such they become 0, 1, 2...
    bool MakeIndexed();

    bool Clear() override;
    int MemorySize() const override;
    bool ContentWriteTo(FbxStream& stream) const override;
    bool ContentReadFrom(const FbxStream& stream) override;

    // Takes over the arrays that the other's reference mode uses, and both modes; not name and owner.
    FbxLayerElementTemplate& operator=(const FbxLayerElementTemplate& other);

protected:
    void AllocateArrays() override;

    std::unique_ptr<FbxLayerElementArrayTemplate<T>, FbxDeleter<FbxLayerElementArrayTemplate<T>>>
        mDirectArray;
    std::unique_ptr<FbxLayerElementArrayTemplate<int>, FbxDeleter<FbxLayerElementArrayTemplate<int>>>
        mIndexArray;

private:
    template <class Pointer>
    static auto& Existing(const Pointer& array) {
        if (!array) throw std::runtime_error("FbxLayerElementArrayTemplate - mDirectArray is NULL");
        return *array;
    }
};

extern template class FbxLayerElementTemplate<FbxVector4>;
extern template class FbxLayerElementTemplate<FbxVector2>;
extern template class FbxLayerElementTemplate<FbxColor>;
extern template class FbxLayerElementTemplate<int>;
extern template class FbxLayerElementTemplate<bool>;
extern template class FbxLayerElementTemplate<double>;
extern template class FbxLayerElementTemplate<FbxSurfaceMaterial*>;
extern template class FbxLayerElementTemplate<FbxTexture*>;
extern template class FbxLayerElementTemplate<void*>;

// Create: a new element in the container, which may be null.
#define FBX_LAYER_ELEMENT_CREATE(Class)                                                         \
public:                                                                                         \
    static Class* Create(::fbxsdk::FbxLayerContainer* owner, const char* name) {                \
        std::unique_ptr<Class, ::fbxsdk::FbxDeleter<Class>> element(::fbxsdk::FbxNew<Class>()); \
        element->Place(::fbxsdk::Class##DT, owner, name);                                       \
        return element.release();                                                               \
    }                                                                                           \
    static_assert(true)

#define FBX_LAYER_ELEMENT(Class)                                      \
    FBX_LAYER_ELEMENT_CREATE(Class);                                  \
    Class* Clone(::fbxsdk::FbxLayerContainer* owner) const override { \
        Class* clone = Create(owner, GetName());                      \
        *clone = *this;                                               \
        return clone;                                                 \
    }                                                                 \
    static_assert(true)

class FbxLayerElementNormal : public FbxLayerElementTemplate<FbxVector4> {
    FBX_LAYER_ELEMENT(FbxLayerElementNormal);
};
class FbxLayerElementBinormal : public FbxLayerElementTemplate<FbxVector4> {
    FBX_LAYER_ELEMENT(FbxLayerElementBinormal);
};
class FbxLayerElementTangent : public FbxLayerElementTemplate<FbxVector4> {
    FBX_LAYER_ELEMENT(FbxLayerElementTangent);
};
class FbxLayerElementPolygonGroup : public FbxLayerElementTemplate<int> {
    FBX_LAYER_ELEMENT(FbxLayerElementPolygonGroup);
};
class FbxLayerElementUV : public FbxLayerElementTemplate<FbxVector2> {
    FBX_LAYER_ELEMENT(FbxLayerElementUV);
};
class FbxLayerElementVertexColor : public FbxLayerElementTemplate<FbxColor> {
    FBX_LAYER_ELEMENT(FbxLayerElementVertexColor);
};
class FbxLayerElementSmoothing : public FbxLayerElementTemplate<int> {
    FBX_LAYER_ELEMENT(FbxLayerElementSmoothing);
};
// Vertex creases and edge creases.
class FbxLayerElementCrease : public FbxLayerElementTemplate<double> {
    FBX_LAYER_ELEMENT(FbxLayerElementCrease);
};
class FbxLayerElementHole : public FbxLayerElementTemplate<bool> {
    FBX_LAYER_ELEMENT(FbxLayerElementHole);
};
class FbxLayerElementVisibility : public FbxLayerElementTemplate<bool> {
    FBX_LAYER_ELEMENT(FbxLayerElementVisibility);
};

class LayerElementArrayProxyImp;

// The materials of a geometry. Their list is that of the node which uses the container: the array shows it,
// and what a write leaves becomes the order of the node's materials. So the indices are positions in the
// node's list of materials. Any other list that a caller stores, as without a node, counts by itself until a
// save connects it to all nodes of the container. An entry of the array can be null.
class FbxLayerElementMaterial : public FbxLayerElementTemplate<FbxSurfaceMaterial*> {
    FBX_LAYER_ELEMENT_CREATE(FbxLayerElementMaterial);

    class LayerElementArrayProxy : public FbxLayerElementArrayTemplate<FbxSurfaceMaterial*> {
    public:
        explicit LayerElementArrayProxy(EFbxType type);
        // Whose nodes the array looks at, and which of them.
        void SetContainer(FbxLayerContainer* container, int instance = 0);
        // The storage, up to date.
        LayerElementArrayProxyImp& GetCurrent() const;
    };

    void SetOwner(FbxLayerContainer* owner, int instance = 0) override;
    void SetInstance(int instance) { SetOwner(GetOwner(), instance); }
    // Brings the node's materials into that order; those that aren't listed follow. A material that the node
    // has in several places keeps all of them; one that it lacks gets one.
    static void PutFirst(FbxNode& node, std::span<FbxSurfaceMaterial* const> materials);
    bool HoldsPointers() const override;
    // Whether a caller stored the list, and no save has connected it yet.
    bool HasOwnList() const;
    // What was stored, also when the first node has got more since.
    std::span<FbxSurfaceMaterial* const> GetStored() const;
    // The list in which the indices are positions, until it changes.
    std::span<FbxSurfaceMaterial* const> GetIndexed() const;
    // That of a view shows the same materials until its node has some.
    FbxLayerElementMaterial* Clone(FbxLayerContainer* owner) const override;

protected:
    void AllocateArrays() override;

private:
    LayerElementArrayProxyImp& GetCurrent() const;
};

// Files lose these: connect textures to the properties of materials.
class FbxLayerElementTexture : public FbxLayerElementTemplate<FbxTexture*> {
    FBX_LAYER_ELEMENT(FbxLayerElementTexture);

    // How the texture goes together with what lies below it.
    enum EBlendMode : int {
        eTranslucent,
        eAdd,
        eModulate,
        eModulate2,
        eOver,
        eNormal,
        eDissolve,
        eDarken,
        eColorBurn,
        eLinearBurn,
        eDarkerColor,
        eLighten,
        eScreen,
        eColorDodge,
        eLinearDodge,
        eLighterColor,
        eSoftLight,
        eHardLight,
        eVividLight,
        eLinearLight,
        ePinLight,
        eHardMix,
        eDifference,
        eExclusion,
        eSubtract,
        eDivide,
        eHue,
        eSaturation,
        eColor,
        eLuminosity,
        eOverlay,
        eMaxBlend
    };

    FbxLayerElementTexture() { SetReferenceMode(eIndexToDirect); }

    EBlendMode GetBlendMode() const { return mBlendMode; }
    void SetBlendMode(EBlendMode mode) { mBlendMode = mode; }
    double GetAlpha() const { return mAlpha; }
    void SetAlpha(double alpha) { mAlpha = alpha; }

    int MemorySize() const override;
    bool HoldsPointers() const override;

protected:
    void AllocateArrays() override;

private:
    EBlendMode mBlendMode = eTranslucent;
    double mAlpha = 1.0;
};

// A table of the application's own: named columns of bool, int, float or double, each with one value for each
// component. The direct array holds the columns' arrays, which the element owns; a column of another type has
// a name and no array, and files lose the whole table.
class FbxLayerElementUserData : public FbxLayerElementTemplate<void*> {
public:
    static FbxLayerElementUserData* Create(FbxLayerContainer* owner, const char* name, int id,
                                           const FbxArray<FbxDataType>& dataTypes,
                                           const FbxArray<const char*>& dataNames);
    // A copy without the name.
    static FbxLayerElementUserData* Create(FbxLayerContainer* owner, const FbxLayerElementUserData& other);

    FbxLayerElementUserData(int id, const FbxArray<FbxDataType>& dataTypes,
                            const FbxArray<const char*>& dataNames);
    FbxLayerElementUserData(const FbxLayerElementUserData& other);
    FbxLayerElementUserData& operator=(const FbxLayerElementUserData&) = delete;
    ~FbxLayerElementUserData() override;
    FbxLayerElementUserData* Clone(FbxLayerContainer* owner) const override;

    int GetId() const { return mId; }
    // The number of columns.
    int GetDirectArrayCount() const;
    // The column's array: an FbxLayerElementArrayTemplate of the column's type; null without one. `status`:
    // whether the column exists.
    void* GetDirectArrayVoid(int index, bool* status = nullptr);
    const void* GetDirectArrayVoid(int index, bool* status = nullptr) const;
    // The column's array, or null when it holds other values than T.
    template <class T>
    FbxLayerElementArrayTemplate<T>* GetColumn(int index) {
        FbxLayerElementArray* column = Column(index);
        const bool fits = column && column->GetDataType() == FbxTypeOf<T>();
        return fits ? static_cast<FbxLayerElementArrayTemplate<T>*>(column) : nullptr;
    }
    template <class T>
    const FbxLayerElementArrayTemplate<T>* GetColumn(int index) const {
        return const_cast<FbxLayerElementUserData*>(this)->GetColumn<T>(index);
    }
    // The number of values in a column; -1 without one.
    int GetArrayCount(int index) const;
    using FbxLayerElement::GetDataType;
    FbxDataType GetDataType(int index) const;
    // Null beyond the columns.
    const char* GetDataName(int index) const;
    void ResizeAllDirectArrays(int count);
    void RemoveFromAllDirectArrays(int index);

    // Removes all columns.
    bool Clear() override;
    int MemorySize() const override;
    bool HoldsPointers() const override { return true; }

protected:
    void AllocateArrays() override;

private:
    void Init();
    void EndColumns();
    FbxLayerElementArray* Column(int index) const;

    int mId;
    FbxHeapVector<FbxDataType> mDataTypes;
    FbxHeapVector<FbxString> mDataNames;
};

// Turns the index array of a mesh's element from one entry for each polygon into one for each corner. 1:
// done, or nothing to do; 0: bad input; -1: a change that isn't supported.
int RemapIndexArrayTo(FbxLayerElement* element, FbxLayerElement::EMappingMode newMapping,
                      FbxLayerElementArrayTemplate<int>* indexArray);

}  // namespace fbxsdk
