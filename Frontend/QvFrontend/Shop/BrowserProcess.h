// Starts the program `vesk-browser`, which shows web pages, and exchanges messages with it over a socket.

#pragma once

#include "Browser/Protocol.h"

#include <juce_events/juce_events.h>

namespace Sampler
{

/// Message thread only. No function except the destructor waits for `vesk-browser`.
class BrowserProcess : private juce::Timer
{
public:
    /// Both functions are allowed to delete the BrowserProcess.
    struct Listener
    {
        std::function<void(const browser::Event&)> onEvent;
        /// Called if the program has ended or has sent an invalid message. In this case, the listener must delete the
        /// BrowserProcess.
        std::function<void()> onLost;
    };

    /// Returns null if the program can't be started. `window` is the native handle of the editor's window.
    static std::unique_ptr<BrowserProcess> start(const std::string& path, void* window, Listener listener);

    /// Closes the connection, and waits until the program has ended. If this takes more than half a second, kills the
    /// program.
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
    /// Data that hasn't been sent yet, because the buffer of the socket is full.
    std::string backlog;

    JUCE_DECLARE_WEAK_REFERENCEABLE(BrowserProcess)
};

} // namespace Sampler
