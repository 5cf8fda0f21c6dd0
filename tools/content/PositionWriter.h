// Writes the files of one microphone position. It keeps them in memory until finish(), and throws every failure.

#pragma once

#include "Description.h"

#include <filesystem>
#include <mutex>
#include <span>

namespace content
{

enum class Packaging
{
    /// A ".qvmf" beside folders of SFZ texts and Wave files.
    plain,
    /// A ".qvmeta" and its ".qvarc", whose key is new each time. The names of samples and SFZ texts end in the
    /// position's title, as a merge asks: "sus - CLOSE.qv".
    packed,
    /// Only a new ".qvmeta", in place of a packed position's. Its ".qvarc" stays, and has to hold every sample.
    newMetadata
};

/// One of a position's own files, seen from the root: "violins/close/violins - CLOSE.qvmeta".
std::filesystem::path getPositionFile(const Instrument& instrument, const MicPosition& position,
                                      const std::string& extension);

/// Makes the folders above it too.
void writeFile(const std::filesystem::path& path, const std::string& bytes);

class PositionWriter
{
public:
    /// The files go to `root`/instrument id/position id. Both descriptions outlive the writer.
    PositionWriter(const std::filesystem::path& root, const Instrument& ofInstrument, const MicPosition& atPosition,
                   Packaging wantedPackaging);

    /// Stores channels of equal length in 24 bits. `name` has no extension. The answer is what follows "sample=".
    /// Several threads may call this and addFile() at once.
    std::string addSample(const std::string& name, std::span<const std::vector<float>> channels, int sampleRate);

    /// `path` is seen from the ".qvmf", and one folder deep if it is an SFZ text's.
    void addFile(const std::string& path, std::string bytes);

    /// The path under which the player finds the ".qvmf".
    std::string finish();

private:
    using Files = std::map<std::string, std::string>;

    std::string finishPlain();
    std::string finishPacked();
    /// These two answer the key of the ".qvarc".
    std::string writeSamples(const std::filesystem::path& path) const;
    std::string readSamplesKey(const std::filesystem::path& micPositionPath) const;

    const Instrument& instrument;
    const MicPosition& position;
    const Packaging packaging;
    const std::filesystem::path folder;
    const std::string baseName;
    std::mutex mutex;
    Files samples, files;
};

} // namespace content
