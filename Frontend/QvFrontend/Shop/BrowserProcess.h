// A running `vesk-browser`, and the player's end of the socket to it.

#pragma once

#include "Browser/Protocol.h"

#include <juce_events/juce_events.h>

namespace Sampler
{

/// Message thread only. Nothing here waits for the program, but the destructor.
class BrowserProcess : private juce::Timer
{
public:
    /// Either function may delete the process.
    struct Listener
    {
        std::function<void(const browser::Event&)> onEvent;
        /// The program has ended, or has said something that isn't understood. The listener must delete the process.
        std::function<void()> onLost;
    };

    /// Null when the program can't be started. `window` is the native handle of the editor's.
    static std::unique_ptr<BrowserProcess> start(const std::string& path, void* window, Listener listener);

    /// Closes the socket, gives the program half a second to end, and then kills it.
    ~BrowserProcess() override;

    void send(const browser::Command& command);

private:
    BrowserProcess(int connectedSocket, pid_t processId, Listener processListener);

    void receive();
    void sendBacklog();
    void timerCallback() override { sendBacklog(); }

    const int socket;
    const pid_t id;
    const Listener listener;
    std::string received;
    /// What the socket has had no room for.
    std::string backlog;

    JUCE_DECLARE_WEAK_REFERENCEABLE(BrowserProcess)
};

} // namespace Sampler
