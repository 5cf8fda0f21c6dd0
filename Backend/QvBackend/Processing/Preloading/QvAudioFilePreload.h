// Loads a section of a sample file into the engine's memory.

#pragma once

#include "PatchPreloadEntry.h"
#include "SamplerDataReader.h"
#include "WriterPrioritySharedLock.h"

#include <memory>

namespace Sampler
{

class ModelingEngine;

/// A section of a sample file that has to be loaded. parseArchive() and execute() read from the disk. They report
/// errors to the console, and don't throw exceptions.
struct QvAudioFilePreload
{
    QvAudioFilePreload(ModelingEngine& instanceEngine, const PatchPreloadEntry& suggestion);

    enum class Outcome
    {
        Done,
        Failed,
        /// The drive doesn't respond. This isn't reported as an error, because another attempt may succeed later.
        DriveDoesNotRespond
    };

    /// Opens the archive in which the file should be, and sets `index` to the archive's list of files. Fails if the
    /// archive can't be opened, but not if the file is missing in the archive.
    [[nodiscard]] Outcome parseArchive(std::shared_ptr<const SamplerDataReader::ArchiveIndex>& index) const;

    /// Loads the section of the sample file. Before this call, lock `engine->getWriterPriorityLock()` with
    /// `lookUpLock`, so that the file isn't removed from the engine's list of sample files. The lock is released before
    /// the disk is read.
    [[nodiscard]] Outcome execute(std::shared_lock<threading::WriterPrioritySharedLock> lookUpLock) const;

    /// Sorts the sections so that an archive is read from front to back.
    bool operator<(const QvAudioFilePreload& other) const;

    ModelingEngine* engine;
    std::string file;
    std::uint32_t startFrame;
    double seconds;
    std::int32_t trigger;
    std::int32_t lastNoteInterval;
    /// The lower 32 bits of the file's position in its archive, or 0 if it isn't in an archive.
    std::int32_t archiveOffset = 0;

private:
    template <typename Step>
    Outcome attempt(std::string_view problem, Step step) const;
};

} // namespace Sampler
