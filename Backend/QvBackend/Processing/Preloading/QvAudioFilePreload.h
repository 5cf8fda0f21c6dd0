// One section of a sample file on its way into the engine's memory.

#pragma once

#include "PatchPreloadEntry.h"
#include "SamplerDataReader.h"
#include "WriterPrioritySharedLock.h"

#include <memory>

namespace Sampler
{

class ModelingEngine;

/// Its operations read the disk, and report their failures to the console instead of throwing.
struct QvAudioFilePreload
{
    QvAudioFilePreload(ModelingEngine& instanceEngine, const PatchPreloadEntry& suggestion);

    enum class Outcome
    {
        Done,
        Failed,
        /// Not reported: another try is worth it later.
        DriveIsOff
    };

    /// Fails when the file lies in an archive that can't be opened. A file that is merely missing passes.
    [[nodiscard]] Outcome parseArchive(std::shared_ptr<const SamplerDataReader::ArchiveIndex>& index) const;

    /// `lookUpLock` keeps the file in the engine until the engine has found it, and is given up before the read.
    [[nodiscard]] Outcome execute(std::shared_lock<threading::WriterPrioritySharedLock> lookUpLock) const;

    /// The order that reads an archive from front to back.
    bool operator<(const QvAudioFilePreload& other) const;

    ModelingEngine* engine;
    std::string file;
    std::uint32_t startFrame;
    double seconds;
    std::int32_t trigger;
    std::int32_t lastNoteInterval;
    /// The low 32 bits of the file's place in its archive; 0 for a file that is in none.
    std::int32_t archiveOffset = 0;

private:
    template <typename Step>
    Outcome attempt(std::string_view problem, Step step) const;
};

} // namespace Sampler
