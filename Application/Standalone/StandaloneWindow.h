// The stand-alone application's window around the editor.

#pragma once

#include "Standalone/PlayerIcon.h"

#include <juce_audio_processors/juce_audio_processors.h>

namespace Sampler
{

/// It has no frame: the editor's header moves it, and has its buttons.
class StandaloneWindow : public juce::ResizableWindow
{
public:
    /// The header's close button and the window manager's both only call back.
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
