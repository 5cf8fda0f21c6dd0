#include "Backend/Images/Pictures.h"

#include "support/Files.h"

#include <cstdio>

#include <gtest/gtest.h>
#include <jpeglib.h>

#include <sys/stat.h>

namespace Sampler
{
namespace
{

const juce::Colour orange(0xffff8000);

struct Pictures : testing::Test
{
    /// At the end of the test, releases the memory that JUCE has allocated for drawing.
    const juce::ScopedJuceInitialiser_GUI juce;
};

std::string encode(juce::ImageFileFormat&& format, juce::Colour colour)
{
    juce::Image image(juce::Image::ARGB, 40, 24, true);
    image.clear({16, 24}, colour);
    juce::MemoryOutputStream bytes;
    format.writeImageToStream(image, bytes);
    return {static_cast<const char*>(bytes.getData()), bytes.getDataSize()};
}

TEST_F(Pictures, KeepTheirSizeColourAndTransparency)
{
    const auto png = decodePicture(encode(juce::PNGImageFormat(), orange));
    EXPECT_EQ(png.getBounds(), juce::Rectangle(40, 24));
    EXPECT_EQ(png.getPixelAt(2, 20), orange);
    EXPECT_TRUE(png.getPixelAt(30, 2).isTransparent());

    const auto jpeg = decodePicture(encode(juce::JPEGImageFormat(), orange));
    EXPECT_EQ(jpeg.getBounds(), juce::Rectangle(40, 24));
    EXPECT_NEAR(jpeg.getPixelAt(2, 20).getHue(), orange.getHue(), 0.01);
}

/// Returns a square grey JPEG that consists of `count` scans.
std::string encodeInScans(int count, JDIMENSION size = 8)
{
    // The first scan contains the average brightness of each block of pixels. Each of the others adds one frequency, or
    // one more bit of a frequency.
    std::vector<jpeg_scan_info> scans{{1, {0}, 0, 0, 0, 0}};
    for (int bit = 3; bit >= 0; --bit)
        for (int wave = 1; wave < 64 && std::ssize(scans) < count; ++wave)
            scans.push_back({1, {0}, wave, wave, bit < 3 ? bit + 1 : 0, bit});

    jpeg_error_mgr errors{};
    jpeg_compress_struct jpeg{.err = jpeg_std_error(&errors)};
    jpeg_create_compress(&jpeg);
    unsigned char* bytes = nullptr;
    unsigned long byteCount = 0;
    jpeg_mem_dest(&jpeg, &bytes, &byteCount);
    jpeg.image_width = jpeg.image_height = size;
    jpeg.input_components = 1;
    jpeg.in_color_space = JCS_GRAYSCALE;
    jpeg_set_defaults(&jpeg);
    jpeg.scan_info = scans.data();
    jpeg.num_scans = static_cast<int>(scans.size());
    jpeg_start_compress(&jpeg, TRUE);
    std::vector<JSAMPLE> line{10, 200, 30, 100, 0, 0, 255, 7};
    line.resize(size);
    for (auto* row = line.data(); jpeg.next_scanline < size;)
        jpeg_write_scanlines(&jpeg, &row, 1);
    jpeg_finish_compress(&jpeg);
    jpeg_destroy_compress(&jpeg);

    const std::string file(bytes, bytes + byteCount);
    std::free(bytes);
    return file;
}

TEST_F(Pictures, PicturesWithTooManyScansAreRefused)
{
    EXPECT_TRUE(decodePicture(encodeInScans(20)).isValid());
    EXPECT_TRUE(decodePicture(encodeInScans(101)).isNull());
    EXPECT_TRUE(decodePicture(encodeInScans(90)).isValid());
    EXPECT_TRUE(decodePicture(encodeInScans(90, 3000)).isNull());
}

TEST_F(Pictures, DamagedPicturesDoNotCrashTheProcess)
{
    for (const auto& whole : {encode(juce::PNGImageFormat(), orange), encode(juce::JPEGImageFormat(), orange)})
        // Leave out the last 20 bytes, because they contain no pixels. A picture without them can still be decoded.
        for (std::size_t place = 0; place < whole.size() - 20; ++place)
        {
            EXPECT_TRUE(decodePicture(whole.substr(0, place)).isNull()) << place;
            auto changed = whole;
            changed[place] ^= 0x5a;
            decodePicture(changed);
        }
}

TEST_F(Pictures, RefusedPicturesAreDecodedAgainOnlyIfTheirFileHasChanged)
{
    const test::TempDir folder;
    const auto path = folder / "picture.png";
    test::writeFile(path, "crafted");
    const auto time = std::filesystem::last_write_time(path);
    EXPECT_TRUE(loadPicture(path).isNull());

    test::writeFile(path, encode(juce::PNGImageFormat(), orange));
    std::filesystem::last_write_time(path, time);
    EXPECT_TRUE(loadPicture(path).isNull());
    std::filesystem::last_write_time(path, time + std::chrono::seconds(1));
    EXPECT_TRUE(loadPicture(path).isValid());
}

TEST_F(Pictures, OnlyFilesOfAReasonableSizeAreRead)
{
    const test::TempDir folder;
    const auto path = folder / "picture.png";
    test::writeFile(path, encode(juce::PNGImageFormat(), orange));
    EXPECT_TRUE(loadPicture(path).isValid());

    // Make the file too large by appending zeros. The picture itself is still valid, so only the size can be the reason
    // if loading fails.
    std::filesystem::resize_file(path, 50'000'001);
    std::filesystem::last_write_time(path, {});
    EXPECT_TRUE(loadPicture(path).isNull());

    ASSERT_EQ(::mkfifo((folder / "pipe.png").c_str(), 0600), 0);
    for (const auto& special : {folder / "pipe.png", std::string("/dev/zero"), folder / "", folder / "nothing.png"})
        EXPECT_TRUE(loadPicture(special).isNull()) << special;
}

} // namespace
} // namespace Sampler
