// Renders several microphone positions into a new one (docs/merging.md). This is the part that runs on a worker thread
// and knows no model; InstrumentMerging.h has what comes before and after it.

#pragma once

#include "QvBackend/Processing/Merging/MergeRecords.h"
#include "QvBackend/Processing/Merging/NewPositionFiles.h"

#include <exception>
#include <memory>
#include <span>

namespace Sampler
{
class ExtendedEngine;
class InstrumentUse;
} // namespace Sampler

namespace Sampler::MicMerging
{

struct ProcessData
{
    /// Only lends its decoder. It outlives the run.
    ExtendedEngine* engine = nullptr;
    /// The first one gives the new position its document and its opcodes.
    std::vector<MixSourceDescription> sources;
    /// The instrument may be unloaded meanwhile.
    std::shared_ptr<const InstrumentUse> sourcesUse;
    std::string newMicPositionName;
    std::string instrumentTitle;
    int sortIndex = 0;
    /// Whether the library has a position in a folder. With it the run begins by clearing away what other runs have
    /// left when their process was killed; it is empty in a process that may not write.
    IsListed isListed;
    /// Called by completeMerge() with the new ".qvmf". Throws when the library doesn't take it.
    std::function<void(const std::filesystem::path&)> onComplete;
};

/// Called on the thread that runs the merge. Each may be empty.
struct RunObserver
{
    /// A stage begins; its progress is 0.
    std::function<void(const std::string&)> setStatus;
    /// From 0 to 1.
    std::function<void(double)> setProgress;
    /// Once it has answered true, the run ends as soon as it can.
    std::function<bool()> shouldStop;
};

/// Both are empty for a run that was stopped or had no sources.
struct MergeOutcome
{
    std::unique_ptr<NewPositionFiles> files;
    std::exception_ptr failure;
};

/// What the user is told about a name that a new position can't have; empty for a good one. Case doesn't count.
std::string findNameError(const std::string& name, std::span<const std::string> takenNames = {});

/// Worker thread. Runs all stages. A run that fails or is stopped leaves nothing on the disk.
MergeOutcome runMerge(const ProcessData& data, const RunObserver& observer = {}) noexcept;

/// Message thread, when the worker has ended. Calls `onComplete`, or reports the one "Mic Merge Error". An outcome that
/// is dropped instead, because the user has cancelled at the last moment, takes its files with it.
void completeMerge(const ProcessData& data, MergeOutcome outcome);

/// Reports the exception that is being handled as that error.
void reportMergeFailure();

} // namespace Sampler::MicMerging
