// Which of the installed recordings the piano uses, and what has to be known of each to play it.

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
    /// Which of the 16 strengths at which every note was recorded.
    int strength;
    Range velocities;
    /// Where it sounds alone when the layers crossfade.
    int centre;
};

inline constexpr std::array<Layer, 6> layers{{{"pp", 1, {1, 30}, 1},
                                              {"p", 4, {31, 47}, 26},
                                              {"mp", 7, {48, 66}, 51},
                                              {"mf", 10, {67, 88}, 76},
                                              {"f", 13, {89, 110}, 101},
                                              {"ff", 16, {111, 127}, 126}}};

/// The microphones stood so far apart that some notes reach them in opposite phase, and would vanish in mono. The
/// samples are rendered, and therefore measured, at this part of their width.
inline constexpr double closeWidth = 0.6;

struct Sample
{
    std::filesystem::path file;
    int offset = 0;
    /// dB, from the offset on.
    double level = 0;
};

struct Note
{
    int key = 0;
    /// The keys that it plays.
    Range keys{};
    /// The cents that it has to be moved by.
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

/// The npm packages that hold the recordings.
std::vector<std::string> getPackageNames();

// Where the recordings lie, seen from the folder "node_modules". Every third key from 21 on has notes.
std::filesystem::path getNotePath(int key, const Layer& layer);
std::filesystem::path getReleasePath(int key);

/// Works on all cores. Throws when a recording is missing, unreadable or silent.
Survey surveyRecordings(const std::filesystem::path& modules, Range keys);

} // namespace piano
