// Connects to the player's command server, sends commands and reads the answers. Can also reserve a free port for the
// server.

#pragma once

#include "support/Wait.h"

#include <juce_events/juce_events.h>

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

namespace test
{

/// Waits until the condition is true, like waitUntil(). On the message thread, also delivers messages while it waits.
template <typename Condition>
bool dispatchUntil(Condition condition)
{
    return waitUntil(
        [&]
        {
            if (juce::MessageManager::existsAndIsCurrentThread())
                juce::MessageManager::getInstance()->runDispatchLoopUntil(1);
            return condition();
        });
}

/// Reserves a free port. The system doesn't give this port to other programs, but a server in this test can listen on
/// it.
class ReservedPort
{
public:
    ReservedPort()
    {
        const int on = 1;
        auto* anyAddress = reinterpret_cast<sockaddr*>(&address);
        socklen_t size = sizeof address;
        if (::bind(handle, anyAddress, size) != 0 || ::getsockname(handle, anyAddress, &size) != 0 ||
            ::setsockopt(handle, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on) != 0)
            throw std::system_error(errno, std::generic_category(), "No free port");
    }
    ~ReservedPort() { ::close(handle); }
    ReservedPort(const ReservedPort&) = delete;
    ReservedPort& operator=(const ReservedPort&) = delete;

    int number() const { return ntohs(address.sin_port); }

private:
    const int handle = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
};

/// A client can be used on any thread. Functions that read throw an exception if nothing arrives for a long time.
class CommandClient
{
public:
    explicit CommandClient(int port, const char* host = "127.0.0.1")
    {
        const sockaddr_in address{.sin_family = AF_INET,
                                  .sin_port = htons(static_cast<std::uint16_t>(port)),
                                  .sin_addr = {::inet_addr(host)}};
        connected = ::connect(handle, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0;
    }
    ~CommandClient() { ::close(handle); }
    CommandClient(const CommandClient&) = delete;
    CommandClient& operator=(const CommandClient&) = delete;

    bool isConnected() const { return connected; }

    void send(std::string_view text) const { ::send(handle, text.data(), text.size(), MSG_NOSIGNAL); }
    /// Tells the server that the client won't send anything else. The server can still send answers.
    void stopSending() const { ::shutdown(handle, SHUT_WR); }

    /// Returns all text up to the next prompt, including the prompt. If the connection ends earlier, returns the text
    /// until then.
    std::string readPrompt() { return readUntil("> "); }
    std::string readToEnd() { return readUntil({}); }

    /// Sends a command and returns the answer without the prompt that follows it. Call readPrompt() once before the
    /// first command.
    std::string ask(const std::string& line)
    {
        send(line + "\n");
        const auto answer = readPrompt();
        return answer.ends_with("> ") ? answer.substr(0, answer.size() - 2) : answer + "[no prompt]";
    }

private:
    std::string readUntil(std::string_view ending)
    {
        std::string text;
        const auto isComplete = [&]
        {
            char piece[4096];
            ssize_t count = 0;
            while ((count = ::recv(handle, piece, sizeof piece, MSG_DONTWAIT)) > 0)
                text.append(piece, static_cast<std::size_t>(count));
            return count == 0 || errno != EAGAIN || (!ending.empty() && text.ends_with(ending));
        };
        if (!dispatchUntil(isComplete))
            throw std::runtime_error("The server stopped responding after \"" + text + '"');
        return text;
    }

    const int handle = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    bool connected = false;
};

} // namespace test
