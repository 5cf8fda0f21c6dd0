// Who has sent a note that is on its way to the instruments: the queues between the threads hold only its bytes.

#pragma once

#include "Backend/Model/Cause.h"

#include <juce_audio_basics/juce_audio_basics.h>

#include <array>
#include <atomic>

namespace Sampler
{

/// Any thread: no locks, no allocation. It holds nothing but notes. Of two equal ones that are under way at once, the
/// later sender counts.
class NoteCauses
{
public:
    /// The notes are sent by what this thread is doing.
    void remember(const juce::MidiBuffer& midi)
    {
        for (const auto event : midi)
            find(event) = currentCause;
    }

    Cause take(const juce::MidiMessageMetadata& event) { return find(event).exchange(outsideCause); }

private:
    std::atomic<Cause>& find(const juce::MidiMessageMetadata& note)
    {
        // On or off and the channel, then the key.
        return causes[(note.data[0] & 0x1fu) << 7 | (note.data[1] & 0x7fu)];
    }

    std::array<std::atomic<Cause>, 32 * 128> causes{};
};

} // namespace Sampler
