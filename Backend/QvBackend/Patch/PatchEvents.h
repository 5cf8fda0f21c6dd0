// Events that tell when patches come and go.

#pragma once

#include "Backend/Model/ListenerCollection.h"

#include <memory>

namespace Sampler
{

class QvPatch;

/// Never queued: the patch sets must hold a patch before its models push into it.
struct PatchEvents
{
    ListenerCollection<std::shared_ptr<QvPatch>> patchAdded, patchRemoved;
};

} // namespace Sampler
