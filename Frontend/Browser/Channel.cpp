#include "Channel.h"

#include <fcntl.h>
#include <glib-unix.h>
#include <sys/socket.h>

namespace browser
{

Channel::Channel() : socket(fcntl(STDIN_FILENO, F_DUPFD_CLOEXEC, STDERR_FILENO + 1))
{
    const int nothing = open("/dev/null", O_RDWR | O_CLOEXEC);
    dup2(nothing, STDIN_FILENO);
    dup2(nothing, STDOUT_FILENO);
    close(nothing);
}

void Channel::listen(std::function<void(const Command&)> commandHandler)
{
    handler = std::move(commandHandler);
    const auto onReadable = [](int, GIOCondition, gpointer self) -> gboolean
    {
        static_cast<Channel*>(self)->receive();
        return G_SOURCE_CONTINUE;
    };
    g_unix_fd_add(socket, GIOCondition(G_IO_IN | G_IO_HUP | G_IO_ERR), onReadable, this);
}

void Channel::receive()
{
    char bytes[65536];
    const auto count = TEMP_FAILURE_RETRY(read(socket, bytes, sizeof bytes));
    if (count <= 0)
        std::_Exit(EXIT_SUCCESS);

    received.append(bytes, static_cast<std::size_t>(count));
    while (const auto line = takeLine(received))
        if (const auto command = parseCommand(*line))
            handler(*command);
}

void Channel::send(const Event& event) const
{
    const auto line = toLine(event);
    for (std::string_view rest = line; !rest.empty();)
    {
        const auto count = TEMP_FAILURE_RETRY(::send(socket, rest.data(), rest.size(), MSG_NOSIGNAL));
        if (count < 0)
            std::_Exit(EXIT_SUCCESS);
        rest.remove_prefix(static_cast<std::size_t>(count));
    }
}

} // namespace browser
