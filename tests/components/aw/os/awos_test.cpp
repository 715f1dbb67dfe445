// File names, files and temporary files of the component libraries.
#include <gtest/gtest.h>

#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/time.h>
#include <unistd.h>

#include <csignal>
#include <ctime>
#include <filesystem>
#include <memory>

#include "components/aw/os/awOSFile.h"
#include "components/aw/os/awOSFileOps.h"
#include "components/aw/os/awOSLocalFileTransport.h"
#include "components/aw/os/awOSTmpFilename.h"
#include "tests/support/tempfolder.h"

using namespace awOS;
using awString::IString;
using fbxsdk::TempFolder;
namespace fs = std::filesystem;

namespace {

// Runs the file layer on real files in temporary folders and checks both the code a call returns
// and what is then on the disk. Paths enter as UTF-8 and become wide strings, from which the tests
// make File objects or Filenames. A File knows whether it is open and refuses calls that don't fit
// that state; the free functions work by name and have codes of their own, so a copy onto itself
// gives 7 from copyTo() but 5 from fileCopy(). Tests that change the size limit or the temporary
// folder of the process put it back, while a registered transport stays.
IString Wide(const std::string& text) {
    return IString(text.c_str(), awString::kEncodingUTF8);
}
// Copies the bytes while the string still lives: asUTF8() lends a pointer into it, and callers
// often pass a temporary.
std::string Narrow(const IString& text) {
    return text.asUTF8();
}
File At(const std::string& path) {
    return File(Wide(path));
}
Filename Named(const std::string& path) {
    return Filename(Wide(path));
}

// ".." takes away the part before it. At the root it vanishes; in a relative path with nothing
// left to take it stays in front, so x/../../y loses x to the first and keeps the second: ../y. A
// "." is kept in a/./b but dropped before "..", where it doesn't count as a part: a/./../b gives
// b.
TEST(AwFilename, HoldsOneFormOfAPath) {
    const struct {
        const wchar_t *path, *held;
        // Used by the cases that name no separator. With a backslash instead, slashes are ordinary
        // characters, which is why a\\b//c keeps both of its own.
        wchar_t separator = L'/';
    } cases[] = {
        {L"a//b///", L"a/b"},
        {L"///", L"/"},
        {L"a/b/../c", L"a/c"},
        {L"/a/../b", L"/b"},
        {L"a/../b", L"b"},
        {L"x/../../y", L"../y"},
        {L"../../x", L"../../x"},
        {L"./../x", L"../x"},
        {L"a/./../b", L"b"},
        {L"/../x", L"/x"},
        {L"/a/../../b", L"/b"},
        {L"a/./b", L"a/./b"},
        {L"a\\\\b//c", L"a\\b//c", L'\\'},
        {L"a\\b\\..\\c\\", L"a\\c", L'\\'},
    };
    for (const auto& test : cases)
        EXPECT_STREQ(Filename(test.path, test.separator).name().asWChar(), test.held) << Narrow(test.path);
    // The slashes at the seam become one, and empty parts add none.
    EXPECT_STREQ(Filename::join(L"a/", L"/b").asWChar(), L"a/b");
    EXPECT_STREQ(Filename::join(L"", L"b", L"", L"d").asWChar(), L"b/d");
}

// The suffix starts after the last dot, so x.tar.gz has the trunk x.tar, and .profile has an empty
// trunk. The folder of /a is the root itself, not an empty name.
TEST(AwFilename, SplitsIntoItsParts) {
    const struct {
        const wchar_t *path, *folder, *base, *trunk, *suffix;
    } cases[] = {
        {L"/usr/lib/x.tar.gz", L"/usr/lib", L"x.tar.gz", L"x.tar", L"gz"},
        {L"/", L"/", L"", L"", L""},
        {L"/a", L"/", L"a", L"a", L""},
        {L".profile", L"", L".profile", L"", L"profile"},
        {L".", L"", L".", L"", L""},
        {L"a.", L"", L"a.", L"a", L""},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(Narrow(test.path));
        const Filename name(test.path);
        EXPECT_STREQ(name.dirname().asWChar(), test.folder);
        EXPECT_STREQ(name.basename().asWChar(), test.base);
        EXPECT_STREQ(name.baseTrunk().asWChar(), test.trunk);
        EXPECT_STREQ(name.baseSuffix().asWChar(), test.suffix);
    }
    Filename changed(L"/a/b"), windows(L"c:\\d", L'\\');
    // Has the parts of /a/b worked out before the assignment. If they outlived it, basename()
    // would still give b.
    changed.split();
    changed = windows;
    EXPECT_STREQ(changed.basename().asWChar(), L"d");
    // Unlike the assignment above, construction from another Filename doesn't take over its
    // separator: the backslash no longer splits, and the whole name is the base.
    EXPECT_STREQ(Filename(windows).basename().asWChar(), L"c:\\d");
}

// What counts is the name without its last suffix, in either case: con.txt gives con and is
// reserved, NUL.dat.txt gives NUL.dat and isn't, and .con gives nothing.
TEST(AwFilename, KnowsNamesOfDevices) {
    for (const wchar_t* name : {L"con.txt", L"Com1.log", L"lpt9", L"aux"})
        EXPECT_TRUE(isWindowsReservedDeviceName(name));
    for (const wchar_t* name : {L"COM0", L"CONX", L".con", L"NUL.dat.txt"})
        EXPECT_FALSE(isWindowsReservedDeviceName(name));
}

TEST(AwFile, GuardsWhatIsOpen) {
    const TempFolder folder;
    File file = At(folder.Write("a", "0123456789"));
    // Refused without a mode, and still closed afterwards, or the next open would give 9.
    EXPECT_EQ(file.open(0).code, 4);
    ASSERT_EQ(file.open(kRead).code, 0);
    // An open file refuses to be opened again, deleted or made a folder, and the reads below show
    // that it stays usable.
    for (const int code : {file.open(kRead).code, file.deleteSelf(0).code, file.makeDirectory().code})
        EXPECT_EQ(code, 9);
    char bytes[8];
    unsigned count = 0;
    // Ten bytes read by eight: the second read brings the last 2 and still returns 3, so count has
    // to be looked at even when the code isn't 0.
    EXPECT_EQ(file.read(bytes, 8, &count).code, 0);
    EXPECT_EQ(file.read(bytes, 8, &count).code, 3);
    EXPECT_EQ(count, 2u);
    EXPECT_EQ(file.close().code, 0);
    EXPECT_EQ(file.close().code, 8);
    IStrings entries;
    EXPECT_EQ(file.readDir(entries, false).code, 10);
    // A folder can be opened for reading, but not read.
    File itself = At(folder.Path());
    ASSERT_EQ(itself.open(kRead).code, 0);
    EXPECT_EQ(itself.read(bytes, 8, nullptr).code, 4);
}

// One file under four names. The links show that comparing paths isn't enough; opening the target
// for writing would empty the source before a byte was read.
TEST(AwFile, CopiesNothingOntoItself) {
    const TempFolder folder;
    const std::string path = folder.Write("a", "content"), other = folder.Write("b", "kept");
    fs::create_symlink(path, folder / "link");
    fs::create_hard_link(path, folder / "twin");
    for (const std::string& same : {path, folder.Path() + "/./a", folder / "link", folder / "twin"}) {
        File from = At(path), to = At(same);
        EXPECT_EQ(from.copyTo(to).code, 7) << same;
    }
    EXPECT_EQ(TempFolder::Read(path), "content");
    File missing = At(folder / "missing"), existing = At(other);
    // A missing source has to be noticed before the target is opened, or the existing file would
    // be emptied.
    EXPECT_EQ(missing.copyTo(existing).code, 18);
    EXPECT_EQ(TempFolder::Read(other), "kept");
    EXPECT_EQ(missing.moveTo(existing).code, 18);
}

TEST(AwFile, TellsWhenTheLastBytesAreLost) {
    const TempFolder folder;
    File from = At(folder.Write("a", std::string(6000, 'a'))), to = At(folder / "b");
    // The limit makes the last block fail, which lies in a buffer until the file is closed.
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    // Crossing the limit raises SIGXFSZ, which by default ends the process. Ignored, it lets the
    // write fail with an error instead.
    const auto handler = std::signal(SIGXFSZ, SIG_IGN);
    // Lowers the soft limit alone. With the hard one kept, an ordinary process may raise it again
    // afterwards.
    const rlimit small = {5000, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &small);
    const int copied = from.copyTo(to).code;
    const int byName = fileCopy(Named(folder / "a"), Named(folder / "c"), true).code;
    setrlimit(RLIMIT_FSIZE, &before);
    std::signal(SIGXFSZ, handler);
    // Compared once limit and handler are back, so that a failed check can report under normal
    // conditions.
    EXPECT_EQ(copied, 4);
    EXPECT_EQ(byName, 1);
    // The copy by name takes its incomplete target away again.
    EXPECT_FALSE(fs::exists(folder / "c"));
}

TEST(AwFile, CopiesAndDeletesFoldersWithTheirContent) {
    const TempFolder folder;
    File deep = At(folder.Path() + "/from//sub/");
    ASSERT_EQ(deep.makeDirectoryAll().code, 0);
    folder.Write("from/sub/a", "content");
    const std::string outside = folder.Write("outside", "kept");
    fs::create_directory(folder / "elsewhere");
    folder.Write("elsewhere/b", "kept");
    fs::create_directory_symlink(folder / "elsewhere", folder / "from/link");

    // "inside" lies below its own source, so a copy would keep finding what it had just made; it
    // is refused with 7.
    File from = At(folder / "from"), inside = At(folder / "from/sub/to"), to = At(folder / "to");
    EXPECT_EQ(from.copyTo(inside).code, 7);
    EXPECT_EQ(from.copyTo(to).code, 0);
    EXPECT_EQ(TempFolder::Read(folder / "to/sub/a"), "content");
    EXPECT_EQ(TempFolder::Read(folder / "to/link/b"), "kept");
    // A link to the folder above ends the copy there.
    fs::create_directory_symlink(folder / "from", folder / "from/sub/up");
    File again = At(folder / "again");
    // "up" leads back to "from", so following it would have no end. The copy returns 7 but isn't
    // undone: what it had copied stays.
    EXPECT_EQ(from.copyTo(again).code, 7);
    EXPECT_EQ(TempFolder::Read(folder / "again/sub/a"), "content");

    // With a slash at its end the system takes the path for the folder behind the link. Still just
    // the link may go, which the last check on elsewhere/b confirms.
    File link = At(folder / "from/link/");
    EXPECT_EQ(link.deleteSelf(0).code, 0);
    EXPECT_FALSE(fs::exists(folder / "from/link"));
    fs::create_directory_symlink(folder / "elsewhere", folder / "from/link");
    // kFolderAlone refuses a folder with content by 13; without it the content goes too. Links
    // have to be removed, not followed: one leads outside and another back up to "from".
    EXPECT_EQ(from.deleteSelf(kFolderAlone).code, 13);
    EXPECT_EQ(from.deleteSelf(0).code, 0);
    EXPECT_FALSE(fs::exists(folder / "from"));
    EXPECT_EQ(TempFolder::Read(folder / "elsewhere/b"), "kept");
}

TEST(AwFile, FindsItsTransportByName) {
    // The prefix is taken off in lower case alone; "File:" remains part of the name.
    EXPECT_EQ(Narrow(At("file:///x").getFullName()), "/x");
    EXPECT_EQ(Narrow(At("File:///x").getFullName()), "File:///x");
    struct MemoryFactory : LocalFileTransportFactory {
        // Null means that this factory doesn't know the name, and the search goes on: other:x ends
        // as a local file. The fixed name "found" shows that this factory answered.
        FileTransport* create(const IString& name) override {
            return name.find(L"memory:") == 0 ? LocalFileTransportFactory::create(L"found") : nullptr;
        }
    };
    // Registered by address and not taken out again, so the object must outlive the test.
    static MemoryFactory factory;
    FileFactory::getFileFactory().registerTransport(&factory);
    EXPECT_EQ(Narrow(At("memory:x").getFullName()), "found");
    EXPECT_EQ(Narrow(At("other:x").getFullName()), "other:x");
}

TEST(AwFileOps, RefuseWithACodeForEachReason) {
    const TempFolder folder;
    const Filename a = Named(folder.Write("a", "a")), b = Named(folder.Write("b", "b"));
    const Filename directory = Named(folder.Path()), missing = Named(folder / "m\xC3\xA9");
    // 3 is a target that exists and may not be replaced, 5 the same file twice, 4 a target that is
    // a folder, 2 a missing source and 1 a copy that failed, here because the source is a folder.
    // b keeps its content through all five.
    EXPECT_EQ(fileCopy(a, b, false).code, 3);
    EXPECT_EQ(fileCopy(a, a, true).code, 5);
    EXPECT_EQ(fileCopy(a, directory, true).code, 4);
    EXPECT_EQ(fileCopy(missing, b, true).code, 2);
    EXPECT_EQ(fileCopy(directory, b, true).code, 1);
    EXPECT_EQ(TempFolder::Read(folder / "b"), "b");
    EXPECT_EQ(fileRename(missing, b).code, 6);
    // Unlike fileCopy(), renaming has no switch for overwriting: b is replaced.
    EXPECT_EQ(fileRename(a, b).code, 0);
    EXPECT_EQ(TempFolder::Read(folder / "b"), "a");
    // b is a plain file and the answer is still true, so true doesn't tell a folder from a file.
    EXPECT_TRUE(awOS_DoesDirectoryExist((folder / "b").c_str()));
    char bytes[4];
    // All or nothing: asked for 4 bytes of a file that holds 1, it gives -1, not the 1 it could
    // read.
    EXPECT_EQ(awOS_ReadHeaderFromFile((folder / "b").c_str(), bytes, 4), -1);
    EXPECT_EQ(awOS_ReadHeaderFromFile((folder / "b").c_str(), bytes, 1), 1);
}

// Whatever the locale is: a program has that of C until it asks for another.
TEST(AwFileOps, FindNarrowNamesWithAccents) {
    const TempFolder folder;
    const std::string accent = folder.Write("m\xC3\xA9", "a"), copy = folder / "\xC3\xBC";
    EXPECT_TRUE(awOS_DoesFileExist(accent.c_str()));
    EXPECT_TRUE(awOS_CopyFileTo(accent.c_str(), copy.c_str()));
    EXPECT_EQ(TempFolder::Read(copy), "a");
    EXPECT_EQ(fileDelete(accent.c_str()).code, 0);
    setTempDirectory(Wide(copy));
    char* temporary = awOS_GetTemporaryDirectory();
    EXPECT_EQ(temporary, copy);
    // The caller owns the returned text, and it has to go back by free().
    std::free(temporary);
    setTempDirectory(L"");
}

TEST(AwTmpFilename, MakesNewFilesBesideTheOneNamed) {
    const TempFolder folder;
    File file = At(folder / "cache.mc");
    EXPECT_EQ(file.openTemp(0).code, 4);
    EXPECT_TRUE(fs::is_empty(folder.Path()));
    ASSERT_EQ(file.openTemp(kWrite).code, 0);
    // openTemp() gives the File a new name: the old one with more characters behind it, so the new
    // file lies in the same folder.
    EXPECT_TRUE(Narrow(file.getFullName()).starts_with(folder / "cache.mcmc"));
    EXPECT_TRUE(fs::exists(Narrow(file.getFullName())));
    File directory = At(folder / "x");
    ASSERT_EQ(directory.makeTempDirectory().code, 0);
    EXPECT_TRUE(directory.isDirectory());
    EXPECT_EQ(Narrow(directory.getNameTitle()), folder.Path() + "/");

    setTempDirectory(Wide(folder.Path()));
    const std::string name = Narrow(createTmpFilename(L"mc").name());
    // The number of the process in the name keeps two programs that share the folder apart; the
    // next call shows that names differ within one process too.
    EXPECT_TRUE(name.starts_with(folder / ("ASTMP." + std::to_string(getpid()))) && name.ends_with(".mc"))
        << name;
    EXPECT_NE(name, Narrow(createTmpFilename(L"mc").name()));
    setTempDirectory(L"");
}

TEST(AwTmpFilename, CleansUpOnlyItsOwnOldFiles) {
    const TempFolder folder;
    // Sets both times back by so many days. It has to run after the writing, which renews them,
    // and lutimes() changes a link itself, not the file it points to, as trap.aw~ needs.
    const auto age = [&](const std::string& name, int days) {
        const timeval times[2] = {{std::time(nullptr) - days * 86400, 0},
                                  {std::time(nullptr) - days * 86400, 0}};
        lutimes((folder / name).c_str(), times);
    };
    for (const char* name : {"awtabc.awtemp", "awtemporaryfi.1", "x.aw~", "awcabctmp7", "awcabctmp7.awx"})
        folder.Write(name, ""), age(name, 8);
    for (const char* name : {"awtabc.txt", "awcabctmpx", "mine.txt"})
        folder.Write(name, ""), age(name, 8);
    // Six days are too young and eight are old enough, so the limit lies between them.
    folder.Write("young.aw~", ""), age("young.aw~", 6);
    fs::create_symlink(folder / "mine.txt", folder / "trap.aw~"), age("trap.aw~", 8);
    EXPECT_EQ(cleanupTempDirectory(Wide(folder.Path())), 5);
    // Left are the three names that don't fit, the young file and the link: 3 + 1 + 1 = 5.
    EXPECT_EQ(std::distance(fs::directory_iterator(folder.Path()), {}), 5);
    EXPECT_EQ(cleanupTempDirectory(L""), 0);
}

}  // namespace
