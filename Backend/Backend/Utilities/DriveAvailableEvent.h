// Notifies listeners when a drive responds again after the player couldn't reach it.

#pragma once

#include "Backend/Model/ListenerCollection.h"

namespace Sampler
{

/// The listeners are called on the message thread.
const ListenerCollection<>& getDriveAvailableEvent();

} // namespace Sampler
