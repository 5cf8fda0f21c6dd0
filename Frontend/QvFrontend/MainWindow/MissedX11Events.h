// Handles X11 events that JUCE has overlooked.

#pragma once

#include <juce_events/juce_events.h>

namespace Sampler
{

/// JUCE checks for events only when new data arrives from the X server. But while Xlib waits for the reply to a
/// request, it reads earlier events too, and stores them in its queue. JUCE would handle them only after the next
/// event. Until then, a closed menu could stay on the screen, or a key could seem to be held. So this class regularly
/// checks the queue.
class MissedX11Events : private juce::Timer
{
public:
    MissedX11Events();
    ~MissedX11Events() override;

private:
    void timerCallback() override;
};

} // namespace Sampler
