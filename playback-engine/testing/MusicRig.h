// Helps to test adaptive music: creates audio files, builds themes, queues events, and records the output.
#pragma once

#include "support/Files.h"
#include "support/Tones.h"
#include "testing/ProbeReader.h"
#include "testing/TestMixer.h"
#include "velmo_music.h"

#include <filesystem>
#include <mutex>
#include <string>
#include <vector>

namespace test
{

/// At 48000 Hz, 120 bpm and a 4/4 time signature.
inline constexpr uint32_t beatFrames = 24'000;
inline constexpr uint32_t barFrames = 4 * beatFrames;

/// These functions return the paths of MIDI files from the Debian package openttd-openmsx.
std::vector<std::filesystem::path> installedMidiFiles();
std::string installedMidiFile(const std::string& name);

/// Returns the bytes of a MIDI file. Adds an end-of-track event to each track.
std::string midiFileOf(const std::vector<std::vector<uint8_t>>& tracks, uint16_t division = 96);

/// The mixer already has a theme with the name "t". The functions throw if the engine returns an error.
class MusicRig
{
public:
    struct Settings
    {
        uint16_t bars = 2;
        double bpm = 120;
        uint16_t blockFrames = 500;
        const velmo_memory_functions* memory = nullptr;
        const char* basePath = nullptr; ///< If this is null, `folder` is used.
    };

    explicit MusicRig(const Settings& settings);
    MusicRig() : MusicRig(Settings{}) {}
    ~MusicRig();

    operator velmo_mixer*() const { return mixer; }

    /// These two functions write a Wave file and return its name.
    std::string write(const Audio& audio);
    std::string writeConstant(float value, uint32_t frames);

    /// These two functions also add the track if it doesn't exist yet. If the name of the file ends in ".mid", they add
    /// a MIDI track, otherwise an audio track.
    void addSegment(const velmo_source_filter& source, const std::string& file, uint16_t bar, uint16_t bars);
    void addStinger(const velmo_source_filter& source, const std::string& file);
    /// Adds a loop that plays a constant value during the whole theme.
    void addConstantLoop(const velmo_source_filter& source, float value);

    void setOption(const velmo_source_filter& scope, int32_t option, double value);
    void setOption(const velmo_source_filter& scope, int32_t option, int32_t value);
    void setOption(const velmo_source_filter& scope, int32_t option, bool value);

    /// Adds the SFZ player "x", which plays a looped tone on every key. All MIDI tracks of the theme "t" are sent to
    /// it.
    void addPlayer();
    /// Adds a sample cache and a preloader pool.
    void addPool();

    void start(const velmo_event& event = {.level = 1});
    void queue(const velmo_event& event);
    /// Renders whole blocks until `heard` contains at least this number of frames.
    void renderUntil(size_t frames);
    velmo_result renderBlock();

    /// Returns the messages that the diagnostics callback has received.
    std::vector<std::string> reports() const;

    TempDir folder;
    ProbeReader reader;
    std::vector<float> heard; ///< The left channel of the bus "main" since the start.

private:
    void addTrackFor(const velmo_source_filter& source, const std::string& file, bool isLoop);

    mutable std::mutex mutex;
    std::vector<std::string> received;
    int fileCount = 0;

public:
    TestMixer mixer; ///< The last member, so that its worker threads end before the other members are destroyed.
};

/// Writes the audio, MIDI and SFZ files for `buildBand` into the folder.
void writeBandFiles(const std::filesystem::path& folder);
/// Adds elements of every kind to a mixer that already has the theme "t". The action preset "begin" starts the music.
/// The preset "travel" changes to the theme "night" and back. Returns the first error.
velmo_result buildBand(velmo_mixer* mixer);

} // namespace test
