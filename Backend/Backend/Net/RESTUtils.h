// Calls the web service: a form goes out, a JSON document comes back.

#pragma once

#include "Backend/Exceptions/BackendError.h"
#include "Backend/JSON/JSONData.h"
#include "Backend/Net/HttpClient.h"

#include <memory>

namespace Sampler
{

/// No answer, or not all of it.
class RESTCallError : public BackendError
{
public:
    using BackendError::BackendError;
};

/// The answer is a web page.
class RESTCallInvalidResponseError : public RESTCallError
{
public:
    using RESTCallError::RESTCallError;
};

class RESTCallInvalidJSONError : public RESTCallInvalidResponseError
{
public:
    explicit RESTCallInvalidJSONError(std::source_location errorPlace = std::source_location::current());
};

namespace RESTUtils
{

/// The status is not looked at: the service describes its errors in JSON too. Any thread; blocks until the answer is
/// there, for 20 seconds at most. Throws the errors above.
std::unique_ptr<JSONData> callService(HttpRequest request);

} // namespace RESTUtils
} // namespace Sampler
