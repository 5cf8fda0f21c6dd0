// Pairs the sources' samples by their names, and makes a job of each set.

#pragma once

#include "QvBackend/Processing/Merging/MergeRecords.h"

namespace Sampler::MicMerging
{

/// Reads every SFZ file of the map.
ArticulationMixSourceMap collectArticulationMixSources(const ArticulationSourceMap& sources,
                                                       const Checkpoint& checkpoint = {});

/// The first source of each articulation decides which samples there are. Throws when another lacks one of them, or
/// plays it in another layer.
SampleMixMap matchSourceSamplesCreateMixMap(const ArticulationMixSourceMap& sources, const std::string& micName);

/// These two in one call, which lets go of the candidates as soon as they are matched.
SampleMixMap createSampleReferenceMap(const ArticulationSourceMap& sources, const std::string& micName,
                                      const Checkpoint& checkpoint = {});

/// Of the jobs with one name, the first of those with most sources stays.
SampleMixQueue createSampleMixQueue(const SampleMixMap& mixMap);

} // namespace Sampler::MicMerging
