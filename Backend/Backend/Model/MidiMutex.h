// The mutex that an instance of the player locks while it processes MIDI events. Also lock it while you change a list
// that is read for this purpose.

#pragma once

#include "InheritingMutex.h"

#include <mutex>

namespace Sampler
{

/// A thread can ask whether it already holds this mutex. This is necessary for scripts: if a script sends new MIDI
/// events while it processes one, the new events have to be queued.
class MidiMutex : public threading::InheritingMutex
{
public:
    /// For functions that are called both with and without a locked mutex. If this thread already holds the mutex,
    /// returns an empty lock.
    [[nodiscard]] std::unique_lock<MidiMutex> lockUnlessHeld()
    {
        return isHeldByThisThread() ? std::unique_lock<MidiMutex>() : std::unique_lock(*this);
    }
};

} // namespace Sampler
