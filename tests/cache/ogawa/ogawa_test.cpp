// Reads the archives of this folder and compares what they hold with the text beside each. A line is asked
// for again with what it names, and has to come out the same. README.md tells how the lines read.
#include <gtest/gtest.h>

#include <charconv>
#include <cmath>
#include <cstring>
#include <fstream>
#include <map>
#include <optional>
#include <sstream>

#include "cache/alembic/fbxalembicxform.h"
#include "cache/ogawa/schemas.h"
#include "tests/support/tempfolder.h"

using namespace ogawa;

namespace {

const std::string kFolder = TARNWELD_SOURCE_DIR "/tests/cache/ogawa/";
// Property indexes this list directly with a data type's pod, so its order has to be that of the
// pod constants. The texts beside the archives spell the types with these words.
constexpr const char* kTypes[] = {"bool", "u8",  "i8",  "u16", "i16",    "u32",     "i32",    "u64",
                                  "i64",  "f16", "f32", "f64", "string", "wstring", "unknown"};

// Keeps any name on one line of text: a"b with a line feed behind it becomes "a\"b\x0a". The cast
// matters where char is signed, since UTF-8 bytes from 0x80 up would otherwise be negative and
// pass for control characters.
std::string Quote(const std::string& text) {
    std::string quoted = "\"";
    for (const char c : text) {
        char escaped[8];
        std::snprintf(escaped, sizeof escaped,
                      static_cast<unsigned char>(c) < 0x20 ? "\\x%02x"
                      : c == '"' || c == '\\'              ? "\\%c"
                                                           : "%c",
                      c);
        quoted += escaped;
    }
    return quoted + '"';
}

// std::to_chars writes the shortest digits that read back as the same value of that type, so a
// float 0.1 gives 0.1 and not the digits of its double. It sets no terminator, hence the string
// made from two pointers.
template <typename Number>
std::string Text(Number number) {
    char text[64];
    return std::string(text, std::to_chars(text, text + sizeof text, number).ptr);
}

// Reads back exactly the double that Text wrote. Where the text doesn't start with a number, the
// result stays 0.
double Time(const std::string& text) {
    double time = 0;
    std::from_chars(text.data(), text.data() + text.size(), time);
    return time;
}

// Splits the half into 1 sign bit, 5 exponent bits and 10 mantissa bits. 0x3C00 has exponent 15
// and mantissa 0: 1024 times 2 to the power of 15 - 25 is 1. Exponent 0 has no hidden 1024 and
// counts as exponent 1, so 0x0001 is 2 to the power of -24.
float HalfToFloat(std::uint16_t half) {
    const int exponent = half >> 10 & 31, mantissa = half & 1023;
    const float sign = half >> 15 ? -1.0f : 1.0f;
    if (exponent == 31) return mantissa ? NAN : sign * INFINITY;
    return sign * std::ldexp(static_cast<float>(exponent ? mantissa + 1024 : mantissa),
                             (exponent ? exponent : 1) - 25);
}

// Puts a space before each value, so an empty sample adds nothing to the line. Half floats arrive
// as raw 16-bit numbers, and only the property's header tells them from true u16 values.
template <typename Value>
std::string Values(const IProperty& property, std::uint64_t sample) {
    std::string text;
    for (const Value value : property.getValues<Value>(sample)) {
        if constexpr (std::is_same_v<Value, std::uint16_t>)
            text += " " + (property.getHeader().getDataType().pod == kFloat16POD ? Text(HalfToFloat(value))
                                                                                 : Text(value));
        else if constexpr (sizeof(Value) == 1)
            text += " " + Text(static_cast<int>(value));
        else
            text += " " + Text(value);
    }
    return text;
}

std::string SampleText(const IProperty& property, std::uint64_t sample) {
    switch (property.getHeader().getDataType().pod) {
        case kBooleanPOD:
        case kUint8POD:
            return Values<std::uint8_t>(property, sample);
        case kInt8POD:
            return Values<std::int8_t>(property, sample);
        case kUint16POD:
        case kFloat16POD:
            return Values<std::uint16_t>(property, sample);
        case kInt16POD:
            return Values<std::int16_t>(property, sample);
        case kUint32POD:
            return Values<std::uint32_t>(property, sample);
        case kInt32POD:
            return Values<std::int32_t>(property, sample);
        case kUint64POD:
            return Values<std::uint64_t>(property, sample);
        case kInt64POD:
            return Values<std::int64_t>(property, sample);
        case kFloat32POD:
            return Values<float>(property, sample);
        case kFloat64POD:
            return Values<double>(property, sample);
        default: {
            std::string text;
            for (const std::string& value : property.getTexts(sample))
                text += " " + Quote(value);
            return text;
        }
    }
}

std::string MetaText(const MetaData& data) {
    return data.serialize().empty() ? "" : " meta " + Quote(data.serialize());
}

// Follows a text line by line and remembers where in the archive it stands.
class Follower {
public:
    // mObjects is the path from the top object down to the current one. Starting with the top's
    // own properties lets property lines stand before the first object line.
    explicit Follower(const IArchive& archive) : mArchive(archive), mObjects{archive.getTop()} {
        mCompounds.push_back(mObjects[0].getProperties());
    }

    // What the line should have said; the line itself where it agrees within its tolerance.
    std::string Answer(const std::string& line) {
        std::istringstream words(line);
        std::string kind;
        words >> kind;
        const ArchiveInfo info = GetArchiveInfo(mArchive);
        if (kind == "application") return "application " + Quote(info.mApplicationWriter);
        if (kind == "version") return "version " + Quote(info.mAlembicVersion);
        if (kind == "api") return "api " + std::to_string(info.mAlembicApiVersion);
        if (kind == "date") return "date " + Quote(info.mDateWritten);
        if (kind == "description") return "description " + Quote(info.mUserDescription);
        if (kind == "sampling") return Sampling(words, line);
        if (kind == "near") return Near(words);
        if (kind == "top")
            return "top children " + std::to_string(mObjects[0].getNumChildren()) + " properties " +
                   std::to_string(mObjects[0].getProperties().getNumProperties());
        if (kind == "object") return Object(words);
        if (kind == "property") return Property(words);
        if (kind == "sample") return Sample(words);
        if (kind == "matrix" || kind == "world") return MatrixAt(kind, words, line);
        // A word not handled above names a schema of the current object.
        return Schema(kind);
    }

private:
    // Keeps the sampling for the near lines that follow. The number behind "most" is taken over
    // from the line, and a cycle is written only where the line has one. An index beyond the
    // archive's samplings throws from at.
    std::string Sampling(std::istringstream& words, const std::string& line) {
        std::size_t index;
        std::string kind, most, count;
        words >> index >> kind >> most >> count;
        mSampling = GetTimeSamplings(mArchive).at(index);
        const bool single = mSampling.getStoredTimes().size() == 1;
        std::string text = "sampling " + std::to_string(index) + " " +
                           (mSampling.isAcyclic() ? "acyclic"
                            : single              ? "uniform"
                                                  : "cyclic") +
                           " most " + count;
        if (line.find(" cycle ") != std::string::npos) text += " cycle " + Text(mSampling.getTimePerCycle());
        text += " times";
        for (const double time : mSampling.getStoredTimes())
            text += " " + Text(time);
        return text;
    }

    // Each word is a time and the index expected for it. From "0.5:3" the time 0.5 is kept as
    // written and the index is worked out anew from the last sampling line and the number of
    // samples.
    std::string Near(std::istringstream& words) {
        std::uint64_t samples;
        words >> samples;
        std::string text = "near " + std::to_string(samples);
        for (std::string pair; words >> pair;) {
            const std::string time = pair.substr(0, pair.find(':'));
            text += " " + time + ":" + std::to_string(mSampling.getNearIndex(Time(time), samples));
        }
        return text;
    }

    // The depth cuts the path back to the parent, whose counter in mNext then picks the child.
    // With depths 1, 2, 1 the lines get the top's child 0, that one's child 0, and the top's child
    // 1. The lines therefore have to list objects depth first, in the archive's order.
    std::string Object(std::istringstream& words) {
        std::size_t depth;
        words >> depth;
        mObjects.resize(depth);
        mNext.resize(depth);
        const IObject object = mObjects.back().getChild(mNext.back()++);
        // Asking by name has to lead to the same child as asking by index.
        EXPECT_EQ(IObject(mObjects.back(), object.getName()).getName(), object.getName());
        mObjects.push_back(object);
        mNext.push_back(0);
        mCompounds.clear();
        mProperty.reset();
        // An object with damaged properties can still answer its own line. mCompounds then stays
        // empty, and a property line that follows gets a default compound, which Property refuses.
        try {
            mCompounds.push_back(object.getProperties());
        } catch (const Damage&) {
        }
        mNextProperty = {0};
        const MetaData& data = object.getMetaData();
        std::string title = data.get("schemaObjTitle");
        title = title.empty() ? data.get("schema") : title.substr(0, title.find(':'));
        return "object " + std::to_string(depth) + " " + Quote(object.getName()) + " " +
               (title.empty() ? "-" : title) + " children " + std::to_string(object.getNumChildren()) +
               MetaText(data);
    }

    // Walks compounds by depth as Object walks objects. A scalar or array property becomes the one
    // that sample lines ask; a compound becomes the parent of the lines one level deeper.
    std::string Property(std::istringstream& words) {
        std::size_t depth;
        words >> depth;
        mCompounds.resize(depth);
        mNextProperty.resize(depth);
        const ICompoundProperty& parent = mCompounds.back();
        if (!parent.valid()) throw Damage();
        const PropertyHeader& header = parent.getPropertyHeader(mNextProperty.back()++);
        std::string text = "property " + std::to_string(depth) + " " + Quote(header.getName());
        if (header.isCompound()) {
            const ICompoundProperty compound(parent, header.getName());
            text +=
                " compound " + std::to_string(compound.getNumProperties()) + MetaText(header.getMetaData());
            // Adding an element can move the vector's contents and leave `parent` dangling, so the
            // text is finished before.
            mCompounds.push_back(compound);
            mNextProperty.push_back(0);
            return text;
        }
        if (header.isScalar())
            mProperty = IScalarProperty(parent, header.getName());
        else
            mProperty = IArrayProperty(parent, header.getName());
        return text + (header.isScalar() ? " scalar " : " array ") + kTypes[header.getDataType().pod] + " " +
               std::to_string(header.getDataType().extent) + " samples " +
               std::to_string(mProperty->getNumSamples()) + " sampling " +
               std::to_string(header.mTimeSampling) + (mProperty->isConstant() ? " constant" : " changing") +
               MetaText(header.getMetaData());
    }

    std::string Sample(std::istringstream& words) {
        std::uint64_t index;
        words >> index;
        // Object clears mProperty, so a sample line can't read a property of the object before.
        if (!mProperty) throw Damage();
        std::string text = "sample " + std::to_string(index);
        if (mProperty->getHeader().isArray()) {
            std::string dimensions;
            for (const std::uint64_t size : mProperty->getDimensions(index))
                dimensions += (dimensions.empty() ? "" : " ") + std::to_string(size);
            text += " [" + dimensions + "]";
        }
        return text + SampleText(*mProperty, index);
    }

    // A schema gives its sampling but no index, so the index is searched by comparing times and
    // cycle. Of equal samplings the first one counts. Without a match the index is the number of
    // samplings, one past the last, which shows up as a difference in the line.
    static std::string SchemaText(const std::string& kind, const ISchemaObject& object,
                                  const TimeSampling& sampling, const std::vector<TimeSampling>& all) {
        std::size_t index = 0;
        while (index < all.size() && !(all[index].getStoredTimes() == sampling.getStoredTimes() &&
                                       all[index].getTimePerCycle() == sampling.getTimePerCycle()))
            ++index;
        return kind + " samples " + std::to_string(object.getNumSamples()) + " sampling " +
               std::to_string(index);
    }

    // Counts whole elements, not numbers: 12 floats of extent 3 are 4 normals. A missing parameter
    // reads "none", an empty scope counts as "con", and values that can't be read give "bad" in
    // place of the count while the rest of the line stays.
    static std::string ParameterText(const char* name, const ITypedGeomParam& parameter, bool expanded) {
        std::string text = std::string(" ") + name;
        if (!parameter.valid()) return text + " none";
        const std::string scope = parameter.getScope();
        text += " " + (scope.empty() ? "con" : scope) + (parameter.isIndexed() ? " indexed " : " plain ");
        const unsigned extent = parameter.getValueProperty().getHeader().getDataType().extent;
        try {
            return text + std::to_string(
                              (expanded ? parameter.getExpanded(0) : parameter.getStored(0)).size() / extent);
        } catch (const Damage&) {
            return text + "bad";
        }
    }

    // Opens the object anew through its parent and name with the class that the word asks for; a
    // word without a branch of its own is tried as a polygon mesh. Damage becomes "refused", which
    // a text can expect like any other answer.
    std::string Schema(const std::string& kind) {
        const IObject& object = mObjects.back();
        const IObject parent = object.getParent();
        const std::string& name = object.getName();
        const std::vector<TimeSampling>& all = GetTimeSamplings(mArchive);
        try {
            if (kind == "material") return IMaterial(parent, name).valid() ? kind : "";
            if (kind == "curves")
                return SchemaText(kind, ICurves(parent, name), ICurves(parent, name).getTimeSampling(), all);
            if (kind == "patch")
                return SchemaText(kind, INuPatch(parent, name), INuPatch(parent, name).getTimeSampling(),
                                  all);
            if (kind == "subd")
                return SchemaText(kind, ISubD(parent, name), ISubD(parent, name).getTimeSampling(), all);
            if (kind == "xform") {
                const IXform xform(parent, name);
                const ICompoundProperty schema(object.getProperties(), ".xform");
                std::uint64_t operations = 0;
                // The operations are counted by the extent of a scalar property or by the length
                // of an array's first sample; without the property there are none. The typed zero
                // asks for a sample by index, whereas the 0.0 for the mesh's points asks by time.
                if (const PropertyHeader* header = schema.getPropertyHeader(".ops"))
                    operations = header->isScalar()
                                     ? header->getDataType().extent
                                     : IArrayProperty(schema, ".ops").getSampleLength(std::uint64_t{0});
                return SchemaText(kind, xform, xform.getTimeSampling(), all) + " operations " +
                       std::to_string(operations);
            }
            const IPolyMesh mesh(parent, name);
            // A mesh without samples has no positions to ask for, so it counts 0 points. Normals
            // are counted after their indices are applied, texture coordinates as stored.
            return SchemaText(kind, mesh, mesh.getTimeSampling(), all) + " points " +
                   std::to_string(mesh.getNumSamples() ? mesh.getPositions().getSampleLength(0.0) : 0) +
                   ParameterText("normals", mesh.getNormals(), true) +
                   ParameterText("uvs", mesh.getUVs(), false);
        } catch (const Damage&) {
            return kind + " refused";
        }
    }

    // A matrix line checks the object's own transform and has a word about inheritance before its
    // numbers; a world line checks the final matrix and has none. Agreement gives back the line
    // itself, since its digits may differ within the tolerance.
    std::string MatrixAt(const std::string& kind, std::istringstream& words, const std::string& line) {
        std::string timeText, inherits;
        words >> timeText;
        const double time = Time(timeText);
        Matrix matrix;
        if (kind == "matrix") {
            const IXform xform(mObjects.back(), kWrapExisting);
            matrix = xform.getMatrix(time);
            words >> inherits;
            if ((inherits == "inherits") != xform.getInheritsXforms(time)) return "another inheritance";
        } else {
            matrix = FbxAlembicXFormUtils::GetFinalMatrix(mObjects.back(), time);
        }
        for (int i = 0; i < 16; ++i) {
            std::string expected;
            words >> expected;
            const double value = matrix[i / 4][i % 4];
            // The tolerance is absolute up to 1 and relative above: 1e-12 for an entry of 0.5,
            // 1e-9 for one of 1000.
            if (std::abs(value - Time(expected)) > 1e-12 * std::max(1.0, std::abs(value)))
                return "entry " + std::to_string(i) + " is " + Text(value);
        }
        return line;
    }

    IArchive mArchive;
    std::vector<IObject> mObjects;
    // For each object of the path, the index of the child that the next object line below it gets;
    // always as long as mObjects between lines.
    std::vector<std::size_t> mNext = {0};
    std::vector<ICompoundProperty> mCompounds;
    std::vector<std::size_t> mNextProperty = {0};
    std::optional<IProperty> mProperty;
    TimeSampling mSampling;
};

TEST(Ogawa, GivesWhatTheTextsSay) {
    for (const char* name : {"empty", "xforms", "times", "meshes", "schemas", "repeats", "props", "names",
                             "foreign", "refused", "deep"}) {
        SCOPED_TRACE(name);
        IFactory::CoreType type;
        const IArchive archive = IFactory::getArchive(kFolder + name + ".abc", type);
        ASSERT_TRUE(archive.valid());
        Follower follower(archive);
        std::ifstream text(kFolder + name + ".txt");
        int number = 0, wrong = 0;
        // One wrong depth or a missing line shifts all that follow, so five differences for an
        // archive are enough.
        for (std::string line; std::getline(text, line) && wrong < 5;) {
            ++number;
            const std::string answer = follower.Answer(line);
            if (answer == line) continue;
            ADD_FAILURE() << "line " << number << "\n  says " << line << "\n  but is " << answer;
            ++wrong;
        }
        // A text that can't be opened gives no lines and would otherwise pass unnoticed.
        EXPECT_GT(number, 5);
    }
}

// Sample i stands at (i + 1) / rate, so `half` is the middle between samples i and i + 1: at rate
// 24 and i = 0, 0.0625 between 1/24 and 2/24. Rounding puts the computed middle slightly to either
// side, and the earlier sample still has to win, while 1e-8 seconds more must choose the later.
// With 1000 samples the end of the range stays out of play.
TEST(Ogawa, ChoosesTheEarlierOfTwoSamplesForEveryHalfFrame) {
    for (const double rate : {24.0, 25.0, 30.0}) {
        const TimeSampling frames(1 / rate, {1 / rate});
        for (std::uint64_t i = 0; i < 500; ++i) {
            const double half = (static_cast<double>(i) + 1.5) / rate;
            ASSERT_EQ(frames.getNearIndex(half, 1000), i) << rate;
            ASSERT_EQ(frames.getNearIndex(half + 1e-8, 1000), i + 1) << rate;
        }
    }
}

// Thousands of objects may have the same thousands of times.
TEST(Ogawa, KeepsTimesOnce) {
    IFactory::CoreType type;
    const IArchive archive = IFactory::getArchive(kFolder + "schemas.abc", type);
    const IPolyMesh mesh(IObject(archive.getTop(), "body"), "mesh");
    bool isShared = false;
    // Compares addresses, not values: a copy with equal times doesn't count as shared.
    for (const TimeSampling& sampling : GetTimeSamplings(archive))
        isShared |= &sampling.getStoredTimes() == &mesh.getTimeSampling().getStoredTimes();
    EXPECT_TRUE(isShared);
}

TEST(Ogawa, RefusesDamagedFiles) {
    IFactory::CoreType type;
    // The empty name makes the path that of the folder itself, which has to be refused as well.
    for (const char* name : {"cut.abc", "loop.abc", "missing.abc", ""})
        EXPECT_FALSE(IFactory::getArchive(kFolder + name, type).valid()) << name;
    const fbxsdk::TempFolder folder;
    EXPECT_FALSE(IFactory::getArchive(folder.Write("hdf", "\x89HDF\r\n\x1A\n"), type).valid());
    EXPECT_EQ(type, IFactory::kHDF5);
    // Any byte may be wrong: the archive is refused, or all of it can be asked for.
    const std::string sound = fbxsdk::TempFolder::Read(kFolder + "schemas.abc");
    // The first 8 bytes stay whole. As 31 is 7 modulo 8, the steps fall in turn on every position
    // within an 8-byte word, and the exclusive or always changes the byte it meets.
    for (std::size_t at = 8; at < sound.size(); at += 31) {
        std::string damaged = sound;
        damaged[at] = static_cast<char>(damaged[at] ^ 0x81);
        const IArchive archive = IFactory::getArchive(folder.Write("damaged", damaged), type);
        if (!archive.valid()) continue;
        // The answers aren't compared, as a changed byte may rightly change them. A standard
        // exception is an accepted end; a crash or an endless loop is what would fail here.
        try {
            Follower follower(archive);
            std::ifstream text(kFolder + "schemas.txt");
            for (std::string line; std::getline(text, line);)
                follower.Answer(line);
        } catch (const std::exception&) {
        }
    }
}

}  // namespace
