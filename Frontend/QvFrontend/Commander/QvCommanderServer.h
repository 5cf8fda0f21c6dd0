// Accepts commands over TCP in the stand-alone application. Every connection gets its own QvCommanderSession.

#pragma once

#include "Backend/Exceptions/FrontendError.h"
#include "QvFrontend/Commander/CommanderEndpoint.h"
#include "QvFrontend/Commander/QvCommanderSession.h"

#include <juce_events/juce_events.h>

namespace Sampler
{

class QvCommanderError : public FrontendError
{
public:
    explicit QvCommanderError(const std::string& errorMessage,
                              std::source_location errorPlace = std::source_location::current())
        : FrontendError("Commander error", errorMessage, false, errorPlace)
    {
    }
};

/// Use this class on the message thread. Its own thread only accepts connections.
class QvCommanderServer : private juce::Thread, private juce::Timer, private QvCommanderSession::ExitListener
{
public:
    /// Doesn't open the port yet. If `port` is 0, the system chooses a free port.
    explicit QvCommanderServer(int port);
    /// Ends all sessions. Commands that haven't begun yet don't run.
    ~QvCommanderServer() override;

    /// Call this before start(). Both arguments must outlive the server. `mainView` is null if there is no window.
    void bind(juce::Component* mainView, QvSamplerModel* samplerModel);

    // Changes to the port and the address take effect at the next start().
    void setPort(int port) { endpoint.port = port; }
    int getPort() const { return endpoint.port; }
    void setAddress(const std::string& address) { endpoint.address = address; }

    /// Starts to listen for connections. Throws QvCommanderError if the server isn't bound to a stand-alone player. If
    /// the port can't be opened, doesn't report an error, but getListeningPort() returns nothing.
    void start();
    /// Stops listening for new connections. Existing sessions continue.
    void stop();
    /// Returns nothing if the server isn't listening.
    std::optional<int> getListeningPort() const;

    /// Destroys the sessions that have ended. A timer calls this every second.
    void cleanUpExpiredSessions();

private:
    using Sessions = std::map<QvCommanderSession*, std::unique_ptr<QvCommanderSession>>;

    void run() override;
    void startSession(std::unique_ptr<juce::StreamingSocket> connection);
    void onSessionExit(QvCommanderSession* session) override;
    void timerCallback() override { cleanUpExpiredSessions(); }

    juce::Component* view = nullptr;
    QvSamplerModel* model = nullptr;
    CommanderEndpoint endpoint;
    /// Not null while the server is listening.
    std::unique_ptr<juce::StreamingSocket> listenerSocket;

    /// Protects `sessions` and `expiredSessions`. Don't destroy a session while this mutex is locked: the destructor
    /// waits for the session's thread, and the thread locks this mutex before it ends.
    std::mutex mutex;
    Sessions sessions;
    std::vector<QvCommanderSession*> expiredSessions;
};

/// Starts a command server for the stand-alone application if the command line or the user's settings contain a port.
/// Otherwise, or in a plug-in, returns null. `mainView` is null if there is no window.
std::unique_ptr<QvCommanderServer> startCommanderServer(juce::Component* mainView, QvSamplerModel& model);

} // namespace Sampler
