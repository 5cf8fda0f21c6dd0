// The controller at the top of an open editor.

#pragma once

#include "Frontend/Controller.h"

namespace Sampler
{

/// Owns the editor's one timer. Every 125 ms it calls the refresh listeners, then delivers the notifications that
/// real-time and worker threads have queued. All open editors together spend at most 60 ms of each 125 on those, and
/// after a slow tick an editor rests for as long.
class MasterController : public Controller, public juce::Timer
{
public:
    MasterController();
    ~MasterController() override;

    MasterController* getMasterController() override { return this; }
    boost::signals2::connection addRefreshListener(Callback callback) override;
    /// Those of all controllers.
    void removeRefreshListeners() override;
    void notifyRefreshListeners();

    /// Whatever throws ends the tick; the next one delivers what is still queued. One failure is reported, and no more
    /// until a tick has succeeded.
    void timerCallback() override;

    /// For the end of a tick that has begun at this time, by getMillisecondCounter(). The timer has its usual interval
    /// again, or a longer one that leaves the message thread half of its time, whatever other editors do.
    static void restAfterTick(juce::Timer& timer, int usualInterval, std::uint32_t begin);

private:
    struct RefreshSignal;
    const std::unique_ptr<RefreshSignal> refreshSignal;
    bool hasLastTickFailed = false;
};

} // namespace Sampler
