// Prevents two scripts of the same player from running at the same time.

#pragma once

#include "InheritingMutex.h"

namespace Sampler
{

/// All instruments of a player share one ScriptLock, because their scripts can share objects through global variables.
///
/// The audio thread locks the MIDI mutex first and then this lock. To prevent a deadlock, a thread that has this lock
/// must not wait for the MIDI mutex. It may only try to lock it.
class ScriptLock
{
public:
    /// While this object exists, other threads can't run scripts. The same thread can create another Run, for example
    /// if a script sends a note, and another script responds to this note.
    class Run
    {
    public:
        /// Waits until no other thread runs a script. If that takes longer than any script is allowed to run, the two
        /// threads must be waiting for each other. To end this deadlock, the constructor throws a `juce::String`.
        explicit Run(ScriptLock& instanceLock);
        ~Run() { scriptLock.unlock(); }
        Run(const Run&) = delete;
        Run& operator=(const Run&) = delete;

    private:
        ScriptLock& scriptLock;
    };

    /// Waits for a moment if another thread is running a script. Returns false if the script is still running after
    /// that.
    bool isFree();

    // Lock this while you change a JavaScript engine. lock() waits until no other thread is running a script. Other
    // threads can't run scripts until you call unlock().
    void lock() { mutex.lock(); }
    void unlock() { mutex.unlock(); }

private:
    threading::InheritingMutex mutex;
};

} // namespace Sampler
