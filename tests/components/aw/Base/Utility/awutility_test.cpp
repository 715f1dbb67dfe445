// Errors of the component libraries, and the order in which components are set up.
#include <gtest/gtest.h>

#include <cstdlib>
#include <string>

#include "components/aw/Base/Utility/awUtilInitializer.h"

using awUtil::Error;
using awUtil::Initializer;

namespace {

TEST(AwError, ComparesCodesAndMessages) {
    // An empty wide format gives no message, while a narrow format takes its arguments, so the
    // second message reads "text".
    const Error none(5, L""), some(5, "%s", "text");
    EXPECT_STREQ(none.message(), "");
    EXPECT_TRUE(none == Error(5, static_cast<const char*>(nullptr)));
    EXPECT_TRUE(none != some);
    EXPECT_TRUE(some == Error(5, L"%S", L"text"));
    // A message that gives no text is still one.
    EXPECT_TRUE(Error(5, "%s", "") != none);
    Error copy = some;
    // Self-assignment must keep the text, which releasing the old message before copying would
    // lose.
    copy = copy;
    EXPECT_STREQ(copy.message(), "text");
}

std::string order;

// Names are two letters apart because finalize() appends the letter after the name: 'a' leaves "a"
// when set up and "b" when torn down.
class Component : public Initializer {
public:
    explicit Component(char name, int code = 0) : mName(name), mCode(code) {}
    Error initialize() override {
        order += mName;
        return Error(mCode, L"");
    }
    void finalize() override { order += static_cast<char>(mName + 1); }

private:
    char mName;
    int mCode;
};

// The registry belongs to the process, and components can't leave it: each case has a process of its own.
void InOwnProcess(bool (*test)()) {
    // The child's exit code carries the answer, 0 for true. _Exit skips the destructors of static
    // objects, so the components still registered are never destroyed.
    EXPECT_EXIT(std::_Exit(test() ? 0 : 1), testing::ExitedWithCode(0), "");
}

TEST(AwInitializer, GoesByWhatDependsOnWhat) {
    InOwnProcess([] {
        static Component a('a'), b('c'), c('e'), d('g');
        // A diamond: d must come first and a last, while b and c may go either way, so just the
        // two ends of the order are checked.
        a.dependsOn(b), a.dependsOn(c), b.dependsOn(d), c.dependsOn(d);
        const bool done = Initializer::initializeAll().code == 0;
        const bool sorted = order.front() == 'g' && order.back() == 'a';
        // The counts fit one for the component itself plus those of its direct dependents: d has 1
        // + 2 + 2 = 5, with a counted along both paths.
        const bool counted = a.count == 1 && b.count == 2 && c.count == 2 && d.count == 5;
        const bool refused =
            Initializer::initializeAll() == Error(1, "Initializer::initializeAll() already called");
        order.clear();
        Initializer::finalizeAll();
        // Tearing down runs the other way round: a comes first and leaves 'b', d comes last and
        // leaves 'h'.
        return done && sorted && counted && refused && order.front() == 'b' && order.back() == 'h';
    });
}

TEST(AwInitializer, RefusesCirclesAndStopsAtAFailure) {
    InOwnProcess([] {
        static Component a('a'), b('c');
        a.dependsOn(b), b.dependsOn(a);
        // A circle is found before anything is set up, hence the empty order.
        return Initializer::initializeAll().code == 2 && order.empty();
    });
    InOwnProcess([] {
        static Component a('a'), b('c', 5);
        a.dependsOn(b);
        // b goes first because a needs it. Its code 5 is handed on and a is never set up.
        return Initializer::initializeAll().code == 5 && order == "c";
    });
}

}  // namespace
