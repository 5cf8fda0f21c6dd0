/*
 * Keeps one task for each component that is being animated, and drives them all with one timer.
 * animateComponent() creates a task or restarts the existing one, and starts the timer if it isn't
 * running. Each tick passes the time that has really passed to advance(), which drops the tasks
 * that have ended. Cancelling doesn't stop the timer; the next tick that finds no tasks does.
 */
#include "QvFrontend/Performance/Selector/CustomComponentAnimator.h"

namespace Sampler
{

void CustomComponentAnimator::animateComponent(juce::Component* component, juce::Rectangle<int> finalBounds,
                                               float finalAlpha, int milliseconds, bool useProxy, double startSpeed,
                                               double endSpeed)
{
    if (component == nullptr)
        return;
    auto* task = findTask(*component);
    if (task == nullptr)
    {
        task = tasks.emplace_back(std::make_unique<CustomAnimationTask>(*component)).get();
        sendChangeMessage();
    }
    task->reset(finalBounds, finalAlpha, milliseconds, useProxy, startSpeed, endSpeed);

    if (!isTimerRunning())
    {
        // A timer that was stopped leaves an old value here. Without this line, the first tick
        // would count the whole pause, and the animation would jump ahead.
        lastTickTime = juce::Time::getMillisecondCounter();
        startTimer(timerIntervalMs);
    }
}

void CustomComponentAnimator::cancelAnimation(const juce::Component& component)
{
    remove(findTask(component));
}

void CustomComponentAnimator::cancelAllAnimations(bool moveToFinalPlaces)
{
    for (const auto& task : listTasks())
    {
        if (moveToFinalPlaces && task != nullptr)
            task->moveToFinalDestination();
        // If a callback has already deleted the task, the weak reference is null. remove() then
        // finds no match and sends no message.
        remove(task);
    }
}

void CustomComponentAnimator::advance(int milliseconds)
{
    for (const auto& task : listTasks())
        if (task != nullptr && !task->useTimeslice(milliseconds))
            remove(task);
}

void CustomComponentAnimator::timerCallback()
{
    const auto now = juce::Time::getMillisecondCounter();
    // The subtraction is unsigned, so the difference stays correct when the millisecond counter
    // wraps around to 0.
    advance(static_cast<int>(now - std::exchange(lastTickTime, now)));
    if (tasks.empty())
        stopTimer();
}

std::vector<juce::WeakReference<CustomAnimationTask>> CustomComponentAnimator::listTasks() const
{
    std::vector<juce::WeakReference<CustomAnimationTask>> list;
    for (const auto& task : tasks)
        list.emplace_back(task.get());
    return list;
}

CustomAnimationTask* CustomComponentAnimator::findTask(const juce::Component& component) const
{
    const auto found = std::ranges::find_if(tasks, [&](const auto& task) { return task->animates(component); });
    return found != tasks.end() ? found->get() : nullptr;
}

void CustomComponentAnimator::remove(const CustomAnimationTask* task)
{
    if (std::erase_if(tasks, [task](const auto& other) { return other.get() == task; }) > 0)
        sendChangeMessage();
}

} // namespace Sampler
