// The small pictures that keys are painted from.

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

    /// The key's grey, multiplied by `colour`. A key that isn't in use is nearly black.
    const juce::Image& getKeyImage(bool inUse, State state, juce::Colour colour);

private:
    juce::Image makeImage(juce::Colour fill) const;

    const bool isBlack;
    /// By their fill, of which there are a few dozen.
    std::map<juce::uint32, juce::Image> images;
};

} // namespace Sampler
