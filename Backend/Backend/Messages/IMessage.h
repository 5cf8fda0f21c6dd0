// The base class of all messages that are sent over the message bus. `MessageProcessor` delivers them.

#pragma once

#include <cstdint>
#include <set>
#include <string>

namespace Sampler
{

class IMessage
{
public:
    /// The types of receivers. `All` reaches every receiver. If you need another type, you can use any other number
    /// without adding it here.
    enum class MessageReceiver : std::int32_t
    {
        All = 0,
        Dialogs = 10
    };

    explicit IMessage(std::set<MessageReceiver> receiverTypes) : targets(std::move(receiverTypes)) {}
    virtual ~IMessage() = default;

    virtual int getMessageType() const = 0;

    const std::set<MessageReceiver> targets;
};

namespace DialogMessages
{

/// The message bus sends this message to the dialogs if a receiver has thrown an exception.
class ShowError : public IMessage
{
public:
    explicit ShowError(std::string errorText) : IMessage({MessageReceiver::Dialogs}), text(std::move(errorText)) {}

    int getMessageType() const override { return 24; }

    const std::string text;
};

} // namespace DialogMessages
} // namespace Sampler
