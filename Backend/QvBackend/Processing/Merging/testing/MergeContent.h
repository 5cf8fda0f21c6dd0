// For tests and benchmarks: creates microphone positions whose samples are sine tones, and reads the samples of merged
// positions.

#pragma once

#include "PositionWriter.h"
#include "QvBackend/Processing/Merging/QvMicMergeProcessing.h"
#include "support/Tones.h"

namespace test
{

struct SinePosition
{
    std::string id, title;
    Tone tone;
};

/// Creates the instrument "strings" with the articulation "sus". It has two dynamic layers, for the velocities 1 to 63
/// and 64 to 127. The samples of the layers are named "soft0" and "loud0" for key 60, "soft1" and "loud1" for the next
/// key, and so on. Returns the path of each position's ".qvmf" document.
inline std::vector<std::string> writeSinePositions(const std::filesystem::path& root,
                                                   const std::vector<SinePosition>& positions, int samplesPerLayer = 1)
{
    const content::Instrument instrument{
        .id = "strings",
        .title = "Strings",
        .keyRangeLow = 48,
        .keyRangeHigh = 127,
        .seriesId = "series",
        .collectionId = "collection",
        .articulations = {{.id = "sus", .title = "Sustain", .dynamicLayers = {"p", "f"}}}};

    std::vector<std::string> paths;
    for (const auto& [id, title, tone] : positions)
    {
        const auto audio = sine(tone);
        std::vector<std::vector<float>> channels(audio.channels);
        for (std::size_t index = 0; index < audio.samples.size(); ++index)
            channels[index % channels.size()].push_back(audio.samples[index]);

        const content::MicPosition position{id, title, static_cast<int>(paths.size())};
        content::PositionWriter writer(root, instrument, position, content::Packaging::packed);
        std::string text;
        for (const auto& [name, group] :
             {std::pair("soft", "<group> lovel=1 hivel=63\n"), std::pair("loud", "<group> lovel=64 hivel=127\n")})
        {
            text += group;
            for (int index = 0; index < samplesPerLayer; ++index)
                text += "<region> key=" + std::to_string(60 + index) +
                        " sample=" + writer.addSample(name + std::to_string(index), channels, audio.sampleRate) + '\n';
        }
        writer.addFile(content::getPatchPath(instrument.articulations.front()), text);
        paths.push_back(writer.finish());
    }
    return paths;
}

/// Reads a sample of a microphone position. Before you call this, load the position's ".qvmf" document, because it
/// contains the key that decrypts the samples.
inline Audio readPackedSample(Sampler::ExtendedEngine& engine, const std::string& path)
{
    const Sampler::MicMergeProcessing::DecodingTables tables(&engine);
    Sampler::MicMergeProcessing::SampleReader reader(tables, path);
    Audio audio;
    audio.sampleRate = reader.getSampleRate();
    audio.channels = static_cast<int>(reader.getChannels());
    audio.samples.resize(reader.getLength() * reader.getChannels());
    reader.read(audio.samples);
    return audio;
}

} // namespace test
