// Notices when a program deletes its MIDI port and creates it again at once, as Rosegarden does when it opens a song.

#pragma once

#include <map>
#include <memory>
#include <string>

struct _snd_seq;

namespace Sampler
{

/// Message thread only.
class MidiPortCounter
{
public:
    /// Returns how often the port has been created since the first call of this function. `identifier` is the
    /// identifier that JUCE gives to the port. Call this function only if ALSA has found MIDI ports, because otherwise
    /// ALSA would print an error.
    int count(const std::string& identifier);

private:
    /// Receives ALSA's announcements of new ports. Null until the first call of count().
    std::shared_ptr<_snd_seq> sequencer;
    std::map<std::string, int> counts;
};

} // namespace Sampler
