// A stereo sound file, and what can be measured in it.

#pragma once

#include <filesystem>
#include <optional>
#include <vector>

namespace piano
{

struct Recording
{
    /// Half the sum and half the difference of the two channels.
    std::vector<float> mid, side;
    double sampleRate = 48000;

    int toFrames(double seconds) const { return static_cast<int>(seconds * sampleRate); }
};

/// The whole file, or exactly so many seconds: a shorter file is followed by silence. Throws when the file is
/// unreadable or silent.
Recording readRecording(const std::filesystem::path& file, std::optional<double> seconds = {});

/// Scales the stereo image as the opcode `width` does; 1 leaves it as it is.
void setWidth(Recording& recording, double width);

/// A frame shortly before the attack. What a finger or a key does before the hammer strikes doesn't count.
int findStart(const Recording& recording);

/// The frame within `reach` of `start` from which `recording` is most in phase with `model` from `modelStart`.
int alignStart(const Recording& recording, int start, int reach, const Recording& model, int modelStart);

/// The RMS level in dB of the time after `start` by which the ear judges how loud a struck note is.
double measureLevel(const Recording& recording, int start);

/// How many cents the strongest partial near `frequency` lies above it.
int measureDetuning(const Recording& recording, int start, double frequency);

} // namespace piano
