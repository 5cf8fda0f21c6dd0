/*
 * Runs a small HTTP server on a loopback port that the system picks. The constructor opens the
 * port and starts a thread, which accepts a connection, reads its request, passes it to the
 * handler and sends the bytes that the handler returns. Complete requests are also recorded under
 * a mutex, so the test can fetch a copy while the server thread runs. The destructor ends the
 * accept loop and joins the thread before it closes the sockets.
 */
#include "support/HttpServer.h"

#include <optional>
#include <sstream>
#include <system_error>

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

namespace test
{
namespace
{

// Blocks until something arrives. False means that the client closed the connection or that
// reading failed, so callers give up instead of looping forever.
bool receiveMore(int connection, std::string& text)
{
    char piece[4096];
    const auto count = ::recv(connection, piece, sizeof piece, 0);
    if (count > 0)
        text.append(piece, static_cast<std::size_t>(count));
    return count > 0;
}

std::optional<HttpServer::Request> receiveRequest(int connection)
{
    constexpr std::string_view blankLine = "\r\n\r\n";
    constexpr std::string_view lengthField = "Content-Length:";

    std::string text;
    while (text.find(blankLine) == std::string::npos)
        if (!receiveMore(connection, text))
            return std::nullopt;

    const auto headEnd = text.find(blankLine);
    // A read can go past the blank line. What follows it is already the start of the body.
    HttpServer::Request request{.headers = text.substr(0, headEnd), .body = text.substr(headEnd + blankLine.size())};
    std::istringstream(request.headers) >> request.method >> request.target;

    // Without this field, the length is 0 and nothing more is read. std::stoul skips the space
    // after the colon and stops at the line end.
    const auto field = request.headers.find(lengthField);
    const auto length = field == std::string::npos ? 0 : std::stoul(request.headers.substr(field + lengthField.size()));
    while (request.body.size() < length)
        if (!receiveMore(connection, request.body))
            return std::nullopt;
    return request;
}

} // namespace

HttpServer::Response HttpServer::answer(int status, const std::string& body, const std::string& headerLines)
{
    // The caller must end each extra header line with \r\n, as redirect() does, because the next
    // \r\n forms the blank line before the body.
    return {"HTTP/1.1 " + std::to_string(status) + " Status\r\nConnection: close\r\nContent-Length: " +
            std::to_string(body.size()) + "\r\n" + headerLines + "\r\n" + body};
}

HttpServer::Response HttpServer::redirect(const std::string& location)
{
    return answer(302, "", "Location: " + location + "\r\n");
}

HttpServer::HttpServer(Handler requestHandler)
    : handler(std::move(requestHandler)), listener(::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0))
{
    // If the machine uses a proxy, bypass it, because the proxy can't reach this server.
    [[maybe_unused]] static const int bypassed = ::setenv("no_proxy", "127.0.0.1", 1);

    // The port stays 0, so the system chooses a free one. getsockname() then tells which.
    sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
    auto* anyAddress = reinterpret_cast<sockaddr*>(&address);
    socklen_t size = sizeof address;
    if (::bind(listener, anyAddress, size) != 0 || ::listen(listener, SOMAXCONN) != 0 ||
        ::getsockname(listener, anyAddress, &size) != 0)
        throw std::system_error(errno, std::generic_category(), "The HTTP server can't open a port");
    port = ntohs(address.sin_port);

    // Starts last, because the thread uses the listener and the handler at once.
    thread = std::thread(
        [this]
        {
            for (int connection; (connection = ::accept(listener, nullptr, nullptr)) >= 0;)
                serve(connection);
        });
}

HttpServer::HttpServer(const Response& toEveryRequest)
    : HttpServer([toEveryRequest](const Request&) { return toEveryRequest; })
{
}

// shutdown() makes the waiting accept() fail, which ends the loop. After join(), no other thread
// uses `stalled`, so it needs no lock.
HttpServer::~HttpServer()
{
    ::shutdown(listener, SHUT_RDWR);
    thread.join();
    ::close(listener);
    for (const int connection : stalled)
        ::close(connection);
}

std::string HttpServer::url(const std::string& target) const
{
    return "http://127.0.0.1:" + std::to_string(port) + target;
}

std::vector<HttpServer::Request> HttpServer::requests() const
{
    const std::lock_guard lock(mutex);
    return received;
}

void HttpServer::serve(int connection)
{
    Response response;
    // If the request is incomplete, the response stays empty and the connection is just closed.
    if (const auto request = receiveRequest(connection))
    {
        response = handler(*request);
        // The handler runs without the lock, so a slow one doesn't block requests(). Recording
        // comes before sending: a client that has its response also finds its request in the list.
        const std::lock_guard lock(mutex);
        received.push_back(*request);
    }
    ::send(connection, response.bytes.data(), response.bytes.size(), MSG_NOSIGNAL);
    if (response.thenStall)
        stalled.push_back(connection);
    else
        ::close(connection);
}

} // namespace test
