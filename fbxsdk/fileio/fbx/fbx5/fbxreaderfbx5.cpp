// The reader as the importer sees it: opening and closing files, and the frame around a read.
#include "fbxsdk/fileio/fbx/fbx5/fbxreaderfbx5.h"

#include "fbxsdk/base/fbxscopeguard.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxio.h"
#include "fbxsdk/fileio/fbx/fbx5/fbxreaderfbx5_impl.h"
#include "fbxsdk/fileio/fbxfilework.h"
#include "fbxsdk/fileio/fbximporter.h"

namespace fbxsdk {

// Only hands its arguments on; FbxReaderFbx5 makes one of these for itself in its own constructor
// and keeps it as its sections.
FbxReaderFbx5_Impl::FbxReaderFbx5_Impl(FbxManager& manager, FbxImporter& importer, FbxReaderFbx5& reader,
                                       FbxStatus& status)
    : FbxReaderFbxBase(manager, importer, reader, status) {}

FbxReaderFbx5_Impl::~FbxReaderFbx5_Impl() = default;

// -- Opening and closing --

FbxReaderFbx5::FbxReaderFbx5(FbxManager& manager, FbxImporter& importer, int pluginId, FbxStatus& status)
    : FbxReaderFbx(manager, importer, pluginId, status,
                   std::make_unique<FbxReaderFbx5_Impl>(manager, importer, *this, status)) {}

// The cast holds because the constructor above passes an FbxReaderFbx5_Impl to the base class.
// Whatever replaces mSections must be of that type too.
FbxReaderFbx5_Impl& FbxReaderFbx5::GetImpl() const {
    return static_cast<FbxReaderFbx5_Impl&>(*mSections);
}

bool FbxReaderFbx5::OpenProject(const Open& open) {
    // The container has to exist before the callback runs, since the callback is what fills it and
    // the header info. The default resolution is taken only once that has worked.
    mSections->MakeContainer(false);
    if (!open(*mSections->mOwnContainer, mSections->mImporter.GetFileHeaderInfo())) return false;
    TakeDefaultRenderResolution();
    return true;
}

// -- What the file says --

bool FbxReaderFbx5::ReadOptions(bool parseFileAsNeeded) {
    FbxReaderFbx5_Impl& impl = GetImpl();
    // An index other than -1 means that a section is open already. Its options are then read in
    // place, and only if the caller allows parsing; the section stays open for whoever opened it.
    if (impl.mContainer->ProjectGetCurrentSection() != -1) {
        if (parseFileAsNeeded) impl.ReadOptionsInMainSection();
        return parseFileAsNeeded;
    }
    int section = 0;
    if (impl.ReadOptionsInExtensionSection(section)) return true;
    if (!parseFileAsNeeded || !impl.mContainer->ProjectOpenMainSection()) return false;
    impl.SetIsBeforeVersion6WithMainSection();
    // Reached only without options in the extension section. The layout is settled while the main
    // section is open, and the section is closed again before the options are written to the
    // extension section.
    impl.ReadOptionsInMainSection();
    impl.mContainer->ProjectCloseSection();
    impl.WriteOptionsInExtensionSection(false);
    return true;
}

// -- The read --

bool FbxReaderFbx5::Read(FbxDocument* document) {
    if (!document || !document->Is<FbxScene>()) {
        mStatus.SetCode(FbxStatus::eUnknownError,
                        document ? "Document not supported" : "Invalid document handle");
        return false;
    }
    return RunFileWork(mStatus, FbxStatus::eInvalidFile, [&] {
        const FbxNumericLocale locale;
        return Read(static_cast<FbxScene&>(*document), nullptr);
    });
}

bool FbxReaderFbx5::Read(FbxScene& scene, FbxIO* container) {
    FbxReaderFbx5_Impl& impl = GetImpl();
    // Runs on each way out, failures included. Without it the reader would go on pointing to the
    // caller's container, and to objects of a scene that may be gone by the next read.
    const FbxScopeGuard restoreContainer([&] {
        impl.mContainer = impl.mOwnContainer.get();
        impl.ForgetObjects();
    });
    if (container) impl.mContainer = container;
    // Around a document inside another one the section is open already, and its layout known.
    const bool opensSection = impl.mContainer && impl.mContainer->ProjectGetCurrentSection() == -1;
    // Only a sound file takes the place of what the scene holds.
    if (!impl.OpenForRead(!container)) return false;
    if (opensSection) impl.SetIsBeforeVersion6WithMainSection();

    // The scene is emptied only now, so a file that can't be opened leaves it as it was. mScene
    // has to be set before the sections are read, because MakeNode creates its nodes in it.
    scene.Clear();
    impl.mScene = &scene;
    if (!impl.ReadSections(scene)) return false;
    impl.FixScene(scene);
    // The scene is filled and fixed by now, so a false result here doesn't mean that it is empty.
    return impl.HasReadWholeFile();
}

}  // namespace fbxsdk
