// An export over an existing file leaves the whole old file or the whole new one, whatever ends it.
#include <sched.h>
#include <sys/mount.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <csignal>
#include <filesystem>
#include <fstream>
#include <random>
#include <thread>

#include "tests/interface/scenetest.h"
#include "tests/support/recorddump.h"
#include "tests/support/tempfolder.h"

namespace {

using fbxsdk::RecordDump;
using fbxsdk::TempFolder;

// Runs the work in a process of its own, which may be ended without harm.
template <class Work>
pid_t Fork(Work work) {
    const pid_t child = fork();
    if (child == 0) _exit(work());
    return child;
}

// The status with which the process ended.
int WaitFor(pid_t child) {
    int status = 0;
    EXPECT_EQ(waitpid(child, &status, 0), child);
    return status;
}

class SafeSaveTest : public SceneTest {
protected:
    void SetUp() override {
        SceneTest::SetUp();
        ASSERT_TRUE(ExportToFile(mPath.c_str(), true, 13));
        mOld = TempFolder::Read(mPath);
        // The new file is larger than the buffers on its way to the disk.
        ASSERT_TRUE(AddAnimationStack("Walk"));
        for (int node = 0; node < 3; ++node) {
            ASSERT_TRUE(AddChildNode("Joint", true));
            for (int key = 0; key < 100; ++key)
                ASSERT_TRUE(AddRotationKeyToSelectedNode(0, key / 30.0, 0.0f, 0.0f, key * 0.001f, 1.0f));
        }
    }

    bool Export() const { return ExportToFile(mPath.c_str(), true, 13); }
    // For a process whose export must fail: 0 when it did so as it should.
    int ExitOfFailedExport() const { return !Export() && LastError() == "Exporting failed" ? 0 : 1; }

    TempFolder mFolder;
    std::string mPath = mFolder / "rig.fbx";
    std::string mOld;
};

TEST_F(SafeSaveTest, SurvivesTheEndOfTheProcess) {
    const auto exportVariant = [this](int number) {
        return SetCurrentAnimationStackStopFrame(10 + number % 2) && Export();
    };
    std::string variants[2];
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < 2; ++i) {
        ASSERT_TRUE(exportVariant(i));
        variants[i] = RecordDump::File(mPath);
    }
    const std::chrono::duration<double> exportTime = (std::chrono::steady_clock::now() - start) / 2;
    ASSERT_NE(variants[0], variants[1]);

    std::minstd_rand random(7);
    for (int round = 0; round < 200; ++round) {
        int channel[2];
        ASSERT_EQ(pipe(channel), 0);
        const pid_t child = Fork([&] {
            if (write(channel[1], "", 1) != 1 || !exportVariant(round)) return 1;
            return pause();
        });
        char started;
        ASSERT_EQ(read(channel[0], &started, 1), 1);
        std::this_thread::sleep_for(exportTime * (double(random()) / random.max()));
        kill(child, SIGKILL);
        EXPECT_TRUE(WIFSIGNALED(WaitFor(child)));
        close(channel[0]);
        close(channel[1]);
        const std::string found = RecordDump::File(mPath);
        EXPECT_TRUE(found == variants[0] || found == variants[1]) << round << ": " << found;
    }
}

TEST_F(SafeSaveTest, SurvivesALimitOfFileSizes) {
    for (const rlim_t limit : {0, 1, 5000, 20000}) {
        const int status = WaitFor(Fork([this, limit] {
            std::signal(SIGXFSZ, SIG_IGN);
            const rlimit sizes{limit, limit};
            return setrlimit(RLIMIT_FSIZE, &sizes) == 0 ? ExitOfFailedExport() : 2;
        }));
        EXPECT_EQ(status, 0) << limit;
        EXPECT_EQ(TempFolder::Read(mPath), mOld) << limit;
    }
    // Nothing half written stays behind.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(mFolder.Path()), {}), 1);
}

// Lets this process mount for itself alone. An ordinary user may do so as the root of a namespace of its own.
bool MayMount() {
    if (unshare(CLONE_NEWNS) == 0) return true;
    const uid_t user = getuid();
    const gid_t group = getgid();
    if (unshare(CLONE_NEWUSER | CLONE_NEWNS) != 0) return false;
    std::ofstream("/proc/self/setgroups") << "deny";
    std::ofstream("/proc/self/uid_map") << "0 " << user << " 1";
    std::ofstream("/proc/self/gid_map") << "0 " << group << " 1";
    return getuid() == 0;
}

TEST_F(SafeSaveTest, SurvivesAFullDisk) {
    constexpr int kNotAllowed = 77;
    const int status = WaitFor(Fork([this] {
        if (!MayMount()) return kNotAllowed;
        mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr);
        if (mount("none", mFolder.Path().c_str(), "tmpfs", 0, "size=32k") != 0) return kNotAllowed;
        mFolder.Write("rig.fbx", mOld);
        const int exit = ExitOfFailedExport();
        return TempFolder::Read(mPath) == mOld ? exit : 3;
    }));
    if (WIFEXITED(status) && WEXITSTATUS(status) == kNotAllowed) GTEST_SKIP() << "no small disk allowed here";
    EXPECT_EQ(status, 0);
}

}  // namespace
