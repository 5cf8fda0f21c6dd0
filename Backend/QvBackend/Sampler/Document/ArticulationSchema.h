// An articulation with its options in the instance document. A member of a poly-map preset has the same form.

#pragma once

#include "QvBackend/Sampler/Document/Schema.h"

namespace Sampler
{

class QvArticulationModel;

/// It is read into a new articulation. "enabled" and "active" are written only: what they come back as depends on the
/// content and on the articulation's owner.
extern const Schema<QvArticulationModel> articulationSchema;

/// Of an articulation or a preset: what "enabled" says.
constexpr auto isEnabledWithContent = [](const auto& child)
{ return child.enabled.get() || child.awaitsContent.get(); };

} // namespace Sampler
