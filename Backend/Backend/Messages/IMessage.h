// The messages of the message bus.

#pragma once

#include <cstdint>
#include <set>
#include <string>

namespace Sampler
{

class IMessage
{
public:
    /// The kinds of receiver. Other numbers are free for use.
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

/// What the bus makes of an exception during a delivery.
class ShowError : public IMessage
{
public:
    explicit ShowError(std::string errorText) : IMessage({MessageReceiver::Dialogs}), text(std::move(errorText)) {}

    int getMessageType() const override { return 24; }

    const std::string text;
};

} // namespace DialogMessages
} // namespace Sampler
