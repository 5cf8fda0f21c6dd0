// Who has sent a note that is on its way to the instruments: the queues between the threads hold only its bytes.

#pragma once

#include "Backend/Model/Cause.h"

#include <juce_audio_basics/juce_audio_basics.h>

#include <array>
#include <atomic>

namespace Sampler
{

/// Any thread: no locks, no allocation. It holds nothing but notes. Equal ones that are under way at once all count for
/// the last sender.
class NoteCauses
{
public:
    /// The notes are sent by what this thread is doing.
    void remember(const juce::MidiBuffer& midi)
    {
        for (const auto event : midi)
            change(event, [](const Sent& sent) { return Sent{currentCause, sent.count + 1}; });
    }

    Cause take(const juce::MidiMessageMetadata& event)
    {
        const auto sent = change(event,
                                 [](const Sent& before) {
                                     return before.count > 1 ? Sent{before.cause, before.count - 1} : Sent{};
                                 });
        return sent.cause;
    }

private:
    struct Sent
    {
        Cause cause = outsideCause;
        std::uint32_t count = 0;
    };

    /// Answers with what was there.
    Sent change(const juce::MidiMessageMetadata& note, Sent (*makeNext)(const Sent&))
    {
        // On or off and the channel, then the key.
        auto& place = places[(note.data[0] & 0x1fu) << 7 | (note.data[1] & 0x7fu)];
        Sent before = place;
        while (!place.compare_exchange_weak(before, makeNext(before)))
            continue;
        return before;
    }

    std::array<std::atomic<Sent>, 32 * 128> places{};
};

} // namespace Sampler
