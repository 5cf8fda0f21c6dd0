// The events of models.

#pragma once

#include "Backend/Model/AsyncTriggering.h"
#include "Backend/Model/ListenerCollection.h"

namespace Sampler
{

/// A listener collection whose listeners never run on a thread that has set `useAsyncTriggering`.
template <typename... Args>
class ListenerCollectionTrigger : public ListenerCollection<Args...>
{
public:
    /// On a marked thread: no locks, no allocation. The queued notification reaches those who listen when it is
    /// delivered, and nobody once the trigger is gone.
    void notify(Args... arguments)
    {
        if (this->size() == 0)
            return;
        if (useAsyncTriggering)
            getAsyncHandlerQueue().push(
                StackCallback::of(deliverLater, this->getLivenessToken(), std::move(arguments)...));
        else
            ListenerCollection<Args...>::notify(std::move(arguments)...);
    }

private:
    static void deliverLater(std::weak_ptr<ListenerRegistry> listeners, Args... arguments)
    {
        ListenerCollection<Args...>::deliver(listeners.lock(), arguments...);
    }
};

} // namespace Sampler
