/*
 * Registers a receiver with the processor and remembers whether the destructor still has to
 * unregister it.
 */
#include "Backend/Messages/MessageReceiver.h"

#include "Backend/Messages/MessageProcessor.h"

namespace Sampler
{

MessageReceiver::MessageReceiver(const IProcessorContainer& container, IMessage::MessageReceiver type)
    : MessageSender(container), receiverType(type)
{
    registerReceiver();
}

MessageReceiver::~MessageReceiver()
{
    // Without these checks, unregisterReceiver() could throw in the destructor, which would end
    // the program.
    if (isRegistered && !getProcessor().expired())
        unregisterReceiver();
}

void MessageReceiver::registerReceiver()
{
    requireProcessor()->addReceiver(*this);
    isRegistered = true;
}

void MessageReceiver::unregisterReceiver()
{
    requireProcessor()->removeReceiver(*this);
    isRegistered = false;
}

} // namespace Sampler
