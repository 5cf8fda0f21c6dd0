/*
 * Passes messages on to the processor, which a sender refers to but doesn't own.
 */
#include "Backend/Messages/MessageSender.h"

#include "Backend/Messages/MessageProcessor.h"

#include <stdexcept>

namespace Sampler
{

std::shared_ptr<MessageProcessor> MessageSender::requireProcessor() const
{
    // The returned pointer keeps the processor alive during the call, even if its owner is
    // destroyed meanwhile.
    if (auto alive = getProcessor().lock())
        return alive;
    throw std::runtime_error("Processor was deleted");
}

void MessageSender::sendMessage(const std::shared_ptr<IMessage>& message)
{
    requireProcessor()->propagateMessageOrShowError(message);
}

void MessageSender::sendMessageInMainThread(std::shared_ptr<IMessage> message)
{
    requireProcessor()->propagateMessageInMainThread(std::move(message));
}

} // namespace Sampler
