// Files whose objects are linked as in no scene: whatever comes in has to go out again, and to end.
#include <random>

#include "fbxsdk/document/fbxthumbnail.h"
#include "tests/fbxsdk/fileio/fbx/fbx7/fbx7filetest.h"

namespace fbxsdk {
namespace {

// Makes FBX 7 text from a random engine or by repetition and sends it through import and, for the
// random files, through export and a second import. MakeObjects and MakeLinks draw from kTypes and
// kProperties through Pick, so the seed given to mRandom beforehand decides what they write. The
// first eleven rows of kTypes are drawn more often than the rest, so their order matters. The last
// two tests use fixed records and expect the import to stop with an out-of-memory status.
constexpr const char* kTypes[][2] = {
    {"Model", "Null"},
    {"Model", "Camera"},
    {"NodeAttribute", "Null"},
    {"NodeAttribute", "Camera"},
    {"NodeAttribute", "LimbNode"},
    {"NodeAttribute", "CameraSwitcher"},
    {"NodeAttribute", "CameraStereo"},
    {"AnimationStack", ""},
    {"AnimationLayer", ""},
    {"AnimationCurveNode", ""},
    {"AnimationCurve", ""},
    {"Document", ""},
    {"Collection", "SelectionSet"},
    {"CollectionExclusive", "DisplayLayer"},
    {"SceneReference", ""},
    {"Audio", ""},
    {"AudioLayer", ""},
    {"GlobalSettings", ""},
    {"Material", ""},
    {"Texture", ""},
    {"LayeredTexture", ""},
    {"ProceduralTexture", ""},
    {"Video", "Clip"},
    {"Thumbnail", ""},
    {"Implementation", ""},
    {"BindingTable", ""},
    {"BindingOperator", ""},
    // A file can name any class.
    {"Thing", "FbxScene"},
    {"Thing", "FbxLibrary"},
    {"Thing", "FbxGlobalSettings"},
    {"Thing", "FbxAnimEvalClassic"},
    {"Thing", "FbxPose"},
    {"Thing", "FbxContainer"},
    {"Thing", "FbxDocumentInfo"},
};
constexpr const char* kProperties[] = {
    "Lcl Translation", "Visibility",   "LookAtProperty",   "UpVectorProperty", "d|X",
    "Weight",          "SourceObject", "InterestPosition", "Camera Index",     "LeftCamera",
    "Color",           "BlendMode",    "Unknown",          "DiffuseColor",     "DescAbsoluteURL",
};

class Fbx7HostileTest : public Fbx7FileTest {
protected:
    // A remainder gives the same number for a seed with every standard library, which a standard
    // distribution does not promise. The bound must be above zero.
    int Pick(int below) { return static_cast<int>(mRandom() % static_cast<unsigned>(below)); }
    template <class T, std::size_t N>
    const T& PickFrom(const T (&values)[N]) {
        return values[Pick(N)];
    }

    // Some objects with the ids from 1 on, most of them nodes, attributes and animation.
    std::string MakeObjects(int count) {
        std::string definitions, objects;
        for (const auto& type : kTypes)
            definitions += std::string("ObjectType: \"") + type[0] + "\" {\n}\n";
        for (int id = 1; id <= count; ++id) {
            // Two times in three the type comes from the first eleven rows, Model to
            // AnimationCurve, otherwise from the whole table. A row added among them moves
            // AnimationCurve out of the favoured part unless the 11 grows too.
            const auto& type = Pick(3) ? kTypes[Pick(11)] : PickFrom(kTypes);
            objects += std::string(type[0]) + ": " + std::to_string(id) + ", \"Any::Name" +
                       std::to_string(Pick(4)) + "\", \"" + type[1] + "\"";
            // One object in five also gives an id from 0 to count, which can be its own or that of
            // an object further down.
            if (Pick(5) == 0) objects += ", \"Doc\", " + std::to_string(Pick(count + 1));
            objects += " {\n}\n";
        }
        return "Definitions: {\n" + definitions + "}\nObjects: {\n" + objects + "}\n";
    }
    std::string MakeLinks(int count, int objectCount) {
        constexpr const char* kKinds[] = {"OO", "OO", "OO", "OP", "PO", "PP", "EP", "OD"};
        std::string links;
        for (int i = 0; i < count; ++i) {
            const std::string kind = PickFrom(kKinds);
            links += "C: \"" + kind + "\"";
            for (const char end : kind) {
                // Each letter but E adds an id, and each P a property after it: "OP" can become
                // 3,7,"Visibility" and "EP" just 5,"Weight". Ids start at 0, the root node, and
                // nothing keeps an object from being linked to itself, in a circle or twice.
                if (end != 'E') links += "," + std::to_string(Pick(objectCount + 1));
                if (end == 'P') links += std::string(",\"") + PickFrom(kProperties) + "\"";
            }
            links += "\n";
        }
        return "Connections: {\n" + links + "}\n";
    }

    std::mt19937 mRandom;
};

TEST_F(Fbx7HostileTest, SurvivesAnyLinks) {
    for (unsigned seed = 1; seed <= 40; ++seed) {
        SCOPED_TRACE(seed);
        mRandom.seed(seed);
        // This gives 3 to 22 objects and four times as many links, so most objects have several.
        const int count = 3 + Pick(20);
        const std::string records = MakeObjects(count) + MakeLinks(4 * count, count) +
                                    "Takes: {\nTake: \"Name1\" {\nLocalTime: 0,46186158000\n}\n}\n";
        FbxScene* scene = NewScene();
        const Result first = ImportText(scene, 7400 + 300 * Pick(2), records);
        // The import may refuse the links as malformed but may fail in no other way. The export
        // below has to succeed even then, with whatever the scene holds.
        EXPECT_TRUE(first || first.mCode == FbxStatus::eMalformedScene) << first;
        const std::string path = mFolder / "again.fbx";
        EXPECT_TRUE(Export(scene, path, Pick(2) ? kBinaryFbx : kAsciiFbx, Pick(2) ? "" : "FBX201100"));
        EXPECT_TRUE(Import(scene, path));
        scene->Destroy();
    }
}

// Small records that each take a thousand times their size.
TEST_F(Fbx7HostileTest, PicturesWithoutBytesCannotFillTheMemory) {
    std::string records = "Objects: {\n";
    for (int id = 1; id <= 400; ++id)
        records += "Thumbnail: " + std::to_string(id) +
                   ", \"Thumbnail::\", \"\" {\nProperties70: {\n"
                   "P: \"CustomHeight\", \"int\", \"Integer\", \"\",500\n"
                   "P: \"CustomWidth\", \"int\", \"Integer\", \"\",500\n}\nFormat: 1\nSize: -1\n}\n";
    const Result result = ImportText(mScene, 7400, records + "}\n");
    EXPECT_FALSE(result);
    EXPECT_EQ(result.mCode, FbxStatus::eInsufficientMemory) << result;
    std::int64_t size = 0;
    for (const FbxThumbnail* thumbnail : mScene->GetSrcObjects<FbxThumbnail>())
        size += thumbnail->GetSizeInBytes();
    // Even at three bytes a pixel, 400 pictures of 500 by 500 would take 300 million bytes, about
    // twice the upper bound. The lower bound shows that pictures are still made until the limit is
    // near.
    EXPECT_GT(size, 100 << 20);
    EXPECT_LT(size, 150 << 20);
}

TEST_F(Fbx7HostileTest, TextsOfTemplatesCannotFillTheMemory) {
    std::string items;
    for (int i = 0; i < 20'000; ++i)
        items += "~" + std::to_string(i);
    // Each text stands once in the file, but a copy for each of the 2000 models would take 400
    // million characters for the first and about 218 million for the list of the enum. Both leave
    // their last quote open; it is added below.
    for (const std::string& property : {"\"Text\", \"KString\", \"\", \"U\",\"" + std::string(200'000, 'x'),
                                        "\"Enum\", \"Enum\", \"\", \"U\",1,\"" + items}) {
        std::string records =
            "Definitions: {\nObjectType: \"Model\" {\nPropertyTemplate: \"FbxNode\" {\nProperties70: {\nP: " +
            property + "\"\n}\n}\n}\n}\nObjects: {\n";
        for (int id = 1; id <= 2000; ++id)
            records += "Model: " + std::to_string(id) + ", \"Model::\", \"\" {\n}\n";
        const Result result = ImportText(mScene, 7400, records + "}\n");
        EXPECT_FALSE(result);
        EXPECT_EQ(result.mCode, FbxStatus::eInsufficientMemory) << result;
    }
}

}  // namespace
}  // namespace fbxsdk
