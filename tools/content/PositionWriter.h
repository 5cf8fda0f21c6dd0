// Writes the files of one microphone position. They are kept in memory until finish() is called. All functions throw an
// exception if something fails.

#pragma once

#include "Description.h"

#include <filesystem>
#include <mutex>
#include <span>

namespace content
{

enum class Packaging
{
    /// A ".qvmf" file, and folders with SFZ texts and Wave files.
    plain,
    /// A ".qvmeta" archive, and a ".qvarc" archive that is encrypted with a new key each time. The names of samples and
    /// SFZ texts end with the title of the position, such as "sus - CLOSE.qv". Otherwise, the player couldn't merge the
    /// position with others.
    packed,
    /// Replaces only the ".qvmeta" archive of a packed position. The old ".qvarc" archive must contain all samples.
    newMetadata
};

/// Returns the path of a file that belongs to the position, such as "violins/close/violins - CLOSE.qvmeta". The path is
/// relative to the folder that contains all instruments.
std::filesystem::path getPositionFile(const Instrument& instrument, const MicPosition& position,
                                      const std::string& extension);

/// Missing parent folders are created.
void writeFile(const std::filesystem::path& path, const std::string& bytes);

class PositionWriter
{
public:
    /// The files are written to a subfolder of `root`, such as "violins/close". Its path consists of the ids of the
    /// instrument and the position. The instrument and the position must outlive this object.
    PositionWriter(const std::filesystem::path& root, const Instrument& ofInstrument, const MicPosition& atPosition,
                   Packaging wantedPackaging);

    /// Adds a sample with 24 bits. All channels must have the same length. `name` has no extension. Returns the path
    /// that an SFZ text needs after "sample=" to play this sample. This function and addFile() are thread-safe.
    std::string addSample(const std::string& name, std::span<const std::vector<float>> channels, int sampleRate);

    /// `path` is relative to the ".qvmf" file. An SFZ text has to be in a folder beside the ".qvmf" file, as in
    /// "Patches/sus.qv".
    void addFile(const std::string& path, std::string bytes);

    /// Writes all files. Returns the path of the ".qvmf" file, which the player can load. If the position is packed,
    /// this path leads into the ".qvmeta" archive.
    std::string finish();

private:
    using Files = std::map<std::string, std::string>;

    std::string finishPlain();
    std::string finishPacked();
    /// These two functions return the encryption key of the ".qvarc" archive.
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
