// The last stage of a merge. Creates the metadata archive (".qvmeta"), with which the player can load the new samples.

#pragma once

#include "QvBackend/Processing/Merging/MergePaths.h"
#include "QvBackend/Processing/Merging/MergeRecords.h"

namespace Sampler::MicMerging
{

/// Writes the metadata archive of the new microphone position. Most of it is copied from the positions that were mixed:
/// the ".qvmf" document of the first position, and the SFZ files. The copies have new names, and refer to the new
/// samples. The archive also contains the list of samples ("INDEX"), so the sample archive must be complete. If this
/// function fails, the caller has to delete the unfinished metadata archive.
void createNewMicPositionMetadata(const std::string& firstSourcePath, const DestinationMicPositionFilePaths& paths,
                                  const ArticulationSourceMap& sources, const LayerLoudnessMap& loudness,
                                  const ArchiveKeys& keys, const std::string& micName, int sortIndex,
                                  const Checkpoint& checkpoint = {});

/// Returns the value as text, with 32 digits after the decimal point. The separator is always a point, even if the
/// system uses a comma.
std::string formatFloatValue(float value);

} // namespace Sampler::MicMerging
