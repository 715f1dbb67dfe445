/*
 * Checks how references to external files are turned into paths of files that exist. The manager
 * looks in the folders named by a document's URLs and in its list of named projects, and returns
 * the path through an output string. Each test first creates the files it needs in a temporary
 * folder, then registers projects or sets document URLs, and then asks for a path. The output also
 * matters on failure, because it may hold a shortened name or keep its old content.
 */
#include "fbxsdk/base/fbxxrefmanager.h"

#include <string>

#include "fbxsdk/base/fbxpathutils.h"
#include "fbxsdk/document/fbxdocumentinfo.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "tests/support/managertest.h"
#include "tests/support/tempfolder.h"

namespace fbxsdk {
namespace {

class FbxXRefManagerTest : public ManagerTest {
protected:
    // Makes an empty file with its folders and returns its path.
    std::string Touch(const std::string& name) {
        FbxPathUtils::Create(FbxPathUtils::GetFolderName((mFolder / name).c_str()));
        return mFolder.Write(name, "");
    }

    // A scene read from one place and saved at another one.
    FbxScene* SceneWithFolders() {
        // Only URLs are set; neither scene file is created. Tests must touch whatever they expect
        // to be found in the two folders.
        FbxScene* scene = NewScene("Rig");
        FbxDocumentInfo* info = FbxDocumentInfo::Create(mManager, "Info");
        scene->SetDocumentInfo(info);
        info->DocumentUrl.Set((mFolder / "saved/scene.fbx").c_str());
        info->SrcDocumentUrl.Set((mFolder / "source/scene.fbx").c_str());
        return scene;
    }

    // Folds the result flag and the path into one string. A failed search gives "none" whatever
    // the output holds, so tests of the output on failure call the manager directly.
    std::string Resolve(const std::string& url, FbxDocument* document) {
        FbxString resolved("old");
        const bool found = mXRefs.GetResolvedUrl(url.c_str(), document, resolved);
        return found ? resolved.Buffer() : "none";
    }

    TempFolder mFolder;
    FbxXRefManager mXRefs;
};

TEST_F(FbxXRefManagerTest, KeepsOneProjectForEachName) {
    EXPECT_TRUE(mXRefs.AddXRefProject("P", "/one/"));
    EXPECT_TRUE(mXRefs.AddXRefProject("Q", ".fbx", "/q"));
    // Adding a known name replaces its URL in place: the count stays 2 and Q keeps index 1. The
    // URL is cleaned up on the way in.
    EXPECT_TRUE(mXRefs.AddXRefProject("P", "/two/../three"));
    EXPECT_EQ(mXRefs.GetXRefProjectCount(), 2);
    EXPECT_STREQ(mXRefs.GetXRefProjectUrl("P"), "/three");
    EXPECT_STREQ(mXRefs.GetXRefProjectName(1), "Q");
    EXPECT_EQ(mXRefs.GetXRefProjectName(2), nullptr);
    EXPECT_EQ(mXRefs.GetXRefProjectUrl("R"), nullptr);
    EXPECT_FALSE(mXRefs.RemoveXRefProject("R"));
    EXPECT_TRUE(mXRefs.RemoveXRefProject("P"));
    // Removing P moves Q down to index 0.
    EXPECT_STREQ(mXRefs.GetXRefProjectUrl(0), "/q");
}

TEST_F(FbxXRefManagerTest, SearchesProjectsInOrder) {
    const std::string inFirst = Touch("p1/tex/a.png");
    Touch("p2/tex/a.png");
    const std::string moved = Touch("p2/b.png");
    mXRefs.AddXRefProject("P1", (mFolder / "p1").c_str());
    mXRefs.AddXRefProject("P2", (mFolder / "p2").c_str());
    FbxString resolved;
    // Both projects contain this file, and the one added first wins.
    EXPECT_TRUE(mXRefs.GetResolvedUrl("tex/a.png", resolved));
    EXPECT_STREQ(resolved, inFirst.c_str());
    EXPECT_TRUE(mXRefs.GetResolvedUrl("tex\\a.png", resolved));
    EXPECT_STREQ(resolved, inFirst.c_str());
    // No project has the folders old/place, so the bare file name is tried directly below each
    // project.
    EXPECT_TRUE(mXRefs.GetResolvedUrl("old/place/b.png", resolved));
    EXPECT_STREQ(resolved, moved.c_str());
    EXPECT_FALSE(mXRefs.GetResolvedUrl("old/place/c.png", resolved));
    // After a failed search for a relative URL the output holds the bare file name. A null URL
    // leaves the output as it was.
    EXPECT_STREQ(resolved, "c.png");
    EXPECT_FALSE(mXRefs.GetResolvedUrl(nullptr, resolved));
    EXPECT_STREQ(resolved, "c.png");
}

TEST_F(FbxXRefManagerTest, SearchesTheFoldersOfADocument) {
    FbxScene* scene = SceneWithFolders();
    // A relative URL is looked up in the folder of the source scene and in the .fbm folder named
    // after that scene.
    const std::string source = Touch("source/a.png"), media = Touch("source/scene.fbm/b.png");
    EXPECT_EQ(Resolve("a.png", scene), source);
    EXPECT_EQ(Resolve("b.png", scene), media);
    EXPECT_EQ(Resolve("c.png", scene), "none");
    EXPECT_EQ(Resolve("scene.fbm\\b.png", scene), media);
    EXPECT_EQ(Resolve("a.png", nullptr), "none");
    EXPECT_EQ(Resolve("", scene), "none");
    // A document without an embedded folder doesn't open the root of the file system to relative URLs.
    EXPECT_EQ(Resolve("etc", scene), "none");
    const std::string embedded = Touch("embedded/a.png");
    scene->GetDocumentInfo()->DocumentEmbeddedUrl.Set((mFolder / "embedded").c_str());
    // The embedded folder is searched before the source folder, which still has its own a.png.
    EXPECT_EQ(Resolve("a.png", scene), embedded);
}

TEST_F(FbxXRefManagerTest, FindsAMissingFileAtTheSamePlaceBelowAProject) {
    FbxScene* scene = SceneWithFolders();
    const std::string moved = Touch("project/tex/a.png");
    mXRefs.AddXRefProject("P", (mFolder / "project").c_str());
    // The missing file lies at tex/a.png relative to the saved scene's folder, and the same
    // relative path is then tried below the project.
    EXPECT_EQ(Resolve(mFolder / "saved/tex/a.png", scene), moved);
    EXPECT_EQ(Resolve(moved, nullptr), moved);
    FbxString resolved;
    EXPECT_FALSE(mXRefs.GetResolvedUrl("/missing/x.png", scene, resolved));
    // A failed absolute URL comes back whole, unlike a relative one, which is cut to its file
    // name.
    EXPECT_STREQ(resolved, "/missing/x.png");
}

TEST_F(FbxXRefManagerTest, MatchesFilesByPrefix) {
    // This makes a folder that fits both prefix and extension. It must be passed over, because
    // only files count as matches.
    FbxPathUtils::Create((mFolder / "source/scene.fbx").c_str());
    const std::string file = Touch("source/Scene_v2.fbx");
    Touch("source/other.fbx");
    FbxScene* scene = SceneWithFolders();
    FbxString matched;
    // Prefix and extension are compared without case, and the extension may come with or without
    // its dot.
    EXPECT_TRUE(mXRefs.GetFirstMatchingUrl("scene", ".FBX", scene, matched));
    EXPECT_STREQ(matched, file.c_str());
    EXPECT_FALSE(mXRefs.GetFirstMatchingUrl("scene", "txt", scene, matched));
    // A relative prefix needs a document or a project to start from. The absolute one below needs
    // neither, and its null extension accepts any file type.
    EXPECT_FALSE(mXRefs.GetFirstMatchingUrl("scene", nullptr, nullptr, matched));
    EXPECT_TRUE(mXRefs.GetFirstMatchingUrl((mFolder / "source/SCENE").c_str(), nullptr, nullptr, matched));
    EXPECT_STREQ(matched, file.c_str());
    mXRefs.AddXRefProject("P", mFolder.Path().c_str());
    // The folder part of the prefix is looked up below the project, and only "oth" is matched
    // against file names.
    EXPECT_TRUE(mXRefs.GetFirstMatchingUrl("source/oth", "fbx", nullptr, matched));
}

TEST_F(FbxXRefManagerTest, ReadsUrlLists) {
    FbxScene* scene = SceneWithFolders();
    const std::string file = Touch("saved/b.png");
    FbxProperty urls = FbxProperty::Create(scene, FbxStringDT, "Urls");
    // The bar separates the URLs of a list, and each one is cleaned when it is read.
    urls.Set("/a/./a.png|x/../b.png");
    EXPECT_EQ(FbxXRefManager::GetUrlCount(urls), 2);
    EXPECT_STREQ(FbxXRefManager::GetUrl(urls, 0), "/a/a.png");
    EXPECT_FALSE(FbxXRefManager::IsRelativeUrl(urls, 0));
    EXPECT_TRUE(FbxXRefManager::IsRelativeUrl(urls, 1));
    FbxObject* owner = FbxObject::Create(scene, "Owner");
    FbxProperty url = FbxProperty::Create(owner, FbxStringDT, "Url");
    url.Set("b.png");
    FbxString resolved;
    // No document is passed: it is found through the object that owns the property, and b.png then
    // turns up in the folder of the saved scene.
    EXPECT_TRUE(mXRefs.GetResolvedUrl(url, 0, resolved));
    EXPECT_STREQ(resolved, file.c_str());
}

TEST_F(FbxXRefManagerTest, MakesAProjectOfADocument) {
    FbxScene* scene = SceneWithFolders();
    EXPECT_TRUE(mXRefs.AddXRefProject(scene));
    // The project takes the scene's name and points to the source's .fbm folder, which doesn't
    // have to exist.
    EXPECT_STREQ(mXRefs.GetXRefProjectUrl("Rig"), (mFolder / "source/scene.fbm").c_str());
    // The cast picks the document overload for a null pointer. The plain scene fails because it
    // has been given no URLs.
    EXPECT_FALSE(mXRefs.AddXRefProject(static_cast<FbxDocument*>(nullptr)));
    EXPECT_FALSE(mXRefs.AddXRefProject(NewScene("Plain")));
}

}  // namespace
}  // namespace fbxsdk
