// Thrown if a request to the web service fails.

#pragma once

#include "Backend/Exceptions/BackendError.h"

namespace Sampler
{

class QvShopError : public BackendError
{
public:
    using BackendError::BackendError;
};

/// Thrown if a request wasn't sent, because the player is offline.
class QvNotOnlineError : public QvShopError
{
public:
    using QvShopError::QvShopError;
};

} // namespace Sampler
