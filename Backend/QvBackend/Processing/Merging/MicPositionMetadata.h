// The last stage of a merge: the ".qvmeta" that makes the new sample archive a microphone position.

#pragma once

#include "QvBackend/Processing/Merging/MergePaths.h"
#include "QvBackend/Processing/Merging/MergeRecords.h"

namespace Sampler::MicMerging
{

/// Stores the first source's document and SFZ files, renamed and pointed at the new samples, and "INDEX". The sample
/// archive must be complete. A failure leaves the file to the caller.
void createNewMicPositionMetadata(const std::string& firstSourcePath, const DestinationMicPositionFilePaths& paths,
                                  const ArticulationSourceMap& sources, const LayerLoudnessMap& loudness,
                                  const ArchiveKeys& keys, const std::string& micName, int sortIndex,
                                  const Checkpoint& checkpoint = {});

/// With 32 digits behind a point, whatever the locale.
std::string formatFloatValue(float value);

} // namespace Sampler::MicMerging
