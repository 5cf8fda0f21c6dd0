// The receiving end of the message bus.

#pragma once

#include "Backend/Messages/MessageSender.h"

namespace Sampler
{

/// Message thread only. Registered from its construction to its end.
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
