// Informs listeners when a patch has been added or removed.

#pragma once

#include "Backend/Model/ListenerCollection.h"

#include <memory>

namespace Sampler
{

class QvPatch;

/// The listeners are called immediately, and never queued. This is important, because each QvPatchSet has to contain a
/// new patch before the models write their values into the patch.
struct PatchEvents
{
    ListenerCollection<std::shared_ptr<QvPatch>> patchAdded, patchRemoved;
};

} // namespace Sampler
