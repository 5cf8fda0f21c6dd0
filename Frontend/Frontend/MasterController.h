// The controller at the top of an open editor.

#pragma once

#include "Frontend/Controller.h"

namespace Sampler
{

/// Owns the editor's one timer. Every 125 ms it calls the refresh listeners, then delivers the notifications that
/// real-time and worker threads have queued. All open editors together spend at most 60 ms of each 125 on those.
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

private:
    struct RefreshSignal;
    const std::unique_ptr<RefreshSignal> refreshSignal;
    bool hasLastTickFailed = false;
};

} // namespace Sampler
