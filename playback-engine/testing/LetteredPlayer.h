// Helps to test which regions of an SFZ text are playing. Each sample has a letter as its name, so a test can write
// down the expected samples as a string.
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

// The pedal is down if its value is 64 or more.
inline constexpr Midi pedalDown = controller(64, 64);
inline constexpr Midi pedalUp = controller(64, 63);
inline constexpr Midi allSoundOff = controller(120, 0);

/// A pause in seconds. After this time, a new note no longer counts as part of the last chord.
inline constexpr double apart = 0.02;

/// One step of a test: the events that are sent, and the letters of the samples that should play after them.
struct Step
{
    std::vector<Midi> events;
    const char* sounding;
    double rest = 0; ///< The pause before the events, in seconds.
};

/// The samples "a" to "d" have constant levels, which are powers of two. So the level of the output shows which samples
/// are playing.
///
/// In an SFZ text for this class, "[a" begins a region with the sample "a". "[a!" also begins such a region, but it
/// ends after about 30 ms.
class LetteredPlayer : public TestPlayer
{
public:
    LetteredPlayer();

    uint32_t loadRegions(std::string_view text, uint8_t channel = 0);

    /// Renders 20 ms, and then returns one letter for each voice that is playing. The letters are recognised by the
    /// level of the output. So don't play a sample more than three times at once: four voices with the sample "a" are
    /// as loud as one voice with the sample "b".
    std::string sounding();
    std::string play(const std::vector<Midi>& events);
    /// Like play(), but renders another 30 ms before it listens. Use this if you release a key while another key is
    /// held: in a legato patch, the held note only sounds again after 20 ms.
    std::string playAndWait(const std::vector<Midi>& events);
    /// Presses and releases a key. Returns the letters that play while the key is down.
    std::string tap(uint8_t key);

    velmo_result prepareLegato(std::vector<uint32_t> from, std::vector<uint32_t> to, int8_t controller = -1,
                               int8_t value = -1);
    /// Activates the patches `to` instead of the patches `from`, as when the user changes the articulation. If a patch
    /// in `from` is holding a note, a legato transition leads from this note to the next one.
    void switchOver(const std::vector<uint32_t>& from, const std::vector<uint32_t>& to);
    void switchOver(uint32_t from, uint32_t to) { switchOver(std::vector{from}, std::vector{to}); }
};

// Two articulations. Each has a region for held notes (a or c), and a short transition to the note two semitones higher
// (b or d).
inline constexpr const char* oldArticulation = "[a group=1 off_by=1 [b! last_note_interval=2";
inline constexpr const char* newArticulation = "[c trigger=legato [d! last_note_interval=2";

/// Adds silent transitions to the regions, for intervals of two and four semitones. All regions, including the
/// transitions, cut off the previous note.
std::string withTransitions(const std::string& regions);
/// Adds silent transitions to the regions, for intervals of up to five semitones. Only these transitions cut off the
/// previous note. So after a larger interval, the previous note continues.
std::string withCuttingTransitions(const std::string& regions);

} // namespace test
