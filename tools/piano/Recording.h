// Reads the stereo recording of a piano note. Measures when the note begins, how loud it is, and how far it is out of
// tune.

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

/// Reads the whole file, or exactly this number of seconds. If the file is shorter, the rest is silence. Throws an
/// exception if the file is silent or can't be read.
Recording readRecording(const std::filesystem::path& file, std::optional<double> seconds = {});

/// Changes the stereo width, like the SFZ opcode `width`. A width of 1 changes nothing.
void setWidth(Recording& recording, double width);

/// Returns a frame shortly before the hammer hits the string. Ignores the earlier noises of the key.
int findStart(const Recording& recording);

/// Returns the frame at which `recording` has to start to be in phase with `model`, which starts at `modelStart`. The
/// result is at most `reach` frames away from `start`.
int alignStart(const Recording& recording, int start, int reach, const Recording& model, int modelStart);

/// Returns the RMS level of the first 0.3 seconds after `start`, in dB. The beginning of a note determines how loud the
/// note seems.
double measureLevel(const Recording& recording, int start);

/// Finds the strongest partial near `frequency`, and returns its detuning in cents. The result is positive if the
/// partial is higher than `frequency`.
int measureDetuning(const Recording& recording, int start, double frequency);

} // namespace piano
