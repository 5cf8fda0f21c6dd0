// Informs listeners when a patch has been added or removed.

#pragma once

#include "Backend/Model/ListenerCollection.h"

#include <memory>

namespace Sampler
{

class QvPatch;

/// The listeners are called immediately, and never queued. So when a patch is added, each QvPatchSet to which it
/// belongs contains it at once. This is important, because the models then write their values into all patches of these
/// sets.
struct PatchEvents
{
    ListenerCollection<std::shared_ptr<QvPatch>> patchAdded, patchRemoved;
};

} // namespace Sampler
