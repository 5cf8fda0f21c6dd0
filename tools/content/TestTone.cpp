/*
 * Describes a small instrument as data and turns this description into patches and sine samples.
 * For each microphone position, a new writer receives one patch per articulation, including the
 * members of the presets, and a second patch with transitions where the articulation has a legato
 * variant. The pitch of a sample identifies the articulation, and the frequency functions
 * calculate the same pitch for the tests, so both sides use one table of keys.
 */
#include "TestTone.h"

#include "Sine.h"

#include <cmath>
#include <sstream>

namespace content
{
namespace
{

/// The samples are so long that the player doesn't preload them completely.
constexpr int sampleSeconds = 2;
constexpr int rootKey = 60;
constexpr int transitionKey = 83;
// In semitones. The instrument spans 24 semitones from key 48 to key 72, so a leap across its
// whole range has no transition.
constexpr int widestTransition = 12;

int getSoundingKey(const std::string& articulationId)
{
    static const std::map<std::string, int> keys{{"stac", 72}, {"pmsoft", 64}, {"pmloud", 76}, {"leg", 67}};
    const auto found = keys.find(articulationId);
    return found != keys.end() ? found->second : rootKey;
}

double getFrequency(int key)
{
    // Equal temperament, with key 69 at 440 Hz and a factor of two per twelve keys. Key 60 gives
    // 440 * 2^(-9/12), about 261.6 Hz, and key 72 gives about 523.3 Hz.
    return 440.0 * std::exp2((key - 69) / 12.0);
}

Articulation describeArticulation(std::string id, std::string title, bool hasLegatoVariant = false)
{
    return {.id = std::move(id),
            .title = std::move(title),
            .dynamicLayers = {"f"},
            .hasLegatoVariant = hasLegatoVariant,
            .values = {{"envelopeOptions.adhsrFilterRelease", "50"}}};
}

/// Writes the patches of one microphone position, and the samples that they share.
class ToneWriter
{
public:
    ToneWriter(PositionWriter& target, const Instrument& ofInstrument, std::size_t soundingChannel)
        : writer(target), instrument(ofInstrument), channel(soundingChannel)
    {
    }

    void add(const Articulation& articulation)
    {
        writer.addFile(getPatchPath(articulation), "<group>\n" + makeRegion(getSoundingKey(articulation.id), ""));
        if (!articulation.hasLegatoVariant)
            return;

        std::string transitions = "<group>\n";
        // Runs from -12 to 12 without 0, which makes 24 regions. A repeated note has no interval
        // to bridge, so it gets no region.
        for (int interval = -widestTransition; interval <= widestTransition; ++interval)
            if (interval != 0)
                transitions += makeRegion(transitionKey, " last_note_interval=" + std::to_string(interval));
        writer.addFile(getTransitionsPath(articulation), transitions);
    }

private:
    // The key centre is 60 whatever the sample contains. This shifts the pitch on purpose: the
    // sample for key 72 sounds like key 72 when key 60 is played, and like key 74 when key 62 is
    // played.
    std::string makeRegion(int soundingKey, const std::string& opcodes)
    {
        std::ostringstream text;
        text << "<region> lokey=" << instrument.keyRangeLow << " hikey=" << instrument.keyRangeHigh
             << " pitch_keycenter=" << rootKey << " lovel=1 hivel=127" << opcodes
             << " sample=" << getSample(soundingKey) << '\n';
        return text.str();
    }

    // Writes a sample when it is first needed, and returns the stored path afterwards. An empty
    // path means that the sample doesn't exist yet. "sus" and articulations without an entry in
    // the table therefore share the sine of key 60.
    const std::string& getSample(int key)
    {
        auto& path = samplePaths[key];
        if (path.empty())
            path = addSine(writer, "sine" + std::to_string(key),
                           {getFrequency(key), testToneAmplitude, sampleSeconds, channel});
        return path;
    }

    PositionWriter& writer;
    const Instrument& instrument;
    const std::size_t channel;
    std::map<int, std::string> samplePaths;
};

} // namespace

double getTestToneFrequency(const std::string& articulationId)
{
    return getFrequency(getSoundingKey(articulationId));
}

double getTestToneTransitionFrequency()
{
    return getFrequency(transitionKey);
}

Instrument describeTestTone(const std::string& id)
{
    return {.id = id,
            .title = "Test Tone",
            .keyRangeLow = 48,
            .keyRangeHigh = 72,
            .color = 51,
            .seriesId = "testseries",
            .seriesTitle = "Test Series",
            .collectionId = "testcollection",
            .collectionTitle = "Test Collection",
            .performanceScript = std::string("#ON_NOTE\nModel.setGlobal(\"") + testToneLastNoteVariable +
                                 "\", Model.getNoteOnNumber(Model.getOwnerInstrumentIdx()));\n#END_ON\n",
            .articulations = {describeArticulation("sus", "Sustain"), describeArticulation("stac", "Staccato"),
                              describeArticulation("leg", "Legato", true)},
            .presets = {{.id = "pm",
                         .title = "Soft to Loud",
                         .insertAfterArticIdx = 2,
                         .members = {describeArticulation("pmsoft", "Soft"), describeArticulation("pmloud", "Loud")}}},
            .micPositions = {{.id = "close", .title = "CLOSE", .sortIndex = 1},
                             {.id = "room", .title = "ROOM", .sortIndex = 2}}};
}

std::vector<std::string> writeTestTone(const std::filesystem::path& root, Packaging packaging,
                                       const Instrument& instrument)
{
    std::vector<std::string> paths;
    for (const auto& position : instrument.micPositions)
    {
        PositionWriter writer(root, instrument, position, packaging);
        // `paths` grows by one per position, so its size is the index of the current position.
        // Positions 0 and 2 use channel 0, and position 1 uses channel 1.
        ToneWriter tones(writer, instrument, paths.size() % 2);
        for (const auto& articulation : instrument.articulations)
            tones.add(articulation);
        for (const auto& preset : instrument.presets)
            for (const auto& member : preset.members)
                tones.add(member);
        // The position is finished only after its last patch and sample have been added.
        paths.push_back(writer.finish());
    }
    return paths;
}

} // namespace content
