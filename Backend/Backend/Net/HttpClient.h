// Sends all HTTP requests of the player. JUCE's own functions aren't suitable: on Linux they have no time limit, and
// after a signal they can end up in an endless loop.

#pragma once

#include <chrono>
#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <stop_token>
#include <string>
#include <string_view>
#include <vector>

namespace Sampler
{

using FormFields = std::map<std::string, std::string>;

struct HttpRequest
{
    /// An HTTP or HTTPS address. Addresses are written to log files, so put secrets into the form.
    std::string url;
    /// If this is set, the request is a POST with these fields, even if there are none. Otherwise it is a GET.
    std::optional<FormFields> form;
    /// After a redirect, the form is only sent to the new address if it has the same scheme, host and port as `url` or
    /// one of these addresses.
    std::vector<std::string> approvedAddresses;

    /// How long to wait for the connection. After that, how long the server may pause while it sends data.
    std::chrono::seconds patience{60};
    /// The time limit for the whole request, including redirects. Zero means that there is no limit.
    std::chrono::seconds timeLimit{0};
    /// The maximum size of `HttpResponse::body` in bytes. If the body is larger, the request fails.
    std::size_t sizeLimit = 50'000'000;
    /// If a stop is requested, the request ends at once.
    std::stop_token stop;

    /// Called with the HTTP status before the first part of the body arrives.
    std::function<void(int status)> beginBody;
    /// If this is set, it gets the body in several parts, and `HttpResponse::body` remains empty. Return false to end
    /// the request.
    std::function<bool(std::string_view piece)> receive;
    /// Called at least once a second, even if no data arrives. `total` is 0 if the size isn't known. Return false to
    /// end the request.
    std::function<bool(std::int64_t received, std::int64_t total)> progress;
};

struct HttpResponse
{
    /// The HTTP status of the last response, or 0 if there was none.
    int status = 0;
    /// True if the whole response has arrived, even if its status is an error.
    bool complete = false;
    std::string body;
    /// The reason if the response isn't complete.
    std::string error;
    /// True if the response isn't complete because a time limit was reached.
    bool hasTimedOut = false;
};

/// Sends the request and waits for the whole response. Thread-safe. The callbacks run on the calling thread.
///
/// Follows up to five redirects, but never from HTTPS to HTTP. If the form must not be sent to the new address, sends a
/// GET without it.
///
/// If the request fails, the response contains the reason. Exceptions only come from the callbacks.
HttpResponse performHttpRequest(const HttpRequest& request);

/// Returns true if the host name ends in ".example", like that of the built-in addresses. Such hosts never exist, so
/// requests to them fail at once, without using the network.
bool hasExampleHost(const std::string& url);

/// Replaces spaces with "%20". This is necessary for addresses from the web service, because they may contain spaces.
std::string encodeBlanks(std::string url);

/// For tests. Trusts the certificates in this PEM file instead of those of the system. An empty path restores the
/// normal behaviour.
void trustCertificateFile(const std::string& path);

} // namespace Sampler
