#include "Backend/Console/Reporting.h"

#include "Backend/Console/ConsoleModel.h"
#include "Backend/Exceptions/Error.h"
#include "Backend/Exceptions/ExceptionUtils.h"

namespace Sampler
{
namespace
{

thread_local ReportHold* outermostHold = nullptr;

} // namespace

void report(ConsoleMessageSeverity severity, std::string_view title, std::string_view text, std::string_view detail,
            std::source_location place)
{
    if (outermostHold != nullptr)
        outermostHold->messages.push_back({"", severity, place.file_name(), place.line(), std::string(title),
                                           std::string(text), std::string(detail)});
    else
        getConsoleModelInstance().addMessage(severity, place.file_name(), place.line(), title, text, detail);
}

void reportCurrentException(std::string_view title, std::string_view text, std::source_location place)
{
    using enum ConsoleMessageSeverity;
    try
    {
        throw;
    }
    catch (const Error& error)
    {
        report(error.isFatal() ? FATAL : ERROR, title, text, ExceptionUtils::getWhat(error), place);
        if (error.isFatal())
            throw;
    }
    catch (const std::exception& exception)
    {
        report(ERROR, title, text, ExceptionUtils::getWhat(exception), place);
    }
    catch (...)
    {
        report(ERROR, title, text, "Unknown error.", place);
    }
}

ReportHold::ReportHold()
{
    if (outermostHold == nullptr)
        outermostHold = this;
}

ReportHold::~ReportHold()
{
    if (outermostHold != this)
        return;

    outermostHold = nullptr;
    for (const auto& message : messages)
    {
        try
        {
            getConsoleModelInstance().addMessage(message.severity, message.sourceFile, message.line, message.title,
                                                 message.text, message.detail);
        }
        catch (const std::exception&)
        {
            // A listener of the console has thrown an exception. Ignore it, because a destructor must not throw. The
            // message itself is already in the log file.
        }
    }
}

} // namespace Sampler
