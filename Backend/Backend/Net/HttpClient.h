// Sends all HTTP requests of the player. JUCE's own functions aren't suitable: on Linux they have no time limit, and if
// the process receives a signal, they can end up in an endless loop.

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
    /// An HTTP or HTTPS address. Addresses are written to log files, so put passwords and other secrets into `form`.
    std::string url;
    /// If this is set, the request is a POST with these fields, even if the list of fields is empty. Otherwise the
    /// request is a GET.
    std::optional<FormFields> form;
    /// The addresses to which a redirect may send the form, in addition to `url` itself. Only their scheme, host and
    /// port matter. The form is only sent again if the status is 307 or 308.
    std::vector<std::string> approvedAddresses;

    /// The time limit for connecting, and for each pause that the server makes while it sends data.
    std::chrono::seconds patience{60};
    /// The time limit for the whole request, including redirects. Zero means that there is no limit.
    std::chrono::seconds timeLimit{0};
    /// The maximum size of `HttpResponse::body` in bytes. If the body is larger, the request fails.
    std::size_t sizeLimit = 50'000'000;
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
    /// The HTTP status, or 0 if the server hasn't responded. If there were redirects, this is the status of the last
    /// response.
    int status = 0;
    /// True if the whole response has arrived, even if its status is an error.
    bool complete = false;
    std::string body;
    /// Explains why the response isn't complete. Empty if it is complete.
    std::string error;
    /// True if the response isn't complete because a time limit was reached.
    bool hasTimedOut = false;
};

/// Sends the request and waits for the whole response. Thread-safe. The callbacks run on the calling thread.
///
/// Follows up to five redirects, but never from HTTPS to HTTP. The form may contain passwords, so a redirect can only
/// pass it on to trusted addresses (see `HttpRequest::approvedAddresses`). In all other cases, the next request is a
/// GET without the form.
///
/// If the request fails, `HttpResponse::error` contains the reason. This function only throws an exception if a
/// callback has thrown it.
HttpResponse performHttpRequest(const HttpRequest& request);

/// Returns true if the host name ends in ".example". The player uses such addresses as placeholders if no shop has been
/// set up. These hosts never exist, so performHttpRequest() fails at once, without using the network.
bool hasExampleHost(const std::string& url);

/// Replaces spaces with "%20". This is necessary for addresses from the web service, because they may contain spaces.
std::string encodeSpaces(std::string url);

/// For tests. Trusts the certificates in this PEM file instead of those of the system. An empty path restores the
/// normal behaviour.
void trustCertificateFile(const std::string& path);

} // namespace Sampler
