// Sends requests to the web service of the shop, which responds with JSON documents.

#pragma once

#include "Backend/Exceptions/BackendError.h"
#include "Backend/JSON/JSONData.h"
#include "Backend/Net/HttpClient.h"

#include <memory>

namespace Sampler
{

/// Thrown if the response is missing or incomplete.
class RESTCallError : public BackendError
{
public:
    using BackendError::BackendError;
};

/// Thrown if the response isn't JSON but a web page.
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

/// Sends the request and waits for the response, but no longer than 20 seconds. Throws the exceptions above. Ignores
/// the HTTP status, because the service describes its errors in JSON too. Thread-safe.
std::unique_ptr<JSONData> callService(HttpRequest request);

} // namespace RESTUtils
} // namespace Sampler
