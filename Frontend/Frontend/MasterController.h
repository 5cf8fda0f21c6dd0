// The main controller of an open editor, which regularly updates all pages.

#pragma once

#include "Frontend/Controller.h"

namespace Sampler
{

/// Every 125 ms, calls the refresh listeners, which update values that change all the time. Then delivers the
/// notifications that other threads have queued. After a slow tick, the next interval is longer.
class MasterController : public Controller, public juce::Timer
{
public:
    MasterController();
    ~MasterController() override;

    MasterController* getMasterController() override { return this; }
    boost::signals2::connection addRefreshListener(Callback callback) override;
    /// Removes the refresh listeners of all controllers.
    void removeRefreshListeners() override;
    void notifyRefreshListeners();

    /// If a listener throws an exception, this tick ends, and the next tick delivers the remaining notifications. The
    /// exception is reported only if the previous tick was successful.
    void timerCallback() override;

    /// Call this at the end of a timer callback. `begin` is the value of juce::Time::getMillisecondCounter() at the
    /// beginning of the callback. If the callback was slow, the next interval is longer than `usualInterval`. So the
    /// message thread is free at least half of the time, even if several editors are open.
    static void adaptIntervalAfterTick(juce::Timer& timer, int usualInterval, std::uint32_t begin);

private:
    struct RefreshSignal;
    const std::unique_ptr<RefreshSignal> refreshSignal;
    bool hasLastTickFailed = false;
};

} // namespace Sampler
