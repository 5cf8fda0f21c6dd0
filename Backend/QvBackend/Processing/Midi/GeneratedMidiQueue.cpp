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
    // Add the new events after all queued events, whatever their time stamps are. For example, a second chord begins
    // with the note-offs of the first chord. If they came before the first chord's note-ons, its notes would never end.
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
