// The base class of objects that send messages over the message bus (see `MessageProcessor`).

#pragma once

#include "Backend/Messages/IMessage.h"
#include "Backend/Messages/ProcessorContainers.h"

namespace Sampler
{

/// All functions throw std::runtime_error if the message processor no longer exists.
class MessageSender : public ProcessorHolder
{
public:
    using ProcessorHolder::ProcessorHolder;

    /// Message thread only. If a receiver throws an exception, a dialog shows the error.
    void sendMessage(const std::shared_ptr<IMessage>& message);

    /// Thread-safe. Messages from other threads are delivered later on the message thread.
    void sendMessageInMainThread(std::shared_ptr<IMessage> message);

protected:
    std::shared_ptr<MessageProcessor> requireProcessor() const;
};

} // namespace Sampler
