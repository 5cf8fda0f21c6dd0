#include "QvBackend/Processing/Midi/GeneratedMidiQueue.h"

#include <algorithm>
#include <limits>

namespace Sampler
{

void GeneratedMidiQueue::inject(const juce::MidiBuffer& midi, const NoteSenders& senders)
{
    if (!senders.maySend())
        return;
    const juce::ScopedLock held(lock);
    // Add the new events after all queued events, whatever their time stamps are. Otherwise the note-offs of a second
    // chord could come before the note-ons of the first chord.
    const std::int64_t shift = endTime;
    for (const auto event : midi)
    {
        if (event.samplePosition < 0)
            continue;
        const auto time = std::min<std::int64_t>(shift + event.samplePosition, std::numeric_limits<int>::max());
        appendEvent(events, event, static_cast<int>(time), senders.getBytes());
        endTime = time + 1;
    }
}

void GeneratedMidiQueue::drainInto(juce::MidiBuffer& block, int start, int count)
{
    const juce::ScopedLock held(lock);
    spreadOver(events, block, start, count);
    endTime = 0;
}

} // namespace Sampler
