// The console of one TCP connection.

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

/// Its own thread reads the lines and writes the answers; only the commands run on the message thread, which thus
/// never waits for a client.
class QvCommanderSession : public QvCommander, public juce::Thread
{
public:
    class ExitListener
    {
    public:
        /// The last act of the session's thread. The connection is closed by then.
        virtual void onSessionExit(QvCommanderSession* session) = 0;

    protected:
        ~ExitListener() = default;
    };

    /// A longer line ends the session: a client must not be able to use up the player's memory.
    static constexpr std::size_t maxLineLength = 1 << 20;

    /// Does not start the thread.
    explicit QvCommanderSession(std::unique_ptr<juce::StreamingSocket> connection);
    /// Message thread. Disconnects, and waits for the thread.
    ~QvCommanderSession() override;

    /// Before the thread starts. The listener outlives the session.
    void setExitListener(ExitListener* listener) { exitListener = listener; }

    /// Message thread. Makes the session's thread end, wherever it waits. No further command runs.
    void disconnect();

private:
    void run() override;
    /// False when the session is over.
    bool serveLine();
    std::optional<std::string> readLine();

    /// Keeps disconnect() from a handle that was closed, and may be another file's by now.
    std::mutex closeMutex;
    const std::unique_ptr<juce::StreamingSocket> socket;
    QvConnectionBuf buf{*socket};
    std::iostream stream{&buf};
    MessageThreadCaller messageThread;
    ExitListener* exitListener = nullptr;
};

} // namespace Sampler
