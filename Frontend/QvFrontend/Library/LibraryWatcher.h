// Tells the library page that what is installed may have changed.

#pragma once

#include "Backend/Model/Subscription.h"

#include <vector>

namespace Sampler
{

class QvLibraryModel;

/// The library notifies on any thread, under its lock, and about nodes that have no id yet. So the callback comes
/// later, on the message thread, and once for a whole burst.
class LibraryWatcher
{
public:
    explicit LibraryWatcher(std::function<void()> onChanged);
    ~LibraryWatcher();

    /// Listens to the nodes that the library has now, in place of those before.
    void follow(const QvLibraryModel& library);

private:
    /// A notification on another thread may outlast the watcher.
    struct Mailbox;

    template <typename... Args>
    void listenTo(const ListenerCollection<Args...>& event);
    template <typename List>
    auto followList(const List& list);

    const std::shared_ptr<Mailbox> mailbox;
    std::vector<Subscription> subscriptions;
};

} // namespace Sampler
