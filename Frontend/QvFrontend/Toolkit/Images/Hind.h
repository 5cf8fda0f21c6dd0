// The typeface of the user interface, which is embedded in the program. To get a font for a page, call
// QvLookAndFeel::getQvFont() instead of using this class.

#pragma once

#include <juce_graphics/juce_graphics.h>

namespace Sampler
{

/// The styles of the typeface. They are loaded once and shared by the whole process.
///
/// JUCE deletes this singleton when it shuts down. Static variables would be deleted later, and JUCE's leak detector
/// would report them.
class Hind : private juce::DeletedAtShutdown
{
public:
    const juce::Typeface::Ptr regular, bold, light;

    JUCE_DECLARE_SINGLETON(Hind, false)

private:
    Hind();
    ~Hind() override;
};

} // namespace Sampler
