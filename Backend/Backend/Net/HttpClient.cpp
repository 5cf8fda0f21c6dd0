#include "Backend/Net/HttpClient.h"

#include "Backend/Strings/StringUtils.h"

#include <curl/curl.h>

#include <exception>
#include <memory>

namespace Sampler
{
namespace
{

constexpr long maxRedirects = 5;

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

/// What the library's callbacks work on.
struct Exchange
{
    /// No exception may pass through the library's frames.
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

    bool take(std::string_view piece)
    {
        if (request.receive)
            return request.receive(piece);
        response.body += piece;
        return true;
    }

    const HttpRequest& request;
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

void setAddress(CURL* handle, const std::string& url)
{
    // A redirect may send the form again, which must not go out in the clear.
    const bool secure = StringUtils::startsWith(url, "https:", false);
    curl_easy_setopt(handle, CURLOPT_URL, url.c_str());
    curl_easy_setopt(handle, CURLOPT_PROTOCOLS_STR, secure ? "https" : "http,https");
    curl_easy_setopt(handle, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(handle, CURLOPT_MAXREDIRS, maxRedirects);
}

void setTimeOuts(CURL* handle, const HttpRequest& request)
{
    // Signals are the host's.
    curl_easy_setopt(handle, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(handle, CURLOPT_CONNECTTIMEOUT, static_cast<long>(request.patience.count()));
    curl_easy_setopt(handle, CURLOPT_LOW_SPEED_LIMIT, 1L);
    curl_easy_setopt(handle, CURLOPT_LOW_SPEED_TIME, static_cast<long>(request.patience.count()));
    curl_easy_setopt(handle, CURLOPT_TIMEOUT, static_cast<long>(request.timeLimit.count()));
}

void setCallbacks(CURL* handle, Exchange& exchange)
{
    curl_easy_setopt(handle, CURLOPT_WRITEFUNCTION, onData);
    curl_easy_setopt(handle, CURLOPT_WRITEDATA, &exchange);
    curl_easy_setopt(handle, CURLOPT_XFERINFOFUNCTION, onProgress);
    curl_easy_setopt(handle, CURLOPT_XFERINFODATA, &exchange);
    curl_easy_setopt(handle, CURLOPT_NOPROGRESS, exchange.request.progress ? 0L : 1L);
}

} // namespace

HttpResponse performHttpRequest(const HttpRequest& request)
{
    static const bool libraryIsReady = curl_global_init(CURL_GLOBAL_DEFAULT) == CURLE_OK;
    Exchange exchange{request};
    const std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> handle(libraryIsReady ? curl_easy_init() : nullptr,
                                                                     curl_easy_cleanup);
    if (!handle)
        return {.error = curl_easy_strerror(CURLE_FAILED_INIT)};

    setAddress(handle.get(), request.url);
    setTimeOuts(handle.get(), request);
    setCallbacks(handle.get(), exchange);
    if (request.form)
        curl_easy_setopt(handle.get(), CURLOPT_COPYPOSTFIELDS, encodeForm(*request.form).c_str());

    const auto result = curl_easy_perform(handle.get());
    if (exchange.thrown)
        std::rethrow_exception(exchange.thrown);

    long status = 0;
    curl_easy_getinfo(handle.get(), CURLINFO_RESPONSE_CODE, &status);
    auto& response = exchange.response;
    response.status = static_cast<int>(status);
    response.complete = result == CURLE_OK;
    response.error = response.complete ? "" : curl_easy_strerror(result);
    return std::move(response);
}

} // namespace Sampler
