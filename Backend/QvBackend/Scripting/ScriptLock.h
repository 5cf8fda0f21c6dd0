// What keeps the scripts of one instance from running at the same time.

#pragma once

#include "InheritingMutex.h"

namespace Sampler
{

/// One for the instance, because globals share objects between its instruments' engines. It comes after the MIDI mutex:
/// its holder may only try that one.
class ScriptLock
{
public:
    /// One run of a script. It may begin inside another on the same thread, as when a script's note runs a section.
    class Run
    {
    public:
        /// Waits for another thread's run. Throws a juce::String when that outlasts every time limit: it then waits for
        /// something of this thread's, and giving up is the only way out.
        explicit Run(ScriptLock& instanceLock);
        ~Run() { scriptLock.unlock(); }
        Run(const Run&) = delete;
        Run& operator=(const Run&) = delete;

    private:
        ScriptLock& scriptLock;
    };

    /// False when another thread runs a script, and goes on for more than a moment.
    bool isFree();

    // For what changes an engine between runs.
    void lock() { mutex.lock(); }
    void unlock() { mutex.unlock(); }

private:
    threading::InheritingMutex mutex;
};

} // namespace Sampler
