#include "Thumbnail.h"

#include <juce_graphics/juce_graphics.h>

namespace service
{
namespace
{

constexpr int width = 214, height = 294;
constexpr int waveCount = 6;

juce::Path makeWave(int harmonic)
{
    const auto middle = static_cast<float>(height * harmonic) / (waveCount + 1);
    juce::Path wave;
    wave.startNewSubPath(0, middle);
    for (float x = 1; x <= width; ++x)
        wave.lineTo(x, middle -
                           14 * std::sin(juce::MathConstants<float>::twoPi * static_cast<float>(harmonic) * x / width));
    return wave;
}

} // namespace

std::string drawThumbnail(const std::string& collectionId)
{
    const auto hue = static_cast<float>(std::hash<std::string>()(collectionId) % 360) / 360;
    const juce::Colour ground(hue, 0.55f, 0.6f, 1.0f);

    const juce::Image image(juce::Image::RGB, width, height, true, juce::SoftwareImageType());
    {
        juce::Graphics graphics(image);
        graphics.setGradientFill(juce::ColourGradient::vertical(ground, 0, ground.darker(2), height));
        graphics.fillAll();
        graphics.setColour(juce::Colours::white.withAlpha(0.7f));
        for (int harmonic = 1; harmonic <= waveCount; ++harmonic)
            graphics.strokePath(makeWave(harmonic), juce::PathStrokeType(2));
    }

    juce::MemoryOutputStream bytes;
    juce::PNGImageFormat().writeImageToStream(image, bytes);
    return {static_cast<const char*>(bytes.getData()), bytes.getDataSize()};
}

} // namespace service
