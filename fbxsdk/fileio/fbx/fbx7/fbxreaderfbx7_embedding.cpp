// The "Embedding" section, which carries files with the properties that refer to them. The writer's side is
// fbxwriterfbx7_embedding.cpp.
#include "fbxsdk/base/fbxpathutils.h"
#include "fbxsdk/base/fbxxrefmanager.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxreaderfbx7_impl.h"
#include "fbxsdk/fileio/fbx/fbxbinarydata.h"
#include "fbxsdk/objects/fbxdatatypes.h"

namespace fbxsdk {

namespace {

// Where the file of that name goes; empty when that isn't a place inside the folder.
FbxString FindTarget(const FbxString& folder, const FbxString& name) {
    if (name.IsEmpty() || !FbxPathUtils::IsRelative(name)) return FbxString();
    const FbxString inside = FbxPathUtils::Resolve(folder) + "/";
    const FbxString target = FbxPathUtils::Resolve(FbxPathUtils::Bind(folder, name));
    return target.GetLen() > inside.GetLen() && target.Left(inside.GetLen()) == inside ? target : FbxString();
}

}  // namespace

bool FbxReaderFbx7_Impl::ReadEmbeddedFiles() {
    if (!GetOption("ExtractEmbeddedData", true)) return true;
    // What went wrong before has nothing to do with this section.
    const FbxStatus before = mStatus;
    mStatus.Clear();
    InBlock(*mContainer, "Embedding", [&] {
        FbxString mediaFolder;
        while (!mStatus.Error() && InRecord(*mContainer, "File", [&] {
            if (mediaFolder.IsEmpty()) mediaFolder = GetMediaFolder(true);
            if (!mediaFolder.IsEmpty()) {
                InBlock(*mContainer, [&] { ReadEmbeddedFile(mediaFolder); });
                return;
            }
            mStatus.SetCode(FbxStatus::eUnknownError,
                            "Unable to create .fbm folder to extract embedded files");
        })) {
        }
    });
    if (mStatus.Error()) return false;
    mStatus = before;
    return true;
}

void FbxReaderFbx7_Impl::ReadEmbeddedFile(const FbxString& mediaFolder) {
    const FbxString name = mContainer->FieldReadS("Filename", "");
    const FbxString target = FindTarget(mediaFolder, name);
    // A property that led out of the folder would have the next export embed what is there.
    if (target.IsEmpty()) return;
    InRecord(*mContainer, "Content", [&] {
        FbxBinaryFileTarget file(target);
        // One that is cut short isn't put in place, and the rest of the document is read all the same.
        if (ReadBinaryData(file)) file.Finish();
    });
    InBlock(*mContainer, "Consumers", [&] { ReadAndAdjustEmbeddedConsumers(name); });
}

void FbxReaderFbx7_Impl::ReadAndAdjustEmbeddedConsumers(const FbxString& name) {
    InRecords(*mContainer, "Consumer", [&] {
        const FbxObject* object = FindObject(mContainer->FieldReadLL());
        const FbxString propertyName = mContainer->FieldReadS();
        const int index = mContainer->FieldReadI();
        if (!object) return;
        FbxProperty property = object->RootProperty.FindHierarchical(propertyName);
        const bool hasUrl = property.IsValid() && property.GetPropertyDataType().GetType() == eFbxString &&
                            index >= 0 && index < FbxXRefManager::GetUrlCount(property);
        if (hasUrl && FbxXRefManager::GetUrl(property, index) != name)
            property.Set(ReplaceStringToken(property.Get<FbxString>(), index, name));
    });
}

FbxString FbxReaderFbx7_Impl::ReplaceStringToken(const FbxString& text, int index,
                                                 const FbxString& replacement) {
    FbxString result;
    for (int i = 0, count = text.GetTokenCount("|"); i < count; ++i) {
        if (i > 0) result += "|";
        result += i == index ? replacement : text.GetToken(i, "|");
    }
    return result;
}

}  // namespace fbxsdk
