// Hands the windows those events of the X server that the message loop has missed.

#pragma once

#include <juce_events/juce_events.h>

namespace Sampler
{

/// JUCE looks for events only when its connection has something to read. But whenever Xlib waits for an answer, it also
/// reads the events that came before, and they lie in its queue until the user next moves: a closed menu stays on the
/// screen, or a key stays down.
class StrandedEvents : private juce::Timer
{
public:
    StrandedEvents();
    ~StrandedEvents() override;

private:
    void timerCallback() override;
};

} // namespace Sampler
