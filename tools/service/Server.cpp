#include "Server.h"

#include <httplib.h>

#include <algorithm>
#include <fstream>
#include <ranges>
#include <sstream>

namespace service
{
namespace
{

using namespace std::chrono_literals;

constexpr auto host = "127.0.0.1";
constexpr std::size_t threadCount = 24;
constexpr std::size_t largestPiece = 256 * 1024;
constexpr auto slowPieceTime = 50ms;

std::unique_ptr<httplib::Server> makeServer(const std::optional<Certificate>& certificate)
{
    auto server = certificate ? std::make_unique<httplib::SSLServer>(certificate->file.c_str(),
                                                                     certificate->privateKeyFile.c_str())
                              : std::make_unique<httplib::Server>();
    server->new_task_queue = [] { return new httplib::ThreadPool(threadCount); };
    // Close each connection after one request. Otherwise, stop() would have to wait for idle connections.
    server->set_keep_alive_max_count(1);
    server->set_read_timeout(60s);
    server->set_write_timeout(60s);
    // By default, the library sets SO_REUSEPORT. Two servers could then get the same port.
    server->set_socket_options(
        [](int socket)
        {
            const int yes = 1;
            setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
        });
    return server;
}

Request describe(const httplib::Request& request, const std::string& body)
{
    httplib::Params fields;
    httplib::detail::parse_query_text(body, fields);
    return {request.method, request.path, request.target, body, {fields.begin(), fields.end()}};
}

/// Reads the whole body. This is necessary because the library refuses forms with more than 8 KB if it reads them
/// itself.
std::string readBody(const httplib::ContentReader& reader)
{
    std::string body;
    reader(
        [&](const char* bytes, std::size_t count)
        {
            body.append(bytes, count);
            return true;
        });
    return body;
}

std::shared_ptr<std::istream> openBody(const Answer& answer)
{
    if (answer.file.empty())
        return std::make_shared<std::istringstream>(answer.body);
    return std::make_shared<std::ifstream>(answer.file, std::ios::binary);
}

} // namespace

std::string escapePathStep(const std::string& text)
{
    return httplib::detail::encode_query_param(text);
}

struct Server::Sending
{
    Trouble trouble;
    int epoch;
};

Server::Server(Handler requestHandler, std::optional<Certificate> identity)
    : handler(std::move(requestHandler)), certificate(std::move(identity))
{
    start();
}

Server::~Server()
{
    stop();
}

void Server::start()
{
    stop();
    isStopping = false;

    server = makeServer(certificate);
    server->Get(".*", [this](const auto& request, auto& response) { serve(describe(request, {}), response); });
    server->Post(".*", [this](const auto& request, auto& response, const httplib::ContentReader& reader)
                 { serve(describe(request, readBody(reader)), response); });

    const bool isBound = port == 0 ? (port = server->bind_to_any_port(host)) > 0 : server->bind_to_port(host, port);
    if (!isBound)
        throw std::runtime_error("The test service can't open a network port.");

    // Wait until the server is running, because it can't be stopped earlier.
    listener = std::thread([this] { server->listen_after_bind(); });
    while (!server->is_running())
        std::this_thread::sleep_for(1ms);
}

void Server::stop()
{
    if (!listener.joinable())
        return;
    {
        const std::scoped_lock lock(mutex);
        isStopping = true;
    }
    changed.notify_all();
    server->stop();
    listener.join();
}

std::string Server::getURL(const std::string& path) const
{
    return std::string(certificate ? "https://" : "http://") + host + ":" + std::to_string(port) + path;
}

void Server::setTrouble(const std::string& pathBeginning, const Trouble& trouble)
{
    const std::scoped_lock lock(mutex);
    troubles[pathBeginning] = trouble;
}

void Server::endTroubles()
{
    const std::scoped_lock lock(mutex);
    troubles.clear();
    ++epoch;
    changed.notify_all();
}

std::vector<Request> Server::getRequests(const std::string& pathBeginning) const
{
    const std::scoped_lock lock(mutex);
    auto matching = requests;
    std::erase_if(matching, [&](const Request& request) { return !request.path.starts_with(pathBeginning); });
    return matching;
}

Server::Sending Server::begin(const Request& request)
{
    const std::scoped_lock lock(mutex);
    requests.push_back(request);
    for (auto& [beginning, trouble] : troubles | std::views::reverse)
        if (request.path.starts_with(beginning) && trouble.times > 0)
        {
            --trouble.times;
            return {trouble, epoch};
        }
    return {{}, epoch};
}

void Server::serve(const Request& request, httplib::Response& response)
{
    const auto sending = begin(request);
    const auto& trouble = sending.trouble;
    if (!trouble.redirectTo.empty())
        return response.set_redirect(trouble.redirectTo, 307);

    const auto answer = trouble.status || trouble.body
                            ? Answer{.status = trouble.status.value_or(200), .body = trouble.body.value_or("Trouble.")}
                            : handler(request);
    const auto body = openBody(answer);
    const std::streamoff size = body->seekg(0, std::ios::end).tellg();
    response.status = answer.status;
    if (size <= 0)
        return;

    const auto sendPiece = [this, sending, body](std::size_t offset, std::size_t rest, httplib::DataSink& sink)
    {
        const auto allowed = pace(sending, offset);
        if (!allowed)
            return false;
        std::string piece(std::min(*allowed, rest), '\0');
        body->seekg(static_cast<std::streamoff>(offset));
        return body->read(piece.data(), std::ssize(piece)) && sink.write(piece.data(), piece.size());
    };
    response.set_content_provider(static_cast<std::size_t>(size), answer.contentType, sendPiece);
}

std::optional<std::size_t> Server::pace(const Sending& sending, std::size_t offset)
{
    const auto& trouble = sending.trouble;
    const auto isOver = [&] { return isStopping || epoch != sending.epoch; };
    std::size_t allowed = std::min(largestPiece, trouble.cutAt - offset);

    std::unique_lock lock(mutex);
    if (offset == trouble.holdAt)
        changed.wait(lock, isOver);
    else if (offset < trouble.holdAt)
        allowed = std::min(allowed, trouble.holdAt - offset);

    if (trouble.bytesPerSecond > 0 && !changed.wait_for(lock, slowPieceTime, isOver))
        allowed = std::min(allowed, 1 + trouble.bytesPerSecond / (1s / slowPieceTime));
    return isStopping || allowed == 0 ? std::nullopt : std::optional(allowed);
}

} // namespace service
