/*
 * Fills the sheet "images" with drawables at two scales, and with the wheel at several positions
 * and two sizes. The pictures are painted by functions that the sheet stores and calls whenever it
 * is drawn.
 */
#include "QvFrontend/Toolkit/Images/Assets.h"
#include "Sheet.h"

namespace Sampler::gallery
{
namespace
{

std::unique_ptr<juce::Drawable> createVisible(Asset asset)
{
    return Assets::createDrawable(asset, Sheet::getQvColour(QvColours::silver));
}

void addAssets(Sheet& sheet, float scale)
{
    // Shows the assets whose numbers are below that of the wheel, so the order of the enumeration
    // decides what appears here.
    for (int number = 0; number < static_cast<int>(Asset::wheel); ++number)
    {
        // Shared, because std::function needs a copyable lambda, and a unique_ptr can't be copied.
        const std::shared_ptr drawable = createVisible(Asset{number});
        // Rounds outwards, so that no edge is cut off: a drawable from 0 to 10.5 ends at 31.5 when
        // scaled by three, and gets 32 pixels.
        const auto size = (drawable->getDrawableBounds() * scale).getSmallestIntegerContainer();
        sheet.addPainting({}, size.getWidth(), size.getHeight(),
                          [=](juce::Graphics& graphics)
                          { drawable->draw(graphics, 1, juce::AffineTransform::scale(scale)); });
    }
}

void addWheel(Sheet& sheet, int value, int width, int height)
{
    sheet.addPainting(
        juce::String(value), width, height,
        [=](juce::Graphics& graphics)
        {
            // The image is a column of frames, each 20 by 212 pixels, with value 127 at the top.
            // Value 96 starts at 31 * 212 = 6572, and value 0 at 127 * 212 = 26924.
            graphics.drawImage(Assets::getImage(Asset::wheel), 0, 0, width, height, 0, (127 - value) * 212, 20, 212);
            graphics.drawImage(Assets::getImage(Asset::qv_wheeloverlay), juce::Rectangle(width, height).toFloat());
        });
}

void fill(Sheet& sheet)
{
    sheet.section("At their own size (black shown as silver)");
    addAssets(sheet, 1);
    sheet.section("Three times as large");
    addAssets(sheet, 3);

    sheet.section("The wheel under its overlay");
    for (const auto& [width, height] : {std::pair{8, 70}, {20, 212}})
        for (const int value : {0, 32, 64, 96, 127})
            addWheel(sheet, value, width, height);
}

const SheetEntry entry("images", fill);

} // namespace
} // namespace Sampler::gallery
