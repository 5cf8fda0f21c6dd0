// Delivers messages to their receivers. Each message has a list of receiver types, and is delivered to all receivers of
// these types.

#pragma once

#include "Backend/Messages/IMessage.h"

#include <map>
#include <memory>

namespace Sampler
{

class MessageReceiver;

/// Message thread only, except for propagateMessageInMainThread(). Don't add or remove receivers while a message is
/// being delivered.
class MessageProcessor
{
public:
    MessageProcessor();
    virtual ~MessageProcessor();

    /// addReceiver() throws std::runtime_error if the receiver was already added, and removeReceiver() if it wasn't.
    void addReceiver(MessageReceiver& receiver);
    void removeReceiver(MessageReceiver& receiver);

    /// Delivers the message at once. If a receiver throws an exception, the remaining receivers don't get the message,
    /// and the caller gets the exception.
    void propagateMessage(const std::shared_ptr<IMessage>& message);

    /// Delivers the message at once. If a receiver throws a `std::exception`, the remaining receivers don't get the
    /// message, and a dialog shows the error.
    void propagateMessageOrShowError(const std::shared_ptr<IMessage>& message);

    /// Thread-safe. On the message thread, this is the same as propagateMessage(). Messages from other threads are
    /// delivered later on the message thread, in the order in which they were sent. If a receiver then throws an
    /// exception, a dialog shows the error.
    void propagateMessageInMainThread(std::shared_ptr<IMessage> message);

private:
    class AsyncProcessor;

    std::map<IMessage::MessageReceiver, std::set<MessageReceiver*>> receivers;
    const std::unique_ptr<AsyncProcessor> asyncProcessor;
};

} // namespace Sampler
