// Selects another instrument when an instrument has been removed.

#pragma once

#include <cstddef>

namespace Sampler
{

class QvSamplerModel;

/// Selects the instrument that followed the removed one, or the last instrument if there is none. Does nothing while a
/// project is being loaded or the instrument list is being rebuilt.
void selectAfterRemoval(QvSamplerModel& model, std::size_t removedIndex);

} // namespace Sampler
