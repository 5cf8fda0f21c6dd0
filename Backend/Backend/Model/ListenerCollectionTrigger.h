// A listener collection that can be notified on the audio thread. The listeners then run later, on the message thread.

#pragma once

#include "Backend/Model/AsyncTriggering.h"
#include "Backend/Model/ListenerCollection.h"

namespace Sampler
{

template <typename... Args>
class ListenerCollectionTrigger : public ListenerCollection<Args...>
{
public:
    /// If the thread has set `useAsyncTriggering`, this function doesn't lock or allocate. The notification is queued,
    /// and later reaches the listeners that exist at that time. If this object is destroyed before that, the
    /// notification is dropped.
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
