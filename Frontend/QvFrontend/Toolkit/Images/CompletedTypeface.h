// An embedded face that can write any language.

#pragma once

#include <juce_graphics/juce_graphics.h>

#include <span>

namespace Sampler
{

/// Draws the characters that the face lacks from the system's fonts, as large as the face's own. Message thread only.
class CompletedTypeface : public juce::CustomTypeface
{
public:
    /// The data outlives the typeface.
    explicit CompletedTypeface(std::span<const char> fontFile);
    ~CompletedTypeface() override;

private:
    class Faces;

    bool loadGlyphIfPossible(juce::juce_wchar character) override;

    const std::unique_ptr<Faces> faces;
};

} // namespace Sampler
