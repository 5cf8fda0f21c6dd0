// Notifies the library page when the installed content may have changed.

#pragma once

#include "Backend/Model/Subscription.h"

#include <vector>

namespace Sampler
{

class QvLibraryModel;

/// The library can notify its listeners on any thread, while it is locked, and before a new instrument has its ID. So
/// this class calls `onChanged` a little later on the message thread. If there are many changes at once, `onChanged` is
/// called only once.
class LibraryWatcher
{
public:
    explicit LibraryWatcher(std::function<void()> onChanged);
    ~LibraryWatcher();

    /// Listens to everything that the library contains at this moment. This doesn't include content that is added
    /// later, so call this again after each change.
    void follow(const QvLibraryModel& library);

private:
    /// The library's callbacks use this object. They may still be running on other threads when the watcher is
    /// destroyed, so they share the ownership of the object with the watcher.
    struct Mailbox;

    template <typename... Args>
    void listenTo(const ListenerCollection<Args...>& event);
    template <typename List>
    auto followList(const List& list);

    const std::shared_ptr<Mailbox> mailbox;
    std::vector<Subscription> subscriptions;
};

} // namespace Sampler
