// HTTP and HTTPS on the loopback interface, with every trouble that a real server gives.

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
    /// Decoded, and without the query.
    std::string path;
    /// As they were sent.
    std::string target, body;
    std::map<std::string, std::string> form;

    /// Empty for one that wasn't sent.
    std::string getField(const std::string& name) const { return form.contains(name) ? form.at(name) : ""; }
};

/// For a text that is to be one step of a path.
std::string escapePathStep(const std::string& text);

struct Answer
{
    int status = 200;
    std::string contentType = "text/plain";
    std::string body{};
    /// Sent in place of the body.
    std::filesystem::path file{};
};

struct Trouble
{
    static constexpr std::size_t never = SIZE_MAX;

    /// Either of these two replaces the answer, by a short text if no body is given.
    std::optional<int> status{};
    std::optional<std::string> body{};
    /// Answers 307, which asks for the form to be sent there.
    std::string redirectTo{};

    /// Falls silent after so many bytes of the body, until the troubles are ended.
    std::size_t holdAt = never;
    /// Closes the connection after so many bytes of the body.
    std::size_t cutAt = never;
    /// 0 is as fast as can be.
    std::size_t bytesPerSecond = 0;

    /// How many requests it befalls.
    std::size_t times = SIZE_MAX;
};

/// One thread starts and stops it; any may call the rest.
class Server
{
public:
    /// Runs on the server's threads, several at once.
    using Handler = std::function<Answer(const Request&)>;

    /// Listens at a free port of 127.0.0.1, by HTTPS if it has a certificate.
    Server(Handler requestHandler, std::optional<Certificate> identity);
    ~Server();

    /// Cuts what is being sent.
    void stop();
    /// Again at the same port. Throws if that has been taken.
    void start();

    std::string getURL(const std::string& path = {}) const;

    /// For the paths that begin like this. Where several match, the longest beginning holds.
    void setTrouble(const std::string& pathBeginning, const Trouble& trouble);
    /// Also lets go on what is being held.
    void endTroubles();

    /// Oldest first.
    std::vector<Request> getRequests(const std::string& pathBeginning = {}) const;

private:
    struct Sending;

    void serve(const Request& request, httplib::Response& response);
    /// Records the request.
    Sending begin(const Request& request);
    /// How many bytes may go out now, after waiting as the trouble says. None ends the connection.
    std::optional<std::size_t> pace(const Sending& sending, std::size_t offset);

    const Handler handler;
    const std::optional<Certificate> certificate;
    int port = 0;

    mutable std::mutex mutex;
    std::condition_variable changed;
    std::map<std::string, Trouble> troubles;
    /// Counts the calls of endTroubles().
    int epoch = 0;
    bool isStopping = false;
    std::vector<Request> requests;

    std::unique_ptr<httplib::Server> server;
    std::thread listener;
};

} // namespace service
