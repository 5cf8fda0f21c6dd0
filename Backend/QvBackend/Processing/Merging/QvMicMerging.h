// Mixes several microphone positions of an instrument into a new position. docs/merging.md has an overview. The merge
// runs on a worker thread, so it doesn't access the models. InstrumentMerging.h prepares the data for the merge, and
// adds the new position to the instrument.

#pragma once

#include "QvBackend/Processing/Merging/MergeRecords.h"
#include "QvBackend/Processing/Merging/NewPositionFiles.h"

#include <exception>
#include <memory>
#include <span>

namespace Sampler
{
class ExtendedEngine;
class InstrumentReadLock;
} // namespace Sampler

namespace Sampler::MicMerging
{

struct ProcessData
{
    /// Used only to decode the samples. Must outlive the merge.
    ExtendedEngine* engine = nullptr;
    /// The document and the SFZ files of the new position are based on the first source.
    std::vector<MixSourceDescription> sources;
    /// Prevents changes to the source files during the merge. The instrument has such a lock too, but the user may
    /// unload the instrument before the merge has ended.
    std::shared_ptr<const InstrumentReadLock> sourcesUse;
    std::string newMicPositionName;
    std::string instrumentTitle;
    int sortIndex = 0;
    /// Returns true if the library contains the microphone position whose files are in the given folder. The merge
    /// first deletes the files that earlier merges have left because their process was killed. It keeps the folders for
    /// which this function returns true. If the function is empty, nothing is deleted.
    IsListed isListed;
    /// Called by completeMerge() with the path of the new ".qvmf" document. Throws an exception if the position can't
    /// be added to the library.
    std::function<void(const std::filesystem::path&)> onComplete;
};

/// These functions are called on the thread that runs the merge. Each of them may be empty.
struct RunObserver
{
    /// Called with a text for the user when a stage begins. The progress of each stage starts at 0.
    std::function<void(const std::string&)> setStatus;
    /// Called with the progress of the stage, from 0 to 1.
    std::function<void(double)> setProgress;
    /// If this returns true, the merge ends as soon as possible.
    std::function<bool()> shouldStop;
};

/// If the merge succeeds, `files` is set. If it fails, `failure` is set. Both members are empty if the merge was
/// stopped or had no sources.
struct MergeOutcome
{
    std::unique_ptr<NewPositionFiles> files;
    std::exception_ptr failure;
};

/// Returns a message for the user if a new position can't have this name. Otherwise, returns an empty string.
/// `takenNames` are compared without regard to upper and lower case.
std::string findNameError(const std::string& name, std::span<const std::string> takenNames = {});

/// Mixes the samples, and writes the files of the new position. Call this on a worker thread. If the merge fails or is
/// stopped, no files are left on the disk.
MergeOutcome runMerge(const ProcessData& data, const RunObserver& observer = {}) noexcept;

/// Call this on the message thread after runMerge() has returned. Calls `onComplete`, or reports the error. If the user
/// has cancelled the merge in the meantime, don't call this function: when the outcome is destroyed, the new files are
/// deleted.
void completeMerge(const ProcessData& data, MergeOutcome outcome);

/// Informs the user about the current exception. Call this inside a `catch` block.
void reportMergeFailure();

} // namespace Sampler::MicMerging
