// The base of everything that has a shape: control points, and through its base the layers with the data of
// points, corners, edges and polygons.
//
// The object owns its points and its layers. Layer elements are reached by kind across all layers here; the
// layers themselves are in fbxlayer.h. One thread at a time.
#pragma once

#include "fbxsdk/base/fbxarray.h"
#include "fbxsdk/base/fbxstringlist.h"
#include "fbxsdk/base/fbxvector4.h"
#include "fbxsdk/base/fwd.h"
#include "fbxsdk/geometry/fbxlayer.h"

namespace fbxsdk {

class FbxGeometryBase : public FbxLayerContainer {
    FBX_OBJECT(FbxGeometryBase, FbxLayerContainer);

public:
    FbxPropertyT<bool> PrimaryVisibility;
    FbxPropertyT<bool> CastsShadows;
    FbxPropertyT<bool> ReceiveShadows;
    // As the last ComputeBBox left it.
    FbxPropertyT<FbxDouble3> BBoxMin;
    FbxPropertyT<FbxDouble3> BBoxMax;

    // ---- Control points. NURBS keep the weight in w.
    // Discards all points and makes `count` zero ones.
    virtual void InitControlPoints(int count);
    // Grows the points up to the index when it lies beyond them. A negative one raises std::runtime_error.
    virtual void SetControlPointAt(const FbxVector4& point, int index);
    // Also stores the normal; nothing happens without layer 0. `reuse`: an indexed normal that is there
    // already isn't stored again.
    virtual void SetControlPointAt(const FbxVector4& point, const FbxVector4& normal, int index,
                                   bool reuse = false);
    // Zero beyond the points; a negative index raises std::runtime_error.
    virtual FbxVector4 GetControlPointAt(int index) const;
    // Stores the normal in layer 0's normals, if there are any.
    virtual void SetControlPointNormalAt(const FbxVector4& normal, int index, bool reuse = false);
    virtual int GetControlPointsCount() const { return mControlPoints.GetCount(); }
    // The first point, null without points. The status isn't used.
    virtual FbxVector4* GetControlPoints(FbxStatus* status = nullptr) const;
    // Keeps the points that fit; new ones are zero. A negative count changes nothing.
    virtual void SetControlPointCount(int count);
    // Replaces the points by the other's, which have to stay as they are as long as `pages`. What this
    // geometry keeps of them shares its memory with others that got them so. False, with nothing changed,
    // where that can't be had.
    bool ShareControlPoints(const FbxGeometryBase& other, FbxSharedPages& pages) {
        return mControlPoints.Share({other.mControlPoints.begin(), other.mControlPoints.end()}, pages);
    }
    // An estimate of the bytes that the geometry takes.
    virtual int MemoryUsage() const;

    // ---- Normals, tangents and binormals
    // Makes room for that many values in the layer's element, made when it is missing: one for each control
    // point with count 0, else one for each polygon corner. Normals are in layer 0.
    void InitNormals(int count = 0);
    void InitTangents(int count = 0, int layerIndex = 0, const char* name = "");
    void InitBinormals(int count = 0, int layerIndex = 0, const char* name = "");
    // Takes over the source's element.
    void InitNormals(const FbxGeometryBase* source);
    void InitTangents(const FbxGeometryBase* source, int layerIndex = 0);
    void InitBinormals(const FbxGeometryBase* source, int layerIndex = 0);
    // The values, and the indices of an element that isn't direct. False, with null, without such an element.
    bool GetNormals(FbxLayerElementArrayTemplate<FbxVector4>** values) const;
    bool GetNormalsIndices(FbxLayerElementArrayTemplate<int>** indices) const;
    bool GetTangents(FbxLayerElementArrayTemplate<FbxVector4>** values, int layerIndex = 0) const;
    bool GetTangentsIndices(FbxLayerElementArrayTemplate<int>** indices, int layerIndex = 0) const;
    bool GetBinormals(FbxLayerElementArrayTemplate<FbxVector4>** values, int layerIndex = 0) const;
    bool GetBinormalsIndices(FbxLayerElementArrayTemplate<int>** indices, int layerIndex = 0) const;

    // ---- Elements by kind: CreateElementNormal, RemoveElementNormal, GetElementNormal,
    // GetElementNormalCount, and the same for the other kinds.
    // Create gives the first layer that lacks one an element, or a new layer when none does. Remove takes the
    // element out of its layer and doesn't end it. Get counts the layers that have one.
#define FBX_GEOMETRY_ELEMENT(Kind, Slot, Class)                                        \
    Class* CreateElement##Kind() {                                                     \
        return static_cast<Class*>(CreateElement(FbxLayerElement::e##Kind));           \
    }                                                                                  \
    bool RemoveElement##Kind(Class* element) {                                         \
        return RemoveElement(element, FbxLayerElement::e##Kind);                       \
    }                                                                                  \
    Class* GetElement##Kind(int index = 0) {                                           \
        return static_cast<Class*>(GetElement(index, FbxLayerElement::e##Kind));       \
    }                                                                                  \
    const Class* GetElement##Kind(int index = 0) const {                               \
        return static_cast<const Class*>(GetElement(index, FbxLayerElement::e##Kind)); \
    }                                                                                  \
    int GetElement##Kind##Count() const {                                              \
        return GetLayerCount(FbxLayerElement::e##Kind);                                \
    }
    FBX_LAYER_ELEMENT_KINDS(FBX_GEOMETRY_ELEMENT)
#undef FBX_GEOMETRY_ELEMENT

    // ---- UV sets, by texture channel; eUnknown stands for all channels, layer by layer
    // Null when a UV set has that name already.
    FbxLayerElementUV* CreateElementUV(const char* name,
                                       FbxLayerElement::EType channel = FbxLayerElement::eTextureDiffuse);
    bool RemoveElementUV(FbxLayerElementUV* uvs);
    FbxLayerElementUV* GetElementUV(int index = 0,
                                    FbxLayerElement::EType channel = FbxLayerElement::eUnknown);
    const FbxLayerElementUV* GetElementUV(int index = 0,
                                          FbxLayerElement::EType channel = FbxLayerElement::eUnknown) const;
    FbxLayerElementUV* GetElementUV(const char* name);
    const FbxLayerElementUV* GetElementUV(const char* name) const;
    int GetElementUVCount(FbxLayerElement::EType channel = FbxLayerElement::eUnknown) const;
    // Also the names that occur more than once.
    void GetUVSetNames(FbxStringList& names) const;

    // Sets BBoxMin and BBoxMax to the box around the points; nothing happens while they are out of memory.
    void ComputeBBox();

    FbxObject& Copy(const FbxObject& other) override;
    // The points and the layers as they lie in memory. False, before anything is written, when a layer holds
    // pointers or user data, which couldn't be read back.
    bool ContentWriteTo(FbxStream& stream) const override;
    bool ContentReadFrom(FbxStream& stream) override;
    void Compact() override;

protected:
    void ConstructProperties(bool forceSet) override;
    void ContentClear() override;

    FbxArray<FbxVector4> mControlPoints;

private:
    FbxLayerElement* CreateElement(FbxLayerElement::EType type, bool isUV = false);
    bool RemoveElement(const FbxLayerElement* element, FbxLayerElement::EType type);
    FbxLayerElement* GetElement(int index, FbxLayerElement::EType type) const;
    template <class Visit>
    bool FindUVs(Visit visit) const;
};

}  // namespace fbxsdk
