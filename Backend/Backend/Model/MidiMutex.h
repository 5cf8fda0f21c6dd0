// The mutex that an instance of the player locks while it processes MIDI events. If a list is read during this
// processing, lock the mutex before you change the list.

#pragma once

#include "InheritingMutex.h"

#include <mutex>

namespace Sampler
{

/// A thread can call isHeldByThisThread() to find out whether it is already processing MIDI events. This is necessary
/// for scripts: if a script sends new MIDI events while it processes one, the new events have to be queued.
class MidiMutex : public threading::InheritingMutex
{
public:
    /// Locks the mutex, unless this thread already holds it. In that case, returns an empty lock.
    [[nodiscard]] std::unique_lock<MidiMutex> lockUnlessHeld()
    {
        return isHeldByThisThread() ? std::unique_lock<MidiMutex>() : std::unique_lock(*this);
    }
};

} // namespace Sampler
