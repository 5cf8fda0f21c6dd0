// A server for HTTP and HTTPS that only this computer can reach. It can imitate the problems of real servers.

#pragma once

#include "Certificate.h"

#include <condition_variable>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <thread>
#include <vector>

namespace httplib
{
class Server;
struct Response;
} // namespace httplib

namespace service
{

struct Request
{
    std::string method;
    /// The decoded path, without the query.
    std::string path;
    /// Exactly as the client has sent them.
    std::string target, body;
    std::map<std::string, std::string> form;

    /// Returns an empty text if the field wasn't sent.
    std::string getField(const std::string& name) const { return form.contains(name) ? form.at(name) : ""; }
};

/// Encodes a text so that it can be used as one part of a path.
std::string escapePathStep(const std::string& text);

struct Answer
{
    int status = 200;
    std::string contentType = "text/plain";
    std::string body{};
    /// If this is set, the content of the file is sent instead of `body`.
    std::filesystem::path file{};
};

/// A problem of real servers that the test server can imitate.
struct Trouble
{
    static constexpr std::size_t never = SIZE_MAX;

    /// If `status` or `body` is set, the server sends them instead of the normal answer. The default status is then
    /// 200, and the default body is "Trouble."
    std::optional<int> status{};
    std::optional<std::string> body{};
    /// If this isn't empty, the server redirects the client to this address. The status is 307, so that the client
    /// sends its form again.
    std::string redirectTo{};

    /// Stops sending after this number of bytes, until endTroubles() is called. The connection stays open.
    std::size_t holdAt = never;
    /// Closes the connection after this number of bytes.
    std::size_t cutAt = never;
    /// If this is 0, the speed isn't limited.
    std::size_t bytesPerSecond = 0;

    /// The server only imitates the problem for this number of requests. Later requests get the normal answer.
    std::size_t times = SIZE_MAX;
};

/// Always call start() and stop() on the same thread. The other functions are thread-safe.
class Server
{
public:
    /// Returns the answer to a request. Called on several threads at the same time.
    using Handler = std::function<Answer(const Request&)>;

    /// Starts the server on a free port of 127.0.0.1. If there is a certificate, the server uses HTTPS.
    Server(Handler requestHandler, std::optional<Certificate> identity);
    ~Server();

    /// Stops the server, and interrupts all answers that are being sent.
    void stop();
    /// Starts the server again on the same port. Throws an exception if another program is using this port.
    void start();

    std::string getURL(const std::string& path = {}) const;

    /// From now on, the server imitates this problem for all paths that begin with this text. If a path begins with
    /// several of these texts, the longest one applies.
    void setTrouble(const std::string& pathBeginning, const Trouble& trouble);
    /// Ends all imitated problems, and continues to send the answers that such a problem has stopped.
    void endTroubles();

    /// Returns all requests whose paths begin with this text. The oldest request comes first.
    std::vector<Request> getRequests(const std::string& pathBeginning = {}) const;

private:
    struct Sending;

    void serve(const Request& request, httplib::Response& response);
    /// Records the request, and chooses the problem that the server imitates for this request.
    Sending begin(const Request& request);
    /// Waits if the imitated problem requires it. Then returns how many bytes of the answer may be sent now. If the
    /// result is empty, the connection is closed.
    std::optional<std::size_t> pace(const Sending& sending, std::size_t offset);

    const Handler handler;
    const std::optional<Certificate> certificate;
    int port = 0;

    mutable std::mutex mutex;
    std::condition_variable changed;
    std::map<std::string, Trouble> troubles;
    /// Counts the calls to endTroubles(). If this number changes while an answer is being sent, the server no longer
    /// imitates a problem for this answer.
    int epoch = 0;
    bool isStopping = false;
    std::vector<Request> requests;

    std::unique_ptr<httplib::Server> server;
    std::thread listener;
};

} // namespace service
