// Finds the recordings that the piano needs. Measures when the sound begins in each recording, how loud it is, and how
// far it is out of tune.

#pragma once

#include <array>
#include <filesystem>
#include <string>
#include <vector>

namespace piano
{

struct Range
{
    int low, high;
};

inline constexpr Range allKeys{21, 108};

struct Layer
{
    const char* title;
    /// Each note was recorded with 16 different strengths. This is the number of the strength that the layer uses.
    int strength;
    Range velocities;
    /// When the layers crossfade, this is the velocity at which only this layer is heard.
    int centre;
};

inline constexpr std::array<Layer, 6> layers{{{"pp", 1, {1, 30}, 1},
                                              {"p", 4, {31, 47}, 26},
                                              {"mp", 7, {48, 66}, 51},
                                              {"mf", 10, {67, 88}, 76},
                                              {"f", 13, {89, 110}, 101},
                                              {"ff", 16, {111, 127}, 126}}};

/// The two microphones were so far apart that some notes reached them in opposite phase. In mono, these notes would
/// disappear. So the stereo width of the samples for the close microphone position is multiplied by this factor. The
/// levels and the tuning are measured with the same width.
inline constexpr double closeWidth = 0.6;

struct Sample
{
    std::filesystem::path file;
    int offset = 0;
    /// The result of measureLevel() for this file and offset, in dB.
    double level = 0;
};

struct Note
{
    int key = 0;
    /// The keys that play this recording.
    Range keys{};
    /// By how many cents the pitch of the recording has to be changed.
    int tune = 0;
    std::array<Sample, layers.size()> samples{};
};

struct ReleaseNoise
{
    int key = 0;
    Sample sample{};
};

struct Survey
{
    std::vector<Note> notes;
    std::vector<ReleaseNoise> releases;
};

/// Returns the npm packages that contain the recordings.
std::vector<std::string> getPackageNames();

// These functions return the paths of the recordings, relative to the folder "node_modules". Notes were only recorded
// for every third key, beginning with key 21.
std::filesystem::path getNotePath(int key, const Layer& layer);
std::filesystem::path getReleasePath(int key);

/// Uses all cores of the processor. Throws an exception if a recording is missing, silent, or can't be read.
Survey surveyRecordings(const std::filesystem::path& modules, Range keys);

} // namespace piano
