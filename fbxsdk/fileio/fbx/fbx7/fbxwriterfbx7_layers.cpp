// The records of layer elements, and of the layers that hold them. The reader's side is
// fbxreaderfbxbase_layers.cpp.
//
// Each element has a typed index among those of its kind, by which the layers name it.
#include <algorithm>
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "fbxsdk/base/fbxmultimap.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxwriterfbx7_impl.h"
#include "fbxsdk/fileio/fbx/fbx7geometrytokens.h"
#include "fbxsdk/fileio/fbx/fbxgeometryrecords.h"
#include "fbxsdk/geometry/fbxgeometry.h"
#include "fbxsdk/geometry/fbxlayer.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/shading/fbxtexture.h"

namespace fbxsdk {

namespace {

using Element = FbxLayerElement;

// The version in an element's head unless its writer passes another one: smoothing passes 102, and
// so do normals, binormals and tangents once they carry a fourth component.
constexpr int kElementVersion = 101;

// One overload for each value type that the container can store. The named template below picks
// among them by the element type of its span, so a kind with another value type needs its own
// overload here.
void WriteValueArray(FbxIO& container, std::span<const bool> values) {
    container.FieldWriteArrayB(static_cast<int>(values.size()), values.data());
}
void WriteValueArray(FbxIO& container, std::span<const int> values) {
    container.FieldWriteArrayI(static_cast<int>(values.size()), values.data());
}
void WriteValueArray(FbxIO& container, std::span<const float> values) {
    container.FieldWriteArrayF(static_cast<int>(values.size()), values.data());
}
void WriteValueArray(FbxIO& container, std::span<const double> values) {
    container.FieldWriteArrayD(static_cast<int>(values.size()), values.data());
}

// Nothing without values.
template <class T>
void WriteValueArray(FbxIO& container, const char* name, std::span<const T> values) {
    // An empty array leaves no record at all, not even its name. This also covers elements whose
    // index array is empty, since the callers pass such arrays on unchecked.
    if (values.empty()) return;
    container.FieldWriteBegin(name);
    WriteValueArray(container, values);
    container.FieldWriteEnd();
}

void WriteIndices(FbxIO& container, const char* name, const FbxLayerElementArrayTemplate<int>& indices) {
    WriteValueArray(container, name, indices.Values());
}

// A value for each component of the geometry, whatever the element stores: for records without room for
// indices.
template <class T>
class ComponentValues {
public:
    // Begins as a view of the element's direct array. In direct mode that is already one value for
    // each component, so nothing is copied; in the other modes the values are looked up through
    // the indices.
    explicit ComponentValues(const FbxLayerElementTemplate<T>& element)
        : mValues(element.GetDirectArray().Values()) {
        if (element.GetReferenceMode() == Element::eDirect) return;
        const std::span<const int> indices = element.GetIndexArray().Values();
        // A plain array and not a std::vector, because T can be bool and std::vector<bool> has no
        // bools in memory that a span could show. The parentheses set all values to zero or false,
        // which is what a component with an unusable index keeps.
        mExpanded.reset(new T[indices.size()]());
        for (std::size_t i = 0; i < indices.size(); ++i) {
            // A negative index becomes a huge unsigned number, so the one comparison below refuses
            // it as well as one past the end. With direct values {5, 7} and indices {1, 0, 1, -1}
            // the result is {7, 5, 7, 0}.
            const std::size_t index = static_cast<std::size_t>(indices[i]);
            if (index < mValues.size()) mExpanded[i] = mValues[index];
        }
        // Only after the loop, which still reads the direct values through mValues.
        mValues = {mExpanded.get(), indices.size()};
    }
    // The span points into the element or into mExpanded, so it must not outlive either. Callers
    // use it within the expression that makes the temporary object, which lives until that
    // expression ends.
    std::span<const T> Get() const { return mValues; }

private:
    std::span<const T> mValues;
    std::unique_ptr<T[]> mExpanded;
};

// Calls visit(element, typed index) for the elements of a kind, in layer order.
template <class T, class Visit>
void ForEachElement(const FbxLayerContainer& layers, Element::EType type, Visit visit) {
    // A layer without the element takes no number: if only layers 0 and 2 have one, they get 0 and
    // 1. An element that the visitor then declines to write does use up its number, and
    // WriteLayers counts in the same way. T must be the class that belongs to the type, because
    // the cast below isn't checked.
    int typedIndex = 0;
    for (int i = 0; i < layers.GetLayerCount(); ++i) {
        const Element* element = layers.GetLayer(i)->GetLayerElementOfType(type);
        if (element) visit(static_cast<const T&>(*element), typedIndex++);
    }
}

// The record of an element with its head, open as long as this exists.
class ElementRecord {
public:
    // The reference mode is passed separately because it describes what the record holds, not what
    // the element stores: a writer that expands the values through ComponentValues says eDirect
    // even for an indexed element.
    ElementRecord(FbxIO& container, FbxMultiMap& typedIndices, const Element& element, const char* name,
                  int typedIndex, int version, Element::EReferenceMode reference)
        : mContainer(container) {
        // The address of the element is the key by which WriteLayers later learns that it has a
        // record, so elements must stay where they are until the layers are written.
        typedIndices.Add(reinterpret_cast<std::uintptr_t>(&element), static_cast<std::uint64_t>(typedIndex));
        mContainer.FieldWriteBegin(name);
        mContainer.FieldWriteI(typedIndex);
        // The block stays open after the constructor, so whatever the caller writes while this
        // object lives lands inside it, behind the head.
        mContainer.FieldWriteBlockBegin();
        mContainer.FieldWriteI("Version", version);
        mContainer.FieldWriteS("Name", element.GetName());
        mContainer.FieldWriteS("MappingInformationType",
                               FbxWriterFbx7_Impl::GetMappingModeToken(element.GetMappingMode()));
        mContainer.FieldWriteS("ReferenceInformationType",
                               FbxWriterFbx7_Impl::GetReferenceModeToken(reference));
    }
    // A copy would close the same block and record a second time.
    ElementRecord(const ElementRecord&) = delete;
    ElementRecord& operator=(const ElementRecord&) = delete;
    ~ElementRecord() {
        // In the reverse order of opening: the block lies inside the record.
        mContainer.FieldWriteBlockEnd();
        mContainer.FieldWriteEnd();
    }

private:
    FbxIO& mContainer;
};

// The table begins with the name of type 1, so type 1 reads entry 0. Texture channels have tables
// of their own, sTextureNames and sTextureUVNames, counted from eTextureDiffuse.
const char* GetRecordName(Element::EType type) {
    return Element::sNonTextureNames[type - 1];
}

// A kind that has one value for each component.
template <class T>
bool WriteValueElements(FbxIO& container, const FbxLayerContainer& layers, FbxMultiMap& typedIndices,
                        Element::EType type, const char* dataName, int version = kElementVersion) {
    // The head says eDirect for all elements, because ComponentValues has resolved the indices by
    // the time the data is written and the record gets no index array.
    ForEachElement<T>(layers, type, [&](const T& element, int typedIndex) {
        const ElementRecord record(container, typedIndices, element, GetRecordName(type), typedIndex, version,
                                   Element::eDirect);
        WriteValueArray(container, dataName, ComponentValues(element).Get());
    });
    return true;
}

// Writes nothing when the element has no column of type T at that place. The caller therefore
// tries one type after another without asking first which one the column has.
template <class T>
void WriteColumn(FbxIO& container, const FbxLayerElementUserData& element, int column) {
    if (const auto* values = element.GetColumn<T>(column))
        WriteValueArray(container, "UserData", values->Values());
}

// The common writer of normals, binormals and tangents. Unlike WriteValueElements it keeps the
// element's indices: the direct values are written once each, with an index array beside them, and
// the head names the element's own reference mode.
bool WriteDirections(FbxWriterFbx7_Impl& writer, const FbxLayerContainer& layers, FbxMultiMap& typedIndices,
                     Element::EType type, const std::string& dataName) {
    FbxIO& container = *writer.mContainer;
    // The identity, which stays in force for a layer container that isn't a geometry, as only a
    // geometry is asked for a pivot turn.
    FbxPointMove turn{FbxAMatrix()};
    if (layers.Is<FbxGeometry>())
        turn = FbxGeometryRecords::GetPivotTurn(static_cast<const FbxGeometry&>(layers), type);
    // Within the tolerance the values are written straight from the element, which saves a copy of
    // the whole array.
    const bool isTurned = !turn.IsIdentity(1e-6);
    // From the rules of 201400 on, the fourth component goes into an array of its own and the head
    // says 102. Both hang on this one flag, so that the version always tells whether the array can
    // be expected.
    const bool hasW = writer.GetRulesVersion() >= 201400;
    ForEachElement<FbxLayerElementTemplate<FbxVector4>>(
        layers, type, [&](const auto& element, int typedIndex) {
            const ElementRecord record(container, typedIndices, element, GetRecordName(type), typedIndex,
                                       hasW ? 102 : kElementVersion, element.GetReferenceMode());
            std::span<const FbxVector4> values = element.GetDirectArray().Values();
            // Declared outside the condition because the span is pointed at it and is read until
            // the end of the visit. The element itself is never changed.
            std::vector<FbxVector4> turned;
            if (isTurned) {
                turned.resize(values.size());
                std::transform(values.begin(), values.end(), turned.begin(), turn);
                values = turned;
            }
            // Three components of each vector; the fourth follows separately below, so the layout
            // of this array is the same under older and newer rules.
            FbxGeometryRecords(container).WriteTuples(dataName.c_str(), values, 3);
            // The test for values is needed because front() of an empty span is undefined.
            if (hasW && !values.empty()) {
                container.FieldWriteBegin((dataName + "W").c_str());
                // Starts at the fourth double of the first vector and steps one whole vector at a
                // time, taking one double each. Two vectors thus give two numbers, from places 3
                // and 7 of the eight doubles.
                container.FieldWriteArrayD(static_cast<int>(values.size()), values.front().Buffer() + 3, 1,
                                           sizeof(FbxVector4));
                container.FieldWriteEnd();
            }
            if (element.GetReferenceMode() != Element::eDirect)
                WriteIndices(container, (dataName + "Index").c_str(), element.GetIndexArray());
        });
    return true;
}

}  // namespace

// -- Modes --

const char* FbxWriterFbx7_Impl::GetMappingModeToken(int mode) {
    return FindFbx7Token(kFbx7MappingModes, mode, "NoMappingInformation");
}

const char* FbxWriterFbx7_Impl::GetReferenceModeToken(int mode) {
    return FindFbx7Token(kFbx7ReferenceModes, mode, "Direct");
}

const char* FbxWriterFbx7_Impl::GetBlendModeToken(int mode) {
    return FindFbx7Token(kFbx7BlendModes, mode, "Normal");
}

// -- Directions --

bool FbxWriterFbx7_Impl::WriteFbxLayerElementNormals(const FbxLayerContainer& layers,
                                                     FbxMultiMap& typedIndices) {
    return WriteDirections(*this, layers, typedIndices, Element::eNormal, "Normals");
}

bool FbxWriterFbx7_Impl::WriteFbxLayerElementBinormals(const FbxLayerContainer& layers,
                                                       FbxMultiMap& typedIndices) {
    return WriteDirections(*this, layers, typedIndices, Element::eBinormal, "Binormals");
}

bool FbxWriterFbx7_Impl::WriteFbxLayerElementTangents(const FbxLayerContainer& layers,
                                                      FbxMultiMap& typedIndices) {
    return WriteDirections(*this, layers, typedIndices, Element::eTangent, "Tangents");
}

// -- Colours and UVs --

bool FbxWriterFbx7_Impl::WriteFbxLayerElementVertexColors(const FbxLayerContainer& layers,
                                                          FbxMultiMap& typedIndices) {
    constexpr auto kType = Element::eVertexColor;
    ForEachElement<FbxLayerElementVertexColor>(layers, kType, [&](const auto& element, int typedIndex) {
        // Such an element stores only indices and gets no record, yet its number is spent: when
        // the second of three elements is skipped, the records are numbered 0 and 2.
        if (element.GetReferenceMode() == Element::eIndex) return;
        const ElementRecord record(*mContainer, typedIndices, element, GetRecordName(kType), typedIndex,
                                   kElementVersion, element.GetReferenceMode());
        FbxGeometryRecords(*mContainer).WriteTuples("Colors", element.GetDirectArray().Values(), 4);
        if (element.GetReferenceMode() == Element::eIndexToDirect)
            WriteIndices(*mContainer, "ColorIndex", element.GetIndexArray());
    });
    return true;
}

bool FbxWriterFbx7_Impl::WriteFbxLayerElementUVs(const FbxLayerContainer& layers, FbxMultiMap& typedIndices) {
    // Each channel is a kind of its own, with its own record name and its own numbers from 0.
    for (int channel = Element::eTextureDiffuse; Element::IsTextureChannel(channel); ++channel)
        WriteFbxLayerElementUVsChannel(layers, typedIndices, channel);
    return true;
}

bool FbxWriterFbx7_Impl::WriteFbxLayerElementUVsChannel(const FbxLayerContainer& layers,
                                                        FbxMultiMap& typedIndices, int channel) {
    // The channel has to be one of the texture types, since it is turned into a place in the table
    // without a check.
    const char* recordName = Element::sTextureUVNames[channel - Element::eTextureDiffuse];
    // Unlike other kinds, only those that are written count.
    int typedIndex = 0;
    for (int i = 0; i < layers.GetLayerCount(); ++i) {
        const FbxLayerElementUV* uvs = layers.GetLayer(i)->GetUVs(static_cast<Element::EType>(channel));
        // Skipped before the number is raised. With UVs in three layers, the second of them in
        // eIndex mode, the records are numbered 0 and 1, where ForEachElement would have given 0
        // and 2.
        if (!uvs || uvs->GetReferenceMode() == Element::eIndex) continue;
        const ElementRecord record(*mContainer, typedIndices, *uvs, recordName, typedIndex++, kElementVersion,
                                   uvs->GetReferenceMode());
        FbxGeometryRecords(*mContainer).WriteTuples("UV", uvs->GetDirectArray().Values(), 2);
        if (uvs->GetReferenceMode() == Element::eIndexToDirect)
            WriteIndices(*mContainer, "UVIndex", uvs->GetIndexArray());
    }
    return true;
}

// -- Values of components --

bool FbxWriterFbx7_Impl::WriteFbxLayerElementSmoothing(const FbxLayerContainer& layers,
                                                       FbxMultiMap& typedIndices) {
    constexpr auto kType = Element::eSmoothing;
    ForEachElement<FbxLayerElementSmoothing>(layers, kType, [&](const auto& element, int typedIndex) {
        const Element::EMappingMode mapping = element.GetMappingMode();
        // Smoothing mapped in another way gets no record, but its number is used up, as with
        // vertex colours. WriteLayers sees from the missing entry in typedIndices that there is
        // nothing to name.
        if (mapping != Element::eByPolygon && mapping != Element::eByEdge) return;
        const ElementRecord record(*mContainer, typedIndices, element, GetRecordName(kType), typedIndex, 102,
                                   Element::eDirect);
        WriteValueArray(*mContainer, "Smoothing", ComponentValues(element).Get());
    });
    return true;
}

bool FbxWriterFbx7_Impl::WriteFbxLayerElementVisibility(const FbxLayerContainer& layers,
                                                        FbxMultiMap& typedIndices) {
    return WriteValueElements<FbxLayerElementVisibility>(*mContainer, layers, typedIndices,
                                                         Element::eVisibility, "Visibility");
}

// Edge and vertex creases share one element class, so the type alone decides which of the two is
// fetched from the layer and which record name it gets.
bool FbxWriterFbx7_Impl::WriteFbxLayerElementEdgeCrease(const FbxLayerContainer& layers,
                                                        FbxMultiMap& typedIndices) {
    return WriteValueElements<FbxLayerElementCrease>(*mContainer, layers, typedIndices, Element::eEdgeCrease,
                                                     "EdgeCrease");
}

bool FbxWriterFbx7_Impl::WriteFbxLayerElementVertexCrease(const FbxLayerContainer& layers,
                                                          FbxMultiMap& typedIndices) {
    return WriteValueElements<FbxLayerElementCrease>(*mContainer, layers, typedIndices,
                                                     Element::eVertexCrease, "VertexCrease");
}

bool FbxWriterFbx7_Impl::WriteFbxLayerElementHole(const FbxLayerContainer& layers,
                                                  FbxMultiMap& typedIndices) {
    return WriteValueElements<FbxLayerElementHole>(*mContainer, layers, typedIndices, Element::eHole, "Hole");
}

bool FbxWriterFbx7_Impl::WriteFbxLayerElementPolygonGroups(const FbxLayerContainer& layers,
                                                           FbxMultiMap& typedIndices) {
    constexpr auto kType = Element::ePolygonGroup;
    ForEachElement<FbxLayerElementPolygonGroup>(layers, kType, [&](const auto& element, int typedIndex) {
        // The head says eIndex whatever the element's own mode is, because each number written is
        // a group and no array of values stands beside it.
        const ElementRecord record(*mContainer, typedIndices, element, GetRecordName(kType), typedIndex,
                                   kElementVersion, Element::eIndex);
        // Mostly the indices are the groups themselves.
        if (element.GetDirectArray().Values().empty())
            WriteIndices(*mContainer, "PolygonGroup", element.GetIndexArray());
        else
            WriteValueArray(*mContainer, "PolygonGroup", ComponentValues(element).Get());
    });
    return true;
}

bool FbxWriterFbx7_Impl::WriteFbxLayerElementMaterials(const FbxLayerContainer& layers,
                                                       FbxMultiMap& typedIndices) {
    constexpr auto kType = Element::eMaterial;
    ForEachElement<FbxLayerElementMaterial>(layers, kType, [&](const auto& element, int typedIndex) {
        // Only indices are written for materials, never the direct array, so an element in direct
        // mode would have nothing to put into its record. Its number is still counted.
        if (element.GetReferenceMode() == Element::eDirect) return;
        const ElementRecord record(*mContainer, typedIndices, element, GetRecordName(kType), typedIndex,
                                   kElementVersion, element.GetReferenceMode());
        std::span<const int> indices = element.GetIndexArray().Values();
        // One index is enough when the whole geometry has the same material: {2, 2, 2, 2} is
        // written as {2}. The check for an empty span must come first, as first(1) needs at least
        // one value.
        if (element.GetMappingMode() == Element::eAllSame && !indices.empty()) indices = indices.first(1);
        WriteValueArray(*mContainer, "Materials", indices);
    });
    return true;
}

// -- User data --

bool FbxWriterFbx7_Impl::WriteFbxLayerElementUserData(const FbxLayerContainer& layers,
                                                      FbxMultiMap& typedIndices) {
    constexpr auto kType = Element::eUserData;
    ForEachElement<FbxLayerElementUserData>(layers, kType, [&](const auto& element, int typedIndex) {
        const ElementRecord record(*mContainer, typedIndices, element, GetRecordName(kType), typedIndex,
                                   kElementVersion, element.GetReferenceMode());
        mContainer->FieldWriteI("UserDataId", element.GetId());
        // Each column becomes a block with its type, its name and its values. The columns share
        // the one index array that follows them, so their values aren't expanded.
        for (int column = 0; column < element.GetDirectArrayCount(); ++column) {
            const char* name = element.GetDataName(column);
            WriteBlock(*mContainer, "UserDataArray", [&] {
                mContainer->FieldWriteS("UserDataType", element.GetDataType(column).GetName());
                mContainer->FieldWriteS("UserDataName", name ? name : "");
                // At most the call whose type fits the column writes its values; the others find
                // no column and leave no trace.
                WriteColumn<bool>(*mContainer, element, column);
                WriteColumn<int>(*mContainer, element, column);
                WriteColumn<float>(*mContainer, element, column);
                WriteColumn<double>(*mContainer, element, column);
            });
        }
        if (element.GetReferenceMode() == Element::eIndexToDirect)
            WriteIndices(*mContainer, "UserDataIndex", element.GetIndexArray());
    });
    return true;
}

// -- Layers --

int FbxWriterFbx7_Impl::MapLayeredTextureIndexToConnectionIndex(const FbxNode* node,
                                                                const FbxLayerElementTexture* textures,
                                                                int entry) {
    // The textures are read before anything is checked, so unlike the node they must not be null.
    const std::span<const int> indices = textures->GetIndexArray().Values();
    const std::span<FbxTexture* const> direct = textures->GetDirectArray().Values();
    if (!node || entry < 0 || static_cast<std::size_t>(entry) >= indices.size()) return -1;
    // As in ComponentValues, the conversion makes a negative index fail the comparison below.
    const std::size_t index = static_cast<std::size_t>(indices[static_cast<std::size_t>(entry)]);
    if (index >= direct.size()) return -1;
    // The place counts among the node's textures alone, in the order of their links, and the first
    // one wins if a texture is linked twice. With indices {1, 0}, direct textures {A, B} and links
    // {B, A}, entry 0 leads to B and gives 0.
    const std::vector<FbxTexture*> connected = node->GetSrcObjects<FbxTexture>();
    const auto found = std::find(connected.begin(), connected.end(), direct[index]);
    return found == connected.end() ? -1 : static_cast<int>(found - connected.begin());
}

bool FbxWriterFbx7_Impl::WriteLayers(const FbxLayerContainer& layers, const FbxMultiMap& typedIndices) {
    struct Entry {
        const char* mType;
        int mTypedIndex;
    };
    std::vector<Entry> entries;
    // Only the sign of the result matters; the typed index itself comes from the counters below.
    // The variable has no value of its own beforehand, so Get must set it for an unknown element
    // too.
    const auto hasRecord = [&typedIndices](const Element* element) {
        int found;
        typedIndices.Get(reinterpret_cast<std::uintptr_t>(element), &found);
        return found >= 0;
    };
    // Counted as the records were: an element that lies in several places has one for each.
    int kindCounts[Element::sKindCount] = {}, uvCounts[Element::sChannelCount] = {};
    // Counts the layers that are written, not those of the geometry: if the first layer is empty
    // and the second isn't, the second is written as layer 0.
    int layerNumber = 0;
    for (int i = 0; i < layers.GetLayerCount(); ++i) {
        const FbxLayer& layer = *layers.GetLayer(i);
        // One list serves all layers in turn, so it has to be emptied before each.
        entries.clear();
        for (int type = Element::eNormal; Element::IsKind(type); ++type) {
            // UVs are listed by their channel.
            const auto kind = static_cast<Element::EType>(type);
            const Element* element = kind == Element::eUV ? nullptr : layer.GetLayerElementOfType(kind);
            if (!element) continue;
            // Raised even for an element without a record, in step with ForEachElement. Three
            // vertex colour elements of which the second was skipped are listed as 0, 0 and 2, and
            // the last one still meets its record.
            const int typedIndex = kindCounts[type - 1]++;
            entries.push_back({GetRecordName(kind), hasRecord(element) ? typedIndex : 0});
        }
        for (int channel = 0; channel < Element::sChannelCount; ++channel) {
            const auto type = static_cast<Element::EType>(Element::eTextureDiffuse + channel);
            // Textures are listed with 0, without a look into typedIndices. UVs of the same
            // channel follow as a separate entry under their own name.
            if (layer.GetTextures(type)) entries.push_back({Element::sTextureNames[channel], 0});
            // Here the counter moves only when there is a record, as in
            // WriteFbxLayerElementUVsChannel. If the second of three was skipped, the entries are
            // 0, 0 and 1. Counting these like the other kinds would make the third name a record
            // that doesn't exist.
            if (const Element* uvs = layer.GetUVs(type))
                entries.push_back(
                    {Element::sTextureUVNames[channel], hasRecord(uvs) ? uvCounts[channel]++ : 0});
        }
        if (entries.empty()) continue;
        mContainer->FieldWriteBegin("Layer");
        // The number is a value of the record itself and has to come before its block is opened.
        mContainer->FieldWriteI(layerNumber++);
        WriteBlock(*mContainer, [&] {
            mContainer->FieldWriteI("Version", 100);
            for (const Entry& entry : entries) {
                WriteBlock(*mContainer, "LayerElement", [&] {
                    mContainer->FieldWriteS("Type", entry.mType);
                    // 0 for one that has no record.
                    mContainer->FieldWriteI("TypedIndex", entry.mTypedIndex);
                });
            }
        });
        mContainer->FieldWriteEnd();
    }
    return true;
}

}  // namespace fbxsdk
