// The script of the instruments whose performance type is "default".

#pragma once

namespace Sampler
{

/// It builds a switch-mode selector over an articulation selector and a poly circle. It has no note sections.
extern const char defaultPerformanceScript[];

} // namespace Sampler
