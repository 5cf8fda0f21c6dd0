// One run of a merge: its worker, and the modal window that shows how far it is.

#pragma once

#include "Backend/Model/SharedValue.h"
#include "QvBackend/Processing/Merging/QvMicMerging.h"
#include "QvFrontend/Toolkit/Dialogs/Asking.h"

namespace Sampler
{

/// "Cancel" only asks: the window stays until the worker has ended.
class QvMicMergeProgressWindow : private juce::Thread, private juce::Timer
{
public:
    using ProcessData = MicMerging::ProcessData;

    /// Returns at once. When the run is over, and its result imported or its failure reported, `whenEnded` is called,
    /// which may destroy this.
    QvMicMergeProgressWindow(ProcessData processData, juce::Component& centreAround, std::function<void()> whenEnded);
    /// Cancels, and waits for the worker.
    ~QvMicMergeProgressWindow() override;

private:
    void run() override;
    void timerCallback() override;
    void threadComplete();

    const ProcessData data;
    const std::function<void()> onEnded;
    Progress window;
    bool isCancelled = false;

    // Written by the worker. The outcome is read when that has ended.
    SharedValue<std::string> status;
    std::atomic<double> progress = 0;
    MicMerging::MergeOutcome outcome;
};

} // namespace Sampler
