#include "QvFrontend/Commander/QvConnectionBuf.h"

#include <juce_core/juce_core.h>

#include <sys/socket.h>

namespace Sampler
{
namespace
{

// Repeats a system call if a signal has interrupted it. The functions of juce::StreamingSocket can't be used here: if a
// signal interrupts them, they report that the connection has ended. And if they write to a closed connection, the
// system sends the signal SIGPIPE, which can end the process.
template <typename Transfer>
ssize_t repeatIfInterrupted(Transfer transfer)
{
    for (;;)
        if (const auto count = transfer(); count >= 0 || errno != EINTR)
            return count;
}

} // namespace

int QvConnectionBuf::underflow()
{
    const auto count =
        repeatIfInterrupted([&] { return ::recv(socket.getRawSocketHandle(), received.data(), received.size(), 0); });
    if (count <= 0)
        return traits_type::eof();
    setg(received.data(), received.data(), received.data() + count);
    return traits_type::to_int_type(received.front());
}

int QvConnectionBuf::overflow(int character)
{
    if (character == '\n')
        unsent += "\r\n";
    else if (character != '\r' && character != traits_type::eof())
        unsent += traits_type::to_char_type(character);
    return traits_type::not_eof(character);
}

int QvConnectionBuf::sync()
{
    const auto piece = std::exchange(unsent, {});
    for (std::string_view rest = piece; !rest.empty();)
    {
        const auto count = repeatIfInterrupted(
            [&] { return ::send(socket.getRawSocketHandle(), rest.data(), rest.size(), MSG_NOSIGNAL); });
        if (count <= 0)
            return -1;
        rest.remove_prefix(static_cast<std::size_t>(count));
    }
    return 0;
}

} // namespace Sampler
