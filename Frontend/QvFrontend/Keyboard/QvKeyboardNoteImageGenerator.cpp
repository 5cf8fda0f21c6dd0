#include "QvFrontend/Keyboard/QvKeyboardNoteImageGenerator.h"

namespace Sampler
{

const juce::Image& QvKeyboardNoteImageGenerator::getKeyImage(bool inUse, State state, juce::Colour colour)
{
    constexpr int whiteShades[]{0, 0x13, 0x24}, blackShades[]{0, 0x1a, 0x31};
    const int base = !inUse ? 0x1c : isBlack ? 0x5d : 0xff;
    const int grey = std::max(0, base - (isBlack ? blackShades : whiteShades)[static_cast<int>(state)]);
    const auto shade = [grey](int component) { return static_cast<juce::uint8>((component * grey + 127) / 255); };
    const juce::Colour fill(shade(colour.getRed()), shade(colour.getGreen()), shade(colour.getBlue()));

    auto& image = images[fill.getARGB()];
    if (image.isNull())
        image = makeImage(fill);
    return image;
}

juce::Image QvKeyboardNoteImageGenerator::makeImage(juce::Colour fill) const
{
    const juce::Colour gap(0xff0c0c0c);
    juce::Image image(juce::Image::ARGB, isBlack ? 9 : 15, isBlack ? 50 : 80, false, juce::SoftwareImageType());
    image.clear(image.getBounds(), gap);

    auto face = image.getBounds().reduced(0, 1);
    image.clear(face, fill);
    image.clear(face.withX(face.getRight() - 2).withWidth(1), fill.overlaidWith(juce::Colour(0x1affffff)));
    image.clear(face.removeFromLeft(1), isBlack ? juce::Colours::black : gap);
    if (isBlack)
        image.clear(face.removeFromRight(1), juce::Colours::black);
    return image;
}

} // namespace Sampler
