// A web server on the loopback interface, for as long as the object lives.

#pragma once

#include <functional>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

namespace test
{

/// Serves one connection after another on a thread of its own, and closes each after one answer.
class HttpServer
{
public:
    struct Request
    {
        std::string method;
        std::string target;
        std::string headers;
        std::string body;
    };

    struct Response
    {
        /// Sent as they are, so a test may cut or spoil them.
        std::string bytes;
        /// Leaves the connection open, and silent, until the server goes.
        bool thenStall = false;
    };

    using Handler = std::function<Response(const Request&)>;

    static constexpr auto unreachableUrl = "http://127.0.0.1:1/";

    static Response answer(int status, const std::string& body, const std::string& headerLines = {});
    static Response redirect(const std::string& location);

    explicit HttpServer(Handler requestHandler);
    explicit HttpServer(const Response& toEveryRequest);
    ~HttpServer();

    std::string url(const std::string& target = "/") const;

    /// All that have come so far.
    std::vector<Request> requests() const;

private:
    void serve(int connection);

    Handler handler;
    int listener;
    int port = 0;
    std::vector<int> stalled;
    mutable std::mutex mutex;
    std::vector<Request> received;
    std::thread thread;
};

} // namespace test
