// The connection from this program, `vesk-browser`, to the player.

#pragma once

#include "Protocol.h"

#include <functional>

namespace browser
{

/// Exchanges messages with the player through a socket. When the player ends, the socket closes and this program exits.
class Channel
{
public:
    /// The player passes the socket as standard input and output. The constructor moves the socket to another file
    /// descriptor, because WebKit's processes inherit the standard input and output. They could write to the socket,
    /// and would keep it open if this program crashed.
    Channel();

    /// The handler is called from GLib's main loop.
    void listen(std::function<void(const Command&)> commandHandler);
    void send(const Event& event) const;

private:
    void receive();

    const int socket;
    std::string received;
    std::function<void(const Command&)> handler;
};

} // namespace browser
