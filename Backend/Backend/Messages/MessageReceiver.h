// The base class of objects that receive messages from the message bus (see `MessageProcessor`).

#pragma once

#include "Backend/Messages/MessageSender.h"

namespace Sampler
{

/// Message thread only. The constructor registers the receiver with the message bus, and the destructor unregisters it.
class MessageReceiver : public MessageSender
{
public:
    MessageReceiver(const IProcessorContainer& container, IMessage::MessageReceiver type);
    ~MessageReceiver() override;

    virtual void receiveMessage(std::shared_ptr<IMessage> message) = 0;

    IMessage::MessageReceiver getReceiverType() const { return receiverType; }
    void registerReceiver();
    void unregisterReceiver();

private:
    const IMessage::MessageReceiver receiverType;
    bool isRegistered = false;
};

} // namespace Sampler
