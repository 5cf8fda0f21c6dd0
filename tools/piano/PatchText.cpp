#include "PatchText.h"

#include <algorithm>
#include <cmath>
#include <iomanip>
#include <sstream>

namespace piano
{
namespace
{

/// dB RMS of one note at full velocity. It leaves room for chords of ten of them, one after another under the pedal.
constexpr double fullLevel = -26.5;
/// Short strings die so soon that at the level of the others their attack would be piercing.
constexpr int trebleKey = 76;
constexpr double trebleDecibelsPerKey = -0.3;

constexpr double releaseDecibels = -33;
constexpr double roomDecibels = -12;

/// From here on the strings have no dampers.
constexpr int lowestUndampedKey = 89;
/// Below this key a damper needs longer for each heavier string.
constexpr int bassKey = 60;
constexpr double dampingSecondsPerBassKey = 0.015;
constexpr double roomDecaySeconds = 1.6;

double getLevel(int key, const Layer& layer)
{
    return fullLevel + trebleDecibelsPerKey * std::max(0, key - trebleKey) +
           20 * std::log10(getLoudness(layer.velocities.high));
}

/// Between 23 and 39 ms. One delay for all notes would be a comb filter, heard as a colour that they have in common.
double getRoomDelay(int key)
{
    return 0.023 + 0.001 * (key * 7 % 17);
}

class PatchWriter
{
public:
    PatchWriter(Dynamics wantedDynamics, Position atPosition, const std::string& folder)
        : dynamics(wantedDynamics), position(atPosition), samplesFolder(folder)
    {
        text << std::setprecision(4);
    }

    void addNotes(const std::vector<Note>& notes, std::size_t layer)
    {
        // No recording may end with a step, however long its key is held.
        beginGroup(layer) << " amp_fade_out=0.5";
        if (position == Position::room)
            text << " fil_type=lpf_1p cutoff=2200 amp_fade_in=0.03";
        for (const Note& note : notes)
            addNote(note, layer);
    }

    void addReleases(const std::vector<ReleaseNoise>& releases, std::size_t layer)
    {
        // A key makes its noise when it comes up, whatever the pedal does with the dampers.
        beginGroup(layer) << " trigger=release_key rt_decay=2 amp_fade_in=0.003 amp_fade_out=0.05";
        for (const auto& [key, sample] : releases)
            beginRegion(sample, getLevel(key, layers[layer]) + releaseDecibels) << " key=" << key;
    }

    std::string finish() const { return text.str() + '\n'; }

private:
    std::ostream& beginGroup(std::size_t layer)
    {
        text << "\n\n<group> width=" << (position == Position::close ? 100 * closeWidth : -100);
        if (dynamics == Dynamics::switched)
            addVelocityCurve(layers[layer].velocities);
        else
            addCrossfades(layer);
        return text;
    }

    /// Every layer follows its own stretch of one curve, so that there is no step where two of them meet.
    void addVelocityCurve(Range velocities)
    {
        const auto [low, high] = velocities;
        text << " lovel=" << low << " hivel=" << high;
        for (const int velocity : {low, (2 * low + high) / 3, (low + 2 * high) / 3, high})
            text << " amp_velcurve_" << velocity << '=' << getLoudness(velocity) / getLoudness(high);
    }

    /// The layers are in phase, so the fades are straight: with equal power they would swell.
    void addCrossfades(std::size_t layer)
    {
        text << " amp_veltrack=0 xf_velcurve=gain";
        if (layer > 0)
            text << " xfin_lovel=" << layers[layer - 1].centre << " xfin_hivel=" << layers[layer].centre;
        if (layer + 1 < layers.size())
            text << " xfout_lovel=" << layers[layer].centre << " xfout_hivel=" << layers[layer + 1].centre;
    }

    std::ostream& beginRegion(const Sample& sample, double level)
    {
        return text << "\n<region> sample=" << samplesFolder << '/' << sample.file.filename().string()
                    << " offset=" << sample.offset << " volume=" << level - sample.level;
    }

    void addNote(const Note& note, std::size_t layer)
    {
        const bool isRoom = position == Position::room;
        const double level = getLevel(note.key, layers[layer]) + (isRoom ? roomDecibels : 0);
        beginRegion(note.samples[layer], level) << " lokey=" << note.keys.low << " hikey=" << note.keys.high
                                                << " pitch_keycenter=" << note.key << " tune=" << note.tune;
        if (isRoom)
            text << " delay=" << getRoomDelay(note.key);

        // The player sets one release time for all notes, but keeps what the velocity adds to it.
        if (note.key < lowestUndampedKey)
            text << " ampeg_vel2release="
                 << dampingSecondsPerBassKey * std::max(0, bassKey - note.key) + (isRoom ? roomDecaySeconds : 0);
        else
            text << " loop_mode=one_shot last_same_note_fade_out=0.2";
    }

    const Dynamics dynamics;
    const Position position;
    const std::string samplesFolder;
    std::ostringstream text{"// Written by vesk-piano.", std::ios::ate};
};

} // namespace

double getLoudness(int velocity)
{
    // The usual square law, lifted so that the softest touch is 37 dB down instead of inaudible.
    constexpr double lift = 16;
    return std::pow((velocity + lift) / (127 + lift), 2);
}

std::string makePatchText(const Survey& survey, Dynamics dynamics, Position position, const std::string& samplesFolder)
{
    PatchWriter writer(dynamics, position, samplesFolder);
    for (std::size_t layer = 0; layer < layers.size(); ++layer)
    {
        writer.addNotes(survey.notes, layer);
        if (position == Position::close)
            writer.addReleases(survey.releases, layer);
    }
    return writer.finish();
}

} // namespace piano
