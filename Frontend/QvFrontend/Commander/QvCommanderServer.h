// Serves the console over TCP in the stand-alone application: one session for each connection.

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

/// Message thread. Its own thread only accepts connections.
class QvCommanderServer : private juce::Thread, private juce::Timer, private QvCommanderSession::ExitListener
{
public:
    /// Opens nothing. With the port 0 the system picks a free one.
    explicit QvCommanderServer(int port);
    /// Ends every session; commands that haven't begun don't run.
    ~QvCommanderServer() override;

    /// Before start(). Both outlive the server. The view is null where there is no window.
    void bind(juce::Component* mainView, QvSamplerModel* samplerModel);

    // These hold from the next start() on.
    void setPort(int port) { endpoint.port = port; }
    int getPort() const { return endpoint.port; }
    void setAddress(const std::string& address) { endpoint.address = address; }

    /// Throws QvCommanderError unless it is bound to a stand-alone player. A port that can't be had leaves it idle.
    void start();
    /// Takes no further connections. The sessions go on.
    void stop();
    /// Nothing while it is idle.
    std::optional<int> getListeningPort() const;

    /// Destroys the sessions that have ended. A timer calls it every second.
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
    /// Set for as long as the thread runs.
    std::unique_ptr<juce::StreamingSocket> listenerSocket;

    /// Guards the next two. A session takes it as it ends, so none is destroyed under it.
    std::mutex mutex;
    Sessions sessions;
    std::vector<QvCommanderSession*> expiredSessions;
};

/// Starts a server if this is the stand-alone application and its arguments or the user's settings name a port; else
/// null. The view is null where there is no window.
std::unique_ptr<QvCommanderServer> startCommanderServer(juce::Component* mainView, QvSamplerModel& model);

} // namespace Sampler
