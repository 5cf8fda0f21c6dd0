// Lets a host create and delete instances of the plug-in on several threads at the same time.

#pragma once

#include <memory>

/// Keeps JUCE's message manager and the message thread alive. Create a MessageThreadHold before you create or delete an
/// instance, and destroy it afterwards.
///
/// This makes sure that the manager and the thread always stop together. When the thread stops, it leaves a "quit" flag
/// in the manager. If the manager continued to exist, the next thread would stop at once, and the host would wait for
/// it forever.
class MessageThreadHold
{
public:
    MessageThreadHold();
    ~MessageThreadHold();

private:
    struct Pair;
    std::unique_ptr<Pair> pair;
};
