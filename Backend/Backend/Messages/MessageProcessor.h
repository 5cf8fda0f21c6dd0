// The hub of the message bus.

#pragma once

#include "Backend/Messages/IMessage.h"

#include <map>
#include <memory>

namespace Sampler
{

class MessageReceiver;

/// Message thread only, but for propagateMessageInMainThread(). No receiver comes or goes during a delivery.
class MessageProcessor
{
public:
    MessageProcessor();
    virtual ~MessageProcessor();

    /// Both throw std::runtime_error when there is nothing to do.
    void addReceiver(MessageReceiver& receiver);
    void removeReceiver(MessageReceiver& receiver);

    /// Delivers now. An exception from a receiver ends the delivery and passes.
    void propagateMessage(const std::shared_ptr<IMessage>& message);

    /// Delivers now. A standard exception from a receiver ends the delivery and is shown by the dialog receivers.
    void propagateMessageOrShowError(const std::shared_ptr<IMessage>& message);

    /// Any thread. Messages from other threads are delivered later, in order.
    void propagateMessageInMainThread(std::shared_ptr<IMessage> message);

private:
    class AsyncProcessor;

    std::map<IMessage::MessageReceiver, std::set<MessageReceiver*>> receivers;
    const std::unique_ptr<AsyncProcessor> asyncProcessor;
};

} // namespace Sampler
