// The event of a drive that has come back.

#pragma once

#include "Backend/Model/ListenerCollection.h"

namespace Sampler
{

/// Notifies on the message thread, with or without a window, when a drive has answered that wasn't there for somebody.
const ListenerCollection<>& getDriveReturns();

} // namespace Sampler
