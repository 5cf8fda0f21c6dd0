// When an instrument has been removed, selects the instrument that followed it. If there is none, selects the last
// instrument. Does nothing while a project is being loaded or the instrument list is being rebuilt.

#pragma once

#include <cstddef>

namespace Sampler
{

class QvSamplerModel;

void selectAfterRemoval(QvSamplerModel& model, std::size_t removedIndex);

} // namespace Sampler
