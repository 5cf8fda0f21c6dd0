/*
 * Connects widgets and models to callbacks, and disconnects them when the controller is destroyed.
 * A widget's event arrives with its address, which dispatch() looks up in the bindings to find the
 * callback. Model handlers have tokens instead, which expire on removal and so stop calls that are
 * still queued.
 */
#include "Frontend/Controller.h"

#include "Frontend/MasterController.h"

namespace Sampler
{

Controller::Controller(const Controller& other) : master(other.master) {}

Controller::~Controller()
{
    Controller::removeRefreshListeners();
    Controller::removeModelListeners();
    removeComponentListeners();
}

Controller::Binding& Controller::bindingOf(juce::Component& widget)
{
    // First remove the bindings of deleted widgets, because a new widget may have the address of a deleted one.
    std::erase_if(bindings, [](const auto& entry) { return entry.second.widget == nullptr; });
    auto& binding = bindings[&widget];
    binding.widget = &widget;
    return binding;
}

void Controller::removeComponentListeners()
{
    for (const auto& [address, binding] : std::exchange(bindings, {}))
        if (binding.widget != nullptr)
            binding.leave(*binding.widget, *this);
}

// The address must be that of the widget's juce::Component part, because bindingOf() uses it as
// the key. Unknown addresses are ignored.
void Controller::dispatch(const void* widget, Callback Binding::*kind)
{
    const auto found = bindings.find(widget);
    if (found == bindings.end() || found->second.widget == nullptr)
        return;
    // Call a copy, because the callback may be replaced while it is running.
    if (const auto callback = found->second.*kind)
        runAndReport(callback);
}

void Controller::notifyComponentChangeListeners(const void* widget)
{
    dispatch(widget, &Binding::onChange);
}

void Controller::notifyComponentSubmitListeners(const void* widget)
{
    dispatch(widget, &Binding::onSubmit);
}

void Controller::notifyChangeAndSubmit(juce::Component* widget)
{
    // The change callback may destroy this controller, so the check afterwards must use a local
    // variable and no member.
    const std::weak_ptr<bool> alive = livenessToken;
    notifyComponentChangeListeners(widget);
    if (!alive.expired())
        notifyComponentSubmitListeners(widget);
}

bool Controller::mayTouchWidgets()
{
    const auto* messages = juce::MessageManager::getInstanceWithoutCreating();
    // Without a message manager, nothing could run a queued call, so the handler runs directly on
    // the calling thread.
    return messages == nullptr || messages->currentThreadHasLockedMessageManager();
}

void Controller::addModelChangeHandler(const ListenerCollection<>& collection, const Callback& handler, bool callNow)
{
    addModelHandler(collection, handler);
    if (callNow)
        runAndReport(handler);
}

std::weak_ptr<bool> Controller::keepModelHandle(const ModelListeningEntry& entry)
{
    // Adding the same entry twice returns the token of the first, so one removal is enough to end
    // both.
    const auto kept = std::ranges::find(modelHandles, entry, &ModelHandle::entry);
    return kept != modelHandles.end() ? kept->token : modelHandles.emplace_back(ModelHandle{entry}).token;
}

void Controller::removeModelHandle(ModelListeningEntry entry)
{
    // Destroys the token first, so that queued calls do nothing. `entry` is a copy and remains
    // valid after the handle is erased.
    std::erase_if(modelHandles, [&](const ModelHandle& handle) { return handle.entry == entry; });
    entry.remove();
}

void Controller::removeModelListeners()
{
    for (auto& handle : std::exchange(modelHandles, {}))
        handle.entry.remove();
}

boost::signals2::connection Controller::addRefreshListener(Callback callback)
{
    if (auto* top = getMasterController())
        refreshConnections.push_back(top->addRefreshListener(std::move(callback)));
    return {};
}

void Controller::removeRefreshListeners()
{
    for (const auto& connection : std::exchange(refreshConnections, {}))
        connection.disconnect();
}

MasterController* Controller::getMasterController()
{
    // A search that finds nothing is repeated at the next call, because the component may get a
    // parent later. Once found, the result is kept, even if the component moves to another parent.
    if (auto* component = dynamic_cast<juce::Component*>(this); master == nullptr && component != nullptr)
        master = component->findParentComponentOfClass<MasterController>();
    return master;
}

} // namespace Sampler
