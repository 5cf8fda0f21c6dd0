// Keeps the sections that run inside the audio from taking all of the time.

#pragma once

#include "QvBackend/Scripting/ScriptEvent.h"

namespace Sampler
{

/// While they run nothing can be loaded or removed, and no other section runs. So all those of an instance together may
/// take the time of one section at once, but only a tenth of the time in the long run. Under the MIDI mutex.
class NoteSectionTime
{
public:
    /// The sections that run on this thread while it exists.
    class Block
    {
    public:
        /// An export waits for them, and so has all the time.
        Block(NoteSectionTime& instanceTime, bool isExported);
        ~Block();
        Block(const Block&) = delete;
        Block& operator=(const Block&) = delete;

    private:
        NoteSectionTime& time;
        const ScriptEvent event;
    };

private:
    static constexpr double full = 1000 * ScriptEvent::sectionSeconds;

    juce::RelativeTime refill(bool isExported);

    /// In milliseconds.
    double left = full, refilledAt = 0;
};

} // namespace Sampler
