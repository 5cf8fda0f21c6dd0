// How loud the dynamic layers of a merged position are.

#pragma once

#include "QvBackend/Processing/Merging/MergeRecords.h"

namespace Sampler::MicMerging
{

/// The root mean square over all values of a layer's samples; 0 for a layer without any. `samples` is sorted by name.
LayerLoudnessMap processLayerLoudness(const std::vector<MixedSample>& samples, const SampleMixMap& mixMap);

} // namespace Sampler::MicMerging
