/*
 * Looks up receivers by type and calls them directly, or queues the message if it comes from
 * another thread. The queue is guarded by a mutex and emptied by a JUCE callback on the message
 * thread. A receiver is stored under All and under its own type, so both sets must change
 * together.
 */
#include "Backend/Messages/MessageProcessor.h"

#include "Backend/Messages/MessageReceiver.h"

#include <juce_events/juce_events.h>

namespace Sampler
{

constexpr auto everyReceiver = IMessage::MessageReceiver::All;

class MessageProcessor::AsyncProcessor : private juce::AsyncUpdater
{
public:
    explicit AsyncProcessor(MessageProcessor& owner) : processor(owner) {}
    // A callback that is still due must not reach the destroyed object. Messages still waiting are
    // dropped.
    ~AsyncProcessor() override { cancelPendingUpdate(); }

    void propagateMessageInMainThread(std::shared_ptr<IMessage> message)
    {
        const std::lock_guard lock(mutex);
        pending.push_back(std::move(message));
        // Several triggers can lead to a single callback, so the callback has to take the whole
        // queue.
        triggerAsyncUpdate();
    }

private:
    std::vector<std::shared_ptr<IMessage>> takePending()
    {
        const std::lock_guard lock(mutex);
        // The lock ends before delivery, so other threads can go on sending while receivers run.
        return std::exchange(pending, {});
    }

    void handleAsyncUpdate() override
    {
        for (const auto& message : takePending())
            processor.propagateMessageOrShowError(message);
    }

    MessageProcessor& processor;
    std::mutex mutex;
    std::vector<std::shared_ptr<IMessage>> pending;
};

MessageProcessor::MessageProcessor() : asyncProcessor(std::make_unique<AsyncProcessor>(*this)) {}

MessageProcessor::~MessageProcessor() = default;

void MessageProcessor::addReceiver(MessageReceiver& receiver)
{
    // The set for All also detects duplicates, before anything else is changed.
    if (!receivers[everyReceiver].insert(&receiver).second)
        throw std::runtime_error("Receiver is already in message processor list");
    receivers[receiver.getReceiverType()].insert(&receiver);
}

void MessageProcessor::removeReceiver(MessageReceiver& receiver)
{
    if (receivers[everyReceiver].erase(&receiver) == 0)
        throw std::runtime_error("No such receiver in message processor list");
    receivers[receiver.getReceiverType()].erase(&receiver);
}

void MessageProcessor::propagateMessage(const std::shared_ptr<IMessage>& message)
{
    // All replaces the other types. Otherwise, a message for All and 3 would reach receivers of
    // type 3 twice.
    for (const auto type : message->targets.contains(everyReceiver) ? std::set{everyReceiver} : message->targets)
        for (auto* receiver : receivers[type])
            receiver->receiveMessage(message);
}

void MessageProcessor::propagateMessageOrShowError(const std::shared_ptr<IMessage>& message)
{
    try
    {
        propagateMessage(message);
    }
    catch (const std::exception& failure)
    {
        // An exception thrown here by a dialog goes to the caller.
        propagateMessage(std::make_shared<DialogMessages::ShowError>(failure.what()));
    }
}

void MessageProcessor::propagateMessageInMainThread(std::shared_ptr<IMessage> message)
{
    // A message sent on the message thread can overtake those still in the queue.
    if (juce::MessageManager::existsAndIsCurrentThread())
        propagateMessage(message);
    else
        asyncProcessor->propagateMessageInMainThread(std::move(message));
}

} // namespace Sampler
