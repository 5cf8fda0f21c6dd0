#include "QvFrontend/Mixer/Merge/QvMicMergeProgressWindow.h"

#include "Frontend/RunAndReport.h"

namespace Sampler
{

QvMicMergeProgressWindow::QvMicMergeProgressWindow(ProcessData processData, juce::Component& centreAround,
                                                   std::function<void()> whenEnded)
    : Thread("Mic merge"), data(std::move(processData)), onEnded(std::move(whenEnded))
{
    const auto cancel = [this]
    {
        isCancelled = true;
        signalThreadShouldExit();
    };
    window = showProgress("Merging microphone positions", {}, cancel, &centreAround);
    if (!startThread())
        outcome.failure = std::make_exception_ptr(
            std::runtime_error("The system can't start another thread. Close other programs and try again."));
    startTimer(100);
}

QvMicMergeProgressWindow::~QvMicMergeProgressWindow()
{
    // Wait as long as necessary. If there were a time limit, JUCE would kill the thread when it expires, which could
    // crash the host.
    stopThread(-1);
}

void QvMicMergeProgressWindow::run()
{
    outcome = MicMerging::runMerge(data, {.setStatus = [this](const std::string& text) { status.store(text); },
                                          .setProgress = [this](double fraction) { progress = fraction; },
                                          .shouldStop = [this] { return threadShouldExit(); }});
}

void QvMicMergeProgressWindow::timerCallback()
{
    if (!isThreadRunning())
        return threadComplete();
    window.setText(status.get());
    window.setProgress(progress);
}

void QvMicMergeProgressWindow::threadComplete()
{
    stopTimer();
    window.close();
    // If the user has cancelled, don't complete the merge. The merged files are then deleted together with `result`.
    if (auto result = std::exchange(outcome, {}); !isCancelled)
        runAndReport([&] { MicMerging::completeMerge(data, std::move(result)); });
    runAndReport(std::function(onEnded));
}

} // namespace Sampler
