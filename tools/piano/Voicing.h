// How loud the piano is, and how each recording sounds at each microphone position. All of this is rendered into the
// samples, because a merge of positions mixes and measures nothing else.

#pragma once

#include "Recording.h"
#include "Survey.h"

namespace piano
{

enum class Position
{
    close,
    /// The same recordings as a far wall returns them: later, darker, with the sides swapped, and dying more slowly.
    room
};

/// The amplitude that a velocity is to have, 1 at 127. A layer's own is that of its highest velocity.
double getLoudness(int velocity);

/// One sample of every position.
struct Take
{
    std::string name;
    Sample sample;
    int key;
    /// dB RMS at the close position.
    double level;
};

std::string getNoteName(int key, const Layer& layer);
std::string getReleaseName(int key);

/// Release noises have the level of the softest layer, since that is the one whose loudness they count for.
std::vector<Take> listTakes(const Survey& survey);

/// The left and the right channel, from the take's offset on.
std::array<std::vector<float>, 2> render(const Take& take, const Recording& recording, Position position);

} // namespace piano
