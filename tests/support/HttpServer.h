// For tests: a web server that only this computer can reach.

#pragma once

#include <functional>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

namespace test
{

/// Runs on its own thread until the object is destroyed. It handles one connection after another, and closes each
/// connection after one response.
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
        /// These bytes are sent without any changes. So a test can also send a damaged response.
        std::string bytes;
        /// If this is true, the connection stays open after the response, but nothing more is sent.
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
