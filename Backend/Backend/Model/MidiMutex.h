// The lock under which an instance handles MIDI, and under which the lists that MIDI walks are changed.

#pragma once

#include "InheritingMutex.h"

#include <mutex>

namespace Sampler
{

/// It knows its owner: a script that sends MIDI from inside it has to queue the events instead.
class MidiMutex : public threading::InheritingMutex
{
public:
    /// For code that is called both with and without the mutex. The result owns nothing when the caller already does.
    [[nodiscard]] std::unique_lock<MidiMutex> lockUnlessHeld()
    {
        return isHeldByThisThread() ? std::unique_lock<MidiMutex>() : std::unique_lock(*this);
    }
};

} // namespace Sampler
