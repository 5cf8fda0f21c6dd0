// Finds out which samples of the source positions belong together, and creates a job for each new sample. Samples
// belong together if their file names differ only in the title of the microphone position.

#pragma once

#include "QvBackend/Processing/Merging/MergeRecords.h"

namespace Sampler::MicMerging
{

/// Reads all SFZ files in `sources`, and lists the samples that they use.
ArticulationMixSourceMap collectArticulationMixSources(const ArticulationSourceMap& sources,
                                                       const Checkpoint& checkpoint = {});

/// Creates a job for each sample of an articulation's first source. Throws an exception if another source doesn't have
/// this sample, or if it uses the sample in another dynamic layer.
SampleMixMap matchSourceSamplesCreateMixMap(const ArticulationMixSourceMap& sources, const std::string& micName);

/// Calls the two functions above. Frees the list of candidates afterwards, because it can be large.
SampleMixMap createSampleReferenceMap(const ArticulationSourceMap& sources, const std::string& micName,
                                      const Checkpoint& checkpoint = {});

/// Collects the jobs of all articulations. If several of them need the same new sample, only the job with the most
/// sources is kept.
SampleMixQueue createSampleMixQueue(const SampleMixMap& mixMap);

} // namespace Sampler::MicMerging
