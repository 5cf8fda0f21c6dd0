#include "QvFrontend/Commander/QvCommanderServer.h"

#include "QvBackend/Sampler/QvSamplerModel.h"
#include "QvBackend/User/QvUserContextModel.h"
#include "QvFrontend/Commander/ConnectionOwner.h"

#include <sys/socket.h>

namespace Sampler
{
namespace
{

constexpr int collectionIntervalMs = 1000;
/// Without free file handles every accept fails at once, and trying again would cost a whole core.
constexpr int pauseAfterFailedAcceptMs = 100;

} // namespace

QvCommanderServer::QvCommanderServer(int port) : Thread("Commander Server Thread"), endpoint{port} {}

QvCommanderServer::~QvCommanderServer()
{
    stop();

    Sessions remaining;
    {
        const std::lock_guard lock(mutex);
        remaining.swap(sessions);
    }
    // All at once: destroying a session waits for its thread.
    for (const auto& [address, session] : remaining)
        session->disconnect();
}

void QvCommanderServer::bind(juce::Component* mainView, QvSamplerModel* samplerModel)
{
    view = mainView;
    model = samplerModel;
}

void QvCommanderServer::start()
{
    if (model == nullptr)
        throw QvCommanderError("Attempt to start commander server before it was bound.");
    if (!model->isRunAsStandalone())
        throw QvCommanderError("Commander server can only be started when running the sampler in standalone mode.");
    if (listenerSocket != nullptr)
        return;

    startTimer(collectionIntervalMs);
    listenerSocket = std::make_unique<juce::StreamingSocket>();
    if (!listenerSocket->createListener(endpoint.port, endpoint.address) || !startThread())
        listenerSocket.reset();
}

void QvCommanderServer::stop()
{
    stopTimer();
    if (listenerSocket == nullptr)
        return;

    // Shutting down wakes the accept. The handle is closed only once the thread has let go of it.
    signalThreadShouldExit();
    ::shutdown(listenerSocket->getRawSocketHandle(), SHUT_RDWR);
    stopThread(-1);
    listenerSocket.reset();
}

std::optional<int> QvCommanderServer::getListeningPort() const
{
    return listenerSocket != nullptr ? std::optional(listenerSocket->getBoundPort()) : std::nullopt;
}

void QvCommanderServer::run()
{
    while (!threadShouldExit())
    {
        std::unique_ptr<juce::StreamingSocket> connection(listenerSocket->waitForNextConnection());
        if (connection == nullptr)
            wait(pauseAfterFailedAcceptMs);
        else if (mayGiveCommands(connection->getRawSocketHandle()))
            startSession(std::move(connection));
    }
}

void QvCommanderServer::startSession(std::unique_ptr<juce::StreamingSocket> connection)
{
    auto owned = std::make_unique<QvCommanderSession>(std::move(connection));
    auto* const session = owned.get();
    session->setExitListener(this);
    session->bind(view, model);

    // The session is registered before it can end, and isn't collected before its thread has been started in full.
    const std::lock_guard lock(mutex);
    sessions.emplace(session, std::move(owned));
    if (!session->startThread())
        expiredSessions.push_back(session);
}

void QvCommanderServer::onSessionExit(QvCommanderSession* session)
{
    const std::lock_guard lock(mutex);
    expiredSessions.push_back(session);
}

void QvCommanderServer::cleanUpExpiredSessions()
{
    // Declared first, so that they are destroyed after the lock is released.
    Sessions ended;
    const std::lock_guard lock(mutex);
    for (auto* session : std::exchange(expiredSessions, {}))
        ended.insert(sessions.extract(session));
}

std::unique_ptr<QvCommanderServer> startCommanderServer(juce::Component* mainView, QvSamplerModel& model)
{
    if (!model.isRunAsStandalone())
        return nullptr;
    const auto endpoint = chooseCommanderEndpoint(juce::JUCEApplicationBase::getCommandLineParameterArray(),
                                                  QvUserContextModel::getInstance().getCommanderPort());
    if (!endpoint)
        return nullptr;

    auto server = std::make_unique<QvCommanderServer>(endpoint->port);
    server->setAddress(endpoint->address);
    server->bind(mainView, &model);
    server->start();
    return server;
}

} // namespace Sampler
