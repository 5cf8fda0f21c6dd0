// Creates the small images from which the keys of the on-screen keyboard are painted.

#pragma once

#include <juce_graphics/juce_graphics.h>

#include <map>

namespace Sampler
{

class QvKeyboardNoteImageGenerator
{
public:
    enum class State
    {
        normal,
        underPointer,
        pressed
    };

    explicit QvKeyboardNoteImageGenerator(bool forBlackKeys) : isBlack(forBlackKeys) {}

    /// Returns the image of a key, tinted with `colour`. Keys that aren't in use are nearly black.
    const juce::Image& getKeyImage(bool inUse, State state, juce::Colour colour);

private:
    juce::Image makeImage(juce::Colour fill) const;

    const bool isBlack;
    /// The images that have been created so far, by their fill colour. There are only a few dozen colours.
    std::map<juce::uint32, juce::Image> images;
};

} // namespace Sampler
