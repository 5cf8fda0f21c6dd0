// The embedded typeface. Views get their fonts from QvLookAndFeel.

#pragma once

#include <juce_graphics/juce_graphics.h>

namespace Sampler
{

/// The process's faces. They end with JUCE: as statics they would outlive its leak detector.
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
