#include "Orchestra.h"

#include "Description.h"
#include "FlacEncoder.h"
#include "support/Files.h"
#include "support/Tones.h"
#include "testing/TestArchives.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <fstream>

namespace test
{
namespace
{

namespace fs = std::filesystem;

struct FormatFacts
{
    const char* decoderName;
    const char* samplesFolder;
    const char* extension;
    void (*write)(const fs::path&, const Audio&);
};

void writeAsPacked(const fs::path& path, const Audio& audio)
{
    std::vector<std::int32_t> samples;
    for (const float sample : audio.samples)
        samples.push_back(static_cast<std::int32_t>(sample * 0x1p23f));
    writeFile(path, securefilesystem::encodeFlac(samples, {}));
}

const FormatFacts& factsOf(Orchestra::Format format)
{
    static constexpr FormatFacts facts[] = {
        {"Wave", "Samples", ".wav", [](const fs::path& path, const Audio& audio) { writeWave(path, audio, 24); }},
        {"FLAC", "Orchestra.qvarc", ".flac", writeAsPacked},
        {"Ogg Vorbis", "Samples", ".ogg", writeVorbis}};
    return facts[static_cast<int>(format)];
}

fs::path getRoot()
{
    if (const char* const kept = std::getenv("VESK_BENCH_CONTENT"))
        return kept;
    static const TempDir passing;
    return passing.path();
}

/// Returns a tone with some noise. FLAC compresses it to two thirds of its size, like a real recording.
std::string encodeRecording(Orchestra::Format format, int layer)
{
    Tone tone{110.0 + 37 * layer, Orchestra::sampleSeconds, 0.2, 2, Orchestra::sampleRate};
    Audio audio = sine(tone);
    tone.amplitude = 0.002;
    std::ranges::transform(audio.samples, noise(tone, layer + 1).samples, audio.samples.begin(), std::plus());

    const TempDir scratch;
    factsOf(format).write(scratch / "recording", audio);
    return readFile(scratch / "recording");
}

} // namespace

Orchestra::Orchestra(Format wanted) : format(wanted), folder(getRoot() / getDecoderName())
{
    if (!fs::exists(getMicPositionPath()))
        write();
}

std::string Orchestra::getMicPositionPath() const
{
    return folder / "Orchestra.qvmf";
}

std::string Orchestra::getSamplePath(int index) const
{
    return folder / getSampleName(index);
}

const char* Orchestra::getDecoderName() const
{
    return factsOf(format).decoderName;
}

void Orchestra::evict() const
{
    for (const auto& entry : fs::recursive_directory_iterator(folder))
    {
        const int descriptor = open(entry.path().c_str(), O_RDONLY);
        fdatasync(descriptor);
        posix_fadvise(descriptor, 0, 0, POSIX_FADV_DONTNEED);
        close(descriptor);
    }
}

void Orchestra::write() const
{
    content::Instrument instrument{.id = "orchestra",
                                   .title = "Orchestra",
                                   .keyRangeLow = lowestKey,
                                   .keyRangeHigh = lowestKey + fileCount / filesPerKey - 1,
                                   .articulations = {{.id = "sus", .title = "Sustain", .dynamicLayers = {"f"}}},
                                   .micPositions = {{.id = "tree", .title = "TREE"}}};

    // Detunes the samples, so that every voice has to be resampled.
    std::string patch = "<group> volume=-40 tune=3\n";
    for (int index = 0; index < fileCount; ++index)
    {
        const auto key = std::to_string(lowestKey + index / filesPerKey);
        patch += "<region> lokey=" + key + " hikey=" + key + " pitch_keycenter=" + key + " sample=../" +
                 getSampleName(index) + "\n";
    }
    writeFile(folder / getPatchPath(instrument.articulations[0]), patch);
    instrument.values["samplesKey"] = writeSamples();
    writeFile(getMicPositionPath(), makeMicPositionText(instrument, instrument.micPositions[0]));
}

std::string Orchestra::writeSamples() const
{
    std::vector<std::string> recordings;
    for (int layer = 0; layer < filesPerKey; ++layer)
        recordings.push_back(encodeRecording(format, layer));

    if (format != Format::sealedFlac)
    {
        for (int index = 0; index < fileCount; ++index)
            writeFile(getSamplePath(index), recordings[index % filesPerKey]);
        return "none";
    }

    const KeyPair keys;
    std::ofstream stream(folder / factsOf(format).samplesFolder, std::ios::binary);
    securefilesystem::container::SecureFileWriteHelper container(stream, keys.privateKey);
    auto archive = securefilesystem::archive::ArchiveWriter::MakeFromWriterClass(container, true);
    for (int index = 0; index < fileCount; ++index)
        archive.AddFile(fs::path(getSampleName(index)).filename(), recordings[index % filesPerKey]);
    archive.Finish();
    return keys.publicText();
}

std::string Orchestra::getSampleName(int index) const
{
    return factsOf(format).samplesFolder + ("/" + std::to_string(index)) + factsOf(format).extension;
}

} // namespace test
