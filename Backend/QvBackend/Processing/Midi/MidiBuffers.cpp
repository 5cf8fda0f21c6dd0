#include "QvBackend/Processing/Midi/MidiBuffers.h"

#include <algorithm>
#include <cmath>

namespace Sampler
{

void moveEvents(juce::MidiBuffer& source, juce::MidiBuffer& destination)
{
    for (const auto event : source)
        destination.addEvent(event.data, event.numBytes, std::max(event.samplePosition, 0));
    source.clear();
}

void carryOver(juce::MidiBuffer& late, juce::MidiBuffer& destination)
{
    for (const auto event : late)
        destination.addEvent(event.data, event.numBytes, 0);
    late.clear();
}

void spreadOver(juce::MidiBuffer& queue, juce::MidiBuffer& block, int start, int count)
{
    const double first = queue.getFirstEventTime();
    const double scale = count / (queue.getLastEventTime() - first + 1.0);
    for (const auto event : queue)
    {
        // Unlike std::round, this takes a tie to the even number.
        const auto offset = static_cast<int>(std::nearbyint(scale * (event.samplePosition - first)));
        block.addEvent(event.data, event.numBytes, start + std::max(0, std::min(offset, count - 1)));
    }
    queue.clear();
}

} // namespace Sampler
