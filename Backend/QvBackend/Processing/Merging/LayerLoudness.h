// Calculates how loud the dynamic layers of a merged microphone position are. A dynamic layer consists of the samples
// for one range of velocities.

#pragma once

#include "QvBackend/Processing/Merging/MergeRecords.h"

namespace Sampler::MicMerging
{

/// Returns the loudness of each layer: the root mean square of all its samples, or 0 if it has no samples. `samples`
/// must be sorted by name.
LayerLoudnessMap processLayerLoudness(const std::vector<MixedSample>& samples, const SampleMixMap& mixMap);

} // namespace Sampler::MicMerging
