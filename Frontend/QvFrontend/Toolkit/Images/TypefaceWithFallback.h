// An embedded typeface that uses the fonts of the system for all characters that it doesn't contain.

#pragma once

#include <juce_graphics/juce_graphics.h>

#include <span>

namespace Sampler
{

/// If the embedded typeface lacks a character, the character is drawn with a system font in a matching size. Message
/// thread only.
class TypefaceWithFallback : public juce::CustomTypeface
{
public:
    /// The data in `fontFile` must outlive the typeface.
    explicit TypefaceWithFallback(std::span<const char> fontFile);
    ~TypefaceWithFallback() override;

private:
    class Faces;

    bool loadGlyphIfPossible(juce::juce_wchar character) override;

    const std::unique_ptr<Faces> faces;
};

} // namespace Sampler
