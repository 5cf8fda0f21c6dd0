// The stand-alone application's window around the editor.

#pragma once

#include <juce_audio_processors/juce_audio_processors.h>

namespace Sampler
{

/// Closing it ends the application.
class StandaloneWindow : public juce::DocumentWindow
{
public:
    explicit StandaloneWindow(juce::AudioProcessor& processor)
        : DocumentWindow(processor.getName(), juce::Colours::black, minimiseButton | closeButton)
    {
        setUsingNativeTitleBar(true);
        setContentOwned(processor.createEditorIfNeeded(), true);
        centreWithSize(getWidth(), getHeight());
        setVisible(true);
    }

    void closeButtonPressed() override { juce::JUCEApplicationBase::quit(); }
};

} // namespace Sampler
