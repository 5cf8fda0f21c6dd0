// The client for every web request of the player. JUCE's own is not used: on Linux it sets no time-out, and spins for
// ever after a caught signal.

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
    /// HTTP or HTTPS. Addresses end up in logs, so secrets belong in the form.
    std::string url;
    /// With a form, even an empty one, the request is a form-encoded POST; without, a GET.
    std::optional<FormFields> form;
    /// A redirect may take the form along to the origins of these addresses, and to that of `url`.
    std::vector<std::string> approvedAddresses;

    /// For the connection to be made, and then for each wait for data.
    std::chrono::seconds patience{60};
    /// For the whole exchange; zero is no limit.
    std::chrono::seconds timeLimit{0};
    /// The most bytes that `HttpResponse::body` takes.
    std::size_t sizeLimit = 50'000'000;
    /// Ends the exchange at once.
    std::stop_token stop;

    /// Told the status before the first piece of the body.
    std::function<void(int status)> beginBody;
    /// Takes the body piece by piece, in place of `HttpResponse::body`. False ends the exchange.
    std::function<bool(std::string_view piece)> receive;
    /// Called at least once a second, data or not. The total is 0 while it is unknown. False ends the exchange.
    std::function<bool(std::int64_t received, std::int64_t total)> progress;
};

struct HttpResponse
{
    /// Of the last answer; 0 when there was none.
    int status = 0;
    /// Whether all of the answer arrived, whatever its status.
    bool complete = false;
    std::string body;
    /// Why it is not complete.
    std::string error;
    /// That is because the server was silent for too long, or took too long.
    bool hasTimedOut = false;
};

/// Blocks for the whole exchange and follows up to five redirects, but none from HTTPS to HTTP, and by GET where the
/// form may not go. Any thread; the callbacks run on the caller's. A failure is told by the response: only what a
/// callback throws is thrown.
HttpResponse performHttpRequest(const HttpRequest& request);

/// Whether the host ends in ".example", as the built-in ones do. It can't exist, so a request fails without a look-up.
bool hasExampleHost(const std::string& url);

/// The web service leaves the blanks in the addresses that it answers.
std::string encodeBlanks(std::string url);

/// For tests: from now on this PEM file stands in for the system's authorities; an empty path brings them back.
void trustCertificateFile(const std::string& path);

} // namespace Sampler
