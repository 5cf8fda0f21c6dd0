/*
 * Listens to the mouse in an editor and reports its events to the host as changed state that isn't
 * a parameter.
 */
#include "UnsavedWorkNotifier.h"

namespace Sampler
{

UnsavedWorkNotifier::UnsavedWorkNotifier(juce::AudioProcessorEditor& watchedEditor) : editor(watchedEditor)
{
    // `true` includes nested components, where most clicks land.
    editor.addMouseListener(this, true);
}

UnsavedWorkNotifier::~UnsavedWorkNotifier()
{
    editor.removeMouseListener(this);
}

void UnsavedWorkNotifier::notifyHost()
{
    editor.processor.updateHostDisplay(juce::AudioProcessor::ChangeDetails().withNonParameterStateChanged(true));
}

} // namespace Sampler
