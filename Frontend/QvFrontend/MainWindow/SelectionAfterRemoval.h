// What is selected once an instrument has been removed.

#pragma once

#include <cstddef>

namespace Sampler
{

class QvSamplerModel;

/// Selects the instrument that has taken the removed one's place, or else the last, which plays on as it did. Does
/// nothing inside a load or a remap.
void selectAfterRemoval(QvSamplerModel& model, std::size_t removedIndex);

} // namespace Sampler
