// Merges microphone positions on a worker thread, and shows the progress in a modal window.

#pragma once

#include "Backend/Model/SharedValue.h"
#include "QvBackend/Processing/Merging/QvMicMerging.h"
#include "QvFrontend/Toolkit/Dialogs/Asking.h"

namespace Sampler
{

/// After a click on "Cancel", the window stays open until the worker thread has stopped.
class QvMicMergeProgressWindow : private juce::Thread, private juce::Timer
{
public:
    using ProcessData = MicMerging::ProcessData;

    /// Starts to merge the microphone positions, and returns immediately. At the end, the merged microphone position is
    /// added to the library, or an error is reported. Then `whenEnded` is called, which may delete this object.
    QvMicMergeProgressWindow(ProcessData processData, juce::Component& centreAround, std::function<void()> whenEnded);
    /// Cancels the merge, and waits until the worker thread has stopped.
    ~QvMicMergeProgressWindow() override;

private:
    void run() override;
    void timerCallback() override;
    void threadComplete();

    const ProcessData data;
    const std::function<void()> onEnded;
    Progress window;
    bool isCancelled = false;

    // Written by the worker thread. The message thread reads `outcome` only after the worker thread has stopped.
    SharedValue<std::string> status;
    std::atomic<double> progress = 0;
    MicMerging::MergeOutcome outcome;
};

} // namespace Sampler
