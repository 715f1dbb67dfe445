/*
 * Checks a container together with the template object that it creates for itself, and the reader
 * that collects what a template file extends. The container owns its template: the template goes
 * when the container is destroyed, and a clone gets one of its own. Reading a file hands the names
 * to the caller, while the template's own list changes only through its add and clear methods. XML
 * files are written to a temporary folder and read back through one helper.
 */
#include "fbxsdk/document/fbxcontainer.h"

#include <stdexcept>

#include "fbxsdk/document/fbxcontainertemplate.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "tests/support/managertest.h"
#include "tests/support/tempfolder.h"

namespace fbxsdk {
namespace {

class ContainerTest : public ManagerTest {
protected:
    // Reads a file and returns the names as plain strings. The parser fills the array with strings
    // that the caller has to delete, so each text is copied before its FbxString goes.
    std::vector<std::string> Parse(FbxContainerTemplate* containerTemplate, const std::string& path) {
        FbxArray<FbxString*> found;
        containerTemplate->ParseTemplateFile(path.c_str(), found);
        std::vector<std::string> texts;
        for (FbxString* text : found) {
            texts.push_back(text->Buffer());
            FbxDelete(text);
        }
        return texts;
    }

    // googletest makes a new fixture object for each test, so each test works with a TempFolder
    // object of its own.
    const TempFolder mFolder;
};

TEST_F(ContainerTest, ComesWithATemplate) {
    FbxContainer* container = FbxContainer::Create(mManager, "asset");
    ASSERT_NE(container->GetContainerTemplate(), nullptr);
    EXPECT_STREQ(container->GetContainerTemplate()->GetName(), "asset");
    EXPECT_STREQ(container->TemplateName.Get(), "");
    FbxProperty property = container->CreateProperty("mine", FbxDoubleDT, "label");
    EXPECT_STREQ(property.GetLabel(), "label");
    // A name that is already taken gives back the existing property, so asking twice is harmless
    // and the label "label" belongs to that one property.
    EXPECT_EQ(container->CreateProperty("mine", FbxDoubleDT, ""), property);
    // The weak pointer turns null when its object is destroyed, so the template's end can be seen
    // without touching freed memory.
    const FbxWeakPtr<FbxContainerTemplate> weak = container->GetContainerTemplate();
    container->Destroy();
    EXPECT_EQ(weak.Get(), nullptr);
}

TEST_F(ContainerTest, ReadsWhatTemplatesExtend) {
    FbxContainerTemplate* containerTemplate = FbxContainerTemplate::Create(mManager, "template");
    // Names are gathered across both templates in file order. The element in between is skipped,
    // and an extends without the attribute still counts, as an empty text.
    const std::string good =
        mFolder.Write("good.xml",
                      "<templates><template><extends template='a'/><other/><extends template='b'/>"
                      "</template><template><extends/></template></templates>");
    EXPECT_EQ(Parse(containerTemplate, good), (std::vector<std::string>{"a", "b", ""}));
    EXPECT_EQ(containerTemplate->GetExtendTemplateCount(), 0);
    // The root element has to be the list of templates. A single template at the root gives
    // nothing, although it holds a valid extends.
    EXPECT_TRUE(
        Parse(containerTemplate, mFolder.Write("root.xml", "<template><extends template='a'/></template>"))
            .empty());
    EXPECT_TRUE(Parse(containerTemplate, mFolder.Write("broken.xml", "<templates><template>")).empty());
    EXPECT_TRUE(Parse(containerTemplate, mFolder / "missing.xml").empty());
}

TEST_F(ContainerTest, NeverReadsOtherFiles) {
    const std::string secret = mFolder.Write("secret.txt", "<extends template='secret'/>");
    // The entity points to a file with an extends element of its own, so "secret" would turn up
    // among the names if the entity were expanded. The expected result is stricter: the list is
    // empty, without even the "x" that stands in the document itself.
    const std::string xml = "<!DOCTYPE templates [<!ENTITY e SYSTEM 'file://" + secret +
                            "'>]><templates><template><extends template='x'/>&e;</template></templates>";
    FbxContainerTemplate* containerTemplate = FbxContainerTemplate::Create(mManager, "template");
    EXPECT_TRUE(Parse(containerTemplate, mFolder.Write("outside.xml", xml)).empty());
}

// A save with embedded files takes them from there.
TEST_F(ContainerTest, CopiesItsTemplate) {
    FbxContainer* container = FbxContainer::Create(mManager, "asset");
    container->GetContainerTemplate()->ContainerTemplatePath.Set("asset.template");
    container->GetContainerTemplate()->AddExtendTemplatePath("base.template");
    const auto* copy = static_cast<FbxContainer*>(container->Clone(FbxObject::eDeepClone, nullptr, nullptr));
    const FbxContainerTemplate* copied = copy->GetContainerTemplate();
    // With the original template destroyed first, the checks below can succeed only if the clone
    // has its own template with its own path and list.
    container->GetContainerTemplate()->Destroy();
    EXPECT_STREQ(copied->ContainerTemplatePath.Get(), "asset.template");
    ASSERT_EQ(copied->GetExtendTemplateCount(), 1);
    EXPECT_STREQ(copied->GetExtendTemplatePathAt(0), "base.template");
}

TEST_F(ContainerTest, KeepsTheListOfExtendedTemplates) {
    FbxContainerTemplate* containerTemplate = FbxContainerTemplate::Create(mManager, "template");
    containerTemplate->AddExtendTemplatePath("one");
    EXPECT_STREQ(containerTemplate->GetExtendTemplatePathAt(0), "one");
    // An index past the end throws here, unlike FbxCollection::GetMember(), which returns null.
    EXPECT_THROW(containerTemplate->GetExtendTemplatePathAt(1), std::runtime_error);
    containerTemplate->ClearExtendTemplatePath();
    EXPECT_EQ(containerTemplate->GetExtendTemplateCount(), 0);
}

}  // namespace
}  // namespace fbxsdk
