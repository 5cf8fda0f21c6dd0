// The page that lists the messages.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

class QvConsoleView : public juce::Component
{
public:
    QvConsoleView();
};

} // namespace Sampler
