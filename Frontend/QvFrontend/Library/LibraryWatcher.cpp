#include "QvFrontend/Library/LibraryWatcher.h"

#include "Frontend/RunAndReport.h"
#include "QvBackend/Library/QvLibraryModel.h"

#include <juce_events/juce_events.h>

namespace Sampler
{

struct LibraryWatcher::Mailbox : std::enable_shared_from_this<Mailbox>
{
    void post()
    {
        if (!isPosted.exchange(true))
            juce::MessageManager::callAsync([self = shared_from_this()] { self->deliver(); });
    }

    void deliver()
    {
        isPosted = false;
        if (onChanged)
            runAndReport(onChanged);
    }

    std::atomic<bool> isPosted{false};
    /// Only used on the message thread.
    std::function<void()> onChanged;
};

LibraryWatcher::LibraryWatcher(std::function<void()> onChanged) : mailbox(std::make_shared<Mailbox>())
{
    mailbox->onChanged = std::move(onChanged);
}

LibraryWatcher::~LibraryWatcher()
{
    mailbox->onChanged = nullptr;
}

template <typename... Args>
void LibraryWatcher::listenTo(const ListenerCollection<Args...>& event)
{
    subscriptions.emplace_back(event, [shared = mailbox](Args...) { shared->post(); });
}

template <typename List>
auto LibraryWatcher::followList(const List& list)
{
    listenTo(list.added);
    listenTo(list.removed);
    return list.snapshot();
}

void LibraryWatcher::follow(const QvLibraryModel& library)
{
    subscriptions.clear();
    for (const auto& series : followList(library.series))
    {
        listenTo(series->installationStatusChanged);
        for (const auto& collection : followList(series->collections))
            for (const auto& instrument : followList(collection->instruments))
            {
                // If the user imports a microphone position again, it is possible that only articulations or presets
                // are added to the instrument. None of the other events is triggered in this case.
                listenTo(instrument->articulations.added);
                listenTo(instrument->polyMapPresets.added);
                for (const auto& micPosition : followList(instrument->micPositions))
                    listenTo(micPosition->installed);
            }
    }
}

} // namespace Sampler
