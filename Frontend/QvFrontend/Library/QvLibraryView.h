// The page that shows the library, above a keyboard.

#pragma once

#include "QvFrontend/Keyboard/QvMidiKeyboardComponent.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

class QvLibraryView : public juce::Component
{
public:
    QvLibraryView();

    void resized() override;

    QvMidiKeyboardComponent keyboard;
};

} // namespace Sampler
