// The built-in script for instruments whose performance type is "default".

#pragma once

namespace Sampler
{

/// Shows an articulation selector or a poly-map circle on the performance page. The user can change from one to the
/// other. Doesn't respond to notes.
extern const char defaultPerformanceScript[];

} // namespace Sampler
