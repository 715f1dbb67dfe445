/*
 * Checks that a thumbnail owns a pixel buffer whose size follows from its format and dimensions.
 * SetSize and SetDataFormat size the buffer, SetThumbnailImage copies the caller's bytes into it,
 * and GetThumbnailImage hands it out. The custom width and height take effect at the next SetSize,
 * so they are set first, then the size, then the picture.
 */
#include "fbxsdk/document/fbxthumbnail.h"

#include <vector>

#include "tests/support/managertest.h"

namespace fbxsdk {
namespace {

using ThumbnailTest = ManagerTest;

TEST_F(ThumbnailTest, StartsWithoutPicture) {
    FbxThumbnail* thumbnail = FbxThumbnail::Create(mManager, "");
    const std::uint8_t pixel[4] = {};
    EXPECT_EQ(thumbnail->GetSize(), FbxThumbnail::eNotSet);
    EXPECT_EQ(thumbnail->GetSizeInBytes(), 0);
    EXPECT_EQ(thumbnail->GetThumbnailImage(), nullptr);
    // Without a size there is no buffer to copy into, so the picture is refused.
    EXPECT_FALSE(thumbnail->SetThumbnailImage(pixel));
    thumbnail->SetDataFormat(FbxThumbnail::EDataFormat(2));
    EXPECT_EQ(thumbnail->GetDataFormat(), FbxThumbnail::eRGB_24);
}

TEST_F(ThumbnailTest, SizesThePictureByFormatAndDimensions) {
    struct Case {
        FbxThumbnail::EDataFormat format;
        FbxThumbnail::EImageSize size;
        int width, height, bytes;
    };
    constexpr auto kRGB = FbxThumbnail::eRGB_24;
    constexpr auto kRGBA = FbxThumbnail::eRGBA_32;
    // Bytes are width times height times 3 or 4: 64 * 64 * 3 = 12288 and 10 * 20 * 3 = 600. In 32
    // bits, 65536 * 65537 would wrap to 65536. 32768 * 16384 * 4 is 2^31, just one more than an
    // int holds. Both give 0.
    const Case cases[] = {
        {kRGB, FbxThumbnail::e64x64, 0, 0, 12288},
        {kRGBA, FbxThumbnail::e64x64, 0, 0, 16384},
        {kRGB, FbxThumbnail::e128x128, 0, 0, 49152},
        {kRGB, FbxThumbnail::EImageSize(100), 9, 9, 0},
        {kRGB, FbxThumbnail::eCustomSize, 10, 20, 600},
        {kRGB, FbxThumbnail::eCustomSize, -10, -20, 0},
        {kRGB, FbxThumbnail::eCustomSize, 0, 20, 0},
        // Dimensions whose product doesn't fit must not wrap around to a small picture.
        {kRGBA, FbxThumbnail::eCustomSize, 65536, 65537, 0},
        {kRGBA, FbxThumbnail::eCustomSize, 32768, 16384, 0},
    };
    FbxThumbnail* thumbnail = FbxThumbnail::Create(mManager, "");
    // One thumbnail runs through all cases, so each also has to get rid of the size and buffer of
    // the case before.
    for (const Case& c : cases) {
        thumbnail->CustomWidth.Set(c.width);
        thumbnail->CustomHeight.Set(c.height);
        thumbnail->SetDataFormat(c.format);
        thumbnail->SetSize(c.size);
        EXPECT_EQ(thumbnail->GetSizeInBytes(), c.bytes) << c.size << ' ' << c.width << 'x' << c.height;
        EXPECT_EQ(thumbnail->GetThumbnailImage() != nullptr, c.bytes > 0);
        thumbnail->CustomWidth.Set(1);
        EXPECT_EQ(thumbnail->GetSizeInBytes(), c.bytes);
    }
}

TEST_F(ThumbnailTest, NeverShowsForeignMemory) {
    FbxThumbnail* thumbnail = FbxThumbnail::Create(mManager, "");
    thumbnail->SetSize(FbxThumbnail::e64x64);
    const std::vector<std::uint8_t> pixels(12288, 7);
    EXPECT_EQ(thumbnail->GetThumbnailImage()[12287], 0);
    EXPECT_TRUE(thumbnail->SetThumbnailImage(pixels.data()));
    // The buffer grows from 12288 to 16384 bytes. The old bytes stay where they are, without
    // conversion to four channels, and the added ones are zero.
    thumbnail->SetDataFormat(FbxThumbnail::eRGBA_32);
    EXPECT_EQ(thumbnail->GetSizeInBytes(), 16384);
    EXPECT_EQ(thumbnail->GetThumbnailImage()[12287], 7);
    EXPECT_EQ(thumbnail->GetThumbnailImage()[16383], 0);
}

TEST_F(ThumbnailTest, CopyHasAPictureOfItsOwn) {
    FbxThumbnail* source = FbxThumbnail::Create(mManager, "");
    source->CustomWidth.Set(2);
    source->CustomHeight.Set(1);
    source->SetSize(FbxThumbnail::eCustomSize);
    const std::uint8_t pixels[6] = {1, 2, 3, 4, 5, 6};
    source->SetThumbnailImage(pixels);
    // The picture keeps its old size until SetSize.
    source->CustomHeight.Set(5);
    FbxThumbnail* copy = FbxThumbnail::Create(mManager, "");
    // The source now says 2x5, which would be 30 bytes, but its buffer still has 2 * 1 * 3 = 6.
    // Copy has to go by the buffer, or it would read past its end.
    copy->Copy(*source);
    source->Destroy();
    ASSERT_GE(copy->GetSizeInBytes(), 6);
    EXPECT_EQ(copy->GetThumbnailImage()[5], 6);
}

}  // namespace
}  // namespace fbxsdk
