#include "PositionWriter.h"

#include "ArchiveWriter.h"
#include "QvSoundAudioFormat.h"
#include "SecureArchive.h"

#include <fstream>

namespace content
{
namespace
{

namespace fs = std::filesystem;
using namespace securefilesystem;

constexpr int sampleBits = 24;
constexpr int compressionLevel = 5;
constexpr unsigned keyBits = 2048;

std::string encode(juce::AudioFormat&& format, std::span<const std::vector<float>> channels, int sampleRate)
{
    std::vector<const float*> pointers;
    for (const auto& channel : channels)
        pointers.push_back(channel.data());

    juce::MemoryBlock block;
    auto stream = std::make_unique<juce::MemoryOutputStream>(block, false);
    std::unique_ptr<juce::AudioFormatWriter> writer(format.createWriterFor(
        stream.get(), sampleRate, static_cast<unsigned>(channels.size()), sampleBits, {}, compressionLevel));
    if (!writer)
        throw std::invalid_argument("A sample can't have that rate or that many channels.");
    // A writer that could be made owns its stream.
    std::ignore = stream.release();

    if (!writer->writeFromFloatArrays(pointers.data(), static_cast<int>(channels.size()),
                                      static_cast<int>(channels.front().size())) ||
        !writer->flush())
        throw std::runtime_error("A sample couldn't be encoded.");
    writer.reset();
    return {static_cast<const char*>(block.getData()), block.getSize()};
}

template <typename Fill>
void writeFile(const fs::path& path, Fill fill)
{
    fs::create_directories(path.parent_path());
    std::ofstream stream(path, std::ios::binary);
    if (stream)
        fill(stream);
    stream.close();
    if (!stream)
        throw std::runtime_error("Can't write " + path.string() + ".");
}

void fillArchive(archive::ArchiveWriter writer, const std::map<std::string, std::string>& files)
{
    for (const auto& [path, bytes] : files)
        writer.AddFile(path, bytes);
    writer.Finish();
}

} // namespace

PositionWriter::PositionWriter(const fs::path& root, const Instrument& ofInstrument, const MicPosition& atPosition,
                               Packaging wantedPackaging)
    : instrument(ofInstrument),
      position(atPosition),
      packaging(wantedPackaging),
      folder(fs::absolute(root) / instrument.id / position.id),
      baseName(instrument.id + " - " + position.title)
{
}

std::string PositionWriter::addSample(const std::string& name, std::span<const std::vector<float>> channels,
                                      int sampleRate)
{
    if (packaging == Packaging::plain)
    {
        addFile("Samples/" + name + ".wav", encode(juce::WavAudioFormat(), channels, sampleRate));
        return "../Samples/" + name + ".wav";
    }
    samples[name + ".qvsound"] = encode(QvSoundAudioFormat({}), channels, sampleRate);
    return "../../" + baseName + ".qvarc/" + name + ".qvsound";
}

void PositionWriter::addFile(const std::string& path, std::string bytes)
{
    files[path] = std::move(bytes);
}

std::string PositionWriter::finish()
{
    return packaging == Packaging::plain ? finishPlain() : finishPacked();
}

std::string PositionWriter::finishPlain()
{
    addFile(baseName + ".qvmf", makeMicPositionText(instrument, position));
    for (const auto& file : files)
        writeFile(folder / file.first, [&](std::ostream& stream) { stream << file.second; });
    return folder / (baseName + ".qvmf");
}

std::string PositionWriter::finishPacked()
{
    Bytes privateKey, publicKey;
    if (!crypto::keys::MakeRSAKeyPairForContainer(privateKey, publicKey, keyBits))
        throw std::runtime_error("No key pair could be made.");

    const auto samplesPath = folder / (baseName + ".qvarc");
    writeFile(samplesPath,
              [&](std::ostream& stream)
              {
                  container::SecureFileWriteHelper sealed(stream, privateKey);
                  fillArchive(archive::ArchiveWriter::MakeFromWriterClass(sealed, true), samples);
              });

    addFile("INDEX", archive::MakeIndexRecords(SecureArchive(samplesPath, publicKey).GetArchiveIndex().second));
    addFile(baseName + ".qvmf", makeMicPositionText(instrument, position, crypto::keys::EncodeKey(publicKey)));
    const auto metadataPath = folder / (baseName + ".qvmeta");
    writeFile(metadataPath, [&](std::ostream& stream)
              { fillArchive(archive::ArchiveWriter::MakeFromOutputStream(stream, true), files); });
    return metadataPath / (baseName + ".qvmf");
}

} // namespace content
