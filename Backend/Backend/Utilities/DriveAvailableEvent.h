// Notifies listeners when a drive responds again.

#pragma once

#include "Backend/Model/ListenerCollection.h"

namespace Sampler
{

/// The listeners are called when a drive responds again after the player couldn't reach it. They run on the message
/// thread, even if no window is open.
const ListenerCollection<>& getDriveAvailableEvent();

} // namespace Sampler
