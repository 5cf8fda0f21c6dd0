#include "QvFrontend/Toolkit/Look/DefaultLook.h"

#include "QvFrontend/Toolkit/Images/Assets.h"

namespace Sampler
{

DefaultLook::Installed::Installed()
{
    // There is no typeface with this name. But a new name makes JUCE clear its cache of typefaces, so that existing
    // fonts get the typeface of this look too.
    setDefaultSansSerifTypefaceName("BrenmoorSampler");
    setDefaultLookAndFeel(this);
}

DefaultLook::Installed::~Installed()
{
    setDefaultLookAndFeel(nullptr);
}

void DefaultLook::Installed::drawFileBrowserRow(juce::Graphics& graphics, int width, int height, const juce::File&,
                                                const juce::String& name, juce::Image*, const juce::String& size,
                                                const juce::String& time, bool isDirectory, bool isSelected, int,
                                                juce::DirectoryContentsDisplayComponent&)
{
    if (isSelected)
        graphics.fillAll(getQvColour(QvColours::outline));

    auto row = juce::Rectangle(width, height).reduced(8, 0);
    const auto iconArea = row.removeFromLeft(24).withTrimmedRight(8).toFloat();
    graphics.setFont(getQvFont(QvFont::small));
    graphics.setColour(getQvColour(QvColours::text));
    if (isDirectory)
        Assets::createDrawable(Asset::folder)->drawWithin(graphics, iconArea, juce::RectanglePlacement::centred, 0.6f);
    else
        for (const auto& [detail, room] : {std::pair{time, 120}, {size, 70}})
            graphics.drawText(detail, row.removeFromRight(room), juce::Justification::centredRight);

    graphics.setColour(getQvColour(QvColours::light));
    graphics.drawText(name, row, juce::Justification::centredLeft);
}

} // namespace Sampler
