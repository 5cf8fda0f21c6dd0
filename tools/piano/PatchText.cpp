#include "PatchText.h"

#include <algorithm>
#include <cmath>
#include <iomanip>
#include <sstream>

namespace piano
{
namespace
{

/// From this key on, the strings have no dampers.
constexpr int lowestUndampedKey = 89;
/// Below this key, the strings get heavier and heavier, so it takes longer to damp them.
constexpr int bassKey = 60;
constexpr double dampingSecondsPerBassKey = 0.015;
constexpr double roomDecaySeconds = 1.6;

/// Returns the velocities at which this layer is louder than the others in a crossfade.
Range getCrossfadedVelocities(std::size_t layer)
{
    const auto getEnd = [](std::size_t lower) { return (layers[lower].centre + layers[lower + 1].centre) / 2; };
    return {layer > 0 ? getEnd(layer - 1) + 1 : 0, layer + 1 < layers.size() ? getEnd(layer) : 127};
}

class PatchWriter
{
public:
    PatchWriter(Dynamics wantedDynamics, Position atPosition, const SamplePaths& samplePaths)
        : dynamics(wantedDynamics), position(atPosition), samples(samplePaths)
    {
        text << std::setprecision(4);
    }

    void addNotes(const std::vector<Note>& notes, std::size_t layer)
    {
        // Fade out at the end of each recording. Otherwise, there would be a click if the key is held until the end.
        beginGroup(layer) << " amp_fade_out=0.5";
        for (const Note& note : notes)
            addNote(note, layer);
    }

    void addReleases(const std::vector<ReleaseNoise>& releases, std::size_t layer)
    {
        // A key makes this noise when it is released, even if the sustain pedal is down.
        beginGroup(layer) << " trigger=release_key rt_decay=2 amp_fade_in=0.003 amp_fade_out=0.05";
        const double gain = getLoudness(layers[layer].velocities.high) / getLoudness(layers.front().velocities.high);
        text << " volume=" << 20 * std::log10(gain);
        for (const ReleaseNoise& release : releases)
            beginRegion(getReleaseName(release.key)) << " key=" << release.key;
    }

    /// Adds a group that never plays. When the player merges microphone positions, it reads the velocity range of the
    /// layer from this group. The groups that play have no velocity ranges, because crossfaded layers overlap.
    void declareCrossfadedLayer(const std::vector<Note>& notes, std::size_t layer)
    {
        const auto [low, high] = getCrossfadedVelocities(layer);
        text << "\n\n<group> hikey=-1 lovel=" << low << " hivel=" << high;
        for (const Note& note : notes)
            beginRegion(getNoteName(note.key, layers[layer]));
    }

    std::string finish() const { return text.str() + '\n'; }

private:
    std::ostream& beginGroup(std::size_t layer)
    {
        text << "\n\n<group>";
        if (dynamics == Dynamics::switched)
            addVelocityCurve(layers[layer].velocities);
        else
            addCrossfades(layer);
        return text;
    }

    /// The samples of a layer already have the right volume for the highest velocity of this layer. So the curve only
    /// reduces the volume for the lower velocities.
    void addVelocityCurve(Range velocities)
    {
        const auto [low, high] = velocities;
        text << " lovel=" << low << " hivel=" << high;
        for (const int velocity : {low, (2 * low + high) / 3, (low + 2 * high) / 3, high})
            text << " amp_velcurve_" << velocity << '=' << getLoudness(velocity) / getLoudness(high);
    }

    /// The crossfades are linear, because the samples of all layers are in phase. Equal-power crossfades would be too
    /// loud in the middle.
    void addCrossfades(std::size_t layer)
    {
        text << " amp_veltrack=0 xf_velcurve=gain";
        if (layer > 0)
            text << " xfin_lovel=" << layers[layer - 1].centre << " xfin_hivel=" << layers[layer].centre;
        if (layer + 1 < layers.size())
            text << " xfout_lovel=" << layers[layer].centre << " xfout_hivel=" << layers[layer + 1].centre;
    }

    std::ostream& beginRegion(const std::string& take) { return text << "\n<region> sample=" << samples.at(take); }

    void addNote(const Note& note, std::size_t layer)
    {
        beginRegion(getNoteName(note.key, layers[layer])) << " lokey=" << note.keys.low << " hikey=" << note.keys.high
                                                          << " pitch_keycenter=" << note.key << " tune=" << note.tune;

        // The player replaces `ampeg_release` with the user's setting, but keeps `ampeg_vel2release`. So this opcode
        // contains the additional release time of the bass strings and of the room.
        if (note.key < lowestUndampedKey)
            text << " ampeg_vel2release="
                 << dampingSecondsPerBassKey * std::max(0, bassKey - note.key) +
                        (position == Position::room ? roomDecaySeconds : 0);
        else
            text << " loop_mode=one_shot";
    }

    const Dynamics dynamics;
    const Position position;
    const SamplePaths& samples;
    std::ostringstream text{"// Written by vesk-piano.", std::ios::ate};
};

} // namespace

std::string makePatchText(const Survey& survey, Dynamics dynamics, Position position, const SamplePaths& samples)
{
    PatchWriter writer(dynamics, position, samples);
    for (std::size_t layer = 0; layer < layers.size(); ++layer)
    {
        writer.addNotes(survey.notes, layer);
        writer.addReleases(survey.releases, layer);
        if (dynamics == Dynamics::crossfaded)
            writer.declareCrossfadedLayer(survey.notes, layer);
    }
    return writer.finish();
}

} // namespace piano
