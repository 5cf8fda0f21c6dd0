// The library page. It shows the installed collections, and a keyboard below them.

#pragma once

#include "QvFrontend/Keyboard/QvMidiKeyboardComponent.h"
#include "QvFrontend/Library/QvLibraryViewPortComponent.h"
#include "QvFrontend/Toolkit/Viewport/QvViewport.h"

namespace Sampler
{

class QvLibraryView : public juce::Component
{
public:
    QvLibraryView();

    void paint(juce::Graphics& g) override;
    void resized() override;

    QvViewport viewport;
    QvLibraryViewPortComponent content;
    QvMidiKeyboardComponent keyboard;
};

} // namespace Sampler
