// The colours of the user interface.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

class QvLookAndFeel : public juce::LookAndFeel_V4
{
public:
    static inline const juce::Colour background{0xff1c1e22};
    static inline const juce::Colour panel{0xff292c32};
    static inline const juce::Colour outline{0xff4a4f58};
    static inline const juce::Colour text{0xffe8e8ea};
    static inline const juce::Colour dimText{0xff9a9ea6};
    static inline const juce::Colour accent{0xffe0a84a};

    QvLookAndFeel() : LookAndFeel_V4({background, panel, panel, outline, text, accent, background, accent, text}) {}
};

} // namespace Sampler
