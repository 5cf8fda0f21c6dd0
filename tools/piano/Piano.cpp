#include "Piano.h"

#include "PatchText.h"
#include "PositionWriter.h"

namespace piano
{
namespace
{

namespace fs = std::filesystem;

constexpr std::array dynamicsOfArticulations{Dynamics::switched, Dynamics::crossfaded};
constexpr std::array positions{Position::close, Position::room};

constexpr auto credit = "Salamander Grand Piano V3, recorded by Alexander Holm\n"
                        "Licence: CC BY 3.0, https://creativecommons.org/licenses/by/3.0/\n"
                        "Source: https://archive.org/details/SalamanderGrandPianoV3\n";

content::Articulation describeArticulation(Dynamics dynamics)
{
    const bool isOnWheel = dynamics == Dynamics::crossfaded;
    content::Articulation articulation{.id = isOnWheel ? "wheel" : "velocity",
                                       .title = isOnWheel ? "Wheel" : "Velocity",
                                       .values = {{"mainOptions.canUseReleases", "true"},
                                                  {"envelopeOptions.adhsrFilterAttack", "2"},
                                                  // A damper takes most of the sound at once, and the rest slowly.
                                                  {"envelopeOptions.adhsrFilterRelease", "450"},
                                                  {"envelopeOptions.adhsrFilterReleaseSlope", "0.06"},
                                                  {"voiceStealing.softVoiceLimit", isOnWheel ? "192" : "64"},
                                                  {"voiceStealing.softVoiceFadeOutTime", "300"}}};
    if (isOnWheel)
        for (const std::string option : {"modwheelControl", "xfade", "definedXFade"})
            articulation.values["mainOptions." + option] = "true";

    for (const Layer& layer : layers)
    {
        const auto index = std::to_string(articulation.dynamicLayers.size());
        articulation.values["dynamicsOptions.dynamicLayers[" + index + "].loudness"] =
            std::to_string(getLoudness(layer.velocities.high));
        articulation.dynamicLayers.push_back(layer.title);
    }
    return articulation;
}

content::Instrument describePiano(Range keys)
{
    content::Instrument instrument{.id = "grandpiano",
                                   .title = "Grand Piano",
                                   .keyRangeLow = keys.low,
                                   .keyRangeHigh = keys.high,
                                   .color = 12,
                                   .seriesId = "demonstration",
                                   .seriesTitle = "Demonstration",
                                   .collectionId = "keyboards",
                                   .collectionTitle = "Keyboards",
                                   .micPositions = {{.id = "close", .title = "CLOSE", .sortIndex = 1},
                                                    {.id = "room", .title = "ROOM", .sortIndex = 2}}};
    for (const Dynamics dynamics : dynamicsOfArticulations)
        instrument.articulations.push_back(describeArticulation(dynamics));
    return instrument;
}

void copySamples(const Survey& survey, const fs::path& folder)
{
    fs::create_directories(folder);
    const auto copy = [&](const Sample& sample)
    { fs::copy_file(sample.file, folder / sample.file.filename(), fs::copy_options::overwrite_existing); };

    for (const Note& note : survey.notes)
        for (const Sample& sample : note.samples)
            copy(sample);
    for (const ReleaseNoise& release : survey.releases)
        copy(release.sample);
}

} // namespace

std::vector<std::string> writePiano(const fs::path& modules, const fs::path& root, Range keys)
{
    const Survey survey = surveyRecordings(modules, keys);
    const auto instrument = describePiano(keys);
    const auto samplesFolder = instrument.micPositions.front().id + "/Samples";
    copySamples(survey, root / instrument.id / samplesFolder);

    std::vector<std::string> paths;
    for (std::size_t position = 0; position < positions.size(); ++position)
    {
        content::PositionWriter writer(root, instrument, instrument.micPositions[position], content::Packaging::plain);
        for (std::size_t i = 0; i < dynamicsOfArticulations.size(); ++i)
            writer.addFile(
                content::getPatchPath(instrument.articulations[i]),
                makePatchText(survey, dynamicsOfArticulations[i], positions[position], "../../" + samplesFolder));
        writer.addFile("Credits.txt", credit);
        paths.push_back(writer.finish());
    }
    return paths;
}

} // namespace piano
