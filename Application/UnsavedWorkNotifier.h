// Tells the host that the user has worked in the editor, so that it asks before closing the session unsaved.

#pragma once

#include <juce_audio_processors/juce_audio_processors.h>

namespace Sampler
{

/// The plug-in has no parameters by which a host would know. Every gesture counts: one question too many loses nothing.
class UnsavedWorkNotifier : private juce::MouseListener
{
public:
    explicit UnsavedWorkNotifier(juce::AudioProcessorEditor& watchedEditor);
    ~UnsavedWorkNotifier() override;

private:
    // A press and a release both, because a row that either one deletes passes nothing on.
    void mouseDown(const juce::MouseEvent&) override { notifyHost(); }
    void mouseUp(const juce::MouseEvent&) override { notifyHost(); }
    void mouseWheelMove(const juce::MouseEvent&, const juce::MouseWheelDetails&) override { notifyHost(); }
    void notifyHost();

    juce::AudioProcessorEditor& editor;
};

} // namespace Sampler
