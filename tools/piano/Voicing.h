// Decides how loud the piano is, and how each recording sounds at each microphone position. The result is stored in the
// samples, and not as opcodes in the SFZ texts. Otherwise, it would be lost when microphone positions are merged,
// because merging mixes the samples without their opcodes.

#pragma once

#include "Recording.h"
#include "Survey.h"

namespace piano
{

enum class Position
{
    close,
    /// The same recordings, as if a distant wall reflected them: later, darker, with left and right exchanged, and with
    /// a longer decay.
    room
};

/// Returns the amplitude for a velocity, relative to velocity 127. The samples of a layer have the amplitude of the
/// highest velocity in this layer.
double getLoudness(int velocity);

/// A recording of a note or of a release noise. render() turns it into the audio for each microphone position.
struct Take
{
    std::string name;
    Sample sample;
    int key;
    /// The RMS level of the sample for `Position::close`, in dB.
    double level;
};

std::string getNoteName(int key, const Layer& layer);
std::string getReleaseName(int key);

/// Returns the samples of all notes and of all release noises. The release noises have the level of the softest layer.
/// The patches make them louder for the other layers.
std::vector<Take> listTakes(const Survey& survey);

/// Returns the left and the right channel of the sample for this microphone position. Skips the frames of the recording
/// before `take.sample.offset`.
std::array<std::vector<float>, 2> render(const Take& take, const Recording& recording, Position position);

} // namespace piano
