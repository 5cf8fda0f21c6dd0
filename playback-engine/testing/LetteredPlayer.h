// A player whose samples are letters, so that a test can write down which regions sound.
#pragma once

#include "testing/TestPlayer.h"

#include <string_view>

namespace test
{

constexpr Midi on(uint8_t key, uint8_t velocity = 100, uint8_t channel = 1)
{
    return noteOn(key, velocity, channel);
}

constexpr Midi off(uint8_t key, uint8_t channel = 1)
{
    return noteOff(key, channel);
}

// As close to each other as they come.
inline constexpr Midi pedalDown = controller(64, 64);
inline constexpr Midi pedalUp = controller(64, 63);
inline constexpr Midi allSoundOff = controller(120, 0);

/// In seconds. After such a rest a note is no part of the chord before.
inline constexpr double apart = 0.02;

/// Events, and then the letters that sound.
struct Step
{
    std::vector<Midi> events;
    const char* sounding;
    double rest = 0; ///< Before the events, in seconds.
};

/// The samples "a" to "d" are constants and powers of two, so the output names them.
///
/// In a text "[a" begins a region with the sample "a", and "[a!" one that is over after one step.
class LetteredPlayer : public TestPlayer
{
public:
    LetteredPlayer();

    uint32_t loadRegions(std::string_view text, uint8_t channel = 0);

    /// One letter for each voice that sounds after 21 ms, up to three of a sample.
    std::string sounding();
    std::string play(const std::vector<Midi>& events);
    /// Long enough for a legato line to go back.
    std::string playAndWait(const std::vector<Midi>& events);
    /// What sounds while the key is down.
    std::string tap(uint8_t key);

    velmo_result prepareLegato(std::vector<uint32_t> from, std::vector<uint32_t> to, int8_t controller = -1,
                               int8_t value = -1);
    /// A held note goes over with the articulation.
    void switchOver(uint32_t from, uint32_t to);
};

// An articulation with a sustain for first notes (a or c) and a transition a tone up (b or d).
inline constexpr const char* oldArticulation = "[a group=1 off_by=1 [b! last_note_interval=2";
inline constexpr const char* newArticulation = "[c trigger=legato [d! last_note_interval=2";

/// A line in which every note up to four semitones away cuts off the one before, by a transition that itself is silent.
std::string withTransitions(const std::string& regions);
/// The same as instruments have it: only the transitions cut off, and a leap leaves the note before it alone.
std::string withCuttingTransitions(const std::string& regions);

} // namespace test
