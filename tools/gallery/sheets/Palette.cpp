#include "QvFrontend/Toolkit/Widgets/Backgrounds.h"
#include "QvFrontend/Toolkit/Widgets/QvLabel.h"
#include "Sheet.h"

namespace Sampler::gallery
{
namespace
{

void addSwatch(Sheet& sheet, int number, juce::Colour colour)
{
    sheet.add<QvColouredComponent>(juce::String(number) + ": " + colour.toString(), 100, 30, colour);
}

void fill(Sheet& sheet)
{
    sheet.section("QvColours");
    for (int number = 0; number < 16; ++number)
        addSwatch(sheet, number, Sheet::getQvColour(QvColours{number}));

    sheet.section("QvStyleSheetColors");
    for (int number = 0; number < 14; ++number)
        addSwatch(sheet, number, Sheet::getQvStyleSheetColour(QvStyleSheetColors{number}));

    sheet.section("QvFont");
    for (int number = 0; number < 6; ++number)
        sheet.add<QvLabel>(juce::String(number), 300, 32, "", "Violins I, con sordino 0123456789")
            .setQvFont(QvFont{number});

    sheet.section("Backgrounds");
    sheet.add<QvLinearGradientComponent>("gradient", 300, 120, Sheet::getQvColour(QvColours::outline),
                                         Sheet::getQvColour(QvColours::raised), Sheet::getQvColour(QvColours::widget));
    sheet.add<QvBackgroundPictureGradientComponent>("picture", 200, 120);
    sheet.addPainting("shadowFrame", 200, 120,
                      [](juce::Graphics& graphics)
                      {
                          graphics.fillAll(Sheet::getQvColour(QvColours::outline));
                          Sheet::shadowFrame(graphics, juce::Colours::black, {40, 30, 110, 50}, 20, 4, 4);
                      });
}

const SheetEntry entry("palette", fill);

} // namespace
} // namespace Sampler::gallery
