#include "Backend/Images/Pictures.h"

#include "support/Files.h"

#include <gtest/gtest.h>

#include <sys/stat.h>

namespace Sampler
{
namespace
{

const juce::Colour orange(0xffff8000);

std::string encode(juce::ImageFileFormat&& format, juce::Colour colour)
{
    juce::Image image(juce::Image::ARGB, 40, 24, true);
    image.clear({16, 24}, colour);
    juce::MemoryOutputStream bytes;
    format.writeImageToStream(image, bytes);
    return {static_cast<const char*>(bytes.getData()), bytes.getDataSize()};
}

TEST(Pictures, KeepTheirSizeColourAndTransparency)
{
    const auto png = decodePicture(encode(juce::PNGImageFormat(), orange));
    EXPECT_EQ(png.getBounds(), juce::Rectangle(40, 24));
    EXPECT_EQ(png.getPixelAt(2, 20), orange);
    EXPECT_TRUE(png.getPixelAt(30, 2).isTransparent());

    const auto jpeg = decodePicture(encode(juce::JPEGImageFormat(), orange));
    EXPECT_EQ(jpeg.getBounds(), juce::Rectangle(40, 24));
    EXPECT_NEAR(jpeg.getPixelAt(2, 20).getHue(), orange.getHue(), 0.01);
}

TEST(Pictures, NoDamageEndsTheProcess)
{
    for (const auto& whole : {encode(juce::PNGImageFormat(), orange), encode(juce::JPEGImageFormat(), orange)})
        // The last bytes of a file hold no pixels.
        for (std::size_t place = 0; place < whole.size() - 20; ++place)
        {
            EXPECT_TRUE(decodePicture(whole.substr(0, place)).isNull()) << place;
            auto changed = whole;
            changed[place] ^= 0x5a;
            decodePicture(changed);
        }
}

TEST(Pictures, OnlyFilesOfAReasonableSizeAreRead)
{
    const test::TempDir folder;
    const auto path = folder / "picture.png";
    test::writeFile(path, encode(juce::PNGImageFormat(), orange));
    EXPECT_TRUE(loadPicture(path).isValid());

    // The rest is a hole, and no decoder reads that far.
    std::filesystem::resize_file(path, 50'000'001);
    std::filesystem::last_write_time(path, {});
    EXPECT_TRUE(loadPicture(path).isNull());

    ASSERT_EQ(::mkfifo((folder / "pipe.png").c_str(), 0600), 0);
    for (const auto& special : {folder / "pipe.png", std::string("/dev/zero"), folder / "", folder / "nothing.png"})
        EXPECT_TRUE(loadPicture(special).isNull()) << special;
}

} // namespace
} // namespace Sampler
