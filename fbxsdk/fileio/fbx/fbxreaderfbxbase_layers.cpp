// The records of layer elements, and of the layers that hold them. The writer's side is
// fbxwriterfbx7_layers.cpp.
//
// All elements are made first; then each layer takes those that its record names by kind and typed index,
// their position among the records of the kind.
#include <algorithm>
#include <iterator>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <tuple>
#include <utility>
#include <vector>

#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx7geometrytokens.h"
#include "fbxsdk/fileio/fbx/fbxelementrecords.h"
#include "fbxsdk/fileio/fbx/fbxreaderfbxbase.h"
#include "fbxsdk/geometry/fbxgeometrybase.h"
#include "fbxsdk/objects/fbxmanager.h"

namespace fbxsdk {

namespace {

using Element = FbxLayerElement;

// How many values a record of user data may get that its file doesn't hold.
constexpr int kMostMissingValues = 1024;

// What all elements hold. `isPlain`: the kind always has a name, and no say in how it refers to its values.
void ReadHead(FbxIO& container, Element& element, int version, bool isPlain) {
    // Plain kinds have their name read whatever the version says. For the others a block below
    // version 101 leaves the element unnamed.
    if (version >= 101 || isPlain) element.SetName(FbxObject::StripPrefix(container.FieldReadS("Name")));
    element.SetMappingMode(static_cast<Element::EMappingMode>(
        FbxReaderFbxBase::ConvertMappingModeToken(container.FieldReadS("MappingInformationType"))));
    // Leaving here keeps the reference mode that the element was created with, so code that tests
    // the mode later sees that one for plain kinds.
    if (isPlain) return;
    element.SetReferenceMode(static_cast<Element::EReferenceMode>(
        FbxReaderFbxBase::ConvertReferenceModeToken(container.FieldReadS("ReferenceInformationType"))));
}

// Makes an element for each record of that name; readData(element, version) reads what only its kind holds.
template <class T, class ReadData>
bool ReadElements(FbxIO& container, FbxLayerContainer& layers, const char* recordName,
                  FbxReaderFbxBase::ElementList& elements, ReadData readData, bool isPlain = false) {
    // The element joins the list before its block is read. A record without a block therefore
    // still takes up its position, and the typed indices of the records after it stay right.
    // readData runs after ReadHead because several kinds decide by the reference mode what to
    // read.
    InRecords(container, recordName, [&] {
        T* element = T::Create(&layers, "");
        elements.push_back(element);
        InBlock(container, [&] {
            const int version = container.FieldReadI("Version");
            ReadHead(container, *element, version, isPlain);
            readData(*element, version);
        });
    });
    return true;
}

// The name table starts with the type of value 1, hence the subtraction. ReadLayerEntry goes the
// other way and adds 1 to the position it finds, so the two must change together. Type 0 has no
// name here and must not be passed.
const char* GetRecordName(Element::EType type) {
    return Element::sNonTextureNames[type - 1];
}

// For records that can hold nothing but indices: some programs call these direct.
template <class T>
void ReadOnlyIndices(FbxIO& container, const char* recordName, T& element, Element::EReferenceMode mode) {
    // Indices are read whatever mode the head gave. The mode changes only if the head said direct
    // and at least one index came in: a material record marked direct with indices 0, 0, 1 ends up
    // as index-to-direct, while one without indices stays direct.
    ReadIndices(container, recordName, element.GetIndexArray());
    if (element.GetReferenceMode() == Element::eDirect && element.GetIndexArray().StoredCount() > 0)
        element.SetReferenceMode(mode);
}

// For records that can hold values and indices to them: some programs say "Index" alone.
template <class T>
void ReadIndicesToDirect(FbxIO& container, const char* recordName, T& element) {
    // A direct element is left as it is, even if an index record stands beside its values. Any
    // other mode becomes index-to-direct once indices are there, so one that said "Index" can
    // still reach its own values. With no indices the mode stays as read.
    if (element.GetReferenceMode() == Element::eDirect) return;
    ReadIndices(container, recordName, element.GetIndexArray());
    if (element.GetIndexArray().StoredCount() > 0) element.SetReferenceMode(Element::eIndexToDirect);
}

// -- Normals, binormals and tangents --

template <class T>
bool ReadDirections(FbxReaderFbxBase& reader, FbxLayerContainer& layers,
                    FbxReaderFbxBase::ElementList& elements, Element::EType type,
                    const std::string& dataName) {
    // One data name yields three record names: "Normals" holds x, y and z, "NormalsW" the fourth
    // components, and "NormalsIndex" the indices.
    FbxIO& container = *reader.mContainer;
    return ReadElements<T>(container, layers, GetRecordName(type), elements, [&](T& element, int version) {
        // Three doubles go into each four-double vector. The span looks at the element's own
        // array, which must not change its size before the fourth components are written through
        // it below.
        const std::span<FbxVector4> values =
            ReadValues<FbxVector4, double>(container, dataName.c_str(), element.GetDirectArray(), 3);
        const std::string wName = dataName + "W";
        if (version >= 102) {
            InRecord(container, wName.c_str(), [&] {
                // The count comes from the file and need not agree with the number of vectors. A
                // mismatch is noted in the reader's status, but reading goes on and the element is
                // kept.
                const std::size_t count =
                    static_cast<std::size_t>(container.FieldReadGetNumberCount<double>());
                if (count != values.size())
                    reader.mStatus.SetCode(FbxStatus::eInvalidParameter, "Data array size mismatch (%s)",
                                           wName.c_str());
                // Taking the smaller count keeps the writes inside the array. With 4 vectors and 6
                // fourth components 4 are read; with 4 and 3 the last vector keeps the w it had.
                const int readCount = static_cast<int>(std::min(count, values.size()));
                // values.front() needs a vector to be there, which the test for a positive count
                // ensures. Writing starts at the fourth double of the first vector and moves on by
                // a whole vector for each number, so x, y and z are left alone.
                if (readCount > 0)
                    container.FieldReadNumbers(values.front().Buffer() + 3, readCount, 1, sizeof(FbxVector4));
            });
        }
        if (element.GetReferenceMode() != Element::eDirect)
            ReadIndices(container, (dataName + "Index").c_str(), element.GetIndexArray());
    });
}

// -- User data --

// A column of the kind of number that T is.
template <class T>
void ReadColumn(FbxIO& container, FbxLayerElementUserData& element, int column) {
    // Callers try this with one type after another and rely on a null pointer where the column
    // holds another type, so that its values are read just once.
    if (auto* values = element.GetColumn<T>(column)) ReadValues(container, "UserData", *values);
}

// Brings all columns to the length of the last one, as far as the file has the values for it.
void EvenOutColumns(FbxLayerElementUserData& element) {
    // The budget of missing values is shared by all columns of the element, not granted to each.
    // This bounds how much a small file can make the reader allocate through columns of very
    // different lengths.
    const int columnCount = element.GetDirectArrayCount();
    const int length = element.GetArrayCount(columnCount - 1);
    int missing = kMostMissingValues;
    for (int column = 0; column < columnCount; ++column) {
        const int lacking = length - element.GetArrayCount(column);
        // A column that lacks more than what is left of the budget keeps the length it has, and
        // the budget stays as it was for those after it. If one column lacks 1000 values, 24
        // remain: a next one lacking 100 is passed over, one lacking 20 is still filled.
        if (lacking > missing) continue;
        // A column longer than the last one gives a negative number here. Counting it as 0 keeps
        // it from enlarging the budget; SetCount then cuts that column down.
        missing -= std::max(lacking, 0);
        static_cast<FbxLayerElementArray*>(element.GetDirectArrayVoid(column))->SetCount(length);
    }
}

// The element that the block holds; null for one with a column of unknown values.
FbxLayerElementUserData* ReadUserData(FbxIO& container, FbxManager& manager, FbxLayerContainer& layers) {
    // The block is read twice. Creating the element takes the names and types of all columns at
    // once, so the first pass gathers these, and the second fills the columns of the element made
    // in between.
    FbxArray<FbxDataType> types;
    std::vector<FbxString> names;
    bool areKnown = true;
    const int id = container.FieldReadI("UserDataId");
    InRecords(container, "UserDataArray", [&] {
        InBlock(container, [&] {
            names.emplace_back(container.FieldReadS("UserDataName"));
            const FbxDataType type = manager.GetDataTypeFromName(container.FieldReadS("UserDataType"));
            // One column of another type is enough to give up the whole element. The four types
            // accepted here are those that the second pass can read, so a new type needs a
            // ReadColumn call there as well.
            areKnown = areKnown &&
                       (type == FbxBoolDT || type == FbxIntDT || type == FbxFloatDT || type == FbxDoubleDT);
            types.Add(type);
        });
    });
    // Leaving before Create means that no half-filled element stays behind in the container. The
    // caller tells this null from that of a record without a block.
    if (!areKnown) return nullptr;
    // The pointers are gathered only when the list of names is complete, because a growing vector
    // moves its strings. The names must also outlive the call to Create.
    FbxArray<const char*> nameTexts;
    for (const FbxString& name : names)
        nameTexts.Add(name.Buffer());
    auto* element = FbxLayerElementUserData::Create(&layers, "", id, types, nameTexts);

    // The first pass has moved past the column records. Without going back to the start the second
    // one wouldn't find them again.
    container.FieldReadResetPosition();
    ReadHead(container, *element, container.FieldReadI("Version"), false);
    // This counts blocks just as the first pass did: a column record without a block adds no type
    // there and no step here, so the number keeps matching the element's columns.
    int column = 0;
    InRecords(container, "UserDataArray", [&] {
        InBlock(container, [&] {
            ReadColumn<bool>(container, *element, column);
            ReadColumn<int>(container, *element, column);
            ReadColumn<float>(container, *element, column);
            ReadColumn<double>(container, *element, column);
            ++column;
        });
    });
    EvenOutColumns(*element);
    ReadIndicesToDirect(container, "UserDataIndex", *element);
    return element;
}

// -- Layers --

// An element and the layer that a file wants to have it.
struct Placement {
    // For a UV element the type is the texture channel it serves, not a kind of its own. The flag
    // is what tells it from a texture element of the same channel.
    Element* mElement;
    Element::EType mType;
    bool mIsUV;
    int mLayer;

    // The layer is left out on purpose: two placements with the same type and flag compete
    // wherever they ask for the same layer, and PlaceElements sorts that out.
    bool HasSlotOf(const Placement& other) const { return mType == other.mType && mIsUV == other.mIsUV; }
    void PutInto(FbxLayer& layer) const {
        // This test has to come first, since the type of a UV element is a texture channel too and
        // the next test would take it for a texture.
        if (mIsUV)
            layer.SetUVs(static_cast<FbxLayerElementUV*>(mElement), mType);
        else if (Element::IsTextureChannel(mType))
            layer.SetTextures(mType, static_cast<FbxLayerElementTexture*>(mElement));
        else
            layer.SetLayerElementOfType(mElement, mType);
    }
};

// Where several elements want one slot of a layer, each but the first goes into the next layer that has room.
void PlaceElements(FbxLayerContainer& layers, std::vector<Placement>& placements) {
    // Sorting brings the rivals for a slot together, in order of the layer they ask for. It is
    // stable, so of those that ask for the same layer the one added first keeps it.
    std::ranges::stable_sort(placements, {}, [](const Placement& placement) {
        return std::tuple(placement.mType, placement.mIsUV, placement.mLayer);
    });
    const Placement* previous = nullptr;
    for (Placement& placement : placements) {
        // Say three normals ask for layers 0, 0 and 1. The first stays in 0, the second moves to
        // 1, and the third, which finds 1 taken, moves to 2. One that asks for a layer further on
        // than its rivals reached stays where it asked.
        if (previous && previous->HasSlotOf(placement))
            placement.mLayer = std::max(placement.mLayer, previous->mLayer + 1);
        // One new layer is always enough. ReadLayerEntry is given layers that exist, AddAll asks
        // for 0, and a moved element goes one past its predecessor, whose layer exists by then.
        if (placement.mLayer >= layers.GetLayerCount()) layers.CreateLayer();
        placement.PutInto(*layers.GetLayer(placement.mLayer));
        previous = &placement;
    }
}

// Adds the element that the block names for that layer. `elements`: by type; `textures`: by channel.
void ReadLayerEntry(FbxIO& container, FbxLayerContainer& layers, int layer,
                    std::span<FbxReaderFbxBase::ElementList> elements,
                    std::span<FbxReaderFbxBase::ElementList> textures, std::vector<Placement>& placements) {
    const std::string_view typeName = container.FieldReadS("Type");
    const int typedIndex = container.FieldReadI("TypedIndex");
    if (typedIndex < 0) return;

    // A name that isn't in the table gives the table's length, which the callers must test for
    // before they use the result as an index.
    const auto find = [typeName](const auto& names) {
        return static_cast<int>(std::find(std::begin(names), std::end(names), typeName) - std::begin(names));
    };
    // The pointer argument only chooses the type and is never read, which is why callers pass a
    // null one. The element made here applies one setting to the whole geometry.
    const auto make = [&layers]<class T>(T*) {
        T* element = T::Create(&layers, "");
        element->SetMappingMode(Element::eAllSame);
        element->SetReferenceMode(Element::eDirect);
        return element;
    };
    // Each element has one place: files name 0 for those that have no record.
    const auto take = [typedIndex](FbxReaderFbxBase::ElementList& list) -> Element* {
        // The taken slot becomes null rather than being erased, so the positions after it still
        // agree with the typed indices. A second entry with the same index gets null, as does an
        // index beyond the list.
        const std::size_t index = static_cast<std::size_t>(typedIndex);
        return index < list.size() ? std::exchange(list[index], nullptr) : nullptr;
    };
    // Null means that there was nothing to take, and the entry is dropped without an error.
    const auto place = [&](Element* element, int elementType, bool isOfUV) {
        if (element) placements.push_back({element, Element::EType(elementType), isOfUV, layer});
    };
    // "LayerElementUV" is the record of a channel as well as of a kind: the channel's counts.
    const int uvChannel = find(Element::sTextureUVNames);
    const bool isUV = uvChannel < Element::sChannelCount;
    // With a UV name the kind is 0, so the test for materials below can't apply. An unknown name
    // gives one more than the last position in the table, which IsKind has to refuse so that the
    // search goes on with the textures.
    const int kind = isUV ? 0 : find(Element::sNonTextureNames) + 1;
    // The lists of kinds and of UVs share one array indexed by type. A UV name at position 2 of
    // its table is found at eTextureDiffuse + 2.
    const int type = isUV ? Element::eTextureDiffuse + uvChannel : kind;
    if (isUV || Element::IsKind(kind)) {
        FbxReaderFbxBase::ElementList& list = elements[static_cast<std::size_t>(type)];
        // An empty list means that the file had no material record at all. A list whose slot 0 was
        // already taken isn't empty, so a repeated entry makes no second element from it. Made
        // elements aren't added to the list.
        Element* element = take(list);
        // A material element without indices has no record.
        if (kind == Element::eMaterial && list.empty() && typedIndex == 0)
            element = make(static_cast<FbxLayerElementMaterial*>(nullptr));
        place(element, type, isUV);
        return;
    }
    const int channel = find(Element::sTextureNames);
    if (channel >= Element::sChannelCount) return;
    // ReadLayerElements fills these lists only for files before version 7. For later ones they are
    // empty, and an entry with index 0 gets a newly made element.
    FbxReaderFbxBase::ElementList& list = textures[static_cast<std::size_t>(channel)];
    Element* element = take(list);
    if (list.empty() && typedIndex == 0) element = make(static_cast<FbxLayerElementTexture*>(nullptr));
    place(element, Element::eTextureDiffuse + channel, false);
}

// The same for files without layers: all elements of a kind, in their order.
void AddAll(std::span<const FbxReaderFbxBase::ElementList> elements,
            std::span<const FbxReaderFbxBase::ElementList> textures, std::vector<Placement>& placements) {
    // User data records without content leave null in their list, hence the test. Everything asks
    // for layer 0 and PlaceElements spreads it: three UV elements of one channel end up in layers
    // 0, 1 and 2.
    const auto add = [&placements](const FbxReaderFbxBase::ElementList& list, int type, bool isUV) {
        for (Element* element : list) {
            if (element) placements.push_back({element, static_cast<Element::EType>(type), isUV, 0});
        }
    };
    // The position in the array is the type itself, so whether a list holds UVs follows from the
    // type being a texture channel.
    for (int type = Element::eNormal; type < static_cast<int>(elements.size()); ++type)
        add(elements[static_cast<std::size_t>(type)], type, Element::IsTextureChannel(type));
    for (int channel = 0; channel < static_cast<int>(textures.size()); ++channel)
        add(textures[static_cast<std::size_t>(channel)], Element::eTextureDiffuse + channel, false);
}

}  // namespace

// -- Modes --

int FbxReaderFbxBase::ConvertMappingModeToken(const char* token) {
    // A token that the table doesn't hold falls back to the last argument. The same goes for the
    // two functions below, each with its own fallback.
    return FindFbx7Value(kFbx7MappingModes, token, Element::eNone);
}

int FbxReaderFbxBase::ConvertReferenceModeToken(const char* token) {
    return FindFbx7Value(kFbx7ReferenceModes, token, Element::eDirect);
}

int FbxReaderFbxBase::ConvertBlendModeToken(const char* token) {
    // Translucent is turned into normal, so a texture element read from a file never gets the
    // translucent mode.
    const int mode = FindFbx7Value(kFbx7BlendModes, token, FbxLayerElementTexture::eNormal);
    return mode == FbxLayerElementTexture::eTranslucent ? FbxLayerElementTexture::eNormal : mode;
}

// -- Elements --

bool FbxReaderFbxBase::ReadLayerElementsNormal(FbxLayerContainer& layers, ElementList& elements) {
    return ReadDirections<FbxLayerElementNormal>(*this, layers, elements, Element::eNormal, "Normals");
}

bool FbxReaderFbxBase::ReadLayerElementsBinormal(FbxLayerContainer& layers, ElementList& elements) {
    return ReadDirections<FbxLayerElementBinormal>(*this, layers, elements, Element::eBinormal, "Binormals");
}

bool FbxReaderFbxBase::ReadLayerElementsTangent(FbxLayerContainer& layers, ElementList& elements) {
    return ReadDirections<FbxLayerElementTangent>(*this, layers, elements, Element::eTangent, "Tangents");
}

bool FbxReaderFbxBase::ReadLayerElementsMaterial(FbxLayerContainer& layers, ElementList& elements) {
    // The record holds indices but no materials, so an element called direct that has indices is
    // set to index-to-direct.
    return ReadElements<FbxLayerElementMaterial>(
        *mContainer, layers, GetRecordName(Element::eMaterial), elements, [&](auto& element, int) {
            ReadOnlyIndices(*mContainer, "Materials", element, Element::eIndexToDirect);
        });
}

bool FbxReaderFbxBase::ReadLayerElementsPolygonGroup(FbxLayerContainer& layers, ElementList& elements) {
    // Unlike a material index, a group number refers to no list of values, so the mode set here is
    // plain index.
    return ReadElements<FbxLayerElementPolygonGroup>(
        *mContainer, layers, GetRecordName(Element::ePolygonGroup), elements,
        [&](auto& element, int) { ReadOnlyIndices(*mContainer, "PolygonGroup", element, Element::eIndex); });
}

bool FbxReaderFbxBase::ReadLayerElementsVertexColor(FbxLayerContainer& layers, ElementList& elements) {
    return ReadElements<FbxLayerElementVertexColor>(
        *mContainer, layers, GetRecordName(Element::eVertexColor), elements, [&](auto& element, int) {
            // Four doubles make up a color. The indices are looked at only if the head didn't call
            // the element direct.
            ReadValues<FbxColor, double>(*mContainer, "Colors", element.GetDirectArray(), 4);
            ReadIndicesToDirect(*mContainer, "ColorIndex", element);
        });
}

bool FbxReaderFbxBase::ReadLayerElementsChannelUV(FbxLayerContainer& layers, ElementList& elements,
                                                  int channel) {
    // The channel is given as an element type, counted from eTextureDiffuse, and must be one of
    // the texture channels, as nothing checks it before the table is used.
    const char* recordName = Element::sTextureUVNames[channel - Element::eTextureDiffuse];
    return ReadElements<FbxLayerElementUV>(
        *mContainer, layers, recordName, elements, [&](auto& element, int) {
            ReadValues<FbxVector2, double>(*mContainer, "UV", element.GetDirectArray(), 2);
            ReadIndicesToDirect(*mContainer, "UVIndex", element);
        });
}

bool FbxReaderFbxBase::ReadLayerElementsTexture(FbxLayerContainer& layers, ElementList& elements,
                                                int channel) {
    const char* recordName = Element::sTextureNames[channel - Element::eTextureDiffuse];
    // Elements are read into a list of their own, since some of them are thrown out before the
    // caller's list is filled.
    ElementList all;
    ReadElements<FbxLayerElementTexture>(*mContainer, layers, recordName, all, [&](auto& element, int) {
        element.SetBlendMode(static_cast<FbxLayerElementTexture::EBlendMode>(
            ConvertBlendModeToken(mContainer->FieldReadS("BlendMode"))));
        // Without a record the element keeps its own alpha; a value such as 1.5 becomes 1.
        element.SetAlpha(std::clamp(mContainer->FieldReadD("TextureAlpha", element.GetAlpha()), 0.0, 1.0));
        if (element.GetReferenceMode() != Element::eDirect)
            ReadIndices(*mContainer, "TextureId", element.GetIndexArray());
    });
    // Programs write an element for each mesh, textured or not. Those without an index don't count.
    const auto empty = std::stable_partition(all.begin(), all.end(), [](const Element* element) {
        return static_cast<const FbxLayerElementTexture*>(element)->GetIndexArray().StoredCount() > 0;
    });
    elements.assign(all.begin(), empty);
    // Those left out were created in the container and have to be destroyed there. The caller's
    // list has its copy of the others by now.
    layers.DestroyElements({empty, all.end()});
    return true;
}

bool FbxReaderFbxBase::ReadLayerElementsSmoothing(FbxLayerContainer& layers, ElementList& elements) {
    // The version decides what the numbers mean: from 102 on they are taken as they are, before
    // that they are read as booleans and converted, which gives 0 or 1.
    const auto readData = [&](FbxLayerElementSmoothing& element, int version) {
        if (version >= 102) {
            ReadValues(*mContainer, "Smoothing", element.GetDirectArray());
            return;
        }
        // Once it was hard or smooth, nothing else.
        InRecord(*mContainer, "Smoothing", [&] {
            const int count = mContainer->FieldReadGetNumberCount<bool>();
            // A plain array is used because std::vector<bool> has no bools to point at. Reading
            // into it first also means that a failed read leaves the element's array untouched.
            const std::unique_ptr<bool[]> flags(new bool[static_cast<std::size_t>(count)]);
            if (!mContainer->FieldReadNumbers(flags.get(), count)) return;
            std::copy_n(flags.get(), count, element.GetDirectArray().Allocate(count).begin());
        });
    };
    return ReadElements<FbxLayerElementSmoothing>(*mContainer, layers, GetRecordName(Element::eSmoothing),
                                                  elements, readData, true);
}

bool FbxReaderFbxBase::ReadLayerElementsVisibility(FbxLayerContainer& layers, ElementList& elements) {
    return ReadElements<FbxLayerElementVisibility>(
        *mContainer, layers, GetRecordName(Element::eVisibility), elements,
        [&](auto& element, int) { ReadValues(*mContainer, "Visibility", element.GetDirectArray()); });
}

bool FbxReaderFbxBase::ReadLayerElementEdgeCrease(FbxLayerContainer& layers, ElementList& elements) {
    // Edge and vertex creases share one class. What tells them apart is the record they come from
    // and the list they go into, which later decides their slot in the layer.
    return ReadElements<FbxLayerElementCrease>(
        *mContainer, layers, GetRecordName(Element::eEdgeCrease), elements,
        [&](auto& element, int) { ReadValues(*mContainer, "EdgeCrease", element.GetDirectArray()); }, true);
}

bool FbxReaderFbxBase::ReadLayerElementVertexCrease(FbxLayerContainer& layers, ElementList& elements) {
    return ReadElements<FbxLayerElementCrease>(
        *mContainer, layers, GetRecordName(Element::eVertexCrease), elements,
        [&](auto& element, int) { ReadValues(*mContainer, "VertexCrease", element.GetDirectArray()); }, true);
}

bool FbxReaderFbxBase::ReadLayerElementHole(FbxLayerContainer& layers, ElementList& elements) {
    return ReadElements<FbxLayerElementHole>(
        *mContainer, layers, GetRecordName(Element::eHole), elements,
        [&](auto& element, int) { ReadValues(*mContainer, "Hole", element.GetDirectArray()); }, true);
}

bool FbxReaderFbxBase::ReadLayerElementsUserData(FbxLayerContainer& layers, ElementList& elements) {
    // ReadElements can't serve here: it creates the element before it reads the block, while user
    // data needs its columns known at creation.
    InRecords(*mContainer, GetRecordName(Element::eUserData), [&] {
        Element* element = nullptr;
        const bool hasBlock =
            InBlock(*mContainer, [&] { element = ReadUserData(*mContainer, mManager, layers); });
        // A record without content has a place in the list, one with unknown values hasn't.
        if (element || !hasBlock) elements.push_back(element);
    });
    return true;
}

// -- Layers --

bool FbxReaderFbxBase::ReadLayerElements(FbxGeometryBase& geometry) {
    // By type: the kinds, then the UVs of the texture channels.
    ElementList elements[Element::eTextureVectorDisplacement + 1];
    // Lists are filled for all types before the first layer is looked at, since a layer names
    // elements by their position and may name any of them.
    ReadLayerElementsMaterial(geometry, elements[Element::eMaterial]);
    ReadLayerElementsNormal(geometry, elements[Element::eNormal]);
    ReadLayerElementsBinormal(geometry, elements[Element::eBinormal]);
    ReadLayerElementsTangent(geometry, elements[Element::eTangent]);
    ReadLayerElementsVertexColor(geometry, elements[Element::eVertexColor]);
    ReadLayerElementsPolygonGroup(geometry, elements[Element::ePolygonGroup]);
    ReadLayerElementsSmoothing(geometry, elements[Element::eSmoothing]);
    ReadLayerElementsUserData(geometry, elements[Element::eUserData]);
    ReadLayerElementsVisibility(geometry, elements[Element::eVisibility]);
    ReadLayerElementEdgeCrease(geometry, elements[Element::eEdgeCrease]);
    ReadLayerElementVertexCrease(geometry, elements[Element::eVertexCrease]);
    ReadLayerElementHole(geometry, elements[Element::eHole]);
    for (int channel = Element::eTextureDiffuse; Element::IsTextureChannel(channel); ++channel)
        ReadLayerElementsChannelUV(geometry, elements[channel], channel);
    // Since version 7 the textures are connected to materials.
    ElementList textures[Element::sChannelCount];
    if (IsBeforeVersion7()) {
        for (int channel = 0; channel < Element::sChannelCount; ++channel)
            ReadLayerElementsTexture(geometry, textures[channel], Element::eTextureDiffuse + channel);
    }

    // Entries are only collected while the layers are read. Who gets which slot can't be decided
    // until all of them are known.
    std::vector<Placement> placements;
    bool hasLayers = false;
    InRecords(*mContainer, "Layer", [&] {
        // This is set even for a record that is skipped below, so a file whose layers all have
        // negative numbers doesn't fall back to AddAll.
        hasLayers = true;
        int layer = mContainer->FieldReadI();
        if (layer < 0) return;
        InBlock(*mContainer, [&] {
            InRecords(*mContainer, "LayerElement", [&] {
                // The layer is made at the first entry with a block, so a record without one makes
                // none. The number is changed for the rest of the record too: if one layer exists
                // and the record says 5, layer 1 is created and all its entries go there.
                InBlock(*mContainer, [&] {
                    // Files may leave out numbers.
                    if (layer >= geometry.GetLayerCount()) layer = geometry.CreateLayer();
                    ReadLayerEntry(*mContainer, geometry, layer, elements, textures, placements);
                });
            });
        });
    });
    // Running AddAll as well when there are layers would place elements that no layer names.
    if (!hasLayers) AddAll(elements, textures, placements);
    PlaceElements(geometry, placements);
    return true;
}

}  // namespace fbxsdk
