/*
 * Registers plain functions on an FbxEmbeddedFileCallback, triggers it both ways and compares what
 * came back. One Trigger overload passes bytes to the read function, the other fetches bytes from
 * the write function, and a state of 0 means that no function was there to ask. The user data
 * pointer given at registration carries the log or the content, so those strings have to outlive
 * the calls.
 */
#include "fbxsdk/fileio/fbxembeddedfilecallback.h"

#include <string>

#include "fbxsdk/document/fbxscene.h"
#include "tests/support/managertest.h"

namespace fbxsdk {
namespace {

using State = FbxCallback::State;

// Each notes in the user data what it was called with.
template <State answer>
State Take(void* log, FbxClassId hint, const char* fileName, const void* data, std::size_t size) {
    *static_cast<std::string*>(log) += std::to_string(answer) + hint.GetName() + fileName +
                                       std::string(static_cast<const char*>(data), size);
    return answer;
}

// Lends the string's own buffer and copies nothing, so the pointer holds only until the string
// changes or ends.
State Give(void* content, FbxClassId, const char*, const void** data, std::size_t* size) {
    const auto& text = *static_cast<std::string*>(content);
    *data = text.data();
    *size = text.size();
    return 2;
}

using FbxEmbeddedFileCallbackTest = ManagerTest;

TEST_F(FbxEmbeddedFileCallbackTest, CallsTheLastFunctionOfEachDirection) {
    auto* callback = FbxEmbeddedFileCallback::Create(mManager, "");
    std::string log, content = "pixels";
    const void* data = nullptr;
    std::size_t size = 0;
    EXPECT_EQ(callback->Trigger("a.png", "x", 1), 0);
    EXPECT_EQ(callback->Trigger("a.png", &data, &size), 0);
    EXPECT_EQ(callback->RegisterReadFunction(nullptr, &log), -1);
    const int id = callback->RegisterReadFunction(Take<1>, &log);
    EXPECT_EQ(callback->RegisterReadFunction(Take<2>, &log), id);
    EXPECT_NE(callback->RegisterWriteFunction(Give, &content), id);

    callback->SetDataHint(FbxScene::ClassId);
    EXPECT_EQ(callback->Trigger("a.png", "bytes", 5), 2);
    // The log would begin with "1" had the replaced function run as well.
    EXPECT_EQ(log, std::string("2") + FbxScene::ClassId.GetName() + "a.pngbytes");
    EXPECT_EQ(callback->Trigger("a.png", &data, &size), 2);
    EXPECT_EQ(data, content.data());
    EXPECT_EQ(size, content.size());
}

TEST_F(FbxEmbeddedFileCallbackTest, ACopyCallsTheSameFunctions) {
    auto* callback = FbxEmbeddedFileCallback::Create(mManager, "");
    auto* copy = FbxEmbeddedFileCallback::Create(mManager, "");
    std::string log;
    callback->RegisterReadFunction(Take<2>, &log);
    callback->SetDataHint(FbxScene::ClassId);
    copy->Copy(*callback);
    // With the original gone, the copy can answer only from a registration of its own.
    callback->Destroy();
    EXPECT_EQ(copy->Trigger("b.png", "", 0), 2);
    EXPECT_EQ(log, std::string("2") + FbxClassId().GetName() + "b.png") << "without the hint";
}

TEST_F(FbxEmbeddedFileCallbackTest, ListsEachFunctionOnce) {
    auto* callback = FbxEmbeddedFileCallback::Create(mManager, "");
    EXPECT_EQ(callback->AddCallback(11, 1), 0);
    EXPECT_EQ(callback->AddCallback(11, 2), -1);
    // Index 1, not 2, shows that the refused duplicate took no place in the list.
    EXPECT_EQ(callback->AddCallback(12, 3), 1);
    std::uint64_t function = 0, userData = 0;
    ASSERT_TRUE(callback->GetCallback(1, function, userData));
    // Checks both values at once: 12 * 10 + 3 = 123.
    EXPECT_EQ(function * 10 + userData, 123u);
    EXPECT_FALSE(callback->GetCallback(-1, function, userData));
    EXPECT_FALSE(callback->GetCallback(2, function, userData));
}

}  // namespace
}  // namespace fbxsdk
