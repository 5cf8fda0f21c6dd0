#include "Voicing.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace piano
{
namespace
{

using Channels = std::array<std::vector<float>, 2>;

/// The RMS level in dB of a note at full velocity. It is so low that several chords of ten notes can sound at the same
/// time without clipping.
constexpr double fullLevel = -26.5;
/// High notes fade away quickly. If they had the same level as the others, their attack would be too loud. So the level
/// is reduced from this key on.
constexpr int trebleKey = 76;
constexpr double trebleDecibelsPerKey = -0.3;

constexpr double releaseDecibels = -33;

constexpr double roomDecibels = -12;
constexpr double roomWidth = -1;
constexpr double roomCutoff = 2200;
constexpr double roomFadeInSeconds = 0.03;

double getLevel(int key, const Layer& layer)
{
    return fullLevel + trebleDecibelsPerKey * std::max(0, key - trebleKey) +
           20 * std::log10(getLoudness(layer.velocities.high));
}

/// Returns a delay between 23 and 39 ms. If all notes had the same delay, the result would sound like a comb filter.
double getRoomDelay(int key)
{
    return 0.023 + 0.001 * (key * 7 % 17);
}

Channels makeChannels(const Recording& recording, std::size_t start, double decibels, double width)
{
    const double gain = std::pow(10, decibels / 20);
    Channels channels;
    for (std::size_t frame = start; frame < recording.mid.size(); ++frame)
    {
        const double mid = gain * recording.mid[frame], side = gain * width * recording.side[frame];
        channels[0].push_back(static_cast<float>(mid + side));
        channels[1].push_back(static_cast<float>(mid - side));
    }
    return channels;
}

/// A low-pass filter with 6 dB per octave.
void lowPass(std::vector<float>& signal, double cyclesPerFrame)
{
    const double gain = std::tan(std::numbers::pi * cyclesPerFrame), share = gain / (1 + gain);
    double state = 0;
    for (float& value : signal)
    {
        const double change = share * (value - state);
        value = static_cast<float>(state + change);
        state += 2 * change;
    }
}

void fadeIn(std::vector<float>& signal, std::size_t frames)
{
    for (std::size_t frame = 0; frame < std::min(frames, signal.size()); ++frame)
        signal[frame] *= static_cast<float>(frame) / static_cast<float>(frames);
}

} // namespace

double getLoudness(int velocity)
{
    // Like in most instruments, the amplitude grows with the square of the velocity. The additional lift makes the
    // softest notes audible, at -37 dB.
    constexpr double lift = 16;
    return std::pow((velocity + lift) / (127 + lift), 2);
}

std::string getNoteName(int key, const Layer& layer)
{
    return "note " + std::to_string(key) + " " + layer.title;
}

std::string getReleaseName(int key)
{
    return "release " + std::to_string(key);
}

std::vector<Take> listTakes(const Survey& survey)
{
    std::vector<Take> takes;
    for (const Note& note : survey.notes)
        for (std::size_t layer = 0; layer < layers.size(); ++layer)
            takes.push_back({getNoteName(note.key, layers[layer]), note.samples[layer], note.key,
                             getLevel(note.key, layers[layer])});
    for (const auto& [key, sample] : survey.releases)
        takes.push_back({getReleaseName(key), sample, key, getLevel(key, layers.front()) + releaseDecibels});
    return takes;
}

Channels render(const Take& take, const Recording& recording, Position position)
{
    const double decibels = take.level - take.sample.level;
    if (position == Position::close)
        return makeChannels(recording, take.sample.offset, decibels, closeWidth);

    auto channels = makeChannels(recording, take.sample.offset, decibels + roomDecibels, roomWidth);
    for (auto& channel : channels)
    {
        lowPass(channel, roomCutoff / recording.sampleRate);
        fadeIn(channel, recording.toFrames(roomFadeInSeconds));
        channel.insert(channel.begin(), recording.toFrames(getRoomDelay(take.key)), 0.0f);
    }
    return channels;
}

} // namespace piano
