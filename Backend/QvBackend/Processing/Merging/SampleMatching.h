// A merge mixes several microphone positions into a new position. These functions find the samples of the positions
// that belong together, and create a job for each new sample. Samples belong together if their file names differ only
// in the title of the microphone position.

#pragma once

#include "QvBackend/Processing/Merging/MergeRecords.h"

namespace Sampler::MicMerging
{

/// Reads all SFZ files in `sources`, and lists the samples that they use.
ArticulationMixSourceMap collectArticulationMixSources(const ArticulationSourceMap& sources,
                                                       const Checkpoint& checkpoint = {});

/// Creates a job for each sample of the first microphone position. The job mixes this sample with the matching samples
/// of the other positions. Throws an exception if another position has no matching sample, or if the matching sample
/// belongs to another dynamic layer.
SampleMixMap matchSourceSamplesCreateMixMap(const ArticulationMixSourceMap& sources, const std::string& micName);

/// Calls the two functions above. Frees the result of the first function afterwards, because it can be large.
SampleMixMap createSampleReferenceMap(const ArticulationSourceMap& sources, const std::string& micName,
                                      const Checkpoint& checkpoint = {});

/// Collects the jobs of all articulations. If several jobs would create the same new sample, keeps only the job with
/// the most sources.
SampleMixQueue createSampleMixQueue(const SampleMixMap& mixMap);

} // namespace Sampler::MicMerging
