#include "QvFrontend/Commander/QvCommanderSession.h"

#include <sstream>

#include <sys/socket.h>

namespace Sampler
{
namespace
{

constexpr int pollingMs = 10;

/// Recognises the first line of an HTTP request. Any web page can make the browser send a request to a local port.
/// Without this check, the lines of the request would be executed as commands.
bool isHttpRequest(const std::string& line)
{
    constexpr std::string_view protocols[] = {"HTTP/1.0", "HTTP/1.1", "HTTP/2.0"};
    return std::ranges::any_of(protocols, [&](std::string_view protocol) { return line.ends_with(protocol); });
}

/// Returns true for control characters that nobody types in a command. They show that the client uses another protocol,
/// such as TLS. A web page could make the browser connect to this port with TLS, and hide commands in the first
/// message, which isn't encrypted.
bool isProtocolControlCharacter(char character)
{
    return std::iscntrl(static_cast<unsigned char>(character)) &&
           std::string_view("\t\r\n").find(character) == std::string_view::npos;
}

} // namespace

QvCommanderSession::QvCommanderSession(std::unique_ptr<juce::StreamingSocket> connection)
    : Thread("Commander Session Thread"), socket(std::move(connection))
{
}

QvCommanderSession::~QvCommanderSession()
{
    disconnect();
    waitForThreadToExit(-1);
}

void QvCommanderSession::disconnect()
{
    signalThreadShouldExit();
    messageThread.cancel();
    const std::lock_guard lock(closeMutex);
    if (socket->isConnected())
        ::shutdown(socket->getRawSocketHandle(), SHUT_RDWR);
}

void QvCommanderSession::run()
{
    while (!threadShouldExit() && serveLine())
    {
    }

    {
        const std::lock_guard lock(closeMutex);
        socket->close();
    }
    if (exitListener != nullptr)
        exitListener->onSessionExit(this);
}

bool QvCommanderSession::serveLine()
{
    // The flush also sends the previous answer, which is still in the stream's buffer. If sending fails, the stream
    // can't be used any more, and readLine() returns nothing.
    stream << "> " << std::flush;
    const auto line = readLine();
    if (!line || isHttpRequest(*line))
        return false;
    if (*line == "exit")
    {
        stream << "Bye!" << std::endl;
        return false;
    }

    std::ostringstream answer;
    bool isComplete = false;
    if (!messageThread.call([&] { executeAndReport(*line, answer); }))
        return false;
    while (!isComplete)
    {
        if (!messageThread.call([&] { isComplete = completeAnswer(answer); }))
            return false;
        if (!isComplete)
            wait(pollingMs);
    }
    stream << answer.view();
    return true;
}

std::optional<std::string> QvCommanderSession::readLine()
{
    std::string line;
    char character = 0;
    while (line.size() <= maxLineLength && stream.get(character) && !isProtocolControlCharacter(character))
    {
        if (character == '\n')
            return line.substr(0, line.find_last_not_of(" \t\r") + 1);
        line += character;
    }
    return std::nullopt;
}

} // namespace Sampler
