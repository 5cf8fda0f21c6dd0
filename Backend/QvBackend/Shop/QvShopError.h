// A failed request to the web service.

#pragma once

#include "Backend/Exceptions/BackendError.h"

namespace Sampler
{

class QvShopError : public BackendError
{
public:
    using BackendError::BackendError;
};

/// The request was not sent.
class QvNotOnlineError : public QvShopError
{
public:
    using QvShopError::QvShopError;
};

} // namespace Sampler
