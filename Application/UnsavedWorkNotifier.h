// Tells the host that the user has changed something in the editor, so that the host asks whether to save the project
// before it closes.

#pragma once

#include <juce_audio_processors/juce_audio_processors.h>

namespace Sampler
{

/// The plug-in has no parameters, so a host can't notice changes by itself. Every click counts as a change, because an
/// unnecessary question does less harm than lost work.
class UnsavedWorkNotifier : private juce::MouseListener
{
public:
    explicit UnsavedWorkNotifier(juce::AudioProcessorEditor& watchedEditor);
    ~UnsavedWorkNotifier() override;

private:
    // Handle both the press and the release of a mouse button. The user can change values by dragging after the press.
    // But if the press deletes the component under the mouse, JUCE doesn't report the release.
    void mouseDown(const juce::MouseEvent&) override { notifyHost(); }
    void mouseUp(const juce::MouseEvent&) override { notifyHost(); }
    void mouseWheelMove(const juce::MouseEvent&, const juce::MouseWheelDetails&) override { notifyHost(); }
    void notifyHost();

    juce::AudioProcessorEditor& editor;
};

} // namespace Sampler
