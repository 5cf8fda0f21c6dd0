#include "QvFrontend/Toolkit/Images/Assets.h"

#include "QvFrontend/Toolkit/testing/Screen.h"

#include <gmock/gmock.h>

namespace Sampler
{
namespace
{

struct AssetsTest : testing::Test, test::Screen
{
};

int sumAlpha(const juce::Image& image, juce::Rectangle<int> area)
{
    int sum = 0;
    for (int y = area.getY(); y < area.getBottom(); ++y)
        for (int x = area.getX(); x < area.getRight(); ++x)
            sum += image.getPixelAt(x, y).getAlpha();
    return sum;
}

TEST_F(AssetsTest, EveryAssetShowsSomethingAndItsDrawableIsAsLargeAsItsImage)
{
    for (int number = 0; number < Assets::count; ++number)
    {
        SCOPED_TRACE(number);
        const auto image = Assets::getImage(Asset{number});
        EXPECT_GT(sumAlpha(image, image.getBounds()), 0);

        // If a shape extends beyond the intended size, createDrawable() returns a larger drawable, but getImage() cuts
        // off the shape. So the two sizes would differ.
        const auto bounds = Assets::createDrawable(Asset{number})->getDrawableBounds();
        EXPECT_EQ(bounds.reduced(0.01f).getSmallestIntegerContainer(), image.getBounds());
    }
}

TEST_F(AssetsTest, TrianglesPointWhereTheirNamesSayAndCanBeRecoloured)
{
    const juce::Rectangle top(0, 0, 40, 20), bottom(0, 20, 40, 20), left(0, 0, 20, 40), right(20, 0, 20, 40);
    for (const auto& [asset, tip, base] : {std::tuple{Asset::triangle_arrow_up, top, bottom},
                                           {Asset::triangle_arrow_down, bottom, top},
                                           {Asset::triangle_arrow_left, left, right},
                                           {Asset::triangle_arrow_right, right, left}})
    {
        juce::Image image(juce::Image::ARGB, 40, 40, true);
        juce::Graphics graphics(image);
        Assets::createDrawable(asset, juce::Colours::red)
            ->drawWithin(graphics, {40, 40}, juce::RectanglePlacement::stretchToFit, 1);
        EXPECT_LT(2 * sumAlpha(image, tip), sumAlpha(image, base));
        EXPECT_EQ(image.getPixelAt(20, 20), juce::Colours::red);
    }
}

TEST_F(AssetsTest, TheMarkOnTheWheelMovesDownFromFrameToFrame)
{
    const auto strip = Assets::getImage(Asset::wheel);
    ASSERT_EQ(strip.getBounds(), juce::Rectangle(20, 27136));

    std::vector<int> marks;
    for (int frame = 0; frame < 128; ++frame)
    {
        int y = 0;
        while (y < 212 && strip.getPixelAt(10, frame * 212 + y).getBrightness() < 0.9f)
            ++y;
        marks.push_back(y);
    }
    EXPECT_TRUE(std::ranges::is_sorted(marks));
    EXPECT_LT(marks.front(), 25);
    EXPECT_NEAR(marks[63], 106, 8);
    EXPECT_NEAR(marks.back(), 195, 10);
}

TEST_F(AssetsTest, ImagesAreCachedForEachScale)
{
    const auto image = Assets::getImage(Asset::userSymbol);
    EXPECT_EQ(Assets::getImage(Asset::userSymbol), image);
    EXPECT_EQ(Assets::getImage(Asset::userSymbol, 2).getBounds(), juce::Rectangle(34, 38));
}

} // namespace
} // namespace Sampler
