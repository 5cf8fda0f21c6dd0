#include "Frontend/Controller.h"

#include "Backend/Exceptions/Error.h"
#include "Frontend/MasterController.h"

namespace Sampler
{
namespace
{

constexpr std::uint32_t changeErrorLine = 83;
constexpr std::uint32_t submitErrorLine = 109;

/// Reports name a fixed line for each kind of exception, counted from the line for an Error.
void runCallback(const Controller::Callback& callback, std::uint32_t errorLine)
{
    const auto reportAt = [](std::uint32_t line)
    {
        reportFailure(functionErrorTitle, functionErrorText,
                      {"Sampler/Frontend/Source/Frontend/Controller/Controller", line});
    };
    try
    {
        callback();
    }
    catch (const Error&)
    {
        reportAt(errorLine);
    }
    catch (const std::exception&)
    {
        reportAt(errorLine + 5);
    }
    catch (...)
    {
        reportAt(errorLine + 9);
    }
}

} // namespace

Controller::Controller(const Controller& other) : master(other.master) {}

Controller::~Controller()
{
    Controller::removeRefreshListeners();
    Controller::removeModelListeners();
    removeComponentListeners();
}

Controller::Binding& Controller::bindingOf(juce::Component& widget)
{
    // A new widget may stand at the address of one that has gone.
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

void Controller::dispatch(const void* widget, Callback Binding::*kind, std::uint32_t errorLine)
{
    const auto found = bindings.find(widget);
    if (found == bindings.end() || found->second.widget == nullptr)
        return;
    // A copy, because the callback may bind its widget anew.
    if (const auto callback = found->second.*kind)
        runCallback(callback, errorLine);
}

void Controller::notifyComponentChangeListeners(const void* widget)
{
    dispatch(widget, &Binding::onChange, changeErrorLine);
}

void Controller::notifyComponentSubmitListeners(const void* widget)
{
    dispatch(widget, &Binding::onSubmit, submitErrorLine);
}

void Controller::notifyChangeAndSubmit(juce::Component* widget)
{
    const std::weak_ptr<bool> alive = livenessToken;
    notifyComponentChangeListeners(widget);
    if (!alive.expired())
        notifyComponentSubmitListeners(widget);
}

bool Controller::mayTouchWidgets()
{
    const auto* messages = juce::MessageManager::getInstanceWithoutCreating();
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
    const auto kept = std::ranges::find(modelHandles, entry, &ModelHandle::entry);
    return kept != modelHandles.end() ? kept->token : modelHandles.emplace_back(ModelHandle{entry}).token;
}

void Controller::removeModelHandle(ModelListeningEntry entry)
{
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
    if (auto* component = dynamic_cast<juce::Component*>(this); master == nullptr && component != nullptr)
        master = component->findParentComponentOfClass<MasterController>();
    return master;
}

} // namespace Sampler
