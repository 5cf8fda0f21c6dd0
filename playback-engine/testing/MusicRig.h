// A mixer for tests of the music, whose files lie in a folder of their own: build themes, queue events, and listen.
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

/// At 48000 Hz and 120 bpm in 4/4.
inline constexpr uint32_t beatFrames = 24'000;
inline constexpr uint32_t barFrames = 4 * beatFrames;

/// The 31 pieces of a Debian package.
std::vector<std::filesystem::path> installedMidiFiles();
std::string installedMidiFile(const std::string& name);

/// A Standard MIDI File of tracks that are given without their end.
std::string midiFileOf(const std::vector<std::vector<uint8_t>>& tracks, uint16_t division = 96);

/// The mixer has the theme "t", whose tracks the functions mean unless they say otherwise. Whatever it refuses is
/// thrown.
class MusicRig
{
public:
    struct Settings
    {
        uint16_t bars = 2;
        double bpm = 120;
        uint16_t blockFrames = 500;
        const velmo_memory_functions* memory = nullptr;
        const char* basePath = nullptr; ///< Null for `folder`.
    };

    explicit MusicRig(const Settings& settings);
    MusicRig() : MusicRig(Settings{}) {}
    ~MusicRig();

    operator velmo_mixer*() const { return mixer; }

    /// These two write a Wave file and answer its name.
    std::string write(const Audio& audio);
    std::string writeConstant(float value, uint32_t frames);

    /// Each adds the track too if need be: for MIDI where the name ends in ".mid".
    void addSegment(const velmo_source_filter& source, const std::string& file, uint16_t bar, uint16_t bars);
    void addStinger(const velmo_source_filter& source, const std::string& file);
    /// One value over the whole theme.
    void addConstantLoop(const velmo_source_filter& source, float value);

    void setOption(const velmo_source_filter& scope, int32_t option, double value);
    void setOption(const velmo_source_filter& scope, int32_t option, int32_t value);
    void setOption(const velmo_source_filter& scope, int32_t option, bool value);

    /// The SFZ player "x" with a looped tone on every key, as the output of every MIDI track.
    void addPlayer();
    /// A sample cache with a preloader pool.
    void addPool();

    void start(const velmo_event& event = {.level = 1});
    void queue(const velmo_event& event);
    /// Renders whole blocks until `heard` has so many frames.
    void renderUntil(size_t frames);
    /// One block, with the render's own result.
    velmo_result renderBlock();

    /// What the diagnostics callback was told.
    std::vector<std::string> reports() const;

    TempDir folder;
    ProbeReader reader;
    std::vector<float> heard; ///< The left channel of "main" since the start.

private:
    void addTrackFor(const velmo_source_filter& source, const std::string& file, bool isLoop);

    mutable std::mutex mutex;
    std::vector<std::string> received;
    int fileCount = 0;

public:
    TestMixer mixer; ///< Last, so that its workers end before what they use.
};

/// Writes the files for `buildBand` into the folder: Wave, Vorbis, MIDI and SFZ.
void writeBandFiles(const std::filesystem::path& folder);
/// Gives a mixer that has the theme "t" every kind of element. The action preset "begin" starts it, and "travel" goes
/// to the theme "night" and back. The first failure ends the building.
velmo_result buildBand(velmo_mixer* mixer);

} // namespace test
