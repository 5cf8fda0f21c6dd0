#include "QvFrontend/Library/Shared/LibraryDrawing.h"

namespace Sampler::LibraryDrawing
{

void drawOpennessArrow(juce::Graphics& g, juce::Point<float> centre, bool isOpen)
{
    juce::Path arrow;
    arrow.addTriangle(-2.5f, -2.5f, 2.5f, 0, -2.5f, 2.5f);
    g.setColour(juce::Colour(isOpen ? 0xffc9c9c9 : 0xff8b8b8b));
    g.fillPath(arrow,
               juce::AffineTransform::rotation(isOpen ? juce::MathConstants<float>::halfPi : 0).translated(centre));
}

void drawThumbnail(juce::Graphics& g, const juce::Image& image, juce::Point<int> topLeft, int height)
{
    if (image.isNull())
        return;
    g.setOpacity(1);
    g.drawImageWithin(image, topLeft.x, topLeft.y, (height * 108 + 182) / 183, height,
                      juce::RectanglePlacement::centred);
}

juce::String withoutNull(const juce::String& text)
{
    return text == "null" ? juce::String() : text;
}

} // namespace Sampler::LibraryDrawing
