// The program's end of the socket to the player.

#pragma once

#include "Protocol.h"

#include <functional>

namespace browser
{

/// The program ends when the socket closes, so it never outlives the player.
class Channel
{
public:
    /// Takes the socket away from the standard input and output. The engine's processes would inherit those: they could
    /// write into it, and would keep it open when this program has died.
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
