// The "P" records of FBX 7 files: their exact form, and what reading one does to an object.
#include <cstring>
#include <vector>

#include "fbxsdk/fileio/fbx/fbx7tokens.h"
#include "fbxsdk/objects/fbxblob.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxdatetime.h"
#include "fbxsdk/objects/fbxdistance.h"
#include "fbxsdk/objects/fbxhalffloat.h"
#include "tests/fbxsdk/fileio/fbx/fbx7/fbx7recordtest.h"
#include "tests/support/seconds.h"

namespace fbxsdk {
namespace {

constexpr int kUser = FbxPropertyFlags::eUserDefined;
// Only both flags together make the writer add limits after the value.
constexpr int kUserAnimatable = FbxPropertyFlags::eUserDefined | FbxPropertyFlags::eAnimatable;

// Write gives the record of one property whatever its state, while WriteObject lets the writer
// choose which properties of an object are worth a record. Read applies records to an existing
// object, so a test can read several times into one, and ReadOne starts from a new node.
class Fbx7PropertiesTest : public Fbx7RecordTest {
protected:
    // Each property gets a node of its own, so the same name can be used again and again.
    FbxProperty NewProperty(const FbxDataType& dataType, int flags, const char* name = "x") {
        FbxProperty property = FbxProperty::Create(NewNode("Node"), dataType, name);
        property.ModifyFlag(flags, true);
        return property;
    }
    std::string Write(FbxProperty property) {
        return WriteText([&](FbxWriterFbx7_Impl& writer) { writer.WriteProperty(property); });
    }
    std::string WriteObject(FbxObject* object) {
        return WriteText([&](FbxWriterFbx7_Impl& writer) { writer.WriteObjectProperties(object); });
    }
    void Read(FbxObject* object, const std::string& records) {
        ReadText("Properties70:  {\n" + records + "\n}\n",
                 [&](FbxReaderFbx7_Impl& reader) { reader.ReadProperties(object); });
    }
    // Gives an invalid property if the record made none.
    FbxProperty ReadOne(const std::string& record, const char* name = "x") {
        FbxNode* node = NewNode("Node");
        Read(node, record);
        return node->RootProperty.FindHierarchical(name);
    }
};

// Each form of value: what stands in the file, and that it comes back.
TEST_F(Fbx7PropertiesTest, WritesAndReadsEveryType) {
    // mRecord is what follows the name: type name, label, flags and then the values. A distance in
    // a unit of 12.5 cm without a known name is written in cm, as 3 * 12.5 = 37.5. A translation
    // that isn't animatable is written under the type name "ColorRGB", so only its label can bring
    // the right type back.
    const struct {
        const FbxDataType& mType;
        int mFlags;
        void (*mSet)(FbxProperty& property);
        const char* mRecord;
    } cases[] = {
        {FbxCharDT, 0, [](FbxProperty& p) { p.Set<signed char>(-5); }, R"("Byte","","",-5)"},
        {FbxUCharDT, 0, [](FbxProperty& p) { p.Set<unsigned char>(200); }, R"("UByte","","",200)"},
        {FbxShortDT, 0, [](FbxProperty& p) { p.Set<short>(-300); }, R"("Short","","",-300)"},
        {FbxUShortDT, 0, [](FbxProperty& p) { p.Set<unsigned short>(60000); }, R"("UShort","","",60000)"},
        {FbxUIntDT, 0, [](FbxProperty& p) { p.Set(4000000000u); }, R"("UInteger","","",4000000000)"},
        {FbxLongLongDT, 0, [](FbxProperty& p) { p.Set(std::int64_t(-1) << 40); },
         R"("LongLong","","",-1099511627776)"},
        {FbxULongLongDT, 0, [](FbxProperty& p) { p.Set(std::uint64_t(1) << 63); },
         R"("ULongLong","","",9223372036854775808)"},
        {FbxHalfFloatDT, 0, [](FbxProperty& p) { p.Set(FbxHalfFloat(1.5f)); }, R"("HalfFloat","","",1.5)"},
        {FbxBoolDT, 0, [](FbxProperty& p) { p.Set(true); }, R"("bool","","",1)"},
        {FbxIntDT, 0, [](FbxProperty& p) { p.Set(-7); }, R"("int","Integer","",-7)"},
        {FbxFloatDT, 0, [](FbxProperty& p) { p.Set(0.25f); }, R"("float","","",0.25)"},
        {FbxDoubleDT, 0, [](FbxProperty& p) { p.Set(0.1); }, R"("double","Number","",0.1)"},
        {FbxDouble2DT, 0, [](FbxProperty& p) { p.Set(FbxDouble2(1, 2)); }, R"("Vector2D","Vector2","",1,2)"},
        {FbxDouble3DT, 0, [](FbxProperty& p) { p.Set(FbxDouble3(1, 2, 3)); },
         R"("Vector3D","Vector","",1,2,3)"},
        {FbxDouble4DT, 0, [](FbxProperty& p) { p.Set(FbxDouble4(1, 2, 3, 4)); },
         R"("Vector4D","Vector4","",1,2,3,4)"},
        {FbxDouble4x4DT, 0,
         [](FbxProperty& p) {
             FbxDouble4x4 matrix;
             // Each entry holds its own place in the file, counted row by row: 6 goes to row 1,
             // column 2. A matrix written by columns would show as 0,4,8 and so on.
             for (int i = 0; i < 16; ++i)
                 matrix[i / 4][i % 4] = i;
             p.Set(matrix);
         },
         R"("matrix4x4","Matrix","",0,1,2,3,4,5,6,7,8,9,10,11,12,13,14,15)"},
        {FbxEnumDT, 0, [](FbxProperty& p) { p.Set(3); }, R"("enum","","",3)"},
        {FbxStringDT, 0, [](FbxProperty& p) { p.Set("a b"); }, R"("KString","","","a b")"},
        {FbxDateTimeDT, 0, [](FbxProperty& p) { p.Set(FbxDateTime(31, 12, 2020, 23, 59, 58, 999)); },
         R"("DateTime","","","31/12/2020 23:59:58.999")"},
        {FbxDistanceDT, 0, [](FbxProperty& p) { p.Set(FbxDistance(2.5f, "ft")); },
         R"("Distance","","",2.5,"ft")"},
        {FbxDistanceDT, 0, [](FbxProperty& p) { p.Set(FbxDistance(3.0f, FbxSystemUnit(12.5))); },
         R"("Distance","","",37.5,"cm")"},
        // One second, in the ticks of files.
        {FbxTimeDT, 0, [](FbxProperty& p) { p.Set(Seconds(1)); }, R"("KTime","Time","",46186158000)"},
        // The type name of the first type with the same values, and the own name as label.
        {FbxLocalTranslationDT, 0, [](FbxProperty& p) { p.Set(FbxDouble3(1, 2, 3)); },
         R"("ColorRGB","Lcl Translation","",1,2,3)"},
        {FbxLocalTranslationDT, FbxPropertyFlags::eAnimatable,
         [](FbxProperty& p) { p.Set(FbxDouble3(1, 2, 3)); }, R"("Lcl Translation","","A",1,2,3)"},
        {FbxCompoundDT, 0, [](FbxProperty&) {}, R"("Compound","","")"},
        {FbxReferenceObjectDT, 0, [](FbxProperty&) {}, R"("object","","")"},
    };
    // Each property goes out, comes back on another node and goes out again. The second record
    // must equal the first, which also shows values that a comparison of types would miss.
    for (const auto& each : cases) {
        FbxProperty written = NewProperty(each.mType, each.mFlags);
        each.mSet(written);
        const std::string record = Write(written);
        EXPECT_EQ(record, std::string("P:\"x\",") + each.mRecord + "\n");
        const FbxProperty read = ReadOne(record);
        EXPECT_EQ(read.GetPropertyDataType(), each.mType) << record;
        // Reading adds eImported, which has no letter and so doesn't change the next record.
        EXPECT_EQ(read.GetFlags(), each.mFlags | FbxPropertyFlags::eImported) << record;
        EXPECT_EQ(Write(read), record);
    }
}

TEST_F(Fbx7PropertiesTest, WritesTheBytesOfABinaryRecord) {
    FbxProperty property = NewProperty(FbxIntDT, FbxPropertyFlags::eHidden);
    // 258 is 1 * 256 + 2, so its bytes are 2, 1, 0, 0 and a wrong byte order would show.
    property.Set(258);
    const std::string file = TempFolder::Read(
        WriteFile(true, [&](FbxWriterFbx7_Impl& writer) { writer.WriteProperty(property); }));
    // Five values: four texts with their lengths and a number, lowest byte first.
    using namespace std::string_literals;
    // "S" starts a text, with its length in four bytes, and "I" a number of four bytes. The "H"
    // before the "I" is the flag text of the hidden property. The s suffix keeps the zero bytes,
    // at which a plain literal would end.
    const std::string values = "S\1\0\0\0xS\3\0\0\0intS\7\0\0\0IntegerS\1\0\0\0HI\2\1\0\0"s;
    // The count of values and their size take eight bytes each, and the length of the name takes
    // one. The size is 6 + 8 + 12 + 6 + 5 = 37 and fits the single char put in front of its seven
    // zeros.
    const std::string header = "\5\0\0\0\0\0\0\0"s + static_cast<char>(values.size()) + "\0\0\0\0\0\0\0\1P"s;
    // Searched for, since the file holds more than this record.
    EXPECT_NE(file.find(header + values), std::string::npos);
}

TEST(Fbx7FlagsTest, HaveALetterEachAndDigitsForTheirGroups) {
    using Flags = FbxPropertyFlags;
    // Locks take the four bits from 7 and mutes the four from 11. The digit after "L" or "M" is
    // the group in lower-case hexadecimal: 10 << 7 gives "La" and 14 << 11 gives "Me". With all
    // four bits set, 15, the letter stands alone.
    const struct {
        int mFlags;
        const char* mText;
    } cases[] = {
        {0, ""},
        {Flags::eAnimatable, "A"},
        {Flags::eAnimatable | Flags::eAnimated, "A+"},
        {Flags::eUserDefined | Flags::eHidden, "UH"},
        {1 << 7, "L1"},
        {9 << 11, "M9"},
        {10 << 7 | 14 << 11, "LaMe"},
        {15 << 7 | 15 << 11, "LM"},
        {Flags::eAnimatable | Flags::eAnimated | Flags::eUserDefined | Flags::eHidden | 3 << 7 | 11 << 11,
         "A+UHL3Mb"},
    };
    for (const auto& each : cases) {
        EXPECT_STREQ(FormatFbx7Flags(each.mFlags), each.mText);
        EXPECT_EQ(ParseFbx7Flags(each.mText), each.mFlags) << each.mText;
    }
    // The plus sign only follows an "A", so eAnimated by itself leaves no trace, nor do the flags
    // that have no letter.
    EXPECT_STREQ(FormatFbx7Flags(Flags::eAnimated | Flags::eStatic | Flags::eImported), "");
    // A zero digit reads like a missing one: the whole group is locked.
    EXPECT_EQ(ParseFbx7Flags("L0"), 15 << 7);
}

TEST_F(Fbx7PropertiesTest, TheFilesFlagsReplaceThoseOfTheClass) {
    FbxNode* node = NewNode("Node");
    // The flags leave out the "A" that the class has, and the 3 locks the first two members, bits
    // 1 and 2 of the group.
    Read(node, R"(P: "Lcl Translation", "ColorRGB", "Lcl Translation", "HL3",1,2,3)");
    EXPECT_EQ(node->LclTranslation.Get(), FbxDouble3(1, 2, 3));
    EXPECT_FALSE(node->LclTranslation.GetFlag(FbxPropertyFlags::eAnimatable));
    EXPECT_TRUE(node->LclTranslation.GetFlag(FbxPropertyFlags::eHidden));
    EXPECT_EQ(node->LclTranslation.GetFlags() & FbxPropertyFlags::eLockedAll, 3 << 7);
    // The flags changed on one object only, not on the class that other nodes take theirs from.
    EXPECT_TRUE(NewNode("Other")->LclTranslation.GetFlag(FbxPropertyFlags::eAnimatable));
}

// Not every program writes the letter beside the type names that only such properties have.
TEST_F(Fbx7PropertiesTest, TypesOfAnimationNeedNoFlag) {
    FbxNode* node = NewNode("Node");
    // The type names "Lcl Translation" and "Number" make a property animatable without the letter.
    // "Vector3D" and "enum" don't, as properties that aren't animatable use them too.
    Read(node, R"(P: "Lcl Translation", "Lcl Translation", "", "",1,2,3
P: "Speed", "Number", "", "U",5
P: "Pivot", "Vector3D", "Vector", "U",1,2,3
P: "Order", "enum", "", "U",1)");
    EXPECT_TRUE(node->LclTranslation.GetFlag(FbxPropertyFlags::eAnimatable));
    EXPECT_TRUE(node->RootProperty.Find("Speed").GetFlag(FbxPropertyFlags::eAnimatable));
    EXPECT_FALSE(node->RootProperty.Find("Pivot").GetFlag(FbxPropertyFlags::eAnimatable));
    EXPECT_FALSE(node->RootProperty.Find("Order").GetFlag(FbxPropertyFlags::eAnimatable));
}

TEST_F(Fbx7PropertiesTest, AnimatableUserPropertiesCarryLimits) {
    FbxProperty bare = NewProperty(FbxIntDT, kUserAnimatable);
    bare.Set(5);
    // Without limits of its own, the value stands in for both of them.
    EXPECT_EQ(Write(bare), "P:\"x\",\"Integer\",\"\",\"AU\",5,5,5\n");
    EXPECT_FALSE(bare.HasMinLimit() || bare.HasMaxLimit()) << "a save gives it none";
    // As a file brings it back.
    bare.SetLimits(5, 5);
    bare.Set(7);
    // Equal limits count as none. If the old 5 and 5 were kept, the record would give 7 with a
    // range that excludes it.
    EXPECT_EQ(Write(bare), "P:\"x\",\"Integer\",\"\",\"AU\",7,7,7\n");

    FbxProperty limited = NewProperty(FbxDoubleDT, kUserAnimatable);
    limited.SetLimits(-0.5, 2);
    // The order is value, lower limit, upper limit.
    EXPECT_EQ(Write(limited), "P:\"x\",\"Number\",\"\",\"AU\",0,-0.5,2\n");
    const FbxProperty read = ReadOne(Write(limited));
    EXPECT_EQ(read.GetMinLimit(), -0.5);
    EXPECT_EQ(read.GetMaxLimit(), 2);

    // One end is open: as far as the type goes.
    FbxProperty halfOpen = NewProperty(FbxUCharDT, kUserAnimatable);
    halfOpen.SetMinLimit(7);
    // The open upper end becomes 255, the largest unsigned char. The value 0 is written as it is,
    // although it lies below the limit of 7.
    EXPECT_EQ(Write(halfOpen), "P:\"x\",\"UByte\",\"\",\"AU\",0,7,255\n");

    // A float gets no limits in place of missing ones, unlike the integer above.
    EXPECT_EQ(Write(NewProperty(FbxFloatDT, kUserAnimatable)), "P:\"x\",\"Float\",\"\",\"AU\",0\n");
    // Without eAnimatable there are no limits, and the type name changes from "Integer" to "int".
    EXPECT_EQ(Write(NewProperty(FbxIntDT, kUser)), "P:\"x\",\"int\",\"Integer\",\"U\",0\n");
    EXPECT_EQ(ReadOne(R"(P: "x", "int", "Integer", "U",4)").GetMaxLimit(), 0);
}

TEST_F(Fbx7PropertiesTest, UserEnumerationsCarryTheirTexts) {
    for (const FbxDataType& type : {FbxEnumDT, FbxStringListDT}) {
        FbxProperty property = NewProperty(type, kUser);
        const std::string start =
            type == FbxEnumDT ? "P:\"x\",\"enum\",\"\",\"U\"," : "P:\"x\",\"stringlist\",\"\",\"U\",";
        // Without any texts, an empty one still follows the value.
        EXPECT_EQ(Write(property), start + "0,\"\"\n");
        property.AddEnumValue("low");
        property.AddEnumValue("high");
        property.Set(1);
        const std::string record = Write(property);
        // The texts share one string, with "~" between them, and the value is the index of the
        // chosen one.
        EXPECT_EQ(record, start + "1,\"low~high\"\n");

        // Reading the same texts twice, from a template and from the object, doesn't double them.
        FbxNode* node = NewNode("Node");
        Read(node, record);
        Read(node, record);
        const FbxProperty read = node->RootProperty.Find("x");
        EXPECT_EQ(read.Get<int>(), 1);
        EXPECT_EQ(Write(read), record);
    }
    // The empty piece between the two "~" is dropped, so "c" gets index 2, the one that the value
    // names.
    const FbxProperty gap = ReadOne(R"(P: "x", "enum", "", "U",2,"a~b~~c")");
    ASSERT_EQ(gap.GetEnumCount(), 3);
    EXPECT_STREQ(gap.GetEnumValue(2), "c");
    EXPECT_EQ(gap.Get<int>(), 2);

    // An empty text set by the user has to keep its place through a save. If it were lost, index 1
    // would give "high" instead of "low".
    FbxProperty blank = NewProperty(FbxEnumDT, kUser);
    for (const char* text : {"", "low", "high"})
        blank.AddEnumValue(text);
    blank.Set(1);
    EXPECT_STREQ(ReadOne(Write(blank)).GetEnumValue(1), "low");
}

TEST_F(Fbx7PropertiesTest, ChildrenFollowTheirParentUnderTheirWholeName) {
    FbxNode* node = NewNode("Node");
    const FbxProperty parent = FbxProperty::Create(node, FbxCompoundDT, "group");
    FbxProperty::Create(parent, FbxIntDT, "x").Set(4);
    const std::string text = WriteObject(node);
    const std::string records =
        "P:\"group\",\"Compound\",\"\",\"\"\nP:\"group|x\",\"int\",\"Integer\",\"\",4\n";
    // Searched for, as the text also has the line that opens the block. The parent must stand
    // right before its child, since a reader can only put the child under a group that exists
    // already.
    EXPECT_NE(text.find(records), std::string::npos) << text;
    EXPECT_EQ(ReadOne(records, "group|x").Get<int>(), 4);

    // A path that leads nowhere is a name.
    for (const char* name : {"nowhere|x", "group|nowhere|x"}) {
        // The path is followed as far as it exists and the rest becomes one name. The first
        // property lands beside "group" and the second inside it, both called "nowhere|x".
        FbxNode* other = NewNode("Other");
        Read(other, records + "P: \"" + name + "\", \"int\", \"\", \"U\",5");
        // The lookup by whole path has to find such a property as well, though part of its path is
        // only a name.
        const FbxProperty property = other->RootProperty.FindHierarchical(name);
        EXPECT_EQ(property.Get<int>(), 5) << name;
        EXPECT_STREQ(property.GetNameAsCStr(), "nowhere|x");
    }
}

TEST_F(Fbx7PropertiesTest, IgnoresRecordsOfUnknownTypes) {
    // With no label to fall back on, an unknown type name makes no property at all.
    EXPECT_FALSE(ReadOne(R"(P: "x", "unknown", "", "",1)").IsValid());
    // The label counts first, then the type name.
    EXPECT_EQ(ReadOne(R"(P: "x", "double", "Roll", "",1)").GetPropertyDataType(), FbxRollDT);
    EXPECT_EQ(ReadOne(R"(P: "x", "double", "Never heard of", "",1)").GetPropertyDataType(), FbxDoubleDT);
}

TEST_F(Fbx7PropertiesTest, AValueEqualToTheDefaultStaysInherited) {
    FbxNode* node = NewNode("Node");
    // Gives the node a value of its own first, so that the read has something to take away.
    node->LclScaling.Set(FbxDouble3(2, 2, 2));
    Read(node, R"(P: "Lcl Scaling", "Lcl Scaling", "", "A",1,1,1)");
    EXPECT_EQ(node->LclScaling.Get(), FbxDouble3(1, 1, 1));
    // The value 1,1,1 is what the class has. The property goes back to inheriting it instead of
    // storing an equal copy.
    EXPECT_FALSE(node->LclScaling.Modified());
}

// -- Which properties are written --

TEST_F(Fbx7PropertiesTest, ObjectsLeaveOutWhatTheirTemplateSays) {
    FbxNode* node = NewNode("Node");
    FbxNode* locked = NewNode("Locked");
    // Collects the templates that WriteObject compares with, so it has to run before the first
    // call.
    mWriterImpl->BuildObjectDefinition(mScene);
    // With nothing left to write, even the empty block is missing.
    EXPECT_EQ(WriteObject(node), "");

    // A different flag is reason enough for a record, though the value is still the default.
    // Member 1 is the second bit of the group, hence "L2".
    FbxProperty(locked->LclScaling).ModifyFlag(FbxPropertyFlags::eLockedMember1, true);
    EXPECT_EQ(WriteObject(locked),
              "Properties70:{\nP:\"Lcl Scaling\",\"Lcl Scaling\",\"\",\"AL2\",1,1,1\n}\n");

    node->LclTranslation.Set(FbxDouble3(1, 2, 3));
    FbxProperty hidden = FbxProperty::Create(node, FbxIntDT, "hidden");
    hidden.Set(1);
    EXPECT_NE(WriteObject(node).find("hidden"), std::string::npos);
    // Takes out a property that was written a moment ago, so the flag alone decides.
    hidden.ModifyFlag(FbxPropertyFlags::eNotSavable, true);
    EXPECT_EQ(WriteObject(node),
              "Properties70:{\nP:\"Lcl Translation\",\"Lcl Translation\",\"\",\"A\",1,2,3\n}\n");
    // Set back to the default, the value needs no record, even though it was set by hand.
    node->LclTranslation.Set(FbxDouble3(0, 0, 0));
    EXPECT_EQ(WriteObject(node), "");
}

TEST_F(Fbx7PropertiesTest, ALockedDefaultIsWrittenWithEveryObject) {
    FbxNode* node = NewNode("Node");
    // Belongs to the class and not to this node, so the flag reaches the node by inheritance. It
    // has to be set before the templates are built.
    FbxProperty byClass = node->GetClassRootProperty().Find("Show");
    byClass.ModifyFlag(FbxPropertyFlags::eMutedMember0, true);
    mWriterImpl->BuildObjectDefinition(mScene);
    // The node has changed nothing itself, yet the muted property is written: agreeing with the
    // class isn't enough to leave it out here.
    EXPECT_EQ(WriteObject(node), "Properties70:{\nP:\"Show\",\"bool\",\"\",\"M1\",1\n}\n");
    // The property is shared by the nodes of the class, so the change is taken back.
    byClass.ModifyFlag(FbxPropertyFlags::eMutedMember0, false);
}

TEST_F(Fbx7PropertiesTest, ReferencesLeaveOutWhatTheirOriginalSays) {
    FbxNode* original = NewNode("Original");
    original->LclTranslation.Set(FbxDouble3(1, 2, 3));
    // Of the same last name, and with the value that the copy's other one will have.
    for (const char* name : {"a", "b"}) {
        const FbxProperty group = FbxProperty::Create(original, FbxCompoundDT, name);
        // Gives "a|x" the value 1 and "b|x" the value 2.
        FbxProperty::Create(group, FbxIntDT, "x").Set(*name == 'a' ? 1 : 2);
    }
    auto* copy = static_cast<FbxNode*>(original->Clone(FbxObject::eReferenceClone, mScene));
    mWriterImpl->BuildObjectDefinition(mScene);
    // The translation differs from the template but equals the original's, and for a reference it
    // is the original that counts.
    EXPECT_EQ(WriteObject(copy), "");
    copy->LclRotation.Set(FbxDouble3(4, 5, 6));
    // Now equal to the original's "a|x". A comparison that went by the last name "x" could find
    // that one and wrongly leave this out.
    copy->RootProperty.FindHierarchical("b|x").Set(1);
    EXPECT_EQ(WriteObject(copy),
              "Properties70:{\nP:\"Lcl Rotation\",\"Lcl Rotation\",\"\",\"A\",4,5,6\n"
              "P:\"b|x\",\"int\",\"Integer\",\"\",1\n}\n");
}

// -- Binary data --

TEST_F(Fbx7PropertiesTest, BlobsComeBackFromBothEncodings) {
    std::string bytes(6000, '\0');
    // Since 7 is odd, all 256 byte values occur before the pattern repeats, zero among them.
    for (std::size_t i = 0; i < bytes.size(); ++i)
        bytes[i] = static_cast<char>(i * 7);
    // No data, a single byte, and enough to need several values in ASCII.
    for (const int size : {0, 1, 6000}) {
        FbxProperty written = NewProperty(FbxBlobDT, 0);
        const FbxBlob blob(bytes.data(), size);
        written.Set(blob);
        for (const bool binary : {false, true}) {
            const std::string path = WriteFile(binary, [&](FbxWriterFbx7_Impl& writer) {
                // Writes the whole block, because ReadProperties looks for the properties inside
                // one.
                writer.WriteObjectProperties(written.GetFbxObject());
            });
            FbxNode* node = NewNode("Node");
            ReadFile(path, [&](FbxReaderFbx7_Impl& reader) { reader.ReadProperties(node); });
            const FbxProperty read = node->RootProperty.Find("x");
            ASSERT_TRUE(read.IsValid());
            EXPECT_TRUE(read.Get<FbxBlob>() == blob) << size << (binary ? " binary" : " ASCII");
        }
    }
    EXPECT_EQ(Write(NewProperty(FbxBlobDT, 0)), "P:\"x\",\"Blob\",\"\",\"\",0 {\n}\n");
}

TEST_F(Fbx7PropertiesTest, BlobsAreSplitIntoValuesThatTheEncodingTakes) {
    FbxProperty property = NewProperty(FbxBlobDT, 0);
    // Only the size matters here, so the blob is made without setting its content.
    property.Set(FbxBlob(6000));
    for (const bool binary : {false, true}) {
        const std::string path =
            WriteFile(binary, [&](FbxWriterFbx7_Impl& writer) { writer.WriteProperty(property); });
        ReadFile(path, [&](FbxReaderFbx7_Impl& reader) {
            // Goes past ReadProperties to the container, as the finished blob no longer shows how
            // it was split.
            FbxIO& io = *reader.mContainer;
            ASSERT_TRUE(io.FieldReadBegin("P") && io.FieldReadBlockBegin() &&
                        io.FieldReadBegin("BinaryData"));
            std::vector<int> sizes;
            // FieldReadR reports the size of each value through the pointer. The data itself isn't
            // needed.
            while (io.FieldReadGetRemain() > 0)
                io.FieldReadR(&sizes.emplace_back());
            // Binary takes all 6000 bytes as one value. ASCII takes 2688 at a time and leaves 6000
            // - 2 * 2688 = 624. As 2688 is a multiple of 3, a full piece becomes 3584 characters
            // of Base64 without padding.
            EXPECT_EQ(sizes, binary ? std::vector<int>{6000} : (std::vector<int>{2688, 2688, 624}));
        });
    }
}

TEST_F(Fbx7PropertiesTest, ABlobsSizeIsNotTakenOnTrust) {
    // The stated size decides how much is kept: 2 cuts the three bytes to "ab", 4 fills up with a
    // zero, and 5 joins the data of two fields. A negative size, or one far beyond the data, is an
    // error.
    const struct {
        const char* mRecord;
        // Null: refused.
        const char* mBytes;
    } cases[] = {
        {R"(P: "x", "Blob", "", "",2 { BinaryData: "YWJj" })", "ab"},
        {R"(P: "x", "Blob", "", "",4 { BinaryData: "YWJj" })", "abc\0"},
        {R"(P: "x", "Blob", "", "",5 { BinaryData: "YWJj"
            BinaryData: "ZGU=" })",
         "abcde"},
        {R"(P: "x", "Blob", "", "",-1 { BinaryData: "YWJj" })", nullptr},
        {R"(P: "x", "Blob", "", "",2000000000 { BinaryData: "YWJj" })", nullptr},
    };
    for (const auto& each : cases) {
        // The error of a refused record would otherwise count against the next one.
        mStatus.Clear();
        const FbxProperty property = ReadOne(each.mRecord);
        const auto blob = property.Get<FbxBlob>();
        EXPECT_EQ(mStatus.Error(), !each.mBytes) << each.mRecord;
        if (!each.mBytes) {
            // A refused record leaves an empty blob, not part of the data.
            EXPECT_EQ(blob.Size(), 0) << each.mRecord;
            EXPECT_STREQ(mStatus.GetErrorString(), "Error decoding binary data chunk. Cannot write data.");
        } else {
            // Compares bytes and not texts, because the filled-up blob ends in a zero that belongs
            // to it.
            EXPECT_EQ(std::memcmp(blob.Access(), each.mBytes, blob.Size()), 0) << each.mRecord;
        }
    }
}

}  // namespace
}  // namespace fbxsdk
