#include "QvBackend/Processing/Rendering/RenderFailures.h"

#include "Backend/Console/Reporting.h"
#include "Backend/Exceptions/ExceptionUtils.h"
#include "Backend/Model/MessageThread.h"

#include <boost/log/trivial.hpp>

namespace Sampler
{
namespace
{

void logSharedText(std::shared_ptr<const std::string> text)
{
    logRenderError(*text);
}

void reportUnknownFailure()
{
    report(ConsoleMessageSeverity::ERROR, "Audio Production Error", "A problem occurred during sound production.",
           "Unknown error.");
}

} // namespace

void logRenderError(const std::string& text)
{
    BOOST_LOG_TRIVIAL(error) << text;
}

void RenderFailures::recordCurrentException()
{
    try
    {
        throw;
    }
    catch (const std::exception& error)
    {
        const std::string text = ExceptionUtils::getWhat(error);
        if (std::exchange(lastText, text) != text)
            runOnMessageThread(StackCallback::of(logSharedText, std::make_shared<const std::string>(text)));
    }
    catch (...)
    {
        if (!std::exchange(hasReportedUnknown, true))
            runOnMessageThread(StackCallback::of(reportUnknownFailure));
    }
}

} // namespace Sampler
