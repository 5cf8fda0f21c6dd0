/*
 * Sends numbered messages over a real message bus and compares what each receiver has logged.
 * Messages from other threads only arrive when a test runs the JUCE dispatch loop, so the tests
 * control when delivery happens.
 */
#include "Backend/Messages/MessageProcessor.h"

#include "Backend/Messages/MessageReceiver.h"
#include "support/Meanwhile.h"
#include "support/Wait.h"

#include <gtest/gtest.h>
#include <juce_events/juce_events.h>

using namespace Sampler;

namespace
{

using Type = IMessage::MessageReceiver;

struct Numbered : IMessage
{
    Numbered(int messageNumber, std::set<Type> types) : IMessage(std::move(types)), number(messageNumber) {}
    int getMessageType() const override { return number; }

    int number;
};

auto message(int number, std::set<Type> types)
{
    return std::make_shared<Numbered>(number, std::move(types));
}

struct Recorder : MessageReceiver
{
    using MessageReceiver::MessageReceiver;

    void receiveMessage(std::shared_ptr<IMessage> received) override
    {
        // A negative number makes the receiver throw, which stands for a failing receiver.
        if (received->getMessageType() < 0)
            throw std::runtime_error("refused");
        const auto error = std::dynamic_pointer_cast<DialogMessages::ShowError>(received);
        // The log joins the numbers without separators, so "12" means message 1, then message 2.
        log += error ? error->text : std::to_string(received->getMessageType());
    }

    std::string log;
};

struct MessageBus : testing::Test
{
    // Members are destroyed in reverse order, so JUCE must come first to outlive the processor and
    // the receivers.
    juce::ScopedJuceInitialiser_GUI juce;
    // Being optional, the owner can be destroyed in the middle of a test.
    std::optional<ProcessorOwner> owner{std::make_shared<MessageProcessor>()};
    MessageSender sender{*owner};
    Recorder three{*owner, Type{3}}, five{*owner, Type{5}}, dialogs{*owner, Type::Dialogs};
};

} // namespace

TEST_F(MessageBus, EachReceiverGetsAMessageOnceAndFailuresAreShownInADialog)
{
    sender.sendMessage(message(1, {Type{3}, Type{5}}));
    sender.sendMessage(message(2, {Type::All, Type{3}}));
    five.unregisterReceiver();
    sender.sendMessage(message(3, {Type{5}}));
    // Receiver three throws before it logs anything, so only the dialogs show a trace of this
    // message.
    sender.sendMessage(message(-1, {Type{3}}));
    EXPECT_EQ(three.log, "12");
    EXPECT_EQ(five.log, "12");
    EXPECT_EQ(dialogs.log, "2refused");
}

TEST_F(MessageBus, MessagesFromOtherThreadsArriveInOrderEvenIfOneFails)
{
    std::jthread(
        [&]
        {
            for (const int number : {1, -1, 2})
                sender.sendMessageInMainThread(message(number, {Type{3}}));
        })
        .join();
    // The thread has ended, but the dispatch loop hasn't run yet.
    EXPECT_EQ(three.log, "");
    // All three messages are already queued and one callback delivers them, so a log that isn't
    // empty is complete.
    test::waitUntil([&] { return juce::MessageManager::getInstance()->runDispatchLoopUntil(1), !three.log.empty(); });
    EXPECT_EQ(three.log, "12");
    EXPECT_EQ(dialogs.log, "refused");
}

TEST_F(MessageBus, MessagesThatArriveWhileOthersAreDeliveredAreNotLost)
{
    // Each message adds one character to the log, so its length must equal this count if none is
    // lost or repeated.
    std::size_t sent = 0;
    const auto deliver = [] { juce::MessageManager::getInstance()->runDispatchLoopUntil(1); };
    test::runSideBySide(
        20, [&](int) { deliver(); }, [&] { sender.sendMessageInMainThread(message(1, {Type{3}})), ++sent; });
    EXPECT_TRUE(test::waitUntil([&] { return deliver(), three.log.size() == sent; }));
}

TEST_F(MessageBus, RegisteringOrUnregisteringTwiceAndSendingWithoutAProcessorThrow)
{
    EXPECT_THROW(three.registerReceiver(), std::runtime_error);
    three.unregisterReceiver();
    EXPECT_THROW(three.unregisterReceiver(), std::runtime_error);
    // The sender and the receivers hold only weak pointers, so this destroys the processor.
    owner.reset();
    EXPECT_THROW(sender.sendMessage(message(1, {Type::All})), std::runtime_error);
}
