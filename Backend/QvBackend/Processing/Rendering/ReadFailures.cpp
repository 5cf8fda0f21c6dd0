#include "QvBackend/Processing/Rendering/ReadFailures.h"

#include "Backend/Console/Reporting.h"
#include "Backend/Model/MessageThread.h"
#include "Decoders/FlacDecoder.h"

#include <string_view>

namespace Sampler
{
namespace
{

std::string explain(velmo_result code, const std::string& message)
{
    if (code == velmo_error_filenotfound || code == velmo_error_reading)
        return "Is the drive with the samples connected?";
    // Look for the cause in the file itself. This doesn't block, because the file's drive is connected: a missing drive
    // leads to one of the errors above.
    const auto quote = message.find('"');
    return lacksSeekTable(message.substr(quote + 1, message.rfind('"') - quote - 1))
               ? seekTableIsMissing
               : "The files are damaged or have an unknown format.";
}

} // namespace

void ReadFailures::note(velmo_result code, const char* message, Clock::time_point now)
{
    // Ignore errors in patches. The function that loads a patch reports them to its caller.
    const std::string_view text(message);
    if (text.find("audio file \"") == std::string_view::npos)
        return;
    if (now < endOfBurst.exchange(now + quietTime) || isReportUnderWay.exchange(true))
        return;

    firstMessage[text.copy(firstMessage.data(), firstMessage.size() - 1)] = '\0';
    firstCode = code;
    if (runOnMessageThread(StackCallback::of(reportFirst, shared_from_this())))
        return;
    // The queue of the message thread is full. Let the next failure try again.
    endOfBurst = Clock::time_point::min();
    isReportUnderWay = false;
}

void ReadFailures::reportFirst(const std::shared_ptr<ReadFailures>& self)
{
    const std::string message = self->firstMessage.data();
    const std::string hint = explain(self->firstCode, message);
    self->isReportUnderWay = false;
    report(ConsoleMessageSeverity::ERROR, "Streaming Error",
           "Samples cannot be read, so notes end early or are missing. " + hint, message);
}

} // namespace Sampler
