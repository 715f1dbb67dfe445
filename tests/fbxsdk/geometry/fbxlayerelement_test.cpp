/*
 * Checks the elements themselves: starting modes, name tables, assignment, remapped indices,
 * streams and user data, and above all how a material element works with the nodes that use its
 * geometry. While such a node has materials, the element's direct array is a view of the node's
 * list: reading brings it up to date, and writes through the array reorder or extend the node's
 * connections. Without such a node the element keeps a list of its own, and HoldsPointers tells
 * whether it does. The material tests therefore compare two sides, what the array lists and what
 * the node has connected.
 */
#include "fbxsdk/geometry/fbxlayerelement.h"

#include "fbxsdk/geometry/fbxlayer.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/shading/fbxfiletexture.h"
#include "fbxsdk/shading/fbxsurfacephong.h"
#include "tests/support/managertest.h"
#include "tests/support/memorystream.h"

namespace fbxsdk {
namespace {

using Element = FbxLayerElement;

class LayerElementTest : public ManagerTest {
protected:
    void SetUp() override {
        ManagerTest::SetUp();
        mContainer = FbxLayerContainer::Create(mManager, "container");
    }

    FbxLayerContainer* mContainer = nullptr;
};

TEST_F(LayerElementTest, StartsAsItsClassSays) {
    const auto* textures = FbxLayerElementTexture::Create(mContainer, "t");
    EXPECT_EQ(textures->GetReferenceMode(), Element::eIndexToDirect);
    EXPECT_EQ(textures->GetMappingMode(), Element::eNone);
    EXPECT_EQ(textures->GetBlendMode(), FbxLayerElementTexture::eTranslucent);
    EXPECT_EQ(textures->GetAlpha(), 1.0);
    const auto* uvs = FbxLayerElementUV::Create(mContainer, "u");
    EXPECT_EQ(uvs->GetReferenceMode(), Element::eDirect);
    EXPECT_STREQ(uvs->GetName(), "u");
    EXPECT_EQ(uvs->GetOwner(), mContainer);
    EXPECT_STREQ(uvs->GetDataType()->GetName(), "LayerElementUV");
}

TEST_F(LayerElementTest, RecordNamesFollowTheTypes) {
    // The table of the other types starts at type 1, hence the - 1. The three texture tables start
    // at eTextureDiffuse and run in parallel, so one difference finds a channel's place in each of
    // them.
    EXPECT_STREQ(Element::sNonTextureNames[Element::eVertexColor - 1], "LayerElementColor");
    const int emissive = Element::eTextureEmissive - Element::eTextureDiffuse;
    EXPECT_STREQ(Element::sTextureNames[emissive], "LayerElementEmissive_Textures");
    EXPECT_STREQ(Element::sTextureChannelNames[emissive], "EmissiveColor");
    EXPECT_EQ(*Element::sTextureDataTypes[emissive], FbxMaterialEmissiveDT);
}

TEST_F(LayerElementTest, AssignmentTakesWhatTheReferenceModeUses) {
    auto* from = FbxLayerElementNormal::Create(mContainer, "from");
    auto* to = FbxLayerElementNormal::Create(mContainer, "to");
    from->GetDirectArray().Add(FbxVector4(1, 2, 3));
    // In direct mode the index array isn't used, so the first assignment leaves the 5 behind. Once
    // the source is eIndexToDirect, the same assignment takes it along.
    from->GetIndexArray().Add(5);
    from->SetMappingMode(Element::eByPolygon);
    *to = *from;
    EXPECT_EQ(to->GetDirectArray().GetCount(), 1);
    EXPECT_EQ(to->GetIndexArray().GetCount(), 0);
    EXPECT_EQ(to->GetMappingMode(), Element::eByPolygon);
    EXPECT_STREQ(to->GetName(), "to");
    from->SetReferenceMode(Element::eIndexToDirect);
    *to = *from;
    EXPECT_EQ(to->GetIndexArray().GetAt(0), 5);
}

TEST_F(LayerElementTest, IndicesByPolygonBecomeIndicesByCorner) {
    auto* mesh = FbxMesh::Create(mManager, "mesh");
    for (const int size : {3, 4}) {
        mesh->BeginPolygon();
        for (int i = 0; i < size; ++i) {
            mesh->AddPolygon(i);
        }
    }
    auto* groups = mesh->CreateElementPolygonGroup();
    auto& indices = groups->GetIndexArray();
    // There are three groups for two polygons. The 5 is repeated for the 3 corners of the first
    // polygon and the 7 for the 4 of the second, seven indices in all; the surplus 9 is dropped.
    for (const int group : {5, 7, 9}) {
        indices.Add(group);
    }
    groups->SetMappingMode(Element::eByPolygon);
    EXPECT_EQ(RemapIndexArrayTo(groups, Element::eByPolygonVertex, &indices), -1);  // direct
    groups->SetReferenceMode(Element::eIndexToDirect);
    EXPECT_EQ(RemapIndexArrayTo(groups, Element::eByEdge, &indices), -1);
    EXPECT_EQ(RemapIndexArrayTo(groups, Element::eByPolygonVertex, &indices), 1);
    const auto values = indices.Values();
    EXPECT_EQ(std::vector<int>(values.begin(), values.end()), (std::vector<int>{5, 5, 5, 7, 7, 7, 7}));
    EXPECT_EQ(groups->GetMappingMode(), Element::eByPolygonVertex);

    auto* elsewhere = FbxLayerElementPolygonGroup::Create(mContainer, "");
    elsewhere->SetMappingMode(Element::eByPolygon);
    elsewhere->SetReferenceMode(Element::eIndex);
    // This owner is no mesh and has no polygons to count corners by. The answer is 0, as distinct
    // from the -1 for unsuitable modes.
    EXPECT_EQ(RemapIndexArrayTo(elsewhere, Element::eByPolygonVertex, &indices), 0);
}

TEST_F(LayerElementTest, ContentGoesThroughAStream) {
    auto* colors = FbxLayerElementVertexColor::Create(mContainer, "red");
    colors->GetDirectArray().Resize(2);
    colors->GetDirectArray()[1].mRed = 7.5;  // brighter than white
    colors->GetIndexArray().Add(1);
    colors->SetMappingMode(Element::eByEdge);
    colors->SetReferenceMode(Element::eIndexToDirect);
    MemoryStream stream;
    stream.Open(nullptr);
    ASSERT_TRUE(colors->ContentWriteTo(stream));
    // The two colours take 64 bytes after their count and the one index 4 after its own; three
    // more ints and the three letters of the name make it 91.
    EXPECT_EQ(stream.mBytes.size(), 4u + 2 * 32 + 4 + 4 + 3 * 4 + 3);

    auto* read = FbxLayerElementVertexColor::Create(mContainer, "");
    stream.SetPosition(0);
    ASSERT_TRUE(read->ContentReadFrom(stream));
    EXPECT_TRUE(read->GetDirectArray().IsEqual(colors->GetDirectArray()));
    EXPECT_TRUE(read->GetIndexArray().IsEqual(colors->GetIndexArray()));
    EXPECT_STREQ(read->GetName(), "red");
    EXPECT_EQ(read->GetMappingMode(), Element::eByEdge);

    // A count of two billion values is believed only as far as the stream goes.
    const int count = 2000000000;
    // The length is passed because 2000000000 is 0x77359400: its lowest byte is zero, and a string
    // built without a length would end there.
    MemoryStream shortStream(std::string(reinterpret_cast<const char*>(&count), sizeof(count)) + "abc");
    shortStream.Open(nullptr);
    EXPECT_FALSE(read->ContentReadFrom(shortStream));
}

// ---- Materials

class MaterialElementTest : public LayerElementTest {
protected:
    void SetUp() override {
        LayerElementTest::SetUp();
        mNode = FbxNode::Create(mManager, "node");
        mNode->SetNodeAttribute(mContainer);
        for (int i = 0; i < 3; ++i) {
            mMaterials.push_back(FbxSurfacePhong::Create(mManager, "m"));
            mNode->ConnectSrcObject(mMaterials[i]);
        }
        // Nothing is put into the element by hand: what its array shows comes from the node. The
        // three materials share one name, so the tests compare pointers.
        mElement = FbxLayerElementMaterial::Create(mContainer, "");
    }

    using List = std::vector<FbxSurfaceMaterial*>;
    List Listed() const {
        const auto values = mElement->GetDirectArray().Values();
        return {values.begin(), values.end()};
    }
    List Connected() const { return mNode->GetSrcObjects<FbxSurfaceMaterial>(); }

    FbxNode* mNode = nullptr;
    List mMaterials;
    FbxLayerElementMaterial* mElement = nullptr;
};

TEST_F(MaterialElementTest, ShowsTheNodesMaterialsAndOrdersThem) {
    EXPECT_EQ(Listed(), mMaterials);
    auto& array = mElement->GetDirectArray();
    FbxSurfaceMaterial** values = array.GetLocked();
    // The swap goes straight into the storage; the node gets the new order when Release gives the
    // buffer back.
    std::swap(values[0], values[2]);
    array.Release(&values);
    EXPECT_EQ(Connected(), (List{mMaterials[2], mMaterials[1], mMaterials[0]}));
    // What the array doesn't list stays behind the others.
    array.RemoveAt(0);
    EXPECT_EQ(Connected(), (List{mMaterials[1], mMaterials[0], mMaterials[2]}));
}

TEST_F(MaterialElementTest, ANewMaterialComesBehindTheNodes) {
    FbxSurfaceMaterial* added = FbxSurfacePhong::Create(mManager, "new");
    // Nobody has read the array yet.
    EXPECT_EQ(mElement->GetDirectArray().Add(added), 3);
    mMaterials.push_back(added);
    EXPECT_EQ(Listed(), mMaterials);
    EXPECT_EQ(Connected(), mMaterials);
}

// Polygons name materials by their places in the node's list.
TEST_F(MaterialElementTest, AMaterialThatTheNodeHasTwiceKeepsBothPlaces) {
    FbxSurfaceMaterial *a = mMaterials[0], *b = mMaterials[1], *added = mMaterials[2];
    mNode->RemoveAllMaterials();
    for (FbxSurfaceMaterial* material : {a, a, b})
        mNode->AddMaterial(material);
    auto& array = mElement->GetDirectArray();
    // Clear disconnects nothing, so the node keeps its three places, both of a's included, and the
    // next Add gets number 3.
    array.Clear();
    EXPECT_EQ(Connected(), (List{a, a, b}));
    EXPECT_EQ(array.Add(added), 3);
    EXPECT_EQ(Connected(), (List{a, a, b, added}));
    FbxSurfaceMaterial** values = array.GetLocked();
    std::swap(values[0], values[2]);
    array.Release(&values);
    EXPECT_EQ(Connected(), (List{b, a, a, added}));
    mNode->RemoveAllMaterials();
    for (FbxSurfaceMaterial* material : {a, b, a, added})
        mNode->AddMaterial(material);
    // The two places of a are matched one by one: the first stays at 0, and the second moves from
    // 2 to 3, behind added. Looking a up by its pointer alone would find the first place both
    // times.
    FbxLayerElementMaterial::PutFirst(*mNode, List{a, b, added, a});
    EXPECT_EQ(Connected(), (List{a, b, added, a}));
}

TEST_F(MaterialElementTest, AViewFollowsTheNode) {
    // Fills the array while the node has three materials. If Add relied on that state, black would
    // get place 3, which white has taken in the node since.
    EXPECT_EQ(Listed(), mMaterials);
    FbxSurfaceMaterial* white = FbxSurfacePhong::Create(mManager, "white");
    FbxSurfaceMaterial* black = FbxSurfacePhong::Create(mManager, "black");
    EXPECT_EQ(mNode->AddMaterial(white), 3);
    EXPECT_EQ(mElement->GetDirectArray().Add(black), 4);
    EXPECT_EQ(mNode->GetMaterial(3), white);
    EXPECT_EQ(mNode->GetMaterial(4), black);
}

TEST_F(MaterialElementTest, ForgetsWhatTheNodeLost) {
    EXPECT_EQ(Listed().size(), 3u);
    mMaterials[0]->Destroy();
    mNode->DisconnectSrcObject(mMaterials[1]);
    // The array was only read so far, so it follows the node and what is lost leaves no gap.
    EXPECT_EQ(Listed(), List{mMaterials[2]});
    FbxSurfaceMaterial* added = FbxSurfacePhong::Create(mManager, "new");
    mElement->GetDirectArray().Add(added);
    EXPECT_EQ(Connected(), (List{mMaterials[2], added}));
}

TEST_F(MaterialElementTest, LooksAtTheNodeThatUsesTheGeometry) {
    EXPECT_EQ(Listed(), mMaterials);
    FbxNode* other = FbxNode::Create(mManager, "other");
    FbxSurfaceMaterial* its = FbxSurfacePhong::Create(mManager, "its");
    other->ConnectSrcObject(its);
    mNode->RemoveNodeAttribute(mContainer);
    EXPECT_EQ(Listed(), List{});
    other->SetNodeAttribute(mContainer);
    EXPECT_EQ(Listed(), List{its});
}

TEST_F(MaterialElementTest, KeepsACallersMaterialsWhileTheyLive) {
    // Without an owner there is no node to look at, so the array is the element's own list. No
    // container ends the element either, hence the Destroy below.
    auto* loose = FbxLayerElementMaterial::Create(nullptr, "");
    FbxSurfaceMaterial* first = FbxSurfacePhong::Create(mManager, "first");
    FbxSurfaceMaterial* second = FbxSurfacePhong::Create(mManager, "second");
    loose->GetDirectArray().Add(first);
    loose->GetDirectArray().Add(second);
    EXPECT_TRUE(loose->HoldsPointers());
    first->Destroy();
    // The others keep their indices.
    EXPECT_EQ(loose->GetDirectArray().GetCount(), 2);
    EXPECT_EQ(loose->GetDirectArray().GetAt(0), nullptr);
    EXPECT_EQ(loose->GetDirectArray().GetAt(1), second);
    loose->Destroy();

    // One that was put in by reference isn't the node's before the next write.
    mElement->GetDirectArray()[1] = second;
    EXPECT_EQ(Listed(), (List{mMaterials[0], second, mMaterials[2]}));
    EXPECT_EQ(Connected(), mMaterials);
}

TEST_F(MaterialElementTest, ANewMaterialWhereOneEndedIsAnother) {
    auto& array = FbxLayerElementMaterial::Create(FbxMesh::Create(mManager, "mesh"), "")->GetDirectArray();
    array.Add(mMaterials[1]);
    // The handlers are plain function pointers, so their lambdas can't capture and reach these two
    // as statics. They are assigned separately because a static is initialized just once, even if
    // the test is repeated.
    static void* place;
    static bool isFree;
    place = mMaterials[1];
    isFree = false;
    // Holds back the block of the destroyed material instead of freeing it; the next request of
    // exactly that size gets it. The cast to void gives both branches the type that std::free
    // returns.
    FbxSetFreeHandler([](void* block) { block == place ? void(isFree = true) : std::free(block); });
    FbxSetMallocHandler([](std::size_t size) {
        const bool fits = isFree && size == sizeof(FbxSurfacePhong);
        return fits ? isFree = false, place : std::malloc(size);
    });
    mMaterials[1]->Destroy();
    // Without this the test would prove nothing: the new material has to sit at the very address
    // that the array was given. Comparing addresses can't tell the two apart, and still the array
    // must show null.
    EXPECT_EQ(FbxSurfacePhong::Create(mManager, "new"), place);
    FbxSetMallocHandler(nullptr);
    FbxSetFreeHandler(nullptr);
    EXPECT_EQ(array.GetAt(0), nullptr);
}

// The first node has them by itself; its later ones are its own.
TEST_F(MaterialElementTest, AStoredListWaitsForTheOtherNodes) {
    FbxMesh* mesh = FbxMesh::Create(mManager, "mesh");
    auto* element = FbxLayerElementMaterial::Create(mesh, "");
    mesh->GetLayer(mesh->CreateLayer())->SetMaterials(element);
    const List stored{mMaterials[0], mMaterials[1]};
    element->GetDirectArray().SetValues(stored);
    // Leaves the node with exactly the stored two, so that the element can let go of its list once
    // the node uses the mesh.
    mNode->RemoveMaterial(mMaterials[2]);
    mNode->SetNodeAttribute(mesh);
    EXPECT_FALSE(element->HoldsPointers());
    FbxNode* second = FbxNode::Create(mManager, "second");
    second->SetNodeAttribute(mesh);
    // The second node has no materials, so the list is kept for it.
    EXPECT_TRUE(element->HoldsPointers());
    // A copy gets no more than it shows.
    mNode->AddMaterial(mMaterials[2]);
    EXPECT_EQ(element->GetDirectArray().GetCount(), 3);
    // The element shows three materials. With 1 as the highest index a copy gets two of them, and
    // once 2 is added it gets three.
    for (const int index : {1, 2}) {
        element->GetIndexArray().Add(index);
        FbxMesh* copy = FbxMesh::Create(mManager, "copy");
        copy->CopyLayers(mesh);
        EXPECT_EQ(copy->GetElementMaterial()->GetDirectArray().GetCount(), index + 1);
    }
    // With the first node gone, the array falls back on the stored two; the third, which was just
    // the node's, isn't among them.
    mNode->RemoveNodeAttribute(mesh);
    const auto shown = element->GetDirectArray().Values();
    EXPECT_EQ(List(shown.begin(), shown.end()), stored);
}

TEST_F(MaterialElementTest, WhatLeavesTheNodeLeavesAnEmptyPlace) {
    FbxSurfaceMaterial *a = mMaterials[0], *b = mMaterials[1], *c = mMaterials[2];
    auto& array = mElement->GetDirectArray();
    array.SetValues(List{a, b, a, c});
    EXPECT_EQ(Listed(), (List{a, b, a, c}));
    mNode->RemoveMaterial(a);
    EXPECT_EQ(Listed(), (List{nullptr, b, nullptr, c}));
    b->Destroy();
    c->Destroy();
    // By now each place of the written list is empty, so the list is given up and the array starts
    // again from the node, which has just a.
    mNode->AddMaterial(a);
    EXPECT_EQ(Listed(), List{a});
}

// A geometry that is copied to another node takes on that one's materials; without any it brings its own.
TEST_F(MaterialElementTest, ACopyLeavesTheMaterialsOfItsNode) {
    mContainer->GetLayer(mContainer->CreateLayer())->SetMaterials(mElement);
    FbxNode* other = FbxNode::Create(mManager, "other");
    FbxMesh* copy = FbxMesh::Create(mManager, "copy");
    other->SetNodeAttribute(copy);
    copy->CopyLayers(mContainer);
    FbxLayerElementMaterial* materials = copy->GetElementMaterial();
    EXPECT_EQ(other->GetSrcObjectCount<FbxSurfaceMaterial>(), 0);
    EXPECT_EQ(materials->GetDirectArray().GetCount(), 3);
    EXPECT_TRUE(materials->HoldsPointers());
    FbxMesh* copyOfCopy = FbxMesh::Create(mManager, "copy of the copy");
    copyOfCopy->CopyLayers(copy);
    FbxSurfaceMaterial* its = FbxSurfacePhong::Create(mManager, "its");
    other->ConnectSrcObject(its);
    // A material of the node's own ends the stored list, whether it comes after the geometry, as
    // here, or before it, as with the third node below.
    EXPECT_FALSE(materials->HoldsPointers());
    FbxNode* third = FbxNode::Create(mManager, "third");
    third->ConnectSrcObject(its);
    third->SetNodeAttribute(copyOfCopy);
    EXPECT_FALSE(copyOfCopy->GetElementMaterial()->HoldsPointers());
    // If the old three were still listed, this write would connect them to the node as well.
    materials->GetDirectArray().SetAt(0, its);
    EXPECT_EQ(other->GetSrcObjects<FbxSurfaceMaterial>(), List{its});
}

TEST_F(MaterialElementTest, LeavesConnectionsAloneWhenTheOrderStays) {
    EXPECT_EQ(Listed(), mMaterials);
    // A material that is disconnected for a moment would come behind an object that is connected later.
    FbxNode* child = FbxNode::Create(mManager, "child");
    mNode->ConnectSrcObject(child);
    // Both calls use the writable array, yet the order stays the same: Clear lists nothing, and
    // what isn't listed keeps its place. So child is still the last source.
    mElement->GetDirectArray()[0];
    mElement->GetDirectArray().Clear();
    const std::vector<FbxObject*> sources = mNode->GetSrcObjects();
    EXPECT_EQ(sources.back(), child);
    EXPECT_EQ(Listed(), mMaterials);
}

TEST_F(LayerElementTest, ADestroyedTextureLeavesAnEmptyPlace) {
    auto* textures = FbxLayerElementTexture::Create(mContainer, "");
    FbxTexture* first = FbxFileTexture::Create(mManager, "first");
    FbxTexture* second = FbxFileTexture::Create(mManager, "second");
    textures->GetDirectArray().Add(first);
    textures->GetDirectArray().Add(second);
    textures->GetIndexArray().Resize(5);
    // Two entries of 8 bytes, five indices of 4 and another 12 make 48. The destroyed texture
    // leaves null in its place, so that index 1 still means the second.
    EXPECT_EQ(textures->MemorySize(), 2 * 8 + 5 * 4 + 12);
    EXPECT_TRUE(textures->HoldsPointers());
    first->Destroy();
    EXPECT_EQ(textures->GetDirectArray().GetAt(0), nullptr);
    EXPECT_EQ(textures->GetDirectArray().GetAt(1), second);
}

// ---- User data

class UserDataTest : public LayerElementTest {
protected:
    void SetUp() override {
        LayerElementTest::SetUp();
        FbxArray<FbxDataType> types;
        FbxArray<const char*> names;
        // Names and types are matched by position. FbxDouble3DT is the one that gets no array:
        // column 4 exists and counts, but has no values.
        for (const FbxDataType& type : {FbxBoolDT, FbxIntDT, FbxFloatDT, FbxDoubleDT, FbxDouble3DT}) {
            types.Add(type);
            names.Add(type.GetName());
        }
        mData = FbxLayerElementUserData::Create(mContainer, "data", 42, types, names);
    }

    FbxLayerElementUserData* mData = nullptr;
};

TEST_F(UserDataTest, HasAColumnForEachSupportedType) {
    bool exists = false;
    EXPECT_EQ(mData->GetDirectArrayCount(), 5);
    EXPECT_EQ(mData->GetDirectArrayVoid(4, &exists), nullptr);
    EXPECT_TRUE(exists);
    EXPECT_EQ(mData->GetDirectArrayVoid(5, &exists), nullptr);
    EXPECT_FALSE(exists);
    mData->ResizeAllDirectArrays(10);
    (*mData->GetColumn<float>(2))[4] = 1.5F;
    // The value written at 4 moves down to 3. After this 9 elements are left, 0 to 8, so removing
    // number 9 does nothing.
    mData->RemoveFromAllDirectArrays(3);
    mData->RemoveFromAllDirectArrays(9);
    EXPECT_EQ(mData->GetArrayCount(3), 9);
    EXPECT_EQ(mData->GetArrayCount(4), -1);
    EXPECT_EQ(mData->GetColumn<float>(2)->GetAt(3), 1.5F);
    EXPECT_EQ(mData->GetColumn<double>(2), nullptr);
    EXPECT_EQ(mData->GetDataType(3), FbxDoubleDT);
    EXPECT_EQ(mData->GetDataType(5), FbxUndefinedDT);
    EXPECT_STREQ(mData->GetDataName(1), FbxIntDT.GetName());
}

TEST_F(UserDataTest, ACopyHasColumnsOfItsOwn) {
    mData->ResizeAllDirectArrays(2);
    (*mData->GetColumn<int>(1))[1] = 6;
    mData->SetMappingMode(Element::eByPolygonVertex);
    mData->SetReferenceMode(Element::eIndexToDirect);
    mData->GetIndexArray().Add(1);
    const auto* copy = FbxLayerElementUserData::Create(mContainer, *mData);
    // The copy was made before, so clearing the original mustn't reach it. The id isn't a column
    // and stays.
    mData->Clear();
    EXPECT_EQ(mData->GetDirectArrayCount(), 0);
    EXPECT_EQ(mData->GetId(), 42);
    EXPECT_EQ(copy->GetColumn<int>(1)->GetAt(1), 6);
    EXPECT_EQ(copy->GetIndexArray().GetAt(0), 1);
    EXPECT_EQ(copy->GetMappingMode(), Element::eByPolygonVertex);
    EXPECT_EQ(copy->GetId(), 42);
}

TEST_F(UserDataTest, ClearsUnderALock) {
    // Such a lock makes an Add fail, but Clear drops the columns all the same.
    mData->GetDirectArray().ReadLock();
    mData->Clear();
    EXPECT_EQ(mData->GetDirectArrayCount(), 0);
}

}  // namespace
}  // namespace fbxsdk
