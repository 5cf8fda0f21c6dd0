// The sending end of the message bus.

#pragma once

#include "Backend/Messages/IMessage.h"
#include "Backend/Messages/ProcessorContainers.h"

namespace Sampler
{

/// Everything throws std::runtime_error once the processor is gone.
class MessageSender : public ProcessorHolder
{
public:
    using ProcessorHolder::ProcessorHolder;

    /// Message thread. A receiver's failure reaches the dialog receivers.
    void sendMessage(const std::shared_ptr<IMessage>& message);

    /// Any thread.
    void sendMessageInMainThread(std::shared_ptr<IMessage> message);

protected:
    std::shared_ptr<MessageProcessor> requireProcessor() const;
};

} // namespace Sampler
