// Serves one client of the command server: reads its commands, runs them and sends the answers.

#pragma once

#include "QvFrontend/Commander/MessageThreadCaller.h"
#include "QvFrontend/Commander/QvCommander.h"
#include "QvFrontend/Commander/QvConnectionBuf.h"

#include <juce_core/juce_core.h>

#include <istream>
#include <mutex>
#include <optional>

namespace Sampler
{

/// Every session has its own thread for reading and sending. Only the commands themselves run on the message thread, so
/// the message thread never waits for a client.
class QvCommanderSession : public QvCommander, public juce::Thread
{
public:
    class ExitListener
    {
    public:
        /// The session's thread calls this right before it ends. At this time, the connection is already closed.
        virtual void onSessionExit(QvCommanderSession* session) = 0;

    protected:
        ~ExitListener() = default;
    };

    /// If a client sends a longer line, the session ends. Otherwise, a client could use up the player's memory.
    static constexpr std::size_t maxLineLength = 1 << 20;

    /// Does not start the thread.
    explicit QvCommanderSession(std::unique_ptr<juce::StreamingSocket> connection);
    /// Ends the connection, and waits for the session's thread. Message thread only.
    ~QvCommanderSession() override;

    /// Call this before the thread starts. The listener must outlive the session.
    void setExitListener(ExitListener* listener) { exitListener = listener; }

    /// Makes the session's thread end, even if it is waiting for the client or for the message thread. No further
    /// commands run. Message thread only.
    void disconnect();

private:
    void run() override;
    /// Reads one command and sends the answer. Returns false if the session has to end.
    bool serveLine();
    std::optional<std::string> readLine();

    /// Locked while the socket is being closed and while disconnect() uses it. Otherwise, disconnect() could use a
    /// handle that the system has already given to another file.
    std::mutex closeMutex;
    const std::unique_ptr<juce::StreamingSocket> socket;
    QvConnectionBuf buf{*socket};
    std::iostream stream{&buf};
    MessageThreadCaller messageThread;
    ExitListener* exitListener = nullptr;
};

} // namespace Sampler
