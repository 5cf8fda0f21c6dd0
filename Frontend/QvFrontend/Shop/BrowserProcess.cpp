#include "QvFrontend/Shop/BrowserProcess.h"

#include "Frontend/RunAndReport.h"
#include "QvFrontend/Shop/QvWebView.h"
#include "QvFrontend/Shop/Spawn.h"

#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <thread>

namespace Sampler
{
namespace
{

using namespace std::chrono_literals;

constexpr auto timeToEnd = 500ms;
constexpr int backlogRetryMilliseconds = 10;

void reap(pid_t id)
{
    const auto deadline = std::chrono::steady_clock::now() + timeToEnd;
    // waitpid() returns 0 while the program is still running. An error means that the program has ended and the host
    // has already collected its exit status.
    while (waitpid(id, nullptr, WNOHANG) == 0)
    {
        if (std::chrono::steady_clock::now() >= deadline)
        {
            kill(-id, SIGKILL);
            TEMP_FAILURE_RETRY(waitpid(id, nullptr, 0));
            return;
        }
        std::this_thread::sleep_for(2ms);
    }
}

} // namespace

std::unique_ptr<BrowserProcess> BrowserProcess::start(const std::string& path, void* window, Listener listener)
{
    const std::vector arguments{path, std::to_string(reinterpret_cast<std::uintptr_t>(window)),
                                QvWebView::detail::getBrowserCacheDir(), QvWebView::detail::getBrowserUserAgent()};
    int ends[2];
    if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) != 0)
        return nullptr;

    const auto id = spawn(arguments, ends[1]);
    close(ends[1]);
    if (id)
        return std::unique_ptr<BrowserProcess>(new BrowserProcess(ends[0], *id, std::move(listener)));

    close(ends[0]);
    return nullptr;
}

BrowserProcess::BrowserProcess(int connectedSocket, pid_t processId, Listener processListener)
    : socket(connectedSocket), id(processId), listener(std::move(processListener))
{
    // Keep only a weak reference. JUCE may call this function once more after it has been unregistered, when this
    // object no longer exists.
    juce::LinuxEventLoop::registerFdCallback(socket,
                                             [self = juce::WeakReference(this)](int)
                                             {
                                                 if (self != nullptr)
                                                     runAndReport([&] { self->receive(); });
                                             });
}

BrowserProcess::~BrowserProcess()
{
    juce::LinuxEventLoop::unregisterFdCallback(socket);
    // Call shutdown() first. If the host has forked another process, that process has a copy of the socket, and close()
    // alone wouldn't end the connection.
    shutdown(socket, SHUT_RDWR);
    close(socket);
    reap(id);
}

void BrowserProcess::send(const browser::Command& command)
{
    backlog += browser::toLine(command);
    sendBacklog();
}

void BrowserProcess::sendBacklog()
{
    // Ignore errors here. If the program has ended, receive() notices it.
    const auto count = ::send(socket, backlog.data(), backlog.size(), MSG_DONTWAIT | MSG_NOSIGNAL);
    if (count > 0)
        backlog.erase(0, static_cast<std::size_t>(count));
    backlog.empty() ? stopTimer() : startTimer(backlogRetryMilliseconds);
}

void BrowserProcess::receive()
{
    const juce::WeakReference self(this);
    const auto [onEvent, onLost] = listener;

    char bytes[16384];
    const auto count = recv(socket, bytes, sizeof bytes, MSG_DONTWAIT);
    if (count < 0 && (errno == EAGAIN || errno == EINTR))
        return;
    if (count <= 0)
        return onLost();

    received.append(bytes, static_cast<std::size_t>(count));
    while (const auto line = self != nullptr ? browser::takeLine(received) : std::nullopt)
    {
        const auto event = browser::parseEvent(*line);
        if (!event)
            return onLost();
        onEvent(*event);
    }
}

} // namespace Sampler
