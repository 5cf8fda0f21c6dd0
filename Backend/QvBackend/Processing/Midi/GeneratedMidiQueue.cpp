#include "QvBackend/Processing/Midi/GeneratedMidiQueue.h"

#include <algorithm>
#include <cstdint>
#include <limits>

namespace Sampler
{

void GeneratedMidiQueue::inject(const juce::MidiBuffer& midi)
{
    const juce::ScopedLock held(lock);
    // Interleaved, a second chord's note-offs would overtake the first one's note-ons.
    const std::int64_t shift = events.isEmpty() ? 0 : events.getLastEventTime() + std::int64_t{1};
    for (const auto event : midi)
    {
        const auto time = std::min<std::int64_t>(shift + event.samplePosition, std::numeric_limits<int>::max());
        if (event.samplePosition >= 0)
            events.addEvent(event.data, event.numBytes, static_cast<int>(time));
    }
}

void GeneratedMidiQueue::drainInto(juce::MidiBuffer& block, int start, int count)
{
    const juce::ScopedLock held(lock);
    spreadOver(events, block, start, count);
}

} // namespace Sampler
