#include "TestPages.h"

#include "Sine.h"

#include <sstream>

namespace content
{
namespace
{

/// All frequencies are whole numbers, so a sample of one second can be looped without a click. They are also prime
/// numbers, so no tone is an overtone of another one.
const std::map<std::string, double> frequencies{
    {"rr1", 307},   {"rr2", 367},        {"rr3", 431},     {"release", 499}, {"dyn1", 563},  {"dyn2", 631},
    {"dyn3", 701},  {"dyn4", 769},       {"leg", 839},     {"slurred", 907}, {"var1", 1049}, {"var2", 1117},
    {"var3", 1187}, {"portamento", 977}, {"pmsoft", 1259}, {"pmloud", 1327}};

const std::string transitions[]{"slurred", "portamento"};

struct Region
{
    std::string tone;
    /// These opcodes override those that all regions have in common.
    std::string opcodes{};
};

std::vector<Region> getRegions(const std::string& articulationId)
{
    static const std::map<std::string, std::vector<Region>> regions{
        {"rr",
         {{"rr1", "seq_length=3 seq_position=1"},
          {"rr2", "seq_length=3 seq_position=2"},
          {"rr3", "seq_length=3 seq_position=3"},
          {"release", "trigger=release loop_mode=no_loop"}}},
        {"dyn",
         {{"dyn1", "hivel=31"}, {"dyn2", "lovel=32 hivel=63"}, {"dyn3", "lovel=64 hivel=95"}, {"dyn4", "lovel=96"}}},
        {"var",
         {{"var1", "on_locc4=0 on_hicc4=42"},
          {"var2", "on_locc4=43 on_hicc4=85"},
          {"var3", "on_locc4=86 on_hicc4=127"}}},
        {"pmsoft", {{"pmsoft"}}},
        {"pmloud", {{"pmloud"}}}};
    const auto found = regions.find(articulationId);
    return found != regions.end() ? found->second : std::vector<Region>{{"leg"}};
}

std::vector<Region> getTransitionRegions(const std::string& tone)
{
    std::vector<Region> regions;
    for (int interval = -12; interval <= 12; ++interval)
        if (interval != 0)
            regions.push_back({tone, "last_note_interval=" + std::to_string(interval)});
    return regions;
}

Articulation describePlain(std::string id, std::string title, Values values = {}, Lists lists = {})
{
    values.emplace("envelopeOptions.adhsrFilterRelease", "50");
    Articulation articulation{
        .id = std::move(id), .title = std::move(title), .values = std::move(values), .lists = std::move(lists)};
    if (!articulation.lists.contains("dynamicsOptions.dynamicLayers"))
        articulation.dynamicLayers = {"f"};
    return articulation;
}

Articulation describeRoundRobins()
{
    return describePlain("rr", "Repetitions",
                         {{"roundRobinOptions.canUseSyllableRR", "true"},
                          {"mainOptions.canUseReleases", "true"},
                          {"mainOptions.definedReleases", "true"},
                          {"mainOptions.releases", "true"}},
                         {{"roundRobinOptions.roundRobins", std::vector(3, Values{{"enabled", "true"}})}});
}

Articulation describeDynamics()
{
    const auto layer = [](const char* title, const char* loudness) {
        return Values{{"title", title}, {"loudness", loudness}};
    };
    const auto band = [](const char* frequency, const char* gain) {
        return Values{{"frequency", frequency}, {"qFactor", "1"}, {"gain", gain}};
    };
    return describePlain("dyn", "Dynamics", {{"mainOptions.canAutoSustain", "true"}},
                         {{"dynamicsOptions.dynamicLayers",
                           {layer("pp", "0.1"), layer("p", "0.2"), layer("f", "0.4"), layer("ff", "0.8")}},
                          {"dynamicsOptions.conSordinoBands", {band("750", "-12"), band("4000", "-6")}}});
}

Articulation describeLegato()
{
    const auto feature = [](const char* id, const char* title, const std::string& tone)
    {
        return Values{{"id", id},      {"title", title}, {"filename", tone + ".qv"},
                      {"hold", "160"}, {"decay", "700"}, {"decaySlope", "0.5"}};
    };
    const auto from = [](const char* value) { return Values{{"fromValue", value}}; };

    std::vector<Values> zones;
    for (const std::string speed : {"1", "2", "3"})
        for (const auto* velocity : {"1", "2"})
            zones.push_back(
                {{"speedZone", speed}, {"velocityZone", velocity}, {"zoneTypeId", speed == "1" ? "2" : "1"}});

    return describePlain("leg", "Legato",
                         {{"legatoOptions.canUseAdaptiveLegato", "true"}, {"legatoOptions.legato", "true"}},
                         {{"legatoOptions.legatoZoneTypeFeatures",
                           {feature("1", "Slurred", transitions[0]), feature("2", "Portamento", transitions[1])}},
                          {"legatoOptions.legatoSpeedZones", {from("400"), from("150"), from("0")}},
                          {"legatoOptions.legatoVelocityZones", {from("0"), from("64")}},
                          {"legatoOptions.legatoZones", zones}});
}

Articulation describeVariations()
{
    const auto variation = [](const char* title, const char* from) {
        return Values{{"title", title}, {"fromValue", from}};
    };
    return describePlain(
        "var", "Variations",
        {{"articulationTempoSync", "true"},
         {"tempoSettings.canSyncToHost", "true"},
         {"tempoSettings.canLockToBeat", "true"},
         {"tempoSettings.canAutoTempo", "true"}},
        {{"variations", {variation("Plain", "0"), variation("Vibrato", "43"), variation("Tremolo", "86")}}});
}

std::string writePosition(const std::filesystem::path& root, Packaging packaging, const Instrument& instrument,
                          std::size_t index)
{
    PositionWriter writer(root, instrument, instrument.micPositions[index], packaging);
    std::map<std::string, std::string> samples;
    for (const auto& [tone, frequency] : frequencies)
        samples[tone] = addSine(writer, tone, {frequency, testPagesAmplitude, 1, index % 2});

    const auto addText = [&](const std::string& path, const std::vector<Region>& regions)
    {
        std::ostringstream text;
        for (const auto& region : regions)
            text << "<group> lokey=" << instrument.keyRangeLow << " hikey=" << instrument.keyRangeHigh
                 << " pitch_keycenter=60 lovel=1 hivel=127 loop_mode=loop_continuous\n<region> " << region.opcodes
                 << " sample=" << samples.at(region.tone) << '\n';
        writer.addFile(path, text.str());
    };
    for (const auto& articulation : instrument.articulations)
        addText(getPatchPath(articulation), getRegions(articulation.id));
    for (const auto& preset : instrument.presets)
        for (const auto& member : preset.members)
            addText(getPatchPath(member), getRegions(member.id));
    for (const auto& tone : transitions)
        addText("Features/" + tone + ".qv", getTransitionRegions(tone));
    return writer.finish();
}

} // namespace

const std::map<std::string, double>& getTestPagesFrequencies()
{
    return frequencies;
}

Instrument describeTestPages(const std::string& id)
{
    return {.id = id,
            .title = "Test Pages",
            .keyRangeLow = 48,
            .keyRangeHigh = 72,
            .color = 27,
            .seriesId = "testseries",
            .seriesTitle = "Test Series",
            .collectionId = "testcollection",
            .collectionTitle = "Test Collection",
            .articulations = {describeRoundRobins(), describeDynamics(), describeLegato(), describeVariations()},
            .presets = {{.id = "pm",
                         .title = "Soft to Loud",
                         .insertAfterArticIdx = 5,
                         .members = {describePlain("pmsoft", "Soft"), describePlain("pmloud", "Loud")}}},
            .micPositions = {{.id = "close", .title = "CLOSE", .sortIndex = 1},
                             {.id = "room", .title = "ROOM", .sortIndex = 2}},
            .values = {{"instrument.instrumentCanUseTempoSettings", "true"}}};
}

std::vector<std::string> writeTestPages(const std::filesystem::path& root, Packaging packaging,
                                        const Instrument& instrument)
{
    std::vector<std::string> paths;
    for (std::size_t index = 0; index < instrument.micPositions.size(); ++index)
        paths.push_back(writePosition(root, packaging, instrument, index));
    return paths;
}

} // namespace content
