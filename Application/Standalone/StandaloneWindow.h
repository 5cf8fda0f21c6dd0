// The window of the stand-alone player. It contains the editor.

#pragma once

#include "Standalone/PlayerIcon.h"

#include <juce_audio_processors/juce_audio_processors.h>

namespace Sampler
{

/// The window has no frame. Instead, the editor's header has the buttons of the window, and can be used to move it.
class StandaloneWindow : public juce::ResizableWindow
{
public:
    /// `onCloseRequest` is called when the user wants to close the window. The window doesn't close by itself.
    StandaloneWindow(juce::AudioProcessor& processor, std::function<void()> onCloseRequest)
        : ResizableWindow(processor.getName(), juce::Colours::black, false), requestClose(std::move(onCloseRequest))
    {
        setDropShadowEnabled(false);
        setContentOwned(processor.createEditorIfNeeded(), true);
        centreWithSize(getWidth(), getHeight());
        addToDesktop();
        getPeer()->setIcon(drawPlayerIcon());
        setVisible(true);
    }

    juce::BorderSize<int> getBorderThickness() override { return {}; }
    int getDesktopWindowStyleFlags() const override
    {
        using Peer = juce::ComponentPeer;
        return Peer::windowAppearsOnTaskbar | Peer::windowHasMinimiseButton | Peer::windowHasCloseButton;
    }

    void userTriedToCloseWindow() override { requestClose(); }

private:
    const std::function<void()> requestClose;
};

} // namespace Sampler
