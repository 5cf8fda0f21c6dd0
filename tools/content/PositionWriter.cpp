#include "PositionWriter.h"

#include "ArchiveFile.h"
#include "QvBackend/Files/MicPosition/QvMicPositionFile.h"
#include "QvBackend/Files/MicPosition/QvMicPositionJSONPath.h"
#include "QvBackend/Processing/Merging/DestinationSampleArchive.h"
#include "QvSoundAudioFormat.h"
#include "SampleEncoding.h"

#include <fstream>

namespace content
{
namespace
{

namespace fs = std::filesystem;
using securefilesystem::encodeInMemory;

constexpr int compressionLevel = 5;

} // namespace

fs::path getPositionFile(const Instrument& instrument, const MicPosition& position, const std::string& extension)
{
    return fs::path(instrument.id) / position.id / (instrument.id + " - " + position.title + extension);
}

void writeFile(const fs::path& path, const std::string& bytes)
{
    fs::create_directories(path.parent_path());
    std::ofstream stream(path, std::ios::binary);
    stream << bytes;
    stream.close();
    if (!stream)
        throw std::runtime_error("Can't write " + path.string() + ".");
}

PositionWriter::PositionWriter(const fs::path& root, const Instrument& ofInstrument, const MicPosition& atPosition,
                               Packaging wantedPackaging)
    : instrument(ofInstrument),
      position(atPosition),
      packaging(wantedPackaging),
      folder(fs::absolute(root) / getPositionFile(instrument, position, {}).parent_path()),
      baseName(getPositionFile(instrument, position, {}).filename())
{
}

std::string PositionWriter::addSample(const std::string& name, std::span<const std::vector<float>> channels,
                                      int sampleRate)
{
    if (packaging == Packaging::plain)
    {
        const auto path = "Samples/" + name + ".wav";
        addFile(path, encodeInMemory(juce::WavAudioFormat(), channels, sampleRate, 0));
        return "../" + path;
    }

    const auto fileName = nameAfterPosition(name + ".qvsound", position);
    auto bytes = encodeInMemory(QvSoundAudioFormat({}), channels, sampleRate, compressionLevel);
    const std::scoped_lock lock(mutex);
    samples[fileName] = std::move(bytes);
    return "../../" + baseName + ".qvarc/" + fileName;
}

void PositionWriter::addFile(const std::string& path, std::string bytes)
{
    const bool isRenamed = packaging != Packaging::plain && path.ends_with(".qv");
    const std::scoped_lock lock(mutex);
    files[isRenamed ? nameAfterPosition(path, position) : path] = std::move(bytes);
}

std::string PositionWriter::finish()
{
    return packaging == Packaging::plain ? finishPlain() : finishPacked();
}

std::string PositionWriter::finishPlain()
{
    addFile(baseName + ".qvmf", makeMicPositionText(instrument, position));
    for (const auto& [path, bytes] : files)
        writeFile(folder / path, bytes);
    return folder / (baseName + ".qvmf");
}

std::string PositionWriter::finishPacked()
{
    const auto samplesPath = folder / (baseName + ".qvarc");
    const auto metadataPath = folder / (baseName + ".qvmeta");
    const auto micPositionPath = metadataPath / (baseName + ".qvmf");
    const Sampler::MicMerging::ArchiveKeys keys{packaging == Packaging::packed ? writeSamples(samplesPath)
                                                                               : readSamplesKey(micPositionPath)};

    addFile(baseName + ".qvmf", makePackedMicPositionText(instrument, position, keys.samplesKey));
    securefilesystem::ArchiveFile metadata(metadataPath);
    for (const auto& [path, bytes] : files)
        metadata.AddFile(path, bytes);
    writeQvarcIndexFile(samplesPath, keys, metadata);
    metadata.Finish();
    return micPositionPath;
}

std::string PositionWriter::writeSamples(const fs::path& path) const
{
    Sampler::MicMerging::DestinationSampleArchive archive(path);
    for (const auto& [name, bytes] : samples)
        archive.saveFile(name, bytes);
    return archive.finish().samplesKey;
}

std::string PositionWriter::readSamplesKey(const fs::path& micPositionPath) const
{
    Sampler::QvMicPositionFile file;
    if (!file.loadAndDecryptIfNeeded(micPositionPath, {}))
        throw std::runtime_error("Can't read " + micPositionPath.string() + ".");
    return file.getValue<std::string>(Sampler::QvMicPositionJSONPath::ROOT_NODE__SAMPLES_KEY_FIELD);
}

} // namespace content
