// Each instance of the player has this mutex, and locks it while it processes MIDI events. MIDI processing uses the
// list of instruments and some other lists. So the mutex is also locked while one of these lists changes.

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
