// Lets a host make and end instances on several threads at once.

#pragma once

#include <memory>

/// Keeps JUCE's message manager and the thread that runs it. That thread leaves a "quit" flag in the manager, and the
/// next one would end at once, and the host wait for it for ever. So both must end together: hold them while an
/// instance is made or ended.
class MessageThreadHold
{
public:
    MessageThreadHold();
    ~MessageThreadHold();

private:
    struct Pair;
    std::unique_ptr<Pair> pair;
};
