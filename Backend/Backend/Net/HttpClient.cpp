#include "Backend/Net/HttpClient.h"

#include "Backend/Model/SharedValue.h"
#include "Backend/Net/WebAddress.h"
#include "Backend/Strings/StringUtils.h"

#include <curl/curl.h>

#include <algorithm>
#include <exception>
#include <memory>

namespace Sampler
{
namespace
{

constexpr int maxRedirects = 5;

SharedValue<std::string> trustedCertificateFile;

int getStatus(CURL* handle)
{
    long status = 0;
    curl_easy_getinfo(handle, CURLINFO_RESPONSE_CODE, &status);
    return static_cast<int>(status);
}

std::string escape(const std::string& text)
{
    const std::unique_ptr<char, decltype(&curl_free)> escaped(
        curl_easy_escape(nullptr, text.c_str(), static_cast<int>(text.size())), curl_free);
    if (!escaped)
        throw std::bad_alloc();
    return escaped.get();
}

std::string encodeForm(const FormFields& fields)
{
    std::string body;
    for (const auto& [name, value] : fields)
        body += (body.empty() ? "" : "&") + escape(name) + "=" + escape(value);
    return body;
}

/// The state of a request. curl passes it to the callbacks below.
struct Exchange
{
    /// Runs a step of a callback. If the step throws an exception, stores it, because exceptions must not pass through
    /// curl's code.
    template <typename Step>
    bool guarded(Step step) noexcept
    {
        try
        {
            return step();
        }
        catch (...)
        {
            thrown = std::current_exception();
            return false;
        }
    }

    bool isRedirect() const
    {
        curl_header* location = nullptr;
        return getStatus(handle) / 100 == 3 &&
               curl_easy_header(handle, "Location", 0, CURLH_HEADER, -1, &location) == CURLHE_OK;
    }

    bool take(std::string_view piece)
    {
        // Don't pass the body of a redirect to the callbacks. performAndFollow() discards it.
        if (!isRedirect())
        {
            if (!std::exchange(bodyHasBegun, true) && request.beginBody)
                request.beginBody(getStatus(handle));
            if (request.receive)
                return request.receive(piece);
        }
        response.body += piece;
        return response.body.size() <= request.sizeLimit;
    }

    const HttpRequest& request;
    CURL* const handle;
    bool bodyHasBegun = false;
    HttpResponse response;
    std::exception_ptr thrown;
};

std::size_t onData(char* bytes, std::size_t, std::size_t count, void* context)
{
    auto& exchange = *static_cast<Exchange*>(context);
    return exchange.guarded([&] { return exchange.take({bytes, count}); }) ? count : CURL_WRITEFUNC_ERROR;
}

int onProgress(void* context, curl_off_t total, curl_off_t received, curl_off_t, curl_off_t)
{
    auto& exchange = *static_cast<Exchange*>(context);
    return exchange.guarded([&] { return exchange.request.progress(received, total); }) ? 0 : 1;
}

/// Sets the address of the next request. `from` is the address that has redirected to `url`, or `url` itself if this is
/// the first request. If `from` is an HTTPS address, only HTTPS is allowed.
void setAddress(CURL* handle, const std::string& url, const std::string& from)
{
    curl_easy_setopt(handle, CURLOPT_URL, url.c_str());
    curl_easy_setopt(handle, CURLOPT_PROTOCOLS_STR,
                     StringUtils::startsWith(from, "https:", false) ? "https" : "http,https");
}

void setTimeOuts(CURL* handle, const HttpRequest& request)
{
    // Don't let curl change signal handlers, because they belong to the program that has loaded the plug-in.
    curl_easy_setopt(handle, CURLOPT_NOSIGNAL, 1L);
    // Don't wait for a name lookup that hangs. Without this option, the request could take much longer than its time
    // limit.
    curl_easy_setopt(handle, CURLOPT_QUICK_EXIT, 1L);
    curl_easy_setopt(handle, CURLOPT_CONNECTTIMEOUT, static_cast<long>(request.patience.count()));
    curl_easy_setopt(handle, CURLOPT_LOW_SPEED_LIMIT, 1L);
    curl_easy_setopt(handle, CURLOPT_LOW_SPEED_TIME, static_cast<long>(request.patience.count()));
}

void setCallbacks(CURL* handle, Exchange& exchange)
{
    curl_easy_setopt(handle, CURLOPT_WRITEFUNCTION, onData);
    curl_easy_setopt(handle, CURLOPT_WRITEDATA, &exchange);
    curl_easy_setopt(handle, CURLOPT_XFERINFOFUNCTION, onProgress);
    curl_easy_setopt(handle, CURLOPT_XFERINFODATA, &exchange);
    curl_easy_setopt(handle, CURLOPT_NOPROGRESS, exchange.request.progress ? 0L : 1L);
}

/// Does the same as `curl_easy_perform`, but ends at once when a stop is requested. While the server sends nothing,
/// `curl_easy_perform` could take a second to notice the stop.
CURLcode perform(CURL* handle, const std::stop_token& stop)
{
    const std::unique_ptr<CURLM, decltype(&curl_multi_cleanup)> loop(curl_multi_init(), curl_multi_cleanup);
    if (!loop || curl_multi_add_handle(loop.get(), handle) != CURLM_OK)
        return CURLE_FAILED_INIT;

    const std::stop_callback wakeUp(stop, [&] { curl_multi_wakeup(loop.get()); });
    int count = 0;
    while (!stop.stop_requested() && curl_multi_perform(loop.get(), &count) == CURLM_OK && count > 0)
        if (curl_multi_poll(loop.get(), nullptr, 0, 1000, nullptr) != CURLM_OK)
            break;

    const auto* outcome = curl_multi_info_read(loop.get(), &count);
    const auto result = outcome ? outcome->data.result : CURLE_ABORTED_BY_CALLBACK;
    curl_multi_remove_handle(loop.get(), handle);
    return result;
}

bool maySendForm(const HttpRequest& request, int status, const std::string& target)
{
    const auto hasItsOrigin = [&](const auto& address) { return haveSameOrigin(address, target); };
    return (status == 307 || status == 308) &&
           (hasItsOrigin(request.url) || std::ranges::any_of(request.approvedAddresses, hasItsOrigin));
}

/// Sends the request and follows redirects. Don't let curl follow them, because it would send the form fields to every
/// host that a redirect leads to.
CURLcode performAndFollow(Exchange& exchange)
{
    using namespace std::chrono;
    const auto& request = exchange.request;
    auto* const handle = exchange.handle;
    const auto deadline = steady_clock::now() + request.timeLimit;

    std::string address = request.url;
    setAddress(handle, address, address);
    for (int redirects = 0; redirects <= maxRedirects; ++redirects)
    {
        const auto left = duration_cast<milliseconds>(deadline - steady_clock::now()).count();
        curl_easy_setopt(handle, CURLOPT_TIMEOUT_MS, request.timeLimit > 0s ? std::max(1L, left) : 0L);
        const auto result = perform(handle, request.stop);
        const char* target = nullptr;
        curl_easy_getinfo(handle, CURLINFO_REDIRECT_URL, &target);
        if (result != CURLE_OK || target == nullptr)
            return result;

        const auto from = std::exchange(address, target);
        setAddress(handle, address, from);
        if (!maySendForm(request, getStatus(handle), address))
            curl_easy_setopt(handle, CURLOPT_HTTPGET, 1L);
        exchange.response.body.clear();
    }
    return CURLE_TOO_MANY_REDIRECTS;
}

} // namespace

HttpResponse performHttpRequest(const HttpRequest& request)
{
    if (hasExampleHost(request.url))
        return {.error = curl_easy_strerror(CURLE_COULDNT_RESOLVE_HOST)};

    static const bool libraryIsReady = curl_global_init(CURL_GLOBAL_DEFAULT) == CURLE_OK;
    const std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> handle(libraryIsReady ? curl_easy_init() : nullptr,
                                                                     curl_easy_cleanup);
    if (!handle)
        return {.error = curl_easy_strerror(CURLE_FAILED_INIT)};

    Exchange exchange{request, handle.get()};
    setTimeOuts(handle.get(), request);
    setCallbacks(handle.get(), exchange);
    if (const auto certificate = trustedCertificateFile.get(); !certificate.empty())
        curl_easy_setopt(handle.get(), CURLOPT_CAINFO, certificate.c_str());
    if (request.form)
        curl_easy_setopt(handle.get(), CURLOPT_COPYPOSTFIELDS, encodeForm(*request.form).c_str());

    const auto result = performAndFollow(exchange);
    if (exchange.thrown)
        std::rethrow_exception(exchange.thrown);

    auto& response = exchange.response;
    response.status = getStatus(handle.get());
    response.complete = result == CURLE_OK;
    response.error = response.complete ? "" : curl_easy_strerror(result);
    response.hasTimedOut = result == CURLE_OPERATION_TIMEDOUT;
    return std::move(response);
}

bool hasExampleHost(const std::string& url)
{
    const std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> parts(curl_url(), curl_url_cleanup);
    char* host = nullptr;
    if (parts && curl_url_set(parts.get(), CURLUPART_URL, url.c_str(), CURLU_GUESS_SCHEME) == CURLUE_OK)
        curl_url_get(parts.get(), CURLUPART_HOST, &host, 0);

    const std::unique_ptr<char, decltype(&curl_free)> owner(host, curl_free);
    return host && StringUtils::endsWith(host, ".example", false);
}

std::string encodeSpaces(std::string url)
{
    StringUtils::replaceAll(url, " ", "%20");
    return url;
}

void trustCertificateFile(const std::string& path)
{
    trustedCertificateFile.store(path);
}

} // namespace Sampler
