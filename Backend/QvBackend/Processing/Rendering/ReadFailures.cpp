#include "QvBackend/Processing/Rendering/ReadFailures.h"

#include "Backend/Console/Reporting.h"
#include "Backend/Model/MessageThread.h"

#include <string_view>

namespace Sampler
{

void ReadFailures::note(const char* message, Clock::time_point now)
{
    // A patch that can't be read is an error for whoever deploys it.
    const std::string_view text(message);
    if (text.find("audio file \"") == std::string_view::npos)
        return;
    if (now < endOfBurst.exchange(now + quietTime) || isReportUnderWay.exchange(true))
        return;

    firstMessage[text.copy(firstMessage.data(), firstMessage.size() - 1)] = '\0';
    if (runOnMessageThread(StackCallback::of(reportFirst, shared_from_this())))
        return;
    // The queue is full: the next failure tries again.
    endOfBurst = Clock::time_point::min();
    isReportUnderWay = false;
}

void ReadFailures::reportFirst(const std::shared_ptr<ReadFailures>& self)
{
    const std::string message = self->firstMessage.data();
    self->isReportUnderWay = false;
    report(ConsoleMessageSeverity::ERROR, "Streaming Error",
           "Samples cannot be read, so notes end early or are missing. Is their drive still there?", message);
}

} // namespace Sampler
