// Calculates the loudness of the dynamic layers of a merged microphone position.

#pragma once

#include "QvBackend/Processing/Merging/MergeRecords.h"

namespace Sampler::MicMerging
{

/// The loudness is the root mean square of all samples in a layer, or 0 if the layer has no samples. `samples` must be
/// sorted by name.
LayerLoudnessMap processLayerLoudness(const std::vector<MixedSample>& samples, const SampleMixMap& mixMap);

} // namespace Sampler::MicMerging
