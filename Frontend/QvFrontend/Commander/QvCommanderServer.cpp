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
/// If the process has no free file handles, accepting a connection fails at once. Without this pause, the loop would
/// then keep a whole processor core busy.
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
    // Disconnect all sessions before any of them is destroyed, so that their threads end at the same time. Each
    // destructor waits for the thread of its session.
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

    // The thread is waiting for a connection, and shutdown() wakes it up. Close the socket only after the thread has
    // ended, because the thread uses the socket until then.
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

    // Keep the mutex locked until startThread() has returned. Otherwise, a session that ends very quickly could be
    // destroyed while this function is still using it.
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
    // Declared before the lock, because the sessions must be destroyed after the mutex has been released. Their
    // destructors wait for threads that may need the mutex.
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
